"""The shapes of the interface: panels, buttons, tabs, bars. Each draws into the whole brush."""

import math

import cairo

from paint import Brush, darker, edge_of, lighter, mix

SHAPES = {}


def shape(function):
    """Makes a function callable by its name from the picture lists."""
    known = SHAPES.setdefault(function.__name__, function)
    if known.__module__ != function.__module__:
        raise NameError(f'the shape "{function.__name__}" of {function.__module__} exists in {known.__module__} already')
    return function


# Panels: nine-slices with the middle third stretched

@shape
def window(b):
    """The one window frame: a wooden border around paper."""
    w, h = b.width, b.height
    b.box(1, 1, w - 2, h - 2, 20).fill(edge_of("darkwood"))
    b.box(3, 3, w - 6, h - 6, 18).fade("lightwood", "wood", 3, h * 0.45)
    b.box(4.5, 4.5, w - 9, h - 9, 17).stroke(lighter("lightwood", 0.35), 1.5, 0.7)
    b.box(12, 12, w - 24, h - 24, 12).fill(edge_of("wood"))
    b.box(14, 14, w - 28, h - 28, 10).fill("paper")
    b.box(15.5, 15.5, w - 31, h - 31, 9).stroke("sandline", 3, 0.55)
    for x, left in ((1, 1), (w - 1, -1)):
        corner = (x, h - 34), (x + 12 * left, h - 34), (x + 13 * left, h - 20, x + 20 * left, h - 13, x + 34 * left, h - 12), (x + 34 * left, h - 1)
        b.shape(*corner, (x + 18 * left, h - 1), (x + 7 * left, h - 1, x, h - 8, x, h - 19)).inked("gold", 2, 0.3, 0.25)
        b.circle(x + 11.5 * left, h - 12.5, 2.4).fill(darker("gold", 0.55))


@shape
def header(b):
    """The beam across a window's top, which bears its title."""
    w, h = b.width, b.height
    for reach in (5, 3.5, 2):
        b.box(0, h - 10, w, 5 + reach).fill("shade", 0.1)
    b.c.new_path()
    b.c.rectangle(0, 0, w, h - 5)
    b.c.clip()
    b.box(0, 0, w, h + 30, 19).fill(edge_of("darkwood"))
    b.box(1.5, 1.5, w - 3, h + 30, 17.5).fade("lightwood", "darkwood", -h * 0.3, h)
    b.box(3, 3, w - 6, h + 30, 16).stroke(lighter("lightwood", 0.35), 1.5, 0.6)
    b.box(0, h - 12, w, 7).fill(edge_of("darkwood"))
    b.box(1.5, h - 10.5, w - 3, 3.5).soft("gold")


@shape
def board(b):
    """Dark wood behind a window that takes the whole screen."""
    w, h = b.width, b.height
    b.box(0, 0, w, h, 16).fill(edge_of("darkwood"))
    b.box(2.5, 2.5, w - 5, h - 5, 14).fill("darkwood")
    b.box(5, 5, w - 10, h - 10, 12).stroke("lightwood", 1.5, 0.55)


@shape
def plate(b):
    """Dark and round, below a short light text."""
    b.box(0, 0, b.width, b.height, b.height / 3).fill("shade", 0.8)


@shape
def medallion(b):
    r = min(b.width, b.height) / 2
    b.circle(r, r, r - 2).inked("gold", 2)
    b.circle(r, r, r - 7).fade("cream", "parchment").stroke(edge_of("gold"), 1.5)


@shape
def slot(b):
    """A place that waits for a card."""
    b.c.set_dash([7, 7])
    b.box(3, 3, b.width - 6, b.height - 8, 10).fill("wood", 0.12).stroke("wood", 2, 0.5)


@shape
def sheen(b):
    pattern = cairo.LinearGradient(0, 0, 0, b.height)
    pattern.add_color_stop_rgba(0, 1, 1, 1, 0.35)
    pattern.add_color_stop_rgba(1, 1, 1, 1, 0)
    b.c.set_source(pattern)
    b.c.paint()


