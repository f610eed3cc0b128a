"""How each age builds. A Style says what its walls, roofs, doors and windows look like;
hall() puts up a building of that style from a few words.

Fronts are written as text, one letter for each place along a wall:
  w window   s window with shutters   l tall window   r round window   v slit   D dark opening
  d door     o owner's door           a arched door   A owner's arched door   g gate   G owner's gate
  b banner   t light   p pilaster     i creeper   space nothing
"""
import math
from kit import ngon

W = (1, 1, 1)
LIME = (1.08, 1.05, 1.0)
GREY = (.56, .58, .62)
RED = (.66, .33, .22)
N = (0, -1, 0)
SIDES = ('front', 'right', 'back', 'left')


class Style:
    walls = [('plaster', LIME)]             # floor by floor, the last one goes on upwards
    plinth = ('ashlar', W, .35)             # material, tint, height
    cornice = None                          # a moulding below the roof
    band = None                             # and one between floors
    roof, roof_tint, ridge = 'tile', W, RED
    row = .55                               # metres of roof in one course
    eave, gable_out, sag = .28, .22, .05
    barge = ('beam', W, .15)                # boards along a gable
    frame = ('beam', W)
    window = (.56, .72, .36, 'glass')       # width, height, sill as a share of the floor, pane
    door = ('planks', (1, .88, .74))
    door_frame = None
    parapet = ('plaster', LIME, .35, 'mud', W)
    crook = 0                               # degrees that walls may stand askew

    def opening(s, k, c, x, z, h, room):
        fm, ft = s.frame
        dm, dt = s.door_frame or s.frame
        w, wh, sill, pane = s.window
        w = min(w, room * .62)
        wh = min(wh, h * .46)
        y = z + h * sill
        dh = min(1.95, h * .84)
        if c == 'w':
            k.window(x, 0, y, w, wh, fm, ft, glass=pane)
        elif c == 's':
            k.window(x, 0, y, w, wh, fm, ft, W, 1, pane)
        elif c == 'l':
            k.arch(x, 0, z + h * .24, w, h * .58, ft, pane, frame=fm if fm != 'beam' else 'plain')
        elif c == 'r':
            k.poly([(x + a, -.05, z + h * .6 + b) for a, b in ngon(9, w * .62)], fm, ft)
            k.poly([(x + a, -.07, z + h * .6 + b) for a, b in ngon(9, w * .48)], pane)
        elif c == 'v':
            k.poly([(x - .09, -.02, y), (x + .09, -.02, y), (x + .09, -.02, y + .85), (x - .09, -.02, y + .85)], 'dark')
        elif c == 'D':
            k.door(x, 0, z, min(1.15, room * .8), dh, dm, dt, 'dark')
        elif c == 'd':
            k.door(x, 0, z, min(.95, room * .8), dh, dm, dt, *s.door)
        elif c == 'o':
            k.door(x, 0, z, min(.95, room * .8), dh, dm, dt, 'paintwood', own=1)
        elif c in 'aA':
            mat, tint = s.door if c == 'a' else ('paintwood', W)
            k.arch(x, 0, z, min(1.1, room * .8), dh * 1.06, dt, mat, tint, dm if dm != 'beam' else 'plain', .10, False, c == 'A')
        elif c in 'gG':
            mat, tint = s.door if c == 'g' else ('paintwood', W)
            g = min(2.1, room * .85)
            k.door(x, 0, z, g, min(2.5, h * .86), dm, dt, mat, tint, c == 'G', d=.12)
            k.beam((x, 0, z), (x, 0, z + min(2.5, h * .86)), .07, .05, dm, dt, n=N)
        elif c == 'b':
            k.banner(x, -.03, z + h * .93, min(.6, room * .6), h * .56)
        elif c == 't':
            k.beam((x, 0, z + h * .55), (x, -.25, z + h * .62), .05, mat='iron', ends=False)
            k.lathe([(.05, z + h * .6), (.11, z + h * .66), (.05, z + h * .78)], 5, 'fire', x, -.27)
        elif c == 'p':
            k.beam((x, 0, z), (x, 0, z + h), .24, .09, fm if fm != 'beam' else 'plain', ft, n=N)
        elif c == 'i':
            k.ivy(x, 0, z, min(1.0, room), h * .9)

    def front(s, k, text, width, z, h):
        """Lay the letters out along a wall that faces -Y; its middle is the origin."""
        room = width / len(text)
        for i, c in enumerate(text):
            if c != ' ':
                s.opening(k, c, (i + .5) * room - width / 2, z, h, room)

    def dress(s, k, rect, floor, z, h):
        """What a floor wears besides its openings."""

    def cover(s, k, rect, z, roof, rise, wall, over=None, end=''):
        """Put a roof over rect. end: letter for the middle of a gable."""
        x0, x1, y0, y1 = rect
        w, d = x1 - x0, y1 - y0
        over = s.eave if over is None else over
        tone = dict(tint=s.roof_tint, rtint=s.ridge)
        if roof in ('x', 'y'):
            span, length = (d, w) if roof == 'x' else (w, d)
            rise = rise or span * .42
            rows = max(2, min(6, round(math.hypot(span / 2 + over, rise) / s.row)))
            cx, cy = (x0 + x1) / 2, (y0 + y1) / 2
            with k.at(cx, cy, 0, 0 if roof == 'x' else 90):
                k.gable(-length / 2, length / 2, -span / 2, span / 2, z, rise, over, s.gable_out, s.roof, rows, wall[0],
                        wall[1], s.sag, max(2, min(4, round(length / 1.9))), s.barge[2], btint=s.barge[1], bmat=s.barge[0],
                        cap=.11, **tone)
            if end and roof == 'y':
                with k.at(cx, y0, 0):
                    s.opening(k, end, 0, z - .1, rise * 1.1, span * .5)
            s.gable_face(k, rect, z, rise, roof)
        elif roof in ('hip', 'pyr'):
            turned = d > w
            span, length = (w, d) if turned else (d, w)
            rise = rise or span * .38
            rows = max(2, min(6, round(math.hypot(span / 2 + over, rise) / s.row)))
            with k.at((x0 + x1) / 2, (y0 + y1) / 2, 0, 90 if turned else 0):
                k.hip(-length / 2, length / 2, -span / 2, span / 2, z, rise, over, s.roof, rows,
                      length / 2 if roof == 'pyr' else span * .42, max(2, min(4, round(length / 2))), **tone)
        elif roof == 'flat':
            mat, tint, h, top, ttint = s.parapet
            k.parapet(x0 - .04, x1 + .04, y0 - .04, y1 + .04, z, h, .2, mat, tint, top, ttint)
        elif roof == 'shed':        # one slope, high at the back
            rise = rise or d * .3
            g = s.gable_out
            rows = max(2, min(5, round(math.hypot(d + over, rise) / s.row)))
            k.slope((x0 - g, y0 - over, z - over * rise / d), (x1 + g, y0 - over, z - over * rise / d),
                    (x1 + g, y1 + .1, z + rise), (x0 - g, y1 + .1, z + rise), s.roof, rows, .07, .13, s.sag,
                    max(2, min(4, round(w / 2))), tint=s.roof_tint)
            k.poly([(x1, y0, z), (x1, y1, z), (x1, y1, z + rise)], *wall)
            k.poly([(x0, y1, z), (x0, y0, z), (x0, y1, z + rise)], *wall)
            k.poly([(x1, y1, z), (x0, y1, z), (x0, y1, z + rise), (x1, y1, z + rise)], *wall)
            k.poly([(x1 + g, y1 + .1, z + rise - .15), (x0 - g, y1 + .1, z + rise - .15),
                   (x0 - g, y1 + .1, z + rise), (x1 + g, y1 + .1, z + rise)], 'beam')
        elif roof == 'saw':         # teeth with glass to the front
            n = max(2, round(d / 1.9))
            rise = rise or 1.15
            for i in range(n):
                a, b = y0 + i * d / n, y0 + (i + 1) * d / n
                k.poly([(x0, a, z), (x1, a, z), (x1, a, z + rise), (x0, a, z + rise)], 'glass', (1.15, 1.15, 1.1))
                k.slope((x1 + .1, b + .02, z + .02), (x0 - .1, b + .02, z + .02), (x0 - .1, a - .06, z + rise + .06),
                        (x1 + .1, a - .06, z + rise + .06), s.roof, 2, .05, .08, 0, 2, 0, s.roof_tint)
                k.poly([(x1, a, z), (x1, b, z), (x1, a, z + rise)], *wall)
                k.poly([(x0, b, z), (x0, a, z), (x0, a, z + rise)], *wall)
                k.beam((x0 - .1, a - .02, z + rise + .05), (x1 + .1, a - .02,
                       z + rise + .05), .13, .1, 'plain', (.95, .92, .84), n=N)
                for j in range(1, int(w / 1.3)):
                    X = x0 + j * w / int(w / 1.3)
                    k.beam((X, a, z), (X, a, z + rise), .10, .05, 'plain', (.42, .44, .42), n=N)
        elif roof in ('vx', 'vy'):          # barrel vault
            span, length = (d, w) if roof == 'vx' else (w, d)
            with k.at((x0 + x1) / 2, (y0 + y1) / 2, 0, 0 if roof == 'vx' else 90):
                vault(k, length, span, z, rise or span * .34, s.roof, s.roof_tint, wall)

    def gable_face(s, k, rect, z, rise, roof):
        """Ornament on the gables."""


