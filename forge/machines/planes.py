"""Planes."""
from boats import gun
from wheels import *  # noqa: F403


def wing(k, root, tip, thick=.10, mat='fuselage', tint=W, own_tip=0, tip_own=1, under=None, blunt=0):
    """A wing to both sides. root and tip: (x of the leading edge, x of the trailing edge, y, z). blunt: the share of its tip that is rounded off."""
    under = under or tuple(.85 * c for c in tint)

    def at(f):
        a0, a1, y, z = (lerp(a, b, f) for a, b in zip(root, tip))
        less = .30 * (a0 - a1) * max(0, (f - 1 + blunt) / blunt) ** 2 if blunt else 0
        return a0 - less, a1 + less, y, z

    def ring(a0, a1, y, z, f):
        t = thick * (1 - .7 * f)
        return [(lerp(a0, a1, back), y, z + t * up) for back, up in ((0, 0), (.08, .62), (.3, 1), (.68, .50), (1, 0))]

    def build():
        cuts = sorted({0, (1 - own_tip) / 2, 1 - own_tip, 1 - blunt, 1 - blunt / 2, 1})
        for f, g in zip(cuts, cuts[1:]):
            (a0, a1, y0, z0), (b0, b1, y1, z1) = at(f), at(g)
            own = tip_own if own_tip and f > .999 - own_tip else 0
            k.skin([ring(*at(f), f), ring(*at(g), g)], mat, W if own else tint, own)
            k.poly([(a0, y0, z0), (b0, y1, z1), (b1, y1, z1), (a1, y0, z0)], mat, under if not own else W, own, .6)
        k.poly(ring(*at(1), 1)[::-1], mat, tint, own_tip > 0)
    k.mirror(build)


def fin(k, x0, x1, x2, x3, z0, z1, y=0, lean=0, thick=.05, tint=W, own=1, mat='fuselage'):
    """A tail fin: leading edge x0 to x1, trailing x3 to x2 (foot x0..x3, top x1..x2)."""
    for s in (1, -1):
        P = [(x3, y + s * thick / 2, z0), (x0, y + s * thick / 2, z0), (x1, y + lean + s * .01, z1), (x2, y + lean + s * .01, z1)]
        k.poly(P if s < 0 else P[::-1], mat, W if own else tint, own)
    k.poly([(x0, y + thick / 2, z0), (x0, y - thick / 2, z0), (x1, y + lean - .01, z1), (x1, y + lean + .01, z1)], mat, tint, own)


def badge(k, root, tip, thick, f, r, at=.62):
    """The owner's disc with a pale ring on both wings; f: how far out, at: how far back."""
    a0, a1, y, z = (lerp(a, b, f) for a, b in zip(root, tip))
    t = thick * (1 - .7 * f)

    def spot(x, dy, up):            # behind its ridge the wing is flat
        back = (a0 - x) / (a0 - a1)
        return x, y + dy, z + (tip[3] - root[3]) * dy / (tip[2] - root[2]) + t * min(1, (1 - back) / .7) + up

    def side():
        for size, up, tint, own in ((1, .012, (1.05, 1.0, .88), 0), (.74, .018, W, 1)):
            k.poly([spot(lerp(a0, a1, at) + r * size * cos(q * pi / 5), r * size * sin(q * pi / 5), up) for q in range(10)], 'armour', tint, own)
    k.mirror(side)


def flaps(k, root, tip, thick, f, g, tint, depth=.24):
    """A moving part of the trailing edge on both wings, told from it by a dark gap and worn paint."""
    def spot(f, back, up):
        a0, a1, y, z = (lerp(a, b, f) for a, b in zip(root, tip))
        return lerp(a0, a1, back), y, z + thick * (1 - .7 * f) * (1 - back) / .7 + up

    def side():
        gap = .05 * depth
        for a, b, c, d, up, colour in ((f, g, 1 - depth - gap, 1 - depth + gap, .009, (.15, .15, .14)), (f + .008, g - .008, 1 - depth + gap, .985, .007, tuple(.86 * q for q in tint))):
            k.poly([spot(a, d, up), spot(a, c, up), spot(b, c, up), spot(b, d, up)], 'fuselage', colour)
        for e in (lerp(f, g, .2), lerp(f, g, .8)):         # hinges
            x, y, z = spot(e, 1 - depth, .012)
            k.beam((x - .05, y, z), (x + .06, y, z), .022, .018, 'armour', (.30, .31, .30), ends=False)
    k.mirror(side)


