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
PANELS = {"bg", "background", "paper", "frame"}
TITLES = {"title", "caption", "header"}
DIMMERS = {"bg", "back", "background", "black", "grayout"}


def finish(definition, library):
    """Completes one definition; the library knows the frames and the classes that may be nested."""
    root = definition.root
    _root_form(definition)
    _frame(root, library)
    for element in list(root.all()):
        if element is not root:
            _defaults(element, library, root.has("window"))
    if root.has("window"):
        _build_window(root)
    _arrange(root, library)
    return definition


def _root_form(definition):
    root, name = definition.root, definition.cls
    if not any(map(root.has, ("window", "screen", "plain"))):
        if re.search(r"(Dialog\d*|Splash)$", name) and definition.files and not root.percent:
            root.options["window"] = True
        elif re.search(r"Layer$", name):
            root.options["screen"] = True
    if root.has("window"):
        root.options["body"] = root.size or WINDOW
    if root.has("window") or root.has("screen"):
        root.size, root.percent = SCREEN, False
        root.options["screen"] = True
    elif not root.size:
        root.size = (900.0, 100.0) if re.search(r"(Item|Row|Cell)$", name) else (240.0, 240.0)


def root_size(definition):
    return definition.root.size or SCREEN


def _frame(element, library):
    frame = element.get("frame")
    if frame and not re.search(r"\.(png|jpg)$", frame):
        element.options["frame"] = frame = frame + ".png"
    if frame and frame not in library.frames:
        raise element.line.error(f'no sheet has a frame "{frame}"')
    return frame


def _defaults(element, library, titled):
    kind, line = element.kind, element.line
    frame = _frame(element, library)
    if kind == "B":
        _button_look(element)
        element.size = element.size or _button_size(element, library)
    elif kind in "98" and not frame:
        element.options["frame"] = {"selected": "selection.png", "select": "selection.png"}.get(element.stem, "well.png")
    elif kind == "S":
        if not frame and not element.has("file"):
            element.options["frame"] = frame = _guess_picture(element, library)
        if not element.size and frame:
            element.size = library.frames[frame]
    elif kind in "LR" and element.stem.lower() in TITLES and titled and not element.has("plain"):
        element.options.setdefault("title", True)
    elif kind == "C" and not element.size and not element.at:
        element.options["fill"] = True
    elif kind in "NKW" and not element.size:
        element.size = None if element.has("fill") else (100.0, 100.0)
    elif len(kind) > 1:
        inner = library.classes.get(kind)
        if not inner and kind not in ENGINE_CLASSES:
            raise line.error(f'no source describes the class "{kind}"')
        element.size = element.size or (root_size(inner) if inner else (100.0, 100.0))


def _button_size(element, library):
    look = element.options.get("normal")
    if element.has("close") or element.has("round") or element.has("arrow"):
        return library.frames[look]
    return BUTTON


def _button_look(element):
    """Normal, pressed and disabled picture of a button, from its colour word or its name."""
    options = element.options
    if options.get("invisible") or options.get("normal"):
        return
    if element.name == "close" or options.get("close"):
        options["close"] = True
        looks = ("close", "close_pressed", "close")
    elif "arrow" in options:
        looks = (f"arrow_{options['arrow']}", f"arrow_{options['arrow']}_pressed", f"arrow_{options['arrow']}")
    elif "round" in options:
        looks = (f"round_{options['round']}", f"round_{options['round']}_pressed", f"round_{options['round']}")
    elif "frame" in options:
        looks = (options["frame"].removesuffix(".png"),) * 3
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


# Windows

def _build_window(root):
    """Moves all but the dimming layer into a body in the middle of the screen, with the window's frame behind it."""
    body = Element("N", "", root.line)
    body.size, body.corner, body.at = root.get("body"), "c", (0.0, 0.0)
    body.options["window"] = True
    for option in ("row", "column", "grid", "gap", "pad"):
        if root.has(option):
            body.options[option] = root.options.pop(option)
    dimmers = [e for e in root.children if e.kind == "C" and e.stem.lower() in DIMMERS]
    body.children = [e for e in root.children if e not in dimmers]
    root.children = [*dimmers, body]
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
    if panel.get("frame", "well.png") == "well.png":
        panel.options["frame"] = "window.png"
    panel.options.setdefault("fill", True)


