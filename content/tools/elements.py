"""Reads interface sources: the windows and items in content/ui.

One line describes a window; what it leaves open is placed by rules (see place.py):

    ConfirmDialog 620x360 C:Background 9:Paper L:.messageLabel B:.okButton@OnOk L:.okLabel X

    file_name:ClassName     a layout file and the class of its root; without file name the class in snake case
    ~ClassName,~Another     classes without files of their own, drawn inside others
    K:name,name{1,2}        members of one kind. The kind letter gives the prefix of the member's name:
        L label  m_label…    N node  m_node…      S sprite  m_sprite…    9 nine-slice  m_sprite…
        B button m_button…   C colour layer m_layer…   K clipping rectangle m_clippingNode…
        V table  m_tableView…   O scroll view m_scrollView…   W line-up m_layout…   8 small nine-slice m_sprite…
        and in models:  R rich text m_label…   T state node, M multi-state node m_stateNode…   J link, A animation m_rsx…
    ClassName:name          a member of one of the game's own classes; without a name it is called like the class
    .name = m_name,  !name = exactly that name,  _ = the prefix alone,  no name = no member
    name@Selector           what a button calls; "name@" calls "On" + name
    name*4                  how many states it has
    X, x                    the close button, as the member m_closeButton or without a name
    +ClassName              all members of that class too

Below a line [folder] stand windows that are kept in animated models instead of layout files:

    BattlePassDialog                  the model folder/BattlePassDialog and its clip of that name
    BattlePassGUI#Button,ButtonGold   a model and its clips, which look alike
    #DecorTorch                       a further clip of the model above

Their states are drawn by on: "S:Icon frame=icon_star on=1,3..5" shows in these states of the node around it.

Lines indented below say more. They begin with new members, or with the name of a known one (without "m_"),
and go on with its place and look; deeper lines stand inside it:

    okButton 180,60 200x60 red hidden
    N:Buttons 310,60 560x70 row
      L:Price "12" font=26"""

import re

from notation import expand, parse_size, split_outside_braces, unquote

PREFIXES = {
    "L": "label", "R": "label", "N": "node", "S": "sprite", "9": "sprite", "8": "sprite", "B": "button", "C": "layer",
    "T": "stateNode", "M": "stateNode", "W": "layout", "K": "clippingNode", "V": "tableView", "O": "scrollView",
    "J": "rsx", "A": "rsx",
}
CORNERS = {"bl": "BottomLeft", "br": "BottomRight", "tl": "TopLeft", "tr": "TopRight", "c": "Center", "p": "Percent"}
COLOURS = ("red", "green", "blue", "brown", "ochre")
FLAGS = {
    "hidden", "disabled", "row", "column", "fill", "left", "right", "top", "bottom", "title", "cream", "close", "invisible", "screen",
    "window", "bare", "plain", "scaled", "horizontal", "both", "fixed", "nozoom", "flipx", "flipy", "cascade", *COLOURS,
}
NUMBERS = {"font", "alpha", "z", "tag", "turn", "gap", "grid", "outline", "event", "pad", "lineheight"}
PAIRS = {"anchor", "origin", "scale"}
WORDS = {"frame", "file", "on", "labels", "color", "round", "arrow", "insets", "blend", "layout", "link"}
INK, CREAM = "5b3b24", "fff4dc"      # text on paper; text on buttons, wood and dark fields
GOLD = "ffc23d"                      # titles, whose dark outline makes them stand out from any ground