def propeller(k, x, y, z, r, blades=3, part=BARREL):
    """Blades that turn about their axle, and the nose in their middle."""
    with k.moving(part):
        k.tube([(x - .02, y, z), (x + .08, y, z), (x + .16, y, z)], (r * .19, r * .14, .015), 8, 'armour', W, 1, ends=False)
        for i in range(blades):
            a = i * 2 * pi / blades + pi / 2
            p, q = (cos(a), sin(a)), (-sin(a), cos(a))
            w = .055 + r * .04
            at = lambda f, s, d=.05: (x + d, y + r * f * p[0] + s * w * q[0], z + r * f * p[1] + s * w * q[1])
            for f, g, tint in ((.1, .84, (.25, .24, .22)), (.84, 1, (1.0, .85, .45))):       # pale tips
                P = [at(f, -.6), at(g, -.55), at(g, .55), at(f, .6)]
                k.poly(P, 'plain', tint)
                k.poly([(c[0] - .01, *c[1:]) for c in P[::-1]], 'plain', tint, dens=.5)


def cabin(k, x0, x1, z, r=.15, tint=(.85, 1.15, 1.25), flat=.85, y=0, bars=2):
    """Glass with frames over it."""
    n = x1 - x0
    P = [(x0, y, z), (x0 + n * .35, y, z + r * .5), (x0 + n * .65, y, z + r * .45), (x1, y, z - r * .2)]
    R = (.03, r, r * .95, .04)
    k.tube(P, R, 8, 'glass', tint, squash=flat)
    for f in (.36, .62)[:bars]:
        x = x0 + n * f
        k.pole([(x, y + r * 1.04 * cos(a), z + r * .48 + r * 1.04 * flat * sin(a)) for a in (0, pi / 4, pi / 2, 3 * pi / 4, pi)], .016, n=3, mat='plain', tint=(.30, .32, .30))


def fighter(k, L, H, B):
    """One engine, round wings."""
    m = hulls.metres('fighter')
    z, w = .2284 * m, coat(k, (.44, .50, .32), ((.36, .28, .19), .26, .1))
    k.tube([(-L / 2, 0, z + .12), (-L * .3, 0, z + .07), (-.1, 0, z + .03), (L * .22, 0, z)], (.05, .17, .31, .335), 10, 'fuselage', w, squash=1.12, ends=False)
    k.tube([(L * .22, 0, z), (L * .30, 0, z), (L / 2 - .18, 0, z)], (.345, .335, .25), 10, 'fuselage', own=1, squash=1.12)
    k.tube([(-L * .335, 0, z + .085), (-L * .285, 0, z + .068)], (.155, .19), 10, 'fuselage', own=1, squash=1.14, ends=False)
    root, tip = (.62, -.38, .2, z - .14), (.32, -.12, B / 2, z + .02)
    wing(k, root, tip, .11, tint=w, own_tip=.16, under=(.62, .72, .78), blunt=.16)
    badge(k, root, tip, .11, .56, .15)
    wing(k, (-L / 2 + .42, -L / 2 + .05, .03, z + .12), (-L / 2 + .30, -L / 2 + .08, .78, z + .12), .05, tint=w, blunt=.2)
    flaps(k, root, tip, .11, .16, .50, w)
    flaps(k, root, tip, .11, .54, .82, w)
    fin(k, -L / 2 + .55, -L / 2 + .20, -L / 2, -L / 2 + .02, z + .12, H)
    k.pole([(-.62, 0, z + .34), (-.66, 0, z + .52)], .014, n=3, mat='plain', tint=(.3, .3, .3))
    k.pole([(-.66, 0, z + .51), (-L / 2 + .22, 0, H - .03)], .006, n=3, mat='plain', tint=(.2, .2, .2))         # the aerial
    k.tube([(-.02, z - .36), (.16, z - .42), (.42, z - .38)], (.06, .13, .10), 8, 'armour', tuple(.85 * c for c in w), squash=.7)     # the cooler
    cabin(k, -.46, .44, z + .27, .17, flat=.9)
    propeller(k, L / 2 - .18, 0, z, min(.62, z - .01), 3)

    def side():
        for i in range(4):
            k.beam((L * .22 - .02 - i * .10, .31, z + .13), (L * .22 - .10 - i * .10, .35, z + .11), .05, .05, 'armour', (.36, .28, .22))     # its exhausts
        k.soot.append((L * .02, .32, z + .10, .5))
        k.wheel(.35, .55, .11, .11, .07, 'rubber', W, 'armour', (.5, .5, .46), n=8)
        k.pole([(.35, .52, .1), (.30, .5, z - .1)], .03, n=4, mat='armour', tint=STEEL)
        k.pole([(.35, .78, z - .08), (.62, .78, z - .08)], .028, n=5, mat='plain', tint=(.25, .25, .25))
        k.pole([(.33, .90, z - .07), (.58, .90, z - .07)], .028, n=5, mat='plain', tint=(.25, .25, .25))
    k.mirror(side)


