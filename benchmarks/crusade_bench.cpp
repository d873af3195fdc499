#include "SceneBench.h"
#include "engine/scene/Director.h"
#include "tests/play/crusade/Crusade.h"

namespace
{
/// The whole sea in view, with every island open, while a finger drags it.
SceneFigures Measure()
{
    SceneFigures figures;
    Driver game(sea::Voyager(sea::Sailor({3, 3, 2, 1, 1, 1})));
    sea::SetSail(game);
    CrusadeMapLayer& map = sea::Sea();
    map.setScale(map.minScale() * 1.05f);
    engine::Director::instance().setDrawsFrames(true); // the driver draws only for its pictures
    float way = 1;
    const auto frame = [&] {
        map.setPosition(map.position() + engine::Vec2(way, 0));
        way = -way;
        engine::Director::instance().step(1.0 / 60);
        glFinish();
    };
    figures.frame = CostOfFrame(frame);
    figures.drawn = engine::Director::instance().renderer().statistics();
    return figures;
}
} // namespace

int main(int argc, char** argv)
{
    return SceneBenchMain(argc, argv, "crusade", Measure, {.frame = 3, .draws = 80});
}
