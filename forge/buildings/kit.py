"""The kit of parts. Pure Python and numpy: collects faces, knows nothing of Blender.

Build space: metres, +Z up, front is -Y (becomes +Z in the game). Every part lays its
faces into charts measured in metres, so texture density is the same everywhere.
own = 1 marks paint in the owner's colour; tint multiplies the material sheet.
"""
import math
import random
from contextlib import contextmanager
import numpy as np

ROW = dict(tile=4 / 14, slate=4 / 15, thatch=4 / 7, shingle=4 / 12, camo=4 / 12)   # height of one drawn row in metres
W = (1, 1, 1)


def v3(*a):
    return np.array(a, float)


def unit(a):
    return a / (np.linalg.norm(a) + 1e-12)


def inset(poly, d):
    """Move the edges of a convex polygon (counter-clockwise) inwards by d."""
    if not d:
        return [tuple(p) for p in poly]
    n = len(poly)
    out = []
    for i in range(n):
        a, b, c = (np.array(poly[j % n], float) for j in (i - 1, i, i + 1))
        e1, e2 = unit(b - a), unit(c - b)
        n1, n2 = v3(-e1[1], e1[0]), v3(-e2[1], e2[0])
        m = n1 + n2
        out.append(tuple(b + m * d / max(0.2, 1 + float(n1 @ n2))))
    return out


def ngon(n, r, x=0, y=0, ph=0.0, ry=None):
    return [(x + r * math.cos(ph + 2 * math.pi * i / n), y + (ry or r) * math.sin(ph + 2 * math.pi * i / n)) for i in range(n)]


