// The workbench itself: what is wrong with a window has to come to light, in words that name it.

#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/CCLayerPanZoom.h"
#include "common/network/PushClient.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ScrollView.h"
#include "game_logic/village/map/Isometry.h"
#include "network/GameProtocol.h"
#include "tests/support/CompiledLayout.h"
#include "tests/support/driver/Driver.h"
#include "tests/support/driver/Screen.h"

#include <gmock/gmock.h>
#include <gtest/gtest-spi.h>

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
class TrialDialog final : public CCBDialog
{
public:
    int presses = 0;

private:
    CCB_BUTTON(OnBuy);
    CCB_MEMBER(Label, m_labelTitle);
};

void TrialDialog::OnBuy()
{
    ++presses;
}

CCB_CLASS(TrialDialog);

std::string At(int x, int y)
{
    return "position: {x: " + std::to_string(x) + ", y: " + std::to_string(y) + "}, anchor: {x: 0.5, y: 0.5}, ";
}

std::string TextAt(int x, int y, const std::string& text, const std::string& more = "")
{
    return "{class_name: \"Label\", " + At(x, y) + more + "text: {text: \"" + text + "\", size: 24}},";
}

std::string ButtonAt(int x, int y, const std::string& more, const std::string& selector = "selector: \"OnBuy\"")
{
    return "{class_name: \"Button\", " + At(x, y) + more +
           "button: {normal: {frame: \"white.png\"}, preferred: {w: 120, h: 60}, " + selector + "}},";
}

const std::string c_title = TextAt(600, 700, "Title", "member: \"m_labelTitle\", ");

/// In place of the last one.
TrialDialog& Open(Driver& game, const std::string& children)
{
    const TemporaryFolder folder;
    const std::string root = "{class_name: \"TrialDialog\", size: {w: 1366, h: 768}, children: [" + children + "]}";
    Dialogs().CloseAllDialogs();
    Dialogs().OpenDialog(Dialogs().Create<TrialDialog>(folder.write("trial.ccbi", CompiledLayout(root))));
    return game.See<TrialDialog>();
}

/// What the steps would fail a test with.
std::vector<std::string> FailuresOf(const std::function<void()>& steps)
{
    testing::TestPartResultArray results;
    try
    {
        const testing::ScopedFakeTestPartResultReporter catcher(&results);
        steps();
    }
    catch (const testing::AssertionException&)
    {
    }
    std::vector<std::string> messages;
    for (int i = 0; i < results.size(); ++i)
        messages.push_back(results.GetTestPartResult(i).message());
    return messages;
}
} // namespace

TEST(Workbench, EachMistakeOfAWindowFailsTheTestByName)
{
    const std::pair<std::string, const char*> windows[] = {
        {TextAt(600, 700, "Title", "member: \"m_labelTitel\", "), "Node m_labelTitle is not init"},
        {c_title + ButtonAt(600, 300, "", "selector: \"OnBye\""), "TrialDialog has no handler \"OnBye\""},
        {c_title + R"({class_name: "Sprite", picture: {frame: "icon_unicorn.png"}})",
         "\"icon_unicorn.png\" is missing"},
        {c_title + R"({class_name: "Label", text: {text: "T_UNICORN", locale_key: true}})",
         "No localization for T_UNICORN"},
    };
    Driver game;
    Open(game, c_title + ButtonAt(600, 300, ""));
    EXPECT_THAT(FailuresOf(JudgeComplaints), IsEmpty());
    for (const auto& [children, mistake] : windows)
    {
        Open(game, children);
        EXPECT_THAT(FailuresOf(JudgeComplaints), ElementsAre(HasSubstr(mistake)));
    }

    gc()->GetProtocol()->AddRequestToBatch("ident", "unicorn_ride", false);
    game.Settle();
    EXPECT_THAT(FailuresOf(JudgeComplaints), ElementsAre(HasSubstr("doesn't know the call \"unicorn_ride\"")));

    ExpectComplaint("unicorn");
    EXPECT_THAT(FailuresOf(JudgeComplaints), ElementsAre(HasSubstr("Nothing complained of \"unicorn\"")));
}

TEST(Workbench, APictureIsJudged)
{
    const std::pair<std::string, const char*> windows[] = {
        {TextAt(600, 400, "Gold mine") + TextAt(640, 405, "Level 3"), "\"Level 3\" (Label) of TrialDialog overlap"},
        {ButtonAt(600, 300, "") + TextAt(600, 300, "Buy all of it right now"), "leaves its button"},
        {TextAt(1350, 300, "Far too far right"), "leaves the screen"},
        {ButtonAt(600, 300, "member: \"a\", ") + ButtonAt(700, 300, "member: \"b\", "), "The buttons a of"},
        {TextAt(600, 400, "Build T_GOLD_MINE"), "the raw T_GOLD_MINE"},
        {TextAt(600, 400, "Costs %param1% gold"), "the raw %param1%"},
        {TextAt(600, 400, "[Init me!]"), "the raw [Init me!]"},
    };
    Driver game;
    for (const auto& [children, fault] : windows)
    {
        Open(game, c_title + children);
        Node& scene = *Director::instance().runningScene();
        EXPECT_THAT(screen::Judge(scene, game.See("TrialDialog")), ElementsAre(HasSubstr(fault)));
    }
    EXPECT_THAT(FailuresOf([&] { game.Picture("raw"); }), ElementsAre(HasSubstr("[Init me!]")));

    Open(game, c_title + TextAt(600, 672, "Up by 5% or 10% a day") + TextAt(600, 700, "T_HIDDEN", "visible: false, ") +
                   ButtonAt(600, 300, "") + ButtonAt(720, 300, "") + TextAt(600, 300, "Buy"));
    game.Picture("sound");
}

