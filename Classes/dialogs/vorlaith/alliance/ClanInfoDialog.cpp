/*
 * Runs the card of one clan: loads its record, shows it with the members, and carries out joining,
 * leaving and the way to the settings. ShowClan sets the clan's id before the dialog is pushed; a
 * page keeps the defaults and takes the player's own id in OnAdded. From there the card either
 * waits or asks for the record, and the answer comes by signal into SetClanInfo, which fills
 * buttons, head and list together. Later changes of the player's own clan reach the same method
 * through OnClanChanged. m_record tells how far loading has got, so that a card asks only once.
 */
#include "dialogs/vorlaith/alliance/ClanInfoDialog.h"

#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/alliance/ClanSettingsDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/ListPlace.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/system/SmallDialog.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/BuildingManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

CCB_CLASS(ClanLockTooltip);
CCB_CLASS(ClanInfoDialog);

using std::to_string;

namespace
{
bool MayEdit()
{
    return Alliance().DoesMemberHasAccess(AllianceManager::RoleAction::Modify);
}

// Shifts `right` until its box starts 6 scaled units behind the box of `left`. It moves by the
// difference between the boxes, so the anchor of `right` doesn't matter. At scale 1, with `left`
// at 10 and 50 wide and the box of `right` at 40, the shift is 10 + 50 + 6 - 40 = 26. Texts must
// be set before, as they decide the widths.
void PlaceAfter(const auto& left, const auto& right)
{
    const engine::Rect before = left->boundingBox();
    const float shift = before.x + before.width + 6 * utils::GetResolutionScale() - right->boundingBox().x;
    right->setPositionX(right->positionX() + shift);
}

/// Whoever leaves during the battle for the citadel loses what he has won in it.
bool IsCitadelAtStake()
{
    const CitadelManager& citadel = Citadel();
    return citadel.IsTourneyActive() && Buildings().GetCastleLevel() >= citadel.GetNeedCastleLevel();
}
} // namespace

void ClanLockTooltip::OnLoaded()
{
    TooltipPopup::OnLoaded();
    m_labelHint->setString(tr("T_CLAN_LOCKED_TOOLTIP"));
}

// The base also wants to know what to do with the touched point; here that is settled as ShowAt,
// so callers pass only the node.
void ClanLockTooltip::AddTooptipNode(engine::Node* node, bool swallow)
{
    TooltipPopup::AddTooptipNode(node, swallow, [this](const engine::Vec2& point) { ShowAt(point); });
}

