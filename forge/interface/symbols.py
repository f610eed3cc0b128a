"""All symbols of the interface, each a few things from things.py.

usage: symbols.py OUT_FOLDER [name ...]       python3 symbols.py command-icons attack bell
"""
import os
import sys
from multiprocessing import Pool

from things import *


def crossed(a, b, spread=45, size=0.98, y=0):
    return move(a, turn=-spread, size=size, y=y) + move(b, turn=spread, size=size, y=y)


def slanted(thing, turn=45, size=1.06, x=0, y=0):
    return move(thing, x, y, turn, size)


def pips(count):
    """A level: so many small diamonds at the foot on the left."""
    return [row(diamond(3.6 + 5.2 * i, 28.2, 2.6, 3.0), 'gold', 'ridge', bevel=2, contour=0.9) for i in range(count)]


def men(places, size=1.0):
    """Pieces on a board."""
    return [
        r
        for x, y in places
        for r in (
            row(area(f'M{x - 3.9} {y + 5.6} C{x - 3.6} {y} {x + 3.6} {y} {x + 3.9} {y + 5.6}Z'), 'cloth', bevel=1.4, tone=0.05),
            row(disc(x, y - 1.4, 3.0), 'linen', 'dome'),
        )
    ]


def battlement(material, y=8, blocks='stone'):
    return [row(box(2.5 + 7.2 * i, y - 4.4, 5.4, 6, 0.4), material, bevel=0.9) for i in range(4)] + bricks(blocks, 3, 2, y, 28, 20)


