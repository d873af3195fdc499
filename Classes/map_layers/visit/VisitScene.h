#pragma once

#include "map_layers/GameScene.h"

#include <memory>

class PerksInfo;
struct UserInfo;

namespace GameCore
{
class Map;
}

/// Another player's village.
class VisitScene final : public GameScene
{
public:
    static VisitScene* createWithMap(const std::shared_ptr<GameCore::Map>& map, const std::shared_ptr<UserInfo>& user,
                                     const std::shared_ptr<PerksInfo>& perks);
    VisitScene() : GameScene("VisitScene") {}
};
