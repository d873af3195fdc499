#include <ctime>
#include <filesystem>
#include <fstream>
#include <thread>

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "server/Certificates.h"
#include "server/Control.h"
#include "server/Files.h"
#include "server/calls/Calls.h"
#include "server/state/Store.h"
#include "tests/support/RawClient.h"

using server::Fault;
using server::GameServer;
using server::Json;

namespace
{

std::string Idents(const std::string& body)
{
    std::string idents;
    const Json answer = server::Parse(body);
    for (const Json& element : server::Items(answer, "results"))
        idents += server::Text(element, "ident") + (element.HasMember("result") ? " " : "(no result) ");
    return idents;
}

} // namespace

TEST(Frame, AnswersExactlyTheCallsWithIdentInTheirOrder)
{
    const GameServer game;
    RawPlayer player(game);
    const Reply reply = player.Post(
        R"({"calls":[{"name":"ping","args":{}},{"name":"getTime","ident":"_time001","args":{}},)"
        R"({"name":"noSuchCall","ident":"odd002","args":{}},{"name":"ping","ident":"_time001","args":{}}]})");
    EXPECT_EQ(reply.status, 200);
    EXPECT_EQ(Idents(reply.body), "_time001 odd002 _time001 ");
    EXPECT_EQ(player.Post(R"({"calls":[{"name":"ping","args":{}}]})").body, R"({"results":[]})");
}

TEST(Frame, GivesOneAnswerToWhateverComes)
{
    const auto post = [](const std::string& path, const std::string& body) {
        return "POST " + path + " HTTP/1.1\r\nHost: localhost\r\nContent-Length: " + std::to_string(body.size()) +
               "\r\n\r\n" + body;
    };
    const std::string hello = post("/x", "hello");
    const std::string get = "GET /terms HTTP/1.1\r\nHost: localhost\r\n\r\n";
    const std::string ask = R"({"calls":[{"name":"getTime","ident":"_time000","args":{}}]})";
    const auto upgrade = [](const std::string& protocol) {
        return "GET /terms HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade, HTTP2-Settings\r\nUpgrade: " + protocol +
               "\r\nHTTP2-Settings: AAMAAABkAAQAAP__\r\n\r\n";
    };
    struct Case
    {
        const char* name;
        std::string bytes;
        std::string later = {};
    };
    const Case cases[] = {
        {"a byte behind a POST", hello + "x"},
        {"a byte behind a POST with a long answer", post("/api/", ask) + "x"},
        {"GET and POST", get + hello},
        {"GET and POST with half of its body", get + hello.substr(0, hello.size() - 3), "llo"},
        {"POST and GET", hello + get},
        {"an empty POST", post("/terms", "")},
        {"an empty POST and a long one", post("/terms", "") + post("/x", std::string(20000, 'x'))},
        {"a POST without a length", "POST /x HTTP/1.1\r\nHost: localhost\r\n\r\nhello"},
        {"an upgrade to foo", upgrade("foo")},
        {"an upgrade to h2c", upgrade("h2c")},
    };

    GameServer game;
    game.SetAnswer("getTime", '"' + std::string(50000, 'x') + '"');
    for (const Case& item : cases)
    {
        SCOPED_TRACE(item.name);
        Line line(game);
        line.Write(item.bytes);
        if (!item.later.empty())
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            line.Write(item.later);
        }
        const std::string answer = line.ReadUntilClosed();
        EXPECT_EQ(answer.find("HTTP/1.", 1), std::string::npos);
        EXPECT_EQ(Send(game, "GET", "/terms").status, 200);
    }
}

TEST(Frame, RefusesWhoeverCantSign)
{
    const GameServer game;
    RawPlayer player(game);
    RawPlayer stranger(game);
    const std::string ask = R"({"calls":[{"name":"getSettings","ident":"s000","args":{}}]})";

    stranger.id = player.id;
    EXPECT_NE(stranger.Post(ask).body.find(R"("code":401)"), std::string::npos);
    stranger.id = "99999";
    EXPECT_NE(stranger.Post(ask).body.find(R"("code":401)"), std::string::npos);
    EXPECT_NE(Send(game, "POST", "/api/", {}, ask).body.find(R"("code":401)"), std::string::npos);
    EXPECT_EQ(Idents(player.Post(ask).body), "s000 ");
}

