"""Draws wheels of fortune: COLLECTION/NAME.svg for each line "NAME size hole: value/colour value/colour …" of wheels.txt.

The first sector stands at the top, the others follow clockwise: each comes to the top when the wheel turns left by its
angle. "size" is the wheel's, "hole" that of the disc in its middle, both in template units. A sector without a value stays
empty; "x4" is four times as much. The numbers are written as on playing cards.
"""
import math
import pathlib
import re

COLOURS = {"R": ("#d8584b", "#8f2a20"), "G": ("#3fa37f", "#165a45"), "B": ("#4d8fd6", "#1d4a82"), "K": ("#33443e", "#101a17"),
           "Y": ("#ffd874", "#c98a1b"), "P": ("#8f6bc4", "#4b2f7d"), "N": ("#a8703a", "#5f3714"), "W": ("#f4efe2", "#cfc6ae")}
CARDS = pathlib.Path(__file__).parent.parent / "game/cards/sprites/cards/cards.txt"


def digits():
    found = dict(re.findall(r"^value (\d): (.+)$", CARDS.read_text(encoding="utf-8"), re.M))
    return found | {"0": "M30 8C4 8 4 74 30 74C56 74 56 8 30 8Z", "1": "M16 22L36 8V74", "x": "M14 34L46 70M46 34L14 70"}


def number(text, pens, colour, edge):
    step, left = 58, -29 * len(text)
    shapes = "".join(f'<path transform="translate({left + i * step:g} -40)" d="{pens[d]}"/>' for i, d in enumerate(text))
    return (f'<g fill="none" stroke-linecap="round" stroke-linejoin="round"><g stroke="{edge}" stroke-width="22">{shapes}</g>'
            f'<g stroke="{colour}" stroke-width="12">{shapes}</g></g>')


def wheel(size, hole, sectors, pens):
    middle, rim, step = size / 2, size * 0.035, 360 / len(sectors)
    radius, inner = middle - rim, hole / 2
    used = sorted({colour for _, colour in sectors})
    # One light for all sectors: bright outside, darker towards the middle.
    body = "".join(f'<radialGradient id="{c}" gradientUnits="userSpaceOnUse" cx="0" cy="0" r="{radius:g}"><stop offset="{inner / radius:.2f}" '
                   f'stop-color="{COLOURS[c][1]}"/><stop offset="1" stop-color="{COLOURS[c][0]}"/></radialGradient>' for c in used)
    body += f'<circle r="{middle:g}" fill="#8f5c08"/><circle r="{middle - 3:g}" fill="#f5c04a"/><circle r="{radius + 3:g}" fill="#5a3a06"/>'
    turn = math.radians(step / 2)
    x, y = radius * math.sin(turn), -radius * math.cos(turn)
    high = (radius + inner) / 2 + (radius - inner) * 0.08
    scale = min((radius - inner) * 0.5 / 80, 2 * high * math.sin(turn) * 0.62 / 116)
    for i, (value, colour) in enumerate(sectors):
        dark = colour in "YW"
        body += (f'<g transform="rotate({i * step:g})"><path d="M0 0L{-x:.1f} {y:.1f}A{radius:g} {radius:g} 0 0 1 {x:.1f} {y:.1f}z" '
                 f'fill="url(#{colour})" stroke="#f5c04a" stroke-width="5"/>')
        if value:
            body += (f'<g transform="translate(0 {-high:.1f}) scale({scale:.3f})">'
                     + number(value, pens, "#3a2500" if dark else "#ffffff", "#fff3cf" if dark else "#101a17") + "</g>")
        body += (f'</g><g transform="rotate({(i + 0.5) * step:g})"><circle cy="{-middle + rim / 2:g}" r="{rim * 0.36:g}" '
                 'fill="#fff3cf"/></g>')
    if inner:
        body += f'<circle r="{inner:g}" fill="#8f5c08"/><circle r="{inner - 5:g}" fill="#f5c04a"/><circle r="{inner - 13:g}" fill="#16221e"/>'
    return (f'<svg xmlns="http://www.w3.org/2000/svg" width="{size:g}" height="{size:g}" '
            f'viewBox="{-middle:g} {-middle:g} {size:g} {size:g}">{body}</svg>')


def make(table, collection, folder):
    """Draws the files below the folder, and returns them by their paths there."""
    (folder / collection).mkdir(parents=True, exist_ok=True)
    pens, drawn = digits(), {}
    for text in table.read_text(encoding="utf-8").splitlines():
        if not text or text.startswith("#"):
            continue
        head, row = text.split(":")
        name, size, hole = head.split()
        svg = wheel(float(size), float(hole), [tuple(sector.split("/")) for sector in row.split()], pens)
        path = f"{collection}/{name}.svg"
        target = drawn[path] = folder / path
        if not target.exists() or target.read_text(encoding="utf-8") != svg:
            target.write_text(svg, encoding="utf-8")
    return drawn
