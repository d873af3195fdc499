from paint import lighter
from skin import shape


@shape
def inset_bar(b, colour):
    """A filling that is as large as its background, and leaves that one's rim clear."""
    w, h = b.width - 14, b.height - 8
    b.box(7, 4, w, h, 4).fade(lighter(colour, 0.35), colour)
    b.box(10, 4 + h * 0.18, w - 6, h * 0.22, 2).fill("white", 0.35)
