"""Planes."""
from wheels import *  # noqa: F403


def wing(k, root, tip, thick=.10, mat='plain', tint=W, own_tip=0, tip_own=1, under=None):
    """A wing to both sides. root and tip: (x of the leading edge, x of the trailing edge, y, z)."""
    under = under or tuple(.85 * c for c in tint)

    def at(f):
        return [lerp(a, b, f) for a, b in zip(root, tip)]

    def build():
        cuts = [0, 1 - own_tip, 1] if own_tip else [0, 1]
        for i, (f, g) in enumerate(zip(cuts, cuts[1:])):
            (a0, a1, y0, z0), (b0, b1, y1, z1) = at(f), at(g)
            t0, t1 = thick * (1 - .7 * f), thick * (1 - .7 * g)
            own = tip_own if i == 1 else 0
            c = W if own else tint
            ridge = lambda a, b: lerp(a, b, .3)
            top = [[(a1, y0, z0), (ridge(a0, a1), y0, z0 + t0), (a0, y0, z0)], [(b1, y1, z1), (ridge(b0, b1), y1, z1 + t1), (b0, y1, z1)]]
            k.skin([r[::-1] for r in top], mat, c, own)
            k.poly([(a0, y0, z0), (b0, y1, z1), (b1, y1, z1), (a1, y0, z0)][::1], mat, under if not own else W, own, .6)
        k.poly([(b0, y1, z1), (ridge(b0, b1), y1, z1 + t1), (b1, y1, z1)], mat, tint, own_tip > 0)
    k.mirror(build)


def fin(k, x0, x1, x2, x3, z0, z1, y=0, lean=0, thick=.05, tint=W, own=1, mat='plain'):
    """A tail fin: leading edge x0 to x1, trailing x3 to x2 (foot x0..x3, top x1..x2)."""
    for s in (1, -1):
        P = [(x3, y + s * thick / 2, z0), (x0, y + s * thick / 2, z0), (x1, y + lean + s * .01, z1), (x2, y + lean + s * .01, z1)]
        k.poly(P if s < 0 else P[::-1], mat, W if own else tint, own)
    k.poly([(x0, y + thick / 2, z0), (x0, y - thick / 2, z0), (x1, y + lean - .01, z1), (x1, y + lean + .01, z1)], mat, tint, own)


def propeller(k, x, y, z, r, blades=3, part=BARREL):
    """Blades that turn about their axle, and the nose in their middle."""
    with k.moving(part):
        k.tube([(x - .02, y, z), (x + .16, y, z)], (r * .17, .015), 6, tint=(.8, .75, .6), ends=False)
        for i in range(blades):
            a = i * 2 * pi / blades + pi / 2
            p, q = (cos(a), sin(a)), (-sin(a), cos(a))
            w = .055 + r * .04
            P = [(x + .05, y + r * .1 * p[0] - w * .6 * q[0], z + r * .1 * p[1] - w * .6 * q[1]), (x + .05, y + r * p[0] - w * .5 * q[0], z + r * p[1] - w * .5 * q[1]),
                 (x + .05, y + r * p[0] + w * .5 * q[0], z + r * p[1] + w * .5 * q[1]), (x + .05, y + r * .1 * p[0] + w * .6 * q[0], z + r * .1 * p[1] + w * .6 * q[1])]
            k.poly(P, 'plain', (.25, .24, .22))
            k.poly([(x + .04, *p[1:]) for p in P[::-1]], 'plain', (.25, .24, .22), dens=.5)


