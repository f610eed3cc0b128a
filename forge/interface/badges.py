"""Age emblems, outcome emblems, attribute icons, markers, cursors and the idle citizen, into their folders.

usage: badges.py OUT_FOLDER [name ...]
"""
import os
import sys
from multiprocessing import Pool

from things import *
from symbols import REARM, crossed, slanted


def ngon(n, r, inner=None, turn=-90):
    return star(16, 16, r, inner or r * math.cos(math.pi / n), n, turn)


def enamel(colour):
    """A ramp from one colour."""
    return Material(
        ' '.join(''.join(f'{int(np.clip(c, 0, 1) * 255):02x}' for c in hexc(colour) * k) for k in (0.18, 0.36, 0.6, 0.86, 1.15, 1.5)), 0.03
    )


def coin(outline, metal, field, figure, size=0.62, y=0.0):
    """Struck from the stuff of its age: the outline alone already tells which."""
    rim = [row(outline, metal, bevel=2.0), row(outline.moved(size=0.81), metal, bevel=0.5, tone=-0.2, contour=0.25, shadow=0)]
    inner = row(outline.moved(size=0.76), enamel(field), bevel=0.6, contour=0.3, shadow=0, tone=-0.06)
    return move(rim + [inner] + move(figure, size=size, y=y), size=0.95)


PEBBLE = area('M15 1.2 C23 0.6 30.4 6.6 30.8 15 C31.2 24 25 30.8 16.4 30.8 C8 30.8 1.4 25.6 1.2 16.6 C1 8 7 1.8 15 1.2Z')
CHIPPED = area('13,1 21,1.6 27.6,6 31,13 30,21.4 25.4,28 17.6,31 9.4,29.4 3,24 1,15.6 4,7')
CROWN = [
    row(area('M4 26.4 L2.4 9.6 L9.6 16 L16 5.4 L22.4 16 L29.6 9.6 L28 26.4Z'), 'gold', bevel=2),
    row(disc(2.8, 8.6, 2.2) + disc(29.2, 8.6, 2.2) + disc(16, 4.6, 2.5), 'gold', 'dome'),
    row(diamond(16, 20.4, 2.9, 3.6), 'cloth', 'ridge', bevel=2, contour=0.35),
    row(diamond(8.4, 21, 2.1, 2.6) + diamond(23.6, 21, 2.1, 2.6), 'glass', 'ridge', bevel=2, contour=0.35),
]
PRINT = tint(HAND, Material('5c2a12 8a4520 b8672f d98e4c f0b87a fbe0b4', 0.03))
FLINT = [
    AXE[0],
    row(area('M13.4 4.4 L20 3.4 L26.6 5.4 L28.4 9 L25.4 13.4 L19.4 14.4 L13 12.4Z'), 'stone', 'ridge', bevel=3.4, tone=0.08),
    *AXE[2:],
]
ATOM = [row((disc(16, 16, 14.6, 5.6) - disc(16, 16, 12.4, 3.6)).moved(turn=t), 'steel', bevel=0.8, tone=0.06) for t in (0, 60, 120)] + [
    row(disc(16, 16, 3.7), 'cloth', 'dome')
]
CRYSTAL = [
    row((disc(16, 17, 15, 5.4) - disc(16, 17, 12.8, 3.5)).moved(turn=-18), 'steel', bevel=0.8),
    row(area('16,1 23.4,12 16,31 8.6,12'), 'glass', 'ridge', bevel=5, carve=[(line('9,12 23,12', 0.6), 0.6)]),
]
GEAR = [row(gear(16, 16, 15.4, 8, 3.8, 5), 'iron', bevel=1.6, tone=0.12), row(ring(16, 16, 6.2, 1.4), 'bronze', bevel=0.6, contour=0.3)]

