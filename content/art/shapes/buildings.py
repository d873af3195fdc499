"""Buildings that have levels. Each level is made of a better material than the one before, and adds a piece.

What a building holds is a picture of its own, of the same size, which the model lays over it."""

from collections import namedtuple

from icons import star_points
from paint import darker, edge_of, lighter
from skin import shape
from village import LINE, Ground, rise_of

Material = namedtuple("Material", "wall trim joints")
TIMBER = Material("lightwood", "darkwood", "planks")
PLASTER = Material("cream", "wood", "beams")
STONE = Material("stone", "grey", "courses")
BRICK = Material("c47a5c", "parchment", "courses")
GRANITE = Material("7f8aa0", "steel", "courses")
MARBLE = Material("f6f3ee", "gold", "courses")

# By the number of a building's levels.
LADDERS = {2: (PLASTER, BRICK), 3: (TIMBER, STONE, MARBLE), 4: (TIMBER, STONE, GRANITE, MARBLE),
           5: (TIMBER, STONE, BRICK, GRANITE, MARBLE), 6: (TIMBER, PLASTER, STONE, BRICK, GRANITE, MARBLE)}


class Plot(Ground):
    """The ground of one level of a building, with the pieces that all of them are built from."""

    def __init__(self, brush, cells, level=1, levels=6):
        super().__init__(brush, rise_of(cells))
        self.level = int(level)
        self.material = LADDERS[levels][self.level - 1]
        self.wall, self.trim = self.material.wall, self.material.trim

    def rule(self, start, end, colour, width=1.1, alpha=0.3):
        self.b.line(self.point(*start), self.point(*end)).stroke(colour, width, alpha)

    def walls(self, x0, y0, x1, y1, z0, z1, top=None):
        """A block of the level's material."""
        self.block(x0, y0, x1, y1, z0, z1, self.wall, top)
        for (ax, ay), (bx, by) in (((x0, y1), (x1, y1)), ((x1, y1), (x1, y0))):
            length = abs(bx - ax) + abs(by - ay)
            self._joints(lambda share, z: (ax + (bx - ax) * share, ay + (by - ay) * share, z), length, z0, z1)

    def _joints(self, at, length, z0, z1):
        ink = edge_of(self.wall)
        if self.material.joints == "courses":
            rows, count = max(1, round((z1 - z0) / 9)), max(1, round(length / 0.45))
            for row in range(rows):
                low, high = z0 + (z1 - z0) * row / rows, z0 + (z1 - z0) * (row + 1) / rows
                self.rule(at(0, low), at(1, low), ink)
                for share in ((stone + 1 - row % 2 / 2) / count for stone in range(count - 1 + row % 2)):
                    self.rule(at(share, low), at(share, high), ink)
            return
        beams = self.material.joints == "beams"
        count = max(1, round(length / (0.55 if beams else 0.2)))
        for share in (step / count for step in range(1, count)):
            self.rule(at(share, z0 + 1), at(share, z1 - 1), *((self.trim, 2.6, 0.9) if beams else (ink,)))

    def ledge(self, x0, y0, x1, y1, z, out=0.07, height=5):
        self.block(x0 - out, y0 - out, x1 + out, y1 + out, z, z + height, self.trim, lighter(self.wall, 0.2))

    def battlements(self, x0, y0, x1, y1, z, count=3, size=0.26):
        """A ledge with teeth all around."""
        self.ledge(x0, y0, x1, y1, z)
        steps = range(count)
        for i, j in sorted(((i, j) for i in steps for j in steps if {i, j} & {0, count - 1}), key=sum):
            x, y = x0 + (x1 - x0 - size) * i / (count - 1), y0 + (y1 - y0 - size) * j / (count - 1)
            self.block(x, y, x + size, y + size, z + 5, z + 13, self.wall)

    def roof(self, x0, y0, x1, y1, z, height, colour):
        """A tiled gable with a ridge."""
        self.gable(x0, y0, x1, y1, z, height, colour, lighter(self.wall, 0.1))
        mid = (x0 + x1) / 2
        for share in (0.25, 0.5, 0.75):
            x, level = mid + (x1 + 0.12 - mid) * share, z + height - (height + 3) * share
            self.rule((x, y0 - 0.12, level), (x, y1 + 0.12, level), edge_of(colour), 1.4, 0.4)
        self.b.line(self.point(mid, y0 - 0.12, z + height), self.point(mid, y1 + 0.12, z + height))
        self.b.stroke(edge_of(self.trim), 6).stroke(self.trim, 3)

    def spire(self, x, y, half, z, height, colour, out=0.12):
        self.pyramid(x - half, y - half, x + half, y + half, z, height, colour, out)
        for share in (0.3, 0.6):
            reach, level = (half + out) * (1 - share), z + height * share
            corners = ((x - reach, y + reach), (x + reach, y + reach), (x + reach, y - reach))
            self.b.line(*(self.point(*corner, level) for corner in corners)).stroke(edge_of(colour), 1.3, 0.35)
        if self.material is MARBLE:
            self.ball(x, y, z + height + 1, 4, "gold")

    def turret(self, x, y, half, height, roof):
        self.walls(x - half, y - half, x + half, y + half, 0, height)
        self.opening(x, y + half, "left", half * 0.5, 10, height - 17)
        self.ledge(x - half, y - half, x + half, y + half, height, 0.05, 4)
        self.spire(x, y, half, height + 4, 14 + half * 36, roof)

    def door(self, x, y, width, height, colour="wood"):
        """An arch in a left face."""
        for more, fill in ((0.08, self.trim), (0, colour)):
            left, right, top = x - width / 2 - more, x + width / 2 + more, height * 1.12 + more * 44
            arch = (*self.point(left, y, top), *self.point(right, y, top), *self.point(right, y, height * 0.6))
            self.b.shape(self.point(left, y), self.point(left, y, height * 0.6), arch, self.point(right, y)).inked(fill, 1.6, 0.1)

    def flag(self, x, y, z, height, colour):
        px, py = self.point(x, y, z + height)
        self.b.line((px, py + height), (px, py)).stroke(edge_of("wood"), 2.6)
        self.b.shape((px, py), (px + 18, py + 6), (px, py + 12)).inked(colour, 1.6)

    def ball(self, x, y, z, radius, colour):
        self.b.circle(*self.point(x, y, z), radius).inked(colour, 1.6)

    def barrel(self, x, y, colour="wood"):
        px, py = self.point(x, y)
        self.b.box(px - 7, py - 16, 14, 18, 5).inked(colour, 1.6)
        self.b.line((px - 6, py - 6), (px + 6, py - 6)).stroke(edge_of(colour), 1.2, 0.6)
        self.b.ellipse(px, py - 14, 6, 3).inked(lighter(colour), 1.2)

    def wheel(self, x, y, z, radius, colour):
        px, py = self.point(x, y, z)
        self.b.shape(*star_points(px, py, radius, radius * 0.78, 10)).inked(colour, 1.8)
        self.b.circle(px, py, radius * 0.35).inked("ochre", 1.6)

    def goods(self, kind, x, y, z):
        """A coin, a loaf or a lump."""
        px, py = self.point(x, y, z)
        self.b.ellipse(px, py, 9 if kind == "bread" else 7, 6).inked(kind, 1.5)
        if kind == "bread":
            for dx in (-4, 0, 4):
                self.b.line((px + dx - 1, py + 1), (px + dx + 1, py - 3)).stroke("cream", 1.4, 0.8)
        elif kind == "gold":
            self.b.ellipse(px, py, 3.6, 3).stroke("cream", 1.2, 0.8)


