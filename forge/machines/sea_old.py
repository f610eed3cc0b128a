"""Ships of oar and sail."""
from boats import *  # noqa: F403

# what sailors wear
BRONZE_AGE = (.92, .86, .72), (.76, .44, .28), (.84, .72, .46)
MIDDLE_AGES = (.46, .38, .28), (.56, .56, .50), (.62, .36, .22)
GUNPOWDER_AGE = (.90, .86, .76), (.44, .30, .22), (.34, .36, .40)


def trireme(k, L, H, B):
    S = hull(k, Shape(L * .86, 1.05, .92, .80, bow=.35, stern=.75, sharp=3, blunt=3, rake=.03, middle=-.06 * L),
             tint=PITCH, band=PAINTED, bands={1: ('hull', (1.5, 1.15, .75), 0)}, low=TARRED, n=10)
    k.pole([(L * .34, 0, .30), (L / 2, 0, .34)], .13, .05, 6, 'plain', (1.0, .72, .30))        # the ram
    k.mirror(lambda: k.poly([(L * .335, .15, .85), (L * .30, .22, .85), (L * .30, .22, 1.0), (L * .335, .15, 1.0)], 'plain', (1, 1, .95)))  # its eyes
    k.pole([(S.x(-.96), 0, S.top(-1) - .1), (S.x(-1.02), 0, S.top(-1) + .35), (S.x(-.9), 0, S.top(-1) + .62)], .10, .04, 5, 'plain', GOLD)
    k.mirror(lambda: k.box(S.x(-.72), S.x(.62), .50, .68, .86, .98, 'planks', tint=PALE))       # the outrigger
    for y0, z, low in ((.66, .92, .22), (.52, .66, .20)):
        oars(k, S.x(-.66), S.x(.56), 13 if z > .8 else 12, y0, z, B / 2 if z > .8 else B / 2 - .35, low)
    mast(k, .15, .8, H, .06)
    square_sail(k, .19, 1.50, H - .12, B * .72, .4, stripes=3, own=(0, 1, 0))
    shrouds(k, .15, H - .3, .5, .9, .8)
    hands(k, [(S.x(t), y) for t in (-.52, -.32, -.12, .16, .36) for y in (-.36, .36)], .84, .56, BRONZE_AGE, 4)
    hands(k, [(S.x(-.60), 0), (S.x(.62), 0)], .88, .66, BRONZE_AGE, 1)
    k.box(-.5, 1.2, -.22, .22, .86, .95, 'planks', tint=PALE)
    k.box(S.x(-.86), S.x(-.7), -.25, .25, 1.05, 1.5, 'cloth', tint=W, own=1)



def reed_boat(k, L, H, B):
    """A crescent of bound reeds."""
    S = Shape(L, B, .34, .26, bow=.62, stern=.84, sharp=2.4, blunt=2.4, rake=.05, counter=.05)
    n, half = 22, lambda t: max(.045, S.half(t))

    def ring(t):
        x, y, z, h = S.x(t), half(t), S.top(t), min(.34, .12 + S.half(t) * .7)
        return [(x, y * .5, z - .06), (x, y * .8, z), (x, y, z - h * .3), (x, y * .8, z - h * .8), (x, 0, z - h)]
    T = [-1 + 2 * i / n for i in range(n + 1)]
    k.mirror(lambda: k.skin([ring(t) for t in T], 'bale', (.95, .92, .8)))
    k.skin([[(S.x(t), -half(t) * .5, S.top(t) - .06), (S.x(t), half(t) * .5, S.top(t) - .06)] for t in T], 'bale', (.8, .76, .62))
    for t in (-.84, -.66, -.48, -.2, .2, .44, .62, .8):
        x = S.x(t)
        own = int(abs(t) > .7)
        k.mirror(lambda: k.skin([[(x + d, y * 1.05 + .008, z + .012) for _, y, z in ring(t)] for d in (-.035, .035)], 'plain', W if own else (.45, .30, .18), own))
    sailor(k, -.25, 0, .24, 1.0, own=1, arm=((.25, .2, .95), (-.35, .42, -.02)), seated=True)
    sailor(k, .82, -.04, .27, .92, (.62, .42, .26), arm=((.30, .10, .52), (.10, .30, -.12)), seated=True)
    for i in range(6):          # a net beside the basket
        k.lathe([(0, .30), (.04, .335), (0, .37)], 5, 'plain', .12 + .10 * cos(i), .10 * sin(i), tint=(1.0, .80, .50))
    k.lathe([(.13, .25), (.10, .32), (0, .35)], 8, 'reed', .12, 0, tint=(.60, .72, .66))
    k.mirror(lambda: k.pole([(-1.0, .10, .32), (-.45, .16, .27), (.2, .16, .27)], .018, n=4, mat='beam'))         # fishing poles
    for i in range(5):
        k.pole([(.36 + i * .04, -.10 + i * .05, .44), (.52 + i * .03, -.08 + i * .045, .47)], .022, n=4, mat='plain', tint=(.66, .74, .78))
    k.lathe([(.14, .24), (.19, .42), (.16, .42)], 7, 'reed', .45, 0)
    k.lathe([(.15, .39), (0, .46)], 7, 'plain', .45, 0, tint=(.66, .74, .78))


