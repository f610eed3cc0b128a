"""Makes a design ready for the game: on its footprint, without faces that nobody can see. Runs inside Blender."""
import math
import numpy as np
from mathutils import Vector
from mathutils.bvhtree import BVHTree

CELLS = dict(town=(5, 5), settlement=(5, 5), house=(2, 2), tower=(2, 2), artillery=(2, 2), anti=(2, 2), barracks=(4, 4),
             archery=(4, 4), stable=(4, 4), siege=(4, 4), arsenal=(4, 4), tank=(4, 4), granary=(3, 3), market=(3, 3),
             fortress=(6, 6), star=(6, 6), dock=(4, 3), airfield=(5, 4), naval=(4, 5))
PIER, PILES = 4.0, 3.5          # a dock's pier beyond its footprint, and its depth below the ground


def cells(name):
    """Footprint of a model in cells of 2 m, by its file name."""
    if name.startswith('gun-'):
        return (4, 4) if name.startswith('gun-foundry') else (2, 2)
    if name.startswith('wall-and-gate'):
        return 3, 1
    return CELLS.get(name.split('-')[0])


def fit(kit):
    """Centre the model on its footprint and shrink it when it stands over the edge. Nothing may reach below its foot:
    the game stands the lowest point on the ground."""
    c = cells(kit.name)
    foot = -PILES if kit.sea else 0.0
    for f in kit.faces:
        for p in f[0]:
            p[2] = max(p[2], foot)
    if not c:
        return
    P = np.concatenate([f[0] for f in kit.faces])
    if kit.sea:                                 # a pier must end where the game expects it
        lo, hi = P.min(0), P.max(0)
        room = 2 * c[0] - .04, 2 * c[1] + PIER
        f = np.array([*(min(1, r / d) for r, d in zip(room, hi - lo)), 1])
        if f.min() < .95:
            print(f'SHRUNK {kit.name} by {f.round(2)}: {(hi - lo).round(2)}', flush=True)
        m = np.array([(lo[0] + hi[0]) / 2, (lo[1] + PIER / f[1] + hi[1]) / 2, 0])
        kit.faces = [([(p - m) * f for p in q[0]], *q[1:]) for q in kit.faces]
        return
    lo, hi = P.min(0), P.max(0)
    m = np.array([*(lo + hi)[:2] / 2, 0])
    s = min(1, *((2 * n - .04) / d for n, d in zip(c, hi - lo)))
    if s < .94:
        print(f'SHRUNK {kit.name} to {s:.2f}: {(hi - lo).round(2)}', flush=True)
    if kit.name.startswith('wall-and-gate'):             # a gate must reach from wall to wall
        s = np.array([2 * c[0] / (hi - lo)[0], min(1, (2 * c[1] - .04) / (hi - lo)[1]), 1])
    kit.faces = [([(p - m) * s for p in f[0]], *f[1:]) for f in kit.faces]


def drop_unseen(kit):
    """Remove faces that no camera above the horizon can see (inside walls, undersides, backs of beams)."""
    V, F = [], []
    for f in kit.faces:
        F.append(list(range(len(V), len(V) + len(f[0]))))
        V += [Vector(p) for p in f[0]]
    if not kit.sea:
        k = len(V)
        V += [Vector(p) for p in ((-40, -40, 0), (40, -40, 0), (40, 40, 0), (-40, 40, 0))]
        F.append([k, k + 1, k + 2, k + 3])
    tree = BVHTree.FromPolygons(V, F)
    dirs = [Vector((math.cos(a) * math.cos(e), math.sin(a) * math.cos(e), math.sin(e)))
            for e, n in ((.30, 12), (.70, 10), (1.15, 6)) for a in np.arange(n) * 2 * math.pi / n + e]

    def seen(f):
        P = [Vector(p) for p in f[0]]
        n = Vector((0, 0, 0))
        c = sum(P, Vector()) / len(P)
        for i in range(1, len(P) - 1):
            n += (P[i] - P[0]).cross(P[i + 1] - P[0])
        n.normalize()
        # a dense grid: big walls hide behind beams and shutters
        a, b, d, e = P[0], P[1], P[-2] if len(P) > 3 else P[2], P[-1]
        m, k = (max(1, min(18, int(x / .25))) for x in ((b - a).length, (e - a).length))
        pts = [c] + [p.lerp(c, .1) for p in P]
        if len(P) <= 4:
            pts += [a.lerp(b, (i + .5) / m).lerp(e.lerp(d, (i + .5) / m), (j + .5) / k) for i in range(m) for j in range(k)]
        else:
            pts += [p.lerp(c, t) for p in P for t in (.3, .5, .7)]
        for q in pts:
            q = q + n * .004
            if q.z < 0 and not kit.sea:
                continue
            for d in dirs:
                if d.dot(n) > .06 and tree.ray_cast(q, d, 60)[0] is None:
                    return True
        return False
    before = kit.tris()
    kit.faces = [f for f in kit.faces if seen(f)]
    return before - kit.tris()


