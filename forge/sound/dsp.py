"""Shared sound tools: files, filters, rooms, loudness, limiting, encoding.

Everything works on float arrays shaped (samples, channels) at RATE.
"""
import os
import shutil
import subprocess
import tempfile
import warnings

import numpy as np
from scipy import fft, signal
from scipy.io import wavfile
from scipy.ndimage import gaussian_filter1d, minimum_filter1d, uniform_filter1d

warnings.filterwarnings("ignore", category=wavfile.WavFileWarning)
RATE = 32000     # nothing here has much to say above 16 kHz, and everything is downloaded


BLOCK = 16       # samples that the limiter treats alike


def read_wav(path):
    rate, x = wavfile.read(path)
    if x.dtype.kind == "i":
        x = x / float(np.iinfo(x.dtype).max)
    x = np.asarray(x, dtype=np.float64)
    if x.ndim == 1:
        x = x[:, None]
    return x if rate == RATE else signal.resample_poly(x, RATE, rate, axis=0)


def write_wav(path, x):
    wavfile.write(path, RATE, np.clip(x, -1, 1).astype(np.float32))


def filt(x, kind, freq, order=2):
    sos = signal.butter(order, freq, kind, fs=RATE, output="sos")
    return signal.sosfilt(sos, x, axis=0)


def shelf(x, freq, gain_db, high=True):
    """First-order shelf made of a split band; gentle, as mastering wants."""
    low = filt(x, "low", freq, 1)
    rest = x - low
    g = 10 ** (gain_db / 20)
    return low + rest * g if high else low * g + rest


def room(seconds, seed=1, bright=5000.0, predelay=0.012, reflections=9, size=1.0):
    """A made-up stereo room: sparse early echoes, then noise whose treble dies first."""
    rng = np.random.default_rng(seed)
    n = int(RATE * seconds * 1.3)
    t = np.arange(n)[:, None] / RATE
    tail = np.zeros((n, 2))
    edges = [80, 250, 800, 2500, bright, min(bright * 2.5, 18000)]
    for i, (lo, hi) in enumerate(zip(edges[:-1], edges[1:])):
        band = filt(rng.standard_normal((n, 2)), "band", [lo, hi], 2)
        rt = seconds * (1.0, 1.05, 0.9, 0.65, 0.4)[i]
        tail += band * 10 ** (-3 * t / rt) * (1, 1, 0.9, 0.7, 0.45)[i]
    build = np.minimum(1, t / (0.025 * size)) ** 1.5
    ir = np.zeros((n + int(RATE * predelay), 2))
    ir[int(RATE * predelay):] = tail * build
    for k in range(reflections):
        at = int(RATE * size * (0.004 + 0.055 * rng.random()))
        ir[at, rng.integers(2)] += 2.5 * np.exp(-at / RATE / 0.04) * rng.choice([-1, 1])
    return ir / np.sqrt((ir ** 2).sum(axis=0)).mean()


def convolve(x, ir, loop=False):
    """Reverb; with loop=True the tail of the end falls on the beginning."""
    if not loop:
        return np.stack([signal.fftconvolve(x[:, c], ir[:, c]) for c in (0, 1)], axis=1)
    n = len(x)
    wrapped = np.zeros((n, 2))
    for start in range(0, len(ir), n):
        part = ir[start:start + n]
        wrapped[:len(part)] += part
    return np.fft.irfft(np.fft.rfft(x, axis=0) * np.fft.rfft(wrapped, axis=0), n, axis=0)


def levels(x):
    """Loudness of each 0.4 s, every 0.1 s, and its power (ITU-R BS.1770)."""
    if x.ndim == 1:
        x = x[:, None]
    # K-weighting, designed for RATE from the analogue prototype.
    f0, gain, q = 1681.974450955533, 3.999843853973347, 0.7071752369554196
    k = np.tan(np.pi * f0 / RATE)
    vh = 10 ** (gain / 20)
    vb = vh ** 0.4996667741545416
    a0 = 1 + k / q + k * k
    b1 = [(vh + vb * k / q + k * k) / a0, 2 * (k * k - vh) / a0, (vh - vb * k / q + k * k) / a0]
    a1 = [1, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0]
    f0, q = 38.13547087602444, 0.5003270373238773
    k = np.tan(np.pi * f0 / RATE)
    a0 = 1 + k / q + k * k
    a2 = [1, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0]
    y = signal.lfilter([1, -2, 1], a2, signal.lfilter(b1, a1, x, axis=0), axis=0)
    block, hop = int(0.4 * RATE), int(0.1 * RATE)
    if len(y) < block:
        y = np.pad(y, ((0, block - len(y)), (0, 0)))
    power = np.cumsum(np.vstack([np.zeros(y.shape[1]), y ** 2]), axis=0)
    starts = np.arange(0, len(y) - block + 1, hop)
    z = ((power[starts + block] - power[starts]) / block).sum(axis=1)
    return -0.691 + 10 * np.log10(z + 1e-12), z


