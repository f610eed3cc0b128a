"""The 53 people, one entry each: who they are, what they wear, what they hold and how."""
from dataclasses import dataclass, field
from typing import Callable

import numpy as np

from cloth import *
from shapes import OWNER, PI, X, Z, tube
from wardrobe import *

ROLES = {}


# who rides carries these; only iron-lance and short-spear are couched for the charge
RIDERS = {
    'horse_scout': ['kit-short-spear'],
    'horseman': ['kit-iron-lance', 'kit-bronze-round-shield'],
    'hobelar': ['kit-short-spear', 'kit-buckler'],
    'knight': ['kit-iron-lance', 'shield'],
    'hussar': ['kit-sabre'],
    'cuirassier': ['kit-side-sword'],
    'uhlan': ['kit-iron-lance'],
    'dragoon': ['kit-carbine'],
}


@dataclass
class Role:
    dress: Callable  # puts clothes on a Body
    hold: str  # how the hands are kept and how they strike (clips.py)
    props: tuple  # the weapon first, then what is worn beside it
    woman: bool = False
    pace: float = 3.25  # metres a second at a jog
    contact: float | None = None  # seconds until a blow lands, where the hold's own don't fit
    muzzle: float = 0.0  # its distance from the grip
    build: dict = field(default_factory=dict)  # tone of the skin, big

    def body(s):
        b = Body(s.woman, **s.build)
        s.dress(b)
        b.melt('tunic', 'sleevel', 'sleever')
        return b


def role(hold='tool', *props, **more):
    """the function below dresses the role of its name; more: fields of Role, and of its build"""
    build = {k: more.pop(k) for k in ('tone', 'big') if k in more}

    def register(dress):
        ROLES[dress.__name__] = Role(dress, hold, props, build=build, **more)
        return dress

    return register


OWN = cloth(OWNER)
STEEL, BRONZE, GLOOM = metal('b9c0c8', 0.15), metal('bd9159'), metal('5d646c', 0.2)
WHITE = cloth('d9c9a6')  # unbleached: white belongs to an owner
BROWN = leather('6b4424')


def over_chest(paint, low=0.99, rise=0.012):
    """a cuirass, mail or waistcoat on top of a tunic"""
    return [(paint, lambda c: step(low - 0.004, low + 0.004, c.z), rise)]


def bare_legs(b, frm=0.28, shoes=BROWN):
    legs(b, b.bare, frm, 1.0)
    feet(b, shoes)


def stockings(b, p, frm=0.50, shoes=BROWN, thick=0.006, far=(4, 2)):
    legs(b, p, frm, 1.0, thick, far=far)
    feet(b, shoes)


# ---------- the first people ----------
@role(tone='b97c50')
def gatherer(b):
    head(b, '1e140e')
    hair(b, '231812', 0.04, 0.034)
    beard(b, '231812', 0.03)
    bare(b)
    kilt(b, fur('8d6b48'), 0.66, bump=tufts(), wavy=0.022)
    sash(b, OWN)
    headband(b, plain(OWNER))


@role(woman=True, tone='bd8154')
def gatherer_woman(b):
    head(b, '1e140e')
    hair(b, '2a1b12', 0.13, 0.026)
    tunic(
        b,
        fur('a57a4c', '6a4526'),
        0.64,
        0.014,
        0,
        [(OWN, lambda c: step(1.185, 1.195, c.z), 0.006), *belt(1.03, OWN, 0.045), *hem(0.69, OWNER, 0.030)],
        1.36,
    )
    headband(b, plain(OWNER))
    arms(b, b.bare, fat=1.1)
    hands(b)
    bare_legs(b, 0.32, b.bare)
    b.melt('tunic', 'arml', 'armr')


@role('maul', 'kit-great-club', tone='c58a5e', big=1.17)
def brute(b):
    head(b, '2a1a10', size=1.08)
    beard(b, '3a2414', 0.08)
    bare(b, war_paint=True)
    kilt(b, fur('4a3424'), 0.60, bump=tufts(0.022), wavy=0.026)
    sash(b, OWN)
    cap(b, fur('4a3424'), -0.02, 0.215, 1.10, 0.365, tufts(0.02), 'pelt', rough_=0.02)
    mantle(b, layered(fur('4a3424'), *hem(1.30, OWNER, 0.030))[0], 1.27, 1.12, bump=tufts(0.022))


@role('throw', 'kit-throwing-stone', pace=3.12, contact=0.5, tone='a86a42')
def rock_thrower(b):
    head(b, '140e0a')
    hair(b, '17100c', 0.0, 0.018)
    bun(b, '17100c', 0.0, 0.35, 0.062)
    bare(b, layers=[('e8e2d4', lambda c: 0.85 * (np.sin(c.z * 2 * PI / 0.075) > 0.35), 0)])
    kilt(b, OWN, 0.66)
    trunk(b, fur('c9ae84'), 0.020, 0.92, 1.10, bump=tufts(), near=(10, 0), far=None, name='fur')
    pouch(b, leather('8a5a30'), 0.20, 0.94, (0.075, 0.06, 0.085), -0.02)


@role('throw', 'kit-fire-javelin', pace=4.16, tone='b3754a')
def prehistoric_tracker(b):
    head(b, '17100c')
    hair(b, '17100c', 0.03, 0.014)
    headband(b, plain('efe2c4'))
    feathers(b, plain(OWNER), (-0.9, -0.3, 0.3, 0.9), 0.17, 0.125, 0.20, 'f4ecda', 0.12)
    bare(b, war_paint=True)
    kilt(b, fur('d9bd8c'), 0.70, bump=tufts(), wavy=0.02)
    cloak(b, OWN, 0.88, 0.82, near=(10, 3), far=(5, 2))


# ---------- the stone age ----------
@role(tone='cf9566')
def citizen(b):
    head(b, '3a2415')
    hair(b, '4a2e1a', 0.0, 0.012)
    tunic(b, cloth('d8c094'), 0.66, 0.014, 0, [*above(1.30, b.bare, -0.004), *hem(0.70, OWNER, 0.030)], 1.46)
    b.parts[-1].paint = over_one_shoulder(b, cloth('d8c094'))
    arms(b, b.bare, fat=1.1)
    hands(b)
    bare_legs(b, 0.32)
    sash(b, OWN)
    b.melt('tunic', 'arml', 'armr')


def over_one_shoulder(b, p):
    """cloth that leaves the right side of the chest free"""
    return layered(
        p,
        (b.bare, lambda c: step(-0.01, 0.01, c.z - 1.33 - c.x * 1.1), 0),
        (OWNER, lambda c: band(c.z - 1.325 - c.x * 1.1, 0.030), 0),
        (OWNER, lambda c: band(c.z - 0.70, 0.030), 0),
    )[0]


