/*
 * Declares the scene of the player's village, which builds its map and GUI in `init` and reports
 * to its watchdog when the transition ends.
 */
#pragma once

#include "engine/scene/Scene.h"
#include "game_logic/controller/HomeSceneLifeHandler.h"
#include "game_logic/controller/SceneWatchDog.h"

class GuiLayer;

/// The player's own village.
class HomeScene final : public engine::Scene
{
public:
    static HomeScene* create() { return engine::make<HomeScene>(); }
    bool init() override;

    // Null until `init` has made it.
    GuiLayer* GetGui() const { return m_gui; }

    void onEnter() override;
    void onEnterTransitionDidFinish() override;

private:
    void AddMap();

    SceneWatchDog m_watchDog{"HomeScene"};
    HomeSceneLifeHandler m_lifeHandler;
    GuiLayer* m_gui = nullptr; // a child
};
