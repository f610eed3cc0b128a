"""Materials, and layers that lie on each other: stripes, belts, buttons, collars. A paint is a function Spot -> colour."""
import numpy as np

from shapes import OWNER, PI, band, clouds, colour, mix, noise, shade, step


# ---------- materials ----------
# Marks beside the owner's share, so that the game can give neighbours other skin and hair. Above MARKED it is the owner's.
SKIN, HAIR, MARKED = 0.035, 0.07, 0.09


def owned(alpha):
    """the owner's share of a body's picture"""
    return np.clip((1 - alpha - MARKED) / (1 - MARKED), 0, 1)


def plain(text):
    return lambda c: c.flat(text)


def earthy(text, mark=0.0):
    """a brown with less of its colour, the deeper the less: the game's warm sun and tone curve drive browns to orange"""
    col = colour(text)
    if text != OWNER:
        grey = col[:3] @ (0.28, 0.62, 0.10)
        col[:3], col[3] = grey + (col[:3] - grey) * min(0.62 + 0.5 * grey, 0.9), mark
    return col


def skin(tone):
    fair = earthy(tone, SKIN)
    ruddy = fair * np.array([1.05, 0.95, 0.84, 1])

    def paint(c):
        col = mix(c.all(fair), ruddy, np.clip(0.35 + 0.5 * clouds(c.P, 14, 3), 0, 1))
        return shade(col, 1 + 0.05 * clouds(c.P, 60, 4, 2))

    paint.skin = True
    return paint


def cloth(text, worn=0.10, weave=0.05):
    return lambda c: shade(c.flat(text), 1 + worn * clouds(c.P, 7, 11) + weave * noise(c.P, 170, 5))


def metal(text, dirt=0.25):
    """with a sky and a horizon painted in: bright above, a dark line, a warm bounce below"""

    def paint(c):
        z = c.N[..., 2] + 0.10 * clouds(c.P, 9, 2)
        k = 0.55 + 0.75 * step(0.05, 0.55, z) - 0.25 * step(0.75, 1, z) + 0.25 * step(-0.2, -0.8, z)
        k = k * (1 - dirt * np.clip(clouds(c.P, 11, 8) + 0.1, 0, 1)) + 0.5 * np.clip(_bend(c), 0, 1)
        return shade(c.flat(text), k) * np.array([1.05, 1.0, 0.90, 1])  # under a blue sky grey steel would look painted blue

    paint.gloss = 1.0
    return paint


def leather(text):
    return lambda c: shade(c.all(earthy(text)), 1 + 0.2 * clouds(c.P, 18, 6) + 0.35 * np.clip(_bend(c), 0, 1))


def wood(text):
    return lambda c: shade(c.all(earthy(text)), 1 + 0.25 * noise(c.P * np.array([60, 60, 4]), 1, 6))


def fur(text, spots=None):
    def paint(c):
        k = 1 + 0.45 * noise(c.P * np.array([1, 1, 0.22]), 75, 3) + 0.25 * clouds(c.P, 9, 5)
        col = c.flat(text)
        if spots:
            col = mix(col, colour(spots), 0.85 * step(0.28, 0.42, noise(c.P, 24, 8)))
        return shade(col, k)

    return paint


def hairs(text):
    return lambda c: shade(c.all(earthy(text, HAIR)), 1 + 0.45 * noise(c.P * np.array([1, 1, 0.2]), 80, 4) + 0.3 * np.clip(_bend(c), -1, 1))


def mail(text='9aa2aa'):
    rings = lambda c: np.sin(c.z * 2 * PI / 0.022) * np.sin((c.u * 60 + 0.5 * np.floor(c.z / 0.011)) * 2 * PI)
    under = metal(text, 0.2)
    return lambda c: shade(under(c), 0.82 + 0.22 * rings(c))


def scales(text):
    under = metal(text, 0.15)
    return lambda c: shade(
        under(c), 0.72 + 0.5 * np.abs(np.sin(c.z * PI / 0.045)) * np.abs(np.sin((c.u * 18 + 0.5 * np.floor(c.z / 0.045)) * PI))
    )


def camouflage(a, b, d, grain=11):
    def paint(c):
        col = mix(c.flat(a), colour(b), step(0.02, 0.10, noise(c.P, grain, 21)))
        col = mix(col, colour(d), step(0.22, 0.30, noise(c.P, grain * 1.3, 33)))
        return shade(col, 1 + 0.08 * clouds(c.P, 7, 11))

    return paint


def stripes(a, b, count, wide=0.5):
    """upright stripes"""
    return lambda c: mix(cloth(a)(c), cloth(b)(c), step(wide + 0.03, wide - 0.03, np.abs((c.u * count) % 1 - 0.5) * 2))


def _bend(c):
    return 0.0 if c.bend is None else c.bend


# ---------- relief ----------
def folds(depth, count=7, slant=2.0, seed=0, gaps=True):
    """round crests, softer hollows; they wander, come and go"""

    def bump(c):
        wander = noise(c.P, 3.0, seed) * 0.55 + noise(c.P, 7, seed + 1) * 0.16
        s = (0.5 + 0.5 * np.cos(2 * PI * (count * c.u + slant * c.z + wander))) ** 1.6
        return depth * (s - 0.40) * (step(-0.6, 0.25, noise(c.P * np.array([1, 1, 0.6]), 5, seed + 2)) if gaps else 1)

    return bump


