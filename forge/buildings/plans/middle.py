"""The middle age: rubble below, timber frames above, steep tiled roofs."""
import math
import props as P
from plans import model
from ramparts import AGES as RAMPARTS
from styles import GREY, LIME, MIDDLE as S, N, RED, SHINGLED, THATCHED, crown, hall, merlons

cos, sin, pi = math.cos, math.sin, math.pi
CREAM = (1.10, 1.06, .98)
ST = (1.08, 1.05, 1.0)
GOLD = (1.0, .80, .36)
STONE = [('stone', ST)]


def spire(k, x, y, z, r=.3, h=1.6, mat='slate', n=8):
    k.lathe([(r * 1.25, z - .12), (r * 1.2, z + .05), (r * .55, z + h * .5), (0, z + h)], n, mat, x, y)
    k.lathe([(.05, z + h - .1), (.09, z + h + .05), (0, z + h + .35)], 4, 'plain', x, y, tint=GOLD)


@model('town-centre-imperial')
def town_centre(k):
    P.yard(k, -4.9, 4.9, -4.9, .5, 'paving', (.98, .95, .88))
    # the guildhall stands behind, its tower in the middle carries the flag
    hall(k, S, -4.7, -1.0, .4, 4.6, (2.5, 2.0), roof='y', rise=2.3,
         front=('s d', 's s s'), right=(), left=('w w', 's s s'), jetty=.14, end='w')
    hall(k, S, 1.0, 4.7, .9, 4.7, (2.5, 2.0), roof='x', rise=2.0, front=('l l l', 's s'), right=('w w', 's s'), jetty=.12)
    hall(k, S, -1.5, 1.5, -1.4, 1.8, (3.2, 2.6, 2.2), roof=None, walls=STONE,
         front=('A', ' l l ', ''), right=('', 'l', ''), left=('', 'l', ''))
    k.box(-1.72, 1.72, -1.62, 2.02, 7.8, 8.2, 'stone', tint=ST, bevel=.06)
    k.box(-1.5, 1.5, -1.4, 1.8, 8.1, 9.3, 'plaster', tint=CREAM, cap=False)
    for side in ('front', 'right', 'left'):
        with k.side((-1.5, 1.5, -1.4, 1.8), side):
            k.timber(-1.42, 1.42, 0, 8.15, 9.3, 3, False, .16, .06)
            k.arch(-.5, 0, 8.35, .5, .75, LIME, 'dark', sill=False)
            k.arch(.5, 0, 8.35, .5, .75, LIME, 'dark', sill=False)
    with k.side((-1.5, 1.5, -1.4, 1.8), 'front'):                       # clock and banners
        k.poly([(.62 * cos(i * pi / 6), -.08, 6.95 + .62 * sin(i * pi / 6)) for i in range(12)], 'plain', (.55, .42, .26))
        k.poly([(.50 * cos(i * pi / 6), -.10, 6.95 + .50 * sin(i * pi / 6)) for i in range(12)], 'cloth', own=1)
        k.beam((0, -.10, 6.95), (0, -.10, 7.34), .07, .02, 'plain', GOLD, n=N)
        k.beam((0, -.10, 6.95), (.26, -.10, 6.86), .07, .02, 'plain', GOLD, n=N)
        k.banner(-1.08, -.06, 5.5, .52, 2.0)
        k.banner(1.08, -.06, 5.5, .52, 2.0)
    S.cover(k, (-1.5, 1.5, -1.4, 1.8), 9.3, 'pyr', 3.0, ('plaster', CREAM), .34)
    for q in (-1, 1):
        spire(k, q * 1.62, -1.52, 8.2, .26, 1.5)
    k.chimney(1.85, 1.6, 5.0, 9.6, .62, .62, 'stone', 2, ST)
    k.chimney(-3.9, 3.4, 5.0, 7.2, .5, .5, 'stone', 1, ST)
    # life in the square
    k.put(P.fountain, -2.9, -2.4, .05, r=1.15, mat='stone')
    k.put(P.stall, 3.3, -1.7, .05, w=2.3, d=1.5, h=1.95)
    k.put(P.cart, 1.6, -3.6, .05, rot=65, load='barrels')
    k.put(P.statue, -.2, -3.9, .05, h=.8)
    k.barrel(4.4, -3.3, .05, .28, .78)
    k.barrel(4.45, -3.95, .05, .28, .78)
    k.crate(3.8, -4.2, .05, .6, 12)
    k.put(P.tree, -4.3, -4.0, .05, h=2.4, r=.75)
    k.put(P.lamp, -1.9, -2.0, .05, h=2.0)
    k.put(P.lamp, 1.95, -1.95, .05, h=2.0)
    with k.at(-2.85, .4, 0):
        k.ivy(-1.5, -.02, 0, 1.0, 3.4)


