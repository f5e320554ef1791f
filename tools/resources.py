#!/usr/bin/env python3
"""Makes what the client ships into a folder: resources.py OUT SHARED [FOLDER OF CODE...]

SHARED is laid out as the client sees it. What lies below the code in a folder of one of the names in BESIDE_CODE joins
it: games/roulette/sprites/wheel/ball.svg becomes sprites/wheel/ball. So a game keeps all that belongs to it in one place.

Folders with a maker of their own (tools/make_FOLDER.py with make(files, out)) are made by it, everything else is copied.
Only what changed is done again; what left the sources leaves the output too.
"""
import os
import pathlib
import sys

TOOLS = pathlib.Path(__file__).parent
BESIDE_CODE = ("animations", "faces", "films", "sounds", "sprites", "templates", "texts", "xml")


def below(folder, path=""):
    """Every file below a folder, with the path that the client knows it by. Editors' own files are left out."""
    for entry in os.scandir(folder):
        if entry.name.startswith(".") or entry.name.endswith("~"):
            continue
        if entry.is_dir():
            yield from below(entry.path, f"{path}{entry.name}/")
        else:
            yield path + entry.name, entry


def beside(code):
    for entry in os.scandir(code) if os.path.isdir(code) else ():
        if entry.is_dir():
            yield from below(entry.path, entry.name + "/") if entry.name in BESIDE_CODE else beside(entry.path)


def check_names(files):
    """The client asks for a file without its extension, and for a template by its name alone."""
    known = {}
    for path, source in files:
        name = os.path.splitext(path)[0].lower()
        if name.startswith("templates/"):
            name = os.path.basename(name)
        if name in known:
            sys.exit(f"error: two files of one name: {known[name]} and {source}")
        known[name] = source


def copy(files, out):
    import shutil

    for path, source in files.items():
        old, new = source.stat(), out / path
        if not new.exists() or new.stat().st_mtime_ns != old.st_mtime_ns:
            new.parent.mkdir(parents=True, exist_ok=True)
            shutil.copy2(source, new)


def main(out, shared, *code):
    found = sorted((path, entry.path, entry.stat().st_mtime_ns)
                   for files in (below(shared), *map(beside, code)) for path, entry in files)
    tools = [(tool.name, tool.stat().st_mtime_ns) for tool in sorted(TOOLS.glob("*.py"))]
    made_from, stamp = f"{tools}\n{found}", out.parent / f"{out.name}-made-from"
    if out.exists() and stamp.exists() and stamp.read_text(encoding="utf-8") == made_from:
        return
    stamp.unlink(missing_ok=True)
    check_names((path, source) for path, source, _ in found)

    import importlib

    copies, made = {}, {}
    for path, source, _ in found:
        folder, slash, rest = path.partition("/")
        if slash and (TOOLS / f"make_{folder}.py").exists():
            made.setdefault(folder, {})[rest] = pathlib.Path(source)
        else:
            copies[path] = pathlib.Path(source)
    makers = {folder: importlib.import_module(f"make_{folder}") for folder in made}
    places = tuple(getattr(maker, "MAKES", f"{folder}/") for folder, maker in makers.items())
    for path, old in list(below(out)) if out.exists() else ():
        if path not in copies and not path.startswith(places):
            os.unlink(old.path)
    copy(copies, out)
    for folder, maker in makers.items():
        maker.make(made[folder], out)
    stamp.write_text(made_from, encoding="utf-8")


if __name__ == "__main__":
    main(*map(pathlib.Path, sys.argv[1:]))
