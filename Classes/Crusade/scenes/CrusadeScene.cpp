/*
 * Puts a required GUI layer above an optional map layer and keeps GuiAccessibilityManager informed
 * of the scene's life: next in the constructor, active once the transition has finished, dead in
 * the destructor. Without a map the scene still works, so m_mapLayer is checked before it is used.
 * The entry flight isn't part of init; whoever made the scene starts it.
 */
#include "Crusade/scenes/CrusadeScene.h"

#include "Crusade/CrusadeUtils.h"
#include "Crusade/map/CrusadeMapLayer.h"
#include "Crusade/map/ZoomOnPosAction.h"
#include "Crusade/scenes/CrusadeGuiLayer.h"
#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "engine/action/Actions.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"

using engine::Vec2;

CrusadeScene::CrusadeScene()
{
    Sl::Get<GuiAccessibilityManager>()->SetNextScene(this);
}

CrusadeScene::~CrusadeScene()
{
    if (auto* registry = Sl::TryGet<GuiAccessibilityManager>()) // gone already when the game ends
        registry->SetSceneDead(this);
}

bool CrusadeScene::init()
{
    m_guiLayer = CrusadeGuiLayer::Create();
    if (!Scene::init() || !m_guiLayer)
        return false;
    addChild(m_guiLayer, 3);
    m_mapLayer = CrusadeMapLayer::Create();
    if (m_mapLayer)
        addChild(m_mapLayer, 2);
    Sl::Get<GuiAccessibilityManager>()->WindowShown(m_guiLayer);
    return true;
}

IGameGui* CrusadeScene::GetGui()
{
    return m_guiLayer;
}

IGameMap* CrusadeScene::GetMap()
{
    QX_ASSERT(false, "not implemented");
    return nullptr;
}

void CrusadeScene::onEnterTransitionDidFinish()
{
    Scene::onEnterTransitionDidFinish();
    m_watchDog.OnTransitionDidFinish();
    Sl::Get<GuiAccessibilityManager>()->SetActiveScene(this);
    if (m_mapLayer)
        m_mapLayer->SceneTransitionFinished();
}

void CrusadeScene::StartTransitionAnim(float duration)
{
    if (!m_mapLayer)
        return;
    CrusadeMapLayer& map = *m_mapLayer;
    const float low = map.maxScale();
    // With a largest scale of 1 and a smallest of 0.4, this is 0.38 + 0.05 = 0.43, and the first
    // half of the flight ends at 0.387 + 0.1 = 0.487.
    const float high = 0.95f * map.minPossibleScale() + 0.05f * low;
    // Divided by its scale, the position holds for any zoom; `at` multiplies it by the wanted
    // scale and clamps the result to the map's bounds.
    const Vec2 place = map.position() / map.scale();
    const auto at = [&](float scale) {
        Vec2 position = place * scale;
        Crusade::ClampPosForRectAndScale(position, map.GetBoundsRect(), scale);
        return position;
    };
    const bool isKnown = Crusade::IsTutorStepCompleted(Crusade::MapIntro);
    const float start = isKnown ? high : low;
    map.setScale(start);
    map.setPosition(at(start));
    // Until the intro step is completed the map stays at its largest scale, without a flight.
    if (!isKnown)
        return;
    // It starts slowly: the clouds are still parting.
    map.runAction(engine::Sequence::create(
        ZoomOnPosAction::Create(duration / 2, at(high).lerp(at(low), 0.1f), 0.9f * high + 0.1f * low),
        EaseCircleInWithSpeed::create(ZoomOnPosAction::Create(duration / 2, at(low), low), 0.1f)));
}
