/*
 * Runs the dialog manager on an undrawn stage and compares a journal of what windows, popups and
 * scripts go through, so the order of events is tested and not just the end. A pushed window waits
 * for a step of the stage, while OpenDialog adds it at once; popups wait longer, until no window
 * is open. That is why the tests step or run the stage between an action and its check. Manager
 * holds the journal and the stage that a test's windows share.
 */
#include "tests/support/Complaints.h"
#include "tests/support/WindowStage.h"

#include "common/ccb/CCBDialog.h"
#include "common/ccb/IScriptManager.h"
#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/framework/ConditionalDialog.h"
#include "dialogs/vorlaith/system/ConfirmDialog.h"
#include "dialogs/vorlaith/system/DisconnectedDialog.h"
#include "dialogs/vorlaith/system/SmallDialog.h"
#include "game_logic/controller/DisconnectedReason.h"
#include "tests/support/Service.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;
using Journal = std::vector<std::string>;

namespace
{
/// A window that writes down what happens to it.
class Window : public CCBDialog
{
public:
    explicit Window(Journal& journal, const std::string& name = "W") : m_journal(journal)
    {
        setName(name);
        // The connection captures this, so it is kept in a member and ends with the window.
        m_closed = GetCloseSignal().Connect([this] { Write("closed"); });
    }

    // Called in the middle of closing, so a test can close or push windows at that moment.
    std::function<void()> onClose;

protected:
    void OnStarted() override { Write("started"); }
    void OnAdded() override { Write("added"); }
    void OnRemoved() override { Write("removed"); }
    void OnCloseInternal() override
    {
        Write("closing");
        if (onClose)
            onClose();
    }

private:
    void Write(const std::string& what) { m_journal.push_back(name() + " " + what); }

    Journal& m_journal;
    ScopedConnection m_closed;
};

// Makes its window when its turn comes. Priority 0 gives none, which stands for a popup that has
// nothing to show.
struct Popup : DialogPopup
{
    Popup(Journal& log, int value) : journal(log), priority(value) {}
    CCBLayer* CreatePopup() const override
    {
        if (priority == 0)
            return nullptr;
        auto* window = new Window(journal, "P" + std::to_string(priority));
        // Gives up the reference from new, so the caller gets a pointer it doesn't own.
        window->autorelease();
        return window;
    }
    int GetPriority() const override { return priority; }

    Journal& journal;
    int priority;
};

/// Writes down which scripts windows run.
struct Scripts : IScriptManager
{
    explicit Scripts(Journal& log) : journal(log) {}
    bool ParseString(std::string&) override { return false; }
    std::shared_ptr<ScriptContext> GetContext(int64_t) override { return nullptr; }
    bool RunDialogScript(ScriptType type, const std::string& name, int64_t) override
    {
        journal.push_back(name + (type == ScriptType::Open ? " script open" : " script close"));
        return true;
    }
    bool RunDialogScript(const std::string&, const std::string&, int64_t) override { return false; }

    Journal& journal;
};

class Manager : public testing::Test
{
protected:
    engine::RefPtr<Window> Make(const std::string& name)
    {
        // Takes over the reference that new created instead of adding one, so the window goes when
        // its last holder does.
        return engine::RefPtr<Window>::adopt(new Window(journal, name));
    }
    CCBLayer* Current() { return stage.dialogs.GetCurrentDialog(); }

