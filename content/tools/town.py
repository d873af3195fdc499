"""The jeweler, what stands on a building's ground before and after it, and more parts of people and animals."""

import math

from icons import features, star_points
from paint import Brush, darker, edge_of, lighter
from skin import SHAPES, shape
from village import LINE, Ground, rise_of


@shape
def jeweler_on_map(b):
    """A small shop with a ruby for a sign."""
    g = Ground(b, rise_of(2))
    g.shadow(1.8, 1.8)
    g.block(-0.75, -0.75, 0.75, 0.75, 0, 28, "cream")
    g.opening(-0.2, 0.75, "left", 0.45, 21, 0, "wood")
    g.opening(0.75, 0, "right", 0.7, 13, 10, "sky")
    g.pyramid(-0.75, -0.75, 0.75, 0.75, 28, 30, "violet")
    x, y = g.point(0, 0, 60)
    b.shape((x - 9, y - 12), (x + 9, y - 12), (x + 14, y - 4), (x, y + 10), (x - 14, y - 4)).inked("ruby", LINE)


@shape
def building_site(b, cells="3"):
    """Stakes, planks and half a wall."""
    size = int(cells)
    g, s = Ground(b, rise_of(size)), size * 0.42
    g.floor(size * 0.94, size * 0.94, "sand")
    g.block(-s * 0.7, -s * 0.7, s * 0.7, -s * 0.45, 0, 12 * size, "stone")
    g.block(-s * 0.7, -s * 0.45, -s * 0.45, s * 0.7, 0, 7 * size, "stone")
    for x, y in ((-s, s), (s, -s), (s, s), (0, s), (s, 0)):
        g.block(x - 0.06, y - 0.06, x + 0.06, y + 0.06, 0, 16 * size, "lightwood")
    for z in (7 * size, 14 * size):
        g.block(-s, s - 0.05, s, s + 0.05, z, z + 4, "wood")
        g.block(s - 0.05, -s, s + 0.05, s, z, z + 4, "wood")


@shape
def ruins_on_map(b, cells="3"):
    """Blackened ground, broken walls, charred beams, stones."""
    size = int(cells)
    g, s = Ground(b, rise_of(size)), size * 0.4
    g.b.shape(*(g.point(x, y) for x, y in ((-s, -s * 0.8), (0, -s * 1.1), (s, -s), (s * 1.1, 0), (s * 0.9, s), (0, s * 1.05), (-s, s * 0.9), (-s * 1.1, 0)))).fill("shade", 0.45)
    if size > 1:
        g.block(-s * 0.8, -s * 0.8, s * 0.1, -s * 0.55, 0, 8 * size, "grey")
        g.block(-s * 0.8, -s * 0.55, -s * 0.55, s * 0.2, 0, 5 * size, "grey")
        g.block(-s * 0.8, -s * 0.8, -s * 0.4, -s * 0.55, 8 * size, 12 * size, "grey")
        g.block(s * 0.35, -s * 0.8, s * 0.6, -s * 0.55, 0, 4 * size, "grey")
        for start, end in (((-0.2, -0.6, 8 * size), (0.2, 0.4, 0)), ((-0.65, 0, 5 * size), (0.1, 0.8, 0)), ((0.9, 0.3, 0), (0.5, -0.6, 5 * size))):
            b.line(*(g.point(x * s, y * s, z) for x, y, z in (start, end))).stroke("shade", 3 + size * 1.5).stroke("darkwood", size * 1.5)
        for x, y in ((-0.25, 0.3), (0.5, 0.4), (0.25, -0.3)):
            px, py = g.point(x * s, y * s)
            b.circle(px, py, 5 * size).glow(px, py, 5 * size, "orange", 0.8)
    for number, (x, y) in enumerate(((0.1, 0.2), (0.6, 0.1), (-0.3, 0.7), (0.4, 0.65), (0.75, -0.3), (-0.05, -0.1))):
        px, py = g.point(x * s * 1.1, y * s * 1.1)
        r = 5 + size * (1.2 + number % 3 * 0.6)
        b.shape((px - r, py), (px - r * 0.6, py - r * 0.9), (px + r * 0.5, py - r), (px + r, py - r * 0.1), (px + r * 0.4, py + r * 0.3)).inked(darker("stone", 0.1 * (number % 3)), 1.8)


# Parts of people

@shape
def nothing(b):
    """For hands that are empty."""


@shape
def held_bow(b, colour="wood"):
    w, h = b.width, b.height
    b.line((w * 0.8, 3), (w * -0.1, h * 0.2, w * -0.1, h * 0.8, w * 0.8, h - 3)).stroke(edge_of(colour), 6).stroke(colour, 3)
    b.line((w * 0.8, 3), (w * 0.8, h - 3)).stroke("ink", 1.2)


@shape
def held_arrow(b):
    w, h = b.width, b.height
    b.line((w / 2, 6), (w / 2, h - 3)).stroke(edge_of("wood"), 4).stroke("lightwood", 2)
    b.shape((w / 2, 1), (w * 0.85, 10), (w * 0.15, 10)).inked("steel", 1.2)
    b.shape((w * 0.2, h - 9), (w * 0.8, h - 9), (w * 0.8, h - 2), (w * 0.2, h - 2)).inked("red", 1)


