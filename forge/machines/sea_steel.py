"""Ships of iron and steel, from the first steamers to those to come."""
from boats import *  # noqa: F403
from planes import propeller
from parts import profile

RUST, NAVY, MIST, SNOW = (.52, .25, .20), (.52, .57, .61), (.68, .72, .76), (.88, .92, .95)
TEAK, DECK = ('planks', (1.15, 1.0, .82)), ('plain', (.44, .46, .47))
ORANGE = (.95, .48, .18)
LIGHT = 'glow'


def steel(k, L, beam, top, paint=NAVY, deck=TEAK, bow=.18, stern=.03, band=True, sharp=2.0, blunt=4, transom=.45, rake=.07, low=RUST, rail=0, depth=None, n=10, own=1, mat='plain'):
    """A steel hull: red below, a strake in the owner's colour above."""
    S = Shape(L, beam, top, depth, bow=bow, stern=stern, sharp=sharp, blunt=blunt, transom=transom, rake=rake, counter=.03)
    return hull(k, S, mat, paint, deck, ('plain', W, own) if band else None, rail or .04, n, ('plain', low, 0), fat=.96)


def davits(k, x, y, z, tint=(.9, .9, .86)):
    """A lifeboat on each side."""
    k.mirror(lambda: k.put(lambda q: q.tube([(-.24, 0), (-.12, 0), (.12, 0), (.24, 0)], (.02, .07, .07, .02), 5, tint=tint, squash=.8), x, y, z))


def tripod(k, x, z0, z1, r=.035, tint=(.40, .42, .44), yard=.3):
    k.pole([(x, 0, z0), (x, 0, z1)], r, r * .5, 4, 'plain', tint)
    if yard:
        k.pole([(x, -yard, lerp(z0, z1, .72)), (x, yard, lerp(z0, z1, .72))], .018, n=3, mat='plain', tint=tint)


def radar(k, x, z, w=.34, h=.16, tint=(.82, .84, .85)):
    k.box(x - .03, x + .03, -w / 2, w / 2, z, z + h, 'plain', tint=tint)


def steam_trawler(k, L, H, B):
    """Paddles at its sides and a tall thin chimney."""
    hull(k, Shape(L, 1.05, .70, .52, bow=.26, stern=.12, sharp=2.4, blunt=3, transom=.3, rake=.06, counter=.05), 'plain', (.30, .31, .33), ('planks', PALE),
             ('plain', W, 1), low=('plain', RUST, 0))

    def paddle():
        y0, y1, r = .48, B / 2, .44
        a = [(-.05 + r * cos(i * pi / 6), .62 + r * .92 * sin(i * pi / 6)) for i in range(7)]
        profile(k, [*a, (-.05 - r, .45), (-.05 + r, .45)], (y1 - y0) / 2, 'planks', (1.25, 1.15, 1), y=(y0 + y1) / 2, top=('plain', W, 1))
        k.poly([(-.05 + r * .62 * cos(i * pi / 6), y1 + .006, .62 + r * .55 * sin(i * pi / 6)) for i in range(7)][::-1], 'plain', W, 1)
    k.mirror(paddle)
    house(k, -.95, -.45, .55, .52, 1.08, 'planks', (1.4, 1.3, 1.15), True, ('plain', (.6, .35, .25)))
    funnel(k, .05, .5, H, .12, (.25, .25, .26), squash=1)
    mast(k, 1.05, .5, 1.5, .04)
    k.pole([(1.05, 0, .72), (.45, .3, 1.3)], .025, n=3)
    k.lathe([(.24, .5), (.2, .66), (0, .72)], 7, 'reed', .7, 0, tint=(.60, .72, .66), jit=.12)
    k.mirror(lambda: k.barrel(1.35, .17, .55, .1, .26))
    k.lathe([(.22, .54), (.18, .70), (0, .75)], 7, 'reed', -1.45, 0, tint=(.60, .72, .66), jit=.12)


def steam_transport(k, L, H, B):
    """Holds before and behind, one tall chimney."""
    steel(k, L, B, .78, (.24, .25, .27), ('planks', PALE), bow=.22, stern=.12, transom=.25, blunt=3)
    house(k, -.55, .45, B * .66, .76, 1.16, 'plain', (.93, .90, .82), True, ('plain', (.62, .42, .30)))
    house(k, .12, .42, B * .6, 1.16, 1.42, 'plain', (.93, .90, .82), True, ('plain', W, 1))
    funnel(k, -.2, 1.12, H, .17, (.85, .45, .25), squash=.85)
    for x in (1.45, -1.5):
        mast(k, x, .75, H * .93, .035)
        for s in (-1, 1):
            k.pole([(x, 0, .95), (x + s * .62, .1 * s, 1.45)], .02, n=3)
        for s in (-.42, .42):
            k.box(x + s - .24, x + s + .24, -.22, .22, .78, .90, 'planks', tint=(.75, .68, .6))
    davits(k, -.25, B * .36, 1.2)
    flagstaff(k, -L / 2 + .12, .9, .45)


