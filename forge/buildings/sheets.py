"""Draws the material sheets: tileable 4 m x 4 m pictures, 512 px wide (128 px per metre).

Plain numpy, no Blender. Every model is painted from these sheets, which is what
gives all ages one handwriting. Row 0 is the top; light is painted in from above.
"""
import os
import sys
import numpy as np
from PIL import Image, ImageDraw

N = 512
PX = N / 4.0  # pixels per metre


def noise(seed, sx, sy=None):
    """Tileable smooth noise, mean 0, deviation 1; sx, sy = blob size in pixels."""
    sy, n = sy or sx, N
    r = np.random.default_rng(seed).standard_normal((n, n))
    fy = np.fft.fftfreq(n)[:, None]
    fx = np.fft.fftfreq(n)[None, :]
    f = np.exp(-2 * (np.pi ** 2) * ((fx * sx / 2) ** 2 + (fy * sy / 2) ** 2))
    o = np.real(np.fft.ifft2(np.fft.fft2(r) * f))
    return (o - o.mean()) / (o.std() + 1e-9)


def fbm(seed, s, k=4):
    o = sum(noise(seed + i, s / 2 ** i) * 0.55 ** i for i in range(k))
    return o / o.std()


def blur(a, s):
    n = a.shape[0]
    fy = np.fft.fftfreq(n)[:, None]
    fx = np.fft.fftfreq(n)[None, :]
    return np.real(np.fft.ifft2(np.fft.fft2(a) * np.exp(-2 * (np.pi * s) ** 2 * (fx ** 2 + fy ** 2))))


def sm(a, lo, hi):
    t = np.clip((a - lo) / (hi - lo), 0, 1)
    return t * t * (3 - 2 * t)


def hexc(h):
    return np.array([int(h[i:i + 2], 16) for i in (0, 2, 4)]) / 255.0


def flat(h):
    return np.ones((N, N, 3)) * hexc(h)


def mix(a, b, t):
    return a + (b - a) * t[..., None]


def relief(rgb, h, k=0.10, left=0.35):
    """Paint the light of a height field (in pixels) into the colour: top edges bright."""
    d = (np.roll(h, -1, 0) - np.roll(h, 1, 0)) + left * (np.roll(h, -1, 1) - np.roll(h, 1, 1))
    d = np.tanh(d * 0.8)
    warm = np.array([1.0, 0.93, 0.78])
    cool = np.array([0.80, 0.90, 1.0])
    up = np.clip(d, 0, 1)[..., None] * warm
    dn = np.clip(-d, 0, 1)[..., None] / cool
    return rgb * (1 + k * 2.2 * up) * (1 - np.clip(k * 2.6 * dn, 0, 0.85))


def rows(seed, n_rows, w_lo, w_hi, stagger=True):
    """Courses of pieces. Returns piece id, u and v inside the piece (v = 0 at its top), edge distance in px."""
    rng = np.random.default_rng(seed)
    idm = np.zeros((N, N), int)
    u = np.zeros((N, N))
    v = np.zeros((N, N))
    e = np.zeros((N, N))
    ys = np.linspace(0, N, n_rows + 1).round().astype(int)
    k = 0
    x = np.arange(N)
    for r in range(n_rows):
        w = []
        while sum(w) < N:
            w.append(rng.uniform(w_lo, w_hi) * PX)
        w = np.array(w) * N / sum(w)
        cuts = np.concatenate([[0], np.cumsum(w)])
        off = int(rng.uniform(0, N)) if stagger else 0
        xx = (x + off) % N
        c = np.clip(np.searchsorted(cuts, xx, 'right') - 1, 0, len(w) - 1)
        uu = (xx - cuts[c]) / w[c]
        hh = ys[r + 1] - ys[r]
        vv = (np.arange(hh) + 0.5) / hh
        ex = np.minimum(uu, 1 - uu) * w[c]
        ey = np.minimum(vv, 1 - vv) * hh
        s = slice(ys[r], ys[r + 1])
        idm[s] = (k + c)[None, :]
        u[s] = uu[None, :]
        v[s] = vv[:, None]
        e[s] = np.minimum(ex[None, :], ey[:, None])
        k += len(w)
    return idm, u, v, e


def per(seed, idm, lo=-1, hi=1):
    return np.random.default_rng(seed).uniform(lo, hi, idm.max() + 1)[idm]


def pick(seed, idm, cols, weights=None):
    c = np.array([hexc(x) for x in cols])
    i = np.random.default_rng(seed).choice(len(cols), idm.max() + 1, p=weights)
    return c[i][idm]


def voronoi(seed, g, squash=1.0, jit=0.38):
    rng = np.random.default_rng(seed)
    gy = int(g * squash)
    cx, cy = N / g, N / gy
    pts = [((i + 0.5 + (j % 2) * 0.5 + rng.uniform(-jit, jit)) * cx, (j + 0.5 + rng.uniform(-jit, jit)) * cy)
           for j in range(gy) for i in range(g)]
    X, Y = np.meshgrid(np.arange(N), np.arange(N))
    wx = fbm(seed + 5, 40, 3) * 2.0
    f1 = np.full((N, N), 1e9)
    f2 = f1.copy()
    idm = np.zeros((N, N), int)
    for k, (px, py) in enumerate(pts):
        dx = np.abs((X + wx - px + N / 2) % N - N / 2) / cx
        dy = np.abs((Y + wx - py + N / 2) % N - N / 2) / cy
        d = np.hypot(dx, dy)
        near = d < f1
        f2 = np.where(near, f1, np.minimum(f2, d))
        f1 = np.where(near, d, f1)
        idm[near] = k
    return idm, (f2 - f1) * min(cx, cy) / 2


