import random

from paint import darker
from skin import shape


@shape
def light_beam(b, colour="cream"):
    """It stands on its lower edge and is lost towards the top."""
    w, h = b.width, b.height
    for row in range(h):
        for inset in (0, w * 0.2, w * 0.38):
            b.box(inset, row, w - 2 * inset, 1).fill(colour, 0.4 * row / h)


@shape
def light_line(b, colour="sky"):
    """Made to be stretched sideways."""
    w, h = b.width, b.height
    for share, tone, alpha in ((1, colour, 0.3), (0.6, colour, 0.7), (0.3, "white", 1)):
        b.box(0, h * (1 - share) / 2, w, h * share).fill(tone, alpha)


@shape
def light_cap(b, colour="sky"):
    """The left end of such a line."""
    w, h = b.width, b.height
    for share, tone, alpha in ((1, colour, 0.3), (0.6, colour, 0.7), (0.3, "white", 1)):
        b.circle(w, h / 2, h * share / 2).fill(tone, alpha)


@shape
def heath(b, colour, *patches):
    """Open ground that joins itself on all four sides."""
    w, h = b.width, b.height
    chance = random.Random(colour)

    def spots(count):
        for _ in range(count):
            x, y, luck = chance.uniform(0, w), chance.uniform(0, h), chance.random()
            yield from ((x + dx, y + dy, luck) for dx in (-w, 0, w) for dy in (-h, 0, h))

    b.box(0, 0, w, h).fill(colour)
    for x, y, luck in spots(60):
        b.c.save()
        b.c.translate(x, y)
        b.c.scale(1, 0.5)
        b.circle(0, 0, 70).glow(0, 0, 70, patches[int(luck * len(patches))], 0.3)
        b.c.restore()
    for x, y, luck in spots(36):
        b.line((x - 4, y - 4), (x, y), (x + 1, y - 6 - luck * 2), (x + 2, y), (x + 6, y - 4)).stroke(darker(colour, 0.2), 1.2, 0.6)
