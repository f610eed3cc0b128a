#!/usr/bin/env python3
"""Makes the interface's pictures and puts them into the game.

make.py                  everything (three quarters of an hour, most of it portraits)
make.py surfaces         panels, buttons and frames; also: badges, symbols, units, buildings, maps
make.py symbols attack   one of them
"""
import json
import os
import re
import subprocess
import sys
from pathlib import Path

if sys.executable != '/usr/bin/python3':  # Blender and we share Debian's numpy
    os.execv('/usr/bin/python3', ['/usr/bin/python3', *sys.argv])
import check_portraits  # noqa: E402
from check_portraits import HERE, ICONS, ROOT  # noqa: E402

OUT = ICONS.parent
MAPDUMP = ROOT / 'build/release/tools/mapdump'


def run(program, *arguments):
    subprocess.run([sys.executable, HERE / program, *map(str, arguments)], check=True)


def portraits(folder, names):
    command = ['blender', '-b', '--factory-startup', '-t', '3', '--python-exit-code', '1', '-P', HERE / 'portraits.py', '--', ROOT, ICONS / folder, *names]
    made = {}
    # Blender takes its Python from the path.
    with subprocess.Popen(command, stdout=subprocess.PIPE, text=True, env={**os.environ, 'PATH': '/usr/bin:/bin'}) as blender:
        for line in blender.stdout:
            if line.startswith('PICTURE'):
                _, name, *files = line.split()
                made[f'{folder}/{name}'] = files
                print(name, flush=True)
    check_portraits.write(made)
    if blender.returncode:
        sys.exit(f'blender failed in {folder}')


def units(wanted):
    people = [u['id'] for u in json.loads((ROOT / 'data/source/units.json').read_text())]
    women = sorted(p.stem for p in (ROOT / 'view/units/baked/approved').glob('*_woman.res'))
    names = wanted or people + [w.replace('citizen_woman', 'forager_woman') for w in women] + ['wolf']
    portraits('units', ['units/wolf/wolf' if name == 'wolf' else name for name in names])


def buildings(wanted):
    looks = (ROOT / 'data/building_looks.cpp').read_text()
    stems = sorted(set(re.findall(r'"([a-z]+(?:-[a-z]+)+)"', looks)))
    portraits('buildings', ['world/models/buildings/' + stem for stem in wanted or stems])


def maps(wanted):
    kinds = re.findall(r'\{"(\w+)", "\w\w"\}', (ROOT / 'ui/menus/menus.h').read_text())
    for kind in wanted or kinds:
        land = ROOT / 'build/forge' / f'{kind}.json'
        land.parent.mkdir(parents=True, exist_ok=True)
        if kind != 'random':
            with open(land, 'w') as f:
                subprocess.run([MAPDUMP, f'--map={kind}', '--size=384', '--sides=4', '--seed=7'], stdout=f, check=True)
        run('maps.py', OUT / 'maps' / kind, *([land] if kind != 'random' else []))


PARTS = {
    'surfaces': lambda wanted: run('frames.py', OUT, *wanted),
    'badges': lambda wanted: run('badges.py', OUT, *wanted),
    'symbols': lambda wanted: run('symbols.py', ICONS, *wanted),
    'units': units,
    'buildings': buildings,
    'maps': maps,
}
part, *wanted = sys.argv[1:] or ['']
if part and part not in PARTS:
    sys.exit(__doc__)
for name, make in PARTS.items():
    if part in ('', name):
        make(wanted)
run('index.py', ROOT, ICONS)
