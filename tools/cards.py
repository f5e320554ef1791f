"""Draws the faces of playing cards from a drawing of each suit, value and figure: cardSuits, cardNames and cardCenters.

The table cards.txt has a line each: "suit NAME COLOUR: path" on 100 x 100, "value NAME: path" on 60 x 80, written with a
broad pen, and "figure NAME: drawing", the SVG of a card's middle on 150 x 188. There "@face" stands for "part face: …",
"@sign" for the suit, and "@robe", "@trim" and "@hair" for the colours of its people: "dress SUIT: robe trim hair".
"""


def svg(width, height, body):
    return f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}">{body}</svg>'


def make(table, collection, folder):
    """Draws the files below the folder, and returns them by their paths there."""
    known = {"suit": {}, "value": {}, "figure": {}, "part": {}, "dress": {}}
    for text in table.read_text(encoding="utf-8").splitlines():
        if text and not text.startswith("#"):
            (kind, *words), drawing = text.partition(":")[0].split(), text.partition(":")[2].strip()
            known[kind][words[0]] = (words[1], drawing) if kind == "suit" else drawing
    suits, values, figures, parts, dresses = known.values()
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
        meanings = parts | dict(zip(("robe", "trim", "hair"), dresses[suit].split()), sign=shape)
        for name, value in [(f"{suit}_{value}", value) for value in values] + [("jokers_B", "joker")]:
            middle = figures.get(value, figures["number"])
            for word, meaning in meanings.items():
                middle = middle.replace(f"@{word}", meaning)
            pictures[f"cardCenters/deck_54_card_{name}"] = svg(150, 188, middle)
    drawn = {}
    for name, picture in pictures.items():
        target = drawn[f"{name}.svg"] = folder / f"{name}.svg"
        target.parent.mkdir(parents=True, exist_ok=True)
        if not target.exists() or target.read_text(encoding="utf-8") != picture:
            target.write_text(picture, encoding="utf-8")
    return drawn
