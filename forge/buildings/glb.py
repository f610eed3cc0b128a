"""Writes and reads a model of one mesh with one surface as .glb; plain Python and numpy."""
import io
import json
import struct
import numpy as np
from PIL import Image

TYPES = {5121: 'u1', 5123: '<u2', 5125: '<u4', 5126: '<f4'}
WIDTH = dict(SCALAR=1, VEC2=2, VEC3=3, VEC4=4)


def write_glb(path, name, pos, nrm, uv, tri, images, extra=None, cut=False):
    """images: [albedo, occlusion] as WebP bytes. Written by hand so that no colour under alpha 0 is touched."""
    vert = np.concatenate([pos, nrm, uv], 1).astype('<f4')
    _, first, inv = np.unique(np.round(vert, 4), axis=0, return_index=True, return_inverse=True)
    vert = vert[first]
    index = inv.reshape(-1)[np.array(tri).ravel()].astype('<u2' if len(first) < 65536 else '<u4')
    chunks, views = [], []

    def add(data, target=None):
        view = dict(buffer=0, byteOffset=sum(map(len, chunks)), byteLength=len(data))
        views.append({**view, 'target': target} if target else view)
        chunks.append(data + b'\0' * (-len(data) % 4))
        return len(views) - 1

    p, n, u = (np.ascontiguousarray(vert[:, a:b]) for a, b in ((0, 3), (3, 6), (6, 8)))
    kind = 5123 if index.itemsize == 2 else 5125
    accessors = [
        dict(bufferView=add(p.tobytes(), 34962), componentType=5126, count=len(p), type='VEC3', min=p.min(0).tolist(), max=p.max(0).tolist()),
        dict(bufferView=add(n.tobytes(), 34962), componentType=5126, count=len(p), type='VEC3'),
        dict(bufferView=add(u.tobytes(), 34962), componentType=5126, count=len(p), type='VEC2'),
        dict(bufferView=add(index.tobytes(), 34963), componentType=kind, count=len(index), type='SCALAR'),
    ]
    pictures = [add(b) for b in images]
    material = dict(name=name, pbrMetallicRoughness=dict(baseColorTexture=dict(index=0), metallicFactor=0, roughnessFactor=.9))
    if len(images) > 1:
        material['occlusionTexture'] = dict(index=1)
    if cut:
        material.update(alphaMode='MASK', alphaCutoff=.5, doubleSided=True)
    webp = 'EXT_texture_webp'
    attributes = dict(POSITION=0, NORMAL=1, TEXCOORD_0=2)
    doc = dict(
        asset=dict(version='2.0', **({'extras': extra} if extra else {})),
        extensionsUsed=[webp], extensionsRequired=[webp],
        scene=0, scenes=[dict(nodes=[0])], nodes=[dict(name=name, mesh=0)],
        meshes=[dict(name=name, primitives=[dict(attributes=attributes, indices=3, material=0)])],
        materials=[material], samplers=[dict(magFilter=9729, minFilter=9987)],
        textures=[dict(sampler=0, extensions={webp: dict(source=i)}) for i in range(len(images))],
        images=[dict(bufferView=v, mimeType='image/webp') for v in pictures],
        accessors=accessors, bufferViews=views, buffers=[dict(byteLength=sum(map(len, chunks)))])
    head = json.dumps(doc, separators=(',', ':')).encode()
    head += b' ' * (-len(head) % 4)
    body = b''.join(chunks)
    with open(path, 'wb') as f:
        f.write(struct.pack('<III', 0x46546C67, 2, 28 + len(head) + len(body)))
        f.write(struct.pack('<II', len(head), 0x4E4F534A) + head + struct.pack('<II', len(body), 0x004E4942) + body)
    return len(first), len(index) // 3


def read_glb(path):
    """(document, positions, normals, uv, triangles, pictures as bytes) of a file written by write_glb."""
    data = open(path, 'rb').read()
    size = struct.unpack_from('<I', data, 12)[0]
    doc, start = json.loads(data[20:20 + size]), 28 + size

    def view(i):
        v = doc['bufferViews'][i]
        return data[start + v.get('byteOffset', 0):][:v['byteLength']]

    def column(i):
        a = doc['accessors'][i]
        return np.frombuffer(view(a['bufferView']), TYPES[a['componentType']]).reshape(a['count'], WIDTH[a['type']])
    prim = doc['meshes'][0]['primitives'][0]
    pos, nrm, uv = (column(prim['attributes'][k]) for k in ('POSITION', 'NORMAL', 'TEXCOORD_0'))
    return doc, pos, nrm, uv, column(prim['indices']).reshape(-1, 3), [view(i['bufferView']) for i in doc['images']]


def webp(a, quality=88):
    """An array of 0 to 1 as WebP. exact keeps the paint under alpha 0, which carries the shading of the owner's colour."""
    b = io.BytesIO()
    Image.fromarray((np.clip(a, 0, 1) * 255 + .5).astype('uint8')).save(b, 'WEBP', quality=quality, method=6, exact=True)
    return b.getvalue()
