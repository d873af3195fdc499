"""Small pictures of things: resources, signs, weapons, people, buildings. Each is drawn on a square of
100 units that fits the brush, with one outline width and light from above."""

import math

from paint import Brush, darker, edge_of, lighter, mix
from skin import SHAPES, shape


class Square:
    """Within it the brush has 100 x 100 units, centred, and solid things are round."""

    def __init__(self, brush):
        self.brush, self.c, self.w, self.h = brush, brush.c, brush.width, brush.height

    def __enter__(self):
        side = min(self.w, self.h)
        self.c.save()
        self.c.translate((self.w - side) / 2, (self.h - side) / 2)
        self.c.scale(side / 100, side / 100)
        self.brush.relief = RELIEF

    def __exit__(self, *_):
        self.c.restore()
        self.brush.relief = 0


LINE = 5
RELIEF = 6


def icon(function):
    """An icon is a shape that draws on a square of 100 units."""
    def draw(brush, *arguments):
        with Square(brush):
            function(brush, *arguments)
    draw.__name__ = function.__name__
    draw.__module__ = function.__module__
    shape(draw)
    return draw


def star_points(x, y, outer, inner, points=5, turn=-90):
    result = []
    for number in range(points * 2):
        radius = inner if number % 2 else outer
        a = math.radians(turn + number * 180 / points)
        result.append((x + radius * math.cos(a), y + radius * math.sin(a)))
    return result


# Resources

@icon
def coin(b, colour="gold"):
    b.circle(50, 50, 44).inked(colour, LINE)
    b.circle(50, 50, 32).fill(darker(colour, 0.14)).stroke(darker(colour, 0.35), 3)
    b.shape(*star_points(50, 51, 22, 10)).fill(lighter(colour, 0.45))


@icon
def bread(b):
    b.shape((10, 62), (4, 34, 30, 20, 52, 20), (78, 20, 98, 36, 90, 62), (86, 82, 14, 82, 10, 62)).inked("bread", LINE, 0.35, 0.2)
    for x in (32, 51, 70):
        b.line((x - 5, 34), (x + 5, 54)).stroke(darker("bread", 0.35), 5)
        b.line((x - 3, 34), (x + 7, 54)).stroke(lighter("bread", 0.6), 3)


@icon
def sand(b):
    b.shape((6, 80), (28, 76, 36, 24, 50, 22), (66, 24, 74, 76, 94, 80)).inked("sand", LINE)
    for x, y in ((46, 44), (56, 56), (38, 64), (64, 70), (50, 72), (28, 74)):
        b.circle(x, y, 2.6).fill(darker("sand", 0.35))


@icon
def ruby(b, colour="ruby"):
    b.shape((28, 14), (72, 14), (94, 42), (50, 90), (6, 42)).inked(colour, LINE, 0.2, 0.15)
    b.shape((28, 16), (50, 42), (72, 16)).fill(lighter(colour, 0.5))
    b.shape((8, 42), (28, 16), (50, 42)).fill(lighter(colour, 0.25))
    b.shape((50, 42), (92, 42), (50, 88)).fill(darker(colour, 0.2))
    b.shape((28, 14), (72, 14), (94, 42), (50, 90), (6, 42)).stroke(edge_of(colour), LINE)


@icon
def crystal(b, colour="violet"):
    for x, top, width, tone in ((28, 38, 13, 0.1), (74, 44, 12, 0.15), (50, 10, 18, 0.0)):
        b.shape((x, top), (x + width, top + 18), (x + width * 0.8, 88), (x - width * 0.8, 88), (x - width, top + 18)).inked(darker(colour, tone), LINE, 0.45, 0.1)


@icon
def rune(b, colour="stone"):
    b.box(20, 8, 60, 84, 22).inked(colour, LINE)
    b.line((50, 26), (50, 74)).stroke(darker("blue", 0.2), 7)
    b.line((34, 40), (50, 26), (66, 40)).stroke(darker("blue", 0.2), 7)


@icon
def flask(b, colour="violet"):
    b.shape((40, 12), (60, 12), (60, 38), (92, 84, 78, 92, 50, 92), (22, 92, 8, 84, 40, 38)).fill("cream").stroke(edge_of(colour), LINE)
    b.shape((34, 54), (66, 54), (88, 86, 70, 89, 50, 89), (30, 89, 12, 86, 34, 54)).soft(colour)
    b.box(36, 6, 28, 11, 4).inked("wood", 4)


@icon
def scroll(b, colour="parchment"):
    b.box(22, 18, 56, 64, 4).inked(colour, LINE, 0.4, 0.0)
    for y in (36, 48, 60):
        b.line((34, y), (66, y)).stroke("brown", 4)
    for y in (10, 76):
        b.box(14, y, 72, 14, 7).inked("parchment", LINE, 0.2, 0.15)


