import math

from icons import LINE, icon
from paint import edge_of


@icon
def fortune_wheel(b):
    b.circle(50, 50, 45).inked("wood", LINE)
    for sector in range(8):
        rim = [math.pi * (sector + step / 4) / 4 for step in range(5)]
        b.shape((50, 50), *((50 + 37 * math.cos(angle), 50 + 37 * math.sin(angle)) for angle in rim))
        b.fill(("red", "cream", "blue", "gold")[sector % 4]).stroke(edge_of("wood"), 2)
    b.circle(50, 50, 8).inked("gold", LINE)
