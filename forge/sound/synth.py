"""What effects are put together from: struck bodies, noise that dies away, swarms of small events, recorded layers.

A recipe is a function of a random generator, so that one gives as many differing takes as the game wants.
"""
import functools
import os
import tempfile

import numpy as np

import dsp
import score
from dsp import RATE, filt

EFFECTS = {}


def effect(name, takes=2, lufs=-18, room=(.5, .12), fade=.05, folder="audio/effects"):
    """Registers a recipe: number of takes, loudness of its loudest moment, room (seconds, share), fade at its end."""
    def put(recipe):
        EFFECTS[name] = (recipe, takes, lufs, room, fade, folder)
        return recipe
    return put


def time(seconds):
    return np.arange(int(seconds * RATE)) / RATE


def add(parts, seconds):
    """Lays (start, sound, gain) on one track."""
    out = np.zeros(int(seconds * RATE))
    for start, x, gain in parts:
        a = max(0, int(start * RATE))
        n = min(len(x), len(out) - a)
        if n > 0:
            out[a:a + n] += x[:n] * gain
    return out


def unit(x):
    return x / np.abs(x).max()


@functools.lru_cache(None)
def recorded(program, bank, pitch, seconds=3.0, drum=False, velocity=120):
    """A recorded sound out of the SoundFont (shot, surf, bird, drum, horn), as a layer."""
    kept = os.path.join(tempfile.gettempdir(), f"velkorin-layer-{dsp.RATE}-{program}-{bank}-{pitch}-{seconds}-{drum}-{velocity}.npy")
    if os.path.exists(kept):
        return np.load(kept)
    part = score.Part("layer", program, bank=bank, drum=drum, loose=0)
    part.note(0, seconds, pitch, velocity)
    x = score.play([part], lambda beat: beat, seconds + .5)[0].mean(axis=1)
    x = unit(x[np.argmax(np.abs(x) > np.abs(x).max() * .03):][:int(seconds * RATE)])
    with tempfile.NamedTemporaryFile(delete=False) as f:        # others may be looking for it
        np.save(f, x)
    os.replace(f.name, kept)
    return x


def modal(rng, seconds, modes, contact=.0006, spread=.01):
    """A struck body: ringing modes (Hz, decay to -60 dB in s, level). A longer contact, a softer hammer, leaves the high modes asleep."""
    t, out = time(seconds), 0
    for f, decay, level in modes:
        f *= 1 + rng.normal(0, spread)
        soft = np.exp(-(f * contact) ** 2 * 4)
        out = out + level * soft * np.sin(2 * np.pi * f * t + rng.uniform(0, .6)) * 10 ** (-3 * t / decay)
    return out * np.minimum(1, t / max(contact, 1e-4))


def noise(rng, seconds, low, high, decay, attack=.001, colour=0.0):
    """Band noise with a sharp start; colour < 0 darkens it as it dies."""
    t = time(seconds)
    x = filt(rng.standard_normal(len(t)), "band", [low, high])
    if colour:
        dark = filt(x, "low", max(low * 1.2, high * 2 ** colour))
        mix = np.minimum(1, t / (decay * .5))
        x = x * (1 - mix) + dark * mix
    return x * np.minimum(1, t / attack) * 10 ** (-3 * t / decay)


def swell(rng, seconds, low, high, middle, width, flutter=0.0, rate=40.0):
    """Noise that comes and goes: something passes."""
    t = time(seconds)
    x = filt(rng.standard_normal(len(t)), "band", [low, high]) * np.exp(-((t - middle) / width) ** 2)
    return x * (1 + flutter * np.sin(2 * np.pi * rate * t))


def grains(rng, seconds, count, when, make):
    """Many small events; when maps 0..1 to a time, sizes follow a power law."""
    parts = []
    for _ in range(count):
        size = min(8, rng.pareto(1.6) + .25)
        parts.append((when(rng.random()), make(size), size ** .8))
    return add(parts, seconds)


def push(x, drive):
    """Soft saturation: what loud air does, and small speakers need."""
    return np.tanh(x / np.abs(x).max() * drive) / np.tanh(drive)


def sweep(frequency, phase=0.0):
    """A sine along a curve of frequencies."""
    return np.sin(2 * np.pi * np.cumsum(frequency) / RATE + phase)


def wander(rng, n, hertz):
    """Slow chance, about -1 to 1."""
    steps = rng.standard_normal(int(n / RATE * hertz) + 4)
    return np.interp(np.arange(n) / RATE * hertz, np.arange(len(steps)), steps) * .6


def knock(rng, pitch=1.0, soft=.0005):
    """Wood on wood."""
    return modal(rng, .4, [(210 * pitch, .1, .6), (385 * pitch, .08, 1), (720 * pitch, .055, .8), (1330 * pitch, .035, .5)], soft, .03)


