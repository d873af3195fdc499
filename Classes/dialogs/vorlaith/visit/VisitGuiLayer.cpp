/*
 * Shows whom the player visits and lets him act on it. SetUserInfo fills the labels and chooses
 * the alliance panel, while a signal about a selected building leads to ShowPopupMenu, which swaps
 * the menu. The menu gets the map when it is made, so SetMap has to come before a building is
 * selected. The buttons pass their work to the managers and dialogs, using the user and perks kept
 * here; the perks dialog also opens when its comparison signal fires.
 */
#include "dialogs/vorlaith/visit/VisitGuiLayer.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/leagues/RatingsDialog.h"
#include "dialogs/vorlaith/menus/GuiMenuBasic.h"
#include "dialogs/vorlaith/perks/PerksDialog.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/player/UserInfo.h"
#include "utils/EventBus.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

using namespace engine;

CCB_CLASS(VisitGuiLayer);

namespace
{
// Moves relative to the present position, so repeated calls add up.
void Shift(const CCBMember<Node>& group, float x, float y)
{
    group->setPosition(group->position() + Vec2(x, y));
}

/// Of another player's building: its title and information.
class VisitGuiMenu final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendInfo(const GameBuilding&) override { AddInfoButton(false, false); }
    // These overrides are empty so that the base class adds no such buttons for a building that
    // belongs to somebody else.
    void AppendUpgrade(const GameBuilding&) override {}
    void AppendConsumable(const GameBuilding&) override {}
    void AppendAdvertise(const GameBuilding&) override {}
};
} // namespace

std::unique_ptr<IGuiMenu> VisitGuiLayerMenus::CreatePtr(const GameBuilding& building,
                                                        std::shared_ptr<GameCore::Map> map)
{
    auto menu = std::make_unique<VisitGuiMenu>(building);
    menu->SetMap(std::move(map));
    // Fill is called on the finished object, because a constructor of the base couldn't reach the
    // overrides above.
    menu->Fill(building);
    return menu;
}

bool VisitGuiLayerMenus::Leave(const IGuiMenu* menu)
{
    if (menu)
        EventBus::Instance()->m_selectBuilding.Call(nullptr);
    // The call may have destroyed the menu by now, so the pointer is only tested and not followed.
    return menu;
}

// Both are defined here because the header only declares GuiOrientationAdapter, and a unique_ptr
// needs the full type to delete it.
VisitGuiLayer::VisitGuiLayer() = default;
VisitGuiLayer::~VisitGuiLayer() = default;

void VisitGuiLayer::OnLoaded()
{
    // Both alliance panels stay hidden until SetUserInfo knows the user.
    ShowPanel(Panel::None);
    m_perksConnection = Perks().GetPerksCompareSignal().Connect([this] { OnPerks("visit_bubble"); });
    PrepareOrientationAdapter();
}

void VisitGuiLayer::OnAdded()
{
    // Connected only while the layer is on the stage: OnRemoved drops it. The perks connection
    // lasts as long as the layer.
    m_popupConnection = Sl::Get<GuiSignals>()->m_showPopupMenu.Connect(
        [this](const GameBuilding* building) { ShowPopupMenu(building); });
}

void VisitGuiLayer::PrepareOrientationAdapter()
{
    const ScreenOffset& offset = utils::screen::GetOffset();
    if (offset.state < 1)
        return;
    const float corner = offset.minSideInset;
    // The deepest of both zones and the corner inset, used on both sides so that the layout stays
    // symmetrical. With zones of 90 and 0 and an inset of 30, the side is 90; without zones it is
    // 30, and the two info groups still move by 2 * 30 = 60.
    const float side = std::max({offset.zone0Depth, offset.zone1Depth, corner});
    Shift(m_nodeBottomLeft, side, corner);
    Shift(m_nodeBottomRight, -side, corner);
    Shift(m_nodeVillageInfo, std::max(side, 2 * corner), 0);
    Shift(m_nodePvp, -std::max(side, 2 * corner), 0);
    Shift(m_nodeBottom, 0, std::max(offset.bottomInset, corner));
    Shift(m_nodeHolderMenu, 0, std::max(offset.bottomInset, corner));

    bool inZone0 = false;
    bool inZone1 = false;
    // The perks node gets a shift for a zone only if its button lies in that zone. The adapter
    // keeps one shift for each, and Update applies them at once.
    GuiOrientationAdapter::GetShiftsBool(m_buttonPerks.GetNode(), Orientation::Left, inZone0, inZone1);
    m_orientationAdapter = GuiOrientationAdapter::Create();
    m_orientationAdapter->AddElementShift(m_nodePerks.GetNode(), {inZone0 ? offset.zone0Depth : 0, 0},
                                          {inZone1 ? offset.zone1Depth : 0, 0});
    m_orientationAdapter->Update();
}

