#include "game_logic/perks/PerksInfo.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/gamelib/army/BoostLib.h"

#include <algorithm>

using JsonHelper::GetValue;
using JsonHelper::ReadInt;

void PerksInfo::LoadFromJson(const JsonValue& states)
{
    JsonHelper::EnumerateArr(states, [this](uint64_t, const JsonValue& value) {
        const int id = ReadInt<int>(GetValue(value, "id"));
        Lib::PerkTaskState& state = m_taskStates[id];
        state.id = id;
        state.farmed = ReadInt<int>(GetValue(value, "farmed")) == 1;
        state.clientData = ReadInt<int64_t>(GetValue(value, "clientData"));
        ReadInt(value, "progress", state.progress);
        TaskStateLoaded(state);
    });
}

std::shared_ptr<Lib::PerkState> PerksInfo::GetPerkState(int perkId)
{
    return utils::FindOrDefault(m_perkStates, perkId);
}

PerksInfo::PerkIds PerksInfo::GetPerks(bool)
{
    if (m_perksOrder)
        return m_perksOrder;
    m_perksOrder = std::make_shared<std::vector<int>>();
    for (const auto& [id, state] : m_perkStates)
    {
        CalculatePerkPower(*state, id);
        m_perksOrder->push_back(id);
    }
    CalculatePerksOrder(*m_perksOrder, false);
    return m_perksOrder;
}

Lib::PerkState& PerksInfo::EditPerkState(int perkId)
{
    std::shared_ptr<Lib::PerkState>& state = m_perkStates[perkId];
    if (!state)
        state = std::make_shared<Lib::PerkState>();
    return *state;
}

void PerksInfo::CalculatePerkPower(Lib::PerkState& state, int perkId)
{
    const Lib::PerkDescription* perk = PerksTable().GetPerkDescription(perkId);
    const int size = std::abs(state.value);
    state.power = !perk || size == 0 ? -1 : size >= perk->highPower ? 3 : size >= perk->midPower ? 2 : 1;
}

void PerksInfo::CalculatePerksOrder(std::vector<int>& perkIds, bool orderOnly)
{
    constexpr int c_lackingPenalty = 100;
    std::ranges::stable_sort(perkIds, {}, [&](int id) {
        const int order = utils::FindOrDefault(PerksTable().GetPerkDescriptions(), id).order;
        if (orderOnly)
            return order;
        const auto state = GetPerkState(id);
        return state && state->power >= 0 ? order : order + c_lackingPenalty;
    });
}

void VillagePerksInfo::Calculate()
{
    if (std::exchange(m_calculated, true))
        return;
    for (const auto& [id, perk] : PerksTable().GetPerkDescriptions())
        EditPerkState(id);
    for (const auto& [id, state] : m_taskStates)
    {
        const Lib::PerkTask* task = state.farmed ? PerksTable().GetPerkTask(id) : nullptr;
        const Lib::PerkDescription* perk = task ? PerksTable().GetPerkDescription(task->perk) : nullptr;
        if (!perk)
            continue;
        ++m_farmedCounts[perk->tab];
        EditPerkState(task->perk).value += task->perkValue;
    }
    m_taskStates.clear();
}

int VillagePerksInfo::GetFarmedTaskCount()
{
    Calculate();
    int sum = 0;
    for (const auto& [tab, count] : m_farmedCounts)
        sum += count;
    return sum;
}

int VillagePerksInfo::GetFarmedTaskTabCount(int tab)
{
    Calculate();
    return utils::FindOrDefault(m_farmedCounts, tab);
}

std::shared_ptr<Lib::PerkState> VillagePerksInfo::GetPerkState(int perkId)
{
    Calculate();
    return PerksInfo::GetPerkState(perkId);
}

PerksInfo::PerkIds VillagePerksInfo::GetPerks(bool orderOnly)
{
    Calculate();
    return PerksInfo::GetPerks(orderOnly);
}

void BoostPerksInfo::LoadFormBoosts(const std::map<int, float>& multipliersByPerk)
{
    *this = {};
    for (const auto& [perkId, multiplier] : multipliersByPerk)
        Add(perkId, multiplier);
}

void BoostPerksInfo::LoadFormBoosts(const std::vector<int>& boostIds)
{
    *this = {};
    for (const int id : boostIds)
    {
        if (const Lib::Boost* boost = BoostTable().GetBoost(id))
            Add(boost->perkType, boost->modifierValue);
    }
}

void BoostPerksInfo::Add(int perkId, float multiplier)
{
    if (PerksTable().GetPerkDescription(perkId))
        Lib::PerksLib::AddPerkValue(EditPerkState(perkId).value, multiplier);
}