@role(woman=True, tone='d29a6e')
def citizen_woman(b):
    head(b, '3a2013')
    hair(b, '4a2a18', 0.10, 0.016)
    headband(b, plain(OWNER))
    shawl = (OWN, lambda c: band(c.z - 1.20 - c.x * 0.9, 0.060), 0.008)
    tunic(b, cloth('d8c49c'), 0.46, 0.012, 0, [shawl, *belt(1.07, OWN, 0.036), *hem(0.51, OWNER, 0.030)], 1.38, loose=0.020)
    arms(b, b.bare, fat=1.1)
    hands(b)
    bare_legs(b, 0.55)
    b.melt('tunic', 'arml', 'armr')


@role('club', 'kit-stone-club')
def clubman(b):
    head(b, '4a2a14')
    hair(b, '5a3216', 0.03, 0.030)
    beard(b, '5a3216')
    headband(b, plain(OWNER))
    feathers(b, plain(OWNER))
    bare(b, war_paint=True)
    kilt(b, fur('c9a878', '4a2c14'), 0.60, bump=tufts(), wavy=0.022)
    sash(b, OWN)
    hide(b, fur('c9a878', '4a2c14'))


@role('spear', 'kit-flint-spear', 'wicker-shield', pace=3.19, tone='c98c5e')
def spearman(b):
    head(b, '2a1a10', True)
    tunic(b, leather('a06a3c'), 0.60, 0.018, 0.30, [*belt(1.03, OWN, 0.040), *hem(0.65, OWNER, 0.026)], 1.47, flare=1.03)
    forearms(b, 0.26)
    hands(b)
    bare_legs(b)
    cap(b, leather('8a5a30'), 0.02, 0.222, 1.03, 0.345)
    feathers(b, plain(OWNER), (0.0,), 0.16, 0.06, 0.28, None, 0.05)
    mantle(b, layered(OWN, *hem(1.345, 'e6d6b4', 0.014))[0], 1.30, 1.0, bump=tufts(0.012))


@role('sling', 'kit-sling', pace=3.12, tone='c08050')
def slinger(b):
    head(b, '1e140e')
    hair(b, '1e140e', 0.0, 0.02)
    headband(b, plain('f2ead6'))
    tunic(b, OWN, 0.72, 0.012, 0.22, [*belt(1.03, 'f2ead6', 0.03), *strap('7a4d28')], 1.44)
    forearms(b, 0.18)
    hands(b)
    bare_legs(b, 0.20)
    pouch(b, leather('8a5a30'), -0.205, 0.94, (0.07, 0.055, 0.08), 0.0)


@role('throw', 'kit-flint-javelin', pace=4.16, tone='c98c5e')
def tracker(b):
    head(b, '2a1a10', True)
    tunic(b, leather('a08058'), 0.66, 0.016, 0.45, [*belt(1.03, OWN, 0.032)], 1.48)
    forearms(b, 0.42)
    hands(b)
    legs(b, leather('8a6a40'), 0.25, 1.0, 0.010)
    feet(b, BROWN)
    hood(b, OWN, layered(OWN, *hem(1.275, '6b4424', 0.020))[0], 1.24)


# ---------- the bronze age ----------
@role(tone='c88a58')
def farmer(b):
    head(b, '1e140e')
    tunic(b, WHITE, 0.62, 0.014, 0.42, [(OWNER, lambda c: step(1.345, 1.353, c.z), 0.006), *belt(1.03, OWN, 0.045), *hem(0.665, OWNER, 0.034)], 1.46)
    forearms(b, 0.38)
    hands(b)
    bare_legs(b)
    brim_hat(b, cloth('d6c294'), 0.225, 0.335, 0.022, 0.075, OWNER)


@role(woman=True, tone='e3ad86')
def farmer_woman(b):
    head(b, '7a4520')
    bodice = [(OWNER, lambda c: step(1.085, 1.095, c.z), 0.006)]
    tunic(
        b,
        cloth('7d7264'),
        0.30,
        0.010,
        0.50,
        [*bodice, *apron(WHITE), *above(1.36, 'd9c9a6', 0.0, 0.05), *hem(0.335, OWNER, 0.03), *belt(1.09)],
        1.44,
        sleeve_paint=WHITE,
        loose=0.020,
    )
    forearms(b, 0.42)
    hands(b)
    stockings(b, cloth('d8ccb0'), 0.60, far=(4, 1))
    scarf(b, OWN)


@role('club', 'kit-bronze-axe', tone='c08253')
def axeman(b):
    head(b, '1e140e', True)
    disc = [(BRONZE, lambda c: step(0.085, 0.08, np.hypot(c.x, c.z - 1.27)), 0.010)]
    kilt(b, OWN, 0.62, 1.0)
    tunic(
        b,
        leather('7a4526'),
        0.78,
        0.020,
        0.20,
        [*disc, *belt(1.03, BRONZE, 0.026), *hem(0.81, 'bd9159', 0.012)],
        1.47,
        sleeve_paint=OWN,
        far=(6, 4),
        near=(11, 0),
    )
    forearms(b, 0.14)
    wrist_guards(b, BRONZE)
    hands(b)
    bare_legs(b)
    cap(b, BRONZE, 0.06, 0.222, 1.05, 0.385)


@role('bow', 'kit-self-bow', pace=3.12, tone='a8683c')
def archer(b):
    head(b, '120c08')
    bare(b, layers=[(BRONZE, lambda c: step(1.415, 1.42, c.z + 0.02 * c.front), 0), *strap('7a4d28')])
    kilt(b, WHITE, 0.66)
    sash(b, OWN)
    scarf(b, layered(OWN, ('f4ecda', lambda c: 0.9 * (np.sin(c.z * 2 * PI / 0.05) > 0.5), 0))[0], edge='d9c9a6')
    quiver(b, leather('9a5a30'))


@role('spear', 'kit-dory', 'kit-hoplon', pace=3.19, tone='d8965f')
def hoplite(b):
    n = 13
    strips = layered(
        cloth('efe2c0'),
        ('bd9159', lambda c: band(c.z - 0.70, 0.016), 0),
        ('7d5833', lambda c: step(0.78, 0.95, np.abs((c.u * n) % 1 - 0.5) * 2), 0),
    )[0]
    kilt(b, strips, 0.64, 1.04, 1.02, bump=lambda c: -0.014 * step(0.55, 1, np.abs((c.u * n) % 1 - 0.5) * 2), wavy=0)
    cuirass(b, BRONZE)
    arms(b, b.bare, fat=1.08)
    hands(b)
    legs(b, b.bare, 0.25, 0.60, near=(6, 0), far=None)
    greaves(b, BRONZE)
    feet(b, leather('7a4d28'))
    cloak(b, layered(OWN, ('d9c9a6', lambda c: band(c.v - 0.955, 0.025), 0))[0])
    helm(b, BRONZE, slit='T')
    crest(b, OWN, 0.080)


