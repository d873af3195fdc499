"""The grounds and shades of a battle's screen and of its result."""

import cairo

from icons import icon, put, star_points
from paint import darker, lighter, rgb
from skin import shape


def _paint(b, pattern, *stops):
    """Covers the picture with a gradient; a stop is a place, a colour and its alpha."""
    for place, colour, alpha in stops:
        pattern.add_color_stop_rgba(place, *rgb(colour), alpha)
    b.c.set_source(pattern)
    b.c.paint()


@icon
def empty_star(b):
    """The place of a star that is yet to be won."""
    b.shape(*star_points(50, 53, 46, 22)).fill("shade", 0.75).stroke("lightwood", 3, 0.8)


@shape
def tile(b):
    """The ground of a unit or a spell: dark enough for a light number."""
    w, h = b.width, b.height
    b.box(0, 0, w, h, 10).fill("ink")
    b.box(1.5, 1.5, w - 3, h - 3, 9).fill("parchment")
    b.box(4, 4, w - 8, h - 8, 7).fade("34506e", "5f8fb0")


@shape
def tile_frame(b):
    b.box(4.5, 4.5, b.width - 9, b.height - 9, 12).stroke("ink", 9).stroke("ffe14d", 6)


@shape
def victory(b, colour):
    """A ribbon for the title, the first star, and the places of the other two."""
    x = b.width / 2
    for side in (-1, 1):
        ends = (190, 154), (256, 154), (234, 184), (256, 214), (190, 214)
        b.shape(*((x + side * reach, y) for reach, y in ends)).inked(darker(colour, 0.25), 3)
    b.box(x - 214, 138, 428, 66, 8).inked(colour, 3)
    b.box(x - 208, 144, 416, 54, 5).stroke(lighter(colour, 0.5), 1.5, 0.6)
    put(b, "star", x - 116, 86, 104)
    put(b, "empty_star", x, 70, 126)
    put(b, "empty_star", x + 116, 86, 98)


@shape
def result_ground(b, colour):
    _paint(b, cairo.LinearGradient(0, 0, 0, b.height), (0, colour, 0.85), (0.45, "shade", 0.75), (1, "shade", 0.85))


@shape
def band(b):
    """Dark in its middle, and gone at both ends."""
    _paint(b, cairo.LinearGradient(0, 0, b.width, 0), (0, "black", 0), (0.25, "black", 0.35), (0.75, "black", 0.35), (1, "black", 0))


@shape
def corner_shade(b):
    """Darkest at the upper left."""
    _paint(b, cairo.RadialGradient(0, 0, 0, 0, 0, b.width), (0, "black", 0.6), (0.5, "black", 0.2), (1, "black", 0))


@shape
def vignette(b):
    """Dark along its edges; its middle third is clear, and may be stretched."""
    stops = (0, "night", 0.8), (1 / 3, "night", 0), (2 / 3, "night", 0), (1, "night", 0.8)
    _paint(b, cairo.LinearGradient(0, 0, b.width, 0), *stops)
    _paint(b, cairo.LinearGradient(0, 0, 0, b.height), *stops)
