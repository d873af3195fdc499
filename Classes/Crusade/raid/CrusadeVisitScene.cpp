/*
 * Builds the view of a crusade island before its battle. Create turns the island's records into
 * buildings, puts them into one Map and shares that map between the visit layer and the pre-battle
 * gui. StartTransitionAnim moves the camera from the whole island towards the castle, and the
 * first building is selected when the transition has finished. The scene is also returned without
 * a layer or a gui, so code that uses m_layer has to check it.
 */
#include "Crusade/raid/CrusadeVisitScene.h"

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/map/ZoomOnPosAction.h"
#include "Crusade/raid/CrusadePreBattleGuiLayer.h"
#include "common/utils/SoundHelper.h"
#include "engine/action/Actions.h"
#include "engine/scene/Director.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/player/UserInfo.h"
#include "game_logic/village/BuildingInfo.h"
#include "game_logic/village/map/Map.h"
#include "map_layers/CompositeBackground.h"
#include "map_layers/visit/VisitMapLayer.h"
#include "utils/EventBus.h"

#include "schemas/buildings_generated.h"
#include "schemas/crusadeMaps_generated.h"

using namespace engine;

namespace
{
// The id that ReadFort gives to the first entry it keeps, and by which the scene finds that
// building again.
constexpr int c_firstBuilding = 1;

/// Entries that the game doesn't know are left out.
std::vector<BuildingInfo> ReadFort(int islandId)
{
    const auto* island = CrusadeTable().GetFlatMap(Voyage().GetCurrentEventId(), islandId);
    QX_ASSERT(island, "no buildings for crusade map %i", islandId);
    std::vector<BuildingInfo> fort;
    for (const auto* entry : Lib::Each(island ? island->buildings() : nullptr))
    {
        const auto* level =
            entry->typeId() > 0 ? BuildingTable().GetBuildingLevel(entry->typeId(), entry->level()) : nullptr;
        // Ids count the kept entries, not the read ones: when the second of three is unknown, the
        // others get 1 and 2, without a gap.
        if (level)
            fort.emplace_back(c_firstBuilding + int(fort.size()), entry->typeId(), entry->level(),
                              Vec2(float(entry->x()), float(entry->y())), true, 0, level->hitpoints());
    }
    return fort;
}
} // namespace

CrusadeVisitScene* CrusadeVisitScene::Create(int islandId)
{
    auto* scene = CrusadeTable().MapExist(islandId) ? make<CrusadeVisitScene>() : nullptr;
    if (!scene)
        return nullptr;
    scene->m_map = std::make_shared<GameCore::Map>();
    scene->m_map->SetMapState(GameCore::Map::State::Home);
    scene->m_map->UpdateBuildings(ReadFort(islandId), false);
    if (auto* layer = VisitMapLayer::createWithMap(scene->m_map, UserInfo(), true))
    {
        layer->SetCrusadeBackground();
        scene->SetMap(scene->m_layer = layer);
    }
    if (auto* gui = CrusadePreBattleGuiLayer::Create(scene->m_map, islandId))
        scene->SetGui(gui);
    return scene;
}

/// First chooses a building: an adviser who stands there takes the choice away.
void CrusadeVisitScene::onEnterTransitionDidFinish()
{
    // An empty fort has no building with this id, and then nothing is selected.
    if (GameBuilding* building = m_map->GetBuildingByServerId(c_firstBuilding))
        EventBus::Instance()->m_selectBuilding.Call(building);
    GameScene::onEnterTransitionDidFinish();
}

void CrusadeVisitScene::OnShown()
{
    const auto sound = SoundHelper::GetDension();
    // Music that is already set is left alone, so it isn't set anew on each showing.
    if (sound->GetMusicFilename() != Lib::CrusadeLib::GetMusicFilename())
        sound->SetMusic(Lib::CrusadeLib::GetMusicFilename());
}

void CrusadeVisitScene::StartTransitionAnim(float duration)
{
    if (!m_layer || !m_layer->GetBackground())
        return;
    const Rect& land = m_layer->boundsRect();
    const GameBuilding* castle = m_map->GetBuilding(BuildingTypes::c_castle);
    // The layer's position at scale 1 that puts the land's middle on the screen's middle. Land
    // from 0 to 3000 on a screen 1000 wide gives x = -1000.
    const Vec2 middle = -(land.origin() + Vec2(land.size() - Director::instance().visibleSize()) / 2);
    // Dividing by the current scale brings the castle's position to scale 1 as well, so positionAt
    // can multiply either target by the scale it needs.
    const Vec2 target = castle ? m_layer->PositionOfIso(castle->GetIsoPos()) / m_layer->scale() : middle;

    const auto positionAt = [&](float scale) {
        Vec2 position = target * scale;
        Crusade::ClampPosForRectAndScale(position, land, scale);
        return position;
    };
    // The near scale lies halfway between the far one and the largest: 0.4 and 1.2 give 0.8.
    const float farScale = m_layer->ScaleOfZoom(0.001f), nearScale = std::lerp(farScale, m_layer->maxScale(), 0.5f);
    const Vec2 far = positionAt(farScale), near = positionAt(nearScale);
    m_layer->setScale(farScale);
    m_layer->setPosition(far);
    // The first half of the time covers only a tenth of the way, from 0.4 to 0.44 in that example;
    // the second half eases through the rest.
    m_layer->runAction(Sequence::create(
        ZoomOnPosAction::Create(duration / 2, far.lerp(near, 0.1f), std::lerp(farScale, nearScale, 0.1f)),
        EaseCircleInWithSpeed::create(ZoomOnPosAction::Create(duration / 2, near, nearScale), 0.06f)));
}
