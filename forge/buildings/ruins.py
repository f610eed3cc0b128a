#!/usr/bin/env python3
"""Breaks the delivered buildings: one mesh each that the game shows when they are badly hurt.

ruins.py [stem ...]   writes ruin/<stem>-damage.res beside the models, all of them without a name

A vertex's colour says what is left of it: blue above a half stands at the first level of damage, alpha at the second;
red and green are its shade at these levels. The cut runs where the value crosses a half, between the corners of a triangle.
"""
import sys
import zlib
from pathlib import Path
import numpy as np

HERE = Path(__file__).resolve().parent
sys.path[:0] = [str(HERE), str(HERE.parent)]
import models  # noqa: E402
import stored  # noqa: E402

MODELS = HERE.parents[1] / 'assets/tolvar/world/models/buildings'
FINE = 1.5                      # metres: longest side of a triangle that a cut runs through
INSIDE = .07                    # thickness of a broken wall
CELL = .5                       # for finding what hangs in the air
BREAK, SPOTS, WANTED = .6, 8, 4
STEPS = np.array([1024] * 3 + [64] * 3 + [4096] * 2)       # of a position, a normal, a place in the picture


class Noise:
    """Smooth value noise in space, -1 to 1."""
    def __init__(s, rng, size):
        s.grid, s.size = rng.uniform(-1, 1, (24, 24, 24)), size

    def __call__(s, p):
        q = p / s.size + 100
        i = np.floor(q).astype(int)
        t = q - i
        t = t * t * (3 - 2 * t)
        out = 0
        for a in (0, 1):
            for b in (0, 1):
                for c in (0, 1):
                    w = abs(1 - a - t[:, 0]) * abs(1 - b - t[:, 1]) * abs(1 - c - t[:, 2])
                    out = out + w * s.grid[(i[:, 0] + a) % 24, (i[:, 1] + b) % 24, (i[:, 2] + c) % 24]
        return out


def wounds(rng, points, lo, hi):
    """Two functions of space, one a level: metres that a point lies outside the broken parts (negative: gone);
    and the middles of the wounds, the first four of them of the first level."""
    size = hi - lo
    wide = max(size[0], size[2])
    high = points[points[:, 1] > lo[1] + .42 * size[1]]
    front = high[high[:, 2] > lo[2] + .35 * size[2]]            # most wounds where the camera sees them
    rough, fine = Noise(rng, 1.6), Noise(rng, .5)
    spots = []
    for k in range(9):
        from_where = front if len(front) and k % 3 != 2 else high
        spots.append((from_where[rng.integers(len(from_where))], rng.uniform(.085, .13) * wide + .25))

    def level(n, grow, top):
        def depth(p):
            d = np.min([np.linalg.norm((p - c) * (1, .8, 1), axis=1) - r * grow for c, r in spots[:n]], axis=0)
            d = d + .38 * rough(p) + .16 * fine(p)
            return np.minimum(d, lo[1] + size[1] * top + .9 * rough(p * .5) + .3 * \
                              fine(p) - p[:, 1])      # the very top is always gone
        return depth
    return level(4, 1.0, .97), level(9, 1.45, .80), [c for c, _ in spots]


def strewn(corners, values):
    """Points all over the triangles, no further apart than a cell, with the value there."""
    long = np.linalg.norm(corners - np.roll(corners, -1, 1), axis=2).max(1)
    steps = np.ceil(long / (CELL * .8)).astype(int).clip(1)
    points, found = [], []
    for n in np.unique(steps):
        some = steps == n
        w = np.array([(i, j, n - i - j) for i in range(n + 1) for j in range(n + 1 - i)]) / n
        points.append(np.einsum('wk,tkc->twc', w, corners[some]).reshape(-1, 3))
        found.append(np.einsum('wk,tk->tw', w, values[some]).ravel())
    return np.concatenate(points), np.concatenate(found)


def hangs(points, triangles, depth):
    """Which vertices stand and have nothing below them to carry them."""
    lo = points.min(0)
    every, deep = strewn(points[triangles], depth[triangles])
    cell = np.floor((every - lo) / CELL).astype(int) + 1
    full = np.zeros(cell.max(0) + 2, bool)
    full[tuple(cell[deep >= 0].T)] = True
    held = np.zeros_like(full)
    held[:, :3] = full[:, :3]                                   # on the ground
    while True:
        grown = held.copy()
        for axis in range(3):
            for step in (-1, 1):
                grown |= np.roll(grown, step, axis)
        grown &= full
        if (grown == held).all():
            break
        held = grown
    return (depth >= 0) & ~held[tuple((np.floor((points - lo) / CELL).astype(int) + 1).T)]


