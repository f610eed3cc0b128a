"""Work, buildings, bells, everything that moves, and the small sounds under the player's hand."""
import numpy as np

from dsp import RATE, filt
from synth import (add, blast, effect, grains, iron, knock, modal, noise, push, recorded, splash, splinter, stone, sweep, swell, time, unit, wander)
from battle_sounds import snort

INTERFACE = "audio/ui"


# --- tools: one stroke each time that a worker is seen to strike, a few of them for an order. Strokes are heard
# several times a second for a whole match, and so are impacts on buildings in a siege: both stay in the background.

@effect("work-chop-stroke", 3, -26, (.45, .1))
def chop(rng):
    pitch = rng.uniform(.92, 1.1)
    log = modal(rng, .5, [(152 * pitch, .15, .4), (236 * pitch, .14, .7), (392 * pitch, .11, 1), (615 * pitch, .08, .95),
                          (980 * pitch, .055, .8), (1530 * pitch, .04, .6)], .00035, .03)
    head = modal(rng, .5, [(2350, .12, .05), (3720, .1, .05), (5300, .07, .035)], .0001)
    fibre = grains(rng, .2, 26, lambda u: .004 + .07 * u ** 2, lambda s: noise(rng, .012, 900, 5200, .008, .0003))
    chip = modal(rng, .1, [(1250 * pitch, .03, 1), (2080 * pitch, .02, .7)], .0003, .05)
    return push(add([(0, log, 1), (0, head, 1), (0, noise(rng, .08, 500, 7000, .035, .0005, -2), 1.5), (0, fibre, .4),
                     (rng.uniform(.11, .2), chip, .12)], .5), 1.8)


@effect("work-mine-stroke", 3, -27, (.7, .13))
def mine(rng):
    crumbs = grains(rng, .6, 14, lambda u: .05 + .4 * u, lambda s: stone(rng, s * .2))
    return add([(0, iron(rng, rng.uniform(1350, 1750), .2), .5), (0, stone(rng, 1), 1), (0, noise(rng, .03, 1500, 10000, .012, .0002), 1), (0, unit(crumbs), .22)], .7)


@effect("work-farm-stroke", 3, -27, (.3, .05))
def farm(rng):
    stalks = swell(rng, .4, 1800, 7000, .12, .07, .4, 31)
    earth = add([(0, modal(rng, .2, [(105, .07, 1), (180, .05, .7)], .002), 1), (0, noise(rng, .15, 250, 2400, .05, .003), .8)], .3)
    return add([(0, unit(earth), .8), (.06, unit(stalks), .4)], .5)


@effect("work-build-stroke", 3, -27, (.45, .1))
def hammer(rng):
    return add([(0, knock(rng, rng.uniform(1, 1.25), .0003), 1), (0, iron(rng, rng.uniform(2300, 2900), .07), .35), (0, noise(rng, .02, 1500, 9000, .01, .0002), .6)], .45)


def strokes(stroke, times):
    return lambda rng: add([(at, unit(stroke(rng)), rng.uniform(.8, 1)) for at in times], times[-1] + .6)


effect("work-chop", 1, -20, (.45, .1))(strokes(chop, (0, .55)))
effect("work-mine", 1, -21, (.7, .12))(strokes(mine, (0, .5)))
effect("work-farm", 1, -23, (.3, .05))(strokes(farm, (0, .42)))
effect("work-build", 1, -21, (.45, .1))(strokes(hammer, (0, .26, .52)))


# --- buildings

@effect("building-impact", 3, -25, (.8, .12), .2)
def struck(rng):
    rubble = grains(rng, .9, 22, lambda u: .03 + .5 * u ** 1.5, lambda s: stone(rng, s * .7) if rng.random() < .6 else splinter(rng))
    return add([(0, modal(rng, .5, [(66, .22, 1), (108, .16, .8)], .002), 1), (0, stone(rng, 3), .8), (0, knock(rng, .55), .6), (0, unit(rubble), .45)], 1.0)


@effect("building-destroyed", 4, -17, (1.4, .16), .9)
def collapse(rng):
    long = 4.0
    creak = grains(rng, long, 34, lambda u: .8 * u ** .7, lambda s: splinter(rng))
    fall = grains(rng, long, 300, lambda u: .3 + rng.gamma(2.6, .27), lambda s: stone(rng, s))
    t = time(long)
    weight = np.exp(-((t - .95) / .33) ** 2) + .55 * np.exp(-np.maximum(0, t - 1.0) / .55) * (t > .8)
    rumble = filt(rng.standard_normal(len(t)), "band", [32, 150]) * weight * (1 + .8 * wander(rng, len(t), 9))
    dust = swell(rng, long, 1200, 6500, 1.5, .7)
    return push(.75 * unit(creak) + 1.2 * unit(fall) + .55 * unit(rumble) + .1 * unit(dust), 2.4)


