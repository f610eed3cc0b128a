"""Lays models out for the sheets that people judge."""
import re
from pathlib import Path

# kind of building -> where it stands in the town picture (metres, camera looks north)
PLACES = {'town-centre': (0, 3), 'settlement': (-27, 1), 'barracks': (-13, -9), 'archery-range': (14, 6),
          'stable': (15, -7.5), 'siege-workshop': (-14, 8), 'gun-foundry': (-14, 8), 'arsenal': (-14, 8),
          'granary': (-24, -10), 'market': (1.5, -9), 'fortress': (-1, 23), 'star-fort': (-1, 23), 'tower': (8.5, 14),
          'artillery-tower': (8.5, 14), 'gun-tower': (8.5, 14), 'wall-and-gate': (9, -17.5), 'dock': (-19, -23),
          'naval-yard': (24, -22), 'airfield': (26, 15), 'tank-factory': (26, 2), 'anti-air-gun': (24, -8)}
HOUSES = [(-6.5, -11, 0), (-7.5, -17, 90), (6.5, -9.5, 180), (-6.5, 14, 0), (-23, 12, 270), (7.3, -3.5, 90), (-1, -17, 0)]


def kind(stem):
    """town-centre-iron -> town-centre"""
    return re.sub(r'-[a-z]+$', '', stem)


def pictures(ages, where, out):
    """Arguments for look.py, a list for each picture; no ages: all the sheets. where(stem): its file."""
    import plans
    plans.load()

    def there(stems):
        return [s for s in stems if where(s).exists()]
    for age in ages or plans.AGES:
        placed = []
        for s in there(plans.BY_GROUP[age]):
            if s.startswith('house'):
                placed += [f'{where(s)}:{x}:{y}:{r}' for x, y, r in HOUSES]
            else:
                x, y = PLACES[kind(s)]
                placed.append(f'{where(s)}:{x}:{y}')
        yield [out / f'sheet-{age}.png', 1400, 880, 106, 0, 1, 38, 6, *placed], {'SEA': '-24'}
    if ages:
        return
    kinds = sorted({kind(s) for a in plans.AGES for s in plans.BY_GROUP[a]},
                   key=lambda k: -len([s for s in plans.MODELS if kind(s) == k]))
    for i in range(0, len(kinds), 6):                    # a row for each kind, a column for each age, two owners by turns
        placed = []
        for row, name in enumerate(kinds[i:i + 6]):
            for column, age in enumerate(plans.AGES):
                placed += [f'{where(s)}:{(column - 4.5) * 12.5}:{-row * 14}:0:{column % 2}'
                           for s in there(plans.BY_GROUP[age]) if kind(s) == name]
        yield [out / f'sheet-kinds-{i // 6 + 1}.png', 1800, 1100, 196, 0, -30, 42, 4, *placed], {}


def close(stems, where, out, a_picture=8):
    """Every named model from nearby, eight a picture."""
    for i in range(0, len(stems), a_picture):
        some = stems[i:i + a_picture]
        placed = [f'{where(s)}:{(j % 4 - 1.5) * 12}:{-(j // 4) * 15}' for j, s in enumerate(some)]
        yield [out / f'near-{i // a_picture}.png', 1300, 800, 72, 0, -5, 35, 5, *placed], {'SEA': '-60'}
