"""How people move: gaits, strokes, work and falls as curves for hips, chest, hands, feet and the held thing.

Life comes from delays: hips lead, the chest follows a moment later, the forearm and the cloak last, the head stays on the enemy.
A clip is a function (skeleton, t in 0..1, hold) -> controls of skeleton.solve."""
import numpy as np

from props import ARROW
from shapes import PI, X, Y, Z, unit
from skeleton import BONES, between, solve, tilt, turn

CONTACT = 0.42  # when every blow lands, in its own time; `warp` moves that to the second that the weapon asks for


def keys(t, *k):
    """eased curve through (time, value)"""
    T = np.array([a for a, _ in k], float)
    V = np.array([np.asarray(b, float) for _, b in k])
    i = int(np.clip(np.searchsorted(T, t, side='right') - 1, 0, len(T) - 2))

    def slope(n):
        if n in (0, len(T) - 1):
            return 0
        return (V[n + 1] - V[n - 1]) / (T[n + 1] - T[n - 1]) * ((V[n + 1] - V[n]) * (V[n] - V[n - 1]) >= 0)

    h = T[i + 1] - T[i]
    s = np.clip((t - T[i]) / h, 0, 1)
    return (
        V[i] * (1 + 2 * s) * (1 - s) ** 2
        + slope(i) * h * s * (1 - s) ** 2
        + V[i + 1] * s * s * (3 - 2 * s)
        + slope(i + 1) * h * s * s * (s - 1)
    )


def vec(*a):
    return np.array(a, float)


def swung(p, k, axis, zero, angle):
    """the held thing turns round an axis and cuts the way it goes; angle in degrees from the direction `zero`"""
    axis = unit(np.array(axis, float))
    d = unit(np.array(zero, float) - axis * (axis @ np.array(zero, float)))
    p['aim_' + k] = turn(axis, np.radians(angle)) @ d
    p['edge_' + k] = np.cross(axis, p['aim_' + k])


# ---------- legs and trunk ----------
def gait(s, t, stride, lift, bob, lean, stance, sway=1.0):
    """the left heel lands at 0"""
    p = {}
    w = 2 * PI * t
    for k, shift in (('l', 0), ('r', 0.5)):
        phase = (t + shift) % 1
        f = s.joint['foot_' + k]
        if phase < stance:
            q = phase / stance
            y = -stride / 2 + stride * q
            z = 0.06 * max(0, (q - 0.72) / 0.28) ** 1.5
            p['toe_' + k] = keys(q, (0, -20), (0.18, 0), (0.62, 0), (1, 42))  # heel first, flat, off the toes
        else:
            q = (phase - stance) / (1 - stance)
            y = stride / 2 - stride * q * q * (3 - 2 * q)
            z = 0.06 * (1 - q) + lift * np.sin(PI * q) * (1 - 0.25 * q)
            p['toe_' + k] = keys(q, (0, 42), (0.35, 22 + 60 * lift), (0.75, -12), (1, -20))
        p['foot_' + k] = vec(f[0] * 0.8, f[1] + y, f[2] + z)
    c, twice = np.cos(w), np.cos(2 * w)
    p['move'] = vec(0.024 * sway * np.sin(w + 0.35), -0.01, -0.045 - bob * twice)
    p['hips'] = tilt(lean * 0.4, -3.5 * sway * np.sin(w + 0.3), -9 * c)  # the pelvis follows the leading leg
    p['spine'] = tilt(
        lean * 0.6 + 1.5 * twice, 4.5 * sway * np.sin(w + 0.1), 17 * np.cos(w - 0.25)
    )  # the chest a little late, the other way
    p['head'] = tilt(3 + 1.5 * np.cos(2 * w - 0.8), 0, 2 * c)
    p['cloth'] = tilt(-4 - lean - 4 * np.cos(2 * w - 1.6), 4 * np.sin(w - 0.9), -12 * np.cos(w - 0.9))
    return p


STRIDES = {  # name: stride on the ground, lift, bob, lean, share of the time that a foot stands
    'walk': (0.66, 0.11, 0.026, 4, 0.58),
    'move': (0.66, 0.22, 0.036, 12, 0.42),
    'carry': (0.60, 0.13, 0.024, 15, 0.44),
    'ready': (0.60, 0.17, 0.026, 14, 0.42),
    'ready_walk': (0.56, 0.09, 0.018, 9, 0.58),
}


def covered(name, woman=False):
    """metres of ground in one cycle, at the body's own size"""
    return STRIDES[name][0] * (0.94 if woman else 1) / STRIDES[name][4]


def braced(s, p, lead=0.0, step=0.0, up=0.0, back=0.20, fore=0.18, low=0.08, yaw=-22):
    """fighting stance, left foot ahead; lead -1 draws back, 1 throws the weight forward; step, up: of the left foot"""
    p['foot_l'] = s.joint['foot_l'] + vec(0.03, -fore - 0.14 * step, 0.09 * up)
    p['foot_r'] = s.joint['foot_r'] + vec(-0.06, back, 0.02 * max(0, lead))
    p['out_r'] = -28
    p['move'] = vec(0.01, 0.03 - (0.14 if lead < 0 else 0.03) * lead, -low - 0.05 * abs(lead))  # the enemy stands an arm's length away
    p['hips'] = tilt(4 + 6 * lead, 0, yaw + 20 * lead)
    return p


# ---------- what the hands do between the blows ----------
def free_arm(k, w, swing, g):
    run = max(0, swing - 1)
    c = np.cos(w + (0 if k == 'l' else PI) - 0.35)
    late = np.cos(w + (0 if k == 'l' else PI) - 0.9)
    return vec(1 - (25 * swing - 14 * run) * c - 16 * run, 12, 18 + 125 * run - 9 * swing * late)


