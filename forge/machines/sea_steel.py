"""Ships of iron and steel, from the first steamers to those to come."""
from boats import *  # noqa: F403
from planes import propeller
from wheels import bundle, coat, lid, louvres, stripe  # noqa: F401
from parts import profile

RUST, NAVY, MIST, SNOW = (.52, .25, .20), (.52, .57, .61), (.68, .72, .76), (.88, .92, .95)
TEAK, DECK = ('deck', (1.02, .98, .92)), ('armour', (.44, .46, .47))
ORANGE = (.95, .48, .18)
LIGHT = 'glow'


def steel(k, L, beam, top, paint=NAVY, deck=TEAK, bow=.18, stern=.03, band=True, sharp=2.0, blunt=4, transom=.45, rake=.07, low=RUST, rail=0, depth=None, n=10, own=1, mat='armour', camouflage=()):
    """A steel hull: red below, a strake in the owner's colour above."""
    coat(k, paint, *camouflage)
    S = Shape(L, beam, top, depth, bow=bow, stern=stern, sharp=sharp, blunt=blunt, transom=transom, rake=rake, counter=.03)
    return hull(k, S, mat, paint, deck, ('armour', W, own) if band else None, rail or .04, n, ('armour', low, 0), fat=.96)


def davits(k, x, y, z, tint=(.9, .9, .86)):
    """A lifeboat on each side."""
    k.mirror(lambda: k.put(lambda q: q.tube([(-.24, 0), (-.12, 0), (.12, 0), (.24, 0)], (.02, .07, .07, .02), 5, tint=tint, squash=.8), x, y, z))


def tripod(k, x, z0, z1, r=.035, tint=(.40, .42, .44), yard=.3):
    k.pole([(x, 0, z0), (x, 0, z1)], r, r * .5, 4, 'armour', tint)
    if yard:
        k.pole([(x, -yard, lerp(z0, z1, .72)), (x, yard, lerp(z0, z1, .72))], .018, n=3, mat='armour', tint=tint)


def radar(k, x, z, w=.34, h=.16, tint=(.82, .84, .85)):
    k.box(x - .03, x + .03, -w / 2, w / 2, z, z + h, 'armour', tint=tint)


def steam_trawler(k, L, H, B):
    """Paddles at its sides and a tall thin chimney."""
    coat(k, (.30, .31, .33))
    hull(k, Shape(L, 1.05, .70, .52, bow=.26, stern=.12, sharp=2.4, blunt=3, transom=.3, rake=.06, counter=.05), 'armour', (.30, .31, .33), TEAK,
             ('armour', W, 1), low=('armour', RUST, 0))

    def paddle():
        y0, y1, r = .48, B / 2, .44
        a = [(-.05 + r * cos(i * pi / 6), .62 + r * .92 * sin(i * pi / 6)) for i in range(7)]
        profile(k, [*a, (-.05 - r, .45), (-.05 + r, .45)], (y1 - y0) / 2, 'planks', (1.25, 1.15, 1), y=(y0 + y1) / 2, top=('armour', W, 1))
        k.poly([(-.05 + r * .62 * cos(i * pi / 6), y1 + .006, .62 + r * .55 * sin(i * pi / 6)) for i in range(7)][::-1], 'armour', W, 1)
    k.mirror(paddle)
    house(k, -.95, -.45, .55, .52, 1.08, 'planks', (1.4, 1.3, 1.15), True, ('armour', (.6, .35, .25)))
    funnel(k, .05, .5, H, .12, (.25, .25, .26), squash=1)
    mast(k, 1.05, .5, 1.5, .04)
    k.pole([(1.05, 0, .72), (.45, .3, 1.3)], .025, n=3)
    k.lathe([(.24, .5), (.2, .66), (0, .72)], 7, 'reed', .7, 0, tint=(.60, .72, .66), jit=.12)
    k.mirror(lambda: k.barrel(1.35, .17, .55, .1, .26))
    k.lathe([(.22, .54), (.18, .70), (0, .75)], 7, 'reed', -1.45, 0, tint=(.60, .72, .66), jit=.12)
    hands(k, [(-.05, .25), (.85, -.22), (-1.10, -.16), (-1.62, .16), (.38, 0)], .52, .62)
    k.mirror(lambda: [k.pole([(-.05, B / 2 + .008, .62), (-.05 + .40 * cos(a), B / 2 + .008, .62 + .36 * sin(a))], .016, n=3, mat='plain', tint=(.30, .22, .16)) for a in (.25, .8, 1.57, 2.34, 2.9)])     # the wheel shows through its box
    k.pole([(1.05, 0, 1.46), (1.82, 0, .92)], .012, n=3, mat='plain', tint=(.3, .25, .2))
    k.barrel(-1.30, .30, .54, .09, .22)
    vent(k, .42, .22, .52, .26)
    vent(k, .42, -.22, .52, .26)
    winch(k, .95, 0, .54, .07, .22)


def steam_transport(k, L, H, B):
    """Holds before and behind, one tall chimney."""
    S = steel(k, L, B, .78, (.24, .25, .27), TEAK, bow=.22, stern=.12, transom=.25, blunt=3)
    house(k, -.55, .45, B * .66, .76, 1.16, 'armour', (.93, .90, .82), True, ('armour', (.62, .42, .30)))
    house(k, .12, .42, B * .6, 1.16, 1.42, 'armour', (.93, .90, .82), True, ('armour', W, 1))
    funnel(k, -.2, 1.12, H, .17, (.85, .45, .25), squash=.85)
    for x in (1.45, -1.5):
        mast(k, x, .75, H * .93, .035)
        for s in (-1, 1):
            k.pole([(x, 0, .95), (x + s * .62, .1 * s, 1.45)], .02, n=3)
        for s in (-.42, .42):
            k.box(x + s - .24, x + s + .24, -.22, .22, .78, .90, 'planks', tint=(.75, .68, .6))
    davits(k, -.25, B * .36, 1.2)
    flagstaff(k, -L / 2 + .12, .9, .45)
    portholes(k, S, -1.9, 1.9, 12, .48)
    railing(k, S, -2.1, 2.1, 8)
    for x, y in ((.62, .30), (.62, -.30), (-.72, .30), (-.72, -.30)):
        vent(k, x, y, .76, .22)
    hands(k, [(1.85, .12), (.95, -.34), (-1.05, .32), (-2.0, -.1), (.28, .12, 1.42)], .80, .48)
    winch(k, 2.25, 0, .86, .05, .18)
    anchor(k, S, 2.35, .74, .18)


