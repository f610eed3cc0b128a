"""Sheets of finished files from the game's camera, to judge them by eye; plain numpy, a few seconds."""
import io
import sys
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw

sys.path.append(str(Path(__file__).resolve().parents[1]))
import models  # noqa: E402

OWNERS = [np.array(c) / 255 for c in ((47, 98, 184), (184, 50, 44), (217, 166, 46), (63, 143, 74))]
GROUND = dict(grass=(.40, .45, .24), earth=(.62, .52, .35), water=(.24, .42, .50))
SUN = np.array((-.369, .766, -.527))            # x, up, towards the camera


def lin(c):
    return np.where(c < .04045, c / 12.92, ((c + .055) / 1.055) ** 2.4)


def display(c):
    c = np.clip(c, 0, 1)
    return np.where(c < .0031308, c * 12.92, 1.055 * c ** (1 / 2.4) - .055)


class Sheet:
    """A view from above without perspective. Places are metres to the right and towards the camera."""
    fine = 3
    holes = False           # True: backs of faces that show are painted pink

    def __init__(s, width, height, pixels_a_metre, pitch=50, ground='grass'):
        s.w, s.h, s.ppm = width * s.fine, height * s.fine, pixels_a_metre * s.fine
        a = np.radians(pitch)
        s.across, s.up, s.near = np.array((1, 0, 0)), np.array((0, np.cos(a), -np.sin(a))), np.array((0, np.sin(a), np.cos(a)))
        r = np.random.default_rng(3)
        s.colour = np.ones((s.h, s.w, 3)) * lin(np.array(GROUND[ground])) * (1 + .06 * r.standard_normal((s.h, s.w, 1)))
        s.depth = np.full(s.h * s.w, -1e9)

    def pixels(s, P, tri):
        """Every pixel of every triangle: pixel number, triangle, shares of its corners."""
        q = np.stack([P @ s.across * s.ppm + s.w / 2, s.h / 2 - P @ s.up * s.ppm], 1)[tri]
        lo = np.floor(q.min(1)).astype(int)
        n = np.ceil(q.max(1)).astype(int) - lo + 1
        count = n.prod(1)
        t = np.repeat(np.arange(len(tri)), count)
        i = np.arange(len(t)) - np.repeat(np.cumsum(count) - count, count)
        x, y = lo[t, 0] + i % n[t, 0], lo[t, 1] + i // n[t, 0]
        a, b, c = q[t, 0], q[t, 1], q[t, 2]
        cross = lambda u, v: u[:, 0] * v[:, 1] - u[:, 1] * v[:, 0]
        area = cross(b - a, c - a)
        p = np.stack([x + .5, y + .5], 1) - a
        with np.errstate(divide='ignore', invalid='ignore'):
            wb, wc = cross(p, c - a) / area, cross(b - a, p) / area
        ok = (wb >= 0) & (wc >= 0) & (wb + wc <= 1) & (area < 0) & (x >= 0) & (x < s.w) & (y >= 0) & (y < s.h)
        return (y * s.w + x)[ok], t[ok], np.stack([1 - wb - wc, wb, wc], 1)[ok]

    def put(s, path, x=0, y=0, yaw=0, owner=0, metres=1.0, draft=0.0, shift=(0, 0), bend=None, mesh=None):
        model = models.read(path)
        im = Image.open(io.BytesIO(model.pictures[0])).convert('RGBA')
        a = np.asarray(im, float) / 255
        pos, nrm, uv, tri = ((mesh or model.surfaces[0])[k] for k in ('position', 'normal', 'uv', 'indices'))      # the same picture on a mesh of its own
        c, n = np.cos(np.radians(yaw)), np.sin(np.radians(yaw))
        turn = np.array([[c, 0, n], [0, 1, 0], [-n, 0, c]])
        if bend:
            pos, nrm = bend(pos, nrm)
        P = ((pos + (*shift, 0)) * metres - (0, draft, 0)) @ turn.T
        N = nrm @ turn.T
        shadow = P - SUN * (P[:, 1:2] / SUN[1])
        at = np.array((x, 0, y))
        for way in (1, -1):
            i, *_ = s.pixels(shadow + at, tri[:, ::way])
            i = np.unique(i)
            m = i[s.depth[i] < -1e8]
            s.colour.reshape(-1, 3)[m] *= .55
            s.depth[m] = -1e7
        P = P + at
        i, t, w = s.pixels(P, tri)
        if draft:
            ok = (P[tri[t], 1] * w).sum(1) > 0
            i, t, w = i[ok], t[ok], w[ok]
        z = ((P @ s.near)[tri[t]] * w).sum(1)
        np.maximum.at(s.depth, i, z)
        m = z >= s.depth[i]
        if s.holes:
            back, u, v = s.pixels(P, tri[:, ::-1])
            ok = (P[tri[:, ::-1][u], 1] * v).sum(1) > 0
            back, u, v = back[ok], u[ok], v[ok]
            far = ((P @ s.near)[tri[:, ::-1][u]] * v).sum(1)
            np.maximum.at(s.depth, back, far)
        i, t, w = i[m], t[m], w[m]
        q = (uv[tri[t]] * w[..., None]).sum(1)
        h, v = a.shape[:2]
        paint = a[np.clip((q[:, 1] * h).astype(int), 0, h - 1), np.clip((q[:, 0] * v).astype(int), 0, v - 1)]
        d = (N[tri[t]] * w[..., None]).sum(1)
        d /= np.linalg.norm(d, axis=1, keepdims=True) + 1e-9
        rgb = lin(paint[:, :3])
        grey = rgb @ (.2126, .7152, .0722)
        rgb = np.where(paint[:, 3:] > .5, rgb, lin(OWNERS[owner]) * grey[:, None] * 1.25)
        s.colour.reshape(-1, 3)[i] = rgb * (np.clip(d @ SUN, 0, 1)[:, None] * (1.3, 1.15, .95) + (.42, .47, .52) * (.75 + .25 * d[:, 1:2]))
        if s.holes:
            s.colour.reshape(-1, 3)[back[far >= s.depth[back]]] = (1, 0, 1)

    def save(s, path, labels=(), enlarge=1):
        a = s.colour.reshape(s.h // s.fine, s.fine, s.w // s.fine, s.fine, 3).mean((1, 3))
        im = Image.fromarray((display(a) * 255 + .5).astype('uint8'))
        im = im.resize((im.width * enlarge, im.height * enlarge), Image.NEAREST)
        pen = ImageDraw.Draw(im)
        for x, y, text in labels:
            pen.text((im.width / 2 + x * s.ppm / s.fine * enlarge, im.height / 2 + y * s.up[2] * -s.ppm / s.fine * enlarge), text, 'white', anchor='mm')
        path.parent.mkdir(parents=True, exist_ok=True)
        im.save(path)
        print(path)


def field(models, path, pixels_a_metre, columns=5, cell=(15, 6.5), ground='earth', enlarge=1, yaws=(25, 205), names=True):
    """models: (name, files with their places, metres a unit, depth in the water, and a turn for those that don't look along +X). Each once for two owners, seen from both sides."""
    rows = -(-len(models) // columns)
    sheet = Sheet(int(columns * cell[0] * pixels_a_metre), int((rows * cell[1] * .77 + 1) * pixels_a_metre), pixels_a_metre, ground=ground)
    labels = []
    for i, (name, files, metres, draft, *turn) in enumerate(models):
        x, y = (i % columns - (columns - 1) / 2) * cell[0], (i // columns - (rows - 1) / 2) * cell[1]
        for k, yaw in enumerate(yaws):
            for file, *more in files:
                sheet.put(file, x + (k - (len(yaws) - 1) / 2) * cell[0] / len(yaws), y + (k - .5) * .5, yaw + sum(turn), k if len(yaws) > 1 else i % 4, metres, draft, *more)
        labels.append((x, y + cell[1] * .42, name))
    sheet.save(path, labels if names else (), enlarge)
