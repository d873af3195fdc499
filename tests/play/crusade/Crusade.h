#pragma once

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/map/CrusadeIsland.h"
#include "Crusade/map/CrusadeMapLayer.h"
#include "Crusade/scenes/CrusadeScene.h"
#include "common/engine_extras/SFLILoader.h"
#include "dialogs/vorlaith/rewards/PearlShopRewardDialog.h"
#include "engine/scene/Director.h"
#include "server/Calendar.h"
#include "tests/play/overlays/Overlays.h"
#include "tests/support/driver/Driver.h"

#include <span>

/// What the roads over the crusade's sea share.
namespace sea
{
/// A player who knows the sea, with so many stars on the first islands.
inline Driver::Change Sailor(std::vector<int> stars = {})
{
    return [stars](server::Turn& turn) {
        server::Add(turn.player.settings, "crusadeTutor", server::ToJson(0xFFFFF));
        turn.player.crusade.eventStart = server::CurrentEventInterval(turn.now).start;
        turn.player.crusade.slots = {{"unit", 2}, {"spell", 0}, {"hero", 0}};
        for (size_t i = 0; i < stars.size(); ++i)
            turn.player.crusade.missions[std::to_string(i + 1)].stars = stars[i];
    };
}

/// The sea's pictures are large, and a busy machine takes its time to read them.
inline Driver::Options Voyager(Driver::Change prepare = Sailor(), const char* player = "grown",
                               engine::Size screen = Driver::c_wide)
{
    return {.player = player, .prepare = std::move(prepare), .screen = screen, .patience = std::chrono::minutes(1)};
}

inline bool IsAtSea()
{
    return dynamic_cast<CrusadeScene*>(engine::Director::instance().runningScene()) != nullptr;
}

/// That another thread reads. Only then the clouds of a transition need time of the game's.
inline void AwaitPictures(Driver& game, std::span<const char* const> atlases)
{
    game.Until([atlases] {
        return std::ranges::all_of(atlases, [](const std::string& atlas) {
            return SFLI::FrameLoader::Instance().isSpriteFramesWithFileLoaded(
                atlas.ends_with(".sfli") ? atlas : atlas + "_pkm.sfli");
        });
    });
}

inline void ReachSea(Driver& game)
{
    AwaitPictures(game, Crusade::c_mapAtlases);
    game.Until(IsAtSea);
}

inline void TapPort(Driver& game)
{
    const engine::Vec2 port = OnMap(c_port).GetFootprint().center();
    game.TapCell({int(port.x), int(port.y)});
}

inline void SetSail(Driver& game)
{
    TapPort(game);
    ReachSea(game);
    game.Wait(1s);
}

inline CrusadeMapLayer& Sea()
{
    for (const auto& child : engine::Director::instance().runningScene()->children())
        if (auto* map = dynamic_cast<CrusadeMapLayer*>(child.get()))
            return *map;
    throw std::runtime_error("This is no sea");
}

inline void ShowAll(Driver& game)
{
    Sea().setScale(Sea().minScale());
    Sea().setPosition(0, 0);
    game.Wait(500ms);
}

inline std::vector<CrusadeIsland*> Islands()
{
    std::vector<CrusadeIsland*> islands;
    for (const auto& child : Sea().GetLayer(CrusadeMapLayer::Layer::Islands)->children())
        islands.push_back(dynamic_cast<CrusadeIsland*>(child.get()));
    return islands;
}

inline CrusadeIsland& Find(Crusade::IslandType type, int skip = 0)
{
    for (CrusadeIsland* island : Islands())
        if (island->GetIslandType() == type && skip-- == 0)
            return *island;
    throw std::runtime_error("There is no such island");
}

/// From above, where islands have no buttons.
inline void TapIsland(Driver& game, CrusadeIsland& island)
{
    ShowAll(game);
    game.stage.tap(island.parent()->toWorld(island.position()));
    game.Wait(3s);
}

inline void OpenChest(Driver& game, int chest)
{
    TapIsland(game, Find(Crusade::IslandType::Skelet, chest));
    game.Tap("T_COLLECT_SKELET");
}

/// What was in a chest, all at once.
inline void SeePrizes(Driver& game)
{
    game.See<PearlShopRewardDialog>();
    game.Back();
    game.Wait(2s);
}
} // namespace sea
