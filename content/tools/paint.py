"""The palette, the strokes that all pictures are made of, and PNG files."""

import math
import struct
import zlib

import cairo

PALETTE = {
    "ink": "4b3020", "wood": "96663f", "darkwood": "6d4629", "lightwood": "bd8a57",
    "paper": "f7ead0", "parchment": "ecd9b0", "sandline": "cfae78", "cream": "fff8e6", "shade": "2b1c12",
    "red": "d0584a", "green": "86ad45", "blue": "5792bb", "brown": "b0814f", "ochre": "dda23b",
    "grey": "a99f92", "stone": "b7ae9f", "gold": "f0bf45", "ruby": "d63e5c", "sand": "e8cd8f", "bread": "d5924b",
    "leaf": "7ca650", "grass": "a8c46c", "water": "7fb8cf", "sky": "bfe0ec", "roof": "c4654a", "skin": "f0c49c",
    "violet": "8f6fb0", "night": "4c5578", "steel": "c9d2d8", "white": "ffffff", "black": "000000",
    "orange": "e58a3c", "silver": "cfd6da", "bronze": "c98a56",
}


def rgb(colour):
    """A palette name, "rrggbb" or a triple, as three numbers from 0 to 1."""
    if isinstance(colour, tuple):
        return colour[:3]
    value = PALETTE.get(colour, colour).lstrip("#")
    return tuple(int(value[i:i + 2], 16) / 255 for i in (0, 2, 4))


def mix(one, other, share):
    return tuple(a + (b - a) * share for a, b in zip(rgb(one), rgb(other)))


def lighter(colour, share=0.3):
    return mix(colour, (1.0, 0.97, 0.88), share)


def darker(colour, share=0.3):
    return mix(colour, (0.2, 0.1, 0.08), share)


def edge_of(colour):
    """The outline that goes with a fill: its own hue, much darker."""
    return mix(colour, "ink", 0.72)


