#include "Crusade/CrusadeState.h"

#include "Crusade/CrusadeLib.h"
#include "common/utils/JsonHelper.h"

using namespace JsonHelper;

void CrusadeState::FromJson(const JsonValue& value)
{
    *this = {};
    ReadBool(value, "started", started);
    if (!started)
        return;

    EnumerateArr(value, "missions", [this](uint64_t, const JsonValue& mission) {
        if (int id = 0; ReadInt(mission, "id", id))
            missions[id] = {ReadInt<int>(GetValue(mission, "stars")), ReadInt<int>(GetValue(mission, "progress"))};
    });
    EnumerateArr(value, "rewards", [this](uint64_t, const JsonValue& id) { rewards.insert(ReadInt<int>(id)); });
    EnumerateArr(value, "energy", [this](uint64_t, const JsonValue& id) { energy.insert(ReadInt<int>(id)); });
    EnumerateArr(value, "purchases", [this](uint64_t, const JsonValue& purchase) {
        const int id = ReadInt<int>(GetValue(purchase, "id"));
        if (const int amount = ReadInt<int>(GetValue(purchase, "amount")); id > 0 && amount > 0)
            purchases[id] = amount;
    });

    const JsonValue& slots = GetValue(value, "slots");
    ReadInt(slots, "unitsUnlocked", unitsUnlocked);
    ReadInt(slots, "spellsUnlocked", spellsUnlocked);
    ReadInt(slots, "heroesUnlocked", heroesUnlocked);
    ReadInt(value, "portalMapId", portalMapId);
    ReadInt(value, "stars", stars);
    ReadInt(value, "todayStars", todayStars);
    if (ReadBool(GetValue(value, "questFarmed")))
        todayStars = -1;
    ReadInt(value, "nextDay", nextDay);
}

void CrusadeTopData::FromJson(const JsonValue& value)
{
    ReadString(value, "icon", icon);
    ReadString(value, "title", title);
    ReadInt(value, "place", place);
    ReadInt(value, "allianceId", allianceId);
    ReadInt(value, "skulls", skulls);
    ReadInt(value, "members", members);
    ReadInt(value, "rewardIcon", rewardIcon);
    reward = Lib::CrusadeLib::ReadRewardAmount(value, "reward");
}

void CrusadeTopAllianceData::FromJson(const JsonValue& value)
{
    ReadInt(value, "place", place);
    ReadInt(value, "skulls", skulls);
    ReadInt(value, "rewardIcon", rewardIcon);
    reward = Lib::CrusadeLib::ReadRewardAmount(value, "reward");
    EnumerateArr(value, "members", [this](uint64_t, const JsonValue& entry) {
        CrusadeTopAllianceMember& member = members.emplace_back();
        ReadString(entry, "id", member.id);
        ReadString(entry, "villageCaption", member.villageCaption);
        ReadInt(entry, "skulls", member.skulls);
        ReadInt(entry, "multiplier", member.multiplier);
    });
}