def fighter(k, L, H, B):
    """One engine, round wings."""
    m = hulls.metres('fighter')
    z, w = .2284 * m, FOREST
    k.tube([(-L / 2, 0, z + .12), (-L * .3, 0, z + .07), (-.1, 0, z + .03), (L * .30, 0, z), (L / 2 - .18, 0, z)], (.05, .17, .31, .33, .25), 9, tint=w, squash=1.12)
    wing(k, (.62, -.38, .2, z - .14), (.32, -.12, B / 2, z + .02), .11, tint=w, own_tip=.26, under=(.62, .72, .78))
    wing(k, (-L / 2 + .42, -L / 2 + .05, .03, z + .12), (-L / 2 + .30, -L / 2 + .08, .78, z + .12), .05, tint=w)
    fin(k, -L / 2 + .55, -L / 2 + .20, -L / 2, -L / 2 + .02, z + .12, H)
    k.tube([(-.42, 0, z + .28), (-.12, 0, z + .40), (.18, 0, z + .38), (.42, 0, z + .27)], (.05, .17, .16, .06), 7, tint=(.55, .75, .85), squash=.9)
    propeller(k, L / 2 - .18, 0, z, min(.62, z - .01), 3)
    k.mirror(lambda: k.wheel(.35, .55, .11, .11, .07, tint=TYRE, n=7))
    k.mirror(lambda: k.pole([(.35, .52, .1), (.30, .5, z - .1)], .03, n=4, mat='plain', tint=STEEL))



def canopy(k, x0, x1, z, r=.15, tint=(.50, .72, .85), flat=.85):
    n = x1 - x0
    k.tube([(x0, z), (x0 + n * .35, z + r * .5), (x0 + n * .65, z + r * .45), (x1, z - r * .2)], (.03, r, r * .95, .04), 7, tint=tint, squash=flat)


def bomber(k, L, H, B):
    """Four engines on a long straight wing."""
    m, w = k.metres, (.46, .50, .36)
    z = .1021 * m + .12
    k.tube([(-L / 2, z + .20), (-L * .30, z + .10), (-.3, z + .03), (L * .34, z), (L * .45, z - .02), (L / 2, z - .04)], (.06, .18, .28, .28, .22, .05), 9, tint=w)
    wing(k, (.78, -.30, .15, z - .06), (.42, -.02, B / 2, z + .05), .13, tint=w, own_tip=.20, under=(.40, .44, .46))
    wing(k, (-L / 2 + .62, -L / 2 + .12, .03, z + .16), (-L / 2 + .45, -L / 2 + .14, 1.05, z + .18), .06, tint=w)
    fin(k, -L / 2 + .85, -L / 2 + .38, -L / 2 + .02, -L / 2 + .04, z + .15, H, thick=.07)
    k.tube([(L * .42, z + .10), (L * .47, z + .06), (L / 2 - .04, z - .02)], (.14, .15, .05), 7, tint=(.50, .72, .85))
    canopy(k, .85, 1.55, z + .24, .14)
    k.lathe([(.05, 0), (.13, .06), (.15, z - .1)], 8, 'plain', -.45, 0, tint=(.50, .72, .85))       # the gunner below
    k.tube([(-.55, z + .30), (-.4, z + .34), (-.25, z + .30)], (.03, .12, .03), 7, tint=(.50, .72, .85))
    for _, y, s, _ in hulls.SPIN['bomber'][2]:
        if s > 0:
            def engine(s=s):
                at, x = s * m, 1.02 - .10 * (s > .3)
                k.tube([(.05, at, y * m + .04), (.35, at, y * m + .02), (x, at, y * m)], (.05, .14, .14), 7, tint=tuple(.9 * c for c in w))
                propeller(k, x, at, y * m, .295, 3)
            k.mirror(engine)


def jet(k, L, z, width, body, tint, nozzle=1):
    """A long body with intakes and glowing nozzles."""
    k.tube([(-L / 2 + .12, z), (-L * .2, z + .02), (L * .1, z + .03), (L * .33, z), (L / 2, z - .06)], (body * .8, body, body, body * .62, .012), 9, tint=tint, squash=.82)

    def side():
        y = width
        profile(k, [(-L / 2 + .10, z - .15), (L * .12, z - .17), (L * .16, z + .12), (-L / 2 + .10, z + .13)], .15, 'plain', tint, y=y)
        k.poly([(L * .121, y - .13, z - .16), (L * .121, y + .13, z - .16), (L * .158, y + .13, z + .11), (L * .158, y - .13, z + .11)], 'dark')
        k.tube([(-L / 2, y, z - .01), (-L / 2 + .2, y, z - .01)], (.10, .13), 7, tint=(.3, .31, .33), ends=False)
        k.poly([(-L / 2 + .04, y + .10 * cos(a), z - .01 + .10 * sin(a)) for a in (0, 1.05, 2.1, 3.14, 4.2, 5.2)][::-1], 'fire' if nozzle == 1 else 'glow')
    k.mirror(side)