def bomber(k, L, H, B):
    """Four engines on a long straight wing."""
    m, w = k.metres, coat(k, (.46, .48, .31), ((.32, .27, .19), .32, .2))
    z = .1021 * m + .12
    k.tube([(-L / 2, z + .20), (-L * .30, z + .10), (-.3, z + .03), (L * .34, z)], (.06, .18, .28, .28), 10, 'fuselage', w, ends=False)
    k.tube([(L * .34, z), (L * .45, z - .02), (L / 2, z - .04)], (.28, .22, .05), 10, 'glass', (.85, 1.15, 1.25), ends=False)
    for f in (.36, .41, .455):
        k.tube([(L * f - .015, z - .01), (L * f + .015, z - .01)], (.285 - (f - .34) * .5,) * 2, 10, 'armour', w, ends=False)
    k.tube([(-L * .31, z + .105), (-L * .25, z + .085)], (.18, .215), 10, 'fuselage', own=1, ends=False)
    root, tip = (.78, -.30, .15, z - .06), (.42, -.02, B / 2, z + .05)
    wing(k, root, tip, .13, tint=w, own_tip=.14, under=(.40, .44, .46), blunt=.1)
    badge(k, root, tip, .13, .70, .19, .58)
    flaps(k, root, tip, .13, .10, .50, w)
    flaps(k, root, tip, .13, .54, .84, w)
    wing(k, (-L / 2 + .62, -L / 2 + .12, .03, z + .16), (-L / 2 + .45, -L / 2 + .14, 1.05, z + .18), .06, tint=w, own_tip=.3)
    fin(k, -L / 2 + .85, -L / 2 + .38, -L / 2 + .02, -L / 2 + .04, z + .15, H, thick=.07)
    cabin(k, .85, 1.55, z + .24, .14)
    k.lathe([(.05, 0), (.13, .06), (.15, z - .1)], 8, 'glass', -.45, 0, tint=(.85, 1.15, 1.25))       # the gunner below
    k.tube([(-.58, z + .29), (-.4, z + .35), (-.22, z + .29)], (.03, .13, .03), 8, 'glass', (.85, 1.15, 1.25))
    k.mirror(lambda: gun(k, -.46, .05, z + .38, .34, .018, turn=180, up=20, n=4))
    k.mirror(lambda: gun(k, -L / 2 + .24, .03, z + .21, .22, .016, turn=180, n=4))
    for _, y, s, _ in hulls.SPIN['bomber'][2]:
        if s > 0:
            def engine(s=s):
                at, x = s * m, 1.02 - .10 * (s > .3)
                k.tube([(.05, at, y * m + .04), (.35, at, y * m + .02), (x - .16, at, y * m)], (.05, .14, .145), 8, 'fuselage', w, ends=False)
                k.tube([(x - .16, at, y * m), (x, at, y * m)], (.155, .13), 8, 'fuselage', own=1)
                propeller(k, x, at, y * m, .295, 3)
                k.soot.append((.25, at, y * m + .12, .55))
            k.mirror(engine)


