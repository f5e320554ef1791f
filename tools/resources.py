#!/usr/bin/env python3
"""Makes what the client ships from resources/ into the build folder: resources.py SOURCE OUT

Folders with a maker of their own (tools/make_FOLDER.py with make(source, out)) are made by it, everything else is
copied. Only what changed is done again; what left the source leaves the output too.
"""
import importlib.util
import pathlib
import shutil
import sys


def files(folder):
    return {p.relative_to(folder) for p in folder.rglob("*") if p.is_file()}


def mirror(source, out):
    wanted = files(source)
    for path in files(out) - wanted if out.exists() else ():
        (out / path).unlink()
    for path in wanted:
        old, new = source / path, out / path
        if not new.exists() or new.stat().st_mtime_ns != old.stat().st_mtime_ns:
            new.parent.mkdir(parents=True, exist_ok=True)
            shutil.copy2(old, new)


def main(source, out):
    tools = pathlib.Path(__file__).parent
    out.mkdir(parents=True, exist_ok=True)
    # Copies first: a maker may write into a folder that is also copied.
    for entry in sorted(source.iterdir(), key=lambda e: ((tools / f"make_{e.name}.py").exists(), e.name)):
        maker = tools / f"make_{entry.name}.py"
        if maker.exists():
            spec = importlib.util.spec_from_file_location(maker.stem, maker)
            module = importlib.util.module_from_spec(spec)
            spec.loader.exec_module(module)
            module.make(entry, out)
        elif entry.is_dir():
            mirror(entry, out / entry.name)
        else:
            shutil.copy2(entry, out / entry.name)


if __name__ == "__main__":
    main(pathlib.Path(sys.argv[1]), pathlib.Path(sys.argv[2]))
