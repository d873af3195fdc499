/*
 * Tests the game protocol against a server within the test, from registration and login to
 * batches, faults, pings and the resource index. GameLine holds both ends. A test usually
 * connects, adds calls to a batch, tells the server which fault to play, and pumps until a
 * condition holds; then it compares what the client heard with what the server received. Both
 * sides matter, because a lost answer makes the client send again, and the server must not carry
 * out the same call twice. Log lines such as "Retrying" tell a test how far the client has come.
 */
#include "common/utils/JsonHelper.h"
#include "tests/support/Complaints.h"
#include "tests/support/GameLine.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <optional>

using server::Fault;
using Code = GameProtocol::StatusCode;
using Error = GameProtocol::Error;

namespace
{
/// The server's view of the calls of one name.
std::vector<server::ReceivedCall> CallsNamed(const server::GameServer& server, const std::string& name)
{
    std::vector<server::ReceivedCall> calls = server.Calls();
    std::erase_if(calls, [&](const server::ReceivedCall& call) { return call.name != name; });
    return calls;
}
} // namespace

TEST(GameProtocol, ANewPlayerRegistersAndIsKnownAfterwards)
{
    GameLine line;
    int registered = 0;
    // Listens on the shared event bus, not on the client, so it also counts for the second client
    // started below.
    const ScopedConnection connection = EventBus::Instance()->m_registered.Connect([&] { ++registered; });
    ASSERT_TRUE(line.Connect());
    const std::string userId = CredentialsManager::Instance()->GetUserId();
    EXPECT_FALSE(userId.empty());
    EXPECT_EQ(registered, 1);
    // The time was left for the first batch.
    ASSERT_TRUE(line.Pump([&] { return !CallsNamed(line.server, "getTime").empty(); }));
    EXPECT_EQ(CallsNamed(line.server, "getTime")[0].userId, userId);

    // A fresh client finds the stored credentials, so it logs in and must not register again.
    line.StartClient();
    ASSERT_TRUE(line.Connect());
    EXPECT_EQ(line.logins, 1);
    EXPECT_EQ(registered, 1);
    const auto login = CallsNamed(line.server, "login").at(0);
    EXPECT_EQ(login.userId, userId);
    EXPECT_EQ(login.args.rfind(R"({"password":")", 0), 0u);
    EXPECT_NE(login.args.find(R"(","recover":"1")"), std::string::npos);
}

TEST(GameProtocol, ABatchIsAnsweredInOrder)
{
    ExpectComplaint("allready in batch");
    GameLine line;
    ASSERT_TRUE(line.Connect());
    std::vector<int> answered;
    for (int i = 0; i < 40; ++i)
    {
        const std::string ident = "call" + std::to_string(i);
        line.protocol->SubscribeToIdent(
            ident, [&answered, i](const std::string&, const JsonValue&) { answered.push_back(i); });
        line.protocol->AddRequestToBatch(Args{{"i", i}}, ident, "ping", true);
        line.protocol->AddRequestToBatch(Args{{"i", i}}, ident, "ping", true); // a unique call goes once
    }
    // Asking twice yields one state call, and it goes behind the others.
    line.protocol->AddStateRequest();
    line.protocol->AddStateRequest();
    ASSERT_TRUE(line.Pump([&] { return answered.size() == 40; }));
    EXPECT_TRUE(std::is_sorted(answered.begin(), answered.end()));

    const auto calls = line.server.Calls();
    EXPECT_EQ(calls.back().name, "state");
    EXPECT_EQ(CallsNamed(line.server, "state").size(), 1u);
    // The call 39 places before the state has the same request number: the calls went out
    // together, not one by one.
    EXPECT_EQ(calls.back().requestNumber, calls[calls.size() - 40].requestNumber);
}

TEST(GameProtocol, FaultsAndWhatBecomesOfThem)
{
    // An error of Ok means that the client gets over the fault by itself, so the call is answered
    // once and the status never changes. With the others the call stays unanswered and the
    // protocol ends as Failed.
    const struct
    {
        const char* what;
        Fault fault;
        bool heals;  // the line, after a while
        Error error; // Ok: the call is answered all the same
    } cases[] = {
        {"refused for a while", Fault::ConnectionRefused, true, Error::Ok},
        {"refused for good", Fault::ConnectionRefused, false, Error::Http},
        {"cut in the middle", Fault::CutAnswer, false, Error::Ok},
        {"silence", Fault::Silence, false, Error::Ok},
        {"a gateway's answer", Fault::Gateway, false, Error::Ok},
        {"a gateway's page", Fault::GatewayPage, false, Error::Ok},
        {"nothing", Fault::EmptyBody, false, Error::Ok},
        {"a stranger's certificate for a while", Fault::WrongCertificate, true, Error::Ok},
        {"a stranger's certificate for good", Fault::WrongCertificate, false, Error::Http},
        {"maintenance", Fault::Maintenance, false, Error::Maintenance},
        {"old version", Fault::OldVersion, false, Error::Version},
        {"error header", Fault::ErrorHeader, false, Error::Protocol},
        {"another session", Fault::SessionTaken, false, Error::Session},
        {"banned", Fault::Banned, false, Error::Banned},
        {"server error", Fault::ServerError, false, Error::Protocol},
        {"half a text", Fault::CutBody, false, Error::Protocol},
        {"no JSON", Fault::NotJson, false, Error::Protocol},
        {"unknown ident", Fault::UnknownIdent, false, Error::Ok},
        {"no result", Fault::MissingResult, false, Error::Protocol},
    };

    GameLine line;
    for (const auto& item : cases)
    {
        SCOPED_TRACE(item.what);
        // The case before may have left the protocol failed, so each one starts with a new
        // connection.
        ASSERT_TRUE(line.Connect());
        // The time request must be gone first, or it would travel in the same batch as the call
        // under test.
        ASSERT_TRUE(line.Pump([&] { return !line.protocol->HaveIdentInBatch("_time"); }));
        // The server keeps the calls of all cases, so the earlier ones are counted here and cut
        // off below.
        const size_t before = CallsNamed(line.server, "getSettings").size();

        std::vector<Code> statuses;
        const ScopedConnection connection = line.protocol->GetProtocolChangedStatusSignal().Connect(
            [&] { statuses.push_back(line.protocol->GetStatus().code); });
        int answers = 0;
        line.protocol->SubscribeToIdent("work", [&](const std::string&, const JsonValue&) { ++answers; });
        line.protocol->AddRequestToBatch("work", "getSettings", false);
        line.server.FailNext(item.fault, 1, "getSettings");

        // The transport measures its time-outs by the real clock.
        Http::SetDefaultTimeout(item.fault == Fault::Silence ? 1 : 20);
        // The game's clock is swapped for this case, and stopAt at the end of the loop holds it
        // again at the time it then shows.
        if (item.fault == Fault::Silence)
            engine::clock::use({});
        int frames = 0;
        // The condition is asked once a frame, so it also serves to mend the line after 50 frames,
        // when the client has already met the fault.
        ASSERT_TRUE(line.Pump([&] {
            if (item.heals && ++frames == 50)
                line.server.Heal();
            return answers == 1 || line.protocol->GetStatus().code == Code::Failed;
        }));
        EXPECT_EQ(line.protocol->GetStatus().error, item.error);
        EXPECT_EQ(answers, item.error == Error::Ok ? 1 : 0);
        // A failure is signalled in two steps, first None and then Failed.
        EXPECT_EQ(statuses, item.error == Error::Ok ? std::vector<Code>{} : (std::vector{Code::None, Code::Failed}));

        // Carried out once: whatever came again was the same request.
        auto calls = CallsNamed(line.server, "getSettings");
        calls.erase(calls.begin(), calls.begin() + long(before));
        // Calls that only repeat an earlier request are not counted. With an Http error the call
        // never got through, so there is none at all; the other faults spoil the answer after the
        // call was received.
        EXPECT_EQ(std::count_if(calls.begin(), calls.end(), [](const auto& call) { return !call.repeated; }),
                  item.error == Error::Http ? 0 : 1);
        line.server.Heal();
        engine::clock::stopAt(engine::clock::microseconds());
    }
    // The reason outlives the logins of the cases that came after the ban.
    EXPECT_EQ(line.protocol->GetBanReason(), "banned for a test");
    EXPECT_GT(line.protocol->GetBanTS(), line.server.Now());
}

TEST(GameProtocol, SecretsReachNoLog)
{
    ExpectComplaint("registration failed");
    // Starts before the line exists, so that nothing written on the way is missed.
    testing::internal::CaptureStderr();
    GameLine line;
    line.StartClient();
    // An answer with the new player's secrets in it, damaged so that it can't be read.
    line.server.FailNext(Fault::CutBody, 1, "registration");
    line.protocol->Register();
    ASSERT_TRUE(line.Pump([&] { return line.protocol->GetStatus().code == Code::Failed; }));
    // This answer is readable but still makes the registration fail, so a second way of reporting
    // an error is tried with a secret in hand.
    line.server.SetAnswer("registration", R"({"userId":"7","authKey":"SECRET-KEY"})");
    line.protocol->Register();
    ASSERT_TRUE(line.Pump([&] { return line.protocol->GetStatus().code == Code::Failed; }));
    // An empty answer gives the server its own one back, which the connection below needs.
    line.server.SetAnswer("registration", "");

    ASSERT_TRUE(line.Connect());
    line.protocol->SendPushToken("SECRET-TOKEN");
    line.protocol->AddRequestToBatch("push", "getPushdCredentials", false);
    line.server.FailNext(Fault::CutBody, 1, "getPushdCredentials");
    ASSERT_TRUE(line.Pump([&] { return line.protocol->GetStatus().code == Code::Failed; }));

    std::string logged = testing::internal::GetCapturedStderr();
    for (const std::string& text : line.log.Lines())
        logged += text + '\n';
    const CredentialsManager& credentials = *CredentialsManager::Instance();
    // The first eight characters are enough to find a secret that was logged in part. The message
    // is only put together on a failure, when the text has been found and substr has a valid
    // start.
    for (const std::string& secret : {credentials.GetToken().substr(0, 8), credentials.GetPassword().substr(0, 8),
                                      std::string("SECRET"), std::string("X-Auth-S")})
        EXPECT_EQ(logged.find(secret), std::string::npos) << logged.substr(logged.find(secret), 200);
    // Proves that the damaged answers were reported at all; without it an empty log would pass as
    // well.
    EXPECT_NE(logged.find("Failed to parse json"), std::string::npos);

    const std::string stored = engine::files::readText(line.folder.path() + "settings");
    EXPECT_NE(stored.find(credentials.GetUserId()), std::string::npos);
    // The user id is stored as it is, but the token must not be readable in the settings.
    EXPECT_EQ(stored.find(credentials.GetToken()), std::string::npos);
}

TEST(GameProtocol, SuppressedErrorsLeaveEverythingAsItWasButTheAnswers)
{
    GameLine line;
    ASSERT_TRUE(line.Connect());
    int lost = 0;
    const ScopedConnection connection = line.protocol->GetAnswersLostSignal().Connect([&] { ++lost; });
    // While errors are suppressed, OnError neither changes the status nor empties the batch that
    // is waiting.
    line.protocol->SupressErrors(true);
    line.protocol->AddRequestToBatch("later", "ping", false);
    line.protocol->OnError(Error::Protocol);
    EXPECT_EQ(line.protocol->GetStatus().code, Code::Ok);
    EXPECT_TRUE(line.protocol->HaveIdentInBatch("later"));

    // A request given up lets the next batch go.
    line.server.FailNext(Fault::ConnectionRefused);
    // Nobody mends the line here, so the client gives the request up. Its answers are lost, which
    // the signal reports, but the status stays usable.
    ASSERT_TRUE(line.Pump([&] { return line.log.Count("OnError(1)") == 1; }));
    EXPECT_EQ(lost, 1);
    line.server.Heal();
    bool answered = false;
    line.protocol->SubscribeToIdent("next", [&](const std::string&, const JsonValue&) { answered = true; });
    // Goes out without a new login.
    line.protocol->AddRequestToBatch("next", "ping", false);
    EXPECT_TRUE(line.Pump([&] { return answered; }));
}

TEST(GameProtocol, TimeInTheBackgroundDoesNotCountAgainstACall)
{
    GameLine line;
    ASSERT_TRUE(line.Connect());
    int answers = 0;
    line.protocol->SubscribeToIdent("work", [&](const std::string&, const JsonValue&) { ++answers; });
    line.protocol->AddRequestToBatch("work", "getSettings", false);
    line.server.FailNext(Fault::ConnectionRefused);
    ASSERT_TRUE(line.Pump([&] { return line.log.Count("Retrying") == 1; }));
    // An hour passes between two attempts. ForgiveTime takes the same hour off the call's account;
    // otherwise the call would be given up instead of tried a second time.
    engine::clock::advance(3600);
    line.protocol->ForgiveTime(3600);
    ASSERT_TRUE(line.Pump([&] { return line.log.Count("Retrying") == 2; }));
    line.server.Heal();
    ASSERT_TRUE(line.Pump([&] { return answers == 1; }));
    EXPECT_EQ(line.protocol->GetStatus().code, Code::Ok);
}

TEST(GameProtocol, AnOlderAnswerNeverFollowsANewerState)
{
    GameLine line;
    ASSERT_TRUE(line.Connect());
    std::string heard;
    for (const char* ident : {"order", "alone", "state"})
        line.protocol->SubscribeToIdent(
            ident, [&](const std::string& answered, const JsonValue&) { heard += answered + " "; });

    // The order's answer is lost, and comes with the second sending. Meanwhile a single call is answered.
    line.server.FailNext(Fault::CutAnswer, 1, "getSettings");
    line.protocol->AddRequestToBatch("order", "getSettings", false);
    ASSERT_TRUE(line.Pump([&] { return line.log.Count("Retrying") == 1; }));
    // Goes outside the batches, so it can be answered while the order still waits for its second
    // sending.
    line.protocol->ExecuteSingleRpcCall("alone", "getTime", JVal(), false);
    line.protocol->AddRequestToBatch("state", "state", false);
    ASSERT_TRUE(line.Pump([&] { return heard.ends_with("state "); }));
    // The state was asked for while the order was unanswered, so it has to wait behind it.
    EXPECT_EQ(heard, "alone order state ");

    // A new session asks for the whole state: what the old one still sends is carried out, and heard no more.
    line.server.FailNext(Fault::ConnectionRefused);
    line.protocol->AddRequestToBatch("order", "userReviewCount", false);
    // The log goes on from the first half, so the second retry is the first one of this order.
    ASSERT_TRUE(line.Pump([&] { return line.log.Count("Retrying") == 2; }));
    line.server.Heal();
    ASSERT_TRUE(line.Connect());
    // The server does carry out the old order, once, but its callback stays silent: "order" is not
    // added to what was heard.
    ASSERT_TRUE(line.Pump([&] { return CallsNamed(line.server, "userReviewCount").size() == 1; }));
    line.protocol->AddRequestToBatch("state", "state", false);
    ASSERT_TRUE(line.Pump([&] { return heard.ends_with("state state "); }));
    EXPECT_EQ(heard, "alone order state state ");
}

TEST(GameProtocol, TakesSilenceForAnAnswerOnlyWhenNoneIsAwaited)
{
    GameLine line;
    ASSERT_TRUE(line.Connect());
    // With an empty ident nobody waits for a result, so an empty body will do. With "work" the
    // client has to send again.
    for (const char* ident : {"", "work"})
    {
        line.server.FailNext(Fault::EmptyBody, 1, "getSettings");
        line.protocol->AddRequestToBatch(ident, "getSettings", false);
        ASSERT_TRUE(line.Pump([&] { return !CallsNamed(line.server, "getSettings").empty(); }));
        // Leaves time for a retry, so that its absence means something.
        for (int i = 0; i < 20; ++i)
            line.Step();
        EXPECT_EQ(line.log.Count("Retrying"), *ident ? 1 : 0);
    }
}

TEST(GameProtocol, KeepsTheSessionAlive)
{
    GameLine line;
    ASSERT_TRUE(line.Connect());
    ASSERT_TRUE(line.Pump([&] { return !CallsNamed(line.server, "getTime").empty(); }));
    // Lets the answer to the first batch arrive before the clock jumps.
    for (int i = 0; i < 20; ++i)
        line.Step();
    engine::clock::advance(110);
    line.protocol->AddRequestToBatch("first", "getTime", false); // would take a ping along
    ASSERT_TRUE(line.Pump([&] { return CallsNamed(line.server, "getTime").size() == 2; }));
    EXPECT_TRUE(CallsNamed(line.server, "ping").empty());
    for (int i = 0; i < 20; ++i)
        line.Step();
    // After the 110 seconds a batch still went without a ping; after 121 more the client sends one
    // by itself, without an ident.
    engine::clock::advance(121);
    ASSERT_TRUE(line.Pump([&] { return !CallsNamed(line.server, "ping").empty(); }));
    EXPECT_EQ(CallsNamed(line.server, "ping")[0].ident, "");

    bool reached = false;
    // A second ping replaces the callback of the first, which must then never be called.
    line.protocol->Ping([](bool) { FAIL() << "the next one takes its place"; }, 20);
    line.protocol->Ping([&](bool ok) { reached = ok; }, 20);
    ASSERT_TRUE(line.Pump([&] { return reached; }));
    line.server.FailNext(Fault::Silence, 1, "ping");
    // A ping without an answer does not call back with false: the failure shows in the status
    // alone.
    line.protocol->Ping([&](bool) { FAIL(); }, 1);
    ASSERT_TRUE(line.Pump([&] { return line.protocol->GetStatus().code == Code::Failed; }));
    EXPECT_EQ(line.protocol->GetStatus().error, Error::Http);
}

TEST(GameProtocol, APingTellsWhyItFailed)
{
    // A server error counts as Http for a ping, while the same fault in a batch gives Protocol.
    const std::pair<Fault, Error> cases[] = {{Fault::ServerError, Error::Http},
                                             {Fault::Maintenance, Error::Maintenance},
                                             {Fault::OldVersion, Error::Version}};
    for (const auto& [fault, error] : cases)
    {
        GameLine line;
        ASSERT_TRUE(line.Connect());
        line.server.FailNext(fault, 1, "ping");
        line.protocol->Ping([](bool) { FAIL(); }, 20);
        ASSERT_TRUE(line.Pump([&] { return line.protocol->GetStatus().code == Code::Failed; }));
        EXPECT_EQ(line.protocol->GetStatus().error, error);
    }
}

TEST(GameProtocol, ReadsWhereTheResourcesAre)
{
    const struct
    {
        const char* answer;
        const char* version;
        std::vector<std::string> urls;
    } cases[] = {
        {R"({"indexUrl":"u"})", "u", {"u"}},
        {R"({"currentVersionIndex":"v","indexVersionUrls":[],"indexUrl":"u"})", "v", {"v"}},
        {R"({"currentVersionIndex":"v","indexVersionUrls":["a","b"]})", "v", {"a", "b"}},
        {R"({})", "", {}},
    };
    GameLine line;
    // The index is asked for without connecting first, so no login is needed for it.
    line.StartClient();
    for (const auto& item : cases)
    {
        SCOPED_TRACE(item.answer);
        line.server.SetAnswer("getIndexer", item.answer);
        // Stays unset until the signal comes, which tells an empty answer from none.
        std::optional<std::pair<std::string, std::vector<std::string>>> got;
        const ScopedConnection connection = line.protocol->GetIndexSignal().Connect(
            [&](const std::string& version, const std::vector<std::string>& urls) {
                got = {version, urls};
            });
        line.protocol->GetIndex();
        ASSERT_TRUE(line.Pump([&] { return got.has_value(); }));
        EXPECT_EQ(got->first, item.version);
        EXPECT_EQ(got->second, item.urls);
    }
}