def nozzle(k, x, y, z, r, squash=1.0, light='fire', tint=(.36, .36, .37)):
    """The hot end of a jet, which looks back from x."""
    k.tube([(x, y, z), (x + .10, y, z), (x + .22, y, z)], (r * .78, r, r * 1.08), 9, 'armour', tint, squash=squash, ends=False)
    k.poly([(x + .03, y + r * .76 * cos(a * pi / 4), z + r * .76 * squash * sin(a * pi / 4)) for a in range(8)][::-1], light)


def jet_fighter(k, L, H, B):
    """Swept wings, two fins, two nozzles."""
    w, z = coat(k, (.66, .71, .74), ((.42, .48, .53), .34, .2)), .36
    k.tube([(-L / 2 + .12, z), (-L * .2, z + .02), (L * .1, z + .03), (L * .33, z)], (.20, .25, .25, .155), 10, 'fuselage', w, squash=.82, ends=False)
    k.tube([(L * .33, z), (L / 2 - .12, z - .04), (L / 2, z - .06)], (.155, .05, .012), 10, 'fuselage', (.34, .36, .38), squash=.82, ends=False)
    k.tube([(L * .25, z + .01), (L * .285, z + .008)], (.206, .186), 10, 'fuselage', own=1, squash=.84, ends=False)

    def side():
        y = .22
        profile(k, [(-L / 2 + .10, z - .15), (L * .12, z - .17), (L * .16, z + .12), (-L / 2 + .10, z + .13)], .15, 'fuselage', w, y=y)
        k.poly([(L * .121, y - .13, z - .16), (L * .121, y + .13, z - .16), (L * .158, y + .13, z + .11), (L * .158, y - .13, z + .11)], 'dark')
        nozzle(k, -L / 2, y, z - .01, .125)
        k.soot.append((-L / 2 + .2, y, z, .5))
        fin(k, -1.05, -1.75, -2.12, -1.95, z + .08, H, y=.32, lean=.16)
        k.tube([(-1.0, B / 2 - .02, z), (-.25, B / 2 - .02, z)], (.025, .01), 5, tint=(.9, .9, .9))
        for x, at in ((-.45, .82), (-.75, 1.12)):           # missiles below the wing
            k.tube([(x - .30, at, z - .11), (x + .45, at, z - .11), (x + .62, at, z - .11)], (.045, .045, .01), 6, 'fuselage', (.95, .94, .88))
            k.box(x - .25, x + .25, at - .012, at + .012, z - .09, z, 'armour', tint=(.45, .48, .5), cap=False)
        k.poly([(-.62, .28, z + .132), (-.62, .08, z + .215), (-1.25, .08, z + .205), (-1.25, .28, z + .132)][::-1], 'fuselage', (.50, .55, .58))
        k.pole([(.1, .2, .0), (.1, .2, z - .1)], .03, n=4, mat='plain', tint=STEEL)
    k.mirror(side)
    root, tip = (.62, -1.18, .25, z), (-.62, -1.15, B / 2, z)
    wing(k, root, tip, .06, tint=w, own_tip=.22)
    badge(k, root, tip, .06, .42, .20)
    flaps(k, root, tip, .06, .10, .44, w, .18)
    flaps(k, root, tip, .06, .50, .76, w, .18)
    k.pole([(L / 2 - .02, 0, z - .06), (L / 2 - .30, 0, z - .05)], .012, n=3, mat='plain', tint=(.2, .2, .2))
    k.box(-.95, -.35, -.07, .07, z + .20, z + .27, 'fuselage', tint=(.50, .55, .58), bevel=.03)          # its back
    k.mirror(lambda: [k.lathe([(.032, z + .235), (.038, z + .262), (0, z + .275)], 8, 'lamp' if x > 0 else 'fire', x, .10) for x in (.42, -1.30)])
    wing(k, (-1.35, -2.05, .30, z), (-1.85, -2.25, 1.05, z), .04, tint=w, own_tip=.35)
    cabin(k, .62, 1.55, z + .19, .15, (1.1, 1.1, .85), bars=1)


