"""What all text sources share: comments, braces, quoted words, numbered lines."""

import re
from pathlib import Path

from store import SourceError

WORD = re.compile(r'"(?:[^"\\]|\\.)*"|(?:[^\s"]|"(?:[^"\\]|\\.)*")+')


class Line:
    """One source line: its indentation, its words, and where it stands."""

    def __init__(self, file, number, indent, words):
        self.file, self.number, self.indent, self.words = file, number, indent, words

    def error(self, message):
        return SourceError(self.file, self.number, message)


def read_lines(path):
    """The lines that say something. "//" begins a comment, at the start of a line or after a space."""
    lines = []
    for number, text in enumerate(Path(path).read_text(encoding="utf-8").splitlines(), 1):
        text = re.sub(r'(?:^|\s)//(?=\s|$).*', "", text).rstrip()
        if not text:
            continue
        if "\t" in text:
            raise SourceError(path, number, "indent with spaces, not tabs")
        if len(re.findall(r'(?<!\\)"', text)) % 2:
            raise SourceError(path, number, "a quotation mark lacks its partner")
        lines.append(Line(Path(path), number, len(text) - len(text.lstrip()), WORD.findall(text)))
    return lines


def unquote(word):
    return re.sub(r"\\(.)", lambda found: "\n" if found[1] == "n" else found[1], word[1:-1])


def _alternatives(text):
    """The parts of a brace group, split at its own commas; "1..5" counts."""
    count = re.fullmatch(r"(\d+)\.\.(\d+)", text)
    if count:
        width = len(count[1]) if count[1].startswith("0") and len(count[1]) > 1 else 0
        return [str(number).zfill(width) for number in range(int(count[1]), int(count[2]) + 1)]
    parts, depth, start = [], 0, 0
    for place, letter in enumerate(text):
        depth += (letter == "{") - (letter == "}")
        if letter == "," and depth == 0:
            parts.append(text[start:place])
            start = place + 1
    return parts + [text[start:]]


def expand(text, chosen=()):
    """All readings of a word with braces, as in a shell, each with the parts that were chosen: [(word, parts)]."""
    start = text.find("{")
    if start < 0:
        if "}" in text:
            raise ValueError(f'"{text}" closes a brace that it never opened')
        return [(text, chosen)]
    depth = 0
    for end in range(start, len(text)):
        depth += (text[end] == "{") - (text[end] == "}")
        if depth == 0:
            break
    else:
        raise ValueError(f'"{text}" lacks a closing brace')
    results = []
    for part in _alternatives(text[start + 1:end]):
        for inner, inner_chosen in expand(part):
            results += [(text[:start] + inner + tail, more) for tail, more in expand(text[end + 1:], chosen + (inner, *inner_chosen))]
    return results


def fill_in(word, chosen, line):
    """Puts the chosen parts of a name in the place of $1, $2…"""
    def part(found):
        number = int(found[1])
        if not 1 <= number <= len(chosen):
            raise line.error(f"${number}: the name has only {len(chosen)} brace groups")
        return chosen[number - 1]
    return re.sub(r"\$(\d)", part, word)


def split_outside_braces(text):
    """Splits "A,B{1,2}" at the commas that stand outside braces."""
    return [part for part in _alternatives(text) if part]


def parse_size(word):
    found = re.fullmatch(r"(-?\d+(?:\.\d+)?)x(-?\d+(?:\.\d+)?)", word)
    return (float(found[1]), float(found[2])) if found else None
