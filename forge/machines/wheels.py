"""What vehicles are put together from: tracks and wheels where the table has them, turrets on their pivots, guns."""
from math import cos, pi, sin

import hulls
from parts import BARREL, LEG, TURRET, W, WHEEL, around, lerp, profile  # noqa: F401
from kit import inset  # noqa: E402

TYRE, RUBBER, STEEL = (.20, .19, .18), (.24, .23, .22), (.46, .47, .48)
OLIVE, SAND, GREY, FOREST = (.50, .52, .33), (.80, .70, .48), (.56, .58, .58), (.36, .44, .30)
WHITE = (.86, .88, .9)
SLATE = (.28, .32, .375)        # the last age's body under its pale plates: it keeps them apart from snow, and they it from grass


def hubs(name):
    m = hulls.metres(name)
    return [(x * m, y * m, r * m) for x, y, _, r in hulls.SPIN[name][2]] if name in hulls.SPIN else []


def coat(k, body, *camouflage):
    """The paint of the whole machine, with (tint, size in metres, how much of it stays) over it."""
    k.body, k.camouflage = body, camouflage
    return body


def bright(k):
    """The pale plates of the last age."""
    return coat(k, (.94, .95, .95), ((.74, .79, .84), .40, .75))


def tracks(k, circles, inner, outer, wheel=True, colour=OLIVE, tread=.022):
    """A belt around these (x, z, radius), with turning wheels in it."""
    def side():
        P = [(x, max(z, 0)) for x, z in around([(x, z, r + tread) for x, z, r in circles], 6)]
        mid, half = (inner + outer) / 2 - .03, (outer - inner) / 2 - .03
        k.poly([(x, mid + half, z) for x, z in P][::-1], 'plain', (.17, .165, .16), dens=.4)
        k.skin([[(x, mid + half, z), (x, mid - half, z)] for x, z in P + P[:1]], 'links', smooth=False)
        if wheel:
            with k.moving(WHEEL):
                for x, z, r in circles:
                    k.wheel(x, outer - .07, z, r * .97, .07, 'rubber', (1.1, 1.05, 1), 'armour', colour, n=8 if len(circles) > 7 else 10)
    k.mirror(side)


def tyres(k, circles, outer, width=.24, colour=OLIVE, n=12):
    def side():
        with k.moving(WHEEL):
            for x, z, r in circles:
                k.wheel(x, outer - width / 2 - .03, z, r, width, 'rubber', W, 'armour', colour, n=n, both=True)
    k.mirror(side)


def pivot(k, name, r=.4, h=.1):
    """The ring that a turret turns on; gives its place."""
    m = hulls.metres(name)
    x, z, _ = (c * m for c in hulls.TURRETS[name][0])
    k.lathe([(r, z), (r * .96, z + h)], 10, 'armour', x, 0, tint=(.25, .25, .24))
    return x, z


def barrel(k, x, z, tip, r=.07, tint=STEEL, mantlet=None, brake=1.35, y=0, up=0, sleeve=0, n=7):
    """A gun from (x, z) to this x; it moves back when it fires. up: how much higher the mouth is."""
    with k.moving(BARREL):
        P = [(x, y, z), (lerp(x, tip, .9), y, z + up * .9), (lerp(x, tip, .9), y, z + up * .9), (tip, y, z + up)]
        k.pole(P, r, n=n, mat='armour', tint=tint, radii=[r * 1.15, r, r * brake, r * brake])
        if sleeve:
            k.pole([(lerp(x, tip, sleeve), y, z + up * sleeve), (lerp(x, tip, sleeve + .14), y, z + up * (sleeve + .14))], r * 1.5, n=n, mat='armour', tint=tint)
        k.poly([(tip + .001, y + r * brake * cos(a), z + up + r * brake * sin(a)) for a in (0, 1.05, 2.09, 3.14, 4.19, 5.24)], 'dark')
        if mantlet:
            h, w, d = mantlet
            profile(k, [(x - .02, z - h / 2), (x + d, z - h * .3), (x + d, z + h * .3), (x - .02, z + h / 2)], w / 2, 'armour', tint, y=y)
    if r > .05:
        k.soot.append((tip, y, z + up, .55))


def lid(k, x, y, z, r, tint=W, own=0, mat='armour', n=8):
    n = k.fine(n, r)
    k.poly([(x + r * cos(i * 2 * pi / n), y + r * sin(i * 2 * pi / n), z) for i in range(n)], mat, tint, own)


def hatch(k, x, y, z, r=.17, tint=OLIVE, h=.06):
    k.lathe([(r, z), (r * .9, z + h)], 8, 'armour', x, y, tint=tint)
    lid(k, x, y, z + h, r * .9, tuple(1.15 * c for c in tint))


