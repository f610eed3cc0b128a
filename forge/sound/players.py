"""Who plays: sound, register and manners of each instrument, and what each age has."""
from score import Part

# name: (program, bank, how early it has to begin, low cut in Hz, lowest and highest note of a melody)
INSTRUMENTS = {
    "ocarina": (79, 17, -.02, 180, 67, 86), "shakuhachi": (77, 17, -.02, 150, 62, 82), "panflute": (75, 17, -.02, 180, 65, 86),
    "flute": (73, 17, -.02, 180, 67, 88), "recorder": (74, 17, -.02, 200, 69, 90), "oboe": (68, 17, -.02, 150, 62, 84),
    "reed": (69, 17, -.02, 150, 57, 77), "shawm": (111, 0, 0, 200, 64, 82), "clarinet": (71, 17, -.02, 120, 58, 82),
    "bassoon": (70, 17, -.02, 60, 43, 65), "fiddle": (110, 17, -.03, 180, 62, 84), "violin": (40, 17, -.05, 180, 62, 86),
    "cello": (42, 17, -.06, 60, 45, 67), "horn": (60, 17, -.025, 90, 52, 74), "trumpet": (56, 17, -.01, 150, 60, 80),
    "trombone": (57, 17, -.02, 70, 46, 67), "brass": (61, 17, -.02, 90, 55, 77), "tuba": (58, 17, -.02, 30, 31, 52),
    "sax": (66, 17, -.02, 100, 52, 74), "vox": (85, 17, -.05, 150, 62, 82), "glass": (92, 17, -.05, 150, 64, 86),
    "strings": (48, 17, -.04, 120, 62, 86), "slow": (49, 17, -.07, 35, 38, 62), "low": (40 + 9, 50, -.07, 30, 31, 50),
    "choir": (52, 17, -.08, 110, 50, 74), "oohs": (53, 17, -.07, 110, 48, 72), "warm": (89, 17, -.05, 60, 48, 74),
    "halo": (94, 17, -.06, 110, 50, 76), "sweep": (95, 17, -.05, 60, 48, 74), "spiccato": (48, 0, -.05, 40, 40, 70), "pizzicato": (45, 0, 0, 60, 43, 76),
    "harp": (46, 0, 0, 0, 55, 79), "lyre": (24, 0, 0, 0, 52, 76), "dulcimer": (15, 0, 0, 80, 57, 81), "lute": (24, 0, 0, 0, 52, 76),
    "harpsichord": (6, 0, 0, 60, 53, 77), "piano": (0, 0, 0, 0, 52, 76), "epiano": (4, 0, 0, 0, 52, 76), "kalimba": (108, 0, 0, 100, 57, 81),
    "marimba": (12, 0, 0, 60, 50, 76), "vibes": (11, 0, 0, 80, 57, 81), "celesta": (8, 0, 0, 150, 64, 88), "guitar": (25, 0, 0, 60, 50, 74),
    "banjo": (105, 0, 0, 80, 52, 76), "organ": (19, 17, 0, 60, 48, 72), "accordion": (21, 17, -.02, 120, 55, 79), "crystal": (98, 0, 0, 150, 60, 86),
    "bass": (32, 0, 0, 0, 31, 50), "synthbass": (38, 0, 0, 0, 31, 50), "timpani": (47, 0, 0, 0, 36, 55), "taiko": (116, 0, 0, 0, 40, 60)}


def part(name, role, level, pan=0.0, wet=.3, loose=.009):
    program, bank, lag, low, _, _ = INSTRUMENTS[name]
    return Part(role, program, bank=bank, pan=pan, level=level, wet=wet, lag=lag, loose=loose, low=low)


def register(name):
    return INSTRUMENTS[name][4:]


# Strokes of a bar of four: (beat, drum of the kit, velocity). Bars of three leave out the last beat.
BEATS = {
    "hide": [(0, 64, 88), (1.5, 62, 58), (2, 63, 74), (3, 62, 66), (3.5, 62, 48), (1, 70, 46), (3, 70, 50)],
    "frame": [(0, 64, 84), (.5, 62, 40), (1, 60, 60), (1.5, 62, 44), (2, 61, 70), (2.5, 62, 42), (3, 60, 58), (3, 54, 44)],
    "tabor": [(0, 41, 76), (1, 54, 56), (1.5, 45, 50), (2, 41, 66), (3, 54, 60), (3.5, 45, 46)],
    "side": [(0, 35, 66), (1, 38, 46), (1.5, 38, 34), (1.75, 38, 38), (2, 35, 58), (3, 38, 52), (3.5, 38, 34)],
    "works": [(0, 35, 74), (1, 37, 60), (2, 35, 64), (2.5, 35, 46), (3, 37, 64), (3.5, 54, 40)],
    "kit": [(0, 36, 80), (1, 38, 52), (2, 36, 66), (2.5, 36, 56), (3, 38, 56)] + [(k / 2, 42, 46 - 10 * (k % 2)) for k in range(8)],
    "pulse": [(0, 36, 84), (1, 37, 40), (2, 36, 70), (3, 37, 48)] + [(k / 2 + .25, 42, 34) for k in range(8)],
}