@model('settlement-middle')
def settlement(k):
    # a village green: hall in the middle, barn, cottage, well and garden around
    with k.at(0, -0.6, 0):
        hall(k, S, -2.3, 2.3, -.9, 2.3, (2.3, 1.8), roof='x', rise=2.5,
             front=('w o s', ' s s s '), right=('w', 's s'), left=('w', 's s'), jetty=.15)
        k.dormer(-1.1, -.75, 4.75, .95, .62, 1.1, 'tile', 'plaster', CREAM, RED)
        k.dormer(1.1, -.75, 4.75, .95, .62, 1.1, 'tile', 'plaster', CREAM, RED)
        k.chimney(1.75, 1.4, 3.8, 5.95, .62, .62, 'stone', 1, ST)
        k.banner(0, -1.12, 4.05, .75, 1.0)
    hall(k, THATCHED, -4.8, -2.7, 1.2, 4.6, (2.3,), roof='y', rise=1.5, front=('g',), walls=[('planks', (1.1, 1, .9))], end='D')
    hall(k, THATCHED, 2.9, 4.8, .6, 3.2, (2.1,), roof='y', rise=1.4, front=('so',), right=('s w',), walls=[('plaster', CREAM)])
    k.put(P.well, -2.6, -2.9, roof='tile')
    k.fence([(-4.8, -1.0), (-4.85, -4.7), (-1.3, -4.85)], .75, .8)
    k.fence([(1.3, -4.85), (4.8, -4.7), (4.85, -.4)], .75, .8)
    for i in range(4):                                                   # cabbages in rows
        k.box(2.2, 4.4, -4.2 + i * .72, -3.85 + i * .72, 0, .12, 'dirt', tint=(.72, .66, .58), bevel=.05)
        for j in range(5):
            k.bush(2.45 + j * .44, -4.03 + i * .72, .08, .17, .22, (1.1, 1.2, 1.0))
    k.put(P.cart, -3.9, -3.4, 0, rot=150, load='hay')
    k.put(P.laundry, 3.8, -.4, 0, rot=8)
    k.put(P.tree, 4.3, 4.2, h=2.7, r=.8)
    k.put(P.tree, -.6, 4.2, h=3.0, r=.95)
    k.put(P.hay, -2.2, 3.9, r=.6)
    k.logs(1.6, 3.6, 0, 4, 1.1, .11, 80)
    k.barrel(-2.65, -1.4, 0, .24, .66)
    k.crate(2.65, -1.1, 0, .45, 20)
    with k.at(0, -1.55, 0):
        k.ivy(-2.1, 0, 0, .8, 2.2)


