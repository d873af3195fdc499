#pragma once

#include <cstddef>
#include <vector>

namespace RSX
{
struct Clip;

/// The way of a walk through placed clips, from the outermost to the one being walked. A small file can place clips
/// in a circle, without end in depth, or millions of times: the path refuses to follow it there.
class ClipPath
{
public:
    static constexpr size_t c_maxDepth = 64;
    static constexpr size_t c_maxInFrame = 10'000; // all of them are drawn at once

    /// How many clips may be entered below one outermost clip.
    explicit ClipPath(size_t maxClips = 500'000) : m_maxClips(maxClips) {}

    /// Begins a frame of the outermost clip: the limit for one frame counts anew.
    void BeginFrame() { m_leftInFrame = c_maxInFrame; }

    /// False when the clip must be left out; else Leave must follow. The model's name is for the report.
    bool Enter(const Clip& clip, const char* modelName);
    void Leave() { m_clips.pop_back(); }

    bool IsAt(const Clip& clip) const { return !m_clips.empty() && m_clips.back() == &clip; }
    const Clip& Outermost() const { return *m_clips.front(); }

private:
    std::vector<const Clip*> m_clips;
    size_t m_maxClips;
    size_t m_left = 0;
    size_t m_leftInFrame = 0;
    bool m_givenUp = false;
};
} // namespace RSX
