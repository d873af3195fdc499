#pragma once

#include "account/SyncService.h"
#include "common/utils/Signals.h"
#include "network/AccountSync.h"

#include <map>
#include <memory>
#include <vector>

class FacebookService;
class GameProtocol;

/// Finds out which villages the player can reach, lets him choose between several, logs in, and binds external
/// accounts to the village he plays. Lives as long as the process.
class SyncServiceManager final : public IAccountSync
{
public:
    /// Carries two villages and two functions: the first keeps the first village, the second the other one.
    using MismatchSignal =
        SafeSignal<const VillageSyncData&, const VillageSyncData&, std::function<void()>, std::function<void()>>;

    explicit SyncServiceManager(GameProtocol* protocol);

    /// Asks every service for its account and the server for the village behind it. Needs the player's consent.
    void FetchAccounts();
    /// Logs in, registers a new player or lets him choose a village, once the server has answered about all accounts.
    void InitUser() override;
    void OnRegisteredNew(const std::string& userId, const std::string& token, const std::string& password) override;
    void OnLoggedIn() override;
    void OnGameReady();

    /// The player has to choose between two villages.
    Connectable<const VillageSyncData&, const VillageSyncData&, std::function<void()>, std::function<void()>>&
    GetExtAuthMismatchSignal()
    {
        return m_mismatch;
    }

    /// Looks for the player's accounts anew, for a game that loads afresh.
    void Reset();
    /// Forgets the player on this device.
    void Purge();

private:
    enum class State
    {
        NoInfo,
        FetchInProgress,
        CheckInProgress,
        Ready
    };

    struct ServiceInfo
    {
        std::shared_ptr<SyncService> service;
        State state = State::NoInfo;
        Account account;

        void Clear();
    };

    // One service's account.
    void FetchAccount(ServiceInfo& info);
    void RefreshAccount(ServiceInfo& info);
    void OnAccount(ServiceInfo& info, const Account& account);
    void CheckAccount(ServiceInfo& info);
    void OnCheckLocal(ServiceInfo& info, const JsonValue& answer);
    void OnCheckExternal(ServiceInfo& info, const JsonValue& answer);
    bool IsWaitingForCheckAuthResponse() const;

    // The choice.
    void GatherAccounts();
    void ResolveAccounts(const std::string& rejectedUserId);
    void Login(const Account& account);
    void LoginLocal(const Account& account);
    void GoOn();
    void LoginExternal(const Account& account);
    void OnAuthResponse(const JsonValue& answer, const Account& account);
    void OnVillageLocked(const Account& account);
    void LoginAsStoredOrNew();

    void Bind(ServiceInfo& info);
    void OnCannotBeBound(ServiceInfo& info);
    void LogOutOfFacebook(ServiceInfo& info);
    ServiceInfo& Local() { return m_services.front(); }
    ServiceInfo* FindByType(Account::Type type);

    void Postpone(const std::string& id);
    bool IsPostponed(const std::string& id) const;

    GameProtocol* m_protocol;
    std::shared_ptr<FacebookService> m_facebook; // one of the services
    std::vector<ServiceInfo> m_services;         // never changes its length; the local one is first
    std::vector<Account> m_gathered;             // best first
    std::string m_chosenVillage;                 // by the player; counts until the game has loaded it
    std::map<std::string, int64_t> m_postponed;  // external user or village ids, and until when (server time)

    bool m_isIn = false; // since the last start or full recovery the player has logged in

    SafeSignal<> m_checked; // a service has no account, or the server has answered about it
    SafeSignal<> m_loggedIn;
    MismatchSignal m_mismatch;
    ScopedConnection m_waiting;       // InitUser until all checks are back
    ScopedConnection m_registration;  // until the new player has logged in
    ScopedConnection m_lockedVillage; // until the player can be told
    ScopedConnection m_gameReady;
};