def loudness(x):
    """Integrated loudness in LUFS, quiet passages left out."""
    level, z = levels(x)
    loud = z[level > -70]
    if not len(loud):
        return -70.0
    gate = -0.691 + 10 * np.log10(loud.mean()) - 10
    loud = z[(level > -70) & (level > gate)]
    return float(-0.691 + 10 * np.log10(loud.mean()))


def limit(x, ceiling_db=-1.2, look=0.004, release=0.12, loop=False):
    """Look-ahead limiter; with loop=True its state runs round the seam."""
    ceiling = 10 ** (ceiling_db / 20)
    pad = RATE if loop else 0
    if loop:
        x = np.vstack([x[-pad:], x, x[:pad]])
    over = signal.resample_poly(x, 2, 1, axis=0)
    peak = np.abs(over).max(axis=1)
    peak = np.maximum(peak[0::2], peak[1::2])[:len(x)]
    need = np.minimum(1, ceiling / np.maximum(peak, 1e-9))
    width = int(look * RATE)
    need = minimum_filter1d(need, 2 * width + 1)
    step = np.exp(-BLOCK / (release * RATE))
    blocks = np.minimum.reduceat(need, np.arange(0, len(need), BLOCK))
    if blocks.min() < 1:
        g = 1.0
        for i, target in enumerate(blocks.tolist()):
            blocks[i] = g = min(target, 1 - (1 - g) * step)
    gain = np.repeat(blocks, BLOCK)[:len(x)]
    gain = uniform_filter1d(gain, width)
    y = x * gain[:, None]
    return y[pad:len(y) - pad] if loop else y


def balance(x, loop=False, strength=.65, most=6.0):
    """Lean the long-term spectrum towards that of recorded ensembles: level to
    300 Hz, then about 1.5 dB down an octave, 6 above 5 kHz. Circular, so loops stay whole."""
    n = len(x) if loop else fft.next_fast_len(len(x), real=True)
    spectrum = fft.rfft(x, n, axis=0)
    f = np.fft.rfftfreq(n, 1 / RATE)
    power = (np.abs(spectrum) ** 2).sum(axis=1)
    centres = 62.5 * 2.0 ** np.arange(0, 8.01, .5)
    have = np.array([10 * np.log10(power[(f > c / 2 ** .25) & (f < c * 2 ** .25)].sum() + 1e-12) for c in centres])
    want = -1.5 * np.maximum(0, np.log2(centres / 300)) - 4.5 * np.maximum(0, np.log2(centres / 5000)) \
        - 3.0 * np.maximum(0, np.log2(125 / centres))
    gap = want - have
    gap = strength * (gap - np.median(gap[2:10]))
    gap = np.clip(np.convolve(np.pad(gap, 1, "edge"), [.25, .5, .25], "valid"), -most, most)
    curve = np.interp(np.log2(np.maximum(f, 20)), np.log2(centres), gap)
    curve -= 60 * np.maximum(0, np.log2(32 / np.maximum(f, 1)))
    return fft.irfft(spectrum * 10 ** (curve / 20)[:, None], n, axis=0)[:len(x)]


def ride(x, share=.3, seconds=4.0, loop=False):
    """A hand on the fader: quiet passages come up by a share of their distance."""
    hop = RATE // 100
    power = np.add.reduceat((x ** 2).sum(axis=1), np.arange(0, len(x), hop))
    level = 10 * np.log10(gaussian_filter1d(power, seconds * RATE / hop / 2, mode="wrap" if loop else "nearest") + 1e-9)
    gain = np.clip(share * (np.percentile(level, 80) - level), -3, 8)
    at = np.arange(len(gain)) * hop
    return x * (10 ** (np.interp(np.arange(len(x)), at, gain, period=len(x) if loop else None) / 20))[:, None]


def master(x, lufs=-16.0, ceiling_db=-1.2, loop=False):
    """Bring to a loudness by plain gain, catch the few peaks, correct once more."""
    for _ in range(3):
        x = x * 10 ** ((lufs - loudness(x)) / 20)
        x = limit(x, ceiling_db, loop=loop)
    return x


def encode(x, path, quality=1, kbps=56):
    """Write .ogg (Vorbis), .mp3 or .wav by the file's ending, as small as it stays good: people download all of it.
    lame notes how much silence it put before and behind, so that a decoder can take it off and a loop closes."""
    os.makedirs(os.path.dirname(os.path.abspath(path)), exist_ok=True)
    pcm = np.int16(np.clip(x, -1, 1) * 32767)
    if path.endswith(".wav"):
        return wavfile.write(path, RATE // 2, np.int16(np.clip(signal.resample_poly(x.mean(axis=1), 1, 2), -1, 1) * 32767))
    with tempfile.TemporaryDirectory() as folder:
        wav, out = os.path.join(folder, "x.wav"), os.path.join(folder, "x" + path[-4:])
        wavfile.write(wav, RATE, pcm)
        if path.endswith(".mp3"):
            subprocess.run(["lame", "--silent", "-q", "3", "--abr", str(kbps), "-m", "j", "--noreplaygain", wav, out], check=True)
        else:
            subprocess.run(["oggenc", "-Q", "-q", str(quality), "-s", "1", "--discard-comments", "-o", out, wav], check=True)
        shutil.move(out, path)
