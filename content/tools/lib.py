"""The game's design data: content/lib/*.json, one file for each feature, becomes lib.json.gz and flat/*.fl.

A file is one JSON object; lines that begin with // are remarks. Its members are joined with those of the other files:
lists one behind the other, objects member by member. Two of them are special:

    "names"   values by name, in groups: {"resources": {"gold": 1}}. Everywhere else "@gold" is that value.
    "flat"    what goes into binary files: {"units": {"units": […]}} becomes units.fl by the schema units.fbs, which
              stands somewhere in Classes/. Lists that are searched get sorted. See schema.py.

Short forms:

    {"@gold": 500, "@food": 20}                                 an amount of resources; rewards may hold more
    {"columns": ["level", "time"], "rows": [[1, 60], [2, 90]]}  a list of objects; null leaves a member out
    {"lines": ["unit @archer 1", "time 90"]}                    a text of several lines, with names written out
    {"scenario": ["wait time=1", "finish"]}                     a step of the tutorial, see scenarios.py
    {"needs": "castle >= 3 and resource @gold > 10"}            in flat files: a condition, see needs.py
    {"model": "rsx/units/soldier", "clips": {…}}                in flat files: how a thing is drawn, see looks.py

Building types have short forms of their own, see buildings.py.
"""

import gzip
import json
import re
import subprocess
import tempfile
from pathlib import Path

import buildings
import looks
import needs
import scenarios
from schema import Schema
from store import CONTENT, DOWNLOADS, ROOT, SourceError

SOURCES = CONTENT / "lib"
SCHEMAS = ROOT / "Classes"
FOLDER = DOWNLOADS + "assets/flat/"
PREMIUM = 0  # the resource that rewards name apart


def read(path):
    text = re.sub(r"^\s*//.*$", "", path.read_text(), flags=re.MULTILINE)

    def members(pairs):
        names = [name for name, _ in pairs]
        if twice := next((name for name in names if names.count(name) > 1), None):
            line = [n for n, row in enumerate(text.splitlines(), 1) if f'"{twice}"' in row][-1]
            raise SourceError(path, line, f"{twice} is said twice")
        return dict(pairs)

    try:
        return json.loads(text, object_pairs_hook=members)
    except json.JSONDecodeError as error:
        raise SourceError(path, error.lineno, error.msg) from None


def join(whole, part, path, where=""):
    """Adds a part's members to the whole's."""
    for key, value in part.items():
        if key not in whole:
            whole[key] = value
        elif isinstance(value, dict) and isinstance(whole[key], dict):
            join(whole[key], value, path, f"{where}{key}.")
        elif isinstance(value, list) and isinstance(whole[key], list):
            whole[key] = whole[key] + value
        else:
            raise SourceError(path, line_of(path, f'"{key}"'), f"{where}{key} is said twice")


def line_of(path, text):
    return next((number for number, line in enumerate(path.read_text().splitlines(), 1) if text in line), 1)


