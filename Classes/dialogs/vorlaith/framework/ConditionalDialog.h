#pragma once

#include "common/utils/ConditionalActions.h"
#include "dialogs/vorlaith/framework/DialogManager.h"

#include <functional>

/// A window of the system that waits until it can be shown, and counts as running while it is open.
class ConditionalDialog final : public ConditionalActionBase
{
public:
    /// Makes the window. Null when there is nothing to show any more.
    using Maker = std::function<CCBLayer*()>;

    ConditionalDialog(std::string name, Maker make, DialogAction action, DialogManager::DialogPriority priority)
        : ConditionalActionBase(std::move(name), 0),
          m_make(std::move(make)),
          m_dialogAction(action),
          m_dialogPriority(priority)
    {
    }

    bool Execute() override;
    bool IsExecuting() const override { return Dialogs().IsShown(m_dialog.get()); }

private:
    Maker m_make;
    DialogAction m_dialogAction;
    DialogManager::DialogPriority m_dialogPriority;
    engine::RefPtr<CCBLayer> m_dialog;
};
