from icons import LINE, icon, put, star_points
from paint import darker, edge_of, lighter
from skin import shape

GRADES = {"01": "bronze", "02": "silver", "03": "gold"}


@icon
def perk(b, grade, thing):
    """A seal that becomes finer with its grade."""
    colour = GRADES[grade]
    b.shape(*star_points(50, 48, 47, 41, 16)).inked(colour, LINE, 0.4, 0.1)
    b.circle(50, 48, 33).soft(darker(colour, 0.35), 0.1, 0.2).stroke(lighter(colour, 0.5), 2)
    put(b, thing, 50, 47, 56)
    for i in range(int(grade)):
        b.shape(*star_points(50 + 21 * (i - (int(grade) - 1) / 2), 87, 12, 5.5)).inked("cream", 2)


@shape
def book_cover(b):
    """Leather with a gilded line."""
    w, h = b.width, b.height
    b.box(1, 1, w - 2, h - 2, 16).fill(edge_of("roof"))
    b.box(3, 3, w - 6, h - 6, 14).fade(lighter("roof", 0.08), darker("roof", 0.22), 3, h)
    b.box(14, 14, w - 28, h - 28, 9).stroke("gold", 3, 0.9)
    b.box(20, 20, w - 40, h - 40, 6).stroke("gold", 1.2, 0.6)


@shape
def book_page(b):
    """Its left edge disappears in the fold."""
    w, h = b.width, b.height
    b.box(0, 1, w - 1, h - 2, 5).fill(edge_of("parchment"), 0.8)
    b.box(0, 2.5, w - 3, h - 5, 4).fill("paper")
    for i in range(12):
        b.box(i * 2, 2.5, 2, h - 5).fill("ink", 0.22 * (1 - i / 12) ** 2)


@shape
def book_side(b):
    """The open cover, seen from the reader's place: its far edge comes towards him."""
    w, h = b.width, b.height
    narrow = h / 8
    b.shape((0, 2), (w, narrow), (w, h - narrow), (0, h - 2)).fill(edge_of("roof"))
    b.shape((8, 12), (w, narrow + 6), (w, h - narrow - 6), (8, h - 12)).fade(darker("parchment", 0.25), darker("parchment", 0.1), 0, h)
    for i in range(12):
        b.shape((w - 2 * i - 2, narrow), (w - 2 * i, narrow), (w - 2 * i, h - narrow), (w - 2 * i - 2, h - narrow)).fill("ink", 0.3 * (1 - i / 12) ** 2)


@shape
def book_corner(b):
    """A brass fitting for the upper right corner."""
    w, h = b.width, b.height
    b.shape((10, 2), (w - 16, 2), (w - 8, 2, w - 2, 8, w - 2, 16), (w - 2, h - 10), (w - 20, h - 34), (w - 26, 26), (34, 20)).inked("gold", 2.5, 0.35, 0.2)
    b.circle(w - 20, 20, 6).inked(lighter("gold", 0.3), 2)


@shape
def bookmark(b, colour):
    """A ribbon that comes out from between the pages."""
    w, h = b.width, b.height
    b.shape((0, 4), (w - 4, 4), (w - 24, h / 2), (w - 4, h - 8), (0, h - 8)).inked(colour, 2.5, 0.25, 0.12)
    b.line((0, 12), (w - 18, 12)).stroke(lighter(colour, 0.5), 2, 0.7)
    b.line((0, h - 16), (w - 18, h - 16)).stroke(lighter(colour, 0.5), 2, 0.7)


@icon
def perk_book(b):
    """With its three bookmarks."""
    for i, colour in enumerate(("red", "blue", "green")):
        b.shape((60, 18 + 22 * i), (96, 18 + 22 * i), (88, 26 + 22 * i), (96, 34 + 22 * i), (60, 34 + 22 * i)).inked(colour, 4)
    b.box(12, 14, 68, 78, 6).inked("cream", LINE)
    b.box(8, 6, 70, 78, 7).inked("roof", LINE)
    b.line((20, 10), (20, 80)).stroke(darker("roof", 0.35), 4)
    b.shape(*star_points(49, 45, 21, 10)).fill("gold")
