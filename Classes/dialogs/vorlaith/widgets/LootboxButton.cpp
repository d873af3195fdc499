#include "dialogs/vorlaith/widgets/LootboxButton.h"

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/ConfirmDialog.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RulesLib.h"
#include "platform/PlatformUtils.h"
#include "utils/Localization.h"
#include "utils/ResourceSprites.h"

CCB_CLASS(LootboxButton);

namespace
{
const std::string& BaseUrl()
{
    return Lib::Loc::Get<Lib::RulesLib>()->GetLootboxUrl();
}
} // namespace

bool LootboxButton::IsAvailable()
{
    return !BaseUrl().empty();
}

LootboxButton* LootboxButton::CreateInside(Node* parent, const std::string& page, std::function<bool()> isActive)
{
    if (!parent || !IsAvailable())
        return nullptr;
    auto* button = Dialogs().CreateFromModel<LootboxButton>("Dialogs/LootboxButton.rsa", "LootboxButton");
    if (!button)
        return nullptr;
    button->m_page = page;
    button->m_isActive = std::move(isActive);
    button->setScale(1);
    button->setPosition(parent->contentSize().width / 2, parent->contentSize().height / 2);
    button->setCascadeColor(true);
    button->setCascadeOpacity(true);
    parent->addChild(button);
    return button;
}

void LootboxButton::OnButton()
{
    ConfirmDialog* dialog = !m_isActive || m_isActive() ? ConfirmDialog::Create() : nullptr;
    if (!dialog)
        return;
    dialog->SetMessage(tr("T_LOOTBOX_TEXT"));
    dialog->ShowBackground(true);
    dialog->SetButtonsCaption(tr("T_LOOTBOX_FOLLOW"), tr("T_CANCEL"));
    dialog->SetButtonsColor(ButtonColor::TabletGreen, ButtonColor::TabletBrown);
    dialog->SetCallback([url = BaseUrl() + m_page] { PlatformUtils::Platform::OpenForeignUrl(url); });
    Dialogs().PushDialog(dialog);
}
