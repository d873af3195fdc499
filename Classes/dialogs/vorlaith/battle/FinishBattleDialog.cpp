/*
 * Runs the window at the end of a battle: it fits the layout to the screen, takes the result,
 * waits for the server and leads the player out. SetBattle either ends the wait at once or
 * connects to the server's answer. The exits meet in GoHome, which turns away a second call, and
 * in Leave, which chooses the way. Leave goes by m_leaveBattleOnClose, m_homeAction and
 * m_returnMapId, so a button has to set these before it calls GoHome.
 */
#include "dialogs/vorlaith/battle/FinishBattleDialog.h"

#include "battle_logic/BattleManager.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "dialogs/vorlaith/alliance/AddDescriptionDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/scene/Director.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/chat/ChatMessageShareReplayInfo.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "haxe/IBattleWrapper.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

using namespace engine;

CCB_CLASS(FinishBattleDialog);

namespace
{
constexpr const char* c_layout = "finish_battle.ccbi";
constexpr float c_widest = 1467.7333f; // layout units; a wider screen gets a frame

void MoveRight(motion::Target node, float by)
{
    node->setPositionX(node->positionX() + by);
}
} // namespace

FinishBattleDialog* FinishBattleDialog::Create()
{
    return Dialogs().Create<FinishBattleDialog>(c_layout);
}

FinishBattleDialog* FinishBattleDialog::Show()
{
    auto* dialog = Dialogs().CreateUnlessCurrent<FinishBattleDialog>(c_layout);
    return Dialogs().PushDialog(dialog);
}

FinishBattleDialog::FinishBattleDialog() = default;
FinishBattleDialog::~FinishBattleDialog() = default;

void FinishBattleDialog::SetDelay()
{
    m_delay = BattleSettingsTable().GetDialogCooldown();
}

void FinishBattleDialog::OnStarted()
{
    // This goes before PrepareOrientationAdapter, which reads from the frame's visibility whether
    // the side parts have already been moved.
    FitWideScreen();
    SetIsDialog();
    AddTargetedDelegate(this);
    PrepareOrientationAdapter();
    StartAnimation();
}

void FinishBattleDialog::FitWideScreen()
{
    const ScreenOffset& insets = utils::screen::GetOffset();
    const bool hasInsets = insets.state > 0;
    const Size screen = Director::instance().visibleSize();
    // The deepest inset is taken off both sides, so the content stays centred even if only one
    // side has a cutout. A screen 2400 wide with a deepest inset of 100 leaves 2200 free.
    const float widest = c_widest * utils::GetResolutionScale();
    const float free =
        screen.width - (hasInsets ? 2 * std::max({insets.minSideInset, insets.zone0Depth, insets.zone1Depth}) : 0);
    // Insets call for the frame at any width, but the ratio must be above 1.4 as well, so a 4:3
    // screen (1.33) never gets one.
    const bool isFramed = (hasInsets || widest < free) && screen.width > 1.4f * screen.height;
    for (const motion::Target part : std::initializer_list<motion::Target>{m_spriteFrame, m_layerLeft, m_layerRight})
        part->setVisible(isFramed);
    if (!isFramed)
        return;

    // At scale 1 and without insets, a screen of 1600 by 900 uses 1467.73, which leaves a side of
    // about 66.13.
    const float used = std::min(widest, free), side = (screen.width - used) / 2;
    const Size& frame = m_spriteFrame->contentSize();
    // The frame's own width is taken to suit a 4:3 screen of this height, so only the excess is
    // added. At a height of 900 that is 1467.73 - 1200 = 267.73, divided by the scale because the
    // content size is measured before scaling.
    m_spriteFrame->setContentSize(
        {frame.width + (used - screen.height * 4 / 3) / m_spriteFrame->scaleX(), frame.height});
    // The shifts add to the current positions, so a second run would move the parts again.
    MoveRight(m_layerLeft, side);
    MoveRight(m_enemyNode, side);
    MoveRight(m_nodeNetwork, side);
    MoveRight(m_layerRight, -side);
    MoveRight(m_nodeClose, -side);
    MoveRight(m_nodeShareReplay, -side);
}

