#pragma once

#include "common/ccb/CCBElement.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/label/BLLabel.h"
#include "engine/render/ClippingRectNode.h"

#include <array>

/// The roulette's jackpot on six wheels that roll behind a window.
class JackpotSummItem final : public CCBNode
{
public:
    /// Shows the last six digits. With a speed above 0 the wheels roll: together for a growing sum, else in turn. Gives
    /// the seconds that they take in turn.
    float SetValue(int64_t value, float speed);
    int64_t GetValue() const { return m_value; }

private:
    void OnLoaded() override;
    /// How far a wheel has to go to show that digit.
    float GetWay(const label::BLLabel& wheel, int digit) const;

    CCB_MEMBER(engine::ClippingRectNode, m_clippingNode);
    CCB_MEMBER(engine::Node, m_nodeClippingRect);
    CCB_MEMBER(label::BLLabel, m_labelJackpotSum1);
    CCB_MEMBER(label::BLLabel, m_labelJackpotSum2);
    CCB_MEMBER(label::BLLabel, m_labelJackpotSum3);
    CCB_MEMBER(label::BLLabel, m_labelJackpotSum4);
    CCB_MEMBER(label::BLLabel, m_labelJackpotSum5);
    CCB_MEMBER(label::BLLabel, m_labelJackpotSum6);

    std::array<label::BLLabel*, 6> m_wheels{}; // the units first
    int64_t m_value = 0;
};

/// An action that counts on a JackpotSummItem, without rolling its wheels.
class JackpotSummNumberUp final : public NumberUpBase
{
public:
    static JackpotSummNumberUp* create(float duration, int start, int end);

    engine::Action* clone() const override { return withTag(create(m_duration, m_startValue, m_endValue)); }
    engine::Action* reverse() const override { return create(m_duration, m_endValue, m_startValue); }
    void startWithTarget(engine::Node* target) override;
    void SetValue(int value) override;

private:
    JackpotSummItem* m_counter = nullptr; // the target
};
