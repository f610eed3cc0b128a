"""The bronze age: mud brick and lime, flat roofs full of life, striped awnings, horns."""
import math
import props as P
from kit import ngon
from plans import model
from ramparts import AGES as RAMPARTS
from styles import BRONZE as S, LIME, SIDES, Style, hall

cos, sin, pi = math.cos, math.sin, math.pi
OCHRE = (1.05, 1.02, .97)
RED = (.74, .30, .20)
LIMED = [('plaster', LIME)]


def block(k, x0, x1, y0, y1, z, h, front=(), right=(), left=(), back=(), walls=None, band=True):
    """One storey with a flat roof and the owner's band under it; returns the height of the roof."""
    hall(k, S, x0, x1, y0, y1, (h,), z, 'flat', front=front, right=right, left=left,
         back=back, walls=walls or S.walls, own_band=z + h - .14 if band else None)
    return z + h + .05


def steps(k, x0, x1, y0, y1, z, n=5, mat='plaster', tint=LIME):
    """Stepped battlements along the front edge of a roof."""
    for i in range(n):
        x = x0 + (i + .5) * (x1 - x0) / n
        w = (x1 - x0) / n
        k.box(x - w * .36, x + w * .36, y0, y1, z, z + .28, mat, tint=tint)
        k.box(x - w * .18, x + w * .18, y0, y1, z + .26, z + .54, mat, tint=tint)


