#include "dialogs/vorlaith/battle/BattleGuiLayer.h"

#include "Crusade/raid/CrusadeBattleDeployPane.h"
#include "Crusade/raid/CrusadeGuiBottomRight.h"
#include "Crusade/raid/CrusadeGuiParticipants.h"
#include "battle_logic/BattleManager.h"
#include "common/engine_extras/DialogAtlasLoader.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Assert.h"
#include "common/utils/Schedule.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/battle/BattleGuiBottomRight.h"
#include "dialogs/vorlaith/battle/BattleGuiDeployItemsPane.h"
#include "dialogs/vorlaith/battle/BattleGuiParticipants.h"
#include "dialogs/vorlaith/battle/FinishBattleDialog.h"
#include "dialogs/vorlaith/battle/SpellAimGui.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/input/Listener.h"
#include "engine/scene/Director.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/InfoWindowsManager.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "haxe/BattleResult.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "network/GameProtocol.h"
#include "utils/Localization.h"
#include "utils/TimeFormat.h"

#include "schemas/spells_generated.h"

#include <algorithm>

using namespace engine;

CCB_CLASS(BattleGuiLayer);

namespace
{
constexpr float c_networkCheckInterval = 2; // seconds

/// Darkens the corners of a replay.
void AddShading(Node& layer)
{
    const Size window = Director::instance().winSize();
    for (const Vec2& corner : {Vec2(0, 1), Vec2(1, 1), Vec2(0, 0), Vec2(1, 0)})
    {
        Sprite* shade = utils::image::CreateSpriteWithId("repeat_shading.png");
        if (!shade)
            continue;
        shade->setScale(utils::GetResolutionScale());
        shade->setAnchor(corner);
        shade->setFlippedX(corner.x == 1);
        shade->setFlippedY(corner.y == 0);
        shade->setPosition(corner.x * window.width, corner.y * window.height);
        layer.addChild(shade);
    }
}
} // namespace

BattleGuiLayer* BattleGuiLayer::Create()
{
    return Dialogs().Create<BattleGuiLayer>("battle_menu.ccbi");
}

BattleGuiLayer::BattleGuiLayer() = default;
BattleGuiLayer::~BattleGuiLayer() = default;

void BattleGuiLayer::OnLoaded()
{
    m_connectionMessage->SetShown(false);
    Reparent(m_nodeRetryPrice, m_buttonExtra2);
    m_stopBaseY = m_nodeStop->positionY();
}

void BattleGuiLayer::SetBattleManager(const std::shared_ptr<BattleManager>& manager)
{
    QX_ASSERT(!m_battleManager, "BattleManager already set");
    m_battleManager = manager;
}

void BattleGuiLayer::SetBattle(const std::shared_ptr<IBattleWrapper>& battle)
{
    m_battleConnections.ClearConnections();
    m_battle = battle;
    if (!battle)
        return;
    const auto listen = [this](auto& signal, auto handler) {
        m_battleConnections.AddConnection(signal.Connect(handler));
    };
    Battle::IEvents& events = battle->GetEvents();
    listen(events.OnStar(), std::bind_front(&BattleGuiLayer::OnStar, this));
    listen(events.OnUnitTypeAdded(), std::bind_front(&BattleGuiLayer::OnUnitTypeAdded, this));
    listen(events.OnSpellPrice(), std::bind_front(&BattleGuiLayer::OnSpellPrice, this));
    listen(events.OnSpellTypeAdded(), std::bind_front(&BattleGuiLayer::OnSpellTypeAdded, this));
    listen(events.OnClanUnitsAdded(), [this] {
        m_deployItems.push_back(std::make_shared<DeployItemInfo>(DeployMode::ClanUnits, 0, 0, 0, c_clanUnitsIcon, 1));
    });
    listen(events.OnLoot(), [this](const Battle::LootData&) { m_looted = true; });
    listen(events.OnLootStarsResource(), [this](int, int, int) { m_looted = true; });
    listen(events.OnPvpScore(), [this](int attacker, int defender) { m_pvpScore = {attacker, defender}; });

    const bool isEarly = QX_ASSERT(!battle->IsReady(), "battle should not be ready");
    if (isEarly)
        listen(events.OnBattleInfoReady(), [this] { OnBattleInfoReady(); });
    battle->Attach();
    if (!isEarly)
        OnBattleInfoReady();
}

void BattleGuiLayer::SetReplayMode()
{
    m_replayMode = true;
    m_stopLabel->setString(tr("T_END_REPLAY"));
    if (m_participants)
        m_participants->SetReplayMode();
    if (m_botRight)
        m_botRight->SetReplayMode();
    if (m_deployPane)
        m_deployPane->setVisible(false);
    AddShading(*this);
}

