from icons import put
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
        b.box(inset, inset, w - 2 * inset, h - 10 - 2 * inset, 8 - inset).fill(paint)
        b.shape((w / 2 - 11 + inset, h - 14), (w / 2 + 11 - inset, h - 14), (w / 2, h - 2 * inset + 1)).fill(paint)
