"""Siege engines, guns and carts. Wheels and hinges stand where `hulls.ENGINES` says."""
from math import cos, pi, sin

from boats import CREAM, PALE
from hulls import DRAWN, ENGINES
from parts import BARREL, LEG, W, WHEEL, lerp, profile
from wheels import coat, pane

import props as yard        # the buildings' horses, tents and goods

OAK, ASH, IRON, BRASS = (1.02, .96, .88), (1.24, 1.15, 1.04), (.36, .37, .40), (.95, .68, .32)


def metres(name):
    long, drawn, _, _ = ENGINES[name]
    return drawn * DRAWN / long if long else 1.45


def wheels(k, name, y, width=.14, spokes=0, tint=(.62, .45, .30), n=12):
    """Wooden wheels with iron tyres at both ends of every axle."""
    m = k.metres
    for x, z, r in ((a * m, b * m, c * m) for a, b, c in ENGINES[name][2]):
        def side():
            with k.moving(WHEEL):
                if spokes:
                    rim(k, x, y, z, r, width, spokes)
                else:
                    k.wheel(x, y, z, r, width, 'planks', OAK, 'planks', ASH, n, both=True)
        k.mirror(side)
        k.pole([(x, -y, z), (x, y, z)], .06, n=5, tint=OAK)


def rim(k, x, y, z, r, width, spokes, tint=OAK):
    a = [i * pi / 6 for i in range(13)]
    ring = lambda f, w: [(x + f * r * cos(t), y + w, z + f * r * sin(t)) for t in a]
    k.skin([ring(1, -width / 2), ring(1, width / 2)], 'armour', IRON, dens=.6, smooth=False)
    k.skin([ring(.80, width / 2), ring(.80, -width / 2)], 'plain', (.5, .36, .24), dens=.5, smooth=False)
    k.skin([ring(1, width / 2), ring(.80, width / 2)], 'beam', tint, smooth=False)
    k.skin([ring(.80, -width / 2), ring(1, -width / 2)], 'beam', tint, dens=.6, smooth=False)
    for i in range(spokes):
        t = i * pi / spokes
        k.beam((x - .86 * r * cos(t), y, z - .86 * r * sin(t)), (x + .86 * r * cos(t), y, z + .86 * r * sin(t)), r * .12, .05, 'beam', ASH, ends=False, dens=.6)
    k.wheel(x, y, z, r * .20, width * 1.5, 'beam', ASH, n=6, both=True)


def frame(k, x0, x1, y, z, h=.2, tint=ASH):
    """Two long beams and their cross-pieces."""
    k.mirror(lambda: k.beam((x0, y, z), (x1, y, z), .17, h, 'beam', tint))
    for x in (x0 + .12, (x0 + x1) / 2, x1 - .12):
        k.beam((x, -y, z), (x, y, z), .15, .14, 'beam', tint)


def shield(k, x, z, w=.55, h=.5):
    """A board in the owner's colour."""
    k.box(x - .04, x + .04, -w / 2, w / 2, z, z + h, 'paintwood', own=1)


def catapult(k, L):
    m = k.metres
    x, z = (c * m for c in ENGINES['catapult'][3])
    wheels(k, 'catapult', .86, .15)
    frame(k, -L / 2, L / 2, .62, .46, .22)
    k.mirror(lambda: k.beam((x + .12, .62, .50), (x + .34, .62, 1.75), .17, tint=ASH))
    k.mirror(lambda: k.beam((x + 1.45, .62, .55), (x + .38, .62, 1.55), .12, tint=OAK))
    k.beam((x + .36, -.75, 1.74), (x + .36, .75, 1.74), .20, tint=ASH)
    k.pole([(x + .24, -.42, 1.72), (x + .24, .42, 1.72)], .12, n=6, mat='hide')
    k.pole([(x, -.72, z), (x, .72, z)], .15, n=7, mat='reed', tint=(1.1, 1, .85))         # the twisted rope
    k.mirror(lambda: k.lathe([(.16, z - .1), (.16, z + .12)], 7, 'plain', x, .72, tint=IRON))
    k.mirror(lambda: k.box(x - .5, x + 1.2, .71, .75, .46, .78, 'paintwood', own=1))
    k.pole([(-L / 2 + .22, -.75, .62), (-L / 2 + .22, .75, .62)], .08, n=6, tint=OAK)
    k.mirror(lambda: k.pole([(-L / 2 + .10, .78, .38), (-L / 2 + .34, .78, .86)], .03, n=4, tint=ASH))
    for a, b in ((1.5, .2), (1.5, -.2), (1.75, 0)):
        k.rock(a, b, .17, .2, z=.56)


