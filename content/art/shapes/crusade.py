"""The crusade's sea: water, clouds, islands and what stands on them."""

import math
import random
import struct

import cairo

from icons import icon, put, star_points
from paint import Brush, darker, edge_of, lighter, mix, rgb
from skin import SHAPES, shape
from village import LINE, Ground

DEEP, SEA, SHALLOW = "2c7fb0", "3f9dc2", "8adbd6"


def ring(x, y, rx, ry, seed, rough=0.07, steps=90):
    """An outline as nature draws it."""
    chance = random.Random(seed)
    waves = [(count, chance.uniform(0, 6.28), chance.uniform(0.4, 1) / count ** 0.5) for count in (2, 3, 5, 8)]
    points = []
    for step in range(steps):
        a = step * 2 * math.pi / steps
        reach = 1 + rough * sum(math.sin(count * a + phase) * size for count, phase, size in waves)
        points.append((x + math.cos(a) * rx * reach, y + math.sin(a) * ry * reach))
    return points


def moved(points, dx, dy):
    return [(x + dx, y + dy) for x, y in points]


def stand(b, name, x, y, size, scale=1.0, *arguments):
    """Places another shape with the middle of its lower edge on a point."""
    brush = Brush(size[0] * scale, size[1] * scale)
    brush.c.scale(scale, scale)
    brush.width, brush.height = size
    SHAPES[name](brush, *arguments)
    brush.width, brush.height = size[0] * scale, size[1] * scale
    b.place(brush, x, y - brush.height / 2)


# Water

@shape
def crusade_sea(b):
    """The whole sea, dark towards its far side; it is stretched over the map."""
    w, h = b.width, b.height
    b.box(0, 0, w, h).fade(DEEP, SEA)
    chance = random.Random(5)
    for _ in range(130):
        x, y, reach = chance.uniform(0, w), chance.uniform(0, h), chance.uniform(40, 190)
        b.c.save()
        b.c.translate(x, y)
        b.c.scale(1, 0.45)
        b.circle(0, 0, reach).glow(0, 0, reach, chance.choice((DEEP, DEEP, "52b4cc", "63c3cf")), 0.28)
        b.c.restore()
    for _ in range(700):
        x, y, long = chance.uniform(0, w), chance.uniform(0, h), chance.uniform(8, 34)
        b.line((x - long, y), (x - long / 3, y - 3, x + long / 3, y + 3, x + long, y)).stroke("white", 1.3, chance.uniform(0.05, 0.16))


@shape
def wave_normals(b):
    """Which way each point of the waves looks, as a colour; it joins itself on all sides. Only crests are steep: they
    glitter, and what is seen through the rest keeps its shape."""
    size = b.width
    waves = [(2, 5, 0.7, 0.0), (5, -3, 0.7, 1.3), (-3, 8, 0.6, 2.1), (8, 2, 0.6, 4.0), (-7, -11, 0.6, 0.7), (13, -5, 0.5, 5.2), (10, 14, 0.5, 3.3), (-16, 9, 0.4, 1.9)]
    data = bytearray()
    for y in range(size):
        for x in range(size):
            dx = dy = 0.0
            for across, down, steep, phase in waves:
                slope = steep * math.cos(2 * math.pi * (across * x + down * y) / size + phase)
                length = math.hypot(across, down)
                dx, dy = dx + slope * across / length, dy + slope * down / length
            flat = 0.95
            calm = min(1, math.hypot(dx, dy) / flat)
            dx, dy = dx * calm, dy * calm
            scale = 1 / math.sqrt(dx * dx + dy * dy + flat * flat)
            parts = (-dx * scale, -dy * scale, flat * scale)
            red, green, blue = (max(0, min(255, round(127.5 * (part + 1)))) for part in parts)
            data += bytes((blue, green, red, 255))
    picture = cairo.ImageSurface.create_for_data(data, cairo.FORMAT_ARGB32, size, size)
    b.c.set_source_surface(picture)
    b.c.paint()


@shape
def shoal(b, seed, colour=SHALLOW):
    """Shallow water around an island, with foam where the waves break."""
    w, h = b.width, b.height
    x, y, seed = w / 2, h / 2, int(seed)
    for reach, alpha in ((0.98, 0.1), (0.9, 0.14), (0.82, 0.2), (0.74, 0.3)):
        b.shape(*ring(x, y, w * reach * 0.47, h * reach * 0.46, seed)).fill(colour, alpha)
    for width, alpha in ((15, 0.1), (9, 0.16), (4, 0.2)):
        b.shape(*ring(x, y, w * 0.33, h * 0.31, seed)).stroke("white", width, alpha)


@shape
def foam_ring(b, seed):
    outline = ring(b.width / 2, b.height / 2, b.width * 0.46, b.height * 0.45, int(seed), 0.05)
    b.c.set_dash([46, 22, 90, 28])
    for width, alpha in ((12, 0.12), (7, 0.2), (3, 0.28)):
        b.shape(*outline).stroke("white", width, alpha)
    b.c.set_dash([])


@shape
def foam_dash(b):
    for edge, alpha in ((0, 0.25), (1, 0.35), (2, 0.5)):
        b.box(edge, edge, b.width - 2 * edge, b.height - 2 * edge, b.height / 2).fill("white", alpha)


@shape
def wave_crest(b):
    w, h = b.width, b.height
    b.line((4, h * 0.7), (w * 0.25, h * 0.1, w * 0.4, h * 0.1, w / 2, h * 0.55), (w * 0.6, h * 0.15, w * 0.8, h * 0.15, w - 4, h * 0.75)).stroke("white", 4, 0.85)


# Clouds