def jet_fighter(k, L, H, B):
    """Swept wings, two fins, two nozzles."""
    w, z = (.66, .71, .76), .36
    jet(k, L, z, .22, .25, w)
    wing(k, (.62, -1.18, .25, z), (-.62, -1.15, B / 2, z), .06, tint=w, own_tip=.26)
    wing(k, (-1.35, -2.05, .30, z), (-1.85, -2.25, 1.05, z), .04, tint=w)
    k.mirror(lambda: fin(k, -1.05, -1.75, -2.12, -1.95, z + .08, H, y=.32, lean=.16))
    canopy(k, .62, 1.55, z + .19, .15)
    k.mirror(lambda: k.tube([(-1.0, B / 2 - .02, z), (-.25, B / 2 - .02, z)], (.025, .01), 5, tint=(.9, .9, .9)))
    k.mirror(lambda: k.tube([(-.75, .95, z - .1), (.1, .95, z - .1), (.25, .95, z - .1)], (.045, .045, .01), 6, tint=(.92, .92, .9)))
    k.mirror(lambda: k.pole([(.1, .2, .0), (.1, .2, z - .1)], .03, n=4, mat='plain', tint=STEEL))


def stealth_bomber(k, L, H, B):
    """Nothing but a wing, with a saw for its rear edge."""
    w, z = (.27, .29, .33), .05
    x = L / 2
    edge = [(x, 0), (-.62, B / 2), (-x + .40, B / 2 - .30), (-x + .95, 1.75), (-x, .85), (-x + .55, .0)]

    def side():
        top, n = [(a, b, z) for a, b in edge], H
        ridge = [(.80, 0, n), (.05, .72, n * .72), (-.45, .72, n * .70), (-.62, 0, n * .9)]
        for P in ([top[0], top[1], ridge[1], ridge[0]], [ridge[1], top[1], top[2], top[3]], [ridge[1], top[3], ridge[2]],
                  [ridge[2], top[3], top[4]], [ridge[3], ridge[2], top[4], top[5]], ridge):
            for i in range(1, len(P) - 1):
                k.poly([P[0], P[i], P[i + 1]], 'plain', w)
        for a, b in zip(edge, edge[1:]):
            k.poly([(*a, 0), (*b, 0), (*b, z), (*a, z)], 'plain', (.23, .25, .28))
        for P in (edge[:4], [edge[0], *edge[3:]]):          # a polygon must not turn inwards
            k.poly([(a, b, 0) for a, b in P][::-1], 'plain', (.2, .21, .24))
        t = lambda f: (lerp(x, -.62, f), lerp(0, B / 2, f))
        a, b = t(.74), t(.92)
        k.poly([(*a, z + .05), (*b, z + .025), (b[0] - .33, b[1] - .08, z + .025), (a[0] - .50, a[1] - .08, z + .06)], 'plain', own=1)
        k.poly([(-.1, .36, H * .93), (-.1, .58, H * .88), (-.5, .58, H * .84), (-.5, .36, H * .92)], 'plain', (.10, .11, .12))
    k.mirror(side)
    k.poly([(.66, -.09, H + .0), (.80, 0, H + .0), (.66, .09, H + .0), (.42, .09, H + .0), (.42, -.09, H + .0)], 'plain', (.55, .7, .8))
    k.poly([(.10, -.16, H * .99), (.10, .16, H * .99), (-.35, .16, H * .97), (-.35, -.16, H * .97)], 'plain', own=1)


