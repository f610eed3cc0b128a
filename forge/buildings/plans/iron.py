"""The iron age: lime walls on ashlar, columns, low tiled roofs, gables with the owner's shield."""
import math
import props as P
from kit import ngon
from plans import model
from ramparts import AGES as RAMPARTS
from styles import IRON as S, LIME, N, RED, SIDES, hall

cos, sin, pi = math.cos, math.sin, math.pi
MARBLE = (1.04, 1.0, .92)
TERRA = (.74, .36, .24)
GOLD = (1.0, .80, .36)
TILE = (1.05, .95, .88)
STONE = [('ashlar', (1.05, 1.02, .96))]


def colonnade(k, x0, x1, y, z, h, n, r=.15, tint=MARBLE):
    for i in range(n):
        k.column(x0 + (x1 - x0) * i / (n - 1), y, z, h, r, 'plain', tint, 0, 8, .86)


def temple(k, x0, x1, y0, y1, z, h, n, rise=1.2, depth=1.1, r=.17):
    """Columns in front of a cella under one gable that looks at the camera."""
    colonnade(k, x0 + .2, x1 - .2, y0 + .2, z, h, n, r)
    for x in (x0 + .2, x1 - .2):
        k.column(x, y0 + depth, z, h, r, 'plain', MARBLE, 0, 8, .86)
    hall(k, S, x0 + .25, x1 - .25, y0 + depth + .1, y1 - .1, (h,), z, None, front=(' d ',))
    k.box(x0, x1, y0, y1, z + h, z + h + .42, 'plain', tint=MARBLE, cap=False)
    k.frieze(x0, x1, y0, y1, z + h + .02, 'meander', .36, .02)
    S.cover(k, (x0, x1, y0, y1), z + h + .42, 'y', rise, ('plain', MARBLE), .22)
    for x, y, q in (((x0 + x1) / 2, y0 - .2, rise + .42), (x0 - .1, y0 - .2, .36), (x1 + .1, y0 - .2, .36)):
        k.lathe([(.09, z + h + q), (.17, z + h + q + .22), (.05, z + h + q + .42), (0, z + h + q + .5)], 6, 'plain', x, y,
                tint=GOLD)


@model('town-centre-iron')
def town_centre(k):
    # temple of the city on its steps, porticoes left and right of the forum
    k.box(-4.85, 4.85, -4.85, 4.85, 0, .22, 'paving', bevel=.05, tint=(1.05, 1.03, 1), dens=.7)
    k.box(-2.9, 2.9, -1.9, 4.7, .2, .95, 'ashlar', bevel=.05, tint=LIME, top='paving')
    k.stairs(-2.2, 2.2, -2.9, -1.85, .2, .95, 4, cheek=.4)
    temple(k, -2.7, 2.7, -1.7, 4.6, .95, 3.9, 6, 1.7, 1.2, .2)
    # a belvedere on the ridge carries the flag
    k.box(-.8, .8, -.65, .45, 5.9, 7.7, 'plaster', tint=LIME, cap=False)
    with k.side((-.8, .8, -.65, .45), 'front'):
        k.arch(0, 0, 6.7, .6, .85, TERRA, 'dark', sill=False)
    k.hip(-.8, .8, -.65, .45, 7.7, .85, .25, 'tile', 2, .55, 2, rtint=RED, tint=TILE)
    for q in (-1, 1):                                                    # porticoes
        x0, x1 = (-4.8, -3.1) if q < 0 else (3.1, 4.8)
        hall(k, S, x0 + (.0 if q < 0 else .75), x1 - (.75 if q < 0 else 0), -2.6, 4.5, (2.5,), .2, None, walls=STONE)
        X = -3.25 if q < 0 else 3.25
        for i in range(5):
            k.column(X, -2.4 + i * 1.65, .2, 2.3, .14, 'plain', (.80, .42, .28), 0, 7, .88)
        k.box(x0, x1, -2.7, 4.6, 2.5, 2.75, 'plain', tint=MARBLE, cap=False)
        S.cover(k, (x0, x1, -2.7, 4.6), 2.75, 'y', .75, ('plain', MARBLE), .18)
        k.banner((x0 + x1) / 2, -2.75, 2.6, .7, 1.5)
        k.put(P.eagle, q * 2.75, -3.3, .2, h=3.0)
    for q in (-1, 1):
        k.put(P.brazier, q * 2.42, -2.85, .95, h=.75)
    k.put(P.statue, 0, -4.0, .2, h=.9, rider=True, scale=1.15)
    k.put(P.cypress, -4.4, -3.5, .2, h=2.9)
    k.put(P.cypress, 4.4, -3.5, .2, h=2.9)
    k.put(P.fountain, -2.3, -4.0, .2, r=.75)
    k.put(P.stall, 2.5, -4.05, .2, w=1.5, d=1.0, h=1.7)


