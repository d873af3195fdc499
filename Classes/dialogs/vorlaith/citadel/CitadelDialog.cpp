#include "dialogs/vorlaith/citadel/CitadelDialog.h"

#include "common/ccb/StackLayout.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/citadel/CitadelEvent.h"
#include "dialogs/vorlaith/citadel/CitadelGates.h"
#include "dialogs/vorlaith/citadel/CitadelGatesNoLvl.h"
#include "dialogs/vorlaith/citadel/CitadelMessage.h"
#include "dialogs/vorlaith/citadel/CitadelTabControl.h"
#include "dialogs/vorlaith/citadel/CitadelTournament.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/scene/Director.h"
#include "engine/text/Label.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/leagues/CitadelTournamentManager.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/village/BuildingManager.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

using namespace engine;
using utils::screen::GetOffset;

CCB_CLASS(CitadelDialog);

namespace
{
constexpr float c_ratingInterval = 10;
constexpr float c_contentWidth = 1467.7333f; // layout units
constexpr float c_timeGap = 3;

const CitadelTournamentData& GetTournamentData()
{
    return Sl::Get<CitadelTournamentManager>()->GetTournamentData();
}

template <class T>
CCBLayer* MakeWindow(const char* layout, bool push)
{
    T* dialog = push ? Dialogs().CreateUnlessCurrent<T>(layout) : Dialogs().Create<T>(layout);
    return push ? Dialogs().PushDialog(dialog, DialogAction::CloseCurrent) : dialog;
}

/// To the window of the player's clan, or to where he gets one.
void GoToClan()
{
    constexpr int c_ownClanTab = 2;
    Dialogs().CloseAllDialogs();
    ClanAction action;
    action.tab = c_ownClanTab;
    action.DoAction();
}
} // namespace

CitadelDialog::CitadelDialog() = default;
CitadelDialog::~CitadelDialog() = default;

CCBLayer* CitadelDialog::ShowDialog(int tab, bool push)
{
    if (Citadel().IsCitadelClosed())
        return MakeWindow<CitadelGatesClosed>("citadel_gates_closed.ccbi", push);
    if (Citadel().GetNeedCastleLevel() > Buildings().GetCastleLevel())
        return MakeWindow<CitadelGatesNoLvl>("citadel_gates_no_lvl.ccbi", push);
    auto* dialog = static_cast<CitadelDialog*>(MakeWindow<CitadelDialog>("citadel_common.ccbi", push));
    if (dialog)
        dialog->m_openTab = tab;
    return dialog;
}

void CitadelDialog::OnStarted()
{
    CreateTabs();
    ShowCountdown();
    SetIsDialog();
    FitToScreen();
    m_tournamentTab = ChooseTournamentScreen();
    if (m_tournamentTab != Tabs::Loading && m_tournamentTab != Tabs::Tournament)
        return;
    m_tournamentDataConnection =
        Sl::Get<CitadelTournamentManager>()->GetTournamentDataSignal().Connect([this] { SetTournamentData(); });
    m_ratingUpdater.Start(c_ratingInterval);
}

void CitadelDialog::OnAdded()
{
    if (m_openTab == c_gatesTab)
        SetTab(Tabs::Gates);
    else
        m_tabControl->EnableItem(c_tournamentTab);
    utils::sound::PlayOpenSound();
}

// Tabs

void CitadelDialog::CreateTabs()
{
    m_tabControl = CitadelTabControl::create();
    m_tabControl->setContentSize(m_nodeTop->contentSize());
    std::vector<TabItemInfo> tabs{{tr("T_PORTAL"), c_gatesTab, [this] {
                                       citadel::Report("tap_to_portal");
                                       SetTab(Tabs::Gates);
                                   }}};
    if (citadel::GetTourney())
        tabs.push_back({tr("T_TOURNEY"), c_tournamentTab, [this] {
                            citadel::Report("tap_to_tournament");
                            SetTab(m_tournamentTab);
                        }});
    m_tabControl->SetItems(tabs);
    m_tabControl->SetCheckDisabled([this] { return GatesOpening(); });
    Layout::AddAndAlignInParent(m_nodeTop.GetNode(), m_tabControl, Layout::VAlign::Top);
}

