/*
 * Shows an invitation in two steps. SetData fills the view from the message with the buttons off
 * and asks the server for the clan; OnGotAllianceInfo keeps the answer in m_clan and turns the
 * buttons on. Joining needs m_clan, while rejecting needs just the id. An answer turns the buttons
 * off before the host's callback runs, as the host may bring in the next invitation from there.
 */
#include "dialogs/vorlaith/alliance/ClanIncomingInviteDialog.h"

#include "account/FriendData.h"
#include "common/utils/Assert.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/alliance/ClanInfoDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/alliance/AllianceManager.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"
#include "utils/TextValues.h"

CCB_CLASS(ClanIncomingInviteDialog);

using std::to_string;

namespace
{
/// Calls a copy of the callback: the host may replace the original while it runs.
void Run(std::function<void()> callback)
{
    if (callback)
        callback();
}
} // namespace

ClanIncomingInviteDialog* ClanIncomingInviteDialog::Create()
{
    return Dialogs().Create<ClanIncomingInviteDialog>("clan_incoming_invite.ccbi");
}

void ClanIncomingInviteDialog::OnLoaded()
{
    UpdateLabel(m_labelReject, tr("T_DENY"));
    UpdateLabel(m_labelJoin, tr("T_TO_JOIN"));
    m_joinError = Alliance().GetJoinErrorSignal().Connect(ClanInfoDialog::ShowJoinError);
}

void ClanIncomingInviteDialog::TurnButtons(bool enable)
{
    for (engine::ControlButton* button : {m_buttonJoin.GetNode(), m_buttonReject.GetNode()})
        if (button)
            button->setEnabled(enable);
}

// Drops the former invitation first, so that a late answer about its clan cannot turn the buttons
// on for this one. A null message, or one without its clan or sender, stops there with the buttons
// off.
void ClanIncomingInviteDialog::SetData(const InviteAllyMessage* message)
{
    TurnButtons(false);
    m_gotClan.Disconnect();
    m_clan.reset();
    if (!message || !message->alliance || !message->sender)
        return;
    m_clanId = utils::string::toNumber<long>(message->allianceId);
    m_senderId = message->senderUserId;
    m_labelCaption->setString(tr("T_FRIEND_INVITES_YOU", message->sender->villageCaption));
    m_lableClanName->setString(message->alliance->title);
    AddClanIcon(m_nodeForClanIcon.GetNode(), message->alliance->icon, false);
    UpdateDynamicContent(*message->alliance);
    // Connected before the request, or an answer that comes at once would be missed.
    m_gotClan = Alliance().GetAllianceInfoSignal().Connect(
        [this](const std::shared_ptr<ClanInfo>& clan) { OnGotAllianceInfo(clan); });
    Alliance().GetAllianceInfo(m_clanId);
}

// Runs twice for an invitation: with the clan from the message, then with the server's newer
// figures. 12 members under a limit of 50 read "12/50".
void ClanIncomingInviteDialog::UpdateDynamicContent(const ClanInfo& clan)
{
    m_labelTotalCount->setString(to_string(clan.membersCount) + "/" + to_string(Alliance().GetAllianceMembersLimit()));
    m_labelClanScore->setString(FormatGrouped(clan.pvpScore));
}

void ClanIncomingInviteDialog::OnGotAllianceInfo(const std::shared_ptr<ClanInfo>& clan)
{
    // Such a clan cannot be joined, but the invitation can still be turned down.
    if (clan && clan->id == 0) // dissolved since
        m_buttonReject->setEnabled(true);
    // The signal may bring a clan that something else asked for; keep waiting for the right one.
    if (!clan || clan->id != m_clanId)
        return;
    m_clan = clan;
    UpdateDynamicContent(*clan);
    TurnButtons(true);
    // A later answer must not turn the buttons on again after the player has chosen.
    m_gotClan.Disconnect();
}

// Judges the sender by the clan as the server gave it, so a role lost since the invitation no
// longer counts.
bool ClanIncomingInviteDialog::MaySenderLetIn() const
{
    return Alliance().DoesMemberHasAccess(AllianceManager::RoleAction::InviteMember, {}, 0, m_clan, m_senderId);
}

void ClanIncomingInviteDialog::OnJoin()
{
    if (!QX_ASSERT(m_clan, "Cant touch this"))
        return;
    // An open clan, or a sender with the right to invite, lets the player in directly; otherwise
    // he can just ask to join.
    const bool comesIn = m_clan->isOpen || MaySenderLetIn();
    // On failure the buttons stay on and the host is not told, so the player can try again.
    if (!(comesIn ? Alliance().AcceptInvite(m_clan) : Alliance().SendInviteRequest(m_clan)))
        return;
    TurnButtons(false);
    Run(m_joinCallback);
}

void ClanIncomingInviteDialog::OnReject()
{
    TurnButtons(false);
    // Goes before the callback, in which the host may replace m_clanId through SetData.
    Alliance().DeclineInvite(m_clanId);
    Run(m_rejectCallback);
}

// Does nothing until the server has answered. Passes on whether the sender could let the player
// in.
void ClanIncomingInviteDialog::OnClanInfo()
{
    if (m_clan)
        ClanInfoDialog::ShowClan(m_clan->id, false, MaySenderLetIn());
}

void ClanIncomingInviteDialog::OnBack()
{
    Run(m_backCallback);
}
