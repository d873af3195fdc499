#include "Crusade/CrusadeLib.h"
#include "battle_pass/BattlePassLib.h"
#include "consumables/ConsumablesLib.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/LibLocator.h"
#include "tests/support/LogCapture.h"
#include "tests/support/driver/Driver.h"

namespace
{
constexpr const char* c_waiting[] = {
    "TownEditManager", // TODO(TownEditManager): take this line out.
};

TEST(Wiring, NoRowIsEmptyAndEveryTableIsThere)
{
    const LogCapture log;
    Driver game;
    for (const std::string& line : log.Lines())
    {
        const auto isNamed = [&](const char* name) { return line.ends_with(name); };
        EXPECT_TRUE(line.find("Nobody makes") == std::string::npos || std::ranges::any_of(c_waiting, isNamed)) << line;
    }
    EXPECT_GT(log.Count("GameController::ServerSync"), 0) << "the log is heard";
    for (int row = 0; row <= int(SyncRow::TrapCharges); ++row)
        EXPECT_TRUE(wiring::IsFilled(SyncRow(row))) << row;

#define EXPECT_TABLE(T) EXPECT_TRUE(Lib::Loc::Get<Lib::T>()) << #T;
    QX_LIBS(EXPECT_TABLE)
    // What the others hold is tested with the design data.
    EXPECT_TRUE(Lib::Loc::Get<Lib::Consumables>()->GetType(1));
    EXPECT_TRUE(Lib::Loc::Get<Lib::BattlePassLib>()->GetRewardBoosts());
    EXPECT_TRUE(Lib::Loc::Get<Lib::CrusadeLib>()->GetFlatMap(7, 1));
}
} // namespace
