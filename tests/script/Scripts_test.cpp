/*
 * Checks the Lua side of the game: expressions inside texts, their sandbox, the scripts that
 * belong to windows, and the registry that hides or locks parts of windows. A script that fails
 * gives an empty text or false instead of an exception, so the tests also count lines in a
 * LogCapture. Scripts of a test's own are written through Scripts, which has to be done before the
 * window that uses them is shown.
 */
#include "common/ccb/IScriptManager.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/StringUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/files/Files.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/ScenarioWords.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ProtectionManager.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "script/LuaManager.h"
#include "script/ScriptDialog.h"
#include "script/ScriptHandlers.h"
#include "tests/support/Complaints.h"
#include "tests/support/LogCapture.h"
#include "tests/support/driver/Driver.h"

#include "schemas/units_generated.h"

namespace
{
constexpr const char* c_infoModel = "Dialogs/ResourceInfoDialog.rsa";

// ParseString changes the text in place, so this works on a copy and returns it.
std::string Expanded(std::string text)
{
    Sl::Get<IScriptManager>()->ParseString(text);
    return text;
}

/// Scripts that stand in front of the game's own.
struct Scripts
{
    // The true puts the folder before the others, so a script here wins over one of the same name
    // in the package.
    Scripts() { engine::files::addSearchPath(folder.path(), true); }

    void Write(const std::string& window, std::string code)
    {
        // Scripts are stored scrambled. XOR with the same byte undoes itself, so the reader gets
        // the plain code back.
        for (char& byte : code)
            byte ^= LuaManager::c_scramblingByte;
        folder.write("ds/" + window + ".ds", code);
        // Forgets where files were found before; otherwise an earlier lookup could still lead to
        // the game's own script.
        engine::files::purgeLookups();
    }

    TemporaryFolder folder;
};
} // namespace

TEST(Expressions, AreReplacedByTheirValues)
{
    Driver game("grown");
    const Lib::Units::Info& unit = *UnitTable().GetAllUnits()->Get(0);
    // One more placeholder than a text may have: ten are replaced and the eleventh stays as
    // written.
    std::string eleven;
    for (int i = 0; i < 11; ++i)
        eleven += "%{1}%";

    // The / of Lua gives a float, hence 5.0 for 10/2. Nil, a table and a bare assignment leave
    // nothing, and an unclosed %{ stays as it is. What is kept in the script table lasts from one
    // expression to the next, so 4 appears twice.
    const std::pair<std::string, std::string> cases[] = {
        {"a %{2+3}% b %{10/2}%", "a 5 b 5.0"},
        {"%{'a'..'b'}%%{floor(2.7)}%%{return 7}%", "ab27"},
        {"[%{nil}%%{{}}%%{x = 1}%]", "[]"},
        {"%{1}% %{2", "1 %{2"},
        {eleven, "1111111111%{1}%"},
        {"%{ToStringGrouped(1234567)}%|%{FormatTime()}%|%{SkillChance(1)}%|%{SkillValue()}%", "1 234 567||0.0|0"},
        {"%{UnitHitpoints(" + std::to_string(unit.type()->id()) + ", 1)}%",
         std::to_string(unit.levels()->Get(0)->hitPoints())},
        {"%{GetResource(1)}%", std::to_string(game.Record().resources[1])},
        {"%{script.percent(0.25)}%", "25"},
        {"%{script.kept = 4 return script.kept}%%{script.kept}%", "44"},
    };
    for (const auto& [text, expanded] : cases)
        EXPECT_EQ(Expanded(text), expanded) << text;
}

TEST(Expressions, StayInTheirSandbox)
{
    Driver game;
    const LogCapture log;
    // Reaches for files, processes, code loading and globals, then tries to run forever, to
    // recurse without end and to use up memory, and last gives code that isn't valid source. The
    // endless ones must be broken off by the manager, or the test would hang.
    const char* attempts[] = {
        "io.open('/etc/passwd'):read()",
        "os.execute('true')",
        "load('return 1')()",
        "require('os')",
        "getmetatable('').x",
        "_G.string",
        "kept = 1 return kept",
        "SetLabel(1, 'a', 'b')",
        "while true do end return 1",
        "local function f() return 1 + f() end return f()",
        "local s = 'x' while true do s = s .. s end return s",
        "\x1bLuaS return ",
        "return (",
    };
    for (const char* code : attempts)
        EXPECT_EQ(Expanded(std::string("%{") + code + "}%"), "") << code;
    // One line for each attempt, so none came out empty by merely returning nothing.
    EXPECT_EQ(log.Count("Can't run string"), int(std::size(attempts)));
    // The same Lua state must still work after being stopped in loops and run out of memory.
    EXPECT_EQ(Expanded("%{1 + 1}%"), "2");
}

