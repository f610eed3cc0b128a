"""The people's skeleton: joints, skin weights, and a pose out of a few controls. Plain numpy.

A pose is one rotation and one translation for each bone that act on the points of the mesh at rest: x' = R x + t."""
import numpy as np

from shapes import X, Y, Z, unit

# The game's order. The last six exist only in the motion bundle; elsewhere the bone named beside them moves their skin.
BONES = [
    'hips',
    'spine',
    'head',
    'shoulder_l',
    'elbow_l',
    'shoulder_r',
    'elbow_r',
    'hip_l',
    'knee_l',
    'hip_r',
    'knee_r',
    'hand_l',
    'hand_r',
    'cloth',
    'neck',
    'collar_l',
    'collar_r',
    'foot_l',
    'foot_r',
]
PARENTS = [0, 0, 1, 1, 3, 1, 5, 0, 7, 0, 9, 4, 6, 1, 1, 0, 0, 8, 10]
FEW = 13
STAND_IN = {'cloth': 'spine', 'neck': 'head', 'collar_l': 'spine', 'collar_r': 'spine', 'foot_l': 'knee_l', 'foot_r': 'knee_r'}
GRIP = np.array([0, -0.065, 0])  # from the wrist to what the hand holds: at rest held things point up, their edge to the front


class Skeleton:
    def __init__(s, woman=False, arm=38):
        a = np.radians(arm)
        shoulder, hip = (0.165, 0.095) if woman else (0.200, 0.100)
        s.upper, s.lower, s.thigh, s.shin = (0.265, 0.235, 0.435, 0.41) if woman else (0.28, 0.25, 0.435, 0.41)
        s.woman, s.arm, s.side = woman, a, {}
        j = s.joint = {
            'hips': np.array([0, 0.01, 0.96]),
            'spine': np.array([0, 0.015, 1.10]),
            'head': np.array([0, 0.015, 1.50]),
            'cloth': np.array([0, 0.17, 1.36]),
        }
        s.end = {'hips': j['spine'], 'spine': j['head'], 'head': np.array([0, 0, 1.8]), 'cloth': np.array([0, 0.34, 0.60])}
        for k, g in (('l', 1), ('r', -1)):
            d = s.side[k] = np.array([g * np.sin(a), 0, -np.cos(a)])
            j['shoulder_' + k] = np.array([g * shoulder, 0.015, 1.410])
            j['elbow_' + k] = j['shoulder_' + k] + d * s.upper
            j['hand_' + k] = j['elbow_' + k] + d * s.lower
            j['hip_' + k] = np.array([g * hip, 0.01, 0.93])
            j['knee_' + k] = np.array([g * (hip + 0.012), 0, 0.93 - s.thigh + 0.001])
            j['foot_' + k] = np.array([g * (hip + 0.022), 0.02, 0.93 - s.thigh - s.shin + 0.002])
            s.end.update(
                {
                    'shoulder_' + k: j['elbow_' + k],
                    'elbow_' + k: j['hand_' + k],
                    'hand_' + k: j['hand_' + k] + GRIP,
                    'hip_' + k: j['knee_' + k],
                    'knee_' + k: j['foot_' + k],
                    'foot_' + k: j['foot_' + k] - Y * 0.15,
                }
            )

    def landmarks(s, height=1.8):
        """joints as the game wants them: [x, height], both as fractions of `height`"""
        p = {'hips': s.joint['hips'], 'spine': s.joint['spine'], 'neck': s.joint['head'], 'head_top': np.array([0, 0, height])}
        for joint in ('shoulder', 'elbow', 'hand', 'hip', 'knee', 'foot'):
            p.update({f'{joint}_{k}': s.joint[f'{joint}_{k}'] for k in 'lr'})
        return {name: [round(float(v[0] / height), 4), round(float(v[2] / height), 4)] for name, v in p.items()}

    def grip(s, k):
        return s.joint['hand_' + k] + GRIP

    def weights(s, P, part):
        """by distance to the bones that the part names; at most four, hard parts one alone"""
        W = np.zeros((len(P), len(BONES)))
        if part.rigid:
            W[:, BONES.index(part.rigid)] = 1
            return W
        for bone in part.bones:
            bone, share = bone if isinstance(bone, tuple) else (bone, 1.0)
            a = s.joint[bone]
            d = s.end[bone] - a
            t = np.clip(((P - a) @ d) / (d @ d), 0, 1)
            W[:, BONES.index(bone)] = share / (np.linalg.norm(P - a - t[:, None] * d, axis=1) + 0.02) ** part.sharp
        W /= W.sum(1, keepdims=True)
        W = np.where(W >= np.sort(W, axis=1)[:, -4][:, None], W, 0)
        W[W < 0.02] = 0
        return W / W.sum(1, keepdims=True)