TEST(Workbench, AFingerPressesOnlyWhatAPlayerCould)
{
    const std::string buy = "member: \"m_buttonBuy\", ";
    const std::pair<std::string, const char*> windows[] = {
        {"", "is not there"},
        {ButtonAt(600, 300, buy + "visible: false, "), "is hidden"},
        {ButtonAt(1600, 300, buy), "is outside the screen"},
        {ButtonAt(600, 300, buy, "selector: \"OnBuy\", enabled: false"), "is disabled"},
        {ButtonAt(600, 300, buy, ""), "is a dead button"},
        {ButtonAt(600, 300, buy) + ButtonAt(610, 300, "member: \"m_lid\", "), "is covered by m_lid"},
    };
    Driver game({.patience = 0s});
    for (const auto& [children, hindrance] : windows)
    {
        Open(game, c_title + children);
        EXPECT_THAT(FailuresOf([&] { game.Tap("TrialDialog", "m_buttonBuy"); }),
                    ElementsAre(testing::AllOf(HasSubstr(hindrance), HasSubstr("texts: \"Title\""))));
    }

    TrialDialog& window = Open(game, c_title + ButtonAt(600, 300, buy) + TextAt(600, 300, "Buy 5"));
    game.Tap("TrialDialog", "m_buttonBuy");
    game.Tap("Buy");
    EXPECT_EQ(window.presses, 2);
    EXPECT_FALSE(game.Sees("Bu"));
}

TEST(Workbench, ListsAreScrolledAndTextsTyped)
{
    Driver game({.patience = 0s});
    TrialDialog& window = Open(game, c_title);
    ScrollView* list = ScrollView::create({300, 200});
    list->setName("list");
    list->setDirection(ScrollView::Direction::Vertical);
    list->setPosition(500, 300);
    list->setContentSize({300, 1000});
    list->setContentOffset(list->minOffset());
    int chosen = 0;
    for (int number = 1; number <= 10; ++number)
    {
        Node* row = Node::create();
        row->setPosition(0, float(1050 - 100 * number));
        row->addChild(Label::createWithSystemFont("Row " + std::to_string(number), "", 24));
        ControlButton* button = ControlButton::create(NineSlice::createWithFrameName("white.png"));
        button->setPreferredSize({60, 50});
        button->setPosition(250, 0);
        button->addTarget(
            &window, "choose", [&, number](Control*, uint32_t) { chosen = number; }, ControlEvent::TouchUpInside);
        row->addChild(button, 0, "choose");
        list->addChild(row);
    }
    window.addChild(list);

    EXPECT_FALSE(game.Sees("Row 7"));
    game.ScrollTo("list", "Row 7");
    game.Tap("Row 7", "choose");
    EXPECT_EQ(chosen, 7);
    EXPECT_THAT(FailuresOf([&] { game.ScrollTo("list", "Row 11"); }), ElementsAre(HasSubstr("the list's end")));

    EditBox* box = EditBox::create({300, 50}, nullptr);
    box->setPosition(650, 600);
    box->setText("Old name");
    window.addChild(box, 0, "name");
    game.Tap("name");
    game.Type("Новый");
    EXPECT_EQ(game.Text("name"), "Новый");
    EXPECT_FALSE(box->isEditing());
}

TEST(Workbench, TheMapIsBroughtUnderTheFinger)
{
    Driver game;
    const auto& map = *screen::FirstOf<CCLayerPanZoom>(Director::instance().runningScene());
    const float scale = map.scale();
    game.Pinch(2);
    EXPECT_GT(map.scale(), scale);

    const server::Cell far{55, 8};
    ASSERT_FALSE(screen::WholeScreen().contains(game.PlaceOf(far)));
    game.TapCell(far);
    EXPECT_TRUE(screen::WholeScreen().contains(game.PlaceOf(far)));
    EXPECT_EQ(Isometry::IsoPositionFor(map.toNode(game.PlaceOf(far))), Vec2(55, 8));
    game.TapBuilding(server::BuildingKind::c_castle);

    Open(game, c_title);
    EXPECT_THAT(FailuresOf([&] { game.TapCell({30, 30}); }), ElementsAre(HasSubstr("is covered by TrialDialog")));
}

TEST(Workbench, BothSidesShareOneTimeAndPushesHaveArrivedWhenAllIsQuiet)
{
    Driver game;
    const int64_t before = game.server.Now();
    game.Skip(3h);
    EXPECT_NEAR(double(game.server.Now() - before), 3 * 3600, 1);
    EXPECT_NEAR(gc()->GetTime(0), double(game.server.Now()), 1);

    int heard = 0;
    const ScopedConnection pushes =
        Sl::Get<network::IPushClient>()->GetSignalForIdent("trial").Connect([&](const JsonValue&) { ++heard; });
    for (int sent = 1; sent <= 20; ++sent)
    {
        game.server.Push("trial", "{}", game.PlayerId());
        game.Settle();
        ASSERT_EQ(heard, sent);
    }

    RawPlayer other = game.AddPlayer("grown");
    other.Call("playerRename", R"({"name":"Otherton"})");
    EXPECT_EQ(game.Record(other.id).caption, "Otherton");
    EXPECT_NE(game.Record().caption, "Otherton");
    EXPECT_THAT(game.Sent("playerRename"), IsEmpty());
}