@model('house-imperial', turns=True)
def house(k):
    n = N
    k.box(-1.45, 1.45, -1.40, 1.45, 0, 2.1, 'stone', cap=False, batter=.04, tint=(1.1, 1.07, 1.0))
    X0, X1, Y0, Y1, Z0, Z1 = -1.62, 1.62, -1.72, 1.60, 2.1, 3.75
    k.box(X0, X1, Y0, Y1, Z0, Z1 + .08, 'plaster', cap=False, tint=CREAM)
    for i in range(6):                                                                  # jetty beams
        x = -1.45 + i * .58
        k.beam((x, -1.2, 2.02), (x, -1.86, 2.02), .17)
    rise = 2.05
    for yaw, X, half, posts in ((0, -Y0, 1.62, 2), (180, Y1, 1.62, 3)):                   # gable sides
        with k.at(0, 0, 0, yaw):
            k.timber(-half, half, -X, Z0, Z1, posts, posts == 3, w=.18, d=.07)
            k.beam((0, -X, Z1), (0, -X, Z1 + rise - .3), .17, .07, n=n)
            k.beam((-.95, -X, Z1 + .78), (.95, -X, Z1 + .78), .16, .07, n=n)
            for q in (-1, 1):
                k.beam((q * .95, -X, Z1 + .05), (q * .18, -X, Z1 + .72), .14, .06, n=n)
    for yaw, X in ((90, X1), (-90, -X0)):
        with k.at(0, 0, 0, yaw):
            k.timber(-1.6 if yaw < 0 else -1.7, 1.7 if yaw < 0 else 1.6, -X, Z0, Z1 - .22, 3, w=.18, d=.07)
            k.window(0, -X - .02, 2.55, .62, .75, shut=(1, 1, 1), sown=1, glass='leaded')
            k.window(-.1, -1.43, .85, .55, .7, glass='leaded')
    with k.at(180 * 0, 0, 0, 180):                                                      # the back has its own door
        k.door(.5, -1.45, 0, .85, 1.75, mat='paintwood', own=1)
        k.window(-.6, -1.45, .85, .6, .7, glass='leaded')
        k.window(-.55, -Y1 - .02, 2.58, .56, .72, shut=(1, 1, 1), sown=1, glass='leaded')
    with k.at(rot=90):
        k.gable(Y0, Y1, -X1, -X0, Z1 + .07, rise, .30, .30, 'tile', 7, 'plaster',
                CREAM, .14, 4, .20, (.66, .33, .22), step=.08, eave=.16, cap=.13)
    with k.at(rot=-90):                                                                 # window in the sunlit roof side
        k.dormer(.35, -1.05, 4.42, .84, .56, .85, 'tile', 'plaster', CREAM, (.66, .33, .22), shut=None)
    with k.at(0, -1.40, 0):
        k.arch(-.55, 0, 0, 1.0, 1.88, (1, .96, .88), 'planks', (1.05, .86, .70), 'ashlar', .10, False)
        k.window(.72, 0, .95, .66, .72, shut=(1, 1, 1), sown=1, glass='leaded')
        k.box(.35, 1.10, -.30, -.06, .66, .86, 'planks')
        k.bush(.52, -.20, .82, .17, .26, (1.2, .8, .8))
        k.bush(.78, -.20, .82, .17, .28)
        k.bush(1.0, -.2, .82, .14, .24, (1.3, 1.0, .7))
    with k.at(0, Y0, 0):
        k.window(-.82, -.04, 2.58, .60, .74, shut=(1, 1, 1), sown=1, glass='leaded')
        k.window(.82, -.04, 2.58, .60, .74, shut=(1, 1, 1), sown=1, glass='leaded')
        k.window(0, -.09, 4.02, .40, .50)
    k.chimney(.72, .45, 3.9, 5.75, .58, .58, 'stone', 1, (1.1, 1.06, 1))
    k.ivy(-1.22, -1.40, 0, .75, 1.9)
    k.barrel(1.62, -1.66, 0, .25, .68)
    k.crate(1.15, -1.76, 0, .42, 15)
    with k.at(1.45, .4, 0, 90):
        k.logs(.2, -.24, 0, 4, .42, .10)
    with k.at(-1.45, 0, 0, -90):
        k.ivy(.9, 0, 0, .8, 1.8)
        k.barrel(-.7, -.28, 0, .22, .62)
        k.sack(-.15, -.28, 0, .22)
    k.bush(-1.65, -1.65, 0, .26)


@model('barracks-middle')
def barracks(k):
    # long quarters behind, a strong tower on the left, the drill yard in front
    P.yard(k, -1.8, 3.8, -3.9, .8, tint=(1.05, 1.0, .95))
    hall(k, S, -1.4, 3.8, .6, 3.7, (2.5, 1.9), roof='x', rise=2.0, front=('vavlv', 's s s'), right=('w w', 's s'), jetty=.13)
    hall(k, S, -3.8, -1.0, -.4, 2.9, (2.8, 2.5), roof=None, walls=STONE, front=('a', 'l l'), left=('v v', 'v v'), own_band=4.75)
    k.box(-4.0, -.8, -.6, 3.1, 5.2, 5.6, 'stone', top='paving', tint=ST, bevel=.04)
    crown(k, -3.85, -.95, -.45, 2.95, 5.55)
    with k.at(-2.4, -.42, 0):
        k.banner(0, -.05, 5.05, .95, 1.7)
    for x in (-3.8, -1.0):
        k.box(x - .28, x + .28, -.72, -.2, 0, 3.6, 'stone', tint=ST, batter=.12)
    k.box(-3.9, -3.5, -3.8, -.5, 0, 1.3, 'stone', tint=ST, top='ashlar')
    k.box(3.55, 3.95, -3.8, .5, 0, 1.3, 'stone', tint=ST, top='ashlar')
    k.box(-3.9, -1.4, -3.9, -3.5, 0, 1.3, 'stone', tint=ST, top='ashlar')
    k.box(1.6, 3.95, -3.9, -3.5, 0, 1.3, 'stone', tint=ST, top='ashlar')
    for x in (-1.4, 1.6):
        k.box(x - .28, x + .28, -3.98, -3.42, 0, 1.9, 'stone', tint=ST, top='ashlar', bevel=.08)
        k.banner(x, -3.75, 3.6, .55, 1.2, 1.8)
    k.put(P.dummy, -.2, -1.7, 0, rot=10)
    k.put(P.dummy, 1.2, -1.5, 0, rot=-12)
    k.put(P.rack, 2.7, .25, 0, w=1.6)
    k.put(P.target, 2.75, -2.2, 0, rot=-18, scale=.85)
    k.put(P.rack, -2.5, -2.4, 0, rot=0, w=1.5, shields=2)
    k.barrel(3.2, -3.1, 0, .25, .7)
    k.chimney(2.6, 2.7, 4.4, 7.0, .55, .55, 'stone', 1, ST)