def puffs(b, seed, white, grey, count=26):
    """A heap of soft balls, bright above and shaded below."""
    chance, w, h = random.Random(seed), b.width, b.height
    balls = []
    for _ in range(count):
        along = chance.uniform(-1, 1)
        reach = chance.uniform(0.16, 0.26) * h * (1.25 - abs(along) * 0.6)
        x, y = w / 2 + along * (w / 2 - reach * 1.3), h * 0.56 - (1 - along * along) * chance.uniform(-0.16, 0.24) * h
        balls.append((x, min(max(y, reach * 1.15), h - reach * 1.15), reach))
    for colour, lift, alpha in ((grey, 0.16, 0.55), (mix(grey, white, 0.6), 0.02, 0.6), (white, -0.14, 0.95)):
        for x, y, reach in balls:
            y += lift * reach
            pattern = cairo.RadialGradient(x, y, reach * 0.35, x, y, reach * 1.1)
            pattern.add_color_stop_rgba(0, *rgb(colour), alpha)
            pattern.add_color_stop_rgba(0.6, *rgb(colour), alpha * 0.6)
            pattern.add_color_stop_rgba(1, *rgb(colour), 0)
            b.c.set_source(pattern)
            b.c.paint()


@shape
def white_cloud(b, seed):
    puffs(b, int(seed), "ffffff", "a9c4dd")


@shape
def dark_cloud(b, seed):
    puffs(b, int(seed), "b9c9dc", "6e8bab")


@shape
def cloud_cover(b):
    """A closed ceiling of clouds, seen from above."""
    w, h = b.width, b.height
    b.box(0, 0, w, h).fill("cfdeea")
    chance = random.Random(9)
    for colour, low, high, count, alpha in (("aec5da", 60, 130, 90, 0.5), ("e8f1f7", 40, 110, 150, 0.6), ("ffffff", 24, 70, 200, 0.55)):
        for _ in range(count):
            x, y, reach = chance.uniform(0, w), chance.uniform(0, h), chance.uniform(low, high)
            b.circle(x, y, reach).glow(x, y, reach, colour, alpha)


@shape
def cloud_hole(b, strength="1"):
    """What it covers is taken out of the clouds, softly towards the edge."""
    w, h = b.width, b.height
    b.c.save()
    b.c.translate(w / 2, h / 2)
    b.c.scale(w / 2, h / 2)
    pattern = cairo.RadialGradient(0, 0, 0, 0, 0, 1)
    for place, alpha in ((0, 1), (0.62, 1), (0.82, 0.55), (1, 0)):
        pattern.add_color_stop_rgba(place, 0, 0, 0, alpha * float(strength))
    b.c.set_source(pattern)
    b.c.paint()
    b.c.restore()


@shape
def cloud_shadow(b):
    w, h, chance = b.width, b.height, random.Random(4)
    for _ in range(16):
        reach = chance.uniform(0.22, 0.34) * h
        x, y = chance.uniform(reach, w - reach), chance.uniform(reach, h - reach)
        b.circle(x, y, reach).glow(x, y, reach, "16405f", 0.14)


# Land

def island(b, seed, top, rock, rx=0.4, ry=0.3, height=26, sand="sand"):
    """A plateau with a cliff on a beach. Gives the middle of the plateau."""
    w, h, seed = b.width, b.height, int(seed)
    x, y = w / 2, h * 0.54
    beach = ring(x, y + height * 0.7, w * rx * 1.16, h * ry * 1.2, seed + 1)
    b.shape(*moved(beach, 0, 7)).fill(darker(sand, 0.35)).stroke(edge_of(sand), 4)
    b.shape(*beach).soft(sand, 0.25, 0.1)
    edge = ring(x, y, w * rx, h * ry, seed)
    b.shape(*moved(edge, 0, height)).stroke(edge_of(rock), 5)
    for step in range(height, 0, -1):
        b.shape(*moved(edge, 0, step)).fill(darker(rock, 0.05 + 0.35 * step / height))
    chance = random.Random(seed)
    b.shape(*edge).soft(top, 0.24, 0.06).stroke(edge_of(top), LINE)
    b.c.save()
    b.shape(*edge).c.clip()
    for _ in range(26):
        px, py, reach = x + chance.uniform(-rx, rx) * w, y + chance.uniform(-ry, ry) * h, chance.uniform(16, 46)
        b.c.save()
        b.c.translate(px, py)
        b.c.scale(1, 0.5)
        b.circle(0, 0, reach).glow(0, 0, reach, chance.choice((lighter(top, 0.5), darker(top, 0.25))), 0.35)
        b.c.restore()
    b.c.restore()
    return x, y


def around(b, x, y, seed, things, rx=0.33, ry=0.235):
    """Plants along the rim, those behind first; the front stays open."""
    chance = random.Random(int(seed) * 7)
    places = []
    for number, (name, size, scale, *arguments) in enumerate(things):
        a = math.radians(200 + 140 * (number + chance.uniform(-0.2, 0.2)) / max(len(things) - 1, 1))
        places.append((y + math.sin(a) * b.height * ry, x + math.cos(a) * b.width * rx, name, size, scale, arguments))
    for py, px, name, size, scale, arguments in sorted(places):
        stand(b, name, px, py + 10, size, scale, *arguments)


PALM, TREE, FIR, ROCK, BUSH = ("palm", (110, 130)), ("tree_on_map", (80, 100)), ("fir_on_map", (70, 120)), ("rock_on_map", (72, 52)), ("bush_on_map", (52, 36))


def plant(kind, scale, *arguments):
    return (*kind, scale, *arguments)


@shape
def palm(b, colour="6fae4e"):
    x, y = b.width / 2, b.height - 8
    b.ellipse(x + 6, y, 26, 7).fill("shade", 0.25)
    trunk = [(x - 5, y), (x - 3, y - 40, x + 4, y - 60, x + 10, y - 84), (x + 17, y - 82), (x + 12, y - 58, x + 6, y - 36, x + 6, y)]
    b.shape(*trunk).inked("lightwood", LINE)
    tx, ty = x + 13, y - 84
    for angle, long in ((200, 50), (340, 46), (165, 46), (15, 44), (235, 40), (300, 40), (268, 30)):
        a = math.radians(angle)
        ex, ey = tx + math.cos(a) * long, ty + math.sin(a) * long * 0.75 + 16
        mx, my = tx + math.cos(a) * long * 0.5, ty + math.sin(a) * long * 0.9 - 6
        b.shape((tx, ty), (mx, my - 9, ex, ey - 16, ex, ey), (ex - 4 * math.cos(a), ey - 10, mx, my + 9, tx, ty)).inked(colour, LINE * 0.9)
    for dx in (-5, 5):
        b.circle(tx + dx, ty + 6, 5).inked("wood", 1.6)


