/*
 * Checks the JSON that a batch of calls is written to, and how the calls are numbered.
 */
#include "network/GameProtocolBatch.h"

#include "tests/support/Complaints.h"
#include "utils/JsonArgs.h"

#include <gtest/gtest.h>

TEST(GameProtocolBatch, WritesCallsWithTheirNumbers)
{
    GameProtocolBatch batch;
    batch.AddRequest(Args(), "", "ping");
    batch.AddRequest(Args{{"b", 1}, {"a", "\"x\""}}, "foo", "do");
    batch.AddRequest(JVal(5), "foo", "do");
    EXPECT_TRUE(batch.HaveIdent("foo"));

    std::string text;
    batch.Build(text);
    // The number is the call's place in the batch, from 0: the ping takes place 0 without showing
    // it, so "foo" starts at 001. Arguments that are no object, like the 5, become {}.
    EXPECT_EQ(text, R"({"calls":[{"name":"ping","args":{}},)"
                    R"({"name":"do","ident":"foo001","args":{"b":1,"a":"\"x\""}},)"
                    R"({"name":"do","ident":"foo002","args":{}}]})");
    EXPECT_TRUE(batch.IsEmpty());
    EXPECT_FALSE(batch.HaveIdent("foo"));
}

TEST(GameProtocolBatch, NumbersStartAgainAfterAThousand)
{
    ExpectComplaint("over 1000 requests");
    GameProtocolBatch batch;
    // Adds 1001 calls, so the last has place 1000 and is written as 000 again.
    for (int i = 0; i <= 1000; ++i)
        batch.AddRequest(Args(), "n", "do");
    std::string text;
    batch.Build(text);
    EXPECT_NE(text.find(R"("n999","args":{}},{"name":"do","ident":"n000","args":{}}]})"), std::string::npos);
}
