"""Writes animation models in their binary form: pictures, texts, clips and placed clips, all big-endian.

Sizes and positions are given with y pointing up; the file wants it pointing down."""

import struct

VERSION = 0x20180601     # a date; every optional field is present from 0x20180516 on
FRAME, CLIP, NODE, NAME, RESOLUTIONS, AREAS, TEXT, DIMENSIONS = 2, 3, 4, 5, 6, 7, 17, 18
SHOW_FRAME, SHOW_NODES, SHOW_TEXT = 17, 18, 19
BLEND = {"normal": 0, "add": 14}
MOST = 32767


def _string(text):
    data = text.encode()
    if len(data) > MOST:
        raise ValueError(f'"{text[:20]}…" is too long')
    return struct.pack(">H", len(data)) + data


def _chunk(tag, payload):
    return struct.pack("<H", tag) + struct.pack(">I", len(payload)) + payload


def colour_bytes(rgb, alpha=1.0):
    return bytes(round(part * 255) for part in (alpha, *rgb))


class Model:
    """Collects records and hands out their ids, from 0 without gaps. Equal records share one id."""

    def __init__(self, name):
        self.name = name
        self.frames, self.texts, self.nodes = {}, {}, {}
        self.clips, self.clip_ids = [], {}

    def _id(self, table, record):
        if record not in table and len(table) >= MOST:
            raise ValueError(f"{self.name} has more than {MOST} parts")
        return table.setdefault(record, len(table))

    def frame(self, picture, width, height, slice9=None, anchor=(0.5, 0.5)):
        """picture: the sprite frame's name without its ending. slice9: x, y, width, height of the part that stretches."""
        offset = round((2 * anchor[0] - 1) * width), round((1 - 2 * anchor[1]) * height)
        return self._id(self.frames, (picture, round(width), round(height), slice9, offset))

    def text(self, size, width, height, colour="ffffff", align="center", outline=None, family="OfficinaSerifBlackITC Regular", leading=2.0):
        return self._id(self.texts, (size, width, height, colour, align, outline, family, leading))

    def clip(self, name, size=(0, 0), anchor=None, marker=False, link=""):
        """Starts a clip; its timeline follows with show(). anchor: the clip's origin, from its lower left corner."""
        if name in self.clip_ids:
            raise ValueError(f'the clip "{name}" exists twice')
        anchor = anchor if anchor is not None else (size[0] / 2, size[1] / 2)
        self.clip_ids[name] = len(self.clips)
        self.clips.append({"name": name, "size": size, "anchor": anchor, "marker": marker, "link": link, "items": [], "labels": []})
        return self.clip_ids[name]

    def show(self, clip, frame=None, text=None, nodes=()):
        """Adds one frame to a clip's timeline: a picture, a text, or placed clips, the last one on top."""
        if frame is not None:
            item = struct.pack(">BH", SHOW_FRAME, frame)
        elif text is not None:
            item = struct.pack(">BH", SHOW_TEXT, text)
        else:
            item = struct.pack(f">BH{len(nodes)}H", SHOW_NODES, len(nodes), *nodes)
        self.clips[clip]["items"].append(item)

    def label(self, clip, label, index):
        self.clips[clip]["labels"].append((label, index))

    def node(self, clip, matrix=(1, 0, 0, 1, 0, 0), name="", instance=0, order=0, blend="normal", colour=None):
        """A placed clip. matrix: a, b, c, d, x, y with y up. colour: alpha as a number, or alpha, red, green, blue as bytes."""
        return self._id(self.nodes, (clip, instance, name, BLEND[blend], colour, order, tuple(round(part, 5) for part in matrix)))

    def data(self):
        chunks = [_chunk(NAME, _string(self.name)), _chunk(DIMENSIONS, struct.pack(">hh", 0, 0))]
        chunks += [_chunk(FRAME, _frame(*entry)) for entry in _numbered(self.frames)]
        chunks += [_chunk(TEXT, _text(*entry)) for entry in _numbered(self.texts)]
        chunks += [_chunk(CLIP, _clip(number, clip)) for number, clip in enumerate(self.clips)]
        chunks += [_chunk(NODE, _node(*entry)) for entry in _numbered(self.nodes)]
        chunks.append(_chunk(RESOLUTIONS, struct.pack(">h", 1000) * len(self.clips)))
        chunks.append(_chunk(AREAS, b"".join(map(_area, self.clips))))
        return _string("RE$X") + struct.pack(">I", VERSION) + b"".join(chunks) + bytes(4)


def _numbered(table):
    return [(number, *record) for record, number in table.items()]


def _frame(number, picture, width, height, slice9, offset):
    data = struct.pack(">h4h4h", number, 0, 0, 0, 0, width, height, *offset)
    data += struct.pack(">B", 1) + struct.pack(">4h", *slice9) if slice9 else b"\0"
    return data + _string(picture)


def _text(number, size, width, height, colour, align, outline, family, leading):
    data = struct.pack(">hff", number, size, size) + _string(family) + struct.pack(">I", 0xFF000000 | int(colour, 16))
    data += struct.pack(">BIf", 1, 0xFF000000 | int(outline, 16), 1.0) if outline else b"\0"
    return data + struct.pack(">f", leading) + _string(align) + struct.pack(">4f", width, height, width, size * 1.2)


def _clip(number, clip):
    data = struct.pack(">h", number) + _string(clip["name"])
    data += struct.pack(">BBh", clip["marker"], 2 if clip["link"] else 0, len(clip["items"]))
    data += _string(clip["link"]) if clip["link"] else b""
    data += b"".join(clip["items"])
    (width, height), (x, y) = clip["size"], clip["anchor"]
    data += struct.pack(">4fh", x, height - y, width, height, len(clip["labels"]))
    return data + b"".join(_string(label) + struct.pack(">h", index) for label, index in clip["labels"])


def _area(clip):
    (width, height), (x, y) = clip["size"], clip["anchor"]
    if not (width or height):
        return b"\0"
    return struct.pack(">B4h", 1, round(-x), round(y - height), round(width), round(height))


def _node(number, clip, instance, name, blend, colour, order, matrix):
    data = struct.pack(">3h", number, clip, instance) + _string(name)
    mode = 0 if colour is None else 2 if isinstance(colour, bytes) else 1
    data += struct.pack(">BBh", blend, mode, order)
    if colour is not None:
        data += colour if mode == 2 else struct.pack(">f", colour)
    a, b, c, d, x, y = matrix
    if matrix == (1, 0, 0, 1, 0, 0):
        return data + b" "
    return data + b"!" + struct.pack(">6f", a, -b, -c, d, x, -y)
