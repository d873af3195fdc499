#pragma once

#include "common/ccb/CCBElement.h"

/// An ordinary window: it sounds when it opens and closes, the back key and its close button close it, and no touch
/// reaches what lies below. What remains is its members, its buttons and OnLoaded.
class CCBDialog : public CCBLayer
{
protected:
    /// How the window takes touches. By default a tap beside the window closes it where the screen is wide.
    virtual void AddTouchDelegate() { AddDelegateWithCloseWide(); }

    void BeforeLoaded() override;
    void BeforeAdded() override;
    void BeforeClosed() override;

private:
    bool m_hasTouchDelegate = false;
};
