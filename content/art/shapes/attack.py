import math

from icons import LINE, icon, put
from paint import edge_of, lighter, mix
from skin import shape
from village import _stand, meadow, patch

# Where the missions stand, from the map's upper left corner, and where the trail comes from and leads to.
TRAIL = [(-40, 350), (98, 290), (190, 90), (288, 290), (386, 90), (478, 290), (620, 250)]
TREES = {"fir_on_map": ((70, 120), ("4f8558", "5d9460")), "tree_on_map": ((80, 100), ("leaf", "8fb254", "orange")),
         "bush_on_map": ((52, 36), ("leaf", "6c9a4c")), "rock_on_map": ((72, 52), ("stone",))}


def _trail(b):
    """Comes to each mission from the side and leaves it on the other, so that names and stars stand clear of its bends."""
    b.c.new_path()
    b.c.move_to(*TRAIL[0])
    for (x0, y0), (x1, y1) in zip(TRAIL, TRAIL[1:]):
        reach = (x1 - x0) * 0.72
        b.c.curve_to(x0 + reach, y0, x1 - reach, y1, x1, y1)
    for colour, width, alpha in (("sandline", 26, 0.3), ("sandline", 20, 0.65), ("sand", 13, 0.85)):
        b.stroke(colour, width, alpha)


def _bay(b, x, y):
    """The sea reaches into the land about this point."""
    def water(reach):
        return b.shape(*((x + reach * (1 + 0.07 * math.sin(turn * 5 + reach / 9)) * math.cos(turn) * 1.25, y + reach * math.sin(turn) * 0.95)
                         for turn in (step * math.tau / 60 for step in range(60))))

    for reach, colour, alpha in ((108, "sand", 0.35), (102, lighter("sand", 0.25), 1), (92, "a5dcd6", 1)):
        water(reach).fill(colour, alpha)
    b.stroke("white", 2.5, 0.85)
    for step in range(1, 6):
        water(92 - step * 13).fill(mix("8ed0d4", "4b93bd", step / 5), 0.7)
    for dx, dy in ((-62, 20), (-22, 48), (-34, 8), (8, 26), (-78, -18)):
        b.line((x + dx - 12, y + dy), (x + dx - 6, y + dy + 3, x + dx - 3, y + dy + 1, x + dx, y + dy - 2), (x + dx + 3, y + dy + 1, x + dx + 6, y + dy + 3, x + dx + 12, y + dy)).stroke("white", 1.6, 0.5)


@shape
def campaign_map(b):
    w, h = b.width, b.height
    b.box(1, 1, w - 2, h - 2, 14)
    b.c.clip()
    meadow(b)
    for x, y in ((20, 60), (70, 130), (20, 190), (570, 400), (200, 410), (400, 410)):
        patch(b, x, y, 110, "4f7a45", 0.4)
    _trail(b)
    _bay(b, w - 22, 18)
    for number, (kind, x, y, scale) in enumerate(sorted(WOOD, key=lambda thing: thing[2])):
        size, colours = TREES[kind]
        _stand(b, kind, x, y, size, scale, colours[number % len(colours)])
    b.c.reset_clip()
    b.box(1, 1, w - 2, h - 2, 14).stroke(edge_of("leaf"), 2)


# Kind, place and size of what grows on the campaign's map, clear of the missions.
WOOD = [("fir_on_map", 18, 62, 0.7), ("fir_on_map", 58, 52, 0.62), ("tree_on_map", 92, 74, 0.62), ("fir_on_map", 34, 102, 0.7), ("fir_on_map", 74, 116, 0.66),
        ("tree_on_map", 10, 148, 0.7), ("fir_on_map", 50, 164, 0.72), ("tree_on_map", 18, 214, 0.66), ("bush_on_map", 92, 148, 0.7), ("fir_on_map", 270, 52, 0.56),
        ("tree_on_map", 304, 60, 0.62), ("bush_on_map", 282, 72, 0.6), ("rock_on_map", 458, 70, 0.4), ("bush_on_map", 330, 66, 0.6), ("tree_on_map", 560, 190, 0.7),
        ("fir_on_map", 534, 214, 0.6), ("rock_on_map", 500, 196, 0.45), ("tree_on_map", 14, 410, 0.7), ("bush_on_map", 50, 402, 0.7), ("bush_on_map", 186, 398, 0.7),
        ("rock_on_map", 214, 402, 0.45), ("bush_on_map", 384, 398, 0.7), ("tree_on_map", 562, 414, 0.72), ("fir_on_map", 566, 350, 0.6),
        ("bush_on_map", 192, 242, 0.6), ("rock_on_map", 392, 236, 0.4), ("bush_on_map", 412, 244, 0.55)]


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