def spread(pool, start, by_mean, spacing):
    """Points of a pool far from each other, up to eight; the first is the highest, or the one nearest the middle."""
    if not len(pool):
        return start
    pool = pool[::max(1, len(pool) // 1500)]
    spots = list(start) or [pool[np.argmin(np.linalg.norm(pool - pool.mean(0), axis=1)) if by_mean else np.argmax(pool[:, 1])]]
    while len(spots) < SPOTS:
        far = np.min([np.linalg.norm(pool - s, axis=1) for s in spots], axis=0)
        i = int(np.argmax(far))
        if far[i] < spacing:
            break
        spots.append(pool[i])
    return spots


def fire_spots(points, colour, intact, level):
    """Where fire breaks out at a level of damage: at dark places beside what is gone, far from each other."""
    lo, hi = intact.min(0), intact.max(0)
    low = lo[1] + .18 * (hi[1] - lo[1])
    stands = colour[:, 1 + level] >= .5
    shade = colour[:, level - 1]

    def cells(p):
        return np.floor(p / BREAK).astype(int)

    def around(c, n):
        r = range(-n, n + 1)
        return {(x + i, y + j, z + k) for x, y, z in c for i in r for j in r for k in r}
    filled = around({tuple(c) for c in cells(points[stands])}, 1)
    gone = {tuple(c) for c in cells(intact[intact[:, 1] >= low])} - filled
    beside = around(gone, 2)
    use = stands & (points[:, 1] >= low)
    standing, tone = points[use], shade[use]
    if not len(standing):
        return []
    near = np.array([tuple(c) in beside for c in cells(standing)])
    dark = (tone <= .8) | near
    light = ~dark & (tone <= .95)
    space = max(.8, .1 * max(hi[0] - lo[0], hi[2] - lo[2]))
    spots = spread(standing[dark], [], False, space)
    if len(spots) < WANTED:
        spots = spread(standing[light], spots, False, space)
    if len(spots) < WANTED:
        top = max(low, standing[:, 1].max())
        spots = spread(standing[standing[:, 1] >= top - .3 * (top - low)], spots, True, space)
    return spots


def split(vertex, triangles, cuts):
    """Halve the longest side of every triangle that a cut runs through, until all of these are fine."""
    while True:
        p = vertex[triangles][..., :3]
        sides = np.linalg.norm(p - np.roll(p, -1, 1), axis=2)
        longest = sides.argmax(1)
        middle = p.mean(1)
        reach = np.linalg.norm(p - middle[:, None], axis=2).max(1)
        coarse = np.flatnonzero(sides.max(1) > FINE)
        if len(coarse):
            near = np.min([abs(cut(middle[coarse])) for cut in cuts], axis=0)
            coarse = coarse[near < reach[coarse] * .9]
        if not len(coarse):
            return vertex, triangles
        i = longest[coarse]
        a, b, c = (triangles[coarse, (i + k) % 3] for k in range(3))
        edges, index = np.unique(np.sort(np.stack([a, b], 1), 1), axis=0, return_inverse=True)
        new = vertex[edges].mean(1)
        new[:, 3:6] /= np.linalg.norm(new[:, 3:6], axis=1, keepdims=True) + 1e-9
        m = len(vertex) + index.reshape(-1)
        vertex = np.concatenate([vertex, new])
        rest = np.delete(triangles, coarse, 0)
        triangles = np.concatenate([rest, np.stack([a, m, c], 1), np.stack([m, b, c], 1)])


def rubble(rng, v, colour, t, middles, lo, hi):
    """A heap under every wound, in the colours of what fell."""
    for i, middle in enumerate(middles):
        near = np.argsort(np.linalg.norm(v[t[:, 0], :3] - middle, axis=1))[:40]
        corners = v[t[near]]
        big = corners[np.argmax(np.linalg.norm(np.cross(corners[:, 1, :3] - corners[:, 0, :3],
                      corners[:, 2, :3] - corners[:, 0, :3]), axis=1))]
        uv = big[:, 6:8]
        r, h = rng.uniform(.55, .95), rng.uniform(.35, .65)
        x = np.clip(middle[0] + rng.uniform(-.3, .3), lo[0] + r, hi[0] - r)
        z = np.clip(middle[2] + rng.uniform(0, .9), lo[2] + r, hi[2] - r)
        n, rings = 9, ((1.0, 0), (.62, .62), (.2, 1.0))
        points, places = [], []
        for q, up in rings:
            for k in range(n):
                a, f = 2 * np.pi * k / n + .3 * up, q * rng.uniform(.75, 1.1)
                points.append((x + r * f * np.cos(a), h * up * rng.uniform(.75, 1.1), z + r * f * np.sin(a)))
                w = rng.dirichlet((1, 1, 1))
                places.append(w @ uv)
        points = np.array(points)
        out = points - (x, -h * .8, z)
        new = np.concatenate([points, out / np.linalg.norm(out, axis=1, keepdims=True), places], 1)
        s = len(v)
        quads = [(s + j * n + k, s + j * n + (k + 1) % n, s + (j + 1) * n + (k + 1) % n, s + (j + 1) * n + k) for j in (0,
                 1) for k in range(n)]
        faces = [f for a, b, c, d in quads for f in ((a, d, c), (a, c, b))] + [(s + 2 * n, s + 2 * n + k + 1,
                 s + 2 * n + k) for k in range(1, n - 1)]
        shade = rng.uniform(.55, .9, (len(new), 1))
        v = np.concatenate([v, new])
        colour = np.concatenate([colour, np.concatenate([shade, shade * .75, np.full((len(new), 1), float(i < 4)),
                                np.ones((len(new), 1))], 1)])
        t = np.concatenate([t, faces])
    return v, colour, t


def broken(path):
    """(surface, the two lists of fire spots) of a delivered model."""
    pos, nrm, uv, tri = (models.read(path).surfaces[0][k] for k in ('position', 'normal', 'uv', 'indices'))
    lo, hi = pos.min(0).astype(float), pos.max(0).astype(float)
    if path.stem.startswith('dock') and path.stem != 'dock-stone':
        lo[1] = 0                                               # what is under water doesn't burn
    q = pos[tri]                                                # grass and pebbles burn and leave nothing
    area = np.linalg.norm(np.cross(q[:, 1] - q[:, 0], q[:, 2] - q[:, 0]), axis=1) / 2
    tri = tri[(area > .02) | (q[..., 1].max(1) > lo[1] + .36)]
    rng = np.random.default_rng(zlib.crc32(path.stem.encode()))
    first, second, middles = wounds(rng, pos.astype(float), lo, hi)
    v, t = split(np.concatenate([pos, nrm, uv], 1).astype(float), tri.astype(int), (first, second))
    p = v[:, :3]
    deep = [first(p), second(p)]
    for d in deep:
        d[hangs(p, t, d)] = -.3
    deep[1] = np.minimum(deep[1], deep[0])                      # nothing stands up again
    stands = [np.clip(.5 + d / 1.2, 0, 1) for d in deep]
    soot = Noise(rng, 1.1)(p)
    shades = [np.clip(s0 + np.clip(d, 0, reach) / reach * (1 - s0) + .06 * soot, .25, 1)
                      for d, reach, s0 in ((deep[0], 1.3, .42), (deep[1], 2.2, .30))]
    colour = np.stack([*shades, *stands], 1)
    # the inner sides of walls and roofs, so that one doesn't look through the building
    near = (abs(deep[0][t]) < .6).any(1) | (abs(deep[1][t]) < .6).any(1)
    area = np.linalg.norm(np.cross(p[t[:, 1]] - p[t[:, 0]], p[t[:, 2]] - p[t[:, 0]]), axis=1) / 2
    inner = t[(area > np.where(near, .15, 1.0)) & (p[t][..., 1].max(1) > lo[1] + .3)]
    used, back = np.unique(inner, return_inverse=True)
    w = v[used].copy()
    w[:, :3] -= w[:, 3:6] * INSIDE
    w[:, 3:6] *= -1
    dark = colour[used].copy()
    dark[:, :2] *= .45
    t = np.concatenate([t, back.reshape(-1, 3)[:, ::-1] + len(v)])
    v, colour = np.concatenate([v, w]), np.concatenate([colour, dark])
    if lo[1] > -.1:
        v, colour, t = rubble(rng, v, colour, t, middles, lo, hi)
    keep = (colour[t][..., 2:] >= .5).any((1, 2))                     # gone from the first level on: nobody ever sees it
    kept, index = np.unique(t[keep], return_inverse=True)
    v, colour = v[kept], colour[kept]
    spots = [fire_spots(v[:, :3], colour, pos, level) for level in (1, 2)]
    v = np.round(v * STEPS) / STEPS                              # short numbers pack well
    surface = dict(position=v[:, :3], normal=v[:, 3:6], uv=v[:, 6:8], colour=np.round(colour * 64) / 64,
                   indices=index.reshape(-1, 3))
    return surface, spots


def main(stems):
    out = MODELS / 'ruin'
    out.mkdir(parents=True, exist_ok=True)
    total = 0
    for path in sorted(MODELS.glob('*.glb')):
        if stems and path.stem not in stems:
            continue
        surface, spots = broken(path)
        if min(map(len, spots)) < 2:
            print(f'{path.stem}: only {[len(s) for s in spots]} places for fire')
        target = out / f'{path.stem}-damage.res'
        places = [dict(name='fire_spots', position=np.array(s).reshape(-1, 3), indices=[]) for s in spots]
        stored.write_mesh(target, [surface, *places])
        total += target.stat().st_size
    print(f'{total // 1000} kB of broken buildings')


if __name__ == '__main__':
    main(sys.argv[1:])