def ironclad(k, L, H, B):
    """A low armoured castle with sloping sides between two turrets."""
    steel(k, L, B, .58, (.36, .37, .40), TEAK, bow=.06, stern=.05, transom=.15, blunt=2.6, sharp=2.4, rake=-.03, mat='iron')
    P = [(-1.35, -.62), (1.25, -.62), (1.55, -.35), (1.55, .35), (1.25, .62), (-1.35, .62), (-1.6, .35), (-1.6, -.35)]
    k.prism(P, .56, 1.02, 'iron', batter=.16, tint=(1.15, 1.15, 1.18), top='planks', ttint=PALE)
    k.mirror(lambda: [k.pole([(x, .50, .76), (x, .74, .76)], .055, n=5, mat='plain', tint=(.2, .2, .2)) for x in (-.9, -.3, .3, .9)])
    for x, back in ((2.25, False), (-2.3, True)):
        k.lathe([(.46, .56), (.46, .92)], 10, 'iron', x, 0, tint=(1.25, 1.25, 1.25))
        k.poly([(x + .46 * cos(i * pi / 5), .46 * sin(i * pi / 5), .92) for i in range(10)], 'plain', own=1)
        for y in (-.15, .15):
            gun(k, x + (-.4 if back else .4), y, .76, .62, .065, (.2, .2, .21), turn=180 if back else 0)
    funnel(k, -.35, 1.0, H - .35, .24, (.75, .60, .35))
    house(k, .45, .95, .62, 1.0, 1.35, 'plain', (.9, .84, .7), True, ('plain', (.5, .35, .25)))
    for x in (1.25, -1.2):
        mast(k, x, 1.0, H, .045)
        k.pole([(x, -.42, H - .35), (x, .42, H - .35)], .022, n=3)
    flagstaff(k, -L / 2 + .15, .6, .5)


def torpedo_boat(k, L, H, B):
    """Small, thin and low, with tubes on deck."""
    steel(k, L, B, .52, (.42, .46, .48), DECK, bow=.10, stern=-.02, transom=.5, sharp=1.8)
    house(k, .35, .85, .42, .52, .90, 'plain', NAVY, True, ('plain', W, 1))
    k.tube([(.8, .56), (1.5, .60), (1.9, .57)], (.20, .20, .05), 7, tint=(.45, .5, .52), squash=.6)
    for x in (-.05, -.55):
        funnel(k, x, .5, 1.05, .11, NAVY, squash=.9, lean=-.12)
    for x, t in ((-1.15, 12), (-1.85, -12)):
        with k.at(x, 0, .62, t):
            k.mirror(lambda: k.tube([(-.4, .11, .06), (.42, .11, .06)], (.075, .075), 6, tint=(.40, .43, .45)))
    tripod(k, .2, .5, H, .025, yard=.16)
    gun(k, 1.2, 0, .74, .38, .03)
    flagstaff(k, -L / 2 + .08, .5, .38, .32)


def battleship(k, L, H, B):
    """Four great turrets and a tower."""
    steel(k, L, B, .66, NAVY, TEAK, bow=.20, stern=.02, sharp=2.0, n=12)
    house(k, -1.45, 1.35, B * .62, .66, .92, 'plain', MIST, False, ('plain', (.50, .53, .55)))
    turret(k, 2.95, .78, .40, .20, 3, .95, NAVY, own=1)
    turret(k, 1.95, .94, .40, .20, 3, .95, NAVY)
    k.lathe([(.30, .64), (.30, .96)], 8, 'plain', 1.95, 0, tint=NAVY)
    turret(k, -2.2, .90, .40, .20, 3, .95, NAVY, back=True)
    k.lathe([(.30, .64), (.30, .94)], 8, 'plain', -2.2, 0, tint=NAVY)
    turret(k, -3.2, .70, .40, .20, 3, .95, NAVY, back=True, own=1)
    house(k, .65, 1.2, .62, .9, 1.25, 'plain', MIST)
    house(k, .72, 1.08, .42, 1.25, 1.62, 'plain', MIST, True, ('plain', W, 1))
    tripod(k, .85, 1.6, H, .04)
    for x in (.28, -.38):
        funnel(k, x, .9, 1.52, .22, NAVY, squash=.7)
    house(k, -1.25, -.85, .5, .9, 1.22, 'plain', MIST)
    tripod(k, -1.0, 1.2, 1.85, .03)

    def side():
        for x in (-.9, -.45, 0, .45, .9):
            with k.at(x, B * .36, .76, 60):
                k.box(-.09, .09, -.09, .09, 0, .13, 'plain', tint=NAVY)
                gun(k, .08, 0, .07, .24, .022, n=4)
    k.mirror(side)
    davits(k, -.1, .40, .98)
    flagstaff(k, -L / 2 + .15, .66, .5)


