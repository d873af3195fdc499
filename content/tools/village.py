"""What stands on the map. Ground cells are diamonds, 64 wide and 32 high; one unit of height is one unit on
the picture. Buildings are put together from blocks, roofs and a few details, all lit from the left."""

import math
import random

from icons import features, star_points
from paint import Brush, darker, edge_of, lighter, mix
from skin import SHAPES, shape

LINE = 2.2


class Ground:
    """Draws solids over a footprint of w x d cells whose middle is `rise` above the brush's lower edge."""

    def __init__(self, brush, rise):
        self.b, self.x, self.y = brush, brush.width / 2, brush.height - rise

    def point(self, x, y, z=0.0):
        """x runs to the lower right, y to the lower left, z up; all from the middle of the footprint."""
        return self.x + (x - y) * 32, self.y + (x + y) * 16 - z

    def face(self, colour, *points, width=LINE):
        self.b.shape(*(self.point(*p) for p in points)).soft(colour, 0.1, 0.06).stroke(edge_of(colour), width)

    def floor(self, w, d, colour="grass", z=0.0):
        self.face(colour, (-w / 2, -d / 2, z), (w / 2, -d / 2, z), (w / 2, d / 2, z), (-w / 2, d / 2, z))

    def block(self, x0, y0, x1, y1, z0, z1, colour, top=None):
        """A box; its left face is bright, its right face in shade."""
        self.face(lighter(colour, 0.12), (x0, y1, z0), (x1, y1, z0), (x1, y1, z1), (x0, y1, z1))
        self.face(darker(colour, 0.14), (x1, y1, z0), (x1, y0, z0), (x1, y0, z1), (x1, y1, z1))
        self.face(top or lighter(colour, 0.3), (x0, y0, z1), (x1, y0, z1), (x1, y1, z1), (x0, y1, z1))

    def gable(self, x0, y0, x1, y1, z, height, colour, wall, out=0.12):
        """A roof whose ridge runs from the lower left to the upper right."""
        mid = (x0 + x1) / 2
        self.face(lighter(colour, 0.15), (mid, y1 + out, z + height), (mid, y0 - out, z + height), (x0 - out, y0 - out, z - 3), (x0 - out, y1 + out, z - 3))
        self.face(wall, (x0, y1, z), (x1, y1, z), (mid, y1, z + height))
        self.face(darker(colour, 0.12), (mid, y1 + out, z + height), (mid, y0 - out, z + height), (x1 + out, y0 - out, z - 3), (x1 + out, y1 + out, z - 3))
        self.b.shape(*(self.point(*p) for p in ((mid, y1 + out, z + height), (x0 - out, y1 + out, z - 3), (x0 - out + 0.08, y1 + out, z - 6), (mid, y1 + out, z + height - 6))))
        self.b.fill(lighter(colour, 0.2)).stroke(edge_of(colour), LINE * 0.7)

    def pyramid(self, x0, y0, x1, y1, z, height, colour, out=0.15):
        top = ((x0 + x1) / 2, (y0 + y1) / 2, z + height)
        x0, y0, x1, y1 = x0 - out, y0 - out, x1 + out, y1 + out
        self.face(lighter(colour, 0.15), (x0, y1, z), (x1, y1, z), top)
        self.face(darker(colour, 0.14), (x1, y1, z), (x1, y0, z), top)

    def opening(self, x, y, side, width, height, z=0.0, colour="shade"):
        """A door or window in a face: side "left" lies along x, "right" along y."""
        along = (width / 2, 0) if side == "left" else (0, width / 2)
        points = [(x - along[0], y - along[1], z), (x + along[0], y + along[1], z), (x + along[0], y + along[1], z + height), (x - along[0], y - along[1], z + height)]
        self.b.shape(*(self.point(*p) for p in points)).fill(colour).stroke(edge_of("wood"), LINE * 0.8)

    def earth(self, w, d):
        """The grass is worn where people come and go."""
        for reach, tone, alpha in ((1.0, "b89a5e", 0.5), (0.94, "cfb074", 0.8), (0.84, "dfc896", 0.9)):
            points = []
            for step in range(40):
                turn = step * math.tau / 40
                x, y = math.cos(turn), math.sin(turn)
                rim = reach * (0.97 + 0.03 * math.sin(turn * 7 + w)) / (abs(x) ** 8 + abs(y) ** 8) ** 0.125
                points.append(self.point(x * rim * w / 2, y * rim * d / 2))
            self.b.shape(*points).fill(tone, alpha)
        for turn in (0.5, 1.1, 2.0, 3.6, 5.3):
            x, y = self.point(math.cos(turn) * w * 0.47, math.sin(turn) * d * 0.47)
            for lean in (-3, 0, 3):
                self.b.line((x + lean * 0.4, y + 1), (x + lean, y - 5 + abs(lean) * 0.5)).stroke(darker("grass", 0.25), 1.6)

    def shadow(self, w, d):
        self.earth(w + 0.5, d + 0.5)
        self.b.shape(*(self.point(*p) for p in ((-w / 2, -d / 2), (w / 2 + 0.3, -d / 2), (w / 2 + 0.3, d / 2), (-w / 2, d / 2)))).fill("shade", 0.22)


