/*
 * Lists the members of a clan and offers a menu for the one who is tapped. The container holds the
 * clan and hands out members by index; the common row fills the shared parts in SetData and leaves
 * the rest to SetMember. A tap looks the member up again by his id and passes him to
 * ClanMemberMenu, which puts the buttons allowed by rank below the two that are there for
 * everybody. Buttons that depend on rank open a question first and call the alliance manager only
 * after a yes. They carry the user's id, not a row or a record, so a reload of the list doesn't
 * affect them.
 */
#include "dialogs/vorlaith/alliance/ClanMemberItem.h"

#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/perks/PerksDialog.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

#include <algorithm>
#include <ranges>

CCB_CLASS(ClanMemberItem);

using std::to_string;
using Action = AllianceManager::RoleAction;

// The menu

namespace
{
// The bubble goes before the question appears. Callers have built the question and the action by
// then, with copies of what they need, so neither relies on the button that was tapped. The verb
// serves as both title and confirming button.
void Ask(const char* verb, const std::string& question, std::function<void()> onYes, bool destroys = false)
{
    ButtonPopup::Remove();
    Question{.title = tr(verb), .message = question, .yes = tr(verb), .destroys = destroys, .onYes = std::move(onYes)}
        .Ask();
}

// Looks only in the player's own clan; without one the name is empty.
std::string NameOf(const std::string& userId)
{
    const auto clan = gc()->GetGameInfo().GetClanInfo();
    return clan ? clan->GetClanMember(userId).villageCaption : std::string();
}

void AskForRole(const std::string& userId, int roleId)
{
    const AllianceManager::AllianceRole& held = Alliance().GetMemberRole(userId);
    // A greater id is the higher rank: from role 2, going to 3 is a promotion and going to 1 a
    // demotion. The question names the role held now, while the action carries the new one.
    const bool rises = roleId > held.id;
    Ask(rises ? "T_CLAN_PROMOTE" : "T_CLAN_DEMOTE",
        tr(rises ? "T_PROMOTE_APPROVE" : "T_DEMOTE_APPROVE", held.GetTitle(), NameOf(userId)),
        [=] { Alliance().AllianceChangeMemberRole(userId, roleId); });
}
} // namespace

std::vector<ButtonPopup::ButtonPopupParameter> ClanMemberMenu::ListRights(const std::string& userId,
                                                                          const std::function<void()>& onDismissed)
{
    std::vector<ButtonPopup::ButtonPopupParameter> buttons;
    const AllianceManager& alliance = Alliance();
    if (alliance.DoesMemberHasAccess(Action::Substitute, userId))
        buttons.push_back({ButtonPopup::GlamBrown, tr("T_CLAN_SUBSTITUTE"), [=] {
                               Ask("T_CLAN_SUBSTITUTE", tr("T_CONFIRM_SUBSTITUTE", NameOf(userId)),
                                   [=] { Alliance().SubstituteOwnerTo(userId); });
                           }});
    // Goes through the roles backwards, from the greatest id to the smallest, and gives a button
    // to each one the player may assign to this member. The title depends on the role he has now.
    for (const auto& [roleId, role] : std::views::reverse(alliance.GetRoles()))
        if (alliance.DoesMemberHasAccess(Action::ChangeRole, userId, roleId))
            buttons.push_back({ButtonPopup::GlamBrown, role.GetChangeTitle(alliance.GetMemberRole(userId).id),
                               [userId, roleId = roleId] { AskForRole(userId, roleId); }});
    // Runs onDismissed right after the call, without waiting for an answer. It is optional, and
    // calling an empty std::function would throw.
    const auto dismiss = [=] {
        Alliance().AllianceDismissMember(userId);
        if (onDismissed)
            onDismissed();
    };
    if (alliance.DoesMemberHasAccess(Action::Dismiss, userId))
        buttons.push_back({ButtonPopup::GlamRed, tr("M_CLAN_KICK_MEMBER"), [=] {
                               Ask("M_CLAN_KICK_MEMBER", tr("T_CONFIRM_KICK_MEMBER", NameOf(userId)), dismiss, true);
                           }});
    return buttons;
}

void ClanMemberMenu::Show(const ClanMemberInfo& member, const engine::Node& row, engine::Node& parent)
{
    // Id and name are copied into the actions, because the member belongs to a clan record that
    // may be replaced while the bubble is open.
    std::vector<ButtonPopup::ButtonPopupParameter> buttons{
        {ButtonPopup::GlamBrown, tr("M_VISIT"), [id = member.id] { Scenes().VisitVillage(id); }},
        {ButtonPopup::GlamBrown, tr("T_PERK_BONUS"), [id = member.id, name = member.villageCaption] {
             PerksDialog::ShowCompareDialog("brotherhood", name, id, {});
         }}};
    std::ranges::move(ListRights(member.id), std::back_inserter(buttons));
    ButtonPopup* popup = ButtonPopup::Create(buttons);
    if (!popup)
        return;
    // The middle of the row, converted through world coordinates into those of the parent, where
    // the bubble is going to live.
    const engine::Vec2 place = parent.toNode(row.toWorld(engine::Vec2(row.contentSize()) / 2));
    popup->setPosition(place);
    parent.addChild(popup);
    // Keeps the bubble within the parent's width: with 400 for the parent and 150 for the bubble,
    // a place at 300 becomes 250. A bubble wider than the parent would make the upper bound
    // negative, which std::clamp doesn't allow below 0, hence the max.
    const float room = parent.contentSize().width - popup->GetSize().width;
    popup->setPositionX(std::clamp(place.x, 0.0f, std::max(room, 0.0f)));
    gc()->GetStatManager()->Event("ClanDialog", {{"action", "show_tooltip"}, {"user_id", member.id}});
}

