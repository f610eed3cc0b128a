#!/usr/bin/env python3
"""Rebuilds the buildings' art.

make.py                    everything whose design, paint or baker changed
make.py iron house-middle  one age, one model, whatever is named, changed or not; also "walls" and "sites"
make.py --draft iron       quick small pictures in build/forge/draft, to judge shapes
make.py --look             sheets of every age as a town, of every kind, of two owners (build/forge/sheet-*.png)
make.py --look iron        one age as a town; with --draft, of the drafts
make.py --near iron        its buildings from close by
"""
import ast
import hashlib
import json
import os
import subprocess
import sys
from pathlib import Path

HERE = Path(__file__).resolve().parent
ROOT = HERE.parent.parent
WORK = ROOT / 'build/forge'
SHIPPED = ROOT / 'assets/tolvar/world/models'
RECORD = HERE / 'built.json'            # what each shipped model was made from
PROCESSES = int(os.environ.get("PROCESSES", 3))
if sys.executable != '/usr/bin/python3':     # Blender and we share Debian's numpy
    os.execv('/usr/bin/python3', ['/usr/bin/python3', *sys.argv])
sys.path.insert(0, str(HERE))
import plans  # noqa: E402


def program(*names):
    """What these programs say, whatever their layout and comments."""
    return ''.join(ast.dump(ast.parse((HERE / f'{name}.py').read_text())) for name in names).encode()


BAKER = program('atlas', 'bake', 'painter', 'shape')
PICTURES = {'finish': ('finish', 'sheets'), 'crops': ('crops',)}        # programs that draw a fixed set of pictures


def digest(stem):
    """Changes when anything changes that the finished file shows: shapes, colours, material sheets, the baker."""
    k = plans.build(stem)
    h = hashlib.sha256(repr((k.size, k.turns, k.sea, k.clean, [round(d, 3) for d in k.dens])).encode())
    for points, uv, sheet, material, chart, tint, own, smooth in k.faces:
        for pair in (*points, *uv, *sheet, tint):
            h.update(' '.join(f'{c:.3f}' for c in pair).encode())
        h.update(f'{material} {chart} {own} {smooth}'.encode())
    for name in sorted({f[3] for f in k.faces}):
        h.update((WORK / f'sheets/{name}.png').read_bytes())
    h.update(BAKER)
    return h.hexdigest()[:16]


def sheets():
    """Draw the material sheets when they are missing or older than their program."""
    done = WORK / 'sheets/_all.png'
    if not done.exists() or done.stat().st_mtime < (HERE / 'sheets.py').stat().st_mtime:
        subprocess.run([sys.executable, HERE / 'sheets.py', WORK / 'sheets'], check=True)


def blender(script, *words, **environment):
    return subprocess.Popen(['nice', '-n', '10', 'blender', '-b', '--factory-startup', '-P', str(HERE / script), '--', *map(str, words)],
                            stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True,
                            env={**os.environ, 'PATH': '/usr/bin:/bin', **environment})       # Blender takes its Python from the path


def follow(jobs):
    """Print what matters of Blender's talk; True when every job ended well."""
    good = True
    for job in jobs:
        text = job.communicate()[0]
        lines = text.splitlines()
        print('\n'.join(t for t in lines if t.split(' ')[0] in ('MODEL', 'HOLES', 'FLAG', 'SMOKE', 'SHRUNK', 'PICTURE')))
        if 'Traceback' in text or job.returncode:
            print('\n'.join(lines[-12:]))
            good = False
    return good


def bake(stems, out, how):
    return follow([blender('bake_models.py', out, how, *stems[i::PROCESSES]) for i in range(min(PROCESSES, len(stems)))])


def shipped(stem):
    return SHIPPED / plans.FOLDERS[stem] / f'{stem}.glb'


def main(words):
    draft, look, near = ('--' + w in words for w in ('draft', 'look', 'near'))
    words = [w for w in words if not w.startswith('--')]
    sheets()
    models = plans.load()
    if unknown := [w for w in words if w not in plans.GROUPS and w not in models]:
        return f'neither an age nor a model: {", ".join(unknown)}'
    named = [s for s in models if s in words or plans.group(s) in words]
    if look or near:
        import town
        where = (lambda s: WORK / f'draft/{s}.glb') if draft else shipped
        for args, more in town.close(named, where, WORK) if near else town.pictures(words, where, WORK):
            if not follow([blender('look.py', *args, **more)]):
                return 1
        return 0
    if draft:
        return not bake(named or list(models), WORK / 'draft', 'draft')
    built = json.loads(RECORD.read_text()) if RECORD.exists() else {}
    now = {s: digest(s) for s in named or models}
    stems = named or [s for s in models if built.get(s) != now[s] or not shipped(s).exists()]
    if not all(bake(some, SHIPPED / folder, 'final') for folder in ('buildings', '') if (some := [s for s in stems if plans.FOLDERS[s] == folder])):
        return 1
    if buildings := [s for s in stems if plans.FOLDERS[s] == 'buildings']:
        import ruins
        ruins.main(buildings)
    for name, programs in PICTURES.items():
        now[name] = hashlib.sha256(program(*programs)).hexdigest()[:16]
        if built.get(name) != now[name]:
            subprocess.run([sys.executable, HERE / f'{name}.py'], check=True)
            built[name] = now[name]
    built.update({s: now[s] for s in stems})
    RECORD.write_text(json.dumps(built, indent=0, sort_keys=True) + '\n')
    print(f'{len(stems)} of {len(models)} models built')
    return 0


if __name__ == '__main__':
    sys.exit(main(sys.argv[1:]))
