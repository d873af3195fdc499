#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "tests/game_logic/army/Sample.h"

namespace
{
using Status = Lib::PerkTaskState::Status;

// Tasks. The first four make the first perk; 1 to 8 are on the first tab.
constexpr int c_train20 = 1;
constexpr int c_train500 = 2; // from castle 3
constexpr int c_fighterLevel2 = 3;
constexpr int c_train30Archers = 5;
constexpr int c_castleRing = 13;
constexpr int c_collect2000Gold = 15;
constexpr int c_spend10000Food = 16;
constexpr int c_castleLevel3 = 18;

const Lib::PerkTaskState& Task(int id)
{
    return *Perks().GetTaskState(id);
}

std::vector<int> Listed(int tab)
{
    std::vector<int> ids;
    for (const auto& state : *Perks().GetTasks(tab))
        ids.push_back(state->id);
    return ids;
}

void ExpectSameProgress(Driver& game)
{
    for (const auto& [id, task] : game.Record().tasks)
        EXPECT_EQ(std::pair(Task(id).progress, int(Task(id).farmed)), std::pair(task.progress, task.farmed))
            << "task " << id;
}

void SeeAllPopups()
{
    for (const int id : std::vector(Perks().GetPopupsQueue()))
        Perks().TaskShown(std::abs(id), INT64_MAX, true, true);
}

/// The castle alone, in a ring of walls whose first corner stands one cell aside.
void CastleInOpenRing(server::Turn& turn)
{
    server::Building castle = KeepOne(turn.player, c_castle, 3);
    castle.x = castle.y = 30;
    turn.player.buildings = {castle};
    const int size = turn.game.data.Building(c_castle)->width;
    for (int x = -1; x <= size; ++x)
        for (int y = -1; y <= size; ++y)
            if (x < 0 || y < 0 || x == size || y == size)
                turn.player.buildings.push_back({.id = 100 + int(turn.player.buildings.size()),
                                                 .typeId = c_wall,
                                                 .level = 1,
                                                 .x = 30 + x,
                                                 .y = 30 + y});
    --turn.player.buildings[1].x;
}
} // namespace

TEST(PerkTasks, CountTrainingFinishAndStrengthenTheirPerk)
{
    Driver game("grown", ReadyToTrain);
    SeeAllPopups();
    const int doneBefore = Perks().GetDoneTaskCount();
    Heard done(Perks().GetTaskDoneSignal());
    ArmyManager& armies = Armies();
    for (int i = 0; i < 20; ++i)
        armies.Enqueue(1, i < 12 ? c_fighter : c_archer, false, false);
    armies.Flush();
    EXPECT_EQ(Task(c_spend10000Food).progress, 700);

    game.Skip(205s);
    game.Until([] { return Task(c_train20).progress == 10; });
    game.Step(2);
    EXPECT_EQ(Perks().GetPopupsQueue(), std::vector{c_train20});
    Perks().TaskShown(c_train20, 10, true, true);
    EXPECT_EQ(game.Record().tasks[c_train20].clientData, 10);
    EXPECT_EQ(done.count, 0);

    armies.Accelerate(1, false);
    game.Settle();
    EXPECT_EQ(Task(c_train30Archers).progress, 8);
    EXPECT_EQ(Perks().GetPopupsQueue(), std::vector{-c_train20});
    EXPECT_EQ(std::pair(done.count, Perks().GetDoneTaskCount()), std::pair(1, doneBefore + 1));
    EXPECT_EQ(std::pair(Perks().GetCurrentTab(), Listed(1).front()), std::pair(1, c_train20));
    EXPECT_EQ(Perks().GetPerkState(1)->power, -1);

    Perks().FarmTask(c_train20);
    Perks().FarmTask(c_train500); // far from done
    ExpectSameProgress(game);
    EXPECT_EQ(std::pair(Task(c_train20).status, Task(c_train500).status),
              std::pair(Status::Farmed, Status::InProgress));
    EXPECT_EQ(std::pair(Perks().GetPerkState(1)->value, Perks().GetPerkState(1)->power), std::pair(10, 1));
    EXPECT_EQ(Perks().GetFarmedTaskCount(), 1);
}