TEST(ScriptDialogs, ShowResourcesExperienceAndTheShield)
{
    Driver game("grown");
    const LogCapture log;
    ScriptDialog* dialog = ScriptDialog::ShowDialog(c_infoModel, "ResourceInfoDialog");
    // Set before the call, because SetResource reads the id from the dialog's context.
    dialog->SetInt("resourceId", c_resourceFood);
    dialog->Call("SetResource");
    game.See("ResourceInfoDialog", "T_RESOURCE_2");
    EXPECT_TRUE(game.Text("m_labelAmount")
                    .starts_with(utils::string::toStringGrouped(game.Record().resources[c_resourceFood]) + " / "));
    EXPECT_EQ(Expanded("%{GetCurrentContextInt('resourceId')}%"), "2");
    game.Picture("food");

    ScriptDialog::ShowDialog(c_infoModel, "ExpInfoDialog");
    game.See("ExpInfoDialog");
    // Opening a second window of the same model takes the first one's place.
    game.SeeNo("ResourceInfoDialog");
    game.Picture("experience");
    game.Tap("ExpInfoDialog", "m_buttonClose");
    game.SeeNo("ExpInfoDialog");

    ScriptDialog::ShowDialog("Dialogs/ShieldInfoDialog.rsa", "ShieldInfoDialog");
    game.See("ShieldInfoDialog");
    game.Picture("shield");
    game.Back();
    game.SeeNo("ShieldInfoDialog");
    EXPECT_EQ(log.Count("Can't run string"), 0);
}

TEST(ScriptDialogs, CloseAlthoughTheirScriptIsBroken)
{
    // Breaks at three points: when the code is parsed, while it runs at loading, and inside Open
    // and Close. The back key has to close the window in each case.
    for (const char* code :
         {"function dialog.func.Open(id", "while true do end",
          "function dialog.func.Open(id) while true do end end dialog.func.Close = dialog.func.Open"})
    {
        Driver game;
        Scripts scripts;
        scripts.Write("ExpInfoDialog", code);
        const LogCapture log;
        ScriptDialog::ShowDialog(c_infoModel, "ExpInfoDialog");
        game.See("ExpInfoDialog");
        game.Back();
        game.SeeNo("ExpInfoDialog");
        EXPECT_GT(log.Count("Can't run string"), 0) << code;
    }
}

TEST(DialogScripts, AreLoadedAgainAfterAnotherOneEvenABrokenOne)
{
    Driver game;
    Scripts scripts;
    scripts.Write("A", "function dialog.func.Open(id) LuaLog('open A', id) end");
    // Defines Open properly and fails after that at nothing(), so the file as a whole counts as
    // broken and its Open must not run.
    scripts.Write("B", "function dialog.func.Open(id) LuaLog('open B') end nothing()");
    const LogCapture log;
    IScriptManager& manager = *Sl::Get<IScriptManager>();

    EXPECT_TRUE(manager.RunDialogScript("Open", "A", 7));
    EXPECT_FALSE(manager.RunDialogScript("Open", "B", 8));
    // A has to be loaded again, as B was tried in between; the call by enum must do the same as
    // the one by name.
    EXPECT_TRUE(manager.RunDialogScript(IScriptManager::ScriptType::Open, "A", 7));
    EXPECT_EQ(log.Count("from lua open A"), 2);
    EXPECT_EQ(log.Count("from lua open B"), 0);

    // A has no Close. The first call fails and is logged; the second fails without another try.
    EXPECT_FALSE(manager.RunDialogScript("Close", "A", 7));
    EXPECT_FALSE(manager.RunDialogScript("Close", "A", 7));
    EXPECT_EQ(log.Count("dialog.func.Close(7)"), 1); // not tried twice
    EXPECT_FALSE(manager.RunDialogScript(IScriptManager::ScriptType(3), "A", 7));
}

