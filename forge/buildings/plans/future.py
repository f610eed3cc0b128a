"""The future: white shells on dark plinths, seams of light, the owner's colour in broad bands."""
import math
import props as P
from kit import ngon
from plans import model
from ramparts import AGES as RAMPARTS
from styles import FUTURE as S, N, hall, vault

cos, sin, pi = math.cos, math.sin, math.pi
STEEL = (.72, .80, .90)
DARK = (1.15, 1.2, 1.3)
O = pi / 8
GOLD = (1.0, .80, .36)


def base(k, poly, h=.26, lit=False):
    k.prism(poly, 0, h, 'steel', bevel=.08, tint=DARK, dens=.8, cap='ledge')
    if lit:
        k.prism([(x * 1.004, y * 1.004) for x, y in poly], h * .30, h * .55, 'glow', cap=False)


def dome(k, x, y, z, r, h=None, n=14, own=True, ribs=0, lit=True):
    """A shell with the owner's band at its foot and light on top."""
    h = h or r * .85
    k.lathe([(r, z), (r * 1.02, z + h * .16), (r * .95, z + h * .42), (r * .74, z + h * .72),
            (r * .42, z + h * .92), (r * .22, z + h)], n, 'panel', x, y)
    if own:
        k.lathe([(r * 1.025, z + h * .05), (r * 1.04, z + h * .20)], n, 'cloth', x, y, own=1)
    if lit:
        k.lathe([(r * .24, z + h * .97), (r * .17, z + h * 1.10), (0, z + h * 1.16)], 8, 'glow', x, y)
    for i in range(ribs):
        a = (i + .5) * 2 * pi / ribs
        c, s = cos(a), sin(a)
        Q = [(r * 1.05, z), (r * 1.06, z + h * .18), (r * .99, z + h * .44), (r * .78, z + h * .75), (r * .42, z + h * .97)]
        k.pole([(x + q * c, y + q * s, b) for q, b in Q], .09, .06, 4, 'steel', DARK)


def pod(k, x0, x1, y0, y1, z0, z1, front=True, own=False, tint=(1, 1, 1), cut=.28):
    """Block with cut corners, a window of light in front."""
    P0 = [(x0 + cut, y0), (x1 - cut, y0), (x1, y0 + cut), (x1, y1 - cut),
           (x1 - cut, y1), (x0 + cut, y1), (x0, y1 - cut), (x0, y0 + cut)]
    k.prism(P0, z0, z1, 'panel', bevel=.14, batter=.05, tint=tint)
    cx, cy = (x0 + x1) / 2, (y0 + y1) / 2
    h = z1 - z0
    Q = [(cx + (x - cx) * 1.01, cy + (y - cy) * 1.01) for x, y in P0]
    if own:
        k.prism(Q, z0 + h * .62, z0 + h * .80, 'cloth', own=1, cap=False, batter=.01)
    if front:
        w = (x1 - x0) / 2 - cut - .1
        k.poly([(cx - w, y0 - .01, z0 + h * .30), (cx + w, y0 - .01, z0 + h * .30),
               (cx + w, y0 + .015, z0 + h * .52), (cx - w, y0 + .015, z0 + h * .52)], 'glass', (1.0, 1.3, 1.4))


def portal(k, x, y, z=0, w=1.2, h=2.2, own=0):
    """Door in a frame of light on a wall that faces -Y."""
    k.box(x - w / 2 - .25, x + w / 2 + .25, y - .16, y + .3, z, z + h + .3, 'steel', tint=DARK, bevel=.08)
    k.poly([(x - w / 2, y - .18, z + .05), (x + w / 2, y - .18, z + .05), (x + w / 2, y - .18, z + h),
           (x - w / 2, y - .18, z + h)], 'cloth' if own else 'glass', (1, 1, 1) if own else (1, 1.3, 1.4), own)
    for q in (-1, 1):
        k.beam((x + q * (w / 2 + .08), y - .16, z + .05), (x + q * (w / 2 + .08), y - .16, z + h + .06), .08, .04, 'glow', n=N)
    k.beam((x - w / 2 - .1, y - .16, z + h + .1), (x + w / 2 + .1, y - .16, z + h + .1), .08, .04, 'glow', n=N)


def pylon(k, x, y, h=2.2, r=.2):
    k.lathe([(r * 1.3, 0), (r, .2), (r * .5, h * .8)], 6, 'panel', x, y, smooth=False)
    k.lathe([(0, h * .76), (r * .7, h * .88), (0, h)], 6, 'glow', x, y, smooth=False)


def garden(k, x, y, r=.5):
    k.lathe([(r, 0), (r, .3), (r * .85, .32), (r * .85, .25)], 8, 'panel', x, y, smooth=False)
    k.bush(x, y, .2, r * .8, r * 1.3, (.75, 1.05, .85))