# ---------- rotations ----------
def turn(axis, angle):
    x, y, z = unit(np.array(axis, float))
    K = np.array([[0, -z, y], [z, 0, -x], [-y, x, 0]])
    return np.eye(3) + np.sin(angle) * K + (1 - np.cos(angle)) * K @ K


def tilt(bow=0, lean=0, yaw=0):
    """degrees; bow > 0 bends forward, lean > 0 to its left, yaw > 0 turns to its left"""
    return turn(Z, np.radians(yaw)) @ turn(Y, np.radians(lean)) @ turn(X, np.radians(bow))


def frame(d, h):
    d = unit(d)
    h = unit(h - d * (h @ d))
    return np.stack([d, h, np.cross(d, h)], 1)


def quaternion(R):
    """x, y, z, w of length 1; starts from the largest of the four, for half turns leave the others' signs open"""
    trace = np.trace(R)
    square = np.array([1 + 2 * R[0, 0] - trace, 1 + 2 * R[1, 1] - trace, 1 + 2 * R[2, 2] - trace, 1 + trace])
    i = int(np.argmax(square))
    q = np.empty(4)
    if i == 3:
        q[:] = R[2, 1] - R[1, 2], R[0, 2] - R[2, 0], R[1, 0] - R[0, 1], square[3]
    else:
        j, k = (i + 1) % 3, (i + 2) % 3
        q[i], q[j], q[k], q[3] = square[i], R[i, j] + R[j, i], R[i, k] + R[k, i], R[k, j] - R[j, k]
    return q / np.linalg.norm(q)


# ---------- from controls to a pose ----------
def reach(a, target, l1, l2, pole):
    """two bones from a to the target: middle joint, end, hinge axis; the middle joint goes towards pole"""
    D = target - a
    L = np.linalg.norm(D)
    n = D / L
    L = np.clip(L, abs(l1 - l2) + 0.03, (l1 + l2) * 0.995)
    x = (l1 * l1 - l2 * l2 + L * L) / (2 * L)
    q = unit(pole - n * (pole @ n))
    return a + n * x + q * np.sqrt(max(l1 * l1 - x * x, 0)), a + n * L, np.cross(n, -q)


def solve(s, p, feet=True):
    """Controls (k = l or r; all optional but foot_k):
    move, hips, spine, head (in the world), cloth: the trunk
    swing_k: upper arm to the front, away from the body, bend of the elbow, in degrees
    grip_k: place of the held thing in the chest's frame; pole_k: where the elbow goes
    aim_k, edge_k: where the held thing and its edge point, in the world
    on_l, on_r: (distance, edge): this hand lies on what the other one holds
    foot_k, knee_k, toe_k: ankle, direction of the knee, pitch of the foot
    feet: they roll; without, they are one with the shin and lifted out of the ground"""
    j, R, at = s.joint, {}, {}
    R['hips'] = p.get('hips', np.eye(3))
    at['hips'] = j['hips'] + p.get('move', 0)
    R['spine'] = R['hips'] @ p.get('spine', np.eye(3))
    at['spine'] = at['hips'] + R['hips'] @ (j['spine'] - j['hips'])
    at['head'] = at['spine'] + R['spine'] @ (j['head'] - j['spine'])
    R['head'] = p.get('head', R['spine'])
    held = {}
    for k in 'rl' if 'on_r' not in p else 'lr':
        _arm(s, p, k, R, at, held)
    for k, g in (('l', 1), ('r', -1)):
        _leg(s, p, k, g, R, at, feet)
    R['cloth'] = R['spine'] @ p.get('cloth', np.eye(3))
    at['cloth'] = at['spine'] + R['spine'] @ (j['cloth'] - j['spine'])
    for bone in ('neck', 'collar_l', 'collar_r'):
        R[bone], at[bone], j[bone] = R[STAND_IN[bone]], at[STAND_IN[bone]], j[STAND_IN[bone]]
    return np.stack([R[b] for b in BONES]), np.stack([at[b] - R[b] @ j[b] for b in BONES])


