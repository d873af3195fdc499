#pragma once

class CCBLayer;

/// What windows tell the dialog manager about themselves.
class IDialogManager
{
public:
    virtual ~IDialogManager() = default;
    /// The window stands on top of all that are open.
    virtual void DialogsAdd(CCBLayer* dialog) = 0;
    /// The window closes or left the screen some other way. One that isn't known changes nothing.
    virtual void DialogsRemove(CCBLayer* dialog) = 0;
};
