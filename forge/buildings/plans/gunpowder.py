"""The gunpowder age: brick with stone bands, stepped gables, onion spires, guns on wheels."""
import math
import props as P
from kit import ngon
from plans import model
from ramparts import AGES as RAMPARTS
from styles import GREY, GUNPOWDER as S, N, RED, SIDES, SLATED, hall, merlons

cos, sin, pi = math.cos, math.sin, math.pi
T = S.T
BRICK = S.walls[0]
GOLD = (1.0, .80, .36)
OCHRE = [('plaster', (1.10, .98, .78))]
CREAM = [('plaster', (1.08, 1.04, .95))]


def turret(k, x, y, z0, z1, r=.42, h=1.5, mat='slate', n=8):
    k.lathe([(.05, z0 - .5), (r, z0), (r, z1)], n, 'brick', x, y, tint=BRICK[1])
    k.lathe([(r * 1.15, z1 - .1), (r * 1.15, z1 + .05)], n, 'plain', x, y, tint=T)
    P.onion(k, x, y, z1, r, h, mat, n)


@model('town-centre-gunpowder')
def town_centre(k):
    # the exchange: stepped gables left and right of a clock tower with an onion spire
    P.yard(k, -4.9, 4.9, -4.8, 1, 'paving', (1.0, .98, .94))
    hall(k, SLATED, -4.7, -1.2, -.2, 4.5, (2.8, 2.5), roof='y', rise=2.3,
         front=('l o', 's s s'), left=('w w w', 's s s'), end='r', walls=[BRICK, CREAM[0]])
    hall(k, SLATED, 1.2, 4.7, -.2, 4.5, (2.8, 2.5), roof='y', rise=2.3, front=('o l',
         's s s'), right=('w w w', 's s s'), end='r', walls=[BRICK, CREAM[0]])
    hall(k, SLATED, -1.6, 1.6, -1.5, 1.7, (3.2, 2.6, 2.2), roof=None, front=('A', 'l l', ''), right=('', 'l', ''),
         left=('', 'l', ''))
    k.box(-1.8, 1.8, -1.7, 1.9, 7.8, 8.1, 'plain', tint=T, bevel=.05)
    for q in (-1, 1):
        for y in (-1.6, 1.8):
            k.box(q * 1.68 - .14, q * 1.68 + .14, y - .14, y + .14, 8.05, 8.6, 'plain', tint=T)
            k.lathe([(.16, 8.6), (0, 9.1)], 4, 'plain', q * 1.68, y, tint=GOLD)
    k.prism(ngon(8, 1.28, 0, -.05, pi / 8), 8.05, 9.9, 'brick', tint=BRICK[1], cap=False)
    for i in range(8):
        with k.at(0, -.05, 0, i * 45):
            k.arch(0, -1.18, 8.5, .5, 1.0, T, 'dark', sill=False, jambs=False)
    k.prism(ngon(8, 1.42, 0, -.05, pi / 8), 9.85, 10.05, 'plain', tint=T)
    P.onion(k, 0, -.05, 10.0, 1.15, 2.7, n=8)
    for s in ('front', 'right', 'left'):
        with k.side((-1.6, 1.6, -1.5, 1.7), s):
            k.poly([(.66 * cos(i * pi / 6), -.06, 6.95 + .66 * sin(i * pi / 6)) for i in range(12)], 'plain', T)
            k.poly([(.54 * cos(i * pi / 6), -.08, 6.95 + .54 * sin(i * pi / 6)) for i in range(12)], 'cloth', own=1)
            k.beam((0, -.08, 6.95), (0, -.08, 7.38), .08, .02, 'plain', GOLD, n=N)
            k.beam((0, -.08, 6.95), (.28, -.08, 6.85), .08, .02, 'plain', GOLD, n=N)
    k.chimney(1.9, 1.2, 6.0, 11.0 - 1.0, .6, .6, 'brick', 2)
    k.chimney(-3.0, 2.4, 6.0, 8.9, .6, .6, 'brick', 2)
    k.stairs(-1.3, 1.3, -2.3, -1.5, 0, .3, 2, cheek=.2)
    k.banner(-1.25, -1.6, 5.5, .5, 1.9)
    k.banner(1.25, -1.6, 5.5, .5, 1.9)
    k.put(P.statue, 0, -3.7, .04, h=1.1, rider=True, scale=1.15)
    k.put(P.wagon, -3.0, -2.7, .04, rot=75)
    k.put(P.stall, 3.4, -2.2, .04, w=2.2, d=1.4, h=1.9)
    for x in (-1.9, 1.9):
        k.put(P.lamp, x, -3.9, .04, h=2.1)
    for x in (-4.4, 4.4):
        k.put(P.tree, x, -4.1, .04, h=2.3, r=.65)
    k.barrel(4.6, -3.1, .04, .26, .72)


