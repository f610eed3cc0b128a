"""Makes the art of people and checks it.

    python3 forge/people/make.py                  everything
    python3 forge/people/make.py hoplite archer   these bodies, and all documents and motion
    python3 forge/people/make.py kit              the weapons, tools and loads
    python3 forge/people/make.py motion           documents and motion alone

Needs Debian's blender, python3-numpy and python3-pil."""
import json
import os
import subprocess
import sys

HERE = os.path.dirname(os.path.abspath(__file__))
ROOT = os.path.dirname(os.path.dirname(HERE))
sys.path[:0] = [HERE, os.path.dirname(HERE)]

import numpy as np

import clips
import stored
from audit import NAMES, fold, landmark_path, stem
from props import write_kit
from roles import RIDERS, ROLES
from shapes import Y, Z, to_game
from skeleton import BONES, FEW, Skeleton, quaternion

BODIES = 'view/units/baked/approved'
MOTION = 'view/units/baked/motion'
UNITS = 'assets/tolvar/units'
KIT = f'{UNITS}/props/kit'

DRAWN = 1.45  # bodies are drawn larger than life
FRAMES = 32
PLAIN = {
    'idle': 2.0,
    'walk': 0.8,
    'strike': 1.0,
    'die': 1.2,
    'generic_work': 1.0,
    'walk_carry': 0.8,
}  # the bundle's own six clips
PLAIN_CLIP = {
    'idle': clips.at_ease,
    'walk': clips.going('move'),
    'die': clips.fall_back,
    'generic_work': clips.work,
    'walk_carry': clips.going('carry'),
}

# seconds of the clips that play on time; a strike's length and the moment it lands go by the hold
SECONDS = {
    'idle': 3.2,
    'look': 3.0,
    'shift': 2.4,
    'die': 1.2,
    'die2': 1.3,
    'stagger': 0.6,
    'knock': 1.2,
    'work': 1.5,
    'chop': 1.3,
    'mine': 1.45,
    'pick': 2.0,
    'harvest': 1.5,
    'build': 0.9,
    'hunt': 1.3,
}
BLOW = {
    'club': (1.1, 0.4),
    'maul': (1.2, 0.4),
    'sword': (1.1, 0.4),
    'tool': (1.1, 0.4),
    'spear': (1.2, 0.5),
    'pike': (1.2, 0.5),
    'throw': (1.1, 0.4),
    'sling': (1.3, 0.5),
    'bow': (1.4, 0.5),
    'gun': (0.9, 0.2),
    'heavy': (0.9, 0.2),
    'tripod': (0.9, 0.2),
    'tube': (1.2, 0.3),
}
SHOOTS = ('throw', 'sling', 'bow', 'gun', 'heavy', 'tripod', 'tube')
SHOT_APPEARS = 0.1  # seconds after the game wants a blow to land: the arm lets go with it
WALK_SHARE = 0.58  # a walk's speed as a share of the jog's


def path(*parts):
    p = os.path.join(ROOT, *parts)
    os.makedirs(os.path.dirname(p), exist_ok=True)
    return p


def write_json(name, value):
    with open(path(name), 'w') as f:
        json.dump(value, f, indent=1)
        f.write('\n')


def rows(poses, bones):
    """two pixels a bone: rotation, translation; rounded far below what can be seen, which halves the compressed size"""
    out = np.zeros((len(poses), bones * 2, 4))
    for i, (R, t) in enumerate(poses):
        for b in range(bones):
            q = to_game(quaternion(R[b]))
            out[i, 2 * b] = np.round(q * 16384) / 16384
            out[i, 2 * b + 1, :3] = np.round(to_game(t[b]) * 8192) / 8192
    return out


def blow(role):
    """seconds of a strike, and when it lands"""
    seconds, contact = BLOW[role.hold]
    slower = (role.contact or contact) / contact
    return round(seconds * slower, 3), round(contact * slower, 3)


def write_bundle():
    skeletons = {woman: Skeleton(woman) for woman in (False, True)}
    done, image = {}, []
    for name in NAMES:
        role = ROLES[name]
        key = role.woman, role.hold
        if key not in done:
            seconds, contact = blow(role)
            done[key] = np.concatenate(
                [
                    rows(
                        clips.poses(
                            skeletons[role.woman],
                            clip,
                            PLAIN_CLIP.get(clip) or clips.STROKES[role.hold][0],
                            role.hold,
                            contact / seconds,
                            False,
                        ),
                        FEW,
                    )
                    for clip in PLAIN
                ]
            )
        image.append(done[key])
    image = np.concatenate(image)
    stored.write_floats(path(BODIES, 'animation_image.res'), image)
    stored.write_floats(path(BODIES, 'animation.res'), fold(image))
    write_json(
        f'{BODIES}/manifest.json',
        {
            'version': 1,
            'bones': FEW,
            'frames': FRAMES,
            'animation_width': image.shape[1],
            'animation_height': image.shape[0],
            'cpu_animation_image': 'animation_image.res',
            'cpu_animation_version': 1,
            'clips': list(PLAIN),
            'durations': list(PLAIN.values()),
            'pose_source': 'forge/people',
            'roles': [{'name': name, 'role_index': i} for i, name in enumerate(NAMES)],
        },
    )
    grips = {
        w: {f'Hand{k.upper()}': [round(float(v), 4) for v in to_game(s.grip(k))] for k in 'rl'} for w, s in skeletons.items()
    }
    write_json(f'{BODIES}/grips.json', {name: grips[ROLES[name].woman] for name in NAMES})
    for name in NAMES:
        s = skeletons[ROLES[name].woman]
        document = {'landmarks': s.landmarks(), 'restArms': {'arm_z': round(float(s.arm), 4), 'forearm_x': 0.0}}
        write_json(landmark_path(name), document)