class Element:
    """One node of a layout: what the source says about it, then where it came to stand."""

    def __init__(self, kind, name, line, member="", selector="", states=0):
        self.kind, self.name, self.line = kind, name, line
        self.member, self.selector, self.states = member, selector, states
        self.corner, self.at, self.size, self.percent = None, None, None, False
        self.text, self.options, self.custom = None, {}, {}
        self.children = []

    @property
    def stem(self):
        """What the member is about: "ok" for m_okButton, m_buttonOk and m_labelOk."""
        words = re.sub(r"^m_(button_On)?", "", self.member or "")
        words = re.sub(r"(Label|Button|Sprite|Node|Layer)$", "", words)
        words = re.sub(r"^(label|button|sprite|node|layer|layout|stateNode|tableView|scrollView|clippingNode)(?=[A-Z0-9]|$)", "", words)
        return words[:1].lower() + words[1:]

    @property
    def font(self):
        return self.get("font", 32.0 if self.has("title") else 22.0)

    @property
    def text_colour(self):
        return self.get("color", GOLD if self.has("title") else CREAM if self.has("cream") else INK)

    def has(self, option):
        return option in self.options

    def get(self, option, default=None):
        return self.options.get(option, default)

    def add(self, *children):
        self.children += children

    def all(self):
        yield self
        for child in self.children:
            yield from child.all()


class Definition:
    """One unindented line with all that hangs below it."""

    def __init__(self, cls, root, line):
        self.cls, self.root, self.line = cls, root, line
        self.names, self.bases, self.files = [cls], [], []
        self.model, self.clips = "", []


def snake_case(name):
    return re.sub(r"(?<=[a-z0-9])(?=[A-Z])|(?<=[A-Z])(?=[A-Z][a-z])", "_", name).lower()


def _member(kind, name):
    if name == "_":
        return "m_" + PREFIXES[kind]
    if name.startswith("!"):
        return name[1:]
    if name.startswith("."):
        return "m_" + name[1:]
    if kind in PREFIXES:
        return "m_" + PREFIXES[kind] + name
    return "m_" + name


def read_elements(word, line):
    """The elements that a word like B:Ok@,Close@ stands for; None when the word is no such thing."""
    if word == "X":
        return [Element("B", "close", line, "m_closeButton", "OnClose")]
    if word == "x":
        return [Element("B", "close", line, "", "OnClose")]
    found = re.fullmatch(r"([A-Z][A-Za-z0-9]*|[89]):(\S*)", word)
    if not found:
        return None
    kind, names = found.groups()
    if len(kind) == 1 and kind not in PREFIXES:
        raise line.error(f'"{kind}" is no kind of element')
    if not names:
        member = "" if kind in PREFIXES else "m_" + kind[0].lower() + kind[1:]
        return [Element(kind, "", line, member)]
    result = []
    try:
        for part in split_outside_braces(names):
            result += [_read_name(kind, name, line) for name, _ in expand(part)]
    except ValueError as problem:
        raise line.error(problem) from None
    return result


def _read_name(kind, text, line):
    found = re.fullmatch(r"([!.]?[\w]*)(?:@(\w*))?(?:\*([\d/]+))?(?:@(\w*))?", text)
    if not found:
        raise line.error(f'"{text}" is no name')
    name, selector, states, late = found.groups()
    cls, kind = (kind, "B") if kind == "ResizableButton" else ("", kind)
    selector = selector if selector is not None else late
    member = ("m_" + name if cls else _member(kind, name)) if name else ""
    if selector == "":
        word = re.sub(r"^[!._]", "", name)
        selector = "On" + word[:1].upper() + word[1:]
    element = Element(kind, name, line, member, selector or "", states or 0)
    if cls:
        element.options["class"] = cls
    return element


def read_attribute(element, word, line):
    """Takes in one word about the place or look of an element; False when it isn't one."""
    if word.startswith('"'):
        element.text = unquote(word)
        return True
    place = re.fullmatch(r"(?:(bl|br|tl|tr|c|p):)?(-?[\d.]+),(-?[\d.]+)", word)
    if place:
        element.corner, element.at = place[1] or "bl", (float(place[2]), float(place[3]))
        return True
    if re.fullmatch(r"[\d.]+%x[\d.]+%", word):
        element.size, element.percent = parse_size(word.replace("%", "")), True
        return True
    if parse_size(word):
        element.size = parse_size(word)
        return True
    if word in FLAGS:
        element.options[word] = True
        return True
    option = re.fullmatch(r'(\w+)=("[^"]*"|[^\s"]+)', word)
    if not option:
        return False
    name, value = option[1], option[2]
    value = unquote(value) if value.startswith('"') else value
    element.options[name] = _option(element, name, value, line)
    return True


