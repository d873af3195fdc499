"""The heroes and the soldiers: each has a hat, hair, a coat and a weapon of his own, the same on cards, in windows and on
the map."""

import math

from icons import LINE, RELIEF, features, icon, put, star_points
from paint import Brush, darker, edge_of, lighter
from skin import SHAPES, shape


class Look:
    def __init__(self, coat, trim, hair, ground, hat, thing, beard=None, long=False):
        self.coat, self.trim, self.hair, self.ground, self.hat, self.thing = coat, trim, hair, ground, hat, thing
        self.beard, self.long = beard, long


LOOKS = {
    "knight": Look("red", "steel", "darkwood", "blue", "plume", "great_sword", beard="moustache"),
    "ranger": Look("3f8f88", "darkwood", "roof", "grass", "cowl", "long_bow", long=True),
    "woodcutter": Look("brown", "cream", "bread", "ochre", "cap", "great_axe", beard="full"),
    "witch": Look("violet", "gold", "silver", "night", "witch_hat", "crystal_staff", long=True),
    "minstrel": Look("water", "gold", "gold", "sand", "feather_hat", "lute"),
    "shieldmaiden": Look("steel", "wood", "gold", "sky", "horns", "spear_and_shield", long=True),
    "champion": Look("gold", "red", "ink", "red", "laurel", "great_sword"),

    "fighter": Look("blue", "cream", "bread", "sky", "kettle_hat", "short_sword"),
    "archer": Look("leaf", "darkwood", "wood", "grass", "peaked_cap", "long_bow"),
    "guard": Look("7d8fa6", "steel", "darkwood", "sand", "great_helm", "hammer_and_shield", beard="full"),
    "robber": Look("darkwood", "ink", "ink", "grass", "cowl", "short_sword", beard="full"),
    "rider": Look("ochre", "red", "wood", "water", "goggles", "nothing"),
}


class Head:
    """Draws in units of the head's radius, from its middle."""

    def __init__(self, b, x, y, r, line):
        self.b, self.x, self.y, self.r, self.line = b, x, y, r, line

    def at(self, *points):
        return [tuple(v * self.r + (self.y if i % 2 else self.x) for i, v in enumerate(p)) for p in points]

    def shape(self, *points):
        return self.b.shape(*self.at(*points))

    def solid(self, colour, *points, light=0.25, dark=0.12):
        self.shape(*points).inked(colour, self.line, light, dark)

    def ball(self, x, y, r, colour):
        self.b.circle(self.x + x * self.r, self.y + y * self.r, r * self.r).inked(colour, self.line)

    def stroke(self, colour, width, *points):
        self.b.line(*self.at(*points)).stroke(colour, width * self.r)


def _hair_behind(h, look):
    if look.hat == "cowl":
        h.solid(look.coat, (0.1, -1.75), (0.9, -1.5, 1.4, -0.6, 1.3, 0.5), (1.2, 1.1), (-1.2, 1.1), (-1.3, 0.5), (-1.4, -0.6, -0.9, -1.5, 0.1, -1.75), dark=0.3)
    elif look.hat == "horns":
        for side in (-1, 1):
            for step in range(4):
                h.ball(side * (1.02 + 0.05 * step), 0.45 + 0.36 * step, 0.25, look.hair)
            h.ball(side * 1.2, 1.88, 0.13, "red")
    elif look.long:
        for side in (-1, 1):
            h.solid(look.hair, (side * 0.6, -0.5), (side * 1.4, -0.2, side * 1.6, 1.1, side * 1.3, 1.75), (side * 1.1, 1.6, side * 0.85, 1.55, side * 0.72, 1.3), (side * 0.95, 0.9, side * 0.7, 0.3, side * 0.6, -0.5))
    if look.hat == "plume":
        h.solid("ruby", (-0.1, -1.1), (0.3, -2.1, 1.5, -2.2, 1.75, -1.2), (1.95, -0.5, 1.75, 0.1, 1.45, 0.35), (1.5, -0.5, 1.1, -1.0, 0.3, -1.0))


def _hair_above(h, look, back):
    """The top of the hair, and from behind all of it."""
    if back:
        h.b.circle(h.x, h.y, h.r * 1.02).inked(look.hair, h.line)
    else:
        h.solid(look.hair, (-1.02, 0.1), (-1.15, -1.5, 1.15, -1.5, 1.02, 0.1), (0.9, -0.3, 0.5, -0.55, 0.1, -0.6), (-0.3, -0.35, -0.8, -0.3, -1.02, 0.1))


