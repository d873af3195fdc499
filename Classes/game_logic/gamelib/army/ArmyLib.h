#pragma once

#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/Requirements.h"

#include <cstdint>
#include <memory>

class GuiAction;

namespace Lib
{
/// The settings of the player's two armies.
class ArmyLib
{
public:
    void LoadFromJson(const JsonValue& root);

    /// How many entries a training queue takes.
    int32_t GetUnitsCountLimit() const { return m_unitsCountLimit; }
    int32_t GetSpellsCountLimit() const { return m_spellsCountLimit; }

    const JsonRequirements& GetSecondArmyRequirement() const { return m_secondArmyRequirement; }
    const JsonRequirements& GetBoostRequirement() const { return m_boostRequirement; }
    const JsonRequirements& GetAutoReplenishRequirement() const { return m_autoReplenishRequirement; }

    /// Takes the player to what he still lacks for the second army. May be null.
    const std::shared_ptr<GuiAction>& GetUnlockSecondArmyAction() const { return m_secondArmyAction; }
    const std::shared_ptr<GuiAction>& GetUnlockSpellsAction() const { return m_unlockSpellsAction; }
    const std::shared_ptr<GuiAction>& GetClanHelpAction() const { return m_clanHelpAction; }

    /// The filled part of the capacity below which an army counts as incomplete.
    float GetIncompleteUnitsPart() const { return m_incompleteUnitsPart; }
    float GetIncompleteSpellsPart() const { return m_incompleteSpellsPart; }
    /// The part of its cost that a removed entry gives back.
    float GetReturnResources() const { return m_returnResources; }
    float GetSpellCapacityProgressKoeff() const { return m_twoArmyProgressKoeff; }

private:
    int32_t m_unitsCountLimit = 6;
    int32_t m_spellsCountLimit = 3;
    JsonRequirements m_secondArmyRequirement;
    JsonRequirements m_boostRequirement;
    JsonRequirements m_autoReplenishRequirement;
    std::shared_ptr<GuiAction> m_secondArmyAction;
    std::shared_ptr<GuiAction> m_unlockSpellsAction;
    std::shared_ptr<GuiAction> m_clanHelpAction;
    float m_incompleteUnitsPart = 0.8f;
    float m_incompleteSpellsPart = 0.5f;
    float m_returnResources = 0.8f;
    float m_twoArmyProgressKoeff = 0.5f;
};
} // namespace Lib

inline const Lib::ArmyLib& ArmyTable()
{
    return *Lib::Loc::Get<Lib::ArmyLib>();
}
