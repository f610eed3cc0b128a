"""Pictures of people, riders, machines and buildings for buttons and cards, out of the game's own models.

blender -b --factory-startup -t 3 -P portraits.py -- CHECKOUT OUT_FOLDER name[=file][:option ...] ...

name is a role (hoplite, farmer_woman), a rider (knight) or a path below assets/tolvar (world/models/buildings/house-iron).
options: slot and frame of the pose, turn, up (of the camera), zoom, x, y, paint (1 as it is, less is darker).  hoplite:slot=ready:turn=-30:zoom=1.2
"""
import io
import json
import math
import os
import sys

import bpy
import numpy as np
from mathutils import Vector
from PIL import Image
from scipy import ndimage

ROOT, OUT, *NAMES = sys.argv[sys.argv.index('--') + 1 :]
sys.path[:0] = [ROOT + '/forge/people', ROOT + '/forge']
sys.path.append(ROOT + '/forge/machines')
import animals  # noqa: E402
import hulls  # noqa: E402
import models  # noqa: E402
import stored  # noqa: E402
from cloth import owned  # noqa: E402
from props import FLIPPED  # noqa: E402
from skeleton import Skeleton  # noqa: E402

SIZE, FINE = 192, 4  # pixels of the file; pixels of the rendering for each of them
CLOTH = np.array((0.085, 0.15, 0.18))  # nobody's colour: the slate of the interface, linear
MAN = Skeleton()
OPENED = set()  # files of the game, since the picture at work was begun
BODIES, MOTION = f'{ROOT}/view/units/baked/approved', f'{ROOT}/view/units/baked/motion'


def note(event, arguments):
    if event == 'open' and str(arguments[0]).startswith(ROOT + '/'):
        OPENED.add(arguments[0][len(ROOT) + 1 :])


def read(path):
    with open(path, 'rb') as f:
        return f.read()


def picture(data):
    """RGB as paint, alpha as the share of the owner's colour, apart: filtering must not mix them."""
    a = np.asarray(Image.open(io.BytesIO(data)).convert('RGBA')).astype(np.float32) / 255
    return a[..., :3], 1 - a[..., 3]


def shape(surface):
    return [np.asarray(surface[k]) for k in ('position', 'normal', 'uv', 'indices')]


def turned(q, v):
    u, w = q[..., :3], q[..., 3:]
    return v + 2 * np.cross(u, np.cross(u, v) + w * v)


def held(role):
    stem = role.replace('_', '-') if role in ('machine_gunner', 'bazooka_trooper') else role
    path = f'{ROOT}/assets/tolvar/units/{stem}/attachments.json'
    grips, out = json.loads(read(BODIES + '/grips.json')).get(role, {}), []
    for i, p in enumerate(json.loads(read(path))['props'] if os.path.exists(path) else []):
        name = os.path.basename(p['asset'])[:-4]
        if i and not any(w in name for w in ('shield', 'hoplon', 'scutum', 'buckler', 'pavise', 'lance', 'grenade')):
            continue
        surface = models.read(f'{ROOT}/{p["asset"]}').surfaces[0]
        v, n, uv, f = shape(surface)
        own = surface.get('bones', np.zeros((len(v), 4)))
        flip = np.array([-1, -1, 1]) if name.removeprefix('kit-') in FLIPPED else 1
        bone = {'HandR': 12, 'HandL': 11, 'Spine': 1, 'Hips': 0}[p['bone']]
        out.append(
            (
                (v - p['grip']) * p['scale'] * flip + grips.get(p['bone'], [0, 1.1, 0]),
                n * flip,
                uv,
                f,
                np.where(own > 0, own, bone),
                np.eye(4)[[0] * len(v)],
            )
        )
    return out


def tool(name):
    v, n, uv, f = shape(models.read(f'{ROOT}/assets/tolvar/units/props/kit/kit-{name}.glb').surfaces[0])
    grip = json.loads(read(BODIES + '/grips.json'))['citizen']['HandR']
    return [(v + grip, n, uv, f, np.full((len(v), 4), 12), np.eye(4)[[0] * len(v)])]


