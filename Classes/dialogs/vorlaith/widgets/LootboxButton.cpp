/*
 * Leads from a button to a web page, by way of a question. The address is the base from the rules
 * library with the button's page appended; while the base is empty, CreateInside makes no button
 * and returns null.
 */
#include "dialogs/vorlaith/widgets/LootboxButton.h"

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/Question.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RulesLib.h"
#include "platform/PlatformUtils.h"
#include "utils/Localization.h"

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
    // Asked at each tap, so the answer may change while the button stands. An empty function
    // counts as active.
    if (m_isActive && !m_isActive())
        return;
    // The address is put together now and copied into the answer's function, which therefore
    // doesn't need the button when the yes comes.
    Question{.message = tr("T_LOOTBOX_TEXT"),
             .yes = tr("T_LOOTBOX_FOLLOW"),
             .onYes = [url = BaseUrl() + m_page] { PlatformUtils::Platform::OpenForeignUrl(url); }}
        .Ask();
}
