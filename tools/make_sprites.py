"""Draws sprites/COLLECTION/NAME.svg into shared pictures and writes down where each one lies. What a table NAME.txt there
lists is drawn by tools/NAME.py first.

One unit of an SVG file is one unit of the templates, and one pixel here. The table names the pictures, "picture width
height", then the sprites, "collection/name picture x y width height left bottom right top": x and y from the picture's
upper left, then the borders that slicing keeps, from data-border="left bottom right top" of the file's root element.
"""
import concurrent.futures
import hashlib
import importlib
import os
import pathlib
import re
import struct
import zlib

from PIL import Image

import svg

SIZE = 2048
ALONE = 1024  # a sprite that is wider or higher has a texture of its own
FIRST = "logo/aces", "theme/"  # what the client's first frame shows, in a small texture: so the window opens sooner
EDGE = 2  # the outermost pixels are repeated beyond the sprite, so that no neighbour shows at its edge


def pack(sizes):
    """Puts sprites in rows, the highest first: their places and the height of it all, or none when there is no room."""
    rows, places = [], {}  # [y, height, used width]
    for name, (width, height) in sorted(sizes.items(), key=lambda s: (-s[1][1], -s[1][0], s[0])):
        width, height = width + 2 * EDGE, height + 2 * EDGE
        row = next((r for r in reversed(rows) if r[2] + width <= SIZE), None)
        if not row:
            top = rows[-1][0] + rows[-1][1] if rows else 0
            if top + height > SIZE:
                return None
            row = [top, height, 0]
            rows.append(row)
        places[name] = (row[2] + EDGE, row[0] + EDGE)
        row[2] += width
    return places, sum(r[1] for r in rows)


def rasterise(source, picture):
    svg.renew(source, picture)
    with Image.open(picture) as image:
        return image.size


def borders(source):
    root = re.search(r"<svg\b[^>]*", source.read_text(encoding="utf-8"))
    found = root and re.search(r'\bdata-border="([^"]*)"', root.group())
    numbers = found.group(1).split() if found else ["0"] * 4
    if len(numbers) != 4:
        raise SystemExit(f"{source}: data-border takes four numbers: left bottom right top")
    return " ".join(numbers)


def png(image):
    """Stores the lines without PNG's filters: to undo these takes the client as long as all else about an image."""
    width, height = image.size
    pixels, line = image.tobytes(), 4 * width
    lines = b"".join(b"\0" + pixels[i:i + line] for i in range(0, len(pixels), line))
    parts = (b"IHDR", struct.pack(">IIBBBBB", width, height, 8, 6, 0, 0, 0)), (b"IDAT", zlib.compress(lines, 9)), (b"IEND", b"")
    return b"\x89PNG\r\n\x1a\n" + b"".join(
        struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data)) for kind, data in parts)


def compose(places, height, pictures, target):
    sheet = Image.new("RGBA", (SIZE, height))
    for name, (x, y) in places.items():
        with Image.open(pictures / f"{name}.png") as opened:
            image = opened.convert("RGBA")
        width, height = image.size
        for row, top, rows in ((0, y - EDGE, EDGE), (height - 1, y + height, EDGE)):
            sheet.paste(image.crop((0, row, width, row + 1)).resize((width, rows)), (x, top))
        sheet.paste(image, (x, y))
        for column, left in ((x, x - EDGE), (x + width - 1, x + width)):
            edge = sheet.crop((column, y - EDGE, column + 1, y + height + EDGE))
            sheet.paste(edge.resize((EDGE, height + 2 * EDGE)), (left, y - EDGE))
    unfinished = target.with_suffix(".part")
    unfinished.write_bytes(png(sheet))
    unfinished.replace(target)


def pages(sizes):
    """Collections stay together, and the small ones, which every screen uses, share pictures."""
    collections = {}
    for name, size in sizes.items():
        collections.setdefault(name.split("/")[0], {})[name] = size
    parts = []
    for sprites in sorted(collections.values(), key=lambda c: (sum(w * h for w, h in c.values()), min(c))):
        parts += [sprites] if pack(sprites) else [{name: size} for name, size in sorted(sprites.items())]
    page, full = {}, []
    for part in parts:
        if not pack(page | part):
            full.append(page)
            page = {}
        page |= part
    return [pack(page) for page in full + [page] if page]


def make(files, out):
    out, work = out / "sprites", out.parent / "sprites"
    for path in [path for path in files if path.endswith(".txt")]:
        maker = importlib.import_module(pathlib.Path(path).stem)
        files |= maker.make(files[path], os.path.dirname(path), work.parent / "drawn")
    files = {os.path.splitext(path)[0]: file for path, file in sorted(files.items()) if file.suffix == ".svg"}
    made_from = "\n".join([str(os.stat(__file__).st_mtime_ns)] + [f"{n} {p.stat().st_mtime_ns}" for n, p in files.items()])
    stamp = work / "made-from"
    if stamp.exists() and stamp.read_text() == made_from and (out / "table.txt").exists():
        return
    work.mkdir(parents=True, exist_ok=True)
    out.mkdir(parents=True, exist_ok=True)
    stamp.unlink(missing_ok=True)
    with concurrent.futures.ThreadPoolExecutor(os.cpu_count()) as pool:
        sizes = dict(zip(files, pool.map(lambda n: rasterise(files[n], work / f"{n}.png"), files)))
        alone = {name for name, size in sizes.items() if max(size) > ALONE}
        first = {name for name in sizes.keys() - alone if name.startswith(FIRST)}
        shared = [page for names in (first, sizes.keys() - first - alone)
                  for page in pages({name: sizes[name] for name in names})]
        jobs, table, pictures = [], [], {}
        for places, height in shared:
            # The name is made from the contents. So a texture that exists already is up to date.
            content = [os.stat(__file__).st_mtime_ns, *((name, place, files[name].stat().st_mtime_ns) for name, place in places.items())]
            picture = hashlib.sha1(repr(content).encode()).hexdigest()[:12]
            if not (out / f"{picture}.png").exists():
                jobs.append(pool.submit(compose, places, height, work, out / f"{picture}.png"))
            pictures[picture] = (SIZE, height)
            table += [(name, picture, x, y) for name, (x, y) in places.items()]
        for name in alone:
            picture = name.replace("/", "-")
            pictures[picture] = sizes[name]
            jobs.append(pool.submit((out / f"{picture}.png").write_bytes, (work / f"{name}.png").read_bytes()))
            table.append((name, picture, 0, 0))
        for job in jobs:
            job.result()
    for old in out.iterdir():
        if old.stem not in pictures:
            old.unlink()
    lines = [f"{picture} {width} {height}\n" for picture, (width, height) in pictures.items()]
    lines += [f"{n} {picture} {x} {y} {sizes[n][0]} {sizes[n][1]} {borders(files[n])}\n" for n, picture, x, y in sorted(table)]
    (out / "table.txt").write_text("".join(lines))
    stamp.write_text(made_from)
