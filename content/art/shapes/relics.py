from icons import LINE, icon, put
from paint import darker, edge_of, lighter
from skin import shape


@icon
def relic_shard(b, colour="wood"):
    """A quarter of a broken plate, its edges jagged."""
    b.shape((16, 10), (56, 10, 90, 44, 90, 84), (74, 78), (62, 90), (46, 76), (34, 88), (22, 76), (10, 66), (24, 52), (12, 38), (24, 26)).inked(colour, LINE, 0.45, 0.1)
    b.line((34, 26), (56, 30, 70, 44, 74, 66)).stroke(darker(colour, 0.25), 5)
    b.circle(42, 56, 9).fill(lighter(colour, 0.6)).stroke(darker(colour, 0.3), 3)


@icon
def relic_shards(b, colour="wood"):
    """Several of one rarity."""
    put(b, f"relic_shard:{colour}", 36, 36, 70)
    put(b, f"relic_shard:{colour}", 66, 66, 66)


@shape
def relic_frame(b, colour):
    """A round frame with four studs. What it holds is seen through it."""
    middle, radius = b.width / 2, b.width / 2 - 12
    b.circle(middle, middle, radius).stroke(edge_of(colour), 18).stroke(colour, 13).stroke(lighter(colour, 0.45), 3)
    for x, y in ((middle, 11), (middle, b.height - 11), (11, middle), (b.width - 11, middle)):
        b.circle(x, y, 8).inked(lighter(colour, 0.25), 2.5)


@shape
def relic_ground(b, colour):
    middle = b.width / 2
    b.circle(middle, middle, middle - 2).soft(colour, 0.15, 0.25).glow(middle, middle * 0.8, middle, "cream", 0.6)


@shape
def relic_glow(b):
    put(b, "rays", b.width / 2, b.height / 2, b.width)
