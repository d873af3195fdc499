import math

from icons import LINE, icon, put, thick
from paint import edge_of
from skin import shape


@icon
def war_horn(b, colour="cream"):
    b.shape((8, 30), (20, 56, 52, 54, 68, 20), (94, 42), (76, 92, 14, 88, 4, 34)).inked(colour, LINE)
    b.shape((66, 16), (97, 42), (91, 51), (61, 26)).inked("gold", LINE)
    b.shape((34, 50), (43, 50), (44, 76), (32, 73)).inked("gold", 3)


@icon
def plumb_line(b):
    """It hangs before a wall that stands upright."""
    put(b, "wall", 50, 58, 84)
    b.line((14, 8), (86, 8))
    thick(b, "lightwood", 7)
    b.line((50, 8), (50, 60)).stroke(edge_of("cream"), 8).stroke("cream", 4)
    b.shape((38, 56), (62, 56), (62, 72), (50, 94), (38, 72)).inked("gold", LINE)


# The roulette

def around(radius, turns):
    """From the top, clockwise."""
    return 50 + radius * math.sin(turns * math.tau), 50 - radius * math.cos(turns * math.tau)


@shape
def fair_tent(b):
    """Cloth that hangs from the middle, lamps along its folds, and a scalloped edge above."""
    w, h = b.width, b.height
    x, y, far, folds = w / 2, -h * 0.25, w + h, 22
    b.box(0, 0, w, h).fill("3a2a5c")
    for fold in range(folds):
        a, wide = math.pi * fold / folds, math.pi / folds
        ends = [(x + far * math.cos(turn), y + far * math.sin(turn)) for turn in (a, a + wide / 2, a + wide)]
        b.shape((x, y), ends[0], ends[2]).fill("5a3f86" if fold % 2 else "432f69")
        b.shape((x, y), ends[1], ends[2]).fill("shade", 0.14)
        for lamp in range(3, 12):
            reach = lamp * h * 0.13 + fold % 2 * h * 0.065
            px, py = x + reach * math.cos(a), y + reach * math.sin(a)
            b.circle(px, py, 11).glow(px, py, 11, "ffd98a", 0.55).circle(px, py, 2.2).fill("fff0c0")
    for scallop in range(16):
        left, wide = scallop * w / 16, w / 16
        b.shape((left, -4), (left + wide, -4), (left + wide, 16), (left + wide, 34, left, 34, left, 16)).inked("gold" if scallop % 2 else "ruby", 2)
    b.box(0, 0, w, h).fade("shade", "shade", alpha=0.18)


@icon
def prize_wheel(b, *prizes):
    """Equal sectors, each "thing/caption". A prize stands upright when its sector is at the top."""
    for number, prize in enumerate(prizes):
        thing, caption = prize.split("/")
        b.c.save()
        b.c.translate(50, 50)
        b.c.rotate((number + 0.5) / len(prizes) * math.tau)
        b.c.translate(-50, -50)
        rim = [around(49.5, (step / 16 - 0.5) / len(prizes)) for step in range(17)]
        colour = "gold" if number == len(prizes) - 1 else ("cream", "water", "parchment", "grass")[number % 4]
        b.shape((50, 50), *rim).fill(colour).stroke(edge_of("wood"), 0.6)
        put(b, thing, 50, 15, 17)
        b.text(caption, 50, 28, 6.4, outline="ink")
        b.c.restore()


@icon
def wheel_ring(b):
    """What stands still: the rim, the hub, and the mark at the top."""
    b.circle(50, 50, 46.5).stroke(edge_of("wood"), 5.4).stroke("wood", 4.2)
    for stud in range(1, 18):
        b.circle(*around(46.5, stud / 18), 1.2).inked("gold", 0.4)
    b.circle(50, 50, 9).inked("wood", 0.7)
    b.circle(50, 50, 6.6).inked("gold", 0.6)
    put(b, "clover", 50, 50, 9)
    b.shape((45, 0.6), (55, 0.6), (50, 11)).inked("red", 0.8)


@icon
def wheel_shine(b):
    for spark in range(6):
        x, y = around(44, spark / 6)
        b.circle(x, y, 6).glow(x, y, 6, "cream")
        put(b, "star", x, y, 5)


@shape
def lamp_frame(b, lit):
    """Lamps along the edges; every other one burns."""
    edge, columns, rows = 14, 13, 6
    xs = [edge + (b.width - 2 * edge) * step / columns for step in range(columns + 1)]
    ys = [edge + (b.height - 4 - 2 * edge) * step / rows for step in range(rows + 1)]
    for column, x in enumerate(xs):
        for row, y in enumerate(ys):
            if column not in (0, columns) and row not in (0, rows):
                continue
            burns = (column + row) % 2 == int(lit)
            if burns:
                b.circle(x, y, 13).glow(x, y, 13, "gold")
            b.circle(x, y, 5).inked("cream" if burns else "bronze", 1.5)


@icon
def ruby_hoard(b):
    put(b, "chest:red:open", 50, 48, 88)
    for x, y, side in ((32, 38, 22), (68, 38, 22), (50, 35, 28), (12, 84, 22), (88, 84, 22), (28, 89, 18), (73, 90, 16)):
        put(b, "ruby", x, y, side)


@icon
def three_spells(b):
    for thing, x, y in (("lightning", 50, 34), ("flame", 26, 64), ("crystal:sky", 74, 64)):
        put(b, thing, x, y, 64)
