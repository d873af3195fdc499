// What many windows share: the question before paying, prices, bars, lines of rewards.

#include "Shopping.h"

#include "dialogs/vorlaith/battle/BattleBoostProgress.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/rewards/RewardLine.h"
#include "dialogs/vorlaith/shop/Clovers.h"
#include "dialogs/vorlaith/shop/SpendDialog.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/ProgressbarItem.h"
#include "haxe/BattleData.h"
#include "schemas/rewards_generated.h"

using Lib::RewardType;

namespace
{
// Puts single widgets on the screen and checks the text, colours, sizes and callbacks that the
// windows built from them rely on. Put hangs a node into the active window and returns it, so a
// test can fill it and read it back. Apart from the payment question, which is pushed as a real
// dialog, no window of the game has to be opened for this. Few of the checks look at the server's
// record; they compare the widgets with values worked out from their input.
template <class T>
T& Put(T* node, float x, float y)
{
    node->setPosition(x, y);
    Dialogs().GetActiveGui()->addChild(node, 5);
    return *node;
}

// The subtype is derived from type and id, so the three can't contradict each other.
Gift GiftOf(RewardType type, int id, int64_t amount)
{
    return {type, utils::gift::GetRewardSubtype(type, id), id, amount};
}
} // namespace

ON_BOTH_SCREENS(Pieces);

TEST_P(Pieces, TheQuestionBeforePayingPaysOnceAndSaysWhenItCloses)
{
    // Fewer rubies than the 25 asked for below. The dialog runs the button's callback all the
    // same, so checking the balance is up to whoever supplies that callback.
    Driver game({.player = "largest", .prepare = Holding({{c_rubies, 20}}), .screen = GetParam()});
    int paid = 0, closed = 0;
    // The callbacks hold references to both counters, which therefore have to outlive the dialogs.
    const auto ask = [&] {
        SpendDialog* dialog =
            SpendDialog::Create("Finish now?", "Finish the upgrade of your <s color=\"4f7a22\">Archer tower</s> at "
                                               "once, for rubies or with one of your items?");
        dialog->ShowBackground(true);
        dialog->SetCloseCallback([&] { ++closed; });
        dialog->AddButton(ResourceMap{{c_rubies, 25}}, [&] { ++paid; });
        // Adds 100 and not 1, so that a tap reaching the wrong button would show in the sum.
        dialog->AddButton(1, [&] { paid += 100; });
        Dialogs().PushDialog(dialog);
        game.See("SpendDialog");
    };
    ask();
    game.Picture("two-ways");
    // Two quick taps give one payment and one closing.
    game.DoubleTap("SpendDialog", "25");
    EXPECT_EQ(paid, 1);
    EXPECT_EQ(closed, 1);
    ask();
    game.Back();
    game.SeeNo("SpendDialog");
    EXPECT_EQ(paid, 1);
    // Going back counts as closing but not as paying.
    EXPECT_EQ(closed, 2);
}