@effect("building-placed", 3, -20, (.5, .1))
def placed(rng):
    plank = add([(0, knock(rng, .62, .001), 1), (.07, knock(rng, .75, .0008), .5)], .5)
    return add([(0, unit(plank), 1), (0, noise(rng, .2, 150, 1200, .07), .3), (.24, unit(hammer(rng)), .5), (.42, unit(hammer(rng)), .6)], .9)


@effect("building-finished", 3, -19, (.9, .15), .3)
def finished(rng):
    third = [0, 4, 7][int(rng.integers(0, 3))]
    chime = modal(rng, 1.2, [(587 * 2 ** (third / 12), .9, 1), (1174 * 2 ** (third / 12), .6, .4), (1761, .35, .15)], .0008, .001)
    return add([(0, unit(hammer(rng)), .7), (.17, unit(hammer(rng)), .8), (.34, unit(hammer(rng)), 1), (.36, chime, .3)], 1.6)


@effect("unit-trained", 2, -22, (.6, .12))
def trained(rng):
    gear = grains(rng, .4, 7, lambda u: .25 * u, lambda s: iron(rng, rng.uniform(1500, 3600), .06))
    return add([(0, recorded(116, 8, 50 + int(rng.integers(0, 3)), .8), .8), (.16, recorded(116, 8, 55, .8), .6), (.05, unit(gear), .16)], .8)


@effect("unit-landed", 3, -20, (.5, .1))
def landed(rng):
    return add([(0, splash(rng, .6, .7), .7), (.25, splash(rng, .6, .6), .5), (.42, knock(rng, .8, .001), .45), (.6, splash(rng, .5, .5), .35)], 1.1)


# --- bells

def bell(rng, note, seconds):
    """Hum, strike, minor third, fifth and octave; each partial is a close pair, and so it beats."""
    partials = [(.5, 11, .55), (1, 7, .7), (1.19, 5.5, .8), (1.5, 3.2, .35), (2, 4.2, 1), (2.51, 2.0, .45), (2.66, 1.7, .4),
                (3.01, 1.5, .5), (4.02, 1.0, .42), (5.35, .6, .3), (6.8, .4, .22), (8.4, .28, .16)]
    twins = [(note * r * (1 + s * .0007 / r ** .5), d * .7, a * (.9 if s > 0 else .16)) for r, d, a in partials for s in (1, -1)]
    clapper = noise(rng, .06, 1500, 9000, .02, .0003) + modal(rng, .06, [(640, .03, 1)], .0005)
    return add([(0, modal(rng, seconds, twins, .00012, .0004), 1), (0, clapper, .5)], seconds)


@effect("bell-ring", 1, -16, (1.8, .14), 1.2)
def alarm(rng):
    return add([(i * .56, bell(rng, 466, 3), rng.uniform(.85, 1)) for i in range(6)], 5.6)


@effect("bell-clear", 1, -18, (1.8, .14), 1.5)
def all_clear(rng):
    return add([(0, bell(rng, 349, 4), 1), (1.3, bell(rng, 349, 3.6), .8)], 4.9)


@effect("alarm-attack", 1, -18, (1.4, .2), .4)
def war_horn(rng):
    low, high = recorded(60, 0, 50, 1.1), recorded(60, 0, 57, 1.5)
    return add([(0, push(low, 1.8), .8), (.42, push(high, 1.8), 1), (.42, recorded(60, 0, 45, 1.5), .4), (0, recorded(116, 8, 43), .5)], 2.0)


@effect("age-rebuild", 1, -19, (1.5, .2), .8)
def rebuild(rng):
    notes = [62, 66, 69, 74, 78, 81, 86]
    harp = [(.09 * i, recorded(46, 0, note, 2), .4 + .05 * i) for i, note in enumerate(notes)]
    return add(harp + [(at, unit(hammer(rng)), .28) for at in (0, .2, .34, .52)] + [(.62, bell(rng, 587, 2), .16)], 2.8)


# --- on the move: under an order, so they begin at once and are soon over

@effect("move-hooves", 2, -20, (.5, .08), .3)
def hooves(rng):
    def hoof(level):
        return level * (modal(rng, .2, [(150, .07, .7), (330, .05, 1), (760, .035, .8), (1240, .02, .4)], .0005, .05) + .8 * noise(rng, .2, 300, 3600, .03))
    steps = [(gallop * .43 + beat + rng.normal(0, .006), hoof(level), 1) for gallop in range(4) for beat, level in ((0, .7), (.1, .8), (.2, 1))]
    return add(steps, 2.0)


