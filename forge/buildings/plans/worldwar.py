"""The age of the world wars: brick and render under dark tiles, concrete, olive steel, sandbags."""
import math
import props as P
from kit import ngon
from plans import model
from ramparts import AGES as RAMPARTS
from styles import N, SIDES, WORLDWAR as S, hall, vault

cos, sin, pi = math.cos, math.sin, math.pi
T = S.T
OLIVE = P.OLIVE
CREAM = S.walls[1]
BRICK = S.walls[0]
CONC = ('concrete', (1.0, .98, .92))
CONCRETE = [CONC]
CAMO = (.62, .66, .46)
TIN = (.70, .74, .62)
YELLOW = (.95, .70, .22)


def nissen(k, w, L, h, tint=TIN, door='G'):
    """Corrugated barrel hut, its end towards -Y."""
    with k.at(rot=90):
        vault(k, L, w, 0, h, 'corrugated', tint, ('planks', (.9, .85, .75)), 10)
    k.box(-w / 2 - .05, w / 2 + .05, -L / 2 - .05, L / 2 + .05, 0, .22, 'concrete', tint=CONC[1], cap=False)
    with k.at(0, -L / 2, 0):
        k.door(0, -.02, .05, .95, 1.75, 'plain', T, 'paintwood', own=1)
        for q in (-1, 1):
            if w > 2.4:
                k.window(q * w * .3, -.02, .85, .5, .6, 'plain', T)


def bunker(k, x0, x1, y0, y1, h, slit=True, z=0, batter=.18, own=True):
    """Concrete block with a firing slit."""
    k.box(x0, x1, y0, y1, z, z + h, 'concrete', tint=CONC[1], batter=batter, bevel=.10)
    if own:
        b = batter * .3 - .02
        k.box(x0 + b, x1 - b, y0 + b, y1 - b, z + h * .30, z + h * .42, 'cloth', own=1, cap=False, batter=batter * .12)
    if slit:
        w = (x1 - x0) * .34
        c = (x0 + x1) / 2
        y = y0 + batter * .66 - .03
        k.poly([(c - w, y, z + h * .58), (c + w, y, z + h * .58), (c + w, y + .02, z + h * .78),
               (c - w, y + .02, z + h * .78)], 'dark')
        k.beam((c - w - .1, y, z + h * .83), (c + w + .1, y, z + h * .83), .12, .12, 'concrete', n=N)


def siren(k, x, y, z, h=1.6):
    k.pole([(x, y, z), (x, y, z + h)], .05, n=4, mat='iron')
    for a in (0, 2.1, 4.2):
        k.pole([(x, y, z + h - .1), (x + .4 * sin(a), y - .4 * cos(a), z + h)], .04, .15, 5, 'plain', (.5, .52, .45))


def hedgehog(k, s=.6):
    for a, b in (((-s, -s * .4, 0), (s * .7, s * .3, s * 1.5)), ((s, -s * .4, 0),
                 (-s * .7, s * .3, s * 1.5)), ((0, s, 0), (0, -s * .6, s * 1.5))):
        k.beam(a, b, .12, mat='iron', tint=(.95, .75, .6))