def person(role, slot, frame, hold):
    block = json.loads(read(MOTION + '/motion.json'))['roles'][role]
    slot = slot if slot in block['slots'] else 'idle'
    row = stored.read(MOTION + '/motion_image.res')[block['first'] + 32 * block['slots'].index(slot) + frame % 32]
    q, t = row[0::2], row[1::2, :3]
    skin = [
        (*shape(m), m['bones'], m['weights'])
        for m in stored.read(f'{BODIES}/{role}.res')
    ]
    (paint, share), kit = picture(stored.read(f'{BODIES}/{role}_albedo.res')), picture(read(ROOT + '/assets/tolvar/units/props/kit/prop-atlas.webp'))
    body = paint, owned(1 - share)
    out = []
    for part, paint in [(m, body) for m in skin] + [(m, kit) for m in (tool(hold) if hold else held(role))]:
        v, n, uv, f, bones, weights = part
        P = N = 0
        for i in range(4):
            b, w = bones[:, i].astype(int), weights[:, i : i + 1]
            P, N = P + w * (turned(q[b], v) + t[b]), N + w * turned(q[b], n)
        out.append((P, N, uv, f, paint, 1.75))
    return out


def rider(role):
    """The horse, the man on its back, and what he holds."""
    folder, horse, out = ROOT + '/view/units/baked/horse/', hulls.RIDERS[role], []
    seat = lambda v, n: animals.astride(v, n, MAN.joint['hips'][2])
    for file, art in ((horse + '_skin', f'horse/{horse}'), (role + '_rider_skin', f'{role}/{role}')):
        paint = picture(models.read(f'{ROOT}/assets/tolvar/units/{art}.glb').pictures[0])
        for m in stored.read(f'{folder}{file}.res'):
            v, n, uv, f = shape(m)
            out.append((*((v, n) if file.startswith(horse) else seat(v, n)), uv, f, paint, 1.25))
    kit = picture(read(ROOT + '/assets/tolvar/units/props/kit/prop-atlas.webp'))
    for p in json.loads(read(f'{ROOT}/assets/tolvar/units/{role}/attachments.json'))['props']:
        v, n, uv, f = shape(models.read(f'{ROOT}/{p["asset"]}').surfaces[0])
        if 'carbine' in p['asset']:  # it lies across the saddle
            v, n = (a[:, [0, 2, 1]] * (1, 1, -1) for a in (v, n))
        x, _, z = MAN.joint['hand_' + p['bone'][-1].lower()]
        v = ((v - p['grip']) * p['scale'] + (x, z, 0)) * 0.85 + animals.SEAT - (0, MAN.joint['hips'][2] * 0.85, 0)
        out.append((v, n, uv, f, kit, 1.75))
    return out


def thing(path, at=(0, 0)):
    model = models.read(path)
    v, n, uv, f = shape(model.surfaces[0])
    return [(v + (*at, 0), n, uv, f, picture(model.pictures[0]), 1.25)]


def machine(name):
    if name in hulls.HULLS:
        return thing(f'{ROOT}/{hulls.path(name)}')
    if name not in hulls.ENGINES:
        return thing(f'{ROOT}/assets/tolvar/{name}.glb')
    folder, hinge = f'{ROOT}/assets/tolvar/units/machines/{name}/{name}', hulls.ENGINES[name][3]
    return thing(folder + '.glb') + (thing(folder + '-arm.glb', hinge) if hinge else [])


def put(part, turn, shade):
    v, n, uv, f, (paint, owner), strength = part
    c, s = math.cos(turn), math.sin(turn)
    spin = np.array([[c, -s, 0], [s, c, 0], [0, 0, 1]])
    v, n = (np.stack([a[:, 0], -a[:, 2], a[:, 1]], 1) @ spin.T for a in (v, n))
    me = bpy.data.meshes.new('part')
    me.from_pydata(v.tolist(), [], f.tolist())
    place = uv[f.ravel()] * [1, -1] + [0, 1]
    me.uv_layers.new().data.foreach_set('uv', place.astype(np.float32).ravel())
    me.polygons.foreach_set('use_smooth', np.ones(len(f), bool))
    me.use_auto_smooth = True
    me.normals_split_custom_set_from_vertices(n.astype(np.float32).tolist())
    light = np.where(paint < 0.04045, paint / 12.92, ((paint + 0.055) / 1.055) ** 2.4)
    grey = light.mean(2, keepdims=True)
    light = light * shade
    colour = light + (CLOTH * strength * grey * 1.1 - light) * owner[..., None]
    im = bpy.data.images.new('paint', paint.shape[1], paint.shape[0], float_buffer=True)
    im.colorspace_settings.name = 'Non-Color'
    im.pixels.foreach_set(np.dstack([colour, np.ones(paint.shape[:2])])[::-1].astype(np.float32).ravel())
    im.update()
    ma = bpy.data.materials.new('paint')
    ma.use_nodes = True
    nodes, link = ma.node_tree.nodes, ma.node_tree.links.new
    flat, tx = nodes['Principled BSDF'], nodes.new('ShaderNodeTexImage')
    tx.image = im
    flat.inputs['Specular'].default_value, flat.inputs['Roughness'].default_value = 0.25, 0.55
    link(tx.outputs[0], flat.inputs['Base Color'])
    me.materials.append(ma)
    bpy.context.scene.collection.objects.link(bpy.data.objects.new('part', me))
    return v


