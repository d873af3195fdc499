"""Those who speak to the player. They stand upright on a ground of 100 x 120 units, with their feet at 114."""

import math

from icons import star_points
from paint import darker, edge_of, lighter
from skin import shape


def speaker(function):
    def draw(b, *arguments):
        b.c.scale(b.width / 100, b.height / 120)
        b.relief = 7
        b.ellipse(50, 114, 36, 5).fill("shade", 0.3)
        function(b, *arguments)
    draw.__name__, draw.__module__ = function.__name__, function.__module__
    return shape(draw)


THIN = 1.7


def _limb(b, colour, width, *points):
    """A sleeve or a leg along a line."""
    b.line(*points).stroke(edge_of(colour), width + 2 * THIN).stroke(colour, width)
    b.c.translate(-width * 0.16, -width * 0.16)
    b.stroke(lighter(colour, 0.3), width * 0.35, 0.6)
    b.c.translate(width * 0.16, width * 0.16)


def _hand(b, x, y, colour="skin", pointing=False):
    if pointing:
        b.line((x, y), (x - 5, y - 9)).stroke(edge_of(colour), 3 + THIN * 1.6).stroke(lighter(colour, 0.15), 3)
    b.circle(x, y, 5.2).inked(colour, THIN)
    for step in (-1, 1):
        b.line((x + step * 1.6, y + 0.5), (x + step * 1.6, y + 4)).stroke(darker(colour, 0.35), 0.8)


def _eyes(b, y, apart, mood, iris="5a83a8", brow="cream"):
    for side in (-1, 1):
        x = 50 + side * apart
        wide = 1.25 if mood == "scared" else 1
        b.ellipse(x, y, 4.2 * wide, 4.8 * wide).fill("white").stroke("ink", 1)
        b.circle(x + 0.7, y + 0.5, 2.9).fill(iris)
        b.circle(x + 0.7, y + 0.5, 1.7).fill("ink")
        b.circle(x - 0.4, y - 0.9, 1.1).fill("white")
        if mood == "angry":
            b.shape((x - 6, y - 6), (x + 6, y - 6), (x + 5, y - 2.4 + side * 1.6), (x - 5, y - 2.4 - side * 1.6)).fill(darker("skin" if brow == "cream" else "leaf", 0.12))
        inner, outer = {"angry": (-4.0, -8.5), "scared": (-10.5, -7)}.get(mood, (-7.6, -7))
        b.line((x - side * 4.5, y + inner), (x, y + inner - 1.8, x + side * 3, y + outer - 1.2, x + side * 5.5, y + outer + 1.2))
        b.stroke(edge_of(brow), 4.4).stroke(brow, 2.8)


def _staff(b, x, top):
    b.line((x, 113), (x + 1.5, 80, x - 1.5, 50, x, top + 14)).stroke(edge_of("wood"), 5.4).stroke("lightwood", 3)
    b.circle(x, top + 3, 15).glow(x, top + 3, 15, "sky", 1)
    b.line((x, top + 16), (x - 14, top + 12, x - 13, top - 8, x, top - 8), (x + 11, top - 8, x + 12, top + 5, x + 8, top + 8))
    b.stroke(edge_of("wood"), 5.4).stroke("lightwood", 3)
    b.shape((x, top - 4), (x + 4.4, top + 2), (x, top + 9), (x - 4.4, top + 2)).inked("66c5ea", 1.2, 0.5, 0.05)


def _stars(b, *places):
    for x, y, r in places:
        b.shape(*star_points(x, y, r, r * 0.45)).fill("gold")