// The list

void ClanMemberItemContainer::SetInfo(std::shared_ptr<const ClanInfo> clan)
{
    m_clan = std::move(clan);
    const GameInfo& player = gc()->GetGameInfo();
    // Settled once for each record; rows use it to decide whether absence is shown.
    m_isOwn = m_clan && player.IsInClan() && player.GetAllianceId() == m_clan->id;
}

const ClanMemberInfo* ClanMemberItemContainer::GetMember(int64_t index) const
{
    // GetSize is 0 without a clan, so m_clan is not touched when it is null.
    return index >= 0 && index < GetSize() ? &m_clan->members[size_t(index)] : nullptr;
}

// What rows have in common

void ClanMemberItemCommon::SetData(std::shared_ptr<ClanMemberItemContainer> container, int64_t index)
{
    m_container = std::move(container);
    const ClanMemberInfo* member = m_container ? m_container->GetMember(index) : nullptr;
    m_nodeContent->setVisible(member);
    // An empty id makes Touched ignore a row without a member.
    m_userId = member ? member->id : "";
    if (!member)
        return;
    m_spriteSelf->setVisible(member->id == gc()->GetGameInfo().GetId());
    m_labelIndex->setString(to_string(index + 1) + ".");
    m_labelRole->setString(Alliance().GetRole(member->allianceRole).GetTitle());
    EllipsizeLabel(m_labelVillage, member->villageCaption, m_labelVillage->parent()->contentSize().width);
    // The item may have been filled before; without this its icons would pile up.
    m_nodeForLeagueIcon->removeAllChildren();
    if (engine::Sprite* icon = Leagues().GetLeagueSmallIcon(member->leagueTypeId))
        utils::image::StretchIntoNode(m_nodeForLeagueIcon.GetNode(), icon);
    // Comes last, because the derived row relies on m_container being set.
    SetMember(*member, index);
}

void ClanMemberItemCommon::Touched()
{
    // The order matters: an id is only ever set together with a container, so a row that was never
    // filled stops at the first check.
    if (m_userId.empty() || !m_container->GetInfo() || !m_container->GetParent())
        return;
    // Searched by id, as the index may belong to somebody else by now. An empty id in the result
    // means that he is gone, and no menu opens.
    const ClanMemberInfo& member = m_container->GetInfo()->GetClanMember(m_userId);
    if (!member.id.empty())
        ClanMemberMenu::Show(member, *this, *m_container->GetParent());
}

// The row of a clan's card

void ClanMemberItem::OnLoaded()
{
    UpdateLabel(m_labelReturn, tr("T_ALLIANCE_RETURN_MEMBER"));
    m_labelSent->setString(tr("T_MESSAGE_SENT"));
}

void ClanMemberItem::SetMember(const ClanMemberInfo& member, int64_t)
{
    ShowAbsence(member);
    m_labelScore->setString(FormatGrouped(member.pvpScore));
    m_labelHelp->setString(FormatGrouped(member.shareReceivedAmountWeekly) + "/" +
                           FormatGrouped(member.shareDonatedAmountWeekly));
    m_labelStars->setString(FormatGrouped(member.pvpStarsWeekly));
    // Both numbers are written, but only the one with the fitting arrow is seen: -3 shows 3 on the
    // way down, and 0 shows neither.
    m_nodeRatingUp->setVisible(member.placeChange > 0);
    m_nodeRatingDown->setVisible(member.placeChange < 0);
    m_labelRatingUp->setString(to_string(member.placeChange));
    m_labelRatingDown->setString(to_string(-member.placeChange));
}

void ClanMemberItem::ShowAbsence(const ClanMemberInfo& member)
{
    // Absence is a matter for the member's own clan; in a foreign one the score is shown whatever
    // the time away. An absent member has either the button to call him back or the note that a
    // message was sent, never both.
    const bool absent = member.isLongOffline && m_container->IsSelfClan();
    const bool returnable = absent && Alliance().IsMemberReturnable(member);
    m_nodeScore->setVisible(!absent);
    m_labelAbsent->setVisible(absent);
    m_nodeReturn->setVisible(returnable);
    m_labelSent->setVisible(absent && !returnable);
    if (!absent)
        return;
    // The last login lies in the past, so the time left until it is negative: -90 becomes 90
    // passed.
    const std::string time = utils::timeFormat::formatTime(-gc()->GetTimeLeft(member.lastLoginTime));
    m_labelAbsent->setString(tr("T_ALLIANCE_LONG_TIME_AGO_MOB", "\n" + time));
}

void ClanMemberItem::OnReturn()
{
    Alliance().ReturnMember(m_userId);
    // Brings the row at once into the state ShowAbsence gives to a member who can't be called
    // back, without waiting for a reload.
    m_labelSent->setVisible(true);
    m_nodeReturn->setVisible(false);
}
