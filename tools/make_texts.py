"""The table of texts, from texts/*.txt: a line a key, `enter.titleHello = Welcome | Добро пожаловать`.

The last part of a key becomes an attribute, the parts before it elements. "\\n" in a text is a line break, "\\s" the blank
at the end of one that something follows. Lines that begin with # are notes.
"""
import re
import sys
from xml.sax.saxutils import quoteattr

LANGUAGES = ("en", "ru")
PART = r"[A-Za-z_][\w-]*"
MAKES = "xml/localizator/languages.xml"
KEY = re.compile(rf"{PART}(\.{PART})*", re.ASCII)


def read(files):
    """The texts by key, each in all languages; ends the build at the first line that is wrong."""
    texts, places = {}, {}
    for file in files.values():
        for number, line in enumerate(file.read_text(encoding="utf-8").splitlines(), 1):
            place = f"{file}:{number}"
            if not line.strip() or line.startswith("#"):
                continue
            key, sign, rest = (part.strip() for part in line.partition("="))
            values = [value.strip().replace("\\n", "\n").replace("\\s", " ") for value in rest.split(" | ")]
            if not sign or not KEY.fullmatch(key):
                sys.exit(f"{place}: error: expected `key = English | Русский`, found: {line}")
            if len(values) != len(LANGUAGES) or not all(values):
                sys.exit(f"{place}: error: '{key}' needs one text for each language: {' | '.join(LANGUAGES)}")
            if key in places:
                sys.exit(f"{place}: error: '{key}' stands in {places[key]} already")
            places[key] = place
            texts[key] = values
    return texts


def element(name, tree, indent):
    attributes = "".join(f" {key}={quoteattr(text)}" for key, text in tree.items() if isinstance(text, str))
    children = [element(key[0], sub, indent + " ") for key, sub in tree.items() if isinstance(sub, dict)]
    return f"{indent}<{name}{attributes}" + (">\n" + "".join(children) + f"{indent}</{name}>\n" if children else "/>\n")


def make(files, out):
    languages = {language: {} for language in LANGUAGES}
    for key, values in read(files).items():
        *path, last = key.split(".")
        for language, value in zip(LANGUAGES, values):
            tree = languages[language]
            for name in path:
                # An element and an attribute may have the same name.
                tree = tree.setdefault((name,), {})
            tree[last] = value
    target = out / MAKES
    table = element("languages", {(language,): tree for language, tree in languages.items()}, "")
    if not target.exists() or target.read_text(encoding="utf-8") != table:
        target.parent.mkdir(parents=True, exist_ok=True)
        target.write_text(table, encoding="utf-8")
