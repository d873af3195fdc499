"""Windows kept in animated models: the placed elements of content/ui as clips that the game builds its nodes from.

Every element is a clip of its own, placed by a node that bears the member's name. What the game makes of it follows
from the name, from what the clip shows and from the member that the window declares."""

import math

from place import corner_to_plain
from paint import PALETTE, rgb
from rsa import Model, colour_bytes

TITLE_FAMILY, FAMILY = "Oz Handicraft Win95BT", "OfficinaSerifBlackITC Regular"
STATE_COLOURS = ("green", "blue", "ochre", "red", "violet", "brown", "steel")


class Writer:
    """Adds the windows of one model file."""

    def __init__(self, name, library):
        self.name, self.library = name, library
        self.model = Model(name.rsplit("/", 1)[-1])
        self.shared, self.number = {}, 0

    def announce(self, definition):
        """All windows get their clips first, so that they can stand in each other."""
        for name in definition.clips:
            self.model.clip(name, definition.root.size, _origin(definition.root))

    def fill(self, definition):
        root = definition.root
        for name in definition.clips:
            self.model.show(self.model.clip_ids[name], nodes=self.nodes(root.children, root.size, _origin(root)))

    def nodes(self, children, size, origin):
        return [self.node(child, size, origin, order) for order, child in enumerate(children)]

    def node(self, element, parent_size, origin, order):
        clip, factors, shift = self.clip_of(element)
        x, y = corner_to_plain(element, parent_size)
        a, b, c, d = _turned(element, factors)
        matrix = (a, b, c, d, x - origin[0] + shift[0], y - origin[1] + shift[1])
        colour = element.get("color") if element.kind in "S98" else None
        alpha = 0.0 if element.has("invisible") else element.get("alpha", 255.0) / 255
        tint = colour_bytes(rgb(colour), alpha) if colour else alpha if alpha != 1 else None
        blend = "add" if element.get("blend") == "add" else "normal"
        return self.model.node(clip, matrix, name=self.node_name(element), instance=order + 1, order=order, blend=blend, colour=tint)

    def node_name(self, element):
        if element.kind != "B":
            return element.member
        if not element.member:
            return f"m_button_{element.selector}" if element.selector else ""
        known = element.member.rsplit("_", 1)[-1]
        return element.member if element.selector in ("", known) or element.member == "m_closeButton" else f"{element.member}_{element.selector}"

    def clip_of(self, element):
        """(clip, how much it is stretched, how far it is moved)"""
        kind, plain = element.kind, ((1.0, 1.0), (0.0, 0.0))
        if kind in "S98B" and not element.children:
            return self.picture(element)
        if kind in "LR":
            return self.text(element), (1.0, 1.0), (-2.0, 2.0) if kind == "L" else (0.0, 0.0)
        if len(kind) > 1:
            return self.inner(element), *plain
        size = element.size or (100.0, 100.0)
        middle = (size[0] / 2, size[1] / 2)
        name = self.fresh(element)
        if kind == "T":
            return self.states(element, name, range(_sets(element)[0])), *plain
        if kind == "M":
            return self.state_sets(element, name), *plain
        if kind == "J":
            return self.model.clip(name, size, middle, link=element.get("link", "")), *plain
        if kind == "A" and not element.children:
            return self.turning_star(name, size), *plain
        clip = self.model.clip(name, size, middle, marker=not element.children)
        if element.children:
            self.model.show(clip, nodes=self.nodes(element.children, size, middle))
        return clip, *plain

    def fresh(self, element):
        self.number += 1
        return f"{element.member[2:] or element.kind}_{self.number}"

    def picture(self, element):
        stretched = element.kind in "98" or (element.kind == "B" and not element.has("close"))
        frame = element.get("normal") or element.get("frame", "white.png")
        width, height = self.library.frames[frame]
        anchor = element.get("anchor", (0.5, 0.5))
        key = (frame, stretched, anchor)
        if key not in self.shared:
            third = (round(width / 3), round(height / 3), round(width / 3), round(height / 3)) if stretched else None
            self.shared[key] = self.model.clip(f"picture_{len(self.shared)}", (width, height), (width * anchor[0], height * anchor[1]))
            self.model.show(self.shared[key], frame=self.model.frame(frame.removesuffix(".png"), width, height, third, anchor))
        size = element.size or (width, height)
        return self.shared[key], (size[0] / width, size[1] / height), (0.0, 0.0)

    def text(self, element):
        title = element.has("title")
        font, colour = element.font, element.text_colour
        width, height = element.size or (0.0, 0.0)
        box = (width or 260.0, max(height, font * 1.3))
        align = "left" if element.has("left") else "right" if element.has("right") else "center"
        anchor = element.get("anchor", (0.5, 0.5))
        key = (font, box, colour, align, title, anchor)
        if key not in self.shared:
            value = PALETTE.get(colour, colour)
            text = self.model.text(font, *box, colour=value, align=align, outline=PALETTE["ink"] if title else None, family=TITLE_FAMILY if title else FAMILY)
            self.shared[key] = self.model.clip(f"text_{len(self.shared)}", box, (box[0] * anchor[0], box[1] * anchor[1]))
            self.model.show(self.shared[key], text=text)
        return self.shared[key]

    def inner(self, element):
        """An item of a class without a file stands here whole; others load themselves into an empty clip."""
        definition = self.library.find(element.kind, self.name)
        if definition and definition.clips and definition.model == self.name:
            return self.model.clip_ids[definition.clips[0]]
        size = element.size
        own = definition and not definition.files and not definition.clips and definition.root.children
        key = (element.kind, size)
        if key not in self.shared:
            name = element.kind if element.kind not in self.model.clip_ids else self.fresh(element)
            self.shared[key] = clip = self.model.clip(name, size, (size[0] / 2, size[1] / 2))
            if own:
                self.model.show(clip, nodes=self.nodes(definition.root.children, definition.root.size, (size[0] / 2, size[1] / 2)))
        return self.shared[key]

    def states(self, element, name, numbers):
        """One frame for each state. Children without "on" show in all of them."""
        size = element.size
        middle = (size[0] / 2, size[1] / 2)
        clip = self.model.clip(name, size, middle)
        for index, number in enumerate(numbers):
            if element.children:
                for order, child in enumerate(element.children):
                    child.member = child.member or f"part{order}"      # what has one name in several states is one node
                shown = [child for child in element.children if is_on(child, number)]
                self.model.show(clip, nodes=self.nodes(shown, size, middle))
            else:
                self.model.show(clip, nodes=[self.state_mark(size, index)])
        for label in filter(None, element.get("labels", "").split(",")):
            word, _, index = label.partition("@")
            self.model.label(clip, word, int(index or 0))
        return clip

    def state_mark(self, size, number):
        """What a state shows that no source describes: a disc in the state's colour."""
        picture = self.library.frames["white.png"]
        key = ("mark",)
        if key not in self.shared:
            self.shared[key] = self.model.clip("state_mark", picture, (picture[0] / 2, picture[1] / 2))
            self.model.show(self.shared[key], frame=self.model.frame("white", *picture))
        side = min(*size, 40.0) / picture[0]
        tint = colour_bytes(rgb(STATE_COLOURS[number % len(STATE_COLOURS)]), 0.9)
        return self.model.node(self.shared[key], (side, 0, 0, side, 0, 0), name="state", instance=1, colour=tint)

    def state_sets(self, element, name):
        size = element.size
        middle = (size[0] / 2, size[1] / 2)
        sets = [self.states(element, f"{name}_set{number}", range(count)) for number, count in enumerate(_sets(element))]
        clip = self.model.clip(name, size, middle)
        for inner in sets:
            self.model.show(clip, nodes=[self.model.node(inner, instance=1)])
        return clip

    def turning_star(self, name, size):
        """An animation that no source describes."""
        picture = self.library.frames["icon_star.png"]
        inner = self.shared.get("star")
        if inner is None:
            inner = self.shared["star"] = self.model.clip("animated_star", picture, (picture[0] / 2, picture[1] / 2))
            self.model.show(inner, frame=self.model.frame("icon_star", *picture))
        clip = self.model.clip(name, size, (size[0] / 2, size[1] / 2))
        for frame in range(30):
            factor = 0.9 + 0.1 * abs(15 - frame) / 15
            self.model.show(clip, nodes=[self.model.node(inner, (factor, 0, 0, factor, 0, 0), instance=1)])
        return clip


