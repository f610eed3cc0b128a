#!/usr/bin/env python3
"""Refuses buildings that the game couldn't use.

check_models.py [folder]   all delivered models; those still missing are only listed
"""
import math
import struct
import sys
from pathlib import Path

sys.path.append(str(Path(__file__).resolve().parents[1]))
from models import Model  # noqa: E402

FOLDER = Path(__file__).resolve().parents[2] / 'assets/tolvar/world/models/buildings'
MOST_TRIANGLES = 4000
MOST_BYTES = 800_000
MOST_HOLES = .02                # share of the rays that look into the back of a face
SLACK = .011                    # metres
PIER, PILES = 4.0, 3.5          # docks: beyond the footprint at +z, and below the ground

EVERY = 'prehistoric dawn bronze iron middle gunpowder industrial worldwar modern future'
SOME = 'bronze iron middle gunpowder industrial worldwar modern future'
LATE = 'worldwar modern future'
# kind: footprint x and z in metres, ages
KINDS = {
    'town-centre': (10, 10, EVERY.replace('middle', 'imperial')),
    'settlement': (10, 10, EVERY),
    'house': (4, 4, EVERY.replace('middle', 'imperial')),
    'barracks': (8, 8, EVERY),
    'granary': (6, 6, SOME),
    'market': (6, 6, SOME),
    'archery-range': (8, 8, 'dawn bronze iron middle gunpowder industrial modern future'),
    'stable': (8, 8, 'bronze iron middle gunpowder industrial modern future'),
    'siege-workshop': (8, 8, 'bronze iron middle worldwar modern'),
    'gun-foundry': (8, 8, 'gunpowder'),
    'arsenal': (8, 8, 'industrial future'),
    'tower': (4, 4, 'bronze iron middle worldwar modern future'),
    'artillery-tower': (4, 4, 'gunpowder'),
    'gun-tower': (4, 4, 'industrial'),
    'wall-and-gate': (6, 2, SOME),
    'fortress': (12, 12, 'middle industrial worldwar modern future'),
    'star-fort': (12, 12, 'gunpowder'),
    'dock': (8, 6, 'stone ' + SOME),
    'airfield': (10, 8, LATE),
    'naval-yard': (8, 10, LATE),
    'tank-factory': (8, 8, LATE),
    'anti-air-gun': (4, 4, LATE),
}
STEMS = {f'{kind}-{age}': (x, z) for kind, (x, z, ages) in KINDS.items() for age in ages.split()}
# the pieces beside them, in the folder above, and the most triangles they may have
BESIDE = {
    'wall-post-bronze': 36, 'wall-span-bronze': 36, 'wall-foundation-bronze': 60, 'gate-bronze': 240, 'gate-foundation-bronze': 12,
    'berry-bush': 600, 'berry-bush-bare': 600, 'deer': 600, 'mine-stone': 21000, 'mine-gold': 21000, 'mine-iron': 21000,
}
for age in 'bronze iron middle gunpowder industrial worldwar future'.split():
    BESIDE |= {f'wall-{part}-{age}-c': 200 for part in ('post', 'span', 'foundation')}
TURNED = ('house', 'dock', 'naval-yard', 'wall-and-gate')       # the game shows these from all sides


def mask_bytes(webp):
    """Size of the picture's alpha part; 0 when every pixel is opaque. An owner's mask of a few shapes takes hundreds."""
    at = 12
    while at + 8 <= len(webp):
        name, size = webp[at:at + 4], struct.unpack_from('<I', webp, at + 4)[0]
        if name == b'ALPH':
            return size
        at += 8 + size + size % 2
    return 0


