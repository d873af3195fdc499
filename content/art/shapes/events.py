"""What the items of the player's stores are: each shows the thing that its name tells."""

from icons import LINE, icon, put, thick
from paint import darker, edge_of, lighter


@icon
def golden_horn(b):
    """Gold pours out of it."""
    put(b, "war_horn:gold", 45, 55, 84)
    for x, y in ((74, 18), (84, 38), (66, 36)):
        put(b, "coin", x, y, 30)


@icon
def bread_basket(b):
    b.line((18, 54), (20, -4, 80, -4, 82, 54))
    thick(b, "lightwood", 7)
    for x, y, side in ((34, 44, 42), (66, 44, 42), (50, 36, 46)):
        put(b, "bread", x, y, side)
    b.shape((8, 50), (92, 50), (80, 92), (20, 92)).inked("lightwood", LINE)
    for y in (63, 77):
        b.line((14, y), (86, y)).stroke(darker("lightwood", 0.35), 3)
    for x in (28, 43, 57, 72):
        b.line((x, 53), (x + (50 - x) * 0.14, 89)).stroke(darker("lightwood", 0.35), 3)


@icon
def desert_wind(b):
    """Blows a dune together."""
    put(b, "sand", 50, 60, 92)
    for y, curl in ((24, 74), (41, 87), (58, 68)):
        b.line((12, y), (curl - 18, y), (curl, y, curl, y - 15, curl - 12, y - 13))
        thick(b, "sky", 5)


@icon
def drum(b):
    for x0, x1 in ((20, 62), (80, 38)):
        b.line((x0, 11), (x1, 32))
        thick(b, "lightwood", 5)
    b.shape((10, 38), (90, 38), (90, 78), (90, 100, 10, 100, 10, 78)).inked("red", LINE)
    b.line((12, 50), (24, 88), (38, 56), (50, 94), (62, 56), (76, 88), (88, 50)).stroke(edge_of("gold"), 7).stroke("gold", 4)
    b.ellipse(50, 38, 41, 16).inked("gold", LINE)
    b.ellipse(50, 37, 33, 11).fill("cream")


@icon
def mug_of_brew(b):
    b.line((70, 44), (94, 38, 94, 84, 70, 78))
    thick(b, "wood", 8)
    b.box(16, 30, 58, 64, 8).inked("lightwood", LINE)
    for x in (30, 45, 60):
        b.line((x, 36), (x, 90)).stroke(darker("lightwood", 0.3), 3)
    for y in (46, 80):
        b.line((18, y), (72, y)).stroke(edge_of("steel"), 9).stroke("steel", 5)
    foam = (22, 28, 12), (40, 20, 15), (60, 24, 13), (72, 32, 9), (26, 42, 7)
    for x, y, radius in foam:
        b.circle(x, y, radius).stroke(edge_of("cream"), LINE * 1.6)
    for x, y, radius in foam:
        b.circle(x, y, radius).soft(lighter("cream"), 0.3, 0.05)
