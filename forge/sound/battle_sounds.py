"""Shots, what they do where they land, and who falls."""
import numpy as np

from dsp import RATE, filt
from synth import (add, blast, effect, grains, hills, iron, knock, modal, noise, push, recorded, splash, splinter, stone, sweep, swell, time, unit)


# --- strings, stones, wood

@effect("shot-bow", 3, -21, (.4, .08))
def bow(rng, heavy=1.0):
    f = rng.uniform(88, 112) / heavy
    string = modal(rng, .4, [(f * k * (1 + .002 * k * k), .16 / k ** .4, (.35, .8, 1)[min(k, 3) - 1] * 2 / (k + 1)) for k in range(1, 16)], .0003, .004)
    limbs = modal(rng, .3, [(190, .08, .7), (335, .06, .8), (690, .04, .6)], .0006, .04)
    slap = noise(rng, .05, 900, 6500, .025, .0006)
    arrow = swell(rng, .38, 700, 2600, .07, .075, .35, 41)      # feathers flutter
    return add([(0, string, .55), (0, limbs, .7 * heavy), (0, slap, .9), (.012, arrow, .42)], .45)


@effect("shot-crossbow", 2, -20, (.4, .09))
def crossbow(rng):
    nut = iron(rng, rng.uniform(1900, 2300), .05, .5)
    return add([(0, nut, .6), (.008, bow(rng, 1.5), .8), (.008, knock(rng, .8), 1.1)], .5)


@effect("shot-sling", 4, -21, (.4, .07))
def sling(rng):
    turns = add([(0, swell(rng, .4, 350, 1700, .13, .05), .45), (0, swell(rng, .5, 450, 2300, .27, .05), .8)], .6)
    snap = noise(rng, .08, 1100, 7500, .03, .0004) + .5 * modal(rng, .08, [(620, .04, 1), (1240, .03, .6)], .0003)
    return add([(0, turns, .5), (.29, snap, 1), (.3, swell(rng, .3, 900, 3800, .05, .07), .35)], .65)


@effect("shot-catapult", 2, -20, (1.0, .14))
def catapult(rng):
    creak = grains(rng, .3, 9, lambda u: .22 * u, lambda s: splinter(rng))
    arm = knock(rng, .42, .0012) + .8 * knock(rng, .6, .001)
    rattle = grains(rng, .7, 16, lambda u: .05 + .45 * u ** 1.5, lambda s: knock(rng, rng.uniform(.9, 2)))
    weight = modal(rng, .6, [(62, .35, 1), (97, .25, .7)], .003)
    return add([(0, unit(creak), .3), (.12, swell(rng, .5, 200, 1100, .12, .09), .5), (.24, unit(arm), 1.3), (.24, weight, .9), (.25, unit(rattle), .3)], 1.2)


@effect("shot-grenade", 1, -22, (.3, .06))
def throw(rng):
    return add([(0, iron(rng, 2700, .05), .5), (.16, swell(rng, .45, 400, 2600, .15, .08), 1)], .7)


# --- powder

def report(rng, pitch, length=.5, bright=9000, drive=2.2):
    """One shot of a hand-held gun."""
    t = time(length + .7)
    crack = (1 - t / .0014) * np.exp(-t / .0014)
    body = add([(0, noise(rng, length, 180, bright, .13, .0004, -2), 1), (0, noise(rng, length + .5, 70, 900, .42, .002, -1), .7)], length + .7)
    return push(add([(0, crack, 1.2), (0, unit(body), .45), (0, recorded(127, 0, int(pitch + rng.integers(0, 4))), 1.3)], length + .7), drive)


@effect("shot-musket", 4, -19, (1.4, .15), .4)
def musket(rng):
    shot = report(rng, 64)
    return add([(0, noise(rng, .03, 2500, 9000, .012, .0003), .05), (.018, noise(rng, .09, 900, 6000, .1, .008), .08), (.05, shot, 1),
                (.05 + rng.uniform(.2, .4), filt(shot, "low", 900), .16)], 1.6)


@effect("shot-rifle", 4, -19, (1.3, .14), .4)
def rifle(rng):
    shot = report(rng, 70, .35, 11000, 2.8)
    return add([(0, shot, 1), (rng.uniform(.18, .35), filt(shot, "low", 1300), .2), (.4, iron(rng, 2300, .05), .05)], 1.3)


