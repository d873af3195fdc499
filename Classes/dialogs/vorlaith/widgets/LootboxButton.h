#pragma once

#include "common/ccb/CCBElement.h"

/// Leads to the web page that tells what a box may hold, and with which chances.
class LootboxButton final : public CCBNode
{
public:
    /// Whether there is a web page that tells the chances.
    static bool IsAvailable();
    /// Adds a button to the middle of a node. Null when it isn't available. Its taps do nothing while `isActive` says
    /// no.
    static LootboxButton* CreateInside(engine::Node* parent, const std::string& page,
                                       std::function<bool()> isActive = {});

private:
    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::ControlButton, m_button_OnButton);

    std::string m_page;
    std::function<bool()> m_isActive;
};
