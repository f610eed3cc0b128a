"""Things that stand around and on buildings. Each is drawn at the origin, facing -Y: k.put(target, x, y, z, rot)."""
import math
import numpy as np
from kit import ngon, v3

cos, sin, pi = math.cos, math.sin, math.pi
W = (1, 1, 1)
GOLD = (1.0, .80, .36)
BONE = (1.08, 1.0, .84)
STEEL = (.62, .65, .70)
OLIVE = (.56, .60, .42)
BRONZE = (.86, .58, .30)
CANVAS = (.95, .90, .78)


def disc(k, r, z, mat, tint=W, own=0, n=10):
    k.poly([(x, y, z) for x, y in ngon(n, r)], mat, tint, own, .8)


# ---- arms and training
def target(k, r=.62, straw=True):
    """Archery butt with the owner's ring."""
    for q in (-1, 1):
        k.pole([(q * .5, -.1, 0), (q * .2, .05, 1.7)], .05, n=4)
    k.pole([(0, .65, 0), (0, .05, 1.55)], .05, n=4)
    with k.at(0, 0, 1.12, 0, 1, 78):
        k.lathe([(r, -.08), (r, .10)], 10, 'bale' if straw else 'planks')
        disc(k, r, .10, 'plain', (1.02, .97, .86))
        disc(k, r * .72, .115, 'cloth', own=1)
        disc(k, r * .44, .13, 'plain', (1.02, .97, .86))
        disc(k, r * .2, .145, 'plain', (.80, .30, .20), n=8)


def dummy(k):
    """Straw man to fight with."""
    k.pole([(0, 0, 0), (0, 0, 1.9)], .06, n=5)
    k.beam((-.55, 0, 1.35), (.55, 0, 1.35), .09)
    k.lathe([(.18, .75), (.27, 1.15), (.20, 1.5), (.08, 1.55)], 7, 'bale', squash=.8)
    k.lathe([(.07, 1.55), (.17, 1.72), (.13, 1.9), (0, 1.98)], 7, 'plain', tint=(.86, .74, .52))
    k.put(shield, .34, -.16, 1.12)


def shield(k, r=.30, n=8, own=1):
    """Round shield, hanging upright."""
    with k.at(tilt=84):
        k.lathe([(r, 0), (r * .8, .07)], n, 'plain', tint=BRONZE, smooth=False)
        k.lathe([(r * .8, .07), (r * .28, .11)], n, 'cloth', own=own)
        k.lathe([(r * .28, .11), (0, .16)], 6, 'plain', tint=GOLD)


def rack(k, w=1.5, shields=2):
    """Spears and shields on a stand."""
    for q in (-1, 1):
        k.beam((q * w / 2, 0, 0), (q * w / 2, 0, 1.15), .09)
    k.beam((-w / 2 - .1, 0, 1.05), (w / 2 + .1, 0, 1.05), .09)
    n = int(w / .3)
    for i in range(n):
        x = -w / 2 + (i + .5) * w / n
        k.pole([(x, -.22, 0), (x, .08, 1.95)], .03, n=3, tint=(1.3, 1.15, .95))
        k.lathe([(0, 1.9), (.07, 2.0), (0, 2.28)], 4, 'plain', x, .09, tint=STEEL)
    for i in range(shields):
        k.put(shield, -w / 2 + (i + .5) * w / shields, -.20, .55, r=.3)


def cannon(k, barrel=(.95, 1, 1.08), wood=(1.2, 1.05, .9), r=.48):
    """Field gun on two wheels, muzzle towards -Y."""
    for q in (-1, 1):
        k.put(wheel, q * .42, 0, r, rot=90 * q, r=r)
    k.pole([(0, .45, .55), (0, -1.25, .80)], .16, .095, 7, 'iron', barrel)
    k.beam((0, .1, .48), (0, 1.35, .07), .2, tint=wood)


def tyre(k, r=.3, w=.18):
    """Rubber wheel on edge, its face towards -Y."""
    with k.at(tilt=90):
        k.lathe([(r, -w / 2), (r, w / 2)], 9, 'plain', tint=(.17, .17, .18), smooth=False)
        disc(k, r, w / 2, 'plain', (.20, .20, .21), n=9)
        k.poly([(x, y, -w / 2) for x, y in ngon(9, r)][::-1], 'plain', (.15, .15, .16), dens=.4)
        disc(k, r * .5, w / 2 + .015, 'plain', (.62, .64, .66), n=7)


def wheel(k, r=.48, w=.11, spokes=True):
    """Wheel on edge, its face towards -Y."""
    with k.at(tilt=90):
        k.lathe([(r, -w / 2), (r, w / 2)], 10, 'beam', tint=(1.3, 1.1, .95), smooth=False)
        disc(k, r, w / 2, 'planks', (1.05, .92, .8))
        k.poly([(x, y, -w / 2) for x, y in ngon(10, r)][::-1], 'planks', (.9, .8, .7), dens=.5)
        disc(k, r * .76, w / 2 + .012, 'dark') if spokes else None
        if spokes:
            for a in range(3):
                c, s = cos(a * pi / 3) * r * .8, sin(a * pi / 3) * r * .8
                k.beam((-c, -s, w / 2 + .02), (c, s, w / 2 + .02), .09, .02, tint=(1.4, 1.2, 1.0), n=(0, 0, 1))
        disc(k, r * .26, w / 2 + .05, 'iron', n=6)


def cart(k, load='hay', wood=(1.1, 1, .9)):
    """Two-wheeled cart, shafts towards -Y."""
    for q in (-1, 1):
        k.put(wheel, q * .58, .1, .46, rot=90 * q, r=.46)
        k.pole([(q * .35, -.5, .55), (q * .30, -1.6, .25)], .045, n=4)
    k.box(-.5, .5, -.6, .8, .48, .62, 'planks', tint=wood)
    for q in (-1, 1):
        k.box(q * .5 - .04, q * .5 + .04, -.6, .8, .60, .92, 'planks', tint=wood)
    if load == 'hay':
        k.lathe([(.50, .6), (.62, .95), (.38, 1.35), (0, 1.5)], 8, 'thatch', 0, .1, jit=.12)
    elif load == 'sacks':
        for x, y, z in ((-.22, -.25, .6), (.22, -.15, .6), (-.2, .35, .6), (.22, .45, .6), (0, .1, .88)):
            k.sack(x, y, z, .23)
    elif load == 'barrels':
        for x, y in ((-.22, -.2), (.24, -.15), (0, .4)):
            k.barrel(x, y, .6, .21, .6)


def catapult(k, own=1):
    """Throwing engine with a raised arm, facing -Y."""
    t = (1.25, 1.1, .95)
    for q in (-1, 1):
        k.beam((q * .6, -1.3, .42), (q * .6, 1.3, .42), .2, tint=t)
        k.beam((q * .6, .1, .5), (q * .6, -.15, 2.1), .18, tint=t)
        k.beam((q * .6, -1.1, .5), (q * .6, -.2, 1.9), .12, tint=t)
        for y in (-.9, .9):
            k.put(wheel, q * .76, y, .38, rot=90 * q, r=.38, spokes=False)
    for y in (-1.2, 1.2):
        k.beam((-.62, y, .42), (.62, y, .42), .16, tint=t)
    k.beam((-.7, -.15, 2.1), (.7, -.15, 2.1), .2, tint=t)
    k.pole([(0, -.95, .95), (0, -.15, 2.1), (0, 1.15, 3.4)], .11, .07, 5, tint=(1.4, 1.2, 1.0))
    k.lathe([(.12, 3.25), (.32, 3.42), (.30, 3.5)], 7, 'planks', 0, 1.2)
    k.rock(0, 1.2, .24, .2, z=3.45)
    k.box(-.38, .38, -1.35, -.75, .55, 1.2, 'planks', tint=(1, .9, .8), bevel=.04)
    k.frieze(-.38, .38, -1.35, -.75, .78, 'cloth', .22, .02, own)


