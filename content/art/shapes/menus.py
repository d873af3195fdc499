from icons import LINE, icon


@icon
def blank_banner(b, colour="blue"):
    """The game puts an emblem on it."""
    b.shape((12, 4), (88, 4), (88, 78), (50, 96), (12, 78)).inked(colour, LINE)
