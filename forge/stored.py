"""Writes and reads the game's stored resources (`.res`): meshes and pictures. README-stored-form.md describes the bytes."""
import struct

import numpy as np
import zstandard

MAGIC, VERSION = b'VRES', 2
PICTURE, MESH = 2, 3
FLOATS, FILE = 1, 2

# name -> numbers a vertex, and how many bits after the point the largest of them keeps; in the order of the mask and of the file
STREAMS = {
    'position': (3, 13),
    'normal': (3, 7),
    'uv': (2, 13),
    'uv2': (2, 8),
    'colour': (4, 8),
    'bones': (4, 8),
    'weights': (4, 8),
}


def write_mesh(path, surfaces):
    """surfaces: a list of dicts with 'indices' (triangles, counter-clockwise), any streams of STREAMS, and 'name' if wanted."""
    with open(path, 'wb') as file:
        file.write(mesh(surfaces))


def mesh(surfaces):
    """The bytes of a mesh."""
    out = []
    for surface in surfaces:
        count = len(surface['position'])
        indices = np.asarray(surface['indices'], int).reshape(-1)
        if count > 65536 or len(indices) % 3 or (len(indices) and indices.max() >= count):
            raise ValueError(f'the triangles do not fit {count} vertices')
        order = slice(None)
        if len(indices):  # vertices in the order in which triangles name them
            used, first = np.unique(indices, return_index=True)
            order = used[np.argsort(first)]
            place = np.zeros(count, int)
            place[order] = np.arange(len(order))
            indices = place[indices]
        mask, data = 0, []
        for bit, (name, (width, bits)) in enumerate(STREAMS.items()):
            if surface.get(name) is None:
                continue
            stream = np.asarray(surface[name], float)
            if stream.shape != (count, width):
                raise ValueError(f'{name} is {stream.shape}, not {(count, width)}')
            mask |= 1 << bit
            data.append(_packed_stream(stream[order], bits, keep_sums=name == 'weights'))
        if len(indices):
            count = len(order)
            unnamed = np.maximum.accumulate(np.concatenate([[0], indices[:-1] + 1]))
            indices = unnamed - indices
        name = surface.get('name', '').encode()
        out += [struct.pack('<IIII', count, len(indices), mask, len(name)), name, *data, _halves(indices)]
    return struct.pack('<4sIII', MAGIC, VERSION, MESH, len(surfaces)) + _packed(out)


def _packed_stream(stream, bits, keep_sums):
    unit = 2.0 ** (np.ceil(np.log2(max(abs(stream).max(initial=0), 1e-6))) - bits)
    numbers = np.round(stream / unit).astype(int)
    if keep_sums:  # of each row, whatever rounding does to its numbers
        numbers[np.arange(len(numbers)), numbers.argmax(1)] += np.round(stream.sum(1) / unit).astype(int) - numbers.sum(1)
    steps = np.diff(numbers, axis=0, prepend=0)
    return struct.pack('<f', unit) + _halves(np.where(steps < 0, -2 * steps - 1, 2 * steps).T)


def _halves(numbers):
    """Whole numbers below 65,536: all low bytes, then all high ones."""
    numbers = np.ascontiguousarray(numbers, '<u2').reshape(-1)
    return (numbers & 255).astype('u1').tobytes() + (numbers >> 8).astype('u1').tobytes()


def write_floats(path, picture):
    """picture: height x width x 4 numbers, top row first."""
    picture = np.ascontiguousarray(picture, '<f4')
    height, width, channels = picture.shape
    if channels != 4:
        raise ValueError(f'{path}: {channels} channels, not 4')
    _save_picture(path, FLOATS, (width, height), _packed([picture.tobytes()]))


def write_colours(path, size, file):
    """file: the bytes of a picture file with 8-bit RGBA; size: its width and height."""
    _save_picture(path, FILE, size, file)


def read(path):
    """A mesh as its list of surfaces; a float picture as an array; colours as the bytes of their picture file. ValueError when
    the file isn't sound."""
    with open(path, 'rb') as file:
        data = file.read()
    try:
        return unpacked(data)
    except (struct.error, zstandard.ZstdError, ValueError) as error:
        raise ValueError(f'{path}: {error}') from None


def unpacked(data):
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


def _read_mesh(data, count):
    at, surfaces = 0, []

    def halves(count):
        nonlocal at
        low, high = np.frombuffer(data, 'u1', 2 * count, at).reshape(2, count).astype(int)
        at += 2 * count
        return low + high * 256

    for _ in range(count):
        vertices, indices, mask, name = struct.unpack_from('<IIII', data, at)
        at += 16 + name
        surface = {'name': data[at - name : at].decode()}
        for bit, (stream, (width, _)) in enumerate(STREAMS.items()):
            if mask >> bit & 1:
                unit = struct.unpack_from('<f', data, at)[0]
                at += 4
                steps = halves(vertices * width).reshape(width, vertices).T
                surface[stream] = (np.cumsum(np.where(steps & 1, -(steps + 1) // 2, steps // 2), 0) * unit).astype('<f4')
        back = halves(indices)
        surface['indices'] = (np.cumsum(back == 0) - (back == 0) - back).reshape(-1, 3)
        surfaces.append(surface)
    if at != len(data):
        raise ValueError(f'{len(data) - at} bytes too many')
    return surfaces


def _packed(pieces):
    return zstandard.ZstdCompressor(level=19).compress(b''.join(pieces))


def _save_picture(path, form, size, rest):
    with open(path, 'wb') as file:
        file.write(struct.pack('<4sIIIII', MAGIC, VERSION, PICTURE, form, *size) + rest)
