#pragma once

#include "Crusade.h"
#include "Crusade/raid/CrusadeBattleDeployPane.h"
#include "Crusade/raid/CrusadeVisitScene.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "tests/support/driver/Battlefield.h"
#include "tests/support/driver/Books.h"

#include <gmock/gmock.h>

/// What the roads into and out of the crusade's battles share.
namespace raid
{
using namespace sea;
using testing::IsEmpty;

constexpr int c_rations = 328;
constexpr int c_doubloons = 330;
constexpr int c_amber = 331;

inline bool IsAshore()
{
    return dynamic_cast<CrusadeVisitScene*>(engine::Director::instance().runningScene()) != nullptr;
}

inline void ReachShore(Driver& game)
{
    AwaitPictures(game, Crusade::c_backgroundAtlases);
    game.Until(IsAshore);
}

/// As the button of an island does.
inline void Land(Driver& game, int island)
{
    ASSERT_TRUE(Scenes().OpenCrusadeVisitMap(island, true, true));
    ReachShore(game);
    game.Wait(1s);
}

/// Fills the two places that are open at first.
inline void ChooseTwoPacks(Driver& game)
{
    game.Tap("m_itemUnit1");
    game.Tap("m_packSelector", "12x"); // the next place is chosen then
    game.Tap("m_packSelector", "10x");
}

/// Deploys the choice until the pane has nothing left.
inline void SendAll(Battlefield& field, Driver& game)
{
    const server::Cell cell = field.OpenCell(field.Centre());
    auto& pane = game.See<CrusadeBattleDeployPane>();
    for (int i = 0; i < 60 && pane.GetDeployMode() != DeployMode::None; ++i)
        field.Tap(cell);
}
} // namespace raid
