/*
 * Shows one gift, or one conversion of stones into scrolls, on a card that goes through a row of
 * stages. SetReward and SetConvertedReward fill the labels and icons through ShowStones and then
 * enter Coming. From there the ends of animations and the player's taps lead on through Enter,
 * which changes the animation, the sound and the end handler together. Leave puts the card away
 * and signals that the next one may come. Once a plain gift is face up, a labelled frame starts
 * the count on the progress bar.
 */
#include "dialogs/vorlaith/heroes/shop/HeroPortalRewardCard.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

#include <cmath>

using std::to_string;
using tavern::Stone;

CCB_CLASS(HeroPortalRewardCard);

namespace
{
constexpr float c_countTime = 0.37f;

std::string SoundOf(const char* name)
{
    return std::string("sound/Dialog/TavernDialog/") + name + ".mp3";
}
} // namespace

HeroPortalRewardCard::~HeroPortalRewardCard()
{
    StopLoop();
}

void HeroPortalRewardCard::StopLoop()
{
    // The handle is reset to -1, which stands for no loop, so a second call does nothing.
    if (const int sound = std::exchange(m_loopSound, -1); sound >= 0)
        SoundHelper::GetDension()->StopSound(sound);
}

// What it shows

bool HeroPortalRewardCard::SetReward(const Gift& gift)
{
    m_isConverted = false;
    if (!ShowStones(gift, gift.id, gift.amount))
        return false;
    // The gift is already among the held stones, so it is taken off for the starting count. With
    // 45 held, a gift of 15, reached 20 and needed 50, the bar starts at 10/30 and ends at 25/30.
    const int64_t before = tavern::Held(gift.id) - gift.amount;
    // Set before ShowCount, or a level that was within reach before this gift would be announced
    // again.
    m_hasReached = before >= m_stone.needed;
    m_labelToLevel->setString(m_stone.DescribeNextLevel(m_hasReached));
    ShowCount(before - m_stone.reached, m_stone.needed - m_stone.reached);
    CountUp(gift.amount);
    Enter(Coming);
    return true;
}

bool HeroPortalRewardCard::SetConvertedReward(const Gift& gift, const Converted& conversion)
{
    m_isConverted = true;
    if (!ShowStones(gift, conversion.fromId, conversion.fromAmount))
        return false;
    m_labelScrollAmount->setString(to_string(conversion.amount));
    Enter(Coming);
    return true;
}

bool HeroPortalRewardCard::ShowStones(const Gift& gift, int resourceId, int64_t amount)
{
    // The node is used again for each card, so a count or level animation left from the last one
    // must not write into the new labels.
    m_countConnection.Disconnect();
    m_levelConnection.Disconnect();
    m_stateNodeProgress->stopAllActions();
    m_stateNodeLevel->SetState(0);
    if (!QX_ASSERT(gift.type == Lib::RewardType::Resource,
                   "HeroPortalRewardCard::SetReward: Incorrect reward type. Must be resource."))
        return false;
    const auto stone = Stone::Find(resourceId);
    if (!QX_ASSERT(stone,
                   "HeroPortalRewardCard::SetResource: Incorrect reward resource (%d). Must be resource for hero unit "
                   "or hero skill.",
                   resourceId))
        return false;

    m_stone = *stone;
    m_resourceId = resourceId;
    for (RSX::StateNode* icon :
         {m_stateNodeResIcon.GetNode(), m_stateNodeProgressResIcon.GetNode(), m_stateNodeResIconFly1.GetNode(),
          m_stateNodeResIconFly2.GetNode(), m_stateNodeResIconFly3.GetNode()})
        if (icon)
            icon->SetState(stone->kind);
    // Tier 1 takes state 0; the lower bound keeps a tier of 0 from giving -1.
    m_stateNodeHeroIcon->SetState(std::max(tavern::GetTier(stone->heroId) - 1, 0));
    m_labelResourceAmount->setString(FormatGrouped(amount));

    const std::string hero = TextFor("T_UNIT_", stone->heroId);
    const bool isHeros = stone->kind == Stone::ForHero;
    m_labelRewardTitle->setString(isHeros ? hero : TextFor("T_SKILL_", stone->skillId));
    m_labelHeroName->setString(isHeros ? std::string() : hero);
    m_labelRewardDesc->setString(tr(isHeros ? "T_HERO_STONES_DESC" : "T_SKILL_STONES_DESC"));
    if (isHeros)
        tavern::ShowHero(m_nodeFroHeroIcon.GetNode(), stone->heroId);
    else
        tavern::ShowSkill(m_nodeFroHeroIcon.GetNode(), stone->skillId);
    return true;
}

