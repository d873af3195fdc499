"""The land around a village, and the marks of a map."""

import math
import random

import cairo

from paint import Brush, darker, edge_of, lighter, mix, rgb
from skin import SHAPES, shape
from village import LINE, patch

WIDTH, HEIGHT = 4032, 2340      # with 32 to the left of the map's cells and 176 below them
CELLS = 62


def point(x, y):
    """Where a point of the map, in cells, lies on the land; the cell (0, 0) is the topmost."""
    return 32 + 1984 + (x - y) * 32, HEIGHT - 176 - 1984 + (x + y) * 16


def cell_of(x, y):
    across, down = (x - 32 - 1984) / 32, (y - HEIGHT + 176 + 1984) / 16
    return (down + across) / 2, (down - across) / 2


def wave(along, seed):
    """Wanders between -1 and 1."""
    return (math.sin(along * 0.23 + seed) * 3 + math.sin(along * 0.57 + seed * 2) * 2 + math.sin(along * 1.3 + seed * 3)) / 6


def shore(x):
    """The y at which the sea begins: along the lower left side, with a bay for the port."""
    return 65.6 + wave(x, 1) * 0.9 - 1.4 * math.exp(-((x - 36) / 5) ** 2) + max(0.0, x - 56) ** 2 * 0.03


def depth_in_wood(x, y):
    """In cells; below 0 on the meadow. Chest, cart and portal stand in clearings beside the upper right side."""
    clearings = 5 * math.exp(-((x - 16) / 4) ** 2) + 7.5 * math.exp(-((x - 34) / 8) ** 4)
    return max(-x - 1.6 + wave(y, 2), -y - 1.6 + wave(x, 3) - clearings, x - CELLS - 4.2 + wave(y, 4))


def _sprite(name, size, scale, *arguments):
    brush = Brush(size[0] * scale, size[1] * scale)
    brush.c.scale(scale, scale)
    pixels, (brush.width, brush.height) = (brush.width, brush.height), size
    SHAPES[name](brush, *arguments)
    brush.width, brush.height = pixels
    return brush


def _meadow(b, spots):
    b.box(0, 0, WIDTH, HEIGHT).fade(lighter("grass", 0.04), mix("grass", "leaf", 0.3))
    for x, y, chance in spots(420, 300):
        patch(b, x, y, chance.uniform(80, 300), chance.choice((lighter("grass", 0.4), "leaf", "leaf", "c9cf6e")), 0.3)
    for x, y, chance in spots(2400, 130):
        if (depth := depth_in_wood(*cell_of(x, y))) > -0.5:
            patch(b, x, y, 130, "4f7a45", min(0.2 + depth * 0.15, 0.7))
    for x, y, chance in spots(5200):
        colour, tall = chance.choice((darker("leaf", 0.1), "leaf", lighter("grass", 0.4))), chance.uniform(4, 8)
        for lean in (-3, 0, 3):
            b.line((x + lean * 0.6, y), (x + lean * 1.4, y - tall + abs(lean) * 0.5)).stroke(colour, 1.5, 0.5)
    for x, y, chance in spots(170, 50):
        colour = chance.choice(("cream", "cream", "gold", "f2c4cf", "sky"))
        for _ in range(chance.randint(3, 8)):
            at = x + chance.gauss(0, 18), y + chance.gauss(0, 9)
            b.circle(*at, 2.4).fill(colour, 0.9).circle(*at, 0.9).fill("ochre")
    for x, y, chance in spots(160):
        b.ellipse(x + 1, y + 1.5, 5, 2.5).fill("shade", 0.15).ellipse(x, y, chance.uniform(2.5, 5), 2.5).soft("stone")


def _road(b):
    """Out of the wood to the clearing in which goods and newcomers arrive."""
    way = [point(34.5 + wave(y * 2, 5) * 1.2, y) for y in (step / 2 for step in range(-70, -3))]
    for colour, width, alpha in (("sandline", 62, 0.25), ("sandline", 50, 0.6), ("sand", 36, 0.7)):
        b.line(*way).stroke(colour, width, alpha)
    for x, y, radius in ((36, -1.5, 190), (32, -3, 130), (16, -2, 90)):
        patch(b, *point(x, y), radius, "sand", 0.85)


def _sea(b, spots):
    def coast(offset, seed=0, swing=0.0):
        return [point(x / 2, shore(x / 2) + offset + wave(x * 0.8, seed) * swing) for x in range(-30, 170)]

    def beyond(*line):
        return b.shape(*coast(*line), point(85, 140), point(-15, 140))

    beyond(-2.1, 6, 0.4).fill("sand", 0.35)
    beyond(-1.6, 7, 0.3).fill(lighter("sand", 0.25))
    beyond(-0.4, 8, 0.15).fill(darker("sand", 0.06))
    beyond(0).fill("a5dcd6")
    for step in range(1, 9):
        beyond(step * 0.35 + step * step * 0.13, step, 0.1 + step * 0.09).fill(mix("8ed0d4", "4b93bd", step / 8), 0.7)
    b.line(*coast(0)).stroke("white", 5, 0.85)
    b.line(*coast(0.55, 9, 0.2)).stroke("white", 2.5, 0.4)
    for x, y, chance in spots(1100):
        if (cell := cell_of(x, y))[1] > shore(cell[0]) + 2:
            size = chance.uniform(5, 10)
            b.line((x - 2 * size, y), (x - size, y + 4, x - size / 2, y + 2, x, y - 2), (x + size / 2, y + 2, x + size, y + 4, x + 2 * size, y))
            b.stroke("white", 2, chance.uniform(0.12, 0.35))


