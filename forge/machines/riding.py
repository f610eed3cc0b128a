"""How horses and their riders move: bones, weights and clips of the rigged set in view/units/baked/horse.

Everything here is in the frame of the joined horse and rider: +X ahead, +Y up, +Z to the right; metres of a life-sized animal.
A clip has 32 rows; a bone takes two pixels of a row, its turn (x, y, z, w) and its move, as people's clips do.
"""
import json
import sys
from pathlib import Path

import numpy as np

import hulls
from animals import REINS, SEAT, astride

sys.path.append(str(Path(__file__).resolve().parents[1] / 'people'))
from shapes import to_game, unit  # noqa: E402
from skeleton import BONES as PEOPLE, Skeleton, quaternion, solve  # noqa: E402

FRAMES = 32
LEGS = 'fl', 'fr', 'hl', 'hr'           # front and hind, left and right
# bone: what it hangs on, and its joint
BONES = {'body': (None, (0, .95, 0)), 'neck': ('body', (.38, 1.05, 0)), 'head': ('neck', (.74, 1.60, 0)), 'tail': ('body', (-.77, 1.08, 0))}
for leg in LEGS:
    x, z = (.42, -.125) if leg[0] == 'f' else (-.48, -.125)
    z = z if leg[1] == 'l' else -z
    knee, fetlock = ((.435, .45), (.42, .14)) if leg[0] == 'f' else ((-.56, .47), (-.535, .14))
    BONES |= {leg: ('body', (x, .90, z)), leg + '_low': (leg, (*knee, z)), leg + '_foot': (leg + '_low', (*fetlock, z))}
MAN = Skeleton()


def seated(joint):
    """A standing man's joint, on the horse."""
    x, z = MAN.joint[joint][0], MAN.joint[joint][2]
    return SEAT[2], (z - MAN.joint['hips'][2]) * .85 + SEAT[1], -x * .85


BONES |= {'seat': ('body', seated('hips')), 'chest': ('seat', seated('spine')), 'face': ('chest', seated('head')),
          'arm_l': ('chest', seated('shoulder_l')), 'arm_r': ('chest', seated('shoulder_r')), 'weapon': ('arm_r', seated('hand_r'))}
NAMES = list(BONES)


def smooth(x, a, b):
    t = np.clip((x - a) / (b - a), 0, 1)
    return t * t * (3 - 2 * t)


def horse_weights(place, part):
    """place: in the horse's own file, which looks along +Z."""
    x, y, side = place[:, 2], place[:, 1], place[:, 0]
    W = np.zeros((len(place), len(NAMES)))
    along = ((x - .36) * .59 + (y - 1.05) * .81) / .6
    neck = smooth(along, .05, .50) * (x > .27)
    head = smooth(along, .90, 1.06) * (x > .6)
    tail = smooth(-x, .77, .86)
    for bone, w in (('head', head), ('neck', neck * (1 - head)), ('tail', tail * (1 - neck)), ('body', (1 - neck) * (1 - tail))):
        W[:, NAMES.index(bone)] = w
    for leg in LEGS:
        m = (part == 4) & ((x > 0) == (leg[0] == 'f')) & ((side > 0) == (leg[1] == 'l'))
        low, foot = 1 - smooth(y, .42, .50), 1 - smooth(y, .11, .17)
        W[m] = 0
        for bone, w in ((leg, 1 - low), (leg + '_low', low * (1 - foot)), (leg + '_foot', foot)):
            W[m, NAMES.index(bone)] = w[m]
    return strongest(W)


def strongest(W):
    """Four bones of a corner and their shares."""
    best = np.argsort(-W, axis=1, kind='stable')[:, :4]
    w = np.take_along_axis(W, best, 1)
    return dict(bones=best * (w > 0), weights=w / w.sum(1, keepdims=True))


def with_reins(mesh):
    """A rider as he is dressed, with his left fist where the reins end."""
    ahead, side, up = REINS
    grip = np.array([side, SEAT[2] - ahead, up - SEAT[1]]) / .85 + (0, 0, MAN.joint['hips'][2])
    feet = {'foot_' + k: MAN.joint['foot_' + k] for k in 'lr'}
    R, t = solve(MAN, dict(feet, swing_r=(0, 0, 0), grip_l=grip, aim_l=np.array([0, 0, 1]), edge_l=np.array([0, -1, 0]), pole_l=np.array([.8, .5, -.6])))
    others = [not (bone.endswith('_l') and bone[:4] in ('shou', 'elbo', 'hand')) for bone in PEOPLE]
    R[others], t[others] = np.eye(3), 0
    bones = mesh['bones'].astype(int)
    place, normal = (mesh[k] @ np.array([[1, 0, 0], [0, 0, 1], [0, -1, 0]]) for k in ('position', 'normal'))
    share = mesh['weights'][..., None]
    place = (share * (np.einsum('njab,nb->nja', R[bones], place) + t[bones])).sum(1)
    normal = (share * np.einsum('njab,nb->nja', R[bones], normal)).sum(1)
    return dict(mesh, position=to_game(place), normal=to_game(unit(normal)))


