"""Reads content/ui into trees of lines, and knows every window, piece and picture by its name.
The notation is described in content/README.md."""

import functools
import re

from notation import expand, read_lines, split_outside_braces


class Source:
    """The words of one line, and the lines below it."""

    def __init__(self, line, words):
        self.line, self.words, self.children = line, words, []

    def all(self):
        yield self
        for child in self.children:
            yield from child.all()


class Definition:
    """An unindented line: a class, and the layout files or clips made from it as {name: parts chosen from braces}."""

    def __init__(self, source, classes, files=(), model="", clips=()):
        self.source, self.line, self.classes = source, source.line, classes
        self.files, self.model, self.clips = dict(files), model, dict(clips)


class Piece:
    """Lines that others use by name. Parameters without a default are None."""

    def __init__(self, source):
        self.source, self.line = source, source.line
        if len(source.words) < 2 or not re.fullmatch(r"[A-Z][a-z]\w*", source.words[1]) or not source.children:
            raise source.line.error("expected: piece Name parameter=default…, and its lines below")
        self.name = source.words[1]
        self.parameters = {name: value if equals else None for name, equals, value in (word.partition("=") for word in source.words[2:])}


def snake_case(name):
    return re.sub(r"(?<=[a-z0-9])(?=[A-Z])|(?<=[A-Z])(?=[A-Z][a-z])", "_", name).lower()


def names_of(text, line):
    """"A,B{1,2}" as [(name, parts chosen from braces)]."""
    try:
        return [found for part in split_outside_braces(text) for found in expand(part)]
    except ValueError as problem:
        raise line.error(problem) from None


def _join_brackets(line):
    """title=(L:Title font=20) is one word."""
    words, depth = [], 0
    for word in line.words:
        if depth:
            words[-1] += " " + word
        else:
            words.append(word)
        bare = re.sub(r'"(?:[^"\\]|\\.)*"', "", word)
        depth += bare.count("(") - bare.count(")")
    if depth:
        raise line.error("a bracket lacks its partner")
    return words


def read_trees(path):
    """The unindented lines. What follows a ">" counts as a line below."""
    top = Source(None, [])
    open_ones = [(-1, top)]
    for line in read_lines(path):
        while open_ones[-1][0] >= line.indent:
            open_ones.pop()
        source = open_ones[-1][1]
        if line.indent and source is top:
            raise line.error("the first line of a file can't be indented")
        parts = [[]]
        for word in _join_brackets(line):
            parts.append([]) if word == ">" else parts[-1].append(word)
        if not all(parts):
            raise line.error('">" needs something on both sides')
        for words in parts:
            source.children.append(Source(line, words))
            source = source.children[-1]
        open_ones.append((line.indent, source))
    return top.children


def _read_definition(source, folder, model_above):
    head, line = source.words[0], source.line
    if re.fullmatch(r"~[A-Z]\w*(,~[A-Z]\w*)*", head):
        return Definition(source, head.replace("~", "").split(","), model=model_above if folder else "")
    if folder:
        found = re.fullmatch(r"([\w/]*)(?:#([\w,#{}.]+))?", head)
        if not found or not (found[1] or model_above):
            raise line.error(f'expected Model, Model#Clip or #Clip, not "{head}"')
        clips = names_of((found[2] or found[1].rsplit("/", 1)[-1]).replace("#", ""), line)
        return Definition(source, [name for name, _ in clips], model=f"{folder}/{found[1]}" if found[1] else model_above, clips=clips)
    found = re.fullmatch(r"(?:([\w,/{}.]+):)?([A-Z]\w*)", head)
    if not found:
        raise line.error(f'expected Class, file:Class or ~Class, not "{head}"')
    return Definition(source, [found[2]], files=names_of(found[1] or snake_case(found[2]), line))


class Library:
    """All that a line may refer to. frames: {picture's file name: size}; languages: the texts of each by their keys."""

    def __init__(self, paths, frames, languages):
        self.frames, self.languages, self.keys = frames, languages, languages[0]
        self.definitions, self.pieces, self.classes, self.files, self.models = [], {}, {}, {}, {}
        for path in paths:
            self._read(path)

    def _read(self, path):
        models = {"": ""}       # the last one in each folder of the section
        for source in read_trees(path):
            if source.words[0].startswith("["):
                names, slash, below = source.words[0].strip("[]").partition("/")
                models = {name + slash + below: "" for name in names.split(",")}
            elif source.words[0] == "piece":
                piece = Piece(source)
                _enter(self.pieces, piece.name, piece, "piece")
            else:
                for folder in models:
                    definition = _read_definition(source, folder, models[folder])
                    models[folder] = definition.model
                    self._add(definition)

    def _add(self, definition):
        self.definitions.append(definition)
        for file in definition.files:
            _enter(self.files, file, definition, "layout")
        if definition.clips and self.models.setdefault(definition.model, definition).line.file != definition.line.file:
            _enter(self.models, definition.model, definition, "model")
        for name in definition.classes:
            self.classes.setdefault(name, []).append(definition)

    def find(self, name, model, line):
        """A class or clip: of the same model, else of the same file, else of any. None when there is none."""
        found = self.classes.get(name, [])
        return min(found, key=lambda d: (d.model != model, d.line.file != line.file), default=None)

    def files_behind(self, path):
        """The file, and those whose pieces and classes it may use."""
        found, waiting = set(), {path}
        while waiting:
            found.add(file := waiting.pop())
            waiting |= self._files_named_in(file) - found
        return sorted(found)

    @functools.cache
    def _files_named_in(self, path):
        words = set(re.findall(r"\w+", path.read_text()))
        things = [table[word] for table in (self.pieces, self.files) for word in words & table.keys()]
        things += [definition for word in words & self.classes.keys() for definition in self.classes[word]]
        return {thing.line.file for thing in things}


def _enter(table, name, thing, what):
    if name in table:
        raise thing.line.error(f'the {what} "{name}" already stands in {table[name].line.file.name}:{table[name].line.number}')
    table[name] = thing
