import random

from icons import LINE, icon, put
from paint import edge_of
from skin import shape

# Where the missions stand, from the map's upper left corner.
TRAIL = [(-20, 330), (98, 290), (190, 90), (288, 290), (386, 90), (478, 290), (596, 170)]


@shape
def campaign_map(b):
    w, h = b.width, b.height
    b.box(1, 1, w - 2, h - 2, 14).fade("c3d68a", "dfd9a0").stroke("sandline", 2)
    chance = random.Random(3)
    for _ in range(70):
        x, y = chance.uniform(16, w - 16), chance.uniform(18, h - 12)
        b.line((x - 4, y - 6), (x, y), (x + 4, y - 7)).stroke("leaf", 1.5, 0.45)
    b.ellipse(520, 62, 42, 26).inked("water", 2)
    for (x0, y0), (x1, y1) in zip(TRAIL, TRAIL[1:]):
        for step in range(1, 14):
            share = step / 14
            x, y = x0 + (x1 - x0) * share, y0 + (y1 - y0) * share
            if 8 < x < w - 8:
                b.circle(x, y, 3.5).fill("lightwood", 0.6)
    for x, y in ((34, 44), (66, 66), (30, 104), (60, 150), (288, 40), (548, 122), (26, 186)):
        b.box(x - 3, y + 10, 6, 14).fill("wood")
        b.shape((x, y - 24), (x + 17, y + 14), (x - 17, y + 14)).inked("leaf", 2)


@shape
def three_stars(b, colour):
    for x, y in ((18, 22), (48, 18), (78, 22)):
        put(b, "star:" + colour, x, y, 32)


@icon
def lock_body(b):
    b.box(18, 44, 64, 48, 10).inked("ochre", LINE)
    b.circle(50, 64, 7).fill("ink")
    b.line((50, 66), (50, 78)).stroke("ink", 6)


@icon
def lock_shackle(b):
    b.line((32, 50), (32, 6, 68, 6, 68, 50)).stroke(edge_of("steel"), 18).stroke("steel", 9)
