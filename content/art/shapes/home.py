import math

from icons import put
from paint import Brush
from skin import SHAPES, shape


@shape
def corner_button(b, colour, thing, state="normal"):
    """A large button with its sign above the room for a caption."""
    SHAPES["button"](b, colour, state)
    sink = 3 if state == "pressed" else 0
    b.glow(b.width / 2, b.height * 0.38 + sink, b.width * 0.42, "cream", 0.55)
    put(b, thing, b.width / 2, b.height * 0.38 + sink, b.height * 0.6)


@shape
def wobbling_chest(b, tens, ones):
    """One of sixty moments: it rests, and then rattles."""
    moment = (int(tens) * 10 + int(ones)) / 60
    rattle = math.sin(moment * 12 * math.pi) * math.sin((moment - 0.5) * 2 * math.pi) if moment > 0.5 else 0
    SHAPES["round_button"](b, "violet")
    b.glow(b.width / 2, b.height / 2, b.width * 0.42, "cream", 0.6 - 0.2 * math.cos(moment * 2 * math.pi))
    chest = Brush(b.width * 0.68, b.height * 0.68)
    SHAPES["chest"](chest, "ochre")
    b.place(chest, b.width / 2, b.height * 0.46, turn=rattle * 0.14)
