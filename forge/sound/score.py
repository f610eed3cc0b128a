"""A small composer's workbench: modes, chords, melodies grown from motifs,
humanised playing, MIDI stems, and a mix of the stems in a made-up room."""
import functools
import itertools
import os
import struct
import subprocess
import tempfile

import numpy as np

import dsp

TICKS = 2000            # per second: half a millisecond each
LOOP_GRID = 0.64        # seconds; the synthesiser places notes alike after this period
LEAD = 0.64             # seconds of silence before a part, for players who begin early

MODES = {"ionian": (0, 2, 4, 5, 7, 9, 11), "dorian": (0, 2, 3, 5, 7, 9, 10),
         "phrygian": (0, 1, 3, 5, 7, 8, 10), "lydian": (0, 2, 4, 6, 7, 9, 11),
         "mixolydian": (0, 2, 4, 5, 7, 9, 10), "aeolian": (0, 2, 3, 5, 7, 8, 10),
         "harmonic": (0, 2, 3, 5, 7, 8, 11), "hijaz": (0, 1, 4, 5, 7, 8, 10)}


@functools.lru_cache(None)
def soundfont():
    """SOUNDFONT, or the file of Debian's package (its .sf2 loads four times faster than the .sf3)."""
    if "SOUNDFONT" in os.environ:
        return os.environ["SOUNDFONT"]
    files = subprocess.run(["dpkg", "-L", "musescore-general-soundfont-lossless"],
                           capture_output=True, text=True, check=True).stdout.split()
    return next(f for f in files if f.endswith(".sf2"))


class Key:
    def __init__(self, tonic, mode):
        self.tonic, self.steps = tonic, MODES[mode]

    def pitch(self, degree):
        octave, step = divmod(degree, 7)
        return self.tonic + 12 * octave + self.steps[step]

    def chord(self, degree, size=3):
        """Pitch classes of the chord on a degree (0 = tonic), root first."""
        return [self.pitch(degree + 2 * i) % 12 for i in range(size)]


class Part:
    """One instrument: its sound, its place in the room, what it plays."""

    def __init__(self, name, program, bank=0, drum=False, pan=0.0, level=0.0, wet=0.25,
                 lag=0.0, loose=0.008, low=0):
        self.name, self.program, self.bank, self.drum = name, program, bank, drum
        self.pan, self.level, self.wet = pan, level, wet
        self.lag, self.loose, self.low = lag, loose, low
        self.notes, self.controls = [], []

    def note(self, beat, length, pitch, velocity):
        self.notes.append((beat, length, int(pitch), velocity))

    def swell(self, beat, length, start, top, end, number=None):
        """A breath: loudness rises to two thirds of the way and falls again."""
        number = number or (2 if self.bank >= 17 else 11)
        for i in range(13):
            x = i / 12
            v = start + (top - start) * np.sin(x / .65 * np.pi / 2) if x < .65 else \
                end + (top - end) * np.cos((x - .65) / .35 * np.pi / 2)
            self.controls.append((beat + length * x * .995, number, v))


def voice_lead(key, chords, low, high, voices=3, size=3, free_parallels=False):
    """Pick the voicing of each chord that moves the hands least."""
    out, last = [], None
    for degree in chords:
        classes = key.chord(degree, size)
        options = []
        pool = [p for p in range(low, high + 1) if p % 12 in classes]
        for v in itertools.combinations(pool, voices):
            if v[-1] - v[0] > 16 or min(b - a for a, b in zip(v, v[1:])) < 3:
                continue
            cost = 4 * (classes[0] not in [p % 12 for p in v]) + 3 * (classes[1] not in [p % 12 for p in v])
            if last:
                cost += sum(abs(a - b) for a, b in zip(v, last))
                if not free_parallels:
                    for i, j in itertools.combinations(range(voices), 2):
                        same = (v[j] - v[i]) % 12 == (last[j] - last[i]) % 12 in (0, 7)
                        cost += 6 * (same and v[i] != last[i])
            else:
                cost += abs(np.mean(v) - (low + high) / 2)
            options.append((cost, v))
        last = min(options)[1]
        out.append(last)
    return out