@model('settlement-gunpowder')
def settlement(k):
    # a manor with a bell turret, its barn and a formal garden
    with k.at(0, -0.72, 0):
        hall(k, S, -2.3, 2.3, -.8, 2.5, (2.5, 2.1), roof='x', rise=1.8,
             front=('s A s', 's s s'), right=('w w', 's s'), left=('w w', 's s'))
        k.dormer(-1.3, -.6, 4.8, .85, .6, 1.0, 'tile', 'brick', BRICK[1], RED, T, frame='plain', ftint=T, bmat='plain')
        k.dormer(1.3, -.6, 4.8, .85, .6, 1.0, 'tile', 'brick', BRICK[1], RED, T, frame='plain', ftint=T, bmat='plain')
        k.box(-.5, .5, .35, 1.35, 5.8, 7.1, 'plaster', tint=T, cap=False)
        for s in SIDES:
            with k.side((-.5, .5, .35, 1.35), s):
                k.arch(0, 0, 6.35, .45, .6, T, 'dark', sill=False, jambs=False)
        P.onion(k, 0, .85, 7.05, .62, 1.3, n=8)
        k.chimney(1.75, .9, 5.0, 7.2, .5, .5, 'brick', 2)
    hall(k, S, -4.7, -2.4, .3, 4.2, (2.3,), roof='y', rise=1.2, front=('g',), left=('w w w',))
    hall(k, S, 2.6, 4.7, .8, 3.6, (2.2,), roof='x', rise=1.1, front=('w o',), right=('w',),
         walls=[('plaster', (1.08, 1.04, .95))])
    for q in (-1, 1):                                                     # box hedges around beds
        with k.at(q * 2.7, -3.25, 0):
            for a in (0, 90, 180, 270):
                with k.at(rot=a):
                    k.put(P.hedge, 0, -1.15, x=2.3, h=.42, w=.26)
            k.bush(-.5, -.4, 0, .2, .3, (1.4, .7, .8))
            k.bush(.5, -.4, 0, .2, .3, (1.5, 1.2, .6))
            k.bush(.5, .5, 0, .2, .3, (1.4, .7, .8))
            k.bush(-.5, .5, 0, .2, .3, (1.5, 1.2, .6))
            k.put(P.cypress, 0, 0, h=1.5, r=.26)
    k.put(P.fountain, 0, -3.1, r=.7)
    k.box(-4.8, -.9, -4.8, -4.55, 0, .8, 'brick', top='plain', ttint=T)
    k.box(.9, 4.8, -4.8, -4.55, 0, .8, 'brick', top='plain', ttint=T)
    for q in (-1, 1):
        k.box(q * .95 - .2, q * .95 + .2, -4.88, -4.48, 0, 1.35, 'brick', top='plain', ttint=T)
        k.lathe([(.10, 1.33), (.2, 1.5), (0, 1.7)], 6, 'plain', q * .95, -4.68, tint=T)
        k.banner(q * 2.2, -1.58, 4.5, .45, 1.2)
    k.put(P.cart, -3.9, -.9, 0, rot=100, load='hay')
    k.put(P.tree, 4.1, 4.2, h=3.0, r=.9)
    k.put(P.tree, -.6, 4.2, h=3.2, r=.95)


