/*
 * Shows the crusade map's own gui: RSXCrusadeGuiLayer holds the labels, buttons, progress bars and
 * the popup that explains them, and CrusadeGuiLayer wraps it with touch listeners, the chat, the
 * notice of the crusade's end and the tutorial. The gui is filled by update methods that run once
 * on loading and again with the signals they are connected to. Touches go from the wrapper's
 * listener into the gui, which keeps one popup open for one touch. Tutorial steps arrive as
 * signals, may lock the touches for a while, and are stored as completed when the adviser's button
 * is pressed.
 */
#include "Crusade/scenes/CrusadeGuiLayer.h"

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/widgets/CrusadeAdviserDialog.h"
#include "Crusade/widgets/CrusadeGuiProgress.h"
#include "Crusade/widgets/CrusadeTextPopup.h"
#include "Crusade/windows/CrusadeLogDialog.h"
#include "Crusade/windows/CrusadeTourneyDialog.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/chat/ChatDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/input/Listener.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Director.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/PromoEvents.h"
#include "script/ScriptDialog.h"
#include "utils/TimeFormat.h"

using engine::Node;
using engine::Vec2;

namespace
{
constexpr const char* c_popupTimer = "UP";
constexpr float c_lockTime = 5.5f; // the camera's tour over the chests

void Loop(RSX::StateNode& node)
{
    // A running animation isn't started again. UpdateQuest calls this with each report of stars,
    // and the loop would jump back to its start each time.
    if (!node.IsPlaying())
        node.Play(0, RSX::StateNode::c_lastState, true, 30);
}
} // namespace

RSXCrusadeGuiLayer::RSXCrusadeGuiLayer()
{
    SFLI::FrameLoader::Instance().LoadFile("CrusadeGui_pkm.sfli");
}

RSXCrusadeGuiLayer* RSXCrusadeGuiLayer::CreateGui()
{
    auto* gui = Dialogs().CreateFromModel<RSXCrusadeGuiLayer>("Dialogs/Crusade/CrusadeGui.rsa", "CrusadeGui");
    if (gui)
        gui->setPosition(0, 0);
    return gui;
}

void RSXCrusadeGuiLayer::OnLoaded()
{
    if (!Voyage().IsActive())
        return;
    // The screen's width in the gui's own units: 1200 at scaleX 2 gives 600.
    const float width = engine::Director::instance().visibleSize().width / scaleX();
    m_nodeMiddle->setPositionX(width / 2);
    // Puts the button's right edge on the screen's edge, wherever its anchor is. With a width of
    // 1000, a button 100 wide and its anchor at 50, x is 950 and the button reaches from 900 to
    // 1000.
    m_button_OnQuest->setPositionX(width - m_button_OnQuest->contentSize().width +
                                   m_button_OnQuest->anchorInPoints().x);
    m_labelClan->SetEllipsize(true);
    UpdateLabel(m_labelName, gc()->GetGameInfo().GetVillageCaption());
    m_labelHome->SetText(tr("T_HOME"));

    // Connects first and then runs the method once, so the first filling and later changes take
    // the same path. The connections go into m_connections, which TutorHideAll clears.
    const auto update = [this](auto& signal, void (RSXCrusadeGuiLayer::*method)()) {
        m_connections.AddConnection(signal.Connect([=, this] { (this->*method)(); }));
        (this->*method)();
    };
    update(Voyage().GetStateConnection(), &RSXCrusadeGuiLayer::UpdateStars);
    update(Voyage().GetQuestStarsConnection(), &RSXCrusadeGuiLayer::UpdateQuest);
    update(Voyage().GetTopReceivedConnection(), &RSXCrusadeGuiLayer::UpdateClanInfo);
    update(Alliance().GetClanChangedConnection(), &RSXCrusadeGuiLayer::UpdateClanInfo);
    AddProgressBars();

    // Without messages there is nothing to open in the journal, so the rank button takes over its
    // place.
    if (Voyage().GetMessages().empty())
    {
        ShowButton(m_button_OnJournal, false);
        m_button_OnRank->setPosition(m_button_OnJournal->position());
    }
}

