"""Walls: how each age closes itself in. Posts, spans and gates share one outline, so that they read as one wall.

A cell is 2 m long. Its post is square and looks the same from every side, since the wall may go on to any of them: the
battlements stand on its corners and leave a walkway both ways. Whatever is below the walkway goes on without a seam.
"""
import numpy as np
import props as P
from kit import ngon
from styles import LIME, N

W = (1, 1, 1)
HALF, WALK = .70, 2.45              # half the wall's thickness, height of the walkway
FOOT = HALF + .12
EDGE = 1.0                          # where a cell ends and the next one's span goes on
MERLON = .40                        # a battlement's side; the gaps between them are .6 wide


def laid(k, since):
    """Lay the material of the faces drawn since then by their place in the world, as one masonry."""
    for i in range(since, len(k.faces)):
        points, uv, _, material, *rest = k.faces[i]
        if material.startswith('wall'):
            n = np.cross(points[1] - points[0], points[2] - points[0])
            steep = np.hypot(n[0], n[1])
            right, up = ((-n[1] / steep, n[0] / steep, 0), 2) if steep > abs(n[2]) else ((1, 0, 0), 1)
            k.faces[i] = points, uv, [(p @ right, p[up]) for p in points], material, *rest


class Rampart:
    stuff = 'wallstone', W                      # of the wall
    foot = 'wallashlar', W, .34                 # and of its foot, with the foot's height
    rim = 'plain', LIME                         # the ledge below the battlements
    walk = 'paving', W
    band = 2.02, 2.22                           # the owner's line along the wall

    def courses(s):
        """(half its thickness, from, to, material, tint, owner's) from the ground up."""
        yield HALF, 0, WALK - .16, *s.stuff, 0
        if s.band:
            yield HALF + .025, *s.band, 'plain', W, 1
        yield HALF + .08, WALK - .18, WALK, *s.rim, 0

    def block(s, k, half, z0, z1, mat, tint, own, x0=None, x1=None, **how):
        """A course: all around a post, or from x0 to x1; a span has no ends."""
        since = len(k.faces)
        k.box(-half if x0 is None else x0, half if x1 is None else x1, -half, half, z0, z1, mat, tint=tint, own=own, **how)
        if x1 == EDGE:
            k.faces[since:] = [f for f in k.faces[since:] if np.ptp([p[0] for p in f[0]]) > 1e-3]
        laid(k, since)

    def wall(s, k, x0=None, x1=None):
        """A post, or a stretch of wall from x0 to x1; x0 = 0 begins at a post's side."""
        for half, z0, z1, mat, tint, own in s.courses():
            top = dict(cap=z1 == WALK, top=s.walk[0], ttint=s.walk[1])
            s.block(k, half, z0, z1, mat, tint, own, half if x0 == 0 else x0, x1, **top)

    def footing(s, k, x0=None, x1=None):
        mat, tint, h = s.foot
        s.block(k, FOOT, 0, h, mat, tint, 0, FOOT if x0 == 0 else x0, x1, bevel=.06)

    def merlon(s, k, x, y, z):
        """One battlement around (x, y)."""
        a = MERLON / 2
        k.box(x - a, x + a, y - a, y + a, z - .02, z + .52, s.stuff[0].removeprefix('wall'), tint=s.stuff[1], top=s.rim[0], ttint=s.rim[1])

    def post(s, k):
        s.wall(k)
        for x in (-.5, .5):
            for y in (-.5, .5):
                s.merlon(k, x, y, WALK)
        for a in (0, 90, 180, 270):
            with k.at(rot=a):
                with k.at(0, -HALF, 0):
                    s.face(k)

    def span(s, k):
        """From the post's side to the cell's edge, where the next cell's span goes on."""
        s.footing(k, 0, EDGE)
        s.wall(k, 0, EDGE)

    def foundation(s, k):
        s.footing(k)
        P.tuft(k, -.45, -FOOT - .05)
        P.tuft(k, FOOT + .05, .3)
        k.rock(.4, -FOOT - .03, .15, .13, tint=s.foot[1])
        k.rock(-.3, FOOT + .02, .14, .12, tint=s.foot[1])

    def face(s, k):
        """What each cell wears on a side that faces -Y."""

    # ---- the gate: three cells long, two towers with the wall running into them
    tower = 3.75                                # height
    def gate(s, k):
        for q in (-1, 1):
            ends = sorted((q * 2.2, q * 2.99))
            s.wall(k, *ends)
            s.footing(k, *ends)
            for y in (-.5, .5):
                s.merlon(k, q * 2.72, y, WALK)
            with k.at(q * 1.68, 0, 0):
                since = len(k.faces)
                k.box(-.64, .64, -.92, .92, 0, s.tower, s.stuff[0], tint=s.stuff[1], cap=False)
                k.box(-.70, .70, -.97, .97, 0, s.foot[2] + .1, s.foot[0], tint=s.foot[1], bevel=.06)
                laid(k, since)
                s.crown(k, s.tower)
                for side in (0, 180):
                    with k.at(rot=side):
                        with k.at(0, -.92, 0):
                            s.sign(k)
        s.bridge(k)
        for side in (0, 180):
            with k.at(rot=side):
                with k.at(0, -.74, 0):
                    s.over(k)
        for q in (-1, 1):
            s.leaf(k, q)

    def crown(s, k, z):
        """The top of a tower 1.28 m wide and 1.84 m deep."""
        k.box(-.72, .72, -.98, .98, z - .1, z + .12, s.rim[0], tint=s.rim[1], top=s.walk[0], ttint=s.walk[1], bevel=.03)
        for x in (-.46, .46):
            for y in (-.74, 0, .74):
                s.merlon(k, x, y, z + .12)

    def sign(s, k):
        k.banner(0, -.02, s.tower - .35, .6, 1.5)

    def bridge(s, k):
        since = len(k.faces)
        k.box(-1.1, 1.1, -.74, .74, 2.75, 3.35, s.stuff[0], tint=s.stuff[1], top=s.walk[0], ttint=s.walk[1])
        laid(k, since)
        k.poly([(-1.05, .74, 2.76), (1.05, .74, 2.76), (1.05, -.74, 2.76), (-1.05, -.74, 2.76)], 'planks', (.6, .55, .5))
        for x in (-.62, 0, .62):
            for y in (-.54, .54):
                s.merlon(k, x, y, 3.35)

    def over(s, k):
        """The arch over the passage, on a wall that faces -Y."""
        for a, b, c, d in ((-1.02, 2.0, -.64, 2.58), (-.64, 2.58, 0, 2.86), (0, 2.86, .64, 2.58), (.64, 2.58, 1.02, 2.0)):
            k.beam((a, 0, b), (c, 0, d), .22, .09, *s.rim, n=N)

    def leaf(s, k, q):
        """A door's open leaf."""
        k.box(q * .97 - .05, q * .97 + .05, -.85, .1, .02, 2.35, 'paintwood', own=1)
        for z in (.5, 1.8):
            k.beam((q * .915, -.8, z), (q * .915, .05, z), .1, .03, 'iron', n=(-q, 0, 0))