def spoon(k, length, lift, bowl=.30, own=1):
    """An arm that lies back from its hinge at the origin."""
    end = (-length, 0, lift)
    k.pole([(.12, 0, -.03), (-length * .5, 0, lift * .5), end], .12, .075, 6, 'beam', (1.4, 1.28, 1.12))
    k.lathe([(.05, lift - .08), (bowl, lift + .10), (bowl * .96, lift + .16), (.06, lift + .0)], 8, 'planks', -length - bowl * .6, 0, tint=PALE)
    with k.moving(BARREL):
        k.rock(-length - bowl * .6, 0, bowl * .7, .2, z=lift + .05)
    k.pole([(-length * .42, 0, lift * .42), (-length * .54, 0, lift * .54)], .135, n=6, mat='cloth', own=own)


def catapult_arm(k, L):
    spoon(k, 1.25, .22)


def mangonel(k, L):
    """Larger than a catapult: a high padded frame and a roof over the men at the winch."""
    m = k.metres
    x, z = (c * m for c in ENGINES['mangonel'][3])
    wheels(k, 'mangonel', .96, .17)
    frame(k, -L / 2, L / 2, .70, .50, .24, OAK)
    k.mirror(lambda: k.beam((x + .2, .70, .50), (x + .28, .70, 2.25), .20, tint=OAK))
    k.mirror(lambda: k.beam((L / 2 - .15, .70, .55), (x + .38, .70, 2.05), .14, tint=ASH))
    k.beam((x + .30, -.86, 2.26), (x + .30, .86, 2.26), .24, tint=OAK)
    k.pole([(x + .14, -.5, 2.22), (x + .14, .5, 2.22)], .15, n=6, mat='hide')
    k.pole([(x, -.80, z), (x, .80, z)], .17, n=7, mat='reed', tint=(1.1, 1, .85))
    front = [(L / 2 - .30, .70), (x + .52, 1.92)]
    k.poly([(front[0][0], -.66, front[0][1]), (front[0][0], .66, front[0][1]), (front[1][0], .66, front[1][1]), (front[1][0], -.66, front[1][1])], 'paintwood', own=1)
    k.poly([(front[0][0] - .03, -.66, front[0][1]), (front[0][0] - .03, .66, front[0][1]), (front[1][0] - .03, .66, front[1][1]), (front[1][0] - .03, -.66, front[1][1])][::-1], 'planks')
    k.pole([(-L / 2 + .25, -.85, .70), (-L / 2 + .25, .85, .70)], .10, n=6, tint=OAK)
    k.mirror(lambda: k.pole([(-L / 2 + .06, .88, .42), (-L / 2 + .44, .88, .98)], .035, n=4, tint=ASH))


def mangonel_arm(k, L):
    spoon(k, 1.55, .30, .36)


