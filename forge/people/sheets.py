"""Pictures of the finished files, to judge them by eye.

blender -b --factory-startup -t 2 -P sheets.py -- out.png field [pixels] [grass|earth] [role ...]      rows of small people in two owners' colours
blender -b --factory-startup -t 2 -P sheets.py -- out.png close [role ...]                             large, from the front and from behind
blender -b --factory-startup -t 2 -P sheets.py -- out.png strip role role:clip ...                     a film strip for each clip"""
import json
import os
import sys

HERE = os.path.dirname(os.path.abspath(__file__))
ROOT = os.path.dirname(os.path.dirname(HERE))
sys.path[:0] = [HERE, os.path.dirname(HERE)]

import bpy
import numpy as np
from mathutils import Vector

import models
import stored
from audit import NAMES, rotated, stem
from bake import mesh
from cloth import MARKED

BODIES, MOTION = f'{ROOT}/view/units/baked/approved', f'{ROOT}/view/units/baked/motion'
TEAM = dict(blue=(0.05, 0.16, 0.62), red=(0.62, 0.045, 0.03), gold=(0.75, 0.42, 0.04), green=(0.06, 0.34, 0.08))
GROUND = dict(grass=(0.13, 0.15, 0.055), earth=(0.26, 0.18, 0.095))


def scene(width, height, samples, ground='grass'):
    bpy.ops.wm.read_factory_settings(use_empty=True)
    sc = bpy.context.scene
    sc.render.engine = 'CYCLES'
    sc.cycles.samples, sc.cycles.max_bounces, sc.cycles.use_denoising = samples, 2, False
    sc.render.resolution_x, sc.render.resolution_y = width, height
    sc.view_settings.view_transform = 'Standard'
    sc.world = bpy.data.worlds.new('sky')
    sc.world.use_nodes = True
    sc.world.node_tree.nodes['Background'].inputs[0].default_value = (0.62, 0.72, 0.9, 1)
    sc.world.node_tree.nodes['Background'].inputs[1].default_value = 0.95
    sun = bpy.data.lights.new('sun', 'SUN')
    sun.energy, sun.color, sun.angle = 4.6, (1, 0.95, 0.86), 0.02
    o = bpy.data.objects.new('sun', sun)
    o.rotation_euler = np.radians((50, 0, 35))
    sc.collection.objects.link(o)
    bpy.ops.mesh.primitive_plane_add(size=400)
    ma = bpy.data.materials.new('ground')
    ma.use_nodes = True
    nodes, link = ma.node_tree.nodes, ma.node_tree.links.new
    flat = nodes['Principled BSDF']
    flat.inputs['Specular'].default_value, flat.inputs['Roughness'].default_value = 0, 1
    grain, tone = nodes.new('ShaderNodeTexNoise'), nodes.new('ShaderNodeMixRGB')
    grain.inputs['Scale'].default_value, grain.inputs['Detail'].default_value = 260, 5
    for i, k in ((1, 0.65), (2, 1.35)):
        tone.inputs[i].default_value = (*[c * k for c in GROUND[ground]], 1)
    link(grain.outputs[0], tone.inputs[0])
    link(tone.outputs[0], flat.inputs['Base Color'])
    bpy.context.object.data.materials.append(ma)
    return sc


def material(path, team):
    """what the game's shader does: paint, or the owner's colour through the alpha"""
    name = f'{path}{team}'
    if name in bpy.data.materials:
        return bpy.data.materials[name]
    ma = bpy.data.materials.new(name)
    ma.use_nodes = True
    nodes, link = ma.node_tree.nodes, ma.node_tree.links.new
    flat = nodes['Principled BSDF']
    flat.inputs['Specular'].default_value, flat.inputs['Roughness'].default_value = 0, 1
    texture, owner = nodes.new('ShaderNodeTexImage'), nodes.new('ShaderNodeMixRGB')
    texture.image = bpy.data.images.load(path, check_existing=True)
    texture.image.alpha_mode = 'CHANNEL_PACKED'
    owner.blend_type = 'MULTIPLY'
    owner.inputs[2].default_value = (*[c * 1.75 for c in TEAM[team]], 1)
    share = nodes.new('ShaderNodeMapRange')
    share.inputs['From Max'].default_value = 1 if 'atlas' in path else 1 - MARKED  # bodies mark their skin and hair
    share.inputs['To Min'].default_value, share.inputs['To Max'].default_value = 1, 0
    link(texture.outputs['Alpha'], share.inputs['Value'])
    link(share.outputs[0], owner.inputs[0])
    link(texture.outputs['Color'], owner.inputs[1])
    link(owner.outputs[0], flat.inputs['Base Color'])
    return ma


