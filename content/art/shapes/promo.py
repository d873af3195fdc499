import math

from icons import LINE, icon


def sector(b, radius, start, end):
    """From the top, clockwise, in turns."""
    turns = [start + (end - start) * step / 24 for step in range(25)]
    rim = [(50 + radius * math.sin(t * math.tau), 50 - radius * math.cos(t * math.tau)) for t in turns]
    return b.shape((50, 50), *rim)


@icon
def fortune_wheel(b):
    b.circle(50, 50, 46).inked("gold", LINE)
    for i, colour in enumerate(("red", "cream", "blue", "cream", "green", "cream", "violet", "cream")):
        sector(b, 39, i / 8, (i + 1) / 8).fill(colour)
    b.circle(50, 50, 9).inked("gold", LINE)


@icon
def life_dial(b, twelfths):
    """What is left is coloured, and turns red near the end."""
    passed = int(twelfths) / 12
    b.circle(50, 50, 44).inked("cream", LINE * 1.5)
    if passed < 1:
        sector(b, 35, passed, 1).fill("green" if passed < 0.75 else "red")