@model('house-gunpowder', turns=True)
def house(k):
    r = (-1.5, 1.5, -1.6, 1.6)
    k.box(-1.57, 1.57, -1.67, 1.67, 0, .5, 'ashlar', cap=False)
    k.box(*r, .45, 4.0, 'brick', cap=False, tint=BRICK[1])
    k.box(-1.58, 1.58, -1.68, 1.68, 2.28, 2.44, 'plain', tint=T, cap=False)
    with k.at(rot=90):
        k.gable(-1.55, 1.55, -1.5, 1.5, 4.0, 1.9, .2, 0, 'tile', 6, None, sag=.05,
                seg=3, barge=0, rtint=RED, tint=(.92, .88, .86), step=.08)
    for s in ('front', 'back'):                                          # stepped gable
        with k.side(r, s):
            for i in range(4):
                w, z = 1.66 - i * .42, 3.95 + i * .52
                k.box(-w, w, -.06, .22, z, z + .54, 'brick', top='plain', ttint=T)
                k.box(-w - .05, w + .05, -.11, .27, z + .50, z + .60, 'plain', tint=T)
            k.lathe([(.14, 6.1), (.2, 6.3), (0, 6.55)], 6, 'plain', 0, .08, tint=T)
            k.poly([(.24 * cos(a * pi / 4), -.08, 5.2 + .24 * sin(a * pi / 4)) for a in range(8)], 'glass')
            for x in (-.8, .8):
                k.window(x, 0, 2.78, .58, .86, 'plain', T, (1, 1, 1), 1)
            k.window(0, -.07, 4.1, .5, .66, 'plain', T)
            if s == 'front':
                k.arch(0, 0, .1, .95, 1.85, T, 'paintwood', own=1, sill=False, d=.12)
                k.window(-1.0, 0, .95, .46, .8, 'plain', T)
                k.window(1.0, 0, .95, .46, .8, 'plain', T)
                k.box(-.7, .7, -.35, 0, 0, .12, 'ashlar')
            else:
                k.window(-.8, 0, .95, .5, .8, 'plain', T)
                k.door(.7, 0, .1, .85, 1.8, 'plain', T, 'planks')
    for s in ('right', 'left'):
        with k.side(r, s):
            for z in (.95, 2.78):
                for x in (-.85, .85):
                    k.window(x, 0, z, .5, .8, 'plain', T, *(((1, 1, 1), 1) if z > 2 else ()))
    k.chimney(.72, .42, 4.9, 6.0, .5, .5, 'brick')
    k.barrel(1.75, -1.3, 0, .2, .6)
    k.bush(-1.2, -1.85, 0, .15, .5)
    k.bush(1.2, -1.85, 0, .15, .5)
    k.crate(-1.78, .6, 0, .4)


@model('barracks-gunpowder')
def barracks(k):
    P.yard(k, -3.8, 3.8, -3.8, 1, 'paving', (.98, .95, .9))
    hall(k, SLATED, -3.8, 3.8, 1.0, 3.8, (2.6, 2.2), roof='x', rise=1.8, front=('w w A w w',
         's s s s s'), right=('w w', 's s'), left=('w w', 's s'), walls=[BRICK, CREAM[0]])
    for x in (-2.6, 2.6):
        k.dormer(x, 1.15, 5.0, .85, .6, 1.0, 'slate', 'brick', BRICK[1], GREY, T, frame='plain', ftint=T, bmat='plain')
    for q in (-1, 1):                                                    # corner pavilions with spires
        k.lathe([(.85, 0), (.80, .5), (.78, 4.4)], 8, 'brick', q * 3.2, -3.1, tint=BRICK[1], smooth=False)
        k.lathe([(.90, 2.2), (.90, 2.4)], 8, 'plain', q * 3.2, -3.1, tint=T, smooth=False)
        k.lathe([(.92, 4.3), (.92, 4.5)], 8, 'plain', q * 3.2, -3.1, tint=T, smooth=False)
        P.onion(k, q * 3.2, -3.1, 4.45, .82, 1.9, n=8)
        with k.at(q * 3.2, -3.85, 0):
            k.window(0, -.02, 2.9, .42, .7, 'plain', T)
            k.banner(0, -.10, 2.15, .6, 1.1)
        x0, x1 = (-2.5, -1.15) if q < 0 else (1.15, 2.5)
        k.box(x0, x1, -3.6, -3.3, 0, 1.3, 'brick', top='plain', ttint=T, tint=BRICK[1])
        k.box(q * 1.15 - .22, q * 1.15 + .22, -3.72, -3.18, 0, 2.1, 'brick', top='plain', ttint=T, tint=BRICK[1])
        k.lathe([(.10, 2.1), (.2, 2.28), (0, 2.5)], 6, 'plain', q * 1.15, -3.45, tint=T)
        k.box(q * 3.6 - .15, q * 3.6 + .15, -2.5, 1.0, 0, 1.3, 'brick', top='plain', ttint=T, tint=BRICK[1])
    k.banner(0, .92, 4.5, .85, 1.5)
    k.put(P.cannon, 1.9, -1.2, .04, rot=25, scale=1.05)
    k.put(P.balls, .9, -2.0, .04)
    k.put(P.rack, -2.2, .55, .04, w=1.6, shields=0)
    k.put(P.dummy, -1.7, -1.5, .04, rot=12)
    k.put(P.dummy, -.5, -1.9, .04, rot=-10)
    k.barrel(2.9, .4, .04, .25, .7)
    k.barrel(2.4, .5, .04, .25, .7)
    k.chimney(1.2, 2.6, 5.6, 7.4, .55, .55, 'brick', 2)