@model('town-centre-future')
def town_centre(k):
    # a spire between four petals over a lit plaza
    base(k, ngon(8, 5.2, 0, 0, O), .3, True)
    k.poly([(x, y, .32) for x, y in ngon(8, 4.9, 0, 0, O)], 'paving', (1.05, 1.1, 1.18), dens=.5)
    k.lathe([(2.35, .3), (2.5, 1.2), (2.3, 2.4), (1.7, 3.4), (1.2, 4.6), (.98, 6.6), (1.05, 8.6)], 14, 'panel', 0, .4)
    k.lathe([(2.53, .95), (2.53, 1.45)], 14, 'cloth', 0, .4, own=1)
    k.lathe([(2.43, 1.95), (2.36, 2.2)], 14, 'glow', 0, .4)
    for z in (5.2, 6.2, 7.2):
        k.lathe([(1.12 - (z - 5.2) * .03, z), (1.12 - (z - 5.2) * .03, z + .22)], 14, 'glow', 0, .4)
    k.lathe([(1.0, 8.4), (1.85, 8.95), (1.95, 9.2), (1.7, 9.45)], 14, 'panel', 0, .4, smooth=False)
    k.lathe([(1.97, 8.98), (1.97, 9.22)], 14, 'cloth', 0, .4, own=1, smooth=False)
    k.lathe([(1.7, 9.42), (1.55, 10.0), (.9, 10.5), (0, 10.7)], 14, 'glass', 0, .4, tint=(1.0, 1.3, 1.4))
    for i in range(4):
        a = pi / 4 + i * pi / 2
        c, s = cos(a), sin(a)
        Q = [(4.1, .3), (3.6, 2.5), (2.8, 4.7), (2.05, 6.8), (1.6, 8.7)]
        for (p, u), (q, v) in zip(Q, Q[1:]):
            w0, w1 = .72 * (1 - u / 13), .72 * (1 - v / 13)
            F = [(p * c + s * w0, .4 + p * s - c * w0, u), (p * c - s * w0, .4 + p * s + c * w0, u),
                  (q * c - s * w1, .4 + q * s + c * w1, v), (q * c + s * w1, .4 + q * s - c * w1, v)]
            k.poly(F, 'panel', (1.05, 1.05, 1.06))
            G = [((p - .32) * c + s * w0, .4 + (p - .32) * s - c * w0, u), (p * c + s * w0, .4 + p * s - c * w0, u),
                  (q * c + s * w1, .4 + q * s - c * w1, v), ((q - .32) * c + s * w1, .4 + (q - .32) * s - c * w1, v)]
            k.poly(G, 'cloth', own=1)
            G = [((p - .32) * c - s * w0, .4 + (p - .32) * s + c * w0, u), (p * c - s * w0, .4 + p * s + c * w0, u),
                  (q * c - s * w1, .4 + q * s + c * w1, v), ((q - .32) * c - s * w1, .4 + (q - .32) * s + c * w1, v)]
            k.poly(G[::-1], 'cloth', own=1)
            k.poly([((p - .32) * c - s * w0, .4 + (p - .32) * s + c * w0, u),
                   ((p - .32) * c + s * w0, .4 + (p - .32) * s - c * w0, u), ((q - .32) * c + s * w1,
                   .4 + (q - .32) * s - c * w1, v), ((q - .32) * c - s * w1, .4 + (q - .32) * s + c * w1, v)], 'panel', STEEL,
                   dens=.6)
    portal(k, 0, -2.1, .3, 1.4, 2.2)
    dome(k, -3.5, -1.9, .3, 1.0, own=True)
    dome(k, 3.5, -1.9, .3, 1.0, own=True)
    k.lathe([(.9, .3), (.9, .55), (.75, .57)], 10, 'panel', 0, -3.9, smooth=False)
    k.poly([(x, y, .52) for x, y in ngon(10, .76, 0, -3.9)], 'glow')
    k.put(P.crystal, 0, -3.9, .75, h=1.5, r=.3)
    for x, y in ((-1.9, -4.1), (1.9, -4.1), (-4.5, .2), (4.5, .2)):
        garden(k, x, y, .5)


@model('settlement-future')
def settlement(k):
    # a colony: four domes joined to a landing core
    base(k, ngon(8, 5.1, 0, 0, O), .22)
    dome(k, 0, .3, .2, 2.2, 2.9, ribs=6)
    k.lathe([(.75, 3.0), (.6, 3.6), (.8, 3.9), (.6, 4.3)], 10, 'panel', 0, .3, smooth=False)
    k.lathe([(.82, 3.72), (.82, 3.94)], 10, 'cloth', 0, .3, own=1)
    k.lathe([(.6, 4.28), (.4, 4.75), (0, 4.95)], 10, 'glow', 0, .3)
    for x, y, r in ((-3.4, 2.2, 1.15), (3.4, 2.3, 1.25), (-3.5, -1.6, 1.25), (3.5, -1.5, 1.1)):
        dome(k, x, y, .2, r)
        d = math.hypot(x, y - .3)
        with k.at(x * .55, .3 + (y - .3) * .55, .2, math.degrees(math.atan2(y - .3, x))):
            vault(k, d * .45, .9, .35, .5, 'panel', (1, 1, 1), ('panel', STEEL), 6)
        with k.at(x, y - r, 0):
            portal(k, 0, .10, .2, .6, 1.15, 1)
    portal(k, 0, -1.95, .2, 1.1, 1.9)
    for i in range(3):                                                   # crops under light
        x = -1.5 + i * 1.5
        k.box(x - .5, x + .5, -4.2, -3.3, .2, .5, 'panel', tint=STEEL, bevel=.05)
        k.box(x - .42, x + .42, -4.12, -3.38, .45, .78, 'leaf', tint=(.85, 1.15, .8), bevel=.1)
        k.beam((x - .55, -3.25, 1.3), (x + .55, -3.25, 1.3), .09, mat='glow')
        k.beam((x - .5, -3.25, .2), (x - .5, -3.25, 1.3), .05, mat='steel', ends=False)
    k.put(P.solar_panel, -3.6, -3.8 + .2, .2, w=1.0, d=.8)
    k.put(P.solar_panel, 3.5, -3.6, .2, w=1.0, d=.8)
    k.put(P.drone, 1.2, -2.6, 2.0, scale=1.2)
    k.put(P.dish, 4.2, .4, .2, r=.42)
    pylon(k, -4.4, .3, 2.2)