@shape
def castle_on_map(b, level="1"):
    g = Plot(b, 4, level, 5)
    roof, tall = ("ochre", "roof", "green", "blue", "violet")[g.level - 1], 34 + 6 * g.level
    g.shadow(3.6, 3.6)
    g.block(-1.7, -1.7, 1.7, 1.7, 0, 3, "sand" if g.level < 3 else "stone")
    if g.level >= 4:
        g.turret(-1.25, -1.25, 0.35, tall + 34, roof)
    if g.level >= 2:
        g.turret(1.3, -1.3, 0.35, tall + 14, roof)
        g.turret(-1.3, 1.3, 0.35, tall + 14, roof)
    g.walls(-1.2, -1.2, 1.2, 1.2, 0, tall)
    g.door(0, 1.2, 0.8, 30, "darkwood")
    for y in (-0.55, 0.35):
        g.opening(1.2, y, "right", 0.28, 15, tall - 26, "gold")
    if g.level == 1:
        g.spire(0, 0, 1.2, tall, 50, roof, 0.18)
        g.block(-0.3, -0.3, 0.3, 0.3, tall + 36, tall + 54, g.wall)
        g.spire(0, 0, 0.3, tall + 54, 22, roof)
        g.flag(0, 0, tall + 74, 24, "blue")
        return
    g.ledge(-1.2, -1.2, 1.2, 1.2, tall)
    keep = tall + 14 + 6 * g.level
    g.walls(-0.65, -0.65, 0.65, 0.65, tall + 5, keep)
    g.opening(0, 0.65, "left", 0.3, 13, keep - 18, "gold")
    g.opening(0.65, 0, "right", 0.3, 13, keep - 18, "gold")
    g.spire(0, 0, 0.65, keep, 44, roof, 0.16)
    for along in (-0.8, -0.3, 0.2, 0.7):
        g.block(along, 0.98, along + 0.26, 1.24, tall + 5, tall + 13, g.wall)
        g.block(0.98, along, 1.24, along + 0.26, tall + 5, tall + 13, g.wall)
    if g.level >= 3:
        g.turret(1.3, 1.3, 0.35, tall - 4, roof)
    g.flag(0, 0, keep + 44, 24, "red" if roof == "blue" else "blue")
    if g.level == 5:
        for x in (-1.3, 1.3):
            g.flag(x, -x, tall + 46, 18, "gold")


