#pragma once

#include "common/RSX/RSXStateNode.h"
#include "dialogs/vorlaith/treasures/SingleSpinStrategy.h"

namespace engine
{
class Sprite;
}

/// The light over the wheel while several spins turn at once.
class RouletteWheelShine final : public RSX::StateNode
{
public:
    void SetProgress(float progress, SingleSpinStrategy::Phase phase);
};

/// The wheel of one type of roulette in its ring, around the node's origin.
class RouletteWheel final : public engine::Node
{
public:
    enum WheelMode
    {
        Runes, // artefacts can be won
        NoRunes
    };

    RouletteWheel();

    void Load(const std::string& type, RouletteWheelShine* shine);
    /// Chooses the picture and the sectors; the wheel stays turned as it is.
    void SetWheelMode(WheelMode mode, bool hasExtra);

    /// Turns until it is told where to stop.
    void Spin(bool isMultiSpin);
    /// Lets the wheel end on a sector that stands for one of the gifts or, without any, between two sectors.
    void Stop(const std::vector<Gift>& gifts);
    /// From 0 to 1; 1 at rest.
    float GetSpinProgress() const { return m_strategy.GetSpinProgress(); }
    /// Fired when the wheel has come to rest, once for each Stop.
    Connectable<>& GetWheelStoppedConnection() { return m_stoppedSignal; }

    void update(float elapsed) override;

private:
    void SetWheelShader(float velocity);

    SingleSpinStrategy m_strategy;
    std::string m_type;
    WheelMode m_mode = Runes;
    std::string m_pictureName;
    engine::Sprite* m_picture = nullptr; // null when there is no such picture
    engine::RefPtr<RouletteWheelShine> m_shine;
    Signal<> m_stoppedSignal;
};