@icon
def key(b, colour="gold"):
    for passes in (0, 1):
        width, tone = ((18, edge_of(colour)), (10, colour))[passes]
        b.circle(32, 32, 16).stroke(tone, width)
        b.line((44, 44), (84, 84)).stroke(tone, width)
        b.line((70, 70), (80, 60)).stroke(tone, width)


# Signs

@icon
def star(b, colour="gold"):
    b.shape(*star_points(50, 54, 46, 22)).inked(colour, LINE, 0.4, 0.08)


@icon
def plus(b, colour="cream"):
    for tone, width in ((edge_of("wood"), 30), (colour, 18)):
        b.line((50, 22), (50, 78)).stroke(tone, width)
        b.line((22, 50), (78, 50)).stroke(tone, width)


@icon
def minus(b, colour="cream"):
    for tone, width in ((edge_of("wood"), 30), (colour, 18)):
        b.line((22, 50), (78, 50)).stroke(tone, width)


@icon
def check(b, colour="green"):
    for tone, width in ((edge_of(colour), 28), (lighter(colour, 0.15), 17)):
        b.line((20, 54), (42, 76), (82, 26)).stroke(tone, width)


@icon
def cross(b, colour="red"):
    for tone, width in ((edge_of(colour), 28), (colour, 17)):
        b.line((24, 24), (76, 76)).stroke(tone, width)
        b.line((76, 24), (24, 76)).stroke(tone, width)


@icon
def arrow(b, side="right", colour="ochre"):
    b.c.translate(50, 50)
    b.c.rotate(math.radians({"right": 0, "down": 90, "left": 180, "up": 270}[side]))
    b.c.translate(-50, -50)
    b.shape((20, 10), (86, 50), (20, 90), (34, 50)).inked(colour, LINE, 0.1, 0.05)


@icon
def info(b, colour="blue"):
    b.circle(50, 50, 44).inked(colour, LINE)
    b.circle(50, 28, 7).fill("cream")
    b.line((50, 46), (50, 74)).stroke("cream", 12)


@icon
def attention(b, colour="red"):
    b.circle(50, 50, 44).inked(colour, LINE)
    b.line((50, 24), (50, 54)).stroke("cream", 12)
    b.circle(50, 74, 7).fill("cream")


@icon
def clock(b):
    b.circle(50, 50, 43).fill("cream").stroke(edge_of("wood"), 12).stroke("ochre", 5)
    b.line((50, 26), (50, 50), (68, 60)).stroke("ink", 7)


@icon
def lock(b, colour="ochre"):
    b.line((32, 48), (32, 6, 68, 6, 68, 48)).stroke(edge_of("steel"), 18).stroke("steel", 9)
    b.box(18, 44, 64, 48, 10).inked(colour, LINE)
    b.circle(50, 64, 7).fill("ink")
    b.line((50, 66), (50, 78)).stroke("ink", 6)


@icon
def gear(b, colour="steel"):
    b.c.new_path()
    for number in range(32):
        radius = 45 if number % 4 < 2 else 34
        a = math.radians(number * 11.25 - 5.6)
        b.c.line_to(50 + radius * math.cos(a), 50 + radius * math.sin(a))
    b.c.close_path()
    b.inked(colour, LINE)
    b.circle(50, 50, 14).fill(darker(colour, 0.5))


@icon
def loader(b):
    for number in range(10):
        a = math.radians(number * 36)
        b.circle(50 + 36 * math.cos(a), 50 + 36 * math.sin(a), 4 + number * 0.5).fill("cream", 0.25 + number * 0.08).stroke("wood", 1.5, 0.3)


@icon
def magnifier(b):
    b.line((62, 62), (86, 86)).stroke(edge_of("wood"), 22).stroke("wood", 12)
    b.circle(42, 42, 29).fill("sky").stroke(edge_of("steel"), 15).stroke("steel", 7)


# Messages and prizes

@icon
def letter(b, colour="cream"):
    b.box(8, 22, 84, 58, 8).inked(colour, LINE, 0.3, 0.06)
    b.line((12, 28), (50, 58), (88, 28)).stroke(edge_of("wood"), LINE)


@icon
def speech(b, colour="cream"):
    b.shape((50, 12), (78, 12, 92, 26, 92, 44), (92, 62, 76, 74, 52, 74), (44, 74), (24, 90), (28, 70), (14, 64, 8, 56, 8, 44), (8, 26, 22, 12, 50, 12)).inked(colour, LINE, 0.3, 0.06)
    for x in (32, 50, 68):
        b.circle(x, 44, 5).fill("wood")


