#pragma once

#include "account/SyncService.h"
#include "common/utils/Signals.h"

#include <memory>

/// The platform's half of the Google sign-in. Each function returns false when it can't start anything; else
/// SignInService always hears of the result later.
class ISignInHelper
{
public:
    virtual ~ISignInHelper() = default;
    /// Signs in with the account that the device knows already. Never asks the player.
    virtual bool StartSignIn() = 0;
    virtual bool StartManualSignIn() = 0;
    virtual bool SignOut() = 0;
};

/// The player's Google account. Used only with the player's consent.
class SignInService final : public SyncService
{
public:
    SignInService();
    ~SignInService() override;
    /// The last one made, or null.
    static SignInService* GetInstance();
    /// Sets the platform's half of the sign-in. Call it at library load, before any service is made.
    static void UseHelper(std::unique_ptr<ISignInHelper> helper);

    bool IsActive() const override;
    bool RetrieveAccount(AccountCallback callback) override;
    const char* GetTag() const override { return "Google"; }
    void FillAuthenticationInfo(JVal& value) const override;

    void ManualSignIn() override;
    void Signout();
    bool IsSignedIn() const { return !m_userId.empty(); }
    /// Fired after every sign-in, failed or not, and every sign-out.
    Connectable<>& GetSignInSignal() { return m_signInSignal; }

    // What the platform reports, on the engine thread.
    void OnSignInSucceed(const std::string& userId, const std::string& idToken);
    void OnSignInFailed() { OnSignedOut("sign in failed"); }
    void OnSignout() { OnSignedOut("signed out"); }

private:
    void OnSignedOut(const char* what);
    void Report(Account account);

    AccountCallback m_callback;
    std::string m_userId;
    std::string m_idToken;
    Signal<> m_signInSignal;
};
