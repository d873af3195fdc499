/*
 * Covers the old scene, swaps it for the next one behind the cover and uncovers that. Loading
 * starts while the object is made, the cover closes in from onEnter, and both report to OnReady,
 * which lets the swap through once, when nothing is awaited any more. The old scene leaves before
 * the next is built, and finish() comes a little later, while the cover is parting. Failures go to
 * OnDisconnect or OnError instead: they set m_isOver, which shuts OnReady, and show a window whose
 * button ends the transition through DropTransition.
 */
#include "Crusade/scenes/CrusadeTransitionScene.h"

#include "Crusade/CrusadeConstants.h"
#include "Crusade/CrusadeManager.h"
#include "Crusade/raid/CrusadeVisitScene.h"
#include "Crusade/scenes/CrusadeScene.h"
#include "common/ccb/Layout.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/system/DisconnectedDialog.h"
#include "dialogs/vorlaith/system/SmallDialog.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "map_layers/home/HomeScene.h"

#include <algorithm>

using engine::Call;
using engine::Delay;
using engine::Director;
using engine::Sequence;
using engine::Size;
using engine::Spawn;
using engine::Vec2;

namespace
{
constexpr float c_blackTime = 0.5f;
constexpr float c_coverDelay = 0.2f;
constexpr float c_coverTime = 0.4f;
constexpr float c_cloudTime = 0.7f; // until all have come, and until the next scene is the director's
constexpr float c_entryDelay = 0.2f;
constexpr float c_entryTime = 0.7f;

// A null scene, or one that isn't an IGameScene, fails the cast and is passed over.
void TellOfSwitch(engine::Scene* scene)
{
    if (auto* gameScene = dynamic_cast<IGameScene*>(scene))
        gameScene->TransitionSceneSwitch();
}

/// Where a cloud goes that leaves a screen of that length.
float WayOut(float place, float length, float spread)
{
    // `place` is twice the cloud's coordinate. On a length of 1000, a cloud at 600 gives 1200 and
    // goes to 2000 + spread; one at 300 gives 600 and goes to -spread.
    return place >= length ? 2 * length + spread : -spread;
}
} // namespace

CrusadeTransitionScene* CrusadeTransitionScene::CreateToPreBattle(int islandId, bool withClouds, bool animateEntry)
{
    return Make(Type::ToPreBattle, islandId, withClouds, animateEntry);
}

CrusadeTransitionScene* CrusadeTransitionScene::CreateToCrusade(bool withClouds, bool animateEntry)
{
    return Make(Type::ToCrusade, 0, withClouds, animateEntry);
}

CrusadeTransitionScene* CrusadeTransitionScene::CreateToHome()
{
    return Make(Type::ToHome, 0, true, true);
}

CrusadeTransitionScene* CrusadeTransitionScene::Make(Type type, int islandId, bool withClouds, bool animateEntry)
{
    // The fields must be set before LoadAtlasses, which chooses what to load by m_type and
    // m_withClouds. The running scene is noted here too, while it is still the one to be replaced.
    return engine::makeWith<CrusadeTransitionScene>([=](CrusadeTransitionScene& scene) {
        scene.m_type = type;
        scene.m_islandId = islandId;
        scene.m_withClouds = withClouds;
        scene.m_animateEntry = animateEntry;
        scene.m_outgoing = Director::instance().runningScene();
        scene.m_cleanUpOutgoing = Director::instance().cleansUpReplacedScene();
        scene.LoadAtlasses();
        return static_cast<engine::Scene&>(scene).Scene::init();
    });
}

CrusadeTransitionScene::CrusadeTransitionScene()
{
    // Paired with EndTransition in the destructor, so the manager is released even when the
    // transition is given up halfway.
    Scenes().StartTransition();
    m_disconnectConnection =
        gc()->GetDisconnectSignal().Connect(std::bind_front(&CrusadeTransitionScene::OnDisconnect, this));
}

CrusadeTransitionScene::~CrusadeTransitionScene()
{
    if (auto* scenes = Sl::TryGet<ChangeSceneManager>()) // gone already when the game ends
        scenes->EndTransition();
}