@model('settlement-iron')
def settlement(k):
    # a farmstead around its court: tall house in the middle, press house, vines
    P.yard(k, -4.8, 4.8, -4.8, 2, tint=(1.05, 1.02, .95))
    hall(k, S, -1.8, 1.8, -1.5, 2.1, (2.6, 2.0), roof='hip', rise=1.5,
         front=('w d w', 's s s'), right=('w w', 's s'), left=('w w', 's s'), own_band=4.25)
    k.chimney(1.35, .95, 4.4, 5.9, .5, .5, 'ashlar', 0)
    hall(k, S, -4.6, -1.8, .3, 3.4, (2.3,), roof='x', rise=1.0, front=('w w',), left=('w w',))
    hall(k, S, 1.8, 4.6, .7, 3.6, (2.3,), roof='x', rise=1.0, front=('o w',), right=('w w',))
    for q in (-1, 1):                                                    # verandas
        x0, x1 = (-4.6, -1.9) if q < 0 else (1.9, 4.6)
        y = .3 if q < 0 else .7
        for i in range(3):
            k.column(x0 + .15 + i * 1.2, y - 1.15, 0, 1.85, .11, 'plain', (.80, .42, .28), 0, 6, .88)
        k.slope((x0 - .1, y - 1.4, 1.85), (x1 + .1, y - 1.4, 1.85), (x1 + .1, y, 2.3),
                (x0 - .1, y, 2.3), 'tile', 2, .07, .12, .02, 3, tint=TILE)
    for i in range(3):                                                   # vines on poles
        x = 2.4 + i * .85
        for j in range(3):
            k.pole([(x, -4.2 + j * .95, 0), (x, -4.2 + j * .95, 1.1)], .035, n=3)
        k.box(x - .17, x + .17, -4.3, -2.2, .45, 1.05, 'leaf', bevel=.1, tint=(.95, 1.05, .75))
    k.put(P.well, -2.4, -2.7, mat='ashlar', roof='tile')
    k.put(P.cart, -3.9, -3.0, 0, rot=140, load='barrels')
    k.put(P.cypress, -4.4, -.9, h=3.4)
    k.put(P.cypress, 4.5, 4.2, h=3.8)
    k.put(P.cypress, -2.2, 4.2, h=3.8)
    k.put(P.tree, -3.6, 4.2, h=2.4, r=.8, tint=(1.0, 1.05, .95))
    k.box(-4.85, -1.2, -4.85, -4.6, 0, .7, 'stone', top='ashlar')
    k.box(1.2, 4.85, -4.85, -4.6, 0, .7, 'stone', top='ashlar')
    for x, y, r in ((.9, -2.2, .26), (1.35, -2.0, .2), (-1.2, -2.1, .24)):
        k.jar(x, y, 0, r, r * 3)


