#!/usr/bin/env python3
"""Writes what the European roulette's table is made from: roulette_table.py GAMES/ROULETTE

- xml/roulette/roulette_europe_model.xml: 157 places to bet on, each with the numbers it covers and its limits, and the
  coins. A number's place is the number plus 1; the others follow: splits, streets, corners, lines, dozens, columns, even
  chances.
- templates/parts/RouletteFelt.xml: the same places on the felt, where a finger finds them.
- templates/parts/RouletteRotor.xml and sprites/roulette/rotor.svg: the wheel's pockets in their order.
"""
import math
import pathlib
import sys

RED = {1, 3, 5, 7, 9, 12, 14, 16, 18, 19, 21, 23, 25, 27, 30, 32, 34, 36}
NUMBERS = range(1, 37)
COINS = (1, 5, 10, 25, 100)
WHEEL = (0, 32, 15, 19, 4, 21, 2, 25, 17, 34, 6, 27, 13, 36, 11, 30, 8, 23, 10, 5, 24, 16, 33, 1, 20, 14, 31, 9, 22, 18, 29,
         7, 28, 12, 35, 3, 26)
ZERO_ANGLE = 161.5  # the angle of the zero's pocket, clockwise from the far side

# The betting table in portrait: even chances and dozens on the left, then three columns of numbers, with the zero above
# them and the bets on columns below. Positions are shares of its width, and lines of its height.
LEFT, LINES = (.17, .34), 14
COLUMN = (1 - LEFT[1]) / 3
STRIP = (.17, .21)  # how far a place between numbers reaches into these
SPLIT = .125  # the same for a place between two rows. The rows are low, and a hasty press has to meet the number


def places():
    """Code and cells, in the order of their ids. Rows of three lie beside each other: 1 2 3, 4 5 6…"""
    for number in (0, *NUMBERS):
        yield f"number_{number}", [number]
    groups = [("split", [[0, 1], [0, 2], [0, 3]]), ("street", [[0, 1, 2], [0, 2, 3]]), ("corner", [[0, 1, 2, 3]]),
              ("line", [])]
    for name, cells in groups:
        for n in NUMBERS:
            first, last = n % 3 == 1, n % 3 == 0
            below = n + 3 <= 36
            if name == "split":
                cells += [[n, n + 1]] * (not last) + [[n, n + 3]] * below
            elif name == "street" and first:
                cells.append([n, n + 1, n + 2])
            elif name == "corner" and below and not last:
                cells.append([n, n + 1, n + 3, n + 4])
            elif name == "line" and first and below:
                cells.append([*range(n, n + 6)])
        for some in cells:
            yield f"{name}_{'_'.join(map(str, some))}", some
    for third in range(3):
        yield f"dozen_{third + 1}", [*range(third * 12 + 1, third * 12 + 13)]
    for column in range(3):
        yield f"column_{column + 1}", [*range(column + 1, 37, 3)]
    yield "red", [n for n in NUMBERS if n in RED]
    yield "black", [n for n in NUMBERS if n not in RED]
    yield "even", [n for n in NUMBERS if n % 2 == 0]
    yield "odd", [n for n in NUMBERS if n % 2]
    yield "low", [*range(1, 19)]
    yield "high", [*range(19, 37)]


def limits(cells):
    return 1, 20 if len(cells) <= 6 else 100


def table(out):
    lines = ["<roulette>", "  <positions>"]
    for number, (code, cells) in enumerate(places(), 1):
        least, most = limits(cells)
        lines.append(f'    <position code="{code}" id="{number}" cells="{",".join(map(str, cells))}"'
                     f' pay="{36 // len(cells) - 1}" min="{least}" max="{most}"/>')
    lines += ["  </positions>", "  <coins>"]
    for number, price in enumerate(COINS, 1):
        lines.append(f'    <coin id="{number}" code="coin_{price}" price="{price}" count="1"/>')
    lines += ["  </coins>", "</roulette>"]
    out.write_text("\n".join(lines) + "\n")


def colour(number):
    return "#1D6A52" if number == 0 else "#A8342B" if number in RED else "#17201D"


def cell(number):
    """Left, top, right and bottom: across in columns of numbers, down in lines."""
    if number == 0:
        return 0, 0, 3, 1
    row, column = divmod(number - 1, 3)
    return column, row + 1, column + 1, row + 2


def area(code, cells):
    """Where a press meets a place, as cell() gives it. The outer fields lie left of the numbers and below them."""
    kind = code.split("_")[0]
    across, down = STRIP
    even = {"low": 1, "even": 3, "red": 5, "black": 7, "odd": 9, "high": 11}
    if kind == "number":
        return cell(cells[0])
    if kind in even:
        return "left", even[kind], 0, even[kind] + 2
    if kind == "dozen":
        top = int(code[-1]) * 4 - 3
        return "middle", top, 0, top + 4
    if kind == "column":
        left = int(code[-1]) - 1
        return left, 13, left + 1, 14
    inside = [cell(n) for n in cells if n]
    left, top = min(c[0] for c in inside), min(c[1] for c in inside)
    right, bottom = max(c[2] for c in inside), max(c[3] for c in inside)
    if 0 in cells:  # on the line below the zero
        middle = (left + right) / 2 if len(cells) == 2 else cells[2] - 1 if len(cells) == 3 else 0
        wide, high = (.5 - across, SPLIT) if len(cells) == 2 else STRIP
        return middle - wide, 1 - high, middle + wide, 1 + high
    if kind == "street":
        return -across, top + down, across, bottom - down
    if kind == "line":
        return -across, top + 1 - down, across, top + 1 + down
    if kind == "corner":
        return left + 1 - across, top + 1 - down, left + 1 + across, top + 1 + down
    if bottom - top == 1:  # side by side
        return left + 1 - across, top + down, left + 1 + across, bottom - down
    return left + across, top + 1 - SPLIT, right - across, top + 1 + SPLIT