def _beard(h, look):
    if look.beard == "moustache":
        for side in (-1, 1):
            h.solid(look.hair, (0, 0.48), (side * 0.3, 0.4, side * 0.6, 0.5, side * 0.72, 0.4), (side * 0.65, 0.85, side * 0.2, 0.8, 0, 0.62))
    elif look.beard == "full":
        h.solid(look.hair, (-1.0, 0.05), (-0.8, 0.6, -0.4, 0.42, 0, 0.42), (0.4, 0.42, 0.8, 0.6, 1.0, 0.05), (1.2, 1.0, 0.7, 1.7, 0, 1.95), (-0.7, 1.7, -1.2, 1.0, -1.0, 0.05))
        h.shape((-0.28, 0.72), (0.28, 0.72), (0.2, 0.95, -0.2, 0.95, -0.28, 0.72)).fill(darker("red", 0.4))
        for x in (-0.5, 0, 0.5):
            h.stroke(darker(look.hair, 0.25), 0.07, (x, 1.1), (x * 0.9, 1.3, x * 0.8, 1.4, x * 0.6, 1.55))


def _hat(h, look, back):
    if look.hat == "plume":
        h.solid("steel", (-1.08, -0.05), (-1.15, -1.5, 1.15, -1.5, 1.08, -0.05), (0.6, -0.45, -0.6, -0.45, -1.08, -0.05))
        if not back:
            h.solid("steel", (-0.13, -0.5), (0.13, -0.5), (0.1, 0.2), (-0.1, 0.2))
        h.stroke(edge_of("gold"), 0.27, (-1.05, -0.12), (-0.6, -0.48, 0.6, -0.48, 1.05, -0.12))
        h.stroke("gold", 0.16, (-1.05, -0.12), (-0.6, -0.48, 0.6, -0.48, 1.05, -0.12))
    elif look.hat == "cowl":
        if back:
            return h.solid(look.coat, (0.1, -1.75), (0.9, -1.5, 1.4, -0.6, 1.3, 0.5), (1.2, 1.1), (-1.2, 1.1), (-1.3, 0.5), (-1.4, -0.6, -0.9, -1.5, 0.1, -1.75))
        h.solid(look.hair, (-0.98, 0.3), (-1.0, -0.9, -0.3, -1.1, 0.3, -1.0), (0.1, -0.3, -0.7, -0.3, -0.98, 0.3))
        h.solid(look.hair, (0.2, -1.0), (0.9, -0.9, 1.1, 0.2, 0.95, 0.9), (0.85, 0.2, 0.6, -0.3, 0.2, -1.0))
        h.solid(look.coat, (0.1, -1.75), (0.9, -1.5, 1.4, -0.6, 1.3, 0.5), (1.15, 1.1), (1.15, -0.2, 0.7, -0.95, 0.05, -0.95), (-0.65, -0.95, -1.15, -0.2, -1.15, 1.1), (-1.3, 0.5), (-1.4, -0.6, -0.9, -1.5, 0.1, -1.75))
    elif look.hat == "cap":
        h.solid("red", (-1.05, -0.3), (-1.05, -1.55, 1.05, -1.55, 1.05, -0.3))
        for x in (-0.5, 0, 0.5):
            h.stroke(darker("red", 0.2), 0.07, (x, -0.5), (x * 1.05, -0.8, x * 0.9, -1.0, x * 0.7, -1.15))
        h.solid(lighter("red", 0.3), (-1.15, -0.6), (1.15, -0.6), (1.15, -0.2), (-1.15, -0.2))
        h.ball(0, -1.4, 0.27, "cream")
    elif look.hat == "witch_hat":
        h.solid("night", (-0.95, -0.6), (-0.6, -1.1, -0.4, -1.8, 0.6, -2.1), (1.3, -2.25, 1.45, -1.9, 1.2, -1.7), (0.95, -1.75, 0.8, -1.3, 0.95, -0.6))
        h.solid("violet", (-0.93, -0.62), (-0.4, -0.45, 0.4, -0.45, 0.93, -0.62), (0.84, -1.0), (0.3, -0.85, -0.3, -0.85, -0.74, -1.0))
        h.solid("night", (-1.85, -0.35), (-1.0, -1.0, 1.0, -1.0, 1.85, -0.35), (1.0, -0.1, -1.0, -0.1, -1.85, -0.35))
        if not back:
            h.b.shape(*star_points(h.x + h.r * 0.05, h.y - h.r * 0.8, h.r * 0.32, h.r * 0.15)).inked("gold", h.line * 0.7)
    elif look.hat == "feather_hat":
        h.solid("cream", (0.55, -0.8), (0.8, -1.8, 1.7, -2.3, 2.15, -1.9), (2.1, -1.2, 1.3, -0.8, 0.6, -0.6))
        h.stroke(darker("cream", 0.25), 0.07, (0.65, -0.75), (1.0, -1.2, 1.5, -1.6, 1.95, -1.85))
        h.solid("red", (-1.2, -0.35), (-1.5, -1.45, -0.1, -1.65, 0.6, -1.35), (1.2, -1.1, 1.15, -0.7, 1.1, -0.4), (0.4, -0.7, -0.5, -0.65, -1.2, -0.35))
        h.stroke(edge_of("gold"), 0.24, (-1.12, -0.36), (-0.5, -0.68, 0.4, -0.7, 1.06, -0.42))
        h.stroke("gold", 0.14, (-1.12, -0.36), (-0.5, -0.68, 0.4, -0.7, 1.06, -0.42))
    elif look.hat == "horns":
        for side in (-1, 1):
            h.solid("cream", (side * 0.8, -0.9), (side * 1.5, -0.9, side * 1.7, -1.4, side * 1.45, -2.0), (side * 2.3, -1.3, side * 1.9, -0.3, side * 0.95, -0.4))
        h.solid("bronze", (-1.08, -0.25), (-1.15, -1.6, 1.15, -1.6, 1.08, -0.25), (0.6, -0.5, -0.6, -0.5, -1.08, -0.25))
        h.solid("steel", (-0.14, -1.26), (0.14, -1.26), (0.12, -0.4), (-0.12, -0.4))
    elif look.hat == "kettle_hat":
        h.solid("steel", (-0.95, -0.4), (-0.95, -1.65, 0.95, -1.65, 0.95, -0.4))
        h.stroke(darker("steel", 0.3), 0.07, (0, -1.3), (0.02, -1.0, 0.02, -0.8, 0, -0.55))
        h.solid("steel", (-1.62, -0.12), (-1.1, -0.75, 1.1, -0.75, 1.62, -0.12), (0.9, -0.38, -0.9, -0.38, -1.62, -0.12))
    elif look.hat == "peaked_cap":
        h.solid("red", (0.5, -0.95), (0.9, -1.75, 1.6, -2.1, 1.95, -1.95), (1.75, -1.3, 1.2, -0.85, 0.6, -0.7))
        h.solid(look.coat, (-1.75, -0.12), (-1.1, -0.6, -0.7, -1.3, 0.1, -1.6), (0.8, -1.6, 1.15, -1.0, 1.12, -0.35), (0.5, -0.65, -0.5, -0.6, -1.75, -0.12))
        h.solid(darker(look.coat, 0.15), (-1.75, -0.1), (-0.9, -0.62, 0.5, -0.72, 1.14, -0.5), (1.12, -0.2), (0.4, -0.42, -0.7, -0.35, -1.75, -0.1))
    elif look.hat == "great_helm":
        h.solid("red", (-0.22, -1.2), (-0.6, -2.0, 0.6, -2.0, 0.22, -1.2))
        for side in (-1, 1) if not back else ():
            h.solid("night", (side * 1.14, -0.4), (side * 1.18, 0.5), (side * 0.78, 0.95), (side * 0.62, 0.1), (side * 0.78, -0.35))
        h.solid("night", (-1.16, -0.2), (-1.25, -1.65, 1.25, -1.65, 1.16, -0.2), (0.6, -0.42, -0.6, -0.42, -1.16, -0.2))
        if not back:
            h.solid("night", (-0.14, -0.5), (0.14, -0.5), (0.1, 0.3), (-0.1, 0.3))
        h.stroke(edge_of("steel"), 0.24, (-1.12, -0.3), (-0.6, -0.52, 0.6, -0.52, 1.12, -0.3))
        h.stroke("steel", 0.13, (-1.12, -0.3), (-0.6, -0.52, 0.6, -0.52, 1.12, -0.3))
    elif look.hat == "goggles":
        for side in (-1, 1):
            h.solid("brown", (side * 1.1, -0.5), (side * 1.3, 0.2, side * 1.2, 0.6, side * 0.95, 0.75), (side * 0.85, 0.2, side * 0.85, -0.1, side * 0.8, -0.4))
        h.solid("brown", (-1.1, -0.3), (-1.15, -1.5, 1.15, -1.5, 1.1, -0.3), (0.5, -0.5, -0.5, -0.5, -1.1, -0.3))
        h.stroke(edge_of("darkwood"), 0.2, (-1.1, -0.62), (-0.5, -0.85, 0.5, -0.85, 1.1, -0.62))
        for side in (-1, 1) if not back else ():
            h.ball(side * 0.42, -0.82, 0.36, "gold")
            h.ball(side * 0.42, -0.82, 0.22, "sky")
    elif look.hat == "laurel":
        h.stroke(edge_of("gold"), 0.12, (-1.0, -0.3), (-0.6, -0.75, 0.6, -0.75, 1.0, -0.3))
        for side in (-1, 1):
            for step in range(4):
                angle = math.radians(20 + 19 * step)
                x, y = side * math.cos(angle) * 1.08, -0.05 - math.sin(angle) * 0.85
                h.solid("gold", (x, y + 0.14), (x + side * 0.34, y + 0.02, x + side * 0.3, y - 0.32, x + side * 0.02, y - 0.36), (x - side * 0.2, y - 0.2, x - side * 0.16, y, x, y + 0.14))


