import math

from icons import put
from paint import darker, lighter
from skin import shape


@shape
def tinted_panel(b, grey):
    """Grey, for its window to colour."""
    w, h = b.width, b.height
    b.box(1, 1, w - 2, h - 2, 12).fade(lighter(grey, 0.3), darker(grey, 0.08)).stroke(darker(grey, 0.55), 2)
    b.box(4.5, 4.5, w - 9, h - 9, 9).stroke("white", 1.6, 0.55)


def standing_chest(b, state, squash=0.0, turn=0.0):
    """Squashed and turned about the middle of its foot."""
    b.ellipse(b.width / 2, b.height * 0.88, b.width * 0.4, 8).fill("shade", 0.3)
    b.c.translate(b.width / 2, b.height * 0.88)
    b.c.rotate(turn)
    b.c.scale(1 + squash, 1 - squash)
    put(b, "chest:wood:" + state, 0, -b.height * 0.34, b.width * 0.9)


@shape
def landing_chest(b, tens, ones):
    """Frames 0 to 20: it lands in the tenth."""
    frame = int(tens + ones)
    standing_chest(b, "closed", 0.18 * math.sin((frame - 10) / 10 * math.pi) if frame > 10 else -0.06)


@shape
def opening_chest(b, tens, ones):
    """Frames 0 to 34: it rattles, and springs open in the eighteenth."""
    frame = int(tens + ones)
    if frame < 18:
        standing_chest(b, "closed", frame / 150, 0.07 * math.sin(frame * 1.4))
    else:
        b.glow(b.width / 2, b.height / 2, b.width / 2, "gold", 0.7)
        standing_chest(b, "open", -0.1 * math.cos((frame - 18) * 0.6) * (34 - frame) / 16)