def bolt_thrower(k, own=1):
    """Great crossbow on a stand."""
    for a in (0, 2.1, 4.2):
        k.pole([(.55 * sin(a), .55 * cos(a), 0), (0, 0, .95)], .07, n=4)
    k.beam((0, -1.1, 1.02), (0, 1.2, .86), .2, tint=(1.3, 1.1, .9))
    P = [(-1.2, -.45, 1.05), (-.6, -.85, 1.05), (0, -.95, 1.05), (.6, -.85, 1.05), (1.2, -.45, 1.05)]
    k.pole(P, .09, n=5, tint=(.95, .8, .65))
    k.pole([P[0], (0, .35, 1.0), P[-1]], .022, n=3, mat='plain', tint=(.9, .85, .7))
    k.pole([(0, .4, 1.14), (0, -1.45, 1.2)], .035, n=4, mat='plain', tint=(.85, .7, .5))
    k.frieze(-.14, .14, -.2, .5, .88, 'cloth', .2, .02, own)


def howitzer(k, tint=OLIVE):
    for q in (-1, 1):
        k.put(tyre, q * .62, 0, .44, rot=90 * q, r=.44)
        k.beam((q * .15, .2, .5), (q * .55, 1.6, .08), .14, mat='plain', tint=tint)
    k.poly([(-.85, -.25, .45), (.85, -.25, .45), (.75, -.1, 1.35), (-.75, -.1, 1.35)], 'iron', tuple(1.6 * c for c in tint))
    k.poly([(-.85, -.21, .45), (-.75, -.06, 1.35), (.75, -.06, 1.35), (.85, -.21, .45)], 'iron', tuple(1.4 * c for c in tint))
    k.pole([(0, .4, .75), (0, -1.6, 1.45)], .12, .085, 7, 'plain', tint)
    k.pole([(0, -1.45, 1.40), (0, -1.7, 1.49)], .13, n=7, mat='plain', tint=tint)


def tank(k, tint=OLIVE, long=False):
    """Tank with the owner's mark on its turret, gun towards -Y."""
    for q in (-1, 1):
        k.prism([(q * .68 - .2, -1.15), (q * .68 + .2, -1.15), (q * .68 + .2, 1.15),
                (q * .68 - .2, 1.15)], 0, .52, 'iron', bevel=.13, tint=(.8, .8, .75))
    k.box(-.62, .62, -1.05, 1.05, .25, .80, 'plain', bevel=.15, tint=tint)
    k.prism(ngon(8, .52, 0, .1), .78, 1.2, 'plain', bevel=.12, tint=tint)
    k.pole([(0, -.3, 1.0), (0, -1.9 if long else -1.5, 1.04)], .07, n=6, mat='plain', tint=tint)
    disc_at = [(-.22, -.05, 1.21), (.22, -.05, 1.21), (.22, .38, 1.21), (-.22, .38, 1.21)]
    k.poly(disc_at, 'cloth', own=1)


def truck(k, tint=OLIVE, cover=CANVAS):
    """Lorry with a canvas top, nose towards -Y."""
    for q in (-1, 1):
        for y in (-.95, .55, 1.15):
            k.put(tyre, q * .58, y, .3, rot=90 * q, r=.3)
    k.box(-.55, .55, -1.55, -.85, .35, .95, 'plain', bevel=.08, tint=tint)
    k.box(-.6, .6, -.95, -.2, .35, 1.5, 'plain', bevel=.08, tint=tint)
    k.poly([(-.48, -.965, .98), (.48, -.965, .98), (.46, -.955, 1.36), (-.46, -.955, 1.36)], 'dark')
    k.box(-.62, .62, -.15, 1.55, .4, .85, 'planks', tint=tint)
    k.prism([(-.62, -.15), (.62, -.15), (.62, 1.55), (-.62, 1.55)], .85, 1.75, 'cloth', batter=.06, bevel=.16, tint=cover)


def missile(k, tint=(1.0, 1.0, 1.0), h=4.2, r=.26):
    """Upright rocket with the owner's ring."""
    k.lathe([(r * .8, .15), (r, .3), (r, h * .7), (r * .72, h * .86), (0, h)], 8, 'plain', tint=tint)
    k.lathe([(r * 1.03, h * .52), (r * 1.03, h * .64)], 8, 'cloth', own=1)
    for i in range(4):
        with k.at(rot=45 + 90 * i):
            for s in (1, -1):
                P = [(r * .9, .02 * s, .1), (r * 2.1, .02 * s, .02), (r * 2.1, .02 * s, .5), (r * .9, .02 * s, 1.0)]
                k.poly(P if s < 0 else P[::-1], 'plain', (.42, .44, .48))


def launcher(k, tint=OLIVE, tubes=3, tilt=38):
    """Rockets on a truck bed, pointing forwards and up."""
    k.box(-.75, .75, -1.5, 1.5, .35, .8, 'plain', bevel=.08, tint=tint)
    for q in (-1, 1):
        for y in (-1.05, 0, 1.05):
            k.put(tyre, q * .72, y, .34, rot=90 * q, r=.34)
    k.box(-.6, .6, -1.5, -.7, .8, 1.45, 'plain', bevel=.1, tint=tint)
    k.poly([(-.48, -1.515, 1.0), (.48, -1.515, 1.0), (.46, -1.5, 1.3), (-.46, -1.5, 1.3)], 'dark')
    with k.at(0, 1.2, .95, 0, 1, 90 - tilt):
        for i in range(tubes):
            x = (i - (tubes - 1) / 2) * .46
            k.lathe([(.19, 0), (.19, 1.9), (0, 2.5)], 7, 'plain', x, 0, tint=(1, 1, .97))
            k.lathe([(.2, 1.45), (.2, 1.75)], 7, 'cloth', x, 0, own=1)
        k.box(-.75, .75, -.28, -.18, 0, 1.5, 'iron', tint=(1.1, 1.1, 1.0))


def flak(k, tint=OLIVE, barrels=2, up=62, length=2.6):
    """Anti-aircraft gun on a turntable; barrels point forwards and up."""
    k.lathe([(.85, 0), (.85, .16), (.55, .34), (.45, .7)], 10, 'iron', tint=tuple(1.5 * c for c in tint), smooth=False)
    disc(k, .5, .7, 'plain', tint)
    for q in (-1, 1):
        k.box(q * .42 - .09, q * .42 + .09, -.3, .45, .6, 1.45, 'plain', bevel=.05, tint=tint)
        k.poly([(q * .95 - .38, -.42, .75), (q * .95 + .38, -.42, .75),
               (q * .95 + .30, -.3, 1.75), (q * .95 - .38, -.3, 1.75)], 'cloth', own=1)
        k.poly([(q * .95 - .38, -.38, .75), (q * .95 - .38, -.26, 1.75),
               (q * .95 + .30, -.26, 1.75), (q * .95 + .38, -.38, .75)], 'plain', tint)
    with k.at(0, .1, 1.25, 0, 1, 90 - up):
        k.box(-.3, .3, -.28, .28, -.6, .55, 'plain', bevel=.06, tint=tint)
        for i in range(barrels):
            x = (i - (barrels - 1) / 2) * .34
            k.lathe([(.09, .5), (.07, length), (.11, length), (.11, length + .22)],
                    6, 'iron', x, 0, tint=(1.1, 1.1, 1.15), smooth=False)


def plane(k, tint=OLIVE, double=True):
    """Propeller aircraft on the ground, nose towards -Y, wings in the owner's colour at the tips."""
    with k.at(0, 0, .95, 0, 1, 86):
        k.lathe([(.05, -1.9), (.20, -1.2), (.36, .2), (.36, .95), (.22, 1.25), (0, 1.35)], 8, 'plain', tint=tint)
    for z in ((.92, 1.75) if double else (.85,)):
        k.box(-1.75, 1.75, -.85, -.05, z, z + .07, 'plain', tint=tint, bevel=.02)
        for q in (-1, 1):
            k.box(q * 1.5 - .27, q * 1.5 + .27, -.87, -.03, z - .01, z + .085, 'cloth', own=1)
    if double:
        for x in (-1.25, -.5, .5, 1.25):
            k.beam((x, -.45, .95), (x, -.45, 1.78), .05, mat='beam', ends=False)
    k.beam((-.7, 1.75, 1.02), (.7, 1.75, 1.02), .5, .05, 'plain', tint, n=(0, 0, 1))
    for s in (1, -1):
        P = [(.03 * s, 1.45, 1.0), (.03 * s, 2.0, 1.0), (.03 * s, 2.0, 1.7), (.03 * s, 1.65, 1.7)]
        k.poly(P if s > 0 else P[::-1], 'cloth', own=1)
    k.beam((-.62, -1.36, .62), (.62, -1.36, 1.28), .10, .03, 'beam', n=(0, -1, 0))
    for q in (-1, 1):
        k.put(tyre, q * .5, -.6, .26, rot=90 * q, r=.26)
        k.beam((q * .45, -.6, .3), (q * .2, -.5, .8), .06, mat='iron', ends=False)


