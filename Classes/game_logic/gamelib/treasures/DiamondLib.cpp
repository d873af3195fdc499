/*
 * Answers queries about diamonds from two sources: the records in a flat file, and a few general
 * settings from the JSON rules. The lookups form a chain: GetDiamonds gives the list,
 * GetDiamondInfo picks one type from it, and the type, level, unlock and ability getters build on
 * that. A null from an early step passes down the chain, so callers must check the pointers they
 * get.
 */
#include "game_logic/gamelib/treasures/DiamondLib.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/gamelib/FlatRecords.h"

#include "schemas/diamonds_generated.h"

namespace Lib
{
DiamondLib::DiamondLib() : m_file("flat/diamonds.fl", "diamond") {}

void DiamondLib::LoadFromJson(const JsonValue& root)
{
    m_file.Drop();
    // Reset first, because the lambda below does not run when the rules have no such object.
    m_recycleCost = {};
    JsonHelper::DoForObj(JsonHelper::GetValue(root, "rule"), "diamonds", [this](const JsonValue& settings) {
        m_requirements.FromJson(settings, "requirements");
        m_recycleCost.FromJson(settings, "resetCost");
        JsonHelper::ReadBool(settings, "hideFirstSkillLvl", m_hideFirstSkillLvl);
    });
}

const DiamondLib::Infos* DiamondLib::GetDiamonds() const
{
    const Diamond::Diamonds* file = m_file.Get();
    return file ? file->diamonds() : nullptr;
}

const Diamond::Info* DiamondLib::GetDiamondInfo(int typeId) const
{
    return QX_ASSERT(typeId > 0, "typeId(%i) should be > 0", typeId) ? AtLevel(GetDiamonds(), typeId) : nullptr;
}

const Diamond::Type* DiamondLib::GetDiamondType(int typeId) const
{
    const Diamond::Info* info = GetDiamondInfo(typeId);
    return info ? info->type() : nullptr;
}

const Diamond::Level* DiamondLib::GetDiamondLevel(int typeId, int level) const
{
    if (!QX_ASSERT(level > 0, "Level(%i) should be > 0", level))
        return nullptr;
    const Diamond::Info* info = GetDiamondInfo(typeId);
    return info ? AtLevel(info->levels(), level) : nullptr;
}

bool DiamondLib::IsMaxLevel(int typeId, int level) const
{
    if (level < 1)
        return false;
    const Diamond::Info* info = GetDiamondInfo(typeId);
    // With 5 levels, 4 is not the top, while 5 and 6 are. A type without a record or levels counts
    // as being at its top.
    return !info || !info->levels() || unsigned(level) >= info->levels()->size();
}

std::pair<int32_t, int32_t> DiamondLib::GetUnlock(int typeId) const
{
    constexpr std::pair c_none(-1, 0);
    const Diamond::Type* type = GetDiamondType(typeId);
    if (!QX_ASSERT(type, "GetUnlock %i: bad type", typeId))
        return c_none;
    // Both must be positive: resource 7 with amount 0 is reported and gives (-1, 0).
    const bool isSound = type->unlockResId() > 0 && type->unlockAmount() > 0;
    return QX_ASSERT(isSound, "GetUnlock %i: bad unlock", typeId) ? std::pair(type->unlockResId(), type->unlockAmount())
                                                                  : c_none;
}

int32_t DiamondLib::GetAbilityId(int typeId) const
{
    // Only the first ability of level 1 counts; higher levels don't change the answer.
    const Diamond::Level* first = GetDiamondLevel(typeId, 1);
    const bool hasAbility = first && first->abilities() && first->abilities()->size() > 0;
    return hasAbility ? first->abilities()->Get(0)->abilityId() : -1;
}
} // namespace Lib