    // Declared before the stage, so it outlives the windows the stage still holds, which write
    // here when they are removed.
    Journal journal;
    WindowStage stage{{1366, 768}, Stage::Undrawn};
    DialogManager& dialogs = stage.dialogs;
};

TEST_F(Manager, TheLifeOfAWindow)
{
    Service<IScriptManager, Scripts> scripts(journal);
    const auto window = Make("W");
    const ScopedConnection pushed =
        dialogs.GetDialogPushedSignal().Connect([this](CCBLayer* dialog) { journal.push_back(dialog->name()); });

    EXPECT_TRUE(dialogs.PushDialog(window.get()));
    EXPECT_EQ(Current(), window.get()); // before it is on screen
    // Too early: the window isn't on screen yet, and the journal shows that it starts all the
    // same. The second press closes it.
    stage.pressBack();
    stage.step();
    stage.pressBack();
    stage.step();
    EXPECT_THAT(journal, ElementsAre("W", "W started", "W added", "W script open", "W script close", "W closing",
                                     "W removed", "W closed"));
    EXPECT_EQ(Current(), nullptr);
    window->Close(); // on no screen: nothing happens

    journal.clear();
    dialogs.OpenDialog(window.get());
    // A window starts just once, so "started" is missing the second time. The push signal comes
    // last here because the window is added within the call.
    EXPECT_THAT(journal, ElementsAre("W added", "W script open", "W"));
}

TEST_F(Manager, OnlyOnePushWaits)
{
    const auto a = Make("A"), b = Make("B"), c = Make("C");
    EXPECT_TRUE(dialogs.PushDialog(a.get()));
    EXPECT_FALSE(dialogs.PushDialog(b.get(), DialogAction::CloseCurrent));
    dialogs.OpenDialog(b.get());
    EXPECT_FALSE(dialogs.PushDialog<CCBLayer>(nullptr));
    // Both the push and the direct opening of B were turned down while A waited, even though the
    // push asked to close the current one.
    EXPECT_EQ(stage.log.Count("Ignoring dialog: B !"), 2);
    stage.step(2);
    EXPECT_TRUE(a->isRunning());
    EXPECT_FALSE(b->isRunning());

    stage.open(b.get());
    stage.open(c.get());
    journal.clear();
    EXPECT_TRUE(dialogs.PushDialog(Make("D").get(), DialogAction::CloseAll));
    // The windows close within the call, from the top down, before D is on screen.
    EXPECT_THAT(journal, ElementsAre("C closing", "C removed", "C closed", "B closing", "B removed", "B closed",
                                     "A closing", "A removed", "A closed"));
    dialogs.CloseAllDialogs(); // drops the waiting one
    stage.step(2);
    EXPECT_EQ(Current(), nullptr);
}

TEST_F(Manager, AWindowThatClosesBeforeItIsSeenStaysAwayAndHoldsNothingUp)
{
    const auto gone = Make("A");
    dialogs.PushDialog(gone.get());
    dialogs.PushPopup(std::make_shared<Popup>(journal, 1));
    gone->Close();
    stage.run(1.2);
    // A leaves no line at all, not even "closed", and the popup behind it still comes.
    EXPECT_THAT(journal, ElementsAre("P1 started", "P1 added"));
}

TEST_F(Manager, WindowsMayCloseAndOpenOthersWhileTheyClose)
{
    const auto first = Make("A"), second = Make("B");
    // Closes itself again, closes the rest and pushes another while it is already closing. The
    // journal must show a single "closing", and B must still open.
    first->onClose = [&] {
        first->Close();
        dialogs.CloseAllDialogs();
        dialogs.PushDialog(second.get(), DialogAction::CloseCurrent);
    };
    stage.open(first.get());
    stage.pressBack();
    stage.step(2);
    EXPECT_THAT(journal,
                ElementsAre("A started", "A added", "A closing", "A removed", "A closed", "B started", "B added"));
    EXPECT_EQ(Current(), second.get());
}

TEST_F(Manager, ASceneGoesWithItsWindows)
{
    stage.open(Make("A").get());
    dialogs.PushPopup(std::make_shared<Popup>(journal, 1));
    const auto lost = Make("lost");
    dialogs.PushDialog(lost.get());
    // These three are kept for the next scene and come in this order, while the popup and the
    // pushed window go with the old one.
    for (const char* name : {"B", "C", "D"})
        dialogs.ShowDialogAfterSceneSwitch(Make(name).get());
    journal.clear();

    dialogs.SetActiveGui(nullptr); // the old screen may go before the new one is there
    stage.ShowGui();
    stage.step(4);
    stage.run(3);
    // A is removed without "closing", because it goes with its scene and isn't closed by anyone.
    EXPECT_THAT(journal, ElementsAre("A removed", "A closed", "B started", "B added", "C started", "C added",
                                     "D started", "D added"));
    EXPECT_FALSE(lost->isRunning());
    EXPECT_EQ(Current()->name(), "D");
}

TEST_F(Manager, AWindowThatLeavesWithItsParentIsNoLongerOpen)
{
    const engine::RefPtr<engine::Node> page = engine::Node::create();
    stage.gui->addChild(page.get());
    // The window becomes current by being added below the screen, without a push, and follows its
    // parent out and in again.
    page->addChild(Make("A").get());
    EXPECT_EQ(Current()->name(), "A");
    page->removeFromParent();
    EXPECT_EQ(Current(), nullptr);
    stage.gui->addChild(page.get());
    EXPECT_EQ(Current()->name(), "A");
    page->removeAllChildren();
    // The window was taken off its page just before, so the manager must no longer count on it
    // here.
    dialogs.CloseAllDialogs();
}

TEST_F(Manager, PopupsWaitForTheirMoment)
{
    const auto window = stage.open(Make("A").get());
    // The higher priority comes first and the two fives both get their turn. The 0 has no window
    // and is passed over, so three are shown.
    for (int priority : {5, 1, 0, 5})
        dialogs.PushPopup(std::make_shared<Popup>(journal, priority));
    stage.run(2);
    EXPECT_FALSE(dialogs.IsPopupShown());

    journal.clear();
    window->Close();
    stage.run(0.9);
    // After the last window has closed a popup waits about a second: 0.9 s is too early, and 1.1 s
    // is enough for the ones that follow.
    EXPECT_FALSE(dialogs.IsPopupShown());
    for (int i = 0; i < 3; ++i)
    {
        stage.run(1.1);
        EXPECT_TRUE(dialogs.IsPopupShown());
        stage.pressBack();
        stage.step();
    }
    stage.run(2);
    Journal shown;
    for (const std::string& line : journal)
        if (line.ends_with(" added"))
            shown.push_back(line);
    EXPECT_THAT(shown, ElementsAre("P5 added", "P5 added", "P1 added"));

    // A push ends a popup for good.
    dialogs.PushPopup(std::make_shared<Popup>(journal, 3));
    stage.run(1.1);
    const auto next = Make("B");
    stage.open(next.get());
    EXPECT_FALSE(dialogs.IsPopupShown());
    next->Close();
    stage.run(2);
    // The popup that B pushed aside doesn't come back after B has closed.
    EXPECT_EQ(Current(), nullptr);
}

TEST_F(Manager, SystemWindowsComeOneByOne)
{
    int recovered = 0;
    stage.gui->ShowProtocolErrorDialog([&] { ++recovered; });
    // Asked for while the first window is still to come, so it has to wait until that one is
    // closed.
    stage.gui->ShowDisconnectedDialog(GameControllerType::DisconnectedReason::WrongSession, [&] { recovered += 10; });
    stage.run(1.2);
    ASSERT_TRUE(dynamic_cast<SmallDialog*>(Current()));
    stage.pressBack(); // only the button closes it
    stage.run(3);
    ASSERT_TRUE(dynamic_cast<SmallDialog*>(Current()));

    dialogs.CloseAllDialogs(); // nor does anything else
    ASSERT_TRUE(dynamic_cast<SmallDialog*>(Current()));
    Current()->Close();
    stage.run(3);
    ASSERT_TRUE(dynamic_cast<DisconnectedDialog*>(Current()));
    stage.pressBack();
    stage.step();
    // Just the second handler ran, and once. The first would have added 1, but closing its window
    // directly doesn't call it.
    EXPECT_EQ(recovered, 10);
    EXPECT_EQ(Current(), nullptr);
}

TEST_F(Manager, ASystemWindowTriesAgainAndEndsWhenDropped)
{
    const auto window = Make("S");
    ConditionalDialog action(
        "Test", [&] { return window.get(); }, DialogAction::None, DialogManager::Top);
    dialogs.PushDialog(Make("A").get());
    EXPECT_FALSE(action.Execute()); // another one waits
    EXPECT_FALSE(action.IsExecuting());
    stage.step(2);
    // Once A is on screen nothing waits, so the second try is accepted. The action counts as
    // executing from the push on, before its window is seen.
    EXPECT_TRUE(action.Execute());
    EXPECT_TRUE(action.IsExecuting());
    stage.ShowGui(); // before it was on screen
    // The new screen dropped the waiting window. Were the action still executing, the ones behind
    // it would never get their turn.
    EXPECT_FALSE(action.IsExecuting());
}

TEST_F(Manager, AMissingLayoutIsReported)
{
    ExpectComplaint("nowhere.ccbi");
    EXPECT_EQ(dialogs.Create<SmallDialog>("nowhere.ccbi"), nullptr);
    EXPECT_EQ(stage.log.Count("Can't load dialog nowhere.ccbi"), 1);
    // The layout exists but belongs to a SmallDialog, so asking for another class gives null and
    // not a pointer of the wrong type.
    EXPECT_EQ(dialogs.Create<ConfirmDialog>("small_dialog.ccbi"), nullptr); // another class
}
} // namespace