@icon
def gift(b, colour="red"):
    b.box(14, 42, 72, 48, 5).inked(colour, LINE)
    b.box(8, 28, 84, 20, 5).inked(colour, LINE, 0.4, 0.0)
    b.box(43, 28, 14, 62).fill("gold")
    b.line((50, 27), (20, 22, 26, 0, 50, 27)).stroke(edge_of("gold"), 10).stroke("gold", 5)
    b.line((50, 27), (80, 22, 74, 0, 50, 27)).stroke(edge_of("gold"), 10).stroke("gold", 5)


@icon
def trophy(b, colour="gold"):
    b.line((26, 24), (4, 22, 10, 54, 34, 52)).stroke(edge_of(colour), 13).stroke(colour, 5)
    b.line((74, 24), (96, 22, 90, 54, 66, 52)).stroke(edge_of(colour), 13).stroke(colour, 5)
    b.shape((24, 12), (76, 12), (76, 44, 66, 62, 50, 62), (34, 62, 24, 44, 24, 12)).inked(colour, LINE)
    b.box(44, 62, 12, 14).fill(darker(colour, 0.3))
    b.box(28, 76, 44, 14, 4).inked("wood", LINE)


@icon
def crown(b, colour="gold"):
    b.shape((12, 28), (32, 50), (50, 16), (68, 50), (88, 28), (80, 82), (20, 82)).inked(colour, LINE)
    for x in (34, 50, 66):
        b.circle(x, 70, 5).fill("ruby")


@icon
def chest(b, colour="wood", state="closed"):
    lid = 14 if state == "closed" else 0
    b.box(10, 46, 80, 42, 6).inked(colour, LINE)
    if state == "closed":
        b.shape((10, 48), (10, 20, 24, 14, 50, 14), (76, 14, 90, 20, 90, 48)).inked(colour, LINE, 0.4, 0.05)
    else:
        b.shape((10, 46), (90, 46), (82, 30), (18, 30)).fill("gold").stroke(edge_of("gold"), LINE)
        b.shape((14, 28), (16, 4, 30, 4, 50, 4), (70, 4, 84, 4, 86, 28)).inked(colour, LINE, 0.4, 0.05)
    for x in (24, 70):
        b.box(x, 48, 7, 38).fill("gold")
    b.box(42, 42 + lid / 4, 16, 18, 4).inked("gold", 4)


@icon
def heart(b, colour="red"):
    b.shape((50, 88), (-10, 46, 18, 0, 50, 30), (82, 0, 110, 46, 50, 88)).inked(colour, LINE)


@icon
def lightning(b, colour="gold"):
    b.shape((60, 6), (18, 56), (44, 56), (36, 94), (82, 40), (54, 40)).inked(colour, LINE)


@icon
def flame(b):
    b.shape((50, 6), (62, 30, 90, 40, 82, 68), (76, 96, 24, 96, 18, 68), (12, 48, 34, 44, 34, 26), (42, 30, 50, 20, 50, 6)).inked("orange", LINE)
    b.shape((50, 46), (58, 58, 70, 64, 64, 76), (58, 90, 42, 90, 36, 76), (32, 64, 46, 60, 50, 46)).fill("gold")


@icon
def leaf(b, colour="leaf"):
    b.shape((14, 86), (0, 30, 40, 8, 88, 12), (92, 60, 66, 96, 14, 86)).inked(colour, LINE)
    b.line((18, 82), (70, 30)).stroke(darker(colour, 0.4), 5)


@icon
def flag(b, colour="red"):
    b.line((24, 10), (24, 92)).stroke(edge_of("wood"), 12).stroke("wood", 6)
    b.shape((28, 14), (44, 6, 58, 26, 86, 16), (86, 54), (58, 64, 44, 44, 28, 54)).inked(colour, LINE)


@icon
def banner(b, colour="blue", sign="star"):
    """A clan's crest."""
    b.shape((14, 8), (86, 8), (86, 76), (50, 94), (14, 76)).inked(colour, LINE)
    b.shape((22, 16), (78, 16), (78, 70), (50, 84), (22, 70)).stroke(lighter(colour, 0.5), 3)
    put(b, sign + ":cream", 50, 44, 45)


@icon
def league(b, colour="bronze", sign="star"):
    """A league's badge: a cut stone with its sign."""
    b.shape((50, 4), (90, 25), (90, 73), (50, 96), (10, 73), (10, 25)).inked(colour, LINE)
    b.shape((50, 15), (80, 31), (80, 67), (50, 85), (20, 67), (20, 31)).inked(darker(colour, 0.3), 2)
    inner = Brush(50, 50)
    SHAPES[sign](inner, *([] if sign == "sword" else ["cream"]))
    b.place(inner, 50, 49, 0.95)


