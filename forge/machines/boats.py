"""What ships are put together from: hulls, sails, oars, rigging, guns."""
from math import cos, sin, pi

from parts import W, lerp

PALE = (1.35, 1.25, 1.1)
# the wood of hulls, age by age: honey-coloured cedar, pine under pitch, grey oak, red-brown oak
CEDAR, PITCH, GREY_OAK, OAK = (1.50, 1.66, 1.62), (.74, .78, .86), (1.02, 1.30, 1.72), (.92, .74, .66)
TARRED = ('hull', (.46, .48, .54), 0)
CREAM = (1.02, .97, .84)
PAINTED = 'hull', (1.65, 2.4, 3.8), 1           # strakes in the owner's colour: the tint takes the wood's brown away
GOLD = (1.0, .78, .35)


class Shape:
    """The lines of a hull: x runs from -1 (stern) to 1 (bow)."""
    def __init__(s, length, beam, top, deck=None, bow=.3, stern=.2, keel=0.0, sharp=2.2, blunt=2.6, transom=0.0, rake=.12, counter=.06, middle=0.0):
        s.long, s.beam, s.top0, s.bow, s.stern, s.keel0 = length, beam, top, bow, stern, keel
        s.deck0 = top if deck is None else deck
        s.sharp, s.blunt, s.transom, s.rake, s.counter, s.middle = sharp, blunt, transom, rake, counter, middle

    def half(s, t):
        t = max(-1, min(1, t))
        if t > 0:
            return s.beam / 2 * (1 - t ** s.sharp)
        return s.beam / 2 * (1 - (1 - s.transom) * (-t) ** s.blunt)

    def top(s, t):
        return s.top0 + (s.bow * t * t if t > 0 else s.stern * t * t)

    def deck(s, t):
        return s.deck0 + (s.top(t) - s.top0) * .8

    def x(s, t):
        return t * s.long / 2 + s.middle

    def at(s, x):
        return (x - s.middle) / (s.long / 2)


def hull(k, shape, mat='hull', tint=W, deck=('planks', PALE), band=None, rail=.07, n=8, low=None, fat=.86, ends=(0, 0), bands=None):
    """Skin, deck, bulwark and rail. band: (mat, tint, own) of the upper strake; low: the same for the part under water."""
    S = shape
    T = [-1 + 2 * i / n for i in range(n + 1)]

    def side(t):
        b, top = S.half(t), S.top(t)
        rake = S.rake * max(t, 0) ** 3 - S.counter * max(-t, 0) ** 3          # the keel is shorter than the deck
        foot = S.keel0 + (top * .30 * abs(t) ** 5)
        h = top - foot
        x = lambda f: S.x(t) - rake * S.long * f
        return [(x(0), b, top), (x(.12), b * 1.01, top - .24 * h), (x(.45), b * .97, top - .58 * h), (x(.8), b * fat * .74, foot + .12 * h), (x(1), 0, foot)]

    def low_x(t):           # the deck ends where the raking stem is at its height
        f = (S.top(t) - S.deck(t)) / (S.top(t) - S.keel0)
        return S.x(t) - (S.rake * max(t, 0) ** 3 - S.counter * max(-t, 0) ** 3) * S.long * f * .8 - .03 * (t == 1) * (f > .05)
    paints = {}
    if band:
        paints[0] = band
    if low:
        paints[2], paints[3] = low, low
    paints.update(bands or {})

    def build():
        k.skin([side(t) for t in T], mat, tint, bands=paints)
        inner = lambda t: max(0, S.half(t) - rail)
        if S.top0 > S.deck0 + .02:
            k.skin([[(low_x(t), inner(t), S.deck(t)), (S.x(t), inner(t), S.top(t)), (S.x(t), S.half(t), S.top(t))] for t in T],
                   mat, tuple(1.12 * c for c in tint), smooth=False, dens=.7)
    k.mirror(build)
    if S.transom:
        a = side(-1)
        k.poly([(x, y, z) for x, y, z in a] + [(x, -y, z) for x, y, z in a[-2::-1]], *(paints.get(1) or (mat, tint, 0)))
        if S.top0 > S.deck0 + .02:
            x, b = S.x(-1) + .02, S.half(-1)
            k.poly([(x, -b, S.deck(-1)), (x, b, S.deck(-1)), (x, b, S.top(-1)), (x, -b, S.top(-1))], mat, tuple(1.12 * c for c in tint), 0, .7)
    if deck:
        inset = rail if S.top0 > S.deck0 + .02 else 0
        k.skin([[(low_x(t), -max(0, S.half(t) - inset), S.deck(t)), (low_x(t), max(0, S.half(t) - inset), S.deck(t))] for t in T],
               deck[0], deck[1], smooth=False)
    return S