@model('granary-gunpowder')
def granary(k):
    # a windmill with its store
    k.lathe([(1.62, 0), (1.50, .6), (1.08, 4.4)], 10, 'brick', -.9, .9, tint=BRICK[1])
    k.lathe([(1.66, 0), (1.58, .45)], 10, 'ashlar', -.9, .9)
    k.lathe([(1.30, 2.55), (1.26, 2.85)], 10, 'cloth', -.9, .9, own=1)
    k.lathe([(1.22, 4.35), (1.24, 4.5)], 10, 'plain', -.9, .9, tint=T)
    k.lathe([(1.32, 4.45), (1.18, 5.0), (.66, 5.6), (0, 5.9)], 10, 'shingle', -.9, .9)
    k.put(P.sails, -.9, -.55, 4.75, r=2.05)
    with k.at(-.9, -.62, 0):
        k.door(0, -.02, 0, .9, 1.8, 'plain', T, 'planks', d=.14)
        k.window(0, .26, 2.95, .42, .55, 'plain', T, d=.12)
    hall(k, S, .7, 2.85, -.1, 2.7, (2.2,), roof='y', rise=1.2, front=('o',), right=('w w',), walls=CREAM)
    k.put(P.cart, 1.7, -1.7, 0, rot=60, load='sacks')
    for x, y in ((-2.4, -1.6), (-1.95, -1.8), (-2.25, -2.1)):
        k.sack(x, y, 0, .27)
    k.sack(-2.2, -1.8, .4, .25)
    k.lathe([(.42, 0), (.42, .2)], 9, 'stone', -.1, -2.3, smooth=False)
    k.poly([(x, y, .2) for x, y in ngon(9, .42, -.1, -2.3)], 'stone')
    k.barrel(2.7, -2.5, 0, .24, .66)
    k.fence([(-2.8, -2.6), (-1.1, -2.7)], .6, .6)


@model('market-gunpowder')
def market(k):
    # the weigh house on its arcade
    P.yard(k, -2.9, 2.9, -2.9, 2.8, 'paving', (1.0, .98, .94))
    for x in (-1.9, -.65, .65, 1.9):
        k.box(x - .22, x + .22, -.35, .1, 0, 2.3, 'ashlar', cap=False)
    for x in (-1.28, 0, 1.28):
        k.beam((x - .42, -.33, 2.0), (x, -.33, 2.34), .16, .08, 'plain', T, n=N)
        k.beam((x, -.33, 2.34), (x + .42, -.33, 2.0), .16, .08, 'plain', T, n=N)
    k.box(-2.1, 2.1, .9, 2.6, 0, 2.4, 'brick', cap=False, tint=(.7, .66, .62))
    hall(k, S, -2.15, 2.15, -.4, 2.6, (2.2,), z=2.3, roof='y', rise=1.8,
         front=('s s s',), right=('s s',), left=('s s',), end='r', walls=OCHRE)
    k.banner(0, -.62, 6.1, .5, .8)
    k.put(P.stall, -1.85, -1.75, .04, rot=5, w=1.9, d=1.3, h=1.75)
    k.put(P.stall, 1.85, -1.75, .04, rot=-5, w=1.9, d=1.3, h=1.75)
    k.put(P.goods, 0, .35, .04, w=2.4)
    k.barrel(-.2, -1.9, .04, .25, .68)
    k.barrel(.3, -2.15, .04, .25, .68)
    k.sack(-2.6, -.2, .04, .25)
    k.crate(2.6, -.3, .04, .5, 10)
    k.put(P.lamp, 0, -2.75, .04, h=1.9)