@model('town-centre-worldwar')
def town_centre(k):
    # a stepped town hall of pale stone; sandbags and a lorry tell the time
    P.yard(k, -4.9, 4.9, -4.9, 0, 'paving', (.92, .92, .90))
    pale = [('ashlar', (1.10, 1.08, 1.02))]
    for q in (-1, 1):
        x0, x1 = (-4.8, -1.9) if q < 0 else (1.9, 4.8)
        hall(k, S, x0, x1, -.5, 4.4, (2.7, 2.4), roof='hip', rise=1.4, front=('ww', 'ww'), right=('w w w', 'w w w')
             if q > 0 else (), left=('w w w', 'w w w') if q < 0 else (), walls=[BRICK, CREAM])
        k.banner((x0 + x1) / 2, -.56, 4.95, .6, 1.9)
    hall(k, S, -2.3, 2.3, -1.3, 3.6, (3.1, 3.0), roof='flat', front=(' A ', 'lll'), walls=pale)
    for x in (-2.0, -1.05, 1.05, 2.0):
        k.box(x - .18, x + .18, -1.55, -1.2, 0, 6.2, 'ashlar', tint=(1.12, 1.10, 1.04), cap=True)
    k.box(-1.5, 1.5, -1.2, 1.2, 6.1, 8.6, 'ashlar', tint=pale[0][1], cap=False)
    k.box(-1.62, 1.62, -1.32, 1.32, 8.5, 8.75, 'plain', tint=T, bevel=.05)
    k.box(-1.1, 1.1, -1.0, .8, 8.7, 10.0, 'ashlar', tint=pale[0][1], cap=False)
    k.box(-1.2, 1.2, -1.1, .9, 9.9, 10.1, 'plain', tint=T, bevel=.05)
    k.lathe([(1.15, 10.05), (.85, 10.7), (.4, 10.95), (0, 11.0)], 4, 'corrugated', 0, -.1, pi / 4, False, (.50, .68, .60))
    with k.at(0, -1.2, 0):
        k.poly([(.70 * cos(i * pi / 6), -.05, 7.4 + .70 * sin(i * pi / 6)) for i in range(12)], 'plain', (.35, .36, .36))
        k.poly([(.58 * cos(i * pi / 6), -.07, 7.4 + .58 * sin(i * pi / 6)) for i in range(12)], 'plain', (1.08, 1.05, .98))
        k.beam((0, -.07, 7.4), (0, -.07, 7.85), .08, .02, 'dark', n=N)
        k.beam((0, -.07, 7.4), (-.3, -.07, 7.3), .08, .02, 'dark', n=N)
        for x in (-.6, 0, .6):
            k.poly([(x - .16, .18, 8.9), (x + .16, .18, 8.9), (x + .16, .18, 9.7), (x - .16, .18, 9.7)], 'dark')
    k.cloth((-1.2, -1.58, 6.0), (-.5, -1.58, 6.0), (-.5, -1.58, 3.3), (-1.2, -1.58, 3.3), 2, 0, 1)
    k.cloth((.5, -1.58, 6.0), (1.2, -1.58, 6.0), (1.2, -1.58, 3.3), (.5, -1.58, 3.3), 2, 0, 1)
    k.stairs(-1.6, 1.6, -2.4, -1.55, 0, .35, 2, cheek=.25)
    k.chimney(1.85, 2.9 - 1.9, 5.8, 8.9, .5, .5, 'brick', 1, BRICK[1])
    siren(k, -3.3, 1.8, 6.2)
    k.put(P.truck, -3.1, -2.9, .04, rot=70, scale=1.1)
    P.sandbags(k, [(-1.3, -3.6), (-.1, -3.95), (1.1, -3.6)], 3)
    k.put(P.statue, 3.2, -2.4, .04, h=1.2, scale=1.1)
    for x in (-4.4, 4.4):
        k.put(P.tree, x, -4.3, .04, h=2.4, r=.65)
    k.put(P.lamp, 2.0, -3.0, .04, h=2.3)
    k.put(P.lamp, -1.95, -2.5, .04, h=2.3)


@model('settlement-worldwar')
def settlement(k):
    # hall with a siren turret, an arched hut, vegetable beds for victory
    P.yard(k, -4.8, 4.8, -4.8, 0, tint=(.96, .96, .88))
    hall(k, S, -2.2, 2.2, -.8, 2.5, (2.5, 2.0), roof='hip', rise=1.6,
         front=('w o w', 's s s'), right=('w w', 's s'), left=('w w', 's s'))
    k.box(-.55, .55, -.35, .75, 5.2, 6.9, 'planks', tint=(1.2, 1.18, 1.1), cap=False)
    with k.side((-.55, .55, -.35, .75), 'front'):
        k.poly([(-.3, -.02, 6.0), (.3, -.02, 6.0), (.3, -.02, 6.6), (-.3, -.02, 6.6)], 'dark')
    k.lathe([(.95, 6.85), (0, 7.7)], 4, 'camo', 0, .2, pi / 4, False, S.roof_tint)
    k.chimney(1.75, 1.0, 4.6, 6.5, .5, .5, 'brick', 2, BRICK[1])
    with k.at(3.5, 1.5, 0):
        nissen(k, 2.5, 4.0, 1.9)
    hall(k, S, -4.7, -2.6, .8, 4.0, (2.2,), roof='y', rise=1.1, front=('s o',), left=('s s',))
    for i in range(4):
        k.box(1.6, 4.4, -4.3 + i * .75, -3.92 + i * .75, 0, .13, 'dirt', tint=(.70, .64, .56), bevel=.05)
        for j in range(6):
            k.bush(1.85 + j * .46, -4.1 + i * .75, .08, .17, .24, (1.05, 1.2, .95))
    k.put(P.truck, -3.2, -2.0, 0, rot=55, scale=1.05)
    P.sandbags(k, [(-1.9, -2.6), (-.8, -3.0), (.2, -2.7)], 3)
    k.put(P.laundry, -3.7, -4.2, rot=6)
    k.put(P.tree, 4.2, 4.2, h=2.9, r=.85)
    k.put(P.tree, -1.2, 4.1, h=3.2, r=.95)
    k.barrel(1.0, -1.4, 0, .24, .66, OLIVE)
    k.crate(.9, -2.2, 0, .5, 12, None, OLIVE)