def stealth_bomber(k, L, H, B):
    """Nothing but a wing, with a saw for its rear edge."""
    w, z = coat(k, (.33, .35, .40), ((.22, .24, .28), .34, .2)), .05
    x = L / 2
    edge = [(x, 0), (-.62, B / 2), (-x + .40, B / 2 - .30), (-x + .95, 1.75), (-x, .85), (-x + .55, .0)]

    def side():
        top, n = [(a, b, z) for a, b in edge], H * .88
        ridge = [(.80, 0, n), (.05, .72, n * .72), (-.45, .72, n * .70), (-.62, 0, n * .9)]
        for P in ([top[0], top[1], ridge[1], ridge[0]], [ridge[1], top[1], top[2], top[3]], [ridge[1], top[3], ridge[2]],
                  [ridge[2], top[3], top[4]], [ridge[3], ridge[2], top[4], top[5]], ridge):
            for i in range(1, len(P) - 1):
                k.poly([P[0], P[i], P[i + 1]], 'fuselage', w)
        for a, b in zip(edge, edge[1:]):
            k.poly([(*a, 0), (*b, 0), (*b, z), (*a, z)], 'fuselage', (.23, .25, .28))
        for P in (edge[:4], [edge[0], *edge[3:]]):          # a polygon must not turn inwards
            k.poly([(a, b, 0) for a, b in P][::-1], 'fuselage', (.2, .21, .24))
        at = lambda u, v: tuple(p + u * (q - p) + v * (r - p) + .006 * (i == 2) for i, (p, q, r) in enumerate(zip(top[0], top[1], ridge[1])))
        for field in ([(.64, .02), (.96, .02), (.90, .09), (.54, .42)], [(.24, .03), (.44, .03), (.38, .26), (.20, .26)]):         # along the leading edge
            k.poly([at(*c) for c in field], 'fuselage', own=1)
        k.poly([(-.1, .36, H * .93), (-.1, .58, H * .88), (-.5, .58, H * .84), (-.5, .36, H * .92)], 'dark')
        k.box(.02, .10, .34, .60, H * .78, H * .97, 'fuselage', tint=(.27, .29, .33))
        k.poly([(-.72, .40, H * .80), (-.72, .54, H * .78), (-1.02, .54, H * .62), (-1.02, .40, H * .64)], 'fire', (.8, .7, .6))
        k.soot.append((-.9, .47, H * .7, .45))
    k.mirror(side)
    def engine():       # a smooth hump over each engine, with teeth before its mouth and a wide slot behind
        k.tube([(-.66, .47, H * .60), (-.40, .47, H * .72), (-.05, .47, H * .76), (.10, .47, H * .72)], (.06, .155, .165, .10), 12, 'fuselage', w, squash=.36)
        for i in range(4):
            y = .34 + i * .085
            k.poly([(.08, y, H * .80), (.20, y + .042, H * .76), (.08, y + .085, H * .80)], 'fuselage', (.25, .27, .31))
        for i in range(5):
            y = .385 + i * .036
            k.poly([(-1.02, y, H * .655), (-1.10, y + .018, H * .615), (-1.02, y + .036, H * .655)][::-1], 'fuselage', (.25, .27, .31))
        p, q = (tuple(lerp(u, v, f) for u, v in zip((-x + .05, .85), (-x + .95, 1.75))) for f in (.34, .62))        # a flap of its rear edge
        k.poly([(p[0] + .26, p[1] - .02, z + .040), (q[0] + .26, q[1] - .02, z + .040), (q[0] + .08, q[1], z + .012), (p[0] + .08, p[1], z + .012)], 'fuselage', (.26, .28, .32))
        k.lathe([(.035, z + .01), (.035, z + .03), (0, z + .045)], 6, 'lamp', -.72, B / 2 - .22)
        k.tube([(-.72, 1.02, H * .40), (-.50, 1.02, H * .52), (-.20, 1.02, H * .50), (.0, 1.02, H * .36)], (.05, .14, .13, .03), 10, 'fuselage', w, squash=.22)       # its bays
    k.mirror(engine)
    k.tube([(-.30, H * .78), (.15, H * .84), (.62, H * .84), (1.02, H * .66)], (.10, .22, .19, .04), 12, 'fuselage', w, squash=.19)
    k.mirror(lambda: k.pole([(.42, .05, H * .885), (.62, .06, H * .90), (.84, .04, H * .85)], .012, n=3, mat='plain', tint=(.20, .21, .24)))         # bars of its windows
    k.tube([(.36, H * .84), (.58, H * .85), (.84, H * .80)], (.212, .206, .14), 10, 'glass', (1.25, 1.15, .8), squash=.22, ends=False)
    k.tube([(-.12, H * .80), (.08, H * .83)], (.155, .212), 10, 'fuselage', own=1, squash=.21, ends=False)


