#!/usr/bin/python3
"""Ears for those who have none: numbers and a picture of one or more sound files.

  measure.py FILE... [--png OUT.png] [--loop]
"""
import subprocess
import sys
import tempfile

import numpy as np
from scipy import signal

import dsp


def load(path):
    if path.endswith(".wav"):
        return dsp.read_wav(path)
    with tempfile.NamedTemporaryFile(suffix=".wav") as tmp:
        subprocess.run(["ffmpeg", "-v", "error", "-y", "-i", path, "-c:a", "pcm_f32le", tmp.name], check=True)
        return dsp.read_wav(tmp.name)


def seam(x):
    """How a loop's joint compares with the rest: a click would stand above 99 % of the piece."""
    m = x.mean(axis=1)
    m = np.concatenate([m[len(m) // 2:], m[:len(m) // 2]])          # the joint is now inside
    joint = len(m) - len(m) // 2
    sharp = np.abs(np.diff(m, 3))                                   # clicks live in high differences
    frames = np.lib.stride_tricks.sliding_window_view(sharp, 32)[::32].max(axis=1)
    here = sharp[joint - 20:joint + 20].max()
    level = np.sqrt(np.convolve(m ** 2, np.ones(4096) / 4096, "same"))
    return {"click_percentile": round(float((frames < here).mean() * 100), 1),
            "step_dB": round(20 * np.log10((level[joint + 2048] + 1e-6) / (level[joint - 2048] + 1e-6)), 1)}


def facts(x):
    m = x.mean(axis=1)
    f, _, s = signal.stft(m, dsp.RATE, nperseg=4096)
    p = (np.abs(s) ** 2).sum(axis=1) + 1e-20
    env = np.abs(signal.hilbert(m)) if len(m) < 20 * dsp.RATE else np.abs(m)
    env = np.convolve(env, np.ones(220) / 220, "same")
    top = int(env.argmax())
    start = int(np.argmax(env > env.max() * .1))
    low = np.nonzero(env[top:] < env.max() * .1)[0]
    cum = np.cumsum(p) / p.sum()
    return {"s": round(len(x) / dsp.RATE, 2), "LUFS": round(dsp.loudness(x), 1),
            "peak_dB": round(20 * np.log10(np.abs(x).max() + 1e-9), 1),
            "crest_dB": round(20 * np.log10(np.abs(m).max() / np.sqrt((m ** 2).mean())), 1),
            "centroid_Hz": int((f * p).sum() / p.sum()), "half_power_Hz": int(f[np.searchsorted(cum, .5)]),
            "p95_Hz": int(f[np.searchsorted(cum, .95)]),
            "attack_ms": round((top - start) / dsp.RATE * 1000, 1),
            "decay20dB_ms": int(low[0] / dsp.RATE * 1000) if len(low) else None}


def picture(sounds, out, top=12000):
    import matplotlib
    matplotlib.use("Agg")
    import matplotlib.pyplot as plt
    rows = len(sounds)
    fig, axes = plt.subplots(rows, 2, figsize=(15, 2.6 * rows), squeeze=False,
                             gridspec_kw={"width_ratios": [3, 2]})
    for (name, x), (a, b) in zip(sounds, axes):
        m = x.mean(axis=1)
        size = 4096 if len(m) > 10 * dsp.RATE else 1024
        f, t, s = signal.stft(m, dsp.RATE, nperseg=size, noverlap=size * 3 // 4)
        step = max(1, len(t) // 1500)
        db = 20 * np.log10(np.abs(s[:, ::step]) + 1e-7)
        a.pcolormesh(t[::step], f, db, vmin=db.max() - 75, vmax=db.max(), cmap="magma", shading="auto")
        a.set_yscale("symlog", linthresh=500)
        a.set_ylim(40, top)
        a.set_title(name, fontsize=9)
        b.plot(np.arange(len(m))[::max(1, len(m) // 4000)] / dsp.RATE, m[::max(1, len(m) // 4000)], lw=.4)
    fig.tight_layout()
    fig.savefig(out, dpi=70)


if __name__ == "__main__":
    args = sys.argv[1:]
    png = args.pop(args.index("--png") + 1) if "--png" in args else None
    names = [a for a in args if not a.startswith("--")]
    loaded = [(n, load(n)) for n in names]
    for n, x in loaded:
        print(n.split("/")[-1], facts(x), seam(x) if "--loop" in args else "")
    if png:
        picture(loaded, png)
