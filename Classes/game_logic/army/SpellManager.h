#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/economy/Gift.h"
#include "network/Subscriptions.h"

class GameProtocol;

namespace Lib::Spell
{
struct Level;
}

/// What the player has of one spell.
struct SpellData
{
    int32_t level = 0;
    int32_t amount = 0;
    int32_t paidAmount = 0; // the part of the amount that was paid for
};

/// The player's spells: their levels, how many are held, and what the next level takes. Times are in seconds.
class SpellManager
{
public:
    explicit SpellManager(GameProtocol* protocol);

    /// Asks the server for the list.
    void GetAvailableSpells();
    /// Raises the level at once, without a research.
    void Upgrade(int spellId, int buildingId);
    void AddSpell(int spellId, int count, bool silent);
    void UpdateSpellLevel(int spellId, int level) { m_spells[spellId].level = level; }
    /// Takes the spells' levels out of an array of researches.
    void UpdateSpellLevels(const JsonValue& researches);

    const std::map<int32_t, SpellData>& GetSpellData() const { return m_spells; }
    /// 1 for a spell that the server hasn't named.
    int GetSpellLevel(int spellId) const;
    /// What the player's buildings allow.
    int GetMaxAvailableLevel(int spellId) const;
    int GetMaxLevel(int spellId) const;
    /// The rules of the player's level; null when there are none.
    const Lib::Spell::Level* GetSpellLevelInfo(int spellId) const;
    /// What the research of the next level costs, with boosts. Empty, and reported, at the highest level.
    ResourceMap GetResearchCost(int spellId) const;
    int64_t GetResearchTime(int spellId) const;
    int64_t GetCraftingTime(int spellId) const;

    /// The spell whose pictures show this one: its prototype while its own are missing.
    int GetPrototypeIdIfNeeded(int spellId) const;
    std::string GetPrototypeAssetIfNeeded(int spellId) const;

    /// The list was read or spells were added.
    Signal<>& GetNotifySignal() { return m_notifySignal; }
    /// Fired when the server has answered about the list or an upgrade.
    Connectable<>& GetUpdateSignal() { return m_updateSignal; }

private:
    void OnSpellList(const JsonValue& answer);
    void OnUpgraded(const JsonValue& answer);
    const Lib::Spell::Level* GetNextLevelInfo(int spellId) const;

    GameProtocol* m_protocol;
    Signal<> m_updateSignal;
    Signal<> m_notifySignal;
    std::map<int32_t, SpellData> m_spells;
    mutable std::unordered_map<int32_t, int32_t> m_prototypeCache;
    Subscriptions m_subscriptions;
};

inline SpellManager& Spells()
{
    return *Sl::Get<SpellManager>();
}
