"""Draws a die from the lines of dice.txt: "faces SIZE: NUMBER=pips …" gives COLLECTION/NUMBER, and "rolls COUNT: x y z"
the pictures COLLECTION/roll_1 … of one hop, in which it turns once about that axis.

Pips are places on a face, 1 to 9 as on a telephone.
"""
import math

IVORY, SHADE, PIP = (250, 243, 224), (176, 158, 122), "#7c1f17"
# The direction in which each number faces. Opposite faces add up to seven.
SIDES = {"1": (0, 0, 1), "6": (0, 0, -1), "2": (0, 1, 0), "5": (0, -1, 0), "3": (1, 0, 0), "4": (-1, 0, 0)}


def turned(point, axis, angle):
    """The point, turned about a unit axis."""
    x, y, z = point
    a, b, c = axis
    cos, sin, dot = math.cos(angle), math.sin(angle), (a * x + b * y + c * z) * (1 - math.cos(angle))
    return (x * cos + (b * z - c * y) * sin + a * dot, y * cos + (c * x - a * z) * sin + b * dot,
            z * cos + (a * y - b * x) * sin + c * dot)


def outline(points):
    return "M" + "L".join(f"{x:.1f} {y:.1f}" for x, y in points) + "Z"


def die(size, pips, pose, lift):
    """Draws the visible sides of a die whose points are where `pose` puts them, and its shadow on the ground."""
    half, middle = size * 0.26, size * 0.52
    on_screen = lambda p: (middle + p[0] * half, middle - lift - p[1] * half)
    body = (f'<ellipse cx="{middle:g}" cy="{middle + half:.1f}" rx="{half * (1.3 - 2 * lift / size):.1f}" ry="{half * .5:.1f}" '
            f'fill="#02140f" fill-opacity="{.42 - lift / size:.2f}"/>')
    for number, normal in SIDES.items():
        across = (normal[1], normal[2], normal[0])
        up = tuple(normal[(i + 1) % 3] * across[(i + 2) % 3] - normal[(i + 2) % 3] * across[(i + 1) % 3] for i in range(3))
        facing = pose(normal)
        if facing[2] < 0.05:
            continue
        at = lambda u, v: on_screen(pose([n + u * a + v * b for n, a, b in zip(normal, across, up)]))
        light = max(0, min(1, 0.35 + 0.6 * facing[2] + 0.25 * facing[1] - 0.12 * facing[0]))
        colour = "#" + "".join(f"{round(s + (i - s) * light):02x}" for i, s in zip(IVORY, SHADE))
        corner = 0.84  # the broad line around it makes the edges round
        square = outline([at(u, v) for u, v in ((-corner, -corner), (corner, -corner), (corner, corner), (-corner, corner))])
        body += (f'<path d="{square}" fill="{colour}" stroke="{colour}" stroke-width="{half * .3:.1f}" stroke-linejoin="round"/>')
        for place in pips[number]:
            u, v, r = (int(place) - 1) % 3 * 0.52 - 0.52, 0.52 - (int(place) - 1) // 3 * 0.52, 0.2
            dot = [at(u + r * math.cos(t * math.pi / 8), v + r * math.sin(t * math.pi / 8)) for t in range(16)]
            body += f'<path d="{outline(dot)}" fill="{PIP}"/>'
    return f'<svg xmlns="http://www.w3.org/2000/svg" width="{size}" height="{size}">{body}</svg>'


def make(table, collection, folder):
    """Draws the files below the folder, and returns them by their paths there."""
    size, pips, pictures = 0, {}, {}
    for line in table.read_text(encoding="utf-8").splitlines():
        if not line or line.startswith("#"):
            continue
        (kind, number), values = line.partition(":")[0].split(), line.partition(":")[2].split()
        if kind == "faces":
            size, pips = int(number), dict(value.split("=") for value in values)
            for face, normal in SIDES.items():
                # Turned until that side faces the player.
                axis, angle = {"1": ((1, 0, 0), 0), "6": ((1, 0, 0), math.pi)}.get(face, ((normal[1], -normal[0], 0), math.pi / 2))
                pictures[face] = die(size, pips, lambda point: turned(turned(point, axis, angle), (1, 0, 0), -0.3), 0)
        else:
            length = math.hypot(*map(float, values))
            axis, count = [float(value) / length for value in values], int(number)
            for i in range(count):
                part = (i + 0.5) / count
                pictures[f"roll_{i + 1}"] = die(size, pips, lambda point: turned(point, axis, 2 * math.pi * part),
                                                size * 0.07 * math.sin(math.pi * part))
    drawn = {}
    for name, picture in pictures.items():
        target = drawn[f"{collection}/{name}.svg"] = folder / collection / f"{name}.svg"
        target.parent.mkdir(parents=True, exist_ok=True)
        if not target.exists() or target.read_text(encoding="utf-8") != picture:
            target.write_text(picture, encoding="utf-8")
    return drawn
