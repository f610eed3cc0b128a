"""Bodies and what they wear. Every function adds parts to a Body; heights are metres from the soles of a figure of 1.8 m."""
import numpy as np

from cloth import above, band, creases, earthy, folds, hairs, layered, mix, muscles, noise, skin, step, tufts
from shapes import OWNER, PI, X, Y, Z, Part, box, colour, curve, rough, sheet, shade, tube, waves
from skeleton import Skeleton

NECK = 1.50  # where the head begins

# rings of the trunk: height, half width, depth in front, depth behind
MAN = [
    (0.86, 0.120, 0.085, 0.095),
    (0.93, 0.172, 0.112, 0.130),
    (1.00, 0.172, 0.112, 0.122),
    (1.09, 0.150, 0.104, 0.102),
    (1.20, 0.168, 0.116, 0.112),
    (1.31, 0.194, 0.130, 0.128),
    (1.385, 0.204, 0.120, 0.128),
    (1.44, 0.178, 0.094, 0.112),
    (1.48, 0.122, 0.078, 0.092),
    (1.525, 0.072, 0.066, 0.068),
]
WOMAN = [
    (0.86, 0.120, 0.085, 0.095),
    (0.93, 0.172, 0.108, 0.135),
    (1.00, 0.162, 0.104, 0.120),
    (1.10, 0.124, 0.090, 0.088),
    (1.20, 0.136, 0.104, 0.094),
    (1.29, 0.158, 0.134, 0.104),
    (1.37, 0.164, 0.104, 0.106),
    (1.435, 0.140, 0.078, 0.092),
    (1.475, 0.088, 0.064, 0.074),
    (1.525, 0.052, 0.052, 0.052),
]
# the same for cloth that hangs from the hips
SKIRT = curve(
    [0.25, 0.51, 0.70, 0.82, 0.96],
    [(0.278, 0.258, 0.268), (0.255, 0.225, 0.238), (0.232, 0.188, 0.205), (0.215, 0.166, 0.182), (0.190, 0.134, 0.146)],
)
ARM = [
    (-0.085, 0, 0, 0),
    (-0.07, 0.036, 0.046, 0.044),
    (-0.03, 0.058, 0.068, 0.065),
    (0.03, 0.070, 0.079, 0.076),
    (0.10, 0.070, 0.075, 0.071),
    (0.19, 0.058, 0.062, 0.062),
    (0.27, 0.050, 0.050, 0.054),
    (0.35, 0.056, 0.060, 0.054),
    (0.44, 0.046, 0.046, 0.044),
    (0.53, 0.037, 0.036, 0.036),
]
LEG = [
    (0, 0.066, 0.085, 0.098, 0),
    (0.12, 0.092, 0.104, 0.108, 0),
    (0.25, 0.086, 0.094, 0.090, 0),
    (0.42, 0.068, 0.072, 0.070, 0),
    (0.50, 0.062, 0.070, 0.058, 0.004),
    (0.58, 0.062, 0.060, 0.070, 0),
    (0.68, 0.064, 0.058, 0.080, 0),
    (0.82, 0.050, 0.048, 0.056, 0),
    (0.95, 0.040, 0.044, 0.044, 0),
    (1.0, 0.042, 0.046, 0.048, 0),
]


class Body:
    def __init__(s, woman=False, tone='d39a70', big=1.0):
        s.woman, s.big = woman, big
        s.skeleton = Skeleton(woman)
        s.tone = tone
        s.bare = skin(tone)
        s.parts = []

    def add(s, name, surface, near, far, bones, paint, bump=None, **more):
        if isinstance(paint, tuple):  # layers bring their own relief
            paint, lift = paint
            under = bump
            bump = (lambda c: under(c) + lift(c)) if under else lift
        p = Part(name, surface, near, far, bones, paint, bump, **more)
        if hasattr(paint, 'skin') or name in ('trunk', 'arml', 'armr', 'legl', 'legr'):
            p.glow = max(p.glow, 0.35)
        s.parts.append(p)
        return p

    def melt(s, *names):
        """parts that flow into one surface, as an arm into its shoulder"""
        for p in s.parts:
            if p.name in names:
                p.melts = True

    def sides(s):
        """for both arms: key, joint, direction, the axis across"""
        for k, g in (('l', 1), ('r', -1)):
            d = s.skeleton.side[k]
            yield k, g, d, np.array([np.cos(s.skeleton.arm), 0, g * np.sin(s.skeleton.arm)])


