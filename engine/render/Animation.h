#pragma once

#include "engine/base/Ref.h"
#include "engine/render/SpriteFrame.h"

#include <vector>

namespace engine
{

/// Frames to be shown one after another by the action `Animate`. One without frames is legal.
class Animation : public Ref
{
public:
    struct Frame
    {
        RefPtr<SpriteFrame> frame;
        float delayUnits = 1.0f;
    };

    static Animation* create(std::vector<Frame> frames = {}, float delayPerUnit = 0.0f, unsigned loops = 1);

    std::vector<Frame> frames;
    float delayPerUnit = 0.0f; // seconds
    unsigned loops = 1;
    bool restoreOriginalFrame = false;

    void addFrame(SpriteFrame* frame) { frames.push_back({frame, 1.0f}); }
    /// Seconds of one pass.
    float duration() const;
};

} // namespace engine
