/*
 * Measures a frame of the large village, then fills the same village with four times the objects
 * and people and measures again, which shows how the cost grows with the content.
 */
#include "LargeVillage.h"
#include "SceneBench.h"

namespace
{
SceneFigures Measure()
{
    SceneFigures figures;
    LargeVillage village;
    figures.frame = CostOfFrame([&] { village.Frame(); });
    // Taken before Fill, so that the statistics belong to the village of normal size.
    figures.drawn = engine::Director::instance().renderer().statistics();
    village.Fill(4 * LargeVillage::c_objects, 4 * LargeVillage::c_people);
    figures.frameOfFourTimes = CostOfFrame([&] { village.Frame(); });
    return figures;
}
} // namespace

int main(int argc, char** argv)
{
    return SceneBenchMain(argc, argv, "home", Measure, {.frame = 1, .draws = 40, .growth = 4.5});
}