# ---------- the body ----------
def head(b, hair='3a2415', beard=False, size=1.04, near=(9, 0)):
    q = 0.95 if b.woman else 1.0
    rings = [
        (0, 0.00, -0.05, 0.062, 0.060, 0.060),
        (0, 0.005, 0.02, 0.060, 0.066, 0.062),
        (0, -0.005, 0.050, 0.062 * q, 0.098, 0.070),
        (0, -0.005, 0.10, 0.088 * q, 0.108, 0.098),
        (0, 0, 0.17, 0.098, 0.108, 0.118),
        (0, 0.005, 0.235, 0.092, 0.100, 0.115),
        (0, 0.005, 0.282, 0.062, 0.068, 0.080),
        (0, 0.005, 0.300, 0, 0, 0),
    ]
    eyes = NECK + 0.150
    spot = lambda c, x, z, rx, rz: np.exp(-(((c.x - x) / rx) ** 2) - ((c.z - z) / rz) ** 2)
    both = lambda c, x, z, rx, rz: spot(c, x, z, rx, rz) + spot(c, -x, z, rx, rz)
    low = 0.13 if b.woman else 0.085

    def hairline(c):
        """above 0 in the hair, in metres"""
        oval = np.sqrt((c.x / 0.080) ** 2 + ((c.z - eyes + 0.032) / 0.112) ** 2) - 1
        return np.minimum(np.where(c.front > 0.5, oval * 0.10, 0.05), c.z - eyes + low - (low - 0.015) * step(0.3, 0.62, c.front))

    def bump(c):
        face = (
            0.030 * spot(c, 0, eyes - 0.030, 0.016, 0.026)
            + 0.010 * spot(c, 0, eyes + 0.01, 0.012, 0.04)
            - 0.012 * both(c, 0.038, eyes, 0.020, 0.014)
            + 0.008 * spot(c, 0, eyes + 0.028, 0.06, 0.010)
            + 0.006 * spot(c, 0, eyes - 0.078, 0.026, 0.007)
            + 0.010 * spot(c, 0, eyes - 0.105, 0.026, 0.018)
        )
        return step(0.55, 0.8, c.front) * face + (0.012 + 0.004 * noise(c.P * np.array([1, 1, 0.25]), 90, 3)) * step(
            0, 0.02, hairline(c)
        )

    def paint(c):
        f = step(0.5, 0.75, c.front)
        on = lambda col, text, much: mix(col, colour(text) if isinstance(text, str) else text, np.clip(much, 0, 1) * f)
        col = b.bare(c)
        if not b.woman:  # where a beard would grow
            col = on(col, shade(col, 0.80), 0.55 * spot(c, 0, eyes - 0.095, 0.075, 0.040))
        col = on(col, shade(col, 0.72), 0.9 * both(c, 0.036, eyes + 0.004, 0.026, 0.015))  # deep under the brow
        col = on(col, shade(col, 1.14), 0.7 * spot(c, 0, eyes - 0.018, 0.009, 0.034))  # light on the nose
        col = on(col, 'b5604c', 0.26 * both(c, 0.052, eyes - 0.042, 0.024, 0.022))
        col = on(col, 'd0b89c', 0.85 * both(c, 0.037, eyes - 0.001, 0.017, 0.008))
        col = on(col, '22150f', 1.5 * both(c, 0.036, eyes, 0.009, 0.009) + 0.8 * both(c, 0.037, eyes + 0.008, 0.020, 0.004))
        col = on(col, shade(earthy(hair), 0.8), 1.1 * both(c, 0.038, eyes + 0.025, 0.022, 0.0055))
        col = on(col, '8f4a40' if b.woman else '86503f', 1.1 * spot(c, 0, eyes - 0.072, 0.022, 0.006))
        h = step(0.0, 0.012, hairline(c))
        if beard:
            chin = (
                step(-0.044, -0.058, c.z - eyes - 0.35 * np.abs(c.x))
                * step(0.3, 0.42, c.front)
                * step(NECK + 0.012, NECK + 0.03, c.z)
            )
            h = np.maximum(h, chin * (1 - spot(c, 0, eyes - 0.072, 0.020, 0.006)))
        return mix(col, hairs(hair)(c), h)

    b.add(
        'head',
        tube([(x, y, NECK + z, *[r * size for r in R]) for x, y, z, *R in rings], p=2.15),
        near,
        (6, 3),
        ['head'],
        paint,
        bump,
        size=1.7,
        rigid='head',
        glow=0.6,
    )


def arms(b, paint, thick=0.0, frm=0.0, to=1.0, bump=None, near=(7, 0), far=(4, 3), name='arm', fat=1.0):
    """frm, to: the part of the arm from shoulder to wrist that it covers"""
    s = b.skeleton
    length = s.upper + s.lower
    q = (0.84 if b.woman else 1.07) * fat * b.big
    at = curve([r[0] / 0.53 for r in ARM], [r[1:] for r in ARM])
    for k, g, d, across in b.sides():
        ts = [r[0] / 0.53 for r in ARM]
        ts = [t for t in ts if t <= to + 1e-3 and (frm == 0 or t > frm + 0.04)]
        ts = ([frm] if frm else []) + ts
        if ts[-1] < to - 0.04:
            ts.append(to)
        radii = [np.array(at(np.array(t))) * q + thick * (t > -0.15) * (0.55 + 0.85 * max(t, 0) / to) for t in ts]
        rings = [tuple(s.joint['shoulder_' + k] + d * t * length) + tuple(r) for t, r in zip(ts, radii)]
        if to < 1:  # a turned-in hem
            rings.append(tuple(s.joint['shoulder_' + k] + d * (ts[-1] * length - 0.004)) + tuple(radii[-1] * 0.80))
        b.add(
            name + k,
            tube(rings, ex=across),
            near,
            far,
            (['spine'] if frm < 0.2 else []) + ['shoulder_' + k, 'elbow_' + k],
            paint,
            bump,
            sharp=7,
        )


