"""Pictures as the game shows them: its camera (24 degrees, looking north), sun behind the left shoulder of the town,
flat sky light times baked occlusion, no bounced light, the game's tone curve. Judge nothing in any other light.

blender -b --factory-startup -P look.py -- OUT.png WIDTH HEIGHT DISTANCE CX CY PITCH SAMPLES file:x:y[:rot[:owner]] ...
A file name followed by @1 or @2 shows that model broken.
"""
import io
import math
import os
import sys
from pathlib import Path
import bpy
import mathutils
import numpy as np
from PIL import Image
HERE = os.path.dirname(os.path.abspath(__file__))
sys.path[:0] = [HERE, os.path.dirname(HERE)]
import models
from sheets import fbm, flat, hexc, mix, noise, sm

OWNERS = [tuple(hexc(c)) for c in ('2f62b8', 'b8322c', '3f8f4a', 'd9a62e', '7a4fa0')]
SUN = mathutils.Vector((-.369, .527, .766)).normalized()
SKY = 'd0d6da'


def lin(c):
    return tuple((x / 12.92 if x < .04045 else ((x + .055) / 1.055) ** 2.4) for x in c)


class Nodes:
    """Short names for building a shader."""
    def __init__(s, material):
        material.use_nodes = True
        s.tree = material.node_tree
        s.tree.nodes.clear()

    def __call__(s, kind, op=None, *inputs, out=0, **values):
        n = s.tree.nodes.new('ShaderNode' + kind)
        if op:
            n.operation = op
        for i, x in [*enumerate(inputs), *values.items()]:
            if x is None:
                continue
            if hasattr(x, 'is_linked'):
                s.tree.links.new(x, n.inputs[i])
            else:
                n.inputs[i].default_value = x
        return n.outputs[out] if n.outputs else None

    def texture(s, image):
        n = s.tree.nodes.new('ShaderNodeTexImage')
        n.image = image
        return n


def game(material, albedo, shade, owner, detail=None, card=False, level=0):
    """albedo x (sun x n.l x shadow + sky x occlusion) + own light; the owner's colour where alpha is low."""
    N = Nodes(material)
    tx = N.texture(albedo)
    col = tx.outputs[0]
    if owner:
        lum = N('RGBToBW', None, col)
        dyed = N('VectorMath', 'SCALE', lin(owner), Scale=N('Math', 'MULTIPLY', lum, 1.25))
        col = N('MixRGB', None, tx.outputs[1], dyed, col)
    if detail:       # ground: fine grass over the wide colours
        uv = N('VectorMath', 'SCALE', N('TexCoord', out='Object'), Scale=1 / 14)
        dt = N.texture(detail)
        N.tree.links.new(uv, dt.inputs[0])
        col = N('VectorMath', 'MULTIPLY', col, N('VectorMath', 'SCALE', dt.outputs[0], Scale=2.0))
    if level:        # soot, and nothing where the building is gone
        colour = N.tree.nodes.new('ShaderNodeVertexColor')
        colour.layer_name = 'Damage'
        parts = N.tree.nodes.new('ShaderNodeSeparateColor')
        N.tree.links.new(colour.outputs[0], parts.inputs[0])
        col = N('VectorMath', 'SCALE', col, Scale=parts.outputs[0])
        gone = N('Math', 'LESS_THAN', parts.outputs[1], .5)
    ambient = N('VectorMath', 'MULTIPLY', col, tuple(.52 * q for q in lin(hexc(SKY))))
    if shade:
        sh = N.texture(shade)
        parts = N.tree.nodes.new('ShaderNodeSeparateColor')
        N.tree.links.new(sh.outputs[0], parts.inputs[0])
        own = N('VectorMath', 'SCALE', col, Scale=N('Math', 'MULTIPLY', parts.outputs[1], 1.3))
        ambient = N('VectorMath', 'ADD', N('VectorMath', 'SCALE', ambient, Scale=parts.outputs[0]), own)
    if detail:       # and the contact shade that the game finds on the screen
        ao = N.tree.nodes.new('ShaderNodeAmbientOcclusion')
        ao.inputs['Distance'].default_value, ao.samples = 1.6, 8
        ambient = N('VectorMath', 'MULTIPLY', ambient, ao.outputs['Color'])
    out = N('AddShader', None, N('Emission', None, ambient), N('BsdfDiffuse', None, col))
    if not card:     # the game draws front faces only
        clear = N('Math', 'MULTIPLY', N('NewGeometry', out='Backfacing'), N('LightPath', out='Is Camera Ray'))
        if level:
            clear = N('Math', 'MAXIMUM', clear, gone)
        out = N('MixShader', None, clear, out, N('BsdfTransparent'))
    else:
        out = N('MixShader', None, N('Math', 'GREATER_THAN', tx.outputs[1], .5), N('BsdfTransparent'), out)
    N('OutputMaterial', None, out)