void RSXCrusadeGuiLayer::AddProgressBars()
{
    // Gives null when the bar can't be created, and the member then holds that null. Code that
    // uses the bars has to check them, as OnTouchStarted does.
    const auto add = [](Node& holder, int resourceId, CrusadeGuiProgress::Type type) {
        CrusadeGuiProgress* bar = CrusadeGuiProgress::CreateProgress();
        if (!bar)
            return bar;
        bar->setPosition(holder.anchorInPoints());
        holder.addChild(bar);
        bar->SetResource(resourceId, type);
        return bar;
    };
    m_progressTournament =
        add(*m_nodeProgress1, Voyage().GetTournamentResourceId(), CrusadeGuiProgress::Type::Resource);
    m_progressEnergy = add(*m_nodeProgress2, Voyage().GetEventEnergyResourceId(), CrusadeGuiProgress::Type::Energy);
}

// What it shows

void RSXCrusadeGuiLayer::UpdateStars()
{
    m_labelResourceStar->SetText(std::to_string(Voyage().GetAllStars()));
    // Side by side in the middle.
    const float star = m_spriteResourceStar->boundingBox().width;
    // The pair is centred on 0, with the text set first because its width counts. A star 40 wide
    // and a label 60 wide put the star at -50 and the label at -10.
    m_spriteResourceStar->setPositionX(-(star + m_labelResourceStar->boundingBox().width) / 2);
    m_labelResourceStar->setPositionX(m_spriteResourceStar->positionX() + star);
}

void RSXCrusadeGuiLayer::UpdateClanInfo()
{
    // Null outside a clan, without an active crusade, or when the clan's data isn't there; these
    // cases all hide the clan's parts.
    const std::shared_ptr<ClanInfo> clan =
        gc()->GetGameInfo().IsInClan() && Voyage().IsActive() ? gc()->GetGameInfo().GetClanInfo() : nullptr;
    m_labelClan->setVisible(bool(clan));
    m_nodeClanIcon->setVisible(bool(clan));
    const int icon = clan ? Voyage().GetCrusadeIcon() : 0;
    // An icon without a state of its own falls back to state 0: with 5 states, 1 to 4 are taken as
    // they are and 5 becomes 0.
    m_stateNodeRank->SetState(icon >= 1 && icon < m_stateNodeRank->GetStateCount() ? icon : 0);
    // The multiplier as whole percent above 1, with the fraction cut off: 1.25 gives 25. At 1.004
    // the result is 0, and the badge stays hidden.
    const int bonus = clan ? int(Voyage().GetMyTournamentMultiplier() * 100 - 100) : 0;
    m_spriteMultiplier->setVisible(bonus >= 1);
    m_labelMultiplier->setVisible(bonus >= 1);
    m_labelMultiplier->SetText("+" + std::to_string(bonus) + "%");
    if (!clan)
        return;
    m_labelClan->SetText(label::Escape(clan->title));
    // This method runs with each report, so the old icon has to go or the icons would pile up.
    m_nodeClanIcon->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodeClanIcon.GetNode(), clan->icon);
}

void RSXCrusadeGuiLayer::UpdateQuest()
{
    // A negative number means that there is no quest to show, and the button is hidden. Otherwise
    // 3 of 5 stars show as "3/5", and from 5 on the animations replace the text.
    const int stars = Voyage().GetQuestStars();
    ShowButton(m_button_OnQuest, stars >= 0);
    if (stars < 0)
        return;
    const int needed = CrusadeTable().GetDailyMaxStars();
    const bool isDone = stars >= needed;
    m_labelQuestStars->setVisible(!isDone);
    m_stateNodeGlow->setVisible(isDone);
    m_stateNodeParticles->setVisible(isDone);
    if (isDone)
    {
        for (RSX::StateNode* part :
             {m_stateNodeShell.GetNode(), m_stateNodeGlow.GetNode(), m_stateNodeParticles.GetNode()})
            Loop(*part);
        return;
    }
    m_labelQuestStars->SetText(std::to_string(stars) + "/" + std::to_string(needed));
    // A finished quest may be followed by an open one, so the shell's loop is stopped and set
    // back. The glow and the particles are merely hidden.
    m_stateNodeShell->Stop();
    m_stateNodeShell->SetState(0);
}

// The buttons

void RSXCrusadeGuiLayer::OnHome()
{
    Scenes().CrusadeToHome(nullptr);
}

void RSXCrusadeGuiLayer::OnJournal()
{
    CrusadeLogDialog::ShowDialog("");
}

