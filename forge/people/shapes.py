"""Lofted surfaces at three densities, their atlas and their paint. Plain numpy.

Everything here is Z up; a figure looks along -Y and has its left at +X. `to_game` turns that into the game's axes.
A colour is four numbers: red, green, blue in linear light, and the share of the owner's colour."""
import numpy as np

PI = np.pi
X, Y, Z = np.eye(3)
OWNER = 'owner'


def unit(a):
    return a / np.maximum(np.linalg.norm(a, axis=-1, keepdims=True), 1e-9)


def to_game(v):
    """Y up, facing +Z; serves points, normals, translations and the first three numbers of a quaternion"""
    v = np.asarray(v)
    return np.concatenate([v[..., :1], v[..., 2:3], -v[..., 1:2], v[..., 3:]], -1)


def step(a, b, x):
    """0 below a, 1 above b, smooth between; a may lie above b"""
    t = np.clip((x - a) / (b - a), 0, 1)
    return t * t * (3 - 2 * t)


def band(x, half, soft=0.004):
    """1 where x is within `half` of 0"""
    return step(half + soft, half, np.abs(x))


def mix(a, b, t):
    t = np.asarray(t, float)
    t = t[..., None] if t.ndim == 2 else t
    return np.asarray(a) * (1 - t) + np.asarray(b) * t


def colour(text):
    """'rrggbb', or OWNER: light grey that takes the owner's colour"""
    if text == OWNER:
        return np.array([0.62, 0.62, 0.62, 1.0])
    return np.append((np.array([int(text[i : i + 2], 16) for i in (0, 2, 4)]) / 255.0) ** 2.2, 0.0)


def shade(col, k):
    """lighter or darker; the owner's share stays"""
    k = np.asarray(k)[..., None]
    return np.concatenate([col[..., :3] * k, np.broadcast_to(col[..., 3:], col[..., :3].shape[:-1] + (1,))], -1)


# ---------- curves and lofts ----------
def curve(t, v):
    """Monotone cubic through the keys (t, v): no overshoot, so a radius never turns negative."""
    t, v = np.asarray(t, float), np.asarray(v, float)
    h = np.diff(t)
    d = np.diff(v, axis=0) / h[:, None]
    m = np.zeros_like(v)
    m[0], m[-1] = d[0], d[-1]
    if len(t) > 2:
        a, b = d[:-1], d[1:]
        w1, w2 = (2 * h[1:] + h[:-1])[:, None], (h[1:] + 2 * h[:-1])[:, None]
        same = a * b > 0
        m[1:-1] = np.where(same, (w1 + w2) / (w1 / np.where(same, a, 1) + w2 / np.where(same, b, 1)), 0)

    def at(x):
        x = np.clip(x, t[0], t[-1])
        i = np.clip(np.searchsorted(t, x, side='right') - 1, 0, len(t) - 2)
        s, k = ((x - t[i]) / h[i])[..., None], h[i][..., None]
        return (
            v[i] * (1 + 2 * s) * (1 - s) ** 2
            + m[i] * k * s * (1 - s) ** 2
            + v[i + 1] * s * s * (3 - 2 * s)
            + m[i + 1] * k * s * s * (s - 1)
        )

    return at


def tube(rings, ex=X, ey=Y, p=2.0, phase=0.0):
    """Lofted rings: (centre x, y, z, half width, depth towards -ey, depth towards ey). u runs once round from the back,
    v along the rings by arc length; p above 2 makes them boxy."""
    K = np.array(rings, float)
    ex, ey = np.array(ex, float), np.array(ey, float)
    d = np.sqrt((np.diff(K[:, :3], axis=0) ** 2).sum(1) + (np.diff(K[:, 3:], axis=0) ** 2).max(1))
    t = np.concatenate([[0], np.cumsum(np.maximum(d, 1e-4))])
    at = curve(t / t[-1], K)

    def surface(u, v):
        k = at(v)
        a = 2 * PI * u + PI / 2 + phase
        c, s = np.cos(a), np.sin(a)
        r = (np.abs(c) ** p + np.abs(s) ** p) ** (-1 / p)
        depth = np.where(s < 0, k[..., 4], k[..., 5])
        return k[..., :3] + (k[..., 3] * r * c)[..., None] * ex + (depth * r * s)[..., None] * ey

    surface.t = t / t[-1]
    return surface