void FinishBattleDialog::PrepareOrientationAdapter()
{
    const ScreenOffset& insets = utils::screen::GetOffset();
    if (insets.state < 1)
        return;
    m_orientationAdapter = GuiOrientationAdapter::Create();
    // Without a frame FitWideScreen has moved nothing, so the corner parts have to avoid the
    // insets here. As insets alone call for a frame, this happens only on screens no wider than
    // 1.4 times their height.
    if (!m_spriteFrame->isVisible())
    {
        m_nodeClose->setPositionY(m_nodeClose->positionY() - insets.minSideInset);
        GuiOrientationAdapter::AlignWithMaxCorner(m_nodeClose.GetNode(), m_buttonClose.GetNode(), Orientation::Right,
                                                  1);
        m_enemyNode->setPositionY(m_enemyNode->positionY() - insets.minSideInset);
        GuiOrientationAdapter::AlignWithMaxCorner(m_enemyNode.GetNode(), m_enemyNode.GetNode(), Orientation::Left, 1);
        bool hitLeft = false, hitRight = false;
        GuiOrientationAdapter::GetShiftsBool(m_leagueLootBonus.GetNode(), Orientation::Right, hitLeft, hitRight);
        // Without a hit the shift is 0 and the bonus keeps its place.
        m_orientationAdapter->AddElementShift(m_leagueLootBonus.GetNode(), {hitLeft ? -insets.zone1Depth : 0, 0},
                                              {hitRight ? -insets.zone0Depth : 0, 0});
    }
    if (insets.bottomInset > 0)
    {
        // The inset can only raise the content: with an inset of 34, a y of 20 becomes 34, and 50
        // stays. The cap keeps the top limit on the screen: at a height of 750 with the limit node
        // at 700, y stops at 50.
        const float y = std::max(m_nodeContent->positionY(), insets.bottomInset);
        const float highest = Director::instance().visibleSize().height - m_nodeTopLimit->positionY();
        QX_ASSERT(y <= highest, "unexpected hight device bottom shift");
        m_nodeContent->setPositionY(std::min(y, highest));
    }
    m_orientationAdapter->Update();
}

// The server

void FinishBattleDialog::SetBattle(BattleManager& manager, IBattleWrapper& battle)
{
    SetResult(battle.GetInfo(), battle.GetResult(), battle.GetData());
    // A battle that wasn't sent has no answer to wait for, so it counts as finished at once, like
    // one already handled.
    if (!manager.IsSentToServer() || manager.IsHandledOnServer())
        OnGameFinished();
    else
        m_handledConnection = manager.GetHandledOnServerSignal().Connect([this] { OnGameFinished(); });
}

void FinishBattleDialog::OnGameFinished()
{
    // The flag also keeps a later CheckGameFinished from showing the icon after the answer has
    // come.
    m_gameFinished = true;
    if (m_nodeNetwork->isVisible())
        motion::Restart(m_nodeNetwork, Sequence::create(FadeOut::create(0.5f), Hide::create()));
}

/// Shows that the line is slow.
void FinishBattleDialog::CheckGameFinished()
{
    // A visible node means that the icon was already added, so repeated calls don't stack a second
    // one. If the icon can't be made, the node stays hidden and a later call tries again.
    if (m_gameFinished || m_nodeNetwork->isVisible())
        return;
    LoggerDoLog(ILogger::Warning, "FinishBattleDialog", "Battle not finished, show notifier");
    SFLI::FrameLoader::Instance().LoadFile("NetworkIcon_pkm.sfli");
    auto* icon = RSX::FlatPlayer::Create("rsx/anims/NetworkIcon.rsaf", "icon");
    if (!icon)
        return;
    // The fade runs on the parent node, and the icon has to hand the opacity on to its own parts.
    icon->setCascadeOpacity(true);
    icon->setPosition(m_nodeNetwork->anchorInPoints());
    m_nodeNetwork->addChild(icon);
    icon->PlayCurrentAnimation(RSX::Player::Looped, 0);
    m_nodeNetwork->setVisible(true);
    motion::FadeIn(m_nodeNetwork, 0, 0.5f);
}

// Leaving

void FinishBattleDialog::onKeyBackPressed()
{
    GoHome();
}

void FinishBattleDialog::OnCloseInternal()
{
    // A window closed in some other way still has to take the player out of the battle. If he is
    // already leaving, m_closing ends the call in GoHome.
    if (m_leaveBattleOnClose)
        GoHome();
}