@model('granary-middle')
def granary(k):
    # a tall barn on staddle stones with a hoist, a round dovecote beside it
    for x in (-2.2, -.7, .8):
        for y in (-.7, .9, 2.5):
            k.lathe([(.22, 0), (.17, .5), (.36, .58), (.30, .72)], 7, 'stone', x, y, tint=ST)
    k.box(-2.6, 1.2, -1.1, 2.8, .7, .92, 'planks', tint=(1, .9, .8))
    hall(k, SHINGLED, -2.4, 1.0, -.9, 2.6, (2.2,), z=.9, roof='y', rise=2.6, front=('d',),
         right=('w w',), left=('w w',), walls=[('plaster', CREAM)], over=.45, end='d')
    for s in ('front', 'right', 'left'):
        with k.side((-2.4, 1.0, -.9, 2.6), s):
            k.timber(-1.65, 1.65, 0, .95, 3.05, 3, True, .17, .06)
    k.beam((-.7, -.4, 5.3), (-.7, -1.75, 5.3), .16)                       # hoist
    k.pole([(-.7, -1.65, 5.25), (-.7, -1.65, 2.6)], .025, n=3, mat='plain', tint=(.85, .75, .55))
    k.sack(-.7, -1.65, 2.1, .28)
    k.banner(.55, -1.0, 3.0, .5, 1.0)
    k.stairs(-1.15, -.25, -1.75, -1.0, 0, .9, 4, 'planks', 0)
    k.lathe([(.92, 0), (.85, 2.6), (.98, 2.7)], 10, 'stone', 2.0, 1.6, tint=ST)
    k.lathe([(1.18, 2.55), (1.12, 2.72), (.62, 3.55), (0, 4.3)], 10, 'shingle', 2.0, 1.6)
    k.lathe([(.05, 4.2), (.10, 4.35), (0, 4.6)], 4, 'plain', 2.0, 1.6, tint=GOLD)
    for a in (-.5, 0, .5):
        with k.at(2.0, 1.6, 0, a * 60):
            k.poly([(-.12, -.93, 1.9), (.12, -.93, 1.9), (.12, -.92, 2.2), (-.12, -.92, 2.2)], 'dark')
    with k.at(2.0, .70, 0):
        k.door(0, -.04, 0, .7, 1.5, mat='paintwood', own=1)
    k.put(P.cart, 1.75, -1.6, 0, rot=25, load='sacks')
    for x, y, r in ((-1.9, -2.2, .28), (-2.35, -1.8, .25), (-2.4, -2.45, .27)):
        k.sack(x, y, 0, r)
    k.sack(-2.1, -2.15, .38, .25, (.9, .78, .55))
    k.barrel(-1.2, -2.5, 0, .24, .66)
    k.put(P.hay, 2.4, 2.5 - 5.0, r=.42)