@model('archery-range-gunpowder')
def archery_range(k):
    # the marksmen's guild: butts before a brick wall, a gabled club house
    P.yard(k, -3.8, 3.8, -3.8, 3.0, tint=(.98, 1.0, .86))
    k.box(-1.2, 3.8, 3.2, 3.6, 0, 2.7, 'brick', top='plain', tint=BRICK[1], ttint=T)
    for x in (-1.1, .45, 2.05, 3.6):
        k.box(x - .25, x + .25, 3.05, 3.75, 0, 3.0, 'brick', tint=BRICK[1], top='plain', ttint=T)
        k.lathe([(.12, 3.0), (.2, 3.2), (0, 3.4)], 6, 'plain', x, 3.4, tint=T)
    for x in (-.32, 1.25, 2.82):
        k.put(P.target, x, 2.3, 0, rot=0, scale=1.3, straw=False)
    hall(k, SLATED, -3.8, -1.6, -1.2, 3.7, (2.4, 2.0), roof='y', rise=1.4,
         front=('A', 's s'), right=('w w w', 's s s'), left=('w w w', 's s s'), end='r')
    k.slope((-4.0, -3.2, 2.1), (-1.3, -3.2, 2.1), (-1.3, -1.2, 2.6),
            (-4.0, -1.2, 2.6), 'slate', 3, .07, .12, .03, 3, tint=S.roof_tint)
    for x in (-3.8, -1.5):
        k.beam((x, -3.0, 0), (x, -3.0, 2.1), .16)
    k.box(-3.7, -1.6, -2.9, -2.6, 0, .95, 'planks', bevel=.03)
    k.box(-3.75, -1.55, -2.95, -2.86, .2, .75, 'cloth', own=1)
    for i in range(3):
        k.pole([(-3.2 + i * .6, -2.5, .95), (-3.0 + i * .6, -3.3, 1.2)], .04, n=4, mat='iron')
    k.put(P.target, 2.6, -2.2, 0, rot=35, scale=.95, straw=False)
    k.put(P.rack, .2, -.8, 0, rot=90, w=1.5, shields=0)
    k.put(P.balls, .4, -3.0, 0)
    k.barrel(-.6, -3.3, 0, .25, .7)
    k.fence([(-1.2, -3.75), (3.8, -3.8), (3.85, 3.0)], .8, .85)
    k.banner(1.8, -3.75, 2.9, .5, 1.2, 0)
    k.put(P.tree, 3.2, .2, h=2.5, r=.7)


