#!/usr/bin/env python3
"""Makes machines, ships and planes.

make.py                      everything that is designed
make.py trireme heavy_tank   these
make.py --look trireme ...   a sheet of them from the game's camera in build/forge/machines.png (no names: all);
                             with --near from close by, with --holes the backs of faces in pink
"""
import os
import sys
import time
from pathlib import Path

HERE = Path(__file__).resolve().parent
ROOT = HERE.parents[1]
if __name__ == '__main__' and sys.executable != '/usr/bin/python3':     # Debian's numpy
    os.execv('/usr/bin/python3', ['/usr/bin/python3', *sys.argv])
sys.path[:0] = [str(HERE), str(HERE.parent / 'buildings')]

import numpy as np  # noqa: E402

import atlas  # noqa: E402
import finish  # noqa: E402
import hulls  # noqa: E402
from parts import Machine  # noqa: E402


def designs():
    import planes
    import sea_old
    import sea_steel
    import vehicles
    return {**sea_old.SHIPS, **sea_steel.SHIPS, **vehicles.VEHICLES, **planes.PLANES}


def fit(k, size):
    """Ships have nothing that must stay where it is, so they are stretched the last centimetres to their box."""
    P = np.concatenate([f[0] for f in k.faces])
    lo, hi = P.min(0), P.max(0)
    f = np.array(size) / (hi - lo)
    if abs(f - 1).max() > .08:
        print(f'{k.name}: stretched by {f.round(2)}, built {(hi - lo).round(2)} for {np.round(size, 2)}')
    middle = np.array([*(lo + hi)[:2] / 2, lo[2]])
    k.faces = [([(p - middle) * f for p in q[0]], *q[1:]) for q in k.faces]


def hull(name, design):
    folder, (x, y, z), _, draft = hulls.HULLS[name]
    m = hulls.metres(name)
    k = Machine(hulls.stem(name), m)
    k.floats, k.draft, k.dusty = folder == hulls.SHIP, draft * m, folder == hulls.VEHICLE
    design(k, x * m, y * m, z * m)
    if folder == hulls.SHIP and name not in hulls.SPIN:
        fit(k, (x * m, z * m, y * m))
    finish.drop_unseen(k)
    q, ppm = atlas.pack(k, k.size)
    picture = finish.paint(k, q, ppm)
    rows, tri = finish.surface(k, q, scale=1 / m)
    path = ROOT / hulls.path(name)
    finish.write(path, {k.name: (rows, tri)}, picture)
    return path, len(tri), ppm


def main(words):
    names = [w for w in words if not w.startswith('--')]
    made = designs()
    if unknown := [n for n in names if n not in made]:
        return f'not designed: {" ".join(unknown)}'
    if '--look' in words:
        import pictures
        pictures.Sheet.holes = '--holes' in words
        ground = 'water' if all(hulls.HULLS[n][0] == hulls.SHIP for n in names or made) else 'earth'
        pictures.field([(n, ROOT / hulls.path(n), hulls.metres(n), hulls.HULLS[n][3] * hulls.metres(n)) for n in names or made],
                       ROOT / 'build/forge/machines.png', *([50, 2, (15, 7.5)] if '--near' in words else [10, 6, (15, 6.5)]), ground=ground)
        return 0
    for name in names or made:
        start = time.time()
        path, triangles, ppm = hull(name, made[name])
        print(f'{name}: {triangles} triangles, {ppm:.0f} px/m, {path.stat().st_size // 1000} kB, {time.time() - start:.1f} s', flush=True)


if __name__ == '__main__':
    sys.exit(main(sys.argv[1:]))
