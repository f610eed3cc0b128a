"""Shapes become painted things: one light from the upper left, a material, a dark contour.

A shape is drawn in a square of 32 units. Its distance to the edge gives it a height, the height gives it light,
the light picks a colour from the material's ramp. So a symbol is a few shapes and a few names of materials.
"""
import functools
import math
import os
import re

import cairo
import numpy as np
from PIL import Image
from scipy import ndimage

FINE = 16  # pixels of a unit while painting
LIGHT = np.array([-0.46, -0.62, 0.63])


def ship(image, path, lossless=False):
    """Pictures ship as WebP: a fifth of PNG. Fine lines and what is stretched stay exact."""
    os.makedirs(os.path.dirname(path), exist_ok=True)
    image.save(path + '.webp', quality=100 if lossless else 88, lossless=lossless, method=6)


def hexc(h):
    return np.array([int(h[i : i + 2], 16) for i in (0, 2, 4)]) / 255


@functools.lru_cache(64)
def noise(seed, sx, sy=None, size=(512, 512)):
    """Smooth noise without seams, deviation 1; blobs of sx by sy pixels."""
    sy = sy or sx
    fy, fx = np.fft.fftfreq(size[0])[:, None], np.fft.fftfreq(size[1])[None, :]
    f = np.exp(-2 * math.pi**2 * ((fx * sx / 2) ** 2 + (fy * sy / 2) ** 2))
    o = np.real(np.fft.ifft2(np.fft.fft2(np.random.default_rng(seed).standard_normal(size)) * f))
    return (o - o.mean()) / o.std()


def smooth(a, low, high):
    t = np.clip((a - low) / (high - low), 0, 1)
    return t * t * (3 - 2 * t)


# ---------- shapes ----------
class Shape:
    """Areas that are added or cut out, one after the other."""

    def __init__(s, draw=None, steps=None):
        s.steps = steps or [(1, draw)]

    def __add__(s, o):
        return Shape(steps=s.steps + o.steps)

    def __sub__(s, o):
        return Shape(steps=s.steps + [(0, o)])

    def moved(s, x=0, y=0, turn=0, size=1, flip=False, about=(16, 16)):
        def draw(c):
            c.translate(about[0] + x, about[1] + y)
            c.rotate(math.radians(turn))
            c.scale(-size if flip else size, size)
            c.translate(-about[0], -about[1])

        return Shape(steps=[(op, (draw, what)) for op, what in s.steps])

    def mask(s, size=(512, 512), u=FINE, before=()):
        h, w = size
        out = np.zeros(size)
        for op, what in s.steps:
            chain = list(before)
            while isinstance(what, tuple):
                chain.append(what[0])
                what = what[1]
            if isinstance(what, Shape):
                a = what.mask(size, u, chain)
            else:
                surface = cairo.ImageSurface(cairo.FORMAT_A8, w, h)
                c = cairo.Context(surface)
                c.scale(u, u)
                for turn in chain:
                    turn(c)
                what(c)
                a = np.ndarray((h, surface.get_stride()), np.uint8, surface.get_data())[:, :w] / 255
            out = np.maximum(out, a) if op else out * (1 - a)
        return out


def points(text):
    n = [float(q) for q in re.findall(r'-?[\d.]+', text)]
    return list(zip(n[::2], n[1::2]))


def path(text):
    """M, L, C, Q and Z of an SVG path, absolute."""

    def draw(c):
        for op, rest in re.findall(r'([MLCQZ])([^MLCQZ]*)', text):
            p = points(rest)
            if op == 'M':
                c.move_to(*p[0])
                for q in p[1:]:
                    c.line_to(*q)
            elif op == 'L':
                for q in p:
                    c.line_to(*q)
            elif op == 'C':
                for i in range(0, len(p), 3):
                    c.curve_to(*p[i], *p[i + 1], *p[i + 2])
            elif op == 'Q':
                for i in range(0, len(p), 2):
                    a, b, e = c.get_current_point(), p[i], p[i + 1]
                    c.curve_to(*(a[k] + 2 / 3 * (b[k] - a[k]) for k in (0, 1)), *(e[k] + 2 / 3 * (b[k] - e[k]) for k in (0, 1)), *e)
            else:
                c.close_path()

    return draw


