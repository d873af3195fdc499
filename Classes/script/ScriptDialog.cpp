/*
 * Opens windows that have a clip and a script but no class of their own, and passes numbers and
 * calls on to that script. The window's name finds its script, while its element id finds the
 * context that belongs to this one window.
 */
#include "script/ScriptDialog.h"

#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "script/ScriptHandlers.h"

ScriptDialog* ScriptDialog::ShowDialog(const std::string& layout, const std::string& dialogName)
{
    // The Prepare step runs before the window exists, hence the 0 in place of an element id.
    Sl::Get<IScriptManager>()->RunDialogScript(IScriptManager::ScriptType::Prepare, dialogName, 0);
    auto* dialog = Dialogs().CreateFromModel<ScriptDialog>(layout, dialogName);
    if (!dialog)
        return nullptr;
    dialog->setName(dialogName);
    return Dialogs().PushDialog(dialog, DialogAction::CloseCurrent);
}

void ScriptDialog::SetInt(const std::string& name, int64_t value)
{
    const std::shared_ptr<ScriptContext> context = Sl::Get<IScriptManager>()->GetContext(GetElementId());
    if (QX_ASSERT(context, "Dialog %s tries to set int %s, when it is not active", GetWindowName().c_str(),
                  name.c_str()))
        context->SetInt(name, value);
}

void ScriptDialog::Call(const std::string& function)
{
    Sl::Get<IScriptManager>()->RunDialogScript(function, GetWindowName(), GetElementId());
}

void ScriptDialog::OnAdded()
{
    SetIsDialog();
    AddTargetedDelegate(this);
}
