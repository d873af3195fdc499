/*
 * Looks up the battle pass's rules in its data file. Plain getters return a field or a fallback
 * when the file can't be read, and the record getters build on each other, from event to castle
 * level or week, handing on null as soon as a step finds nothing. Tasks and weeks need an exact
 * match, while reward tracks and bank levels settle for the nearest entry.
 */
#include "battle_pass/BattlePassLib.h"

#include "game_logic/gamelib/FlatRecords.h"

#include "schemas/battlePass_generated.h"

namespace Lib
{
namespace
{
constexpr int c_twoDays = 2 * 24 * 3600;
constexpr int c_full = 100;
} // namespace

BattlePassLib::BattlePassLib() : m_file("flat/battlePass.fl", "battlepass", nullptr, false) {}

int BattlePassLib::GetEventResource() const
{
    return Init() ? m_file.Get()->eventResource() : -1;
}

int BattlePassLib::GetGoldPassResource() const
{
    return Init() ? m_file.Get()->goldPassResource() : -1;
}

int BattlePassLib::GetGoldPassBilling() const
{
    return Init() ? m_file.Get()->goldPassBilling() : -1;
}

int BattlePassLib::GetBankResource() const
{
    return Init() ? m_file.Get()->bankResource() : -1;
}

int BattlePassLib::GetResourceCost() const
{
    return Init() ? m_file.Get()->resourceCost() : -1;
}

// Falls back to two days instead of -1, so that a comparison with the time left still gives a
// usable period.
int BattlePassLib::GetCollectRewardNotifyTime() const
{
    return Init() ? m_file.Get()->collectRewardNotifyTime() : c_twoDays;
}

const BattlePassLib::Ids* BattlePassLib::GetCleanResources() const
{
    return Init() ? m_file.Get()->cleanResources() : nullptr;
}

const FlatList<BattlePass::BoostRewards>* BattlePassLib::GetRewardBoosts() const
{
    return Init() ? m_file.Get()->rewardBoosts() : nullptr;
}

const flatbuffers::Vector<const BattlePass::BankLevel*>* BattlePassLib::GetBankLevels() const
{
    return Init() ? m_file.Get()->bankLevels() : nullptr;
}

const flatbuffers::Vector<uint8_t>* BattlePassLib::GetBankVisualPercent() const
{
    return Init() ? m_file.Get()->bankVisualPercent() : nullptr;
}

// Relies on the ids being stored in order, as do the lookups with FindSorted below.
bool BattlePassLib::IsBattlePassResource(int resourceId) const
{
    return ContainsSorted(GetCleanResources(), resourceId);
}

const BattlePass::Event* BattlePassLib::GetEvent(int eventId) const
{
    return Init() ? FindSorted(m_file.Get()->events(), eventId, &BattlePass::Event::id) : nullptr;
}

// The castle level must match exactly. Null also tells the manager that this castle takes no part
// in the event.
const BattlePass::Tasks* BattlePassLib::GetTasks(int eventId, int th) const
{
    const BattlePass::Event* event = GetEvent(eventId);
    return event ? FindSorted(event->tasks(), th, &BattlePass::Tasks::th) : nullptr;
}

const BattlePassLib::Ids* BattlePassLib::GetDailyTasks(int eventId, int th) const
{
    const BattlePass::Tasks* tasks = GetTasks(eventId, th);
    return tasks ? tasks->daily() : nullptr;
}

const BattlePassLib::Ids* BattlePassLib::GetCommonTasks(int eventId, int th) const
{
    const BattlePass::Tasks* tasks = GetTasks(eventId, th);
    return tasks ? tasks->common() : nullptr;
}

const BattlePassLib::Ids* BattlePassLib::GetWeekTaskResources(int eventId, int week) const
{
    const BattlePass::Event* event = GetEvent(eventId);
    const BattlePass::Week* preview = event ? FindSorted(event->weeks(), week, &BattlePass::Week::week) : nullptr;
    return preview ? preview->tasks() : nullptr;
}

const flatbuffers::Vector<const BattlePass::Reward*>* BattlePassLib::GetRewards(int eventId, int th) const
{
    const BattlePass::Event* event = GetEvent(eventId);
    // With tracks for levels 3, 6 and 9, a castle of level 7 gets the track for 6, and one of
    // level 2 gets the one for 3. The tracks must be in ascending order.
    const auto applies = [th](const BattlePass::Rewards* track) { return track->th() <= th; };
    const BattlePass::Rewards* track = event ? FindNearest(event->rewards(), applies) : nullptr;
    return track ? track->rewards() : nullptr;
}

const BattlePass::BankLevel* BattlePassLib::GetBankLevel(int th, int level) const
{
    // Pairs compare by castle level first, then by bank level. With entries (5,0), (5,1), (5,2)
    // and (6,0), asking for (5,4) gives (5,2), and (7,0) gives (6,0). A negative level gives null.
    const auto applies = [=](const BattlePass::BankLevel* bank) {
        return std::pair(bank->th(), bank->level()) <= std::pair(th, level);
    };
    return level >= 0 ? FindNearest(GetBankLevels(), applies) : nullptr;
}

// Takes exact matches alone, unlike GetBankLevel, so a castle level without entries gives an empty
// list.
std::vector<const BattlePass::BankLevel*> BattlePassLib::GetBankLevelsForTh(int th) const
{
    std::vector<const BattlePass::BankLevel*> levels;
    for (const BattlePass::BankLevel* level : Each(GetBankLevels()))
    {
        if (level->th() == th)
            levels.push_back(level);
    }
    return levels;
}

int BattlePassLib::GetBankVisualPercentForLevel(int level) const
{
    const auto* percents = GetBankVisualPercent();
    // The cast turns a negative level into a huge number, so one comparison catches both ends.
    // Levels outside the list count as 100 percent.
    return percents && unsigned(level) < percents->size() ? percents->Get(unsigned(level)) : c_full;
}
} // namespace Lib
