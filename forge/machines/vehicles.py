"""Vehicles of the last three ages."""
from boats import gun
from wheels import *  # noqa: F403

LENS = 'glow'           # gives light of its own


def heavy_tank(k, L, H, B):
    """Long gun, wide tracks, tall flat sides."""
    c, w = hubs('heavy_tank'), coat(k, (.70, .63, .47), ((.40, .42, .25), .30, .40), ((.48, .32, .20), .26, .80))
    x0, x1 = -L / 2 + .12, c[-2][0] + c[-2][2] + .05
    tracks(k, c, B / 2 - .55, B / 2, colour=w)
    profile(k, [(x0 + .1, .3), (x1 - .25, .25), (x1, .62), (x1 - .1, .86), (x1 - .55, 1.24), (x0 + .05, 1.24), (x0, .8)], B / 2 - .5, 'armour', w)

    def side():
        y = B / 2
        k.box(x0 + .02, x1 - .12, y - .55, y - .02, .86, .94, 'armour', tint=w, cap=False)       # mudguards, the last piece in the owner's colour
        cuts = [x0 + .02, x0 + .52, x1 - .48, x1 - .12]
        for i, (a, b) in enumerate(zip(cuts, cuts[1:])):
            k.poly([(a, y - .55, .94), (b, y - .55, .94), (b, y - .02, .94), (a, y - .02, .94)], 'armour', w if i == 1 else W, int(i != 1))
        k.box(x0 + .55, x1 - .62, y - .56, y - .10, .92, 1.20, 'armour', tint=w, bevel=.03)
        k.box(x0 + .08, x0 + .45, y - .40, y - .08, .94, 1.14, 'planks', tint=(1.1, 1, .8), bevel=.02)         # a chest
        k.pole([(x0 + .6, y - .07, 1.08), (x1 - 1.3, y - .05, 1.02), (x1 - .7, y - .07, 1.08)], .022, n=3, mat='plain', tint=(.30, .27, .23))       # the tow rope
        k.pole([(x0 - .03, .38, .66), (x0 - .03, .38, 1.35)], .09, n=6, mat='armour', tint=(.42, .30, .22))
        lid(k, x0 - .03, .38, 1.351, .09, mat='dark', n=6)
        k.soot.append((x0 - .03, .38, 1.35, .5))
        lamp(k, x1 - .30, .62, 1.16)
    k.mirror(side)
    louvres(k, x0 + .12, x0 + .92, .52, 1.24)
    for i in range(5):          # spare links on the nose
        k.box(x1 - .10 - .001, x1 - .02, -.42 + i * .17, -.28 + i * .17, .58, .82, 'links', tint=(1.1, 1.05, 1))
    hatch(k, x1 - .78, -.42, 1.24, .16, w)
    hatch(k, x1 - .78, .42, 1.24, .16, w)
    with k.moving(TURRET):
        x, z = pivot(k, 'heavy_tank', .72)
        P = [(x + .85, -.42), (x + .85, .42), (x + .35, .78), (x - .75, .78), (x - 1.05, .5), (x - 1.05, -.5), (x - .75, -.78), (x + .35, -.78)]
        k.prism(P, z + .06, z + .64, 'armour', tint=w, batter=.05, bevel=.05)
        band(k, inset(P, .012), z + .20, z + .40, .017)
        stripe(k, x - .92, x - .42, -.52, .52, z + .645)
        roundel(k, x - .67, 0, z + .65, .19)
        k.prism([(x - 1.38, -.42), (x - 1.02, -.50), (x - 1.02, .50), (x - 1.38, .42)], z + .14, z + .48, 'armour', tint=w, batter=.02, ttint=W, town=1)
        k.lathe([(.24, z + .62), (.24, z + .76)], 8, 'armour', x - .1, .30, tint=w)
        lid(k, x - .1, .30, z + .70, .23, (.2, .19, .18))
        crewman(k, x - .1, .30, z + .70, (.36, .37, .36))
        hatch(k, x + .05, -.32, z + .64, .15, w, .04)
        bundle(k, (x - 1.20, -.36, z + .56), (x - 1.20, .36, z + .56), .09)
        k.pole([(x - .9, -.6, z + .6), (x - .9, -.6, H)], .015, n=3, mat='plain', tint=(.2, .2, .2))
    barrel(k, x + .85, z + .36, L / 2, .085, tuple(.85 * q for q in w), (.46, .8, .25), 1.7)


def medium_tank(k, L, H, B):
    """Short and tall, a rounded turret, a short gun."""
    w, x0, x1 = coat(k, (.44, .46, .27), ((.27, .23, .15), .28, .65), ((.64, .58, .36), .26, 1.05)), -L / 2 + .05, L / 2 - .35
    wheels = [(lerp(x0 + .62, x1 - .62, i / 4), .24, .22) for i in range(5)] + [(x1 - .22, .42, .19), (x0 + .22, .42, .19)]
    tracks(k, wheels, B / 2 - .40, B / 2, False, w)

    def side():
        y = B / 2
        for x, z, r in wheels:
            k.wheel(x, y - .05, z, r * .92, .06, 'rubber', W, 'armour', w, n=8)
        k.box(x0 + .04, x1 - .15, y - .40, y - .01, .70, .78, 'armour', tint=w, cap=False)
        cuts = [x0 + .04, x0 + .55, x1 - .60, x1 - .15]
        for i, (a, b) in enumerate(zip(cuts, cuts[1:])):
            k.poly([(a, y - .40, .78), (b, y - .40, .78), (b, y - .01, .78), (a, y - .01, .78)], 'armour', w if i == 1 else W, int(i != 1))
        k.box(x0 + .6, x1 - .75, y - .42, y - .10, .76, 1.15, 'armour', tint=w, bevel=.03)
        bundle(k, (x0 + .10, y - .22, .90), (x0 + .56, y - .22, .90), .12)
        can(k, x1 - .70, y - .22, .78)
        lamp(k, x1 - .10, y - .30, .86, .07)
        k.pole([(x0 + .02, .28, .66), (x0 - .03, .28, 1.0)], .05, n=5, mat='armour', tint=(.42, .30, .22))
        lid(k, x0 - .03, .28, 1.0, .05, mat='dark', n=5)
        k.soot.append((x0 - .02, .28, 1.0, .45))
        hatch(k, x1 - .85, .32, 1.18, .14, w)
    k.mirror(side)
    profile(k, [(x0 + .1, .35), (x1 - .3, .3), (x1 + .02, .55), (x1 - .05, .78), (x1 - .62, 1.18), (x0 + .1, 1.18), (x0, .7)], B / 2 - .36, 'armour', w)
    louvres(k, x0 + .48, x0 + .95, .42, 1.18, 3)
    stripe(k, x0 + .12, x0 + .44, -.5, .5, 1.185)
    k.box(x0 - .02, x0 + .10, -.42, .42, .72, .95, 'planks', tint=(1.1, 1, .8))
    for i in range(4):
        k.box(x1 - .16, x1 - .02, -.33 + i * .17, -.19 + i * .17, .72, .90, 'links', tint=(1.1, 1.05, 1))
    with k.moving(TURRET):
        x, z = pivot(k, 'medium_tank', .60)
        k.lathe([(.60, z + .08), (.62, z + .24)], 12, 'armour', x, 0, tint=w, squash=.92)
        k.lathe([(.625, z + .24), (.57, z + .42)], 12, 'armour', x, 0, own=1, squash=.92)
        k.lathe([(.57, z + .42), (.50, z + .54), (.32, z + .62)], 12, 'armour', x, 0, tint=w, squash=.92)
        k.poly([(x + .32 * cos(i * pi / 6), .294 * sin(i * pi / 6), z + .62) for i in range(12)], 'armour', w)
        k.lathe([(.19, z + .56), (.18, z + .70)], 8, 'armour', x - .10, .2, tint=w)
        lid(k, x - .10, .2, z + .66, .17, (.2, .19, .18))
        crewman(k, x - .10, .2, z + .65, (.55, .42, .26))
        hatch(k, x + .08, -.22, z + .60, .13, w, .05)
        k.box(x - .94, x - .45, -.32, .32, z + .18, z + .46, 'armour', tint=w, bevel=.03, ttint=W, town=1)
        roundel(k, x - .72, 0, z + .466, .15)
        k.pole([(x - .6, -.25, z + .45), (x - .62, -.25, H)], .014, n=3, mat='plain', tint=(.2, .2, .2))
    barrel(k, x + .52, z + .33, L / 2, .075, tuple(.85 * q for q in w), (.36, .5, .2), 1.0)