def destroyer(k, L, H, B):
    """Two raked chimneys, a high bow, guns with shields."""
    steel(k, L, B, .54, (.60, .65, .68), DECK, bow=.28, stern=0, sharp=1.7, n=11)
    turret(k, 2.35, .70, .22, .18, 1, .5, MIST, own=1, gr=.035)
    turret(k, 1.75, .82, .22, .18, 1, .5, MIST, gr=.035)
    house(k, .85, 1.95, B * .55, .55, .82, 'plain', MIST, False, ('plain', (.50, .53, .55)))
    house(k, .85, 1.35, .5, .82, 1.2, 'plain', MIST, True, ('plain', W, 1))
    tripod(k, .7, .8, H, .035, yard=.22)
    for x in (.2, -.75):
        funnel(k, x, .52, 1.15, .18, MIST, squash=.75, lean=-.14)
    for x in (-.28, -1.35):
        with k.at(x, 0, .58, 20):
            for y in (-.14, 0, .14):
                k.tube([(-.3, y, .08), (.32, y, .08)], (.06, .06), 5, tint=(.42, .45, .46))
    house(k, -2.3, -1.7, .5, .54, .78, 'plain', MIST, False)
    turret(k, -2.0, .78, .20, .17, 1, .48, MIST, back=True, gr=.035)
    turret(k, -2.75, .55, .20, .17, 1, .48, MIST, back=True, own=1, gr=.035)
    flagstaff(k, -L / 2 + .1, .52, .42)


def landing_craft(k, L, H, B):
    """An open box with a ramp for a bow and men in it."""
    w, z = B / 2, .95
    paint = (.50, .55, .50)
    k.mirror(lambda: profile(k, [(-L / 2, .12), (-L / 2 + .3, 0), (1.75, 0), (2.25, .55), (2.25, z + .12), (-.9, z), (-L / 2, z)], .09, 'plain', paint, y=w - .09,
                             top=('plain', W, 1)))
    k.poly([(-L / 2, -w, .1), (2.3, -w, .1), (2.3, w, .1), (-L / 2, w, .1)][::-1], 'plain', RUST)
    k.poly([(-.95, -w + .1, .40), (2.2, -w + .1, .40), (2.2, w - .1, .40), (-.95, w - .1, .40)], 'planks', (.9, .85, .75))
    k.prism([(-L / 2, -w + .02), (-.95, -w + .02), (-.95, w - .02), (-L / 2, w - .02)], .1, z, 'plain', tint=paint, top='plain', ttint=(.42, .45, .42))
    profile(k, [(2.1, .35), (2.22, .28), (L / 2, 1.25), (L / 2 - .08, 1.25)], w - .04, 'corrugated', paint)
    k.poly([(2.33, -.34, .6), (2.33 + .17, -.34, 1.02), (2.5, .34, 1.02), (2.33, .34, .6)][::-1], 'plain', own=1)
    house(k, -1.95, -1.35, .7, z, H - .25, 'plain', (.58, .63, .58), True, ('plain', W, 1))
    tripod(k, -2.1, z, H, .025, yard=.15)
    k.mirror(lambda: gun(k, -1.15, .5, z + .18, .35, .028))
    k.mirror(lambda: k.pole([(-1.15, .5, z), (-1.15, .5, z + .2)], .04, n=4, mat='plain', tint=NAVY))
    for i in range(5):
        for y in (-.42, 0, .42):
            x = -.6 + i * .52 + .1 * (y == 0)
            k.lathe([(.11, .40), (.13, .70), (.05, .76)], 6, 'plain', x, y, tint=(.66, .58, .40), squash=1.35)
            k.lathe([(.05, .74), (.12, .80), (.10, .90), (0, .95)], 6, 'plain', x, y, tint=(.36, .42, .27))


def motor_trawler(k, L, H, B):
    """White house behind, nets and yellow gallows."""
    hull(k, Shape(L, B, .82, .58, bow=.38, stern=.10, sharp=2.4, blunt=4, transom=.6, rake=.08, counter=.02), 'plain', (.25, .42, .50), ('planks', PALE),
             ('plain', W, 1), low=('plain', RUST, 0))
    house(k, .15, .85, .78, .56, 1.28, 'plain', (.95, .95, .92), True, ('plain', W, 1))
    tripod(k, .25, 1.25, H, .03, yard=.25)
    for x in (-1.75,):
        k.mirror(lambda: k.beam((x, .45, .6), (x, .42, 1.55), .07, mat='plain', tint=(1, .75, .2)))
        k.beam((x, -.45, 1.52), (x, .45, 1.52), .08, mat='plain', tint=(1, .75, .2))
    with k.at(-1.2, 0, .80, 90):
        k.tube([(-.36, 0), (.36, 0)], (.22, .22), 8, 'reed', (.40, .70, .55))
    k.lathe([(.26, .58), (.2, .74), (0, .8)], 7, 'reed', -.4, .2, tint=(.40, .70, .55), jit=.12)
    for x, y in ((-.45, -.35), (-.15, -.4)):
        k.lathe([(.05, .58), (.12, .70), (.05, .82)], 6, 'plain', x, y, tint=ORANGE)
    k.pole([(1.15, 0, .75), (1.15, 0, 1.5)], .03, n=4, mat='plain', tint=(1, .75, .2))
    k.pole([(1.15, 0, 1.0), (1.62, .0, 1.55)], .02, n=3, mat='plain', tint=(1, .75, .2))


