"""Draws what the game server for development shows of gifts and awards, and its own face: keepsakes.py OUT FOLDER

gifts.txt has a drawing for each, below a line with its number. A drawing is SVG as in the tables of symbols.py, without a
plate. awards.txt lists medals, "NUMBER METAL RIBBON: SIGN": the sign is one of the client's icons or a number. With
"FIRST-LAST" the number in it grows from medal to medal.
"""
import concurrent.futures
import math
import os
import pathlib
import re
import sys

import svg
import symbols

SIZE = 240  # pixels, enough for pads
SPRITES = pathlib.Path(__file__).parent.parent / "resources/sprites"
METALS = {"gold": ("#ffe9a8", "#f5c04a", "#b5760f", "#5e3a04"), "silver": ("#ffffff", "#cfd8dc", "#84939b", "#2f3c43"),
          "bronze": ("#ffd2ae", "#d08a56", "#8a4a22", "#42200c")}
RIBBONS = {"red": ("#e8604f", "#a83529", "#7e2219"), "blue": ("#6fb2f2", "#2f6fb5", "#1d4a80"),
           "green": ("#57c79b", "#22805f", "#12543d"), "purple": ("#b18ae0", "#6c46a6", "#412669")}


def number(text):
    """A number in the style of the playing cards, as large as fits on the medal. Their ten is too narrow beside others."""
    digits = dict(re.findall(r"^value (\d): (.+)$", symbols.CARDS.read_text(encoding="utf-8"), re.M))
    digits |= {"0": "M30 8C4 8 4 74 30 74C56 74 56 8 30 8Z", "1": "M20 23L39 8V74"}
    stroke, gap, wide, high = 15, 7, 44, 66
    widths = [19 if digit == "1" else wide for digit in text]
    gaps = (len(text) - 1) * (stroke + gap)
    at, drawn = -(sum(widths) + gaps) / 2, []
    for digit, own in zip(text, widths):
        drawn.append(f'<path transform="translate({at + own / 2 - 30:g} -41)" d="{digits[digit]}"/>')
        at += own + stroke + gap
    # the same for all texts of one length
    size = min(0.92, 94 / math.hypot(len(text) * wide + gaps + stroke, high + stroke))
    return (f'<g transform="scale({size:.3f})" fill="none" stroke-width="{stroke}" stroke-linecap="round" '
            f'stroke-linejoin="round">{"".join(drawn)}</g>')


def icon(name):
    found = re.search(r"<svg[^>]*>(.*)</svg>", (SPRITES / f"icons/{name}.svg").read_text(encoding="utf-8"), re.S)
    return f'<g transform="scale(1.72) translate(-24 -24)">{found[1].strip()}</g>'


def medal(metal, ribbon, sign):
    light, plain, dark, ink = METALS[metal]
    bright, cloth, deep = RIBBONS[ribbon]
    if sign.isdigit():
        digits = number(sign)
        drawn = f'<g stroke="{ink}" stroke-opacity=".55" transform="translate(0 3)">{digits}</g><g stroke="{light}">{digits}</g>'
    else:
        drawn = icon(sign).replace("#fff", light)
    return f'''
  <linearGradient id="metal" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset=".45" stop-color="{plain}"/><stop offset="1" stop-color="{dark}"/></linearGradient>
  <linearGradient id="field" x2="0" y2="1"><stop offset="0" stop-color="{deep}"/><stop offset="1" stop-color="{cloth}"/></linearGradient>
  <path d="M66-96H26L-14-14H22z" fill="{cloth}"/><path d="M53-96H39L-1-14H9z" fill="{bright}"/>
  <path d="M-66-96H-26L14-14H-22z" fill="{bright}"/><path d="M-53-96H-39L1-14H-9z" fill="#fff" fill-opacity=".75"/>
  <circle cy="28" r="68" fill="{ink}"/><circle cy="28" r="65" fill="url(#metal)"/>
  <circle cy="28" r="51" fill="{ink}" fill-opacity=".6"/><circle cy="29" r="49" fill="url(#field)"/>
  <path d="M-55 9A59 59 0 0 1-14-29" fill="none" stroke="#fff" stroke-opacity=".8" stroke-width="5" stroke-linecap="round"/>
  <g transform="translate(0 28)">{drawn}</g>
'''


def drawings(folder):
    gifts = (folder / "gifts.txt").read_text(encoding="utf-8")
    for gift, drawing in re.findall(r"^(\d+)$((?:\n  .+)+)", gifts, re.M):
        yield f"gift_{gift}", symbols.gradients(drawing) + drawing
    awards = (folder / "awards.txt").read_text(encoding="utf-8")
    for first, last, metal, ribbon, sign in re.findall(r"^(\d+)(?:-(\d+))? (\w+) (\w+): (\w+)$", awards, re.M):
        for step in range(int(last or first) - int(first) + 1):
            yield f"award_{int(first) + step}", medal(metal, ribbon, str(int(sign) + step) if sign.isdigit() else sign)


def main(out, folder):
    sources = out.parent / "drawn/keepsakes"
    sources.mkdir(parents=True, exist_ok=True)
    pictures = {"house": SPRITES / "logo/emblem.svg"}
    for name, drawing in drawings(folder):
        picture = (f'<svg xmlns="http://www.w3.org/2000/svg" width="{SIZE}" height="{SIZE}" viewBox="-100 -100 200 200">'
                   f'{drawing}</svg>')
        source = sources / f"{name}.svg"
        if not source.exists() or source.read_text(encoding="utf-8") != picture:
            source.write_text(picture, encoding="utf-8")
        pictures[name] = source
    with concurrent.futures.ThreadPoolExecutor(os.cpu_count()) as pool:
        list(pool.map(lambda name: svg.renew(pictures[name], out / f"{name}.png"), pictures))


if __name__ == "__main__":
    main(*map(pathlib.Path, sys.argv[1:]))