@icon
def ribbon_mark(b, colour="bronze"):
    """Carries the number of a league's division."""
    b.shape((6, 14), (94, 14), (82, 50), (94, 86), (6, 86), (18, 50)).inked(darker(colour, 0.45), LINE)


# Tools and weapons

@icon
def sword(b):
    b.shape((82, 8), (90, 18), (42, 68), (32, 58)).inked("steel", LINE, 0.5, 0.05)
    b.line((24, 50), (50, 76)).stroke(edge_of("gold"), 15).stroke("gold", 8)
    b.line((34, 66), (18, 82)).stroke(edge_of("wood"), 17).stroke("wood", 9)


@icon
def swords(b):
    half = Brush(100, 100)
    sword(half)
    b.place(half, 50, 50, 0.95)
    b.c.save()
    b.c.translate(100, 0)
    b.c.scale(-1, 1)
    b.place(half, 50, 50, 0.95)
    b.c.restore()


@icon
def shield(b, colour="blue"):
    b.shape((50, 8), (62, 18, 78, 20, 88, 20), (88, 60, 76, 82, 50, 94), (24, 82, 12, 60, 12, 20), (22, 20, 38, 18, 50, 8)).inked(colour, LINE).stroke("steel", 3)
    b.line((50, 22), (50, 80)).stroke(lighter(colour, 0.6), 7)
    b.line((26, 44), (74, 44)).stroke(lighter(colour, 0.6), 7)


@icon
def bow(b):
    b.line((28, 10), (92, 14, 92, 86, 28, 90)).stroke(edge_of("wood"), 14).stroke("wood", 7)
    b.line((28, 10), (28, 90)).stroke("ink", 3)
    b.line((14, 50), (84, 50)).stroke(edge_of("steel"), 7).stroke("steel", 3)
    b.shape((80, 40), (96, 50), (80, 60)).inked("steel", 4)


@icon
def hammer(b):
    b.line((30, 88), (60, 40)).stroke(edge_of("wood"), 18).stroke("wood", 10)
    b.c.save()
    b.c.translate(62, 32)
    b.c.rotate(math.radians(32))
    b.box(-32, -16, 64, 30, 6).inked("steel", LINE)
    b.c.restore()


@icon
def bomb(b):
    b.circle(46, 58, 34).inked("night", LINE)
    b.ellipse(34, 46, 8, 11).fill("white", 0.45)
    b.line((66, 32), (74, 16, 84, 20, 88, 10)).stroke(edge_of("wood"), 9).stroke("sandline", 4)
    b.shape(*star_points(88, 12, 12, 5, 8)).fill("orange")


@icon
def skull(b):
    b.shape((50, 8), (80, 8, 94, 30, 88, 54), (86, 64, 74, 64, 72, 70), (72, 90), (28, 90), (28, 70), (26, 64, 14, 64, 12, 54), (6, 30, 20, 8, 50, 8)).inked("cream", LINE, 0.3, 0.1)
    for x in (34, 66):
        b.ellipse(x, 48, 9, 11).fill("ink")
    b.shape((50, 58), (56, 70), (44, 70)).fill("ink")


# People and buildings

def features(b, x, y, r, brow="wood", side=0.0):
    """Eyes, brows, nose, cheeks and a smile on a face of radius r; side shifts them, for a head that turns away."""
    c = x + r * side
    for dx in (-1, 1):
        b.circle(c + r * 0.52 * dx, y + r * 0.47, r * 0.19).fill("red", 0.3)
        b.ellipse(c + r * 0.36 * dx, y + r * 0.17, r * 0.12, r * 0.17).fill("ink")
        b.circle(c + r * (0.36 * dx - 0.04), y + r * 0.1, r * 0.055).fill("white")
        b.line((c + r * 0.2 * dx, y - r * 0.12), (c + r * 0.3 * dx, y - r * 0.22, c + r * 0.44 * dx, y - r * 0.22, c + r * 0.55 * dx, y - r * 0.1))
        b.stroke(darker(brow, 0.35), r * 0.1)
    b.line((c - r * 0.02, y + r * 0.24), (c - r * 0.16, y + r * 0.46, c - r * 0.04, y + r * 0.5, c + r * 0.09, y + r * 0.44))
    b.stroke(darker("skin", 0.45), r * 0.09)
    b.line((c - r * 0.25, y + r * 0.64), (c - r * 0.12, y + r * 0.78, c + r * 0.12, y + r * 0.78, c + r * 0.25, y + r * 0.64))
    b.stroke(darker("red", 0.45), r * 0.1)


