"""The industrial age: dark brick, pale trim, slate, iron and glass, chimneys."""
import math
import props as P
from kit import ngon
from plans import model
from ramparts import AGES as RAMPARTS
from styles import GREY, INDUSTRIAL as S, N, SIDES, crown, hall, vault

cos, sin, pi = math.cos, math.sin, math.pi
T = S.T
BRICK = S.walls[0]
IRON = (.52, .58, .56)
GOLD = (1.0, .80, .36)
DOOR = (1.0, .9, .8)
STONE = [('ashlar', (1.06, 1.03, .97))]


def clock(k, z, r=.6, y=-.08):
    k.poly([(r * cos(i * pi / 6), y, z + r * sin(i * pi / 6)) for i in range(12)], 'plain', (.50, .46, .42))
    k.poly([(r * .84 * cos(i * pi / 6), y - .03, z + r * .84 * sin(i * pi / 6)) for i in range(12)], 'plain', (1.08, 1.05, .98))
    k.beam((0, y - .03, z), (0, y - .03, z + r * .68), .07, .02, 'dark', n=N)
    k.beam((0, y - .03, z), (r * .42, y - .03, z - r * .16), .07, .02, 'dark', n=N)


def railing(k, x0, x1, y, h=.95):
    """Iron railing on a low brick wall."""
    k.box(x0, x1, y - .11, y + .11, 0, .5, 'brick', top='plain', ttint=T, tint=BRICK[1])
    n = max(2, int((x1 - x0) / .3))
    for i in range(n):
        x = x0 + (i + .5) * (x1 - x0) / n
        k.beam((x, y, .48), (x, y, h + .15), .05, mat='iron', ends=False)
    k.beam((x0, y, h), (x1, y, h), .06, mat='iron', ends=False)


def post(k, x, y, h=1.6, a=.22):
    k.box(x - a, x + a, y - a, y + a, 0, h, 'brick', cap=False, tint=BRICK[1])
    k.box(x - a - .06, x + a + .06, y - a - .06, y + a + .06, h - .05, h + .14, 'plain', tint=T, bevel=.06)
    k.lathe([(.10, h + .12), (.19, h + .28), (0, h + .48)], 6, 'plain', x, y, tint=T)


@model('town-centre-industrial')
def town_centre(k):
    # a city hall under a green copper dome, steps, columns, gas lamps
    P.yard(k, -4.9, 4.9, -4.9, 0, 'paving', (.94, .94, .94))
    for q in (-1, 1):
        x0, x1 = (-4.8, -1.8) if q < 0 else (1.8, 4.8)
        hall(k, S, x0, x1, -.6, 4.4, (2.8, 2.5), roof='hip', rise=1.7, front=('l l', 's s'),
             right=('l l l', 's s s') if q > 0 else (), left=('l l l', 's s s') if q < 0 else ())
        k.dormer((x0 + x1) / 2, -.45, 5.7, .9, .75, 1.1, 'slate', 'brick',
                 BRICK[1], GREY, T, frame='plain', ftint=T, bmat='plain')
    hall(k, S, -2.2, 2.2, -1.2, 3.4, (3.0, 2.8), roof=None, front=('lAl', 'l l'), walls=STONE)
    k.box(-2.4, 2.4, -1.4, 3.5, 5.75, 6.15, 'plain', tint=T, bevel=.06, top='plain', ttint=(.55, .56, .57))
    for x in (-1.9, -.75, .75, 1.9):
        k.column(x, -1.75, .45, 3.5, .18, 'plain', (1.05, 1.02, .95), 0, 8, .88)
    k.box(-2.2, 2.2, -2.05, -1.1, 3.9, 4.3, 'plain', tint=T, bevel=.04)
    k.poly([(-2.1, -2.06, 4.3), (2.1, -2.06, 4.3), (0, -2.06, 5.25)], 'plain', T)
    k.poly([(2.1, -1.2, 4.3), (2.1, -2.06, 4.3), (0, -2.06, 5.25), (0, -1.2, 5.25)][::-1], 'plain', (.6, .62, .64))
    k.poly([(-2.1, -2.06, 4.3), (-2.1, -1.2, 4.3), (0, -1.2, 5.25), (0, -2.06, 5.25)][::-1], 'plain', (.6, .62, .64))
    k.poly([(.3 * cos(i * pi / 4), -2.08, 4.7 + .3 * sin(i * pi / 4)) for i in range(8)], 'cloth', own=1)
    k.stairs(-1.9, 1.9, -3.1, -2.1, 0, .45, 3, cheek=.3)
    # drum and dome
    k.prism(ngon(12, 1.75, 0, .25), 6.1, 7.9, 'ashlar', tint=STONE[0][1], cap=False)
    for i in range(12):
        with k.at(0, .25, 0, i * 30 + 15):
            k.arch(0, -1.70, 6.5, .46, 1.05, T, 'glass', sill=False, jambs=False)
    k.lathe([(1.92, 7.8), (1.92, 8.05)], 12, 'plain', 0, .25, tint=T, smooth=False)
    k.lathe([(1.80, 8.0), (1.70, 8.6), (1.30, 9.35), (.70, 9.85), (.45, 9.95)], 14, 'corrugated', 0, .25, tint=(.50, .68, .60))
    k.lathe([(.48, 9.85), (.45, 10.6)], 8, 'plain', 0, .25, tint=T, smooth=False)
    k.lathe([(.62, 10.55), (.40, 10.95), (0, 11.3)], 8, 'corrugated', 0, .25, tint=(.50, .68, .60))
    with k.side((-2.2, 2.2, -1.2, 3.4), 'front'):
        for x in (-1.62, 1.62):
            k.banner(x, -.04, 5.6, .5, 1.5)
    k.chimney(1.95, .75 + .7, 6.0, 10.0 - .8, .6, .9, 'brick', 3)
    k.chimney(-3.4, 2.8, 6.0, 8.3, .6, .8, 'brick', 2)
    for x in (-2.6, 2.6):
        k.put(P.lamp, x, -3.4, .04, h=2.3)
    k.put(P.statue, -3.4, -3.0, .04, h=1.1, rider=True, scale=1.1)
    k.put(P.fountain, 3.4, -3.1, .04, r=.95)
    for x in (-4.5, 4.5):
        k.put(P.tree, x, -4.3, .04, h=2.3, r=.6)
    k.put(P.wagon, .3, -4.2, .04, rot=82)


