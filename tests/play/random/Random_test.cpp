// QZK_SEED and QZK_TOUCHES choose another game; with QZK_TRACE every move and the game's log are printed.

#include "tests/support/driver/Monkey.h"

#include "game_logic/Tutor/TutorialProgress.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Pupil.h"

#include <gmock/gmock.h>

#include <set>

namespace
{
constexpr int c_touches = 2000;
constexpr int c_round = 250; // touches between two returns to the village

int NumberFromOutside(const char* name, int otherwise)
{
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : otherwise;
}

/// The village answers to touches, and both sides have the same books.
void ExpectAllInOrder(Monkey& monkey)
{
    monkey.GoHome();
    EXPECT_THAT(Imbalances(monkey.Game()), testing::IsEmpty()) << monkey.Trail();
    monkey.GoHome();
    monkey.Game().Tap("m_buttonSettings");
    monkey.Game().See("Settings2Dialog");
    monkey.Game().Back();
}

/// Now and then an answer is lost or wrong, or the whole line is down for a while.
void Disturb(server::GameServer& server, int touch)
{
    using server::Fault;
    constexpr Fault c_faults[] = {Fault::CutAnswer,   Fault::ConnectionRefused, Fault::ServerError,
                                  Fault::EmptyBody,   Fault::SessionTaken,      Fault::CutBody,
                                  Fault::GatewayPage, Fault::Maintenance,       Fault::MissingResult};
    if (touch % 50 == 25)
        server.FailNext(c_faults[size_t(touch / 50) % std::size(c_faults)]);
    else if (touch % 50 == 45)
        server.Heal();
}

void PlayAtRandom(const char* player, int usualSeed, engine::Size screen, bool isLineGood = true)
{
    const int seed = NumberFromOutside("QZK_SEED", usualSeed);
    const int touches = NumberFromOutside("QZK_TOUCHES", c_touches);
    const bool tells = std::getenv("QZK_TRACE");
    Monkey monkey({.player = player, .screen = screen}, unsigned(seed), tells);
    // Before the play: a crash prints nothing of ours.
    std::fprintf(stderr, "To repeat: QZK_SEED=%d QZK_TOUCHES=%d QZK_TRACE=1 tools/try.sh play/random Random.%s\n", seed,
                 touches, testing::UnitTest::GetInstance()->current_test_info()->name());

    std::set<std::string> complaints;
    for (int touch = 1; touch <= touches; ++touch)
    {
        if (!isLineGood)
            Disturb(monkey.Game().server, touch);
        monkey.Move();
        for (const std::string& complaint : TakeComplaints())
            if (complaints.insert(complaint).second)
                ADD_FAILURE() << complaint << "\n" << monkey.Trail();
        if (touch % c_round == 0 && touch < touches && !tutor::Enabled())
            ExpectAllInOrder(monkey);
    }
    Pupil(monkey.Game()).Follow();
    ExpectAllInOrder(monkey);

    if (tells)
        for (const auto& [window, moves] : monkey.Windows())
            std::fprintf(stderr, "%5d moves in %s\n", moves, window.c_str());
    if (touches >= c_touches)
        EXPECT_GE(monkey.Windows().size(), 10u) << "The touches have opened next to nothing";
}
} // namespace

TEST(Random, New)
{
    PlayAtRandom("new", 1, Driver::c_wide);
}

TEST(Random, Beginner)
{
    PlayAtRandom("beginner", 2, Driver::c_narrow);
}

TEST(Random, Grown)
{
    PlayAtRandom("grown", 3, Driver::c_wide);
}

TEST(Random, Largest)
{
    PlayAtRandom("largest", 4, Driver::c_narrow);
}

TEST(Random, GrownOnABadLine)
{
    PlayAtRandom("grown", 5, Driver::c_wide, false);
}