@model('stable-gunpowder')
def stable(k):
    # a riding school: long arcade, clock gable
    P.yard(k, -3.8, 3.8, -3.8, 1.2)
    hall(k, S, -3.8, 3.8, 1.1, 3.8, (2.9,), roof='x', rise=1.9, front=(' ',), right=('w w',), left=('w w',), walls=OCHRE)
    hall(k, S, -1.1, 1.1, .75, 3.0, (4.2,), roof='y', rise=1.2, front=(' ',), end='r')
    with k.at(0, 1.1, 0):
        for i, x in enumerate((-3.1, -1.9, 1.9, 3.1)):
            k.arch(x, -.02, 0, .95, 2.1, T, 'dark', sill=False, d=.1)
            k.box(x - .46, x + .46, -.12, -.03, 0, .95, 'paintwood', own=1)
            k.put(P.horse_head, x, .12, 0, tint=((.52, .34, .22), (.80, .74, .66), (.36, .25, .18), (.62, .42, .26))[i])
    with k.at(0, .75, 0):
        k.arch(0, -.02, 0, 1.35, 2.5, T, 'paintwood', own=1, sill=False, d=.12)
        k.poly([(.36 * cos(i * pi / 5), -.06, 3.4 + .36 * sin(i * pi / 5)) for i in range(10)], 'plain', T)
        k.poly([(.28 * cos(i * pi / 5), -.08, 3.4 + .28 * sin(i * pi / 5)) for i in range(10)], 'plain', (.9, .75, .45))
    for x in (-2.5, 2.5):
        k.dormer(x, 1.25, 3.5, .85, .6, 1.0, 'tile', 'brick', BRICK[1],
                 RED, T, frame='plain', ftint=T, bmat='plain', glass='dark')
    k.put(P.horse, -1.9, -1.5, 0, rot=35, scale=1.2)
    k.put(P.horse, .6, -2.3, 0, rot=-35, scale=1.2, tint=(.80, .74, .66))
    k.put(P.wagon, 2.6, -1.4, 0, rot=15)
    k.put(P.trough, -3.3, -.6, 0, rot=90)
    k.put(P.bales, -3.1, -2.7, 0, rot=15)
    k.fence([(-3.8, .8), (-3.85, -3.8), (-.8, -3.85)], .95, .85)
    k.fence([(1.2, -3.85), (3.85, -3.8), (3.85, .8)], .95, .85)
    k.put(P.lamp, -.8, -3.7, h=1.9)
    k.put(P.lamp, 1.2, -3.7, h=1.9)


@model('gun-foundry-gunpowder')
def gun_foundry(k):
    # furnace stack, casting hall, guns before the door
    P.yard(k, -3.8, 3.8, -3.8, 1, tint=(.86, .82, .78))
    hall(k, S, -3.8, 1.3, .6, 3.8, (3.2,), roof='x', rise=1.8, front=('w G w',), left=('w w',))
    k.box(1.3, 3.8, .9, 3.6, 0, 2.9, 'stone', tint=(.9, .85, .8), batter=.18, cap=False)          # furnace
    k.box(1.5, 3.6, 1.1, 3.4, 2.8, 4.3, 'brick', tint=(.85, .78, .74), batter=.3, cap=False)
    k.box(1.95, 3.15, 1.6, 2.9, 4.2, 7.2, 'brick', tint=(.9, .84, .8), batter=.12, cap=False)
    k.box(1.95, 3.15, 1.6, 2.9, 7.1, 7.4, 'plain', tint=T, top='dark', bevel=.05)
    k.box(1.98, 3.12, 1.63, 2.87, 5.6, 5.95, 'cloth', own=1, cap=False)
    with k.at(2.55, 1.05, 0):
        k.arch(0, -.12, .1, 1.2, 1.5, T, 'fire', sill=False, d=.16)
        k.beam((0, -.2, .25), (0, -1.7, .06), .3, .12, 'fire', n=(0, 0, 1))
    k.box(1.9, 3.2, -1.9, -.6, 0, .3, 'brick', tint=(.6, .55, .5))
    k.poly([(2.1, -1.7, .32), (3.0, -1.7, .32), (3.0, -.8, .32), (2.1, -.8, .32)], 'fire')
    k.put(P.cannon, -2.6, -1.9, 0, rot=12, scale=1.25)
    k.put(P.mortar, .2, -2.0, 0, rot=-15, scale=1.15)
    for i in range(3):                                                    # barrels in store
        k.pole([(-3.6 + i * .42, .2, .2), (-3.5 + i * .42, -1.0, .2)], .17, .12, 7, 'iron', (.95, 1, 1.08))
    k.put(P.balls, 1.3, -3.1, n=4)
    k.put(P.balls, -1.0, -3.3, n=3)
    k.put(P.gantry, -.9, -.35, 0, rot=0, w=1.9, d=.9, h=2.5, tint=(.55, .40, .28), hang=(.45, .47, .5))
    k.logs(3.2, -3.1, 0, 3, 1.1, .13, 80)
    k.banner(-3.1, .52, 3.0, .55, 1.2)
    k.banner(.6, .52, 3.0, .55, 1.2)


