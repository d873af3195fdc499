#include "common/network/PushClient.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/TextStyle.h"
#include "game_logic/chat/ChatManager.h"
#include "game_logic/chat/ChatMessageShareReplayInfo.h"
#include "tests/support/SignalLog.h"
#include "tests/support/driver/Driver.h"

namespace
{
using enum ChatManager::SendResult;

ChatManager& Chat()
{
    return *Sl::Get<ChatManager>();
}

/// What the last lines say.
Texts Last(size_t count, const ChatManager::Lines& lines = Chat().AllianceGetDialog())
{
    Texts texts;
    for (size_t i = lines.size() - std::min(count, lines.size()); i < lines.size(); ++i)
        texts.push_back(lines[i]->FormatMessage());
    return texts;
}

void Say(RawPlayer& player, const std::string& text, const char* call = "allianceSendMessage")
{
    player.Call(call, server::ToText(server::Object({{"message", text}})));
}
} // namespace

TEST(Chat, TwoMembersTalkThroughABrokenLine)
{
    Driver game("grown");
    RawPlayer other = game.AddPlayer();
    game.Settle();
    Chat().ReadAll();
    game.Skip(2s);

    Chat().AllianceSendMessage("<b>Привет</b> & 🙂");
    Chat().AllianceSendMessage("");
    game.Settle();
    Say(other, "&lt;3");
    game.Settle();
    const Texts talk{"&lt;b&gt;Привет&lt;/b&gt; &amp; 🙂", "&amp;lt;3"};
    EXPECT_EQ(Last(2), talk);
    EXPECT_EQ(Chat().GetUnreadMessages(), 1);
    const server::Json dialog = other.Call("allianceGetDialog");
    const server::Items lines(dialog, "dialog");
    EXPECT_EQ(server::Text(lines.end()[-2], "message"), talk[0]);

    // The server's list says the same, and a push that it has overtaken adds nothing.
    const size_t count = Chat().AllianceGetDialog().size();
    Chat().SyncAllianceDialog();
    game.Settle();
    game.server.Push("allianceMessage", server::ToText(lines.end()[-1]));
    game.Settle();
    EXPECT_EQ(Chat().AllianceGetDialog().size(), count);
    EXPECT_EQ(Last(2), talk);

    game.server.FailNext(server::Fault::DyingPush);
    game.Until([] { return !Sl::Get<network::IPushClient>()->IsConnected(); });
    Say(other, "Nobody hears me");
    game.server.Heal();
    game.Until([&] { return game.server.PushConnections() == 1; });
    game.Settle();
    EXPECT_EQ(Last(1), Texts{"Nobody hears me"});
    EXPECT_EQ(Chat().GetUnreadMessages(), 2);
    Say(other, std::string(10'000, 'w'));
    game.Settle();
    EXPECT_EQ(Last(1), Texts{std::string(200, 'w')});
}

TEST(Chat, CountsUnreadLinesAgainstTheStoredMark)
{
    Driver game("grown");
    const auto load = [&](const std::string& lines) {
        game.server.SetAnswer("allianceGetDialog", R"({"dialog":[)" + lines + "]}");
        Chat().SyncAllianceDialog();
        game.Settle();
        return Chat().GetUnreadMessages();
    };
    Chat().Clear();
    const std::string seen = R"({"timestamp":90},{"timestamp":100})";
    EXPECT_EQ(load(seen), 0);
    EXPECT_EQ(load(seen + R"(,{"timestamp":110})"), 1);
    EXPECT_EQ(load(seen + R"(,{"timestamp":110},{"timestamp":120,"userId":")" + game.PlayerId() + "\"}"), 2);
    Chat().ReadAll();
    EXPECT_EQ(load(seen + R"(,{"timestamp":110})"), 0);
}

TEST(Chat, WhatOthersWriteCanOnlyBeRead)
{
    Driver game("grown");
    const std::pair<std::string, std::string> cases[] = {
        {R"("message":"<s color='ff0000'>red</s> &amp; more")", "<s color='ff0000'>red</s> &amp; more"},
        {R"("message":"a < b")", "a &lt; b"},
        {R"("message":"<s><img src=\"../x\"/></s>")", "&lt;s&gt;&lt;img src=&quot;../x&quot;/&gt;&lt;/s&gt;"},
        {R"("message":"</s><rsx link='a@b'/><s>")", "&lt;/s&gt;&lt;rsx link=&apos;a@b&apos;/&gt;&lt;s&gt;"},
        {R"("message":"fish & chips 🐟 рыба")", "fish & chips 🐟 рыба"},
        {R"("message":")" + std::string(10'000, 'w') + '"', std::string(10'000, 'w')},
        {R"("type":2,"message":{"locale":"T_TEXT_CHAT_PROMOTED","byUser":"<br/>"})", "Was promoted by &lt;br/&gt;"},
        {R"("type":3,"message":{"locale":"T_TEXT_CHAT_DISMISSED","byUser":"<"})", "Was dismissed by &lt;"},
        {R"("type":3,"message":{"locale":"T_TEXT_CHAT_DISMISSED","selfKick":true})", "Has left the clan"},
        {R"("type":8,"message":{"locale":"T_RECEIVED_FROM_BROTHERS","params":[3,"<"]})", "&lt; from your clan: 3"},
    };
    for (const auto& [members, shown] : cases)
    {
        game.server.Push("allianceMessage", "{" + members + "}");
        game.Settle();
        EXPECT_EQ(Last(1), Texts{shown});
        label::BLLabel* label = label::BLLabel::create(c_labelFont, 18, {0, 0, 0});
        label->SetDimensions({400, 0}, label::ResizeMode::FixedWidth);
        label->SetText(shown);
        EXPECT_FALSE(label->IsEmpty()) << shown;
    }
}