# ---------------------------------------------------------------- sheets
def plaster():
    a = fbm(1, 130, 4)
    c = flat('e6d5b2') * (1 + 0.045 * a + 0.02 * fbm(2, 12, 3))[..., None]
    c = mix(c, flat('c2a479'), sm(fbm(3, 90, 5), 0.7, 1.9) * 0.55)
    return relief(c, fbm(4, 26, 3) * 0.9, 0.05)


def mud(courses=18):
    c = flat('d0a06a') * (1 + 0.06 * fbm(11, 150, 4))[..., None]
    idm, u, v, e = rows(12, courses, 0.38, 0.5)
    show = sm(fbm(13, 120, 4), 0.5, 1.0)
    c = mix(c, c * (0.86 + 0.12 * per(14, idm)[..., None]), show)
    h = blur(np.minimum(e, 4) * show * 0.5, 1) + fbm(15, 24, 4) * 0.8
    return relief(c, h, 0.09)


def stone(seed=21, cols=('a79c89', '958a78', 'b8aa90', '8b8478', 'a5937a'), mortar='6e6455', g=9):
    idm, d = voronoi(seed, g, 1.45)
    c = pick(seed + 1, idm, cols) * (1 + 0.06 * per(seed + 2, idm) + 0.05 * fbm(seed + 3, 26, 4))[..., None]
    h = np.sqrt(np.clip(d, 0, 9)) * 2.4 + fbm(seed + 4, 16, 3) * 0.35
    c = mix(flat(mortar), c, sm(d, 0.6, 2.6))
    return relief(c, blur(h, 0.8), 0.13)


def ashlar(courses=8):
    idm, u, v, e = rows(31, courses, 0.7, 1.25)
    c = pick(32, idm, ('cdbb98', 'c2ae89', 'd8c8a6', 'b9a684')) * (1 + 0.05 * per(33, idm) + 0.045 * fbm(34, 50, 5))[..., None]
    c = mix(flat('7f705a'), c, sm(e, 0.7, 2.4))
    return relief(c, np.minimum(e, 5) * 0.9 + fbm(35, 20, 4) * 0.5, 0.11)


def paving():
    idm, d = voronoi(41, 6, 1.0)
    c = pick(42, idm, ('b8a98c', 'a89a80', 'c4b698')) * (1 + 0.05 * fbm(43, 40, 5))[..., None]
    c = mix(flat('7d7058'), c, sm(d, 0.8, 3))
    return relief(c, np.minimum(d, 5) * 0.7 + fbm(44, 20, 3) * 0.4, 0.09)


def brick(courses=24):
    idm, u, v, e = rows(51, courses, 0.34, 0.42)
    c = pick(52, idm, ('9c5a44', '8e4d38', 'aa6850', '824838', 'a06046')) * \
             (1 + 0.09 * per(53, idm) + 0.04 * fbm(54, 60, 4))[..., None]
    c = mix(flat('a98f78'), c, sm(e, 0.5, 1.8))
    return relief(c, np.minimum(e, 3) * 0.8, 0.07)


def planks(seed=61, cols=('8d6a45', '7d5c3a', '9a774f', '86623f'), w=0.27):
    """Boards run up (v); gaps across u."""
    idm, u, v, e = rows(seed, 2, w * 0.85, w * 1.15)
    ex = np.minimum(u, 1 - u) * w * PX
    g = noise(seed + 1, 2.6, 110) * 0.7 + noise(seed + 2, 7, 220) * 0.7
    c = pick(seed + 3, idm, cols) * (1 + 0.08 * per(seed + 4, idm) + 0.085 * g)[..., None]
    c = mix(flat('3a2a1c'), c, sm(np.minimum(ex, e * 2), 0.7, 2.4))
    return relief(c, np.minimum(ex, 4) * 0.9 + g * 0.5, 0.10, 0.9)


def beam():
    """Squared timber, grain along v."""
    g = noise(71, 2.5, 120) * 0.7 + noise(72, 8, 260) * 0.8
    c = flat('6a4a30') * (1 + 0.13 * g)[..., None]
    return relief(c, g * 0.8, 0.10, 0.9)


def thatch():
    """Straw in layers of half a metre with ragged lower edges."""
    Y = np.arange(N)[:, None] * np.ones((1, N))
    L = N / 7
    rag = noise(81, 5, 900) * 3.2 + noise(82, 22, 900) * 4.5
    v = ((Y + rag) % L) / L
    g = noise(83, 1.8, 34) * 0.75 + noise(84, 5, 70) * 0.7
    c = flat('c09a55') * (1 + 0.16 * g + 0.05 * fbm(85, 120, 4))[..., None]
    c = mix(c, flat('8f7444'), sm(fbm(86, 110, 5), 0.4, 2.0) * 0.6)
    c *= (1.12 - 0.16 * v)[..., None]
    c *= (1 - 0.50 * np.exp(-v * L / 5.0))[..., None]      # shadow under the layer above
    c *= (1 + 0.22 * sm(v, 0.86, 0.98))[..., None]         # bright cut ends
    return relief(c, g * 0.8, 0.09, 0.8)