@model('artillery-tower-gunpowder')
def artillery_tower(k):
    k.lathe([(1.92, 0), (1.72, .9), (1.62, 4.4)], 12, 'brick', tint=BRICK[1])
    k.lathe([(1.95, 0), (1.80, .6)], 12, 'ashlar')
    k.lathe([(1.72, 2.35), (1.72, 2.55)], 12, 'plain', tint=T, smooth=False)
    k.lathe([(1.62, 4.2), (1.88, 4.6), (1.88, 4.8)], 12, 'plain', tint=T)
    k.poly([(x, y, 4.78) for x, y in ngon(12, 1.86)], 'planks')
    k.lathe([(1.88, 4.75), (1.88, 5.4), (1.60, 5.4), (1.60, 4.75)], 12, 'brick', tint=BRICK[1], smooth=False)
    k.lathe([(1.895, 4.95), (1.895, 5.2)], 12, 'cloth', own=1, smooth=False)
    for i in range(6):
        with k.at(rot=i * 60):
            k.box(-.28, .28, -1.92, -1.55, 5.35, 5.75, 'brick', top='plain', ttint=T, tint=BRICK[1])
    for a in (-62, 0, 62):
        with k.at(rot=a):
            k.pole([(0, -.9, 5.15), (0, -2.0 + .05, 5.25)], .16, .11, 7, 'iron', (.95, 1, 1.08))
            k.poly([(-.26, -1.66, 3.1), (.26, -1.66, 3.1), (.26, -1.64, 3.6), (-.26, -1.64, 3.6)], 'dark')
            k.beam((-.36, -1.64, 3.68), (.36, -1.64, 3.68), .14, .08, 'plain', T, n=N)
            k.pole([(0, -1.3, 3.3), (0, -1.93, 3.32)], .13, .1, 6, 'iron', (.95, 1, 1.08))
    k.lathe([(.85, 4.75), (.85, 6.2)], 8, 'brick', tint=BRICK[1], smooth=False)
    k.lathe([(.95, 6.15), (.95, 6.3)], 8, 'plain', tint=T, smooth=False)
    k.lathe([(1.05, 6.25), (.88, 6.6), (.3, 7.1), (0, 7.35)], 8, 'slate')
    with k.at(0, -1.74, 0):
        k.arch(0, -.06, 0, .95, 1.85, T, 'planks', sill=False, d=.14)
    for a in (-32, 32):
        with k.at(rot=a):
            k.banner(0, -1.70, 4.05, .5, 1.1)
    k.put(P.balls, 1.45, -1.7, n=2)
    k.barrel(-1.55, -1.6, 0, .2, .58)


@model('wall-and-gate-gunpowder', turns=True)
def gate(k):
    RAMPARTS['gunpowder'].gate(k)