def drone_fighter(k, L, H, B):
    """No cabin: a dart with wings that reach forward, and one eye."""
    w, z = (.84, .88, .92), .40
    k.tube([(-L / 2 + .15, z), (-.9, z + .05), (.3, z + .08), (1.35, z), (L / 2, z - .12)], (.20, .34, .32, .20, .02), 8, tint=w, squash=.66)
    wing(k, (.10, -1.35, .25, z), (.62, .08, B / 2, z + .14), .07, tint=w, own_tip=.38)
    wing(k, (1.25, .80, .18, z - .02), (.95, .72, .92, z + .02), .04, tint=(.7, .75, .8))
    k.mirror(lambda: fin(k, -1.05, -1.9, -L / 2, -1.95, z + .10, H, y=.30, lean=.42))
    k.tube([(.55, z + .20), (.85, z + .23), (1.25, z + .12)], (.05, .13, .03), 7, 'glow', (.7, .95, 1), squash=.7)
    k.poly([(-.1, -.16, z + .30), (-.1, .16, z + .30), (-.75, .18, z + .30), (-.75, -.18, z + .30)], 'plain', own=1)
    k.tube([(-L / 2, z), (-L / 2 + .25, z)], (.14, .20), 8, tint=(.35, .38, .42), squash=.7, ends=False)
    k.poly([(-L / 2 + .05, .14 * cos(a), z + .10 * sin(a)) for a in (0, 1.05, 2.1, 3.14, 4.2, 5.2)][::-1], 'glow')
    k.mirror(lambda: k.tube([(-.3, 1.15, z - .02), (.75, 1.15, z - .02)], (.05, .03), 5, tint=(.34, .38, .43)))
    k.lathe([(.10, 0), (.22, .16), (.18, .3)], 8, 'plain', .2, 0, tint=(.4, .45, .5))


def orbital_bomber(k, L, H, B):
    """A great dark-bellied delta that comes down from the sky."""
    w, z = (.86, .90, .94), .22
    k.tube([(-L / 2 + .25, z + .18), (-1.6, z + .22), (.6, z + .16), (2.2, z + .06), (L / 2, z - .05)], (.36, .46, .42, .26, .02), 9, tint=w, squash=.62)

    def side():
        top = [(2.3, .10, z), (.3, .80, z), (-1.95, B / 2, z + .05), (-L / 2 + .15, B / 2 - .15, z + .05), (-L / 2 + .45, .30, z)]
        ridge = [(1.8, .15, z + .12), (-2.3, .75, z + .20)]
        for P in ([top[0], top[1], ridge[1], ridge[0]], [top[1], top[2], ridge[1]], [top[2], top[3], ridge[1]], [top[3], top[4], ridge[1]], [ridge[0], ridge[1], top[4]]):
            k.poly(P, 'panel', w)
        for P in ([top[0], top[1], top[4]], top[1:]):
            k.poly([(a, b, c - .07) for a, b, c in P][::-1], 'plain', (.22, .24, .28))
        for a, b in zip(top, top[1:]):
            k.poly([(*a[:2], a[2] - .07), (*b[:2], b[2] - .07), b, a], 'plain', (.3, .33, .38))
        k.poly([(-1.05, 1.95, z + .125), (-1.82, B / 2 - .12, z + .07), (-2.75, B / 2 - .25, z + .075), (-2.45, 1.95, z + .135)], 'plain', own=1)
        fin(k, -1.75, -2.65, -L / 2, -2.85, z + .15, H, y=.95, lean=.10, thick=.07)
        k.tube([(-L / 2 + .12, .42, z + .14), (-L / 2 + .6, .42, z + .14)], (.14, .19), 8, tint=(.35, .38, .42), ends=False)
        k.poly([(-L / 2 + .2, .42 + .13 * cos(a), z + .14 + .13 * sin(a)) for a in (0, 1.05, 2.1, 3.14, 4.2, 5.2)][::-1], 'glow')
    k.mirror(side)
    canopy(k, 1.35, 2.2, z + .22, .14, (.25, .4, .5))
    k.poly([(.6, -.16, z + .43), (.6, .16, z + .43), (-1.2, .18, z + .505), (-1.2, -.18, z + .505)], 'plain', own=1)
    k.lathe([(.12, 0), (.3, .12), (.3, .16)], 8, 'plain', -.4, 0, tint=(.22, .24, .28))


PLANES = {f.__name__: f for f in (bomber, fighter, jet_fighter, stealth_bomber, drone_fighter, orbital_bomber)}