@effect("move-march", 2, -23, (.5, .08), .3)
def march(rng):
    def step():
        feet = [(abs(rng.normal(0, .014)), modal(rng, .15, [(100, .06, 1), (175, .05, .6)], .0018, .08) + .7 * noise(rng, .15, 300, 3200, .04, .003), 1) for _ in range(6)]
        return unit(add(feet, .3))
    gear = grains(rng, 2, 16, lambda u: 1.9 * u, lambda s: iron(rng, rng.uniform(1800, 3800), .05))
    return add([(i * .48, step(), 1 if i % 2 else .85) for i in range(4)] + [(0, unit(gear), .1)], 2.0)


@effect("move-oars", 1, -22, (.5, .08), .3)
def oars(rng):
    creak = unit(filt(sweep(np.full(int(.4 * RATE), 210.0) * (1 + .15 * time(.4))) ** 9, "band", [400, 2200])) * np.hanning(int(.4 * RATE))
    return add([(0, creak, .15), (.22, splash(rng, .9, .9), .8), (1.15, creak, .13), (1.37, splash(rng, .9, .9), .7)], 2.3)


@effect("move-sail", 1, -22, (.6, .1), .4)
def sail(rng):
    flap = [(at, noise(rng, .3, 90, 1500, .11, .006, -1), level) for at, level in ((0, .7), (.17, 1), (.4, .6))]
    return add(flap + [(.1, swell(rng, 1.9, 300, 3200, .8, .5), .3), (.5, splash(rng, 1.3, 1), .25)], 2.1)


@effect("move-siege", 1, -20, (.6, .1), .4)
def siege(rng):
    t = time(2.2)
    rumble = filt(rng.standard_normal(len(t)), "band", [50, 260]) * (1 + .6 * np.sin(2 * np.pi * 3.1 * t)) * np.minimum(1, t / .25)
    wheels = [(at, knock(rng, rng.uniform(.5, .8), .001), rng.uniform(.3, .7)) for at in np.arange(.1, 2, .17)]
    squeak = unit(filt(sweep(620 + 90 * np.sin(2 * np.pi * 1.6 * t)) ** 5, "band", [500, 2600])) * np.maximum(0, np.sin(2 * np.pi * 1.6 * t)) ** 4
    return add([(0, unit(rumble), .7), (0, squeak, .07)] + wheels, 2.2)


def chuffs(rng, seconds, first, last):
    parts, at, gap = [], 0.0, first
    while at < seconds - .3:
        parts.append((at, noise(rng, .3, 180, 3600, .14, .008, -1.5), 1 if len(parts) % 4 == 0 else .75))
        at += gap
        gap = max(last, gap * .88)
    return add(parts, seconds)


@effect("move-steam", 1, -20, (.8, .12), .4)
def steam(rng):
    whistle = sum(sweep(np.full(int(.5 * RATE), f)) for f in (523.0, 659.0, 784.0)) * np.hanning(int(.5 * RATE)) ** .5
    return add([(0, unit(whistle), .16), (.1, unit(chuffs(rng, 2.2, .42, .2)), 1)], 2.4)


def engine(rng, seconds, rpm, firing, low, high, rough=.3, rise=.35):
    """Explosions in a row, heard through a pipe: each a little different, faster as the driver steps on it."""
    t = time(seconds)
    pace = rpm / 60 * (1 + rise * np.sin(np.pi * np.minimum(1, t / seconds)) ** .7)
    turn = np.cumsum(pace * firing) / RATE
    strength = 1 + rough * rng.standard_normal(int(turn[-1]) + 2)
    pulses = np.exp(-((turn % 1) / .16)) * strength[turn.astype(int)]
    x = filt(pulses - pulses.mean(), "band", [low, high]) + .25 * filt(rng.standard_normal(len(t)) * pulses, "band", [300, 3000])
    return unit(push(x, 2)) * np.minimum(1, t / .06) * np.minimum(1, (seconds - t) / (seconds * .4))


@effect("engine-tank", 1, -18, (.7, .1), .4)
def tank(rng):
    tracks = grains(rng, 2.3, 70, lambda u: .15 + 2 * u, lambda s: iron(rng, rng.uniform(500, 1500), .05))
    return add([(0, engine(rng, 2.4, 900, 6, 38, 900, .4), 1), (0, unit(tracks), .14)], 2.4)


effect("engine-motor", 1, -19, (.6, .1), .4)(lambda rng: engine(rng, 2.1, 1500, 4, 60, 1800, .25, .6))
effect("engine-plane", 1, -18, (.8, .12), .5)(lambda rng: engine(rng, 2.5, 1900, 6, 70, 2600, .2, .25))