def trebuchet(k, L):
    """Two tall trestles; the arm turns between their tops."""
    m = k.metres
    x, z = (c * m for c in ENGINES['trebuchet'][3])
    for a in (-L / 2 + .1, x, L / 2 - .1):
        k.beam((a, -1.05, .12), (a, 1.05, .12), .22, tint=OAK)

    def side():
        k.beam((-L / 2, .80, .20), (L / 2, .80, .20), .22, tint=ASH)
        k.beam((x - 1.5, .80, .25), (x - .05, .42, z), .19, tint=ASH)
        k.beam((x + 1.5, .80, .25), (x + .05, .42, z), .19, tint=ASH)
        k.beam((x, .80, .25), (x, .42, z + .1), .17, tint=OAK)
        for f in (.34, .64):
            k.beam((x - 1.5 * (1 - f), .80 - .38 * f, z * f), (x + 1.5 * (1 - f), .80 - .38 * f, z * f), .12, tint=OAK)
        k.poly([(x + 1.02, .70, z * .34), (x - 1.02, .70, z * .34), (x - .58, .585, z * .62), (x + .58, .585, z * .62)], 'cloth', own=1)
    k.mirror(side)
    k.pole([(x, -.56, z), (x, .56, z)], .09, n=6, mat='plain', tint=IRON)
    k.box(-L / 2 + .3, x + .9, -.22, .22, .20, .30, 'planks', tint=PALE)
    w = -L / 2 + .45
    k.pole([(w, -.85, .62), (w, .85, .62)], .12, n=6, tint=OAK)
    k.pole([(w, -.22, .62), (w, .22, .62)], .17, n=7, mat='reed', tint=(1.1, 1, .85))            # the rope that pulls the arm down

    def ends():
        for t in (.3, 1.35, 2.4):           # spokes to turn it by
            k.beam((w - .42 * cos(t), .98, .62 - .42 * sin(t)), (w + .42 * cos(t), .98, .62 + .42 * sin(t)), .07, tint=ASH)
        k.beam((w - .02, .80, .20), (w - .02, .80, .74), .16, tint=OAK)
        for a in (x - .72, x + .72):        # iron where the beams meet the frame
            k.box(a - .10, a + .10, .68, .92, .08, .34, 'armour', tint=IRON, cap=False)
        k.lathe([(.15, z - .12), (.15, z + .14)], 6, 'armour', x, .42, tint=IRON)
    k.mirror(ends)
    for a, b, up in ((L / 2 - .45, .30, 0), (L / 2 - .50, -.12, 0), (L / 2 - .82, .10, 0), (L / 2 - .60, .08, .30)):
        k.rock(a, b, .19, .2, z=.22 + up)


def trebuchet_arm(k, L):
    """Loaded: the long end is down behind, the weight up in front."""
    a = 35 * pi / 180
    c, s = cos(a), sin(a)
    k.pole([(1.05 * c, 0, 1.05 * s), (0, 0, 0), (-3.9 * c, 0, -3.9 * s)], .17, n=6, mat='beam', tint=(1.4, 1.28, 1.12), radii=[.17, .17, .07])
    x, z = 1.0 * c, 1.0 * s
    k.mirror(lambda: k.beam((x, .20, z + .05), (x, .20, z - .45), .09, tint=OAK))
    k.prism([(x - .42, -.34), (x + .42, -.34), (x + .42, .34), (x - .42, .34)], z - 1.25, z - .40, 'planks', tint=OAK, top='dirt')
    k.mirror(lambda: k.poly([(x + .36, .35, z - 1.1), (x - .36, .35, z - 1.1), (x - .36, .35, z - .6), (x + .36, .35, z - .6)], 'paintwood', own=1))
    e = (-3.9 * c, 0, -3.9 * s)
    k.pole([e, (e[0] + 1.1, 0, e[2] - .30)], .03, n=3, mat='plain', tint=CREAM)
    with k.moving(BARREL):
        k.rock(e[0] + 1.2, 0, .20, .26, z=e[2] - .42)


def drape(k, a, b, y, eave, top):
    """A painted cloth over half of a roof from a to b; its hem is pale."""
    at = lambda x, f, up=.05: (x, y * (1 - f), lerp(eave, top, f) + up)
    cuts = [lerp(a, b, i / 4) for i in range(5)]
    rows = [[at(x, f, .12 + .025 * (i % 2)) for i, x in enumerate(cuts)][::-1] for f in (.97, .66, .33, .12, .02)]
    k.skin(rows[:4], 'canvas', (.92, .90, .88), 1)
    k.skin(rows[3:], 'canvas', CREAM)


