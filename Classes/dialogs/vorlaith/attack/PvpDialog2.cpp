#include "dialogs/vorlaith/attack/PvpDialog2.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/GuiLayer.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/alliance/OnlineAssaultManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/player/BattleDialogShowModeManager.h"
#include "game_logic/player/UserSettingsManager.h"
#include "promo_actions/PromoActionsManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

#include <numbers>

using namespace engine;
using motion::After;

CCB_CLASS(PvpDialog2);

namespace
{
constexpr const char* c_seenStarsKey = "pvp_unlock_stars_count";
constexpr float c_flightTime = 1.4f; // of a star
constexpr float c_eventPeriod = std::numbers::pi_v<float> / 5;

const EventScheduleInfo* GetEventRun()
{
    const EventScheduleInfo* run = Heroes().GetPvpEventInfo();
    return run && run->eventId > 0 ? run : nullptr;
}

void PlaySound(const std::string& name)
{
    SoundHelper::GetDension()->PlaySound("sound/PvpDialogSounds/" + name + ".mp3");
}

RSX::FlatPlayer* AddLoop(Node* holder, const std::string& model, const std::string& clip)
{
    RSX::FlatPlayer* player = RSX::FlatPlayer::Create(model, clip);
    if (!player)
        return nullptr;
    holder->addChild(player);
    player->PlayCurrentAnimation(RSX::Player::Looped, 0);
    return player;
}

/// Starts bright, holds back, and ends at full.
float Flash(float t)
{
    const float rest = 1 - t;
    return 0.79f * rest * rest * rest + 3 * 0.29f * t * rest * rest + 3 * 0.35f * t * t * rest + t * t * t;
}
} // namespace

int PvpDialog2::GetSeenStars()
{
    return int(UserSettings().GetIntSetting(c_seenStarsKey, 0));
}

void PvpDialog2::OnAdded()
{
    const bool unlocked = BattleDialogMode().IsPvpUnlocked();
    m_nodeUnlock->setVisible(!unlocked);
    m_nodeSearch->setVisible(false);
    m_nodeEventTimer->setVisible(false);
    if (unlocked)
        ShowSearchNode();
    else
        ShowLocked();

    m_labelCost->setString(FormatGrouped(ChangeSceneManager::GetBattlePrice()));
    m_labelMorale->setString(FormatGrouped(gc()->GetGameInfo().GetPvpScore()));
    m_eventBackground->setVisible(GetEventRun() != nullptr);
}

// Locked

void PvpDialog2::ShowLocked()
{
    const auto& mode = BattleDialogMode();
    m_starsNeeded = int(mode.GetAmountStarUnlockPvp());
    m_stars = std::min(int(mode.GetMissionStars()), m_starsNeeded);
    const int seen = std::clamp(GetSeenStars(), 0, m_stars);
    UserSettings().SetSetting(c_seenStarsKey, m_stars);

    if (m_fullScale == 0)
        m_fullScale = m_spriteProgressFill->scaleX();
    ShowStars(seen);
    SetUnlockReady(seen >= m_starsNeeded);
    if (seen < m_stars)
        AnimateStars(seen);

    if (!m_lock)
        m_lock = AddLoop(m_nodeLocker.GetNode(), "rsx/anims/pvp_unlock_animation.rsaf", "AnimLock");
    m_nodeLocker->setScale(utils::GetResolutionScale());
}

float PvpDialog2::GetFillScale(int stars) const
{
    return stars < m_starsNeeded ? m_fullScale * float(stars) / float(m_starsNeeded) : m_fullScale;
}

void PvpDialog2::ShowStars(int stars)
{
    m_labelStarProgress->setString(std::to_string(stars) + "/" + std::to_string(m_starsNeeded));
    m_spriteProgressFill->setScaleX(GetFillScale(stars));
    m_spriteProgressEnding->setPositionX(m_spriteProgressFill->boundingBox().maxX());
    m_spriteProgressEnding->setVisible(stars > 0 && stars < m_starsNeeded);
}

