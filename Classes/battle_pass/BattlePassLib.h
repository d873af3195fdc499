#pragma once

#include "game_logic/gamelib/FlatFile.h"
#include "game_logic/gamelib/LibLocator.h"

#include <vector>

namespace Lib
{
namespace BattlePass
{
// schemas/battlePass_generated.h
struct BankLevel;
struct BattlePass;
struct BoostRewards;
struct Event;
struct Reward;
struct Tasks;
} // namespace BattlePass

/// The rules of the battle pass; "th" is a castle level. Records and lists are null when there are none, and without
/// the file ids and prices are -1.
class BattlePassLib
{
public:
    using Ids = flatbuffers::Vector<int32_t>;

    BattlePassLib();

    /// Whether the file can be read.
    bool Init() const { return m_file.Get(); }

    int GetEventResource() const;
    int GetGoldPassResource() const;
    int GetGoldPassBilling() const;
    int GetBankResource() const;
    int GetResourceCost() const;
    /// Seconds before the end from which the player is reminded of his rewards.
    int GetCollectRewardNotifyTime() const;
    /// What a new event empties.
    const Ids* GetCleanResources() const;
    bool IsBattlePassResource(int resourceId) const;

    const BattlePass::Event* GetEvent(int eventId) const;
    const BattlePass::Tasks* GetTasks(int eventId, int th) const;
    const Ids* GetDailyTasks(int eventId, int th) const;
    const Ids* GetCommonTasks(int eventId, int th) const;
    const Ids* GetWeekTaskResources(int eventId, int week) const;
    /// The stations of the nearest track at or below the level, else of the first.
    const flatbuffers::Vector<const BattlePass::Reward*>* GetRewards(int eventId, int th) const;
    const FlatList<BattlePass::BoostRewards>* GetRewardBoosts() const;

    const flatbuffers::Vector<const BattlePass::BankLevel*>* GetBankLevels() const;
    /// The nearest level of the bank at or below this one, else the first.
    const BattlePass::BankLevel* GetBankLevel(int th, int level) const;
    std::vector<const BattlePass::BankLevel*> GetBankLevelsForTh(int th) const;
    const flatbuffers::Vector<uint8_t>* GetBankVisualPercent() const;
    int GetBankVisualPercentForLevel(int level) const;

private:
    FlatRoot<BattlePass::BattlePass> m_file;
};
} // namespace Lib

inline const Lib::BattlePassLib& BattlePassTable()
{
    return *Lib::Loc::Get<Lib::BattlePassLib>();
}
