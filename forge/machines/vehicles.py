"""Vehicles of the last three ages."""
from boats import gun
from wheels import *  # noqa: F403

LENS = 'glow'           # gives light of its own


def heavy_tank(k, L, H, B):
    """Long gun, wide tracks, tall flat sides."""
    c, w = hubs('heavy_tank'), SAND
    x0, x1 = -L / 2 + .12, c[-2][0] + c[-2][2] + .05
    tracks(k, c, B / 2 - .55, B / 2, colour=w)
    profile(k, [(x0 + .1, .3), (x1 - .25, .25), (x1, .62), (x1 - .1, .86), (x1 - .55, 1.30), (x0 + .05, 1.30), (x0, .8)], B / 2 - .5, 'plain', w)
    k.mirror(lambda: k.box(x0 + .02, x1 - .12, B / 2 - .55, B / 2 - .02, .86, .98, 'plain', tint=w))            # mudguards
    k.mirror(lambda: k.box(x0 + .1, x1 - .6, B / 2 - .56, B / 2 - .08, .98, 1.26, 'plain', tint=w))
    for i in range(4):
        k.box(x0 + .12 + i * .2, x0 + .22 + i * .2, -.55, .55, 1.3, 1.34, 'plain', tint=(.3, .29, .26))
    k.mirror(lambda: k.pole([(x0 - .03, .38, .7), (x0 - .03, .38, 1.35)], .09, n=6, mat='plain', tint=(.4, .3, .25)))
    hatch(k, x1 - .75, .5, 1.3, .16, w)
    with k.moving(TURRET):
        x, z = pivot(k, 'heavy_tank', .72)
        P = [(x + .85, -.42), (x + .85, .42), (x + .35, .78), (x - .75, .78), (x - 1.05, .5), (x - 1.05, -.5), (x - .75, -.78), (x + .35, -.78)]
        k.prism(P, z + .06, z + .74, 'plain', tint=w, batter=.05, bevel=.04)
        stripe(k, x - .95, x - .45, -.45, .45, z + .75)
        k.mirror(lambda: k.poly([(x + .1, .755, z + .25), (x - .5, .755, z + .25), (x - .5, .745, z + .6), (x + .1, .745, z + .6)], 'plain', own=1))
        k.lathe([(.24, z + .72), (.24, z + .95)], 8, 'plain', x - .2, .32, tint=w)
        k.poly([(x - .2 + .24 * cos(i * pi / 4), .32 + .24 * sin(i * pi / 4), z + .95) for i in range(8)], 'plain', tuple(1.1 * q for q in w))
        k.pole([(x - .9, -.6, z + .7), (x - .9, -.6, H)], .015, n=3, mat='plain', tint=(.2, .2, .2))
    barrel(k, x + .85, z + .40, L / 2, .085, tuple(.8 * q for q in w), (.5, .8, .25), 1.7)



def medium_tank(k, L, H, B):
    """Short and tall, a rounded turret, a short gun."""
    w, x0, x1 = OLIVE, -L / 2 + .05, L / 2 - .35
    wheels = [(lerp(x0 + .62, x1 - .62, i / 4), .24, .22) for i in range(5)] + [(x1 - .22, .42, .19), (x0 + .22, .42, .19)]
    tracks(k, wheels, B / 2 - .40, B / 2, False, w)

    def side():
        for x, z, r in wheels:
            k.wheel(x, B / 2 - .05, z, r * .92, .06, tint=RUBBER, htint=w, n=8)
    k.mirror(side)
    profile(k, [(x0 + .1, .35), (x1 - .3, .3), (x1 + .02, .55), (x1 - .05, .78), (x1 - .62, 1.20), (x0 + .1, 1.20), (x0, .7)], B / 2 - .36, 'plain', w)
    k.mirror(lambda: k.box(x0 + .04, x1 - .15, B / 2 - .40, B / 2 - .01, .70, .80, 'plain', tint=w))
    k.mirror(lambda: k.box(x0 + .1, x1 - .75, B / 2 - .42, B / 2 - .10, .80, 1.17, 'plain', tint=w))
    stripe(k, x0 + .15, x0 + .42, -.5, .5, 1.205)
    k.mirror(lambda: hatch(k, x1 - .85, .32, 1.2, .14, w))
    k.box(x0 - .02, x0 + .12, -.42, .42, .72, .95, 'planks', tint=(1.1, 1, .8))
    with k.moving(TURRET):
        x, z = pivot(k, 'medium_tank', .60)
        k.lathe([(.60, z + .08), (.62, z + .30), (.50, z + .58), (.30, z + .66)], 10, 'plain', x, 0, tint=w, squash=.92)
        k.poly([(x + .30 * cos(i * pi / 5), .276 * sin(i * pi / 5), z + .66) for i in range(10)], 'plain', w)
        k.lathe([(.19, z + .58), (.18, z + .84)], 8, 'plain', x - .12, .2, tint=w)
        k.poly([(x - .12 + .18 * cos(i * pi / 4), .2 + .18 * sin(i * pi / 4), z + .84) for i in range(8)], 'plain', own=1)
        k.box(x - .92, x - .45, -.32, .32, z + .18, z + .50, 'plain', tint=w, ttint=W, town=1)
        k.mirror(lambda: k.poly([(x + .26, .575, z + .2), (x - .26, .575, z + .2), (x - .26, .53, z + .42), (x + .26, .53, z + .42)], 'plain', own=1))
        k.pole([(x - .6, -.25, z + .5), (x - .62, -.25, H)], .014, n=3, mat='plain', tint=(.2, .2, .2))
    barrel(k, x + .52, z + .33, L / 2, .075, tuple(.85 * q for q in w), (.36, .5, .2), 1.0)