@shape
def battle_island(b, number):
    if number == "1":
        x, y = island(b, 11, "9cc460", "b39b78")
        around(b, x, y, 1, [plant(PALM, 0.9), plant(BUSH, 1), plant(PALM, 1.1), plant(TREE, 0.8), plant(PALM, 0.85)])
    elif number == "2":
        x, y = island(b, 23, "75707c", "4d4757", height=34, sand="8c8794")
        for px, py in ((-0.3, 0.08), (0.31, 0.02), (-0.2, -0.17)):
            b.shape(*ring(x + px * b.width, y + py * b.height, 24, 11, 5)).fill("f2862f").stroke("a63a1e", 3)
            b.shape(*ring(x + px * b.width, y + py * b.height, 14, 6, 5)).fill("ffd36b")
        around(b, x, y, 2, [plant(ROCK, 1.1, "5b5566"), plant(ROCK, 1.4, "666072"), plant(ROCK, 1, "5b5566"), plant(ROCK, 1.3, "666072")])
    elif number == "3":
        x, y = island(b, 37, "b7c267", "a38f74", height=32)
        around(b, x, y, 3, [plant(ROCK, 1), plant(TREE, 0.9), plant(FIR, 0.9), plant(FIR, 1.05), plant(TREE, 0.8, "orange"), plant(ROCK, 0.8)])
    elif number == "4":
        x, y = island(b, 41, "86b65a", "9c8d7d", height=28)
        around(b, x, y, 4, [plant(TREE, 0.9), plant(PALM, 0.9), plant(TREE, 1), plant(BUSH, 1.1), plant(PALM, 1), plant(BUSH, 1)])
    else:
        x, y = island(b, 59, "6c7a63", "4a4756", height=38, sand="a39b93")
        around(b, x, y, 5, [plant(FIR, 1, "4b6b5a"), plant(ROCK, 1.2, "5b5566"), plant(FIR, 1.1, "42604f"), plant(ROCK, 1, "666072"), plant(FIR, 0.9, "4b6b5a")])


def flag(g, x, y, z, colour, tall=34, sign=False):
    px, py = g.point(x, y, z)
    b = g.b
    b.line((px, py), (px, py - tall)).stroke(edge_of("wood"), 3.2)
    b.shape((px, py - tall), (px + 17, py - tall - 5, px + 20, py - tall + 5, px + 33, py - tall + 1), (px + 33, py - tall + 19), (px + 20, py - tall + 23, px + 17, py - tall + 13, px, py - tall + 18)).inked(colour, 1.8)
    if sign:
        b.shape(*star_points(px + 16, py - tall + 9, 6.5, 3)).fill("cream")


def merlons(g, x0, y0, x1, y1, z, colour, count):
    for step in range(count):
        t = (step + 0.5) / count
        x, y = x0 + (x1 - x0) * t, y0 + (y1 - y0) * t
        g.block(x - 0.1, y - 0.1, x + 0.1, y + 0.1, z, z + 7, colour)


@shape
def wood_fort(b):
    """A palisade around a watchtower."""
    g = Ground(b, 76)
    g.shadow(4, 4)
    posts = [i / 4 for i in range(-7, 8)]

    def post(x, y):
        px, py = g.point(x, y)
        tall = 32 + (round(x * 4) * 3 + round(y * 4) * 5) % 5
        b.shape((px - 5, py), (px - 5, py - tall), (px, py - tall - 9), (px + 5, py - tall), (px + 5, py)).inked("lightwood", 1.8)

    for t in posts:
        post(t, -1.75)
    for t in posts:
        post(-1.75, t)
    g.block(-1.2, -1.2, -0.2, -0.1, 0, 26, "wood")
    g.gable(-1.2, -1.2, -0.2, -0.1, 26, 16, "bread", "lightwood")
    for x, y in ((0.05, -0.75), (0.75, -0.75), (0.05, -0.05), (0.75, -0.05)):
        g.block(x - 0.07, y - 0.07, x + 0.07, y + 0.07, 0, 62, "darkwood")
    g.block(-0.1, -0.9, 0.9, 0.1, 62, 84, "lightwood")
    g.pyramid(-0.1, -0.9, 0.9, 0.1, 84, 30, "red", 0.12)
    flag(g, 0.4, -0.4, 112, "red")
    for t in posts:
        post(1.75, t)
    for t in posts:
        if abs(t) > 0.4:
            post(t, 1.75)
    px, py = g.point(0, 1.75)
    b.box(px - 15, py - 34, 30, 32, 3).inked("darkwood", 2)


def stone_walls(g, colour, half=1.7, height=34):
    g.block(-half, -half, half, -half + 0.35, 0, height, colour)
    merlons(g, -half, -half + 0.18, half, -half + 0.18, height, colour, 7)
    g.block(-half, -half, -half + 0.35, half, 0, height, colour)
    merlons(g, -half + 0.18, -half, -half + 0.18, half, height, colour, 7)


def front_walls(g, colour, half=1.7, height=34):
    g.block(half - 0.35, -half, half, half, 0, height, colour)
    merlons(g, half - 0.18, -half, half - 0.18, half, height, colour, 7)
    g.block(-half, half - 0.35, half, half, 0, height, colour)
    merlons(g, -half, half - 0.18, half, half - 0.18, height, colour, 7)
    g.opening(0, half, "left", 0.8, 26, 0, "shade")