def jet(k, tint=(.72, .76, .80)):
    """Swept-wing aircraft, nose towards -Y."""
    with k.at(0, 0, .85, 0, 1, 90):
        k.lathe([(.22, -1.9), (.34, -1.0), (.36, .6), (.20, 1.6), (0, 2.3)], 8, 'plain', tint=tint)
    k.lathe([(.2, 1.1), (.14, 1.3), (0, 1.36)], 6, 'glass', 0, -.95, squash=2.2)
    for q in (1, -1):
        P = [(q * .25, -.5, .85), (q * 1.9, .9, .85), (q * 1.9, 1.35, .85), (q * .25, 1.0, .85)]
        k.poly(P if q > 0 else P[::-1], 'plain', tint)
        P = [(q * 1.3, .42, .865), (q * 1.9, .92, .865), (q * 1.9, 1.33, .865), (q * 1.3, 1.22, .865)]
        k.poly(P if q > 0 else P[::-1], 'cloth', own=1)
        P = [(q * .15, 1.3, .9), (q * .95, 1.85, .9), (q * .95, 2.15, .9), (q * .15, 1.95, .9)]
        k.poly(P if q > 0 else P[::-1], 'plain', tint)
        P = [(.02 * q, 1.1, 1.0), (.02 * q, 2.0, 1.0), (.02 * q, 2.15, 1.95), (.02 * q, 1.75, 1.95)]
        k.poly(P if q > 0 else P[::-1], 'cloth', own=1)
        k.beam((q * .35, .4, 0), (q * .2, .4, .7), .09, mat='iron', ends=False)
    k.beam((0, -1.2, 0), (0, -1.1, .7), .08, mat='iron', ends=False)


# ---- animals and stores
def horse(k, tint=(.52, .34, .22), blanket=True):
    """Standing horse, head towards -Y, saddled in the owner's colour."""
    dark = tuple(.38 * c for c in tint)
    with k.at(0, 0, 1.10, 0, 1, 90):
        k.lathe([(0, -.80), (.19, -.74), (.29, -.46), (.265, -.02), (.30, .38), (.23, .66), (0, .80)], 8, 'fur', tint=tint,
                squash=1.12)
        if blanket:
            k.lathe([(.292, -.20), (.295, .34)], 8, 'cloth', own=1, squash=1.12, a0=-35, a1=215)
    k.pole([(0, -.48, 1.10), (0, -.76, 1.46), (0, -.94, 1.80)], .25, .13, 6, 'fur', tint)
    k.pole([(0, -.82, 1.86), (0, -1.08, 1.78), (0, -1.40, 1.48), (0, -1.46, 1.42)], .13, n=6, mat='fur', tint=tint,
           radii=(.10, .145, .085, .0))
    k.pole([(0, -.38, 1.40), (0, -.64, 1.74), (0, -.80, 2.02)], .075, .05, 4, 'fur', dark)
    k.pole([(0, .76, 1.24), (0, .94, 1.0), (0, .92, .46)], .085, .03, 4, 'fur', dark)
    for q in (-1, 1):
        k.pole([(q * .07, -.86, 1.92), (q * .09, -.88, 2.10)], .05, 0, 3, 'fur', tint)
        k.pole([(q * .15, -.50, .98), (q * .15, -.53, .50), (q * .15, -.51, .08)], .125, .05, 5, 'fur', tint)
        k.pole([(q * .15, .48, 1.04), (q * .16, .60, .56), (q * .15, .52, .34), (q * .15, .55, .08)], .15, .05, 5, 'fur', tint)
        for y in (-.51, .55):
            k.pole([(q * .15, y, .11), (q * .15, y - .02, 0)], .06, .075, 5, 'plain', (.16, .13, .11))
    if blanket:
        k.box(-.17, .17, -.22, .24, 1.40, 1.50, 'plain', bevel=.04, tint=(.40, .26, .17))
        k.box(-.15, .15, .16, .25, 1.46, 1.64, 'plain', bevel=.03, tint=(.40, .26, .17))


def horse_head(k, tint=(.52, .34, .22)):
    """Looks out of a stall, with a blaze on its nose."""
    k.pole([(0, .40, .95), (0, .02, 1.40), (0, -.16, 1.70)], .27, .17, 6, 'fur', tint)
    k.pole([(0, -.08, 1.78), (0, -.30, 1.66), (0, -.58, 1.30), (0, -.64, 1.20)], .15, n=6, mat='fur', tint=tint,
           radii=(.12, .17, .10, 0))
    k.poly([(-.045, -.47, 1.63), (-.035, -.66, 1.34), (.035, -.66, 1.34), (.045, -.47, 1.63)], 'fur', (1.0, .97, .9))
    k.pole([(0, .16, 1.44), (0, -.04, 1.92)], .07, .05, 4, 'fur', tuple(.38 * c for c in tint))
    for q in (-1, 1):
        k.pole([(q * .09, -.08, 1.84), (q * .12, -.10, 2.04)], .055, 0, 3, 'fur', tint)


def hay(k, r=.7):
    k.lathe([(r, 0), (r * 1.05, r * .5), (r * .6, r * 1.15), (0, r * 1.45)], 8, 'thatch', jit=.1)


def bales(k, n=3):
    for i in range(n):
        k.box(-.45, .45, i * .62 - .9, i * .62 - .35, 0, .5, 'bale', bevel=.05)
    k.box(-.42, .42, -.6, -.05, .5, .98, 'bale', bevel=.05)


def trough(k, w=1.3):
    k.box(-w / 2, w / 2, -.22, .22, .1, .55, 'planks', bevel=.04)
    k.poly([(-w / 2 + .1, -.14, .57), (w / 2 - .1, -.14, .57), (w / 2 - .1, .14, .57), (-w / 2 + .1, .14, .57)], 'plain',
           (.36, .56, .62))


def goods(k, w=1.4, colours=((.95, .36, .2), (1, .78, .3), (.5, .66, .28), (.75, .42, .62))):
    """Open baskets in a row."""
    n = int(w / .42)
    for i in range(n):
        x = (i - (n - 1) / 2) * w / n
        k.lathe([(.15, 0), (.2, .2)], 6, 'reed', x)
        k.lathe([(.19, .18), (.13, .30), (0, .35)], 6, 'plain', x, tint=colours[i % len(colours)], jit=.1)