@effect("engine-hover", 1, -20, (.8, .14), .5)
def hover(rng):
    t = time(2.2)
    f = 95 + 60 * np.sin(np.pi * t / 2.2) ** .6
    hum = sum(sweep(f * k * (1 + d)) / k for k in (1, 2, 3, 5) for d in (-.004, .005)) * (.8 + .2 * np.sin(2 * np.pi * 7 * t))
    return (unit(hum) + .25 * unit(filt(rng.standard_normal(len(t)), "band", [400, 3000]))) * np.sin(np.pi * np.minimum(1, t / 2.2)) ** .4


@effect("engine-jet", 1, -18, (1.0, .14), .6)
def jet(rng):
    t = time(2.6)
    roar = filt(rng.standard_normal(len(t)), "band", [90, 1500]) + .5 * filt(rng.standard_normal(len(t)), "band", [1500, 7000])
    whine = sweep(1900 + 1500 * (1 - np.exp(-t / .6))) + .5 * sweep(2870 + 2250 * (1 - np.exp(-t / .6)))
    return (unit(roar) + .06 * whine) * np.minimum(1, t / .3) * np.exp(-np.maximum(0, t - .9) / .6)


@effect("unit-horse", 1, -21, (.5, .08))
def horse(rng):
    stamp = modal(rng, .2, [(105, .08, 1), (220, .05, .6)], .0012)
    return add([(0, snort(rng, .6), .8), (.5, stamp, .6), (.68, stamp, .4)], 1.0)


# --- the tick under an order, in the manner of an age

@effect("order-ancient", 2, -20, (.3, .06))
def ancient(rng):
    return add([(0, knock(rng, 1.8), 1), (.075, knock(rng, 2.2), .7)], .3)


@effect("order-medieval", 2, -20, (.3, .06))
def medieval(rng):
    return add([(0, recorded(116, 8, 60, .3), .8), (.08, iron(rng, 2100, .09), .3)], .35)


@effect("order-powder", 2, -21, (.3, .06))
def powder(rng):
    return add([(at, noise(rng, .09, 700, 7500, .035, .0004) + .8 * modal(rng, .09, [(190, .04, 1)]), level) for at, level in ((0, .5), (.06, .6), (.12, 1))], .3)


@effect("order-radio", 2, -22, (.2, .03))
def radio(rng):
    t = time(.07)
    beep = sweep(np.full(len(t), rng.choice([1180.0, 1320.0]))) * np.hanning(len(t)) ** .3
    return add([(0, noise(rng, .04, 900, 3600, .02), .8), (.03, beep, .4), (.11, noise(rng, .04, 900, 3600, .02), .6)], .2)


@effect("order-scifi", 2, -22, (.4, .1))
def scifi(rng):
    t = time(.09)
    f = rng.choice([880.0, 988.0])
    return add([(0, sweep(f * (1 + t)) * np.hanning(len(t)), 1), (.07, sweep(f * 1.5 * (1 + t)) * np.hanning(len(t)), .8)], .2)


# --- the interface: heard a thousand times a match, so short and dry

@effect("ui-select", 0, -23, (.2, .04), .03, INTERFACE)
def ui_select(rng):
    return modal(rng, .12, [(740, .05, 1), (1480, .035, .4), (2230, .02, .2)], .0006, .002)


@effect("ui-order", 0, -22, (.2, .05), .03, INTERFACE)
def ui_order(rng):
    return add([(0, modal(rng, .12, [(520, .06, 1), (1040, .04, .4)], .0006, .002), 1), (.055, modal(rng, .12, [(780, .06, 1), (1560, .04, .4)], .0006, .002), .9)], .2)


@effect("ui-build", 0, -21, (.3, .07), .04, INTERFACE)
def ui_build(rng):
    return add([(0, knock(rng, .9), 1), (.1, unit(hammer(rng)), .6)], .4)


@effect("ui-research", 0, -21, (1.0, .16), .4, INTERFACE)
def ui_research(rng):
    return add([(i * .09, modal(rng, 1.0, [(f, .8, 1), (f * 2, .5, .3), (f * 3.01, .3, .1)], .0008, .001), .8) for i, f in enumerate((587, 740, 880, 1175))], 1.4)


@effect("ui-refused", 0, -21, (.2, .04), .03, INTERFACE)
def ui_refused(rng):
    return add([(0, modal(rng, .16, [(196, .08, 1), (330, .05, .5)], .001, .002), 1), (.11, modal(rng, .2, [(156, .1, 1), (262, .06, .5)], .001, .002), 1)], .32)


@effect("ui-alert", 0, -19, (.5, .1), .1, INTERFACE)
def ui_alert(rng):
    return add([(0, recorded(60, 0, 57, .35), 1), (.2, recorded(60, 0, 62, .5), 1)], .7)