def armoured_car(k, L, H, B):
    """Six wheels, a sloping nose and a small turret."""
    w, c = coat(k, (.66, .60, .46), ((.38, .40, .25), .26, .45)), hubs('armoured_car')
    tyres(k, c, B / 2, .26, w)
    nose = [(-L / 2, .62), (-L / 2 + .3, .36), (L / 2 - .4, .36), (L / 2, .58), (L / 2 - .06, .78), (.75, 1.14), (-1.1, 1.14), (-L / 2 + .05, .95)]
    profile(k, nose, B / 2 - .30, 'armour', w)

    def side():
        y = B / 2
        for i, (x, *_) in enumerate(c):
            k.prism([(x - .42, y - .32), (x + .42, y - .32), (x + .38, y - .02), (x - .38, y - .02)], .70, .80, 'armour', tint=w, bevel=.02, ttint=w if i == 1 else W, town=int(i != 1))
        k.poly([(.62, y - .293, .84), (-.35, y - .293, .84), (-.35, y - .293, 1.08), (.62, y - .293, 1.08)], 'armour', own=1)
        k.box(.05, .60, y - .32, y - .14, .80, .98, 'armour', tint=tuple(.85 * q for q in w), bevel=.02)        # chests between the wheels
        can(k, -.28, y - .20, .78)
        lamp(k, L / 2 - .02, y - .42, .84, .07)
        k.pole([(.55, y - .24, 1.02), (-.55, y - .24, .98)], .02, n=3, mat='beam')       # a spade
    k.mirror(side)
    k.poly([(.95, -.3, 1.058), (.95, .3, 1.058), (.80, .3, 1.128), (.80, -.3, 1.128)], 'dark')
    k.mirror(lambda: k.box(.86, 1.06, .06, .30, 1.02, 1.12, 'armour', tint=w))
    stripe(k, -1.08, -.60, -.52, .52, 1.145)
    louvres(k, -L / 2 + .42, -1.16, .36, 1.06, 3)
    k.lathe([(.24, .98), (.26, 1.10), (.24, 1.20)], 10, 'rubber', -L / 2 + .36, 0)          # the spare wheel
    lid(k, -L / 2 + .36, 0, 1.20, .24, mat='rubber', n=10)
    lid(k, -L / 2 + .36, 0, 1.205, .13, w, n=8)
    bundle(k, (-.92, -.46, 1.21), (-.92, .46, 1.21), .08)
    k.lathe([(.50, 1.13), (.48, 1.255)], 12, 'armour', -.01, 0, tint=w)
    with k.moving(TURRET):
        x, z = pivot(k, 'armoured_car', .42, .04)
        P = [(x + .46, -.2), (x + .46, .2), (x + .1, .42), (x - .36, .36), (x - .36, -.36), (x + .1, -.42)]
        k.prism(P, z + .03, z + .30, 'armour', batter=.05, tint=w, bevel=.02)
        band(k, P, z + .05, z + .17, .022)
        stripe(k, x - .30, x - .06, -.28, .28, z + .304)
        k.lathe([(.17, z + .29), (.17, z + .36)], 8, 'armour', x + .08, .04, tint=w)
        lid(k, x + .08, .04, z + .33, .16, (.2, .19, .18))
        crewman(k, x + .06, .04, H - .37, (.55, .45, .28))
        k.pole([(x - .3, .2, z + .28), (x - .3, .2, H)], .014, n=3, mat='plain', tint=(.2, .2, .2))
    barrel(k, x + .42, z + .17, x + 1.25, .045, STEEL, (.18, .2, .1), 1.3, n=6)


def flak_halftrack(k, L, H, B):
    """A bonnet and wheels before, tracks behind, and a gun that looks up."""
    w, c = coat(k, (.56, .55, .42), ((.34, .37, .24), .26, .5), ((.48, .33, .21), .24, 1.0)), hubs('flak_halftrack')
    tyres(k, c[:1], B / 2, .22, w)
    tracks(k, c[1:], B / 2 - .36, B / 2, colour=w)
    profile(k, [(.10, .40), (L / 2 - .12, .38), (L / 2, .48), (L / 2 - .05, .80), (.72, .90), (.10, .90)], B / 2 - .24, 'armour', w)
    profile(k, [(.10, .88), (.72, .90), (.55, 1.18), (.15, 1.18)], B / 2 - .24, 'armour', w)
    k.box(-L / 2, .12, -B / 2 + .24, B / 2 - .24, .42, .72, 'armour', tint=w, cap=False)

    def side():
        y = B / 2
        k.prism([(.92, y - .25), (L / 2 - .12, y - .25), (L / 2 - .18, y - .01), (.98, y - .01)], .60, .70, 'armour', tint=w, bevel=.03, ttint=W, town=1)
        k.box(-L / 2, .15, y - .12, y - .03, .50, .95, 'armour', tint=w, ttint=W, town=1)           # the wall of the bed
        k.poly([(.10, y - .022, .56), (-L / 2 + .05, y - .022, .56), (-L / 2 + .05, y - .022, .78), (.10, y - .022, .78)], 'armour', own=1)
        for x in (-.35, -.95, -1.5):
            k.box(x - .05, x + .05, y - .04, y, .48, .97, 'armour', tint=tuple(.8 * q for q in w), cap=False)
        lamp(k, L / 2 - .02, y - .34, .78, .075)
        can(k, .05, y - .16, .92)
        k.poly([(1.45, y - .236, .50), (.80, y - .236, .50), (.80, y - .236, .72), (1.45, y - .236, .70)], 'sheeting', (.34, .34, .28))
    k.mirror(side)
    pane(k, (.70, -.48, .93), (.70, .48, .93), (.585, .48, 1.12), (.585, -.48, 1.12))
    stripe(k, .15, .52, -.46, .46, 1.185)
    k.box(L / 2 - .035, L / 2 + .0, -.34, .34, .50, .76, 'sheeting', tint=(.30, .30, .26), cap=False)
    k.poly([(1.42, -.24, .850), (1.42, .24, .850), (.80, .24, .898), (.80, -.24, .898)], 'armour', own=1)
    k.poly([(.10, -B / 2 + .11, .725), (.10, B / 2 - .11, .725), (-L / 2, B / 2 - .11, .725), (-L / 2, -B / 2 + .11, .725)], 'planks', (.9, .85, .7))
    k.crate(-1.62, .30, .72, .26, tint=(.75, .85, .6))
    k.crate(-1.62, -.02, .72, .26, tint=(.75, .85, .6))
    bundle(k, (-1.78, -.42, .80), (-1.25, -.42, .80), .08)
    crewman(k, .30, .24, 1.12, (.50, .46, .32))
    with k.moving(TURRET):
        x, z = pivot(k, 'flak_halftrack', .36, .06)
        k.mirror(lambda: k.beam((x - .05, .17, z + .05), (x - .02, .17, z + .42), .08, .2, 'armour', w))
        k.mirror(lambda: k.poly([(x + .28, .12, z + .1), (x + .22, .48, z + .1), (x + .12, .48, z + .52), (x + .18, .12, z + .60)], 'armour', own=1))
        k.mirror(lambda: k.poly([(x + .25, .12, z + .1), (x + .19, .48, z + .1), (x + .09, .48, z + .52), (x + .15, .12, z + .60)][::-1], 'armour', w))
        k.box(x - .42, x - .22, -.12, .12, z + .06, z + .28, 'canvas', tint=(.42, .34, .24))
        k.mirror(lambda: k.lathe([(.12, z + .20), (.12, z + .27)], 7, 'armour', x + .05, .30, tint=(.32, .33, .30)))         # drums
    up = .028 / .042                        # it kicks along its barrel
    for y in (-.09, .09):
        x0 = x - .30
        tip = x0 + (H - .055 - z - .10) / up
        barrel(k, x0, z + .10, tip, .042, (.34, .35, .36), y=y, up=(tip - x0) * up, n=6, brake=1.5)