def patch(b, x, y, radius, colour, alpha):
    """A soft spot that lies on the ground."""
    b.c.save()
    b.c.translate(x, y)
    b.c.scale(1, 0.5)
    b.circle(0, 0, radius).glow(0, 0, radius, colour, alpha)
    b.c.restore()


def meadow(b, seed=3):
    """Covers the picture with grass in flower."""
    w, h, chance = b.width, b.height, random.Random(seed)
    spots = w * h / 5000
    b.box(0, 0, w, h).fade(lighter("grass", 0.1), mix("grass", "leaf", 0.3))
    for _ in range(round(spots)):
        patch(b, chance.uniform(0, w), chance.uniform(0, h), chance.uniform(40, 110), chance.choice((lighter("grass", 0.4), "leaf", "c9cf6e")), 0.35)
    for _ in range(round(spots * 3.6)):
        x, y = chance.uniform(8, w - 8), chance.uniform(12, h - 4)
        for lean in (-2, 0, 2):
            b.line((x + lean * 0.6, y), (x + lean * 1.4, y - 5 + abs(lean) * 0.5)).stroke("leaf", 1.3, 0.6)
    for _ in range(round(spots * 0.6)):
        x, y, colour = chance.uniform(0, w), chance.uniform(0, h), chance.choice(("cream", "gold", "f2c4cf"))
        for _ in range(4):
            b.circle(x + chance.gauss(0, 9), y + chance.gauss(0, 5), 1.8).fill(colour, 0.9)


@shape
def village_ground(b):
    """For a small picture of the village."""
    b.box(1, 1, b.width - 2, b.height - 2, 9)
    b.c.clip()
    meadow(b, 4)
    b.c.reset_clip()
    b.box(1, 1, b.width - 2, b.height - 2, 9).stroke(edge_of("leaf"), 2)


def rise_of(cells):
    return cells * 16 + 4


@shape
def house_on_map(b, cells="3", roof="roof", wall="cream"):
    size = int(cells)
    g, s = Ground(b, rise_of(size)), size * 0.36
    g.shadow(size * 0.84, size * 0.84)
    g.block(-s, -s, s, s, 0, 15 * size, wall)
    g.opening(0, s, "left", 0.5, 11 * size * 0.8, 0, "wood")
    g.opening(s, 0, "right", 0.4, 16, 12, "sky")
    g.gable(-s, -s, s, s, 15 * size, 14 * size, roof, lighter(wall, 0.2))


