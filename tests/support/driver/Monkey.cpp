/*
 * Plays the game at random through a Driver to find what breaks. Move makes one step: it types or
 * draws a gesture, which aims at something on the screen, notes what it does and lets frames pass.
 * The draws share one seeded generator, so the order of draws is part of a run. If the game ends,
 * it is launched again with the same options, while the trail and the touch counts live on. GoHome
 * closes whatever is open until the village lies free.
 */
#include "tests/support/driver/Monkey.h"

#include "common/engine_extras/CCLayerPanZoom.h"
#include "common/utils/CrashReporter.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/input/TextInput.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/village/HomeMapController.h"
#include "tests/support/driver/Pupil.h"
#include "tests/support/driver/Screen.h"

using namespace engine;
using screen::WholeScreen;

namespace
{
constexpr double c_frame = 0.1; // seconds; long, so that few frames see an animation out
constexpr size_t c_trailLength = 25;

Node& RunningScene()
{
    return *Director::instance().runningScene();
}

bool IsInSight(const Rect& box)
{
    // The middle has to be on the screen, because that is where the finger will go.
    return box.width > 0 && box.height > 0 && WholeScreen().contains(box.center());
}

bool IsChangingScene()
{
    return Scenes().IsTransitionInProgress();
}

/// The next scene is made when its pictures are there.
bool IsLoadingScene()
{
    // Until the incoming scene exists, frames alone don't bring the change forward.
    const auto* change = dynamic_cast<const TransitionScene*>(&RunningScene());
    return change && !change->incoming();
}

void PrintLogLine(const std::string& line)
{
    if (line.find("[Http]") == std::string::npos)
        std::fprintf(stderr, "    | %s\n", line.c_str());
}
} // namespace

Monkey::Monkey(Driver::Options options, unsigned seed, bool tells)
    : m_options(std::move(options)),
      m_random(seed),
      m_tells(tells)
{
    // The options are kept as a member, so each relaunch uses the same ones with the same device
    // folder. Launch calls Start itself, because the seeding has to come right after it.
    m_options.java = true;
    m_options.patience = std::chrono::minutes(1); // the sea's pictures are large
    m_options.start = false;
    m_options.device = m_device.path();
    Launch();
}

void Monkey::Launch()
{
    m_game = std::make_unique<Driver>(m_options);
    m_game->Start(); // the launch seeds by the time
    std::srand(unsigned(m_random()));
    // Both seeds come from m_random, so a relaunch gets new ones that the first seed still
    // determines.
    engine::random::seed(uint32_t(m_random()));
    m_game->ComeHome();
    if (m_tells)
        firebase::crashlytics::Use({PrintLogLine, [](const std::string&, const std::string&) {}});
}

/// He has said yes to leaving, or the game wants a fresh start.
void Monkey::RelaunchIfEnded()
{
    if (!Director::instance().isEnding())
        return;
    // The note reads the top window and the next line the server's clock, so both must come before
    // the reset.
    Note("start anew");
    m_options.time = m_game->server.Now() + 5;
    // The old game is destroyed first. Otherwise Launch would build the new one while the old
    // still stands.
    m_game.reset();
    Launch();
}

void Monkey::Move()
{
    ++m_moves;
    ++m_windows[className(m_game->TopWindow())];
    // With the keyboard open, half of the moves type.
    textinput::receiver() && Draw(2) ? Type() : Gesture();
    RelaunchIfEnded();
}

// Moves

void Monkey::Gesture()
{
    // The shares add up to 100, the range of the draw. If they came to less, some draws would do
    // nothing.
    static constexpr std::pair<size_t, void (Monkey::*)()> c_percents[] = {
        {70, &Monkey::Tap}, {4, &Monkey::TapTwice}, {3, &Monkey::TapTwoThings}, {3, &Monkey::Hold},
        {8, &Monkey::Drag}, {2, &Monkey::Pinch},    {1, &Monkey::Interrupt},    {3, &Monkey::Back},
        {4, &Monkey::Rest}, {2, &Monkey::Jump},
    };
    // A draw of 75 passes Tap and leaves 5, passes TapTwice and leaves 1, and that is below 3:
    // TapTwoThings.
    size_t drawn = Draw(100);
    for (const auto& [percent, move] : c_percents)
    {
        if (drawn < percent)
            return (this->*move)();
        drawn -= percent;
    }
}