def heavy_artillery(k, L, H, B):
    """A long howitzer on two wheels with split trails."""
    w, (c,) = coat(k, (.46, .48, .30), ((.28, .25, .16), .22, .6)), hubs('heavy_artillery')

    def wheel():
        with k.moving(WHEEL):
            k.wheel(c[0], B / 2 - .14, c[1], c[2], .20, 'rubber', W, 'armour', w, n=14, both=True)
        k.beam((c[0] + .05, .25, .42), (-L / 2 + .08, B / 2 - .12, .10), .13, .12, 'armour', w)
        k.beam((-.95, .42, .30), (-1.35, .51, .26), .17, .16, 'armour', W, own=1)
        k.box(-L / 2, -L / 2 + .12, B / 2 - .30, B / 2 - .02, 0, .24, 'armour', tint=w)
        k.pole([(-L / 2 + .3, B / 2 - .14, .2), (-L / 2 + .3, B / 2 - .14, .42), (-L / 2 + .55, B / 2 - .16, .42)], .022, n=4, mat='plain', tint=(.3, .3, .28))
        for way, x in ((1, 0), (-1, -.02)):
            for a, b, z0, z1 in ((.13, .44, .32, 1.12), (.44, .72, .32, 1.0)):
                k.poly([(c[0] + .38 + x - (a - .13) * .13, a, z0), (c[0] + .38 + x - (b - .13) * .13, b, z0), (c[0] + .20 + x - (b - .13) * .04, b, z1), (c[0] + .22 + x - (a - .13) * .04, a, z1)][::way],
                       'armour', W if way > 0 or a > .4 else w, int(way > 0 or a > .4))
        k.lathe([(.09, .42), (.12, .47), (.09, .52)], 6, 'armour', c[0] - .32, .30, tint=(.34, .35, .32))
        with k.moving(WHEEL):
            for i in range(5):          # its bolts
                a = i * 2 * pi / 5
                k.pole([(c[0] + .36 * c[2] * cos(a), B / 2 - .05, c[1] + .36 * c[2] * sin(a)), (c[0] + .36 * c[2] * cos(a), B / 2 - .02, c[1] + .36 * c[2] * sin(a))], .032, n=5, mat='armour', tint=(.30, .31, .27))
        for f in (.30, .58):            # bands round the trail
            p, q = ((lerp(c[0] + .05, -L / 2 + .08, g), lerp(.25, B / 2 - .12, g), lerp(.42, .10, g)) for g in (f, f + .03))
            k.beam(p, q, .16, .15, 'armour', (.34, .35, .28))
        k.pole([(-.62, .16, .70), (-.62, .34, .70)], .022, n=4, mat='armour', tint=(.3, .3, .28))
        k.pole([(-.62, .33, .62), (-.62, .33, .78)], .09, n=8, mat='armour', tint=(.34, .35, .30), radii=[.07, .09])          # a hand wheel
        k.lathe([(.04, .30), (.05, .33), (.05, .37), (.03, .40)], 6, 'armour', -.95, .56, tint=(.36, .37, .30))
    k.mirror(wheel)
    k.beam((c[0], -B / 2 + .2, c[1]), (c[0], B / 2 - .2, c[1]), .11, mat='armour', tint=w)
    k.mirror(lambda: k.prism([(c[0] - .35, .10), (c[0] + .25, .10), (c[0] + .25, .2), (c[0] - .35, .2)], .38, .80, 'armour', batter=.02, tint=w))
    k.prism([(-1.42, -.28), (-.98, -.24), (-.98, .24), (-1.42, .28)], .22, .30, 'planks', tint=(.85, .85, .62))           # a tray with shells
    k.box(c[0] - .02, c[0] + .14, -.44, -.30, .98, 1.16, 'armour', tint=(.30, .31, .27), bevel=.02)           # the sight
    k.pole([(c[0] + .14, -.37, 1.10), (c[0] + .24, -.37, 1.10)], .035, n=6, mat='armour', tint=(.24, .25, .22))
    k.mirror(lambda: k.pole([(-.55, .40, .48), (-1.45, .58, .36)], .024, n=4, mat='beam'))         # ramrods on the trails
    for i in range(7):
        k.lathe([(.045, .30), (.045, .47), (.03, .53), (0, .60)], 7, 'armour', -1.24 + .10 * (i % 2), -.20 + i * .066, tint=(.72, .58, .30))
    up = H - .13 - .62
    barrel(k, -.55, .62, L / 2, .085, tuple(.85 * q for q in w), None, 1.5, up=up, n=9, sleeve=.55)
    with k.moving(BARREL):
        k.box(-.82, -.42, -.13, .13, .50, .76, 'armour', tint=(.32, .33, .28), bevel=.03)
        k.pole([(-.3, 0, .50), (1.05, 0, .50 + up * .52)], .075, n=7, mat='armour', tint=w)
        k.pole([(-.3, 0, .76), (.55, 0, .76 + up * .36)], .05, n=6, mat='armour', tint=(.36, .37, .30))
        f = (1.15 + .55) / (L / 2 + .55)
        k.pole([(1.15, 0, .62 + up * f), (1.45, 0, .62 + up * (f + .3 / (L / 2 + .55)))], .094, n=9, mat='armour', own=1)


def modern(k, name, L, H, B, w, deck=.93):
    """Low hull, wedge turret."""
    c = hubs(name)
    x0, x1 = -L / 2 + .03, c[-2][0] + c[-2][2] + .16
    tracks(k, c, B / 2 - .55, B / 2 - .04, colour=w)
    profile(k, [(x0 + .12, .35), (x1 - .45, .28), (x1, .58), (x1 - .12, .74), (x1 - .95, deck), (x0, deck), (x0, .6)], B / 2 - .50, 'armour', w)

    def side():
        y = B / 2
        profile(k, [(x0, .62), (x1 - .1, .62), (x1 - .05, .72), (x1 - .95, deck - .02), (x0, deck - .02)], .28, 'armour', w, y=y - .28)
        cuts = [x1 - .12, x1 - .85, x1 - 1.60, x1 - 2.35, x0 + .75, x0 + .1]       # skirts in pieces that hang a little unevenly, the last in the owner's colour
        for i, (a, b) in enumerate(zip(cuts, cuts[1:])):
            low, own = .30 + (.03, 0, .02, .01, .14)[i], int(i in (0, 4))
            k.poly([(a, y, low), (b + .02, y, low + (.06 if i == 4 else 0)), (b + .02, y, .76), (a, y, .76)], 'armour', W if own else tuple((.92, 1, .95)[i % 3] * q for q in w), own)
        k.box(x0 + .10, x0 + .72, y - .30, y - .04, deck - .02, deck + .14, 'armour', tint=w, bevel=.02, ttint=W, town=1)
        lamp(k, x1 - .12, y - .34, .80, .06)
        k.pole([(x0 + .85, y - .10, deck + .01), (x1 - 1.5, y - .10, deck + .01)], .022, n=3, mat='plain', tint=(.28, .27, .24))
    k.mirror(side)
    louvres(k, x0 + .10, x0 + .82, .6, deck, 5, (.26, .26, .23))
    k.box(x0 - .0, x0 + .04, -.5, .5, .62, .84, 'sheeting', tint=(.28, .28, .25), cap=False)
    k.soot.append((x0, 0, .75, .55))
    hatch(k, x1 - 1.15, 0, deck, .15, w, .03)
    return x0, x1