def _wood(b, in_sight):
    def kinds(name, size, *colours):
        return [_sprite(name, size, scale, colour) for colour in colours for scale in (1.0, 1.2, 1.4)]

    broad = kinds("tree_on_map", (80, 100), "leaf", "6c9a4c", "8fb254")
    firs = kinds("fir_on_map", (70, 120), "4f8558", "5d9460")
    autumn = kinds("tree_on_map", (80, 100), "orange", "ochre")
    bushes = kinds("bush_on_map", (52, 36), "leaf", "6c9a4c")
    rocks = [_sprite("rock_on_map", (72, 52), scale) for scale in (0.4, 0.6, 0.9)]

    chance = random.Random(3)
    places = [(column * 62 + row % 2 * 31 + chance.uniform(-22, 22), row * 36 + chance.uniform(-14, 14))
              for row in range(HEIGHT // 36 + 5) for column in range(-1, WIDTH // 62 + 2)]
    for x, y in sorted(places, key=lambda place: place[1]):
        cx, cy = cell_of(x, y)
        depth, inland, luck, pick = depth_in_wood(cx, cy), shore(cx) - cy, chance.random(), chance.randrange(36)
        if not in_sight(x, y, 190) or cy < 0 and abs(cx - 35.5) < 3:
            continue
        if inland < 3:
            choice = rocks if -2.5 < inland < 0.6 and luck < 0.16 and abs(cx - 36) > 5 else None
        elif depth < 0.6:
            choice = None if depth < -0.9 or luck > 0.7 else rocks if luck < 0.15 else bushes
        else:
            stand = wave(x / 45, 1) + wave(y / 25, 7) + (luck - 0.5) * 0.9
            choice = firs if stand > 0.2 else autumn if stand < -0.95 else broad
        if choice:
            thing = choice[pick % len(choice)]
            b.place(thing, round(x) + thing.width % 2 / 2, round(y) + 8 - thing.height / 2)


@shape
def village_land(b, quarter):
    """A quarter of the land: 1 and 2 above, 3 and 4 below. A meadow in a wood, open to the sea at its lower left."""
    left, top = (int(quarter) - 1) % 2 * WIDTH / 2, (int(quarter) - 1) // 2 * HEIGHT / 2
    b.c.translate(-left, -top)

    def in_sight(x, y, reach):
        return left - reach < x < left + b.width + reach and top - reach < y < top + b.height + reach

    def spots(count, reach=30):
        """Places all over the land, each with a luck of its own: the quarters agree where they meet."""
        chance = random.Random(count)
        for x, y, seed in ((chance.uniform(0, WIDTH), chance.uniform(0, HEIGHT), chance.random()) for _ in range(count)):
            if in_sight(x, y, reach):
                yield x, y, random.Random(seed)

    _meadow(b, spots)
    _road(b)
    _sea(b, spots)
    _wood(b, in_sight)


@shape
def fir_on_map(b, colour="4f8558"):
    x, y = b.width / 2, b.height - 8
    b.ellipse(x + 4, y, b.width * 0.34, 7).fill("shade", 0.25)
    b.box(x - 4, y - 18, 8, 20, 3).inked("wood", LINE)
    for foot, half, tall in ((16, 30, 50), (42, 24, 44), (67, 17, 41)):
        b.shape((x - half, y - foot), (x, y - foot - tall), (x + half, y - foot), (x + half / 2, y - foot + 9, x - half / 2, y - foot + 9, x - half, y - foot))
        b.inked(colour, LINE, 0.22, 0.08)


@shape
def bush_on_map(b, colour="leaf"):
    x, y = b.width / 2, b.height - 8
    b.ellipse(x + 2, y + 1, 22, 6).fill("shade", 0.22)
    tufts = ((-12, -6, 9), (12, -6, 9), (0, -11, 13))
    for dx, dy, radius in tufts:
        b.circle(x + dx, y + dy, radius).stroke(edge_of(colour), LINE * 1.8)
    for dx, dy, radius in tufts:
        b.circle(x + dx, y + dy, radius).soft(colour, 0.25, 0.04)


@shape
def wild_ground(b):
    """The floor of a wood, 8 x 8 cells."""
    chance = random.Random(8)
    for _ in range(150):
        x, y = chance.uniform(-3.1, 3.1), chance.uniform(-3.1, 3.1)
        patch(b, b.width / 2 + (x - y) * 32, b.height / 2 + (x + y) * 16, 62, "557f45", 0.3)


@shape
def move_arrow(b):
    """Lies on the ground and points to the lower left."""
    def ground(along, across):
        return b.width / 2 + (across - along) * 1.0, b.height / 2 + (along + across) * 0.5 - 2

    outline = [ground(*p) for p in ((19, 0), (2, 15), (2, 7), (-13, 7), (-13, -7), (2, -7), (2, -15))]
    b.shape(*[(x, y + 4) for x, y in outline]).inked("ochre", 2.5)
    b.shape(*outline).soft("cream", 0.3, 0.05).stroke("ink", 2.5)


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