void CrusadeTransitionScene::onEnter()
{
    TransitionScene::onEnter();
    CreateClouds();
}

void CrusadeTransitionScene::onExit()
{
    TransitionScene::onExit();
    TellOfSwitch(incoming());
}

// What it waits for

void CrusadeTransitionScene::LoadAtlasses()
{
    SFLI::FrameLoader& loader = SFLI::FrameLoader::Instance();
    if (m_withClouds)
        loader.LoadFile("CrusadeGui_pkm.sfli");
    // On the way home the list stays empty and no crusade state is awaited, so the cover alone
    // holds up the swap.
    if (m_type == Type::ToCrusade)
    {
        m_atlases.assign(Crusade::c_mapAtlases.begin(), Crusade::c_mapAtlases.end());
        if (!Voyage().IsCrusadeInfoStarted())
            AwaitCrusadeInfo();
    }
    else if (m_type == Type::ToPreBattle)
        m_atlases.assign(Crusade::c_backgroundAtlases.begin(), Crusade::c_backgroundAtlases.end());

    // A bare name such as "Sea" becomes "Sea_pkm.sfli". This has to come before the signal is
    // connected, because OnAtlasLoaded compares whole file names.
    for (std::string& atlas : m_atlases)
        if (!atlas.ends_with(".sfli"))
            atlas += "_pkm.sfli";
    // Connected before anything is requested, so that an atlas that arrives at once isn't missed.
    m_atlasConnection =
        loader.GetLoadedSignal().Connect([this](const std::string& file, engine::Texture*) { OnAtlasLoaded(file); });
    // The loop runs over a copy, since OnAtlasLoaded erases from m_atlases and would invalidate
    // the iteration.
    for (const std::string& atlas : std::vector(m_atlases))
        if (loader.isSpriteFramesWithFileLoaded(atlas))
            OnAtlasLoaded(atlas);
        else
            loader.ReloadSpriteFramesAsync(atlas);
}

void CrusadeTransitionScene::OnAtlasLoaded(const std::string& file)
{
    // The loader also reports files that this scene didn't ask for, and may report one again;
    // neither is in the list, so neither counts.
    const auto atlas = std::ranges::find(m_atlases, file);
    if (atlas == m_atlases.end())
        return;
    m_atlases.erase(atlas);
    OnReady();
}

void CrusadeTransitionScene::AwaitCrusadeInfo()
{
    CrusadeManager& crusade = Voyage();
    m_awaitsCrusadeInfo = true;
    m_infoConnections.AddConnection(crusade.GetStateConnection().Connect([this, &crusade] {
        if (!crusade.IsCrusadeInfoStarted())
            return OnError();
        m_infoConnections.ClearConnections();
        m_awaitsCrusadeInfo = false;
        OnReady();
    }));
    // Both signals are connected before the request goes out, so that neither an early answer nor
    // an early error is lost.
    m_infoConnections.AddConnection(gc()->GetErrorSignal().Connect([this] { OnError(); }));
    crusade.RequestCrusadeInfo();
}

void CrusadeTransitionScene::OnReady()
{
    // The exchange stands last, so m_isOver is set only when the other conditions are met. If the
    // cover is done at 0.7 s and the last atlas comes at 0.9 s, the first call returns with the
    // flag untouched and the second passes; later calls find it set and return.
    if (!m_isCovered || !m_atlases.empty() || m_awaitsCrusadeInfo || std::exchange(m_isOver, true))
        return;
    ClearClouds();
    CreateNextScene();
}

// The clouds

