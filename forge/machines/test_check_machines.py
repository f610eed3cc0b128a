#!/usr/bin/env python3
"""The check must find each kind of fault in a sound file that was bent."""
import tempfile
import unittest
from pathlib import Path

import check_machines
import hulls
import models

TANK = (check_machines.HERE.parents[1] / hulls.path('heavy_tank')).read_bytes()


def bent(change, part=None):
    """The tank with every corner (of one part) moved."""
    tank = models.Model(TANK)
    surface = tank.surfaces[0]
    for i, number in enumerate(surface['uv2'][:, 0]):
        if part in (None, number):
            surface['position'][i] = change(*surface['position'][i])
    with tempfile.NamedTemporaryFile() as file:
        models.write(file.name, surface, tank.pictures)
        return Path(file.name).read_bytes()


class Check(unittest.TestCase):
    def test_faults(self):
        for name, data, words in (
            ('sound', TANK, ''),
            ('too long', bent(lambda x, y, z: (x * 1.05, y, z)), 'measures'),
            ('sunk into the ground', bent(lambda x, y, z: (x, y - .1, z)), 'beside its place'),
            ('turret moved', bent(lambda x, y, z: (x + .1, y, z), 2), 'turns its turret'),
            ('wheels moved', bent(lambda x, y, z: (x + .03, y, z), 3), 'beside its axle'),
            ('wheels cut off', bent(lambda x, y, z: (x, max(y, .1), z), 3), 'axle'),
        ):
            with self.subTest(name):
                found = ' '.join(check_machines.faults('heavy_tank', data))
                self.assertIn(words, found)
                self.assertEqual(bool(words), bool(found), found)


if __name__ == '__main__':
    unittest.main()