def boat_below(k, L, r, z, paint, squash=1.0, n=8, nose=.16, tail=.34, mat='plain'):
    """The body of a submarine."""
    k.tube([(-L / 2, z), (-L / 2 + L * tail * .5, z), (-L / 2 + L * tail, z), (L / 2 - L * nose, z), (L / 2 - L * nose * .45, z), (L / 2 - L * nose * .1, z), (L / 2, z)],
           (.04, r * .62, r, r, r * .86, r * .45, .03), n, mat, paint, squash=squash)


def submarine(k, L, H, B):
    """A narrow deck, a gun and a tower."""
    paint = (.38, .42, .45)
    boat_below(k, L, B / 2, .42, paint, .80)
    k.prism([(-2.6, -.10), (2.7, -.12), (3.1, 0), (2.7, .12), (-2.6, .10), (-3.0, 0)], .6, .90, 'plain', tint=(.44, .48, .50), top='planks', ttint=(.62, .60, .58))
    P = [(-.5, -.17), (.35, -.19), (.6, 0), (.35, .19), (-.5, .17)]
    k.prism(P, .88, 1.24, 'plain', tint=(.48, .53, .56), ttint=W, town=1)
    k.mirror(lambda: k.poly([(.30, .20, .98), (-.45, .185, .98), (-.45, .185, 1.16), (.30, .20, 1.16)], 'plain', own=1))
    for x in (.05, -.15):
        k.pole([(x, 0, 1.2), (x, 0, H)], .025, n=4, mat='plain', tint=(.7, .72, .72))
    k.pole([(1.05, 0, .88), (1.05, 0, 1.02)], .05, n=5, mat='plain', tint=paint)
    gun(k, .95, 0, 1.04, .52, .03)
    k.pole([(.55, 0, 1.2), (3.0, 0, .92)], .010, n=3, mat='plain', tint=(.2, .2, .2))


def vertical(k, x0, x1, n, w, z, tint=(.30, .33, .35)):
    """Lids of missile shafts in two rows."""
    for i in range(n):
        x = lerp(x0, x1, (i + .5) / n)
        for y in (-w / 2, w / 2):
            a = abs(x1 - x0) / n * .36
            k.poly([(x - a, y - w * .36, z), (x + a, y - w * .36, z), (x + a, y + w * .36, z), (x - a, y + w * .36, z)], 'plain', tint)


def helipad(k, x, w, z, r=.36, tint=(.40, .42, .43)):
    k.poly([(x - w, -w * .62, z), (x + w, -w * .62, z), (x + w, w * .62, z), (x - w, w * .62, z)], 'plain', tint)
    a = [i * pi / 5 for i in range(10)]
    for i in range(10):
        p, q = a[i], a[(i + 1) % 10]
        k.poly([(x + r * cos(p), r * sin(p), z + .008), (x + r * cos(q), r * sin(q), z + .008), (x + r * .74 * cos(q), r * .74 * sin(q), z + .008), (x + r * .74 * cos(p), r * .74 * sin(p), z + .008)][::1], 'plain', own=1)


def block(k, x0, x1, w, z0, z1, tint=MIST, lean=.10, top=None, own=0, mat='plain'):
    """A deckhouse with sloping walls, as radar likes it least."""
    h = (z1 - z0) * lean * 2
    k.prism([(x0, -w / 2), (x1, -w / 2), (x1, w / 2), (x0, w / 2)], z0, z1, mat, batter=h, tint=tint, ttint=top or tuple(1.06 * c for c in tint), town=own)


def panes(k, x, w, z, h=.07, tint=(.14, .2, .26)):
    k.poly([(x, -w / 2, z), (x, w / 2, z), (x, w / 2, z + h), (x, -w / 2, z + h)], 'plain', tint)


