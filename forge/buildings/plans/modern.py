"""The modern age: white render, timber boards, glass, flat roofs with plant and solar panels."""
import math
import props as P
from kit import ngon
from plans import model
from ramparts import AGES as RAMPARTS
from styles import MODERN as S, N, SIDES, hall, vault

cos, sin, pi = math.cos, math.sin, math.pi
WHITE = (1.03, 1.03, 1.02)
WOOD = [('planks', (1.15, 1.0, .85))]
GLASS = [('curtain', (1, 1, 1))]
CONC = ('concrete', (.95, .97, 1.0))
DARK = (.42, .44, .47)
SAND = (.80, .74, .58)
STEEL = (.78, .81, .85)


def fin(k, x, y0, y1, z0, z1, w=.22):
    """Upright slab in the owner's colour."""
    k.box(x - w / 2, x + w / 2, y0, y1, z0, z1, 'cloth', own=1)


def slab(k, x0, x1, y0, y1, z, h=.22, tint=(1.04, 1.04, 1.03), own=False):
    k.box(x0, x1, y0, y1, z, z + h, 'plain', tint=tint, bevel=.03)
    if own:
        k.box(x0 - .02, x1 + .02, y0 - .02, y1 + .02, z + h * .25, z + h * .8, 'cloth', own=1, cap=False)


def shutter(k, x, y, z, w=2.0, h=2.4):
    """Roller door in the owner's colour."""
    k.poly([(x - w / 2, y - .03, z), (x + w / 2, y - .03, z), (x + w / 2, y - .03, z + h),
           (x - w / 2, y - .03, z + h)], 'sheeting', (1, 1, 1), 1)
    k.beam((x - w / 2 - .1, y, z + h + .08), (x + w / 2 + .1, y, z + h + .08), .18, .16, 'plain', DARK, n=N)
    for q in (-1, 1):
        k.beam((x + q * (w / 2 + .06), y, z), (x + q * (w / 2 + .06), y, z + h), .12, .10, 'plain', DARK, n=N)


def panels(k, x, y, z, n=3, rows=1, w=.95):
    for i in range(n):
        for j in range(rows):
            k.put(P.solar_panel, x + i * (w + .08), y + j * 1.0, z, w=w, d=.85)


def palisade(k, pts, h=1.1):
    k.fence(pts, h, 1.1, 'steel')


@model('town-centre-modern')
def town_centre(k):
    # a glass tower over a civic hall, with a round council chamber and a plaza
    P.yard(k, -4.9, 4.9, -4.9, 0, 'paving', (1.0, 1.02, 1.06))
    hall(k, S, -4.7, 4.7, -.4, 4.6, (2.8,), roof='flat', front=(' ',),
         right=('w w w',), left=('w w w',), walls=[('ashlar', (1.12, 1.10, 1.06))])
    for x in (-3.4, 3.4):
        k.poly([(x - 1.1, -.43, .35), (x + 1.1, -.43, .35), (x + 1.1, -.43, 2.4), (x - 1.1, -.43, 2.4)], 'curtain')
        k.beam((x - 1.2, -.4, 2.48), (x + 1.2, -.4, 2.48), .14, .35, 'plain', DARK, n=N)
    k.box(-1.75, 1.75, -1.3, 2.2, 0, 10.4, 'curtain', cap=False)
    for x in (-1.75, 1.75):
        fin(k, x, -1.42, 2.3, 0, 11.0, .26)
    for z in (3.0, 5.0, 7.0, 9.0):
        k.box(-1.80, 1.80, -1.35, 2.25, z, z + .14, 'plain', tint=(1.04, 1.04, 1.03), cap=False)
    k.box(-1.9, 1.9, -1.45, 2.35, 10.35, 10.6, 'plain', tint=(1.04, 1.04, 1.03), bevel=.04)
    k.box(-.9, .9, -.5, 1.3, 10.55, 11.3, 'plain', tint=(.8, .82, .85), bevel=.06)
    k.put(P.dish, 1.25, 1.7, 10.6, r=.5)
    with k.at(0, -1.3, 0):
        k.poly([(-.9, -.03, .1), (.9, -.03, .1), (.9, -.03, 2.4), (-.9, -.03, 2.4)], 'glass', (1.2, 1.25, 1.3))
        slab(k, -1.6, 1.6, -1.3, .1, 2.55, .22, own=True)
        for q in (-1, 1):
            k.pole([(q * 1.35, -1.1, 0), (q * 1.35, -1.1, 2.55)], .07, n=6, mat='steel')
    k.lathe([(1.6, 2.8), (1.72, 3.9), (1.6, 4.0)], 14, 'panel', -3.1, 2.1, smooth=False)
    k.lathe([(1.68, 3.2), (1.71, 3.6)], 14, 'glass', -3.1, 2.1, smooth=False)
    k.lathe([(1.62, 3.95), (1.2, 4.6), (0, 4.95)], 14, 'sheeting', -3.1, 2.1, tint=(.60, .70, .72))
    panels(k, 2.5, 1.0, 2.85, 2, 3)
    k.put(P.vent, 3.9, .6, 2.85, scale=.7)
    k.lathe([(1.05, .05), (1.05, .4), (.9, .42), (.9, .3)], 12, 'paving', -2.9, -2.8, smooth=False)
    k.poly([(x, y, .34) for x, y in ngon(12, .9, -2.9, -2.8)], 'plain', (.42, .66, .74))
    for i, h in enumerate((1.6, 1.1, .8)):
        k.pole([(-3.1 + i * .3, -2.8, .3), (-3.1 + i * .3, -2.8, .3 + h)], .05, n=5, mat='plain', tint=(1.1, 1.15, 1.2))
    k.put(P.car, 2.9, -3.6, .04, rot=78, scale=1.2)
    k.put(P.car, 2.8, -2.4, .04, rot=-96, scale=1.2, own=1)
    for x, y in ((-4.4, -4.3), (-1.6, -4.2), (4.5, -4.4), (4.4, -1.5)):
        k.put(P.tree, x, y, .04, h=2.3, r=.65)
    k.put(P.lamp, .6, -4.2, .04, h=2.5, light='plain')
    k.put(P.hedge, -3.4, -4.5, .04, x=1.6, h=.45)