TEST(Frame, CarriesARepeatedRequestOutOnce)
{
    GameServer game;
    RawPlayer player(game);
    const std::string edit = R"({"calls":[{"name":"editSettings","ident":"a000","args":{"path":"a.b","value":1}}]})";
    game.FailNext(Fault::CutAnswer);
    EXPECT_EQ(Idents(player.PostAs(7, edit).body), "");
    player.Call("editSettings", R"({"path":"a.b","value":2})");
    EXPECT_EQ(Idents(player.PostAs(7, edit).body), "a000 ");
    const Json settings = player.Call("getSettings");
    EXPECT_EQ(server::Int(server::Get(server::Get(settings, "settings"), "a"), "b"), 2);
}

TEST(Frame, GoesOnAfterARestart)
{
    const auto folder = std::filesystem::temp_directory_path() / ("frame-" + server::RandomText(8));
    GameServer::Options options{.port = 0, .state = folder / "state.json", .content = {}, .certs = folder / "certs"};
    auto game = std::make_unique<GameServer>(options);
    RawPlayer player(*game);
    const std::string deep = std::string(495, '[') + std::string(495, ']');
    player.Call("setSettings", R"({"settings":{"lang":"en"}})");
    player.Call("editSettings", R"({"path":"huge","value":9e308})");
    player.Call("editSettings", R"({"path":"a.b.c.d.e.f.g.h","value":)" + deep + "}");
    game.reset();
    EXPECT_EQ(std::filesystem::status(options.state).permissions(),
              std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);

    game = std::make_unique<GameServer>(options);
    player.MoveTo(*game);
    EXPECT_EQ(player.Post(R"({"calls":[{"name":"getSettings","ident":"s000","args":{}}]})").body,
              R"({"results":[{"ident":"s000","result":{"settings":{"lang":"en","huge":null,)"
              R"("a":{"b":{"c":{"d":{"e":{"f":{"g":{"h":)" +
                  deep + "}}}}}}}}}}]}");
    game.reset();

    std::ofstream(options.state) << "{\"version\":1,\"wor";
    EXPECT_THROW(GameServer{options}, std::runtime_error);
    std::filesystem::remove_all(folder);
}

TEST(Frame, OutlastsAFullDiskAndHalfACertificate)
{
    const auto folder = std::filesystem::temp_directory_path() / ("frame-" + server::RandomText(8));
    const GameServer::Options options{
        .port = 0, .state = folder / "state.json", .content = {}, .certs = folder / "certs"};
    const auto fresh = folder / "state.json.new"; // what is written first
    std::filesystem::create_directory(folder);
    std::filesystem::create_symlink("/dev/full", fresh);
    EXPECT_THROW(server::Store(options.state).Save({}), std::runtime_error);
    EXPECT_FALSE(std::filesystem::is_symlink(fresh)) << "half a file would take the last room";

    auto game = std::make_unique<GameServer>(options);
    RawPlayer player(*game);
    std::filesystem::create_directory(fresh); // in the way
    player.Call("setSettings", R"({"settings":{"lang":"en"}})");
    std::thread end([&] { game.reset(); });
    std::this_thread::sleep_for(std::chrono::milliseconds(100)); // it tries in vain
    std::filesystem::remove(fresh);
    end.join();

    for (const char* cut : {"ca.pem", "server.pem", "server-key.pem"})
    {
        std::filesystem::resize_file(options.certs / cut, 100);
        game = std::make_unique<GameServer>(options);
        player.MoveTo(*game);
        EXPECT_EQ(server::ToText(player.Call("getSettings")), R"({"settings":{"lang":"en"}})") << cut;
        game.reset();
    }

    constexpr std::time_t c_year = 365 * 24 * 3600;
    const std::string first = server::ReadFile(options.certs / "ca.pem");
    server::Certificates(options.certs, std::time(nullptr) + 8 * c_year);
    EXPECT_EQ(server::ReadFile(options.certs / "ca.pem"), first);
    server::Certificates(options.certs, std::time(nullptr) + 9 * c_year + 100);
    EXPECT_NE(server::ReadFile(options.certs / "ca.pem"), first);
    std::filesystem::remove_all(folder);
}