STRIKE = [row(line('4.5,27.5 27.5,4.5', 3.6), 'fire', bevel=1.3, tone=-0.1, contour=0.8)]
NO = [row(ring(16, 16, 13, 3.2) + line('7,7 25,25', 3.2), 'fire', bevel=1.2, tone=-0.1, contour=0.8)]
CROSS = [row(line('6.4,6.4 25.6,25.6', 6.6) + line('25.6,6.4 6.4,25.6', 6.6), 'fire', bevel=2.3, tone=-0.1)]
TEMPLE = [
    row(box(3, 26.4, 26, 4, 0.4), 'marble', bevel=0.9),
    *(row(box(x, 14.6, 3.6, 12.2, 0.4), 'marble', bevel=1.0) for x in (5, 11.1, 17.3, 23.4)),
    row(box(3, 12.4, 26, 3, 0.3), 'marble', bevel=0.8),
    row(area('16,3.6 30,13 2,13'), 'clay', bevel=1.4),
    row(area('16,7 23,11.4 9,11.4'), 'marble', bevel=0.7, contour=0.3, shadow=0.2),
]
BULLSEYE = [
    row(disc(16, 16, 13.4), 'linen', bevel=1.2),
    row(disc(16, 16, 9.8), 'cloth', bevel=0.5, shadow=0, contour=0.25),
    row(disc(16, 16, 6.2), 'linen', bevel=0.5, shadow=0, contour=0.25),
    row(disc(16, 16, 2.9), 'gold', 'dome', shadow=0, contour=0.3),
]
GATE = [
    row(box(2, 9, 28, 21.5, 0.5), 'stone', bevel=1.2),
    *(row(box(x, 3.6, 5.6, 7, 0.4), 'stone', bevel=0.9, tone=0.05) for x in (2, 9.5, 17, 24.4)),
    row(area('M8.6 30.5 L8.6 20 C8.6 11 23.4 11 23.4 20 L23.4 30.5Z'), 'ink', bevel=0.6, shadow=0),
    row(
        area('M10 30.5 L10 20.4 C10 13 22 13 22 20.4 L22 30.5Z'),
        'wood',
        bevel=1,
        turn=90,
        contour=0,
        shadow=0,
        carve=[(line('16,14 16,30', 0.8), 0.9)],
    ),
]
FORTRESS = (
    move(tower(), -9.5, 3, size=0.78)
    + move(tower(), 9.5, 3, size=0.78)
    + [row(box(8, 15, 16, 15.4, 0.3), 'stone', bevel=1)]
    + [row(box(8 + 5.6 * i, 12.4, 4.4, 4, 0.3), 'stone', bevel=0.8, tone=0.05) for i in range(3)]
    + [row(area('M12 30.4 L12 24 C12 19 20 19 20 24 L20 30.4Z'), 'ink', bevel=0.5, contour=0.3, shadow=0)]
)
WORKS = [
    row(box(3, 15, 26, 14.6, 0.3), 'clay', bevel=0.9, tone=-0.1),
    row(area('3,15 3,7.5 11.6,15 11.6,7.5 20.3,15 20.3,7.5 29,15'), 'iron', bevel=0.8, tone=0.1),
    row(box(23, 1.6, 4.6, 9, 0.4), 'clay', bevel=1),
]
MARKET = (
    [
        row(line('5.5,12 5.5,30', 2) + line('26.5,12 26.5,30', 2), 'wood', bevel=0.8, turn=90),
        row(box(4.5, 21.4, 23, 7.8, 0.5), 'wood', bevel=1),
    ]
    + [row(disc(x, 20.4, 2.5), m, 'dome') for x, m in ((9, 'fire'), (13.7, 'leaf'), (18.4, 'fire'), (23, 'straw'))]
    + [
        row(
            area(
                f'M{2 + 5.6 * i} 12.6 L{5 + 4.4 * i} 3 L{9.4 + 4.4 * i} 3 L{7.6 + 5.6 * i} 12.6 C{7.4 + 5.6 * i} 16 {2.2 + 5.6 * i} 16 {2 + 5.6 * i} 12.6Z'
            ),
            ('cloth', 'linen')[i % 2],
            bevel=1,
            contour=0.35,
        )
        for i in range(5)
    ]
)
CANNON = [
    row(area('M3 10.4 L22 5 C25 4.4 27 6 27.6 8.6 C28.4 11.4 27.4 13.6 24.6 14.6 L6.4 20.4Z').moved(turn=0), 'iron', bevel=3, tone=0.06),
    row(line('4.4,9 7.6,20.6', 3), 'iron', bevel=1.1, tone=0.1),
] + wheel(19.5, 21.5, 8)
BEAM = [
    row(box(2, 6, 28, 5.4, 0.4), 'iron', bevel=0.9),
    row(box(2, 21, 28, 5.4, 0.4), 'iron', bevel=0.9, tone=0.05),
    row(box(4.6, 11.4, 22.8, 9.6), 'iron', bevel=0.6, tone=-0.12, shadow=0),
    *(row(disc(x, y, 1.1), 'steel', 'dome', contour=0.25) for x in (6, 12.7, 19.3, 26) for y in (8.7, 23.7)),
]
ROCKET = [
    row(area('M12.4 21 L7.4 27.6 L7.4 30.4 L13 27.6Z') + area('M19.6 21 L24.6 27.6 L24.6 30.4 L19 27.6Z'), 'cloth', bevel=1),
    row(area('M16 0.8 C20.6 5 21 11 20.4 27.6 L11.6 27.6 C11 11 11.4 5 16 0.8Z'), 'steel', bevel=3.4),
    row(line('11.8,13 20.2,13', 2.2, 'flat'), 'cloth', bevel=0.6, contour=0.2, shadow=0),
]


def hexagon(x, y, r):
    return area(
        ' '.join(f'{x + r * math.cos(math.radians(60 * i + 30)):.2f},{y + r * math.sin(math.radians(60 * i + 30)):.2f}' for i in range(6))
    )


