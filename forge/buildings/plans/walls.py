"""Wall pieces: a post at the middle of its cell, a span from it along +x to the cell's edge, the footing under both.
The game turns spans to the sides where a wall goes on."""
import math
import props as P
from kit import ngon
from plans import model
from styles import GUNPOWDER, INDUSTRIAL, LIME, N

cos, sin, pi = math.cos, math.sin, math.pi
MUD = (1.05, 1.02, .97)
ST = (1.08, 1.05, 1.0)
MARBLE = (1.04, 1.0, .92)
CONC = (1.0, .98, .92)
DARK = (1.15, 1.2, 1.3)
SETS = {}


def piece(stem, size=256):
    return model(stem, turns=True, size=size, folder='')


def joined(draw):
    """A span without its far end: there the next cell's span goes on, and no edge may be rubbed light."""
    def design(k):
        draw(k)
        k.faces = [f for f in k.faces if min(p[0] for p in f[0]) < .99]
    return design


def wall_set(age):
    """Registers the three pieces that post(k), span(k) and footing(k) of an age draw."""
    def keep(c):
        for part in ('post', 'span', 'foundation'):
            draw = getattr(c, part)
            piece(f'wall-{part}-{age}-c')(joined(draw) if part == 'span' else draw)
        SETS[age] = c
        return c
    return keep


def sides(k, y, draw):
    """The same on both faces of a span."""
    for s in (0, 180):
        with k.at(.5, 0, 0, s):
            with k.at(0, -y, 0):
                draw(k)


def run(k, w, z0, z1, mat, tint=(1, 1, 1), x=0.0, batter=0, **how):
    """Wall from the post to the cell's edge, w wide."""
    k.box(x, 1.0, -w / 2, w / 2, z0, z1, mat, tint=tint, **how)


def shields(k, r, z, own=1, s=.24):
    for a in (0, 90, 180, 270):
        with k.at(rot=a):
            k.poly([(s * cos(i * pi / 4), -r - .02, z + s * 1.15 * sin(i * pi / 4)) for i in range(8)], 'cloth', own=own)


@wall_set('bronze')
class Bronze:
    def post(k):
        k.box(-.52, .52, -.52, .52, 0, 2.55, 'mud', batter=.07, tint=MUD, cap=False)
        k.box(-.50, .50, -.50, .50, 2.05, 2.3, 'cloth', own=1, cap=False)
        k.box(-.56, .56, -.56, .56, 2.5, 2.75, 'plaster', tint=LIME, bevel=.04)
        k.box(-.34, .34, -.34, .34, 2.72, 3.0, 'plaster', tint=LIME)
        k.box(-.16, .16, -.16, .16, 2.98, 3.22, 'plaster', tint=LIME)

    def span(k):
        run(k, .80, 0, 2.0, 'mud', MUD)
        run(k, .88, 1.95, 2.15, 'plaster', LIME)
        for x in (.72,):
            k.box(x - .2, x + .2, -.42, -.14, 2.1, 2.4, 'plaster', tint=LIME)
            k.box(x - .2, x + .2, .14, .42, 2.1, 2.4, 'plaster', tint=LIME)
        sides(k, .40, lambda k: k.beam((.1, 0, 1.75), (.1, -.16, 1.75), .12, tint=(1.15, 1.05, .95)))

    def foundation(k):
        k.box(-.68, .68, -.68, .68, 0, .34, 'ashlar', tint=LIME, bevel=.08)


@wall_set('iron')
class Iron:
    def post(k):
        k.box(-.52, .52, -.52, .52, 0, 2.6, 'ashlar', tint=LIME, cap=False)
        k.frieze(-.5, .5, -.5, .5, 2.12, 'meander', .36, .05)
        k.box(-.62, .62, -.62, .62, 2.55, 2.75, 'plain', tint=MARBLE, bevel=.04)
        k.lathe([(.80, 2.74), (0, 3.15)], 4, 'tile', 0, 0, pi / 4, False, (1.05, .95, .88))
        shields(k, .53, 1.35)

    def span(k):
        run(k, .74, 0, 2.1, 'ashlar', (1.05, 1.02, .96))
        run(k, .90, 2.05, 2.22, 'plain', MARBLE)
        run(k, .54, 2.2, 2.34, 'plain', MARBLE)
        run(k, .78, .42, .56, 'plain', MARBLE, cap=True)

    def foundation(k):
        k.box(-.70, .70, -.70, .70, 0, .36, 'ashlar', tint=(1.0, .97, .92), bevel=.07)