def tile():
    """Curved clay tiles, 14 rows in 4 m."""
    idm, u, v, e = rows(91, 14, 0.26, 0.30)
    L = N / 14
    c = pick(92, idm, ('a95f40', '985138', 'b9714c', '8c4c38', 'ad6a48', 'c08a62'), (.25, .2, .2, .12, .15, .08))
    c = c * (1 + 0.08 * per(93, idm) + 0.05 * fbm(94, 70, 5))[..., None]
    arch = np.sin(np.pi * np.clip(u, 0, 1))
    low = 0.82 + 0.18 * arch                                # rounded lower edge
    c *= (0.70 + 0.40 * arch ** 0.7)[..., None]
    c *= (1 - 0.55 * np.exp(-v * L / 4.5))[..., None]
    c = mix(c, c * 0.42, sm(v, low - 0.03, low + 0.03))
    c *= (1 + 0.24 * sm(v, low - 0.20, low - 0.06) * (v < low))[..., None]
    c = mix(c, flat('7c7a4c'), sm(fbm(95, 80, 5), 1.3, 2.3) * 0.45)   # a little moss
    return c


def slate():
    idm, u, v, e = rows(101, 15, 0.24, 0.40)
    L = N / 15
    c = pick(102, idm, ('65707c', '5a6571', '74808a', '6b6f80', '566070'))
    c = c * (1 + 0.10 * per(103, idm) + 0.05 * fbm(104, 60, 5))[..., None]
    ex = np.minimum(u, 1 - u) * 0.32 * PX
    c *= (1 - 0.45 * np.exp(-v * L / 4.0))[..., None]
    c *= (0.72 + 0.28 * sm(ex, 0.3, 2.0))[..., None]
    c *= (1 + 0.28 * sm(v, 0.80, 0.93))[..., None]
    return mix(c, flat('7a7a58'), sm(fbm(105, 80, 5), 1.4, 2.4) * 0.35)


def hide():
    idm, d = voronoi(111, 4, 1.0, 0.3)
    c = pick(112, idm, ('a87c50', '96693f', 'bb9164', '8a5f3a', 'ae8a62')) * \
             (1 + 0.08 * fbm(113, 70, 5) + 0.04 * noise(114, 2, 14))[..., None]
    seam = 1 - sm(d, 0.8, 3.0)
    st = (np.sin(np.arange(N)[:, None] * 2 * np.pi * 36 / N) * np.ones((1, N)) > 0.1)
    c = mix(c, flat('4a3220'), seam * 0.8)
    c = mix(c, flat('e0c79a'), (sm(d, 1, 2) - sm(d, 4.5, 6)) * st * 0.55)
    return relief(c, np.minimum(d, 8) * 0.5 + fbm(115, 50, 4) * 1.6, 0.10)


def cloth():
    """Near white, tinted by the part; woven folds run down."""
    f = noise(121, 26, 500)
    c = flat('ece6dc') * (1 + 0.07 * f + 0.02 * noise(122, 2, 2))[..., None]
    return relief(c, f * 3.0, 0.06, 1.0)


def iron():
    idm, u, v, e = rows(131, 4, 0.9, 1.1, False)
    c = flat('5c6066') * (1 + 0.06 * fbm(132, 60, 5) + 0.05 * per(133, idm))[..., None]
    c = mix(c, flat('8a5a3c'), sm(fbm(134, 60, 5), 1.0, 2.2) * 0.5)
    c = mix(flat('33363a'), c, sm(e, 0.6, 2))
    return relief(c, np.minimum(e, 4) * 0.8, 0.09)


def steel():
    """Clean dark plates for the later ages."""
    idm, u, v, e = rows(136, 4, .9, 1.1, False)
    c = flat('63686f') * (1 + .04 * fbm(137, 60, 5) + .05 * per(138, idm))[..., None]
    return relief(mix(flat('363a40'), c, sm(e, .6, 2)), np.minimum(e, 4) * .8, .08)


def streaks(seed, strength=.5):
    """Rain marks: long, thin, stronger in some places."""
    return np.clip(sm(noise(seed, 5, 150), .3, 2.2) + .5 * sm(noise(seed + 1, 16, 240), .6, 2.2), 0, 1) * strength