def shed(k, name, L, roof, top, eave, y, head, own_ends=True):
    """A ram under its roof."""
    wheels(k, name, y + .06, .14)
    x0, x1 = -L / 2, L / 2 - .75
    k.mirror(lambda: k.beam((x0 + .05, y - .12, .36), (x1, y - .12, .36), .17, .2, tint=OAK))
    k.mirror(lambda: [k.beam((x, y - .12, .36), (x, y - .16, eave), .12, tint=ASH) for x in (x0 + .15, (x0 + x1) / 2, x1 - .12)])
    mat, tint = roof
    k.slope((x0, -y - .08, eave - .16), (x1, -y - .08, eave - .16), (x1, 0, top), (x0, 0, top), mat, 3, sag=.02, seg=2, tint=tint)
    k.slope((x1, y + .08, eave - .16), (x0, y + .08, eave - .16), (x0, 0, top), (x1, 0, top), mat, 3, sag=.02, seg=2, tint=tint)
    k.beam((x0 - .0, 0, top + .05), (x1 + .02, 0, top + .05), .12, tint=OAK)
    a, b = lerp(x0, x1, .30), lerp(x0, x1, .72)
    k.mirror(lambda: drape(k, a, b, y + .08, eave - .16, top))
    with k.moving(BARREL):
        k.pole([(x0 + .2, 0, .82), (L / 2 - .32, 0, .82)], .17, n=7, mat='bark', tint=(1.2, 1.0, .8))
        head()
    for x in (x0 + .8, x1 - .6):
        k.pole([(x, .0, .9), (x, .0, top - .1)], .03, n=3, mat='plain', tint=CREAM)


def battering_ram(k, L):
    """Hides for a roof, a ram's head of bronze."""
    def head():
        k.tube([(L / 2 - .42, 0, .82), (L / 2 - .12, 0, .82), (L / 2, 0, .78)], (.22, .20, .08), 7, tint=BRASS)
        k.mirror(lambda: k.pole([(L / 2 - .30, .16, .92), (L / 2 - .40, .30, .96), (L / 2 - .22, .33, .80), (L / 2 - .12, .27, .82)], .06, .025, 5, 'plain', BRASS))
    shed(k, 'battering_ram', L, ('hide', (1.15, 1, .85)), 1.78, 1.22, .78, head)


def siege_ram(k, L):
    """Longer, three axles, iron plates on a steep roof and a pointed head."""
    def head():
        k.tube([(L / 2 - .55, 0, .82), (L / 2 - .30, 0, .82), (L / 2, 0, .82)], (.23, .23, .02), 6, tint=(.43, .40, .37), smooth=False)
    shed(k, 'siege_ram', L, ('iron', (1.34, 1.18, .98)), 2.1, 1.22, .84, head)


def carriage(k, name, L, y, z, tail, tint, spokes=5, width=.12):
    wheels(k, name, y, width, spokes)
    x = ENGINES[name][2][0][0] * k.metres
    k.mirror(lambda: profile(k, [(x - .75, z - .20), (x + .35, z - .20), (x + .42, z + .10), (x - .2, z + .14), (x - .75, z - .02)], .06, 'planks', tint, y=.24))
    k.beam((x - .5, 0, z - .12), (tail, 0, .12), .26, .20, 'beam', tint)
    at = lambda f: (lerp(x - .5, tail, f), 0, lerp(z - .12, .12, f))
    for f, g in ((.16, .46), (.66, .80)):
        k.beam(at(f), at(g), .29, .23, 'paintwood', own=1)
    k.mirror(lambda: k.pole([(tail + .08, .10, .2), (tail + .08, .34, .22)], .03, n=4, mat='plain', tint=IRON))
    return x