def ironclad(k, L, H, B):
    """A low armoured castle with sloping sides between two turrets."""
    S = steel(k, L, B, .58, (.36, .37, .40), TEAK, bow=.06, stern=.05, transom=.15, blunt=2.6, sharp=2.4, rake=-.03, mat='iron')
    P = [(-1.35, -.62), (1.25, -.62), (1.55, -.35), (1.55, .35), (1.25, .62), (-1.35, .62), (-1.6, .35), (-1.6, -.35)]
    k.prism(P, .56, 1.02, 'iron', batter=.16, tint=(1.15, 1.15, 1.18), top='planks', ttint=PALE)
    k.mirror(lambda: [k.pole([(x, .50, .76), (x, .74, .76)], .055, n=5, mat='armour', tint=(.2, .2, .2)) for x in (-.9, -.3, .3, .9)])
    for x, back in ((2.25, False), (-2.3, True)):
        k.lathe([(.46, .56), (.46, .92)], 10, 'iron', x, 0, tint=(1.25, 1.25, 1.25))
        k.poly([(x + .46 * cos(i * pi / 5), .46 * sin(i * pi / 5), .92) for i in range(10)], 'armour', own=1)
        for y in (-.15, .15):
            gun(k, x + (-.4 if back else .4), y, .76, .62, .065, (.2, .2, .21), turn=180 if back else 0)
    funnel(k, -.35, 1.0, H - .35, .24, (.75, .60, .35))
    house(k, .45, .95, .62, 1.0, 1.35, 'armour', (.9, .84, .7), True, ('armour', (.5, .35, .25)))
    for x in (1.25, -1.2):
        mast(k, x, 1.0, H, .045)
        k.pole([(x, -.42, H - .35), (x, .42, H - .35)], .022, n=3)
    flagstaff(k, -L / 2 + .15, .6, .5)
    hands(k, [(1.35, 0, 1.02), (-.95, .22, 1.02), (2.95, .14), (-3.0, -.12), (.05, -.3, 1.02), (-1.1, -.25, 1.02)], .60, .50)
    for x, y in ((.15, .30), (.15, -.30), (-.85, .30)):
        vent(k, x, y, 1.0, .24)
    winch(k, 3.1, 0, .60, .05, .2)
    anchor(k, S, 3.2, .58, .2)
    k.mirror(lambda: k.put(lambda q: q.tube([(-.30, 0), (-.15, 0), (.15, 0), (.30, 0)], (.02, .08, .08, .02), 6, 'hull', (1.3, 1.2, 1.05), squash=.8), -.15, .42, 1.12))


def torpedo_boat(k, L, H, B):
    """Small, thin and low, with tubes on deck."""
    S = steel(k, L, B, .52, (.42, .46, .48), DECK, bow=.10, stern=-.02, transom=.5, sharp=1.8, camouflage=(((.56, .60, .60), .30, .2),))
    house(k, .35, .85, .42, .52, .90, 'armour', NAVY, True, ('armour', W, 1))
    k.tube([(.8, .56), (1.5, .60), (1.9, .57)], (.20, .20, .05), 7, tint=(.45, .5, .52), squash=.6)
    for x in (-.05, -.55):
        funnel(k, x, .5, 1.05, .11, NAVY, squash=.9, lean=-.12)
    for x, t in ((-1.15, 12), (-1.85, -12)):
        with k.at(x, 0, .62, t):
            k.mirror(lambda: k.tube([(-.4, .11, .06), (.42, .11, .06)], (.075, .075), 6, tint=(.40, .43, .45)))
    tripod(k, .2, .5, H, .025, yard=.16)
    gun(k, 1.2, 0, .74, .38, .03)
    flagstaff(k, -L / 2 + .08, .5, .38, .32)
    hands(k, [(1.75, 0, .66), (.1, .18), (-.85, -.2), (-2.3, .08)], .53, .46)
    railing(k, S, -2.3, 2.2, 7, .10)
    portholes(k, S, .4, 1.9, 5, .36, .03)
    vent(k, .12, -.16, .52, .16)


def battleship(k, L, H, B):
    """Four great turrets and a tower."""
    S = steel(k, L, B, .66, NAVY, TEAK, bow=.20, stern=.02, sharp=2.0, n=12, camouflage=(((.34, .39, .45), .45, .15), ((.74, .77, .78), .40, .8)))
    house(k, -1.45, 1.35, B * .62, .66, .92, 'armour', MIST, False, ('armour', (.50, .53, .55)))
    turret(k, 2.95, .78, .40, .20, 3, .80, NAVY, own=1)
    turret(k, 1.95, .94, .40, .20, 3, .80, NAVY)
    k.lathe([(.30, .64), (.30, .96)], 8, 'armour', 1.95, 0, tint=NAVY)
    turret(k, -2.2, .90, .40, .20, 3, .80, NAVY, back=True)
    k.lathe([(.30, .64), (.30, .94)], 8, 'armour', -2.2, 0, tint=NAVY)
    turret(k, -3.15, .70, .40, .20, 3, .80, NAVY, back=True, own=1)
    house(k, .65, 1.2, .62, .9, 1.25, 'armour', MIST)
    house(k, .72, 1.08, .42, 1.25, 1.62, 'armour', MIST, True, ('armour', W, 1))
    tripod(k, .85, 1.6, H, .04)
    for x in (.28, -.38):
        funnel(k, x, .9, 1.52, .22, NAVY, squash=.7)
    house(k, -1.25, -.85, .5, .9, 1.22, 'armour', MIST)
    tripod(k, -1.0, 1.2, 1.85, .03)

    def side():
        for x in (-.9, -.3, .3, .9):
            with k.at(x, B * .36, .76, 60):
                k.box(-.09, .09, -.09, .09, 0, .13, 'armour', tint=NAVY)
                gun(k, .06, 0, .07, .17, .022, n=4)
    k.mirror(side)
    davits(k, -.1, .40, .98)
    flagstaff(k, -L / 2 + .15, .66, .5)
    railing(k, S, -4.6, 4.5, 6, .12)
    portholes(k, S, -3.6, 3.9, 13, .44, .045)
    anchor(k, S, 4.2, .62, .22)
    hands(k, [(4.1, .08), (2.45, .42), (-1.6, -.42), (-4.3, .12), (.92, .10, 1.62)], .69, .42, ((.86, .86, .82), (.30, .36, .46), (.86, .86, .82)))
    winch(k, 3.85, 0, .74, .05, .22)


def destroyer(k, L, H, B):
    """Two raked chimneys, a high bow, guns with shields."""
    S = steel(k, L, B, .54, (.60, .65, .68), DECK, bow=.28, stern=0, sharp=1.7, n=11, camouflage=(((.34, .42, .50), .40, .25),))
    turret(k, 2.35, .70, .22, .18, 1, .5, MIST, own=1, gr=.035)
    turret(k, 1.75, .82, .22, .18, 1, .5, MIST, gr=.035)
    house(k, .85, 1.95, B * .55, .55, .82, 'armour', MIST, False, ('armour', (.50, .53, .55)))
    house(k, .85, 1.35, .5, .82, 1.2, 'armour', MIST, True, ('armour', W, 1))
    tripod(k, .7, .8, H, .035, yard=.22)
    for x in (.2, -.75):
        funnel(k, x, .52, 1.15, .18, MIST, squash=.75, lean=-.14)
    for x in (-.28, -1.35):
        with k.at(x, 0, .58, 20):
            for y in (-.14, 0, .14):
                k.tube([(-.3, y, .08), (.32, y, .08)], (.06, .06), 5, tint=(.42, .45, .46))
    house(k, -2.3, -1.7, .5, .54, .78, 'armour', MIST, False)
    turret(k, -2.0, .78, .20, .17, 1, .48, MIST, back=True, gr=.035)
    turret(k, -2.75, .55, .20, .17, 1, .48, MIST, back=True, own=1, gr=.035)
    flagstaff(k, -L / 2 + .1, .52, .42)
    railing(k, S, -3.5, 3.3, 9, .11)
    portholes(k, S, .2, 3.0, 9, .44, .03)
    anchor(k, S, 3.2, .66, .18)
    hands(k, [(3.05, 0, .76), (.45, .34), (-.45, -.34), (-1.5, .34), (-3.3, .1), (1.08, .08, 1.2)], .56, .42, ((.86, .86, .82), (.30, .36, .46), (.86, .86, .82)))
    k.mirror(lambda: [k.lathe([(.05, .54), (.05, .62)], 6, 'armour', -3.35 + i * .12, .26, tint=(.32, .34, .34)) for i in range(4)])