# What an age's pieces are made of. "calm": key, mode, beats a bar and a minute, chords of the two verses, melody, answer, plucked
# part and its figure, ground, drums. The first is the age's own piece; the others take turns with it.
AGES = {
    "stone": {
        "calm": [(57, "aeolian", 4, 84, "00605600", "35063560", "ocarina", "shakuhachi", "kalimba", "ripple", "oohs", "hide"),
                 (55, "dorian", 3, 76, "00300630", "23063600", "shakuhachi", "ocarina", "marimba", "rolled", "oohs", None),
                 (60, "mixolydian", 4, 112, "00600660", "33006600", "ocarina", "panflute", "marimba", "dance", "warm", "hide")],
        "battle": (52, "aeolian", 118, "0060" "00605600" "3560", "marimba", "oohs", "shawm", "ocarina", "hide"),
        "fanfare": ("horn", "oohs", "marimba")},
    "bronze": {
        "calm": [(62, "dorian", 3, 85, "00603060", "26302340", "flute", "reed", "harp", "ripple", "slow", "frame"),
                 (57, "phrygian", 4, 72, "00100610", "53165610", "reed", "flute", "lyre", "rolled", "slow", None),
                 (62, "mixolydian", 4, 116, "00360360", "36003660", "shawm", "flute", "lyre", "dance", "slow", "frame")],
        "battle": (52, "phrygian", 126, "0010" "00105610" "5631", "spiccato", "choir", "horn", "shawm", "frame"),
        "fanfare": ("horn", "choir", "harp")},
    "iron": {
        "calm": [(59, "aeolian", 4, 92, "05260560", "35263460", "panflute", "horn", "lyre", "ripple", "slow", "frame"),
                 (55, "dorian", 3, 80, "03060360", "56235600", "cello", "panflute", "harp", "rolled", "slow", None),
                 (62, "dorian", 4, 118, "00360030", "22366300", "fiddle", "panflute", "lyre", "dance", "slow", "tabor")],
        "battle": (50, "aeolian", 124, "0056" "05260560" "3456", "spiccato", "choir", "horn", "trombone", "frame"),
        "fanfare": ("trumpet", "choir", "lyre")},
    "middle": {
        "calm": [(62, "dorian", 3, 104, "06030600", "26302360", "recorder", "fiddle", "dulcimer", "ripple", "slow", "tabor"),
                 (57, "aeolian", 4, 70, "03605640", "52635640", "fiddle", "recorder", "lute", "rolled", "choir", None),
                 (60, "mixolydian", 4, 126, "00660360", "33606300", "recorder", "shawm", "lute", "dance", "organ", "tabor")],
        "battle": (50, "dorian", 130, "0060" "06030660" "2346", "spiccato", "choir", "trumpet", "shawm", "tabor"),
        "fanfare": ("trumpet", "organ", "dulcimer")},
    "gunpowder": {
        "calm": [(62, "ionian", 3, 96, "04503410", "51403410", "violin", "oboe", "harpsichord", "ripple", "slow", None),
                 (57, "harmonic", 4, 66, "03405140", "52635140", "oboe", "cello", "lute", "rolled", "slow", None),
                 (55, "ionian", 4, 114, "00343040", "51543440", "oboe", "violin", "harpsichord", "dance", "slow", "side")],
        "battle": (50, "harmonic", 132, "0040" "03405140" "3564", "spiccato", "strings", "trumpet", "horn", "side"),
        "fanfare": ("trumpet", "strings", "harpsichord")},
    "industrial": {
        "calm": [(60, "ionian", 4, 96, "05340534", "26512340", "clarinet", "horn", "piano", "ripple", "slow", None),
                 (55, "aeolian", 3, 84, "05360536", "35263460", "cello", "clarinet", "piano", "rolled", "slow", None),
                 (58, "mixolydian", 4, 120, "00360036", "33605360", "accordion", "clarinet", "banjo", "dance", "slow", "works")],
        "battle": (48, "aeolian", 128, "0056" "05360564" "3564", "spiccato", "brass", "trombone", "trumpet", "works"),
        "fanfare": ("brass", "slow", "piano")},
    "worldwar": {
        "calm": [(57, "aeolian", 4, 76, "05265346", "35263546", "horn", "violin", "piano", "ripple", "slow", None),
                 (62, "dorian", 4, 68, "03650360", "52635360", "clarinet", "cello", "guitar", "rolled", "slow", None),
                 (55, "aeolian", 4, 108, "00560356", "33565360", "trumpet", "clarinet", "guitar", "dance", "slow", "side")],
        "battle": (48, "harmonic", 136, "0040" "05340534" "3564", "spiccato", "choir", "brass", "trumpet", "side"),
        "fanfare": ("trumpet", "slow", "piano")},
    "future": {
        "calm": [(62, "lydian", 4, 88, "01501510", "51415110", "glass", "vox", "epiano", "ripple", "warm", "pulse"),
                 (57, "aeolian", 4, 66, "05365360", "35263560", "vox", "cello", "crystal", "rolled", "halo", None),
                 (59, "dorian", 4, 112, "00360336", "55663360", "strings", "glass", "vibes", "dance", "sweep", "kit")],
        "battle": (50, "aeolian", 128, "0056" "05360536" "3566", "synthbass", "halo", "brass", "strings", "kit"),
        "fanfare": ("brass", "halo", "crystal")},
}