def burst(rng, count, gap, pitch, bright=10000, drive=2.8, length=.16):
    shots = [report(rng, pitch, length, bright, drive) for _ in range(2)]
    return add([(i * gap * rng.uniform(.97, 1.03), shots[i % 2], rng.uniform(.88, 1)) for i in range(count)], count * gap + .9)


@effect("shot-machine-gun", 4, -20, (1.1, .12), .4)
def machine_gun(rng):
    return burst(rng, int(rng.integers(5, 8)), .092, 69)


@effect("shot-assault", 2, -20, (1.0, .12), .35)
def assault(rng):
    return burst(rng, 4, .076, 74, 11500, 3)


@effect("shot-autocannon", 2, -19, (1.3, .14), .45)
def autocannon(rng):
    return add([(0, burst(rng, 4, .15, 58, 7500), 1), (.02, iron(rng, 900, .2), .05)], 1.7)


@effect("shot-air-cannon", 2, -20, (1.0, .12), .4)
def air_cannon(rng):
    return burst(rng, 9, .055, 65, 8500, 3.2, .1)


@effect("shot-flak", 2, -19, (1.6, .17), .5)
def flak(rng):
    far = filt(blast(rng, .8, .5), "low", 1500)
    return add([(0, burst(rng, 3, .21, 53, 6500), 1), (.85, far, .3), (1.1, far, .22)], 2.1)


def cannon(rng, size, crack=1.0, seconds=2.6):
    return hills(rng, blast(rng, seconds, size, crack), seconds)


effect("shot-cannon", 4, -17.5, (1.8, .2), .6)(lambda rng: cannon(rng, 1.05))
effect("shot-ship-gun", 3, -17.5, (2.2, .22), .7)(lambda rng: cannon(rng, 1.3, .8))
effect("shot-tank-gun", 3, -17.5, (1.5, .16), .5)(lambda rng: cannon(rng, .75, 1.5, 2.0))
effect("shot-artillery", 2, -17.5, (2.3, .22), .8)(lambda rng: cannon(rng, 1.6, 1.1, 3.0))
effect("shot-heavy-naval", 2, -17, (2.6, .25), .9)(lambda rng: cannon(rng, 2.1, 1, 3.2))


# --- what flies by itself

@effect("shot-bomb", 2, -20, (.8, .1), .1)
def bomb(rng):
    t = time(1.2)
    whistle = sweep(1500 * rng.uniform(.92, 1.08) * np.exp(-t / 1.9) + 6 * np.sin(2 * np.pi * 9 * t)) * np.minimum(1, t / .25) * np.minimum(1, (1.2 - t) / .2)
    return add([(0, iron(rng, 700, .12), .3), (0, whistle, .5), (0, swell(rng, 1.2, 900, 3200, .8, .35), .14)], 1.25)


def jet_of_fire(rng, seconds, low, high):
    t = time(seconds)
    x = filt(rng.standard_normal(len(t)), "band", [low, high]) + .6 * filt(rng.standard_normal(len(t)), "band", [90, 500])
    crackle = 1 + .5 * filt(rng.standard_normal(len(t)), "low", 90) * 12
    return unit(x * np.minimum(1, t / .04) * np.exp(-t / (seconds * .33)) * crackle)


@effect("shot-rocket", 2, -19, (1.2, .14), .4)
def rocket(rng):
    return add([(0, blast(rng, .7, .5), .8), (.03, jet_of_fire(rng, 1.5, 500, 4500), .9)], 1.6)


@effect("shot-missile", 2, -19, (1.3, .14), .5)
def missile(rng):
    t = time(1.9)
    whine = sweep(600 + 700 * (1 - np.exp(-t / .5))) * np.exp(-t / .6)
    return add([(0, blast(rng, .5, .4, .7), .55), (.05, jet_of_fire(rng, 1.9, 800, 6500), 1), (.05, whine, .06)], 2.0)


@effect("shot-torpedo", 2, -20, (1.0, .12), .3)
def torpedo(rng):
    gush = swell(rng, .6, 300, 3500, .16, .1)
    return add([(0, modal(rng, .3, [(95, .16, 1), (170, .1, .6)], .002), .8), (0, gush, 1), (.3, splash(rng, 1.1, 1.3), .8)], 1.5)


