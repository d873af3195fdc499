"""The locale tables. Keys are collected from the layouts and the game's own code; their words become the English
text ("T_HOME_MENU_ATTACK": "Home menu attack"), until content/locale/en.txt says it better. A language may have more files: en.things.txt."""

import re

from store import CONTENT, ROOT, SourceError

KEY = re.compile(rb'"([TM]_[A-Z0-9_]*[A-Z0-9])"')


def read_texts(path):
    """Lines of KEY text; "\\n" breaks a line."""
    texts = {}
    for number, line in enumerate(path.read_text(encoding="utf-8").splitlines(), 1):
        if not line.strip() or line.startswith("//"):
            continue
        key, _, text = line.partition(" ")
        if not re.fullmatch(r"[A-Z0-9_]+", key) or not text.strip():
            raise SourceError(path, number, "expected: KEY text")
        texts[key] = text.strip().replace("\\n", "\n")
    return texts


def plain_words(key):
    words = key[2:].replace("_", " ").strip().lower()
    return words[:1].upper() + words[1:]


def keys_in_sources():
    """Every key that a source file names in quotation marks."""
    keys = set()
    for folder in ("Classes", "content/ui", "content/models", "content/lib"):
        for path in (ROOT / folder).rglob("*"):
            if path.suffix in (".cpp", ".h", ".ui", ".json", ".model"):
                keys.update(key.decode() for key in KEY.findall(path.read_bytes()))
    return sorted(keys)


def csv(texts):
    """One entry a line: the key, a comma, the text in quotation marks."""
    lines = []
    for key, text in sorted(texts.items()):
        quoted = text.replace('"', '""')
        lines.append(f'{key},"{quoted}"\n')
    return "".join(lines).encode()


def make_texts(language, paths, keys):
    texts = {key: plain_words(key) for key in keys}
    for path in paths:
        texts.update(read_texts(path))
    return {f"locale/{language}.csv": csv(texts)}


def make_list(languages):
    return {"locale/locale.list": "".join(language + "\n" for language in languages).encode()}


def add_jobs(store):
    keys = keys_in_sources()
    languages = {}
    for path in sorted((CONTENT / "locale").glob("*.txt")):
        languages.setdefault(path.name.split(".")[0], []).append(path)
    for language, paths in languages.items():
        store.add(f"locale {language}", make_texts, language, paths, keys, sources=paths)
    store.add("locale list", make_list, list(languages))