def towers(g, corners, colour, roof, height=56, half=0.36):
    for x, y in sorted(corners, key=sum):
        g.block(x - half, y - half, x + half, y + half, 0, height, colour)
        g.opening(x, y + half, "left", 0.18, 12, height - 22)
        if roof:
            g.pyramid(x - half, y - half, x + half, y + half, height, 28, roof, 0.12)
        else:
            merlons(g, x - half, y + half - 0.1, x + half, y + half - 0.1, height, colour, 3)
            merlons(g, x + half - 0.1, y - half, x + half - 0.1, y + half, height, colour, 3)


@shape
def stone_fort(b, variant="1"):
    g = Ground(b, 76)
    g.shadow(4, 4)
    stone, roof = {"1": ("stone", "red"), "2": ("cfc0a0", None), "3": ("a9b0b8", "violet")}[variant]
    stone_walls(g, stone)
    towers(g, [(-1.6, -1.6), (-1.6, 1.6), (1.6, -1.6)], stone, roof)
    if variant == "1":
        g.block(-0.7, -0.7, 0.7, 0.7, 0, 70, lighter(stone, 0.2))
        g.opening(0, 0.7, "left", 0.3, 18, 40)
        g.pyramid(-0.7, -0.7, 0.7, 0.7, 70, 34, roof)
        flag(g, 0, 0, 102, "red", 30)
    elif variant == "2":
        g.block(-0.9, -0.9, 0.5, 0.5, 0, 52, lighter(stone, 0.2))
        g.block(-0.5, -0.5, 0.4, 0.4, 52, 88, lighter(stone, 0.2))
        merlons(g, -0.5, 0.3, 0.4, 0.3, 88, stone, 4)
        flag(g, 0, 0, 90, "red", 38)
    else:
        for x, y in ((-0.6, -0.6), (0.6, -0.2)):
            g.block(x - 0.45, y - 0.45, x + 0.45, y + 0.45, 0, 76, lighter(stone, 0.2))
            g.pyramid(x - 0.45, y - 0.45, x + 0.45, y + 0.45, 76, 32, roof, 0.1)
        flag(g, -0.6, -0.6, 106, "red", 28)
    front_walls(g, stone)
    towers(g, [(1.6, 1.6)], stone, roof)


@shape
def black_fort(b, variant="1"):
    g = Ground(b, 76)
    stone, roof = "5c566b", "3c3650" if variant == "1" else "8f2f3a"
    g.shadow(4.2, 4.2)
    stone_walls(g, stone, 1.8, 42)
    towers(g, [(-1.7, -1.7), (-1.7, 1.7), (1.7, -1.7)], stone, roof, 70)
    g.block(-0.8, -0.8, 0.8, 0.8, 0, 92, lighter(stone, 0.12))
    for z in (34, 64):
        g.opening(0, 0.8, "left", 0.34, 18, z, "ffb347")
        g.opening(0.8, 0, "right", 0.34, 18, z, "f2862f")
    g.pyramid(-0.8, -0.8, 0.8, 0.8, 92, 46, roof)
    flag(g, 0, 0, 136, "red", 28)
    front_walls(g, stone, 1.8, 42)
    towers(g, [(1.7, 1.7)], stone, roof, 70)
    for x in (-0.9, 0.9):
        px, py = g.point(x, 1.82, 30)
        b.circle(px, py, 14).glow(px, py, 14, "ffb347", 0.9)
        b.circle(px, py, 4).fill("fff0b0")


@shape
def fallen_fort(b, colour):
    """Rubble, and the victor's flag."""
    g = Ground(b, 76)
    g.shadow(4, 4)
    chance = random.Random(colour)
    g.block(-1.7, -1.7, -0.5, -1.35, 0, 24, colour)
    g.block(-1.7, -1.7, -1.35, 0.2, 0, 30, colour)
    g.block(-1.9, -1.9, -1.2, -1.2, 0, 40, colour)
    things = [(chance.uniform(-1.7, 1.7), chance.uniform(-1.6, 1.7)) for _ in range(34)]
    for x, y in sorted(things, key=sum):
        half, tall = chance.uniform(0.08, 0.22), chance.uniform(4, 13)
        g.block(x - half, y - half, x + half, y + half, 0, tall, darker(colour, chance.uniform(0, 0.25)))
    g.block(0.9, 1.3, 1.7, 1.7, 0, 18, colour)
    g.block(-0.35, -0.25, 0.35, 0.45, 0, 12, lighter(colour, 0.15))
    flag(g, 0, 0.1, 12, "blue", 74, True)


@shape
def lighthouse_island(b):
    x, y = island(b, 71, "a8c46c", "a79a8a", 0.36, 0.27, 30)
    around(b, x, y, 6, [plant(BUSH, 1), plant(ROCK, 0.9), plant(BUSH, 1), plant(TREE, 0.8)], 0.3, 0.2)
    foot = y + 22
    b.ellipse(x + 12, foot, 50, 17).fill("shade", 0.25)
    g = Ground(b, b.height - y - 8)
    g.block(0.5, -0.8, 1.7, 0.3, 0, 26, "cream")
    g.gable(0.5, -0.8, 1.7, 0.3, 26, 18, "blue", "cream")
    stripes = 6
    for step in range(stripes):
        low, high = step / stripes, (step + 1) / stripes
        wide = [36 - 13 * t for t in (low, high)]
        ys = [foot - 130 * t for t in (low, high)]
        b.shape((x - wide[0], ys[0]), (x - wide[1], ys[1]), (x + wide[1], ys[1]), (x + wide[0], ys[0])).fade(*("d8594a", "c24a3e") if step % 2 else ("fff8e6", "e8dcc2"))
    b.shape((x - 36, foot), (x - 23, foot - 130), (x + 23, foot - 130), (x + 36, foot), (x + 20, foot + 11, x - 20, foot + 11, x - 36, foot)).stroke(edge_of("wood"), LINE * 1.2)
    b.box(x - 30, foot - 138, 60, 10, 4).inked("stone", LINE)
    b.box(x - 17, foot - 166, 34, 28, 3).inked("ffe58a", LINE)
    b.shape((x - 24, foot - 166), (x, foot - 192), (x + 24, foot - 166)).inked("red", LINE)
    b.box(x - 9, foot - 22, 18, 26, 8).inked("darkwood", 2)