def cannon(k, x0, x1, z, r, tint, up=.12, rings=(.0, .35, .62), mouth=1.25, own=None):
    """A barrel from its button to its mouth, with rings."""
    with k.moving(BARREL):
        h = lambda x: z + up * (x - x0) / (x1 - x0)
        k.pole([(x, 0, h(x)) for x in (x0, x0 + .12, lerp(x0, x1, .5), x1 - .14, x1)], r, n=9, mat='armour', tint=tint, radii=[r * .25, r * 1.1, r * .9, r * .72, r * .72 * mouth])
        k.poly([(x1 + .002, .55 * r * cos(a * pi / 3), h(x1) + .55 * r * sin(a * pi / 3)) for a in range(6)], 'dark')
        k.poly([(x1 + .001, .72 * mouth * r * cos(a * pi / 4), h(x1) + .72 * mouth * r * sin(a * pi / 4)) for a in range(8)], 'plain', tint)
        for f in rings:
            x = lerp(x0 + .12, x1 - .1, f)
            o = int(f == own)
            k.pole([(x - .05, 0, h(x - .05)), (x + .05, 0, h(x + .05))], r * lerp(1.2, .86, f), n=9, mat='armour', tint=W if o else tuple(1.1 * c for c in tint), own=o)
            k.pole([(x - .06, 0, h(x)), (x - .05, 0, h(x))], r, n=9, mat='armour', tint=tint, radii=[r * .6, r * lerp(1.2, .86, f)])


def culverin(k, L):
    """Long and thin, of bronze."""
    x = carriage(k, 'culverin', L, .62, .72, -L / 2, (1.2, 1.0, .85))
    k.mirror(lambda: k.poly([(x + .36, .302, .56), (x - .62, .302, .56), (x - .62, .302, .68), (x + .36, .302, .80)], 'plain', own=1))
    cannon(k, x - .95, L / 2, .82, .17, BRASS, .14, (.0, .2, .45, .75), own=.45)


def bombard(k, L):
    """A huge iron pot on a bed of timber."""
    for y in (-.55, 0, .55):
        k.beam((-L / 2, y, .14), (L / 2 - .5, y, .14), .3, .26, tint=OAK)
    for x in (-1.7, -.6, .5, 1.3):
        k.beam((x, -.85, .34), (x, .85, .34), .22, .18, tint=ASH)
    k.mirror(lambda: k.prism([(-1.75, .44), (1.2, .44), (1.2, .64), (-1.75, .64)], .40, .78, 'planks', tint=OAK, top='paintwood', ttint=W, town=1))
    k.box(-L / 2 + .02, -L / 2 + .30, -.62, .62, .25, 1.15, 'planks', tint=OAK)
    with k.moving(BARREL):
        P = [(-1.72, .24), (-1.66, .30), (-.55, .30), (-.50, .46), (L / 2 - .14, .50), (L / 2 - .12, .56), (L / 2, .56)]
        k.pole([(x, 0, .86 + (x + 1.7) * .05) for x, _ in P], .4, n=11, mat='armour', tint=IRON, radii=[r for _, r in P])
        k.poly([(L / 2 + .002, .56 * cos(a * pi / 6), .86 + (L / 2 + 1.7) * .05 + .56 * sin(a * pi / 6)) for a in range(12)], 'armour', tuple(1.25 * c for c in IRON))
        k.poly([(L / 2 + .006, .40 * cos(a * pi / 6), .86 + (L / 2 + 1.7) * .05 + .40 * sin(a * pi / 6)) for a in range(12)], 'dark')
        for x in (-.2, .45, 1.1):
            z = .86 + (x + 1.7) * .05
            k.pole([(x - .06, 0, z), (x - .05, 0, z), (x + .05, 0, z), (x + .06, 0, z)], .5, n=11, mat='armour', tint=W if x == .45 else (.45, .46, .49), own=int(x == .45), radii=[.44, .53, .53, .44])
    for i in range(2):
        k.rock(-1.2 + i * .42, .95, .2, .28, z=.05)


