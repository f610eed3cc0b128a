#!/usr/bin/env python3
"""Tells whose portrait was made from other files than the game draws today, and how to make it anew."""
import hashlib
import json
import sys
from pathlib import Path

HERE = Path(__file__).resolve().parent
ROOT = HERE.parent.parent
ICONS = ROOT / 'assets/tolvar/ui/command-icons'
RECORD = HERE / 'portraits.json'  # portrait -> a digest of the files it was made from, and their paths


def digest(files):
    """Of the bytes as they are stored, which are the same everywhere."""
    h = hashlib.sha256()
    for file in files:
        path = ROOT / file
        h.update(hashlib.sha256(path.read_bytes()).digest() if path.exists() else b'gone')
    return h.hexdigest()[:16]


def write(made):
    """made: portrait -> the files that it was made from just now."""
    record = json.loads(RECORD.read_text()) if RECORD.exists() else {}
    record |= {name: ' '.join((digest(files), *files)) for name, files in made.items()}
    RECORD.write_text(json.dumps(record, indent=0, sort_keys=True) + '\n')


def outdated(folder):
    record = json.loads(RECORD.read_text())
    for picture in sorted((ICONS / folder).glob('*.webp')):
        then, *files = record.get(f'{folder}/{picture.stem}', 'unknown').split()
        if digest(files) != then:
            yield picture.stem


if __name__ == '__main__':
    old = {folder: names for folder in ('units', 'buildings') if (names := list(outdated(folder)))}
    if old:
        print('Some portraits show older models. Make them anew, and look at them:')
    for folder, names in old.items():
        print('  python3 forge/interface/make.py', folder, *names)
    sys.exit(bool(old))
