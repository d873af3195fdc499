"""Gives every element the size, place and look that its source line left open, so that a window needs few
words and all windows look alike. Works in layout units: a screen is 768 high, y points up, and a place
is where an element's middle stands in its parent."""

import re

from elements import COLOURS, Element

WINDOW = (760.0, 520.0)
SCREEN = (1024.0, 768.0)     # what a full-screen root is taken for while placing
EDGE = 34.0                  # room between a window's frame and what it holds
GAP = 16.0
BUTTON = (200.0, 64.0)

ENGINE_CLASSES = {"Layer", "Node"}
PANELS = {"bg", "background", "paper", "paperbg", "frame"}
TITLES = {"title", "caption", "header"}
LARGE = re.compile(r"table|scroll|content|page|list", re.I)
DIMMERS = {"bg", "back", "background", "black", "grayout", "bgblack", "blackbg", "backblack"}
BACKS = {"bg", "background", "bgblack", "blackbg", "backblack"}


def finish(definition, library):
    """Completes one definition; the library knows the frames and the classes that may be nested."""
    root = definition.root
    _root_form(definition)
    _frame(root, library)
    for element in list(root.all()):
        if element is not root:
            _defaults(element, library, definition)
    if root.has("window"):
        _build_window(root)
    _arrange(root, library)
    return definition


def _root_form(definition):
    root, name = definition.root, definition.cls
    if not any(map(root.has, ("window", "screen", "plain"))):
        closes = any(e.kind == "B" and e.name == "close" for e in root.children) and not root.size
        if (closes or re.search(r"(Dialog\d*|Splash)$", name)) and (definition.files or definition.clips):
            root.options["window"] = True
        elif re.search(r"Layer$", name):
            root.options["screen"] = True
    if root.has("window"):
        root.options["body"] = root.size or WINDOW
    if root.has("window") or root.has("screen"):
        root.size, root.percent = SCREEN, False
        root.options["screen"] = True
    elif not root.size:
        row = definition.files and re.search(r"(Item|Row|Cell)\d*$", name)
        root.size = (900.0, 100.0) if row else (200.0, 200.0)
        if row and not any(e.kind in "98" and e.stem.lower() in PANELS for e in root.children):
            panel = Element("9", "", root.line)
            panel.options.update(frame="card", fill=True)
            root.children.insert(0, panel)


def root_size(definition):
    return definition.root.size or SCREEN


def _frame(element, library):
    frame = element.get("frame")
    if frame and not re.search(r"\.(png|jpg)$", frame):
        element.options["frame"] = frame = frame + ".png"
    if frame and frame not in library.frames:
        raise element.line.error(f'no sheet has a frame "{frame}"')
    return frame


def _defaults(element, library, definition):
    frame = _frame(element, library)
    kind, stem = element.kind, element.stem.lower()
    if len(kind) > 1:
        _nested_size(element, library, definition)
    elif kind == "B":
        _button_look(element)
        element.size = element.size or _button_size(element, library)
    elif kind in "98":
        _panel_look(element, definition, stem)
    elif kind == "S" and definition.model and stem in BACKS and not frame:
        _back(element, definition)
    elif kind == "S" and not element.has("file"):
        frame = element.options.setdefault("frame", _guess_picture(element, library))
        element.size = element.size or library.frames[frame]
    elif kind in "LR" and stem in TITLES and definition.root.has("window") and not element.has("plain"):
        element.options.setdefault("title", True)
    elif kind == "C" and not element.size and not element.at and stem in DIMMERS:
        element.options["fill"] = True
    elif kind in "NKWTMJA" and not element.size and not element.has("fill"):
        element.size = (100.0, 100.0)


