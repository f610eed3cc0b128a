"""Colours painted by hand arrive in the game byte for byte, or not at all."""
import contextlib
import io
import os
import sys
import tempfile
import unittest

HERE = os.path.dirname(os.path.abspath(__file__))
sys.path.insert(0, HERE)

import numpy as np
from PIL import Image

import resave_albedo as tool
import stored


def painted(width=512, height=512):
    """with colours where alpha is 0: there the owner's colour is shaded by them"""
    return Image.fromarray(np.random.default_rng(7).integers(0, 256, (height, width, 4), np.uint8) & (255, 255, 255, 128), 'RGBA')


class Resave(unittest.TestCase):
    def setUp(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.root = folder.name
        os.makedirs(os.path.join(self.root, tool.OUT))

    def put(self, role, image):
        path = os.path.join(self.root, tool.atlas_path(role))
        os.makedirs(os.path.dirname(path), exist_ok=True)
        image.save(path)

    def run_tool(self, *roles):
        out, err = io.StringIO(), io.StringIO()
        with contextlib.redirect_stdout(out), contextlib.redirect_stderr(err):
            code = tool.run(roles, self.root)
        return code, out.getvalue().splitlines(), err.getvalue().splitlines()

    def test_keeps_every_byte(self):
        image = painted()
        self.put('machine_gunner', image)
        line = f'RESAVED {tool.OUT}machine_gunner_albedo.res compressed'
        self.assertEqual(self.run_tool('machine_gunner', 'machine_gunner'), (0, [line, line], []))
        kept = stored.read(os.path.join(self.root, tool.OUT, 'machine_gunner_albedo.res'))
        self.assertEqual(Image.open(io.BytesIO(kept)).tobytes(), image.tobytes())

    def test_goes_on_after_a_refusal(self):
        self.put('archer', painted())
        self.put('hoplite', painted(1024, 1024))
        self.put('runner', painted().convert('RGB'))
        os.mkdir(os.path.join(self.root, tool.OUT, 'farmer_albedo.res'))
        self.put('farmer', painted())
        code, out, err = self.run_tool('knight', 'hoplite', 'runner', 'axeman', 'farmer', 'archer')
        self.assertEqual((code, out), (1, [f'RESAVED {tool.OUT}archer_albedo.res compressed']))
        wrong = [f'sheet is not a 512 RGBA8 picture: {tool.atlas_path(role)}' for role in ('hoplite', 'runner', 'axeman')]
        self.assertEqual(err, ['not a baked foot role: knight', *wrong, f'cannot save {tool.OUT}farmer_albedo.res'])

    def test_stores_plainly_what_cannot_be_packed(self):
        path, image = os.path.join(self.root, 'wide.res'), painted(16384, 1)  # one pixel more than a WebP can hold
        tool.save(image, path)
        self.assertEqual(tool.stored_as(path), 'raw')
        self.assertEqual(Image.open(io.BytesIO(stored.read(path))).tobytes(), image.tobytes())


if __name__ == '__main__':
    unittest.main()