def _option(element, name, value, line):
    try:
        if name in NUMBERS:
            return float(value)
        if name in PAIRS:
            first, _, second = value.partition(",")
            return float(first), float(second or first)
    except ValueError:
        raise line.error(f'"{name}={value}" needs a number') from None
    if name in WORDS:
        return value
    if name[0].isupper() or name.startswith("inset"):
        element.custom[name] = value
        return value
    raise line.error(f'nothing is called "{name}"')


def _find(root, word):
    for element in root.all():
        if word in (element.member, re.sub(r"^m_", "", element.member)) and element.member:
            return element
    return None


def _detach(root, element):
    for parent in root.all():
        if element in parent.children:
            parent.children.remove(element)


def read_definitions(lines):
    """The definitions of one source file, members still where their lines put them."""
    definitions, stack, folder = [], [], None
    for line in lines:
        if line.indent == 0 and line.words[0].startswith("["):
            folder = line.words[0].strip("[]")
            continue
        if line.indent == 0:
            definitions.append(_read_head(line, folder, definitions[-1].model if definitions else ""))
            stack = [(0, [definitions[-1].root])]
            continue
        if not definitions:
            raise line.error("the first line of a file can't be indented")
        while stack[-1][0] >= line.indent:
            stack.pop()
        targets = _read_below(line, definitions[-1].root, stack[-1][1][-1])
        stack.append((line.indent, targets))
    return definitions


def _read_head(line, folder, model_above):
    names, *words = line.words
    in_model = re.fullmatch(r"([\w/]*)(?:#([\w,#]+))?", names) if folder is not None else None
    in_layout = re.fullmatch(r"(?:([\w,/{}]+):)?(~?)([A-Z]\w*)((?:,~[A-Z]\w*)*)", names)
    if not in_model and not in_layout:
        raise line.error(f'expected a class or file:Class, not "{names}"')
    clips = (in_model[2] or in_model[1].rsplit("/", 1)[-1]).replace("#", "").split(",") if in_model else []
    cls = clips[0] if clips else in_layout[3]
    definition = Definition(cls, Element("root", cls, line), line)
    if in_model:
        definition.model = f"{folder}/{in_model[1]}" if in_model[1] else model_above
        definition.clips = clips
    elif in_layout[2]:
        definition.model = model_above if folder is not None else ""
        definition.names += filter(None, in_layout[4].split(",~"))
    else:
        definition.files = [name for part in split_outside_braces(in_layout[1]) for name, _ in expand(part)] if in_layout[1] else [snake_case(cls)]
    _read_head_words(definition, words, line)
    return definition


def _read_head_words(definition, words, line):
    for word in words:
        if re.fullmatch(r"\+[A-Z]\w*", word):
            definition.bases.append(word[1:])
            continue
        elements = read_elements(word, line)
        if elements is not None:
            definition.root.add(*elements)
        elif not read_attribute(definition.root, word, line):
            raise line.error(f'can\'t read "{word}"')


def _read_below(line, root, parent):
    first, *rest = line.words
    targets = read_elements(first, line)
    if targets is None:
        known = _find(root, first)
        if not known:
            raise line.error(f'"{first}" is neither a member above nor a new element')
        _detach(root, known)
        parent.add(known)
        targets = [known]
    else:
        parent.add(*targets)
    for word in rest:
        elements = read_elements(word, line)
        if elements is not None:
            parent.add(*elements)
            targets += elements
            continue
        if not all([read_attribute(target, word, line) for target in targets]):
            raise line.error(f'can\'t read "{word}"')
    return targets
