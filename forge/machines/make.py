#!/usr/bin/env python3
"""Makes machines, ships and planes.

make.py                      everything that is designed
make.py trireme heavy_tank   these
make.py --look ages          a sheet for each age and one of everything (build/forge/machines-*.png)
make.py --gaits knight ...   how they ride: a row for each clip (build/forge/gaits.png)
make.py --look trireme ...   a sheet of them from the game's camera in build/forge/machines.png (no names: all);
                             with --near from close by, with --holes the backs of faces in pink
"""
import io
import json
import os
import subprocess
import sys
import time
from functools import partial
from pathlib import Path

HERE = Path(__file__).resolve().parent
ROOT = HERE.parents[1]
if __name__ == '__main__' and sys.executable != '/usr/bin/python3':     # Debian's numpy
    os.execv('/usr/bin/python3', ['/usr/bin/python3', *sys.argv])
sys.path[:0] = [str(HERE), str(HERE.parent / 'buildings'), str(HERE.parent)]
sys.path.append(str(HERE.parent / 'people'))

import numpy as np  # noqa: E402
from PIL import Image  # noqa: E402

import animals  # noqa: E402
import early_ram  # noqa: E402
import finish  # noqa: E402
import hulls  # noqa: E402
import riding  # noqa: E402
import siege  # noqa: E402
import stored  # noqa: E402
from cloth import owned  # noqa: E402
from parts import Machine  # noqa: E402
from skeleton import Skeleton  # noqa: E402


def designs():
    import planes
    import sea_old
    import sea_steel
    import vehicles
    return {**sea_old.SHIPS, **sea_steel.SHIPS, **vehicles.VEHICLES, **planes.PLANES, **siege.BODIES, **WHOLE}


def engine(name, design, arm=False):
    """A siege engine, gun or cart; its arm is a file of its own with the hinge at its origin."""
    m = siege.metres(name)
    k, far = Machine(name + '-arm' * arm, m), Machine(name, m)
    far.far = True
    for kit in (k, far):
        kit.dusty = not arm
        design(kit, (hulls.ENGINES[name][0] or 0) * m)
    return write(k, ROOT / f'assets/tolvar/units/machines/{name}/{k.name}.glb', None if arm else ('machine', 'ram' if name == 'siege_ram' else name, far))


def write(k, path, distant=None):
    """distant: (family, id, the design once more) for the form that is drawn far from the camera."""
    finish.drop_unseen(k)
    q, ppm = finish.spread(k)
    picture = finish.paint(k, q, ppm)
    rows, tri = finish.surface(k, q, scale=1 / k.metres)
    finish.write(path, finish.columns(rows, tri), picture)
    if distant:
        family, name, far = distant
        rows, few = finish.surface(far, finish.distant(far, k, q), scale=1 / k.metres)
        file = ROOT / f'view/units/baked/lod/{family}-{name}_2000.res'
        if len(few) > .75 * len(tri):           # not worth its bytes
            file.unlink(missing_ok=True)
        else:
            stored.write_mesh(file, [finish.columns(rows, few)])
            print(f'{name}: {len(few)} triangles from afar')
    return path, len(tri), ppm


def animal(name):
    """A horse looks along +Z, the wolf along +X."""
    k = Machine(name, 1.45)
    k.worn = 0 if name == 'wolf' else k.worn
    with k.at(rot=0 if name == 'wolf' else -90, scale=1.45):
        animals.wolf(k) if name == 'wolf' else animals.horse(k, **animals.HORSES[name])
    path = ROOT / f'assets/tolvar/units/{"wolf" if name == "wolf" else "horse"}/{name}.glb'
    done = write(k, path)
    if name != 'wolf':
        animals.write_seat(path.with_suffix('.json'))
        q, _ = finish.spread(k)
        rows, tri = finish.surface(k, q, scale=1 / 1.45)
        skin('horse' if name == 'horse-c' else name, rows[:, :3], rows[:, 3:6], rows[:, 6:8], tri, riding.horse_weights(rows[:, :3], rows[:, 8]))
    return done


RIGGED = ROOT / 'view/units/baked/horse'


def skin(name, place, normal, uv, tri, weights):
    RIGGED.mkdir(parents=True, exist_ok=True)
    stored.write_mesh(RIGGED / f'{name}_skin.res', [dict(position=place, normal=normal, uv=uv, indices=tri, **weights)])


def gaits():
    riding.write_clips(RIGGED, stored)
    return RIGGED / 'horse_motion.res', 0, 0