def melody(key, plan, chord_at, low, high, start=None, end=None, bar=4.0, arch=5.0):
    """Fit a chain of motifs to the harmony.

    plan is a list of (length, step) with steps in scale degrees from the note
    before, or (length, None) for a rest. Each note keeps its motif's step where the
    chord allows it; a shortest-path search decides where to give way. The whole line
    rises by about arch semitones to a summit near two thirds of its way.
    """
    span = range(-14, 22)
    pool = [d for d in span if low <= key.pitch(d) <= high]
    notes, beat = [], 0.0
    for length, step in plan:
        if step is not None:
            notes.append((beat, length, step))
        beat += length
    best = [{d: (0.0, None) for d in pool}]
    middle, total = (low + high) / 2, beat
    for i, (beat, length, step) in enumerate(notes):
        classes = chord_at(beat)
        phase = beat % bar
        strong = 2.2 if phase < .01 or length >= 1.5 else 1.6 if abs(phase - bar / 2) < .01 or length >= 1 else .35
        row = {}
        for d in pool:
            p = key.pitch(d)
            cost = 0 if p % 12 in classes else 2.0 * strong
            if length >= 1 and any((p - c) % 12 in (1, 11) for c in classes):
                cost += 3                                       # it would rub against the chord for long
            goal = middle + arch * (np.sin(np.pi * min(1, (beat / total) ** 1.4)) - .5)
            cost += (abs(p - goal) / (high - low) * 2.6) ** 4
            if i == 0 and start is not None:
                cost += 3 * abs(d - start)
            if i == len(notes) - 1 and end is not None:
                cost += 0 if (d - end) % 7 == 0 else 8
            if i == 0:
                row[d] = (cost, None)
                continue
            row[d] = min((best[-1][q][0] + cost + 1.1 * abs((d - q) - step)
                          + 1.6 * (d == q and step != 0) + .25 * max(0, abs(d - q) - 4), q) for q in pool)
        best.append(row)
    d = min(best[-1], key=lambda k: best[-1][k][0])
    path = []
    for row in reversed(best[1:]):
        path.append(d)
        d = row[d][1]
    return [(b, n, key.pitch(deg), deg) for (b, n, _), deg in zip(notes, reversed(path))]


def played(part, clock, seed):
    """The part's notes in seconds, as a person plays them."""
    rng = np.random.default_rng(seed)
    drift, notes = 0.0, []
    for beat, length, pitch, velocity in sorted(part.notes):
        drift = .7 * drift + rng.normal(0, part.loose * .7)     # players wander, not jump
        on = clock(beat) + part.lag + np.clip(drift, -.03, .03)
        off = max(on + .03, clock(beat + length) + part.lag + np.clip(drift, -.03, .03) * .5)
        notes.append((on, off, pitch, int(np.clip(velocity + rng.normal(0, 3), 8, 127))))
    return notes


def midi(parts, clock, slot, passes=1, period=0.0, seed=0):
    """Bytes of a one-track file in which the parts play one after the other, each in a slot of its own: so the synthesiser
    has to read its sounds only once. Time is already in seconds, so the tempo is fixed."""
    events = []
    for number, part in enumerate(parts):
        channel, start = 9 if part.drum else 0, number * slot + LEAD

        def at(seconds, order, *data):
            events.append((int(round(max(number * slot, start + seconds) * TICKS)), order, bytes(data)))

        for control, value in ((120, 0), (121, 0), (0, part.bank), (7, 100), (2, 90), (11, 110)):
            at(-LEAD, 0, 0xB0 | channel, control, value)
        at(-LEAD, 1, 0xC0 | channel, part.program)
        notes = played(part, clock, seed * 100 + number)
        for k in range(passes):
            for on, off, pitch, velocity in notes:
                at(on + k * period, 4, 0x90 | channel, pitch, velocity)
                at(off + k * period, 3, 0x80 | channel, pitch, 0)
            for beat, control, value in part.controls:
                at(clock(beat) + k * period, 2, 0xB0 | channel, control, int(np.clip(value, 0, 127)))
    events.sort(key=lambda e: (e[0], e[1]))

    def var(n):
        out = [n & 127]
        while n := n >> 7:
            out.append(n & 127 | 128)
        return bytes(reversed(out))

    body, now = b"\0\xff\x51\x03" + struct.pack(">I", 480000)[1:], 0
    for tick, _, data in events:
        body += var(tick - now) + data
        now = tick
    body += var(max(0, int(len(parts) * slot * TICKS) - now)) + b"\xff\x2f\0"
    return b"MThd" + struct.pack(">IHHH", 6, 0, 1, 960) + b"MTrk" + struct.pack(">I", len(body)) + body


