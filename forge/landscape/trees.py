"""Grows the trees, the undergrowth and the stump, and paints the one picture that all of them share.

A model is leaf cards around limbs. Its vertex colours hold the crown's own shade in red, green and blue (dark inside and
below) and in alpha how far the wind moves it. Build space: metres, +Z up.
Far trees are two triangles with a picture, taken here from the models: four of each, a quarter turn apart, as the camera
sees them from afar.
usage: trees.py OUT_FOLDER
"""
import math
import os
import random
import sys

import numpy as np
from PIL import Image, ImageDraw

HERE = os.path.dirname(os.path.abspath(__file__))
sys.path[:0] = [os.path.join(HERE, '..', 'buildings'), os.path.join(HERE, '..')]
import sheets  # noqa: E402
import stored  # noqa: E402

CELL, COLUMNS, ROWS = 256, 8, 4
OVER = 3  # drawn so many times larger
NAMES = ['oak', 'oak2', 'beech', 'birch', 'shrub', 'olive', 'bush', 'heart',
         'spruce', 'spruce2', 'snow', 'snow2', 'pine', 'pine2', 'cypress', 'fern',
         'grass', 'flowers', 'bark', 'birchbark', 'pinebark', 'wood', 'shrub2', 'berry',
         'reeds', 'reeds2', 'reeds3', 'reeds4', 'meadow', 'meadow2', 'meadow3', 'meadow4']  # the game knows some by their number: DecorSites::Picture


def v3(x, y, z):
    return np.array([x, y, z], float)


def unit(a):
    return a / max(np.linalg.norm(a), 1e-9)


# ---- the picture
def colour(text):
    return np.array([int(text[i:i + 2], 16) for i in (0, 2, 4)], float)


def blank():
    im = Image.new('RGBA', (CELL * OVER, CELL * OVER))
    return im, ImageDraw.Draw(im), CELL * OVER / 2


def ink(c):
    return tuple(int(min(255, max(0, q))) for q in c) + (255,)


def cluster(seed, low, high, count=520, size=.112, slim=.55, round_=.86, lobes=5, ragged=.20):
    """Leaves one over the other, dark ones below."""
    r = random.Random(seed)
    im, pen, c = blank()
    low, high = colour(low), colour(high)
    for i in range(count):
        t, a = i / count, r.uniform(0, 2 * math.pi)
        far = c * round_ * math.sqrt(r.random()) * (1 - .28 * t) * (1 - ragged + ragged * math.sin(a * lobes + seed))
        x, y = c + far * math.cos(a), c + far * math.sin(a) * .94 - t * c * .06
        long, turn = c * size * r.uniform(.75, 1.2), math.atan2(y - c, x - c) + r.uniform(-.9, .9)
        shade = low + (high - low) * min(1, max(0, t * .85 + r.uniform(-.22, .22) - (y - c) / c * .22))
        ca, sa = math.cos(turn), math.sin(turn)
        for grow, light in ((1.0, .80), (.86, 1.06)):
            shape = ((-1, 0), (-.4, .8), (.3, .9), (1, 0), (.3, -.9), (-.4, -.8))
            pen.polygon([(x + ca * u * long * grow - sa * v * long * slim * grow, y + sa * u * long * grow + ca * v * long * slim * grow) for u, v in shape], ink(shade * light))
    return im


def bough(seed, low, high, snow=False):
    """A spruce bough seen from above: the trunk at the upper edge, the tip at the lower. Twigs leave it on both sides, each
    a brush of needles, lighter toward its tip."""
    r = random.Random(seed)
    im, pen, c = blank()
    low, high = colour(low), colour(high)

    def half(t):
        return c * (.92 * (1 - t) ** .66 * min(1, .45 + t * 3) + .05)

    def down(t):
        return c * (.03 + 1.88 * t)

    def brush(x, y, turn, long, wide, light):
        steps = int(long / OVER / 2.6)
        for i in range(steps):
            f = i / steps
            px, py = x + long * f * math.sin(turn), y + long * f * math.cos(turn) + c * .10 * f * f
            for q in (-1, 1, -.4, .4):
                a, needle = turn + q * r.uniform(.45, .8), wide * r.uniform(.7, 1.15) * (1 - .45 * f)
                shade = low + (high - low) * min(1, max(0, light + .6 * f + r.uniform(-.2, .2)))
                lies = snow and r.random() < (.85 if abs(q) < 1 else .35)
                if lies:
                    shade = colour('dfe8f2') * r.uniform(.84, 1.04)
                pen.line([(px, py), (px + needle * math.sin(a), py + needle * math.cos(a))], ink(shade), int(OVER * (3.4 if lies else 2.4)))
    side = [(half(i / 12) * r.uniform(.22, .36) * min(1, .3 + i * .3), i / 12) for i in range(12)]
    pen.polygon([(c + x, down(t)) for x, t in side] + [(c, down(.97))] + [(c - x * r.uniform(.9, 1.1), down(t)) for x, t in side[::-1]], ink(low * .62))
    for i in range(8):
        t = i / 8 * .9
        for q in (-1, 1):
            brush(c, down(t), q * (1.12 - .45 * t) * r.uniform(.9, 1.1), half(t) * r.uniform(.92, 1.12), c * .15, -.15 + .30 * t)
    brush(c, down(.02), 0, c * 1.80, c * .15, .05)
    return im