def arms(p, hold, w, swing, guard=False):
    """hands and weapon while standing (swing 0), walking (1) and running (1.5); guard: ready to strike"""
    beat = np.cos(2 * w - 0.5) * min(swing, 1)
    c = np.cos(w) * min(swing, 1)
    chest = p['hips'] @ p['spine']
    left, right = free_arm('l', w, swing, 1), free_arm('r', w, swing, -1)
    if hold == 'tool':
        p['swing_l'], p['swing_r'] = left, right
    elif hold in ('club', 'maul'):
        p['swing_l'] = left if not guard else vec(35, 30, 65)
        p['pole_r'] = vec(-0.9, 0.1, -0.8)
        if guard:
            p['grip_r'] = vec(-0.36, -0.30, 1.36 + 0.015 * beat)
            swung(p, 'r', X, Z, -25 + 5 * c)
        else:
            p['grip_r'] = vec(-0.27, -0.30, 1.24 + 0.015 * beat)
            swung(p, 'r', X, Z, -48 + 5 * beat)
    elif hold in ('spear', 'sword'):
        p['grip_l'] = vec(0.24, -0.36, 1.18 + 0.012 * beat) if not guard else vec(0.17, -0.42, 1.24 + 0.010 * beat)
        p['edge_l'] = tilt(0, 0, 5 * c) @ unit(vec(0.60, -0.85, 0.10) if not guard else vec(0.25, -0.95, 0.12))
        p['aim_l'] = Z
        p['pole_l'] = vec(1, 0.6, -0.5)
        p['pole_r'] = vec(-1, 0.6, -0.5)
        if hold == 'spear':
            p['grip_r'] = (
                vec(-0.36, -0.22 + 0.05 * c, 1.10 + 0.015 * beat) if not guard else vec(-0.42, 0.06, 1.12 + 0.015 * beat)
            )
            swung(p, 'r', X, Z, 17 + 4 * c if not guard else 82 + 3 * c)
        else:
            p['grip_r'] = (
                vec(-0.37, -0.20 + 0.06 * c, 1.04 + 0.015 * beat) if not guard else vec(-0.42, -0.22, 1.24 + 0.015 * beat)
            )
            swung(p, 'r', X, Z, 48 + 6 * c if not guard else -8 + 4 * c)
    elif hold == 'pike':
        if guard:
            p['grip_r'] = vec(-0.26, 0.08, 1.16 + 0.012 * beat)
            p['aim_r'], p['edge_r'] = unit(vec(0.10, -1, 0.10 + 0.02 * c)), Z
            p['on_l'] = (0.50, unit(vec(0.6, 0, 1)))
            p['pole_l'], p['pole_r'] = vec(0.7, 0.1, -1), vec(-0.9, 0.9, -0.2)
        else:
            p['grip_r'] = vec(-0.20, -0.32, 1.22 + 0.012 * beat)
            swung(p, 'r', X, Z, -13 + 2 * beat)
            p['pole_r'] = vec(-0.9, 0.1, -0.8)
            p['swing_l'] = left * vec(0.6, 1, 1)
            p['aim_l'], p['edge_l'] = unit(vec(0.15, 0.1, 1)), unit(vec(1, -0.45, 0.1))  # a shield looks outwards
    elif hold == 'throw':
        p['swing_l'] = left if not guard else vec(45, 22, 40)
        if guard:
            p['grip_r'] = vec(-0.38, 0.02, 1.52 + 0.015 * beat)
            p['aim_r'], p['edge_r'] = unit(vec(0.05, -1, 0.18)), Z
            p['pole_r'] = vec(-1, 0.5, -0.4)
        else:
            p['swing_r'] = right * vec(0.7, 1, 1)
            p['aim_r'] = unit(vec(0.08, -1, 0.30 + 0.05 * c))
            p['edge_r'] = -Z
    elif hold == 'sling':
        p['swing_l'], p['swing_r'] = left, right if not guard else vec(40, 35, 75)
        p['aim_r'] = unit(vec(-0.05, 0.15 * c - 0.1, -1))
        p['edge_r'] = -Y
    elif hold == 'bow':
        p['swing_r'] = right if not guard else vec(30, 10, 80)
        p['grip_l'] = vec(0.30, -0.26 - 0.06 * c, 1.06 + 0.012 * beat) if not guard else vec(0.22, -0.42, 1.26 + 0.012 * beat)
        p['pole_l'] = vec(1, 0.6, -0.4)
        p['aim_l'], p['edge_l'] = unit(vec(0.25, 0.30, 1)) if not guard else unit(vec(-0.30, 0.1, 1)), unit(vec(0.35, -1, 0.2))
    elif hold in ('gun', 'heavy', 'tripod'):
        p['pole_r'], p['pole_l'] = vec(-0.8, 0.6, -0.6), vec(0.8, 0.2, -0.8)
        late = chest @ tilt(0, 0, -6 * np.cos(w - 0.5) * min(swing, 1))
        if guard or hold == 'heavy':
            p['grip_r'] = vec(-0.20, -0.20, 1.12 + 0.012 * beat)
            p['aim_r'] = late @ unit(vec(0.30 if not guard else 0.12, -1, -0.10 if hold == 'heavy' else 0.02))
            p['edge_r'] = Z
            p['on_l'] = (0.34, unit(vec(-0.2, 0, 1)))
        else:
            p['grip_r'] = vec(-0.15, -0.30, 1.10 + 0.012 * beat)
            p['aim_r'], p['edge_r'] = late @ unit(vec(0.62, -0.28, 0.62)), late @ unit(vec(0, -1, 0.2))
            p['on_l'] = (0.34, late @ unit(vec(0, -1, 0.2)))
    elif hold == 'tube':
        p['grip_r'] = vec(-0.20, -0.24, 1.38 + 0.012 * beat)
        p['aim_r'], p['edge_r'] = chest @ unit(vec(0.05, -1, 0.16 if not guard else 0.02)), Z
        p['pole_r'] = vec(-0.9, 0.2, -1)
        p['on_l'] = (0.22, Z)
        p['pole_l'] = vec(0.6, -0.1, -1)
    return p


# ---------- gaits and idles ----------
def going(name):
    def clip(s, t, hold):
        stride, lift, bob, lean, stance = STRIDES[name]
        p = gait(s, t, stride * (0.94 if s.woman else 1), lift, bob, lean, stance, 1.3 if s.woman else 1.0)
        if name == 'carry':  # the load lies on the back, the hands hold it over the shoulders
            beat = 0.01 * np.cos(4 * PI * t - 0.5)
            p['spine'] = tilt(12 + beat * 100, 0, 6 * np.cos(2 * PI * t))
            p['head'] = tilt(4, 0, 0)
            p['grip_l'], p['grip_r'] = vec(0.22, -0.14, 1.47 + beat), vec(-0.22, -0.14, 1.47 + beat)
            p['pole_l'], p['pole_r'] = vec(0.8, -0.4, -1), vec(-0.8, -0.4, -1)
            return p
        return arms(
            p, hold, 2 * PI * t, {'walk': 1.0, 'move': 1.6, 'ready': 1.4, 'ready_walk': 0.8}[name], name.startswith('ready')
        )

    return clip


def ease(s, t, which):
    """weight on the right leg (0) or on the left one (1); t from breathing out to in"""
    g = 1 if which else -1  # the side that carries
    breath = 0.5 - 0.5 * np.cos(PI * t)
    p = {
        'move': vec(0.040 * g, 0.010, -0.016 + 0.004 * breath),
        'hips': tilt(0, -4.5 * g, 8 * g),
        'spine': tilt(2.5 - 3.5 * breath, 7.0 * g, -7 * g),
        'head': tilt(3 - breath, -1.5 * g, -9 * g + 3 * g * breath),
        'cloth': tilt(-3 + 2 * breath, g),
    }
    for k, side in (('l', 1), ('r', -1)):  # the feet stand still when the weight goes over
        p['foot_' + k] = s.joint['foot_' + k] + vec(0.025 * side, -0.045 * side, 0)
        p['out_' + k] = (20 if side > 0 else 14) * side
    return p


