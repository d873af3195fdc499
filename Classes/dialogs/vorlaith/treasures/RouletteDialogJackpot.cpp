/*
 * Runs the jackpot panel of the window: the last winner, the rolling sum, the lamps, and the show
 * of the player's own win. News of a winner passes through SetJackpotInfo, which compares it with
 * m_winner and either animates the change or sets the panel at once. Sums pass through
 * AnimateJackpotSumm, where m_isCounterBusy and m_pendingRoll keep one roll from cutting into
 * another. StartJackpotWin must be followed by EndJackpotWin, which ends the looped sound.
 */
#include "dialogs/vorlaith/treasures/RouletteDialog.h"

#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "engine/render/ParticleSystem.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/GameInfo.h"
#include "utils/NumberFormat.h"

using namespace engine;

namespace
{
constexpr const char* c_rollKey = "RouletteDialog::AnimateJackpotSumm";
constexpr const char* c_rubySoundKey = "RouletteDialog::RubySoundLoopCrutch";
constexpr float c_rubySoundLength = 1.05f; // seconds, like the next
constexpr float c_foreignWinLength = 1.3f;
constexpr float c_ownWinSpeed = 150;
} // namespace

// The last winner

void RouletteDialog::SetJackpotInfo(const Winner& winner, bool animate)
{
    // Must be compared before m_winner is overwritten. A winner already on the panel is not
    // animated again.
    const bool isNew = !(winner == m_winner);
    m_winner = winner;
    m_labelNoWinner->setVisible(winner.IsEmpty());
    m_stateNodePreviousWinner->setVisible(!winner.IsEmpty());
    if (!winner.IsEmpty() && animate && isNew)
        return AnimateJackpotWinner(winner);
    // The last state is where the animation would have ended, so the panel looks the same without
    // it.
    m_stateNodePreviousWinner->SetState(m_stateNodePreviousWinner->GetStateCount() - 1);
    ShowWinner(winner);
}

void RouletteDialog::ShowWinner(const Winner& winner)
{
    m_previousWinnerName->setString(winner.villageCaption);
    m_labelLastWinnerPot->setString(winner.IsEmpty() ? "" : FormatGrouped(winner.jackpot));
    m_lastPotContainer->UpdateLayout(HAlign::Right);
}

void RouletteDialog::AnimateJackpotWinner(const Winner& winner)
{
    // The old texts are taken from the labels themselves, so this must come before ShowWinner
    // overwrites them.
    m_labelOldWinner->setString(m_previousWinnerName->string());
    m_labelOldWinnerPot->setString(m_labelLastWinnerPot->string());
    // ShowWinner leaves an empty pot text when there was no winner, and then there is no old pot
    // to show.
    m_oldPotContainer->setVisible(!m_labelOldWinnerPot->string().empty());
    m_oldPotContainer->UpdateLayout(HAlign::Right);
    ShowWinner(winner);
    m_stateNodePreviousWinner->SetState(0);
    m_stateNodePreviousWinner->Play(0, RSX::StateNode::c_lastState, false, 30);
    if (winner.id == gc()->GetGameInfo().GetId())
        return; // his spin has shown it

    SoundHelper::GetDension()->PlaySound("sound/Roulette/jackpot_other.mp3");
    JackpotLampsAnimWinner();
    // The counter jumps to the pot that was won and then rolls down to 0. With an idle counter, a
    // pot of 5000 and a new sum of 1200, CatchUpWithJackpot shows 5000, 0, then 1200, as its own
    // roll waits for this one.
    SetJackpotSumm(winner.jackpot);
    AnimateJackpotSumm(0);
    scheduleOnce(
        [this](float) {
            // A spin may have begun in the meantime and set the lamps for itself, so they are left
            // alone then.
            if (!IsSpinning())
                JackpotLampsAnimStop();
        },
        c_foreignWinLength, "RouletteDialog::AnimateJackpotWinner::Lamps");
}

// The sum