def fishing_canoe(k, L, H, B):
    """A hollowed trunk and a man with a spear."""
    hull(k, Shape(L, B * .83, .30, .13, bow=.20, stern=.14, sharp=2.6, blunt=2.6, rake=.08, counter=.08), 'bark', (1.25, 1.0, .8),
         ('plain', (.52, .36, .24)), band=('plain', W, 1), rail=.05, n=18)
    sailor(k, -.05, 0, .13, 1.02, (.62, .42, .26), arm=((.42, .1, .62), (-.25, -.1, 1.25)))
    sailor(k, -.72, 0, .16, .9, own=1, arm=((.3, .16, .5), (.1, .34, -.16)), seated=True)
    sailor(k, .95, .02, .17, .86, (.70, .56, .36), arm=((.30, .16, .5), (.1, .33, -.16)), seated=True)
    for x in (-.38, .28, .75):
        k.beam((x, -.17, .25), (x, .17, .25), .07, .03, 'planks', PALE)
    k.lathe([(.11, .14), (.09, .22), (0, .26)], 8, 'reed', .22, 0, tint=(.60, .72, .66))
    for i in range(6):
        k.lathe([(0, .20), (.035, .235), (0, .27)], 5, 'plain', .22 + .08 * cos(i), .08 * sin(i), tint=(1.0, .80, .50))
    for i in range(4):
        k.pole([(.50 + i * .03, -.06 + i * .04, .32), (.63, -.05 + i * .035, .35)], .020, n=4, mat='plain', tint=(.66, .74, .78))
    k.lathe([(.10, .12), (.14, .30), (.11, .30)], 6, 'reed', .55, 0)
    k.lathe([(.12, .28), (0, .34)], 6, 'plain', .55, 0, tint=(.70, .78, .82))


def transport_raft(k, L, H, B):
    """Tied trunks, a hut of reed and a mat for a sail."""
    n = 8
    for i in range(n):
        y = (i - (n - 1) / 2) * (B - .1) / n
        a = .25 * abs(i - (n - 1) / 2) / n + k.rng.uniform(0, .12)
        r = B / n * .52
        k.pole([(-L / 2 + a, y, .17), (L / 2 - a, y, .17)], r, n=6, mat='bark', tint=(1.35, 1.2, 1))
        for s in (-1, 1):
            k.poly([(s * (L / 2 - a) + s * .004, y + s * r * cos(q), .17 + r * sin(q)) for q in (0, 1.05, 2.1, 3.14, 4.2, 5.2)], 'plain', (.88, .70, .46))
    for x in (-1.1, 0, 1.1):
        k.beam((x, -B / 2 + .04, .29), (x, B / 2 - .04, .29), .09, .07, 'beam', PALE)
    with k.at(-.95, 0, .28):
        k.box(-.42, .42, -.5, .5, 0, .45, 'wattle', cap=False)
        k.slope((-.5, -.62, .40), (.5, -.62, .40), (.5, 0, .85), (-.5, 0, .85), 'thatch', 2, sag=.02, seg=1)
        k.slope((.5, .62, .40), (-.5, .62, .40), (-.5, 0, .85), (.5, 0, .85), 'thatch', 2, sag=.02, seg=1)
        k.poly([(.42, -.5, .45), (.42, .5, .45), (.42, 0, .82)], 'wattle')
    mast(k, .28, .25, H, .06)
    square_sail(k, .30, .75, H - .12, B - .2, .25, stripes=3, own=(1, 0, 1), rows=4)
    hands(k, [(.02, -.42), (-1.50, -.34), (1.50, .30)], .30, .60, BRONZE_AGE)
    k.mirror(lambda: [k.pole([(x, B / 2 - .12, .17), (x, B / 2 - .04, .30), (x, B / 2 - .22, .33)], .022, n=4, mat='plain', tint=(.95, .82, .55)) for x in (-1.1, -.55, 0, .55, 1.1)])          # ropes round the trunks
    k.beam((-L / 2 + .02, .10, .75), (-L / 2 + .62, .02, .40), .05, .05, 'beam', PALE)          # the steering oar
    k.lathe([(.26, .34), (.22, .40), (.14, .42)], 8, 'plain', .05, .42, tint=(.95, .82, .55))        # a coil
    shrouds(k, .28, H - .35, B / 2 - .12, .30, .4)
    k.put(lambda q: (q.crate(0, 0, 0, .34), q.sack(.38, .15, 0, .15), q.jar(.1, -.42, 0, .13, .36), q.jar(.42, -.3, 0, .13, .36)), .95, 0, .3)