TEST(Chat, SharesReplaysAndListsThoseThatCanBeWatched)
{
    Driver game("grown");
    game.OnServer([](server::Turn& turn) {
        server::Battle& battle = turn.game.world.battles.emplace_back();
        battle.id = "77";
        battle.type = "bastion";
        battle.finished = true;
        battle.attackerId = turn.player.id;
        battle.defenderId = "2";
    });
    SignalLog told(gc()->GetNotificationSignal());
    Chat().AddShareReplayMessage(
        std::make_shared<ChatMessageShareReplayInfoPvp>("77", "Rival", "", "", 9, 3, 100, 6, 1), "<3");
    EXPECT_EQ(Last(1), Texts{"&lt;3"});
    Chat().AddShareReplayMessage(std::make_shared<ChatMessageShareReplayInfoBastion>("78", 1, 3, 100, 6, 1), "Unknown");
    EXPECT_EQ(game.Sent("allianceShareBastionBattle").size(), 1u);
    EXPECT_EQ(told.TakeCount(), 3u) << "two are on their way, and one is refused";
    game.OnServer([](server::Turn& turn) {
        const server::ChatLine& line = turn.game.world.AllianceOf(turn.player)->dialog.back();
        EXPECT_EQ(line.type, 6) << "whatever the mail takes it for";
        EXPECT_EQ(server::Text(line.message, "comment"), "&lt;3");
        EXPECT_EQ(server::Text(line.message, "rivalName"), "Fernwater");
    });

    const struct
    {
        int type, major, minor, age;
        bool listed;
    } cases[] = {
        {5, 6, 1, 0, true}, {6, 6, 0, 0, true}, {5, 6, 2, 0, false}, {6, 5, 1, 0, false}, {5, 6, 1, 100'000'000, false},
        {7, 6, 1, 0, false}};
    for (const auto& test : cases)
    {
        const std::string line = server::ToText(
            server::Object({{"type", test.type},
                            {"timestamp", gc()->GetTime(-test.age)},
                            {"message", server::Object({{"majorVer", test.major}, {"minorVer", test.minor}})}}));
        EXPECT_EQ(bool(ChatManager::CreateMessage(JsonHelper::FromString(line))), test.listed) << line;
    }
}

TEST(GlobalChat, SendsWithinItsLimitsMutesAndReports)
{
    Driver game("grown");
    const ChatManager::Lines& lines = Chat().GetGlobalMessages();
    EXPECT_EQ(Last(9, lines), Texts{tr("T_CHAT_GLOBAL_WELCOME")});

    EXPECT_EQ(Chat().SendGlobalMessage(""), Empty);
    EXPECT_EQ(Chat().SendGlobalMessage("<Hi>"), Sent);
    EXPECT_EQ(Chat().SendGlobalMessage("Ho"), TooFast);
    game.Skip(4s);
    EXPECT_EQ(Chat().SendGlobalMessage("<Hi>"), SameMessage);
    EXPECT_EQ(Chat().SendGlobalMessage("Ho"), Sent);
    EXPECT_EQ(game.Sent("globalChat_sendMessage"), (Texts{R"({"message":"<Hi>"})", R"({"message":"Ho"})"}));
    EXPECT_EQ(lines.back()->GetClanTitle(), "Owls");

    RawPlayer rude = game.AddPlayer(), loud = game.AddPlayer("beginner");
    Say(rude, "Boo", "globalChat_sendMessage");
    Say(loud, "HEY", "globalChat_sendMessage");
    game.Settle();
    EXPECT_EQ(Last(4, lines), (Texts{"&lt;Hi&gt;", "Ho", "Boo", "HEY"}));
    const int64_t boo = lines.end()[-2]->id;
    Chat().ComplainMessage(boo);
    Chat().ComplainMessage(boo);
    Chat().MuteUser(lines.back()->userId);
    Say(loud, "HEY!", "globalChat_sendMessage");
    EXPECT_EQ(game.Sent("globalChat_report").size(), 1u);
    EXPECT_EQ(Last(1, lines), Texts{"Ho"});
    EXPECT_FALSE(Chat().IsMutable(loud.id) || Chat().IsMutable(game.PlayerId()));

    // The system is heard whoever it speaks as. The line that goes beyond a hundred takes the oldest fifty.
    for (size_t i = lines.size(); i < 101; ++i)
        game.server.Push("globalChat.message.system",
                         R"({"message":"Hear","user":{"villageCaption":"Crier","id":")" + loud.id + "\"}}");
    game.Settle();
    EXPECT_EQ(lines.size(), 51u);
}