def drone_fighter(k, L, H, B):
    """No cabin: a dart with wings that reach forward, and one eye."""
    w, z = bright(k), .40
    k.tube([(-L / 2 + .15, z), (-.9, z + .05), (.3, z + .08), (1.35, z), (L / 2, z - .12)], (.20, .34, .32, .20, .02), 10, 'fuselage', SLATE, squash=.66)
    k.tube([(-1.42, z + .02), (-1.02, z + .045)], (.285, .335), 10, 'fuselage', own=1, squash=.69, ends=False)
    root, tip = (.10, -1.35, .25, z), (.62, .08, B / 2, z + .14)
    wing(k, root, tip, .07, tint=w, own_tip=.34)
    badge(k, root, tip, .07, .34, .22)
    flaps(k, root, tip, .07, .06, .28, SLATE, .16)
    flaps(k, root, tip, .07, .44, .64, SLATE, .16)
    k.mirror(lambda: [k.tube([(x - .30, y, z - .09), (x + .26, y, z - .09), (x + .40, y, z - .09)], (.04, .04, .01), 6, 'fuselage', (.95, .94, .88)) for x, y in ((-.30, .72), (-.22, .92))])
    k.mirror(lambda: k.lathe([(.03, z + .27), (.045, z + .30), (0, z + .325)], 6, 'glow', -1.0, .14))
    louvres(k, -1.04, -.74, .11, z + .30, 4, (.40, .45, .50))
    wing(k, (1.25, .80, .18, z - .02), (.95, .72, .92, z + .02), .04, tint=SLATE, own_tip=.4)
    k.mirror(lambda: fin(k, -1.05, -1.9, -L / 2, -1.95, z + .10, H, y=.30, lean=.42))
    k.tube([(.55, z + .20), (.85, z + .23), (1.25, z + .12)], (.05, .13, .03), 8, 'glow', (.7, .95, 1), squash=.7)
    k.poly([(-.1, -.16, z + .30), (-.1, .16, z + .30), (-.75, .18, z + .30), (-.75, -.18, z + .30)], 'fuselage', own=1)

    def side():
        profile(k, [(-1.25, z - .10), (.25, z - .12), (.45, z + .14), (-1.10, z + .16)], .09, 'fuselage', (.62, .68, .74), y=.36)        # intakes
        k.poly([(.262, .29, z - .10), (.262, .43, z - .10), (.44, .43, z + .12), (.44, .29, z + .12)], 'dark')
        k.tube([(-.3, 1.15, z - .02), (.55, 1.15, z - .02), (.75, 1.15, z - .02)], (.05, .05, .03), 6, 'armour', (.34, .38, .43))
        k.lathe([(.02, z - .07), (.055, z - .02), (.02, z + .03)], 5, 'glow', .78, 1.15)
    k.mirror(side)
    nozzle(k, -L / 2, 0, z, .18, .7, 'glow')
    k.lathe([(.10, 0), (.22, .16), (.18, .3)], 8, 'armour', .2, 0, tint=(.4, .45, .5))


