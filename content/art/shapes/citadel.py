"""The citadel: a keep that has come alive, under a storm that never ends. Night, embers, and the cold light of souls."""

import math
import random

import cairo

from icons import LINE, icon, put
from paint import darker, lighter, mix, rgb
from skin import shape

NIGHT, ROCK, EDGE = "120a1c", "41345a", "0b0610"
EMBER, SOUL = "ff8038", "7fe6ff"


def _paint(b, pattern, *stops):
    """Covers the picture with a gradient; a stop is a place, a colour and its alpha."""
    for place, colour, alpha in stops:
        pattern.add_color_stop_rgba(place, *rgb(colour), alpha)
    b.c.set_source(pattern)
    b.c.paint()


def _stone(b, *points, colour=ROCK, width=3.0):
    return b.shape(*points).fade(lighter(colour, 0.1), mix(colour, NIGHT, 0.72)).stroke(EDGE, width)


def _mirrored(points, x):
    """The same outline on the other side of x."""
    return [tuple(2 * x - value if index % 2 == 0 else value for index, value in enumerate(point)) for point in points]


# The land around it

@shape
def citadel_sky(b):
    """Clouds that turn around one spot, red from below."""
    w, h = b.width, b.height
    _paint(b, cairo.LinearGradient(0, 0, 0, h), (0, "0b0614", 1), (0.45, "2a1238", 1), (0.78, "6a1f34", 1), (1, "200a1a", 1))
    _paint(b, cairo.RadialGradient(w / 2, h * 0.42, 0, w / 2, h * 0.42, w * 0.42), (0, "9a3c8c", 0.55), (0.4, "57206a", 0.35), (1, "57206a", 0))
    chance = random.Random(11)
    for arm in range(150):
        turn, reach, width = chance.uniform(0, 2 * math.pi), chance.uniform(0.05, 0.75), chance.uniform(2, 11)
        points = []
        for step in range(13):
            a, r = turn + step * 0.09, reach * (1 + step * 0.02)
            points.append((w / 2 + w * r * math.cos(a), h * 0.4 + h * r * 0.8 * math.sin(a)))
        is_lit = math.sin(turn + 0.5) > 0.1
        for share in (0.5, 1):      # soft at its ends
            middle = points[round(6 - 6 * share):round(7 + 6 * share)]
            b.line(*middle).stroke("d0566a" if is_lit else "05020a", width * (1.5 - share), 0.045 if is_lit else 0.1)


@shape
def citadel_ridge(b, seed="1", colour="0d0715"):
    """Spikes of rock along the lower edge."""
    w, h = b.width, b.height
    chance = random.Random(int(seed))
    points, x = [(0, h)], 0.0
    while x < w:
        middle = abs(x / w - 0.5) * 2
        top = h * chance.uniform(0.1, 0.5) * (1.35 - middle) + 4
        points += [(x, h * chance.uniform(0.62, 0.85)), (x + chance.uniform(8, 22), top)]
        x += chance.uniform(26, 58)
    b.shape(*points, (w, h * 0.7), (w, h)).fade(mix(colour, "6a1f34", 0.25), colour)


# The keep itself. Its middle stands at half the width; souls burn on three of its towers.

KEEP = 480, 440
ORBS = (76, 88), (240, 44), (404, 88)


def _tower(b, x, base, top, width, lean):
    """One that ends in a bowl of stone."""
    head = x + lean
    _stone(b, (x - width, base), (head - width * 0.62, top + 26), (head + width * 0.62, top + 26), (x + width, base))
    _stone(b, (head - width * 0.62, top + 34), (head - width * 1.15, top + 8), (head - width * 0.9, top - 14),
           (head - width * 0.5, top + 10), (head + width * 0.5, top + 10), (head + width * 0.9, top - 14),
           (head + width * 1.15, top + 8), (head + width * 0.62, top + 34), colour="564673")
    for number in range(3):
        y = top + 62 + number * 42
        at = x + lean * (base - y) / (base - top)
        b.box(at - 3.5, y, 7, 17, 3.5).fill(EDGE)


EYE = [(150, 196), (212, 222, 222, 232, 214, 240), (186, 250, 160, 230, 150, 196)]
GATE = [(182, 404), (182, 318), (186, 272, 294, 272, 298, 318), (298, 404)]
CRACKS = ([(240, 132), (230, 158), (244, 176), (236, 204)], [(122, 252), (140, 276), (132, 300), (150, 326)],
          [(358, 252), (340, 276), (350, 304), (330, 330)], [(98, 342), (118, 360), (112, 384)], [(380, 346), (362, 366), (372, 390)])