@shape
def lawn(b):
    """A patch of ground for a building in a window."""
    w, h = b.width, b.height
    b.ellipse(w / 2, h / 2 + 4, w / 2 - 2, h / 2 - 6).fill(darker("leaf", 0.3))
    b.ellipse(w / 2, h / 2 - 2, w / 2 - 2, h / 2 - 6).fade("grass", "leaf")


@shape
def blank(b):
    """Nothing: for a sprite whose class gives it its picture."""


@shape
def paper(b):
    w, h = b.width, b.height
    b.box(1, 1, w - 2, h - 2, 14).fill(edge_of("parchment"), 0.9)
    b.box(3, 3, w - 6, h - 6, 12).fill("paper")
    b.box(5, 5, w - 10, h - 10, 10).stroke("sandline", 2, 0.6)


@shape
def card(b, colour="cream"):
    """A raised field for one thing in a row or grid."""
    w, h = b.width, b.height
    b.box(1, 2, w - 2, h - 3, 11).fill("ink", 0.28)
    b.box(1, 1, w - 2, h - 4, 11).fill(mix(colour, "wood", 0.62))
    b.box(3, 3, w - 6, h - 8, 9).fill(colour)
    b.box(4, 4, w - 8, h - 10, 8).stroke(lighter(colour, 0.6), 1.5, 0.8)


@shape
def well(b, colour="parchment"):
    """A sunken field that holds lists and pictures."""
    w, h = b.width, b.height
    b.box(1, 1, w - 2, h - 2, 11).fill(mix(colour, "wood", 0.45))
    b.box(2.5, 3.5, w - 5, h - 6, 10).fill(colour)


@shape
def bubble(b, colour="cream"):
    w, h = b.width, b.height
    b.box(1, 1, w - 2, h - 2, 16).fill(edge_of("wood"))
    b.box(3.5, 3.5, w - 7, h - 7, 13.5).fill(colour)


@shape
def hint(b, rim="0"):
    """Dark and quiet, for tooltips and text on top of the map. The rim around it stays clear."""
    r, w, h = int(rim), b.width - 2 * int(rim), b.height - 2 * int(rim)
    b.box(r + 1, r + 1, w - 2, h - 2, 12).fill("shade")
    b.box(r + 2, r + 2, w - 4, h - 4, 11).stroke("lightwood", 1.5, 0.7)


@shape
def sale_ribbon(b):
    """A small one, to be stretched below a word."""
    w, h = b.width, b.height
    b.shape((1, 2), (w - 1, 2), (w - 6, h / 2), (w - 1, h - 2), (1, h - 2), (6, h / 2)).inked("red", 1.6, 0.15, 0.2)


@shape
def ribbon(b, colour="wood"):
    """Stands behind a window's title."""
    w, h = b.width, b.height
    b.box(1, 1, w - 2, h - 2, 14).fill(edge_of(colour))
    b.box(3, 3, w - 6, h - 6, 12).soft(colour, 0.2, 0.1)
    b.box(5, 5, w - 10, h - 10, 10).stroke(lighter(colour, 0.5), 1.5, 0.45)


@shape
def badge(b, colour="red"):
    """Holds a small number on the corner of a button."""
    w, h = b.width, b.height
    b.box(1, 1, w - 2, h - 2, h / 2).fill("cream")
    b.box(3, 3, w - 6, h - 6, h / 2).fade(lighter(colour, 0.2), darker(colour, 0.1))


@shape
def outline(b, colour="ochre"):
    """A frame around what is selected."""
    w, h = b.width, b.height
    b.box(3, 3, w - 6, h - 6, 11).stroke(edge_of(colour), 6).stroke(lighter(colour, 0.2), 3)


@shape
def fill(b, colour="white"):
    b.box(0, 0, b.width, b.height).fill(colour)


@shape
def fade(b, above="white", below="black"):
    b.box(0, 0, b.width, b.height).fade(above, below)