def armoured_car(k, L, H, B):
    """Six wheels, a sloping nose and a small turret."""
    w, c = SAND, hubs('armoured_car')
    tyres(k, c, B / 2, .26, w)
    profile(k, [(-L / 2, .62), (-L / 2 + .3, .36), (L / 2 - .4, .36), (L / 2, .58), (L / 2 - .06, .78), (.75, 1.16), (-1.1, 1.16), (-L / 2 + .05, .95)], B / 2 - .30, 'plain', w)
    k.mirror(lambda: [k.box(x - .42, x + .42, B / 2 - .32, B / 2 - .02, .72, .78, 'plain', tint=w) for x, *_ in c])
    k.poly([(.95, -.3, 1.075), (.95, .3, 1.075), (.80, .3, 1.148), (.80, -.3, 1.148)], 'dark')
    stripe(k, -1.05, -.62, -.5, .5, 1.165)
    k.mirror(lambda: k.poly([(.55, B / 2 - .295, .84), (-.05, B / 2 - .295, .84), (-.05, B / 2 - .295, 1.1), (.55, B / 2 - .295, 1.1)], 'plain', own=1))
    k.lathe([(.24, .93), (.24, 1.22)], 8, 'plain', -L / 2 + .32, 0, tint=TYRE)
    k.lathe([(.50, 1.15), (.48, 1.255)], 10, 'plain', -.01, 0, tint=w)
    with k.moving(TURRET):
        x, z = pivot(k, 'armoured_car', .42, .04)
        k.prism([(x + .46, -.2), (x + .46, .2), (x + .1, .42), (x - .36, .36), (x - .36, -.36), (x + .1, -.42)], z + .03, z + .30, 'plain', batter=.05, tint=w)
        stripe(k, x - .28, x + .1, -.30, .30, z + .304)
        hatch(k, x + .18, 0, z + .3, .12, w)
        k.pole([(x - .3, .2, z + .28), (x - .3, .2, H)], .014, n=3, mat='plain', tint=(.2, .2, .2))
    barrel(k, x + .42, z + .17, x + 1.25, .035, STEEL, (.18, .2, .1), 1.3, n=5)


def flak_halftrack(k, L, H, B):
    """A bonnet and wheels before, tracks behind, and a gun that looks up."""
    w, c = (.62, .60, .44), hubs('flak_halftrack')
    tyres(k, c[:1], B / 2, .22, w)
    tracks(k, c[1:], B / 2 - .36, B / 2, colour=w)
    profile(k, [(-L / 2, .42), (L / 2 - .12, .38), (L / 2, .48), (L / 2 - .05, .80), (.72, .90), (.55, 1.18), (.15, 1.18), (.10, .72), (-L / 2, .72)], B / 2 - .24, 'plain', w)
    k.mirror(lambda: k.box(.92, L / 2 - .12, B / 2 - .25, B / 2 - .01, .64, .70, 'plain', tint=w))
    k.mirror(lambda: k.box(-L / 2, .15, B / 2 - .30, B / 2 - .03, .50, .95, 'plain', tint=w, ttint=W, town=1))
    k.poly([(.70, -.48, .93), (.70, .48, .93), (.585, .48, 1.12), (.585, -.48, 1.12)], 'plain', (.16, .22, .28))
    stripe(k, .78, 1.35, -.28, .28, .90)
    k.poly([(.05, -.5, .725), (.05, .5, .725), (-L / 2, .5, .725), (-L / 2, -.5, .725)], 'planks', (.9, .85, .7))
    with k.moving(TURRET):
        x, z = pivot(k, 'flak_halftrack', .36, .06)
        k.mirror(lambda: k.beam((x - .05, .17, z + .05), (x - .02, .17, z + .42), .08, .2, 'plain', w))
        k.mirror(lambda: k.poly([(x + .28, .12, z + .1), (x + .22, .48, z + .1), (x + .12, .48, z + .52), (x + .18, .12, z + .60)], 'plain', own=1))
        k.mirror(lambda: k.poly([(x + .25, .12, z + .1), (x + .19, .48, z + .1), (x + .09, .48, z + .52), (x + .15, .12, z + .60)][::-1], 'plain', w))
        k.box(x - .42, x - .22, -.12, .12, z + .06, z + .28, 'plain', tint=(.3, .3, .25))
    up = .028 / .042                        # it kicks along its barrel
    for y in (-.09, .09):
        x0 = x - .30
        tip = x0 + (H - .055 - z - .10) / up
        barrel(k, x0, z + .10, tip, .042, (.34, .35, .36), y=y, up=(tip - x0) * up, n=6, brake=1.5)


