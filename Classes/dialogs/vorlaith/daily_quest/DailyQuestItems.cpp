/*
 * Draws the two kinds of reward pictures in the daily quest dialog: the prizes of a day, which can
 * fly off to a place on the screen, and the milestones, which carry a day number and a received
 * mark. Both are built from the same model file and keep the gift they were last given, from which
 * their hints are worked out on demand. A milestone with a random consumable can later be told
 * what came out of it, and its icon and hint then change together.
 */
#include "dialogs/vorlaith/daily_quest/DailyQuestItems.h"

#include "battle_pass/windows/BattlePassRewards.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

#include <algorithm>

using namespace engine;
using Lib::RewardSubtype;
using Lib::RewardType;

CCB_CLASS(DailyQuestMilestone);
CCB_CLASS(DailyQuestPrize);

namespace
{
constexpr const char* c_model = "Dialogs/DailyQuest/DailyQuestDialog.rsa";
constexpr float c_flightTime = 0.5f;
constexpr float c_lightPeriod = 12;

// Compares by order, so the random consumable subtypes have to stay next to each other in the
// schema, from skip to boost.
bool IsRandomConsumable(const Gift& gift)
{
    return gift.type == RewardType::Random && gift.subtype >= RewardSubtype::Random_ConsumableSkip &&
           gift.subtype <= RewardSubtype::Random_ConsumableBoost;
}

/// Its name, or what an item does.
std::string Describe(const Gift& gift)
{
    if (gift.type == RewardType::Resource)
        return tr("T_RESOURCE_" + std::to_string(gift.id));
    if (gift.type == RewardType::Consumable)
        return tr("T_CONSUMABLE_" + std::to_string(gift.id) + "_DESC");
    if (!IsRandomConsumable(gift))
        return battle_pass::GetRewardName(gift);
    switch (gift.subtype)
    {
    case RewardSubtype::Random_ConsumableSkip:
        return tr("T_CONSUMABLE_RND_SKIP_DESC");
    case RewardSubtype::Random_ConsumableUpgrade:
        return tr("T_CONSUMABLE_RND_UPGRADE_DESC");
    // Takes whatever else lies in the range checked above, boost included.
    default:
        return tr("T_CONSUMABLE_RND_BOOST_DESC");
    }
}
} // namespace

// What a day earns

DailyQuestPrize* DailyQuestPrize::Create()
{
    return Dialogs().CreatePart<DailyQuestPrize>(c_model, "DailyQuestPrize");
}

void DailyQuestPrize::SetGift(const Gift& gift)
{
    m_gift = gift;
    battle_pass::FillRewardIcon(gift, *m_nodeForIcon);
    m_labelAmount->setString(FormatShort(gift.amount));
}

void DailyQuestPrize::SetDay()
{
    utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), "star_gold.png");
    m_labelAmount->setString("+1");
}

void DailyQuestPrize::FlyTo(const Vec2& place, float delay)
{
    // The place is given in world coordinates, while a node moves in those of its parent.
    Action* flight = easeIn(MoveTo::create(c_flightTime, parent()->toNode(place)), 2.3f);
    Action* shrinking = easeIn(ScaleTo::create(c_flightTime, scale() * 0.4f), 2.3f);
    // The node ends up hidden, but its old place and scale are not put back.
    motion::Restart(this, Sequence::create(Delay::create(delay), Spawn::create(flight, shrinking), Hide::create()));
}

std::string DailyQuestPrize::GetHint() const
{
    return Describe(m_gift);
}

bool DailyQuestPrize::IsTouched(const Touch* touch) const
{
    return NodeTouches::IsInside(m_nodeForIcon.GetNode(), touch);
}

// What a step of the round brings

DailyQuestMilestone* DailyQuestMilestone::Create()
{
    return Dialogs().CreatePart<DailyQuestMilestone>(c_model, "DailyQuestMilestone");
}

void DailyQuestMilestone::SetGift(const Gift& gift, int day)
{
    m_gift = gift;
    m_day = day;
    battle_pass::FillRewardIcon(gift, *m_nodeForIcon);
    // An amount of 0 still reads as x1.
    m_labelAmount->setString("x" + FormatGrouped(std::max<int64_t>(gift.amount, 1)));
    m_labelDay->setString(std::to_string(day));
}

void DailyQuestMilestone::SetReceived(bool received)
{
    m_spriteCheck->setVisible(received);
    m_labelAmount->setVisible(!received);
    m_spriteLight->setVisible(!received);
    // Stopped first in either case, so that a repeated call does not add a second spin to a
    // running one.
    m_spriteLight->stopAllActions();
    if (!received)
        motion::Spin(m_spriteLight, c_lightPeriod);
}

std::string DailyQuestMilestone::GetHint() const
{
    return Describe(m_gift);
}

bool DailyQuestMilestone::IsTouched(const Touch* touch) const
{
    return NodeTouches::IsInside(m_nodeForIcon.GetNode(), touch);
}

void DailyQuestMilestone::Reveal(const std::vector<Gift>& gifts)
{
    const auto item = std::ranges::find(gifts, RewardType::Consumable, &Gift::type);
    if (!IsRandomConsumable(m_gift) || item == gifts.end())
        return;
    // From here on the gift is no longer random, so a further call returns early and the hint
    // describes the item itself.
    m_gift = *item;
    battle_pass::FillRewardIcon(m_gift, *m_nodeForIcon);
    motion::Bump(m_nodeForIcon, 1.5f, 0.2f, 0.4f);
}