def along_arm(b, c):
    """distance from the shoulder, for stripes round an arm"""
    k = 'l' if c.x.mean() > 0 else 'r'
    return (c.P - b.skeleton.joint['shoulder_' + k]) @ b.skeleton.side[k]


def hands(b, paint=None, size=1.12, near=(6, 0), far=(4, 2)):
    """Fists round something upright, their knuckles to the front, as held things want it at rest. The thumb lies inside."""
    q = size * (0.88 if b.woman else 1.0) * b.big**0.5
    for k, g, d, across in b.sides():
        h = b.skeleton.joint['hand_' + k]
        rings = [
            tuple(h - Y * t * q - X * g * x * q) + (a * q, c * q, c * q)
            for t, x, a, c in (
                (-0.036, 0, 0.031, 0.033),
                (0.012, 0, 0.030, 0.040),
                (0.060, -0.003, 0.037, 0.050),
                (0.100, 0.004, 0.036, 0.046),
                (0.118, 0.008, 0, 0),
            )
        ]

        def fingers(c, h=h):
            along = (h - c.P)[..., 1] / q
            return 0.007 * np.abs(np.sin((c.z - h[2]) / q * PI / 0.026)) * step(0.045, 0.075, along) - 0.004

        b.add('hand' + k, tube(rings, ex=X, ey=Z, p=2.4), near, far, [], paint or b.bare, fingers, size=1.2, rigid='hand_' + k, relief=0.20)
        thumb = [
            tuple(h - Y * y * q - X * g * x * q + Z * z * q) + (r * q, r * q, r * q)
            for x, y, z, r in ((0.014, -0.004, 0.030, 0.017), (0.042, 0.052, 0.036, 0.020), (0.028, 0.104, 0.030, 0))
        ]
        b.add('thumb' + k, tube(thumb, ex=X, ey=Z), (3, 0), None, [], paint or b.bare, None, size=1.0, rigid='hand_' + k)


def legs(b, paint, frm=0.0, to=1.0, thick=0.0, bump=None, near=(7, 0), far=(4, 2), name='leg', loose=0.0):
    """frm, to: from the hip (0) to the ankle (1); loose: wide at the ankle, for trousers"""
    q = (0.93 if b.woman else 1.08) * b.big**0.7
    at = curve([r[0] for r in LEG], [r[1:] for r in LEG])
    for k in 'lr':
        A, B = b.skeleton.joint['hip_' + k], b.skeleton.joint['foot_' + k]
        ts = [r[0] for r in LEG if frm - 1e-6 <= r[0] <= to + 1e-6]
        if ts[0] > frm + 0.02:
            ts = [frm] + ts
        if ts[-1] < to - 0.02:
            ts.append(to)
        rings = []
        for t in ts:
            r = at(np.array(t))
            rings.append(tuple(A + (B - A) * t - Y * r[3]) + tuple(r[:3] * q + thick + loose * step(0.3, 0.9, np.array(t))))
        b.add(
            name + k,
            tube(rings[::-1]),
            near,
            far,
            ['hip_' + k, 'knee_' + k] + (['hips'] if frm < 0.1 else []),
            paint,
            bump,
            sharp=7,
        )


def feet(b, paint, size=1.14, near=(7, 0), far=(4, 2)):
    q = size * (0.9 if b.woman else 1.0)
    for k, g in (('l', 1), ('r', -1)):
        a = b.skeleton.joint['foot_' + k]
        rings = [
            (0, 0.085, 0.045, 0, 0, 0),
            (0, 0.078, 0.046, 0.036, 0.046, 0.040),
            (0, 0.02, 0.050, 0.046, 0.050, 0.062),
            (0.004, -0.05, 0.042, 0.052, 0.042, 0.046),
            (0.008, -0.12, 0.034, 0.056, 0.034, 0.026),
            (0.006, -0.175, 0.028, 0.042, 0.028, 0.016),
            (0.004, -0.195, 0.024, 0, 0, 0),
        ]
        rings = [(a[0] + g * x, a[1] - 0.02 + y * q, z * q, w * q, dn * q, up * q) for x, y, z, w, dn, up in rings]
        b.add('foot' + k, tube(rings, ey=Z, p=2.5), near, far, [], paint, None, size=0.8, rigid='foot_' + k)