def anchor(left, top, right, bottom):
    if left == "left":
        x = 0, LEFT[0]
    elif left == "middle":
        x = LEFT
    else:
        x = LEFT[1] + left * COLUMN, LEFT[1] + right * COLUMN
    return " ".join(f"{n:.4f}".rstrip("0").rstrip(".") for n in (x[0], 1 - bottom / LINES, x[1], 1 - top / LINES))


def felt(out):
    lines = ["<!-- Written by tools/roulette_table.py. -->", '<object name="RouletteFelt">']
    for number in (0, *NUMBERS):
        lines.append(f'  <use template="RouletteCell" name="Number{number}" fill="0 0 0 0" anchor="{anchor(*cell(number))}">'
                     f'<set at="Field" Image.color="{colour(number)}"/><set at="Text" Text.text="{number}"/></use>')
    captions = {"red": ("#A8342B", ""), "black": ("#17201D", ""), "dozen_1": ("", "1–12"), "dozen_2": ("", "13–24"),
                "dozen_3": ("", "25–36"), "low": ("", "1–18"), "high": ("", "19–36")}
    keys = {"even": "roulette.game.field_even", "odd": "roulette.game.field_odd"}
    spaces = []
    for number, (code, cells) in enumerate(places(), 1):
        where = area(code, cells)
        if len(cells) > 6:
            fill, text = captions.get(code, ("", "2:1"))
            said = f'key="{keys[code]}"' if code in keys else f'text="{text}"'
            lines.append(f'  <use template="RouletteCell" name="{code}" fill="0 0 0 0" anchor="{anchor(*where)}">'
                         f'<set at="Field" Image.color="{fill or "#00000040"}"/><set at="Text" Text.{said}/></use>')
        spaces.append((len(cells) not in (1, 12, 18), f'  <use template="RouletteSpace" name="Space{number}"'
                       f' fill="0 0 0 0" anchor="{anchor(*where)}"><set ZQVRouletteBetSpace.m_id="{number}"/></use>'))
    # Places between numbers come last, so they are touched before the numbers.
    lines += [line for _, line in sorted(spaces, key=lambda space: space[0])] + ["</object>"]
    out.write_text("\n".join(lines) + "\n")


def rotor(template, picture):
    """The middle of a bowl of 1000 x 1000 with a radius of 5.5 of the ball's units."""
    unit = 500 / 5.5
    step = 360 / len(WHEEL)

    def at(radius, angle):
        a = math.radians(angle)
        return f"{500 + radius * unit * math.sin(a):.1f} {500 - radius * unit * math.cos(a):.1f}"

    lines = ["<!-- Written by tools/roulette_table.py. -->", '<object name="RouletteRotor">',
             '  <Image sprite="roulette/rotor" touchable="false"/>']
    drawn = ['<svg xmlns="http://www.w3.org/2000/svg" width="720" height="720" viewBox="140 140 720 720">',
             f'<circle cx="500" cy="500" r="{3.95 * unit:.1f}" fill="#d9a441"/>']
    for index, number in enumerate(WHEEL):
        angle = ZERO_ANGLE + index * step
        for inner, outer, shade in ((2.05, 2.95, .62), (3, 3.85, 1)):
            rgb = [int(colour(number)[i:i + 2], 16) * shade for i in (1, 3, 5)]
            near, far = angle - step / 2 + .5, angle + step / 2 - .5
            drawn.append(f'<path d="M{at(inner, near)}L{at(outer, near)}A{outer * unit:.1f} {outer * unit:.1f} 0 0 1 '
                         f'{at(outer, far)}L{at(inner, far)}Z" fill="#{"".join(f"{round(c):02x}" for c in rgb)}"/>')
        x, y = (float(n) for n in at(3.42, angle).split())
        lines.append(f'  <object name="N{number}" place="{x - 500:.0f} {500 - y:.0f} 60 48" rotation="{-angle % 360:.2f}">'
                     f'<Text text="{number}" style="caption" align="center" touchable="false"/></object>')
    drawn += [f'<circle cx="500" cy="500" r="{1.98 * unit:.1f}" fill="#7a4a22"/>',
              f'<circle cx="500" cy="500" r="{1.5 * unit:.1f}" fill="#8f5a2c"/>',
              *(f'<path transform="rotate({turn} 500 500)" d="M488 500L494 400H506L512 500Z" fill="#f5c04a"/>'
                f'<circle cx="{500 + 100 * math.sin(math.radians(turn)):.1f}" cy="{500 - 100 * math.cos(math.radians(turn)):.1f}"'
                ' r="14" fill="#ffd874"/>' for turn in (0, 90, 180, 270)),
              '<circle cx="500" cy="500" r="34" fill="#ffd874"/><circle cx="500" cy="500" r="20" fill="#a86c0c"/></svg>']
    template.write_text("\n".join(lines + ["</object>"]) + "\n")
    picture.write_text("\n".join(drawn) + "\n")


def main(folder):
    game = pathlib.Path(folder)
    parts, sprites = game / "templates/parts", game / "sprites/roulette"
    for made in (parts, sprites):
        made.mkdir(parents=True, exist_ok=True)
    table(game / "xml/roulette/roulette_europe_model.xml")
    felt(parts / "RouletteFelt.xml")
    rotor(parts / "RouletteRotor.xml", sprites / "rotor.svg")


if __name__ == "__main__":
    main(*sys.argv[1:])
