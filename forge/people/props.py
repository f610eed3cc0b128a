"""Weapons, tools, shields and loads: the kit that all people share, painted into one atlas.

At rest a held thing points up from its grip at the origin, its edge, string side away or upper side to the front (-Y).
A shield faces the front. Loads lie behind the back, seen from the joint at the waist."""
import numpy as np

import models
from cloth import band, cloth, colour, layered, leather, metal, mix, noise, plain, step, wood
from shapes import OWNER, PI, Y, Z, Part, box, build, curve, pack, rough, sheet, to_game, tube, unit
from skeleton import BONES

STEEL, BRONZE, IRON = metal('dfe4e9', 0.05), metal('e0a548', 0.1), metal('6a7078', 0.1)
ASH, OAK, DARK = wood('a87240'), wood('7a4a24'), wood('5a3418')
FLINT = lambda c: mix(c.flat('8f8a82'), colour('4c4844'), step(-0.2, 0.4, noise(c.P, 30, 4)))
CORD = leather('d8c49a')

KIT = {}
FLIPPED = {
    'matchlock',
    'rifle',
    'ww-rifle',
    'bazooka',
    'lmg',
    'modern-lmg',
    'assault-rifle',
    'launcher',
    'laser-rifle',
    'pulse-gun',
    'plasma-launcher',
    'carbine',
}  # the game turns these half round about the axis that looks ahead


def prop(name):
    def register(make):
        KIT[name] = make
        return make

    return register


# ---------- pieces; heights z count from the grip ----------
def piece(surface, paint, near=(5, 0), far=(3, 0), size=1.0, bump=None, thick=1.5):
    return Part('prop', surface, near, far, [], paint, bump, size=size, rigid='hand_r', thick=thick)


def rod(frm, to, radius, paint=ASH, end=None, size=0.35, far=(3, [1, 2]), y=0.0, x=0.0):
    """a shaft"""
    r, q = radius, end or radius
    return piece(
        tube([(x, y, frm, 0, 0, 0), (x, y, frm, r, r, r), (x, y, to - 0.01, q, q, q), (x, y, to, 0, 0, 0)]),
        paint,
        (5, 0),
        far,
        size,
    )


def leaf(frm, length, width, paint=STEEL, thick=0.014, socket=0.024):
    """the head of a spear"""
    rings = [
        (0, 0, frm, socket, socket, socket),
        (0, 0, frm + length * 0.22, socket, socket, socket),
        (0, 0, frm + length * 0.42, thick, width, width),
        (0, 0, frm + length, 0, 0, 0),
    ]
    return piece(tube(rings), paint, (4, 0), (3, [0, 2, 3]), 1.0)


def sword(length, width, guard=0.09, paint=STEEL, hilt=BRONZE, curve_=0.0, thick=0.010, grip=0.11):
    """edge and back to front and behind; curve_: the point bends back"""
    n = np.array([0.06, 0.10, length * 0.5, length * 0.86, length])
    w = np.array([width * 0.9, width, width, width * 0.85, 0])
    rings = [(0, curve_ * (z / length) ** 2, z, thick * (i < 4), a, a) for i, (z, a) in enumerate(zip(n, w))]
    return [
        piece(tube(rings), paint, (4, 0), (3, [0, 2, 4]), 1.0),
        piece(box((0, 0, 0.055), (0.020, guard, 0.014)), hilt, (4, 0), None, 0.8),
        rod(-grip + 0.03, 0.05, 0.018, DARK, size=0.5, far=None),
        piece(
            tube([(0, 0, -grip, 0, 0, 0), (0, 0, -grip + 0.02, 0.026, 0.026, 0.026), (0, 0, -grip + 0.045, 0, 0, 0)]),
            hilt,
            (5, 0),
            None,
            0.6,
        ),
    ]


def disc(radius, paint, dome=0.06, rim=0.03, near=14, far=8, y=-0.03, z=0.0, tall=1.0):
    """a round shield that faces the front"""
    rings = [
        (0, y - d, z, r, r * tall, r * tall)
        for d, r in (
            (dome + rim, 0),
            (dome * 0.75 + rim, radius * 0.62),
            (rim, radius * 0.88),
            (rim * 0.8, radius),
            (0.0, radius),
            (0.004, radius * 0.86),
            (dome * 0.6, 0),
        )
    ]
    return piece(tube(rings, ey=Z), paint, (near, 0), (far, [0, 2, 4, 6]), 1.0, thick=1.05)


