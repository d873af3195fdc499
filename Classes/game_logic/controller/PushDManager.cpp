/*
 * Fetches the credentials for the push channels from the game server, passes them on by signal and
 * watches the push client's connection. A request goes out when the game syncs or returns to the
 * foreground, and its answer is split into one signal for each channel. Connects and disconnects
 * are reported within a budget, and the first of either gives the client its extension for
 * connecting anew. The data library can replace the built-in waits and budgets, so the waits must
 * arrive before that first event to have an effect.
 */
#include "game_logic/controller/PushDManager.h"

#include "common/network/PushExtensions.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/GameLibListener.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RulesLib.h"
#include "network/GameProtocol.h"
#include "platform/DeviceInfoManager.h"
#include "utils/JsonArgs.h"
#include "utils/StatManager.h"
#include "utils/SystemEvents.h"

#include <rapidjson/document.h>

namespace rpc
{
using network::IPushClient;
using network::PushCredentials;

// Holds the subscriptions and the settings. The client and the statistics are used without a check
// and must exist, while the system events may be null.
class PushDManager::Impl final : public GameLibListener
{
public:
    Impl(GameProtocol* protocol, IPushClient* client, SystemEvents* events, StatManager* stats);

    void RequestCredentials();
    Connectable<const std::string&, const PushCredentials&>& SignalOnCredentials() { return m_onCredentials; }

private:
    void OnGotLibData(const JsonValue& root) override;
    void OnCredentials(const JsonValue& result);
    void OnClientConnected();
    void OnClientDisconnected(IPushClient::DisconnectReason reason);
    void OnAppForeground();
    void LogPush(const std::string& id);
    void ReportOnce(int& budget, const char* event);
    void AddDisconnectExtensionIfNeeded();

    // Seconds of the wait before connecting anew; the upper bound is excluded.
    int m_minDisconnectTime = 10;
    int m_maxDisconnectTime = 30;
    // Events that may still be reported.
    int m_maxDisconnectStat = 3;
    int m_maxConnectStat = 3;

