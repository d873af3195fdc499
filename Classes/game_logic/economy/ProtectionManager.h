#pragma once

#include "common/utils/Signals.h"
#include "network/Subscriptions.h"

#include <map>

class GameProtocol;

/// Shields, which keep other players from attacking: when each kind can be bought again, and the countdown of the one
/// that runs. Its end comes with the player's record; the home screen hands it in.
class ProtectionManager
{
public:
    explicit ProtectionManager(GameProtocol* protocol);
    ~ProtectionManager();

    /// Asks for the cooldowns.
    void GetProtections();
    /// Checks nothing: that is the shop controller's part.
    void BuyProtection(int protectionId);
    /// Seconds until that kind can be bought again; 0 or less when it can.
    int64_t CheckCooldown(int protectionId) const;

    /// Takes the server time at which the shield ends.
    void SetTimeLeft(int64_t endTime);
    /// Seconds; 0 or less without a shield.
    int64_t GetTimeLeft() const { return int64_t(m_timeLeft); }

    /// The time left was set anew, or has run out.
    Connectable<>& GetNotificationSignal() { return m_notification; }
    /// The same, and each second while a shield runs.
    Connectable<>& GetUpdateSignal() { return m_update; }
    /// The cooldowns have come, also with a purchase.
    Connectable<>& GetProtectionsGotSignal() { return m_protectionsGot; }
    Connectable<>& GetProtectionBoughtSignal() { return m_protectionBought; }

private:
    void OnGetProtections(const JsonValue& result);
    /// True when no shield runs any more.
    bool CountDown(float elapsed);

    GameProtocol* m_protocol;
    double m_timeLeft = 0;
    std::map<int, int64_t> m_cooldowns; // server time by kind

    Signal<> m_notification;
    Signal<> m_update;
    Signal<> m_protectionsGot;
    Signal<> m_protectionBought;
    Subscriptions m_subscriptions;
};
