// The whole crusade by touches, from the port to the prize.

#include "Raid.h"

using namespace raid;
using Crusade::IslandType;

class CrusadeRoad : public testing::TestWithParam<engine::Size>
{
};

INSTANTIATE_TEST_SUITE_P(Each, CrusadeRoad, testing::Values(Driver::c_wide, Driver::c_narrow), [](const auto& screen) {
    return std::string(screen.param == Driver::c_wide ? "wide" : "narrow");
});

namespace
{
void Arrive(Driver& game)
{
    ReachShore(game);
    game.Wait(2s);
}

/// Fights with the chosen army until all is won, and returns to the sea.
void Conquer(Driver& game)
{
    game.Tap("T_TO_BATTLE");
    Battlefield field(game);
    game.Wait(1s);
    SendAll(field, game);
    game.Wait(3s);
    game.Picture("battle");
    field.FightToTheEnd();
    game.Until([&] { return game.Sees("T_OK_GOOD"); });
    game.Wait(1s);
    game.Picture("won");
    game.Tap("T_OK_GOOD");
    ReachSea(game);
    game.Wait(8s);
    game.Picture("stars");
}
} // namespace

TEST_P(CrusadeRoad, LeadsFromThePortToThePrize)
{
    const auto prepare = [](server::Turn& turn) {
        Sailor()(turn);
        turn.player.resources[c_doubloons] = 20;
    };
    Driver::Options options = Voyager(prepare, "grown", GetParam());
    options.java = true;
    Driver game(options);
    SetSail(game);
    game.Picture("sea");
    game.Tap("m_button_OnAttack");
    Arrive(game);
    ChooseTwoPacks(game);
    game.Tap("m_itemUnit3");
    game.Tap("T_OPEN");
    game.Tap("m_packSelector", "12x");
    game.Picture("army");
    Conquer(game);
    TapIsland(game, Find(IslandType::Totem));
    game.Tap("T_COLLECT_TOTEM");
    game.Wait(6s);
    game.Picture("way");

    game.Tap("m_button_OnAttack");
    Arrive(game);
    ChooseTwoPacks(game);
    game.Tap("m_packSelector", "12x");
    Conquer(game);
    TapIsland(game, Find(IslandType::Skelet));
    game.Tap("T_COLLECT_SKELET");
    game.See<PearlShopRewardDialog>();
    game.Back(); // all at once
    game.Wait(2s);
    game.Picture("chest");
    game.Tap("PearlShopRewardDialog", "T_COLLECT");

    game.Tap("m_button_OnJournal");
    game.Picture("journal");
    game.Tap("CrusadeLogDialog", "T_SHARE_REPLAY");
    game.Tap("T_SEND");
    game.See("CrusadeLogDialog", "T_REPLAY_SHARED");
    EXPECT_EQ(game.Sent("allianceShareCrusadeBattle").size(), 1u);
    game.Tap("CrusadeLogDialog", "T_REPLAY");
    Battlefield(game).FightToTheEnd();
    game.Picture("replay");
    ReachSea(game);
    game.Wait(2s);

    game.Tap("m_button_OnPlus");
    game.Tap("CrusadeShopDialog", "T_CRUSADE_FREE");
    game.Wait(3s);
    game.Picture("shop");
    game.Tap("CrusadeShopDialog", "m_button_OnClose");

    game.Tap("m_button_OnRank");
    game.Picture("tournament");
    game.Tap("CrusadeTourneyDialog", "Owls");
    game.Wait(1s);
    game.Picture("clan");
    game.Tap("CrusadeTourneyDialog", "Oakhill");
    game.Picture("member");
    game.Tap("M_VISIT");
    game.See("VisitGuiLayer");
    game.Wait(1s);
    game.Picture("visit");
}