def _lookout(g, x, y, z):
    """An archer, as far as he rises above the parapet that is drawn next."""
    b = g.b
    px, py = g.point(x, y, z)
    b.shape((px - 8, py + 3), (px - 8, py - 10, px - 4, py - 13, px, py - 13), (px + 4, py - 13, px + 8, py - 10, px + 8, py + 3)).inked("leaf", 1.6)
    b.line((px - 11, py - 25), (px - 17, py - 16, px - 17, py - 6, px - 10, py + 2)).stroke(edge_of("wood"), 4.4).stroke("lightwood", 2.2)
    b.line((px - 11, py - 25), (px - 10, py + 2)).stroke("cream", 0.9)
    b.circle(px, py - 19, 9).inked("leaf", 1.6)
    b.circle(px - 1.6, py - 17.6, 6.2).inked("skin", 1.1, 0.2, 0.05)
    for dx in (-4, 0.6):
        b.circle(px + dx, py - 18, 1.1).fill("ink")


@shape
def tower_on_map(b, level="1"):
    g = Plot(b, 2, level)
    tall = 44 + 5 * g.level
    g.shadow(1.6, 1.6)
    if g.level == 1:
        for x, y in ((-0.5, -0.5), (0.5, -0.5), (-0.5, 0.5), (0.5, 0.5)):
            g.block(x - 0.09, y - 0.09, x + 0.09, y + 0.09, 0, tall, "wood")
        for start, end in (((-0.5, 0.6), (0.5, 0.6)), ((0.6, 0.5), (0.6, -0.5))):
            for low, high in ((start, end), (end, start)):
                g.rule((*low, 6), (*high, tall - 8), "darkwood", 3, 1)
        g.walls(-0.7, -0.7, 0.7, 0.7, tall, tall + 14, darker("wood"))
        g.flag(-0.6, -0.6, tall + 14, 22, "red")
        _lookout(g, 0.1, 0.1, tall + 14)
        return
    if g.level >= 4:
        g.block(-0.76, -0.76, 0.76, 0.76, 0, 9, "grey")
    g.walls(-0.6, -0.6, 0.6, 0.6, 9 if g.level >= 4 else 0, tall)
    g.opening(0, 0.6, "left", 0.36, 19, 9 if g.level >= 4 else 0, "darkwood")
    g.opening(0.6, 0, "right", 0.2, 14, tall * 0.6)
    if g.level == 2:
        g.ledge(-0.66, -0.66, 0.66, 0.66, tall, height=9)
        g.spire(-0.3, -0.3, 0.3, tall + 9, 30, "ochre")
        _lookout(g, 0.22, 0.22, tall + 8)
        g.block(0.1, 0.56, 0.66, 0.66, tall + 9, tall + 14, "wood")
        g.block(0.56, 0.1, 0.66, 0.66, tall + 9, tall + 14, "wood")
        return
    g.battlements(-0.7, -0.7, 0.7, 0.7, tall, size=0.3)
    if g.level >= 4:
        g.block(-0.36, -0.36, 0.36, 0.36, tall + 5, tall + 22, g.wall)
        g.spire(0, 0, 0.4, tall + 22, 30, ("green", "blue", "violet")[g.level - 4])
    if g.level != 4:
        g.flag(0, 0, tall + (5 if g.level == 3 else 52), 30 if g.level == 3 else 18, "red")
    _lookout(g, 0.42, 0.42, tall + 7)
    g.block(0.44, 0.44, 0.7, 0.7, tall + 5, tall + 13, g.wall)


