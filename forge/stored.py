"""Writes and reads the game's stored resources (`.res`): meshes and pictures. README-stored-form.md describes the bytes."""
import struct

import numpy as np
import zstandard

MAGIC, VERSION = b'VRES', 2
MESH, PICTURE = 1, 2
FLOATS, FILE = 1, 2

# name -> numbers a vertex, in the order of the mask's bits and of the file
STREAMS = {'position': 3, 'normal': 3, 'uv': 2, 'uv2': 2, 'colour': 4, 'bones': 4, 'weights': 4}


def write_mesh(path, surfaces):
    """surfaces: a list of dicts with 'indices' (triangles, counter-clockwise), any streams of STREAMS, and 'name' if wanted."""
    out = []
    for surface in surfaces:
        count = len(surface['position'])
        indices = np.ascontiguousarray(surface['indices'], '<u4').reshape(-1)
        if len(indices) % 3 or (len(indices) and indices.max() >= count):
            raise ValueError(f'{path}: the triangles do not fit {count} vertices')
        mask, data = 0, []
        for bit, (name, width) in enumerate(STREAMS.items()):
            if surface.get(name) is None:
                continue
            stream = np.ascontiguousarray(surface[name], '<f4')
            if stream.shape != (count, width):
                raise ValueError(f'{path}: {name} is {stream.shape}, not {(count, width)}')
            mask |= 1 << bit
            data.append(stream.tobytes())
        name = surface.get('name', '').encode()
        out.append(struct.pack('<IIII', count, len(indices), mask, len(name)))
        out += [name + bytes(-len(name) % 4), *data, indices.tobytes()]
    _save(path, struct.pack('<II', MESH, len(surfaces)), _packed(out))


def write_floats(path, picture):
    """picture: height x width x 4 numbers, top row first."""
    picture = np.ascontiguousarray(picture, '<f4')
    height, width, channels = picture.shape
    if channels != 4:
        raise ValueError(f'{path}: {channels} channels, not 4')
    _save(path, struct.pack('<IIII', PICTURE, FLOATS, width, height), _packed([picture.tobytes()]))


def write_colours(path, size, file):
    """file: the bytes of a picture file with 8-bit RGBA; size: its width and height."""
    _save(path, struct.pack('<IIII', PICTURE, FILE, *size), file)


def read(path):
    """A mesh as its list of surfaces; a float picture as an array; colours as the bytes of their picture file. ValueError when
    the file isn't sound."""
    with open(path, 'rb') as file:
        data = file.read()
    try:
        magic, version, kind, what = struct.unpack_from('<4sIII', data)
        if magic != MAGIC or version != VERSION:
            raise ValueError('not a stored resource of this version')
        if kind == MESH:
            return _read_mesh(zstandard.decompress(data[16:]), what)
        if kind == PICTURE and what in (FLOATS, FILE):
            width, height = struct.unpack_from('<II', data, 16)
            if what == FILE:
                return data[24:]
            return np.frombuffer(zstandard.decompress(data[24:]), '<f4').reshape(height, width, 4)
        raise ValueError('of an unknown kind')
    except (struct.error, zstandard.ZstdError, ValueError) as error:
        raise ValueError(f'{path}: {error}') from None


def _read_mesh(data, count):
    at, surfaces = 0, []
    for _ in range(count):
        vertices, indices, mask, name = struct.unpack_from('<IIII', data, at)
        at += 16
        surface = {'name': data[at : at + name].decode()}
        at += name + -name % 4
        for bit, (stream, width) in enumerate(STREAMS.items()):
            if mask >> bit & 1:
                surface[stream] = np.frombuffer(data, '<f4', vertices * width, at).reshape(vertices, width)
                at += vertices * width * 4
        surface['indices'] = np.frombuffer(data, '<u4', indices, at)
        at += indices * 4
        surfaces.append(surface)
    if at != len(data):
        raise ValueError(f'{len(data) - at} bytes too many')
    return surfaces


def _packed(pieces):
    return zstandard.ZstdCompressor(level=19).compress(b''.join(pieces))


def _save(path, head, rest):
    with open(path, 'wb') as file:
        file.write(struct.pack('<4sI', MAGIC, VERSION) + head + rest)