def at_ease(s, t, hold, which=0):
    """two ways to stand and wait; what is held rests on the ground, on a shoulder or in the crook of an arm"""
    p = ease(s, t, which)
    up = 0.008 * (0.5 - 0.5 * np.cos(PI * t))  # shoulders rise with the breath
    hangs = {'l': vec(4, 9, 16), 'r': vec(2, 9, 20)}

    def akimbo(k):
        g = 1 if k == 'l' else -1
        p.pop('swing_' + k, None)
        p['grip_' + k], p['pole_' + k] = vec(g * 0.235, -0.035, 1.045 + up), vec(g, 0.75, 0.0)
        p['aim_' + k], p['edge_' + k] = unit(vec(0.1 * g, -0.7, 0.8)), unit(vec(-0.9 * g, -0.5, -0.4))

    if hold == 'tool':
        if which == 0:
            p['swing_l'] = hangs['l']
            akimbo('r')
        elif s.woman:  # hands joined before her
            p['grip_r'], p['grip_l'] = vec(-0.035, -0.205, 1.03 + up), vec(0.040, -0.220, 1.015 + up)
            for k, g in (('l', 1), ('r', -1)):
                p['aim_' + k], p['edge_' + k], p['pole_' + k] = unit(vec(0, -0.6, 0.8)), unit(vec(-g, -0.45, -0.35)), vec(g, 0.5, -0.3)
        else:  # a thumb in the belt
            p['swing_r'] = hangs['r']
            p['grip_l'], p['pole_l'] = vec(0.168, -0.130, 0.985 + up), vec(1, 0.8, -0.4)
            p['aim_l'], p['edge_l'] = unit(vec(0, -0.5, 0.9)), unit(vec(-0.75, -0.35, -0.6))
        return p
    arms(p, hold, 0, 0.12)
    if hold in ('club', 'maul'):
        if which == 0:
            akimbo('l')
        else:  # its head rests by his foot
            p['grip_r'], p['pole_r'] = vec(-0.33, -0.13, 0.99 + up), vec(-1, 0.8, -0.3)
            swung(p, 'r', X, Z, 158)
            p['swing_l'] = hangs['l']
    elif hold == 'spear':  # its foot stands on the ground
        p['grip_l'], p['edge_l'] = vec(0.27, -0.23, 1.06 + up), unit(vec(0.55, -0.83, 0.08))
        if which == 0:
            p['grip_r'], p['pole_r'] = vec(-0.36, -0.20, 1.13 + up), vec(-1, 0.7, -0.5)
            swung(p, 'r', X, Z, 2)
        else:
            p['grip_r'], p['pole_r'] = vec(-0.27, -0.34, 1.20 + up), vec(-1, 0.5, -0.7)
            p['aim_r'], p['edge_r'] = unit(vec(0.05, 0.14, 1)), -Y
    elif hold == 'sword':
        p['grip_l'], p['edge_l'] = vec(0.265, -0.25, 1.07 + up), unit(vec(0.50, -0.86, 0.08))
        if which == 0:  # the point towards the ground
            p['grip_r'], p['pole_r'] = vec(-0.36, -0.08, 0.95 + up), vec(-1, 0.7, -0.3)
            swung(p, 'r', X, Z, 128)
        else:  # the blade on the shoulder
            p['grip_r'], p['pole_r'] = vec(-0.27, -0.27, 1.18 + up), vec(-1, 0.5, -0.8)
            swung(p, 'r', X, Z, -28)
    elif hold == 'pike' and which:
        p['grip_r'] = vec(-0.24, -0.30, 1.26 + up)
        swung(p, 'r', X, Z, -4)
    elif hold in ('throw', 'sling'):
        p['swing_l'], p['swing_r'] = hangs['l'], hangs['r']
        if which:
            akimbo('l')
    elif hold == 'bow':
        p['swing_r'] = hangs['r']
        if which:
            akimbo('r')
    elif hold == 'gun' and which:  # low, across the thighs
        p['grip_r'], p['pole_r'] = vec(-0.24, -0.20, 0.98 + up), vec(-1, 0.5, -0.5)
        p['aim_r'], p['edge_r'] = unit(vec(0.85, -0.42, 0.06)), unit(vec(0, -0.3, 1))
        p['on_l'] = (0.36, unit(vec(0.2, -0.5, 0.6)))
    return p


def idle(s, t, hold):
    """Both ways to stand, half of the clip each. The game chooses one for as long as somebody waits, and plays it to and fro."""
    half = int(t >= 0.5)
    return at_ease(s, min((t - 0.5 * half) * 32 / 13, 1), hold, half)


def look(s, t, hold):
    """looks left, then right, and comes back"""
    p = at_ease(s, 0, hold)
    yaw = keys(t, (0, 0), (0.24, 42), (0.42, 38), (0.68, -40), (0.84, -36), (1, 0))
    late = keys(t - 0.04, (0, 0), (0.24, 1), (0.42, 0.9), (0.68, -1), (0.84, -0.9), (0.96, 0))
    p['head'] = p['head'] @ tilt(-4 * abs(late), 0, yaw)
    p['spine'] = p['spine'] @ tilt(0, 0, 11 * late)
    return p


def shift(s, t, hold):
    """stretches the back and sets one foot anew"""
    p = at_ease(s, 0, hold)
    up = keys(t, (0, 0), (0.3, 1), (0.55, 0.9), (0.8, 0), (1, 0))
    foot = keys(t, (0, 0), (0.62, 0), (0.72, 1), (0.84, 0), (1, 0))
    p['spine'] = p['spine'] @ tilt(-10 * up, 0, 5 * up)
    p['head'] = p['head'] @ tilt(-12 * up, 7 * up, 0)
    p['move'] = p['move'] + vec(0.06 * foot, -0.03 * up, -0.008 * foot)
    p['foot_r'] = p['foot_r'] + vec(-0.02 * foot, 0, 0.06 * foot)
    return p


# ---------- blows ----------
def _weight(t):
    """hips, chest, step and lifted foot of a blow that lands at CONTACT"""
    lead = keys(t, (0, 0), (0.17, -1), (0.43, 1), (0.56, 0.9), (1, 0))
    chest = keys(t - 0.03, (0, 0), (0.16, -1), (0.41, 1.1), (0.55, 0.9), (0.97, 0))
    step = keys(t, (0, 0), (0.22, 0), (0.40, 1), (0.62, 1), (0.9, 0), (1, 0))
    up = keys(t, (0, 0), (0.22, 0), (0.31, 1), (0.40, 0), (0.64, 0), (0.77, 0.7), (0.9, 0), (1, 0))
    return lead, chest, step, up


