#include "common/utils/JsonHelper.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/player/UserSettingsManager.h"
#include "promo_actions/InfoWindowAction.h"
#include "promo_actions/InfoWindowPopup.h"
#include "promo_actions/PromoActionPresentation.h"
#include "promo_actions/PromoActionsController.h"
#include "promo_actions/PromoActionsDialog.h"
#include "server/rules/Stock.h"
#include "tests/play/overlays/Overlays.h"
#include "tests/support/Holdings.h"

using testing::Contains;
using testing::HasSubstr;

namespace
{
ON_BOTH_SCREENS(Promo);

constexpr int64_t c_evening = 1'781'085'600 + 7 * 3600; // several sales run

PromoActionsController& Sales()
{
    return *Sl::Get<PromoActionsController>();
}

PromoAction OnButton(Driver& game)
{
    return dynamic_cast<PromoActionView&>(game.See("m_promoActionsButton")).GetAction();
}

void LacksABuilder(server::Turn& turn)
{
    constexpr int c_fourthHut = 15;
    std::erase_if(turn.player.buildings, [](const server::Building& one) { return one.typeId == c_fourthHut; });
}

void ComesNextDay(server::Turn& turn)
{
    LacksABuilder(turn);
    server::Set(turn.player.settings, "PrevSessionStartTime", server::Json(turn.now - 86400));
}

TEST_P(Promo, TheButtonShowsTheSalesInTurnAndListsThem)
{
    Driver game({.player = "grown", .prepare = LacksABuilder, .screen = GetParam(), .time = c_evening});
    ASSERT_GT(Sales().GetActions().size(), 3u);
    const PromoAction first = OnButton(game);
    game.Wait(1s);
    game.Picture("button");
    game.Skip(12s);
    game.Wait(1.5s);
    const PromoAction second = OnButton(game);
    EXPECT_FALSE(second == first);

    game.Tap("m_promoActionsButton");
    auto& table = dynamic_cast<engine::TableView&>(game.See("PromoActionsDialog", "m_tableView"));
    game.Picture("list");
    const auto row = [&](int index) {
        return dynamic_cast<PromoActionView&>(*table.cellAtIndex(index)->children().front()).GetAction();
    };
    EXPECT_TRUE(row(0) == second);
    EXPECT_LE(row(1).timestampEnd, row(2).timestampEnd);

    // The list is built anew under the open window.
    Heard changed(Sales().GetNewActionSignal());
    gc()->RequestBuildings();
    game.Settle();
    EXPECT_EQ(changed.count, 0);
    game.Drag("m_tableView", {0, -350});
    game.ScrollTo("m_tableView", "T_BUILDERS_DAY");
    game.Picture("scrolled");
    game.Tap("T_BUILDERS_DAY", "m_buttonMore");
    game.See("Shop2Dialog");
    EXPECT_THAT(game.Sent("clientStat"), Contains(HasSubstr(R"("from":"button")")));
}

TEST_P(Promo, OneSaleGreetsThePlayerAndTheNextWaits)
{
    Driver game({.player = "grown", .prepare = ComesNextDay, .screen = GetParam(), .time = c_evening});
    game.See("PromoActionPresentation", "T_BUILDERS_DAY");
    EXPECT_FALSE(game.Sees("m_promoActionsButton"));
    game.Wait(0.5s);
    game.Picture("builder");
    game.SeeNo("PromoActionPresentation");
    EXPECT_EQ(OnButton(game).type, PromoAction::Type::BuilderSale);
    EXPECT_TRUE(server::Bool(game.Record().settings, "LoginWindow_BuilderWindow_Shown"));
    game.Wait(2s);
    EXPECT_FALSE(game.Sees("PromoActionPresentation")) << "during the cooldown";
}

TEST(Presentations, EverySaleThatRunsHasOneAndNoneKeepsTheButton)
{
    Driver game({.player = "grown", .time = c_evening});
    EXPECT_FALSE(game.Sees("PromoActionPresentation")) << "he has seen today's";
    for (const PromoAction& sale : std::vector(Sales().GetActions()))
    {
        PromoActionPresentation* window = Sales().CreatePresentation(sale);
        EXPECT_EQ(!window, sale.type == PromoAction::Type::PvpEvent) << toString(sale);
        if (!Dialogs().PushDialog(window))
            continue;
        game.Wait(0.5s);
        game.Picture(std::to_string(int(sale.type)));
        game.Back();
        EXPECT_EQ(OnButton(game).type, sale.type);
    }

    ASSERT_TRUE(Sales().CreatePresentation({PromoAction::Type::Roulette})); // and dropped
    EXPECT_FALSE(game.Sees("m_promoActionsButton"));
    EXPECT_EQ(OnButton(game).type, PromoAction::Type::Roulette);
}

TEST(LoginWindows, KeepToTheirEntries)
{
    using Frequency = IInfoWindow::Frequency;
    Driver game("grown");
    const auto make = [](const std::string& members) {
        return InfoWindowAction::FromJson(JsonHelper::FromString("{" + members + "}"));
    };
    EXPECT_FALSE(make(R"("name":"rouletteWindow","order":1,"frequency":"life")"));
    EXPECT_FALSE(make(R"("name":"RouletteWindow","order":null,"frequency":"life")"));
    EXPECT_FALSE(make(R"("name":"RouletteWindow","order":1)"));
    EXPECT_TRUE(make(R"("name":"BundleWindowHero16","order":1,"frequency":"")"));

    const std::string roulette = R"("name":"RouletteWindow","order":1,)"; // which he has seen
    EXPECT_TRUE(make(roulette + R"("frequency":"cycle")")->IsCanBeShown());
    EXPECT_FALSE(make(roulette + R"("frequency":"cycle","thLimit":99)")->IsCanBeShown());
    const auto life = make(roulette + R"("frequency":"life")");
    life->ResetFrequency(Frequency::Cycle);
    EXPECT_FALSE(life->IsCanBeShown());
    make(roulette + R"("frequency":"Cycle")")->ResetFrequency(Frequency::Cycle);
    EXPECT_TRUE(life->IsCanBeShown());
}

TEST(LoginWindows, TheCartIsExplainedOnce)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.cart = server::AmountsJson({{26, 100}});
        server::Set(turn.player.settings, "ShowSand2CartTutor", server::Json(true));
    });
    game.See("T_SAND2CART_TUTOR");
    game.Wait(1s);
    game.Picture("hint");
    game.stage.tap({600, 100});
    game.SeeNo("T_SAND2CART_TUTOR");
    game.Wait(2s);
    EXPECT_FALSE(game.Sees("T_SAND2CART_TUTOR"));
    EXPECT_FALSE(game.Record().settings.HasMember("ShowSand2CartTutor"));
}

TEST(LoginWindows, WaitWhileABuildingIsPlaced)
{
    Driver game("grown", [](server::Turn& turn) { turn.player.cart = server::AmountsJson({{26, 100}}); });
    gc()->GetHomeMapLayer()->AddBuildingGizmo(c_wall);
    UserSettings().SetSetting("ShowSand2CartTutor", true);
    Dialogs().PushPopup(std::make_shared<InfoWindowPopup>());
    game.Wait(3s);
    EXPECT_TRUE(HomeMapController::GetTempObject());
    game.Back();
    game.See("T_SAND2CART_TUTOR");
}
} // namespace