// What the battle tells

void BattleGuiLayer::OnStar(int stars)
{
    QX_ASSERT(stars >= 0 && stars <= 3, "Wrong star count!");
    m_currentStarsCount = stars;
}

void BattleGuiLayer::OnUnitTypeAdded(int typeId, int level, int amount, int army)
{
    if (amount == 0 || typeId == 0 || m_replayMode)
        return;
    const DeployMode mode = Units().IsHero(typeId) ? DeployMode::Hero
                            : army > 0             ? DeployMode::ArmyUnit
                                                   : DeployMode::ExtraUnit;
    m_deployItems.push_back(
        std::make_shared<DeployItemInfo>(mode, typeId, level, army, ArmyTile::GetAsset(typeId, false), amount));
}

void BattleGuiLayer::OnSpellTypeAdded(int typeId, int count, int bought, int army)
{
    const int lookId = Spells().GetPrototypeIdIfNeeded(typeId);
    if (const auto* type = SpellTable().GetSpellType(lookId); type && type->frames())
        SFLI::FrameLoader::Instance().LoadFile(type->frames()->str() + "_pkm.sfli");
    if (m_replayMode)
        return;
    const DeployMode mode = army > 0 ? DeployMode::ArmySpell : DeployMode::ExtraSpell;
    auto item =
        std::make_shared<DeployItemInfo>(mode, typeId, 0, army, ArmyTile::GetAsset(typeId, true), count + bought);
    item->bought = bought;
    if (const auto price = m_spellPrices.find(typeId); army > 0 && price != m_spellPrices.end())
        item->price = price->second;
    m_deployItems.push_back(std::move(item));
}

void BattleGuiLayer::OnSpellPrice(int typeId, int price)
{
    m_spellPrices[typeId] = price;
    for (const DeployItemPtr& item : m_deployItems)
        if (item->mode == DeployMode::ArmySpell && item->typeId == typeId && std::exchange(item->price, price) != price)
            item->changed.Call();
}

void BattleGuiLayer::OnBattleInfoReady()
{
    if (IsCrusade())
        DialogAtlasLoader::LoadLists("CrusadeGui,CrusadePng.sfli");
    AddPane();
    AddTopLeft();
    AddBotRight();
    AddSpellAimGui();
    PrepareOrientationAdapter();
    m_stopLabel->setVisible(true);
    m_timeLabel->setVisible(true);
    if (m_replayMode)
        return;
    m_battleConnections.AddConnection(
        m_battle->GetEvents().OnBattleCompleted().Connect([this] { OnBattleCompleted(); }));
    CreateIcons();
    if (IsCrusade())
        OfferExtraButtons();
}

bool BattleGuiLayer::IsCrusade() const
{
    return m_battle && m_battle->IsReady() && m_battle->GetData().type == Battle::BattleType::Crusade;
}

// The panes

void BattleGuiLayer::AddPane()
{
    if (m_deployPane)
        return;
    QX_ASSERT(m_battle && m_battle->IsReady(), "AddPane battle info is not ready");
    m_deployPane = IsCrusade() ? static_cast<DeployItemsPaneBase*>(CrusadeBattleDeployPane::CreatePane())
                               : BattleGuiDeployItemsPane::CreatePane();
    if (!m_deployPane)
        return;
    m_deployPane->SetBattle(m_battle);
    m_deployPane->SetBattleManager(m_battleManager);
    m_deployPane->setVisible(!m_replayMode);
    AddAnchored(m_deployPane, "m_deployPane");
}

void BattleGuiLayer::AddTopLeft()
{
    if (m_participants)
        return;
    m_participants = IsCrusade() ? static_cast<GuiParticipantsBase*>(CrusadeGuiParticipants::CreateFromRSA())
                                 : BattleGuiParticipants::CreateFromCCB();
    if (!m_participants)
        return;
    AddAnchored(m_participants, "m_participants");
    if (m_replayMode)
        m_participants->SetReplayMode();
    m_participants->InitWithBattle(m_battle);
    m_participants->OnPvpScore(m_pvpScore.first, m_pvpScore.second);
}

void BattleGuiLayer::AddBotRight()
{
    if (m_botRight)
        return;
    m_botRight = IsCrusade() ? static_cast<GuiBottomRightBase*>(CrusadeGuiBottomRight::CreateFromRSA())
                             : BattleGuiBottomRight::CreateFromCCB();
    if (!m_botRight)
        return;
    AddAnchored(m_botRight, "m_botRight");
    m_botRight->InitWithBattle(m_battle);
    if (m_replayMode)
        m_botRight->SetReplayMode();
}