def _melee(s, t, hold, yaw=24, bow=8, low=0.08):
    p = {}
    lead, chest, step, up = _weight(t)
    braced(s, p, lead, step, up, low=low)
    p['spine'] = tilt(3 + bow * chest, -4 * chest, -10 + yaw * chest)
    p['head'] = tilt(3 + 5 * lead, 0, -3)
    arms(p, hold, 0, 0, True)
    return p, lead, chest


def _cut(s, t, hold, axis, zero, angles, path, yaw=26, bow=9):
    """a swing through three angles: drawn back, contact, followed through; path: the hand at these moments"""
    p, lead, chest = _melee(s, t, hold, yaw, bow)
    ready, aim, edge = p['grip_r'], p['aim_r'], p['edge_r']
    axis = unit(np.array(axis, float))
    flat = unit(np.array(zero, float) - axis * (axis @ np.array(zero, float)))
    start = np.degrees(np.arctan2(axis @ np.cross(flat, aim), flat @ aim))
    back, hit, through = angles
    swung(
        p,
        'r',
        axis,
        zero,
        keys(
            t - 0.03, (0, start), (0.19, back), (0.39, hit), (0.52, through), (0.70, through * 0.8 + start * 0.2), (0.96, start)
        ),
    )
    k = keys(t, (0, 0), (0.14, 1), (0.74, 1), (1, 0))  # eases from the stance into the plane of the swing and back
    p['aim_r'], p['edge_r'] = unit(aim * (1 - k) + p['aim_r'] * k), unit(edge * (1 - k) + p['edge_r'] * k)
    p['grip_r'] = keys(t - 0.03, (0, ready), (0.19, vec(*path[0])), (0.39, vec(*path[1])), (0.52, vec(*path[2])), (0.96, ready))
    p['pole_r'] = vec(-0.9, 0.7, -0.8)
    return p


def overhead(s, t, hold):
    return _cut(s, t, hold, X + 0.25 * Z, Z, (-75, 98, 128), ((-0.34, -0.06, 1.74), (-0.08, -0.50, 1.28), (0.06, -0.40, 1.00)))


def slash(s, t, hold):
    """from the right shoulder across to the left"""
    return _cut(
        s, t, hold, Z + 0.45 * X, -Y, (-125, 8, 70), ((-0.50, -0.02, 1.46), (-0.10, -0.52, 1.24), (0.18, -0.40, 1.08)), 40, 8
    )


def backhand(s, t, hold):
    """from the left hip back to the right"""
    p = _cut(
        s, t, hold, -Z + 0.35 * X, -Y, (-95, 5, 75), ((0.10, -0.40, 1.22), (-0.20, -0.52, 1.28), (-0.48, -0.30, 1.40)), -30, 6
    )
    if hold in ('spear', 'sword'):  # the shield makes room
        k = keys(t, (0, 0), (0.2, 1), (0.5, 1), (0.9, 0), (1, 0))
        p['grip_l'] = p['grip_l'] + vec(0.16, 0.10, -0.06) * k
    return p


def thrust(s, t, hold, high=0.0, low=0.0):
    """the point straight at the enemy, who stands but a shaft away: the hand stays behind, or it comes out at his back"""
    p, lead, chest = _melee(s, t, hold)
    ready = p['grip_r']
    out = keys(t - 0.02, (0, 0), (0.19, -1), (0.40, 1), (0.52, 0.9), (0.95, 0))
    level = keys(t, (0, 0), (0.14, 1), (0.74, 1), (1, 0))
    long = hold == 'spear'
    back = vec(-0.46, (0.30 if long else 0.12) - 1.1 * high, 1.08 + 2.2 * high)
    hit = vec(-0.38, -0.02, 1.20 + 2.0 * high - 0.4 * low) if long else vec(-0.14, -0.34, 1.26)
    wide = vec(-0.10, 0, 0.04 + 0.2 * high) * (1 - abs(out)) * (t > 0.15) * (t < 0.6)  # round the shoulder, or the elbow spins
    p['grip_r'] = ready * (1 - abs(out)) + (hit if out > 0 else back) * abs(out) + wide
    p['aim_r'] = unit(p['aim_r'] * (1 - level) + unit(vec(0.03, -1, -0.04 - 1.2 * high - 0.2 * low)) * level)
    p['edge_r'] = unit(p['edge_r'] * (1 - level) - Z * level)
    p['pole_r'] = vec(-1, 0.6, -0.4 if high < 0.2 else -0.2)
    return p


def high_thrust(s, t, hold):
    return thrust(s, t, hold, 0.26)


def low_thrust(s, t, hold):
    return thrust(s, t, hold, 0, 0.5)


def _two_hands(s, t, hold, back, hit, aim0, aim1, left=0.50):
    """pole arms: both hands drive; back, hit: the right hand; aim0, aim1: the pole then"""
    p, lead, chest = _melee(s, t, hold, 14, 7, 0.10)
    ready, aim = p['grip_r'], p['aim_r']
    p['grip_r'] = keys(t - 0.02, (0, ready), (0.19, vec(*back)), (0.40, vec(*hit)), (0.52, vec(*hit)), (0.95, ready))
    p['aim_r'] = unit(keys(t - 0.02, (0, aim), (0.19, vec(*aim0)), (0.40, vec(*aim1)), (0.52, vec(*aim1)), (0.95, aim)))
    p['on_l'] = (left - 0.16 * max(0, lead), unit(vec(0.6, 0, 1)))
    return p


def pike_thrust(s, t, hold):
    return _two_hands(s, t, hold, (-0.28, 0.30, 1.14), (-0.24, 0.04, 1.18), (0.12, -1, 0.06), (0.10, -1, 0.02))


def pike_high(s, t, hold):
    return _two_hands(s, t, hold, (-0.30, 0.28, 1.34), (-0.26, 0.04, 1.38), (0.12, -1, 0.10), (0.10, -1, -0.16))


def pole_chop(s, t, hold):
    """up over the head and down"""
    return _two_hands(s, t, hold, (-0.24, -0.10, 1.42), (-0.14, -0.26, 1.08), (0.10, -0.22, 1.0), (0.06, -1, -0.08), 0.42)


