#pragma once

#include "account/Account.h"

#include <functional>

class GameProtocol;

/// One of the places that may know an account of the player.
class SyncService
{
public:
    using AccountCallback = std::function<void(Account&)>;

    virtual ~SyncService() = default;

    /// Whether it may be asked now: all but the device's own store need the player's consent.
    virtual bool IsActive() const = 0;
    /// Calls back with the account, at once or later, and again whenever it changes; one of type No means none. False
    /// when it can't be asked for; then nothing is called.
    virtual bool RetrieveAccount(AccountCallback callback) = 0;
    virtual bool StoreAccount(const Account&) { return true; }
    virtual void Clean() {}
    /// "Local", "Google" or "Facebook".
    virtual const char* GetTag() const = 0;
    /// Replaces the value by the proof that the server checks.
    virtual void FillAuthenticationInfo(JVal& value) const = 0;
    /// Has the player sign in; the account callback hears of the result.
    virtual void ManualSignIn() {}

    /// Queues the call that binds the service's account to the village being played; the answer comes under BindIdent.
    void SendAuthenticationInfo(GameProtocol& protocol) const;
    std::string BindIdent() const { return std::string("bind") + GetTag() + "Service"; }
};
