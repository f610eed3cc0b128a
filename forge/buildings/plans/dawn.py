"""The stone age: mud and wattle, great straw roofs, standing stones, painted zigzags."""
import math
import props as P
from kit import ngon
from plans import model
from plans.prehistoric import stakes
from styles import DAWN as S, hall

cos, sin, pi = math.cos, math.sin, math.pi
MUD = (1.0, .95, .88)
POST = (1.3, 1.2, 1.1)
STRAW = (1.06, 1.0, .92)


def hut(k, r=1.5, h=1.9, top=4.1, n=12, band='cloth', door=True, layers=3, over=.48):
    """Round house of mud with a straw cone, its door towards -Y."""
    k.lathe([(r, 0), (r * .975, h)], n, 'mud', tint=MUD)
    k.lathe([(r + .05, 0), (r + .03, .34)], n, 'stone')
    k.lathe([(r + .02, h * .54), (r + .005, h * .75)], n, 'cloth', own=1)
    for i in range(n):
        a = i * 2 * pi / n
        k.beam(((r - .03) * cos(a), (r - .03) * sin(a), 0), ((r - .07) * \
               cos(a), (r - .07) * sin(a), h + .1), .13, tint=POST, ends=False)
    R = r + over
    Z = h - .28
    for i in range(layers):
        t0, t1 = i / layers, (i + 1) / layers
        r0, r1 = R * (1 - t0) + .10, R * (1 - t1) + (.10 if i == layers - 1 else .0)
        z0, z1 = Z + (top - Z) * t0 - .05, Z + (top - Z) * t1
        k.lathe([(r0 - .10, z0 - .16), (r0, z0), (r1, z1)], n, 'thatch', ph=.1, jit=.025, tint=STRAW)
    k.lathe([(.20, top - .15), (.12, top + .15), (.22, top + .35), (0, top + .47)], 6, 'thatch', tint=(.85, .75, .6))
    k.lathe([(.19, top + .05), (.16, top + .24)], 6, 'cloth', own=1)
    z, w = Z + (top - Z) / layers - .05, R * (1 - 1 / layers) + .10                        # a woven ribbon around the roof
    k.lathe([(w - .01, z - .17), (w + .05, z + .01)], n, 'cloth', ph=.1, own=1)
    if door:
        with k.at(0, -r + .03, 0):
            d = min(1.72, h - .36)
            k.door(0, -.06, 0, .92, d, tint=(.9, .8, .7), d=.14)
            k.cloth((-.40, -.10, d), (.40, -.10, d), (.40, -.14, .5), (-.40, -.14, .5), 3, 0, 1)


def menhir(k, x, y, h=2.0, r=.4, mark=True):
    with k.at(x, y, 0, k.rng.uniform(-30, 30), lean=(k.rng.uniform(-.06, .06), 0)):
        k.lathe([(r, 0), (r * .95, h * .6), (r * .6, h * .93), (0, h)], 7,
                'stone', jit=.1, squash=.7, smooth=False, tint=(1.1, 1.08, 1.02))
        if mark:
            k.lathe([(r * .99, h * .42), (r * .97, h * .56)], 7, 'cloth', own=1, squash=.74)


def dolmen(k, w=1.7, h=2.0):
    """Two stones with a third on them."""
    for q in (-1, 1):
        k.lathe([(.36, 0), (.34, h)], 7, 'stone', q * w / 2, 0, jit=.1, smooth=False, tint=(1.1, 1.08, 1.02))
    k.prism([(-w / 2 - .5, -.38), (w / 2 + .45, -.42), (w / 2 + .5, .38), (-w / 2 - .45, .40)],
            h - .05, h + .45, 'stone', bevel=.12, tint=(1.12, 1.1, 1.04))


def basket(k, x, y, r=.22, c=(1, .82, .45)):
    k.lathe([(r * .75, 0), (r, r * 1.3)], 7, 'reed', x, y)
    k.lathe([(r * .95, r * 1.25), (r * .6, r * 1.8), (0, r * 1.95)], 7, 'plain', x, y, tint=c)


def wicker(k, pts, h=.8):
    """Woven fence."""
    for a, b in zip(pts, pts[1:]):
        L = math.dist(a, b)
        n = max(1, round(L / .8))
        r = math.degrees(math.atan2(b[1] - a[1], b[0] - a[0]))
        with k.at(a[0], a[1], 0, r):
            k.box(0, L, -.05, .05, 0, h * .86, 'wattle')
        for i in range(n + 1):
            x, y = a[0] + (b[0] - a[0]) * i / n, a[1] + (b[1] - a[1]) * i / n
            k.pole([(x, y, 0), (x, y, h * k.rng.uniform(.95, 1.15))], .06, n=4, tint=POST)