@shape
def citadel_keep(b):
    w, h = KEEP
    _stone(b, (6, h), (20, 352), (60, 372), (84, 316), (118, 352), (362, 352), (398, 314), (420, 374), (462, 350), (474, h), colour="2c2140")
    for x, lean in ((112, -36), (368, 36)):
        _tower(b, x, 400, 104, 30, lean)
    _tower(b, 240, 200, 58, 24, 0)
    # A head of rock, with a brow that overhangs the eyes
    _stone(b, (104, 420), (92, 300), (110, 196), (150, 132), (196, 112), (284, 112), (330, 132), (370, 196), (388, 300), (376, 420), width=4)
    half = [(240, 128), (176, 120), (120, 158), (108, 214), (150, 196), (214, 232), (240, 224)]
    for side in (half, _mirrored(half, 240)):
        _stone(b, *side, colour="5a4a78")
    cheek = [(108, 236), (146, 262), (172, 300), (170, 404), (112, 404), (98, 308)]
    for side in (cheek, _mirrored(cheek, 240)):
        _stone(b, *side, colour="382b4f")
    for eye in (EYE, _mirrored(EYE, 240)):
        b.shape(*eye).fill(EDGE).stroke(EDGE, 5)
    _stone(b, (228, 236), (252, 236), (264, 274), (240, 284), (216, 274), colour="4c3d68")
    # The gate is its mouth
    b.shape(*GATE).stroke(EDGE, 22).stroke("6b5a8c", 14).stroke("41345a", 8)
    b.shape(*GATE).fill(EDGE).glow(240, 350, 74, "3a63a0", 0.7)
    for number in range(5):
        x = 194 + number * 23
        top = 296 - 9 * (2 - abs(number - 2))
        b.shape((x - 8, top), (x + 8, top), (x, top + 38 - 5 * abs(number - 2))).fade("d9cdbb", "7d6c78").stroke(EDGE, 2)
        b.shape((x - 7, 404), (x + 7, 404), (x, 380 + 3 * abs(number - 2))).fade("a8988f", "6d5c68").stroke(EDGE, 2)
    for crack in CRACKS:
        b.line(*crack).stroke(EDGE, 5).stroke("7a2a30", 2)
    for x, y in ORBS:
        b.circle(x, y, 19).fade("5d7fa8", "241a44").stroke(EDGE, 3)
        b.circle(x - 6, y - 7, 5).fill("bfe6ff", 0.5)


@shape
def citadel_fire(b):
    """What burns behind the keep's stones; it lies on top of them."""
    for eye in (EYE, _mirrored(EYE, 240)):
        xs = [point[-2] for point in eye]
        x = sum(xs) / len(xs)
        b.box(0, 0, b.width, b.height).glow(x, 222, 74, "ff4a1c", 0.5)
        b.shape(*eye).fade("fff0a0", "ff5a1c", 200, 248)
    b.shape(*GATE).glow(240, 352, 92, SOUL, 0.85)
    b.box(0, 0, b.width, b.height).glow(240, 346, 130, "3f8cff", 0.35)
    for crack in CRACKS:
        b.line(*crack).stroke("ff4a1c", 9, 0.3).stroke("ffb04a", 3)


@shape
def citadel_soul(b):
    x, y, r = b.width / 2, b.height / 2, min(b.width, b.height) / 2
    b.box(0, 0, b.width, b.height).glow(x, y, r, "4aa8ff", 0.8).glow(x, y, r * 0.6, SOUL, 0.9)
    b.circle(x, y, r * 0.24).fill("ffffff", 0.95)
    for turn in range(3):
        b.c.new_path()
        b.c.arc(x, y, r * (0.42 + 0.1 * turn), turn * 2.1, turn * 2.1 + 1.9)
        b.stroke("dffaff", 3, 0.7)