def heavy_artillery(k, L, H, B):
    """A long howitzer on two wheels with split trails."""
    w, (c,) = OLIVE, hubs('heavy_artillery')

    def wheel():
        with k.moving(WHEEL):
            k.wheel(c[0], B / 2 - .14, c[1], c[2], .20, tint=TYRE, htint=w, n=12, both=True)
        k.beam((c[0] + .05, .25, .42), (-L / 2 + .08, B / 2 - .12, .10), .13, .12, 'plain', w)
        k.box(-L / 2, -L / 2 + .12, B / 2 - .30, B / 2 - .02, 0, .24, 'plain', tint=w, own=0)
        k.poly([(c[0] + .38, .13, .32), (c[0] + .30, .72, .32), (c[0] + .18, .72, 1.02), (c[0] + .22, .13, 1.14)], 'plain', own=1)
        k.poly([(c[0] + .33, .13, .32), (c[0] + .25, .72, .32), (c[0] + .13, .72, 1.02), (c[0] + .17, .13, 1.14)][::-1], 'plain', own=1)
    k.mirror(wheel)
    k.beam((c[0], -B / 2 + .2, c[1]), (c[0], B / 2 - .2, c[1]), .11, mat='plain', tint=w)
    k.mirror(lambda: k.prism([(c[0] - .35, .10), (c[0] + .25, .10), (c[0] + .25, .2), (c[0] - .35, .2)], .38, .80, 'plain', batter=.02, tint=w))
    up = H - .13 - .62
    barrel(k, -.55, .62, L / 2, .085, tuple(.85 * q for q in w), None, 1.5, up=up, n=8)
    with k.moving(BARREL):
        k.box(-.78, -.42, -.13, .13, .50, .76, 'plain', tint=(.32, .33, .28))
        k.pole([(-.3, 0, .50), (1.05, 0, .50 + up * .52)], .075, n=6, mat='plain', tint=w)


def modern(k, name, L, H, B, w, turret, skirt=True, flat=1.0, deck=.93):
    """Low hull, wedge turret."""
    c = hubs(name)
    x0, x1 = -L / 2 + .03, c[-2][0] + c[-2][2] + .16
    tracks(k, c, B / 2 - .55, B / 2 - .04, colour=w)
    profile(k, [(x0 + .12, .35), (x1 - .45, .28), (x1, .58), (x1 - .12, .74), (x1 - .95, deck), (x0, deck), (x0, .6)], B / 2 - .50, 'plain', w)
    k.mirror(lambda: profile(k, [(x0, .62), (x1 - .1, .62), (x1 - .05, .72), (x1 - .95, deck - .02), (x0, deck - .02)], .28, 'plain', w, y=B / 2 - .28))
    if skirt:
        k.mirror(lambda: k.poly([(x1 - .12, B / 2, .30), (x0 + .75, B / 2, .30), (x0 + .75, B / 2, .76), (x1 - .12, B / 2, .76)], 'panel', tuple(.95 * q for q in w)))
        k.mirror(lambda: k.poly([(x0 + .75, B / 2, .42), (x0 + .1, B / 2, .50), (x0 + .1, B / 2, .76), (x0 + .75, B / 2, .76)], 'plain', own=1))
    for i in range(3):
        k.box(x0 + .12 + i * .24, x0 + .26 + i * .24, -.6, .6, deck, deck + .03, 'plain', tint=(.28, .28, .26))
    hatch(k, x1 - 1.15, 0, deck, .15, w, .03)
    return x0, x1