CACHE = {}


def cached(key, make):
    if key not in CACHE:
        CACHE[key] = make()
    return CACHE[key]


def surface(path):
    """a kit model's places, directions, picture and triangles"""
    return [models.read(path).surfaces[0][k] for k in ('position', 'normal', 'uv', 'indices')]


def held(role, far=False):
    """the props that the role's document declares, in the body's own space"""
    path = f'{ROOT}/assets/tolvar/units/{stem(role)}/attachments.json'
    grips = cached('grips', lambda: json.load(open(f'{BODIES}/grips.json')))[role]
    out = []
    for i, p in enumerate(json.load(open(path))['props'] if os.path.exists(path) else []):
        name = os.path.basename(p['asset'])[:-4]
        if i and not any(w in name for w in ('shield', 'hoplon', 'scutum', 'buckler', 'pavise', 'lance', 'grenade')):
            continue
        v, n, uv, f = surface(f'{ROOT}/{p["asset"]}' if not far else f'{ROOT}/{p["asset"][:-4]}-far.glb')
        bone = {'HandR': 12, 'HandL': 11, 'Spine': 1, 'Hips': 0}[p['bone']]
        anchor = grips.get(p['bone'], [0, 1.10, 0])
        from props import FLIPPED

        turn = np.array([-1, -1, 1]) if name.removeprefix('kit-') in FLIPPED else 1
        out.append(
            dict(
                position=(v - p['grip']) * p['scale'] * turn + anchor,
                normal=n * turn,
                uv=uv,
                indices=f,
                bones=np.full((len(v), 4), bone),
                weights=np.eye(4)[[0] * len(v)],
            )
        )
    return out


def tool(name, k=1.0):
    v, n, uv, f = surface(f'{ROOT}/assets/tolvar/units/props/kit/kit-{name}.glb')
    load = name in ('logs', 'food', 'stone', 'gold', 'iron')
    anchor = [0, 1.10, 0] if load else json.load(open(f'{BODIES}/grips.json'))['citizen']['HandR']
    return [
        dict(
            position=v * k + anchor,
            normal=n,
            uv=uv,
            indices=f,
            bones=np.full((len(v), 4), 1 if load else 12),
            weights=np.eye(4)[[0] * len(v)],
        )
    ]


TOOLS = {
    'chop': ('wood-axe',),
    'strike': ('wood-axe',),
    'mine': ('pick',),
    'harvest': ('field-hoe',),
    'build': ('hammer',),
    'hunt': ('gladius', 0.45),
    'carry': ('logs',),
}


def figure(role, slot, frame, team, at=(0, 0), yaw=0.0, far=False, size=1.0):
    motion = cached('motion', lambda: json.load(open(f'{MOTION}/motion.json')))
    image = cached('image', lambda: stored.read(f'{MOTION}/motion_image.res'))
    block = motion['roles'][role]
    slot = slot if slot in block['slots'] else 'idle'
    row = image[block['first'] + 32 * block['slots'].index(slot) + frame % 32]
    folder = os.path.dirname(bpy.data.filepath) or '/tmp'
    albedo = f'{folder}/people-{role}.webp'
    if role not in CACHE:
        with open(albedo, 'wb') as f:
            f.write(stored.read(f'{BODIES}/{role}_albedo.res'))
        CACHE[role] = 1
    body = cached((role, far), lambda: stored.read(f'{BODIES}/{role}{"_far" * far}.res'))
    props = cached(
        (role, far, 'props', slot),
        lambda: tool(*TOOLS[slot])
        if 'chop' in block['slots'] and slot in TOOLS
        else []
        if 'chop' in block['slots']
        else held(role, far),
    )
    span = cached((role, 'span'), lambda: np.ptp(stored.read(f'{BODIES}/{role}.res')[0]['position'][:, 1]))
    c, s = np.cos(yaw), np.sin(yaw)
    for m, path in [(m, albedo) for m in body] + [(m, f'{ROOT}/assets/tolvar/units/props/kit/prop-atlas.webp') for m in props]:
        q, t = row[0::2], row[1::2, :3]
        v = n = 0
        for i in range(4):
            b = np.asarray(m['bones'])[:, i].astype(int)
            w = m['weights'][:, i : i + 1]
            v, n = v + w * (rotated(q[b], m['position']) + t[b]), n + w * rotated(q[b], m['normal'])
        v, n = (np.stack([a[:, 0], -a[:, 2], a[:, 1]], -1) for a in (v * size * 1.8 / span, n))
        turn = np.array([[c, -s, 0], [s, c, 0], [0, 0, 1]])
        o = mesh(
            role,
            dict(v=v @ turn.T + [*at, 0], n=n @ turn.T, uv=m['uv'] * [1, -1] + [0, 1], f=np.asarray(m['indices']).reshape(-1, 3)),
        )
        o.data.materials.append(material(path, team))


