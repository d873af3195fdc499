/*
 * Sells the stones of one shop offer and shows how far the player's stones reach towards the next
 * level. Init follows the offer, finds the hero or skill that its reward resource belongs to and
 * fills the window; if either step fails, Show returns null. Buying goes through the base class's
 * BuySlot.
 */
#include "dialogs/vorlaith/heroes/shop/TavernShopSlotInfo.h"

#include "common/utils/Assert.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/army/HeroPortalLib.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

using std::to_string;

CCB_CLASS(TavernShopSlotInfo);

TavernShopSlotInfo* TavernShopSlotInfo::Show(size_t slot)
{
    auto* window = tavern::CreateWindow<TavernShopSlotInfo>();
    return window && window->Init(slot) ? Dialogs().PushDialog(window) : nullptr;
}

bool TavernShopSlotInfo::Init(size_t slot)
{
    if (!FollowSlot(slot))
        return false;
    const CostPair& reward = HeroPortalTable().GetShopItem(GetSlot().libId)->GetReward();
    const auto stone = tavern::Stone::Find(reward.resourceId);
    if (!QX_ASSERT(stone,
                   "TavernShopSlotInfo::SetInfo: Incorrect reward resource (%d). Must be resource for hero unit or "
                   "hero skill.",
                   reward.resourceId))
        return false;
    // Both fields must be set before ShowStones is called below, since it works out its numbers
    // from them.
    m_resourceId = reward.resourceId;
    m_stone = *stone;

    StatManager::Parameters report{
        {"action", "open"}, {"shopId", to_string(GetSlot().libId)}, {"heroId", to_string(stone->heroId)}};
    if (stone->kind == tavern::Stone::ForHero)
    {
        tavern::ShowHero(m_nodeForPicture.GetNode(), stone->heroId);
        m_labelTitle->setString(tr("T_BUY_HERO_STONE"));
        m_labelWatsInside->setString(TextFor("T_UNIT_", stone->heroId));
        m_labelStoneDesc->SetText(tr("T_HERO_STONE_USE"));
    }
    else
    {
        tavern::ShowSkill(m_nodeForPicture.GetNode(), stone->skillId);
        m_labelTitle->setString(tr("T_BUY_SKILL_STONE"));
        m_labelWatsInside->setString(TextFor("T_SKILL_", stone->skillId));
        m_labelStoneDesc->SetText(tr("T_SKILL_STONE_USE"));
        report["skillId"] = to_string(stone->skillId);
    }
    gc()->GetStatManager()->Event("HeroShoplInfo", report);
    // The kind serves directly as the state's index, so its values and the order of the model's
    // states have to agree.
    m_stateNodeResProgress->SetState(stone->kind);
    m_stateNodeResAnim->SetState(stone->kind);
    m_labelStonesAmount->setString("x" + to_string(reward.amount));
    ShowStones();
    // The held amount is read anew at each labelled frame of the animation, so the count changes
    // in step with what is played.
    m_countedConnection =
        m_stateNodeAnim->GetLabledFrameConnection().Connect([this](const std::string&) { ShowStones(); });
    return true;
}

void TavernShopSlotInfo::ShowStones()
{
    // Both numbers are counted from m_stone.reached: with 35 held, 20 reached and 50 needed, the
    // label reads 15/30.
    const int64_t have = tavern::Held(m_resourceId) - m_stone.reached;
    const int64_t need = m_stone.needed - m_stone.reached;
    // When needed equals reached, 0 of 0 would pass as enough; the test for more than 0 prevents
    // that.
    m_labelToLevel->setString(m_stone.DescribeNextLevel(have > 0 && have >= need));
    m_labelProgress->setString(to_string(have) + "/" + to_string(need));
    tavern::ShowBar(*m_stateNodeProgress, have, need);
}

void TavernShopSlotInfo::OnBuy()
{
    BuySlot();
}

void TavernShopSlotInfo::OnCloseInternal()
{
    gc()->GetStatManager()->Event("HeroShoplInfo", {{"action", "close"}, {"shopId", to_string(GetSlot().libId)}});
}
