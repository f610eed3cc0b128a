"""Paints a model's picture: lays the material sheets into the charts, then earth, light, grime and wear on top."""
from functools import lru_cache
from pathlib import Path
import numpy as np
from PIL import Image

SHEETS = Path(__file__).resolve().parents[2] / 'build/forge/sheets'
LIT = ('glow', 'fire', 'lamp')          # sheets that give light of their own


@lru_cache(None)
def sheet(name):
    """A material sheet in ever smaller sizes; its fourth channel is the light that it gives."""
    a = np.asarray(Image.open(SHEETS / f'{name}.png'), np.float32) / 255
    if a.shape[2] == 3:
        a = np.dstack([a, np.full(a.shape[:2], name in LIT, np.float32)])
    out = [a]
    while out[-1].shape[0] > 16:
        n = out[-1].shape[0] // 2
        out.append(out[-1].reshape(n, 2, n, 2, 4).mean((1, 3)))
    return out


def look_up(a, u, v):
    """Colours of a sheet at places in metres, smoothly between its pixels; it repeats every 4 m."""
    n = a.shape[0]
    x, y = u / 4 * n - .5, (1 - v / 4) * n - .5
    i, j = np.floor(x).astype(int), np.floor(y).astype(int)
    s, t = (x - i)[:, None], (y - j)[:, None]
    i, j = i % n, j % n
    k, m = (i + 1) % n, (j + 1) % n
    return (a[j, i] * (1 - s) + a[j, k] * s) * (1 - t) + (a[m, i] * (1 - s) + a[m, k] * s) * t


def lay(kit, atlas, size):
    """(colour, height, owner, lit, where anything is) of every pixel; charts reach a pixel beyond their edge."""
    own = np.zeros((size, size, 6), np.float32)
    rim, covered, near = own.copy(), np.zeros((size, size), bool), np.zeros((size, size), bool)
    for (points, _, places, material, _, tint, owner, _), q in zip(kit.faces, atlas):
        q = np.stack([q[:, 0] * size, (1 - q[:, 1]) * size], 1)
        places, heights = np.asarray(places), np.array([p[2] for p in points])
        for i in range(1, len(q) - 1):
            c = (0, i, i + 1)
            (ax, ay), (bx, by), (cx, cy) = q[list(c)]
            area = (bx - ax) * (cy - ay) - (cx - ax) * (by - ay)
            if abs(area) < 1e-6:
                continue
            x0, x1 = max(0, int(min(ax, bx, cx) - 1.5)), min(size, int(max(ax, bx, cx) + 2.5))
            y0, y1 = max(0, int(min(ay, by, cy) - 1.5)), min(size, int(max(ay, by, cy) + 2.5))
            X, Y = np.meshgrid(np.arange(x0, x1) + .5, np.arange(y0, y1) + .5)
            wb = ((X - ax) * (cy - ay) - (cx - ax) * (Y - ay)) / area
            wc = ((bx - ax) * (Y - ay) - (X - ax) * (by - ay)) / area
            wa = 1 - wb - wc
            # distance to each side in pixels
            d = np.minimum(np.minimum(wa * abs(area) / (np.hypot(cx - bx, cy - by) + 1e-9),
                           wb * abs(area) / (np.hypot(cx - ax, cy - ay) + 1e-9)),
                           wc * abs(area) / (np.hypot(bx - ax, by - ay) + 1e-9))
            m = d > -1.3
            if not m.any():
                continue
            w = np.stack([wa[m], wb[m], wc[m]], 1)
            uv = w @ places[list(c)]
            (ux, uy), (vx, vy), (sx, sy) = places[list(c)]
            metres = abs((vx - ux) * (sy - uy) - (sx - ux) * (vy - uy))
            level = int(np.clip(np.round(np.log2(max(128 / np.sqrt(abs(area) / max(metres, 1e-6)), 1)) - .35), 0, 5))
            colour = look_up(sheet(material)[level], uv[:, 0], uv[:, 1]) * np.array((*tint, 1), np.float32)
            all6 = np.column_stack([colour[:, :3], w @ heights[list(c)], np.full(len(w), owner), colour[:, 3]])
            X, Y, inside = X[m].astype(int), Y[m].astype(int), d[m] > -.02
            rim[Y, X], near[Y, X] = all6, True
            own[Y[inside], X[inside]], covered[Y[inside], X[inside]] = all6[inside], True
    a = np.where(covered[..., None], own, rim)
    return a[..., :3], a[..., 3], a[..., 4], a[..., 5], covered | near


def smooth_noise(size, s, seed):
    r = np.random.default_rng(seed).standard_normal((size, size))
    f = np.fft.fftfreq(size)
    g = np.exp(-2 * (np.pi * s) ** 2 * (f[:, None] ** 2 + f[None] ** 2))
    o = np.real(np.fft.ifft2(np.fft.fft2(r) * g))
    return o / o.std()


def fill(a, m):
    """Let the colours run into the unused parts of the picture, so that small mip levels show no dark seams."""
    if m.all():
        return a
    if a.shape[0] % 2:
        return np.where(m[..., None], a, a[m].mean(0))
    w = m[..., None].astype(float)
    h = a.shape[0] // 2
    q = lambda x: x.reshape(h, 2, h, 2, -1).mean((1, 3))
    s = q(w)
    low = fill(q(a * w) / np.maximum(s, 1e-6), s[..., 0] > 0)
    return np.where(m[..., None], a, low.repeat(2, 0).repeat(2, 1))


def paint(col, dark, z, lit, ppm, top, sea=False, clean=False):
    """The painter's pass: earth at the foot, warm light above, dark crevices, worn edges. All values are display values."""
    far, near, edge = dark[..., 0], dark[..., 1], np.clip(1 - dark[..., 2], 0, 1)
    n = smooth_noise(col.shape[0], ppm * .12, 3)
    g = np.clip(z / max(top, .1), 0, 1)[..., None]
    c = col * (0.88 + 0.17 * g + .05 * clean) * (1 + (g - .5) * \
               np.array([.035, .01, -.04]))      # warm and light above, cool below
    dirt = np.array((.26, .30, .22) if sea else (.42, .35, .24))                  # weed and wet wood below the water
    foot = np.clip(1 - (z + n * .10 + .3 * sea) / .55, 0, 1)[..., None] * (.22 if clean else .50)
    if not sea:                                                                   # trodden ground keeps its own colour
        foot *= (z > .055)[..., None]
    c = c * (1 - foot) + dirt * (0.55 + .45 * c.mean(2, keepdims=True) * 1.6) * foot
    c *= 1 - (1 - near)[..., None] * np.array((.44, .42, .38) if clean else (.42, .50, .56))      # dark crevices, warm or cool
    c *= 0.80 + 0.20 * far[..., None]
    wear = np.clip((edge - .02) * 7, 0, 1) * np.clip(near * 1.6 - .55, 0, 1) * np.clip(.75 + .35 * n, 0, 1)
    c = c + (np.clip(c * 1.35 + .07, 0, 1) - c) * wear[..., None] * .75           # bright rubbed edges
    return np.clip(c + (col - c) * np.minimum(lit * 2, 1)[..., None], 0, 1)