def hurl(s, t, hold):
    """javelin, stone or grenade: drawn back behind the ear, let go ahead of the head"""
    p, lead, chest = _melee(s, t, hold, 34, 14)
    ready = p['grip_r']
    p['grip_r'] = keys(
        t - 0.02,
        (0, ready),
        (0.20, vec(-0.42, 0.32, 1.52)),
        (0.31, vec(-0.34, 0.02, 1.72)),
        (0.40, vec(-0.16, -0.44, 1.62)),
        (0.54, vec(0.06, -0.42, 1.10)),
        (0.95, ready),
    )
    level = keys(t, (0, 0), (0.40, 0), (0.56, 1), (0.72, 1), (1, 0))
    p['aim_r'] = unit(unit(vec(0.04, -1, 0.22)) * (1 - level) + unit(vec(0.3, -0.8, -0.6)) * level)
    p['edge_r'] = Z
    p['pole_r'] = vec(-0.9, 0.6, -0.6)
    p['swing_l'] = vec(62 - 75 * max(0, chest), 26, 30 + 20 * max(0, chest))
    return p


def sling_throw(s, t, hold):
    """a turn over the head, then let fly"""
    p, lead, chest = _melee(s, t, 'throw', 26, 10)
    p['swing_l'] = vec(40 - 50 * max(0, chest), 30, 30)
    ready = vec(-0.40, -0.24, 1.10)
    high = keys(t, (0, 0), (0.17, 1), (0.42, 1), (0.86, 0), (1, 0))
    a = 2 * PI * keys(t, (0, -0.45), (0.08, -0.42), (0.42, 0.72), (0.74, 1.5), (1, 1.55))
    p['grip_r'] = ready * (1 - high) + vec(-0.24 + 0.09 * np.cos(a), -0.14 + 0.09 * np.sin(a), 1.80) * high
    p['aim_r'] = unit(vec(np.cos(a), np.sin(a), 0.05) * high + vec(-0.05, -0.1, -1) * (1 - high))
    p['edge_r'] = unit(vec(-np.sin(a), np.cos(a), 0.001) * high + vec(0, -1, 0.001) * (1 - high))
    p['pole_r'] = vec(-1, 0.4, -0.3)
    return p


def shoot_bow(s, t, hold):
    p = {}
    draw = keys(t, (0, 0), (0.10, 0.15), (0.34, 1), (CONTACT, 1), (0.46, 0.55), (0.62, 0.2), (1, 0))
    raised = keys(t, (0, 0), (0.20, 1), (0.60, 1), (1, 0))
    loosed = keys(t, (0, 0), (CONTACT, 0), (0.46, 1), (0.64, 0.2), (0.8, 0), (1, 0))
    braced(s, p, 0, 0, 0, 0.16, 0.16, 0.04, -55)
    p['move'] = vec(0, 0.02 * raised, -0.045)
    p['spine'] = tilt(-3 * raised, 0, -18 * raised - 4 * draw)
    p['head'] = tilt(-4 * raised, 0, 6)
    arms(p, 'bow', 0, 0, True)
    chest = p['hips'] @ p['spine']
    grip = chest.T @ unit(vec(0.0, -1, 0.30))  # the arrow, in the chest's frame
    left = vec(0.16, 0.0, 1.40) + grip * 0.54
    p['grip_l'] = p['grip_l'] * (1 - raised) + left * raised
    p['aim_l'] = unit(unit(vec(-0.30, 0.1, 1)) * (1 - raised) + unit(vec(-0.12, 0.30, 1)) * raised)
    p['edge_l'] = unit(vec(0.1, -1, 0.30))
    p['grip_r'] = left - grip * (0.26 + 0.36 * draw + 0.12 * loosed) + vec(0, 0, 0.02)
    near = vec(0.06, -0.36, 1.20)
    p['grip_r'] = near * (1 - raised) + p['grip_r'] * raised
    p['aim_r'] = Z
    p.pop('swing_r')
    p['pole_r'] = vec(-0.6, 0.2, -1) * (1 - raised) + vec(-0.3, 1, 0.35) * raised
    return p


def burst(t):
    """a machine gun kicks again and again"""
    return (0.40 < t < 0.86) * (0.6 + 0.4 * np.cos(2 * PI * (t - CONTACT) * 8))


def shoot(s, t, hold):
    """aims, fires at the contact, takes the kick"""
    p = {}
    kick = keys(t, (0, 0), (0.41, 0), (0.47, 1), (0.66, 0.25), (0.84, 0), (1, 0))
    aim = keys(t, (0, 0.3), (0.25, 1), (0.75, 1), (1, 0.3))
    heavy = hold != 'gun'
    if heavy:
        kick = 0.7 * burst(t)
    braced(s, p, 0, 0, 0, 0.20, 0.22, 0.07 + 0.03 * aim, -32)
    p['move'] = p['move'] + vec(0, 0.07 * kick - 0.03 * aim, 0)
    p['spine'] = tilt(3 + 4 * aim - 11 * kick, 0, -6 - 12 * kick)
    p['head'] = tilt(5, 6 * aim * (not heavy), -4)
    arms(p, hold, 0, 0, True)
    p['aim_r'] = unit(vec(0.05, -1, -0.16 + 0.16 * aim + (0.34 if heavy else 0.42) * kick))
    high = 1.15 if hold == 'heavy' else 1.20 + 0.21 * aim
    p['grip_r'] = vec(-0.17, -0.22 + 0.09 * kick, high)
    return p


def lunge(s, t, hold):
    """with the bayonet"""
    p, lead, chest = _melee(s, t, hold, 10, 10, 0.11)
    ready = p['grip_r']
    p['grip_r'] = keys(
        t - 0.02,
        (0, ready),
        (0.18, vec(-0.26, 0.06, 1.12)),
        (0.40, vec(-0.14, -0.40, 1.24)),
        (0.50, vec(-0.15, -0.37, 1.23)),
        (0.95, ready),
    )
    p['aim_r'] = unit(vec(0.08, -1, 0.06 + 0.06 * chest))
    return p


def kneel_fire(s, t, hold):
    """a gun on its legs, low on the ground"""
    p = kneeling(s, keys(t, (0, 1), (1, 1)))
    kick = burst(t)
    p['spine'] = tilt(14 - 6 * kick, 0, 4)
    p['head'] = tilt(8, 0, 0)
    p['grip_r'] = vec(-0.10, -0.36 + 0.06 * kick, 1.16)
    p['aim_r'], p['edge_r'] = unit(vec(0.02, -1, 0.03 + 0.20 * kick)), Z
    p['on_l'] = (0.12, unit(vec(-0.5, 0.2, 1)))
    p['pole_r'], p['pole_l'] = vec(-1, 0.3, -0.6), vec(1, 0.3, -0.6)
    return p


def kneeling(s, k):
    """right knee on the ground"""
    p = {'move': vec(0, 0.02 * k, -0.46 * k), 'hips': tilt(4 * k, 0, -6 * k)}
    p['foot_l'] = s.joint['foot_l'] + vec(0.05, -0.26 * k, 0)
    p['foot_r'] = s.joint['foot_r'] + vec(-0.04, 0.40 * k, 0.07 * k)
    p['toe_r'] = 68 * k
    p['knee_l'], p['knee_r'] = vec(0.35, -1, 0.2), vec(-0.2, -1, -0.6)
    return p