def _head(b, x, y, r, look, line, back=False, turn=0.0):
    h = Head(b, x, y, r, line)
    _hair_behind(h, look)
    if look.hat not in ("cowl", "witch_hat") and not look.long:
        for side in (-1, 1):
            b.circle(x + r * 0.97 * side, y + r * 0.2, r * 0.2).inked("skin", line, 0.1, 0.15)
    if not back:
        b.circle(x, y, r).inked("skin", line, 0.2, 0.05)
    if look.hat != "cowl":
        _hair_above(h, look, back)
    if not back:
        features(b, x, y, r, look.hair if look.hair != "silver" else "grey", turn)
        _beard(h, look)
    _hat(h, look, back)


# What they carry, upright on a square of 100 units

@icon
def great_sword(b):
    b.shape((50, 2), (58, 12), (57, 66), (43, 66), (42, 12)).inked("steel", LINE * 0.7, 0.5, 0.05)
    b.line((50, 12), (50, 62)).stroke(darker("steel", 0.2), 2)
    b.shape((30, 62), (40, 66, 60, 66, 70, 62), (72, 72), (60, 75, 40, 75, 28, 72)).inked("gold", LINE * 0.7)
    b.box(45, 73, 10, 18, 3).inked("darkwood", LINE * 0.6)
    b.circle(50, 93, 6).inked("ruby", LINE * 0.6)


