#include "dialogs/vorlaith/widgets/InputDialog.h"

#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"

#include <algorithm>

using namespace engine;

CCB_CLASS(InputDialog);

InputDialog* InputDialog::GetDialogNode()
{
    return Dialogs().Create<InputDialog>("input_dialog.ccbi");
}

InputDialog* InputDialog::ShowDialog()
{
    InputDialog* dialog = Dialogs().GetCurrentDialog() ? nullptr : GetDialogNode();
    if (!dialog)
        return nullptr;
    dialog->m_isDialog = true;
    return Dialogs().PushDialog(dialog, DialogAction::CloseCurrent);
}

/// The bar is as wide as the screen; what stands in it keeps clear of cut-outs on either side.
void InputDialog::OnLoaded()
{
    const ScreenOffset& offset = utils::screen::GetOffset();
    const float inset = std::max({offset.zone0Depth, offset.zone1Depth, 2 * offset.minSideInset});
    for (Node* button : {m_buttonDone.GetNode(), m_buttonClear.GetNode()})
        if (button)
            button->setPositionX(button->positionX() - inset);
    for (Node* field : std::initializer_list<Node*>{m_spriteMessageBg.GetNode(), m_nodeTextSize.GetNode()})
    {
        if (!field)
            continue;
        field->setPositionX(field->positionX() + inset);
        field->setContentSize({field->contentSize().width - 2 * inset / field->scaleX(), field->contentSize().height});
    }
}

void InputDialog::OnAdded()
{
    if (m_isDialog)
        SetIsDialog();
    AddTargetedDelegate(this);
    if (!m_editBox)
    {
        m_editBox = CreateEditBox(m_nodeTextSize.GetNode(), m_labelMessage.GetNode(), m_maxLength);
        if (!m_editBox)
            return;
        m_editBox->setDelegate(this);
        m_editBox->setReturnKey(EditBox::ReturnKey::Send);
        m_editBox->setText(m_pendingText);
    }
    m_editBox->openKeyboard();
}

void InputDialog::SetText(const std::string& text)
{
    if (m_editBox)
        m_editBox->setText(text);
    else
        m_pendingText = text;
}

void InputDialog::OnDone()
{
    OnClose(true);
}

void InputDialog::OnClear()
{
    SetText("");
    if (m_editBox)
        m_editBox->openKeyboard(); // the touch has closed it
}

/// A touch at a button or beside the bar closes the keyboard too, and confirms nothing by that.
void InputDialog::editBoxReturn(EditBox* box)
{
    if (box->endedByReturnKey())
        scheduleOnce([this](float) { OnClose(true); }, 0, "InputDialog::OnDone");
}

bool InputDialog::onTouchBegan(Touch* touch, Event*)
{
    if (!parent())
        return false;
    if (!IsTouched(m_nodeBase.GetNode(), touch))
        OnClose(false);
    return true;
}

void InputDialog::OnClose(bool confirmed)
{
    const RefPtr<InputDialog> kept(this); // the callback may take it off the screen
    Callback callback = std::exchange(m_callback, nullptr);
    if (!callback || callback(GetText(), confirmed))
        return Close();
    m_callback = std::move(callback);
    if (m_editBox)
        m_editBox->openKeyboard();
}

/// Calls back when nothing has done so: another window may have taken the bar's place.
void InputDialog::OnCloseInternal()
{
    if (const Callback callback = std::exchange(m_callback, nullptr))
        callback(GetText(), false);
}

std::string InputDialog::GetText() const
{
    return m_editBox ? m_editBox->text() : m_pendingText;
}