def area(text):
    """A filled path; plain points mean a polygon."""
    text = text if text[0] == 'M' else f'M{text}Z'

    def draw(c):
        path(text)(c)
        c.fill()

    return Shape(draw)


def line(text, width, cap='round'):
    """A stroke along points or a path."""
    text = text if text[0] == 'M' else f'M{text}'

    def draw(c):
        path(text)(c)
        c.set_line_width(width)
        c.set_line_join(cairo.LINE_JOIN_ROUND if cap == 'round' else cairo.LINE_JOIN_MITER)
        c.set_line_cap({'round': cairo.LINE_CAP_ROUND, 'flat': cairo.LINE_CAP_BUTT, 'square': cairo.LINE_CAP_SQUARE}[cap])
        c.stroke()

    return Shape(draw)


def disc(x, y, r, ry=None):
    def draw(c):
        c.save()
        c.translate(x, y)
        c.scale(r, ry or r)
        c.arc(0, 0, 1, 0, 2 * math.pi)
        c.restore()
        c.fill()

    return Shape(draw)


def arc(x, y, r, start, end, width):
    """Degrees from the right, clockwise."""

    def draw(c):
        c.set_line_width(width)
        c.set_line_cap(cairo.LINE_CAP_ROUND)
        c.arc(x, y, r, math.radians(start), math.radians(end))
        c.stroke()

    return Shape(draw)


def ring(x, y, r, width):
    return arc(x, y, r, 0, 360, width)


def box(x, y, w, h, r=0.0):
    def draw(c):
        q = min(r, w / 2, h / 2)
        if q:
            for cx, cy, a in ((x + w - q, y + q, -90), (x + w - q, y + h - q, 0), (x + q, y + h - q, 90), (x + q, y + q, 180)):
                c.arc(cx, cy, q, math.radians(a), math.radians(a + 90))
            c.close_path()
        else:
            c.rectangle(x, y, w, h)
        c.fill()

    return Shape(draw)


# ---------- materials: from shade to highlight, then what the surface is like ----------
class Material:
    def __init__(s, ramp, grain=0.0, metal=0.0, kind='plain'):
        s.ramp = np.array([hexc(c) for c in ramp.split()])
        s.grain, s.metal, s.kind = grain, metal, kind

    def colour(s, v):
        x = np.clip(v, 0, 1) * (len(s.ramp) - 1)
        i = np.minimum(x.astype(int), len(s.ramp) - 2)
        return s.ramp[i] + (s.ramp[i + 1] - s.ramp[i]) * (x - i)[..., None]


MATERIALS = dict(
    wood=Material('2e1a12 5f3a22 94602f c48c48 e9bd78 fbe3ae', 0.07, kind='wood'),
    pale=Material('4a3222 8a6238 c0935a dfba7e f4dda9 fff3d2', 0.05, kind='wood'),
    steel=Material('1c2530 3e4f5e 74889a a9bac6 dbe6ea ffffff', 0.03, 0.9),
    iron=Material('17191d 34383f 5d646c 8b939a bcc3c6 eef2f0', 0.05, 0.6),
    bronze=Material('2c170b 6b3d18 a86c29 d79e48 f3cf82 fff4cf', 0.04, 0.8),
    gold=Material('4a2606 965a10 d2921f f2c14a ffe491 fffbe0', 0.02, 1.0),
    stone=Material('2b2c30 565a5e 868a88 b2b3a9 d8d5c4 f6f1de', 0.07, kind='stone'),
    marble=Material('55504c 8d867c bcb4a4 ddd5c2 f1ead9 fffaf0', 0.04, kind='stone'),
    leather=Material('24120c 52291a 84482a b06c40 d59a66 f1c999', 0.035, kind='stone'),
    bone=Material('5a4632 97805c cbb58c e8d8b4 f8eed6 ffffff', 0.04),
    leaf=Material('13270f 2d5120 4f7f2c 7daa3c b2cf62 e4ee9e', 0.05),
    straw=Material('4f330f 8f6420 c9962f e9c052 f8e08a fff6c8', 0.05, kind='wood'),
    clay=Material('3a160c 772f1a b2502c d97b48 f0a976 fdd9b0', 0.05),
    cloth=Material('3c0f12 74211f a83a2c cf5f42 ec9570 fcd0ae', 0.02),
    linen=Material('5b4c3c 93806a c3b298 e2d4bb f4ebd9 ffffff', 0.03),
    skin=Material('4a2416 84492b b87447 d99a68 efbf92 fbe0c0', 0.02),
    water=Material('0e2b3c 1c5268 3484978 6fb4bb a9dcd6 e8fbf4'.replace('3484978', '348497'), 0.03),
    fire=Material('5c1206 a82c0a e2601a f79a2c ffd25e fff6c4', 0.02),
    ink=Material('120d0a 1d1612 2b211a 3c3026 54463a 756554', 0.02),
    glass=Material('0e3a44 1d6674 3a98a0 78ccc8 b8f1e6 ffffff', 0.0, 0.7),
)


