/*
 * Reads the army settings from three places of the "rule" object: the client's settings, the queue
 * limits and refunds, and one factor that stands in "rule" itself. Requirements are stored as ids
 * and judged only when asked, while the actions are loaded at once and shared through pointers.
 */
#include "game_logic/gamelib/army/ArmyLib.h"

#include "common/utils/JsonHelper.h"
#include "game_logic/perks/GuiAction.h"

using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace Lib
{
void ArmyLib::LoadFromJson(const JsonValue& root)
{
    const JsonValue& rule = GetValue(root, "rule");
    const JsonValue& client = GetValue(rule, "armiesClientSettings");
    ReadInt(client, "incompleteUnitsPart", m_incompleteUnitsPart);
    ReadInt(client, "incompleteSpellsPart", m_incompleteSpellsPart);
    m_secondArmyRequirement.FromJson(client, "secondArmyRequirement");
    m_boostRequirement.FromJson(client, "boostRequirement");
    m_autoReplenishRequirement.FromJson(client, "autoReplenishRequirement");

    // One fabric serves the three actions and lives only until the end of this method.
    ActionFabricBase fabric;
    m_secondArmyAction = GuiAction::LoadFromJson(client, "secondArmyAction", &fabric);
    m_unlockSpellsAction = GuiAction::LoadFromJson(client, "unlockSpellsAction", &fabric);
    m_clanHelpAction = GuiAction::LoadFromJson(client, "clanHelpAction", &fabric);

    const JsonValue& armies = GetValue(rule, "multipleArmies");
    ReadInt(armies, "returnResources", m_returnResources);
    const JsonValue& limits = GetValue(armies, "presetLimits");
    ReadInt(limits, "units", m_unitsCountLimit);
    ReadInt(limits, "spells", m_spellsCountLimit);
    ReadInt(rule, "twoArmyProgressKoeff", m_twoArmyProgressKoeff);
}
} // namespace Lib