def rider(name):
    """Blender dresses him; here he gets the forms that the game reads."""
    work = ROOT / 'build/forge/riders'
    work.mkdir(parents=True, exist_ok=True)
    done = subprocess.run(['blender', '-b', '--factory-startup', '-t', '2', '-P', HERE / 'riders.py', '--', work, name], capture_output=True, text=True,
                          env={**os.environ, 'PATH': '/usr/bin:/bin'})          # Blender takes its Python from the path
    if 'made ' + name not in done.stdout:
        sys.exit(done.stdout[-2000:] + done.stderr[-2000:])
    near, far = (stored.read(work / f'{name}{end}.res')[0] for end in ('', '_far'))
    near, far = riding.with_reins(near), riding.with_reins(far)
    picture = np.asarray(Image.open(io.BytesIO(stored.read(work / f'{name}_albedo.res'))).convert('RGBA')) / 255
    # people's shader brightens the owner's colour more than the one for horses and machines
    picture[..., 3] = 1 - owned(picture[..., 3])
    picture = np.where((picture[..., 3:] < .5) & (np.arange(4) < 3), np.clip(picture * 1.4 ** (1 / 2.2), 0, 1), picture)
    path = ROOT / f'assets/tolvar/units/{name}/{name}.glb'
    finish.write(path, {k: near[k] for k in ('position', 'normal', 'uv', 'indices')}, picture)
    path.with_name(f'{name}-landmarks.json').write_text(json.dumps(dict(landmarks=Skeleton().landmarks()), indent=1) + '\n')
    for m, end in (near, ''), (far, '_far'):
        weights = riding.rider_weights(m['bones'], m['weights'])
        RIGGED.mkdir(parents=True, exist_ok=True)
        stored.write_mesh(RIGGED / f'{name}_rider_skin{end}.res', [dict({k: m[k] for k in ('position', 'normal', 'uv', 'indices')}, **weights)])
    return path, len(near['indices']), picture.shape[0] / 1.8


PLENTY = 1300           # triangles: hulls of fewer get rounder parts
WHOLE = {'early_ram': early_ram.make, 'gaits': gaits, **{n: partial(rider, n) for n in hulls.RIDERS}, **{n: partial(animal, n) for n in ('wolf', *animals.HORSES)}}       # these write their own files


def fit(k, far, size):
    """Ships have nothing that must stay where it is, so they are stretched the last centimetres to their box."""
    P = np.concatenate([f[0] for f in k.faces])
    lo, hi = P.min(0), P.max(0)
    f = np.array(size) / (hi - lo)
    if abs(f - 1).max() > .08:
        print(f'{k.name}: stretched by {f.round(2)}, built {(hi - lo).round(2)} for {np.round(size, 2)}')
    middle = np.array([*(lo + hi)[:2] / 2, lo[2]])
    for kit in (k, far):
        kit.faces = [([(p - middle) * f for p in q[0]], *q[1:]) for q in kit.faces]


def hull(name, design):
    folder, (x, y, z), _, draft = hulls.HULLS[name]
    m = hulls.metres(name)

    def build(far, finer):
        k = Machine(name if far else hulls.stem(name), m)
        k.far, k.finer = far, finer
        k.floats, k.draft, k.dusty = folder == hulls.SHIP, draft * m, folder == hulls.VEHICLE
        design(k, x * m, y * m, z * m)
        return k
    few = build(False, 1).tris() <= PLENTY          # then its parts can be rounder
    finer = next((f for f in (1.5, 1.25) if few and build(False, f).tris() < 1.5 * PLENTY), 1)
    k, far = build(False, finer), build(True, finer)
    if folder == hulls.SHIP and name not in hulls.SPIN:
        fit(k, far, (x * m, z * m, y * m))
    return write(k, ROOT / hulls.path(name), ('hull', name, far))


def place(name):
    """What a sheet needs: (name, files with their places, metres a unit, depth in the water)."""
    if name in hulls.HULLS:
        m = hulls.metres(name)
        return name, [(ROOT / hulls.path(name), (0, 0))], m, hulls.HULLS[name][3] * m
    if name == 'early_ram':
        return name, [(early_ram.PATH, (0, 0))], 1.45, 0, 90
    if name in hulls.RIDERS:
        units = ROOT / 'assets/tolvar/units'
        return name, [(units / f'horse/{hulls.RIDERS[name]}.glb', (0, 0)),
                      (units / f'{name}/{name}.glb', (0, 0), partial(animals.astride, hips=Skeleton().joint['hips'][2]))], 1.45, 0, 90
    if name in WHOLE:
        return name, [(ROOT / f'assets/tolvar/units/{"wolf" if name == "wolf" else "horse"}/{name}.glb', (0, 0))], 1.45, 0, 0 if name == 'wolf' else 90
    folder = ROOT / 'assets/tolvar/units/machines' / name
    files = [(folder / f'{name}.glb', (0, 0))]
    if name in siege.ARMS:
        files.append((folder / f'{name}-arm.glb', hulls.ENGINES[name][3]))
    return name, files, siege.metres(name), 0


