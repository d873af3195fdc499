"""Pictures and sprite sheets from the lists in content/art.

    [sheet InterfaceBig0]                 a sprite sheet with its frame list
    {red,green}_button  72x60 button $1   name, size, shape, the shape's arguments
    [files nonatlas]                      single files in that folder

A name with braces stands for several pictures; $1, $2… repeat the chosen parts. Shapes are the functions
marked @shape or @icon: here in tools/, or in a feature's own art/shapes/FEATURE.py."""

import functools
import importlib.util
import re
import struct
import sys

import cairo

import icons    # these fill the table of shapes
import landmarks
import speakers
import town
import village
from notation import expand, fill_in, parse_size, read_lines, unquote
from paint import Brush, png
from skin import SHAPES
from store import CONTENT

GAP = 4          # room around each frame, half of it filled with the frame's own border
WIDEST = 2048

# What stands and walks on a map is drawn by depth, all kinds mixed: on one texture that takes one draw call.
MAP_SHEETS = re.compile(r"buildings_rsx.*|units_rsx.*|UnitsAir|MapDecor|MapMarks")
MAP_TEXTURE = "MapObjects"


def texture_of(sheet):
    return MAP_TEXTURE if MAP_SHEETS.fullmatch(sheet) else sheet


class Picture:
    def __init__(self, name, size, shape, arguments, line):
        self.name, self.size, self.shape, self.arguments, self.line = name, size, shape, arguments, line

    def __repr__(self):
        return f"{self.name} {self.size} {self.shape} {self.arguments}"

    def draw(self):
        brush = Brush(*self.size)
        try:
            SHAPES[self.shape](brush, *self.arguments)
        except (TypeError, ValueError, KeyError) as problem:
            raise self.line.error(f'"{self.name}": the shape {self.shape} can\'t take {" ".join(self.arguments) or "no arguments"} ({problem})') from problem
        return brush.surface


def read_pictures(path):
    """{(kind, name of the sheet or folder): [Picture]}"""
    groups, group = {}, None
    for line in read_lines(path):
        words = line.words
        if words[0].startswith("["):
            head = re.fullmatch(r"\[(sheet|files) ?([^\]]*)\]", " ".join(words))
            if not head:
                raise line.error("expected [sheet NAME] or [files FOLDER]")
            group = groups.setdefault((head[1], head[2]), [])
            continue
        if group is None:
            raise line.error("pictures need a [sheet NAME] or [files FOLDER] above them")
        size = parse_size(words[1]) if len(words) > 2 else None
        if not size or min(size) < 1 or max(size) > WIDEST:
            raise line.error("expected: name WIDTHxHEIGHT shape arguments…")
        try:
            names = expand(words[0])
        except ValueError as problem:
            raise line.error(problem) from None
        for name, chosen in names:
            shape, *arguments = (fill_in(unquote(word) if word.startswith('"') else word, chosen, line) for word in words[2:])
            if shape not in SHAPES:
                raise line.error(f'no shape is called "{shape}"')
            group.append(Picture(name if re.search(r"\.(png|jpg)$", name) else name + ".png", size, shape, arguments, line))
    return groups