@shape
def wall_on_map(b, level="1", number="0"):
    """The number adds up the neighbours: 1 lower left, 2 upper left, 4 upper right, 8 lower right."""
    g, joints = Plot(b, 1, level, 5), int(number)
    post, half, low = 0.16 + 0.008 * g.level, 0.09 + 0.008 * g.level, 16 + 2 * g.level
    if joints & 2:
        g.walls(-0.5, -half, -post, half, 0, low)
    if joints & 4:
        g.walls(-half, -0.5, half, -post, 0, low)
    g.walls(-post, -post, post, post, 0, low + 5)
    if g.level in (1, 4, 5):
        g.pyramid(-post, -post, post, post, low + 5, 10, "wood" if g.level == 1 else g.trim, 0)
    if joints & 1:
        g.walls(-half, post, half, 0.5, 0, low)
    if joints & 8:
        g.walls(post, -half, 0.5, half, 0, low)


# Where resources come from, and where they are kept

@shape
def mine_on_map(b, ore="gold", level="1", levels="6"):
    g = Plot(b, 3, level, int(levels))
    grade = g.level * 6 // int(levels)
    g.shadow(2.6, 2.6)
    for x, y, r in ((-0.6, -0.6, 40 + 2 * grade), (0.4, -0.75, 32), (-0.9, 0.25, 29)):
        px, py = g.point(x, y)
        b.shape((px - r, py + r * 0.3), (px - r * 0.8, py - r * 0.45), (px - r * 0.2, py - r), (px + r * 0.45, py - r * 0.85),
                (px + r, py - r * 0.1), (px + r * 0.9, py + r * 0.4), (px, py + r * 0.6)).inked("grey" if ore == "gold" else "sandline", LINE)
        b.shape((px - r * 0.8, py - r * 0.45), (px - r * 0.2, py - r), (px + r * 0.05, py - r * 0.3), (px - r * 0.5, py + r * 0.1)).fill("cream", 0.25)
        for dx, dy in ((0.35, -0.45), (-0.45, -0.3))[:(grade + 2) // 3]:
            b.shape(*star_points(px + r * dx, py + r * dy, 5, 3, 4)).inked(ore, 1.2)
    if grade >= 5:
        g.walls(0.55, -0.95, 0.95, -0.55, 0, 58, "shade")
    tall = 27 + 2 * grade
    g.walls(-0.55, -0.1, 0.45, 0.8, 0, tall)
    g.door(-0.05, 0.8, 0.55, 23, "shade")
    if grade >= 2:
        g.roof(-0.55, -0.1, 0.45, 0.8, tall, 15, "ochre" if ore == "gold" else "water")
    if grade >= 3:
        for x in (-0.2, 0.1):
            g.rule((x, 0.82), (x, 1.4), "ink", 2, 0.9)
        g.barrel(-0.85, 1.1)
    if grade >= 4:
        for x, y in ((-0.95, -0.45), (-0.45, -0.95)):
            g.rule((x, y, 22), (-0.7, -0.7, 58), "darkwood", 4, 1)
        g.wheel(-0.7, -0.7, 58, 13, g.trim)


@shape
def ore_on_map(b, ore="gold", full="3"):
    g = Plot(b, 3)
    lumps = ((0.8, 0.3, 4), (1.1, 0.35, 4), (0.85, 0.65, 4), (1.15, 0.7, 4), (0.95, 0.5, 12), (1.15, 0, 4), (0.7, 1, 4), (1.05, 1.05, 4), (0.95, 0.85, 12))
    for x, y, z in sorted(lumps[:(1, 3, 5, 9)[int(full)]], key=lambda lump: (lump[2], lump[0] + lump[1])):
        g.goods(ore, x, y, z)


@shape
def farm_on_map(b, level="1"):
    """The field, and behind it the yard."""
    g = Plot(b, 3, level)
    g.floor(2.85, 2.85, "sandline")
    g.face("wood", (-1.3, -0.35), (1.3, -0.35), (1.3, 1.3), (-1.3, 1.3))
    right, tall = -0.5 + 0.16 * g.level, 14 + 3 * g.level
    g.walls(-1.25, -1.3, right, -0.55, 0, tall)
    g.door((right - 1.25) / 2, -0.55, 0.36, 12 + g.level, "darkwood")
    g.roof(-1.25, -1.3, right, -0.55, tall, 11 + 2 * g.level, "ochre" if g.level < 3 else "green")
    if g.level >= 4:
        g.turret(0.98, -0.95, 0.28, 8 * g.level, "green")
    elif g.level >= 2:
        px, py = g.point(0.85, -0.9)
        b.shape((px - 17, py + 3), (px - 16, py - 30, px + 16, py - 30, px + 17, py + 3), (px, py + 8)).inked("gold", LINE)
    if g.level == 3:
        g.barrel(0.35, -0.65)


@shape
def crops_on_map(b, ripe="3"):
    """Four stages, from seedlings on."""
    g, stage = Plot(b, 3), int(ripe)
    tall, colour = 4 + 5 * stage, ("leaf", "green", "c9c04f", "gold")[stage]
    for row in range(4):
        for column in range(6):
            x, y = g.point(-1.08 + column * 0.43, -0.1 + row * 0.4)
            b.shape((x - 5, y + 2), (x - 6, y - tall, x + 6, y - tall, x + 5, y + 2)).inked(colour, 1.3)


STORE_RIM = 24


@shape
def store_on_map(b, goods="gold", level="1", levels="6"):
    """An open bin under the sign of its goods."""
    g = Plot(b, 3, level, int(levels))
    grade, roof = g.level * 6 // int(levels), {"gold": "ochre", "bread": "green", "sand": "water"}[goods]
    g.shadow(2.6, 2.6)
    if grade >= 3:
        g.block(-1.3, -1.3, 1.3, 1.3, 0, 4, "grey")
    if grade >= 4:
        g.turret(-0.95, -0.95, 0.32, 26 + 5 * grade, roof)
    g.walls(-1, -1, 1, 1, 0, STORE_RIM - 4)
    g.ledge(-1, -1, 1, 1, STORE_RIM - 4, 0.05, 4)
    g.floor(1.7, 1.7, darker(g.wall, 0.6), STORE_RIM)
    for x in (-1, 1) if grade >= 2 else ():
        half, tall = (0.13, 34) if grade < 5 else (0.22, 38)
        g.walls(x - half, -x - half, x + half, -x + half, 0, tall)
        g.spire(x, -x, half, tall, 8 + 2 * grade, roof, 0.07)
    for x, y in ((0, 1.03), (1.03, 0)):
        g.ball(x, y, 11, 10.5, darker(roof, 0.35))
        g.goods(goods, x, y, 11)


@shape
def heap_on_map(b, goods="gold", full="3"):
    """What lies in a store."""
    g, stage = Plot(b, 3), int(full)
    for layer, count in enumerate(((1,), (3,), (5, 3), (5, 4, 3, 2, 1))[stage]):
        places = [(step - (count - 1) / 2) * 0.3 for step in range(count)]
        for x, y in sorted(((x, y) for x in places for y in places), key=sum):
            g.goods(goods, x, y, STORE_RIM + 2 + 8 * layer)


# The army

@shape
def barracks_on_map(b, level="1"):
    g = Plot(b, 3, level, 5)
    tall = 26 + 3 * g.level
    g.shadow(2.7, 2.7)
    g.walls(-1.15, -1.1, 0.85, 1, 0, tall)
    g.door(-0.15, 1, 0.65, 24, "darkwood")
    for y in (-0.6, 0.1):
        g.opening(0.85, y, "right", 0.3, 10, 11)
    g.roof(-1.15, -1.1, 0.85, 1, tall, 32, "red")
    x, y = g.point(-0.15, 1, tall + 10)
    for side in (-7, 7):
        b.line((x - side, y + 7), (x + side, y - 7)).stroke("ink", 4.5).stroke("steel", 2.2)
    if g.level >= 4:
        g.turret(1.05, -0.95, 0.3, tall + 18, "red")
    if g.level >= 3:
        g.turret(1.05, 1.05, 0.3, tall + 6, "red")
    elif g.level == 2:
        g.barrel(1.2, 0.5)
        g.barrel(1.15, 0.95)
    if g.level in (2, 5):
        g.flag(-0.15, -0.6, tall + 32, 22, "gold")


@shape
def camp_ground_on_map(b, level="1"):
    """All that is behind every soldier."""
    g = Plot(b, 4, level, 5)
    if g.level >= 2:
        g.floor(3.85, 3.85, g.wall)
    g.floor(3.5, 3.5, "sand")
    for along in (step * 0.45 - 1.8 for step in range(9)) if g.level >= 4 else ():
        for x, y in ((along, -1.8), (-1.8, along)):
            g.walls(x - 0.11, y - 0.11, x + 0.11, y + 0.11, 0, 14, g.trim)


@shape
def camp_on_map(b, level="1"):
    """Tents and the fire, on the four middle cells: the soldiers stand around them."""
    g = Plot(b, 4, level, 5)
    colour, tall = ("ochre", "roof", "green", "blue", "violet")[g.level - 1], 38 + 4 * g.level
    tents = ((-0.45, -0.45, 0.55, tall, colour), (0.6, -0.6, 0.38, 32, "cream"), (-0.6, 0.6, 0.38, 32, "cream"))
    for x, y, half, height, cloth in tents[:g.level]:
        g.pyramid(x - half, y - half, x + half, y + half, 0, height, cloth, 0)
        g.face(darker(cloth, 0.7), (x - half / 3, y + half), (x + half / 3, y + half), (x, y + half / 2, height / 2), width=1)
    if g.level >= 3:
        g.flag(-0.45, -0.45, tall - 2, 18, "gold" if g.level == 5 else "red")
    x, y = g.point(0.5, 0.5)
    b.ellipse(x, y, 16, 8).inked("stone", LINE)
    b.shape((x - 9, y - 1), (x - 10, y - 16, x - 2, y - 15, x, y - 26), (x + 3, y - 15, x + 11, y - 16, x + 9, y - 1)).inked("orange", 1.6)


@shape
def laboratory_on_map(b, level="1"):
    """A workshop with chimneys and a great wheel."""
    g = Plot(b, 3, level, 4)
    tall = 27 + 3 * g.level
    g.shadow(2.7, 2.7)
    g.walls(-1.1, -1.1, 1.1, 1.1, 0, tall)
    g.door(-0.35, 1.1, 0.65, 24, "darkwood")
    for y in (-0.5, 0.4):
        g.opening(1.1, y, "right", 0.4, 12, 10, "orange")
    g.roof(-1.1, -1.1, 1.1, 1.1, tall, 28, "night")
    for y in (-0.7, 0.1)[:(g.level + 1) // 2]:
        g.walls(0.4, y - 0.2, 0.8, y + 0.2, tall + 10, tall + 34 + 3 * g.level, "shade")
    g.wheel(0.65, 1.14, 16, 14, "steel")
    if g.level >= 2:
        g.wheel(0, 1.12, tall + 9, 9, g.trim)


@shape
def tavern_on_map(b, level="1"):
    """Two floors, warm windows and a mug above the door."""
    g = Plot(b, 3, level, 2)
    g.shadow(2.7, 2.7)
    g.block(-1, -1, 1, 1, 0, 26, "stone")
    g.door(-0.3, 1, 0.55, 20)
    g.opening(0.55, 1, "left", 0.4, 11, 8, "gold")
    g.opening(1, 0, "right", 0.5, 11, 8, "gold")
    g.walls(-1.12, -1.12, 1.12, 1.12, 26, 48)
    for along in (-0.7, 0.7):
        g.opening(along, 1.12, "left", 0.36, 11, 31, "gold")
        g.opening(1.12, along, "right", 0.36, 11, 31, "gold")
    g.roof(-1.12, -1.12, 1.12, 1.12, 48, 32, "ochre")
    x, y = g.point(0, 1.12, 44)
    b.circle(x + 8, y + 1, 5).stroke(edge_of("bread"), 3)
    b.box(x - 7, y - 6, 14, 16, 3).inked("bread", 1.8)
    b.ellipse(x, y - 6, 9, 4).inked("white", 1.4)
    if g.level == 2:
        g.walls(0.4, -0.6, 0.8, -0.2, 58, 90, "shade")
        g.barrel(1.3, 0.5)
        g.barrel(1.25, 1)


@shape
def clan_hall_on_map(b, level="1"):
    """A long hall."""
    g = Plot(b, 3, level, 4)
    g.shadow(2.8, 2.6)
    if g.level >= 3:
        g.turret(-1.12, 1, 0.25, 44, "blue")
    g.walls(-1.1, -1, 1.1, 1, 0, 32)
    g.door(0, 1, 0.6, 24, "darkwood")
    for y in (-0.5, 0.3):
        g.opening(1.1, y, "right", 0.3, 12, 11, "gold")
    g.roof(-1.1, -1, 1.1, 1, 32, 38, "blue")
    if g.level >= 2:
        g.turret(1.1, 1.05, 0.27, 44, "blue")
    for y in (-0.8, 0.1) if g.level == 4 else ():
        g.flag(0, y, 70, 20, "gold")


@shape
def spell_tower_on_map(b, level="1"):
    """A slim tower with a shining stone."""
    g = Plot(b, 3, level, 3)
    tall, light = 52 + 10 * g.level, ("sky", "ruby", "gold")[g.level - 1]
    g.shadow(2.2, 2.2)
    g.walls(-0.95, -0.95, 0.95, 0.95, 0, 12)
    g.block(-0.62, -0.62, 0.62, 0.62, 12, tall, "violet")
    g.opening(0, 0.62, "left", 0.45, 25, 12)
    for z in range(28, tall - 20, 22):
        g.opening(0.62, 0, "right", 0.25, 14, z, light)
    g.ledge(-0.7, -0.7, 0.7, 0.7, tall, height=8)
    for x, y in ((-0.62, 0.62), (0.62, -0.62), (0.62, 0.62)) if g.level >= 2 else ():
        g.block(x - 0.1, y - 0.1, x + 0.1, y + 0.1, tall + 8, tall + 22, g.trim)
    x, y = g.point(0, 0, tall + 28)
    size = 8 + 2 * g.level
    b.circle(x, y, 30).glow(x, y, 30, light, 0.9)
    b.shape((x, y - size * 1.8), (x + size, y - 4), (x, y + size * 1.2), (x - size, y - 4)).inked(light, LINE)


# Defences

@shape
def mortar_on_map(b, level="1"):
    g = Plot(b, 3, level, 4)
    g.shadow(2.4, 2.4)
    if g.level >= 3:
        g.walls(-1.05, -1.05, 1.05, 1.05, 0, 7)
        g.battlements(-1.05, -1.05, 1.05, 1.05, 7, 2, 0.4)
    else:
        g.walls(-1.05, -1.05, 1.05, 1.05, 0, 12)
    g.block(-0.5, -0.5, 0.5, 0.5, 12, 22, "wood")
    x, y = g.point(0, 0, 22)
    r, tall = 13 + 2.5 * g.level, 28 + 3 * g.level
    b.shape((x - r, y - tall), (x - r * 1.5, y + 14, x + r * 1.5, y + 14, x + r, y - tall)).inked("bronze" if g.level == 1 else "night", LINE)
    b.ellipse(x, y - tall, r + 2, r / 2).inked(("bronze", "grey", "steel", "gold")[g.level - 1], LINE)
    b.ellipse(x, y - tall, r - 4, r / 2 - 4).fill("shade")
    for along in (0.35, 0, -0.35)[:g.level]:
        g.ball(0.8, -along, 18, 6.5, "grey")


@shape
def arsenal_on_map(b, level="1"):
    """A vault with a flat roof."""
    g = Plot(b, 3, level, 3)
    tall = 24 + 4 * g.level
    g.shadow(2.7, 2.7)
    g.walls(-1.1, -1.1, 1.1, 0.7, 0, tall)
    g.door(-0.35, 0.7, 0.75, 22, "night")
    g.battlements(-1.1, -1.1, 1.1, 0.7, tall, 2 + g.level // 2, 0.36)
    if g.level == 3:
        g.flag(0, -0.2, tall + 5, 34, "red")
    g.block(0.3, 0.8, 1.3, 1.35, 0, 3, "wood")


@shape
def bombs_on_map(b):
    """The stock beside the arsenal's gate."""
    g = Plot(b, 3)
    for x, z in ((0.5, 10), (0.85, 10), (1.2, 10), (0.67, 20), (1.02, 20), (0.85, 30)):
        g.ball(x, 1.1, z, 7, "night")


def _trap_plate(b, level, charged):
    g = Plot(b, 1, level, 3)
    g.block(-0.42, -0.42, 0.42, 0.42, 0, 2, g.trim, g.wall if g.level < 3 else g.trim)
    if charged:
        x, y = g.point(0, 0, 8)
        b.circle(x, y, 24).glow(x, y, 24, "orange", 0.9)
    return g


@shape
def bomb_trap_on_map(b, level="1", state="charged"):
    g = _trap_plate(b, level, state == "charged")
    r = 7.5 + 1.5 * g.level
    x, y = g.point(0, 0, r)
    b.line((x + r * 0.5, y - r * 0.8), (x + r * 0.9, y - r * 1.4)).stroke(edge_of("wood"), 3.5)
    b.circle(x, y, r).inked("red" if state == "charged" else "night", LINE)
    b.ellipse(x - 4, y - 4, 2.5, 3.5).fill("white", 0.45)
    if state == "charged":
        b.shape(*star_points(x + r, y - r * 1.5, 6, 2.5, 8)).fill("gold")


@shape
def net_trap_on_map(b, level="1", state="charged"):
    g = _trap_plate(b, level, state == "charged")
    rope = "red" if state == "charged" else "sandline"
    for step in (-0.24, 0, 0.24):
        for start, end in (((step, -0.36), (step, 0.36)), ((-0.36, step), (0.36, step))):
            b.line(g.point(*start, 3), g.point(*end, 3)).stroke(edge_of(rope), 3.6).stroke(rope, 1.8)
    for x, y in ((-0.36, -0.36), (0.36, -0.36), (-0.36, 0.36), (0.36, 0.36)):
        g.ball(x, y, 5, 2.5 + 0.7 * g.level, "steel")
