#pragma once

#include "common/utils/Json.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

/// The files of which one is played for an event.
struct SoundsMap
{
    std::map<int, std::vector<std::string>> entries; // by the object's state id; 0 serves all others
    int priority = 0;
};

/// Who sounds how in a battle.
struct BattleSoundData
{
    struct Data
    {
        std::optional<SoundsMap> die, swing, fire, hit;
    };
    using Event = std::optional<SoundsMap> Data::*;
    using Table = std::map<int, std::shared_ptr<Data>>; // by type

    /// Reads the game's table, and the one of a running event over it.
    void LoadSounds();
    /// A strict file needs all of its sections, another at least one.
    void LoadSoundsFromJson(const std::string& path, bool strict);

    Table buildings, units, bullets, spells, skills;
    Data defaultUnit;
    Data defaultBuilding;
};
