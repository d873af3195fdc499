"""Works out sizes and places: first what every element needs, from the inside; then what it gets, from the outside.
All is in layout units: a screen is 768 high, y points up.

Afterwards groups are gone, and every element has a size, an anchor, and the position of that anchor counted from its
parent's lower left corner."""

import cairo

from elements import COLOURS, GROUP, NESTED, PICTURES, ROOT, SIDES, STATES, TEXTS
from paint import rgb

NARROW, WIDE = (1024.0, 768.0), (1366.0, 768.0)
BUTTON = (200.0, 60.0)
GAP = (12.0, 12.0)
LINE = 1.25          # the height of a line of text, in font sizes
FINGER = 44
SNUG = 1.2           # of what a text needs in English: other languages take more
NO_SIDES = (0.0,) * 4
X, Y = 0, 1


def arrange(root, library, screen=NARROW):
    _measure(root, library)
    root.size = screen if root.has("screen") else root.need
    root.corner = (0.0, 0.0)
    _place_children(root)
    root.anchor = root.get("anchor", (0.0, 1.0) if root.has("screen") and root.definition.clips else (0.0, 0.0))
    root.children = _nodes_in(root, (0.0, 0.0))
    _check_states(root)
    return root


def _sides(element, option, axis):
    """What padding or margin take at the low and the high end: they are written left, top, right, bottom."""
    left, top, right, bottom = element.get(option, NO_SIDES)
    return (left, right) if axis == X else (bottom, top)


def _scale(element, axis):
    return abs(element.get("scale", (1.0, 1.0))[axis]) or 1.0


def _room(element, axis):
    """What it takes of its parent, at least."""
    return element.need[axis] * _scale(element, axis) + sum(_sides(element, "margin", axis))


def _flowing(element):
    return [child for child in element.children if not child.has("over")]


def _columns(element):
    """Rows, columns and grids are all tables. None for a stack."""
    count = max(1, len(_flowing(element)))
    if element.has("grid"):
        return int(element.get("grid"))
    if element.has("row") or element.kind == "W":
        return count
    return 1 if element.has("column") else None


def _tracks(element, axis):
    """The children of each column (X) or row (Y), in reading order."""
    children, columns = _flowing(element), _columns(element)
    if not children:
        return []
    if not columns:
        return [children]
    if axis == X:
        return [children[start::columns] for start in range(columns)]
    return [children[start:start + columns] for start in range(0, len(children), columns)]


def _track_needs(element, axis):
    needs = [max((_room(child, axis) for child in track), default=0.0) for track in _tracks(element, axis)]
    return [max(needs)] * len(needs) if needs and axis == X and element.has("grid") else needs


def _content(element, axis):
    needs = _track_needs(element, axis)
    return sum(needs) + element.get("gap", GAP)[axis] * max(0, len(needs) - 1) + sum(_sides(element, "pad", axis))


