#!/usr/bin/python3
"""Draws windows as pictures, to look at without starting the game.

Usage: preview.py FOLDER NAME[:STATE]…     NAME: a layout file, a class, a clip, a whole FEATURE.ui, or a FEATURE.art

A window is drawn at 16:9 and at 4:3, as NAME.png and NAME_4x3.png; all smaller things share items.png. STATE (2, or 1/5
with sets) is for its outermost state nodes. Texts show their samples, empty holders and lists a dotted line."""

import math
import sys
from pathlib import Path

import cairo

import pictures
import windows
from arrange import LINE, NARROW, WIDE, arrange, is_multiline, is_whole, look_in
from elements import STATES, TEXTS, Composer
from paint import Brush, mix, rgb
from store import SourceError

SMALLEST = 0.6      # of a text that shrinks to fit


class Painter:
    def __init__(self, library):
        self.library, self.frames = library, {}
        self.pictures = {picture.name: picture for group in pictures.all_groups().values() for picture in group}

    def frame(self, name):
        if name not in self.frames:
            self.frames[name] = self.pictures[name].draw()
        return self.frames[name]

    def draw_children(self, c, element, wanted):
        """wanted: the state of the first state nodes below."""
        wanted = wanted or element.sample.get("state")
        group = state = 0
        if element.kind in STATES or element.has("frames"):
            group, _, state = (wanted or "0").rpartition("/")
            group, state, wanted = int(group or 0), int(state), None
        for child in element.children[-1:] if element.kind == "J" else element.children:
            is_hidden = "hidden" in child.sample or child.has("hidden") and "shown" not in child.sample
            if child.is_on(group, state) and not is_hidden:
                self.draw(c, child, look_in(child, group, state), wanted)

    def draw(self, c, element, look, wanted):
        if not all(look["scale"]):
            return
        c.save()
        c.translate(*look["position"])
        c.rotate(math.radians(-look["turn"]))
        c.scale(*look["scale"])
        c.translate(*(-size * anchor for size, anchor in zip(element.size, element.anchor)))
        if look["alpha"] < 255:
            c.push_group()
        self.draw_self(c, element, look["color"])
        if element.kind in "VOK":
            c.rectangle(0, 0, *element.size)
            c.clip()
        self.draw_children(c, element, wanted)
        if look["alpha"] < 255:
            c.pop_group_to_source()
            c.paint_with_alpha(look["alpha"] / 255)
        c.restore()

    def draw_self(self, c, element, colour):
        kind, size = element.kind, element.size
        if kind in TEXTS:
            self.text(c, element)
        elif kind == "C":
            c.rectangle(0, 0, *size)
            c.set_source_rgb(*colour)
            c.fill()
        elif element.get("looks"):
            self.picture(c, element.get("looks")[2 if element.has("disabled") else 0], element, not is_whole(element), colour)
        elif element.has("frame"):
            self.picture(c, element.get("frame"), element, kind in "98", colour)
        elif element.member and not element.children and kind != "B":
            c.save()
            c.rectangle(0, 0, *size)
            c.set_source_rgba(0.2, 0.3, 0.7, 0.45)
            c.set_line_width(1)
            c.set_dash([3, 4])
            c.stroke()
            c.restore()

    def text(self, c, element):
        words = element.sample.get("text", element.text if element.text is not None else f"[{element.member[2:]}]")
        words, (width, height) = self.library.keys.get(words, words), element.size
        c.save()
        c.select_font_face("Averia Serif GWF" if element.has("title") else "Averia Sans GWF", cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
        for percent in range(100, round(SMALLEST * 100) - 1, -2):
            font = element.font * percent / 100
            c.set_font_size(font)
            lines = [line for part in words.split("\n") for line in wrap(c, part, width if is_multiline(element) else 0)]
            fits = max(c.text_extents(line).x_advance for line in lines) <= width and (len(lines) == 1 or len(lines) * font * LINE <= height + 1)
            if fits or element.has("wrap") or element.has("nofit"):
                break
        side = 0 if element.has("left") else 1 if element.has("right") else 0.5
        c.translate(0, height - (height - len(lines) * font * LINE) * (1 - element.anchor[1]))
        c.scale(1, -1)
        for number, line in enumerate(lines):
            c.move_to((width - c.text_extents(line).x_advance) * side, font * (number * LINE + 0.96))
            c.text_path(line)
        c.set_source_rgb(*rgb("ink"))
        c.set_line_width(element.outline * 2 + 0.8 if element.outline else 0)
        c.stroke_preserve()
        c.set_source_rgb(*rgb(element.text_colour))
        c.fill()
        c.restore()

    def picture(self, c, name, element, sliced, tint):
        frame, (width, height) = self.frame(name), element.size
        w, h = frame.get_width(), frame.get_height()
        left, top, right, bottom = element.get("insets", (w / 3, h / 3) * 2) if sliced else (0, 0, 0, 0)
        if tint != (1, 1, 1):
            frame = tinted(frame, tint)
        c.save()
        c.translate(width * element.has("flipx"), height * (not element.has("flipy")))
        c.scale(-1 if element.has("flipx") else 1, 1 if element.has("flipy") else -1)
        c.set_antialias(cairo.ANTIALIAS_NONE)
        for sx, sw, tx, tw in slices(w, width, left, right):
            for sy, sh, ty, th in slices(h, height, top, bottom):
                pattern = cairo.SurfacePattern(frame)
                pattern.set_extend(cairo.EXTEND_PAD)
                pattern.set_matrix(cairo.Matrix(sw / tw, 0, 0, sh / th, sx - tx * sw / tw, sy - ty * sh / th))
                c.set_source(pattern)
                c.rectangle(tx, ty, tw, th)
                c.fill()
        c.restore()


def tinted(frame, colour):
    brush = Brush(frame.get_width(), frame.get_height())
    brush.c.set_source_rgb(*colour)
    brush.c.mask_surface(frame)
    brush.c.set_operator(cairo.OPERATOR_MULTIPLY)
    brush.c.set_source_surface(frame)
    brush.c.paint()
    return brush.surface


def wrap(c, text, width):
    """The lines of a text in a box; a box of width 0 is as wide as the text."""
    lines = [""]
    for word in text.split(" "):
        longer = f"{lines[-1]} {word}".strip()
        if width and lines[-1] and c.text_extents(longer).x_advance > width:
            lines.append(word)
        else:
            lines[-1] = longer
    return lines


def slices(source, target, first, last):
    """(start, length) in the picture and on the screen, of the three parts along one axis."""
    shrink = min(1.0, target / (first + last)) if first + last else 1.0
    parts = ((0, first, 0, first * shrink), (first, source - first - last, first * shrink, target - (first + last) * shrink),
             (source - last, last, target - last * shrink, last * shrink))
    return [part for part in parts if part[1] > 0 and part[3] > 0.01]


def draw_window(painter, definition, name, state, screen):
    """A window on that screen, or an item with some room around it. Also tells which of the two."""
    root = Composer(painter.library, definition.model, samples=True).compose(definition, name)
    is_window = root.has("screen")
    arrange(root, painter.library, screen if definition.files or root.has("widens") else NARROW)
    drawing = cairo.RecordingSurface(cairo.CONTENT_COLOR_ALPHA, None)
    c = cairo.Context(drawing)
    c.scale(1, -1)
    painter.draw_self(c, root, (1, 1, 1))
    painter.draw_children(c, root, state)
    if is_window:
        left, top, size = (root.size[0] - screen[0]) // 2, -screen[1], screen
    else:       # with all that sticks out
        x, y, width, height = drawing.ink_extents()
        if width < 0:    # a tinted picture has no bounds
            x = y = width = height = 0
        left, top = min(x, 0) - 20, min(y, -root.size[1]) - 20
        size = min(max(x + width, root.size[0]) + 20 - left, 1600), max(y + height, 0) + 20 - top
    brush = Brush(*size)
    brush.box(0, 0, *size).fade("grass", "leaf") if is_window else brush.box(0, 0, *size).fill(mix("parchment", "wood", 0.3))
    brush.c.set_source_surface(drawing, -round(left), -round(top))
    brush.c.paint()
    return brush, is_window


def write_sheet(items, path):
    """[(name, brush)] side by side."""
    places, (width, height) = pictures.pack([(max(brush.width, 7 * len(name)) + 8, brush.height + 24) for name, brush in items], 1024)
    sheet = Brush(width, height)
    sheet.box(0, 0, width, height).fill("paper")
    for (name, brush), (x, y) in zip(items, places):
        middle = x + max(brush.width, 7 * len(name)) / 2
        sheet.text(name, middle, y + 10, 12, "ink").place(brush, middle, y + 20 + brush.height / 2)
    sheet.surface.write_to_png(str(path))
    print(path)


def art_items(file):
    for picture in (picture for group in pictures.all_groups().values() for picture in group):
        if picture.line.file.name == file and max(picture.size) <= 400:
            brush = Brush(*picture.size)
            brush.surface = picture.draw()
            yield picture.name.removesuffix(".png"), brush


def main(folder, words):
    library = windows.read_library()
    painter, items = Painter(library), []
    folder.mkdir(parents=True, exist_ok=True)
    for word in words:
        wanted, _, state = word.partition(":")
        chosen = [(d, name) for d in library.definitions for name in d.files or d.clips or d.classes[:1]
                  if wanted in (name, d.line.file.name) or wanted in d.classes and not d.clips]
        items += art_items(wanted)
        if not chosen and not wanted.endswith(".art"):
            sys.exit(f'nothing is called "{wanted}"')
        for definition, name in chosen:
            brush, is_window = draw_window(painter, definition, name, state, WIDE)
            label = name + ("_" + state.replace("/", "_") if state else "")
            if not is_window:
                items.append((label, brush))
                continue
            brush.surface.write_to_png(f"{folder}/{label}.png")
            draw_window(painter, definition, name, state, NARROW)[0].surface.write_to_png(f"{folder}/{label}_4x3.png")
            print(f"{folder}/{label}.png")
    if items:
        write_sheet(items, folder / "items.png")


if __name__ == "__main__":
    if len(sys.argv) < 3:
        sys.exit(__doc__)
    try:
        main(Path(sys.argv[1]), sys.argv[2:])
    except SourceError as error:
        sys.exit(str(error))
