"""Short generated sounds from the lines of content/sound.

    sound/popup_open.mp3 soft  0 e5 80  60 a5 140    // file, voice, then: start in ms, pitch, length in ms…

The player looks at a file's content, so a WAV may be called .mp3. The sounds of a file below content/sound/packs make
one archive that the game downloads; their names begin with its name."""

import io
import itertools
import math
import random
import re
import struct
import zipfile

from notation import expand, read_lines
from store import CONTENT, DOWNLOADS

RATE = 22050
LOUDEST = 0.25    # of any tenth of a second: no sound drowns the others. Noise, which covers all pitches, has half
NOTES = {"c": -9, "d": -7, "e": -5, "f": -4, "g": -2, "a": 0, "b": 2}


def _sine(phase, _):
    return math.sin(phase)


def _soft(phase, _):
    return 0.8 * math.sin(phase) + 0.15 * math.sin(2 * phase) + 0.05 * math.sin(3 * phase)


def _bell(phase, _):
    return 0.6 * math.sin(phase) + 0.25 * math.sin(2.76 * phase) + 0.15 * math.sin(5.4 * phase)


def _reed(phase, _):
    return 0.5 * math.sin(phase) + 0.25 * math.sin(2 * phase) + 0.17 * math.sin(3 * phase) + 0.08 * math.sin(5 * phase)


def _noise(phase, noise):
    return next(noise) * (0.6 + 0.4 * math.sin(phase))


VOICES = {"sine": (_sine, 6.0), "soft": (_soft, 5.0), "bell": (_bell, 4.0), "reed": (_reed, 1.2), "noise": (_noise, 6.0)}


def rushing(dice, frequency):
    """Noise that is as dark as its pitch is low: a wall that falls rumbles, an arrow hisses."""
    share = 1 - math.exp(-2 * math.pi * (400 + 4 * frequency) / RATE)
    gain = math.sqrt((2 - share) / share)    # as loud as it was
    value = 0.0
    while True:
        value += share * (dice.uniform(-1, 1) - value)
        yield value * gain


def pitch(word, line):
    """a4 is 440 Hz; "#" raises by half a tone; a number is a frequency."""
    if re.fullmatch(r"[\d.]+", word):
        return float(word)
    found = re.fullmatch(r"([a-g])(#?)(\d)", word)
    if not found:
        raise line.error(f'"{word}" is no pitch')
    return 440.0 * 2 ** ((NOTES[found[1]] + bool(found[2]) + 12 * (int(found[3]) - 4)) / 12)


def loudest(samples):
    """Of all tenths of a second; what is shorter seems quieter."""
    tenth = RATE // 10
    powers = [0.0, *itertools.accumulate(sample * sample for sample in samples)]
    return math.sqrt(max(powers[min(i + tenth, len(samples))] - powers[i] for i in range(0, len(samples), tenth // 10)) / tenth)


def wav(samples, limit):
    peak = max(1.0, max(map(abs, samples)), loudest(samples) / limit)
    data = struct.pack(f"<{len(samples)}h", *(int(sample / peak * 24000) for sample in samples))
    return b"RIFF" + struct.pack("<I", 36 + len(data)) + b"WAVEfmt " + struct.pack("<IHHIIHH", 16, 1, 1, RATE, RATE * 2, 2, 16) + b"data" + struct.pack("<I", len(data)) + data


def render(voice, notes):
    wave, decay = VOICES[voice]
    dice = random.Random(7)
    samples = [0.0] * int((max(start + length for start, _, length in notes) / 1000 + 0.01) * RATE)
    for start, frequency, length in notes:
        count, first = int(length / 1000 * RATE), int(start / 1000 * RATE)
        step = 2 * math.pi * frequency / RATE
        noise = rushing(dice, frequency)
        rise = min(110, count / 16)    # samples
        for i in range(count):
            t = i / count
            samples[first + i] += wave(i * step, noise) * min(1.0, i / rise) * math.exp(-decay * t) * min(1.0, (1 - t) * 12)
    return wav(samples, LOUDEST / 2 if voice == "noise" else LOUDEST)


def make_sound(files, voice, notes):
    data = render(voice, notes)
    return {file: data for file in files}


def make_pack(name, sounds):
    """An archive that the game unpacks after the download. All its files lie in a folder of its name."""
    archive = io.BytesIO()
    with zipfile.ZipFile(archive, "w", zipfile.ZIP_DEFLATED) as pack:
        for sound in sounds:
            for file, data in make_sound(*sound).items():
                pack.writestr(zipfile.ZipInfo(file), data, zipfile.ZIP_DEFLATED)    # without a date: the digest must stay
    return {f"{DOWNLOADS}assets/packs/{name}.zip": archive.getvalue()}


def read_sounds(path, known):
    """known: where each file stands, so that no two features make the same."""
    for line in read_lines(path):
        name, voice, *words = line.words
        if voice not in VOICES or not words or len(words) % 3:
            raise line.error("expected: file voice, then start, pitch and length for each tone")
        try:
            notes = [(float(words[i]), pitch(words[i + 1], line), float(words[i + 2])) for i in range(0, len(words), 3)]
        except ValueError:
            raise line.error("starts and lengths are milliseconds") from None
        files = [file for file, _ in expand(name)]
        for file in files:
            if known.setdefault(file, path) != path:
                raise line.error(f"{file} already stands in {known[file].name}")
        yield files, voice, notes


def add_jobs(store):
    known = {}
    for path in sorted((CONTENT / "sound").glob("*.tones")):
        for sound in read_sounds(path, known):
            store.add(f"sound {sound[0][0]}", make_sound, *sound)
    for path in sorted((CONTENT / "sound/packs").glob("*.tones")):
        store.add(f"pack {path.stem}", make_pack, path.stem, list(read_sounds(path, {})))
