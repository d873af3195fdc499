/*
 * Reads the star prizes of the alliance's daily quest and the rules of its promo window.
 */
#include "game_logic/gamelib/ClanQuestLib.h"

#include "common/utils/JsonHelper.h"

using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace Lib
{
void ClanChestStars::FromJson(const JsonValue& value)
{
    ReadInt(value, "chestId", chestId);
    ReadInt(value, "stars", stars);
}

void ClanQuestLib::LoadFromJson(const JsonValue& root)
{
    // The prizes are appended below, so without this a second load would list each chest twice.
    // Their order is that of the JSON array.
    m_chestStars.clear();
    const JsonValue& rule = GetValue(root, "rule");
    JsonHelper::EnumerateArr(GetValue(rule, "allianceDailyQuest"), "dailyQuestPrize",
                             [this](uint64_t, const JsonValue& prize) { m_chestStars.emplace_back().FromJson(prize); });
    const JsonValue& window = GetValue(rule, "showDailyMissionsPromoWindow");
    ReadInt(window, "THlevel", m_promoWindowRules.THlevel);
    ReadInt(window, "updateDate", m_promoWindowRules.updateDate);
}
} // namespace Lib