@model('settlement-modern')
def settlement(k):
    # community house with a pitched solar roof, a round tank, playground colours
    P.yard(k, -4.8, 4.8, -4.8, 0, 'paving', (1.0, 1.0, .98))
    with k.at(0, -0.75, 0):
        hall(k, S, -2.3, 2.3, -.8, 2.6, (2.6, 2.0), roof='x', rise=1.6, front=(' ', 'w w w'),
             right=('w w', 'w w'), left=('w w', 'w w'), walls=[WOOD[0], ('render', WHITE)])
        k.chimney(1.75, .9, 4.8, 5.9, .45, .45, 'plain', 0, WHITE)
        with k.at(0, -.8, 0):
            k.poly([(-2.0, -.03, .3), (-.8, -.03, .3), (-.8, -.03, 2.2), (-2.0, -.03, 2.2)], 'curtain')
            k.poly([(.8, -.03, .3), (2.0, -.03, .3), (2.0, -.03, 2.2), (.8, -.03, 2.2)], 'curtain')
            k.door(0, -.02, .1, 1.05, 2.0, 'plain', DARK, 'paintwood', own=1)
            slab(k, -2.4, 2.4, -1.0, .1, 2.5, .18, own=True)
        for i in range(4):                                                    # panels on the roof slope
            x = -1.9 + i * .98
            k.poly([(x, -.62, 4.95), (x + .9, -.62, 4.95), (x + .9, .45, 5.82), (x, .45, 5.82)], 'solar')
    hall(k, S, -4.7, -2.5, .6, 4.2, (2.5,), roof='flat', front=(' ',), left=('w w',))
    shutter(k, -3.6, .6, .05, 1.6, 2.0)
    panels(k, -4.1, 1.9, 2.6, 1, 2, 1.2)
    hall(k, S, 2.6, 4.7, 1.0, 4.0, (2.4,), roof='shed', rise=.8, front=('wd',), right=('w w',), walls=WOOD)
    k.put(P.car, -3.5, -1.6, .04, rot=20, scale=1.2)
    k.put(P.car, -2.2, -3.2, .04, rot=70, scale=1.2, tint=(.92, .80, .50))
    for q in (-1, 1):                                                     # swing
        k.pole([(3.0 + q * .8, -3.0, 0), (3.0 + q * .7, -2.7, 1.7)], .05, n=4, mat='plain', tint=(.95, .70, .25))
        k.pole([(3.0 + q * .8, -2.4, 0), (3.0 + q * .7, -2.7, 1.7)], .05, n=4, mat='plain', tint=(.95, .70, .25))
    k.beam((2.2, -2.7, 1.7), (3.8, -2.7, 1.7), .08, mat='plain', tint=(.95, .70, .25))
    for x in (2.8, 3.3):
        k.beam((x - .12, -2.8, .45), (x + .12, -2.8, .45), .2, .05, 'cloth', own=1, n=(0, 0, 1))
        for e in (-.11, .11):
            k.pole([(x + e, -2.75, .45), (x + e, -2.7, 1.7)], .012, n=3, mat='steel')
    for x, y, h in ((-4.3, -4.2, 2.5), (4.3, -4.2, 2.6), (1.0, -4.1, 2.2), (4.4, .2, 2.4)):
        k.put(P.tree, x, y, .04, h=h, r=.7)
    k.put(P.hedge, -1.0, -4.5, .04, x=2.0, h=.45)
    k.put(P.lamp, .3, -3.0, .04, h=2.4, light='plain')
    k.put(P.tree, -1.0, 4.2, h=3.2, r=.95)