def mast(k, x, z0, z1, r=.07, tint=(1.1, 1, .85), lean=0.0):
    k.pole([(x, 0, z0), (x + lean, 0, z1)], r, r * .6, 5, 'beam', tint)


def square_sail(k, x, z0, z1, width, belly=.35, foot=None, stripes=5, own=(0, 1, 0, 1, 0), rows=3, yard=True, tint=CREAM, turn=20):
    """Full of wind from astern and a little from the side; stripes in the owner's colour by turns. width is that of the ship's box."""
    width = width / cos(turn * pi / 180) - belly * .3
    belly = max(belly, .42 * width)         # deep, so that it is seen from the side and from behind, too
    foot = foot or width * .92
    with k.at(x, 0, 0, turn):
        if yard:
            k.pole([(0, -width / 2 - .06, z1), (0, width / 2 + .06, z1)], .045, n=4, mat='beam')
        p = lambda u, v: (.05 + belly * sin(pi * min(1, v * .85 + .08)) * (1 - (2 * u - 1) ** 2 * .55),
                          (u - .5) * lerp(foot, width, v), lerp(z0, z1, v) - .10 * (1 - v) * (1 - (2 * u - 1) ** 2) * -1)
        for i in range(stripes):
            o = own[i % len(own)]
            c = W if o else tint
            for back in (1, -1):
                rings = [[p((i + a) / stripes, v / rows) for a in (0, 1)] for v in range(rows + 1)]
                rings = [[(q[0] - .015 * (back < 0), q[1], q[2]) for q in r[::back]] for r in rings[::-1]]
                k.skin(rings, 'canvas', c if back > 0 else tuple(.9 * q for q in c), o, dens=1 if back > 0 else .8)


def fore_sail(k, corners, own=0, belly=.12, tint=CREAM, band=None):
    """A flat sail along the ship through these (x, z) corners, filled a little to port; band: the part of it in the owner's colour."""
    P = [(x, belly * (.3 if i in (0,) else 0), z) for i, (x, z) in enumerate(corners)]
    m = (sum(p[0] for p in P) / len(P), belly, sum(p[2] for p in P) / len(P))
    for s, off in ((1, 0), (-1, -.02)):
        for a, b in zip(P, P[1:] + P[:1]):
            f = [(q[0], q[1] + off, q[2]) for q in (m, a, b)]
            n = (f[1][0] - f[0][0]) * (f[2][2] - f[0][2]) - (f[1][2] - f[0][2]) * (f[2][0] - f[0][0])
            k.poly(f[::-1] if (n > 0) == (s > 0) else f, 'canvas', W if own else tint, own, .8)


def lateen(k, x, z, length, up=48, drop=None, own=0, tint=CREAM, stripe=None):
    """A three-cornered sail under a slanting yard whose middle is at (x, z)."""
    a = up * pi / 180
    c, s = cos(a) * length / 2, sin(a) * length / 2
    low, high = (x + c, z - s), (x - c, z + s)
    k.pole([(low[0], .05, low[1]), (high[0], .05, high[1])], .045, .03, 4, 'beam')
    sheet = (x - c * 1.15, z - s * (drop or 1.0))
    if stripe:
        t = stripe
        mid = lambda p: (lerp(sheet[0], p[0], t), lerp(sheet[1], p[1], t))
        fore_sail(k, [sheet, mid(low), mid(high)], 0, .10, tint)
        fore_sail(k, [mid(low), low, high, mid(high)], 1, .12)
    else:
        fore_sail(k, [low, high, sheet], own, .14, tint)


