#pragma once

#include "common/ccb/CCBDialog.h"

#include <optional>

/// All builders are busy: offers to finish the job that ends soonest, and counts its time and price down.
class CompleteBuilderDialog final : public CCBDialog
{
public:
    using Action = std::function<void()>;

    /// Opens the window, or gives the one that is open. `onBuy` is called in place of finishing the job,
    /// `onBuilderFree` once the job has ended by itself. `buildingId`: what the player wanted to build.
    static CompleteBuilderDialog* Show(Action onBuy, Action onBuilderFree, int buildingId);

    /// Sets the button that led here, for analytics.
    void SetSourceButton(const std::string& name) { m_sourceButton = name; }

    void onKeyBackPressed() override;

protected:
    void OnLoaded() override;
    void OnAdded() override { Report("open"); }
    void OnCloseInternal() override;

private:
    /// False when the job that was counted down is done.
    bool UpdateCost();
    void OnTick();
    void AdjustGlobalSize();
    void Report(const char* action, std::map<std::string, std::string> parameters = {}) const;

    CCB_BUTTON(OnBuy);
    CCB_BUTTON(OnClose);
    CCB_MEMBER(engine::Node, m_nodeCenter);
    CCB_MEMBER(engine::Node, m_nodeSpriteBuilder);
    CCB_MEMBER(engine::NineSlice, m_spriteBorder);
    CCB_MEMBER(engine::Sprite, m_spriteRuby);
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Label, m_labelBubbleText);
    CCB_MEMBER(engine::Label, m_labelComplete);
    CCB_MEMBER(engine::Label, m_labelCost);
    CCB_MEMBER(engine::Label, m_labelTimerDescription);
    CCB_MEMBER(engine::Label, m_labelTimer);
    CCB_MEMBER(engine::ControlButton, m_buttonComplete);

    int m_buildingId = -1;
    std::optional<int> m_jobId; // the building that is counted down
    bool m_isAnswered = false;
    int m_price = 0;
    Action m_onBuy;
    Action m_onBuilderFree;
    std::string m_sourceButton;
};