class Picture:
    """A canvas of so many units. Colours are premultiplied while it is painted."""

    def __init__(s, width=32, height=32, fine=FINE, period=None):
        """period: the surfaces repeat after so many units across and down, for pictures whose middle is tiled."""
        s.u, s.size = fine, (int(height * fine), int(width * fine))
        s.period = (int(period[1] * fine), int(period[0] * fine)) if period else s.size
        s.rgb, s.a, s.seed = np.zeros((*s.size, 3)), np.zeros(s.size), 1
        s.fall = 0 if period else 0.07  # things are lighter above

    def noise(s, seed, sx, sy=None):
        """Blobs of sx by sy units."""
        t = noise(seed, sx * s.u, (sy or sx) * s.u, s.period)
        times = [-(-a // b) for a, b in zip(s.size, s.period)]
        return np.tile(t, times)[: s.size[0], : s.size[1]]

    def texture(s, m, seed, turn):
        """What a surface adds to the light."""
        if m.kind == 'wood':
            t = s.noise(seed, 3.75, 0.19) + 0.5 * s.noise(seed + 1, 1.9, 0.13)
            if turn:
                h, w = s.size
                t = ndimage.rotate(np.tile(t, (3, 3)), -turn, reshape=False, order=1)[h : 2 * h, w : 2 * w]
        elif m.kind == 'stone':
            t = 0.8 * s.noise(seed, 1.6) + 0.6 * s.noise(seed + 1, 0.56) + 0.3 * s.noise(seed + 2, 0.25)
        elif m.kind == 'slate':  # cleft stone: long flat flakes
            t = 0.9 * s.noise(seed, 14, 5) + 0.5 * s.noise(seed + 1, 4, 1.6) + 0.35 * s.noise(seed + 2, 0.5, 0.35)
        else:
            t = 0.8 * s.noise(seed, 2.5) + 0.4 * s.noise(seed + 1, 0.9, 0.5)
        return t * m.grain

    def mask(s, shape):
        return shape.mask(s.size, s.u)

    def soft(s, a, units):
        return ndimage.gaussian_filter(a, units * s.u)

    def inside(s, cover):
        return ndimage.distance_transform_edt(cover > 0.5) / s.u

    def height(s, cover, bevel, form):
        """Units above the ground. round: a rounded edge; dome: swollen; ridge: two slopes, as on a blade."""
        d = s.inside(cover)
        if form == 'ridge':
            return s.soft(np.minimum(d, bevel) * 0.9, 0.10)
        if form == 'dome':
            bevel = max(d.max(), 0.01)
        t = np.clip(d / bevel, 0, 1)
        return s.soft(np.sqrt(1 - (1 - t) ** 2) * bevel * (0.8 if form == 'dome' else 0.9), 0.55 if form == 'dome' else 0.22)

    def over(s, rgb, a):
        a = a[..., None]
        s.rgb = rgb * a + s.rgb * (1 - a)
        s.a = a[..., 0] + s.a * (1 - a[..., 0])

    def add(s, shape, material, form='round', bevel=1.6, tone=0.0, turn=0, contour=0.55, shadow=0.5, carve=()):
        """carve: shapes pressed into the surface, each with its depth in units."""
        s.seed += 7
        m = MATERIALS[material] if isinstance(material, str) else material
        cover = s.mask(shape)
        h = s.height(cover, bevel, form)
        for what, depth in carve:
            h = h - s.soft(s.mask(what), 0.12) * depth
        hx, hy = (ndimage.sobel(h, axis) / 8 * s.u for axis in (1, 0))
        length = np.sqrt(hx**2 + hy**2 + 1)
        nx, ny, nz = -hx / length, -hy / length, 1 / length
        lit = nx * LIGHT[0] + ny * LIGHT[1] + nz * LIGHT[2]
        v = 0.53 + 0.62 * (lit - LIGHT[2]) - s.fall * np.linspace(-1, 1, s.size[0])[:, None] + s.texture(m, s.seed, turn) + tone
        if m.metal:  # polished things mirror a bright sky, a dark horizon and warm ground
            up = -ny * 0.85 - nx * 0.5
            for at, width, much in ((0.42, 0.16, 0.24), (-0.16, 0.14, -0.16), (-0.55, 0.2, 0.10)):
                v = v + m.metal * much * np.exp(-(((up - at) / width) ** 2))
        strokes = s.noise(s.seed + 5, 2.6, 1.3)
        v = v + 0.03 * np.sign(strokes) * smooth(np.abs(strokes), 0.1, 0.5)  # of a broad brush
        d = s.inside(cover)
        v = v - 0.16 * np.exp(-d / 0.3)  # corners are dark
        edge, away = np.exp(-(((d - 0.62) / 0.3) ** 2)), np.hypot(nx, ny) + 1e-6
        facing = (nx * LIGHT[0] + ny * LIGHT[1]) / away / 0.77 * smooth(away, 0.1, 0.5)
        v = v + 0.20 * edge * np.clip(facing, 0, 1)  # and rubbed light where the sun falls
        rgb = m.colour(v) * (1 + (smooth(lit, 0.45, 0.95)[..., None] - 0.5) * (0.12, 0.03, -0.10))
        rgb = rgb + np.exp(-(((d - 0.9) / 0.45) ** 2))[..., None] * np.clip(-facing, 0, 1)[..., None] * (
            0.05,
            0.075,
            0.10,
        )  # the sky's light from below right
        if shadow:  # on what lies below
            drop = ndimage.shift(s.soft(cover, 0.55), (1.0 * s.u, 0.75 * s.u), order=1)
            s.rgb *= 1 - shadow * drop[..., None]
        if contour:
            s.over(hexc('20130c'), smooth(contour + 0.12 - ndimage.distance_transform_edt(cover < 0.5) / s.u, 0, 0.24))
        s.over(np.clip(rgb, 0, 1), cover)
        return s

    def light(s, shape, colour, strength=0.8, blur=0.4):
        """A glow or a painted highlight."""
        a = s.soft(s.mask(shape), blur) * strength
        s.over(hexc(colour), np.clip(a, 0, 1) * (s.a > 0.02))
        return s

    def done(s, width=128, contour=0.9, sharp=0.5):
        """Outer contour, then small. Colours stay sound under alpha 0."""
        rgb, a = s.rgb, s.a
        if contour:
            line = smooth(contour + 0.15 - ndimage.distance_transform_edt(a < 0.5) / s.u, 0, 0.3)
            rgb, a = rgb + (hexc('1a100a') * line[..., None]) * (1 - a[..., None]), a + line * (1 - a)
        k = s.size[1] // width
        rgb, a = (q.reshape(s.size[0] // k, k, width, k, -1).mean((1, 3)) for q in (rgb, a))
        rgb = np.where(a > 0.004, rgb / np.maximum(a, 0.004), hexc('1a100a'))
        if sharp:  # it is always seen reduced
            rgb = rgb + sharp * (rgb - ndimage.gaussian_filter(rgb, (1.1, 1.1, 0)))
        return Image.fromarray((np.clip(np.dstack([rgb, a]), 0, 1) * 255 + 0.5).astype('uint8'))
