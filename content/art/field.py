from skin import shape


@shape
def light_beam(b, colour="cream"):
    """It stands on its lower edge and is lost towards the top."""
    w, h = b.width, b.height
    for row in range(h):
        for inset in (0, w * 0.2, w * 0.38):
            b.box(inset, row, w - 2 * inset, 1).fill(colour, 0.4 * row / h)


@shape
def light_line(b, colour="sky"):
    """Made to be stretched sideways."""
    w, h = b.width, b.height
    for share, tone, alpha in ((1, colour, 0.3), (0.6, colour, 0.7), (0.3, "white", 1)):
        b.box(0, h * (1 - share) / 2, w, h * share).fill(tone, alpha)


@shape
def light_cap(b, colour="sky"):
    """The left end of such a line."""
    w, h = b.width, b.height
    for share, tone, alpha in ((1, colour, 0.3), (0.6, colour, 0.7), (0.3, "white", 1)):
        b.circle(w, h / 2, h * share / 2).fill(tone, alpha)