def stone(rng, size=1.0):
    f = 900 / (1 + size) ** 1.1 * rng.uniform(.8, 1.25)
    return modal(rng, .28, [(f, .09 + .03 * size, 1), (f * 1.61, .07, .7), (f * 2.7, .04, .5), (f * 4.2, .025, .3)], .0004 * (1 + size), .05) \
        + .7 * noise(rng, .28, f * .8, min(9000, f * 9), .05 + .012 * size, .0006)


def iron(rng, f, decay=.4, level=1.0):
    """A bar of metal."""
    return level * modal(rng, decay * 1.5, [(f, decay, .5), (f * 2.76, decay * .8, .9), (f * 5.4, decay * .55, .7), (f * 8.93, decay * .35, .4)], .00004, .012)


def splinter(rng):
    f = rng.uniform(170, 520)
    return modal(rng, .2, [(f, .08, 1), (f * 1.9, .05, .8), (f * 3.3, .03, .6)], .0005, .04) + noise(rng, .2, 700, 6000, .035, .0004)


def splash(rng, seconds=.9, size=1.0):
    """A body enters the water, drops fall back, bubbles rise."""
    t = time(seconds)
    slap = noise(rng, seconds, 250 / size, 5200, .16 * size, .004, -2)
    spray = filt(rng.standard_normal(len(t)), "band", [1500, 8000]) * np.exp(-((t - .16 * size) / (.13 * size)) ** 2)

    def bubble(s):
        b = time(.07)
        f = rng.uniform(350, 1300) / (1 + .3 * s)
        return sweep(f * (1 + 4 * b)) * np.exp(-b / .014)
    return unit(slap) + .35 * unit(spray) + .4 * unit(grains(rng, seconds, int(40 * size), lambda u: .05 + seconds * .7 * u ** 1.3, bubble))


def blast(rng, seconds, size=1.0, crack=1.0, debris=0):
    """An explosion: overpressure, roar, weight, what falls back. size 1 is a field gun's."""
    t = time(seconds)
    wave = (1 - t / (.007 * size)) * np.exp(-t / (.007 * size))
    weight = sweep((46 + 55 * np.exp(-t / .05)) / size ** .35) * 10 ** (-3 * t / (.45 * size))
    roar = unit(add([(0, noise(rng, min(seconds, 1.6), 130 / size, 5200 / size ** .5, .38 * size, .0006, -3), 1.2),
                     (0, noise(rng, seconds, 55, 620 / size ** .4, 1.3 * size, .004, -1), 1.5)], seconds))
    shot = recorded(127, 0, int(round(46 - 7 * np.log2(size))) + int(rng.integers(0, 3)))
    x = push(add([(0, wave, crack), (0, weight, .7), (0, roar, .8), (0, shot, .9 * crack)], seconds), 2.6)
    if debris:
        fall = grains(rng, seconds, debris, lambda u: .12 + seconds * .7 * u ** 1.2, lambda s: stone(rng, s * .6))
        x = x + .3 * unit(fall)
    return filt(x, "high", 40)


def hills(rng, x, seconds, count=6, share=.3):
    """A loud report comes back from far away, duller each time."""
    out = add([(0, x, 1)], seconds)
    for _ in range(count):
        d = rng.uniform(.15, 1.2)
        out = out + add([(d, filt(x, "low", 900 * np.exp(-d * 1.2)), share * np.exp(-d * 1.5))], seconds)
    return out


def half_power(x):
    """The frequency that has half of the sound below it."""
    power = np.cumsum(np.abs(np.fft.rfft(x)) ** 2)
    return np.searchsorted(power, power[-1] / 2) * RATE / len(x)


def lift(x):
    """Small speakers give nothing below 150 Hz: no sound may live down there alone."""
    for _ in range(5):
        if half_power(x) > 190:
            break
        x = dsp.shelf(x, 170, -4, high=False)
    return x


def finish(x, lufs, room, fade, seed):
    x = lift(x)
    ir = dsp.room(room[0], seed=seed, predelay=.006, size=.8)
    dry = np.pad(x, (0, int(room[0] * RATE * .8)))[:, None] * [[1.0, 1.0]]
    y = filt(dry + room[1] * dsp.convolve(dry, ir)[:len(dry)] * np.sqrt(2), "high", 30).mean(axis=1, keepdims=True)
    loud = np.abs(y[:, 0]) > np.abs(y).max() * .003
    y = y[:len(y) - int(np.argmax(loud[::-1]))]
    n = min(len(y), int(max(fade, .02) * RATE))
    y[-n:] *= np.cos(np.linspace(0, np.pi / 2, n))[:, None] ** 2
    # Short sounds: loudness of the loudest 0.4 s. A blow is all peak: rounded, it can be as loud as others; the limiter
    # keeps the rest of the attack's shape.
    for _ in range(3):
        y = y * 10 ** ((lufs - dsp.levels(y)[0].max()) / 20)
        if np.abs(y).max() > 1.3:
            y = np.tanh(y * .9)
    return dsp.limit(y, -1.5, look=.0008, release=.06)