@model('market-middle')
def market(k):
    # open hall on stone arches, a bell turret, striped stalls all around
    P.yard(k, -2.9, 2.9, -2.9, 2.8, 'paving')
    for x in (-1.9, -.65, .65, 1.9):
        for y in (-.1, 2.3):
            k.box(x - .19, x + .19, y - .19, y + .19, 0, 2.2, 'stone', tint=ST, cap=False)
            for q in (-1, 1):
                if abs(x + q * .4) < 2.2:
                    k.beam((x, y, 1.75), (x + q * .42, y, 2.25), .13)
    k.poly([(-1.9, 2.2, .1), (1.9, 2.2, .1), (1.9, 2.2, 2.2), (-1.9, 2.2, 2.2)], 'dark', (1.6, 1.4, 1.2))
    hall(k, S, -2.15, 2.15, -.35, 2.5, (1.45,), z=2.25, roof='x', rise=1.75,
         front=('s s s',), right=('s s',), left=('s s',), walls=[('plaster', CREAM)])
    for s, L in (('front', 2.1), ('right', 1.38), ('left', 1.38)):
        with k.side((-2.15, 2.15, -.35, 2.5), s):
            k.timber(-L, L, 0, 2.27, 3.6, 3, False, .16, .06)
    k.box(-.42, .42, .68, 1.52, 5.0, 6.0, 'plaster', cap=False, tint=CREAM)
    for q in (-1, 1):
        k.beam((q * .4, .66, 5.0), (q * .4, .66, 6.0), .12, .05, n=N)
    k.poly([(-.24, .66, 5.3), (.24, .66, 5.3), (.24, .66, 5.9), (-.24, .66, 5.9)], 'dark')
    k.lathe([(.70, 5.95), (0, 7.0)], 4, 'slate', 0, 1.1, pi / 4, False)
    k.lathe([(.05, 6.9), (.10, 7.05), (0, 7.3)], 4, 'plain', 0, 1.1, tint=GOLD)
    k.put(P.stall, -1.75, -1.6, .05, rot=4, w=1.9, d=1.3, h=1.75)
    k.put(P.stall, 1.6, -1.7, .05, rot=-5, w=2.1, d=1.3, h=1.75)
    k.put(P.goods, 0, .3, .05, w=2.2)
    for x, y in ((-.25, -2.3), (.2, -2.5)):
        k.barrel(x, y, .05, .23, .62)
    k.crate(2.5, -.5, .05, .5, 10)
    k.crate(-2.55, .2, .05, .55, -8)
    k.sack(-2.5, -.45, .05, .24)
    k.sack(0, -1.5, .05, .24)


@model('archery-range-middle')
def archery_range(k):
    # butts stand before an earth bank, the archers' gallery runs down the left side
    P.yard(k, -1.8, 3.9, -3.9, 3.3, tint=(.98, .98, .82))
    k.prism([(-1.5, 2.5), (3.9, 2.5), (3.9, 3.9), (-1.5, 3.9)], 0, 2.0, 'leaf', batter=.45, tint=(1.05, 1.05, .8))
    for i, x in enumerate((-.5, 1.2, 2.9)):
        k.put(P.target, x, 1.9 - .25 * (i % 2), 0, 0, 1.35)
    hall(k, S, -3.85, -1.8, -3.0, 3.6, (2.2, 1.7), roof='y', rise=1.6, front=('a', 's'),
         right=('DDD', 's s s'), left=('w w w', 's s'), jetty=.1, end='w')
    for q in range(3):
        k.put(P.rack, -1.35, -2.1 + q * 1.6, 0, rot=90, w=1.1, shields=1)
    k.fence([(-1.5, -3.7), (3.85, -3.75), (3.9, 2.5)], .8, .85)
    k.banner(-2.85, -3.15, 3.6, .8, 1.3)
    for x in (-.9, 3.85):
        k.banner(x, -3.7, 3.3, .55, 1.3, 0)
    k.put(P.target, 3.0, -2.0, 0, rot=40, scale=.9)
    k.put(P.hay, 2.8, .2, r=.55)
    k.barrel(-1.2, -3.2, 0, .24, .66)
    for i in range(5):                                                   # arrows in a barrel
        k.pole([(-1.2 + .1 * cos(i * 1.3), -3.2 + .1 * sin(i * 1.3), .5), (-1.2 + .2 * cos(i * 1.3), - \
               3.2 + .2 * sin(i * 1.3), 1.15)], .02, n=3, mat='plain', tint=(1.05, .95, .8))
    k.put(P.dummy, .6, -2.4, 0, rot=15)


