"""What follows from the building types: lists that name, for a resource, unit or spell, the building that makes it.

In content/lib/buildings.json a type may say when the castle allows it, [how many, up to which level] by castle level:

    "allowed": [[1, 2], [2, 3]]

and its levels may say in short what they cost and bring:

    cost          {"@gold": 200}, the only choice
    makes, fills  {"@food": 500} in so many seconds
    holds         {"@gold": 2000}, added to the village's stores
    units, spells, charges, builders    numbers, added to the village's room for them
    trains, brews         units and spells that it can make from this level on
    teaches, enchants     {"@archer": 3}: up to which level its research goes
    stuns         seconds"""

ROOM = {"units": "UnitSlots", "spells": "SpellSlots", "charges": "TrapChargeSlots", "builders": "Builders"}


def entries(amounts):
    return amounts["entries"] if amounts else []


def unlocks(levels):
    return [{"id": entry["id"], "level": entry["amount"]} for entry in entries(levels)]


def write_level(number, short):
    """One level as the schema has it."""
    level = {"level": number, "viewLevel": 1, **short}
    perks = [{"type": "ResourceCapacity", "value": entry["amount"], "param": entry["id"]} for entry in entries(level.pop("holds", None))]
    perks += [{"type": perk, "value": level.pop(name)} for name, perk in ROOM.items() if name in level]
    if perks:
        level["perks"] = perks
    if "cost" in level:
        level["costs"] = [level.pop("cost")]
    for made in entries(level.pop("makes", None)):
        level["production"] = {"resource": made["id"], "capacity": made["amount"], "fillTime": level.pop("fills")}
    for name, member in (("trains", "trainableUnits"), ("brews", "producibleSpells")):
        if name in level:
            level[member] = sorted(level.pop(name))
    for name, member in (("teaches", "unitUnlocks"), ("enchants", "spellUnlocks")):
        if name in level:
            level[member] = unlocks(level.pop(name))
    level.pop("stuns", None)
    return level


def starts(infos, member):
    """The first building level that makes each unit or spell."""
    found = {}
    for info in infos:
        for level in info["levels"]:
            for made in level.get(member, []):
                found.setdefault(made, {"id": made, "level": 1, "buildingType": info["type"]["id"], "buildingLevel": level["level"]})
    return list(found.values())


def first_of(pairs):
    found = {}
    for resource, building in pairs:
        found.setdefault(resource, {"resource": resource, "buildingType": building})
    return list(found.values())


def complete(table):
    """The root of buildings.fbs."""
    infos, stuns = [], []
    for source in sorted(table["infos"], key=lambda info: info["type"]["id"]):
        seconds = [level["stuns"] for level in source["levels"] if "stuns" in level]
        if seconds:
            stuns.append({"buildingType": source["type"]["id"], "durations": seconds})
        infos.append({"type": source["type"], "levels": [write_level(i, level) for i, level in enumerate(source["levels"], 1)]})

    for castle in (info for info in infos if info["type"]["buildingClass"] == "Townhall"):
        for number, level in enumerate(castle["levels"]):
            level["buildingUnlocks"] = [
                {"buildingType": source["type"]["id"], "count": source["allowed"][number][0], "maxLevel": source["allowed"][number][1]}
                for source in table["infos"] if number < len(source.get("allowed", [])) and source["allowed"][number][0]]

    def types_with(member):
        return [info["type"]["id"] for info in infos if any(member in level for level in info["levels"])]

    return {
        **table,
        "infos": infos,
        "unitProductionUnlocks": starts(infos, "trainableUnits"),
        "spellProductionUnlocks": starts(infos, "producibleSpells"),
        "productionBuildings": first_of((level["production"]["resource"], info["type"]["id"])
                                        for info in infos for level in info["levels"] if "production" in level),
        "storageBuildings": first_of((perk["param"], info["type"]["id"])
                                     for info in infos if info["type"]["buildingClass"] == "Warehouse"
                                     for level in info["levels"] for perk in level.get("perks", [])),
        "unlocksByType": [{"unlockType": kind, "buildingTypes": types_with(member)}
                          for kind, member in (("Building", "buildingUnlocks"), ("Unit", "unitUnlocks"), ("Spell", "spellUnlocks"))],
        "stunDurations": stuns,
    }
