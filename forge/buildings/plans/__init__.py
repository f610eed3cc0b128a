"""The designs, an age a file. @model names the file that a function fills."""
import importlib
import random
import props
from kit import Kit

AGES = ('prehistoric', 'dawn', 'bronze', 'iron', 'middle', 'gunpowder', 'industrial', 'worldwar', 'modern', 'future')
GROUPS = (*AGES, 'walls', 'sites')
GLASS = dict(worldwar='taped', modern='curtain', future='visors')          # an age's windows
MODELS = {}
FOLDERS = {}            # below assets/tolvar/world/models


def model(stem, turns=False, size=0, sea=False, folder='buildings'):
    """turns: the game turns this model, so all its sides count. size: pixels a side; 0: as
    many as a near view shows. sea: stands on piles in the water."""
    def keep(design):
        MODELS[stem] = design, turns, size, sea
        FOLDERS[stem] = folder
        return design
    return keep


def group(stem):
    """The age or group whose file draws this model."""
    return next(g for g, stems in BY_GROUP.items() if stem in stems)


BY_GROUP = {}


def load():
    for name in GROUPS:
        if name not in BY_GROUP:
            before = len(MODELS)
            importlib.import_module('plans.' + name)
            BY_GROUP[name] = list(MODELS)[before:]
    return MODELS


def build(stem):
    design, turns, size, sea = load()[stem]
    k = Kit(stem, sum(map(ord, stem)))
    k.turns, k.size, k.sea = turns, size, sea
    k.clean = group(stem) in ('modern', 'future', 'sites') or 'future' in stem
    k.behind = random.Random(stem)
    k.panes = dict(glass=GLASS.get(group(stem), 'sashes'), leaded='casements', curtain='curtain')
    design(k)
    if FOLDERS[stem] and not sea:
        props.weeds(k)
    return k