@shape
def light_cone(b):
    """A beam to the right, lost in the distance."""
    w, h = b.width, b.height
    pattern = cairo.LinearGradient(0, 0, w, 0)
    pattern.add_color_stop_rgba(0, 1, 0.95, 0.65, 0.75)
    pattern.add_color_stop_rgba(1, 1, 0.95, 0.65, 0)
    b.shape((0, h / 2 - 3), (w, 0), (w, h), (0, h / 2 + 3))
    b.c.set_source(pattern)
    b.c.fill_preserve()


@shape
def cave_island(b, state="open"):
    """A mountain like a skull; its mouth glows when the way is open."""
    dark = state == "closed"
    stone = "7b7688" if not dark else "85868c"
    x, y = island(b, 83, "8d9a72" if not dark else "8f9a80", "67626f", 0.42, 0.27, 28, "b5ab98")
    foot = y + 30
    b.ellipse(x + 10, foot, 142, 30).fill("shade", 0.3)
    b.shape((x - 128, foot), (x - 150, foot - 70, x - 118, foot - 176, x - 10, foot - 186), (x + 112, foot - 182, x + 150, foot - 84, x + 126, foot), (x + 60, foot + 20, x - 60, foot + 20, x - 128, foot)).inked(stone, LINE * 1.4, 0.3, 0.2)
    for px, py, r in ((-92, -116, 26), (84, -128, 30), (-14, -168, 24), (40, -166, 16)):
        b.circle(x + px, foot + py, r).glow(x + px, foot + py, r, lighter(stone, 0.45), 0.55)
    eye = "2a2236" if dark else "b06cff"
    for side in (-1, 1):
        b.shape(*ring(x + side * 46, foot - 104, 27, 23, 3 + side, 0.06)).fill("2a2236").stroke(edge_of(stone), LINE)
        if not dark:
            b.circle(x + side * 46, foot - 102, 20).glow(x + side * 46, foot - 102, 20, eye, 1)
    b.shape((x, foot - 84), (x + 12, foot - 60), (x - 12, foot - 60)).fill("2a2236")
    b.shape((x - 62, foot + 6), (x - 62, foot - 44, x - 30, foot - 52, x, foot - 52), (x + 30, foot - 52, x + 62, foot - 44, x + 62, foot + 6), (x + 20, foot + 14, x - 20, foot + 14, x - 62, foot + 6)).fill("221b2e").stroke(edge_of(stone), LINE * 1.2)
    if not dark:
        b.ellipse(x, foot - 12, 50, 30).glow(x, foot - 12, 50, "b06cff", 0.95)
    for number in range(5):
        px = x - 44 + number * 22
        b.shape((px - 9, foot - 49), (px + 9, foot - 49), (px, foot - 26)).inked("e9e2cf", 2)
    if dark:
        for number in range(4):
            px = x - 42 + number * 28
            b.shape((px - 13, foot + 8), (px, foot - 32), (px + 13, foot + 8)).inked("8b857e", 2.2)
    around(b, x, y, 9, [plant(FIR, 0.8, "55755f"), plant(ROCK, 0.8), plant(ROCK, 0.8), plant(FIR, 0.9, "55755f")], 0.38, 0.1)


# What the sea has to offer

@shape
def market_island(b):
    x, y = island(b, 97, "e2c98a", "b0946b", 0.4, 0.28, 22)
    around(b, x, y, 12, [plant(PALM, 1), plant(PALM, 0.85), plant(PALM, 1.1)], 0.34, 0.2)
    g = Ground(b, b.height - y)
    g.block(-3.2, 1.7, -1.5, 2.2, -8, 2, "lightwood")

    def stall(cx, cy, colour):
        g.shadow(0, 0)
        for px, py in ((-0.8, -0.6), (0.8, -0.6), (-0.8, 0.6), (0.8, 0.6)):
            g.block(cx + px - 0.05, cy + py - 0.05, cx + px + 0.05, cy + py + 0.05, 0, 46, "darkwood")
        g.block(cx - 0.75, cy - 0.2, cx + 0.75, cy + 0.55, 0, 18, "wood")
        for along, goods in ((-0.5, "red"), (-0.15, "gold"), (0.2, "green"), (0.55, "orange")):
            px, py = g.point(cx + along, cy + 0.25, 22)
            b.circle(px, py, 6.5).inked(goods, 1.6)
        for number in range(6):
            left, right = cx - 0.95 + number * 0.32, cx - 0.63 + number * 0.32
            g.face("cream" if number % 2 else colour, (left, cy - 0.7, 62), (right, cy - 0.7, 62), (right, cy + 0.85, 42), (left, cy + 0.85, 42))

    stall(-1.1, -0.9, "orange")
    stall(1.2, -0.7, "blue")
    stall(0.0, 0.9, "red")
    for cx, cy, kind in ((2.1, 0.9, "barrel"), (1.7, 1.4, "barrel"), (-1.9, 0.6, "chest")):
        px, py = g.point(cx, cy, 12)
        thing = Brush(34, 34)
        SHAPES[kind](thing)
        b.place(thing, px, py)
    flag(g, 0, -1.9, 0, "gold", 96, True)