void RSXCrusadeGuiLayer::OnRank()
{
    CrusadeTourneyDialog::Show();
}

void RSXCrusadeGuiLayer::OnQuest()
{
    ScriptDialog::ShowDialog("Dialogs/Crusade/CrusadeDailyQuestDialog.rsa", "CrusadeDailyQuestDialog");
}

// What it explains

bool RSXCrusadeGuiLayer::OnTouchStarted(engine::Touch* touch)
{
    // While a popup is open, a further touch only closes it. The false leaves that touch
    // unclaimed, so it can go on to what lies below.
    const bool isOpen = m_popupTouch != nullptr;
    HidePopup();
    if (isOpen)
        return false;
    // A bar that couldn't be created or whose place is hidden can't be touched.
    const auto isOn = [touch](const auto& place, const CrusadeGuiProgress* bar) {
        return bar && place->isVisible() && bar->IsTouchInside(touch);
    };
    if (isOn(m_nodeProgress1, m_progressTournament))
        ShowPopup(Crusade::ExplainTournament(), m_progressTournament->GetPopupPos(), true);
    else if (isOn(m_nodeProgress2, m_progressEnergy))
    {
        // Runs again each second while the popup is open, so the countdown goes on. A time that
        // has already passed shows as 0.
        const auto tell = [this](float) {
            const int64_t left = gc()->GetTimeLeft(Voyage().GetShopRefreshTime());
            m_popup->SetText(tr("T_CRUSADE_ENERGY_POPUP") + " " +
                             utils::timeFormat::formatTime(std::max<int64_t>(left, 0)));
        };
        // The empty text only opens the popup, since tell needs m_popup to exist. It is still null
        // when its creation failed.
        ShowPopup("", m_progressEnergy->GetPopupPos(), true);
        if (m_popup)
        {
            // The first text is set at once, not after the timer's first second. The popup is then
            // aligned again, because ShowPopup aligned it while it was empty.
            tell(0);
            m_popup->AlignInScreen();
            schedule(tell, c_popupTimer, 1);
        }
    }
    else if (m_nodeMiddle->isVisible() && IsTouched(m_spriteResourceStar.GetNode(), touch))
        ShowPopup(tr("T_STAR_DESCRIPTION"),
                  m_spriteResourceStar->toWorld(Vec2(m_spriteResourceStar->contentSize()) / 2), false);
    else
        return false;
    // Only compared later, to tell this finger from others. Returning true claims the touch, so
    // its end is reported to OnTouchEnded.
    m_popupTouch = touch;
    return true;
}

void RSXCrusadeGuiLayer::ShowPopup(const std::string& text, const Vec2& point, bool right)
{
    // Created with the first use and then kept. Showing and hiding is done on its parent,
    // m_nodeForPopup.
    if (!m_popup)
    {
        m_popup = CrusadeTextPopup::create();
        if (!m_popup)
            return;
        m_nodeForPopup->addChild(m_popup);
    }
    right ? m_popup->SetRight() : m_popup->SetLeft();
    m_popup->setPosition(m_nodeForPopup->toNode(point));
    m_popup->SetText(text);
    // Comes after the side, the position and the text, since these decide whether the popup
    // reaches over the screen's edge.
    m_popup->AlignInScreen();
    m_nodeForPopup->setVisible(true);
}

void RSXCrusadeGuiLayer::HidePopup()
{
    m_popupTouch = nullptr;
    m_nodeForPopup->setVisible(false);
    // Stops the energy countdown, which would otherwise go on writing into the popup after another
    // text has been put there.
    unschedule(c_popupTimer);
}

void RSXCrusadeGuiLayer::OnTouchEnded(const engine::Touch* touch)
{
    // Lifting another finger leaves the popup open.
    if (touch == m_popupTouch)
        HidePopup();
}

// For the tutorial and the screen

void RSXCrusadeGuiLayer::TutorHideAll()
{
    m_connections.ClearConnections(); // a late answer would show some of it again
    for (const auto& part : children())
        part->setVisible(false);
}

void RSXCrusadeGuiLayer::TutorAnimateShowHomeButton()
{
    // Set to 0 before the button becomes visible, so it doesn't flash in full size before it
    // grows.
    m_button_OnHome->setScale(0);
    m_button_OnHome->setVisible(true);
    m_button_OnHome->runAction(engine::easeElasticOut(engine::ScaleTo::create(1, 1), float(M_PI_4)));
}

