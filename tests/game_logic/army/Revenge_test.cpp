#include "game_logic/army/RevengeManager.h"
#include "game_logic/mail/MessageManager.h"
#include "tests/game_logic/army/Sample.h"

namespace
{
void Attacked(server::Turn& turn)
{
    server::Notice& report = turn.player.notices.emplace_back();
    report.id = "777";
    report.type = "battle_log_defense";
    report.ts = turn.now;
    report.details = server::Parse(R"({"battleId":"5","battleInfo":{"attacker":{"id":"42"}}})");
}

RevengeManager& Manager()
{
    return *Sl::Get<RevengeManager>();
}
} // namespace

TEST(Revenge, NeedsAReportAndSoldiers)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.armies = {};
        turn.player.heroes.clear();
        Attacked(turn);
    });
    Heard notifications(gc()->GetNotificationSignal());
    EXPECT_FALSE(Manager().StartRevenge("6"));
    EXPECT_FALSE(Manager().StartRevenge("5"));
    EXPECT_EQ(notifications.count, 1);
    EXPECT_FALSE(Manager().IsRevengeToggled());
    EXPECT_EQ(game.Sent("clientStat").back(),
              R"({"type":".client.revenge","info":{"attackerId":"42","battleId":"5","result":"failed"}})");
}

TEST(Revenge, ARefusalMarksTheReportAndLeavesNothingBehind)
{
    Driver game("grown", Attacked);
    using enum BattleMessage::RevengeState;
    for (const auto& [code, state] : {std::pair{"BATTLE_NOT_FOUND", Available},
                                      {"BATTLE_USER_ONLINE", EnemyOnline},
                                      {"BATTLE_USER_PROTECTED", EnemyUnderProtection}})
    {
        game.server.SetAnswer("battle_startRevengeFromBattleLog", std::string(R"({"errorCode":")") + code + "\"}");
        ASSERT_TRUE(Manager().StartRevenge("5"));
        EXPECT_TRUE(Manager().IsRevengeToggled());
        game.Settle();
        EXPECT_FALSE(Manager().IsRevengeToggled()) << code;
        EXPECT_EQ(Mail().GetDefenceMessage("5")->GetRevengeState(), state) << code;
        game.Wait(2s);
    }
}