@speaker
def wizard(b, mood="smile"):
    _staff(b, 87, 24)
    for x in (41, 60):
        b.ellipse(x, 111, 8.5, 4.5).inked("darkwood", THIN)
    b.shape((36, 64), (26, 82, 22, 96, 19, 108), (38, 113, 62, 113, 81, 108), (78, 96, 74, 82, 64, 64)).inked("4f86b8", THIN * 1.2)
    for x, bend in ((33, 30), (67, 70), (50, 50)):
        b.line((x, 92), (bend, 100, bend, 104, bend, 108)).stroke(darker("4f86b8", 0.45), 1.4, 0.6)
    b.line((20.5, 104.5), (38, 109.5, 62, 109.5, 79.5, 104.5)).stroke("gold", 2.6)
    b.line((27, 88), (42, 93, 58, 93, 73, 88)).stroke(edge_of("gold"), 6).stroke("gold", 3.6)
    # The arm with the staff, and the one that speaks.
    _limb(b, "4f86b8", 11, (64, 70), (74, 74), (82, 76))
    _hand(b, 87, 76)
    elbow, hand = {"smile": ((20, 78), (12, 62)), "angry": ((20, 80), (13, 66)), "scared": ((22, 84), (28, 66))}[mood]
    _limb(b, "4f86b8", 11, (36, 70), elbow, ((elbow[0] * 0.4 + hand[0] * 0.6), (elbow[1] * 0.4 + hand[1] * 0.6)))
    if mood != "scared":
        _hand(b, *hand, pointing=mood == "angry")
    for side in (-1, 1):
        b.circle(50 + side * 18.5, 51, 4).inked("skin", THIN)
    b.ellipse(50, 49, 18.5, 18).inked("skin", THIN)
    for side in (-1, 1):
        b.circle(50 + side * 11.5, 55, 4.2).fill("red", 0.32)
    b.shape((31, 50), (33, 58, 40, 57, 50, 58), (60, 57, 67, 58, 69, 50), (74, 66, 68, 80, 60, 88), (56, 92, 52, 96, 49, 100), (47, 94, 42, 92, 38, 87), (31, 80, 26, 66, 31, 50)).inked("f4efe2", THIN)
    for x, low in ((38, 78), (45, 88), (55, 87), (62, 77)):
        b.line((x, 68), (x + (50 - x) * 0.1, 74, x + (50 - x) * 0.2, 78, x + (50 - x) * 0.3, low)).stroke("cdc3ae", 1.3)
    if mood == "smile":
        b.shape((43, 64.5), (57, 64.5), (56, 73, 44, 73, 43, 64.5)).fill("8e3b34").stroke("ink", 1)
        b.shape((46, 69.4), (48, 67.4, 52, 67.4, 54, 69.4), (52, 71.4, 48, 71.4, 46, 69.4)).fill("e58078")
    elif mood == "scared":
        b.ellipse(50, 69, 4, 5.4).fill("8e3b34").stroke("ink", 1)
    else:
        b.line((43.5, 70), (46, 65, 54, 65, 56.5, 70)).stroke("8e3b34", 2.4)
    for side in (-1, 1):
        b.shape((50, 59), (50 + side * 5, 55.5, 50 + side * 12, 57, 50 + side * 17, 64), (50 + side * 12, 66, 50 + side * 4, 66, 50, 62)).inked("fffaf0", THIN * 0.8)
    _eyes(b, 48, 7.6, mood)
    b.ellipse(50, 55, 4.8, 4).inked("eeb18a", THIN * 0.8)
    if mood == "scared":
        _hand(b, 28, 66)
    # The hat hangs over, and has a wide brim.
    b.shape((32, 33), (36, 18, 42, 6, 56, 3), (66, 0, 76, 3, 79, 13), (74, 10, 68, 10, 64, 12), (66, 18, 67, 26, 68, 33)).inked("4f86b8", THIN * 1.2)
    b.line((56, 3), (57, 7, 60, 10, 64, 12)).stroke(darker("4f86b8", 0.45), 1.3, 0.7)
    b.shape((19, 34), (26, 28, 74, 28, 81, 34), (74, 39, 62, 37, 50, 37), (38, 37, 26, 39, 19, 34)).inked("4f86b8", THIN * 1.2)
    b.shape((33, 31), (42, 34.6, 58, 34.6, 67.6, 31), (66.6, 25), (58, 28.5, 42, 28.5, 34.6, 25)).inked("gold", THIN * 0.7)
    _stars(b, (48, 17, 4.4), (59, 21, 2.8), (44, 103, 3.2), (60, 100, 2.6), (31, 98, 2.6))


def _club(b):
    b.c.save()
    b.c.translate(85.5, 80)
    b.c.rotate(math.radians(4))
    b.shape((-3, 16), (-3.4, 0), (-9, -26, -10, -44, 0, -46), (10, -44, 9, -26, 3.4, 0), (3, 16)).inked("wood", THIN * 1.2)
    for x, y in ((-8.2, -30), (8.2, -32), (-6, -42), (6.4, -43), (0, -36), (-1, -24)):
        side = -1 if x < -2 else 1 if x > 2 else 0
        if side:
            b.shape((x - side, y - 3), (x + side * 5.5, y - 1), (x - side, y + 3)).inked("steel", 1.1, 0.5, 0.1)
        else:
            b.circle(x, y, 2.2).inked("steel", 1.1, 0.5, 0.1)
    for y in (2, 7, 12):
        b.line((-3.4, y), (3.4, y + 1.6)).stroke("sandline", 1.8)
    b.c.restore()