@model('town-centre-dawn')
def town_centre(k):
    # the council house: a two-tiered cone on carved posts inside a ring of stones
    P.yard(k, -4.8, 4.8, -4.8, 4.6, tint=(1.0, .98, .92))
    k.lathe([(3.2, 0), (3.15, .4)], 14, 'stone', 0, -.08, smooth=False, tint=(1.08, 1.05, 1))
    k.poly([(x, y, .4) for x, y in ngon(14, 3.15, 0, -.08)], 'dirt')
    k.lathe([(2.35, .35), (2.3, 2.7)], 14, 'mud', 0, -.08, tint=MUD)
    k.lathe([(2.37, 1.75), (2.36, 2.25)], 14, 'cloth', 0, -.08, own=1)
    for i in range(14):
        a = (i + .5) * 2 * pi / 14
        k.pole([(2.85 * cos(a), -.08 + 2.85 * sin(a), .35), (2.85 * cos(a), -.08 + 2.85 * sin(a), 2.7)], .12, n=6, tint=POST)
    for r0, r1, z0, z1 in ((3.55, 2.5, 2.35, 3.35), (2.7, 1.75, 3.25, 4.25)):
        k.lathe([(r0 - .10, z0 - .18), (r0, z0), (r1, z1)], 14, 'thatch', 0, -.08, ph=.1, jit=.02, tint=STRAW)
    k.lathe([(1.6, 4.0), (1.55, 4.95)], 12, 'mud', 0, -.08, tint=MUD)
    k.lathe([(1.62, 4.3), (1.59, 4.65)], 12, 'cloth', 0, -.08, own=1)
    for r0, r1, z0, z1 in ((2.15, 1.2, 4.75, 5.9), (1.35, .5, 5.8, 6.9), (.62, .08, 6.8, 7.7)):
        k.lathe([(r0 - .10, z0 - .16), (r0, z0), (r1, z1)], 12, 'thatch', 0, -.08, ph=.1, jit=.025, tint=STRAW)
    k.lathe([(.2, 7.5), (.13, 7.8), (.24, 8.0), (0, 8.15)], 6, 'thatch', 0, -.08, tint=(.85, .75, .6))
    with k.at(0, -2.43, 0):
        k.door(0, .02, .4, 1.15, 1.95, tint=(.9, .8, .7), d=.16)
        k.cloth((-.5, -.04, 2.35), (.5, -.04, 2.35), (.5, -.08, 1.2), (-.5, -.08, 1.2), 3, 0, 1)
    with k.at(0, -3.75, 0):
        dolmen(k, 1.9, 2.2)
    k.stairs(-.8, .8, -3.65, -3.13, 0, .4, 2, 'stone', 0)
    for x, y, h in ((-3.4, -3.3, 2.3), (3.4, -3.3, 2.1), (-4.3, -1.5, 1.9), (4.3, -1.4, 2.0), (-4.0, 3.2, 2.2), (4.0, 3.3, 2.1)):
        menhir(k, x, y, h, .42)
    k.put(P.fire, -2.0, -4.3, r=.42)
    for x, y in ((1.7, -4.0), (2.2, -3.8), (1.9, -4.45)):
        basket(k, x, y, .24, (1, .82, .45) if x < 2 else (.8, .4, .3))
    k.jar(2.7, -4.3, 0, .24, .64)
    k.jar(-2.6, -4.2, 0, .22, .6)


