#pragma once

#include "Bench.h"
#include "FreshProcess.h"
#include "SdlPeer.h"
#include "engine/render/Renderer.h"
#include "tests/support/driver/Driver.h"

/// What the frames of a scene cost, with the whole village in view.
struct SceneFigures
{
    double frame = 0;
    double frameOfFourTimes = 0; // for scenes that can grow
    engine::FrameStatistics drawn;
    double frameOfPeer = 0; // not the scene's to fill
};

/// Of a scene's figures; 0 for none.
struct SceneLimits
{
    double frame = 0;
    double draws = 0;
    double growth = 0; // none for a scene that can't grow
};

/// The main function of a scene's benchmarks, which are NAME_frame, NAME_draws and so on. The scene is played once.
inline int SceneBenchMain(int argc, char** argv, const std::string& name, SceneFigures (*play)(),
                          const SceneLimits& limits)
{
    const auto measure = [play] {
        constexpr int c_meanPictureSize = 16; // pixels
        SceneFigures figures = play();
        SdlPeer peer(int(Driver::c_wide.width), int(Driver::c_wide.height), c_meanPictureSize);
        figures.frameOfPeer = peer.CostOfDrawing(figures.drawn.vertices / 4);
        return figures;
    };
    const auto scene = [measure] {
        static const SceneFigures figures = InFreshProcess(measure);
        return figures;
    };
    std::vector<Bench> benches = {
        {name + "_frame", "x_sdl", [=] { return scene().frame / scene().frameOfPeer; }, limits.frame},
        {name + "_frame_time", "ms", [=] { return scene().frame * 1000; }},
        {name + "_pictures", "quads", [=] { return scene().drawn.vertices / 4.0; }},
        {name + "_draws", "calls", [=] { return double(scene().drawn.drawCalls); }, limits.draws}};
    if (limits.growth > 0)
        benches.push_back(
            {name + "_growth", "x", [=] { return scene().frameOfFourTimes / scene().frame; }, limits.growth});
    return BenchMain(argc, argv, benches);
}