    GameProtocol* m_protocol;
    Signal<const std::string&, const PushCredentials&> m_onCredentials;
    IPushClient* m_client;
    ConnectionContainer m_connections;
    // Set at the first connect or disconnect and not reset, so the client gets a single extension
    // however often the line drops.
    bool m_extensionAdded = false;
    StatManager* m_stats;
};

namespace
{
// Serves both channels, since the server describes each with the same four fields.
PushCredentials ReadCredentials(const JsonValue& value)
{
    PushCredentials credentials;
    JsonHelper::ReadString(value, "host", credentials.host);
    JsonHelper::ReadString(value, "token", credentials.token);
    JsonHelper::ReadString(value, "networkIdent", credentials.networkIdent);
    JsonHelper::ReadInt(value, "port", credentials.port);
    return credentials;
}
} // namespace

PushDManager::Impl::Impl(GameProtocol* protocol, IPushClient* client, SystemEvents* events, StatManager* stats)
    : m_protocol(protocol),
      m_client(client),
      m_stats(stats)
{
    m_protocol->SubscribeToIdent("push",
                                 [this](const std::string&, const JsonValue& result) { OnCredentials(result); });
    m_connections.AddConnection(client->GetSignalOnConnect().Connect([this] { OnClientConnected(); }));
    // Without system events the credentials are simply not renewed when the app comes to the
    // foreground.
    if (events)
        m_connections.AddConnection(events->OnAppGoesToForeground().Connect([this](long) { OnAppForeground(); }));
    m_connections.AddConnection(client->GetSignalOnDisconnect().Connect(
        [this](IPushClient::DisconnectReason reason) { OnClientDisconnected(reason); }));
    m_connections.AddConnection(client->GetSignalOnLogPush().Connect([this](const std::string& id) { LogPush(id); }));
}

void PushDManager::Impl::RequestCredentials()
{
    // Only queues the call. The answer comes back under "push" and reaches OnCredentials through
    // the constructor's subscription.
    m_protocol->AddRequestToBatch("push", "getPushdCredentials", false);
}

void PushDManager::Impl::OnCredentials(const JsonValue& result)
{
    // The UDP fields lie at the top level of the answer, those of the websocket in an object of
    // their own. {"host": ..., "websocket": {"host": ...}} gives two signals, "udp" first, and
    // without the inner object only that one.
    m_onCredentials.Call("udp", ReadCredentials(result));
    JsonHelper::DoForVal(result, "websocket",
                         [this](const JsonValue& value) { m_onCredentials.Call("websocket", ReadCredentials(value)); });
}

void PushDManager::Impl::OnClientConnected()
{
    ReportOnce(m_maxConnectStat, "pushd.connected");
    AddDisconnectExtensionIfNeeded();
}

void PushDManager::Impl::OnClientDisconnected(IPushClient::DisconnectReason reason)
{
    // Only a closed connection is worth a report, but the extension is needed whatever the reason
    // was.
    if (reason == IPushClient::DisconnectReason::ConnectionClosed)
        ReportOnce(m_maxDisconnectStat, "pushd.disconnected");
    AddDisconnectExtensionIfNeeded();
}

// Reports as often as the budget allows, not just once. With 3 left, three events are sent and the
// fourth is dropped. Connects and disconnects have separate budgets, so one can't use up the
// other's.
void PushDManager::Impl::ReportOnce(int& budget, const char* event)
{
    if (budget <= 0)
        return;
    --budget;
    m_stats->Event(event, DeviceInfoManager::Instance().GetIps(), ".client.");
}

void PushDManager::Impl::AddDisconnectExtensionIfNeeded()
{
    if (m_extensionAdded)
        return;
    m_extensionAdded = true;
    // The waits are copied at this moment, so library data that arrives later doesn't alter the
    // extension. Both settings must lie within 0 to 65535 to survive the cast.
    m_client->AddExtension(std::make_unique<network::DisconnectExtension>(*m_client, uint16_t(m_minDisconnectTime),
                                                                          uint16_t(m_maxDisconnectTime)));
}

void PushDManager::Impl::OnAppForeground()
{
    // Credentials are asked for only while the protocol's status is Ok.
    if (m_protocol->GetStatus().code == GameProtocol::StatusCode::Ok)
        RequestCredentials();
}

void PushDManager::Impl::LogPush(const std::string& id)
{
    // Logging is off until the rules are loaded and switch it on, and pushes that arrive before
    // then are not logged later.
    const Lib::RulesLib* rules = Lib::Loc::Get<Lib::RulesLib>();
    if (!rules || !rules->IsLogPush())
        return;
    m_protocol->AddRequestToBatch(
        Args{{"id", id}, {"time", Sl::Get<TimeManager>()->GetTime(0)}, {"comment", "id=" + id}}, "logPush_logPush",
        "logPush_logPush", false);
}

void PushDManager::Impl::OnGotLibData(const JsonValue& root)
{
    // The settings lie under "rule", "pushd", "settings". If only "minDisconnectTime" is given
    // there, the other three keep their values. A budget that is given replaces what is left: with
    // 1 of 3 remaining, a 5 allows five more reports.
    const JsonValue& pushd = JsonHelper::GetValue(JsonHelper::GetValue(root, "rule"), "pushd");
    const JsonValue& settings = JsonHelper::GetValue(pushd, "settings");
    JsonHelper::ReadInt(settings, "minDisconnectTime", m_minDisconnectTime);
    JsonHelper::ReadInt(settings, "maxDisconnectTime", m_maxDisconnectTime);
    JsonHelper::ReadInt(settings, "maxDisconnectStat", m_maxDisconnectStat);
    JsonHelper::ReadInt(settings, "maxConnectStat", m_maxConnectStat);
}

PushDManager::PushDManager(GameProtocol* protocol, IPushClient* client, SystemEvents* events, StatManager* stats)
    : m_impl(std::make_unique<Impl>(protocol, client, events, stats))
{
}

// Defined here because destroying the implementation needs its complete type, which only this file
// knows.
PushDManager::~PushDManager() = default;

void PushDManager::RequestCredentials()
{
    m_impl->RequestCredentials();
}

Connectable<const std::string&, const PushCredentials&>& PushDManager::SignalOnCredentials()
{
    return m_impl->SignalOnCredentials();
}
} // namespace rpc

GAME_MANAGER_MADE_BY(rpc::PushDManager, [] {
    return std::make_shared<rpc::PushDManager>(wiring::Protocol(), Sl::Get<network::IPushClient>(),
                                               Sl::Get<SystemEvents>(), gc()->GetStatManager());
});
// Looks the manager up at the time of the sync instead of holding on to it.
GAME_SYNC(PushChannel, [] { Sl::Get<rpc::PushDManager>()->RequestCredentials(); });
