from skin import shape


@shape
def speech_bubble(b):
    """Its tail points to the left, near the top."""
    w, h = b.width, b.height
    b.box(26, 3, w - 29, h - 6, 18).inked("wood", 3, 0.1, 0.1)
    b.shape((28, 30), (3, 58), (28, 60)).inked("wood", 3, 0.1, 0.1)
    b.box(24, 35, 10, 22).fill("wood")