@model('house-modern', turns=True)
def house(k):
    k.box(-1.85, 1.85, -1.75, 1.8, 0, .14, 'paving', tint=(1.0, 1.02, 1.06), bevel=.03)
    a, b = (-1.7, 1.0, -1.1, 1.65), (-.9, 1.75, -1.45, 1.2)
    k.box(*a, .1, 2.4, 'planks', cap=False, tint=(1.15, 1.0, .85))
    k.box(*b, 2.35, 4.45, 'render', cap=False, tint=WHITE)
    k.parapet(-.94, 1.79, -1.49, 1.24, 4.45, .16, .12, 'plain', (1.05, 1.05, 1.04), 'gravel')
    k.parapet(-1.74, -.9, -1.14, 1.69, 2.4, .16, .12, 'plain', (1.05, 1.05, 1.04), 'gravel')
    k.poly([(-.95, 1.1, 2.42), (1.02, 1.1, 2.42), (1.02, 1.68, 2.42), (-.95, 1.68, 2.42)], 'gravel')
    k.beam((1.6, -1.3, .1), (1.6, -1.3, 2.4), .14, mat='steel', ends=False)
    k.beam((1.6, 1.05, .1), (1.6, 1.05, 2.4), .14, mat='steel', ends=False)
    with k.side(a, 'front'):
        k.poly([(-1.2, -.02, .2), (-.2, -.02, .2), (-.2, -.02, 2.1), (-1.2, -.02, 2.1)], 'curtain')
        k.door(.45, 0, .14, .9, 1.95, 'plain', DARK, 'paintwood', own=1)
    with k.side(b, 'front'):
        k.poly([(-1.05, -.03, 2.7), (.65, -.03, 2.7), (.65, -.03, 4.1), (-1.05, -.03, 4.1)], 'curtain')
        k.beam((-1.15, 0, 2.62), (.75, 0, 2.62), .12, .28, 'plain', DARK, n=N)
        k.beam((-1.15, 0, 4.16), (.75, 0, 4.16), .12, .28, 'plain', DARK, n=N)
        k.poly([(.78, -.03, 2.45), (1.28, -.03, 2.45), (1.28, -.03, 4.4), (.78, -.03, 4.4)], 'cloth', own=1)
    for s in ('right', 'back', 'left'):
        with k.side(b, s):
            k.window(-.5, 0, 2.95, .95, .95, 'plain', DARK, glass='curtain')
            k.poly([(.55, -.03, 2.45), (.95, -.03, 2.45), (.95, -.03, 4.4), (.55, -.03, 4.4)], 'cloth', own=1)
        with k.side(a, s):
            k.window(.3, 0, .8, 1.1, .8, 'plain', DARK, glass='curtain')
    for i in range(2):                                                   # solar panels
        x = -.65 + i * .74
        k.poly([(x, -1.15, 4.56), (x + .68, -1.15, 4.56), (x + .68, -.15, 5.0), (x, -.15, 5.0)], 'solar')
        k.poly([(x + .68, -.13, 4.5), (x, -.13, 4.5), (x, -.13, 5.0), (x + .68, -.13, 5.0)], 'steel')
    k.box(.45, .95, .12, .62, 4.45, 4.85, 'steel', tint=(1.5, 1.5, 1.5), bevel=.04)
    k.pot(-1.45, -1.5, .14, .2, (.5, .5, .52))
    k.bush(1.2, -.6, .1, .3, .5)
    k.bush(1.5, .2, .1, .25, .45)
    k.bush(-1.3, -.4, 2.45, .22, .3)


@model('barracks-modern')
def barracks(k):
    # L-shaped quarters, climbing wall, armoured car, flagged gate
    P.yard(k, -3.9, 3.9, -3.9, 1, 'tarmac', (1.15, 1.15, 1.12))
    hall(k, S, -3.8, 3.8, 1.2, 3.8, (2.4, 2.2), roof='flat', front=('w w w w w', 'w w w w w'),
         right=('w w', 'w w'), left=('w w', 'w w'), walls=[CONC, ('render', WHITE)])
    hall(k, S, -3.8, -1.7, -2.4, 1.3, (2.6,), roof='flat', front=(' o',), right=('w w w',), left=('w w w',), walls=[CONC])
    k.box(-.9, .9, .9, 3.2, 0, 5.9, 'render', tint=WHITE, cap=False)
    k.box(-1.0, 1.0, .8, 3.3, 5.8, 6.05, 'plain', tint=(1.04, 1.04, 1.03), bevel=.03)
    k.poly([(-.5, .87, .1), (.5, .87, .1), (.5, .87, 5.4), (-.5, .87, 5.4)], 'curtain')
    for q in (-1, 1):
        fin(k, q * .78, .78, .95, 0, 5.8, .2)
    k.put(P.mast, 0, 2.4, 6.0, h=1.8, w=.22)
    for x in (-3.0, 1.4, 2.8):
        k.put(P.vent, x, 2.7, 4.7, scale=.6)
    panels(k, 1.6, 1.9, 4.7, 1, 1)
    k.put(P.truck, 2.3, -1.2, .04, rot=-25, scale=1.15, tint=SAND, cover=(.78, .72, .56))
    k.box(.1, 1.5, -2.9, -2.55, 0, 1.9, 'planks', tint=(1.1, 1, .85))              # assault wall
    for i in range(3):
        k.beam((.4 + i * .4, -2.92, .1), (.4 + i * .4, -2.92, 1.85), .04, .03, 'plain', (.85, .8, .6), n=N)
    k.put(P.target, 3.1, -3.2, .04, rot=20, scale=.9, straw=False)
    k.put(P.dummy, -.7, -1.4, .04)
    palisade(k, [(-3.85, -2.6), (-3.85, -3.85), (-1.1, -3.85)])
    palisade(k, [(.9, -3.85), (3.85, -3.85), (3.85, 1.1)])
    k.box(-1.5, -.9, -3.9, -3.3, 0, 2.0, 'render', tint=WHITE, cap=False)
    k.box(-1.6, -.8, -4.0, -3.2, 1.95, 2.15, 'cloth', own=1)
    k.poly([(-1.38, -3.92, 1.0), (-1.02, -3.92, 1.0), (-1.02, -3.92, 1.7), (-1.38, -3.92, 1.7)], 'glass')
    for i in range(4):
        k.beam((-.8 + i * .42, -3.6, .95), (-.38 + i * .42, -3.6, .95), .1, mat='cloth' if i % 2 else 'plain', own=i % 2)
    P.sandbags(k, [(1.6, -3.2), (2.5, -3.5)], 2)