class Writer:
    """Writes out the short forms of one source. Flat files hold amounts in another form than the document."""

    def __init__(self, path, names):
        self.path, self.names = path, names

    def named(self, name):
        if name[1:] not in self.names:
            raise SourceError(self.path, line_of(self.path, name), f"nothing is named {name}")
        return self.names[name[1:]]

    def spelt(self, text):
        return re.sub(r"@\w+", lambda name: str(self.named(name[0])), text)

    def value(self, value, flat=False):
        if isinstance(value, str) and value.startswith("@"):
            return self.value(self.named(value), flat)
        if isinstance(value, list):
            return [self.value(element, flat) for element in value]
        if not isinstance(value, dict):
            return value
        if value.keys() == {"columns", "rows"}:
            return [self.value(self.row(value["columns"], row), flat) for row in value["rows"]]
        if value.keys() == {"lines"}:
            return "".join(self.spelt(line) + "\n" for line in value["lines"])
        if value.keys() == {"scenario"}:
            return self.scenario(value["scenario"])
        if amounts := [{"id": self.named(key), "amount": amount} for key, amount in value.items() if key.startswith("@")]:
            others = {key: self.value(member) for key, member in value.items() if not key.startswith("@")}
            return {"entries": amounts} if flat else {**self.reward(amounts), **others}
        if flat and value.keys() == {"needs"}:
            return self.condition(value["needs"])
        if flat and {"model", "clips"} <= value.keys():
            return self.look(value)
        return {key: self.value(member, flat) for key, member in value.items()}

    def condition(self, text):
        try:
            return needs.compile(self.spelt(text))
        except ValueError as error:
            raise SourceError(self.path, line_of(self.path, text), error) from None

    def scenario(self, lines):
        try:
            named = lambda name: "\n".join(self.named(name[1]))
            text = re.sub(r"(?:^|(?<=\) ))(@\w+)$", named, "\n".join(lines), flags=re.MULTILINE)
            return scenarios.compile(self.spelt(text).splitlines())
        except ValueError as error:
            raise SourceError(self.path, line_of(self.path, str(error)), f"can't be read, or names no label: {error}") from None

    def look(self, value):
        try:
            return looks.compile({name: self.value(member) for name, member in value.items()})
        except (KeyError, ValueError) as error:
            raise SourceError(self.path, line_of(self.path, json.dumps(value["model"])), f"no such thing: {error}") from None

    def row(self, columns, row):
        if len(row) != len(columns):
            raise SourceError(self.path, line_of(self.path, json.dumps(row)), f"{len(row)} values for {len(columns)} columns")
        return {column: cell for column, cell in zip(columns, row) if cell is not None}

    @staticmethod
    def reward(amounts):
        result = {"starmoney": one["amount"] for one in amounts if one["id"] == PREMIUM}
        others = [one for one in amounts if one["id"] != PREMIUM]
        return {**result, **({"resource": others} if others else {})}


def pack(path, table, defaults):
    """One binary file, made by the schema of its name. Folders may stand before that."""
    name = Path(path).name
    schema = next(SCHEMAS.rglob(f"{name}.fbs"), None)
    if not schema:
        raise SourceError(SOURCES, 0, f"flat.{name} has no schema {name}.fbs")
    with tempfile.TemporaryDirectory() as folder:
        source = Path(folder, f"{name}.json")
        try:
            source.write_text(json.dumps(Schema(schema, defaults).complete(table), indent=1))
        except ValueError as error:
            raise SourceError(SOURCES, 0, f"flat.{name}: {error}") from None
        run = subprocess.run(["flatc", "--no-warnings", "-b", "-o", folder, schema, source], capture_output=True, text=True)
        if run.returncode:
            raise SourceError(SOURCES, 0, f"flat.{name}: {explain(run.stdout + run.stderr, source)}")
        return Path(folder, f"{name}.bin").read_bytes()


def explain(message, source):
    """flatc's message, with the line that it means in place of its number."""
    found = re.search(re.escape(str(source)) + r":\s*(\d+):\s*\d+:\s*(.*)", message)
    if not found:
        return message.strip()
    lines = source.read_text().splitlines()
    return f"{found[2]} near {lines[min(int(found[1]), len(lines)) - 1].strip()}"


def resource_reward(document):
    """A reward that names no type is a resource, and counts as that resource's group."""
    groups = {PREMIUM: "Starmoney"} | {one["id"]: one["group"] for one in document.get("resource", []) if "group" in one}
    return lambda entry: {} if "type" in entry else {"type": "Resource", "subtype": groups.get(entry["id"], "Resource")}


def build(paths):
    parts = {path: read(path) for path in paths}
    names = {}
    for path, part in parts.items():
        for group in part.pop("names", {}).values():
            join(names, group, path, "names.")

    document, flat = {}, {}
    for path, part in parts.items():
        writer = Writer(path, names)
        join(flat, writer.value(part.pop("flat", {}), flat=True), path, "flat.")
        join(document, writer.value(part), path)

    if "buildings" in flat:
        try:
            flat["buildings"] = buildings.complete(flat["buildings"])
        except KeyError as error:
            raise SourceError(SOURCES / "buildings.json", 0, f"a building lacks {error}") from None
    defaults = {"Lib.RewardEntry": resource_reward(document)}
    files = {f"{name}.fl": pack(name, table, defaults) for name, table in flat.items()}
    text = json.dumps(document, ensure_ascii=False, separators=(",", ":")).encode()
    files["lib.json.gz"] = gzip.compress(text, mtime=0)
    return {FOLDER + name: data for name, data in files.items()}


def add_jobs(store):
    paths = sorted(SOURCES.glob("*.json"))
    store.add("lib", build, paths, sources=[*paths, *sorted(SCHEMAS.rglob("*.fbs"))])
