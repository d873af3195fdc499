/*
 * Fills the notice's layout with the given texts and hides the button when it has no verb. The
 * button runs the stored callback, and does nothing if none was given.
 */
#include "dialogs/vorlaith/widgets/EmptyList.h"

#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"

CCB_CLASS(EmptyList);

EmptyList* EmptyList::Create(const Text& text)
{
    auto* empty = Dialogs().Create<EmptyList>("empty_list.ccbi");
    if (!empty)
        return nullptr;
    empty->m_labelWhy->setString(text.why);
    UpdateLabel(empty->m_labelButton, text.button);
    ShowButton(empty->m_button, !text.button.empty());
    empty->m_callback = text.onButton;
    return empty;
}

void EmptyList::OnButton()
{
    const std::function<void()> callback = m_callback; // it may close the window
    if (callback)
        callback();
}
