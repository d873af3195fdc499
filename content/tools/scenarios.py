"""The tutorial's scenarios, one event a line: {"scenario": ["wnd_open name=GuiLayer", "finish"]}.

    show_arrow window=GuiLayer offsetX=60     its type, and its members; it begins when the line above is done
    + show_adviser text=T_HINT                it runs on the side: the next line doesn't wait for it
    built: building building=10               a label, which is its key in the statistics too
    (start built) finish                      it begins whenever one of these is done; "start" is the beginning

A value is a number, true or a word; `controls` and `events` are lists of words, `aunits` one of TYPE:COUNT, parted by
commas. A name in place of an event stands for the lines of that name.
"""

import json
import re

START = -1
LINE = re.compile(r"(?P<aside>\+ )?(?:\((?P<parents>[\w ]+)\) )?(?:(?P<label>\w+): )?(?P<type>\w+)(?P<members>(?: \w+=\S+)*)")


def _value(name, text):
    if name in ("controls", "events"):
        return text.split(",")
    if name == "aunits":
        return [dict(zip(("id", "count"), map(int, unit.split(":")))) for unit in text.split(",")]
    return json.loads(text) if re.fullmatch(r"-?[\d.]+|true", text) else text


def compile(lines):
    """The graph of events. Raises ValueError with the line that can't be read."""
    matches = [LINE.fullmatch(line) or line for line in lines]
    if broken := [line for line in matches if isinstance(line, str)]:
        raise ValueError(broken[0])
    ids = {"start": START, **{line["label"]: number for number, line in enumerate(matches, 1) if line["label"]}}
    events, above = [{"type": "start"}], START
    for number, line in enumerate(matches, 1):
        labels = (line["parents"] or "").split()
        if not ids.keys() >= set(labels):
            raise ValueError(line[0])
        members = (member.split("=") for member in line["members"].split())
        events.append({"id": number, "type": line["type"], "parents": [ids[label] for label in labels] or [above],
                       **({"key": line["label"]} if line["label"] else {}), **{name: _value(name, text) for name, text in members}})
        above = above if line["aside"] else number
    return {"events": events}