@model('settlement-industrial')
def settlement(k):
    # a halt town: station house with canopy, water tower, shop
    P.yard(k, -4.8, 4.8, -4.6, 0, 'paving', (.94, .92, .9))
    with k.at(0, -0.95, 0):
        hall(k, S, -2.2, 2.2, -.8, 2.4, (2.6, 2.2), roof='x', rise=1.5,
             front=('l A l', 's s s'), right=('w w', 's s'), left=('w w', 's s'))
        k.box(-.62, .62, .2, 1.45, 5.2, 7.4, 'brick', tint=BRICK[1], cap=False)
        with k.side((-.62, .62, .2, 1.45), 'front'):
            clock(k, 6.75, .46)
        k.box(-.74, .74, .08, 1.57, 7.3, 7.5, 'plain', tint=T, bevel=.04)
        k.lathe([(1.05, 7.45), (.2, 8.5), (0, 8.6)], 4, 'slate', 0, .82, pi / 4, False)
        for x in (-2.0, -.7, .7, 2.0):                                       # canopy on iron posts
            k.beam((x, -2.4, 0), (x, -2.4, 2.2), .10, mat='iron', tint=IRON, ends=False)
        k.slope((-2.4, -2.7, 2.25), (2.4, -2.7, 2.25), (2.4, -.8, 2.6),
                (-2.4, -.8, 2.6), 'corrugated', 1, .05, .08, 0, 3, 0, (.75, .80, .80))
        for i in range(9):
            k.poly([(-2.4 + i * .533, -2.71, 2.0), (-2.13 + i * .533, -2.71, 1.85), (-1.867 + i * .533, -2.71, 2.0),
                   (-1.867 + i * .533, -2.71, 2.22), (-2.4 + i * .533, -2.71, 2.22)], 'cloth', own=1)
    hall(k, S, 2.5, 4.7, .4, 3.6, (2.4, 1.9), roof='y', rise=1.2, front=('o w', 's s'), right=('w w', 's s'))
    hall(k, S, -4.7, -2.5, .9, 4.0, (2.5,), roof='y', rise=1.2, front=('g',), left=('w w',), walls=[('planks', (.95, .9, .85))])
    for a in (0, 1, 2, 3):                                               # water tower
        c, s = cos(a * pi / 2 + pi / 4), sin(a * pi / 2 + pi / 4)
        k.beam((-3.9 + .75 * c, -1.6 + .75 * s, 0), (-3.9 + .6 * c, -1.6 + .6 * s, 2.8), .13, ends=False)
    k.lathe([(.92, 2.75), (.95, 4.2)], 10, 'planks', -3.9, -1.6)
    k.lathe([(.97, 3.2), (.97, 3.55)], 10, 'cloth', -3.9, -1.6, own=1)
    k.lathe([(1.08, 4.15), (0, 4.95)], 10, 'slate', -3.9, -1.6)
    for y in (-3.55, -4.15):                                             # rails
        k.beam((-4.7, y, .1), (4.7, y, .1), .08, mat='iron', tint=(1.3, 1.2, 1.15))
    for i in range(11):
        k.beam((-4.5 + i * .9, -4.5, .06), (-4.5 + i * .9, -3.2, .06), .2, .06, 'beam')
    k.box(.6, 3.0, -4.4, -3.3, .45, 1.15, 'planks', bevel=.04, tint=(.8, .75, .7))
    for x in (1.1, 2.5):
        for y in (-3.32, -4.38):
            k.put(P.wheel, x, y, .36, rot=0 if y < -4 else 180, r=.26, spokes=False)
    k.lathe([(.95, 1.1), (.5, 1.45), (0, 1.5)], 7, 'plain', 1.8, -3.85, tint=(.22, .21, .2), squash=.5)
    k.put(P.lamp, -2.75, -2.9, h=2.1)
    k.put(P.lamp, 3.9, -2.6, h=2.1)
    k.crate(3.3, -1.0, 0, .6, 12)
    k.barrel(4.2, -.6, 0, .25, .7)
    k.chimney(1.75, .5, 5.0, 7.9, .5, .5, 'brick', 2)