def stripe(k, x0, x1, y0, y1, z, own=1, tint=W, mat='armour'):
    """A painted field on something flat."""
    k.poly([(x0, y0, z), (x1, y0, z), (x1, y1, z), (x0, y1, z)], mat, tint, own)


def band(k, poly, z0, z1, batter=0, out=.008):
    """The owner's colour all around a turret or a hull; poly as it is at z0."""
    k.prism(inset(poly, -out), z0, z1, 'armour', batter=batter, own=1, cap=False)


def roundel(k, x, y, z, r=.2, tint=(1.05, .98, .80)):
    """A pale ring on the owner's paint, seen from above."""
    P = [[(x + f * r * cos(i * pi / 4), y + f * r * sin(i * pi / 4), z) for i in range(9)] for f in (1, .62)]
    for i in range(8):
        k.poly([P[0][i], P[0][i + 1], P[1][i + 1], P[1][i]], 'armour', tint, dens=.8)


def bundle(k, a, b, r=.10, tint=(.78, .70, .50), straps=True):
    """Rolled canvas, held by two straps."""
    k.pole([a, b], r, n=6, mat='canvas', tint=tint)
    d = [q - p for p, q in zip(a, b)]
    long = sum(c * c for c in d) ** .5
    for end, turn in ((a, 1), (b, -1)):
        u = [c / long for c in d]
        side = (-u[1], u[0], 0)
        k.poly([tuple(e + r * (cos(t) * s + sin(t) * w) for e, s, w in zip(end, side, (0, 0, 1))) for t in (0, 1.05, 2.09, 3.14, 4.19, 5.24)][::-turn], 'canvas', tuple(.75 * c for c in tint), dens=.7)
    if straps:
        for f in (.25, .72):
            p = [e + c * f for e, c in zip(a, d)]
            k.pole([p, [e + c * .05 / long for e, c in zip(p, d)]], r * 1.08, n=6, mat='plain', tint=(.30, .21, .14))


def can(k, x, y, z, tint=(.40, .42, .28), turn=0):
    with k.at(x, y, z, turn):
        k.box(-.05, .05, -.10, .10, 0, .25, 'armour', tint=tint, bevel=.03)


def pane(k, a, b, c, d, tint=(.16, .21, .25), sky=(.44, .55, .62)):
    """A dark window with a slanting strip of sky in it; corners from the lower left, as seen from outside."""
    at = lambda p, q, t: tuple(lerp(u, v, t) for u, v in zip(p, q))
    low, high = (0, .30, .46, 1), (0, .52, .68, 1)
    for i in range(3):
        k.poly([at(a, b, low[i]), at(a, b, low[i + 1]), at(d, c, high[i + 1]), at(d, c, high[i])], 'plain', sky if i == 1 else tint, dens=.8)


FAR_GLASS = dict(tint=(.13, .26, .36), sky=(.48, .74, .88))         # of the last age


def lamp(k, x, y, z, r=.06):
    """A headlight that looks ahead."""
    k.tube([(x - .09, y, z), (x, y, z)], (r * .5, r), 6, tint=(.32, .32, .29), ends=False)
    k.poly([(x, y + r * cos(a), z + r * sin(a)) for a in (0, 1.05, 2.09, 3.14, 4.19, 5.24)], 'lamp', (.95, .92, .80))


def louvres(k, x0, x1, w, z, n=4, tint=(.30, .29, .26)):
    """Slots over an engine."""
    for i in range(n):
        a = lerp(x0, x1, i / n)
        k.box(a, a + (x1 - x0) / n * .6, -w, w, z - .01, z + .035, 'armour', tint=tint)


def crewman(k, x, y, z, coat=(.52, .46, .30), cap=1, turn=0, skin=(.86, .62, .44)):
    """Head and shoulders above a hatch, with his arms on its rim; cap: in the owner's colour, or a tint."""
    with k.at(x, y, z, turn):
        k.lathe([(.13, 0), (.15, .10), (.06, .17)], 6, 'canvas', tint=coat, squash=1.35)
        k.lathe([(.05, .15), (.085, .21), (.085, .27)], 6, 'plain', tint=skin)
        k.lathe([(.10, .26), (.10, .31), (.03, .36)], 6, 'canvas', tint=W if cap == 1 else cap, own=int(cap == 1))
        k.mirror(lambda: k.pole([(.02, .16, .11), (.13, .19, .01), (.22, .08, .03)], .04, n=4, mat='canvas', tint=coat))