def field_gun(k, L):
    """Large wheels and a short bronze barrel."""
    x = carriage(k, 'field_gun', L, .68, .84, -L / 2, (.62, .75, .55), 6)
    k.mirror(lambda: k.poly([(x + .38, .302, .68), (x - .68, .302, .68), (x - .68, .302, .80), (x + .38, .302, .92)], 'plain', own=1))
    cannon(k, x - .80, L / 2, .98, .17, (.90, .70, .40), .10, (.0, .3, .62), 1.35, own=.3)


def howitzer(k, L):
    """Iron wheels, a shield and a short barrel that looks up."""
    w = coat(k, (.45, .50, .42), ((.32, .36, .30), .24, .4))
    wheels(k, 'howitzer', .78, .15, 6)
    x, z, _ = (c * k.metres for c in ENGINES['howitzer'][2][0])
    k.mirror(lambda: k.beam((x - .15, .30, z), (-L / 2, .22, .12), .14, .22, 'armour', w))
    at = lambda f: (lerp(x - .15, -L / 2, f), lerp(.30, .22, f), lerp(z, .12, f))
    k.mirror(lambda: [k.beam(at(f), at(g), .17, .25, 'armour', own=1) for f, g in ((.22, .44), (.72, .88))])
    k.box(-L / 2, -L / 2 + .16, -.34, .34, 0, .26, 'armour', tint=w)
    k.box(-1.15, -.80, -.20, .20, .50, .68, 'paintwood', bevel=.02, own=1)          # a chest on the trail
    k.mirror(lambda: k.box(x - .38, x + .30, .20, .30, z - .08, z + .42, 'armour', tint=w))
    for a, way in ((x + .40, 1), (x + .38, -1)):
        k.mirror(lambda: k.poly([(a, .16, z - .2), (a, .66, z - .2), (a - .10, .66, z + .62), (a - .12, .16, z + .72)][::way], 'armour', own=1))
    k.mirror(lambda: k.lathe([(.09, z + .02), (.12, z + .06), (.09, z + .10)], 7, 'armour', x - .28, .40, tint=BRASS))
    up = .0726 / .0955                      # it kicks along its barrel
    x0, x1 = x - .42, L / 2 - .10
    cannon(k, x0, x1, z + .18, .16, IRON, up * (x1 - x0), (.0, .4), 1.2)


def draught(k, tint):
    """A horse in harness: a padded collar and a cloth in the owner's colour."""
    yard.horse(k, tint, blanket=False)
    k.pole([(0, -.53, 1.17), (0, -.60, 1.25)], .30, n=8, mat='canvas', tint=(.62, .44, .28))
    with k.at(0, 0, 1.10, 0, 1, 90):
        k.lathe([(.292, -.20), (.295, .34)], 8, 'canvas', tint=(.88, .88, .88), own=1, squash=1.12, a0=-25, a1=205)


def beasts(k, at, n, name, tint, hip=.62, y=.42, scale=.78):
    """Draught horses before a cart; their legs are marked."""
    for i in range(n):
        first = len(k.faces)
        k.put(draught, at, (i - (n - 1) / 2) * y * 2, 0, rot=90, scale=scale, tint=tint[i % len(tint)])
        for j in range(first, len(k.faces)):
            if max(p[2] for p in k.faces[j][0]) < hip * k.metres + .25 and min(p[2] for p in k.faces[j][0]) < hip * k.metres - .1:
                k.part_of[j] = LEG