@model('house-future', turns=True)
def house(k):
    k.prism(ngon(8, 1.95, ph=O), 0, .26, 'steel', bevel=.08, tint=DARK)
    k.lathe([(1.55, .25), (1.70, .9), (1.66, 1.7), (1.40, 2.5), (.86, 3.1), (.42, 3.3)], 16, 'panel')
    k.lathe([(1.725, 1.22), (1.715, 1.42)], 16, 'glow')
    k.lathe([(1.735, .50), (1.75, .95)], 16, 'cloth', own=1)
    k.lathe([(1.27, 2.72), (1.06, 2.95)], 16, 'cloth', own=1)
    k.lathe([(.46, 3.26), (.46, 3.42), (.30, 3.46)], 10, 'steel', tint=(1.2, 1.25, 1.3))
    k.lathe([(.26, 3.4), (.2, 3.62), (0, 3.7)], 8, 'glow')
    for i in range(4):
        with k.at(rot=45 + i * 90):                                       # ribs
            Q = [(1.90, .1), (1.94, 1.0), (1.84, 1.85), (1.52, 2.72), (.95, 3.32)]
            for (a, b), (c, d) in zip(Q, Q[1:]):
                k.poly([(a, -.15, b), (a, .15, b), (c, .15, d), (c, -.15, d)], 'panel', (1.05, 1.05, 1.06))
                for q in (-1, 1):
                    F = [(a - .55, q * .15, b - .25), (a, q * .15, b), (c, q * .15, d), (c - .55, q * .15, d - .25)]
                    k.poly(F if q < 0 else F[::-1], 'panel', STEEL)
    for i in range(4):
        with k.at(rot=i * 90):
            if i == 0:
                k.box(-.62, .62, -1.98, -1.2, .2, 2.3, 'panel', bevel=.12, tint=STEEL)
                k.poly([(-.42, -1.99, .28), (.42, -1.99, .28), (.42, -1.99, 1.95), (-.42, -1.99, 1.95)], 'glass', (1.0, 1.3, 1.4))
                k.beam((-.44, -1.98, 2.07), (.44, -1.98, 2.07), .1, .04, 'glow', n=N)
            else:
                k.prism([(-.5, -1.80), (.5, -1.80), (.5, -1.3), (-.5, -1.3)], 1.0, 2.1, 'panel', batter=.10, tint=STEEL)
                k.poly([(-.36, -1.80, 1.12), (.36, -1.80, 1.12), (.32, -1.72, 1.92), (-.32, -1.72, 1.92)], 'glass', (1.0, 1.3, 1.4))
    k.lathe([(.30, 2.6), (.24, 3.55), (.30, 3.65)], 8, 'steel', .74, .42, tint=DARK)         # air shaft
    k.poly([(x, y, 3.6) for x, y in ngon(8, .26, .74, .42)], 'dark')


@model('barracks-future')
def barracks(k):
    # a wedge-roofed command block, drill floor with suits of armour
    base(k, [(-3.9, -3.2), (-3.2, -3.9), (3.2, -3.9), (3.9, -3.2), (3.9, 3.9), (-3.9, 3.9)], .2, True)
    pod(k, -3.7, -1.2, .3, 3.7, .2, 3.3, own=True)
    pod(k, 1.2, 3.7, .3, 3.7, .2, 3.3, own=True)
    k.prism([(-1.5, -.4), (1.5, -.4), (1.7, 3.5), (-1.7, 3.5)], .2, 5.0, 'panel', batter=.28, bevel=.2)
    with k.at(0, -.4, 0):
        portal(k, 0, -.05, .2, 1.3, 2.3)
        k.poly([(-1.0, .155, 3.15), (1.0, .155, 3.15), (.95, .22, 4.2), (-.95, .22, 4.2)], 'cloth', own=1)
        k.poly([(0, .15, 3.35), (.32, .175, 3.68), (0, .2, 4.0), (-.32, .175, 3.68)], 'glow')
    for q in (-1, 1):
        k.pole([(q * 1.0, 1.8, 4.9), (q * 1.15, 1.8, 6.4)], .06, .03, 4, 'steel', DARK)
        k.lathe([(0, 6.35), (.1, 6.5), (0, 6.65)], 5, 'glow', q * 1.15, 1.8)
        k.put(P.walker, q * 2.5, -1.5, .2, rot=q * -8, scale=.92)
        k.beam((q * 3.6, -3.0, .25), (q * 3.6, -3.0, 1.5), .2, mat='panel')
        k.beam((q * 3.6, -3.0, 1.4), (q * 3.6, -3.0, 1.6), .22, mat='glow')
        k.beam((q * 1.2, -3.55, .25), (q * 1.2, -3.55, 1.5), .2, mat='panel')
        k.beam((q * 1.2, -3.55, 1.4), (q * 1.2, -3.55, 1.6), .22, mat='glow')
        k.beam((q * 3.5, -3.2, 1.0), (q * 1.3, -3.6, 1.0), .06, mat='glow', ends=False)
    k.lathe([(.5, .2), (.5, .35), (.4, .36)], 8, 'steel', 0, -2.3, tint=DARK, smooth=False)     # a figure of light to fight with
    k.lathe([(.10, .4), (.16, 1.0), (.26, 1.5), (.08, 1.75), (.14, 1.9), (0, 2.1)], 6, 'glow', 0, -2.3, squash=.6)
    k.put(P.dish, -2.4, 2.4, 3.3, r=.5)
    k.put(P.vent, 2.5, 2.2, 3.3, scale=.7)


@model('granary-future')
def granary(k):
    # stacked growing rings under glass
    base(k, ngon(8, 3.0, 0, 0, O), .25, True)
    for i, (r, z) in enumerate(((2.3, .25), (1.85, 1.9), (1.4, 3.4))):
        k.lathe([(r * .82, z), (r * .82, z + 1.5)], 12, 'panel', 0, .3, tint=STEEL)
        k.poly([(x, y, z + 1.49) for x, y in ngon(12, r * .82, 0, .3)], 'panel', STEEL, dens=.5)
        k.lathe([(r, z + .35), (r * 1.02, z + .62), (r * .84, z + .70)], 12, 'panel', 0, .3, smooth=False)
        k.lathe([(r * .80, z + .66), (r * .98, z + .72), (r * .96, z + .98), (r * .83, z + 1.02)],
                12, 'leaf', 0, .3, tint=(.85 + .3 * (i == 1), 1.12, .72), jit=.03)
        k.lathe([(r * 1.03, z + .42), (r * 1.03, z + .58)], 12, 'cloth' if i != 1 else 'glow', 0, .3, own=1 if i != 1 else 0)
        k.lathe([(r * .84, z + 1.25), (r * .84, z + 1.36)], 12, 'glow', 0, .3)
    k.lathe([(1.2, 4.85), (1.05, 5.4), (.6, 5.85), (0, 6.0)], 12, 'glass', 0, .3, tint=(1, 1.3, 1.3))
    portal(k, 0, -1.65, .25, .85, 1.15, 1)
    for q in (-1, 1):
        k.lathe([(.5, .25), (.52, 1.5), (.3, 1.85), (0, 1.95)], 10, 'panel', q * 2.3, -1.4)
        k.lathe([(.535, .9), (.535, 1.15)], 10, 'cloth', q * 2.3, -1.4, own=1)
    k.put(P.drone, 1.1, -2.0, 2.3, scale=1.2)
    k.crate(-.9, -2.35, .25, .45, 10, None, (.95, 1.0, 1.05), 'panel')
    k.put(P.goods, .9, -2.4, .25, w=.9)