@model('granary-modern')
def granary(k):
    # bright steel silos with a catwalk, weighbridge and office
    P.yard(k, -2.9, 2.9, -2.9, 2.8, 'concrete', (.98, .98, .97))
    for x, y, h in ((-1.8, 1.6, 4.4), (.1, 1.6, 4.4), (2.0, 1.6, 4.4)):
        k.lathe([(.9, 0), (.9, h)], 14, 'sheeting', x, y, tint=(1.05, 1.07, 1.08))
        k.lathe([(.96, h - .05), (.94, h + .08), (.18, h + .7), (.18, h + .85),
                (0, h + .9)], 14, 'sheeting', x, y, tint=(.86, .90, .92))
        k.lathe([(.915, h * .70), (.915, h * .86)], 14, 'cloth', x, y, own=1)
    k.beam((-1.8, 1.3, 5.55), (2.0, 1.3, 5.55), .3, mat='plain', tint=(.95, .70, .25))
    k.box(-1.05, -.65, .5, .9, 0, 6.0, 'plain', tint=(.95, .70, .25), cap=True)
    k.beam((-.85, .7, 5.9), (.1, 1.5, 5.5), .18, mat='plain', tint=(.95, .70, .25))
    hall(k, S, .7, 2.8, -1.1, .4, (2.2,), roof='flat', front=('ow',), right=('w',))
    panels(k, 1.25, -.4, 2.3, 2, 1, .8)
    k.put(P.truck, -1.6, -1.3, .04, rot=80, scale=1.0, tint=(.92, .92, .92), cover=(.98, .86, .55))
    k.put(P.car, 1.7, -2.2, .04, rot=85, scale=1.1, own=1)
    for x, y in ((-2.5, -2.4), (-2.0, -2.5)):
        k.sack(x, y, .04, .26, (1, .98, .9))
    k.put(P.lamp, .2, -2.6, .04, h=2.3, light='plain')


@model('market-modern')
def market(k):
    # supermarket under a curved roof, striped awnings, trolleys of fruit
    P.yard(k, -2.9, 2.9, -2.9, 2.8, 'paving', (1.0, 1.0, 1.0))
    k.box(-2.7, 2.7, .1, 2.7, 0, 2.6, 'render', tint=WHITE, cap=False)
    k.poly([(-2.4, .07, .2), (2.4, .07, .2), (2.4, .07, 2.2), (-2.4, .07, 2.2)], 'curtain')
    with k.at(0, 1.35, 0):
        vault(k, 5.6, 3.3, 2.55, 1.15, 'sheeting', (.92, .95, .98), ('render', WHITE), 8)
    k.box(-1.5, 1.5, -.35, -.15, 2.45, 3.7, 'cloth', own=1)
    for i, c in enumerate(((.95, .36, .2), (1, .78, .3), (.5, .66, .28))):
        k.poly([(-.85 + i * .85 + .30 * cos(j * pi / 5), -.37, 3.07 + .30 * sin(j * pi / 5)) for j in range(10)], 'plain', c)
        k.beam((-.85 + i * .85, -.36, 3.34), (-.78 + i * .85, -.36, 3.5), .07, .02, 'plain', (.4, .5, .25), n=N)
    for q in (-1, 1):
        k.beam((q * 1.4, -.25, 0), (q * 1.4, -.25, 2.5), .1, mat='steel', ends=False)
    for x in (-1.95, 1.95):
        k.put(P.stall, x, -1.35, .04, w=1.5, d=1.1, h=1.8, posts='steel')
    k.put(P.car, -.3, -2.3, .04, rot=80, scale=1.15, tint=(.95, .82, .45))
    k.put(P.truck, 1.6, -2.35, .04, rot=88, scale=.75, tint=(.95, .95, .95), cover=(1.0, .98, .95))
    k.put(P.tree, -2.6, -2.6, .04, h=1.9, r=.5)
    k.put(P.vent, 2.2, 2.3, 3.0, scale=.5)


@model('archery-range-modern')
def archery_range(k):
    # shooting centre: covered stands, steel targets on rails, ballistic wall
    P.yard(k, -3.8, 3.8, -3.8, 3.2, 'concrete', (.92, .95, .90))
    k.box(-1.4, 3.8, 3.2, 3.7, 0, 2.9, 'concrete', tint=CONC[1], bevel=.05)
    k.box(-1.45, 3.85, 3.15, 3.75, 2.2, 2.5, 'cloth', own=1, cap=False)
    for x in (-.4, 1.25, 2.9):
        k.put(P.target, x, 2.2, 0, scale=1.3, straw=False)
        k.box(x - .09, x + .09, -1.4, 1.7, .04, .12, 'steel')
    for x in (-1.25, .42, 2.08, 3.75):
        k.box(x - .07, x + .07, -2.2, -.6, 0, 1.7, 'render', tint=WHITE)
    k.slope((-1.5, -2.6, 2.0), (4.0, -2.6, 2.0), (4.0, -.8, 2.45),
            (-1.5, -.8, 2.45), 'sheeting', 1, .05, .1, 0, 3, 0, (.85, .88, .92))
    for x in (-1.3, 1.25, 3.8):
        k.beam((x, -2.4, 0), (x, -2.4, 2.0), .1, mat='steel', ends=False)
    k.box(-1.35, 3.8, -2.35, -2.1, 0, .85, 'paintwood', own=1)
    hall(k, S, -3.8, -1.7, -3.0, 3.7, (2.7,), roof='flat', front=('o',), right=('w w w',), left=('w w w',))
    panels(k, -3.2, -1.9, 2.8, 1, 3, 1.2)
    k.put(P.vent, -2.7, 2.4, 2.8, scale=.7)
    k.put(P.rack, .4, -3.1, 0, w=1.3, shields=0)
    k.crate(2.4, -3.2, 0, .6, 10, None, SAND)


