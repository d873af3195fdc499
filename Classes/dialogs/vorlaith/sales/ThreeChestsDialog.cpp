/*
 * Runs a pick-a-chest window in which the tapped chest gets the main prize whichever it is. A
 * press and release on the same chest leads to OpenChests, which gives the three chests their
 * states, and to Congratulate, which changes the texts and brings in the buttons. The chests
 * animate themselves: a closed one hops now and then until SetState opens it. The prize button
 * then leads on to the shop or the sale window, depending on the active clover.
 */
#include "dialogs/vorlaith/sales/ThreeChestsDialog.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Random.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/sales/SaleDialog.h"
#include "dialogs/vorlaith/shop/StarmoneyShop2.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/CloverManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"

#include <cmath>
#include <numbers>

using namespace engine;
using motion::After;
using State = ThreeChestItem::State;

CCB_CLASS(ThreeChestItem);
CCB_CLASS(ThreeChestsDialog);

namespace
{
constexpr float c_pi = std::numbers::pi_v<float>;
constexpr const char* c_appearKey = "chest_appear";

Action* Springing(Action* action)
{
    return easeElasticOut(action, c_pi / 5);
}

const CloverData* FindClover()
{
    // The order is the precedence: with several clovers active, a Billing one wins over
    // NewbieBilling, and that over EventBilling.
    for (const CloverKind kind : {CloverKind::Billing, CloverKind::NewbieBilling, CloverKind::EventBilling})
        if (const CloverData* clover = Clovers().GetActiveClover(kind))
            return clover;
    return nullptr;
}

/// The label dives away, and springs back with another text.
void SwapText(Label* label, const char* key, float delay, float period)
{
    // The moves of -30 and +30 cancel out, so the label ends where it began. With a delay of 1 it
    // has shrunk by 1.2 s, changes its text unseen at 1.5 s and is back by 1.8 s.
    const auto move = [](float by) { return easeIn(MoveBy::create(0.2f, {0, by}), c_pi / 3); };
    label->runAction(
        After(delay, Sequence::create(Spawn::create(easeIn(ScaleTo::create(0.2f, 0), c_pi / 3), move(-30)),
                                      After(0.3f, [=] { label->setString(tr(key)); }),
                                      Spawn::create(easeElasticOut(ScaleTo::create(0.3f, 1), period), move(30)))));
}
} // namespace

// A chest

void ThreeChestItem::OnLoaded()
{
    // The player may be null; the chest then works without animation, as Play checks for it.
    m_player = RSX::FlatPlayer::Create("rsx/chests/CloverChest.rsaf");
    if (!m_player)
        return;
    m_player->SetDtDepemdenceMode(true);
    m_player->setScale(utils::GetResolutionScale());
    m_clipEnded = m_player->GetFinishAnimationSignal().Connect([this] { ScheduleHop(); });
    m_nodeForRsx->addChild(m_player);
}

void ThreeChestItem::OnStarted()
{
    // The random part keeps the chests from dropping in together: a RandF of 0.5 gives 0.65 s. The
    // key lets SetState cancel the drop.
    scheduleOnce([this](float) { Play("chest_in"); }, 0.3f + 0.7f * RandF(), c_appearKey);
}

void ThreeChestItem::Play(const char* clip)
{
    if (m_player)
        m_player->PlayAnimation(clip, RSX::Player::Once, 0);
}

void ThreeChestItem::ScheduleHop()
{
    // The state is checked when the timer fires, as the chest may have been opened meanwhile. A
    // hop's own end schedules the next one; once the chest is open no hop plays, and the chain
    // stops.
    const auto hop = [this](float) {
        if (m_state == State::Closed)
            Play("chest_idle");
    };
    scheduleOnce(hop, 1 + 2 * RandF(), "chest_idle_jump");
}

