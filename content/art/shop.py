from icons import LINE, icon, put
from skin import shape


@icon
def pearl(b):
    b.circle(50, 50, 40).inked("e9e2f2", LINE, 0.6, 0.2)
    b.ellipse(37, 34, 13, 9).fill("white", 0.9)


@icon
def filled(b, vessel, thing):
    """A sack, a barrel or a chest, with what it holds heaped up before it."""
    put(b, vessel, 50, 44, 86)
    for x, y in ((24, 78), (76, 78), (50, 82)):
        put(b, thing, x, y, 36)


@shape
def strike(b):
    """Crosses out an old price."""
    b.line((4, b.height - 3), (b.width - 4, 3)).stroke("red", 3)


@shape
def rounded(b):
    """White, with the corners of a card: to be tinted."""
    b.box(0, 0, b.width, b.height, 10).fill("white")
