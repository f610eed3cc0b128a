"""Wall pieces: a post at the middle of its cell, a span from it along +x to the cell's edge, the footing under both.
The game turns spans to the sides where a wall goes on."""
import math
from kit import ngon
from plans import model
from ramparts import AGES as RAMPARTS, WALK
from styles import LIME, N

cos, sin, pi = math.cos, math.sin, math.pi
MUD = (1.05, 1.02, .97)


def piece(stem):
    return model(stem, turns=True, folder='')


def joined(draw):
    """A span without its far end: there the next cell's span goes on, and no edge may be rubbed light."""
    def design(k):
        draw(k)
        k.faces = [f for f in k.faces if min(p[0] for p in f[0]) < .99]
    return design


def sides(k, y, draw):
    """The same on both faces of a span."""
    for s in (0, 180):
        with k.at(.5, 0, 0, s):
            with k.at(0, -y, 0):
                draw(k)


def run(k, w, z0, z1, mat, tint=(1, 1, 1), x=0.0, batter=0, **how):
    """Wall from the post to the cell's edge, w wide."""
    k.box(x, 1.0, -w / 2, w / 2, z0, z1, mat, tint=tint, **how)


def flush(draw):
    """A piece that goes on in its neighbours: below the walkway no edge is rubbed light."""
    def design(k):
        k.flush = WALK
        draw(k)
    return design


for age, rampart in RAMPARTS.items():
    if age != 'modern':                                                  # builds the walls of the wars
        piece(f'wall-post-{age}-c')(flush(rampart.post))
        piece(f'wall-span-{age}-c')(flush(rampart.span))
        piece(f'wall-foundation-{age}-c')(rampart.foundation)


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


@piece('gate-bronze')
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