def panel(courses=5):
    """White composite plates for the future: recesses, vents and hatches, dust in the seams."""
    idm, u, v, e = rows(141, courses, .65, 1.7)
    c = pick(145, idm, ('fafbf9', 'eef2f2', 'fbf7ee', 'c6d2da', 'e6eded'), (.34, .25, .2, .09, .12)) * (1 + .03 * fbm(143, 60, 5))[..., None]
    what = per(144, idm, 0, 1)
    inner = e - 9
    frame = (what > .55) * np.exp(-(inner / 1.1) ** 2)                       # a plate in the plate
    vent = (what > .86) * sm(inner, 2, 3) * (v * 9 % 1 < .45)
    c = mix(c, flat('7e8f9b'), np.clip(.75 * frame + .8 * vent, 0, 1))
    c = mix(c, flat('d79a4a'), ((what > .40) & (what < .47) & (e > 8) & (u < .3) & (v > .55)) * .9)      # a mark on some
    c = mix(c, flat('a9a89c'), streaks(146, .26) * (.35 + .65 * v))
    c = mix(flat('7c8994'), c, sm(e, .6, 2.0))
    return relief(c, np.minimum(e, 4) * .6 - frame, .09)


def render():
    """White render of the modern age: wide joints, rain below them, patches of another day."""
    idm, u, v, e = rows(701, 3, 1.3, 2.1, False)
    c = pick(702, idm, ('ebe6da', 'e3ddcf', 'f0ece2')) * (1 + .035 * fbm(703, 110, 5) + .025 * noise(704, 2.5))[..., None]
    c = mix(c, flat('a99f8c'), streaks(705, .62) * (1 - .75 * v))
    c = mix(c, flat('cfc4ae'), sm(fbm(706, 80, 4), .8, 1.3) * .45)
    c = mix(flat('8f8a80'), c, sm(e, 1, 2.6))
    return relief(c, np.minimum(e, 4) * .7 + fbm(707, 9, 3) * .35, .07)


def cladding():
    """Fired tiles hung on the lower floors, from sand to rust."""
    idm, u, v, e = rows(711, 13, .5, .9)
    c = pick(712, idm, ('c08a62', 'b47a55', 'cfa27b', 'a96d4c', 'c7946c')) * (1 + .07 * per(713, idm) + .04 * fbm(714, 30, 4))[..., None]
    c *= (1.06 - .16 * v)[..., None]
    c = mix(c, flat('8d7562'), streaks(715, .35))
    return relief(mix(flat('5d4a3e'), c, sm(e, .7, 2)), np.minimum(e, 3) * .8, .09)


def gravel():
    """A flat roof: gravel between seams, puddles that have dried."""
    idm, u, v, e = rows(721, 4, 1.4, 2.4)
    c = flat('9b978d') * (1 + .10 * noise(722, 2.2) + .06 * fbm(723, 60, 4) + .05 * per(724, idm))[..., None]
    c = mix(c, flat('757268'), sm(fbm(725, 90, 3), .6, 1.1) * .5)
    c = mix(c, flat('8b8d63'), sm(fbm(726, 40, 4), 1.2, 2.0) * .6)
    return mix(flat('62625e'), c, sm(e, 1, 3))


def sedum():
    """Roof plants, low and dry."""
    a, b = fbm(731, 50, 5), noise(732, 3.5)
    c = mix(flat('7f8550'), flat('a39a5c'), sm(a, -.6, .9))
    c = mix(c, flat('9a6f52'), sm(fbm(733, 36, 4), .8, 1.6) * .7) * (1 + .12 * b)[..., None]
    return relief(c, b * .9, .12)


def camo():
    """Boarded roofs of the wars, painted against eyes from above."""
    idm, u, v, e = rows(741, 12, .5, 1.1)
    L = N / 12
    a, b = fbm(742, 150, 2), fbm(743, 130, 2)
    c = mix(mix(flat('8a8258'), flat('63694a'), sm(a, -.10, .02)), flat('7a5f45'), sm(b, .55, .68))
    c = c * (1 + .09 * per(744, idm) + .06 * noise(745, 50, 2.4))[..., None]
    c *= (1 - .5 * np.exp(-v * L / 4.0))[..., None] * (.74 + .26 * sm(np.minimum(u, 1 - u) * .8 * PX, .3, 1.8))[..., None]
    return c * (1 + .25 * sm(v, .82, .95))[..., None]


def dark():
    return flat('2b2620') * (1 + 0.10 * fbm(151, 60, 4))[..., None]


def glass():
    idm, u, v, e = rows(161, 8, 0.3, 0.34, False)
    c = flat('3c5468') * (1 + 0.18 * per(162, idm))[..., None] * (1.25 - 0.5 * v)[..., None]
    return mix(flat('e0d8c4'), c, sm(e, 1.6, 3.0))


def glow():
    return flat('7ff0ff') * (1 + 0.03 * fbm(171, 60, 3))[..., None]


def lamp():
    """Warm light behind glass."""
    return flat('fff0c8') * (1 + .04 * fbm(177, 60, 3))[..., None]


def fire():
    return mix(flat('ff8a1e'), flat('ffd25a'), sm(fbm(175, 40, 4), -.4, 1.4))


def plain():
    return flat('f0f0f0') * (1 + 0.05 * fbm(181, 60, 5))[..., None]


def bark():
    g = noise(191, 4, 46) + 0.6 * noise(192, 9, 120)
    c = flat('75604a') * (1 + 0.15 * g)[..., None]
    return relief(c, g * 1.6, 0.12, 1.0)


