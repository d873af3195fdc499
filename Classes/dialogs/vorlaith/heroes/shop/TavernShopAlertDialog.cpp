/*
 * Builds a message window from its model, sets its three texts and then pushes it to the dialog
 * manager; when the model gives no window, nothing is shown.
 */
#include "dialogs/vorlaith/heroes/shop/TavernShopAlertDialog.h"

CCB_CLASS(TavernShopAlertDialog);

void TavernShopAlertDialog::Show(const std::string& title, const std::string& text, const std::string& button)
{
    auto* dialog = Dialogs().CreateFromModelAtHome<TavernShopAlertDialog>("Dialogs/TavernDialog/TavernShopAlert.rsa",
                                                                          tavern::c_sheets);
    if (!dialog)
        return;
    dialog->m_labelTitle->setString(title);
    dialog->m_labelText->SetText(text);
    dialog->m_labelButton->setString(button);
    Dialogs().PushDialog(dialog);
}

void TavernShopAlertDialog::OnOk()
{
    Close();
}
