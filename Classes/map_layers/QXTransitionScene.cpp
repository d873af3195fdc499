#include "map_layers/QXTransitionScene.h"

#include "common/utils/MasterSLocator.h"
#include "engine/action/Actions.h"
#include "engine/scene/Layer.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "map_layers/IGameScene.h"

using engine::Scene;

namespace
{
constexpr int c_fadeTag = int(0xFADEEDAF);

void TellOfSwitch(Scene* scene)
{
    if (auto* gameScene = dynamic_cast<IGameScene*>(scene))
        gameScene->TransitionSceneSwitch();
}
} // namespace

QXTransitionScene* QXTransitionScene::create(float duration, Scene* incoming, const engine::Color3B& color,
                                             bool waitForDialog)
{
    return engine::make<QXTransitionScene>(duration, incoming, color, waitForDialog);
}

QXTransitionScene::QXTransitionScene()
{
    Scenes().StartTransition();
}

QXTransitionScene::~QXTransitionScene()
{
    if (auto* scenes = Sl::TryGet<ChangeSceneManager>()) // gone already when the game ends
        scenes->EndTransition();
}

bool QXTransitionScene::init(float duration, Scene* incoming, const engine::Color3B& color, bool waitForDialog)
{
    m_color = color;
    m_waitForDialog = waitForDialog;
    return TransitionScene::init(duration, incoming);
}

void QXTransitionScene::onEnter()
{
    TransitionScene::onEnter();
    incoming()->setVisible(false);
    if (m_waitForDialog)
    {
        schedule(
            [this](float) {
                if (!Scenes().IsWaitDialogDone())
                    return;
                unschedule("waitForDialog");
                Switch();
                Finish();
            },
            "waitForDialog");
        return;
    }

    auto* fade = engine::ColorLayer::create(engine::Color4B(m_color, 0));
    addChild(fade, 2, c_fadeTag);
    const float half = duration() / 2;
    fade->runAction(
        engine::Sequence::create({engine::FadeIn::create(half), engine::Call::create([this] { Switch(); }),
                                  engine::FadeOut::create(half), engine::Call::create([this] { Finish(); })}));
}

void QXTransitionScene::onExit()
{
    TransitionScene::onExit();
    removeChildByTag(c_fadeTag, false);
}

void QXTransitionScene::Switch()
{
    if (outgoing())
        outgoing()->setVisible(false);
    TellOfSwitch(outgoing());
    TellOfSwitch(incoming());
    incoming()->setVisible(true);
}

void QXTransitionScene::Finish()
{
    // In the next frame: the fade is still running its actions.
    scheduleOnce(
        [this](float) {
            finish();
            if (outgoing())
                outgoing()->setVisible(true);
        },
        0, "setNewScene");
}
