/*
 * Makes the reward cards of the track, fills their popup and builds the animation for what was
 * collected. SetReward keeps the gifts that may be shown and sums them up in m_face, which
 * supplies the card's icon and amount. Once a reward is collected, SetFarmedReward replaces the
 * list but leaves m_face as it was. CreateFarmAnim uses both, so it has to run after
 * SetFarmedReward: the face is what the card promised, the list what the player got.
 */
#include "battle_pass/windows/BattlePassRewardItem.h"

#include "battle_pass/BattlePassManager.h"
#include "battle_pass/windows/BattlePassFarmRewardAnim.h"
#include "battle_pass/windows/BattlePassPopup.h"
#include "battle_pass/windows/BattlePassRewards.h"
#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"

using namespace battle_pass;
using Lib::RewardSubtype;
using Lib::RewardType;

// One class serves two clips; the names have to match those that the two create methods pass.
static const CCBClass<BattlePassRewardItem> s_blueItem("RewardItemBlue");
static const CCBClass<BattlePassRewardItem> s_goldItem("RewardItemGold");

namespace
{
// Wraps one side of a conversion record as a gift, so that ShowPrize can draw it.
Gift PlainResource(int id, int64_t amount)
{
    return {RewardType::Resource, RewardSubtype::Resource, id, amount};
}

void ShowPrize(const BattlePassPrize& prize, const Gift& gift)
{
    FillRewardIcon(gift, prize.icon);
    prize.amount.setString(GetRewardAmountText(gift));
}
} // namespace

BattlePassRewardItem* BattlePassRewardItem::CreateBlueItem(int lotId, const Lib::Rewards* rewards)
{
    return Create("RewardItemBlue", false, lotId, rewards);
}

BattlePassRewardItem* BattlePassRewardItem::CreateGoldItem(int lotId, const Lib::Rewards* rewards)
{
    return Create("RewardItemGold", true, lotId, rewards);
}

BattlePassRewardItem* BattlePassRewardItem::Create(const char* clip, bool isGold, int lotId,
                                                   const Lib::Rewards* rewards)
{
    auto* item = Dialogs().CreatePart<BattlePassRewardItem>(Model("BattlePassRewardItem"), clip);
    if (!item)
        return nullptr;
    item->m_isGold = isGold;
    // Fills labels and nodes of the clip, so it has to wait until the part has been created.
    item->SetReward(lotId, rewards);
    return item;
}

void BattlePassRewardItem::SetReward(int lotId, const Lib::Rewards* rewards)
{
    m_lotId = lotId;
    // Adds to the list without clearing it, so it is meant for a fresh item. Gifts of 100 and 50
    // stay separate in the list and make a face of 150. If none may be shown, the face keeps its
    // defaults.
    for (const Gift& gift : utils::gift::GiftsFromFlat(rewards))
    {
        if (!IsShownReward(gift))
            continue;
        if (m_filteredReward.empty())
            m_face = gift;
        else
        {
            // One icon stands for the whole sum, so the types have to agree. The ids aren't
            // compared.
            QX_ASSERT(gift.type == m_face.type, "Lot %d of the battle pass mixes types of rewards", lotId);
            m_face.amount += gift.amount;
        }
        m_filteredReward.push_back(gift);
    }
    m_labelRewardAmount->SetText(GetRewardAmountText(m_face));
    m_spriteFrame->setVisible(FillRewardIcon(m_face, *m_nodeForIcon));
}

void BattlePassRewardItem::SetState(State state)
{
    // The number of the state is used as the index in the clip, so the order of State must match
    // the clip's states. An index out of range leaves the old state.
    if (QX_ASSERT(int(state) < m_stateNodeRewardState->GetStateCount(), "Incorrect reward state."))
        m_stateNodeRewardState->SetState(int(state));
    if (state == State::Available)
        m_labelCollect->setString(tr("T_COLLECT"));
}

void BattlePassRewardItem::SetFarmedReward(const std::vector<Gift>& gifts)
{
    m_filteredReward.clear();
    std::ranges::copy_if(gifts, std::back_inserter(m_filteredReward), IsShownReward);
    SetState(State::Collected);
}

void BattlePassRewardItem::OnCollect()
{
    // When the manager doesn't take the request, the button stays usable.
    if (!BattlePass().CollectReward(m_lotId))
        return;
    utils::sound::PlayClickSound();
    // Prevents a second request for the lot while the first is pending; AllowCollecting enables it
    // again.
    m_button_OnCollect->setEnabled(false);
}

