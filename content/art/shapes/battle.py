"""The grounds and shades of a battle's screen and of its result."""

import math
import random

import cairo

from icons import icon, put, star_points
from paint import Brush, darker, lighter, rgb
from skin import shape
from village import _hills, _stand, meadow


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
def victory_ground(b):
    """Light breaks out behind the stars, and gold rains from there. It is stretched over the screen."""
    w, h = b.width, b.height
    x, y, far = w / 2, h * 0.17, w
    _paint(b, cairo.LinearGradient(0, 0, 0, h), (0, "8a5f14", 0.9), (0.5, "4a3212", 0.86), (1, "shade", 0.9))
    for number in range(22):
        a = number * math.tau / 22 + 0.07
        b.shape((x, y), (x + far * math.cos(a), y + far * math.sin(a)), (x + far * math.cos(a + 0.14), y + far * math.sin(a + 0.14)))
        pattern = cairo.RadialGradient(x, y, 0, x, y, w * 0.6)
        for place, alpha in ((0, 0.4), (0.5, 0.18), (1, 0)):
            pattern.add_color_stop_rgba(place, *rgb("ffdf7a"), alpha)
        b.c.set_source(pattern)
        b.c.fill()
    b.circle(x, y, w * 0.3).glow(x, y, w * 0.26, "ffe08a", 0.55)
    chance = random.Random(7)
    for _ in range(70):
        px, py, size = chance.uniform(0, w), chance.uniform(0, h * 0.9), chance.uniform(0.8, 2)
        if abs(px - x) > w * 0.2:
            b.shape((px, py - size), (px + size, py), (px, py + size), (px - size, py)).fill(chance.choice(("ffd35c", "fff3c8", "f2a64b")), 0.8)


@shape
def eve_of_battle(b):
    """Two camps at dusk, and between them the field: light enough at its edges, calm in the middle."""
    w, h = b.width, b.height
    s = h / 576
    _paint(b, cairo.LinearGradient(0, 0, 0, h * 0.62), (0, "3c4a78", 1), (0.55, "a8647a", 1), (1, "f4b070", 1))
    b.circle(w / 2, h * 0.56, h * 0.5).glow(w / 2, h * 0.56, h * 0.5, "ffe0a0", 0.75)
    for height, colour, bumps, seed in ((0.54, "8a6a86", 9, 0.4), (0.47, "6f7468", 7, 2.2), (0.4, "7f9a58", 5, 4.4)):
        _hills(b, h * height, colour, bumps, seed)
    b.c.translate(0, h * 0.6)
    field = Brush(w, h * 0.4)
    meadow(field, 6)
    b.c.translate(0, -h * 0.6)
    b.shape((0, h * 0.7), (w * 0.3, h * 0.64, w * 0.7, h * 0.64, w, h * 0.7), (w, h), (0, h))
    b.c.save()
    b.c.clip()
    b.place(field, w / 2, h * 0.8)
    b.c.restore()
    stands = [("castle_on_map", 0.75, 0.78, (272, 300), 0.95, "4"), ("tower_on_map", 0.655, 0.75, (130, 190), 0.75, "4"), ("tower_on_map", 0.86, 0.94, (130, 190), 0.85, "4"),
              ("house_on_map", 0.92, 0.77, (200, 180), 0.8, "3", "blue", "stone"), ("fir_on_map", 0.97, 0.72, (70, 120), 0.7), ("fir_on_map", 0.995, 0.92, (70, 120), 1.0),
              ("camp_ground_on_map", 0.26, 0.8, (264, 170), 0.9), ("camp_on_map", 0.26, 0.8, (264, 170), 0.9, "3"), ("camp_ground_on_map", 0.16, 0.94, (264, 170), 0.95),
              ("camp_on_map", 0.16, 0.94, (264, 170), 0.95, "2"), ("camp_ground_on_map", 0.06, 0.8, (264, 170), 0.85), ("camp_on_map", 0.06, 0.8, (264, 170), 0.85, "1"),
              ("fir_on_map", 0.36, 0.7, (70, 120), 0.6), ("fir_on_map", 0.16, 0.72, (70, 120), 0.7), ("rock_on_map", 0.35, 0.94, (72, 52), 0.7), ("bush_on_map", 0.55, 0.96, (52, 36), 1.0)]
    stands += [("wall_on_map", 0.6 + 0.0238 * step, 0.79 + 0.0264 * step, (56, 76), 0.95, "4", "8" if step == 0 else "2" if step == 6 else "10") for step in range(7)]
    for name, x, y, size, scale, *arguments in sorted(stands, key=lambda thing: thing[2]):
        _stand(b, name, w * x, h * y, size, scale * s, *arguments)
    b.box(0, 0, w, h).fill("2c2350", 0.3)
    _paint(b, cairo.RadialGradient(w / 2, h * 0.55, h * 0.2, w / 2, h * 0.55, w * 0.62), (0, "shade", 0.15), (0.5, "shade", 0), (1, "shade", 0.5))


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