def rider_weights(bones, weights):
    """From the bones of people on foot; below the hips he is one with the saddle."""
    to = {}
    for i, name in enumerate(PEOPLE):
        hand = name[-2:] if name[-2:] in ('_l', '_r') else ''
        arm = name.split('_')[0] in ('shoulder', 'elbow', 'hand')
        to[i] = NAMES.index('arm' + hand if arm else {'head': 'face', 'spine': 'chest', 'cloth': 'chest'}.get(name, 'seat'))
    W = np.zeros((len(bones), len(NAMES)))
    for j in range(4):
        np.add.at(W, (np.arange(len(W)), np.array([to[int(b)] for b in bones[:, j]])), weights[:, j])
    return strongest(W)


# ---- clips: each gives {bone: (turn ahead, turn aside, turn round)} in degrees and a move of the body at a moment from 0 to 1
def step(p, stance, reach, lift):
    """(shoulder, knee, foot) of a leg: straight and going back on the ground, bent on its way ahead."""
    p %= 1
    if p < stance:
        return reach * (1 - 2 * p / stance), 0, 0
    t = (p - stance) / (1 - stance)
    up = np.sin(np.pi * t)
    return reach * -np.cos(np.pi * t) + lift * .25 * up, -lift * up, -lift * .6 * np.sin(np.pi * min(1, t * 1.2))


def gait(starts, stance, reach, lift, bob, rock, nod, lean, beats):
    def pose(t):
        out = {}
        for leg, start in zip(LEGS, starts):
            a, b, c = step(t + start, stance, reach, lift)
            hind = leg[0] == 'h'
            out[leg], out[leg + '_low'], out[leg + '_foot'] = (a,), (b * (.85 if hind else 1),), (c,)
        w = 2 * np.pi * t
        out['body'] = (rock * np.sin(w),)
        out['neck'], out['head'] = (-nod * np.sin(w * beats + .6) - lean * .5,), (nod * .5 * np.sin(w * beats) + lean * .4,)
        out['tail'] = (-8 - lean * 1.5 + 4 * np.sin(w * beats), 0, 6 * np.sin(w))
        out['seat'] = (-rock * .6 * np.sin(w),)
        out['chest'] = (-lean - 2 * np.sin(w * beats),)
        out['face'] = (lean * .7,)
        return out, (0, bob * np.sin(w * beats + .9), 0)
    return pose


def idle(t):
    w = 2 * np.pi * t
    return {'neck': (-6 + 4 * np.sin(w), 0, 5 * np.sin(w + 1)), 'head': (3 * np.sin(w + .5),), 'tail': (-4, 0, 14 * np.sin(3 * w)),
            'fr': (2,), 'hl': (6,), 'hl_low': (-12,), 'hl_foot': (-14,), 'chest': (1.5 * np.sin(2 * w),), 'face': (0, 0, 12 * np.sin(w))}, (0, .004 * np.sin(2 * w), 0)


def die(t):
    """Down on its knees, then over on its side."""
    a, b = smooth(t, 0, .45), smooth(t, .25, .85)
    out = {'body': (-14 * a * (1 - b), 84 * b), 'neck': (-30 * a + 10 * b,), 'head': (12 * b,), 'chest': (-25 * a + 5 * b, 10 * b), 'seat': (0, 8 * b)}
    for leg in LEGS:
        f = leg[0] == 'f'
        out[leg], out[leg + '_low'] = (40 * a * (1 - .5 * b) if f else -12 * b,), (-85 * a * (1 - .6 * b) if f else 10 * b,)
    return out, (0, -.30 * a * (1 - b) - .69 * b, 0)


def blow(kind):
    def pose(t):
        out, move = idle(.1)
        back, hit = smooth(t, 0, .3) * (1 - smooth(t, .32, .45)), smooth(t, .32, .45) * (1 - smooth(t, .6, 1))
        out.update({'neck': (8 * back - 8 * hit,), 'body': (3 * back - 2 * hit,)})
        right = -max(back, hit)  # he stands side-on to whom he strikes
        if kind == 'lance':
            out.update({'chest': (6 * back - 20 * hit, 0, 25 * right), 'arm_r': (-25 * back + 55 * hit, 0, 45 * right), 'weapon': (-78 * max(back, hit) - 62 * hit + 25 * back,)})
        elif kind == 'gun':
            aim = smooth(t, 0, .2) * (1 - smooth(t, .7, 1))
            out.update({'chest': (5 * hit,), 'arm_r': (70 * aim + 8 * hit,), 'arm_l': (65 * aim,), 'weapon': (-70 * aim - 13 * hit,)})  # level, however the arm is raised
        else:
            out.update({'chest': (10 * back - 18 * hit, 8 * hit, 25 * right), 'arm_r': (150 * back + 45 * hit, -20 * hit, 45 * right), 'weapon': (-100 * back - 140 * hit,)})
        return out, move
    return pose