@icon
def long_bow(b):
    b.line((40, 3), (82, 24, 82, 76, 40, 97)).stroke(edge_of("wood"), 11).stroke("bread", 6)
    b.line((40, 3), (40, 97)).stroke("cream", 1.6)
    b.line((12, 50), (84, 50)).stroke(edge_of("wood"), 5).stroke("lightwood", 2.6)
    b.shape((96, 50), (82, 43), (82, 57)).inked("steel", 2.5)
    b.shape((8, 44), (22, 46), (26, 50), (22, 54), (8, 56), (12, 50)).inked("red", 2)


@icon
def great_axe(b):
    b.box(46, 6, 9, 90, 3).inked("lightwood", LINE * 0.7)
    b.shape((54, 12), (68, 12, 78, 6, 86, 2), (98, 20, 98, 42, 86, 58), (76, 50, 66, 44, 54, 44)).inked("steel", LINE * 0.7, 0.45, 0.1)
    b.shape((47, 16), (34, 20), (34, 38), (47, 42)).inked("steel", LINE * 0.6)


@icon
def crystal_staff(b):
    b.line((50, 98), (48, 70, 54, 56, 50, 34)).stroke(edge_of("wood"), 11).stroke("wood", 6)
    for side in (-1, 1):
        b.line((50, 38), (50 + side * 22, 32, 50 + side * 20, 14, 50 + side * 9, 8)).stroke(edge_of("wood"), 8).stroke("wood", 4)
    b.circle(50, 20, 24).glow(50, 20, 24, "violet", 0.7)
    b.shape((50, 4), (60, 18), (50, 34), (40, 18)).inked("ruby", LINE * 0.6, 0.5, 0.05)