/// Also the button that rejects a crusade's battle.
void FinishBattleDialog::OnButton()
{
    // Only a battle that waits to be accepted and has all 3 stars keeps the return map as it was.
    // With 2 stars, or nothing pending, the way leads back to m_mapId.
    if (!m_commitPending || m_result.stars < 3)
        m_returnMapId = m_mapId;
    GoHome();
}

/// Also the button that accepts a crusade's battle.
void FinishBattleDialog::OnButtonCitadel()
{
    // GoHome has the same guard, but it would come too late here: a second press could commit the
    // battle again.
    if (m_closing)
        return;
    if (m_commitPending && !m_battleId.empty())
    {
        // Nothing is committed or closed at this point, so the player can still reject the battle.
        if (!m_canAcceptResources)
            return gc()->AddNotification(tr("T_CRUSADE_RESOURCES_TO_ACCEPT"));
        CommitBattle();
        // Without this, Leave would only close the window and stay in the battle's scene.
        m_leaveBattleOnClose = true;
        m_returnMapId = 0; // where the stars are shown
    }
    if (IsBastion())
        m_homeAction = std::make_shared<CitadelAction>();
    GoHome();
}

/// When the way is refused, the window stays, and may be left again.
void FinishBattleDialog::GoHome()
{
    // The flag is raised before Leave runs, so a call that arrives meanwhile ends here. If the way
    // is refused, Leave returns false, which lowers the flag and enables both buttons again.
    if (std::exchange(m_closing, true))
        return;
    utils::sound::PlayCloseSound();
    m_closing = Leave();
    m_button->setEnabled(!m_closing);
    m_buttonClose->setEnabled(!m_closing);
}

bool FinishBattleDialog::Leave()
{
    ChangeSceneManager& scenes = Scenes();
    if (!m_leaveBattleOnClose)
    {
        Close();
        return true;
    }
    // The order matters: a home action wins over the kind of battle, and only a crusade's battle
    // without one returns to a map.
    if (m_homeAction)
        return scenes.TransitToHomeWithAction(m_homeAction);
    if (!IsCrusade())
        return scenes.TransitToHome(false, false, true);
    gc()->GetStatManager()->Event("CrusadeUI", {{"action", "open"}, {"from", "CrusadeBattle"}});
    return scenes.TransitFromCrusadeBattle(m_returnMapId);
}

// Sharing

void FinishBattleDialog::OnShareReplay()
{
    // The tuple holds references into m_result, and the const reference keeps the tuple alive
    // until the method ends.
    const auto& [stars, progress, major, minor] =
        std::tie(m_result.stars, m_result.progress, m_result.majorVer, m_result.minorVer);
    std::shared_ptr<ChatMessageShareReplayInfoBase> replay;
    // The first kind that matches decides what the message carries. A battle of no such kind can't
    // be shared, so its button is disabled and no dialog opens.
    if (IsCrusade())
        replay = std::make_shared<ChatMessageShareReplayInfoCrusade>(m_battleId, m_enemyLabel->string(), stars,
                                                                     progress, major, minor);
    else if (IsBastion())
        replay =
            std::make_shared<ChatMessageShareReplayInfoBastion>(m_battleId, m_mapId, stars, progress, major, minor);
    else if (IsPvp())
        replay = std::make_shared<ChatMessageShareReplayInfoPvp>(m_battleId, m_enemyLabel->string(),
                                                                 m_enemyClanLabel->string(), m_enemyClanIcon,
                                                                 m_result.myScore, stars, progress, major, minor);
    else
        return m_buttonShareReplay->setEnabled(false);
    if (AddDescriptionDialog* dialog = AddDescriptionDialog::ShowShareReplayMessage(replay))
        m_shareConnection = dialog->GetActionConnection().Connect([this](bool sent) { SetReplayShared(sent); });
}

void FinishBattleDialog::SetReplayShared(bool shared)
{
    // The dialog has given its answer, so the window stops listening. If nothing was sent, the
    // button stays enabled for another try.
    m_shareConnection.Disconnect();
    if (!shared)
        return;
    m_buttonShareReplay->setEnabled(false);
    m_labelShareReplay->setString(tr("T_REPLAY_SHARED"));
}