def vault(k, length, span, z, rise, mat='corrugated', tint=W, wall=('plaster', W), n=8, own=0, out=.12):
    """Barrel roof, its axis along x."""
    P = [(-span / 2 * math.cos(math.pi * i / n) * 1.02, rise * math.sin(math.pi * i / n)) for i in range(n + 1)]
    ch, sg, v = k.chart(), k.group(), 0
    L = length / 2 + out
    for (a, b), (c, d) in zip(P, P[1:]):
        h = math.dist((a, b), (c, d))
        k.face([(-L, a, z + b), (L, a, z + b), (L, c, z + d), (-L, c, z + d)],
               [(0, v), (2 * L, v), (2 * L, v + h), (0, v + h)], mat, ch, tint, own, sg)
        v += h
    for q in (1, -1):
        F = [(q * length / 2, a, z + b) for a, b in P]
        k.poly(F if q < 0 else F[::-1], *wall)
        for (a, b), (c, d) in zip(P, P[1:]):
            F = [(q * L, a, z + b), (q * L, c, z + d), (q * L, c * .93, z + d * .93), (q * L, a * .93, z + b * .93)]
            k.poly(F if q < 0 else F[::-1], 'plain', (.5, .52, .52), dens=.6)


def hall(k, s, x0, x1, y0, y1, floors=(2.6,), z=0, roof='x', rise=None, front=(), right=(),
         left=(), back=(), jetty=0, over=None, end='', own_band=None, walls=None):
    """One building volume. floors: heights; front, right, left, back: a text for each floor."""
    cx, cy = (x0 + x1) / 2, (y0 + y1) / 2
    a = s.crook if z == 0 else 0
    with k.at(cx, cy, 0, k.rng.uniform(-a, a), lean=(k.rng.uniform(-a, a) * .008, k.rng.uniform(-a, a) * .004)):
        rect = (x0 - cx, x1 - cx, y0 - cy, y1 - cy)
        walls = walls or s.walls
        wall = walls[0]
        if s.plinth and z < .3:
            m, t, h = s.plinth
            k.box(rect[0] - .07, rect[1] + .07, rect[2] - .07, rect[3] + .07, 0, z + h, m, tint=t, cap=False)
        for i, h in enumerate(floors):
            wall = walls[min(i, len(walls) - 1)]
            k.box(*rect, z - (.05 if i else 0), z + h + .02, wall[0], tint=wall[1], cap=False)
            s.dress(k, rect, i, z, h)
            for name, rows in zip(SIDES, (front, right, back, left)):
                if i < len(rows) and rows[i].strip():
                    width = rect[1] - rect[0] if name in ('front', 'back') else rect[3] - rect[2]
                    with k.side(rect, name):
                        s.front(k, rows[i], width, z, h)
            z += h
            if i < len(floors) - 1:
                if s.band:
                    k.box(rect[0] - .05, rect[1] + .05, rect[2] - .05, rect[3] + .05, z - .09, z + .07, s.band[0],
                          tint=s.band[1], bevel=.03)
                rect = (rect[0] - jetty, rect[1] + jetty, rect[2] - jetty, rect[3] + jetty)
                if jetty:
                    k.box(*rect, z - .14, z, 'beam', cap=False)
        if s.cornice:
            top = z - .06 if roof not in (None, 'flat') else z + .05         # a sloping roof would show it on its tiles
            k.box(rect[0] - .09, rect[1] + .09, rect[2] - .09, rect[3] + .09, top - .20, top, s.cornice[0], tint=s.cornice[1],
                  bevel=.04)
        if own_band is not None:
            k.box(rect[0] - .05, rect[1] + .05, rect[2] - .05, rect[3] + .05, own_band, own_band + .24, 'cloth', own=1, cap=False)
        if roof:
            s.cover(k, rect, z, roof, rise, wall, over, end)
    return z