def muzzle(skeleton, role, contact):
    """where the shot leaves, in the game's axes"""
    R, t = clips.poses(skeleton, 'strike', clips.STROKES[role.hold][0], role.hold, contact)[round(contact * (FRAMES - 1))]
    hand = BONES.index('hand_r')
    end = skeleton.grip('r') + Z * role.muzzle - Y * (0.10 if role.hold == 'tube' else 0.05)  # barrels lie above the grip
    return [round(float(v), 3) for v in to_game(R[hand] @ end + t[hand])]


def write_motion():
    """Roles that hold and strike alike share one block of poses; each keeps its own speeds and lengths."""
    blocks, image, roles = {}, [], {}
    for name in NAMES:
        role = ROLES[name]
        skeleton = Skeleton(role.woman)
        seconds, contact = blow(role)
        key = role.woman, role.hold
        slots = clips.clips(role.hold)
        if key not in blocks:
            blocks[key] = sum(len(b) for b in image)
            image += [
                rows(clips.poses(skeleton, slot, clip, role.hold, contact / seconds), len(BONES)) for slot, clip in slots.items()
            ]
        speeds = {slot: role.pace * (WALK_SHARE if 'walk' in slot else 1.0) if slot in clips.STRIDES else 0.0 for slot in slots}
        length = {
            slot: clips.covered(slot, role.woman) * DRAWN / speeds[slot] if slot in clips.STRIDES else SECONDS.get(slot, seconds)
            for slot in slots
        }
        lands = round(contact - (SHOT_APPEARS if role.hold in SHOOTS else 0), 3)
        block = roles[name] = {
            'first': blocks[key],
            'slots': list(slots),
            'seconds': [round(length[s], 3) for s in slots],
            'loops': [s not in clips.ONCE for s in slots],
            'speeds': [round(speeds[s], 3) for s in slots],
            'contact': lands,
            'contacts': {s: lands for s in slots if s.startswith('strike')},
        }
        if role.muzzle:
            block['weapon'] = {
                'muzzle': muzzle(skeleton, role, contact / seconds),
                'family': 'tube' if role.hold == 'tube' else 'rifle',
            }
    stored.write_floats(path(MOTION, 'motion_image.res'), np.concatenate(image))
    write_json(f'{MOTION}/motion.json', {'version': 3, 'bones': len(BONES), 'roles': roles})


def write_attachments():
    for name, props in {**{n: ROLES[n].props for n in NAMES}, **RIDERS}.items():
        if props:
            write_json(f'{UNITS}/{stem(name)}/attachments.json', {'props': [attachment(p, name in RIDERS) for p in props]})


def attachment(name, riding=False):
    entry = {'asset': f'{KIT}/{name}.glb', 'bone': 'HandR', 'grip': [0, 0, 0], 'scale': 1}
    if 'shield' in name or 'bow' in name and name != 'kit-crossbow' or name in ('kit-hoplon', 'kit-scutum', 'kit-buckler'):
        entry['bone'] = 'HandL'
        if riding:
            entry['grip'] = [0.20, -0.18, -0.32]  # before the arm whose fist holds the reins
    elif name == 'kit-pavise':
        entry['bone'] = 'Spine'
    elif name == 'kit-grenade-satchel':
        entry |= {'bone': 'Hips', 'grip': [-0.27, 0.16, -0.04]}
    return entry


def write_bodies(names, samples):
    command = [
        'blender',
        '-b',
        '--factory-startup',
        '-t',
        '2',
        '-P',
        f'{HERE}/bake.py',
        '--',
        path(BODIES, ''),
        str(samples),
        *names,
    ]
    with subprocess.Popen(['nice', '-n', '10', *command], stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True) as run:
        for line in run.stdout:
            if line.startswith(('made', 'Traceback', '  File', 'Error')) or 'Error:' in line:
                print(line, end='', flush=True)
    return run.returncode


if __name__ == '__main__':
    wanted = sys.argv[1:]
    unknown = [w for w in wanted if w not in (*ROLES, 'kit', 'motion')]
    if unknown:
        sys.exit(f'nobody is called {", ".join(unknown)}; known are: {" ".join(ROLES)} kit motion')
    names = [w for w in wanted if w in ROLES] or ([] if wanted else NAMES)
    if names and write_bodies(names, 24):
        sys.exit(1)
    if 'kit' in wanted or not wanted:
        counts = write_kit(path(KIT, ''))
        print(f'made {len(counts)} props, the largest of {max(c[0] for c in counts.values())} triangles')
    write_bundle()
    write_motion()
    write_attachments()
    sys.exit(max(subprocess.call([sys.executable, f'{HERE}/{check}.py']) for check in ('audit', 'owners')))