void RSXCrusadeGuiLayer::PrepareOrientationAdapter(GuiOrientationAdapter& adapter)
{
    const float factor = 1 / scale();
    const float margin = factor * utils::screen::GetOffset().minSideInset / 2;
    // x and y are directions in margins: (1, -1) moves a node one margin to the right and one
    // down. At scale 0.5 a side inset of 40 gives a margin of 40.
    const auto move = [&](Node* node, float x, float y) { node->setPosition(node->position() + Vec2(x, y) * margin); };
    const auto avoid = [&](Node* node, float kept) {
        adapter.CheckAndAddElement(node, Orientation::Left, factor, kept);
    };
    move(m_nodeMyRank.GetNode(), 1, -1);
    avoid(m_nodeMyRank.GetNode(), margin);
    const std::vector<Node*> bars = {m_nodeProgress1.GetNode(), m_nodeProgress2.GetNode()};
    for (Node* bar : bars)
        move(bar, 0, -1);
    adapter.CheckAndAddElements(bars, Orientation::Left, factor);
    move(m_button_OnHome.GetNode(), 1, 1);
    avoid(m_button_OnHome.GetNode(), margin);
    for (Node* button : {m_button_OnJournal.GetNode(), m_button_OnRank.GetNode()})
    {
        move(button, 0, 1);
        avoid(button, 0);
    }
    move(m_button_OnQuest.GetNode(), 0, 1);
    bool hitLeft = false;
    bool hitRight = false;
    GuiOrientationAdapter::GetShiftsBool(m_stateNodeShell.GetNode(), Orientation::Right, hitLeft, hitRight);
    // Moves left by the zone's depth, but at least by the margin: with factor 1 and a margin of
    // 20, a depth of 60 gives -60 and a depth of 10 gives -20. A side that isn't hit gets no
    // shift.
    const auto shift = [&](bool hit, float depth) { return Vec2(hit ? -std::max(margin, depth * factor) : 0, 0); };
    if (hitLeft || hitRight)
        adapter.AddElementShift(m_button_OnQuest.GetNode(), shift(hitLeft, utils::screen::GetOffset().zone1Depth),
                                shift(hitRight, utils::screen::GetOffset().zone0Depth));
}

// The layer

CrusadeGuiLayer::CrusadeGuiLayer() = default;
CrusadeGuiLayer::~CrusadeGuiLayer() = default;

bool CrusadeGuiLayer::init()
{
    // The layer can't do without the gui, so init fails when it is missing. The chat may be
    // missing, and its uses are checked.
    m_hud = GuiLayerBase::init() ? RSXCrusadeGuiLayer::CreateGui() : nullptr;
    if (!m_hud)
        return false;
    addChild(m_hud);
    ListenForPopups();
    m_chat = ChatDialog::Create();
    if (m_chat)
    {
        addChild(m_chat);
        m_chat->HideFirst();
    }
    // Each open step adds one to the wait count. With both open it is 2, and OnTutor keeps
    // listening until both advisers have come.
    if (!Crusade::IsTutorStepCompleted(Crusade::MapIntro))
    {
        m_hud->TutorHideAll();
        if (m_chat)
            m_chat->setVisible(false);
        AwaitTutor();
    }
    if (!Crusade::IsTutorStepCompleted(Crusade::ToSkelet))
        AwaitTutor();
    m_promoConnection = IPromoEvents::Get().GetNotifySignal().Connect(
        [this](int, const std::string& promoType) { OnPromoEventNotify(promoType); });
    // Has to be read before the direct call below, which compares with it. That call catches a
    // crusade that is over already, and it follows the connection so that OnPromoEventNotify can
    // cut it.
    m_runStart = Crusade::GetRunStart();
    OnPromoEventNotify(PromoTypes::Crusade);
    return true;
}

void CrusadeGuiLayer::OnStarted()
{
    if (utils::screen::GetOffset().state < 1)
        return;
    m_orientationAdapter = GuiOrientationAdapter::Create();
    m_hud->PrepareOrientationAdapter(*m_orientationAdapter);
    m_orientationAdapter->Update();
}

bool CrusadeGuiLayer::GoBack()
{
    return m_chat && m_chat->GoBack();
}

