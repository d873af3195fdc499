/*
 * Checks the push client in two ways. The extensions and the dispatch by type run on a fake
 * client, with a stopped clock that moves one second a frame, so long waits take no real time. The
 * real client talks to datagram sockets on the loopback interface, where one peer plays the server
 * and another a stranger. There the token in a message decides whom the client listens to and
 * where it sends next.
 */
#include "common/network/Push.h"

#include "common/network/PushExtensions.h"
#include "common/utils/JsonHelper.h"
#include "engine/base/Clock.h"
#include "tests/support/Complaints.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Pump.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <rapidjson/document.h>
#include <sys/socket.h>
#include <unistd.h>

namespace
{
// Counts the attempts to connect but doesn't become connected by them; the test sets the flag
// itself. CallSignalForIdent is made public so that messages can be fed in directly.
struct FakeClient final : network::PushClientBase
{
    void Connect() override { ++connects; }
    bool IsConnected() const override { return connected; }
    void Send(const std::string&) override {}
    using PushClientBase::CallSignalForIdent;

    bool connected = false;
    int connects = 0;
};

class PushExtensions : public testing::Test
{
protected:
    PushExtensions() { engine::clock::stopAt(1'000'000'000'000'000); }
    ~PushExtensions() override { engine::clock::use({}); }

    /// Runs one frame a second and returns after how many of them the count changed.
    int SecondsUntilChange(const int& count)
    {
        // Process runs before the clock moves, so a change in the first frame gives 0 and one
        // after ten steps gives 10. The clock isn't moved after the change, so the next call
        // counts from that same moment. After 100 frames without a change the result is -1.
        const int before = count;
        for (int second = 0; second < 100; ++second)
        {
            client.Process();
            if (count != before)
                return second;
            engine::clock::advance(1);
        }
        return -1;
    }

    FakeClient client;
};

/// A datagram socket of the server's side.
class Peer
{
public:
    Peer()
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof(address);
        m_socket = socket(AF_INET, SOCK_DGRAM, 0);
        EXPECT_EQ(bind(m_socket, reinterpret_cast<sockaddr*>(&address), size), 0);
        EXPECT_EQ(getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size), 0);
        port = ntohs(address.sin_port);
    }
    ~Peer() { close(m_socket); }

    /// What has arrived; remembers who sent it.
    std::string Receive()
    {
        // Doesn't block: an empty text means that nothing has arrived, or that the datagram itself
        // was empty. Content beyond 2048 bytes is cut off.
        char buffer[2048];
        socklen_t size = sizeof(client);
        const ssize_t count =
            recvfrom(m_socket, buffer, sizeof(buffer), MSG_DONTWAIT, reinterpret_cast<sockaddr*>(&client), &size);
        return count > 0 ? std::string(buffer, size_t(count)) : "";
    }
    void Send(const std::string& bytes)
    {
        // Goes to whoever was heard last, so a peer that has received nothing yet needs its client
        // address set by hand.
        sendto(m_socket, bytes.data(), bytes.size(), 0, reinterpret_cast<sockaddr*>(&client), sizeof(client));
    }

    int port;
    sockaddr_in client{};

private:
    int m_socket;
};
} // namespace

TEST_F(PushExtensions, ReconnectsAfterARandomWaitEachTime)
{
    client.AddExtension(std::make_unique<network::DisconnectExtension>(client, 10, 30));
    for (int attempt = 0; attempt < 20; ++attempt)
    {
        const int waited = SecondsUntilChange(client.connects);
        EXPECT_GE(waited, 10);
        // One second above the longest wait asked for, as time moves in whole seconds here.
        EXPECT_LE(waited, 31);
    }
    // While connected, 100 frames must pass without another attempt.
    client.connected = true;
    EXPECT_EQ(SecondsUntilChange(client.connects), -1);
}

TEST_F(PushExtensions, PingsAtOnceAndThenAtIntervals)
{
    int pings = 0;
    client.AddExtension(std::make_unique<network::AutoPingExtension>(
        client, [&] { ++pings; }, 5, 10));
    // Without a connection there is no ping. Once connected, the very first frame sends one.
    EXPECT_EQ(SecondsUntilChange(pings), -1);
    client.connected = true;
    EXPECT_EQ(SecondsUntilChange(pings), 0);
    for (int i = 0; i < 20; ++i)
    {
        // The clock still stands at the last ping, so this is the whole distance between two
        // pings.
        const int waited = SecondsUntilChange(pings);
        EXPECT_GE(waited, 6);
        EXPECT_LE(waited, 10);
    }
}