@shape
def mill_on_map(b):
    g = Ground(b, rise_of(3))
    g.shadow(2.4, 2.4)
    g.block(-0.9, -0.9, 0.9, 0.9, 0, 14, "stone")
    top, bottom = 0.55, 0.8
    for colour, points in ((lighter("cream", 0.2), ((-bottom, bottom, 14), (bottom, bottom, 14), (top, top, 84), (-top, top, 84))),
                           (darker("cream", 0.14), ((bottom, bottom, 14), (bottom, -bottom, 14), (top, -top, 84), (top, top, 84)))):
        g.face(colour, *points)
    g.opening(0, 0.8, "left", 0.4, 26, 14, "wood")
    g.pyramid(-top, -top, top, top, 84, 34, "roof")


@shape
def mill_sails(b):
    """Four sails about the picture's middle."""
    b.c.translate(b.width / 2, b.height / 2)
    reach = b.width / 2 - 4
    for quarter in range(4):
        b.c.save()
        b.c.rotate(quarter * math.pi / 2 + 0.3)
        b.box(-2.5, 0, 5, reach, 2).inked("wood", 1.6)
        b.box(2, reach * 0.28, reach * 0.3, reach * 0.68, 2).inked("parchment", 1.6)
        for step in (0.45, 0.62, 0.79):
            b.line((2, reach * step), (2 + reach * 0.3, reach * step)).stroke("wood", 1.2, 0.7)
        b.c.restore()
    b.circle(0, 0, 6).inked("darkwood", 1.8)


@shape
def tree_on_map(b, colour="leaf"):
    x, y = b.width / 2, b.height - 8
    b.ellipse(x + 4, y, b.width * 0.3, 7).fill("shade", 0.25)
    b.box(x - 4, y - 24, 8, 26, 3).inked("wood", LINE)
    r = b.width * 0.24
    for passes in (0, 1):
        for dx, dy, part in ((-0.8, 0.2, 0.9), (0.8, 0.2, 0.9), (0, -0.8, 1)):
            b.circle(x + dx * r, y - 24 - r + dy * r, r * part)
            if passes:
                b.soft(colour, 0.22, 0.04)
            else:
                b.stroke(edge_of(colour), LINE * 2)


@shape
def rock_on_map(b, colour="stone"):
    w, h = b.width, b.height
    b.ellipse(w * 0.54, h - 7, w * 0.42, 6).fill("shade", 0.25)
    b.shape((w * 0.1, h - 8), (w * 0.1, h * 0.4, w * 0.35, 4, w * 0.55, 6), (w * 0.8, h * 0.2, w * 0.95, h * 0.5, w * 0.9, h - 8)).inked(colour, LINE)


# Parts of people, each seen from the front or from behind; they are joined and moved by the models

@shape
def torso(b, colour="blue", side="front", apron=""):
    w, h = b.width, b.height
    b.shape((w * 0.24, 2), (w * 0.76, 2), (w - 2, h * 0.4, w - 2, h * 0.8, w * 0.88, h - 2), (w * 0.12, h - 2), (2, h * 0.8, 2, h * 0.4, w * 0.24, 2)).inked(colour, LINE)
    b.box(w * 0.1, h * 0.66, w * 0.8, h * 0.14, 1).fill("darkwood")
    if side == "front":
        b.box(w * 0.4, h * 0.64, w * 0.2, h * 0.18, 1).inked("gold", 1)
    if apron:
        b.shape((w * 0.3, h * 0.2), (w * 0.7, h * 0.2), (w * 0.78, h - 3), (w * 0.22, h - 3)).fill(apron)


@shape
def face(b, side="front", helmet="steel", hair="wood"):
    """A head that looks to the lower left, or away."""
    w, h = b.width, b.height
    r = min(w, h) / 2 - 3
    x, y = w / 2, h / 2 + 1
    b.circle(x, y, r).inked("skin", LINE, 0.2, 0.05)
    if side == "front":
        features(b, x, y, r, hair, -0.16)
    else:
        b.circle(x, y, r).soft(hair).stroke(edge_of(hair), LINE)
    cover = hair if helmet == "none" else helmet
    b.shape((x - r, y - r * 0.05), (x - r * 1.05, y - r * 1.5, x + r * 1.05, y - r * 1.5, x + r, y - r * 0.05), (x, y - r * (0.45 if side == "front" else -0.2))).inked(cover, LINE)