@model('market-future')
def market(k):
    # floating roof disc with light below, round stands
    base(k, ngon(10, 2.95), .22, True)
    k.lathe([(.55, .2), (.4, 1.4), (.55, 3.2), (1.0, 3.6)], 10, 'panel', 0, .4)
    k.lathe([(.46, 1.9), (.47, 2.3)], 10, 'glow', 0, .4)
    n = 14
    for i in range(n):                                                   # striped disc
        a, b = 2 * pi * i / n, 2 * pi * (i + 1) / n
        R = [(.9, 3.75), (2.6, 3.3), (2.72, 3.1)]
        for (r, z), (q, w) in zip(R, R[1:]):
            k.poly([(r * cos(a), .4 + r * sin(a), z), (q * cos(a), .4 + q * sin(a), w), (q * cos(b), .4 + q * sin(b), w),
                   (r * cos(b), .4 + r * sin(b), z)], 'cloth' if i % 2 else 'panel', (1, 1, 1), i % 2)
        k.poly([(.9 * cos(b), .4 + .9 * sin(b), 3.5), (2.7 * cos(b), .4 + 2.7 * sin(b), 3.08),
               (2.7 * cos(a), .4 + 2.7 * sin(a), 3.08), (.9 * cos(a), .4 + .9 * sin(a), 3.5)], 'glow', (.8, .8, .8), dens=.4)
    dome(k, 0, .4, 3.65, .95, .8, 12, False)
    for a in (-150, -110, -70, -30, 30, 90, 150):
        t = math.radians(a)
        x, y = 1.9 * cos(t), .4 + 1.9 * sin(t)
        with k.at(x, y, .2, a + 90):
            k.box(-.55, .55, -.28, .28, 0, .7, 'panel', bevel=.08, tint=STEEL)
            k.beam((-.5, -.28, .3), (.5, -.28, .3), .1, .03, 'glow', n=N)
            k.put(P.goods, 0, 0, .7, w=1.0)
    k.put(P.drone, -2.0, -1.8, 2.2, scale=1.1)
    k.crate(2.3, -1.6, .2, .45, 15, None, (.95, 1.0, 1.05), 'panel')
    garden(k, -2.35, -1.35, .32)


@model('archery-range-future')
def archery_range(k):
    # targets of light before a curved shield wall
    base(k, [(-3.9, -3.2), (-3.2, -3.9), (3.2, -3.9), (3.9, -3.2), (3.9, 3.2), (3.2, 3.9), (-3.2, 3.9), (-3.9, 3.2)], .2)
    k.poly([(x, y, .21) for x, y in ((-1.2, -3.5), (3.4, -3.5), (3.4, 3), (-1.2, 3))], 'panel', STEEL, dens=.5)
    for i in range(6):                                                   # curved wall
        a, b = [math.radians(25 + 130 * j / 6) for j in (i, i + 1)]
        x0, y0, x1, y1 = 1.2 + 2.75 * cos(a), 1.2 + 2.5 * sin(a), 1.2 + 2.75 * cos(b), 1.2 + 2.5 * sin(b)
        k.poly([(x1, y1, .2), (x0, y0, .2), (x0 * .97 + .02, y0 * 1.06, 3.3), (x1 * .97 + .02, y1 * 1.06, 3.3)], 'panel')
        k.poly([(x0, y0 + .2, .2), (x1, y1 + .2, .2), (x1 * .97 + .02, y1 * 1.06 + .2, 3.3),
               (x0 * .97 + .02, y0 * 1.06 + .2, 3.3)], 'panel', STEEL, dens=.5)
        k.poly([(x1 * .97 + .02, y1 * 1.06, 3.3), (x0 * .97 + .02, y0 * 1.06, 3.3),
               (x0 * .97 + .02, y0 * 1.06 + .2, 3.3), (x1 * .97 + .02, y1 * 1.06 + .2, 3.3)], 'cloth', own=1)
        k.poly([(x1 * .992, y1 * .993, 2.3), (x0 * .992, y0 * .993, 2.3),
               (x0 * .985, y0 * 1.003, 2.7), (x1 * .985, y1 * 1.003, 2.7)], 'cloth', own=1)
    for x, y in ((-.4, 2.1), (1.2, 2.5), (2.8, 2.1)):
        k.lathe([(.22, .2), (.10, .5)], 6, 'steel', x, y, tint=DARK)
        with k.at(x, y, 1.4, 0, 1.25, 84):
            k.lathe([(.62, -.03), (.66, .0), (.62, .05)], 12, 'steel', tint=DARK)
            P.disc(k, .60, .055, 'panel', n=12)
            P.disc(k, .46, .065, 'cloth', own=1, n=12)
            P.disc(k, .28, .075, 'panel', n=10)
            P.disc(k, .14, .085, 'glow', n=8)
    with k.at(-2.65, .2, .2):
        with k.at(rot=90):
            vault(k, 6.4, 2.1, 1.3, 1.1, 'panel', (1, 1, 1), ('panel', STEEL), 8)
        k.box(-1.05, 1.05, -3.2, 3.2, 0, 1.35, 'panel', cap=False, tint=(.95, .98, 1))
        k.box(-1.08, 1.08, -3.23, 3.23, .95, 1.25, 'cloth', own=1, cap=False)
        portal(k, 0, -3.2, 0, .9, 1.65)
        for y in (-1.8, 0, 1.8):
            k.poly([(1.07, y - .5, .25), (1.07, y + .5, .25), (1.07, y + .5, .8), (1.07, y - .5, .8)], 'glow')
    for x in (-.6, 1.2, 3.0):                                            # firing posts
        k.box(x - .4, x + .4, -2.4, -2.1, .2, 1.1, 'panel', bevel=.08)
        k.beam((x - .35, -2.4, .8), (x + .35, -2.4, .8), .09, .03, 'glow', n=N)
        k.pole([(x, -2.6, 1.2), (x, -1.6, 1.3)], .05, n=5, mat='steel', tint=DARK)