def landing_craft(k, L, H, B):
    """An open box with a ramp for a bow and benches for twelve."""
    w, z = B / 2, .95
    paint = coat(k, (.46, .51, .44), ((.32, .36, .30), .32, .2))
    k.mirror(lambda: profile(k, [(-L / 2, .12), (-L / 2 + .3, 0), (1.75, 0), (2.25, .55), (2.25, z + .12), (-.9, z), (-L / 2, z)], .09, 'armour', paint, y=w - .09,
                             top=('armour', W, 1)))
    k.poly([(-L / 2, -w, .1), (2.3, -w, .1), (2.3, w, .1), (-L / 2, w, .1)][::-1], 'armour', RUST)
    k.poly([(-.95, -w + .1, .40), (2.2, -w + .1, .40), (2.2, w - .1, .40), (-.95, w - .1, .40)], 'corrugated', (.46, .49, .45))
    k.prism([(-L / 2, -w + .02), (-.95, -w + .02), (-.95, w - .02), (-L / 2, w - .02)], .1, z, 'armour', tint=paint, top='armour', ttint=(.42, .45, .42), bevel=.03)
    profile(k, [(2.1, .35), (2.22, .28), (L / 2, 1.25), (L / 2 - .08, 1.25)], w - .04, 'corrugated', paint)
    k.poly([(2.33, -.34, .6), (2.33 + .17, -.34, 1.02), (2.5, .34, 1.02), (2.33, .34, .6)][::-1], 'armour', own=1)
    house(k, -1.95, -1.35, .7, z, H - .25, 'armour', (.58, .63, .58), True, ('armour', W, 1))
    tripod(k, -2.1, z, H, .025, yard=.15)
    k.mirror(lambda: gun(k, -1.15, .5, z + .18, .35, .028))
    k.mirror(lambda: k.pole([(-1.15, .5, z), (-1.15, .5, z + .2)], .04, n=4, mat='armour', tint=NAVY))
    for y in (-.46, 0, .46):
        k.box(-.80, 1.70, y - .10, y + .10, .58, .63, 'deck', tint=(.98, .96, .92))
        for x in (-.70, .05, .85, 1.58):
            k.box(x - .04, x + .04, y - .08, y + .08, .40, .58, 'armour', tint=paint, cap=False)
    k.mirror(lambda: [k.pole([(x, w - .01, z - .14), (x + .10, w - .03, z - .24), (x, w - .01, z - .34), (x - .10, w - .03, z - .24), (x, w - .01, z - .14)], .03, n=4, mat='rubber') for x in (-1.4, -.2, 1.0)])
    bundle(k, (-1.85, -.62, z + .08), (-1.25, -.62, z + .08), .08)
    hands(k, [(-1.28, .22), (-1.24, -.26)], z, .48, ((.36, .46, .58), (.46, .46, .32)))


def motor_trawler(k, L, H, B):
    """White house behind, nets and yellow gallows."""
    coat(k, (.25, .42, .50))
    hull(k, Shape(L, B, .82, .58, bow=.38, stern=.10, sharp=2.4, blunt=4, transom=.6, rake=.08, counter=.02), 'armour', (.25, .42, .50), TEAK,
             ('armour', W, 1), low=('armour', RUST, 0))
    house(k, .15, .85, .78, .56, 1.28, 'armour', (.95, .95, .92), True, ('armour', W, 1))
    tripod(k, .25, 1.25, H, .03, yard=.25)
    for x in (-1.75,):
        k.mirror(lambda: k.beam((x, .45, .6), (x, .42, 1.55), .07, mat='armour', tint=(1, .75, .2)))
        k.beam((x, -.45, 1.52), (x, .45, 1.52), .08, mat='armour', tint=(1, .75, .2))
    with k.at(-1.2, 0, .80, 90):
        k.tube([(-.36, 0), (.36, 0)], (.22, .22), 8, 'reed', (.40, .70, .55))
    k.lathe([(.26, .58), (.2, .74), (0, .8)], 7, 'reed', -.4, .2, tint=(.40, .70, .55), jit=.12)
    for x, y in ((-.45, -.35), (-.15, -.4)):
        k.lathe([(.05, .58), (.12, .70), (.05, .82)], 6, 'armour', x, y, tint=ORANGE)
    k.pole([(1.15, 0, .75), (1.15, 0, 1.5)], .03, n=4, mat='armour', tint=(1, .75, .2))
    k.pole([(1.15, 0, 1.0), (1.62, .0, 1.55)], .02, n=3, mat='armour', tint=(1, .75, .2))
    hands(k, [(-.78, -.30), (-1.45, .28), (1.25, .15, .66)], .58, .66, ((.95, .72, .22), (.30, .42, .52), (.95, .72, .22)))
    winch(k, -.15, .30, .58, .07, .2)
    vent(k, .02, .26, 1.26, .16)
    vent(k, .02, -.26, 1.26, .16)
    k.mirror(lambda: [k.lathe([(.03, z), (.07, z + .04), (.07, z + .10), (.03, z + .14)], 6, 'armour', x, .47, tint=ORANGE) for x, z in ((-.30, .78), (-1.05, .76))])       # floats along the rail
    k.lathe([(.15, 1.30), (.16, 1.40), (0, 1.47)], 8, 'armour', .48, 0, tint=(.92, .94, .92))
    k.pole([(-1.2, 0, 1.0), (-1.75, 0, 1.50), (-2.0, 0, .86)], .014, n=3, mat='plain', tint=(.20, .20, .18))
    k.put(lambda q: q.tube([(-.26, 0), (-.13, 0), (.13, 0), (.26, 0)], (.02, .08, .08, .02), 6, 'armour', (.95, .50, .20), squash=.7), .52, 0, 1.52)
    for x, y in ((-.95, .32), (-.70, .34)):
        k.lathe([(.09, .58), (.11, .70), (.10, .70)], 7, 'reed', x, y)
        k.lathe([(.10, .69), (0, .74)], 7, 'plain', x, y, tint=(.70, .78, .82))
    k.barrel(-1.85, -.18, .58, .10, .22, (.6, .9, 1.1))
    k.crate(.0, -.18, .58, .20)


def boat_below(k, L, r, z, paint, squash=1.0, n=8, nose=.16, tail=.34, mat='armour'):
    """The body of a submarine."""
    k.tube([(-L / 2, z), (-L / 2 + L * tail * .5, z), (-L / 2 + L * tail, z), (L / 2 - L * nose, z), (L / 2 - L * nose * .45, z), (L / 2 - L * nose * .1, z), (L / 2, z)],
           (.04, r * .62, r, r, r * .86, r * .45, .03), n, mat, paint, squash=squash)


def lens(x0, x1, w, n=7):
    """Outline of a tower that cuts the water: round before, sharp behind."""
    side = [(lerp(x1, x0, i / n), w * min(1, (i / n * 5) ** .5) * min(1, (1 - i / n) * 1.9) ** .8) for i in range(n + 1)]
    return [(x, -y) for x, y in side[::-1]] + [(x, y) for x, y in side[1:-1]]


def lids(k, spots, z, r=.075, tint=(.36, .39, .41), own=()):
    """Round hatches on a deck, at (x, y)."""
    for i, (x, y) in enumerate(spots):
        k.lathe([(r * 1.15, z), (r * 1.1, z + .022)], 8, 'armour', x, y, tint=tuple(.8 * c for c in tint))
        lid(k, x, y, z + .024, r, W if i in own else tint, int(i in own))