def war_galley(k, L, H, B):
    """One row of oars, a ram, and a great striped sail."""
    S = hull(k, Shape(L * .9, 1.25, .95, .75, bow=.45, stern=.85, sharp=2.8, blunt=2.6, rake=.04, middle=-.05 * L),
             tint=CEDAR, band=PAINTED, low=TARRED)
    k.pole([(L * .36, 0, .28), (L / 2, 0, .32)], .12, .04, 6, 'plain', (1.0, .72, .30))
    k.pole([(S.x(-.95), 0, S.top(-1) - .2), (S.x(-1.0), 0, S.top(-1) + .3), (S.x(-.86), 0, S.top(-1) + .55)], .10, .04, 5, 'plain', GOLD)
    k.pole([(S.x(.96), 0, S.top(1) - .25), (S.x(1.0), 0, S.top(1) + .3), (S.x(.92), 0, S.top(1) + .42)], .08, .04, 5, 'plain', GOLD)
    oars(k, S.x(-.55), S.x(.5), 8, .62, .86, B / 2 - .25, .2, blade=.09, r=.045)
    shields(k, S, S.x(-.6), S.x(.5), 8, .14, .98)
    mast(k, .1, .7, H, .07)
    square_sail(k, .14, 1.45, H - .12, B - .12, .45, stripes=5, own=(1, 0, 1, 0, 1))
    shrouds(k, .1, H - .3, .55, .9, .9)
    hands(k, [(S.x(t), y) for t in (-.42, -.14, .14, .40) for y in (-.34, .34)], .76, .60, BRONZE_AGE, 4)
    hands(k, [(S.x(-.70), 0, 1.02), (S.x(.66), 0, .88)], .8, .68, BRONZE_AGE, 1)


def fishing_boat(k, L, H, B):
    """A round little boat under one sail, with its net."""
    hull(k, Shape(L, .98, .52, .34, bow=.26, stern=.26, sharp=2.4, blunt=2.4, rake=.07, counter=.07), tint=PITCH, band=PAINTED, low=TARRED, n=14)
    mast(k, .2, .3, H, .045)
    square_sail(k, .22, .98, H - .10, B - .12, .28, stripes=3, own=(0, 1, 0), rows=4)
    k.lathe([(.27, .38), (.24, .52), (0, .60)], 7, 'reed', -.55, 0, tint=(.60, .72, .66), jit=.12)          # the net
    k.lathe([(.13, .36), (.16, .56), (.14, .56)], 7, 'reed', .78, 0)
    k.lathe([(.14, .53), (0, .60)], 7, 'plain', .78, 0, tint=(.70, .78, .82))
    sailor(k, -1.0, 0, .42, .9, (.80, .5, .3), hat=(1.1, 1, .8), seated=True, arm=((-.1, 0, .35), (-.5, .1, .15)))
    sailor(k, .48, .12, .36, .88, own=1, arm=((.34, .16, .72), (.55, .34, .10)))
    k.mirror(lambda: k.beam((-.1, .44, .52), (-.42, .86, .18), .10, .03, 'plain', (1.25, 1.12, .9)))         # oars, laid in
    hands(k, [(.86, -.14), (-.12, .20)], .36, .60, BRONZE_AGE)
    for x, y in ((.30, -.24), (.52, -.26)):
        k.lathe([(.08, .36), (.10, .48), (.09, .48)], 7, 'reed', x, y)
        k.lathe([(.09, .47), (0, .52)], 7, 'plain', x, y, tint=(.70, .78, .82))
    for x in (-.28, .12, .95):
        k.beam((x, -.40, .42), (x, .40, .42), .14, .04, 'planks', PALE)          # thwarts
    for i in range(7):          # floats of the net
        a = i * .9
        k.lathe([(0, .44), (.05, .48), (0, .52)], 5, 'plain', -.55 + .26 * cos(a), .26 * sin(a), tint=(1.0, .80, .50))
    shrouds(k, .2, H - .3, .42, .5, .4)
    stay(k, (.2, H - .15), (L / 2 - .08, .72))