def cap(k, deep, wide, z, h, mat, rows, **tints):
    """Hipped roof on a gate's tower, its ridge along the passage."""
    with k.at(rot=90):
        k.hip(-deep, deep, -wide, wide, z, h, .10, mat, rows, wide, 1, **tints)


class Bronze(Rampart):
    """Mud brick with a limed rim and stepped battlements."""
    stuff = 'wallmud', (1.05, 1.02, .97)
    foot = 'wallashlar', LIME, .34
    rim = 'plaster', LIME
    walk = 'mud', (1.05, 1.02, .96)

    def merlon(s, k, x, y, z):
        for a, b, c in ((.22, -.02, .30), (.12, .29, .52)):
            k.box(x - a, x + a, y - a, y + a, z + b, z + c, 'plaster', tint=LIME)

    def face(s, k):
        for x in (-.35, .35):
            k.beam((x, .03, 1.78), (x, -.17, 1.78), .13, tint=(1.15, 1.05, .95))

    def over(s, k):
        k.beam((-1.1, 0, 2.72), (1.1, 0, 2.72), .22, .14, 'beam', n=N)
        k.frieze(-1.04, 1.04, 0, .1, 2.86, 'zigzag', .42, .02)


class Iron(Rampart):
    """Dressed stone below marble, shields along it, tiled gate towers."""
    stuff = 'wallashlar', (1.06, 1.03, .97)
    foot = 'wallashlar', (.98, .95, .90), .40
    rim = 'plain', (1.04, 1.0, .92)

    def face(s, k):
        for r, mat, tint, own in ((.32, 'plain', P.BRONZE, 0), (.26, 'cloth', W, 1), (.10, 'plain', P.GOLD, 0)):
            k.poly([(x, r * .2 - .1, 1.32 + z) for x, z in ngon(8, r)], mat, tint, own)

    def crown(s, k, z):
        k.box(-.72, .72, -.98, .98, z - .1, z + .12, *s.rim[:1], tint=s.rim[1], bevel=.04)
        k.frieze(-.64, .64, -.92, .92, z - .55, 'meander', .42, .02)
        cap(k, .80, .60, z + .12, .66, 'tile', 2, tint=(1.05, .95, .88), rtint=(.66, .33, .22))

    def sign(s, k):
        k.banner(0, -.02, s.tower - .7, .6, 1.35)

    def merlon(s, k, x, y, z):
        k.box(x - .19, x + .19, y - .19, y + .19, z - .02, z + .40, 'ashlar', tint=s.stuff[1], cap=False)
        k.box(x - .23, x + .23, y - .23, y + .23, z + .38, z + .48, *s.rim[:1], tint=s.rim[1])