@model('stable-modern')
def stable(k):
    # riding club: timber stalls below a long skylit roof, white rails
    P.yard(k, -3.8, 3.8, -3.8, 1.2, 'dirt', (1.05, 1.0, .92))
    hall(k, S, -3.8, 3.8, 1.1, 3.8, (2.6,), roof='x', rise=1.5, front=('DDDDD',), right=('w w',), left=('w w',), walls=WOOD)
    for i, t in enumerate(((.52, .34, .22), (.80, .74, .66), (.36, .25, .18), (.62, .42, .26))):
        x = -3.04 + i * 1.52 + (1.52 if i > 1 else 0)
        k.box(x - .5, x + .5, 1.0, 1.1, 0, 1.0, 'paintwood', own=1)
        k.put(P.horse_head, x, 1.15, 0, tint=t)
    for i in range(5):
        x = -3.2 + i * 1.4
        k.poly([(x, 1.55, 3.22), (x + .9, 1.55, 3.22), (x + .9, 2.2, 3.92), (x, 2.2, 3.92)], 'curtain')
    hall(k, S, 1.5, 3.8, .3, 2.2, (2.5, 1.7), roof='flat', front=('wo', 'ww'), right=('w', 'w'))
    white = (1.0, 1.0, 1.0)
    for a, b in (((-3.8, .6), (-3.8, -3.8)), ((-3.8, -3.8), (1.2, -3.8)), ((3.8, -1.6), (3.8, .2))):
        L = math.dist(a, b)
        n = round(L / 1.2)
        for i in range(n + 1):
            x, y = a[0] + (b[0] - a[0]) * i / n, a[1] + (b[1] - a[1]) * i / n
            k.beam((x, y, 0), (x, y, 1.0), .1, mat='plain', tint=white)
        for z in (.45, .85):
            k.beam((*a, z), (*b, z), .08, mat='plain', tint=white)
    for x in (-1.6, .2):                                                 # jump
        k.box(x - .12, x + .12, -2.2, -1.9, 0, 1.2, 'plain', tint=white)
    for i in range(3):
        for j in range(4):
            k.beam((-1.5 + j * .42, -2.05, .35 + i * .3), (-1.08 + j * .42, -2.05, .35 + i * .3), .09,
                   mat='cloth' if j % 2 else 'plain', own=j % 2, ends=False)
    k.put(P.horse, -.4, -.6, 0, rot=25, scale=1.2)
    k.put(P.horse, -2.8, -2.4, 0, rot=-30, scale=1.15, tint=(.80, .74, .66))
    k.put(P.bales, 2.2, -1.2, 0, rot=70)
    k.put(P.truck, 2.6, -2.9, 0, rot=80, scale=.95, tint=(.92, .92, .92), cover=(.95, .95, .95))
    k.put(P.trough, -3.2, .3, 0)


@model('siege-workshop-modern')
def siege_workshop(k):
    # missile works: high assembly hall, launcher on the apron, one rocket upright
    P.yard(k, -3.9, 3.9, -3.9, 1, 'concrete', (.92, .93, .94))
    hall(k, S, -3.8, 1.0, -.2, 3.8, (4.2,), roof='flat', front=(' ',), left=('w w',), walls=[('sheeting', (.92, .95, .98))])
    shutter(k, -1.4, -.2, .05, 3.0, 3.2)
    hall(k, S, 1.0, 3.8, .8, 3.8, (2.4, 2.0), roof='flat', front=('w o', 'w w'), right=('w w', 'w w'))
    fin(k, 1.0, -.3, .6, 0, 4.9, .24)
    for x in (-3.0, -1.4, .2):
        k.put(P.vent, x, 2.4, 4.3, scale=.75)
    panels(k, 1.8, 2.1, 4.5, 2, 1)
    k.put(P.launcher, -1.9, -2.3, .04, rot=12, tint=SAND)
    k.lathe([(.75, 0), (.75, .25), (.6, .25)], 10, 'concrete', 2.4, -1.3, smooth=False)
    k.poly([(x, y, .25) for x, y in ngon(10, .65, 2.4, -1.3)], 'steel')
    k.put(P.missile, 2.4, -1.3, .2, h=4.0, r=.3)
    k.put(P.mast, 3.35, -1.0, 0, h=3.8, w=.28, tint=(1.3, 1.0, .6))
    k.crate(.6, -3.2, .04, .7, 10, None, SAND)
    k.crate(1.4, -3.35, .04, .6, -12, None, SAND)
    k.put(P.tankful, 3.3, -3.1, .04, r=.42, h=1.2, lying=True, rot=90)