def shoulder_fire(s, t, hold):
    """a tube on the shoulder: steadies, fires, the flame pushes him forward"""
    p = {}
    kick = keys(t, (0, 0), (0.41, 0), (0.46, 1), (0.64, 0.2), (0.85, 0), (1, 0))
    braced(s, p, 0, 0, 0, 0.24, 0.24, 0.12, -34)
    p['move'] = p['move'] + vec(0, 0.03 - 0.10 * kick, -0.04 * kick)
    p['spine'] = tilt(4 + 13 * kick, 0, 0)
    p['head'] = tilt(2, 4, 0)
    arms(p, 'tube', 0, 0, True)
    p['aim_r'] = unit(vec(0, -1, 0.06 - 0.26 * kick))
    return p


# ---------- falls ----------
def stagger(s, t, hold):
    """thrown back by a blow, one foot catches him"""
    hit = keys(t, (0, 0), (0.16, 1), (0.45, 0.8), (1, 0))
    foot = keys(t, (0, 0), (0.10, 0), (0.36, 1), (0.62, 1), (1, 0))
    up = keys(t, (0, 0), (0.10, 0), (0.24, 1), (0.36, 0), (0.66, 0), (0.82, 0.7), (1, 0))
    p = braced(s, {}, -0.5 * hit)
    p['foot_r'] = p['foot_r'] + vec(-0.04, 0.24 * foot, 0.10 * up)
    p['move'] = p['move'] + vec(0.03, 0.16 * foot, -0.03 * hit)
    p['hips'] = tilt(4 - 10 * hit, 0, -22 - 16 * hit)
    p['spine'] = tilt(3 - 20 * hit, 7 * hit, -10 - 20 * hit)
    p['head'] = tilt(3 + 16 * hit, -8 * hit, -10 * hit)
    arms(p, hold, 0, 0, True)
    if 'swing_l' in p:
        p['swing_l'] = p['swing_l'] + vec(30, 40, -20) * hit
    return p


def fall_back(s, t, hold):
    """struck in the chest, the knees give way, falls on the back, settles"""
    fall = keys(t, (0, 0), (0.16, 0.10), (0.34, 0.32), (0.60, 1.02), (0.68, 0.965), (0.77, 1), (1, 1))
    hit = keys(t, (0, 0), (0.09, 1), (0.30, 0.3), (0.6, 0), (1, 0))
    p = {
        'move': vec(
            0.05 * fall,
            keys(t, (0, 0), (0.16, 0.08), (0.6, 0.42), (1, 0.44)),
            keys(t, (0, 0), (0.18, -0.10), (0.40, -0.42), (0.60, -0.85), (0.68, -0.82), (0.77, -0.85), (1, -0.85)),
        )
    }
    p['hips'] = tilt(-84 * fall + 6 * hit, 5 * fall, 16 * hit + 10 * fall)
    p['spine'] = tilt(keys(t, (0, 0), (0.08, -16), (0.24, 14), (0.48, 20), (0.62, -4), (1, -3)), 0, 14 * hit - 8 * fall)
    p['head'] = p['hips'] @ tilt(keys(t, (0, 0), (0.10, 22), (0.3, -8), (0.50, 30), (0.63, -8), (0.72, 4), (1, 0)), 0, 26 * fall)
    p['swing_l'] = keys(
        t,
        (0, vec(10, 15, 40)),
        (0.12, vec(45, 35, 60)),
        (0.45, vec(70, 50, 30)),
        (0.64, vec(-8, 72, 14)),
        (0.72, vec(-4, 70, 12)),
        (1, vec(-9, 70, 4)),
    )
    p['swing_r'] = keys(
        t,
        (0, vec(10, 15, 40)),
        (0.15, vec(55, 45, 40)),
        (0.48, vec(95, 45, 20)),
        (0.68, vec(-6, 92, 14)),
        (0.76, vec(-3, 92, 12)),
        (1, vec(-8, 92, 6)),
    )
    for k, g, fy, fz in (('l', 1, -0.02, 0), ('r', -1, -0.32, 0.04)):
        a = keys(t - 0.03 * (g < 0), (0, 0), (0.25, 0), (0.58, 1), (0.97, 1))
        p['foot_' + k] = s.joint['foot_' + k] + vec(g * 0.07 * a, fy * a, fz * a)
        p['knee_' + k] = unit(vec(g * (0.15 + 0.5 * a * (g > 0)), -1 + a, 1.2 * a))
        p['toe_' + k] = -(8 if g > 0 else 62) * a
    p['cloth'] = tilt(-4 * (1 - fall))
    down = min(1, max(0, fall))
    p['aim_r'] = unit(unit(vec(-0.05, -0.4, 0.9)) * (1 - down) + vec(-0.75, 0.15, -0.02) * down)
    p['edge_r'] = unit(vec(0, -1, 0.3))
    if hold in ('spear', 'sword', 'bow', 'pike'):
        p['edge_l'] = unit(unit(vec(0.5, -0.85, 0.1)) * (1 - down) + vec(0.05, 0.15, 1) * down)
        p['aim_l'] = unit(Z * (1 - down) + vec(0.3, 1, 0) * down)
    return p


def fall_forward(s, t, hold):
    """doubles up, sinks on the knees, falls on the face"""
    knees = keys(t, (0, 0), (0.12, 0.1), (0.42, 1), (1, 1))
    fall = keys(t, (0, 0), (0.40, 0.10), (0.70, 1.02), (0.78, 0.97), (0.86, 1), (1, 1))
    p = {'move': vec(0, 0.05 * knees - 0.30 * fall, -0.47 * knees - 0.375 * fall)}
    p['hips'] = tilt(10 * knees + 76 * fall, 0, 14 * fall)
    p['spine'] = tilt(keys(t, (0, 0), (0.14, 30), (0.42, 24), (0.68, 6), (1, 3)), 0, 10 * fall)
    p['head'] = p['hips'] @ tilt(keys(t, (0, 0), (0.16, 34), (0.42, 24), (0.72, -14), (1, -6)), 0, 34 * fall)
    for k, g in (('l', 1), ('r', -1)):
        p['foot_' + k] = s.joint['foot_' + k] + vec(g * (0.02 + 0.03 * knees), 0.40 * knees + 0.10 * fall * (g > 0), 0.05 * knees)
        p['toe_' + k] = 72 * knees
        p['knee_' + k] = unit(vec(g * 0.25, -1, -0.5 * knees - 1.2 * fall))
    p['swing_l'] = keys(
        t, (0, vec(12, 15, 40)), (0.16, vec(38, 5, 105)), (0.42, vec(30, 8, 90)), (0.70, vec(110, 40, 40)), (1, vec(118, 46, 50))
    )
    p['swing_r'] = keys(
        t, (0, vec(12, 15, 40)), (0.16, vec(36, 5, 100)), (0.42, vec(20, 20, 60)), (0.70, vec(60, 60, 30)), (1, vec(50, 70, 30))
    )
    down = min(1, max(0, fall))
    p['aim_r'] = unit(unit(vec(-0.1, -0.7, 0.6)) * (1 - down) + vec(-0.5, -0.85, 0.0) * down)
    p['edge_r'] = unit(vec(-0.6, 0.3, 0.4))
    if hold in ('spear', 'sword', 'bow', 'pike'):
        p['edge_l'] = unit(unit(vec(0.5, -0.85, 0.1)) * (1 - down) + vec(0.1, 0.1, 1) * down)
        p['aim_l'] = unit(Z * (1 - down) + vec(0.2, -1, 0) * down)
    p['cloth'] = tilt(10 * fall)
    return p