def tufts(seed, low, high, count=46, reach=.30):
    """Pine: stars of long needles."""
    r = random.Random(seed)
    im, pen, c = blank()
    low, high = colour(low), colour(high)
    for i in range(count):
        t, a = i / count, r.uniform(0, 2 * math.pi)
        far = c * .68 * math.sqrt(r.random()) * (1 - .2 * t)
        x, y = c + far * math.cos(a), c + far * math.sin(a) * .9 - t * c * .05
        for j in range(46):
            b, long = r.uniform(0, 2 * math.pi), c * reach * r.uniform(.6, 1.1)
            shade = low + (high - low) * min(1, max(0, t * .8 + r.uniform(-.2, .3) - .25 * math.sin(b)))
            pen.line([(x, y), (x + long * math.cos(b), y + long * math.sin(b) * .85)], ink(shade), OVER * 2)
    return im


def upright(seed, low, high, count, lean, width, heads=(), wide=.26, tall=1.0, bloom=(6, 10)):
    """Blades, and flowers on some of them. They stand on a round patch, which the camera sees as a flat ellipse on the lower
    edge: a straight foot would tell that this is a picture."""
    r = random.Random(seed)
    im, pen, c = blank()
    low, high = colour(low), colour(high)
    feet = []
    for i in range(count):
        u, back = max(-1, min(1, r.gauss(0, .5))), r.uniform(-1, 1)
        feet.append((back * math.sqrt(1 - u * u), u))
    for i, (back, u) in enumerate(sorted(feet, reverse=True)):
        x, y, a = c + c * u * wide * 1.75, 2 * c - c * .30 * (1 + back), r.gauss(0, lean) + .35 * u
        long = 1.35 * c * r.uniform(.40, .95) * tall * (1 - .35 * u * u)
        points = [(x + long * .5 * a * f * f, y - long * f * (1 - .12 * abs(a) * f)) for f in (0, .35, .7, 1)]
        shade = low + (high - low) * min(1, max(0, .35 - .3 * back - .15 * u + r.uniform(-.3, .3)))
        for k in range(3):
            pen.line(points[k:k + 2], ink(shade * (.62 + .24 * k)), max(1, int(OVER * width * (1 - .28 * k))))
        if heads and r.random() < .20:
            head, (x1, y1), s = colour(r.choice(heads)), points[-1], OVER * r.uniform(*bloom)
            pen.ellipse([x1 - s, y1 - s * .8, x1 + s, y1 + s * .8], ink(head * .8))
            pen.ellipse([x1 - s * .8, y1 - s * .8, x1 + s * .5, y1 + s * .3], ink(head * 1.06))
    return im


def shrub(seed, low, high, count=620, size=.085, dots=()):
    """A bush as the camera sees it: a dome of leaves on the lower edge, lit from the upper left and dark at its foot."""
    r = random.Random(seed)
    im, pen, c = blank()
    low, high = colour(low), colour(high)
    lumps = [(r.uniform(-.55, .55), r.uniform(.20, .42), r.uniform(.24, .36)) for _ in range(9)] + [(0, .34, .50), (r.uniform(-.2, .2), .54, .34)]
    spots = []
    for i in range(count):
        x, y, far = lumps[i % len(lumps)]
        a, out = r.uniform(0, 2 * math.pi), math.sqrt(r.random())
        u, v = x + far * out * math.cos(a), y + far * out * math.sin(a) * .8
        if abs(u) < .90 and .02 + .30 * u * u < v < .90:
            own = .5 * out * math.sin(a) - .35 * out * math.cos(a)  # of its lump
            spots.append((r.random() * .5 + .5 * (1 - out), u, v, own))
    for t, u, v, own in sorted(spots):
        px, py, long, turn = c + c * u, 2 * c * (1 - v), c * size * r.uniform(.75, 1.25), r.uniform(0, math.pi)
        shade = (low + (high - low) * min(1, max(0, .12 + .5 * v + .55 * own + .25 * t + r.uniform(-.16, .16)))) * (.60 + .40 * min(1, (v - .25 * u * u) * 2.6))
        ca, sa = math.cos(turn), math.sin(turn)
        for grow, light in ((1.0, .74), (.84, 1.06)):
            pen.polygon([(px + ca * a * long * grow - sa * b * long * .6 * grow, py + sa * a * long * grow + ca * b * long * .6 * grow)
                         for a, b in ((-1, 0), (-.4, .8), (.3, .9), (1, 0), (.3, -.9), (-.4, -.8))], ink(shade * light))
        if dots and v > .3 and r.random() < .10:
            s = OVER * r.uniform(3, 5)
            pen.ellipse([px - s, py - s, px + s, py + s], ink(colour(r.choice(dots))))
    return im


def reeds(seed, low, high, count, heads):
    """Long leaves from the water, some with brown heads."""
    r = random.Random(seed)
    im, pen, c = blank()
    low, high = colour(low), colour(high)
    for i in range(count):
        t, x, long, a = i / count, c + c * max(-.75, min(.75, r.gauss(0, .36))), 2 * c * r.uniform(.5, .97), r.gauss(0, .34)
        shade = low + (high - low) * min(1, max(0, .1 + .8 * t + r.uniform(-.2, .2)))
        points = [(x + long * .5 * a * f * f, 2 * c - long * f) for f in (0, .3, .6, .85, 1)]
        for k in range(4):
            pen.line(points[k:k + 2], ink(shade * (.7 + .12 * k)), int(OVER * (6 - 1.2 * k)))
        if i % 9 < heads:
            (x0, y0), (x1, y1) = points[-2], points[-1]
            pen.line([(x0, y0), (x1, y1)], ink(colour('5f4226')), OVER * 9)
            pen.line([(x0 - OVER * 2, y0), (x1 - OVER * 2, y1)], ink(colour('8a6238')), OVER * 3)
    return im