@model('house-industrial', turns=True)
def house(k):
    r = (-1.6, 1.6, -1.3, 1.6)
    k.box(-1.66, 1.66, -1.36, 1.66, 0, .4, 'ashlar', cap=False, tint=(.9, .9, .9))
    k.box(*r, .35, 4.05, 'brick', cap=False, tint=BRICK[1])
    k.box(-1.70, 1.70, -1.40, 1.70, 3.9, 4.08, 'plain', tint=T, bevel=.03)
    k.gable(*r, 4.06, 1.35, .18, .08, 'slate', 6, 'brick', BRICK[1], .03, 3, .12, GREY, step=.07, btint=T, bmat='plain')
    k.chimney(.85, .42, 4.6, 5.75, .5, .8, 'brick', 2)
    k.chimney(-1.38, .15, 4.3, 5.6, .42, .8, 'brick', 2)
    k.prism([(.0, -1.3), (.28, -1.82), (1.12, -1.82), (1.4, -1.3)], .0, 2.1,
            'brick', cap=False, tint=BRICK[1])                    # bay window
    k.prism([(-.08, -1.3), (.24, -1.92), (1.16, -1.92), (1.48, -1.3)], 2.05, 2.45, 'slate', batter=.16)
    with k.at(.7, -1.82, 0):
        k.window(0, 0, .85, .66, 1.0, 'plain', T)
    with k.side(r, 'front'):
        k.arch(-.85, 0, .1, .85, 1.95, T, 'paintwood', own=1, sill=False)
        k.box(-1.35, -.35, -.4, 0, 0, .16, 'ashlar')
        k.slope((-1.4, -.46, 2.2), (-.3, -.46, 2.2), (-.3, .02, 2.5), (-1.4, .02, 2.5), 'slate', 1, .06, .1, 0, 1)
        for x in (-.85, .7):
            k.window(x, 0, 2.75, .56, .86, 'plain', T, (1, 1, 1), 1)
    for s in ('right', 'back', 'left'):
        with k.side(r, s):
            for z in (.95, 2.7):
                for x in (-.7, .7):
                    if s == 'back' and z < 1 and x < 0:
                        k.door(x, 0, .1, .85, 1.8, 'plain', T, 'paintwood', own=1)
                    else:
                        k.window(x, 0, z, .52, .86, 'plain', T, *(((1, 1, 1), 1) if z > 1 else ()))
    k.fence([(-1.85, -1.9), (-1.3, -1.9)], .6, .28, 'iron')
    k.barrel(1.8, -1.0, 0, .19, .6)
    k.bush(1.75, -1.75, 0, .2)
    k.bush(-1.75, 1.7, 0, .2)