def periscopes(k, x, z, heights, tint=(.60, .62, .62)):
    """Masts with heads, side by side in a tower."""
    for i, h in enumerate(heights):
        y = (.035, -.035, 0)[i % 3]
        k.pole([(x - i * .12, y, z), (x - i * .12, y, h - .07)], .018, n=4, mat='armour', tint=tint)
        k.pole([(x - i * .12, y, h - .09), (x - i * .12, y, h)], .032, n=6, mat='armour', tint=tuple((.8, 1.1, .95)[i % 3] * c for c in tint))


def submarine(k, L, H, B):
    """A narrow deck, a gun and a tower."""
    paint = coat(k, (.42, .47, .50), ((.30, .34, .38), .34, .3))
    boat_below(k, L, B / 2, .42, paint, .80)
    k.prism([(-2.6, -.10), (2.7, -.12), (3.1, 0), (2.7, .12), (-2.6, .10), (-3.0, 0)], .6, .90, 'armour', tint=(.44, .48, .50), top='deck', ttint=(.66, .64, .62))
    k.prism(lens(-.62, .62, .20), .88, 1.24, 'armour', tint=(.48, .53, .56), ttint=W, town=1)
    k.prism([(-1.02, -.13), (-.55, -.15), (-.55, .15), (-1.02, .13)], .88, 1.06, 'armour', tint=(.46, .51, .54), top='deck', ttint=(.60, .58, .55))      # the platform behind it
    gun(k, -.78, 0, 1.17, .30, .018, turn=180, up=35, n=5)
    k.pole([(-.78, 0, 1.06), (-.78, 0, 1.18)], .03, n=5, mat='armour', tint=paint)
    lids(k, [(1.72, 0), (-1.32, 0), (-2.35, 0), (2.45, 0), (1.42, 0), (-1.85, 0)], .90, .062)
    flagstaff(k, -.98, 1.06, .34, .26)
    k.pole([(2.62, 0, .90), (2.86, 0, 1.06), (3.04, 0, .96)], .016, n=4, mat='armour', tint=(.3, .32, .33))           # cuts nets
    k.pole([(-.62, 0, 1.22), (-2.95, 0, .93)], .010, n=3, mat='armour', tint=(.2, .2, .2))
    k.mirror(lambda: [k.pole([(x, .105, .915), (x - .16, .105, .915)], .020, n=4, mat='armour', tint=(.34, .37, .39)) for x in (2.4, 1.4, -1.0, -1.7, -2.6)])       # cleats
    for x in (2.15, -2.0):
        k.poly([(x - .24, -.09, .906), (x + .24, -.09, .906), (x + .24, .09, .906), (x - .24, .09, .906)], 'armour', own=1)
    k.mirror(lambda: k.poly([(.30, .20, .98), (-.45, .185, .98), (-.45, .185, 1.16), (.30, .20, 1.16)], 'armour', own=1))
    periscopes(k, .12, 1.2, (H, H - .07, H - .16), (.70, .72, .72))
    k.pole([(1.05, 0, .88), (1.05, 0, 1.02)], .05, n=5, mat='armour', tint=paint)
    gun(k, .95, 0, 1.04, .52, .03)
    k.pole([(.55, 0, 1.2), (3.0, 0, .92)], .010, n=3, mat='armour', tint=(.2, .2, .2))
    hands(k, [(.36, .05, 1.18), (-.38, -.02, 1.18), (1.30, .0), (-1.62, .0), (-.92, .07, 1.06), (.38, -.08, 1.18)], .88, .34, ((.30, .34, .40), (.42, .40, .32)))
    k.mirror(lambda: [k.poly([(x, .27, .735), (x - .22, .27, .735), (x - .22, .33, .695), (x, .33, .695)], 'dark') for x in (-2.2, -1.9, -1.6, -1.3, -1.0, -.7, -.4, .7, 1.0, 1.3, 1.6, 1.9, 2.2)])
    k.mirror(lambda: k.poly([(2.5, .28, .62), (2.9, .22, .62), (2.9, .46, .62), (2.55, .46, .62)][::-1], 'armour', (.42, .46, .48)))
    k.mirror(lambda: k.pole([(-2.9, .06, .96), (-.5, .10, 1.0), (2.9, .06, .96)], .010, n=3, mat='plain', tint=(.7, .72, .7)))
    k.mirror(lambda: [k.pole([(x, .09, .88), (x, .09, .99)], .010, n=3, mat='plain', tint=(.7, .72, .7)) for x in (-2.2, -1.3, 1.3, 2.1)])


def vertical(k, x0, x1, n, w, z, tint=(.30, .33, .35)):
    """Lids of missile shafts in two rows."""
    for i in range(n):
        x = lerp(x0, x1, (i + .5) / n)
        for y in (-w / 2, w / 2):
            a = abs(x1 - x0) / n * .36
            k.poly([(x - a, y - w * .36, z), (x + a, y - w * .36, z), (x + a, y + w * .36, z), (x - a, y + w * .36, z)], 'armour', tint)


def bay(k, x0, x1, y0, y1, z, tint=(.93, .93, .88), w=.035):
    """The painted outline of a place for a vehicle."""
    for a, b, c, d in ((x0, x1, y0, y0 + w), (x0, x1, y1 - w, y1), (x0, x0 + w, y0 + w, y1 - w), (x1 - w, x1, y0 + w, y1 - w)):
        stripe(k, a, b, c, d, z, 0, tint)


def helipad(k, x, w, z, r=.36, tint=(.40, .42, .43)):
    k.poly([(x - w, -w * .62, z), (x + w, -w * .62, z), (x + w, w * .62, z), (x - w, w * .62, z)], 'armour', tint)
    a = [i * pi / 5 for i in range(10)]
    for i in range(10):
        p, q = a[i], a[(i + 1) % 10]
        k.poly([(x + r * cos(p), r * sin(p), z + .008), (x + r * cos(q), r * sin(q), z + .008), (x + r * .74 * cos(q), r * .74 * sin(q), z + .008), (x + r * .74 * cos(p), r * .74 * sin(p), z + .008)][::1], 'armour', own=1)


def block(k, x0, x1, w, z0, z1, tint=MIST, lean=.10, top=None, own=0, mat='armour'):
    """A deckhouse with sloping walls, as radar likes it least."""
    h = (z1 - z0) * lean * 2
    k.prism([(x0, -w / 2), (x1, -w / 2), (x1, w / 2), (x0, w / 2)], z0, z1, mat, batter=h, tint=tint, ttint=top or tuple(1.06 * c for c in tint), town=own)


def panes(k, x, w, z, h=.07, tint=(.17, .22, .27)):
    k.poly([(x, -w / 2, z), (x, w / 2, z), (x, w / 2, z + h), (x, -w / 2, z + h)], 'plain', tint)


