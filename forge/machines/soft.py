"""Soft light of the sky on every pixel of a model's picture, from depth maps; plain numpy, a few seconds a model.

Machines turn, so nothing of the sun is painted: only what the sky sees, and bright rubbed edges.
"""
import numpy as np


def places(faces, atlas, size):
    """For every pixel that shows a face: row, column, place in metres, direction and number of the face."""
    out = []
    for number, (face, q) in enumerate(zip(faces, atlas)):
        P = np.asarray(face[0])
        n = sum(np.cross(P[i] - P[0], P[i + 1] - P[0]) for i in range(1, len(P) - 1))
        n = n / (np.linalg.norm(n) + 1e-12)
        q = np.stack([q[:, 0] * size, (1 - q[:, 1]) * size], 1)
        for i in range(1, len(q) - 1):
            (ax, ay), (bx, by), (cx, cy) = q[0], q[i], q[i + 1]
            area = (bx - ax) * (cy - ay) - (cx - ax) * (by - ay)
            if abs(area) < 1e-6:
                continue
            x0, x1 = max(0, int(min(ax, bx, cx) - .6)), min(size, int(max(ax, bx, cx) + 1.6))
            y0, y1 = max(0, int(min(ay, by, cy) - .6)), min(size, int(max(ay, by, cy) + 1.6))
            X, Y = np.meshgrid(np.arange(x0, x1) + .5, np.arange(y0, y1) + .5)
            b = ((X - ax) * (cy - ay) - (cx - ax) * (Y - ay)) / area
            c = ((bx - ax) * (Y - ay) - (X - ax) * (by - ay)) / area
            reach = .9 / np.sqrt(abs(area))
            m = (b > -reach) & (c > -reach) & (b + c < 1 + reach)
            b, c = np.clip(b[m], 0, 1)[:, None], np.clip(c[m], 0, 1)[:, None]
            p = P[0] + b * (P[i] - P[0]) + c * (P[i + 1] - P[0])
            k = len(p)
            out.append(np.concatenate([(Y[m] - .5)[:, None], (X[m] - .5)[:, None], p, np.tile(n, (k, 1)), np.full((k, 1), number)], 1))
    a = np.concatenate(out)
    return a[:, 0].astype(int), a[:, 1].astype(int), a[:, 2:5], a[:, 5:8], a[:, 8].astype(int)


def directions(count, lowest):
    """Evenly over the sky down to this height."""
    i = np.arange(count) + .5
    z = 1 - (1 - lowest) * i / count
    a = i * np.pi * (3 - 5 ** .5)
    r = np.sqrt(1 - z * z)
    return np.stack([r * np.cos(a), r * np.sin(a), z], 1)


def seen(place, normal, d, cell):
    """(how much each place looks that way, how deep it lies behind what is in front of it)."""
    facing = normal @ d
    a = np.cross(d, (0, 0, 1) if abs(d[2]) < .9 else (1, 0, 0))
    a /= np.linalg.norm(a)
    b = np.cross(d, a)
    u, v = (np.floor(place @ w / cell).astype(int) for w in (a, b))
    u, v = u - u.min(), v - v.min()
    at, depth = u * (v.max() + 1) + v, place @ d
    front = np.full(at.max() + 1, -1e9)
    np.maximum.at(front, at, depth)
    slope = np.sqrt(1 - np.clip(facing, 0, 1) ** 2) / np.clip(facing, .08, 1)
    return facing, front[at] - depth - cell * (.4 + 1.5 * slope)


def unseen(faces, part_of, atlas, size, metres_a_pixel, lowest):
    """Numbers of the faces that no camera can see, whatever turns: a part is hidden by itself alone."""
    _, _, place, normal, number = places(faces, atlas, size)
    part = np.array(part_of)[number]
    hit = np.zeros(len(faces), bool)
    has = np.zeros(len(faces), bool)
    has[number] = True
    for p in np.unique(part):
        m = part == p
        for d in directions(40, lowest):
            facing, behind = seen(place[m], normal[m], d, metres_a_pixel * 1.5)
            hit[number[m][(facing > .05) & (behind < 0)]] = True
    return np.nonzero(has & ~hit)[0]


def light(pixels, size, metres_a_pixel, count=56):
    """Picture of (sky, crevice): 1 is open. Bright above, a weak light from below. pixels: what places() gives."""
    row, column, place, normal, _ = pixels
    total, open_, near = np.zeros(len(place)), np.zeros(len(place)), np.zeros(len(place))
    for d in directions(count, -.55):
        facing, behind = seen(place, normal, d, metres_a_pixel * 1.6)
        w = np.clip(facing, 0, 1)
        total += w
        sky = .35 + .65 * np.clip(d[2] * 1.6 + .35, 0, 1)
        open_ += w * sky * (behind < 0)
        near += w * np.where(behind < 0, 1, np.clip(behind / .35, 0, 1))
    out = np.ones((size, size, 2))
    out[row, column, 0] = open_ / np.maximum(total, 1e-6)
    out[row, column, 1] = near / np.maximum(total, 1e-6)
    return out


def blots(place, metres, seed):
    """Smooth noise in space, mean 0, deviation 1, so that spots run on round the corners."""
    r = np.random.default_rng(seed)
    k, phase = r.standard_normal((24, 3)) / metres, r.uniform(0, 2 * np.pi, 24)
    return np.sin(place @ k.T + phase).sum(1) / 12 ** .5


def edges(faces, atlas, size, width):
    """Picture of the convex edges: 1 on the edge, 0 at this many metres from it."""
    def key(p):
        return tuple(np.round(np.asarray(p) * 200).astype(int))
    meet, flat = {}, []
    for f in faces:
        P = np.asarray(f[0])
        n = sum(np.cross(P[i] - P[0], P[i + 1] - P[0]) for i in range(1, len(P) - 1))
        n = n / (np.linalg.norm(n) + 1e-12)
        flat.append((n, P.mean(0)))
        for a, b in zip(P, np.roll(P, -1, 0)):
            meet.setdefault(frozenset((key(a), key(b))), []).append((n, P.mean(0)))
    out = np.zeros((size, size))
    for f, q, (n, c) in zip(faces, atlas, flat):
        P = np.asarray(f[0])
        q = np.stack([q[:, 0] * size, (1 - q[:, 1]) * size], 1)
        for i in range(len(P)):
            a, b = P[i], P[(i + 1) % len(P)]
            others = meet[frozenset((key(a), key(b)))]
            if not any(m @ n < .8 and (k - c) @ n < 0 for m, k in others):
                continue
            p, r = q[i], q[(i + 1) % len(P)]
            long = np.linalg.norm(r - p)
            if long < 1:
                continue
            scale = long / max(np.linalg.norm(b - a), 1e-6)          # pixels a metre
            t = np.linspace(0, 1, int(long * 1.5) + 2)[:, None]
            inward = q.mean(0) - (p + r) / 2
            inward = inward / (np.linalg.norm(inward) + 1e-9)
            for k in range(max(1, int(width * scale + .5))):
                x, y = np.clip((p + (r - p) * t + inward * (k + .3)).astype(int), 0, size - 1).T
                out[y, x] = np.maximum(out[y, x], 1 - k / max(1, width * scale))
    return out
