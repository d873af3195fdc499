#include "game_logic/daily_quest/DailyQuestManager.h"
#include "haxe/BattleData.h"
#include "tests/support/Holdings.h"
#include "tests/support/driver/Driver.h"

namespace
{
using Battle::BattleType;

TEST(DailyQuest, ThreeWinsEarnTheDaysReward)
{
    Driver game("grown", [](server::Turn& turn) { turn.player.dailyPvp = {.winStreak = 1, .progress = 6}; });
    auto& quest = DailyQuest();
    Heard updated(quest.GetUpdateConnection());
    Heard farmed(quest.GetOnFarmRewardConnection());
    quest.FarmDailyQuest();
    EXPECT_FALSE(quest.IsFarmed());

    const struct
    {
        BattleType type;
        int stars;
        int streak;
        int updates;
    } battles[] = {{BattleType::Pvp, 3, 2, 1}, {BattleType::Mission, 0, 2, 1}, {BattleType::Pvp, 2, 0, 2},
                   {BattleType::Pvp, 0, 0, 2}, {BattleType::Pvp, 3, 1, 3},     {BattleType::Pvp, 3, 2, 4},
                   {BattleType::Pvp, 3, 3, 5}, {BattleType::Pvp, 0, 3, 5}};
    for (const auto& battle : battles)
    {
        quest.OnBattleEnded(battle.type, battle.stars);
        EXPECT_EQ(quest.GetCurrentWinStreak(), battle.streak) << &battle - battles;
        EXPECT_EQ(updated.count, battle.updates) << &battle - battles;
    }

    // The server saw none of these battles.
    quest.FarmDailyQuest();
    EXPECT_SAME_RESOURCES(game);
    EXPECT_TRUE(farmed.Value().empty());
    EXPECT_FALSE(quest.IsFarmed());
    game.OnServer([](server::Turn& turn) { turn.player.dailyPvp.winStreak = 3; });
    quest.RequestDailyQuestState();
    game.Settle();

    const int64_t runes = Held(c_resourceRuneArtefact);
    quest.FarmDailyQuest();
    quest.FarmDailyQuest();
    EXPECT_EQ(Held(c_resourceRuneArtefact), runes + 115) << "the chest and the seventh day's";
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(farmed.count, 2);

    game.Skip(15h);
    EXPECT_FALSE(quest.IsFarmed());
    EXPECT_EQ(quest.GetCurrentProgress(), 0);
    EXPECT_EQ(game.Record().dailyPvp.progress, 0);
}

TEST(DailyQuest, ANightInTheBackgroundTakesOnlyTheStreak)
{
    Driver game("grown", [](server::Turn& turn) { turn.player.dailyPvp = {.winStreak = 2, .progress = 3}; });
    game.LeaveFor(20h);
    game.Settle();
    EXPECT_EQ(DailyQuest().GetCurrentProgress(), 3);
    EXPECT_EQ(DailyQuest().GetCurrentWinStreak(), 0);
    game.OnServer([](server::Turn& turn) { turn.player.dailyPvp.winStreak = 1; });
    game.Skip(10s);
    EXPECT_EQ(DailyQuest().GetCurrentWinStreak(), 1) << "the new day is asked for once the game is in step";
}

TEST(DailyQuest, AnEarnedRewardOutlastsAWeakerAttack)
{
    Driver game("beginner");
    RawPlayer other = game.AddPlayer("grown");
    constexpr std::pair<int, int> c_battles[] = {{3, 1}, {1, 0}, {3, 1}, {3, 2}, {3, 3}, {1, 3}};
    for (const auto& [stars, streak] : c_battles)
    {
        const server::Json battle = other.Call("battle_startPvp");
        const std::string config = server::Text(battle, "config");
        const int trophies = std::atoi(config.c_str() + config.find("\nscore ") + 7) * stars / 3;
        const std::string ending = "end 9 1 " + std::to_string(stars) + " 100 " + std::to_string(trophies);
        const std::string finish =
            server::ToText(server::Object({{"battleId", server::Text(battle, "battleId")}, {"commands", ending}}));
        EXPECT_EQ(server::ToText(other.Call("battle_finish", finish)), "true");
        EXPECT_EQ(game.Record(other.id).dailyPvp.winStreak, streak);
    }
}

TEST(DailyQuest, IsClosedToTheFirstCastle)
{
    Driver game("beginner", [](server::Turn& turn) { turn.player.buildings.front().level = 1; });
    DailyQuest().OnBattleEnded(BattleType::Pvp, 3);
    EXPECT_EQ(DailyQuest().GetCurrentWinStreak(), 0);
    EXPECT_TRUE(game.Sent("dailyPvp_state").empty());
}
} // namespace