def charging(kind):
    run = gait((.50, .62, .0, .12), .30, 38, 75, .055, 5, 7, 20, 1)

    def pose(t):
        out, move = run(t)
        out.update({'lance': {'arm_r': (15,), 'weapon': (-88,)}, 'blade': {'arm_r': (75,), 'weapon': (-70,)}, 'gun': {}}[kind])
        return out, move
    return pose


def reach_length(degrees, stance):
    return 2 * np.sin(np.radians(degrees)) * .90 / stance


def clips(kind):
    """In the order that the game counts: (pose, seconds, metres a cycle, loops)."""
    return [(idle, 4.0, 0, True),
            (gait((.25, .75, .0, .50), .62, 21, 42, .008, 1, 4, 0, 2), .9, reach_length(21, .62), True),
            (gait((.0, .5, .5, .0), .46, 25, 58, .030, 0, 2, 5, 2), .65, reach_length(25, .46), True),
            (gait((.50, .62, .0, .12), .30, 36, 72, .050, 5, 7, 13, 1), .6, reach_length(36, .30), True),
            (blow(kind), 1.1, 0, False),
            (die, 1.2, 0, False),
            (charging(kind), .55, reach_length(38, .30), True)]


def turned(ahead=0, aside=0, round_=0):
    """ahead lifts what hangs down to the front; aside leans to the right; round turns to the left."""
    a, b, c = np.radians((ahead, aside, round_))
    Z = np.array([[np.cos(a), -np.sin(a), 0], [np.sin(a), np.cos(a), 0], [0, 0, 1]])
    X = np.array([[1, 0, 0], [0, np.cos(b), -np.sin(b)], [0, np.sin(b), np.cos(b)]])
    Y = np.array([[np.cos(c), 0, np.sin(c)], [0, 1, 0], [-np.sin(c), 0, np.cos(c)]])
    return X @ Y @ Z


def row(pose, move):
    """Every bone's turn and move of what is at rest."""
    done, out = {}, np.zeros((len(NAMES) * 2, 4))
    for i, (name, (parent, joint)) in enumerate(BONES.items()):
        R, joint = turned(*pose.get(name, ())), np.array(joint)
        t = joint - R @ joint
        if parent:
            P, p = done[parent]
            R, t = P @ R, P @ t + p
        else:
            t = t + move
        done[name] = R, t
        out[2 * i], out[2 * i + 1, :3] = np.round(quaternion(R) * 16384) / 16384, np.round(t * 8192) / 8192
    return out


KIND = {'hussar': 'blade', 'cuirassier': 'blade', 'dragoon': 'gun'}


def write_clips(folder, stored):
    rows, first = [], {}
    for kind in ('lance', 'blade', 'gun'):
        first[kind] = len(rows)
        for pose, _, _, loops in clips(kind):
            rows += [row(*pose(i / (FRAMES if loops else FRAMES - 1))) for i in range(FRAMES)]
    folder.mkdir(parents=True, exist_ok=True)
    stored.write_floats(folder / 'horse_motion.res', np.array(rows))
    riders = {}
    for rider in hulls.RIDERS:
        kind = KIND.get(rider, 'lance')
        slots = [dict(seconds=s, stride_m=round(float(m), 3), loop=loops) for _, s, m, loops in clips(kind)]
        riders[rider] = dict(first=first[kind], slots=slots, body_bone=NAMES.index('body'), rider_bone=NAMES.index('chest'), weapon_bone=NAMES.index('weapon'))
    (folder / 'horse.json').write_text(json.dumps(dict(frames=FRAMES, bones=NAMES, riders=riders), indent=1) + '\n')


def posed(bones, weights, row, place, normal):
    """What the shader does, for the sheets: corners in the joined frame."""
    out, turned_ = np.zeros_like(place), np.zeros_like(place)
    for j in range(4):
        b = bones[:, j].astype(int)
        q, t, w = row[2 * b], row[2 * b + 1, :3], weights[:, j:j + 1]

        def spin(v):
            u = 2 * np.cross(q[:, :3], v)
            return v + q[:, 3:] * u + np.cross(q[:, :3], u)
        out, turned_ = out + w * (spin(place) + t), turned_ + w * spin(normal)
    return out, turned_


def joined(place, normal, rider):
    """From a file that looks along +Z to the joined frame."""
    if rider:
        place, normal = astride(place, normal, MAN.joint['hips'][2])
    return place[:, [2, 1, 0]] * (1, 1, -1), normal[:, [2, 1, 0]] * (1, 1, -1)
