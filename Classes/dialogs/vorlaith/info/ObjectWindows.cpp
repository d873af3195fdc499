/*
 * Turns ids, levels, times and attack figures into localized captions for the windows about one
 * building, unit or spell, and ties such a window to the state of its building on the home map.
 */
#include "dialogs/vorlaith/info/ObjectWindows.h"

#include "common/ccb/CCBElement.h"
#include "common/utils/StringUtils.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/map/Map.h"
#include "schemas/units_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

std::string TextFor(const char* prefix, int id)
{
    return tr(prefix + std::to_string(id));
}

std::string WithLevel(const std::string& name, int level)
{
    return name + " (" + FormatLevel(level) + ")";
}

std::string DescribeNeed(const char* key, int buildingType, int level)
{
    return tr(key, TextFor("T_BUILDING_", buildingType), level);
}

std::string DescribeUpgradeTime(int64_t seconds)
{
    return tr("T_UPGRADE_TIME") + " " + utils::timeFormat::formatTime(seconds);
}

std::string DescribeAttackType(bool splash)
{
    return tr(splash ? "T_ATTACK_TYPE_SPLASH" : "T_ATTACK_TYPE_SINGLE");
}

std::string DescribePriority(Lib::Units::PriorityType priority)
{
    return priority == Lib::Units::PriorityType::Any
               ? tr("T_BATTLE_UNIT_TARGET_ANY")
               : tr("T_BATTLE_OBJECT_" + std::string(EnumNamePriorityType(priority)));
}

std::string FormatSigned(float value, int decimals)
{
    // Zero gets no sign, and a minus is left to FormatDecimal.
    return (value > 0 ? "+" : "") + FormatDecimal(value, decimals);
}

GameBuilding* FindHomeBuilding(int serverId)
{
    return gc()->GetHomeMap()->GetBuildingByServerId(serverId);
}

bool IsAtHome(const GameBuilding& building)
{
    // Compares addresses, as the building of another village may have a server id that also occurs
    // at home.
    return FindHomeBuilding(building.GetServerId()) == &building;
}

ScopedConnection CloseWhenOutdated(CCBLayer& window, const GameBuilding& building)
{
    if (!IsAtHome(building))
        return {};
    // The callback keeps the id and the level, not the building, which may be gone when the signal
    // comes. It refers to the window itself, so the connection must not outlive that.
    return Home().GetGotBuildingsSignal().Connect(
        [&window, serverId = building.GetServerId(), level = building.GetLevel()] {
            const GameBuilding* now = FindHomeBuilding(serverId);
            // A window opened at level 3 closes on the first signal that finds level 4, or no
            // building.
            if (!now || now->GetLevel() != level)
                window.Close();
        });
}
