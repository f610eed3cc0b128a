#!/usr/bin/env python3
"""The check must find each kind of fault in a sound file that was bent."""
import struct
import unittest

import check_machines
import hulls

TANK = (check_machines.HERE.parents[1] / hulls.path('heavy_tank')).read_bytes()


def bent(change, part=None):
    """The tank with every corner (of one part) moved."""
    m = check_machines.Model(TANK)
    p = m.surfaces[0]['attributes']
    numbers = m.numbers(p['TEXCOORD_1'], 'f', 2)[::2]
    at = len(TANK) - len(m.body) + m.doc['bufferViews'][m.doc['accessors'][p['POSITION']]['bufferView']]['byteOffset']
    out = bytearray(TANK)
    for i, number in enumerate(numbers):
        if part in (None, number):
            struct.pack_into('<3f', out, at + 12 * i, *change(*struct.unpack_from('<3f', out, at + 12 * i)))
    return bytes(out)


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
