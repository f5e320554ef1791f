"""Draws the pictures of moving smileys from a table of steps: SHEET/NUMBER.svg for each number of a line
"SHEET FIRST LAST: step; step". A picture is 48 wide and high, counted from the upper left.

    f Y            a face of this colour              e 3 1      its eyes: radius, how far they are open
    t 9 5          its mouth: half the width, how deep it hangs; below 0 it is sad
    o K 24 24 6 4  a disc: middle, half the width, half the height (as the width)
    p R M4 4h40z   an area inside a path              l K 3 M4 4h40   a line along one: its width first
    g 12 24 40     what follows is turned: degrees, around which point; "g 0" ends it
    m 0 4          what follows is moved; "m 0 0" ends it

A number may move: 2~8 goes there and back while the pictures pass, 2~8*3 three times, 2>8 there only.
"""
import math
import re

COLOURS = {"Y": "#ffd23f", "K": "#3a2a12", "W": "#ffffff", "R": "#e5484d", "P": "#ff8fa3", "B": "#4aa3e0", "A": "#bfe6ff",
           "G": "#3fae6a", "D": "#1f7a45", "O": "#f0932b", "N": "#a8692e", "S": "#c9d1d6", "L": "#ffe9a8", "V": "#9b6bd6",
           "T": "#f2c79a", "Q": "#7b4a1f"}
SIZE = 48
MOVING = re.compile(r"(-?[\d.]+)([~>])(-?[\d.]+)(?:\*(\d+))?")


def at(text, time):
    """The step at a time from 0 to 1."""
    def number(found):
        low, high, times = float(found[1]), float(found[3]), int(found[4] or 1)
        part = time if found[2] == ">" else (1 - math.cos(2 * math.pi * time * times)) / 2
        return f"{low + (high - low) * part:.3g}"
    return MOVING.sub(number, text)


def disc(colour, x, y, rx, ry=None):
    return f'<ellipse cx="{x}" cy="{y}" rx="{rx}" ry="{rx if ry is None else ry}" fill="{colour}"/>'


def draw(step):
    kind, *words = step.split()
    if kind == "e":
        radius, open_ = map(float, words)
        return "".join(disc(COLOURS["K"], x, 19, radius, f"{max(0.8, radius * 1.3 * open_):.3g}") for x in (16, 32))
    if kind == "t":
        width, depth = map(float, words)
        return f'<path stroke="{COLOURS["K"]}" stroke-width="3" d="M{24 - width:g} 30Q24 {30 + 2 * depth:g} {24 + width:g} 30"/>'
    colour = COLOURS[words[0]]
    if kind == "f":
        return (f'<circle cx="24" cy="24" r="21.5" fill="{colour}"/><ellipse cx="24" cy="12" rx="14" ry="7" fill="#fff" fill-opacity=".28"/>'
                f'<path fill="#000" fill-opacity=".12" d="M3.5 30a21.500 21.500 0 0 0 41 0a23 19 0 0 1-41 0z"/>')
    if kind == "o":
        return disc(colour, *words[1:])
    if kind == "p":
        return f'<path fill="{colour}" d="{" ".join(words[1:])}"/>'
    if kind == "l":
        return f'<path stroke="{colour}" stroke-width="{words[1]}" d="{" ".join(words[2:])}"/>'
    raise SystemExit(f"smileys have no step {step!r}")


def picture(steps, time):
    body, turned, moved = "", False, False
    for step in steps:
        kind, *numbers = at(step, time).split()
        if kind not in "gm":
            body += draw(" ".join([kind, *numbers]))
            continue
        if turned if kind == "g" else moved:
            body += "</g>"
        on = any(float(n) for n in numbers) and len(numbers) > 1
        if kind == "g":
            turned = on
        else:
            moved = on
        if on:
            body += f'<g transform="{"rotate" if kind == "g" else "translate"}({" ".join(numbers)})">'
    body += "</g>" * (turned + moved)
    return body


def make(table, _, folder):
    """Draws the files below the folder, and returns them by their paths there."""
    drawn = {}
    for text in table.read_text(encoding="utf-8").splitlines():
        if not text or text.startswith("#"):
            continue
        pictures, steps = text.split(":", 1)
        sheet, first, last = pictures.split()
        numbers = range(int(first), int(last) + 1)
        steps = [step.strip() for step in steps.split(";")]
        (folder / sheet).mkdir(parents=True, exist_ok=True)
        for i, number in enumerate(numbers):
            svg = (f'<svg xmlns="http://www.w3.org/2000/svg" width="{SIZE}" height="{SIZE}" fill="none" stroke-linecap="round" '
                   f'stroke-linejoin="round">{picture(steps, i / max(1, len(numbers) - 1))}</svg>')
            target = drawn[f"{sheet}/{number}.svg"] = folder / sheet / f"{number}.svg"
            if not target.exists() or target.read_text(encoding="utf-8") != svg:
                target.write_text(svg, encoding="utf-8")
    return drawn