TEST(Frame, KnowsWhenItHasLostAnsweredCalls)
{
    const auto folder = std::filesystem::temp_directory_path() / ("frame-" + server::RandomText(8));
    GameServer::Options options{.port = 0, .state = folder / "state.json", .content = {}, .certs = folder / "certs"};
    auto game = std::make_unique<GameServer>(options);
    RawPlayer player(*game);
    const std::string work = R"({"calls":[{"name":"getSettings","ident":"a000","args":{}}]})";
    EXPECT_EQ(Idents(player.Post(work).body), "a000 ");
    const auto first = folder / "first.json", old = folder / "old.json";
    std::filesystem::copy_file(options.state, first); // a session's first answer is never lost
    game.reset();
    std::filesystem::copy_file(options.state, old);

    game = std::make_unique<GameServer>(options);
    player.MoveTo(*game);
    EXPECT_EQ(Idents(player.PostAs(1, work).body), "") << "it may have died before this was answered";
    EXPECT_EQ(Idents(player.PostAs(1, work).body), "");
    RawPlayer otherDevice = player;
    otherDevice.session = "session0000002";
    EXPECT_EQ(Idents(otherDevice.Post(work).body), "a000 ");
    EXPECT_EQ(Idents(player.Post(work).body), "a000 ");
    EXPECT_EQ(Idents(player.Post(work).body), "a000 ");
    game.reset();

    for (const auto& file : {first, old})
    {
        std::filesystem::rename(file, options.state); // as if it had died before it kept them
        game = std::make_unique<GameServer>(options);
        player.MoveTo(*game);
        otherDevice.MoveTo(*game);
        EXPECT_EQ(Idents(otherDevice.Post(work).body), "a000 ") << file;
        EXPECT_EQ(Idents(player.Post(work).body), "") << file;
        game.reset();
    }
    std::filesystem::remove_all(folder);
}

TEST(Frame, EndsAnAnswerThatGrowsTooLong)
{
    GameServer game;
    RawPlayer player(game);
    game.SetAnswer("getSettings", '"' + std::string(1 << 20, 'x') + '"');
    std::string calls;
    for (int i = 0; i < 20; ++i)
        calls += R"({"name":"getSettings","ident":"a000","args":{}},)";
    const std::string answer = player.Post(R"({"calls":[)" + calls + "{}]}").body;
    EXPECT_TRUE(server::Has(server::Parse(answer), "error")) << answer.size();
    EXPECT_LT(answer.size(), 1000u);
    EXPECT_GT(server::AsText(player.Call("getSettings")).size(), 1'000'000u);
}

TEST(Frame, MakesTheFaultsItIsToldTo)
{
    struct Case
    {
        Fault fault;
        int status;
        const char* inHead;
        const char* body; // begins so
    };
    const std::string good = R"({"results":[{"ident":"p000","result":null}]})";
    const Case cases[] = {
        {Fault::CutAnswer, 200, "content-length: 44", R"({"results":[{"ident":")"},
        {Fault::Maintenance, 423, "", "{"},
        {Fault::OldVersion, 426, "", "{"},
        {Fault::ErrorHeader, 200, "X-Error: 1", "{"},
        {Fault::SessionTaken, 200, "", R"({"error":{"code":401)"},
        {Fault::Banned, 200, "", R"({"error":{"code":451,"description":"banned for a test","name":1)"},
        {Fault::ServerError, 500, "", R"({"error":{"code":500)"},
        {Fault::CutBody, 200, "content-length: 22", R"({"results":[{"ident":")"},
        {Fault::NotJson, 200, "", "<html>"},
        {Fault::UnknownIdent, 200, "", R"({"results":[{"ident":"nobodyAsked000","result":{}},{"ident":"p000")"},
        {Fault::MissingResult, 200, "", R"({"results":[{"ident":"noResult000"},{"ident":"p000")"},
        {Fault::EmptyBody, 200, "content-length: 0", ""},
        {Fault::ConnectionRefused, 0, "", ""},
        {Fault::WrongCertificate, 0, "", ""},
    };

    GameServer game;
    RawPlayer player(game);
    for (const Case& item : cases)
    {
        SCOPED_TRACE(static_cast<int>(item.fault));
        game.FailNext(item.fault, 1, "ping");
        const Reply bad = player.Post(R"({"calls":[{"name":"ping","ident":"p000","args":{}}]})");
        EXPECT_EQ(bad.status, item.status);
        EXPECT_NE(bad.head.find(item.inHead), std::string::npos) << bad.head;
        EXPECT_EQ(bad.body.rfind(item.body, 0), 0u) << bad.body;
        game.Heal();
        EXPECT_EQ(player.Post(R"({"calls":[{"name":"ping","ident":"p000","args":{}}]})").body, good);
    }
}

