"""Packs a model's charts into one picture."""
import math
import numpy as np


def pack(kit, size, pad=2):
    """Skyline packing of all charts; returns per face atlas coordinates (0..1) and pixels per metre."""
    n = len(kit.dens)
    lo = np.full((n, 2), 1e9)
    hi = -lo
    for f in kit.faces:
        a = np.array(f[1])
        lo[f[4]] = np.minimum(lo[f[4]], a.min(0))
        hi[f[4]] = np.maximum(hi[f[4]], a.max(0))
    used = [i for i in range(n) if hi[i][0] > -1e8]
    back = np.zeros(n)
    area = np.zeros(n)          # charts that face away from the camera get a third of the pixels
    for f in kit.faces:
        P = f[0]
        m = sum(np.cross(P[i] - P[0], P[i + 1] - P[0]) for i in range(1, len(P) - 1))
        back[f[4]] += max(0, m[1]) * (m[1] > 3 * abs(m[2]))
        area[f[4]] += np.linalg.norm(m)
    dens = [d * (.35 if not kit.turns and b > .7 * a else 1) for d, b, a in zip(kit.dens, back, area + 1e-9)]
    dim = {i: (hi[i] - lo[i]) * dens[i] for i in used}
    turn = {i: dim[i][1] > dim[i][0] for i in used}
    wide = {i: (max(dim[i]), min(dim[i])) for i in used}
    order = sorted(used, key=lambda i: (-wide[i][1], -wide[i][0]))

    def attempt(s):
        sky = [(0, 0, size)]
        pos = {}
        for i in order:
            w, h = (int(math.ceil(d * s)) + 1 + 2 * pad for d in wide[i])
            best = None
            for k in range(len(sky)):
                x = sky[k][0]
                if x + w > size:
                    break
                y, j, r = 0, k, w
                while r > 0:
                    y = max(y, sky[j][1])
                    r -= sky[j][2] - (0 if j > k else 0)
                    j += 1
                if y + h <= size and (best is None or (y, x) < best[:2]):
                    best = (y, x)
            if best is None:
                return None
            y, x = best
            pos[i] = (x, y)
            new = []
            for (a, b, c) in sky:
                if a + c <= x or a >= x + w:
                    new.append((a, b, c))
                    continue
                if a < x:
                    new.append((a, b, x - a))
                if a + c > x + w:
                    new.append((x + w, b, a + c - x - w))
            new.append((x, y + h, w))
            new.sort()
            sky = []
            for g in new:
                if sky and sky[-1][1] == g[1]:
                    sky[-1] = (sky[-1][0], g[1], sky[-1][2] + g[2])
                else:
                    sky.append(g)
        return pos
    a, b, best = 4.0, 400.0, None
    for _ in range(13):
        m = math.sqrt(a * b)
        p = attempt(m)
        if p:
            a, best = m, (m, p)
        else:
            b = m
    s, pos = best
    out = []
    for f in kit.faces:
        c = f[4]
        q = (np.array(f[1]) - lo[c]) * dens[c] * s
        if turn[c]:
            q = np.stack([q[:, 1], dim[c][0] * s - q[:, 0]], 1)
        out.append((q + np.array(pos[c]) + pad + 0.5) / size)
    return out, s
