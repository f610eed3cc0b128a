"""The audit names what is wrong when one thing in the bundle changes."""
import json
import os
import shutil
import sys
import tempfile
import unittest
from pathlib import Path

HERE = os.path.dirname(os.path.abspath(__file__))
sys.path.insert(0, HERE)

import numpy as np

import audit
import stored

BODIES, MOTION, UNITS = 'view/units/baked/approved', 'view/units/baked/motion', 'assets/tolvar/units'


def number(*keys, value):
    """changes one value of a JSON document"""

    def change(path):
        with open(path) as f:
            document = json.load(f)
        at = document
        for key in keys[:-1]:
            at = at[key]
        at[keys[-1]] = value
        return lambda: Path(path).write_text(json.dumps(document))

    return change


def pixel(row, column, channel, value):
    def change(path):
        image = np.array(stored.read(path))
        image[row, column, channel] = value
        return lambda: stored.write_floats(path, image)

    return change


def vertex(stream, index, value):
    def change(path):
        surfaces = [{k: np.array(v) if k != 'name' else v for k, v in s.items()} for s in stored.read(path)]
        surfaces[0][stream][index] = value
        return lambda: stored.write_mesh(path, surfaces)

    return change


CASES = [  # part of the audit, file, change, what it must say
    (audit.audit_bodies, f'{BODIES}/manifest.json', number('frames', value=31), 'manifest: frames is 31, not 32'),
    (audit.audit_bodies, f'{BODIES}/manifest.json', number('roles', 7, 'role_index', value=8), 'manifest: role 7 is not archer'),
    (
        audit.audit_bodies,
        f'{BODIES}/hoplite.res',
        vertex('weights', (5, 0), 0.4),
        'hoplite surface 0: used weights do not sum to 1',
    ),
    (
        audit.audit_bodies,
        f'{BODIES}/hoplite.res',
        vertex('bones', (5, 0), 19),
        'hoplite surface 0: used bone is not an integer in 0..18',
    ),
    (
        audit.audit_bodies,
        f'{BODIES}/animation_image.res',
        pixel((7 * 6 + 1) * 32 + 16, 2, 3, 7.0),
        'archer: invalid pose row clip 1 frame 16',
    ),
    (
        audit.audit_landmarks,
        'view/units/landmarks/hoplite.json',
        number('landmarks', 'hand_l', 0, value=-0.2),
        'hoplite.json: hand_l lies on the wrong side',
    ),
    (
        audit.audit_motion,
        f'{MOTION}/motion.json',
        number('roles', 'farmer', 'loops', 3, value=True),
        'motion: die of farmer must not loop',
    ),
    (
        audit.audit_props,
        f'{UNITS}/hoplite/attachments.json',
        number('props', 0, 'asset', value='spoon.glb'),
        'hoplite: spoon.glb is missing',
    ),
]


class Audit(unittest.TestCase):
    def test_names_the_fault(self):
        for part, file, change, fault in CASES:
            with self.subTest(fault), tempfile.TemporaryDirectory() as root:
                for folder in (BODIES, MOTION, UNITS, 'view/units/landmarks'):
                    shutil.copytree(
                        os.path.join(audit.ROOT, folder), os.path.join(root, folder), copy_function=os.symlink, dirs_exist_ok=True
                    )
                path = os.path.join(root, file)
                write = change(path)
                os.unlink(path)
                write()
                found = []
                part(root, found)
                self.assertTrue(any(fault in f for f in found), found[:5])


if __name__ == '__main__':
    unittest.main()