def smoke_pots(k, x, y, z, n=4):
    """Short tubes that look ahead from both sides of a turret."""
    k.mirror(lambda: [k.tube([(x - .05 - i * .09, y, z), (x + .07 - i * .09, y + .05, z + .07)], (.035, .04), 5, tint=(.25, .26, .22)) for i in range(n)])


def main_battle_tank(k, L, H, B):
    """Flat, with a wedge for a turret."""
    w = coat(k, (.58, .56, .38), ((.32, .38, .23), .30, .15), ((.24, .21, .17), .26, .85))
    modern(k, 'main_battle_tank', L, H, B, w)
    with k.moving(TURRET):
        x, z = pivot(k, 'main_battle_tank', .66, .05)
        P = [(x + 1.05, -.24), (x + 1.05, .24), (x + .45, .86), (x - .95, .80), (x - .95, -.80), (x + .45, -.86)]
        k.prism(P, z + .04, z + .46, 'armour', batter=.09, bevel=.03, tint=w)
        band(k, P, z + .08, z + .24, .033)
        stripe(k, x - .80, x - .36, -.62, .62, z + .465)
        roundel(k, x - .58, 0, z + .47, .18)
        hatch(k, x - .08, -.36, z + .46, .17, w, .06)
        k.lathe([(.19, z + .45), (.19, z + .53)], 8, 'armour', x - .05, .30, tint=w)
        lid(k, x - .05, .30, z + .50, .18, (.2, .19, .18))
        crewman(k, x - .07, .30, z + .44, (.40, .42, .30))
        k.box(x + .22, x + .42, -.34, -.14, z + .44, z + .60, 'armour', tint=(.30, .32, .28), bevel=.02)
        k.poly([(x + .421, -.31, z + .48), (x + .421, -.17, z + .48), (x + .421, -.17, z + .57), (x + .421, -.31, z + .57)], 'plain', (.30, .42, .50))
        k.box(x - 1.25, x - .95, -.70, .70, z + .10, z + .34, 'sheeting', tint=(.42, .42, .33), cap=False)          # a basket full of bundles
        k.poly([(x - 1.25, -.70, z + .34), (x - .95, -.70, z + .34), (x - .95, .70, z + .34), (x - 1.25, .70, z + .34)], 'canvas', (.5, .45, .32))
        bundle(k, (x - 1.10, -.62, z + .34), (x - 1.10, .05, z + .34), .10)
        k.box(x - 1.20, x - 1.0, .18, .58, z + .24, z + .44, 'canvas', tint=(.46, .50, .34), bevel=.04)
        smoke_pots(k, x + .40, .82, z + .30)
        k.pole([(x - .8, .6, z + .44), (x - .85, .6, H)], .014, n=3, mat='plain', tint=(.2, .2, .2))
    barrel(k, x + .95, z + .27, L / 2, .075, tuple(.85 * q for q in w), (.34, .44, .25), 1.0, sleeve=.45)


def heavy_battle_tank(k, L, H, B):
    """Larger and darker, blocks of armour all over, and a thick gun."""
    w = coat(k, (.36, .42, .29), ((.20, .20, .16), .28, .45), ((.56, .53, .37), .26, .85))
    x0, x1 = modern(k, 'heavy_battle_tank', L, H, B, w, deck=.98)
    blocks = tuple(1.15 * q for q in w)
    k.mirror(lambda: [k.box(x1 - 1.05 - i * .36, x1 - .75 - i * .36, B / 2 - .50, B / 2 - .06, .95, 1.08, 'armour', tint=blocks) for i in range(7)])
    with k.moving(TURRET):
        x, z = pivot(k, 'heavy_battle_tank', .74, .05)
        P = [(x + 1.15, -.50), (x + 1.15, .50), (x + .75, 1.02), (x - 1.15, 1.02), (x - 1.15, -1.02), (x + .75, -1.02)]
        k.prism(P, z + .04, z + .50, 'armour', batter=.06, bevel=.03, tint=w)
        band(k, P, z + .10, z + .30, .026)
        for i in range(4):
            k.mirror(lambda: k.box(x + .62 - i * .3, x + .86 - i * .3, .60 + .06 * i, .92, z + .48, z + .60, 'armour', tint=blocks))
        stripe(k, x - 1.05, x - .50, -.85, .85, z + .505)
        roundel(k, x - .78, 0, z + .51, .22)
        k.lathe([(.24, z + .49), (.22, z + .62)], 8, 'armour', x - .1, .38, tint=w)
        lid(k, x - .1, .38, z + .56, .21, (.2, .19, .18))
        crewman(k, x - .1, .38, z + .50, (.30, .33, .28))
        k.box(x - .25, x + .1, -.52, -.22, z + .50, z + .68, 'armour', tint=(.28, .30, .26), bevel=.02)
        gun(k, x + .05, -.37, z + .66, .5, .03)
        k.mirror(lambda: bundle(k, (x - 1.28, .12, z + .22), (x - 1.28, .86, z + .22), .11, (.55, .50, .36)))
        smoke_pots(k, x + .68, 1.0, z + .34, 3)
        k.pole([(x - 1.0, .8, z + .48), (x - 1.05, .8, H)], .014, n=3, mat='plain', tint=(.2, .2, .2))
    barrel(k, x + 1.1, z + .30, L / 2, .105, tuple(.85 * q for q in w), (.42, .72, .3), 1.35, sleeve=.4, n=8)


def recon_vehicle(k, L, H, B):
    """Six wheels, a boat's nose, an eye on a mast."""
    w, c = coat(k, (.58, .56, .38), ((.32, .38, .23), .28, .15), ((.24, .21, .17), .24, .85)), hubs('recon_vehicle')
    tyres(k, c, B / 2, .28, (.45, .47, .35))
    profile(k, [(-L / 2, .70), (-L / 2 + .25, .40), (L / 2 - .55, .38), (L / 2, .74), (L / 2 - .12, .86), (.95, 1.15, .52), (-L / 2 + .1, 1.15, .58)], B / 2 - .18, 'armour', w)
    k.mirror(lambda: pane(k, (1.36, .10, 1.016), (1.36, .40, 1.016), (1.06, .38, 1.126), (1.06, .10, 1.126)))          # the drivers' two windows

    def side():
        y = B / 2
        for x, *_ in c:
            k.prism([(x - .36, y - .22), (x + .36, y - .22), (x + .30, y - .02), (x - .30, y - .02)], .76, .84, 'armour', tint=w, bevel=.02, ttint=W, town=1)
        k.poly([(.50, y - .165, .82), (-1.05, y - .165, .82), (-1.0, y - .20, .98), (.5, y - .20, .98)], 'armour', own=1)
        lamp(k, L / 2 - .12, y - .36, .90, .07)
        can(k, -L / 2 + .22, y - .26, .88, turn=90)
        bundle(k, (-1.55, .50, 1.20), (-.95, .50, 1.20), .08)
        k.pole([(.35, y - .26, 1.02), (-.35, y - .26, 1.02)], .02, n=3, mat='beam')
    k.mirror(side)
    stripe(k, -1.72, -1.10, -.42, .42, 1.155)
    louvres(k, -L / 2 + .14, -1.76, .34, 1.14, 2)
    k.crate(-1.42, 0, 1.15, .28, tint=(.75, .85, .6))
    with k.moving(TURRET):
        x, z = pivot(k, 'recon_vehicle', .42, .04)
        P = [(x + .55, -.16), (x + .55, .16), (x + .2, .44), (x - .45, .40), (x - .45, -.40), (x + .2, -.44)]
        k.prism(P, z + .03, z + .34, 'armour', batter=.07, bevel=.02, tint=w)
        band(k, P, z + .05, z + .18, .03)
        stripe(k, x - .34, x - .10, -.28, .28, z + .345)
        hatch(k, x + .16, -.12, z + .34, .13, w, .04)
        smoke_pots(k, x + .12, .44, z + .20, 3)
        k.pole([(x - .2, 0, z + .3), (x - .2, 0, H - .34)], .045, n=5, mat='armour', tint=(.5, .52, .5))
        k.box(x - .34, x - .04, -.20, .20, H - .36, H, 'armour', tint=(.36, .38, .34), bevel=.03)
        k.poly([(x - .035, -.14, H - .28), (x - .035, .14, H - .28), (x - .035, .14, H - .08), (x - .035, -.14, H - .08)], LENS, (.6, .85, 1))
    barrel(k, x + .48, z + .18, x + 1.45, .045, STEEL, (.18, .2, .1), 1.4, n=6)