@shape
def tavern_island(b):
    x, y = island(b, 103, "96ba62", "a08b73", 0.4, 0.28, 26)
    around(b, x, y, 15, [plant(TREE, 0.9), plant(TREE, 1.05), plant(PALM, 1), plant(TREE, 0.9)], 0.34, 0.21)
    g = Ground(b, b.height - y - 6)
    g.shadow(4, 3.4)
    g.block(-1.5, -1.1, 1.3, 1.1, 0, 44, "lightwood")
    for along in (-1, -0.1, 0.9):
        g.opening(along, 1.1, "left", 0.4, 18, 16, "ffd36b")
    g.opening(1.3, 0.1, "right", 0.5, 30, 0, "darkwood")
    g.gable(-1.5, -1.1, 1.3, 1.1, 44, 42, "8a4f9e", "bread")
    g.block(-1.2, -0.7, -0.8, -0.3, 50, 104, "stone")
    for x1, colour in ((1.75, "gold"), (-1.85, "red")):
        flag(g, x1, 1.5, 0, colour, 78, True)
    px, py = g.point(1.4, 1.2, 40)
    b.line((px - 2, py - 6), (px + 24, py + 6)).stroke(edge_of("wood"), 4)
    b.box(px + 6, py + 6, 30, 32, 5).inked("cream", LINE)
    thing = Brush(26, 26)
    SHAPES["skull"](thing)
    b.place(thing, px + 21, py + 22)


@shape
def totem_island(b):
    x, y = island(b, 109, "7fb35f", "8f8675", 0.33, 0.25, 30)
    b.shape(*ring(x, y + 2, b.width * 0.19, b.height * 0.13, 6, 0.04)).soft("stone").stroke(edge_of("stone"), LINE)
    around(b, x, y, 18, [plant(PALM, 0.9), plant(BUSH, 1), plant(BUSH, 1), plant(PALM, 1)], 0.28, 0.17)


@shape
def totem_pole(b, state="awake"):
    awake = state == "awake"
    w, h = b.width, b.height
    x, foot = w / 2, h - 12
    b.ellipse(x + 5, foot, 40, 11).fill("shade", 0.3)
    colours = ("3fae8f", "e0954a", "c7554b") if awake else ("8d9693", "9d958c", "948a88")
    for number, colour in enumerate(colours):
        top, wide = foot - 48 * (number + 1), 33 - number * 3
        if number == 2:
            for side in (-1, 1):
                b.shape((x + side * 24, top + 10), (x + side * 72, top - 8), (x + side * 62, top + 18), (x + side * 70, top + 34), (x + side * 24, top + 34)).inked(colours[0], LINE)
        b.box(x - wide, top, wide * 2, 48, 11).inked(colour, LINE * 1.1)
        for side in (-1, 1):
            b.circle(x + side * 12, top + 17, 8).fill("fff9cf" if awake else "6b6f6d").stroke(edge_of(colour), 2)
            b.circle(x + side * 12, top + 17, 3.4).fill("35c46a" if awake else "4d504f")
        b.box(x - 15, top + 30, 30, 9, 4).fill("cream" if awake else "7d8180").stroke(edge_of(colour), 2)
    if awake:
        b.circle(x, foot - 160, 26).glow(x, foot - 160, 26, "7dffb0", 0.9)
        b.shape(*star_points(x, foot - 160, 15, 7, 6)).inked("8ef0b4", 2)


@shape
def bones_island(b):
    x, y = island(b, 127, "dcc488", "a8926c", 0.39, 0.28, 20)
    around(b, x, y, 21, [plant(ROCK, 0.8), plant(PALM, 0.9, "a9a95a"), plant(ROCK, 0.9)], 0.32, 0.19)
    for number in range(5):
        px, tall = x - 84 + number * 24, 58 - abs(number - 2) * 9
        b.line((px, y + 6), (px - 12, y - tall, px + 16, y - tall - 10, px + 30, y - tall * 0.7)).stroke(edge_of("stone"), 13).stroke("efe6cf", 8)


@shape
def bones_guard(b, state="full"):
    """A skeleton that sits on a chest."""
    w, h = b.width, b.height
    x, foot = w / 2, h - 14
    b.ellipse(x + 4, foot, 58, 14).fill("shade", 0.3)
    if state != "gone":
        chest = Brush(104, 104)
        SHAPES["chest"](chest, "wood", "closed" if state == "full" else "open")
        b.place(chest, x, foot - 38)
    bone = "f3ebd6"
    head = Brush(66, 66)
    SHAPES["skull"](head)
    if state == "full":
        b.line((x - 6, foot - 78), (x - 2, foot - 112)).stroke(edge_of("stone"), 11).stroke(bone, 6)
        for dy in (84, 94, 104):
            b.line((x - 18, foot - dy), (x - 4, foot - dy - 5, x + 4, foot - dy - 5, x + 14, foot - dy)).stroke(edge_of("stone"), 8).stroke(bone, 4)
        b.line((x - 16, foot - 104), (x - 46, foot - 84), (x - 40, foot - 58)).stroke(edge_of("stone"), 10).stroke(bone, 5)
        b.line((x + 14, foot - 104), (x + 46, foot - 88), (x + 44, foot - 60)).stroke(edge_of("stone"), 10).stroke(bone, 5)
        b.place(head, x, foot - 138)
        b.shape((x - 40, foot - 156), (x - 24, foot - 196, x + 24, foot - 196, x + 40, foot - 156), (x + 14, foot - 166, x - 14, foot - 166, x - 40, foot - 156)).inked("35405a", LINE)
    else:
        b.place(head, x - 58, foot - 14, 0.8, -0.5)
        for dx, turn in ((34, 0.4), (52, -0.7)):
            b.line((x + dx, foot - 4), (x + dx + 26 * math.cos(turn), foot - 4 + 12 * math.sin(turn))).stroke(edge_of("stone"), 9).stroke(bone, 5)


# Who sails