def transport_galley(k, L, H, B):
    """A fat merchant with jars on deck and the widest of sails."""
    S = hull(k, Shape(L, 1.75, .98, .72, bow=.50, stern=.62, sharp=3, blunt=3, rake=.07, counter=.06), tint=PITCH, band=PAINTED, low=TARRED)
    k.pole([(S.x(-.97), 0, S.top(-1) - .2), (S.x(-1.0), 0, S.top(-1) + .25), (S.x(-.88), 0, S.top(-1) + .42)], .09, .05, 5, 'plain', CREAM)
    mast(k, .35, .7, H, .08)
    square_sail(k, .40, 1.62, H - .14, B - .12, .5, stripes=5, own=(0, 0, 1, 0, 0))
    shrouds(k, .35, H - .3, .8, .95, .8)
    house(k, -2.05, -1.25, .95, .8, 1.42, 'planks', PALE, False, ('cloth', W, 1))
    for x, y in ((-.8, .35), (-.8, -.05), (-.8, -.42), (-.42, .2), (-.42, -.22), (1.1, .25), (1.1, -.2), (1.45, 0)):
        k.jar(x, y, .74, .17, .48, (.86, .50, .30))
    hands(k, [(-1.05, .62), (.75, -.42), (1.75, .1), (-2.35, .0, .98), (.05, .58)], .74, .66, BRONZE_AGE)


def cog(k, L, H, B, beam, fore=False, aft=True, war=False, own=(0, 1, 0), n=8):
    """High clinker sides and one square sail."""
    top = L * .205
    S = hull(k, Shape(L, beam, top, top * .62, bow=top * .55, stern=top * .38, sharp=3.2, blunt=3.4, transom=.35, rake=.10, counter=.06),
             tint=GREY_OAK, deck=('planks', (1.2, 1.3, 1.4)), band=None if war else PAINTED, low=TARRED, n=n)
    def wales():
        for f in (.32, .52):
            k.pole([(S.x(t), S.half(t) * (1.02 - f * .04) + .01, S.top(t) * (1 - f)) for t in (-.96, -.5, 0, .5, .8)], .04, n=3, mat='plain', tint=(.42, .30, .2))
    k.mirror(wales)
    if aft:
        castle(k, S.x(-1.0), S.x(-.48), beam * .78, beam * .95, S.top(-.8) - .1, S.top(-.8) + L * .13, own=1, crenels=war, tint=GREY_OAK)
    if fore:
        castle(k, S.x(.52), S.x(.98), beam * .72, beam * .30, S.top(.72) - .05, S.top(.8) + L * .12, own=1, tint=GREY_OAK)
    mast(k, .05 * L, top * .6, H, .03 + L * .01)
    if war:             # the crow's nest
        k.lathe([(.16, H - .62), (.26, H - .36), (.22, H - .36)], 8, 'planks', .05 * L, 0, tint=PALE)
        k.lathe([(.22, H - .42), (0, H - .42)], 8, 'planks', .05 * L, 0, tint=PALE)
    z1 = H - (.72 if war else .16)
    square_sail(k, .05 * L + .05, top + L * .05, z1, B - .12, L * .07, stripes=3 if len(own) == 3 else 5, own=own)
    shrouds(k, .05 * L, z1, beam * .47, top, L * .14)
    stay(k, (.05 * L, H - .1), (L * .48, S.top(1)))
    return S