@shape
def leg(b, colour="darkwood"):
    w, h = b.width, b.height
    b.box(2, 2, w - 4, h - 6, 3).inked(colour, LINE)
    b.box(1.5, h - 8, w - 3, 6.5, 3).inked("ink", 1)


@shape
def arm(b, colour="blue"):
    w, h = b.width, b.height
    b.box(2, 2, w - 4, h - 8, w / 2 - 2).inked(colour, LINE)
    b.circle(w / 2, h - 6, w / 2 - 2).inked("skin", 1.6)


@shape
def blade(b):
    w, h = b.width, b.height
    b.shape((w / 2, 2), (w * 0.76, 8), (w * 0.76, h * 0.7), (w * 0.24, h * 0.7), (w * 0.24, 8)).inked("steel", 1.8, 0.5, 0.05)
    b.box(1, h * 0.68, w - 2, 5, 2).inked("gold", 1.5)
    b.box(w * 0.34, h * 0.76, w * 0.32, h * 0.22, 2).inked("wood", 1.5)


@shape
def round_shield(b, colour="red"):
    r = min(b.width, b.height) / 2
    b.ellipse(b.width / 2, b.height / 2, r - 2, r - 2).inked("steel", LINE)
    b.ellipse(b.width / 2, b.height / 2, r - 5, r - 5).soft(colour)
    b.circle(b.width / 2, b.height / 2, r * 0.22).inked("gold", 1.5)


@shape
def ground_shadow(b):
    b.ellipse(b.width / 2, b.height / 2, b.width / 2 - 1, b.height / 2 - 1).fill("shade", 0.28)


# Effects

@shape
def burst(b, inner="gold", outer="red"):
    r = min(b.width, b.height) / 2
    x, y = b.width / 2, b.height / 2
    b.shape(*star_points(x, y, r - 2, r * 0.62, 11, 8)).fill(outer).stroke(edge_of(outer), LINE)
    b.shape(*star_points(x, y, r * 0.72, r * 0.46, 11, 20)).fill(mix(inner, outer, 0.3))
    b.circle(x, y, r * 0.36).fill(lighter(inner, 0.6))


@shape
def puff(b, colour="stone"):
    w, h = b.width, b.height
    for x, y, r in ((0.34, 0.56, 0.27), (0.66, 0.58, 0.25), (0.5, 0.36, 0.26)):
        b.circle(x * w, y * h, r * w).fill(darker(colour, 0.1))
    for x, y, r in ((0.34, 0.54, 0.22), (0.65, 0.55, 0.2), (0.49, 0.34, 0.21)):
        b.circle(x * w, y * h, r * w).fill(lighter(colour, 0.35))


@shape
def shard(b, colour="stone"):
    w, h = b.width, b.height
    b.shape((w * 0.1, h * 0.6), (w * 0.45, h * 0.08), (w * 0.92, h * 0.4), (w * 0.7, h * 0.92)).inked(colour, 1.8)


# Paintings

def _hills(b, height, colour, bumps, seed=0.0):
    """A ridge across the picture whose highest points stand `height` above its lower edge."""
    w, h = b.width, b.height
    points = [(0, h)]
    for step in range(0, 41):
        x = step / 40
        points.append((x * w, h - height * (0.78 + 0.22 * math.sin(x * bumps + seed))))
    b.shape(*points, (w, h)).fade(lighter(colour, 0.25), darker(colour, 0.05), h - height, h)