def device(kind, radius, field=OWNER, figure='f4e6c0', rim=BRONZE, z=0.0, y=-0.03, back='7a4d28'):
    """what is painted on a shield"""

    def paint(c):
        x, h = c.x, c.z - z
        r, th = np.hypot(x, h), np.arctan2(x, h)
        if kind == 'star':
            on = np.maximum(step(0.012, 0.0, r - radius * (0.48 + 0.25 * np.cos(8 * th))), band(r - radius * 0.80, 0.010))
        elif kind == 'rays':
            on = (np.cos(6 * th) > 0.2) * (r > radius * 0.30)
        elif kind == 'rings':
            on = band(r - radius * 0.72, 0.014) + band(r - radius * 0.42, 0.014)
        elif kind == 'cross':
            on = np.maximum(band(x, 0.040), band(h - 0.04, 0.040))
        elif kind == 'weave':
            on = 0.45 * ((np.sin(x * 2 * PI / 0.08) * np.sin(h * 2 * PI / 0.08)) > 0) + (band(r - radius * 0.7, 0.03))
        else:
            on = 0 * r
        col = mix(cloth(field)(c), colour(figure), np.clip(on, 0, 1))
        col = mix(col, rim(c), step(0.055, 0.050, r) if kind != 'cross' else 0 * r)
        edge = step(radius * 0.89, radius * 0.91, r)
        col = mix(col, rim(c), edge)
        return mix(leather(back)(c), col, step(0.5, 0.6, -c.N[..., 1]) if kind == 'cross' else (c.v < 0.56).astype(float))

    return paint


def bow(length, depth, paint, recurve=0.0, radius=0.018):
    """limbs bend back towards the string, which runs behind"""
    z = np.linspace(-1, 1, 9)
    bend = depth * (np.abs(z) ** 1.8) - recurve * np.clip(np.abs(z) - 0.75, 0, 1) * 4 * depth
    rings = [
        (0, b, h * length / 2, radius * (1.15 - 0.5 * abs(h)), radius * (1.2 - 0.5 * abs(h)), radius) for h, b in zip(z, bend)
    ]
    line = tube([(0, bend[-1], end * length / 2, 0.006, 0.006, 0.006) for end in (-1, 0, 1)])
    string = piece(line, plain('efe6d0'), (3, 0), (3, 0), 0.25, thick=1.8)
    string.bones = ['cloth']  # moves its middle; archers wear no cloak
    return [piece(tube(rings), paint, (5, 0), (3, [0, 2, 4, 6, 8]), 0.6), string, *arrow()]


ARROW = np.array([-0.030, -0.004, -0.34])  # its nock while the hand that holds the bow holds it, too


def arrow(length=0.88):
    """the next one, along the bow; clips.py lays it on the string"""
    at = lambda z, r: tuple(ARROW + Z * z) + (r, r, r)
    shaft = tube([at(0, 0.009), at(length - 0.06, 0.009), at(length - 0.06, 0.020), at(length, 0)])
    vane = lambda s, v, o: ARROW + np.stack([s * 0.026 * np.sin(PI * np.clip(v + 0.1, 0, 1)) + o, s * 0.010 + 0 * v, 0.02 + 0.13 * v + 0 * s], -1)
    paint = lambda c: mix(wood('c9a46a')(c), STEEL(c), step(length - 0.06, length - 0.05, c.z - ARROW[2]))
    parts = [piece(shaft, paint, (3, 0), (3, [0, 1, 3]), 0.4, thick=1.8), piece(sheet(vane, 0.004), plain('efe6d0'), (4, 2), (2, 1), 0.6)]
    for p in parts:
        p.bones = ['collar_l']
    return parts