@wall_set('middle')
class Middle:
    def post(k):
        k.lathe([(.66, 0), (.58, .5), (.55, 2.5), (.66, 2.72), (.66, 2.8)], 8, 'stone', tint=ST)
        k.poly([(x, y, 2.8) for x, y in ngon(8, .64)], 'paving')
        for a in range(4):
            with k.at(rot=45 + a * 90):
                k.box(-.2, .2, -.66, -.36, 2.78, 3.2, 'stone', tint=ST)
        shields(k, .56, 1.75)

    def span(k):
        run(k, .78, 0, 2.15, 'stone', ST)
        run(k, .90, 2.1, 2.3, 'stone', (1.0, .97, .92), top='paving')
        for y in (-.44, .20):
            k.box(.58, .98, y, y + .24, 2.28, 2.78, 'stone', tint=ST)
        sides(k, .39, lambda k: k.poly([(-.06, -.015, 1.1), (.06, -.015, 1.1), (.06, -.015, 1.65), (-.06, -.015, 1.65)], 'dark'))

    def foundation(k):
        k.lathe([(.84, 0), (.80, .3), (.70, .38)], 9, 'stone', smooth=False, jit=.05, tint=ST)
        k.poly([(x, y, .37) for x, y in ngon(9, .70)], 'stone', ST)


@wall_set('gunpowder')
class Gunpowder:
    T = GUNPOWDER.T
    B = GUNPOWDER.walls[0][1]

    def post(k):
        T, B = Gunpowder.T, Gunpowder.B
        k.box(-.60, .60, -.60, .60, 0, 2.4, 'brick', tint=B, batter=.10, cap=False)
        k.box(-.58, .58, -.58, .58, 2.35, 2.55, 'plain', tint=T, bevel=.04)
        k.lathe([(.28, 2.54), (.20, 2.72), (.36, 2.98), (.22, 3.2), (0, 3.26)], 8, 'plain', tint=T)
        k.box(-.56, .56, -.56, .56, 1.85, 2.1, 'cloth', own=1, cap=False, batter=.01)

    def span(k):
        T, B = Gunpowder.T, Gunpowder.B
        F = [(-.62, 0), (-.44, 1.9), (.44, 1.9), (.62, 0)]
        for s in (1, -1):
            G = [(0, s * F[0][0], 0), (1, s * F[0][0], 0), (1, s * F[1][0], 1.9), (0, s * F[1][0], 1.9)]
            k.poly(G if s > 0 else G[::-1], 'brick', B)
        k.poly([(1, -.62, 0), (1, .62, 0), (1, .44, 1.9), (1, -.44, 1.9)], 'brick', B)
        run(k, 1.0, 1.85, 2.02, 'plain', T)
        run(k, .66, 2.0, 2.14, 'leaf', (1.0, 1.05, .82))

    def foundation(k):
        k.box(-.74, .74, -.74, .74, 0, .36, 'ashlar', bevel=.08)