@model('stable-middle')
def stable(k):
    # stalls around a yard, a hay loft with a dormer over them
    P.yard(k, -2.0, 3.9, -3.9, 1.2)
    hall(k, THATCHED, -3.85, 3.85, 1.0, 3.8, (2.5,), roof='x', rise=2.4, front=('DDDDD',),
         right=('w w',), left=('w w',), walls=[('plaster', CREAM)], over=.45)
    with k.at(0, 1.0, 0):
        k.timber(-3.8, 3.8, 0, 0, 2.5, 5, False, .2, .08)
        for i, t in enumerate(((.52, .34, .22), (.80, .74, .66), (.36, .25, .18), (.62, .42, .26))):
            x = -3.08 + i * 1.54 + (1.54 if i > 1 else 0)
            k.box(x - .5, x + .5, -.07, .0, 0, 1.05, 'paintwood', own=1)
            k.put(P.horse_head, x, .1, 0, tint=t)
    k.dormer(0, 1.3, 3.15, 1.5, 1.25, 1.6, 'thatch', 'planks', (1.1, 1, .9), (.70, .55, .32), glass='dark')
    k.put(P.hay, 0, 1.15, 3.1, r=.45)
    hall(k, THATCHED, -3.85, -1.9, -3.2, 1.4, (2.3,), roof='y', rise=1.5, front=('a',), right=('D D',), left=('w w w',), end='w')
    k.fence([(-1.8, -3.75), (.3, -3.8)], .95, .8)
    k.fence([(2.0, -3.8), (3.8, -3.8), (3.85, 1.0)], .95, .8)
    k.put(P.horse, 1.7, -1.3, 0, rot=40, scale=1.15)
    k.put(P.horse, -.3, -2.3, 0, rot=-35, scale=1.1, tint=(.80, .74, .66))
    k.put(P.trough, 3.1, -.6, 0, rot=90)
    k.put(P.hay, 3.1, -2.7, r=.55)
    k.put(P.wheel, -1.65, .2, .45, rot=90)
    k.banner(-2.85, -3.28, 3.2, .7, 1.2)