def knock(s, t, hold):
    """ridden down, and up again"""
    down = keys(t, (0, 0), (0.30, 1), (0.56, 1), (1, 0))
    p = fall_back(s, 0.62 * keys(t, (0, 0.1), (0.32, 1), (0.56, 1), (1, 0.0)), hold)
    up = keys(t, (0, 0), (0.56, 0), (0.80, 1), (1, 1))
    stand = braced(s, {})
    for c in ('foot_l', 'foot_r'):
        p[c] = p[c] * (1 - up) + stand[c] * up
    p['spine'] = p['spine'] @ tilt(26 * np.sin(PI * up) * down)
    return p


# ---------- work ----------
def _labour(s, t, bow, yaw=0.0, low=0.06, fore=0.16, back=0.16):
    p = braced(s, {}, 0, 0, 0, back, fore, low, -14 + yaw)
    p['spine'] = tilt(bow, 0, yaw)
    p['head'] = tilt(10 + bow * 0.4, 0, 0)
    return p


def chop(s, t, hold):
    """an axe from the right shoulder into the trunk ahead; it sticks a moment"""
    swing = keys(t, (0, 0.15), (0.30, 1), (0.52, -0.25), (0.64, -0.22), (1, 0.15))
    late = keys(t - 0.03, (0, 0.15), (0.30, 1), (0.50, -0.30), (0.64, -0.2), (0.97, 0.15))
    p = _labour(s, t, 10 + 8 * (1 - late), -40 * late, 0.08)
    p['move'] = vec(-0.03 * swing, 0.06 * swing, -0.08 - 0.03 * (1 - swing))
    p['grip_r'] = keys(
        t - 0.02,
        (0, vec(-0.14, -0.44, 1.20)),
        (0.30, vec(-0.28, -0.20, 1.48)),
        (0.50, vec(0.00, -0.50, 1.12)),
        (0.64, vec(0.00, -0.48, 1.12)),
        (0.98, vec(-0.14, -0.44, 1.20)),
    )
    swung(p, 'r', Z + 0.35 * X, -Y, keys(t - 0.02, (0, -40), (0.30, -135), (0.50, 14), (0.64, 12), (0.98, -40)))
    p['on_l'] = (-0.17, None)
    p['pole_r'], p['pole_l'] = vec(-1, 0.5, -0.5), vec(0.8, 0.2, -0.9)
    return p


def mine(s, t, hold):
    """a pick over the head into the rock"""
    up = keys(t, (0, 0.2), (0.34, 1), (0.56, -0.1), (0.68, 0), (1, 0.2))
    p = _labour(s, t, 26 - 38 * up, 4, 0.10, 0.20, 0.18)
    p['move'] = vec(0, 0.05 * up, -0.13 + 0.09 * up)
    p['grip_r'] = keys(
        t - 0.02,
        (0, vec(-0.12, -0.42, 1.24)),
        (0.34, vec(-0.16, -0.14, 1.82)),
        (0.54, vec(-0.05, -0.46, 1.06)),
        (0.68, vec(-0.05, -0.46, 1.08)),
        (0.98, vec(-0.12, -0.42, 1.24)),
    )
    swung(p, 'r', X, Z, keys(t - 0.02, (0, 62), (0.34, -50), (0.54, 112), (0.68, 108), (0.98, 62)))
    p['on_l'] = (-0.17, None)
    p['pole_r'], p['pole_l'] = vec(-1, 0.3, -0.4), vec(1, 0.3, -0.4)
    return p


def harvest(s, t, hold):
    """a hoe into the earth, then drawn towards the feet"""
    up = keys(t, (0, 0), (0.38, 1), (0.54, 0), (1, 0))
    pull = keys(t, (0, 1), (0.38, 0), (0.54, 0), (0.88, 1), (1, 1))
    p = _labour(s, t, 30 - 18 * up, 2, 0.12, 0.20, 0.16)
    p['move'] = vec(0, 0.06 * pull - 0.02, -0.12 + 0.05 * up)
    p['grip_r'] = vec(-0.12, -0.44 + 0.12 * pull, 1.14 - 0.04 * pull) + up * vec(-0.04, 0.06, 0.34)
    swung(p, 'r', X, Z, keys(t, (0, 138), (0.38, 40), (0.54, 126), (0.88, 138), (1, 138)))
    p['on_l'] = (-0.30, None)
    p['pole_r'], p['pole_l'] = vec(-1, 0.2, -0.3), vec(1, 0.4, -0.3)
    return p


def build(s, t, hold):
    """a hammer on what the left hand holds"""
    up = keys(t, (0, 0.25), (0.36, 1), (0.56, 0), (0.68, 0.12), (1, 0.25))
    p = _labour(s, t, 12 + 8 * (1 - up), -10 * up, 0.07)
    p['grip_r'] = vec(-0.14, -0.46, 1.14) + up * vec(-0.16, 0.22, 0.36)
    swung(p, 'r', X - 0.2 * Z, Z, 92 - 112 * up)
    p['grip_l'] = vec(0.16, -0.46, 1.06)
    p['pole_r'], p['pole_l'] = vec(-1, 0.6, -0.6), vec(1, 0.3, -0.8)
    return p


def pick(s, t, hold):
    """berries from a bush, left and right in turn"""
    w = 2 * PI * t
    a, b = 0.5 + 0.5 * np.sin(w), 0.5 - 0.5 * np.sin(w)
    p = _labour(s, t, 32 + 3 * np.cos(2 * w), 10 * np.sin(w), 0.16, 0.14, 0.12)
    p['head'] = tilt(30, 0, 10 * np.sin(w))
    p['grip_r'] = vec(-0.12, -0.24, 1.10) + a * vec(-0.04, -0.24, 0.08 + 0.10 * np.cos(w))
    p['grip_l'] = vec(0.12, -0.24, 1.10) + b * vec(0.04, -0.24, 0.08 - 0.10 * np.cos(w))
    p['aim_r'], p['edge_r'] = X, vec(0, -1, -0.3)
    return p