def cuirass(b, p, yoke=OWNER, thick=0.020, line='6b4018'):
    """a muscled breastplate with painted shoulders"""
    trunk(
        b,
        layered(
            p,
            (line, lambda c: 0.8 * band(c.z - 1.035, 0.008), 0),
            (yoke, lambda c: step(1.400, 1.408, c.z + 0.05 * (np.abs(c.x) < 0.05) * front(c)), 0.006),
            *above(1.49, b.bare, 0)
        ),
        thick,
        0.95,
        bump=lambda c: muscles(c) * 1.2 + 0.012 * step(1.005, 0.985, c.z),
        near=(12, 0),
        name='cuirass',
    )


@role('throw', 'kit-bronze-javelin', pace=4.16, tone='c98a58')
def runner(b):
    head(b, '3a2415')
    tunic(b, cloth('f0e4c8'), 0.74, 0.010, 0.18, [*strap(OWN, 0.040), *belt(1.03, OWN, 0.036), *hem(0.785, OWNER, 0.030)], 1.42)
    forearms(b, 0.14)
    hands(b)
    bare_legs(b, 0.18)
    cloak(b, OWN, 0.86, 0.80, near=(10, 3), far=(5, 2))
    brim_hat(b, cloth('a88762'), 0.185, 0.318, -0.01, 0.070, OWNER)


# ---------- the iron age ----------
@role('tool', 'kit-shovel', tone='c88e62')
def labourer(b):
    head(b, '2a1a10', True)
    tunic(b, cloth('b9a689'), 0.60, 0.014, 0.50, [*apron(leather('6b4424'), 0.64, 1.00), *belt(1.04, OWN, 0.045), *hem(0.64, OWNER, 0.030)], 1.46)
    forearms(b, 0.45)
    hands(b)
    bare_legs(b, 0.30)
    cap(b, OWN, 0.13, 0.222, 1.04, 0.365)


@role(woman=True, tone='d8a078')
def labourer_woman(b):
    head(b, '2a1810')
    hair(b, '33200f', 0.0, 0.008)
    bun(b, '33200f')
    tunic(b, cloth('a2937c'), 0.28, 0.012, 0.48, [*belt(1.10, '7a4d28'), *hem(0.32, 'f2ead6', 0.02)], 1.43, loose=0.022)
    forearms(b, 0.42)
    hands(b)
    stockings(b, b.bare, 0.62, far=(4, 1))
    mantle(b, OWN, 1.18, 0.90)


@role('sword', 'kit-gladius', 'kit-scutum')
def swordsman(b):
    head(b)
    tunic(b, OWN, 0.60, 0.020, 0.42, [*over_chest(STEEL, 1.0), *plates('30343a', 0.055, 1.0, 1.48), *belt(1.0, '6a3d1e', 0.03)])
    forearms(b, 0.40)
    hands(b)
    bare_legs(b, 0.30)
    cap(b, metal('c9cfd6', 0.1), -0.01, 0.222, 1.06, 0.345)
    crest(b, OWN, 0.070)


@role('pike', 'kit-sarissa', 'kit-bronze-round-shield', pace=3.19, tone='d09a6a')
def phalangite(b):
    head(b, '2a1a10', True)
    kilt(b, stripes('f2ead6', 'a8916a', 15, 0.8), 0.66, 1.0)
    key = lambda c: band(c.z - 1.10, 0.028) + step(1.385, 1.392, c.z)
    tunic(
        b,
        cloth('f6f0e0'),
        0.80,
        0.022,
        0.16,
        [(OWNER, key, 0.006), *hem(0.83, OWNER, 0.014)],
        1.49,
        near=(11, 0),
        sleeve_paint=OWN,
    )
    forearms(b, 0.12)
    hands(b)
    legs(b, b.bare, 0.28, 0.55, near=(6, 0), far=None)
    greaves(b, BRONZE)
    feet(b, BROWN)
    cap(b, layered(OWN, *[(BRONZE, lambda c: step(NECK + 0.255, NECK + 0.245, c.z), 0.004)]), 0.0, 0.222, 1.05, 0.375)


@role('bow', 'kit-composite-bow', pace=3.12, tone='c48a5a')
def composite_bowman(b):
    head(b, '17100c', True)
    tunic(
        b,
        OWN,
        0.64,
        0.018,
        0.95,
        [
            *opening('d9c9a6', 1.4, 0.6),
            *belt(1.03, 'd9c9a6', 0.022),
            *hem(0.68, 'd9c9a6', 0.020),
            *over_chest(scales('a88f68'), 1.12, 0.01),
        ],
        1.48,
        cuffs='d9c9a6',
    )
    hands(b)
    trousers(b, stripes('d9c9a6', '6e5a46', 8), 0.012, frm=0.24)
    feet(b, BROWN)
    cap(b, layered(leather('8a6444'), (OWNER, lambda c: band(c.z - NECK - 0.235, 0.022), 0.006)), -0.02, 0.215, 1.06, 0.395)
    quiver(b, leather('7a5438'))


# ---------- the middle ages ----------
@role('tool', 'kit-scythe', tone='dba27a')
def peasant(b):
    head(b, '5a3a20')
    tunic(b, cloth('a39a86'), 0.62, 0.016, 0.92, [*belt(1.03, '4a2f1a')], 1.46)
    hands(b)
    stockings(b, cloth('6a6458'), 0.25, thick=0.008)
    hood(b, OWN, low=1.30)


@role(woman=True, tone='e6b592')
def peasant_woman(b):
    head(b, '7a4a28')
    tunic(
        b,
        cloth('8d8474'),
        0.27,
        0.012,
        0.92,
        [*apron(WHITE, 0.42, 1.06, 0.60), *belt(1.10, OWN, 0.030), *hem(0.31, OWNER, 0.026)],
        1.42,
        sleeve_paint=OWN,
        loose=0.022,
    )
    hands(b)
    stockings(b, BROWN, 0.66, far=(4, 1))
    scarf(b, plain('d3c3a0'), edge=None)
    mantle(b, plain('d3c3a0'), 1.37, 0.74)


@role('sword', 'kit-longsword', 'shield', tone='dba27a')
def man_at_arms(b):
    cross = (WHITE, lambda c: np.maximum(band(c.x, 0.022), band(c.z - 1.27, 0.022) * (np.abs(c.x) < 0.10)) * front(c), 0)
    tunic(
        b,
        OWN,
        0.56,
        0.022,
        0.93,
        [cross, *belt(1.02, '4a2f1a', 0.022, 'e0a548'), *hem(0.585, 'f2ead6', 0.010)],
        1.50,
        sleeve_paint=mail(),
        fat=1.08,
    )
    hands(b, GLOOM)
    stockings(b, mail(), 0.30, GLOOM, 0.014)
    helm(b, metal('c4cad1', 0.1), slit='visor', point=0.02)
    mantle(b, mail('a4acb4'), 1.40, 0.80)


