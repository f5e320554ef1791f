#!/usr/bin/env python3
"""Does word for word what docs/guide.md says, in a copy of the project, then plays README's steps: guide.py COPY

A block of code belongs to the file that the line above it names last. If that file exists, the block begins with a line
of it, and the rest goes below that line. Then the guide's commands must succeed, its steps in each language, and the
commands of README that play steps.
"""
import pathlib
import re
import subprocess
import sys

BLOCK = re.compile(r"^[^\n]*`([\w./]+\.\w+)`[^\n]*\n\n```\w*\n(.*?)^```$", re.MULTILINE | re.DOTALL)


def main(house):
    guide = (house / "docs/guide.md").read_text(encoding="utf-8")
    for name, text in BLOCK.findall(guide):
        file = house / name
        if file.exists() and file.is_relative_to(house):
            first, rest = text.split("\n", 1)
            before = file.read_text(encoding="utf-8")
            if before.count(f"{first}\n") != 1:
                sys.exit(f"guide: {name} has no such line: {first}")
            text = before.replace(f"{first}\n", f"{first}\n{rest}")
        file.parent.mkdir(parents=True, exist_ok=True)
        file.write_text(text, encoding="utf-8")
    for command in re.findall(r"^    (\./.*)", guide, re.MULTILINE):
        for language in ("", " --language ru") if command.startswith("./play") else ("",):
            print(command + language, flush=True)
            if subprocess.run(command + language, shell=True, cwd=house).returncode:
                sys.exit("guide: that failed")
    readme = (house / "README.md").read_text(encoding="utf-8")
    commands = re.findall(r"^    (printf .*|\./play .*--script .*)", readme, re.MULTILINE)
    if len(commands) < 2:
        sys.exit("guide: README.md plays no steps")
    for command in commands:
        print(command, flush=True)
        if subprocess.run(command, shell=True, cwd=house).returncode:
            sys.exit("guide: README's command failed")


if __name__ == "__main__":
    main(pathlib.Path(sys.argv[1]).resolve())