def missile_destroyer(k, L, H, B):
    """One sloping tower, missile lids, a landing place behind."""
    steel(k, L, B, .88, MIST, DECK, bow=.24, stern=0, sharp=1.8, transom=.8, low=(.35, .16, .15))
    turret(k, 2.45, .96, .22, .20, 1, .52, MIST, gr=.035)
    vertical(k, 1.35, 2.0, 3, .34, .97)
    block(k, -.2, 1.2, B * .82, .86, 1.48, MIST)
    block(k, .25, 1.1, B * .62, 1.46, 1.82, MIST, own=1)
    panes(k, 1.06, .56, 1.62)
    k.prism([(.25, -.16), (.62, -.16), (.62, .16), (.25, .16)], 1.8, 2.35, 'plain', batter=.09, tint=MIST)
    tripod(k, .42, 2.3, H, .025, yard=.2)
    radar(k, .42, 2.36, .36, .12)
    block(k, -1.55, -.45, B * .72, .86, 1.30, MIST)
    k.box(-1.15, -.75, -.2, .2, 1.28, 1.62, 'plain', tint=(.35, .37, .39))
    k.mirror(lambda: [k.put(lambda q: q.tube([(-.22, 0), (.22, 0)], (.07, .07), 6, tint=(.85, .87, .88)), x, .3, 1.38, 60) for x in (-.35, -.52)])
    vertical(k, -1.5, -1.25, 1, .34, 1.31)
    helipad(k, -2.75, .62, .90, .33)


def missile_cruiser(k, L, H, B):
    """Rows of slanting tubes along its sides and two towers."""
    steel(k, L, B, .94, (.62, .67, .71), ('plain', (.52, .36, .30)), bow=.28, stern=0, sharp=1.8, transom=.75, low=(.35, .16, .15), n=11)
    turret(k, 3.0, 1.06, .24, .22, 2, .55, MIST, gr=.035)

    def tubes():
        for i in range(4):
            k.put(lambda q: q.tube([(-.38, .0), (.40, .20)], (.12, .12), 7, tint=(.80, .83, .84)), 2.1 - i * .48, .50, 1.10)
            x = 2.1 - i * .48 + .41
            k.poly([(x, .50 + .10 * cos(a), 1.30 + .10 * sin(a)) for a in (0, 1.05, 2.1, 3.14, 4.2, 5.2)], 'plain', own=1)
    k.mirror(tubes)
    block(k, -.2, 2.05, B * .42, .92, 1.55, MIST)
    block(k, .5, 1.45, B * .52, 1.5, 2.0, MIST, own=1)
    panes(k, 1.41, .56, 1.75)
    k.prism([(.55, -.2), (1.05, -.2), (1.05, .2), (.55, .2)], 1.98, 2.8, 'plain', batter=.12, tint=MIST)
    tripod(k, .8, 2.75, H, .03, yard=.26)
    radar(k, .8, 2.8, .5, .22)
    block(k, -1.6, -.35, B * .6, .92, 1.6, MIST)
    k.prism([(-.95, -.18), (-.5, -.18), (-.5, .18), (-.95, .18)], 1.58, 2.45, 'plain', batter=.10, tint=MIST)
    radar(k, -.72, 2.42, .62, .26)
    k.mirror(lambda: k.box(-1.55, -1.05, .12, .34, 1.58, 1.92, 'plain', tint=(.30, .32, .34)))
    vertical(k, -2.45, -1.75, 3, .42, .96)
    helipad(k, -3.35, .66, .96, .36)


def attack_submarine(k, L, H, B):
    """A smooth black cylinder with a thin tower."""
    paint = (.24, .26, .29)
    r = B / 2
    boat_below(k, L, r, .36, paint, 1.05, 10, .13, .32)
    k.prism([(1.05, -.09), (1.75, -.09), (1.95, 0), (1.75, .09), (1.05, .09), (.8, 0)], .62, 1.10, 'plain', tint=(.29, .31, .34), ttint=W, town=1)
    for x in (1.45, 1.25):
        k.pole([(x, 0, 1.08), (x, 0, H if x > 1.3 else H - .12)], .02, n=4, mat='plain', tint=(.6, .62, .62))
    k.mirror(lambda: k.poly([(1.45, .08, .92), (1.2, .08, .92), (1.25, .33, .92), (1.42, .33, .92)][::-1], 'plain', own=1))
    fin = lambda: k.box(-3.35, -3.0, -.02, .02, .4, .92, 'plain', tint=paint, town=1, ttint=W)
    fin()
    k.mirror(lambda: k.poly([(-3.0, .1, .40), (-3.35, .1, .40), (-3.35, .34, .40), (-3.15, .34, .40)][::-1], 'plain', paint))
    k.poly([(-1.9, -.10, .729), (.4, -.10, .729), (.4, .10, .729), (-1.9, .10, .729)], 'plain', (.31, .33, .36))
    for i in range(4):
        k.poly([(-1.7 + i * .5, -.07, .735), (-1.42 + i * .5, -.07, .735), (-1.42 + i * .5, .07, .735), (-1.7 + i * .5, .07, .735)], 'plain', W if i % 3 == 0 else (.4, .42, .44), int(i % 3 == 0))