def head(b, x, y, r, hair="wood", helmet=None):
    for side in (-1, 1):
        b.circle(x + r * 0.97 * side, y + r * 0.2, r * 0.2).inked("skin", LINE * 0.7, 0.1, 0.15)
    b.circle(x, y, r).inked("skin", LINE * 0.8, 0.2, 0.05)
    features(b, x, y, r, hair)
    b.shape((x - r, y - r * 0.05), (x - r, y - r * 1.5, x + r, y - r * 1.5, x + r, y - r * 0.05), (x + r * 0.7, y - r * 0.45, x - r * 0.7, y - r * 0.45, x - r, y - r * 0.05)).inked(helmet or hair, LINE * 0.8)


@icon
def person(b, colour="blue", thing="none", helmet="none"):
    """Half a figure with what it carries: sword, bow, hammer, shield, flask, none."""
    b.shape((14, 94), (14, 62, 34, 56, 50, 56), (66, 56, 86, 62, 86, 94)).inked(colour, LINE)
    b.shape((35, 56), (40, 68, 60, 68, 65, 56)).inked(lighter(colour, 0.4), LINE * 0.6)
    head(b, 50, 36, 22, helmet=None if helmet == "none" else helmet)
    if thing != "none":
        put(b, thing, 77, 72, 45)


@icon
def flyer(b, colour="violet"):
    """An owl on its wings."""
    for side in (-1, 1):
        b.shape((50, 40), (50 + side * 26, 8, 50 + side * 46, 10, 50 + side * 48, 34), (50 + side * 43, 42), (50 + side * 38, 40), (50 + side * 34, 50), (50 + side * 28, 47), (50 + side * 24, 57), (50, 64)).inked(lighter(colour, 0.35), LINE)
        b.line((50 + side * 20, 36), (50 + side * 36, 22)).stroke(darker(colour, 0.1), 3, 0.6)
        b.shape((50 + side * 6, 36), (50 + side * 17, 22), (50 + side * 19, 42)).inked(darker(colour, 0.2), LINE * 0.8)
    b.ellipse(50, 60, 21, 28).inked(colour, LINE)
    b.ellipse(50, 71, 12.5, 14).fill("cream", 0.9)
    for x in (42, 50, 58):
        b.line((x - 3, 68), (x, 71), (x + 3, 68)).stroke(darker(colour, 0.1), 1.8)
    for x in (41, 59):
        b.circle(x, 48, 8.5).fill("cream").stroke(edge_of(colour), 2)
        b.circle(x, 48.5, 4.4).fill("ink")
        b.circle(x - 1.4, 46.8, 1.5).fill("white")
    b.shape((46, 54), (54, 54), (50, 62)).inked("ochre", 2)


@icon
def sleeping_owl(b, colour="sandline"):
    """On its branch, for places where nothing happens."""
    b.line((4, 84), (40, 80, 60, 88, 96, 82)).stroke(edge_of("brown"), 11).stroke("brown", 6)
    b.ellipse(90, 75, 9, 5).inked("leaf", 2.5)
    for side in (-1, 1):
        b.shape((50 + side * 12, 28), (50 + side * 24, 14), (50 + side * 25, 36)).inked(darker(colour, 0.25), 3.5)
    b.shape((50, 22), (78, 22, 80, 50, 76, 64), (72, 80, 62, 84, 50, 84), (38, 84, 28, 80, 24, 64), (20, 50, 22, 22, 50, 22)).inked(colour, 4)
    b.ellipse(50, 66, 15, 15).fill("cream", 0.85)
    for side in (-1, 1):
        b.shape((50 + side * 27, 42), (50 + side * 33, 56, 50 + side * 28, 72, 50 + side * 18, 78), (50 + side * 19, 60, 50 + side * 21, 50, 50 + side * 27, 42)).inked(darker(colour, 0.15), 3)
        b.circle(50 + side * 11, 42, 10).fill("cream").stroke(edge_of(colour), 2)
        b.line((50 + side * 17, 42), (50 + side * 14, 47, 50 + side * 8, 47, 50 + side * 5, 42)).stroke("ink", 2.6)
        for dx in (5, 10):
            b.line((50 + side * dx, 82), (50 + side * dx, 87)).stroke(edge_of("ochre"), 5).stroke("ochre", 2.6)
    b.shape((46, 46), (54, 46), (50, 54)).inked("ochre", 1.8)
    for x, y, size in ((78, 20, 11), (88, 9, 8)):
        b.text("z", x, y, size * 1.5, "cream", "wood")


