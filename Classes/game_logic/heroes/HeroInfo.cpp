/*
 * Fills a hero and a shop slot from JSON, member by member, over the values that they already
 * hold.
 */
#include "game_logic/heroes/HeroInfo.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/StringUtils.h"

using JsonHelper::ReadInt;

void HeroInfo::FromJson(const JsonValue& value)
{
    ReadInt(value, "id", id);
    ReadInt(value, "level", level);
    ReadInt(value, "availableTimestamp", availableTimestamp);
    // Skills missing from the new data must vanish, and emplace would not replace the level of a
    // skill already present.
    abilities.clear();
    JsonHelper::EnumerateObj(value, "abilities", [this](const char* name, const JsonValue& skillLevel) {
        if (const int skillId = utils::string::toNumber<int>(name); skillId > 0)
            abilities.emplace(skillId, ReadInt<int>(skillLevel));
    });
}

void HeroShopSlot::FromJson(const JsonValue& value)
{
    ReadInt(value, "id", id);
    ReadInt(value, "libId", libId);
    ReadInt(value, "boughtAmount", boughtAmount);
    JsonHelper::ReadBool(value, "isSoldOut", isSoldOut);
}
