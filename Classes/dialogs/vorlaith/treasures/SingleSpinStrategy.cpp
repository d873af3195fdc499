/*
 * Reckons the angle of a wheel from the time that has passed, without drawing anything. Start
 * resets the phase, and Advance then moves through the phases in the order of the enum, each
 * measured from the angle at which it began, except for full speed, which adds to the last angle.
 * Stop only stores the sector and a request, which is looked at when full speed has lasted its set
 * time. Start clears that request, so Stop has to follow it.
 */
#include "dialogs/vorlaith/treasures/SingleSpinStrategy.h"

#include "common/utils/Random.h"
#include "engine/action/Ease.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr float c_noTime = 0.0001f;
} // namespace

void SingleSpinStrategy::Start()
{
    m_phase = Launch;
    m_elapsed = 0;
    // Drops whole turns, so the angle doesn't grow from spin to spin: 1234 becomes 154, which
    // looks the same.
    m_angle = m_startAngle = std::fmod(m_angle, 360.0f);
    m_isStopRequested = false;
}

void SingleSpinStrategy::Stop(const Lib::RouletteLib::Angles& sector)
{
    m_sector = sector;
    m_isStopRequested = true;
}

void SingleSpinStrategy::Advance(float seconds)
{
    const float before = m_angle;
    m_elapsed += seconds;
    // A loop, because a phase of length 0 is over as soon as it begins.
    while (IsPhaseOver())
        BeginNextPhase();
    m_angle = GetAngleAfter(seconds);
    m_velocity = seconds < c_noTime ? 0 : std::min(std::abs(m_angle - before) / (m_settings.spinSpeed * seconds), 1.0f);
}

float SingleSpinStrategy::GetLength(int phase) const
{
    const float lengths[] = {m_settings.launchLength, m_settings.maxSpeedLength, m_settings.slowdownLength,
                             m_settings.settleDownLength, 0};
    return lengths[phase];
}

bool SingleSpinStrategy::IsPhaseOver() const
{
    return m_phase != Stopped && m_elapsed >= GetLength(m_phase) && (m_phase != FullSpeed || m_isStopRequested);
}

void SingleSpinStrategy::BeginNextPhase()
{
    m_phase = Phase(m_phase + 1);
    m_elapsed = 0;
    // The last step of Settle fell short of its end, so the exact end is set here.
    if (m_phase == Stopped)
        m_angle = m_startAngle + float(m_delta);
    m_startAngle = m_angle;

    if (m_phase == Slowdown)
    {
        // Whole turns bring the way nearest to that of a cubic ease which begins at full speed.
        const int way = GetRotationAngle(m_settings.sectorOverspin * float(RandRange(0, 51)) / 100);
        const float idealWay = m_settings.spinSpeed * m_settings.slowdownLength / 3;
        // With an ideal way of 600 and a way of -100, 700 / 360 rounds to 2 turns, and the wheel
        // goes 620 degrees.
        m_delta = way + 360 * int((idealWay - float(way)) / 360 + 0.5f);
    }
    else if (m_phase == Settle)
    {
        m_delta = GetRotationAngle(0);
    }
}

int SingleSpinStrategy::GetRotationAngle(float overspin) const
{
    const auto [from, to] = m_sector;
    // For a sector from 30 to 42 the target is -36, or -33 with an overspin of 0.25. From an angle
    // of 700 the way to -36 is -16, as 684 is -36 after two turns.
    const float target = -std::trunc((0.5f + overspin) * float(from) + (0.5f - overspin) * float(to));
    return int(std::remainder(std::trunc(target - m_startAngle), 360.0f));
}

float SingleSpinStrategy::GetAngleAfter(float seconds) const
{
    const float t = GetPhaseProgress();
    switch (m_phase)
    {
    case Launch:
        return m_startAngle - m_settings.launchAngle * std::pow(t, 0.3f);
    case FullSpeed:
        return m_angle + m_settings.spinSpeed * seconds;
    case Slowdown:
        return m_startAngle + (std::pow(t - 1, 3.0f) + 1) * float(m_delta);
    case Settle:
        return m_startAngle + engine::ease::backOut(t) * float(m_delta);
    case Stopped:
        break;
    }
    return m_angle;
}

float SingleSpinStrategy::GetPhaseProgress() const
{
    // A phase without length counts as complete, which also avoids a division by zero. Full speed
    // stays at 1 while it waits for Stop.
    return m_elapsed < GetLength(m_phase) ? m_elapsed / GetLength(m_phase) : 1;
}

float SingleSpinStrategy::GetSpinProgress() const
{
    float done = std::min(m_elapsed, GetLength(m_phase));
    float total = 0;
    for (int phase = Launch; phase < Stopped; ++phase)
    {
        total += GetLength(phase);
        done += phase < m_phase ? GetLength(phase) : 0;
    }
    return total < c_noTime ? 1 : std::min(done / total, 1.0f);
}