@model('barracks-industrial')
def barracks(k):
    k.box(-3.9, 3.9, .5, 3.85, 0, .5, 'ashlar', cap=False)
    k.box(-3.8, 3.8, .6, 3.75, .4, 4.0, 'brick', cap=False)
    k.box(-3.92, 3.92, .48, 3.87, 3.78, 4.04, 'plain', tint=T, bevel=.04)
    k.hip(-3.8, 3.8, .6, 3.75, 4.02, 1.75, .22, 'slate', 6, 1.3, 4, rtint=GREY, step=.08)
    for x in (-2.9, 2.0, 3.05):
        k.dormer(x, .95, 4.35, .72, .72, 1.2, 'slate', 'brick', (1, 1, 1), GREY, T, frame='plain', ftint=T, bmat='plain')
    # wing towards the yard, gable to the front
    k.box(-3.9, -1.5, -3.0, .7, 0, .5, 'ashlar', cap=False)
    k.box(-3.8, -1.6, -2.9, .7, .4, 3.0, 'brick', cap=False)
    k.box(-3.88, -1.52, -2.98, .7, 2.82, 3.02, 'plain', tint=T, cap=False)
    with k.at(-2.7, -1.0, 0, 90):
        k.gable(-1.9, 2.0, -1.10, 1.10, 3.0, 1.15, .18, .14, 'slate', 5, 'brick',
                (1, 1, 1), .02, 3, .16, GREY, btint=T, step=.08, bmat='plain')
    # gate tower with clock
    k.box(-1.1, 1.1, -.1, 1.7, 0, 5.9, 'brick', cap=False)
    for x in (-1.1, 1.1):
        k.box(x - .17, x + .17, -.19, .15, 0, 5.8, 'ashlar', cap=False, tint=(1.1, 1.07, 1))
    k.box(-1.27, 1.27, -.27, 1.87, 5.78, 6.06, 'plain', tint=T, bevel=.05)
    k.box(-1.16, 1.16, -.16, 1.76, 4.05, 4.22, 'plain', tint=T, cap=False)
    k.box(-1.22, 1.22, -.22, 1.82, 6.02, 6.5, 'brick', top='plain', ttint=GREY)
    crown(k, -1.16, 1.16, -.16, 1.76, 6.45, 'brick', (1, 1, 1), gap=.7, w=.38, h=.5, t=.3)
    k.flag(0, .8, 6.5, 9.4, 1.7, 1.05)
    for q in (-1, 1):                                                                   # corner turrets
        k.lathe([(.05, 4.7), (.34, 5.2), (.34, 7.1)], 8, 'brick', q * 1.22, -.2)
        k.lathe([(.40, 7.08), (.40, 7.2), (0, 8.1)], 8, 'slate', q * 1.22, -.2)
    with k.at(0, -.1, 0):
        k.arch(0, 0, .1, 1.35, 2.3, T, 'planks', DOOR, 'ashlar', .12, False)
        clock(k, 5.02, .56)
        k.banner(0, -.12, 3.92, .85, 1.15)
    with k.at(0, .6, 0):
        for x in (1.72, 2.55, 3.35):
            k.arch(x, 0, 1.25, .52, 1.75, T)
    with k.at(3.8, 2.2, 0, 90):
        for x in (-.95, 0, .95):
            k.arch(x, 0, 1.25, .52, 1.75, T)
    with k.at(-3.8, .4, 0, -90):
        for x in (-2.6, -1.3, 0, 1.3, 2.4):
            k.arch(x, 0, 1.1, .52, 1.4, T)
    with k.at(-1.6, -1.2, 0, 90):
        k.arch(-.9, 0, 1.05, .52, 1.45, T)
        k.arch(.55, 0, .1, .95, 2.1, T, 'cloth', own=1, sill=False)
    with k.at(-2.7, -2.9, 0):
        for x in (-.52, .52):
            k.arch(x, 0, 1.05, .58, 1.45, T)
        k.poly([(.22 * cos(i * pi / 4), -.03, 3.48 + .22 * sin(i * pi / 4)) for i in range(8)], 'glass')
    for x, y in ((-1.75, 2.2), (1.45, 2.2)):
        k.chimney(x, y, 4.9, 6.9, .78, .5, 'brick', 2)
    # yard with wall, gate posts, gun, stores
    k.box(-1.55, 3.9, -3.9, .6, 0, .07, 'paving', tint=(.92, .90, .86))
    railing(k, -1.5, .2, -3.73)
    railing(k, 2.35, 3.7, -3.73)
    k.box(3.62, 3.84, -3.7, .6, 0, .75, 'brick', top='plain', ttint=T)
    for x in (.38, 2.18, 3.70):
        post(k, x, -3.70)
    for x in (-1.0, 1.62):                                                              # sentry boxes in the owner's colour
        k.box(x - .34, x + .34, -.98, -.32, .07, 2.0, 'paintwood', own=1, cap=False)
        k.poly([(x - .23, -1.0, .1), (x + .23, -1.0, .1), (x + .23, -1.0, 1.75), (x - .23, -1.0, 1.75)], 'dark')
        k.lathe([(.52, 1.98), (0, 2.55)], 4, 'slate', x, -.65, pi / 4, False)
    k.crate(3.15, .1, .07, .75, 5)
    k.crate(3.2, -.75, .07, .6, -15)
    k.crate(3.15, .05, .70, .52, 25)
    k.barrel(2.35, .28, .07, .26, .72)
    k.barrel(2.75, .3, .07, .26, .72)
    k.put(P.cannon, 1.6, -2.2, .07, rot=28)