def lamp(direction, energy, colour, soft):
    light = bpy.data.lights.new('sun', 'SUN')
    light.energy, light.color, light.angle = energy, colour, soft
    o = bpy.data.objects.new('sun', light)
    o.rotation_euler = Vector(direction).to_track_quat('Z', 'Y').to_euler()
    bpy.context.scene.collection.objects.link(o)


def brush(a, radius):
    """Of four squares around a pixel it takes the calmest one's mean: small noise turns into strokes, edges stay."""
    means, spread = [], []
    for dy in (-1, 1):
        for dx in (-1, 1):
            size = radius + 1
            shift = (dy * radius // 2, dx * radius // 2, 0)
            m = ndimage.shift(ndimage.uniform_filter(a, (size, size, 1)), shift, order=0, mode='nearest')
            q = ndimage.shift(ndimage.uniform_filter(a * a, (size, size, 1)), shift, order=0, mode='nearest')
            means.append(m)
            spread.append((q - m * m)[..., :3].sum(2))
    best = np.argmin(spread, 0)
    return np.take_along_axis(np.stack(means), best[None, ..., None], 0)[0]


def finish(a, bust):
    """Premultiplied linear light to a painted cut-out with a dark contour."""
    rgb, cover = a[..., :3], np.clip(a[..., 3], 0, 1)
    rgb = rgb / np.maximum(cover, 0.02)[..., None]
    x = rgb * 1.15
    x = x * (2.51 * x + 0.03) / (x * (2.43 * x + 0.59) + 0.14)
    x = np.clip(x, 0, 1) ** (1 / 2.2)
    x = np.clip((x - 0.5) * 1.06 + 0.52, 0, 1)
    grey = x.mean(2, keepdims=True)
    x = np.clip(grey + (x - grey) * 1.08, 0, 1)
    x = brush(np.dstack([x * cover[..., None], cover]), 2 * FINE - 2)
    x, cover = x[..., :3], x[..., 3]
    far = ndimage.distance_transform_edt(cover < 0.5) / FINE
    line = np.clip(2.6 - far, 0, 1)
    dark = np.array((0x1A, 0x10, 0x0A)) / 255
    rgb, alpha = x + dark * (line * (1 - cover))[..., None], cover + line * (1 - cover)
    rgb, alpha = (q.reshape(SIZE, FINE, SIZE, FINE, -1).mean((1, 3)) for q in (rgb, alpha))
    if bust:  # a bust ends in shade, not in a cut
        rows = np.linspace(0, 1, SIZE)[:, None, None]
        fade = np.clip((1.0 - rows) / 0.16, 0, 1)
        rgb, alpha = rgb * fade * (0.45 + 0.55 * np.clip((1.0 - rows) / 0.34, 0, 1)), alpha * fade
    rgb = np.where(alpha > 0.004, rgb / np.maximum(alpha, 0.004), dark)
    return Image.fromarray((np.clip(np.dstack([rgb, alpha]), 0, 1) * 255 + 0.5).astype('uint8'))


UNITS = {u['id']: u for u in json.loads(read(ROOT + '/data/source/units.json'))}
BODY = {'forager': 'citizen', 'forager_woman': 'citizen_woman'}  # who shares one
POSES = {  # whom the rule below shows badly
    'swordsman': dict(slot='ready', frame='4', turn='25'),
    'units/wolf/wolf': dict(turn='-50', up='14', paint='0.3', zoom='1.05'),
}


def pose(role):
    """Who works lifts a tool, who shoots aims, riders are seen from the side, all others stand."""
    unit = UNITS.get(role.removesuffix('_woman'), {})
    if role in hulls.RIDERS:
        found = dict(turn='-55', up='12', zoom='1.30', y='0.13')
    elif unit.get('role') == 'citizen' and unit['age'] not in ('prehistoric', 'stone'):
        found = dict(slot='mine', frame='6', hold='pick')
    else:
        found = dict(slot='strike', frame='10') if unit.get('range', 0) > 3 else dict(slot='idle', frame='2')
    return {**found, **POSES.get(role, {})}


def shot(name):
    name, *options = name.split(':')
    name, _, file = name.partition('=')
    name, file = BODY.get(name, name), file or name
    o = {**pose(name), **dict(q.split('=') for q in options)}
    bpy.ops.wm.read_factory_settings(use_empty=True)
    s = bpy.context.scene
    s.render.engine, s.cycles.samples, s.cycles.max_bounces = 'CYCLES', int(o.get('samples', 16)), 2
    s.cycles.use_denoising, s.render.film_transparent = False, True
    s.render.resolution_x = s.render.resolution_y = SIZE * FINE
    s.view_settings.view_transform = 'Standard'
    s.world = bpy.data.worlds.new('sky')
    s.world.use_nodes = True
    sky = s.world.node_tree.nodes['Background'].inputs
    sky[0].default_value, sky[1].default_value = (0.60, 0.70, 0.86, 1), 0.62
    bust = os.path.exists(f'{BODIES}/{name}.res')
    OPENED.clear()
    parts = person(name, o['slot'], int(o['frame']), o.get('hold')) if bust else rider(name) if name in hulls.RIDERS else machine(name)
    files = sorted(OPENED)
    turn = math.radians(float(o.get('turn', -24 if bust else 28 if '/' in name else -54 if name in hulls.HULLS else -36)))
    V = np.concatenate([put(p, turn, float(o.get('paint', 1))) for p in parts][: 2 if name in hulls.RIDERS else None])  # lances may leave the picture
    lamp((-0.62, -0.62, 0.62), 4.4, (1, 0.93, 0.82), 0.10)  # the warm sun, from the upper left
    lamp((0.85, 0.60, 0.35), 3.4, (0.66, 0.82, 1.0), 0.15)  # a cool rim from behind on the right
    up = math.radians(float(o.get('up', 8 if bust else 26)))
    back = Vector((0, -math.cos(up), math.sin(up)))
    across, above = V[:, 0], V @ np.array((0, math.sin(up), math.cos(up)))
    if bust:
        body = np.sort(parts[0][0][:, 1])
        wide, cx = 0.56 * (body[-1] - body[0]), across.mean() * 0.3
        cy = body[-len(body) // 8] * math.cos(up) - wide * 0.20  # an eighth of the points lie in the head
    else:
        wide = max(np.ptp(across), np.ptp(above)) * 1.05
        cx, cy = (across.min() + across.max()) / 2, (above.min() + above.max()) / 2
    wide /= float(o.get('zoom', 1))
    cx, cy = cx + float(o.get('x', 0)) * wide, cy + float(o.get('y', 0)) * wide
    camera = bpy.data.cameras.new('camera')
    ob = bpy.data.objects.new('camera', camera)
    s.collection.objects.link(ob)
    s.camera = ob
    middle = Vector((cx, cy * math.sin(up), cy * math.cos(up)))
    ob.location = middle + back * 60
    ob.rotation_euler = back.to_track_quat('Z', 'Y').to_euler()
    camera.type, camera.ortho_scale, camera.clip_end = 'ORTHO', wide, 200
    s.render.image_settings.file_format, s.render.filepath = 'OPEN_EXR', f'{OUT}/tmp.exr'
    s.render.image_settings.color_mode = 'RGBA'
    bpy.ops.render.render(write_still=True)
    im = bpy.data.images.load(f'{OUT}/tmp.exr')
    im.alpha_mode = 'PREMUL'
    px = np.empty((SIZE * FINE) ** 2 * 4, np.float32)
    im.pixels.foreach_get(px)
    os.remove(f'{OUT}/tmp.exr')
    drawn = finish(px.reshape(SIZE * FINE, SIZE * FINE, 4)[::-1], bust or name in hulls.RIDERS)
    drawn.save(f'{OUT}/{os.path.basename(file)}.webp', quality=88, method=6)
    print('PICTURE', os.path.basename(file), *files)


sys.addaudithook(note)
os.makedirs(OUT, exist_ok=True)
for n in NAMES:
    shot(n)
