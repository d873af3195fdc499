from icons import LINE, icon, put
from paint import darker, edge_of, lighter
from skin import shape


@icon
def relic_shard(b, colour="wood"):
    """A broken piece of a relic: a quarter of a disc."""
    edge = ((14, 12), (60, 12, 90, 44, 90, 86), (74, 78), (68, 88), (52, 68), (42, 72), (36, 50), (20, 44))
    b.shape(*edge).inked(colour, LINE, 0.4, 0.1)
    b.line((24, 22), (56, 26, 76, 46, 80, 74)).stroke(lighter(colour, 0.5), 5)
    b.line((34, 36), (50, 40, 62, 52, 66, 68)).stroke(darker(colour, 0.3), 3)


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