def leaf():
    """Thick foliage for bushes and creepers: single leaves drawn one over the other, dark to light."""
    r = np.random.default_rng(201)
    k = 2
    im = Image.new('RGB', (N * k, N * k), (52, 70, 36))
    d = ImageDraw.Draw(im)
    lo, hi = np.array([58, 80, 38.]), np.array([142, 164, 82.])
    for i in range(1500):
        t = i / 1500
        x, y = r.uniform(0, N * k, 2)
        a = r.uniform(0, 2 * np.pi)
        L = r.uniform(12, 19) * k
        w = L * .5
        c = lo + (hi - lo) * np.clip(t * .8 + r.uniform(-.25, .25), 0, 1)
        ca, sa = np.cos(a), np.sin(a)
        for dx in (-N * k, 0, N * k):
            for dy in (-N * k, 0, N * k):
                if -40 * k < x + dx < (N + 40) * k and -40 * k < y + dy < (N + 40) * k:
                    for g, s in ((.72, 1.0), (1.0, .82)):
                        d.polygon([(x + dx + (ca * u * L - sa * v * w) * s,
                                  y + dy + (sa * u * L + ca * v * w) * s - (1 - s) * 8 * k) for u,
                                  v in ((-1, 0), (-.3, .8), (.4, .8), (1, 0), (.4, -.8), (-.3, -.8))],
                                  tuple(int(q * g) for q in c))
    return np.asarray(im.resize((N, N), Image.LANCZOS)) / 255.0


def reed():
    """Woven mats and wicker."""
    Y, X = np.mgrid[0:N, 0:N] / N * 2 * np.pi
    w = np.sin(X * 40) * np.sign(np.sin(Y * 20 + np.pi * (np.floor(X / 2 / np.pi * 40) % 2)))
    return relief(flat('bb9a62') * (1 + .08 * w + .07 * fbm(211, 60, 5))[..., None], w * .8, .07)


def paintwood():
    """Boards painted white, for shutters and doors in the owner's colour."""
    return planks(221, ('e4ded2', 'd8d2c6', 'ece6da'), .2)


def leaded():
    """Small diamond panes in lead, for old windows."""
    Y, X = np.mgrid[0:N, 0:N] / N * 24
    a, b = X + Y, X - Y
    e = np.minimum(np.minimum(a % 1, 1 - a % 1), np.minimum(b % 1, 1 - b % 1))
    ids = (np.floor(a).astype(int) % 24) * 24 + np.floor(b).astype(int) % 24
    c = flat('54707a') * (1 + .22 * per(231, ids))[..., None] * (1.08 - .16 * (Y % 3) / 3)[..., None]
    return mix(flat('3a3430'), c, sm(e, .05, .13))


def concrete(courses=4):
    """Poured in layers, with streaks under the joints."""
    Y = np.arange(N)[:, None] * np.ones((1, N))
    L = N / courses
    v = (Y % L) / L
    c = flat('b4afa2') * (1 + .05 * fbm(241, 120, 5) + .025 * noise(242, 3, 3))[..., None]
    streak = sm(noise(243, 6, 260), .4, 2.0) * (1 - v)
    c = mix(c, flat('7d766a'), streak * .45)
    c = mix(c, flat('8b8578'), np.exp(-((v - .02) * L / 1.4) ** 2) * .8)
    return relief(c, fbm(244, 30, 3) * .5, .05)


def corrugated():
    """Ribbed sheet metal, near white so that parts can tint it; ribs run up."""
    X = np.arange(N)[None, :] * np.ones((N, 1))
    r = np.sin(X / N * 2 * np.pi * 20)
    c = flat('dcdcd8') * (1 + .13 * r + .05 * fbm(251, 90, 5))[..., None]
    Y = np.arange(N)[:, None] * np.ones((1, N))
    c *= (1 - .30 * np.exp(-((Y % (N / 2)) / 3.0)))[..., None]
    return mix(c, flat('9a6a48'), sm(fbm(252, 60, 5), 1.1, 2.4) * .55)


def sheeting():
    """Clean ribbed metal of the later ages."""
    X = np.arange(N)[None, :] * np.ones((N, 1))
    c = flat('dfe2e4') * (1 + .09 * np.sin(X / N * 2 * np.pi * 16) + .03 * fbm(255, 120, 5))[..., None]
    Y = np.arange(N)[:, None] * np.ones((1, N))
    return c * (1 - .22 * np.exp(-((Y % (N / 2)) / 2.5)))[..., None]


def tarmac():
    return flat('6e6d6a') * (1 + .07 * fbm(261, 130, 5) + .05 * noise(262, 1.6))[..., None]


def dirt():
    c = flat('ae925f') * (1 + .08 * fbm(271, 110, 5) + .05 * noise(272, 3))[..., None]
    idm, d = voronoi(273, 16, 1.0)
    peb = (per(274, idm) > .72) * sm(d, 2, 4)
    return relief(mix(c, flat('c9b68c'), peb * .6), peb * 2 + fbm(275, 18, 3) * .4, .08)


def solar():
    idm, u, v, e = rows(291, 8, .44, .46, False)
    c = flat('283a52') * (1 + .10 * per(292, idm))[..., None] * (1.2 - .35 * v)[..., None]
    return mix(flat('a9b4bd'), c, sm(e, .8, 1.8))