CitadelDialog::Tabs CitadelDialog::ChooseTournamentScreen() const
{
    if (!gc()->GetGameInfo().IsInClan())
        return Tabs::NeedAlliance;
    if (!Citadel().IsTourneyActive())
        return Sl::Get<CitadelTournamentManager>()->IsUnrewarded() ? Tabs::WaitRewards : Tabs::Prepare;
    const citadel::Tourney* tourney = citadel::GetTourney();
    if (!tourney)
        return Tabs::Prepare;
    const auto clan = gc()->GetGameInfo().GetClanInfo();
    if (!clan || clan->membersCount < tourney->allianceMinMembers)
        return Tabs::FewMembers;
    return GetTournamentData().allianceStars < tourney->allianceMinStars ? Tabs::Loading : Tabs::Tournament;
}

/// Screens are made once, and kept for the next time.
void CitadelDialog::SetTab(Tabs tab)
{
    m_nodeContent->removeAllChildren(false); // the fire at the gates goes on when they come back
    if (!m_tabScreens.contains(tab))
        if (Node* screen = CreateScreen(tab))
            m_tabScreens[tab] = screen;
    m_currentTab = tab;
    if (const auto screen = m_tabScreens.find(tab); screen != m_tabScreens.end())
        m_nodeContent->addChild(screen->second.get());
}

Node* CitadelDialog::CreateScreen(Tabs tab)
{
    const citadel::Tourney* tourney = citadel::GetTourney();
    switch (tab)
    {
    case Tabs::Gates: {
        auto* gates = Dialogs().Create<CitadelGates>("citadel_gates.ccbi");
        if (gates)
            gates->Unscale(m_frameScale);
        return gates;
    }
    case Tabs::Tournament:
        return Dialogs().Create<CitadelTournament>("citadel_tournament.ccbi");
    case Tabs::NeedAlliance:
        return CreateMessage(tr("T_NEED_ALLIANCE_FOR_TOURNAMENT"), "T_ALLIANCES");
    case Tabs::FewMembers:
        return CreateMessage(tr("T_ALLIANCES_TOURNAMENT_MEMBERS_INFO", tourney ? tourney->allianceMinMembers : 0),
                             "T_INVITE");
    case Tabs::FewStars:
        return Dialogs().Create<CitadelMessageStars>("citadel_message_stars.ccbi");
    case Tabs::Loading:
        return CreateLabel("T_LOADING");
    case Tabs::Prepare:
        return CreateLabel("T_PREPARE_CITADEL");
    case Tabs::WaitRewards:
        return CreateLabel("T_CITADEL_WAIT_FOR_REWARDS");
    default:
        return nullptr;
    }
}

Node* CitadelDialog::CreateMessage(const std::string& text, const char* buttonKey)
{
    CitadelMessage* message = CitadelMessage::Create();
    if (!message)
        return nullptr;
    message->SetText(text);
    message->SetButton(tr(buttonKey), GoToClan);
    return message->SetInternal();
}

Node* CitadelDialog::CreateLabel(const char* key) const
{
    auto* label = Label::createWithTTF(tr(key), c_titleFont, 40 * utils::GetResolutionScale());
    label->setPosition(contentSize().width / 2, contentSize().height / 2);
    label->setTextColor({254, 232, 70, 255});
    return label;
}

bool CitadelDialog::GatesOpening() const
{
    const auto screen = m_tabScreens.find(Tabs::Gates);
    const auto* gates = screen != m_tabScreens.end() ? dynamic_cast<CitadelGates*>(screen->second.get()) : nullptr;
    return gates && gates->GatesOpening();
}

void CitadelDialog::SetTournamentData()
{
    const citadel::Tourney* tourney = citadel::GetTourney();
    if (m_tournamentTab == Tabs::Loading)
    {
        const bool takesPart = tourney && GetTournamentData().allianceStars >= tourney->allianceMinStars;
        m_tournamentTab = takesPart ? Tabs::Tournament : Tabs::FewStars;
    }
    if (m_currentTab == Tabs::Loading)
        SetTab(m_tournamentTab);
    else if (m_currentTab == Tabs::Tournament)
        if (auto* page = dynamic_cast<CitadelTournament*>(m_tabScreens[Tabs::Tournament].get()))
            page->SetTournamentData();
}

// The time that is left

void CitadelDialog::ShowCountdown()
{
    UpdateLabel(m_labelEnd, tr("T_CITADEL_TIME_LEFT"));
    const EventScheduleInfo* event = Citadel().GetActiveTourneyPromo();
    m_nodeTimer->setVisible(event && event->IsActive() && gc()->GetTimeLeft(event->end) >= 1);
    if (!m_nodeTimer->isVisible())
        return;
    MakeRoomForCountdown();
    m_nodeTimer->setPositionY(m_nodeTimer->contentSize().height);
    m_nodeTimer->runAction(easeOut(MoveTo::create(0.3f, {m_nodeTimer->positionX(), 0}), 3));
    UpdateLabel(m_labelTime, "0");
    Countdown{.end = event->end, .onShow = [this] { AlignCountdown(); }}.Run(m_labelTime);
    m_closeSchedule.Schedule([this] { Close(); }, event->end + 1);
}

