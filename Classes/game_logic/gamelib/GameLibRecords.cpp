/*
 * Fills the records of the design data from their JSON objects while GameLib reads its own
 * settings. Lists and maps are added to, not cleared, so each FromJson expects a fresh record, as
 * GameLib gives it.
 */
#include "game_logic/gamelib/GameLibRecords.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"

using JsonHelper::ReadInt;
using JsonHelper::ReadString;

void Protection::FromJson(const JsonValue& value)
{
    ReadInt(value, "id", id);
    ReadInt(value, "time", time);
    // The document gives only an amount, and the currency is fixed: a cost of 50 becomes 50 of
    // c_resourceStarMoney.
    cost = {c_resourceStarMoney, 0};
    ReadInt(value, "cost", cost.amount);
    ReadString(value, "assetKey", assetKey);
}

void Mission::FromJson(const JsonValue& value)
{
    ReadString(value, "id", id);
    ReadInt(value, "battleTime", battleTime);
    ReadString(value, "mapKey", mapKey);
    JsonHelper::EnumerateArr(value, "parents",
                             [this](uint64_t, const JsonValue& parent) { parents.push_back(ReadString(parent)); });
    utils::gift::ReadResourceMap(value, "reward", reward);
}

void ChestInfo::FromJson(const JsonValue& value)
{
    ReadInt(value, "id", id);
    ReadInt(value, "rechargeTime", rechargeTime);
    reward.FromJson(value, "reward");
    QX_ASSERT(reward.resourceId == c_resourceStarMoney, "chests should have starmoeny reward");
    JsonHelper::DoForVal(value, "conditions", [this](const JsonValue& conditions) {
        JsonHelper::ReadBool(conditions, "enabled", conditionsEnabled);
        ReadInt(conditions, "castleLevel", conditionsCastleLevel);
    });
}

void StaffSettings::FromJson(const JsonValue& value)
{
    JsonHelper::EnumerateArr(value, "maxCountByType", [this](uint64_t, const JsonValue& element) {
        int32_t typeId = 0;
        // The index operator creates the entry at 0 before the amount is read, so a type id is
        // required first.
        if (ReadInt(element, "typeId", typeId))
            ReadInt(element, "amount", maxCountByType[typeId]);
    });
    ReadInt(value, "defaultMaxCount", defaultMaxCount);
    ReadInt(value, "capacityMultiplier", capacityMultiplier);
    ReadInt(value, "wallWeight", wallWeight);

    // A little less than whole cells, so that the far edges belong to the neighbours.
    constexpr double c_edge = 0.0001;
    const JsonValue& rect = JsonHelper::GetValue(value, "fireRect");
    ReadInt(rect, "x", fireRect.x);
    ReadInt(rect, "y", fireRect.y);
    // A width of 3 at x = 2 becomes 2.9999 and ends at 4.9999, short of cell 5. The default of -1
    // is left alone when no width is read.
    if (ReadInt(rect, "width", fireRect.width))
        fireRect.width = float(fireRect.width - c_edge);
    if (ReadInt(rect, "height", fireRect.height))
        fireRect.height = float(fireRect.height - c_edge);

    JsonHelper::EnumerateArr(value, "barracksExitOffset", [this](uint64_t, const JsonValue& element) {
        int32_t typeId = 0;
        const JsonValue* offset = JsonHelper::TryGetValue(element, "offset");
        // Both parts are required before the map is touched, so an incomplete element adds no
        // entry.
        if (!offset || !ReadInt(element, "typeId", typeId))
            return;
        engine::Vec2& exit = barracksExitOffset[typeId];
        ReadInt(*offset, "x", exit.x);
        ReadInt(*offset, "y", exit.y);
    });
}