def sheet(mid, thick=0.014):
    """A two-sided cloth: mid(s, v, off) with s in -1..1; u runs over the outside and back along the inside."""

    def surface(u, v):
        u = u % 1.0 + 0 * v
        s = np.where(u < 0.5, 4 * u - 1, 3 - 4 * u)
        return mid(s, v, thick * np.clip(np.sin(2 * PI * u) * 3, -1, 1) * 0.5)

    surface.t = np.linspace(0, 1, 6)
    return surface


def box(centre, half, ex=X, ey=Y, p=7, round_=0.82):
    """A rounded box; half = half sizes along ex, ey and the third axis."""
    ez = np.cross(ex, ey)
    c = np.array(centre, float)
    w, h, l = half
    small = (w * round_, h * round_, h * round_)
    ring = lambda t, r: tuple(c + ez * l * t) + r
    full = (w, h, h)
    surface = tube(
        [ring(-1, (0, 0, 0)), ring(-1, small), ring(-0.8, full), ring(0.8, full), ring(1, small), ring(1, (0, 0, 0))],
        ex,
        ey,
        p,
        PI / 4,
    )
    t = surface.t
    surface.t = np.array([t[0], (t[1] + t[2]) / 2, (t[3] + t[4]) / 2, t[5]])
    return surface


def waves(surface, count, depth, top, bottom, seed=0.0):
    """Folds in the mesh itself: what lies below the height `top` swings in and out, most at `bottom`."""

    def waved(u, v):
        P = surface(u, v).copy()
        k = depth * step(top, bottom, P[..., 2]) * np.cos(2 * PI * count * u + seed + 1.1 * np.sin(2 * PI * u + seed))
        r = np.maximum(np.linalg.norm(P[..., :2], axis=-1), 1e-6)
        P[..., :2] *= (1 + k / r)[..., None]
        return P

    waved.t = surface.t
    return waved


def rough(surface, depth, grain, seed=0):
    """An uneven outline for hair, fur and wood."""

    def roughened(u, v):
        P = surface(u, v)
        out = unit(P - surface(u + 0.5, v))
        return P + out * (depth * noise(P, grain, seed))[..., None]

    roughened.t = surface.t
    return roughened


# ---------- noise ----------
def _hash(i, j, k, seed):
    n = (i * 73856093) ^ (j * 19349663) ^ (k * 83492791) ^ (seed * 2654435761 % 2**31)
    n = (n ^ (n >> 13)) * 1274126177 & 0x7FFFFFFF
    n = (n ^ (n >> 16)) * 668265263 & 0x7FFFFFFF
    return (n ^ (n >> 15)) % 65536 / 65535.0


def noise(P, grain=1.0, seed=0):
    """smooth noise in -1..1 with `grain` cells a metre"""
    q = np.asarray(P) * grain + 100.0
    i = np.floor(q).astype(np.int64)
    w = q - i
    w = w * w * (3 - 2 * w)
    total = 0
    for a in (0, 1):
        for b in (0, 1):
            for c in (0, 1):
                share = np.where(a, w[..., 0], 1 - w[..., 0]) * np.where(b, w[..., 1], 1 - w[..., 1])
                share = share * np.where(c, w[..., 2], 1 - w[..., 2])
                total = total + _hash(i[..., 0] + a, i[..., 1] + b, i[..., 2] + c, seed) * share
    return total * 2 - 1


def clouds(P, grain=1.0, seed=0, octaves=3):
    return sum(noise(P, grain * 2**k, seed + k) / 2**k for k in range(octaves)) / 1.75


# ---------- parts ----------
class Spot:
    """What a paint function sees: u, v, points, normals, curvature, and how far to the front a point lies (1 front, 0 back)."""

    def __init__(s, u, v, P, N, bend=None):
        s.u, s.v, s.P, s.N, s.bend = u, v, P, N, bend
        s.x, s.y, s.z = P[..., 0], P[..., 1], P[..., 2]
        s.front = 1 - np.abs(u - 0.5) * 2

    def flat(s, text):
        return s.all(colour(text))

    def all(s, col):
        return np.broadcast_to(col, s.u.shape + (4,)).copy()