class Middle(Rampart):
    """Rubble with arrow slits, slate caps on the gate's towers."""
    stuff = 'wallstone', (1.08, 1.05, 1.0)
    foot = 'wallstone', (.98, .95, .90), .42
    rim = 'ashlar', (1.0, .97, .92)
    band = None

    def face(s, k):
        k.poly([(x * .30, -.02, 1.42 + z * .40) for x, z in ((-1, 1), (-1, -.2), (0, -1), (1, -.2), (1, 1))], 'cloth', own=1)
        k.poly([(x * .12, -.035, 1.46 + z * .14) for x, z in ((-1, 0), (0, -1), (1, 0), (0, 1))], 'plain', (1, .82, .4))

    def crown(s, k, z):
        super().crown(k, z)
        k.box(-.42, .42, -.70, .70, z + .1, z + .62, 'planks', cap=False, tint=(1.05, .95, .85))
        cap(k, .70, .42, z + .62, 1.25, 'slate', 3)

    def over(s, k):
        super().over(k)
        k.banner(0, -.03, 3.28, .7, .42)


class Gunpowder(Rampart):
    """Brick with stone edges, low and broad against cannon."""
    stuff = 'wallbrick', (1.05, 1, .96)
    foot = 'wallashlar', W, .44
    rim = 'plain', (1.08, 1.03, .92)
    walk = 'dirt', (.92, .93, .84)

    def merlon(s, k, x, y, z):
        k.box(x - .23, x + .23, y - .23, y + .23, z - .02, z + .34, 'brick', tint=s.stuff[1], cap=False)
        k.box(x - .26, x + .26, y - .26, y + .26, z + .32, z + .42, *s.rim[:1], tint=s.rim[1])

    def crown(s, k, z):
        k.box(-.72, .72, -.98, .98, z - .1, z + .12, *s.rim[:1], tint=s.rim[1], bevel=.04)
        k.prism(ngon(8, .56, 0, 0, np.pi / 8), z + .1, z + .62, 'brick', tint=s.stuff[1], cap=False)
        P.onion(k, 0, 0, z + .6, .55, 1.35, n=8)


class Industrial(Rampart):
    """Dark brick, pale piers and iron."""
    stuff = 'wallbrick', (.94, .90, .88)
    foot = 'wallashlar', (.9, .9, .9), .40
    rim = 'plain', (1.06, 1.0, .88)
    walk = 'paving', (.9, .9, .92)

    def merlon(s, k, x, y, z):
        k.box(x - .19, x + .19, y - .19, y + .19, z - .02, z + .42, 'brick', tint=s.stuff[1], cap=False)
        k.lathe([(.33, z + .40), (.33, z + .48), (0, z + .64)], 4, *s.rim[:1], x, y, np.pi / 4, False, s.rim[1])

    def span(s, k):
        super().span(k)
        for y in (-.5, .5):                     # a rail from battlement to battlement
            for z in (WALK + .16, WALK + .34):
                k.beam((.68, y, z), (EDGE, y, z), .06, mat='iron', ends=False)

    def crown(s, k, z):
        k.box(-.72, .72, -.98, .98, z - .1, z + .14, *s.rim[:1], tint=s.rim[1], bevel=.05)
        k.box(-.5, .5, -.74, .74, z + .1, z + .5, 'brick', tint=s.stuff[1], cap=False)
        cap(k, .74, .5, z + .5, .7, 'slate', 2)


