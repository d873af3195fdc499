/*
 * Checks that orders become known with their own answer or that of a later call, and not with an
 * earlier one. Subscriptions note what AreKnown says while an answer is handled, and pumping the
 * line lets the answers arrive. The rounds share one Orders object and one text, so they build on
 * each other.
 */
#include "network/Orders.h"
#include "tests/support/GameLine.h"

#include <gtest/gtest.h>

TEST(Orders, AreKnownToAnswersOfLaterCalls)
{
    GameLine line;
    line.StartClient();
    Orders orders(line.protocol.get());
    EXPECT_TRUE(orders.AreKnown()) << "there are none";
    orders.Send("ping");
    EXPECT_FALSE(orders.AreKnown()) << "the very first call";
    ASSERT_TRUE(line.Connect());

    std::string heard;
    for (const char* ident : {"question", "order", "alone"})
        line.protocol->SubscribeToIdent(ident, [&](const std::string& answered, const JsonValue&) {
            heard += answered + (orders.AreKnown() ? " knows, " : " is older, ");
        });
    const auto ask = [&] { line.protocol->AddRequestToBatch("question", "getTime", false); };
    const auto give = [&] { orders.Send("getSettings", JVal(), "order"); };
    const auto listen = [&] {
        heard.clear();
        // The question asked last in a round ends the wait, so ask() has to come after the other
        // calls.
        EXPECT_TRUE(line.Pump([&] { return heard.ends_with("question knows, "); })) << heard;
        return heard;
    };

    ask();
    line.protocol->AddRequestToBatch("", "ping", false); // has a place, too, though no answer
    give();
    ask();
    EXPECT_EQ(listen(), "question is older, order knows, question knows, ");

    // The order's answer is lost, and comes with the second sending. Meanwhile a single call is answered.
    line.server.FailNext(server::Fault::CutAnswer, 1, "getSettings");
    give();
    ASSERT_TRUE(line.Pump([&] { return line.log.Count("Retrying") == 1; }));
    // Sent outside the batch that is being retried, this is answered first and must not pass for
    // news of the order.
    line.protocol->ExecuteSingleRpcCall("alone", "getTime", JVal(), false);
    ask();
    EXPECT_EQ(listen(), "alone is older, order knows, question knows, ");

    give();
    line.protocol->DropCalls();
    EXPECT_FALSE(orders.AreKnown());
    // The dropped order gets no answer of its own, so the next question has to settle it.
    ask();
    EXPECT_EQ(listen(), "question knows, ") << "or it would be asked for ever";
}