@role('pike', 'kit-halberd', pace=3.19, tone='dba27a')
def halberdier(b):
    head(b, '6a4424', True)
    tunic(
        b,
        stripes(OWNER, 'dccfae', 7),
        0.72,
        0.026,
        0.92,
        [*over_chest(STEEL, 1.02), *belt(1.02, '4a2f1a', 0.02)],
        1.49,
        flare=1.06,
        sleeve_paint=stripes(OWNER, 'dccfae', 5),
        fat=1.16,
    )
    hands(b)
    stockings(b, halves_of('dccfae'), 0.18, thick=0.010)
    brim_hat(b, STEEL, 0.175, 0.345, 0.020, 0.080)


def halves_of(text):
    """hose of two colours"""
    return lambda c: cloth(OWNER if c.x.mean() > 0 else text)(c)


@role('bow', 'kit-longbow', pace=3.12, tone='dba27a')
def longbowman(b):
    head(b, '7a5028', True)
    tunic(b, cloth('857660'), 0.66, 0.018, 0.92, [*belt(1.03, '4a2f1a', 0.022), *strap('7a4d28')], 1.48, cuffs='7a4d28')
    hands(b)
    stockings(b, cloth('8a6a44'), 0.25, thick=0.008)
    hood(b, OWN, low=1.28)
    quiver(b, leather('d8c08c'))


@role('gun', 'kit-crossbow', 'kit-pavise', pace=3.12, contact=0.5, tone='dba27a')
def crossbowman(b):
    head(b, '4a2e1a')
    tunic(b, OWN, 0.62, 0.028, 0.92, [*halves(WHITE), *belt(1.03, '4a2f1a', 0.022)], 1.49, sleeve_paint=mail(), fat=1.06)
    hands(b)
    stockings(b, cloth('5e4c3e'), 0.30, thick=0.008)
    cap(b, STEEL, -0.01, 0.205, 1.10, 0.350)
    mantle(b, OWN, 1.36, 0.80)


# ---------- powder ----------
@role(tone='e0ac88')
def settler(b):
    head(b, '5a3a20')
    tunic(
        b,
        OWN,
        0.80,
        0.016,
        0.90,
        [*opening('2d2014', 1.42, 0.8), *buttons('f0d080', 1.08), *above(1.42, 'd9c9a6', 0.006, 0.05)],
        1.49,
        sleeve_paint=WHITE,
        fat=1.12,
    )
    hands(b)
    trousers(b, cloth('8a6a40'), 0.012, 0.016, 0.56, frm=0.10)
    stockings(b, cloth('d9c9a6'), 0.54)
    brim_hat(b, cloth('4a3626'), 0.205, 0.335, 0.0, 0.085, 'd8b060')


@role(woman=True, tone='e8ba98')
def settler_woman(b):
    head(b, '8a5a30')
    tunic(
        b,
        cloth('75695f'),
        0.26,
        0.012,
        0.62,
        [*apron(WHITE, 0.36, 1.07, 0.50), *belt(1.10, 'f2ead6', 0.016)],
        1.44,
        flare=1.08,
        loose=0.024,
        cuffs='f6f0e2',
    )
    forearms(b, 0.56)
    hands(b)
    stockings(b, BROWN, 0.66, far=(4, 1))
    mantle(b, OWN, 1.22, 0.84)
    cap(b, plain('d9c9a6'), 0.02, 0.200, 1.10, 0.345)


@role('sword', 'kit-side-sword', 'kit-buckler', tone='d8a07a')
def rodelero(b):
    head(b, '2a1a10', True)
    slops(b, stripes(OWNER, 'dccfae', 9))
    tunic(
        b,
        STEEL,
        0.86,
        0.026,
        0.92,
        [*opening('4a525a', 1.46, 0.9), *belt(1.02, '4a2f1a', 0.018)],
        1.48,
        sleeve_paint=stripes(OWNER, 'dccfae', 5),
        fat=1.12,
    )
    hands(b)
    stockings(b, cloth('efe6d0'), 0.42)
    morion(b, STEEL)


def slops(b, p, hem_=0.66):
    """short puffed breeches"""
    kilt(b, p, hem_, 1.0, 1.08, bump=lambda c: 0.02 * np.abs(np.sin(c.u * 2 * PI * 4.5)), wavy=0, thick=0.02)


def morion(b, p, comb=True):
    """a steel hat, its brim rising to points before and behind"""
    brim_hat(b, p, 0.138, 0.335, 0.0, 0.075, long=1.38)
    if comb:
        crest(b, p, 0.060, 150, -75, 0.014)


@role('pike', 'kit-pike', pace=3.19, tone='d8a07a')
def pikeman(b):
    head(b, '4a2e1a', True)
    tunic(
        b,
        metal('6e7780', 0.2),
        0.74,
        0.028,
        0.92,
        [*plates('2a2e33', 0.06, 0.74, 1.0), *belt(1.03, OWN, 0.045)],
        1.47,
        flare=1.06,
        sleeve_paint=OWN,
        cuffs='f6f0e2',
        fat=1.14,
    )
    hands(b)
    trousers(b, OWN, 0.010, 0.022, 0.55, frm=0.14)
    stockings(b, cloth('e0d4b8'), 0.52)
    brim_hat(b, metal('6e7780', 0.2), 0.165, 0.345, 0.010, 0.070, long=1.12)
    hat(
        b,
        [(0, 0.015, 0.10, 0.11, 0.10), (0, 0.03, 0.15, 0.155, 0.15), (0, 0.055, 0.09, 0.10, 0.095)],
        plain('f6f0e2'),
        near=(10, 0),
        far=None,
        name='ruff',
        size=0.8,
    )


@role('gun', 'kit-matchlock', pace=3.12, muzzle=1.02, tone='dca880')
def musketeer(b):
    head(b, '5a3418', True)
    hair(b, '5a3418', 0.10, 0.014)
    cross = (
        plain('f6f0e2'),
        lambda c: np.maximum(band(c.x, 0.020), band(c.z - 1.25, 0.020)) * (np.hypot(c.x, c.z - 1.25) < 0.10),
        0,
    )
    tunic(
        b,
        OWN,
        0.56,
        0.022,
        0.92,
        [cross, *strap('7a4d28', 0.022), *hem(0.59, 'f0d080', 0.012)],
        1.46,
        flare=1.08,
        sleeve_paint=cloth('b3a283'),
        cuffs='f6f0e2',
        fat=1.10,
    )
    hands(b)
    boots(b, leather('5a3a22'), 0.42, 0.024)
    brim_hat(b, cloth('3a2c22'), 0.215, 0.325, -0.012, 0.085)
    feathers(b, plain('f6f0e2'), (0.9,), 0.14, 0.02, 0.24, None, 0.16)


