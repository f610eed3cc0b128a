"""Design -> packed atlas -> baked shade -> painted picture -> .glb of one mesh with one surface. Runs inside Blender."""
import math
import os
import time
import bpy
import numpy as np
from PIL import Image
import models
from atlas import pack
from painter import fill, lay, paint
from shape import drop_unseen, fit, life_points, normals, see_through

SHARP = 62                      # pixels a metre: from 40 m away a point of the screen shows that much


def shade(kit, atlas, size, samples):
    """Far occlusion, near occlusion and edges of every pixel, from Cycles."""
    bpy.ops.wm.read_factory_settings(use_empty=True)
    s = bpy.context.scene
    s.render.engine, s.render.threads_mode, s.render.threads = 'CYCLES', 'FIXED', 2
    s.cycles.use_denoising = False                  # the packaged Blender has none: every bake would come out black
    s.cycles.samples, s.view_settings.view_transform = samples, 'Raw'
    corners, faces = [], []
    for f in kit.faces:
        faces.append(list(range(len(corners), len(corners) + len(f[0]))))
        corners += [tuple(p) for p in f[0]]
    me = bpy.data.meshes.new(kit.name)
    me.from_pydata(corners, [], faces)
    me.uv_layers.new(name='Atlas').data.foreach_set('uv', np.concatenate(atlas).ravel())
    ob = bpy.data.objects.new(kit.name, me)
    s.collection.objects.link(ob)
    if not kit.sea:
        ground = bpy.data.meshes.new('ground')
        ground.from_pydata([(-30, -30, 0), (30, -30, 0), (30, 30, 0), (-30, 30, 0)], [], [[0, 1, 2, 3]])
        s.collection.objects.link(bpy.data.objects.new('ground', ground))

    image = bpy.data.images.new('shade', size, size, float_buffer=True)
    image.colorspace_settings.name = 'Non-Color'
    material = bpy.data.materials.new('shade')
    me.materials.append(material)
    material.use_nodes = True
    tree = material.node_tree
    tree.nodes.clear()
    new, link = tree.nodes.new, tree.links.new
    out, light, parts = new('ShaderNodeOutputMaterial'), new('ShaderNodeEmission'), new('ShaderNodeCombineXYZ')
    for i, reach in enumerate((2.2, .35)):
        ao = new('ShaderNodeAmbientOcclusion')
        ao.samples, ao.inputs['Distance'].default_value = 6, reach
        link(ao.outputs['AO'], parts.inputs[i])
    bevel, here, dot = new('ShaderNodeBevel'), new('ShaderNodeNewGeometry'), new('ShaderNodeVectorMath')
    bevel.samples, bevel.inputs[0].default_value, dot.operation = 4, .05, 'DOT_PRODUCT'
    link(bevel.outputs[0], dot.inputs[0])
    link(here.outputs['True Normal'], dot.inputs[1])
    link(dot.outputs['Value'], parts.inputs[2])
    link(parts.outputs[0], light.inputs[0])
    link(light.outputs[0], out.inputs[0])
    target = new('ShaderNodeTexImage')
    target.image = image
    tree.nodes.active = target

    bpy.ops.object.select_all(action='DESELECT')
    ob.select_set(True)
    bpy.context.view_layer.objects.active = ob
    bpy.ops.object.bake(type='EMIT', margin=3, use_clear=True)
    a = np.empty(size * size * 4, np.float32)
    image.pixels.foreach_get(a)
    a = np.nan_to_num(a.reshape(size, size, 4)[::-1, :, :3], nan=1.0)       # a pixel on a point has no direction
    soft = sum(np.roll(a[..., :2], (i, j), (0, 1)) for i in (-1, 0, 1) for j in (-1, 0, 1)) / 9     # few samples leave grain
    a[..., :2] = np.where(abs(soft - a[..., :2]) < .25, soft, a[..., :2])
    return a


def spread(kit, draft):
    """(places in the picture, pixels a metre, the picture's side) for a view from 40 m, or quickly."""
    size = kit.size or 1024
    if draft:
        size //= 2
    atlas, ppm = pack(kit, size)
    if not draft and not kit.size:
        size = 128 * math.ceil(size * SHARP / ppm / 128)
        atlas, ppm = pack(kit, size)
    return atlas, ppm, size


def enlarge(a, size):
    if a.shape[0] == size:
        return a
    return np.dstack([np.asarray(Image.fromarray(a[..., i]).resize((size, size), Image.BILINEAR)) for i in range(3)])


def export(kit, out, draft=False):
    """Make and write one model. draft: small picture, few samples, for looking at shapes."""
    start = time.time()
    fit(kit)
    gone = drop_unseen(kit)
    holes = see_through(kit)
    life_points(kit)
    atlas, ppm, size = spread(kit, draft)
    dark = shade(kit, atlas, min(size, 256 if draft else 512), 4 if draft else 6)
    col, height, owner, lit, used = lay(kit, atlas, size)
    points = np.concatenate([np.array(f[0]) for f in kit.faces])
    dark = enlarge(dark, size)
    if kit.flush:
        dark[..., 2] = np.where(height < kit.flush, 1, dark[..., 2])
    rgb = paint(col, dark, height, lit, ppm, kit.flush * 1.2 or points[:, 2].max(), kit.sea, kit.clean)
    used &= rgb.sum(2) > .12
    # albedo alpha: 1 = paint as it is, 0 = owner's colour (the paint there is a light grey that carries the shading)
    rgba = fill(np.dstack([rgb, 1 - owner]), used)
    # second picture: red = ambient occlusion (as glTF wants it), green = light of its own, blue spare
    second = fill(np.dstack([dark[..., 0] ** .9, lit, lit * 0]), used)
    second = np.clip(second, 0, 1).reshape(size // 2, 2, size // 2, 2, 3).mean((1, 3))
    pos, nrm, uv, tri = [], [], [], []
    for f, n, a in zip(kit.faces, normals(kit), atlas):
        k = len(pos)
        for p, m, q in zip(f[0], n, a):
            pos.append((p[0], p[2], -p[1]))
            nrm.append((m[0], m[2], -m[1]))
            uv.append((q[0], 1 - q[1]))
        tri += [(k, k + i, k + i + 1) for i in range(1, len(f[0]) - 1)]
    os.makedirs(out, exist_ok=True)
    path = f'{out}/{kit.name}.glb'
    models.write(path, dict(position=pos, normal=nrm, uv=uv, indices=tri), [models.webp(rgba, 82), models.webp(second, 75)])
    print(f'MODEL {kit.name}: {len(tri)} triangles ({gone} unseen dropped), {ppm:.0f} px/m, size {np.ptp(points, 0).round(2)}, '
          f'holes {holes:.1%}, {os.path.getsize(path) // 1024} kB, {time.time() - start:.1f} s, {time.process_time():.0f} s of work', flush=True)
