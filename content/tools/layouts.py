"""Layout files: the definitions of content/ui, placed, written as JSON and compiled in one go."""

import copy
import json
import re
import subprocess
import tempfile
from pathlib import Path

import place
from elements import CORNERS, read_definitions
from notation import read_lines
from paint import PALETTE, rgb
from pictures import read_pictures
from store import CONTENT, ROOT, SourceError

SCHEMA = ROOT / "engine/layout/layout.fbs"
TITLE_FONT = "fonts/ozhandicraft win95bt.ttf"
FONT = "fonts/officinaserifblackitc.ttf"
CLASSES = {
    "N": "Node", "L": "Label", "S": "Sprite", "9": "NineSlice", "8": "Scale9SpriteSmallSizeFix", "B": "Button", "C": "ColorLayer",
    "K": "ClippingRect", "V": "TableView", "O": "ScrollView", "W": "LinearLayoutNode",
}
CORNER_PLACED = ("C", "V", "O")    # these stand by their lower left corner; so do the game's own classes


class Library:
    """What sources may refer to: frames of all sheets with their sizes, and classes."""

    def __init__(self, definitions):
        self.classes = {}
        for definition in definitions:
            for name in definition.names:
                if name not in place.ENGINE_CLASSES:
                    self.classes.setdefault(name, definition)
                    self.classes[definition.model, name] = definition
        self.files = {file: definition for definition in definitions for file in definition.files}
        self.frames = {}
        for path in sorted((CONTENT / "art").glob("*.art")):
            for pictures in read_pictures(path).values():
                self.frames.update({picture.name: picture.size for picture in pictures})
        self.icons = [name[5:-4] for name in self.frames if re.fullmatch(r"icon_[a-z]+\.png", name)]

    def find(self, cls, model=""):
        """The definition of a class; one in the same model comes first."""
        return self.classes.get((model, cls)) or self.classes.get(cls)


def read_library(paths):
    definitions = [definition for path in paths for definition in read_definitions(read_lines(path))]
    library = Library(definitions)
    seen = {}
    for definition in definitions:
        for file in definition.files:
            if file in seen:
                raise definition.line.error(f'the layout "{file}" already stands in {seen[file].line.file.name}:{seen[file].line.number}')
            seen[file] = definition
    for definition in definitions:      # before any member is placed
        _take_members(definition, library)
    for definition in sorted(definitions, key=lambda d: bool(d.files or d.clips)):
        place.finish(definition, library)
    return definitions, library


def _take_members(definition, library):
    while definition.bases:
        base = library.find(definition.bases.pop(), definition.model)
        if not base:
            raise definition.line.error("no source describes the class after +")
        _take_members(base, library)
        known = {element.member for element in definition.root.all() if element.member}
        definition.root.children[:0] = [copy.deepcopy(e) for e in base.root.children if e.member not in known]


def _colour(value, alpha=255):
    if value not in PALETTE and not re.fullmatch(r"#?[0-9a-fA-F]{6}", value):
        raise ValueError(value)
    return dict(zip("rgba", (*(round(part * 255) for part in rgb(value)), int(alpha))))


def _point(pair):
    return {"x": pair[0], "y": pair[1]}


def _size(pair):
    return {"w": pair[0], "h": pair[1]}


def write_node(element, library):
    """The element as the schema's Node."""
    options = element.options
    node = {"class_name": options.get("class") or CLASSES.get(element.kind, element.kind)}
    if element.kind not in CLASSES and element.kind in "RTMJA":
        raise element.line.error(f'kind "{element.kind}" exists in models only')
    if element.member:
        node["member"] = element.member
    node["custom"] = [{"name": name, "text": value} if name[0].isupper() else {"name": name, "number": float(value)} for name, value in element.custom.items()]
    _write_place(element, node)
    if len(element.kind) > 1:
        _write_nested(element, node, library)
    for option, field in (("z", "z"), ("tag", "tag"), ("turn", "rotation"), ("alpha", "opacity")):
        if option in options:
            node[field] = int(options[option]) if field != "rotation" else options[option]
    if "anchor" in options:
        node["anchor"] = _point(options["anchor"])
    if "scale" in options:
        node["scale"] = _point(options["scale"])
    if "scaled" in options:
        node["scale"], node["scale_units"] = _point(options.get("scale", (1.0, 1.0))), "TimesS"
    if "hidden" in options:
        node["visible"] = False
    if "cascade" in options:
        node["cascade_opacity"] = node["cascade_color"] = True
    if "color" in options and element.kind != "L":
        try:
            node["color"] = _colour(options["color"])
        except ValueError:
            raise element.line.error(f'"{options["color"]}" is no colour') from None
    writer = WRITERS.get(element.kind)
    if "layout" in options:
        node["layout"] = options["layout"]
        del node["class_name"], node["size"]
    elif writer:
        writer(element, node)
    node.setdefault("children", []).extend(_write_children(element, library))
    node["children"] += [_write_caption(caption, element, library) for caption in options.get("captions", [])]
    return {name: value for name, value in node.items() if value not in ([], None)}


def _write_children(element, library):
    captions = [caption for child in element.children for caption in child.get("captions", [])]
    return [write_node(child, library) for child in element.children if child not in captions]


def _write_caption(caption, button, library):
    """Captions stand inside their buttons, in front of the pictures, and grow with them when pressed."""
    inside = copy.copy(caption)
    inside.corner, inside.at = "bl", (button.size[0] / 2, button.size[1] / 2 + 2)
    return {**write_node(inside, library), "z": 1}