TEST(Frame, TakesNoPainsOverClientsThatHaveGone)
{
    GameServer game;
    const RawPlayer player(game);
    game.FailNext(Fault::Silence, 1, "a.png");
    auto line = std::make_unique<Line>(game);
    auto silent = std::make_unique<Line>(game);
    silent->Write("GET /res/a.png HTTP/1.1\r\nHost: localhost\r\n\r\n");
    while (!game.KeepsSilent())
        std::this_thread::yield();
    silent.reset();
    game.WithPlayer(player.id, [&](server::Turn&) { line.reset(); }); // meanwhile the server hears nothing
    const std::clock_t before = std::clock();
    std::this_thread::sleep_for(std::chrono::milliseconds(400));
    EXPECT_LT(std::clock() - before, CLOCKS_PER_SEC / 10);
}

TEST(Frame, NobodyTakesThePortOfAServerThatRefusesConnections)
{
    GameServer game;
    game.FailNext(Fault::ConnectionRefused);
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(static_cast<uint16_t>(game.Port()));
    const int other = socket(AF_INET, SOCK_STREAM, 0);
    EXPECT_NE(bind(other, reinterpret_cast<const sockaddr*>(&place), sizeof place), 0);
    close(other);
}

TEST(Frame, PushesToWhoeverSaidTheRightToken)
{
    GameServer game;
    RawPlayer player(game);
    const Json credentials = player.Call("getPushdCredentials");
    const std::string token = server::Text(server::Get(credentials, "websocket"), "token");

    const auto connect = [&](const std::string& secret) {
        auto line = std::make_unique<Line>(game);
        line->Write("GET / HTTP/1.1\r\nHost: localhost\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
                    "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nSec-WebSocket-Version: 13\r\n\r\n");
        EXPECT_NE(line->Read().find(" 101 "), std::string::npos);
        const std::string auth =
            R"({"method":"auth","params":{"authToken":")" + secret + R"(","userId":")" + player.id + "\"}}";
        std::string frame = "\x81"; // a whole text, masked with zeros
        frame += static_cast<char>(0x80 | auth.size());
        line->Write(frame + std::string(4, '\0') + auth);
        return line;
    };

    EXPECT_FALSE(game.Push("clover.found", "{}"));
    connect("wrong")->ReadUntilClosed();
    EXPECT_EQ(game.PushConnections(), 0);

    const auto line = connect(token);
    while (game.PushConnections() == 0)
        std::this_thread::yield();
    EXPECT_TRUE(game.Push("clover.found", R"({"typeId":1})", player.id));
    EXPECT_EQ(line->Read().substr(2), R"({"result":{"id":"2","type":"clover.found","body":{"typeId":1}}})");

    game.FailNext(Fault::DyingPush);
    line->ReadUntilClosed();
    connect(token)->ReadUntilClosed();
    EXPECT_EQ(game.PushConnections(), 0);

    game.Heal();
    const auto last = connect(token);
    while (game.PushConnections() == 0)
        std::this_thread::yield();
    game.FailNext(Fault::ConnectionRefused);
    EXPECT_EQ(game.PushConnections(), 0);
    EXPECT_FALSE(game.Push("clover.found", "{}"));
}

