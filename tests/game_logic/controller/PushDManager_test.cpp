#include "game_logic/controller/PushDManager.h"

#include "common/network/PushClientBase.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RulesLib.h"
#include "tests/support/Complaints.h"
#include "tests/support/GameLine.h"
#include "tests/support/Service.h"
#include "utils/EventBus.h"
#include "utils/StatManager.h"
#include "utils/SystemEvents.h"

#include <gtest/gtest.h>
#include <rapidjson/document.h>

using network::IPushClient;
using network::PushCredentials;

namespace
{
struct FakeClient final : network::PushClientBase
{
    void Connect() override { ++connects; }
    bool IsConnected() const override { return connected; }
    void Send(const std::string&) override {}
    using PushClientBase::CallSignalOnConnect;
    using PushClientBase::CallSignalOnDisconnect;
    using PushClientBase::CallSignalOnLogPush;

    bool connected = false;
    int connects = 0;
};

class PushDManagerTest : public testing::Test
{
protected:
    PushDManagerTest()
        : connected(line.Connect()),
          stats(line.protocol.get()),
          events(SystemEvents::create()),
          time(line.protocol.get()),
          manager(line.protocol.get(), &client, events.get(), &stats)
    {
        Exchange(); // what the registration has left in the batch
    }

    static void Load(const char* lib)
    {
        const JsonDocument root = JsonHelper::FromString(lib);
        EventBus::Instance()->m_libLoaded.Call(root);
    }

    /// The calls that arrive from now until everything queued is answered, but for those that keep the line alive.
    std::string Exchange()
    {
        const size_t before = line.server.Calls().size();
        bool answered = false;
        line.protocol->SubscribeToIdent("end", [&](const std::string&, const JsonValue&) { answered = true; });
        line.protocol->AddRequestToBatch("end", "ping", false);
        EXPECT_TRUE(line.Pump([&] { return answered; }));
        std::string sent;
        const auto calls = line.server.Calls();
        for (size_t i = before; i < calls.size(); ++i)
        {
            const std::string& name = calls[i].name;
            sent += name == "ping" ? "" : name + calls[i].args + " ";
        }
        return sent;
    }

    GameLine line;
    bool connected;
    StatManager stats;
    std::shared_ptr<SystemEvents> events;
    Service<TimeManager> time;
    FakeClient client;
    rpc::PushDManager manager;
};
} // namespace

TEST_F(PushDManagerTest, AnnouncesTheCredentialsOfEachTransport)
{
    std::string got;
    const ScopedConnection connection =
        manager.SignalOnCredentials().Connect([&](const std::string& transport, const PushCredentials& credentials) {
            got += transport + "=" + credentials.host + ":" + std::to_string(credentials.port) + " ";
        });
    line.server.SetAnswer("getPushdCredentials",
                          R"({"host":"a","port":null,"websocket":{"host":"wss://b","port":443,"token":"t"}})");
    manager.RequestCredentials();
    EXPECT_EQ(Exchange(), "getPushdCredentials{} ");
    EXPECT_EQ(got, "udp=a:-1 websocket=wss://b:443 ");

    events->SignalAppGoesToBackground().Call();
    EXPECT_EQ(Exchange(), "");
    events->SignalAppGoesToForeground().Call(5);
    EXPECT_EQ(Exchange(), "getPushdCredentials{} ");
}

TEST_F(PushDManagerTest, ReportsAFewTimesAndAddsOneReconnector)
{
    Load(R"({"rule":{"pushd":{"settings":{"minDisconnectTime":2,"maxDisconnectTime":3,"maxConnectStat":1}}}})");
    client.CallSignalOnConnect();
    client.CallSignalOnConnect();
    client.CallSignalOnDisconnect(IPushClient::DisconnectReason::Requested);
    for (int i = 0; i < 5; ++i)
        client.CallSignalOnDisconnect(IPushClient::DisconnectReason::ConnectionClosed);
    const std::string lost = R"(clientStat{"type":".client.pushd.disconnected"} )";
    EXPECT_EQ(Exchange(), R"(clientStat{"type":".client.pushd.connected"} )" + lost + lost + lost);

    // Two seconds and the one that must have passed.
    for (int second = 0; second <= 3; ++second)
    {
        client.Process();
        EXPECT_EQ(client.connects, second == 3 ? 1 : 0);
        engine::clock::advance(1);
    }
}

TEST_F(PushDManagerTest, EchoesPushesWhenTheGameDataAsksForIt)
{
    AllowComplaints("Server time diff not inited");
    const std::shared_ptr<Lib::RulesLib> rules(
        new Lib::RulesLib, +[](Lib::RulesLib* table) { delete table; });
    Lib::Loc::Register<Lib::RulesLib>(rules);
    client.CallSignalOnLogPush("17");
    EXPECT_EQ(Exchange(), "");
    rules->LoadFromJson(JsonHelper::FromString(R"({"rule":{"logPush":1}})"));
    const std::string now = std::to_string(time->GetTime(0));
    client.CallSignalOnLogPush("17");
    EXPECT_EQ(Exchange(), R"(logPush_logPush{"id":"17","time":)" + now + R"(,"comment":"id=17"} )");
}