def fishing_cog(k, L, H, B):
    cog(k, L, H, B, 1.22, aft=False, n=14)
    k.lathe([(.32, .5), (.27, .72), (0, .80)], 7, 'reed', -.75, 0, tint=(.60, .72, .66), jit=.12)
    for x, y in ((.75, .2), (.75, -.2), (1.05, 0)):
        k.barrel(x, y, .48, .13, .32)
    sailor(k, -1.25, 0, .58, .85, (.75, .45, .3), hat=(1.1, 1, .8))
    hands(k, [(.42, .22), (-.28, -.24), (1.28, 0, .62)], .50, .66, MIDDLE_AGES)
    for x, y in ((.05, .28), (-.22, .26)):
        k.lathe([(.09, .48), (.12, .62), (.11, .62)], 7, 'reed', x, y)
        k.lathe([(.11, .60), (0, .67)], 7, 'plain', x, y, tint=(.70, .78, .82))
    for i in range(7):
        k.lathe([(0, .62), (.05, .66), (0, .70)], 5, 'plain', -.75 + .30 * cos(i * .9), .30 * sin(i * .9), tint=(1.0, .80, .50))


def transport_cog(k, L, H, B):
    cog(k, L, H, B, 1.95, own=(0, 0, 1, 0, 0))
    for x, y in ((-.75, .45), (-.75, -.4), (-.35, .1), (1.15, .35), (1.2, -.25)):
        k.crate(x, y, .68, .42, tint=PALE)
    for x, y in ((-.3, -.5), (1.6, 0), (.8, .55)):
        k.barrel(x, y, .68, .18, .42)
    hands(k, [(.55, -.35), (-1.25, .25), (2.05, .1, .85), (-.05, .62), (-2.0, -.15, 1.32), (-2.15, .35, 1.32), (.05, -.62)], .70, .68, MIDDLE_AGES)
    k.sack(.95, .05, .70, .16)


def war_cog(k, L, H, B):
    S = cog(k, L, H, B, 1.9, True, True, True, (1, 0, 1, 0, 1))
    shields(k, S, S.x(-.4), S.x(.45), 6, .15)
    streamer(k, .05 * L, H, .9, .2)
    deck = L * .205 * .62
    hands(k, [(.9, .30), (-.55, -.45), (-.35, .42), (1.15, -.25), (-2.1, .35, 1.62), (-2.4, -.3, 1.62), (2.3, .0, 1.55)], deck, .70, MIDDLE_AGES)


def fishing_caravel(k, L, H, B):
    """Two slanting sails."""
    hull(k, Shape(L, 1.36, .74, .5, bow=.36, stern=.44, sharp=2.8, blunt=3.2, transom=.45, rake=.12, counter=.05), tint=OAK, deck=('deck', W), band=PAINTED, low=TARRED, n=14)
    mast(k, .45, .5, H - .35, .055)
    mast(k, -1.15, .7, H * .74, .045)
    lateen(k, .50, H * .60, 2.7, 54, stripe=.76)
    lateen(k, -1.0, H * .54, 1.7, 54, stripe=.76)
    k.lathe([(.3, .5), (.26, .70), (0, .78)], 7, 'reed', -.35, 0, tint=(.60, .72, .66), jit=.12)
    k.mirror(lambda: k.barrel(1.05, .2, .55, .12, .3))
    hands(k, [(-.75, -.28), (.15, .3), (-1.55, .1, .66), (.80, -.16), (-.62, .30), (1.30, .0, .62)], .52, .66, GUNPOWDER_AGE)
    shrouds(k, .45, H - .7, .52, .74, .4)
    shrouds(k, -1.15, H * .66, .42, .78, .3)
    stay(k, (.45, H - .4), (L / 2 - .1, 1.05))
    k.crate(.62, .10, .52, .24, tint=PALE)
    for i in range(7):
        k.lathe([(0, .60), (.05, .64), (0, .68)], 5, 'plain', -.35 + .28 * cos(i * .9), .28 * sin(i * .9), tint=(1.0, .80, .50))
    for x, y in ((-.05, -.30), (.22, -.28)):
        k.lathe([(.09, .50), (.12, .64), (.11, .64)], 7, 'reed', x, y)
        k.lathe([(.11, .62), (0, .69)], 7, 'plain', x, y, tint=(.70, .78, .82))