def _arrange(parent, library):
    for child in parent.children:
        if child.has("fill"):
            pad = child.get("pad", 0.0) if not child.children else 0.0
            child.size = (parent.size[0] - 2 * pad, parent.size[1] - 2 * pad)
            child.options["percent"] = parent.has("screen") and parent.kind == "root"
            child.corner, child.at = "bl", (parent.size[0] / 2, parent.size[1] / 2)
        elif not child.size and child.kind in "VO98":
            child.size = (parent.size[0] - 2 * EDGE, parent.size[1] - 2 * EDGE) if child.kind in "VO" else (100.0, 60.0)
    open_ones = [child for child in parent.children if not child.at]
    captions = _captions(open_ones, parent.children)
    open_ones = [child for child in open_ones if child not in captions]
    if parent.has("row") or parent.has("column") or parent.has("grid"):
        _line_up(parent, open_ones)
    elif parent.has("window"):
        _fill_window(parent, open_ones, {button for button, _ in captions.values()})
    elif parent.kind == "root" and not parent.has("screen") and len(open_ones) > 1:
        _share(open_ones, 14, 8, parent.size[0] - 28, parent.size[1] - 16)
    else:
        for child in open_ones:
            child.corner, child.at = "bl", (parent.size[0] / 2, parent.size[1] / 2)
    for caption, (button, _) in captions.items():
        caption.corner, caption.at = button.corner, (button.at[0], button.at[1] + (-2.0 if button.corner in ("tl", "tr") else 2.0))
        caption.options.setdefault("cream", True)
    for child in parent.children:
        if child.children:
            if not child.size:
                child.size = (100.0, 100.0)
            _arrange(child, library)


def _captions(open_ones, siblings):
    """{label: (its button, ...)} for labels named like a button beside them."""
    buttons = {e.stem.lower(): e for e in siblings if e.kind == "B" and e.stem and not e.has("close")}
    found = {}
    for element in open_ones:
        stem = re.sub(r"^button", "", element.stem.lower()) if element.kind in "LR" else None
        if stem and stem in buttons:
            found[element] = (buttons[stem], None)
    return found


def extent(element):
    """The room an element takes when things stand side by side."""
    if element.kind in "LR":
        width, height = element.size or (0, 0)
        size = element.get("font", 22)
        return width or max(60.0, len(element.text or "") * size * 0.55), height or size * 1.3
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


def _fill_window(body, children, captioned):
    """Title on top, close button in the corner, buttons in a row at the foot, the rest shares what is left."""
    width, height = body.size
    top, bottom = height - EDGE, EDGE
    rest, feet = [], []
    for child in children:
        stem = child.stem.lower()
        if child.kind == "B" and child.has("close"):
            child.corner, child.at = "tr", (18.0, 18.0)
        elif child.kind in "LR" and stem in TITLES:
            child.corner, child.at = "tl", (width / 2, EDGE + 20)
            top = height - EDGE - 48
        elif child.kind == "B" or child in captioned:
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
    """Equal cells in line order: one column for a few, more as they come."""
    if not children:
        return
    columns = max(1, min(len(children), round((len(children) * width / max(height, 1) / 4) ** 0.5)))
    rows = -(-len(children) // columns)
    cell = (width / columns, height / rows)
    for number, child in enumerate(children):
        row, column = divmod(number, columns)
        child.corner = "bl"
        child.at = (left + (column + 0.5) * cell[0], bottom + height - (row + 0.5) * cell[1])
        _shrink(child, cell[0] - GAP / 2, cell[1] - GAP / 4)


def _shrink(child, width, height):
    if child.kind in "LR":
        child.size = child.size or (width, 0.0)
        child.options.setdefault("font", max(14.0, min(22.0, height * 0.7)))
    elif child.kind in "NVOK98W" and not child.options.get("window"):
        child.size = (min(child.size[0], width), min(child.size[1], height)) if child.kind == "N" else (width, height)
    elif child.size and child.kind == "S":
        factor = min(1.0, width / child.size[0], height / child.size[1])
        if factor < 1:
            child.options.setdefault("scale", (factor, factor))
