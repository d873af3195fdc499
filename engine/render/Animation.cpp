/*
 * Builds autoreleased animations and works out how long one pass takes.
 */
#include "engine/render/Animation.h"

#include <utility>

namespace engine
{

Animation* Animation::create(std::vector<Frame> frames, float delayPerUnit, unsigned loops)
{
    auto* animation = new Animation();
    animation->frames = std::move(frames);
    animation->delayPerUnit = delayPerUnit;
    animation->loops = loops;
    animation->autorelease();
    return animation;
}

float Animation::duration() const
{
    // Delays of 1, 1 and 2 units at 0.1 seconds each give 0.4; without frames it is 0.
    float units = 0.0f;
    for (const Frame& frame : frames)
        units += frame.delayUnits;
    return units * delayPerUnit;
}

} // namespace engine