@icon
def lute(b):
    b.shape((46, 4), (54, 4), (55, 48), (45, 48)).inked("darkwood", LINE * 0.6)
    b.shape((43, 0), (57, 0), (60, 12), (40, 12)).inked("darkwood", LINE * 0.6)
    b.shape((50, 40), (74, 48, 82, 92, 50, 96), (18, 92, 26, 48, 50, 40)).inked("bread", LINE * 0.8)
    b.circle(50, 68, 8).fill("shade")
    for x in (47, 50, 53):
        b.line((x, 10), (x, 84)).stroke("cream", 1.1)
    b.box(42, 82, 16, 4, 2).fill("darkwood")


@icon
def short_sword(b):
    b.shape((50, 14), (57, 24), (56, 70), (44, 70), (43, 24)).inked("steel", LINE * 0.7, 0.5, 0.05)
    b.box(32, 68, 36, 8, 4).inked("gold", LINE * 0.7)
    b.box(45.5, 75, 9, 17, 3).inked("darkwood", LINE * 0.6)


@icon
def war_hammer(b):
    b.box(46, 18, 8, 80, 3).inked("lightwood", LINE * 0.7)
    b.shape((20, 6), (64, 6), (64, 32), (20, 32)).inked("steel", LINE * 0.8, 0.45, 0.1)
    b.shape((64, 10), (84, 19), (64, 28)).inked("steel", LINE * 0.7)


@icon
def hammer_and_shield(b):
    put(b, "war_hammer", 30, 46, 92)
    put(b, "shield:red", 64, 62, 70)


@icon
def spear(b):
    b.box(46.5, 14, 7, 84, 3).inked("lightwood", LINE * 0.6)
    b.shape((50, 0), (60, 18), (50, 28), (40, 18)).inked("steel", LINE * 0.6, 0.5, 0.05)


@icon
def spear_and_shield(b):
    put(b, "spear", 25, 50, 100)
    b.circle(64, 62, 33).inked("steel", LINE * 0.8)
    b.circle(64, 62, 26).inked("red", LINE * 0.5)
    for turn in (0, 90):
        dx, dy = 26 * math.cos(math.radians(turn + 45)), 26 * math.sin(math.radians(turn + 45))
        b.line((64 - dx, 62 - dy), (64 + dx, 62 + dy)).stroke("cream", 6)
    b.circle(64, 62, 9).inked("gold", LINE * 0.6)


# On cards

def _coat(b, look):
    """Shoulders and chest, to the lower edge of 100 units."""
    b.shape((8, 106), (6, 74, 24, 62, 50, 62), (76, 62, 94, 74, 92, 106)).inked(look.coat, LINE * 0.8)
    if look.hat in ("plume", "horns", "great_helm"):
        for side in (-1, 1):
            b.shape((50 + side * 22, 66), (50 + side * 40, 62, 50 + side * 48, 76, 50 + side * 44, 90), (50 + side * 32, 86, 50 + side * 24, 80, 50 + side * 22, 66)).inked("steel", LINE * 0.7)
    if look.hat == "plume":
        b.shape((45, 74), (55, 74), (55, 83), (64, 83), (64, 92), (55, 92), (55, 106), (45, 106), (45, 92), (36, 92), (36, 83), (45, 83)).fill("cream")
    elif look.hat == "cap":
        for x in (26, 50, 74):
            b.line((x, 68 if x == 50 else 74), (x, 104)).stroke("red", 4, 0.7)
        b.line((12, 88), (88, 88)).stroke("red", 4, 0.7)
    elif look.hat == "kettle_hat":
        b.shape((22, 66), (32, 63), (66, 106), (54, 106)).inked("darkwood", LINE * 0.5)
        b.circle(50, 87, 5).inked("gold", LINE * 0.5)
    elif look.hat == "laurel":
        b.shape((22, 68), (34, 63), (80, 104), (60, 104)).inked("red", LINE * 0.5)
    elif look.hat == "horns":
        for x in range(24, 80, 9):
            b.circle(x, 66 + abs(x - 50) * 0.06, 8).inked("bread", LINE * 0.5)
    else:
        b.shape((34, 64), (66, 64), (50, 88)).inked(look.trim, LINE * 0.6)
        for y in (92, 100):
            b.circle(50, y, 2.4).fill(darker(look.coat, 0.4))