@shape
def crusade_ship(b):
    """The player's, on its way to the upper right."""
    w, h = b.width, b.height
    x, y = w / 2, h - 44
    b.ellipse(x, y + 16, w * 0.44, 17).fill("123a52", 0.28)
    b.shape((x - 72, y - 26), (x - 62, y + 10, x - 30, y + 24, x + 8, y + 22), (x + 44, y + 18, x + 68, y - 6, x + 80, y - 40), (x + 50, y - 20, x - 30, y - 14, x - 72, y - 26)).inked("wood", LINE * 1.2, 0.25, 0.25)
    b.line((x - 66, y - 10), (x - 30, y + 3, x + 40, y, x + 73, y - 26)).stroke("gold", 4)
    for px, py in ((-34, 8), (-10, 11), (14, 9), (36, 2)):
        b.circle(x + px, y + py - 1, 4.5).fill("shade").stroke(edge_of("gold"), 1.6)
    b.shape((x - 72, y - 26), (x - 80, y - 54), (x - 46, y - 44), (x - 40, y - 19)).inked("lightwood", LINE)
    for mx, tall, wide in ((x - 28, 116, 42), (x + 22, 132, 48)):
        b.line((mx, y - 18), (mx + 4, y - tall)).stroke(edge_of("darkwood"), 7).stroke("lightwood", 3.4)
        for top, part in ((tall - 6, 0.72), (tall - 50, 1)):
            half, high = wide * part, 40 * part + 4
            b.shape((mx - half * 0.8, y - top), (mx + half, y - top - 9), (mx + half * 1.35, y - top + high * 0.5, mx + half * 1.25, y - top + high * 0.8, mx + half * 0.95, y - top + high), (mx - half * 0.4, y - top + high + 7, mx - half * 0.6, y - top + high + 6, mx - half * 0.85, y - top + high + 8), (mx - half * 0.6, y - top + high * 0.6, mx - half * 0.6, y - top + high * 0.4, mx - half * 0.8, y - top)).inked("cream", LINE)
        b.shape((mx + 4, y - tall - 2), (mx - 24, y - tall + 4), (mx + 4, y - tall + 13)).inked("blue", 1.8)
    b.shape(*star_points(x + 30, y - 62, 14, 6.5)).inked("blue", 2)
    b.line((x + 74, y - 36), (x + 100, y - 56)).stroke(edge_of("darkwood"), 5).stroke("lightwood", 2.5)


@shape
def ship_wake(b):
    w, h = b.width, b.height
    for side in (-1, 1):
        b.line((w - 8, h * 0.3), (w * 0.6, h * 0.3 + side * 8 + 10, w * 0.3, h * 0.5 + side * 18, 6, h * 0.62 + side * h * 0.3)).stroke("white", 5, 0.6)


@shape
def gull(b, wings="up"):
    w, h = b.width, b.height
    lift = h * 0.1 if wings == "up" else h * 0.9
    for colour, width in ((edge_of("steel"), 6.5), ("white", 4)):
        b.line((2, lift), (w * 0.2, h * 0.35, w * 0.38, h * 0.45, w / 2, h * 0.6), (w * 0.62, h * 0.45, w * 0.8, h * 0.35, w - 2, lift)).stroke(colour, width)


@shape
def whale(b):
    w, h = b.width, b.height
    b.shape((4, h * 0.78), (w * 0.12, h * 0.2, w * 0.5, h * 0.1, w * 0.72, h * 0.45), (w * 0.8, h * 0.62, w * 0.86, h * 0.66, w - 4, h * 0.8), (w * 0.6, h * 0.95, w * 0.2, h * 0.95, 4, h * 0.78)).soft("4b6f93", 0.3, 0.25).stroke("27435e", LINE)
    b.circle(w * 0.17, h * 0.62, 3).fill("white").circle(w * 0.17, h * 0.62, 1.5).fill("black")
    b.line((6, h * 0.8), (w * 0.3, h * 0.93, w * 0.7, h * 0.93, w - 8, h * 0.82)).stroke("white", 4, 0.8)


@shape
def spout(b):
    w, h = b.width, b.height
    for side in (-1, 1):
        b.line((w / 2, h - 3), (w / 2, h * 0.4, w / 2 + side * w * 0.12, h * 0.05, w / 2 + side * w * 0.4, h * 0.4)).stroke("white", 6, 0.85)


@shape
def reef(b, seed):
    w, h = b.width, b.height
    chance = random.Random(int(seed))
    b.shape(*ring(w / 2, h * 0.74, w * 0.46, h * 0.2, int(seed))).fill(SHALLOW, 0.5).stroke("white", 3, 0.7)
    for number in range(4):
        x, tall = w * (0.2 + number * 0.2) + chance.uniform(-6, 6), h * chance.uniform(0.3, 0.62)
        b.shape((x - 18, h * 0.78), (x - 14, h * 0.78 - tall * 0.7, x - 4, h * 0.78 - tall, x + 3, h * 0.78 - tall), (x + 14, h * 0.78 - tall * 0.8, x + 20, h * 0.7, x + 20, h * 0.79)).inked("8b8692", LINE)


@shape
def compass_rose(b):
    """Painted on the sea, as old charts have it."""
    x, r = b.width / 2, b.width / 2 - 6
    c = b.c
    c.save()
    c.translate(x, b.height / 2)
    c.scale(1, b.height / b.width)
    b.circle(0, 0, r * 0.74).stroke("white", 4, 0.3)
    b.circle(0, 0, r * 0.68).stroke("white", 2, 0.3)
    for number in range(8):
        a = number * math.pi / 4
        long = r if number % 2 == 0 else r * 0.62
        for side in (-1, 1):
            at = a + side * math.pi / 8
            b.shape((0, 0), (math.cos(a) * long, math.sin(a) * long), (math.cos(at) * r * 0.2, math.sin(at) * r * 0.2)).fill("white" if side > 0 else DEEP, 0.34)
    c.restore()


# The HUD

