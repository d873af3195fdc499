#include "Bench.h"
#include "FreshProcess.h"
#include "LargeVillage.h"
#include "SdlPeer.h"
#include "engine/render/Renderer.h"

namespace
{
constexpr int c_meanPictureSize = 16; // pixels, with the whole village in view

struct Figures
{
    double frame = 0;
    double frameOfFourTimes = 0;
    double frameOfPeer = 0;
    engine::FrameStatistics drawn;
};

Figures Measure()
{
    Figures figures;
    {
        LargeVillage village;
        figures.frame = CostOfFrame([&] { village.Frame(); });
        figures.drawn = engine::Director::instance().renderer().statistics();
        village.Fill(4 * LargeVillage::c_objects, 4 * LargeVillage::c_people);
        figures.frameOfFourTimes = CostOfFrame([&] { village.Frame(); });
    }
    SdlPeer peer(int(Driver::c_wide.width), int(Driver::c_wide.height), c_meanPictureSize);
    figures.frameOfPeer = peer.CostOfDrawing(figures.drawn.vertices / 4);
    return figures;
}

const Figures& Home()
{
    static const Figures figures = InFreshProcess(Measure);
    return figures;
}
} // namespace

int main(int argc, char** argv)
{
    return BenchMain(argc, argv,
                     {{"home_frame", "x_sdl", [] { return Home().frame / Home().frameOfPeer; }},
                      {"home_frame_time", "ms", [] { return Home().frame * 1000; }},
                      {"home_pictures", "quads", [] { return Home().drawn.vertices / 4.0; }},
                      {"home_draws", "calls", [] { return double(Home().drawn.drawCalls); }},
                      {"home_growth", "x", [] { return Home().frameOfFourTimes / Home().frame; }}});
}