def awning(k, x0, x1, y0, y1, z, drop=.3, posts=True, foot=0):
    if posts:
        for x in (x0 + .1, x1 - .1):
            k.pole([(x, y0 + .1, foot), (x, y0 + .1, z - drop)], .06, n=4)
    k.cloth((x0, y1, z), (x1, y1, z), (x1, y0, z - drop), (x0, y0, z - drop),
            max(3, int((x1 - x0) / .42) // 2 * 2 + 1), .1, 1, stripes=True, hem=.2)


def roof_life(k, x, y, z, what='jms'):
    for i, c in enumerate(what):
        a = x + .55 * i
        if c == 'j':
            k.jar(a, y, z, .19, .52)
        elif c == 'm':
            k.poly([(a - .3, y - .4, z + .02), (a + .3, y - .35, z + .02),
                   (a + .28, y + .45, z + .02), (a - .32, y + .4, z + .02)], 'reed')
        elif c == 's':
            k.sack(a, y, z, .2)
        elif c == 'p':
            k.pot(a, y, z, .2)


@model('town-centre-bronze')
def town_centre(k):
    # a stepped palace over a podium; the flag flies from the middle terrace
    k.box(-4.85, 4.85, -3.7, 4.85, 0, .9, 'ashlar', batter=.12, bevel=.06, tint=(1.05, 1.03, 1), cap=False)
    k.poly([(-4.7, -3.53, .9), (4.7, -3.53, .9), (4.7, .9, .9), (-4.7, .9, .9)], 'paving')
    k.stairs(-1.5, 1.5, -4.75, -3.6, 0, .9, 5, cheek=.38)
    block(k, -2.7, 2.7, -.2, 4.5, .9, 3.9, walls=LIMED, right=(' w w',), left=('w w ',))
    block(k, -2.0, 2.0, -.1, 3.6, 4.85, 2.5, ('lll',), ('l l',), ('l l',), walls=LIMED)
    k.frieze(-2.0, 2.0, -.1, 3.6, 5.05, 'zigzag', .5, .08)
    block(k, -1.2, 1.2, -.2 + .1, 2.6, 7.4, 1.9, (' d ',), walls=LIMED)
    for q in (-1, 1):
        k.put(P.horns, q * 1.75, .05, 7.7, scale=1.0)
        k.put(P.horns, q * 2.35, -.05, 5.15, scale=1.1)
    k.put(P.horns, 0, .02, 9.7, scale=.8)
    block(k, -4.7, -2.6, -1.4, 4.6, .9, 3.0, (' d ',), left=('w w w',))
    block(k, 2.6, 4.7, .2, 4.6, .9, 2.7, right=('w w',))
    # porch of painted columns, widening upwards
    k.box(-2.35, 2.55, -1.75, .1, .9, 1.08, 'paving', bevel=.04, tint=(1.08, 1.05, 1))
    for x in (-1.95, -.62, .82, 2.15):
        k.column(x, -1.4, 1.08, 2.72, .21, 'plain', (.80, .40, .26), 0, 8, 1.32, ctint=(1.05, .98, .84))
        k.lathe([(.272, 3.18), (.288, 3.44)], 8, 'cloth', x, -1.4, own=1)
    k.box(-2.5, 2.7, -1.8, .1, 3.8, 4.22, 'plaster', top='mud', tint=LIME, bevel=.05, ttint=OCHRE)
    k.frieze(-2.5, 2.7, -1.8, .1, 3.84, 'zigzag', .34, .03)
    for i in range(9):
        k.lathe([(.09, 4.2), (.12, 4.34), (0, 4.44)], 5, 'plain', -2.35 + i * .61, -1.68, tint=(1.05, .98, .85))
    with k.at(0, -.20, 0):
        k.door(.1, 0, 1.08, 1.35, 2.25, 'plain', (1.02, .86, .58), 'planks', (.95, .72, .55))
        for x in (-1.4, 1.6):
            k.arch(x, 0, 1.9, .55, .95, RED, 'dark')
    for x in (-4.35, -2.95):
        k.banner(x, -1.47, 3.3, .42, 1.2)
    roof_life(k, -4.2, -.7, 3.96, 'jjp')
    roof_life(k, -4.1, 2.4, 3.96, 'ms')
    k.crate(-3.2, 1.2, 3.96, .6, 12)
    roof_life(k, 3.2, 1.0, 3.66, 'pj')
    awning(k, 2.85, 4.6, 2.0, 4.3, 5.0, .25, True, 3.6)
    awning(k, 2.7, 4.75, -2.2, .2, 3.35, .6, True, .9)
    k.box(3.0, 4.45, -1.65, -1.05, .9, 1.6, 'planks', bevel=.03)
    k.put(P.goods, 3.72, -1.35, 1.6, w=1.4)
    k.put(P.fountain, -3.5, -2.6, .9, r=.85, spout='plain')
    for x, y, r in ((2.75, -2.95, .30), (3.25, -3.15, .24), (3.7, -2.8, .2)):
        k.jar(x, y, .9, r, r * 2.9)
    k.crate(4.25, -2.9, .9, .6, 12)
    for x in (-2.25, 2.25):
        k.banner(x, -3.25, 4.1, .74, 1.8, .9)
    for x in (-1.69, 1.69):
        k.put(P.brazier, x, -4.45, 1.05, h=.62)
    k.put(P.cypress, -4.4, -1.75, .9, h=2.6)


@model('settlement-bronze')
def settlement(k):
    # houses stacked on a mound around the headman's, with a granary pot and a palm
    P.yard(k, -4.9, 4.9, -4.9, 4.6, tint=(1.05, 1.0, .93))
    block(k, -1.9, 1.9, -1.4, 2.3, 0, 2.9, ('w d w',), ('w w',), ('w w',))
    block(k, -1.3, 1.3, -.9, 1.9, 2.95, 2.2, ('l l',), ('w',), ('w',), walls=LIMED)
    k.put(P.horns, 0, -.8, 5.45, scale=.8)
    block(k, -4.6, -1.7, .4, 3.7, 0, 2.4, ('w D',), left=('w w',), walls=LIMED, band=False)
    block(k, -4.3, -2.3, 1.6, 3.5, 2.45, 1.8, ('w',), walls=[('mud', OCHRE)])
    block(k, 1.7, 4.5, .9, 4.2, 0, 2.5, ('D w',), right=('w w',), band=False)
    awning(k, 2.0, 4.4, 1.2, 3.9, 4.2, .2, True, 2.5)
    awning(k, -4.6, -2.1, -1.2, .45, 2.5, .4)
    for x, y, s in ((3.4, -1.5, 1.0), (4.15, -.5, .75)):              # grain pots as tall as a man
        k.lathe([(.55 * s, 0), (.78 * s, .8 * s), (.62 * s, 1.7 * s),
                (.25 * s, 2.1 * s), (.32 * s, 2.2 * s)], 10, 'mud', x, y, tint=OCHRE)
        k.lathe([(.79 * s, .82 * s), (.76 * s, 1.12 * s)], 10, 'cloth', x, y, own=1)
    k.put(P.palm, -3.9, -3.3, h=3.4)
    k.put(P.palm, 3.5, -3.4, h=2.7)
    k.put(P.well, .1, -3.4, mat='mud', roof=None)
    k.put(P.cart, -2.0, -3.5, 0, rot=120, load='hay')
    k.put(P.laundry, 2.6, -3.7, 0, rot=12)
    roof_life(k, -.9, -1.05, 2.98, 'j')
    roof_life(k, -4.0, .9, 2.45, 'pjs')
    for q in (-.2, .2):                                                  # ladder to the upper roof
        k.beam((-1.62 + q, -1.5, 0), (-1.62 + q, -1.2, 3.3), .07, tint=(1.3, 1.2, 1.0))
    for i in range(7):
        k.beam((-1.84, -1.47 + i * .04, .4 + i * .42), (-1.40, -1.47 + i * .04, .4 + i * .42), .06, tint=(1.3, 1.2, 1.0),
               ends=False)
    for x, y, r in ((-1.2, -1.9, .24), (1.4, -1.8, .26), (1.85, -1.9, .2)):
        k.jar(x, y, 0, r, r * 2.8)


@model('house-bronze', turns=True)
def house(k):
    r, u = (-1.6, 1.6, -1.5, 1.6), (-.9, 1.5, -.1, 1.5)
    k.box(*r, 0, 2.55, 'mud', batter=.06, cap=False, tint=(1.05, 1, .95))
    k.parapet(-1.62, 1.62, -1.52, 1.62, 2.55, .32, .2, 'mud', (1.05, 1, .95))
    k.box(*u, 2.5, 4.2, 'plaster', batter=.04, cap=False, tint=LIME)
    k.parapet(-.92, 1.52, -.12, 1.52, 4.2, .3, .17, tint=LIME)
    k.box(-.96, 1.56, -.16, 1.56, 3.86, 4.08, 'cloth', own=1, cap=False)
    for s in SIDES:
        with k.side(r, s):
            for x in (-1.1, -.37, .37, 1.1):
                k.beam((x, .05, 2.28), (x, -.18, 2.28), .15, tint=(1.2, 1.1, 1))
            if s == 'front':
                k.door(-.55, 0, 0, .95, 1.85, tint=(1, .85, .7))
                k.window(.75, 0, 1.15, .42, .6, glass='dark')
            elif s == 'back':
                k.door(.5, 0, 0, .9, 1.8, mat='paintwood', own=1)
                k.window(-.7, 0, 1.2, .42, .6, glass='dark')
            else:
                k.window(-.6, 0, 1.2, .42, .6, glass='dark')
                k.window(.6, 0, 1.2, .42, .6, glass='dark')
        with k.side(u, s):
            k.window(0, 0, 2.98, .46, .66, 'plain', (.74, .32, .22), glass='dark')
    k.lathe([(.26, 4.2), (.22, 4.55), (.30, 4.62)], 8, 'mud', .72, .38)                    # clay smoke pot
    k.poly([(.72 + a, .38 + b, 4.58) for a, b in ngon(8, .25)], 'dark')
    for p in ((-1.4, -1.25), (-1.4, 1.3), (-.45, -1.25)):
        k.pole([(*p, 2.5), (*p, 3.75)], .05, n=4)
    k.cloth((-1.5, 1.4, 3.9), (-.95, 1.4, 3.9), (-.35, -1.38, 3.7), (-1.5, -1.38, 3.7), 3, .12, 1, stripes=True)
    roof_life(k, .1, -.9, 2.58, 'jjp')
    k.pot(-1.2, -1.75, 0, .19)
    k.jar(1.35, -1.72, 0, .23, .64)
    k.crate(.75, -1.74, 0, .42, 8)


@model('barracks-bronze')
def barracks(k):
    # walled court between two battered gate towers, shields on the walls
    P.yard(k, -3.7, 3.7, -3.7, 1, tint=(1.05, 1.0, .93))
    block(k, -3.7, 3.7, 1.0, 3.7, 0, 3.0, ('D w w w D',), ('w w',), ('w w',))
    block(k, -3.5, -.6, 1.3, 3.5, 3.05, 2.0, ('w w',), left=('w',), walls=LIMED)
    awning(k, .2, 3.3, 1.2, 3.3, 4.7, .2, True, 3.0)
    roof_life(k, -.2, 1.5, 3.05, 'js')
    roof_life(k, -2.9, 2.3, 5.1, 'mj')
    k.crate(2.7, 1.7, 3.05, .5, 12)
    for q in (-1, 1):
        x = q * 1.75
        k.box(x - .85, x + .85, -3.8, -2.5, 0, 4.3, 'mud', batter=.16, tint=OCHRE, cap=False)
        k.box(x - .80, x + .80, -3.75, -2.55, 4.2, 4.5, 'plaster', top='mud', tint=LIME, bevel=.04)
        steps(k, x - .78, x + .78, -3.72, -3.48, 4.48, 3)
        steps(k, x - .78, x + .78, -2.82, -2.58, 4.48, 3)
        k.banner(x, -3.82, 3.9, .75, 1.7)
        k.box(q * 2.5 if q > 0 else -3.8, 3.8 if q > 0 else -2.5, -3.55, - \
              3.1, 0, 2.0, 'mud', tint=OCHRE, top='plaster', batter=.04)
        for i in range(2):
            k.put(P.shield, q * (2.85 + i * .6), -3.62, 1.3, r=.28)
        k.box(q * 3.75 - .2, q * 3.75 + .2, -3.5, 1.1, 0, 2.0, 'mud', tint=OCHRE, top='plaster')
    k.box(-.95, .95, -3.45, -2.75, 2.7, 3.3, 'plaster', top='mud', tint=LIME)
    k.frieze(-.95, .95, -3.45, -2.75, 2.75, 'zigzag', .4, .02)
    for q in (-1, 1):
        k.box(q * .88 - .05, q * .88 + .05, -2.7, -1.7, 0, 2.3, 'paintwood', own=1)
    k.put(P.dummy, -2.5, -1.2, 0, rot=10)
    k.put(P.dummy, -1.3, -.6, 0, rot=-12)
    k.put(P.rack, 2.4, .6, 0, w=1.8)
    k.put(P.target, 2.9, -1.3, 0, rot=-35, scale=.85)
    k.put(P.horns, 0, -3.1, 3.3, scale=.8)
    for x, y, r in ((.3, .6, .26), (-.2, .65, .2)):
        k.jar(x, y, 0, r, r * 2.8)


@model('granary-bronze')
def granary(k):
    # four tall grain cones on a terrace, ladders to their hatches
    k.box(-2.85, 2.85, -1.5, 2.85, 0, .6, 'ashlar', batter=.08, tint=LIME, top='paving', bevel=.05)
    k.stairs(-.8, .8, -2.25, -1.45, 0, .6, 3, cheek=.2)
    for x, y, h, r in ((-1.55, 1.7, 4.0, 1.15), (1.0, 1.75, 4.3, 1.2), (-1.7, -.35, 3.0, .95), (1.6, -.4, 3.2, 1.0)):
        k.lathe([(r, .55), (r * 1.02, .6 + h * .35), (r * .86, .6 + h * .65),
                (r * .48, .6 + h * .9), (r * .2, .6 + h)], 12, 'mud', x, y, tint=OCHRE)
        k.lathe([(r * .24, .58 + h), (r * .26, .72 + h), (0, .85 + h)], 8, 'plain', x, y, tint=RED)
        k.lathe([(r * 1.035, .95), (r * 1.045, 1.25)], 12, 'cloth', x, y, own=1)
        with k.at(x, y - r * 1.0, 0):
            k.door(0, .02, .6, .55, .9, tint=(1, .85, .7))
            k.poly([(-.2, .12, .6 + h * .52), (.2, .12, .6 + h * .52), (.2, .2, .6 + h * .66), (-.2, .2, .6 + h * .66)], 'dark')
    for x, y in ((.0, .25),):
        for q in (-.2, .2):
            k.beam((x + q, y - .7, .6), (x + q + .25, y + .5, 3.6), .07, tint=(1.3, 1.2, 1.0))
        for i in range(8):
            k.beam((x - .25 + .03 * i, y - .62 + i * .15, .85 + i * .36), (x + .25 + .03 * i,
                   y - .62 + i * .15, .85 + i * .36), .06, tint=(1.3, 1.2, 1.0), ends=False)
    k.put(P.cart, -1.9, -2.2, 0, rot=100, load='sacks')
    for x, y in ((1.3, -2.1), (1.8, -2.3), (1.6, -1.85)):
        k.sack(x, y, 0, .25)
    k.jar(2.45, -2.0, 0, .28, .8)
    k.put(P.goods, 0, -.9, .6, w=1.2, colours=((1, .82, .4), (.9, .7, .4)))


@model('market-bronze')
def market(k):
    # a colonnade with a roof terrace and three awnings before it
    P.yard(k, -2.9, 2.9, -2.9, .6, 'paving')
    block(k, -2.7, 2.7, .7, 2.8, 0, 2.7, ('D d D',), ('w',), ('w',), walls=LIMED)
    block(k, -2.4, -.2, 1.1, 2.7, 2.75, 1.7, ('w',), walls=[('mud', OCHRE)])
    awning(k, .2, 2.5, .9, 2.5, 4.3, .2, True, 2.75)
    for x in (-2.5, -.85, .85, 2.5):
        k.column(x, -.15, 0, 2.45, .16, 'plain', (.80, .40, .26), 0, 7, 1.25, ctint=(1.05, .98, .84))
    k.box(-2.75, 2.75, -.35, .75, 2.4, 2.72, 'plaster', top='mud', tint=LIME)
    k.frieze(-2.75, 2.75, -.35, .75, 2.42, 'zigzag', .3, .02)
    for i, x in enumerate((-1.8, 0, 1.8)):
        awning(k, x - .85, x + .85, -2.1 - .15 * (i % 2), -.3, 2.3, .55)
        k.box(x - .65, x + .65, -1.5, -1.0, 0, .68, 'planks', bevel=.03)
        k.put(P.goods, x, -1.25, .68, w=1.25, colours=[((.95, .36, .2),
              (1, .78, .3), (.5, .66, .28))[(i + j) % 3] for j in range(3)])
    for x, y, r in ((-2.5, -2.5, .3), (-2.0, -2.65, .22), (.9, -2.5, .26), (2.5, -2.5, .28), (2.1, -2.7, .2)):
        k.jar(x, y, 0, r, r * 2.8, (.80, .48, .30) if r > .23 else (.9, .62, .36))
    k.sack(-.7, -2.45, 0, .24)
    k.crate(-.2, -2.55, 0, .45, 14)
    roof_life(k, -2.2, 1.4, 4.5, 'jp')
    roof_life(k, -1.0, 2.2, 4.5, 'm')
    roof_life(k, -2.2, .2, 2.72, 'jsj')


@model('archery-range-bronze')
def archery_range(k):
    # butts before a painted wall, the bowmen shoot from under a striped shade
    P.yard(k, -3.8, 3.8, -3.8, 3, tint=(1.05, 1.0, .93))
    k.box(-1.4, 3.8, 3.0, 3.6, 0, 2.6, 'mud', tint=OCHRE, top='plaster', batter=.05)
    k.frieze(-1.4, 3.8, 3.0, 3.6, 1.95, 'zigzag', .5, .02)
    steps(k, -1.35, 3.75, 3.05, 3.5, 2.58, 6, 'mud', OCHRE)
    for x in (-.5, 1.2, 2.9):
        k.put(P.target, x, 2.2, 0, rot=0, scale=1.35)
    block(k, -3.8, -1.6, -.2, 3.7, 0, 2.8, ('d',), ('DD ',), ('w w',))
    block(k, -3.6, -1.8, 1.2, 3.5, 2.85, 1.8, ('l',), walls=LIMED)
    awning(k, -3.9, 1.2, -3.0, -.6, 2.9, .35)
    for x in (-3.75, -1.4, 1.1):
        k.pole([(x, -.6, 0), (x, -.6, 2.9)], .07, n=4)
    k.put(P.rack, -2.6, -1.0, 0, w=1.6, shields=2)
    k.put(P.rack, -.4, -.9, 0, w=1.1, shields=0)
    k.box(3.5, 3.85, -3.6, 3.1, 0, 1.1, 'mud', tint=OCHRE, top='plaster')
    k.put(P.target, 2.5, -2.2, 0, rot=35, scale=.95)
    for x, y, r in ((1.9, -3.3, .26), (2.4, -3.45, .2)):
        k.jar(x, y, 0, r, r * 2.8)
    k.put(P.palm, 3.1, .3, h=3.0)
    k.banner(-2.7, -.3, 2.6, .7, 1.2)
    roof_life(k, -3.3, .3, 2.85, 'js')
    roof_life(k, -3.1, 2.4, 4.65, 'm')


@model('stable-bronze')
def stable(k):
    # chariots before a row of stalls
    P.yard(k, -3.8, 3.8, -3.8, 1.5, tint=(1.02, .98, .9))
    block(k, -3.8, 3.8, 1.2, 3.8, 0, 2.7, ('DDDDD',), ('w w',), ('w w',))
    for i, t in enumerate(((.52, .34, .22), (.80, .74, .66), (.36, .25, .18), (.62, .42, .26))):
        x = -3.04 + i * 1.52 + (1.52 if i > 1 else 0)
        k.box(x - .5, x + .5, 1.12, 1.2, 0, .95, 'paintwood', own=1)
        k.put(P.horse_head, x, 1.3, 0, tint=t)
    block(k, 1.4, 3.6, 1.6, 3.6, 2.75, 1.7, ('w',), walls=LIMED)
    for x in (-3.2, -2.0, -.8):
        k.put(P.hay, x, 2.5, 2.75, r=.5)
    roof_life(k, .2, 1.8, 2.75, 'jj')
    roof_life(k, 2.1, 2.5, 4.5, 'mp')
    awning(k, -3.9, -1.5, -1.2, 1.2, 2.6, .4)
    k.put(P.chariot, 1.2, -1.9, 0, rot=20, scale=1.25)
    k.put(P.horse, .55, -3.0 + .2, 0, rot=20, scale=1.0, tint=(.80, .74, .66))
    k.put(P.chariot, -2.6, -.4, 0, rot=-8, scale=1.15)
    k.put(P.horse, -2.4, -2.6, 0, rot=60, scale=1.1)
    k.put(P.trough, 3.2, -.6, 0, rot=90)
    k.put(P.hay, 3.1, -2.8, r=.55)
    k.box(3.55, 3.85, -3.7, 1.2, 0, 1.0, 'mud', tint=OCHRE, top='plaster')
    k.box(-3.85, -3.55, -3.7, -1.5, 0, 1.0, 'mud', tint=OCHRE, top='plaster')
    k.jar(-3.2, -3.4, 0, .26, .74)


@model('siege-workshop-bronze')
def siege_workshop(k):
    # a ram rolls out of a high reed shed
    P.yard(k, -3.8, 3.8, -3.8, 3.6, tint=(1.0, .95, .88))
    k.box(-3.7, 1.6, 3.2, 3.7, 0, 3.4, 'mud', cap=True, tint=OCHRE)
    k.box(-3.75, -3.3, .2, 3.5, 0, 3.4, 'mud', cap=True, tint=OCHRE)
    for x in (-3.4, -.9, 1.4):
        k.beam((x, .1, 0), (x, .1, 3.7), .24, tint=(1.2, 1.1, .95))
    k.beam((-3.8, .1, 3.65), (1.8, .1, 3.65), .22, tint=(1.2, 1.1, .95))
    k.slope((-4.0, -.5, 3.3), (1.9, -.5, 3.3), (1.9, 3.7, 4.6), (-4.0, 3.7, 4.6), 'reed', 3, .08, .16, .08, 3)
    k.poly([(1.9, 3.7, 4.4), (-4.0, 3.7, 4.4), (-4.0, 3.7, 4.6), (1.9, 3.7, 4.6)], 'beam')
    block(k, 1.7, 3.8, .8, 3.7, 0, 2.8, ('o',), ('w w',))
    roof_life(k, 2.1, 1.4, 2.85, 'js')
    k.put(P.ram, -1.1, -1.8, 0, rot=10, scale=1.25)
    k.logs(2.6, -2.6, 0, 4, 1.9, .15, 75)
    k.put(P.wheel, -3.1, .15 - .4, .5, rot=0, r=.5)
    k.put(P.wheel, 3.3, -.4, .45, rot=-25, r=.45)
    k.box(-2.8, -.9, 1.4, 2.2, 0, .8, 'planks', bevel=.04)
    k.put(P.brazier, .6, 1.2, 0, h=.9)
    for x in (-2.3, .3):
        k.banner(x, -.02, 3.45, .65, 1.2)
    k.put(P.goods, -1.8, 1.8, .8, w=1.2, colours=((.6, .5, .4),))
    k.crate(3.2, -3.3, 0, .6, 15)


@model('tower-bronze')
def tower(k):
    k.box(-1.75, 1.75, -1.75, 1.75, 0, 1.0, 'ashlar', batter=.1, tint=LIME, cap=False)
    k.box(-1.6, 1.6, -1.6, 1.6, .95, 6.2, 'mud', batter=.28, cap=False, tint=OCHRE)
    k.box(-1.42, 1.42, -1.42, 1.42, 5.35, 5.75, 'cloth', own=1, cap=False)
    for s in SIDES:
        with k.side((-1.35, 1.35, -1.35, 1.35), s):
            for x in (-.9, -.3, .3, .9):
                k.beam((x, .1, 6.05), (x, -.3, 6.05), .16, tint=(1.15, 1.05, .95))
    k.box(-1.62, 1.62, -1.62, 1.62, 6.2, 6.55, 'plaster', top='mud', tint=LIME, bevel=.05)
    k.frieze(-1.62, 1.62, -1.62, 1.62, 6.22, 'zigzag', .3, .02)
    for s in SIDES:
        with k.side((-1.6, 1.6, -1.6, 1.6), s):
            steps(k, -1.58, 1.58, .02, .28, 6.5, 4)
    k.box(-.75, .75, -.75, .75, 6.4, 7.75, 'plaster', tint=LIME, cap=False)
    k.box(-.9, .9, -.9, .9, 7.7, 7.95, 'plaster', tint=LIME, top='mud', bevel=.04)
    with k.side((-.75, .75, -.75, .75), 'front'):
        k.arch(0, 0, 6.6, .5, .85, RED, 'dark', sill=False)
    with k.side((-1.62, 1.62, -1.62, 1.62), 'front'):
        k.door(0, -.10, 0, 1.0, 1.9, 'beam', (1.15, 1, .9), 'planks', (1, .85, .7), d=.16)
        for x in (-.55, .55):
            k.window(x, .12, 3.1, .36, .6, 'plain', RED, glass='dark', d=.1)
        k.window(0, .16, 4.3, .36, .6, 'plain', RED, glass='dark', d=.1)
        k.put(P.shield, -1.05, -.06, 1.7, r=.26)
        k.put(P.shield, 1.05, -.06, 1.7, r=.26)
    k.jar(1.55, -1.7, 0, .2, .58)
    k.pot(-1.55, -1.7, 0, .2)


@model('wall-and-gate-bronze', turns=True)
def gate(k):
    RAMPARTS['bronze'].gate(k)


@model('dock-bronze', turns=True, sea=True)
def dock(k):
    P.quay(k, 'planks', (1.05, .98, .9))
    block(k, -3.7, -.3, -.3, 2.8, .25, 2.7, ('G d',), ('w w',), ('w w',), ('w w',))
    block(k, -3.5, -1.5, .4, 2.6, 3.0, 1.8, ('w',), back=('w',), walls=LIMED)
    awning(k, -1.3, -.4, .3, 2.5, 4.2, .15, True, 2.95)
    awning(k, .1, 3.7, -.3, 2.7, 2.9, .4, True, .25)
    for x in (.3, 3.5):
        k.pole([(x, 2.6, .2), (x, 2.6, 2.9)], .07, n=4)
    k.put(P.ribs, 2.0, .7, .25, rot=0, L=3.2, w=1.3, h=.95)
    k.put(P.net, 2.6, -2.1, .28, rot=8)
    k.put(P.boat, 2.9, -5.0, -.5, rot=6, L=3.4, w=1.05, sail=True)
    k.put(P.boat, -2.9, -4.9, -.5, rot=-5, L=2.4, w=.85)
    for x, y, r in ((-.9, -1.3, .3), (-.3, -1.5, .25), (-2.9, -1.6, .28), (-2.4, -1.9, .22)):
        k.jar(x, y, .28, r, r * 2.8)
    k.put(P.goods, -1.6, -2.2, .28, w=1.2, colours=((.8, .8, .76),))
    k.put(P.brazier, 1.2, -6.5, .28, h=1.0)
    k.sack(-1.1, -4.0, .28, .24)
    k.crate(1.0, -4.2, .28, .5, 15)
    roof_life(k, -1.1, 1.0, 3.0, 'j')