@model('granary-industrial')
def granary(k):
    # a grain elevator: tall boarded house over brick bins, a loading chute
    for x in (-1.7, .1):
        k.lathe([(.95, 0), (.95, 4.6)], 12, 'brick', x, 1.5, tint=BRICK[1])
        k.lathe([(.97, 3.5), (.97, 3.9)], 12, 'cloth', x, 1.5, own=1)
        for z in (1.2, 2.4):
            k.lathe([(.98, z), (.98, z + .12)], 12, 'iron', x, 1.5)
    hall(k, S, -2.6, 1.0, .6, 2.5, (1.7,), z=4.5, roof='x', rise=1.1, front=('w w w',),
         right=('w',), left=('w',), walls=[('planks', (.95, .9, .82))])
    hall(k, S, -1.4, -.2, .7, 2.3, (2.5,), z=5.4, roof='y', rise=.8, front=('w',),
         right=('w',), left=('w',), walls=[('planks', (.95, .9, .82))])
    hall(k, S, 1.1, 2.85, -.4, 2.7, (2.6,), roof='y', rise=1.1, front=('o',), right=('w w',))
    k.beam((-.8, .5, 5.0), (-.8, -1.55, 2.2), .32, mat='iron', tint=(1.2, 1.2, 1.2))
    k.put(P.cart, -.8, -1.7, 0, rot=85, load='hay')
    hall(k, S, -2.7, -1.6, -.7, .6, (2.1,), roof='shed', rise=.5, front=('g',))
    for x, y in ((1.4, -1.4), (1.9, -1.5), (1.6, -1.9), (2.4, -1.3)):
        k.sack(x, y, 0, .27)
    k.sack(1.65, -1.6, .4, .25)
    k.put(P.lamp, .6, -2.6, h=2.0)
    k.barrel(2.6, -2.3, 0, .25, .7)


@model('market-industrial')
def market(k):
    # market hall of iron and glass
    P.yard(k, -2.9, 2.9, -2.9, 2.8, 'paving', (.94, .94, .94))
    k.box(-2.5, 2.5, -.5, 2.7, 0, .9, 'brick', cap=False, tint=BRICK[1], top='plain', ttint=T)
    k.box(-2.45, 2.45, -.45, 2.65, .85, 2.6, 'glass', cap=False, tint=(1.2, 1.3, 1.2))
    for s, L in (('front', 2.5), ('right', 1.6), ('left', 1.6)):
        with k.side((-2.5, 2.5, -.5, 2.7), s):
            for i in range(5):
                k.beam((-L + i * L / 2, 0, 0), (-L + i * L / 2, 0, 2.65), .15, .06, 'plain', IRON, n=N)
    k.box(-2.6, 2.6, -.6, 2.8, 2.55, 2.75, 'plain', tint=IRON, cap=False)
    with k.at(0, 1.1, 0, 90):
        vault(k, 3.3, 5.0, 2.7, 1.9, 'glass', (1.25, 1.35, 1.25), ('glass', (1.2, 1.3, 1.2)))
    with k.at(0, -.62, 0):                                               # fan of iron ribs in the gable
        for i in range(7):
            a = pi * i / 6
            k.beam((0, -.16, 2.75), (2.4 * cos(a), -.16, 2.72 + 1.82 * sin(a)), .09, .05, 'plain', IRON, n=N)
        for i in range(8):
            a, b = pi * i / 8, pi * (i + 1) / 8
            k.beam((2.52 * cos(a), -.16, 2.75 + 1.9 * sin(a)), (2.52 * cos(b), -.16, 2.75 + 1.9 * sin(b)), .2, .1, 'plain', T, n=N)
        k.arch(0, .04, 0, 1.5, 2.3, IRON, 'dark', sill=False, d=.12)
        k.poly([(.5 * cos(i * pi / 6), -.24, 3.35 + .5 * sin(i * pi / 6)) for i in range(12)], 'plain', T)
        k.poly([(.4 * cos(i * pi / 6), -.26, 3.35 + .4 * sin(i * pi / 6)) for i in range(12)], 'cloth', own=1)
    k.box(-.5, .5, .7, 1.5, 4.5, 5.1, 'glass', cap=False)
    k.lathe([(.85, 5.05), (0, 5.75)], 4, 'corrugated', 0, 1.1, pi / 4, False, tint=(.50, .68, .60))
    k.put(P.stall, -1.85, -1.75, .04, rot=4, w=1.8, d=1.2, h=1.75, posts='iron')
    k.put(P.stall, 1.85, -1.75, .04, rot=-4, w=1.8, d=1.2, h=1.75, posts='iron')
    k.barrel(.4, -1.6, .04, .24, .66)
    k.crate(-.35, -1.5, .04, .5, 10)
    k.put(P.lamp, 0, -2.7, .04, h=2.1)


