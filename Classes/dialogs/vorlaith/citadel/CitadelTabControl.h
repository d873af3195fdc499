#pragma once

#include "dialogs/vorlaith/framework/TabControl.h"

/// The tabs of the citadel's windows.
class CitadelTabControl final : public TabControl
{
public:
    static CitadelTabControl* create() { return engine::make<CitadelTabControl>(); }

    bool init() override
    {
        SetTabFileName("tab_item_citadel.ccbi", false);
        return TabControl::init();
    }

    /// While it says yes, no touch changes the tab.
    void SetCheckDisabled(std::function<bool()> check) { m_checkDisabled = std::move(check); }

    void onTouchEnded(engine::Touch* touch, engine::Event* event) override
    {
        if (!m_checkDisabled || !m_checkDisabled())
            TabControl::onTouchEnded(touch, event);
    }

private:
    std::function<bool()> m_checkDisabled;
};
