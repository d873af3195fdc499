"""The land around a village, and the marks of a map."""

import math

import cairo

from paint import lighter, rgb
from skin import shape


@shape
def move_arrow(b):
    """Lies on the ground and points to the lower left."""
    def ground(along, across):
        return b.width / 2 + (across - along) * 1.0, b.height / 2 + (along + across) * 0.5 - 2

    outline = [ground(*p) for p in ((19, 0), (2, 15), (2, 7), (-13, 7), (-13, -7), (2, -7), (2, -15))]
    b.shape(*[(x, y + 4) for x, y in outline]).inked("leaf", 2)
    b.shape(*outline).inked(lighter("green", 0.25), 2)


@shape
def range_gradient(b):
    """From a range's line on the left to nothing on the right."""
    pattern = cairo.LinearGradient(0, 0, b.width - 1, 0)
    for place, colour, alpha in ((0, "white", 0.95), (0.06, "cream", 0.5), (0.5, "cream", 0.18), (1, "cream", 0)):
        pattern.add_color_stop_rgba(place, *rgb(colour), alpha)
    b.c.set_source(pattern)
    b.c.paint()


@shape
def glint(b):
    b.line((3, 5), (8, 1, 10, 7, 14, 4), (18, 1, 20, 7, 25, 3)).stroke("white", 2, 0.85)


@shape
def butterfly_wing(b):
    for side in (-1, 1):
        b.ellipse(8 + side * 3.5, 5, 3.5, 4).fill("cream").ellipse(8 + side * 2.8, 10, 2.5, 3).fill("gold")
    b.line((8, 3), (8, 11)).stroke("ink", 1.5)


@shape
def aim_ring(b):
    b.ellipse(48, 24, 38, 18).stroke("shade", 6, 0.3).stroke("red", 4)
    for turn in range(4):
        x, y = math.cos((turn + 0.5) * math.pi / 2), math.sin((turn + 0.5) * math.pi / 2)
        b.line((48 + x * 26, 24 + y * 12), (48 + x * 50, 24 + y * 24)).stroke("red", 4)


@shape
def portal_gate(b):
    b.ellipse(55, 75, 52, 72).fill("violet", 0.25)
    b.ellipse(55, 75, 42, 62).glow(55, 75, 70, "sky").stroke("violet", 7).stroke("white", 2)
    b.line(*[(55 + math.cos(i / 4) * i * 0.55, 75 + math.sin(i / 4) * i * 0.85) for i in range(62)]).stroke("white", 3, 0.8)


@shape
def portal_ground(b):
    b.ellipse(75, 38, 70, 34).fill("violet", 0.3).stroke("sky", 3, 0.9)
    b.ellipse(75, 38, 50, 24).stroke("white", 2, 0.7)
