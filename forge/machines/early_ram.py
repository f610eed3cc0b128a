"""The early battering ram. Its file has a node for everything that moves by itself, and looks along +Z."""
from pathlib import Path

import finish
import models
from boats import CREAM
from parts import Machine
from siege import ASH, BRASS, OAK

PARTS = ('cover', 'frame', 'log', 'rope', 'wheel_front_left', 'wheel_front_right', 'wheel_rear_left', 'wheel_rear_right')
PATH = Path(__file__).resolve().parents[2] / 'assets/tolvar/units/battering-ram/battering-ram.glb'


def design(k):
    """Part numbers are places in PARTS."""
    m = k.metres
    x, y, top = 1.6 * m, .978 * m, 2.14 * m
    with k.at(rot=-90):
        with k.moving(0):
            e = 1.30 * m
            k.slope((-x, -y + .07, e), (x * .80, -y + .07, e), (x * .80, 0, top - .12), (-x, 0, top - .12), 'hide', 3, sag=.02, seg=2)
            k.slope((x * .80, y - .07, e), (-x, y - .07, e), (-x, 0, top - .12), (x * .80, 0, top - .12), 'hide', 3, sag=.02, seg=2)
            for f in (-.55, .1):
                k.mirror(lambda: k.poly([(x * f + .4, y - .02, e + .10), (x * f, y - .02, e + .10), (x * f, .04, top - .02), (x * f + .4, .04, top - .02)], 'cloth', own=1))
        with k.moving(1):
            k.mirror(lambda: k.beam((-x + .06, .62 * m, .52 * m), (x * .85, .62 * m, .52 * m), .20, .2, tint=OAK))
            k.mirror(lambda: [k.beam((a * m, .62 * m, .52 * m), (a * m, .60 * m, 1.42 * m), .13, tint=ASH) for a in (-1.4, 0, 1.1)])
            k.beam((-x + .02, 0, top - .08), (x * .82, 0, top - .08), .13, tint=OAK)
            for a in (-1.4, 1.1):
                k.beam((a * m, -.62 * m, .52 * m), (a * m, .62 * m, .52 * m), .16, tint=ASH)
        with k.moving(2):
            k.pole([(-1.25 * m, 0, .92 * m), (1.25 * m, 0, .92 * m)], .20, n=7, mat='bark', tint=(1.2, 1, .8))
            k.tube([(1.15 * m, 0, .92 * m), (1.45 * m, 0, .92 * m), (x, 0, .90 * m)], (.25, .23, .08), 7, tint=BRASS)
            k.mirror(lambda: k.pole([(1.35 * m, .16, 1.0 * m), (1.22 * m, .32, 1.02 * m), (1.42 * m, .36, .90 * m)], .07, .03, 5, 'plain', BRASS))
        with k.moving(3):
            for a in (-.8, .7):
                k.mirror(lambda: k.pole([(a * m, .20, .86 * m), (a * m, .03, 1.72 * m)], .035, n=4, mat='plain', tint=CREAM))
        for i, (a, b) in enumerate(((.9, -.8), (.9, .8), (-.9, -.8), (-.9, .8))):
            with k.moving(4 + i):
                k.wheel(a * m, b * m, .38 * m, .38 * m, .2, 'planks', OAK, 'planks', ASH, 12, both=True)


def make():
    k = Machine('battering-ram', 1.45)
    design(k)
    finish.drop_unseen(k)
    q, ppm = finish.spread(k)
    surfaces, triangles = {}, 0
    for i, name in enumerate(PARTS):
        rows, tri = finish.surface(k, q, scale=1 / k.metres, part=i)
        rows[:, 8] = 0          # the nodes say what moves
        surfaces[name] = finish.columns(rows, tri)
        triangles += len(tri)
    models.write_parts(PATH, surfaces, [models.webp(finish.paint(k, q, ppm), 82)])
    return PATH, triangles, ppm