def _figure(b, look, hand):
    """Half a figure on 100 units; what he carries stands behind him, at the right."""
    b.c.save()
    b.c.translate(*hand)
    b.c.rotate(math.radians(14))
    put(b, look.thing, 0, 0, 68)
    b.c.restore()
    _coat(b, look)
    _head(b, 47, 42, 20, look, LINE * 0.7)


@icon
def half_figure(b, name):
    """He stands on the lower edge."""
    b.c.rectangle(-20, 0, 140, 97)
    b.c.clip()
    b.c.translate(4, 10)
    b.c.scale(0.9, 0.9)
    _figure(b, LOOKS[name], (80, 46))


@icon
def hero(b, name):
    """For places without a ground of their own: rounded off below."""
    hem = (83.5, 88), (83.5, 94, 79, 97, 71, 97), (23, 97), (15, 97, 10.5, 94, 10.5, 88)
    b.c.save()
    b.shape((-20, 0), (120, 0), (120, 88), *hem, (-20, 88)).c.clip()
    b.c.translate(3, 10)
    b.c.scale(0.88, 0.88)
    _figure(b, LOOKS[name], (75, 45))
    b.c.restore()
    b.line(*hem).stroke(edge_of(LOOKS[name].coat), LINE * 0.7)


@icon
def owl_rider_card(b):
    """He looks over the head of his owl."""
    b.c.save()
    b.c.translate(50, 50)
    b.c.scale(0.78, 0.78)
    b.c.translate(-50, -50)
    b.shape((30, 50), (34, 34, 66, 34, 70, 50), (70, 70), (30, 70)).inked("ochre", LINE * 0.9)
    b.line((30, 40), (44, 46, 56, 46, 70, 40)).stroke(edge_of("red"), 12).stroke("red", 7)
    _head(b, 50, 16, 19, LOOKS["rider"], LINE * 0.8)
    b.c.restore()
    put(b, "flyer:brown", 50, 68, 84)


@shape
def hero_portrait(b, name):
    """Before a ground of his colour, with rays behind his head. It is wide, and its sides may be cut off."""
    look = LOOKS[name]
    w, h = b.width, b.height
    b.box(0, 0, w, h).fade(lighter(look.ground, 0.15), darker(look.ground, 0.25))
    for number in range(15):
        a, far = math.radians(number * 24 + 8), w + h
        b.shape((w / 2, h * 0.45), (w / 2 + far * math.cos(a), h * 0.45 + far * math.sin(a)), (w / 2 + far * math.cos(a + 0.2), h * 0.45 + far * math.sin(a + 0.2))).fill("cream", 0.13)
    b.box(0, 0, w, h).glow(w / 2, h * 0.42, h * 0.62, "cream", 0.65)
    b.c.translate((w - h) / 2 + h * 0.02, h * 0.03)
    b.c.scale(h / 100, h / 100)
    b.relief = RELIEF
    _figure(b, look, (84, 44))


@shape
def soldier_portrait(b, colour, name):
    """Before a quiet ground: rays are for heroes. He stands on the lower edge."""
    w, h = b.width, b.height
    side = min(w * 1.2, h * 1.12)
    SHAPES["portrait"](b, colour, "nothing")
    b.c.save()
    b.box(0, 0, w, h, 7).c.clip()
    if name == "owl":
        put(b, "owl_rider_card", w / 2, h * 0.5, min(w, h) * 1.02)
    else:
        put(b, "half_figure:" + name, w / 2 - side * 0.02, h - side * 0.465, side)
    b.c.restore()


# In the tavern

@icon
def hero_stone(b, kind="0"):
    """Cut stones in gold: a hero's is round and bears a crown, those of his skills bear their number."""
    kind = int(kind)
    colour = ("ochre", "ruby", "green")[kind]
    if kind == 0:
        b.circle(50, 50, 44).inked("gold", LINE)
        b.circle(50, 50, 33).inked(colour, LINE * 0.8, 0.45, 0.2)
        b.shape((30, 62), (26, 38), (40, 48), (50, 30), (60, 48), (74, 38), (70, 62)).inked("cream", LINE * 0.7)
        return
    corners = 6 if kind == 1 else 4
    for radius, fill, width in ((47, "gold", LINE), (34, colour, LINE * 0.8)):
        points = [(50 + radius * math.sin(i * math.tau / corners), 50 - radius * math.cos(i * math.tau / corners)) for i in range(corners)]
        b.shape(*points).inked(fill, width, 0.45, 0.2)
    for x in (50,) if kind == 1 else (43, 57):
        b.box(x - 4.5, 36, 9, 28, 3).inked("cream", LINE * 0.6)


