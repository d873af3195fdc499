#include "Bench.h"

#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"

#include <algorithm>

using namespace engine;

namespace
{

constexpr int WordCount = 1000;
constexpr int Frames = 20;
constexpr int Rounds = 20;

std::string word(int i)
{
    static const char* const Words[] = {"wood", "stone", "village", "upgrade", "soldier", "12 500",
                                        "gold", "tower", "level",   "league",  "reward"};
    return Words[size_t(i) % std::size(Words)];
}

/// Words all over the view.
std::vector<Label*> showWords()
{
    Director& director = Director::instance();
    director.view().open({.name = "bench", .width = 1280, .height = 720});
    Scene* scene = Scene::create();
    std::vector<Label*> labels;
    for (int i = 0; i < WordCount; ++i)
    {
        Label* label = Label::createWithTTF(word(i), Label::defaultFont(), 18);
        label->setPosition(float(i % 20) * 64 + 32, float(i / 20) * 14 + 7);
        scene->addChild(label);
        labels.push_back(label);
    }
    director.replaceScene(scene);
    director.step(0.016);
    return labels;
}

/// Frames in which every word changes, against frames in which none does; in turns, as other work disturbs both.
double labels()
{
    const std::vector<Label*> labels = showWords();
    int shift = 0;
    // Of this thread alone: software that stands in for a graphics chip works in threads of its own.
    const auto run = [&](bool change) {
        const double start = CpuSeconds(CLOCK_THREAD_CPUTIME_ID);
        for (int frame = 0; frame < Frames; ++frame)
        {
            shift += change;
            for (int i = 0; change && i < WordCount; ++i)
                labels[size_t(i)]->setString(word(i + shift));
            Director::instance().step(0.016);
        }
        return CpuSeconds(CLOCK_THREAD_CPUTIME_ID) - start;
    };
    double unchanged = 1e30;
    double changed = 1e30;
    for (int round = 0; round < Rounds; ++round)
    {
        unchanged = std::min(unchanged, run(false));
        changed = std::min(changed, run(true));
    }
    return changed / unchanged;
}

} // namespace

int main(int argc, char** argv)
{
    return BenchMain(argc, argv, {{"labels", "x_unchanged", labels}});
}
