#pragma once

#include "common/ccb/CCBElement.h"

/// A page of the clans' window that can also stand alone, in a frame of its own.
class ClanPage : public CCBLayer
{
protected:
    /// Analytics know the page by that name.
    explicit ClanPage(const char* tab) : m_tab(tab) {}

    /// Makes the page a window of its own. To be called before it is on screen.
    void StandAlone() { m_isWindow = true; }
    bool IsWindow() const { return m_isWindow; }

    void BeforeAdded() override;
    void BeforeClosed() override;

    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::ControlButton, m_closeButton);

private:
    CCB_MEMBER(engine::Node, m_nodeWindow); // the frame, and the dark behind

    const char* m_tab;
    bool m_isWindow = false;
    bool m_hasTouchDelegate = false;
};