WATCH = [
    row(
        line('9,30 12,13', 2.4) + line('23,30 20,13', 2.4) + line('9.6,27 21.4,17.5', 1.7) + line('22.4,27 10.6,17.5', 1.7), 'wood', bevel=1
    ),
    row(box(8, 8.6, 16, 6.6, 0.4), 'wood', bevel=0.9, tone=0.06),
    row(area('M16 0.8 L27.6 9 L4.4 9Z'), 'straw', bevel=1.6),
]
BANDS = [row(box(x, 6, 3, 23, 0.3), 'iron', bevel=0.8, tone=0.05) for x in (6.6, 22.4)] + [
    row(disc(x, y, 0.95), 'steel', 'dome', contour=0.2) for x in (8.1, 23.9) for y in (9, 14.4, 19.8, 25.2)
]
BLAST = [
    row(
        area('M2 29.6 L7 12 L13 9 L30 9 L30 29.6Z'),
        'stone',
        bevel=2.4,
        tone=-0.04,
        carve=[(line('M13 9 L10 29', 0.7), 0.8), (line('M9.6 20 L30 20', 0.6), 0.6)],
    )
] + move(
    [row(star(16, 16, 15, 7.6, 9), 'fire', 'ridge', bevel=4), row(disc(16, 16, 4.4), 'straw', 'dome', contour=0.2, tone=0.2)],
    x=-8,
    y=-7.4,
    size=0.62,
)
FIELD = (
    [row(box(6, 7, 20, 21, 0.5), 'glass', bevel=3, contour=0.3, carve=[(line(f'6,{y} 26,{y}', 0.7), 0.6) for y in (12, 17, 22)])]
    + [row(area(f'{x - 3.6},30 {x - 2.4},4 {x},0.8 {x + 2.4},4 {x + 3.6},30'), 'steel', bevel=1.6) for x in (5, 27)]
    + [row(disc(x, 8.4, 1.7), 'glass', 'dome', contour=0.3) for x in (5, 27)]
)
BUTTRESS = [row(area(f'M{x - 2.6} 9 L{x + 2.6} 9 L{x + 4.6} 29.6 L{x - 4.6} 29.6Z'), 'stone', bevel=1.2, tone=0.06) for x in (8, 24)]
PIER = [
    row(line('5,14 5,30', 2.6) + line('15,14 15,30', 2.6), 'wood', bevel=1.1, turn=90),
    row(box(1.4, 11, 18, 4, 0.6), 'wood', bevel=1),
] + move(WARSHIP[:2] + hull(y=20), x=6.4, y=5, size=0.62)
LATTICE = [
    row(hexagon(16 + a * 8.1, 16 + b * 7.0, 4.5) - hexagon(16 + a * 8.1, 16 + b * 7.0, 2.5), 'glass', bevel=0.8, contour=0.4)
    for a, b in ((0, 0), (-1, 0), (1, 0), (-0.5, -1), (0.5, -1), (-0.5, 1), (0.5, 1))
]

TORN = flag('linen')[:2] + [row(flag()[2][0] - area('31,4 20.4,9.4 31,12') - area('33,12.6 22.6,15.4 30,24'), 'linen', bevel=2.2)]

REARM = slanted(SWORD, 45, 0.96, -2.4, -1) + straight_arrow(24, 21.6, 0, 0.66, 'leaf')

