#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_logic/village/GameBuilding.h"
#include "tests/game_logic/army/Sample.h"
#include "tests/support/driver/Books.h"

#include <gmock/gmock.h>

namespace
{
constexpr int c_bomb = 201;
constexpr int c_whetstone = 1;                           // an artefact
constexpr int c_battleCry = 1;                           // a skill
constexpr int c_recruits = 1, c_goldFever = 15;          // tasks
constexpr int c_knightStone = 61, c_battleCryStone = 63; // raise the knight and his skill

void WellSupplied(server::Turn& turn)
{
    ReadyToTrain(turn);
    for (const int id : {c_knightStone, c_battleCryStone, c_resourceRuneArtefact})
        turn.player.resources[id] = 300;
    turn.player.resources[c_gold] = 500'000;
    turn.player.heroes = {{c_ranger, 1, turn.now + 900}};
    turn.player.charges = {{c_bomb, 2}};
    turn.player.artefacts.clear();
    turn.player.tasks = {{c_recruits, {.progress = 20}}, {c_goldFever, {.progress = 2000}}};
    turn.player.helpAvailable = turn.now + 600;
}

/// Whether the question leaves a frame before the order, or with it.
class OlderAnswers : public testing::TestWithParam<bool>
{
};

INSTANTIATE_TEST_SUITE_P(AskedFor, OlderAnswers, testing::Bool(),
                         [](const auto& info) { return info.param ? "Before" : "InTheSameFrame"; });
} // namespace

TEST_P(OlderAnswers, UndoNothing)
{
    Driver game("grown", WellSupplied);
    auto& researches = *Sl::Get<ResearchManager>();
    const int forge = ResearchManager::GetForgeByUnitId(c_fighter)->GetServerId();
    const auto research = [&](int unitId) { return researches.StartResearch(ResearchType::Unit, forge, unitId, 2, 0); };

    const auto askArmies = [] { Armies().RequestCake(); };
    const auto askAll = [] {
        gc()->GetSelfInfo();
        Armies().RequestCake();
    };
    const auto askHeroes = [] { Heroes().GetHeroesList(); };
    const auto askArtefacts = [] { Artefacts().RequestArtefacts(); };
    const auto askResearches = [&] { researches.RequestResearchQueue(); };
    const struct
    {
        const char* order;
        std::function<void()> ask, give;
        std::function<bool()> holds;
    } cases[] = {
        {"soldiers", askArmies, [] { Armies().Enqueue(2, c_archer, false, true); },
         [] { return Armies().GetUnitInfo(2, c_archer).count == 1; }},
        {"refills", askArmies, [] { Armies().SetAutoReplenish(true); }, [] { return Armies().GetAutoReplenish(); }},
        {"a boost", askAll, [] { Armies().BuyBoost(0); }, [] { return Armies().GetBoostTimeLeft() > 3500; }},
        {"a hero", askHeroes, [] { Heroes().CheckAndBuyHero(c_knight); },
         [] { return Heroes().GetLevel(c_knight) == 1; }},
        {"his level", askHeroes, [] { Heroes().CheckAndLevelUpHero(c_knight); },
         [] { return Heroes().GetLevel(c_knight) == 2; }},
        {"his skill", [] { Heroes().CheckAndLevelUpHero(c_knight); },
         [] { Heroes().CheckAndUpgradeSkill(c_knight, c_battleCry); },
         [] { return Heroes().GetHeroSkillLevel(c_knight, c_battleCry) == 1; }},
        {"a cure", askHeroes, [] { Heroes().CheckAndAccelerateHero(c_ranger); }, [] { return !Heroes().IsAnyHurt(); }},
        {"an artefact", askArtefacts, [] { Artefacts().CreateArtefact(c_whetstone); },
         [] { return Artefacts().HasArtefact(c_whetstone); }},
        {"an offer of the tavern", [] { Heroes().GetHeroesShop(false); },
         [] { Heroes().CheckAndBuyHeroSlot(0, Heroes().GetShopSlots().at(0).libId); },
         [] { return Heroes().GetShopSlots().at(0).boughtAmount == 1; }},
        {"fewer charges", [] { Traps().RequestTrapCharges(); },
         [] {
             Traps().RequestDeleteCharges({{c_bomb, 1}});
         },
         [] { return Traps().GetChargeAmount(c_bomb) == 1; }},
        {"more charges", [] { Traps().RequestTrapCharges(); },
         [] {
             Traps().AddCharge(c_bomb); // for an empty trap
             Traps().AddCharge(c_bomb);
             Traps().BuyoutQueue();
         },
         [] { return Traps().GetChargeAmount(c_bomb) == 2; }},
        {"a research", askResearches, [&] { research(c_fighter); },
         [&] { return researches.GetTimeLeft(forge) > 0 || !research(c_archer); }},
        {"its end", askResearches, [&] { researches.AccelerateResearch(forge); },
         [&] { return researches.GetTimeLeft(forge) == 0; }},
        {"a task's reward",
         [] {
             Perks().FarmTask(c_recruits); // tells what has changed,
             Perks().RequestTasks();       // and this all tasks
         },
         [] { Perks().FarmTask(c_goldFever); }, [] { return Perks().GetTaskState(c_goldFever)->farmed; }},
        {"no wait for the next request", [] { ClanHelp().RpcGetRequestCooldown(); },
         [] { ClanHelp().SkipRequestCooldown(); }, [] { return !ClanHelp().IsRequestCdActive(); }},
    };
    for (const auto& [order, ask, give, holds] : cases)
    {
        ask();
        game.Step(GetParam());
        give();
        for (int frame = 0; frame < 6; ++frame, game.Step())
            EXPECT_TRUE(holds()) << order << ", frame " << frame;
        game.Settle();
    }
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());
}
