"""Horses for riders and the wolf. Metres of a life-sized animal; build space, ahead is +X."""
import json
from math import cos, pi, sin

import numpy as np

from parts import LEG, W, lerp

SADDLE, STRAP, STEEL = (.42, .26, .16), (.30, .19, .12), (.72, .74, .78)
FELT = (.76, .76, .76)            # the owner's cloth, as dull as the rider's coat


def loft(k, stations, mat='fur', tint=W, own=0, n=8, y=0, ends=True, dens=1, bands=None):
    """A smooth limb through (x, z, half its width, half its height)."""
    P = np.array([(s[0], s[1]) for s in stations], float)
    rings = []
    for i, (x, z, w, h, *side) in enumerate(stations):
        t = P[min(i + 1, len(P) - 1)] - P[max(i - 1, 0)]
        t = t / (np.linalg.norm(t) + 1e-9)
        rings.append([(x - t[1] * h * sin(a), y + (side[0] if side else 0) + w * cos(a), z + t[0] * h * sin(a)) for a in (np.arange(n) + .5) * 2 * pi / n])
    k.skin(rings[::-1], mat, tint, own, True, True, dens, bands)
    if ends:
        for ring, way in ((rings[-1], 1), (rings[0], -1)):
            if stations[-1 if way > 0 else 0][2] > .02:
                k.poly(ring[::way], mat, tint, own, dens)


def grown(stations, by, frm=0, to=99):
    return [(x, z, w + by, h + by) for x, z, w, h in stations[frm:to]]


BODY = [(-.80, 1.00, .02, .02), (-.755, 1.00, .15, .17), (-.58, .985, .225, .245), (-.30, .955, .225, .225), (0, .935, .235, .235), (.25, .945, .225, .255),
        (.45, .97, .195, .25), (.60, .99, .125, .17), (.66, .98, .02, .04)]
NECK = [(.30, 1.00, .12, .22), (.50, 1.19, .105, .185), (.65, 1.38, .085, .14), (.75, 1.56, .07, .105), (.78, 1.64, .05, .06)]
HEAD = [(.69, 1.64, .03, .05), (.76, 1.635, .075, .095), (.87, 1.56, .078, .105), (1.00, 1.44, .055, .075), (1.09, 1.35, .05, .062), (1.135, 1.31, .03, .035)]


REINS = .20, .02, 1.305             # where they end, in the rider's left fist


def horse(k, coat=(.45, .335, .255), dark=None, socks=True, blaze=True, dress='blanket'):
    dark = dark or tuple(.34 * c for c in coat)
    pale = (.95, .9, .82)
    loft(k, BODY, tint=coat, n=12)
    loft(k, NECK, tint=coat, n=9)
    loft(k, HEAD, tint=coat, n=8)
    if blaze:
        k.pole([(.86, 0, 1.655), (1.02, 0, 1.505)], .018, n=4, mat='fur', tint=pale)
    loft(k, [(.28, 1.26, .02, .05), (.46, 1.42, .028, .07), (.60, 1.58, .028, .07), (.69, 1.73, .026, .06), (.80, 1.70, .02, .04)], tint=dark, n=5)       # mane
    loft(k, [(-.72, 1.13, .03, .03), (-.82, 1.115, .036, .04), (-.90, 1.01, .046, .05), (-.935, .84, .062, .058), (-.93, .65, .066, .056), (-.905, .47, .046, .040),
             (-.885, .36, .008, .008)], tint=dark, n=7)         # tail

    def sides():
        with k.moving(LEG):
            for leg in ([(.42, .90, .085, .13), (.42, .68, .062, .085), (.435, .45, .045, .052), (.42, .38, .036, .042), (.42, .14, .030, .034)],
                        [(-.50, .95, .095, .185), (-.45, .72, .072, .115), (-.56, .49, .042, .060), (-.575, .42, .038, .045), (-.535, .14, .030, .035)]):
                loft(k, leg, tint=coat, n=7, y=.125, ends=False)
                x = leg[-1][0]
                loft(k, [(x, .24, .032, .037), (x + .01, .09, .038, .042)], tint=pale if socks else dark, n=7, y=.125, ends=False)
                loft(k, [(x + .01, .10, .040, .045), (x + .035, 0, .058, .066)], 'plain', (.17, .14, .12), n=7, y=.125, ends=False)
        k.pole([(.73, .045, 1.70), (.755, .06, 1.84)], .032, 0, 4, 'fur', coat)
        k.poly([(.885, .079, 1.585), (.915, .077, 1.585), (.915, .077, 1.61), (.885, .079, 1.61)][::-1], 'dark')
        k.pole([(1.04, .052, 1.36), (.78, .075, 1.47), (.45, .12, 1.36), REINS], .009, n=3, mat='plain', tint=STRAP)           # the rein
    k.mirror(sides)
    for f in (.32, .78):
        i = 2 if f < .5 else 3
        a = [lerp(p, q, f) for p, q in zip(HEAD[i], HEAD[i + 1])]
        b = [lerp(p, q, f + .14) for p, q in zip(HEAD[i], HEAD[i + 1])]
        loft(k, [(*a[:2], a[2] + .008, a[3] + .008), (*b[:2], b[2] + .008, b[3] + .008)], 'plain', STRAP, n=8, ends=False, dens=.6)
    if dress == 'blanket':
        cloth(k, -.34, .20, .018, -.55)
    elif dress == 'war':
        cloth(k, -.62, .20, .020, -.75)
        loft(k, grown([BODY[i] for i in (5, 6, 7)], .020), 'plain', STRAP, n=12, ends=False)
        loft(k, [(.56, .985, .165, .21), (.635, .985, .09, .12)], 'plain', (.9, .75, .4), n=12, ends=False)
    elif dress == 'barded':
        skirt(k)
        loft(k, grown(NECK, .018, 0, 4), 'cloth', FELT, 1, n=9, ends=False)
        loft(k, grown(HEAD, .016, 1, 5), 'plain', STEEL, n=8, ends=False)
        k.pole([(.86, 0, 1.66), (.95, 0, 1.80)], .02, 0, 4, 'plain', (1, .8, .4))
    saddle(k)
    k.mirror(lambda: k.pole([(.05, .21, 1.12), (.09, .34, .80), (.08, .39, .60)], .014, n=3, mat='plain', tint=STRAP))


