"""Animated models from the lines of content/models.

    model rsx/buildings/mill flat           one file; "flat" is converted when the game loads, "plain" plays as it is, or "both";
                                            "download" is flat, but no part of the app package
    part Sails 40 220x220                   a clip that only others show: name, frames, size
        mill_sails 0,0 turn=0>360
    clip Idle 40 260x300 origin=130,60      a clip that the game asks for; origin counts from the lower left corner
        mill_base 0,60                      a picture of a sheet, or another clip, with the place of its origin; y points up
        10..29 Smoke 20,140 alpha=1>0       only in these frames
        marker_hpBar 0,230 scale=60,8       a point that the game looks up

    turn, scale, alpha and the place may change: "0>90" runs there, "-8~8" swings there and back; phase=0.5 starts a swing
    half a round later; pivot=0,8 is the point, from the thing's origin, that stands at the place and is turned about.
    Further: flip, tint=colour, blend=add.

    clip Wall_{0..15} 1 72x76               one clip for each, $1 is what was chosen
    mirror Idle_RB Idle_LB                  the clip Idle_RB is Idle_LB with left and right exchanged

    model rsx/units/archer flat like=rsx/units/soldier size=0.9 soldier=archer
        the same clips, as large as that, with other pictures: soldier_body becomes archer_body"""

import copy
import functools
import hashlib
import math
import re

from notation import expand, fill_in, read_lines
from paint import PALETTE, rgb
from pictures import all_groups, art_files, texture_of
from rsa import Model, colour_bytes
from store import CONTENT, DOWNLOADS

OPTIONS = {"turn", "scale", "alpha", "phase", "tint", "blend", "pivot"}
NUMBER = r"-?\d+(?:\.\d+)?"


class Clip:
    def __init__(self, name, count, size, origin, shown, line):
        self.name, self.count, self.size, self.origin, self.shown, self.line = name, count, size, origin, shown, line
        self.layers, self.labels, self.chosen = [], [], ()


class Source:
    """One model as its lines describe it."""

    def __init__(self, name, kind, line):
        self.name, self.kind, self.line = name, kind, line
        self.like, self.size, self.swap, self.clips = None, 1.0, [], []

    def all_clips(self, models):
        """Its own, and those of the model that it's like."""
        if self.like and self.like not in models:
            raise self.line.error(f'no model is called "{self.like}"')
        return self.clips + ([_resized(clip, self.size) for clip in models[self.like].clips] if self.like else [])

    def thing(self, name):
        """What stands for a picture of the other model."""
        for old, new in self.swap:
            name = re.sub(rf"^{re.escape(old)}(?=_|$)", new, name)
        return name


def read_models(paths):
    models = {}
    for path in paths:
        model, clips = None, []
        for line in read_lines(path):
            head = line.words[0] if line.indent == 0 else ""
            if head == "model":
                model, clips = _read_model(line), []
                if model.name in models:
                    raise line.error(f'the model "{model.name}" exists twice')
                models[model.name] = model
            elif head in ("clip", "part") and model:
                clips = _read_clips(line)
                model.clips += clips
            elif head == "mirror" and model:
                model.clips.append(_mirror(model, line))
                clips = []
            elif line.indent and clips:
                for clip in clips:
                    clip.layers.append(_read_layer(line, clip))
            else:
                raise line.error('expected "model", "clip", "part" or an indented layer below a clip')
    return models


def _read_model(line):
    if len(line.words) < 3 or line.words[2] not in ("flat", "plain", "both", "download"):
        raise line.error("expected: model NAME flat|plain|both|download")
    model = Source(line.words[1], line.words[2], line)
    for word in line.words[3:]:
        name, _, value = word.partition("=")
        if name == "like":
            model.like = value
        elif name == "size":
            model.size = float(value)
        else:
            model.swap.append((name, value))
    return model


def _read_clips(line):
    try:
        names = expand(line.words[1]) if len(line.words) > 1 else []
    except ValueError as problem:
        raise line.error(problem) from None
    return [_read_clip(line, name, chosen) for name, chosen in names]


def _read_clip(line, name, chosen):
    kind, *words = line.words
    size = re.fullmatch(r"(\d+)x(\d+)", words[2]) if len(words) > 2 else None
    if not size or not words[1].isdigit() or int(words[1]) < 1:
        raise line.error(f"expected: {kind} NAME FRAMES WIDTHxHEIGHT")
    width, height = int(size[1]), int(size[2])
    clip = Clip(name, int(words[1]), (width, height), (width / 2, height / 2), kind == "clip", line)
    clip.chosen = chosen
    for word in words[3:]:
        origin = re.fullmatch(rf"origin=({NUMBER}),({NUMBER})", word)
        label = re.fullmatch(r"(\w+)@(\d+)", word)
        if origin:
            clip.origin = float(origin[1]), float(origin[2])
        elif label:
            clip.labels.append((label[1], int(label[2])))
        else:
            raise line.error(f'can\'t read "{word}"')
    return clip