def _arm(s, p, k, R, at, held):
    g, other = (1, 'r') if k == 'l' else (-1, 'l')
    d0 = s.side[k]
    h0 = np.cross(d0, -Y)
    chest = R['spine']
    shoulder = at['spine'] + chest @ (s.joint['shoulder_' + k] + p.get('shrug_' + k, 0) - s.joint['spine'])
    hand = None
    if 'swing_' + k in p and 'on_' + k not in p:
        to_front, away, bend = np.radians(p['swing_' + k])
        q = turn(X, -to_front)
        d = np.array([g * np.sin(away), 0, -np.cos(away)])
        h = turn(q @ d, g * np.radians(-12)) @ (q @ np.cross(d, -Y))
        d = q @ d
        f = turn(h, bend) @ d
        d, f, h = chest @ d, chest @ f, chest @ h
        elbow = shoulder + d * s.upper
        wrist = elbow + f * s.lower
    else:
        if 'on_' + k in p:
            along, edge = p['on_' + k]
            grip, aim = held[other]
            grip = grip + aim * along
        else:
            grip = at['spine'] + chest @ (p['grip_' + k] - s.joint['spine'])
            aim, edge = p.get('aim_' + k), p.get('edge_' + k)
        natural = grip - shoulder
        if aim is None:
            aim = np.cross(np.cross(natural, chest @ X), natural)
        hand = frame(aim, natural if edge is None else edge) @ frame(Z, -Y).T
        pole = chest @ p.get('pole_' + k, np.array([g * 0.7, 0.5, -0.6]))
        elbow, wrist, h = reach(shoulder, grip - hand @ GRIP, s.upper, s.lower, pole)
        d, f = unit(elbow - shoulder), unit(wrist - elbow)
    if hand is None:
        aim = p.get('aim_' + k)
        hand = frame(np.cross(h, f) if aim is None else aim, p.get('edge_' + k, f)) @ frame(Z, -Y).T
    held[k] = wrist + hand @ GRIP, hand @ Z
    R['shoulder_' + k] = frame(d, h) @ frame(d0, h0).T
    R['elbow_' + k] = frame(f, h) @ frame(d0, h0).T
    R['hand_' + k] = hand
    at['shoulder_' + k], at['elbow_' + k], at['hand_' + k] = shoulder, elbow, wrist


def _leg(s, p, k, g, R, at, feet):
    j = s.joint
    hip = at['hips'] + R['hips'] @ (j['hip_' + k] - j['hips'])
    thigh, shin = unit(j['knee_' + k] - j['hip_' + k]), unit(j['foot_' + k] - j['knee_' + k])
    target = np.array(p['foot_' + k], float)
    foot = turn(Z, np.radians(p.get('out_' + k, 0))) @ turn(X, np.radians(p.get('toe_' + k, 0)))
    for _ in range(3):  # lift the ankle until toe and heel are out of the ground
        knee, ankle, h = reach(hip, target, s.thigh, s.shin, p.get('knee_' + k, np.array([g * 0.18, -1, 0])))
        sole = foot if feet else frame(ankle - knee, h) @ frame(shin, X).T
        low = min((sole @ np.array([0, y, -j['foot_' + k][2]]))[2] for y in (-0.245, 0.095)) + ankle[2]
        target[2] += max(0, -low) * 0.9
    R['hip_' + k] = frame(knee - hip, h) @ frame(thigh, X).T
    R['knee_' + k] = frame(ankle - knee, h) @ frame(shin, X).T
    R['foot_' + k] = foot
    at['hip_' + k], at['knee_' + k], at['foot_' + k] = hip, knee, ankle


def between(s, a, b, share):
    """a pose on the way from a to b, its limbs as long as theirs"""
    R, j = [], [s.joint[bone] for bone in BONES]
    for start, end in zip(a[0], b[0]):
        *axis, w = quaternion(end @ start.T)
        axis = np.array(axis) * (1 if w >= 0 else -1)
        R.append(turn(axis, 2 * np.arccos(min(abs(w), 1)) * share) @ start if axis.any() else start)
    R = np.stack(R)
    at = [sum(k * (t[0] + turned[0] @ j[0]) for k, (turned, t) in ((1 - share, a), (share, b)))]
    for i, up in enumerate(PARENTS[1:], 1):
        at.append(at[up] + R[up] @ (j[i] - j[up]))
    return R, np.stack([at[i] - R[i] @ j[i] for i in range(len(BONES))])


def skin(mesh, pose):
    """posed points and normals"""
    R, t = pose
    P = np.einsum('bij,nj->nbi', R, mesh['v']) + t
    N = np.einsum('bij,nj->nbi', R, mesh['n'])
    return np.einsum('nb,nbi->ni', mesh['w'], P), unit(np.einsum('nb,nbi->ni', mesh['w'], N))
