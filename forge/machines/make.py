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
from functools import partial
from pathlib import Path

HERE = Path(__file__).resolve().parent
ROOT = HERE.parents[1]
if __name__ == '__main__' and sys.executable != '/usr/bin/python3':     # Debian's numpy
    os.execv('/usr/bin/python3', ['/usr/bin/python3', *sys.argv])
sys.path[:0] = [str(HERE), str(HERE.parent / 'buildings')]

import numpy as np  # noqa: E402

import animals  # noqa: E402
import atlas  # noqa: E402
import finish  # noqa: E402
import hulls  # noqa: E402
import siege  # noqa: E402
from parts import Machine  # noqa: E402


def designs():
    import planes
    import sea_old
    import sea_steel
    import vehicles
    return {**sea_old.SHIPS, **sea_steel.SHIPS, **vehicles.VEHICLES, **planes.PLANES, **siege.BODIES, **WHOLE}


def engine(name, design, arm=False):
    """A siege engine, gun or cart; its arm is a file of its own with the hinge at its origin."""
    m = siege.metres(name)
    k = Machine(name + '-arm' * arm, m)
    k.dusty = not arm
    design(k, (hulls.ENGINES[name][0] or 0) * m)
    return write(k, ROOT / f'assets/tolvar/units/machines/{name}/{k.name}.glb')


def early_ram():
    k = Machine('battering-ram', 1.45)
    siege.ram_in_parts(k)
    finish.drop_unseen(k)
    q, ppm = atlas.pack(k, k.size)
    nodes = {}
    for i, name in enumerate(siege.RAM_PARTS):
        rows, tri = finish.surface(k, q, {j for j, p in enumerate(k.part_of) if p == i}, scale=1 / k.metres)
        rows[:, 8] = 0          # the nodes say what moves
        nodes[name] = rows, tri
    path = ROOT / 'assets/tolvar/units/battering-ram/battering-ram.glb'
    finish.write(path, nodes, finish.paint(k, q, ppm))
    return path, sum(len(t) for _, t in nodes.values()), ppm


def write(k, path):
    finish.drop_unseen(k)
    q, ppm = atlas.pack(k, k.size)
    picture = finish.paint(k, q, ppm)
    rows, tri = finish.surface(k, q, scale=1 / k.metres)
    finish.write(path, {k.name: (rows, tri)}, picture)
    return path, len(tri), ppm


def animal(name):
    """A horse looks along +Z, the wolf along +X."""
    k = Machine(name, 1.45)
    with k.at(rot=0 if name == 'wolf' else -90, scale=1.45):
        animals.wolf(k) if name == 'wolf' else animals.horse(k, **animals.HORSES[name])
    path = ROOT / f'assets/tolvar/units/{"wolf" if name == "wolf" else "horse"}/{name}.glb'
    done = write(k, path)
    if name != 'wolf':
        animals.write_seat(path.with_suffix('.json'))
    return done


WHOLE = {'early_ram': early_ram, **{n: partial(animal, n) for n in ('wolf', *animals.HORSES)}}       # these write their own files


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
    return write(k, ROOT / hulls.path(name))


def place(name):
    """What a sheet needs: (name, files with their places, metres a unit, depth in the water)."""
    if name in hulls.HULLS:
        m = hulls.metres(name)
        return name, [(ROOT / hulls.path(name), (0, 0))], m, hulls.HULLS[name][3] * m
    if name == 'early_ram':
        return name, [(ROOT / 'assets/tolvar/units/battering-ram/battering-ram.glb', (0, 0))], 1.45, 0
    if name in WHOLE:
        return name, [(ROOT / f'assets/tolvar/units/{"wolf" if name == "wolf" else "horse"}/{name}.glb', (0, 0))], 1.45, 0, 0 if name == 'wolf' else 90
    folder = ROOT / 'assets/tolvar/units/machines' / name
    files = [(folder / f'{name}.glb', (0, 0))]
    if name in siege.ARMS:
        files.append((folder / f'{name}-arm.glb', hulls.ENGINES[name][3]))
    return name, files, siege.metres(name), 0


def main(words):
    names = [w for w in words if not w.startswith('--')]
    made = designs()
    if unknown := [n for n in names if n not in made]:
        return f'not designed: {" ".join(unknown)}'
    if '--look' in words:
        import pictures
        pictures.Sheet.holes = '--holes' in words
        names = names or list(made)
        ground = 'water' if all(n in hulls.HULLS and hulls.HULLS[n][0] == hulls.SHIP for n in names) else 'earth'
        pictures.field([place(n) for n in names], ROOT / 'build/forge/machines.png',
                       *([50, 2, (15, 7.5)] if '--near' in words else [10, 6, (15, 6.5)]), ground=ground)
        return 0
    for name in names or made:
        start = time.time()
        path, triangles, ppm = made[name]() if name in WHOLE else (hull if name in hulls.HULLS else engine)(name, made[name])
        if name in siege.ARMS:
            engine(name, siege.ARMS[name], True)
        print(f'{name}: {triangles} triangles, {ppm:.0f} px/m, {path.stat().st_size // 1000} kB, {time.time() - start:.1f} s', flush=True)


if __name__ == '__main__':
    sys.exit(main(sys.argv[1:]))