void RouletteDialog::CatchUpWithJackpot()
{
    const auto& roulette = Roulette();
    // The winner goes first: his roll to 0 has to start before the current sum is asked for, or
    // the sum would be shown too early.
    SetJackpotInfo(roulette.GetJackpotWinner(), true);
    AnimateJackpotSumm(roulette.GetCurrentJackpot());
}

void RouletteDialog::AnimateJackpotSumm(int64_t sum, float speed)
{
    if (m_isCounterBusy)
    {
        // Replaces a roll that waits already: if 500 and then 700 come during a roll, the counter
        // goes straight on to 700.
        m_pendingRoll = {sum, speed};
        return;
    }
    const float duration = m_jackpotSumm->SetValue(sum, speed);
    // There is nothing to wait for, so the counter stays free for the next call.
    if (duration < 0.001f)
        return;
    m_isCounterBusy = true;
    scheduleOnce(
        [this](float) {
            // Must be cleared before the call below, which would otherwise put the roll back to
            // wait with no timer left to start it.
            m_isCounterBusy = false;
            unschedule(c_rollKey); // the next roll needs the key
            if (const std::optional<Roll> next = std::exchange(m_pendingRoll, std::nullopt))
                AnimateJackpotSumm(next->sum, next->speed);
        },
        duration, c_rollKey);
}

// The lamps: their first animation is the idle one, their last the winner's, and those between tell how near it is.

void RouletteDialog::JackpotLampsAnim()
{
    // With 6 animations this is 4: intervals 0 to 3 play animations 1 to 4, and a larger interval
    // asserts and plays 4, so the winner's animation 5 is never reached from here.
    const size_t nearest = m_rsxJackPotLamps->GetAnimationsAmount() - 2;
    const uint64_t proximity = Roulette().GetJackPotInterval();
    const bool isKnown =
        QX_ASSERT(proximity < nearest, "RouletteDialog::OnSpinResult: No animation for this jackpotProximity interval");
    m_rsxJackPotLamps->PlayAnimationLooped(isKnown ? proximity + 1 : nearest);
}

void RouletteDialog::JackpotLampsAnimWinner()
{
    m_rsxJackPotLamps->PlayAnimationLooped(m_rsxJackPotLamps->GetAnimationsAmount() - 1);
}

void RouletteDialog::JackpotLampsAnimStop()
{
    m_rsxJackPotLamps->PlayAnimationLooped(0);
}

// The player's own win

void RouletteDialog::StartJackpotWin()
{
    // Each ring stores its id, so EndJackpotWin stops the latest one.
    const auto ring = [this](float) {
        m_rubySoundId = SoundHelper::GetDension()->PlaySoundForce("sound/Roulette/jackpot_loop1.mp3");
    };
    // The first ring is made directly, as its id tells whether the sound plays at all; with a
    // negative id no loop is scheduled.
    ring(0);
    if (m_rubySoundId >= 0)
        schedule(ring, c_rubySoundKey, c_rubySoundLength);
    JackpotLampsAnimWinner();
    EmitRuby();
    AnimateJackpotSumm(0, c_ownWinSpeed);
}

void RouletteDialog::EndJackpotWin()
{
    // Without this the timer would start the sound again after it was stopped.
    unschedule(c_rubySoundKey);
    // The id is reset to -1, so a second call stops nothing.
    if (m_rubySoundId >= 0)
        SoundHelper::GetDension()->StopSound(std::exchange(m_rubySoundId, -1));
    JackpotLampsAnimStop();
}

void RouletteDialog::EmitRuby()
{
    ParticleSystem* rubies = ParticleSystem::create("ruby.plist");
    if (!rubies || !QX_ASSERT(rubies->texture(), "No texture!"))
        return;
    rubies->removeWhenFinished = true;
    // The ruby object serves as the mark for the particles: they take its place and scale and lie
    // one layer beneath it.
    rubies->setPosition(m_rsxJackpotRuby->position());
    rubies->setScale(m_rsxJackpotRuby->scaleX());
    m_jackpotWinContent->addChild(rubies, m_rsxJackpotRuby->z() - 1);
}
