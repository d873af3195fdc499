#include "Crusade/CrusadeLib.h"
#include "battle_pass/BattlePassLib.h"
#include "consumables/ConsumablesLib.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/SoundSettingsLib.h"
#include "tests/support/LogCapture.h"
#include "tests/support/driver/Driver.h"

namespace
{
TEST(Wiring, NoRowIsEmptyAndEveryTableIsThere)
{
    const LogCapture log;
    Driver game;
    EXPECT_EQ(log.Count("Nobody makes"), 0);
    EXPECT_GT(log.Count("GameController::ServerSync"), 0) << "the log is heard";
    for (int row = 0; row <= int(SyncRow::TrapCharges); ++row)
        EXPECT_TRUE(wiring::IsFilled(SyncRow(row))) << row;

#define EXPECT_TABLE(T) EXPECT_TRUE(Lib::Loc::Get<Lib::T>()) << #T;
    QX_LIBS(EXPECT_TABLE)
    // What the others hold is tested with the design data.
    EXPECT_EQ(Lib::Loc::Get<Lib::SoundSettingsLib>()->battlePosDelta.z, 300);
    EXPECT_TRUE(Lib::Loc::Get<Lib::Consumables>()->GetType(1));
    EXPECT_TRUE(BattlePassTable().GetRewardBoosts());
    EXPECT_TRUE(CrusadeTable().GetFlatMap(7, 1));
}
} // namespace
