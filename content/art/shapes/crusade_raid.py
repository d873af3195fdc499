from icons import LINE, icon, put


@icon
def provisions(b, state):
    """A barrel: closed, open with the food that it holds, or empty."""
    if state == "full":
        for x, y, size in ((34, 20, 34), (66, 20, 34), (50, 13, 38)):
            put(b, "bread", x, y, size)
    put(b, "barrel", 50, 56, 88)
    if state != "full":
        b.ellipse(50, 19, 22, 6).inked("wood" if state == "closed" else "night", LINE)
