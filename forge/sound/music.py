"""All music. Each piece grows out of one motif of four notes, a step up, a leap and a step back, which every age dresses anew.

A piece is data (players.py) on top of the composer's workbench (score.py). The game lowers or raises each piece by a gain of
its own; here it is recorded so much softer or louder that all sound alike in the end.
"""
import os
import re

import numpy as np

import dsp
from players import AGES, BEATS, part, register
from score import Key, Part, free_clock, loop_clock, melody, render, voice_lead

R = None            # a rest in a motif
HEARD = -32.0       # LUFS of every piece once the game has applied its gain
TABLE = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", "audio", "music_table.cpp")

# Bars of a melody by their beats: the motif, what may follow it, and how a line stops in the middle and at the end.
BARS = {4: {"motif": [(1.5, 0), (.5, 1), (1, 2), (1, -1)],
            "follow": [[(1, 1), (.5, -1), (.5, -1), (2, 1)], [(1, -1), (1, 1), (1.5, 1), (.5, -1)], [(2, 1), (1, -1), (1, -1)],
                       [(.5, 1), (.5, 1), (1, -1), (2, -1)]],
            "open": [[(1, 1), (1, -1), (1.5, 1), (.5, R)], [(.5, -1), (.5, 1), (2.4, 1), (.6, R)]],
            "close": [[(1, -1), (1, -1), (1.5, -1), (.5, R)], [(.5, 1), (.5, -1), (2.4, -1), (.6, R)]]},
        3: {"motif": [(1, 0), (.5, 1), (1, 2), (.5, -1)],
            "follow": [[(.5, 1), (.5, -1), (2, -1)], [(1.5, 1), (.5, -1), (1, -1)], [(1, -1), (1, 1), (1, 1)], [(2, 1), (1, -1)]],
            "open": [[(.5, -1), (.5, 1), (1.5, 1), (.5, R)], [(2.4, 1), (.6, R)]],
            "close": [[(.5, -1), (.5, -1), (1.5, -1), (.5, R)], [(2.4, -1), (.6, R)]]}}


def gains():
    with open(TABLE, encoding="utf-8") as f:
        return {base: float(gain) for base, gain in re.findall(r'\{"([a-z0-9-]+)",\s*(-?[0-9.]+)\}', f.read())}


def catalogue():
    files = {}
    for base in gains():
        kind, _, rest = base.partition("-")
        age, _, number = rest.partition("-")
        call = {"age": ("calm", (age, int(number or 1) - 1)), "battle": ("battle", (age,)), "fanfare": ("fanfare", (age,))}.get(kind, (base, ()))
        files[f"audio/music/{base}.mp3"] = ("music", "piece", (base, *call))
    return files


def piece(base, function, arguments, seed):
    parts, clock, beats, options = globals()[function](np.random.default_rng(seed), *arguments)
    return render(parts, clock, beats, seed=seed, lufs=HEARD - gains()[base], **options)


# --- playing

def pick(rng, options):
    return options[int(rng.integers(len(options)))]


def sentence(rng, bar, end, motif=True):
    """Four bars: a thought, an answer, the thought again, and a close."""
    bars = BARS[bar]
    thought = bars["motif"] if motif else pick(rng, bars["follow"])
    return thought + pick(rng, bars["follow"]) + thought + pick(rng, bars[end])


def tune(who, notes, at, level, rng, key, legato=.96, grace=0.0):
    """Hand a melody to a player: accents, phrase arc, grace notes from above."""
    end = notes[-1][0] + notes[-1][1]
    for i, (beat, length, pitch, degree) in enumerate(notes):
        arc = np.sin(np.pi * min(1, (beat + .5) / end)) * 12
        velocity = level + arc + (5 if beat % 1 == 0 else 0) + (4 if length >= 1 else 0)
        if grace and length >= 1 and i and rng.random() < grace:
            who.note(at + beat - .13, .14, key.pitch(degree + 1), velocity - 14)
        who.note(at + beat, length * legato, pitch, velocity)


def line(who, name, plan, key, chords, first, bar, level, rng, end=0, start=None, up=0, **manner):
    """Fits a plan to the chords from bar `first` on, and lets one breath carry each two bars."""
    low, high = register(name)

    def chord_at(beat):
        return key.chord(chords[min(len(chords) - 1, int(first + beat / bar + 1e-6))])
    notes = melody(key, plan, chord_at, low + up, high, start=start, end=end, bar=bar)
    tune(who, notes, first * bar, level, rng, key, **manner)
    length = int(round(sum(n for n, _ in plan) / bar))
    for at in range(first, first + length, 2):
        who.swell(at * bar, min(2, first + length - at) * bar, level - 14, level + 22, level - 18)