@model('house-iron', turns=True)
def house(k):
    r = (-1.55, 1.55, -.95, 1.6)
    k.box(-1.62, 1.62, -1.02, 1.67, 0, .75, 'ashlar', cap=False)
    k.box(*r, .7, 3.3, 'plaster', cap=False, tint=LIME)
    k.box(-1.58, 1.58, -.98, 1.63, 2.72, 2.94, 'cloth', own=1, cap=False)
    k.gable(*r, 3.28, .95, .30, .26, 'tile', 5, 'plaster', LIME, .05,
            4, .13, RED, TILE, step=.08, bmat='plain', btint=(1.0, .94, .82))
    k.box(-1.65, 1.65, -1.85, -.9, 0, .22, 'paving', bevel=.04)           # porch
    for x in (-1.42, -.48, .48, 1.42):
        k.column(x, -1.62, .22, 1.95, .13, 'plain', MARBLE, 0, 7, .86)
    k.slope((-1.72, -1.92, 2.12), (1.72, -1.92, 2.12), (1.66, -.9, 2.62),
            (-1.66, -.9, 2.62), 'tile', 2, .07, .12, .02, 4, tint=TILE)
    with k.side(r, 'front'):
        k.door(0, 0, .22, .95, 1.7, 'plain', (.9, .78, .6), tint=(.95, .75, .6))
        k.window(-1.0, 0, .95, .42, .6, 'plain', TERRA, glass='dark')
        k.window(1.0, 0, .95, .42, .6, 'plain', TERRA, glass='dark')
    for s in ('right', 'back', 'left'):
        with k.side(r, s):
            for x in (-.62, .62):
                k.window(x, 0, 1.45, .46, .70, 'plain', TERRA, (1, 1, 1), 1, 'dark')
    with k.side(r, 'back'):
        k.ivy(0, 0, .7, .6, 1.8)
        k.jar(1.2, -.2, 0, .2, .6)
    k.chimney(.70, .45, 3.6, 4.35, .42, .42, 'ashlar', 0)
    k.ivy(1.45, -.95, .7, .6, 2.0)
    k.jar(1.75, -1.6, 0, .2, .6)
    k.pot(-1.78, -1.7, 0, .19)
    k.bush(-1.75, 1.4, 0, .24, 1.2, (.8, .9, .8))
    k.bush(1.75, 1.2, 0, .22)


@model('barracks-iron')
def barracks(k):
    # a camp: gate with eagles, quarters around the drill ground, a watch turret
    P.yard(k, -3.8, 3.8, -3.7, 1, tint=(1.04, 1.0, .92))
    hall(k, S, -3.8, 3.8, 1.4, 3.8, (2.7,), roof='x', rise=1.2, front=('w d w d w',), right=('w w',), left=('w w',), own_band=2.15)
    hall(k, S, -3.8, -2.3, -3.4, 1.6, (2.3,), roof='y', rise=.8, front=('w',), right=('d w d w',), left=('w w w w',))
    hall(k, S, 1.7, 3.8, 1.3, 3.7, (2.7, 2.6), roof='hip', rise=.9, front=(' ', 'l l'), right=('', 'l l'), left=('', 'l l'),
         walls=STONE, own_band=4.75)
    k.box(3.45, 3.8, -3.4, 1.4, 0, 1.7, 'ashlar', tint=LIME, bevel=.05)
    for x in (-1.3, 1.3):                                                # gate
        k.box(x - .42, x + .42, -3.85, -3.05, 0, 3.2, 'ashlar', tint=LIME, cap=False)
        k.column(x, -3.95 + .0, 0, 2.9, .13, 'plain', MARBLE, 0, 7, .86)
    k.box(-1.85, 1.85, -3.95, -2.95, 2.9, 3.35, 'plain', tint=MARBLE, bevel=.04)
    k.frieze(-1.85, 1.85, -3.95, -2.95, 2.95, 'meander', .34, .02)
    S.cover(k, (-1.8, 1.8, -3.9, -3.0), 3.35, 'x', .5, ('plain', MARBLE), .12)
    k.box(1.7, 3.6, -3.65, -3.3, 0, 1.7, 'ashlar', tint=LIME, bevel=.05)
    for q in (-1, 1):
        k.put(P.eagle, q * .62, -4.0, 0, h=2.6, w=.45)
    k.put(P.shield, 2.2, -3.72, 1.0, r=.3)
    k.put(P.shield, 3.0, -3.72, 1.0, r=.3)
    k.put(P.dummy, -.9, -1.0, 0, rot=10)
    k.put(P.dummy, .6, -1.2, 0, rot=-10)
    k.put(P.rack, .2, .95, 0, w=1.8, shields=3)
    k.put(P.target, 2.7, -.9, 0, rot=-30, scale=.85)
    k.put(P.brazier, -1.6, .3, 0, h=1.0)


