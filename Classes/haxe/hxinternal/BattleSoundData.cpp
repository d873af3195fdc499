#include "haxe/hxinternal/BattleSoundData.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "engine/files/Files.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/battle/BulletLib.h"
#include "schemas/spells_generated.h"
#include "schemas/units_generated.h"

#include <algorithm>
#include <cstdlib>
#include <rapidjson/document.h>

using namespace JsonHelper;
using Data = BattleSoundData::Data;

namespace
{
constexpr std::string_view c_default = "__default";

struct Key
{
    const char* name;
    BattleSoundData::Event event;
};
constexpr Key c_die{"die", &Data::die}, c_swing{"swing", &Data::swing}, c_fire{"fire", &Data::fire},
    c_hit{"hit", &Data::hit};

int Number(const char* name)
{
    return int(std::strtol(name, nullptr, 10));
}

std::vector<std::string> ReadNames(const JsonValue& list)
{
    std::vector<std::string> names;
    EnumerateArr(list, [&](uint64_t, const JsonValue& name) { names.push_back(ReadString(name)); });
    return names;
}

SoundsMap ReadSoundsMap(const JsonValue& value)
{
    SoundsMap sounds;
    if (IsArray(value))
        sounds.entries[0] = ReadNames(value);
    EnumerateObj(value, [&](const char* name, const JsonValue& member) {
        if (std::string_view(name).starts_with("priority"))
            sounds.priority = ReadInt<int>(member);
        else
            sounds.entries.try_emplace(Number(name), ReadNames(member));
    });
    return sounds;
}

void Fill(Data& record, const JsonValue& value, std::initializer_list<Key> keys)
{
    for (const Key& key : keys)
        DoForVal(value, key.name, [&](const JsonValue& sounds) { record.*key.event = ReadSoundsMap(sounds); });
}

std::shared_ptr<Data> ReadRecord(const JsonValue& value, std::initializer_list<Key> keys)
{
    const auto record = std::make_shared<Data>();
    Fill(*record, value, keys);
    return record;
}

void ReadUnits(const JsonValue& section, BattleSoundData& data)
{
    std::map<std::string, std::shared_ptr<Data>> named;
    const auto recordOf = [&](const std::string& name) {
        return named.try_emplace(name, std::make_shared<Data>()).first->second;
    };
    EnumerateObj(section, [&](const char* name, const JsonValue& value) {
        if (std::string link; name != c_default && ReadString(value, "link", link))
            named.try_emplace(name, recordOf(link));
        else
            Fill(name == c_default ? data.defaultUnit : *recordOf(name), value, {c_die, c_hit, c_swing, c_fire});
    });
    if (const auto* units = UnitTable().GetAllUnits())
        for (const Lib::Units::Info* unit : *units)
        {
            const auto* type = unit->type();
            const auto found = type ? named.find(flatbuffers::GetString(type->asset())) : named.end();
            if (found != named.end())
                data.units[type->id()] = found->second;
        }
}

void ReadSpells(const JsonValue& section, BattleSoundData::Table& table)
{
    if (const auto* spells = SpellTable().GetAllSpells())
        for (const Lib::Spell::Info* spell : *spells)
        {
            const auto* type = spell->type();
            if (const JsonValue* value = type ? TryGetObject(section, flatbuffers::GetString(type->name())) : nullptr)
                table[type->id()] = ReadRecord(*value, {c_swing});
        }
}

void ReadBullets(const JsonValue& section, BattleSoundData::Table& table)
{
    for (const auto& [id, bullet] : Lib::Loc::Get<Lib::BulletLib>()->GetBullets())
        if (const JsonValue* value = TryGetObject(section, bullet.key))
            table[id] = ReadRecord(*value, {c_hit, c_fire});
}

void ReadBuildings(const JsonValue& section, BattleSoundData& data)
{
    EnumerateObj(section, [&](const char* name, const JsonValue& value) {
        if (name == c_default)
            Fill(data.defaultBuilding, value, {c_die});
        else if (QX_ASSERT(Number(name) > 0, "Check sound config battle.json -> '%s' must be int > 0", name))
            data.buildings[Number(name)] = ReadRecord(value, {c_swing, c_die});
    });
}
} // namespace

void BattleSoundData::LoadSounds()
{
    LoadSoundsFromJson("config/sound/battle.json", true);
    if (const std::string event = "config/sound/battle_event.json"; engine::files::exists(event))
        LoadSoundsFromJson(event, false);
}

void BattleSoundData::LoadSoundsFromJson(const std::string& path, bool strict)
{
    const JsonDocument root = FromString(engine::files::readText(path));
    constexpr const char* sections[] = {"units", "buildings", "bullets", "spells"};
    const size_t present = std::ranges::count_if(sections, [&](const char* name) { return HasValue(root, name); });
    if (!QX_ASSERT(present >= (strict ? std::size(sections) : 1), "Bad data file format '%s'!", path.c_str()))
        return;

    ReadUnits(GetValue(root, "units"), *this);
    ReadSpells(GetValue(root, "spells"), spells);
    ReadBullets(GetValue(root, "bullets"), bullets);
    ReadBuildings(GetValue(root, "buildings"), *this);
    EnumerateObj(root, "skills", [&](const char* name, const JsonValue& value) {
        skills[Number(name)] = ReadRecord(value, {c_swing});
    });
}