def ship(k, L, H, B, beam, top, castles, masts, deck=None, bow=.35, stern=.5, paint=OAK, band=1, n=9):
    """A hull with castles and several masts. masts: (x, top, [(foot, head, width, stripes)]) as shares of length, height and box."""
    S = hull(k, Shape(L * .90, beam, top, deck or top * .72, bow=bow, stern=stern, sharp=3.2, blunt=3.6, transom=.5, rake=.10, counter=.05, middle=-.05 * L),
             tint=paint, deck=('deck', W), band=PAINTED if band else None, bands={1: ('hull', (1.30, 1.36, 1.15), 0)}, low=TARRED, n=n)
    k.pole([(S.x(.9), 0, S.top(1) - .05), (L / 2, 0, S.top(1) + L * .045)], .06, .035, 5, 'beam')
    for x0, x1, w0, w1, h in castles:
        t = (x0 + x1) / 2
        castle(k, S.x(x0), S.x(x1), S.half(x0) * 2 * w0, S.half(x1) * 2 * w1, S.top(t) - .12, S.top(t) + h, own=1, crenels=False, tint=(1.15, 1.0, .78))
    for x, high, sails in masts:
        mast(k, x * L, top * .7, high * H, .07)
        for z0, z1, width, own in sails:
            square_sail(k, x * L + .05, z0 * H, z1 * H, width * B - .1, L * .045, stripes=len(own), own=own, rows=2 if z1 - z0 < .25 else 3)
        shrouds(k, x * L, high * H * .9, beam * .46, top, .5)
    return S


def transport_carrack(k, L, H, B):
    """Round belly, towering castles."""
    ship(k, L, H, B, 1.9, 1.15, [(-.98, -.40, .95, 1, .95), (.50, .96, .95, 1.1, .70)],
         [(.06, .97, [(.42, .76, 1, (0, 1, 0)), (.80, .94, .55, (0,))]), (.30, .80, [(.48, .74, .66, (0,))])], bow=.55, stern=.6)
    mast(k, -.32 * L, 1.9, H * .74, .05)
    lateen(k, -.31 * L, H * .60, 1.9, 52, own=0)
    streamer(k, .06 * L, H, .9, .2)
    for x, y in ((-.3, .4), (-.3, -.35), (.85, .2)):
        k.crate(x, y, .85, .4, tint=PALE)
    for x, y in ((.35, .52), (.50, .28)):
        k.barrel(x, y, .84, .13, .32)
    hands(k, [(.15, -.45), (.80, -.35), (-.75, .1), (-1.9, .35, 2.02), (-2.3, -.3, 2.02), (1.75, .1, 1.85), (2.15, -.2, 1.85), (-2.05, .0, 2.02)], .84, .62, GUNPOWDER_AGE)


def galleon(k, L, H, B):
    """Long, low before and high behind, with two rows of guns."""
    S = ship(k, L, H, B, 1.75, 1.12, [(-.99, -.52, .9, 1, .85), (.56, .86, .95, 1, .30)],
             [(.04, 1.0, [(.36, .66, 1, (1, 0, 1)), (.70, .88, .68, (0,))]), (.27, .90, [(.38, .62, .84, (1, 0, 1)), (.66, .82, .56, (0,))])],
             bow=.22, stern=.62, n=10)
    mast(k, -.25 * L, 1.6, H * .80, .05)
    lateen(k, -.24 * L, H * .60, 2.1, 52, own=0)
    ports(k, S, S.x(-.62), S.x(.62), 9, .62)
    ports(k, S, S.x(-.7), S.x(-.2), 4, .95, .11, lid=0)
    k.mirror(lambda: k.lathe([(.05, S.top(-.8) + .60), (.11, S.top(-.8) + .95), (.03, S.top(-.8) + 1.08)], 6, 'lamp', S.x(-.98), .38))
    streamer(k, .04 * L, H, 1.1, .22)
    hands(k, [(.75, .35), (.45, -.4), (-.35, .42), (-.85, -.3), (1.6, .3), (-2.3, .3, 2.02), (-2.75, -.25, 2.02), (2.2, 0, 1.35)], .82, .58, GUNPOWDER_AGE)


SHIPS = dict(reed_boat=reed_boat, fishing_canoe=fishing_canoe, transport_raft=transport_raft, war_galley=war_galley, fishing_boat=fishing_boat,
             transport_galley=transport_galley, trireme=trireme, fishing_cog=fishing_cog, transport_cog=transport_cog, war_cog=war_cog,
             fishing_caravel=fishing_caravel, transport_carrack=transport_carrack, galleon=galleon)