@shape
def held_hammer(b):
    w, h = b.width, b.height
    b.box(w * 0.4, 6, w * 0.2, h - 8, 2).inked("wood", 1.6)
    b.box(1.5, 2, w - 3, h * 0.3, 3).inked("steel", 1.8)


@shape
def tower_shield(b, colour="steel"):
    w, h = b.width, b.height
    b.shape((3, 6), (w * 0.3, 1, w * 0.7, 1, w - 3, 6), (w - 3, h * 0.7), (w * 0.8, h * 0.9, w * 0.6, h - 2, w / 2, h - 2), (w * 0.4, h - 2, w * 0.2, h * 0.9, 3, h * 0.7)).inked(colour, LINE)
    b.line((w / 2, 7), (w / 2, h - 8)).stroke(lighter("ochre", 0.2), 4)


@shape
def hood(b, colour="leaf", side="front"):
    """A head under a hood."""
    w, h = b.width, b.height
    r = min(w, h) / 2 - 3
    x, y = w / 2, h / 2 + 1
    b.circle(x, y, r + 1).inked(colour, LINE)
    if side == "front":
        b.ellipse(x - r * 0.2, y + r * 0.15, r * 0.68, r * 0.66).inked("skin", 1.4)
        features(b, x - r * 0.2, y + r * 0.12, r * 0.7, colour)


@shape
def ground_ring(b, colour="gold"):
    w, h = b.width, b.height
    b.ellipse(w / 2, h / 2, w / 2 - 3, h / 2 - 3).fill(colour, 0.25).stroke(edge_of(colour), 4).stroke(lighter(colour), 2)


# The owl

@shape
def owl_body(b, side="front"):
    w, h = b.width, b.height
    b.ellipse(w / 2, h * 0.54, w * 0.4, h * 0.42).inked("brown", LINE)
    for x in (0.2, 0.8):
        b.shape((w * x - 5, h * 0.26), (w * x + (3 if x > 0.5 else -3), h * 0.02), (w * x + 5, h * 0.24)).inked("darkwood", 1.6)
    if side == "back":
        return
    b.ellipse(w * 0.46, h * 0.68, w * 0.22, h * 0.22).fill("cream")
    for x in (0.34, 0.6):
        b.circle(w * x, h * 0.38, w * 0.13).inked("cream", 1.6)
        b.circle(w * x - 1, h * 0.39, w * 0.055).fill("ink")
    b.shape((w * 0.42, h * 0.45), (w * 0.52, h * 0.45), (w * 0.46, h * 0.56)).inked("orange", 1.2)


@shape
def owl_wing(b):
    """Spread to the left of its joint, at the right edge."""
    w, h = b.width, b.height
    b.shape((w - 2, h * 0.3), (w * 0.7, -h * 0.1, w * 0.2, 0, 3, h * 0.25), (w * 0.1, h * 0.5), (w * 0.22, h * 0.5), (w * 0.28, h * 0.72), (w * 0.42, h * 0.68), (w * 0.52, h * 0.9), (w * 0.68, h * 0.8), (w - 2, h * 0.75)).inked("bread", LINE)


@shape
def fleece(b):
    w, h = b.width, b.height
    for i in range(9):
        angle = i * math.tau / 9
        b.circle(w / 2 + w * 0.3 * math.cos(angle), h / 2 + h * 0.22 * math.sin(angle), h * 0.22).inked("cream", 1.6)
    b.ellipse(w / 2, h / 2, w * 0.36, h * 0.3).fill("cream")


@shape
def sheep_head(b):
    w, h = b.width, b.height
    b.ellipse(w * 0.78, h * 0.4, w * 0.17, h * 0.1).inked("darkwood", 1.2)
    b.ellipse(w * 0.42, h * 0.56, w * 0.28, h * 0.35).inked("darkwood", 1.6)
    b.ellipse(w * 0.46, h * 0.24, w * 0.24, h * 0.15).inked("cream", 1.2)
    b.circle(w * 0.36, h * 0.52, w * 0.07).fill("white")


@shape
def sheep_leg(b):
    b.ellipse(b.width / 2, b.height / 2, b.width * 0.28, b.height * 0.42).inked("darkwood", 1.2)


@shape
def snowflake(b):
    r, x, y = min(b.width, b.height) / 2 - 3, b.width / 2, b.height / 2
    for colour, width in ((edge_of("blue"), 5), ("white", 2.4)):
        for angle in (30, 90, 150):
            dx, dy = r * math.cos(math.radians(angle)), r * math.sin(math.radians(angle))
            b.line((x - dx, y - dy), (x + dx, y + dy)).stroke(colour, width)


@shape
def spell_card(b, spell="Fire"):
    """A tall card with the spell's sign."""
    back, sign, *colour = {"Fire": ("red", "flame"), "Lightning": ("night", "lightning"), "Frost": ("blue", "crystal", "sky")}[spell]
    b.box(4, 4, b.width - 8, b.height - 8, 22).inked(back, 5)
    b.circle(b.width / 2, b.height / 2, b.width * 0.42).glow(b.width / 2, b.height / 2, b.width * 0.42, "cream", 0.6)
    inner = Brush(200, 200)
    SHAPES[sign](inner, *colour)
    b.place(inner, b.width / 2, b.height / 2)
