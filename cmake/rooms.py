#!/usr/bin/env python3
"""rooms.py ROOT: names every include that goes against the direction of the rooms, and fails when there is one."""
import os
import re
import sys

ENGINE, COMMON, CORE, LOGIC, MAP, WINDOWS, ANDROID = range(7)

# Folders of Classes; those not named hold windows and features.
ROOMS = {
    "engine": ENGINE, "schemas": ENGINE,
    "common": COMMON, "flat": COMMON, "component": COMMON,
    "utils": CORE, "network": CORE, "platform": CORE,
    "game_logic": LOGIC,
    "game_views": MAP, "map_layers": MAP, "battle_logic": MAP, "haxe": MAP,
    "android": ANDROID,
}

# Sources that put the game together, or that lead the player through it: they may include what stands on the map.
DIRECTORS = (
    "game_logic/controller/",
    "game_logic/loading/",
    "game_logic/gamelib/GameLib.cpp",
    "game_logic/Tutor/",
    "game_logic/ViewControllers/",
    "game_logic/village/HomeMapControllerScene.cpp",
    # What reads the results of battles.
    "game_logic/chat/ChatMessageShareReplayInfo.cpp",
    "game_logic/mail/BattleMessage.cpp",
)

INCLUDE = re.compile(r'^#include "([^"]+)"', re.MULTILINE)


def room_of(path):
    return ROOMS.get(path.split("/")[0], WINDOWS)


def may_include(path, header):
    if header.startswith("tests/"):
        return False
    if path.startswith("server/") or header.startswith("server/"):
        return path.startswith("server/") and header.startswith(("server/", "schemas/"))
    own, other = room_of(path), room_of(header)
    if other <= own:
        return True
    if not path.endswith(".cpp") or own < LOGIC:
        return False
    # A source of the game may open a window or ask a feature.
    return other == WINDOWS or (other == MAP and path.startswith(DIRECTORS))


def faults(root):
    for top in ("engine", "Classes", "server"):
        for folder, _, names in os.walk(os.path.join(root, top)):
            for name in names:
                if not name.endswith((".h", ".cpp")):
                    continue
                file = os.path.join(folder, name)
                path = file[len(root) + 1:]
                with open(file, encoding="utf-8") as source:
                    text = source.read()
                for found in INCLUDE.finditer(text):
                    if not may_include(path.removeprefix("Classes/"), found[1]):
                        line = text.count("\n", 0, found.start()) + 1
                        yield f"{path}:{line}: {found[1]} belongs to a higher room (see cmake/rooms.py)"


if __name__ == "__main__":
    sys.exit("\n".join(faults(os.path.abspath(sys.argv[1]))) or 0)