@wall_set('industrial')
class Industrial:
    T = INDUSTRIAL.T
    B = INDUSTRIAL.walls[0][1]

    def post(k):
        T, B = Industrial.T, Industrial.B
        k.box(-.46, .46, -.46, .46, 0, 2.5, 'brick', tint=B, cap=False)
        k.box(-.50, .50, -.50, .50, 1.35, 1.6, 'cloth', own=1, cap=False)
        k.box(-.56, .56, -.56, .56, 2.45, 2.65, 'plain', tint=T, bevel=.05)
        k.lathe([(.14, 2.64), (.26, 2.84), (.20, 3.02), (0, 3.12)], 7, 'plain', tint=T)

    def span(k):
        T, B = Industrial.T, Industrial.B
        run(k, .52, 0, 1.35, 'brick', B)
        run(k, .64, 1.3, 1.46, 'plain', T)
        for x in (.55, .72, .89):
            k.beam((x, 0, 1.44), (x, 0, 2.3), .06, mat='iron', ends=False)
            k.lathe([(.055, 2.28), (0, 2.46)], 4, 'iron', x, 0)
        for z in (1.62, 2.15):
            k.beam((.4, 0, z), (1.0, 0, z), .07, mat='iron', ends=False)

    def foundation(k):
        k.box(-.64, .64, -.64, .64, 0, .34, 'ashlar', tint=(.9, .9, .9), bevel=.06)


@wall_set('worldwar')
class WorldWar:
    def post(k):
        k.box(-.48, .48, -.48, .48, 0, 2.45, 'concrete', tint=CONC, batter=.08, bevel=.07)
        k.box(-.44, .44, -.44, .44, 1.75, 2.0, 'cloth', own=1, cap=False, batter=.006)
        for a in (45, 135, 225, 315):
            with k.at(rot=a):
                k.beam((0, -.30, 2.42), (0, -.62, 2.85), .05, mat='iron')

    def span(k):
        run(k, .50, 0, 2.0, 'concrete', CONC, top='concrete')
        run(k, .60, 1.05, 1.18, 'concrete', (.92, .90, .85))
        k.pole([(.3, 0, 2.15), (1.0, 0, 2.15)], .03, n=3, mat='iron')
        k.pole([(.3, -.22, 2.45), (1.0, -.22, 2.45)], .025, n=3, mat='iron')
        k.pole([(.3, .22, 2.45), (1.0, .22, 2.45)], .025, n=3, mat='iron')
        for q in (-1, 1):
            k.beam((.85, 0, 1.98), (.85, q * .25, 2.5), .05, mat='iron', ends=False)

    def foundation(k):
        k.box(-.70, .70, -.70, .70, 0, .32, 'concrete', tint=(.95, .93, .88), bevel=.06)


@wall_set('future')
class Future:
    def post(k):
        k.prism(ngon(8, .62, 0, 0, pi / 8), 0, .4, 'steel', tint=DARK, bevel=.08, cap='ledge')
        k.prism(ngon(8, .50, 0, 0, pi / 8), .35, 2.4, 'panel', batter=.12, bevel=.08)
        k.prism(ngon(8, .46, 0, 0, pi / 8), 1.55, 1.85, 'cloth', own=1, cap=False, batter=.015)
        k.lathe([(0, 2.3), (.26, 2.65), (0, 3.15)], 6, 'glow', smooth=False)

    def span(k):
        run(k, .56, 0, .55, 'panel', (.95, .98, 1.02), bevel=.06)
        run(k, .16, .5, 2.05, 'panel', (.90, .95, 1.0))
        sides(k, .08, lambda k: (k.poly([(-.5, -.012, .75), (.5, -.012, .75), (.5, -.012, .92), (-.5, -.012, .92)], 'glow'),
              k.poly([(-.5, -.012, 1.4), (.5, -.012, 1.4), (.5, -.012, 1.65), (-.5, -.012, 1.65)], 'cloth', own=1)))
        run(k, .34, 2.0, 2.2, 'steel', DARK, bevel=.04)

    def foundation(k):
        k.prism(ngon(8, .78, 0, 0, pi / 8), 0, .3, 'steel', tint=DARK, bevel=.08)


