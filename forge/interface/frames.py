"""The interface's surfaces: slate in a rim of worn brass. Writes every piece of hud/ with its hud.json, and lobby/.

usage: frames.py OUT_FOLDER [piece ...]
"""
import json
import os
import sys

from paint import *

DENSITY = 2  # pixels of a unit in the files
BRASS = Material('150d07 38270f 6e5022 a8823e d4af63 efd597 fff4d2', 0.018, 0.6, 'slate')
DULL = Material('120d09 29211a 463a26 6b5834 8f774a b39b66 cdb98a', 0.015, 0.2, 'slate')
GOLDEN = Material('2a1505 5f3a10 9a6a22 cf9a3c efc76a ffe9a8 fffbe8', 0.012, 0.5, 'slate')
FAINT = Material('0b0a08 1a1712 2a261d 3a3529 4b4535 5d5643', 0.01, 0, 'slate')
SLATE = Material('060807 0c110f 121816 171f1c 1e2824 29352f 3b4942', 0.028, kind='slate')
SMOOTH = Material('060807 0c110f 121816 171f1c 1e2824 29352f 3b4942', 0.003, kind='slate')  # where a picture is stretched
RAISED = Material('0a0e0c 141b18 1c2521 26312c 33403a 45544c 5e7066', 0.018, kind='slate')
WARM = Material('0f0703 1f1008 381c0c 5a3012 87501d b98038 e8b968', 0.01, kind='slate')


def rim(x, y, w, h, r, width):
    return box(x, y, w, h, r) - box(x + width, y + width, w - 2 * width, h - 2 * width, max(r - width * 0.6, 0))


def stud(x, y, r):
    return area(f'{x},{y - r} {x + r},{y} {x},{y + r} {x - r},{y}')


def corners(w, h, shape):
    """One corner's shape in all four."""
    out = None
    for fx in (0, 1):
        for fy in (0, 1):

            def turned(c, fx=fx, fy=fy):
                c.translate(w * fx, h * fy)
                c.scale(-1 if fx else 1, -1 if fy else 1)

            one = Shape(steps=[(op, (turned, what)) for op, what in shape.steps])
            out = one if out is None else out + one
    return out


def edge_shade(p, body, depth, strength):
    """Something sunk: dark along its edge, darkest above, where its rim throws shadow."""
    cover = p.mask(body)
    d = p.inside(cover)
    above = ndimage.shift(p.soft(1 - cover, depth * 0.35), (depth * 0.3 * p.u, depth * 0.15 * p.u), order=1, mode='nearest')
    p.rgb *= (1 - strength * np.clip(np.exp(-d / (depth * 0.4)) * 0.6 + above * 0.9, 0, 1) * cover)[..., None]


def brass_rim(p, w, h, width, clasp, shadows):
    """With clasps that long and studs at its corners; the shadows of the three."""
    p.add(rim(0.7, 0.7, w - 1.4, h - 1.4, 1.9, width), BRASS, 'round', width * 0.55, contour=0.3, shadow=shadows[0])
    if clasp:
        a, b = width + 1.7, width + 3.0
        p.add(
            corners(w, h, area(f'0.6,0.6 {clasp + 1.6},0.6 {clasp},{a} {b},{a} {a},{b} {a},{clasp} 0.6,{clasp + 1.6}')),
            BRASS,
            'round',
            0.6,
            0.04,
            contour=0.35,
            shadow=shadows[1],
        )
        q = width * 0.5 + 1.75
        p.add(corners(w, h, stud(q, q, 1.9)), GOLDEN, 'ridge', 2, 0.06, contour=0.35, shadow=shadows[2])


def panel(w, h, middle, width, clasp=0, line=True, alpha=1.0, ground=None):
    p = Picture(w, h, 8, middle)
    p.over(hexc('070605'), p.mask(box(0, 0, w, h, 2.4)))
    i = 0.7 + width
    body = box(i, i, w - 2 * i, h - 2 * i, 1.2)
    p.add(body, ground or SLATE, 'round', 0.3, contour=0, shadow=0)
    edge_shade(p, body, 9, 0.6)
    if line:
        j = i + 1.9
        p.add(rim(j, j, w - 2 * j, h - 2 * j, 0.8, 0.55), DULL, 'round', 0.25, -0.1, contour=0, shadow=0.4)
    brass_rim(p, w, h, width, clasp, (0.7, 0.6, 0.5))
    p.a *= alpha
    p.rgb *= alpha
    return p


