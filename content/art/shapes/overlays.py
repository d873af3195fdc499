from icons import icon, put
from paint import edge_of
from skin import shape


@shape
def balloon(b, colour="cream", thing=None):
    """Round, with a tip that points down at what it speaks of."""
    r = b.width / 2
    for inset, paint in ((1, edge_of("wood")), (4, colour)):
        b.circle(r, r, r - inset).fill(paint)
        b.shape((r - 14 + inset, 2 * r - 9), (r + 14 - inset, 2 * r - 9), (r, b.height - 2 * inset + 1)).fill(paint)
    if thing:
        put(b, thing, r, r, b.width * 0.66)


@shape
def caption_bubble(b, colour="cream"):
    """Flat between its round ends and its tip, so that those stretches can be repeated."""
    w, h = b.width, b.height
    for inset, paint in ((1, edge_of("wood")), (3.5, colour)):
        b.box(inset, inset, w - 2 * inset, h - 10 - 2 * inset, 12 - inset).fill(paint)
        b.shape((w / 2 - 12 + inset, h - 14), (w / 2 + 12 - inset, h - 14), (w / 2, h - 2 * inset + 1)).fill(paint)


@icon
def net(b):
    b.circle(50, 50, 42).fill("parchment")
    for offset, reach in ((-24, 33), (-8, 41), (8, 41), (24, 33)):
        b.line((50 + offset, 50 - reach), (50 + offset, 50 + reach)).stroke("darkwood", 4)
        b.line((50 - reach, 50 + offset), (50 + reach, 50 + offset)).stroke("darkwood", 4)
    b.circle(50, 50, 42).stroke("wood", 8)
