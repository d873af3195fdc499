/*
 * Keeps the id and token that the platform reports and passes the news on through signals. A
 * session change makes NotifySessionChangedState request the id of a logged-in player; the answer
 * enters through OnGotId, which also stores it on the device.
 */
#include "account/SocialNetwork.h"

#include "account/GdprManager.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "engine/files/Store.h"
#include "platform/FBEvents.h"
#include "utils/EventBus.h"

namespace
{
constexpr const char* c_category = "Facebook";

std::unique_ptr<SocialNetwork>& Installed()
{
    static auto network = std::make_unique<SocialNetwork>();
    return network;
}
} // namespace

SocialNetwork::SocialNetwork()
    : m_registered(EventBus::Instance()->m_registered.Connect([] { IFBEvents::Instance()->Registration(); }))
{
}

SocialNetwork* SocialNetwork::Instance()
{
    return Installed().get();
}

void SocialNetwork::Install(std::unique_ptr<SocialNetwork> network)
{
    Installed() = std::move(network);
}

void SocialNetwork::SetToken(const std::string& id, const std::string& token)
{
    m_selfId = id;
    m_token = token;
    // Comes last, so that listeners of the id signal can already read the new token.
    OnGotId(id);
}

void SocialNetwork::NotifySessionChangedState()
{
    const bool isLoggedIn = IsLoggedIn();
    LoggerDoLog(ILogger::Info, c_category, "OnSessionChangedState(%s)", isLoggedIn ? "true" : "false");
    if (isLoggedIn)
        RequestId();
    m_sessionSignal.Call(isLoggedIn);
}

void SocialNetwork::OnGotId(const std::string& id)
{
    LoggerDoLog(ILogger::Info, c_category, "the id has arrived");
    // Only the stored id changes here; m_selfId is set by SetToken and SetSelfInfo.
    engine::store::set("fb.id", id);
    engine::store::flush();
    m_idSignal.Call(id);
}

void SocialNetwork::CheckConsent()
{
    // A consent given earlier fires no signal any more, so it is also looked up right after
    // connecting.
    m_consent = Sl::Get<GdprManager>()->GetUpdateSignal().Connect(&OnGotConsent);
    OnGotConsent();
}

/// Starts the app's events if the player has agreed. The signal tells of refusals, too.
void SocialNetwork::OnGotConsent()
{
    if (Sl::Get<GdprManager>()->GetConsent())
        IFBEvents::Instance()->StartApp();
}
