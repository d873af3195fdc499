from icons import LINE, icon


@icon
def war_horn(b):
    b.shape((8, 30), (20, 56, 52, 54, 68, 20), (94, 42), (76, 92, 14, 88, 4, 34)).inked("cream", LINE)
    b.shape((66, 16), (97, 42), (91, 51), (61, 26)).inked("gold", LINE)
    b.shape((34, 50), (43, 50), (44, 76), (32, 73)).inked("gold", 3)