/// The tabs give way to the side when the countdown would lie on them.
void CitadelDialog::MakeRoomForCountdown()
{
    const float half = m_tabControl->contentSize().width / 2;
    const float unit = utils::GetResolutionScale();
    const float least =
        m_nodeTimerContainer->positionX() + m_nodeTimer->positionX() + m_nodeTimer->contentSize().width + half;
    const float most =
        m_nodeClose->positionX() + (m_closeButton->positionX() - m_closeButton->contentSize().width / 2) * unit - half;
    if (least < most && least >= m_nodeTop->positionX())
        m_nodeTop->setPositionX((least + most) / 2);
}

void CitadelDialog::AlignCountdown()
{
    Layout::StackLayoutFree row;
    row.SetRegularOffset(c_timeGap, 0);
    row.AddItems({m_spriteTime.GetNode(), m_labelTime.GetNode()});
    row.DoLayout();
    m_nodeTime->setContentSize(row.GetSize());
}

// The shape of the screen

/// On a very wide screen a frame holds the content together; on others it keeps clear of cut-outs.
void CitadelDialog::FitToScreen()
{
    const Size screen = Director::instance().visibleSize();
    const ScreenOffset& offset = GetOffset();
    const bool isInset = offset.state > 0;
    const float inset = isInset ? std::max({offset.zone0Depth, offset.zone1Depth, offset.minSideInset}) : 0;
    const float content = c_contentWidth * utils::GetResolutionScale();
    const float room = screen.width - 2 * inset;
    const bool isFramed = (isInset || content < room) && screen.width * 3 > screen.height * 4.2f;
    for (Node* part :
         std::initializer_list<Node*>{m_spriteFrame.GetNode(), m_layerLeft.GetNode(), m_layerRight.GetNode()})
        part->setVisible(isFramed);
    if (!isFramed)
    {
        AddTargetedDelegate(this);
        PrepareOrientationAdapter();
        return;
    }

    const float width = std::min(content, room);
    const float side = (screen.width - width) / 2;
    m_frameScale = width / screen.width;
    Size frame = m_spriteFrame->contentSize();
    frame.width += (width - screen.height * 4 / 3) / m_spriteFrame->scaleX();
    m_spriteFrame->setContentSize(frame);
    for (Node* part : std::initializer_list<Node*>{m_nodeTimerContainer.GetNode(), m_layerLeft.GetNode()})
        part->setPositionX(part->positionX() + side);
    for (Node* part : std::initializer_list<Node*>{m_nodeClose.GetNode(), m_layerRight.GetNode()})
        part->setPositionX(part->positionX() - side);
    AddDelegateWithClose(m_spriteFrame.GetNode());
}

void CitadelDialog::PrepareOrientationAdapter()
{
    const ScreenOffset& offset = GetOffset();
    if (offset.state <= 0 || m_orientationAdapter)
        return;
    m_orientationAdapter = GuiOrientationAdapter::Create();
    const auto shift = [&](bool isHit, float zone) { return std::max(isHit ? zone : 0, offset.minSideInset); };
    bool near = false;
    bool far = false;
    GuiOrientationAdapter::GetShiftsBool(m_nodeTimer.GetNode(), Orientation::Left, near, far);
    m_orientationAdapter->AddElementShift(m_nodeTimerContainer.GetNode(), {shift(near, offset.zone0Depth), 0},
                                          {shift(far, offset.zone1Depth), 0});
    GuiOrientationAdapter::GetShiftsBool(m_closeButton.GetNode(), Orientation::Right, near, far);
    m_orientationAdapter->AddElementShift(m_nodeClose.GetNode(), {-shift(near, offset.zone1Depth), 0},
                                          {-shift(far, offset.zone0Depth), 0});
    m_orientationAdapter->Update();
}

// Leaving

void CitadelDialog::OnClose()
{
    if (GatesOpening())
        return;
    citadel::Report("close");
    Close();
}

void CitadelDialog::onKeyBackPressed()
{
    OnClose();
}

void CitadelDialog::OnCloseInternal()
{
    utils::sound::PlayCloseSound();
}