def trunk(
    b,
    paint,
    thick=0.0,
    frm=0.86,
    to=1.6,
    hem=None,
    flare=1.0,
    bump=None,
    near=(10, 0),
    far=(6, 3),
    name='trunk',
    wavy=0.0,
    **more
):
    """What covers the trunk from frm to to. With a hem it hangs down to that height like a skirt."""
    rings = []
    bones = ['hips', 'spine']
    if hem is not None:
        hang = [hem] + [z for z in (0.51, 0.72, 0.90) if z > hem + 0.10]
        for z in hang:
            w, f, k = SKIRT(np.array(z)) + thick * 0.5
            out = 1 + (flare - 1) * step(0.96, 0.5, np.array(z))
            rings.append((z, w * out, f * out, k * out))
        rings.insert(0, (hem - 0.01, *[r * 0.92 for r in rings[0][1:]]))
        frm = max(frm, 0.99)
        bones = [('hips', 1.1), ('hip_l', 0.8), ('hip_r', 0.8)] + (['spine'] if to > 1.0 else [])
        if hem < 0.5:
            bones += [('knee_l', 0.8), ('knee_r', 0.8)]
    trunk_rings = WOMAN if b.woman else MAN
    wide = lambda z: 1 + (b.big - 1) * step(0.95, 1.3, np.array(z))
    rings += [(z, *[r * wide(z) + thick for r in R]) for z, *R in trunk_rings if frm <= z <= to and (hem is None or z > 1.01)]
    if hem is not None and rings[-1][0] < 1:  # a skirt ends on the body, not below its waist
        rings.append((to, *[np.interp(to, *zip(*[(z, R[i]) for z, *R in trunk_rings])) * wide(to) + thick for i in range(3)]))
    shift = lambda z: 0.01 + 0.008 * step(1.36, 1.44, np.array(z))
    surface = tube([(0, shift(z), z, *R) for z, *R in rings], p=2.25)
    if wavy:
        surface = waves(surface, 5, wavy, 0.95, hem, 0.5)
    more.setdefault('sharp', 4 if hem is not None else 6)
    return b.add(name, surface, near, far, bones, paint, bump, **more)


def bare(b, war_paint=False, layers=()):
    """torso, arms, legs and feet of bare skin, flowing into each other; layers: on the chest"""
    if war_paint:
        layers = [(OWNER, lambda c: (band(c.z - 1.37, 0.012) + band(c.z - 1.325, 0.012)) * band(np.abs(c.x) - 0.09, 0.055), 0)]
    trunk(b, layered(b.bare, *layers)[0], frm=0.90, bump=lambda c: 1.1 * muscles(c), near=(12, 0), name='trunk')
    rings = (
        [(OWNER, lambda c: band(along_arm(b, c) - 0.165, 0.016) + band(along_arm(b, c) - 0.215, 0.012), 0)] if war_paint else []
    )
    arms(b, layered(b.bare, *rings)[0], fat=1.12, near=(8, 0))
    hands(b, size=1.16)
    legs(b, b.bare, 0.1, 1.0, far=(4, 3))
    feet(b, b.bare)
    b.melt('trunk', 'arml', 'armr', 'legl', 'legr')


# ---------- clothes ----------
def neckline(low, p):
    """skin round the neck alone, down to `low`; the shoulders stay covered"""
    top = 1.535
    return [(p, lambda c: step(1.04, 0.96, np.hypot(c.x / 0.082, np.minimum(c.z - top, 0) / (top - low + 0.05 * c.front))), 0)]


def tunic(
    b,
    paint,
    hem=0.62,
    thick=0.012,
    sleeves=0.5,
    layers=(),
    neck=1.49,
    flare=1.0,
    cuffs=None,
    near=(12, 0),
    far=(6, 4),
    sleeve_paint=None,
    sleeve_layers=(),
    loose=0.016,
    name='tunic',
    fat=1.04,
):
    """A garment in one piece: shirt, coat, gown or gambeson by its hem, thickness and layers. sleeves: 0 none, 1 to the wrist."""
    fall, crease = folds(0.018, 9, 0.8, 3, False), folds(0.010, 5, 3.2, 4)
    bump = lambda c: fall(c) * step(1.02, 0.75, c.z) + crease(c) * step(1.02, 1.10, c.z)
    trunk(
        b,
        layered(paint, *layers, *(neckline(neck, b.bare) if sleeves else above(neck, b.bare, 0, 0.05))),
        thick,
        0.99,
        hem=hem,
        flare=flare,
        bump=bump,
        near=near,
        far=far,
        name=name,
        wavy=loose,
    )
    if sleeves:
        ends = (
            [(cuffs, lambda c: step(sleeves * 0.93 - 0.05, sleeves * 0.93 - 0.045, along_arm(b, c) / 0.53), 0)] if cuffs else []
        )
        arms(
            b,
            layered(sleeve_paint or paint, *sleeve_layers, *ends),
            thick,
            to=min(sleeves, 0.93),
            bump=creases(0.014, 11, 5),
            name='sleeve',
            far=(4, 3),
            fat=fat,
        )