def _panel_look(element, definition, stem):
    """A nine-slice called background fills what it stands in; one called selected frames it."""
    looks = {"select": "selection.png", "selected": "selection.png", "me": "selection.png", "self": "selection.png"}
    if stem in PANELS or stem in looks:
        element.options.setdefault("frame", looks.get(stem) or ("window.png" if definition.root.has("window") else "card.png"))
        if not element.at and not element.size:
            element.options["fill"] = True
    element.options.setdefault("frame", "well.png")


def _nested_size(element, library, definition):
    inner = library.find(element.kind, definition.model)
    if not inner and element.kind not in ENGINE_CLASSES:
        raise element.line.error(f'no source describes the class "{element.kind}"')
    element.size = element.size or (root_size(inner) if inner else (100.0, 100.0))


def _back(element, definition):
    """Models can't dim by colour layers nor stretch plain pictures; a tinted white picture serves for both."""
    element.options["frame"] = "white.png"
    if element.stem.lower() in DIMMERS - {"bg", "background"}:
        element.size = (2400.0, 1000.0)
        element.options.update(color="shade", alpha=170.0, dimmer=True)
    else:
        width, height = definition.root.get("body", definition.root.size)
        element.size = (width - 40, height - 40)
        element.options.update(color="paper", back=True)
        element.corner, element.at = "bl", (width / 2, height / 2)


def _button_size(element, library):
    own_shape = any(map(element.has, ("close", "round", "arrow", "frame")))
    return library.frames[element.get("normal")] if own_shape else BUTTON


def _button_look(element):
    """Normal, pressed and disabled picture of a button, from its colour word or its name."""
    options = element.options
    if "invisible" in options:
        return
    if element.name == "close":
        options["close"] = True
    if "frame" in options:
        looks = (options["frame"].removesuffix(".png"),) * 3
    elif any(name in options for name in ("close", "arrow", "round")):
        look = "close" if "close" in options else f"arrow_{options['arrow']}" if "arrow" in options else f"round_{options['round']}"
        looks = (look, look + "_pressed", look)
    else:
        colour = next((c for c in COLOURS if c in options), None) or _button_colour(element.stem)
        normal = "iPad_button_ochre" if colour == "ochre" else f"{colour}_button_standart"
        looks = (normal, f"{colour}_button_pressed", "button_disabled")
    options["normal"], options["pressed"], options["off"] = (look + ".png" for look in looks)


def _button_colour(stem):
    if re.search(r"cancel|close|decline|reject|no$|delete|leave", stem, re.I):
        return "red"
    if re.search(r"info|read|support|help|rating|settings", stem, re.I):
        return "blue"
    return "green"


def _guess_picture(element, library):
    stem = element.stem.lower()
    for name in library.icons:
        if name in stem:
            return f"icon_{name}.png"
    for name, frame in (("arrowleft", "arrow_left"), ("arrowright", "arrow_right"), ("arrowup", "arrow_up"), ("arrowdown", "arrow_down"),
                        ("shine", "rays"), ("rays", "rays"), ("coin", "icon_resource_1_medium"), ("food", "icon_resource_2_medium"),
                        ("sand", "icon_resource_26_medium"), ("ruby", "icon_resource_0_medium"), ("time", "icon_clock"), ("edge", "bar_edge_green"),
                        ("element", "bar_edge_green"), ("loader", "loader")):
        if name in stem:
            return frame + ".png"
    return "icon_star.png"


def corner_to_plain(element, parent):
    """Where an element stands, from its parent's lower left corner."""
    x, y = element.at or (0, 0)
    corner = element.corner or "bl"
    if corner == "p":
        return parent[0] * x / 100, parent[1] * y / 100
    if corner == "c":
        return parent[0] / 2 + x, parent[1] / 2 + y
    return parent[0] - x if corner[1] == "r" else x, parent[1] - y if corner[0] == "t" else y


# Windows

