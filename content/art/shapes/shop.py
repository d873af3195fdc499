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


def _workman(b, shirt, apron):
    """Half a smiling figure, large enough for a face; hat and tool are the caller's."""
    thin = LINE * 0.4
    b.shape((8, 98), (10, 72, 24, 62, 44, 62), (64, 62, 78, 72, 80, 98)).inked(shirt, thin)
    for x in (27, 56):
        b.box(x, 64, 5, 18, 2).inked(apron, thin * 0.6)
    b.box(25, 79, 38, 19, 3).inked(apron, thin)
    for side in (-1, 1):
        b.circle(44 + side * 14.5, 83, 1.6).fill("gold")
        b.circle(44 + side * 19, 46, 4).inked("skin", thin * 0.8)
    b.ellipse(44, 45, 19, 21).inked("skin", thin, 0.2, 0.05)
    b.shape((36, 55), (52, 55), (50, 63, 38, 63, 36, 55)).fill("roof")
    for side in (-1, 1):
        x = 44 + side * 7.5
        b.circle(x, 42, 3).fill("white")
        b.circle(x + 0.6, 42.3, 1.7).fill("ink")
        b.line((x - side * 3, 36.5), (x + side * 4, 37.2)).stroke("darkwood", 1.6)
        b.shape((44, 50), (44 + side * 6, 48, 44 + side * 12, 51, 44 + side * 14, 56), (44 + side * 8, 57, 44 + side * 3, 56, 44, 54)).inked("wood", thin * 0.5)
    b.ellipse(44, 48, 3.8, 3.2).inked("skin", thin * 0.6)
    return thin


@icon
def builder(b):
    thin = _workman(b, "ochre", "wood")
    b.shape((24, 32), (24, 8, 64, 8, 64, 32)).inked("roof", thin)
    b.box(21, 28, 46, 6, 3).inked("roof", thin)
    b.box(81, 48, 6, 48, 2).inked("wood", thin)
    b.box(71, 38, 26, 15, 3).inked("steel", thin)
    b.ellipse(83, 82, 8, 7).inked("skin", thin)


@icon
def farmer(b):
    thin = _workman(b, "cream", "blue")
    b.ellipse(44, 28, 33, 6).inked("gold", thin)
    b.shape((28, 27), (29, 6, 59, 6, 60, 27)).inked("gold", thin)
    b.box(28.5, 22, 31, 4, 1).fill("roof")
    put(b, "clover", 80, 62, 38)
    b.ellipse(82, 85, 8, 7).inked("skin", thin)


@shape
def strike(b):
    """Crosses out an old price."""
    b.line((4, b.height - 5), (b.width - 4, 5)).stroke("red", b.height / 6)


@shape
def rounded(b):
    """White, with the corners of a card: to be tinted."""
    b.box(0, 0, b.width, b.height, 10).fill("white")