class Part:
    """One surface (u, v) -> point. near, far = (segments round, rows); rows 0 = one for each ring, a list = these rings.
    bones: who moves it, names or (name, weight); rigid: one bone alone. glow: how much of the soft shadow it ignores."""

    def __init__(
        s, name, surface, near, far, bones, paint, bump=None, size=1.0, sharp=6, rigid=None, glow=0.0, thick=1.0, relief=0.46
    ):
        s.name, s.surface, s.near, s.far, s.bones, s.paint, s.bump = name, surface, near, far, bones, paint, bump
        s.size, s.sharp, s.rigid, s.glow, s.thick, s.relief = size, sharp, rigid, glow, thick, relief
        s.melts = False  # bare skin that flows into its neighbours
        s.sign = 1
        u, v = np.meshgrid(np.linspace(0, 1, 25)[:-1], np.linspace(0.02, 0.98, 24))
        P, N = s.raw(u, v)
        if ((P - P.mean((0, 1))) * N).sum() < 0:
            s.sign = -1
        P = s.grid(24, 24, False)[0]
        s.w = np.linalg.norm(np.diff(P, axis=1), axis=2).sum(1).max()
        s.h = np.linalg.norm(np.diff(P, axis=0), axis=2).sum(0).max()

    def raw(s, u, v):
        """points and the smooth surface's own normals"""
        e = 1e-3

        def normals(v):
            du = s.surface(u + e, v) - s.surface(u - e, v)
            dv = s.surface(u, np.clip(v + e, 0, 1)) - s.surface(u, np.clip(v - e, 0, 1))
            return np.cross(du, dv)

        N = normals(v)
        length = np.linalg.norm(N, axis=-1)
        pole = length < 1e-9
        if pole.any():
            N = np.where(pole[..., None], normals(np.clip(v, 0.02, 0.98)), N)
        return s.surface(u, v), unit(N) * s.sign

    def grid(s, nu, nv, bump, u=None, v=None):
        u = np.linspace(0, 1, nu + 1) if u is None else u
        if v is None:
            v = s.surface.t[nv] if isinstance(nv, list) else np.linspace(0, 1, nv + 1) if nv else s.surface.t
        U, V = np.meshgrid(u, v)
        P, N = s.raw(U, V)
        if bump and s.bump is not None:
            P = P + N * s.bump(Spot(U, V, P, N))[..., None]
            N = _grid_normals(P, N)
        return P, N, U, V


def _grid_normals(P, smooth):
    du, dv = np.gradient(P, axis=1), np.gradient(P, axis=0)
    if np.linalg.norm(P[:, 0] - P[:, -1]) < 1e-4:
        du[:, 0] = du[:, -1] = (P[:, 1] - P[:, -2]) / 2
    N = np.cross(du, dv)
    length = np.linalg.norm(N, axis=-1, keepdims=True)
    N = N / np.maximum(length, 1e-12)
    N = N * np.where((N * smooth).sum(-1, keepdims=True) < 0, -1, 1)
    return np.where(length < 1e-10, smooth, N)


def pack(parts, size, pad=3):
    """Shelf packing: every part gets a rectangle in proportion to its true size. Returns texels a metre."""
    lo, hi = 20.0, 2000.0
    best = None
    for _ in range(24):
        k = (lo + hi) / 2
        rects = sorted(
            ((max(6, int(p.w * p.size * k)), max(6, int(p.h * p.size * k)), i) for i, p in enumerate(parts)), key=lambda r: -r[1]
        )
        x = y = shelf = 0
        placed = {}
        for w, h, i in rects:
            if x + w + 2 * pad > size:
                x, y, shelf = 0, y + shelf, 0
            shelf = shelf or h + 2 * pad
            if w + 2 * pad > size or y + shelf > size:
                break
            placed[i] = (x + pad, y + pad, w, h)
            x += w + 2 * pad
        if len(placed) == len(parts):
            lo, best = k, placed
        else:
            hi = k
    for i, p in enumerate(parts):
        p.rect = best[i]
    return lo