def stealth_submarine(k, L, H, B):
    """A flat ray with wide fins; only its ridge shows."""
    paint, z = (.30, .35, .42), 1.42
    k.tube([(-L / 2 + .3, z), (-L * .3, z), (-L * .1, z), (L * .28, z), (L * .42, z), (L / 2, z)], (.10, .42, .62, .62, .40, .05), 8, tint=paint, squash=.72)

    def fins():
        k.poly([(1.2, .4, z), (.2, .4, z), (-.1, B / 2, z), (.3, B / 2, z)][::-1], 'plain', paint)
        k.poly([(-2.6, .2, z), (-3.3, .15, z), (-L / 2, .7, z + .05), (-3.2, .7, z + .05)][::-1], 'plain', W, 1)
    k.mirror(fins)
    P = [(-.4, -.20), (.9, -.22), (1.5, 0), (.9, .22), (-.4, .20), (-.9, 0)]
    k.prism(P, z + .34, H - .22, 'plain', batter=.07, tint=(.36, .42, .50), ttint=W, town=1)
    k.pole([(.3, 0, H - .25), (.3, 0, H)], .03, n=4, mat='plain', tint=(.7, .75, .8))
    k.tube([(-1.2, .35), (0, 0), (1.2, .35)], (.05, .3, .05), 5, tint=paint, squash=.4)
    for x in (-1.9, -1.5, -1.1, 1.75):
        k.poly([(x, -.16, z + .44), (x + .07, -.16, z + .44), (x + .07, .16, z + .44), (x, .16, z + .44)], LIGHT, (.7, .9, 1))


def landing_ship(k, L, H, B):
    """Two doors for a bow, lorries on its deck, the house far behind."""
    steel(k, L, B, .92, (.58, .63, .62), DECK, bow=.12, stern=0, sharp=5, transom=.95, blunt=6, rake=.05, low=(.35, .16, .15))
    house(k, -2.6, -1.5, B * .86, .92, 1.28, 'plain', SNOW, True, ('plain', (.5, .52, .54)))
    house(k, -2.4, -1.75, B * .66, 1.28, 1.62, 'plain', SNOW, True, ('plain', W, 1))
    tripod(k, -2.15, 1.6, H, .03, yard=.25)
    for i, x in enumerate((-.85, .05, .95)):
        for y in (-.32, .32):
            k.box(x - .34, x + .16, y - .17, y + .17, .94, 1.22, 'plain', tint=(.46, .50, .34))
            k.box(x + .18, x + .36, y - .16, y + .16, .94, 1.14, 'plain', tint=(.52, .56, .38))
    k.poly([(1.55, -.44, .965), (2.25, -.34, .985), (2.25, .34, .985), (1.55, .44, .965)], 'plain', own=1)
    k.mirror(lambda: k.beam((1.4, .58, .95), (1.4, .58, 1.5), .06, mat='plain', tint=(1, .75, .2)))
    k.beam((1.4, -.6, 1.48), (1.4, .6, 1.48), .07, mat='plain', tint=(1, .75, .2))


def factory_trawler(k, L, H, B):
    """High sides, a ramp for the net behind, cranes."""
    steel(k, L, B, 1.05, (.20, .40, .52), ('plain', (.34, .50, .40)), bow=.36, stern=0, sharp=2.4, transom=.9, blunt=6, low=(.35, .16, .15))
    house(k, .35, 1.15, B * .84, 1.04, 1.55, 'plain', SNOW, True, ('plain', (.8, .82, .82)))
    house(k, .5, 1.0, B * .66, 1.55, 1.95, 'plain', SNOW, True, ('plain', W, 1))
    tripod(k, .6, 1.93, H, .03, yard=.2)
    k.mirror(lambda: k.beam((-1.85, .42, 1.0), (-1.85, .40, 1.95), .09, mat='plain', tint=ORANGE))
    k.beam((-1.85, -.44, 1.92), (-1.85, .44, 1.92), .10, mat='plain', tint=ORANGE)
    k.poly([(-L / 2 + .02, -.2, 1.062), (-1.4, -.2, 1.062), (-1.4, .2, 1.062), (-L / 2 + .02, .2, 1.062)], 'plain', (.25, .26, .27))
    with k.at(-.95, 0, 1.24, 90):
        k.tube([(-.34, 0), (.34, 0)], (.20, .20), 8, 'reed', (.95, .62, .35))
    k.pole([(-.25, .25, 1.05), (-.25, .25, 1.75), (-1.0, .1, 2.0)], .05, .03, 5, 'plain', ORANGE)
    for x in (-.25, .05):
        k.box(x - .12, x + .12, -.42, -.12, 1.05, 1.25, 'plain', tint=SNOW)
    funnel(k, .15, 1.5, 2.05, .12, SNOW)