TEST(Pages, SpeakThePlayersLanguage)
{
    GameServer game;
    EXPECT_NE(Send(game, "GET", "/terms").body.find("<h1>The rules</h1>"), std::string::npos);
    EXPECT_NE(Send(game, "GET", "/terms", "X-Language: de\r\n").body.find("<h1>Die Regeln</h1>"), std::string::npos);

    const RawPlayer player(game);
    game.WithPlayer(player.id, [](server::Turn& turn) { turn.player.language = "de"; });
    const std::string offers = "/delivery/mobilePanel.php?nativeAd=1&applicationUserId=" + player.id;
    EXPECT_NE(Send(game, "GET", offers).body.find("Rubine"), std::string::npos);
}

TEST(ResourceHost, ServesWhatItsIndexNames)
{
    const auto content = std::filesystem::temp_directory_path() / ("content-" + server::RandomText(8));
    std::filesystem::create_directories(content / "downloads/assets/flat");
    std::ofstream(content / "downloads/assets/flat/units.fl") << "units";
    const auto indexer = [](const GameServer& game) {
        const Json answer = server::Parse(
            Send(game, "POST", "/api/", {}, R"({"calls":[{"name":"getIndexer","ident":"_getIndexer000","args":{}}]})")
                .body);
        return server::Copy(server::Get(*server::Items(answer, "results").begin(), "result"));
    };

    std::string version;
    {
        const GameServer game({.port = 0, .state = {}, .content = content, .certs = {}});
        const Json answer = indexer(game);
        version = server::Text(answer, "currentVersionIndex");
        const std::string indexPath = "/res/" + version.substr(version.rfind('/') + 1);
        EXPECT_TRUE(server::AsText(*server::Items(answer, "indexVersionUrls").begin()).ends_with(indexPath));
        const Json index = server::Parse(Send(game, "GET", indexPath).body);
        const std::string year = std::to_string((game.Now() - 963014400) / 31536000);
        for (const std::string& key :
             {std::string("assets/flat/units.fl"), "assets/flat/year/" + year + "/tempIndexList.fl",
              std::string("assets/root_marker")})
        {
            const Json& entry = server::Get(index, key);
            const std::string bytes = Send(game, "GET", "/res/" + server::Text(entry, "path")).body;
            EXPECT_EQ(server::Text(entry, "md5"), server::Md5(bytes)) << key;
            EXPECT_EQ(server::Int(entry, "size"), static_cast<int64_t>(bytes.size())) << key;
            EXPECT_FALSE(bytes.empty()) << key;
        }
        EXPECT_EQ(Send(game, "GET", "/res/../flat/units.fl").status, 404);
    }

    const auto versionNow = [&] {
        return server::Text(indexer(GameServer({.port = 0, .state = {}, .content = content, .certs = {}})),
                            "currentVersionIndex");
    };
    EXPECT_EQ(versionNow(), version);
    std::ofstream(content / "downloads/assets/flat/units.fl") << "other";
    EXPECT_NE(versionNow(), version);
    std::filesystem::remove_all(content);
}

TEST(Control, DoesWhatACommandSays)
{
    GameServer game;
    RawPlayer player(game);
    server::Control(game, R"({"do":"answer","call":"getBigBundle","result":[1]})");
    EXPECT_EQ(server::ToText(player.Call("getBigBundle")), "[1]");
    server::Control(game, R"({"do":"fail","fault":"maintenance"})");
    EXPECT_EQ(player.Post(R"({"calls":[{"name":"ping","args":{}}]})").status, 423);
    const int64_t before = game.Now();
    EXPECT_GE(std::stoll(server::Control(game, R"({"do":"moveClock","seconds":1000})")), before + 1000);
    server::Control(game, R"({"do":"give","userId":")" + player.id + R"(","starmoney":7})");
    const std::string record = server::Control(game, R"({"do":"player","userId":")" + player.id + "\"}");
    EXPECT_NE(record.find(R"("resources":{"0":507)"), std::string::npos);
    EXPECT_EQ(record.find(player.authKey), std::string::npos);
    EXPECT_NE(server::Control(game, "nonsense").find("error"), std::string::npos);
}
