#!/usr/bin/env python3
"""Draws the finish of every age: fine marks that the building shader lays over all of its models.

Each picture covers 4 m and repeats. Middle grey leaves the paint as it is; the shader multiplies by twice the value.
"""
from pathlib import Path
import numpy as np
from PIL import Image
from sheets import N, fbm, noise, per, rows, sm, voronoi

OUT = Path(__file__).resolve().parents[2] / 'assets/tolvar/world/models/buildings/finish'
WARM, COOL = np.array([1.0, .62, .25]), np.array([.35, .65, 1.0])


def runs(seed, width, length):
    """Streaks that run down from above."""
    return sm(noise(seed, width, length), .5, 2.2)


def cracks(seed, g, width):
    idm, d = voronoi(seed, g)
    return 1 - sm(d + fbm(seed + 7, 14, 3) * 1.2, 0, width)


def creases():          # hides and skins
    return .10 * fbm(11, 46, 4) + .07 * noise(12, 2, 10) - .16 * cracks(13, 6, 2.5), WARM


def daub():             # clay with chopped straw
    return .11 * fbm(21, 26, 4) + .12 * sm(noise(22, 14, 1.6), 1.5, 2.4) - .10 * sm(noise(23, 1.6, 12), 1.6, 2.6), WARM


def trowel():           # broad strokes in mud, hairline cracks
    return .10 * noise(31, 60, 9) + .06 * noise(32, 20, 4) - .14 * cracks(33, 5, 1.6), WARM


def limewash():
    return .08 * noise(41, 44, 7) + .07 * fbm(42, 70, 4) - .10 * sm(noise(43, 2.4), 1.7, 2.6), WARM


def weather():          # rain below every edge, lichen
    return .09 * fbm(51, 60, 5) - .13 * runs(52, 7, 120) + .07 * sm(fbm(53, 22, 4), .9, 2), WARM


def soot(seed=61, k=.13):
    return .08 * fbm(seed, 50, 5) - k * runs(seed + 1, 9, 170) - .05 * noise(seed + 2, 2), WARM


def smoke():
    return soot(71, .19)


def chips():            # poured walls: pores, chipped paint, rust
    return .07 * fbm(81, 60, 4) - .12 * runs(82, 5, 150) - .13 * \
                     sm(noise(83, 3), 1.9, 2.7) + .09 * sm(fbm(84, 18, 3), 1.5, 2.3), WARM


def pores():
    return .045 * fbm(91, 90, 4) - .06 * runs(92, 4, 190) - .05 * sm(noise(93, 2), 1.9, 2.7), COOL


def brushed():          # hairlines and plates of slightly other tone
    idm, u, v, e = rows(101, 8, .4, .9)
    return .035 * noise(102, 90, 1.5) + .03 * per(103, idm) - .07 * (1 - sm(e, .4, 1.6)), COOL


FINISHES = dict(prehistoric=creases, stone=daub, bronze=trowel, iron=limewash, middle=weather, gunpowder=soot,
                industrial=smoke, worldwar=chips, modern=pores, future=brushed)

if __name__ == '__main__':
    OUT.mkdir(parents=True, exist_ok=True)
    for name, draw in FINISHES.items():
        marks, tone = draw()
        marks = marks - marks.mean()
        dark = np.clip(-marks, 0, 1)[..., None] * (tone - tone.mean()) * .5        # what darkens also warms or cools
        a = np.clip(.5 * (1 + marks[..., None] + dark), 0, 1).reshape(N // 2, 2, N // 2, 2, 3).mean((1, 3))
        Image.fromarray((a * 255 + .5).astype('uint8')).save(OUT / f'{name}.webp', quality=92, method=6)
    print(len(FINISHES), 'finishes,', sum(p.stat().st_size for p in OUT.glob('*.webp')) // 1000, 'kB')