def pack(sizes, widest=WIDEST):
    """Places boxes on shelves, tallest first. Returns the positions and the sheet's size."""
    area = sum((w + GAP) * (h + GAP) for w, h in sizes)
    width = 64
    while width < widest and width * width < area * 1.08 or width < min(WIDEST, max(w for w, _ in sizes) + GAP):
        width *= 2
    places, x, y, shelf = [None] * len(sizes), 0, 0, 0
    for index in sorted(range(len(sizes)), key=lambda i: (-sizes[i][1], -sizes[i][0], i)):
        w, h = sizes[index][0] + GAP, sizes[index][1] + GAP
        if x + w > width:
            x, y, shelf = 0, y + shelf, 0
        places[index] = (x + GAP // 2, y + GAP // 2)
        x, shelf = x + w, max(shelf, h)
    return places, (width, y + shelf)


def frame_list(texture, frames):
    """The bytes of a sprite-frame list: frames are (name, x, y, w, h), whole and upright."""
    def text(words):
        data = words.encode()
        return struct.pack(">H", len(data)) + data
    data = b"sfli" + text(texture)
    for name, x, y, w, h in frames:
        data += text(name) + struct.pack(">4hB2f2h", x, y, w, h, 0, 0.0, 0.0, w, h)
    return data


def file_of(sheet):
    return sheet[:-len(".sfli")] if sheet.endswith(".sfli") else sheet + "_pkm"


def make_sheets(name, sheets):
    """One texture, and a frame list for each of the sheets on it."""
    pictures = [picture for own in sheets.values() for picture in own]
    surfaces = [picture.draw() for picture in pictures]
    places, size = pack([(s.get_width(), s.get_height()) for s in surfaces])
    if size[1] > WIDEST * 2:
        raise pictures[0].line.error(f"sheet {name} grew to {size[0]} x {size[1]}: split it")
    sheet = cairo.ImageSurface(cairo.FORMAT_ARGB32, *size)
    c = cairo.Context(sheet)
    frames = {}
    for picture, surface, (x, y) in zip(pictures, surfaces, places):
        w, h = surface.get_width(), surface.get_height()
        pattern = cairo.SurfacePattern(surface)
        pattern.set_extend(cairo.EXTEND_PAD)
        pattern.set_filter(cairo.FILTER_NEAREST)
        pattern.set_matrix(cairo.Matrix(x0=-x, y0=-y))
        c.set_source(pattern)
        c.rectangle(x - 1, y - 1, w + 2, h + 2)
        c.fill()
        frames[picture] = (picture.name, x, y, w, h)
    texture = file_of(name) + ".png"
    lists = {file_of(sheet_name) + ".sfli": frame_list(texture.rsplit("/", 1)[-1], [frames[picture] for picture in own])
             for sheet_name, own in sheets.items()}
    return {**lists, texture: png(sheet)}


def make_files(folder, pictures):
    return {f"{folder}/{picture.name}".lstrip("/"): png(picture.draw()) for picture in pictures}


def _check_doubles(pictures):
    seen = {}
    for picture in pictures:
        if picture.name in seen:
            raise picture.line.error(f'"{picture.name}" was already drawn in {seen[picture.name].line.file.name}:{seen[picture.name].line.number}')
        seen[picture.name] = picture


def art_files():
    return sorted((CONTENT / "art").glob("*.art"))


@functools.cache
def all_groups():
    """The pictures of all lists, as read_pictures gives them."""
    for path in sorted((CONTENT / "art/shapes").glob("*.py")):
        spec = importlib.util.spec_from_file_location("art_" + path.stem, path)
        sys.modules[spec.name] = importlib.util.module_from_spec(spec)
        spec.loader.exec_module(sys.modules[spec.name])
    groups = {}
    for path in art_files():
        for group, pictures in read_pictures(path).items():
            groups.setdefault(group, []).extend(pictures)
    return {group: pictures for group, pictures in groups.items() if pictures}


def _modules_of(pictures):
    """The files of the shapes that the pictures name, also in their arguments."""
    words = {part for picture in pictures for word in (picture.shape, *picture.arguments) for part in word.split(":")}
    return sorted({sys.modules[SHAPES[word].__module__].__file__ for word in words & SHAPES.keys()})


def add_jobs(store):
    textures = {}
    for (kind, name), pictures in all_groups().items():
        _check_doubles(pictures)
        if kind == "sheet":
            textures.setdefault(texture_of(name), {})[name] = pictures
            continue
        for path in {picture.line.file for picture in pictures}:
            own = [picture for picture in pictures if picture.line.file == path]
            store.add(f"files {name} {path.name}", make_files, name, own, sources=_modules_of(own))
    for name, sheets in textures.items():
        store.add(f"sheet {name}", make_sheets, name, sheets, sources=_modules_of(sum(sheets.values(), [])))