void ThreeChestItem::SetState(State state, float delay)
{
    m_state = state;
    if (state == State::Closed)
        return;

    const CloverData* clover = FindClover();
    const float multiplier = clover ? clover->multiplier : 2;
    // A multiplier of 2 or more is shown as a factor, a smaller one as a percentage: 1.5 becomes
    // "+50%". Rounding matters, since 1.3 as a float gives slightly under 30 and would be cut to
    // 29.
    const bool asFactor = multiplier >= 2;
    UpdateLabel(m_labelBonus, asFactor ? "x1.5" : "+16%");
    UpdateLabel(m_labelMegaBonus, asFactor ? "x" + FormatDecimal(multiplier)
                                           : "+" + std::to_string(std::lround((multiplier - 1) * 100)) + "%");

    const bool isMain = state == State::MainPrize;
    runAction(After(delay, [=, this] {
        unschedule(c_appearKey); // a quick finger is there before the chest, which would drop in closed
        Play(isMain ? "chest_open" : "chest_reward");
    }));
    Node* prize = (isMain ? m_nodeMegaBonus : state == State::Bonus ? m_nodeBonus : m_nodeCoin).GetNode();
    // Scaled to nothing before it is made visible, so the prize doesn't show at full size during
    // the delay.
    prize->setScale(0);
    prize->setVisible(true);
    prize->runAction(After(delay + (isMain ? 1.3f : 0.5f), Springing(ScaleTo::create(0.5f, isMain ? 1 : 0.7f))));
}

// The window

ThreeChestsDialog* ThreeChestsDialog::ShowDialog()
{
    return Dialogs().PushDialog(Dialogs().CreateAtHome<ThreeChestsDialog>("three_chests_dialog.ccbi"),
                                DialogAction::CloseCurrent);
}

ThreeChestsDialog::ThreeChestsDialog()
{
    SFLI::FrameLoader::Instance().LoadFile("chest_anim_pkm.sfli");
}

std::array<ThreeChestItem*, 3> ThreeChestsDialog::GetChests() const
{
    return {m_chest1.GetNode(), m_chest2.GetNode(), m_chest3.GetNode()};
}

bool ThreeChestsDialog::onTouchBegan(Touch* touch, Event*)
{
    const auto chests = GetChests();
    const auto touched = std::ranges::find_if(chests, [&](const Node* chest) { return IsTouchInBB(touch, chest); });
    // Only remembered here; the chest opens if the finger is also lifted over it, so sliding off
    // cancels the choice.
    m_touchedChest = touched != chests.end() ? *touched : nullptr;
    return true;
}

void ThreeChestsDialog::onTouchEnded(Touch* touch, Event*)
{
    ThreeChestItem* chest = std::exchange(m_touchedChest, nullptr);
    if (!chest || IsOpened() || !IsTouchInBB(touch, chest))
        return;
    gc()->GetStatManager()->Event("clover", {{"info_action", "dialog_chest_tap"}});
    OpenChests(*chest);
    Congratulate();
}

void ThreeChestsDialog::onKeyBackPressed()
{
    if (IsOpened())
        Close();
}

void ThreeChestsDialog::OpenChests(ThreeChestItem& chosen)
{
    chosen.SetState(State::MainPrize, 0);
    runAction(After(0.5f, [] { SoundHelper::GetDension()->PlaySound("sound/chest_open_02.mp3"); }));
    // Chance settles only which of the other two chests has the coin. The flag flips after each,
    // so there is one coin and one bonus, and the coin's chest opens half a second later.
    bool holdsCoin = RandRange(0, 2) == 0;
    for (ThreeChestItem* chest : GetChests())
    {
        if (chest == &chosen)
            continue;
        chest->SetState(holdsCoin ? State::Coin : State::Bonus, holdsCoin ? 1.5f : 1);
        holdsCoin = !holdsCoin;
    }
}

/// Both buttons have waited beyond the screen's edges.
void ThreeChestsDialog::Congratulate()
{
    SwapText(m_labelTitle.GetNode(), "T_CONGRATULATIONS", 1, c_pi / 5);
    SwapText(m_labelDescription.GetNode(), "T_WON_MAIN_PRIZE", 1.2f, c_pi / 4);
    // This move and the turn below are relative: a second run would carry the button up by another
    // 260, so Congratulate must run once per window.
    m_nodeButton->runAction(After(1.5f, Springing(MoveBy::create(0.6f, {0, 260 * utils::GetResolutionScale()}))));
    m_nodeClose->runAction(After(1.9f, Springing(RotateBy::create(0.6f, 180))));
}

void ThreeChestsDialog::OnButton()
{
    // Looked up anew, since the clover may have ended while the window was open; without one the
    // button just closes it.
    if (const CloverData* clover = FindClover())
    {
        gc()->GetStatManager()->Event(
            "clover", {{"info_action", "use_chest_reward"}, {"clover_id", std::to_string(clover->typeId)}});
        if (Clovers().IsPseudoNewbie(clover->typeId))
            StarmoneyShop2::ShowDialog(true);
        else
            SaleDialog::ShowDialog();
    }
    Close();
}