AGES = {
    'prehistoric': coin(PEBBLE, 'bone', '6e5a48', PRINT, 0.6),
    'stone': coin(CHIPPED, 'stone', '8a7a62', slanted(FLINT, 40), 0.62),
    'bronze': coin(disc(16, 16, 15), 'bronze', '5d4a26', HELMET, 0.6, 0.3),
    'iron': coin(ngon(8, 15.8, turn=-67.5), 'iron', '4d5a62', LAUREL + move(SWORD, size=0.9, y=-1.4), 0.74),
    'middle': coin(area(KITE).moved(size=1.04), 'steel', '6d7f5a', CROWN, 0.5, -2.2),
    'gunpowder': coin(
        star(16, 16, 16, 12.6, 8),
        'gold',
        '8b5e4a',
        crossed(
            [
                row(line('16,3 16,20', 2.2), 'steel', bevel=0.9),
                row(area('M14.2 13 L17.8 13 L18.4 22 L21 31 L13 31 L13.8 22Z'), 'wood', bevel=1.4, turn=90),
            ],
            [
                row(line('16,3 16,20', 2.2), 'steel', bevel=0.9),
                row(area('M14.2 13 L17.8 13 L18.4 22 L21 31 L13 31 L13.8 22Z').moved(flip=True), 'wood', bevel=1.4, turn=90),
            ],
        ),
        0.62,
    ),
    'industrial': coin(gear(16, 16, 15.8, 12, 2.4, 0.01), 'iron', '5f6f86', GEAR, 0.56),
    'worldwar': coin(ngon(6, 16, turn=-90), 'iron', '6f6a52', PLANE, 0.58, 0),
    'modern': coin(box(1.6, 1.6, 28.8, 28.8, 8), 'steel', '5d6b74', ATOM, 0.66),
    'future': coin(area('16,0.4 19,2 30,13 31.6,16 30,19 19,30 16,31.6 13,30 2,19 0.4,16 2,13 13,2'), 'glass', '2d6f74', CRYSTAL, 0.62),
}
BROKEN = [
    row(area(KITE) - area('17.6,0 13.6,9 18.4,14 12.6,20 16.6,32 20,32 16.4,20.6 22,14.4 17.4,9.4 21,0'), 'steel', bevel=1.8),
    row(
        area(KITE).moved(size=0.76, y=-0.3) - area('17.6,0 13.6,9 18.4,14 12.6,20 16.6,32 20,32 16.4,20.6 22,14.4 17.4,9.4 21,0'),
        'cloth',
        bevel=1.6,
        shadow=0,
        tone=-0.1,
    ),
]
OUTCOMES = {'victory': LAUREL + [row(star(16, 15.4, 9.4, 4.3, 5), 'gold', 'ridge', bevel=4)], 'defeat': BROKEN, 'resigned': flag('linen')}
ATTRIBUTES = {
    'attack': slanted(SWORD, 45, 1.1),
    'hit_points': HEART,
    'armour': SHIELD,
    'speed': BOOT,
    'range': move(BOW, turn=0, x=2) + move(ARROW, turn=90, size=0.96, x=0.5),
}
CASTLE = area('3,30 3,4 8,4 8,8.6 12,8.6 12,4 20,4 20,8.6 24,8.6 24,4 29,4 29,30 20,30 20,22 12,22 12,30')
HOOD = [
    row(area('M3.6 31 C4 22 9 18.6 16 18.6 C23 18.6 28 22 28.4 31Z'), 'straw', bevel=4, tone=-0.1),
    row(disc(16, 12, 6.4, 7.4), 'skin', 'dome'),
    row(
        area('M1.6 11 C6 8.6 9 8.8 10 7 C11.6 2.6 20.4 2.6 22 7 C23 8.8 26 8.6 30.4 11 C26 13.6 6 13.6 1.6 11Z'),
        'straw',
        bevel=2,
        carve=[(line('M10 8.6 C13 10 19 10 22 8.6', 0.9), 0.7)],
    ),
]


def pointing(thing, x, y, turn=-45, size=0.9):
    """Leans to the upper left with its tip on the hot spot (pixels of 48)."""
    thing = move(thing, turn=turn, size=size)
    p = Picture()
    cover = np.maximum.reduce([p.mask(shape) for shape, *_ in thing]) > 0.5
    rows, columns = np.nonzero(cover)
    i = np.argmin(rows + columns)
    return move(thing, x=(x + 0.7) / 1.5 - columns[i] / p.u, y=(y + 0.7) / 1.5 - rows[i] / p.u)


POINTER = [
    row(line('15.2,15.2 22.6,22.6', 4), 'wood', bevel=1.6, turn=45),
    row(area('M2.7 2.7 L25 11.4 L15.6 15.6 L11.4 25Z'), 'gold', 'ridge', bevel=4),
]
CURSORS = {
    'pointer': pointing(POINTER, 4, 4, 0, 0.96),
    'attack': pointing(SWORD, 5, 5, size=1.0),
    'gather': pointing(PICK, 6, 6, 34, 0.94),
    'build': pointing(HAMMER, 7, 7, -14, 0.92),
    'repair': move(WRENCH, turn=-45, size=0.96, x=0.8, y=0.8),
    'garrison': move(HOUSE, size=0.9, y=-1) + straight_arrow(16, 23.6, 0, 0.56),
}


def small(mask_shape, size):
    """A white silhouette that the game tints."""
    p = Picture()
    cover = p.mask(mask_shape)
    p.over(hexc('000000'), smooth(2.6 - ndimage.distance_transform_edt(cover < 0.5) / p.u, 0, 0.4))
    p.over(hexc('ffffff'), cover)
    return p.done(256, 0, 0).resize((size, size), Image.LANCZOS)


JOBS = {
    **{f'age-emblems/{k}': lambda t=t: paint(t, width=256) for k, t in AGES.items()},
    **{f'emblems/{k}': lambda t=t: paint(t, width=256) for k, t in OUTCOMES.items()},
    **{f'improvement-icons/{k}': lambda t=t: paint(t, width=64, contour=1.1) for k, t in ATTRIBUTES.items()},
    **{f'cursors/{k}': lambda t=t: paint(t, width=256, contour=1.0).resize((48, 48), Image.LANCZOS) for k, t in CURSORS.items()},
    'hud/idle_citizen': lambda: paint(HOOD, width=128),
    'markers/fortress': lambda: small(CASTLE, 14),
    'markers/rearm': lambda: paint(REARM, width=64, contour=1.4),
    'improvement-markers/improvement-pip': lambda: paint([row(diamond(16, 16, 12, 14), 'gold', 'ridge', bevel=8)], width=64, contour=1.6),
    'improvement-markers/rearm-marker': lambda: paint(straight_arrow(16, 16.5, 0, 1.05, 'leaf'), width=64, contour=1.6),
}


def make(job):
    out, name = job
    ship(JOBS[name](), f'{out}/{name}', name.startswith(('cursors', 'markers', 'improvement-markers')))


if __name__ == '__main__':
    out, *wanted = sys.argv[1:]
    with Pool(3) as pool:
        pool.map(make, [(out, name) for name in JOBS if not wanted or any(w in name for w in wanted)], 2)
