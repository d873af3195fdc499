// What can be done with a member of an alliance in the tournament's window.

#include "Crusade/windows/CrusadeTourneyDialog.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/ConfirmDialog.h"
#include "dialogs/vorlaith/widgets/ButtonPopup.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "utils/Localization.h"

#include <ranges>

using Action = AllianceManager::RoleAction;

namespace
{
AllianceManager& Alliance()
{
    return *Sl::Get<AllianceManager>();
}

// Hands onYes to the dialog as its callback. If the dialog can't be made, nothing is asked and the
// action isn't run.
void Ask(const std::string& question, std::function<void()> onYes)
{
    ButtonPopup::Remove();
    ConfirmDialog* dialog = ConfirmDialog::Create();
    if (!dialog)
        return;
    dialog->SetMessage(question);
    dialog->SetCallback(std::move(onYes));
    dialog->HideBorders();
    Dialogs().PushDialog(dialog);
}
} // namespace

void CrusadeTourneyDialog::OnClanMemberTouched(const CrusadeTopAllianceMember& member, const engine::Vec2& place)
{
    // Comes before the check of the id, so touching a member without one still closes the open
    // menu.
    ButtonPopup::Remove();
    const std::string id = member.id; // the page may change meanwhile
    if (id.empty())
        return;
    std::vector<ButtonPopup::ButtonPopupParameter> buttons;
    const auto add = [&](ButtonPopup::Button look, const std::string& caption, std::function<void()> action) {
        buttons.push_back({look, caption, std::move(action)});
    };
    add(ButtonPopup::GlamBrown, tr("M_VISIT"), [id] { Sl::Get<ChangeSceneManager>()->VisitVillage(id); });
    // Visiting is offered for members of any alliance, but the role and dismissal buttons only on
    // the page of the player's own, each if the manager grants that right over this member.
    if (m_isMyClan)
    {
        if (Alliance().DoesMemberHasAccess(Action::Substitute, id))
            add(ButtonPopup::GlamBrown, tr("T_CLAN_SUBSTITUTE"), [this, id] { SubstituteMember(id); });
        const int present = Alliance().GetMemberRole(id).id;
        for (const auto& [roleId, role] : std::views::reverse(Alliance().GetRoles()))
            if (Alliance().DoesMemberHasAccess(Action::ChangeRole, id, roleId))
                add(ButtonPopup::GlamBrown, role.GetChangeTitle(present),
                    [this, id, roleId = roleId] { ChangeMemberRole(id, roleId); });
        if (Alliance().DoesMemberHasAccess(Action::Dismiss, id))
            add(ButtonPopup::GlamRed, tr("M_CLAN_KICK_MEMBER"), [this, id] { KickMember(id); });
    }
    ButtonPopup* popup = ButtonPopup::Create(buttons);
    if (!popup)
        return;
    // Undoes the interface's scale: at a scale of 2 the popup gets 0.5.
    popup->setScale(1 / utils::GetResolutionScale());
    // The place is in world coordinates and the popup becomes a child of this window, hence the
    // conversion.
    popup->setPosition(toNode(place));
    addChild(popup, m_stateNode->z() + 1);
}

void CrusadeTourneyDialog::SubstituteMember(const std::string& userId)
{
    // Captures only the id, so the answer doesn't depend on the window still being there.
    Ask(tr("T_CONFIRM_SUBSTITUTE"), [userId] { Alliance().SubstituteOwnerTo(userId); });
}

void CrusadeTourneyDialog::ChangeMemberRole(const std::string& userId, int roleId)
{
    const auto& present = Alliance().GetMemberRole(userId);
    // A lower role id counts as a demotion: going from 3 to 2 asks T_DEMOTE_APPROVE, from 2 to 3
    // T_PROMOTE_APPROVE.
    const char* question = roleId < present.id ? "T_DEMOTE_APPROVE" : "T_PROMOTE_APPROVE";
    Ask(utils::string::replace(tr(question), "%param%", present.GetTitle()),
        [userId, roleId] { Alliance().AllianceChangeMemberRole(userId, roleId); });
}

void CrusadeTourneyDialog::KickMember(const std::string& userId)
{
    // The callback uses the window's members, so the RefPtr keeps the window alive until the
    // dialog lets go of the callback.
    Ask(tr("T_CONFIRM_KICK_MEMBER"), [this, userId, window = engine::RefPtr<CrusadeTourneyDialog>(this)] {
        Alliance().AllianceDismissMember(userId);
        // By the time of the answer the player may have left the page, and then there is no list
        // to erase from. Otherwise the member is taken out of the local copy without asking for
        // the page again.
        if (m_alliance)
            std::erase_if(m_alliance->members, [&](const auto& member) { return member.id == userId; });
        // Has to follow the erasing, as the table takes its rows from this window.
        m_tableView->reload();
    });
}