def slot(ground, metal, glow='', size=52, tone=0.0, sunk=0.7, rim_width=1.25):
    """A niche: whatever lies in it is lit, its edge is dark."""
    p = Picture(size, size, 8, (size, size))
    p.over(hexc('070605'), p.mask(box(0, 0, size, size, 3.2)))
    body = box(1.6, 1.6, size - 3.2, size - 3.2, 2.2)
    p.add(body, ground, 'round', 0.3, tone, contour=0, shadow=0)
    y, x = np.mgrid[0 : p.size[0], 0 : p.size[1]] / p.size[0]
    middle = np.exp(-(((x - 0.5) / 0.34) ** 2 + ((y - 0.46) / 0.36) ** 2))
    p.rgb *= (0.72 + 0.75 * middle)[..., None]
    if glow:
        p.rgb += hexc(glow) * (middle * 0.55 * p.mask(body))[..., None]
    edge_shade(p, body, 5, sunk)
    p.add(rim(0.6, 0.6, size - 1.2, size - 1.2, 2.9, rim_width), metal, 'round', 0.6, contour=0.25, shadow=0.6)
    return p


def plate(ground, metal, tone=0.0, sunk=0.0, w=64, h=36, glow='', width=1.1):
    """A button: raised it is light above, pressed it is dark above. Smooth, because it is stretched."""
    p = Picture(w, h, 8, (w, h))
    p.over(hexc('070605'), p.mask(box(0, 0, w, h, 2.8)))
    body = box(1.5, 1.5, w - 3, h - 3, 1.8)
    cover = p.mask(body)
    rows = np.linspace(0, 1, p.size[0])[:, None] + np.zeros(p.size)
    light = 0.50 + tone + (0.10 - 0.26 * smooth(rows, 0.05, 0.95) if not sunk else -0.08 + 0.10 * rows)
    p.over(ground.colour(light), cover)
    if glow:  # warmth from below, as from a fire
        p.rgb += hexc(glow) * (smooth(rows, 0.35, 1.0) ** 1.6 * 0.30 * cover)[..., None]
    if sunk:
        edge_shade(p, body, 6, sunk)
    else:  # a rubbed edge above, a shade below
        p.rgb *= (1 + cover * (0.55 * np.exp(-(((rows * h - 2.6) / 0.5) ** 2)) - 0.35 * np.exp(-(((h - rows * h - 2.4) / 0.8) ** 2))))[
            ..., None
        ]
    p.add(rim(0.6, 0.6, w - 1.2, h - 1.2, 2.5, width), metal, 'round', 0.55, contour=0.2, shadow=0.45)
    return p


def ring_frame(w, h, middle, width, clasp, inner=True):
    """Laid over a picture: only the rim and the shade that it throws."""
    p = Picture(w, h, 8, middle)
    i = 0.7 + width
    hole = box(i, i, w - 2 * i, h - 2 * i, 1.2)
    edge = p.mask(box(0, 0, w, h, 2.4)) * (1 - p.mask(hole))
    p.over(hexc('070605'), edge)
    shade = np.exp(-p.inside(p.mask(hole)) / 1.6) * 0.75 * p.mask(hole)
    p.over(hexc('050606'), shade * (1 - edge))
    brass_rim(p, w, h, width, clasp, (0, 0.3, 0.4))
    return p