@speaker
def orc(b):
    green = "86a94a"
    for side in (-1, 1):
        _limb(b, "6b5138", 12, (50 + side * 10, 94), (50 + side * 12, 106))
        b.ellipse(50 + side * 15, 110, 10, 5).inked(green, THIN)
        for toe in (4, 9):
            b.line((50 + side * (13 + toe), 110), (50 + side * (13.6 + toe), 112.6)).stroke(darker(green, 0.5), 1)
    b.shape((30, 66), (24, 78, 24, 90, 28, 99), (40, 104, 60, 104, 72, 99), (76, 90, 76, 78, 70, 66)).inked("8a6242", THIN * 1.2)
    for x in (34, 44, 54, 64):
        b.shape((x - 5, 97), (x + 5, 97), (x + 3, 107), (x, 104), (x - 3, 107)).inked("a9825a", THIN * 0.8)
    b.line((25.5, 93), (40, 98, 60, 98, 74.5, 93)).stroke(edge_of("darkwood"), 7).stroke("darkwood", 4.6)
    b.circle(50, 97, 5).inked("gold", THIN * 0.8)
    b.line((33, 70), (46, 78, 58, 84, 70, 90)).stroke(edge_of("darkwood"), 5.6).stroke("darkwood", 3.4)
    # One fist on the hip, the other at the club.
    _limb(b, green, 12, (30, 72), (13, 82), (22, 92))
    _hand(b, 25, 92, green)
    _limb(b, green, 12, (70, 72), (76, 86), (83, 86))
    for side in (-1, 1):
        b.ellipse(50 + side * 24, 68, 11, 8.5).inked("steel", THIN * 1.2)
        for step in (-6, 0.5, 6.5):
            x = 50 + side * 24 + step
            b.shape((x - 2.6, 62 + abs(step) * 0.2), (x + side * 2, 54 + abs(step) * 0.3), (x + 2.6, 62 + abs(step) * 0.2)).inked("cream", 1.1)
    for side in (-1, 1):
        b.shape((50 + side * 17, 38), (50 + side * 30, 28, 50 + side * 38, 26, 50 + side * 44, 25), (50 + side * 40, 38, 50 + side * 30, 50, 50 + side * 18, 52)).inked(green, THIN)
        b.shape((50 + side * 20, 41), (50 + side * 30, 34), (50 + side * 36, 31), (50 + side * 30, 42), (50 + side * 20, 48)).fill("c98a6a", 0.7)
    b.circle(12.5, 36, 3.4).stroke(edge_of("gold"), 3).stroke("gold", 1.5)
    b.shape((29, 44), (29, 24, 40, 20, 50, 20), (60, 20, 71, 24, 71, 44), (73, 58, 66, 70, 50, 70), (34, 70, 27, 58, 29, 44)).inked(green, THIN * 1.1)
    b.shape((35, 57), (42, 53, 58, 53, 65, 57), (66, 65, 58, 68, 50, 68), (42, 68, 34, 65, 35, 57)).fill(lighter(green, 0.3), 0.7)
    b.line((37, 60), (43, 64, 57, 64, 63, 58)).stroke("ink", 2.2)
    for side in (-1, 1):
        b.shape((50 + side * 7.5, 63), (50 + side * 9, 57, 50 + side * 11, 53, 50 + side * 13.5, 51), (50 + side * 14.4, 56, 50 + side * 14, 60, 50 + side * 12.5, 62)).inked("cream", THIN * 0.7)
    b.ellipse(50, 53, 5.6, 3.8).inked(darker(green, 0.08), THIN * 0.8)
    for side in (-1, 1):
        b.circle(50 + side * 2.2, 54, 1).fill("ink")
    _eyes(b, 44, 8.4, "angry", "e0a020", "4a5a2a")
    b.line((61, 46), (66, 55)).stroke(darker(green, 0.45), 1.5)
    # His helmet has one horn left.
    b.shape((69, 26), (78, 24, 82, 16, 80, 7), (88, 16, 86, 30, 72, 35)).inked("cream", THIN)
    b.shape((27, 36), (26, 8, 74, 8, 73, 36), (60, 31, 40, 31, 27, 36)).inked("a7a6a0", THIN * 1.2)
    b.line((27, 35), (40, 30, 60, 30, 73, 35)).stroke(edge_of("bronze"), 6).stroke("bronze", 3.6)
    b.shape((28, 28), (23, 25), (27, 20), (31, 21)).inked("bronze", 1.2)
    for x, y in ((33, 32), (50, 30), (67, 32)):
        b.circle(x, y, 1.3).fill("cream")
    _club(b)
    _hand(b, 85.5, 86, green)