def zigzag():
    """Painted band of the first ages: a row of triangles between lines, 0.5 m high."""
    Y, X = np.mgrid[0:N, 0:N] / N * 8
    v, u = Y % 1, (X * 1.0) % 1
    tri = v > np.abs(u - .5) * 1.5 + .12
    c = mix(flat('dcc79c'), flat('7a3f28'), sm(tri * 1.0, .3, .7))
    c = mix(c, flat('4a2f20'), ((v < .10) | (v > .92)) * 1.0)
    return c * (1 + .06 * fbm(301, 60, 5))[..., None]


def meander():
    """Key pattern, half a metre high, light on terracotta."""
    g = np.array([[int(q) for q in r] for r in ('1111111111', '0000000000', '1111111100', '1000000100', '1011110100',
                                                '1010010100', '1010000100', '1011111100', '0000000000', '1111111111')])
    Y, X = (np.mgrid[0:N, 0:N] / N * 80).astype(int)
    m = g[Y % 10, X % 10]
    return mix(flat('a8553a'), flat('efe0bd'), m * 1.0) * (1 + .05 * fbm(311, 60, 5))[..., None]


def hull():
    """Ship's planking, lying boards."""
    return np.transpose(planks(321, ('8a5f3a', '7a5230', '996c42'), .24), (1, 0, 2))


def bale():
    """Pressed straw."""
    g = noise(331, 22, 1.7) * .8 + noise(332, 60, 4) * .6
    c = flat('cda75a') * (1 + .15 * g)[..., None]
    return relief(c, g * .9, .09, .3)


def shingle():
    """Wooden shingles, grey with age, 12 rows in 4 m."""
    idm, u, v, e = rows(341, 12, .20, .34)
    L = N / 12
    c = pick(342, idm, ('8d7a60', '7b6a55', '9b876a', '6f6252')) * \
             (1 + .10 * per(343, idm) + .08 * noise(344, 2.4, 40))[..., None]
    ex = np.minimum(u, 1 - u) * .27 * PX
    c *= (1 - .5 * np.exp(-v * L / 4.5))[..., None] * (.7 + .3 * sm(ex, .3, 1.8))[..., None]
    c *= (1 + .25 * sm(v, .82, .95))[..., None]
    return mix(c, flat('7c7a4c'), sm(fbm(345, 80, 5), 1.0, 2.2) * .4)


def wattle():
    """Woven branches."""
    Y, X = np.mgrid[0:N, 0:N] / N
    row = np.floor(Y * 40)
    w = np.sin(X * 2 * np.pi * 10 + np.pi * (row % 2))
    v = (Y * 40) % 1
    c = flat('8f6d44') * (1 + .16 * w + .10 * noise(351, 60, 2))[..., None] * (.62 + .5 * np.sin(np.pi * v))[..., None]
    return c


def rock(seed=361, c='8b7c6e'):
    """Broken rock with strata and cracks."""
    idm, d = voronoi(seed, 4, 1.0)
    s = fbm(seed + 1, 90, 5) * .8 + noise(seed + 2, 160, 5) * .7
    a = flat(c) * (1 + .10 * s + .07 * per(seed + 3, idm) + .04 * noise(seed + 4, 2.5))[..., None]
    a = mix(a, a * .55, 1 - sm(d + fbm(seed + 5, 16, 3) * 1.2, .2, 2.4))
    return relief(a, s * 1.8 + np.minimum(d, 6) * .5, .11)


def vein(seed, base, metal):
    """The same rock with ore running through it."""
    a = rock(seed, base)
    w = np.abs(fbm(seed + 11, 60, 4))
    fleck = sm(noise(seed + 12, 6, 6), 1.1, 1.8)
    m = np.clip(sm(-w, -.22, -.06) + fleck, 0, 1)
    return mix(a, flat(metal) * (1.05 + .16 * noise(seed + 13, 4))[..., None], m)


def goldvein():
    return vein(381, '8f8168', 'e2b23e')


def ironvein():
    return vein(401, '7a5444', 'a8603c')


def fur():
    """Short coat with soft dapples, near white so that the parts tint it. Longer streaks would look like carved wood."""
    return flat('ece5d9') * (1 + .045 * fbm(421, 60, 3) + .022 * noise(422, 2, 5))[..., None]


def armour():
    """Painted steel plates with faint seams, bolts, chips and streaks of rain; near white so that parts tint it."""
    idm, u, v, e = rows(501, 4, .8, 1.7)
    c = flat('dedcd4') * (1 + .05 * per(502, idm) + .075 * fbm(503, 80, 5) + .025 * noise(504, 3))[..., None]
    c = mix(c, flat('b5aa92'), sm(noise(505, 7, 130), .4, 2.2) * (1 - v) ** .6 * .55)
    c = mix(c, flat('f4f0e4'), sm(fbm(506, 46, 4), .5, 1.9) * .45)                  # where the sun has bleached it
    c = mix(c, flat('8a7f70'), sm(fbm(507, 6, 3) + 1.1 * np.exp(-e / 2.5), 2.0, 2.5) * .75)
    Y, X = np.mgrid[0:N, 0:N]
    bolt = blur((np.abs(e - 7) < 1.2) * (np.minimum(X % 16, Y % 16) < 2.2) * 1.0, .8)
    return relief(mix(c, flat('8e877a'), (1 - sm(e, .2, 1.9)) * .6), np.minimum(e, 3) * .35 + bolt * 3, .07)


