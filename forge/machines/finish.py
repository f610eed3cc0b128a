"""From a design to its file: drop what nobody sees, pack, light, paint, write. Plain numpy."""
import sys
from pathlib import Path

import numpy as np

FORGE = Path(__file__).resolve().parents[1]
sys.path += [str(FORGE), str(FORGE / 'buildings')]         # after this folder: both have a finish.py
import atlas  # noqa: E402
import models  # noqa: E402
import painter  # noqa: E402

import soft  # noqa: E402


SHARP, CLOSEST = 64, 90         # pixels a metre: wanted by a view from 40 m, shown by the closest one
STEEL = {'armour': 2.5, 'fuselage': 3.3}        # sheets of painted metal, and how well the paint on them holds


def normals(kit):
    """Directions of every corner; faces of one smooth group share them."""
    flat, shared = [], {}
    for f in kit.faces:
        P = f[0]
        n = sum(np.cross(P[i] - P[0], P[i + 1] - P[0]) for i in range(1, len(P) - 1))
        flat.append(n)
        if f[7]:
            for p in P:
                k = (f[7], *np.round(p, 3))
                shared[k] = shared.get(k, 0) + n
    return [[(m := shared[f[7], *np.round(p, 3)] if f[7] else n) / (np.linalg.norm(m) + 1e-12) for p in f[0]]
            for f, n in zip(kit.faces, flat)]


def keep(kit, which):
    kit.faces = [kit.faces[i] for i in which]
    kit.part_of = [kit.part_of[i] for i in which]


def drop_unseen(kit):
    q, ppm = atlas.pack(kit, 256)
    gone = set(soft.unseen(kit.faces, kit.part_of, q, 256, 1 / ppm, -.12 if kit.dusty else -.7))       # ships roll when they sink, planes bank
    keep(kit, [i for i in range(len(kit.faces)) if i not in gone])


def spread(kit):
    """The places of all faces in the picture, and its pixels a metre; the picture is as large as they have to be."""
    if not kit.size:
        _, ppm = atlas.pack(kit, 512)
        kit.size = 32 * int(np.ceil(16 * np.clip(ppm, SHARP, CLOSEST) / ppm))
    return atlas.pack(kit, kit.size)


def spots(kit, pixels, colour):
    """Camouflage over what has the body's own paint: other colours in blots, different on every kind."""
    row, column, place, _, number = pixels
    body = np.array(kit.body)
    tints = np.array([f[5] for f in kit.faces], float)
    share = (tints / body).mean(1, keepdims=True)
    painted = (abs(tints / body - share) < .02).all(1) & (abs(share[:, 0] - .95) < .25) | np.array([f[6] > 0 for f in kit.faces])
    m = (painted & np.array([f[3] in STEEL for f in kit.faces]))[number]
    c = colour[row[m], column[m]]
    for i, (other, metres, least) in enumerate(kit.camouflage):
        t = np.clip((soft.blots(place[m], metres, sum(map(ord, kit.name)) + i) - least) * 9, 0, 1)[:, None]
        c = c * (1 + (np.array(other) / body - 1) * t)
    colour[row[m], column[m]] = c


def old_paint(owner, n, ppm, most):
    """The owner's paint on steel is as old as the rest: brushed on by hand, and chipped to the body's own colour where the noise is above `most`."""
    blur = lambda a: sum(np.roll(a, (i, j), (0, 1)) for i in (-1, 0, 1) for j in (-1, 0, 1)) / 9
    chips = painter.smooth_noise(len(owner), max(ppm * .022, .8), 5) + .6 * n
    return owner * (blur(blur(owner)) + .10 * painter.smooth_noise(len(owner), 1.4, 6) > .58) * (chips < most)