@shape
def citadel_claw(b):
    """The right one, reaching down."""
    _stone(b, (22, 10), (70, 2), (126, 12), (142, 44), (120, 78), (44, 80), (12, 50), colour="4a3b66", width=4)
    for x, y, reach, lean in ((24, 52, 66, -12), (54, 64, 78, -4), (86, 64, 76, 6), (116, 52, 62, 16)):
        _stone(b, (x - 14, y), (x + 14, y), (x + 11 + lean * 0.5, y + reach * 0.6), (x - 11 + lean * 0.5, y + reach * 0.6), colour="51416e")
        b.shape((x - 10 + lean * 0.5, y + reach * 0.54), (x + 10 + lean * 0.5, y + reach * 0.54), (x + 8 + lean, y + reach * 0.9, x + lean, y + reach, x - 4 + lean * 1.3, y + reach + 8)).fade("e9dccb", "8c7a80").stroke(EDGE, 2.5)
        b.line((x - 8, y + 12), (x + 8, y + 12)).stroke("ff6a2a", 2.5, 0.7)
    b.line((40, 30), (66, 40), (60, 56)).stroke("ff6a2a", 3, 0.8)
    b.line((104, 24), (92, 42)).stroke("ff6a2a", 3, 0.8)


# Its windows: iron, with horns on the corners and embers behind

@shape
def citadel_window(b):
    w, h = b.width, b.height
    for x, y, right, down in ((0, 0, 1, 1), (w, 0, -1, 1), (0, h, 1, -1), (w, h, -1, -1)):
        def at(dx, dy):
            return x + dx * right, y + dy * down
        b.shape(at(12, 46), at(1, 22), at(2, 2), at(22, 1), at(46, 12), at(30, 30)).fade("8c7a80", "3d2f45").stroke(EDGE, 2.5)
    b.box(9, 9, w - 18, h - 18, 10).fill(EDGE)
    b.box(11.5, 11.5, w - 23, h - 23, 8.5).fade("66557f", "33264a")
    b.box(13, 13, w - 26, h - 26, 8).stroke("9c88b8", 1.2, 0.6)
    b.box(20, 20, w - 40, h - 40, 6).fill(EDGE)
    b.box(22, 22, w - 44, h - 44, 5).fade("2a1740", "170c24")
    b.box(24, 24, w - 48, h - 48, 4).stroke("ff5a1c", 4, 0.16).stroke("ff8038", 1.5, 0.5)
    for x in (25, w - 25):
        for y in (15.8, h - 15.8):
            b.circle(x, y, 2.6).fill("ffb04a").stroke(EDGE, 1)


@shape
def citadel_panel(b, colour="24143a", rim="7a5fa8"):
    """A field on dark ground."""
    w, h = b.width, b.height
    b.box(1, 1, w - 2, h - 2, 10).fill(EDGE, 0.85)
    b.box(2.5, 2.5, w - 5, h - 5, 9).fade(lighter(colour, 0.07), darker(colour, 0.35), alpha=0.92)
    b.box(3.2, 3.2, w - 6.4, h - 6.4, 8.5).stroke(rim, 1.6, 0.65)


@shape
def citadel_tab(b, state="on"):
    w, h = b.width, b.height
    top = 1 if state == "on" else 6
    b.c.rectangle(0, 0, w, h)
    b.c.clip()
    outline = (1, h + 4), (1, top + 16), (9, top), (w - 9, top), (w - 1, top + 16), (w - 1, h + 4)
    if state == "on":
        b.shape(*outline).fade("a8443a", "4a1626", top, h).stroke(EDGE, 3).stroke("ff9a4a", 1.2, 0.8)
    else:
        b.shape(*outline).fade("40305a", "1d1230", top, h).stroke(EDGE, 3).stroke("7a5fa8", 1.2, 0.6)


@shape
def citadel_title(b):
    """A torn banner."""
    w, h = b.width, b.height
    b.shape((3, 4), (w - 3, 4), (w - 12, h * 0.46), (w - 3, h - 4), (w * 0.68, h - 10), (w * 0.32, h - 10), (3, h - 4), (12, h * 0.46))
    b.fade("a32c3c", "4f1226").stroke(EDGE, 3)
    b.line((14, 10), (w - 14, 10)).stroke("ff9a4a", 1.5, 0.6)


@shape
def citadel_cloth(b, colour="5c1626", thread="8c2c38"):
    """Woven, so that one piece follows the next without a seam."""
    w, h = b.width, b.height
    b.box(0, 0, w, h).fade(lighter(colour, 0.08), darker(colour, 0.45))
    for number in range(4):
        x = w * (number + 0.5) / 4
        b.shape((x, h * 0.12), (x + w / 10, h / 2), (x, h * 0.88), (x - w / 10, h / 2)).stroke(thread, 2, 0.35)
        b.circle(x, h / 2, w / 40).fill(thread, 0.4)