@icon
def house(b, roof="roof", wall="cream"):
    b.box(18, 46, 64, 44, 3).inked(wall, LINE, 0.2, 0.12)
    b.shape((50, 8), (96, 52), (4, 52)).inked(roof, LINE, 0.2, 0.12)
    b.shape((42, 90), (42, 66), (42, 58, 58, 58, 58, 66), (58, 90)).inked("wood", 4)


@icon
def castle(b, roof="roof", wall="stone"):
    b.box(24, 42, 52, 48, 2).inked(wall, LINE)
    for x in (8, 68):
        b.box(x, 34, 24, 56, 2).inked(wall, LINE)
        b.shape((x + 12, 6), (x + 28, 36), (x - 4, 36)).inked(roof, LINE, 0.2, 0.12)
    b.shape((40, 90), (40, 66), (40, 54, 60, 54, 60, 66), (60, 90)).inked("wood", 4)


@icon
def tower(b, roof="roof", wall="stone"):
    b.shape((30, 92), (34, 36), (66, 36), (70, 92)).inked(wall, LINE)
    b.box(24, 26, 52, 16, 3).inked(wall, LINE)
    b.shape((50, 2), (78, 28), (22, 28)).inked(roof, LINE, 0.2, 0.12)
    b.box(45, 52, 10, 18, 5).fill("ink")


@icon
def mill(b, wall="cream"):
    b.shape((30, 92), (38, 38), (62, 38), (70, 92)).inked(wall, LINE)
    b.shape((50, 20), (68, 42), (32, 42)).inked("roof", LINE)
    for turn in (20, 110, 200, 290):
        b.c.save()
        b.c.translate(50, 42)
        b.c.rotate(math.radians(turn))
        b.box(4, -5, 38, 12, 2).inked("parchment", 4)
        b.c.restore()
    b.circle(50, 42, 5).inked("wood", 3)


@icon
def tent(b, colour="ochre"):
    b.shape((50, 12), (94, 88), (6, 88)).inked(colour, LINE)
    b.shape((50, 30), (64, 88), (36, 88)).fill(darker(colour, 0.55))


@icon
def wall(b, colour="stone"):
    for row, y in enumerate((30, 50, 70)):
        for x in range(6 - row % 2 * 14, 94, 29):
            left, right = max(x, 6), min(x + 29, 94)
            if right - left > 4:
                b.box(left, y, right - left, 20, 3).inked(colour, 4)


@icon
def tree(b, colour="leaf"):
    b.box(43, 62, 14, 30, 4).inked("wood", 4)
    for x, y, r in ((32, 48, 22), (68, 48, 22), (50, 30, 24)):
        b.circle(x, y, r).stroke(edge_of(colour), LINE * 2)
    for x, y, r in ((32, 48, 22), (68, 48, 22), (50, 30, 24)):
        b.circle(x, y, r).soft(colour, 0.25, 0.05)


@icon
def barrel(b, colour="wood"):
    b.shape((26, 12), (74, 12), (88, 36, 88, 64, 74, 90), (26, 90), (12, 64, 12, 36, 26, 12)).inked(colour, LINE)
    for y in (28, 70):
        b.line((18, y), (82, y)).stroke(edge_of("steel"), 9).stroke("steel", 5)


# Figures, settings and actions

def thick(b, colour, width=12):
    """The current path as a solid line with an outline."""
    b.stroke(edge_of(colour), width + 2 * LINE - 1).stroke(colour, width)


@icon
def pointer(b, side="up", colour="green"):
    """An arrow with a shaft: more, less, onward."""
    b.c.translate(50, 50)
    b.c.rotate(math.radians({"up": 0, "right": 90, "down": 180, "left": 270}[side]))
    b.c.translate(-50, -50)
    b.shape((50, 6), (90, 52), (67, 52), (67, 92), (33, 92), (33, 52), (10, 52)).inked(colour, LINE + 1)


@icon
def forward(b, colour="gold"):
    for x in (46, 8):
        b.shape((x, 18), (x + 46, 50), (x, 82)).inked(colour, LINE)


@icon
def play(b, colour="cream"):
    b.shape((24, 12), (86, 50), (24, 88)).inked(colour, LINE)


@icon
def cycle(b, colour="green"):
    for start in (205, 25):
        end = math.radians(start + 110)
        b.c.new_path()
        b.c.arc(50, 50, 31, math.radians(start), end)
        thick(b, colour, 11)
        b.shape(*((50 + r * math.cos(a), 50 + r * math.sin(a)) for r, a in ((14, end), (48, end), (35, end + 0.72)))).inked(colour, 4, 0.1, 0)


