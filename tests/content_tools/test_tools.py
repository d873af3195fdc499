"""Tests of the content tools: run by ctest, or with python3 -m unittest discover -s tests/content_tools."""

import gzip
import json
import re
import struct
import subprocess
import sys
import tempfile
import textwrap
import unittest
import zlib
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
sys.path.insert(0, str(ROOT / "content/tools"))

import arrange
import buildings
import layouts
import lib
import looks
import models
import notation
import particles
import pictures
import rsa
import texts
import windows
from elements import Composer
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

    def make(self, text):
        path = self.write(text)
        return windows.make_windows(path, windows.read_library([path, ROOT / "content/ui/pieces.ui"]))

    def layout(self, text, file="test_item"):
        library = windows.read_library([self.write(text), ROOT / "content/ui/pieces.ui"])
        return layouts.write_layout(library.files[file], file, library)["root"]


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


def box(node):
    """Left, bottom, width and height of a plain node."""
    (x, y), (ax, ay), (w, h) = (node[field].values() for field in ("position", "anchor", "size"))
    return x - ax * w, y - ay * h, w, h


class Interface(Sources):
    def test_member_names_follow_the_kind(self):
        found = members(self.layout("TestItem 900x80 row\n  L:_,Title,.plain\n  N:For{Icon,Cost} 10\n  B:Ok@,Buy@OnBought,@OnMore green\n"))
        self.assertEqual(set(found), {"m_label", "m_labelTitle", "m_plain", "m_nodeForIcon", "m_nodeForCost", "m_buttonOk", "m_buttonBuy"})
        self.assertEqual(found["m_buttonOk"]["button"]["selector"], "OnOk")
        self.assertEqual(found["m_buttonBuy"]["button"]["selector"], "OnBought")

    def test_groups_work_out_the_places(self):
        for text, expected in {
            "row gap=10\n N:1,2 100x40": [(95, 30, 100, 40), (205, 30, 100, 40)],
            "row gap=10 pad=20,5\n N:1 100x*\n N:2 fill": [(20, 5, 100, 90), (130, 5, 250, 90)],
            "row gap=0\n N:1 *x10 at=top\n N:2 3*x10 margin=4": [(0, 90, 100, 10), (104, 45, 292, 10)],
            "column gap=10 align=tr\n N:1 50x20\n N:2 80x30": [(350, 80, 50, 20), (320, 40, 80, 30)],
            "row align=spread\n N:1,2 50 anchor=0,1": [(0, 25, 50, 50), (350, 25, 50, 50)],
            "grid=2 gap=20,10\n N:1,2,3 fill": [(0, 55, 190, 45), (210, 55, 190, 45), (0, 0, 190, 45)],
            "row gap=0\n N:1 40\n space\n column gap=0 > N:2,3 40": [(0, 30, 40, 40), (360, 50, 40, 40), (360, 10, 40, 40)],
            "row pad=30\n N:1 40\n N:2 20 over at=tr move=5,5": [(180, 30, 40, 40), (385, 85, 20, 20)],
            "\n 9: frame=card 100x50 at=bl pad=5 > N:1 fill": [(5, 5, 90, 40)],
            "\n N:1 at=br column pad=5 gap=2 > N:2,3 10": [(380, 0, 20, 32), (5, 17, 10, 10), (5, 5, 10, 10)],
        }.items():
            self.assertEqual([box(node) for node in members(self.layout(f"TestItem 400x100 {text}\n")).values()], expected, text)

    def test_places_follow_the_edges_of_the_screen(self):
        found = members(self.layout("TestItem screen\n N:Corner 10 at=tr\n N:Middle 10\n N:Bar *x10 at=bottom anchor=0,0\n N:Still 10 at=bl\n"))
        self.assertEqual([tuple(node.get("growth", {}).values()) for node in found.values()], [(1, 1, 0, 0), (0.5, 0.5, 0, 0), (0, 0, 1, 0), ()])

    def test_pieces_take_parameters_and_lines(self):
        found = members(self.layout("piece Pair first second=none\n N:Pair column\n  $first\n  $second 5\n  ...\n"
                                    "TestItem 400x100\n Pair first=(N:1 30) row gap=0 at=bl\n  each 2/10 3/20 > N:$1 $2\n"))
        self.assertEqual({name: box(node) for name, node in found.items()},
                         {"m_nodePair": (0, 0, 60, 30), "m_node1": (0, 0, 30, 30), "m_node2": (30, 10, 10, 10), "m_node3": (40, 5, 20, 20)})

    def test_states_show_and_move_their_things(self):
        library = windows.read_library([self.write("[D]\nTest 100\n M:_*2/5 fill\n  N:A 10 on=0/1,1/2..\n   @1/1 alpha=0\n   @1/3 alpha=100 move=8,0\n")])
        thing = arrange.arrange(Composer(library, "D/Test").compose(library.definitions[0]), library).children[0].children[0]
        self.assertEqual([[thing.is_on(group, state) for state in range(3)] for group in (0, 1)], [[False, True, False], [False, False, True]])
        self.assertEqual([arrange.look_in(thing, 1, state)["alpha"] for state in range(5)], [0, 0, 50, 100, 100])
        self.assertEqual([arrange.look_in(thing, group, 1)["position"] for group in (0, 1)], [(50, 50), (58, 50)])

    def test_layouts_compile_and_embed_each_other(self):
        files = self.make("OuterItem 300x80 > InnerItem:part\nInnerItem 100x80 > L:_\n~Unused 10x10 > N:_ 5\n[D]\nModel 50 > T_OK\n")
        self.assertEqual(set(files), {"outer_item.ccbi", "inner_item.ccbi", "D/Model.rsa"})
        self.assertEqual(files["outer_item.ccbi"][4:8], b"ELAY")

    def test_the_guides_windows_can_be_made(self):
        guide = (ROOT / "content/README.md").read_text()
        windows = re.findall(r"^ *[A-Z]\w+ screen\n(?:(?!```).+\n)+", guide, re.M)
        self.assertEqual(len(windows), 2)
        for window in windows:
            self.make(textwrap.dedent(window))

    def test_a_file_is_made_again_when_a_piece_behind_it_changes(self):
        paths = [self.write(text, f"{name}.ui") for name, text in zip("abcd", ("Aa 9 > Bb:", "~Bb 9 > Cc", "piece Cc > N: 5", "piece Dd > N: 5"))]
        self.assertEqual(windows.read_library(paths).files_behind(paths[0]), paths[:3])

    def test_what_is_wrong_or_unsaid_names_its_line(self):
        for text, complaint in {
            "L:A colour=red": "colour", "L:{A": "brace", "Unknown:x": "Unknown", 'L:A "open': "quotation", "L:A color=nocolour": "nocolour",
            "S:Star": "which picture", "S:A frame=nowhere": "nowhere", "B:Ok@": "how does the button look", "N:ForIcon": "how large",
            "L: T_NOBODY_WROTE_THIS": "T_NOBODY_WROTE_THIS", "L:": "needs a key", "L:A font=12": "font below", "B:A@ red 100x30": "a finger",
            "row 50x20 > N:A,B 20": "needs 52", "row _x30 > L:A": "no room", "N:A,A 5": "already stands", "S:A frame=yes left": "at=left",
            "N:A 5 on=1": "state node", "Timer text=$what": "$what", "Heading": "needs text=", "Well > S:Icon": "which picture",
            "TestItem:": "inside itself",
        }.items():
            with self.subTest(text), self.assertRaises(SourceError) as caught:
                self.make(f"// note\nTestItem 200x100\n    {text}\n")
            self.assertIn("test.ui:3:", str(caught.exception), text)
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
        files = models.make_models(["a/one", "two"], models.read_models([path]))
        files.update(models.make_check_list(files))
        self.assertEqual(set(files), {"a/one.rsa", "a/one.rsaf", "two.rsa", "rsx/rsaCheckList"})
        listed = Take(files["rsx/rsaCheckList"])
        self.assertEqual((listed("4s"), listed.text(), len(listed.text())), (b"fmap", "a/one.rsaf", 32))
        self.assertEqual(listed.place, len(listed.data))