def carrier(k, name, L, H, B, w, deck=.98, front=1):
    """A tracked carrier with a flat back; front: which end its cab looks to."""
    c = hubs(name)
    tracks(k, c, B / 2 - .45, B / 2, colour=w)
    x = L / 2
    P = [(-x, .55), (-x + .25, .32), (x - .35, .32), (x, .60), (x - .05, .80), (x - .30, deck), (-x, deck)]
    if front < 0:
        P = [(-a, b) for a, b in P][::-1]
    profile(k, P, B / 2 - .40, 'armour', w)

    def side():
        y = B / 2
        cuts = [-x + .05, -x + .62, x - .62, x - .05]
        k.box(cuts[0], cuts[3], y - .45, y - .01, .60, .70, 'armour', tint=w, cap=False)
        for i, (a, b) in enumerate(zip(cuts, cuts[1:])):
            k.poly([(a, y - .45, .70), (b, y - .45, .70), (b, y - .01, .70), (a, y - .01, .70)], 'armour', w if i == 1 else W, int(i != 1))
        k.box(-.75, -.10, y - .38, y - .08, .70, .92, 'armour', tint=tuple(.9 * q for q in w), bevel=.02)
        k.box(.05, .42, y - .36, y - .08, .70, .88, 'planks', tint=(.8, .85, .62), bevel=.02)
        can(k, .62, y - .24, .70)
        can(k, .74, y - .24, .70, (.46, .40, .26))
        lamp(k, x - .04, y - .50, .76, .06) if front > 0 else k.lathe([(.05, .78), (.07, .84), (.05, .90)], 5, 'lamp', -x + .10, y - .50)
    k.mirror(side)


def skyguard(k, L, H, B):
    """Two quick guns and a turning dish."""
    w = coat(k, (.58, .56, .38), ((.32, .38, .23), .30, .15), ((.24, .21, .17), .26, .85))
    carrier(k, 'skyguard', L, H, B, w)
    stripe(k, -L / 2 + .12, -L / 2 + .5, -.7, .7, .985)
    louvres(k, L / 2 - 1.0, L / 2 - .45, .36, .98, 4)
    with k.moving(TURRET):
        x, z = pivot(k, 'skyguard', .62, .06)
        P = [(x + .7, -.45), (x + .7, .45), (x - .6, .52), (x - .6, -.52)]
        k.prism(P, z + .05, z + .78, 'armour', batter=.06, bevel=.03, tint=w)
        band(k, P, z + .12, z + .34, .02)
        stripe(k, x - .48, x + .02, -.40, .40, z + .785)
        hatch(k, x + .34, .14, z + .78, .15, w, .05)
        pane(k, (x + .668, -.30, z + .46), (x + .668, .10, z + .46), (x + .652, .10, z + .64), (x + .652, -.30, z + .64))
        k.mirror(lambda: k.box(x - .35, x + .55, .52, .82, z + .28, z + .62, 'armour', tint=tuple(.9 * q for q in w), bevel=.03, town=1, ttint=W))
        k.mirror(lambda: k.lathe([(.10, z + .18), (.10, z + .30)], 6, 'armour', x - .05, .67, tint=(.3, .31, .28)))
        k.pole([(x - .35, 0, z + .75), (x - .35, 0, H - .55)], .06, n=5, mat='armour', tint=(.5, .52, .5))
        with k.at(x - .3, 0, H - .32):
            for way, at, tint in ((1, 0, (.80, .80, .74)), (-1, -.02, (.5, .52, .46))):         # a dish of three flat pieces
                for a, b, u, v in ((-.62, -.22, .10, 0), (-.22, .22, 0, 0), (.22, .62, 0, .10)):
                    k.poly([(at + u, a, -.14), (at + v, b, -.14), (at + v, b * .86, .32), (at + u, a * .86, .32)][::way], 'sheeting', tint)
            k.beam((-.03, 0, -.25), (-.03, 0, .1), .12, mat='armour', tint=(.4, .42, .4))
            k.pole([(0, 0, -.05), (.32, 0, .08)], .025, n=4, mat='plain', tint=(.3, .3, .3))
    for y in (-.68, .68):
        barrel(k, x + .5, z + .46, L / 2, .045, STEEL, y=y, up=.32, n=6, brake=1.6)


def missile(k, x, y, z, length, r, up, tint=(.84, .83, .76), nose=(.32, .33, .34)):
    with k.at(x, y, z):
        c, s = cos(up * pi / 180), sin(up * pi / 180)
        P = [(length * f * c, length * f * s) for f in (0, .30, .36, .78, .9, 1)]
        k.pole([(a, 0, b) for a, b in P[:2]], r, n=8, mat='fuselage', tint=tint)
        k.pole([(a, 0, b) for a, b in P[1:3]], r * 1.02, n=8, mat='fuselage', own=1)
        k.pole([(a, 0, b) for a, b in P[2:4]], r, n=8, mat='fuselage', tint=tint)
        k.pole([(a, 0, b) for a, b in P[3:]], r, n=8, mat='fuselage', tint=nose, radii=[r, r * .7, .01])
        k.poly([(-.002 * c + r * s * cos(a), r * sin(a), -r * c * cos(a)) for a in (0, 1.05, 2.1, 3.14, 4.19, 5.24)][::1], 'dark')
        for a in (.8, 2.35, 3.95, 5.5):         # its fins
            u, v = cos(a) * r * 1.9, sin(a) * r * 1.9
            for way in (1, -1):
                k.poly([(length * .03 * c, 0, length * .03 * s), (length * .20 * c, 0, length * .20 * s), (length * .10 * c - v * s, u, length * .10 * s + v * c), (length * .02 * c - v * s, u, length * .02 * s + v * c)][::way],
                       'armour', (.34, .36, .36), dens=.6)