class Brush:
    """A cairo context with the few strokes that make everything look alike. y points down."""

    relief = 0.0    # how far shade and gleam reach into solid things; 0 leaves them flat

    def __init__(self, width, height):
        self.width, self.height = int(math.ceil(width)), int(math.ceil(height))
        self.surface = cairo.ImageSurface(cairo.FORMAT_ARGB32, self.width, self.height)
        self.c = cairo.Context(self.surface)
        self.c.set_line_join(cairo.LINE_JOIN_ROUND)
        self.c.set_line_cap(cairo.LINE_CAP_ROUND)

    # Paths

    def box(self, x, y, w, h, radius=0.0):
        c, r = self.c, max(0.0, min(radius, w / 2, h / 2))
        c.new_path()
        if r == 0:
            c.rectangle(x, y, w, h)
            return self
        for cx, cy, start in ((x + w - r, y + r, -90), (x + w - r, y + h - r, 0), (x + r, y + h - r, 90), (x + r, y + r, 180)):
            c.arc(cx, cy, r, math.radians(start), math.radians(start + 90))
        c.close_path()
        return self

    def circle(self, x, y, radius):
        return self.ellipse(x, y, radius, radius)

    def ellipse(self, x, y, rx, ry):
        self.c.new_path()
        self.c.save()
        self.c.translate(x, y)
        self.c.scale(rx, ry)
        self.c.arc(0, 0, 1, 0, 2 * math.pi)
        self.c.restore()
        self.c.close_path()
        return self

    def shape(self, *points):
        """A closed outline through points; six numbers in place of two make a curve."""
        self.c.new_path()
        self._points(points)
        self.c.close_path()
        return self

    def line(self, *points):
        self.c.new_path()
        self._points(points)
        return self

    def _points(self, points):
        for point in points:
            if len(point) == 6:
                self.c.curve_to(*point)
            else:
                self.c.line_to(*point)

    # Filling the current path

    def fill(self, colour, alpha=1.0):
        self.c.set_source_rgba(*rgb(colour), alpha)
        self.c.fill_preserve()
        return self

    def soft(self, colour, light=0.28, dark=0.12, alpha=1.0):
        """The house gradient: lit from above."""
        _, top, _, bottom = self.c.path_extents()
        return self.fade(lighter(colour, light), darker(colour, dark), top, bottom, alpha)

    def fade(self, above, below, top=None, bottom=None, alpha=1.0):
        if top is None:
            _, top, _, bottom = self.c.path_extents()
        pattern = cairo.LinearGradient(0, top, 0, bottom)
        pattern.add_color_stop_rgba(0, *rgb(above), alpha)
        pattern.add_color_stop_rgba(1, *rgb(below), alpha)
        self.c.set_source(pattern)
        self.c.fill_preserve()
        return self

    def glow(self, x, y, radius, colour, alpha=1.0):
        pattern = cairo.RadialGradient(x, y, 0, x, y, radius)
        pattern.add_color_stop_rgba(0, *rgb(colour), alpha)
        pattern.add_color_stop_rgba(1, *rgb(colour), 0)
        self.c.set_source(pattern)
        self.c.fill_preserve()
        return self

    def stroke(self, colour, width=2.0, alpha=1.0):
        self.c.set_source_rgba(*rgb(colour), alpha)
        self.c.set_line_width(width)
        self.c.stroke_preserve()
        return self

    def inked(self, colour, width=2.5, light=0.28, dark=0.12):
        """A solid thing: gradient and outline."""
        self.soft(colour, light, dark)
        if self.relief:
            self._round_off(colour)
        return self.stroke(edge_of(colour), width)

    def _round_off(self, colour):
        """A shade along the side that the light doesn't reach, and a gleam along the other."""
        path, (left, top, right, bottom) = self.c.copy_path(), self.c.path_extents()
        depth = min(self.relief, 0.16 * min(right - left, bottom - top))
        self.c.save()
        self.c.clip()
        self.c.set_fill_rule(cairo.FILL_RULE_EVEN_ODD)
        for shift, tone, alpha in ((-depth, darker(colour, 0.6), 0.4), (depth * 0.5, lighter(colour, 0.8), 0.45)):
            self.c.rectangle(left - depth, top - depth, right - left + 2 * depth, bottom - top + 2 * depth)
            self.c.translate(shift, shift * 0.6)
            self.c.append_path(path)
            self.c.translate(-shift, -shift * 0.6)
            self.c.set_source_rgba(*rgb(tone), alpha)
            self.c.fill()
        self.c.restore()
        self.c.new_path()
        self.c.append_path(path)

    def text(self, words, x, y, size, colour="cream", outline=None, face="Averia Sans GWF"):
        """Centred on (x, y)."""
        c = self.c
        c.new_path()
        c.select_font_face(face, cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
        c.set_font_size(size)
        extents = c.text_extents(words)
        c.move_to(x - extents.width / 2 - extents.x_bearing, y - extents.height / 2 - extents.y_bearing)
        c.text_path(words)
        if outline:
            c.set_source_rgb(*rgb(outline))
            c.set_line_width(size / 5)
            c.stroke_preserve()
        c.set_source_rgb(*rgb(colour))
        c.fill()
        return self

    def place(self, other, x, y, scale=1.0, turn=0.0, alpha=1.0):
        """Draws another brush's picture with its middle on (x, y)."""
        self.c.save()
        self.c.translate(x, y)
        self.c.rotate(turn)
        self.c.scale(scale, scale)
        self.c.set_source_surface(other.surface, -other.width / 2, -other.height / 2)
        self.c.paint_with_alpha(alpha)
        self.c.restore()
        return self


def _bled(surface):
    """The picture's colours, spread a few pixels beyond its edges and made opaque: filtering an edge
    then never meets black."""
    width, height = surface.get_width(), surface.get_height()
    result = cairo.ImageSurface(cairo.FORMAT_ARGB32, width, height)
    c = cairo.Context(result)
    c.set_source_surface(surface)
    c.paint()
    c.set_operator(cairo.OPERATOR_DEST_OVER)
    for reach in (1, 2):
        for dx in (-reach, 0, reach):
            for dy in (-reach, 0, reach):
                c.set_source_surface(surface, dx, dy)
                c.paint()
    c.set_operator(cairo.OPERATOR_OVER)
    for _ in range(8):
        copy = cairo.ImageSurface(cairo.FORMAT_ARGB32, width, height)
        copy_context = cairo.Context(copy)
        copy_context.set_source_surface(result)
        copy_context.paint()
        c.set_source_surface(copy)
        c.paint()
    return result


def _bytes(surface):
    surface.flush()
    return bytes(surface.get_data())


def png(surface):
    """The surface as a PNG file with straight alpha."""
    width, height = surface.get_width(), surface.get_height()
    alpha, colours = _bytes(surface)[3::4], _bytes(_bled(surface))
    pixels = bytearray(len(colours))
    for channel, source in enumerate((2, 1, 0)):
        pixels[channel::4] = colours[source::4]
    pixels[3::4] = alpha
    row = width * 4
    rows = b"".join(b"\0" + pixels[start:start + row] for start in range(0, len(pixels), row))

    def chunk(kind, data):
        return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))

    header = struct.pack(">IIBBBBB", width, height, 8, 6, 0, 0, 0)
    return b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", header) + chunk(b"IDAT", zlib.compress(rows, 7)) + chunk(b"IEND", b"")