@effect("shot-depth-charge", 2, -20, (1.0, .13), .3)
def depth_charge(rng):
    return add([(0, blast(rng, .6, .5, .5), .7), (.02, knock(rng, .5), .5), (.65, splash(rng, 1.0, 1.4), .9)], 1.7)


# --- light

@effect("shot-laser", 4, -22, (.7, .14))
def laser(rng):
    t = time(.42)
    phase = 2 * np.pi * np.cumsum(190 + 2600 * rng.uniform(.9, 1.1) * np.exp(-t / .055)) / RATE
    beam = np.sin(phase + 2.2 * np.exp(-t / .08) * np.sin(phase * 1.505)) * 10 ** (-3 * t / .38)
    return add([(0, beam * np.minimum(1, t / .002), 1), (0, noise(rng, .2, 2000, 11000, .07), .4), (0, noise(rng, .3, 60, 300, .16), .9)], .5)


@effect("shot-pulse", 2, -21, (.7, .14))
def pulse(rng):
    t = time(.16)
    shots = []
    for i in range(3):
        phase = 2 * np.pi * np.cumsum(110 + 900 * rng.uniform(.9, 1.1) * np.exp(-t / .03)) / RATE
        shots.append((i * .105, np.sin(phase + 1.5 * np.sin(phase * 2.01)) * 10 ** (-3 * t / .15) * np.minimum(1, t / .002), 1))
        shots.append((i * .105, noise(rng, .1, 1200, 7000, .04), .3))
    return add(shots, .6)


@effect("shot-plasma", 2, -19, (1.1, .17), .3)
def plasma(rng):
    t = time(1.1)
    charge = sweep(180 + 500 * t ** 2 * 20) * np.exp(-((t - .13) / .07) ** 2)
    phase = 2 * np.pi * np.cumsum(70 + 420 * np.exp(-np.maximum(0, t - .18) / .09)) / RATE
    bolt = np.sin(phase + 3 * np.exp(-t / .3) * np.sin(phase * 1.41)) * (t > .18) * 10 ** (-3 * np.maximum(0, t - .18) / .8)
    return push(add([(0, charge, .4), (0, bolt, 1), (.18, noise(rng, .8, 200, 5000, .35, .002, -2), .5), (.18, noise(rng, .6, 50, 200, .4), 1)], 1.2), 1.8)


# --- blows

def flesh(rng, soft=1.0):
    return modal(rng, .2, [(88, .08, 1), (142, .06, .8), (260, .035, .45)], .0016 * soft, .06) + .8 * noise(rng, .2, 180, 1900, .04, .001)


@effect("hit-blade", 4, -19, (.6, .12))
def clash(rng):
    f = rng.uniform(820, 1150)
    ring = iron(rng, f, .42) + iron(rng, f * rng.uniform(1.13, 1.29), .42)
    return add([(0, ring, .8), (0, noise(rng, .02, 800, 12000, .01, .0002), 1.2), (.008, noise(rng, .2, 2500, 11000, .1, .004), .25), (.01, flesh(rng), .5)], .75)


@effect("hit-blunt", 3, -19, (.4, .08))
def club(rng):
    return add([(0, flesh(rng), 1), (0, knock(rng, rng.uniform(.8, 1.1)), .6), (.05, noise(rng, .12, 400, 2500, .05, .01), .15)], .45)


@effect("hit-pierce", 3, -20, (.4, .08))
def stab(rng):
    return add([(0, noise(rng, .05, 1800, 9000, .025, .0004), .7), (0, iron(rng, rng.uniform(1500, 2000), .09), .3), (.012, flesh(rng, .6), 1)], .4)


@effect("hit-axe", 2, -19, (.4, .09))
def axe_blow(rng):
    return add([(0, flesh(rng, .7), 1), (0, noise(rng, .06, 600, 6500, .03, .0005), .9), (0, iron(rng, 1250, .12), .3), (.003, knock(rng, .9), .6)], .45)


