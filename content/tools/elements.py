"""Turns the lines of a window into a tree of elements: pieces are written out, every word is checked, and what is
left unsaid is a mistake. The notation is described in content/README.md."""

import re

from notation import WORD, unquote
from paint import PALETTE
from sources import Source, names_of

PREFIXES = {
    "L": "label", "R": "label", "N": "node", "S": "sprite", "9": "sprite", "8": "sprite", "B": "button", "C": "layer",
    "T": "stateNode", "M": "stateNode", "W": "layout", "K": "clippingNode", "V": "tableView", "O": "scrollView",
    "J": "rsx", "A": "rsx",
}
# Kinds without a letter: a group only arranges and makes no node; a nested class; a window's root.
GROUP, NESTED, ROOT = "g", "n", "r"
TEXTS, PICTURES, STATES = "LR", "S98", "TMA"
GROUPS = ("row", "column", "grid", "stack", "space")
COLOURS = ("red", "green", "blue", "brown", "ochre")
SIDES = {"center": (0.5, 0.5), "left": (0, 0.5), "right": (1, 0.5), "top": (0.5, 1), "bottom": (0.5, 0),
         "tl": (0, 1), "tr": (1, 1), "bl": (0, 0), "br": (1, 0)}
KEY = re.compile(r"[TM]_[A-Z0-9_]+")
INK, CREAM, GOLD = "5b3b24", "fff4dc", "ffd35c"      # text on paper; on buttons, wood and dark fields; titles
SMALLEST_FONT = 16