ClanInfoDialog* ClanInfoDialog::ShowClan(int64_t clanId, bool closeCurrent, bool invited)
{
    auto* dialog = Dialogs().CreateUnlessCurrent<ClanInfoDialog>("clan_info_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->StandAlone();
    // The defaults describe the player's own page with id 0, so these three must be replaced
    // before OnAdded reads them. Ownership follows from the ids: the player's own clan, picked
    // from a list, gets its own caption and the leave button too.
    dialog->m_clanId = clanId;
    dialog->m_isInvited = invited;
    dialog->m_isOwn = clanId == gc()->GetGameInfo().GetAllianceId();
    return Dialogs().PushDialog(dialog, closeCurrent ? DialogAction::CloseCurrent : DialogAction::None);
}

void ClanInfoDialog::OnLoaded()
{
    UpdateLabel(m_labelSettings, tr("T_ALLIANCE_EDITOR"));
    UpdateLabel(m_labelLeave, tr("T_ALLIANCE_LEAVE"));
    m_labelHeader->setString(tr("T_ALLIANCE_JOIN_CONDITION"));
    m_labelMembersText->setString(tr("T_ALLIANCE_MEMBERS") + ":");
    m_labelBdText->setString(tr("T_MORALE") + ":");
    m_labelHelp->setString(tr("T_CLAN_MEMBERS_BROTHERHOOD_HELP"));
    m_labelStars->setString(tr("T_CLAN_MEMBERS_STARS_WEEKLY"));
    m_labelExp->setString(tr("T_CLAN_MEMBERS_PVP_SCORE"));

    // The answer itself is ignored: the buttons are worked out afresh from the present state.
    // m_clan is set only on the card of a foreign clan, so the player's own page does nothing
    // here.
    m_joinAnswered = Alliance().GetAcceptInviteSignal().Connect([this](bool) {
        if (m_clan)
            AdjustButtons(*m_clan);
    });
    m_joinError = Alliance().GetJoinErrorSignal().Connect(ShowJoinError);
    // A new role can change the settings button and the members' rows, so it takes the same way as
    // a changed clan.
    m_roleChanged =
        Alliance().GetMemberRoleChangedSignal().Connect([this](const std::string&, int) { OnClanChanged(); });
    m_clanChanged = Alliance().GetClanChangedConnection().Connect([this] { OnClanChanged(); });

    m_ccbClanLockTooltip->SetBasePosition({1, 0.5f});
    m_ccbClanLockTooltip->AddTooptipNode(m_spriteLocked.GetNode(), true);
}

void ClanInfoDialog::OnAdded()
{
    m_labelCaption->setString(tr(m_isOwn ? "T_SELF_ALLIANCE" : "T_BROTHERHOOD"));
    if (m_isOwn)
        m_clanId = gc()->GetGameInfo().GetAllianceId(); // 0 until a new one is known
    // No request goes out in this state; the text stays until OnClanChanged brings the clan. A
    // card that already shows its record is left as it is when added again.
    if (m_isOwn && Alliance().IsClanLocked() && !gc()->GetGameInfo().IsInClan())
        ShowWaiting("T_ONE_MOMENT_PLS");
    else if (m_record != Record::Shown)
        RequestClan();
}

void ClanInfoDialog::ShowWaiting(const char* text)
{
    m_nodeHead->setVisible(false);
    m_nodeScroll->setVisible(false);
    m_labelLoading->setVisible(true);
    m_labelLoading->setString(tr(text));
}

void ClanInfoDialog::RequestClan()
{
    ShowWaiting("T_LOADING");
    // With a request under way only the waiting text is put back, and its answer is still awaited.
    if (m_record != Record::Missing)
        return;
    m_record = Record::Requested;
    // Connected before the request is sent, so that an answer can't come too early. The signal
    // serves all cards, hence the comparison of ids; a record with id 0 stands for a clan that no
    // longer exists.
    m_gotClan = Alliance().GetAllianceInfoSignal().Connect([this](const std::shared_ptr<ClanInfo>& clan) {
        if (clan && clan->id == m_clanId)
            SetClanInfo(clan);
        else if (clan && clan->id == 0 && m_record == Record::Requested) // else another card has asked
            ShowWaiting("T_ALLIANCE_WAS_DESTROYED");
    });
    Alliance().GetAllianceInfo(m_clanId);
}

void ClanInfoDialog::OnClanChanged()
{
    const std::shared_ptr<ClanInfo> own = gc()->GetGameInfo().SortClanInfoByPvpScore();
    // A window about the player's own clan has nothing left to show without one and closes; a page
    // doesn't close itself.
    if (m_isOwn && !own && IsWindow())
        return Close();
    // The second condition serves a card opened on a foreign clan which the player has joined
    // since.
    if (m_isOwn || (own && own->id == m_clanId))
        SetClanInfo(own);
}

void ClanInfoDialog::SetClanInfo(std::shared_ptr<const ClanInfo> clan)
{
    m_record = Record::Shown;
    m_spriteLocked->setVisible(clan && !clan->isOpen);
    m_labelLoading->setVisible(false);
    if (!clan)
        return;
    // Kept for OnButtonJoin and for the answer to a request, which matter only with a foreign
    // clan.
    if (!m_isOwn)
        m_clan = clan;
    AdjustButtons(*clan);
    AdjustClanInfo(*clan);
    ShowMembers(clan);
    // What ShowWaiting has hidden comes back last, when everything in it is filled.
    m_nodeScroll->setVisible(true);
    m_nodeHead->setVisible(true);
}

void ClanInfoDialog::ShowMembers(std::shared_ptr<const ClanInfo> clan)
{
    ClanMemberItemContainer& members = *m_members.GetContainer();
    // The container must have the clan and the parent before the table is made or reloaded, since
    // the rows read both. The table is made with the first record and reused for later ones.
    members.SetInfo(std::move(clan));
    members.SetParent(this);
    if (m_table)
        ReloadInPlace(*m_table);
    else
        m_table = m_members.AddTable(m_nodeScroll.GetNode());
}

void ClanInfoDialog::AdjustButtons(const ClanInfo& clan)
{
    const GameInfo& player = gc()->GetGameInfo();
    // Not the same as m_isOwn, which stays as it was when the card was opened. After a stranger
    // has joined from this card, isMember is true and m_isOwn false, so both joining and leaving
    // are hidden.
    const bool isMember = player.IsInClan() && player.GetAllianceId() == clan.id;
    m_nodeSettings->setVisible(isMember && MayEdit());
    m_nodeLeave->setVisible(isMember && m_isOwn);
    m_nodeJoin->setVisible(!m_isOwn && !isMember);
    if (!m_isOwn)
        AdjustJoinButton(clan);
}

void ClanInfoDialog::AdjustJoinButton(const ClanInfo& clan)
{
    // Means any clan here, not just the one on the card.
    const bool isMember = gc()->GetGameInfo().IsInClan(); // whoever has founded it may have no hall
    if (isMember)
        renderGrey(m_buttonJoin->currentBackground()); // it still says why
    const bool hasHall = Buildings().IsClanAvailable();
    const bool mayAsk = hasHall && !Alliance().IsRequestToAlliSent(clan.id);
    m_buttonJoin->setVisible(mayAsk);
    m_labelAsked->setVisible(!mayAsk);
    // Seen only when the button is hidden. With a hall the reason must then be a request already
    // sent; without one it depends on whether the player is in a clan.
    m_labelAsked->setString(tr(hasHall    ? "T_INVITE_ALREADY_SEND"
                               : isMember ? "T_ALREADY_HAS_ALLIANCE"
                                          : "T_CLAN_HALL_TO_JOIN"));
    UpdateLabel(m_labelJoin, tr(clan.isOpen || m_isInvited ? "T_TO_JOIN" : "T_ALLIANCE_JOIN"));
}

void ClanInfoDialog::AdjustClanInfo(const ClanInfo& clan)
{
    m_labelName->setString(clan.title);
    m_labelMembersCount->setString(to_string(clan.membersCount) + "/" +
                                   to_string(Alliance().GetAllianceMembersLimit()));
    m_labelBD->setString(FormatGrouped(clan.pvpScore));
    // Placed only now that the texts have their widths. The icon must move before the score, which
    // is placed behind it.
    PlaceAfter(m_labelMembersText, m_labelMembersCount);
    PlaceAfter(m_labelBdText, m_spriteClanBD);
    PlaceAfter(m_spriteClanBD, m_labelBD);
    m_labelDescription->setString(clan.description);
    m_labelHeaderScore->setString(FormatGrouped(clan.minPvpScore));
    AddClanIcon(m_nodeIcon.GetNode(), clan.icon, false);
}

void ClanInfoDialog::OnButtonJoin()
{
    if (gc()->GetGameInfo().IsInClan())
        return gc()->AddNotification(tr("T_ALREADY_HAS_ALLIANCE"));
    if (!m_clan)
        return;
    // An open clan or an invitation lets the player in at once; otherwise he only sends a request.
    const bool comesIn = m_clan->isOpen || m_isInvited;
    const bool sent = m_isInvited ? Alliance().AcceptInvite(m_clan) : Alliance().SendInviteRequest(m_clan);
    // Comes after sending, so that a request just made replaces the button with its text. In that
    // case the card stays open; the dialogs close only for a player who comes in.
    AdjustButtons(*m_clan);
    if (sent && comesIn)
        Dialogs().CloseAllDialogs();
}

void ClanInfoDialog::OnButtonLeave()
{
    const auto own = gc()->GetGameInfo().GetClanInfo();
    // An owner who is alone has nobody to hand the clan to; he gets the line about the last member
    // instead.
    const bool handsOver = Alliance().IsOwner() && own && own->members.size() > 1;
    const std::string key = handsOver ? "T_LEAVE_BROTHERHOOD_LEADER" : "T_LEAVE_BROTHERHOOD";
    // Each of the two keys needs a twin with this ending: an owner among five members, with the
    // citadel at stake, gets T_LEAVE_BROTHERHOOD_LEADER_CITADEL_ON.
    std::string message = tr(IsCitadelAtStake() ? key + "_CITADEL_ON" : key) + "\n";
    if (own && own->members.size() == 1)
        message += tr("T_LEAVE_LAST_MEMBER") + "\n";
    message += tr("T_LEAVE_PAUSE", utils::timeFormat::formatTime(Alliance().GetPauseAfterLeaving()));
    Question{.title = tr("T_ALLIANCE_LEAVE"),
             .message = message,
             .yes = tr("T_ALLIANCE_LEAVE"),
             .destroys = true,
             .onYes =
                 [] {
                     // Closes this card as well; the action captures nothing, so it doesn't need
                     // the card for the step that follows.
                     Dialogs().CloseAllDialogs();
                     Alliance().AllianceLeave();
                 }}
        .Ask();
}

void ClanInfoDialog::OnButtonSettings()
{
    if (m_isOwn && MayEdit())
        ClanSettingsDialog::ShowDialog();
}

void ClanInfoDialog::ShowJoinError(const std::string& reason)
{
    if (!Dialogs().IsCurrent<SmallDialog>())
        Tell(reason);
}