void Monkey::Tap()
{
    const Target target = Aim();
    Note("tap", target);
    TapAt(target.place);
    Frames(int(Draw(3)));
}

void Monkey::TapTwice()
{
    const Target target = Aim();
    Note("tap twice", target);
    m_game->stage.down(target.place);
    m_game->stage.up();
    // With 0 or 1 frame between them, the second tap may come before the game has drawn what the
    // first one did.
    Frames(int(Draw(2)));
    TapAt(target.place);
}

void Monkey::TapTwoThings()
{
    const Target first = Aim();
    const Target second = Aim();
    Note("tap " + first.name + " together with", second);
    m_game->stage.down(first.place, 0);
    m_game->stage.down(second.place, 1);
    Frames(1);
    m_game->stage.up(0);
    Frames(int(Draw(3)));
    m_game->stage.up(1);
    Frames(1);
}

void Monkey::Hold()
{
    const Target target = Aim();
    Note("hold", target);
    m_game->stage.down(target.place);
    // Two to five frames of 0.4 s hold the finger down for 0.8 to 2 s.
    for (size_t frames = 2 + Draw(4); frames > 0; --frames)
        m_game->Frame(0.4);
    m_game->stage.up();
    Frames(1);
}

void Monkey::Drag()
{
    const Target target = Aim();
    // The finger goes 10 to 70 percent of the way to a random point, with one stop halfway.
    const Vec2 to = target.place.lerp(Within(WholeScreen()), Between(0.1f, 0.7f));
    Note("drag", target);
    m_game->stage.down(target.place);
    for (const float part : {0.5f, 1.0f})
    {
        Frames(1);
        m_game->stage.move(target.place.lerp(to, part));
    }
    Frames(1);
    m_game->stage.up();
    Frames(1);
}

void Monkey::Pinch()
{
    const Vec2 from[] = {Within(WholeScreen()), Within(WholeScreen())};
    Note("pinch");
    for (const int finger : {0, 1})
        m_game->stage.down(from[finger], finger);
    Frames(1);
    for (const int finger : {0, 1})
        m_game->stage.move(from[finger].lerp(Within(WholeScreen()), 0.5f), finger);
    Frames(1);
    for (const int finger : {0, 1})
        m_game->stage.up(finger);
    Frames(1);
}

/// Something happens while a finger is down.
void Monkey::Interrupt()
{
    const Target target = Aim();
    Note("press", target);
    m_game->stage.down(target.place);
    Frames(1);
    // One time in three the system takes the touch away; otherwise the back key or a jump in time
    // comes in between. The lift follows in all cases, even after a cancel.
    if (Draw(3) == 0)
        m_game->stage.cancel();
    else
        Draw(2) ? Back() : Jump();
    m_game->stage.up();
    Frames(1);
}

void Monkey::Back()
{
    // Without a dialog, three of four tries end here.
    if (!Dialogs().GetCurrentDialog() && Draw(4) != 0)
        return; // it asks whether to leave, and a new start takes long
    Note("back key");
    m_game->Back();
}

void Monkey::Rest()
{
    Note("rest");
    for (int frame = 0; frame < 4; ++frame)
        m_game->Frame(0.5);
}

/// From seconds to half a day, mostly short; in the background, or with the device asleep.
void Monkey::Jump()
{
    // The exponent is drawn evenly, from 4 s to about 46000 s, so half of the jumps stay below
    // some seven minutes.
    const int seconds = int(std::pow(2.0f, Between(2, 15.5f)));
    const bool leaves = Draw(2);
    Note((leaves ? "leave for " : "jump by ") + std::to_string(seconds) + " s");
    if (leaves)
        m_game->LeaveFor(std::chrono::seconds(seconds));
    else
        m_game->Frame(seconds);
    Frames(1);
}

void Monkey::Type()
{
    // Besides a plain name these are the awkward cases: nothing, a blank, markup with format
    // signs, letters beyond ASCII, and 300 wide letters.
    static const std::string c_texts[] = {"Bert", "", " ", "7", "<b>%s%n&\"\\", "Größe 日本", std::string(300, 'W')};
    const std::string& text = c_texts[Draw(std::size(c_texts))];
    Note("type " + text.substr(0, 20));
    m_game->Type(text);
}