def railgun_battleship(k, L, H, B):
    """Three long rails and a glowing tower."""
    steel(k, L, B, .86, SNOW, ('panel', (.62, .67, .72)), bow=.16, stern=0, sharp=1.8, transom=.7, low=(.30, .36, .42), n=12)

    def rail(x, z, back=False):
        with k.at(x, 0, z, 180 if back else 0):
            k.prism([(.5, -.30), (.62, 0), (.5, .30), (-.55, .42), (-.7, 0), (-.55, -.42)], 0, .30, 'plain', batter=.08, tint=(.74, .79, .84), ttint=W, town=1)
            for y in (-.10, .10):
                k.beam((.3, y, .22), (1.85, y, .30), .07, .13, 'plain', (.34, .38, .43))
            k.beam((.4, 0, .20), (1.65, 0, .27), .10, .05, LIGHT, (.8, 1, 1), ends=False)
    rail(3.05, .92)
    rail(1.75, 1.08)
    k.lathe([(.38, .84), (.38, 1.1)], 8, 'plain', 1.75, 0, tint=(.6, .65, .7))
    rail(-2.9, .90, True)
    block(k, -1.7, 1.2, B * .66, .84, 1.30, SNOW)
    block(k, -.9, .75, B * .5, 1.28, 1.85, SNOW, own=1)
    panes(k, .70, .62, 1.5, .12, (.35, .85, 1.0))
    k.prism([(-.55, -.2), (.2, -.2), (.2, .2), (-.55, .2)], 1.83, 2.75, 'plain', batter=.13, tint=SNOW)
    k.lathe([(.12, 2.72), (.30, 2.92), (.12, 3.1)], 8, LIGHT, -.18, 0, tint=(.75, .95, 1))
    k.pole([(-.18, 0, 3.05), (-.18, 0, H)], .03, n=4, mat='plain', tint=(.5, .55, .6))
    k.mirror(lambda: k.poly([(1.0, B * .33 - .035, 1.0), (-1.5, B * .33 - .035, 1.0), (-1.5, B * .33 - .055, 1.1), (1.0, B * .33 - .055, 1.1)], LIGHT, (.75, .95, 1)))


def laser_frigate(k, L, H, B):
    """Three hulls side by side and a dish of light."""
    steel(k, L, .95, 1.10, SNOW, ('panel', (.62, .67, .72)), bow=.12, stern=0, sharp=1.6, transom=.6, low=(.30, .36, .42))

    def outer():
        k.put(lambda q: q.skin([[(x, r, .98), (x, r * 1.02, .6), (x, 0, .3), (x, -r, .6), (x, -r, .98)] for x, r in ((-3.6, .10), (-2.8, .15), (-1.4, .15), (.3, .01))],
                                'plain', SNOW), 0, B / 2 - .16, 0)
        k.poly([(-3.6, B / 2 - .26, .98), (-2.8, B / 2 - .31, .98), (-1.4, B / 2 - .31, .98), (.3, B / 2 - .17, .98), (-1.4, B / 2 - .01, .98), (-2.8, B / 2 - .01, .98), (-3.6, B / 2 - .06, .98)], 'plain', own=1)
        k.poly([(-3.1, .3, 1.11), (-.3, .3, 1.11), (-1.3, B / 2 - .16, 1.0), (-2.9, B / 2 - .16, 1.0)], 'panel', (.70, .75, .80))
        k.poly([(-.3, .3, 1.11), (-.3, .3, .95), (-1.3, B / 2 - .16, .9), (-1.3, B / 2 - .16, 1.0)], 'plain', (.55, .6, .65))
    k.mirror(outer)
    block(k, -1.7, 1.1, .80, 1.08, 1.55, SNOW, own=0)
    block(k, -.5, .8, .62, 1.53, 1.95, SNOW, own=1)
    panes(k, .76, .46, 1.68, .1, (.35, .85, 1.0))
    k.lathe([(.10, 1.93), (.08, 2.2), (.26, 2.42), (0, 2.46)], 9, 'plain', .1, 0, tint=(.62, .67, .72))
    k.lathe([(.20, 2.40), (.06, H)], 9, LIGHT, .1, 0, tint=(.85, 1, 1))
    with k.at(2.1, 0, 1.14):
        k.lathe([(.26, 0), (.22, .2), (0, .28)], 9, 'plain', tint=(.62, .67, .72))
        k.pole([(.1, 0, .2), (.85, 0, .32)], .06, .05, 6, 'plain', (.36, .4, .45))
        k.lathe([(.02, .22), (.09, .31), (.02, .40)], 6, LIGHT, .88, 0, tint=(.85, 1, 1))
    helipad(k, -2.6, .40, 1.125, .26)


