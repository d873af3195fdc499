/*
 * Reports the player's Facebook login as an Account through a stored callback. A request by
 * RetrieveAccount and the network's id signal both end in OnStatusChanged, which reads the present
 * login and skips an id it has already reported. Resetting m_reportedId therefore forces the next
 * report.
 */
#include "account/FacebookService.h"

#include "account/GdprManager.h"
#include "account/SocialNetwork.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "utils/JsonArgs.h"

namespace
{
constexpr const char* c_category = "FacebookService";
}

FacebookService::FacebookService()
    : m_idConnection(SocialNetwork::Instance()->GetIdSignal().Connect([this](const auto&) { OnStatusChanged(); }))
{
}

bool FacebookService::IsActive() const
{
    return Sl::Get<GdprManager>()->GetConsent();
}

bool FacebookService::RetrieveAccount(AccountCallback callback)
{
    m_callback = std::move(callback);
    // A new callback must get its answer even if the same id went to the one before. The callback
    // stays stored, so later changes of the id reach it too.
    m_reportedId.reset();
    OnStatusChanged();
    return true;
}

void FacebookService::OnStatusChanged()
{
    LoggerDoLog(ILogger::Debug, c_category, "retrieve account");
    Account account;
    if (IsLoggedIn())
    {
        const SocialNetwork& network = *SocialNetwork::Instance();
        // An empty optional equals no string, not even an empty one, so the first report after a
        // reset gets through.
        if (m_reportedId == network.GetSelfId())
            return LoggerDoLog(ILogger::Debug, c_category, "same fb id");
        m_reportedId = network.GetSelfId();
        account.userId = network.GetSelfId();
        account.token = network.GetToken();
        // Logged in but still without an id counts as no account.
        account.type = account.userId.empty() ? Account::No : Account::Facebook;
    }
    else
    {
        LoggerDoLog(ILogger::Debug, c_category, "not logged in");
        m_reportedId.reset();
    }
    // When nobody is logged in, the callback gets a blank account of type No.
    if (m_callback)
        m_callback(account);
}

void FacebookService::FillAuthenticationInfo(JVal& value) const
{
    const SocialNetwork& network = *SocialNetwork::Instance();
    value = JVal(Args{{"facebook", Args{{"token", network.GetToken()}}}, {"externalUserId", network.GetSelfId()}});
}

void FacebookService::ManualSignIn()
{
    m_reportedId.reset(); // the same account is news when its token is
    SocialNetwork::Instance()->Login();
}

bool FacebookService::IsLoggedIn() const
{
    return SocialNetwork::Instance()->IsLoggedIn();
}

void FacebookService::Logout()
{
    m_reportedId.reset();
    SocialNetwork::Instance()->Logout();
}