def paint(kit, q, ppm, quality=56):
    """The picture, red green blue and the owner's alpha."""
    size = kit.size
    colour, height, owner, lit, used = painter.lay(kit, q, size)
    pixels = soft.places(kit.faces, q, size)
    sky = soft.light(pixels, size, 1 / ppm, quality)
    soften = lambda a: sum(np.roll(a, (i, j), (0, 1)) for i in (-1, 0, 1) for j in (-1, 0, 1)) / 9
    sky = np.where(used[..., None], soften(sky), 1)
    n = painter.smooth_noise(size, ppm * .12, 3)
    if kit.body:
        steel = np.zeros((size, size))
        steel[pixels[0], pixels[1]] = np.array([STEEL.get(f[3], 0) for f in kit.faces])[pixels[4]]
        bare = colour * np.where((owner > .5)[..., None], kit.body, 1)
        if kit.camouflage:
            spots(kit, pixels, bare)
        left = np.where(steel > 0, old_paint(owner * (steel > 0), n, ppm, steel), owner)
        if kit.floats:          # rust runs down from every seam
            row, column, place, normal, _ = pixels
            runs = np.clip(soft.blots(place * (1, .3, .07), .035, 9) * .5 + soft.blots(place, .35, 10) * .5 - .55, 0, .7) * (abs(normal[:, 2]) < .7) * (steel[row, column] == 2.5)
            bare[row, column] += (np.array((.44, .27, .17)) - bare[row, column]) * runs[:, None] * kit.worn * 2
        colour, owner = np.where((left > .5)[..., None], colour, bare), left
    colour = np.where((owner > .5)[..., None], colour * (.81 + .06 * np.clip(n, -2, 2))[..., None], colour)
    c = colour * (.46 + .70 * sky[..., :1]) * (1 - (1 - sky[..., 1:]) * np.array((.36, .42, .46)))
    if kit.floats:          # weed and wet where the water laps
        wet = np.clip(1 - (height - kit.draft - .05 + n * .03) / .10, 0, 1)[..., None]
        c = c * (1 - wet * np.array((.42, .34, .34)))
    elif kit.dusty:
        dust = np.clip(1 - (height + n * .10) / .62, 0, 1)[..., None] * .55 * (1 - owner[..., None] * .5)
        c = c * (1 - dust) + np.array((.50, .42, .29)) * (.5 + .5 * sky[..., :1]) * dust
    row, column, place = pixels[:3]
    for x, y, z, reach in kit.soot:         # on both sides, which share their pixels
        away = np.linalg.norm(np.stack([place[:, 0], abs(place[:, 1]), place[:, 2]], 1) - (x, abs(y), z), axis=1)
        t = np.clip(1 - away / reach, 0, 1) ** 1.5
        c[row, column] *= 1 - .72 * t[:, None]
    worn = soft.edges(kit.faces, q, size, .035)[..., None] * np.clip(.65 + .3 * n, 0, 1)[..., None] * kit.worn
    c = c + (np.clip(c * 1.4 + .08, 0, 1) - c) * worn
    c = np.clip(np.where(lit[..., None], colour, c), 0, 1)
    return painter.fill(np.dstack([c, 1 - owner]), used)


def distant(kit, fine, q):
    """The same design with fewer sides, on the picture of the fine one: keeps what shows from above at 48 metres and beyond."""
    spread = {}
    for f, at in zip(fine.faces, q):
        spread.setdefault(f[4], []).append((np.array(f[1], float), at))
    maps = {}
    for chart, pairs in spread.items():
        a, b = (np.concatenate([p[i] for p in pairs]) for i in (0, 1))
        maps[chart] = np.linalg.lstsq(np.column_stack([a, np.ones(len(a))]), b, rcond=None)[0]

    def shows(f):
        P = np.array(f[0])
        n = sum(np.cross(P[i] - P[0], P[i + 1] - P[0]) for i in range(1, len(P) - 1))
        a, b = max(((a, b) for a in P for b in P), key=lambda e: np.linalg.norm(e[0] - e[1]))
        area, long = np.linalg.norm(n) / 2, np.linalg.norm(a - b)
        if area < .004 or area < .012 * long or f[4] not in maps:
            return False
        lies = abs(a - b)[2] < .7 * long            # of thin bars that lie, their upper side is enough
        return area > .06 * long or not lies or n[2] > .5 * area
    keep(kit, [i for i, f in enumerate(kit.faces) if shows(f)])
    q = [np.column_stack([np.array(f[1], float), np.ones(len(f[1]))]) @ maps[f[4]] for f in kit.faces]
    gone = set(soft.unseen(kit.faces, kit.part_of, q, 256, .04, .3))
    left = [i for i in range(len(kit.faces)) if i not in gone]
    keep(kit, left)
    return [q[i] for i in left]


def surface(kit, q, scale=1.0, part=None):
    """Columns of the file for these faces, or those of a part: place, direction, picture, part number; and the triangles."""
    rows, tri = [], []
    for f, n, a, number in zip(kit.faces, normals(kit), q, kit.part_of):
        if part not in (None, number):
            continue
        k = len(rows)
        for p, m, t in zip(f[0], n, a):
            p = p * scale
            rows.append((p[0], p[2], -p[1], m[0], m[2], -m[1], t[0], 1 - t[1], number, 0))
        tri += [(k, k + j, k + j + 1) for j in range(1, len(f[0]) - 1)]
    rows = np.array(rows)
    _, first, back = np.unique(np.round(rows, 4), axis=0, return_index=True, return_inverse=True)
    return rows[first].astype('<f4'), back.reshape(-1)[np.array(tri)]


def columns(rows, tri):
    """What surface() made, as the stored form wants it."""
    return dict(position=rows[:, :3], normal=rows[:, 3:6], uv=rows[:, 6:8], uv2=rows[:, 8:10] if rows[:, 8].any() else None, indices=tri)


def write(path, surface, picture):
    models.write(path, surface, [models.webp(picture, 82)])