@speaker
def sea_captain(b):
    """Old and weathered, with a hook for a hand and a wooden leg."""
    coat = "3d5c8f"
    b.line((40, 98), (40, 110)).stroke(edge_of("wood"), 8).stroke("lightwood", 5)
    b.ellipse(40, 111, 5, 3).inked("darkwood", THIN)
    _limb(b, "e4dcc8", 11, (60, 96), (61, 104))
    b.ellipse(64, 110, 10, 5).inked("35302c", THIN)
    b.shape((34, 66), (26, 80, 24, 92, 23, 103), (36, 107, 45, 105, 48, 101), (52, 101), (55, 105, 64, 107, 77, 103), (76, 92, 74, 80, 66, 66)).inked(coat, THIN * 1.2)
    b.shape((42, 66), (44, 84), (47, 101), (53, 101), (56, 84), (58, 66)).inked("f4efe2", THIN * 0.8)
    b.line((25, 92), (38, 96, 62, 96, 75, 92)).stroke(edge_of("darkwood"), 7).stroke("8a5a36", 4.4)
    b.box(45.5, 91.5, 9, 7.5, 2).inked("gold", THIN * 0.8)
    for x in (36, 64):
        for y in (78, 87):
            b.circle(x, y, 2).inked("gold", THIN * 0.6)
    _limb(b, coat, 11, (36, 70), (18, 80), (15, 66))
    _hand(b, 14, 62, pointing=True)
    _limb(b, coat, 11, (64, 70), (80, 78), (84, 70))
    b.line((79, 70), (89, 67)).stroke(edge_of("gold"), 6).stroke("gold", 3.6)
    b.line((86, 66), (88, 58), (90, 50, 98, 53, 96, 60), (95, 63, 92, 63, 90, 62)).stroke(edge_of("steel"), 5.4).stroke("steel", 3)
    for side in (-1, 1):
        b.shape((50 + side * 14, 68), (50 + side * 27, 64, 50 + side * 30, 70, 50 + side * 28, 75), (50 + side * 18, 74)).inked("gold", THIN)
        b.circle(50 + side * 18.5, 51, 4).inked("e3ab84", THIN)
    b.ellipse(50, 49, 18.5, 18).inked("e3ab84", THIN)
    for side in (-1, 1):
        b.circle(50 + side * 11.5, 54, 4).fill("red", 0.35)
    b.shape((31, 49), (33, 58, 40, 57, 50, 58), (60, 57, 67, 58, 69, 49), (75, 62, 72, 76, 60, 81), (54, 84, 46, 84, 40, 81), (28, 76, 25, 62, 31, 49)).inked("dcd5c8", THIN)
    for x in (38, 46, 54, 62):
        b.line((x, 70), (x + (50 - x) * 0.1, 73, x + (50 - x) * 0.15, 75, x + (50 - x) * 0.2, 78)).stroke("a89f8f", 1.4)
    b.shape((43, 64.5), (57, 64.5), (56, 72, 44, 72, 43, 64.5)).fill("8e3b34").stroke("ink", 1)
    b.box(46, 64.6, 4, 2.6, 0.6).fill("gold")
    for side in (-1, 1):
        b.shape((50, 59), (50 + side * 5, 55.5, 50 + side * 12, 57, 50 + side * 17, 64), (50 + side * 12, 66, 50 + side * 4, 66, 50, 62)).inked("ece6da", THIN * 0.8)
    _eyes(b, 47, 7.6, "smile", "5a83a8", "c9c0b0")
    b.line((31, 38), (69, 50)).stroke("shade", 1.8)
    b.shape((52, 41), (64, 41), (64, 50, 60, 53, 57.5, 53), (54, 53, 51, 49, 52, 41)).inked("41372f", THIN * 0.7)
    b.ellipse(50, 54.5, 5, 4).inked("d98f6c", THIN * 0.8)
    # A hat with three corners, and a feather from far away.
    b.shape((70, 24), (80, 14, 88, 10, 96, 14), (97, 22, 86, 30, 72, 32)).inked("ruby", THIN)
    b.shape((17, 36), (16, 26, 22, 18, 30, 18), (36, 8, 64, 8, 70, 18), (78, 18, 84, 26, 83, 36), (70, 29, 62, 34, 50, 34), (38, 34, 30, 29, 17, 36)).inked("34476b", THIN * 1.2)
    b.line((18, 35), (30, 27, 38, 32, 50, 32), (62, 32, 70, 27, 82, 35)).stroke(edge_of("gold"), 4.4).stroke("gold", 2.6)
    b.circle(50, 20, 6).inked("cream", THIN * 0.8)
    for side in (-1, 1):
        b.circle(50 + side * 2.2, 19.4, 1.5).fill("ink")
        b.line((50 - side * 5, 24.4), (50 + side * 5, 28)).stroke("cream", 1.8)
