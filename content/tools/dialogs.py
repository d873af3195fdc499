"""Windows kept in animated models: arranged elements as clips that the game builds its nodes from.

Every element is a clip of its own, placed by a node that bears the member's name. What the game makes of it follows
from the name, from what the clip shows and from the member that the window declares."""

import copy
import math

from arrange import LINE, arrange, is_whole, look_in
from elements import NESTED, PICTURES, STATES, TEXTS, Composer
from paint import PALETTE
from rsa import colour_bytes

TITLE_FAMILY, FAMILY = "Oz Handicraft Win95BT", "OfficinaSerifBlackITC Regular"
WHITE = (1.0, 1.0, 1.0)


def _origin(element):
    return tuple(size * anchor for size, anchor in zip(element.size, element.anchor))


class Writer:
    """Adds the windows of one model file to its Model."""

    def __init__(self, name, model, library):
        self.name, self.model, self.library = name, model, library
        self.clips, self.pictures, self.number = {}, {}, 0

    def add(self, definitions):
        """All windows get their clips first, so that they can stand in each other."""
        roots = {}
        for definition in definitions:
            for name in definition.clips:
                if name in self.model.clip_ids:
                    raise definition.line.error(f'the clip "{name}" exists twice')
                root = arrange(Composer(self.library, self.name).compose(definition, name), self.library)
                roots[self.model.clip(name, root.size, _origin(root))] = root
        for clip, root in roots.items():
            self.show(clip, root)

    def show(self, clip, element, group=0):
        """Fills a clip's timeline: one frame, or one for each state."""
        has_states = element.kind in STATES or element.has("frames")
        for state in range(element.state_counts[group] if has_states else 1):
            shown = [(order, child) for order, child in enumerate(element.children) if child.is_on(group, state)]
            self.model.show(clip, nodes=[self.node(child, element, order, group, state) for order, child in shown])
        for label in filter(None, element.get("labels", "").split(",")):
            word, _, place = label.partition("@")
            of, _, state = place.rpartition("/")
            if int(of or 0) == group:
                self.model.label(clip, word, int(state or 0))

    def node(self, element, parent, order, group, state):
        if element not in self.clips:
            self.clips[element] = self.clip_of(element), self.name_of(element)
        clip, name = self.clips[element]
        look = look_in(element, group, state)
        x, y = (place - origin for place, origin in zip(look["position"], _origin(parent)))
        if element.kind == "L":
            x, y = x - 2, y + 2     # the game moves plain labels back by as much
        sx, sy = (scale * stretch * (-1 if element.has(flip) else 1) for scale, stretch, flip in zip(look["scale"], self.stretch(element), ("flipx", "flipy")))
        angle = math.radians(-look["turn"])
        matrix = math.cos(angle) * sx, math.sin(angle) * sx, -math.sin(angle) * sy, math.cos(angle) * sy, x, y
        alpha = look["alpha"] / 255
        tint = colour_bytes(look["color"], alpha) if look["color"] != WHITE else alpha if alpha != 1 else None
        return self.model.node(clip, matrix, name=name, instance=order + 1, order=order, blend=element.get("blend", "normal"), colour=tint)

    def name_of(self, element):
        """The game knows a button's selector, and the kind of a node that no class declares, by the name."""
        name, selector = element.member, element.selector
        if element.kind == "B" and selector and not name.endswith("_" + selector):
            return f"{name}_{selector}" if name else self.fresh("m_button") + "_" + selector
        plain = {"B": "m_button", "R": "m_bllabel", "T": "m_state_loop" if element.has("loop") else "m_state_once" if element.has("once") else "m_state"}
        return name or self.fresh(plain.get(element.kind, "part"))

    def fresh(self, word):
        self.number += 1
        return f"{word}{self.number}"

    def frame_of(self, element):
        """The picture of an element that is nothing but that."""
        if element.kind == "C" and not element.member:
            return "white.png"
        return element.get("frame") if element.kind in PICTURES else element.get("looks")[0] if element.has("bare") else None

    def stretch(self, element):
        frame = self.frame_of(element)
        return [size / natural for size, natural in zip(element.size, self.library.frames[frame])] if frame else (1.0, 1.0)

    def clip_of(self, element):
        kind = element.kind
        if element.has("hidden") or element.has("holds") or element.has("disabled"):
            raise element.line.error("a model can't say hidden, disabled or holds: its class does that (~hidden is for the preview)")
        if self.frame_of(element):
            return self.picture(self.frame_of(element), kind in "98B", element)
        if kind in TEXTS:
            return self.text(element)
        if kind == "J":
            return self.link(element)
        if element.has("clip"):
            if element.get("clip") not in self.model.clip_ids:
                raise element.line.error(f'the model has no clip "{element.get("clip")}"')
            return self.model.clip_ids[element.get("clip")]
        if element.definition and element.definition.clips and element.definition.model == self.name:
            if element.anchor != (0, 0) and not any(word.startswith("anchor=") for word in element.definition.source.words):
                raise element.line.error("a clip has the anchor that its own line gives it")
            return self.model.clip_ids[element.cls]
        if kind == "B":
            element.children.insert(0, self.face(element))
        elif element.definition and (element.definition.clips or element.definition.files):
            element.children = []       # it loads itself
        name = self.fresh(element.cls or element.member[2:] or kind)
        clip = self.model.clip(name, element.size, _origin(element), marker=not element.children and kind != NESTED)
        if kind == "M":
            for group in range(len(element.state_counts)):
                states = self.model.clip(f"{name}_set{group}", element.size, _origin(element))
                self.show(states, element, group)
                self.model.show(clip, nodes=[self.model.node(states, instance=1)])
        elif element.children:
            self.show(clip, element)
        return clip

    def face(self, button):
        """A button is a clip of all that it shows; its own picture lies lowest."""
        face, looks = copy.copy(button), button.get("looks")
        face.kind = "N" if not looks else "S" if is_whole(button) or self.library.frames[looks[0]] == button.size else "9"
        face.options = {"frame": looks[0]} if looks else {}
        face.member, face.selector, face.keys, face.children, face.position = "", "", [], [], _origin(button)
        return face

    def picture(self, frame, sliced, element):
        width, height = self.library.frames[frame]
        left, top, right, bottom = element.get("insets", (width / 3, height / 3) * 2)
        middle = tuple(map(round, (left, top, width - left - right, height - top - bottom))) if sliced else None
        key = frame, middle, element.anchor
        if key not in self.pictures:
            clip = self.pictures[key] = self.model.clip(self.fresh("picture"), (width, height), (width * element.anchor[0], height * element.anchor[1]))
            self.model.show(clip, frame=self.model.frame(frame.removesuffix(".png"), width, height, middle, element.anchor))
        return self.pictures[key]

    def text(self, element):
        """The clip's name tells the game whether the text shrinks to fit, and what it says at first."""
        name = self.fresh("text") + ("" if element.has("wrap") or element.has("nofit") else " fit")
        if element.text is not None:
            name += (" key=" if element.is_key else " text=") + element.text
        align = "left" if element.has("left") else "right" if element.has("right") else "center"
        text = self.model.text(element.font, *element.size, colour=PALETTE.get(element.text_colour, element.text_colour), align=align,
                               outline=PALETTE["ink"] if element.outline else None, family=TITLE_FAMILY if element.has("title") else FAMILY,
                               leading=element.get("lineheight", element.font * LINE) - element.font * LINE)
        clip = self.model.clip(name, element.size, _origin(element))
        self.model.show(clip, text=text)
        return clip

    def link(self, element):
        """Without link=, the animations below it are its clips, in their order."""
        link = element.get("link")
        if not link:
            if any(child.kind != "A" for child in element.children):
                raise element.line.error('a link holds animations: lines of "A:"')
            name = self.fresh("links")
            animations = self.model.clip(name, element.size, _origin(element))
            for child in element.children:
                self.model.show(animations, nodes=[self.model.node(self.clip_of(child), instance=1)])
            link = f"{self.name}.rsa@{name}"
        return self.model.clip(self.fresh("link"), element.size, _origin(element), link=link)
