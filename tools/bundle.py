#!/usr/bin/env python3
"""Makes bundles for the bundle server: bundle.py OUT VERSION FOLDER... [--url ADDRESS]

Each folder is laid out like resources/ and becomes the bundle OUT/NAME_VERSION, named after it. OUT/assets.xml lists
what the bundles have; as resources/xml/assets.xml it tells a client where to get it. What lies in a bundle's
templates/scenes, modals, games and modules, and its sprites, the client registers when it has the bundle. A file
"dependencies.txt" names the modules, a line each, that must be loaded before its game: a bundle B brings the module
BModule.
"""
import argparse
import importlib.util
import io
import os
import pathlib
import re
import sys
import tarfile
import tempfile
import xml.etree.ElementTree as xml

SYSTEMS = "/usr/bin/python3"  # has the packages that draw sprites; the first python3 of a shell may be another one
if not importlib.util.find_spec("PIL") and sys.executable != SYSTEMS:
    os.execv(SYSTEMS, [SYSTEMS, *sys.argv])

import resources

KINDS = {"scenes": "Scene", "modals": "Modal", "games": "Game", "modules": "Module"}


def build(folder, work):
    """Makes the files of a bundle in `work`, and returns its line of the catalogue."""
    name = folder.name
    if not re.fullmatch(r"[A-Za-z_][\w-]*", name, re.ASCII):
        sys.exit(f"{folder}: a bundle's name has letters, digits, '_' and '-'")
    resources.main(work, folder)
    entry = xml.Element(name)
    for kind, word in KINDS.items():
        for template in sorted((work / "templates" / kind).glob("*.xml")):
            entry.set(template.stem, word)
    for collection in sorted(p for p in (folder / "sprites").glob("*") if p.is_dir()):
        entry.set(collection.name, "Sprite")
    module = f"{name}Module"
    entry.set(module, "Module")
    templates = work / "templates"
    if not list(templates.rglob(f"{module}.xml")):
        templates.mkdir(exist_ok=True)
        (templates / f"{module}.xml").write_text(f'<object name="{module}">\n  <ZQModule/>\n</object>\n')
    needed = work / "dependencies.txt"
    if needed.exists():
        xml.SubElement(entry, "dependencies", {line: "Module" for line in needed.read_text().split()})
        needed.unlink()
    return entry


def pack(work, target):
    with tarfile.open(target, "w", format=tarfile.USTAR_FORMAT) as archive:
        for path in sorted(p for p in work.rglob("*") if p.is_file()):
            content = path.read_bytes()
            info = tarfile.TarInfo(str(path.relative_to(work)))
            info.size = len(content)
            archive.addfile(info, io.BytesIO(content))


def main():
    options = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    options.add_argument("out", type=pathlib.Path)
    options.add_argument("version", type=int)
    options.add_argument("folders", type=pathlib.Path, nargs="+")
    options.add_argument("--url", help="where the bundles will be found")
    given = options.parse_args()
    given.out.mkdir(parents=True, exist_ok=True)
    listed = given.out / "assets.xml"
    catalogue = xml.parse(listed).getroot() if listed.exists() else xml.Element("assets")
    if given.url:
        catalogue.set("bundles_url", given.url)
        catalogue.set("bundles_xml_url", f"{given.url}/bundles.xml")
    for folder in given.folders:
        with tempfile.TemporaryDirectory() as work:
            entry = build(folder.resolve(), pathlib.Path(work) / "bundle")
            pack(pathlib.Path(work) / "bundle", given.out / f"{folder.resolve().name}_{given.version}")
        for old in catalogue.findall(entry.tag):
            catalogue.remove(old)
        catalogue.append(entry)
    xml.indent(catalogue)
    xml.ElementTree(catalogue).write(listed, encoding="utf-8")


if __name__ == "__main__":
    main()
