"""Vehicles of the last three ages."""
from wheels import *  # noqa: F403


def heavy_tank(k, L, H, B):
    """Long gun, wide tracks, tall flat sides."""
    c, w = hubs('heavy_tank'), SAND
    x0, x1 = -L / 2 + .12, c[-2][0] + c[-2][2] + .05
    tracks(k, c, B / 2 - .55, B / 2, colour=w)
    profile(k, [(x0 + .1, .3), (x1 - .25, .25), (x1, .62), (x1 - .1, .86), (x1 - .55, 1.30), (x0 + .05, 1.30), (x0, .8)], B / 2 - .5, 'plain', w)
    k.mirror(lambda: k.box(x0 + .02, x1 - .12, B / 2 - .55, B / 2 - .02, .86, .98, 'plain', tint=w))            # mudguards
    k.mirror(lambda: k.box(x0 + .1, x1 - .6, B / 2 - .56, B / 2 - .08, .98, 1.26, 'plain', tint=w))
    for i in range(4):
        k.box(x0 + .12 + i * .2, x0 + .22 + i * .2, -.55, .55, 1.3, 1.34, 'plain', tint=(.3, .29, .26))
    k.mirror(lambda: k.pole([(x0 - .03, .38, .7), (x0 - .03, .38, 1.35)], .09, n=6, mat='plain', tint=(.4, .3, .25)))
    hatch(k, x1 - .75, .5, 1.3, .16, w)
    with k.moving(TURRET):
        x, z = pivot(k, 'heavy_tank', .72)
        P = [(x + .85, -.42), (x + .85, .42), (x + .35, .78), (x - .75, .78), (x - 1.05, .5), (x - 1.05, -.5), (x - .75, -.78), (x + .35, -.78)]
        k.prism(P, z + .06, z + .74, 'plain', tint=w, batter=.05, bevel=.04)
        stripe(k, x - .95, x - .45, -.45, .45, z + .75)
        k.mirror(lambda: k.poly([(x + .1, .755, z + .25), (x - .5, .755, z + .25), (x - .5, .745, z + .6), (x + .1, .745, z + .6)], 'plain', own=1))
        k.lathe([(.24, z + .72), (.24, z + .95)], 8, 'plain', x - .2, .32, tint=w)
        k.poly([(x - .2 + .24 * cos(i * pi / 4), .32 + .24 * sin(i * pi / 4), z + .95) for i in range(8)], 'plain', tuple(1.1 * q for q in w))
        k.pole([(x - .9, -.6, z + .7), (x - .9, -.6, H)], .015, n=3, mat='plain', tint=(.2, .2, .2))
    barrel(k, x + .85, z + .40, L / 2, .085, tuple(.8 * q for q in w), (.5, .8, .25), 1.7)


VEHICLES = dict(heavy_tank=heavy_tank)