@effect("hit-charge", 2, -20, (.6, .1))
def charge(rng):
    rattle = grains(rng, .5, 12, lambda u: .02 + .3 * u, lambda s: iron(rng, rng.uniform(1400, 3600), .08))
    return add([(0, flesh(rng, 1.6), 1.3), (0, modal(rng, .4, [(58, .2, 1), (90, .15, .7)], .002), 1), (.005, knock(rng, .7), .6), (0, unit(rattle), .35)], .7)


@effect("hit-arrow", 3, -20, (.4, .1))
def arrow(rng):
    p = rng.uniform(.9, 1.12)
    t = time(.4)
    wobble = np.sin(2 * np.pi * 62 * p * t)                     # the shaft swings on
    shaft = (np.sin(2 * np.pi * 310 * p * t + 1.5 * wobble) + .4 * np.sin(2 * np.pi * 590 * p * t)) * (.55 + .45 * wobble) * 10 ** (-3 * t / .3)
    return add([(0, knock(rng, p), 1), (0, noise(rng, .03, 1200, 8000, .014, .0003), 1.6), (.004, shaft, .2)], .45)


@effect("hit-bullet", 3, -20, (.5, .1))
def bullet(rng):
    t = time(.35)
    whine = sweep(rng.uniform(2300, 3400) * np.exp(-t / .5)) * np.exp(-((t - .07) / .06) ** 2)
    return add([(0, noise(rng, .05, 900, 9000, .02, .0003), 1.3), (0, flesh(rng, .5), .6), (.005, stone(rng, .3), .5), (.01, whine, .16 * rng.integers(0, 2))], .45)


@effect("hit-cannonball", 2, -21, (.9, .12), .3)
def cannonball(rng):
    clods = grains(rng, 1.1, 46, lambda u: .06 + .7 * u ** 1.4, lambda s: noise(rng, .08, 180, 2200, .04))
    return add([(0, modal(rng, .6, [(52, .3, 1), (84, .22, .8), (150, .12, .5)], .002), 1.2), (0, noise(rng, .5, 90, 2600, .2, .001, -2), .8), (0, unit(clods), .4)], 1.2)


@effect("hit-boulder", 2, -20, (.9, .12), .3)
def boulder(rng):
    rocks = grains(rng, 1.2, 40, lambda u: .03 + .75 * u ** 1.5, lambda s: stone(rng, s))
    return add([(0, modal(rng, .6, [(48, .28, 1), (77, .22, .8)], .003), 1.2), (0, stone(rng, 4), .9), (0, unit(rocks), .6), (0, noise(rng, .4, 100, 1800, .16), .5)], 1.3)


effect("hit-grenade", 2, -19, (1.0, .13), .3)(lambda rng: blast(rng, 1.4, .55, 1.1, 26))
effect("hit-explosion", 2, -18.5, (1.5, .16), .5)(lambda rng: hills(rng, blast(rng, 2.1, .95, 1, 50), 2.2, 4, .22))
effect("hit-big-explosion", 2, -17.5, (2.1, .2), .8)(lambda rng: hills(rng, blast(rng, 3.0, 1.9, .9, 90), 3.1, 5, .25))


