#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/GameController.h"
#include "server/GameServer.h"
#include "server/calls/Calls.h"
#include "tests/support/Complaints.h"
#include "tests/support/RawClient.h"
#include "tests/support/Stage.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <source_location>

using namespace std::chrono_literals;

class GameApplication;
class JavaSide;

/// Plays the real game against a server of its own in this process; see tests/README.md. One at a time.
///
/// Game and server go by one clock, which moves only with frames. What the game sends in one frame is answered in the
/// next, however busy the machine is. A step that can't be done fails the test at the caller's line, says what was on
/// the screen, and ends the test.
class Driver
{
public:
    using Here = std::source_location;
    using Seconds = std::chrono::duration<double>;
    using Change = std::function<void(server::Turn&)>;

    /// Something on the screen: a node's name, a class, a locale key or whole words of a text.
    struct Word
    {
        Word(const char* word, Here from = Here::current()) : text(word), here(from) {}
        Word(std::string word, Here from = Here::current()) : text(std::move(word)), here(from) {}

        std::string text;
        Here here;
    };

    static constexpr engine::Size c_wide{1366, 768};
    static constexpr engine::Size c_narrow{1024, 768};

    struct Options
    {
        /// "new", "beginner", "grown" or "largest". Empty: nobody, as on a device that never saw the game.
        std::string player = "beginner";
        Change prepare = {}; // changes the player before he logs in
        bool start = true;   // false: the game is made, and waits for Start or ComeHome
        bool java = false;   // the app's real Java side; the test then runs in a process of its own
        engine::Size screen = c_wide;
        /// A folder that outlives the driver, for the game's files and the server's players. Whoever has played there
        /// plays on.
        std::string device = {};
        std::string content = {};            // what the server has; empty: the game's own
        int64_t time = 1'781'085'600;        // a Wednesday in June, 10:00 UTC
        std::chrono::seconds patience = 10s; // real time for other threads, once a wait has used up the game's
    };

    explicit Driver(Options options, Here here = Here::current());
    /// Comes home as a prepared player.
    explicit Driver(const char* player = "beginner", Change prepare = {}, Here here = Here::current());
    ~Driver();

    // The game's life

    /// Launches the application; no frame has loaded anything yet.
    void Start();
    /// Starts when that wasn't done, and plays until the village is there and all is quiet.
    void ComeHome(Here here = Here::current());
    bool IsHome() const;
    /// To the background, and back after so long.
    void LeaveFor(Seconds time);

    // Time

    /// One frame, a thirtieth of a second.
    void Step(int frames = 1);
    /// One frame of any length.
    void Frame(double seconds);
    /// Every frame of that time: for what moves.
    void Wait(Seconds time);
    /// Until nothing is on its way between game and server: calls, answers, pushes.
    void Settle(Here here = Here::current());
    /// Settles, lets the time pass in one frame for game and server alike, and settles again.
    void Skip(Seconds time, Here here = Here::current());
    /// Frames until it holds.
    void Until(const std::function<bool()>& holds, Seconds limit = 60s, Here here = Here::current());

    // The server's side

    const std::string& PlayerId() const;
    /// Settles, and copies what the server keeps of the player, or of another one.
    server::Player Record(const std::string& userId = {}, Here here = Here::current());
    /// Changes the player behind the game's back. The game learns of it with its next state.
    void OnServer(const Change& change);
    /// The same, and the game asks for its state at once.
    void Give(const server::Amounts& resources, Here here = Here::current());
    /// Settles; the arguments of the player's calls of this name so far, as JSON texts.
    std::vector<std::string> Sent(const std::string& call, Here here = Here::current());
    /// Another prepared player on the same server, who makes his calls by hand.
    RawPlayer AddPlayer(const std::string& name = "grown");

    // Eyes. `where` is a window or any node, or a text of the same list item.

    /// Waits until it is in sight.
    engine::Node& See(const Word& what) { return See("", what); }
    engine::Node& See(const Word& where, const Word& what);
    /// Waits for a window, or any node, of this class.
    template <class T>
    T& See(Here here = Here::current())
    {
        return dynamic_cast<T&>(SeeClass(typeid(T), here));
    }
    /// Waits until it is out of sight.
    void SeeNo(const Word& what) { SeeNo("", what); }
    void SeeNo(const Word& where, const Word& what);
    /// Whether it is in sight now.
    bool Sees(const Word& what) const { return Sees("", what); }
    bool Sees(const Word& where, const Word& what) const;
    /// What a label says, or all texts within a node.
    std::string Text(const Word& what) { return Text("", what); }
    std::string Text(const Word& where, const Word& what);
    /// The topmost window or the open chat, or else the GUI of the scene.
    engine::Node& TopWindow() const;
    /// Lets the top window come to rest, writes build/shots/<test>-<number>-<name>.png, and judges the screen.
    void Picture(const Word& name);

    // Fingers. They wait until their target is in sight, enabled and at rest, and fail when something covers it.

    void Tap(const Word& what) { Tap("", what); }
    void Tap(const Word& where, const Word& what) { Hold(where, what, 0s); }
    /// Two taps on one spot, so many frames apart; the second hits whatever is there by then.
    void DoubleTap(const Word& where, const Word& what, int frames = 1);
    void Hold(const Word& what, Seconds time) { Hold("", what, time); }
    void Hold(const Word& where, const Word& what, Seconds time);
    /// Lets go at rest, so that nothing glides on.
    void Drag(const Word& what, const engine::Vec2& by);
    /// Drags a list towards its end until something is wholly in sight.
    void ScrollTo(const Word& list, const Word& what);
    /// Two fingers about the middle of the screen; above 1 they part.
    void Pinch(float factor);
    /// Replaces the text of the edit box that has the keyboard, and presses Return.
    void Type(const Word& text);
    void Back();

    // The map. It is dragged until the cell is in the open.

    void TapCell(server::Cell cell, Here here = Here::current());
    /// The player's first building of a type, or a later one.
    void TapBuilding(int typeId, int skip = 0, Here here = Here::current());
    void DragCell(server::Cell from, server::Cell to, Here here = Here::current());
    /// Brings it into the open, and gives its place.
    engine::Vec2 Uncover(server::Cell cell, Here here = Here::current());
    /// Where the middle of a cell is on the screen.
    engine::Vec2 PlaceOf(server::Cell cell, Here here = Here::current());

    /// Fails the test with what is on the screen, and ends it.
    [[noreturn]] void Fail(const std::string& what, Here here = Here::current());

private:
    static Options Checked(Options options);
    server::GameServer::Options ServerOptions() const;
    const std::string& Device() const;
    void SeatPlayer();
    void MakeGame();
    void EndGame();

    void KeepInStep();
    bool AwaitsPush();
    bool Await(const std::function<bool()>& holds, Seconds limit);

    engine::Node& SeeClass(const std::type_info& type, Here here);
    engine::RefPtr<engine::Node> Reach(const Word& where, const Word& what);
    void Press(engine::Node& target, const engine::Vec2& point, Here here);
    void Release();
    void Slide(const engine::Vec2& from, const engine::Vec2& to);
    engine::Node& Map(Here here);

    const Options m_options;
    TemporaryFolder m_folder;

public:
    Stage stage; // for single fingers and pixels
    server::GameServer server;

private:
    std::unique_ptr<JavaSide> m_java;
    std::unique_ptr<GameApplication> m_application;
    bool m_started = false;
    int64_t m_lastPush = 0; // the id that the game heard last
    ScopedConnection m_pushes;
};
