"""What the tool needs to know of a binary file's schema (.fbs): the types of members, and the order of lists.

Structs may leave members out in the sources, they are 0 then. A list that is searched by something deeper than its
elements' own key names it: units : [Info] (sortedBy: "type.id");"""

import re

DEFINITION = re.compile(r"\b(struct|table)\s+(\w+)[^{]*\{([^}]*)\}|\bnamespace\s+([\w.]+)\s*;|\broot_type\s+([\w.]+)\s*;")
FIELD = re.compile(r"(\w+)\s*:\s*(\[?)([\w.]+)(?::(\d+))?\]?([^;]*);")


class Field:
    def __init__(self, is_list, type, length, rest):
        self.is_list, self.type, self.length = bool(is_list), type, int(length or 0)
        order = re.search(r'sortedBy\s*:\s*"([\w.]+)"', rest)
        self.order = order[1].split(".") if order else None
        self.is_key = bool(re.search(r"\bkey\b", rest))


class Schema:
    def __init__(self, path, defaults=None):
        """The defaults are functions by the name of a struct: from what is said of one to what goes without saying."""
        self.defaults = defaults or {}
        self.structs, self.tables, self.root = {}, {}, None
        self.read(path)

    def read(self, path):
        text = re.sub(r"//.*", "", path.read_text())
        for name in re.findall(r'include\s+"([^"]+)"', text):
            self.read(path.parent / name)
        space = ""
        for kind, name, body, namespace, root in DEFINITION.findall(text):
            if namespace:
                space = namespace + "."
            elif root:
                self.root = self.find(root, space)
            else:
                fields = {field: Field(*rest) for field, *rest in FIELD.findall(body)}
                (self.structs if kind == "struct" else self.tables)[space + name] = (space, fields)

    def find(self, name, space):
        """The full name of a type that is mentioned in a namespace; None for numbers and texts."""
        while True:
            if space + name in self.structs or space + name in self.tables:
                return space + name
            if not space:
                return None
            space = space[:-1].rpartition(".")[0]
            space += "." if space else ""

    def complete(self, value, type=None):
        """The value as the file's compiler wants it: structs whole, lists in order."""
        type = type or self.root
        if type in self.structs:
            space, fields = self.structs[type]
            if type in self.defaults:
                value = self.defaults[type](value) | value
            return {name: self.member(value.get(name), field, space) for name, field in fields.items()} | {
                name: value[name] for name in value.keys() - fields.keys()}
        space, fields = self.tables[type]
        return {name: self.member(member, fields[name], space) if name in fields else member
                for name, member in value.items()}

    def member(self, value, field, space):
        type = self.find(field.type, space)
        if field.length and value is None:
            return [0] * field.length
        if not type:
            return 0 if value is None else value
        if not field.is_list:
            return self.complete(value or {}, type)
        elements = [self.complete(element, type) for element in value]
        if order := field.order or self.key_of(type):
            keys = sorted(follow(element, order) for element in elements)
            if twice := [key for key, next_key in zip(keys, keys[1:]) if key == next_key]:
                raise ValueError(f"two things with the {'.'.join(order)} {twice[0]}")
        return sorted(elements, key=lambda element: follow(element, order)) if field.order else elements

    def key_of(self, type):
        """What the file's compiler sorts a list of these by."""
        _, fields = self.structs.get(type) or self.tables[type]
        return next(([name] for name, field in fields.items() if field.is_key), None)


def follow(value, path):
    for name in path:
        value = value.get(name, {} if name != path[-1] else 0)
    return value
