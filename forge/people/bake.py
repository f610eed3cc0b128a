"""Runs inside Blender: builds bodies, catches soft light on them, paints them and writes mesh and picture.

blender -b --factory-startup -t 2 -P bake.py -- folder [role ...]        (make.py calls it; no names = all)"""
import io
import os
import sys
import time

HERE = os.path.dirname(os.path.abspath(__file__))
sys.path[:0] = [HERE, os.path.dirname(HERE)]

import bpy
import numpy as np
from mathutils import kdtree
from PIL import Image, ImageEnhance, ImageFilter

import stored
from shapes import build, pack, paint, tidy, to_game, unit

SIZE = 512


def mesh(name, m, normals=True):
    me = bpy.data.meshes.new(name)
    f = m['f'].astype(np.int32)
    me.vertices.add(len(m['v']))
    me.vertices.foreach_set('co', m['v'].astype(np.float32).ravel())
    me.loops.add(f.size)
    me.loops.foreach_set('vertex_index', f.ravel())
    me.polygons.add(len(f))
    me.polygons.foreach_set('loop_start', np.arange(0, f.size, 3, dtype=np.int32))
    me.polygons.foreach_set('loop_total', np.full(len(f), 3, np.int32))
    me.polygons.foreach_set('use_smooth', np.ones(len(f), bool))
    me.uv_layers.new(name='uv').data.foreach_set('uv', m['uv'][f.ravel()].astype(np.float32).ravel())
    me.update(calc_edges=True)
    if normals:
        me.use_auto_smooth = True
        me.normals_split_custom_set_from_vertices(m['n'].astype(np.float32).tolist())
    o = bpy.data.objects.new(name, me)
    bpy.context.scene.collection.objects.link(o)
    return o


def melted(parts):
    """Bare skin: one smooth body out of the parts that melt. Returns what draws a mesh's vertices and normals to it."""
    V, F, n = [], [], 0
    for p in (q for q in parts if q.melts):
        P = p.grid(64, 64, True)[0][:, :-1]
        h, w = P.shape[:2]
        i = np.arange(h * w).reshape(h, w) + n
        j = np.roll(i, -1, 1)
        V += [P.reshape(-1, 3), P[0].mean(0)[None], P[-1].mean(0)[None]]
        F += [np.stack([i[:-1], j[:-1], j[1:]], -1).reshape(-1, 3), np.stack([i[:-1], j[1:], i[1:]], -1).reshape(-1, 3)]
        bottom, top = n + h * w, n + h * w + 1  # closed ends, or the union has no inside
        F += [np.stack([j[0], i[0], np.full(w, bottom)], -1), np.stack([i[-1], j[-1], np.full(w, top)], -1)]
        n += h * w + 2
    if not V:
        return lambda m: m
    V, F = np.concatenate(V), np.concatenate(F)
    o = mesh('melt', dict(v=V, f=F, uv=np.zeros((len(V), 2))), False)
    union = o.modifiers.new('union', 'REMESH')
    union.mode, union.voxel_size = 'VOXEL', 0.009
    smooth = o.modifiers.new('smooth', 'SMOOTH')
    smooth.iterations, smooth.factor = 14, 0.5
    me = o.evaluated_get(bpy.context.evaluated_depsgraph_get()).data
    C, N = np.empty(len(me.vertices) * 3, np.float32), np.empty(len(me.vertices) * 3, np.float32)
    me.vertices.foreach_get('co', C)
    me.vertices.foreach_get('normal', N)
    C, N = C.reshape(-1, 3), N.reshape(-1, 3)
    tree = kdtree.KDTree(len(C))
    for i, c in enumerate(C):
        tree.insert(c, i)
    tree.balance()
    bpy.data.objects.remove(o)

    def draw(m):
        for i in np.nonzero(m['melts'])[0]:
            near = tree.find_n(m['v'][i], 4)
            w = np.array([1 / (q[2] + 0.002) for q in near])
            w /= w.sum()
            if near[0][2] < 0.045:
                m['v'][i] = w @ C[[q[1] for q in near]]
                m['n'][i] = unit(w @ N[[q[1] for q in near]])
        return m

    return draw