@model('stable-future')
def stable(k):
    # horses below a ribbed greenhouse shell
    base(k, [(-3.9, -3.2), (-3.2, -3.9), (3.2, -3.9), (3.9, -3.2), (3.9, 3.9), (-3.9, 3.9)], .15)
    k.poly([(x, y, .17) for x, y in ((-3.4, -3.5), (3.4, -3.5), (3.6, .6), (-3.6, .6))], 'dirt', (.95, 1.1, .75), dens=.5)
    k.box(-3.7, 3.7, 1.1, 3.7, .1, 2.0, 'panel', cap=False)
    with k.at(0, 2.4, 0):
        vault(k, 7.4, 2.65, 1.95, 1.2, 'panel', (1, 1, 1), ('glass', (1, 1.3, 1.4)), 8)
    for x in (-3.7, -1.85, 0, 1.85, 3.7):
        Q = [(2.4 - 1.45 * cos(pi * i / 6), 1.9 + 1.32 * sin(pi * i / 6)) for i in range(7)]
        k.pole([(x, .98, .1)] + [(x, a, b) for a, b in Q[1:]], .11, .09, 4, 'cloth', own=1)
    for i, t in enumerate(((.52, .34, .22), (.80, .74, .66), (.36, .25, .18), (.62, .42, .26))):
        x = -2.78 + i * 1.85
        k.poly([(x - .6, 1.08, .15), (x + .6, 1.08, .15), (x + .6, 1.08, 1.85), (x - .6, 1.08, 1.85)], 'dark')
        k.box(x - .6, x + .6, .95, 1.05, .15, 1.0, 'panel', bevel=.03)
        k.beam((x - .55, .95, .8), (x + .55, .95, .8), .09, .03, 'glow', n=N)
        k.put(P.horse_head, x, 1.1, .1, tint=t)
    k.put(P.horse, -1.3, -1.3, .17, rot=30, scale=1.2)
    k.put(P.horse, 1.4, -2.0, .17, rot=-35, scale=1.2, tint=(.80, .74, .66))
    for x in (-3.4, -1.2, 1.2, 3.4):
        k.lathe([(.14, .1), (.10, 1.0)], 6, 'panel', x, -3.5, smooth=False)
        k.lathe([(.0, .98), (.11, 1.08), (0, 1.2)], 6, 'glow', x, -3.5)
    for a, b in ((-3.4, -1.2), (1.2, 3.4)):
        for z in (.45, .8):
            k.beam((a, -3.5, z), (b, -3.5, z), .05, mat='glow', ends=False)
    k.put(P.bales, 3.1, -.6, .17, rot=80)
    k.put(P.trough, -3.1, -.4, .17, rot=90)
    garden(k, 3.4, -2.6, .35)


@model('arsenal-future')
def arsenal(k):
    # the great accelerator gun on its test stand
    base(k, [(-3.9, -3.2), (-3.2, -3.9), (3.2, -3.9), (3.9, -3.2), (3.9, 3.9), (-3.9, 3.9)], .2, True)
    pod(k, -3.7, .8, .6, 3.7, .2, 3.6, own=True, cut=.5)
    k.poly([(-2.9, .58, .25), (0, .58, .25), (-.05, .64, 1.9), (-2.85, .64, 1.9)], 'dark')
    for i in range(3):
        k.lathe([(.45, 3.55), (.5, 3.9), (.35, 4.3), (0, 4.4)], 10, 'panel', -2.6 + i * 1.2, 2.3)
        k.lathe([(.52, 3.78), (.52, 3.95)], 10, 'glow', -2.6 + i * 1.2, 2.3)
    pod(k, 1.2, 3.7, 1.2, 3.7, .2, 4.8, own=True)
    k.lathe([(.7, 4.7), (.5, 5.3), (.65, 5.6), (0, 5.9)], 8, 'glow', 2.45, 2.5, smooth=False)
    with k.at(1.5, -1.2, .2, -14):                                       # railgun
        k.prism(ngon(8, 1.25, 0, 0, O), 0, .5, 'steel', tint=DARK, bevel=.1)
        k.prism(ngon(8, 1.26, 0, 0, O), .15, .32, 'cloth', own=1, cap=False)
        k.box(-.6, .6, -.7, .9, .45, 1.6, 'panel', bevel=.16)
        for q in (-1, 1):
            k.beam((q * .28, .9, 1.5), (q * .28, -2.1, 2.5), .2, .3, 'panel', (1.0, 1.02, 1.05))
        k.beam((0, .8, 1.62), (0, -2.0, 2.55), .2, mat='glow')
        for t in (.25, .5, .75):
            k.box(-.46, .46, .9 - 3 * t - .1, .9 - 3 * t + .1, 1.35 + 1.0 * t, 1.85 + 1.0 * t, 'steel', tint=DARK, bevel=.03)
    k.put(P.hover_tank, -2.2, -1.7, .2, rot=12)
    k.crate(-.4, -3.2, .2, .55, 10, None, (.95, 1.0, 1.05), 'panel')
    k.put(P.drone, -.6, -.6, 3.0, scale=1.2)
    pylon(k, -3.5, -3.1, 2.0)