@model('house-worldwar', turns=True)
def house(k):
    r = (-1.65, 1.65, -1.3, 1.6)
    k.box(-1.7, 1.7, -1.35, 1.65, 0, .55, BRICK[0], cap=False, tint=BRICK[1])
    k.box(*r, .5, 2.75, 'plaster', cap=False, tint=CREAM[1])
    k.hip(*r, 2.72, 1.45, .32, 'camo', 6, 1.15, 3, rtint=S.ridge, tint=(1, 1, 1), step=.07)
    k.dormer(-.35, -.85, 3.02, .84, .42, .72, 'camo', 'plaster',
             CREAM[1], S.ridge, T, frame='plain', ftint=T, bmat='plain')
    with k.side(r, 'front'):
        k.door(0, 0, .2, .9, 1.85, 'plain', T, 'paintwood', own=1)
        k.box(-.75, .75, -.5, 0, 0, .2, 'ashlar')
        k.slope((-.85, -.62, 2.2), (.85, -.62, 2.2), (.85, 0, 2.5),
                (-.85, 0, 2.5), 'camo', 1, .06, .1, 0, 1, tint=(1, 1, 1))
        for q in (-1, 1):
            k.beam((q * .72, -.5, .15), (q * .72, -.5, 2.2), .1, mat='plain', tint=T, ends=False)
            k.window(q * 1.12, 0, 1.0, .56, .8, 'plain', T)
    for s in ('right', 'back', 'left'):
        with k.side(r, s):
            for x in (-.75, .75):
                if s == 'back' and x > 0:
                    k.door(x, 0, .2, .85, 1.8, 'plain', T, 'paintwood', own=1)
                else:
                    k.window(x, 0, 1.0, .62, .8, 'plain', T, (1, 1, 1), 1)
    k.chimney(.72, .42, 3.2, 4.65, .5, .5, 'brick', tint=BRICK[1])
    k.pole([(-1.2, .9, 3.2), (-1.2, .9, 4.9)], .04, n=4, mat='iron')
    for z in (4.35, 4.6, 4.85):
        k.beam((-1.55, .9, z), (-.85, .9, z), .04, mat='iron', ends=False)
    P.sandbags(k, [(-1.8, -1.0), (-1.8, -1.8), (-.9, -1.85)], 2)
    k.barrel(1.8, .9, 0, .2, .6, OLIVE)
    k.crate(1.78, .3, 0, .4, 6, None, OLIVE)


@model('barracks-worldwar')
def barracks(k):
    # arched huts behind a brick guard house, gun pit in the yard
    P.yard(k, -3.8, 3.8, -3.9, 3.6, tint=(.95, .95, .86))
    for x in (-2.45, 2.45):
        with k.at(x, 1.2, 0):
            nissen(k, 2.6, 4.9, 2.0)
    hall(k, S, -1.05, 1.05, .2, 3.6, (2.6, 2.2), roof='hip', rise=1.0, front=('o', 's s'), right=('', 's'), left=('', 's'))
    siren(k, 0, 1.9, 5.6, 1.2)
    P.sandbags(k, [(-3.5, -2.3), (-2.6, -3.4), (-1.3, -3.4)], 3)
    k.lathe([(.08, 0), (.06, .9)], 5, 'iron', -2.4, -2.5)                 # machine gun
    k.pole([(-2.4, -2.2, .95), (-2.55, -3.4, 1.05)], .06, n=5, mat='iron')
    P.sandbags(k, [(1.3, -3.5), (2.6, -3.5), (3.5, -2.5)], 3)
    k.put(P.truck, 2.1, -1.9 + .2, 0, rot=-60, scale=1.0)
    k.put(P.dummy, -.4, -1.6, 0, rot=10)
    k.put(P.rack, .0, -.35, 0, w=1.4, shields=0)
    k.crate(-3.3, -1.3 - .3, 0, .55, 10, None, OLIVE)
    k.crate(-3.3, -1.6, .45, .42, -12, None, OLIVE)
    k.barrel(3.5, -1.3, 0, .23, .66, OLIVE)
    k.flag(-.95, -3.7, 0, 3.6, 1.2, .72)
    k.beam((-.9, -3.6, .95), (1.1, -3.6, .95), .10, mat='plain', tint=(1.05, 1, .95))
    for i in range(3):
        k.beam((-.6 + i * .6, -3.6, .95), (-.3 + i * .6, -3.6, .95), .115, mat='cloth', own=1)


