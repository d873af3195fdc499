/*
 * Builds a tree of nodes once, shows it and then steps the director with nothing changing, so the
 * figure is what a frame costs by itself. The first step runs before the measurement, since it
 * meets the new scene.
 */
#include "Bench.h"

#include "engine/render/Sprite.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"

using namespace engine;

namespace
{

/// CPU time of an idle frame over 5,000 nodes, as a screen holds them: panels of ten rows with nine parts each.
double EmptyFrame()
{
    Director& director = Director::instance();
    director.view().open({.surface = false});
    Scene* scene = Scene::create();
    for (int panel = 0; panel < 50; ++panel)
    {
        Layer* layer = Layer::create();
        scene->addChild(layer);
        // A panel is one layer and 11 lines with 8 parts each: 1 + 11 * (1 + 8) = 100 nodes, so 50
        // panels make 5,000.
        for (int row = 0; row < 11; ++row)
        {
            Node* line = Node::create();
            line->setPosition(10.0f, float(row) * 50.0f);
            layer->addChild(line);
            // The second argument runs through -1, 0, 1, -1 and so on, so siblings don't all come
            // with the same value.
            for (int part = 0; part < 8; ++part)
                line->addChild(Node::create(), part % 3 - 1);
        }
    }
    director.replaceScene(scene);
    director.step(1.0 / 60);

    constexpr int Frames = 200;
    const double seconds = BestCpuSeconds(20, [&] {
        for (int i = 0; i < Frames; ++i)
            director.step(1.0 / 60);
    });
    director.close();
    // One measured run is 200 steps: 0.002 s for it would give 10 microseconds a frame.
    return seconds / Frames * 1e6;
}

} // namespace

int main(int argc, char** argv)
{
    return BenchMain(argc, argv, {{"frame_empty", "us", EmptyFrame}});
}
