/*
 * Turns the crusade's JSON rules into records and answers lookups on them. LoadFromJson starts
 * from a blank library, which drops the cached map files too, then fills events, islands and the
 * general rule. Forts and packs come instead from one flat file per event, which CrusadeMapCache
 * reads at the first request and keeps. Lookups of JSON records return references and fall back to
 * defaults, while those into the map files return pointers that can be null.
 */
#include "Crusade/CrusadeLib.h"

#include "Crusade/CrusadeConstants.h"
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/player/PromoEvents.h"
#include "utils/Localization.h"

#include "schemas/crusadeMaps_generated.h"

using namespace JsonHelper;

namespace Lib
{
namespace
{
/// Appends a record for each element of a member.
template <class Record, class Read>
void ReadList(const JsonValue& value, const char* name, std::vector<Record>& records, Read read)
{
    // The record is appended with its defaults before it is read, so an element that lacks members
    // still yields a record.
    EnumerateArr(value, name, [&](uint64_t, const JsonValue& element) { read(element, records.emplace_back()); });
}

void ReadEnergy(const JsonValue& energy, CrusadeLib::Event& event)
{
    ReadInt(energy, "energyResource", event.energyResource);
    ReadInt(energy, "energyCooldown", event.energyCooldown);
    ReadInt(energy, "basicEnergyCap", event.basicEnergyCap);
    ReadList(energy, "energyPoints", event.energyPoints, [](const JsonValue& value, CrusadeLib::EnergyPoint& point) {
        ReadInt(value, "id", point.id);
        ReadInt(value, "unlockAfterMap", point.unlockAfterMap);
        ReadInt(value, "energyCap", point.energyCap);
        ReadRewardData(value, "rewards", point.rewards, false);
    });
}

void ReadSlots(const JsonValue& slots, const char* kind, std::vector<CrusadeLib::SlotUnlock>& steps)
{
    ReadList(GetValue(slots, kind), "unlock", steps, [](const JsonValue& value, CrusadeLib::SlotUnlock& step) {
        ReadInt(value, "slot", step.slot);
        ReadInt(value, "basePackLimit", step.basePackLimit);
        step.cost.FromJson(value, "cost");
    });
}

void ReadEvent(const JsonValue& data, CrusadeLib::Event& event)
{
    ReadNumbers(data, "missionMaps", event.missionMaps);
    ReadList(data, "rewardChests", event.rewardChests, [](const JsonValue& value, CrusadeLib::RewardChest& chest) {
        ReadInt(value, "id", chest.id);
        ReadInt(value, "stars", chest.stars);
        ReadInt(value, "relicChest", chest.relicChest);
    });
    ReadEnergy(GetValue(data, "energy"), event);

    const JsonValue& tournament = GetValue(data, "tournament");
    ReadInt(tournament, "tournamentResource", event.tournamentResource);
    ReadInt(tournament, "tournamentUnlockResources", event.tournamentUnlockResources);
    // A missing value must not be read as a bool: it leaves the default, true.
    if (const JsonValue& unlock = GetValue(tournament, "unlockPortal"); !IsNull(unlock))
        event.unlockPortal = ReadBool(unlock);

    const JsonValue& slots = GetValue(data, "slots");
    ReadSlots(slots, "units", event.unitSlots);
    ReadSlots(slots, "spells", event.spellSlots);
    ReadSlots(slots, "heroes", event.heroSlots);

    ReadList(data, "shop", event.shop, [](const JsonValue& value, CrusadeLib::ShopLot& lot) {
        ReadInt(value, "id", lot.id);
        ReadInt(value, "dailyLimit", lot.dailyLimit);
        ReadNumbers(value, "sublot", lot.sublot);
    });
    event.battleCost.FromJson(data, "battleCost");

    const JsonValue& tutorial = GetValue(data, "tutorial");
    ReadInt(tutorial, "check4thUnitSlotAtMapIndex", event.check4thUnitSlotAtMapIndex);
    ReadInt(tutorial, "checkHeroOrSpellSlotAtMapIndex", event.checkHeroOrSpellSlotAtMapIndex);
}

void ReadMap(const JsonValue& value, CrusadeLib::CrusadeMap& map)
{
    ReadInt(value, "id", map.id);
    ReadInt(value, "townhallLevel", map.townhallLevel);
    ReadString(value, "name", map.name);
    ReadRewardData(value, "reward1", map.reward1, false);
    ReadRewardData(value, "reward2", map.reward2, false);
    ReadRewardData(value, "reward3", map.reward3, false);
}

template <class Record>
const Record& FindById(const std::vector<Record>& records, int id, const char* subject)
{
    // One for each Record type, static because the caller gets a reference to it.
    static const Record c_none;
    const auto found = std::ranges::find(records, id, &Record::id);
    return QX_ASSERT(found != records.end(), "no %s with id %i", subject, id) ? *found : c_none;
}

/// Empty after a report.
engine::Data ReadMapsFile(int eventId)
{
    // Event 7 reads flat/crusade/crusade7/crusadeMaps.fl.
    const std::string path = "flat/crusade/crusade" + std::to_string(eventId) + "/crusadeMaps.fl";
    engine::Data data;
    const FlatFault fault = ReadFlat(path, &VerifyFlat<CrusadeMap::Maps>, data);
    // The chain stops at the first failure, so one fault gives one report, and GetMaps touches the
    // bytes only after they have been verified.
    const bool isSound =
        QX_ASSERT(fault != FlatFault::Missing, "Data for maps for event %i not found", eventId) &&
        QX_ASSERT(fault != FlatFault::Empty, "No data in crusademap file %s", path.c_str()) &&
        QX_ASSERT(fault != FlatFault::Broken, "Bad data in crusademap file %s", path.c_str()) &&
        QX_ASSERT(CrusadeMap::GetMaps(data.bytes())->maps(), "No data in crusademap array in file %s", path.c_str());
    return isSound ? data : engine::Data();
}
} // namespace

const CrusadeMap::Maps* CrusadeMapCache::GetMaps(int eventId)
{
    // No event has such an id. GetCurrentEventId gives -1 while none runs, and that needs neither
    // a report nor an entry in the cache.
    if (eventId < 1)
        return nullptr;
    // The entry is made before the file is read. A file that fails leaves it empty, which later
    // calls take as the answer without reading again.
    const auto [file, isNew] = m_files.try_emplace(eventId);
    if (isNew)
        file->second = ReadMapsFile(eventId);
    // The result points into the bytes that the cache holds, so it must not be kept beyond the
    // next LoadFromJson.
    return file->second.empty() ? nullptr : CrusadeMap::GetMaps(file->second.bytes());
}

const CrusadeMap::Map* CrusadeMapCache::GetMap(int eventId, int mapId)
{
    const CrusadeMap::Maps* file = GetMaps(eventId);
    return file ? FindSorted(file->maps(), mapId, &CrusadeMap::Map::id) : nullptr;
}

void CrusadeLib::LoadFromJson(const JsonValue& root)
{
    *this = {};
    EnumerateArr(root, "promoEvent", [this](uint64_t, const JsonValue& value) {
        // Promo events of other types share this list and are skipped, as are entries whose type
        // can't be read.
        if (std::string type; !ReadString(value, "promoType", type) || type != PromoTypes::Crusade)
            return;
        const int id = ReadInt<int>(GetValue(value, "id"));
        // A second entry with the same id goes on filling the same record, and its lists are
        // appended to those already there.
        Event& event = m_events[id];
        event.id = id;
        ReadInt(value, "minTHLevel", event.minTHLevel);
        ReadEvent(GetValue(GetValue(value, "data"), "crusadeEvent"), event);
    });
    EnumerateArr(root, "crusadeMaps", [this](uint64_t, const JsonValue& value) {
        if (int id = 0; ReadInt(value, "id", id))
            ReadMap(value, m_maps[id]);
    });
    ReadRule(GetValue(GetValue(root, "rule"), "crusade"));
}

void CrusadeLib::ReadRule(const JsonValue& rule)
{
    ReadInt(rule, "firstCrusadeTS", m_firstEventTS);
    EnumerateArr(rule, "multipliers", [this](uint64_t, const JsonValue& value) {
        int least = 0;
        float multiplier = 0;
        // A step needs both values. Of two steps with the same least amount the first stays, as
        // emplace doesn't overwrite.
        if (ReadInt(value, "minResource", least) && ReadInt(value, "multiplier", multiplier))
            m_multipliers.emplace(least, multiplier);
    });
    ReadList(rule, "contestRewards", m_contestRewards, [](const JsonValue& value, ContestReward& reward) {
        ReadInt(value, "toPlace", reward.toPlace);
        ReadInt(value, "icon", reward.icon);
        reward.amount = ReadRewardAmount(value, "rewards");
    });
    // GetTournamentReward searches by halves and needs this order, whatever the order in the JSON.
    std::ranges::sort(m_contestRewards, {}, &ContestReward::toPlace);
    ReadInt(rule, "dailyQuestReward", m_dailyQuestReward);
    ReadInt(rule, "dailyMaxStars", m_dailyMaxStars);
}

const CrusadeLib::Event& CrusadeLib::GetEvent(int eventId) const
{
    QX_ASSERT(m_events.contains(eventId), "no event with id %i", eventId);
    return utils::FindOrDefault(m_events, eventId);
}

const CrusadeLib::EnergyPoint& CrusadeLib::GetEnergyPoint(int eventId, int pointId) const
{
    // An unknown event is reported by GetEvent and has no points, so the search for the point then
    // reports as well.
    return FindById(GetEvent(eventId).energyPoints, pointId, "energy point");
}

const CrusadeLib::RewardChest& CrusadeLib::GetRewardChest(int eventId, int chestId) const
{
    return FindById(GetEvent(eventId).rewardChests, chestId, "reward chest");
}

std::string CrusadeLib::CrusadeMap::GetCaption() const
{
    // A name that is no known text key is shown as it stands.
    return Localization::Current()->HasText(name) ? tr(name) : name;
}

const CrusadeLib::CrusadeMap& CrusadeLib::GetMap(int mapId) const
{
    QX_ASSERT(MapExist(mapId), "no map with id %i", mapId);
    return utils::FindOrDefault(m_maps, mapId);
}

const FlatList<CrusadeMap::Pack>* CrusadeLib::GetPacks(int eventId, int mapId, SlotType type) const
{
    const Lib::CrusadeMap::Map* map = GetFlatMap(eventId, mapId);
    if (!map)
        return nullptr;
    // Whatever is neither Spell nor Unit is taken as Hero, so a new slot type would need its own
    // case.
    return type == SlotType::Spell ? map->spellPacks() : type == SlotType::Unit ? map->unitPacks() : map->heroPacks();
}

const CrusadeMap::Pack* CrusadeLib::GetPack(int eventId, int mapId, SlotType type, int packId) const
{
    // Pack ids are looked up within one type of one island; the first match wins.
    for (const Lib::CrusadeMap::Pack* pack : Each(GetPacks(eventId, mapId, type)))
    {
        if (pack->id() == packId)
            return pack;
    }
    return nullptr;
}

const std::string& CrusadeLib::GetMusicFilename()
{
    // Static, since callers get a reference and the constant is a plain character pointer.
    static const std::string c_name = Crusade::c_music;
    return c_name;
}

float CrusadeLib::GetTournamentMultiplier(int amount) const
{
    // Finds the first step above the amount; the one before it applies. With steps 100 for 1.5 and
    // 500 for 2, an amount of 499 gives 1.5, 500 gives 2, and 99 has no step before it and gives
    // 0.
    const auto above = m_multipliers.upper_bound(amount);
    return above == m_multipliers.begin() ? 0 : std::prev(above)->second;
}

const CrusadeLib::ContestReward& CrusadeLib::GetTournamentReward(int place) const
{
    static const ContestReward c_none;
    // Each record covers the places after the previous record's toPlace up to its own. With
    // toPlace 1, 3 and 10, place 2 gets the second record and place 11 none. Place 0 would find
    // the first record, hence the check for at least 1.
    const auto band = std::ranges::lower_bound(m_contestRewards, place, {}, &ContestReward::toPlace);
    return place >= 1 && band != m_contestRewards.end() ? *band : c_none;
}

int CrusadeLib::ReadRewardAmount(const JsonValue& value, std::string_view name)
{
    CostPair reward;
    reward.FromJson(value, name);
    // The caller gets a bare number that counts as pearls, so an amount of another resource must
    // not pass.
    return reward.resourceId == Crusade::c_pearls ? int(reward.amount) : 0;
}
} // namespace Lib

std::map<Lib::CrusadeLib::SlotType, std::map<int, int>> CrusadePack::GetSortedPacks(const Slots& slots)
{
    std::map<Lib::CrusadeLib::SlotType, std::map<int, int>> packs;
    for (size_t slot = 0; slot < slots.size(); ++slot)
    {
        // Slots 0 and 1 hold spells, 2 to 6 units and 7 to 9 heroes. An army of 5, 0, 7, 7, 9 and
        // then zeros gives one spell pack 5, two unit packs 7 and one unit pack 9. It has no entry
        // for heroes, so a caller must expect a type to be missing.
        if (slots[slot] > 0)
            ++packs[GetSlotType(slot)][slots[slot]];
    }
    return packs;
}