TEST(PushClientBase, DispatchesByType)
{
    FakeClient client;
    std::string log;
    const JsonDocument body = JsonHelper::FromString("{}");
    ScopedConnection first = client.GetSignalForIdent("a").Connect([&](const JsonValue&) { log += "a"; });
    const ScopedConnection second = client.GetSignalForIdent("b").Connect([&](const JsonValue&) { log += "b"; });
    client.CallSignalForIdent("b", body);
    client.CallSignalForIdent("a", body);
    client.CallSignalForIdent("unknown", body);
    first.Disconnect();
    client.CallSignalForIdent("a", body);
    // The order follows the calls, not the connecting. The unknown type and the call after
    // Disconnect add nothing.
    EXPECT_EQ(log, "ba");
}

TEST(Push, TalksOnlyToWhoKnowsTheToken)
{
    // Meant for the "noColon" message below, which has a valid token but no type.
    ExpectComplaint("push message without type");
    LogCapture log;
    Peer server;
    Peer stranger;
    Push client(true);
    client.SetCredentials({"127.0.0.1", "tok", "", server.port});
    std::vector<size_t> bodies;
    const ScopedConnection connection = client.GetSignalForIdent("clover.found").Connect([&](const JsonValue& value) {
        bodies.push_back(JsonHelper::AsString(value).size());
    });
    client.Connect();
    const auto step = [&] { client.Process(); };
    std::string received;
    ASSERT_TRUE(PumpUntil(step, [&] { return !(received = server.Receive()).empty(); }));
    // A datagram has three parts split by line feeds: the kind, the token and the content. The
    // client sends kind "1p", while "1m" is the kind that carries messages to it.
    EXPECT_EQ(received, "1p\ntok\nping");

    // Strangers don't draw the token to themselves, and nothing but a whole message counts.
    stranger.client = server.client;
    for (const char* datagram : {"", "1", "1m", "1m\n", "1m\ntok", "1m\nbad\nclover.found:{}"})
    {
        SCOPED_TRACE(datagram);
        stranger.Send(datagram); // on the loopback interface it has arrived by now
        step();
        // What the client sends next shows whom it takes for its server: it must still reach the
        // old peer and not the stranger.
        client.Send("who hears this?");
        ASSERT_TRUE(PumpUntil(step, [&] { return !(received = server.Receive()).empty(); }));
        EXPECT_EQ(stranger.Receive(), "");
    }
    // Three messages with the right token that must not reach the handler: the wrong kind, no
    // colon, and a body of "5" that is refused by the parser with a log line.
    stranger.Send("1p\ntok\nclover.found:{}");
    stranger.Send("1m\ntok\nnoColon");
    stranger.Send("1m\ntok\nclover.found:5");
    server.Send("1m\ntok\nclover.found:{}");
    server.Send("1m\ntok\nclover.found:[\"" + std::string(30000, 'x') + "\"]");
    ASSERT_TRUE(PumpUntil(step, [&] { return bodies.size() == 2; }));
    // The sizes are those of the bodies as JSON text: "{}" is 2, and 30000 letters with two
    // brackets and two quotes are 30004.
    EXPECT_EQ(bodies, (std::vector<size_t>{2, 30004}));
    EXPECT_EQ(log.Count("cannot parse \"clover.found:5\""), 1);

    // The last valid messages came from the server, so this has to go there.
    client.Send("plain");
    ASSERT_TRUE(PumpUntil(step, [&] { return !(received = server.Receive()).empty(); }));
    EXPECT_EQ(received, "plain");
    EXPECT_EQ(stranger.Receive(), "");

    // The server may move.
    stranger.Send("1m\ntok\nother:{}");
    client.Send("after");
    ASSERT_TRUE(PumpUntil(step, [&] { return !(received = stranger.Receive()).empty(); }));
    client.Disconnect();
    EXPECT_FALSE(client.IsConnected());
}
