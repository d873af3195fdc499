#pragma once

#include "common/RSX/RSXModel.h"

#include <string>
#include <vector>

// What battles show besides the objects: sequences of steps, each with layers that play together.

/// A particle system of a layer.
struct ParticleConfig
{
    std::string plist;
    bool isFree = true;

    ParticleConfig() = default;
    explicit ParticleConfig(const JsonValue& value) { FromJson(value); }
    /// False when it names no file.
    bool FromJson(const JsonValue& value);
};

struct LayeredRSXAnimationData
{
    enum class Position
    {
        Ground,
        Object,
        Top
    };

    RSX::Animation animation{RSX::AnimationLink(), false}; // the clip's name may hold "{dir}" and "{lvl}"
    std::vector<ParticleConfig> particles;
    Position position = Position::Top;
    float rangeFrom = 0; // the size that the clip is drawn for; 0: it isn't scaled
    int zOffset = 0;

    LayeredRSXAnimationData() = default;
    explicit LayeredRSXAnimationData(const JsonValue& value) { FromJson(value); }
    /// False when it names no clip.
    bool FromJson(const JsonValue& value);
};

using LayeredRSXAnimationSteps = std::vector<std::vector<LayeredRSXAnimationData>>;

/// Appends the steps that an object describes: a member for each step, with a member for each layer.
void ReadLayeredRSXAnimationFromJson(const JsonValue& value, LayeredRSXAnimationSteps& steps);

/// The point of an object that an effect stands at.
enum class MarkerPosition
{
    Zero,
    Target,
    Position,
    Fire
};

struct ViewAnimationSequenceData
{
    LayeredRSXAnimationSteps steps;
    MarkerPosition markerPosition = MarkerPosition::Zero;

    ViewAnimationSequenceData() = default;
    ViewAnimationSequenceData(MarkerPosition marker, const JsonValue& value) : markerPosition(marker)
    {
        ReadLayeredRSXAnimationFromJson(value, steps);
    }
};
