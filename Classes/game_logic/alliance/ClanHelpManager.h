#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/alliance/ClanHelpRequest.h"
#include "game_logic/chat/UnreadCounter.h"
#include "game_logic/gamelib/GameLibListener.h"
#include "network/Orders.h"
#include "network/PushSubscriptions.h"
#include "network/Subscriptions.h"

#include <deque>
#include <map>
#include <memory>

class ChatMessageRequest;

/// Units that the members of an alliance give each other: who asks for some, and what the player has received.
class ClanHelpManager final : public GameLibListener
{
public:
    using Request = std::shared_ptr<ClanHelpRequest>;
    using UnitAmounts = std::map<int, int>; // by type

    ClanHelpManager(GameProtocol* protocol, network::IPushClient* pushClient);
    ~ClanHelpManager() override;

    void OnGotLibData(const JsonValue& root) override;

    // Requests

    void RpcGetHelpRequests();
    /// The oldest first.
    const std::deque<Request>& GetRequests() const { return m_requests; }
    /// Forgets the requests; the received units and the cooldown stay.
    void Clear();
    /// Fires the requests' signal in a moment, once for all who ask until then.
    void UpdateRequests();
    /// Expands or collapses the card of a member's request. At most one card is expanded.
    void ToggleRequest(const std::string& userId, bool expanded);
    int GetUnreadMsgCount() const { return m_unread.Get(); }
    void MarkAllAsRead();

    // The cards that show requests in the chat

    /// A card of the pool or a new one, retained for the caller; null when none can be made.
    ChatMessageRequest* GetRequestCCB();
    /// Takes a card back, with the caller's reference. Null changes nothing.
    void StoreRequestCCB(ChatMessageRequest* card);
    /// The height of a card in that state, in pixels.
    float GetRequestItemSize(ClanHelpRequest::RequestState state);

    // Asking

    /// The request comes back by push. Skipping the cooldown costs premium currency.
    void RpcSendRequest(const std::string& message, bool skipCooldown);
    void RpcGetRequestCooldown();
    void SkipRequestCooldown();
    bool IsRequestCdActive() const;
    /// The end of the cooldown, in server time.
    int64_t GetRequestCooldown() const { return m_cooldownEnd; }
    /// The cooldown's whole length, in seconds.
    int64_t GetRequestPeriod() const { return m_cooldown; }
    /// The premium currency that skipping the rest of the cooldown costs.
    int64_t GetRequestCost() const;

    // Giving

    /// Takes the units out of the army; false when it lacks them. The caller books them in the request's record.
    bool GiveUnit(const std::string& userId, int unitType, int amount, int armyId);

    // Received units. Capacities are in slots.

    void RpcGetClanUnits();
    const std::vector<std::shared_ptr<ClanHelpUnit>>& GetUnits() const { return m_units; }
    void AddClanUnits(uint64_t typeId, uint64_t level, uint64_t amount);
    uint64_t GetClanArmySlots() const;
    /// The capacity of the player's clan hall; 0 without one.
    uint64_t GetCapacity() const;
    uint64_t GetCapacityForLevel(uint64_t level) const;
    uint64_t GetMaxCapacity() const;
    bool IsClanHallFull() const { return GetClanArmySlots() >= GetCapacity(); }
    /// Turns announcements of arriving units on or off. Units that came while they were off are announced later.
    void EnableNotifications(bool enabled);

    // Signals

    Connectable<>& GetUpdateRequestsSignal() { return m_requestsUpdated; }
    Connectable<const Request&>& GetRequestChangedSignal() { return m_requestChanged; }
    Connectable<>& GetUpdateUnitsSignal() { return m_unitsUpdated; }
    /// Fired when the server has accepted units that the player gave.
    Connectable<const UnitAmounts&>& GetUnitsDotatedConnection() { return m_unitsDonated; }
    /// Fired when the server has refused units that the player gave. They are back in the army then.
    Connectable<const UnitAmounts&>& GetRevertToGiveSignal() { return m_revertToGive; }
    /// Fired after each answer to units that the player gave, accepted or refused.
    Connectable<>& GetSignalOnGiveUnits() { return m_giveAnswered; }

private:
    Request FindRequest(const std::string& userId) const;
    void OnGotRequests(const JsonValue& answer);
    void StoreRequestMessage(const JsonValue& value);
    void ChangeRequestMessage(const JsonValue& body);
    void RemoveRequestMessage(const JsonValue& body);
    void ArrangeRequests();
    bool IsExpired(const ClanHelpRequest& request) const;
    void UpdateRequestLiveTimeout();
    void ReleaseCards();

    void OnGotUnits(const JsonValue& answer);
    void OnGotGiveUnitsResponse(const JsonValue& answer);
    void RevertGive(const JsonValue& answer, const UnitAmounts& amounts);
    void ScheduleNotifications();
    void ShowNotification(uint64_t typeId);

    GameProtocol* m_protocol;
    Orders m_orders{m_protocol};

    int64_t m_cooldown = 0;                    // seconds
    int64_t m_expireTime = 0;                  // seconds that a request lives
    float m_notificationDelay = 1;             // seconds
    std::map<uint64_t, uint64_t> m_capacities; // by the clan hall's level

    std::deque<Request> m_requests;
    std::string m_toggledUser; // whose card is expanded; outlives the list
    int64_t m_cooldownEnd = 0;
    UnreadCounter m_unread;
    std::vector<ChatMessageRequest*> m_cards; // retained
    std::map<ClanHelpRequest::RequestState, float> m_cardHeights;

    std::vector<std::shared_ptr<ClanHelpUnit>> m_units;
    std::map<uint64_t, uint64_t> m_unannounced; // amounts by type
    bool m_notificationsEnabled = false;

    Signal<> m_requestsUpdated;
    Signal<const Request&> m_requestChanged;
    Signal<> m_unitsUpdated;
    Signal<const UnitAmounts&> m_unitsDonated;
    Signal<const UnitAmounts&> m_revertToGive;
    Signal<> m_giveAnswered;

    Subscriptions m_answers;
    PushSubscriptions m_pushes;
};

inline ClanHelpManager& ClanHelp()
{
    return *Sl::Get<ClanHelpManager>();
}
