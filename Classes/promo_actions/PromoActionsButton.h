#pragma once

#include "dialogs/vorlaith/widgets/touch/TapArea.h"
#include "promo_actions/PromoActionView.h"

/// Shows on the home screen the sale whose turn it is, and leads to the sales. Hidden while there is none.
class PromoActionsButton final : public PromoActionView
{
protected:
    void OnLoaded() override;

private:
    void SetAction(const PromoAction& action);
    void Deactivate();
    void UpdateView(engine::Sprite* picture);
    void Swap(engine::Node* old, engine::Sprite* picture);
    void SetTime();

    CCB_MEMBER(engine::Sprite, m_spriteRays);
    CCB_MEMBER(engine::Label, m_labelTime);
    CCB_MEMBER(engine::Node, m_nodeSaleLabels);
    float m_labelsX = 0;     // as laid out
    bool m_swapping = false; // until the time has flipped over
    TapArea m_taps;
    ConnectionContainer m_connections;
};