def _build_window(root):
    """Moves all but the dimming layer into a body in the middle of the screen, with the window's frame behind it."""
    body = Element("N", "", root.line)
    body.size, body.corner, body.at = root.get("body"), "c", (0.0, 0.0)
    body.options["window"] = True
    for option in ("row", "column", "grid", "gap", "pad"):
        if root.has(option):
            body.options[option] = root.options.pop(option)
    dimmers = [e for e in root.children if e.has("dimmer") or (e.kind == "C" and e.stem.lower() in DIMMERS)]
    body.children = [e for e in root.children if e not in dimmers]
    root.children = [*dimmers, body]
    del root.options["window"]
    if root.has("bare"):
        return
    panel = next((e for e in body.children if e.kind in "98" and e.stem.lower() in PANELS and not e.at), None)
    if not panel:
        if any(e.get("frame") == "window.png" for e in body.all()):
            return
        panel = Element("9", "", root.line)
        body.children.append(panel)
    body.children.remove(panel)
    body.children.insert(0, panel)
    panel.options.setdefault("frame", "window.png")
    panel.options.setdefault("fill", True)


def _arrange(parent, library):
    parent.children.sort(key=lambda child: not child.has("back"))
    for child in parent.children:
        _fit(child, parent)
    captions = _captions(parent.children)
    open_ones = [child for child in parent.children if not child.at and child not in captions]
    if parent.has("row") or parent.has("column") or parent.has("grid"):
        _line_up(parent, open_ones)
    elif parent.has("window"):
        _fill_window(parent, open_ones)
    elif parent.kind == "root" and not parent.has("screen") and len(open_ones) > 1:
        _share(open_ones, 14, 8, parent.size[0] - 28, parent.size[1] - 16)
    else:
        for child in open_ones:
            child.corner, child.at = "bl", (parent.size[0] / 2, parent.size[1] / 2)
    for caption, button in captions.items():
        parent.children.remove(caption)
        parent.children.insert(parent.children.index(button) + 1, caption)
        caption.corner, caption.at = button.corner, (button.at[0], button.at[1] + (-2.0 if button.corner in ("tl", "tr") else 2.0))
        caption.options.setdefault("cream", True)
        button.options["captions"] = [*button.get("captions", []), caption]
    for child in parent.children:
        if child.children:
            _arrange(child, library)


def _fit(child, parent):
    """Sizes that follow from the parent's."""
    if child.has("fill"):
        pad = child.get("pad", 0.0)
        child.size = (parent.size[0] - 2 * pad, parent.size[1] - 2 * pad)
        child.options["percent"] = parent.has("screen") and parent.kind == "root"
        child.corner, child.at = "bl", (parent.size[0] / 2, parent.size[1] / 2)
    elif child.has("close") and not child.at:
        child.corner, child.at = "tr", (18.0, 18.0)
    elif not child.size and child.kind in "VO":
        child.size = (parent.size[0] - 2 * EDGE, parent.size[1] - 2 * EDGE)
    elif not child.size and (child.kind in "98C" or child.children):
        child.size = (100.0, 60.0)


def _captions(siblings):
    """{label: button} for labels without a place that are named like a button beside them, or "button" beside the only one."""
    buttons = {e.stem.lower(): e for e in siblings if e.kind == "B" and e.stem and not e.has("close")}
    if len(buttons) == 1:
        buttons[""] = next(iter(buttons.values()))
    labels = [e for e in siblings if e.kind in "LR" and e.stem and not e.at]
    return {label: buttons[stem] for label in labels if (stem := re.sub(r"^button", "", label.stem.lower())) in buttons}


def extent(element):
    """The room an element takes when things stand side by side."""
    if element.kind in "LR":
        width, height = element.size or (0, 0)
        return width or max(60.0, len(element.text or "") * element.font * 0.55), height or element.font * 1.3
    return element.size or (100.0, 100.0)