@shape
def shadow(b, side="bottom"):
    """Darkens the end of a scrolled strip, strongest at the given side, and leaves out the strip's round corners."""
    ends = {"left": (0, 0, b.width, 0), "right": (b.width, 0, 0, 0), "top": (0, 0, 0, b.height), "bottom": (0, b.height, 0, 0)}
    pattern = cairo.LinearGradient(*ends[side])
    pattern.add_color_stop_rgba(0, 0.25, 0.15, 0.08, 0.5)
    pattern.add_color_stop_rgba(1, 0.25, 0.15, 0.08, 0)
    along = cairo.LinearGradient(0, 0, *((0, b.height) if side in ("left", "right") else (b.width, 0)))
    for place, alpha in ((0, 0), (0.14, 1), (0.86, 1), (1, 0)):
        along.add_color_stop_rgba(place, 0, 0, 0, alpha)
    b.c.set_source(pattern)
    b.c.mask(along)


# Buttons

@shape
def button(b, colour="green", state="normal"):
    """One family: a rounded field on a darker base; pressed, it sinks into the base."""
    w, h = b.width, b.height
    if state == "disabled":
        colour = mix(colour, "grey", 0.85)
    lip = 2 if state == "pressed" else 5
    top = 5 - lip + 1
    b.box(1, top, w - 2, h - top - 1, 14).fill(edge_of(colour))
    b.box(3, top + 2, w - 6, h - top - 5, 12).fill(darker(colour, 0.32))
    face = h - top - 4 - lip
    b.box(3, top + 2, w - 6, face, 12).fade(lighter(colour, 0.3), colour, top + 2, top + 2 + face * 0.8)
    b.box(5, top + 4, w - 10, face - 4, 10).stroke(lighter(colour, 0.65), 1.5, 0.5)


@shape
def round_button(b, colour="red", state="normal"):
    w, h = b.width, b.height
    if state == "disabled":
        colour = "grey"
    sink = 2 if state == "pressed" else 0
    r = min(w, h) / 2 - 1
    b.circle(w / 2, h / 2, r).fill(edge_of(colour))
    b.circle(w / 2, h / 2, r - 2).fill(darker(colour, 0.32))
    b.circle(w / 2, h / 2 - 2 + sink, r - 3.5).fade(lighter(colour, 0.3), colour)
    b.circle(w / 2, h / 2 - 2 + sink, r - 5.5).stroke(lighter(colour, 0.65), 1.5, 0.5)


@shape
def close(b, state="normal"):
    round_button(b, "red", state)
    w, h = b.width, b.height
    x, y, r = w / 2, h / 2 - (0 if state == "pressed" else 2), w * 0.16
    for colour, width in ((edge_of("red"), w * 0.19), ("cream", w * 0.11)):
        b.line((x - r, y - r), (x + r, y + r)).stroke(colour, width)
        b.line((x + r, y - r), (x - r, y + r)).stroke(colour, width)


@shape
def arrow_button(b, side="right", colour="ochre", state="normal"):
    round_button(b, colour, state)
    sign = Brush(b.width * 0.5, b.height * 0.5)
    SHAPES["arrow"](sign, side, "cream")
    b.place(sign, b.width / 2, b.height / 2 - (0 if state == "pressed" else 2))


# Tabs and bars

@shape
def tab(b, state="on"):
    w, h = b.width, b.height
    colour = "ochre" if state == "on" else "wood"
    top = 1 if state == "on" else 5
    b.c.rectangle(0, 0, w, h)
    b.c.clip()
    b.box(1, top, w - 2, h + 20, 13).fill(edge_of(colour))
    b.box(3, top + 2, w - 6, h + 20, 11).fade(lighter(colour, 0.35), colour, 0, h)


@shape
def bar_back(b):
    w, h = b.width, b.height
    b.box(0.5, 0.5, w - 1, h - 1, h / 2).fill("cream", 0.55)
    b.box(1.5, 1.5, w - 3, h - 3, h / 2).fill(edge_of("wood"))
    b.box(3, 3, w - 6, h - 6, h / 2).fade(darker("wood", 0.55), darker("wood", 0.35))


@shape
def bar_fill(b, colour="green"):
    w, h = b.width, b.height
    b.box(0, 0, w, h, h / 2).fade(lighter(colour, 0.35), colour)
    b.box(h * 0.3, h * 0.18, w - h * 0.6, h * 0.22, h * 0.11).fill("white", 0.35)


