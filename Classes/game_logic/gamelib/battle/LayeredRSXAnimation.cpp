/*
 * Parses layered animations from nested objects: the outer members become steps, their members
 * become layers, and each layer may bring a clip and particles. The functions that return a bool
 * only report whether something was named; the constructors used here ignore it, so a layer with
 * particles but no clip is kept.
 */
#include "game_logic/gamelib/battle/LayeredRSXAnimation.h"

#include "common/utils/JsonHelper.h"

namespace
{
// Any other name, even a misspelt one, counts as Top.
LayeredRSXAnimationData::Position PositionFromString(const std::string& name)
{
    using Position = LayeredRSXAnimationData::Position;
    return name == "ground" ? Position::Ground : name == "object" ? Position::Object : Position::Top;
}
} // namespace

// Takes either an object or a bare value that is itself the file name. The fields are reset first,
// so the bare form always ends up free.
bool ParticleConfig::FromJson(const JsonValue& value)
{
    plist.clear();
    isFree = true;
    if (JsonHelper::IsObject(value))
    {
        JsonHelper::ReadString(value, "plist", plist);
        int number = 1;
        JsonHelper::ReadInt(value, "isFree", number);
        isFree = number > 0;
    }
    else
        plist = JsonHelper::ValueAsString(value);
    return !plist.empty();
}

bool LayeredRSXAnimationData::FromJson(const JsonValue& value)
{
    JsonHelper::DoForVal(value, "rsx", [this](const JsonValue& link) { animation.link.FromJson(link); });
    animation.loop = JsonHelper::ReadInt<int>(JsonHelper::GetValue(value, "loop")) > 0;
    if (std::string name; JsonHelper::ReadString(value, "position", name))
        position = PositionFromString(name);
    JsonHelper::ReadInt(value, "rangeFrom", rangeFrom);
    JsonHelper::ReadInt(value, "zOffset", zOffset);

    particles.clear();
    JsonHelper::DoForVal(value, "particle", [this](const JsonValue& particle) {
        // A single particle may stand without an array around it, in the same forms as an element
        // of one.
        if (!JsonHelper::IsArray(particle))
            particles.emplace_back(particle);
        JsonHelper::EnumerateArr(particle, [this](uint64_t, const JsonValue& one) { particles.emplace_back(one); });
    });
    return !animation.link.IsEmpty();
}

void ReadLayeredRSXAnimationFromJson(const JsonValue& value, LayeredRSXAnimationSteps& steps)
{
    JsonHelper::EnumerateObj(value, [&](const char*, const JsonValue& step) {
        // Members that aren't objects add no step, but an empty object adds a step without layers.
        if (!JsonHelper::IsObject(step))
            return;
        auto& layers = steps.emplace_back();
        JsonHelper::EnumerateObj(step, [&](const char*, const JsonValue& layer) { layers.emplace_back(layer); });
    });
}
