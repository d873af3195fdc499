/*
 * Looks up unit types and their levels in a flat data file, and reads from the design data how
 * skulls scatter. The lookups by id rest on GetUnitInfo, which logs a warning for an unknown id
 * and returns null, and the other methods pass that null on.
 */
#include "game_logic/gamelib/army/UnitLib.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/PlayerView.h"

#include "schemas/units_generated.h"

namespace Lib
{
UnitLib::UnitLib() : m_file("flat/units.fl", "unit") {}

void UnitLib::LoadFromJson(const JsonValue& root)
{
    const JsonValue& scatter = JsonHelper::GetValue(JsonHelper::GetValue(root, "rule"), "SkullScatter");
    JsonHelper::ReadNumbers(scatter, "x", m_skullScatter.x);
    JsonHelper::ReadNumbers(scatter, "y", m_skullScatter.y);
    JsonHelper::ReadInt(scatter, "delay", m_skullScatter.delay);
}

const UnitLib::Infos* UnitLib::GetAllUnits() const
{
    const Units::Units* units = m_file.Get();
    return units ? units->units() : nullptr;
}

const Units::Info* UnitLib::GetUnitInfo(int id) const
{
    const Units::Info* info = FindSorted(GetAllUnits(), id, &IdOfType<Units::Info>);
    // An entry without a type counts as unknown too, so whoever gets an info from here can rely on
    // its type.
    if (!info || !info->type())
    {
        LoggerDoLog(ILogger::Warning, "Lib::UnitLib", "No such unit type id %d", id);
        return nullptr;
    }
    return info;
}

const Units::Type* UnitLib::GetUnitType(int id) const
{
    const Units::Info* info = GetUnitInfo(id);
    return info ? info->type() : nullptr;
}

const UnitLib::Levels* UnitLib::GetUnitLevels(int id) const
{
    const Units::Info* info = GetUnitInfo(id);
    return info ? info->levels() : nullptr;
}

const Units::Level* UnitLib::GetUnitLevel(int id, int level) const
{
    // A level below 1 ends here, before the id is looked up, so it gives null without a warning.
    return level >= 1 ? AtLevel(GetUnitLevels(id), level) : nullptr;
}

bool UnitLib::IsFlyingSortingOrder(int id) const
{
    // The player's view may name another unit for the picture, and the drawing order has to follow
    // the unit that is seen.
    const Units::Type* type = GetUnitType(GetPlayerView().GetPictureUnit(id));
    return type && type->visual() && type->visual()->flyingSortingOrder();
}
} // namespace Lib