// Aiming

Monkey::Target Monkey::Aim()
{
    // While the tutorial is on, one aim in five follows it, so that the game gets past its steps.
    if (const auto request = tutor::Enabled() && Draw(5) == 0 ? Pupil(*m_game).FindRequest() : std::nullopt)
        return {"what the tutorial asks for", request->place};

    Node& window = m_game->TopWindow();
    // Buildings get 25 percent, buttons 50, pictures 18 and any place 7. Under a dialog the share
    // of the buildings falls to the buttons. An empty list ends in any place too, as LeastTouched
    // needs at least one target.
    const size_t drawn = Draw(100);
    std::vector<Target> targets;
    if (drawn < 25 && !Dialogs().GetCurrentDialog())
        targets = Buildings();
    else if (drawn < 75)
        targets = Buttons(window);
    else if (drawn < 93)
        targets = Pictures(window);
    return targets.empty() ? Target{"anywhere", Within(WholeScreen())} : LeastTouched(targets);
}

/// Of a few that he glances at.
Monkey::Target Monkey::LeastTouched(const std::vector<Target>& targets)
{
    // Up to four draws compete, and the same target may come up twice. Touches are counted by
    // name, so things with the same description share a count, and a new name starts at 0.
    const Target* least = &targets[Draw(targets.size())];
    for (int glance = 0; glance < 3; ++glance)
        if (const Target& other = targets[Draw(targets.size())]; m_touched[other.name] < m_touched[least->name])
            least = &other;
    ++m_touched[least->name];
    return *least;
}

Vec2 Monkey::Within(const Rect& box)
{
    return {box.x + Between(0, box.width), box.y + Between(0, box.height)};
}

/// Those of the map too, unless a window covers it.
std::vector<Monkey::Target> Monkey::Buttons(Node& window)
{
    std::vector<Target> targets;
    for (Node* node : screen::Shown(Dialogs().GetCurrentDialog() ? &window : &RunningScene()))
        if (const auto* button = dynamic_cast<Control*>(node); button && button->isEnabled())
            if (const Rect box = screen::BoxOf(*button); IsInSight(box))
                targets.push_back({screen::Describe(*button), box.center()});
    return targets;
}

/// Cards, tiles and bars take touches without being buttons.
std::vector<Monkey::Target> Monkey::Pictures(Node& window)
{
    const std::vector<Node*> nodes = screen::Shown(&window);
    std::vector<Target> targets;
    // Twenty random looks stand in for a walk through all nodes; one that is no sprite or out of
    // sight is simply lost.
    for (int glance = 0; glance < 20 && !nodes.empty(); ++glance)
        if (const Node* node = nodes[Draw(nodes.size())]; dynamic_cast<const Sprite*>(node))
            if (const Rect box = screen::BoxOf(*node); IsInSight(box))
                targets.push_back({screen::Describe(*node), box.center()});
    return targets;
}

std::vector<Monkey::Target> Monkey::Buildings()
{
    std::vector<Target> targets;
    const Node* map = m_game->IsHome() ? screen::FirstOf<CCLayerPanZoom>(&RunningScene()) : nullptr;
    if (!map || !gc()->GetHomeMap())
        return targets;
    // A building counts if its middle is on the screen, though the GUI may still cover it.
    for (const auto& [id, building] : gc()->GetHomeMap()->GetBuildings())
        if (const Vec2 place = map->toWorld(Isometry::PositionForIsoAt(building->GetFootprint().center()));
            WholeScreen().contains(place))
            targets.push_back({"a building of type " + std::to_string(building->GetTypeId()), place});
    return targets;
}

void Monkey::TapAt(const Vec2& place)
{
    m_game->stage.down(place);
    // The frame in between lets the game handle the press before the lift.
    Frames(1);
    m_game->stage.up();
    Frames(1);
}

// The way home