def chariot(k, L):
    """Two horses, a driver and a spearman behind a painted front."""
    from boats import sailor
    m = k.metres
    x = ENGINES['chariot'][2][0][0] * m
    wheels(k, 'chariot', .82, .10, 4)
    k.box(x - .42, x + .55, -.62, .62, .66, .76, 'planks', tint=PALE)

    def wall():
        k.poly([(x + .50, .64, .74), (x - .40, .64, .74), (x - .40, .64, 1.05), (x + .55, .64, 1.50)], 'paintwood', own=1)
        k.poly([(x + .50, .60, .74), (x - .40, .60, .74), (x - .40, .60, 1.05), (x + .55, .60, 1.50)][::-1], 'planks', dens=.7)
    k.mirror(wall)
    k.poly([(x + .56, -.64, .70), (x + .56, .64, .70), (x + .60, .64, 1.50), (x + .60, -.64, 1.50)], 'paintwood', own=1)
    k.poly([(x + .52, -.64, .70), (x + .52, .64, .70), (x + .56, .64, 1.50), (x + .56, -.64, 1.50)][::-1], 'planks', dens=.7)
    k.pole([(x + .5, 0, .68), (x + 1.6, 0, .95), (1.45, 0, 1.22)], .05, n=5, tint=ASH)
    k.beam((1.40, -.75, 1.26), (1.40, .75, 1.26), .09, tint=ASH)
    sailor(k, x + .12, .28, .76, 1.55, (.85, .78, .6), arm=((.5, 0, .62), (.2, 0, .60)))
    sailor(k, x - .02, -.30, .76, 1.6, own=1, arm=((.55, -.1, 1.05), (-.55, -.1, .62)))
    beasts(k, .36 * m, 2, 'chariot', ((.55, .36, .22), (.36, .25, .18)), scale=1.05)


def trade_cart(k, L):
    """A horse before a high-wheeled cart of bales and jars."""
    from boats import sailor
    m = k.metres
    x = ENGINES['trade_cart'][2][0][0] * m
    wheels(k, 'trade_cart', .86, .12, 5)
    k.box(x - 1.15, x + 1.1, -.66, .66, .92, 1.04, 'planks', tint=PALE)
    k.mirror(lambda: k.box(x - 1.15, x + 1.1, .60, .68, 1.02, 1.36, 'planks', tint=OAK))
    k.prism([(x - 1.0, -.56), (x + .35, -.56), (x + .35, .56), (x - 1.0, .56)], 1.0, 1.82, 'cloth', batter=.16, bevel=.10, tint=W, own=1)
    for a, b in ((.62, .32), (.62, -.3)):
        k.jar(x + a, b, 1.02, .17, .5)
    k.sack(x + .88, 0, 1.04, .2)
    k.mirror(lambda: k.pole([(x + 1.0, .42, .98), (1.9, .36, 1.02)], .045, n=4, tint=ASH))
    sailor(k, x + 1.0, 0, 1.06, 1.45, (.75, .5, .35), hat=(1.1, 1, .8), seated=True)
    beasts(k, .82 * m, 1, 'trade_cart', ((.50, .33, .2),), scale=1.12)