def harvester(k, L, H, B):
    """A floating works that lifts its catch out of the deep."""
    k.mirror(lambda: k.put(lambda q: q.skin([[(x, r, 1.16), (x, r * 1.02, .8), (x, 0, .3), (x, -r, .8), (x, -r, 1.16), (x, r, 1.16)]
                                             for x, r in ((-L / 2, .16), (-1.6, .27), (1.2, .27), (L / 2, .02))], 'plain', SNOW), 0, B / 2 - .275, 0))
    k.prism([(-2.2, -.62), (1.5, -.62), (1.9, 0), (1.5, .62), (-2.2, .62)], 1.05, 1.32, 'plain', tint=(.72, .77, .81), top='panel', ttint=(.6, .66, .71))
    k.mirror(lambda: k.poly([(-2.1, B / 2 - .42, 1.335), (1.3, B / 2 - .42, 1.335), (1.3, B / 2 - .26, 1.335), (-2.1, B / 2 - .26, 1.335)], 'plain', own=1))
    block(k, -2.0, -1.1, .9, 1.3, 1.95, SNOW, own=1)
    panes(k, -1.14, .6, 1.6, .13, (.35, .85, 1.0))
    k.lathe([(.44, 1.3), (.44, 1.75), (.3, 1.95), (0, 2.0)], 10, 'plain', -.35, 0, tint=(.55, .85, .80))
    k.mirror(lambda: k.beam((.75, .5, 1.3), (.95, .12, H - .1), .10, mat='plain', tint=ORANGE))
    k.beam((.95, -.2, H - .1), (.95, .2, H - .1), .18, .2, 'plain', ORANGE)
    k.pole([(.95, 0, H - .15), (.95, 0, .2)], .05, n=5, mat='plain', tint=(.35, .4, .45))
    k.lathe([(.05, .0), (.34, .25), (.3, .6), (.05, .8)], 8, 'plain', .95, 0, tint=(.4, .46, .52))
    k.lathe([(.25, 1.33), (.25, 1.36)], 8, LIGHT, .95, 0, tint=(.7, .95, 1))


def hover_transport(k, L, H, B):
    """A black cushion of air, two screws behind a wide deck."""
    m = k.metres
    P = lambda x, y, c: [(-x, -y + c), (-x + c, -y), (x - c * 1.6, -y), (x, -y + c * 1.6), (x, y - c * 1.6), (x - c * 1.6, y), (-x + c, y), (-x, y - c)]
    k.prism(P(L / 2, B / 2, .35), 0, .42, 'plain', batter=.10, tint=(.17, .18, .20), cap=False)
    k.prism(P(L / 2 - .10, B / 2 - .10, .35), .42, .62, 'plain', tint=W, own=1, top='panel', ttint=(.60, .65, .70), town=0)
    k.mirror(lambda: k.prism([(-1.7, .95), (1.9, .95), (2.2, 1.3), (-1.7, 1.3)], .62, .98, 'plain', batter=.05, tint=SNOW))
    block(k, .9, 1.9, 1.5, .62, 1.18, SNOW, own=1)
    panes(k, 1.86, 1.1, .86, .16, (.35, .85, 1.0))
    for x in (-.9, -.1):
        for y in (-.45, .35):
            k.box(x - .3, x + .3, y - .28, y + .28, .62, .98, 'plain', tint=(.46, .52, .36))
    z, y = .3825 * m, .2374 * m
    r = min(H - z - .05, y - .08, z - .64)

    def screw():
        a = [i * pi / 6 for i in range(12)]
        for q, p in zip(a, a[1:] + a[:1]):
            for s, f in ((1, r + .05), (-1, r + .02)):
                Q = [(-2.5, y + f * cos(q), z + f * sin(q)), (-2.15, y + f * cos(q), z + f * sin(q)), (-2.15, y + f * cos(p), z + f * sin(p)), (-2.5, y + f * cos(p), z + f * sin(p))]
                k.poly(Q[::-s], 'plain', (.80, .84, .88) if s > 0 else (.3, .33, .36), 0, .5)
        k.beam((-2.3, y, .62), (-2.3, y, z), .07, mat='plain', tint=(.5, .55, .6), ends=False)
        propeller(k, -2.42, y, z, r, 4)
    k.mirror(screw)
    k.mirror(lambda: k.poly([(-2.5, B / 2 - .5, .62), (-2.15, B / 2 - .5, .62), (-2.35, B / 2 - .5, 1.5), (-2.55, B / 2 - .5, 1.5)], 'plain', own=1))
    k.mirror(lambda: k.poly([(-2.5, B / 2 - .52, .62), (-2.15, B / 2 - .52, .62), (-2.35, B / 2 - .52, 1.5), (-2.55, B / 2 - .52, 1.5)][::-1], 'plain', own=1))
    tripod(k, 1.2, 1.15, H, .025, (.5, .55, .6), .2)


SHIPS = {f.__name__: f for f in (
    steam_trawler, steam_transport, ironclad, torpedo_boat, battleship, destroyer, landing_craft, motor_trawler, submarine, missile_destroyer,
    missile_cruiser, attack_submarine, stealth_submarine, landing_ship, factory_trawler, railgun_battleship, laser_frigate, harvester, hover_transport)}
