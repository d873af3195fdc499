#pragma once

#include "common/utils/Json.h"
#include "common/utils/Signals.h"
#include "network/PushSubscriptions.h"
#include "network/Subscriptions.h"

#include <string>

/// An attack on the village, as its owner is told of it.
struct OnlineAssaultInfo
{
    void FromJson(const JsonValue& value);

    int32_t time = 0; // seconds that it still lasts
    std::string villageCaption;
    std::string allianceTitle;
    int32_t level = 0;
};

/// Follows an attack on the village while the player is online.
class OnlineAssaultManager
{
public:
    OnlineAssaultManager(GameProtocol* protocol, network::IPushClient* pushClient);

    /// Asks the server whether the village is under attack now.
    void GetBattleActive();
    /// Counts down, once a frame.
    void Update(float dt);

    bool IsOnlineAssaultInProgress() const { return m_timeLeft > 0; }
    /// Whole seconds.
    int64_t GetOnlineAssaultTimeLeft() const { return int64_t(m_timeLeft); }

    /// Fired when an attack on the village starts, and when the home scene is entered during one.
    Connectable<OnlineAssaultInfo>& GetSignalOnlineAssaultStart() { return m_started; }
    Connectable<>& GetSignalOnlineAssaultInProgress() { return m_progressed; }
    Connectable<>& GetSignalOnlineAssaultEnd() { return m_ended; }

private:
    void OnGetBattleActive(const JsonValue& answer);
    void OnOnlineAssaultStart(const JsonValue& body);
    void OnOnlineAssaultInProgress(const JsonValue& body);
    void OnOnlineAssaultEnd();

    GameProtocol* m_protocol;
    OnlineAssaultInfo m_info;  // the last attack
    float m_timeLeft = 0;      // seconds
    uint64_t m_startHeard = 0; // the first call whose answer will know of the attack
    Signal<OnlineAssaultInfo> m_started;
    Signal<> m_progressed;
    Signal<> m_ended;
    ScopedConnection m_homeReady;
    Subscriptions m_answers;
    PushSubscriptions m_pushes;
};
