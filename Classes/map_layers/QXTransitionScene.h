#pragma once

#include "engine/scene/Scene.h"

/// The way from one scene to the next: through one colour, or at once as soon as the dialog that the player waits in is
/// done. While one lives no other scene change starts.
class QXTransitionScene final : public engine::TransitionScene
{
public:
    static QXTransitionScene* create(float duration, engine::Scene* incoming,
                                     const engine::Color3B& color = engine::Color3B::Black, bool waitForDialog = false);
    QXTransitionScene();
    ~QXTransitionScene() override;
    using TransitionScene::init;
    bool init(float duration, engine::Scene* incoming, const engine::Color3B& color, bool waitForDialog);

    void onEnter() override;
    void onExit() override;

private:
    void Switch();
    void Finish();

    engine::Color3B m_color;
    bool m_waitForDialog = false;
};
