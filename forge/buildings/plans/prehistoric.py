"""The first age: hides over poles, tusks and skulls, painted bands, open fires."""
import math
import props as P
from kit import ngon
from plans import model

cos, sin, pi = math.cos, math.sin, math.pi
HIDE = (1.10, 1.04, .96)
CORD = (.80, .66, .42)
BONE = P.BONE


def tent(k, r=1.58, h=3.2, n=11, door=True, band=True, poles=7, tint=HIDE, skull=False, stones=True):
    """Round hide tent, its way in towards -Y."""
    f, g = r / 1.58, h / 3.2
    k.lathe([(r, 0), (1.50 * f, .9 * g), (1.24 * f, 1.75 * g), (.78 * f, 2.6 * g),
            (.30 * f, h)], n, 'hide', ph=.15, jit=.05, tint=tint)
    k.poly([(x, y, 3.14 * g) for x, y in ngon(6, .29 * f)], 'dark')
    if band:
        k.lathe([(1.535 * f, 1.10 * g), (1.36 * f, 1.62 * g)], n, 'cloth', ph=.15, own=1)
        k.lathe([(1.54 * f, 1.03 * g), (1.50 * f, 1.13 * g)], n, 'plain', ph=.15, tint=CORD)
        k.lathe([(1.40 * f, 1.58 * g), (1.33 * f, 1.68 * g)], n, 'plain', ph=.15, tint=CORD)
    k.lathe([(.93 * f, 2.36 * g), (.83 * f, 2.50 * g)], n, 'plain', ph=.15, tint=CORD)
    for i in range(poles):
        a = .4 + i * 2 * pi / poles
        k.pole([(.42 * f * cos(a), .42 * f * sin(a), 2.8 * g), (-.44 * f * cos(a + .3), -.44 * \
               f * sin(a + .3), (4.05 + .2 * (i % 3)) * g)], .07, .045, 4, tint=(1.35, 1.25, 1.1))
    k.pole([(0, 0, 2.8 * g), (0, 0, 4.25 * g)], .07, .05, 4, tint=(1.35, 1.25, 1.1))
    if stones:
        for i in range(13):
            a = i * 2 * pi / 13
            if not 4.1 < a < 5.35:
                k.rock((r + .08) * cos(a), (r + .08) * sin(a), k.rng.uniform(.17, .28), tint=(.68, .64, .56))
    if door:
        y = -r
        k.poly([(-.46, y - .05, 0), (.46, y - .05, 0), (.30, y + .18 * f, 1.72), (-.30, y + .18 * f, 1.72)], 'dark')
        k.cloth((.24, y + .16, 1.8), (.80, y + .30, 1.7), (1.10 * f, y + .02, .12),
                (.46, y - .16, .05), 3, .03, 0, (1.15, 1.0, .86), 'hide')
    if skull:
        k.put(P.skull, 0, -r - .02, 1.95, scale=1.15)


def frame(k, w=1.3, h=1.5):
    """Hide stretched to dry."""
    for q in (-1, 1):
        k.pole([(q * w / 2, 0, 0), (q * w / 2, .1, h)], .05, n=4)
    k.beam((-w / 2 - .1, .08, h - .1), (w / 2 + .1, .08, h - .1), .07)
    k.cloth((-w * .38, .04, h - .2), (w * .38, .04, h - .2), (w * .42, -.05, .25),
            (-w * .42, -.05, .25), 2, 0, 0, (1.35, 1.2, 1.05), 'hide')


def stakes(k, a, b, h=1.5, own=False):
    """Row of sharpened logs from a to b."""
    L = math.dist(a, b)
    n = max(2, round(L / .34))
    for i in range(n):
        t = (i + .5) / n
        x, y = a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t
        H = h * k.rng.uniform(.86, 1.12)
        k.pole([(x, y, 0), (x + k.rng.uniform(-.05, .05), y, H - .25), (x, y, H)], .15, .12, 5, 'bark', (1.1, 1.0, .9), tip=True)
    for z in (.4, .75):
        k.beam((*a, h * z), (*b, h * z), .08, .34, 'plain' if not own or z < .5 else 'cloth',
               CORD if not own or z < .5 else (1, 1, 1), 1 if own and z > .5 else 0, ends=False)


