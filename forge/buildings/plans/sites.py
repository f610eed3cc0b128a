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


def at(a, e, c, r, h, z):
    """A place on the dome: in this direction, at this share of its height, so far out."""
    lump = 1 + .10 * cos(2 * a + 1) + .09 * cos(3 * a - .6)
    return v3(c * r * lump * cos(a), c * r * lump * sin(a), z + e * h * (1 + .14 * cos(a + 2.2) * (e > 0)))


def leaves(k, n, r, h, z, dark=(.62, .60, .50), light=(1.0, .92, .78), size=.17):
    """Single leaves over a lumpy dome that stands on the ground, dark below and light above."""
    ch = []
    for i in range(n):
        e = 1 - 1.75 * (i + .5) / n
        a = i * 2.39996
        c = math.sqrt(1 - e * e) if e > 0 else 1 - .25 * e * e
        m = unit(v3(c * cos(a), c * sin(a), e))
        p = at(a, e, c, r, h, z)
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
    k.lathe([(.46, 0), (.58, .35), (.48, .72), (0, .96)], 7, 'leaf', tint=(.50, .50, .40), jit=.08)
    leaves(k, n, .70, .56, .50, dark, light, .20)
    for i in range(6):          # shoots, or it would look clipped
        a, c = i * 2.4 + .5, .30 + .09 * i
        x, y, z = c * cos(a), c * sin(a), 1.02 - .55 * c * c
        for q in (-1, 1):
            k.poly([(x, y, z - .12), (x + .09 * cos(a + q), y + .09 * sin(a + q), z + .08), (x + .13 * cos(a), y + .13 * sin(a), z + .30)][::q], 'leaf', light)
    for i in range(berries):
        a, e = i * 2.4, .75 - 1.25 * i / max(berries, 1)
        x, y, z = at(a, e, math.sqrt(1 - e * e), .77, .62, .50)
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
        k.lathe([(0, -.62), (.12, -.58), (.195, -.46), (.215, -.30), (.214, .04), (.232, .28),
                (.215, .44), (.14, .57), (0, .63)], 9, 'fur', tint=coat, squash=1.14)
    k.poly([(-.10, -.30, .645), (-.12, .28, .625), (.12, .28, .625), (.10, -.30, .645)], 'fur', belly)

    def leg(q, joints, hoof):
        """(y, z, radius) from the trunk down."""
        k.pole([(q * (.075 + .012 * i), y, z) for i, (y, z, _) in enumerate(joints)], .1, n=5, mat='fur', tint=coat, radii=[r for *_, r in joints])
        k.pole([(q * .122, hoof, .085), (q * .122, hoof - .025, 0)], .034, .048, 5, 'plain', dark)
    for q in (-1, 1):
        leg(q, [(-.36, .90, .13), (-.37, .70, .098), (-.39, .52, .055), (-.385, .40, .040), (-.40, .10, .026), (-.41, .06, .032)], -.41)
        leg(q, [(.36, .95, .16), (.40, .74, .135), (.46, .58, .078), (.545, .42, .044), (.50, .14, .027), (.485, .06, .032)], .48)
    k.pole([(0, -.28, .88), (0, -.49, 1.02), (0, -.62, 1.20), (0, -.68, 1.38), (0, -.70, 1.46)], .16, n=7, mat='fur', tint=coat, radii=[.15, .166, .112, .086, .05])       # neck and head
    k.pole([(0, -.575, 1.00), (0, -.70, 1.18), (0, -.755, 1.34)], .05, n=4, mat='fur', tint=belly, radii=[.03, .052, .02])
    k.pole([(0, -.60, 1.44), (0, -.68, 1.45), (0, -.79, 1.42), (0, -.92, 1.355), (0, -1.03, 1.30)], .1, n=7, mat='fur', tint=coat, radii=[.03, .092, .096, .062, .046])
    k.pole([(0, -1.02, 1.305), (0, -1.06, 1.285), (0, -1.075, 1.28)], .04, n=5, mat='plain', tint=dark, radii=[.047, .034, .005])
    for q in (-1, 1):
        k.poly([(q * .088, -.84, 1.42), (q * .084, -.78, 1.45), (q * .084, -.80, 1.40)][::q], 'plain', (.1, .08, .07))
        k.pole([(q * .06, -.66, 1.48), (q * .15, -.62, 1.54), (q * .24, -.60, 1.57)], .045, n=4, mat='fur', tint=coat, radii=[.022, .048, .006])
        k.pole([(q * .04, -.64, 1.48), (q * .16, -.56, 1.72), (q * .30, -.58, 1.90),
               (q * .27, -.66, 2.06)], .028, .012, 4, 'plain', horn)
        k.pole([(q * .14, -.57, 1.68), (q * .19, -.74, 1.82)], .020, .01, 3, 'plain', horn)
        k.pole([(q * .28, -.58, 1.88), (q * .40, -.50, 2.00)], .018, .01, 3, 'plain', horn)
    k.pole([(0, .57, .98), (0, .66, .93), (0, .69, .80)], .06, n=5, mat='fur', tint=belly, radii=[.05, .055, .015])