def shot(sc, path, target, pitch, width):
    p = np.radians(pitch)
    eye = Vector(target) + 80 * Vector((0, -np.cos(p), np.sin(p)))
    camera = bpy.data.cameras.new('camera')
    o = bpy.data.objects.new('camera', camera)
    sc.collection.objects.link(o)
    sc.camera = o
    o.location = eye
    o.rotation_euler = (Vector(target) - eye).to_track_quat('-Z', 'Y').to_euler()
    camera.clip_end, camera.type, camera.ortho_scale, camera.sensor_fit = 1000, 'ORTHO', width, 'HORIZONTAL'
    sc.render.filepath = path
    bpy.ops.render.render(write_still=True)


def field(path, pixels=85, ground='grass', *roles):
    """each role three times, in two owners' colours; far meshes below 60 pixels"""
    pixels = int(pixels)
    roles = roles or NAMES
    columns = int(960 / (pixels * 2.05))
    rows = -(-len(roles) // columns)
    width = 1.8 * 960 / pixels * 0.92
    gap, deep = width / columns, 2.9
    sc = scene(960, int(960 / width * (rows * deep * np.sin(np.radians(50)) + 1.9)), 48, ground)
    sc.render.resolution_x = 960
    rng = np.random.default_rng(3)
    for i, role in enumerate(roles):
        row, column = divmod(i, columns)
        for k, team in enumerate(('blue', 'red', 'blue')):
            slot = ('idle', 'move', 'strike')[k]
            x = (column - (columns - 1) / 2) * gap + (k - 1) * gap * 0.30
            y = ((rows - 1) / 2 - row) * deep
            figure(
                role,
                slot,
                int(rng.integers(32)) if k < 2 else 12,
                team,
                (x, y - 0.5 * (k == 1)),
                0.35 + 0.25 * rng.normal(),
                pixels < 60,
            )
    shot(sc, path, (0, 0, 0.8), 50, width)


def close(path, *roles):
    per = min(len(roles), 5)
    rows = -(-len(roles) // per)
    sc = scene(1500, int(1500 / (3.1 * per) * (rows * 2.75 + 0.3)), 24)
    for i, role in enumerate(roles):
        row, column = divmod(i, per)
        for k, yaw in enumerate((0.5, np.pi - 0.6)):
            figure(
                role,
                'idle',
                4,
                ('blue', 'red', 'gold', 'green')[i % 4],
                ((column - (per - 1) / 2) * 3.1 + (k - 0.5) * 1.5, ((rows - 1) / 2 - row) * 2.75 / np.sin(np.radians(24))),
                yaw,
            )
    shot(sc, path, (0, 0, 0.9), 24, 3.1 * per)


def strip(path, *wanted):
    """one row for each clip, eight moments of it"""
    motion = cached('motion', lambda: json.load(open(f'{MOTION}/motion.json')))
    rows = []
    for name in wanted:
        role, _, slot = name.partition(':')
        rows += [(role, s) for s in ([slot] if slot else motion['roles'][role]['slots'])]
    sc = scene(1000, 146 * len(rows), 8)
    for j, (role, slot) in enumerate(rows):
        for i in range(8):
            at = ((i - 3.5) * 2.2, ((len(rows) - 1) / 2 - j) * 2.57 / np.sin(np.radians(28)))
            figure(role, slot, i * 4 + (i == 7) * 3, ('blue', 'red')[j % 2 if len(wanted) > 1 else 0], at, np.pi / 2 - 0.45)
    shot(sc, path, (0, 0, 0.9), 28, 17.6)


if __name__ == '__main__':
    path, what, *rest = sys.argv[sys.argv.index('--') + 1 :]
    {'field': field, 'close': close, 'strip': strip}[what](os.path.abspath(path), *rest)
