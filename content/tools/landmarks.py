"""Ornaments of the village, and what stands around it without being built."""

from icons import star_points
from paint import darker, edge_of, lighter
from skin import shape
from village import LINE, Ground, _stand, patch, rise_of


@shape
def stable_on_map(b):
    """A roost on stilts, where the owls are trained."""
    g = Ground(b, rise_of(3))
    g.shadow(2.6, 2.6)
    g.floor(2.5, 2.5, "sandline")
    for x, y in ((-0.7, -0.7), (0.7, -0.7), (-0.7, 0.7), (0.7, 0.7)):
        g.block(x - 0.1, y - 0.1, x + 0.1, y + 0.1, 0, 34, "darkwood")
    g.block(-1, -1, 1, 1, 34, 40, "wood")
    g.block(-0.75, -0.75, 0.75, 0.75, 40, 68, "lightwood")
    for x in (-0.35, 0.35):
        g.opening(x, 0.75, "left", 0.35, 15, 46)
    g.opening(0.75, 0, "right", 0.5, 15, 46)
    g.pyramid(-0.75, -0.75, 0.75, 0.75, 68, 34, "green", 0.25)


@shape
def shrine_on_map(b):
    """Four pillars around a shining relic."""
    g = Ground(b, rise_of(3))
    g.shadow(2.7, 2.7)
    g.block(-1.2, -1.2, 1.2, 1.2, 0, 8, "stone")
    g.block(-1, -1, 1, 1, 8, 14, "cream")
    g.block(-0.9, -0.9, -0.66, -0.66, 14, 76, "cream")
    g.block(-0.25, -0.25, 0.25, 0.25, 14, 26, "stone")
    x, y = g.point(0, 0, 38)
    b.circle(x, y, 28).glow(x, y, 28, "gold", 0.9)
    b.shape(*star_points(x, y, 15, 7, 6)).inked("gold", 1.8)
    for x, y in ((-0.78, 0.78), (0.78, -0.78)):
        g.block(x - 0.12, y - 0.12, x + 0.12, y + 0.12, 14, 76, "cream")
    g.pyramid(-0.85, -0.85, 0.85, 0.85, 80, 28, "water")


@shape
def citadel_gate_on_map(b):
    g = Ground(b, rise_of(3))
    g.shadow(2.6, 2.8)
    g.block(-0.5, -1.35, 0.5, -0.55, 0, 78, "grey")
    g.pyramid(-0.5, -1.35, 0.5, -0.55, 78, 30, "red", 0.08)
    g.block(-0.35, -0.55, 0.35, 0.55, 0, 58, "grey")
    g.opening(0.35, 0, "right", 0.8, 40, 0, "violet")
    g.block(-0.5, 0.55, 0.5, 1.35, 0, 78, "grey")
    g.opening(0, 1.35, "left", 0.25, 16, 46)
    g.pyramid(-0.5, 0.55, 0.5, 1.35, 78, 30, "red", 0.08)


@shape
def monument_on_map(b):
    """An obelisk under a star."""
    g = Ground(b, rise_of(2))
    g.shadow(1.6, 1.6)
    g.block(-0.7, -0.7, 0.7, 0.7, 0, 10, "stone")
    g.block(-0.3, -0.3, 0.3, 0.3, 10, 66, "cream")
    g.opening(0, 0.3, "left", 0.35, 18, 24, "gold")
    x, y = g.point(0, 0, 82)
    b.shape(*star_points(x, y, 18, 8, 5)).inked("gold", LINE)


@shape
def flower_bed_on_map(b):
    g = Ground(b, rise_of(1))
    g.block(-0.42, -0.42, 0.42, 0.42, 0, 6, "wood", "leaf")
    for x, y, colour in ((-0.2, -0.2, "red"), (0.2, -0.2, "cream"), (-0.2, 0.2, "gold"), (0.2, 0.2, "violet")):
        px, py = g.point(x, y, 12)
        b.circle(px, py, 5.5).inked(colour, 1.4)
        b.circle(px, py, 1.8).fill("ochre")