def round_arm(b, p, at=0.13, half=0.05):
    """a band round the sleeve, `at` metres from the shoulder"""
    return [(p, lambda c: band(along_arm(b, c) - at, half), 0)]


def forearms(b, frm=0.45, paint=None):
    arms(b, paint or b.bare, frm=frm, near=(6, 0), far=None, name='forearm', fat=1.08)


def kilt(b, paint, hem=0.62, top=1.05, flare=1.0, near=(12, 0), far=(6, 2), bump=None, name='kilt', wavy=0.018, thick=0.01):
    trunk(
        b,
        paint,
        thick,
        to=top,
        hem=hem,
        flare=flare,
        near=near,
        far=far,
        bump=bump or folds(0.014, 9, 0.8, 3, False),
        name=name,
        wavy=wavy,
    )


def sash(b, paint, flap=True, z=1.02):
    """a cloth round the hips, its end hanging down in front"""
    rings = [
        (z - 0.055, 0.180, 0.128, 0.140),
        (z - 0.045, 0.206, 0.152, 0.164),
        (z + 0.04, 0.188, 0.136, 0.142),
        (z + 0.05, 0.160, 0.110, 0.118),
    ]
    b.add(
        'sash',
        tube([(0, 0.01, *r) for r in rings], p=2.25),
        (10, 0),
        (6, [1, 2]),
        ['hips', 'spine'],
        paint,
        folds(0.012, 2, 22, 4),
    )
    if flap:
        end = lambda s, v, o: np.stack(
            [
                s * (0.080 + 0.02 * v) + 0.02,
                -0.165 - 0.085 * v - o + 0.010 * np.cos(s * 4),
                z - 0.02 - 0.40 * v + 0.03 * np.abs(s) + 0 * s,
            ],
            -1,
        )
        b.add(
            'flap',
            sheet(end, 0.02),
            (4, 2),
            (2, 1),
            ['hips', ('hip_l', 0.5), ('hip_r', 0.5)],
            paint,
            folds(0.010, 6, 0.4, 4),
            sharp=3,
        )


def cloak(b, paint, to=0.50, wide=1.0, near=(12, 4), far=(6, 2)):
    """over the shoulders and down the back; it swings"""
    R = curve(
        [0, 0.10, 0.5, 1],
        [(0.215, 0.150, 1.490), (0.272, 0.190, 1.40), (0.31 * wide, 0.235, (1.5 + to) / 2), (0.42 * wide, 0.36, to)],
    )

    def mid(s, v, o):
        r = R(v)
        th = s * (1.80 - 0.55 * v)
        fold = 0.030 * np.cos(s * PI * 3.0 + 0.6) * step(0.12, 0.9, v)
        k = 1 + o / 0.2
        return np.stack(
            [
                (r[..., 0] + fold) * k * np.sin(th),
                0.03 + (r[..., 1] + fold) * k * np.cos(th),
                r[..., 2] + 0.03 * np.cos(th) * (1 - v) + 0 * s,
            ],
            -1,
        )

    fall = folds(0.022, 9, 0.7, 3, False)
    b.add(
        'cloak',
        sheet(mid),
        near,
        far,
        ['spine', ('cloth', 1.6)],
        paint,
        lambda c: fall(c) * step(0.05, 0.5, c.v) * (c.u < 0.5),
        sharp=3,
    )


def hide(b, paint, low=1.20):
    """a fur over the left shoulder"""
    R = curve([0, 0.5, 1], [(0.235, 0.150, 1.50), (0.27, 0.195, 1.38), (0.275, 0.200, low)])

    def mid(s, v, o):
        q = R(v)
        th = s * 1.5 + 1.5
        k = 1 + o / 0.2 + 0.04 * np.cos(s * 9) * v
        return np.stack(
            [q[..., 0] * k * np.sin(th), 0.015 + q[..., 1] * k * np.cos(th), q[..., 2] - 0.05 * np.cos(2 * th) * v + 0 * s], -1
        )

    b.add('hide', sheet(mid, 0.03), (10, 2), (6, 1), ['spine', ('shoulder_l', 0.5)], paint, tufts(), sharp=4)


def mantle(b, paint, low=1.30, wide=1.0, thick=0.03, bump=None):
    """a short cape all round the shoulders"""
    w = wide
    rings = [
        (low, 0.235 * w, 0.182 * w, 0.185 * w),
        (low + 0.01, 0.262 * w, 0.210 * w, 0.205 * w),
        (1.39, 0.245, 0.166, 0.170),
        (1.45, 0.200, 0.122, 0.140),
        (1.495, 0.118, 0.095, 0.105),
        (1.53, 0.085, 0.080, 0.085),
    ]
    b.add(
        'mantle',
        tube([(0, 0.015, *r) for r in rings], p=2.2),
        (11, 0),
        (6, [1, 3, 5]),
        ['spine', ('shoulder_l', 0.10), ('shoulder_r', 0.10)],
        paint,
        bump or folds(0.012, 9, 1, 5, False),
        sharp=4,
    )


