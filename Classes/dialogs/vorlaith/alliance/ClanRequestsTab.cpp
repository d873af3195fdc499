/*
 * Lists those who ask to join the player's clan and lets him answer them. The container copies the
 * requests from the alliance manager, and ReloadRequests passes them to the table and picks the
 * caption or the text for an empty list. That happens whenever the tab is added or the requests
 * signal fires. A tap on a row opens a bubble whose buttons act on the user's id; the answers go
 * to the manager and don't touch the list themselves.
 */
#include "dialogs/vorlaith/alliance/ClanRequestsTab.h"

#include "dialogs/vorlaith/alliance/ClanDialog.h"
#include "dialogs/vorlaith/alliance/ClanInfoDialog.h"
#include "dialogs/vorlaith/framework/ListPlace.h"
#include "dialogs/vorlaith/perks/PerksDialog.h"
#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

#include <algorithm>

CCB_CLASS(ClanRequestItem);
CCB_CLASS(ClanRequestsTab);

using std::to_string;

namespace
{
/// Somebody else may have answered him meanwhile. A refusal leaves the bubble open.
void Accept(const std::string& userId)
{
    const auto& requests = Alliance().GetAllianceRequestMap();
    const auto request = requests.find(userId);
    // Three ways on: a request that is gone just closes the bubble, an unsuitable one returns
    // here, and a suitable one is accepted below.
    if (request != requests.end() &&
        !Alliance().CheckAllianceSutable(gc()->GetGameInfo().GetClanInfo().get(), &request->second))
        return;
    if (request != requests.end())
        Alliance().AcceptAllianceRequest(userId);
    // Must stay last, as userId refers to the copy held by the button's own action.
    ButtonPopup::Remove();
}

void Decline(const std::string& userId)
{
    Alliance().DeclineAllianceRequest(userId);
    ButtonPopup::Remove();
}
} // namespace

void ClanRequestContainer::Reload()
{
    m_users.clear();
    for (const auto& [userId, user] : Alliance().GetAllianceRequestMap())
        m_users.push_back(user);
    // Lowest score first: 300, 100, 200 become 100, 200, 300. Equal scores keep the order of the
    // map.
    std::ranges::stable_sort(m_users, {}, &ClanMemberInfo::pvpScore);
}

void ClanRequestItem::SetData(std::shared_ptr<ClanRequestContainer> container, int64_t index)
{
    const ClanMemberInfo& user = container->GetUser(index);
    m_parent = container->GetParent();
    m_userId = user.id;
    m_labelIndex->setString(to_string(index + 1) + ".");
    m_labelVillage->setString(user.villageCaption);
    m_labelScore->setString(FormatGrouped(user.pvpScore));
}

void ClanRequestItem::Touched()
{
    // Copies, so that the buttons keep to this user even if the row is filled with another one
    // while the bubble is open.
    const std::string userId = m_userId;
    const std::string name = m_labelVillage->string();
    ButtonPopup* popup =
        ButtonPopup::Create({{ButtonPopup::GlamBrown, tr("M_VISIT"), [=] { Scenes().VisitVillage(userId); }},
                             {ButtonPopup::GlamBrown, tr("T_PERK_BONUS"),
                              [=] { PerksDialog::ShowCompareDialog("brotherhood", name, userId, {}); }},
                             {ButtonPopup::GlamBrown, tr("M_ACCEPT"), [=] { Accept(userId); }},
                             {ButtonPopup::GlamRed, tr("T_DENY"), [=] { Decline(userId); }}});
    if (!popup)
        return;
    popup->setPosition(m_parent->toNode(toWorld(engine::Vec2(contentSize()) / 2)));
    m_parent->addChild(popup);
}

void ClanRequestsTab::OnLoaded()
{
    m_labelNoMessages->setString(tr("T_CLAN_ENTER_REQUESTS_VERBOSE"));
    m_labelCaption->setString(tr("T_ALLIANCE_ACCEPT_NEW_MEMBERS"));
    // Set before the table is made, since each row takes its parent from the container when
    // filled, and needs it to place the bubble.
    m_requests.GetContainer()->SetParent(this);
    m_table = m_requests.AddTable(m_nodeRequests.GetNode());
    m_requestsChanged = Alliance().GetRequestsSignal().Connect([this] { ReloadRequests(); });
    m_joinError = Alliance().GetJoinErrorSignal().Connect(ClanInfoDialog::ShowJoinError);
}

void ClanRequestsTab::OnAdded()
{
    ClanDialog::ReportTab("clan_requests");
    ReloadRequests();
}

void ClanRequestsTab::ReloadRequests()
{
    ClanRequestContainer& requests = *m_requests.GetContainer();
    requests.Reload();
    // Comes after the container has its new list, from which the rows are filled.
    ReloadInPlace(*m_table);
    m_nodeNoMessages->setVisible(requests.GetSize() == 0);
    m_labelCaption->setVisible(requests.GetSize() > 0);
}