TEST(PerkTasks, CountMinesResearchAndWhatStandsAlready)
{
    constexpr int goldMine = 2;
    Driver game("grown", [](server::Turn& turn) { KeepOne(turn.player, goldMine, 2).volume = 300; });
    EXPECT_EQ(Task(c_castleLevel3).status, Status::Done);

    const int64_t gold = Held(c_gold);
    const BuildingManager& buildings = Buildings();
    Home().CollectResourceFromBuilding(buildings.GetBuildingServerId(goldMine));
    game.Settle();
    EXPECT_GE(Held(c_gold), gold + 300);
    EXPECT_EQ(Task(c_collect2000Gold).progress, Held(c_gold) - gold);

    Sl::Get<ResearchManager>()->StartUnitResearch(buildings.GetBuildingServerId(c_laboratory), c_fighter, 2, 0);
    game.Skip(1h + 2s);
    EXPECT_EQ(Task(c_fighterLevel2).status, Status::Done);
    ExpectSameProgress(game);

    Perks().FarmTask(c_castleLevel3);
    EXPECT_FLOAT_EQ(Perks().GetPerkMultiplier(Lib::PerkDescription::PerkType::Starmoney), 0.01f);
}

TEST(PerkTasks, ARingOfWallsCountsOnceItsCornersAreClosed)
{
    Driver game("grown", CastleInOpenRing);
    EXPECT_EQ(Task(c_castleRing).status, Status::InProgressSpecial);
    Tell(game, [](server::Turn& turn) { ++turn.player.buildings[1].x; });
    EXPECT_EQ(Task(c_castleRing).status, Status::Done);
    EXPECT_EQ(game.Record().tasks[c_castleRing].progress, 1);
}

TEST(PerkTasks, AHigherCastleUnlocksThem)
{
    Driver game("grown", [](server::Turn& turn) { KeepOne(turn.player, c_castle, 2); });
    EXPECT_EQ(Listed(1), (std::vector{1, 3, 5, 6, c_train500})) << "of the locked ones only the first";
    Tell(game, [](server::Turn& turn) { KeepOne(turn.player, c_castle, 3); });
    EXPECT_EQ(Listed(1), (std::vector{1, 2, 3, 4, 5, 6, 7, 8}));
}

TEST(PerkTasks, AFullListReplacesAllAndPopupsNeverSeenComeAgain)
{
    Driver game("grown");
    const auto list = [&](const std::string& tasks) {
        game.server.SetAnswer("perkTask_update", tasks);
        Perks().RequestTasks();
        game.Settle();
    };
    const std::string four =
        R"([{"id":1,"progress":25},{"id":2,"progress":250},{"id":3,"progress":2},{"id":5,"progress":15},{"id":99}])";
    list(four);
    EXPECT_EQ(Perks().GetPopupsQueue(), (std::vector{-3, -1})) << "two at most, the finished first";
    EXPECT_EQ(game.Record().tasks[5].clientData, 15) << "the others count as seen";
    list(four);
    EXPECT_EQ(Perks().GetPopupsQueue(), (std::vector{-3, -1}));

    list(R"([{"id":1,"progress":3},{"id":3,"farmed":1}])");
    EXPECT_EQ(Listed(1), std::vector{1});
    EXPECT_EQ(Perks().GetDoneTaskCount(), 0);

    const size_t marks = game.Sent("perkTask_setClientData").size();
    Perks().TaskShown(1, 3, false, true);
    EXPECT_EQ(Task(1).clientData, 0) << "no popup was pending";
    Perks().TaskShown(1, 2, false, false);
    EXPECT_EQ(game.Sent("perkTask_setClientData").size(), marks);
    game.Wait(5s);
    EXPECT_EQ(game.Record().tasks[1].clientData, 3);

    game.server.Push("user.state", R"({"perkTask":[{"id":1,"progress":5000000000,"clientData":5000000000}]})");
    game.Until([] { return Task(1).status == Status::Done; });
    EXPECT_EQ(Task(1).clientData, 5'000'000'000);
}

TEST(Perks, OnlyThePlayerAskedForLastIsCompared)
{
    Driver game("grown");
    const RawPlayer first = game.AddPlayer("grown");
    const RawPlayer second = game.AddPlayer("grown");
    game.server.WithPlayer(second.id, [](server::Turn& turn) { turn.player.tasks[c_train500] = {500, 1}; });
    std::vector<int> values;
    const ScopedConnection watch = Perks().GetPerksInfoSignal().Connect(
        [&](const std::shared_ptr<PerksInfo>& perks) { values.push_back(perks->GetPerkState(1)->value); });
    Perks().RequestCompareVillage(first.id);
    Perks().RequestCompareVillage(second.id);
    game.Settle();
    EXPECT_EQ(values, std::vector{20});
}