void BattleGuiLayer::AddSpellAimGui()
{
    if (!m_spellAimGui && (m_spellAimGui = SpellAimGui::CreateFromRSA()))
        addChild(m_spellAimGui);
}

/// The tutorial finds the pane by that name.
void BattleGuiLayer::AddAnchored(Node* pane, const char* name)
{
    addChild(pane);
    auto* anchor = GuiCustomElementAnchor::create(GetWindowName(), name);
    anchor->SetRef(pane);
    pane->addChild(anchor);
}

void BattleGuiLayer::PrepareOrientationAdapter()
{
    if (utils::screen::GetOffset().state < 1 || m_orientationAdapter)
        return;
    m_orientationAdapter = GuiOrientationAdapter::Create();
    if (QX_ASSERT(m_participants, "PrepareOrientationAdapter: partisipants is null"))
        m_participants->PrepareOrientationAdapter(m_orientationAdapter.get());
    if (QX_ASSERT(m_deployPane, "PrepareOrientationAdapter: deploy pane is null"))
        m_deployPane->PrepareOrientationAdapter(m_orientationAdapter.get(), m_spellAimGui);
    if (QX_ASSERT(m_botRight, "PrepareOrientationAdapter: bot right is null"))
        m_botRight->PrepareOrientationAdapter(m_orientationAdapter.get());
    m_orientationAdapter->Update();
}

void BattleGuiLayer::CreateIcons()
{
    std::ranges::sort(m_deployItems, {}, [](const DeployItemPtr& item) { return std::pair(item->mode, item->typeId); });
    if (m_deployPane)
        m_deployPane->SetItems(m_deployItems);
}

Connectable<DeployMode, int, int>* BattleGuiLayer::GetItemsSelectedSignal()
{
    AddPane();
    if (!QX_ASSERT(m_deployPane, "Call GetItemsSelectedSignal after BattleGuiDeployItemsPane is created"))
        return nullptr;
    return &m_deployPane->GetItemsSelectedConnection();
}

DeployMode BattleGuiLayer::GetDeployMode() const
{
    return m_deployPane ? m_deployPane->GetDeployMode() : DeployMode::None;
}

int BattleGuiLayer::GetDeployId() const
{
    return m_deployPane ? m_deployPane->GetDeployId() : 0;
}

int BattleGuiLayer::GetDeployArmy() const
{
    return m_deployPane ? m_deployPane->GetDeployArmy() : 0;
}

void BattleGuiLayer::OnUnitDeployed(int army, int typeId)
{
    if (QX_ASSERT(m_deployPane, "OnUnitDeployed: deploy pane is null"))
        m_deployPane->OnUnitDeployed(army, typeId);
}

void BattleGuiLayer::OnSelectedDeployed()
{
    if (QX_ASSERT(m_deployPane, "OnSelectedDeployed: deploy pane is null"))
        m_deployPane->OnSelectedDeployed();
}

void BattleGuiLayer::ShowSpellDropZone()
{
    if (m_spellAimGui)
        m_spellAimGui->ShowSpellDropZone();
    if (m_deployPane)
        m_deployPane->SetSpellAimMode(true);
}

void BattleGuiLayer::HideSpellDropZone()
{
    if (m_spellAimGui)
        m_spellAimGui->HideSpellDropZone();
    if (m_deployPane)
        m_deployPane->SetSpellAimMode(false);
}

bool BattleGuiLayer::CanCast(const Vec2& point, const Vec2& cell)
{
    return m_spellAimGui && m_spellAimGui->CanCast(point, cell);
}

void BattleGuiLayer::FlyLoot(int resourceId, const Vec2& from)
{
    if (m_participants)
        m_participants->FlyLoot(resourceId, from);
}

// Every frame

void BattleGuiLayer::Update(float dt)
{
    if (m_botRight)
        m_botRight->Update(dt);
    if (m_battle)
        UpdateTime();
    UpdateNetworkState(dt);
    CheckTimeout();
}

void BattleGuiLayer::UpdateTime()
{
    const auto show = [](const auto& label, const std::string& text) {
        if (label->string() != text)
            label->setString(text);
    };
    const int left = m_battle->GetTimeLeft();
    m_timeLabel->setVisible(m_replayMode ? left > 0 : !m_battle->IsFinished() && left >= 0);
    if (left != std::exchange(m_shownTime, left))
        show(m_timeLabel, utils::timeFormat::formatTime(left));
    if (!m_replayMode && !m_finishConfirmed && m_battle->IsActive())
        show(m_stopLabel, m_currentStarsCount == 0 ? tr("T_BUTTON_SURRENDER") : tr("T_END_BATTLE"));
}