def missile_launcher(k, L, H, B):
    """Tall missiles on a turning rack. This one looks towards -X."""
    w = coat(k, (.54, .54, .37), ((.30, .36, .22), .30, .1), ((.24, .21, .17), .26, .85))
    carrier(k, 'missile_launcher', L, H, B, w, 1.02, front=-1)
    k.box(-L / 2 + .1, -L / 2 + .85, -B / 2 + .1, B / 2 - .1, 1.0, 1.50, 'armour', batter=.06, bevel=.03, tint=w)
    for y in (.72, .22, -.28):          # the cab's three windows
        pane(k, (-L / 2 + .115, y, 1.2), (-L / 2 + .115, y - .44, 1.2), (-L / 2 + .14, y - .44, 1.42), (-L / 2 + .14, y, 1.42))
    stripe(k, -L / 2 + .25, -L / 2 + .75, -.9, .9, 1.505)
    hatch(k, -L / 2 + .5, .55, 1.5, .16, w, .05)
    stripe(k, 1.6, 2.2, -.7, .7, 1.025)
    louvres(k, -.95, -.55, .8, 1.02, 3)
    with k.moving(TURRET):
        x, z = pivot(k, 'missile_launcher', .58, .10)
        k.box(x - .45, x + .65, -.52, .52, z + .08, z + .34, 'armour', bevel=.04, tint=w)
        up = 48
        c, s = cos(up * pi / 180), sin(up * pi / 180)
        length = (H - z - .42) / s
        for y in (-.34, 0, .34):
            with k.at(x + .75, y, z + .30, 180):
                missile(k, 0, 0, .08, length, .135, up)
                k.beam((0, 0, -.10), (length * .62 * c, 0, length * .62 * s - .10), .2, .08, 'armour', w)
        with k.at(x + .75, 0, z + .30, 180):
            for f in (.15, .55):
                k.box(length * f * c - .05, length * f * c + .05, -.56, .56, length * f * s - .12, length * f * s + .16, 'armour', tint=tuple(.8 * q for q in w))
            k.mirror(lambda: k.pole([(length * .5 * c, .46, length * .5 * s - .06), (length * .75, .46, -.10)], .04, n=5, mat='armour', tint=(.5, .52, .5)))


DARK = (.30, .34, .39)


def hover_scout(k, L, H, B):
    """Four fans around a glass cabin."""
    m, w = k.metres, bright(k)
    for x, z, y, _ in hulls.SPIN['hover_scout'][2]:
        fan(k, x * m, y * m, z * m, min(B / 2 - abs(y * m), L / 2 - abs(x * m)), BARREL)
    k.mirror(lambda: [k.beam((.30 * s, .15, .50), (.72 * s, .55, .42), .20, .12, 'armour', SLATE) for s in (1, -1)])
    k.tube([(-L / 2, .62), (-1.2, .62), (-.5, .62), (.5, .64), (1.05, .585)], (.10, .26, .42, .42, .325), 10, 'fuselage', w, squash=.9, ends=False)
    k.tube([(1.05, .585), (1.25, .56), (L / 2, .42)], (.325, .28, .03), 10, 'fuselage', SLATE, squash=.9)
    k.tube([(-1.32, .62), (-.95, .62), (-.62, .62)], (.235, .33, .41), 10, 'fuselage', own=1, squash=.93, ends=False)
    k.tube([(-.15, .92), (.25, 1.03), (.7, .94), (1.15, .70)], (.14, .29, .27, .06), 8, 'glass', (.75, 1.25, 1.45), squash=.85)
    k.mirror(lambda: k.pole([(-.10, .05, 1.10), (.28, .12, 1.24), (.72, .10, 1.12), (1.12, .03, .74)], .022, n=3, mat='plain', tint=DARK))
    k.mirror(lambda: k.poly([(-1.1, .02, .8), (-L / 2 + .12, .02, .68), (-L / 2, .02, 1.35), (-1.55, .02, 1.35)], 'fuselage', own=1))
    k.mirror(lambda: k.pole([(.9, .42, 0), (-.9, .42, 0)], .03, n=4, mat='plain', tint=(.36, .4, .45)))
    k.mirror(lambda: [k.pole([(x, .42, 0), (x, .24, .4)], .03, n=4, mat='plain', tint=(.36, .4, .45)) for x in (-.5, .5)])
    k.pole([(-.55, 0, .95), (-.55, 0, H - .2)], .03, n=4, mat='plain', tint=(.5, .55, .6))
    k.lathe([(.05, H - .28), (.16, H - .14), (.04, H)], 8, LENS, -.55, 0, tint=(.75, .95, 1))
    k.mirror(lambda: gun(k, .95, .16, .36, .55, .045))


def fan(k, x, y, z, r, part, ring=W, own=1, depth=.20):
    """A ring with blades that turn in it."""
    n = 8 if k.far else k.fine(12, r)
    circle = lambda f, up: [(x + f * r * cos(i * 2 * pi / n), y + f * r * sin(i * 2 * pi / n), z + up * depth / 2) for i in range(n)]
    k.skin([circle(1, 1), circle(1, -1)], 'fuselage', ring, own, True, False, .6)
    k.skin([circle(.88, -1), circle(.88, 1)], 'fuselage', (.35, .38, .42), 0, True, False, .6)
    k.skin([circle(.88, 1), circle(1, 1)], 'fuselage', ring, own, True, False, .6)
    for i in range(4):          # what holds the axle
        t = (i + .5) * pi / 2
        k.beam((x + .1 * r * cos(t), y + .1 * r * sin(t), z - depth * .36), (x + .9 * r * cos(t), y + .9 * r * sin(t), z - depth * .36), .05, .03, 'armour', (.45, .5, .55), ends=False)
    with k.moving(part):
        for i in range(5):
            t = i * pi * .4 + .4
            c, s = cos(t), sin(t)
            P = [(x + f * c - g * s, y + f * s + g * c, z + h) for f, g, h in ((r * .1, -.03, -.02), (r * .82, -.07, -.03), (r * .82, .07, .03), (r * .1, .03, .02))]
            k.poly(P, 'armour', (.30, .33, .37), 0, .6)
        k.lathe([(r * .16, z - .04), (r * .14, z + .05), (0, z + .08)], 8, 'armour', x, y, tint=(.6, .64, .68))