@model('archery-range-industrial')
def archery_range(k):
    # rifle range: veranda with glass gable, butts before an earth bank and a brick stop wall
    P.yard(k, -3.8, 3.8, -3.8, 3.0, tint=(.98, 1.0, .84))
    k.prism([(-1.3, 2.5), (3.9, 2.5), (3.9, 3.9), (-1.3, 3.9)], 0, 1.7, 'leaf', batter=.4, tint=(1.05, 1.05, .8))
    k.box(-1.2, 3.8, 3.3, 3.7, 0, 2.9, 'brick', top='plain', tint=BRICK[1], ttint=T)
    for i, x in enumerate((-.4, 1.25, 2.9)):
        k.put(P.target, x, 2.0, 0, 0, scale=1.25, straw=False)
        k.box(x - .28, x + .28, 3.2, 3.32, 2.25, 2.8, 'cloth', own=1)
    hall(k, S, -3.8, -1.7, -1.5, 3.7, (2.6,), roof='y', rise=1.3, front=('A',), right=('w w w',), left=('w w w',), end='r')
    k.slope((-4.0, -3.7, 2.25), (-1.4, -3.7, 2.25), (-1.4, -1.5, 2.7),
            (-4.0, -1.5, 2.7), 'corrugated', 2, .05, .08, 0, 3, 0, (.62, .66, .66))
    for x in (-3.85, -2.7, -1.55):
        k.beam((x, -3.5, 0), (x, -3.5, 2.25), .12, mat='iron', tint=IRON, ends=False)
    k.box(-3.7, -1.7, -3.2, -2.9, 0, .9, 'planks', bevel=.03)
    k.box(-3.75, -1.65, -3.26, -3.18, .15, .72, 'cloth', own=1)
    for i in range(3):
        k.pole([(-3.3 + i * .6, -2.8, .95), (-3.1 + i * .6, -3.6, 1.15)], .035, n=4, mat='iron')
    k.put(P.rack, -1.2, -.4, 0, 90, w=1.4, shields=0)
    k.put(P.target, 2.5, -2.1, 0, 30, scale=.95, straw=False)
    P.sandbags(k, [(-.6, -1.9), (1.2, -1.9)], 2)
    k.crate(.2, -3.1, 0, .6, 10)
    k.crate(.9, -3.2, 0, .5, -14)
    k.fence([(-1.2, -3.8), (3.85, -3.8), (3.85, 2.5)], .8, .9)
    k.banner(3.4, -3.7, 2.9, .5, 1.2, 0)


@model('stable-industrial')
def stable(k):
    P.yard(k, -3.8, 3.8, -3.8, 1.2, 'paving', (.95, .93, .9))
    hall(k, S, -3.8, 3.8, 1.1, 3.8, (2.9,), roof='x', rise=1.6, front=(' ',), right=('w w',), left=('w w',))
    hall(k, S, -1.2, 1.2, .8, 3.2, (2.9, 1.7), roof='y', rise=1.1, front=('G', ' r '))
    with k.at(0, 1.1, 0):
        for i, x in enumerate((-3.1, -1.95, 1.95, 3.1)):
            k.arch(x, -.02, 0, .92, 2.1, T, 'dark', sill=False, d=.1)
            k.box(x - .45, x + .45, -.12, -.03, 0, .95, 'paintwood', own=1)
            k.put(P.horse_head, x, .12, 0, tint=((.52, .34, .22), (.80, .74, .66), (.36, .25, .18), (.62, .42, .26))[i])
    k.box(-.35, .35, 1.75, 2.45, 5.4, 6.2, 'plaster', tint=T, cap=False)
    k.lathe([(.62, 6.15), (0, 6.9)], 4, 'slate', 0, 2.1, pi / 4, False)
    for x in (-2.5, 2.5):
        k.put(P.vent, x, 2.45, 4.35, scale=.7)
    k.put(P.wagon, -2.4, -1.3, .04, rot=-20)
    k.put(P.horse, -1.6, -3.0 + .3, .04, rot=-28, scale=1.15)
    k.put(P.horse, 1.1, -1.6, .04, rot=40, scale=1.2, tint=(.80, .74, .66))
    k.put(P.trough, 3.3, -.6, .04, rot=90)
    k.put(P.bales, 3.0, -2.6, .04, rot=-12)
    railing(k, -3.7, -.8, -3.75)
    railing(k, 1.0, 3.7, -3.75)
    for x in (-.7, .9, -3.72, 3.72):
        post(k, x, -3.72)
    k.put(P.lamp, -.2, .4, .04, h=2.0)