@model('granary-iron')
def granary(k):
    # two long store halls on raised floors, buttressed, with vents
    for i, x in enumerate((-2.85, .15)):
        for j in range(4):
            k.box(x + .15, x + 2.55, -1.4 + j * 1.1, -1.05 + j * 1.1, 0, .7, 'ashlar', cap=False)
        hall(k, S, x, x + 2.7, -1.6, 2.7, (2.6,), .65, 'y', 1.1, front=('d' if i else 'o',),
             right=('vvv',), left=('vvv',), walls=STONE, end='r')
        for j in range(4):
            for q in (0, 2.7):
                k.box(x + q - .14, x + q + .14, -1.5 + j * 1.33, -1.2 + j * 1.33, 0, 2.7, 'ashlar', tint=LIME, batter=.04)
        k.stairs(x + .75, x + 1.95, -2.3, -1.6, 0, .65, 3, cheek=.12)
        k.banner(x + .38, -1.65, 3.0, .42, 1.1)
        k.frieze(x - .02, x + 2.72, -1.62, 2.72, 2.85, 'meander', .34, .02)
    k.put(P.cart, -.05, -2.35, 0, rot=80, load='sacks')
    for x, y in ((2.4, -2.3), (2.75, -1.95), (2.45, -1.8)):
        k.sack(x, y, 0, .25)
    for x, r in ((-2.7, .28), (-2.2, .22)):
        k.jar(x, -2.4, 0, r, r * 3)


@model('market-iron')
def market(k):
    # a round market temple between stalls
    P.yard(k, -2.9, 2.9, -2.9, 2.8, 'paving', tint=(1.05, 1.03, 1))
    k.lathe([(2.0, 0), (2.0, .3)], 12, 'ashlar', 0, .7, smooth=False)
    k.poly([(x, y, .3) for x, y in ngon(12, 2.0, 0, .7)], 'paving')
    for i in range(10):
        a = i * pi / 5 + pi / 10
        k.column(1.75 * cos(a), .7 + 1.75 * sin(a), .3, 2.4, .14, 'plain', MARBLE, 0, 7, .86)
    k.lathe([(1.05, .3), (1.05, 2.7)], 10, 'plaster', 0, .7, tint=LIME)
    with k.at(0, -.32, 0):
        k.arch(0, -.02, .3, .85, 1.8, TERRA, 'paintwood', own=1, sill=False)
    k.lathe([(1.95, 2.68), (1.98, 3.0)], 12, 'plain', 0, .7, tint=MARBLE, smooth=False)
    k.lathe([(1.99, 2.74), (1.99, 2.94)], 12, 'cloth', 0, .7, own=1, smooth=False)
    k.lathe([(2.2, 2.9), (2.16, 3.05), (1.1, 3.75), (.25, 4.25)], 12, 'tile', 0, .7, tint=TILE)
    k.lathe([(.3, 4.2), (.22, 4.5), (.32, 4.6), (0, 5.1)], 8, 'plain', 0, .7, tint=GOLD)
    k.put(P.stall, -1.9, -1.9, .04, rot=6, w=1.7, d=1.2, h=1.75)
    k.put(P.stall, 1.9, -1.95, .04, rot=-6, w=1.7, d=1.2, h=1.75)
    k.put(P.goods, 0, -2.3, .04, w=1.2)
    for x, y, r in ((-2.6, -.3, .26), (-2.55, .3, .2), (2.6, .0, .28), (.35, -1.6, .2), (-.4, -1.55, .24)):
        k.jar(x, y, .04, r, r * 3)
    k.put(P.cypress, -2.5, 2.4, h=2.6, r=.28)
    k.put(P.cypress, 2.5, 2.4, h=2.6, r=.28)
    k.crate(2.55, -.75, .04, .45, 12)