def orbital_bomber(k, L, H, B):
    """A great dark-bellied delta that comes down from the sky."""
    w, z = bright(k), .22
    k.tube([(-L / 2 + .25, z + .18), (-1.6, z + .22), (.6, z + .16), (2.2, z + .06), (L / 2, z - .05)], (.36, .46, .42, .26, .02), 10, 'fuselage', SLATE, squash=.62)
    k.tube([(1.95, z + .078), (2.28, z + .055)], (.298, .255), 10, 'fuselage', own=1, squash=.64, ends=False)

    def side():
        top = [(2.3, .10, z), (.3, .80, z), (-1.95, B / 2, z + .05), (-L / 2 + .15, B / 2 - .15, z + .05), (-L / 2 + .45, .30, z)]
        ridge = [(1.8, .15, z + .12), (-2.3, .75, z + .20)]
        k.poly([top[0], top[1], ridge[1], ridge[0]], 'fuselage', SLATE)
        for P in ([top[1], top[2], ridge[1]], [top[2], top[3], ridge[1]], [top[3], top[4], ridge[1]], [ridge[0], ridge[1], top[4]]):
            k.poly(P, 'fuselage', w)
        for P in ([top[0], top[1], top[4]], top[1:]):
            k.poly([(a, b, c - .07) for a, b, c in P][::-1], 'armour', (.22, .24, .28))
        for a, b in zip(top, top[1:]):
            k.poly([(*a[:2], a[2] - .07), (*b[:2], b[2] - .07), b, a], 'armour', (.3, .33, .38))
        k.poly([(-1.05, 1.95, z + .125), (-1.82, B / 2 - .12, z + .07), (-2.75, B / 2 - .25, z + .075), (-2.45, 1.95, z + .135)], 'fuselage', own=1)
        k.poly([(.10, .88, z + .028), (-.35, 1.10, z + .04), (-1.15, .98, z + .135), (-.75, .78, z + .135)], 'fuselage', own=1)
        fin(k, -1.75, -2.65, -L / 2, -2.85, z + .15, H, y=.95, lean=.10, thick=.07)
        nozzle(k, -L / 2 + .10, .42, z + .14, .18, light='glow')
        nozzle(k, -L / 2 + .16, .80, z + .13, .13, light='glow')
        k.box(-1.75, -.60, .34, .50, z + .30, z + .46, 'armour', tint=(.52, .57, .62), bevel=.04)
        k.lathe([(.05, z + .42), (.07, z + .48), (0, z + .52)], 5, 'glow', -.75, .42)
    k.mirror(side)
    cabin(k, 1.35, 2.2, z + .22, .14, (.6, .9, 1.1), bars=1)
    louvres(k, -1.62, -1.28, .14, z + .50, 4, (.40, .45, .50))
    k.mirror(lambda: [k.lathe([(.045, z + .14), (.06, z + .18), (0, z + .21)], 6, 'armour', x, .62, tint=(.46, .51, .56)) for x in (.55, .30)])       # jets that turn it in the void
    k.poly([(.6, -.16, z + .43), (.6, .16, z + .43), (-1.2, .18, z + .505), (-1.2, -.18, z + .505)], 'fuselage', own=1)
    k.lathe([(.12, 0), (.3, .12), (.3, .16)], 8, 'armour', -.4, 0, tint=(.22, .24, .28))


PLANES = {f.__name__: f for f in (bomber, fighter, jet_fighter, stealth_bomber, drone_fighter, orbital_bomber)}
