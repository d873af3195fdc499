/*
 * Drives the push client against the test server, from the login over a broken connection to
 * single messages. The fixture first fetches push credentials through the game protocol, then
 * turns the client's signals into words appended to one string, so that a test can compare both
 * what happened and in which order. Nothing moves unless Pump is called. The last test needs no
 * connection and hands its texts straight to the client.
 */
#include "network/WSClient.h"

#include "common/network/PushExtensions.h"
#include "common/utils/JsonHelper.h"
#include "engine/base/FunctionQueue.h"
#include "tests/support/GameLine.h"

#include <gtest/gtest.h>
#include <rapidjson/document.h>

using network::IPushClient;
using server::Fault;

namespace
{
class WSClientTest : public testing::Test
{
protected:
    WSClientTest() : client(network::WSClient::create())
    {
        line.StartClient();
        // Has to be subscribed before the request below is pumped, since its answer fills the
        // credentials that the tests hand to the client.
        line.protocol->SubscribeToIdent("push", [this](const std::string&, const JsonValue& result) {
            const JsonValue& socket = JsonHelper::GetValue(result, "websocket");
            JsonHelper::ReadString(socket, "host", credentials.host);
            JsonHelper::ReadString(socket, "token", credentials.token);
            JsonHelper::ReadString(socket, "networkIdent", credentials.networkIdent);
            JsonHelper::ReadInt(socket, "port", credentials.port);
        });
        EXPECT_TRUE(line.Connect());
        line.protocol->AddRequestToBatch("push", "getPushdCredentials", false);
        // A positive port is the sign that the answer has arrived and been read.
        EXPECT_TRUE(line.Pump([&] { return credentials.port > 0; }));

        connections.AddConnection(client->GetSignalOnConnect().Connect([this] { events += "open "; }));
        connections.AddConnection(client->GetSignalOnDisconnect().Connect([this](IPushClient::DisconnectReason reason) {
            events += reason == IPushClient::DisconnectReason::Requested ? "requested " : "closed ";
        }));
        connections.AddConnection(
            client->GetSignalOnLogPush().Connect([this](const std::string& id) { events += "id:" + id + " "; }));
        connections.AddConnection(client->GetSignalForIdent("clover.found").Connect([this](const JsonValue& body) {
            events += "clover" + JsonHelper::AsString(body) + " ";
        }));
    }

    // Turns the clock, the client and the posted functions one step at a time until done() holds.
    // The clock moves by 0.01 a step, so waiting inside the client passes without real delays of
    // that length.
    template <class Done>
    bool Pump(Done done)
    {
        return PumpUntil(
            [this] {
                engine::clock::advance(0.01);
                client->Process();
                engine::runPostedFunctions();
            },
            done);
    }

    GameLine line;
    network::PushCredentials credentials;
    std::unique_ptr<network::WSClient> client;
    std::string events;
    // Declared last and therefore destroyed first, while the string and the client that the slots
    // refer to still exist.
    ConnectionContainer connections;
};
} // namespace

TEST_F(WSClientTest, DispatchesWhatTheServerPushes)
{
    client->SetCredentials(credentials);
    client->Connect();
    // Connect merely starts the attempt; the connection stands after some pumping.
    EXPECT_FALSE(client->IsConnected());
    ASSERT_TRUE(Pump([&] { return line.server.PushConnections() == 1; })); // counts those who said who they are
    EXPECT_TRUE(client->IsConnected());
    client->Connect(); // changes nothing

    events.clear();
    EXPECT_TRUE(line.server.Push("unknown", "1"));
    EXPECT_TRUE(line.server.Push("clover.found", R"({"typeId":1})", CredentialsManager::Instance()->GetUserId()));
    ASSERT_TRUE(Pump([&] { return events.find("clover") != std::string::npos; }));
    // Comparing up to the end of the string also shows that the body was delivered once and that
    // nothing came after it.
    EXPECT_EQ(events.substr(events.find("clover")), R"(clover{"typeId":1} )");
    // Two colons come from the "id:" words of both pushes, the third from {"typeId":1}. The push
    // of unknown type thus still reports its id.
    EXPECT_EQ(std::count(events.begin(), events.end(), ':'), 3); // two ids

    events.clear();
    client->Disconnect();
    ASSERT_TRUE(Pump([&] { return events.find("closed") != std::string::npos; }));
    // One disconnect gives two signals: first the request, then the actual end.
    EXPECT_EQ(events, "requested closed ");
    EXPECT_EQ(line.log.Count(credentials.token), 0);
}

TEST_F(WSClientTest, ComesBackWheneverItIsLost)
{
    client->AddExtension(std::make_unique<network::DisconnectExtension>(*client, 1, 3));
    client->SetCredentials(credentials);
    // The fault stays until Heal, so the client has to open and lose its connection three times in
    // a row before it may succeed.
    line.server.FailNext(Fault::DyingPush);
    client->Connect();
    ASSERT_TRUE(Pump([&] { return events.find("open closed open closed open closed ") != std::string::npos; }));
    line.server.Heal();
    ASSERT_TRUE(Pump([&] { return line.server.PushConnections() == 1; }));

    // Without a port nobody is reached, which ends like a lost connection.
    client->Disconnect();
    // Both ends must have let go before the events are cleared, or a late "closed" of the old
    // connection would be taken for that of the next attempt.
    ASSERT_TRUE(Pump([&] { return !client->IsConnected() && line.server.PushConnections() == 0; }));
    events.clear();
    client->SetCredentials({credentials.host, credentials.token, credentials.networkIdent, -1});
    client->Connect();
    ASSERT_TRUE(Pump([&] { return events.find("closed") != std::string::npos; }));
    EXPECT_EQ(events.find("open"), std::string::npos);
}

TEST(WSClient, ReadsMessagesAsTheyCome)
{
    // The id is reported before the body, as in "42 {} ". An id without a type is enough for the
    // first signal, while the second needs the subscribed type and a body. With a null id and a
    // null body just one "null " appears, so one of the two signals stays silent.
    const struct
    {
        const char* text;
        const char* events;
    } cases[] = {
        {R"({"result":{"id":42,"type":"t","body":{}}})", "42 {} "},
        {R"({"result":{"id":"a1"}})", "a1 "},
        {R"({"result":{"id":null,"type":"t","body":null}})", "null "},
        {R"({"result":{"type":"other","body":1}})", ""},
        {R"({"result":{"type":"t"}})", ""},
        {"[1,2]", ""},
        {"{}", ""},
        {"5", ""},
        {"{\"result\":", ""},
    };
    LogCapture log;
    const auto client = network::WSClient::create();
    std::string events;
    const ScopedConnection ids =
        client->GetSignalOnLogPush().Connect([&](const std::string& id) { events += id + " "; });
    const ScopedConnection bodies = client->GetSignalForIdent("t").Connect(
        [&](const JsonValue& body) { events += JsonHelper::AsString(body) + " "; });
    for (const auto& item : cases)
    {
        events.clear();
        client->DispatchMessage(item.text);
        EXPECT_EQ(events, item.events) << item.text;
    }
    // Nine texts leave two such lines, so a message that yields no event is not necessarily logged
    // as unreadable.
    EXPECT_EQ(log.Count("cannot parse"), 2);
}