void CrusadeTransitionScene::CreateClouds()
{
    // Static, because m_clouds keeps pointers to these kinds and ClearClouds reads them long after
    // this function has returned.
    static constexpr CloudKind c_dark{"dcloud", 200, 0.7f, 0};
    static constexpr CloudKind c_white{"wcloud", 255, 0.5f, 0.2f};

    const auto ready = [this] {
        m_isCovered = true;
        OnReady();
    };
    if (!m_withClouds)
    {
        m_cover = engine::ColorLayer::create({0, 0, 0, 0});
        addChild(m_cover);
        m_cover->runAction(Sequence::create(engine::FadeIn::create(c_blackTime), Call::create(ready)));
        return;
    }

    const Size screen = Director::instance().visibleSize();
    // Without this picture m_cover stays null, and the clouds do the covering alone; ClearClouds
    // checks for that.
    if (engine::Sprite* cover = engine::Sprite::create("RC1.png"))
    {
        m_cover = cover;
        cover->setAnchor({0, 0});
        cover->setScale(screen.width / cover->contentSize().width, screen.height / cover->contentSize().height);
        cover->setOpacity(0);
        addChild(cover);
        cover->runAction(Sequence::create(Delay::create(c_coverDelay), engine::FadeIn::create(c_coverTime)));
    }
    // Around the screen; they meet over it.
    for (const int row : {1, 0, -1})
        for (const int column : {-1, 0, 1})
            for (const CloudKind* kind : {&c_dark, &c_white})
                if (row != 0 || column != 0)
                    CreateCloud(*kind, {(float(column) + 0.5f) * screen.width, (float(row) + 0.5f) * screen.height});
    // The picture is opaque after 0.2 + 0.4 = 0.6 s, so a swap at 0.7 s is already hidden by it.
    scheduleOnce([ready](float) { ready(); }, c_cloudTime, "ocr");
}

void CrusadeTransitionScene::CreateCloud(const CloudKind& kind, const Vec2& place)
{
    // Roll(3) + 1 picks a picture from 1 to 3. A cloud whose picture is missing never enters
    // m_clouds, so ClearClouds can use the nodes unchecked.
    const std::string picture = "Crusade/Clouds/" + std::string(kind.picture) + std::to_string(Roll(3) + 1) + ".png";
    engine::Node* cloud = utils::image::CreateSpriteWithId(picture);
    if (!cloud)
        return;
    const Size screen = Director::instance().visibleSize();
    cloud->setScale(utils::GetResolutionScale() * (1 + float(Roll(100)) / 100));
    cloud->setPosition(place + Vec2((float(Roll(100)) / 1000 - 0.05f) * screen.width, 0.05f * screen.height));
    cloud->setOpacity(0);
    addChild(cloud);
    m_clouds.push_back({cloud, &kind});

    const Vec2 middle(screen.width / 2, screen.height / 2);
    // The cloud starts up to 0.2 s late and goes 60% of the way to the middle: on a screen 1000
    // wide, from x = -500 to -500 + 0.6 * 1000 = 100.
    cloud->runAction(Sequence::create(
        Delay::create(float(Roll(100)) / 500),
        engine::easeCircleOut(Spawn::create(engine::FadeTo::create(kind.time, kind.opacity),
                                            engine::ScaleBy::create(kind.time, 1 + float(Roll(50)) / 100),
                                            engine::MoveTo::create(kind.time, cloud->position().lerp(middle, 0.6f))))));
}

void CrusadeTransitionScene::ClearClouds()
{
    // The black layer is made unconditionally in this mode, and OnReady can't get here before it
    // has faded in, so m_cover needs no check.
    if (!m_withClouds)
        m_cover->runAction(engine::FadeOut::create(c_blackTime));
    else if (m_cover)
        m_cover->runAction(Sequence::create(Delay::create(c_coverDelay), engine::FadeOut::create(c_coverTime)));

    const Size screen = Director::instance().visibleSize();
    for (const Cloud& cloud : m_clouds)
    {
        const auto spread = [this] { return utils::GetResolutionScale() * float(Roll(200)); };
        const Vec2 place = cloud.node->position() * 2; // so that its middle decides
        const Vec2 end(WayOut(place.x, screen.width, spread()), WayOut(place.y, screen.height, spread()));
        const float time = cloud.kind->time;
        // A dark cloud that started late may still be arriving, as 0.2 + 0.7 s is longer than the
        // 0.7 s until the cover counts as closed. Its old movement would pull against the new one.
        cloud.node->stopAllActions();
        cloud.node->runAction(Sequence::create(
            Delay::create(float(Roll(100)) / 500 + cloud.kind->rest),
            engine::easeCircleOut(Spawn::create(engine::FadeOut::create(time),
                                                engine::ScaleBy::create(time, 0.5f + float(Roll(50)) / 100),
                                                engine::MoveTo::create(time, end)))));
    }
}

