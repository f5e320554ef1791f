"""Synthesises the client's sounds from the recipes in sounds/FOLDER.txt: FOLDER/CLIP.wav for each.

A line is "clip loudness: part, part…". The loudness is how loud ears find the clip where it is loudest, be it a chord or a
knock; docs/look.md says which number is for what. A part is "shape pitch start seconds level": the pitch a note (A4), a
number of hertz, or two of either with ">" between them for a slide. The shapes:

    tone   a soft steady note          bell   metal that rings out       pluck  a string
    knock  wood or ivory, struck       hiss   a puff of noise            rush   noise that goes on as loud

A clip lasts until its last part has died away. A loop says instead how long it lasts, "clip loudness seconds: part…", and
what rings past its end goes on over its beginning.
"""
import array
import functools
import math
import pathlib
import random
import re
import shutil
import sys
import wave

RATE = 32000
LOUDEST = 0.45  # the root mean square of a clip of loudness 1. With it, all games together have -23 LUFS
# the highest sample. Otherwise clips that play together would distort. The shortest ones are quieter instead
HIGHEST = 0.58
SHRILL = 5000  # above this frequency in hertz, metal and wood hurt the ears
NOTES = {"C": -9, "D": -7, "E": -5, "F": -4, "G": -2, "A": 0, "B": 2}
#           partials (multiple, level), attack in seconds, how fast it dies away over its length
SHAPES = {
    "tone": (((1, 1), (2, 0.12)), 0.02, 3),
    "bell": (((1, 1), (2.76, 0.35), (5.4, 0.12)), 0.003, 6),
    "pluck": (((1, 1), (2, 0.45), (3, 0.2), (4, 0.08)), 0.002, 7),
    "knock": (((1, 1), (2.3, 0.5), (3.9, 0.3)), 0.0005, 12),
    "hiss": (((1, 1),), 0.004, 5),
    "rush": (((1, 1),), 0.3, 0),
}


def hertz(text):
    note = re.fullmatch(r"([A-G])(#?)(\d)", text)
    if not note:
        return float(text)
    return 440 * 2 ** ((NOTES[note[1]] + bool(note[2])) / 12 + int(note[3]) - 4)


@functools.cache
def note(shape, pitch, seconds, seed):
    """The samples of a note at full loudness. They are kept, since most notes occur in many clips."""
    partials, attack, fall = SHAPES[shape]
    first, last = ([hertz(p) for p in pitch.split(">")] * 2)[:2]
    count = int(seconds * RATE)
    # Each partial with its level, which falls faster the higher the partial is.
    heard = [
        [multiple, level, math.exp(-fall * (multiple - 1) * 0.5 / count)]
        for multiple, level in partials
        if multiple == 1 or multiple * max(first, last) < SHRILL
    ]
    noise = random.Random(seed)
    samples = array.array("d")
    phase = low = band = 0.0
    for i in range(count):
        done = i / count
        frequency = first * (last / first) ** done
        loud = min(1, i / (attack * RATE)) * math.exp(-fall * done) * min(1, (1 - done) * 20)
        if seed:
            step = 2 * math.sin(math.pi * min(frequency, RATE / 7) / RATE)
            low += step * band
            band += step * (noise.uniform(-1, 1) - low - 0.7 * band)
            samples.append(loud * band)
        else:
            phase += 2 * math.pi * frequency / RATE
            sample = 0
            for partial in heard:
                multiple, level, rest = partial
                sample += level * math.sin(phase * multiple)
                partial[1] = level * rest
            samples.append(loud * sample)
    return samples


def add(samples, shape, pitch, start, seconds, level):
    begin = int(start * RATE)
    # Noise has a seed of its own at each start, so that it never repeats itself.
    heard = note(shape, pitch, seconds, f"{shape} {pitch} {start}" if shape in ("hiss", "rush") else None)
    samples.extend([0.0] * (begin + len(heard) - len(samples)))
    end = begin + len(heard)
    samples[begin:end] = [before + level * sample for before, sample in zip(samples[begin:end], heard)]


def loudness_of(samples):
    """The loudness of the loudest fifth of a second. As for ears, high sounds count more than low ones."""
    step = RATE // 20
    powers = [(now - 0.22 * before) ** 2 for now, before in zip(samples[3:], samples)]
    steps = [sum(powers[i : i + step]) for i in range(0, len(powers), step)]
    return math.sqrt(max(sum(steps[i : i + 4]) for i in range(len(steps))) / step / 4) / 0.78


def write(target, parts, loudness, loop=None):
    samples = []
    for part in parts.split(","):
        shape, pitch, *numbers = part.split()
        add(samples, shape, pitch, *map(float, numbers))
    if loop:
        turn = round(loop * RATE)
        samples = [sum(samples[i::turn]) for i in range(turn)]
    factor = 32767 * min(loudness * LOUDEST / loudness_of(samples), HIGHEST / max(map(abs, samples)))
    pcm = array.array("h", [round(factor * sample) for sample in samples])
    target.parent.mkdir(parents=True, exist_ok=True)
    with wave.open(str(target), "wb") as file:
        file.setparams((1, 2, RATE, 0, "NONE", ""))
        file.writeframes(pcm.tobytes())


def make(files, out):
    out, work = out / "sounds", out.parent / "sounds"
    work.mkdir(parents=True, exist_ok=True)
    for old in out.iterdir() if out.exists() else ():
        if f"{old.name}.txt" not in files:
            shutil.rmtree(old)
    for name, recipe in files.items():
        folder, stamp = out / recipe.stem, work / name
        lines = recipe.read_text(encoding="utf-8").splitlines()
        made_from = "\n".join([pathlib.Path(__file__).read_text(encoding="utf-8"), *lines])
        if folder.exists() and stamp.exists() and stamp.read_text(encoding="utf-8") == made_from:
            continue
        stamp.unlink(missing_ok=True)
        shutil.rmtree(folder, ignore_errors=True)
        for number, line in enumerate(lines, 1):
            if not line.strip() or line.startswith("#"):
                continue
            try:
                head, parts = line.split(":")
                clip, *numbers = head.split()
                write(folder / f"{clip}.wav", parts, *map(float, numbers))
            except (ArithmeticError, KeyError, TypeError, ValueError) as mistake:
                sys.exit(f"{recipe}:{number}: error: {mistake}")
        stamp.write_text(made_from, encoding="utf-8")
