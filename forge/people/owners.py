"""How much of its owner's colour each person shows, and how much that looks like another owner's.

    python3 forge/people/owners.py                            a line for each role; ends with 1 if one fails
    python3 forge/people/owners.py out.png [safe] [role ...]  every role for all eight owners, 45 pixels high; safe: with
                                                              the colours for colour-blind eyes

Needs numpy and PIL."""
import io
import os
import sys

HERE = os.path.dirname(os.path.abspath(__file__))
ROOT = os.path.dirname(os.path.dirname(HERE))
sys.path[:0] = [HERE, os.path.dirname(HERE)]

import numpy as np
from PIL import Image

import stored
from cloth import owned

OWNERS = '3acac3 de6753 e0a13a 7f6ad6 4f7fe8 6cc24a e070b0 e8e4d8'.split()  # view/palette.h
SAFE = '56b4e9 e69f00 f0e442 cc79a7 0072b2 009e73 d55e00 e8e4d8'.split()
OWN, FOREIGN = 0.125, 0.05  # at least, at most: shares of what the camera sees
PITCH = 50


def linear(c):
    return np.asarray(c, float) ** 2.2


def rgb(text):
    return linear([int(text[i : i + 2], 16) / 255 for i in (0, 2, 4)])


def seen(mesh, picture, yaw, pixels=90):
    """what the game's camera sees: a picture of linear colours with the owner's share, the light on it, and where somebody is"""
    v, n, uv = mesh['position'], mesh['normal'], mesh['uv']
    f = np.asarray(mesh['indices']).reshape(-1, 3)
    a, p = np.radians((yaw, PITCH))
    turn = np.array([[np.cos(a), 0, np.sin(a)], [0, 1, 0], [-np.sin(a), 0, np.cos(a)]])
    tilt = np.array([[1, 0, 0], [0, np.cos(p), -np.sin(p)], [0, np.sin(p), np.cos(p)]])
    P, N = v @ turn.T @ tilt.T * pixels / np.ptp(v[:, 1]), n @ turn.T
    a, b, c = (P[f[:, i]] for i in range(3))
    area = np.linalg.norm(np.cross(b - a, c - a), axis=1) / 2
    tri = np.repeat(np.arange(len(f)), np.ceil(area * 8).astype(int) + 1)
    r, s = np.random.default_rng(1).random((2, len(tri)))
    r, s = np.where(r + s > 1, 1 - r, r), np.where(r + s > 1, 1 - s, s)
    w = np.stack([1 - r - s, r, s], 1)[..., None]
    at = lambda of: (of[f[tri]] * w).sum(1)
    Q = at(P)
    x, y = (Q[:, 0] + pixels * 0.5).astype(int), (pixels * 1.05 - Q[:, 1]).astype(int)
    inside = (x >= 0) & (x < pixels) & (y >= 0) & (y < pixels * 1.25)
    order = np.argsort(Q[:, 2], kind='stable')  # the nearest is written last
    order = order[inside[order]]
    t = (at(uv)[order] * len(picture)).astype(int).clip(0, len(picture) - 1)
    out = np.zeros((int(pixels * 1.25), pixels, 6))
    texel = picture[t[:, 1], t[:, 0]]
    sun = np.clip(at(N)[order] @ (0.45, 0.75, 0.48), 0, 1)
    out[y[order], x[order]] = np.concatenate([linear(texel[:, :3]), owned(texel[:, 3:]), 0.45 + 0.75 * sun[:, None], 0 * sun[:, None] + 1], 1)
    return out


def lab(colour):
    xyz = colour @ np.array([[0.4125, 0.2127, 0.0193], [0.3576, 0.7152, 0.1192], [0.1804, 0.0722, 0.9503]]) / (0.9505, 1, 1.089)
    f = np.cbrt(np.maximum(xyz, 0.0089))
    return np.stack([116 * f[..., 1] - 16, 500 * (f[..., 0] - f[..., 1]), 200 * (f[..., 1] - f[..., 2])], -1)


def foreign(colour):
    """where paint could be taken for an owner's. Skin, leather and bronze lie near red and gold: only strong paint counts there."""
    L, a, b = np.moveaxis(lab(colour), -1, 0)
    C, out = np.hypot(a, b), np.zeros(L.shape, bool)
    for owner in OWNERS[:-1]:
        l, u, v = lab(rgb(owner))
        c, apart = np.hypot(u, v), np.abs(np.angle((a + 1j * b) * (u - 1j * v), deg=True))
        warm = 0 < np.degrees(np.arctan2(v, u)) < 90
        out |= (C > 0.8 * c) & (apart < 12) if warm else (C / np.maximum(L, 1) > 0.55 * c / l) & (C > 16) & (apart < 22)
    return out


def shares(mesh, picture):
    """(owner's colour, another owner's) from three sides"""
    points = np.concatenate([s[s[..., 5] > 0] for s in (seen(mesh, picture, yaw, 60) for yaw in (0, 120, 240))])
    own = points[:, 3]
    return own.mean(), ((own < 0.5) & foreign(points[:, :3])).mean()


def body(role, folder=f'{ROOT}/view/units/baked/approved'):
    picture = Image.open(io.BytesIO(stored.read(f'{folder}/{role}_albedo.res')))
    return stored.read(f'{folder}/{role}.res')[0], np.asarray(picture) / 255


def sheet(path, palette, bodies, size=45, times=2):
    """rows of everybody, once for each owner, on grass"""
    columns, wide, tall = 3, int(size * 0.72), int(size * 1.25)
    rows = -(-len(bodies) // columns)
    page = np.ones((rows * tall, columns * (8 * wide + 10), 3)) * (0.13, 0.15, 0.055)
    for i, (mesh, picture) in enumerate(bodies):
        s = seen(mesh, picture, 25 if i % 2 else -30, size * 2)
        for k, owner in enumerate(palette):
            c = s[..., :3] * (1 + (rgb(owner) * 1.75 - 1) * s[..., 3:4]) * s[..., 4:5] * 1.5
            c = c * s[..., 5:] + (0.13, 0.15, 0.055) * (1 - s[..., 5:])
            c = c[: tall * 2].reshape(tall, 2, size, 2, 3).mean((1, 3))
            off = (size - wide) // 2
            y, x = i // columns * tall, i % columns * (8 * wide + 10) + k * wide
            page[y : y + tall, x : x + wide] = c[:, off : off + wide]
    im = Image.fromarray((np.clip(page, 0, 1) ** (1 / 2.2) * 255).astype(np.uint8))
    im.resize((im.width * times, im.height * times), Image.BICUBIC).save(path)


if __name__ == '__main__':
    from audit import NAMES

    words = sys.argv[1:]
    names = [w for w in words if w in NAMES] or NAMES
    if words and words[0].endswith('.png'):
        sheet(words[0], SAFE if 'safe' in words else OWNERS, [body(n) for n in names])
    else:
        wrong = 0
        for name in names:
            own, other = shares(*body(name))
            bad = own < OWN or other > FOREIGN
            wrong += bad
            print(f'{name:24}{own:5.0%} owner{other:5.0%} others{"   !" if bad else ""}')
        sys.exit(int(wrong > 0))
