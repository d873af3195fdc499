#pragma once

#include "dialogs/vorlaith/framework/DialogManager.h"

/// The place of the info windows among the popups. When its turn comes, the next of them opens in place of all windows.
class InfoWindowPopup final : public DialogPopup
{
public:
    CCBLayer* CreatePopup() const override;
    int GetPriority() const override { return DialogManager::Normal; }
};
