#include "dialogs/vorlaith/home/GuiLayer.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/treasures/ChestManager.h"
#include "game_views/ObjectView/RSXObjectView.h"
#include "tests/play/overlays/Overlays.h"
#include "tests/support/RubyAds.h"

using namespace home_screen;
using testing::EndsWith;
using testing::StartsWith;

namespace
{
std::string ClipOf(int serverId)
{
    return dynamic_cast<RSXObjectView&>(*Layer().GetObjectView(serverId)).GetPlayer()->GetAnimationName();
}

TEST(Looks, OfWhatComesLaterAreRightAtOnce)
{
    Driver game("grown");
    std::map<int, int> added;
    game.OnServer([&](server::Turn& turn) {
        for (const int typeId : {int(c_trap), int(c_store), int(c_clanHall)})
            added[typeId] = Add(turn, typeId).id;
    });
    gc()->RequestBuildings();
    game.Settle();
    EXPECT_THAT(ClipOf(added[c_trap]), EndsWith("plain"));
    EXPECT_EQ(ClipOf(added[c_store]).back(), ClipOf(OnMap(c_store).GetServerId()).back());
    EXPECT_THAT(ClipOf(added[c_clanHall]), StartsWith("Allied"));
    LookAt(game, c_clanHall);
    game.Picture("hall");

    Layer().AddBuildingGizmo(c_trap);
    EXPECT_THAT(dynamic_cast<RSXObjectView&>(*State().selectedView->GetObjectView()).GetPlayer()->GetAnimationName(),
                EndsWith("plain"));
}

TEST(Looks, OfTrapsAndTheArsenalFollowTheCharges)
{
    int twin = 0;
    Driver game("grown", [&](server::Turn& turn) { twin = Add(turn, c_trap).id; });
    TrapManager& traps = Traps();
    const int charged = OnMap(c_trap).GetServerId(), arsenal = OnMap(c_arsenal).GetServerId();
    EXPECT_THAT(ClipOf(charged), EndsWith("charged"));
    EXPECT_THAT(ClipOf(twin), EndsWith("plain"));
    EXPECT_THAT(ClipOf(arsenal), StartsWith("Arsenal"));

    traps.UpdateTrapsCharges({{twin, traps.GetTrapCharge(charged)}});
    EXPECT_THAT(ClipOf(twin), EndsWith("charged"));
    traps.RequestDeleteCharges(TrapManager::Amounts(traps.GetCharges()));
    game.Settle();
    EXPECT_THAT(ClipOf(arsenal), StartsWith("EmptyArsenal"));

    // They have gone off.
    ChangeOnServer(game, [](auto& buildings) {
        for (server::Building& building : buildings)
            building.boosts.clear();
    });
    EXPECT_THAT(ClipOf(charged), EndsWith("plain"));
}

TEST(Looks, TheChestStaysOnlyWhileItsRubyFlies)
{
    RubyAds ads;
    Driver game("grown");
    ChestManager& chests = *Sl::Get<ChestManager>();
    const int chest = OnMap(c_rubyChest).GetServerId();
    const auto watch = [&] {
        ads.state = Ad::State::Ready;
        chests.PlayAd(chest);
        ads.state = Ad::State::NoAd;
        for (const Ad::Event event : {Ad::Event::PlaybackStarted, Ad::Event::PlaybackFinished})
            ads.events.Call(event, ads.state);
        chests.OnAdWatched();
    };
    LookAt(game, c_rubyChest);
    watch();
    game.Wait(1s);
    EXPECT_TRUE(Layer().GetObjectView(chest)->isVisible());
    game.Picture("ruby");
    game.Until([&] { return !chests.CanBeFarmed(); }, 5s);
    EXPECT_FALSE(Layer().GetObjectView(chest)->isVisible());

    static_cast<Signal<>&>(chests.GetFarmRubySignal()).Call(); // with nothing to farm
    EXPECT_FALSE(Layer().GetObjectView(chest)->isVisible());

    static_cast<SafeSignal<>&>(GuiLayer::GetActive()->GetCloseSignal()).Call(); // the ruby has nowhere to go
    watch();
    EXPECT_FALSE(chests.CanBeFarmed());
    EXPECT_FALSE(Layer().GetObjectView(chest)->isVisible());
}
} // namespace