@shape
def post_on_map(b, carries="banner"):
    g = Ground(b, rise_of(1))
    g.shadow(0.6, 0.6)
    g.block(-0.25, -0.25, 0.25, 0.25, 0, 6, "stone")
    g.block(-0.05, -0.05, 0.05, 0.05, 6, 44 if carries in ("lantern", "wreath") else 70, "darkwood")
    x, y = g.point(0, 0, 66)
    if carries == "banner":
        b.shape((x - 14, y), (x + 14, y), (x + 14, y + 36), (x, y + 28), (x - 14, y + 36)).inked("green", LINE)
        b.circle(x, y + 14, 7).inked("gold", 1.6)
    elif carries == "pennant":
        b.shape((x, y - 4), (x + 28, y + 8), (x, y + 20)).inked("orange", LINE)
        b.circle(x, y - 6, 4).inked("gold", 1.6)
    elif carries == "wreath":
        b.circle(x, y + 10, 15).stroke(darker("ochre", 0.5), 13).stroke("gold", 9)
        for dx, dy, colour in ((0, -15, "red"), (-14, -3, "leaf"), (14, -3, "leaf"), (-9, 12, "red"), (9, 12, "red")):
            b.circle(x + dx, y + 10 + dy, 4).inked(colour, 1.4)
    else:
        b.circle(x, y + 12, 24).glow(x, y + 12, 24, "gold", 0.8)
        b.ellipse(x, y + 12, 11, 13).inked("orange", LINE)


@shape
def present_on_map(b, state="closed"):
    g = Ground(b, rise_of(2))
    g.shadow(1.5, 1.5)
    g.block(-0.6, -0.6, 0.6, 0.6, 0, 32, "red", None if state == "closed" else darker("red", 0.6))
    g.opening(0, 0.6, "left", 0.25, 32, 0, "gold")
    g.opening(0.6, 0, "right", 0.25, 32, 0, "gold")
    if state == "closed":
        x, y = g.point(0, 0, 40)
        for side in (-11, 11):
            b.ellipse(x + side, y, 12, 8).inked("gold", LINE)
        b.circle(x, y + 2, 5).inked("ochre", 1.8)


@shape
def pavilion_on_map(b, level=1):
    """The festival's tent: first a small one, later with a golden top, and torches before it."""
    level = int(level)
    half, wall, roof = ((0.75, 24, 42), (1, 30, 52), (1, 36, 56))[level - 1]
    g = Ground(b, rise_of(3))
    g.shadow(2 * half + 0.6, 2 * half + 0.6)
    g.block(-half, -half, half, half, 0, wall, "cream")
    for along in (-0.7 * half, 0.7 * half):
        g.opening(along, half, "left", 0.3 * half, wall, 0, "orange")
        g.opening(half, along, "right", 0.3 * half, wall, 0, "orange")
    g.opening(0, half, "left", 0.6 * half, 0.8 * wall)
    g.pyramid(-half, -half, half, half, wall, roof, "orange", 0.2)
    if level == 3:
        g.pyramid(-0.4, -0.4, 0.4, 0.4, wall + roof * 0.68, roof * 0.45, "gold", 0.05)
        for x, y in ((-0.55, 1.25), (0.55, 1.25), (1.25, 0.55), (1.25, -0.55)):
            g.block(x - 0.05, y - 0.05, x + 0.05, y + 0.05, 0, 22, "darkwood")
            px, py = g.point(x, y, 28)
            b.ellipse(px, py, 5, 7).inked("gold", 1.6)
    x, y = g.point(0, 0, wall + roof * (1.13 if level == 3 else 1))
    b.line((x, y), (x, y - 24)).stroke(edge_of("wood"), 3)
    b.shape((x, y - 24), (x + 22, y - 18), (x, y - 11)).inked("red" if level == 3 else "blue", 1.8)


@shape
def ruby_chest_on_map(b):
    g = Ground(b, rise_of(2))
    g.shadow(1.4, 1.1)
    g.block(-0.6, -0.4, 0.6, 0.4, 0, 24, "wood", darker("wood", 0.5))
    for x in (-0.4, 0.4):
        g.opening(x, 0.4, "left", 0.14, 24, 0, "gold")
    for x, y, z in ((-0.3, -0.1, 28), (0.05, -0.1, 32), (0.35, 0.05, 28), (-0.1, 0.15, 27)):
        px, py = g.point(x, y, z)
        b.shape((px - 6, py - 7), (px + 6, py - 7), (px + 9, py - 2), (px, py + 7), (px - 9, py - 2)).inked("ruby", 1.6)


