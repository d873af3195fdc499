from icons import icon, put
from paint import darker, edge_of
from skin import shape


@icon
def chest_part(b, part, colour):
    """The box, the lid or the open lid of a chest: laid over each other they make a whole one."""
    seam = 44
    b.c.rectangle(*((0, seam, 100, 100 - seam) if part == "box" else (0, 0, 100, seam + 3)))
    b.c.clip()
    put(b, f"chest:{colour}:{'open' if part == 'open' else 'closed'}", 50, 50, 100)


@shape
def tier_frame(b, colour):
    b.box(14, 14, b.width - 28, b.height - 28, 12).stroke(edge_of(colour), 18).stroke(colour, 12)


@icon
def cart_badge(b):
    """A flat sign: this goes to the cart by the road."""
    b.circle(50, 50, 47).fill("cream").circle(50, 50, 42).fill(darker("green", 0.25))
    b.shape((16, 34), (78, 34), (70, 60), (26, 60)).fill("cream")
    b.line((76, 37), (90, 30)).stroke("cream", 6)
    for x in (36, 61):
        b.circle(x, 67, 11).fill(darker("green", 0.25)).circle(x, 67, 8).fill("cream")