@model('settlement-dawn')
def settlement(k):
    # village: three round huts behind a wicker fence, a field patch
    P.yard(k, -4.6, 4.6, -4.5, 4.3, tint=(1.0, .98, .92))
    with k.at(0, 0, 0):
        hut(k, 1.85, 2.2, 5.0, 13)
    with k.at(-3.2, 1.8, 0, 15):
        hut(k, 1.15, 1.95, 3.4, 10, layers=2, over=.4)
    with k.at(3.2, 1.6, 0, -15):
        hut(k, 1.2, 1.95, 3.5, 10, layers=2, over=.4)
    wicker(k, [(-4.7, -.2), (-4.7, -4.5), (-1.2, -4.7)])
    wicker(k, [(1.2, -4.7), (4.7, -4.5), (4.7, -.2)])
    for i in range(4):
        k.box(1.6, 4.2, -4.0 + i * .68, -3.68 + i * .68, 0, .12, 'dirt', tint=(.72, .66, .58), bevel=.05)
        for j in range(6):
            k.lathe([(.09, .08), (.12, .3), (0, .62)], 4, 'leaf', 1.85 + j * .42, -3.84 + i * .68, tint=(1.3, 1.2, .6))
    k.put(P.fire, -.6, -2.7, r=.42)
    for x, y, c in ((-2.0, -1.6, (1, .82, .45)), (-2.5, -1.9, (.8, .4, .3)), (-1.6, -2.0, (.6, .7, .35))):
        basket(k, x, y, .25, c)
    k.put(P.net, -3.3, -3.4, rot=12)
    k.logs(1.0, -1.9, 0, 4, .8, .10, 20)
    k.lathe([(.5, 0), (.62, .7), (.42, 1.3), (0, 1.7)], 9, 'mud', -3.9, -1.0, tint=MUD)       # oven
    k.poly([(-4.1, -1.62, .1), (-3.7, -1.62, .1), (-3.7, -1.60, .55), (-4.1, -1.60, .55)], 'fire')
    k.jar(2.2, -.9, 0, .22, .6)
    k.put(P.tree, -1.3, 3.9, h=2.8, r=.85)


@model('house-dawn', turns=True)
def house(k):
    hut(k)
    k.logs(1.45, -1.35, 0, 4, .7, .10, 30)
    k.jar(-1.15, -1.55, 0, .24, .66)
    k.jar(-1.55, -1.25, 0, .18, .5)
    k.pot(1.6, 1.2, 0, .2)
    k.rock(-1.6, 1.1, .25)
    with k.at(0, 0, 0, 180):
        k.poly([(-.2, -1.50, 1.05), (.2, -1.50, 1.05), (.2, -1.49, 1.4), (-.2, -1.49, 1.4)], 'dark')


@model('barracks-dawn')
def barracks(k):
    # long house of the warriors behind a palisade with a stone gate
    P.yard(k, -3.7, 3.7, -3.7, 3.6, tint=(.98, .95, .88))
    hall(k, S, -3.2, 3.2, .9, 3.4, (2.6,), roof='x', rise=1.9, over=.3,
         front=('w D o D w',), right=('w',), left=('w',), own_band=1.5)
    for q in (-1, 1):                                                    # crossed gable beams with skulls
        k.pole([(q * 3.5, 1.9, 3.9), (q * 3.5, 2.5, 5.0)], .08, .05, 4, tint=POST)
        k.pole([(q * 3.5, 2.4, 3.9), (q * 3.5, 1.8, 5.0)], .08, .05, 4, tint=POST)
    stakes(k, (-3.8, 1.0), (-3.8, -3.7), 1.7, True)
    stakes(k, (3.8, -3.7), (3.8, 1.0), 1.7, True)
    stakes(k, (-3.8, -3.8), (-1.4, -3.8), 1.7, True)
    stakes(k, (1.4, -3.8), (3.8, -3.8), 1.7, True)
    with k.at(0, -3.6, 0):
        dolmen(k, 2.1, 2.2)
        k.cloth((-.75, -.45, 2.5), (-.2, -.45, 2.5), (-.2, -.45, 1.7), (-.75, -.45, 1.7), 2, 0, 1)
        k.cloth((.2, -.45, 2.5), (.75, -.45, 2.5), (.75, -.45, 1.7), (.2, -.45, 1.7), 2, 0, 1)
    k.put(P.dummy, -2.0, -1.6, rot=12)
    k.put(P.dummy, -.6, -1.2, rot=-8)
    k.put(P.rack, 2.2, .15, w=1.6, shields=2)
    k.put(P.target, 2.6, -1.8, rot=-30, scale=.85)
    k.put(P.fire, 1.1, -2.0, r=.36)


