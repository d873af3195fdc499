#pragma once

#include "dialogs/vorlaith/framework/DialogManager.h"

/// The turn of the info windows among the popups: whichever of them is next opens then, in place of all open windows.
class InfoWindowPopup final : public DialogPopup
{
public:
    CCBLayer* CreatePopup() const override;
    int GetPriority() const override { return DialogManager::Normal; }
};