TEST(Prices, ShowWhatIsLackingAndFitTheirRoom)
{
    Driver game;
    // Gold is held exactly, food is one short, and rubies are missing from the held map, which
    // counts as having none.
    const ResourceMap cost{{c_food, 500}, {c_gold, 100}, {c_rubies, 1'000'000'000}}, held{{c_gold, 100}, {c_food, 499}};
    engine::Node* room = engine::Node::create();
    room->setContentSize({120, 40});
    const CostGuiHelper helper{.m_node = room, .m_cost = &cost, .m_available = &held, .m_formatter = FormatGrouped};
    const auto pairs = helper.FitIntoNode();
    ASSERT_THAT(pairs, SizeIs(3));
    EXPECT_EQ(pairs[0]->m_label->string(), formatNumber(1'000'000'000));
    EXPECT_EQ(pairs[0]->m_label->color(), helper.m_notEnoughColor) << "none is held";
    EXPECT_EQ(pairs[1]->m_label->color(), helper.m_textColor) << "just enough";
    EXPECT_EQ(pairs[2]->m_label->color(), helper.m_notEnoughColor);
    // The billion in rubies makes the row too wide, so it is brought to the room's 120.
    EXPECT_NEAR(room->children().front()->boundingBox().width, 120, 0.1f);

    EXPECT_EQ(helper.CreateAndLayoutCostDataWithTime(90).back()->m_amount, 90);
    // Three costs and the time, which comes last. This call doesn't squeeze the row: the room
    // grows past its 120 instead.
    EXPECT_EQ(room->childCount(), 4u);
    EXPECT_GT(room->contentSize().width, 120);

    // Below double a bonus reads as a percentage, 1.15 as +15%; from double on as a factor,
    // without a needless decimal.
    for (const auto& [factor, text] : {std::pair(1.15f, "+15%"), {1.3f, "+30%"}, {2.0f, "x2"}, {2.5f, "x2.5"}})
        EXPECT_EQ(BonusDialog::FormatMultiplier(factor), text);
}

TEST(RewardLines, ShowTheGiftsOfTheirKind)
{
    Driver game("grown");
    const std::vector<Gift> gifts{GiftOf(RewardType::Unit, 1, 3),
                                  GiftOf(RewardType::Resource, c_gold, 1500),
                                  GiftOf(RewardType::Spell, 1, 2),
                                  GiftOf(RewardType::Unit, 4, 12),
                                  GiftOf(RewardType::Resource, c_rubies, 30),
                                  GiftOf(RewardType::Artefact, 4, 1)};
    std::vector<std::string> texts;
    // Each line is handed the whole list and has to pick the gifts of its own kind, keeping their
    // order: units 1 and 4 read x3 x12.
    for (const RewardLine::Type type :
         {RewardLine::Resources, RewardLine::Units, RewardLine::Spells, RewardLine::Artefacts, RewardLine::Jackpot})
    {
        RewardLine& line =
            Put(Dialogs().CreateFromModel<RewardLine>("Dialogs/Roulette/RouletteRewardX10Dialog.rsa", "RewardLine"),
                260, 640 - 126 * float(texts.size()));
        line.SetReward(type, gifts);
        EXPECT_EQ(line.GetElement("m_artifactPlaceholder1")->childCount(), type == RewardLine::Artefacts ? 1u : 0u);
        texts.push_back(screen::TextOf(line));
    }
    EXPECT_THAT(texts, testing::ElementsAre("Resources 1.5k 30", "Troops x3 x12", "Spells x2", "Artefacts",
                                            "Top prize Jackpot!"));

    ProgressbarItem& gain = Put(Dialogs().Create<ProgressbarItem>("progressbar_item.ccbi"), 340, 80);
    // The bar reaches to value plus gain: (400 + 200) / 1000 = 0.6.
    gain.SetInfo(ProgressbarItem::HitPoints, 400, 200, 1000);
    ProgressbarItem& fill = Put(Dialogs().Create<ProgressbarItem>("progressbar_item.ccbi"), 680, 80);
    // 150 of 100 is more than full, and the bar stops at 1.
    fill.SetInfo(ProgressbarItem::Fill, 150, 0, 100);
    EXPECT_FLOAT_EQ(gain.GetElement("m_back2Sprite")->scaleX(), 0.6f);
    EXPECT_FLOAT_EQ(fill.GetElement("m_fullSprite")->scaleX(), 1);
    game.stage.shot("RewardLines");
}

TEST(BoostComparison, ABarWithoutADurationEndsAtItsOutcome)
{
    Driver game;
    BattleBoostProgress& overlay = Put(BattleBoostProgress::create(), 683, 384);
    auto& bar = *screen::FirstOf<BoostProgressBar>(&overlay);
    const auto& states = *screen::FirstOf<RSX::MultiStateNode>(&bar);
    bar.SetData(BoostProgressBar::Power, 3, 1, false);
    // Taken before the start, as the state the bar has to show again at its end.
    const int outcome = states.GetState();
    // State 0 would make the comparison below prove little.
    ASSERT_GT(outcome, 0);
    bar.Start(true);
    game.Wait(5s);
    EXPECT_EQ(states.GetState(), outcome);
}

TEST(BoostComparison, LeansToTheStrongerSideAndSendsItsIconAway)
{
    Driver game;
    BattleBoostProgress& overlay = Put(BattleBoostProgress::create(), 683, 384);
    overlay.SetData({.power = 3, .resource = 1}, {.power = 1, .resource = 3}, true);
    // The overlay is asked for its own length, so the wait follows when the animation changes.
    game.Wait(Driver::Seconds(overlay.GetProgressAnimTime() + 0.8));
    game.stage.shot("BoostComparison");
    EXPECT_EQ(overlay.GetWinnerState(), 1) << "the defender's loot";

    int landings = 0;
    // Holds the icon after it has left the screen, as its position is still read at the end.
    const engine::RefPtr<ResourceIconAnim> icon(&Put(ResourceIconAnim::create(), 900, 400));
    const ScopedConnection landed = icon->GetResourceIconLandedConnection().Connect([&] { ++landings; });
    icon->PlayThenRemove(overlay.GetWinnerState(), {100, 700});
    game.SeeNo("ResourceIconAnim");
    // The overlay goes as well, though nothing here removes it.
    game.SeeNo("BattleBoostProgress");
    EXPECT_EQ(landings, 1);
    EXPECT_EQ(icon->position(), engine::Vec2(100, 700));
}