SYMBOLS = {
    # resources and roles
    'food': EAR,
    'wood': LOGS,
    'stone': ROCK,
    'gold': INGOTS,
    'iron': ANVIL,
    'citizen': person(),
    'melee': slanted(SWORD),
    'spear': slanted(SPEAR, size=1.14),
    'ranged': move(BOW, turn=-45, x=1, y=1) + move(ARROW, turn=45, size=0.92),
    'mounted': HORSE,
    # units
    'unit_forager': BASKET,
    'unit_farmer': SHEAF,
    'unit_labour': slanted(PICK, 38, 0.98, x=5, y=-2) + move(person(), x=-2.4, y=1.6, size=0.9),
    'unit_club': slanted(CLUB),
    'unit_axe': slanted(AXE, 38, 1.0, x=-1),
    'unit_sword': slanted(SWORD),
    'unit_spear': slanted(SPEAR, size=1.14),
    'unit_hoplite': slanted(SPEAR, 38, 1.16) + move(ROUND_SHIELD, size=0.82, x=-2, y=3),
    'unit_sling': [
        row(line('M9 30 C4 22 6 8 13 7', 1.9) + line('M23 30 C28 22 26 8 19 7', 1.9), 'pale', bevel=0.8),
        row(disc(9, 29.4, 2) + disc(23, 29.4, 2), 'pale', 'dome'),
        row(disc(16, 7.6, 5.4), 'stone', 'dome'),
        row(area('M7.6 8.4 C10 15.4 22 15.4 24.4 8.4 C25.4 14 21.6 18.4 16 18.4 C10.4 18.4 6.6 14 7.6 8.4Z'), 'leather', bevel=1.6),
    ],
    'unit_bow': move(BOW, turn=0, x=2) + move(ARROW, turn=-90, size=0.94, x=-0.5),
    'unit_track': [
        r
        for x, y, t in ((10, 21.5, -14), (22, 10.5, 10))
        for r in [
            row(
                disc(x, y + 3.6, 3.2, 4.2).moved(turn=t, about=(x, y)) + disc(x, y - 3.2, 3.9, 4.8).moved(turn=t, about=(x, y)),
                'leather',
                bevel=1.4,
                tone=0.1,
            )
        ]
        + [
            row(
                disc(x - 3.6 + 1.8 * i, y - 9.0 + 0.5 * abs(i - 1.2), 1.25 - 0.12 * abs(i - 1)).moved(turn=t, about=(x, y)),
                'leather',
                'dome',
                tone=0.12,
            )
            for i in range(5)
        ]
    ],
    'unit_runner': BOOT,
    'unit_mounted': HORSE,
    'unit_ram': RAM,
    'unit_catapult': CATAPULT,
    'unit_fishboat': hull(y=11)
    + move(FISH, 3, 26.6, size=0.86, about=(0, 0))
    + [row(line('M22 11 L28.6 3', 1.6), 'wood', bevel=0.7), row(line('M28.6 3 L29.4 17', 0.5), 'linen', bevel=0.2, contour=0.3)],
    'unit_transport': CRATE + hull(y=20),
    'unit_warship': WARSHIP,
    'unit_generic': HELMET,
    # buildings; the game's own models take their place wherever there is a picture for the age
    'town_centre': TEMPLE,
    'settlement': move(HOUSE, size=0.62, x=-6.4, y=-2) + move(HOUSE, size=0.7, x=5.4, y=4.4),
    'house': HOUSE,
    'granary': [
        row(area('M4 30.4 L4 16 C4 -1 28 -1 28 16 L28 30.4Z'), 'linen', bevel=4, carve=[(line('4,16 28,16', 0.8), 0.6)]),
        row(area('M11.6 30.4 L11.6 21 C11.6 16.6 20.4 16.6 20.4 21 L20.4 30.4Z'), 'wood', bevel=0.8, turn=90, contour=0.4),
    ]
    + move(EAR[1:], x=-0.4, y=-7.6, size=0.42),
    'farm_plot': [
        row(
            area('M2 30 L8 14 L24 14 L30 30Z'),
            'leather',
            bevel=1,
            carve=[(line(f'{16 + a * .5},14 {16 + a},30', 1.3), 1.0) for a in (-9, -3, 3, 9)],
        )
    ]
    + sprout(2, 8, 25, 0.62)
    + sprout(2, 16, 25, 0.7)
    + sprout(2, 24, 25, 0.62),
    'barracks': [row(box(3, 12, 26, 18, 0.4), 'stone', bevel=1.1)]
    + [row(box(3 + 7.1 * i, 8.4, 4.7, 5, 0.3), 'stone', bevel=0.8, tone=0.05) for i in range(4)]
    + move(crossed(SWORD, SWORD), size=0.62, y=5),
    'archery_range': BULLSEYE + slanted(ARROW, -135, 0.74, x=6, y=-6),
    'range': BULLSEYE + slanted(ARROW, -135, 0.74, x=6, y=-6),
    'stable': [row(arc(16, 14, 10.6, 125, 415, 5.4), 'iron', bevel=1.6, tone=0.08)]
    + [
        row(disc(16 + 10.6 * math.cos(math.radians(a)), 14 + 10.6 * math.sin(math.radians(a)), 0.95), 'ink', bevel=0.3, contour=0, shadow=0)
        for a in range(135, 410, 45)
    ],
    'siege_workshop': wheel(16, 16, 13.6) + slanted(HAMMER, 40, 0.8),
    'siege': wheel(16, 16, 13.6) + slanted(HAMMER, 40, 0.8),
    'dock': PIER,
    'tower': tower(),
    'wall': battlement('stone', 11),
    'gate': GATE,
    'fortress': FORTRESS,
    'tank_factory': WORKS + move(TANK, size=0.66, y=7.4, x=-2),
    'airfield': PLANE,
    'naval_yard': [
        row(line('6,30 6,4', 2.4) + line('4,5 27,5', 2.4) + line('6,13 14,5', 1.6), 'iron', bevel=0.9, tone=0.08),
        row(line('24,6 24,13', 0.9), 'linen', bevel=0.3),
    ]
    + move(hull('iron', y=18), x=1, size=0.9, y=2)
    + [row(box(15, 13.6, 8, 6, 0.4), 'iron', bevel=0.8, tone=0.1)],
    'anti_air_gun': [
        row(line('13,20 26,5', 3) + line('17,22.6 29.4,8.6', 3), 'iron', bevel=1.2, tone=0.1),
        row(area('M6 30 L12 18 L21 20 L25 30Z'), 'leaf', bevel=1.6, tone=-0.1),
    ]
    + wheel(9, 26.5, 4.6)
    + wheel(22, 26.5, 4.6),
    'market': MARKET,
    'farm': crossed(HOE, SHOVEL, 40),
    # orders and the interface
    'move': straight_arrow(15.4, 16.6, 45, 1.02),
    'attack': crossed(SWORD, SWORD),
    'aggressive': [row(star(16, 16, 15, 8.2, 11), 'fire', 'ridge', bevel=4)] + slanted(SWORD, 45, 0.84),
    'rearm': REARM,
    'repair': crossed(WRENCH, HAMMER, 42, 0.92),
    'advance': [row(area(CHEVRON).moved(0, y, about=(0, 0)), 'gold', bevel=1.5, tone=t) for y, t in ((25.6, -0.12), (18, -0.02))]
    + [row(area('M16 1 L27.6 11.4 L16 7.6 L4.4 11.4Z'), 'gold', 'ridge', bevel=3, tone=0.06)],
    'gather': crossed(PICK, AXE, 40, 0.92),
    'help': slanted(TROWEL, 135, 0.92, 3, -3) + bricks('clay', 2, 2, 20, 18, 10.4),
    'move_in': move(HOUSE, x=5.6, y=-1.4, size=0.66) + straight_arrow(10.6, 21.8, 90, 0.7),
    'move_out': move(HOUSE, x=-5.6, y=-1.4, size=0.66) + straight_arrow(21.6, 21.8, 90, 0.7),
    'patrol': round_arrow(20, 160) + round_arrow(200, 340),
    'explore': COMPASS,
    'delete': SKULL,
    'cancel': CROSS,
    'bell': BELL,
    'bell_clear': BELL + STRIKE,
    'stop': HAND,
    'flag': flag(),
    'hold': ANCHOR,
    'defensive': SHIELD,
    'resign': TORN,
    'formation': men([(6, 8), (16, 8), (26, 8), (6, 22), (16, 22), (26, 22)]),
    'heal': [row(disc(16, 16, 14), 'leaf', bevel=2), row(box(12.8, 6, 6.4, 20, 0.6) + box(6, 12.8, 20, 6.4, 0.6), 'linen', bevel=0.9)],
    'unknown': [
        row(diamond(16, 16, 15), 'gold', 'ridge', bevel=5),
        row(
            line('M12 12.6 C12 7.4 20.6 7.6 20 13 C19.6 16 16 16 16 19.4', 2.7) + disc(16, 23.4, 1.7),
            'ink',
            bevel=0.5,
            contour=0.1,
            shadow=0,
        ),
    ],
    'guard': move(person(), x=-5, y=0.5, size=0.88) + move(SHIELD, x=6, y=4.4, size=0.72),
    'no_attack': slanted(SWORD, 45, 0.9) + NO,
    'form_free': men([(7, 7), (19.6, 9.4), (27, 20), (5.6, 22), (15.4, 24)]),
    'form_column': men([(9.5, 6), (22.5, 6), (9.5, 15.6), (22.5, 15.6), (9.5, 25.2), (22.5, 25.2)]),
    'tribute': BAG,
    'menu': [row(box(3, y, 26, 5.2, 2.2), 'gold', bevel=1.5) for y in (5, 13.4, 21.8)],
    'techtree': [row(line('M16 9 L16 16 M7 23 L7 16 L25 16 L25 23', 2.2, 'flat'), 'iron', bevel=0.7, tone=0.1)]
    + [row(box(x, y, 10, 9, 1.2), 'gold', bevel=1.4) for x, y in ((11, 2.4), (2, 20.6), (20, 20.6))],
    # technologies by kind
    'tech_leaf': move(LEAF, 8.5, 29, 38, 1.12, about=(0, 0)) + berries(23.6, 23.6, 2.7),
    'tech_log': [row(line('6,22 26,22', 10), 'wood', bevel=4)] + log(26, 22, 5) + slanted(AXE, -30, 0.74, -2, -3),
    'tech_rock': move(ROCK, size=0.84, y=3, x=-2) + slanted(PICK, 40, 0.82, 3, -3),
    'tech_coin': move(COIN, size=0.8, x=-3.4, y=3.6) + slanted(PICK, 40, 0.82, 3, -3),
    'tech_iron': ingot(9, 29, 14, 'iron') + ingot(23, 29, 14, 'iron') + ingot(16, 21.6, 14, 'iron') + slanted(PICK, 35, 0.66, 5, -7),
    'tech_pack': PACK,
    'tech_pack2': PACK + pips(2),
    'tech_sprout': EARTH + sprout(2, 16, 27, 1.15),
    'tech_sprout2': EARTH + sprout(4, 17, 27, 0.94) + pips(2),
    'tech_sprout3': EARTH + sprout(5, 18, 27, 0.86) + pips(3),
    'tech_brick': bricks(),
    'tech_brick2': bricks('marble') + pips(2),
    'tech_brick3': bricks('stone') + pips(3),
    'tech_brick4': battlement('stone', 9),
    'tech_brick5': battlement('stone', 9) + BUTTRESS + pips(2),
    'tech_brick6': battlement('iron', 9, 'iron') + pips(3),
    'tech_tower': WATCH,
    'tech_tower2': tower() + pips(2),
    'tech_tower3': tower('iron') + pips(3),
    'tech_rearm': REARM,
    'tech_generic': [
        row(
            box(6, 3, 20, 26, 0.6),
            'linen',
            bevel=1.2,
            carve=[(line(f'9,{y} {x},{y}', 0.9), 0.6) for y, x in ((11, 23), (15, 21), (19, 23), (23, 18))],
        ),
        row(line('5,4 27,4', 4.2), 'wood', bevel=1.8),
        row(line('5,28.4 27,28.4', 4.2), 'wood', bevel=1.8),
    ],
}