void BattleGuiLayer::UpdateNetworkState(float dt)
{
    if (!m_gameProtocol || (m_networkCheckTimer -= dt) > 0)
        return;
    m_networkCheckTimer = c_networkCheckInterval;
    m_connectionMessage->SetShown(m_gameProtocol->GetNetworkState());
}

// The end

bool BattleGuiLayer::GoBack()
{
    if (tutor::Enabled())
        return false;
    if (m_spellAimGui && m_spellAimGui->IsShown())
        m_aimCancelled.Call();
    else if (AreExtraButtonsOut())
        AnimateHideExtra();
    else if (m_stopControl->isEnabled() && m_nodeStop->isVisible())
        Stop(true);
    else
        return false;
    return true;
}

void BattleGuiLayer::OnStopButton()
{
    Stop(false);
}

/// Before the first soldier the button leaves at once; the key is hit too easily.
void BattleGuiLayer::Stop(bool byKey)
{
    if (m_finishConfirmed || !m_battle)
        return;
    if (!m_battle->IsStarted() && !Scenes().CheckNotWaitingForData())
        return; // the next opponent is paid for
    if (m_extraOffered)
        return AnimateShowExtra();
    if (!m_stopNeedsConfirm)
    {
        utils::sound::PlayCloseSound();
        ConfirmedFinish();
    }
    else if (!m_battle->IsStarted() && !byKey)
        ConfirmedFinish();
    else if (!m_battle->IsFinished())
        AskToStop();
}

void BattleGuiLayer::AskToStop()
{
    const bool isStarted = m_battle->IsStarted();
    const auto leave = [this, isStarted] {
        m_battle->IsStarted() == isStarted ? ConfirmedFinish() : AskToStop(); // it has begun by itself
    };
    const char* const message = !isStarted                ? "T_TITLE_LEAVE_BATTLE"
                                : m_currentStarsCount > 0 ? "T_TITLE_END_BATTLE"
                                                          : "T_TITLE_SURRENDER";
    const Question question{
        .message = tr(message), .yes = tr("T_YES"), .no = tr("T_CANCEL_EDIT"), .onYes = leave, .host = this};
    const bool isAsked = question.Ask() || Dialogs().GetCurrentDialog(); // another question is to be answered first
    if (!QX_ASSERT(isAsked, "Cant create end battle confirm dialog"))
        ConfirmedFinish();
}

void BattleGuiLayer::ConfirmedFinish()
{
    if (std::exchange(m_finishConfirmed, true))
        return;
    m_stopControl->setEnabled(false);
    EnableExtraButtons(false);
    for (motion::Target buttons : {motion::Target(m_nodeStop), motion::Target(m_nodeExtraButtons)})
        motion::Restart(buttons, Sequence::create(easeIn(MoveTo::create(0.5f, StopPlace(true)), 3), Hide::create()));
    if (!m_battle->IsFinished())
        m_battle->Finish();
}

Vec2 BattleGuiLayer::StopPlace(bool raised) const
{
    return {m_nodeStop->positionX(), m_stopBaseY + (raised ? m_nodeStop->contentSize().height : 0)};
}

void BattleGuiLayer::OnBattleCompleted()
{
    if (m_battleManager)
        m_battleManager->OnBattleCompleted();
    ShowEndBattleDialog();
}

void BattleGuiLayer::ShowEndBattleDialog()
{
    if (m_finishDialog || m_ignoreFinish || !QX_ASSERT(m_battleManager, "No battle manager!"))
        return;
    const bool endedByItself = !m_finishConfirmed;
    ConfirmedFinish();
    // Without a fight, and in the tutorial's, the map takes the player home.
    if (m_battle->GetResult().cancelled ||
        m_battleManager->GetSendPolicy() == BattleManager::DataSendPolicy::SendNothing)
        return;
    m_finishDialog = FinishBattleDialog::Create();
    if (!m_finishDialog)
        return;
    if (endedByItself && m_participants && m_participants->NeedDelayResultDialog())
        m_finishDialog->SetCustomDelay(m_participants->GetResultDialogDelay());
    else if (endedByItself)
        m_finishDialog->SetDelay();
    m_finishDialog->SetBattle(*m_battleManager, *m_battle);
    PushEndBattleDialog();
}

/// It is the only way out of the battle, so it waits for its turn when another window is on its way.
void BattleGuiLayer::PushEndBattleDialog()
{
    ScheduleUntil(
        [this](float) {
            if (!Dialogs().PushDialog(m_finishDialog.get(), DialogAction::CloseCurrent))
                return false;
            m_finishDialog = nullptr;
            Sl::Get<InfoWindowsManager>()->OnGameReady();
            return true;
        },
        static_cast<Node*>(this), 0, 0, "BattleGuiLayer::PushEndBattleDialog");
}