void VisitGuiLayer::SetUserInfo(std::shared_ptr<UserInfo> user)
{
    m_user = std::move(user);
    // Runs for a null user as well, which hides both panels; the labels then keep their texts.
    ShowPanel(ChoosePanel());
    if (!m_user)
        return;
    UpdateLabel(m_pvpLabel, FormatGrouped(m_user->pvpScore));
    UpdateLabel(m_nameLabel, m_user->villageCaption);
    UpdateLabel(m_clanNameLabel, m_user->allianceTitle);
    AddClanIcon(m_clanIconSprite.GetNode(), m_user->allianceIcon, true);
    if (m_user->allianceTitle.empty()) // the name has both lines for itself
        m_nameLabel->setPositionY(m_nameLabel->parent()->contentSize().height / 2);
    UpdateLeagueIcon(m_user->leagueTypeId);
}

void VisitGuiLayer::UpdateLeagueIcon(int leagueTypeId)
{
    m_nodeForLeague->removeAllChildren();
    if (Sprite* icon = Leagues().GetLeagueSmallIcon(leagueTypeId))
        utils::image::StretchIntoNode(m_nodeForLeague.GetNode(), icon);
}

// Replaces the menu as a whole. The old nodes leave the holder before the assignment destroys
// their menu, and the bottom group gives way while a building is selected. Show gets this layer as
// its presenter, whose ShowMenu attaches the menu to the holder.
void VisitGuiLayer::ShowPopupMenu(const GameBuilding* building)
{
    m_nodeHolderMenu->removeAllChildren();
    m_nodeBottom->setVisible(!building);
    m_menu = building ? VisitGuiLayerMenus::CreatePtr(*building, m_map) : nullptr;
    if (m_menu)
        m_menu->Show(*this);
}

void VisitGuiLayer::OnHomeButton()
{
    SoundHelper::GetDension()->PlaySound("sound/popup_close.mp3");
    Scenes().TransitToHome(false, false, true);
}

void VisitGuiLayer::OnRatingButton()
{
    RatingsDialog::ShowDialog("visitGuiButton");
}

void VisitGuiLayer::OnMenuPerks()
{
    OnPerks("visit_menu");
}

void VisitGuiLayer::OnPerks(const char* source)
{
    if (m_user)
        PerksDialog::ShowCompareDialog(source, m_user->villageCaption, m_user->id, m_perks);
}

// The alliance. After one decision no panel comes back during this visit.

VisitGuiLayer::Panel VisitGuiLayer::ChoosePanel() const
{
    // A pending request wins over an invitation. To invite, the visitor needs an alliance with a
    // title and the right to do so, and the user must have none.
    if (!m_user)
        return Panel::None;
    if (Alliance().GetAllianceRequestMap().contains(m_user->id))
        return Panel::LetIn;
    const std::shared_ptr<ClanInfo> own = gc()->GetGameInfo().GetClanInfo();
    const bool mayInvite =
        own && !own->title.empty() && Alliance().DoesMemberHasAccess(AllianceManager::RoleAction::BegPlayerToEnter);
    return mayInvite && m_user->allianceTitle.empty() ? Panel::Invite : Panel::None;
}

void VisitGuiLayer::ShowPanel(Panel panel)
{
    m_nodeLetIn->setVisible(panel == Panel::LetIn);
    m_nodeInvite->setVisible(panel == Panel::Invite);
    // The clan info is used without a test, which relies on ChoosePanel: it gives Invite only when
    // that info exists.
    if (panel == Panel::Invite)
        AddClanIcon(m_nodeClanIcon.GetNode(), gc()->GetGameInfo().GetClanInfo()->icon, false);
}

/// The player is told why not.
bool VisitGuiLayer::MayJoin()
{
    // Connected before the check and dropped on return, so a reason reaches the player from this
    // check alone.
    const ScopedConnection refusal =
        Alliance().GetJoinErrorSignal().Connect([this](const std::string& reason) { AddNotification(reason); });
    return Alliance().CheckAllianceSutable(gc()->GetGameInfo().GetClanInfo().get(), m_user.get());
}

void VisitGuiLayer::OnInviteButton()
{
    // A refusal leaves the panel up, so the player can try again. The user exists here, since the
    // panels are shown only for one.
    if (!MayJoin())
        return;
    ShowPanel(Panel::None);
    Alliance().SendInvite({m_user->id});
}

void VisitGuiLayer::OnAcceptButton()
{
    if (!MayJoin())
        return;
    ShowPanel(Panel::None);
    Alliance().AcceptAllianceRequest(m_user->id);
}

void VisitGuiLayer::OnDeclineButton()
{
    // Declining needs no check of whether he may join.
    ShowPanel(Panel::None);
    Alliance().DeclineAllianceRequest(m_user->id);
}