def merlons(k, a, b, z, mat='stone', w=.42, h=.55, t=.34, gap=.85, tint=LIME, own=0):
    """A row of battlements from a to b (x, y)."""
    L = math.dist(a, b)
    n = max(1, int(L / gap))
    r = math.degrees(math.atan2(b[1] - a[1], b[0] - a[0]))
    for i in range(n):
        f = (i + .5) / n
        with k.at(a[0] + (b[0] - a[0]) * f, a[1] + (b[1] - a[1]) * f, z, r):
            k.box(-w / 2, w / 2, -t / 2, t / 2, 0, h, mat, tint=tint, dens=.8, own=own)


def crown(k, x0, x1, y0, y1, z, mat='stone', tint=LIME, **how):
    """Battlements around a flat top."""
    for a, b in (((x0, y0), (x1, y0)), ((x1, y0), (x1, y1)), ((x1, y1), (x0, y1)), ((x0, y1), (x0, y0))):
        merlons(k, a, b, z, mat, tint=tint, **how)


# ---------------------------------------------------------------- the ages
class Dawn(Style):
    walls = [('mud', (1.0, .95, .88))]
    plinth = ('stone', W, .4)
    roof, roof_tint, ridge = 'thatch', (1.06, 1.0, .92), (.72, .56, .32)
    row, eave, gable_out, sag = .8, .45, .35, .10
    barge = ('beam', (1.4, 1.25, 1.1), .12)
    frame = ('beam', (1.4, 1.25, 1.1))
    window = (.5, .5, .45, 'dark')
    crook = 2.2

    def dress(s, k, rect, floor, z, h):
        x0, x1, y0, y1 = rect
        for x in (x0, x1):
            for y in (y0, y1):
                k.pole([(x, y, z), (x, y, z + h + .1)], .13, n=5, tint=(1.4, 1.25, 1.1))


