"""The jeweler, what stands on a building's ground before and after it, and more parts of people and animals."""

import math

from icons import features, star_points
from paint import darker, edge_of, lighter
from skin import shape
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


@shape
def castle_ruins_on_map(b):
    """Its walls stand open, one tower has kept its roof, and the flag lies in the yard."""
    g = Ground(b, rise_of(4))
    g.b.shape(*(g.point(x, y) for x, y in ((-1.8, -1.5), (0, -1.9), (1.7, -1.7), (1.9, 0), (1.6, 1.8), (0, 1.9), (-1.7, 1.6), (-1.9, 0)))).fill("shade", 0.45)
    g.block(-1.6, -1.6, -0.9, -0.9, 0, 62, "grey")
    g.pyramid(-1.6, -1.6, -0.9, -0.9, 62, 34, darker("roof", 0.35))
    g.opening(-1.25, -0.9, "left", 0.24, 16, 34)
    for start, end, height in ((-0.9, -0.4, 40), (-0.4, 0.1, 28), (0.1, 0.5, 16)):
        g.block(start, -1.45, end, -1.1, 0, height, "grey")
    for start, end, height in ((-0.9, -0.5, 34), (-0.5, 0.1, 18), (0.1, 0.4, 26)):
        g.block(-1.45, start, -1.1, end, 0, height, "grey")
    g.block(0.9, -1.6, 1.55, -0.95, 0, 30, "grey")
    g.block(0.9, -1.6, 1.25, -1.25, 30, 42, "grey")
    g.block(-1.6, 0.9, -0.95, 1.55, 0, 22, "grey")
    g.block(-0.4, -0.4, 0.4, 0.4, 0, 20, "grey")
    g.block(-0.4, -0.4, 0, 0.1, 20, 38, "grey")
    for start, end in (((-0.8, 0.4, 24), (0.2, 1.1, 0)), ((0.2, -0.9, 26), (1.0, 0.2, 0)), ((0.5, 0.9, 0), (1.4, 0.5, 12))):
        b.line(g.point(*start), g.point(*end)).stroke("shade", 9).stroke("darkwood", 6)
    x, y = g.point(0.9, 1.1)
    b.line((x - 26, y + 4), (x + 22, y - 8)).stroke(edge_of("wood"), 5).stroke("wood", 2.6)
    b.shape((x + 20, y - 8), (x + 2, y - 3), (x + 6, y + 13), (x + 14, y + 7), (x + 26, y + 9)).inked("red", 1.8)
    for x, y, r in ((0.1, 0.9, 11), (1.2, -0.3, 13), (-0.5, 1.4, 9), (0.6, 0.5, 8), (1.5, 1.1, 10), (-0.9, 0.6, 9)):
        px, py = g.point(x, y)
        b.shape((px - r, py), (px - r * 0.6, py - r * 0.9), (px + r * 0.5, py - r), (px + r, py - r * 0.1), (px + r * 0.4, py + r * 0.3)).inked("stone", 1.8)
    for x, y in ((-0.2, 1.2), (1.1, 0.5), (0.5, -0.8)):
        px, py = g.point(x, y)
        b.circle(px, py, 18).glow(px, py, 18, "orange", 0.8)


@shape
def farm_ruins_on_map(b):
    """A burnt field, and what is left of the yard's fence and roof."""
    g = Ground(b, rise_of(3))
    g.floor(2.85, 2.85, darker("sandline", 0.35))
    g.face(darker("darkwood", 0.35), (-1.3, -0.35), (1.3, -0.35), (1.3, 1.3), (-1.3, 1.3))
    for row in range(4):
        for column in range(7):
            x, y = g.point(-1.12 + column * 0.37, -0.08 + row * 0.4)
            if (row * 3 + column) % 4:
                b.line((x, y + 2), (x + (column % 3 - 1) * 3, y - 7)).stroke("shade", 2.2)
            else:
                b.circle(x, y, 8).glow(x, y, 8, "orange", 0.9)
    g.block(-1.2, -1.25, 0.1, -1.12, 0, 16, "wood")
    g.block(-1.2, -1.12, -1.07, -0.6, 0, 11, "wood")
    for start, end in (((-1.0, -1.1, 20), (-0.2, -0.5, 0)), ((-0.4, -1.1, 16), (0.3, -0.6, 0))):
        b.line(g.point(*start), g.point(*end)).stroke("shade", 6.5).stroke("darkwood", 4)
    for x in (0.5, 0.85, 1.2):
        g.block(x - 0.04, -1.1, x + 0.04, -1.02, 0, 13 if x != 0.85 else 7, "darkwood")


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