def medallion(ground, metal, tone=0.0, glow=''):
    p = Picture(48, 48, 8, (48, 48))
    p.over(hexc('070605'), p.mask(disc(24, 24, 23.8)))
    body = disc(24, 24, 19.6)
    p.add(body, ground, 'round', 1.2, tone, contour=0, shadow=0)
    if glow:
        y, x = np.mgrid[0 : p.size[0], 0 : p.size[1]] / p.size[0] - 0.5
        p.rgb += hexc(glow) * (np.exp(-(x * x + y * y) / 0.05) * 0.5 * p.mask(body))[..., None]
    edge_shade(p, body, 6, 0.6)
    p.add(disc(24, 24, 23.2) - disc(24, 24, 19.4), metal, 'round', 1.9, contour=0.3, shadow=0.7)
    p.add(ring(24, 24, 18.0, 0.5), DULL, 'round', 0.3, contour=0, shadow=0.3)
    for x, y in ((24, 2.6), (24, 45.4), (2.6, 24), (45.4, 24)):
        p.add(stud(x, y, 2.1), GOLDEN if metal is BRASS else metal, 'ridge', 2, 0.05, contour=0.35, shadow=0.4)
    return p


def trim(w=64, h=48):
    """The gilded ring around a plaque: a fine line, and at its corners a bracket with the diamond."""
    p = Picture(w, h, 12, (w, h))
    p.add(rim(1.6, 1.6, w - 3.2, h - 3.2, 1.2, 0.8), BRASS, 'round', 0.4, contour=0.35, shadow=0)
    p.add(corners(w, h, area('1,1 11.5,1 10,3.3 5,3.3 3.3,5 3.3,10 1,11.5')), BRASS, 'round', 0.6, 0.05, contour=0.35, shadow=0)
    p.add(corners(w, h, stud(3.9, 3.9, 2.3)), GOLDEN, 'ridge', 2, 0.08, contour=0.4, shadow=0.4)
    return p


PIECES = {  # name: picture, cut, room inside, tiled
    'panel': (lambda: panel(192, 192, (128, 128), 2.3, 12), 32, 12, True),
    'panel_small': (lambda: panel(128, 128, (96, 96), 1.5), 16, 8, True),
    'panel_tiny': (lambda: panel(72, 72, (48, 48), 0.8, line=False, alpha=0.9), 12, 6, True),
    'slot': (lambda: slot(RAISED, DULL, tone=0.03), 10, 4, False),
    'slot_hover': (lambda: slot(WARM, GOLDEN, '', tone=0.0), 10, 4, False),
    'slot_empty': (lambda: slot(SLATE, FAINT, tone=-0.04, sunk=0.85), 10, 6, False),
    'button_normal': (lambda: plate(RAISED, DULL), 10, 6, False),
    'button_hover': (lambda: plate(RAISED, GOLDEN, 0.07, glow='a8823e'), 10, 6, False),
    'button_pressed': (lambda: plate(SLATE, BRASS, -0.02, 0.8, glow='6a4c20'), 10, 6, False),
    'button_disabled': (lambda: plate(SLATE, FAINT, 0.02), 10, 6, False),
    'button_primary': (lambda: plate(WARM, BRASS, -0.02, glow='c08c48', width=1.5), 10, 6, False),
    'button_primary_hover': (lambda: plate(WARM, GOLDEN, 0.08, glow='e2b571', width=1.5), 10, 6, False),
    'frame': (lambda: ring_frame(128, 128, (64, 64), 2.3, 12), 32, 0, True),
    'frame_small': (lambda: ring_frame(76, 92, (52, 68), 1.5, 0), 12, 0, False),
    'medallion': (lambda: medallion(RAISED, BRASS), 0, 0, False),
    'medallion_hover': (lambda: medallion(RAISED, GOLDEN, 0.08, 'a8823e'), 0, 0, False),
    'medallion_disabled': (lambda: medallion(SLATE, DULL, -0.03), 0, 0, False),
    'trim': (trim, 16, 0, False),
}