# ---- the plain set that every age can fall back on; the game reckons with these numbers of triangles: 36, 36, 60, 240, 12
@piece('wall-post-bronze')
def post(k):
    for z0, z1, r, mat, tint, own in ((0, 2.2, .50, 'mud', MUD, 0), (2.2, 2.45, .54, 'cloth',
                                      (1, 1, 1), 1), (2.45, 2.75, .56, 'plaster', LIME, 0)):
        k.box(-r, r, -r, r, z0, z1, mat, tint=tint, own=own)
    k.lathe([(.50, 2.75), (.30, 3.05)], 4, 'plaster', 0, 0, pi / 4, False, LIME)
    k.poly([(x, y, 3.05) for x, y in ngon(4, .30, 0, 0, pi / 4)], 'plaster', LIME)


@piece('wall-span-bronze')
@joined
def span(k):
    k.poly([(.4, -.4, 0), (1, -.4, 0), (1, -.4, 2), (.4, -.4, 2)], 'mud', MUD)
    k.poly([(1, .4, 0), (.4, .4, 0), (.4, .4, 2), (1, .4, 2)], 'mud', MUD)
    sides(k, .4, lambda k: k.poly([(.1, -.015, 1.0), (.22, -.015, 1.0), (.22, -.015, 1.5), (.1, -.015, 1.5)], 'dark'))
    run(k, .90, 2.0, 2.2, 'plaster', LIME, x=.4)
    k.box(.56, .94, -.40, -.12, 2.2, 2.55, 'plaster', tint=LIME)
    k.box(.56, .94, .12, .40, 2.2, 2.55, 'plaster', tint=LIME)


@piece('wall-foundation-bronze')
def foundation(k):
    k.box(-.70, .70, -.70, .70, 0, .3, 'ashlar', tint=LIME, bevel=.08, cap=False)
    for x in (-.62, 0):
        k.poly([(x, -.62, .3), (x + .62, -.62, .3), (x + .62, .62, .3), (x, .62, .3)], 'ashlar', LIME)
    for i in range(4):                                                   # a stone at each corner
        x, y = .62 * cos(pi / 4 + i * pi / 2) * 1.2, .62 * sin(pi / 4 + i * pi / 2) * 1.2
        k.box(x - .18, x + .18, y - .18, y + .18, 0, .42, 'ashlar', tint=(1.0, .97, .92))


@piece('gate-bronze', 512)
def gate(k):
    for q in (-1, 1):
        x = q * 2.1
        k.box(x - .88, x + .88, -.90, .90, 0, 3.3, 'mud', batter=.08, tint=MUD, cap=False)
        k.box(x - .82, x + .82, -.84, .84, 2.75, 3.0, 'cloth', own=1, cap=False, batter=.005)
        k.box(x - .90, x + .90, -.92, .92, 3.25, 3.5, 'plaster', tint=LIME, bevel=.05)
        for a in (-.62, 0, .62):
            for b in (-.74, .74):
                k.box(x + a - .2, x + a + .2, b - .14, b + .14, 3.48, 3.85, 'plaster', tint=LIME)
    k.box(-1.25, 1.25, -.6, .6, 2.7, 3.2, 'plaster', tint=LIME)
    k.poly([(-1.25, .6, 2.71), (1.25, .6, 2.71), (1.25, -.6, 2.71), (-1.25, -.6, 2.71)], 'beam')
    for s in (0, 180):
        with k.at(0, 0, 0, s):
            k.beam((-1.3, -.6, 2.62), (1.3, -.6, 2.62), .2, .12, n=N)
            for q in (-1, 1):
                x = q * 2.1
                k.poly([(x - .3, -.91, 1.1), (x + .3, -.91, 1.1), (x + .3, -.88, 2.4), (x - .3, -.88, 2.4)], 'cloth', own=1)
    for x in (-.8, 0, .8):
        k.box(x - .2, x + .2, -.5, .5, 3.18, 3.55, 'plaster', tint=LIME)


@piece('gate-foundation-bronze')
def gate_foundation(k):
    k.box(-2.95, 2.95, -.95, .95, 0, .3, 'ashlar', tint=LIME, cap=False)
    for x in (-2.95, 0):
        k.poly([(x, -.95, .3), (x + 2.95, -.95, .3), (x + 2.95, .95, .3), (x, .95, .3)], 'ashlar', LIME)