def _mirror(model, line):
    original = next((clip for clip in model.clips if clip.name == line.words[-1]), None)
    if len(line.words) != 3 or not original:
        raise line.error("expected: mirror NEW_CLIP EARLIER_CLIP")
    clip = copy.deepcopy(original)
    clip.name, clip.line = line.words[1], line
    clip.origin = clip.size[0] - clip.origin[0], clip.origin[1]
    for layer in clip.layers:
        (start, end, way), (turn, last_turn, turning) = layer.values["place"], layer.values["turn"]
        layer.values["place"] = (-start[0], start[1]), (-end[0], end[1]), way
        layer.values["turn"] = (-turn[0],), (-last_turn[0],), turning
        layer.flip = layer.flip != (not layer.thing.startswith("marker_"))
    return clip


def _resized(clip, factor):
    """The parts in a shown clip grow with its layers; a marker keeps the size that it tells."""
    if factor == 1 or not clip.shown:
        return clip
    clip = copy.deepcopy(clip)
    clip.size, clip.origin = tuple(round(length * factor) for length in clip.size), tuple(length * factor for length in clip.origin)
    for layer in clip.layers:
        for name in ("place",) if layer.thing.startswith("marker_") else ("place", "scale"):
            start, end, way = layer.values[name]
            layer.values[name] = tuple(value * factor for value in start), tuple(value * factor for value in end), way
    return clip


class Layer:
    def __init__(self, thing, first, last, line):
        self.thing, self.first, self.last, self.line = thing, first, last, line
        self.values = {"place": ((0.0, 0.0),) * 2 + ("",), "turn": ((0.0,),) * 2 + ("",), "scale": ((1.0, 1.0),) * 2 + ("",), "alpha": ((1.0,),) * 2 + ("",)}
        self.phase, self.tint, self.blend, self.flip, self.pivot = 0.0, None, "normal", False, (0.0, 0.0)

    def value(self, name, frame):
        """The value in one frame of the clip."""
        start, end, way = self.values[name]
        count = self.last - self.first + 1
        if way == "~":
            share = (1 - math.cos(2 * math.pi * ((frame - self.first) / count + self.phase))) / 2
        elif name == "turn" and way and (end[0] - start[0]) % 360 == 0:
            share = (frame - self.first) / count      # a whole turn must not show its first frame twice
        else:
            share = (frame - self.first) / max(count - 1, 1)
        return tuple(a + (b - a) * share for a, b in zip(start, end)) if way else start


def _read_layer(line, clip):
    words = list(line.words)
    span = re.fullmatch(r"(\d+)\.\.(\d+)", words[0])
    first, last = (int(span[1]), int(span[2])) if span else (0, clip.count - 1)
    if span:
        words.pop(0)
    if not first <= last < clip.count or not words:
        raise line.error(f"the clip has the frames 0..{clip.count - 1}")
    layer = Layer(fill_in(words.pop(0), clip.chosen, line), first, last, line)
    for word in words:
        name, equals, value = word.partition("=")
        if word == "flip":
            layer.flip = True
        elif not equals:
            layer.values["place"] = _changing(word, 2, line)
        elif name not in OPTIONS:
            raise line.error(f'a layer has no "{name}"')
        elif name == "phase":
            layer.phase = float(value)
        elif name == "blend":
            layer.blend = value
        elif name == "pivot":
            layer.pivot = _changing(value, 2, line)[0]
        elif name == "tint":
            if value not in PALETTE and not re.fullmatch(r"[0-9a-fA-F]{6}", value):
                raise line.error(f'"{value}" is no colour')
            layer.tint = value
        else:
            layer.values[name] = _changing(value, 2 if name == "scale" else 1, line, even=True)
    return layer


def _changing(text, parts, line, even=False):
    """"1,2>3,4" as start, end and the way between them. even: one number may stand for x and y."""
    found = re.fullmatch(rf"({NUMBER}(?:,{NUMBER})?)(?:([>~])({NUMBER}(?:,{NUMBER})?))?", text)
    if not found:
        raise line.error(f'can\'t read "{text}"')

    def numbers(word):
        values = tuple(map(float, word.split(",")))
        if len(values) != parts and not (even and len(values) == 1):
            raise line.error(f'"{text}" needs {"x,y" if parts == 2 else "one number"} at both ends')
        return values * parts if len(values) == 1 else values
    start = numbers(found[1])
    return start, numbers(found[3]) if found[2] else start, found[2] or ""


@functools.cache
def all_models():
    return read_models(sorted((CONTENT / "models").glob("*.model")))