@model('tower-modern')
def tower(k):
    k.box(-1.75, 1.75, -1.75, 1.75, 0, .3, 'concrete', tint=CONC[1], bevel=.06)
    k.prism(ngon(6, 1.05, 0, 0, pi / 6), .2, 6.2, 'concrete', tint=CONC[1], batter=.18, cap=False)
    for i in range(3):
        with k.at(rot=i * 120):
            k.poly([(-.16, -.98, .3), (.16, -.98, .3), (.16, -.78, 6.0), (-.16, -.78, 6.0)], 'curtain')
            P0 = [(1.62, .25), (1.05, 2.6), (.85, 6.1)]
            with k.at(rot=60):
                for (a, b), (c, d) in zip(P0, P0[1:]):
                    k.poly([(-.14, -a, b), (.14, -a, b), (.14, -c, d), (-.14, -c, d)], 'cloth', own=1)
                    k.poly([(.14, -a, b), (.14, -.5, b), (.14, -.5, d), (.14, -c, d)], 'concrete', (.85, .87, .9))
                    k.poly([(-.14, -.5, b), (-.14, -a, b), (-.14, -c, d), (-.14, -.5, d)], 'concrete', (.85, .87, .9))
    k.prism(ngon(8, 1.15, 0, 0, pi / 8), 6.0, 6.5, 'plain', tint=(1.02, 1.02, 1.02), batter=-.55, cap='ledge')
    k.prism(ngon(8, 1.65, 0, 0, pi / 8), 6.45, 7.6, 'curtain', batter=-.16, cap=False)
    k.prism(ngon(8, 1.92, 0, 0, pi / 8), 7.55, 7.85, 'plain', tint=(1.02, 1.02, 1.02), bevel=.08)
    k.prism(ngon(8, 1.935, 0, 0, pi / 8), 7.6, 7.76, 'cloth', own=1, cap=False)
    k.lathe([(.7, 7.8), (.7, 8.2), (.4, 8.5), (0, 8.6)], 10, 'panel', smooth=False)
    k.put(P.dish, .95, -.4, 7.8, r=.36, h=.3)
    k.put(P.dish, -.95, .2, 7.8, r=.3, h=.25)
    for q in (-1, 1):
        k.pole([(q * 1.2, .9, 7.8), (q * 1.2, .9, 8.5)], .03, n=3, mat='steel')
    with k.at(0, -1.0, 0):
        k.box(-.55, .55, -.55, .1, .2, 2.2, 'plain', tint=(1.02, 1.02, 1.02), bevel=.05)
        k.door(0, -.55, .28, .7, 1.6, 'plain', DARK, 'paintwood', own=1)
    k.crate(1.35, -1.35, .3, .42, 12, None, SAND)


@model('wall-and-gate-modern', turns=True)
def gate(k):
    RAMPARTS['modern'].gate(k)


@model('fortress-modern')
def fortress(k):
    # hardened base: silo hatches, radar dome, gun turrets, angled concrete
    A = [(-5.9, -4.6), (-4.6, -5.9), (4.6, -5.9), (5.9, -4.6), (5.9, 4.6), (4.6, 5.9), (-4.6, 5.9), (-5.9, 4.6)]
    k.prism(A, 0, 2.0, 'concrete', top='concrete', batter=.7, bevel=.1, tint=CONC[1], ttint=(.88, .90, .90))
    k.prism([(x * .975, y * .975) for x, y in A], .75, 1.05, 'cloth', own=1, batter=.105, cap=False)
    for x, y in ((-4.2, -4.2), (4.2, -4.2), (-4.2, 4.2), (4.2, 4.2)):
        k.prism(ngon(8, 1.15, x, y, pi / 8), 1.95, 2.6, 'concrete', tint=CONC[1], batter=.12, bevel=.06)
        k.prism(ngon(6, .8, x, y), 2.55, 3.3, 'plain', tint=SAND, batter=.14, bevel=.1)
        k.prism(ngon(6, .81, x, y), 2.62, 2.85, 'cloth', own=1, batter=.04, cap=False)
        for e in (-.2, .2):
            k.pole([(x + e, y - .4, 2.98), (x + e, y - 2.0, 3.25)], .08, n=6, mat='steel')
    k.box(-1.7, 1.7, -5.85, -4.4, 0, 3.0, 'concrete', tint=CONC[1], batter=.1, bevel=.06)
    k.box(-1.2, 1.2, -5.86, -5.70, .05, 2.3, 'sheeting', own=1, tint=(1, 1, 1))
    hall(k, S, -2.3, 2.3, -1.6, 2.6, (2.6, 2.2), z=1.95, roof='flat',
         front=('w w w', 'wwww'), right=('w w', 'w w'), left=('w w', 'w w'), walls=[CONC])
    k.prism(ngon(8, 1.5, 0, .45, pi / 8), 6.75, 7.9, 'curtain', batter=-.12, cap=False)
    k.prism(ngon(8, 1.72, 0, .45, pi / 8), 7.85, 8.1, 'plain', tint=(1.02, 1.02, 1.02), bevel=.06)
    k.lathe([(1.25, 8.05), (1.38, 8.6), (1.1, 9.3), (.55, 9.75), (0, 9.9)], 12, 'panel', 0, .45)
    for q in (-1, 1):
        fin(k, q * 2.3, -1.75, -1.3, 1.95, 6.9, .3)
        for y in (-2.9, -1.4, .1):                                       # silo hatches
            k.lathe([(.62, 1.95), (.62, 2.12)], 8, 'steel', q * 3.7, y + .6, tint=(1.1, 1.15, 1.2), smooth=False)
            k.poly([(a, b, 2.12) for a, b in ngon(8, .6, q * 3.7, y + .6)], 'plain', (.95, .78, .35))
            k.poly([(a, b, 2.13) for a, b in ngon(8, .45, q * 3.7, y + .6)], 'dark')
    k.put(P.missile, 3.7, -.8, 1.9, h=1.5, r=.26)
    k.put(P.missile, -3.7, .7, 1.9, h=1.5, r=.26)
    k.put(P.tank, 0, -3.3, 1.97, rot=12, tint=SAND, long=True)
    k.put(P.mast, -1.9, 2.1, 6.8, h=1.9, w=.22)
    k.put(P.dish, 1.9, 2.0, 6.8, r=.55)


