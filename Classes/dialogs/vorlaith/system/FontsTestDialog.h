#pragma once

#include "common/ccb/CCBDialog.h"

/// For developers: one text in several faces, at a size to choose, plain or outlined.
class FontsTestDialog final : public CCBDialog
{
private:
    enum class Multiplier
    {
        None,
        Doubled,
        Reduced
    };

    void OnAdded() override { UpdateLabels(); }
    void AddTouchDelegate() override { AddTargetedDelegate(this); }
    std::function<void()> FindHandler(const std::string& selector) override;
    void Multiply(Multiplier multiplier);
    void UpdateLabels();

    CCB_MEMBER(engine::Node, m_nodeOutline);
    CCB_MEMBER(engine::Node, m_nodeClear);
    CCB_MEMBER(engine::ControlButton, m_buttonTrueScale);
    CCB_MEMBER(engine::Label, m_labelSize);
    CCB_MEMBER(engine::Label, m_labelScale);

    int m_fontSize = 20;
    float m_scale = 1; // only shown
    bool m_outline = true;
    bool m_trueScale = false;                       // sizes are in layout units, not in pixels
    Multiplier m_sizeMultiplier = Multiplier::None; // the last one chosen
};