@model('tower-future')
def tower(k):
    k.prism(ngon(8, 1.95, ph=O), 0, .40, 'steel', bevel=.14, tint=DARK, cap='ledge')
    k.prism(ngon(8, 1.66, ph=O), .40, 1.0, 'panel', batter=.16, bevel=.06)
    k.prism(ngon(8, 1.18, ph=O), 1.0, 6.4, 'panel', batter=.36, cap=False)
    for z, r in ((2.7, 1.12), (4.55, 1.0)):
        k.prism(ngon(8, r, ph=O), z, z + .2, 'steel', cap=False, tint=(1.2, 1.25, 1.35))
    for i in range(4):                                                                  # buttresses, spine in the owner's colour
        with k.at(rot=45 + i * 90):
            Q = [(1.90, .2), (1.86, 1.15), (1.36, 2.6), (1.08, 4.8), (1.30, 6.5)]
            for (a, b), (c, d) in zip(Q, Q[1:]):
                k.poly([(a, -.24, b), (a, .24, b), (c, .24, d), (c, -.24, d)], 'cloth', own=1)
                k.poly([(.5, -.24, b), (a, -.24, b), (c, -.24, d), (.5, -.24, d)], 'panel', (.95, .98, 1))
                k.poly([(a, .24, b), (.5, .24, b), (.5, .24, d), (c, .24, d)], 'panel', (.95, .98, 1))
    for i in range(4):                                                                  # lit shafts between the buttresses
        with k.at(rot=i * 90):
            k.beam((0, -1.02, 2.9), (0, -.80, 6.2), .26, .05, 'glow', n=N)
            k.beam((-.24, -1.03, 2.9), (-.24, -.81, 6.2), .12, .07, 'steel', n=N)
            k.beam((.24, -1.03, 2.9), (.24, -.81, 6.2), .12, .07, 'steel', n=N)
    k.lathe([(1.68, 6.88), (1.83, 7.14)], 12, 'plain', tint=GOLD, smooth=False)
    for q in (-1, 1):
        k.box(q * .62 - .17, q * .62 + .17, -1.95, -.9, 7.72, 8.06, 'steel', bevel=.05, tint=(1.2, 1.25, 1.35))
        k.pole([(q * .62, -1.9, 7.89), (q * .62, -2.0, 7.89)], .12, n=6, mat='glow')
    # head: flared gallery, dome, emitter between three claws
    k.lathe([(.85, 6.3), (1.62, 6.9), (1.80, 7.2), (1.80, 7.5), (1.66, 7.62)], 12, 'panel', smooth=False)
    k.lathe([(1.815, 7.24), (1.815, 7.44)], 12, 'glow', smooth=False)
    k.poly([(x, y, 7.55) for x, y in ngon(12, 1.68)], 'steel', (1.25, 1.3, 1.4))
    k.lathe([(1.42, 7.5), (1.36, 7.82), (1.22, 7.86), (1.22, 7.5)], 12, 'cloth', own=1, smooth=False)
    k.lathe([(1.0, 7.5), (.94, 8.0), (.55, 8.35), (.50, 8.3)], 10, 'panel', smooth=False)
    k.poly([(x, y, 8.32) for x, y in ngon(10, .52)], 'steel')
    for i in range(3):
        a = pi / 2 + i * 2 * pi / 3
        c, s = cos(a), sin(a)
        k.pole([(.74 * c, .74 * s, 8.0), (1.0 * c, 1.0 * s, 8.9), (.80 * c, .80 * s, 9.5),
               (.40 * c, .40 * s, 9.9)], .15, .05, 4, 'panel', (.98, 1, 1.04))
    k.lathe([(0, 8.45), (.38, 9.05), (0, 10.1)], 6, 'glow', smooth=False)
    # entrance
    with k.at(0, -1.52, 0):
        k.box(-.72, .72, -.10, .5, .3, 2.75, 'panel', batter=.05, bevel=.10, tint=STEEL)
        k.poly([(-.46, -.10, .4), (.46, -.10, .4), (.46, -.055, 2.3), (-.46, -.055, 2.3)], 'glass', (.9, 1.2, 1.3))
        k.beam((-.5, -.08, 2.42), (.5, -.08, 2.42), .14, .05, 'glow', n=N)
    k.box(-.6, .6, -1.95, -1.75, 0, .2, 'steel', tint=(1.1, 1.1, 1.1))


@model('wall-and-gate-future', turns=True)
def gate(k):
    RAMPARTS['future'].gate(k)


@model('fortress-future')
def fortress(k):
    # a shield generator between six bastions of light
    base(k, ngon(12, 5.95, 0, 0, pi / 12), .5, True)
    k.lathe([(5.5, .45), (5.3, 2.3), (4.7, 2.3), (4.6, .5)], 12, 'panel', ph=pi / 12, smooth=False)
    k.lathe([(5.43, 1.25), (5.38, 1.75)], 12, 'cloth', ph=pi / 12, own=1, smooth=False)
    k.poly([(x, y, .52) for x, y in ngon(12, 4.7, 0, 0, pi / 12)], 'steel', (1.2, 1.25, 1.35), dens=.4)
    for i in range(6):
        a = math.radians(60 * i - 60)
        x, y = 5.0 * cos(a), 5.0 * sin(a)
        k.lathe([(.85, .4), (.72, 2.2), (.9, 2.9), (.95, 3.2), (.7, 3.4)], 8, 'panel', x, y, smooth=False)
        k.lathe([(.97, 2.95), (.97, 3.15)], 8, 'glow', x, y, smooth=False)
        k.lathe([(.5, 3.35), (.42, 3.75), (0, 3.95)], 8, 'cloth', x, y, own=1)
        with k.at(x, y, 3.55, 60 * i + 30):
            for e in (-.14, .14):
                k.pole([(e, -.3, .05), (e, -1.35, .2)], .07, n=5, mat='steel', tint=DARK)
    k.lathe([(2.6, .5), (2.75, 1.6), (2.3, 3.2), (1.7, 4.6), (1.9, 6.0), (2.2, 6.5)], 12, 'panel', 0, 0, smooth=False)
    k.lathe([(2.78, 1.3), (2.74, 1.8)], 12, 'cloth', own=1, smooth=False)
    k.lathe([(1.76, 4.5), (1.72, 4.75)], 12, 'glow', smooth=False)
    k.lathe([(2.22, 6.45), (2.3, 6.75), (1.9, 7.0)], 12, 'panel', smooth=False)
    k.lathe([(2.30, 6.5), (2.34, 6.72)], 12, 'cloth', own=1, smooth=False)
    k.lathe([(1.95, 6.95), (1.75, 8.1), (1.1, 8.95), (.4, 9.3), (0, 9.35)], 14, 'glow', tint=(.85, .95, 1.0))
    for i in range(6):
        a = math.radians(60 * i)
        c, s = cos(a), sin(a)
        k.pole([(2.1 * c, 2.1 * s, 6.8), (1.98 * c, 1.98 * s, 8.0),
               (1.2 * c, 1.2 * s, 9.15), (.12 * c, .12 * s, 9.6)], .13, .08, 4, 'panel')
    for i in range(6):
        with k.at(rot=60 * i):
            k.poly([(-.4, -2.52, 2.5), (.4, -2.52, 2.5), (.35, -2.17, 3.5), (-.35, -2.17, 3.5)], 'glass', (1, 1.3, 1.4))
    k.box(-1.3, 1.3, -5.75, -4.5, .2, 3.1, 'panel', bevel=.2)
    portal(k, 0, -5.68, .2, 1.5, 2.2, 1)
    portal(k, 0, -2.65, .5, 1.0, 1.9)
    k.put(P.hover_tank, -2.6, -3.1, .5, rot=20, scale=.85)
    k.put(P.walker, 2.5, -3.2, .5, rot=-12, scale=.85)


