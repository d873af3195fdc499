/*
 * Leads the player from typing a name to paying for it, with one button for both steps. The edit
 * box callbacks keep m_newName up to date and have it checked; OnButton checks it again and,
 * depending on the state of m_stateNode, shows the confirmation or renames. A voucher is used
 * before premium currency. The name is escaped wherever a label shows it, because these labels
 * read markup.
 */
#include "dialogs/vorlaith/system/ChangeNameDialog.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ShaderUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/input/TouchDispatcher.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RulesLib.h"
#include "utils/TextValues.h"

using namespace engine;

namespace
{
// Passed to m_stateNode as its state, so the order matters: Input is 0, Confirmation is 1.
enum Form
{
    Input,
    Confirmation
};

int GetCost()
{
    return Lib::Loc::Get<Lib::RulesLib>()->GetRenameCost();
}

bool CanPay()
{
    return gc()->GetGameInfo().GetStarMoney() >= GetCost();
}

/// The id 0 stands for "none" here, not for the premium currency.
bool HasVoucher()
{
    const int voucher = Lib::Loc::Get<Lib::RulesLib>()->GetRenameResource();
    return voucher > 0 && gc()->GetGameInfo().GetResource(voucher) > 0;
}

/// The key of what is wrong with a name; null when nothing is.
const char* CheckName(const std::string& name)
{
    if (name.empty())
        return "T_CHANGE_NAME_ERROR_EMPTY";
    if (name == gc()->GetGameInfo().GetVillageCaption())
        return "T_CHANGE_NAME_ERROR_SAME";
    return name.find_first_of("<&") != std::string::npos ? "T_CHANGE_NAME_ERROR_SIGNS" : nullptr; // no markup
}
} // namespace

CCB_CLASS(ChangeNameDialog);

ChangeNameDialog* ChangeNameDialog::Show()
{
    return Dialogs().PushDialog(Dialogs().CreateFromModelAtHome<ChangeNameDialog>("Dialogs/ChangeNameDialog.rsa"));
}

void ChangeNameDialog::OnLoaded()
{
    m_stateNode->SetState(Input);
    m_labelTitle->SetText(tr("T_CHANGE_NAME_TITLE"));
    m_labelText1->SetText(tr("T_CHANGE_NAME_CURRENT"));
    m_labelText2->SetText(label::Escape(gc()->GetGameInfo().GetVillageCaption()));
    m_labelHint->SetText(tr("T_CHANGE_NAME_HINT", gc()->GetGameLib()->GetNameLimit()));
    m_labelButton->SetText(tr("T_CONTINUE"));
    m_labelError->setVisible(false);
    m_spriteRuby->setVisible(false);
}

void ChangeNameDialog::OnStarted()
{
    AddEditBox();
    // Nothing has been typed yet, so this greys the button and prepares the error for an empty
    // name.
    OnNameSelected();
}

void ChangeNameDialog::AddEditBox()
{
    m_labelForEditBox->setString("");
    m_editBox =
        CreateEditBox(m_nodeForEditBox.GetNode(), m_labelForEditBox.GetNode(), gc()->GetGameLib()->GetNameLimit());
    // Without a box m_newName stays empty, CheckName keeps failing, and SetConfirmForm, which
    // needs the box, is not reached.
    if (!m_editBox)
        return;
    EditBox::Style faint = m_editBox->style();
    faint.color.a /= 2;
    m_editBox->setPlaceholderStyle(faint);
    m_editBox->setPlaceholder(tr("T_CHANGE_NAME_OVER"));
    m_editBox->setDelegate(this);
}

void ChangeNameDialog::editBoxEditingDidBegin(EditBox*)
{
    m_labelError->setVisible(false);
    m_isEditing = true;
}

void ChangeNameDialog::editBoxTextChanged(EditBox*, const std::string& text)
{
    m_newName = text;
    OnNameSelected();
}

void ChangeNameDialog::editBoxEditingDidEnd(EditBox* box)
{
    editBoxTextChanged(box, box->text());
    // Lowered through the scheduler and not at once, so that OnButton still ignores a press that
    // comes with the tap ending the input.
    scheduleOnce([this](float) { m_isEditing = false; }, 0, "setNotEdit");
}

/// With a bad name the button only looks disabled: a press tells why.
void ChangeNameDialog::OnNameSelected()
{
    const char* fault = CheckName(m_newName);
    // Sets only the text. The label stays hidden until OnButton shows it, and the next editing
    // hides it again.
    m_labelError->SetText(fault ? tr(fault) : "");
    m_button_OnButton->setZoomOnTouchDown(!fault);
    (fault ? renderGrey : renderNormal)(m_button_OnButton.GetNode(), true);
}

void ChangeNameDialog::OnButton()
{
    if (m_isEditing)
        return;
    if (CheckName(m_newName))
        m_labelError->setVisible(true);
    else if (m_stateNode->GetState() == Input)
        SetConfirmForm();
    else
        Rename();
}

// Switches to the second step. With a price and no voucher ShowPrice fills the button. Otherwise
// it says "free" and the price appears in the text, in red if the player couldn't have paid it:
// with a voucher, a price of 50 and a balance of 20, the 50 is red.
void ChangeNameDialog::SetConfirmForm()
{
    utils::sound::PlayClickSound();
    TouchDispatcher::instance().breakDoubleTap(); // the next press pays
    m_editBox->setVisible(false);
    m_stateNode->SetState(Confirmation);
    m_labelHint->SetText("");
    m_labelText2->SetText(label::Escape(m_newName));
    m_labelText3->SetText(tr("T_CHANGE_NAME_NEW_NAME"));
    if (GetCost() > 0 && !HasVoucher())
        return ShowPrice(GetCost());

    const std::string price = std::to_string(GetCost());
    m_labelText1->SetText(
        tr("T_CHANGE_NAME_FREE_CONFIRM_TEXT", CanPay() ? price : "<s color=\"DE2B0B\">" + price + "</s>"));
    m_labelButton->SetText(tr("T_FREE"));
}

/// Number and icon share the middle of the button.
void ChangeNameDialog::ShowPrice(int cost)
{
    m_labelText1->SetText(tr("T_CHANGE_NAME_CONFIRM_TEXT"));
    if (!CanPay())
        m_labelButton->SetTextColor(c_labelColorRed);
    // The text has to be set before its width is measured below.
    m_labelButton->SetText(std::to_string(cost));

    // With the middle at 100, a number 40 wide and an icon 20 wide, the icon goes to 78 and the
    // number to 112. They cover 68 to 88 and 92 to 132, which is centred on 100 with a gap of 4. A
    // second call would start from the moved number.
    const float middle = m_labelButton->positionX();
    m_spriteRuby->setVisible(true);
    m_spriteRuby->setPositionX(middle - m_labelButton->boundingBox().width / 2 - 2);
    m_labelButton->setPositionX(middle + m_spriteRuby->boundingBox().width / 2 + 2);
}

void ChangeNameDialog::Rename()
{
    const bool isFree = HasVoucher();
    if (!isFree && !CanPay() && tutor::Enabled())
        return; // there is no shop yet
    const auto wanted = WantedContentPacker::Create(WantedActionType::ChangeName);
    // Copies the name and the choice of payment instead of pointing to the window, so it can still
    // run after Close.
    const auto rename = [name = m_newName, isFree] { gc()->ChangePlayerName(name, isFree); };
    if (isFree || Shop().CheckStarmoney(GetCost(), rename, wanted))
        rename();
    Close();
}
