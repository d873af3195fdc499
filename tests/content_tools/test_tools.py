"""Tests of the content tools: run by ctest, or with python3 -m unittest discover -s tests/content_tools."""

import gzip
import json
import struct
import subprocess
import sys
import tempfile
import unittest
import zlib
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
sys.path.insert(0, str(ROOT / "content/tools"))

import buildings
import elements
import layouts
import lib
import looks
import models
import notation
import particles
import pictures
import rsa
import texts
from paint import Brush, png
from store import SourceError, Store, locked


class Sources(unittest.TestCase):
    def setUp(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = Path(folder.name)

    def write(self, text, name="test.ui"):
        path = self.folder / name
        path.write_text(text)
        return path

    def layout(self, text, file):
        definitions, library = layouts.read_library([self.write(text)])
        definition = next(d for d in definitions if file in d.files)
        return layouts.write_layout(definition, library)["root"]


def members(node):
    found = {node["member"]: node} if "member" in node else {}
    for child in node.get("children", []):
        found.update(members(child))
    return found


class Notation(unittest.TestCase):
    def test_braces_stand_for_all_their_parts(self):
        for word, expected in {
            "a": ["a"],
            "a{1,2}b": ["a1b", "a2b"],
            "{,x}{1..3}": ["1", "2", "3", "x1", "x2", "x3"],
            "{a,b{1,2}}": ["a", "b1", "b2"],
            "f{08..10}": ["f08", "f09", "f10"],
        }.items():
            self.assertEqual([name for name, _ in notation.expand(word)], expected, word)
        self.assertEqual(notation.expand("{a,b}_{c}")[1], ("b_c", ("b", "c")))


class Interface(Sources):
    def test_member_names_follow_the_kind(self):
        root = self.layout("TestItem 300x80 L:_,Title,.plain N:For{Icon,Cost} B:Ok@,Buy@OnBought,@OnMore\n", "test_item")
        found = members(root)
        self.assertEqual(set(found), {"m_label", "m_labelTitle", "m_plain", "m_nodeForIcon", "m_nodeForCost", "m_buttonOk", "m_buttonBuy"})
        self.assertEqual(found["m_buttonOk"]["button"]["selector"], "OnOk")
        self.assertEqual(found["m_buttonBuy"]["button"]["selector"], "OnBought")

    def test_a_window_places_what_its_line_leaves_open(self):
        root = self.layout("TestDialog 600x400 C:Background L:Title,Text B:Ok@ L:Ok x\n", "test_dialog")
        dimmer, body = root["children"]
        self.assertTrue(dimmer["size_percent"])
        self.assertEqual((body["from"], body["size"]), ("Center", {"w": 600, "h": 400}))
        self.assertEqual(body["children"][0]["picture"]["frame"], "window.png")
        found = members(root)
        caption, = found["m_buttonOk"]["children"]    # in the middle of its button
        self.assertEqual((caption["member"], caption["position"]["x"]), ("m_labelOk", found["m_buttonOk"]["button"]["preferred"]["w"] / 2))
        self.assertEqual(found["m_labelTitle"]["from"], "TopLeft")
        self.assertGreater(found["m_labelText"]["position"]["y"], found["m_buttonOk"]["position"]["y"] + 32)

    def test_rows_and_columns_keep_their_distance(self):
        root = self.layout("TestItem 400x100\n    N:Row 200,50 400x100 row gap=10\n        9:{1,2,3} 100x40\n", "test_item")
        places = [members(root)[f"m_sprite{n}"]["position"] for n in "123"]
        self.assertEqual([place["x"] for place in places], [90, 200, 310])
        self.assertEqual({place["y"] for place in places}, {50})

    def test_layouts_compile_and_embed_each_other(self):
        files = layouts.make_layouts([self.write("OuterItem 300x80 InnerItem:part\nInnerItem 100x80 L:_\n~Piece 10x10 S:_\n")])
        self.assertEqual(set(files), {"outer_item.ccbi", "inner_item.ccbi"})
        self.assertEqual(files["outer_item.ccbi"][4:8], b"ELAY")

    def test_mistakes_name_their_line(self):
        for text, line, complaint in (
            ("TestItem 10x10\n    L:A colour=red\n", 2, "colour"),
            ("TestItem 10x10 S:A\n    spriteB 1,1\n", 2, "spriteB"),
            ("// note\n\nTestItem L:{A\n", 3, "brace"),
            ("TestItem 10x10 Unknown:x\n", 1, "Unknown"),
            ("TestItem 10x10\n    S:A frame=nowhere\n", 2, "nowhere"),
            ("TestItem 10x10\n    L:A \"open\n", 2, "quotation"),
            ("TestItem 10x10\n    L:A color=nocolour\n", 2, "nocolour"),
            ("TestItem 10x10\ntest_item:Other 10x10\n", 2, "test_item"),
        ):
            with self.assertRaises(SourceError, msg=text) as caught:
                layouts.make_layouts([self.write(text)])
            self.assertIn(f"test.ui:{line}:", str(caught.exception))
            self.assertIn(complaint, str(caught.exception))


class Pictures(Sources):
    def test_transparent_pixels_take_the_colour_beside_them(self):
        brush = Brush(8, 8)
        brush.box(3, 3, 2, 2).fill("ff0000")
        rows = read_png(png(brush.surface))
        self.assertEqual(rows[3][3], (255, 0, 0, 255))
        self.assertEqual(rows[3][2], (255, 0, 0, 0))

    def test_packed_frames_never_touch(self):
        sizes = [(90 - n * 2, 20 + n * 7 % 60) for n in range(40)]
        places, (width, height) = pictures.pack(sizes)
        boxes = [(x, y, x + w, y + h) for (x, y), (w, h) in zip(places, sizes)]
        for number, (left, bottom, right, top) in enumerate(boxes):
            self.assertTrue(0 <= left and 0 <= bottom and right <= width and top <= height)
            for other in boxes[number + 1:]:
                self.assertTrue(right + 2 <= other[0] or other[2] + 2 <= left or top + 2 <= other[1] or other[3] + 2 <= bottom)

    def test_frame_lists_are_big_endian_records(self):
        data = pictures.frame_list("t.png", [("a.png", 1, 2, 30, 40)])
        self.assertEqual(data, b"sfli\0\x05t.png" + b"\0\x05a.png" + bytes([0, 1, 0, 2, 0, 30, 0, 40, 0]) + bytes(8) + bytes([0, 30, 0, 40]))


def read_png(data):
    """Rows of (r, g, b, a), for pictures without row filters."""
    place, body, size = 8, b"", None
    while place < len(data):
        length, kind = struct.unpack_from(">I4s", data, place)
        chunk = data[place + 8:place + 8 + length]
        size = struct.unpack(">II", chunk[:8]) if kind == b"IHDR" else size
        body += chunk if kind == b"IDAT" else b""
        place += length + 12
    pixels, step = zlib.decompress(body), size[0] * 4 + 1
    return [[tuple(pixels[y * step + 1 + x * 4:][:4]) for x in range(size[0])] for y in range(size[1])]


class Take:
    """Reads big-endian values one after another."""

    def __init__(self, data):
        self.data, self.place = data, 0

    def __call__(self, form):
        values = struct.unpack_from(">" + form, self.data, self.place)
        self.place += struct.calcsize(">" + form)
        return values[0] if len(values) == 1 else values

    def text(self):
        length = self("h")
        self.place += length
        return self.data[self.place - length:self.place].decode()


def chunks(data):
    """[(tag, payload)] of a model file."""
    take, result = Take(data), []
    assert take.text() == "RE$X"
    assert take("I") > 0x20180515
    while take.place + 4 < len(data):
        tag = take("H")
        length = take("I")
        result.append((tag >> 8 | (tag & 255) << 8, data[take.place:take.place + length]))
        take.place += length
    assert take.place + 4 == len(data)
    return result


class Models(Sources):
    def test_records_stand_as_the_format_says(self):
        model = rsa.Model("box")
        picture = model.frame("wall", 60, 30, (20, 10, 20, 10), anchor=(0.5, 0))
        shown = model.clip("Shown", (60, 30), (30, 0))
        model.show(shown, frame=picture)
        outer = model.clip("Outer", (100, 50), (0, 0))
        model.show(outer, nodes=[model.node(shown, (1, 0.5, 0, 2, 10, 20), name="m_x", instance=3, order=4, blend="add", colour=0.5)])
        model.label(outer, "start", 0)
        found = chunks(model.data())
        frame = Take(next(body for tag, body in found if tag == 2))
        self.assertEqual(frame("9h"), (0, 0, 0, 0, 0, 60, 30, 0, 30))
        self.assertEqual((frame("B"), frame("4h"), frame.text()), (1, (20, 10, 20, 10), "wall"))
        clip = Take([body for tag, body in found if tag == 3][1])
        self.assertEqual((clip("h"), clip.text(), clip("BBh")), (1, "Outer", (0, 0, 1)))
        self.assertEqual((clip("Bhh"), clip("4f")), ((18, 1, 0), (0, 50, 100, 50)))
        self.assertEqual((clip("h"), clip.text(), clip("h")), (1, "start", 0))
        node = Take(next(body for tag, body in found if tag == 4))
        self.assertEqual((node("3h"), node.text(), node("BBh"), node("f")), ((0, 0, 3), "m_x", (14, 1, 4), 0.5))
        self.assertEqual((node("B"), node("6f")), (0x21, (1, -0.5, 0, 2, 10, -20)))
        self.assertEqual([body for tag, body in found if tag == 6], [struct.pack(">hh", 1000, 1000)])
        self.assertEqual([body for tag, body in found if tag == 7], [struct.pack(">B4hB4h", 1, -30, -30, 60, 30, 1, 0, -50, 100, 50)])

    def test_layers_move_between_their_values(self):
        path = self.write("model m flat\nclip A 5 10x10\n    star_gold 0,0>8,4 turn=0>360\n    star_gold 0,0~10,0\nmirror B A\n", "test.model")
        first, swinging = models.read_models([path])["m"].clips[0].layers
        self.assertEqual([first.value("place", frame) for frame in (0, 2, 4)], [(0, 0), (4, 2), (8, 4)])
        self.assertEqual(first.value("turn", 4), (288,))
        self.assertAlmostEqual(swinging.value("place", 0)[0], 0)
        self.assertEqual(models.read_models([path])["m"].clips[1].layers[0].value("place", 4), (-8, 4))

    def test_flat_models_are_listed_with_their_digests(self):
        path = self.write("model a/one both\nclip A 1 10x10\n    star_gold 0,0\nmodel two plain\nclip A 1 10x10\n    star_gold 0,0\n", "test.model")
        files = models.make_models([path], [])
        self.assertEqual(set(files), {"a/one.rsa", "a/one.rsaf", "two.rsa", "rsx/rsaCheckList"})
        listed = Take(files["rsx/rsaCheckList"])
        self.assertEqual((listed("4s"), listed.text(), len(listed.text())), (b"fmap", "a/one.rsaf", 32))
        self.assertEqual(listed.place, len(listed.data))


class OtherFiles(Sources):
    def test_texts_keep_quotes_and_breaks(self):
        self.assertEqual(texts.csv({"T_A": 'say "hi",\nthen go'}), b'T_A,"say ""hi"",\nthen go"\n')
        self.assertEqual(texts.plain_words("T_HOME_MENU_ATTACK"), "Home menu attack")

    def test_particle_lines_fill_every_key(self):
        line = notation.Line(Path("x"), 1, 0, [])
        keys = particles.settings("x", ["size=20~4>5", "life=2~0.5", "color=ff0000>0000ff", "speedVariance=7"], line)
        self.assertEqual((keys["startParticleSize"], keys["startParticleSizeVariance"], keys["finishParticleSize"]), (20, 4, 5))
        self.assertEqual((keys["startColorRed"], keys["finishColorBlue"], keys["finishColorRed"], keys["speedVariance"]), (1, 1, 0, 7))
        self.assertRaises(SourceError, particles.settings, "x", ["sized=3"], line)


def shout(path):
    text = path.read_text()
    if text == "bad":
        raise SourceError(path, 1, "bad")
    calls.append(text)
    return {f"{path.stem}.out": text.upper().encode()}


calls = []


class Output(Sources):
    def build(self, *names):
        calls.clear()
        store = Store(self.folder / "out")
        for name in names:
            path = self.folder / name
            store.add(name, shout, path, sources=[path])
        store.finish()
        return list(calls)

    def test_only_what_changed_is_made_again(self):
        self.write("a", "a.txt")
        self.write("b", "b.txt")
        self.assertEqual(self.build("a.txt", "b.txt"), ["a", "b"])
        self.assertEqual(self.build("a.txt", "b.txt"), [])
        self.write("c", "b.txt")
        self.assertEqual(self.build("a.txt", "b.txt"), ["c"])
        (self.folder / "out/a.out").unlink()
        self.assertEqual(self.build("a.txt", "b.txt"), ["a"])
        self.build("b.txt")
        self.assertEqual([path.name for path in (self.folder / "out").iterdir()], ["b.out"])

    def test_a_mistake_leaves_the_former_file(self):
        self.write("a", "a.txt")
        self.build("a.txt")
        self.write("bad", "a.txt")
        self.assertRaises(SourceError, self.build, "a.txt")
        self.assertEqual((self.folder / "out/a.out").read_bytes(), b"A")
        self.write("a", "a.txt")
        self.assertEqual(self.build("a.txt"), [])

    def test_a_second_build_waits_for_the_first(self):
        lock = self.folder / "out.lock"
        code = f"import sys; sys.path.insert(0, {str(ROOT / 'content/tools')!r}); import store\nwith store.locked({str(lock)!r}): print('in')"
        with locked(lock):
            other = subprocess.Popen([sys.executable, "-c", code], stdout=subprocess.PIPE)
            with self.assertRaises(subprocess.TimeoutExpired):
                other.wait(timeout=0.5)
        self.assertEqual(other.communicate(timeout=20)[0], b"in\n")


class DesignData(Sources):
    def build(self, **sources):
        paths = [self.write(text, f"{name}.json") for name, text in sources.items()]
        files = lib.build(paths)
        return files, json.loads(gzip.decompress(files["downloads/assets/flat/lib.json.gz"]))

    def test_files_join_and_names_become_numbers(self):
        _, document = self.build(
            a='{"names": {"r": {"gold": 1, "ruby": 0}}, "rule": {"x": 1}, "lot": [{"id": "@gold"}]}',
            b="""{
                // A remark.
                "rule": {"y": {"@gold": 5, "@ruby": 6}},
                "lot": {"columns": ["id", "time"], "rows": [[2, 60], [3, null]]}
            }""",
        )
        self.assertEqual(document["rule"], {"x": 1, "y": {"starmoney": 6, "resource": [{"id": 1, "amount": 5}]}})
        self.assertEqual(document["lot"], [{"id": 1}, {"id": 2, "time": 60}, {"id": 3}])

    def test_searched_lists_are_sorted(self):
        files, _ = self.build(
            a='{"flat": {"injections": {"injections": [{"id": 7}]}}}',
            b='{"flat": {"injections": {"injections": [{"id": 3, "requirements": {"needs": "castle >= 2 or age < 9"}}]}}}',
        )
        data = files["downloads/assets/flat/injections.fl"]
        self.assertLess(data.index(struct.pack("<i", 3), 24), data.index(struct.pack("<i", 7), 24))

    def test_buildings_are_found_by_what_they_make(self):
        gold = {"entries": [{"id": 1, "amount": 500}]}
        mine = {"type": {"id": 4, "buildingClass": "Farm"}, "allowed": [[2, 1]], "levels": [{"cost": gold}, {"makes": gold, "fills": 60}]}
        castle = {"type": {"id": 1, "buildingClass": "Townhall"}, "levels": [{"holds": gold, "trains": [7]}]}
        table = buildings.complete({"infos": [mine, castle]})
        self.assertEqual(table["productionBuildings"], [{"resource": 1, "buildingType": 4}])
        self.assertEqual(table["unitProductionUnlocks"], [{"id": 7, "level": 1, "buildingType": 1, "buildingLevel": 1}])
        self.assertEqual(table["infos"][0]["levels"][0]["buildingUnlocks"], [{"buildingType": 4, "count": 2, "maxLevel": 1}])
        self.assertEqual(table["infos"][0]["levels"][0]["perks"], [{"type": "ResourceCapacity", "value": 500, "param": 1}])
        self.assertEqual(table["infos"][1]["levels"][1]["production"], {"resource": 1, "capacity": 500, "fillTime": 60})

    def test_looks_name_clips_by_state(self):
        look = looks.compile({"model": "a", "clips": {"Normal {0,1}": "Full_$1", "Destroyed": "b@Fall_{dir}_{level} > Normal 0"}})
        self.assertEqual(look["animations"], [
            {"model": "a.rsaf", "next": 0, "clip": "Full_0"},
            {"model": "a.rsaf", "next": 1, "clip": "Full_1"},
            {"model": "b.rsaf", "next": 0, "clip": "Fall__", "directionAt": 5, "firstNumberAt": 6}])
        self.assertEqual(look["animationSet"]["states"][0], {"state": "Normal", "variants": [
            {"stateId": 0, "animation": 0}, {"stateId": 1, "animation": 1}]})

    def test_mistakes_name_their_line(self):
        for text, message in {
            '{"a": 1,\n"b": }': "a.json:2: Expecting value",
            '{"a": 1,\n"b": "@gold"}': "a.json:2: nothing is named @gold",
            '{"flat": {"injections": {"injections": [{"idd": 7}]}}}': "unknown field: idd",
            '{"flat": {"injections": {\n"injections": [{"requirements": {"needs": "castle > gold"}}]}}}':
                "a.json:2: no condition: castle > gold",
        }.items():
            with self.subTest(text), self.assertRaisesRegex(SourceError, message):
                self.build(a=text)


if __name__ == "__main__":
    unittest.main()
