#pragma once

#include "common/utils/Json.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "network/Subscriptions.h"

class GameBuilding;
class GameProtocol;

namespace Ad
{
enum class Event : int32_t;
enum class State : int32_t;
} // namespace Ad

/// What the ruby chest needs of the ads, which stand above the managers. Without one in the registry it stays hidden.
class IRubyChestAds
{
public:
    virtual ~IRubyChestAds() = default;

    /// Whether the player gets ads at all, and the chest's placement has one.
    virtual bool IsRubyAdAvailable() const = 0;
    virtual Ad::State GetState() const = 0;
    /// The server grants the reward when it has been watched.
    virtual void PlayRubyAd(GameBuilding* chest) = 0;
    /// Every event of every ad, and the state after it.
    virtual Connectable<Ad::Event, Ad::State>& GetStateSignal() = 0;
};

struct ChestData
{
    int32_t id = 0;
    int64_t availableTimestamp = 0; // server time
    int32_t nextCooldown = 0;       // seconds that it waits once it has been emptied
};

/// Chests that fill again with time. The first is the ruby chest on the home map, which an ad opens.
class ChestManager
{
public:
    static constexpr int c_rubyChestId = 1;

    explicit ChestManager(GameProtocol* protocol);

    void RequestChests();
    const std::vector<ChestData>& GetChestsData() const { return m_chests; }
    void Farm(int chestId);
    /// Shows the chest at this position of the list as empty for an hour, until the server tells better.
    void ResetChest(int position);

    /// Whether the rules give this player one.
    bool IsRubyChestOffered() const;
    bool IsRubyChestReady() const;
    bool IsRubyChestVisible(bool hideWhileStarting) const;
    int GetRubyChestCooldown() const;
    void PlayAd(int buildingServerId);
    /// Its ad has earned the reward: the ruby flies, and the chest hides until it has filled again.
    void OnAdWatched();
    /// Whether the ad has been watched and the chest's view hasn't called FinishFarm yet.
    bool CanBeFarmed() const { return m_farmState == FarmState::Farmable; }
    void FinishFarm();

    /// The list has changed.
    Connectable<>& GetUpdateSignal() { return m_updateSignal; }
    /// The ruby chest may look different now.
    Connectable<>& GetUpdateViewSignal() { return m_updateViewSignal; }
    /// Fired when the ruby chest's ad has been watched.
    Connectable<>& GetFarmRubySignal() { return m_farmRubySignal; }

private:
    enum class FarmState
    {
        Idle,
        AdRequested,
        AdPlaying,
        Farmable
    };

    const ChestData* FindRubyChest() const;
    void OnGotChests(const JsonValue& answer);
    void OnFarm(const JsonValue& answer);
    void OnAdEvent(Ad::Event event, Ad::State state);
    void SignalUpdate();
    void ScheduleRefresh();

    GameProtocol* m_protocol;
    FarmState m_farmState = FarmState::Idle;
    std::vector<ChestData> m_chests;
    Signal<> m_updateSignal;
    SafeSignal<> m_updateViewSignal;
    Signal<> m_farmRubySignal;
    ScopedConnection m_adStateConnection;
    ScheduleContainer m_refreshTimer;
    Subscriptions m_subscriptions;
};