def _width_of_words(element, library):
    words = element.sample.get("text", element.text)
    if not words:
        raise element.line.error("how long is it? Give it a sample text")
    c = cairo.Context(cairo.RecordingSurface(cairo.CONTENT_ALPHA, None))
    c.select_font_face("Averia Sans GWF", cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
    c.set_font_size(element.font)
    return SNUG * max(c.text_extents(keys.get(words, words)).x_advance for keys in library.languages)


def _own_size(element, library):
    """The size that a kind has whatever stands in it; None when it follows from that."""
    kind = element.kind
    if kind in TEXTS:
        return _width_of_words(element, library) if element.has("snug") else "*", element.get("lines", 1) * element.get("lineheight", element.font * LINE)
    if element.has("frame") and kind in ("S", "B", ROOT, NESTED):
        width, height = element.natural = library.frames[element.get("frame")]
        wanted = element.asked or ("_", "_")
        factor = next((wanted[axis] / element.natural[axis] for axis in (X, Y) if isinstance(wanted[axis], float)), 1.0)
        return width * factor, height * factor
    if any(map(element.has, COLOURS)):
        return BUTTON
    return ("*", "*") if kind in "VO" else None


def _measure(element, library):
    """Sets need and grow: the least size, and the share that it wants of what is left."""
    for child in element.children:
        if child.point or child.kind in "98C" and not child.asked and not child.children:
            child.options["over"] = True
            child.asked = child.asked or (None if child.point else ("*", "*"))
        if child.has("space") and _columns(element) and not element.has("grid") and child.asked == ("*", "*"):
            child.asked = (0.0, "*") if element.has("column") else ("*", 0.0)
        _measure(child, library)
    own = _own_size(element, library)
    if not (own or element.asked or _flowing(element) or element.has("screen")):
        raise element.line.error("how large is it? Say WIDTHxHEIGHT, or fill")
    need, grow = [], []
    for axis in (X, Y):
        asked = element.asked[axis] if element.asked else "_"
        asked = own[axis] if asked == "_" and own else asked
        if isinstance(asked, float):
            need.append(asked)
        elif element.kind in TEXTS:
            need.append(own[Y] if axis == Y else 0.0)
        else:
            need.append(0.0 if element.kind in "VOK" and asked != "_" else _content(element, axis))
        if asked == "_":    # without a size, what holds something that grows, grows
            grow.append(float(not element.asked and any(child.grow[axis] for child in _flowing(element))))
        else:
            grow.append(0.0 if isinstance(asked, float) else float(asked[:-1] or 1))
    element.need, element.grow = tuple(need), tuple(grow)


def _share(room, needs, weights):
    """Those that grow share the room by their weights, but none gets less than it needs."""
    growing = {index for index, weight in enumerate(weights) if weight}
    while growing:
        unit = (room - sum(need for index, need in enumerate(needs) if index not in growing)) / sum(weights[index] for index in growing)
        short = {index for index in growing if unit * weights[index] < needs[index]}
        if not short:
            return [unit * weights[index] if index in growing else need for index, need in enumerate(needs)]
        growing -= short
    return needs


def _cells(element, axis):
    """{child: (start, length)} of the children that flow."""
    tracks, gap = _tracks(element, axis), element.get("gap", GAP)[axis]
    low, high = _sides(element, "pad", axis)
    room = element.size[axis] - low - high
    if len(tracks) == 1:
        lengths = [room]
    else:
        weights = [max((child.grow[axis] for child in track), default=0.0) for track in tracks]
        weights = [max(weights)] * len(weights) if weights and axis == X and element.has("grid") else weights
        lengths = _share(room - gap * (len(tracks) - 1), _track_needs(element, axis), weights)
    spare = room - sum(lengths) - gap * (len(tracks) - 1)
    if element.get("align") == "spread" and len(tracks) > 1:
        gap, spare = gap + spare / (len(tracks) - 1), 0.0
    start = low + spare * _alignment(element)[axis]
    cells = {}
    for track, length in list(zip(tracks, lengths))[::1 if axis == X else -1]:
        cells.update({child: (start, length) for child in track})
        start += length + gap
    return cells


def _alignment(element):
    return SIDES.get(element.get("align"), SIDES["center"])


def _place_children(element):
    for axis, name in ((X, "wide"), (Y, "high")):
        is_open = element.kind in "VOK" or not element.size[axis]
        if _flowing(element) and not is_open and _content(element, axis) > element.size[axis] + 0.5:
            parts = ", ".join(f"line {child.line.number}: {_room(child, axis):g}" for child in _flowing(element))
            raise element.line.error(f"it is {element.size[axis]:g} {name}, but what stands in it needs {_content(element, axis):g} (with margins, {parts})")
    cells = _cells(element, X), _cells(element, Y)
    for child in element.children:
        side = SIDES[child.get("at")] if child.has("at") else SIDES["center"] if child.has("over") else _alignment(element)
        rooms = [cells[axis].get(child, (0.0, element.size[axis])) for axis in (X, Y)]
        _place(child, rooms, side)
        _place_children(child)


def _place(element, rooms, side):
    margins = [_sides(element, "margin", axis) for axis in (X, Y)]
    free = [rooms[axis][1] - sum(margins[axis]) for axis in (X, Y)]
    size = [max(free[axis] / _scale(element, axis), element.need[axis]) if element.grow[axis] else element.need[axis] for axis in (X, Y)]
    if element.kind == "S" and not element.has("stretch"):
        factor = min(size[axis] / element.natural[axis] for axis in (X, Y))
        size = [length * factor for length in element.natural]
    element.size, element.anchor = tuple(size), _anchor(element)
    _check_size(element)
    corner = []
    for axis in (X, Y):
        shown = size[axis] * _scale(element, axis)
        start = rooms[axis][0] + margins[axis][0] + (free[axis] - shown) * side[axis]
        if element.point:
            start = element.point[axis] - shown * element.anchor[axis]
        corner.append(start + element.get("move", (0.0, 0.0))[axis])
    element.corner = tuple(corner)


def _anchor(element):
    if element.kind in TEXTS:
        return element.get("anchor", (0.0 if element.has("left") else 1.0 if element.has("right") else 0.5,
                                      0.0 if element.has("bottom") else 1.0 if element.has("top") else 0.5))
    return element.get("anchor", (0.0, 0.0) if element.kind in "CVO" + NESTED else (0.5, 0.5))


def _check_size(element):
    width, height = element.size
    if element.kind in TEXTS and width < element.font / 2 or element.kind in PICTURES + "VOB" and min(width, height) < 1:
        raise element.line.error("no room is left for it: give it, or what it stands in, a size")
    if element.kind == "B" and height < FINGER - 0.5:
        raise element.line.error(f"a finger needs a button {FINGER} high, not {height:g}; a small picture can stand in an invisible button")
    if element.definition and (element.definition.files or element.definition.clips) and element.asked != element.own_size:
        raise element.line.error("it has the size that its own lines give it; scale= makes it larger or smaller")


def _nodes_in(element, offset):
    """The nodes that its children make. What stands in a group or on a picture becomes their neighbour."""
    nodes = []
    for child in element.children:
        corner = [child.corner[axis] + offset[axis] for axis in (X, Y)]
        child.position = tuple(corner[axis] + child.size[axis] * _scale(child, axis) * child.anchor[axis] for axis in (X, Y))
        nodes += [child] if child.kind != GROUP else []
        if child.kind not in PICTURES + "C" + GROUP or child.has("holds"):
            child.children = _nodes_in(child, (0.0, 0.0))
            continue
        for inner in child.children:
            inner.options = {**{name: child.get(name) for name in ("on",) if child.has(name)}, **inner.options}
            inner.sample = {**{name: value for name, value in child.sample.items() if child.kind == GROUP or name == "only"}, **inner.sample}
        nodes += _nodes_in(child, corner)
        child.children = []
    return nodes


def _check_states(element):
    has_states = element.kind in STATES or element.has("frames")
    for child in element.children:
        if (child.has("on") or child.keys) and not has_states:
            raise child.line.error("on= and @ are for what stands directly in a state node or an animation")
        named = [(group, first) for group, first, _ in (child.ranges() if child.has("on") else ())] + [key[:2] for key in child.keys]
        for group, state in named:
            counts = element.state_counts
            if state >= max(counts if group is None else counts[group:group + 1], default=0):
                raise child.line.error(f"there is no state {state}: it stands in *{'/'.join(map(str, counts))}")
        _check_states(child)


def look_in(element, group, state):
    """alpha, scale, turn, move and color in one state: they run evenly from key to key. Scale and move add to the line's."""
    look = {"alpha": (element.get("alpha", 255.0),), "turn": (element.get("turn", 0.0),), "scale": (1.0, 1.0), "move": (0.0, 0.0),
            "color": rgb(element.get("color", "white") if element.kind not in TEXTS else "white")}
    for name in look:
        keys = sorted((at, rgb(changes[name]) if name == "color" else changes[name] if name in ("scale", "move") else (changes[name],))
                      for of, at, changes in element.keys if name in changes and of in (None, group))
        if keys:
            start, before = next((key for key in reversed(keys) if key[0] <= state), keys[0])
            end, after = next((key for key in keys if key[0] >= state), keys[-1])
            look[name] = tuple(a + (b - a) * ((state - start) / (end - start) if end > start else 0) for a, b in zip(before, after))
    scale = element.get("scale", (1.0, 1.0))
    return {"alpha": look["alpha"][0], "turn": look["turn"][0], "color": look["color"],
            "scale": tuple(scale[axis] * look["scale"][axis] for axis in (X, Y)),
            "position": tuple(element.position[axis] + look["move"][axis] for axis in (X, Y))}


def is_whole(button):
    """Whether its own picture is scaled as a whole; one with other proportions is cut into nine."""
    return button.has("frame") and abs(button.size[X] * button.natural[Y] - button.size[Y] * button.natural[X]) < 1


def is_multiline(text):
    return text.has("wrap") or text.size[Y] >= 2 * text.get("lineheight", text.font * LINE) - 0.5