class WorldWar(Rampart):
    """Poured concrete, sandbags and wire."""
    stuff = 'wallconcrete', (1.0, .98, .92)
    foot = 'wallconcrete', (.90, .88, .82), .30
    rim = 'concrete', (.95, .93, .87)
    walk = 'concrete', (.80, .78, .72)
    tower = 3.3

    def merlon(s, k, x, y, z):
        sand = (.84, .74, .53)
        for q in (-1, 1):
            k.box(x + q * .12 - .11, x + q * .12 + .11, y - .24, y + .24, z - .02, z + .19, 'cloth', tint=sand, batter=.03)
        k.box(x - .25, x + .25, y - .13, y + .13, z + .18, z + .38, 'cloth', tint=tuple(1.08 * c for c in sand), batter=.03)

    def face(s, k):
        k.beam((0, 0, .3), (0, 0, 2.0), .2, .07, 'concrete', s.rim[1], n=N)

    def span(s, k):
        super().span(k)
        for y in (-.5, .5):
            k.pole([(.72, y, WALK + .16), (.86, y - .1, WALK + .38), (EDGE, y, WALK + .2)], .025, n=3, mat='iron')
            k.pole([(.72, y, WALK + .3), (.86, y + .1, WALK + .1), (EDGE, y, WALK + .3)], .025, n=3, mat='iron')

    def crown(s, k, z):
        for q in (-1, 1):
            k.poly([(-.46, q * .94, z - .55), (.46, q * .94, z - .55), (.46, q * .94, z - .2), (-.46, q * .94, z - .2)][::-q], 'dark')
        k.box(-.78, .78, -.98, .98, z - .02, z + .24, 'concrete', tint=s.stuff[1], bevel=.06)
        k.put(P.searchlight, 0, 0, z + .22, scale=.6)

    def sign(s, k):
        k.poly([(x, -.02, z) for x, z in ((-.45, 1.1), (.45, 1.1), (.45, 2.2), (-.45, 2.2))], 'cloth', own=1)
        k.poly([(x * .3, -.035, 1.65 + z * .3) for x, z in ((0, -1), (1, 0), (0, 1), (-1, 0))], 'plain', (1.05, 1.0, .9))

    def bridge(s, k):
        k.box(-1.1, 1.1, -.55, .55, 2.85, 3.1, 'iron', tint=(1.1, 1.15, .95), top='planks')
        k.box(-1.1, 1.1, -.58, .58, 2.90, 3.05, 'cloth', own=1, cap=False)
        for y in (-.5, .5):
            k.beam((-1.1, y, 3.5), (1.1, y, 3.5), .06, mat='iron', ends=False)
            for x in (-.55, 0, .55):
                k.beam((x, y, 3.1), (x, y, 3.5), .05, mat='iron', ends=False)

    def over(s, k):
        pass

    def leaf(s, k, q):
        k.box(q * .98 - .05, q * .98 + .05, -.85, .85, .05, 2.7, 'iron', tint=(1.2, 1.25, 1.0))


class Modern(WorldWar):
    """The same wall; its gate has glass cabins."""
    def crown(s, k, z):
        k.box(-.66, .66, -.94, .94, z - .9, z, 'curtain', cap=False)
        k.box(-.78, .78, -.98, .98, z - .02, z + .2, 'plain', tint=(1.02, 1.02, 1.02), bevel=.05)
        k.put(P.dish, 0, 0, z + .2, r=.26, h=.2)


class Future(Rampart):
    """White plates, a line of light, low fins instead of battlements."""
    stuff = 'wallpanel', W
    foot = 'steel', (1.15, 1.2, 1.3), .34
    rim = 'steel', (1.2, 1.25, 1.35)
    walk = 'panel', (.72, .80, .90)

    def courses(s):
        yield from super().courses()
        yield HALF + .02, .62, .74, 'glow', W, 0

    def merlon(s, k, x, y, z):
        k.prism(ngon(4, .26, x, y, np.pi / 4), z - .02, z + .42, 'panel', batter=.05, bevel=.04)

    def crown(s, k, z):
        k.box(-.74, .74, -.98, .98, z - .1, z + .14, 'steel', tint=(1.15, 1.2, 1.3), bevel=.05)
        k.lathe([(.50, z + .1), (.62, z + .4), (.46, z + .75), (0, z + .88)], 10, 'panel', smooth=False)
        k.lathe([(.635, z + .32), (.635, z + .46)], 10, 'glow', smooth=False)
        k.lathe([(0, z + .8), (.16, z + 1.1), (0, z + 1.6)], 6, 'glow', smooth=False)

    def sign(s, k):
        k.poly([(x, -.02, z) for x, z in ((-.36, .8), (.36, .8), (.36, 3.3), (-.36, 3.3))], 'cloth', own=1)
        k.beam((0, -.02, 1.1), (0, -.02, 3.0), .10, .03, 'glow', n=N)

    def over(s, k):
        k.beam((-1.02, 0, 2.84), (1.02, 0, 2.84), .10, .05, 'glow', n=N)
        k.beam((-1.02, 0, 3.12), (1.02, 0, 3.12), .22, .04, 'cloth', own=1, n=N)

    def leaf(s, k, q):
        k.beam((q * 1.03, -.5, .1), (q * 1.03, -.5, 2.7), .12, mat='glow')
        k.beam((q * 1.03, .5, .1), (q * 1.03, .5, 2.7), .12, mat='glow')


AGES = dict(bronze=Bronze(), iron=Iron(), middle=Middle(), gunpowder=Gunpowder(), industrial=Industrial(), worldwar=WorldWar(),
            modern=Modern(), future=Future())
