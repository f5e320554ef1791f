"""Draws flags from a table of steps: COLLECTION/cNUMBER.svg for each line "number: step; step".

    r RWB      rows of these colours, c RWB columns; a letter written twice is twice as wide
    t K 40     a triangle from the left edge, so deep      z R 26     teeth from there to the right edge
    n W 10     a cross with its upright left of the middle, x W 10 one in the middle
    b B 0 0 48 32   a box: left, top, width, height        u 0 0 48 32   the union flag in one
    p Y 0,0 96,0 0,64   an area with these corners         l W 0 0 96 64 9   a line: from, to, width
    o R 48 32 19   a disc: middle, radius                  q B 48 32 8 3   a ring: and its width
    s Y 48 32 12 5   a star: and its points (5)            m W 48 32 14   a crescent, open to the right
    k R 20 14 12   a small cross: middle, size             y B 48 32 14   the lower wave of a disc
"""
import math

COLOURS = {"R": "#d1293a", "W": "#ffffff", "B": "#1d3f8f", "G": "#14804a", "Y": "#fccf2f", "K": "#1a1c1e", "O": "#f08a24",
           "A": "#58b4e5", "L": "#1f66b5", "M": "#8a1c38", "N": "#8a5a2b", "S": "#8fa69d"}
WIDTH, HEIGHT = 96, 64


def box(colour, x, y, width, height):
    return f'<path fill="{colour}" d="M{x:g} {y:g}h{width:g}v{height:g}h{-width:g}z"/>'


def bands(letters, upright):
    step = (WIDTH if upright else HEIGHT) / len(letters)
    return "".join(
        box(COLOURS[c], i * step, 0, WIDTH - i * step, HEIGHT) if upright else box(COLOURS[c], 0, i * step, WIDTH, HEIGHT - i * step)
        for i, c in enumerate(letters)
    )


def area(colour, points):
    return f'<path fill="{colour}" d="M{" ".join(f"{x:.4g} {y:.4g}" for x, y in points)}z"/>'


def star(colour, x, y, radius, points=5):
    inner = radius * (0.4 if points == 5 else 0.58)
    turn = math.pi / points
    return area(colour, [(x + r * math.sin(i * turn), y - r * math.cos(i * turn))
                         for i in range(int(points) * 2) for r in [inner if i % 2 else radius]])


def line(colour, x1, y1, x2, y2, width):
    return f'<path stroke="{colour}" stroke-width="{width:g}" d="M{x1:g} {y1:g}L{x2:g} {y2:g}"/>'


def crescent(colour, x, y, r):
    tip = r * 0.75, r * 0.66
    return (f'<path fill="{colour}" d="M{x + tip[0]:.4g} {y - tip[1]:.4g}A{r:g} {r:g} 0 1 0 {x + tip[0]:.4g} {y + tip[1]:.4g}'
            f'A{r * 0.8:.4g} {r * 0.8:.4g} 0 1 1 {x + tip[0]:.4g} {y - tip[1]:.4g}z"/>')


def union(x, y, width, height):
    red, white, blue = COLOURS["R"], COLOURS["W"], COLOURS["B"]
    cross = "M0 0 96 64M96 0 0 64", "M48 0v64M0 32h96"
    strokes = (white, 14, cross[0]), (red, 5, cross[0]), (white, 22, cross[1]), (red, 12, cross[1])
    return (f'<svg x="{x:g}" y="{y:g}" width="{width:g}" height="{height:g}" viewBox="0 0 96 64">{box(blue, 0, 0, 96, 64)}'
            + "".join(f'<path stroke="{c}" stroke-width="{w}" d="{d}"/>' for c, w, d in strokes) + "</svg>")


def draw(step):
    kind, *words = step.split()
    if kind in "rc":
        return bands(words[0], kind == "c")
    if kind == "u":
        return union(*map(float, words))
    colour = COLOURS[words[0]]
    if kind == "p":
        return area(colour, [tuple(map(float, w.split(","))) for w in words[1:]])
    n = list(map(float, words[1:]))
    if kind == "z":
        return area(colour, [(n[0] + 12 * (i % 2), i * 6.4) for i in range(11)] + [(96, 64), (96, 0)])
    return {
        "t": lambda: area(colour, [(0, 0), (n[0], 32), (0, 64)]),
        "n": lambda: line(colour, 34, 0, 34, 64, n[0]) + line(colour, 0, 32, 96, 32, n[0]),
        "x": lambda: line(colour, 48, 0, 48, 64, n[0]) + line(colour, 0, 32, 96, 32, n[0]),
        "b": lambda: box(colour, *n),
        "l": lambda: line(colour, *n),
        "o": lambda: f'<circle cx="{n[0]:g}" cy="{n[1]:g}" r="{n[2]:g}" fill="{colour}"/>',
        "q": lambda: f'<circle cx="{n[0]:g}" cy="{n[1]:g}" r="{n[2]:g}" stroke="{colour}" stroke-width="{n[3]:g}"/>',
        "s": lambda: star(colour, *n),
        "m": lambda: crescent(colour, *n),
        "k": lambda: line(colour, n[0] - n[2] / 2, n[1], n[0] + n[2] / 2, n[1], n[2] * 0.28)
        + line(colour, n[0], n[1] - n[2] / 2, n[0], n[1] + n[2] / 2, n[2] * 0.28),
        "y": lambda: f'<path fill="{colour}" d="M{n[0] - n[2]:g} {n[1]:g}a{n[2]:g} {n[2]:g} 0 0 0 {2 * n[2]:g} 0'
        f'a{n[2] / 2:g} {n[2] / 2:g} 0 0 0 {-n[2]:g} 0a{n[2] / 2:g} {n[2] / 2:g} 0 0 1 {-n[2]:g} 0z"/>',
    }[kind]()


def make(table, collection, folder):
    """Draws the files below the folder, and returns them by their paths there."""
    (folder / collection).mkdir(parents=True, exist_ok=True)
    drawn = {}
    for text in table.read_text(encoding="utf-8").splitlines():
        if not text or text.startswith("#"):
            continue
        number, steps = text.split(":")
        body = "".join(draw(step) for step in steps.split(";"))
        svg = (f'<svg xmlns="http://www.w3.org/2000/svg" width="{WIDTH}" height="{HEIGHT}" fill="none"><clipPath id="a">'
               f'<rect width="{WIDTH}" height="{HEIGHT}" rx="9"/></clipPath><g clip-path="url(#a)">{body}</g></svg>')
        path = f"{collection}/c{number}.svg"
        target = drawn[path] = folder / path
        if not target.exists() or target.read_text(encoding="utf-8") != svg:
            target.write_text(svg, encoding="utf-8")
    return drawn
