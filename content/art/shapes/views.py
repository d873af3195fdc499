from icons import put
from skin import shape


@shape
def sign_post(b, colour, thing=None):
    """A pole with a hanging banner; it stands in the middle of the lower edge."""
    w, h = b.width, b.height
    b.ellipse(w / 2, h - 6, w * 0.26, 5).fill("shade", 0.25)
    b.box(w / 2 - 3, 4, 6, h - 10, 3).inked("wood", 1.6)
    b.shape((8, 12), (w - 8, 12), (w - 8, h * 0.66), (w / 2, h * 0.57), (8, h * 0.66)).inked(colour, 2)
    b.box(4, 8, w - 8, 6, 3).inked("darkwood", 1.6)
    if thing:
        put(b, thing, w / 2, h * 0.36, w * 0.55)


@shape
def grave(b, number):
    w, h = b.width, b.height
    b.ellipse(w / 2, h - 8, w * 0.44, 6).inked("brown", 1.2)
    if number == "1":
        b.box(w / 2 - 2.5, 3, 5, h - 11, 1).inked("lightwood", 1.4)
        b.box(w / 2 - 9, 9, 18, 5, 1).inked("lightwood", 1.4)
        return
    width, top = (18, 6) if number == "2" else (22, 11)
    b.box((w - width) / 2, top, width, h - 8 - top, 7).inked("stone", 1.4)
    b.line((w / 2 - 4, top + 8), (w / 2 + 4, top + 8)).stroke("ink", 1.4, 0.5)


@shape
def small_bar(b, colour, alpha="1", inset="0"):
    """A part of a health bar, which is tinted and stretched; lit along its upper edge."""
    inset = float(inset)
    b.box(inset, inset, b.width - 2 * inset, b.height - 2 * inset, 3).fill(colour, float(alpha))
    if not inset:
        b.box(0, b.height * 0.55, b.width, b.height * 0.45, 2.4).fill("shade", 0.18)