@effect("hit-energy", 2, -20, (.6, .12))
def zap(rng):
    t = time(.45)
    arcs = filt(rng.standard_normal(len(t)), "band", [1500, 9000]) * (rng.random(len(t) // 320 + 1).repeat(320)[:len(t)] > .45) * np.exp(-t / .1)
    hum = np.sign(np.sin(2 * np.pi * 118 * t)) * np.exp(-t / .12)
    return add([(0, unit(arcs), .9), (0, filt(hum, "band", [200, 3000]), .35), (0, flesh(rng), .6)], .5)


# --- the fallen

def groan(rng):
    """A breath that is knocked out: soft and short, so that nobody smiles about it."""
    t = time(.34)
    f = rng.uniform(105, 150) * (1.25 - .9 * t / .34 * .6)
    source = sum(sweep(f * k) / k ** 1.1 for k in range(1, 22))
    x = sum(filt(source, "band", [a, b]) * g for a, b, g in ((480, 760, 1), (950, 1350, .5), (2300, 2900, .12)))
    x = unit(x) + .35 * unit(filt(rng.standard_normal(len(t)), "band", [600, 3000]))
    return x * np.minimum(1, t / .025) * np.exp(-np.maximum(0, t - .09) / .09)


@effect("death-man", 3, -21, (.5, .1))
def man(rng):
    cloth = swell(rng, .5, 500, 3500, .14, .09)
    gear = grains(rng, .5, 6, lambda u: .3 * u, lambda s: iron(rng, rng.uniform(1600, 3800), .07))
    return add([(0, groan(rng), .8), (.12, cloth, .18), (.3, flesh(rng, 1.8), 1.1), (.42, flesh(rng, 1.5), .6), (.3, unit(gear), .12)], .95)


def snort(rng, seconds=.55):
    """Lips that flutter in the breath of a horse."""
    t = time(seconds)
    flutter = .5 + .5 * np.sin(2 * np.pi * np.cumsum(27 - 10 * t / seconds) / RATE)
    x = filt(rng.standard_normal(len(t)), "band", [350, 2600]) + .6 * filt(rng.standard_normal(len(t)), "band", [120, 500])
    return unit(x * flutter ** 1.6 * np.minimum(1, t / .04) * np.exp(-t / (seconds * .45)))


@effect("death-horse", 2, -19, (.7, .12))
def horse(rng):
    t = time(.7)
    f = 820 * rng.uniform(.92, 1.08) * (1 + .22 * np.sin(np.pi * np.minimum(1, t / .4))) * np.exp(-t / 1.3) * (1 + .05 * np.sin(2 * np.pi * 11 * t))
    cry = sum(sweep(f * k) / k for k in (1, 2, 3, 4)) * np.minimum(1, t / .06) * np.exp(-np.maximum(0, t - .25) / .16)
    cry = filt(cry, "band", [700, 3200]) + .5 * filt(rng.standard_normal(len(t)), "band", [900, 3500]) * np.exp(-t / .25)
    fall = modal(rng, .5, [(54, .25, 1), (83, .2, .8)], .003)
    return add([(0, unit(cry), .38), (.25, snort(rng, .4), .25), (.5, fall, 1.2), (.5, flesh(rng, 2), 1), (.66, flesh(rng, 2), .6)], 1.3)


def ruin(rng, seconds, count, make, weight=.6):
    pieces = grains(rng, seconds, count, lambda u: .02 + seconds * .6 * u ** 1.4, make)
    return add([(0, unit(pieces), 1), (0, modal(rng, .6, [(60, .3, 1), (95, .2, .7)], .003), weight)], seconds)


@effect("death-machine", 2, -19.5, (.9, .12), .2)
def wooden_machine(rng):
    return ruin(rng, 1.7, 60, lambda s: splinter(rng) if rng.random() < .7 else knock(rng, rng.uniform(.4, 1.2)))


def scrap(rng, seconds, count):
    return unit(grains(rng, seconds, count, lambda u: .1 + seconds * .65 * u ** 1.2, lambda s: iron(rng, rng.uniform(380, 1900) / (1 + .2 * s), .16)))


@effect("death-vehicle", 2, -17.5, (1.6, .16), .5)
def vehicle(rng):
    return add([(0, blast(rng, 2.2, 1.05, 1), 1), (0, scrap(rng, 2.2, 26), .2)], 2.3)


@effect("death-plane", 2, -18, (1.5, .16), .5)
def plane(rng):
    t = time(1.3)
    f = 210 * np.exp(t * .42)
    engine = unit(filt(sum(sweep(f * k + 3 * k) / k for k in range(1, 9)), "band", [180, 2600])) * np.minimum(1, t / .3) * (.6 + .4 * np.sin(2 * np.pi * 17 * t))
    return add([(0, engine, .3), (1.2, blast(rng, 2.0, 1.1), 1), (1.2, scrap(rng, 1.8, 18), .18)], 3.2)


@effect("death-ship", 2, -19, (1.4, .15), .6)
def ship(rng):
    t = time(2.6)
    creak = unit(filt(sum(sweep((95 + 25 * np.sin(2 * np.pi * .6 * t)) * k) / k for k in range(1, 12)), "band", [250, 1400])) * np.abs(np.sin(2 * np.pi * 1.1 * t)) ** 3
    return add([(0, ruin(rng, 1.6, 50, lambda s: splinter(rng)), 1), (.2, creak, .12), (.5, splash(rng, 1.9, 2.2), .7), (1.2, splash(rng, 1.4, 1.6), .5)], 2.8)