def meat(k, w=1.4):
    """Fish and meat smoking over a fire."""
    for q in (-1, 1):
        k.pole([(q * w / 2, -.25, 0), (q * w / 2, 0, 1.35)], .045, n=4)
        k.pole([(q * w / 2, .25, 0), (q * w / 2, 0, 1.35)], .045, n=4)
    k.pole([(-w / 2 - .1, 0, 1.3), (w / 2 + .1, 0, 1.3)], .04, n=4)
    for i in range(4):
        x = -w * .33 + i * w * .22
        k.lathe([(0, .75), (.10, .95), (.05, 1.2), (0, 1.28)], 5, 'plain', x, 0,
                tint=(.70, .34, .26) if i % 2 else (.80, .62, .46), squash=.6)
    k.put(P.fire, 0, 0, r=.28)


@model('town-centre-prehistoric')
def town_centre(k):
    # the great tent of the clan under a crown of tusks, smaller ones around its fire
    P.yard(k, -4.7, 4.7, -4.7, 4.5, tint=(.98, .96, .9))
    with k.at(0, -.1, 0):
        tent(k, 2.6, 5.2, 14, True, True, 10, stones=True)
        for q in (-1, 1):
            k.pole([(q * 1.05, -2.75, 0), (q * 1.35, -2.95, 1.4), (q * .95, -3.0, 2.7),
                   (q * .05, -2.8, 3.35)], .2, .05, 7, 'plain', BONE)
        k.put(P.skull, 0, -2.62, 2.55, scale=1.9)
        for i in range(9):                                               # ribs lean against the hides
            a = .3 + i * pi / 4.5
            if not 4.1 < a < 5.3:
                k.pole([(2.85 * cos(a), 2.85 * sin(a), 0), (2.75 * cos(a), 2.75 * sin(a), 1.2),
                       (2.1 * cos(a), 2.1 * sin(a), 2.6)], .12, .05, 5, 'plain', BONE)
    for x, y, r in ((-3.7, -2.0, 1.0), (3.7, -1.9, 1.05), (-3.5, 3.4, .95)):
        with k.at(x, y, 0, -x * 6):
            tent(k, r, 2.5, 9, True, False, 5, (1.0, .92, .84), stones=False)
    k.put(P.totem, 3.4, 3.2, h=3.4)
    k.put(P.fire, 0, -4.0, r=.5)
    for a in (-150, -30, 180, 0):                                        # logs to sit on
        t = math.radians(a)
        with k.at(1.35 * cos(t), -4.0 + .6 * sin(t), .16, a + 90):
            k.pole([(-.45, 0, 0), (.45, 0, 0)], .16, n=6, mat='bark')
    k.put(frame, -2.7, -3.6, rot=20)
    k.put(meat, 3.0, -3.6, rot=-12)
    stakes(k, (-4.8, -4.4), (-3.7, -4.75), 1.3)
    stakes(k, (3.8, -4.75), (4.8, -4.4), 1.3)
    for q in (-1, 1):
        k.banner(q * 1.7, -4.3, 2.7, .5, 1.2, 0)


@model('settlement-prehistoric')
def settlement(k):
    # camp: a long hide shelter and two tents round the fire
    P.yard(k, -4.5, 4.5, -4.3, 4.2, tint=(.98, .96, .9))
    with k.at(0, .05, 0):
        tent(k, 1.9, 3.9, 12, True, True, 8, skull=True)
    with k.at(-3.2, -.6, 0, 22):
        tent(k, 1.3, 2.8, 10, True, True, 6, (1.0, .92, .84))
    for q in (1, -1):                                                     # lean-to on the right
        F = [(1.9 if q < 0 else 4.6, -1.6, 0), (1.9 if q < 0 else 4.6, 2.4, 0), (3.25, 2.2, 2.2), (3.25, -1.5, 2.2)]
        k.poly(F if q > 0 else F[::-1], 'hide', (1.0, .94, .86))
    k.poly([(1.95, -1.55, 0), (4.55, -1.55, 0), (3.25, -1.48, 2.15)], 'dark')
    k.poly([(4.55, 2.35, 0), (1.95, 2.35, 0), (3.25, 2.2, 2.15)], 'hide', (.9, .84, .76))
    for y in (-1.65, .4, 2.3):
        for q in (-1, 1):
            k.pole([(3.25 + q * 1.45, y, 0), (3.25 - q * .22, y, 2.55)], .06, n=4, tint=(1.35, 1.25, 1.1))
    k.pole([(3.25, -1.8, 2.22), (3.25, 2.5, 2.22)], .07, n=5)
    k.cloth((2.55, -1.63, 1.25), (3.95, -1.63, 1.25), (3.95, -1.65, .85), (2.55, -1.65, .85), 2, 0, 1)
    k.put(P.fire, .2, -2.9, r=.45)
    k.put(meat, 1.9, -3.2, rot=-8)
    k.put(frame, -1.8, -3.7, rot=15)
    k.put(frame, -3.2, -3.2, rot=-10, w=1.0)
    for i in range(3):
        k.pole([(-1.2 + i * .25, -1.9 - i * .05, .12), (-1.0 + i * .25, -1.2 - i * .05, .12)], .1, n=5, mat='bark')
    k.put(P.skull, 4.2, -2.2, 0, rot=20, scale=1.3)
    for x, y in ((-4.2, 2.4), (-3.4, 3.3), (3.9, 3.6)):
        k.rock(x, y, .45, .5, tint=(.62, .58, .52))
    k.put(P.tree, -2.8, 3.5, h=2.6, r=.8)
    k.jar(-3.9, -2.2, 0, .2, .5, (.62, .40, .28))