def main_battle_tank(k, L, H, B):
    """Flat, with a wedge for a turret."""
    w = (.60, .62, .44)
    modern(k, 'main_battle_tank', L, H, B, w, None)
    with k.moving(TURRET):
        x, z = pivot(k, 'main_battle_tank', .66, .05)
        P = [(x + 1.05, -.24), (x + 1.05, .24), (x + .45, .86), (x - .95, .80), (x - .95, -.80), (x + .45, -.86)]
        k.prism(P, z + .04, z + .50, 'plain', batter=.09, tint=w)
        stripe(k, x - .82, x - .40, -.62, .62, z + .505)
        hatch(k, x - .1, -.32, z + .5, .17, w, .07)
        k.box(x + .02, x + .26, .22, .44, z + .5, z + .68, 'plain', tint=(.3, .32, .28))
        k.box(x - 1.2, x - .95, -.66, .66, z + .12, z + .36, 'corrugated', tint=(.5, .5, .4))
        k.mirror(lambda: k.put(lambda q: [q.tube([(-.02, 0), (.16, .05)], (.04, .04), 5, tint=(.25, .26, .22)) for _ in (0,)], x + .45, .80, z + .3))
        k.pole([(x - .8, .6, z + .5), (x - .85, .6, H)], .014, n=3, mat='plain', tint=(.2, .2, .2))
    barrel(k, x + .95, z + .27, L / 2, .075, tuple(.85 * q for q in w), (.34, .44, .25), 1.0, sleeve=.45)


def heavy_battle_tank(k, L, H, B):
    """Larger and darker, blocks of armour all over, and a thick gun."""
    w = (.40, .45, .34)
    x0, x1 = modern(k, 'heavy_battle_tank', L, H, B, w, None, deck=.98)
    k.mirror(lambda: [k.box(x1 - 1.05 - i * .36, x1 - .75 - i * .36, B / 2 - .50, B / 2 - .06, .95, 1.08, 'plain', tint=(.48, .53, .40)) for i in range(8)])
    with k.moving(TURRET):
        x, z = pivot(k, 'heavy_battle_tank', .74, .05)
        P = [(x + 1.15, -.50), (x + 1.15, .50), (x + .75, 1.02), (x - 1.15, 1.02), (x - 1.15, -1.02), (x + .75, -1.02)]
        k.prism(P, z + .04, z + .54, 'plain', batter=.06, tint=w)
        for i in range(4):
            k.mirror(lambda: k.box(x + .62 - i * .3, x + .86 - i * .3, .60 + .06 * i, .92, z + .52, z + .62, 'plain', tint=(.48, .53, .40)))
        stripe(k, x - 1.05, x - .45, -.85, .85, z + .545)
        k.lathe([(.24, z + .54), (.22, z + .72)], 8, 'plain', x - .1, .38, tint=w)
        k.poly([(x - .1 + .22 * cos(i * pi / 4), .38 + .22 * sin(i * pi / 4), z + .72) for i in range(8)], 'plain', own=1)
        k.box(x - .25, x + .1, -.52, -.22, z + .54, z + .74, 'plain', tint=(.28, .30, .26))
        gun(k, x + .05, -.37, z + .70, .5, .03)
        k.pole([(x - 1.0, .8, z + .5), (x - 1.05, .8, H)], .014, n=3, mat='plain', tint=(.2, .2, .2))
    barrel(k, x + 1.1, z + .30, L / 2, .105, tuple(.85 * q for q in w), (.42, .72, .3), 1.35, sleeve=.4, n=8)


def recon_vehicle(k, L, H, B):
    """Six wheels, a boat's nose, an eye on a mast."""
    w, c = (.60, .62, .44), hubs('recon_vehicle')
    tyres(k, c, B / 2, .28, (.45, .47, .35))
    profile(k, [(-L / 2, .70), (-L / 2 + .25, .40), (L / 2 - .55, .38), (L / 2, .74), (L / 2 - .12, .86), (.95, 1.17, .52), (-L / 2 + .1, 1.17, .58)], B / 2 - .18, 'plain', w)
    k.poly([(1.0, -.42, 1.165), (1.45, -.46, 1.0), (1.45, .46, 1.0), (1.0, .42, 1.165)], 'plain', (.16, .22, .28))
    stripe(k, -1.75, -1.15, -.5, .5, 1.175)
    k.mirror(lambda: k.poly([(.5, B / 2 - .172, .80), (-1.0, B / 2 - .172, .80), (-1.0, B / 2 - .172, .98), (.5, B / 2 - .172, .98)][::1], 'plain', own=1))
    with k.moving(TURRET):
        x, z = pivot(k, 'recon_vehicle', .42, .04)
        k.prism([(x + .55, -.16), (x + .55, .16), (x + .2, .44), (x - .45, .40), (x - .45, -.40), (x + .2, -.44)], z + .03, z + .34, 'plain', batter=.07, tint=w)
        stripe(k, x - .36, x - .05, -.30, .30, z + .345)
        k.pole([(x - .2, 0, z + .3), (x - .2, 0, H - .34)], .045, n=5, mat='plain', tint=(.5, .52, .5))
        k.box(x - .34, x - .04, -.20, .20, H - .36, H, 'plain', tint=(.36, .38, .34))
        k.poly([(x - .035, -.14, H - .28), (x - .035, .14, H - .28), (x - .035, .14, H - .08), (x - .035, -.14, H - .08)], LENS, (.6, .85, 1))
    barrel(k, x + .48, z + .18, x + 1.45, .035, STEEL, (.18, .2, .1), 1.4, n=5)