@icon
def hourglass(b):
    b.shape((28, 14), (72, 14), (72, 38, 56, 42, 56, 50), (56, 58, 72, 62, 72, 86), (28, 86), (28, 62, 44, 58, 44, 50), (44, 42, 28, 38, 28, 14)).inked("sky", LINE)
    b.shape((36, 30), (64, 30), (50, 48)).fill("ochre")
    b.shape((50, 62), (68, 84), (32, 84)).fill("ochre")
    for y in (5, 83):
        b.box(20, y, 60, 12, 5).inked("wood", 4)


@icon
def target(b, colour="red"):
    b.circle(50, 50, 44).inked(colour, LINE)
    for radius, tone in ((31, "cream"), (20, colour), (9, "cream")):
        b.circle(50, 50, radius).fill(tone)


@icon
def blast(b, colour="orange"):
    b.shape(*star_points(50, 50, 47, 28, 9)).inked(colour, LINE)
    b.shape(*star_points(50, 50, 26, 15, 9)).fill(lighter("gold", 0.4))


@icon
def boot(b, colour="brown"):
    b.shape((26, 12), (62, 12), (60, 52), (74, 60, 92, 62, 92, 84), (24, 84)).inked(colour, LINE)
    b.box(20, 8, 48, 18, 5).inked("lightwood", 4)
    b.box(22, 80, 72, 11, 4).inked("darkwood", 4)


@icon
def helmet(b, colour="steel"):
    b.shape((46, 22), (40, 0, 76, 0, 84, 22), (70, 14, 60, 16, 56, 24)).inked("red", 4)
    b.shape((16, 90), (8, 40, 22, 20, 50, 20), (78, 20, 92, 40, 84, 90), (50, 96)).inked(colour, LINE, 0.4, 0.25)
    b.shape((26, 50), (74, 50), (72, 62), (56, 66), (56, 92), (44, 92), (44, 66), (28, 62)).fill("ink")


@icon
def sack(b, colour="brown"):
    b.shape((38, 32), (26, 8), (50, 14), (74, 8), (62, 32)).inked(colour, LINE)
    b.shape((38, 32), (62, 32), (96, 56, 100, 92, 50, 92), (0, 92, 4, 56, 38, 32)).inked(colour, LINE)
    b.line((36, 33), (64, 33))
    thick(b, "gold", 4)


@icon
def anvil(b):
    b.shape((4, 28), (94, 24), (94, 46), (72, 50, 66, 64, 80, 74), (84, 86), (26, 86), (30, 74), (44, 66, 42, 54, 32, 50), (16, 48, 8, 40, 4, 28)).inked("grey", LINE, 0.5, 0.3)


@icon
def shovel(b):
    b.line((82, 16), (44, 56))
    thick(b, "lightwood", 8)
    b.shape((36, 42), (58, 64), (46, 84, 28, 92, 9, 91), (8, 72, 16, 54, 36, 42)).inked("steel", LINE)


@icon
def book(b, colour="red"):
    b.box(18, 20, 68, 72, 7).inked("cream", LINE)
    b.box(14, 8, 72, 70, 7).inked(colour, LINE)
    b.shape(*star_points(53, 45, 21, 10)).fill("gold")
    b.line((26, 12), (26, 74)).stroke(darker(colour, 0.35), 4)


@icon
def quill(b):
    b.shape((24, 72), (22, 36, 54, 10, 92, 8), (88, 44, 66, 74, 24, 72)).inked("cream", LINE)
    b.line((10, 92), (30, 60, 50, 42, 70, 28)).stroke(edge_of("wood"), 6)


@icon
def chart(b):
    """A map with the way to a goal."""
    b.shape((8, 20), (36, 12), (64, 20), (92, 12), (92, 80), (64, 88), (36, 80), (8, 88)).inked("parchment", LINE)
    b.line((20, 70), (34, 40, 48, 76, 60, 50)).stroke("wood", 5)
    for way in (1, -1):
        b.line((64, 38 - 8 * way), (80, 38 + 8 * way)).stroke("red", 7)


@icon
def medal(b, colour="gold"):
    for side in (-1, 1):
        b.shape((50 + side * 34, 6), (50 + side * 10, 6), (50 - side * 10, 46), (50 + side * 14, 46)).inked("red" if side > 0 else "blue", 4)
    b.circle(50, 64, 29).inked(colour, LINE)
    b.shape(*star_points(50, 65, 18, 8)).fill(lighter(colour, 0.6))


@icon
def clover(b, colour="green"):
    b.line((50, 50), (56, 72, 64, 84, 76, 92))
    thick(b, darker(colour, 0.2), 4)
    for x, y in ((32, 28), (68, 28), (32, 62), (68, 62)):
        b.circle(x, y, 20).inked(colour, LINE)
    b.circle(50, 45, 12).fill(colour)