@model('granary-worldwar')
def granary(k):
    # steel silos joined by a bucket elevator
    P.yard(k, -2.9, 2.9, -2.9, 2.8, 'concrete', (.95, .93, .88))
    for x, y, h in ((-1.75, 1.5, 3.9), (.1, 1.55, 4.3), (1.9, 1.5, 3.9)):
        k.lathe([(.92, 0), (.92, h)], 12, 'corrugated', x, y, tint=(.88, .90, .86))
        k.lathe([(.98, h - .05), (.94, h + .08), (.2, h + .75), (.2, h + .9),
                (0, h + .95)], 12, 'corrugated', x, y, tint=(.74, .78, .74))
        k.lathe([(.935, h * .66), (.935, h * .78)], 12, 'cloth', x, y, own=1)
    k.box(-.95, -.55, .4, .8, 0, 6.2, 'corrugated', tint=(.62, .66, .5), cap=False)
    k.box(-1.1, -.4, .25, .95, 6.0, 6.7, 'corrugated', tint=(.62, .66, .5), bevel=.08)
    for x, z in ((-1.75, 4.7), (.1, 5.1), (1.9, 4.7)):
        k.beam((-.75, .6, 6.2), (x, 1.45, z), .2, mat='iron', tint=(1.2, 1.2, 1.1))
    hall(k, S, .8, 2.75, -1.3, .3, (2.1,), roof='shed', rise=.5, front=('ow',), right=('w',), walls=[BRICK])
    k.put(P.truck, -1.7, -1.5, .04, rot=78, scale=.95, cover=(.95, .80, .50))
    for x, y in ((.3, -2.3), (.75, -2.5), (.5, -2.05)):
        k.sack(x, y, .04, .26)
    k.barrel(2.6, -2.2, .04, .23, .65, OLIVE)


@model('market-worldwar')
def market(k):
    # a co-op: shop front under a rounded sign, loading bay with the trade truck
    P.yard(k, -2.9, 2.9, -2.9, 2.8, 'paving', (.92, .92, .9))
    hall(k, S, -2.7, 2.7, .0, 2.7, (2.6,), roof='flat', front=(' ',),
         right=('w w',), left=('w w',), walls=[('plaster', (1.05, 1.0, .86))])
    k.box(-1.3, 1.3, -.12, .25, 2.5, 3.75, 'plaster', tint=(1.08, 1.04, .92), bevel=.04)
    k.lathe([(.75, 3.6), (.75, 4.2)], 10, 'plaster', 0, .1, tint=(1.08, 1.04, .92), squash=.3, smooth=False)
    k.poly([(x, .1 + y * .3, 4.2) for x, y in ngon(10, .75)], 'plaster', (1.08, 1.04, .92))
    k.box(-1.1, 1.1, -.18, -.05, 2.85, 3.5, 'cloth', own=1)
    for i, c in enumerate(((.95, .36, .2), (1, .78, .3), (.5, .66, .28))):                # painted fruit as the sign
        k.poly([(-.65 + i * .65 + .2 * cos(j * pi / 4), -.20, 3.17 + .2 * sin(j * pi / 4)) for j in range(8)], 'plain', c)
    for x in (-1.75, 1.75):
        k.poly([(x - .8, -.03, .45), (x + .8, -.03, .45), (x + .8, -.03, 1.95), (x - .8, -.03, 1.95)], 'glass', (1.1, 1.15, 1.2))
        k.cloth((x - .95, 0, 2.55), (x + .95, 0, 2.55), (x + .95, -1.1, 2.1),
                (x - .95, -1.1, 2.1), 7, .06, 1, stripes=True, hem=.2)
        k.box(x - .75, x + .75, -.85, -.35, 0, .62, 'planks', bevel=.03)
        k.put(P.goods, x, -.6, .62, w=1.45)
    k.door(0, -.02, .05, .95, 1.9, 'plain', T, 'paintwood', own=1)
    k.put(P.truck, 1.4, -2.15, .04, rot=84, scale=.9, cover=(.92, .84, .62))
    k.crate(-.9, -1.9, .04, .5, 8)
    k.crate(-1.4, -2.1, .04, .45, -14)
    k.barrel(-2.4, -1.7, .04, .23, .64)
    k.put(P.lamp, -2.6, -2.6, .04, h=2.2)
    k.put(P.vent, 1.7, 1.7, 2.65, scale=.75)


