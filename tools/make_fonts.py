"""Copies the fonts that resources/fonts/fonts.txt names from where the system keeps them: "name = file"."""
import pathlib
import shutil

SYSTEM = pathlib.Path("/usr/share/fonts")


def make(files, out):
    out = out / "fonts"
    out.mkdir(parents=True, exist_ok=True)
    wanted = [line.split("=") for line in files["fonts.txt"].read_text().splitlines() if "=" in line]
    wanted = {name.strip(): file.strip() for name, file in wanted}
    for old in out.iterdir():
        if old.stem not in wanted:
            old.unlink()
    for name, file in wanted.items():
        target = out / f"{name}.ttf"
        found = next(SYSTEM.rglob(file), None)
        if not found:
            raise SystemExit(f"the font {file} is not installed; packages.txt names its package")
        if not target.exists() or target.stat().st_mtime_ns != found.stat().st_mtime_ns:
            shutil.copy2(found, target)