def strips(names):
    """Eight moments of each clip, a row for each."""
    import pictures
    motion = stored.read(RIGGED / 'horse_motion.res')
    document = json.loads((RIGGED / 'horse.json').read_text())['riders']
    models = []
    for name in names:
        for slot in range(7):
            for moment in range(8):
                row = motion[document[name]['first'] + slot * riding.FRAMES + moment * 4 + 3 * (moment == 7)]

                def bend(place, normal, mesh=None, on=False, row=row):
                    return riding.posed(mesh['bones'], mesh['weights'], row, *riding.joined(mesh['position'], mesh['normal'], on))
                horse, man = (stored.read(RIGGED / f'{m}_skin.res')[0] for m in (hulls.RIDERS[name], name + '_rider'))
                models.append((str(slot), [(ROOT / f'assets/tolvar/units/horse/{hulls.RIDERS[name]}.glb', (0, 0), partial(bend, mesh=horse), horse),
                                           (ROOT / f'assets/tolvar/units/{name}/{name}.glb', (0, 0), partial(bend, mesh=man, on=True), man)], 1.45, 0, -8))
    pictures.field(models, ROOT / 'build/forge/gaits.png', 34, 8, (4.6, 5.2), yaws=(0,), names=False)


def ages(made):
    """A sheet of each age, and one of everything in the order of the ages."""
    import pictures
    units = json.loads((ROOT / 'data/source/units.json').read_text())
    units = units if isinstance(units, list) else next(v for v in units.values() if isinstance(v, list))
    by_age = {a: [] for a in 'prehistoric stone dawn bronze iron middle gunpowder industrial worldwar modern future'.split()}
    for u in units:
        name = {'ram': 'siege_ram'}.get(u['id'], u['id'])
        if name in made:
            by_age.setdefault(u['age'], []).append(name)
    by_age = {age: names for age, names in by_age.items() if names}
    for age, names in by_age.items():
        names.sort(key=lambda n: (n in hulls.HULLS, hulls.HULLS.get(n, '')[:1]))
        pictures.field([place(n) for n in names if n != 'gaits'], ROOT / f'build/forge/machines-{age}.png', 22, 4, (15, 7.5))
    everything = [place(n) for names in by_age.values() for n in names]
    pictures.field(everything, ROOT / 'build/forge/machines-all.png', 16, 9, (8.6, 7.2), yaws=(25,), names=False)


def main(words):
    names = [w for w in words if not w.startswith('--')]
    made = designs()
    if '--look' in words and names == ['ages']:
        return ages(made)
    if '--gaits' in words:
        return strips(names)
    if unknown := [n for n in names if n not in made]:
        return f'not designed: {" ".join(unknown)}'
    if '--look' in words:
        import pictures
        pictures.Sheet.holes = '--holes' in words
        names = names or list(made)
        ground = 'water' if all(n in hulls.HULLS and hulls.HULLS[n][0] == hulls.SHIP for n in names) else 'earth'
        pictures.field([place(n) for n in names if n != 'gaits'], ROOT / 'build/forge/machines.png',
                       *([50, 2, (15, 7.5)] if '--near' in words else [10, 6, (15, 6.5)]), ground=ground)
        return 0
    if not (ROOT / 'build/forge/sheets/deck.png').exists():         # the material sheets, shared with the buildings
        subprocess.run([sys.executable, HERE.parent / 'buildings/sheets.py', ROOT / 'build/forge/sheets'], check=True)
    for name in names or made:
        start = time.time()
        path, triangles, ppm = made[name]() if name in WHOLE else (hull if name in hulls.HULLS else engine)(name, made[name])
        if name in siege.ARMS:
            engine(name, siege.ARMS[name], True)
        print(f'{name}: {triangles} triangles, {ppm:.0f} px/m, {path.stat().st_size // 1000} kB, {time.time() - start:.1f} s', flush=True)


if __name__ == '__main__':
    sys.exit(main(sys.argv[1:]))