@model('dock-modern', turns=True, sea=True)
def dock(k):
    P.quay(k, 'concrete', (1.0, 1.01, 1.02), wall='concrete', pier=1.7)
    hall(k, S, -3.8, -.5, .2, 2.8, (3.0,), z=.25, roof='flat', front=(' ',),
         left=('w w',), back=('w w w',), walls=[('sheeting', (.95, .97, 1.0))])
    shutter(k, -2.15, .2, .3, 2.2, 2.3)
    hall(k, S, -.5, 1.2, .8, 2.8, (2.2, 1.9), z=.25, roof='flat', front=('o', 'w'), right=('w', 'w'), back=('w', 'w'))
    panels(k, -3.0, 1.5, 3.4, 2, 1)
    for y in (-2.2, 1.6):                                                # container bridge
        for x in (1.7, 3.4):
            k.beam((x, y, .28), (x, y, 4.4), .2, mat='cloth', own=1, ends=False)
        k.beam((1.6, y, 4.4), (3.5, y, 4.4), .2, mat='plain', tint=(1.0, 1.0, 1.0))
    for x in (2.1, 3.0):
        k.beam((x, 2.6, 4.65), (x, -6.0, 4.65), .18, mat='plain', tint=(1.0, 1.0, 1.0))
    k.beam((2.55, -.4, 6.2), (2.55, -5.9, 4.75), .06, mat='steel', ends=False)
    k.beam((2.55, -.4, 4.5), (2.55, -.4, 6.2), .16, mat='plain', tint=(1.0, 1.0, 1.0))
    k.pole([(2.55, -4.2, 4.6), (2.55, -4.2, 1.7)], .03, n=3, mat='steel')
    with k.at(2.55, -4.2, .75, 90):
        k.put(P.container, 0, 0, 0, L=1.7, tint=(.95, .70, .30))
    for i, (x, y, z, t, o) in enumerate(((-2.9, -1.5, .28, (.82, .45, .32), 0), (-1.7, -1.5, .28,
            (1, 1, 1), 1), (-2.4, -1.5, 1.33, (.95, .90, .82), 0), (2.55, .2, .28, (1, 1, 1), 1))):
        k.put(P.container, x, y, z, tint=t, own=o, L=1.9)
    k.put(P.ship, -2.9, -4.9, -.7, L=3.9, w=1.3, h=.95, tint=(.85, .88, .90), guns=0, deck=('plain', (.50, .54, .58)))
    k.put(P.lamp, 1.4, -6.7, .28, h=2.4, light='plain')
    for y in (-4.2, -5.5, -6.7):
        k.put(P.bollard, -1.45, y, .28)


@model('airfield-modern')
def airfield(k):
    P.yard(k, -4.95, 4.95, -3.95, 3.95, 'concrete', (.88, .90, .88), .05)
    k.poly([(-4.9, -3.85, .08), (4.9, -3.85, .08), (4.9, -1.0, .08), (-4.9, -1.0, .08)], 'tarmac', (.85, .86, .88), dens=.5)
    for i in range(6):
        k.poly([(-4.4 + i * 1.6, -2.5, .10), (-3.5 + i * 1.6, -2.5, .10), (-3.5 + i * \
               1.6, -2.35, .10), (-4.4 + i * 1.6, -2.35, .10)], 'plain', (1.05, 1.05, 1.02))
    for y in (-3.75, -1.12):
        k.poly([(-4.9, y, .10), (4.9, y, .10), (4.9, y + .08, .10), (-4.9, y + .08, .10)], 'plain', (1.0, .82, .35))
    k.box(-4.7, .8, -.3, 3.7, 0, 2.3, 'sheeting', tint=(.95, .97, 1.0), cap=False)
    with k.at(-1.95, 1.7, 0, 90):
        vault(k, 4.0, 5.5, 2.25, 1.15, 'sheeting', (.82, .86, .90), ('sheeting', (.95, .97, 1.0)), 8)
    k.poly([(-3.9, -.34, .06), (0, -.34, .06), (0, -.34, 2.2), (-3.9, -.34, 2.2)], 'dark')
    k.box(-4.65, -3.75, -.46, -.34, .05, 2.25, 'sheeting', own=1)
    k.box(-.15, .75, -.46, -.34, .05, 2.25, 'sheeting', own=1)
    k.beam((-4.7, -.34, 2.35), (.8, -.34, 2.35), .2, .12, 'plain', DARK, n=N)
    hall(k, S, 1.3, 4.7, 1.0, 3.6, (2.3,), roof='flat', front=('w o w',), right=('w w',))
    k.prism(ngon(8, .85, 2.4, 2.3, pi / 8), 2.3, 5.4, 'render', tint=WHITE, cap=False)
    k.prism(ngon(8, .87, 2.4, 2.3, pi / 8), 4.3, 4.7, 'cloth', own=1, cap=False)
    k.prism(ngon(8, .95, 2.4, 2.3, pi / 8), 5.35, 6.4, 'curtain', batter=-.28, cap=False)
    k.prism(ngon(8, 1.35, 2.4, 2.3, pi / 8), 6.35, 6.6, 'plain', tint=(1.02, 1.02, 1.02), bevel=.06)
    k.put(P.dish, 2.4, 2.3, 6.6, r=.42, h=.35)
    k.put(P.dish, 4.1, 2.6, 2.4, r=.5)
    k.put(P.jet, -1.9, -2.35, .08, rot=10, scale=1.05)
    k.put(P.jet, 2.7, -2.4, .08, rot=-35, scale=1.0, tint=(.60, .64, .70))
    k.put(P.truck, 4.2, -.3, .05, rot=90, scale=.7, tint=(.95, .85, .4), cover=(.95, .85, .4))


