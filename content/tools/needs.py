"""Conditions on the player's state, written in words: "castle >= 3 and building 6 level >= 2 or age < 86400".

    castle OP n              the castle's level
    age OP n                 seconds since registration
    building ID [level OP n] [count OP n]
    resource ID OP n
    unit ID level OP n
    mission ID [stars OP n]
    artefact ID [count OP n]
    injection ID             a condition kept under an id

"and" binds closer than "or"."""

import re

CONDITIONS = {"=": "Equal", "<": "Less", "<=": "LessEqual", ">": "Greater", ">=": "GreaterEqual"}
COMPARISON = r"(<=|>=|<|>|=) (\d+)"
TERMS = {
    rf"castle {COMPARISON}": lambda op, n: ("Player", (op, n)),
    rf"age {COMPARISON}": lambda op, n: ("Player", None, (op, n)),
    rf"building (\d+)(?: level {COMPARISON})?(?: count {COMPARISON})?": lambda id, op, level, count_op, count: (
        "Building", ("Value", id), count and (count_op, int(count) << 16), level and (op, level)),
    rf"resource (\d+) {COMPARISON}": lambda id, op, n: ("Resource", ("Value", id), (op, n)),
    rf"unit (\d+) level {COMPARISON}": lambda id, op, n: ("Unit", ("Value", id), (op, n)),
    rf"mission (\d+)(?: stars {COMPARISON})?": lambda id, op, n: ("Mission", ("Value", id), n and (op, n)),
    rf"artefact (\d+)(?: count {COMPARISON})?": lambda id, op, n: ("Artefact", ("Value", id), n and (op, n)),
}


class Record:
    """The tree of conditions as it lies in the file: operands are places in two lists, counted from 1."""

    def __init__(self):
        self.arguments, self.nodes = [], []

    def argument(self, comparison):
        if not comparison:
            return 0
        condition, value = comparison
        self.arguments.append({"unused": 0, "condition": CONDITIONS.get(condition, condition), "value": int(value)})
        return len(self.arguments)

    def node(self, kind, *operands):
        first, second, third = [*operands, 0, 0, 0][:3]
        self.nodes.append({"type": kind, "first": first, "second": second, "third": third})
        return len(self.nodes)

    def term(self, text):
        if found := re.fullmatch(r"injection (\d+)", text):
            return self.node("Injection", int(found[1]))
        for pattern, meaning in TERMS.items():
            if found := re.fullmatch(pattern, text):
                kind, *comparisons = meaning(*found.groups())
                return self.node(kind, *map(self.argument, comparisons))
        raise ValueError(f"no condition: {text}")

    def join(self, kind, nodes):
        """A node takes three others, so longer lists are nested."""
        while len(nodes) > 1:
            nodes = [self.node(kind, *nodes[:3]), *nodes[3:]]
        return nodes[0]


def compile(text):
    """The requirements table for a text. Its last node is the root."""
    record = Record()
    ways = [record.join("And", [record.term(term.strip()) for term in way.split(" and ")]) for way in text.split(" or ")]
    record.join("Or", ways)
    return {"arguments": record.arguments, "nodes": record.nodes}
