#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "game_logic/economy/Gift.h"
#include "network/Subscriptions.h"

class GameProtocol;
struct EventScheduleInfo;
struct RouletteEventTerms;

namespace network
{
class IPushClient;
}

namespace rpc
{
/// The wheel of fortune that turns while a "roulette" event runs, and the jackpot that all players share.
class RouletteManager
{
public:
    enum class SpinType
    {
        FreeSpin,
        PaidSpin,
        ConsumableSpin
    };

    struct JackpotWinnerInfo
    {
        std::string id;
        std::string villageCaption;
        uint64_t timestamp = 0;
        int32_t jackpot = 0;

        bool IsEmpty() const { return id.empty() && villageCaption.empty(); }
        /// The time doesn't matter.
        bool operator==(const JackpotWinnerInfo& other) const;
    };

    struct SpinResult
    {
        std::vector<Gift> rewards;
        std::vector<Gift> jackpotRewards;
        JackpotWinnerInfo winner;

        /// The server has refused the spin.
        bool IsEmpty() const { return rewards.empty() && jackpotRewards.empty(); }
    };

    RouletteManager(GameProtocol* protocol, network::IPushClient* pushClient);

    // The event. Null while none runs or the castle is too small.

    const EventScheduleInfo* GetPromoInfo() const;
    const RouletteEventTerms* GetTerms() const;
    bool IsActive() const { return GetPromoInfo() != nullptr; }
    std::string GetRouletteEventType() const;
    int GetMultiSpinCount() const;
    bool IsArtifactRewardAvailable() const;

    // What the server has told

    void RequestRouletteInfo();
    bool IsRouletteInfoInited() const { return m_usedFreeSpinCount >= 0 && m_nextFreeSpinTimestamp >= 0; }
    bool IsFreeSpinAvailable() const;
    int GetFreeSpinsLeft() const;
    int64_t GetNextFreeSpinTime() const { return m_nextFreeSpinTimestamp; }
    int GetCurrentJackpot() const { return m_currentJackpot; }
    /// How near the jackpot is.
    uint64_t GetJackPotInterval() const { return m_jackpotProximity; }
    const JackpotWinnerInfo& GetJackpotWinner() const { return m_jackpotWinner; }

    // Spins

    /// Pays and spins, if the player can.
    void CheckAndSpin(int count, SpinType type);
    /// Spins, and leaves the checks to the caller.
    void SpinNTimes(int count, SpinType type);
    /// Credits what was won. The server's answer to a spin has done so already.
    void ReceiveSpinReward(const SpinResult& result);

    /// How many spins are about to be asked for.
    Connectable<int>& GetSpinStartedConnection() { return m_spinStartedSignal; }
    Connectable<const SpinResult&>& GetOnSpinResult() { return m_spinResultSignal; }
    Connectable<int>& GetOnJackpotSumChanged() { return m_jackpotSumSignal; }
    Connectable<const JackpotWinnerInfo&>& GetOnJackpotWinnerChanged() { return m_jackpotWinnerSignal; }
    Connectable<>& GetInfoSignal() { return m_infoSignal; }

private:
    bool PayForSpins(int count);
    void OnGameReady();
    void OnRouletteInfo(const JsonValue& answer);
    void OnSpin(const JsonValue& answer);
    void ReadInfo(const JsonValue& answer);
    void ReadWinner(const JsonValue& owner);
    void ReadJackpotSum(const JsonValue& owner);

    GameProtocol* m_protocol;
    int32_t m_currentJackpot = 0;
    uint64_t m_jackpotProximity = 0;
    int64_t m_nextFreeSpinTimestamp = -1; // -1: not told yet, like the next
    int32_t m_usedFreeSpinCount = -1;
    JackpotWinnerInfo m_jackpotWinner;

    Signal<int> m_spinStartedSignal;
    Signal<const SpinResult&> m_spinResultSignal;
    Signal<int> m_jackpotSumSignal;
    Signal<const JackpotWinnerInfo&> m_jackpotWinnerSignal;
    Signal<> m_infoSignal;
    ConnectionContainer m_connections;
    ScheduleContainer m_infoTimer;
    Subscriptions m_subscriptions;
};
} // namespace rpc

inline rpc::RouletteManager& Roulette()
{
    return *Sl::Get<rpc::RouletteManager>();
}