def build(parts, detail, size, skeleton=None):
    """detail: 'bake', 'near' or 'far'. Returns positions, normals, uv (from the lower left), triangles, weights, melts."""
    V, N, T, F, W, M = [], [], [], [], [], []
    count = 0
    for p in parts:
        if detail == 'bake':
            nu, nv = max(24, min(200, int(p.rect[2] * 0.8))), max(12, min(200, int(p.rect[3] * 0.8)))
        elif getattr(p, detail):
            nu, nv = getattr(p, detail)
        else:
            continue
        P, normals, U, Vv = p.grid(nu, nv, detail == 'bake')
        rows = len(P) - 1
        if detail != 'bake':  # a polygon is smaller than its circle: give half of that back
            c = P[:, :-1].mean(1, keepdims=True)
            P = c + (P - c) * (1 + (1 / np.cos(PI / max(nu, 5)) - 1) * 0.5) * (p.thick if detail == 'far' else 1)
        x, y, w, h = p.rect
        i = np.arange((nu + 1) * (rows + 1)).reshape(rows + 1, nu + 1) + count
        a, b, c, d = i[:-1, :-1], i[:-1, 1:], i[1:, 1:], i[1:, :-1]
        tri = np.concatenate([np.stack([a, b, c], -1).reshape(-1, 3), np.stack([a, c, d], -1).reshape(-1, 3)])
        V.append(P.reshape(-1, 3))
        N.append(normals.reshape(-1, 3))
        T.append(np.stack([(x + 0.5 + U * (w - 1)) / size, (y + 0.5 + Vv * (h - 1)) / size], -1).reshape(-1, 2))
        F.append(tri if p.sign > 0 else tri[:, ::-1])
        M.append(np.full(P.shape[0] * P.shape[1], p.melts))
        count += (nu + 1) * (rows + 1)
        if skeleton is not None:
            W.append(skeleton.weights(P.reshape(-1, 3), p))
    V, F = np.concatenate(V), np.concatenate(F)
    area = np.linalg.norm(np.cross(V[F[:, 1]] - V[F[:, 0]], V[F[:, 2]] - V[F[:, 0]]), axis=1)
    return dict(
        v=V,
        n=np.concatenate(N),
        uv=np.concatenate(T),
        f=F[area > 1e-8],
        w=np.concatenate(W) if W else None,
        melts=np.concatenate(M),
    )


def tidy(mesh):
    """drops vertices that no triangle uses"""
    used, f = np.unique(mesh['f'], return_inverse=True)
    return {k: (f.reshape(-1, 3) if k == 'f' else None if v is None else v[used]) for k, v in mesh.items()}


# ---------- painting ----------
def paint(parts, light, size, ss=1, height=1.8):
    """Material x baked soft light x relief x edges, painted at ss times the size and then reduced.
    light: grey, (size * ss) squared. Returns sRGB and the owner's share, first row at the bottom."""
    S = size * ss
    picture = np.zeros((S, S, 4))
    for p in parts:
        x, y, w, h = [q * ss for q in p.rect]
        pad = 3 * ss
        u = np.clip((np.arange(-pad, w + pad) + 0.5 - ss * 0.5) / (w - ss), 0, 1)
        v = np.clip((np.arange(-pad, h + pad) + 0.5 - ss * 0.5) / (h - ss), 0, 1)
        P, N, U, V = p.grid(0, 0, True, u, v)
        bend = 0
        for axis in (0, 1):
            a, b = np.gradient(P, axis=axis), np.gradient(N, axis=axis)
            square = (a * a).sum(-1)
            bend = bend + np.where(square > 1e-10, (a * b).sum(-1) / np.maximum(square, 1e-10), 0)
        bend = np.clip(bend * 0.012, -1, 1)
        spot = Spot(U, V, P, N, bend)
        col = p.paint(spot)
        # the border repeats the last good row, so that small mip levels stay clean
        iy = np.clip(np.arange(-pad, h + pad), 0, h - 1) + y
        ix = np.clip(np.arange(-pad, w + pad), 0, w - 1) + x
        L = light[np.ix_(iy, ix)]
        L = L + (np.maximum(L, 0.85) - L) * p.glow
        if p.bump is not None:
            flat = p.grid(0, 0, False, u, v)
            B = p.bump(Spot(U, V, *flat[:2]))
            B = B - np.median(B)
            L = L * (1 + p.relief * np.clip(B / max(np.percentile(np.abs(B), 97), 0.004), -1.2, 1.1))
        q = np.clip((L - 0.12) / 0.86, 0, 1.2)
        light_ = (0.34 + 0.78 * q**1.15) * (
            0.74 + 0.32 * step(0.0, 0.8 * height, spot.z)
        )  # darker feet: the head leads the eye
        # the game's own sky is blue enough: more of it here, and steel looks blue and the red side's cloth pink
        warm = mix(np.array([0.95, 0.96, 1.0]), np.array([1.04, 1.0, 0.94]), step(0.15, 0.85, q))
        warm = mix(warm, np.ones(3), col[..., 3])
        edge = 1 + 0.45 * np.clip(bend, 0, 1) - 0.5 * np.clip(-bend, 0, 1)
        into = picture[y - pad : y + h + pad, x - pad : x + w + pad]
        into[..., :3] = col[..., :3] * (light_ * edge)[..., None] * warm
        into[..., 3] = col[..., 3]
    picture = picture.reshape(size, ss, size, ss, 4).mean((1, 3))
    picture[..., :3] = np.clip(picture[..., :3], 0, 1) ** (1 / 2.2)
    return np.clip(picture, 0, 1)
