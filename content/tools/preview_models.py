#!/usr/bin/python3
"""Draws moments of animated models side by side, from their source lines. Usage: preview_models.py PICTURE MODEL [CLIP…]"""

import sys

import cairo

import models
from paint import Brush
from pictures import all_groups
from store import SourceError

CELL, MOMENTS = 200, 6


def draw_clip(c, clips, pictures, thing, clip, frame, depth=0):
    for layer in clip.layers:
        if not layer.first <= frame <= layer.last or layer.thing.startswith("marker_") or depth > 8:
            continue
        c.save()
        c.transform(cairo.Matrix(*models.layer_matrix(layer, frame)))
        c.push_group()
        if layer.thing in clips:
            inner = clips[layer.thing]
            draw_clip(c, clips, pictures, thing, inner, (frame - layer.first) % inner.count, depth + 1)
        else:
            surface = pictures[thing(layer.thing)].draw()
            c.scale(1, -1)
            c.set_source_surface(surface, -surface.get_width() / 2, -surface.get_height() / 2)
            c.paint()
        c.pop_group_to_source()
        if layer.blend == "add":
            c.set_operator(cairo.OPERATOR_ADD)
        c.paint_with_alpha(layer.value("alpha", frame)[0])
        c.restore()


def main(out, name, chosen):
    sources = models.all_models()
    pictures = {p.name.removesuffix(".png"): p for group in all_groups().values() for p in group}
    source = sources[name]
    clips = {clip.name: clip for clip in source.all_clips(sources)}
    shown = [clip for clip in clips.values() if (clip.name in chosen if chosen else clip.shown)]
    sheet = Brush(CELL * MOMENTS, CELL * len(shown))
    sheet.box(0, 0, sheet.width, sheet.height).fill("grass")
    for row, clip in enumerate(shown):
        sheet.text(clip.name, 60, row * CELL + 12, 14, "ink")
        factor = min(2.5, (CELL - 20) / max(clip.size))
        for moment in range(MOMENTS):
            c = sheet.c
            c.save()
            c.translate(moment * CELL + CELL / 2, (row + 1) * CELL - 10)
            c.scale(factor, -factor)
            c.translate(clip.origin[0] - clip.size[0] / 2, clip.origin[1])
            draw_clip(c, clips, pictures, source.thing, clip, moment * clip.count // MOMENTS)
            c.restore()
    sheet.surface.write_to_png(out)


if __name__ == "__main__":
    if len(sys.argv) < 3:
        sys.exit(__doc__)
    try:
        main(sys.argv[1], sys.argv[2], sys.argv[3:])
    except SourceError as error:
        sys.exit(str(error))
