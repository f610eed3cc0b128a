"""What vehicles are put together from: tracks and wheels where the table has them, turrets on their pivots, guns."""
from math import cos, pi, sin

import hulls
from parts import BARREL, LEG, TURRET, W, WHEEL, around, lerp, profile  # noqa: F401

TYRE, RUBBER, STEEL = (.20, .19, .18), (.24, .23, .22), (.46, .47, .48)
OLIVE, SAND, GREY, FOREST = (.50, .52, .33), (.80, .70, .48), (.56, .58, .58), (.36, .44, .30)
WHITE = (.86, .88, .9)


def hubs(name):
    m = hulls.metres(name)
    return [(x * m, y * m, r * m) for x, y, _, r in hulls.SPIN[name][2]] if name in hulls.SPIN else []


def tracks(k, circles, inner, outer, wheel=True, colour=OLIVE, tread=.022, front_r=None, n=9, flat=True):
    """A belt around these (x, z, radius), with turning wheels in it."""
    def side():
        line = around([(x, z, r + tread) for x, z, r in circles], 6)
        P = [(x, max(z, 0)) for x, z in line]
        mid, half = (inner + outer) / 2, (outer - inner) / 2 - .03
        profile(k, P, half, 'plain', (.17, .165, .16), y=mid - .03, top=('corrugated', (.30, .29, .27), 0))
        if wheel:
            with k.moving(WHEEL):
                for x, z, r in circles:
                    k.wheel(x, outer - .07, z, r * .97, .07, tint=RUBBER, htint=colour, n=8)
    k.mirror(side)


def tyres(k, circles, outer, width=.24, colour=OLIVE, n=10):
    def side():
        with k.moving(WHEEL):
            for x, z, r in circles:
                k.wheel(x, outer - width / 2 - .03, z, r, width, tint=TYRE, htint=colour, n=n, both=True)
    k.mirror(side)


def pivot(k, name, r=.4, h=.1):
    """The ring that a turret turns on; gives its place."""
    m = hulls.metres(name)
    x, z, _ = (c * m for c in hulls.TURRETS[name][0])
    k.lathe([(r, z), (r * .96, z + h)], 10, 'plain', x, 0, tint=(.25, .25, .24))
    return x, z


def barrel(k, x, z, tip, r=.07, tint=STEEL, mantlet=None, brake=1.35, y=0, up=0, sleeve=0, n=7):
    """A gun from (x, z) to this x; it moves back when it fires. up: how much higher the mouth is."""
    with k.moving(BARREL):
        P = [(x, y, z), (lerp(x, tip, .9), y, z + up * .9), (lerp(x, tip, .9), y, z + up * .9), (tip, y, z + up)]
        k.pole(P, r, n=n, mat='plain', tint=tint, radii=[r * 1.15, r, r * brake, r * brake])
        if sleeve:
            k.pole([(lerp(x, tip, sleeve), y, z + up * sleeve), (lerp(x, tip, sleeve + .14), y, z + up * (sleeve + .14))], r * 1.5, n=n, mat='plain', tint=tint)
        k.poly([(tip + .001, y + r * brake * cos(a), z + up + r * brake * sin(a)) for a in (0, 1.05, 2.09, 3.14, 4.19, 5.24)], 'dark')
        if mantlet:
            h, w, d = mantlet
            profile(k, [(x - .02, z - h / 2), (x + d, z - h * .3), (x + d, z + h * .3), (x - .02, z + h / 2)], w / 2, 'plain', tint, y=y)


def hatch(k, x, y, z, r=.17, tint=OLIVE, h=.06):
    k.lathe([(r, z), (r * .9, z + h)], 8, 'plain', x, y, tint=tint)
    k.poly([(x + r * .9 * cos(i * pi / 4), y + r * .9 * sin(i * pi / 4), z + h) for i in range(8)], 'plain', tuple(1.15 * c for c in tint))


def stripe(k, x0, x1, y0, y1, z, own=1, tint=W, mat='plain'):
    """A painted field on something flat."""
    k.poly([(x0, y0, z), (x1, y0, z), (x1, y1, z), (x0, y1, z)], mat, tint, own)
