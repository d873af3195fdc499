#pragma once

#include "game_logic/gamelib/treasures/RouletteLib.h"

/// How a wheel turns: it swings back, runs until it is told where to stop, slows down onto a point of that sector, and
/// settles on the sector's middle. Degrees, clockwise; a sector at +36 is under the mark when the angle is -36.
class SingleSpinStrategy
{
public:
    enum Phase
    {
        Launch,
        FullSpeed,
        Slowdown,
        Settle,
        Stopped
    };

    explicit SingleSpinStrategy(const Lib::RouletteSpinSettings& settings) : m_settings(settings) {}

    void Start();
    void Stop(const Lib::RouletteLib::Angles& sector);
    void Advance(float seconds);

    float GetAngle() const { return m_angle; }
    Phase GetPhase() const { return m_phase; }
    // From 0 to 1.
    float GetPhaseProgress() const;
    float GetSpinProgress() const;
    /// The last step's speed as a share of the full one.
    float GetVelocity() const { return m_velocity; }

private:
    float GetLength(int phase) const;
    bool IsPhaseOver() const;
    void BeginNextPhase();
    /// The shortest way to a point beyond the sector's middle. `overspin`: how far beyond, as a share of the sector's
    /// width.
    int GetRotationAngle(float overspin) const;
    float GetAngleAfter(float seconds) const;

    Lib::RouletteSpinSettings m_settings;
    Phase m_phase = Stopped;
    float m_elapsed = 0; // in this phase
    float m_angle = 0;
    float m_startAngle = 0; // of this phase
    int m_delta = 0;        // degrees that this phase adds
    float m_velocity = 0;
    Lib::RouletteLib::Angles m_sector;
    bool m_isStopRequested = false;
};