@model('archery-range-iron')
def archery_range(k):
    # a sports ground: columned hall on the left, butts under cypresses
    P.yard(k, -3.8, 3.8, -3.8, 3.2, tint=(1.04, 1.0, .9))
    hall(k, S, -3.8, -2.6, -3.3, 3.7, (2.6,), roof=None, left=('w w w w',), walls=STONE)
    for i in range(5):
        k.column(-1.7, -3.1 + i * 1.6, 0, 2.5, .14, 'plain', MARBLE, 0, 7, .86)
    k.box(-3.85, -1.5, -3.4, 3.75, 2.5, 2.8, 'plain', tint=MARBLE, cap=False)
    k.frieze(-3.85, -1.5, -3.4, 3.75, 2.5, 'meander', .3, .02)
    S.cover(k, (-3.85, -1.5, -3.4, 3.75), 2.8, 'y', .95, ('plain', MARBLE), .2)
    k.box(-1.3, 3.8, 3.1, 3.6, 0, 2.4, 'ashlar', tint=LIME, bevel=.06)
    k.box(-1.35, 3.85, 3.05, 3.65, 1.75, 2.05, 'cloth', own=1, cap=False)
    for x in (-.4, 1.25, 2.9):
        k.put(P.target, x, 2.3, 0, rot=0, scale=1.32)
    for q in range(3):
        k.put(P.rack, -1.15, -2.2 + q * 1.6, 0, rot=90, w=1.0, shields=1)
    k.put(P.statue, 3.1, -2.7, h=.9, scale=1.05)
    k.put(P.target, 1.2, -2.0, 0, rot=25, scale=.9)
    for x in (-1.2, .4, 2.0, 3.6):
        k.put(P.cypress, x, 3.75, h=3.2, r=.3)
    k.banner(-2.7, -3.5, 2.4, .7, 1.4)
    k.jar(.1, -3.2, 0, .24, .74)


@model('stable-iron')
def stable(k):
    P.yard(k, -3.8, 3.8, -3.8, 1.2, tint=(1.02, .98, .9))
    hall(k, S, -3.8, 3.8, 1.2, 3.8, (2.7,), roof='x', rise=1.2, front=('DDDDD',), right=('w w',), left=('w w',), walls=STONE)
    for i in range(6):
        k.column(-3.7 + i * 1.48, .55, 0, 2.35, .13, 'plain', (.80, .42, .28), 0, 7, .88)
    k.slope((-3.95, .3, 2.35), (3.95, .3, 2.35), (3.95, 1.25, 2.75), (-3.95, 1.25, 2.75), 'tile', 2, .07, .12, .02, 4, tint=TILE)
    for i, t in enumerate(((.52, .34, .22), (.80, .74, .66), (.36, .25, .18), (.62, .42, .26))):
        x = -3.04 + i * 1.52 + (1.52 if i > 1 else 0)
        k.box(x - .5, x + .5, 1.12, 1.2, 0, .95, 'paintwood', own=1)
        k.put(P.horse_head, x, 1.25, 0, tint=t)
    hall(k, S, 1.9, 3.8, 1.5, 3.7, (2.7, 1.9), roof='hip', rise=.8, front=('', 's s'), right=('', 's s'), left=('', 's'))
    k.put(P.horse, -1.6, -1.4, 0, rot=35, scale=1.15)
    k.put(P.horse, .5, -2.3, 0, rot=-30, scale=1.15, tint=(.80, .74, .66))
    k.put(P.chariot, 2.5, -2.2, 0, rot=25, scale=1.2)
    k.put(P.trough, -3.3, -.5, 0, rot=90)
    k.put(P.hay, -3.1, -2.6, r=.6)
    k.fence([(-3.8, .5), (-3.85, -3.8), (-.6, -3.85)], .95, .85)
    k.fence([(1.6, -3.85), (3.85, -3.8), (3.85, .5)], .95, .85)
    k.put(P.eagle, -.6, -3.75, h=2.6, w=.45)
    k.put(P.eagle, 1.6, -3.75, h=2.6, w=.45)


