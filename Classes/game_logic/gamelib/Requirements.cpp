/*
 * Keeps just the id of a condition and passes each question to the injection library, so answers
 * follow the player's current state.
 */
#include "game_logic/gamelib/Requirements.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RequirementsInjectionLib.h"

void JsonRequirements::FromJson(const JsonValue& value, std::string_view name)
{
    // Reset first, so loading again without the member drops the old id.
    m_injecionId = 0;
    JsonHelper::DoForVal(value, name, [this](const JsonValue& id) {
        m_injecionId = JsonHelper::ReadInt<int32_t>(id);
        QX_ASSERT(m_injecionId > 0, "requirement should be object or int > 0");
    });
}

bool JsonRequirements::MeetsRequirements() const
{
    const auto* injections = Lib::Loc::Get<Lib::RequirementsInjectionLib>();
    return injections && injections->MeetsRequirements(m_injecionId);
}