def saddle(k):
    """Leather over the back and down its sides, a hollow seat between bow and cantle."""
    A = np.radians((22, 36, 52, 70, 90, 110, 128, 144, 158))
    rows = []
    for x, rise, by in (-.29, .10, .032), (-.265, .155, .036), (-.20, .075, .038), (-.06, .035, .038), (.07, .045, .038), (.13, .125, .036), (.16, .12, .032), (.175, .02, .026):
        _, z, w, h = body_at(x, by)
        rows.append([(x + .03 * (1 - sin(a)), w * cos(a), z + h * sin(a) + rise * max(0, sin(a)) ** 5) for a in A])
    k.skin(rows[::-1], 'plain', SADDLE)


def body_at(x, by):
    """The trunk's station at this place, larger by so much."""
    xs = [s[0] for s in BODY]
    return (x, *(float(np.interp(x, xs, [s[i] for s in BODY])) + (by if i > 1 else 0) for i in (1, 2, 3)))


def cloth(k, x0, x1, by, low, own=1, hem=(1, .85, .5)):
    """A cloth over the back, down to this height of its sides (-1 the belly, 0 the middle)."""
    a0 = np.arcsin(low)
    A = np.linspace(a0, pi - a0, 11)
    X = [x0, *(s[0] for s in BODY if x0 + .03 < s[0] < x1 - .03), x1]           # a row where the back bends, or it comes through
    rows = [[(x, w * cos(a), z + h * sin(a)) for a in A] for x, z, w, h in (body_at(x, by) for x in X)]
    k.skin(rows[::-1], 'cloth', FELT, own, bands={0: ('plain', hem, 0), 9: ('plain', hem, 0)})


def skirt(k):
    """A trapper to the knees, in the owner's colour with a light hem."""
    def side():
        X = -.74, -.58, -.44, -.30, 0, .25, .45, .60
        top = [body_at(x, .018) for x in X]
        rows = []
        for i, (x, z, w, h) in enumerate(top):
            out = max(w, .17) + .03 + .018 * (-1) ** i
            rows.append([(x, 0, z + h), (x, w * .72, z + h * .72), (x, w + .005, z + .03), (x, out, .68), (x * 1.03, out + .035, .46), (x * 1.04, out + .04, .40)])
        k.skin([r[::-1] for r in rows][::-1], 'cloth', FELT, 1, bands={0: ('plain', (1, .85, .5), 0)})
        k.skin([[(p[0], p[1] - .012, p[2]) for p in r[3:][::-1]] for r in rows], 'cloth', (.6, .6, .6), 1, dens=.5)
    k.mirror(side)
    for x, way in ((.60, 1), (-.74, -1)):
        z = body_at(x, .018)
        k.poly([(x + .07 * way, -.21, .42), (x + .07 * way, .21, .42), (x + .07 * way, .17, z[1]), (x, 0, z[1] + z[3]), (x + .07 * way, -.17, z[1])][::way], 'cloth', own=1)