@model('house-prehistoric', turns=True)
def house(k):
    tent(k, skull=False)
    for q in (-1, 1):                                                    # tusks over the entrance
        k.pole([(q * .72, -1.68, 0), (q * .90, -1.80, .9), (q * .66, -1.86, 1.75), (q * .04, -1.80, 2.25)], .13, .04, 6,
               'plain', BONE)
    k.put(P.skull, 0, -1.62, 2.05, scale=1.05)
    k.put(P.fire, -1.45, -1.60, r=.26)
    with k.at(1.66, -1.46, 0, 48):
        frame(k, .95, 1.5)
    with k.at(0, 0, 0, 180):                                             # tools lean at the back
        for i in range(3):
            k.pole([(-.3 + i * .3, -1.78, 0), (-.2 + i * .25, -1.50, 1.5)], .04, n=4, tint=(1.3, 1.2, 1.0))
        k.sack(1.1, -1.6, 0, .22, (.66, .48, .32))


@model('barracks-prehistoric')
def barracks(k):
    # a ring of stakes, the warriors' tent with horns, spears and a totem
    P.yard(k, -3.6, 3.6, -3.6, 3.6, tint=(.95, .92, .86))
    with k.at(-.9, 1.5, 0):
        tent(k, 2.0, 3.9, 12, True, True, 8, (.95, .88, .82))
        for q in (-1, 1):
            k.pole([(q * .3, -1.9, 2.1), (q * 1.0, -2.1, 2.5), (q * 1.2, -2.1, 3.3)], .15, .03, 6, 'plain', BONE)
        k.put(P.skull, 0, -1.95, 1.85, scale=1.7)
    R = 3.7
    for a, b in ((-78, -158), (-158, -230), (-102 + 40, -20), (-20, 50)):
        p, q = [(R * cos(math.radians(t)), R * sin(math.radians(t))) for t in (a, b)]
        if a in (-78,):
            p = (-1.1, -3.75)
        stakes(k, p, q, 1.65, True)
    for q in (-1, 1):
        k.pole([(q * 1.0, -3.8, 0), (q * 1.0, -3.8, 2.7)], .13, n=6, mat='bark', tint=(1.2, 1.1, 1))
        k.put(P.skull, q * 1.0, -3.85, 2.6, scale=.9)
        k.banner(q * 1.0, -3.92, 2.35, .42, 1.0)
    k.put(P.totem, 2.5, 1.6, h=3.3)
    for i in range(6):                                                   # spears
        k.pole([(1.1 + i * .16, -.3, 0), (1.3 + i * .08, .2, 1.9)], .03, n=3, tint=(1.3, 1.2, 1.0))
        k.lathe([(0, 1.85), (.06, 1.95), (0, 2.2)], 4, 'plain', 1.3 + i * .08, .2, tint=(.55, .53, .50))
    k.put(P.dummy, -2.0, -1.8, rot=15)
    k.put(P.dummy, 1.9, -1.9, rot=-15)
    k.put(P.fire, 0, -1.7, r=.42)
    for x, y in ((-2.9, .2), (2.9, -.3)):
        k.rock(x, y, .4, .5)