def missile_destroyer(k, L, H, B):
    """One sloping tower, missile lids, a landing place behind."""
    S = steel(k, L, B, .88, MIST, DECK, bow=.24, stern=0, sharp=1.8, transom=.8, low=(.35, .16, .15))
    turret(k, 2.45, .96, .22, .20, 1, .52, MIST, gr=.035)
    vertical(k, 1.35, 2.0, 3, .34, .97)
    block(k, -.2, 1.2, B * .82, .86, 1.48, MIST)
    block(k, .25, 1.1, B * .62, 1.46, 1.82, MIST, own=1)
    panes(k, 1.06, .56, 1.62)
    k.prism([(.25, -.16), (.62, -.16), (.62, .16), (.25, .16)], 1.8, 2.35, 'armour', batter=.09, tint=MIST)
    tripod(k, .42, 2.3, H, .025, yard=.2)
    radar(k, .42, 2.36, .36, .12)
    block(k, -1.55, -.45, B * .72, .86, 1.30, MIST)
    k.box(-1.15, -.75, -.2, .2, 1.28, 1.62, 'armour', tint=(.35, .37, .39))
    k.mirror(lambda: [k.put(lambda q: q.tube([(-.22, 0), (.22, 0)], (.07, .07), 6, tint=(.85, .87, .88)), x, .3, 1.38, 60) for x in (-.35, -.52)])
    vertical(k, -1.5, -1.25, 1, .34, 1.31)
    helipad(k, -2.75, .62, .90, .33)
    railing(k, S, -3.8, 3.6, 9, .11)
    anchor(k, S, 3.3, 1.0, .18)
    hands(k, [(3.2, .05, 1.04), (-1.85, .45), (-3.5, .3), (1.28, .46), (-2.1, -.42)], .90, .42, ((.36, .46, .58), (.30, .36, .46)))
    k.mirror(lambda: [k.box(x - .14, x + .14, .44, .62, .90, 1.02, 'armour', tint=(.84, .86, .85), bevel=.03) for x in (1.5, -1.9)])
    k.mirror(lambda: k.lathe([(.08, 1.30), (.10, 1.40), (0, 1.50)], 7, 'fuselage', -1.35, .34))


def missile_cruiser(k, L, H, B):
    """Rows of slanting tubes along its sides and two towers."""
    S = steel(k, L, B, .94, (.62, .67, .71), ('armour', (.33, .39, .41)), bow=.28, stern=0, sharp=1.8, transom=.75, low=(.35, .16, .15), n=11)
    turret(k, 3.0, 1.06, .24, .22, 2, .55, MIST, gr=.035)

    def tubes():
        for i in range(4):
            k.put(lambda q: q.tube([(-.38, .0), (.40, .20)], (.12, .12), 7, tint=(.80, .83, .84)), 2.1 - i * .48, .50, 1.10)
            x = 2.1 - i * .48 + .41
            k.poly([(x, .50 + .10 * cos(a), 1.30 + .10 * sin(a)) for a in (0, 1.05, 2.1, 3.14, 4.2, 5.2)], 'armour', own=1)
    k.mirror(tubes)
    block(k, -.2, 2.05, B * .42, .92, 1.55, MIST)
    block(k, .5, 1.45, B * .52, 1.5, 2.0, MIST, own=1)
    panes(k, 1.41, .56, 1.75)
    k.prism([(.55, -.2), (1.05, -.2), (1.05, .2), (.55, .2)], 1.98, 2.8, 'armour', batter=.12, tint=MIST)
    tripod(k, .8, 2.75, H, .03, yard=.26)
    radar(k, .8, 2.8, .5, .22)
    block(k, -1.6, -.35, B * .6, .92, 1.6, MIST)
    k.prism([(-.95, -.18), (-.5, -.18), (-.5, .18), (-.95, .18)], 1.58, 2.45, 'armour', batter=.10, tint=MIST)
    radar(k, -.72, 2.42, .62, .26)
    k.mirror(lambda: k.box(-1.55, -1.05, .12, .34, 1.58, 1.92, 'armour', tint=(.30, .32, .34)))
    vertical(k, -2.45, -1.75, 3, .42, .96)
    helipad(k, -3.35, .66, .96, .36)
    railing(k, S, -4.4, 4.2, 10, .12)
    anchor(k, S, 3.9, 1.05, .2)
    hands(k, [(3.85, .05, 1.14), (2.55, -.40, 1.04), (-1.75, .50), (-4.0, .3), (-2.9, -.48), (-.25, .46)], .96, .42, ((.36, .46, .58), (.30, .36, .46)))
    k.lathe([(.09, 1.60), (.12, 1.72), (0, 1.84)], 7, 'fuselage', -1.45, 0)
    k.mirror(lambda: [k.lathe([(.045, .94), (.045, 1.10)], 6, 'armour', x, .56, tint=(.85, .87, .85)) for x in (-1.9, -2.05, -2.2)])


def attack_submarine(k, L, H, B):
    """A smooth black cylinder with a thin tower."""
    paint = coat(k, (.28, .31, .34), ((.20, .22, .25), .34, .2))
    r = B / 2
    boat_below(k, L, r, .36, paint, 1.05, 10, .13, .32)
    k.prism(lens(.72, 1.95, .105, 9), .62, 1.10, 'armour', tint=(.29, .31, .34), ttint=W, town=1)
    periscopes(k, 1.42, 1.08, (H, H - .08, H - .16))
    hands(k, [(1.72, .02, 1.07), (1.58, -.03, 1.07), (2.55, .03, .715), (-.15, .02, .735), (-2.35, 0, .69)], .72, .30, ((.30, .36, .46), (.30, .36, .46), (.86, .48, .20)))
    lids(k, [(x, y) for x in (-1.56, -1.06, -.56, -.06) for y in (-.105, .105)], .722, .052, (.40, .43, .45))
    lids(k, [(2.95, 0), (.48, 0), (-2.15, 0)], .712, .05, (.42, .45, .47))
    k.pole([(2.0, -.20, .655), (.2, -.21, .655), (-2.4, -.19, .64)], .028, n=6, mat='armour', tint=(.34, .37, .40))           # what it trails is wound up here
    flagstaff(k, .78, 1.08, .26, .20)
    k.mirror(lambda: [k.pole([(x, .10, .735), (x - .11, .10, .735)], .014, n=4, mat='armour', tint=(.45, .48, .50)) for x in (2.85, 2.2, .62, -2.0, -2.6)])
    k.mirror(lambda: k.poly([(1.45, .08, .92), (1.2, .08, .92), (1.25, .33, .92), (1.42, .33, .92)][::-1], 'armour', own=1))
    fin = lambda: k.box(-3.35, -3.0, -.02, .02, .4, .92, 'armour', tint=paint, town=1, ttint=W)
    fin()
    k.mirror(lambda: k.poly([(-3.0, .1, .40), (-3.35, .1, .40), (-3.35, .34, .40), (-3.15, .34, .40)][::-1], 'armour', paint))
    k.poly([(-1.9, -.10, .729), (.4, -.10, .729), (.4, .10, .729), (-1.9, .10, .729)], 'armour', (.31, .33, .36))
    for i in range(4):
        k.poly([(-1.7 + i * .5, -.07, .735), (-1.42 + i * .5, -.07, .735), (-1.42 + i * .5, .07, .735), (-1.7 + i * .5, .07, .735)], 'armour', W if i % 3 == 0 else (.4, .42, .44), int(i % 3 == 0))
    k.poly([(2.2, -.09, .735), (2.7, -.08, .72), (2.7, .08, .72), (2.2, .09, .735)], 'armour', own=1)
    k.tube([(-L / 2 + .02, .36), (-L / 2 + .12, .36)], (.16, .16), 7, tint=(.72, .55, .30))


