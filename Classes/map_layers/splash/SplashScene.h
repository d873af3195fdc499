#pragma once

#include "engine/scene/Scene.h"
#include "game_logic/controller/SceneWatchDog.h"

class SplashGuiLayer;
class SplashLayer;

/// What the player sees while the game loads.
class SplashScene final : public engine::Scene
{
public:
    static SplashScene* create(bool fadeIn) { return engine::make<SplashScene>(fadeIn); }
    bool init(bool fadeIn);

    SplashGuiLayer* GetGui() const;

private:
    SplashLayer* m_layer = nullptr; // a child
    SceneWatchDog m_watchDog{"SplashScene"};
};