def carrier(k, name, L, H, B, w, deck=.98, cab=True, front=1):
    """A tracked carrier with a flat back; front: which end its cab looks to."""
    c = hubs(name)
    tracks(k, c, B / 2 - .45, B / 2, colour=w)
    x = L / 2
    P = [(-x, .55), (-x + .25, .32), (x - .35, .32), (x, .60), (x - .05, .80), (x - .30, deck), (-x, deck)]
    if front < 0:
        P = [(-a, b) for a, b in P][::-1]
    profile(k, P, B / 2 - .40, 'plain', w)
    k.mirror(lambda: k.box(-x + .05, x - .05, B / 2 - .45, B / 2 - .01, .60, .70, 'plain', tint=w))


def skyguard(k, L, H, B):
    """Two quick guns and a turning dish."""
    w = (.56, .60, .44)
    carrier(k, 'skyguard', L, H, B, w)
    stripe(k, -L / 2 + .12, -L / 2 + .5, -.7, .7, .985)
    hatch(k, L / 2 - .62, .4, .98, .17, w)
    with k.moving(TURRET):
        x, z = pivot(k, 'skyguard', .62, .06)
        k.prism([(x + .7, -.45), (x + .7, .45), (x - .6, .52), (x - .6, -.52)], z + .05, z + .78, 'plain', batter=.06, tint=w)
        stripe(k, x - .45, x + .1, -.40, .40, z + .785)
        k.mirror(lambda: k.box(x - .35, x + .55, .52, .82, z + .28, z + .62, 'plain', tint=tuple(.9 * q for q in w), town=1, ttint=W))
        k.pole([(x - .35, 0, z + .75), (x - .35, 0, H - .55)], .06, n=5, mat='plain', tint=(.5, .52, .5))
        with k.at(x - .3, 0, H - .32):
            P = [(0, -.62, -.14), (0, .62, -.14), (0, .5, .32), (0, -.5, .32)]
            k.poly(P, 'plain', (.86, .88, .86))
            k.poly([(-.05, *p[1:]) for p in P[::-1]], 'plain', (.6, .62, .6))
            k.beam((-.03, 0, -.25), (-.03, 0, .1), .12, mat='plain', tint=(.4, .42, .4))
    for y in (-.68, .68):
        barrel(k, x + .5, z + .46, L / 2, .04, STEEL, y=y, up=.32, n=5, brake=1.6)


def missile(k, x, y, z, length, r, up, tint=(.90, .90, .86), nose=(.9, .3, .2)):
    with k.at(x, y, z):
        c, s = cos(up * pi / 180), sin(up * pi / 180)
        P = [(length * f * c, length * f * s) for f in (0, .78, .9, 1)]
        k.pole([(a, 0, b) for a, b in P[:2]], r, n=7, mat='plain', tint=tint)
        k.pole([(a, 0, b) for a, b in P[1:]], r, n=7, mat='plain', tint=nose, radii=[r, r * .7, .01])
        k.poly([(-.002 * c + r * s * cos(a), r * sin(a), -r * c * cos(a)) for a in (0, 1.05, 2.1, 3.14, 4.19, 5.24)][::1], 'dark')


def missile_launcher(k, L, H, B):
    """Tall missiles on a turning rack. This one looks towards -X."""
    w = (.52, .55, .38)
    carrier(k, 'missile_launcher', L, H, B, w, 1.02, front=-1)
    k.box(-L / 2 + .1, -L / 2 + .85, -B / 2 + .1, B / 2 - .1, 1.0, 1.50, 'plain', batter=.06, tint=w)
    k.poly([(-L / 2 + .12, .72, 1.2), (-L / 2 + .12, -.72, 1.2), (-L / 2 + .145, -.72, 1.42), (-L / 2 + .145, .72, 1.42)], 'plain', (.16, .22, .28))
    stripe(k, -L / 2 + .25, -L / 2 + .75, -.9, .9, 1.505)
    stripe(k, 1.6, 2.2, -.7, .7, 1.025)
    with k.moving(TURRET):
        x, z = pivot(k, 'missile_launcher', .58, .10)
        k.box(x - .45, x + .65, -.52, .52, z + .08, z + .34, 'plain', tint=w)
        up = 48
        c, s = cos(up * pi / 180), sin(up * pi / 180)
        length = (H - z - .42) / s
        for y in (-.34, 0, .34):
            with k.at(x + .75, y, z + .30, 180):
                missile(k, 0, 0, .08, length, .145, up, nose=(.85, .28, .2))
                k.beam((0, 0, -.10), (length * .62 * c, 0, length * .62 * s - .10), .2, .08, 'plain', w)
        with k.at(x + .75, 0, z + .30, 180):
            for f in (.15, .55):
                k.box(length * f * c - .05, length * f * c + .05, -.56, .56, length * f * s - .12, length * f * s + .30, 'plain', own=1)