@model('dock-future', turns=True, sea=True)
def dock(k):
    P.quay(k, 'panel', (.78, .85, .92), wall='steel', pier=1.6)
    k.box(-3.98, 3.98, -3.05, 3.0, .02, .14, 'glow', cap=False)
    dome(k, -2.0, 1.2, .28, 1.7, 2.1, ribs=6)
    portal(k, -2.0, -.55, .28, 1.2, 1.7, 1)
    k.lathe([(.7, .28), (.5, 1.6), (.45, 4.0), (.9, 4.6), (.95, 4.9), (.5, 5.2), (0, 5.3)], 10, 'panel', 1.4, 1.7)
    k.lathe([(.97, 4.62), (.97, 4.85)], 10, 'glow', 1.4, 1.7)
    k.lathe([(.56, 2.3), (.53, 2.8)], 10, 'cloth', 1.4, 1.7, own=1)
    for x, q in ((-1.5, 1), (1.5, -1)):                                  # arms over the berth
        k.pole([(x, -3.4, .28), (x + q * .1, -3.4, 2.6), (x - q * .9, -4.3, 3.6), (x - q * 1.8, -5.2, 3.1)], .2, .1, 5, 'panel')
        k.lathe([(0, 2.75), (.14, 2.95), (0, 3.15)], 5, 'glow', x - q * 1.8, -5.2)
    k.put(P.hover_tank, 2.7, -1.2, .28, rot=10, scale=.9)
    for i in range(3):
        k.crate(-.3 + i * .7, -1.8 - .2 * (i % 2), .28, .5, 12 * i, None, (.95, 1.0, 1.05), 'panel')
    with k.at(-2.9, -5.0, -.55):                                          # hover boat
        k.prism([(0, -1.9), (.6, -.9), (.7, 1.4), (-.7, 1.4), (-.6, -.9)], .2, .95, 'panel', bevel=.18, batter=-.06)
        k.prism([(0, -1.95), (.63, -.9), (.73, 1.43), (-.73, 1.43), (-.63, -.9)], .35, .55, 'cloth', own=1, cap=False, batter=-.02)
        k.prism([(-.3, -.3), (.3, -.3), (.35, .7), (-.35, .7)], .9, 1.4, 'glass', top='panel', batter=.1, tint=(1, 1.3, 1.4))
    pylon(k, 1.35, -6.7, 1.7, .16)
    k.put(P.drone, .6, -5.5, 2.2)


@model('airfield-future')
def airfield(k):
    # landing discs, a hangar like a shell, control needle
    k.poly([(-4.95, -3.95, .05), (4.95, -3.95, .05), (4.95, 3.95, .05), (-4.95, 3.95, .05)], 'steel', (1.15, 1.2, 1.28), dens=.35)
    for x, y, r in ((-2.3, -2.0, 1.75), (2.5, -1.9, 1.85)):
        k.lathe([(r, 0), (r, .2), (r * .94, .24)], 16, 'panel', x, y, smooth=False)
        k.poly([(a, b, .235) for a, b in ngon(16, r * .95, x, y)], 'panel', STEEL, dens=.6)
        for i in range(16):
            a, b = 2 * pi * i / 16, 2 * pi * (i + 1) / 16
            F = [(x + q * r * cos(t), y + q * r * sin(t), .25) for q, t in ((.72, a), (.84, a), (.84, b), (.72, b))]
            k.poly(F, 'cloth' if i % 4 < 2 else 'glow', (1, 1, 1), 1 if i % 4 < 2 else 0, dens=.7)
    k.put(P.flyer, -2.3, -2.0, .24, rot=10, scale=.82)
    k.put(P.flyer, 2.5, -1.9, .24, rot=-20, scale=.82)
    with k.at(-1.7, 2.2, 0):
        k.lathe([(2.7, .05), (2.75, .7), (2.5, 1.6), (1.9, 2.3), (1.0, 2.75), (0, 2.9)], 16, 'panel', squash=.58)
        k.lathe([(2.78, .45), (2.77, .8)], 16, 'cloth', own=1, squash=.58)
        k.lathe([(1.05, 2.72), (.9, 2.84)], 12, 'glow', squash=.58)
        k.box(-1.5, 1.5, -1.72, -.8, .05, 1.7, 'steel', tint=DARK, bevel=.12)
        k.poly([(-1.3, -1.74, .1), (1.3, -1.74, .1), (1.3, -1.74, 1.45), (-1.3, -1.74, 1.45)], 'dark')
        k.beam((-1.4, -1.72, 1.56), (1.4, -1.72, 1.56), .1, .04, 'glow', n=N)
    k.lathe([(.8, .05), (.5, .8), (.36, 4.0), (1.0, 4.7), (1.1, 5.0), (.8, 5.3), (0, 5.6)], 10, 'panel', 3.2, 2.3)
    k.lathe([(1.12, 4.78), (1.12, 5.0)], 10, 'glow', 3.2, 2.3)
    k.lathe([(.44, 2.4), (.41, 3.0)], 10, 'cloth', 3.2, 2.3, own=1)
    k.pole([(3.2, 2.3, 5.5), (3.2, 2.3, 6.7)], .04, .02, 4, 'steel')
    k.put(P.drone, 0, .0, 2.4, scale=1.2)
    for x in (-4.6, 0, 4.6):
        k.lathe([(.12, .05), (.12, .3)], 6, 'glow', x, -3.7, smooth=False)


