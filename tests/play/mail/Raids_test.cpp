#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/map/Map.h"
#include "server/rules/Alliances.h"
#include "tests/support/driver/Battlefield.h"
#include "tests/support/driver/Books.h"

#include "schemas/objects_generated.h"

#include <gmock/gmock.h>

using testing::IsEmpty;

namespace
{
constexpr int c_tower = 10;

int64_t Ruins()
{
    return std::ranges::count_if(gc()->GetHomeMap()->GetBuildings(), [](const auto& entry) {
        return entry.second->GetState() == Lib::ObjectState::Destroyed;
    });
}

/// Another player, who raids the one on the screen.
class Raider
{
public:
    explicit Raider(Driver& game) : m_game(game), m_player(game.AddPlayer("grown")) {}

    void Begin()
    {
        const server::Json battle = m_player.Call("battle_startPvp");
        EXPECT_EQ(server::Text(server::Get(battle, "defender"), "id"), m_game.PlayerId());
        m_battle = server::Text(battle, "battleId");
        Tell("battle_addCommands", "log 1\n");
        m_game.Settle();
    }

    void End()
    {
        std::string log = "log 1\nend 2400 1 2 60 13\ngot 1 20\n";
        for (const server::Building& building : m_game.Record().buildings)
            if (building.typeId != server::BuildingKind::c_wall && building.x > 30)
                log += "razed " + std::to_string(building.x) + " " + std::to_string(building.y) + "\n";
        EXPECT_TRUE(Tell("battle_finish", log).IsTrue());
        m_game.Settle();
    }

private:
    server::Json Tell(const char* call, const std::string& log)
    {
        return m_player.Call(call, server::ToText(server::Object({{"battleId", m_battle}, {"commands", log}})));
    }

    Driver& m_game;
    RawPlayer m_player;
    std::string m_battle;
};

void Alone(server::Turn& turn)
{
    turn.player.notices.clear();
    server::Leave(turn, turn.player);
}

void Weaken(server::Turn& turn)
{
    Alone(turn);
    std::erase_if(turn.player.buildings, [](const server::Building& building) {
        return building.typeId == server::BuildingKind::c_wall || building.typeId == c_tower;
    });
}
} // namespace

TEST(Raids, AreToldToWhoeverComesHomeFromABattle)
{
    Driver game({.player = "grown", .prepare = Alone, .java = true});
    Raider raider(game);
    Battlefield battle = Battlefield::Mission(game, "1");
    battle.Storm();
    raider.Begin();
    battle.FightToTheEnd();
    battle.GoHome();
    game.See("OnlineAssaultInfoNode");
    game.Picture("raided");
    raider.End();
    game.SeeNo("OnlineAssaultInfoNode");
    EXPECT_GT(Ruins(), 0);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Raids, AreFoundOnTheReturnAndAvenged)
{
    TemporaryFolder device;
    const int64_t morning = 1'781'085'600;
    {
        Driver game({.player = "grown", .prepare = Weaken, .device = device.path(), .time = morning});
    }
    Driver game({.player = "grown", .java = true, .device = device.path(), .time = morning + 9 * 3600});
    EXPECT_GT(Ruins(), 0);
    game.Picture("ruins");
    game.Tap("m_menuMessageControl");
    game.Tap("MessageDialog", "T_DEFENCE_LOG");
    game.See("MessageDialog", "T_ISNT_BATTLE_REPLAY2");
    game.Picture("report");
    game.Tap("MessageDialog", "T_REVENGE");
    Battlefield revenge(game);
    game.Picture("revenge");
    revenge.Storm();
    revenge.FightToTheEnd();
    revenge.GoHome();
    EXPECT_THAT(Imbalances(game), IsEmpty());
}
