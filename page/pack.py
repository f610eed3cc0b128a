"""Packs what the page loads. Each packed file is named by its content, so that a browser can keep it for ever.

    pack.py --check                     does every file have a place in portions.txt?
    pack.py FOLDER                      packs the game's files; FOLDER/packs.js lists them
    pack.py FOLDER velkorin.wasm        packs the program; FOLDER/program.js names it
"""
import fnmatch
import gzip
import hashlib
import json
import re
import sys
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
LIST = ROOT / "page/portions.txt"
SHIPPED = ["assets", "shaders", "data/source", "ai", "view/units"]
SHORT = (",", ":")
SOURCES = {".cpp", ".h", ".md"}


def either(pattern):
    """{a,b}c stands for ac and bc."""
    braces = re.search(r"{([^{}]*)}", pattern)
    if not braces:
        return [pattern + "*" if pattern.endswith("/") else pattern]
    return [one for word in braces[1].split(",") for one in either(pattern[:braces.start()] + word + pattern[braces.end():])]


def by_age(patterns):
    """The same patterns with the units of each age: their files have "_" or "-" between two words."""
    ages = {}
    for unit in json.loads((ROOT / "data/source/units.json").read_text()):
        ages.setdefault(unit["age"], []).extend([unit["id"], unit["id"].replace("_", "-")])
    return [(age, [pattern.replace("UNIT", "{" + ",".join(ids) + "}") for pattern in patterns]) for age, ids in ages.items()]


def rules():
    """(portion, patterns) of each line."""
    found = []
    for line in LIST.read_text().splitlines():
        portion, *patterns = line.split("#")[0].split() or [""]
        if portion:
            found += by_age(patterns) if portion == "AGE" else [(portion, patterns)]
    return [(portion, [one for pattern in patterns for one in either(pattern)]) for portion, patterns in found]


def shipped_files():
    files = (file for folder in SHIPPED for file in (ROOT / folder).rglob("*"))
    return sorted(f.relative_to(ROOT).as_posix() for f in files if f.is_file() and f.suffix not in SOURCES)


def sorted_out(files, lines):
    """The files of each line, and those that no line wants."""
    fits = [re.compile("|".join(map(fnmatch.translate, patterns))).match for _, patterns in lines]
    taken, homeless = [[] for _ in lines], []
    for file in files:
        line = next((i for i in reversed(range(len(lines))) if fits[i](file)), None)
        (homeless if line is None else taken[line]).append(file)
    return taken, homeless


def packed(files):
    """All bytes, and where each file has its own: {folder: {name: [begin, length]}}. Equal files share theirs."""
    index, bodies, places, size = {}, [], {}, 0
    for file in files:
        body = (ROOT / file).read_bytes()
        digest = hashlib.sha256(body).digest()
        if digest not in places:
            places[digest] = size
            bodies.append(body)
            size += len(body)
        folder, name = file.rsplit("/", 1)
        index.setdefault(folder, {})[name] = [places[digest], len(body)]
    return b"".join(bodies), index


def keep(folder, name, content, files=None):
    """Writes the content under its own name, unless it lies there already."""
    file = folder / f"{name}-{hashlib.sha256(content).hexdigest()[:16]}.pack"
    if not file.exists():
        part = file.with_suffix(".part")
        part.write_bytes(gzip.compress(content, 9, mtime=0))
        part.replace(file)
    return {"portion": name, "file": f"{folder.name}/{file.name}", "packed": file.stat().st_size, "files": files or {}}


def write(folder, script, name, packs):
    (folder / script).write_text(f"const {name} = {json.dumps(packs, separators=SHORT)};\n")


def forget_old(folder, packs, program):
    """They would only fill the disk of the server."""
    known = {Path(pack["file"]).name for pack in packs}
    for file in folder.iterdir():
        if file.name.startswith("program-") == program and file.name not in known:
            file.unlink()


def main(arguments):
    if arguments[1:]:
        folder, program = Path(arguments[0]), Path(arguments[1])
        (folder / "packs").mkdir(exist_ok=True)
        pack = keep(folder / "packs", "program", program.read_bytes())
        write(folder, "program.js", "PROGRAM", pack)
        forget_old(folder / "packs", [pack], True)
        return
    lines = rules()
    taken, homeless = sorted_out(shipped_files(), lines)
    if homeless:
        sys.exit("\n".join(f"{file}: has no place in page/portions.txt" for file in homeless))
    if arguments == ["--check"]:
        return
    folder = Path(arguments[0])
    (folder / "packs").mkdir(exist_ok=True)
    with ThreadPoolExecutor(3) as pool:
        packs = list(pool.map(lambda job: keep(folder / "packs", job[0][0], *packed(job[1])),
                              [(line, files) for line, files in zip(lines, taken) if files]))
    write(folder, "packs.js", "PACKS", packs)
    forget_old(folder / "packs", packs, False)


main(sys.argv[1:])