@role('throw', 'kit-grenade-satchel', 'kit-grenade', pace=2.86, contact=0.3, tone='e0ac88')
def grenadier(b):
    head(b, '3a2415', True)
    tunic(
        b,
        OWN,
        0.58,
        0.020,
        0.93,
        [*crossed('f6f0e2'), *buttons('f0d080', 1.08), *hem(0.61, 'f0d080', 0.010), *above(1.445, 'f0d080', 0.006)],
        1.50,
        flare=1.02,
        cuffs='f0d080',
    )
    hands(b)
    legs(b, cloth('f2ead6'), 0.30, 0.60, 0.010, near=(6, 0), far=None)
    boots(b, cloth('26221f'), 0.52, 0.014)
    mitre = [
        (0.0, 0.205, 0.112, 0.124, 0.130),
        (0.0, 0.250, 0.118, 0.126, 0.128),
        (0.004, 0.36, 0.086, 0.060, 0.075),
        (0.010, 0.43, 0.034, 0.020, 0.030),
        (0.010, 0.445, 0, 0, 0),
    ]
    plate = ('f0d080', lambda c: front(c) * step(0.07, 0.064, np.hypot(c.x, (c.z - NECK - 0.31) * 0.8)), 0.004)
    hat(
        b,
        mitre,
        layered(OWN, plate, ('f6f0e2', lambda c: step(NECK + 0.240, NECK + 0.235, c.z), 0.004)),
        near=(9, 0),
        far=(6, [0, 1, 2, 4]),
    )


# ---------- steam ----------
@role(tone='dca47e')
def worker(b):
    head(b, '4a2e1a', True)
    tunic(
        b,
        cloth('cdbf9f'),
        0.84,
        0.016,
        0.52,
        [*over_chest(OWN, 0.82, 0.008), *opening('2d2014', 1.4, 0.8), *above(1.40, 'cdbf9f', -0.004, 0.09)],
        1.48,
        sleeve_paint=cloth('cdbf9f'),
        fat=1.12,
    )
    forearms(b, 0.46)
    hands(b)
    trousers(b, cloth('5c5248'), 0.016, 0.016)
    feet(b, leather('2e2118'))
    flat_cap(b, cloth('6a5a48'))


def flat_cap(b, p, peak='2a2420'):
    hat(
        b,
        [
            (0, 0.215, 0.112, 0.120, 0.128),
            (-0.004, 0.240, 0.118, 0.130, 0.130),
            (-0.010, 0.285, 0.142, 0.158, 0.142),
            (-0.004, 0.318, 0.110, 0.120, 0.110),
            (0, 0.330, 0, 0, 0),
        ],
        p,
    )
    visor(b, plain(peak))


def visor(b, p, y=-0.145, z=0.222, long=0.060):
    """the peak of a cap"""
    rings = [
        (0, y + 0.045, NECK + z + 0.012, 0.085, 0.008, 0.008),
        (0, y - long * 0.4, NECK + z, 0.078, 0.007, 0.007),
        (0, y - long, NECK + z - 0.008, 0.030, 0.005, 0.005),
    ]
    b.add('peak', tube(rings, ex=X, ey=Z), (5, 0), None, ['head'], p, None, rigid='head')


@role(woman=True, tone='e4b08c')
def worker_woman(b):
    head(b, '6a3a1c')
    hair(b, '6a3a1c', 0.0, 0.008)
    bun(b, '6a3a1c', 0.03, 0.345, 0.060)
    tunic(
        b,
        cloth('48444a'),
        0.26,
        0.012,
        0.92,
        [
            *over_chest(OWN, 1.09, 0.006),
            *apron(cloth('c8b890'), 0.45, 1.07, 0.66),
            *belt(1.09, '2a2018', 0.020),
            *above(1.44, 'f6f0e2', 0.006),
        ],
        1.48,
        sleeve_paint=OWN,
        loose=0.020,
        cuffs='f6f0e2',
    )
    hands(b)
    stockings(b, leather('2e2118'), 0.66, leather('2e2118'), far=(4, 1))


@role('gun', 'kit-rifle', pace=3.12, muzzle=0.98, tone='dfa984')
def rifleman(b):
    head(b, '3a2415', True)
    tunic(
        b,
        cloth('625b50'),
        0.56,
        0.022,
        0.93,
        [*buttons('f0d080', 1.08, x=0.05), *belt(1.04, 'f2ead6', 0.024, 'e0aa44'), *above(1.435, OWNER, 0.010)],
        1.50,
        cuffs=OWNER,
        sleeve_layers=round_arm(b, OWNER, 0.06, 0.045),
    )
    hands(b)
    trousers(b, cloth('8f8878'), 0.014, 0.014, 0.80, frm=0.30)
    boots(b, cloth('efe6d0'), 0.78, 0.016)
    shako = [
        (0, 0.205, 0.112, 0.124, 0.130),
        (0, 0.225, 0.118, 0.128, 0.132),
        (0.008, 0.365, 0.104, 0.106, 0.116),
        (0.010, 0.375, 0.095, 0.096, 0.106),
        (0.010, 0.378, 0, 0, 0),
    ]
    hat(b, shako, layered(OWN, ('222326', lambda c: step(NECK + 0.245, NECK + 0.240, c.z), 0)), far=(6, [0, 2, 4]))
    visor(b, plain('17181c'))
    roll(b, cloth('a8a090'), radius=0.062)
    pack(b, leather('4a3626'), (0.130, 0.060, 0.120), 1.28)


@role('tripod', 'kit-tripod-mg', pace=2.86, muzzle=0.94, tone='dfa984')
def machine_gun_crew(b):
    head(b, '4a2e1a', True)
    tunic(
        b,
        cloth('a89878'),
        0.64,
        0.022,
        0.93,
        [*buttons('f0d080', 1.10), *belt(1.04, '6a3d1e', 0.026), *strap('6a3d1e'), *above(1.43, OWNER, 0.008)],
        1.50,
        sleeve_layers=round_arm(b, OWNER, 0.13, 0.075),
        cuffs=OWNER,
        fat=1.08,
    )
    hands(b)
    trousers(b, cloth('7c705a'), 0.0, 0.018, 0.62, frm=0.24)
    boots(b, leather('5a3418'), 0.56, 0.018)
    hat(
        b,
        [
            (0, 0.205, 0.112, 0.124, 0.130),
            (0, 0.250, 0.118, 0.128, 0.132),
            (-0.004, 0.292, 0.150, 0.160, 0.158),
            (0, 0.318, 0.12, 0.13, 0.125),
            (0, 0.330, 0, 0, 0),
        ],
        layered(OWN, ('4a3a20', lambda c: step(NECK + 0.246, NECK + 0.240, c.z), 0)),
    )
    visor(b, plain('2a1e14'))
    pouch(b, leather('6a3d1e'), 0.19, 0.98, (0.05, 0.07, 0.07), 0.0)


