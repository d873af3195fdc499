from paint import darker, edge_of, lighter
from skin import shape


@shape
def quest_pill(b, colour="gold"):
    """A bar that stands upright, or the groove for it."""
    w, h = b.width, b.height
    if colour == "wood":
        b.box(1, 1, w - 2, h - 2, w / 2 - 1).fill(edge_of("wood"))
        b.box(4, 4, w - 8, h - 8, w / 2 - 4).fill(darker("wood", 0.5))
        return
    b.box(0, 0, w, h, w / 2).fill(colour)
    b.box(w * 0.22, w * 0.4, w * 0.2, h - w * 0.8, w * 0.1).fill(lighter(colour, 0.5))
