"""All effects: which files there are, and how one take is made."""
import numpy as np

import battle_sounds  # noqa: F401  (they register themselves)
import town_sounds  # noqa: F401
from synth import EFFECTS, finish

# The interface's old-fashioned doubles, for players without the others.
PLAIN = ("select", "order", "build", "research", "refused", "alert")


def catalogue():
    files = {}
    for name, (_, takes, _, _, _, folder) in EFFECTS.items():
        for take in range(1, takes + 1):
            files[f"{folder}/{name}-{take}.ogg"] = ("effects", "take", (name,))
        if not takes:
            files[f"{folder}/{name}.ogg"] = ("effects", "take", (name,))
    for name in PLAIN:
        files[f"ui/audio/ui_{name}.wav"] = ("effects", "take", ("ui-" + name,))
    return files


def take(name, seed):
    recipe, _, lufs, room, fade, _ = EFFECTS[name]
    return finish(recipe(np.random.default_rng(seed)), lufs, room, fade, seed)