@shape
def cart_on_map(b):
    g = Ground(b, rise_of(2))
    g.shadow(1.7, 1.1)
    g.block(0.7, -0.06, 1.25, 0.06, 12, 16, "darkwood")
    g.block(-0.7, -0.45, 0.7, 0.45, 12, 30, "lightwood", "darkwood")
    for x, y, goods in ((-0.35, -0.1, "gold"), (0.05, -0.1, "bread"), (0.4, 0.1, "gold")):
        px, py = g.point(x, y, 38)
        b.ellipse(px, py, 12, 13).inked(goods, LINE)
    for x in (-0.4, 0.4):
        px, py = g.point(x, 0.5, 11)
        b.ellipse(px, py, 9, 12).inked("wood", LINE)
        b.circle(px, py, 2.5).fill("shade")


@shape
def port_on_map(b, part="all"):
    """A boat at a jetty, or one of them alone."""
    g = Ground(b, rise_of(4))
    if part != "boat":
        for along in (-1.2, 0.1, 1.1):
            g.block(-0.75, along - 0.15, -0.6, along, -8, 6, "wood")
        g.block(-1.4, -3.2, -0.6, 1.2, 4, 9, "lightwood")
    if part == "jetty":
        return
    x, y = g.point(0.6, 0.1)
    b.ellipse(x, y, 60, 13).stroke("white", 2, 0.5)
    x, y = g.point(0.5, -0.1)
    b.shape((x - 50, y - 18), (x + 54, y - 22), (x + 36, y + 18, x - 34, y + 18, x - 50, y - 18)).inked("wood", LINE)
    b.line((x, y - 20), (x, y - 104)).stroke(edge_of("wood"), 5)
    b.shape((x + 3, y - 100), (x + 34, y - 82, x + 46, y - 56, x + 40, y - 32), (x + 3, y - 32)).inked("cream", LINE)
    b.shape((x, y - 104), (x - 22, y - 98), (x, y - 91)).inked("red", 1.8)


@shape
def thicket_on_map(b):
    """Wild land of 8 x 8 cells."""
    g = Ground(b, rise_of(8))
    b.shape(*(g.point(*p) for p in ((-4, -4), (4, -4), (4, 4), (-4, 4)))).fill(darker("leaf", 0.15), 0.55)
    places = [(x * 1.55 + (x * 7 + y * 3) % 5 / 7 - 0.3, y * 1.55 + (x * 3 + y * 8) % 4 / 6 - 0.3) for x in range(-2, 3) for y in range(-2, 3)]
    for index, (x, y) in enumerate(sorted(places, key=sum)):
        if index % 6 == 3:
            _stand(b, "rock_on_map", *g.point(x, y), (72, 52))
        else:
            _stand(b, "tree_on_map", *g.point(x, y), (80, 100), 0.9 + index % 3 / 10, *(("orange",) if index % 7 == 2 else ()))


@shape
def glade_on_map(b):
    """An open patch of the meadow, in flower."""
    x, y = Ground(b, rise_of(3)).point(0, 0)
    patch(b, x, y, 92, lighter("grass", 0.45), 0.6)
    for dx, dy in ((-58, 2), (-34, -14), (-26, 18), (2, -24), (16, 10), (34, -12), (44, 16), (62, 0)):
        for lean in (-3, 0, 3):
            b.line((x + dx + lean * 0.6, y + dy), (x + dx + lean * 1.5, y + dy - 8 + abs(lean) * 0.7)).stroke("leaf", 1.6, 0.8)
    for dx, dy, colour in ((-41, 0, "cream"), (-8, 14, "gold"), (11, -15, "f2c4cf"), (32, 5, "cream"), (53, -7, "gold")):
        for px, py in ((x + dx - 4, y + dy - 3), (x + dx + 3, y + dy), (x + dx - 3, y + dy + 4)):
            b.circle(px, py, 3).fill(colour).circle(px, py, 1.1).fill("ochre")