TECHNOLOGIES = {  # a picture for each, where the kind alone would repeat itself
    'power_tools': [row(gear(16, 16, 14.6, 14, 2.2, 0.1), 'steel', bevel=1.2), row(disc(16, 16, 4), 'iron', 'dome')] + pips(2),
    'automated_mining': [row(gear(12, 20, 11, 9, 2.6, 3.4), 'iron', bevel=1.4, tone=0.08)] + slanted(PICK, 35, 0.8, 4, -3) + pips(2),
    'fertiliser': move(BAG[:3], size=0.86, y=2) + move(sprout(2), size=0.66, y=3.4) + pips(3),
    'irrigation': move(DROP, size=0.86, x=-4, y=1) + move(sprout(3), size=0.8, x=7, y=3) + pips(3),
    'hydroponics': [row(box(9, 3, 14, 26, 6), 'glass', bevel=3)]
    + move(sprout(4), size=0.8, y=-1)
    + [row(line('7.6,28.6 24.4,28.6', 4), 'steel', bevel=1.5)]
    + pips(3),
    'architecture': COLUMN + pips(2),
    'concrete': bricks('stone', 3) + slanted(TROWEL, 145, 0.8, 5, -4) + pips(3),
    'steel_frames': BEAM + pips(3),
    'nanomaterials': LATTICE + pips(3),
    'reinforced_walls': battlement('stone', 9) + BANDS + pips(3),
    'blast_walls': BLAST + pips(3),
    'energy_walls': FIELD + pips(3),
    'gun_towers': tower() + move(CANNON, size=0.6, x=5, y=5) + pips(3),
    'guided_defences': tower('iron') + slanted(ROCKET, 40, 0.68, 5, -4) + pips(3),
    'laser_turrets': tower('steel')
    + [row(line('16,9 31,2', 2.4), 'glass', bevel=1, tone=0.2), row(disc(16, 9, 4.4), 'glass', 'dome')]
    + pips(3),
}