@functools.cache
def sheet_frames():
    """{picture name without ending: size} of all sheets."""
    return {picture.name.removesuffix(".png"): picture.size for (kind, _), pictures in all_groups().items() if kind == "sheet" for picture in pictures}


@functools.cache
def _textures():
    """{picture name without ending: the texture that it is drawn from}"""
    return {picture.name.removesuffix(".png"): texture_of(sheet) for (kind, sheet), pictures in all_groups().items() if kind == "sheet" for picture in pictures}


def _check_texture(source, things):
    """A flat model is drawn from the texture of its first picture."""
    textures = {_textures()[thing]: thing for thing in things if thing in _textures()}
    if source.kind != "plain" and len(textures) > 1:
        raise source.line.error("its pictures must share a sheet: " + ", ".join(f"{thing} is in {texture}" for texture, thing in textures.items()))


def add_clips(model, source, models):
    """Writes the clips of a source into a binary model, which may hold windows too."""
    clips, frames = source.all_clips(models), sheet_frames()
    ids = {clip.name: model.clip(clip.name, clip.size, clip.origin) for clip in clips}
    pictures = {}

    def target(layer):
        """The clip that a layer shows; pictures and markers get one of their own on first use."""
        thing = source.thing(layer.thing)
        if thing in ids:
            return ids[thing]
        if thing not in pictures:
            if thing.startswith("marker_"):
                pictures[thing] = model.clip(thing, marker=True)
            elif thing in frames:
                pictures[thing] = model.clip("picture_" + thing, frames[thing])
                model.show(pictures[thing], frame=model.frame(thing, *frames[thing]))
            else:
                raise layer.line.error(f'"{thing}" is neither a clip here nor a picture of a sheet')
        return pictures[thing]

    _check_texture(source, [source.thing(layer.thing) for clip in clips for layer in clip.layers])
    for clip in clips:
        for frame in range(clip.count):
            shown = [(number, layer) for number, layer in enumerate(clip.layers, 1) if layer.first <= frame <= layer.last]
            model.show(ids[clip.name], nodes=[_node(model, target(layer), layer, number, frame) for number, layer in shown])
        for label, index in clip.labels:
            model.label(ids[clip.name], label, index)
    if source.kind != "plain":
        prime = model.clip("Anim")
        model.show(prime, nodes=[model.node(ids[clip.name], instance=number) for number, clip in enumerate(clips, 1) if clip.shown])


def layer_matrix(layer, frame):
    (x, y), (turn,), (sx, sy) = (layer.value(name, frame) for name in ("place", "turn", "scale"))
    sx = -sx if layer.flip else sx
    a = math.radians(-turn)      # angles are clockwise
    a, b, c, d = math.cos(a) * sx, math.sin(a) * sx, -math.sin(a) * sy, math.cos(a) * sy
    px, py = layer.pivot
    return a, b, c, d, x - a * px - c * py, y - b * px - d * py


def _node(model, clip, layer, number, frame):
    alpha = layer.value("alpha", frame)[0]
    colour = colour_bytes(rgb(layer.tint), alpha) if layer.tint else alpha if alpha != 1 else None
    return model.node(clip, layer_matrix(layer, frame), instance=number, order=number, blend=layer.blend, colour=colour)


def make_check_list(files):
    """Names each flat model of the app package with its digest, in order."""
    data = b"fmap"
    for name, content in sorted(files.items()):
        if not name.endswith(".rsaf") or name.startswith(DOWNLOADS):
            continue
        for text in (name, hashlib.md5(content).hexdigest()):
            data += len(text).to_bytes(2, "big") + text.encode()
    return {"rsx/rsaCheckList": data}


def make_models(names, models):
    files = {}
    for source in map(models.get, names):
        model = Model(source.name.rsplit("/", 1)[-1])
        try:
            add_clips(model, source, models)
        except ValueError as problem:
            raise source.line.error(problem) from None
        targets = {"plain": ["%s.rsa"], "flat": ["%s.rsaf"], "both": ["%s.rsa", "%s.rsaf"], "download": [DOWNLOADS + "assets/%s.rsaf"]}
        files.update(dict.fromkeys((target % source.name for target in targets[source.kind]), model.data()))
    return files


def add_jobs(store, with_windows):
    """One job for each file. Models that hold windows are made with those."""
    models, by_file = all_models(), {}
    for name, source in models.items():
        if name not in with_windows:
            by_file.setdefault(source.line.file, []).append(name)
    jobs = []
    for path, names in by_file.items():
        others = {models[models[name].like].line.file for name in names if models[name].like in models}
        jobs.append(store.add(f"models {path.name}", make_models, names, context=models, sources=[path, *sorted(others), *art_files()]))
    store.add_last("model check list", make_check_list, jobs)
