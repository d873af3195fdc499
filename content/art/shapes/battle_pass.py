import math

import cairo

from icons import icon, star_points
from paint import edge_of, lighter, mix
from skin import shape


@shape
def stone_wall(b):
    """Four courses of blocks that continue on all sides."""
    w, h = b.width, b.height
    b.box(0, 0, w, h).fill("8b7d6c")
    course, length = h / 4, w / 4
    for row in range(4):
        for number in range(-1, 5):
            x = number * length + (row % 2) * length / 2
            tone = mix("a5967f", "b9ab92", ((number % 4) * 3 + row * 5) % 7 / 6)
            b.box(x + 2, row * course + 2, length - 4, course - 4, 7).fill(tone)
            b.box(x + 5, row * course + 5, length - 10, 3, 2).fill("white", 0.18)


@shape
def banner_end(b, colour):
    """The left end of a banner, and a little of its middle."""
    w, h = b.width, b.height
    b.c.rectangle(0, 0, w, h)
    b.c.clip()
    b.shape((2, 4), (w + 20, 4), (w + 20, h - 4), (2, h - 4), (22, h / 2)).fill(edge_of(colour))
    b.shape((8, 7), (w + 20, 7), (w + 20, h - 7), (8, h - 7), (26, h / 2)).fade(lighter(colour, 0.25), colour)
    for y in (11, h - 11):
        b.line((20, y), (w + 20, y)).stroke(lighter(colour, 0.55), 2)


@shape
def sweep(b):
    """A bright edge with a trail behind it."""
    pattern = cairo.LinearGradient(0, 0, b.width, 0)
    for stop, alpha in ((0, 0), (0.6, 0.35), (0.92, 1), (1, 0)):
        pattern.add_color_stop_rgba(stop, 1, 0.93, 0.6, alpha)
    b.c.set_source(pattern)
    b.c.paint()


@shape
def stripes(b):
    """Slanted, and continuing to all sides."""
    w, h = b.width, b.height
    b.c.rectangle(0, 0, w, h)
    b.c.clip()
    for x in range(-2, 4):
        b.shape((x * w, h), (x * w + w / 2, h), (x * w + w * 1.5, 0), (x * w + w, 0)).fill("cream", 0.16)


@shape
def tick(b, colour):
    b.box(0, 0, b.width, b.height, 2).fill(edge_of(colour))
    b.box(1.5, 1.5, b.width - 3, b.height - 3, 1).fill(colour)


@shape
def track(b, colour):
    """A bar with borders of six units, for pieces that are cut off at their ends."""
    w, h = b.width, b.height
    b.box(0, 0, w, h, 8).fill(edge_of(colour))
    b.box(2.5, 2.5, w - 5, h - 5, 6).fade(lighter(colour, 0.4), colour)


@icon
def seal(b, colour="violet"):
    """What tasks of the battle pass pay."""
    corners = [(50 + 46 * math.cos(math.radians(a)), 50 + 46 * math.sin(math.radians(a))) for a in range(-90, 270, 60)]
    b.shape(*corners).inked(colour, 5, 0.35, 0.15)
    b.shape(*((50 + (x - 50) * 0.74, 50 + (y - 50) * 0.74) for x, y in corners)).stroke(lighter(colour, 0.6), 3)
    b.shape(*star_points(50, 52, 24, 11)).fill("cream")


@icon
def ticket(b, colour="gold"):
    """The gold pass."""
    b.c.save()
    b.c.translate(50, 50)
    b.c.rotate(math.radians(-14))
    b.c.translate(-50, -50)
    b.shape((4, 24), (96, 24), (96, 40), (86, 44, 86, 56, 96, 60), (96, 76), (4, 76), (4, 60), (14, 56, 14, 44, 4, 40)).inked(colour, 5, 0.45, 0.1)
    b.line((26, 30), (26, 70)).stroke(edge_of(colour), 2.5, 0.5)
    b.shape(*star_points(60, 52, 20, 9)).fill("cream").stroke(edge_of(colour), 2)
    b.c.restore()


@icon
def torch(b):
    b.shape((42, 52), (58, 52), (53, 98), (47, 98)).inked("wood", 4)
    b.box(34, 44, 32, 12, 4).inked("steel", 4)


@shape
def ivy(b):
    """Grows along a joint of the wall."""
    w, h = b.width, b.height
    b.line((2, h * 0.4), (w * 0.3, h * 0.1, w * 0.6, h * 0.8, w - 3, h * 0.45)).stroke("6f7f45", 2)
    for number in range(11):
        x = 6 + number * (w - 12) / 10
        y = h * (0.42 + 0.16 * math.sin(number * 1.9)) + (4 if number % 2 else -3)
        size = 3.4 + number % 3 * 0.8
        b.shape((x - size, y), (x - size, y - size, x + size, y - size, x + size, y), (x + size * 0.6, y + size * 0.8, x, y + size * 1.2, x, y + size * 1.4), (x, y + size * 1.2, x - size * 0.6, y + size * 0.8, x - size, y))
        b.fill(("leaf", "86ad45", "6c9a4c")[number % 3]).stroke(edge_of("leaf"), 1)