def _origin(root):
    """Windows hang from the screen's upper left corner, items stand on their lower left one."""
    return root.get("origin", (0.0, root.size[1]) if root.has("screen") else (0.0, 0.0))


def _sets(element):
    """"*3" is one set of three states; "M" with one number has that many sets of two, "*2/10" has sets of 2 and 10."""
    counts = [int(count) for count in str(element.states or "").split("/") if count]
    if element.kind == "M" and len(counts) <= 1:
        return [2] * (counts[0] if counts else 2)
    return counts or [2]


def is_on(element, number):
    ranges = str(element.get("on", "")).split(",") if element.has("on") else []
    if not ranges:
        return True
    for part in ranges:
        first, _, last = part.partition("..")
        if int(first) <= number <= int(last or first):
            return True
    return False


def _turned(element, factors):
    sx, sy = element.get("scale", (1.0, 1.0))
    sx, sy = sx * factors[0] * (-1 if element.has("flipx") else 1), sy * factors[1]
    angle = math.radians(-element.get("turn", 0.0))
    return math.cos(angle) * sx, math.sin(angle) * sx, -math.sin(angle) * sy, math.cos(angle) * sy


def build_dialogs(definitions, library):
    """{model name: Writer} for all windows that live in models."""
    windows = [definition for definition in definitions if definition.clips]
    writers = {definition.model: Writer(definition.model, library) for definition in windows}
    for step in (Writer.announce, Writer.fill):
        for definition in windows:
            try:
                step(writers[definition.model], definition)
            except ValueError as problem:
                raise definition.line.error(problem) from None
    return writers