def fuselage():
    """Thin sheets in rows of rivets, for planes; near white."""
    idm, u, v, e = rows(511, 8, .6, 1.3)
    c = flat('e4e4e0') * (1 + .045 * per(512, idm) + .05 * fbm(513, 70, 5))[..., None]
    c = mix(c, flat('a9a598'), sm(noise(514, 130, 8), .6, 2.4) * .5)                  # the wind draws oil along
    Y, X = np.mgrid[0:N, 0:N]
    c = c * (1 - .16 * blur((np.abs(e - 4) < .9) * ((X + Y) % 6 < 2) * 1.0, .5))[..., None]
    return relief(mix(flat('87867f'), c, sm(e, .1, 1.5)), np.minimum(e, 2) * .4, .06)


def canvas():
    """Heavy cloth with seams and folds, near white."""
    f = noise(521, 60, 14) * .7 + fbm(522, 44, 4) * .6
    Y, X = np.mgrid[0:N, 0:N]
    seam = np.exp(-((X % 128 - 64) / 1.6) ** 2)
    c = flat('e2dccb') * (1 + .07 * f + .03 * np.sin(X * np.pi / 2) * np.sin(Y * np.pi / 2))[..., None]
    return relief(mix(c, flat('8f8672'), seam * .5), f * 1.6 + seam * 2, .07)


def rubber():
    """Tyres: blocks of tread with earth between them."""
    idm, u, v, e = rows(531, 32, .16, .20)
    c = flat('4a4743') * (1 + .12 * per(532, idm) + .10 * fbm(533, 40, 4))[..., None]
    c = mix(c, flat('857556'), sm(fbm(534, 50, 4), .5, 1.9) * .5)
    return relief(mix(flat('2a2724'), c, sm(e, .6, 2)), np.minimum(e, 3), .10)


