"""Voices: three speakers of the free speech synthesisers, bent into a narrator and seven characters.

A line is spoken plainly, then moved in pitch, formants and pace, brightened like a raised voice where somebody shouts,
and put into a little air. Everything else about it is in lines.py.
"""
import os
import subprocess
import tempfile

import numpy as np

import dsp
from dsp import RATE, filt

# who: (speaker, formants, pitch Hz, liveliness, tempo, treatment)
WHO = {"narrator": ("rms", .97, 96, 1.7, .97, "studio"),
       "citizen": ("rms", 1.06, 126, 1.7, 1.1, "field"),
       "citizen_woman": ("slt", 1.0, 198, 1.7, 1.05, "field"),
       "warrior": ("rms", .93, 84, 1.6, 1.02, "field"),
       "soldier": ("awb", 1.01, 136, 1.7, 1.08, "field"),
       "trooper": ("rms", 1.0, 112, 1.3, 1.12, "radio"),
       "captain": ("awb", .96, 104, 1.6, 1.06, "field"),
       "rider": ("slt", .95, 178, 1.7, 1.1, "field")}

# How an answer differs from plain speech: (pitch, liveliness, tempo, dB of raised voice above 1 kHz)
MANNER = {"select": (1.05, 1.1, 1.02, None), "move": (1.0, 1.0, 1.06, None), "attack": (1.3, 1.05, 1.06, -9),
          "ready": (1.05, 1.1, 1.0, None), "work": (1.0, 1.0, 1.04, None), "tell": (1, 1, 1, None)}

CHANGE = """form Args
  sentence source
  sentence target
  real formant
  real pitch
  real range
  real length
endform
random_initializeWithSeedUnsafelyButPredictably (7)
s = Read from file: source$
r = Change gender: 65, 400, formant, pitch, range, length
Save as WAV file: target$
"""


def change(source, target, *numbers):
    with tempfile.NamedTemporaryFile("w", suffix=".praat") as script:
        script.write(CHANGE)
        script.flush()
        subprocess.run(["praat", "--run", script.name, source, target, *map(str, numbers)], check=True, stdout=subprocess.DEVNULL)


def speak(speaker, text, path):
    """The woman's model in festival has twice flite's bandwidth."""
    if speaker == "slt":
        subprocess.run(["text2wave", "-eval", "(voice_cmu_us_slt_arctic_hts)", "-o", path], input=text.encode(), check=True,
                       stderr=subprocess.DEVNULL)
    else:
        subprocess.run(["flite", "-voice", speaker, "-t", text, "-o", path], check=True)


def air(x, rng):
    """The models stop at 8 kHz; breath above it, following the hiss below, opens the sound."""
    guide = np.maximum(0, filt(np.abs(filt(x, "band", [4500, 7500])), "low", 60, 1))
    return x + .8 * filt(rng.standard_normal(len(x)), "band", [7300, 13000]) * guide


def effort(x, goal):
    """Raise the band above 1 kHz until it stands at goal dB against the band below: about -18 in calm speech, near 0 in a shout."""
    for _ in range(4):
        low, high = filt(x, "low", 1000), filt(x, "band", [1000, 5000])
        have = 10 * np.log10((high ** 2).mean() / (low ** 2).mean())
        x = dsp.shelf(x, 1100, float(np.clip(goal - have, -4, 8)))
    return x


def treat(x, how, rng):
    if how == "radio":
        x = filt(filt(x, "high", 280, 2), "low", 4200, 3)
        x = np.tanh(x / np.abs(x).max() * 1.6) * .5
        click = noise_burst(rng)
        x = np.concatenate([click, x, click * .7])
        return (x + .004 * filt(rng.standard_normal(len(x)), "band", [600, 3200]))[:, None]
    x = air(filt(x, "high", 75), rng)
    level = np.sqrt(filt(x ** 2, "low", 4, 1).clip(1e-8))       # ride the words a little; more blurs them
    x = dsp.shelf(x * (np.maximum(level, level.max() * .06) / level.max()) ** -.15, 2500, 2.5)
    seconds, share = {"studio": (.25, .02), "field": (.3, .03)}[how]
    dry = np.pad(x, (0, int(seconds * RATE)))[:, None] * [[1.0, 1.0]]
    return (dry + share * 1.4 * dsp.convolve(dry, dsp.room(seconds, seed=4, bright=4500))[:len(dry)]).mean(axis=1, keepdims=True)


def noise_burst(rng):
    """The key of a radio."""
    t = np.arange(int(.045 * RATE)) / RATE
    return .12 * filt(rng.standard_normal(len(t)), "band", [900, 3400]) * np.exp(-t / .012)


def close(x):
    """Drop the synthesiser's silence: a unit must answer the click at once."""
    level = np.convolve(np.abs(x), np.ones(RATE // 200), "same")
    loud = np.nonzero(level > level.max() * .02)[0]
    return x[max(0, loud[0] - RATE // 80):loud[-1] + RATE // 12]


def line(who, manner, text, seed=0, lufs=-18):
    speaker, formant, pitch, lively, tempo, how = WHO[who]
    higher, livelier, faster, raised = MANNER[manner]
    with tempfile.TemporaryDirectory() as folder:
        a, b = os.path.join(folder, "a.wav"), os.path.join(folder, "b.wav")
        speak(speaker, text, a)
        change(a, b, formant * (1.03 if raised else 1), pitch * higher, lively * livelier, 1 / (tempo * faster))
        x = close(dsp.read_wav(b)[:, 0])
    if raised:
        x = effort(x, raised)
        x = np.tanh(x / np.abs(x).max() * 1.5)
    y = treat(x, how, np.random.default_rng(seed))
    loud = np.nonzero(np.abs(y[:, 0]) > np.abs(y).max() * .004)[0]
    y = y[:loud[-1] + 400]
    y[:200] *= np.linspace(0, 1, 200)[:, None]
    y[-400:] *= np.linspace(1, 0, 400)[:, None]
    return dsp.master(y, lufs, -1.5)
