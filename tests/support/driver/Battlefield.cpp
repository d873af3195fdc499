/*
 * Plays a battle through the game's own screen: it starts one, waits until the map can be used,
 * picks tiles, taps cells and leaves by the closing dialog. Map and tiles are looked up in the
 * running scene at each use, while the battle itself is kept from construction on. Whatever
 * doesn't happen in time or has no effect is reported through the driver with the caller's place.
 */
#include "Battlefield.h"

#include "Screen.h"
#include "dialogs/vorlaith/battle/BattleBoostProgress.h"
#include "dialogs/vorlaith/battle/DeployItemViews.h"
#include "dialogs/vorlaith/battle/WaitForBattleDialog.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "haxe/BattleData.h"
#include "map_layers/battle/BattleMapLayer.h"

namespace
{
template <class T>
T* InSight()
{
    return screen::FirstOf<T>(engine::Director::instance().runningScene());
}

/// Null when none is left.
DeployItemRSX* TileOf(DeployMode mode, int typeId)
{
    for (engine::Node* node : screen::Shown(engine::Director::instance().runningScene()))
    {
        auto* tile = dynamic_cast<DeployItemRSX*>(node);
        const DeployItemInfo* item = tile ? tile->GetInfo().get() : nullptr;
        // A typeId of 0 takes the first tile of that mode with something left. A given type
        // matches even when its amount is 0.
        if (item && item->mode == mode && (typeId ? item->typeId == typeId : item->amount > 0))
            return tile;
    }
    return nullptr;
}
} // namespace

Battlefield::Battlefield(Driver& game, Here here) : m_game(game)
{
    // The map alone isn't enough: the battle must be ready, and neither a dialog, the boost
    // progress nor a scene transition may still be in the way.
    const auto isOnShow = [] {
        const auto* map = InSight<BattleMapLayerBase>();
        return map && map->GetBattle()->IsReady() && !InSight<WaitForBattleDialog>() &&
               !InSight<BattleBoostProgress>() && !Scenes().IsTransitionInProgress();
    };
    game.Settle(here);
    game.Until(isOnShow, 20s, here);
    m_battle = Map(here).GetBattle();
}

Battlefield Battlefield::Mission(Driver& game, const std::string& id, Here here)
{
    Scenes().StartMission(id, false);
    return Battlefield(game, here);
}

Battlefield Battlefield::Pvp(Driver& game, Here here)
{
    Scenes().StartBattle(true);
    return Battlefield(game, here);
}

// Sets the answers for the start and the finish of a battle, so it has to come before the mission
// starts. The missionId is the one that Staged then plays.
void Battlefield::Stage(Driver& game, const std::string& config)
{
    const server::Json answer = server::Object({{"battleId", "staged"}, {"missionId", "1"}, {"config", config}});
    game.server.SetAnswer("battle_startMission", server::ToText(answer));
    game.server.SetAnswer("battle_finish", "true");
}

Battlefield Battlefield::Staged(Driver& game, const std::string& config, Here here)
{
    Stage(game, config);
    return Mission(game, "1", here);
}

BattleMapLayerBase& Battlefield::Map(Here here) const
{
    auto* map = InSight<BattleMapLayerBase>();
    if (!map)
        m_game.Fail("There is no battle", here);
    return *map;
}

// Throws std::bad_cast when the map on show is of another kind.
BattleMapLayer& Battlefield::Layer(Here here) const
{
    return dynamic_cast<BattleMapLayer&>(Map(here));
}

void Battlefield::Choose(DeployMode mode, int typeId, Here here)
{
    m_game.Until([&] { return TileOf(mode, typeId); }, 3s, here);
    DeployItemRSX& tile = *TileOf(mode, typeId);
    const DeployItemPtr item = tile.GetInfo();
    // A tile that is already selected isn't tapped. The item is held apart from the tile, so the
    // check after the tap reads the same item.
    if (!item->selected)
        m_game.stage.tap(screen::BoxOf(*screen::Find(&tile, "m_nodeSize")).center());
    if (!item->selected)
        m_game.Fail("The tile of " + item->icon + " can't be chosen", here);
}

server::Cell Battlefield::OpenCell(server::Cell near, Here here) const
{
    const BattleMapLayer& layer = Layer(here);
    const engine::Vec2 wanted(float(near.x), float(near.y));
    // The start value loses to any nearer open cell, and is what comes back when there is none. Of
    // two cells equally near, the one with the lower index stays, because only a smaller distance
    // replaces it.
    engine::Vec2 best(1000, 1000);
    for (int index = 0; index < Isometry::c_cells * Isometry::c_cells; ++index)
        if (const engine::Vec2 cell = GameCore::Map::GetPoint(index);
            layer.IsOpenForUnits(cell) && !m_battle->GetData().blockingCells.contains(index) &&
            cell.distance(wanted) < best.distance(wanted))
            best = cell;
    return {int(best.x), int(best.y)};
}

// The middle of the castle's footprint, or of the map's background when there is no castle.
// Fractions are cut off: 20.5 becomes 20.
server::Cell Battlefield::Centre(Here here) const
{
    engine::Vec2 centre = Map(here).GetBackgroundIsoRect().center();
    ForEachBuilding(m_battle->GetObjectIterator(), [&](const GameBuilding& building) {
        if (building.GetTypeId() == BuildingTypes::c_castle)
            centre = building.GetFootprint().center();
    });
    return {int(centre.x), int(centre.y)};
}

void Battlefield::Tap(server::Cell cell, int times, Here here)
{
    for (; times > 0; --times)
        m_game.TapCell(cell, here);
}

// The finger stays down after the wait, until Lift.
void Battlefield::Rest(server::Cell cell, Driver::Seconds time, Here here)
{
    m_game.stage.down(m_game.Uncover(cell, here));
    m_game.Wait(time);
}

void Battlefield::Lift()
{
    m_game.stage.up();
    m_game.Step(2);
}

void Battlefield::Storm(Here here)
{
    const server::Cell centre = Centre(here);
    const server::Cell sides[] = {OpenCell({centre.x + 9, centre.y}), OpenCell({centre.x, centre.y + 9})};
    int turn = 0;
    // The tile is looked up anew in each round, since amounts fall as units go in; a mode is done
    // when no tile has any left. If each tap sends one unit, 12 of a kind go in as 5, 5 and 2, on
    // alternating sides.
    for (const DeployMode mode : {DeployMode::ArmyUnit, DeployMode::ExtraUnit, DeployMode::Hero, DeployMode::ClanUnits})
        while (const DeployItemRSX* tile = m_battle->IsFinished() ? nullptr : TileOf(mode, 0))
        {
            const DeployItemPtr item = tile->GetInfo();
            const int before = item->amount;
            Choose(mode, item->typeId, here);
            Tap(sides[turn++ % 2], std::min(before, 5), here);
            // Without this check, a tile whose amount never falls would keep the loop going
            // forever.
            if (item->amount == before && !m_battle->IsFinished())
                m_game.Fail("A tap sends in no " + item->icon, here);
        }
}

void Battlefield::FightToTheEnd(Here here)
{
    for (int frames = 0; !m_battle->IsCompleted(); ++frames)
    {
        // The limit is 2000 frames of 0.25 each, 500 in all.
        if (frames == 2000)
            m_game.Fail("The battle doesn't end", here);
        m_game.Frame(0.25);
    }
}

// Needs the closing dialog on show, so the battle has to be over first.
void Battlefield::GoHome(Here here)
{
    m_game.Tap({"FinishBattleDialog", here}, {"m_button", here});
    m_game.ComeHome(here);
}