// The next scene

void CrusadeTransitionScene::CreateNextScene()
{
    // The old scene exits before the target's constructor runs, so the two are never active
    // together.
    TakeOldSceneOff();
    engine::Scene* target = CreateTarget();
    if (!target)
        return OnError();
    m_incoming = target;
    scheduleOnce([this](float) { finish(); }, c_cloudTime, "setNewScene");
    // The target is entered by hand, so it already runs while the clouds part; the scheduled
    // finish() completes the change.
    target->onEnter();
}

void CrusadeTransitionScene::TakeOldSceneOff()
{
    // Emptying m_outgoing makes a second call do nothing, which happens when CreateTarget fails
    // and DropTransition follows. The local reference keeps the scene alive through its exit and
    // cleanup.
    const engine::RefPtr<engine::Scene> old = std::exchange(m_outgoing, nullptr);
    if (!old)
        return;
    TellOfSwitch(old.get());
    old->onExit();
    if (m_cleanUpOutgoing)
        old->cleanup();
}

engine::Scene* CrusadeTransitionScene::CreateTarget() const
{
    // Generic, because StartTransitionAnim is called on the concrete scene types. A null scene is
    // passed on as null, which CreateNextScene turns into an error.
    const auto enter = [this](auto* scene) -> engine::Scene* {
        if (scene && m_animateEntry)
            scene->runAction(Sequence::create(Delay::create(c_entryDelay),
                                              Call::create([scene] { scene->StartTransitionAnim(c_entryTime); })));
        return scene;
    };
    switch (m_type)
    {
    case Type::ToCrusade:
        return enter(CrusadeScene::Create());
    case Type::ToPreBattle:
        return enter(CrusadeVisitScene::Create(m_islandId));
    case Type::ToHome:
        break;
    }
    // The way home takes no entry animation from here, whatever m_animateEntry says.
    return ChangeSceneManager::CreateHomeScene(false);
}

// When something fails. The player gets a window on top of the clouds; its button loads the game anew.

void CrusadeTransitionScene::OnDisconnect(GameControllerType::DisconnectedReason reason,
                                          const std::function<void()>& then)
{
    DisconnectedDialog* dialog = incoming() ? nullptr : DisconnectedDialog::CreateForReason(reason);
    if (!dialog)
        return; // the next scene's own GUI tells
    m_isOver = true;
    m_infoConnections.ClearConnections();
    m_disconnectConnection.Disconnect();
    // `then` is captured by value, since the button is pressed long after the reference given to
    // this function may have ended.
    dialog->SetCallback([this, then] {
        DropTransition();
        then();
    });
    // Input is off during a transition; without this the window's button couldn't be pressed.
    Director::instance().setInputEnabled(true);
    addChild(dialog, 1);
}

void CrusadeTransitionScene::OnError()
{
    SmallDialog* dialog = SmallDialog::CreateForMessage(tr("T_CRITICAL_ERROR_WINDOW"), tr("T_ERROR_UNKNOWN"));
    if (!dialog)
        return;
    // Set only once there is a window. The cleared connections keep a second failure from opening
    // another one.
    m_isOver = true;
    m_infoConnections.ClearConnections();
    m_disconnectConnection.Disconnect();
    dialog->HideCloseButton();
    dialog->SetCallback([this] {
        DropTransition();
        gc()->Recover(true);
    });
    Layout::AddColorLayer(dialog, engine::Color3B::Black, -1);
    Director::instance().setInputEnabled(true);
    addChild(dialog, 1);
}

void CrusadeTransitionScene::DropTransition()
{
    TakeOldSceneOff();
    // An empty scene stands in for the target, so that finish() has an incoming scene to hand
    // over.
    m_incoming = engine::Scene::create();
    m_incoming->onEnter();
    finish();
}
