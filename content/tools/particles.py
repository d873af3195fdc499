"""Particle effects from the lines of content/particles, written as the property lists that the engine reads.

    coins texture=particle_coin total=24 duration=0.4 life=0.9~0.2 size=26>14 angle=90~35 speed=260~70 gravity=0,-600

"~" gives the variance, ">" leads from the start value to the end value. What a line leaves out is as in DEFAULTS;
any of the engine's own keys may be set as well."""

import plistlib
import re

from notation import read_lines
from paint import PALETTE, rgb
from store import CONTENT

DEFAULTS = {
    "texture": "particle_cloud", "total": "30", "duration": "-1", "life": "1", "size": "24", "angle": "90", "speed": "0", "gravity": "0,0",
    "radial": "0", "tangential": "0", "turn": "0", "color": "white", "alpha": "1", "source": "0,0", "spread": "0,0", "blend": "normal",
    "position": "relative", "radius": "0>0", "orbit": "0", "mode": "gravity", "follow": "0",
}
# Short name: the engine's key, and that of its variance
SINGLE = {
    "life": ("particleLifespan", "particleLifespanVariance"), "angle": ("angle", "angleVariance"), "speed": ("speed", "speedVariance"),
    "radial": ("radialAcceleration", "radialAccelVariance"), "tangential": ("tangentialAcceleration", "tangentialAccelVariance"),
    "orbit": ("rotatePerSecond", "rotatePerSecondVariance"),
}
CHANGING = {
    "size": (("startParticleSize", "startParticleSizeVariance"), ("finishParticleSize", "finishParticleSizeVariance")),
    "turn": (("rotationStart", "rotationStartVariance"), ("rotationEnd", "rotationEndVariance")),
    "radius": (("maxRadius", "maxRadiusVariance"), ("minRadius", "minRadiusVariance")),
}
POSITIONS = {"free": 0, "relative": 1, "grouped": 2}
BLENDS = {"normal": (0x302, 0x303), "add": (0x302, 1)}


def _ranged(text):
    value, _, variance = text.partition("~")
    return float(value), float(variance or 0)


def _pair(text):
    x, y = text.split(",")
    return float(x), float(y)


def settings(name, words, line):
    values, direct = dict(DEFAULTS), {}
    for word in words:
        key, equals, value = word.partition("=")
        if not equals:
            raise line.error(f'expected name=value, not "{word}"')
        if key in DEFAULTS:
            values[key] = value
        elif re.fullmatch(r"[a-z]+[A-Za-z]*[A-Z]\w*|gravity[xy]", key):
            direct[key] = float(value) if re.fullmatch(r"-?[\d.]+", value) else value
        else:
            raise line.error(f'particles have no "{key}"')
    try:
        return {"configName": name, **_engine_keys(values), **direct}
    except (ValueError, KeyError) as problem:
        raise line.error(f"can't read {problem}") from None


def _engine_keys(values):
    keys = {"maxParticles": int(values["total"]), "duration": float(values["duration"]), "textureFileName": values["texture"] + ".png"}
    keys["emitterType"] = ("gravity", "radius").index(values["mode"])
    keys["positionType"] = POSITIONS[values["position"]]
    keys["rotationIsDir"] = values["follow"] == "1"
    keys["blendFuncSource"], keys["blendFuncDestination"] = BLENDS[values["blend"]]
    for short, names in SINGLE.items():
        keys.update(zip(names, _ranged(values[short])))
    for short, (start, end) in CHANGING.items():
        first, arrow, last = values[short].partition(">")
        keys.update(zip(start, _ranged(first)))
        keys.update(zip(end, _ranged(last if arrow else first)))
    for short, names in (("gravity", ("gravityx", "gravityy")), ("source", ("sourcePositionx", "sourcePositiony")),
                         ("spread", ("sourcePositionVariancex", "sourcePositionVariancey"))):
        keys.update(zip(names, _pair(values[short])))
    keys.update(_colours(values["color"], values["alpha"]))
    return keys


def _colours(colour, alpha):
    keys = {}
    alphas, tones = alpha.split(">"), colour.split(">")
    for place, when in ((0, "start"), (-1, "finish")):
        tone, _, variance = tones[place].partition("~")
        if tone not in PALETTE and not re.fullmatch(r"[0-9a-fA-F]{6}", tone):
            raise ValueError(f'the colour "{tone}"')
        for part, value in zip(("Red", "Green", "Blue", "Alpha"), (*rgb(tone), float(alphas[place]))):
            keys[f"{when}Color{part}"] = round(value, 4)
            keys[f"{when}ColorVariance{part}"] = float(variance or 0) if part != "Alpha" else 0.0
    return keys


def make_particles(name, keys):
    return {f"particles/{name}.plist": plistlib.dumps(keys)}


def add_jobs(store):
    for path in sorted((CONTENT / "particles").glob("*.effects")):
        for line in read_lines(path):
            name, *words = line.words
            store.add(f"particles {name}", make_particles, name, settings(name, words, line))