def pads(b, paint, size=1.0, low=0.11, far=(5, 2), bump=None):
    """domes on the shoulders"""
    for k, g, d, across in b.sides():
        at = b.skeleton.joint['shoulder_' + k] + across * g * 0.004 + Z * 0.006
        rings = [
            tuple(at + d * t) + (w * size, h * size, h * size)
            for t, w, h in (
                (-0.125, 0, 0),
                (-0.115, 0.050, 0.062),
                (-0.06, 0.096, 0.106),
                (0.03, 0.112, 0.120),
                (low, 0.104, 0.112),
                (low + 0.005, 0.080, 0.090),
            )
        ]
        b.add('pad' + k, tube(rings, ex=across, p=2.4), (8, 0), far, ['shoulder_' + k, ('spine', 0.6)], paint, bump, sharp=4)


def wrist_guards(b, paint, frm=0.035, to=0.225, thick=0.018):
    for k, g, d, across in b.sides():
        h = b.skeleton.joint['elbow_' + k]
        rings = [
            tuple(h + d * t) + (w, w, w)
            for t, w in (
                (frm, 0.050),
                (frm + 0.01, 0.058 + thick),
                ((frm + to) / 2, 0.054 + thick),
                (to - 0.005, 0.044 + thick),
                (to, 0.040),
            )
        ]
        b.add('guard' + k, tube(rings, ex=across), (6, 0), None, [], paint, None, rigid='elbow_' + k)


def trousers(b, paint, loose=0.0, thick=0.010, to=0.97, bump=None, frm=0.05):
    """frm: under a long coat, thighs that begin lower don't come through it"""
    legs(b, paint, frm, to, thick=thick, loose=loose, bump=bump or creases(0.010, 7, 2), name='trouser')


def boots(b, paint, frm=0.72, thick=0.014, size=1.2, bump=None):
    legs(b, paint, frm, 1.0, thick=thick, name='boot', near=(7, 0), far=(4, 1), bump=bump)
    feet(b, paint if not isinstance(paint, tuple) else paint[0], size)


def greaves(b, paint):
    shin = lambda c: 0.010 * np.exp(-(((c.z - 0.50) / 0.028) ** 2)) + 0.010 * np.exp(-(((c.u - 0.5) / 0.06) ** 2)) * (c.z < 0.46)
    legs(b, paint, 0.45, 1.0, thick=0.016, name='greave', bump=shin)


# ---------- what is carried on the body ----------
def pack(b, paint, half=(0.145, 0.080, 0.160), z=1.24, far=(4, [1, 2]), bump=None):
    b.add('pack', box((0, 0.145 + half[1], z), half), (4, 0), far, ['spine'], paint, bump, rigid='spine')


def roll(b, paint, z=1.445, y=0.215, radius=0.070, half=0.21):
    """a rolled blanket across the back"""
    rings = [
        (x, y, z, r, r, r)
        for x, r in (
            (-half - 0.005, 0),
            (-half, radius * 0.85),
            (-half + 0.02, radius),
            (half - 0.02, radius),
            (half, radius * 0.85),
            (half + 0.005, 0),
        )
    ]
    straps = [('4a371f', lambda c: band(np.abs(c.x) - 0.09, 0.012), -0.010)]
    b.add('roll', tube(rings, ex=Z), (7, 0), (4, [1, 4]), ['spine'], layered(paint, *straps), None, size=1.1, rigid='spine')


def pouch(b, paint, x=0.10, z=1.07, half=(0.055, 0.036, 0.055), y=-0.158):
    b.add('pouch', box((x, y, z), half), (4, 0), None, ['spine', 'hips'], paint, None, size=1.1)


def quiver(b, paint, feathers='e8dfc8'):
    d = np.array([0.42, 0.10, -0.90])
    d /= np.linalg.norm(d)
    top = np.array([-0.16, 0.205, 1.56])
    rings = [
        tuple(top + d * t) + (r, r, r)
        for t, r in ((-0.10, 0.0), (-0.095, 0.040), (0.0, 0.052), (0.01, 0.058), (0.40, 0.046), (0.41, 0))
    ]
    arrows = [(feathers, lambda c: (c.P - top) @ d < 0, 0.0), ('3a2414', lambda c: band((c.P - top) @ d - 0.035, 0.012), 0.004)]
    b.add('quiver', tube(rings, ex=X), (6, 0), (4, [1, 4]), ['spine'], layered(paint, *arrows), None, size=1.1, rigid='spine')


