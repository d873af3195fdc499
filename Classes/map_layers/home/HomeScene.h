/*
 * Declares the scene that holds the village map and its GUI; it is built by create and announces
 * itself once shown.
 */
#pragma once

#include "game_logic/controller/HomeSceneLifeHandler.h"
#include "map_layers/GameScene.h"

#include <memory>

namespace GameCore
{
class Map;
}

/// The player's own village.
class HomeScene final : public GameScene
{
public:
    /// The GUI slides in when asked to.
    static HomeScene* create(const std::shared_ptr<GameCore::Map>& map, bool animateGui);
    HomeScene() : GameScene("HomeScene") {}
    ~HomeScene() override;
    using GameScene::init;
    bool init(const std::shared_ptr<GameCore::Map>& map, bool animateGui);

    void onEnter() override;

private:
    void OnShown() override;
    void AddBuildDescription();

    // A member, so it begins and ends with the scene itself.
    HomeSceneLifeHandler m_lifeHandler;
};
