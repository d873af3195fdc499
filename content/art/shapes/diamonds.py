import math

from icons import LINE, icon, put
from paint import darker, lighter


def ring(radius, corners, turn=0.0):
    return [(50 + radius * math.cos(math.tau * (step + turn) / corners), 50 + radius * math.sin(math.tau * (step + turn) / corners))
            for step in range(corners)]


@icon
def diamond(b, colour="sky"):
    """A brilliant from above: eight facets around a flat top."""
    outer, inner = ring(45, 8, 0.5), ring(24, 8)
    b.shape(*outer).inked(colour, LINE, 0.4, 0.15)
    for corner in range(8):
        tone = lighter(colour, 0.6) if corner in (5, 6) else darker(colour, 0.18) if corner in (1, 2) else lighter(colour, 0.2)
        b.shape(outer[corner - 1], inner[corner], outer[corner]).fill(tone)
    b.shape(*inner).fill(lighter(colour, 0.75))
    b.shape(*outer).stroke(darker(colour, 0.55), LINE)


@icon
def puzzle(b, colour="orange", thing="none"):
    """A piece of a puzzle, with what it unlocks."""
    b.shape((12, 30), (38, 30), (26, 4, 66, 4, 54, 30), (82, 30), (82, 54), (104, 40, 104, 82, 82, 70), (82, 94), (12, 94)).inked(colour, LINE)
    if thing != "none":
        put(b, thing, 46, 62, 48)
