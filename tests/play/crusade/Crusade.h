#pragma once

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/map/CrusadeMapLayer.h"
#include "Crusade/scenes/CrusadeScene.h"
#include "engine/scene/Director.h"
#include "dialogs/vorlaith/rewards/PearlShopRewardDialog.h"
#include "server/Calendar.h"
#include "tests/play/overlays/Overlays.h"
#include "tests/support/driver/Driver.h"

/// What the roads over the crusade's sea share.
namespace sea
{
inline CrusadeManager& Voyage()
{
    return *Sl::Get<CrusadeManager>();
}

/// A player who knows the sea, with so many stars on the first islands.
inline Driver::Change Sailor(std::vector<int> stars = {})
{
    return [stars](server::Turn& turn) {
        server::Add(turn.player.settings, "crusadeTutor", server::ToJson(0xFFFFF));
        turn.player.crusade.eventStart = server::CurrentEventInterval(turn.now).start;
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
    const engine::Vec2 port = OnMap(c_port).GetFootprint().center();
    game.TapCell({int(port.x), int(port.y)});
    game.Until(IsAtSea);
    game.Wait(1s);
}

inline CrusadeMapLayer& Sea()
{
    for (const auto& child : engine::Director::instance().runningScene()->children())
        if (auto* map = dynamic_cast<CrusadeMapLayer*>(child.get()))
            return *map;
    throw std::runtime_error("This is no sea");
}
} // namespace sea