# The owl, and who rides on it

@shape
def owl_rider(b, side="front"):
    """With goggles and a scarf, and a stone in his hands."""
    w, h = b.width, b.height
    b.shape((w * 0.24, h * 0.5), (w * 0.76, h * 0.5), (w * 0.88, h - 2), (w * 0.12, h - 2)).inked("ochre", LINE)
    b.circle(w / 2, h * 0.34, 12.5).inked("skin" if side == "front" else "brown", LINE, 0.2, 0.05)
    if side == "front":
        features(b, w / 2, h * 0.36, 12, "wood", -0.16)
    b.shape((w / 2 - 13, h * 0.34), (w / 2 - 13, -3, w / 2 + 13, -3, w / 2 + 13, h * 0.34), (w / 2, h * (0.2 if side == "front" else 0.42))).inked("brown", LINE)
    if side == "front":
        for x in (-5.5, 4.5):
            b.circle(w / 2 + x, h * 0.17, 4).inked("sky", 1.5)
        b.circle(w * 0.4, h * 0.84, 6.5).inked("stone", 1.6)
    b.line((w * 0.26, h * 0.6), (w * 0.74, h * 0.6)).stroke(edge_of("red"), 6.5).stroke("red", 4)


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
    r, x, y = min(b.width, b.height) * 0.39, b.width / 2, b.height / 2
    for colour, width in ((edge_of("blue"), 0.45 * r), ("white", 0.22 * r)):
        for angle in (30, 90, 150):
            dx, dy = r * math.cos(math.radians(angle)), r * math.sin(math.radians(angle))
            b.line((x - dx, y - dy), (x + dx, y + dy)).stroke(colour, width)


@shape
def scorched_ground(b):
    w, h = b.width, b.height
    for reach, alpha in ((1, 0.25), (0.72, 0.3), (0.42, 0.35)):
        b.shape(*((w / 2 + w / 2 * reach * r * math.cos(a), h / 2 + h / 2 * reach * r * math.sin(a))
                  for a, r in ((step * math.tau / 22, 0.98 - 0.14 * (step % 2)) for step in range(22)))).fill("shade", alpha)


@shape
def frozen_ground(b):
    """Ice with cracks, and spikes around it."""
    w, h = b.width, b.height
    x, y = w / 2, h / 2 + 4
    b.ellipse(x, y, w / 2 - 2, h / 2 - 6).fill("d9f1ff", 0.75).stroke("white", 2, 0.9)
    b.ellipse(x, y, w * 0.38, h * 0.3).fill("white", 0.6)
    for turn in (0.3, 1.3, 2.2, 3.5, 4.4, 5.5):
        dx, dy = math.cos(turn), math.sin(turn)
        b.line((x + dx * w * 0.06, y + dy * h * 0.06), (x + dx * w * 0.2 + 3, y + dy * h * 0.18), (x + dx * w * 0.36, y + dy * h * 0.3 + 2)).stroke("a5d4ee", 1.3)
    for step in range(11):
        turn = step * math.tau / 11 + 0.2
        px, py = x + math.cos(turn) * w * 0.43, y + math.sin(turn) * h * 0.35
        tall = 9 + step % 3 * 3
        b.shape((px - 3, py + 2), (px + (step % 3 - 1) * 2, py - tall), (px + 3, py + 2)).fill("f4fbff").stroke("8fc6e6", 0.9)


@shape
def flame_tongue(b):
    """White at its heart: particles give it its colour."""
    w, h = b.width, b.height
    x = w / 2
    for share, tone, alpha in ((1, "ff7a1e", 0.9), (0.68, "ffc53a", 1), (0.36, "fff6cf", 1)):
        top, half, low = h * (0.98 - 0.94 * share), w * 0.36 * share, h * 0.95
        b.shape((x + half * 0.15, top), (x + half * 0.2, top + (low - top) * 0.35, x + half * 1.5, low - (low - top) * 0.45, x + half, low - half * 0.6),
                (x + half * 0.7, low + half * 0.25, x - half * 0.7, low + half * 0.25, x - half, low - half * 0.6),
                (x - half * 1.3, low - (low - top) * 0.4, x - half * 0.1, top + (low - top) * 0.4, x + half * 0.15, top)).fill(tone, alpha)