def see_through(kit):
    """Look at the model the way the game does and report rays that meet the back of a face first: holes or faces turned inside out."""
    V, F = [], []
    for f in kit.faces:
        F.append(list(range(len(V), len(V) + len(f[0]))))
        V += [Vector(p) for p in f[0]]
    tree = BVHTree.FromPolygons(V, F)
    A = np.array([tuple(v) for v in V])
    top = A[:, 2].max()
    bad, hit = {}, 0
    for yaw in ((0, 45, 90, 135, 180, 225, 270, 315) if kit.turns else (-14, 0, 14)):
        for e in (.35, .9):
            a = math.radians(yaw)
            d = Vector((math.sin(a) * math.cos(e), -math.cos(a) * math.cos(e), math.sin(e)))
            r = Vector((math.cos(a), math.sin(a), 0))
            u = d.cross(r)
            for i in range(60):
                for j in range(60):
                    o = Vector((0, 0, top / 2)) + r * (i - 29.5) * .19 + u * (j - 29.5) * .19 + d * 40
                    p, n, k, _ = tree.ray_cast(o, -d, 80)
                    if p is not None and p.z > .02:
                        hit += 1
                        if n.dot(d) < -.01:
                            m = (kit.faces[k][3], *(round(q * 2) / 2 for q in p))
                            bad[m] = bad.get(m, 0) + 1
    n = sum(bad.values())
    if n > .01 * hit:
        print(f'HOLES {kit.name}: {n} of {hit} rays', sorted(bad.items(), key=lambda q: -q[1])[:5], flush=True)
    return n / max(hit, 1)


def life_points(kit):
    """The game puts a flag over the middle of main buildings and smoke over dwellings: say when they would hang in the air."""
    kind = kit.name.split('-')[0]
    V, F = [], []
    for f in kit.faces:
        F.append(list(range(len(V), len(V) + len(f[0]))))
        V += [Vector(p) for p in f[0]]
    A = np.array([tuple(v) for v in V])
    lo, hi = A.min(0), A.max(0)
    tree = BVHTree.FromPolygons(V, F)

    def height(x, y):
        hit = tree.ray_cast(Vector((x, y, hi[2] + 1)), Vector((0, 0, -1)), 100)[0]
        return hit.z if hit else 0
    if kind in ('town', 'settlement', 'tower', 'artillery', 'gun', 'fortress', 'star') and 'foundry' not in kit.name:
        h = height((lo[0] + hi[0]) / 2, (lo[1] + hi[1]) / 2)
        if hi[2] - .3 - h > .25:
            print(f'FLAG {kit.name}: hangs {hi[2] - .3 - h:.2f} m over the roof ({h:.2f} of {hi[2]:.2f})', flush=True)
    if kind in ('town', 'settlement', 'house'):
        x, y = lo[0] + .68 * (hi[0] - lo[0]), hi[1] - .4 * (hi[1] - lo[1])
        h = max(height(x + a, y + b) for a in (-.25, 0, .25) for b in (-.25, 0, .25))
        if abs(hi[2] * .92 - h) > .9:
            print(f'SMOKE {kit.name}: starts at {hi[2] * .92:.2f} m over ({x:.2f}, {y:.2f}), the roof there is at {h:.2f}',
                  flush=True)


def normals(kit):
    out = []
    acc = {}
    key = lambda f, p: (f[7], *np.round(p, 3))
    fn = []
    for f in kit.faces:
        P = f[0]
        n = sum(np.cross(P[i] - P[0], P[i + 1] - P[0]) for i in range(1, len(P) - 1))
        fn.append(n)
        if f[7]:
            for p in P:
                acc[key(f, p)] = acc.get(key(f, p), 0) + n
    for f, n in zip(kit.faces, fn):
        out.append([(lambda m: m / (np.linalg.norm(m) + 1e-12))(acc[key(f, p)] if f[7] else n) for p in f[0]])
    return out