@model('naval-yard-modern', turns=True)
def naval_yard(k):
    P.yard(k, -3.95, 3.95, -4.95, 4.95, 'concrete', (.96, .97, .98), .05)
    k.box(-1.6, 1.6, -4.9, 2.6, 0, .35, 'concrete', tint=(.8, .82, .84), bevel=.06)
    k.put(P.ship, 0, -1.3, .45, L=7.0, w=2.0, h=1.3, tint=(.76, .80, .84), guns=1, deck=('plain', (.50, .54, .58)))
    k.box(-.4, .4, 1.3, 1.7, 1.6, 1.85, 'plain', tint=(.95, .97, 1.0), bevel=.03)      # launch cells
    for y in (-3.6, 1.6):                                                 # one portal over everything
        for x in (-3.2, 3.2):
            k.beam((x, y, 0), (x * .93, y, 6.2), .3, mat='cloth', own=1, ends=False)
    for x in (-2.98, 2.98):
        k.beam((x, -3.8, 6.3), (x, 1.8, 6.3), .26, mat='plain', tint=(1, 1, 1))
    for y in (-1.4, -.7):
        k.beam((-3.2, y, 6.55), (3.2, y, 6.55), .26, mat='plain', tint=(1.0, .80, .35))
    k.box(-.6, .4, -1.45, -.65, 6.3, 6.9, 'plain', tint=(.9, .9, .92), bevel=.05)
    k.pole([(-.1, -1.05, 6.3), (-.1, -1.05, 4.6)], .035, n=3, mat='steel')
    hall(k, S, -3.8, 3.8, 2.9, 4.85, (3.2,), roof='flat', front=(' ',), back=('w w w w',),
         right=('w',), left=('w',), walls=[('sheeting', (.95, .97, 1.0))])
    for x in (-2.4, 0, 2.4):
        shutter(k, x, 2.9, .05, 1.7, 2.3)
        k.put(P.vent, x, 3.9, 3.3, scale=.65)
    k.put(P.container, 3.2, -4.0 + .2, .05, tint=(.82, .45, .32), L=1.7)
    k.put(P.container, -3.1, .4, .05, own=1, tint=(1, 1, 1), L=1.7)
    k.put(P.truck, -3.0, -2.0, .05, rot=180, scale=.85, tint=(.95, .95, .95), cover=(.9, .9, .92))


@model('tank-factory-modern')
def tank_factory(k):
    P.yard(k, -3.95, 3.95, -3.95, 1, 'concrete', (.92, .93, .94))
    hall(k, S, -3.8, 2.0, -1.0, 3.8, (3.4,), roof=None, front=(' ',), left=('w w w',), walls=[('sheeting', (.95, .97, 1.0))])
    for i in range(3):                                                    # three shells of roof light
        x = -2.83 + i * 1.93
        with k.at(x, 1.4, 0, 90):
            vault(k, 4.9, 1.95, 3.4, .75, 'sheeting', (.80, .84, .88), ('curtain', (1, 1, 1)), 6)
    shutter(k, -2.3, -1.0, .05, 2.2, 2.5)
    k.poly([(-.9, -1.03, .05), (1.3, -1.03, .05), (1.3, -1.03, 2.55), (-.9, -1.03, 2.55)], 'dark')
    k.beam((-1.0, -1.0, 2.65), (1.4, -1.0, 2.65), .2, .16, 'plain', DARK, n=N)
    hall(k, S, 2.0, 3.8, .4, 3.8, (2.3, 2.1, 1.8), roof='flat', front=('o', 'w', 'w'), right=('w w', 'w w', 'w w'))
    fin(k, 2.05, .1, .5, 0, 6.9, .24)
    k.put(P.tank, .2, -2.2, .04, tint=SAND, long=True, scale=1.08)
    k.put(P.tank, -2.4, -2.6, .04, rot=14, tint=SAND, long=True, scale=1.05)
    k.put(P.gantry, 2.8, -2.2, .04, w=1.7, d=2.4, h=3.1, hang=SAND)
    panels(k, 2.5, 1.7, 6.3, 1, 2, 1.0)
    k.crate(3.3, -3.5, .04, .6, 10, None, SAND)
    k.pole([(1.75, -1.9, .04), (1.75, -1.9, .6), (1.5, -2.1, 1.5), (1.0, -2.2, 1.35)
           ], .11, .07, 6, 'plain', (1.0, .62, .22))      # robot arm


@model('anti-air-gun-modern')
def anti_air_gun(k):
    k.prism(ngon(8, 1.95, 0, 0, pi / 8), 0, .35, 'concrete', tint=CONC[1], bevel=.08)
    k.prism(ngon(8, 1.96, 0, 0, pi / 8), .08, .24, 'cloth', own=1, cap=False)
    k.lathe([(.85, .33), (.75, .6), (.5, .7), (.45, 1.1)], 10, 'plain', tint=SAND, smooth=False)
    k.box(-.55, .55, -.45, .55, 1.0, 1.8, 'plain', tint=SAND, bevel=.1)
    for q in (-1, 1):                                                     # boxes of four missiles
        with k.at(q * .95, .0, 1.45, 0, 1, 48):
            k.box(-.34, .34, -.34, .34, -.75, .95, 'plain', tint=SAND, bevel=.04)
            k.box(-.355, .355, -.355, .355, .1, .45, 'cloth', own=1, cap=False)
            for a in (-.16, .16):
                for b in (-.16, .16):
                    k.lathe([(.11, .93), (.10, .97), (0, 1.25)], 6, 'plain', a, b, tint=(1.1, 1.1, 1.08))
        k.beam((q * .5, .1, 1.45), (q * .75, .1, 1.45), .2, mat='steel')
    k.put(P.dish, 0, .25, 1.8, r=.42, h=.35)
    k.crate(-1.3, -1.1, .35, .4, 15, None, SAND)
    k.box(1.05, 1.5, -1.35, -.95, .35, .85, 'plain', tint=(.6, .62, .6), bevel=.04)
