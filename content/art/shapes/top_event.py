from skin import shape


@shape
def picture_frame(b, colour):
    b.box(8, 8, b.width - 16, b.height - 16, 14).stroke("ink", 15).stroke(colour, 10)
