#!/usr/bin/env python3
"""The check must find each kind of fault, and pass a sound model."""
import json
import struct
import unittest
import check_models

CORNERS = [(x, y, z) for x in (-1.9, 1.9) for y in (0, 3) for z in (-1.9, 1.9)]
SIDES = [(1, 3, 7, 5), (0, 4, 6, 2), (4, 5, 7, 6), (0, 2, 3, 1), (2, 6, 7, 3), (0, 1, 5, 4)]
CUBE = [t for a, b, c, d in SIDES for t in ((a, c, b), (a, d, c))]


def webp(alpha):
    """The outline of a file: what matters is its alpha part."""
    chunk = b'ALPH' + struct.pack('<I', alpha) + bytes(alpha) if alpha else b''
    return b'RIFF' + struct.pack('<I', 4 + len(chunk)) + b'WEBP' + chunk


def glb(corners=CORNERS, triangles=CUBE, alpha=400, surfaces=1, node=None):
    parts = [b''.join(struct.pack('<3f', *p) for p in corners), b''.join(struct.pack('<3I', *t) for t in triangles), webp(alpha)]
    views, at = [], 0
    for p in parts:
        views.append(dict(buffer=0, byteOffset=at, byteLength=len(p)))
        at += len(p)
    primitive = dict(attributes=dict(POSITION=0), indices=1, material=0)
    doc = dict(
        meshes=[dict(primitives=[primitive] * surfaces)], nodes=[node or dict(mesh=0)],
        accessors=[dict(bufferView=0, componentType=5126, count=len(corners)),
                   dict(bufferView=1, componentType=5125, count=3 * len(triangles))],
        materials=[dict(pbrMetallicRoughness=dict(baseColorTexture=dict(index=0)), occlusionTexture=dict(index=0))],
        textures=[dict(extensions=dict(EXT_texture_webp=dict(source=0)))], images=[dict(bufferView=2)], bufferViews=views)
    head = json.dumps(doc).encode()
    head += b' ' * (-len(head) % 4)
    body = b''.join(parts)
    start = struct.pack('<IIIII', 0x46546C67, 2, 28 + len(head) + len(body), len(head), 0x4E4F534A)
    return start + head + struct.pack('<II', len(body), 0x004E4942) + body


class CheckModels(unittest.TestCase):
    def test_faults(self):
        wide = [(x * 1.2, y, z) for x, y, z in CORNERS]
        sunk = [(x, y - .2, z) for x, y, z in CORNERS]
        for name, word, data in (
                ('sound', None, glb()),
                ('over its footprint', 'reaches over', glb(wide)),
                ('below the ground', 'stands at', glb(sunk)),
                ('too fine', 'triangles', glb(triangles=CUBE * 400)),
                ('two surfaces', '2 surfaces', glb(surfaces=2)),
                ('moved', 'moved', glb(node=dict(mesh=0, translation=[1, 0, 0]))),
                ('no roof', 'holes', glb(triangles=CUBE[:8] + CUBE[10:])),
                ('inside out', 'holes', glb(triangles=[t[::-1] for t in CUBE])),
                ('nobody owns it', "owner's colour", glb(alpha=0))):
            with self.subTest(name):
                found = check_models.faults('house-iron', data)
                self.assertEqual(len(found), 0 if word is None else 1, found)
                self.assertTrue(word is None or word in found[0], found)

    def test_docks_reach_into_the_water(self):
        for stem, corners in (('dock-iron', [(x * 2, -3.5 + y, -3 + (z + 1.9) / 3.8 * 10) for x, y, z in CORNERS]),
                              ('dock-stone', CORNERS)):
            self.assertEqual(check_models.faults(stem, glb(corners)), [], stem)

    def test_every_model_once(self):
        self.assertEqual(len(check_models.STEMS), 122)


if __name__ == '__main__':
    unittest.main()