@shape
def bar_edge(b, colour="green"):
    """The bright end that runs before a filling bar."""
    b.box(0, 0, b.width, b.height, b.width / 2).fade("white", lighter(colour, 0.7))


@shape
def divider(b):
    w, h = b.width, b.height
    b.box(0, 0, w, h / 2, h / 4).fill("sandline")
    b.box(0, h / 2, w, h / 2, h / 4).fill("white", 0.6)


@shape
def tail(b, side="down", colour="cream"):
    """The point of a speech bubble; it covers the bubble's outline by 4 units."""
    w, h = b.width, b.height
    if side == "down":
        points = (2, 0), (w / 2, h - 2), (w - 2, 0)
    else:
        points = (w, 2), (2, h / 2), (w, h - 2)
    b.shape(*points).fill(colour)
    b.line(*points).stroke(edge_of("wood"), 2.5)


@shape
def glow(b, colour="cream"):
    r = min(b.width, b.height) / 2
    b.box(0, 0, b.width, b.height).glow(b.width / 2, b.height / 2, r, colour)


@shape
def rays(b, colour="gold"):
    r = min(b.width, b.height) / 2
    x, y = b.width / 2, b.height / 2
    for number in range(12):
        a = number * math.pi / 6
        b.shape((x, y), (x + r * math.cos(a - 0.1), y + r * math.sin(a - 0.1)), (x + r * math.cos(a + 0.1), y + r * math.sin(a + 0.1)))
        b.glow(x, y, r, colour, 0.8)


@shape
def picture(b, colour="sky", caption=""):
    """Stands in for a painting: a quiet landscape with its caption."""
    w, h = b.width, b.height
    b.box(0, 0, w, h).fade(lighter(colour, 0.5), colour)
    b.shape((0, h * 0.72), (w * 0.25, h * 0.5, w * 0.5, h * 0.62, w, h * 0.48), (w, h), (0, h)).fade("grass", "leaf")
    b.shape((0, h * 0.85), (w * 0.3, h * 0.95, w * 0.7, h * 0.62, w, h * 0.8), (w, h), (0, h)).fade("leaf", darker("leaf", 0.3))
    if caption:
        b.text(caption, w / 2, h * 0.3, min(h * 0.16, w * 1.5 / len(caption)), "cream", "ink")


# Light and signals

@shape
def beam(b):
    """A slice of a bolt: bright in the middle, gone at its edges."""
    h = b.height
    for reach, alpha in ((0.5, 0.12), (0.34, 0.25), (0.2, 0.5), (0.1, 1.0)):
        b.box(0, h / 2 - h * reach, b.width, h * reach * 2).fill("white", alpha)


@shape
def beam_end(b):
    """The bolt's rounded end, on the left."""
    w, h = b.width, b.height
    for reach, alpha in ((0.5, 0.12), (0.34, 0.25), (0.2, 0.5), (0.1, 1.0)):
        b.ellipse(w, h / 2, h * reach, h * reach).fill("white", alpha)


@shape
def waves(b, number="3"):
    """One of three arcs of a signal, the innermost first."""
    w, h = b.width, b.height
    b.c.new_path()
    b.c.arc(w / 2, h - 6, int(number) * h * 0.26 - 4, -math.pi * 0.78, -math.pi * 0.22)
    b.stroke(edge_of("cream"), 8).stroke("cream", 4)


@shape
def shot(b):
    w, h = b.width, b.height
    b.line((4, h / 2), (w - 8, h / 2)).stroke(edge_of("wood"), 5).stroke("lightwood", 2.5)
    b.shape((w - 12, 1), (w - 1, h / 2), (w - 12, h - 1)).inked("steel", 1.5)
    b.shape((1, 1), (9, 1), (13, h / 2), (9, h - 1), (1, h - 1), (5, h / 2)).inked("cream", 1.5)


@shape
def ball(b, colour="night"):
    r = min(b.width, b.height) / 2
    b.circle(b.width / 2, b.height / 2, r - 2).inked(colour, 2)