def holes(points, triangles, yaws, cells=64):
    """Share of the rays from the game's camera that meet the back of a face first."""
    seen = back = 0
    for yaw in yaws:
        for pitch in (.45, .85):
            c, s, cp, sp = math.cos(yaw), math.sin(yaw), math.cos(pitch), math.sin(pitch)
            flat = []                                   # right, up, towards the camera
            for x, y, z in points:
                x, z = c * x - s * z, s * x + c * z
                flat.append((x, y * cp - z * sp, y * sp + z * cp))
            lo = min(p[0] for p in flat), min(p[1] for p in flat)
            step = max(max(p[0] for p in flat) - lo[0], max(p[1] for p in flat) - lo[1], .1) / cells
            flat = [((p[0] - lo[0]) / step, (p[1] - lo[1]) / step, p[2]) for p in flat]
            near = {}
            for i, j, k in triangles:
                (ax, ay, az), (bx, by, bz), (cx, cy, cz) = flat[i], flat[j], flat[k]
                area = (bx - ax) * (cy - ay) - (cx - ax) * (by - ay)
                if abs(area) < 1e-9:
                    continue
                for v in range(math.ceil(min(ay, by, cy)), math.floor(max(ay, by, cy)) + 1):
                    for u in range(math.ceil(min(ax, bx, cx)), math.floor(max(ax, bx, cx)) + 1):
                        wb = ((u - ax) * (cy - ay) - (cx - ax) * (v - ay)) / area
                        wc = ((bx - ax) * (v - ay) - (u - ax) * (by - ay)) / area
                        if wb >= 0 and wc >= 0 and wb + wc <= 1:
                            depth = az + wb * (bz - az) + wc * (cz - az)
                            if depth > near.get((u, v), (-1e9,))[0]:
                                near[u, v] = depth, area < 0
            seen += len(near)
            back += sum(b for _, b in near.values())
    return back / max(seen, 1)


def faults(stem, data):
    """Everything that is wrong with a delivered model, in words."""
    m = Model(data)
    if len(m.surfaces) != 1 or [n for n in m.doc['nodes'] if set(n) & {'matrix', 'translation', 'rotation', 'scale'}]:
        return [f'has {len(m.surfaces)} surfaces, or a node that is moved: it must be one surface at the origin']
    found = []
    points, triangles = (m.surfaces[0][k].tolist() for k in ('position', 'indices'))
    if stem in BESIDE:
        return [f'has {len(triangles)} triangles, more than {BESIDE[stem]}'] if len(triangles) > BESIDE[stem] else []
    if len(triangles) > MOST_TRIANGLES:
        found.append(f'has {len(triangles)} triangles, more than {MOST_TRIANGLES}')
    if len(data) > MOST_BYTES:
        found.append(f'is {len(data) // 1000} kB, more than {MOST_BYTES // 1000}')
    (x0, x1), (y0, _), (z0, z1) = ((min(a), max(a)) for a in zip(*points))
    x, z = STEMS[stem]
    pier = stem.startswith('dock') and stem != 'dock-stone'
    foot = -PILES if pier else 0
    z1 -= PIER if pier else 0
    if max(-x0, x1) > x / 2 + SLACK or max(-z0, z1) > z / 2 + SLACK:
        found.append(f'reaches over its {x} x {z} m: x {x0:.2f} to {x1:.2f}, z {z0:.2f} to {z1:.2f}')
    if abs(y0 - foot) > SLACK:
        found.append(f'stands at {y0:.2f} m, not at {foot}')
    material = m.doc['materials'][0]
    albedo = material['pbrMetallicRoughness'].get('baseColorTexture')
    if not albedo or 'occlusionTexture' not in material:
        found.append('lacks its paint or its shade')
    elif mask_bytes(m.picture(albedo)) < 100:
        found.append("shows nothing in the owner's colour")
    turned = stem.startswith(TURNED)
    share = 0 if found else holes(points, triangles, [i * math.pi / 2 for i in range(4)] if turned else [-.2, .2])
    if share > MOST_HOLES:
        found.append(f'has holes: {share:.1%} of the rays look into the back of a face')
    return found


def main(folder):
    files = {stem: folder / f'{stem}.glb' for stem in STEMS} | {stem: folder.parent / f'{stem}.glb' for stem in BESIDE}
    missing = [stem for stem, file in files.items() if not file.exists()]
    found = [f'{stem} {fault}' for stem, file in files.items() if stem not in missing for fault in faults(stem, file.read_bytes())]
    found += [f'nobody asks for {p.name}' for p in sorted(folder.glob('*.glb')) if p.stem not in STEMS]
    print(*found, sep='\n', end='\n' if found else '')
    print(f'{len(files) - len(missing)} of {len(files)} models delivered' + (', still missing: ' + ' '.join(missing) if missing else ''))
    return bool(found)


if __name__ == '__main__':
    sys.exit(main(Path(sys.argv[1]) if sys.argv[1:] else FOLDER))
