#pragma once

#include "map_layers/GameScene.h"

/// The editor of the village's layouts.
class TownEditScene final : public GameScene
{
public:
    /// Shows the layout that the TownEditManager has begun to edit; null without one.
    static TownEditScene* create();
    TownEditScene() : GameScene("TownEditScene") {}
    ~TownEditScene() override;
    bool init() override;

private:
    void OnShown() override;
};
