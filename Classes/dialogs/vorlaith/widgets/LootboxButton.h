#pragma once

#include "common/ccb/CCBElement.h"

/// Leads to the web page that tells what a box may hold, and with which chances.
class LootboxButton final : public CCBNode
{
public:
    /// Whether the design data has such pages.
    static bool IsAvailable();
    /// In the middle of the parent; null when it isn't available. While the test says no, it takes no taps.
    static LootboxButton* CreateInside(engine::Node* parent, const std::string& page,
                                       std::function<bool()> isActive = {});

private:
    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::ControlButton, m_button_OnButton);

    std::string m_page;
    std::function<bool()> m_isActive;
};