def stealth_submarine(k, L, H, B):
    """A flat ray with wide fins; only its ridge shows."""
    paint, z = coat(k, (.36, .42, .50), ((.25, .30, .37), .40, .2)), 1.42
    k.tube([(-L / 2 + .3, z), (-L * .3, z), (-L * .1, z), (L * .28, z), (L * .42, z), (L / 2, z)], (.10, .42, .62, .62, .40, .05), 8, tint=paint, squash=.72)

    def fins():
        k.poly([(1.2, .4, z), (.2, .4, z), (-.1, B / 2, z), (.3, B / 2, z)][::-1], 'armour', paint)
        k.poly([(-2.6, .2, z), (-3.3, .15, z), (-L / 2, .7, z + .05), (-3.2, .7, z + .05)][::-1], 'armour', W, 1)
    k.mirror(fins)
    P = [(-.4, -.20), (.9, -.22), (1.5, 0), (.9, .22), (-.4, .20), (-.9, 0)]
    k.prism(P, z + .34, H - .46, 'armour', batter=.07, tint=(.36, .42, .50), ttint=W, town=1)
    periscopes(k, .42, H - .46, (H, H - .07, H - .13), (.70, .75, .80))
    k.prism(lens(-.55, 1.05, .15, 6), H - .47, H - .41, 'armour', tint=(.46, .53, .61))
    hands(k, [(.78, .04, H - .42), (-.42, -.04, H - .46), (2.0, 0, z + .44)], z + .44, .40, ((.90, .92, .94), (.40, .46, .54)))
    lids(k, [(x, y) for x in (-1.30, -1.72, -2.10) for y in (-.10, .10)], z + .432, .075, (.30, .36, .44), (0, 1))
    lids(k, [(1.95, 0), (2.25, 0)], z + .425, .085, (.30, .36, .44))

    def pods():         # what drives it, at the ends of its fins
        y = B / 2 - .10
        k.tube([(-.42, y, z + .02), (-.25, y, z + .02), (.30, y, z + .02), (.55, y, z + .02)], (.05, .095, .095, .02), 7, 'armour', (.44, .51, .59))
        k.tube([(-.28, y, z + .02), (-.14, y, z + .02)], (.102, .102), 7, 'armour', own=1, ends=False)
        for i in range(4):
            k.poly([(-1.25 - i * .16, .50, z + .235), (-1.34 - i * .16, .50, z + .225), (-1.34 - i * .16, .36, z + .30), (-1.25 - i * .16, .36, z + .31)], 'dark')
    k.mirror(pods)
    k.tube([(-1.2, .35), (0, 0), (1.2, .35)], (.05, .3, .05), 5, tint=paint, squash=.4)
    for x in (-1.9, -1.5, -1.1, 1.75):
        k.poly([(x, -.16, z + .44), (x + .07, -.16, z + .44), (x + .07, .16, z + .44), (x, .16, z + .44)], LIGHT, (.7, .9, 1))
    k.mirror(lambda: k.poly([(2.3, .24, z + .335), (1.1, .36, z + .335), (.95, .18, z + .43), (2.1, .12, z + .43)], 'armour', own=1))
    k.mirror(lambda: k.poly([(-1.0, .40, z + .30), (-2.2, .30, z + .26), (-2.1, .14, z + .36), (-1.0, .18, z + .43)], 'armour', (.20, .24, .30)))
    k.mirror(lambda: k.lathe([(.07, z + .40), (.05, z + .46), (0, z + .48)], 6, LIGHT, -.6, .22, tint=(.7, .9, 1)))


def landing_ship(k, L, H, B):
    """Two doors for a bow, an open hold with a ramp, the house far behind."""
    S = steel(k, L, B, .92, (.58, .63, .62), DECK, bow=.12, stern=0, sharp=5, transom=.95, blunt=6, rake=.05, low=(.35, .16, .15))
    house(k, -2.6, -1.5, B * .86, .92, 1.28, 'armour', SNOW, True, ('armour', (.5, .52, .54)))
    house(k, -2.4, -1.75, B * .66, 1.28, 1.62, 'armour', SNOW, True, ('armour', W, 1))
    tripod(k, -2.15, 1.6, H, .03, yard=.25)
    x0, x1, w, top = -1.22, 1.22, .45, 1.10
    k.mirror(lambda: k.box(x0, x1, w - .06, w, .92, top, 'armour', tint=SNOW))
    k.box(x0 - .06, x0, -w, w, .92, top, 'armour', tint=SNOW)
    stripe(k, x0, x1, .06 - w, w - .06, .935, 0, (.36, .40, .40), 'corrugated')
    for x in (x0 + .08, x0 + .84):
        k.mirror(lambda: bay(k, x, x + .70, .03, .35, .947))
    profile(k, [(.46, .935), (x1, .935), (x1, top)], w - .06, 'corrugated', (.62, .64, .62))
    k.mirror(lambda: k.beam((.50, w - .09, .96), (x1, w - .09, top + .02), .05, mat='armour', tint=(1, .75, .2)))
    for i in range(3):      # the lids of the hold, folded up behind it
        k.box(x0 - .12 - i * .055, x0 - .08 - i * .055, -w + .04, w - .04, .92, 1.30 - i * .03, 'armour', tint=(.58, .63, .62))
    k.poly([(1.55, -.44, .965), (2.25, -.34, .985), (2.25, .34, .985), (1.55, .44, .965)], 'armour', own=1)
    k.mirror(lambda: k.beam((1.4, .58, .95), (1.4, .58, 1.5), .06, mat='armour', tint=(1, .75, .2)))
    k.beam((1.4, -.6, 1.48), (1.4, .6, 1.48), .07, mat='armour', tint=(1, .75, .2))
    railing(k, S, -2.7, 2.4, 7, .12)
    anchor(k, S, 2.65, .90, .18)
    portholes(k, S, -2.5, -.8, 7, .62, .035)
    hands(k, [(1.85, .36, .98), (-.55, .55), (.35, -.55), (-.30, .05, .935)], .93, .48, ((.36, .46, .58), (.46, .46, .32)))


def factory_trawler(k, L, H, B):
    """High sides, a ramp for the net behind, cranes."""
    S = steel(k, L, B, 1.05, (.20, .40, .52), ('armour', (.34, .50, .40)), bow=.36, stern=0, sharp=2.4, transom=.9, blunt=6, low=(.35, .16, .15))
    house(k, .35, 1.15, B * .84, 1.04, 1.55, 'armour', SNOW, True, ('armour', (.8, .82, .82)))
    house(k, .5, 1.0, B * .66, 1.55, 1.95, 'armour', SNOW, True, ('armour', W, 1))
    tripod(k, .6, 1.93, H, .03, yard=.2)
    k.mirror(lambda: k.beam((-1.85, .42, 1.0), (-1.85, .40, 1.95), .09, mat='armour', tint=ORANGE))
    k.beam((-1.85, -.44, 1.92), (-1.85, .44, 1.92), .10, mat='armour', tint=ORANGE)
    k.poly([(-L / 2 + .02, -.2, 1.062), (-1.4, -.2, 1.062), (-1.4, .2, 1.062), (-L / 2 + .02, .2, 1.062)], 'armour', (.25, .26, .27))
    with k.at(-.95, 0, 1.24, 90):
        k.tube([(-.34, 0), (.34, 0)], (.20, .20), 8, 'reed', (.95, .62, .35))
    k.pole([(-.25, .25, 1.05), (-.25, .25, 1.75), (-1.0, .1, 2.0)], .05, .03, 5, 'armour', ORANGE)
    for x in (-.25, .05):
        k.box(x - .12, x + .12, -.42, -.12, 1.05, 1.25, 'armour', tint=SNOW)
    funnel(k, .15, 1.5, 2.05, .12, SNOW)
    hands(k, [(-1.35, .30), (-.55, -.35), (1.45, .2, 1.12), (-.6, .34)], 1.05, .56, ((.95, .62, .20), (.95, .62, .20), (.36, .46, .58)))
    railing(k, S, -1.9, 1.7, 6, .12)
    winch(k, -1.45, 0, 1.08, .08, .3)
    k.lathe([(.12, 1.97), (.14, 2.05), (0, 2.14)], 9, 'fuselage', .82, .16)
    vent(k, -.12, .26, 1.05, .24)
    anchor(k, S, 1.75, 1.12, .18)
    k.mirror(lambda: k.lathe([(.10, 1.07), (.12, 1.16), (.02, 1.22)], 6, 'armour', -1.6, .44, tint=ORANGE))


