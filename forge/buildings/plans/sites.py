"""What grows, grazes and lies on the map: berries, deer, mines."""
import math
from kit import Kit, ngon, unit, v3
from plans import model

cos, sin, pi = math.cos, math.sin, math.pi
W = (1, 1, 1)


def site(stem, size=512):
    return model(stem, turns=True, size=size, folder='')


def boulder(k, x, y, z, r, mat='rock', tint=W, h=1.0, cuts=9, n=11, rings=6, sink=.35):
    """A ball of rock with flat faces chipped off."""
    planes = []
    for _ in range(cuts):
        a, b = k.rng.uniform(0, 2 * pi), k.rng.uniform(-.35, 1.0)
        c = math.sqrt(1 - min(1, b * b))
        planes.append(((c * cos(a), c * sin(a), b), k.rng.uniform(.62, .88)))
    turn, ch = k.rng.uniform(0, 6), k.chart()

    def corner(i, j):
        e, a = -pi / 2 * sink + (pi / 2 * (1 + sink)) * j / rings, turn + 2 * pi * (i % n) / n
        p = [cos(e) * cos(a), cos(e) * sin(a), sin(e)]
        for m, d in planes:
            over = sum(s * t for s, t in zip(p, m)) - d
            if over > 0:
                p = [s - over * t for s, t in zip(p, m)]
        return x + p[0] * r, y + p[1] * r, max(0, z + (p[2] + sink * .6) * r * h)
    w, v = 2 * pi * r * .8 / n, pi * r * .75 / rings
    for j in range(rings):
        for i in range(n):
            k.face([corner(i, j), corner(i + 1, j), corner(i + 1, j + 1), corner(i, j + 1)],
                   [(i * w, j * v), ((i + 1) * w, j * v), ((i + 1) * w, (j + 1) * v), (i * w, (j + 1) * v)], mat, ch, tint)


def shard(k, x, y, z, h, r, lean, mat='plain', tint=W, n=5):
    """Crystal or splinter growing out of the rock."""
    a = k.rng.uniform(0, 6)
    with k.at(x, y, z, 0, 1, 0, lean):
        k.lathe([(r, 0), (r * .92, h * .66), (0, h)], n, mat, 0, 0, a, False, tint)


def outcrop(k, mat, pale, stones, tint=(1.22, 1.19, 1.14)):
    """The rocks all mines share, three different bodies."""
    for x, y, r, h in stones:
        boulder(k, x, y, 0, r, mat if r > .6 else pale, tint, h)
    for i in range(13):
        a = i * 2 * pi / 13 + k.rng.uniform(-.15, .15)
        d = k.rng.uniform(1.55, 1.95)
        boulder(k, d * cos(a), d * sin(a), 0, k.rng.uniform(.16, .30), pale, tint, .8, 4, 7, 3)


@site('mine-stone')
def mine_stone(k):
    outcrop(k, 'rock', 'rock', ((-.35, .25, 1.15, 1.25), (.85, -.15, .85, 1.0),
            (-.95, -.65, .72, .9), (.3, -1.0, .66, .8), (.55, 1.0, .75, .95), (-1.1, .85, .62, .8)))
    for x, y, z, a, s in ((1.25, -1.05, 0, 20, .42), (.9, -1.4, 0, -15, .36),
                          (1.12, -1.2, .36, 50, .32), (-1.5, -.1, 0, 8, .38)):       # cut blocks
        with k.at(x, y, z, a):
            k.box(-s, s, -s * .7, s * .7, 0, s * .95, 'ashlar', tint=(.98, .95, .90), bevel=.05)


@site('mine-gold')
def mine_gold(k):
    outcrop(k, 'goldvein', 'rock', ((.3, .3, 1.1, 1.2), (-.85, .1, .9, 1.0), (.95, -.65, .70, .9),
            (-.35, -1.0, .68, .8), (-.55, 1.0, .70, .9), (1.15, .75, .60, .8)))
    gold = (1.25, .94, .30)
    for i in range(26):
        a, d = i * 2.4, .30 + .058 * i
        x, y = d * cos(a), d * sin(a)
        z = max(0, 1.45 - d * .75)
        shard(k, x, y, z, k.rng.uniform(.36, .66), k.rng.uniform(.12, .21), (x * .35, y * .35), 'plain', gold, 5)
    for i in range(9):
        a = .5 + i * .7
        boulder(k, 1.6 * cos(a), 1.6 * sin(a), 0, k.rng.uniform(.09, .15), 'plain', gold, .9, 5, 6, 3)


@site('mine-iron')
def mine_iron(k):
    outcrop(k, 'ironvein', 'rock', ((0, .2, 1.05, 1.35), (-.95, -.35, .82, 1.0),
            (.95, .05, .88, 1.1), (.2, -1.05, .66, .8), (-.65, .95, .74, 1.0), (.9, 1.0, .58, .8)), (1.08, 1.10, 1.10))
    for i in range(14):
        a, d = i * 2.4 + 1, .4 + .10 * i
        x, y = d * cos(a), d * sin(a)
        z = max(0, 1.35 - d * .7)
        boulder(k, x, y, z, k.rng.uniform(.14, .24), 'iron', (1.35, .80, .62), 1.1, 6, 6, 3)
    for i in range(7):
        shard(k, .5 * cos(i), .5 * sin(i) + .2, 1.0, .55, .15, (.3 * cos(i), .3 * sin(i)), 'ironvein', (1.1, .95, .9), 5)