@model('naval-yard-future', turns=True)
def naval_yard(k):
    # a hull held by fields of light between four arches
    k.poly([(-3.95, -4.95, .05), (3.95, -4.95, .05), (3.95, 4.95, .05), (-3.95, 4.95, .05)], 'panel', (.70, .77, .85), dens=.4)
    k.box(-1.7, 1.7, -4.9, 3.0, 0, .3, 'steel', tint=DARK, bevel=.06)
    k.poly([(-1.3, -4.8, .32), (1.3, -4.8, .32), (1.3, 2.8, .32), (-1.3, 2.8, .32)], 'glow', (.75, .8, .85), dens=.5)
    H = [(0, -4.2), (.8, -2.6), (1.15, .5), (.9, 2.5), (-.9, 2.5), (-1.15, .5), (-.8, -2.6)]
    k.prism(H, .9, 1.9, 'panel', batter=-.12, bevel=.0, tint=(.95, .98, 1.02))
    k.prism([(x * 1.01, y * 1.01) for x, y in H], 1.2, 1.5, 'cloth', own=1, cap=False, batter=-.035)
    k.prism([(-.5, -.8), (.5, -.8), (.6, 1.6), (-.6, 1.6)], 1.85, 2.8, 'panel', batter=.12, bevel=.14)
    k.poly([(-.36, -.79, 2.2), (.36, -.79, 2.2), (.34, -.75, 2.5), (-.34, -.75, 2.5)], 'glow')
    k.prism(ngon(7, .42, 0, -2.0), 1.88, 2.3, 'panel', bevel=.1, tint=STEEL)
    for e in (-.12, .12):
        k.pole([(e, -2.2, 2.12), (e, -3.5, 2.3)], .06, n=5, mat='steel', tint=DARK)
    k.put(P.dish, 0, 1.0, 2.8, r=.35, h=.2)
    for i, y in enumerate((-3.4, -1.2, 1.0, 2.6)):
        Q = [(2.9 * cos(t), .1 + 4.9 * sin(t)) for t in [pi * j / 8 for j in range(9)]]
        k.pole([(a, y, b) for a, b in Q], .22, n=5, mat='cloth' if i % 2 else 'panel', own=i % 2)
        for q in (-1, 1):
            k.beam((q * 2.35, y, 2.8), (q * 1.3, y, 1.6), .05, mat='glow', ends=False)
    pod(k, -3.8, 3.8, 3.3, 4.85, .05, 2.9, own=True, cut=.4)
    for x in (-2.2, 0, 2.2):
        portal(k, x, 3.32, .05, 1.1, 1.9, 1)
    for q in (-1, 1):
        k.crate(q * 3.4, -4.2, .05, .55, 10 * q, None, (.95, 1.0, 1.05), 'panel')
    k.put(P.drone, 1.9, -4.2, 3.2, scale=1.2)


@model('tank-factory-future')
def tank_factory(k):
    # a line of shells from which hover tanks glide
    base(k, [(-3.9, -3.2), (-3.2, -3.9), (3.2, -3.9), (3.9, -3.2), (3.9, 3.9), (-3.9, 3.9)], .2, True)
    for i in range(3):                                                    # three overlapping shells, the tallest behind
        y, r = 3.0 - i * 1.35, 2.95 - i * .32
        with k.at(-1.0, y - .2, .15, 90):
            vault(k, 1.55, 2 * r, .5, r * .95, 'panel', (1, 1, 1) if i % 2 else (.93, .96, 1.0), ('panel', STEEL), 10)
        Q = [(-1.0 + r * 1.02 * cos(t), .65 + r * .97 * sin(t)) for t in [pi * j / 10 for j in range(11)]]
        k.pole([(a, y - 1.08, b) for a, b in Q], .10, n=4, mat='cloth' if i != 1 else 'glow', own=1 if i != 1 else 0)
    k.poly([(-2.5, -.82, .22), (.5, -.82, .22), (.35, -.82, 1.9), (-2.35, -.82, 1.9)], 'dark')
    k.beam((-2.5, -.8, 2.0), (.5, -.8, 2.0), .12, .05, 'glow', n=N)
    pod(k, 2.1, 3.8, .6, 3.7, .2, 4.4, own=True)
    k.put(P.dish, 2.95, 2.2, 4.4, r=.45, h=.3)
    k.put(P.hover_tank, -1.0, -1.9, .2, scale=1.05)
    k.put(P.walker, 2.6, -1.6, .2, rot=-15, scale=1.05)
    for q in (-1, 1):
        k.pole([(-1.0 + q * 1.5, -2.3, .2), (-1.0 + q * 1.7, -2.2, 1.5),
               (-1.0 + q * .9, -2.1, 2.3)], .12, .07, 5, 'plain', (1.0, .70, .30))
    for y in (-3.58, -3.34, -3.10):
        k.poly([(-1.5, y, .215), (-.5, y, .215), (-.5, y + .06, .215), (-1.5, y + .06, .215)], 'glow')
    k.crate(1.2, -3.2, .2, .5, 12, None, (.95, 1.0, 1.05), 'panel')
    k.put(P.drone, .8, -.8, 3.3, scale=1.2)


@model('anti-air-gun-future')
def anti_air_gun(k):
    k.prism(ngon(8, 1.95, ph=O), 0, .35, 'steel', bevel=.1, tint=DARK)
    k.prism(ngon(8, 1.96, ph=O), .10, .22, 'glow', cap=False)
    k.lathe([(1.2, .33), (1.0, .7), (.55, .95), (.5, 1.25)], 10, 'panel', smooth=False)
    k.lathe([(1.17, .42), (1.05, .62)], 10, 'cloth', own=1, smooth=False)
    k.lathe([(.7, 1.2), (.82, 1.5), (.6, 1.95), (0, 2.1)], 10, 'panel', tint=(.95, .98, 1.02))
    k.lathe([(.83, 1.42), (.83, 1.58)], 10, 'cloth', own=1)
    for q in (-1, 1):
        with k.at(q * .85, 0, 1.55, 0, 1, 40):
            k.box(-.2, .2, -.22, .22, -.55, 1.1, 'panel', bevel=.07, tint=STEEL)
            k.pole([(0, 0, 1.0), (0, 0, 2.2)], .12, .07, 6, 'steel', DARK)
            for z in (1.25, 1.55, 1.85):
                k.lathe([(.17, z), (.17, z + .1)], 8, 'glow', smooth=False)
            k.lathe([(0, 2.1), (.12, 2.3), (0, 2.5)], 6, 'glow', smooth=False)
    for a in (45, 135, 225, 315):
        with k.at(rot=a):
            k.pole([(1.7, 0, .3), (1.55, 0, 1.0)], .09, .05, 5, 'panel')
            k.lathe([(0, .95), (.09, 1.08), (0, 1.2)], 5, 'glow', 1.55, 0)
