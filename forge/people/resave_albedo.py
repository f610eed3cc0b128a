"""Stores colours painted by hand in place of those that bake.py paints.

    python3 forge/people/resave_albedo.py archer machine_gunner

For the archer it reads assets/tolvar/units/archer/archer-colour.png: 512 x 512 pixels of 8-bit RGBA, laid out like the
body's own picture. Tells each one that is stored, and ends with 1 when any is not."""
import io
import os
import struct
import sys

ROOT = os.path.dirname(os.path.dirname(os.path.dirname(os.path.abspath(__file__))))
sys.path.insert(0, os.path.join(ROOT, 'forge'))

from PIL import Image

import stored
from audit import NAMES, stem

OUT = 'view/units/baked/approved/'
SIDE = 512


def atlas_path(role):
    return f'assets/tolvar/units/{stem(role)}/{stem(role)}-colour.png'


def load(path):
    """The picture, or None when it has another form. PIL would cut 16 bits to 8 and say nothing, so the head is read here."""
    try:
        with open(path, 'rb') as file:
            data = file.read()
        if not data.startswith(b'\x89PNG') or struct.unpack_from('>IIBB', data, 16) != (SIDE, SIDE, 8, 6):
            return None
        image = Image.open(io.BytesIO(data))
        image.load()
        return image
    except (OSError, SyntaxError, struct.error):  # what PIL calls a broken PNG
        return None


def packed(image):
    """As a lossless WebP, or None when that doesn't give back every byte: colours under alpha 0 count too."""
    file = io.BytesIO()
    try:
        image.save(file, 'WEBP', lossless=True, method=6, exact=True)
        same = Image.open(file).convert('RGBA').tobytes() == image.tobytes()
    except (OSError, ValueError):
        return None
    return file.getvalue() if same else None


def save(image, path):
    data = packed(image)
    if data is None:
        file = io.BytesIO()
        image.save(file, 'PNG', compress_level=0)
        data = file.getvalue()
    stored.write_colours(path, image.size, data)


def stored_as(path):
    data = stored.read(path)
    return 'compressed' if data.startswith(b'RIFF') else 'raw' if data.startswith(b'\x89PNG') else ''


def run(roles, root=ROOT):
    failures = 0
    for role in roles:
        path = OUT + role + '_albedo.res'
        fault = ''
        if role not in NAMES:
            fault = f'not a baked foot role: {role}'
        elif (image := load(os.path.join(root, atlas_path(role)))) is None:
            fault = f'sheet is not a {SIDE} RGBA8 picture: {atlas_path(role)}'
        else:
            try:
                save(image, os.path.join(root, path))
                print(f'RESAVED {path} {stored_as(os.path.join(root, path))}')
            except OSError:
                fault = f'cannot save {path}'
        if fault:
            print(fault, file=sys.stderr)
            failures += 1
    return 1 if failures else 0


if __name__ == '__main__':
    sys.exit(run(sys.argv[1:]))