def leaves(k, n, r, h, z, dark=(.62, .60, .50), light=(1.0, .92, .78), size=.17):
    """Single leaves over a ball, dark below and light above."""
    ch = []
    for i in range(n):
        e = 1 - 1.75 * (i + .5) / n
        a = i * 2.39996
        c = math.sqrt(max(0, 1 - e * e))
        m = v3(c * cos(a), c * sin(a), e)
        p = v3(m[0] * r, m[1] * r, z + m[2] * h) * v3(1, 1, 1)
        up = unit(v3(0, 0, 1) - m * m[2] * .6 + v3(*(k.rng.uniform(-.5, .5) for _ in range(3))))
        m = unit(m + v3(*(k.rng.uniform(-.35, .35) for _ in range(3))))
        u = unit(up - m * float(up @ m))
        s = unit(v3(u[1] * m[2] - u[2] * m[1], u[2] * m[0] - u[0] * m[2], u[0] * m[1] - u[1] * m[0]))
        q = size * k.rng.uniform(.8, 1.25)
        t = max(0, min(1, .5 + .5 * e + k.rng.uniform(-.2, .2)))
        tint = tuple(a + (b - a) * t for a, b in zip(dark, light))
        P = [p - u * q * .8, p + s * q * .55 + m * .03, p + u * q, p - s * q * .55 + m * .03]
        if not ch:
            ch.append(k.chart())
        w, o = i % 20 * .36, i // 20 * .36
        k.face(P, [(w + .15, o), (w + .3, o + .15), (w + .15, o + .32), (w, o + .15)], 'leaf', ch[0], tint)


def bush(k, n, berries, dark=(.62, .60, .50), light=(1.0, .92, .78)):
    for a in (0, 2.1, 4.2):
        k.pole([(0, 0, 0), (.16 * cos(a), .16 * sin(a), .35), (.38 * cos(a), .38 * sin(a), .8)], .05, .025, 3, 'bark')
    k.lathe([(.30, .22), (.50, .5), (.42, .95), (0, 1.16)], 7, 'leaf', tint=(.42, .42, .34), jit=.08)
    leaves(k, n, .60, .50, .72, dark, light)
    for i in range(berries):
        a, e = i * 2.4, .75 - 1.25 * i / max(berries, 1)
        c = math.sqrt(1 - e * e)
        x, y, z = .66 * c * cos(a), .66 * c * sin(a), .72 + .54 * e
        r = .075
        k.lathe([(0, z - r), (r, z), (0, z + r)], 4, 'plain', x, y, a, True, (.72, .20, .28))


@site('berry-bush', 256)
def berry_bush(k):
    bush(k, 165, 14)


@site('berry-bush-bare', 256)
def berry_bush_bare(k):
    bush(k, 84, 0, (.72, .58, .42), (1.0, .84, .60))
    for i in range(7):
        a = i * .9
        k.pole([(.3 * cos(a), .3 * sin(a), .7), (.72 * cos(a), .72 * sin(a), 1.02 + .1 * (i % 2))], .025, .012, 3, 'bark')


@site('deer', 256)
def deer(k):
    coat, belly, dark, horn = (.70, .50, .33), (.92, .84, .70), (.36, .25, .17), (.80, .70, .52)
    with k.at(0, 0, .86, 0, 1, 90):                                       # body, breast towards -Y
        k.lathe([(0, -.60), (.17, -.54), (.225, -.36), (.205, -.05), (.235, .28),
                (.19, .50), (.08, .60), (0, .61)], 8, 'fur', tint=coat, squash=1.12)
    k.poly([(-.12, -.36, .64), (-.13, .3, .63), (.13, .3, .63), (.12, -.36, .64)], 'fur', belly)
    for q in (-1, 1):
        k.pole([(q * .11, .42, .80), (q * .13, .52, .50), (q * .12, .44, .28), (q * .12, .46, 0)], .105, .035, 4, 'fur', coat)
        k.pole([(q * .11, -.40, .76), (q * .12, -.40, .40), (q * .12, -.41, 0)], .085, .035, 4, 'fur', coat)
        k.pole([(q * .12, -.41, .07), (q * .12, -.42, 0)], .05, n=4, mat='plain', tint=dark)
        k.pole([(q * .12, .46, .07), (q * .12, .45, 0)], .05, n=4, mat='plain', tint=dark)
    k.pole([(0, -.42, .92), (0, -.62, 1.18), (0, -.72, 1.40)], .16, .085, 6, 'fur', coat)                    # neck and head
    k.poly([(-.07, -.60, .90), (.07, -.60, .90), (.05, -.76, 1.26), (-.05, -.76, 1.26)], 'fur', belly)
    k.pole([(0, -.62, 1.42), (0, -.80, 1.42), (0, -1.02, 1.30)], .095, .05, 6, 'fur', coat)
    k.pole([(0, -1.00, 1.31), (0, -1.05, 1.285)], .05, .03, 5, 'plain', dark)
    for q in (-1, 1):
        k.poly([(q * .088, -.84, 1.42), (q * .084, -.78, 1.45), (q * .084, -.80, 1.40)][::q], 'plain', (.1, .08, .07))
        k.pole([(q * .07, -.64, 1.47), (q * .20, -.60, 1.56)], .045, .01, 4, 'fur', coat)
        k.pole([(q * .04, -.64, 1.48), (q * .16, -.56, 1.72), (q * .30, -.58, 1.90),
               (q * .27, -.66, 2.06)], .028, .012, 4, 'plain', horn)
        k.pole([(q * .14, -.57, 1.68), (q * .19, -.74, 1.82)], .020, .01, 3, 'plain', horn)
        k.pole([(q * .28, -.58, 1.88), (q * .40, -.50, 2.00)], .018, .01, 3, 'plain', horn)
    k.pole([(0, .56, .98), (0, .68, .90), (0, .70, .78)], .06, .02, 4, 'fur', belly)