# ---------- the world war ----------
def overalls(b, p, shirt, hem_=0.86):
    """bib, braces and trousers"""
    bib = (p, lambda c: (step(1.34, 1.33, c.z) * (np.abs(c.x) < 0.115) * front(c)) + step(1.10, 1.09, c.z), 0.006)
    tunic(
        b,
        shirt,
        hem_,
        0.016,
        0.56,
        [
            bib,
            *braces(p, 0.088, 0.020, 1.08, 1.50),
            (p, lambda c: band(c.z - 1.24, 0.004) * (np.abs(c.x) < 0.06) * front(c) * 0.5, 0),
        ],
        1.48,
        sleeve_paint=shirt,
        fat=1.12,
    )
    forearms(b, 0.50)
    hands(b)
    trousers(b, p, 0.018, 0.018)
    feet(b, leather('3a2818'))


@role(tone='dca47e')
def mechanic(b):
    head(b, '3a2415')
    overalls(b, OWN, cloth('cdbf9f'))
    flat_cap(b, cloth('5a5148'))


@role(woman=True, tone='e8b896')
def mechanic_woman(b):
    head(b, '5a2e16')
    overalls(b, OWN, cloth('cdbf9f'))
    scarf(b, layered(OWN, ('d9c9a6', lambda c: (np.sin(c.x * 150) * np.sin(c.z * 150)) > 0.6, 0))[0], tail=False)
    hat(
        b,
        [
            (-0.10, 0.27, 0.02, 0.03, 0.03),
            (-0.10, 0.30, 0.060, 0.035, 0.035),
            (-0.10, 0.345, 0.055, 0.02, 0.02),
            (-0.10, 0.35, 0, 0, 0),
        ],
        OWN,
        near=(6, 0),
        far=None,
        name='knot',
        size=0.8,
    )


@role('gun', 'kit-ww-rifle', pace=3.12, muzzle=0.88, tone='dba684')
def infantryman(b):
    head(b)
    web = leather('6a3d1e')
    tunic(
        b,
        cloth('cbb276'),
        0.50,
        0.022,
        0.95,
        [*opening(), *buttons('f0c050', 1.15), *belt(1.05, web, 0.026, 'e0aa44'), *braces(web), *above(1.43, OWNER, 0.012)],
        1.53,
        sleeve_layers=round_arm(b, OWNER),
    )
    hands(b)
    legs(b, cloth('a4935f'), 0.50, 1.0, 0.012, bump=lambda c: 0.006 * np.sin((c.z + 0.10 * c.u) * 2 * PI / 0.055))
    feet(b, leather('4a2e1a'), 1.26)
    brim_hat(b, metal(OWNER, 0.1), 0.165, 0.325, 0.01, 0.09)
    pouch(b, web, 0.10)
    pouch(b, web, -0.10)
    pack(b, layered(cloth('d8c792'), *braces('5a3418', 0.07, 0.011)))
    roll(b, OWN)


@role('heavy', 'kit-lmg', pace=2.86, muzzle=0.92, tone='dba684')
def machine_gunner(b):
    head(b, '5a3a20')
    rounds = (
        'f0b840',
        lambda c: np.maximum(band(c.x - (c.z - 1.26) * 0.62, 0.030), band(c.x + (c.z - 1.26) * 0.62, 0.030))
        * (c.z > 1.04)
        * (c.z < 1.47)
        * (0.55 + 0.45 * np.sign(np.sin(c.z * 330))),
        0.010,
    )
    tunic(
        b,
        cloth('79775f'),
        0.60,
        0.026,
        0.95,
        [rounds, *belt(1.04, '2e2118', 0.026), *above(1.44, OWNER, 0.010)],
        1.52,
        sleeve_layers=round_arm(b, OWNER, 0.12, 0.06),
        fat=1.10,
    )
    hands(b)
    trousers(b, cloth('625f4d'), 0.0, 0.018, 0.66, frm=0.28)
    boots(b, leather('2e2118'), 0.60, 0.020)
    steel_helmet(b, metal('7d8a80', 0.2))


def steel_helmet(b, p, flared=True, band_=OWNER):
    """deep at the neck"""
    w = 0.014 if flared else 0.0
    rings = [
        (0.012, 0.135, 0.118 + w, 0.080, 0.160 + w),
        (0.006, 0.185, 0.130 + w, 0.145 + w, 0.158 + w),
        (0.004, 0.215, 0.128, 0.142, 0.148),
        (0.004, 0.275, 0.116, 0.126, 0.132),
        (0.005, 0.330, 0.068, 0.074, 0.078),
        (0.005, 0.346, 0, 0, 0),
    ]
    hat(b, rings, layered(p, (band_, lambda c: step(NECK + 0.222, NECK + 0.228, c.z), 0.004)), far=(6, [0, 2, 3, 4, 5]))


@role('tube', 'kit-bazooka', pace=2.99, muzzle=0.72, tone='dba684')
def bazooka_trooper(b):
    head(b, '6a4424')
    tunic(
        b,
        cloth('7c775f'),
        0.80,
        0.024,
        0.95,
        [*opening('3a382c', 1.44, 0.8), *belt(1.02, 'b8ab88', 0.024), *braces('b8ab88', 0.09, 0.016), *above(1.42, OWNER, 0.014)],
        1.52,
        sleeve_layers=round_arm(b, OWNER, 0.12, 0.045),
    )
    hands(b)
    trousers(b, cloth('6a6652'), 0.012, 0.020, 0.86)
    boots(b, cloth('b8ab88'), 0.84, 0.014)
    steel_helmet(b, cloth('6a6652'), False)
    pack(b, layered(cloth('958c70'), *braces('5a5030', 0.07, 0.011)), (0.12, 0.075, 0.15), 1.26)
    rockets(b)


def rockets(b, paint=OWN, n=3, top=1.56):
    for i in range(n):
        x = (i - (n - 1) / 2) * 0.085
        b.add(
            'rocket',
            tube([(x, 0.225, z, r, r, r) for z, r in ((1.30, 0.035), (top - 0.07, 0.035), (top, 0.0))]),
            (5, 0),
            (3, 0) if i == n // 2 else None,
            ['spine'],
            paint,
            None,
            rigid='spine',
            thick=1.8,
        )