@model('siege-workshop-worldwar')
def siege_workshop(k):
    # gun works under a camouflage net
    P.yard(k, -3.9, 3.9, -3.9, 1, 'concrete', (.88, .88, .84))
    hall(k, S, -3.8, 1.6, -.2, 3.8, (3.0,), roof='saw', rise=1.1, front=('w g w',), left=('w w w',), walls=[BRICK])
    hall(k, S, 1.6, 3.8, .6, 3.8, (2.6, 2.0), roof='flat', front=('o', 'ww'), right=('w w', 'w w'), walls=[BRICK, CREAM])
    k.put(P.stack, 3.1, 3.1, 4.6, h=3.4, r=.3, tint=(.9, .84, .8))
    for x, y in ((-3.6, -3.4), (.2, -3.5), (-3.6, -.9), (.2, -.9)):
        k.pole([(x, y, 0), (x, y, 2.6)], .07, n=4)
    for i in range(4):                                                   # patched net
        x = -3.7 + i * 1.0
        for j in range(3):
            y = -3.55 + j * .92
            c = ((.40, .42, .34), (.56, .48, .38), (.32, .34, .30))[(i * 2 + j) % 3]
            z = [2.6 - .18 * sin(pi * a / 4) - .12 * sin(pi * b / 3) for a, b in ((i, j), (i + 1, j), (i + 1, j + 1), (i, j + 1))]
            Q = [(x, y, z[0]), (x + 1.0, y, z[1]), (x + 1.0, y + .92, z[2]), (x, y + .92, z[3])]
            if (i + j) % 4 != 3:
                k.poly(Q, 'leaf', tuple(1.25 * t for t in c))
                k.poly([(a, b, z - .03) for a, b, z in Q[::-1]], 'leaf', c, dens=.4)
    k.put(P.howitzer, -1.7, -2.4, .04, rot=8, scale=1.3)
    k.put(P.howitzer, 1.9, -1.8, .04, rot=-22, scale=1.3)
    for i in range(8):
        k.lathe([(.13, 0), (.13, .5), (0, .82)], 6, 'plain', 2.5 + .32 * (i % 4), -3.4 + .34 * (i // 4), tint=(.80, .62, .32))
    k.crate(1.0, -3.4, .04, .6, 10, None, OLIVE)
    k.crate(1.02, -3.4, .55, .45, -12, None, OLIVE)
    k.banner(2.7, .54, 4.4, .6, 1.4)


@model('tower-worldwar')
def tower(k):
    k.box(-1.7, 1.7, -1.7, 1.7, 0, .9, 'concrete', tint=CONC[1], batter=.2, bevel=.06)
    k.prism(ngon(8, 1.45, 0, 0, pi / 8), .8, 5.6, 'concrete', tint=CONC[1], batter=.12, cap=False)
    k.prism(ngon(8, 1.42, 0, 0, pi / 8), 4.3, 4.65, 'cloth', own=1, batter=.01, cap=False)
    k.prism(ngon(8, 1.95, 0, 0, pi / 8), 5.5, 5.75, 'concrete', tint=CONC[1])
    k.prism(ngon(8, 1.5, 0, 0, pi / 8), 5.7, 7.0, 'concrete', tint=CONC[1], cap=False)
    for i in range(8):
        with k.at(rot=i * 45):
            k.poly([(-.42, -1.40, 6.2), (.42, -1.40, 6.2), (.42, -1.40, 6.62), (-.42, -1.40, 6.62)], 'dark')
            if i % 2 == 0:
                k.poly([(-.12, -1.33, 2.4), (.12, -1.33, 2.4), (.12, -1.31, 3.2), (-.12, -1.31, 3.2)], 'dark')
    k.prism(ngon(8, 1.85, 0, 0, pi / 8), 6.95, 7.25, 'concrete', tint=CONC[1], bevel=.08)
    k.lathe([(.55, 7.2), (.5, 7.7), (0, 7.85)], 8, 'plain', tint=OLIVE)
    for a in (30, -30):
        with k.at(0, 0, 7.22, a):
            k.put(P.searchlight, 0, -1.15, 0, scale=.72)
    for i in range(10):                                                  # rail of the walk
        with k.at(rot=i * 36):
            k.beam((0, -1.82, 5.7), (0, -1.82, 6.2), .05, mat='iron', ends=False)
            k.beam((-.58, -1.82, 6.15), (.58, -1.82, 6.15), .05, mat='iron', ends=False)
    with k.at(0, -1.5, 0):
        k.door(0, -.14, .05, .85, 1.7, 'plain', (.6, .62, .55), 'iron', (1.1, 1.2, .95), d=.16)
    P.sandbags(k, [(-1.75, -1.0), (-1.7, -1.75), (-.7, -1.8)], 2)


@model('wall-and-gate-worldwar', turns=True)
def gate(k):
    RAMPARTS['worldwar'].gate(k)


@model('fortress-worldwar')
def fortress(k):
    # sloped concrete, armoured turrets, trenches; the command block rises in the middle
    k.prism([(-5.9, -5.0), (-5.0, -5.9), (5.0, -5.9), (5.9, -5.0), (5.9, 5.0), (5.0, 5.9), (-5.0, 5.9), (-5.9, 5.0)],
            0, 1.5, 'leaf', top='dirt', batter=.9, tint=(1.0, 1.02, .78), ttint=(.92, .92, .82))
    for x, y, r in ((-3.6, -3.5, 0), (3.6, -3.5, 0), (-3.6, 3.6, 30), (3.6, 3.6, -30)):
        with k.at(x, y, 0, r):
            k.prism(ngon(8, 1.75, 0, 0, pi / 8), .8, 2.5, 'concrete', tint=CONC[1], batter=.25, bevel=.08)
            k.lathe([(1.0, 2.45), (1.0, 2.9), (.75, 3.3), (0, 3.45)], 10, 'iron', tint=(1.25, 1.3, 1.0))
            k.lathe([(1.02, 2.5), (1.02, 2.78)], 10, 'cloth', own=1)
            for q in (-.3, .3):
                k.pole([(q, -.5, 2.98), (q, -2.2, 3.1)], .12, .09, 6, 'iron')
    bunker(k, -1.7, 1.7, -5.5, -3.4, 2.8, False)
    with k.at(0, -5.42, 0):
        k.door(0, -.02, 0, 1.5, 2.0, 'concrete', (.9, .9, .85), 'paintwood', own=1, d=.16)
    bunker(k, -2.6, 2.6, -1.9, 2.6, 3.9, False, batter=.25)
    for x in (-1.5, 0, 1.5):
        k.poly([(x - .55, -1.80, 2.9), (x + .55, -1.80, 2.9), (x + .55, -1.76, 3.3), (x - .55, -1.76, 3.3)], 'dark')
        k.beam((x - .65, -1.78, 3.42), (x + .65, -1.78, 3.42), .14, .12, 'concrete', n=N)
    bunker(k, -1.6, 1.6, -1.0, 1.6, 2.6, True, 3.8, .15)
    k.lathe([(1.0, 6.35), (1.0, 6.8), (.7, 7.15), (0, 7.25)], 10, 'iron', 0, .25, tint=(1.25, 1.3, 1.0))
    for q in (-.28, .28):
        k.pole([(q, -.3, 6.85), (q, -2.0, 7.05)], .12, .09, 6, 'iron')
    k.put(P.mast, -2.0, 1.9, 3.85, h=2.4, w=.28)
    k.put(P.searchlight, 1.9, -1.2, 3.9)
    k.put(P.searchlight, -1.9, -1.2, 3.9)
    P.sandbags(k, [(-2.3, -4.6), (-1.9, -5.3)], 2)
    k.put(hedgehog, -2.5, -2.9, 1.45)
    k.put(hedgehog, 2.4, -2.7, 1.45, rot=40)
    k.crate(4.9, 0, 1.45, .6, 10, None, OLIVE)
    k.crate(-4.8, .6, 1.45, .6, -10, None, OLIVE)
    k.put(P.howitzer, -4.6, -.9, 1.45, rot=0, scale=.95)
    k.put(P.howitzer, 4.6, -1.2, 1.45, rot=0, scale=.95)


@model('dock-worldwar', turns=True, sea=True)
def dock(k):
    P.quay(k, 'concrete', (.98, .96, .92), wall='concrete', pier=1.7)
    with k.at(-2.1, 1.1, .25):
        nissen(k, 3.2, 3.4, 2.3)
    hall(k, S, .1, 2.0, .9, 2.8, (2.4, 1.8), z=.25, roof='flat', front=('o', 'ww'), right=('w', 'ww'), left=('', 'w'),
         back=('w', 'ww'))
    k.put(P.mast, 1.0, 1.9, 4.5, h=2.0, w=.25)
    k.put(P.gantry, 2.95, -.6, .28, w=1.6, d=3.0, h=3.6, hang=OLIVE)
    k.put(P.ship, -2.85, -4.9, -.7, L=3.9, w=1.3, h=.95, tint=(.60, .64, .66), guns=1)
    k.put(P.crane, .8, -3.6, .28, rot=-50, h=3.6, reach=2.2, mat='iron', tint=(1.3, 1.2, .9))
    for i in range(3):
        k.barrel(-1.3 + i * .55, -1.7 - .2 * (i % 2), .28, .25, .7, OLIVE if i % 2 else (1.1, .8, .7))
    k.crate(.9, -1.4, .28, .65, 10, None, OLIVE)
    k.put(P.net, -2.9, -2.1, .28, rot=5)
    for y in (-4.2, -5.5, -6.7):
        k.put(P.bollard, -1.45, y, .28)
    k.put(P.lamp, 1.4, -6.6, .28, h=2.2)


@model('airfield-worldwar')
def airfield(k):
    # a curved hangar, the control room on its leg, one fighter on the strip
    P.yard(k, -4.95, 4.95, -3.95, 3.95, 'dirt', (.86, .96, .68), .05)
    k.poly([(-4.9, -3.8, .08), (4.9, -3.8, .08), (4.9, -1.1, .08), (-4.9, -1.1, .08)], 'tarmac', (1.05, 1.05, 1.0), dens=.5)
    for i in range(6):
        k.poly([(-4.4 + i * 1.6, -2.52, .10), (-3.5 + i * 1.6, -2.52, .10), (-3.5 + i * \
               1.6, -2.36, .10), (-4.4 + i * 1.6, -2.36, .10)], 'plain', (.98, .96, .9))
    with k.at(-2.2, 1.6, 0, 90):
        vault(k, 4.2, 5.2, .9, 2.4, 'corrugated', TIN, ('planks', (.85, .82, .72)), 10)
    k.box(-4.8, .4, -.5, 3.7, 0, .95, 'brick', tint=BRICK[1], cap=False)
    k.poly([(-3.9, -.64, .06), (-.5, -.64, .06), (-.5, -.64, 2.3), (-3.9, -.64, 2.3)], 'dark')
    for q in (-1, 1):
        k.box(-2.2 + q * 2.15 - .42, -2.2 + q * 2.15 + .42, -.78, -.66, .05, 2.35, 'paintwood', own=1)
    k.beam((-4.6, -.66, 2.42), (.2, -.66, 2.42), .2, .1, 'plain', T, n=N)
    k.poly([(-2.2 + .5 * cos(i * pi / 6), -.66, 3.15 + .3 * sin(i * pi / 6)) for i in range(12)], 'cloth', own=1)
    hall(k, S, 1.2, 3.2, .8, 2.8, (2.3, 2.0), roof='flat', front=('o', 'ww'), right=('w', 'ww'), left=('w', 'ww'))
    k.prism(ngon(8, 1.15, 2.2, 1.8, pi / 8), 4.5, 5.6, 'curtain', cap=False)
    k.prism(ngon(8, 1.35, 2.2, 1.8, pi / 8), 5.55, 5.8, 'plain', tint=T, bevel=.05)
    k.pole([(2.2, 1.8, 5.7), (2.2, 1.8, 7.2)], .04, n=4, mat='iron')
    k.put(P.plane, -2.2, -2.4, .08, rot=12, scale=1.12)
    k.put(P.plane, 2.6, -2.5, .08, rot=-28, scale=1.05, tint=(.66, .62, .46))
    k.pole([(4.6, -.6, 0), (4.6, -.6, 2.8)], .05, n=4, mat='plain', tint=(1, .95, .9))                # wind sock
    with k.at(4.6, -.6, 2.65, 0, 1, 0):
        k.pole([(0, 0, 0), (-.6, -.1, -.05), (-1.1, -.2, -.18)], .17, .08, 6, 'cloth', own=1)
    k.put(P.tankful, 4.1, 2.8, 0, r=.5, h=1.6, lying=True, tint=CAMO)
    for i in range(4):
        k.barrel(4.0 + .4 * (i % 2), 1.0 + .42 * (i // 2), 0, .2, .6, OLIVE if i % 2 else (1.1, .8, .7))


@model('naval-yard-worldwar', turns=True)
def naval_yard(k):
    # a warship on the slip between two rows of cranes
    P.yard(k, -3.95, 3.95, -4.95, 4.95, 'concrete', (.92, .92, .88), .05)
    k.box(-1.5, 1.5, -4.9, 3.6, 0, .4, 'concrete', tint=(.8, .8, .77), top='planks', bevel=.06)
    k.put(P.ship, 0, -.9, .5, L=7.2, w=2.0, h=1.35, tint=(.62, .66, .70), guns=2)
    for y in (-3.0, -1.0, 1.0, 2.4):
        for q in (-1, 1):
            k.beam((q * 1.45, y, .35), (q * .9, y, 1.2), .14, tint=(1.1, 1, .9))
    for q, h in ((-1, 5.2), (1, 4.6)):
        x = q * 2.35
        for y in (-3.4, .2):
            k.put(P.mast, x, y, 0, h=h, w=.42, tint=(1.25, 1.2, .85))
            k.beam((x + q * 1.1, y, h - .25), (x - q * 2.2, y, h + .25), .2, mat='plain', tint=YELLOW)
            k.box(x + q * .85 - .22, x + q * .85 + .22, y - .22, y + .22, h - .75, h - .3, 'concrete')
            k.pole([(x - q * 2.0, y, h + .2), (x - q * 2.0, y, 3.0)], .025, n=3, mat='iron')
    hall(k, S, -3.8, 3.8, 3.5, 4.85, (2.8,), roof='x', rise=.8, front=('wGwGw',),
         back=('w w w w',), right=('w',), left=('w',), walls=[BRICK])
    k.put(P.stack, 3.2, 4.2, 2.8, h=3.0, r=.24, tint=BRICK[1])
    for i in range(3):
        k.crate(3.2, -4.4 + i * .75, .05, .55, 8 * i, None, OLIVE)
    for y in (-4.3, -3.6):
        k.beam((-3.7, y, .2), (-2.9, y, .2), .2, mat='iron', tint=(1.2, 1.0, .9))
    k.banner(0, 3.42, 2.75, .7, 1.0)


@model('tank-factory-worldwar')
def tank_factory(k):
    k.box(-3.95, 3.95, -3.95, 3.95, 0, .10, 'paving', tint=(.86, .86, .85), bevel=.03, dens=.8)
    k.box(-3.8, 2.2, -1.6, 3.8, .05, 3.5, 'brick', cap=False, tint=BRICK[1])
    k.box(-3.88, 2.28, -1.68, 3.88, 3.3, 3.55, 'plain', tint=T, cap=False)
    S.cover(k, (-3.8, 2.2, -1.62, 3.82), 3.5, 'saw', 1.25, BRICK)
    with k.at(-.8, -1.6, 0):
        k.poly([(-1.35, -.02, .1), (1.35, -.02, .1), (1.35, -.02, 2.75),
               (-1.35, -.02, 2.75)], 'dark')                     # open gate
        for q in (-1, 1):
            k.box(q * 1.95 - .62, q * 1.95 + .62, -.14, -.04, .1, 2.8, 'paintwood', own=1)
        k.beam((-2.7, 0, 2.95), (2.7, 0, 2.95), .24, .16, 'iron', (1.3, 1.3, 1.3), n=N)
    k.box(2.2, 3.8, .2, 3.8, .05, 5.2, 'brick', cap=False, tint=BRICK[1])
    k.parapet(2.14, 3.86, .14, 3.86, 5.2, .28, .18, 'plain', T, 'plain', (.5, .5, .48))   # office tower
    with k.at(3.0, .2, 0):
        for z in (1.1, 2.5, 3.9):
            k.window(0, 0, z, .95, .85, 'plain', T)
    for x in (2.75, 3.35):
        k.put(P.stack, x, 3.1, 5.2, h=3.2, r=.25, tint=BRICK[1])
    k.put(P.tank, -.8, -2.75, .10)
    k.put(P.gantry, 2.7, -2.2, .1, w=1.7, d=2.4, h=3.0)
    for i, (x, y) in enumerate(((2.3, -3.55), (2.75, -3.65), (3.15, -3.55))):
        k.barrel(x, y, .1, .21, .62, OLIVE if i % 2 else (1.1, .8, .7))
    k.crate(-3.3, -2.5, .1, .8, 5, None, OLIVE)
    k.crate(-3.25, -2.5, .78, .55, 30)
    k.crate(-3.3, -3.4, .1, .65, -8)


@model('anti-air-gun-worldwar')
def anti_air_gun(k):
    P.yard(k, -1.85, 1.85, -1.85, 1.85, tint=(.94, .94, .84))
    P.sandbags(k, [(1.65 * cos(a), 1.65 * sin(a)) for a in [-pi / 2 + .5 + i * (2 * pi - 1.0) / 7 for i in range(8)]], 3)
    k.put(P.flak, 0, .05, .04, rot=42, scale=1.05, barrels=2, up=46, length=2.7)
    for i in range(3):
        k.crate(-1.0 + .02 * i, 1.0 - .4 * i, .04, .36, 12 * i, None, OLIVE)
    for i in range(5):
        k.lathe([(.07, .04), (.07, .4), (0, .62)], 5, 'plain', 1.0 + .16 * (i % 2), .9 - .2 * (i // 2), tint=(.85, .66, .34))