void CrusadeGuiLayer::ListenForPopups()
{
    // The listener hangs on a node of its own above the gui, and swallows only the touches that
    // OnTouchStarted claims.
    Node* place = Node::create();
    addChild(place, 1);
    auto* listener = engine::OneByOneListener::create();
    listener->swallow = true;
    listener->began = [this](engine::Touch* touch, engine::Event*) { return m_hud->OnTouchStarted(touch); };
    listener->ended = [this](engine::Touch* touch, engine::Event*) { m_hud->OnTouchEnded(touch); };
    // A cancelled touch has to close the popup too, or it would stay open without its finger.
    listener->cancelled = listener->ended;
    engine::TouchDispatcher::instance().addWithNode(listener, place);
}

/// Tells it once.
void CrusadeGuiLayer::OnPromoEventNotify(const std::string& promoType)
{
    if (Crusade::CheckAndShowCrusadeEndedDialog(promoType, m_runStart))
        m_promoConnection.Disconnect();
}

// The tutorial

void CrusadeGuiLayer::AwaitTutor()
{
    // Only the first wait connects; a second connection isn't needed, as OnTutor handles both
    // steps.
    if (m_tutorWaitCount++ == 0)
        m_tutorConnection =
            Voyage().GetCrusadeTutorConnection().Connect(std::bind_front(&CrusadeGuiLayer::OnTutor, this));
}

void CrusadeGuiLayer::OnTutor(CrusadeTutorAction action)
{
    // Not one of the awaited steps, so it returns before the count goes down.
    if (action == CrusadeTutorAction::ZoomToRewards)
        return LockTouches(c_lockTime);
    if (action == CrusadeTutorAction::RewardsAdviser)
    {
        // The adviser may come before the lock's time is over, and its button has to be reachable.
        UnlockTouches();
        ShowTutorAdviser(action, "T_CRUSADE_TUTOR_MANY_REWARDS");
    }
    else if (action == CrusadeTutorAction::SkeletonAdviser)
        ShowTutorAdviser(action, "T_CRUSADE_TUTOR_TO_SKELET");
    else
        return;
    // With both steps open the count goes from 2 to 1 with the rewards and to 0 with the skeleton,
    // which ends the listening.
    if (--m_tutorWaitCount <= 0)
        m_tutorConnection.Disconnect();
}

void CrusadeGuiLayer::LockTouches(float time)
{
    // A second request neither adds another lock nor makes the first one last longer.
    if (m_tutorLockNode)
        return;
    m_tutorLockNode = Node::create();
    addChild(m_tutorLockNode, 2);
    auto* listener = engine::OneByOneListener::create();
    listener->swallow = true;
    // Claims every touch it is offered, and swallow keeps it from the listeners below.
    listener->began = [](engine::Touch*, engine::Event*) { return true; };
    engine::TouchDispatcher::instance().addWithNode(listener, m_tutorLockNode);
    // Ends the lock even when no adviser comes. If UnlockTouches has run before, this finds null
    // and does nothing.
    scheduleOnce([this](float) { UnlockTouches(); }, time, "TutorLock");
}

void CrusadeGuiLayer::UnlockTouches()
{
    if (Node* lock = std::exchange(m_tutorLockNode, nullptr))
        lock->removeFromParent();
}

void CrusadeGuiLayer::ShowTutorAdviser(CrusadeTutorAction action, const char* text)
{
    // The action is captured by value, since the button is pressed after this method has returned.
    CrusadeAdviserDialog::Show(
        tr(text), tr("T_CRUSADE_TUTOR_NEXT"), [=, this] { OnAdviserButtonPressed(action); }, false);
}

void CrusadeGuiLayer::OnAdviserButtonPressed(CrusadeTutorAction action)
{
    if (action == CrusadeTutorAction::SkeletonAdviser)
    {
        Voyage().CallCrusadeTutor(CrusadeTutorAction::SelectSkeleton);
        Crusade::SetTutorStepCompleted(Crusade::ToSkelet, true);
        return;
    }
    // Stored only now, with the press: whoever leaves before it finds the step still open in the
    // next init, and the intro waits again.
    Crusade::SetTutorStepCompleted(Crusade::MapIntro, true);
    Voyage().CallCrusadeTutor(CrusadeTutorAction::RewardsAdviserDone);
    // TutorHideAll has hidden the gui's parts for this step; this brings back the way home.
    m_hud->TutorAnimateShowHomeButton();
}
