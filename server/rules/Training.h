#pragma once

#include "server/data/GameData.h"
#include "server/state/Player.h"

namespace server
{

/// The two armies' training: one army trains at a time, in it one unit and one spell side by side.
/// The game runs the same clock between two answers, so order and times have to agree to the millisecond.
class Training
{
public:
    Training(const GameData& data, Player& player, int64_t now) : m_data(data), m_player(player), m_now(now * 1000) {}

    /// Finishes what is due and starts what follows.
    void Settle();

    /// The units that have become ready through this object, by type.
    const std::map<int, int>& Trained() const { return m_trained; }

    /// Applies a boost that has just begun to what is in training.
    void OnBoostStarted();

    /// Army 2 for any number above 1, else army 1.
    Army& ArmyOf(int64_t number) { return m_player.armies[number > 1]; }

    /// What one piece costs at the player's level of it.
    Amounts CostOf(int id, bool spell) const;

    // These three are false when they couldn't do all that was asked.

    /// Pays for pieces and adds them to the preset and the queue, as many as buildings, room and means allow.
    bool Enqueue(Army& army, bool spell, int id, int amount);

    /// Takes pieces out, queued ones first, and gives back what they cost; for ready ones a share.
    bool Remove(Army& army, bool spell, int id, int amount);

    /// Takes pieces that are missing out of the preset.
    bool Forget(Army& army, bool spell, int id, int amount);

    /// Pays for everything that an army misses and queues it; false when the player can't pay. `automatic` does so for
    /// the other army, too; when he can pay for that, both refill by themselves from now on.
    bool Replenish(Army& army, bool automatic);

    /// Whether the castle is high enough for armies that refill by themselves.
    bool MayRefillByItself() const;
    bool RefillsByItself() const;

    /// Takes used pieces away; the preset keeps asking for them. True when an army was refilled at once, by itself.
    bool Spend(Army& army, const std::map<int, int>& units, const std::map<int, int>& spells);

    /// Price of finishing an army's queue, and the finishing.
    int AcceleratePrice(const Army& army) const;
    void FinishQueue(Army& army);

    int64_t SecondsOf(int id, bool spell) const;

private:
    bool QueueMissing(Army& army);
    int RoomFor(const ArmyList& list, bool spell, int id) const;
    void FinishDue(ArmyList& list, bool spell, int64_t& lastEnd);
    void StartNext(ArmyList& list, bool spell, int64_t start, int preferred);
    void Arrange(int64_t start);
    std::pair<int64_t, float> RunningBoost() const;
    int64_t BoostedDuration(int64_t duration, int64_t start) const;
    int64_t QueueSeconds(const ArmyList& list, bool spell) const;

    const GameData& m_data;
    Player& m_player;
    int64_t m_now; // in milliseconds
    std::map<int, int> m_trained;
};

int UnitLevelOf(const GameData& data, const Player& player, int unit);
int SpellLevelOf(const GameData& data, const Player& player, int spell);

} // namespace server