def trade_truck(k, L):
    """A lorry with a painted cover."""
    w, m = coat(k, (.34, .46, .45)), k.metres
    for x, z, r in ((a * m, b * m, c * m) for a, b, c in ENGINES['trade_truck'][2]):
        def side():
            with k.moving(WHEEL):
                k.wheel(x, .70, z, r, .24, 'rubber', W, 'armour', (.75, .70, .55), n=12, both=True)
        k.mirror(side)
    k.box(-L / 2, L / 2 - .1, -.55, .55, .38, .56, 'armour', tint=(.28, .28, .27))
    nose = L / 2 - .14
    profile(k, [(1.20, .50), (nose, .50), (nose + .02, .98), (nose - .14, 1.08), (1.20, 1.16)], .40, 'armour', w)
    k.mirror(lambda: k.poly([(1.25, .405, .88), (nose - .10, .405, .82), (nose - .10, .405, .94), (1.25, .405, 1.02)][::-1], 'sheeting', (.40, .42, .38)))        # its slots
    k.box(nose, nose + .05, -.34, .34, .52, 1.0, 'armour', bevel=.02, tint=(.62, .62, .56))
    k.poly([(nose + .052, -.27, .57), (nose + .052, .27, .57), (nose + .052, .27, .94), (nose + .052, -.27, .94)], 'sheeting', (.30, .30, .28))
    k.box(L / 2 - .07, L / 2, -.72, .72, .42, .54, 'armour', tint=(.34, .33, .31))
    profile(k, [(.50, .5), (1.30, .5), (1.30, 1.12), (1.18, 1.62), (.50, 1.62)], .62, 'armour', w)
    k.box(.46, 1.28, -.66, .66, 1.60, 1.66, 'armour', tint=w)

    def front():
        x, z, r = (c * m for c in ENGINES['trade_truck'][2][0])
        arch = [(x + .46, .52), (x + .40, z + r * .85), (x + .14, z + r + .09), (x - .16, z + r + .09), (x - .42, z + r * .70), (x - .66, .50), (.50, .50)]
        k.skin([[(a, .40, b) for a, b in arch], [(a, .82, b - .02) for a, b in arch]], 'armour', own=1)          # the wing and its step
        k.tube([(x + .34, .58, z + r + .08), (x + .50, .58, z + r + .08)], (.06, .10), 6, tint=(.32, .32, .29), ends=False)
        k.poly([(x + .502, .58 + .10 * cos(a), z + r + .08 + .10 * sin(a)) for a in (0, 1.05, 2.09, 3.14, 4.19, 5.24)], 'lamp', (.95, .92, .80))
        pane(k, (1.12, .627, 1.14), (.66, .627, 1.14), (.66, .627, 1.52), (1.04, .627, 1.52))
        k.poly([(1.22, .627, .62), (.62, .627, .62), (.62, .627, 1.08), (1.22, .627, 1.08)], 'armour', own=1)
        k.pole([(1.26, .62, 1.16), (1.30, .82, 1.30)], .02, n=3, mat='plain', tint=(.3, .3, .3))
        k.box(1.27, 1.31, .76, .88, 1.26, 1.46, 'armour', tint=(.34, .35, .34))
        k.box(-.55, -.10, .60, .74, .30, .52, 'armour', tint=tuple(.8 * q for q in w), bevel=.03)        # the tank
    k.mirror(front)
    k.mirror(lambda: pane(k, (1.297, .04, 1.16), (1.297, .54, 1.16), (1.204, .54, 1.54), (1.204, .04, 1.54)))
    k.prism([(.72, -.46), (1.18, -.46), (1.18, .46), (.72, .46)], 1.60, 1.80, 'canvas', batter=.05, bevel=.05, tint=(.72, .56, .36))        # luggage on the cab
    k.box(-L / 2, .45, -.74, .74, .56, .92, 'planks', tint=OAK)
    k.mirror(lambda: [k.box(x - .04, x + .04, .73, .77, .54, .96, 'armour', tint=(.34, .33, .31)) for x in (-1.9, -1.25, -.6, .05)])
    roof = lambda x: [(x, y, z) for y, z in ((.73, .90), (.72, 1.52), (.50, 1.86), (0, 1.98), (-.50, 1.86), (-.72, 1.52), (-.73, .90))]
    cuts = [lerp(-L / 2 + .03, .42, i / 5) for i in range(6)]
    for i, (a, b) in enumerate(zip(cuts, cuts[1:])):            # cloth over five hoops
        k.skin([roof(b), [(x, y, z - .05 * (z > 1)) for x, y, z in roof((a + b) / 2)], roof(a)], 'canvas', W if i % 2 == 0 else CREAM, int(i % 2 == 0))
    for x, way in ((cuts[0], -1), (cuts[-1], 1)):
        k.poly(roof(x)[::way], 'canvas', tuple(.8 * c for c in CREAM))


BODIES = {f.__name__: f for f in (catapult, mangonel, trebuchet, siege_ram, culverin, bombard, field_gun, howitzer, battering_ram, chariot, trade_cart, trade_truck)}
ARMS = dict(catapult=catapult_arm, mangonel=mangonel_arm, trebuchet=trebuchet_arm)