void Monkey::GoHome()
{
    const auto isCovered = [&] { // the chat lies over the village without being a window
        const GuiLayerBase* gui = Dialogs().GetActiveGui();
        return Dialogs().GetCurrentDialog() || (gui && gui->isRunning() && &m_game->TopWindow() != gui);
    };
    const auto isThere = [&] {
        return m_game->IsHome() && gc()->IsSynced() && !IsChangingScene() && !isCovered() &&
               !Dialogs().IsPopupShown() && !textinput::receiver() && Scenes().IsWaitDialogDone();
    };
    Note("go home");
    // The village must be free at three looks in a row, about 0.7 s apart, so that a popup still
    // waiting has time to show up.
    for (int tries = 0, quiet = 0; quiet < 3; ++tries) // popups wait for a second without windows
    {
        // This happens once, halfway to giving up: it waits in real time for the loading threads,
        // which the frames alone can't hurry.
        if (tries == 100) // other threads load pictures, and a busy machine keeps them waiting
            m_game->Until([&] { return !IsLoadingScene() || isCovered(); }, 1s);
        if (tries == 200)
            m_game->Fail("There is no way back to the village, after\n" + Trail());
        quiet = isThere() ? quiet + 1 : 0;
        // At home two of three tries rely on the back key and the third looks for a button. Away
        // from home a button is tried each time, and the key follows if none was found.
        const bool backMayServe = m_game->IsHome() && tries % 3 != 2;
        if (quiet == 0 && (backMayServe || !TapWayOut()) && isCovered())
            Back();
        m_game->Frame(0.6);
        Frames(1);
        // A tap or the back key may have ended the game.
        RelaunchIfEnded();
    }
}

/// The button of the top window that answers its question with yes, or leaves its scene.
bool Monkey::TapWayOut()
{
    // The windows that need their own way out come before the general search for buttons.
    if (m_game->Sees("T_OPEN_ONE_CHEST")) // nothing but a choice leads on
    {
        TapAt(screen::BoxOf(m_game->See("m_chest2")).center());
        return true;
    }
    if (m_game->Sees("TavernOpenPortalDialog", "m_heroPortalDeck")) // its cards are taken one by one
    {
        TapAt(screen::BoxOf(m_game->TopWindow()).center());
        return true;
    }
    if (!Dialogs().GetCurrentDialog() && m_game->Sees("ChatDialog", "m_hideButton")) // it lies over the buttons
    {
        TapAt(screen::BoxOf(m_game->See("ChatDialog", "m_hideButton")).center());
        return true;
    }
    if (m_game->Sees("DisconnectedDialog", "m_closeButton")) // no key reaches it while scenes change
    {
        TapAt(screen::BoxOf(m_game->See("DisconnectedDialog", "m_closeButton")).center());
        return true;
    }
    // The order is the preference: an earlier name wins wherever its button stands.
    static constexpr const char* c_waysOut[] = {
        "m_okButton",        "m_homeControl",  "m_button_OnHome", "m_button_ToHome", "m_button",
        "m_button_onSelect", "m_buttonExtra1", "m_stopControl",   "m_buttonCancel",  "m_button_Close"};
    const std::vector<Target> buttons = Buttons(m_game->TopWindow());
    // The added " of " makes the whole name count, so "m_button" doesn't match "m_button_Close of"
    // something.
    for (const std::string name : c_waysOut)
        for (const Target& button : buttons)
            if (button.name.starts_with(name + " of "))
            {
                Note("tap", button);
                TapAt(button.place);
                return true;
            }
    return false;
}

// The record

void Monkey::Frames(int count)
{
    for (; count > 0; --count)
        m_game->Frame(c_frame);
}

void Monkey::Note(const std::string& move, const Target& target)
{
    Note(move + " " + target.name + " at " + std::to_string(int(target.place.x)) + "," +
         std::to_string(int(target.place.y)));
}

void Monkey::Note(const std::string& move)
{
    m_trail.push_back(std::to_string(m_moves) + " in " + className(m_game->TopWindow()) + ": " + move);
    // The oldest move drops out, so a failure shows the last 25.
    if (m_trail.size() > c_trailLength)
        m_trail.pop_front();
    if (m_tells)
        std::fprintf(stderr, "%s\n", m_trail.back().c_str());
}

std::string Monkey::Trail() const
{
    std::string lines;
    for (const std::string& move : m_trail)
        lines += "  " + move + "\n";
    return lines;
}
