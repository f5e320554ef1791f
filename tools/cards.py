"""Draws the faces of playing cards from a drawing of each suit, value and figure: cardSuits, cardNames and cardCenters.

The table cards.txt has a line each: "suit NAME COLOUR: path" on 100 x 100, "value NAME: path" on 60 x 80, written with a
broad pen, and "figure NAME: path" on 100 x 60, the sign above the suit of jacks, queens and kings.
"""


def svg(width, height, body):
    return f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}">{body}</svg>'


def make(table, collection, folder):
    """The files drawn below the folder, by their paths there."""
    suits, values, figures = {}, {}, {}
    for text in table.read_text(encoding="utf-8").splitlines():
        if text and not text.startswith("#"):
            (kind, *words), path = text.partition(":")[0].split(), text.partition(":")[2].strip()
            if kind == "suit":
                suits[words[0]] = (words[1], path)
            else:
                (values if kind == "value" else figures)[words[0]] = path
    pictures = {}
    for value, path in values.items():
        width = 92 if value == "10" else 76
        for name, colour in (("black", "#15201c"), ("red", "#c8102e")):
            pictures[f"cardNames/deck_54_card_{name}_{value}"] = svg(
                width, 84, f'<path transform="translate(8 2)" d="{path}" fill="none" stroke="{colour}" stroke-width="12" '
                'stroke-linecap="round" stroke-linejoin="round"/>')
    for suit, (colour, path) in suits.items():
        shape = f'<path d="{path}" fill="{colour}"/>'
        pictures[f"cardSuits/deck_54_card_suit_{suit}"] = svg(56, 56, f'<g transform="scale(.56)">{shape}</g>')
        for value in values:
            large = f'<g transform="translate(2 18) scale(1.2)">{shape}</g>'
            if value in figures:
                large = (f'<g transform="translate(12 2)"><path d="{figures[value]}" fill="#f5c04a" stroke="#a86c0c" '
                         f'stroke-width="4" stroke-linejoin="round"/></g><g transform="translate(17 64) scale(.9)">{shape}</g>')
            pictures[f"cardCenters/deck_54_card_{suit}_{value}"] = svg(124, 156, large)
    pictures["cardCenters/deck_54_card_jokers_B"] = svg(
        124, 156, f'<g transform="translate(12 50)"><path d="{figures["joker"]}" fill="#f5c04a" stroke="#a86c0c" '
        'stroke-width="4" stroke-linejoin="round"/></g>')
    drawn = {}
    for name, picture in pictures.items():
        target = drawn[f"{name}.svg"] = folder / f"{name}.svg"
        target.parent.mkdir(parents=True, exist_ok=True)
        if not target.exists() or target.read_text(encoding="utf-8") != picture:
            target.write_text(picture, encoding="utf-8")
    return drawn
