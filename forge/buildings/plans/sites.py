"""What grows, grazes and lies on the map: berries, deer, mines."""
import math
from kit import Kit, ngon, unit, v3
from plans import model

cos, sin, pi = math.cos, math.sin, math.pi
W = (1, 1, 1)


def site(stem, size=512):
    return model(stem, turns=True, size=size, folder='')


def chunk(k, x, y, z, r, mat='rock', tint=W, h=1.0, faces=15, sink=.3):
    """Broken rock or ore: flat faces all round, each a little lighter or darker than the next."""
    planes = []
    for i in range(faces):
        up, a = 1 - (1 + sink) * (i + .5) / faces, i * 2.39996 + k.rng.uniform(-.3, .3)
        c = math.sqrt(1 - up * up)
        planes.append((unit(v3(c * cos(a), c * sin(a), up * 1.1)), k.rng.uniform(.74, .98)))
    planes.append((v3(0, 0, -1), sink))
    for i, (m, d) in enumerate(planes[:-1]):
        s = unit(v3(-m[1], m[0], 0) if abs(m[2]) < .98 else v3(1, 0, 0))
        t = v3(m[1] * s[2] - m[2] * s[1], m[2] * s[0] - m[0] * s[2], m[0] * s[1] - m[1] * s[0])
        face = [m * d + s * u * 3 + t * v * 3 for u, v in ((-1, -1), (1, -1), (1, 1), (-1, 1))]
        for j, (n, e) in enumerate(planes):
            cut = []
            for p, q in zip(face, face[1:] + face[:1]) if j != i else ():
                over, next_over = float(p @ n) - e, float(q @ n) - e
                if over <= 0:
                    cut.append(p)
                if (over <= 0) != (next_over <= 0):
                    cut.append(p + (q - p) * (over / (over - next_over)))
            face = cut if j != i else face
        if len(face) > 2:
            shade = k.rng.uniform(.88, 1.10)
            k.poly([(x + p[0] * r, y + p[1] * r, z + (p[2] + sink) * r * h) for p in face], mat, tuple(c * shade for c in tint))


def shard(k, x, y, z, h, r, lean, mat='plain', tint=W, n=5):
    """Crystal or splinter growing out of the rock."""
    a = k.rng.uniform(0, 6)
    with k.at(x, y, z, 0, 1, 0, lean):
        k.lathe([(r, 0), (r * .92, h * .66), (0, h)], n, mat, 0, 0, a, False, tint)


def outcrop(k, stones, tint=(1.22, 1.19, 1.14)):
    """The rocks all mines share, three different bodies."""
    for x, y, r, h in stones:
        chunk(k, x, y, 0, r, 'rock', tint, h, 19)
    for i in range(13):
        a = i * 2 * pi / 13 + k.rng.uniform(-.15, .15)
        d = k.rng.uniform(1.55, 1.95)
        chunk(k, d * cos(a), d * sin(a), 0, k.rng.uniform(.16, .30), 'rock', tint, .8, 9)


@site('mine-stone')
def mine_stone(k):
    outcrop(k, ((-.35, .25, 1.15, 1.25), (.85, -.15, .85, 1.0),
            (-.95, -.65, .72, .9), (.3, -1.0, .66, .8), (.55, 1.0, .75, .95), (-1.1, .85, .62, .8)))
    for x, y, z, a, s in ((1.25, -1.05, 0, 20, .42), (.9, -1.4, 0, -15, .36),
                          (1.12, -1.2, .36, 50, .32), (-1.5, -.1, 0, 8, .38)):       # cut blocks
        with k.at(x, y, z, a):
            k.box(-s, s, -s * .7, s * .7, 0, s * .95, 'ashlar', tint=(.98, .95, .90), bevel=.05)


def lode(k, lumps, mat, tint):
    """Ore between the rocks, and what has broken off at their feet."""
    for x, y, z, r in lumps:
        chunk(k, x, y, z, r, mat, tint, 1.15, 13)
    for i in range(9):
        a = .5 + i * .7
        chunk(k, 1.72 * cos(a), 1.72 * sin(a), 0, k.rng.uniform(.10, .17), mat, tint, .9, 8)


@site('mine-gold')
def mine_gold(k):
    outcrop(k, ((.25, .35, 1.05, 1.35), (-.95, .15, .82, 1.1), (1.0, -.55, .66, .9), (-.35, -1.0, .60, .8),
                (-.6, 1.05, .70, .9), (1.2, .75, .60, .85)), (.98, .90, .82))
    lode(k, ((.32, -.55, .25, .58), (-.42, -.32, .55, .50), (.15, .25, 1.15, .40), (1.15, .15, .25, .46), (-1.30, -.55, 0, .42),
             (-.30, .75, .75, .40), (.55, 1.25, .1, .46), (.62, -1.25, 0, .36)), 'plain', (1.34, .86, .20))


@site('mine-iron')
def mine_iron(k):
    outcrop(k, ((0, .2, 1.0, 1.45), (-.98, -.35, .80, 1.1), (.98, .1, .82, 1.15), (.25, -1.05, .60, .9),
                (-.65, .95, .74, 1.0), (.9, 1.0, .58, .8)), (.74, .74, .78))
    lode(k, ((-.35, -.70, .20, .56), (.50, -.50, .50, .48), (-.15, .20, 1.25, .42), (1.35, -.45, 0, .46), (-1.40, .35, .1, .48),
             (-.30, 1.35, .1, .48), (.45, .85, .70, .42)), 'ironvein', (.98, .78, .70))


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


LOBES = (0, .05, .50, .60, .52, .44), (.40, -.10, .36, .42, .40, .28), (-.36, -.16, .38, .46, .36, .28)     # x, y, radius, height, foot, share


def bush(k, n, berries, dark=(.80, .88, .52), light=(1.30, 1.42, .80)):
    for a in (0, 2.1, 4.2):
        k.pole([(0, 0, 0), (.30 * cos(a), .30 * sin(a), .5)], .05, .03, 3, 'bark')
    for x, y, r, h, z, share in LOBES:
        with k.at(x, y):
            k.lathe([(r * .7, .02), (r * .88, z), (r * .5, z + h * .8), (0, z + h * .9)], 5, 'leaf', tint=(.55, .62, .36), jit=.1)
            leaves(k, int(n * share), r, h, z, dark, light, .21)
            for i in range(int(berries * share + .5)):
                a, e = i * 2.4 + x * 9, .80 - 1.0 * i / max(berries * share, 1)
                p = at(a, e, math.sqrt(1 - e * e), r * 1.13, h * 1.12, z)
                k.lathe([(0, p[2] - .09), (.085, p[2]), (0, p[2] + .08)], 4, 'plain', p[0], p[1], a, True, (1.05, .13, .20))


@site('berry-bush', 256)
def berry_bush(k):
    bush(k, 150, 20)


@site('berry-bush-bare', 256)
def berry_bush_bare(k):
    bush(k, 84, 0, (.86, .74, .46), (1.2, 1.06, .66))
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