METALS = {"Silver": ("steel", "water"), "Gold": ("gold", "orange"), "Black": ("night", "violet")}


@shape
def portal_arch(b, metal):
    """A round gate of stones that stands on its step."""
    stone, light = METALS[metal]
    w, h = b.width, b.height
    x, y, r = w / 2, h * 0.46, w * 0.38
    b.shape((w * 0.1, h * 0.98), (w * 0.16, h * 0.86), (w * 0.84, h * 0.86), (w * 0.9, h * 0.98)).inked("stone", 4)
    b.circle(x, y, r).stroke(edge_of(stone), w * 0.16).stroke(stone, w * 0.12)
    for number in range(12):
        a = number * math.tau / 12 + 0.13
        near, far = r - w * 0.06, r + w * 0.06
        b.line((x + near * math.cos(a), y + near * math.sin(a)), (x + far * math.cos(a), y + far * math.sin(a))).stroke(edge_of(stone), 3)
    for a, size in ((-math.pi / 2, 0.075), (-0.4, 0.05), (math.pi + 0.4, 0.05)):
        px, py = x + r * math.cos(a), y + r * math.sin(a)
        b.shape((px, py - w * size * 1.3), (px + w * size, py), (px, py + w * size * 1.3), (px - w * size, py)).inked(light, 3, 0.5, 0.1)


@shape
def portal_whirl(b, metal):
    """What turns within the gate."""
    _, light = METALS[metal]
    r = min(b.width, b.height) / 2
    b.circle(r, r, r - 1).fade(lighter(light, 0.2), darker(light, 0.35))
    for arm in range(5):
        start = arm * math.tau / 5
        points = [(r + r * t * math.cos(start + t * 2.6), r + r * t * math.sin(start + t * 2.6)) for t in (i / 14 for i in range(15))]
        b.line(*points).stroke("cream", r * 0.1, 0.55)
    b.circle(r, r, r).glow(r, r, r * 0.6, "cream", 0.9)


@shape
def card_back(b):
    w, h = b.width, b.height
    b.box(3, 3, w - 6, h - 6, 16).inked("violet", 5)
    b.box(14, 14, w - 28, h - 28, 10).stroke("gold", 4)
    b.circle(w / 2, h / 2, w * 0.4).glow(w / 2, h / 2, w * 0.4, "cream", 0.5)
    put(b, "hero_stone:0", w / 2, h / 2, w * 0.5)


@shape
def hero_frame(b, colour):
    """Around a portrait; the middle is clear."""
    b.box(5, 5, b.width - 10, b.height - 10, 10).stroke(edge_of(colour), 10).stroke(lighter(colour, 0.15), 6)


@icon
def scroll_pack(b, size="1"):
    for x, y, side in ((50, 50, 88), (34, 44, 64), (66, 44, 64), (50, 62, 70))[:1] if size == "1" else ((30, 40, 60), (70, 40, 60), (50, 62, 74)) if size == "2" else ((24, 34, 54), (50, 28, 54), (76, 34, 54), (34, 64, 62), (66, 64, 62)):
        put(b, "scroll", x, y, side)


@shape
def sold_stamp(b):
    w, h = b.width, b.height
    b.c.translate(w / 2, h / 2)
    b.c.rotate(-0.14)
    b.box(-w * 0.44, -h * 0.32, w * 0.88, h * 0.64, 10).fill("cream", 0.85).stroke("red", 6)


# On the map, in parts

@shape
def hero_head(b, name, side="front"):
    """The head's middle is the picture's; hats stand above it."""
    r = 13.0
    _head(b, b.width / 2, b.height / 2, r, LOOKS[name], 1.8, side == "back", -0.14)


@shape
def hero_arms(b, thing):
    """What he carries, as high as the picture."""
    inner = Brush(200, 200)
    SHAPES[thing](inner)
    b.place(inner, b.width / 2, b.height / 2, b.height / 200)