def _write_place(element, node):
    size, options = element.size, element.options
    by_corner = element.kind in CORNER_PLACED or len(element.kind) > 1
    if options.get("percent") or element.percent:
        if element.kind in "98SB":
            raise element.line.error("pictures can't fill a screen of unknown size: give a size")
        node["size"], node["size_percent"] = _size((100, 100) if options.get("percent") else size), True
        node["position"] = _point((0, 0))
        return
    if size and element.kind in "NKWC":
        node["size"] = _size(size)
    corner, (x, y) = element.corner or "bl", element.at or (0, 0)
    if by_corner and size and corner != "p":
        x += size[0] / 2 if corner in ("br", "tr") else -size[0] / 2
        y += size[1] / 2 if corner in ("tl", "tr") else -size[1] / 2
    node["position"] = _point((x, y))
    if corner != "bl":
        node["from"] = CORNERS[corner]
    if element.kind in ("N", "K", "W"):
        node["anchor"] = _point((0.5, 0.5))


def _write_nested(element, node, library):
    definition = library.find(element.kind)
    if not definition:
        node["size"] = _size(element.size)
    elif definition.files:
        node["layout"] = definition.files[0]
    else:
        node["size"] = _size(element.size)
        node["children"] = _write_children(definition.root, library)


def _picture(element, node):
    options, picture = element.options, {}
    if "file" in options:
        picture["file"] = options["file"]
    elif "frame" in options:
        picture["frame"] = options["frame"]
    if "flipx" in options:
        picture["flip_x"] = True
    if "flipy" in options:
        picture["flip_y"] = True
    if options.get("blend") == "add":
        picture["blend_src"], picture["blend_dst"] = 0x302, 1
    if element.kind in "98":
        picture["preferred"] = _size(element.size)
        if "insets" in options:
            picture["insets"] = dict(zip(("left", "top", "right", "bottom"), map(float, options["insets"].split(","))))
    node["picture"] = picture


def is_key(text):
    return bool(re.fullmatch(r"[TM]_[A-Z0-9_]+", text))


def _label(element, node):
    options = element.options
    title = "title" in options
    text = {"text": element.text or "", "font": TITLE_FONT if title else FONT, "size": element.font}
    text["locale_key"] = is_key(element.text or "")
    text["h"] = next((name for flag, name in (("left", "Start"), ("right", "End")) if flag in options), "Center")
    text["v"] = next((name for flag, name in (("top", "Start"), ("bottom", "End")) if flag in options), "Center")
    if element.size and element.size[0]:
        text["box"] = _size(element.size)
    try:
        text["color"] = _colour(element.text_colour)
        if "outline" in options or title:
            text["outline"] = options.get("outline", 2)
            text["outline_color"] = _colour("ink")
    except ValueError:
        raise element.line.error(f'"{element.text_colour}" is no colour') from None
    if "lineheight" in options:
        text["line_height"] = options["lineheight"]
    node["text"] = text
    if "left" in options or "right" in options:
        node.setdefault("anchor", _point((0 if "left" in options else 1, 0.5)))
        if element.size and element.at and element.corner in ("bl", "tl", "c"):
            node["position"]["x"] += element.size[0] / 2 * (-1 if "left" in options else 1)


def _button(element, node):
    options = element.options
    button = {"preferred": _size(element.size), "selector": element.selector, "events": int(options.get("event", 32))}
    if "invisible" not in options:
        for state, look in (("normal", "normal"), ("highlighted", "pressed"), ("disabled", "off")):
            button[state] = {"frame": options[look]}
    if "disabled" in options:
        button["enabled"] = False
    if "nozoom" in options:
        button["zoom"] = False
    node["button"] = button


def _layer(element, node):
    options = element.options
    node["color"] = _colour(options.get("color", "shade"))
    node["opacity"] = int(options.get("alpha", 170))


def _clip(element, node):
    node["clip"] = {"x": 0, "y": 0, "w": element.size[0], "h": element.size[1]}


def _scroll(element, node):
    options = element.options
    sideways = "horizontal" in options or "both" in options
    node["scroll"] = {"view": _size(element.size), "horizontal": sideways, "vertical": "horizontal" not in options, "scrolling": "fixed" not in options}


WRITERS = {"S": _picture, "9": _picture, "8": _picture, "L": _label, "B": _button, "C": _layer, "K": _clip, "V": _scroll, "O": _scroll}


def write_layout(definition, library):
    root = definition.root
    node = {"class_name": root.name, "size": _size((100, 100) if root.has("screen") else root.size)}
    if root.has("screen"):
        node["size_percent"] = True
    node["custom"] = [{"name": name, "text": value} for name, value in root.custom.items()]
    if root.has("frame"):
        _picture(root, node)
        del node["size"]
    node["children"] = _write_children(root, library)
    return {"version": 1, "root": {name: value for name, value in node.items() if value != []}}


def compile_layouts(layouts):
    """{name: JSON value} becomes {name.ccbi: bytes}."""
    with tempfile.TemporaryDirectory() as folder:
        sources = []
        for name, layout in layouts.items():
            sources.append(Path(folder, name + ".json"))
            sources[-1].write_text(json.dumps(layout))
        for start in range(0, len(sources), 200):
            done = subprocess.run(["flatc", "-b", "-o", folder, str(SCHEMA), *map(str, sources[start:start + 200])], capture_output=True, text=True)
            if done.returncode:
                raise SourceError(SCHEMA, 0, f"flatc: {done.stderr or done.stdout}")
        return {f"{name}.ccbi": Path(folder, name + ".ccbi").read_bytes() for name in layouts}


def make_layouts(paths):
    definitions, library = read_library(paths)
    layouts = {file: write_layout(definition, library) for definition in definitions for file in definition.files}
    return compile_layouts(layouts)


def add_jobs(store):
    paths = sorted((CONTENT / "ui").glob("*.ui"))
    store.add("layouts", make_layouts, paths, sources=[*paths, *sorted((CONTENT / "art").glob("*.art")), SCHEMA])