@icon
def sea_shell(b):
    b.shape((50, 88), (8, 66, 4, 26, 28, 16), (40, 8, 60, 8, 72, 16), (96, 26, 92, 66, 50, 88)).inked("f2a7a0", 4, 0.4, 0.1)
    for x in (22, 36, 50, 64, 78):
        b.line((50, 84), (x, 20 + abs(x - 50) * 0.3)).stroke(darker("f2a7a0", 0.3), 2.6)
    b.box(36, 80, 28, 13, 6).inked("f7c9b9", 3.5)
    b.circle(50, 56, 12).inked("white", 3, 0.5, 0.1)
    b.circle(46, 52, 3.4).fill("white")


@icon
def place_medal(b, colour):
    for side in (-1, 1):
        b.shape((50 + side * 6, 50), (50 + side * 34, 92), (50 + side * 20, 90), (50 + side * 12, 99), (50 - side * 4, 58)).inked("blue", 3)
    b.circle(50, 42, 36).inked(colour, 4.5)
    b.circle(50, 42, 27).fill(lighter(colour, 0.25)).stroke(darker(colour, 0.3), 2)
    put(b, "star:cream", 50, 41, 42)


@icon
def glowing(b, thing, *arguments):
    """A thing that stands out on the water."""
    b.circle(50, 50, 50).glow(50, 50, 50, "fff6cf", 0.95)
    inner = Brush(76, 76)
    SHAPES[thing](inner, *arguments)
    b.place(inner, 50, 50)


@shape
def hint_arrow(b):
    w, h = b.width, b.height
    b.shape((1, h / 2), (w, 1), (w, h - 1)).fill("shade")


@shape
def scroll_bubble(b, state="opened"):
    """What the sea says of a chest: what is in it, that it can be opened, or that it is empty."""
    w, h = b.width, b.height
    colour = {"opened": "cream", "ready": "gold", "closed": "d9d5cb"}[state]
    b.shape((w * 0.38, h * 0.8), (w / 2, h - 2), (w * 0.62, h * 0.8)).inked(colour, 2.4)
    b.circle(w / 2, h * 0.44, w * 0.46).inked(colour, 2.6, 0.3, 0.08)
    inner = Brush(w * 0.62, w * 0.62)
    SHAPES["chest"](inner, "grey" if state == "closed" else "wood", "open" if state == "closed" else "closed")
    b.place(inner, w / 2, h * 0.43)
    if state == "closed":
        mark = Brush(30, 30)
        SHAPES["check"](mark)
        b.place(mark, w * 0.76, h * 0.7)


# The island of a battle

LAND_W, LAND_H = 2750, 1750


def battle_coast(reach=1.0, seed=3, rough=0.012):
    """Around the battle's cells, which form a diamond."""
    chance = random.Random(seed)
    waves = [(count, chance.uniform(0, 6.28)) for count in (5, 9, 14, 23)]
    points = []
    for step in range(240):
        a = step * math.pi / 120
        x, y = math.cos(a), math.sin(a)
        size = (abs(x) ** 1.25 + abs(y) ** 1.25) ** -0.8
        size *= reach * (1 + rough * sum(math.sin(count * a + phase) for count, phase in waves))
        points.append((LAND_W / 2 + x * size * 1290, LAND_H / 2 + y * size * 800))
    return points


@shape
def battle_land(b, half):
    """The left or the right half; the game shows it twice as large."""
    if half == "right":
        b.c.translate(-LAND_W / 2, 0)
    b.shape(*moved(battle_coast(1.035, 4), 0, 10)).fill(SHALLOW, 0.35)
    b.shape(*moved(battle_coast(1.02), 0, 9)).fill(darker("sand", 0.3))
    b.shape(*battle_coast(1.02)).fade(lighter("sand", 0.3), "sand")
    b.shape(*battle_coast(0.985, 6)).fill(darker("sand", 0.1), 0.6)
    b.shape(*battle_coast(0.94, 8, 0.016)).fill("8fae55").stroke("7a9848", 5)
    b.c.save()
    b.shape(*battle_coast(0.935, 8, 0.016)).c.clip()
    b.box(0, 0, LAND_W, LAND_H).fade("a9c766", "97ba5c")
    chance = random.Random(12)
    for _ in range(420):
        x, y, reach = chance.uniform(0, LAND_W), chance.uniform(0, LAND_H), chance.uniform(30, 150)
        colour = chance.choice(("c3d87c", "86a94f", "86a94f", "d8cf8a"))
        b.c.save()
        b.c.translate(x, y)
        b.c.scale(1, 0.5)
        b.circle(0, 0, reach).glow(0, 0, reach, colour, 0.32)
        b.c.restore()
    for _ in range(2600):
        x, y, tall = chance.uniform(0, LAND_W), chance.uniform(0, LAND_H), chance.uniform(2, 4.5)
        for lean in (-1.5, 0, 1.5):
            b.line((x + lean * 0.6, y), (x + lean * 1.4, y - tall)).stroke(chance.choice(("7c9e48", "c9dd88")), 0.9, 0.5)
    b.c.restore()


@shape
def battle_sea(b):
    b.box(0, 0, b.width, b.height).fade(DEEP, SEA)
    chance = random.Random(8)
    for _ in range(90):
        x, y, reach = chance.uniform(0, b.width), chance.uniform(0, b.height), chance.uniform(20, 110)
        b.circle(x, y, reach).glow(x, y, reach, chance.choice((DEEP, "52b4cc")), 0.25)


@shape
def next_sign(b, colour, thing):
    """What is to be done, on a pointer."""
    w, h = b.width, b.height
    b.shape((w * 0.26, h * 0.7), (w / 2, h - 3), (w * 0.74, h * 0.7)).inked(colour, 2.6)
    b.circle(w / 2, h * 0.43, w * 0.4).inked(colour, 3, 0.35, 0.1)
    b.circle(w / 2, h * 0.43, w * 0.31).fill("cream", 0.95).stroke(darker(colour, 0.3), 2)
    inner = Brush(w * 0.5, w * 0.5)
    SHAPES[thing](inner)
    b.place(inner, w / 2, h * 0.43)
