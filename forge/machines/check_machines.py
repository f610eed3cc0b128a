#!/usr/bin/env python3
"""Refuses machines, ships and planes that the game couldn't move rightly.

check_machines.py [folder of the game]   all delivered files; those still missing are only listed
"""
import json
import math
import struct
import sys
from pathlib import Path

HERE = Path(__file__).resolve().parent
sys.path[:0] = [str(HERE), str(HERE.parent / 'buildings')]
import hulls  # noqa: E402
from check_models import Model, holes, mask_bytes  # noqa: E402

MOST_BYTES, MOST_TRIANGLES = 400_000, 2000          # above 2000 triangles the game would want a second, coarser file
MOST_HOLES = .035                                   # share of the rays from the game's camera that meet the back of a face; thin sheets have open edges
CLOSE = .02                                         # of the file's units: 4 to 10 cm


def box(points):
    return [(min(a), max(a)) for a in zip(*points)]


def moving(m):
    """{part number: its corners}"""
    points = m.surfaces[0]['position'].tolist()
    numbers = m.surfaces[0]['uv2'][:, 0].tolist() if 'uv2' in m.surfaces[0] else [0] * len(points)
    parts = {}
    for number, point in zip(numbers, points):
        parts.setdefault(round(number), []).append(point)
    return parts, points


def around(kind, hub, point):
    """Distance of a point from the axle that it turns about."""
    a, b = {hulls.WHEELS: (0, 1), hulls.PROPELLERS: (1, 2), hulls.FANS: (0, 2)}[kind]
    return math.hypot(point[a] - hub[a], point[b] - hub[b]), point[a] - hub[a], point[b] - hub[b]


def hub_faults(name, parts):
    kind, part, hubs = hulls.SPIN[name]
    near = [[] for _ in hubs]
    for p in parts.get(part, []):
        found = [around(kind, h, p) for h in hubs]
        i = min(range(len(hubs)), key=lambda i: found[i][0])
        near[i].append(found[i])
    for hub, points in zip(hubs, near):
        where = ', '.join(f'{c:.3f}' for c in hub[:3])
        if not points:
            yield f'has nothing that turns at {where}'
            continue
        reach = max(p[0] for p in points)
        if math.hypot(*(sum(p[i] for p in points) / len(points) for i in (1, 2))) > CLOSE:
            yield f'has a wheel beside its axle at {where}'
        if hub[3] and abs(reach - hub[3]) > CLOSE:
            yield f'has a wheel of radius {reach:.3f} at {where}, not {hub[3]:.3f}'


def turret_faults(name, parts):
    pivot, kick = hulls.TURRETS[name]
    if kick and 1 not in parts:
        yield 'has no barrel that kicks'
    if not pivot:
        return
    if 2 not in parts:
        yield 'has no turret'
        return
    foot = min(p[1] for p in parts[2])
    (x0, x1), _, (z0, z1) = box([p for p in parts[2] if p[1] < foot + .004])
    if math.dist((foot, (x0 + x1) / 2, (z0 + z1) / 2), (pivot[1], pivot[0], pivot[2])) > 2 * CLOSE:
        yield f'turns its turret about {pivot}, but it stands on ({(x0 + x1) / 2:.3f}, {foot:.3f}, {(z0 + z1) / 2:.3f})'


def faults(name, data):
    """Everything that is wrong with a delivered hull, in words."""
    m = Model(data)
    if len(m.surfaces) != 1 or [n for n in m.doc['nodes'] if set(n) & {'matrix', 'translation', 'rotation', 'scale'}]:
        return ['must be one surface at the origin']
    found = []
    triangles = m.surfaces[0]['indices'].tolist()
    if len(triangles) > MOST_TRIANGLES:
        found.append(f'has {len(triangles)} triangles, more than {MOST_TRIANGLES}')
    if len(data) > MOST_BYTES:
        found.append(f'is {len(data) // 1000} kB, more than {MOST_BYTES // 1000}')
    parts, points = moving(m)
    sides = box(points)
    size = [b - a for a, b in sides]
    if any(abs(a - b) > CLOSE for a, b in zip(size, hulls.HULLS[name][1])):
        found.append(f'measures {" x ".join(f"{s:.3f}" for s in size)}, not {" x ".join(map(str, hulls.HULLS[name][1]))}')
    if abs(sides[1][0]) > CLOSE or any(abs(a + b) > 2 * CLOSE for a, b in (sides[0], sides[2])):
        found.append(f'stands beside its place: {sides}')
    albedo = m.doc['materials'][0]['pbrMetallicRoughness'].get('baseColorTexture')
    if not albedo or mask_bytes(m.picture(albedo)) < 20:
        found.append("shows nothing in the owner's colour")
    share = 0 if found else holes(points, triangles, [i * math.pi / 2 + .4 for i in range(4)])
    if share > MOST_HOLES:
        found.append(f'has holes: {share:.1%} of the rays look into the back of a face')
    if name in hulls.SPIN:
        found += hub_faults(name, parts)
    if name in hulls.TURRETS:
        found += turret_faults(name, parts)
    if name in hulls.LEGS and 4 not in parts:
        found.append('has no legs')
    return found