# ---------- heads ----------
def hat(b, rings, paint, bump=None, near=(10, 0), far=(6, 3), size=1.4, p=2.1, name='hat', thick=1.0):
    """rings from below: (shift back, height above the neck, half width, front, back)"""
    b.add(
        name,
        tube([(0, y, NECK + z, *r) for y, z, *r in rings], p=p),
        near,
        far,
        ['head'],
        paint,
        bump,
        size=size,
        rigid='head',
        thick=thick,
    )


def cap(b, paint, low=0.03, brow=0.215, size=1.0, top=0.340, bump=None, name='cap', far=(6, 3), near=(9, 0), rough_=0.0):
    """covers skull and nape, leaves the face free; low: how far down the neck, brow: where it ends in front"""
    q = size
    rings = [
        (0.050, low, 0.062, 0.000, 0.066),
        (0.040, low + 0.05, 0.100 * q, 0.022, 0.108 * q),
        (0.028, brow - 0.075, 0.116 * q, 0.040, 0.122 * q),
        (0.010, brow, 0.117 * q, 0.106 * q, 0.128 * q),
        (0.006, 0.282, 0.098 * q, 0.102 * q, 0.115 * q),
        (0.006, top - 0.016, 0.052, 0.054, 0.062),
        (0.006, top, 0, 0, 0),
    ]
    surface = tube([(0, y, NECK + z, *r) for y, z, *r in rings])
    b.add(name, rough(surface, rough_, 15, 3) if rough_ else surface, near, far, ['head'], paint, bump, size=1.2, rigid='head')


def hair(b, text, length=0.0, wild=0.010, top=0.338):
    cap(
        b,
        hairs(text),
        0.03 - length,
        0.218,
        1.0,
        top,
        lambda c: wild * (noise(c.P * np.array([1, 1, 0.3]), 26, 7) + 0.4),
        'hair',
        (5, 3),
        (8, 0),
        wild,
    )


def bun(b, text, y=0.135, z=0.20, r=0.055):
    b.add(
        'bun',
        tube([(0, y - r, NECK + z, 0, 0, 0), (0, y, NECK + z, r, r, r), (0, y + r, NECK + z, 0, 0, 0)], ey=Z),
        (6, 3),
        None,
        ['head'],
        hairs(text),
        None,
        rigid='head',
    )


def beard(b, text, length=0.05):
    rings = [
        (0, -0.070, 0.02 - length, 0, 0, 0),
        (0, -0.075, 0.035 - length * 0.6, 0.038, 0.030, 0.030),
        (0, -0.060, 0.045, 0.068, 0.052, 0.040),
        (0, -0.045, 0.085, 0.086, 0.062, 0.030),
        (0, -0.03, 0.105, 0.080, 0.060, 0.030),
    ]
    b.add(
        'beard',
        tube([(x, y, NECK + z, *r) for x, y, z, *r in rings]),
        (7, 0),
        None,
        ['head'],
        hairs(text),
        tufts(0.007),
        rigid='head',
    )


def brim_hat(b, paint, brim=0.19, crown=0.335, droop=0.0, top=0.085, band_=None, at=0.232, bump=None, long=1.0):
    """a hat with a brim: straw, felt, steel; top: half width of the crown's end; long: the brim's length against its width"""
    w = brim
    rings = [
        (0, at + 0.012, 0.100, 0.112, 0.118),
        (-0.004, at - 0.004 - droop, w, w * long * 1.08, w * long * 1.04),
        (-0.004, at + 0.010 - droop, w * 1.01, w * long * 1.09, w * long * 1.05),
        (0, at + 0.034, 0.116, 0.126, 0.132),
        (0.004, (at + crown) / 2 + 0.03, (0.116 + top) / 2 + 0.01, (0.124 + top) / 2 + 0.01, (0.13 + top) / 2 + 0.012),
        (0.005, crown, top * 0.8, top * 0.85, top * 0.9),
        (0.005, crown + 0.012, 0, 0, 0),
    ]
    layers = [(band_, lambda c: band(c.z - NECK - at - 0.048, 0.018) * (np.hypot(c.x, c.y) < 0.15), 0.003)] if band_ else []
    hat(b, rings, layered(paint, *layers), bump, near=(11, 0), far=(7, [1, 3, 5, 6]), name='hat')


