#!/usr/bin/python3
"""Draws layouts as pictures, to look at without starting the game.

Usage: preview.py FOLDER [LAYOUT…]      without names it draws all, several on a sheet of paper each
Labels without text show their member's name."""

import re
import sys
from pathlib import Path

import cairo

import layouts
from dialogs import is_on
from notation import expand
from paint import Brush, mix, rgb
from pictures import read_pictures
from place import corner_to_plain
from store import CONTENT, SourceError
from texts import plain_words, read_texts


class Painter:
    def __init__(self, library):
        self.library, self.frames = library, {}
        self.texts = read_texts(CONTENT / "locale/en.txt")
        self.pictures = {p.name: p for path in (CONTENT / "art").glob("*.art") for group in read_pictures(path).values() for p in group}

    def frame(self, name):
        if name not in self.frames:
            self.frames[name] = self.pictures[name].draw()
        return self.frames[name]

    def draw(self, c, element, parent_size):
        if element.has("hidden") or not is_on(element, 0):
            return
        c.save()
        size = element.size or (0.0, 0.0)
        x, y = corner_to_plain(element, parent_size)
        c.translate(x, y)
        if element.has("turn"):
            c.rotate(-element.get("turn") * 3.14159265 / 180)
        c.scale(*element.get("scale", (1, 1)))
        ax, ay = element.get("anchor", (0.5, 0.5))
        c.translate(-size[0] * ax, -size[1] * ay)
        c.push_group()
        self.draw_self(c, element, size)
        for child in self.children(element):
            self.draw(c, child, size)
        c.pop_group_to_source()
        c.paint_with_alpha(element.get("alpha", 255) / 255 if element.kind != "C" else 1)
        c.restore()

    def children(self, element):
        inner = self.library.files.get(element.get("layout")) or self.library.classes.get(element.kind)
        return [*(inner.root.children if inner else ()), *element.children]

    def draw_self(self, c, element, size):
        kind = element.kind
        if kind in "98" and kind:
            self.nine_slice(c, element.get("frame"), size)
        elif kind == "S":
            self.picture(c, element.get("frame"), size, element.get("color"), element.get("alpha", 255) / 255)
        elif kind == "B" and not element.has("invisible"):
            self.nine_slice(c, element.get("normal"), size)
        elif kind == "C":
            c.rectangle(0, 0, *size)
            c.set_source_rgba(*rgb(element.get("color", "shade")), element.get("alpha", 170) / 255)
            c.fill()
        elif kind in "VO" or (kind in "NWTMJA" and element.member and not element.children):
            c.rectangle(1, 1, size[0] - 2, size[1] - 2)
            c.set_source_rgba(0.2, 0.3, 0.7, 0.35)
            c.set_line_width(2)
            c.set_dash([6, 5])
            c.stroke()
            c.set_dash([])
            self.text(c, element.member[2:], 13, size, "303c80", "Averia Sans GWF")
        elif kind in "LR":
            title = element.has("title")
            words = element.text or re.sub(r"(?<=[a-z])(?=[A-Z0-9])", " ", element.stem).capitalize()
            if layouts.is_key(words):
                words = self.texts.get(words, plain_words(words))
            self.text(c, words, element.font, size, element.text_colour, "Averia Serif GWF" if title else "Averia Sans GWF", title,
                      -1 if element.has("left") else element.has("right"))

    def text(self, c, words, font, size, colour, face, outlined=False, side=0):
        c.save()
        c.select_font_face(face, cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
        c.set_font_size(font)
        c.translate(size[0] / 2, size[1] / 2)
        c.scale(1, -1)
        lines = [line for part in words.split("\n") for line in wrap(c, part, size[0])]
        c.translate(0, -(len(lines) - 1) * font * 0.6)
        for number, part in enumerate(lines):
            box = c.text_extents(part)
            x = -box.width / 2 if not side else side * size[0] / 2 - (box.width if side > 0 else 0)
            c.move_to(x - box.x_bearing, font * 0.35 + number * font * 1.2)
            c.text_path(part)
            if outlined:
                c.set_source_rgb(*rgb("ink"))
                c.set_line_width(4)
                c.stroke_preserve()
            c.set_source_rgb(*rgb(colour))
            c.fill()
        c.restore()

    def picture(self, c, name, size, tint=None, alpha=1.0):
        frame = self.frame(name)
        if tint:
            c.rectangle(0, 0, *size)
            c.set_source_rgba(*rgb(tint), alpha)
            c.fill()
            return
        c.save()
        c.translate(0, size[1])
        c.scale(size[0] / frame.get_width(), -size[1] / frame.get_height())
        c.set_source_surface(frame)
        c.paint()
        c.restore()

    def nine_slice(self, c, name, size):
        frame = self.frame(name)
        w, h = frame.get_width(), frame.get_height()
        columns = thirds(w, size[0])
        rows = thirds(h, size[1])
        c.save()
        c.translate(0, size[1])
        c.scale(1, -1)
        for sx, sw, tx, tw in columns:
            for sy, sh, ty, th in rows:
                if tw <= 0 or th <= 0:
                    continue
                c.save()
                c.rectangle(tx, ty, tw, th)
                c.clip()
                c.translate(tx, ty)
                c.scale(tw / sw, th / sh)
                c.set_source_surface(frame, -sx, -sy)
                c.get_source().set_filter(cairo.FILTER_BILINEAR)
                c.paint()
                c.restore()
        c.restore()


def wrap(c, text, width):
    """The lines of a text in a box; a box of width 0 is as wide as the text."""
    lines = [""]
    for word in text.split(" "):
        longer = f"{lines[-1]} {word}".strip()
        if width and lines[-1] and c.text_extents(longer).width > width:
            lines.append(word)
        else:
            lines[-1] = longer
    return lines


def thirds(source, target):
    cap = source / 3
    return ((0, cap, 0, cap), (cap, cap, cap, target - 2 * cap), (2 * cap, cap, target - cap, cap))


def draw_definition(painter, definition):
    size = definition.root.size
    shift = (0, 0)
    if not all(size):
        size, shift = (400.0, 200.0), (200.0, 100.0)    # a part that stands around its origin
    brush = Brush(*size)
    c = brush.c
    if definition.root.has("screen"):
        brush.box(0, 0, *size).fade("grass", "leaf")
    else:
        brush.box(0, 0, *size).fill(mix("leaf", "wood", 0.35))
    c.new_path()
    c.translate(0, size[1])
    c.scale(1, -1)
    c.translate(*shift)
    if definition.root.has("frame"):
        painter.picture(c, definition.root.get("frame"), size)
    for child in definition.root.children:
        painter.draw(c, child, size)
    return brush


def main(folder, names):
    definitions, library = layouts.read_library(sorted((CONTENT / "ui").glob("*.ui")))
    painter = Painter(library)
    Path(folder).mkdir(parents=True, exist_ok=True)
    wanted = {full for name in names for full, _ in expand(name)}
    chosen = [d for d in definitions if (d.files or d.clips) and (not wanted or {d.cls, *d.files, *d.clips} & wanted)]
    pictures = [((d.files or d.clips)[0], draw_definition(painter, d)) for d in chosen]
    for start in range(0, len(pictures), 6):
        sheet = Brush(1560, 800)
        sheet.box(0, 0, 1560, 800).fill("white")
        for number, (name, picture) in enumerate(pictures[start:start + 6]):
            x, y = number % 3 * 520 + 260, number // 3 * 400 + 205
            sheet.place(picture, x, y, min(510 / picture.width, 360 / picture.height, 1.4))
            sheet.text(name, x, y - 192, 14, "ink")
        sheet.surface.write_to_png(f"{folder}/layouts_{start // 6 + 1:02}.png")


if __name__ == "__main__":
    if len(sys.argv) < 2:
        sys.exit(__doc__)
    try:
        main(sys.argv[1], sys.argv[2:])
    except SourceError as error:
        sys.exit(str(error))
