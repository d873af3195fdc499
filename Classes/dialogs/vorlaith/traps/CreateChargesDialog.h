#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/traps/ChargePages.h"
#include "dialogs/vorlaith/traps/ChargeQueueItem.h"
#include "engine/ui/ScrollView.h"

/// The armory: charges for all traps, and the queue of those that are being made.
class CreateChargesDialog final : public CCBDialog
{
public:
    /// Opens the window in place of all others. Null anywhere but at home, and when it is the current window already.
    /// `source` is for the statistics.
    static CreateChargesDialog* Show(const std::string& source);

private:
    void OnLoaded() override;
    void OnStarted() override;
    void OnCloseInternal() override;
    void UpdateQueue();
    void UpdateTimer();
    void UpdateResources();
    void UpdateChargedTraps();

    CCB_BUTTON(OnAccelerate);
    CCB_BUTTON(OnLeft);
    CCB_BUTTON(OnRight);

    CCB_MEMBER(engine::Sprite, m_spriteBlackBg);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelQueue);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::ScrollView, m_scrollViewQueue);
    CCB_MEMBER(engine::Node, m_nodeBuyout);
    CCB_MEMBER(engine::Label, m_labelTimeLeftTitle);
    CCB_MEMBER(engine::Label, m_labelTimeLeftValue);
    CCB_MEMBER(engine::Label, m_labelAccelerate);
    CCB_MEMBER(engine::Sprite, m_spriteRuby);
    CCB_MEMBER(engine::Label, m_labelAccelerateCost);
    CCB_MEMBER(engine::TableView, m_tableViewCharges);
    CCB_MEMBER(engine::ControlButton, m_button_OnLeft);
    CCB_MEMBER(engine::ControlButton, m_button_OnRight);
    CCB_MEMBER(engine::Label, m_labelResourceTitle);
    CCB_MEMBER(engine::Label, m_labelResourceValue);
    CCB_MEMBER(engine::Label, m_labelTrapsTitle);
    CCB_MEMBER(engine::Label, m_labelTrapsValue);

    ChargePages m_pages;
    std::vector<engine::RefPtr<ChargeQueueItem>> m_queue; // in order
    ConnectionContainer m_connections;
};