def fronds(seed):
    r = random.Random(seed)
    im, pen, c = blank()
    low, high = colour('33491f'), colour('93ad50')
    for i in range(13):
        a = -math.pi / 2 + (i - 6) * .21 + r.uniform(-.06, .06)
        long = min(1.75 * c, .86 * c / max(abs(math.cos(a)), .01)) * r.uniform(.8, 1)  # none is cut off at the picture's edge
        for j in range(26):
            f = j / 26
            x, y = c + long * f * math.cos(a), 2 * c + long * f * math.sin(a) * (1 - .25 * f)
            leaf = long * .15 * math.sin(math.pi * min(1, f * .9 + .12))
            for q in (-1, 1):
                b = a + q * 1.15
                shade = low + (high - low) * min(1, max(0, .2 + .6 * f + r.uniform(-.15, .2) + .1 * q))
                pen.line([(x, y), (x + leaf * math.cos(b), y + leaf * math.sin(b))], ink(shade), OVER * 4)
    return im


def cut(im):
    """Reduced, with a sharper edge, its colour running out beneath what is cut away: else small copies get dark seams."""
    a = np.asarray(im).astype(float) / 255
    a[..., :3] *= a[..., 3:]
    a = a.reshape(CELL, OVER, CELL, OVER, 4).mean((1, 3))
    cover = a[..., 3].copy()
    rgb = np.where(cover[..., None] > .02, a[..., :3] / np.maximum(cover, .02)[..., None], 0)
    known = (cover > .02).astype(float)
    mean = (rgb * known[..., None]).sum((0, 1)) / known.sum()
    for _ in range(24):
        near = sum(np.roll(known, s, x) for s in (1, -1) for x in (0, 1))
        sums = sum(np.roll(rgb * known[..., None], s, x) for s in (1, -1) for x in (0, 1))
        new = (known == 0) & (near > 0)
        rgb[new] = (sums / np.maximum(near, 1)[..., None])[new]
        known[new] = 1
    rgb[known == 0] = mean
    return np.dstack([rgb, np.clip((cover - .5) * 1.6 + .5, 0, 1)])


def solid(a):
    a = np.asarray(Image.fromarray((np.clip(a, 0, 1) * 255).astype('uint8')).resize((CELL, CELL), Image.LANCZOS)) / 255.0
    return np.dstack([a, np.ones((CELL, CELL))])


def birch_bark():
    a = sheets.flat('d9d4c6') * (1 + .05 * sheets.noise(7, 60, 8))[..., None]
    dark = sheets.sm(sheets.noise(8, 40, 5) + .4 * sheets.noise(9, 9, 3), 1.1, 1.7)[..., None]
    return a * (1 - dark) + sheets.flat('3b352d') * dark


def rings():
    n = np.mgrid[0:512, 0:512] / 256 - 1
    far = np.hypot(*n) + .02 * sheets.fbm(17, 90)
    a = sheets.flat('c9a777') * (1 + .10 * np.sin(far * 60) + .04 * sheets.noise(18, 3))[..., None]
    edge = sheets.sm(far, .84, .92)[..., None]
    return a * (1 - edge) + sheets.flat('5d4a36') * edge


def picture():
    bark = sheets.bark()
    cells = {
        'oak': cut(cluster(11, '2a4420', '72913c')), 'oak2': cut(cluster(12, '2f4a22', '7f9c42', 460, .118, lobes=6)),
        'beech': cut(cluster(13, '305222', '84a646', 600, .10, .6)), 'birch': cut(cluster(14, '466426', 'a4b654', 300, .10, .62, .92, 7, .3)),
        'shrub': cut(shrub(15, '2c4420', '86a046')), 'olive': cut(cluster(16, '4c5a3c', 'a3ac80', 360, .15, .26, .88, 6, .25)),
        'bush': cut(cluster(17, '30491f', '7f9440', 330, .13, .6)), 'heart': solid(sheets.leaf() * .8),
        'spruce': cut(bough(21, '1a3024', '7fa36a')), 'spruce2': cut(bough(22, '203822', '8dab60')),
        'snow': cut(bough(23, '2b4038', '6d8571', True)), 'snow2': cut(bough(24, '2e4236', '7a8f74', True)),
        'pine': cut(tufts(25, '264226', '6f9048')), 'pine2': cut(tufts(26, '2e4722', '84984a', 40, .34)),
        'cypress': cut(cluster(27, '22391f', '5e7a3c', 420, .13, .3, .9, 9, .2)), 'fern': cut(fronds(28)),
        'grass': cut(upright(31, '3f5320', '8d9c4a', 260, .5, 4, (), .44, .9)),
        'flowers': cut(upright(32, '50682c', '93a34e', 60, .45, 3, ('e8d9a8', 'dd9a4a', 'e6e2d2', 'c9a8b8'))),
        'bark': solid(bark), 'birchbark': solid(birch_bark()), 'pinebark': solid(bark * np.array([1.0, .90, .80])),
        'wood': solid(rings()), 'shrub2': cut(shrub(18, '3a4a22', '9aa64e', 520, .10, ('efe6cf', 'e2d3bd'))), 'berry': cut(cluster(33, '3b5022', '8fa046', 300, .14)),
        'reeds': cut(reeds(41, '4a5a2a', '9ba656', 44, 2)), 'reeds2': cut(reeds(42, '52602e', 'a8ac5e', 38, 1)),
        'reeds3': cut(reeds(43, '465828', '8f9e50', 50, 3)), 'reeds4': cut(reeds(44, '5c6430', 'b6b068', 40, 0)),
        'meadow': cut(upright(45, '41561f', '8c9a48', 150, .5, 4, ('f6f0dc', 'ecd268'), .42, .75, (7, 12))),
        'meadow2': cut(upright(46, '41561f', '8a9648', 150, .5, 4, ('b02a1c', 'c23a26'), .42, .75, (7, 12))),
        'meadow3': cut(upright(47, '55602a', 'b0ab62', 260, .45, 4, (), .44, .95)),
        'meadow4': cut(upright(48, '41561f', '85934a', 150, .45, 4, ('9a72c8', 'b98fd2', '8062b8'), .42, .8, (7, 12))),
    }
    sheet = np.zeros((ROWS * CELL, COLUMNS * CELL, 4))
    for i, name in enumerate(NAMES):
        y, x = i // COLUMNS * CELL, i % COLUMNS * CELL
        sheet[y:y + CELL, x:x + CELL] = cells[name]
    return sheet