def _numbers(*counts):
    def read(text):
        values = tuple(map(float, text.split(",")))
        if len(values) not in counts:
            raise ValueError
        return values * (max(counts) // len(values))
    return read


def _colour(text):
    if text not in PALETTE and not re.fullmatch(r"[0-9a-fA-F]{6}", text):
        raise ValueError
    return text


def _one_of(*words):
    return lambda text: words[words.index(text)]


# What a line may say: {word: (how its value is read, or None for a word alone; the kinds that take it, or None for all)}
OPTIONS = {
    **dict.fromkeys(("row", "column", "stack", "over", "hidden", "cascade", "light", "dark"), (None, None)),
    **dict.fromkeys(("left", "right", "top", "bottom", "title", "wrap", "box", "nofit", "snug"), (None, TEXTS)),
    **dict.fromkeys((*COLOURS, "invisible", "disabled", "nozoom", "bare"), (None, "B")),
    **dict.fromkeys(("horizontal", "both", "fixed"), (None, "VO")),
    **dict.fromkeys(("flipx", "flipy", "stretch"), (None, "S")),
    **dict.fromkeys(("screen", "widens"), (None, ROOT)),
    **dict.fromkeys(("loop", "once"), (None, "T")),
    **dict.fromkeys(("font", "alpha", "z", "tag", "turn"), (float, None)),
    **dict.fromkeys(("lines", "outline", "lineheight"), (float, TEXTS)),
    **dict.fromkeys(("anchor", "move"), (_numbers(2), None)),
    **dict.fromkeys(("gap", "scale"), (_numbers(1, 2), None)),
    **dict.fromkeys(("pad", "margin"), (_numbers(1, 2, 4), None)),
    **dict.fromkeys(("on", "bg", "class"), (str, None)),
    "at": (_one_of(*SIDES), None), "align": (_one_of(*SIDES, "spread"), None), "grid": (int, None), "color": (_colour, None),
    "scaled": (None, "N"), "dim": (None, "CS"), "holds": (None, "98C"), "frame": (str, PICTURES + "B" + ROOT),
    "insets": (_numbers(4), "98"), "blend": (_one_of("add"), PICTURES), "event": (int, "B"), "layout": (str, "N" + NESTED),
    "labels": (str, STATES + ROOT), "frames": (int, ROOT), "link": (str, "J"), "clip": (str, "A"),
}
ARRANGING = ("row", "column", "stack", "grid", "gap", "pad", "align")
CHANGING = ("alpha", "scale", "turn", "move", "color")
MAKE_A_NODE = {"hidden", "alpha", "scale", "turn", "z", "tag", "anchor", "cascade"}


class Element:
    """One node or group: what its line says, then where it came to stand (see arrange.py)."""

    def __init__(self, kind, line, member="", selector="", states=""):
        self.kind, self.line, self.member, self.selector, self.states = kind, line, member, selector, states
        self.asked = None        # width and height: a number, "_" for what it needs, "*" or "2*" for a share of the rest
        self.point = None        # where its anchor stands, when the line says it outright
        self.text, self.is_key = None, False
        self.options, self.custom, self.keys, self.children = {}, {}, [], []
        self.sample = {}         # for the preview alone
        self.cls, self.definition = "", None     # of a nested class, or an embedded layout
        self.is_added = True     # not when it comes with the nested class around it

    def has(self, option):
        return option in self.options

    def get(self, option, default=None):
        return self.options.get(option, default)

    def all(self):
        yield self
        for child in self.children:
            yield from child.all()

    @property
    def font(self):
        return self.get("font", 34.0 if self.has("title") else 22.0)

    @property
    def text_colour(self):
        return self.get("color", GOLD if self.has("title") else CREAM if self.has("light") else INK)

    @property
    def outline(self):
        return self.get("outline", 2.0 if self.has("title") else 1.0 if self.has("light") else 0.0)

    @property
    def state_counts(self):
        """Of each set. "*3" is one set of three; for M it is three sets of two, and "*2/10" has sets of 2 and 10."""
        counts = [int(count) for count in self.states.split("/") if count]
        if self.kind == "M" and len(counts) <= 1:
            return [2] * (counts[0] if counts else 2)
        return counts or [self.get("frames", 2)]

    def is_on(self, group, state):
        return not self.has("on") or any(of in (None, group) and first <= state <= last for of, first, last in self.ranges())

    def ranges(self):
        """on=0,2..5,1/3..,2/* as [(set or None, first, last)]."""
        for part in self.get("on").split(","):
            found = re.fullmatch(r"(?:(\d+)/)?(?:\*|(\d+)(\.\.(\d*))?)", part)
            if not found:
                raise self.line.error(f'can\'t read "on={self.get("on")}"')
            last = found[4] if found[3] else found[2]
            yield int(found[1]) if found[1] else None, int(found[2] or 0), int(last) if last else float("inf")


def _member(kind, name):
    if name.startswith("!"):
        return name[1:]
    if name.startswith("."):
        return "m_" + name[1:]
    return "m_" + PREFIXES.get(kind, "") + ("" if name == "_" else name)


def _named(kind, text, line):
    found = re.fullmatch(r"([!.]?\w*)(?:@(\w*))?(?:\*([\d/]+))?", text)
    if not found:
        raise line.error(f'"{text}" is no name')
    name, selector, states = found.groups()
    if selector == "":
        word = name.lstrip("!._")
        selector = "On" + word[:1].upper() + word[1:]
    return Element(kind, line, _member(kind, name) if name else "", selector or "", states or "")


def _read_kind(word, line):
    """[(element, parts chosen from braces)] for the first word of a line."""
    if word in GROUPS:
        element = Element(GROUP, line)
        element.asked = ("*", "*") if word == "space" else None
        element.options[word] = True
        return [(element, ())]
    if word in ("X", "x"):
        element = Element("B", line, "m_closeButton" if word == "X" else "", "OnClose")
        element.options["frame"] = "close"
        return [(element, ())]
    found = re.fullmatch(r"([A-Z]\w*|[89]):(\S*)", word)
    if not found or len(found[1]) == 1 and found[1] not in PREFIXES:
        raise line.error(f'"{word}" is no element, group or piece')
    kind, names = found.groups()
    if kind in PREFIXES:
        return [(_named(kind, name, line), chosen) for name, chosen in names_of(names, line) or [("", ())]]
    names = names or kind[0].lower() + kind[1:]
    elements = [(_named(NESTED, name if name != "-" else "", line), chosen) for name, chosen in names_of(names, line)]
    for element, _ in elements:
        element.cls = kind
    return elements


def _read_size(word):
    length = r"(\d+(?:\.\d+)?|\d*\*|_)"
    found = re.fullmatch(rf"{length}x{length}", "*x*" if word == "fill" else f"{word}x{word}" if word.isdigit() else word)
    return found and tuple(part if part[-1] in "*_" else float(part) for part in found.groups())


def _read_option(word, kind, line):
    name, equals, value = word.partition("=")
    if name not in OPTIONS:
        raise line.error(f'can\'t read "{word}"')
    read, kinds = OPTIONS[name]
    if kinds and kind not in kinds:
        raise line.error(f'"{name}" is only for {", ".join(kinds).replace(ROOT, "a root").replace(", " + NESTED, "")}' + (f'; at={name} places a thing' if name in SIDES else ""))
    try:
        if bool(read) != bool(equals):
            raise ValueError
        return name, read(value) if read else True
    except ValueError:
        raise line.error(f'can\'t read the value of "{word}"') from None


def read_word(element, word, line):
    """Takes in one word about the size, place or look of an element."""
    if word.startswith("~"):
        name, _, value = word[1:].partition("=")
        if word[1:2] == '"' or KEY.fullmatch(name):
            element.sample["text"] = unquote(word[1:]) if word[1] == '"' else name
        elif name in ("hidden", "shown", "state"):
            element.sample[name] = value
        else:
            raise line.error(f'the preview knows ~"text", ~KEY, ~hidden, ~shown and ~state=N, not "{word}"')
    elif element.kind in TEXTS and (word.startswith('"') or KEY.fullmatch(word)):
        element.is_key = not word.startswith('"')
        element.text = word if element.is_key else unquote(word)
    elif size := _read_size(word):
        element.asked = size
    elif re.fullmatch(r"-?[\d.]+,-?[\d.]+", word):
        element.point = _numbers(2)(word)
    elif found := re.fullmatch(r"([A-Z]\w*|inset[A-Z]\w*)=(.*)", word):
        element.custom[found[1]] = unquote(found[2]) if found[2].startswith('"') else found[2]
    else:
        name, value = _read_option(word, element.kind, line)
        for rivals in (("row", "column", "stack", "grid"), COLOURS, ("light", "dark"), ("left", "right")):
            for rival in rivals if name in rivals else ():
                element.options.pop(rival, None)
        element.options[name] = value


class Scope:
    """What "$name" stands for, and what the user of a piece puts in the place of "..."."""

    def __init__(self, values, slot=None, depth=0):
        self.values, self.slot, self.depth = values, slot, depth

    def numbered(self, chosen):
        return Scope({**self.values, **{str(number): part for number, part in enumerate(chosen, 1)}}, self.slot, self.depth)

    def fill(self, word, line):
        def value(found):
            name = found[1] or found[2]
            if name not in self.values:
                raise line.error(f"nothing is called ${name} here")
            return self.values[name]
        return re.sub(r"\$(?:\{(\w+)\}|(\d|[a-z]+))", value, word) if "$" in word and not word.startswith('~"$') else word

    def words(self, words, line):
        """A value of several words gives several, an empty one none."""
        filled = [(word, self.fill(word, line)) for word in words]
        return [part for word, text in filled for part in (WORD.findall(text) if word.startswith("$") else [text])]

    def leaves_out(self, words):
        return any(word.startswith("$") and self.values.get(word[1:]) == "none" for word in words)


class Composer:
    """Makes the elements of one layout file or clip. samples: with the lines that are for the preview alone."""

    def __init__(self, library, model, samples=False):
        self.library, self.model, self.samples = library, model, samples

    def root(self, definition, name=None, depth=0):
        names = definition.files or definition.clips
        name = name if name in names else next(iter(names), definition.classes[0])
        root = Element(ROOT, definition.line)
        root.cls, root.definition = definition.classes[0], definition
        self._fill(root, definition.source.words[1:], definition.source, Scope({"name": name, "folder": self.model.split("/")[0]}, depth=depth).numbered(names.get(name, ())))
        return root

    def compose(self, definition, name=None):
        root = self.root(definition, name)
        self._finish(root, {})
        _check_members(root)
        return root

    def _fill(self, element, words, source, scope):
        for word in scope.words(words, source.line):
            read_word(element, word, source.line)
        self._add(element, source.children, scope)

    def _add(self, parent, sources, scope):
        for source in sources:
            if scope.depth > 20:
                raise source.line.error("this stands inside itself")
            if not scope.leaves_out(source.words):
                self._add_line(parent, source, scope)

    def _add_line(self, parent, source, scope):
        line = source.line
        first, *rest = scope.words(source.words[:1], line) + source.words[1:]
        if first == "~":
            self._add_sample(parent, source, scope)
        elif first == "...":
            if not scope.slot:
                raise line.error('"..." stands in pieces only')
            scope.slot(parent)
        elif first == "each":
            for word in scope.words(rest, line):
                for text, _ in names_of(word, line):
                    self._add(parent, source.children, scope.numbered(text.split("/")))
        elif first == "if":
            left, unequal, right = re.fullmatch(r"(.*?)(!?)(?:=(.*))?", scope.fill("".join(rest), line)).groups()
            self._add(parent, source.children if (left == right) != bool(unequal) else [], scope)
        elif found := re.fullmatch(r"@(?:(\d+)/)?(\d+)", first):
            changes = dict(_read_option(word, parent.kind, line) for word in scope.words(rest, line))
            if changes.keys() - CHANGING:
                raise line.error(f"states can change {', '.join(CHANGING)}")
            parent.keys.append((int(found[1]) if found[1] else None, int(found[2]), changes))
        elif first in self.library.pieces:
            self._add_piece(parent, self.library.pieces[first], rest, source, scope)
        elif first.startswith("+"):
            element = self.root(self._definition(first[1:], line), first[1:], scope.depth + 1)
            element.kind, element.definition = GROUP, None
            element.asked = ("*", "*") if element.options.pop("screen", None) else element.asked
            element.options.pop("anchor", None)
            self._fill(element, rest, source, scope)
            parent.children.append(element)
        else:
            if first.startswith('"') or KEY.fullmatch(first):
                first, rest = "L:", [first, *rest]
            elif first.startswith("grid="):
                first, rest = "grid", [first, *rest]
            for element, chosen in _read_kind(first, line):
                self._nest(element, rest, scope)
                self._fill(element, rest, source, scope.numbered(chosen))
                parent.children.append(element)

    def _add_sample(self, parent, source, scope):
        if not self.samples:
            return
        inner, start = Source(source.line, source.words[1:]), len(parent.children)
        inner.children = source.children
        self._add_line(parent, inner, scope)
        for element in parent.children[start:]:
            element.options["over"] = element.sample["only"] = True

    def _add_piece(self, parent, piece, words, source, scope):
        """Words that are no parameters go to the piece's first element; those that arrange go where "..." stands."""
        values, others, line = dict(piece.parameters), [], source.line
        for word in scope.words(words, line):
            name, equals, value = word.partition("=")
            if equals and name in values:
                values[name] = value
            else:
                others.append(word)
        if missing := [name for name, value in values.items() if value is None]:
            raise line.error(f"{piece.name} needs {missing[0]}=…")
        values = {name: value[1:-1] if value.startswith("(") else value for name, value in values.items()}
        keys = [child for child in source.children if child.words[0].startswith("@")]
        filled = []

        def fill_slot(holder):
            filled.append(holder)
            self._add(holder, [child for child in source.children if child not in keys], scope)

        start = len(parent.children)
        self._add(parent, piece.source.children, Scope({"folder": scope.values["folder"], **values}, fill_slot, scope.depth + 1))
        made = parent.children[start:]
        if not made:
            return
        if not filled:
            fill_slot(made[0])
        for word in others:
            read_word(filled[0] if word.partition("=")[0] in ARRANGING else made[0], word, line)
        self._add(made[0], keys, scope)
        for element in (element for top in made for element in top.all()):     # mistakes are reported where the piece is used
            if any(element.line is inner.line for inner in piece.source.all()):
                element.line = line

    def _definition(self, name, line):
        definition = self.library.find(name, self.model, line)
        if not definition:
            raise line.error(f'no source describes "{name}"')
        return definition

    def _nest(self, element, words, scope):
        """A nested class starts with what its own lines say."""
        file = next((scope.fill(word, element.line)[7:] for word in words if word.startswith("layout=")), None)
        if file and file not in self.library.files:
            raise element.line.error(f'no layout is called "{file}"')
        if not file and (element.kind != NESTED or element.cls == "Layer"):
            return
        element.definition = self.library.files[file] if file else self._definition(element.cls, element.line)
        inner = self.root(element.definition, file or element.cls, scope.depth + 1)
        element.kind = NESTED
        for part in inner.all():
            part.is_added = False
        element.asked, element.options, element.custom, element.children = inner.asked, inner.options, inner.custom, inner.children
        if element.options.pop("screen", None):
            element.asked, element.options["over"] = ("*", "*"), True
        element.own_size = element.asked

    def _finish(self, element, style):
        """Hands text styles down and completes the looks."""
        if element.has("bg"):
            back = Element("9", element.line)
            back.options["frame"] = element.options.pop("bg")
            back.is_added = element.kind != NESTED and element.is_added
            element.children.insert(0, back)
        if element.kind == GROUP and (element.keys or MAKE_A_NODE & element.options.keys()):
            element.kind = "N"
        style = {} if element.definition else dict(style)
        if any(map(element.has, COLOURS)):
            style.update(light=True, font=24.0)
        style.update({name: element.get(name) for name in ("font", "light") if element.has(name)})
        if element.has("dark"):
            style.pop("light", None)
        if element.kind in TEXTS:
            element.options.update({name: value for name, value in style.items() if name != "font" or not element.has("title") or element.has("font")})
        self._complete(element)
        for child in element.children:
            self._finish(child, style)

    def _complete(self, element):
        kind, options, error = element.kind, element.options, element.line.error
        if element.has("dim"):
            element.asked = (2400.0, 1000.0) if kind == "S" else None
            element.options = options = {"color": "shade", "alpha": 170.0, "over": True, **({"frame": "white", "stretch": True} if kind == "S" else {}), **options}
        if element.has("frame"):
            options["frame"] = self._frame(options["frame"], element.line)
        if element.has("frame") and kind != "B" or kind == "C" and element.has("color"):
            return
        if kind in PICTURES:
            raise error("which picture? Say frame=NAME, or frame=clear when the class sets it")
        if kind == "C":
            raise error("which colour? Say color=NAME, or dim")
        if kind == "B":
            self._complete_button(element)
        elif kind in TEXTS:
            if element.text is None and not element.member:
                raise error("a text needs a key, or a member for the class to fill")
            if element.is_key and element.text not in self.library.keys:
                raise error(f"no file in content/locale has a text for {element.text}")
            if element.font < SMALLEST_FONT:
                raise error(f"nobody can read a font below {SMALLEST_FONT}")
        elif kind in "TMAJ" and not (element.children or element.has("link") or element.has("clip")):
            raise error("what do its states show? Put lines below it")

    def _complete_button(self, element):
        options = element.options
        colour = next((colour for colour in COLOURS if element.has(colour)), None)
        if element.has("invisible"):
            options["looks"] = ()
        elif element.has("frame"):
            pressed = options["frame"].replace(".png", "_pressed.png")
            options["looks"] = options["frame"], pressed if pressed in self.library.frames else options["frame"], options["frame"]
        elif colour:
            normal = "iPad_button_ochre" if colour == "ochre" else f"{colour}_button_standart"
            options["looks"] = normal + ".png", f"{colour}_button_pressed.png", "button_disabled.png"
            options.setdefault("pad", (12.0, 2.0, 12.0, 6.0))
        else:
            raise element.line.error(f"how does the button look? Say {', '.join(COLOURS)}, frame=NAME or invisible")

    def _frame(self, name, line):
        name = name if re.search(r"\.(png|jpg)$", name) else name + ".png"
        if name not in self.library.frames:
            raise line.error(f'no file in content/art draws "{name}"')
        return name


def _check_members(owner):
    seen, waiting = {}, list(owner.children)
    while waiting:
        element = waiting.pop(0)
        if element.sample.get("only"):
            continue
        if element.member and seen.setdefault(element.member, element) is not element:
            raise element.line.error(f"{element.member} already stands in line {seen[element.member].line.number}")
        if element.kind == NESTED:
            _check_members(element)
        else:
            waiting += element.children
