#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"

/// Names the clip that stands in for a missing picture.
enum class PromoActionPresentationType : int32_t
{
    CitadelRunes,
    Hero28,
    Hero11,
    Hero71,
    Hero12,
    Hero13,
    Hero14,
    CloverNewbie,
    CloverMass,
    Hero16,
    Offer, // has no clip, like TopEvent
    Bundle,
    Roulette,
    Builder,
    Catalyst,
    TopEvent
};

/// Greets the player with one sale for a few seconds, and closes by itself.
class PromoActionPresentation final : public CCBDialog
{
public:
    struct Content
    {
        PromoActionPresentationType type;
        std::string title;
        std::string discountText = {}; // with markup, like the next
        std::string shortText = {};
        std::string amountText = {};
        std::string iconName = {};
    };

    /// Makes the window without showing it; null without its model.
    static PromoActionPresentation* Create(const Content& content);
    ~PromoActionPresentation() override { RunCloseCallback(); }

    /// Runs once, whatever becomes of the window; at the latest shortly before its animation ends.
    void SetCloseCallback(std::function<void()> callback) { m_closeCallback = std::move(callback); }

protected:
    void OnAdded() override;
    void OnRemoved() override { RunCloseCallback(); }

private:
    void SetContent(const Content& content);
    void RunCloseCallback();

    CCB_MEMBER(RSX::StateNode, m_rsxStateNode);
    CCB_MEMBER(engine::Sprite, m_background);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelDiscount);
    CCB_MEMBER(label::BLLabel, m_labelShort);
    CCB_MEMBER(engine::Label, m_labelAmount);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    std::function<void()> m_closeCallback;
    ScopedConnection m_animationEnded;
};