def oars(k, x0, x1, n, y, z, reach, low, sweep=.12, tint=(1.25, 1.12, .9), r=.035, blade=.07):
    def side():
        for i in range(n):
            x = lerp(x0, x1, i / max(1, n - 1))
            a, b = (x, y, z), (x - sweep, reach, low)
            m = tuple(lerp(p, q, .72) for p, q in zip(a, b))
            k.beam(a, m, r, r, 'plain', (.85, .68, .45), ends=False, dens=.6)
            k.beam(m, b, blade * 1.6, r * .7, 'plain', tint, ends=False, dens=.6)
    k.mirror(side)


def shields(k, shape, x0, x1, n, r=.13, z=None, own=1):
    """Round shields along the rail."""
    def side():
        for i in range(n):
            x = lerp(x0, x1, i / max(1, n - 1))
            t = shape.at(x)
            y, h = shape.half(t) + .03, (z if z is not None else shape.top(t) - .02)
            k.poly([(x + r * cos(a), y, h + r * sin(a)) for a in (0, -pi / 3, -2 * pi / 3, -pi, pi * 2 / 3, pi / 3)], 'plain', (1, 1, 1) if i % 2 == 0 else GOLD, own if i % 2 == 0 else 0)
    k.mirror(side)


def gun(k, x, y, z, length=.5, r=.05, tint=(.42, .43, .46), turn=0, up=0, n=6):
    with k.at(x, y, z, turn):
        s = sin(up * pi / 180)
        k.pole([(0, 0, 0), (length * cos(up * pi / 180), 0, length * s)], r, r * .75, n, 'armour', tint)
        k.poly([(length * cos(up * pi / 180), r * .7 * cos(a), length * s + r * .7 * sin(a)) for a in (0, 1.57, 3.14, 4.71)], 'dark')


def funnel(k, x, z0, z1, r=.2, tint=(.9, .78, .5), band=True, squash=.8, lean=0.0, top=(.2, .2, .2)):
    """A chimney with a band in the owner's colour."""
    h = z1 - z0
    with k.at(x, 0, z0, lean=(lean, 0)):
        k.lathe([(r, 0), (r, h * .45)], 10, 'armour', tint=tint, squash=squash)
        k.lathe([(r * 1.03, h * .45), (r * 1.03, h * .78)], 10, 'armour', tint=(1, 1, 1) if band else tint, own=int(band), squash=squash)
        k.lathe([(r, h * .78), (r * 1.05, h)], 10, 'armour', tint=top, squash=squash)
        k.lathe([(r * 1.1, h * .96), (r * 1.1, h)], 10, 'armour', tint=tint, squash=squash)
        k.poly([(r * 1.1 * cos(a * pi / 5), r * 1.1 * squash * sin(a * pi / 5), h * .995) for a in range(10)], 'dark')
        k.pole([(r * 1.15, 0, .02), (r * 1.15, 0, h * 1.06)], r * .10, n=4, mat='armour', tint=(.62, .50, .34))       # the steam pipe
    k.soot.append((x + lean * h, 0, z1, .6))


