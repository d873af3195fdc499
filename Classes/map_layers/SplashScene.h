#pragma once

#include "engine/scene/Scene.h"
#include "game_logic/SceneWatchDog.h"

class SplashLayer;

/// What the player sees while the game loads.
class SplashScene final : public engine::Scene
{
public:
    /// At launch the pictures fade in.
    static SplashScene* create(bool fadeIn);

    SplashLayer* GetLayer() const { return m_layer; }

private:
    explicit SplashScene(bool fadeIn);

    SceneWatchDog m_watchDog{"SplashScene"};
    SplashLayer* m_layer; // a child
};
