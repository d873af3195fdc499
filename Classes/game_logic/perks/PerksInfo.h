#pragma once

#include "game_logic/perks/PerksLib.h"

/// One player's perk tasks and the perks that they give.
class PerksInfo
{
public:
    using PerkIds = std::shared_ptr<std::vector<int>>;

    virtual ~PerksInfo() = default;

    /// Reads an array of task states; those that it doesn't name stay.
    void LoadFromJson(const JsonValue& states);

    virtual int GetFarmedTaskCount() { return 0; }
    virtual int GetFarmedTaskTabCount(int) { return 0; }
    /// Empty for an unknown perk.
    virtual std::shared_ptr<Lib::PerkState> GetPerkState(int perkId);
    /// The perks in the order of showing. Those that the player lacks come last, unless orderOnly is set.
    virtual PerkIds GetPerks(bool orderOnly);

protected:
    virtual void TaskStateLoaded(Lib::PerkTaskState&) {}

    static void CalculatePerkPower(Lib::PerkState& state, int perkId);
    void CalculatePerksOrder(std::vector<int>& perkIds, bool orderOnly);
    /// The perk's state, made when it is missing.
    Lib::PerkState& EditPerkState(int perkId);

    std::unordered_map<int, Lib::PerkTaskState> m_taskStates;
    std::map<int, std::shared_ptr<Lib::PerkState>> m_perkStates;
    PerkIds m_perksOrder; // empty until asked for
};

/// Another player's perks. They are worked out once, at the first question.
class VillagePerksInfo final : public PerksInfo
{
public:
    int GetFarmedTaskCount() override;
    int GetFarmedTaskTabCount(int tab) override;
    std::shared_ptr<Lib::PerkState> GetPerkState(int perkId) override;
    PerkIds GetPerks(bool orderOnly) override;

private:
    void Calculate();

    bool m_calculated = false;
    std::map<int, int> m_farmedCounts; // by tab
};

/// The perks that some boosts amount to.
class BoostPerksInfo final : public PerksInfo
{
public:
    void LoadFormBoosts(const std::map<int, float>& multipliersByPerk);
    void LoadFormBoosts(const std::vector<int>& boostIds);

private:
    void Add(int perkId, float multiplier);
};
