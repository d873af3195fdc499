from icons import LINE, icon
from skin import shape


@shape
def speech_bubble(b):
    """Its tail points to the left, near the top."""
    w, h = b.width, b.height
    b.box(26, 3, w - 29, h - 6, 18).inked("wood", 3, 0.1, 0.1)
    b.shape((28, 30), (3, 58), (28, 60)).inked("wood", 3, 0.1, 0.1)
    b.box(24, 35, 10, 22).fill("wood")


def _eyes(b, mood, colour="ink"):
    for side in (-1, 1):
        x = 50 + side * 7.5
        b.circle(x, 43, 3.6 if mood == "scared" else 2.8).fill("white")
        b.circle(x + 0.5, 43.3, 1.6).fill(colour)
        inner, outer = {"angry": (39.5, 36), "scared": (35, 38)}.get(mood, (37, 37.5))
        b.line((x - side * 3.5, inner), (x + side * 4.5, outer)).stroke("white" if colour == "ink" else "ink", 2.2)


@icon
def wizard(b, mood="smile"):
    b.shape((14, 100), (18, 74, 30, 62, 50, 62), (70, 62, 82, 74, 86, 100)).inked("blue", LINE * 0.5)
    b.ellipse(50, 46, 17, 18).inked("skin", LINE * 0.4)
    b.shape((33, 47), (38, 55, 62, 55, 67, 47), (70, 70, 58, 86, 50, 94), (42, 86, 30, 70, 33, 47)).inked("cream", LINE * 0.4)
    if mood == "smile":
        b.shape((44, 58), (56, 58), (54, 64, 46, 64, 44, 58)).fill("roof")
    elif mood == "scared":
        b.ellipse(50, 61, 3, 4).fill("ink")
    else:
        b.line((44, 62), (47, 58, 53, 58, 56, 62)).stroke("ink", 1.8)
    b.ellipse(50, 50, 4, 3.4).inked("skin", LINE * 0.3)
    _eyes(b, mood)
    b.shape((33, 30), (40, 12, 50, 3, 68, 3), (60, 10, 63, 20, 67, 30)).inked("blue", LINE * 0.5)
    b.ellipse(50, 30, 28, 5).inked("blue", LINE * 0.5)
    b.box(36, 22.5, 29, 4, 2).fill("gold")


@icon
def orc(b):
    b.shape((10, 100), (14, 72, 28, 62, 50, 62), (72, 62, 86, 72, 90, 100)).inked("darkwood", LINE * 0.5)
    for side in (-1, 1):
        b.shape((50 + side * 18, 40), (50 + side * 34, 30), (50 + side * 20, 54)).inked("leaf", LINE * 0.4)
        b.ellipse(50 + side * 30, 76, 12, 9).inked("steel", LINE * 0.4)
    b.ellipse(50, 48, 21, 22).inked("leaf", LINE * 0.4)
    b.shape((30, 34), (32, 14, 68, 14, 70, 34)).inked("grey", LINE * 0.4)
    b.line((39, 60), (45, 63, 55, 63, 61, 60)).stroke("ink", 2)
    for side in (-1, 1):
        b.shape((50 + side * 7, 62), (50 + side * 11, 51), (50 + side * 12, 61)).inked("cream", LINE * 0.25)
    b.ellipse(50, 51, 4.5, 3).fill("shade", 0.35)
    _eyes(b, "angry", "red")
