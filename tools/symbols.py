"""Draws the symbols of a slot machine: COLLECTION/NAME.svg for each line "NAME plate: drawing" of symbols.txt.

A drawing is SVG on 200 x 200 around 0,0, with the colours of GRADIENTS as url(#gold); "@suit spades" is a suit of the
playing cards. The plate is the colour behind it, with a "*" for one that does more than pay: its edge is gold. A line
"NAME = double OTHER" draws another one twice as high, "NAME = shadow OTHER" as a shadow of itself.
"""
import pathlib
import re

PLATES = {"R": ("#c9584c", "#6e1f18"), "G": ("#2f9272", "#0f4434"), "B": ("#4a86c8", "#173a66"), "P": ("#8a66bd", "#3c2266"),
          "N": ("#a8703a", "#4d2a0e"), "K": ("#4a5d56", "#141f1b"), "S": ("#e6cf96", "#a37c3c"), "W": ("#dcecf7", "#86aac6"),
          "T": ("#2aa3a8", "#0c4a50"), "O": ("#e08a3a", "#84410c")}
GRADIENTS = {"gold": ("#ffe08a", "#c98a1b"), "red": ("#e8604f", "#9e2d24"), "wood": ("#c07a3a", "#6a3a12"), "iron": ("#93a89f", "#26352f"),
             "white": ("#ffffff", "#cfd8d4"), "green": ("#57c79b", "#1c6a4f"), "blue": ("#6fb2f2", "#23589a"), "purple": ("#b18ae0", "#55338a"),
             "skin": ("#f8d2b0", "#dca07a"), "ice": ("#ffffff", "#8fc7ea"), "black": ("#3a4a44", "#0b1512")}
CARDS = pathlib.Path(__file__).parent.parent / "game/cards/sprites/cards/cards.txt"


def suits():
    found = re.findall(r"^suit (\w+) (\S+): (.+)$", CARDS.read_text(encoding="utf-8"), re.M)
    return {name: f'<g transform="translate(-62 -62) scale(1.24)"><path d="{path}" fill="{"#ff6a58" if colour != "#15201c" else "#1b2a25"}" '
            f'stroke="#fff" stroke-width="7" stroke-linejoin="round" paint-order="stroke"/></g>' for name, colour, path in found}


def gradients(drawing):
    used = sorted(set(re.findall(r"url\(#(\w+)\)", drawing)))
    return "".join(f'<linearGradient id="{name}" x2="0" y2="1"><stop offset="0" stop-color="{GRADIENTS[name][0]}"/>'
                   f'<stop offset="1" stop-color="{GRADIENTS[name][1]}"/></linearGradient>' for name in used)


def svg(drawing, plate, height=200):
    light, dark = PLATES[plate[0]]
    edge = "#f5c04a" if "*" in plate else "#ffffff"
    top = -height / 2
    return (f'<svg xmlns="http://www.w3.org/2000/svg" width="200" height="{height}" viewBox="-100 {top:g} 200 {height}">{gradients(drawing)}'
            f'<linearGradient id="plate" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{dark}"/></linearGradient>'
            f'<rect x="-97" y="{top + 3:g}" width="194" height="{height - 6}" rx="26" fill="url(#plate)"/>'
            f'<rect x="-93" y="{top + 7:g}" width="186" height="{height - 14}" rx="22" fill="none" stroke="{edge}" '
            f'stroke-opacity="{1 if "*" in plate else 0.28}" stroke-width="{7 if "*" in plate else 4}"/>{drawing}</svg>')


def make(table, collection, folder):
    """Draws the files below the folder, and returns them by their paths there."""
    (folder / collection).mkdir(parents=True, exist_ok=True)
    cards, known, drawn = suits(), {}, {}
    for text in table.read_text(encoding="utf-8").splitlines():
        if not text or text.startswith("#"):
            continue
        if ":" in text.split("<")[0].split("@")[0]:
            head, drawing = text.split(":", 1)
            name, plate = head.split()
            drawing = re.sub(r"@suit (\w+)", lambda match: cards[match[1]], drawing.strip())
            known[name] = (drawing, plate)
            picture = svg(drawing, plate)
        else:
            name, kind, other = re.fullmatch(r"(\S+) = (\w+) (\S+)", text).groups()
            drawing, plate = known[other]
            picture = (svg(f'<g transform="scale(1.05 1.75)">{drawing}</g>', plate, 400) if kind == "double" else
                       svg(f'<g opacity=".3">{drawing}</g>', "K"))
        path = f"{collection}/{name}.svg"
        target = drawn[path] = folder / path
        if not target.exists() or target.read_text(encoding="utf-8") != picture:
            target.write_text(picture, encoding="utf-8")
    return drawn
