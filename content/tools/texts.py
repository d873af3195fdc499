"""The locale tables, from content/locale/LANGUAGE/FEATURE.txt. Every key that the game's code, a window or the design
data names in full must have an English text, and every English text a translation into each other language."""

import functools
import os
import re

from store import CONTENT, ROOT, SourceError

LOCALES = CONTENT / "locale"
NOT_WORDS = re.compile(r"%\{.*?\}%|%\w+%|<[^>]*>")     # formulas, values, markup
KEY = re.compile(rb'"([TM]_[A-Z0-9_]*[A-Z0-9])"(?!\s*\+)')     # not one that is only the beginning of a key


def read_texts(paths):
    """Lines of KEY text; "\\n" breaks a line."""
    texts, places = {}, {}
    for path in paths:
        for number, line in enumerate(path.read_text(encoding="utf-8").splitlines(), 1):
            if not line.strip() or line.startswith("//"):
                continue
            key, _, text = line.partition(" ")
            text = text.strip().replace("\\n", "\n")
            if not re.fullmatch(r"[A-Z0-9_]+", key) or not text:
                raise SourceError(path, number, "expected: KEY text")
            if texts.setdefault(key, text) != text:
                raise SourceError(path, number, f"{key} has another text in {places[key]}")
            places[key] = f"{path.name}:{number}"
    return texts


def files_of(language):
    return sorted((LOCALES / language).glob("*.txt"))


@functools.cache
def english():
    return read_texts(files_of("en"))


@functools.cache
def languages():
    """The texts of each by their keys, English first."""
    others = sorted(path.name for path in LOCALES.iterdir() if path.name != "en")
    return [english(), *({**english(), **read_texts(files_of(language))} for language in others)]


def check_keys(folders, texts):
    """Names every key without a text at once."""
    missing = {}
    for path in sorted(os.path.join(place, name) for folder in folders for place, _, names in os.walk(folder) for name in names):
        with open(path, "rb") as file:
            data = file.read()
        for found in KEY.finditer(data):
            if found[1].decode() not in texts:
                missing.setdefault(found[1].decode(), (path, data.count(b"\n", 0, found.start()) + 1))
    errors = [SourceError(*place, f"no file in content/locale has a text for {key}") for key, place in missing.items()]
    if errors:
        file, line, message = errors[0].parts
        raise SourceError(file, line, "\n".join([message, *map(str, errors[1:])]))


def csv(texts):
    """One entry a line: the key, a comma, the text in quotation marks."""
    lines = []
    for key, text in sorted(texts.items()):
        quoted = text.replace('"', '""')
        lines.append(f'{key},"{quoted}"\n')
    return "".join(lines).encode()


def make_texts(language):
    """What has no words is the same in every language."""
    texts = read_texts(files_of(language))
    missing = [key for key, text in english().items() if key not in texts and re.search(r"[^\W\d]{2}", NOT_WORDS.sub("", text))]
    if missing:
        raise SourceError(LOCALES / language, 1, f"untranslated: {' '.join(missing)}")
    return {f"locale/{language}.csv": csv({**english(), **texts})}


def make_list(languages):
    return {"locale/locale.list": "".join(language + "\n" for language in languages).encode()}


def add_jobs(store):
    check_keys((ROOT / "Classes", CONTENT / "lib"), english())
    for stray in LOCALES.glob("*.txt"):
        raise SourceError(stray, 1, "texts stand in locale/LANGUAGE/FEATURE.txt")
    languages = sorted(path.name for path in LOCALES.iterdir())
    for language in languages:
        store.add(f"locale {language}", make_texts, language, sources=files_of("en") + files_of(language))
    store.add("locale list", make_list, languages)