def banner(w=128, h=40):
    """Behind a card's title: a strip of brass that ends in points."""
    p = Picture(w, h, 8, (w, h))
    long = area(f'1,{h / 2} 12,5 {w - 12},5 {w - 1},{h / 2} {w - 12},{h - 5} 12,{h - 5}')
    p.over(hexc('070605'), p.mask(area(f'0,{h / 2} 11.4,4 {w - 11.4},4 {w},{h / 2} {w - 11.4},{h - 4} 11.4,{h - 4}')))
    p.add(long, BRASS, 'round', 0.8, contour=0.2, shadow=0)
    inner = area(f'4,{h / 2} 13.6,7.2 {w - 13.6},7.2 {w - 4},{h / 2} {w - 13.6},{h - 7.2} 13.6,{h - 7.2}')
    p.add(inner, WARM, 'round', 0.4, -0.08, contour=0.3, shadow=0)
    edge_shade(p, inner, 9, 0.7)
    for x in (22, w - 22):
        p.add(stud(x, h / 2, 4.2), GOLDEN, 'ridge', 3, 0.03, contour=0.5, shadow=0.5)
        p.add(stud(x, h / 2 - 7.4, 1.5) + stud(x, h / 2 + 7.4, 1.5), BRASS, 'ridge', 2, contour=0.3, shadow=0.3)
    return p


def band(w=64, h=30):
    """Behind a row: light in the middle, gone at the ends."""
    p = Picture(w, h, 8, (w, h))
    x = np.linspace(0, 1, p.size[1])[None, :]
    y = np.linspace(-1, 1, p.size[0])[:, None]
    a = smooth(np.minimum(x, 1 - x), 0.0, 0.22) * (0.42 + 0.10 * y) + 0 * y
    p.over(hexc('3a463f'), a)
    line = smooth(np.minimum(x, 1 - x), 0.05, 0.35) * (np.abs(y) > 1 - 1.6 / h)
    p.over(hexc('a8823e'), line * 0.45)
    return p


def chevron(w, h):
    p = Picture(w, h, 16, (w, h))
    p.add(line(f'{w * .17},{h * .25} {w / 2},{h * .72} {w * .83},{h * .25}', w * 0.17), GOLDEN, 'round', 0.6, 0.05, contour=0.5, shadow=0)
    return p


LOBBY = {  # the cuts are the game's own: frame 18, banner 44, plaque and list 10 and 9, primary 13 and 12, row 16 and 6
    'frame': lambda: panel(100, 100, (64, 64), 2.6, 14, ground=SMOOTH),
    'banner': banner,
    'row': band,
    'plaque': lambda: plate(RAISED, DULL),
    'plaque_hover': lambda: plate(RAISED, GOLDEN, 0.07, glow='a8823e'),
    'plaque_pressed': lambda: plate(SLATE, BRASS, -0.02, 0.8, glow='6a4c20'),
    'plaque_disabled': lambda: plate(SLATE, FAINT, 0.02),
    'list': lambda: plate(SLATE, DULL, 0.02, 0.5),
    'list_hover': lambda: plate(SLATE, BRASS, 0.06, 0.4, glow='6a4c20'),
    'primary': lambda: plate(WARM, BRASS, -0.02, glow='c08c48', width=1.7),
    'primary_hover': lambda: plate(WARM, GOLDEN, 0.08, glow='e2b571', width=1.7),
    'primary_pressed': lambda: plate(WARM, BRASS, -0.10, 0.7, width=1.7),
    'chevron': lambda: chevron(16, 12),
    'chevron_small': lambda: chevron(10, 8),
    'dot': lambda: Picture(12, 12, 16).add(stud(6, 6, 4.4), GOLDEN, 'ridge', 3, 0.05, contour=0.6),
}

if __name__ == '__main__':
    out, *wanted = sys.argv[1:]
    rows = {}
    for folder, pieces in (('hud', PIECES), ('lobby', LOBBY)):
        for name, make in pieces.items():
            k = 3 if name == 'trim' else DENSITY
            if folder == 'hud':
                make, cut, room, tiled = make
                rows[name] = dict(
                    file=name + '.webp',
                    margin=[cut * k] * 4,
                    content=[room] * 4,
                    **({'tile': True} if tiled else {}),
                    **({'density': k} if name != 'trim' else {}),
                )
            if not wanted or name in wanted:
                p = make()
                ship(p.done(p.size[1] // p.u * k, 0, 0.25), f'{out}/{folder}/{name}', lossless=True)
    rows['idle_citizen'] = dict(file='idle_citizen.webp')
    with open(out + '/hud/hud.json', 'w') as f:
        json.dump(dict(pieces=rows), f, indent=1)