def helm(b, paint, face='140a06', slit='eyes', top=0.335, point=0.0, bump=None, low=0.020, size=1.0):
    """a helmet round the whole head; slit: 'eyes', 'T' or 'visor'"""
    q = size
    rings = [
        (0.012, low, 0.098 * q, 0.118 * q, 0.112 * q),
        (0.008, low + 0.025, 0.106 * q, 0.134 * q, 0.122 * q),
        (0.004, 0.12, 0.118 * q, 0.132 * q, 0.136 * q),
        (0.005, 0.20, 0.121 * q, 0.128 * q, 0.140 * q),
        (0.008, 0.265, 0.102 * q, 0.108 * q, 0.122 * q),
        (0.010, top - 0.018 - point * 0.4, 0.054, 0.056, 0.064),
        (0.010, top + point, 0, 0, 0),
    ]
    eyes = NECK + 0.155

    def open_(c):
        a = np.abs(c.x)
        holes = step(1.15, 0.8, ((a - 0.048) / 0.038) ** 2 + ((c.z - eyes - 0.10 * (a - 0.04)) / 0.022) ** 2)
        if slit == 'T':
            holes = np.maximum(holes, step(0.026, 0.018, a) * step(eyes - 0.015, eyes - 0.03, c.z))
        if slit == 'visor':
            holes = band(c.z - eyes, 0.016) * (a < 0.10) + 0.6 * band(np.abs(c.z - eyes + 0.055), 0.022) * (
                np.sin(c.x * 330) > 0.3
            ) * (a < 0.07)
        return step(0.6, 0.75, c.front) * np.clip(holes, 0, 1)

    p, lift = paint if isinstance(paint, tuple) else (paint, None)
    hat(b, rings, layered(p, (face, open_, -0.012)), lift, p=2.1, name='helmet')


def crest(b, paint, height=0.075, back=215, frm=-66, wide=0.040, across=False):
    """a brush of horsehair over the helmet"""
    centre = np.array([0, 0.01, NECK + 0.19])

    def surface(u, v):
        a = 2 * PI * u
        th = np.radians(frm + back * v)
        h = height * np.sin(PI * np.clip(v * 0.9 + 0.08, 0, 1)) ** 0.45 + 0.02
        r = 0.122 + h * (0.5 + 0.5 * np.cos(a))
        w = wide * np.sin(a) * (1 + 0.3 * np.cos(a)) * np.clip(np.minimum(v, 1 - v) * 14, 0, 1) + 0 * th
        y, z = r * np.sin(th) * 1.08, r * np.cos(th) * (1 + 0.2 * step(0.6, 1, v))
        return centre + np.stack([y, w, z] if across else [w, y, z], -1)

    surface.t = np.linspace(0, 1, 8)
    strands = lambda c: shade(paint(c), 1.08 + 0.30 * np.sin(c.v * 130 + 4 * noise(c.P, 30, 2)))
    b.add('crest', surface, (6, 0), (4, 3), ['head'], strands, None, size=1.3, rigid='head', thick=1.25)


def feathers(b, paint, places=(-0.5, 0.1, 0.7), length=0.20, y=0.115, z=0.20, tip=None, slant=0.07):
    """upright feathers; places: how far to the side each one leans"""
    for i, g in enumerate(places):
        mid = lambda s, v, o, g=g: np.stack(
            [
                s * (0.014 + 0.036 * np.sin(PI * np.clip(v * 0.85 + 0.12, 0, 1))) + g * (0.06 + length * v),
                y + slant * v + o,
                NECK + z + length * 1.2 * v - 0.06 * v * v + 0 * s,
            ],
            -1,
        )
        p = layered(paint, (tip, lambda c: step(0.70, 0.78, c.v), 0))[0] if tip else paint
        b.add(
            'feather',
            sheet(mid, 0.01),
            (4, 2),
            (2, 1) if i == len(places) // 2 else None,
            ['head'],
            p,
            None,
            rigid='head',
            thick=1.3,
        )


def headband(b, paint, z=0.242, half=0.022):
    rings = [
        (0.004, z - half, 0.104, 0.108, 0.118),
        (0.004, z - half + 0.004, 0.125, 0.123, 0.139),
        (0.004, z + half - 0.004, 0.118, 0.117, 0.131),
        (0.004, z + half, 0.09, 0.09, 0.10),
    ]
    hat(b, rings, paint, near=(9, 0), far=(5, [1, 2]), name='headband', size=1)


def scarf(b, paint, tail=True, edge='f4ecda'):
    """a cloth over the hair"""
    trim = [(edge, lambda c: band(c.z - NECK - 0.216, 0.011) * step(0.45, 0.6, c.front), 0.0)] if edge else []
    cap(b, layered(paint, *trim)[0], -0.005, 0.205, 1.04, 0.334, folds(0.010, 7, 9, 2, False), 'scarf')
    if tail:
        mid = lambda s, v, o: np.stack(
            [s * (0.040 + 0.085 * v), 0.140 + 0.050 * v + o + 0.015 * np.cos(s * 3) * v, NECK + 0.09 - 0.22 * v + 0 * s], -1
        )
        b.add('tail', sheet(mid, 0.024), (4, 2), None, ['head', 'spine'], paint, None, sharp=3)


def hood(b, paint, mantle_paint=None, low=1.32, point=0.0):
    """a hood with its cape"""
    cap(b, paint, -0.02, 0.200, 1.07, 0.345 + point * 0.3, folds(0.010, 5, 6, 2, False), 'hood')
    mantle(b, mantle_paint or paint, low)
