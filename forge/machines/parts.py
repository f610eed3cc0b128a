"""The kit of parts for things that move: the buildings' kit, with a part number for every face.

Build space as there: metres as drawn, +Z up; ahead is +X. Port and starboard are alike, so mirror() builds both.
"""
import sys
from contextlib import contextmanager
from pathlib import Path

import numpy as np

sys.path.append(str(Path(__file__).resolve().parents[1] / 'buildings'))         # after this folder: both have a finish.py
from kit import W, Kit  # noqa: E402

FIXED, BARREL, TURRET, WHEEL, LEG = range(5)        # a propeller is a barrel too where the table says 1


class Machine(Kit):
    def __init__(s, name, metres=1.0, seed=7):
        super().__init__(name, seed)
        s.turns, s.size = True, None
        s.metres = metres               # of a unit of the file
        s.part, s.part_of = FIXED, []
        s.side, s.again = 1, None
        s.floats = False                # True: its lower part lies in the water
        s.draft = 0.0
        s.worn = .5                     # how bright rubbed edges are
        s.dusty = True                  # earth on its lower part
        s.body = None                   # the tint of its own paint, which shows where the owner's has chipped
        s.camouflage = ()               # (tint, size in metres, how much of the body stays: 0 half, 1 most) painted over it
        s.soot = []                     # (x, y, z, reach): blackened places
        s.far = False                   # True: for the distance, with fewer sides to whatever is round
        s.finer = 1                     # above 1: so many times more sides to whatever is round, and tubes bend softly

    @contextmanager
    def moving(s, part):
        old, s.part = s.part, part
        yield
        s.part = old

    def face(s, pts, uv, mat, ch, tint=W, own=0, sg=0, muv=None):
        """Mirrored space turns faces inside out: turn them back."""
        before = len(s.faces)
        muv = muv or [(a + s.off[ch][0], b + s.off[ch][1]) for a, b in uv]
        if s.side < 0:
            pts, uv, muv = list(pts)[::-1], list(uv)[::-1], list(muv)[::-1]
        super().face(pts, uv, mat, ch, tint, own, sg, muv)
        s.part_of += [s.part] * (len(s.faces) - before)

    def chart(s, dens=1.0, off=None):
        return next(s.again) if s.again else super().chart(dens, off)

    def mirror(s, build):
        """Build it to port (+Y) and again to starboard, with the same place in the picture."""
        first = len(s.dens)
        build()
        old, s.M, s.side, s.again = s.M, s.M @ np.diag([1, -1, 1, 1.]), -s.side, iter(range(first, len(s.dens)))
        build()
        s.M, s.side, s.again = old, -s.side, None

    # ---- round things, which keep their charts when they have fewer sides
    def fine(s, n, radius):
        return round(n * s.finer) if radius * np.linalg.norm(s.M[:3, 0]) > .08 else n

    def sides(s, n, radius):
        radius *= np.linalg.norm(s.M[:3, 0])
        return min(n, 3 if radius < .05 else 4 if radius < .13 else 5 if radius < .2 else 6 if radius < .4 else 8) if s.far else n

    def lathe(s, prof, n, mat, *more, **how):
        radius = max(p[0] for p in prof)
        n = s.fine(n, radius)
        few, state = s.sides(n, radius), s.rng.getstate()
        if how.get('jit') or few == n:
            return super().lathe(prof, n, mat, *more, **how)
        super().lathe(prof, few, mat, *more, **how)
        s.rng.setstate(state)           # chance goes on as in the fine form
        for _ in range(n * len(prof) + (0 if s.again else 2)):
            s.rng.random()

    def pole(s, pts, r0, r1=None, n=5, mat='beam', tint=W, own=0, tip=False, radii=None):
        radius = max(radii or (r0, r1 or 0))
        super().pole(pts, r0, r1, s.sides(s.fine(n, radius), radius), mat, tint, own, tip, radii)

    def poly(s, pts, mat, tint=W, own=0, dens=1, up=None, sg=0):
        if s.far and len(pts) > 5:
            P = np.array(pts, float)
            c = P.mean(0)
            r = np.linalg.norm(P - c, axis=1)
            few = s.sides(len(P), r.mean())
            if np.ptp(r) < .03 * r.mean() and few < len(P):        # a disc
                a, b = P[0] - c, P[1] - c
                b = b - a * (a @ b) / (a @ a)
                b *= r.mean() / np.linalg.norm(b)
                pts = [tuple(c + a * np.cos(t) + b * np.sin(t)) for t in np.arange(few) * 2 * np.pi / few]
        super().poly(pts, mat, tint, own, dens, up, sg)

    # ---- skins
    def skin(s, rings, mat, tint=W, own=0, closed=False, smooth=True, dens=1, bands=None):
        """Faces between rings of equally many points; seen from outside they run counter-clockwise from ring to ring.
        bands: {row: (mat, tint, own)} paints single rows of faces in another way."""
        R = [[np.array(p, float) for p in r] for r in rings]
        n = len(R[0])
        rows = n if closed else n - 1
        sg = s.group() if smooth else 0
        along = np.cumsum([0] + [max(np.linalg.norm(a - b) for a, b in zip(p, q)) for p, q in zip(R, R[1:])])
        girth = np.cumsum([0] + [max(np.linalg.norm(r[j % n] - r[(j + 1) % n]) for r in R) for j in range(rows)])
        charts = {}
        for j in range(rows):
            m, t, o = (bands or {}).get(j, (mat, tint, own))
            ch = charts.setdefault((m, o), None)
            if ch is None:
                ch = charts[m, o] = s.chart(dens)
            for i in range(len(R) - 1):
                k = (j + 1) % n
                P = [R[i][j], R[i + 1][j], R[i + 1][k], R[i][k]]
                uv = [(along[i], girth[j]), (along[i + 1], girth[j]), (along[i + 1], girth[j + 1]), (along[i], girth[j + 1])]
                # bent faces break along their shorter diagonal, or the two sides of a sail would cut through each other
                a = int(np.linalg.norm(P[1] - P[3]) < np.linalg.norm(P[0] - P[2]) - 1e-6)
                s.face(P[a:] + P[:a], uv[a:] + uv[:a], m, ch, t, o, sg)

    def tube(s, points, radii, n=8, mat='plain', tint=W, own=0, ends=True, squash=1.0, smooth=True, dens=1):
        """A round body along x through (x, z) or (x, y, z) points; squash flattens it."""
        P = [(p[0], 0, p[1]) if len(p) == 2 else p for p in points]
        n = s.sides(s.fine(n, max(radii)), max(radii))
        if s.finer > 1 and smooth and not s.far and max(radii) > .08:
            P, radii = bent(P, radii)
        a = np.arange(n) * 2 * np.pi / n + np.pi / n
        rings = [[(x, y + r * np.cos(t), z + r * squash * np.sin(t)) for t in a] for (x, y, z), r in zip(P, radii)]
        if P[-1][0] > P[0][0]:
            rings = rings[::-1]
        s.skin(rings, mat, tint, own, True, smooth, dens)
        if ends:
            for r, turn in ((rings[0], 1), (rings[-1], -1)):
                if np.ptp([p[1] for p in r]) > .01:
                    s.poly(r[::turn], mat, tint, own, dens)

    def wheel(s, x, y, z, r, width, mat='plain', tint=(.22, .21, .2), hub=None, htint=(.5, .5, .46), n=10, spokes=0, both=False):
        """A wheel on an axle along y; its outer side looks towards +Y (both: also the inner one)."""
        n = s.fine(n, r)
        n = max(s.sides(n, r), min(n, 6))
        a = np.arange(n) * 2 * np.pi / n
        ring = lambda k, w: [(x + k * r * np.cos(t), y + w, z + k * r * np.sin(t)) for t in a]
        s.skin([ring(1, -width / 2), ring(1, width / 2)], mat, tint, closed=True, dens=.7)
        s.poly(ring(1, width / 2)[::-1], mat, tint)
        if both:
            s.poly(ring(1, -width / 2), mat, tint, dens=.6)
        if spokes:
            return
        s.poly(ring(.62, width / 2 + .012)[::-1], hub or mat, htint)
        s.poly([(x + .22 * r * np.cos(t), y + width / 2 + .03, z + .22 * r * np.sin(t)) for t in a[::2]][::-1], mat, tint)