/// The new stars fly to the counter, which counts them as they land; then the bar grows.
void PvpDialog2::AnimateStars(int from)
{
    constexpr float c_launch = 0.8f;
    constexpr float c_landing = c_launch + c_flightTime;
    const float time = 0.3f * float(m_stars - from);
    const auto eachStar = [&](std::function<void(int)> step) {
        const auto catchUp = [step, done = std::make_shared<int>(from)](int64_t reached) {
            while (*done < reached)
                step(++*done);
        };
        return easeInOut(ProgressAnimation::create(catchUp, from, m_stars, time), 2.5f);
    };
    runAction(After(c_launch, eachStar([this](int) { LaunchStar(); })));
    runAction(After(c_landing, eachStar([this](int stars) { CountStar(stars); })));

    const auto grow = [this, start = GetFillScale(from)](float progress) {
        m_spriteProgressFill->setScaleX(std::lerp(start, GetFillScale(m_stars), progress));
        m_spriteProgressEnding->setPositionX(m_spriteProgressFill->boundingBox().maxX());
        m_spriteProgressEnding->setVisible(true);
    };
    const auto finish = [this] {
        if (m_stars < m_starsNeeded)
            return;
        m_spriteProgressEnding->runAction(FadeOut::create(0.1f));
        motion::Bump(m_buttonUnlock, 1.1f, 0.07f, 0.1f);
        SetUnlockReady(true);
    };
    runAction(Sequence::create(Delay::create(c_landing + time), easeInOut(FuncAnimation::create(grow, time), 2.5f),
                               Call::create(finish)));

    m_spriteProgressFillMask->setScaleX(GetFillScale(from));
    m_spriteProgressFillMask->runAction(
        Sequence::create(Delay::create(0.25f), EaseAction::create(FadeIn::create(0.5f), Flash), FadeOut::create(0.1f)));
}

void PvpDialog2::LaunchStar()
{
    Sprite* star = m_isUnlocking ? nullptr : utils::image::CreateSpriteWithId("star_2.png");
    if (!star)
        return;
    const Rect lock = m_spriteLockBack->boundingBox();
    const Vec2 start(lock.maxX(), lock.midY());
    const Vec2 way = m_nodeUnlock->toNode(m_spriteStar->parent()->toWorld(m_spriteStar->position())) - start;
    m_nodeUnlock->addChild(star);
    star->setScale(utils::GetResolutionScale());
    star->setPosition(start);
    motion::Spin(star, 1);
    star->runAction(
        Sequence::create(Spawn::create(MoveBy::create(c_flightTime, {way.x, 0}),
                                       easeOut(easeBounceOut(MoveBy::create(c_flightTime, {0, way.y})), 0.8f)),
                         RemoveSelf::create()));
}

void PvpDialog2::CountStar(int stars)
{
    m_labelStarProgress->setString(std::to_string(stars) + "/" + std::to_string(m_starsNeeded));
    motion::Restart(m_labelStarProgress, Sequence::create(ScaleTo::create(0.05f, 1.2f), ScaleTo::create(0.05f, 1)));
    PlaySound("star_1");
}

/// The grey button still takes touches: analytics count them.
void PvpDialog2::SetUnlockReady(bool ready)
{
    (ready ? renderNormal : renderGrey)(m_buttonUnlock.GetNode(), true);
    m_buttonUnlock->setZoomOnTouchDown(ready);
    RunBlick(ready);
}

void PvpDialog2::RunBlick(bool show)
{
    m_spriteBlick->setVisible(show);
    m_spriteBlick->stopAllActions();
    m_spriteBlick->setOpacity(0);
    if (show && !m_isUnlocking && !m_nodeSearch->isVisible())
        m_spriteBlick->runAction(RepeatForever::create(Sequence::create(
            easeOut(FadeTo::create(0.5f, 150), 3), easeIn(FadeTo::create(0.5f, 0), 3), Delay::create(0.5f))));
}