def stall(k, w=1.9, d=1.5, h=2.0, tint=W, posts='beam', flat=False):
    """Market stand under a striped awning."""
    for q in (-1, 1):
        k.pole([(q * w / 2, -d / 2, 0), (q * w / 2, -d / 2, h)], .06, n=4, mat=posts)
        k.pole([(q * w / 2, d / 2, 0), (q * w / 2, d / 2, h + .5)], .06, n=4, mat=posts)
    a = 0 if flat else .5
    k.cloth((-w / 2 - .15, d / 2 + .1, h + a + .05), (w / 2 + .15, d / 2 + .1, h + a + .05), (w / 2 + .15, -d / 2 - .2, h),
            (-w / 2 - .15, -d / 2 - .2, h), max(4, int(w / .35) // 2 * 2 + 1), .08, 1, tint, stripes=True, hem=.2)
    k.box(-w / 2 + .12, w / 2 - .12, -d / 2 + .1, -d / 2 + .62, 0, .72, 'planks', bevel=.03)
    k.put(goods, 0, -d / 2 + .35, .72, w=w - .3)


def well(k, mat='stone', roof='thatch'):
    k.lathe([(.62, 0), (.60, .75), (.42, .77), (.40, .45)], 9, mat, smooth=False)
    disc(k, .42, .5, 'plain', (.28, .42, .46))
    for q in (-1, 1):
        k.beam((q * .62, 0, 0), (q * .62, 0, 1.9), .12)
    k.pole([(-.62, 0, 1.45), (.62, 0, 1.45)], .07, n=5)
    if roof:
        k.gable(-.7, .7, -.45, .45, 1.85, .45, .15, .1, roof, 1, None, sag=0, seg=1, barge=0, cap=.05)


def fountain(k, mat='ashlar', r=1.1, spout='plain'):
    k.lathe([(r, 0), (r, .5), (r * .82, .52), (r * .8, .3)], 12, mat, smooth=False)
    disc(k, r * .82, .38, 'plain', (.36, .60, .66), n=12)
    k.lathe([(.2, .3), (.13, .9), (.45, 1.15), (.42, 1.2)], 8, mat)
    disc(k, .42, 1.17, 'plain', (.45, .68, .74), n=8)
    k.lathe([(.10, 1.1), (.07, 1.45), (.16, 1.6), (0, 1.78)], 6, spout, tint=GOLD if spout == 'plain' else W)


def statue(k, tint=BRONZE, base='ashlar', h=1.0, rider=False):
    """Hero on a block, sword raised."""
    k.box(-.55, .55, -.55, .55, 0, .2, base, bevel=.04)
    k.box(-.42, .42, -.42, .42, .2, h, base, cap=False)
    k.box(-.5, .5, -.5, .5, h, h + .14, base, bevel=.04)
    with k.at(0, 0, h + .14):
        if rider:
            k.put(horse, 0, 0, 0, scale=.72, tint=tint, blanket=False)
            k.lathe([(.14, .9), (.20, 1.35), (.08, 1.55)], 6, 'plain', tint=tint)
            k.lathe([(.06, 1.55), (.12, 1.66), (0, 1.82)], 6, 'plain', tint=tint)
            k.pole([(.16, 0, 1.45), (.32, -.1, 1.75), (.30, -.12, 2.35)], .055, .02, 4, 'plain', tint)
        else:
            for q in (-1, 1):
                k.pole([(q * .13, 0, 0), (q * .08, 0, .75)], .09, .12, 5, 'plain', tint)
            k.lathe([(.24, .45), (.17, .85), (.25, 1.2), (.07, 1.38)], 7, 'plain', tint=tint, squash=.75)
            k.lathe([(.07, 1.35), (.13, 1.5), (0, 1.68)], 6, 'plain', tint=tint)
            k.pole([(.22, 0, 1.2), (.40, -.06, 1.45), (.36, -.08, 2.2)], .06, .02, 4, 'plain', tint)
            k.put(shield, -.28, -.14, .85, r=.22, own=0)


def lamp(k, h=2.6, light='fire', tint=(.5, .52, .55)):
    """Street lamp."""
    k.lathe([(.14, 0), (.06, .3), (.045, h)], 6, 'iron', tint=tint)
    k.lathe([(.08, h), (.17, h + .12), (.15, h + .42)], 6, light, smooth=False)
    k.lathe([(.21, h + .40), (0, h + .62)], 6, 'iron', tint=tint, smooth=False)


def brazier(k, h=1.1):
    for a in (0, 2.1, 4.2):
        k.pole([(.28 * cos(a), .28 * sin(a), 0), (.12 * cos(a), .12 * sin(a), h - .2)], .035, n=3, mat='iron')
    k.lathe([(.10, h - .25), (.30, h), (.26, h)], 7, 'iron', tint=(1.4, 1.05, .7))
    k.lathe([(.24, h - .02), (.16, h + .18), (0, h + .55)], 6, 'fire')


def fire(k, r=.34):
    for i in range(7):
        k.rock(r * cos(i * .9), r * sin(i * .9), .12, tint=(.55, .52, .47))
    k.lathe([(r * .7, 0), (r * .36, .24), (0, .52)], 5, 'fire')


def cypress(k, h=2.8, r=.34, tint=(.72, .85, .72)):
    k.pole([(0, 0, 0), (0, 0, .35)], .07, n=4, mat='bark')
    k.lathe([(r * .6, .2), (r, h * .25), (r * .8, h * .6), (0, h)], 7, 'leaf', tint=tint, jit=.1)


def tree(k, h=2.6, r=.85, tint=W):
    """Small garden tree with a round crown."""
    k.pole([(0, 0, 0), (.06, 0, h * .55)], .10, .06, 5, 'bark')
    k.lathe([(r * .55, h * .42), (r, h * .62), (r * .85, h * .84), (r * .4, h * .98), (0, h * 1.02)], 8, 'leaf', tint=tint, jit=.13)


def palm(k, h=3.0, n=7):
    k.pole([(0, 0, 0), (.12, 0, h * .5), (.34, .05, h)], .13, .08, 5, 'bark', (1.2, 1.05, .9))
    for i in range(n):
        a = i * 2 * pi / n
        c, s = cos(a), sin(a)
        P = [(.34 + c * r, .05 + s * r, h + dz) for r, dz in ((.05, .05), (.6, .28), (1.15, -.12))]
        for (p, w0), (q, w1) in zip(((P[0], .06), (P[1], .2)), ((P[1], .2), (P[2], .03))):
            F = [(p[0] - s * w0, p[1] + c * w0, p[2]), (p[0] + s * w0, p[1] - c * w0, p[2]),
                  (q[0] + s * w1, q[1] - c * w1, q[2]), (q[0] - s * w1, q[1] + c * w1, q[2])]
            k.poly(F, 'leaf', (.95, 1.05, .8))
            k.poly([(x, y, z - .01) for x, y, z in F[::-1]], 'leaf', (.6, .7, .5), dens=.4)


def hedge(k, x=1.0, h=.5, w=.35):
    k.box(-x / 2, x / 2, -w / 2, w / 2, 0, h, 'leaf', bevel=.08)


def laundry(k, w=1.6, h=1.5):
    for q in (-1, 1):
        k.pole([(q * w / 2, 0, 0), (q * w / 2, 0, h + .1)], .04, n=4)
    k.pole([(-w / 2, 0, h), (w / 2, 0, h)], .015, n=3, mat='plain')
    for i, (o, t) in enumerate(((1, W), (0, (1.05, 1, .9)), (0, (.9, .72, .5)))):
        x = (i - 1) * w * .3
        k.cloth((x - w * .12, 0, h), (x + w * .12, 0, h), (x + w * .12, -.03, h - .55 - .1 * (i % 2)),
                (x - w * .12, -.03, h - .55 - .1 * (i % 2)), 1, 0, o, t)


def sandbags(k, pts, rows=3):
    """Wall of sandbags through the given points."""
    for a, b in zip(pts, pts[1:]):
        L = math.dist(a, b)
        n = max(1, round(L / .55))
        r = math.degrees(math.atan2(b[1] - a[1], b[0] - a[0]))
        for j in range(rows):
            m = n - (j % 2)
            for i in range(m):
                t = (i + .5 + .5 * (j % 2)) / n
                with k.at(a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t, j * .2, r + k.rng.uniform(-5, 5)):
                    c = k.rng.uniform(.92, 1.08)
                    k.box(-L / n * .49, L / n * .49, -.17, .17, 0, .22, 'plain',
                          bevel=.06, tint=(.80 * c, .70 * c, .48 * c), dens=.7)


def wire(k, L=3.0):
    """Barbed wire between crossed posts."""
    n = int(L / 1.0)
    for i in range(n + 1):
        x = -L / 2 + i * L / n
        k.pole([(x - .2, 0, 0), (x + .2, 0, .7)], .03, n=3)
        k.pole([(x + .2, 0, 0), (x - .2, 0, .7)], .03, n=3)
    for z in (.25, .5):
        k.pole([(-L / 2, 0, z), (L / 2, 0, z)], .02, n=3, mat='iron')


def searchlight(k, tint=OLIVE):
    k.lathe([(.3, 0), (.12, .2), (.10, .9)], 6, 'iron', tint=tint)
    with k.at(0, 0, 1.15, 0, 1, 65):
        k.lathe([(.22, -.3), (.38, 0), (.38, .22)], 9, 'plain', tint=tint)
        disc(k, .34, .2, 'lamp')


def dish(k, r=.6, tint=(1, 1, 1), h=.5):
    """Radio dish looking forwards and up."""
    k.lathe([(.16, 0), (.08, .15), (.08, h)], 6, 'iron')
    with k.at(0, 0, h + r * .3, k.rng.uniform(-25, 25), 1, 50):
        k.lathe([(r * .2, -r * .1), (r * .8, r * .12), (r, r * .34)], 9, 'plain', tint=tint)
        k.lathe([(r * .96, r * .32), (r * .6, r * .1), (0, 0.02)], 9, 'plain', tint=tuple(.8 * c for c in tint))
        k.pole([(0, 0, 0), (0, 0, r * .75)], .025, n=3, mat='iron')


def mast(k, h=4.0, w=.35, tint=(1.1, 1.1, 1.1)):
    """Lattice mast."""
    P = [(w, w), (-w, w), (-w, -w), (w, -w)]
    for x, y in P:
        k.beam((x, y, 0), (x * .25, y * .25, h), .06, mat='iron', tint=tint, ends=False)
    n = max(2, int(h / 1.1))
    for i in range(1, n):
        t = i / n
        f = 1 - .75 * t
        Q = [(x * f, y * f, h * t) for x, y in P]
        for a, b in zip(Q, Q[1:] + Q[:1]):
            k.beam(a, b, .045, mat='iron', tint=tint, ends=False)
    k.pole([(0, 0, h - .2), (0, 0, h + .9)], .03, n=3, mat='iron')


def stack(k, h=5.0, r=.32, mat='brick', tint=W, own=True, z=0):
    """Factory chimney with the owner's ring."""
    k.lathe([(r * 1.35, z), (r * 1.3, z + .5)], 8, mat, tint=tint, smooth=False)
    k.lathe([(r * 1.1, z + .5), (r * .82, z + h - .3), (r * 1.0, z + h - .2), (r * 1.0, z + h)], 8, mat, tint=tint)
    disc(k, r * .95, z + h - .04, 'dark', n=8)
    if own:
        k.lathe([(r * .90, z + h * .76), (r * .88, z + h * .86)], 8, 'cloth', own=1)


def tankful(k, r=.9, h=1.6, tint=(.92, .92, .9), lying=False, own=True):
    """Fuel tank, upright or lying."""
    if lying:
        for y in (-h * .3, h * .3):
            k.box(-r * .7, r * .7, y - .12, y + .12, 0, r * .6, 'iron')
        with k.at(0, 0, r * 1.25, 0, 1, 90):
            k.lathe([(0, -h / 2 - r * .3), (r, -h / 2), (r, h / 2), (0, h / 2 + r * .3)], 10, 'plain', tint=tint)
            k.lathe([(r * 1.01, -h * .12), (r * 1.01, h * .12)], 10, 'cloth', own=1) if own else None
    else:
        k.lathe([(r, 0), (r, h), (r * .5, h + r * .28), (0, h + r * .34)], 12, 'corrugated', tint=tint)
        k.lathe([(r * 1.015, h * .62), (r * 1.015, h * .86)], 12, 'cloth', own=1) if own else None


def container(k, tint=(.8, .45, .3), own=0, L=2.2):
    k.box(-.5, .5, -L / 2, L / 2, 0, 1.05, 'corrugated', tint=tint, own=own, bevel=.03)


def crane(k, h=4.0, reach=2.4, mat='beam', tint=(1.2, 1.05, .9), load=True):
    """Harbour or building crane, arm towards -Y."""
    k.beam((0, 0, 0), (0, 0, h), .24, mat=mat, tint=tint)
    for q in (-1, 1):
        k.beam((q * .7, .1, 0), (0, 0, h * .5), .12, mat=mat, tint=tint)
    k.beam((0, .9, h - .25), (0, -reach, h + .5), .18, mat=mat, tint=tint)
    k.beam((0, 0, h * .62), (0, -reach * .55, h + .1), .11, mat=mat, tint=tint)
    k.pole([(0, -reach + .08, h + .45), (0, -reach + .08, h * .45)], .02, n=3, mat='plain', tint=(.8, .7, .5))
    if load:
        k.crate(0, -reach + .08, h * .45 - .5, .55, 20)


def gantry(k, w=2.0, d=2.4, h=3.0, tint=(.95, .70, .22), hang=OLIVE):
    """Steel bridge crane over a yard."""
    for x in (-w / 2, w / 2):
        for y in (-d / 2, d / 2):
            k.beam((x, y, 0), (x, y, h), .16, mat='plain', tint=tint, ends=False)
        k.beam((x, -d / 2 - .2, h + .05), (x, d / 2 + .2, h + .05), .18, mat='plain', tint=tint)
    k.beam((-w / 2 - .2, 0, h + .25), (w / 2 + .2, 0, h + .25), .26, mat='plain', tint=tint)
    k.pole([(0, 0, h + .2), (0, 0, h * .5)], .03, n=4, mat='iron')
    k.box(-.4, .4, -.5, .5, h * .5 - .45, h * .5, 'plain', bevel=.08, tint=hang)


# ---- ships and the shore
def boat(k, L=2.6, w=.8, tint=W, sail=False, own=1):
    """Open boat along y, bow towards -Y."""
    P = [(-L / 2, .06, .55), (-L * .28, w * .38, .38), (0, w / 2, .34), (L * .3, w * .42, .38), (L / 2, w * .26, .5)]
    for q in (1, -1):
        for (a, wa, za), (b, wb, zb) in zip(P, P[1:]):
            F = [(q * wa * .35, a, 0), (q * wb * .35, b, 0), (q * wb, b, zb), (q * wa, a, za)]
            k.poly(F if q > 0 else F[::-1], 'hull', tint)
            F = [(q * (wa - .05), a, za), (q * (wb - .05), b, zb), (q * wb * .3, b, .08), (q * wa * .3, a, .08)]
            k.poly(F if q > 0 else F[::-1], 'hull', tuple(.7 * c for c in tint))
            F = [(q * wa * 1.04, a, za - .02), (q * wb * 1.04, b, zb - .02),
                  (q * wb * 1.04, b, zb + .08), (q * wa * 1.04, a, za + .08)]
            k.poly(F if q > 0 else F[::-1], 'cloth', own=own)
    for (a, wa, _), (b, wb, _) in zip(P, P[1:]):                     # bottom boards
        k.poly([(-wa * .32, a, .085), (wa * .32, a, .085), (wb * .32, b, .085), (-wb * .32, b, .085)], 'planks', (.75, .68, .6))
    a, wa, za = P[-1]
    k.poly([(wa, a, za), (-wa, a, za), (-wa * .35, a, 0), (wa * .35, a, 0)][::-1], 'hull', tint)
    for y in (-L * .12, L * .2):
        k.beam((-w * .42, y, .3), (w * .42, y, .3), .16, .05, 'planks', n=(0, 0, 1))
    if sail:
        k.pole([(0, -L * .1, .1), (0, -L * .1, 2.6)], .05, n=4)
        k.beam((-.75, -L * .1, 2.35), (.75, -L * .1, 2.35), .07)
        k.cloth((-.7, -L * .1 - .05, 2.3), (.7, -L * .1 - .05, 2.3), (.62, -L * .1 - .05, .95),
                (-.62, -L * .1 - .05, .95), 4, -.0, 1, stripes=True, hem=0)


def ribs(k, L=4.0, w=1.3, h=1.1, tint=(1.35, 1.15, .95), n=6, planked=.55):
    """Ship on the slip: keel, frames, and planks up to half their height."""
    k.beam((0, -L / 2 - .3, h * .95), (0, -L / 2 + .4, .12), .16, tint=tint)
    k.beam((0, -L / 2 + .4, .12), (0, L / 2, .12), .18, tint=tint)
    k.beam((0, L / 2, .1), (0, L / 2 + .2, h * 1.05), .16, tint=tint)
    R = []
    for i in range(n):
        t = (i + .5) / n
        f = w / 2 * (sin(pi * (.14 + .72 * t)) ** .7)
        y = -L / 2 + .3 + t * (L - .4)
        R.append((y, f))
        for q in (-1, 1):
            k.pole([(0, y, .15), (q * f * .75, y, .35), (q * f, y, h)], .065, .05, 4, tint=tint)
    for q in (1, -1):
        for (a, fa), (b, fb) in zip(R, R[1:]):
            z = h * planked
            F = [(q * fa * .72, a, .3), (q * fb * .72, b, .3), (q * fb * .96, b, z), (q * fa * .96, a, z)]
            k.poly(F if q > 0 else F[::-1], 'hull')
            k.poly(F[::-1] if q > 0 else F, 'hull', (.7, .65, .6), dens=.5)


def ship(k, L=5.0, w=1.5, h=1.1, tint=(.62, .65, .70), steel=True, guns=1, deck=('planks', (.95, .92, .85))):
    """Steel hull beside a quay, bow towards -Y; the waterline is its foot."""
    P = [(-L / 2, .05, h * 1.25), (-L * .28, w * .36, h * 1.08), (0, w / 2, h), (L * .35, w * .46, h), (L / 2, w * .32, h * 1.05)]
    for q in (1, -1):
        for (a, wa, za), (b, wb, zb) in zip(P, P[1:]):
            F = [(q * wa * .8, a + .25, 0), (q * wb * .8, b, 0), (q * wb, b, zb), (q * wa, a, za)]
            k.poly(F if q > 0 else F[::-1], 'iron' if steel else 'hull', tuple(1.45 * c for c in tint))
            F = [(q * wa * .82, a + .2, .05), (q * wb * .82, b, .05), (q * wb * .89, b, .3), (q * wa * .89, a + .1, .3)]
            k.poly([(x * 1.03, y, z) for x, y, z in (F if q > 0 else F[::-1])], 'cloth', own=1)
    a, wa, za = P[-1]
    k.poly([(-wa * .8, a, 0), (-wa, a, za), (wa, a, za), (wa * .8, a, 0)], 'iron', tint)
    for (a, wa, za), (b, wb, zb) in zip(P, P[1:]):
        k.poly([(-wa, a, za - .06), (wa, a, za - .06), (wb, b, zb - .06), (-wb, b, zb - .06)], *deck)
    k.box(-w * .28, w * .28, -L * .02, L * .2, h - .1, h + .8, 'plain', tint=tint, bevel=.05)
    k.box(-w * .2, w * .2, -L * .0, L * .09, h + .7, h + 1.25, 'plain', tint=tint, bevel=.05)
    k.poly([(-w * .17, -.012, h + .9), (w * .17, -.012, h + .9), (w * .17, -.012, h + 1.12), (-w * .17, -.012, h + 1.12)], 'dark')
    k.lathe([(.2, h + .6), (.18, h + 1.6)], 8, 'plain', 0, L * .16, tint=tint)
    k.lathe([(.21, h + 1.2), (.2, h + 1.42)], 8, 'cloth', 0, L * .16, own=1)
    disc_z = h + 1.58
    k.poly([(.17 * cos(i), L * .16 + .17 * sin(i), disc_z) for i in (0, 1.05, 2.1, 3.14, 4.19, 5.24)], 'dark')
    for i in range(guns):
        with k.at(0, -L * .2 + i * L * .5, h):
            k.prism(ngon(7, .3), -.05, .32, 'plain', bevel=.06, tint=tint)
            k.pole([(0, -.2, .16), (0, -.95, .26)], .05, n=5, mat='iron')
    k.pole([(0, L * .06, h + 1.2), (0, L * .06, h + 2.4)], .035, n=4, mat='iron')


def net(k, w=1.6, h=1.3):
    """Fish and nets drying on a frame."""
    for q in (-1, 1):
        k.pole([(q * w / 2, 0, 0), (q * w / 2, 0, h)], .05, n=4)
    k.pole([(-w / 2 - .15, 0, h - .05), (w / 2 + .15, 0, h - .05)], .04, n=4)
    n = int(w / .26)
    for i in range(n):
        x = -w / 2 + (i + .5) * w / n
        k.lathe([(0, h - .62), (.075, h - .42), (.05, h - .16), (0, h - .1)], 4, 'plain', x, 0, tint=(.80, .80, .76), squash=.5)


def piles(k, pts, z0=-3.5, z1=.5, r=.13, mat='bark', tint=(.9, .82, .72)):
    for x, y in pts:
        k.pole([(x, y, z0), (x + k.rng.uniform(-.03, .03), y, z1)], r, n=6, mat=mat, tint=tint)
        k.poly([(x + r * cos(a), y + r * sin(a), z1 - .01) for a in (0, 1.05, 2.1, 3.14, 4.19, 5.24)], 'planks')


def bollard(k, tint=(.5, .5, .52)):
    k.lathe([(.16, 0), (.11, .12), (.11, .3), (.18, .38), (.1, .45), (0, .46)], 7, 'iron', tint=tint)


def tent(k, w=1.6, d=2.0, h=1.5, own=1, tint=W):
    """Ridge tent, open to -Y."""
    for q in (1, -1):
        F = [(q * w / 2, -d / 2, 0), (q * w / 2, d / 2, 0), (0, d / 2, h), (0, -d / 2, h)]
        k.poly(F if q > 0 else F[::-1], 'cloth', tint, own)
    k.poly([(-w / 2, -d / 2 + .05, 0), (w / 2, -d / 2 + .05, 0), (0, -d / 2 + .05, h - .03)], 'dark')
    k.poly([(w / 2, d / 2, 0), (-w / 2, d / 2, 0), (0, d / 2, h)], 'cloth', tint, own)
    for q in (-1, 1):
        k.poly([(q * w / 2, -d / 2, 0), (q * w * .12, -d / 2 - .02, 0), (0, -d / 2, h)]
               [::(-1 if q > 0 else 1)], 'cloth', (.92, .86, .72))
    k.pole([(0, -d / 2 - .05, 0), (0, -d / 2 - .05, h + .15)], .04, n=4)


def totem(k, h=3.0, own=1):
    """Carved pole with three faces."""
    z = 0
    for i, (r, t) in enumerate(((.30, (1.1, .95, .8)), (.27, (1.4, 1.1, .8)), (.25, (1.0, .85, .7)))):
        q = h / 3.2
        k.lathe([(r, z), (r * 1.12, z + q * .5), (r, z + q * .95)], 8, 'beam', tint=t)
        for e in (-1, 1):
            k.lathe([(0, z + q * .5), (.07, z + q * .62), (0, z + q * .74)], 5, 'plain', e * r * .42, -r * .95, tint=BONE)
        k.beam((-r * .5, -r * 1.02, z + q * .3), (r * .5, -r * 1.02, z + q * .3), .10, .05, 'dark', n=(0, -1, 0))
        k.lathe([(r * 1.04, z + q * .84), (r * 1.04, z + q * .98)], 8, 'cloth', own=own)
        z += q
    for e in (-1, 1):
        k.pole([(e * .15, 0, z - .1), (e * .55, 0, z + .12), (e * .75, 0, z + .5)], .09, .02, 4, 'plain', BONE)


def tusks(k, w=1.5, h=2.4, r=.14):
    """Two tusks crossing over a way in."""
    for q in (-1, 1):
        k.pole([(q * w / 2, 0, 0), (q * w * .62, -.1, h * .42), (q * w * .42, -.12,
               h * .82), (-q * w * .06, -.06, h)], r, .04, 6, 'plain', BONE)


def skull(k, s=1.0):
    """Horned skull, looking at -Y."""
    k.lathe([(.10, 0), (.20, .2), (.16, .36), (0, .42)], 6, 'plain', tint=BONE, squash=.8)
    for q in (-1, 1):
        k.poly([(q * .07 - .04, -.185, .18), (q * .07 + .04, -.185, .18), (q * .07, -.17, .27)], 'dark')
        k.pole([(q * .14, 0, .3), (q * .38, -.02, .36), (q * .46, -.02, .66)], .06, .015, 4, 'plain', (.92, .84, .66))


def solar_panel(k, w=1.0, d=.8, tilt=28):
    with k.at(0, 0, .12, 0, 1, -tilt + 2 * tilt * 0):
        pass
    a = math.radians(tilt)
    h = d * sin(a)
    k.poly([(-w / 2, -d / 2, .08), (w / 2, -d / 2, .08), (w / 2, d / 2, .08 + h), (-w / 2, d / 2, .08 + h)], 'solar')
    k.poly([(w / 2, d / 2 + .01, 0), (-w / 2, d / 2 + .01, 0), (-w / 2, d / 2 + .01, .08 + h), (w / 2, d / 2 + .01, .08 + h)],
           'iron')


def vent(k, s=.5, tint=(.85, .87, .9)):
    """Air plant on a flat roof."""
    k.box(-s, s, -s * .7, s * .7, 0, s * 1.1, 'plain', tint=tint, bevel=.05)
    k.poly([(-s * .75, -s * .72, .1), (s * .75, -s * .72, .1), (s * .75, -s * .72, s * .8), (-s * .75, -s * .72, s * .8)], 'dark')
    k.lathe([(s * .45, s * 1.1), (s * .45, s * 1.25)], 8, 'iron', smooth=False)
    disc(k, s * .44, s * 1.25, 'dark', n=8)


def car(k, tint=(.85, .85, .85), own=0):
    for q in (-1, 1):
        for y in (-.5, .5):
            k.put(tyre, q * .36, y, .19, rot=90 * q, r=.19)
    k.box(-.4, .4, -.85, .85, .2, .52, 'plain', bevel=.08, tint=tint, own=own)
    k.prism([(-.36, -.35), (.36, -.35), (.36, .6), (-.36, .6)], .5, .82, 'glass',
            top='plain', batter=.09, tint=(.8, .9, 1), ttint=tint, town=own)


def crystal(k, h=1.4, r=.25, lit='glow'):
    k.lathe([(0, 0), (r, h * .35), (0, h)], 6, lit, smooth=False)


def drone(k, tint=(.9, .95, 1)):
    """Small hovering machine."""
    k.lathe([(0, -.12), (.22, 0), (0, .14)], 8, 'panel', tint=tint)
    for i in range(4):
        a = pi / 4 + i * pi / 2
        k.beam((0, 0, .02), (.42 * cos(a), .42 * sin(a), .05), .05, mat='iron', ends=False)
        k.poly([(.42 * cos(a) + .15 * cos(t), .42 * sin(a) + .15 * sin(t), .09)
               for t in (0, 1.05, 2.1, 3.14, 4.19, 5.24)], 'glow')


def walker(k, tint=(.82, .88, .94)):
    """Machine on two legs."""
    for q in (-1, 1):
        k.pole([(q * .45, -.1, .1), (q * .5, .25, .85), (q * .32, 0, 1.5)], .13, .11, 5, 'panel', tint)
        k.box(q * .45 - .2, q * .45 + .2, -.45, .2, 0, .16, 'iron', bevel=.04)
        k.pole([(q * .62, .1, 1.85), (q * .62, -.95, 1.8)], .11, n=6, mat='iron', tint=(1.2, 1.2, 1.3))
    k.box(-.45, .45, -.55, .5, 1.4, 2.15, 'panel', bevel=.14, tint=tint)
    k.poly([(-.3, -.56, 1.72), (.3, -.56, 1.72), (.28, -.54, 1.95), (-.28, -.54, 1.95)], 'glow')
    k.box(-.3, .3, -.1, .35, 2.12, 2.22, 'cloth', own=1)


def hover_tank(k, tint=(.82, .88, .94)):
    k.prism([(-.8, -1.3), (.8, -1.3), (.95, 1.2), (-.95, 1.2)], .2, .75, 'panel', bevel=.2, tint=tint)
    k.prism([(-.72, -1.2), (.72, -1.2), (.85, 1.1), (-.85, 1.1)], .06, .22, 'glow')
    k.prism(ngon(7, .5, 0, .2), .74, 1.15, 'panel', bevel=.14, tint=tuple(.92 * c for c in tint))
    k.pole([(0, -.2, .98), (0, -1.7, 1.0)], .09, .06, 6, 'iron')
    k.poly([(-.22, .05, 1.16), (.22, .05, 1.16), (.22, .45, 1.16), (-.22, .45, 1.16)], 'cloth', own=1)


def flyer(k, tint=(.86, .91, .96)):
    """Future aircraft, nose towards -Y."""
    P = [(0, -2.1), (.5, -.6), (2.0, 1.1), (1.7, 1.4), (.5, 1.0), (0, 1.3)]
    for q in (1, -1):
        for (a, b), (c, d) in zip(P, P[1:]):
            F = [(0, -.2, 1.35), (q * a, b, .85), (q * c, d, .85)]
            k.poly(F if q > 0 else F[::-1], 'panel', tint)
            F = [(0, .0, .55), (q * c, d, .85), (q * a, b, .85)]
            k.poly(F if q > 0 else F[::-1], 'panel', tuple(.7 * t for t in tint), dens=.5)
        F = [(q * 1.2, .62, .98), (q * 1.85, 1.12, .90), (q * 1.62, 1.34, .90), (q * 1.0, 1.1, .99)]
        k.poly(F if q > 0 else F[::-1], 'cloth', own=1)
        k.beam((q * .4, .4, 0), (q * .3, .4, .8), .08, mat='iron', ends=False)
    k.lathe([(.22, 1.15), (.15, 1.42), (0, 1.5)], 6, 'glow', 0, -.75, squash=2)
    k.beam((0, -1.1, 0), (0, -1.0, .8), .07, mat='iron', ends=False)


def yard(k, x0, x1, y0, y1, mat='dirt', tint=W, z=.04):
    """Trodden ground with a wandering edge, or paving that ends in broken slabs with grass between them."""
    cx, cy, w, d = (x0 + x1) / 2, (y0 + y1) / 2, (x1 - x0) / 2, (y1 - y0) / 2
    if mat == 'dirt':
        P = []
        for i in range(20):
            a = 2 * pi * (i + .5) / 20
            r = (abs(cos(a)) ** 4.5 + abs(sin(a)) ** 4.5) ** (-1 / 4.5) * k.rng.uniform(.86, 1)
            P.append((cx + w * r * cos(a), cy + d * r * sin(a), z))
        k.poly(P, mat, tint, dens=.6)
        for x, y, _ in P[::2]:
            tuft(k, x * .98, y * .98, k.rng.uniform(.10, .17))
        return
    rim, ch = .55, k.chart(.6)

    def flat(P, tint):
        k.face([(cx + x, cy + y, z) for x, y in P], P, mat, ch, tint)
    flat([(rim - w, rim - d), (w - rim, rim - d), (w - rim, d - rim), (rim - w, d - rim)], tint)
    for side in range(4):
        a, b = (w, d) if side % 2 == 0 else (d, w)                  # half the side's length, and how far away it is
        c, s = ((1, 0), (0, 1), (-1, 0), (0, -1))[side]
        n = max(2, round(2 * a / .75))
        cuts = [-a] + [-a + 2 * a * (i + k.rng.uniform(-.22, .22)) / n for i in range(1, n)] + [a - rim]
        for i, (p, q) in enumerate(zip(cuts, cuts[1:])):
            out = b - k.rng.choice((0, .06, .12, .2, .38))
            F = [(p + k.rng.uniform(0, .05), -out), (q - k.rng.uniform(0, .05), -out - k.rng.uniform(-.06, 0)), (q, rim - b), (p, rim - b)]
            shade = k.rng.uniform(.88, 1.07)
            flat([(x * c - y * s, x * s + y * c) for x, y in F], tuple(shade * t for t in tint))
            if b - out > .15:
                x, y = (p + q) / 2, .09 - b
                tuft(k, cx + x * c - y * s, cy + x * s + y * c, .13)


def tuft(k, x, y, r=.14, tint=(.92, 1.0, .46)):
    """Blades of grass."""
    for i in range(3):
        a, h = k.rng.uniform(0, 1.5) + i * 2.1, r * k.rng.uniform(1.4, 2.1)
        c, s = cos(a), sin(a)
        foot = [(x + r * .45 * c + .05 * u, y + r * .45 * s + .05 * v, 0) for u, v in ((-1, -.6), (1, -.6), (0, 1))]
        tip = (x + r * 1.1 * c, y + r * 1.1 * s, h)
        for p, q in zip(foot, foot[1:] + foot[:1]):
            k.poly([p, q, tip], 'plain', tint, dens=.6)


def weeds(k, many=9):
    """Grass and loose stones where the walls of a finished design meet the ground."""
    every = np.concatenate([f[0] for f in k.faces])
    lo, hi = every.min(0) + .2, every.max(0) - .2

    def grow(many, least, size):
        """Round walls of this height; says whether there was room for any."""
        feet, grown = [], False
        for points, *_ in k.faces:
            for p, q in zip(points, points[1:] + points[:1]):
                if abs(p[2]) + abs(q[2]) < .02 and math.dist(p, q) > .7 and max(r[2] for r in points) > least:
                    feet.append((p, q))
        for p, q in k.behind.sample(feet, min(many, len(feet))):
            t = k.behind.uniform(.1, .9)
            out = (q[1] - p[1]) / math.dist(p, q), (p[0] - q[0]) / math.dist(p, q)
            x, y = (p[i] + (q[i] - p[i]) * t + out[i] * .07 for i in (0, 1))
            if lo[0] < x < hi[0] and lo[1] < y < hi[1]:
                grown = True
                tuft(k, x, y, k.behind.uniform(*size))
                if k.behind.random() < .4:
                    k.rock(x + out[1] * .25, y - out[0] * .25, k.behind.uniform(.07, .13))
        return grown
    if not grow(many, .25, (.10, .17)) and min(hi[:2] - lo[:2]) > 4:        # it stands on one wide plate: along its rim, then
        lo, hi = lo - .4, hi + .4
        for _ in range(3):
            grow(many, .05, (.07, .13))


def quay(k, mat='planks', tint=W, pile='bark', pier=1.6, wall=None):
    """A dock's ground: quay along the shore, a pier 4 m beyond it, both on piles down to the sea bed."""
    k.box(-3.95, 3.95, -3.0, 2.98, -.35, .28, wall or mat, tint=tint, top=mat, dens=.8)
    k.box(-pier, pier, -7.0, -2.95, .02, .28, mat, tint=tint, dens=.9)
    if wall:
        k.box(-3.9, 3.9, -2.95, 2.9, -3.5, -.3, wall, tint=tint, cap=False, dens=.6)
        for y in (-6.7, -4.9):
            k.box(-pier + .1, pier - .1, y, y + .9, -3.5, .05, wall, tint=tint, cap=False, dens=.7)
    else:
        ends = (-6.86, -5.5, -4.1)
        piles(k, [(a, b) for a in (-pier + .12, pier - .12) for b in ends] + [(a, -2.88)
              for a in (-3.8, -2.6, 2.6, 3.8)], mat=pile, z1=.62)
        for b in ends:
            k.beam((-pier, b, -.6), (pier, b, -.6), .16, mat='beam')


def horns(k, tint=(1.05, 1.0, .90)):
    """Pair of stone horns on a parapet."""
    for q in (-1, 1):
        k.pole([(q * .12, 0, -.05), (q * .24, 0, .30), (q * .50, 0, .62)], .13, .04, 5, 'plain', tint)


def chariot(k):
    """Two-wheeled war cart with the owner's front."""
    for q in (-1, 1):
        k.put(wheel, q * .55, 0, .45, rot=90 * q, r=.45)
    k.box(-.45, .45, -.45, .5, .45, .55, 'planks')
    k.lathe([(.50, .5), (.52, 1.2)], 8, 'cloth', 0, .05, own=1, a0=180, a1=360)
    k.lathe([(.49, 1.2), (.48, .5)], 8, 'planks', 0, .05, a0=180, a1=360)
    k.pole([(0, -.4, .5), (0, -1.7, .85)], .05, n=4)


def ram(k, own=1):
    """Battering ram under a hide roof, its head towards -Y."""
    for q in (-1, 1):
        for y in (-.9, .9):
            k.put(wheel, q * .7, y, .36, rot=90 * q, r=.36, spokes=False)
        k.beam((q * .6, -1.3, .5), (q * .6, 1.3, .5), .16, tint=(1.2, 1.1, .95))
        for y in (-1.1, 1.1):
            k.beam((q * .6, y, .5), (q * .42, y, 1.5), .12, tint=(1.2, 1.1, .95))
        F = [(q * .95, -1.35, 1.1), (q * .95, 1.35, 1.1), (0, 1.3, 1.95), (0, -1.3, 1.95)]
        k.poly(F if q > 0 else F[::-1], 'hide')
        k.poly([(x * .96, y, z - .05) for x, y, z in (F[::-1] if q > 0 else F)], 'hide', (.6, .55, .5), dens=.5)
        k.poly([(q * .96, -1.36, 1.09), (q * .96, 1.36, 1.09), (q * .80, 1.36, 1.26),
               (q * .80, -1.36, 1.26)][::(1 if q > 0 else -1)], 'cloth', own=own)
    k.pole([(0, 1.2, .95), (0, -1.75, .95)], .17, n=7, mat='bark')
    k.pole([(0, -1.55, .95), (0, -2.05, .95)], .23, .12, 7, 'plain', BRONZE)


def eagle(k, h=3.2, w=.62):
    """Standard with a gilded bird."""
    k.pole([(0, 0, 0), (0, 0, h)], .045, n=5)
    k.banner(0, -.06, h - .45, w, .95)
    k.lathe([(0, h), (.10, h + .12), (.08, h + .3), (0, h + .42)], 5, 'plain', tint=GOLD)
    for q in (1, -1):
        F = [(0, -.02, h + .1), (q * .34, -.02, h + .42), (q * .10, -.02, h + .34)]
        k.poly(F if q > 0 else F[::-1], 'plain', GOLD)
        k.poly([(x, .02, z) for x, y, z in (F[::-1] if q > 0 else F)], 'plain', GOLD)


def onion(k, x, y, z, r=.8, h=2.2, mat='slate', n=10, tint=W):
    """Bulbous spire with a gilded ball."""
    k.lathe([(r * .9, z), (r * .95, z + h * .06), (r * 1.12, z + h * .22), (r * .95, z + h * .40),
            (r * .42, z + h * .56), (r * .16, z + h * .72), (.03, z + h)], n, mat, x, y, tint=tint)
    k.lathe([(0, z + h - .05), (.12, z + h + .07), (0, z + h + .2)], 6, 'plain', x, y, tint=GOLD)


def balls(k, n=3):
    """Pile of cannon balls."""
    for row in range(2):
        for i in range(n - row):
            for j in range(n - 1 - row):
                x, y = (i - (n - row - 1) / 2) * .26, (j - (n - row - 2) / 2) * .26
                k.lathe([(.05, row * .19), (.13, row * .19 + .12), (0, row * .19 + .25)], 5, 'iron', x, y, tint=(.85, .85, .9))


def mortar(k, tint=(.95, 1, 1.08)):
    """Short fat siege gun on a sledge."""
    k.box(-.5, .5, -.8, .8, 0, .42, 'planks', bevel=.06, tint=(1.1, .95, .85))
    with k.at(0, .2, .5, 0, 1, 42):
        k.lathe([(.3, -.5), (.38, 0), (.36, .75), (.44, .8), (.44, 1.0), (.28, 1.0)], 9, 'iron', tint=tint, smooth=False)
        disc(k, .3, .96, 'dark')


def sails(k, r=2.3, own=1):
    """Windmill sails, their hub at the origin."""
    k.pole([(0, .5, 0), (0, -.25, 0)], .12, n=6, mat='iron')
    for i in range(4):
        a = pi / 4 * 0 + i * pi / 2 + .35
        c, s = cos(a), sin(a)
        k.beam((0, -.12, 0), (r * c, -.12, r * s), .11, .08, tint=(1.3, 1.15, 1.0))
        P = [(.35 * r * c, .35 * r * s), (r * c, r * s)]
        w = .48
        n = (-s * w, c * w)
        F = [(P[0][0], -.10, P[0][1]), (P[1][0], -.10, P[1][1]), (P[1][0] + \
              n[0], -.06, P[1][1] + n[1]), (P[0][0] + n[0], -.06, P[0][1] + n[1])]
        for o, G, t in ((own, F, W), (own, [(x, y + .03, z) for x, y, z in F[::-1]], W)):
            k.poly(G, 'cloth', t, o)
        for t in (.5, .75, 1.0):
            p = (r * c * t, r * s * t)
            k.beam((p[0], -.13, p[1]), (p[0] + n[0], -.10, p[1] + n[1]), .05, .03, tint=(1.2, 1.1, 1.0), ends=False)


def wagon(k, tint=(.42, .46, .40), wheels=.42):
    """Closed coach with the owner's doors."""
    for q in (-1, 1):
        for y in (-.7, .75):
            k.put(wheel, q * .6, y, wheels, rot=90 * q, r=wheels)
    k.box(-.5, .5, -.85, .9, .55, 1.5, 'plain', bevel=.08, tint=tint)
    for q in (-1, 1):
        with k.at(q * .5, 0, 0, 90 * q):
            k.poly([(-.28, -.02, .62), (.28, -.02, .62), (.28, -.02, 1.1), (-.28, -.02, 1.1)], 'cloth', own=1)
            k.poly([(-.25, -.02, 1.13), (.25, -.02, 1.13), (.25, -.02, 1.4), (-.25, -.02, 1.4)], 'glass')
    k.box(-.45, .45, -1.2, -.8, .6, .95, 'planks', bevel=.04)
