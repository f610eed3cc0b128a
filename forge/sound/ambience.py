"""Beds that loop: noise shaped in the frequency domain repeats by nature, gusts are whole cycles, and whatever hangs over
the end is laid on the beginning."""
import numpy as np

import dsp
from dsp import RATE
from synth import recorded, sweep, unit

SECONDS = 24


def catalogue():
    return {f"audio/ambience/amb-{bed}.ogg": ("ambience", "bed", (bed,)) for bed in ("land", "forest", "shore")}


def hiss(rng, n, low, high):
    f = np.fft.rfftfreq(n, 1 / RATE)
    shape = (f > 0) / (1 + (low / np.maximum(f, 1)) ** 4) / (1 + (f / high) ** 4) / np.sqrt(np.maximum(f, 20))
    x = np.fft.irfft(np.fft.rfft(rng.standard_normal(n)) * shape, n)
    return x / x.std()


def lay(out, x, at, gain):
    where = (at + np.arange(len(x))) % len(out)
    out[where] += x * gain


def bed(kind, seed):
    rng, n = np.random.default_rng(seed), SECONDS * RATE
    t = np.arange(n) / n * 2 * np.pi
    out = np.zeros(n)
    if kind == "shore":
        for waves, phase, level in ((4, 0, 1), (5, 2, .7)):     # each breaks with a rush and runs back with a hiss
            swell = np.maximum(0, np.sin(waves * t + phase)) ** 2.2
            back = np.maximum(0, np.sin(waves * t + phase - 1.1)) ** 2
            out += level * (hiss(rng, n, 90, 900) * swell + .4 * hiss(rng, n, 900, 5000) * (.6 * swell + back))
        out += .3 * hiss(rng, n, 60, 300)
        calls = [(123, int(rng.integers(48, 54)), .35) for _ in range(3)]
    else:
        gusts = 5 if kind == "land" else 7
        leaves = .12 if kind == "land" else .45
        for low, high, level, cycles in ((60, 350, 1, gusts), (300, 1400, .5, gusts + 3), (1800, 7000, leaves, gusts + 6)):
            out += level * hiss(rng, n, low, high) * (1 + .35 * np.sin(cycles * t) + .3 * np.sin((cycles // 2 + 1) * t + 2))
        calls = [(123, int(rng.integers(56, 72)), rng.uniform(.2, .8)) for _ in range(7 if kind == "land" else 20)]
    for program, pitch, near in calls:
        call = recorded(program, 0, pitch, 1.2)
        lay(out, call * np.minimum(1, np.arange(len(call))[::-1] / 4000), int(rng.integers(n)), near * 2.2)
    if kind == "land":                                          # a cricket here and there
        for _ in range(6):
            c = np.arange(int(.7 * RATE)) / RATE
            chirp = sweep(np.full(len(c), rng.uniform(3900, 4600))) * np.maximum(0, np.sin(2 * np.pi * 17 * c)) ** 2 * np.hanning(len(c))
            lay(out, unit(chirp), int(rng.integers(n)), .16)
    both = out[:, None] * [[1.0, 1.0]]
    y = (dsp.convolve(both, dsp.room(1.2, seed=2), loop=True) * .2 + both).mean(axis=1, keepdims=True)
    return dsp.master(y, -24, loop=True)