void PvpDialog2::OnButtonUnlock()
{
    const bool enabled = m_stars >= m_starsNeeded;
    PvpPveDialog::Report("OnUnlock", {{"enabled", enabled ? "true" : "false"}});
    if (m_isUnlocking || !enabled)
        return;
    BattleDialogMode().RpcUnlockPvp();
    m_isUnlocking = true;

    motion::Restart(m_spriteBlick, FadeOut::create(0.1f));
    m_buttonUnlock->runAction(RecursiveFadeTo::create(0.1f, 0));
    m_nodeProgressBar->runAction(RecursiveFadeTo::create(0.2f, 0));
    m_nodeStarProgress->runAction(RecursiveFadeTo::create(0.2f, 0));
    m_labelUnlockInfo->runAction(RecursiveFadeTo::create(0.3f, 0));
    if (!m_lock || !m_lock->PlayAnimation("AnimUnlock", RSX::Player::Once, 0))
        return RevealSearch();

    m_lockOpened = m_lock->GetFinishAnimationSignal().Connect([this] { RevealSearch(); });
    PlaySound("unlock_kick1");
    m_lock->runAction(Spawn::create(After(0.2f, [] { PlaySound("unlock_open"); }),
                                    easeOut(ScaleTo::create(0.3f, 1.3f), 2),
                                    easeOut(MoveTo::create(0.3f, {0, -60}), 2)));
}

void PvpDialog2::RevealSearch()
{
    m_spriteLockBack->runAction(Sequence::create(RecursiveFadeTo::create(0.2f, 0), Call::create([this] {
                                                     m_nodeUnlock->setVisible(false);
                                                     m_isUnlocking = false;
                                                 })));
    ShowSearchNode();
    motion::FadeInAll(m_nodeSearch, 0, 0.2f);
}

// Unlocked

void PvpDialog2::ShowSearchNode()
{
    if (m_nodeForSearchRsx->childCount() == 0)
        AddLoop(m_nodeForSearchRsx.GetNode(), "rsx/anims/find_pvp_anim.rsaf", "FindAnim");
    m_nodeSearch->setVisible(true);
    ShowEvent();
}

void PvpDialog2::ShowEvent()
{
    const EventScheduleInfo* run = GetEventRun();
    const PromoEventBase* event = run ? PromoCalendar().GetEvent(run->eventId) : nullptr;
    if (!event || m_nodeEventTimer->isVisible())
        return;
    m_labelTimerTitle->setString(tr("T_PVP_EVENT_" + event->GetIdent() + "_TEXT"));
    m_labelInvitation->setVisible(false);
    m_nodeEventTimer->setVisible(true);
    m_nodeEventTimer->setScale(0);
    m_nodeEventTimer->runAction(easeElasticOut(ScaleTo::create(0.7f, 1), c_eventPeriod));
    Countdown{.end = run->end, .onEnd = [this] { HideEvent(); }, .format = Countdown::Clock}.Run(m_labelTimer);
}

void PvpDialog2::HideEvent()
{
    motion::Restart(m_nodeEventTimer,
                    Sequence::create(easeElasticIn(ScaleTo::create(0.7f, 0), c_eventPeriod), Hide::create(),
                                     Call::create([this] { m_labelInvitation->setVisible(true); })));
}

void PvpDialog2::OnButtonSearch()
{
    PvpPveDialog::Report("OnPvp");
    if (Sl::Get<OnlineAssaultManager>()->IsOnlineAssaultInProgress())
        return gc()->AddNotification(tr("T_PVP_LOCKED_WHILE_ASSAULT"));
    if (!gc()->CanStartBattle())
        return gc()->AddNotification(tr("T_NO_UNITS_TO_BATTLE"));

    const auto resume = WantedContentConsumer::CreatePermanentCallback([] {
        if (dynamic_cast<GuiLayer*>(Dialogs().GetActiveGui()))
            Scenes().StartBattle(true);
    });
    const int64_t cost = ChangeSceneManager::GetBattlePrice();
    if (gc()->GetGameInfo().GetResource(c_resourceGold) >= cost ||
        Shop().CheckResources({{c_resourceGold, cost}}, resume,
                              WantedContentPacker::Create(WantedActionType::StartPvP)))
        Scenes().StartBattle(true);
}