def hover_scout(k, L, H, B):
    """Four fans around a glass cabin."""
    m, w = k.metres, WHITE
    for x, z, y, _ in hulls.SPIN['hover_scout'][2]:
        fan(k, x * m, y * m, z * m, min(B / 2 - abs(y * m), L / 2 - abs(x * m)), BARREL)
    k.mirror(lambda: [k.beam((.30 * s, .15, .50), (.72 * s, .55, .42), .20, .12, 'plain', (.5, .55, .6)) for s in (1, -1)])
    k.tube([(-L / 2, .62), (-1.2, .62), (-.5, .62), (.5, .64), (1.25, .56), (L / 2, .42)], (.10, .26, .42, .42, .28, .03), 9, tint=w, squash=.9)
    k.tube([(-.15, .92), (.25, 1.03), (.7, .94), (1.15, .70)], (.14, .29, .27, .06), 8, tint=(.35, .72, .9), squash=.85)
    stripe(k, -.85, -.30, -.20, .20, 1.005)
    k.mirror(lambda: k.poly([(-1.1, .02, .8), (-L / 2 + .12, .02, .68), (-L / 2, .02, 1.35), (-1.55, .02, 1.35)], 'plain', own=1))
    k.mirror(lambda: k.pole([(.9, .42, 0), (-.9, .42, 0)], .03, n=4, mat='plain', tint=(.36, .4, .45)))
    k.mirror(lambda: [k.pole([(x, .42, 0), (x, .24, .4)], .03, n=4, mat='plain', tint=(.36, .4, .45)) for x in (-.5, .5)])
    k.pole([(-.55, 0, .95), (-.55, 0, H - .2)], .03, n=4, mat='plain', tint=(.5, .55, .6))
    k.lathe([(.05, H - .28), (.16, H - .14), (.04, H)], 8, LENS, -.55, 0, tint=(.75, .95, 1))
    k.mirror(lambda: gun(k, .95, .16, .36, .55, .045))


def fan(k, x, y, z, r, part, ring=W, own=1, depth=.20):
    """A ring with blades that turn in it."""
    a = [i * pi / 6 for i in range(13)]
    for s, f in ((1, r), (-1, r * .88)):
        rows = [[(x + f * cos(t), y + f * sin(t), q) for t in a] for q in (z - depth / 2, z + depth / 2)]
        for i in range(12):
            P = [rows[0][i], rows[0][i + 1], rows[1][i + 1], rows[1][i]]
            k.poly(P if s > 0 else P[::-1], 'plain', ring if s > 0 else (.35, .38, .42), own if s > 0 else 0, .6)
    for i in range(12):
        p, q = a[i], a[i + 1]
        k.poly([(x + f * cos(t), y + f * sin(t), z + depth / 2) for f, t in ((r, p), (r, q), (r * .88, q), (r * .88, p))], 'plain', ring, own, .6)
    with k.moving(part):
        for i in range(4):
            t = i * pi / 2 + .4
            c, s = cos(t), sin(t)
            P = [(x + f * c - g * s, y + f * s + g * c, z + h) for f, g, h in ((r * .1, -.03, -.02), (r * .82, -.07, -.03), (r * .82, .07, .03), (r * .1, .03, .02))]
            k.poly(P, 'plain', (.30, .33, .37), 0, .6)
        k.lathe([(r * .16, z - .04), (r * .14, z + .05), (0, z + .08)], 8, 'plain', x, y, tint=(.6, .64, .68))