def house(k, x0, x1, w, z0, z1, mat='armour', tint=(.9, .9, .88), windows=True, roof=None, taper=.0, own=0):
    """A deckhouse, with a row of panes around its upper third."""
    h = z1 - z0
    k.prism([(x0, -w / 2), (x1, -w / 2), (x1, w / 2), (x0, w / 2)], z0, z1, mat, top=roof and roof[0], ttint=roof and roof[1], tint=tint, own=own, batter=taper,
            bevel=0 if taper else min(.03, h * .1), town=roof[2] if roof and len(roof) > 2 else None)
    if windows:
        o = .012 - taper * .72
        a, b = z0 + h * .54, z0 + h * .82
        n = max(2, round(w / .16))
        for i in range(n):
            p, q = -w * .44 + w * .88 * i / n + .012, -w * .44 + w * .88 * (i + 1) / n - .012
            k.poly([(x1 + o, p, a), (x1 + o, q, a), (x1 + o, q, b), (x1 + o, p, b)], 'plain', (.17, .22, .27), dens=.8)

        def side():
            y, n = w / 2 + o, max(1, round((x1 - x0) / .26))
            for i in range(n):
                p, q = lerp(x0 + .05, x1 - .05, i / n) + .02, lerp(x0 + .05, x1 - .05, (i + 1) / n) - .02
                k.poly([(q, y, a), (p, y, a), (p, y, b), (q, y, b)], 'plain', (.17, .22, .27), dens=.8)
        k.mirror(side)


def turret(k, x, z, r=.3, h=.22, guns=2, length=.8, tint=(.6, .63, .66), back=False, own=0, gr=.045, up=4, mat='armour'):
    """A gun house; back: it looks astern."""
    with k.at(x, 0, z, 180 if back else 0):
        P = [(r * 1.05, -r * .55), (r * 1.05, r * .55), (r * .35, r * .9), (-r * .9, r * .75), (-r * .9, -r * .75), (r * .35, -r * .9)]
        k.prism(P, 0, h, mat, tint=tint, batter=r * .1, bevel=h * .12, ttint=(1, 1, 1) if own else tuple(1.12 * c for c in tint), town=own)
        k.mirror(lambda: k.box(-r * .55, -r * .25, r * .30, r * .58, h * .98, h * 1.14, mat, tint=tuple(.8 * c for c in tint)))
        for i in range(guns):
            y = (i - (guns - 1) / 2) * r * .55
            k.pole([(r * .90, y, h * .55), (r * 1.16, y, h * .57)], gr * 1.7, gr * 1.3, 6, 'canvas', (.62, .58, .50))        # the muzzle's cloth bag
            gun(k, r * .85, y, h * .55, length, gr, (.34, .35, .37), up=up, n=6)


def flagstaff(k, x, z, h=.5, w=.42, own=1):
    """A small ensign at the stern."""
    k.pole([(x, 0, z), (x, 0, z + h)], .02, n=3, mat='beam')
    for s in (1, -1):
        p = [(x - w, s * .008, z + h * .55), (x, s * .008, z + h * .5), (x, s * .008, z + h), (x - w, s * .008, z + h * .98)]
        k.poly(p if s < 0 else p[::-1], 'plain', own=own)


def sailor(k, x, y, z, h=1.0, coat=(.78, .60, .38), own=0, hat=None, turn=0, arm=None, seated=False):
    """A small man in a small boat; arm: what his hands hold reaches there."""
    with k.at(x, y, z, turn, h):
        if seated:
            k.mirror(lambda: k.pole([(0, .09, .08), (.26, .10, .10)], .06, n=4, mat='plain', tint=(.45, .36, .27)))
        else:
            k.mirror(lambda: k.pole([(0, .08, 0), (0, .07, .42)], .06, n=4, mat='plain', tint=(.45, .36, .27)))
        o = 0 if seated else .38
        k.lathe([(.15, o), (.17, o + .28), (.08, o + .40)], 6, 'cloth', tint=W if own else coat, own=own, squash=1.25)
        k.lathe([(.05, o + .38), (.10, o + .47), (.09, o + .57), (.02, o + .63)], 6, 'plain', tint=(.86, .62, .44))
        if not hat:         # hair, which leaves the face free
            k.lathe([(.085, o + .42), (.115, o + .52), (.10, o + .60), (.02, o + .66)], 6, 'plain', -.035, 0, tint=(.30, .20, .14))
        if hat:
            k.lathe([(.20, o + .54), (.08, o + .62), (0, o + .68)], 7, 'reed', tint=hat)
        if arm:
            a, b = arm
            k.pole([a, b], .022, n=4, mat='beam', tint=(1.2, 1.1, .9))
            m = tuple(lerp(p, q, .5) for p, q in zip(a, b))
            k.mirror(lambda: k.pole([(0, .14, o + .32), (m[0], m[1] * .5 + .04, m[2])], .035, n=3, mat='plain', tint=(.86, .62, .44)))