@model('archery-range-dawn')
def archery_range(k):
    # slingers' ground: straw butts, a shade of branches, heaps of pebbles
    P.yard(k, -3.7, 3.7, -3.7, 3.4, tint=(.98, .98, .86))
    k.box(-1.2, 3.7, 3.1, 3.3, 0, 2.1, 'wattle')
    for i in range(7):
        x = -1.1 + i * .79
        k.pole([(x, 3.2, 0), (x, 3.2, k.rng.uniform(2.3, 2.7))], .10, n=5, tint=POST)
    k.box(-1.25, 3.75, 3.04, 3.12, 1.45, 1.8, 'cloth', own=1)
    for x in (-.4, 1.2, 2.85):
        k.put(P.target, x, 2.3, 0, scale=1.3)
    with k.at(-2.6, 1.9, 0):
        hut(k, 1.15, 1.95, 3.7, 10, layers=2, over=.42)
    for x in (-3.6, -1.3):
        for y in (-2.6, -.3):
            k.pole([(x, y, 0), (x, y, 2.0)], .09, n=5, tint=POST)
    k.slope((-3.9, -2.9, 1.9), (-1.0, -2.9, 1.9), (-1.0, .0, 2.5), (-3.9, .0, 2.5), 'thatch', 2, .1, .16, .08, 3, tint=STRAW)
    k.cloth((-3.5, -2.72, 1.85), (-1.4, -2.72, 1.85), (-1.4, -2.74, 1.35), (-3.5, -2.74, 1.35), 4, 0, 1)
    for X, Y in ((-.3, -1.8), (1.1, -2.3), (2.4, -1.9)):                  # pebbles for the slings
        for i in range(6):
            k.rock(X + .17 * cos(i * 1.05), Y + .17 * sin(i * 1.05), .12, .14, tint=(.74, .70, .63))
        k.rock(X, Y, .15, .28, tint=(.74, .70, .63))
    wicker(k, [(-1.0, -3.7), (3.75, -3.7), (3.75, 3.0)], .75)
    basket(k, -2.2, -1.9, .24, (.7, .66, .6))
    basket(k, -2.8, -1.7, .24, (.7, .66, .6))
    k.put(P.dummy, .4, -.4, rot=10)


@model('dock-stone', turns=True)
def dock(k):
    # reed boats drawn up before a shed on the shore
    k.prism([(-3.8, -2.85), (3.8, -2.85), (3.9, 2.8), (-3.9, 2.8)], 0, .16, 'dirt', tint=(1.0, .98, .92), bevel=.08)
    with k.at(-2.3, 1.2, .1):
        hut(k, 1.2, 1.95, 3.7, 10, layers=2, over=.36)
    for x in (-.4, 3.3):
        for y in (-.1, 2.3):
            k.pole([(x, y, .1), (x, y, 2.1)], .10, n=5, tint=POST)
    k.slope((-.8, -.5, 1.95), (3.75, -.5, 1.95), (3.75, 1.15, 2.9), (-.8, 1.15, 2.9), 'thatch', 2, .1, .16, .08, 3, tint=STRAW)
    k.slope((3.75, 2.75, 1.95), (-.8, 2.75, 1.95), (-.8, 1.15, 2.9), (3.75, 1.15, 2.9), 'thatch', 2, .1, .16, .08, 3, tint=STRAW)
    k.cloth((-.3, -.55, 1.95), (3.2, -.55, 1.95), (3.2, -.57, 1.5), (-.3, -.57, 1.5), 5, 0, 1)
    for x, y, r in ((.6, -1.2, 8), (2.1, -1.3, -6)):                     # reed boats
        with k.at(x, y, .15, r):
            for q in (-1, 0, 1):
                k.pole([(q * .05, -1.6, .9), (q * .1, -1.5, .75), (q * .26, -.8, .22), (q * .30, 0, .16), (q * .26, .8, .22),
                       (q * .1, 1.45, .7), (q * .05, 1.52, .82)], .2, n=6, mat='reed', radii=(0, .12, .2, .21, .2, .12, 0))
            for a in (-.8, 0, .8):
                k.box(-.52, .52, a - .06, a + .06, .1, .44, 'cloth', own=1)
    for y in (-2.7, -1.7):
        k.beam((-3.4, y, .2), (-1.0, y, .2), .12, mat='bark')
    for i in range(5):
        k.beam((-3.2 + i * .5, -2.8, .26), (-3.2 + i * .5, -1.5, .26), .4, .07, 'planks', n=(0, 0, 1))
    k.put(P.net, -2.3, -.6, .1, rot=6)
    basket(k, 3.2, -2.2, .26, (.80, .80, .76))
    basket(k, -.9, -.7, .24, (.80, .80, .76))
    k.jar(-3.4, -.4, .1, .2, .55)