TEST(DialogScripts, ActOnTheTopWindowOnlyAndKeepOneConnectionOfAName)
{
    Driver game;
    Scripts scripts;
    // SetLabel aims at id + 1, which isn't the top window, so the label must stay as it was. The
    // second Connect under "shield" replaces the first. Disconnect takes that name behind a
    // prefix, which has to be spelled as it is here.
    scripts.Write("ExpInfoDialog", R"(
        function dialog.func.Open(id)
            SetLabel(id + 1, "m_labelAmount", "stranger")
            Connect(id, "ProtectionUpdate", "First", "shield")
            Connect(id, "ProtectionUpdate", "Second", "shield")
        end
        function dialog.func.First(id) LuaLog("first") end
        function dialog.func.Second(id) LuaLog("second") Disconnect(id, "m_conenctionshield") end)");
    const LogCapture log;
    ScriptDialog::ShowDialog(c_infoModel, "ExpInfoDialog");
    game.See("ExpInfoDialog");
    EXPECT_FALSE(game.Sees("stranger"));

    auto& update = dynamic_cast<Signal<>&>(gc()->GetProtectionManager()->GetUpdateSignal());
    update.Call();
    // By now Second has cut its own connection from within the first call, so this one must reach
    // nobody and the count stays at 1.
    update.Call();
    EXPECT_EQ(log.Count("from lua first"), 0);
    EXPECT_EQ(log.Count("from lua second"), 1);
}

TEST(GuiAccessibility, LocksAWindowUntilItCloses)
{
    Driver game;
    GuiAccessibilityManager& registry = *Sl::Get<GuiAccessibilityManager>();
    int closed = 0;
    const ScopedConnection closing = registry.GetWindowClosedSignal().Connect([&](CCBLayer&) { ++closed; });
    ScriptDialog::ShowDialog(c_infoModel, "ExpInfoDialog");
    game.See("ExpInfoDialog");
    ASSERT_TRUE(registry.IsWindowShown("ExpInfoDialog"));

    registry.SetElementState("ExpInfoDialog", "m_labelAmount", GuiElementState::Invisible);
    EXPECT_FALSE(game.Sees("m_labelAmount"));
    registry.SetElementState("ExpInfoDialog", "", GuiElementState::Disabled);
    registry.SetElementState("ExpInfoDialog", "m_buttonClose", GuiElementState::Enabled);
    // The two later calls replace the label's own state, though neither names it: it can be seen
    // again but is disabled.
    EXPECT_TRUE(SimpleGuiElement::IsVisible("ExpInfoDialog", "m_labelAmount"));
    EXPECT_FALSE(SimpleGuiElement::IsEnabled("ExpInfoDialog", "m_labelAmount"));

    // Works because the button was enabled after the window was locked; in the other order it
    // would have been locked too.
    game.Tap("ExpInfoDialog", "m_buttonClose");
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(registry.IsWindowShown("ExpInfoDialog"));
    // Closing wipes the states, so the next window of this name starts unlocked.
    EXPECT_TRUE(SimpleGuiElement::IsEnabled("ExpInfoDialog", "m_labelAmount"));
}

TEST(GuiAccessibility, ForgetsWhatDiesUnclosed)
{
    Driver game;
    GuiAccessibilityManager& registry = *Sl::Get<GuiAccessibilityManager>();
    // Nothing but the autorelease pool holds this window, so it dies with the next frame and is
    // never reported as closed.
    auto* window = engine::make<CCBLayer>();
    window->setName("Never");
    registry.WindowShown(window);
    engine::Node* anchor = GuiCustomElementAnchor::create("Never", "anchor");
    window->addChild(anchor);
    EXPECT_EQ(registry.GetElement("Never", "anchor"), anchor);

    // The anchor is the window's child and dies with it; the registry has to answer null for both
    // rather than keep dead pointers.
    game.Step();
    EXPECT_EQ(registry.GetWindow("Never"), nullptr);
    EXPECT_EQ(registry.GetElement("Never", "anchor"), nullptr);
}