def hands(k, spots, z, h=.55, coats=((.80, .76, .64), (.34, .42, .52), (.62, .36, .24)), own=3, skin=(.86, .62, .44)):
    """Men on the deck of a large ship, at (x, y) or (x, y, height); every `own`th wears the owner's colour."""
    for i, (x, y, *high) in enumerate(spots):
        with k.at(x, y, high[0] if high else z, i * 77, h):
            mine = int(own and i % own == 0)
            k.lathe([(.13, 0), (.12, .40)], 5, 'canvas', tint=(.36, .31, .26), dens=.7)
            k.lathe([(.17, .38), (.20, .68), (.08, .80)], 5, 'canvas', tint=W if mine else coats[i % len(coats)], own=mine, squash=1.25, dens=.8)
            k.lathe([(.09, .78), (.11, .90), (.03, 1.0)], 5, 'plain', tint=skin if i % 2 else (.46, .33, .22), dens=.7)
            k.pole([(.02, .22, .70), (.20, .24, .50 if i % 2 else .86)], .05, n=3, mat='canvas', tint=skin)


def portholes(k, shape, x0, x1, n, z, r=.035):
    def side():
        for i in range(n):
            x = lerp(x0, x1, i / max(1, n - 1))
            y = shape.half(shape.at(x)) * 1.0 + .012
            k.poly([(x + r * cos(a), y, z + r * sin(a)) for a in (0, -pi / 3, -2 * pi / 3, -pi, pi * 2 / 3, pi / 3)], 'dark', (.8, .9, 1), dens=.7)
    k.mirror(side)


def anchor(k, shape, x, z, size=.16):
    """An anchor at the bow and the rust that runs down from its pipe."""
    def side():
        y = shape.half(shape.at(x)) + .015
        k.pole([(x, y, z), (x, y + .01, z - size)], size * .10, n=4, mat='plain', tint=(.26, .25, .24))
        k.pole([(x - size * .42, y, z - size * .72), (x, y + .015, z - size), (x + size * .42, y, z - size * .72)], size * .12, n=4, mat='plain', tint=(.26, .25, .24))
    k.mirror(side)


def winch(k, x, y, z, r=.09, w=.26, tint=(.34, .36, .36)):
    k.pole([(x, y - w / 2, z + r * 1.2), (x, y + w / 2, z + r * 1.2)], r, n=7, mat='links', tint=tint)
    for s in (-1, 1):
        k.pole([(x, y + s * w / 2 - .02, z + r * 1.2), (x, y + s * w / 2 + .02, z + r * 1.2)], r * 1.5, n=7, mat='armour', tint=tint)
        k.poly([(x + r * 1.5 * cos(a), y + s * (w / 2 + .02), z + r * 1.2 + r * 1.5 * sin(a)) for a in (0, .9, 1.8, 2.7, 3.6, 4.5, 5.4)][::-s], 'armour', tint)


def vent(k, x, y, z, h=.22, r=.045, tint=(.86, .84, .78)):
    """An air pipe whose mouth looks ahead, red inside."""
    k.pole([(x, y, z), (x, y, z + h), (x + r * 1.2, y, z + h + r * 1.3)], r, n=6, mat='armour', tint=tint, radii=[r * .7, r * .7, r * 1.3])
    k.poly([(x + r * 1.25 - r * .8 * sin(a), y + r * 1.2 * cos(a), z + h + r * 1.35 + r * .8 * sin(a)) for a in (0, 1.05, 2.09, 3.14, 4.19, 5.24)][::-1], 'plain', (.60, .30, .22))


