#include "SceneBench.h"
#include "engine/scene/Director.h"
#include "map_layers/battle/BattleMapLayer.h"
#include "tests/support/driver/Battlefield.h"

namespace
{
constexpr int c_objects = 500;
constexpr int c_units = 300;

/// Towers and huts in rows, with pieces of wall between them. Nobody falls, so the fight goes on.
std::string Village()
{
    std::string config = "battle 1\ntype pvp\ntime 3000000\n";
    for (int i = 0; i < c_objects; ++i)
    {
        const int lot = i % 196;
        const int x = 10 + lot % 14 * 3;
        const int y = 10 + lot / 14 * 3;
        const auto at = [](int column, int row) { return std::to_string(column) + " " + std::to_string(row); };
        if (i >= 196)
            config += "building 11 1 " + at(x + 2, y + i / 392) + " 1 1 8 100000 1\n";
        else if (i % 3 == 0)
            config += "building 10 1 " + at(x, y) + " 2 2 7 100000 1\nattack 8 11 1000 440\n";
        else
            config += "building 8 1 " + at(x, y) + " 2 2 5 100000 1\n";
    }
    return config + "unit 1 1 1000 1 100000 667 0 3\nattack 1 8 1000 0\n"
                    "unit 2 1 1000 1 100000 625 0 3\nattack 4 7 1000 320\n";
}

/// Fighters and archers from all around. Some still walk when it is measured, most fight.
double CostWithMore(Driver& game, Battlefield& field, int units)
{
    for (int i = 0; i < units; ++i)
    {
        const int along = 4 + i / 4 * 7 % 54;
        const int edge = i % 2 ? 57 : 3;
        field.Battle().Spawn(1 + i / 4 % 2, i % 4 < 2 ? along : edge, i % 4 < 2 ? edge : along, 1);
    }
    game.Wait(3s);
    const auto frame = [&] {
        game.Frame(1.0 / 60);
        glFinish();
    };
    return CostOfFrame(frame, 5, 60); // everybody strikes once in a round
}

SceneFigures Measure()
{
    SceneFigures figures;
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(game, Village());
    field.Map().setScale(field.Map().minScale());
    field.Map().LookAtIso({31, 31});
    engine::Director::instance().setDrawsFrames(true); // the driver draws only for its pictures
    figures.frame = CostWithMore(game, field, c_units);
    figures.drawn = engine::Director::instance().renderer().statistics();
    figures.frameOfFourTimes = CostWithMore(game, field, 3 * c_units);
    return figures;
}
} // namespace

int main(int argc, char** argv)
{
    return SceneBenchMain(argc, argv, "battle", Measure, {.frame = 1, .growth = 4.5});
}
