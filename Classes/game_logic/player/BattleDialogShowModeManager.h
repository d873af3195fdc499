#pragma once

#include "common/utils/MasterSLocator.h"
#include "game_logic/gamelib/GameLibListener.h"

#include <optional>

/// How the window of battles and missions is laid out, and whether the player may attack others yet.
class BattleDialogShowModeManager final : public GameLibListener
{
public:
    explicit BattleDialogShowModeManager(Connectable<>& missionsChanged);
    void OnGotLibData(const JsonValue& root) override;

    /// Beyond this mission the window shows battles and missions side by side.
    uint64_t GetTwoSubwindowsMissionNumber() const { return m_twoSubwindowsMissionNumber; }
    uint64_t GetMaxMissionsOnPage() const { return 5; }

    /// The stars of all missions together, and how many of them open the battles against players.
    uint64_t GetMissionStars() const;
    uint64_t GetAmountStarUnlockPvp() const { return m_amountStarUnlockPvp; }
    bool IsPvpUnlocked() const;
    void RpcUnlockPvp();

    /// How many villages the player has been shown for an attack, one after the other.
    int GetVictimsCounter() const { return m_victimsCounter; }

private:
    uint64_t m_twoSubwindowsMissionNumber = 3;
    uint64_t m_amountStarUnlockPvp = 10;
    mutable std::optional<uint64_t> m_missionStars;
    int m_victimsCounter = 0;
    ConnectionContainer m_connections;
};

inline BattleDialogShowModeManager& BattleDialogMode()
{
    return *Sl::Get<BattleDialogShowModeManager>();
}
