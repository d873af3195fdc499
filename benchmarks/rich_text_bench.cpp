/*
 * Measures how long rich text takes from markup to lines: each run makes 200 labels, gives each a
 * text and destroys them again.
 */
#include "Bench.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/TextStyle.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

#include <cstdlib>

namespace
{
constexpr int c_labels = 200;

/// Microseconds for a chat message of 40 words with two colours and a picture, from its text to placed lines.
double SetText()
{
    SFLI::FrameLoader::Instance().LoadFile("InterfaceBig0_pkm.sfli");
    std::string words;
    for (int i = 0; i < 10; ++i)
        words += "bread for soldiers, ";
    const std::string text = "<s color='ffd040'>Baker:</s> " + words + "<img src='icon_star' inline='true'/> thanks.";
    int number = 0;
    const double seconds = BestCpuSeconds(20, [&] {
        for (int i = 0; i < c_labels; ++i)
        {
            auto* label = label::BLLabel::create(c_labelFont, 22, engine::Color3B::White);
            label->SetDimensions({400, 0}, label::ResizeMode::FixedWidth);
            // The growing number at the end makes every text a new one, so that no result for an
            // earlier text can serve again.
            label->SetText(text + std::to_string(++number));
            if (label->GetLines().size() < 3)
                std::abort(); // no content?
        }
        // No label gets a parent, so the pool is what lets go of them. Draining it here keeps
        // labels from piling up over the runs, and counts their destruction as part of the cost.
        engine::ReleasePool::drain();
    });
    return seconds / c_labels * 1e6;
}
} // namespace

int main(int argc, char** argv)
{
    return BenchMain(argc, argv, {{"rich_text", "us", SetText}});
}