def hover_tank(k, L, H, B):
    """A flat wedge on four fans with a long glowing gun."""
    m, w = k.metres, bright(k)
    for x, z, y, _ in hulls.SPIN['hover_tank'][2]:
        fan(k, x * m, y * m, .62, .50, WHEEL, SLATE, 0, .30)
    x0, x1 = -L / 2, L * .2
    nose = [(x0, -.62), (x0 + .25, -.72), (x1 + .25, -.60), (x1 + .75, -.2), (x1 + .75, .2), (x1 + .25, .60), (x0 + .25, .72), (x0, .62)]
    k.prism(nose, 0, .30, 'armour', tint=DARK)
    k.prism(nose, .30, 1.18, 'fuselage', batter=.10, bevel=.06, tint=SLATE)
    louvres(k, x0 + .12, x0 + .70, .46, 1.18, 4, DARK)
    stripe(k, x1 - .35, x1 + .12, -.44, .44, 1.185, mat='fuselage')
    k.poly([(x1 + .46, -.24, 1.184), (x1 + .58, -.1, 1.184), (x1 + .58, .1, 1.184), (x1 + .46, .24, 1.184)], LENS, (.55, .85, 1))

    def side():
        y = B / 2
        pod = [(-1.95, .6), (.15, .6), (.30, y - .2), (.05, y), (-1.9, y), (-2.05, y - .2)]
        k.prism(pod, .35, .58, 'armour', tint=DARK)
        k.prism(pod, .58, .98, 'fuselage', batter=.10, bevel=.04, tint=w)
        stripe(k, -1.72, -.85, .96, 1.40, .985, mat='fuselage')
        k.box(-.70, -.08, 1.02, 1.34, .97, 1.05, 'armour', tint=(.5, .55, .6), bevel=.02)
        k.poly([(-.1, y + .001, .42), (-1.75, y + .001, .42), (-1.75, y - .004, .50), (-.1, y - .004, .50)], LENS, (.7, .95, 1))
    k.mirror(side)
    k.mirror(lambda: k.poly([(x0 - .001 + .03, .55, .5), (x0 + .03, .12, .5), (x0 + .06, .12, .8), (x0 + .06, .55, .8)], LENS, (.7, .95, 1)))
    with k.moving(TURRET):
        x, z = pivot(k, 'hover_tank', .70, .05)
        P = [(x + 1.15, -.20), (x + 1.15, .20), (x + .4, .78), (x - 1.0, .62), (x - 1.0, -.62), (x + .4, -.78)]
        k.prism(P, z + .04, z + .52, 'fuselage', batter=.16, bevel=.04, tint=w)
        band(k, P, z + .08, z + .24, .055)
        stripe(k, x - .75, x - .15, -.38, .38, z + .525, mat='fuselage')
        roundel(k, x - .45, 0, z + .53, .20, (1, 1, 1))
        k.box(x + .10, x + .42, -.42, -.18, z + .50, z + .62, 'armour', tint=DARK, bevel=.03)
        k.lathe([(.16, z + .52), (.12, H)], 7, LENS, x + .2, .12, tint=(.7, .95, 1))
        k.lathe([(.20, z + .50), (.20, z + .57)], 8, 'armour', x - .18, -.40, tint=(.62, .67, .72))
        lid(k, x - .18, -.40, z + .55, .19, DARK)
        crewman(k, x - .18, -.40, z + .40, (.52, .58, .64))
        smoke_pots(k, x + .30, .74, z + .36, 3)
        k.mirror(lambda: k.box(x - 1.14, x - .96, .10, .52, z + .14, z + .40, 'armour', tint=(.50, .55, .60), bevel=.03))
    with k.moving(BARREL):
        for y in (-.09, .09):
            k.beam((x + .9, y, z + .20), (L / 2, y, z + .24), .08, .16, 'armour', (.34, .38, .43))
        for f in (.25, .55, .85):
            a = lerp(x + .9, L / 2, f)
            k.beam((a, 0, z + .14 + .04 * f), (a + .14, 0, z + .14 + .04 * f), .34, .24, 'fuselage', W if f == .55 else (.6, .65, .7), int(f == .55))
        k.beam((x + 1.0, 0, z + .20), (L / 2 - .15, 0, z + .24), .10, .07, LENS, (.8, 1, 1), ends=False)


def walker(k, L, H, B):
    """A cabin on two legs, a gun on each arm."""
    w, hip = bright(k), hulls.LEGS['walker'] * k.metres

    def leg():
        y = .78
        with k.moving(LEG):
            k.beam((-.05, y, hip - .02), (.55, y + .12, 1.05), .34, .36, 'fuselage', w)
            k.beam((.12, y + .03, hip - .22), (.40, y + .09, 1.30), .37, .39, 'fuselage', own=1, ends=False)
            k.beam((.55, y + .12, 1.12), (-.12, y + .14, .22), .26, .26, 'fuselage', SLATE)
            k.pole([(.30, y + .28, .98), (-.18, y + .28, .32)], .05, n=5, mat='armour', tint=(.62, .64, .66))      # a piston
            k.lathe([(.22, .95), (.22, 1.18)], 8, 'armour', .50, y + .12, tint=DARK)
            lid(k, .50, y + .12, 1.18, .22, (.5, .55, .6))
            k.prism([(-.55, y - .16), (.45, y - .22), (.62, y + .12), (.45, y + .46), (-.55, y + .40)], 0, .22, 'armour', batter=.06, bevel=.03, tint=SLATE)
        k.lathe([(.26, hip - .12), (.30, hip + .05), (.26, hip + .30)], 8, 'armour', -.05, y - .05, tint=DARK)
    k.mirror(leg)
    k.box(-.40, .40, -.62, .62, hip + .02, hip + .34, 'armour', tint=SLATE)
    z = hip + .32
    profile(k, [(-1.05, z + .20, .62), (-.5, z, .66), (.8, z, .56), (1.25, z + .45, .40), (1.1, z + .72, .44), (.35, z + 1.30, .50), (-.95, z + 1.30, .58), (-1.25, z + .75, .60)], .6, 'fuselage', w)
    pane(k, (1.205, -.36, z + .58), (1.205, .36, z + .58), (.62, .44, z + 1.12), (.62, -.44, z + 1.12), **FAR_GLASS)
    for y in (-.14, .14):
        k.pole([(1.20, y * .9, z + .60), (.63, y, z + 1.12)], .025, n=3, mat='plain', tint=DARK)
    stripe(k, -.85, .2, -.46, .46, z + 1.305, mat='fuselage')
    roundel(k, -.35, 0, z + 1.31, .26, (1, 1, 1))
    k.beam((.40, -.53, z + 1.29), (.40, .53, z + 1.29), .20, .12, 'armour', DARK)            # a brow over the window
    hatch(k, .06, .30, z + 1.30, .13, (.74, .78, .82), .04)

    def cheek():
        k.prism([(.25, .50), (.98, .42), (.98, .58), (.25, .74)], z + .02, z + .34, 'fuselage', batter=.03, bevel=.03, tint=(.66, .71, .76))
        k.poly([(.985, .56, z + .12), (.985, .44, z + .12), (.975, .44, z + .24), (.975, .56, z + .24)][::-1], 'lamp')
        k.wheel(-.15, .66, z + .78, .27, .14, 'armour', (.5, .55, .6), 'armour', DARK, n=10)      # where the arm turns
        k.box(-.93, -.58, .12, .44, z + 1.29, z + 1.42, 'armour', tint=DARK, bevel=.04)
        with k.moving(LEG):
            k.prism([(.56, .70), (.80, .76), (.80, 1.04), (.56, 1.10)], .82, 1.32, 'fuselage', batter=.03, bevel=.03, own=1)         # a guard before the knee
    k.mirror(cheek)
    k.mirror(lambda: k.poly([(.45, .575, z + .30), (-.95, .622, z + .30), (-1.0, .612, z + .55), (.60, .552, z + .55)], 'fuselage', own=1))

    def arm():
        y = B / 2
        k.beam((-.15, .58, z + .78), (-.15, y - .30, z + .78), .30, .30, 'armour', SLATE)
        k.box(-.62, .72, y - .46, y, z + .45, z + 1.02, 'fuselage', bevel=.06, tint=w, ttint=W, town=1)
        k.box(-.40, .45, y - .36, y - .10, z + 1.0, z + 1.10, 'armour', tint=DARK, bevel=.02)
        k.pole([(.7, y - .24, z + .72), (L / 2, y - .24, z + .72)], .09, .08, 8, 'armour', (.34, .38, .43))
        for f in (.25, .55):
            a = lerp(.7, L / 2, f)
            k.pole([(a, y - .24, z + .72), (a + .10, y - .24, z + .72)], .13, n=8, mat='armour', tint=(.62, .66, .70))
        k.tube([(-L / 2, y - .23, z + .74), (-L / 2 + .3, y - .23, z + .74), (-.6, y - .23, z + .74)], (.10, .17, .19), 8, 'armour', SLATE)
        k.lathe([(.02, z + .60), (.11, z + .72), (.02, z + .84)], 6, LENS, L / 2 - .10, y - .24, tint=(.8, 1, 1))
    k.mirror(arm)
    k.box(-1.3, -.95, -.42, .42, z + .35, z + 1.0, 'armour', tint=(.4, .45, .5), bevel=.04)
    k.mirror(lambda: k.poly([(-1.302, .32, z + .48), (-1.302, .10, z + .48), (-1.302, .10, z + .62), (-1.302, .32, z + .62)], 'fire'))
    k.pole([(-.8, .35, z + 1.28), (-.85, .35, H)], .02, n=4, mat='plain', tint=(.4, .45, .5))