class Kit:
    def __init__(s, name, seed=7):
        s.name, s.rng = name, random.Random(seed)
        s.faces, s.dens, s.off = [], [], []
        s.panes = {}            # glass -> the sheet of windows that it shows where it stands upright in a house
        s.behind = None         # random numbers for what is behind them
        s.M, s.sg = np.eye(4), 0
        s.turns = False         # True: the game turns this model, so its back is seen too
        s.size = 0              # pixels a side of the finished picture; 0: as many as a near view shows
        s.sea = False           # True: stands in the water on 3.5 m of piles
        s.clean = False         # True: less earth and soot, cooler shade
        s.flush = 0             # height up to which the model goes on in its neighbours, as a wall's pieces do

    # ---- core
    @contextmanager
    def at(s, x=0, y=0, z=0, rot=0, scale=1, tilt=0, lean=(0, 0)):
        """Everything inside stands at this place. tilt turns about x, lean shifts x and y with the height."""
        old = s.M
        c, n = math.cos(math.radians(rot)), math.sin(math.radians(rot))
        T = np.array([[c, -n, 0, x], [n, c, 0, y], [0, 0, 1, z], [0, 0, 0, 1.]])
        t, u = math.cos(math.radians(tilt)), math.sin(math.radians(tilt))
        R = np.array([[1, 0, 0, 0], [0, t, -u, 0], [0, u, t, 0], [0, 0, 0, 1.]])
        S = np.array([[1, 0, lean[0], 0], [0, 1, lean[1], 0], [0, 0, 1, 0], [0, 0, 0, 1.]])
        s.M = old @ T @ R @ S @ np.diag([scale, scale, scale, 1])
        yield
        s.M = old

    def put(s, prop, x=0, y=0, z=0, /, rot=0, scale=1, **how):
        """Stand a prop at this place."""
        with s.at(x, y, z, rot, scale):
            prop(s, **how)

    def chart(s, dens=1.0, off=None):
        s.dens.append(dens)
        s.off.append(off if off is not None else (s.rng.uniform(0, 4), s.rng.uniform(0, 4)))
        return len(s.dens) - 1

    def group(s):
        s.sg += 1
        return s.sg

    def face(s, pts, uv, mat, ch, tint=W, own=0, sg=0, muv=None):
        pts = [(s.M @ np.array([*p, 1.0]))[:3] for p in pts]
        keep = [i for i in range(len(pts)) if np.linalg.norm(pts[i] - pts[i - 1]) > 1e-5]
        if len(keep) < 3:
            return
        o = s.off[ch]
        muv = muv or [(a + o[0], b + o[1]) for a, b in uv]
        s.faces.append(([pts[i] for i in keep], [uv[i] for i in keep], [muv[i] for i in keep], mat, ch, tint, own, sg))

    def tris(s):
        return sum(len(f[0]) - 2 for f in s.faces)

    def poly(s, pts, mat, tint=W, own=0, dens=1, up=None, sg=0):
        """One flat polygon, counter-clockwise from outside; v runs up (or along `up`)."""
        P = [np.array(p, float) for p in pts]
        n = unit(sum(np.cross(P[i] - P[0], P[i + 1] - P[0]) for i in range(1, len(P) - 1)))
        up = np.array(up if up is not None else ((0, 0, 1) if abs(n[2]) < 0.95 else (0, 1, 0)), float)
        v = unit(up - n * (up @ n))
        u = np.cross(v, n)
        uv, muv = [(float((p - P[0]) @ u), float((p - P[0]) @ v)) for p in P], None
        if mat in s.panes and abs(n[2]) < .5:
            lo, size = np.min(uv, 0), np.ptp(uv, 0)
            if min(size) > .3 and (mat == 'curtain' or size[0] < 1.8):
                many = np.maximum(1, np.round(size / (.95, 1.25)))       # windows side by side, each a metre on its sheet
                first = s.behind.randrange(4), s.behind.randrange(4)
                mat, muv = s.panes[mat], [tuple(first + (np.array(q) - lo) / size * many) for q in uv]
        s.face(pts, uv, mat, s.chart(dens), tint, own, sg, muv)

    # ---- solids
    def prism(s, poly, z0, z1, mat, top=None, batter=0, bevel=0, tint=W,
              own=0, ttint=None, smooth=False, cap=True, dens=1, town=None):
        r = [(poly, z0), (inset(poly, batter), z1 - bevel)]
        if bevel:
            r.append((inset(poly, batter + bevel), z1))
        n = len(poly)
        ch = s.chart(dens)
        sg = s.group() if smooth else 0
        u = [0]
        for i in range(n):
            u.append(u[-1] + math.dist(poly[i], poly[(i + 1) % n]))
        v = 0
        side = [ch] * n if u[-1] < 5 else [ch] + [s.chart(dens, s.off[ch]) for _ in range(n - 1)]
        for (a, za), (b, zb) in zip(r, r[1:]):
            h = math.hypot(zb - za, math.dist(a[0], b[0]))
            for i in range(n):
                j = (i + 1) % n
                ch = side[i]
                s.face([(*a[i][:2], za), (*a[j][:2], za), (*b[j][:2], zb), (*b[i][:2], zb)],
                       [(u[i], v), (u[i + 1], v), (u[i + 1], v + h), (u[i], v + h)], mat, ch, tint, own, sg)
            v += h
        if cap:
            flat, lid = [(*p[:2], z1) for p in r[-1][0]], (top or mat, ttint or tint, own if town is None else town, dens)
            if cap == 'ledge':              # a rim of its own, when something stands on the rest
                inner = [(*p[:2], z1) for p in inset(r[-1][0], .35)]
                for i in range(n):
                    s.poly([flat[i], flat[(i + 1) % n], inner[(i + 1) % n], inner[i]], *lid)
                flat = inner
            s.poly(flat, *lid)

    def box(s, x0, x1, y0, y1, z0, z1, mat, **k):
        s.prism([(x0, y0), (x1, y0), (x1, y1), (x0, y1)], z0, z1, mat, **k)

    def lathe(s, prof, n, mat, x=0, y=0, ph=0.0, smooth=True, tint=W, own=0, jit=0, squash=1, dens=1, a0=0, a1=360):
        """Turned shape from (radius, height) pairs, bottom to top."""
        sg = s.group() if smooth else 0
        ch = s.chart(dens)
        rm = max(p[0] for p in prof)
        J = [[1 + s.rng.uniform(-jit, jit) for _ in range(n)] for _ in prof]
        A0, A1 = math.radians(a0), math.radians(a1)
        full = a1 - a0 >= 360

        def pt(k, i):
            a = ph + A0 + (A1 - A0) * i / n
            r = prof[k][0] * J[k][i % n if full else min(i, n - 1)]
            return (x + r * math.cos(a), y + r * squash * math.sin(a), prof[k][1])
        v = 0
        for k in range(len(prof) - 1):
            h = math.dist(prof[k], prof[k + 1])
            for i in range(n):
                u0, u1 = (A1 - A0) * rm * i / n, (A1 - A0) * rm * (i + 1) / n
                s.face([pt(k, i), pt(k, i + 1), pt(k + 1, i + 1), pt(k + 1, i)],
                       [(u0, v), (u1, v), (u1, v + h), (u0, v + h)], mat, ch, tint, own, sg)
            v += h

    def beam(s, p, q, a=0.16, b=None, mat='beam', tint=W, own=0, ends=True, n=None, dens=1):
        """Squared timber from p to q. n = outward normal of a wall it lies on: back and ends are left out."""
        p, q = np.array(p, float), np.array(q, float)
        b = b or a
        d = unit(q - p)
        L = float(np.linalg.norm(q - p))
        f = np.array(n, float) if n is not None else (v3(0, 0, 1) if abs(d[2]) < 0.9 else v3(0, -1, 0))
        f = unit(f - d * (f @ d))
        r = np.cross(f, d)
        A, B = r * a / 2, f * b
        if n is None:
            c = [A - B / 2, A + B / 2, -A + B / 2, -A - B / 2]
        else:
            c = [A, A + B, -A + B, -A]
        ch = s.chart(dens)
        u = 0
        for i in range(3 if n is not None else 4):
            j = (i + 1) % 4
            w = float(np.linalg.norm(c[j] - c[i]))
            s.face([p + c[i], p + c[j], q + c[j], q + c[i]], [(u, 0), (u + w, 0), (u + w, L), (u, L)], mat, ch, tint, own)
            u += w
        if ends and n is None:
            s.poly([p + x for x in c][::-1], mat, tint, own, 0.7)
            s.poly([q + x for x in c], mat, tint, own, 0.7)

    def pole(s, pts, r0, r1=None, n=5, mat='beam', tint=W, own=0, tip=False, radii=None):
        """Round pole, rope, tusk or branch through a list of points; radii: one for each point."""
        r1 = r0 if r1 is None else r1
        P = [np.array(p, float) for p in pts]
        sg = s.group()
        ch = s.chart()
        v = 0
        rings = []
        for i, p in enumerate(P):
            d = unit(P[min(i + 1, len(P) - 1)] - P[max(i - 1, 0)])
            a = unit(np.cross(d, v3(0.13, 1, 0.07) if abs(d[1]) < 0.9 else v3(1, 0.1, 0)))
            b = np.cross(d, a)
            r = r0 + (r1 - r0) * i / (len(P) - 1)
            if tip and i == len(P) - 1:
                r = 0
            r = radii[i] if radii else r
            rings.append([p + r * (a * math.cos(2 * math.pi * k / n) + b * math.sin(2 * math.pi * k / n)) for k in range(n)])
        w = 2 * math.pi * max(radii or (r0, r1)) / n
        for i in range(len(P) - 1):
            h = float(np.linalg.norm(P[i + 1] - P[i]))
            for k in range(n):
                j = (k + 1) % n
                s.face([rings[i][k], rings[i][j], rings[i + 1][j], rings[i + 1][k]],
                       [(k * w, v), ((k + 1) * w, v), ((k + 1) * w, v + h), (k * w, v + h)], mat, ch, tint, own, sg)
            v += h

    def rock(s, x, y, r, h=None, mat='plain', tint=(.62, .58, .5), z=0):
        h = h or r * 0.8
        s.lathe([(r, z - 0.05), (r * 0.92, z + h * 0.55), (r * 0.45, z + h)],
                6, mat, x, y, s.rng.uniform(0, 1), False, tint, jit=0.16)
        s.poly([(x + r * 0.45 * math.cos(a), y + r * 0.45 * math.sin(a), z + h * 0.99) for a in (0, 1.57, 3.14, 4.71)], mat, tint)

    # ---- roofs
    def slope(s, e0, e1, r1, r0, mat='tile', rows=5, step=0.07, eave=0.14, sag=0.06, seg=3, wob=0.02, tint=W, own=0):
        """Roof side in overlapping courses: eave from e0 to e1, ridge from r0 to r1, seen from outside."""
        e0, e1, r1, r0 = (np.array(p, float) for p in (e0, e1, r1, r0))
        uax = unit(e1 - e0)
        nrm = unit(np.cross(uax, (r0 + r1) / 2 - (e0 + e1) / 2))
        vax = np.cross(nrm, uax)
        J = {}

        def pt(i, j, up):
            a, t = i / seg, j / rows
            p = (e0 + (e1 - e0) * a) * (1 - t) + (r0 + (r1 - r0) * a) * t
            if (i, j) not in J:
                edge = 0.4 if i in (0, seg) else 1
                J[i, j] = s.rng.uniform(-wob, wob) * edge - sag * 4 * a * (1 - a) * (0.35 + 0.65 * t)
            return p + v3(0, 0, J[i, j]) + nrm * up
        L = float((((r0 + r1) - (e0 + e1)) / 2) @ vax) / rows
        rh = ROW.get(mat, 0.5)
        m = max(1, round(L / rh)) * rh
        ch = s.chart(1, (0, 0))
        ou = s.rng.uniform(0, 4)
        k0 = s.rng.randrange(7) * rh
        vv = 0.0
        for j in range(rows):
            lo = eave if j == 0 else step
            for i in range(seg):
                a, b = pt(i, j, step), pt(i + 1, j, step)
                c, d = pt(i + 1, j + 1, 0), pt(i, j + 1, 0)
                x = [float((p - e0) @ uax) for p in (a, b, c, d)]
                a0, b0 = a - nrm * lo * 0.8 - v3(0, 0, lo * 0.6), b - nrm * lo * 0.8 - v3(0, 0, lo * 0.6)
                if j:
                    a0, b0 = pt(i, j, 0), pt(i + 1, j, 0)
                vb = k0 + j * m
                s.face([a0, b0, b, a], [(x[0], vv), (x[1], vv), (x[1], vv + lo), (x[0], vv + lo)], mat, ch,
                       tuple(t * 0.72 for t in tint), own, 0,
                       [(x[0] + ou, vb + 0.02), (x[1] + ou, vb + 0.02), (x[1] + ou, vb + 0.07), (x[0] + ou, vb + 0.07)])
                s.face([a, b, c, d], [(x[0], vv + lo), (x[1], vv + lo), (x[2], vv + lo + L), (x[3], vv + lo + L)], mat, ch,
                       tint, own, 0, [(x[0] + ou, vb), (x[1] + ou, vb), (x[2] + ou, vb + m), (x[3] + ou, vb + m)])
            vv += lo + L

    def ridge(s, p, q, r=0.13, sag=0.06, seg=3, mat='tile', tint=W):
        """Cap along a ridge or hip."""
        p, q = np.array(p, float), np.array(q, float)
        P = [p + (q - p) * i / seg - v3(0, 0, sag * 4 * (i / seg) * (1 - i / seg)) for i in range(seg + 1)]
        for a, b in zip(P, P[1:]):
            s.beam(a, b, r * 2, r * 1.3, mat if mat not in ROW else 'plain', tint, ends=True)

    def gable(s, x0, x1, y0, y1, z, h, over=0.3, gover=0.25, mat='tile', rows=5, wall=None, wtint=W, sag=0.08, seg=3,
              barge=0.16, rtint=(.60, .30, .20), tint=W, step=0.07, eave=0.14, btint=W, cap=0.12, bmat='beam'):
        """Saddle roof over a rectangle, ridge along x. z = top of the wall."""
        ym = (y0 + y1) / 2
        k = h / (ym - y0)
        ze = z - over * k
        X0, X1, Y0, Y1 = x0 - gover, x1 + gover, y0 - over, y1 + over
        a = dict(mat=mat, rows=rows, sag=sag, seg=seg, tint=tint, step=step, eave=eave)
        s.slope((X0, Y0, ze), (X1, Y0, ze), (X1, ym, z + h), (X0, ym, z + h), **a)
        s.slope((X1, Y1, ze), (X0, Y1, ze), (X0, ym, z + h), (X1, ym, z + h), **a)
        if cap:
            s.ridge((X0 - .04, ym, z + h + step * .6), (X1 + .04, ym, z + h + step * .6), cap, sag, seg, 'plain', rtint)
        if barge:
            for X in (X0, X1):
                for Y in (Y0, Y1):
                    s.beam((X, Y, ze + 0.02), (X, ym, z + h + 0.03), 0.09, barge + step, bmat, btint, ends=False)
        if wall:
            s.poly([(x0, y1, z), (x0, y0, z), (x0, ym, z + h - 0.02)], wall, wtint)
            s.poly([(x1, y0, z), (x1, y1, z), (x1, ym, z + h - 0.02)], wall, wtint)

    def hip(s, x0, x1, y0, y1, z, h, over=0.3, mat='slate', rows=5, run=None,
            seg=3, sag=0.04, rtint=(.5, .52, .56), tint=W, cap=0.09, **a):
        """Hipped roof, ridge along x (a pyramid when run is half the length)."""
        ym = (y0 + y1) / 2
        run = run if run is not None else (y1 - y0) / 2
        k = h / ((y1 - y0) / 2)
        ze = z - over * k * 0.8
        X0, X1, Y0, Y1 = x0 - over, x1 + over, y0 - over, y1 + over
        R0, R1 = (x0 + run, ym, z + h), (x1 - run, ym, z + h)
        a = dict(mat=mat, rows=rows, sag=sag, tint=tint, **a)
        s.slope((X0, Y0, ze), (X1, Y0, ze), R1, R0, seg=seg, **a)
        s.slope((X1, Y1, ze), (X0, Y1, ze), R0, R1, seg=seg, **a)
        s.slope((X1, Y0, ze), (X1, Y1, ze), R1, R1, seg=2, **a)
        s.slope((X0, Y1, ze), (X0, Y0, ze), R0, R0, seg=2, **a)
        if cap:
            up = v3(0, 0, 0.05)
            for c, r in (((X0, Y0, ze), R0), ((X0, Y1, ze), R0), ((X1, Y0, ze), R1), ((X1, Y1, ze), R1)):
                s.beam(v3(*c) + up, v3(*r) + up, cap * 1.6, cap, 'plain', rtint, ends=False)
            if R1[0] - R0[0] > 0.1:
                s.ridge(v3(*R0) + up, v3(*R1) + up, cap, sag, seg, 'plain', rtint)

    def frieze(s, x0, x1, y0, y1, z, mat='meander', h=.5, out=.03, own=0, tint=W):
        """A patterned band around a block; the pattern is half a metre high."""
        P = [(x0 - out, y0 - out), (x1 + out, y0 - out), (x1 + out, y1 + out), (x0 - out, y1 + out)]
        for a, b in zip(P, P[1:] + P[:1]):
            L = math.dist(a, b)
            U = [(0, 0), (L, 0), (L, h), (0, h)]
            s.face([(*a, z), (*b, z), (*b, z + h), (*a, z + h)], U, mat, s.chart(1, (0, 0)),
                   tint, own, 0, [(u * .5 / h, v * .5 / h) for u, v in U])

    # ---- openings and dressing; each stands on a wall facing -Y at the given point
    def door(s, x, y, z, w=0.8, h=1.5, frame='beam', ftint=W, mat='planks', tint=W, own=0, arch=False, d=0.08):
        s.poly([(x - w / 2, y - .02, z), (x + w / 2, y - .02, z), (x + w / 2,
               y - .02, z + h), (x - w / 2, y - .02, z + h)], mat, tint, own)
        for q in (-1, 1):
            s.beam((x + q * (w / 2 + .05), y, z), (x + q * (w / 2 + .05), y, z + h + .06), .15, d, frame, ftint, n=(0, -1, 0))
        s.beam((x - w / 2 - .18, y, z + h + .07), (x + w / 2 + .18, y, z + h + .07), .18, d + .04, frame, ftint, n=(0, -1, 0))

    def window(s, x, y, z, w=0.5, h=0.6, frame='beam', ftint=W, shut=None, sown=0, glass='glass', sill=True, d=0.06):
        s.poly([(x - w / 2, y - .015, z), (x + w / 2, y - .015, z), (x + w / 2, y - .015, z + h),
               (x - w / 2, y - .015, z + h)], glass)
        s.beam((x - w / 2 - .08, y, z + h + .03), (x + w / 2 + .08, y, z + h + .03), .11, d, frame, ftint, n=(0, -1, 0))
        if sill:
            s.beam((x - w / 2 - .10, y, z - .04), (x + w / 2 + .10, y, z - .04), .10, d + .05, frame, ftint, n=(0, -1, 0))
        if shut:
            for q in (-1, 1):
                a = x + q * (w / 2 + .04)
                s.beam((a + q * w * .22, y, z), (a + q * w * .22, y, z + h), w * .42, .05,
                       'planks' if not sown else 'paintwood', shut, sown, n=(0, -1, 0))

    def timber(s, x0, x1, y, z0, z1, posts=3, brace=True, w=0.14, d=0.05, rails=True, tint=W):
        """Timber frame on a wall facing -Y."""
        n = (0, -1, 0)
        for i in range(posts + 1):
            x = x0 + (x1 - x0) * i / posts
            s.beam((x, y, z0), (x, y, z1), w, d, n=n, tint=tint)
        if rails:
            for z in (z0 + w / 2, z1 - w / 2):
                s.beam((x0 - w / 2, y, z), (x1 + w / 2, y, z), w, d + .02, n=n, tint=tint)
        if brace:
            b = (x1 - x0) / posts
            s.beam((x0 + .04, y, z0 + w), (x0 + b - .04, y, z1 - w), w * .85, d - .01, n=n, tint=tint)
            s.beam((x1 - .04, y, z0 + w), (x1 - b + .04, y, z1 - w), w * .85, d - .01, n=n, tint=tint)

    def column(s, x, y, z, h, r=0.16, mat='plain', tint=W, own=0, n=8, up=1.0, cap='plain', ctint=(.9, .85, .72)):
        s.lathe([(r * 1.35, z), (r * 1.35, z + .1)], n, cap, x, y, tint=ctint)
        s.lathe([(r, z + .1), (r * up, z + h - .22)], n, mat, x, y, tint=tint, own=own)
        s.lathe([(r * up, z + h - .22), (r * up * 1.5, z + h - .12)], n, cap, x, y, tint=ctint)
        s.box(x - r * up * 1.6, x + r * up * 1.6, y - r * up * 1.6, y + r * up * 1.6, z + h - .12, z + h, cap, tint=ctint,
              cap=False)

    def cloth(s, a, b, c, d, seg=4, sag=0.12, own=1, tint=W, mat='cloth', stripes=False, thick=True, hem=0.16):
        """Hung cloth: a-b is the upper edge, d-c the lower one (seen from outside); sags between."""
        a, b, c, d = (np.array(p, float) for p in (a, b, c, d))
        n = unit(np.cross(b - a, a - d))
        sg = s.group()
        L = float(np.linalg.norm(a - d))
        w = float(np.linalg.norm(b - a))
        f = lambda i, t: (a + (b - a) * i / seg) * (1 - t) + (d + (c - d) * i / seg) * t - v3(0, 0, sag * 4 * t * (1 - t)) \
            + (n * 0.03 * (-1) ** i if not stripes else 0)
        rows = (0, .5, 1) if sag else (0, 1)
        for side in ((1, -1) if thick else (1,)):
            ch = s.chart(1 if side > 0 else 0.4)
            for i in range(seg):
                o, t = (own, tint) if not stripes or i % 2 == 0 else (0, (.95, .9, .8))
                for t0, t1 in zip(rows, rows[1:]):
                    P = [p - (n * .025 if side < 0 else 0) for p in (f(i, t1), f(i + 1, t1), f(i + 1, t0), f(i, t0))]
                    U = [(w * i / seg, L * (1 - t1)), (w * (i + 1) / seg, L * (1 - t1)),
                          (w * (i + 1) / seg, L * (1 - t0)), (w * i / seg, L * (1 - t0))]
                    s.face(P[::side], U[::side], mat, ch, t, o, sg if side > 0 else 0)
        if hem and stripes:      # hanging front edge
            for i in range(seg):
                o, t = (own, tint) if i % 2 == 0 else (0, (.95, .9, .8))
                p, q = f(i, 1), f(i + 1, 1)
                s.poly([p - v3(0, 0, hem), q - v3(0, 0, hem), q, p], mat, t, o)

    def banner(s, x, y, z, w=0.5, h=1.4, pole=None, own=1):
        """Long banner on a wall or a pole (pole = height of its foot)."""
        if pole is not None:
            s.pole([(x, y + .05, pole), (x, y + .05, z + .25)], .045, n=5)
            s.lathe([(.0, z + .23), (.08, z + .32), (0, z + .45)], 4, 'plain', x, y + .05, tint=(1, .8, .35))
        s.beam((x - w / 2 - .07, y, z), (x + w / 2 + .07, y, z), .06, mat='beam', ends=False)
        s.cloth((x - w / 2, y - .04, z), (x + w / 2, y - .04, z),
                (x + w / 2, y - .04, z - h), (x - w / 2, y - .04, z - h), 2, 0, own)
        s.poly([(x - w / 2, y - .04, z - h), (x, y - .04, z - h - w * .45), (x + w / 2, y - .04, z - h)], 'cloth', own=own)
        s.poly([(x - w * .24, y - .075, z - h * .42), (x, y - .075, z - h * .42 - w * .26),
               (x + w * .24, y - .075, z - h * .42), (x, y - .075, z - h * .42 + w * .26)], 'plain', (1, .85, .5))

    def flag(s, x, y, z0, z1, w=1.0, h=0.6, own=1):
        s.pole([(x, y, z0), (x, y, z1)], .05, .035, 5, 'plain', (.8, .78, .72))
        s.lathe([(0, z1), (.08, z1 + .08), (0, z1 + .18)], 4, 'plain', x, y, tint=(1, .8, .35))
        P = [(x + w * t, y + .10 * math.sin(t * 6), z1 - .05 - .10 * t) for t in (0, .35, .7, 1)]
        for side in (1, -1):
            ch = s.chart()
            for i in range(3):
                p, q = v3(*P[i]), v3(*P[i + 1])
                k = v3(0, 0, h * (1 - .12 * i))
                k2 = v3(0, 0, h * (1 - .12 * (i + 1)))
                F = [x + v3(0, .03 if side < 0 else 0, 0) for x in (p - k, q - k2, q, p)]
                u0, u1 = w * i / 3, w * (i + 1) / 3
                s.face(F[::side], [(u0, 0), (u1, 0), (u1, h), (u0, h)][::side], 'cloth', ch, W, own)

    def crate(s, x, y, z=0, a=0.45, rot=0, h=None, tint=W, mat='planks'):
        with s.at(x, y, z, rot):
            s.box(-a / 2, a / 2, -a / 2, a / 2, 0, h or a * .85, mat, bevel=.03, tint=tint)

    def barrel(s, x, y, z=0, r=0.2, h=0.55, tint=W):
        s.lathe([(r * .82, z), (r, z + h * .5), (r * .82, z + h)], 7, 'planks', x, y, tint=tint)
        s.poly([(x + r * .8 * math.cos(i * .898), y + r * .8 * math.sin(i * .898), z + h * .97)
               for i in range(7)], 'planks', (.75, .72, .7))

    def jar(s, x, y, z=0, r=0.2, h=0.6, tint=(.80, .48, .30)):
        s.lathe([(r * .5, z), (r, z + h * .55), (r * .45, z + h * .88), (r * .62, z + h)], 7, 'plain', x, y, tint=tint)
        s.poly([(x + r * .6 * math.cos(i * .898), y + r * .6 * math.sin(i * .898), z + h * .995) for i in range(7)], 'dark')

    def sack(s, x, y, z=0, r=0.2, tint=(.80, .70, .50)):
        s.lathe([(r, z), (r * 1.1, z + r * .7), (r * .5, z + r * 1.5), (0, z + r * 1.6)], 6, 'plain', x, y, tint=tint, jit=.08)

    def logs(s, x, y, z=0, n=4, L=0.8, r=0.09, rot=0):
        with s.at(x, y, z, rot):
            for row in range(3):
                for i in range(n - row):
                    X = (i - (n - row - 1) / 2) * r * 2
                    p, q = (X, -L / 2, r + row * r * 1.75), (X, L / 2, r + row * r * 1.75)
                    s.pole([p, q], r, n=5, mat='bark')
                    s.poly([(X + r * math.cos(a), -L / 2 - .003, p[2] + r * math.sin(a))
                           for a in (0, 1.26, 2.51, 3.77, 5.03)], 'plain', (.85, .66, .42))

    def stairs(s, x0, x1, y0, y1, z0, z1, n=5, mat='ashlar', cheek=0.25, tint=W):
        """Steps rising towards +Y, with side walls."""
        for i in range(n):
            a, b = y0 + (y1 - y0) * i / n, z0 + (z1 - z0) * (i + 1) / n
            c = z0 + (z1 - z0) * i / n
            s.poly([(x0, a, c), (x1, a, c), (x1, a, b), (x0, a, b)], mat, tint, dens=.8)
            e = a + (y1 - y0) / n
            s.poly([(x0, a, b), (x1, a, b), (x1, e, b), (x0, e, b)], mat, tuple(1.08 * t for t in tint), dens=.8)
        if cheek:
            for X in (x0 - cheek, x1):
                s.box(X, X + cheek, y0 - .08, y1, z0, z1 + .16, mat, bevel=.04, tint=tint)

    def fence(s, pts, h=0.6, gap=0.7, mat='beam'):
        for a, b in zip(pts, pts[1:]):
            a, b = np.array([*a, 0.]), np.array([*b, 0.])
            L = np.linalg.norm(b - a)
            n = max(1, round(L / gap))
            for i in range(n + 1):
                p = a + (b - a) * i / n
                s.beam(p, p + v3(0, 0, h + s.rng.uniform(-.05, .08)), .09, mat=mat, ends=False)
            for z in (.45, .85):
                s.beam(a + v3(0, 0, h * z), b + v3(0, 0, h * z), .06, .08, mat, ends=False)

    def chimney(s, x, y, z0, z1, a=0.5, b=None, mat='stone', pots=1, tint=W):
        b = b or a
        s.box(x - a / 2, x + a / 2, y - b / 2, y + b / 2, z0, z1, mat, cap=False, tint=tint)
        s.box(x - a / 2 - .07, x + a / 2 + .07, y - b / 2 - .07, y + b / 2 + .07,
              z1 - .02, z1 + .14, 'plain', tint=(.62, .58, .52), bevel=.03)
        for i in range(pots):
            s.lathe([(.10, z1 + .1), (.085, z1 + .42)], 6, 'plain', x + (i - (pots - 1) / 2) * .26, y, tint=(.72, .38, .26))
            s.poly([(x + (i - (pots - 1) / 2) * .26 + .085 * math.cos(t * 1.047),
                   y + .085 * math.sin(t * 1.047), z1 + .40) for t in range(6)], 'dark')

    # ---- compositions
    def arch(s, x, y, z, w=.7, h=1.2, ftint=W, mat='glass', tint=W, frame='plain', d=.07, sill=True, own=0, jambs=True):
        """Opening with a cut-corner arch: door or tall window on a wall facing -Y."""
        c = .24 * w
        P = [(-w / 2, 0), (w / 2, 0), (w / 2, h - c), (w * .27, h), (-w * .27, h), (-w / 2, h - c)]
        s.poly([(x + a, y - .015, z + b) for a, b in P], mat, tint, own)
        n = (0, -1, 0)
        t = .13
        O = [(x + a * (1 + t / w), y, z + b + (t * .45 if b > h - .01 else 0)) for a, b in P[2:]]
        for p, q in zip(O, O[1:]):
            s.beam(p, q, t, d, frame, ftint, n=n)
        if jambs:
            for q in (-1, 1):
                s.beam((x + q * (w / 2 + t / 2), y, z), (x + q * (w / 2 + t / 2), y, z + h - c), t, d, frame, ftint, n=n)
        if sill:
            s.beam((x - w / 2 - .14, y, z - .05), (x + w / 2 + .14, y, z - .05), .12, d + .06, frame, ftint, n=n)

    def dormer(s, x, y, z, w=.9, h=.8, depth=1.2, mat='tile', wall='plaster', wtint=W, rtint=(.6, .3, .2),
               btint=W, rise=.55, shut=None, glass='glass', frame='beam', ftint=W, bmat='beam'):
        """Roof window; the roof behind it slopes towards -Y."""
        with s.at(x, y, z):
            s.box(-w / 2, w / 2, 0, depth, -.25, h, wall, cap=False, tint=wtint)
            s.window(0, 0, .10, w * .52, h - .25, frame, ftint, shut, 1 if shut else 0, glass)
        with s.at(x, y + depth / 2, z, 90):
            s.gable(-depth / 2, depth / 2, -w / 2, w / 2, h, w * rise, .16, .14, mat,
                    2, wall, wtint, .0, 1, .1, rtint, btint=btint, cap=.07, bmat=bmat)

    def bush(s, x, y, z=0, r=.3, h=None, tint=W):
        h = h or r * 1.3
        s.lathe([(r * .8, z), (r, z + h * .45), (r * .62, z + h * .85), (0, z + h)],
                7, 'leaf', x, y, s.rng.uniform(0, 1), tint=tint, jit=.15)

    def ivy(s, x, y, z, w=.8, h=1.6, tint=W):
        """Leaves creeping up a wall that faces -Y."""
        r = s.rng.uniform
        L = [(-.5, 0), (.5, 0), (.38, .22), (.46, .40), (.22, .55), (.30, .78),
              (.05, 1), (-.12, .72), (-.34, .62), (-.26, .36), (-.48, .22)]
        P = [(x + a * w * r(.85, 1.15), y - .05 - .05 * (1 - b), z + b * h * r(.93, 1.05)) for a, b in L]
        c = (x, y - .14, z + h * .35)
        sg = s.group()
        ch = s.chart()
        for p, q in zip(P, P[1:] + P[:1]):
            s.face([c, p, q], [(a[0] - x, a[2] - z) for a in (c, p, q)], 'leaf', ch, tint, 0, sg)

    def pot(s, x, y, z=0, r=.2, tint=(.78, .46, .30), leaf=W):
        s.lathe([(r * .7, z), (r, z + r * 1.4)], 6, 'plain', x, y, tint=tint)
        s.bush(x, y, z + r * 1.2, r * 1.35, r * 2.2, leaf)

    def side(s, rect, which, off=0):
        """Frame on one wall of rect (x0, x1, y0, y1): x runs along the wall, -Y points outwards. which: front right back left."""
        x0, x1, y0, y1 = rect
        cx, cy = (x0 + x1) / 2, (y0 + y1) / 2
        return s.at(*dict(front=(cx, y0 - off, 0, 0), right=(x1 + off, cy, 0, 90),
                    back=(cx, y1 + off, 0, 180), left=(x0 - off, cy, 0, -90))[which])

    def parapet(s, x0, x1, y0, y1, z, h=.35, w=.2, mat='plaster', tint=W, roof='mud', rtint=W):
        """Low wall around a flat roof."""
        for r in ((x0, x1, y0, y0 + w), (x0, x1, y1 - w, y1), (x0, x0 + w, y0 + w, y1 - w), (x1 - w, x1, y0 + w, y1 - w)):
            s.box(*r, z - .05, z + h, mat, tint=tint, bevel=.04)
        s.poly([(x0 + w, y0 + w, z + .03), (x1 - w, y0 + w, z + .03),
               (x1 - w, y1 - w, z + .03), (x0 + w, y1 - w, z + .03)], roof, rtint)