@model('arsenal-industrial')
def arsenal(k):
    # saw-tooth works with two stacks, guns ready to leave
    P.yard(k, -3.9, 3.9, -3.9, 1, 'paving', (.86, .85, .84))
    hall(k, S, -3.8, 1.9, -.6, 3.8, (3.1,), roof='saw', rise=1.15, front=('w G w',), left=('w w w',))
    hall(k, S, 1.9, 3.8, .4, 3.8, (2.7, 2.2), roof='flat', front=('o', 's s'), right=('w w', 's s'))
    k.put(P.stack, 2.4, 3.0, 4.9, h=4.0, r=.34, tint=BRICK[1])
    k.put(P.stack, 3.3, 3.0, 4.9, h=3.3, r=.30, tint=BRICK[1])
    k.put(P.howitzer, -2.5, -2.2, .04, rot=10, scale=1.25, tint=(.50, .54, .50))
    k.put(P.cannon, -.4, -2.3, .04, rot=-8, scale=1.25)
    for i in range(6):                                                   # shells in rows
        k.lathe([(.13, 0), (.13, .45), (0, .75)], 6, 'plain', 1.2 + .32 * (i % 3), -3.3 + .34 * (i // 3), tint=(.85, .62, .30))
    k.put(P.gantry, 2.7, -1.7, .04, w=1.8, d=2.2, h=2.9, tint=(.55, .60, .58), hang=(.45, .47, .5))
    k.crate(3.2, -3.3, .04, .7, 8)
    k.crate(3.25, -3.3, .62, .5, 25)
    k.put(P.lamp, -3.6, -3.5, .04, h=2.2)
    k.banner(-3.2, -.70, 2.9, .5, 1.2)
    k.banner(1.3, -.70, 2.9, .5, 1.2)


@model('gun-tower-industrial')
def gun_tower(k):
    k.lathe([(1.93, 0), (1.78, .8), (1.60, 4.2)], 14, 'ashlar', tint=(.96, .94, .90))
    k.lathe([(1.66, 3.95), (1.85, 4.3), (1.85, 4.5)], 14, 'plain', tint=T)
    k.lathe([(1.80, 4.45), (1.80, 5.15), (1.55, 5.15), (1.55, 4.45)], 14, 'brick', smooth=False, tint=BRICK[1])
    k.lathe([(1.815, 4.62), (1.815, 4.95)], 14, 'cloth', own=1, smooth=False)
    k.poly([(x, y, 4.5) for x, y in ngon(14, 1.6)], 'paving')
    k.lathe([(.95, 4.5), (.95, 4.75)], 12, 'iron', smooth=False, tint=(1.1, 1.1, 1.1))
    k.lathe([(.85, 4.7), (.85, 5.5), (.6, 5.95), (0, 6.1)], 10, 'iron', tint=(1.1, 1.2, 1.15))
    k.pole([(0, -.5, 5.35), (0, -2.0, 5.6)], .17, .12, 8, 'iron', (.95, 1, 1.08))
    k.pole([(0, -1.75, 5.55), (0, -2.0, 5.6)], .17, n=8, mat='iron')
    with k.at(0, -1.75, 0):
        k.arch(0, -.08, .55, .8, 1.5, T, 'planks', DOOR, sill=False, d=.12)
        k.stairs(-.5, .5, -.22, 0, 0, .55, 2, cheek=0)
    for a in (-70, -35, 35, 70):
        with k.at(rot=a):
            k.arch(0, -1.66, 2.5, .42, .8, T, 'dark', d=.12)
    k.lathe([(1.76, 2.05), (1.76, 2.2)], 14, 'plain', tint=T, smooth=False)
    for i in range(4):
        k.lathe([(.10, 0), (.10, .34), (0, .55)], 6, 'plain', 1.35 + .22 * (i % 2), -1.75 + .22 * (i // 2), tint=(.85, .62, .30))
    k.crate(-1.45, -1.6, 0, .42, 15)


@model('wall-and-gate-industrial', turns=True)
def gate(k):
    RAMPARTS['industrial'].gate(k)


@model('fortress-industrial')
def fortress(k):
    # a polygonal fort: sunk brick casemates under grass, guns, a round citadel
    for i in range(6):
        with k.at(rot=i * 60):
            if i == 0:
                continue
            k.box(-2.9, 2.9, -5.75, -4.2, 0, 2.2, 'brick', top='leaf', tint=BRICK[1], ttint=(1.0, 1.05, .82), batter=.12)
            k.box(-2.95, 2.95, -5.8, -5.5, 1.75, 2.0, 'plain', tint=T, cap=False)
            for x in (-1.5, 0, 1.5):
                k.arch(x, -5.72, .5, .62, .9, T, 'dark', sill=False, d=.12)
            k.put(P.cannon, 0, -4.75, 2.15, scale=.95)
    for a in range(6):
        t = math.radians(60 * a + 30) - pi / 2
        x, y = 5.25 * cos(t), 5.25 * sin(t)
        k.lathe([(1.05, 0), (.92, 2.9)], 8, 'ashlar', x, y, tint=(.98, .96, .92))
        k.lathe([(1.05, 2.85), (1.05, 3.1)], 8, 'plain', x, y, tint=T)
        k.lathe([(.95, 3.05), (.7, 3.5), (0, 3.75)], 8, 'iron', x, y, tint=(1.1, 1.2, 1.15))
        k.lathe([(.965, 2.1), (.955, 2.5)], 8, 'cloth', x, y, own=1)
    k.box(-2.9, 2.9, -5.3, -4.6, 0, 2.3, 'brick', tint=BRICK[1], top='paving')
    k.box(-1.3, 1.3, -5.8, -4.4, 0, 3.3, 'ashlar', cap=False)
    k.box(-1.42, 1.42, -5.9, -4.3, 3.2, 3.5, 'plain', tint=T, bevel=.05)
    crown(k, -1.3, 1.3, -5.75, -4.45, 3.45, 'ashlar', (1, 1, 1), gap=.7, w=.38, h=.45, t=.28)
    with k.at(0, -5.8, 0):
        k.arch(0, -.02, 0, 1.5, 2.4, T, 'paintwood', own=1, sill=False, d=.14)
    k.poly([(x, y, .05) for x, y in ngon(6, 5.0, 0, 0, 0)], 'paving', (.92, .92, .92), dens=.5)
    k.lathe([(2.45, 0), (2.35, 5.2)], 14, 'brick', 0, .2, tint=BRICK[1])
    k.lathe([(2.42, 2.5), (2.42, 2.7)], 14, 'plain', 0, .2, tint=T, smooth=False)
    k.lathe([(2.60, 5.1), (2.60, 5.45)], 14, 'plain', 0, .2, tint=T, smooth=False)
    k.poly([(x, y, 5.42) for x, y in ngon(14, 2.58, 0, .2)], 'paving')
    for i in range(10):
        with k.at(0, .2, 0, i * 36):
            k.box(-.32, .32, -2.55, -2.22, 5.4, 5.95, 'brick', top='plain', tint=BRICK[1], ttint=T)
            if i in (0, 1, 2, 8, 9):
                k.arch(0, -2.40, 3.2, .55, 1.1, T, 'glass', d=.12)
                k.arch(0, -2.44, .9, .55, 1.0, T, 'dark', d=.12) if i else k.arch(0, - \
                       2.46, 0, 1.0, 2.0, T, 'planks', DOOR, sill=False, d=.12)
    k.lathe([(1.35, 5.4), (1.35, 6.6)], 12, 'iron', 0, .2, tint=(1.15, 1.25, 1.2), smooth=False)
    k.lathe([(1.37, 5.8), (1.37, 6.2)], 12, 'cloth', 0, .2, own=1, smooth=False)
    k.lathe([(1.35, 6.6), (1.0, 7.25), (0, 7.55)], 12, 'iron', 0, .2, tint=(1.15, 1.25, 1.2))
    for q in (-1, 1):
        k.pole([(q * .45, -.6, 6.75), (q * .45, -3.0, 7.0)], .17, .13, 8, 'iron')


@model('dock-industrial', turns=True, sea=True)
def dock(k):
    P.quay(k, 'paving', (.92, .92, .92), wall='brick', pier=1.7)
    hall(k, S, -3.8, .4, -.2, 2.8, (2.5, 1.9), z=.25, roof='x', rise=1.4, front=('G w G',
         's s s'), left=('w w', 's s'), right=('w w', 's s'), back=('w w w', 's s s'))
    k.put(P.stack, -3.1, 2.0, 5.4, h=2.6, r=.28, tint=BRICK[1])
    for x in (1.0, 2.9):                                                 # steam crane on a portal
        k.beam((x, -1.9, .28), (x, -1.9, 2.4), .2, mat='plain', tint=IRON, ends=False)
        k.beam((x, .1, .28), (x, .1, 2.4), .2, mat='plain', tint=IRON, ends=False)
    k.box(.8, 3.1, -2.1, .3, 2.35, 2.6, 'plain', tint=IRON)
    k.box(1.35, 2.6, -1.4, -.1, 2.6, 3.9, 'planks', tint=(.9, .85, .8), cap=False)
    k.lathe([(1.0, 3.85), (0, 4.4)], 4, 'corrugated', 1.97, -.75, pi / 4, False, tint=(.62, .66, .66))
    k.box(1.33, 2.62, -1.42, -.08, 3.1, 3.5, 'cloth', own=1, cap=False)
    for q in (-.3, .3):
        k.beam((1.97 + q, -1.4, 2.8), (1.97, -4.8, 5.6), .12, mat='iron', tint=(1.1, 1.2, 1.15))
    k.beam((1.97, -1.2, 4.0), (1.97, -4.8, 5.6), .06, mat='iron', ends=False)
    k.pole([(1.97, -4.75, 5.55), (1.97, -4.75, 2.0)], .025, n=3, mat='iron')
    k.crate(1.97, -4.75, 1.4, .65, 20)
    k.put(P.ship, -2.95, -4.9, -.7, L=3.9, w=1.3, h=.95, tint=(.34, .36, .38), guns=0)
    hall(k, S, 1.2, 3.7, 1.0, 2.8, (2.2,), z=.25, roof='x', rise=.9, front=('o w',), right=('w',), back=('w w',))
    for x, y in ((-1.3, -1.6), (-.75, -1.7), (-1.0, -2.15)):
        k.barrel(x, y, .28, .26, .72)
    k.crate(.3, -1.5, .28, .65, 12)
    k.crate(-2.5, -1.7, .28, .7, -10)
    for y in (-4.2, -5.5, -6.7):
        k.put(P.bollard, -1.45, y, .28)
    k.put(P.lamp, 1.4, -6.7, .28, h=2.1)
    k.put(P.bollard, 1.45, -5.2, .28)