def railgun_battleship(k, L, H, B):
    """Three long rails and a glowing tower."""
    S = steel(k, L, B, .86, SNOW, ('panel', (.62, .67, .72)), bow=.16, stern=0, sharp=1.8, transom=.7, low=(.30, .36, .42), n=12, mat='fuselage', camouflage=(((.64, .71, .78), .5, .4),))

    def rail(x, z, back=False):
        with k.at(x, 0, z, 180 if back else 0):
            k.prism([(.5, -.30), (.62, 0), (.5, .30), (-.55, .42), (-.7, 0), (-.55, -.42)], 0, .30, 'armour', batter=.08, tint=(.74, .79, .84), ttint=W, town=1)
            for y in (-.10, .10):
                k.beam((.3, y, .22), (1.85, y, .30), .07, .13, 'armour', (.34, .38, .43))
            k.beam((.4, 0, .20), (1.65, 0, .27), .10, .05, LIGHT, (.8, 1, 1), ends=False)
    rail(3.05, .92)
    rail(1.75, 1.08)
    k.lathe([(.38, .84), (.38, 1.1)], 8, 'armour', 1.75, 0, tint=(.6, .65, .7))
    rail(-2.9, .90, True)
    block(k, -1.7, 1.2, B * .66, .84, 1.30, SNOW)
    block(k, -.9, .75, B * .5, 1.28, 1.85, SNOW, own=1)
    panes(k, .70, .62, 1.5, .12, (.13, .26, .36))
    k.prism([(-.55, -.2), (.2, -.2), (.2, .2), (-.55, .2)], 1.83, 2.75, 'armour', batter=.13, tint=SNOW)
    k.lathe([(.12, 2.72), (.30, 2.92), (.12, 3.1)], 8, LIGHT, -.18, 0, tint=(.75, .95, 1))
    k.pole([(-.18, 0, 3.05), (-.18, 0, H)], .03, n=4, mat='armour', tint=(.5, .55, .6))
    k.mirror(lambda: k.poly([(1.0, B * .33 - .035, 1.0), (-1.5, B * .33 - .035, 1.0), (-1.5, B * .33 - .055, 1.1), (1.0, B * .33 - .055, 1.1)], LIGHT, (.75, .95, 1)))
    railing(k, S, -5.0, 4.6, 10, .12, (.60, .66, .72))
    hands(k, [(4.35, 0, .98), (2.45, .52), (-2.0, -.5), (-4.4, .3), (1.35, -.50)], .88, .42, ((.90, .92, .94), (.40, .46, .54)))
    k.mirror(lambda: [k.box(x - .16, x + .16, .46, .66, .86, 1.02, 'armour', tint=(.56, .62, .68), bevel=.03) for x in (-1.9, -2.2)])
    k.mirror(lambda: k.lathe([(.10, 1.28), (.12, 1.40), (0, 1.52)], 7, 'glow', -1.35, .28, tint=(.8, .95, 1)))


def laser_frigate(k, L, H, B):
    """Three hulls side by side and a dish of light."""
    S = steel(k, L, .95, 1.10, SNOW, ('panel', (.62, .67, .72)), bow=.12, stern=0, sharp=1.6, transom=.6, low=(.30, .36, .42), mat='fuselage', camouflage=(((.64, .71, .78), .5, .4),))

    def outer():
        k.put(lambda q: q.skin([[(x, r, .98), (x, r * 1.02, .6), (x, 0, .3), (x, -r, .6), (x, -r, .98)] for x, r in ((-3.6, .10), (-2.8, .15), (-1.4, .15), (.3, .01))],
                                'armour', SNOW), 0, B / 2 - .16, 0)
        k.poly([(-3.6, B / 2 - .26, .98), (-2.8, B / 2 - .31, .98), (-1.4, B / 2 - .31, .98), (.3, B / 2 - .17, .98), (-1.4, B / 2 - .01, .98), (-2.8, B / 2 - .01, .98), (-3.6, B / 2 - .06, .98)], 'armour', own=1)
        k.poly([(-3.1, .3, 1.11), (-.3, .3, 1.11), (-1.3, B / 2 - .16, 1.0), (-2.9, B / 2 - .16, 1.0)], 'panel', (.70, .75, .80))
        k.poly([(-.3, .3, 1.11), (-.3, .3, .95), (-1.3, B / 2 - .16, .9), (-1.3, B / 2 - .16, 1.0)], 'armour', (.55, .6, .65))
    k.mirror(outer)
    block(k, -1.7, 1.1, .80, 1.08, 1.55, SNOW, own=0)
    block(k, -.5, .8, .62, 1.53, 1.95, SNOW, own=1)
    panes(k, .76, .46, 1.68, .1, (.13, .26, .36))
    k.lathe([(.10, 1.93), (.08, 2.2), (.26, 2.42), (0, 2.46)], 9, 'armour', .1, 0, tint=(.62, .67, .72))
    k.lathe([(.20, 2.40), (.06, H)], 9, LIGHT, .1, 0, tint=(.85, 1, 1))
    with k.at(2.1, 0, 1.14):
        k.lathe([(.26, 0), (.22, .2), (0, .28)], 9, 'armour', tint=(.62, .67, .72))
        k.pole([(.1, 0, .2), (.85, 0, .32)], .06, .05, 6, 'armour', (.36, .4, .45))
        k.lathe([(.02, .22), (.09, .31), (.02, .40)], 6, LIGHT, .88, 0, tint=(.85, 1, 1))
    helipad(k, -2.6, .40, 1.125, .26)
    hands(k, [(2.75, .05, 1.16), (1.35, -.25), (-2.05, .3), (-3.3, .1)], 1.12, .42, ((.90, .92, .94), (.40, .46, .54)))
    railing(k, S, 1.0, 3.4, 4, .12, (.60, .66, .72))
    k.mirror(lambda: k.box(-1.55, -.75, .12, .32, 1.54, 1.70, 'armour', tint=(.46, .52, .58), bevel=.03))
    railing(k, S, -3.6, -1.85, 5, .12, (.60, .66, .72))
    lids(k, [(x, y) for x in (1.35, 1.62) for y in (-.13, .13)], 1.12, .07, (.46, .54, .60))
    k.mirror(lambda: [k.lathe([(.07, 1.0), (.09, 1.07), (0, 1.15)], 7, 'glow' if i == 0 else 'fuselage', x, B / 2 - .16, tint=(.8, .95, 1) if i == 0 else W) for i, x in enumerate((-3.2, -2.3, -1.8))])
    anchor(k, S, 3.0, .95, .16)