# ---------- today ----------
@role(tone='d09a72')
def engineer(b):
    head(b, '2a1a10')
    vest = [
        *over_chest(OWN, 0.90, 0.010),
        (plain('f4f4d0'), lambda c: (band(c.z - 1.10, 0.020) + band(np.abs(c.x) - 0.10, 0.018) * (c.z > 1.10)) * (c.z < 1.48), 0),
        *above(1.44, '665f54', -0.006, 0.08),
    ]
    tunic(b, cloth('665f54'), 0.84, 0.016, 0.93, vest, 1.49, sleeve_paint=cloth('665f54'))
    hands(b, leather('a08a68'))
    trousers(b, cloth('524c43'), 0.012, 0.016)
    feet(b, leather('5e4836'), 1.16)
    hard_hat(b)


def hard_hat(b):
    hat(
        b,
        [
            (-0.012, 0.212, 0.128, 0.165, 0.142),
            (-0.008, 0.224, 0.130, 0.160, 0.144),
            (0.002, 0.262, 0.122, 0.130, 0.136),
            (0.004, 0.322, 0.082, 0.088, 0.092),
            (0.005, 0.350, 0, 0, 0),
        ],
        layered(metal(OWNER, 0.05), ('f4f4f0', lambda c: band(c.x, 0.016) * (c.z > NECK + 0.25), 0.006)),
    )


@role(woman=True, tone='dba27c')
def engineer_woman(b):
    head(b, '3a2013')
    hair(b, '3a2013', 0.05, 0.010)
    vest = [
        *over_chest(OWN, 0.92, 0.010),
        (plain('f8f8e8'), lambda c: (band(c.z - 1.10, 0.020) + band(np.abs(c.x) - 0.08, 0.016) * (c.z > 1.10)) * (c.z < 1.46), 0),
    ]
    tunic(b, cloth('c6c0b2'), 0.86, 0.014, 0.93, vest, 1.45, sleeve_paint=cloth('c6c0b2'))
    hands(b)
    trousers(b, cloth('524c43'), 0.006, 0.012)
    feet(b, leather('5e4836'), 1.14)
    hard_hat(b)


def soldier(b, camo, vest, boots_='4a3a28', sleeves=()):
    """today's soldier: camouflage, a vest with plates, knee pads"""
    pockets = (vest, lambda c: step(1.02, 1.025, c.z) * step(1.435, 1.43, c.z + 0.05 * (np.abs(c.x) < 0.07)), 0.026)
    lines = ('2a2a22', lambda c: 0.6 * band((c.z - 1.03) % 0.085 - 0.042, 0.005) * (c.z > 1.03) * (c.z < 1.28), -0.006)
    tunic(b, camo, 0.84, 0.016, 0.95, [pockets, lines], 1.50, sleeve_layers=sleeves, fat=1.06)
    hands(b, cloth('3a3a34'))
    trousers(b, layered(camo, ('3a3a34', lambda c: band(c.z - 0.49, 0.055) * front(c), 0.014)), 0.014, 0.016, 0.88)
    boots(b, leather(boots_), 0.84, 0.016)


@role('gun', 'kit-assault-rifle', pace=3.12, muzzle=0.66, tone='c8946c')
def assault_rifleman(b):
    head(b, '2a1a10')
    soldier(b, camouflage('86826a', '5d5a48', '3a382e'), OWN, sleeves=round_arm(b, OWNER, 0.10, 0.03))
    combat_helmet(b, camouflage('86826a', '5d5a48', '3a382e'))
    pack(b, cloth('5d5a48'), (0.115, 0.055, 0.130), 1.27)


def combat_helmet(b, p, band_=OWNER):
    rings = [
        (0.012, 0.130, 0.118, 0.060, 0.150),
        (0.006, 0.190, 0.132, 0.136, 0.152),
        (0.004, 0.260, 0.124, 0.134, 0.142),
        (0.004, 0.325, 0.076, 0.084, 0.090),
        (0.005, 0.348, 0, 0, 0),
    ]
    goggles = ('1c2226', lambda c: band(c.z - NECK - 0.238, 0.020) * front(c), 0.016)
    hat(b, rings, layered(p, (band_, lambda c: step(NECK + 0.272, NECK + 0.278, c.z), 0.0), goggles))


@role('heavy', 'kit-modern-lmg', pace=2.86, muzzle=0.92, tone='c8946c')
def squad_gunner(b):
    head(b, '2a1a10', True)
    sand = camouflage('c9b48e', 'a8845a', '7a6040')
    soldier(b, sand, cloth('8a7450'), 'a8845a', round_arm(b, OWNER, 0.12, 0.09))
    belts = (
        'f0b840',
        lambda c: band(c.x - (c.z - 1.24) * 0.66, 0.032) * (c.z > 1.02) * (c.z < 1.47) * (0.5 + 0.5 * np.sign(np.sin(c.z * 300))),
        0.012,
    )
    trunk(b, layered(cloth('8a7450'), belts, *above(1.40, OWNER, 0.004)), 0.050, 1.05, 1.45, near=(10, 0), far=None, name='vest')
    combat_helmet(b, OWN, 'c9b48e')
    pack(b, cloth('a08458'), (0.155, 0.090, 0.180), 1.25)


@role('tube', 'kit-launcher', pace=2.99, muzzle=0.66, tone='c08a62')
def missile_trooper(b):
    head(b, '2a1a10')
    grey = camouflage('96928a', '6a665e', '45413b')
    soldier(b, grey, cloth('565149'), '2e2a26', round_arm(b, OWNER, 0.12, 0.05))
    beret = [
        (0, 0.212, 0.112, 0.122, 0.130),
        (0, 0.240, 0.117, 0.126, 0.132),
        (0.010, 0.270, 0.146, 0.138, 0.148),
        (0.014, 0.312, 0.120, 0.105, 0.125),
        (0.014, 0.325, 0, 0, 0),
    ]
    hat(b, beret, layered(OWN, ('f0d080', lambda c: front(c) * step(0.022, 0.018, np.hypot(c.x - 0.05, c.z - NECK - 0.262)), 0)))
    pack(b, cloth('6a665e'), (0.15, 0.085, 0.150), 1.24)
    rockets(b, OWN, 2, 1.58)


# ---------- tomorrow ----------
def glow(text):
    """light of its own: brighter than any paint"""
    return lambda c: c.flat(text) * np.array([1.3, 1.3, 1.3, 1])