class Bronze(Style):
    walls = [('mud', (1.05, 1.02, .97)), ('plaster', LIME)]
    plinth = ('ashlar', W, .4)
    parapet = ('plaster', LIME, .36, 'mud', (1.05, 1.02, .96))
    frame = ('plain', (.74, .32, .22))
    door_frame = ('beam', (1.15, 1.0, .9))
    window = (.46, .66, .42, 'dark')
    roof = 'thatch'
    crook = 1.0

    def dress(s, k, rect, floor, z, h):
        x0, x1, y0, y1 = rect
        for side, L in (('front', x1 - x0), ('right', y1 - y0), ('left', y1 - y0)):
            n = max(2, int(L / .8))
            with k.side(rect, side):
                for i in range(n):
                    x = (i + .5) * L / n - L / 2
                    k.beam((x, .03, z + h - .26), (x, -.2, z + h - .26), .15, tint=(1.15, 1.05, .95))


class Iron(Style):
    walls = [('plaster', LIME)]
    plinth = ('ashlar', W, .55)
    cornice = ('plain', (1.02, .95, .82))
    roof_tint = (1.05, .95, .88)
    barge = ('plain', (1.0, .94, .82), .14)
    frame = ('plain', (.74, .36, .24))
    door_frame = ('plain', (.95, .84, .66))
    door = ('planks', (.95, .75, .6))
    window = (.46, .70, .42, 'dark')
    parapet = ('plaster', LIME, .3, 'paving', W)
    crook = .4

    def gable_face(s, k, rect, z, rise, roof):
        if roof == 'y' and rect[1] - rect[0] > 2.4:          # a shield in the pediment
            x = (rect[0] + rect[1]) / 2
            k.poly([(x + a, rect[2] - .04, z + rise * .40 + b) for a, b in ngon(9, min(.42, rise * .26))], 'cloth', own=1)
            k.poly([(x + a, rect[2] - .06, z + rise * .40 + b) for a, b in ngon(4, min(.2, rise * .13))], 'plain', (1, .8, .36))