HORSESHOE = SYMBOLS['stable']
CARTRIDGE = [
    row(area('M10.4 12 C10.6 6 13 2.6 16 1 C19 2.6 21.4 6 21.6 12Z'), 'clay', bevel=3, tone=0.1),
    row(box(10, 12, 12, 16, 0.4), 'gold', bevel=3.4),
    row(box(9, 27, 14, 3.4, 0.6), 'gold', bevel=1, tone=-0.08),
]
TARGET = BULLSEYE + slanted(ARROW, -135, 0.74, x=6, y=-6)
SCREW = [row(disc(16, 7.4, 4.2, 7).moved(turn=t), 'iron', bevel=2.4, tone=0.08) for t in (20, 140, 260)] + [row(disc(16, 16, 3.6), 'gold', 'dome')]


def better(thing):
    return move(thing, size=0.9, x=-1.6, y=-0.6) + straight_arrow(25, 23, 0, 0.56, 'leaf')


# What makes a unit better: for all, and where a kind has something of its own.
IMPROVEMENTS = {
    'attack': better(slanted(SWORD)),
    'attack-bow': better(slanted(ARROW, -45, 1.1)),
    'attack-gun': better(slanted(CARTRIDGE, 30)),
    'attack-horse': better(slanted(SPEAR, size=1.14)),
    'attack-engine': better(CANNON),
    'attack-ship': better(CANNON),
    'attack-plane': better(slanted(ROCKET, 40)),
    'hit_points': better(HEART),
    'armour': better(SHIELD),
    'armour-bow': better(ROUND_SHIELD),
    'armour-gun': better(HELMET),
    'armour-engine': better(BEAM),
    'armour-ship': better(BEAM),
    'armour-plane': better(BEAM),
    'speed': better(BOOT),
    'speed-horse': better(HORSESHOE),
    'speed-engine': better(wheel(16, 16, 13.6)),
    'speed-ship': better(SCREW),
    'speed-plane': better(SCREW),
    'range': better(TARGET),
}


# The game draws them in one colour: as pictures they would hide the price on the market's buttons.
PLAIN = {'food', 'wood', 'stone', 'gold', 'iron'}


JOBS = {
    f'{folder}/{name}': thing
    for folder, things in (('orders', SYMBOLS), ('technologies', TECHNOLOGIES), ('improvements', IMPROVEMENTS))
    for name, thing in things.items()
    if name not in PLAIN
}


def write(job):
    out, name = job
    os.makedirs(f'{out}/{os.path.dirname(name)}', exist_ok=True)
    ship(paint(JOBS[name]), f'{out}/{name}')


if __name__ == '__main__':
    out, *wanted = sys.argv[1:]
    with Pool(3) as pool:
        pool.map(write, [(out, name) for name in JOBS if not wanted or name in wanted or os.path.basename(name) in wanted], 4)
