#pragma once

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/map/CrusadeMapLayer.h"
#include "Crusade/scenes/CrusadeScene.h"
#include "engine/scene/Director.h"
#include "tests/support/driver/Driver.h"
#include "tests/support/driver/Screen.h"

#include <gmock/gmock.h>

/// What the roads over the crusade's sea share.
namespace sea
{
constexpr int c_port = 1004;

inline CrusadeManager& Voyage()
{
    return *Sl::Get<CrusadeManager>();
}

/// A player who knows the sea, with so many stars on the first islands.
inline Driver::Change Sailor(std::vector<int> stars = {})
{
    return [stars](server::Turn& turn) {
        rapidjson::Value knowsAll(0xFFFFF);
        turn.player.settings.AddMember("crusadeTutor", knowsAll, turn.player.settings.GetAllocator());
        for (size_t i = 0; i < stars.size(); ++i)
            turn.player.crusade.missions[std::to_string(i + 1)].stars = stars[i];
    };
}

inline bool IsAtSea()
{
    return dynamic_cast<CrusadeScene*>(engine::Director::instance().runningScene()) != nullptr;
}

inline void SetSail(Driver& game)
{
    game.TapBuilding(c_port);
    game.Until(IsAtSea);
    game.Wait(1s);
}

inline CrusadeMapLayer& Map()
{
    for (const auto& child : engine::Director::instance().runningScene()->children())
        if (auto* map = dynamic_cast<CrusadeMapLayer*>(child.get()))
            return *map;
    throw std::runtime_error("This is no sea");
}
} // namespace sea
