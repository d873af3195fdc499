// What can be done with a member of an alliance in the tournament's window.

#include "Crusade/windows/CrusadeTourneyDialog.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/alliance/ClanMemberItem.h"
#include "dialogs/vorlaith/framework/ListPlace.h"
#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "utils/Localization.h"

void CrusadeTourneyDialog::OnClanMemberTouched(const CrusadeTopAllianceMember& member, const engine::Vec2& place)
{
    ButtonPopup::Remove();
    const std::string id = member.id; // the page may change meanwhile
    if (id.empty())
        return;
    std::vector<ButtonPopup::ButtonPopupParameter> buttons{
        {ButtonPopup::GlamBrown, tr("M_VISIT"), [id] { Scenes().VisitVillage(id); }}};
    if (m_isMyClan)
        std::ranges::move(ClanMemberMenu::ListRights(
                              id, [id, window = engine::RefPtr<CrusadeTourneyDialog>(this)] { window->Forget(id); }),
                          std::back_inserter(buttons));
    ButtonPopup* popup = ButtonPopup::Create(buttons);
    if (!popup)
        return;
    popup->setScale(1 / utils::GetResolutionScale());
    popup->setPosition(toNode(place));
    addChild(popup, m_stateNode->z() + 1);
}

/// The alliance's page is asked for only now and then.
void CrusadeTourneyDialog::Forget(const std::string& userId)
{
    if (m_alliance)
        std::erase_if(m_alliance->members, [&](const auto& member) { return member.id == userId; });
    ReloadInPlace(*m_tableView);
}