def hover_tank(k, L, H, B):
    """A flat wedge on four fans with a long glowing gun."""
    m, w = k.metres, WHITE
    for x, z, y, _ in hulls.SPIN['hover_tank'][2]:
        fan(k, x * m, y * m, .62, .50, WHEEL, (.60, .65, .72), 0, .30)
    x0, x1 = -L / 2, L * .2
    k.prism([(x0, -.62), (x0 + .25, -.72), (x1 + .25, -.60), (x1 + .75, -.2), (x1 + .75, .2), (x1 + .25, .60), (x0 + .25, .72), (x0, .62)], 0, 1.18, 'plain', batter=.10, tint=w, ttint=(.74, .78, .82))

    def side():
        y = B / 2
        k.prism([(-1.95, .6), (.15, .6), (.30, y - .2), (.05, y), (-1.9, y), (-2.05, y - .2)], .35, .98, 'plain', batter=.10, tint=w, ttint=(.80, .84, .88))
        stripe(k, -1.70, -.10, 1.0, 1.38, .985)
        k.poly([(-.1, y + .001, .42), (-1.75, y + .001, .42), (-1.75, y - .01, .50), (-.1, y - .01, .50)], LENS, (.7, .95, 1))
    k.mirror(side)
    k.mirror(lambda: k.poly([(x0 - .001 + .03, .55, .5), (x0 + .03, .12, .5), (x0 + .06, .12, .8), (x0 + .06, .55, .8)], LENS, (.7, .95, 1)))
    with k.moving(TURRET):
        x, z = pivot(k, 'hover_tank', .70, .05)
        P = [(x + 1.15, -.20), (x + 1.15, .20), (x + .4, .78), (x - 1.0, .62), (x - 1.0, -.62), (x + .4, -.78)]
        k.prism(P, z + .04, z + .52, 'plain', batter=.16, tint=w)
        stripe(k, x - .75, x - .05, -.40, .40, z + .525)
        k.lathe([(.16, z + .52), (.12, H)], 7, LENS, x + .2, 0, tint=(.7, .95, 1))
    with k.moving(BARREL):
        for y in (-.09, .09):
            k.beam((x + .9, y, z + .20), (L / 2, y, z + .24), .08, .16, 'plain', (.34, .38, .43))
        k.beam((x + 1.0, 0, z + .20), (L / 2 - .15, 0, z + .24), .10, .07, LENS, (.8, 1, 1), ends=False)


def walker(k, L, H, B):
    """A cabin on two legs, a gun on each arm."""
    w, hip = WHITE, hulls.LEGS['walker'] * k.metres

    def leg():
        y = .78
        with k.moving(LEG):
            k.beam((-.05, y, hip - .02), (.55, y + .12, 1.05), .34, .36, 'plain', w)
            k.beam((.55, y + .12, 1.12), (-.12, y + .14, .22), .26, .26, 'plain', (.66, .71, .76))
            k.lathe([(.22, .95), (.22, 1.18)], 8, 'plain', .50, y + .12, tint=(.36, .4, .45))
            k.prism([(-.55, y - .16), (.45, y - .22), (.62, y + .12), (.45, y + .46), (-.55, y + .40)], 0, .22, 'plain', batter=.06, tint=(.5, .55, .6))
        k.lathe([(.26, hip - .12), (.30, hip + .05), (.26, hip + .30)], 8, 'plain', -.05, y - .05, tint=(.36, .4, .45))
    k.mirror(leg)
    k.box(-.40, .40, -.62, .62, hip + .02, hip + .34, 'plain', tint=(.5, .55, .6))
    z = hip + .32
    profile(k, [(-1.05, z + .20, .62), (-.5, z, .66), (.8, z, .56), (1.25, z + .45, .40), (1.1, z + .72, .44), (.35, z + 1.30, .50), (-.95, z + 1.30, .58), (-1.25, z + .75, .60)], .6, 'plain', w)
    k.poly([(1.205, -.36, z + .58), (1.205, .36, z + .58), (.62, .44, z + 1.12), (.62, -.44, z + 1.12)], LENS, (.55, .85, 1))
    stripe(k, -.85, .2, -.42, .42, z + 1.305)

    def arm():
        y = B / 2
        k.beam((-.15, .58, z + .78), (-.15, y - .30, z + .78), .30, .30, 'plain', (.5, .55, .6))
        k.box(-.62, .72, y - .46, y, z + .45, z + 1.02, 'plain', bevel=.04, tint=w, ttint=W, town=1)
        k.pole([(.7, y - .24, z + .72), (L / 2, y - .24, z + .72)], .09, .08, 7, 'plain', (.34, .38, .43))
        k.tube([(-L / 2, y - .23, z + .74), (-L / 2 + .3, y - .23, z + .74), (-.6, y - .23, z + .74)], (.10, .17, .19), 7, tint=(.5, .55, .6))
        k.lathe([(.02, z + .60), (.11, z + .72), (.02, z + .84)], 6, LENS, L / 2 - .10, y - .24, tint=(.8, 1, 1))
    k.mirror(arm)
    k.box(-1.3, -.95, -.42, .42, z + .35, z + 1.0, 'plain', tint=(.4, .45, .5))
    k.pole([(-.8, .35, z + 1.28), (-.85, .35, H)], .02, n=4, mat='plain', tint=(.4, .45, .5))


