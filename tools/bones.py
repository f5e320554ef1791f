"""Draws the halves of domino bones from a table of pips: "COUNT: X,Y X,Y …" on 96 x 96, upper and lower ones."""

PIP = ('<circle cx="{x}" cy="{y}" r="9.5" fill="#fffdf4"/><circle cx="{x}" cy="{below}" r="9.5" fill="#14201b"/>'
       '<circle cx="{left}" cy="{above}" r="2.6" fill="#fff" fill-opacity=".22"/>')


def make(table, collection, folder):
    """Draws the files below the folder, and returns them by their paths there."""
    drawn = {}
    for text in table.read_text(encoding="utf-8").splitlines():
        if not text or text.startswith("#"):
            continue
        count, _, places = text.partition(":")
        pips = ""
        for place in places.split():
            x, y = map(float, place.split(","))
            pips += PIP.format(x=x, y=y + 1.6, below=y, left=x - 3, above=y - 3.5)
        picture = f'<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96">{pips}</svg>'
        for name in {f"domino_{count}_0", f"domino_0_{count}"}:
            target = drawn[f"{collection}/{name}.svg"] = folder / collection / f"{name}.svg"
            target.parent.mkdir(parents=True, exist_ok=True)
            if not target.exists() or target.read_text(encoding="utf-8") != picture:
                target.write_text(picture, encoding="utf-8")
    return drawn
