"""Checks the art of people as the game does when it loads it, and what the game can't see: budgets, feet, joints that spin.

    python3 forge/people/audit.py [project folder]

Prints one line for each fault and ends with 1 if there is any. Needs numpy alone."""
import json
import os
import struct
import sys

ROOT = os.path.dirname(os.path.dirname(os.path.dirname(os.path.abspath(__file__))))
sys.path.insert(0, os.path.join(ROOT, 'forge'))

import numpy as np

import stored

NAMES = """citizen clubman spearman slinger tracker farmer axeman archer hoplite runner labourer swordsman phalangite man_at_arms halberdier
longbowman crossbowman mechanic infantryman machine_gunner bazooka_trooper peasant composite_bowman musketeer rifleman machine_gun_crew grenadier
rodelero pikeman settler worker technician laser_trooper pulse_gunner plasma_trooper citizen_woman farmer_woman labourer_woman peasant_woman
settler_woman worker_woman mechanic_woman technician_woman gatherer brute rock_thrower engineer assault_rifleman squad_gunner missile_trooper
gatherer_woman engineer_woman prehistoric_tracker""".split()
FRESH = (
    'hoplite runner labourer swordsman phalangite man_at_arms halberdier longbowman crossbowman peasant composite_bowman'.split()
)
HINT_OF = np.array([*range(13), 1, 2, 1, 1, 8, 10])
JOINTS = [
    'hips',
    'spine',
    'neck',
    'head_top',
    *(f'{j}_{k}' for j in ('shoulder', 'elbow', 'hand', 'hip', 'knee', 'foot') for k in 'lr'),
]
LINKS = [  # joint and the two bones that meet there
    ('spine', 0, 1),
    ('neck', 1, 2),
    *(
        (f'{joint}_{side}', a, b)
        for side, bones in (('l', (1, 3, 4, 11, 0, 7, 8)), ('r', (1, 5, 6, 12, 0, 9, 10)))
        for joint, a, b in zip(
            ('shoulder', 'elbow', 'hand', 'hip', 'knee'), (*bones[:3], *bones[4:6]), (*bones[1:4], *bones[5:7])
        )
    ),
]
CLIPS = ['idle', 'walk', 'strike', 'die', 'generic_work', 'walk_carry']
MANIFEST = {
    'version': 1,
    'bones': 13,
    'frames': 32,
    'animation_width': 26,
    'animation_height': len(NAMES) * 192,
    'cpu_animation_image': 'animation_image.res',
    'cpu_animation_version': 1,
    'clips': CLIPS,
    'durations': [2.0, 0.8, 1.0, 1.2, 1.0, 0.8],
}
NEAR, FAR = 1500, 300
SHEETS = [(side - 1) * (1 | 1 << 14) | 1 << 28 for side in (256, 512)]  # from code, and painted by hand
TOLERANCE = 0.0001


def stem(role):
    return role.replace('_', '-') if role in ('machine_gunner', 'bazooka_trooper') else role


def landmark_path(role):
    return (
        f'view/units/landmarks/{role}.json' if role in FRESH else f'assets/tolvar/units/{stem(role)}/{stem(role)}-landmarks.json'
    )


