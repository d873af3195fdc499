/*
 * Answers whether the player meets a condition, looked up by id in a flat file. The conditions may
 * lead back here with another id, so the ids under evaluation are kept on a stack.
 */
#include "game_logic/gamelib/RequirementsInjectionLib.h"

#include "common/utils/Assert.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "utils/RequirementUtils.h"

#include "schemas/injections_generated.h"

#include <algorithm>

namespace Lib
{
RequirementsInjectionLib::RequirementsInjectionLib()
    : m_file("flat/injections.fl", "injections", "no injections in flat lib")
{
}

void RequirementsInjectionLib::Load()
{
    m_file.Drop();
}

bool RequirementsInjectionLib::MeetsRequirements(int32_t injectionId) const
{
    QX_ASSERT(injectionId >= 0, "Requirement bad injection id");
    if (injectionId == 0)
        return true;

    const Requirements::Injections* injections = m_file.Get();
    if (!injections)
        return false;
    const auto* injection = FindSorted(injections->injections(), injectionId, &Requirements::Injection::id);
    if (!QX_ASSERT(injection, "Requirement injection %i not found", injectionId))
        return false;

    // If 3 asks for 4 and 4 for 3, the stack holds 3 and 4 when 3 comes again, and the inner
    // question fails instead of recursing forever.
    const bool repeats = std::find(m_open.begin(), m_open.end(), injectionId) != m_open.end();
    if (!QX_ASSERT(!repeats, "Requirement injection %i asks for itself", injectionId))
        return false;
    m_open.push_back(injectionId);
    const bool meets = utils::requirements::MeetsRequirements(injection->requirements());
    m_open.pop_back();
    return meets;
}
} // namespace Lib