def _stand(b, name, x, y, size, scale=1.0, *arguments):
    """Puts a map picture with its lower edge on (x, y)."""
    inner = Brush(size[0] * scale, size[1] * scale)
    inner.c.scale(scale, scale)
    inner.width, inner.height = size
    SHAPES[name](inner, *arguments)
    inner.width, inner.height = inner.surface.get_width(), inner.surface.get_height()
    b.place(inner, x, y - inner.height / 2)


@shape
def village_painting(b):
    """The village on a quiet morning, for the start of the game. The upper right belongs to its name, the lower left to a crest."""
    w, h = b.width, b.height
    b.box(0, 0, w, h).fade("8fc7e0", "fbeccb", 0, h * 0.62)
    b.circle(w * 0.33, h * 0.2, h * 0.34).glow(w * 0.33, h * 0.2, h * 0.34, "fff3cf", 0.9)
    b.circle(w * 0.33, h * 0.2, h * 0.055).fill("fff6dc")
    for x, y, r in ((0.14, 0.14, 0.05), (0.5, 0.13, 0.038), (0.9, 0.36, 0.034)):
        for dx, dy, part in ((-1.5, 0.2, 0.7), (-0.5, -0.25, 1), (0.6, 0, 0.9), (1.5, 0.3, 0.6)):
            b.circle(w * x + dx * r * h, h * y + dy * r * h, r * h * part).fill("white", 0.75)
    _hills(b, h * 0.56, "a9cbb4", 9, 0.4)
    _hills(b, h * 0.5, "9dc48c", 7, 2.2)
    _hills(b, h * 0.42, "grass", 5, 4.4)
    b.shape((w * 0.46, h), (w * 0.5, h * 0.86, w * 0.7, h * 0.8, w * 0.52, h * 0.66), (w * 0.55, h * 0.655), (w * 0.78, h * 0.8, w * 0.62, h * 0.86, w * 0.64, h)).fill("ead9a8")
    s = h / 768
    for name, x, y, size, scale, *arguments in (
            ("tree_on_map", 0.06, 0.68, (80, 100), 1.1), ("tree_on_map", 0.95, 0.7, (80, 100), 1.1), ("castle_on_map", 0.52, 0.7, (272, 300), 1.25, "2"),
            ("mill_on_map", 0.2, 0.74, (200, 220), 1.15), ("house_on_map", 0.79, 0.77, (200, 180), 1.05, "3", "roof", "cream"),
            ("tree_on_map", 0.31, 0.77, (80, 100), 1.0, "orange"), ("tree_on_map", 0.68, 0.74, (80, 100), 0.9),
            ("house_on_map", 0.42, 0.84, (140, 130), 1.2, "2", "ochre", "lightwood"),
            ("farm_on_map", 0.28, 0.95, (200, 150), 1.2, "2"), ("crops_on_map", 0.28, 0.95, (200, 150), 1.2),
            ("camp_ground_on_map", 0.83, 0.96, (264, 170), 1.1), ("camp_on_map", 0.83, 0.96, (264, 170), 1.1, "3"),
            ("rock_on_map", 0.66, 0.97, (72, 52), 0.9),
            ("tree_on_map", 0.98, 1.0, (80, 100), 1.5, "orange")):
        _stand(b, name, w * x, h * y, size, scale * s, *arguments)
        if name == "mill_on_map":
            _stand(b, "mill_sails", w * x - 16 * s, h * y - 74 * s, (150, 150), scale * s)


@shape
def word_mark(b, words, colour="gold"):
    """A name on a board."""
    w, h = b.width, b.height
    b.box(4, h * 0.2, w - 8, h * 0.62, h * 0.14).inked("wood", 4)
    b.box(12, h * 0.2 + 8, w - 24, h * 0.62 - 16, h * 0.1).stroke(lighter("lightwood", 0.3), 2, 0.6)
    b.text(words, w / 2, h * 0.5, min(h * 0.5, w * 1.5 / len(words)), colour, "ink", "Averia Serif GWF")