def laser_air_defence(k, L, H, B):
    """A great lens on six feet."""
    w = WHITE
    k.prism([(-L / 2 + .3, -.70), (L / 2 - .5, -.70), (L / 2, -.3), (L / 2, .3), (L / 2 - .5, .70), (-L / 2 + .3, .70), (-L / 2, .4), (-L / 2, -.4)], .42, .95, 'plain', batter=.10, tint=w, ttint=(.74, .78, .82))
    k.mirror(lambda: [k.tube([(x - .34, B / 2 - .26, .30), (x + .34, B / 2 - .26, .30)], (.24, .24), 8, tint=(.36, .4, .45), squash=1.2) for x in (-1.35, 0, 1.35)])
    k.mirror(lambda: [k.poly([(x - .3, B / 2, .22), (x + .3, B / 2, .22), (x + .3, B / 2, .36), (x - .3, B / 2, .36)][::-1], LENS, (.7, .95, 1)) for x in (-1.35, 0, 1.35)])
    block = [(1.15, -.55), (1.75, -.38), (1.75, .38), (1.15, .55)]
    k.prism(block, .9, 1.36, 'plain', batter=.10, tint=w, ttint=W, town=1)
    k.poly([(1.70, -.30, 1.05), (1.70, .30, 1.05), (1.66, .30, 1.25), (1.66, -.30, 1.25)], LENS, (.55, .85, 1))
    stripe(k, -1.85, -1.35, -.48, .48, .955)
    x, z = -.25, 1.95
    k.lathe([(.70, .94), (.62, 1.15), (.40, 1.25)], 10, 'plain', x, 0, tint=(.5, .55, .6))
    k.mirror(lambda: k.prism([(x - .32, .50), (x + .32, .50), (x + .32, .72), (x - .32, .72)], 1.1, z + .28, 'plain', batter=.02, tint=w, ttint=W, town=1))
    d = (cos(.78), sin(.78))
    P = [(x + d[0] * f, 0, z + d[1] * f) for f in (-.62, -.45, .35, .62, .62, .50)]
    k.pole(P, .4, n=10, mat='plain', tint=w, radii=[.20, .42, .46, .52, .42, .40])
    k.pole([(x + d[0] * f, 0, z + d[1] * f) for f in (.50, .66)], .42, n=10, mat=LENS, tint=(.85, 1, 1), radii=[.42, .05])
    k.pole([(-1.2, .3, .95), (-1.2, .3, H)], .025, n=4, mat='plain', tint=(.5, .55, .6))
    k.lathe([(.02, H - .22), (.10, H - .12), (.02, H)], 6, LENS, -1.2, .3, tint=(.7, .95, 1))


def railgun_artillery(k, L, H, B):
    """Two rails that point over the horizon."""
    w = WHITE
    k.mirror(lambda: profile(k, [(-L / 2 + .3, 0), (L / 2 - .9, 0), (L / 2 - .45, .30), (L / 2 - .6, .52), (-L / 2 + .1, .52), (-L / 2, .25)], .17, 'plain', (.28, .31, .35), y=B / 2 - .17, top=('corrugated', (.4, .43, .47), 0)))
    profile(k, [(-L / 2 + .15, .25), (1.55, .25), (1.95, .60), (1.5, .98), (-L / 2 + .15, .92)], B / 2 - .25, 'plain', w)
    k.mirror(lambda: k.poly([(1.2, B / 2 + .001, .36), (-1.6, B / 2 + .001, .36), (-1.6, B / 2 + .001, .44), (1.2, B / 2 + .001, .44)], 'plain', own=1))
    k.poly([(1.92, -.30, .66), (1.92, .30, .66), (1.6, .30, .92), (1.6, -.30, .92)], LENS, (.55, .85, 1))
    stripe(k, .75, 1.4, -.36, .36, .985)
    a, b = (-1.55, 1.02), (L / 2 - .08, H - .17)
    k.mirror(lambda: k.prism([(-1.7, .24), (-.5, .24), (-.5, .46), (-1.7, .46)], .9, 1.65, 'plain', batter=.03, tint=(.6, .65, .7), ttint=W, town=1))
    for s in (-.15, .15):
        k.beam((a[0], s, a[1]), (b[0], s, b[1]), .12, .30, 'plain', w)
    k.beam((a[0] + .1, 0, a[1] + .05), (b[0] - .1, 0, b[1]), .18, .10, LENS, (.8, 1, 1), ends=False)
    for f in (.30, .52, .74, .94):
        x, z = lerp(a[0], b[0], f), lerp(a[1], b[1], f)
        k.beam((x - .05, 0, z - .035), (x + .05, 0, z + .035), .52, .42, 'plain', W if f in (.52, .94) else (.36, .4, .45), int(f in (.52, .94)))
    k.mirror(lambda: k.pole([(.25, .26, .95), (.55, .26, 2.1)], .05, n=5, mat='plain', tint=(.36, .4, .45)))


VEHICLES = {f.__name__: f for f in (
    armoured_car, medium_tank, heavy_tank, flak_halftrack, heavy_artillery, recon_vehicle, main_battle_tank, heavy_battle_tank, skyguard,
    missile_launcher, hover_scout, hover_tank, walker, laser_air_defence, railgun_artillery)}
