#!/usr/bin/env python3
"""Writes and reads the game's models (`.glb`): glTF documents with WebP pictures, whose meshes lie in the stored form.

models.py FILE...    brings models that another program wrote into this form
"""
import io
import json
import struct
import sys
from pathlib import Path

import numpy as np

import stored

MESH, WEBP = 'VELKORIN_stored_mesh', 'EXT_texture_webp'
PLAIN = {'POSITION': 'position', 'NORMAL': 'normal', 'TEXCOORD_0': 'uv', 'TEXCOORD_1': 'uv2', 'COLOR_0': 'colour'}
NUMBERS = {5121: 'u1', 5123: '<u2', 5125: '<u4', 5126: '<f4'}


class Model:
    """doc: the document; meshes: the surfaces of each; pictures: the bytes of each."""

    def __init__(self, data):
        magic, version, size = struct.unpack_from('<III', data)
        if magic != 0x46546C67 or version != 2 or size != len(data):
            raise ValueError('is no whole .glb file')
        head = struct.unpack_from('<I', data, 12)[0]
        self.doc, self.body = json.loads(data[20 : 20 + head]), data[28 + head :]
        self.meshes = [self._mesh(m) for m in self.doc.get('meshes', [])]
        self.pictures = [self._view(i['bufferView']) for i in self.doc.get('images', [])]

    @property
    def surfaces(self):
        return [surface for mesh in self.meshes for surface in mesh]

    @property
    def is_packed(self):
        return MESH in self.doc.get('extensionsRequired', [])

    def picture(self, texture):
        """The bytes of what a material names."""
        texture = self.doc['textures'][texture['index']]
        return self.pictures[texture.get('extensions', {}).get(WEBP, texture)['source']]

    def _view(self, i):
        view = self.doc['bufferViews'][i]
        return self.body[view.get('byteOffset', 0) :][: view['byteLength']]

    def _mesh(self, mesh):
        if MESH in mesh.get('extensions', {}):
            return stored.unpacked(self._view(mesh['extensions'][MESH]['bufferView']))
        return [
            {'indices': self._column(p['indices'], 1).reshape(-1, 3).astype(int)}
            | {PLAIN[name]: self._column(i, stored.STREAMS[PLAIN[name]][0]) for name, i in p['attributes'].items()}
            for p in mesh['primitives']
        ]

    def _column(self, i, width):
        accessor = self.doc['accessors'][i]
        kind = NUMBERS[accessor['componentType']]
        return np.frombuffer(self._view(accessor['bufferView']), kind, accessor['count'] * width, accessor.get('byteOffset', 0)).reshape(-1, width)


def read(path):
    return Model(Path(path).read_bytes())


def write(path, surface, pictures=()):
    """A model of one surface. pictures: its colours, and if wanted its shades, as WebP."""
    write_parts(path, {Path(path).stem: surface}, pictures)


def write_parts(path, surfaces, pictures=()):
    """A model with a node for each of the named surfaces, which share their pictures."""
    doc = dict(asset=dict(version='2.0'), scene=0, scenes=[dict(nodes=list(range(len(surfaces))))],
               nodes=[dict(name=name, mesh=i) for i, name in enumerate(surfaces)], meshes=[dict(name=name, primitives=[{}]) for name in surfaces])
    if pictures:
        for mesh in doc['meshes']:
            mesh['primitives'][0]['material'] = 0
        material = dict(name=Path(path).stem, pbrMetallicRoughness=dict(baseColorTexture=dict(index=0), metallicFactor=0, roughnessFactor=0.9))
        if len(pictures) > 1:
            material['occlusionTexture'] = dict(index=1)
        doc.update(materials=[material], textures=[dict(extensions={WEBP: dict(source=i)}) for i in range(len(pictures))],
                   images=[dict(mimeType='image/webp') for _ in pictures], extensionsRequired=[WEBP])
    _save(path, doc, [[surface] for surface in surfaces.values()], pictures)


def _save(path, doc, meshes, pictures):
    """Puts the bytes into the document. Written by hand so that no colour under alpha 0 is touched."""
    body, doc['bufferViews'] = b'', []
    extensions = doc['extensionsRequired'] = sorted({*doc.get('extensionsRequired', []), MESH})
    doc['extensionsUsed'] = sorted({*doc.get('extensionsUsed', []), *extensions})
    places = [m.setdefault('extensions', {}).setdefault(MESH, {}) for m in doc['meshes']] + doc.get('images', [])
    for place, data in zip(places, [*map(stored.mesh, meshes), *pictures], strict=True):
        place['bufferView'] = len(doc['bufferViews'])
        doc['bufferViews'].append(dict(buffer=0, byteOffset=len(body), byteLength=len(data)))
        body += data + bytes(-len(data) % 4)
    doc['buffers'] = [dict(byteLength=len(body))]
    head = json.dumps(doc, separators=(',', ':')).encode()
    head += b' ' * (-len(head) % 4)
    Path(path).parent.mkdir(parents=True, exist_ok=True)
    Path(path).write_bytes(struct.pack('<4sIIII', b'glTF', 2, 28 + len(head) + len(body), len(head), 0x4E4F534A) + head
                           + struct.pack('<II', len(body), 0x004E4942) + body)


def webp(picture, quality=88):
    """Numbers of 0 to 1 as WebP. exact keeps the paint under alpha 0, which carries the shading of the owner's colour."""
    from PIL import Image

    out = io.BytesIO()
    Image.fromarray((np.clip(picture, 0, 1) * 255 + 0.5).astype('uint8')).save(out, 'WEBP', quality=quality, method=6, exact=True)
    return out.getvalue()


def pack(path):
    model = read(path)
    if model.is_packed:
        return
    doc = {key: value for key, value in model.doc.items() if key not in ('accessors', 'samplers')}
    doc['meshes'] = [m | {'primitives': [{k: v for k, v in p.items() if k not in ('attributes', 'indices')} for p in m['primitives']]} for m in doc['meshes']]
    doc['textures'] = [{k: v for k, v in t.items() if k != 'sampler'} for t in doc.get('textures', [])]
    _save(path, {k: v for k, v in doc.items() if v != []}, model.meshes, model.pictures)


if __name__ == '__main__':
    for file in sys.argv[1:]:
        pack(file)