def engine_faults(name, data):
    """What is wrong with a siege engine, gun or cart."""
    long, _, wheels, _ = hulls.ENGINES[name]
    m = Model(data)
    parts, points = moving(m)
    (x0, x1), (y0, _), (z0, z1) = box(points)
    if len(m.surfaces) != 1 or len(data) > MOST_BYTES:
        yield 'must be one surface, and small'
    if long and (abs(x1 - x0 - long) > CLOSE or z1 - z0 > x1 - x0):
        yield f'is {x1 - x0:.3f} long, not {long}'
    if abs(y0) > CLOSE:
        yield f'stands at {y0:.3f}'
    for x, y, r in wheels:
        near = [p for p in parts.get(3, []) if math.hypot(p[0] - x, p[1] - y) < r + CLOSE]
        if not near or abs(max(p[0] for p in near) - x - r) > CLOSE or abs(min(p[0] for p in near) - x + r) > CLOSE:
            yield f'has no wheel of radius {r} at {x}, {y}'


def animal_faults(file, along):
    """along: the axis that it looks along, none for people. Horses and riders look along +Z, the wolf along +X; all stand on the ground."""
    data = file.read_bytes()
    m = Model(data)
    sides = box(m.surfaces[0]['position'].tolist())
    size = [b - a for a, b in sides]
    if len(m.surfaces) != 1 or len(data) > MOST_BYTES:
        yield 'must be one surface, and small'
    if abs(sides[1][0]) > .03:
        yield f'stands at {sides[1][0]:.3f}'
    if along is not None and size[along] < size[2 - along]:
        yield 'looks to the side'
    if along is None and not 1.7 < size[1] < 2.05:
        yield f'is {size[1]:.2f} m tall'


def rig_faults(folder):
    """The clips must hold every row and bone that the document names, and every rider his skins."""
    document = json.loads((folder / 'horse.json').read_text())
    width, height = struct.unpack_from('<II', (folder / 'horse_motion.res').read_bytes(), 16)
    if width != 2 * len(document['bones']):
        yield f'has {width} numbers a row for {len(document["bones"])} bones'
    for rider, horse in hulls.RIDERS.items():
        row = document['riders'][rider]
        if row['first'] + len(row['slots']) * document['frames'] > height:
            yield f'lacks rows for the clips of {rider}'
        for skin in (f'{horse}_skin', f'{rider}_rider_skin', f'{rider}_rider_skin_far'):
            if not (folder / f'{skin}.res').exists():
                yield f'lacks {skin}'


def main(root):
    missing, found = [], []
    for name in hulls.HULLS:
        file = root / hulls.path(name)
        if file.exists():
            found += [f'{name} {fault}' for fault in faults(name, file.read_bytes())]
        else:
            missing.append(name)
    for name, (_, _, _, hinge) in hulls.ENGINES.items():
        file = root / f'assets/tolvar/units/machines/{name}/{name}.glb'
        for f in [file] + [file.with_stem(f'{name}-arm')] * bool(hinge):
            if not f.exists():
                missing.append(f.stem)
        if file.exists():
            found += [f'{name} {fault}' for fault in engine_faults(name, file.read_bytes())]
    units = root / 'assets/tolvar/units'
    for stem, along in {'wolf/wolf': 0, **{f'horse/{h}': 2 for h in hulls.HORSES}, **{f'{r}/{r}': None for r in hulls.RIDERS}}.items():
        file = units / f'{stem}.glb'
        beside = {2: file.with_suffix('.json'), None: units / f'{stem}-landmarks.json'}.get(along, file)
        if file.exists() and beside.exists():
            found += [f'{file.stem} {fault}' for fault in animal_faults(file, along)]
        else:
            missing.append(file.stem)
    rig = root / 'view/units/baked/horse'
    if (rig / 'horse.json').exists():
        found += [f'the horses\' rig {fault}' for fault in rig_faults(rig)]
    else:
        missing.append('horse.json')
    print(*found, sep='\n', end='\n' if found else '')
    print('still missing: ' + ' '.join(missing) if missing else 'everything is delivered')
    return bool(found)


if __name__ == '__main__':
    sys.exit(main(Path(sys.argv[1]) if sys.argv[1:] else HERE.parents[1]))
