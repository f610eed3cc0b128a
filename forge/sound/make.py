#!/usr/bin/python3
"""Makes the game's sounds: what is missing, or what is named.

  make.py [-j JOBS] [--all] [PATTERN...]     make.py -j 2 'music/age-*' voices/captain
"""
import argparse
import fnmatch
import importlib
import multiprocessing
import os
import sys
import time
import zlib

# Sounds are large arrays that live for a moment. Given back to the system each time, they cost ten times the work itself.
MEMORY = {"MALLOC_MMAP_THRESHOLD_": "1000000000", "MALLOC_TRIM_THRESHOLD_": "2000000000", "MALLOC_TOP_PAD_": "100000000"}
HERE = os.path.dirname(os.path.abspath(__file__))
ROOT = os.path.join(HERE, "..", "..", "assets", "tolvar")


def catalogue():
    """Every file below ROOT: (module, function, arguments). The short work comes first."""
    from lines import NARRATOR, UNITS
    files = {}
    for key, text in NARRATOR.items():
        files[f"audio/voices/narrator/{key}.ogg"] = ("voices", "line", ("narrator", "tell", text))
    for who, events in UNITS.items():
        for event, texts in events.items():
            named = texts.items() if event == "work" else enumerate(texts, 1)
            for name, text in named:
                files[f"audio/voices/{who}/{event}_{name}.ogg"] = ("voices", "line", (who, event, text))
    for module in ("effects", "ambience", "music"):
        try:
            files.update(importlib.import_module(module).catalogue())
        except ModuleNotFoundError as missing:
            if missing.name != module:
                raise
    return files


def build(job):
    path, (module, function, arguments) = job
    import dsp
    began = time.time()
    sound = getattr(importlib.import_module(module), function)(*arguments, seed=zlib.crc32(path.encode()) % 100000)
    dsp.encode(sound, os.path.join(ROOT, path))
    return path, time.time() - began


def main():
    if not MEMORY.items() <= os.environ.items():
        os.execve(sys.executable, [sys.executable, *sys.argv], {**os.environ, **MEMORY})
    options = argparse.ArgumentParser()
    options.add_argument("-j", type=int, default=1)
    options.add_argument("--all", action="store_true")
    options.add_argument("patterns", nargs="*")
    options = options.parse_args()
    sys.path.insert(0, HERE)
    jobs = []
    for path, recipe in catalogue().items():
        named = any(fnmatch.fnmatch(path, f"*{pattern}*") for pattern in options.patterns)
        if named or (not options.patterns and (options.all or not os.path.exists(os.path.join(ROOT, path)))):
            jobs.append((path, recipe))
    with multiprocessing.Pool(options.j) as pool:
        for path, seconds in pool.imap_unordered(build, jobs):
            print(f"{seconds:6.1f} s  {path}", flush=True)


if __name__ == "__main__":
    main()