void BattlePassRewardItem::FillPopup(BattlePassPopup& popup)
{
    // Asked anew for each popup, so a pass bought meanwhile removes the hint without rebuilding
    // the card.
    const bool isLocked = m_isGold && !BattlePass().OwnsGoldPass();
    popup.SetRewardData(isLocked ? tr("T_BATTLEPASS_REWARD_LOCKED_G") : "", m_filteredReward, this);
}

/// The button takes its own touches, and none while the server is asked.
bool BattlePassRewardItem::IsTouchInside(const engine::Touch* touch) const
{
    // A hidden button takes nothing away: then the whole card answers.
    const bool isOnButton = m_button_OnCollect->isVisibleOnStage() && IsTouchInBB(touch, m_button_OnCollect.GetNode());
    return !isOnButton && IsTouchInBB(touch, m_stateNodeRewardState.GetNode());
}

engine::Vec2 BattlePassRewardItem::GetIconScreenPosition() const
{
    return m_nodeForIcon->toWorldFromAnchor({});
}

// What was collected

BattlePassFarmRewardAnimBase* BattlePassRewardItem::CreateFarmAnim(const GiftReward& reward) const
{
    // Reads the first record, so it may be called only when something was converted; the order of
    // the conditions below ensures that, and that there is a gift.
    const auto isWhole = [&] {
        const auto& records = reward.converted.begin()->second;
        return reward.converted.size() == 1 && records.size() == 1 && m_filteredReward[0].amount >= records[0].amount;
    };
    // Single means one gift with no conversion, or with just one record whose amount the gift
    // covers: a gift of 500 passes with a record of 500 but not with one of 600.
    const bool isSingle = m_filteredReward.size() == 1 && (reward.converted.empty() || isWhole());
    BattlePassFarmRewardAnimBase* animation = isSingle ? CreateSingleReward(reward) : CreateMultipleReward(reward);
    if (animation)
        ShowPrize(animation->GetPrize(), m_face);
    return animation;
}

BattlePassFarmRewardAnimBase* BattlePassRewardItem::CreateSingleReward(const GiftReward& reward) const
{
    const bool isRandom = m_face.type == RewardType::Random;
    const bool isConverted = !reward.converted.empty();
    if (!isRandom && !isConverted)
        return BattlePassFarmRewardAnimBase::CreateFarmAnim();

    // Relies on the caller having checked that there is exactly one gift.
    const Gift& gift = m_filteredReward[0];
    BattlePassFarmRewardAnimConvert* animation = nullptr;
    if (isRandom && isConverted)
    {
        const auto& [id, records] = *reward.converted.begin();
        QX_ASSERT(gift.id == id, "Incorrect single converted reward");
        // Three steps: the face, then what was converted, then the final gift.
        auto* threefold = BattlePassFarmRewardAnimRndConvert::CreateFarmAnim();
        if (threefold)
            ShowPrize(threefold->GetConvertedPrize(), PlainResource(records[0].fromId, records[0].fromAmount));
        animation = threefold;
    }
    else
        animation = BattlePassFarmRewardAnimConvert::CreateFarmAnim(isRandom);
    if (animation)
        ShowPrize(animation->GetFinalPrize(), gift);
    return animation;
}

BattlePassFarmRewardAnimBase* BattlePassRewardItem::CreateMultipleReward(const GiftReward& reward) const
{
    auto* animation = BattlePassFarmRewardAnimMultiple::CreateFarmAnim();
    if (!animation)
        return nullptr;
    // A copy, because the amount is reduced below while the popup still needs the stored list.
    for (Gift gift : m_filteredReward)
    {
        const auto records = reward.converted.find(gift.id);
        // Converted amounts get items of their own below, so they are taken out here: of 500 with
        // a record of 200, 300 stay in the plain item. The type is checked because other gifts may
        // have the same id.
        if (gift.type == RewardType::Resource && records != reward.converted.end())
        {
            for (const Converted& record : records->second)
                gift.amount -= record.amount;
            if (gift.amount <= 0)
                continue; // all of it was given in place of something
        }
        if (auto* item = animation->AddItem())
            ShowPrize(item->GetFinalPrize(), gift);
    }
    for (const auto& [id, records] : reward.converted)
    {
        for (const Converted& record : records)
        {
            auto* item = animation->AddConvertedItem();
            if (!item)
                continue;
            ShowPrize(item->GetConvertedPrize(), PlainResource(record.fromId, record.fromAmount));
            ShowPrize(item->GetFinalPrize(), PlainResource(id, record.amount));
        }
    }
    return animation;
}
