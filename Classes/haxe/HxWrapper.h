#pragma once

#include "haxe/HxData.h"

#include <memory>

class BattleMessage;
class IBattleWrapper;
struct BattleInfo;

namespace hx
{
class HxWrapperQueue;

/// The game's way to the battle simulation, which runs while this lives.
class HxWrapper
{
public:
    HxWrapper();
    ~HxWrapper();

    /// Makes a battle, or with autoPlay the replay of the commands in the info. The simulation forgets the one before.
    /// Null when there is no simulation, which is reported.
    std::shared_ptr<IBattleWrapper> CreateBattleWithConfig(BattleInfo&& info, bool autoPlay);

    /// What the simulation says about itself. Until it has, these are defaults, and asking is reported.
    const HxData& GetData() const;

    /// Has the result of a battle report computed, unless that was asked for before. The report is kept until it has
    /// its answer.
    void RequestBattleResult(const std::shared_ptr<BattleMessage>& report);

    /// Whether results of reports must be polled for: never, they come by themselves.
    bool CheckBattleMessages() const { return false; }

private:
    std::shared_ptr<HxWrapperQueue> m_queue;
};
} // namespace hx
