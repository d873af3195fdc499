/*
 * Turns the platform's Google sign-in into accounts for whoever called RetrieveAccount. Requests
 * go out through the installed helper, and its results come back through OnSignInSucceed and
 * OnSignedOut, which both end in Report. The callback stays stored, so a later manual sign-in or
 * sign-out reaches the same listener. The id and token of the last success form the proof.
 */
#include "account/SignInService.h"

#include "account/GdprManager.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "utils/JsonArgs.h"

namespace
{
constexpr const char* c_category = "SignInServiceJni";

SignInService* s_instance = nullptr;

std::unique_ptr<ISignInHelper>& Helper()
{
    // Built on first use, so UseHelper may run at library load whatever the order in which other
    // statics are initialized.
    static std::unique_ptr<ISignInHelper> helper;
    return helper;
}
} // namespace

SignInService::SignInService()
{
    s_instance = this;
    LoggerDoLog(ILogger::Info, c_category, "created");
}

SignInService::~SignInService()
{
    // A newer service may have taken the place already, and its pointer must survive.
    if (s_instance == this)
        s_instance = nullptr;
}

SignInService* SignInService::GetInstance()
{
    return s_instance;
}

void SignInService::UseHelper(std::unique_ptr<ISignInHelper> helper)
{
    Helper() = std::move(helper);
}

bool SignInService::IsActive() const
{
    return Sl::Get<GdprManager>()->GetConsent();
}

bool SignInService::RetrieveAccount(AccountCallback callback)
{
    m_callback = std::move(callback);
    LoggerDoLog(ILogger::Info, c_category, "getting accounts");
    // On false nothing has been started, but the callback stays stored for a later manual sign-in.
    return Helper() && Helper()->StartSignIn();
}

void SignInService::ManualSignIn()
{
    LoggerDoLog(ILogger::Info, c_category, "signing in");
    if (!IsActive())
    {
        LoggerDoLog(ILogger::Info, c_category, "not active, will not sign in");
        return;
    }
    // Who waits for the result must not wait for ever.
    if (!Helper() || !Helper()->StartManualSignIn())
        OnSignInFailed();
}

void SignInService::Signout()
{
    LoggerDoLog(ILogger::Info, c_category, "signing out");
    if (Helper())
        Helper()->SignOut();
}

void SignInService::FillAuthenticationInfo(JVal& value) const
{
    value = JVal(Args{{"google", Args{{"idToken", m_idToken}}}, {"externalUserId", m_userId}});
}

void SignInService::OnSignInSucceed(const std::string& userId, const std::string& idToken)
{
    LoggerDoLog(ILogger::Info, c_category, "sign in succeed");
    m_userId = userId;
    m_idToken = idToken;
    Report({userId, idToken, "", userId.empty() ? Account::No : Account::GoogleSignIn, {}});
}

void SignInService::OnSignedOut(const char* what)
{
    LoggerDoLog(ILogger::Info, c_category, "%s", what);
    m_userId.clear();
    m_idToken.clear();
    Report({});
}

void SignInService::Report(Account account)
{
    // The callback comes first, so listeners of the signal find the account already delivered.
    if (m_callback)
        m_callback(account);
    m_signInSignal.Call();
}
