#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

/// The last strides of a finger along a line: which way it went, and whether it was flicked.
class SwipeTrail
{
public:
    void Begin(float x);
    /// Small moves add up until they make a stride.
    void Move(float x);
    void Clear() { m_count = 0; }

    /// 1: towards greater x. -1: the other way. 0: it has made no stride.
    int Heading() const;
    /// Whether it has been moving fast up to this moment.
    bool IsFlick() const;

private:
    struct Sample
    {
        float x = 0;
        int64_t time = 0;  // microseconds
        float seconds = 0; // since the sample before
        float stride = 0;  // from the sample before
    };

    float PointsPerSecond() const;

    std::array<Sample, 10> m_samples; // the newest first
    size_t m_count = 0;
};
