"""What riders wear, from the people's wardrobe. Standing; the game bends their legs round the saddle.

Runs inside Blender: blender -b --factory-startup -t 2 -P riders.py -- folder rider ..."""
import os
import sys

HERE = os.path.dirname(os.path.abspath(__file__))
sys.path[:0] = [os.path.join(HERE, '..', 'people'), os.path.join(HERE, '..')]

from roles import *  # noqa: E402, F403


def braid(p, lo=1.08, hi=1.43, gap=0.050, wide=0.115):
    """Cords across the chest."""
    return [(plain(p), lambda c: step(0.30, 0.20, np.abs((c.z / gap) % 1 - 0.5)) * (np.abs(c.x) < wide) * (c.z > lo) * (c.z < hi) * front(c), 0.006)]


def tails(b, paint, low, trim=None):
    """The skirts of a coat down to this height: split for riding, so each half lies on its thigh."""
    legs(b, layered(paint, *(hem(low + 0.03, trim, 0.014) if trim else ())), 0, (0.93 - low) / 0.845, thick=0.034, bump=creases(0.008, 7, 3), name='tail')


def horse_scout(b):
    head(b, '2a1a10', True)
    tunic(b, OWN, 0.86, 0.014, 0.30, belt(1.03, '7a4d28', 0.03), 1.46)
    tails(b, OWN, 0.68, 'efe2c4')
    forearms(b, 0.26)
    hands(b)
    trousers(b, cloth('b89868'), 0.008)
    feet(b, leather('7a4d28'))
    cap(b, leather('c09058'), -0.01, 0.215, 1.05, 0.350)
    cloak(b, cloth('d8b878'), 0.92, 0.80, near=(10, 3), far=(5, 2))


def horseman(b):
    kilt(b, cloth('efe2c0'), 0.86, 1.04, 1.02)
    tails(b, cloth('efe2c0'), 0.68, 'b8894a')
    cuirass(b, BRONZE)
    arms(b, b.bare, fat=1.08)
    hands(b)
    legs(b, b.bare, 0.25, 0.60, near=(6, 0), far=None)
    greaves(b, BRONZE)
    feet(b, leather('7a4d28'))
    cloak(b, OWN, 0.90, 0.85, near=(10, 3), far=(5, 2))
    helm(b, BRONZE, slit='T')
    crest(b, OWN, 0.075)


def hobelar(b):
    head(b, '6a4424', True)
    tunic(b, cloth('a8834e'), 0.86, 0.026, 0.92, [*over_chest(OWN, 0.80), *belt(1.03, '4a2f1a', 0.022)], 1.49, fat=1.10)
    tails(b, OWN, 0.66)
    hands(b)
    stockings(b, cloth('7a6a50'), 0.30, thick=0.010)
    mantle(b, mail(), 1.36)
    brim_hat(b, STEEL, 0.175, 0.345, 0.020, 0.080)


def knight(b):
    cross = (WHITE, lambda c: np.maximum(band(c.x, 0.024), band(c.z - 1.27, 0.024) * (np.abs(c.x) < 0.11)) * front(c), 0)
    tunic(b, OWN, 0.86, 0.024, 0.93, [cross, *belt(1.02, '4a2f1a', 0.022, 'e0a548')], 1.50, sleeve_paint=STEEL, fat=1.12)
    tails(b, OWN, 0.66, 'f2ead6')
    hands(b, STEEL)
    stockings(b, STEEL, 0.30, STEEL, 0.016)
    pads(b, STEEL, 1.05)
    cloak(b, OWN, 0.86, 0.85, near=(10, 3), far=(5, 2))
    helm(b, metal('d2d8de', 0.08), slit='visor', point=0.02)
    crest(b, OWN, 0.085)


def hussar(b):
    head(b, '4a2e1a', True)
    tunic(b, OWN, 0.84, 0.016, 0.93, [*braid('f0d080'), *belt(1.02, 'f2ead6', 0.022)], 1.49, cuffs='f0d080', fat=1.06)
    hands(b)
    trousers(b, cloth('e4dcc8'), 0.004)
    boots(b, cloth('26221f'), 0.46, 0.014)
    hat(b, [(0, 0.205, 0.115, 0.124, 0.130), (0, 0.250, 0.128, 0.136, 0.138), (0, 0.375, 0.126, 0.132, 0.134), (0, 0.392, 0.110, 0.116, 0.118), (0, 0.395, 0, 0, 0)],
        fur('3a2a20'), tufts(0.012))
    feathers(b, plain('f6f0e2'), (0.0,), 0.20, -0.10, 0.34, None, 0.0)


def cuirassier(b):
    head(b, '5a3418', True)
    tunic(b, OWN, 0.78, 0.016, 0.93, [*over_chest(metal('d8dde2', 0.06), 1.03, 0.018), *belt(1.03, '4a2f1a', 0.024)], 1.49, sleeve_paint=OWN, cuffs='f2ead6', fat=1.08)
    hands(b, cloth('f2ead6'))
    trousers(b, cloth('f2ead6'), 0.004)
    boots(b, cloth('26221f'), 0.30, 0.022)
    cap(b, metal('d8dde2', 0.06), -0.01, 0.215, 1.10, 0.350)
    crest(b, plain('3a2a20'), 0.085)
    pads(b, plain('c8b48c'), 0.85)


def uhlan(b):
    head(b, '8a5a30', True)
    tunic(b, cloth('e8e0cc'), 0.80, 0.016, 0.93, [*over_chest(OWN, 1.10), *buttons('f0d080', 1.10, x=0.075), *belt(1.02, OWN, 0.026)], 1.49, cuffs='f0d080', fat=1.05)
    hands(b, cloth('f2ead6'))
    trousers(b, cloth('6e6a66'), 0.004)
    boots(b, cloth('26221f'), 0.60, 0.012)
    hat(b, [(0, 0.210, 0.112, 0.122, 0.128), (0, 0.285, 0.100, 0.106, 0.108), (0, 0.370, 0.150, 0.150, 0.150), (0, 0.385, 0.150, 0.150, 0.150), (0, 0.388, 0, 0, 0)],
        layered(OWN, (plain('26221f'), lambda c: step(NECK + 0.262, NECK + 0.256, c.z), 0))[0])
    feathers(b, plain('f6f0e2'), (0.5,), 0.16, -0.06, 0.33, None, 0.0)


def dragoon(b):
    head(b, '4a2e1a', True)
    tunic(b, OWN, 0.86, 0.020, 0.93, [*crossed('f6f0e2'), *buttons('f0d080', 1.08)], 1.50, cuffs='f6f0e2', fat=1.06)
    tails(b, OWN, 0.62, 'f0d080')
    hands(b)
    trousers(b, cloth('d8c8a0'), 0.004)
    boots(b, cloth('3a2820'), 0.38, 0.020)
    cap(b, metal('bd9159'), -0.01, 0.215, 1.10, 0.350)
    crest(b, plain('26201c'), 0.070)


DRESS = {f.__name__: f for f in (horse_scout, horseman, knight, hobelar, hussar, cuirassier, uhlan, dragoon)}


if __name__ == '__main__':
    from bake import make
    folder, *names = sys.argv[sys.argv.index('--') + 1:]
    for name in names:
        counts, density = make(name, Role(DRESS[name], 'sword', ()).body(), folder, 12)
        print(f'made {name}: {counts[0]} triangles', flush=True)