class OtherFiles(Sources):
    def test_texts_keep_quotes_and_breaks(self):
        self.assertEqual(texts.csv({"T_A": 'say "hi",\nthen go'}), b'T_A,"say ""hi"",\nthen go"\n')

    def test_a_key_in_the_code_needs_its_text(self):
        self.write('tr("T_KNOWN");\ntr("T_UNIT" + id);\ntr("T_UNKNOWN");\n', "a.cpp")
        with self.assertRaisesRegex(SourceError, r"a.cpp:3: .* T_UNKNOWN$"):
            texts.check_keys([self.folder], {"T_KNOWN": "Known"})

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
    def build(self, *names, out="out"):
        calls.clear()
        store = Store(self.folder / out, self.folder / "cache")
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
        self.assertEqual(self.build("a.txt", "b.txt") + self.build("a.txt", out="other"), [])
        self.assertEqual([(self.folder / out / "a.out").read_bytes() for out in ("out", "other")], [b"A", b"A"])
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
            '{"flat": {"relicChests": {"chests": [{"id": 7}, {"id": 8}, {"id": 7}]}}}': "two things with the id 7",
            '{"flat": {"injections": {\n"injections": [{"requirements": {"needs": "castle > gold"}}]}}}':
                "a.json:2: no condition: castle > gold",
        }.items():
            with self.subTest(text), self.assertRaisesRegex(SourceError, message):
                self.build(a=text)


if __name__ == "__main__":
    unittest.main()
