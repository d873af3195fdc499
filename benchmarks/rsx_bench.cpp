/*
 * Measures the CPU cost of animated units in two forms, RSX::Object and RSX::FlatPlayer, and the
 * speed of converting a model from the first form to the second. UnitFrame does the common part:
 * it fills a scene with units from the function it is given and times steps of the director.
 * FlatFrame converts the model before it creates players, and main sets the writable folder before
 * anything else.
 */
#include "Bench.h"

#include "common/RSX/RSXObject.h"
#include "engine/files/Files.h"
#include "engine/render/SpriteFrame.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/render/Texture.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "flat/RSXFlatPlayer.h"
#include "flat/RSXFlatWriter.h"

#include <filesystem>
#include <stdexcept>
#include <string>

using namespace engine;

namespace
{
constexpr int c_unitCount = 500;
constexpr int c_frameCount = 300;

/// Pictures of one sheet under the names that the sample soldier asks for.
void AddSoldierPictures()
{
    // The texture gets no pixels: only names and frames matter here, not what they show.
    const RefPtr<Texture> sheet = Texture::fromPixels(512, 512, nullptr);
    for (const char* part : {"shadow", "weapon", "arm", "shield", "leg", "body", "head", "back", "nape"})
    {
        // "arm" becomes "soldier_arm.png"; the shadow alone has a name without the soldier in it.
        const std::string name =
            std::string(part) == "shadow" ? "unit_shadow.png" : "soldier_" + std::string(part) + ".png";
        SpriteFrameCache::instance().add(name, SpriteFrame::create(sheet.get(), {0, 0, 40, 40}));
    }
}

/// Microseconds of CPU time that a frame costs for each of many units on the screen. They are too small to cover
/// pixels, which are the graphics processor's work.
double UnitFrame(const std::function<Node*(int number)>& makeUnit)
{
    Director& director = Director::instance();
    director.view().open({});
    // The pictures must be in the cache before the units that ask for them are made.
    AddSoldierPictures();
    Scene* scene = Scene::create();
    // The grid of 25 by 20 units spans 1200 by 665 points, which this shrinks to 12 by 6.65.
    scene->setScale(0.01f);
    for (int i = 0; i < c_unitCount; ++i)
    {
        Node* unit = makeUnit(i);
        unit->setPosition({float(i % 25) * 50, float(i / 25) * 35});
        scene->addChild(unit);
    }
    director.replaceScene(scene);
    // The first step of the new scene stays out of the measurement.
    director.step(1.0 / 60);
    const double seconds = BestCpuSeconds(5, [&] {
        for (int i = 0; i < c_frameCount; ++i)
            director.step(1.0 / 60);
    });
    director.close();
    // 0.3 s for a run of 300 frames with 500 units would give 2 microseconds.
    return seconds / c_frameCount / c_unitCount * 1e6;
}

Node* PlainUnit(int number)
{
    RSX::Object* unit = RSX::Object::create("rsx/units/soldier");
    // Odd and even units play different animations, 250 each. Looped keeps them moving through all
    // the measured frames.
    unit->PlayAnimation(number % 2 ? "Move_LB" : "Attack_RT", RSX::Player::Looped);
    return unit;
}

constexpr const char* c_soldier = "rsx/units/soldier.rsaf";

void ConvertSoldier()
{
    // The same relative name serves as source, once resolved to a full path, and as target.
    if (!RSX::FlatWriter::SaveFlatAnimRSA(files::fullPath(c_soldier), c_soldier, 1, false))
        throw std::runtime_error("The soldier's model can't be converted");
}

double FlatFrame()
{
    // Done on each call, so the figure doesn't depend on whether another benchmark ran before.
    ConvertSoldier();
    return UnitFrame([](int number) {
        RSX::FlatPlayer* unit = RSX::FlatPlayer::Create(c_soldier, number % 2 ? "Move_LB" : "Attack_RT");
        unit->PlayCurrentAnimation(RSX::Player::Looped, 0);
        return unit;
    });
}

double ConvertedPerSecond()
{
    constexpr int c_count = 50;
    // A rate, so more is better, unlike in the two other figures: 0.25 s for 50 conversions would
    // give 200.
    return c_count / BestCpuSeconds(5, [] {
               for (int i = 0; i < c_count; ++i)
                   ConvertSoldier();
           });
}
} // namespace

int main(int argc, char** argv)
{
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "rsx_bench";
    // The path of the folder ends without a slash, so one is added.
    files::setWritablePath(folder.string() + "/");
    // The result is kept, so that the folder can be removed before main returns.
    const int result = BenchMain(argc, argv,
                                 {{"rsx_flat", "us_a_player", FlatFrame, 20},
                                  {"rsx_plain", "x_flat", [] { return UnitFrame(PlainUnit) / FlatFrame(); }},
                                  {"rsx_convert", "models_a_second", ConvertedPerSecond}});
    std::filesystem::remove_all(folder);
    return result;
}