def gun(*sections, paint, p=3.0, near=(4, 0), size=0.9, far=None):
    """sections along the barrel: (place, half width, upwards, downwards[, lift])"""
    rings = [(0, -(q[4] if len(q) > 4 else 0), q[0], q[1], q[2], q[3]) for q in sections]
    rings = [(0, rings[0][1], rings[0][2], 0, 0, 0), *rings, (0, rings[-1][1], rings[-1][2] + 0.002, 0, 0, 0)]
    return piece(tube(rings, p=p, phase=PI / 4), paint, near, (4, far or [1, len(rings) // 2, len(rings) - 2]), size)


def barrel(frm, to, radius=0.018, lift=0.05, paint=IRON, far=(3, [1, 2])):
    return rod(frm, to, radius, paint, y=-lift, size=0.5, far=far)


# ---------- tools ----------
def axe_head(z, reach, tall, paint=STEEL, thick=0.020, back=0.05):
    rings = [
        (0, back, z, 0, 0, 0),
        (0, back, z, thick, tall * 0.35, tall * 0.35),
        (0, 0, z, thick * 1.2, tall * 0.42, tall * 0.42),
        (0, -reach * 0.55, z, thick * 0.8, tall * 0.6, tall * 0.5),
        (0, -reach, z, 0.003, tall * 1.1, tall * 0.9),
    ]
    return piece(tube(rings, ey=Z), paint, (4, 0), (4, [1, 4]), 1.0, thick=1.2)


@prop('wood-axe')
def _():
    return [rod(-0.30, 0.52, 0.020), axe_head(0.44, 0.17, 0.085)]


@prop('bronze-axe')
def _():
    return [rod(-0.16, 0.58, 0.021, OAK), axe_head(0.50, 0.20, 0.105, BRONZE), rod(-0.08, 0.08, 0.026, CORD, far=None)]


@prop('pick')
def _():
    arch = lambda g: tube(
        [(0, g * y, 0.50 - 0.9 * y * y, w, w, w) for y, w in ((0.0, 0.030), (0.10, 0.026), (0.20, 0.018), (0.29, 0.0))], ey=Z
    )
    return [
        rod(-0.30, 0.55, 0.021),
        piece(arch(-1), IRON, (4, 0), (3, [0, 3]), 1.0),
        piece(arch(1), IRON, (4, 0), (3, [0, 3]), 1.0),
    ]


@prop('hammer')
def _():
    return [rod(-0.10, 0.32, 0.019), piece(box((0, -0.01, 0.30), (0.040, 0.085, 0.040)), IRON, (4, 0), (4, [1, 2]), 1.0)]


@prop('field-hoe')
def _():
    blade = tube(
        [
            (0, 0.02, 0.80, 0.022, 0.022, 0.022),
            (0, -0.05, 0.79, 0.05, 0.012, 0.012),
            (0, -0.20, 0.70, 0.085, 0.008, 0.008),
            (0, -0.21, 0.69, 0, 0, 0),
        ],
        ey=Z,
    )
    return [rod(-0.40, 0.82, 0.019), piece(blade, IRON, (4, 0), (4, [0, 2]), 1.0)]


@prop('shovel')
def _():
    blade = tube(
        [
            (0, 0, 0.78, 0.02, 0.02, 0.02),
            (0, -0.02, 0.84, 0.09, 0.016, 0.016),
            (0, -0.01, 1.04, 0.085, 0.012, 0.012),
            (0, 0, 1.12, 0, 0, 0),
        ]
    )
    return [rod(-0.45, 0.80, 0.020), piece(blade, IRON, (5, 0), (4, [1, 3]), 1.0)]


@prop('scythe')
def _():
    blade = tube(
        [(0, -y, 0.92 - 0.5 * y * y, 0.008, w, w) for y, w in ((0.0, 0.03), (0.2, 0.045), (0.45, 0.035), (0.66, 0.0))], ey=Z
    )
    return [rod(-0.60, 0.95, 0.020), piece(blade, STEEL, (4, 0), (3, [0, 1, 3]), 1.0), rod(-0.02, 0.02, 0.03, DARK, far=None)]


# ---------- cutting and hitting ----------
@prop('gladius')
def _():
    return sword(0.60, 0.034, 0.060)


@prop('longsword')
def _():
    return sword(0.98, 0.030, 0.115, hilt=IRON, grip=0.20)


@prop('side-sword')
def _():
    basket = piece(
        tube([(0, -0.05, -0.05, 0.01, 0.01, 0.01), (0, -0.075, 0.0, 0.045, 0.012, 0.012), (0, -0.03, 0.055, 0.05, 0.03, 0.02)]),
        BRONZE,
        (5, 0),
        None,
        0.8,
    )
    return [*sword(0.94, 0.021, 0.10), basket]


@prop('sabre')
def _():
    return sword(0.88, 0.026, 0.06, curve_=0.16)


@prop('stone-club')
def _():
    rings = [
        (0, 0, t, w, w, w)
        for t, w in (
            (-0.16, 0),
            (-0.15, 0.026),
            (0.10, 0.026),
            (0.40, 0.052),
            (0.66, 0.084),
            (0.80, 0.080),
            (0.87, 0.045),
            (0.885, 0),
        )
    ]
    studs = (
        lambda c: band((c.u * 5 + 0.5 * np.floor(c.z / 0.12)) % 1 - 0.5, 0.07, 0.03)
        * band(c.z % 0.12 - 0.06, 0.016)
        * (c.z > 0.42)
    )
    return [piece(rough(tube(rings), 0.012, 12), layered(OAK, ('efe2c4', studs, 0.006))[0], (7, 0), (4, [1, 3, 5, 7]))]


@prop('great-club')
def _():
    rings = [
        (0, 0.02 * np.sin(t * 4), t, w, w, w)
        for t, w in (
            (-0.26, 0),
            (-0.25, 0.034),
            (0.10, 0.034),
            (0.50, 0.066),
            (0.82, 0.125),
            (1.00, 0.120),
            (1.10, 0.07),
            (1.12, 0),
        )
    ]
    stone = tube(
        [
            (0, -0.06, 0.92, 0, 0, 0),
            (0, -0.09, 0.92, 0.09, 0.10, 0.10),
            (0, -0.20, 0.92, 0.05, 0.06, 0.06),
            (0, -0.23, 0.92, 0, 0, 0),
        ],
        ey=Z,
    )
    return [
        piece(rough(tube(rings), 0.022, 9), DARK, (7, 0), (4, [1, 3, 5, 7])),
        piece(stone, FLINT, (6, 0), (4, [1, 2]), 1.0),
        rod(0.80, 0.84, 0.135, CORD, size=0.8, far=None),
    ]


# ---------- poles ----------
@prop('flint-spear')
def _():
    return [rod(-0.80, 0.92, 0.021, OAK), leaf(0.88, 0.32, 0.060, FLINT, 0.020), rod(0.82, 0.92, 0.030, CORD, far=None)]


@prop('dory')
def _():
    return [rod(-0.95, 0.90, 0.021), leaf(0.84, 0.38, 0.062), rod(-1.02, -0.93, 0.026, BRONZE, far=None)]


@prop('sarissa')
def _():
    return [rod(-1.05, 1.95, 0.022), leaf(1.88, 0.36, 0.052), rod(-1.20, -1.03, 0.030, BRONZE, far=None)]


@prop('pike')
def _():
    return [rod(-1.05, 1.90, 0.021, OAK), leaf(1.83, 0.30, 0.036), rod(1.55, 1.87, 0.026, IRON, far=None)]


@prop('halberd')
def _():
    return [rod(-0.85, 1.22, 0.022, OAK), leaf(1.18, 0.42, 0.030, STEEL), axe_head(1.08, 0.26, 0.14, thick=0.018, back=0.16)]


@prop('short-spear')
def _():
    return [rod(-0.75, 0.98, 0.020), leaf(0.92, 0.32, 0.055)]


@prop('iron-lance')
def _():
    pennon = sheet(
        lambda s, v, o: np.stack([o + 0.02 * np.sin(v * 7), 0.02 + 0.42 * v, 1.62 + s * 0.10 * (1 - 0.75 * v) - 0.05 * v], -1),
        0.01,
    )
    return [rod(-0.95, 1.86, 0.022), leaf(1.80, 0.34, 0.045), piece(pennon, cloth('d9c9a6'), (4, 2), (2, 1), 0.8, thick=1.0)]


@prop('couched-lance')
def _():
    rings = [
        (0, 0, t, w, w, w)
        for t, w in (
            (-0.70, 0),
            (-0.69, 0.028),
            (-0.10, 0.032),
            (0.10, 0.032),
            (0.16, 0.085),
            (0.24, 0.050),
            (1.80, 0.022),
            (1.82, 0),
        )
    ]
    spiral = ('f0e8d4', lambda c: (np.sin(2 * PI * (c.u + c.z / 0.42)) > 0) * (c.z > 0.24), 0)
    return [piece(tube(rings), layered(cloth('6e5038'), spiral)[0], (6, 0), (4, [1, 4, 6]), 0.6), leaf(1.76, 0.22, 0.030)]


@prop('flint-javelin')
def _():
    return [rod(-0.62, 0.72, 0.017, OAK), leaf(0.68, 0.22, 0.040, FLINT, 0.016, 0.018)]


@prop('bronze-javelin')
def _():
    return [
        rod(-0.62, 0.76, 0.016),
        leaf(0.71, 0.24, 0.040, BRONZE, 0.012, 0.018),
        rod(-0.06, 0.08, 0.021, plain('b03a2e'), far=None),
    ]


@prop('fire-javelin')
def _():
    burnt = lambda c: mix(OAK(c), colour('1e1612'), step(0.45, 0.70, c.z))
    return [
        piece(
            tube([(0, 0, z, r, r, r) for z, r in ((-0.68, 0), (-0.67, 0.019), (0.60, 0.020), (0.92, 0))]),
            burnt,
            (5, 0),
            (3, [1, 2, 3]),
            0.6,
        )
    ]


# ---------- throwing and shooting ----------
@prop('sling')
def _():
    strap = piece(
        tube([(0, 0, 0, 0.010, 0.010, 0.010), (0, 0.01, 0.46, 0.009, 0.009, 0.009)]),
        leather('6a3d1e'),
        (3, 0),
        (3, 0),
        0.4,
        thick=1.8,
    )
    pocket = piece(
        tube([(0, 0, 0.43, 0, 0, 0), (0, 0, 0.47, 0.045, 0.05, 0.045), (0, 0, 0.55, 0.050, 0.055, 0.050), (0, 0, 0.60, 0, 0, 0)]),
        lambda c: mix(leather('8a5a30')(c), colour('c9c4ba'), step(0.50, 0.52, c.z)),
        (6, 0),
        (4, [1, 3]),
        1.0,
    )
    return [strap, pocket]


@prop('throwing-stone')
def _():
    return [
        piece(
            rough(
                tube([(0, -0.02, z, r, r, r) for z, r in ((-0.095, 0), (-0.07, 0.07), (0.0, 0.105), (0.07, 0.08), (0.10, 0))]),
                0.02,
                14,
            ),
            FLINT,
            (7, 0),
            (5, [1, 2, 3]),
            1.0,
        )
    ]


@prop('grenade')
def _():
    ball = tube(
        [
            (0, -0.03, z, r, r, r)
            for z, r in ((-0.06, 0), (-0.04, 0.055), (0.02, 0.082), (0.075, 0.058), (0.09, 0.020), (0.125, 0.018), (0.13, 0))
        ]
    )
    return [
        piece(
            ball, lambda c: mix(metal('3a3d42', 0.1)(c), colour('ffb040'), step(0.105, 0.11, c.z)), (7, 0), (5, [1, 2, 4, 6]), 1.0
        )
    ]


@prop('grenade-satchel')
def _():
    return [
        piece(
            box((0, 0, 0), (0.085, 0.045, 0.075)),
            layered(leather('5a3418'), ('d8b060', lambda c: band(np.hypot(c.x, c.z), 0.018), 0))[0],
            (4, 0),
            (4, [1, 2]),
            1.0,
            thick=1.1,
        )
    ]


@prop('self-bow')
def _():
    return bow(1.16, 0.16, OAK)


@prop('composite-bow')
def _():
    return bow(1.10, 0.20, layered(leather('8a3a22'), ('e8cf90', lambda c: band(np.abs(c.z) - 0.30, 0.03), 0))[0], 0.35, 0.021)


@prop('longbow')
def _():
    return bow(1.66, 0.17, wood('c08a4c'))


@prop('crossbow')
def _():
    prod = tube(
        [
            (x, -0.04, 0.46 - 0.9 * x * x, w, w, w)
            for x, w in ((-0.40, 0.008), (-0.2, 0.018), (0, 0.024), (0.2, 0.018), (0.40, 0.008))
        ],
        ex=Z,
        ey=Y,
    )
    string = tube([(x, -0.05, z, 0.006, 0.006, 0.006) for x, z in ((-0.40, 0.32), (0, 0.16), (0.40, 0.32))], ex=Z, ey=Y)
    stock = gun((-0.36, 0.026, 0.030, 0.060), (-0.10, 0.026, 0.034, 0.040), (0.46, 0.028, 0.034, 0.030), paint=ASH)
    return [stock, piece(prod, IRON, (4, 0), (3, [0, 2, 4]), 0.8), piece(string, plain('efe6d0'), (3, 0), None, 0.3)]


@prop('matchlock')
def _():
    return [
        gun(
            (-0.40, 0.026, 0.03, 0.085, -0.04),
            (-0.12, 0.026, 0.035, 0.045, -0.01),
            (0.10, 0.030, 0.04, 0.035, 0.01),
            (0.80, 0.024, 0.026, 0.024, 0.02),
            paint=wood('8a5426'),
        ),
        barrel(0.0, 1.02, 0.020, 0.052),
    ]


def _rifle(length, stock='96602f', bayonet=True):
    parts = [
        gun(
            (-0.36, 0.026, 0.035, 0.085, -0.05),
            (-0.12, 0.026, 0.035, 0.050, -0.02),
            (0.12, 0.032, 0.040, 0.040, 0.02),
            (length * 0.72, 0.024, 0.028, 0.028, 0.03),
            paint=wood(stock),
        ),
        barrel(0.0, length, 0.018, 0.055),
    ]
    if bayonet:
        parts.append(
            piece(
                tube(
                    [
                        (0, -0.03, length - 0.06, 0.012, 0.020, 0.020),
                        (0, -0.03, length + 0.30, 0.008, 0.018, 0.014),
                        (0, -0.03, length + 0.42, 0, 0, 0),
                    ]
                ),
                STEEL,
                (4, 0),
                (3, [0, 2]),
                0.8,
            )
        )
    return parts


@prop('rifle')
def _():
    return _rifle(0.96, '8a4a24')


@prop('ww-rifle')
def _():
    return _rifle(0.86)


@prop('carbine')
def _():
    return _rifle(0.66, bayonet=False)


BLACK, OLIVE = metal('43484f', 0.1), cloth('5f6a3c')


@prop('assault-rifle')
def _():
    magazine = piece(box((0, 0.10, 0.12), (0.022, 0.085, 0.036)), BLACK, (4, 0), None, 0.8)
    return [
        gun(
            (-0.34, 0.024, 0.05, 0.07),
            (-0.10, 0.024, 0.035, 0.03),
            (0.0, 0.030, 0.055, 0.045),
            (0.26, 0.030, 0.055, 0.035),
            (0.48, 0.028, 0.040, 0.030),
            paint=BLACK,
        ),
        barrel(0.46, 0.66, 0.015, 0.01),
        magazine,
        piece(box((0, -0.085, 0.14), (0.018, 0.024, 0.06)), plain('26292d'), (4, 0), None, 0.6),
    ]


@prop('lmg')
def _():
    drum = piece(
        tube(
            [
                (0, -0.075, 0.10, 0, 0, 0),
                (0, -0.075, 0.10, 0.095, 0.095, 0.095),
                (0, -0.13, 0.10, 0.095, 0.095, 0.095),
                (0, -0.13, 0.10, 0, 0, 0),
            ],
            ey=Z,
        ),
        BLACK,
        (8, 0),
        (5, [1, 2]),
        0.8,
        thick=1.1,
    )
    return [
        gun((-0.36, 0.026, 0.03, 0.085, -0.02), (-0.06, 0.028, 0.04, 0.05), (0.20, 0.034, 0.05, 0.045), paint=wood('7a4a24')),
        rod(0.16, 0.82, 0.046, BLACK, y=-0.01, size=0.5),
        rod(0.80, 0.92, 0.022, BLACK, y=-0.01, far=None),
        drum,
    ]


@prop('modern-lmg')
def _():
    return [
        gun(
            (-0.36, 0.026, 0.045, 0.075),
            (-0.06, 0.030, 0.05, 0.05),
            (0.36, 0.036, 0.06, 0.045),
            (0.52, 0.030, 0.04, 0.03),
            paint=BLACK,
        ),
        barrel(0.50, 0.92, 0.018, 0.01),
        piece(box((0.01, 0.105, 0.14), (0.065, 0.065, 0.07)), OLIVE, (4, 0), (4, [1, 2]), 0.8, thick=1.1),
    ]


@prop('tripod-mg')
def _():
    leg = lambda x, z: piece(
        tube([(0, 0.04, 0.30, 0.018, 0.018, 0.018), (x, 0.56, z, 0.015, 0.015, 0.015)], ey=Z), IRON, (3, 0), (3, 0), 0.4
    )
    return [
        gun((-0.14, 0.045, 0.06, 0.06), (0.18, 0.050, 0.065, 0.065), paint=BRONZE),
        rod(0.16, 0.80, 0.062, metal('7f8a70', 0.1), y=-0.01, size=0.6),
        rod(0.80, 0.94, 0.026, BLACK, y=-0.01, far=None),
        leg(-0.28, 0.52),
        leg(0.28, 0.52),
        leg(0.0, -0.12),
    ]


def _tube(frm, to, radius, paint, grip=True):
    """on the shoulder: the grip hangs below it"""
    parts = [
        piece(
            tube(
                [
                    (0, -0.10, z, r, r, r)
                    for z, r in (
                        (frm, 0),
                        (frm, radius * 1.35),
                        (frm + 0.08, radius),
                        (to - 0.08, radius),
                        (to, radius * 1.25),
                        (to + 0.002, radius * 0.7),
                        (to - 0.06, 0),
                    )
                ]
            ),
            paint,
            (8, 0),
            (5, [1, 2, 3, 4]),
            0.8,
            thick=1.15,
        )
    ]
    return parts + ([piece(box((0, -0.02, 0.0), (0.018, 0.055, 0.024)), BLACK, (4, 0), None, 0.5)] if grip else [])


@prop('bazooka')
def _():
    return [
        *_tube(-0.62, 0.72, 0.058, layered(OLIVE, ('e0c040', lambda c: band(c.z - 0.45, 0.02), 0))[0]),
        piece(box((0, -0.12, 0.22), (0.012, 0.09, 0.012)), BLACK, (4, 0), None, 0.4),
    ]


@prop('launcher')
def _():
    sight = piece(box((0.085, -0.12, 0.12), (0.045, 0.07, 0.10)), BLACK, (4, 0), (4, [1, 2]), 0.8, thick=1.1)
    return [
        *_tube(
            -0.56,
            0.66,
            0.075,
            layered(cloth('8f8a5e'), ('2a2d30', lambda c: band(c.z + 0.50, 0.05) + band(c.z - 0.60, 0.05), 0))[0],
        ),
        sight,
    ]


def glow(text):
    return lambda c: np.concatenate([c.flat(text)[..., :3] * 1.3, c.flat(text)[..., 3:]], -1)


PALE = metal('c9d0d6', 0.1)


@prop('laser-rifle')
def _():
    lit = (glow('d2f6fa'), lambda c: band(c.y + 0.02, 0.012) * band(c.z - 0.22, 0.16), 0)
    return [
        gun(
            (-0.30, 0.026, 0.055, 0.075),
            (-0.05, 0.030, 0.05, 0.045),
            (0.05, 0.042, 0.070, 0.055),
            (0.44, 0.040, 0.060, 0.045),
            (0.50, 0.026, 0.03, 0.03),
            (0.72, 0.022, 0.026, 0.026),
            paint=layered(PALE, lit)[0],
        ),
        piece(
            tube([(0, 0, 0.70, 0.036, 0.036, 0.036), (0, 0, 0.80, 0.032, 0.032, 0.032), (0, 0, 0.805, 0, 0, 0)]),
            glow('d2f6fa'),
            (6, 0),
            (4, 0),
            0.8,
        ),
    ]


@prop('pulse-gun')
def _():
    hoops = (glow('ffa03c'), lambda c: band(c.z % 0.12 - 0.06, 0.022), 0)
    return [
        gun((-0.22, 0.04, 0.06, 0.07), (0.0, 0.055, 0.075, 0.075), (0.30, 0.055, 0.075, 0.075), paint=metal('59616b', 0.1)),
        rod(0.28, 0.84, 0.056, layered(IRON, hoops)[0], size=0.8),
        piece(box((0, 0.12, 0.12), (0.06, 0.06, 0.09)), PALE, (4, 0), (4, [1, 2]), 0.8, thick=1.1),
    ]


@prop('plasma-launcher')
def _():
    coil = (glow('e2ffd8'), lambda c: band(c.z - 0.40, 0.10) * (np.sin(c.u * 2 * PI * 4) > -0.2), 0)
    return [
        *_tube(-0.50, 0.70, 0.088, layered(metal('8d969f', 0.1), coil)[0]),
        piece(tube([(0, -0.10, 0.66, 0.07, 0.07, 0.07), (0, -0.10, 0.72, 0, 0, 0)]), glow('e2ffd8'), (8, 0), (5, 0), 0.6),
    ]


# ---------- shields ----------
@prop('bronze-round-shield')
def _():
    return [disc(0.30, device('rings', 0.30, rim=BRONZE, figure='e0a548'), 0.05)]


@prop('hoplon')
def _():
    return [disc(0.41, device('star', 0.41), 0.09)]


@prop('buckler')
def _():
    return [disc(0.27, device('rays', 0.27, figure='e8e4d8', rim=STEEL), 0.045, near=12)]


@prop('wicker-shield')
def _():
    return [disc(0.30, device('weave', 0.42, 'c9a060', OWNER, leather('7a4d28')), 0.04, tall=1.45)]


def _board(half, tall, low, curve_, paint, taper=0.0, z=0.0, far=(3, 2), near=(5, 4)):
    """a shield cut from one bent board"""

    def mid(s, v, o):
        h = tall * (1 - v) - low * v
        w = half * np.clip(1 - taper * np.clip(v - 0.35, 0, 1) ** 1.6 * 2.1, 0.03, 1)
        return np.stack([s * w, -0.05 + curve_ * s * s - o, z + h + 0 * s], -1)

    return piece(sheet(mid, 0.03), paint, (near[0] * 2, near[1]), (far[0] * 2, far[1]), 1.0, thick=1.0)


@prop('scutum')
def _():
    def paint(c):
        edge = np.maximum(band(np.abs(c.x) - 0.275, 0.02), band(np.abs(c.z - 0.02) - 0.50, 0.02))
        wings = band(np.abs(c.z - 0.02) - np.abs(c.x) * 0.8 - 0.10, 0.028) * (np.abs(c.x) > 0.03)
        col = mix(
            mix(cloth(OWNER)(c), colour('f0c860'), np.clip(wings, 0, 1)),
            BRONZE(c),
            np.clip(edge + step(0.085, 0.08, np.hypot(c.x, c.z - 0.02)), 0, 1),
        )
        return mix(leather('8a5a30')(c), col, (c.u < 0.5).astype(float))

    return [_board(0.30, 0.54, 0.50, 0.13, paint)]


@prop('shield')
def _():
    def paint(c):
        cross = np.maximum(band(c.x, 0.035), band(c.z - 0.10, 0.035))
        return mix(leather('7a4d28')(c), mix(cloth(OWNER)(c), colour('f4ecd8'), cross), (c.u < 0.5).astype(float))

    return [_board(0.25, 0.30, 0.42, 0.07, paint, 1.0)]


@prop('pavise')
def _():
    def paint(c):
        edge = np.maximum(band(np.abs(c.x) - 0.26, 0.022), band(np.abs(c.z + 0.04) - 0.50, 0.022))
        ridge = band(c.x, 0.05)
        col = mix(mix(cloth(OWNER)(c), colour('f0e2bc'), np.clip(edge, 0, 1)), colour('c8a860'), 0.8 * ridge)
        return mix(wood('8a5a30')(c), col, (c.u < 0.5).astype(float))

    board = _board(0.28, 0.48, 0.56, 0.05, paint)
    turned = board.surface

    def behind(u, v):  # worn on the back, its face outwards
        return turned(u, v) * np.array([-1, -1, 1]) + np.array([0, 0.17, 0.22])

    behind.t = turned.t
    return [piece(behind, paint, board.near, board.far, 1.0, thick=1.0)]


# ---------- loads ----------
BACK = np.array([0, 0.23, 0.26])


def straps():
    """from the load over both shoulders into the fists, which the clip `carry` holds there, and a loose end"""
    path = curve(
        [0, 0.25, 0.45, 0.65, 0.80, 1],
        [(0.12, 0.21, 0.34), (0.135, 0.10, 0.425), (0.15, 0.0, 0.435), (0.20, -0.10, 0.41), (0.22, -0.15, 0.36), (0.22, -0.165, 0.22)],
    )

    def one(g):
        def mid(s, v, off):
            P = path(v)
            out = unit(P - (0, 0.03, 0.22))
            return np.stack([g * (P[..., 0] + 0.024 * s), P[..., 1] + 0 * s, P[..., 2] + 0 * s], -1) + out * (g, 1, 1) * np.asarray(off)[..., None]

        return piece(sheet(mid, 0.016), leather('6a4a2c'), (4, 7), (2, 4), 0.5, thick=1.0)

    return [one(1), one(-1)]


@prop('logs')
def _():
    ends = ('e0bd84', lambda c: step(0.30, 0.305, np.abs(c.x)), 0)
    log = lambda y, z, r, w: piece(
        tube([(x, BACK[1] + y, BACK[2] + z, q, q, q) for x, q in ((-w, 0), (-w, r), (w, r), (w, 0))], ex=Y, ey=Z),
        layered(wood('7a5230'), (ends[0], lambda c: step(w - 0.006, w - 0.002, np.abs(c.x)), 0))[0],
        (7, 0),
        (5, [1, 2]),
        0.8,
        thick=1.1,
    )
    return [log(0.0, 0.0, 0.075, 0.40), log(0.13, -0.03, 0.070, 0.36), log(0.06, 0.12, 0.072, 0.38), *straps()]


def _basket(heap, lumps, weave='cf9c55'):
    x, y, z = 0, BACK[1], BACK[2] - 0.06
    rings = [
        (x, y, z + h, r, r * 0.8, r * 0.8)
        for h, r in ((-0.20, 0), (-0.20, 0.13), (0.0, 0.175), (0.15, 0.20), (0.165, 0.19), (0.12, 0.16))
    ]
    cane = lambda c: mix(
        c.flat(weave), colour('8a5c28'), 0.45 * (np.sign(np.sin(c.u * 2 * PI * 14)) * np.sign(np.sin(c.z * 2 * PI / 0.06)) > 0)
    )
    top = tube([(x, y, z + h, r, r * 0.8, r * 0.8) for h, r in ((0.10, 0.18), (0.15, 0.175), (0.22, 0.12), (0.25, 0))])
    bump = lambda c: lumps * np.abs(np.sin(c.x * 40) * np.sin((c.y - y) * 40)) ** 0.5
    return [
        piece(tube(rings), cane, (9, 0), (6, [1, 3, 5]), 0.8, thick=1.05),
        piece(rough(top, lumps, 16), heap, (8, 0), (5, [0, 2, 3]), 1.2, bump, thick=1.05),
        *straps(),
    ]


@prop('food')
def _():
    fruit = lambda c: mix(c.flat('d8452a'), colour('e8b53c'), step(0.0, 0.3, noise(c.P, 15, 9)))
    return _basket(fruit, 0.02)


@prop('stone')
def _():
    return _basket(lambda c: mix(c.flat('b9b4aa'), colour('7d7870'), step(-0.1, 0.3, noise(c.P, 18, 9))), 0.035)


@prop('gold')
def _():
    return _basket(lambda c: mix(c.flat('ffcf3a'), colour('a87418'), step(0.0, 0.5, noise(c.P, 20, 9))), 0.03, '9a6a3a')


@prop('iron')
def _():
    return _basket(lambda c: mix(c.flat('8a5a44'), colour('4a4a52'), step(-0.1, 0.2, noise(c.P, 18, 9))), 0.035, '9a6a3a')


# ---------- the files ----------
def write_kit(folder, size=1024):
    """every prop with its far form, and their common atlas; returns the triangle counts"""
    from PIL import Image

    from shapes import paint as paint_atlas
    from shapes import tidy

    kit = {name: make() for name, make in KIT.items()}
    everything = [p for parts in kit.values() for p in parts]
    pack(everything, size)
    picture = paint_atlas(everything, np.full((size * 2, size * 2), 0.86), size, 2, 0.01)[::-1]
    picture[..., 3] = 1 - picture[..., 3]
    Image.fromarray((picture * 255 + 0.5).astype(np.uint8), 'RGBA').save(
        f'{folder}/prop-atlas.webp', quality=92, method=6, exact=True
    )
    counts = {}
    for name, parts in kit.items():
        counts[name] = []
        for detail, ending in (('near', ''), ('far', '-far')):
            meshes = []
            for p in parts:
                if getattr(p, detail):
                    m = tidy(build([p], detail, size))
                    m['gloss'] = np.full(len(m['v']), getattr(p.paint, 'gloss', 0.0))
                    m['bone'] = np.full(len(m['v']), BONES.index(p.bones[0]) if p.bones else 0)
                    if p.bones == ['cloth']:  # the string's ends stay with the bow
                        m['bone'] *= np.abs(m['v'][:, 2]) < 0.01
                    meshes.append(m)
            starts = np.cumsum([0] + [len(m['v']) for m in meshes])
            v, n, uv, gloss, bone = (np.concatenate([m[k] for m in meshes]) for k in ('v', 'n', 'uv', 'gloss', 'bone'))
            f = np.concatenate([m['f'] + s for m, s in zip(meshes, starts)])
            v, n = to_game(v), unit(to_game(n))
            if name in FLIPPED:
                v, n = v * [-1, -1, 1], n * [-1, -1, 1]
            stem = name if name in ('shield', 'wicker-shield') else 'kit-' + name
            surface = {'position': v, 'normal': n, 'uv': uv * [1, -1] + [0, 1], 'uv2': np.stack([1 - gloss, 0 * gloss], -1), 'indices': f}
            if bone.any():  # 0 is the hand that holds it
                surface['bones'] = bone[:, None] * [1, 0, 0, 0]
            models.write(f'{folder}/{stem}{ending}.glb', surface)
            counts[name].append(len(f))
    return counts