def suit(b, p, panels, lamp):
    """a technician's overall with coloured shoulders and thin lights"""
    lines = (lamp, lambda c: band(np.abs(c.x) - 0.075, 0.006) * (c.z > 1.0) * (c.z < 1.38), 0)
    yoke = (panels, lambda c: step(1.345, 1.350, c.z - 0.25 * np.abs(c.x)), 0.010)
    tunic(
        b,
        p,
        0.84,
        0.012,
        0.95,
        [yoke, lines, *belt(1.03, '39424e', 0.028, lamp)],
        1.505,
        sleeve_paint=layered(p, (panels, lambda c: step(0.15, 0.145, along_arm(b, c)), 0.006))[0],
        cuffs='39424e',
        loose=0.008,
        near=(11, 0),
    )
    hands(b, cloth('39424e'), 1.08)
    trousers(b, layered(p, ('39424e', lambda c: band(c.z - 0.49, 0.05) * front(c), 0.008)), 0.0, 0.012, 0.80)
    boots(b, cloth('39424e'), 0.76, 0.018)


@role(tone='c99a7a')
def technician(b):
    head(b, '2a1a10')
    suit(b, cloth('b4afa6', 0.04), OWN, glow('d2f6fa'))
    eyes = (glow('d2f6fa'), lambda c: front(c) * step(NECK + 0.20, NECK + 0.19, c.z), 0)
    hat(
        b,
        [
            (0, 0.135, 0.108, 0.125, 0.110),
            (0, 0.185, 0.118, 0.136, 0.132),
            (0, 0.225, 0.120, 0.130, 0.138),
            (0.004, 0.285, 0.102, 0.108, 0.120),
            (0.006, 0.336, 0, 0, 0),
        ],
        layered(OWN, eyes),
    )
    pack(b, cloth('c4ccd4'), (0.11, 0.05, 0.12), 1.26)


@role(woman=True, tone='d8a888')
def technician_woman(b):
    head(b, '33241a')
    hair(b, '3d2b20', 0.04, 0.006)
    headband(b, glow('d2f6fa'), 0.175, 0.014)
    suit(b, cloth('b4afa6', 0.04), OWN, glow('d2f6fa'))


def armour(b, plate, under, lamp, chest=OWN, thick=0.030, pad=1.0, pads_=OWN):
    """a fighting suit: dark cloth, hard plates, lights"""
    weave = lambda c: cloth(under)(c) * (1 + 0.25 * np.sin(c.z * 260))[..., None] ** np.array([1, 1, 1, 0])
    pl = metal(plate, 0.12)
    arms(b, weave, 0.006, near=(6, 0), fat=1.02)
    hands(b, leather('2b3038'))
    legs(b, weave, 0.05, 0.62, 0.006, far=(4, 2))
    feet(b, pl, 1.32)
    seam = ('20262e', lambda c: band(c.z - 0.30, 0.006), -0.006)
    legs(b, layered(pl, seam, (lamp, lambda c: band(c.z - 0.42, 0.007) * front(c), 0)), 0.47, 1.0, 0.026, name='shin')
    legs(b, layered(pl, ('20262e', lambda c: step(0.42, 0.38, c.front), -0.020)), 0.12, 0.38, 0.022, far=None, name='thigh')
    shield = lambda c: step(1.235, 1.240, c.z - 0.25 * (np.abs(c.x) - 0.05) * front(c))
    ribs = (weave, lambda c: step(1.0, 1.01, c.z) * (1 - shield(c)), -0.024)
    stripe = (chest, lambda c: shield(c) * band(np.abs(c.x) - 0.105, 0.034), 0)
    light = (lamp, lambda c: front(c) * step(0.028, 0.022, np.hypot(c.x, c.z - 1.33)), 0)
    trunk(b, layered(pl, ribs, stripe, light, *above(1.49, '20262e', 0)), thick, 0.93, near=(12, 0), name='armour')
    pads(b, layered(pads_, (plate, lambda c: step(0.075, 0.080, along_arm(b, c)), 0.004)), pad)
    wrist_guards(b, layered(pl, (lamp, lambda c: band(c.v - 0.7, 0.05), 0))[0])


def visored(b, p, lamp, stripe=OWNER, top=0.335, wide=1.0, eyes=(0.10, 0.20)):
    q = wide
    rings = [
        (0.01, 0.005, 0.085, 0.095, 0.095),
        (0.005, 0.03, 0.110 * q, 0.138, 0.120),
        (0, 0.10, 0.126 * q, 0.152, 0.140),
        (0, 0.18, 0.131 * q, 0.148, 0.150),
        (0.004, 0.26, 0.112 * q, 0.120, 0.132),
        (0.008, top - 0.015, 0.064, 0.066, 0.078),
        (0.008, top, 0, 0, 0),
    ]
    lo, hi = (NECK + e for e in eyes)
    glass = (
        lambda c: c.flat('0b4a66') * 0
        + lamp(c) * (0.35 + 0.75 * step(lo, hi, c.z + 0.03 * np.sin(c.x * 30)))[..., None] ** np.array([1, 1, 1, 0]),
        lambda c: step(0.50, 0.54, c.front) * step(lo - 0.005, lo + 0.005, c.z) * step(hi + 0.005, hi - 0.005, c.z),
        -0.010,
    )
    hat(
        b,
        rings,
        layered(p, (stripe, lambda c: band(c.x, 0.034) * step(NECK + 0.215, NECK + 0.222, c.z), 0.010), glass),
        p=2.35,
        name='helmet',
    )


@role('gun', 'kit-laser-rifle', pace=3.12, muzzle=0.80)
def laser_trooper(b):
    lamp = glow('d2f6fa')
    armour(b, 'b4afa6', '3d4654', lamp)
    visored(b, metal('b4afa6', 0.12), lamp)
    pack(
        b,
        layered(metal('a8b0b8', 0.12), (lamp, lambda c: band(np.abs(c.x) - 0.09, 0.014) * band(c.z - 1.27, 0.09), 0)),
        (0.130, 0.060, 0.150),
        1.27,
    )


@role('heavy', 'kit-pulse-gun', pace=2.86, muzzle=0.84, big=1.08)
def pulse_gunner(b):
    lamp = glow('ffe0bc')
    armour(b, '5a626c', '2a2e35', lamp, thick=0.044, pad=1.25)
    visored(b, OWN, lamp, '5a626c', 0.330, 1.08, (0.12, 0.175))
    pack(
        b,
        layered(metal('5a626c', 0.12), (lamp, lambda c: band(c.z % 0.08 - 0.04, 0.014) * (np.abs(c.x) < 0.10), 0)),
        (0.185, 0.095, 0.200),
        1.27,
    )


@role('tube', 'kit-plasma-launcher', pace=2.99, muzzle=0.72)
def plasma_trooper(b):
    lamp = glow('e2ffd8')
    armour(b, '8f8674', '3a3428', lamp, pad=1.10)
    visored(b, metal('8f8674', 0.12), lamp, eyes=(0.09, 0.215))
    pack(b, layered(OWN, (lamp, lambda c: band(c.x, 0.030) * band(c.z - 1.30, 0.10), 0.004)), (0.120, 0.080, 0.170), 1.30)