def links():
    """A belt's steel links; they lie across u and are rubbed bright in the middle."""
    Y, X = np.mgrid[0:N, 0:N]
    u = (X % 16) / 16
    c = flat('6e6860') * (1 + .10 * fbm(541, 50, 4) + .08 * per(542, X // 16 + 32 * (Y // 64)))[..., None]
    c = mix(c, flat('a89b86'), sm(np.sin(u * np.pi), .75, 1) * .55)
    c = mix(c, flat('80694a'), sm(fbm(543, 40, 4), .3, 1.8) * .5)
    return mix(flat('24211e'), c, sm(np.minimum(u, 1 - u), .04, .16))


def deck():
    """Narrow scrubbed boards with tarred seams, along u."""
    idm, u, v, e = rows(551, 32, 1.2, 2.4)
    g = noise(552, 90, 2.4)
    c = pick(553, idm, ('c3a67c', 'b59870', 'cdb48c', 'a98c66')) * (1 + .05 * per(554, idm) + .06 * g + .05 * fbm(555, 80, 4))[..., None]
    return mix(flat('5d4a36'), c, sm(e, .3, 1.6))


def windows(seed, bars, across, down, lead=0, lit='ffc066', cloths=('efe4cc', 'd9bf8e', 'c9b7a6'), blinds=False):
    """Sixteen windows of a metre each, no two alike: sky in the panes, curtains, lamps behind some. A fourth channel says
    how much light of its own a place gives. bars: colour of the frame; across, down: panes; lead: small diamonds instead."""
    rng = np.random.default_rng(seed)
    Y, X = np.mgrid[0:N, 0:N] / N * 4
    cell = Y.astype(int) * 4 + X.astype(int)
    u, v = X % 1, Y % 1
    kind = rng.permutation([0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 2, 2, 2, 3, 3])[cell]         # bare, curtains, half a blind, lit
    if lead:
        a, b = (X + Y * .8) * lead, (X - Y * .8) * lead
        pane = (np.floor(a).astype(int) % 64) * 64 + np.floor(b).astype(int) % 64
        gap = np.minimum(np.minimum(a % 1, 1 - a % 1), np.minimum(b % 1, 1 - b % 1)) / lead * PX
    else:
        a, b = u * across, v * down
        pane = cell * 16 + np.floor(b).astype(int) * across + np.floor(a).astype(int)
        gap = np.minimum(np.minimum(a % 1, 1 - a % 1) / across, np.minimum(b % 1, 1 - b % 1) / down) * PX
    # every pane hangs a little differently and mirrors another piece of the sky
    slope = u * .45 + (1 - v) * .9 + .30 * per(seed + 1, pane, -1, 1) + .22 * per(seed + 2, cell, -1, 1) + .10 * fbm(seed + 3, 40, 3)
    c = mix(flat('2c3a40'), flat('5d7880'), sm(slope, .15, .9))
    c = mix(c, flat('c3d3d2'), sm(slope, .95, 1.25) * .85)
    light = np.zeros((N, N))
    # lamps: warm above, furniture below
    glow = mix(flat(lit), flat('b87a44'), sm(v + .12 * per(seed + 4, cell) + .2 * np.abs(u - .5), .45, 1.0))
    c = mix(c, glow, (kind == 3) * 1.0)
    light += (kind == 3) * (.50 - .30 * v)
    cloth = pick(seed + 5, cell, cloths)
    if blinds:
        hung = (kind == 1) * (v < .35 + .6 * np.abs(per(seed + 6, cell))) + (kind == 2) * (v < .4)
        cloth = cloth * (.86 + .16 * (v * 16 % 1 > .35))[..., None]
    else:
        width = .20 + .10 * np.abs(per(seed + 6, cell)) - .12 * np.exp(-((v - .66) / .12) ** 2)      # tied back
        hung = ((kind == 1) | (kind == 3)) * (np.minimum(u, 1 - u) < width) + (kind == 2) * (v < .42 + .1 * per(seed + 7, cell))
        cloth = cloth * (.90 + .13 * np.sin(u * 75))[..., None]
    hung = blur(np.clip(hung, 0, 1) * 1.0, .6)
    c = mix(c, cloth * (.98 - .25 * v)[..., None], hung * .92)
    light *= 1 - .6 * hung
    edge = np.minimum(np.minimum(u, 1 - u), np.minimum(v, 1 - v)) * PX
    c *= (.62 + .38 * sm(np.minimum(gap, edge * .7), 1, 9))[..., None]                       # the frame's shade on the glass
    free = sm(gap, 1.6, 3.2) if not lead else sm(gap, .5, 1.5)
    free = np.minimum(free, sm(edge, 3.5, 5.5))
    return np.dstack([mix(flat(bars), c, free), light * free])


def sashes():
    return windows(601, 'e6dfcc', 2, 3)


def casements():
    return windows(621, '3c342e', 1, 1, 5, cloths=('d9c79c', 'c7a878', 'b99a84'))


def offices():
    return windows(641, '343c42', 2, 1, cloths=('dcdcd4', 'c9ccc8', 'e6dfcf'), blinds=True, lit='ffd79a')


def taped():
    """Sashes with paper strips against splinters."""
    a = sashes()
    Y, X = np.mgrid[0:N, 0:N] / N * 4
    u, v = X % 1, Y % 1
    strip = np.minimum(np.abs(u - v), np.abs(u + v - 1)) < .045
    inside = sm(np.minimum(np.minimum(u, 1 - u), np.minimum(v, 1 - v)) * PX, 4, 6)
    strip = blur(strip * 1.0, .8) * inside * .85
    a[..., :3] = mix(a[..., :3], flat('e3d3aa'), strip)
    a[..., 3] *= 1 - .5 * strip
    return a


def visors():
    return windows(661, '5a6c78', 1, 2, cloths=('b9d6da', 'd5dfe0', '9fc0c6'), blinds=True, lit='ffe0a8')


def every_cell(draw, *words):
    """The same material, repeating every 2 m: a wall goes on from cell to cell without a seam."""
    def sheet():
        global N
        N = 256
        a = draw(*words)
        N = 512
        return np.tile(a, (2, 2, 1))
    return sheet


ALL = dict(plaster=plaster, mud=mud, stone=stone, ashlar=ashlar, paving=paving, brick=brick, planks=planks,
           beam=beam, thatch=thatch, tile=tile, slate=slate, hide=hide, cloth=cloth, iron=iron, steel=steel, panel=panel,
           dark=dark, glass=glass, glow=glow, fire=fire, lamp=lamp, plain=plain, bark=bark,
           leaf=leaf, reed=reed, paintwood=paintwood, leaded=leaded, concrete=concrete,
           corrugated=corrugated, sheeting=sheeting, tarmac=tarmac, dirt=dirt, solar=solar, zigzag=zigzag,
           meander=meander, hull=hull, bale=bale, shingle=shingle, wattle=wattle,
           rock=rock, goldvein=goldvein, ironvein=ironvein, fur=fur,
           armour=armour, fuselage=fuselage, canvas=canvas, rubber=rubber, links=links, deck=deck,
           sashes=sashes, casements=casements, curtain=offices, taped=taped, visors=visors, render=render, cladding=cladding,
           gravel=gravel, sedum=sedum, camo=camo,
           wallmud=every_cell(mud, 9), wallstone=every_cell(stone, 25, ('a79c89', '958a78', 'b8aa90', '8b8478', 'a5937a'), '6e6455', 4),
           wallashlar=every_cell(ashlar, 4), wallbrick=every_cell(brick, 12), wallconcrete=every_cell(concrete, 2),
           wallpanel=every_cell(panel, 3))

if __name__ == '__main__':
    out = sys.argv[1]
    os.makedirs(out, exist_ok=True)
    ims = []
    for k, f in ALL.items():
        im = Image.fromarray((np.clip(f(), 0, 1) * 255).astype('uint8'))
        im.save(f'{out}/{k}.png')
        ims.append(im.convert('RGB'))
    w = Image.new('RGB', (7 * 260, (len(ims) + 6) // 7 * 260))
    for i, im in enumerate(ims):
        w.paste(im.resize((256, 256), Image.LANCZOS), ((i % 7) * 260, (i // 7) * 260))
    w.save(f'{out}/_all.png')