@shape
def citadel_medal(b, colour):
    """A shield for one place or several."""
    w, h = b.width, b.height
    x = w / 2
    b.shape((x, 3), (w - 8, 18), (w - 6, h * 0.6, w * 0.72, h * 0.86, x, h - 3), (w * 0.28, h * 0.86, 6, h * 0.6, 8, 18)).inked(colour, 4)
    b.shape((x, 14), (w - 19, 26), (w - 18, h * 0.56, w * 0.66, h * 0.76, x, h - 16), (w * 0.34, h * 0.76, 18, h * 0.56, 19, 26)).fade(darker(colour, 0.25), darker(colour, 0.5))
    put(b, "star:cream", x, h * 0.46, h * 0.46)


@shape
def citadel_field(b, outcome):
    """How a tournament ended: banners over the keep, or the keep over the banners."""
    w, h = b.width, b.height
    b.box(0, 0, w, h, 18)
    b.c.clip()
    won = outcome == "won"
    b.box(0, 0, w, h).fade("2a1238" if won else "12091c", "a8484a" if won else "4a1626")
    b.box(0, 0, w, h).glow(w / 2, h * 0.9, w * 0.4, "ffb04a" if won else "ff4a1c", 0.6)
    for x, top in ((w * 0.36, 70), (w * 0.5, 24 if not won else 90), (w * 0.64, 64)):
        _tower(b, x, h + 10, top, 30, 0)
    b.shape((0, h), (0, h * 0.82), (w * 0.2, h * 0.74), (w * 0.5, h * 0.86), (w * 0.8, h * 0.74), (w, h * 0.82), (w, h)).fill(EDGE)
    for number, x in enumerate((0.1, 0.2, 0.8, 0.9)):
        put(b, "banner:" + ("gold:star" if won else "grey:cross"), w * x, h * (0.62 - 0.06 * (number % 2)), h * 0.46)


@icon
def citadel_rune(b):
    """The mark of a unit or spell that comes as a gift."""
    b.circle(50, 50, 44).inked("violet", LINE)
    put(b, "gift", 50, 48, 56)


@shape
def citadel_frame(b):
    """Pillars at both sides of a screen that is wider than its content."""
    w, h = b.width, b.height
    for x in (0, w - 16):
        b.box(x, 0, 16, h).fill(EDGE)
        b.box(x + 3, 0, 10, h).fill("4a3a62")
        b.box(x + 5, 0, 2, h).fill("8c76ae", 0.7)


@shape
def citadel_top(b):
    """An iron beam that the tabs hang on."""
    w, h = b.width, b.height
    for x in (w * 0.08, w * 0.92):
        b.shape((x - 26, 0), (x + 26, 0), (x, h - 2)).fade("8c7a80", "3d2f45").stroke(EDGE, 3)
    b.shape((4, -4), (w - 4, -4), (w - 40, h * 0.72), (40, h * 0.72)).fade("4a3a62", "1d1230").stroke(EDGE, 3)


@shape
def citadel_tile(b):
    """The rim of a gift."""
    w, h = b.width, b.height
    b.box(2.5, 2.5, w - 5, h - 5, 10).stroke(EDGE, 5).stroke("7a5fa8", 2.4)


@shape
def citadel_gold_back(b):
    w, h = b.width, b.height
    b.box(1.5, 1.5, w - 3, h - 3, 10).fade("7a5216", "c98f2a").glow(w / 2, h * 0.45, w * 0.6, "ffe9a0", 0.7).stroke(EDGE, 3).stroke("ffd35c", 1.8)


@icon
def citadel_prize(b, colour):
    """A cup of that metal, full of runes."""
    b.circle(50, 46, 46).glow(50, 46, 46, "ffb04a", 0.7)
    for x, y in ((37, 20), (63, 20), (50, 15)):
        put(b, "rune:bronze", x, y, 25)
    put(b, "trophy:" + colour, 50, 54, 78)


@shape
def citadel_place(b):
    """One where nobody stands."""
    w, h = b.width, b.height
    b.c.set_dash([6, 6])
    b.box(3, 3, w - 6, h - 6, 9).fill(NIGHT, 0.45).stroke("7a5fa8", 1.8, 0.5)


@icon
def citadel_shade(b, name):
    """A soldier in the citadel's green light."""
    b.circle(50, 50, 49).glow(50, 50, 49, "58c45a", 0.55)
    put(b, "owl_rider_card" if name == "owl" else "hero:" + name, 50, 50, 92)
    b.c.save()
    b.c.set_operator(cairo.OPERATOR_ATOP)
    b.box(0, 0, 100, 100).fade("1d4a2a", "0b1c14", 0, 100, 0.55)
    b.c.restore()