def wolf(k):
    """Grey, thick-necked, its head low."""
    grey, pale, back = (.66, .64, .60), (.90, .86, .78), (.46, .445, .43)
    body = [(-.50, .60, .02, .02), (-.46, .60, .085, .10), (-.30, .60, .105, .125), (-.05, .585, .11, .125), (.18, .585, .125, .165), (.34, .62, .115, .165), (.46, .68, .07, .11)]
    dark = {j: ('plain', back, 0) for j in (1, 2)}             # fur would show seams between the colours
    loft(k, body, 'plain', grey, n=10, bands=dark)
    loft(k, [(.20, .65, .11, .15), (.36, .73, .115, .145), (.50, .80, .085, .10)], 'plain', grey, n=10, ends=False, bands=dark)         # the mane
    loft(k, [(.42, .80, .05, .06), (.50, .82, .085, .085), (.60, .80, .075, .07), (.68, .765, .038, .042), (.80, .74, .032, .034), (.83, .738, .015, .015)], mat='plain', tint=grey, n=8)
    loft(k, [(.64, .745, .035, .025), (.79, .715, .028, .018)], mat='plain', tint=pale, n=6)
    k.lathe([(.012, .735), (.02, .75), (.01, .765)], 5, 'dark', .83, 0)
    loft(k, [(-.46, .64, .03, .03), (-.60, .58, .055, .055), (-.74, .44, .055, .055), (-.82, .30, .01, .01)], mat='plain', tint=grey, n=7)

    def sides():
        k.pole([(.47, .055, .87), (.46, .07, .985)], .036, 0, 4, 'fur', back)
        k.poly([(.605, .073, .805), (.635, .063, .80), (.635, .062, .818), (.605, .071, .823)][::-1], 'plain', (1, .8, .3))
        with k.moving(LEG):
            for leg in ([(.29, .58, .052, .085), (.29, .40, .038, .045), (.29, .20, .024, .026), (.28, .05, .022, .024)],
                        [(-.33, .60, .060, .12), (-.27, .42, .045, .07), (-.40, .26, .024, .030), (-.36, .05, .022, .024)]):
                loft(k, leg, mat='plain', tint=grey, n=6, y=.085, ends=False)
                x = leg[-1][0]
                loft(k, [(x - .02, .0, .001, .03), (x - .02, .03, .034, .03), (x + .07, .022, .03, .022)], mat='plain', tint=pale, n=6, y=.085)
    k.mirror(sides)


# file: (dress of the horse, place of the rider's hips above its middle: x, height)
HORSES = {
    'horse-c': dict(),
    'horse_light': dict(coat=(.56, .43, .325)),
    'horse_war': dict(coat=(.34, .25, .20), socks=False, dress='war'),
    'horse_barded': dict(coat=(.80, .78, .74), dark=(.6, .58, .55), blaze=False, dress='barded'),
}
SEAT = (0, 1.235, -.03)             # in the file's own space, where the horse looks along +Z


def astride(place, normal, hips):
    """The game's own bend of a standing rider: thighs forward and apart, shins back; then its scale and the saddle."""
    def turn(v, x, z):                  # first about x, then about z
        c, s = np.cos(x), np.sin(x)
        v = np.stack([v[:, 0], c * v[:, 1] - s * v[:, 2], s * v[:, 1] + c * v[:, 2]], 1)
        c, s = np.cos(z), np.sin(z)
        return np.stack([c * v[:, 0] - s * v[:, 1], s * v[:, 0] + c * v[:, 1], v[:, 2]], 1)
    side = np.where(place[:, 0] >= 0, 1., -1.)
    down = hips - place[:, 1]
    w = np.clip(down / .14, 0, 1)
    w = w * w * (3 - 2 * w)
    pivot = np.stack([.09 * side, np.full(len(side), hips), 0 * side], 1)
    q, n = place - pivot, normal.copy()
    shin, knee = down > .47 * hips, np.array([0, -.47 * hips, 0])
    q[shin] = knee + turn(q[shin] - knee, .95, -side[shin] * .62 * .8)
    n[shin] = turn(n[shin], .95, -side[shin] * .62 * .8)
    bent = pivot + turn(q, -.55 * w, side * .62 * w)
    low = (down > 0)[:, None]
    return np.where(low, bent, place) * .85 + np.array(SEAT) - (0, hips * .85, 0), np.where(low, turn(n, -.55 * w, side * .62 * w), normal)


def write_seat(path):
    path.write_text(json.dumps(dict(seatM=SEAT)) + '\n')