def soft_light(high, size, samples=24):
    """light from a sky that is bright above and dark below, caught in the atlas; no sun, because people turn"""
    sc = bpy.context.scene
    sc.render.engine = 'CYCLES'
    sc.cycles.device = 'CPU'
    sc.cycles.samples = samples
    sc.cycles.max_bounces, sc.cycles.diffuse_bounces = 3, 2
    o = mesh('high', high, False)
    sc.world = bpy.data.worlds.new('sky')
    sc.world.use_nodes = True
    nodes, link = sc.world.node_tree.nodes, sc.world.node_tree.links.new
    nodes.clear()
    where, split, ramp, sky, out = (
        nodes.new('ShaderNode' + n) for n in ('TexCoord', 'SeparateXYZ', 'MapRange', 'Background', 'OutputWorld')
    )
    link(where.outputs['Generated'], split.inputs[0])
    link(split.outputs['Z'], ramp.inputs['Value'])
    for name, value in (('From Min', -1), ('From Max', 0.9), ('To Min', 0.22), ('To Max', 1.25)):
        ramp.inputs[name].default_value = value
    link(ramp.outputs[0], sky.inputs['Strength'])
    link(sky.outputs[0], out.inputs[0])
    white = bpy.data.materials.new('white')
    white.use_nodes = True
    shader = white.node_tree.nodes['Principled BSDF']
    shader.inputs['Base Color'].default_value = (0.6, 0.6, 0.6, 1)
    shader.inputs['Specular'].default_value = 0
    picture = bpy.data.images.new('light', size, size, float_buffer=True)
    picture.colorspace_settings.name = 'Non-Color'
    node = white.node_tree.nodes.new('ShaderNodeTexImage')
    node.image = picture
    white.node_tree.nodes.active = node
    o.data.materials.append(white)
    bpy.context.view_layer.objects.active = o
    o.select_set(True)
    bpy.ops.object.bake(type='DIFFUSE', pass_filter={'DIRECT', 'INDIRECT'}, margin=4, use_clear=True)
    light = np.empty(size * size * 4, np.float32)
    picture.pixels.foreach_get(light)
    light = light.reshape(size, size, 4)[..., 0]
    for axis in (0, 1):
        light = (np.roll(light, 1, axis) + 2 * light + np.roll(light, -1, axis)) / 4
    return light


def colours(picture):
    """Half as wide as it was painted, which is enough from 30 m, and sharpened a little. Alpha: 1 paint, 0 the owner's colour."""
    picture = picture[::-1].copy()
    picture[..., 3] = 1 - picture[..., 3]
    im = Image.fromarray((picture * 255 + 0.5).astype(np.uint8), 'RGBA')
    rgb = Image.merge('RGB', im.split()[:3]).filter(ImageFilter.UnsharpMask(2.2, 90, 0))
    rgb = ImageEnhance.Color(ImageEnhance.Brightness(rgb).enhance(1.15)).enhance(1.06)
    rgb = rgb.reduce(2).point(lambda v: min(255, (v + 2) // 4 * 4))  # finer steps can't be seen, but they double the file
    out, small = io.BytesIO(), Image.merge('RGBA', (*rgb.split(), im.getchannel('A').reduce(2)))
    small.save(out, 'WEBP', lossless=True, method=6, exact=True)
    return small.size, out.getvalue()


def surface(m):
    """a mesh as the game wants it: its axes, four bones a vertex, uv from the upper left"""
    m = tidy(m)
    best = np.argsort(-m['w'], axis=1, kind='stable')[:, :4]
    w = np.take_along_axis(m['w'], best, 1)
    uv = m['uv'] * [1, -1] + [0, 1]
    return dict(
        position=to_game(m['v']),
        normal=unit(to_game(m['n'])),
        uv=uv,
        bones=best * (w > 0),
        weights=w / w.sum(1, keepdims=True),
        indices=m['f'],
    )


def make(name, body, folder, samples=24):
    bpy.ops.wm.read_factory_settings(use_empty=True)
    density = pack(body.parts, SIZE)
    draw = melted(body.parts)
    light = soft_light(draw(build(body.parts, 'bake', SIZE)), SIZE, samples)
    stored.write_colours(f'{folder}/{name}_albedo.res', *colours(paint(body.parts, light, SIZE)))
    counts = []
    for detail, ending in (('near', ''), ('far', '_far')):
        m = draw(build(body.parts, detail, SIZE, body.skeleton))
        stored.write_mesh(f'{folder}/{name}{ending}.res', [surface(m)])
        counts.append(len(m['f']))
    return counts, density


if __name__ == '__main__':
    import roles

    folder, *names = sys.argv[sys.argv.index('--') + 1 :]
    samples = 24
    if names and names[0].isdigit():
        samples = int(names.pop(0))
    for name in names or roles.ROLES:
        start = time.time()
        counts, density = make(name, roles.ROLES[name].body(), folder, samples)
        print(
            f'made {name}: {counts[0]} and {counts[1]} triangles, {density:.0f} texels a metre, {time.time() - start:.1f} s',
            flush=True,
        )