def picture(data, colour=True):
    a = np.asarray(Image.open(io.BytesIO(data)).convert('RGBA'), np.float32)[::-1] / 255
    im = bpy.data.images.new('picture', a.shape[1], a.shape[0], alpha=True)
    im.alpha_mode = 'CHANNEL_PACKED'
    im.colorspace_settings.name = 'sRGB' if colour else 'Non-Color'
    im.pixels.foreach_set(a.ravel())
    im.update()
    return im


def flag(x, y, z, owner):
    """Where the game flies its flag."""
    me = bpy.data.meshes.new('flag')
    w = .05
    V = [(x - w, y - w, z), (x + w, y - w, z), (x + w, y - w, z + 3.2), (x - w, y - w, z + 3.2),
         (x, y, z + 2.25), (x + 1.5, y, z + 2.25), (x + 1.5, y, z + 3.2), (x, y, z + 3.2)]
    me.from_pydata(V, [], [[0, 1, 2, 3], [4, 5, 6, 7]])
    m = bpy.data.materials.new('flag')
    N = Nodes(m)
    N('OutputMaterial', None, N('Emission', None, (*(.55 * q for q in lin(owner)), 1)))
    me.materials.append(m)
    bpy.context.scene.collection.objects.link(bpy.data.objects.new('flag', me))


loaded = {}


def place(where):
    path, x, y, *rest = where.split(':')
    rot, owner = float(rest[0]) if rest else 0, OWNERS[int(rest[1])] if len(rest) > 1 else OWNERS[0]
    if path not in loaded:
        file, _, level = path.partition('@')
        model = models.read(file)
        s, pictures = model.surfaces[0], model.pictures
        if level:
            import ruins
            s = ruins.broken(Path(file))[0]
        pos, nrm, uv, tri = (s[k] for k in ('position', 'normal', 'uv', 'indices'))
        me = bpy.data.meshes.new('model')
        me.from_pydata([(p[0], -p[2], p[1]) for p in pos.tolist()], [], tri.tolist())
        ul = me.uv_layers.new()
        q = uv[tri.ravel()].copy()
        q[:, 1] = 1 - q[:, 1]
        ul.data.foreach_set('uv', q.ravel())
        me.polygons.foreach_set('use_smooth', [True] * len(tri))
        me.use_auto_smooth = True
        me.normals_split_custom_set([(a, -c, b) for a, b, c in nrm[tri.ravel()].tolist()])
        if level:
            damage = me.color_attributes.new('Damage', 'FLOAT_COLOR', 'POINT')
            c = s['colour']
            damage.data.foreach_set('color', np.stack([c[:, int(level) - 1], c[:, int(level) + 1], c[:, 0], c[:, 0]], 1).ravel())
        loaded[path] = me, picture(pictures[0]), picture(pictures[1],
               False) if len(pictures) > 1 else None, pos, model.doc['materials'][0].get('alphaMode') == 'MASK'
    me, albedo, shade, pos, card = loaded[path]
    me = me.copy()
    m = bpy.data.materials.new('model')
    game(m, albedo, shade, None if card else owner, card=card, level=int(path.partition('@')[2] or 0))
    me.materials.clear()
    me.materials.append(m)
    ob = bpy.data.objects.new('model', me)
    ob.rotation_euler = (0, 0, math.radians(rot))
    ob.location = (float(x), float(y), 0)
    bpy.context.scene.collection.objects.link(ob)
    lo, hi = pos.min(0), pos.max(0)
    name = os.path.basename(path)
    if name.split('-')[0] in ('town', 'settlement', 'tower', 'fortress', 'star', 'artillery') or name.startswith('gun-tower'):
        flag(float(x) + (lo[0] + hi[0]) / 2, float(y) - (lo[2] + hi[2]) / 2, hi[1] - .3, owner)
    return float(x), float(y), max(hi[0] - lo[0], hi[2] - lo[2]) / 2