@model('siege-workshop-iron')
def siege_workshop(k):
    P.yard(k, -3.8, 3.8, -3.8, 3.6, tint=(1.0, .97, .9))
    k.box(-3.75, 3.75, 3.2, 3.7, 0, 3.2, 'ashlar', tint=LIME, cap=False)
    k.box(-3.8, -3.4, .6, 3.6, 0, 3.2, 'ashlar', tint=LIME, cap=False)
    k.box(3.4, 3.8, .6, 3.6, 0, 3.2, 'ashlar', tint=LIME, cap=False)
    k.poly([(-3.4, 3.18, 0), (3.4, 3.18, 0), (3.4, 3.18, 3.2), (-3.4, 3.18, 3.2)], 'planks', (.6, .52, .45))
    for x in (-3.5, -1.2, 1.2, 3.5):
        k.box(x - .26, x + .26, .35, .87, 0, 3.2, 'ashlar', tint=LIME, cap=False)
    for x0 in (-3.5, -1.2, 1.2):                                         # arches between the piers
        for a, b, c, d in ((.26, 2.5, .7, 3.02), (2.04, 2.5, 1.6, 3.02)):
            k.beam((x0 + a, .42, b), (x0 + c, .42, d), .22, .1, 'ashlar', LIME, n=N)
    k.box(-3.85, 3.85, .3, 3.75, 3.05, 3.35, 'plain', tint=MARBLE, cap=False)
    k.frieze(-3.85, 3.85, .3, 3.75, 3.05, 'meander', .3, .02)
    S.cover(k, (-3.85, 3.85, .3, 3.75), 3.35, 'x', 1.5, ('plaster', LIME), .25)
    k.chimney(2.5, 2.7, 3.6, 5.6, .8, .8, 'ashlar', 0)
    k.put(P.bolt_thrower, 2.2, -2.3, 0, rot=-22, scale=1.35)
    k.put(P.catapult, -1.7, -1.7, 0, rot=14, scale=1.12)
    for i in range(3):
        k.put(P.shield, -2.35 + i * 2.35, .28, 2.0, r=.34)
    k.put(P.wheel, 3.3, .1, .5, rot=0, r=.5)
    k.put(P.fire, 2.4, 1.8, .3, r=.4)
    k.logs(3.1, -.7, 0, 3, 1.2, .13, 10)
    for i in range(5):
        k.rock(.2 + .36 * (i % 3), -3.4 + .32 * (i // 3), .21, tint=(.72, .68, .6))
    k.crate(-3.3, -3.2, 0, .6, 12)


@model('tower-iron')
def tower(k):
    k.box(-1.8, 1.8, -1.8, 1.8, 0, 1.3, 'ashlar', batter=.12, tint=LIME, cap=False)
    k.box(-1.55, 1.55, -1.55, 1.55, 1.2, 5.9, 'ashlar', batter=.06, cap=False, tint=(1.08, 1.05, 1))
    for z in (1.25, 3.5):
        k.box(-1.68, 1.68, -1.68, 1.68, z, z + .2, 'plain', tint=MARBLE, bevel=.04)
    k.frieze(-1.5, 1.5, -1.5, 1.5, 5.3, 'meander', .4, .06)
    k.box(-1.8, 1.8, -1.8, 1.8, 5.8, 6.1, 'plain', tint=MARBLE, bevel=.05)
    k.box(-1.1, 1.1, -1.1, 1.1, 6.0, 7.7, 'plaster', tint=(.62, .55, .48), cap=False)                 # loggia
    for x in (-1.5, 0, 1.5):
        for y in (-1.5, 1.5):
            k.column(x, y, 6.1, 1.6, .13, 'plain', MARBLE, 0, 7, .86)
    for q in (-1, 1):
        k.column(q * 1.5, 0, 6.1, 1.6, .13, 'plain', MARBLE, 0, 7, .86)
    k.box(-1.75, 1.75, -1.75, 1.75, 7.65, 7.9, 'plain', tint=MARBLE, cap=False)
    k.box(-1.78, 1.78, -1.78, 1.78, 7.68, 7.86, 'cloth', own=1, cap=False)
    k.hip(-1.72, 1.72, -1.72, 1.72, 7.9, 1.2, .22, 'tile', 4, 1.72, 3, rtint=RED, tint=TILE)
    for s in SIDES:
        with k.side((-1.55, 1.55, -1.55, 1.55), s):
            k.arch(0, .03, 4.0, .5, .95, MARBLE, 'dark')
            if s == 'front':
                k.arch(0, -.24, 0, 1.0, 1.95, MARBLE, 'planks', (.95, .75, .6), sill=False, d=.12)
                k.banner(-.95, -.02, 4.9, .5, 1.5)
                k.banner(.95, -.02, 4.9, .5, 1.5)
            else:
                k.arch(0, .0, 1.9, .45, .9, MARBLE, 'dark')
    k.jar(1.5, -1.75 + .0, 0, .19, .58)


@model('wall-and-gate-iron', turns=True)
def gate(k):
    RAMPARTS['iron'].gate(k)


@model('dock-iron', turns=True, sea=True)
def dock(k):
    # a ship shed with a galley in it, a light on the mole
    P.quay(k, 'paving', (1.05, 1.03, 1), wall='ashlar', pier=1.4)
    k.box(-3.85, -3.4, -1.0, 2.9, .2, 3.0, 'ashlar', tint=LIME, cap=False)
    k.box(.0, .45, -1.0, 2.9, .2, 3.0, 'ashlar', tint=LIME, cap=False)
    k.box(-3.85, .45, 2.5, 2.9, .2, 3.0, 'ashlar', tint=LIME, cap=False)
    for x in (-3.6, -1.7, .22):
        k.column(x, -1.25, .28, 2.7, .17, 'plain', MARBLE, 0, 8, .86)
    k.box(-3.9, .5, -1.45, 2.9, 2.95, 3.25, 'plain', tint=MARBLE, cap=False)
    k.frieze(-3.9, .5, -1.45, 2.9, 2.95, 'meander', .3, .02)
    S.cover(k, (-3.9, .5, -1.45, 2.9), 3.25, 'y', 1.25, ('plain', MARBLE), .2)
    k.put(P.boat, -1.7, .3, .3, rot=0, L=4.2, w=1.5)
    hall(k, S, 1.0, 3.75, .3, 2.8, (2.3,), .25, 'hip', .9, front=('o w',), right=('w w',), back=('w w',))
    k.lathe([(.55, .25), (.42, 2.4), (.55, 2.6), (.55, 2.75)], 8, 'ashlar', .75, -6.2, tint=LIME)
    k.lathe([(.40, 2.75), (.28, 3.0), (0, 3.5)], 7, 'fire', .75, -6.2)
    k.lathe([(.50, 1.3), (.47, 1.65)], 8, 'cloth', .75, -6.2, own=1)
    k.put(P.boat, 2.9, -4.9, -.5, rot=5, L=3.6, w=1.1, sail=True)
    k.put(P.net, 2.6, -1.7, .28, rot=8)
    for x, y, r in ((1.0, -1.4, .28), (1.5, -1.6, .22), (-2.9, -2.3, .28), (-2.4, -2.45, .22), (-.6, -4.0, .25)):
        k.jar(x, y, .28, r, r * 3)
    k.crate(.4, -2.3, .28, .6, 12)
    k.put(P.eagle, -3.7, -2.5, .28, h=2.8, w=.5)