def hunt(s, t, hold):
    """on one knee over the prey, the knife draws towards the body"""
    w = 2 * PI * t
    p = kneeling(s, 1)
    p['spine'] = tilt(34 + 4 * np.cos(w), 0, 6 * np.sin(w))
    p['head'] = tilt(34, 0, 0)
    p['grip_r'] = vec(-0.08, -0.40 + 0.09 * np.cos(w), 1.02 + 0.05 * np.sin(w))
    p['aim_r'], p['edge_r'] = unit(vec(0.45, -0.65, -0.5)), unit(vec(0.3, 0.6, -0.6))
    p['grip_l'] = vec(0.14, -0.40, 1.00 + 0.02 * np.sin(w))
    p['pole_r'], p['pole_l'] = vec(-1, 0.3, -0.3), vec(1, 0.3, -0.4)
    return p


def work(s, t, hold):
    """bends to something on the ground and works on it with both hands"""
    w = 2 * PI * t
    p = _labour(s, t, 36 + 5 * np.cos(w), 6 * np.sin(w), 0.18, 0.18, 0.16)
    p['head'] = tilt(26, 0, 0)
    p['grip_r'] = vec(-0.12 + 0.05 * np.sin(w), -0.42 + 0.08 * np.cos(w), 1.02 + 0.05 * np.cos(w - 1))
    p['grip_l'] = vec(0.12 + 0.05 * np.sin(w), -0.42 - 0.08 * np.cos(w), 1.02 - 0.05 * np.cos(w - 1))
    p['aim_r'] = unit(vec(0.4, -0.8, -0.2))
    return p


def tool_blow(s, t, hold):
    """a worker defends himself with the axe, both hands on it"""
    lead, chest, step, up = _weight(t)
    p = braced(s, {}, lead, step, up)
    p['spine'] = tilt(3 + 15 * chest, -3 * chest, -8 + 24 * chest)
    p['head'] = tilt(4 + 5 * lead, 0, 0)
    ready = vec(-0.18, -0.38, 1.22)
    p['grip_r'] = keys(
        t - 0.03,
        (0, ready),
        (0.19, vec(-0.26, -0.14, 1.66)),
        (0.39, vec(-0.06, -0.50, 1.18)),
        (0.52, vec(0.02, -0.42, 1.02)),
        (0.96, ready),
    )
    swung(p, 'r', X + 0.3 * Z, Z, keys(t - 0.03, (0, 20), (0.19, -62), (0.39, 92), (0.52, 118), (0.96, 20)))
    p['on_l'] = (-0.17, None)
    p['pole_r'], p['pole_l'] = vec(-1, 0.5, -0.6), vec(0.9, 0.3, -0.7)
    return p


# ---------- sets ----------
STROKES = {  # hold: strike, strike_b, strike_c
    'club': (overhead, slash, backhand),
    'maul': (overhead, slash, overhead),
    'sword': (slash, overhead, thrust),
    'spear': (high_thrust, thrust, low_thrust),
    'pike': (pike_thrust, pike_high, pole_chop),
    'throw': (hurl,),
    'sling': (sling_throw,),
    'bow': (shoot_bow,),
    'gun': (shoot,),
    'heavy': (shoot,),
    'tripod': (kneel_fire,),
    'tube': (shoulder_fire,),
    'tool': (tool_blow,),
}
COMMON = {
    'idle': idle,
    'move': going('move'),
    'walk': going('walk'),
    'die': fall_back,
    'die2': fall_forward,
    'look': look,
    'shift': shift,
}
WORKER = {
    'carry': going('carry'),
    'work': work,
    'chop': chop,
    'mine': mine,
    'pick': pick,
    'harvest': harvest,
    'build': build,
    'hunt': hunt,
}
SOLDIER = {'ready': going('ready'), 'ready_walk': going('ready_walk'), 'stagger': stagger, 'knock': knock}
ONCE = ('strike', 'strike_b', 'strike_c', 'die', 'die2', 'look', 'shift', 'stagger', 'knock')


def clips(hold):
    """slot name -> clip, at most 16, in the order of the bundle"""
    strokes = dict(zip(('strike', 'strike_b', 'strike_c'), STROKES[hold]))
    return {**COMMON, **strokes, **(WORKER if hold == 'tool' else SOLDIER)}


def warp(t, contact):
    """real time -> the clip's own, so that its CONTACT falls on `contact`"""
    return t * CONTACT / contact if t < contact else CONTACT + (t - contact) * (1 - CONTACT) / (1 - contact)


def poses(skeleton, name, clip, hold, contact=CONTACT, feet=True, frames=32):
    """32 poses; a loop's last frame leads on to its first"""
    last = frames - 1 if name in ONCE else frames
    times = [i / last for i in range(frames)]
    if name.startswith('strike'):
        times = [warp(t, contact) for t in times]
    found = [solve(skeleton, clip(skeleton, t, hold), feet) for t in times]
    if clip is idle:  # who plays it straight through finds a way from one to the other
        for i in (14, 15, 30, 31):
            found[i] = between(skeleton, found[13 if i < 16 else 29], found[(i // 16 * 16 + 16) % 32], (i % 16 - 13) / 3)
    if hold == 'bow':
        for t, (R, at) in zip(times, found):
            shooting = name.startswith('strike')
            bowstring(skeleton, R, at, np.clip(t / 0.1 - 1, 0, 1) * (t <= CONTACT) if shooting else 0)
            arrow(skeleton, R, at, np.clip(min(t / 0.13, (CONTACT - t) / 0.1 + 1), 0, 1) if shooting else 0)
    return found


def bowstring(s, R, at, drawn):
    """Its middle goes with the bow, or as far as it is drawn with the other hand. It takes the bone that moves cloaks."""
    string, left, right = (BONES.index(b) for b in ('cloth', 'hand_l', 'hand_r'))
    middle = R[left] @ (s.grip('l') + 0.15 * Y) + at[left]
    R[string], at[string] = R[left], at[left] + (R[right] @ s.grip('r') + at[right] - middle) * drawn


def arrow(s, R, at, nocked):
    """It lies along the bow, or from the string across the fist. A spare bone moves it."""
    bone, left, right = (BONES.index(b) for b in ('collar_l', 'hand_l', 'hand_r'))
    nock = s.grip('l') + ARROW
    hand, string = R[left] @ s.grip('l') + at[left], R[right] @ s.grip('r') + at[right]
    along, across = R[left] @ Z, unit(hand + R[left] @ Z * 0.05 - string)
    R[bone] = turn(np.cross(along, across), np.arccos(np.clip(along @ across, -1, 1)) * nocked) @ R[left]
    at[bone] = (R[left] @ nock + at[left]) * (1 - nocked) + string * nocked - R[bone] @ nock