class Middle(Style):
    walls = [('stone', (1.1, 1.07, 1.0)), ('plaster', (1.10, 1.06, .98))]
    plinth = None
    roof_tint, ridge = (.93, .85, .80), (.58, .30, .21)
    barge = ('beam', W, .18)
    window = (.58, .72, .36, 'leaded')
    sag = .10
    crook = 1.6

    def dress(s, k, rect, floor, z, h):
        if not floor:
            return
        x0, x1, y0, y1 = rect
        for side, L in (('front', x1 - x0), ('right', y1 - y0), ('left', y1 - y0), ('back', x1 - x0)):
            if side == 'back' and not k.turns:
                continue
            with k.side(rect, side):
                n = max(2, round(L / 1.25))
                k.timber(-L / 2 + .06, L / 2 - .06, 0, z, z + h - .02, n, n > 2, w=.17, d=.06)

    def gable_face(s, k, rect, z, rise, roof):
        x0, x1, y0, y1 = rect
        for side in (('front', 'back') if roof == 'y' else ('right', 'left')):
            half = (x1 - x0 if roof == 'y' else y1 - y0) / 2
            with k.side(rect, side):
                k.beam((0, 0, z), (0, 0, z + rise - .25), .16, .06, n=N)
                k.beam((-half * .62, 0, z + rise * .36), (half * .62, 0, z + rise * .36), .15, .07, n=N)
                for q in (-1, 1):
                    k.beam((q * half * .60, 0, z + .05), (q * .12, 0, z + rise * .34), .13, .055, n=N)


class Thatched(Middle):
    """Farms and stables."""
    roof, roof_tint, ridge = 'thatch', (1.0, .95, .86), (.70, .55, .32)
    row, eave = .8, .38


class Shingled(Middle):
    """Barns and workshops."""
    roof, roof_tint, ridge = 'shingle', (1.05, 1.0, .95), (.46, .40, .33)


class Gunpowder(Style):
    T = (1.08, 1.03, .92)
    walls = [('brick', (1.05, 1, .96))]
    plinth = ('ashlar', W, .5)
    band = cornice = ('plain', T)
    roof_tint = (.92, .88, .86)
    frame = ('plain', T)
    barge = ('plain', T, 0)
    gable_out = -.05                        # the stepped gable stands before the roof
    window = (.58, .84, .34, 'leaded')
    parapet = ('brick', W, .4, 'paving', W)
    crook = .4

    def gable_face(s, k, rect, z, rise, roof):
        """Stepped gables with stone caps."""
        x0, x1, y0, y1 = rect
        for side in (('front', 'back') if roof == 'y' else ('right', 'left')):
            half = (x1 - x0 if roof == 'y' else y1 - y0) / 2
            n = 3 if half < 1.9 else 4
            with k.side(rect, side):
                for i in range(n):
                    w = (half + .12) * (1 - i / n)
                    a, b = z - .05 + i * (rise + .35) / n, z - .05 + (i + 1) * (rise + .35) / n
                    k.box(-w, w, -.12, .18, a, b + .02, 'brick', top='plain', ttint=s.T, tint=s.walls[0][1])
                    k.box(-w - .05, w + .05, -.17, .23, b - .05, b + .06, 'plain', tint=s.T)
                k.lathe([(.12, z + rise + .33), (.17, z + rise + .5), (0, z + rise + .72)], 6, 'plain', 0, .02, tint=s.T)