def play(parts, clock, seconds, passes=1, period=0.0, seed=0):
    """Each part alone, as long as asked for."""
    slot = np.ceil((seconds + LEAD) / LOOP_GRID) * LOOP_GRID
    with tempfile.TemporaryDirectory() as folder:
        mid, wav = os.path.join(folder, "x.mid"), os.path.join(folder, "x.wav")
        with open(mid, "wb") as f:
            f.write(midi(parts, clock, slot, passes, period, seed))
        subprocess.run(["fluidsynth", "-ni", "-q", "-R", "0", "-C", "0", "-g", "0.6", "-r", str(dsp.RATE),
                        "-o", "synth.dynamic-sample-loading=1", "-o", "synth.polyphony=256",
                        "-O", "float", "-T", "wav", "-F", wav, soundfont(), mid],
                       check=True, stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
        x = dsp.read_wav(wav)
    x = np.pad(x, ((0, max(0, int(len(parts) * slot * dsp.RATE) - len(x))), (0, 0)))
    starts = [int(round((number * slot + LEAD) * dsp.RATE)) for number in range(len(parts))]
    return [x[start:start + int(seconds * dsp.RATE)] for start in starts]


def clashes(parts, least=.4):
    """Semitones (and their octaves) that two parts hold against each other: a proofreader."""
    found = []
    notes = [(b, b + n, p, part.name) for part in parts if not part.drum and part.program not in (116, 117)
             for b, n, p, _ in part.notes]
    notes.sort()
    for i, (a, b, p, who) in enumerate(notes):
        for c, d, q, other in notes[i + 1:]:
            if c >= b:
                break
            if who != other and (p - q) % 12 in (1, 11) and min(b, d) - c >= least:
                found.append((round(c, 2), who, other, p, q))
    return found


def render(parts, clock, beats, ir, loop=False, seed=0, tail=2.5, lufs=-16.0, fade=2.2):
    """Play every part alone, place it in the room, add up, master.

    A loop is played twice and the second pass kept: it starts with the sound the
    first pass left hanging, so the end runs into the beginning without a seam.
    """
    period = clock(beats)
    size = int(round(period * dsp.RATE)) if loop else int((period + tail) * dsp.RATE)
    takes = play(parts, clock, (2 * size if loop else size) / dsp.RATE + .01, 2 if loop else 1, period, seed)
    dry, send = np.zeros((size, 2)), np.zeros((size, 2))
    for part, x in zip(parts, takes):
        if part.low:
            x = dsp.filt(x, "high", part.low, 1)
        x = x[size:2 * size] if loop else x[:size]
        angle = (part.pan + 1) * np.pi / 4
        middle, side = x.mean(axis=1, keepdims=True), (x - x.mean(axis=1, keepdims=True)) * .6
        x = middle * [[np.cos(angle) * 1.414, np.sin(angle) * 1.414]] + side
        x *= 10 ** ((part.level - 20 - dsp.loudness(x)) / 20)   # mixed by measured loudness
        dry += x
        send += x * part.wet
    wet = dsp.convolve(send, ir, loop)[:size]
    mix = dsp.ride(dsp.balance(dry + wet, loop), loop=loop)
    if not loop:
        n = int(fade * dsp.RATE)
        mix[-n:] *= np.cos(np.linspace(0, np.pi / 2, n))[:, None] ** 2
    return dsp.master(mix, lufs, loop=loop)


def loop_clock(bpm, beats):
    """A steady clock whose period is a whole number of grid steps; tempo moves by under 1 %."""
    period = round(beats * 60 / bpm / LOOP_GRID) * LOOP_GRID
    return lambda beat: beat * period / beats


def free_clock(bpm, beats, bar, ritard=6, breath=.012):
    """Tempo that breathes over four-bar phrases and slows at the close."""
    grid = np.arange(0, beats + 64, .25)
    pace = np.ones(len(grid)) + breath * np.cos(grid / (4 * bar) * 2 * np.pi)
    last = grid > beats - ritard
    pace[last] += .45 * np.minimum(1, (grid[last] - beats + ritard) / max(ritard, .1)) ** 1.5
    times = np.concatenate([[0], np.cumsum(pace * .25 * 60 / bpm)])[:-1]
    return lambda beat: float(np.interp(beat, grid, times))