def ground(who, name, key, chords, bar, levels, fifth=True):
    """Long roots and fifths under everything, one breath for each chord."""
    low = register(name)[0]
    i = 0
    while i < len(chords):
        span = 1
        while i + span < len(chords) and chords[i + span] == chords[i] and span < 4:
            span += 1
        classes = key.chord(chords[i])
        root = next(p for p in range(low, low + 12) if p % 12 == classes[0])
        who.note(i * bar, span * bar * 1.01, root, 70)
        if fifth:
            who.note(i * bar, span * bar * 1.01, root + (classes[2] - classes[0]) % 12, 60)
        level = levels[i]
        who.swell(i * bar, span * bar, level - 14, level, level - 14)
        i += span


def plucks(who, name, figure, key, chords, bar, levels, rng):
    low, high = register(name)
    hands = voice_lead(key, chords, low, high, voices=4, free_parallels=True)
    shapes = {4: ([0, 1, 2, 3, 2, 1, 2, 1], [0, 2, 1, 3, 1, 2, 3, 2], [0, 1, 3, 2, 3, 1, 2, 1]), 3: ([0, 1, 2, 3, 2, 1], [0, 2, 1, 3, 1, 2], [0, 1, 3, 2, 3, 1])}[bar]
    for i, hand in enumerate(hands):
        at, level, last = i * bar, levels[i] / 84, i == len(hands) - 1
        root = next(p for p in range(low - 12, low) if p % 12 == key.chord(chords[i])[0])
        who.note(at, bar, root, 74 * level)
        if last or figure == "rolled":                          # the fingers pass over the strings, and one note answers
            for k, p in enumerate(hand):
                who.note(at + (.5 + k * .13 if last else k * .5), bar - k * .5, p, (60 - 3 * k) * level)
            if not last and bar == 4 and rng.random() < .7:
                who.note(at + 3, 1, hand[2], 46 * level)
        elif figure == "ripple":
            for k, finger in enumerate(shapes[(i // 2) % 3]):
                if k and rng.random() < .1 and i % 4 != 3:
                    continue                                    # a finger rests now and then
                who.note(at + k * .5 + .02, min(1.8, bar - k * .5 + .2), hand[finger], (58 + (10, 0, 3, 5, 6, 0, 3, 0)[k]) * level)
        else:                                                   # dance: bass and chord, leaning into the next bar
            for k in (1, 2.5, 3) if i % 2 else (1, 1.5, 3):
                for n, p in enumerate(hand[1:]):
                    who.note(at + k + n * .012, .45, p, (66 if k == 1 else 54) * level)
            who.note(at + 2, .9, root + (7 if rng.random() < .7 else 12), 62 * level)


def drums(who, beat, bars, bar, levels, rng):
    for i in bars:
        fill = i % 4 == 3
        for k, drum, velocity in BEATS[beat]:
            if k >= bar or (velocity < 50 and rng.random() < .12):
                continue
            who.note(i * bar + k, .3, drum, velocity * levels[i] / 84)
        if fill:
            strong = BEATS[beat][0][1]
            for k, velocity in ((bar - 1, 50), (bar - .75, 44), (bar - .5, 58), (bar - .25, 64)):
                who.note(i * bar + k, .25, strong, velocity * levels[i] / 84)


# --- the pieces: each answers with parts, clock, beats and how to render them

def calm(rng, age, number):
    tonic, mode, bar, bpm, verse, middle, lead, answer, pluck, figure, pad, beat = AGES[age]["calm"][number]
    key = Key(tonic, mode)
    a, b = [int(c) for c in verse], [int(c) for c in middle]
    pace = bar * 60 / bpm                                       # about a minute each, however slow
    b = b[:8 if 24 * pace < 60 else 4]
    back = 4 if 20 * pace < 64 else 0                           # bars of the first verse, once more
    end = 10 + len(b)
    chords = [0, 0] + a + b + a[:3] * (back > 0) + [0] * (back > 0) + [0, 0]
    levels = [52] * 2 + [68] * 4 + [74] * 4 + [78] * len(b) + [88] * back + [60] * 2
    first = part(lead, "lead", 0, .12, .42)
    second = part(answer, "answer", -1, -.15, .4)
    hand = part(pluck, "pluck", -3 if figure != "dance" else -5, -.25, .25, .011)
    low = part(pad, "pad", -8, .05, .4)
    parts = [first, second, hand, low]
    grace = {"ripple": .3, "rolled": .2, "dance": .45}[figure]

    line(first, lead, sentence(rng, bar, "open") + sentence(rng, bar, "close"), key, chords, 2, bar, 74, rng, grace=grace)
    reply = sentence(rng, bar, "open", False) * (len(b) == 8) + sentence(rng, bar, "close", len(b) == 8)
    line(second, answer, reply, key, chords, 10, bar, 78, rng, grace=grace * .6)
    if back:
        line(first, lead, sentence(rng, bar, "close"), key, chords, end, bar, 86, rng, grace=grace)
        held = [(bar, 0), (bar - .6, -1), (.6, R)]              # the other one sings along, in long notes
        line(second, answer, held * 2, key, chords, end, bar, 66, rng, end=None)
    plucks(hand, pluck, figure, key, chords, bar, levels, rng)
    ground(low, pad, key, chords, bar, levels)
    if beat:
        who = Part("drums", 0, drum=True, pan=-.1, level=-10 if figure != "dance" else -7, wet=.28, loose=.006)
        drums(who, beat, range(2 if figure == "dance" else 6, end + back), bar, levels, rng)
        parts.append(who)
    beats = len(chords) * bar
    clock = free_clock(bpm, beats, bar, ritard=2 * bar)
    return parts, clock, beats, {"ir": dsp.room(2.1, seed=3, bright=4200, size=1.2), "tail": 2.0}


def battle(rng, age):
    tonic, mode, bpm, text, engine, high, call, cry, beat = AGES[age]["battle"]
    key, bar = Key(tonic, mode), 4
    chords = [int(c) for c in text]
    levels = [84] * 4 + [92] * 8 + [98] * 4
    drive, edge, low = part(engine, "drive", -4, .2, .2, .006), part("pizzicato", "edge", -8, .25, .2, .005), part("low", "low", -7, .1, .2, .006)
    first, second, above = part(call, "call", 0, -.3, .4), part(cry, "cry", -2, .3, .4), part(high, "above", -7, 0, .5)
    skins = Part("skins", 116, pan=0, level=-2, wet=.25, loose=.005)
    kit = Part("kit", 0, drum=True, pan=.2, level=-4, wet=.22, loose=.005)

    figures = [(0, 0, 0, 1, 0, 0, 7, 4), (0, 0, 0, 4, 0, 0, 1, 0), (0, 0, 7, 0, 0, 4, 0, 1)]
    floor = register(engine)[0]
    for i, degree in enumerate(chords):
        at, loud = i * bar, levels[i] / 92
        step = next(d for d in range(-14, 15) if d % 7 == degree and key.pitch(d) >= floor)
        for k, jump in enumerate(figures[i % 2 if i < 12 else 2]):      # quavers that lean 3 + 3 + 2
            velocity = (104, 66, 72, 98, 64, 70, 96, 74)[k] * loud
            drive.note(at + k / 2, .36, key.pitch(step + jump), velocity)
            edge.note(at + k / 2, .3, key.pitch(step + jump), velocity)
            if k in (0, 3, 6):
                low.note(at + k / 2, .8 if k < 6 else .5, key.pitch(step) - (12 if key.pitch(step) > 43 else 0), velocity)
        heart = ((0, 112), (1.5, 92), (3, 100)) if i % 4 != 3 else ((0, 112), (1, 80), (1.5, 90), (2, 96), (2.5, 100), (3, 108), (3.5, 114))
        for k, velocity in heart:
            skins.note(at + k, 1, 45 if k != 1.5 else 50, velocity * loud)
        for k in range(16):
            drum = BEATS[beat][(0, 1, 2, 1)[k % 4]][1]
            kit.note(at + k / 4, .2, drum, (84, 36, 44, 62, 40, 34, 78, 38, 46, 36, 72, 40, 80, 38, 56, 44)[k] * loud)
    kit.note(4 * bar, 4, 49, 84)
    kit.note(12 * bar, 4, 57, 84)

    motif, go = BARS[4]["motif"], [(1.5, 1), (.5, 1), (1, 1), (1, 1)]
    theme = motif + go + motif + [(3, -1), (1, R)]
    line(first, call, theme + motif + go + [(1.5, -1), (.5, -1), (1, 1), (1, -1), (3, -1), (1, R)], key, chords, 4, bar, 100, rng, end=None, legato=.93)
    line(second, cry, theme, key, chords, 8, bar, 98, rng, end=None, legato=.93)
    shout = [(.5, 0), (.5, 1), (1, 1), (.5, -1), (.5, -1), (1, 1)]
    line(second, cry, shout + [(3, 1), (1, R)] + shout + [(3, 1), (1, R)], key, chords, 12, bar, 100, rng, end=None, grace=.4)
    led = voice_lead(key, chords, *register(high), free_parallels=True)
    for i in range(4, 16):
        for p in led[i]:
            above.note(i * bar, bar * .99, p, 90)
        grow = 78 if i < 12 else 70 + 9 * (i - 12)
        above.swell(i * bar, bar, grow - 12, grow, grow - 8)
    beats = len(chords) * bar
    return [drive, edge, low, first, second, above, skins, kit], loop_clock(bpm, beats), beats, {"ir": dsp.room(1.6, seed=5, bright=5000), "loop": True}


def call_to(rng, lead, pad, pluck, tonic, beat="side"):
    """Four bars and a long last chord: the motif calls twice, the second time higher."""
    key, bar, chords = Key(tonic, "mixolydian"), 4, [0, 6, 3, 0]
    first, echo = part(lead, "lead", 0, .1, .4), part("horn" if lead != "horn" else "trombone", "echo", -5, -.3, .4)
    low, hand = part(pad, "pad", -6, 0, .4), part(pluck, "pluck", -8, -.2, .3)
    skins = Part("skins", 47, pan=0, level=-6, wet=.3, loose=.004)
    kit = Part("kit", 0, drum=True, pan=.15, level=-9, wet=.25, loose=.004)
    motif = BARS[4]["motif"]
    line(first, lead, motif + [(.5, 1), (.5, 1), (3, 1)] + motif + [(3.6, 1), (.4, R)], key, chords, 0, bar, 102, rng, legato=.92)
    line(echo, "horn" if lead != "horn" else "trombone", [(2, 0), (2, 1)] * 3 + [(3.6, 1), (.4, R)], key, chords, 0, bar, 90, rng, end=None)
    hands = voice_lead(key, chords, *register(pad))
    for i, chord in enumerate(hands):
        for p in chord:
            low.note(i * bar, bar, p, 92)
            hand.note(i * bar + (p % 5) * .03, bar, p + 12 * (p < 60), 88)
        low.swell(i * bar, bar, 70 + 6 * i, 90 + 8 * i, 80 + 4 * i)
        root = next(p for p in range(38, 50) if p % 12 == key.chord(chords[i])[0])
        for k, velocity in ((0, 112), (2, 84), (3, 90), (3.5, 96)) if i < 3 else ((0, 120),):
            skins.note(i * bar + k, .45, root, velocity)
        for k in range(16 if i < 3 else 1):
            kit.note(i * bar + k / 4, .2, BEATS[beat][1][1], 40 + 2 * k + 10 * (k % 4 == 0))
    kit.note(3 * bar, 4, 49, 96)
    return [first, echo, low, hand, skins, kit], chords, bar


def fanfare(rng, age=""):
    """The game stops it after twelve seconds."""
    look = AGES.get(age)
    lead, pad, pluck = look["fanfare"] if look else ("trumpet", "strings", "harp")
    beat = look["battle"][-1] if look else "side"
    parts, chords, bar = call_to(rng, lead, pad, pluck, {"stone": 57, "iron": 59, "future": 62}.get(age, 60), beat)
    clock = free_clock(100, len(chords) * bar, bar, ritard=0)
    return parts, clock, 16, {"ir": dsp.room(2.0, seed=4, bright=4800, size=1.2), "tail": 11.9 - clock(16), "fade": 2.4}


def victory(rng):
    """Twenty seconds: the motif in a bright key, then all together."""
    key, bar, chords = Key(60, "ionian"), 4, [0, 3, 4, 0, 5, 3, 4, 0]
    lead, horn, high = part("trumpet", "lead", 0, .15, .4), part("horn", "horn", -3, -.3, .4), part("strings", "high", -4, -.2, .4)
    choir, low, harp = part("choir", "choir", -7, 0, .5), part("slow", "pad", -7, .1, .4), part("harp", "harp", -9, -.3, .3)
    skins, kit = Part("skins", 47, level=-7, wet=.3, loose=.004), Part("kit", 0, drum=True, level=-11, wet=.25, loose=.004)
    levels = [84] * 4 + [98] * 4
    line(horn, "horn", sentence(rng, bar, "open"), key, chords, 0, bar, 96, rng)
    line(lead, "trumpet", sentence(rng, bar, "close"), key, chords, 4, bar, 104, rng)
    line(high, "strings", sentence(rng, bar, "open") + sentence(rng, bar, "close"), key, chords, 0, bar, 92, rng)
    for i, chord in enumerate(voice_lead(key, chords, *register("choir"))):
        for p in chord:
            choir.note(i * bar, bar * .99, p, 92)
        choir.swell(i * bar, bar, levels[i] - 20, levels[i], levels[i] - 12)
        for k, velocity in ((0, 110), (2, 84), (3, 90), (3.5, 96)) if i < 7 else ((0, 120),):
            skins.note(i * bar + k, .45, 36 + key.chord(chords[i])[0], velocity)
    ground(low, "slow", key, chords, bar, levels)
    plucks(harp, "harp", "ripple", key, chords, bar, levels, rng)
    drums(kit, "side", range(4, 7), bar, levels, rng)
    kit.note(16, 4, 49, 90)
    kit.note(28, 4, 57, 100)
    clock = free_clock(112, 32, bar, ritard=3)
    return [lead, horn, high, choir, low, harp, skins, kit], clock, 32, {"ir": dsp.room(2.2, seed=6, bright=5000, size=1.3), "tail": 19.9 - clock(32), "fade": 2.0}


def defeat(rng):
    """Twenty seconds: one cello, and what is left of the motif."""
    key, bar, chords = Key(57, "aeolian"), 4, [0, 5, 3, 4, 0]
    cello, horn, low, harp = part("cello", "lead", 0, .1, .45), part("horn", "horn", -8, -.3, .5), part("slow", "pad", -7, 0, .45), part("harp", "harp", -8, -.25, .35)
    levels = [74, 78, 72, 66, 56]
    line(cello, "cello", [(1.5, 0), (.5, 1), (1, 2), (1, -1), (2, -1), (2, -1), (1.5, 1), (.5, -1), (2, -1), (3.4, -1), (.6, R)], key, chords, 0, bar, 84, rng, up=4)
    line(horn, "horn", [(3.4, 0), (.6, R), (3.4, -1), (.6, R)], key, chords, 2, bar, 66, rng)
    ground(low, "slow", key, chords, bar, levels)
    plucks(harp, "harp", "rolled", key, chords, bar, levels, rng)
    clock = free_clock(72, 20, bar, ritard=5)
    return [cello, horn, low, harp], clock, 20, {"ir": dsp.room(2.6, seed=7, bright=3600, size=1.4), "tail": 19.9 - clock(20), "fade": 2.6}


def title(rng):
    """It begins with a harp and a horn, gathers everybody, and comes back to the harp: it loops."""
    key, bar = Key(57, "aeolian"), 4
    chords = [0, 5, 2, 6] + [0, 5, 2, 6, 0, 5, 3, 4] + [5, 6, 0, 2, 5, 6, 3, 6]
    levels = [58] * 4 + [68] * 4 + [76] * 4 + [92] * 6 + [80, 64]
    horn, flute, high = part("horn", "horn", 0, -.25, .45), part("flute", "flute", -2, .2, .45), part("strings", "high", -3, -.3, .4)
    choir, low, harp = part("choir", "choir", -8, 0, .5), part("slow", "pad", -7, .1, .4), part("harp", "harp", -4, .25, .3)
    skins = Part("skins", 116, level=-6, wet=.35, loose=.006)
    line(horn, "horn", sentence(rng, bar, "open") + sentence(rng, bar, "close"), key, chords, 4, bar, 84, rng)
    line(flute, "flute", sentence(rng, bar, "close"), key, chords, 8, bar, 76, rng, end=None)
    line(high, "strings", sentence(rng, bar, "open") + sentence(rng, bar, "close"), key, chords, 12, bar, 96, rng)
    line(horn, "horn", [(2, 0), (2, 1), (3.4, 1), (.6, R)] * 4, key, chords, 12, bar, 90, rng, end=None)
    led = voice_lead(key, chords, *register("choir"))
    for i in range(10, 20):
        for p in led[i]:
            choir.note(i * bar, bar * .99, p, 88)
        choir.swell(i * bar, bar, levels[i] - 22, levels[i] - 4, levels[i] - 16)
    for i in range(11, 19):
        for k, velocity in ((0, 92), (1.5, 60), (2, 72), (3, 78)) if i % 4 != 3 else ((0, 92), (2, 80), (2.5, 84), (3, 92), (3.5, 100)):
            skins.note(i * bar + k, 1, 45 if k else 43, velocity * levels[i] / 92)
    ground(low, "slow", key, chords, bar, levels)
    plucks(harp, "harp", "ripple", key, chords + [0], bar, levels + [58], rng)
    harp.notes = [n for n in harp.notes if n[0] < len(chords) * bar]
    beats = len(chords) * bar
    return [horn, flute, high, choir, low, harp, skins], loop_clock(88, beats), beats, {"ir": dsp.room(2.4, seed=8, bright=4600, size=1.3), "loop": True}
