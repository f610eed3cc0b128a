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


PLANES = dict(fighter=fighter)
