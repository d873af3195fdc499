"""Layout files: arranged elements, written as JSON and compiled in one go."""

import json
import subprocess
import tempfile
from pathlib import Path

from arrange import NARROW, arrange, is_multiline, is_whole
from elements import NESTED, Composer
from paint import rgb
from store import ROOT, SourceError

SCHEMA = ROOT / "engine/layout/layout.fbs"
TITLE_FONT = "fonts/ozhandicraft win95bt.ttf"
FONT = "fonts/officinaserifblackitc.ttf"
CLASSES = {
    "N": "Node", "L": "Label", "S": "Sprite", "9": "NineSlice", "8": "Scale9SpriteSmallSizeFix", "B": "Button", "C": "ColorLayer",
    "K": "ClippingRect", "V": "TableView", "O": "ScrollView", "W": "LinearLayoutNode",
}
LARGER = (1366.0, 868.0)    # a second screen, to see how places and sizes follow it


def _colour(value):
    return dict(zip("rgba", (*(round(part * 255) for part in rgb(value)), 255)))


def _point(pair):
    return {"x": round(pair[0], 3), "y": round(pair[1], 3)}


def _size(pair):
    return {"w": round(pair[0], 3), "h": round(pair[1], 3)}


def _growth(element, twin):
    """How far it moves and grows for each unit that the screen is larger."""
    grows = element.kind != "S" or element.has("stretch")
    pairs = zip((*element.position, *element.size), (*twin.position, *(twin if grows else element).size))
    return {name: round((after - before) / (LARGER[index % 2] - NARROW[index % 2]), 4) for index, (name, (before, after)) in enumerate(zip("xywh", pairs))}


def _custom(element):
    return [{"name": name, "text": value} if name[0].isupper() else {"name": name, "number": float(value)} for name, value in element.custom.items()]


def write_node(element, twin):
    """The element as the schema's Node. twin: the same on the larger screen."""
    options, kind = element.options, element.kind
    if kind not in CLASSES and kind != NESTED:
        raise element.line.error(f'"{kind}:" exists in models only')
    node = {"class_name": options.get("class") or CLASSES.get(kind, element.cls), "member": element.member or None,
            "position": _point(element.position), "custom": _custom(element)}
    if kind not in "CVO" + NESTED or "anchor" in options:
        node["anchor"], node["ignore_anchor"] = _point(element.anchor), False
    if kind in "NKWC" + NESTED:
        node["size"] = _size(element.size)
    if any((growth := _growth(element, twin)).values()):
        node["growth"] = growth
    for option, field, convert in (("z", "z", int), ("tag", "tag", int), ("alpha", "opacity", int), ("turn", "rotation", float), ("scale", "scale", _point)):
        if option in options:
            node[field] = convert(options[option])
    if "scaled" in options:
        node.update(scale=_point(options.get("scale", (1.0, 1.0))), scale_units="TimesS", size_units="Plain")
    if "hidden" in options:
        node["visible"] = False
    if "cascade" in options:
        node["cascade_opacity"] = node["cascade_color"] = True
    if "color" in options and kind != "L":
        node["color"] = _colour(options["color"])
    if kind in WRITERS:
        WRITERS[kind](element, node)
    children = list(zip(element.children, twin.children))
    if element.definition and element.definition.files:
        node.update(layout=options.get("layout") or next(iter(element.definition.files)), class_name=element.cls or None, size=None)
        if "growth" in node:
            node["growth"].update(w=0, h=0)
        children = [pair for pair in children if pair[0].is_added]
    elif element.definition and element.definition.clips:
        children = []       # it loads itself from its model
    node["children"] = [{**({"z": 1} if kind == "B" else {}), **write_node(*pair)} for pair in children]
    return {name: value for name, value in node.items() if value not in ([], None)}


def _picture(element, node):
    options = element.options
    picture = node["picture"] = {"frame": options["frame"], "flip_x": "flipx" in options, "flip_y": "flipy" in options}
    if "blend" in options:
        picture["blend_src"], picture["blend_dst"] = 0x302, 1
    if "insets" in options:
        picture["insets"] = dict(zip(("left", "top", "right", "bottom"), options["insets"]))
    if element.kind in "98":
        picture["preferred"] = _size(element.size)
    elif element.size != element.natural:
        node["scale"] = _point([factor * size / natural for factor, size, natural in zip(options.get("scale", (1, 1)), element.size, element.natural)])


def _label(element, node):
    options, (width, height) = element.options, element.size
    text = node["text"] = {
        "text": element.text or "", "locale_key": element.is_key, "font": TITLE_FONT if "title" in options else FONT, "size": element.font,
        "h": "Start" if "left" in options else "End" if "right" in options else "Center",
        "v": "Start" if "top" in options else "End" if "bottom" in options else "Center",
        "color": _colour(element.text_colour), "outline": element.outline, "outline_color": _colour("ink"), "line_height": options.get("lineheight", 0)}
    if "box" in options or is_multiline(element):
        text["box"] = _size((width, height if "box" in options else 0))
    if "wrap" not in options and "nofit" not in options:
        text["fit"] = _size((width, height if "box" in text else 0))


def _button(element, node):
    options = element.options
    cut = {"insets": dict.fromkeys(("left", "top", "right", "bottom"), 0)} if is_whole(element) else {}
    node["button"] = {
        "preferred": _size(element.size), "selector": element.selector, "events": options.get("event", 32),
        "enabled": "disabled" not in options, "zoom": "nozoom" not in options,
        **{state: {"frame": frame, **cut} for state, frame in zip(("normal", "highlighted", "disabled"), options["looks"])}}


def _clip(element, node):
    node["clip"] = {"x": 0, "y": 0, **_size(element.size)}


def _scroll(element, node):
    options = element.options
    sideways = "horizontal" in options or "both" in options
    node["scroll"] = {"view": _size(element.size), "horizontal": sideways, "vertical": "horizontal" not in options, "scrolling": "fixed" not in options}


WRITERS = {"S": _picture, "9": _picture, "8": _picture, "L": _label, "B": _button, "K": _clip, "V": _scroll, "O": _scroll}


def write_layout(definition, file, library):
    def arranged(screen):
        return arrange(Composer(library, "").compose(definition, file), library, screen)

    root = arranged(NARROW)
    twin = arranged(LARGER) if root.has("screen") else root
    node = {"class_name": root.cls, "custom": _custom(root), "children": list(map(write_node, root.children, twin.children))}
    if root.has("frame"):
        node["picture"] = {"frame": root.get("frame")}
    else:
        node.update(size=_size((100, 100) if root.has("screen") else root.size), size_percent=root.has("screen"))
    if root.has("anchor"):
        node["anchor"], node["ignore_anchor"] = _point(root.anchor), False
    if root.has("cascade"):
        node["cascade_opacity"] = node["cascade_color"] = True
    return {"version": 1, "root": {name: value for name, value in node.items() if value != []}}


def compile_layouts(layouts):
    """{name: JSON value} becomes {name.ccbi: bytes}."""
    if not layouts:
        return {}
    with tempfile.TemporaryDirectory() as folder:
        sources = {name: Path(folder, f"{number}.json") for number, name in enumerate(layouts)}
        for name, source in sources.items():
            source.write_text(json.dumps(layouts[name]))
        done = subprocess.run(["flatc", "-b", "-o", folder, str(SCHEMA), *map(str, sources.values())], capture_output=True, text=True)
        if done.returncode:
            raise SourceError(SCHEMA, 0, f"flatc: {done.stderr or done.stdout}")
        return {f"{name}.ccbi": source.with_suffix(".ccbi").read_bytes() for name, source in sources.items()}