def laser_air_defence(k, L, H, B):
    """A great lens on six feet."""
    w = bright(k)
    plan = [(-L / 2 + .3, -.70), (L / 2 - .5, -.70), (L / 2, -.3), (L / 2, .3), (L / 2 - .5, .70), (-L / 2 + .3, .70), (-L / 2, .4), (-L / 2, -.4)]
    k.prism(plan, .42, .62, 'armour', tint=DARK)
    k.prism(plan, .62, .95, 'fuselage', batter=.10, bevel=.04, tint=SLATE)

    def feet():
        for i, x in enumerate((-1.35, 0, 1.35)):
            k.tube([(x - .38, B / 2 - .26, .27), (x - .26, B / 2 - .26, .277), (x + .26, B / 2 - .26, .277), (x + .38, B / 2 - .26, .27)], (.12, .24, .24, .12), 8, 'armour', DARK, squash=1.25)
            k.prism([(x - .30, B / 2 - .50), (x + .30, B / 2 - .50), (x + .24, B / 2 - .06), (x - .24, B / 2 - .06)], .54, .68, 'fuselage', bevel=.03, own=1)
            k.poly([(x - .24, B / 2, .22), (x + .24, B / 2, .22), (x + .24, B / 2, .34), (x - .24, B / 2, .34)][::-1], LENS, (.7, .95, 1))
            k.beam((x, .60, .72), (x, B / 2 - .30, .52), .20, .14, 'armour', (.5, .55, .6), ends=False)
    k.mirror(feet)
    block = [(1.15, -.55), (1.75, -.38), (1.75, .38), (1.15, .55)]
    k.prism(block, .9, 1.36, 'fuselage', batter=.10, bevel=.03, tint=w, ttint=W, town=1)
    pane(k, (1.735, -.30, 1.05), (1.735, .30, 1.05), (1.695, .30, 1.25), (1.695, -.30, 1.25), **FAR_GLASS)
    stripe(k, -1.85, -1.35, -.48, .48, .955, mat='fuselage')
    louvres(k, .62, 1.10, .42, .95, 3, DARK)
    k.mirror(lambda: k.box(-1.22, -.98, .30, .56, .94, 1.20, 'armour', tint=(.5, .55, .6), bevel=.03))
    x, z = -.25, 1.95
    k.lathe([(.70, .94), (.62, 1.15), (.40, 1.25)], 12, 'armour', x, 0, tint=DARK)
    k.lathe([(.715, .97), (.69, 1.05)], 12, 'fuselage', x, 0, own=1)
    k.mirror(lambda: k.prism([(x - .32, .50), (x + .32, .50), (x + .32, .72), (x - .32, .72)], 1.1, z + .28, 'fuselage', batter=.02, bevel=.03, tint=w, ttint=W, town=1))
    k.mirror(lambda: k.poly([(x + .20, .722, z - .16), (x - .20, .722, z - .16), (x - .20, .712, z + .16), (x + .20, .712, z + .16)], 'armour', DARK))
    d = (cos(.78), sin(.78))
    f = (-.62, -.45, .10, .12, .26, .28, .62, .62, .50)
    r = (.20, .42, .455, .48, .485, .46, .52, .42, .40)
    at = lambda f: (x + d[0] * f, 0, z + d[1] * f)
    k.pole([at(q) for q in f[:3]], .4, n=12, mat='fuselage', tint=w, radii=r[:3])
    k.pole([at(q) for q in f[2:6]], .4, n=12, mat='fuselage', own=1, radii=r[2:6])
    k.pole([at(q) for q in f[5:]], .4, n=12, mat='fuselage', tint=w, radii=r[5:])
    k.pole([at(.50), at(.66)], .42, n=12, mat=LENS, tint=(.85, 1, 1), radii=[.42, .05])
    k.pole([(-1.2, .3, .95), (-1.2, .3, H)], .025, n=4, mat='plain', tint=(.5, .55, .6))
    k.lathe([(.02, H - .22), (.10, H - .12), (.02, H)], 6, LENS, -1.2, .3, tint=(.7, .95, 1))


def railgun_artillery(k, L, H, B):
    """Two rails that point over the horizon."""
    w = bright(k)

    def track():
        y = B / 2
        P = [(-L / 2 + .3, 0), (L / 2 - .9, 0), (L / 2 - .45, .30), (L / 2 - .6, .52), (-L / 2 + .1, .52), (-L / 2, .25)]
        k.poly([(x, y - .05, z) for x, z in P][::-1], 'armour', (.28, .31, .35))
        k.skin([[(x, y - .05, z), (x, y - .34, z)] for x, z in P + P[:1]], 'links', (.9, .95, 1), smooth=False)
        for x in (-1.5, -.9, -.3, .3, .9):
            k.wheel(x, y - .06, .24, .20, .06, 'rubber', W, 'fuselage', (.6, .65, .7), n=12)
        k.prism([(-L / 2 + .12, y - .36), (1.35, y - .36), (1.55, y - .18), (1.35, y), (-L / 2 + .12, y)], .50, .60, 'fuselage', bevel=.03, tint=w, ttint=W, town=1)
    k.mirror(track)
    profile(k, [(-L / 2 + .15, .25), (1.55, .25), (1.95, .60), (1.5, .98), (-L / 2 + .15, .92)], B / 2 - .30, 'fuselage', SLATE)
    pane(k, (1.92, -.30, .66), (1.92, .30, .66), (1.6, .30, .92), (1.6, -.30, .92), **FAR_GLASS)
    stripe(k, .75, 1.4, -.36, .36, .985, mat='fuselage')
    louvres(k, .05, .62, .32, .965, 4, DARK)
    k.mirror(lambda: k.box(-L / 2 + .16, -L / 2 + .62, .22, .50, .90, 1.14, 'armour', tint=(.46, .51, .56), bevel=.03))
    a, b = (-1.55, 1.02), (L / 2 - .08, H - .17)
    k.mirror(lambda: k.prism([(-1.7, .24), (-.5, .24), (-.5, .46), (-1.7, .46)], .9, 1.65, 'fuselage', batter=.03, bevel=.04, tint=w, ttint=W, town=1))
    for s in (-.15, .15):
        k.beam((a[0], s, a[1]), (b[0], s, b[1]), .12, .30, 'fuselage', w)
    k.beam((a[0] + .1, 0, a[1] + .05), (b[0] - .1, 0, b[1]), .18, .10, LENS, (.8, 1, 1), ends=False)
    for f in (.18, .30, .41, .52, .63, .74, .94):
        x, z = lerp(a[0], b[0], f), lerp(a[1], b[1], f)
        own = int(f in (.30, .52, .94))
        k.beam((x - .05, 0, z - .035), (x + .05, 0, z + .035), .52, .42, 'fuselage' if own else 'armour', W if own else (.36, .4, .45), own)
    k.mirror(lambda: k.pole([(.25, .26, .95), (.55, .26, 2.1)], .05, n=5, mat='armour', tint=(.62, .66, .70)))
    k.mirror(lambda: k.pole([(.10, .26, .95), (.40, .26, 1.55)], .075, n=6, mat='armour', tint=DARK))
    k.mirror(lambda: lamp(k, 1.88, .36, .66, .05))
    hatch(k, 1.20, 0, .98, .14, (.74, .78, .82), .04)
    k.mirror(lambda: k.lathe([(.09, .94), (.09, 1.22), (.03, 1.28)], 7, 'armour', -.28, .36, tint=(.62, .70, .76)))        # what stores its charge


VEHICLES = {f.__name__: f for f in (
    armoured_car, medium_tank, heavy_tank, flak_halftrack, heavy_artillery, recon_vehicle, main_battle_tank, heavy_battle_tank, skyguard,
    missile_launcher, hover_scout, hover_tank, walker, laser_air_defence, railgun_artillery)}
