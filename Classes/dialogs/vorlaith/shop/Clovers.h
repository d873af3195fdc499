#pragma once

#include "common/ccb/CCBDialog.h"

/// The badge of the clover that raises what the premium shop's lots bring: its factor and its countdown.
class CloverShopItem final : public CCBNode
{
public:
    /// Null when no clover raises what the shop's lots bring.
    static CloverShopItem* Create();

protected:
    void OnAdded() override;

private:
    void UpdateTimer();

    CCB_MEMBER(engine::Label, m_labelModifier);
    CCB_MEMBER(engine::Label, m_labelTime);

    int64_t m_endTime = 0; // server time
    bool m_timerShown = false;
};

/// Announces the clover of an event, and leads to the premium shop.
class BonusDialog final : public CCBDialog
{
public:
    /// Opens the window. Null anywhere but at home, without an event's clover, and when it is the current window
    /// already.
    static BonusDialog* ShowDialog();
    /// "+50%" below a factor of 2, else "x2.5".
    static std::string FormatMultiplier(float multiplier);

protected:
    void OnLoaded() override;
    void OnAdded() override { Report("show"); }

private:
    void Report(const char* action) const;

    CCB_BUTTON(OnUse);
    CCB_BUTTON(OnClose);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Label, m_labelMultiplierTitle);
    CCB_MEMBER(engine::Label, m_labelMultiplierValue);
    CCB_MEMBER(engine::Label, m_labelTimerTitle);
    CCB_MEMBER(engine::Label, m_labelTimerValue);
    CCB_MEMBER(engine::Label, m_labelForButton);
    CCB_MEMBER(engine::ControlButton, m_button);
    CCB_MEMBER(engine::Node, m_nodeCloseBlock);

    int m_cloverId = 0;
};