class Slated(Gunpowder):
    """Town halls and quarters: the dearer roof."""
    roof, roof_tint, ridge = 'slate', W, GREY


class Industrial(Style):
    T = (1.06, 1.0, .88)
    walls = [('brick', (.94, .90, .88))]
    plinth = ('ashlar', (.9, .9, .9), .45)
    band = cornice = ('plain', T)
    roof, ridge = 'slate', GREY
    frame = ('plain', T)
    barge = ('plain', T, .13)
    eave, gable_out, sag = .18, .10, .02
    window = (.56, .9, .32, 'glass')
    parapet = ('brick', W, .4, 'plain', (.52, .53, .54))


class WorldWar(Style):
    """Sand-coloured brick and render below painted roofs."""
    T = (.98, .94, .84)
    walls = [('brick', (1.22, 1.52, 1.42)), ('plaster', (1.0, .97, .86))]
    plinth = ('concrete', W, .4)
    cornice = ('plain', T)
    roof, roof_tint, ridge = 'camo', W, (.46, .44, .32)
    frame = ('plain', T)
    barge = ('plain', T, .13)
    eave, sag = .25, .02
    window = (.62, .8, .36, 'glass')
    parapet = ('concrete', W, .32, 'gravel', (.96, .95, .88))


class Modern(Style):
    """Tiles below, render above; rain pipes, air plant and plants on the flat roofs."""
    walls = [('cladding', W), ('render', W)]
    plinth = ('concrete', (.8, .82, .85), .15)
    roof, roof_tint, ridge = 'sheeting', (.50, .54, .60), (.5, .52, .55)
    frame = ('plain', (.40, .42, .45))
    barge = ('plain', (.95, .95, .95), .12)
    eave, sag = .2, 0
    window = (.95, .85, .34, 'curtain')
    parapet = ('render', W, .2, 'gravel', W)
    PIPE = (.50, .52, .54)

    def dress(s, k, rect, floor, z, h):
        x0, x1, y0, y1 = rect
        with k.side(rect, 'front'):
            for x in ((x0 - x1) / 2 + .1, (x1 - x0) / 2 - .1):
                k.beam((x, 0, z), (x, 0, z + h), .08, .07, 'plain', s.PIPE, n=N)
        for side in ('right', 'left') if floor else ():
            if y1 - y0 > 2:
                with k.side(rect, side):                             # air plant on a bracket
                    k.box(-.24, .24, -.18, 0, z + .22, z + .56, 'plain', tint=(.92, .92, .90))
                    k.poly([(.13 * math.cos(i * math.pi / 3), -.19, z + .39 + .13 * math.sin(i * math.pi / 3)) for i in range(6)], 'dark')

    def cover(s, k, rect, z, roof, rise, wall, over=None, end=''):
        super().cover(k, rect, z, roof, rise, wall, over, end)
        x0, x1, y0, y1 = rect
        if roof == 'flat' and x1 - x0 > 1.8 and y1 - y0 > 1.8:
            a, b, c = x0 + .3, x1 - .3, y1 - .42
            k.pole([(a, y0 + .5, z + .16), (a, c, z + .16), (b, c, z + .16), (b, c, z - .1)], .055, n=4, mat='steel', tint=(1.5, 1.5, 1.5))
            k.box(a + .3, (a + b) / 2 + .2, y0 + .35, (y0 + y1) / 2, z + .02, z + .12, 'plain', top='sedum', tint=s.PIPE)


class Future(Style):
    walls = [('panel', W)]
    plinth = ('steel', (1.15, 1.2, 1.3), .22)
    roof, roof_tint = 'panel', (.86, .91, .96)
    frame = ('steel', (1.2, 1.25, 1.35))
    window = (.8, .5, .40, 'glow')
    parapet = ('panel', (.95, .98, 1), .2, 'steel', (1.2, 1.25, 1.3))


DAWN, BRONZE, IRON, MIDDLE, GUNPOWDER = Dawn(), Bronze(), Iron(), Middle(), Gunpowder()
THATCHED, SHINGLED, SLATED = Thatched(), Shingled(), Slated()
INDUSTRIAL, WORLDWAR, MODERN, FUTURE = Industrial(), WorldWar(), Modern(), Future()
