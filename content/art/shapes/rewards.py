from icons import icon, put
from paint import edge_of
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