@model('star-fort-gunpowder')
def star_fort(k):
    # four pointed bastions around a citadel, guns on every face
    D, C = 5.85, 3.3
    earth = (1.0, 1.05, .82)
    k.poly([(x, y, 1.3) for x, y in ((-4.2, -4.2), (4.2, -4.2), (4.2, 4.2), (-4.2, 4.2))], 'paving', (.95, .93, .86), dens=.5)
    for i in range(4):
        with k.at(rot=i * 90):
            A = [(D, -D), (D - .9, -C - .3), (C + .9, -C + .3), (C - .3, -C - .9), (C + .3, -D + .9)]
            k.prism(A, 0, 2.1, 'brick', top='leaf', batter=.12, bevel=.05, tint=BRICK[1], ttint=earth)
            k.prism([(x * 1.004, y * 1.004) for x, y in A], 1.5, 1.72, 'plain', tint=T, cap=False, batter=-.02)
            k.box(-C + .2, C - .2, -4.45, -3.7, 0, 1.75, 'brick', top='leaf', tint=BRICK[1], ttint=earth, batter=.1)   # curtain
            k.box(-C + .2, C - .2, -4.46, -4.3, 1.25, 1.45, 'plain', tint=T, cap=False)
            with k.at(4.85, -4.85, 2.08, 45):
                k.put(P.cannon, 0, .1, 0, rot=0, scale=.95)
    k.box(-1.25, 1.25, -4.9, -3.6, 0, 2.7, 'ashlar', cap=False)                                        # water gate
    k.box(-1.35, 1.35, -5.0, -3.5, 2.6, 2.85, 'plain', tint=T, bevel=.04)
    k.gable(-1.3, 1.3, -4.95, -3.55, 2.85, .8, .1, .05, 'slate', 2, 'plain', T, 0, 2, .1, GREY, bmat='plain', btint=T)
    with k.at(0, -4.9, 0):
        k.arch(0, -.02, 0, 1.4, 2.2, T, 'paintwood', own=1, sill=False, d=.14)
    hall(k, SLATED, -2.0, 2.0, -1.8, 1.8, (2.6, 2.3), z=1.3, roof='hip', rise=1.6, front=('l A l', 's s s'),
         right=('w w', 's s'), left=('w w', 's s'), walls=[('ashlar', (1.05, 1.02, .97))])
    k.prism(ngon(8, 1.0, 0, 0, pi / 8), 6.6, 8.6, 'brick', tint=BRICK[1], cap=False)
    k.prism(ngon(8, 1.12, 0, 0, pi / 8), 8.5, 8.7, 'plain', tint=T)
    for i in range(8):
        with k.at(0, 0, 0, i * 45):
            k.arch(0, -.92, 7.4, .42, .85, T, 'dark', sill=False, jambs=False)
    P.onion(k, 0, 0, 8.65, .9, 1.9, n=8)
    for q in (-1, 1):
        k.banner(q * 1.55, -1.9, 5.9, .55, 1.6)
        hall(k, SLATED, q * 3.0 - .6, q * 3.0 + .6, -.8, 2.6, (1.9,), z=1.3, roof='y', rise=.8, front=('d',))
    k.put(P.balls, 1.3, -2.6, 1.3, n=3)
    k.put(P.cannon, -1.5, -2.6, 1.3, rot=10, scale=.9)


@model('dock-gunpowder', turns=True, sea=True)
def dock(k):
    # merchants' houses on the quay, a hull on the slip
    P.quay(k, 'planks', (.98, .92, .86), wall='brick')
    hall(k, S, -3.8, -1.5, -.2, 2.8, (2.4, 1.9), z=.25, roof='y', rise=1.5, front=('G', 's s'),
         left=('w w', 's s'), right=('w w', 's s'), back=('w w', 's s'), end='w')
    hall(k, S, -1.4, .7, .2, 2.8, (2.1, 1.7), z=.25, roof='y', rise=1.3, front=('d w', 's s'),
         right=('w w', 's s'), back=('w w', 's s'), end='w', walls=[('plaster', (1.05, .98, .85))])
    k.put(P.ribs, 2.3, .3, .28, rot=0, L=4.4, w=1.9, h=1.5)
    k.put(P.crane, .7, -3.3, .28, rot=-50, h=4.4, reach=2.4)
    k.put(P.cannon, -3.1, -1.9, .28, rot=10, scale=.85)
    for x, y in ((-1.6, -1.5), (-1.05, -1.6), (-1.3, -2.1)):
        k.barrel(x, y, .28, .26, .72)
    k.crate(-.2, -1.5, .28, .65, 12)
    k.crate(-.2, -1.5, .82, .48, -12)
    k.put(P.boat, 3.0, -5.0, -.5, rot=6, L=3.6, w=1.15, sail=True)
    k.put(P.boat, -3.0, -4.9, -.5, rot=-5, L=2.8, w=.9)
    k.put(P.lamp, -1.3, -6.7, .28, h=2.0)
    k.put(P.bollard, 1.3, -6.6, .28)
    k.put(P.bollard, 1.3, -4.4, .28)
    k.sack(-.7, -4.9, .28, .27)
    k.banner(-2.65, -.36, 4.3, .6, 1.2)
