#pragma once

#include "common/ccb/CCBElement.h"

/// An ordinary window: it sounds when it opens and closes, the back key and its close button close it, and no touch
/// reaches what lies below. What remains is its members, its buttons and OnLoaded.
///
/// It knows two nodes of its layout by their names: a tap beside "m_nodeCloseBlock" or "m_spritePaper" closes it, and
/// "m_spriteBgBlack" or "m_spriteBackground", the dark ground of windows from models, covers the whole screen.
class CCBDialog : public CCBLayer
{
public:
    /// Closes this window as soon as the host has left the screen.
    void BelongTo(CCBLayer& host);
    /// Whether the window given to BelongTo has left the screen.
    bool IsHostGone() const { return m_host && !m_host->parent(); }

protected:
    /// How the window takes touches. By default a tap beside its closing area closes it; without one a tap beside the
    /// window, where the screen is wide.
    virtual void AddTouchDelegate();

    void BeforeLoaded() override;
    void BeforeAdded() override;
    void BeforeClosed() override;

private:
    bool m_hasTouchDelegate = false;
    engine::RefPtr<CCBLayer> m_host;
    ScopedConnection m_hostClosed;
};