def bent(points, radii):
    """The same with a point more between any two, on a curve that goes through all and swings over none."""
    R = np.column_stack([points, radii]).astype(float)
    d = np.diff(R, axis=0)
    h = np.linalg.norm(d[:, :3], axis=1)[:, None]
    way = d / np.maximum(h, 1e-9)
    a, b = way[:-1], way[1:]
    m = np.vstack([way[:1], np.where(a * b > 0, 2 * a * b / np.where(a + b == 0, 1, a + b), 0), way[-1:]])
    out = np.empty((2 * len(R) - 1, 4))
    out[::2], out[1::2] = R, (R[:-1] + R[1:]) / 2 + h * (m[:-1] - m[1:]) / 8
    return [tuple(p) for p in out[:, :3]], list(out[:, 3])


def lerp(a, b, t):
    return a + (b - a) * t


def profile(k, pts, half, mat, tint=W, own=0, top=None, smooth=False, dens=1, sides=True, paints=None, y=0):
    """A body from its outline seen from starboard, counter-clockwise: (x, z) or (x, z, half its width there).
    paints: {number of an edge: (mat, tint, own)}; top: the same for every edge that looks up."""
    P = [(p[0], p[1], p[2] if len(p) > 2 else half) for p in pts]
    if sides:
        k.poly([(x, y - h, z) for x, z, h in P], mat, tint, own, dens)
        k.poly([(x, y + h, z) for x, z, h in P][::-1], mat, tint, own, dens)
    sg = k.group() if smooth else 0
    for i, (a, b) in enumerate(zip(P, P[1:] + P[:1])):
        up = (a[0] - b[0]) > abs(a[1] - b[1]) * .9
        m, t, o = (paints or {}).get(i) or (top if up and top else (mat, tint, own))
        k.poly([(a[0], y + a[2], a[1]), (b[0], y + b[2], b[1]), (b[0], y - b[2], b[1]), (a[0], y - a[2], a[1])], m, t, o, dens, sg=sg)


def around(circles, n=9):
    """Outline of a belt around (x, z, radius), counter-clockwise seen from starboard."""
    P = sorted({(round(x + r * np.cos(a), 4), round(z + r * np.sin(a), 4)) for x, z, r in circles for a in np.arange(n * 2) * np.pi / n + .01})

    def half(points):
        out = []
        for p in points:
            while len(out) > 1 and (out[-1][0] - out[-2][0]) * (p[1] - out[-2][1]) - (out[-1][1] - out[-2][1]) * (p[0] - out[-2][0]) <= 1e-5:
                out.pop()
            out.append(p)
        return out[:-1]
    return half(P) + half(P[::-1])
