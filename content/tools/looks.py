"""How things on the map are drawn, in short:

    {"model": "rsx/units/soldier", "clips": {"Normal": "Idle_{dir}", "Destroyed": "Dead > Normal"}}

gives each state of an object a clip of the model, or of another one: "rsx/buildings/site@Ruins". "Normal 3" is for state
id 3 alone; "Normal {0..3}": "Store_$1" stands for four such lines. {dir} is the way it faces, {level} and {view} are its
level and the level of its looks. A clip plays again and again, or once and then that of the state behind ">". The first
one is for all other states. "underlay" holds clips for what is drawn beneath, in the same way."""

import re

from notation import expand

PLACES = {"dir": "directionAt", "level": "firstNumberAt", "view": "secondNumberAt"}


def write_out(clips):
    """One entry for each state id."""
    result = {}
    for state, text in clips.items():
        for name, chosen in expand(state):
            result[name] = re.sub(r"\$(\d)", lambda part: chosen[int(part[1]) - 1], text)
    return result


def clip(model, text, own, indices):
    pattern, _, following = text.partition(" > ")
    if "@" in pattern:
        model, _, pattern = pattern.partition("@")
    entry = {"model": model + ".rsaf", "next": indices[following] if following else own}
    while found := re.search(r"\{(\w+)\}", pattern):
        entry[PLACES[found[1]]] = found.start()
        pattern = pattern[: found.start()] + pattern[found.end():]
    return {**entry, "clip": pattern}


def clip_set(clips, indices):
    states = {}
    for name in clips:
        state, _, number = name.partition(" ")
        states.setdefault(state, []).append({"stateId": int(number or 0), "animation": indices[name]})
    return {
        "defaultAnimation": indices[next(iter(clips))],
        "states": [{"state": state, "variants": variants} for state, variants in states.items()],
    }


def compile(look):
    """The ObjectAssetData of objects.fbs."""
    result = {"animations": []}
    for key, table in (("clips", "animationSet"), ("underlay", "underlayAnimationSet")):
        clips = write_out(look.get(key, {}))
        if clips:
            first = len(result["animations"])
            indices = {name: first + i for i, name in enumerate(clips)}
            result[table] = clip_set(clips, indices)
            result["animations"] += [clip(look["model"], text, indices[name], indices) for name, text in clips.items()]
    return result
