#!/usr/bin/env python3
"""Draws the wheat that stands in fields: four clumps side by side in the upper half of one picture.

crops.py   writes assets/tolvar/world/fields/wheat-cards.webp
"""
import math
import random
from pathlib import Path
import numpy as np
from PIL import Image, ImageDraw

OUT = Path(__file__).resolve().parents[2] / 'assets/tolvar/world/fields/wheat-cards.webp'
CELL, FINE = 256, 3             # pixels across one clump in the picture; drawn larger by FINE
DARK, MIDDLE, LIGHT = (122, 100, 44), (196, 160, 74), (238, 208, 122)


def mix(a, b, t):
    return tuple(int(x + (y - x) * t) for x, y in zip(a, b))


def stalk(d, r, foot, height, lean, depth):
    """One straw with its leaf and ear. depth: 0 behind and dark, 1 in front and light."""
    s = CELL * FINE / 256
    base = 2 * CELL * FINE - 2 * s
    P = [(foot + lean * t ** 2 * s, base - height * t * s) for t in (i / 12 for i in range(13))]
    straw = mix(DARK, MIDDLE, .45 + .5 * depth)
    for (a, b), t in zip(zip(P, P[1:]), range(12)):
        d.line([a, b], mix(mix(DARK, (104, 112, 52), .5), straw, t / 11), round((4.2 - t * .12) * s))
    for i in r.sample(range(2, 9), 2):                          # leaves arch away and hang down
        q, (x, y) = r.choice((-1, 1)), P[i]
        reach, rise, drop = r.uniform(26, 46) * s, r.uniform(34, 60) * s, r.uniform(10, 50) * s
        arc = [(x + q * reach * t, y - rise * 4 * t * (1 - t) * .8 - (rise * .3 - drop) * t * t)
                for t in (j / 7 for j in range(8))]
        blade = [(u, v - 3.4 * s * (1 - j / 7) - .4) for j, (u, v) in enumerate(arc)] + \
                  [(u, v + 3.4 * s * (1 - j / 7) + .4) for j, (u, v) in reversed(list(enumerate(arc)))]
        d.polygon(blade, mix(DARK, (176, 164, 84), .25 + .65 * depth))
    (x0, y0), (x1, y1) = P[-2], P[-1]
    a = math.atan2(y1 - y0, x1 - x0) + r.uniform(-.15, .15) + lean / 260
    c, n = (math.cos(a), math.sin(a)), (-math.sin(a), math.cos(a))
    grains = r.randrange(7, 10)
    for i in range(grains):                                     # grains in pairs, beards beyond them
        t = i / (grains - 1)
        w, L = (1 - .55 * abs(t - .35)) * 8.5 * s, 9.5 * s
        for q in (-1, 1):
            x = x1 + c[0] * i * 7.6 * s + n[0] * q * w * .55
            y = y1 + c[1] * i * 7.6 * s + n[1] * q * w * .55
            d.line([(x, y), (x + (c[0] * 3.2 + n[0] * q * 1.1) * L, y + (c[1] * 3.2 + n[1] * q * 1.1) * L)],
                   mix(MIDDLE, LIGHT, .3 + .5 * depth), max(1, round(1.3 * s)))
            tone = mix(mix(DARK, MIDDLE, .55 + .45 * depth), LIGHT, (.28 if q < 0 else .62) * (.4 + .6 * depth))
            d.polygon([(x - c[0] * L * .55, y - c[1] * L * .55), (x + n[0] * q * w * .75, y + n[1] * q * w * .75),
                      (x + c[0] * L, y + c[1] * L), (x - n[0] * q * w * .3, y - n[1] * q * w * .3)], tone)


def clump(seed):
    r = random.Random(seed)
    w, h = CELL * FINE, 2 * CELL * FINE
    im = Image.new('RGBA', (w, h))
    d = ImageDraw.Draw(im)
    n = 26
    for i in range(n):
        depth = i / (n - 1)
        foot = w * (.5 + r.uniform(-.25, .25))
        stalk(d, r, foot, r.uniform(330, 408) - 46 * depth, (foot / w - .5) * 100 + r.uniform(-16, 16), depth)
    return im.resize((CELL, 2 * CELL), Image.LANCZOS)


def spread(a):
    """Run the colours into the clear parts, so that no small mip level gets a dark fringe."""
    if a.shape[0] == 1:
        return a
    h, w = a.shape[0] // 2, max(1, a.shape[1] // 2)
    weight = a[..., 3:]
    small = np.concatenate([a[..., :3] * weight, weight], 2).reshape(h, 2, w, a.shape[1] // w, 4).mean((1, 3))
    small[..., :3] /= np.maximum(small[..., 3:], 1e-6)
    low = spread(small).repeat(2, 0).repeat(a.shape[1] // w, 1)
    return np.dstack([np.where(weight > .02, a[..., :3], low[..., :3]), weight])


def main():
    sheet = Image.new('RGBA', (4 * CELL, 4 * CELL))
    for i in range(4):
        sheet.paste(clump(11 + i), (i * CELL, 0))
    a = spread(np.asarray(sheet, float) / 255)
    OUT.parent.mkdir(parents=True, exist_ok=True)
    Image.fromarray((np.clip(a, 0, 1) * 255 + .5).astype('uint8')).save(OUT, quality=92, method=6, exact=True)
    print(OUT, OUT.stat().st_size // 1000, 'kB')


if __name__ == '__main__':
    main()