# ---- the models
class Plant:
    def __init__(self, seed):
        self.r = random.Random(seed)
        self.points, self.normals, self.uvs, self.colours, self.triangles = [], [], [], [], []

    def quad(self, points, normals, cell, corners, shades, sway):
        i, k, e = NAMES.index(cell), len(self.points), .006
        for p, n, (u, v), s in zip(points, normals, corners, shades):
            self.points.append(p)
            self.normals.append(n)
            self.uvs.append(((i % COLUMNS + e + (1 - 2 * e) * u) / COLUMNS, (i // COLUMNS + e + (1 - 2 * e) * v) / ROWS))
            self.colours.append([*np.broadcast_to(s, 3), sway if np.isscalar(sway) else sway(p)])
        self.triangles += [(k, k + 1, k + 2), (k, k + 2, k + 3)]

    def limb(self, path, radii, cell='bark', sides=5, low=.55):
        path, rings = [np.array(p, float) for p in path], []
        for i, p in enumerate(path):
            along = unit(path[min(i + 1, len(path) - 1)] - path[max(0, i - 1)])
            a = unit(np.cross(along, v3(.1, 1, .05)))
            b = np.cross(along, a)
            rings.append([(p + radii[i] * (a * math.cos(q) + b * math.sin(q)), a * math.cos(q) + b * math.sin(q)) for q in np.arange(sides + 1) * 2 * math.pi / sides])
        for i in range(len(path) - 1):
            for j in range(sides):
                c = [rings[i][j], rings[i][j + 1], rings[i + 1][j + 1], rings[i + 1][j]]
                v0, v1 = 1 - i / (len(path) - 1), 1 - (i + 1) / (len(path) - 1)
                self.quad([q[0] for q in c], [q[1] for q in c], cell, [(j / sides, v0), ((j + 1) / sides, v0), ((j + 1) / sides, v1), (j / sides, v1)],
                          [low + (1 - low) * min(1, max(0, .25 + q[0][2] * .5)) if q[0][2] < 1.5 else .8 for q in c], 0)

    def card(self, middle, facing, size, cell, crown, shade, stretch=1.0, spin=None, lift=.3):
        """A square of leaves. Its normals leave the crown's middle, so that the crown is lit as one body."""
        n = unit(facing)
        a = unit(np.cross(v3(0, 0, 1) if abs(n[2]) < .95 else v3(0, 1, 0), n))
        b = np.cross(n, a)
        q = self.r.uniform(0, 2 * math.pi) if spin is None else spin
        a, b = a * math.cos(q) + b * math.sin(q), b * math.cos(q) - a * math.sin(q)
        points = [middle + (a * x + b * y * stretch) * size / 2 for x, y in ((-1, -1), (1, -1), (1, 1), (-1, 1))]
        self.quad(points, [unit(unit(p - crown) + v3(0, 0, lift)) for p in points], cell, [(0, 1), (1, 1), (1, 0), (0, 0)], [shade(p) for p in points],
                  lambda p: min(1, max(0, p[2] / 8)))

    def arrays(self):
        p, n = np.array(self.points), np.array(self.normals)
        turned = lambda a: np.stack([a[:, 0], a[:, 2], -a[:, 1]], 1)  # noqa: E731
        return turned(p), turned(n), np.array(self.uvs), np.array(self.colours), np.array(self.triangles)


def crown_shade(low, high, middle, reach, tint=(1, 1, 1), depth=.20):
    """Dark below and inside, light above and outside; low and high are the crown's ends."""
    tint = np.array(tint)

    def shade(p):
        up = min(1, max(0, (p[2] - low) / (high - low)))
        out = min(1, np.linalg.norm((p - middle) / reach))
        return tint * (depth + (.86 - depth) * (.65 * up ** 1.3 + .35 * out ** 2.5))
    return shade


def broad(seed, height, width, leaf, other=None, trunk=.30, bare=.34, puffs=5, cards=66, size=1.5, bark='bark', tint=(1, 1, 1), oval=1.0, lean=.12):
    """A round head: balls of leaves around a dark heart."""
    t = Plant(seed)
    r, half, low = t.r, width / 2, height * bare
    mid_z = (low + height) / 2
    bend = v3(r.uniform(-lean, lean), r.uniform(-lean, lean), 0) * height * .5
    t.limb([(0, 0, -.15), (.04, 0, low * .5), tuple(bend * .5 + v3(0, 0, low)), tuple(bend + v3(0, 0, mid_z))], [trunk * 1.7, trunk, trunk * .8, trunk * .4], bark, 5)
    middle = bend + v3(0, 0, mid_z)
    shade = crown_shade(low, height, middle, v3(half, half, (height - low) / 2), tint)
    r0 = half * .56
    for j in range(5):  # the heart, so that no sky shows through
        a, b = j * 2 * math.pi / 5, (j + 1) * 2 * math.pi / 5
        for z0, z1, s0, s1 in ((low + .35, mid_z, .35, 1), (mid_z, height - .9, 1, .25)):
            p = [v3(g * r0 * math.cos(x), g * r0 * math.sin(x), z) + bend for g, x, z in ((s0, a, z0), (s0, b, z0), (s1, b, z1), (s1, a, z1))]
            t.quad(p, [unit(q - middle) for q in p], 'heart', [(.2, .8), (.8, .8), (.8, .2), (.2, .2)], [np.array(tint) * 1.15] * 4, .3)
    balls = [(middle + v3(0, 0, (height - low) * .24), half * .80, .30)]
    if oval > 1.2:  # a tall crown needs a waist
        balls.append((middle - v3(0, 0, (height - low) * .10), half * .78, .22))
    for i in range(puffs):
        a = i * 2 * math.pi / puffs + r.uniform(-.25, .25)
        balls.append((middle + v3(math.cos(a) * half * .52, math.sin(a) * half * .52, (height - low) * r.uniform(-.20, .06) * oval), half * r.uniform(.52, .66), .70 / puffs))
    for centre, reach, share in balls:
        wanted, outward = round(cards * share), unit(centre - middle + v3(0, 0, .5))
        ring = [unit(v3(math.cos(i * 2.399963) * math.sqrt(1 - z * z), math.sin(i * 2.399963) * math.sqrt(1 - z * z), z)) for i, z in enumerate(np.linspace(.98, -.55, 64))]
        free = [d for d in ring if d @ outward > -.15]  # not where another ball lies
        for i in range(wanted):
            d = unit(free[int((i + .5) * len(free) / wanted)] + v3(*(r.uniform(-.12, .12) for _ in range(3))))
            p = centre + d * v3(reach, reach, reach * 1.05) * r.uniform(.66, .92)
            p[2] = min(p[2], height - size * .25)
            t.card(p, d + v3(r.uniform(-.4, .4), r.uniform(-.4, .4), .35), size * r.uniform(.85, 1.12), other if other and r.random() < .4 else leaf, centre * .6 + middle * .4 - v3(0, 0, .3), shade)
    return t


def column(seed, height, width, leaf, tint=(1, 1, 1), bare=.08, cards=64, size=1.15, bark='bark'):
    """Poplar and cypress: a flame."""
    t = Plant(seed)
    r, low = t.r, height * bare
    t.limb([(0, 0, -.15), (0, 0, low + .6), (0, 0, height * .6)], [.30, .2, .08], bark, 5)
    middle = v3(0, 0, height * .5)
    shade = crown_shade(low, height, middle, v3(width / 2, width / 2, height / 2), tint, .5)

    def half(f):
        return width / 2 * min(1, .45 + 2.4 * f) * (1 - f) ** .55
    for j in range(5):
        a, b = j * 2 * math.pi / 5, (j + 1) * 2 * math.pi / 5
        for f0, f1 in ((.02, .3), (.3, .8)):
            p = [v3(.6 * half(f) * math.cos(x), .6 * half(f) * math.sin(x), low + (height - low) * f) for f, x in ((f0, a), (f0, b), (f1, b), (f1, a))]
            t.quad(p, [unit(q * v3(1, 1, .1)) for q in p], 'heart', [(.2, .8), (.8, .8), (.8, .2), (.2, .2)], [np.array(tint) * .6] * 4, .3)
    for i in range(cards):
        f, a = (i + r.random()) / cards * .93 + .03, i * 2.399963
        out = v3(math.cos(a), math.sin(a), 0)
        z = low + (height - low) * f
        t.card(out * half(f) * r.uniform(.6, .95) + v3(0, 0, z), out + v3(r.uniform(-.5, .5), r.uniform(-.5, .5), .6), size * (1.15 - .4 * f) * r.uniform(.8, 1.2), leaf, v3(0, 0, z - .4), shade, 1.15, None, .25)
    return t


def spruce(seed, height, width, boughs, tiers=8, tint=(1, 1, 1), bare=.9, droop=1.0, most=9, least=5):
    """Tiers of boughs, each one card bent in the middle."""
    t = Plant(seed)
    r = t.r
    t.limb([(0, 0, -.15), (0, 0, 1.4)], [.28, .19], 'bark', 4)
    t.limb([(0, 0, 1.4), (0, 0, height - .8)], [.17, .05], boughs[0], 4)  # no bare trunk shows between the boughs
    tint = np.array(tint)
    for k in range(tiers):
        f = 1 - (1 - k / tiers) ** 1.25  # closer together toward the top
        z, long = bare + (height - .5 - bare) * f, (width / 2 - .1) * (1 - f) ** .74 + .30
        count = round(most + (least - most) * f)
        for i in range(count):
            a = (i + .5 * (k % 2)) * 2 * math.pi / count + r.uniform(-.14, .14)
            here = long * r.uniform(.86, 1.12)
            out, side = v3(math.cos(a), math.sin(a), 0), v3(-math.sin(a), math.cos(a), 0) * here * (.47 if f < .8 else .55)
            p0, p1 = out * .02 + v3(0, 0, z + .42 * here), out * here * .6 + v3(0, 0, z + .10 * here * droop)
            p2 = out * here + v3(0, 0, z - .24 * here * droop)
            cell = boughs[r.random() < .4]

            def shade(p):
                return tint * ((.66 + .24 * f) * (.22 + 1.05 * min(1, np.hypot(p[0], p[1]) / here) ** 1.3))
            for low, high, v0, v1 in ((p0, p1, 0, .55), (p1, p2, .55, 1)):
                points = [high - side, high + side, low + side, low - side]
                t.quad(points, [unit(unit(q * v3(1, 1, 0) + 1e-4 * out) + v3(0, 0, .6)) for q in points], cell, [(0, v1), (1, v1), (1, v0), (0, v0)],
                       [shade(q) for q in points], lambda p: min(1, max(0, p[2] / 8)))
    for i in range(3):  # the tip
        a = i * math.pi / 3
        side, low, high = v3(math.cos(a), math.sin(a), 0) * .17, v3(0, 0, height - 1.35), v3(0, 0, height - .12)
        t.quad([low - side, low + side, high + side, high - side], [unit(v3(0, 0, 1) + q) for q in (-side, side, side, -side)], boughs[0], [(0, 0), (1, 0), (1, 1), (0, 1)],
               [tint * (.45 if 'snow' in boughs[0] else .55)] * 2 + [tint * (.62 if 'snow' in boughs[0] else .82)] * 2, 1)  # snow slides off
    return t


def pine(seed, height, width, leaf, other, clouds, tint=(1, 1, 1)):
    """A bare, reddish trunk with flat clouds of needles."""
    t = Plant(seed)
    r = t.r
    lean = v3(r.uniform(-.25, .25), r.uniform(-.25, .25), 0)
    t.limb([(0, 0, -.15), (0, 0, height * .25), tuple(lean + v3(0, 0, height * .6)), tuple(lean * 1.5 + v3(0, 0, height * .9))], [.32, .21, .16, .05], 'pinebark', 5)
    low = height * (clouds[0][0] - .1)
    middle = lean + v3(0, 0, height * .72)
    shade = crown_shade(low, height, middle, v3(width / 2, width / 2, height * .3), tint, .48)
    for level, far, reach, cards in clouds:
        a = r.uniform(0, 2 * math.pi)
        centre = lean + v3(math.cos(a) * far, math.sin(a) * far, level * height)
        if far > .3:
            t.limb([tuple(lean + v3(0, 0, level * height - .7)), tuple(centre)], [.09, .04], 'pinebark', 3)
        for i in range(cards):
            b, g = i * 2.4 + r.uniform(-.3, .3), math.sqrt((i + .5) / cards)
            d = v3(math.cos(b) * g, math.sin(b) * g, 0)
            p = centre + d * reach + v3(0, 0, .42 * reach * (1 - g * g) - .1)
            t.card(p, d * .8 + v3(0, 0, 1), 1.55 * r.uniform(.85, 1.1), other if r.random() < .4 else leaf, centre - v3(0, 0, .8), shade)
    return t


def low_bush(seed, width, height, leaf, cards=20, tint=(1, 1, 1)):
    t = Plant(seed)
    r, middle = t.r, v3(0, 0, height * .3)
    shade = crown_shade(0, height, middle, v3(width / 2, width / 2, height * .7), tint, .4)
    for i in range(cards):
        z, a = 1 - (i + .5) / cards * 1.15, i * 2.399963
        flat = math.sqrt(max(0, 1 - z * z))
        d = v3(math.cos(a) * flat, math.sin(a) * flat, max(z, 0))
        p = middle + d * v3(width, width, height * 1.1) * .5 * r.uniform(.6, .8)
        t.card(p, d + v3(0, 0, .4), width * .62 * r.uniform(.85, 1.15), leaf, middle - v3(0, 0, .3), shade)
    return t


def crossed(seed, width, height, cell, cards=4, tilt=.18):
    """Fern, grass and flowers: upright pictures that cross."""
    t = Plant(seed)
    for i in range(cards):
        a = i * math.pi / cards + t.r.uniform(-.2, .2)
        side, back = v3(math.cos(a), math.sin(a), 0) * width / 2, v3(-math.sin(a), math.cos(a), 0) * tilt * height * (1 if i % 2 else -1)
        top = v3(0, 0, height) + back
        t.quad([-side, side, side + top, top - side], [v3(0, 0, 1)] * 4, cell, [(0, 1), (1, 1), (1, 0), (0, 0)], [.55, .55, 1.05, 1.05], lambda p: max(0, p[2]) * .6)
    return t


def stump():
    t = Plant(5)
    t.limb([(0, 0, -.18), (0, 0, .12), (.02, 0, .46)], [.46, .33, .29], 'bark', 8, .7)
    for i in range(0, 8, 2):  # the cut
        a = [(j % 8) * 2 * math.pi / 8 for j in (i, i + 1, i + 2)]
        points = [v3(.02, 0, .46)] + [v3(.02 + .29 * math.cos(q), .29 * math.sin(q), .46) for q in a]
        corners = [(.5, .5)] + [(.5 + .47 * math.cos(q), .5 + .47 * math.sin(q)) for q in a]
        t.quad(points, [v3(0, 0, 1)] * 4, 'wood', corners, [1.05] * 4, 0)
    return t


GREY = (1.0, 1.02, .98)
PLANTS = {
    'beech-a': lambda: broad(41, 7.9, 4.2, 'beech', cards=72, size=1.55, trunk=.24, bare=.28, oval=1.6),
    'birch-a': lambda: broad(42, 8.0, 3.1, 'birch', cards=62, size=1.35, trunk=.15, bare=.34, puffs=4, bark='birchbark', oval=1.8),
    'birch-b': lambda: broad(43, 7.6, 2.8, 'birch', cards=56, size=1.3, trunk=.14, bare=.30, puffs=4, bark='birchbark', oval=2.0, tint=(1.08, 1.0, .8)),
    'cypress-a': lambda: column(44, 6.9, 1.7, 'cypress', cards=56),
    'oak-a': lambda: broad(45, 7.0, 4.6, 'oak', 'oak2', cards=76, size=1.65, trunk=.32),
    'oak-b': lambda: broad(46, 6.8, 4.3, 'oak2', 'oak', cards=72, size=1.6, trunk=.30, puffs=6, tint=(1.06, 1.0, .86)),
    'olive-a': lambda: broad(47, 4.1, 3.3, 'olive', cards=54, size=1.2, trunk=.26, bare=.30, puffs=4, lean=.35),
    'olive-b': lambda: broad(48, 4.4, 3.0, 'olive', cards=50, size=1.2, trunk=.24, bare=.36, puffs=4, lean=.4, tint=(.95, 1.0, .92)),
    'pine-a': lambda: pine(49, 9.4, 3.8, 'pine', 'pine2', ((.58, 1.0, .95, 11), (.70, .95, 1.05, 13), (.82, .5, 1.15, 15), (.93, 0, .95, 12))),
    'pine-b': lambda: pine(50, 9.5, 4.2, 'pine2', 'pine', ((.66, 1.15, 1.0, 12), (.76, 1.05, 1.1, 14), (.88, .3, 1.35, 20)), (1.04, 1.0, .9)),
    'poplar-a': lambda: column(51, 9.9, 2.9, 'birch', (.82, .92, .85), .14, 92, 1.3),
    'sapling-a': lambda: broad(52, 2.9, 1.6, 'oak2', cards=26, size=.85, trunk=.07, bare=.30, puffs=3),
    'sapling-b': lambda: broad(53, 3.4, 1.7, 'beech', cards=28, size=.9, trunk=.07, bare=.34, puffs=3, tint=(1.05, 1.0, .85)),
    'spruce-a': lambda: spruce(54, 9.0, 3.7, ('spruce', 'spruce2')),
    'spruce-b': lambda: spruce(55, 8.8, 3.3, ('spruce2', 'spruce'), 7, (1.04, 1.0, .92), 1.0, .8),
    'spruce-c': lambda: spruce(56, 8.5, 4.0, ('spruce', 'spruce2'), 6, (.94, 1.0, 1.04), .8, 1.15),
    'spruce-snow-a': lambda: spruce(57, 9.6, 3.7, ('snow', 'snow2')),
    'spruce-snow-b': lambda: spruce(58, 9.1, 3.4, ('snow2', 'snow'), 7, GREY, 1.0, .9),
    'spruce-snow-c': lambda: spruce(59, 8.4, 3.9, ('snow2', 'snow'), 6, GREY, .8, 1.15),
    'young-birch-a': lambda: broad(60, 4.0, 1.8, 'birch', cards=30, size=.95, trunk=.08, bare=.32, puffs=3, bark='birchbark'),
    'young-spruce-a': lambda: spruce(61, 3.7, 2.0, ('spruce2', 'spruce'), 5, (1.06, 1.04, .95), .3, .8, 6, 4),
    'young-spruce-snow-a': lambda: spruce(62, 3.4, 2.0, ('snow', 'snow2'), 5, GREY, .3, .8, 6, 4),
    'under-bush-a': lambda: low_bush(63, 1.7, 1.15, 'bush', 22),
    'under-bush-b': lambda: low_bush(64, 1.3, .95, 'berry', 18, (1.05, 1.0, .85)),
    'under-fern-a': lambda: crossed(65, 1.5, .75, 'fern', 4, .5),
    'under-grass-a': lambda: crossed(66, 1.1, .75, 'grass', 4, .3),
    'under-flowers-a': lambda: crossed(67, 1.1, .7, 'flowers', 4, .3),
    'stump': stump,
}

# ---- the far trees
MIDDLES = {  # of each picture's tree, in metres above its foot: the game has the same table
    'beech-a': 3.9388, 'birch-a': 3.9904, 'birch-b': 3.8052, 'cypress-a': 3.2054, 'oak-a': 3.5043, 'oak-b': 3.4357, 'olive-a': 2.0605,
    'olive-b': 2.1896, 'palm-a': 4.202, 'pine-a': 4.835, 'pine-b': 4.8735, 'poplar-a': 4.9463, 'sapling-a': 1.4532, 'sapling-b': 1.6972,
    'spruce-a': 4.4855, 'spruce-b': 4.4099, 'spruce-c': 4.278, 'spruce-snow-a': 4.9684, 'spruce-snow-b': 4.644, 'spruce-snow-c': 4.2669,
    'young-birch-a': 1.9818, 'young-spruce-a': 1.8582, 'young-spruce-snow-a': 1.7012}
ACROSS, DOWN, WIDE, HIGH, FINE = 16, 6, 128, 192, 2
PITCH, HEIGHT_SCALE = math.radians(52), 12


def photograph(plant, turn, middle, sheet):
    """What the camera sees of a plant: paint, normals and height above the foot, and where the picture lies: the middle
    and half the size, in metres from the middle of the tree."""
    points, normals, uvs, colours, triangles = plant
    c, s = math.cos(turn * math.pi / 2), math.sin(turn * math.pi / 2)
    spin = np.array([[c, 0, s], [0, 1, 0], [-s, 0, c]])
    points, normals = points @ spin.T, normals @ spin.T
    up, back = np.array([0, math.cos(PITCH), -math.sin(PITCH)]), np.array([0, math.sin(PITCH), math.cos(PITCH)])
    flat = np.stack([points[:, 0], (points - [0, middle, 0]) @ up], 1)
    low, high = flat.min(0), flat.max(0)
    half = max((high[0] - low[0]) / 2, (high[1] - low[1]) / 3) * 1.02
    centre, size = (low + high) / 2, np.array([half, half * 1.5])
    w, h = WIDE * FINE, HIGH * FINE
    xy = ((flat - centre) / size * [1, -1] + 1) / 2 * [w, h]
    depth, paint, form = np.full((h, w), -1e9), np.zeros((h, w, 4)), np.zeros((h, w, 4))
    for t in triangles:
        face = unit(np.cross(points[t[1]] - points[t[0]], points[t[2]] - points[t[0]]))
        if colours[t][0, 3] > 0 and abs(face @ back) < .3:  # the game hides leaves seen from their edge, too
            continue
        a, b, d = xy[t]
        x0, y0 = np.maximum(np.floor(np.minimum(np.minimum(a, b), d)), 0).astype(int)
        x1, y1 = np.minimum(np.ceil(np.maximum(np.maximum(a, b), d)), [w, h]).astype(int)
        area = (b[0] - a[0]) * (d[1] - a[1]) - (b[1] - a[1]) * (d[0] - a[0])
        if abs(area) < 1e-6 or x1 <= x0 or y1 <= y0:
            continue
        py, px = np.mgrid[y0:y1, x0:x1] + .5
        v = ((px - a[0]) * (d[1] - a[1]) - (py - a[1]) * (d[0] - a[0])) / area
        u = ((b[0] - a[0]) * (py - a[1]) - (b[1] - a[1]) * (px - a[0])) / area
        parts = np.stack([1 - u - v, v, u], -1)
        uv = parts @ uvs[t]
        texel = sheet[np.clip((uv[..., 1] * sheet.shape[0]).astype(int), 0, sheet.shape[0] - 1), np.clip((uv[..., 0] * sheet.shape[1]).astype(int), 0, sheet.shape[1] - 1)]
        z = parts @ (points[t] @ back)
        here = (parts.min(-1) >= 0) & (texel[..., 3] > .5) & (z > depth[y0:y1, x0:x1])
        depth[y0:y1, x0:x1][here] = z[here]
        paint[y0:y1, x0:x1][here] = np.dstack([texel[..., :3] * np.maximum(parts @ colours[t][:, :3], 0) ** (1 / 2.2), np.ones_like(z)])[here]
        form[y0:y1, x0:x1][here] = np.dstack([(parts @ normals[t]) * .5 + .5, (parts @ points[t][:, 1]) / HEIGHT_SCALE])[here]
    def small(a):
        cover = paint[..., 3:]
        sums = (a * cover).reshape(HIGH, FINE, WIDE, FINE, -1).sum((1, 3))
        return sums, cover.reshape(HIGH, FINE, WIDE, FINE, 1).sum((1, 3))
    (colour_sum, cover), (form_sum, _) = small(paint[..., :3]), small(form)
    known = cover[..., 0] > 0
    out = [np.where(cover > 0, a / np.maximum(cover, 1), 0) for a in (colour_sum, form_sum)]
    for a in out:  # the colours run out beneath what is cut away
        a[~known] = a[known].mean(0)
    return np.dstack([out[0], cover[..., 0] / FINE ** 2]), out[1], [*centre, *size]


def upper_first(p, t):
    """Squares by their height. The eye and the sun look down: what is drawn first spares the card what it hides."""
    squares = t.reshape(-1, 6)
    return squares[np.argsort(-p[squares, 1].mean(1), kind='stable')].reshape(-1, 3)


def far_trees(plants, sheet):
    paint, form = (np.zeros((DOWN * HIGH, ACROSS * WIDE, 4)) for _ in range(2))
    places = []
    for i, (name, middle) in enumerate(MIDDLES.items()):
        for turn in range(4):
            if name not in plants:
                places.append([0, 0, 0, 0])
                continue
            number = i * 4 + turn
            y, x = number // ACROSS * HIGH, number % ACROSS * WIDE
            paint[y:y + HIGH, x:x + WIDE], form[y:y + HIGH, x:x + WIDE], place = photograph(plants[name], turn, middle, sheet)
            places.append(place)
    return paint, form, np.array(places)


def save(path, a, **how):
    Image.fromarray((np.clip(a, 0, 1) * 255 + .5).astype('uint8')).save(path, method=5, exact=True, **how)


if __name__ == '__main__':
    out = sys.argv[1]
    os.makedirs(out, exist_ok=True)
    sheet = picture()
    save(f'{out}/atlas.webp', sheet, quality=86, alpha_quality=60)
    plants = {name: grow().arrays() for name, grow in PLANTS.items()}
    stored.write_mesh(f'{out}/plants.res', [dict(name=name, indices=upper_first(p, t), position=p, normal=n, uv=u, colour=c) for name, (p, n, u, c, t) in plants.items()])
    for name, (p, _, _, _, t) in plants.items():
        print(f'{name}: {len(t)} triangles, {np.ptp(p, 0).round(1)} m')
    paint, form, places = far_trees(plants, sheet)
    save(f'{out}/impostor-albedo.webp', paint, quality=80, alpha_quality=50)
    save(f'{out}/impostor-normal.webp', form, quality=66, alpha_quality=30)
    stored.write_floats(f'{out}/impostor-tiles.res', places[None])