@icon
def eye(b):
    b.shape((5, 50), (30, 14, 70, 14, 95, 50), (70, 86, 30, 86, 5, 50)).inked("cream", LINE)
    b.circle(50, 50, 20).inked("blue", 4)
    b.circle(50, 50, 8).fill("ink")


@icon
def music(b, colour="violet"):
    b.line((38, 74), (38, 22), (80, 12), (80, 64))
    thick(b, colour, 8)
    for x, y in ((26, 76), (68, 66)):
        b.ellipse(x, y, 17, 14).inked(colour, LINE)


@icon
def horn(b, colour="ochre"):
    b.shape((8, 36), (26, 36), (54, 12), (54, 88), (26, 64), (8, 64)).inked(colour, LINE)
    for radius in (20, 38):
        b.c.new_path()
        b.c.arc(52, 50, radius, -0.7, 0.7)
        thick(b, "cream", 4)


@icon
def globe(b):
    b.circle(50, 50, 43).inked("water", LINE)
    b.shape((24, 24), (36, 12, 54, 12, 52, 28), (40, 36, 52, 46, 38, 52), (20, 50, 14, 36, 24, 24)).inked("grass", 3)
    b.shape((58, 50), (70, 36, 90, 44, 84, 62), (78, 80, 62, 88, 58, 76), (62, 64, 50, 62, 58, 50)).inked("grass", 3)


@icon
def signal(b):
    for number in range(3):
        b.box(10 + number * 28, 62 - number * 26, 22, 28 + number * 26, 5).inked("cream", LINE)


@icon
def share(b, colour="blue"):
    b.line((74, 22), (26, 50), (74, 78))
    thick(b, "cream", 5)
    for x, y in ((74, 22), (26, 50), (74, 78)):
        b.circle(x, y, 16).inked(colour, LINE)


@icon
def dustbin(b):
    b.shape((22, 30), (78, 30), (72, 92), (28, 92)).inked("steel", LINE)
    b.box(38, 8, 24, 14, 5).inked("steel", 4)
    b.box(14, 18, 72, 14, 5).inked("steel", LINE)
    for x in (38, 50, 62):
        b.line((x, 44), (x, 80)).stroke(darker("steel", 0.4), 4)


@icon
def sign(b, text="?", colour="blue"):
    """A letter or a short word on a disc."""
    b.circle(50, 50, 44).inked(colour, LINE)
    b.text(text, 50, 50, min(72, 125 / len(text)))


# Icons made of others, each named with its arguments: "pointer:up:green"

def put(b, thing, x, y, side):
    """Draws a shape on a square with its middle on (x, y)."""
    name, *arguments = thing.split(":")
    scale = math.hypot(*b.c.user_to_device_distance(1, 0))
    inner = Brush(side * scale, side * scale)
    SHAPES[name](inner, *arguments)
    b.place(inner, x, y, 1 / scale)


@icon
def pair(b, main, small):
    """A thing with a small sign at its lower right."""
    put(b, main, 44, 44, 88)
    put(b, small, 72, 72, 56)


@icon
def heap(b, thing):
    """Three of a kind."""
    for x, y in ((50, 32), (30, 66), (70, 68)):
        put(b, thing, x, y, 60)


@icon
def crowd(b, *things):
    """Side by side, the last in front."""
    for thing, (x, y, side) in zip(things, ((30, 42, 62), (70, 42, 62), (50, 60, 78))[-len(things):]):
        put(b, thing, x, y, side)


@shape
def on_button(b, colour, thing):
    SHAPES["round_button"](b, colour)
    put(b, thing, b.width / 2, b.height / 2 - 1.5, b.width * 0.64)


@shape
def portrait(b, colour, thing):
    """A thing before a lit ground, for cards."""
    w, h = b.width, b.height
    b.box(0, 0, w, h, 7).fade(darker(colour, 0.08), lighter(colour, 0.35)).glow(w / 2, h * 0.42, min(w, h) * 0.6, "cream", 0.8)
    put(b, thing, w / 2, h * 0.45, min(w, h) * 0.88)


RESOURCES = {0: "ruby", 1: "coin", 2: "bread", 17: "trophy", 26: "sand", 50: "rune"}


@shape
def resource(b, number="1"):
    """A resource by its number; one without a picture of its own is a coloured crystal."""
    number = int(number)
    if number in RESOURCES:
        SHAPES[RESOURCES[number]](b)
    else:
        tones = ("violet", "blue", "green", "orange", "steel", "leaf", "water", "bronze")
        (crystal, rune, flask)[number % 3](b, tones[number % len(tones)])
