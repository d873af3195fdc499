/*
 * Switches a running game from one account to another and checks that nothing of the first player
 * is left. The maker of each service is wrapped before the switch and put back after it, which
 * shows whether the service was made anew. Work still under way at the switch must not reach the
 * second player's record.
 */
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/Wiring.h"
#include "network/CredentialsManager.h"
#include "network/GameProtocol.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"
#include "utils/JsonArgs.h"

#include <gmock/gmock.h>

namespace
{
/// These hold nothing of the player, or forget him by themselves.
const std::set<std::string> c_lasting = {"TimeManager",       "GuiAccessibilityManager",
                                         "GuiSignals",        "AdController",
                                         "LoginErrorManager", "IScriptManager",
                                         "hx::HxWrapper",     "network::IPushClient",
                                         "GdprManager",       "SyncServiceManager",
                                         "IAccountSync",      "IDialogManager",
                                         "SystemEvents",      "IPromoEvents",
                                         "IRubyChestAds",     "Singleton<SFLI::FrameLoader>",
                                         "rpc::PushDManager"};

template <class T>
int s_made = 0;
template <class T>
void (*s_maker)() = nullptr;

/// Counts how often each manager is made from now on.
template <class T>
void Watch()
{
    // The old maker is kept in s_maker<T>, since a lambda that serves as a plain function pointer
    // can't capture it. Watch must run once per type before its check, or there is no maker to put
    // back.
    s_maker<T> = std::exchange(wiring::makerOf<T>, [] {
        ++s_made<T>;
        s_maker<T>();
    });
}

template <class T>
void ExpectMadeAnew(const char* name)
{
    wiring::makerOf<T> = s_maker<T>;
    // The condition counts as 1 or 0: a manager with a maker must be made exactly once, a lasting
    // one or one without a maker not at all.
    EXPECT_EQ(s_made<T>, s_maker<T> && !c_lasting.contains(name)) << name;
}
} // namespace

TEST(AnotherPlayer, FindsNothingOfTheLastOne)
{
    Driver game("grown");
    const server::Credentials other = game.server.AddPlayer("beginner");
    const auto resources = game.Record(other.userId).resources;
#define WATCH(T) Watch<T>();
    QX_SERVICES(WATCH)

    // Under way when the account changes: a call that waits, and soldiers who are being ordered.
    gc()->GetProtocol()->AddRequestToBatch(Args{{"settings", Args{{"whose", "the first one's"}}}}, "", "setSettings",
                                           false);
    Armies().Enqueue(1, 3, false, false);
    CredentialsManager::Instance()->SetCredentials(other.userId, other.authKey, other.password);
    gc()->Recover(true);
    // Leaving home has to be seen first; otherwise the first player's home could pass for the
    // second's.
    game.Until([&] { return !game.IsHome(); });
    game.ComeHome();

    EXPECT_EQ(gc()->GetGameInfo().GetId(), other.userId);
#define EXPECT_MADE_ANEW(T) ExpectMadeAnew<T>(#T);
    QX_SERVICES(EXPECT_MADE_ANEW)
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());
    EXPECT_EQ(game.Record(other.userId).resources, resources);
    EXPECT_FALSE(game.Record(other.userId).settings.HasMember("whose"));
    EXPECT_EQ(game.server.PushConnections(), 1);
    EXPECT_TRUE(game.server.Push("ping", "{}", other.userId));
}