/// The stones fly onto the bar once the card has turned up.
void HeroPortalRewardCard::CountUp(int64_t gained)
{
    const auto begin = [this, gained](const std::string& moment) {
        if (moment != "progress_start" || m_isConverted)
            return;
        const int64_t total = m_stone.needed - m_stone.reached;
        const int64_t from = tavern::Held(m_resourceId) - gained - m_stone.reached;
        // With 10 at the start and 15 gained, a share of 0.5 shows 10 + 8 = 18, as 7.5 is rounded
        // up; a share of 1 shows 25.
        const auto step = [=, this](float share) { ShowCount(from + std::llround(double(gained) * share), total); };
        m_stateNodeProgress->runAction(FuncAnimation::create(step, c_countTime));
    };
    m_countConnection = m_multiStateNode->GetLabledFrameConnection().Connect(begin);
}

void HeroPortalRewardCard::ShowCount(int64_t have, int64_t total)
{
    // Each step of the count comes through here, and the flag lets the level animation start only
    // once. The text about the next level changes at a labelled frame of that animation, not at
    // once.
    if (have >= total && !m_hasReached)
    {
        m_hasReached = true;
        m_levelConnection = m_stateNodeLevel->GetLabledFrameConnection().Connect(
            [this](const std::string&) { m_labelToLevel->setString(m_stone.DescribeNextLevel(m_hasReached)); });
        tavern::Play(*m_stateNodeLevel);
    }
    // When needed equals reached there is nothing left to count, so the text is emptied.
    const bool isAtTop = total < 1;
    m_labelResProgress->setString(isAtTop ? std::string() : to_string(have) + "/" + to_string(total));
    tavern::ShowBar(*m_stateNodeProgress, isAtTop ? 1 : have, total);
}

// Its way

void HeroPortalRewardCard::Enter(Stage stage)
{
    // Indexed by Stage, so the names must stay in the order of that enum.
    static constexpr const char* c_sounds[] = {"",
                                               "CardBackZoom",
                                               "CardBackLoop",
                                               "CardFlip2",
                                               "CardFaceReciveReward2",
                                               "CardFaceReciveRewardEnd",
                                               "CardFaceConvertRes",
                                               "CardFaceConvertResEnd"};
    StopLoop();
    // A tap can turn the card while it is still coming. The old handler would then put it face
    // down again when an animation ends.
    m_stageConnection.Disconnect();
    m_multiStateNode->SetMulti(stage);
    tavern::Play(*m_multiStateNode, stage == FaceDown);
    const int sound = SoundHelper::GetDension()->PlaySound(SoundOf(c_sounds[stage]), stage == FaceDown);
    // Only the face-down sound loops, so only its handle is kept for StopLoop.
    if (stage == FaceDown)
        m_loopSound = sound;
    if (stage == Coming)
        m_stageConnection = m_multiStateNode->GetAnimationEndedConnection().Connect([this] { Enter(FaceDown); });
    if (stage == RewardLeaving || stage == ConversionLeaving)
        m_stageConnection = m_multiStateNode->GetAnimationEndedConnection().Connect([this] { Leave(); });
}

void HeroPortalRewardCard::Leave()
{
    m_stageConnection.Disconnect();
    // Away is set before the signal, so that it can't overwrite a stage that a listener brings
    // about.
    m_multiStateNode->SetMulti(Away);
    m_nextReward.Call();
}

bool HeroPortalRewardCard::Tap()
{
    switch (m_multiStateNode->GetMulti())
    {
    case Away:
        return false;
    // A card that is still coming can be turned at once, without waiting for it to lie face down.
    case Coming:
    case FaceDown:
        Enter(m_isConverted ? Conversion : Reward);
        return true;
    case Reward:
        Enter(RewardLeaving);
        return true;
    case Conversion:
        Enter(ConversionLeaving);
        return true;
    default:
        // A tap while the card is leaving cuts that short. False speaks of this card only: by then
        // Leave has already asked for the next one.
        Leave();
        return false;
    }
}