@model('siege-workshop-middle')
def siege_workshop(k):
    # a great open timber hall; an engine stands finished before it
    P.yard(k, -3.9, 3.9, -3.9, 1.2, tint=(.95, .92, .86))
    for x in (-3.5, -1.2, 1.2, 3.5):
        k.beam((x, .2, 0), (x, .2, 3.4), .26)
        for q in (-1, 1):
            if abs(x + q) < 3.6:
                k.beam((x, .2, 2.5), (x + q * .9, .2, 3.4), .16)
    k.box(-3.7, 3.7, 3.3, 3.7, 0, 3.4, 'stone', cap=False, tint=ST)
    k.box(-3.75, -3.4, .4, 3.6, 0, 3.4, 'stone', cap=False, tint=ST)
    k.box(3.4, 3.75, .4, 3.6, 0, 3.4, 'stone', cap=False, tint=ST)
    k.poly([(-3.4, 3.28, 0), (3.4, 3.28, 0), (3.4, 3.28, 3.4), (-3.4, 3.28, 3.4)], 'planks', (.6, .52, .45))
    SHINGLED.cover(k, (-3.7, 3.7, .1, 3.7), 3.4, 'x', 2.3, ('planks', (1.05, .95, .85)), .4)
    k.beam((-3.7, .1, 3.42), (3.7, .1, 3.42), .3, .14, n=N)
    k.dormer(-1.6, .6, 4.1, 1.2, .8, 1.3, 'shingle', 'planks', (1.1, 1, .9), (.46, .40, .33), glass='dark')
    k.chimney(2.6, 2.6, 3.6, 7.2, .95, .95, 'stone', 2, ST)
    k.put(P.catapult, -1.5, -1.9, 0, rot=12, scale=1.12)
    k.put(P.bolt_thrower, 2.3, -2.2, 0, rot=-20, scale=1.2)
    k.put(P.wheel, 3.3, .0, .6, rot=0, r=.6)
    k.put(P.wheel, 2.4, .05, .5, rot=0, r=.5)
    k.logs(-3.3, -2.9, 0, 4, 1.6, .14, 10)
    k.box(-.2, 1.6, 1.2, 2.0, 0, .85, 'planks', bevel=.04)
    k.put(P.fire, 2.4, 1.6, .3, r=.4)
    for x in (-2.4, 0, 2.4):
        k.banner(x, -.03, 3.25, .62, 1.0)
    for i in range(6):
        k.rock(.55 + .34 * (i % 3), -3.3 + .3 * (i // 3), .2, tint=(.66, .62, .55))


@model('tower-middle')
def tower(k):
    k.lathe([(1.85, 0), (1.62, 1.0), (1.45, 5.6)], 12, 'stone', tint=ST)
    k.lathe([(1.45, 5.5), (1.9, 6.1), (1.9, 6.3)], 12, 'stone', tint=(1.0, .97, .92))
    k.lathe([(1.86, 6.25), (1.90, 7.7)], 12, 'planks', smooth=False, tint=(1.1, .98, .88))                    # timber gallery
    k.lathe([(1.93, 6.3), (1.93, 6.62)], 12, 'cloth', own=1, smooth=False)
    for i in range(12):
        a = i * pi / 6
        k.beam((1.90 * cos(a), 1.90 * sin(a), 6.25), (1.93 * cos(a), 1.93 * sin(a), 7.75), .14, ends=False)
        with k.at(rot=i * 30 + 15):
            k.poly([(-.16, -1.885, 6.95), (.16, -1.885, 6.95), (.16, -1.89, 7.4), (-.16, -1.89, 7.4)], 'dark')
    k.lathe([(2.0, 7.55), (1.97, 7.72), (1.45, 8.45), (.85, 9.5), (.2, 10.6), (0, 10.75)], 12, 'tile')
    with k.at(0, -1.62, 0):
        k.arch(0, -.12, 0, 1.0, 1.95, ST, 'planks', (1, .85, .7), 'ashlar', .14, False)
        k.box(-.7, .7, -.42, 0, 0, .12, 'ashlar')
    for z, r in ((3.0, 1.57), (4.6, 1.50)):
        for a in (-40, 0, 40, 90, -90):
            with k.at(rot=a):
                k.poly([(-.10, -r - .02, z), (.10, -r - .02, z), (.10, -r + .0, z + .8), (-.10, -r + .0, z + .8)], 'dark')
    k.banner(0, -1.62, 5.3, .8, 1.5)
    k.barrel(1.5, -1.5, 0, .22, .62)
    k.crate(-1.45, -1.55, 0, .42, 20)
    with k.at(0, 0, 0, -50):
        k.ivy(0, -1.66, 0, 1.1, 2.6)


@model('wall-and-gate-middle', turns=True)
def gate(k):
    RAMPARTS['middle'].gate(k)


@model('fortress-middle')
def fortress(k):
    D = 4.9
    k.poly([(-D, -D, .04), (D, -D, .04), (D, D, .04), (-D, D, .04)], 'paving', (.95, .90, .80), dens=.5)
    for x0, x1, y0, y1 in ((-D, -1.7, -5.2, -4.5), (1.7, D, -5.2, -4.5),
                           (-D, D, 4.5, 5.2), (-5.2, -4.5, -D, D), (4.5, 5.2, -D, D)):
        k.box(x0, x1, y0, y1, 0, 3.4, 'stone', top='paving', tint=ST, batter=.05)
    for a, b in (((-3.9, -5.05), (-1.8, -5.05)), ((1.8, -5.05), (3.9, -5.05)), ((-3.9, 5.05),
                 (3.9, 5.05)), ((-5.05, -3.9), (-5.05, 3.9)), ((5.05, -3.9), (5.05, 3.9))):
        merlons(k, a, b, 3.35)
    for x, y, h in ((-4.85, -4.85, 5.2), (4.85, -4.85, 5.2), (-4.85, 4.85,
                    5.9), (4.85, 4.85, 5.9)):                  # corner towers
        k.lathe([(1.12, 0), (1.0, .9), (.96, h - .6), (1.12, h - .3), (1.12, h)], 10, 'stone', x, y, tint=ST)
        k.lathe([(1.32, h - .12), (1.26, h + .08), (.62, h + 1.25), (0, h + 2.5)], 10, 'slate', x, y, tint=(.95, .98, 1.02))
        k.lathe([(.05, h + 2.4), (0, h + 3.0)], 4, 'plain', x, y, tint=GOLD)
        with k.at(x, y - .98, 0):
            k.poly([(-.12, -.03, 2.6), (.12, -.03, 2.6), (.12, -.03, 3.6), (-.12, -.03, 3.6)], 'dark')
    k.box(-1.75, 1.75, -5.45, -3.9, 0, 4.6, 'stone', top='paving', tint=ST, batter=.05)                                # gatehouse
    for a, b in (((-1.6, -5.25), (1.6, -5.25)), ((-1.6, -4.05), (1.6, -4.05)),
                 ((-1.55, -5.1), (-1.55, -4.2)), ((1.55, -5.1), (1.55, -4.2))):
        merlons(k, a, b, 4.55)
    for q in (-1, 1):
        k.lathe([(.66, 0), (.60, .8), (.58, 5.0), (.70, 5.2), (.70, 5.6)], 8, 'stone', q * 1.6, -5.3, tint=ST)
        k.lathe([(.86, 5.55), (0, 7.0)], 8, 'slate', q * 1.6, -5.3)
    with k.at(0, -5.45, 0):
        k.arch(0, -.02, 0, 1.75, 2.7, ST, 'planks', (1, .85, .72), 'ashlar', .16, False)
        for i in range(4):
            k.beam((-.66 + i * .44, -.05, .05), (-.66 + i * .44, -.05, 2.5), .07, .05, 'iron', n=N)
        k.banner(0, -.12, 4.4, .95, 1.2)
    k.box(-2.1, 2.1, -2.0, 2.0, 0, 8.0, 'ashlar', tint=(1.06, 1.03, .98),
          batter=.10, cap=False)                         # the keep, in the middle
    for x in (-2.0, 2.0):
        for y in (-1.9, 1.9):
            k.lathe([(.55, 0), (.5, 8.0), (.62, 8.2), (.62, 9.0)], 8, 'ashlar', x, y, tint=ST)
            k.lathe([(.78, 8.95), (0, 10.3)], 8, 'slate', x, y)
    k.box(-2.2, 2.2, -2.1, 2.1, 7.7, 8.15, 'ashlar', tint=ST, top='paving')
    crown(k, -1.5, 1.5, -1.98, 1.98, 8.1, 'ashlar')
    k.hip(-1.6, 1.6, -1.5, 1.5, 8.3, 3.0, .05, 'slate', 5, 1.5, 3, rtint=GREY)
    with k.at(0, -2.0, 0):
        for x in (-1.0, 0, 1.0):
            k.arch(x, 0, 5.4, .55, 1.3, ST, 'leaded', sill=True)
        k.banner(-.75, -.1, 4.9, .75, 2.1)
        k.banner(.75, -.1, 4.9, .75, 2.1)
        k.arch(0, 0, 0, 1.0, 1.9, ST, 'planks', sill=False)
    hall(k, S, 2.7, 4.4, .8, 4.3, (2.2,), roof='y', rise=1.4, front=('o',), walls=[('plaster', CREAM)])
    hall(k, S, -4.4, -2.8, .4, 4.3, (2.2,), roof='y', rise=1.4, front=('w',), walls=[('plaster', CREAM)])
    k.logs(3.6, -2.2, .04, 4, 1.2, .13, 20)
    k.put(P.catapult, -3.1, -2.6, .04, rot=-15, scale=.85)
    k.put(P.rack, 3.3, -.6, .04, rot=0, w=1.3, shields=1)


@model('dock-middle', turns=True, sea=True)
def dock(k):
    """The quay house on land, a crane and a pier on piles."""
    P.quay(k, 'planks', (1, .94, .86))
    hall(k, S, -3.7, -.2, -.4, 2.9, (2.4, 1.8), roof='y', rise=2.0, front=('G', 's s'),
         right=('w w', 's s'), left=('w w', 's s'), back=('w d', 's s'), jetty=.12, end='w')
    hall(k, S, .2, 3.7, .5, 2.9, (2.2,), roof='x', rise=1.5, front=('D o',), right=('w',), back=('w w',),
         walls=[('planks', (1.1, 1, .9))])
    k.put(P.crane, 1.35, -3.3, .3, rot=-52, h=4.4, reach=2.6)
    k.put(P.net, 3.0, -.6, .3, rot=10)
    k.put(P.boat, 3.1, -5.0, -.45, rot=8, L=3.2, w=1.0, sail=True)
    k.put(P.boat, -3.2, -5.2, -.45, rot=-4, L=2.6, w=.9)
    k.barrel(-.6, -2.2, .3, .27, .74)
    k.barrel(-1.2, -2.4, .3, .27, .74)
    k.crate(.2, -1.9, .3, .65, 12)
    k.crate(2.6, -2.2, .3, .6, -14)
    k.crate(2.62, -2.2, .82, .45, 10)
    k.banner(-1.95, -.66, 3.9, .8, 1.2)
    k.put(P.lamp, -1.2, -6.6, .3, h=1.9)
    k.sack(.3, -2.6, .3, .27)