def _line_up(parent, children):
    """Rows go left to right, columns top to bottom; both stand in the parent's middle."""
    if not children:
        return
    gap = parent.get("gap", GAP)
    per_row = int(parent.get("grid", 0)) or (len(children) if parent.has("row") else 1)
    rows = [children[start:start + per_row] for start in range(0, len(children), per_row)]
    heights = [max(extent(child)[1] for child in row) for row in rows]
    y = parent.size[1] / 2 + (sum(heights) + gap * (len(rows) - 1)) / 2
    for row, height in zip(rows, heights):
        x = parent.size[0] / 2 - (sum(extent(child)[0] for child in row) + gap * (len(row) - 1)) / 2
        for child in row:
            width = extent(child)[0]
            child.corner, child.at = "bl", (x + width / 2, y - height / 2)
            x += width + gap
        y -= height + gap


def _fill_window(body, children):
    """Title on top, close button in the corner, buttons in a row at the foot, the rest shares what is left."""
    width, height = body.size
    top, bottom = height - EDGE, EDGE
    rest, feet = [], []
    for child in children:
        stem = child.stem.lower()
        if child.kind == "N" and stem in ("close", "closeblock"):
            child.corner, child.at = "tr", (18.0, 18.0)
            child.size = (56.0, 56.0)
        elif child.kind in "LR" and stem in TITLES:
            child.corner, child.at = "tl", (width / 2, EDGE + 20)
            top = height - EDGE - 48
        elif child.kind == "B":
            feet.append(child)
        else:
            rest.append(child)
    if feet:
        feet_width = min(BUTTON[0], (width - 2 * EDGE - GAP * (len(feet) - 1)) / len(feet))
        start = width / 2 - (feet_width + GAP) * (len(feet) - 1) / 2
        for number, child in enumerate(feet):
            child.size = (min(child.size[0], feet_width), child.size[1])
            child.corner, child.at = "bl", (start + number * (feet_width + GAP), EDGE + 34)
        bottom = EDGE + 34 + 32 + GAP
    _share(rest, EDGE, bottom, width - 2 * EDGE, top - bottom)


def _share(children, left, bottom, width, height):
    """Lists, pages and inner items stand side by side below; the rest fills short rows above them."""
    large = [child for child in children if len(child.kind) > 1 or child.kind in "VO" or LARGE.search(child.stem)]
    small = [child for child in children if child not in large]
    if large and small and height > 150:
        strip = min(height * 0.45, 44.0 * -(-len(small) // 2))
        _cells(small, left, bottom + height - strip, width, strip, min(2, len(small)))
        _cells(large, left, bottom, width, height - strip - GAP / 2, len(large))
    elif height <= 150:
        _cells(children, left, bottom, width, height, len(children) if len(children) <= 6 else -(-len(children) // 2))
    else:
        columns = round((len(children) * width / height / 4) ** 0.5)
        _cells(children, left, bottom, width, height, max(1, min(len(children), columns)))


def _cells(children, left, bottom, width, height, columns):
    """Puts each child into the middle of a cell, in line order, and makes it fit."""
    if not children:
        return
    cell = (width / columns, height / -(-len(children) // columns))
    for number, child in enumerate(children):
        row, column = divmod(number, columns)
        child.corner = "bl"
        child.at = (left + (column + 0.5) * cell[0], bottom + height - (row + 0.5) * cell[1])
        _shrink(child, cell[0] - GAP / 2, cell[1] - GAP / 4)


def _shrink(child, width, height):
    if child.kind in "LR":
        child.size = child.size or (width, 0.0)
        child.options.setdefault("font", max(14.0, min(22.0, height * 0.7)))
    elif child.kind in "VOK98WC" or LARGE.search(child.stem):
        child.size = (width, height)
    elif child.kind == "B":
        child.size = (min(child.size[0], width), min(child.size[1], max(height, 40.0)))    # less would fold its corners
    elif child.kind in "NTMJA":
        child.size = (min(child.size[0], width), min(child.size[1], height))
    elif child.kind == "S" and child.size:
        factor = min(1.0, width / child.size[0], height / child.size[1])
        if factor < 1:
            child.options.setdefault("scale", (factor, factor))