def folded_size(width, height, limit=8192):
    if height <= limit:
        return width, height
    columns = -(-height // limit)
    return width * columns, -(-(-(-height // columns)) // 32) * 32


def fold(image, limit=8192):
    """tall pictures stand in columns side by side"""
    height, width, _ = image.shape
    wide, tall = folded_size(width, height, limit)
    if wide == width:
        return image
    out = np.zeros((tall, wide, 4), image.dtype)
    for c in range(wide // width):
        part = image[c * tall : (c + 1) * tall]
        out[: len(part), c * width : (c + 1) * width] = part
    return out


def rotated(q, v):
    """points v turned by quaternions q"""
    u, w = q[..., :3], q[..., 3:]
    return v + 2 * np.cross(u, np.cross(u, v) + w * v)


def posed(mesh, row):
    """the points of a mesh in one row of 13 bones"""
    q, t = row[0::2], row[1::2, :3]
    q = q / np.linalg.norm(q, axis=1, keepdims=True)
    out = 0
    for i in range(4):
        bone = HINT_OF[mesh['bones'][:, i].astype(int)]
        out = out + mesh['weights'][:, i : i + 1] * (rotated(q[bone], mesh['position']) + t[bone])
    return out


# ---------- the game's own audit ----------
def check_surface(s):
    """faults of one surface, and the hint bones that carry it"""
    n = len(s['position'])
    if not n:
        return ['surface has no vertices'], set()
    faults = [
        f'{name} {0 if s.get(name) is None else len(s[name])} != vertex count {n}'
        for name in ('normal', 'uv', 'bones', 'weights')
        if s.get(name) is None or len(s[name]) != n
    ]
    if faults:
        return faults, set()
    faults += [f'non-finite vertex {name}' for name in ('position', 'normal') if not np.isfinite(s[name]).all()]
    w, b = s['weights'], s['bones']
    good = np.isfinite(w) & (w >= 0)
    if not good.all():
        faults.append('non-finite or negative skin weight')
    used = good & (w > 0)
    whole = np.isfinite(b) & (np.abs(b - np.round(b)) <= TOLERANCE) & (b > -0.5) & (b < 18.5)
    if (used & ~whole).any():
        faults.append('used bone is not an integer in 0..18')
    if (np.abs(np.where(used, w, 0).sum(1) - 1) > TOLERANCE).any():
        faults.append('used weights do not sum to 1')
    return faults, set(HINT_OF[np.round(b[used & whole]).astype(int)])


def check_rows(image, role, name, used):
    faults = []
    for clip in range(len(CLIPS)):
        for frame in (0, 16, 31):
            row = image[(role * 6 + clip) * 32 + frame]
            q, t = row[0::2][sorted(used)], row[1::2, :3][sorted(used)]
            if not (np.isfinite(q).all() and np.isfinite(t).all() and (np.abs(np.linalg.norm(q, axis=1) - 1) <= TOLERANCE).all()):
                faults.append(f'{name}: invalid pose row clip {clip} frame {frame}')
    return faults


def load(path, faults, what, kind):
    """what a stored file holds, or None and a fault"""
    if not os.path.exists(path):
        faults.append(f'{what}: missing {os.path.relpath(path, ROOT)}')
        return None
    try:
        value = stored.read(path)
        if isinstance(value, kind):
            return value
        faults.append(f'{what}: {os.path.basename(path)} is of the wrong kind')
    except ValueError as error:
        faults.append(f'{what}: {error}')
    return None


def document(path, faults):
    try:
        with open(path) as f:
            value = json.load(f)
        if isinstance(value, dict):
            return value
        faults.append(f'{path}: not an object')
    except (OSError, ValueError) as error:
        faults.append(f'{path}: {error}')
    return {}


def audit_bodies(root, faults):
    folder = os.path.join(root, 'view/units/baked/approved')
    manifest = document(os.path.join(folder, 'manifest.json'), faults)
    for key, value in MANIFEST.items():
        if manifest.get(key) != value:
            faults.append(f'manifest: {key} is {manifest.get(key)}, not {value}')
    for i, name in enumerate(NAMES):
        entries = manifest.get('roles', [])
        if len(entries) != len(NAMES) or entries[i].get('name') != name or entries[i].get('role_index') != i:
            faults.append(f'manifest: role {i} is not {name}')
            break
    texture = load(os.path.join(folder, 'animation.res'), faults, 'animation', np.ndarray)
    image = load(os.path.join(folder, 'animation_image.res'), faults, 'animation_image', np.ndarray)
    if texture is None or image is None:
        return
    height, width, _ = image.shape
    if texture.shape[1::-1] != folded_size(width, height):
        faults.append(f'animation texture {texture.shape[1]}x{texture.shape[0]} does not match CPU image {width}x{height}')
        return
    if width != 26 or height != len(NAMES) * 192:
        faults.append(f'animation image is {width}x{height}, not 26x{len(NAMES) * 192}')
        return
    if not np.array_equal(texture, fold(image), equal_nan=True):
        faults.append('animation texture does not hold the poses of animation_image')
    for i, name in enumerate(NAMES):
        audit_role(folder, i, name, image, faults)


def audit_role(folder, index, name, image, faults):
    sheet = load(f'{folder}/{name}_albedo.res', faults, f'{name}: albedo', bytes)
    # a lossless WebP tells its size in two times 14 bits, less one, and then whether it has alpha
    if sheet is not None and (sheet[8:16] != b'WEBPVP8L' or struct.unpack_from('<I', sheet, 21)[0] & 0x1FFFFFFF not in SHEETS):
        faults.append(f'{name}: albedo is not a lossless picture of 256x256 or 512x512 with alpha')
    for ending, budget in (('', NEAR), ('_far', FAR)):
        mesh = load(f'{folder}/{name}{ending}.res', faults, name + ending, list)
        if mesh is None:
            continue
        if not mesh:
            faults.append(f'{name}{ending}: mesh has no surfaces')
            continue
        before, used = len(faults), set()
        for i, s in enumerate(mesh):
            found, bones = check_surface(s)
            faults += [f'{name}{ending} surface {i}: {fault}' for fault in found]
            used |= bones
        if len(faults) == before and not ending:
            faults += check_rows(image, index, name, used)
        if len(faults) > before:
            continue
        triangles = sum(len(s['indices']) for s in mesh) // 3
        if triangles > budget:
            faults.append(f'{name}{ending}: {triangles} triangles, more than {budget}')
        y = posed(mesh[0], image[index * 192])[:, 1]
        if not np.isfinite(y).all() or np.ptp(y) <= 0:
            faults.append(f'{name}{ending}: non-finite floor or non-positive idle span')
        elif not ending and (abs(y.min()) > 0.04 or not 1.7 < np.ptp(y) < 2.0):
            faults.append(f'{name}: stands from {y.min():.2f} to {y.max():.2f} m')
        elif not ending:
            for clip in (0, 1, 2, 4, 5):
                low = min(posed(mesh[0], image[(index * 6 + clip) * 32 + f])[:, 1].min() for f in range(0, 32, 3))
                if low < -0.04:
                    faults.append(f'{name}: {CLIPS[clip]} sinks {-low:.2f} m into the ground')


# ---------- documents, motion, props ----------
def audit_landmarks(root, faults):
    for name in NAMES:
        place = landmark_path(name)
        d = document(os.path.join(root, place), faults)
        marks, arms = d.get('landmarks', {}), d.get('restArms', {})
        for joint in JOINTS:
            p = marks.get(joint)
            if not (isinstance(p, list) and len(p) == 2 and all(isinstance(v, (int, float)) and abs(v) <= 1.2 for v in p)):
                faults.append(f'{place}: {joint} is {p}')
            elif joint[-2:] == '_l' and p[0] <= 0 or joint[-2:] == '_r' and p[0] >= 0:
                faults.append(f'{place}: {joint} lies on the wrong side')
        if not all(isinstance(arms.get(k), (int, float)) for k in ('arm_z', 'forearm_x')):
            faults.append(f'{place}: restArms is {arms}')


def turns(poses):
    """degrees that each bone turns from one frame to the next"""
    q = poses[:, 0::2]
    return 2 * np.degrees(np.arccos(np.minimum(1, np.abs((q[1:] * q[:-1]).sum(-1)))))


def gaps(poses, marks):
    """how far apart the two bones of each joint stand, in metres; marks: the role's landmarks"""
    out = {}
    for joint, a, b in LINKS:
        p = np.array([[*marks[joint], 0]]) * 1.8
        ends = [rotated(poses[:, 2 * bone], p) + poses[:, 2 * bone + 1, :3] for bone in (a, b)]
        out[joint] = np.linalg.norm(ends[0] - ends[1], axis=1).max()
    return out


def strokes(poses, seconds):
    """when a work clip sounds, as the game finds it"""
    speed = turns(np.concatenate([poses, poses[:1]])).sum(1)
    times = []
    for f in range(32):
        if speed[f] >= 0.7 * speed.max() > 0 and speed[f] >= speed[f - 1] and speed[f] >= speed[(f + 1) % 32]:
            time = (f + 1) * seconds / 32
            if not times or time - times[-1] >= 0.3:
                times.append(time)
    return times


def audit_motion(root, faults):
    folder = os.path.join(root, 'view/units/baked/motion')
    d = document(f'{folder}/motion.json', faults)
    image = load(f'{folder}/motion_image.res', faults, 'motion_image', np.ndarray)
    if image is None:
        return
    if d.get('version') != 3 or image.shape[1] != 2 * d.get('bones', 13):
        faults.append(f'motion: version {d.get("version")}, {image.shape[1]} wide for {d.get("bones")} bones')
        return
    if not np.isfinite(image).all() or (np.abs(np.linalg.norm(image[:, 0::2], axis=2) - 1) > TOLERANCE).any():
        faults.append('motion: a rotation is not of length 1')
    marks = {name: document(os.path.join(root, landmark_path(name)), []).get('landmarks', {}) for name in NAMES}
    marks = {name: m for name, m in marks.items() if all(j in m for j in JOINTS)}  # the others are named elsewhere
    seen = set()
    for name in NAMES:
        block = d.get('roles', {}).get(name)
        if not block:
            faults.append(f'motion: {name} has no block')
            continue
        slots, n = block['slots'], len(block['slots'])
        if (
            n > 16
            or any(len(block[k]) != n for k in ('seconds', 'loops', 'speeds'))
            or not 0 <= block['first'] <= len(image) - 32 * n
        ):
            faults.append(f'motion: the block of {name} does not fit its {n} slots')
            continue
        for s, slot in enumerate(slots):
            once = slot in ('strike', 'strike_b', 'strike_c', 'die', 'die2', 'look', 'shift', 'stagger', 'knock')
            if block['loops'][s] == once:
                faults.append(f'motion: {slot} of {name} must {"not " * once}loop')
            if block['seconds'][s] <= 0:
                faults.append(f'motion: {slot} of {name} lasts {block["seconds"][s]} s')
            first = block['first'] + 32 * s
            if first in seen:
                continue
            seen.add(first)
            poses = image[first : first + 32]
            for joint, gap in gaps(poses, marks[name]).items() if name in marks else ():
                if gap > 0.08:
                    faults.append(f'motion: {joint} of {name} comes apart by {gap:.2f} m in {slot}')
            turn = turns(poses if once else np.concatenate([poses, poses[:1]]))
            if turn.max() > 75:
                faults.append(
                    f'motion: bone {turn.max(0).argmax()} turns {turn.max():.0f} degrees in frame {turn.max(1).argmax()} of {slot} of {name}'
                )
            if slot in ('chop', 'mine', 'harvest', 'build') and len(strokes(poses, block['seconds'][s])) != 1:
                faults.append(f'motion: {slot} of {name} has {len(strokes(poses, block["seconds"][s]))} strokes')


def audit_props(root, faults):
    units = os.path.join(root, 'assets/tolvar/units')
    if not os.path.exists(f'{units}/props/kit/prop-atlas.webp'):
        faults.append('props: no atlas')
    for who in sorted(os.listdir(units)) if os.path.isdir(units) else []:
        place = f'{units}/{who}/attachments.json'
        if os.path.exists(place):
            props = document(place, faults).get('props', [])
            if not props:
                faults.append(f'{who}: declares no props')
            for p in props:
                try:
                    with open(os.path.join(root, p['asset']), 'rb') as f:
                        head = f.read(12)
                    if head[:4] != b'glTF' or struct.unpack('<I', head[8:])[0] != os.path.getsize(os.path.join(root, p['asset'])):
                        faults.append(f'{who}: {p["asset"]} is damaged')
                except OSError:
                    faults.append(f'{who}: {p["asset"]} is missing')


def audit(root):
    faults = []
    for part in (audit_bodies, audit_landmarks, audit_motion, audit_props):
        part(root, faults)
    return faults


if __name__ == '__main__':
    found = audit(sys.argv[1] if len(sys.argv) > 1 else ROOT)
    print('\n'.join(found) or f'the art of {len(NAMES)} people is sound')
    sys.exit(bool(found))
