/*
 * Registers itself as the active GUI on creation, runs the waiting system windows once a second
 * and passes the back key on.
 */
#include "dialogs/vorlaith/GuiLayerBase.h"

#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/DialogManager.h"
#include "engine/input/Listener.h"

GuiLayerBase::GuiLayerBase()
{
    setKeypadEnabled(true);
    schedule([this](float) { m_systemDialogs.RunActions(); }, "GuiLayerBase::update::actions", 1.0f);
    Dialogs().SetActiveGui(this);
}

GuiLayerBase::~GuiLayerBase()
{
    auto* dialogs = static_cast<DialogManager*>(Sl::TryGet<IDialogManager>()); // gone already when the game ends
    // The next screen may have registered before this one dies; its entry must stay.
    if (dialogs && dialogs->GetActiveGui() == this)
        dialogs->SetActiveGui(nullptr);
}

void GuiLayerBase::onKeyReleased(int code, engine::Event*)
{
    if (code == engine::Keys::Back)
        Dialogs().KeyBackPressed();
}