def railing(k, shape, x0, x1, n=6, h=.12, tint=(.75, .76, .74), inset=.03):
    """A wire along the edge of the deck."""
    def side():
        P = [(x, max(.02, shape.half(shape.at(x)) - inset), shape.top(shape.at(x))) for x in (lerp(x0, x1, i / n) for i in range(n + 1))]
        k.pole([(x, y, z + h) for x, y, z in P], .010, n=3, mat='plain', tint=tint)
        for x, y, z in P:
            k.pole([(x, y, z), (x, y, z + h)], .010, n=3, mat='plain', tint=tint)
    k.mirror(side)


def shrouds(k, x, z, y, foot, back=.3, r=.014):
    """Rigging to both sides."""
    def side():
        for d in (-back, back * .3):
            k.pole([(x, .02, z), (x + d, y, foot)], r, n=3, mat='plain', tint=(.30, .25, .2))
    k.mirror(side)


def stay(k, a, b, r=.013):
    k.pole([(a[0], 0, a[1]), (b[0], 0, b[1])], r, n=3, mat='plain', tint=(.30, .25, .2))


def streamer(k, x, z, w=.6, h=.16):
    """A pennant at the masthead, in the owner's colour."""
    for s in (1, -1):
        p = [(x - w, s * .02, z - h * .3), (x, s * .006, z - h), (x, s * .006, z)]
        k.poly(p if s < 0 else p[::-1], 'plain', own=1)


def castle(k, x0, x1, w0, w1, z0, z1, floor=None, own=1, tint=(1.05, .95, .8), crenels=True, mat='hull'):
    """A fighting deck with walls; x0 is the side astern."""
    P = [(x0, -w0 / 2), (x1, -w1 / 2), (x1, w1 / 2), (x0, w0 / 2)]
    f = floor if floor is not None else z0 + (z1 - z0) * .45
    k.prism(P, z0, f, mat, tint=tint, top='planks', ttint=PALE)
    band = f + (z1 - f) * .62
    from kit import inset
    I = inset(P, .05)
    for i in range(4):
        a, b, c, d = P[i], P[(i + 1) % 4], I[(i + 1) % 4], I[i]
        k.poly([(*a, f), (*b, f), (*b, band), (*a, band)], 'paintwood', W if own else tint, own)
        k.poly([(*d, band), (*c, band), (*c, f), (*d, f)], mat, tint, 0, .6)
        k.poly([(*a, band), (*b, band), (*c, band), (*d, band)], mat, PALE, 0, .6)
        if crenels:
            n = max(2, int(((a[0] - b[0]) ** 2 + (a[1] - b[1]) ** 2) ** .5 / .32))
            for j in range(n):
                u, v = (j + .2) / n, (j + .75) / n
                p, q = (tuple(lerp(s, e, t) for s, e in zip(a, b)) for t in (u, v))
                r, s = (tuple(lerp(s, e, t) for s, e in zip(d, c)) for t in (u, v))
                k.poly([(*p, band), (*q, band), (*q, z1), (*p, z1)], mat, PALE, 0, .6)
                k.poly([(*r, z1), (*s, z1), (*s, band), (*r, band)], mat, PALE, 0, .5)
                k.poly([(*p, z1), (*q, z1), (*s, z1), (*r, z1)], mat, PALE, 0, .5)


def ports(k, shape, x0, x1, n, z, size=.13, guns=True, lid=1):
    """Gun ports with open lids along the side."""
    def side():
        for i in range(n):
            x = lerp(x0, x1, i / max(1, n - 1))
            y = shape.half(shape.at(x)) + .02
            k.poly([(x + size / 2, y, z), (x - size / 2, y, z), (x - size / 2, y, z + size), (x + size / 2, y, z + size)], 'dark')
            if lid:
                k.poly([(x + size / 2, y, z + size), (x - size / 2, y, z + size), (x - size / 2, y + size * .8, z + size * 1.3), (x + size / 2, y + size * .8, z + size * 1.3)][::-1], 'plain', own=1, dens=.8)
            if guns:
                k.pole([(x, y - .05, z + size * .45), (x, y + .11, z + size * .5)], .035, n=4, mat='plain', tint=(.3, .3, .3))
    k.mirror(side)