def creases(depth, count=11, seed=0):
    """short tilted folds round a sleeve, strongest at the elbow"""

    def bump(c):
        s = (0.5 + 0.5 * np.cos(2 * PI * (count * c.z + 0.55 * np.sin(2 * PI * c.u + seed) + noise(c.P, 9, seed) * 0.35))) ** 1.5
        at = 0.35 + 0.65 * np.exp(-(((c.v - 0.62) / 0.22) ** 2))
        return depth * (s - 0.4) * at * step(-0.7, 0.2, noise(c.P, 8, seed + 2))

    return bump


def tufts(depth=0.016):
    return lambda c: depth * noise(c.P * np.array([1, 1, 0.25]), 38, 4)


def muscles(c):
    a = np.abs(c.x)
    g = lambda x, w: np.exp(-((x / w) ** 2))
    chest = 0.026 * g(a - 0.088, 0.060) * g(c.z - 1.335, 0.050)
    belly = 0.011 * g(a - 0.036, 0.025) * (g(c.z - 1.225, 0.024) + g(c.z - 1.165, 0.022) + g(c.z - 1.105, 0.022))
    flank = 0.010 * g(a - 0.125, 0.03) * g(c.z - 1.16, 0.06) - 0.010 * g(a, 0.012) * step(1.42, 1.32, c.z)
    back = 0.018 * g(a - 0.09, 0.05) * g(c.z - 1.33, 0.08) - 0.014 * g(a, 0.016)
    return step(0.55, 0.8, c.front) * (chest + belly + flank) + step(0.4, 0.2, c.front) * back


# ---------- layers ----------
def layered(base, *layers):
    """Paint and relief of a material with layers on top; a layer = (paint or colour, where, height in metres)."""
    layers = [(plain(p) if isinstance(p, str) else p, where, rise) for p, where, rise in layers]

    def paint(c):
        col = base(c)
        for p, where, _ in layers:
            col = mix(col, p(c), np.clip(where(c), 0, 1))
        return col

    return paint, lambda c: sum((rise * where(c) for _, where, rise in layers if rise), 0 * c.z)


def front(c):
    return step(0.58, 0.68, c.front)


def belt(z, p='4a2f1a', half=0.022, buckle=None):
    layers = [(p if callable(p) else leather(p), lambda c: band(c.z - z, half), -0.010)]
    if buckle:
        layers.append((buckle, lambda c: front(c) * band(c.z - z, half * 0.8) * band(c.x, 0.026), 0))
    return layers


def hem(z, p, half=0.022):
    return [(p, lambda c: band(c.z - z, half), 0.003)]


def above(z, p, rise=0.006, dip=0.0):
    """everything above a neckline; dip: how much lower it runs in front"""
    return [(p, lambda c: step(z - 0.004, z + 0.004, c.z + dip * c.front), rise)]


def below(z, p, rise=0.0):
    return [(p, lambda c: step(z + 0.004, z - 0.004, c.z), rise)]


def buttons(p='d8b060', frm=1.10, to=1.42, gap=0.07, x=0.0, radius=0.012):
    spots = np.arange(frm, to, gap)
    return [(p, lambda c: front(c) * sum(step(radius + 0.004, radius, np.hypot(np.abs(c.x) - x, c.z - z)) for z in spots), 0.0)]


def opening(p='2d2714', to=1.44, frm=0.5):
    """the line where a coat closes"""
    return [(p, lambda c: 0.8 * front(c) * band(c.x, 0.004) * (c.z < to) * (c.z > frm), 0.0)]


def crossed(p='efe8d8', half=0.026, lo=1.05, hi=1.47):
    """two straps that cross on the chest and on the back"""
    k = lambda c: (c.z - (lo + hi) / 2) * 0.62
    inside = lambda c: (c.z > lo) * (c.z < hi)
    return [(p, lambda c: np.maximum(band(c.x - k(c), half), band(c.x + k(c), half)) * inside(c), 0.008)]


def strap(p='5a3418', half=0.024, lo=1.0, hi=1.47, side=1):
    """one strap from a shoulder to the other hip"""
    return [
        (
            p if callable(p) else leather(p),
            lambda c: band(c.x - side * (c.z - (lo + hi) / 2) * 0.70, half) * (c.z > lo) * (c.z < hi),
            0.008,
        )
    ]


def braces(p, x=0.088, half=0.018, lo=1.05, hi=1.50):
    return [(p, lambda c: band(np.abs(c.x) - x, half) * (c.z > lo) * (c.z < hi), 0.008)]


def apron(p, lo=0.45, hi=1.08, wide=0.55):
    """cloth over the front of a skirt"""
    return [
        (
            p,
            lambda c: step(wide, wide + 0.03, c.front + 0.10 * step(1.1, 0.4, c.z))
            * step(lo - 0.01, lo, c.z)
            * step(hi + 0.01, hi, c.z),
            0.010,
        )
    ]


def panel(p, x=0.09, lo=0.0, hi=2.0, rise=0.006):
    """an upright strip in front and behind"""
    return [(p, lambda c: band(c.x, x) * (c.z > lo) * (c.z < hi), rise)]


def halves(p, lo=0.0, hi=2.0):
    """the figure's left half"""
    return [(p, lambda c: step(-0.004, 0.004, c.x) * (c.z > lo) * (c.z < hi), 0.0)]


def plates(p, gap, lo, hi, rise=0.008):
    """lines between hoops of armour"""
    return [(p, lambda c: band((c.z - lo) % gap - gap / 2, 0.005) * (c.z > lo) * (c.z < hi), -rise)]
