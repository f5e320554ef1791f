"""Draws the pieces of the match-3 boards: sprites/match3_game/N.svg and match3_round/N.svg, N the number of a colour.

Each colour has a shape of its own, so that nobody needs to tell colours apart. Run it after changing one:

    python3 tools/make_gems.py
"""
import math
import pathlib

#         light, middle, dark, corners around the middle: (angle in degrees, distance of 60)
def ring(count, turn=0.0, radius=1.0):
    return [(turn + i * 360 / count, radius) for i in range(count)]


GEMS = {
    "green": ("#8FF27A", "#22B93A", "#0B6B22", ring(8, 22.5, 0.96)),
    "violet": ("#DDB2FF", "#9E3DF0", "#55159A", [(90, 1), (0, 0.92), (270, 1), (180, 0.92)]),
    "red": ("#FF9A8B", "#E02A20", "#86100B", [(90, 0.5), (50, 0.98), (15, 0.97), (270, 1), (165, 0.97), (130, 0.98)]),
    "orange": ("#FFD08A", "#F58A10", "#9A4A00", ring(6, 0, 0.98)),
    "blue": ("#9CC9FF", "#2A6BEA", "#0E2F8C", [(90, 1), (22, 0.9), (-38, 0.95), (-142, 0.95), (158, 0.9)]),
    "yellow": ("#FFF3A0", "#F2C21A", "#936A00", [(90 + i * 36, 1.04 if i % 2 == 0 else 0.62) for i in range(10)]),
}
SETS = {"match3_game": ["green", "violet", "red", "orange"], "match3_round": ["red", "green", "blue", "violet", "yellow", "orange"]}


def path(corners, size, dy=0.0):
    points = [(64 + size * r * math.cos(math.radians(a)), 64 + dy - size * r * math.sin(math.radians(a))) for a, r in corners]
    return "M" + "L".join(f"{x:.1f} {y:.1f}" for x, y in points) + "z"


def gem(light, middle, dark, corners):
    return f"""<svg xmlns="http://www.w3.org/2000/svg" width="128" height="128" viewBox="0 0 128 128">
  <defs><linearGradient id="g" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset=".55" stop-color="{middle}"/><stop offset="1" stop-color="{dark}"/></linearGradient></defs>
  <path d="{path(corners, 50, 5)}" fill="#00100B" fill-opacity=".35" stroke="#00100B" stroke-opacity=".35" stroke-width="12" stroke-linejoin="round"/>
  <path d="{path(corners, 48)}" fill="{dark}" stroke="{dark}" stroke-width="14" stroke-linejoin="round"/>
  <path d="{path(corners, 45, -2)}" fill="url(#g)" stroke="url(#g)" stroke-width="9" stroke-linejoin="round"/>
  <path d="{path(corners, 27, -2)}" fill="{light}" fill-opacity=".45" stroke="{light}" stroke-opacity=".45" stroke-width="6" stroke-linejoin="round"/>
  <path d="{path(corners, 24, 1)}" fill="{middle}" fill-opacity=".7"/>
  <ellipse cx="48" cy="36" rx="13" ry="6" transform="rotate(-24 48 36)" fill="#FFFFFF" fill-opacity=".75"/>
</svg>
"""


sprites = pathlib.Path(__file__).parent.parent / "match3/sprites"
for folder, colors in SETS.items():
    (sprites / folder).mkdir(parents=True, exist_ok=True)
    for number, color in enumerate(colors, 1):
        (sprites / folder / f"{number}.svg").write_text(gem(*GEMS[color]), encoding="utf-8")
