"""Paints the pictures of the map choices: a real map of each kind, drawn on vellum.

usage: maps.py OUT [MAP.json]      (the map as the project's mapdump tool writes it; without one: nobody knows yet)
"""
import json
import sys

from symbols import *

N = 768


def grown(a, order=1, soft=0.0):
    a = ndimage.zoom(a.astype(float), N / a.shape[0], order=order, mode='nearest', grid_mode=True)
    return ndimage.gaussian_filter(a, soft) if soft else a


def main(out, source=None):
    m = json.load(open(source)) if source else dict(width=96, terrain=[-1] * 96**2, height=[0] * 96**2)
    w = m['width']
    kind, height = np.array(m['terrain']).reshape(w, w), np.array(m['height']).reshape(w, w)
    k = N / w
    grain = 0.5 * noise(1, 5, None, (N, N)) + 0.6 * noise(2, 60, None, (N, N)) + 0.3 * noise(3, 1.6, None, (N, N))

    def area_of(*kinds, soft=0.9):
        """Bent borders, as if drawn by hand."""
        a = grown(np.isin(kind, kinds), 1, soft * k)
        return smooth(a + 0.05 * noise(4, 14, None, (N, N)), 0.42, 0.58)

    h = grown(height, 1, 1.2 * k)
    slope = ndimage.sobel(h, 1) * 0.8 + ndimage.sobel(h, 0)
    light = np.tanh(slope * 1.1)
    paper = hexc('e2c892') * (1 + 0.035 * grain)[..., None]
    c = paper.copy()

    def wash(colour, a, strength=1.0):
        nonlocal c
        t = np.clip(a * strength * (1 + 0.12 * grain), 0, 1)[..., None]
        c = c * (1 - t) + c * hexc(colour) * t * 1.12

    wash('a9b46a', area_of(0, 3), 0.85)
    wash('cf9a63', area_of(1), 0.55)
    wash('f0dcae', area_of(2), 0.6)
    c *= (1 + 0.20 * light)[..., None]
    wood, rock, wet = area_of(3), area_of(6), area_of(4, 5, soft=0.7)
    wash('5f8a4a', wood, 0.55)
    c = c * (1 - 0.55 * rock[..., None]) + hexc('8d8273') * (1 + 0.5 * light)[..., None] * 0.55 * rock[..., None]
    # water: a wash that deepens, and lines that follow the shore
    inside = ndimage.distance_transform_edt(wet > 0.5)
    sea = hexc('5fa3a6') + (hexc('2f6f86') - hexc('5fa3a6')) * smooth(inside, 4, 60)[..., None]
    sea = sea * (1 + 0.03 * grain)[..., None]
    for d, s in ((7, 0.30), (15, 0.20), (25, 0.12)):
        sea += np.exp(-(((inside - d) / 1.3) ** 2))[..., None] * s
    c = c * (1 - wet[..., None]) + sea * wet[..., None]
    line = np.exp(-(((wet - 0.5) / 0.34) ** 2))[..., None]
    c = c * (1 - 0.72 * line) + hexc('3d2b1c') * 0.72 * line
    # trees, from the back to the front
    p = cairo.ImageSurface(cairo.FORMAT_ARGB32, N, N)
    g, r = cairo.Context(p), np.random.default_rng(5)
    spots = [(x, y) for y in np.arange(6, N, 13) for x in np.arange(6, N, 15)]
    for x, y in spots:
        x, y = x + r.uniform(-4, 4), y + r.uniform(-4, 4)
        i, j = int(np.clip(x, 0, N - 1)), int(np.clip(y, 0, N - 1))
        if wood[j, i] < 0.55 or wet[j, i] > 0.1:
            continue
        s, t = r.uniform(6.2, 8.6), r.uniform(0.9, 1.1)
        for dx, dy, size, colour in (
            (1.6, 1.6, 1.0, (0.20, 0.17, 0.09, 0.75)),
            (0, 0, 1.0, (0.25 * t, 0.37 * t, 0.18 * t, 1)),
            (-1.4, -1.6, 0.62, (0.44 * t, 0.55 * t, 0.28 * t, 1)),
        ):
            g.set_source_rgba(*colour)
            g.arc(x + dx, y + dy, s * size, 0, 7)
            g.fill()
    for (x, y), what in zip(m.get('resource_position', []), m.get('resource_kind', [])):
        if what == 4:  # gold, which armies walk for
            for size, colour in ((6.4, (0.18, 0.11, 0.05, 1)), (4.8, (0.93, 0.70, 0.22, 1)), (2.2, (1, 0.92, 0.62, 1))):
                g.set_source_rgba(*colour)
                g.arc(x / 2 * k - (size < 3) * 1.4, y / 2 * k - (size < 3) * 1.4, size, 0, 7)
                g.fill()
    a = np.ndarray((N, N, 4), np.uint8, p.get_data()).astype(float) / 255
    c = c * (1 - a[..., 3:]) + a[..., 2::-1]
    # where the sides begin
    for x, y in m.get('starts', []) if m.get('map_type') != 'nomad' else []:
        q = Picture(N / 16, N / 16)
        q.add(diamond(x / 2 * k / 16, y / 2 * k / 16, 1.25, 1.5), 'cloth', 'ridge', bevel=1.2, contour=0.28)
        c = c * (1 - q.a[..., None]) + q.rgb
    if not source:
        sign = np.asarray(paint(SYMBOLS['unknown'], width=512).resize((420, 420), Image.LANCZOS)) / 255
        part, cover = c[174:594, 174:594], sign[..., 3:]
        part[:] = part * (1 - cover) + sign[..., :3] * cover
    y, x = np.mgrid[0:N, 0:N] / (N - 1) * 2 - 1
    rim = np.maximum(np.abs(x), np.abs(y)) + 0.02 * noise(6, 30, None, (N, N))
    c = c * (1 - 0.62 * smooth(rim, 0.84, 1.03)[..., None] * (0.75, 0.95, 1.1))
    ship(Image.fromarray((np.clip(c, 0, 1) * 255).astype('uint8')).resize((288, 288), Image.LANCZOS), out)


main(*sys.argv[1:])