def harvester(k, L, H, B):
    """A floating works that lifts its catch out of the deep."""
    coat(k, SNOW, ((.64, .71, .78), .5, .4))
    k.mirror(lambda: k.put(lambda q: q.skin([[(x, r, 1.16), (x, r * 1.02, .8), (x, 0, .3), (x, -r, .8), (x, -r, 1.16), (x, r, 1.16)]
                                             for x, r in ((-L / 2, .16), (-1.6, .27), (1.2, .27), (L / 2, .02))], 'armour', SNOW), 0, B / 2 - .275, 0))
    k.prism([(-2.2, -.62), (1.5, -.62), (1.9, 0), (1.5, .62), (-2.2, .62)], 1.05, 1.32, 'armour', tint=(.72, .77, .81), top='panel', ttint=(.6, .66, .71))
    k.mirror(lambda: k.poly([(-2.1, B / 2 - .42, 1.335), (1.3, B / 2 - .42, 1.335), (1.3, B / 2 - .26, 1.335), (-2.1, B / 2 - .26, 1.335)], 'armour', own=1))
    block(k, -2.0, -1.1, .9, 1.3, 1.95, SNOW, own=1)
    panes(k, -1.14, .6, 1.6, .13, (.13, .26, .36))
    k.lathe([(.44, 1.3), (.44, 1.75), (.3, 1.95), (0, 2.0)], 10, 'armour', -.35, 0, tint=(.55, .85, .80))
    k.mirror(lambda: k.beam((.75, .5, 1.3), (.95, .12, H - .1), .10, mat='armour', tint=ORANGE))
    k.beam((.95, -.2, H - .1), (.95, .2, H - .1), .18, .2, 'armour', ORANGE)
    k.pole([(.95, 0, H - .15), (.95, 0, .2)], .05, n=5, mat='armour', tint=(.35, .4, .45))
    k.lathe([(.05, .0), (.34, .25), (.3, .6), (.05, .8)], 8, 'armour', .95, 0, tint=(.4, .46, .52))
    k.lathe([(.25, 1.33), (.25, 1.36)], 8, LIGHT, .95, 0, tint=(.7, .95, 1))
    hands(k, [(.35, .42), (1.45, -.2), (-.95, -.50), (.30, -.45)], 1.33, .52, ((.95, .62, .20), (.90, .92, .94)))
    k.mirror(lambda: [k.lathe([(.16, 1.32), (.16, 1.62), (.08, 1.70)], 8, 'fuselage', x, .42, tint=(.62, .70, .76)) for x in (.12, -.88)])
    k.mirror(lambda: k.pole([(.12, .42, 1.66), (-.35, .30, 1.78), (-.88, .42, 1.66)], .035, n=5, mat='armour', tint=ORANGE))
    winch(k, 1.15, .42, 1.33, .08, .22)
    for x in (-1.95, -1.75):
        vent(k, x, .24, 1.93, .18, .05, (.80, .85, .88))
    lids(k, [(.50, -.18), (.50, .18), (1.45, .25), (1.45, -.45)], 1.325, .09, (.46, .54, .60))
    k.mirror(lambda: [k.pole([(x, .58, 1.32), (x, .58, 1.52)], .014, n=3, mat='armour', tint=(.60, .66, .72)) for x in (-2.05, -1.45, -.85, -.25, .35, .95, 1.45)])
    k.mirror(lambda: k.pole([(-2.05, .58, 1.51), (1.45, .58, 1.51)], .014, n=3, mat='armour', tint=(.60, .66, .72)))
    k.mirror(lambda: k.lathe([(.05, 1.14), (.09, 1.19), (0, 1.27)], 6, LIGHT, L / 2 - .30, B / 2 - .28, tint=(.7, .95, 1)))
    radar(k, -1.55, 1.95, .34, .12)


def hover_transport(k, L, H, B):
    """A black cushion of air, two screws behind a wide deck."""
    coat(k, SNOW, ((.64, .71, .78), .5, .4))
    m = k.metres
    P = lambda x, y, c: [(-x, -y + c), (-x + c, -y), (x - c * 1.6, -y), (x, -y + c * 1.6), (x, y - c * 1.6), (x - c * 1.6, y), (-x + c, y), (-x, y - c)]
    k.prism(P(L / 2, B / 2, .35), 0, .42, 'armour', batter=.10, tint=(.17, .18, .20), cap=False)
    k.prism(P(L / 2 - .10, B / 2 - .10, .35), .42, .62, 'armour', tint=W, own=1, top='panel', ttint=(.60, .65, .70), town=0)
    k.mirror(lambda: k.prism([(-1.7, .95), (1.9, .95), (2.2, 1.3), (-1.7, 1.3)], .62, .98, 'armour', batter=.05, tint=SNOW))
    block(k, .9, 1.9, 1.5, .62, 1.18, SNOW, own=1)
    panes(k, 1.86, 1.1, .86, .16, (.13, .26, .36))
    stripe(k, -1.62, .78, -.80, .80, .632, 0, (.34, .37, .41), 'corrugated')
    for x in (-1.52, -.36):
        k.mirror(lambda: bay(k, x, x + 1.04, .10, .66, .645, w=.045))
    k.mirror(lambda: [k.poly([(x, .71, .645), (x + .10, .71, .645), (x + .10, .76, .645), (x, .76, .645)], LIGHT, (.7, .95, 1)) for x in (-1.5, -1.0, -.5, 0, .5)])
    z, y = .3825 * m, .2374 * m
    r = min(H - z - .05, y - .08, z - .64)

    def screw():
        a = [i * pi / 6 for i in range(12)]
        for q, p in zip(a, a[1:] + a[:1]):
            for s, f in ((1, r + .05), (-1, r + .02)):
                Q = [(-2.5, y + f * cos(q), z + f * sin(q)), (-2.15, y + f * cos(q), z + f * sin(q)), (-2.15, y + f * cos(p), z + f * sin(p)), (-2.5, y + f * cos(p), z + f * sin(p))]
                k.poly(Q[::-s], 'armour', (.80, .84, .88) if s > 0 else (.3, .33, .36), 0, .5)
        k.beam((-2.3, y, .62), (-2.3, y, z), .07, mat='armour', tint=(.5, .55, .6), ends=False)
        propeller(k, -2.42, y, z, r, 4)
    k.mirror(screw)
    k.mirror(lambda: k.poly([(-2.5, B / 2 - .5, .62), (-2.15, B / 2 - .5, .62), (-2.35, B / 2 - .5, 1.5), (-2.55, B / 2 - .5, 1.5)], 'armour', own=1))
    k.mirror(lambda: k.poly([(-2.5, B / 2 - .52, .62), (-2.15, B / 2 - .52, .62), (-2.35, B / 2 - .52, 1.5), (-2.55, B / 2 - .52, 1.5)][::-1], 'armour', own=1))
    tripod(k, 1.2, 1.15, H, .025, (.5, .55, .6), .2)
    k.mirror(lambda: [k.box(x - .10, x + .10, B / 2 - .02, B / 2 + .005, .05, .38, 'armour', tint=(.24, .25, .27), cap=False) for x in (-2.0, -1.35, -.7, -.05, .6, 1.25, 1.9)])       # folds of the cushion
    k.lathe([(.16, 1.17), (.18, 1.25), (0, 1.34)], 9, 'fuselage', 1.55, .32)
    hands(k, [(.52, .70), (.50, -.62), (-1.45, .0), (-1.5, .62)], .62, .50, ((.46, .46, .32), (.90, .92, .94)))
    k.mirror(lambda: [k.box(x - .16, x + .16, 1.02, 1.24, .97, 1.08, 'armour', tint=(.46, .52, .58), bevel=.03) for x in (-1.2, -.4, .4, 1.2)])


SHIPS = {f.__name__: f for f in (
    steam_trawler, steam_transport, ironclad, torpedo_boat, battleship, destroyer, landing_craft, motor_trawler, submarine, missile_destroyer,
    missile_cruiser, attack_submarine, stealth_submarine, landing_ship, factory_trawler, railgun_battleship, laser_frigate, harvester, hover_transport)}