def ground(places, cx, cy, sea=None):
    """Painted grass, worn earth around buildings; south of `sea` lies water."""
    G, span = 1024, 200.0
    X, Y = np.meshgrid((np.arange(G) / G - .5) * span + cx, (.5 - np.arange(G) / G) * span + cy)

    def tiled(a):
        return np.tile(a, (2, 2, 1) if a.ndim == 3 else (2, 2))
    c = tiled(flat('7f8a48') * (1 + .05 * fbm(301, 90, 5) + .05 * noise(302, 2, 5))[..., None])
    c = mix(c, tiled(flat('a3a058')), tiled(sm(fbm(303, 130, 5), .1, 1.8)) * .6)
    c = mix(c, tiled(flat('5f7338')), tiled(sm(fbm(307, 100, 4), .3, 1.8)) * .6)
    d = np.full((G, G), 9.0)
    for x, y, r in places:
        d = np.minimum(d, np.maximum(np.hypot(X - x, Y - y) - r * 1.12, 0) / 1.6)
    earth = tiled(flat('ae925f') * (1 + .06 * fbm(305, 50, 5) + .04 * noise(306, 3))[..., None])
    c = mix(c, earth, sm(-(d + tiled(fbm(304, 40, 5)) * .22), -.75, -.15) * .9)
    if sea is not None:
        c = mix(c, tiled(flat('4f7f8a') * (1 + .05 * noise(308, 12, 3))
                [..., None]), sm(sea - Y + tiled(fbm(304, 40, 5)) * .3, -.2, .3))
    im = bpy.data.images.new('ground', G, G)
    im.pixels.foreach_set(np.dstack([np.clip(c, 0, 1), np.ones((G, G))])[::-1].astype(np.float32).ravel())
    im.update()
    me = bpy.data.meshes.new('ground')
    q = span / 2
    shore = cy - q if sea is None else sea          # the water lies a little lower than the land
    steps = [(cy - q, -.8), (shore, -.8), (shore + .4, 0), (cy + q, 0)]
    me.from_pydata([(x, y, z) for y, z in steps for x in (cx - q, cx + q)], [], [[i, i + 1, i + 3, i + 2] for i in (0, 2, 4)])
    uv = [(x, (y - cy + q) / span) for y, z in steps for x in (0, 1)]
    me.uv_layers.new().data.foreach_set('uv', [c for i in (0, 2, 4) for j in (i, i + 1, i + 3, i + 2) for c in uv[j]])
    m = bpy.data.materials.new('ground')
    me.materials.append(m)
    bpy.context.scene.collection.objects.link(bpy.data.objects.new('ground', me))
    q = noise(311, 2.2, 9) * .55 + noise(312, 5, 12) * .35 + fbm(313, 40, 4) * .35
    fine = .5 * (1 + .11 * q[..., None] * np.array([1, 1, .8]))
    di = bpy.data.images.new('detail', 512, 512, float_buffer=True)
    di.colorspace_settings.name = 'Non-Color'
    di.pixels.foreach_set(np.dstack([fine, np.ones((512, 512))]).astype(np.float32).ravel())
    di.update()
    game(m, im, None, None, detail=di)


def tone(x):
    """The game's tone curve with contrast 1.1 and saturation 1.12."""
    a = np.array([[.842479, .0784336, .0792237], [.0423282, .8784686, .0791661], [.0423757, .0784336, .879143]])
    b = np.array([[1.196879, -.0980209, -.0990297], [-.0528969, 1.1519031, -.0989612], [-.0529716, -.0980435, 1.1510737]])
    x = np.clip((np.log2(np.maximum(x * 1.18 @ a.T, 1e-10)) + 12.47393) / 16.5, 0, 1)
    x = 15.5 * x ** 6 - 40.14 * x ** 5 + 31.96 * x ** 4 - 6.868 * x ** 3 + .4298 * x ** 2 + .1191 * x - .00232
    x = (np.clip(x @ b.T, 0, 1) - .5) * 1.1 + .5
    grey = x.mean(2, keepdims=True)
    return np.clip(grey + (x - grey) * 1.12, 0, 1)


def main(out, width, height, distance, cx, cy, pitch, samples, *placed):
    width, height, distance, cx, cy = int(width), int(height), float(distance), float(cx), float(cy)
    bpy.ops.wm.read_factory_settings(use_empty=True)
    s = bpy.context.scene
    s.render.engine, s.render.threads_mode, s.render.threads = 'CYCLES', 'FIXED', 3
    s.cycles.use_denoising, s.cycles.samples, s.cycles.max_bounces, s.cycles.transparent_max_bounces = False, int(samples), 0, 32
    s.view_settings.view_transform, s.render.resolution_x, s.render.resolution_y = 'Standard', width, height
    s.world = bpy.data.worlds.new('w')
    s.world.use_nodes = True
    s.world.node_tree.nodes['Background'].inputs[0].default_value = (0, 0, 0, 1)
    ground([place(p) for p in placed], cx, cy, float(os.environ['SEA']) if 'SEA' in os.environ else None)
    light = bpy.data.lights.new('sun', 'SUN')
    light.energy, light.color, light.angle = 1.25 * math.pi, lin(hexc('ffe6c2')), .012
    lo = bpy.data.objects.new('sun', light)
    lo.rotation_euler = SUN.to_track_quat('Z', 'Y').to_euler()
    s.collection.objects.link(lo)
    c = bpy.data.cameras.new('camera')
    c.sensor_fit, c.angle_y, c.clip_end = 'VERTICAL', math.radians(24), 1200
    co = bpy.data.objects.new('camera', c)
    s.collection.objects.link(co)
    s.camera = co
    e = math.radians(float(pitch))
    co.location = mathutils.Vector((cx, cy, 0)) + mathutils.Vector((0, -math.cos(e), math.sin(e))) * distance
    co.rotation_euler = (math.pi / 2 - e, 0, 0)
    s.render.image_settings.file_format, s.render.filepath = 'OPEN_EXR', out + '.exr'
    bpy.ops.render.render(write_still=True)
    im = bpy.data.images.load(out + '.exr')
    px = np.empty(width * height * 4, np.float32)
    im.pixels.foreach_get(px)
    os.remove(out + '.exr')
    Image.fromarray((tone(px.reshape(height, width, 4)[::-1, :, :3]) * 255 + .5).astype('uint8')).save(out)
    print('PICTURE', out)


main(*sys.argv[sys.argv.index('--') + 1:])
