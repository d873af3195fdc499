/*
 * Runs StatManager against the client and server of a GameLine and checks what the server
 * receives. Event and SendStat travel as clientStat calls over the connection, while SimpleEvent
 * works without one and retries by itself. Sending is asynchronous, so the tests pump the line
 * until the expected result shows up.
 */
#include "utils/StatManager.h"

#include "support/GameLine.h"

#include <gmock/gmock.h>

using testing::EndsWith;
using testing::MatchesRegex;

TEST(StatManager, EventsTravelWithTheBatchWhileConnected)
{
    GameLine line;
    line.StartClient();
    StatManager stat(line.protocol.get());
    // Sent before connecting, so it is dropped rather than queued: the first call to arrive is
    // Chat.
    stat.Event("Lost");
    ASSERT_TRUE(line.Connect());
    stat.Event("Chat");
    stat.Event("ad", {{"b", "2"}, {"a", "x&y"}}, ".user.");
    // Empty texts, zeros and a float this close to zero are left out, so the time stamp alone
    // remains.
    stat.SendStat("", "", "", "", "", 0, "", 0, "", 0, "", 0.00005f);
    stat.SendStat("type", "tap", "", "", "", 0, "second", -7, "", 0, "", 0.5f);

    std::vector<std::string> sent;
    ASSERT_TRUE(line.Pump([&] {
        // The condition is checked repeatedly, so the list starts afresh or earlier calls would be
        // added again.
        sent.clear();
        for (const auto& call : line.server.Calls())
        {
            if (call.name == "clientStat")
                sent.push_back(call.args);
        }
        return sent.size() >= 4;
    }));
    EXPECT_EQ(sent[0], R"({"type":".client.Chat"})");
    EXPECT_EQ(sent[1], R"({"type":".user.ad","info":{"a":"x&y","b":"2"}})");
    EXPECT_THAT(sent[2], MatchesRegex(R"(\{"type":".client.clientEventDebug","info":\{"ts":[0-9]+\}\})"));
    EXPECT_THAT(sent[3], EndsWith(R"(,"eventType":"type","action":"tap","actionDetail2":"second","actionValue2":-7,)"
                                  R"("actionValue4f":0.5}})"));
    EXPECT_EQ(line.log.Count("[StatManager] event \".client.Chat\""), 1);
    EXPECT_EQ(line.log.Count("Lost"), 0);
}

TEST(StatManager, SimpleEventsNeedNoConnectionAndKeepTheirTexts)
{
    GameLine line;
    line.StartClient();
    StatManager stat(line.protocol.get());
    stat.SimpleEvent(".client.preloader.start", "", {{"time", "3"}, {"sid", "a b&c=%#"}});
    ASSERT_TRUE(line.Pump([&] { return !line.server.Statistics().empty(); }));
    // As the server understood it.
    EXPECT_EQ(line.server.Statistics()[0], "networkIdent=android&applicationId=com.zandorav.qzk"
                                           "&type=.client.preloader.start&info[sid]=a b&c=%#&info[time]=3");
}

TEST(StatManager, SimpleEventsGiveUpAfterElevenAttempts)
{
    GameLine line;
    line.StartClient();
    line.server.FailNext(server::Fault::ConnectionRefused);
    // The temporary manager is gone before the line is pumped, so the retries must not depend on
    // it.
    StatManager(line.protocol.get()).SimpleEvent("gone", "42");
    ASSERT_TRUE(line.Pump([&] { return line.log.Count("SimpleEvent FAILED: ") > 0; }));
    // Ten repeats and the first try make eleven attempts.
    EXPECT_EQ(line.log.Count("SimpleEvent RESEND "), 10);
    EXPECT_EQ(line.log.Count("SimpleEvent RESEND 10: "), 1);
    line.server.Heal();
}
