/*
 * Handles the reward cart, where bought resources wait until the stores have room.
 * RequestRewardCartResources fetches the content, and OnGotRewardCart refills the shared list.
 * FarmRewardCartResources sends one request at a time, and OnRewardCartFarmed takes over both the
 * remaining cart and the goods that the server has handed out. The client adds what the answer
 * names and doesn't work out by itself what fits.
 */
#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/CollectGifts.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/village/BuildingManager.h"
#include "network/GameProtocol.h"

#include "schemas/rewards_generated.h"

#include <rapidjson/document.h>

using Lib::RewardType;

namespace
{
void TellStoreIsFull(int resourceId)
{
    static const std::map<int, const char*> c_hints{{c_resourceGold, "T_HINT_TREASURY_FULL_SHORT"},
                                                    {c_resourceFood, "T_HINT_BARN_FULL_SHORT"},
                                                    {c_resourceSand, "T_HINT_SAND_FULL_SHORT"}};
    if (!HomeGuiInterface::GetInterface())
        return;
    const auto* hint = utils::Find(c_hints, resourceId);
    if (QX_ASSERT(hint, "There is unexpected missing resource = %d", resourceId))
        gc()->AddNotification(tr(*hint));
}

/// Whether anything of it fits into the stores. The player is told of those that are full.
bool CheckRoom(const std::vector<Gift>& cart)
{
    // The loop goes on after finding room so that the other full stores are named as well. With
    // gold at 900 of 1000 and food at 500 of 500, the player is told about food and the result is
    // still true.
    bool hasRoom = false;
    for (const Gift& gift : cart)
    {
        if (gift.type != RewardType::Resource)
            continue;
        // Starmoney is not measured against a store, so one such gift is enough, and the gifts
        // behind it are not looked at.
        if (gift.id == c_resourceStarMoney)
            return true;
        if (Resources().GetResource(gift.id) < Buildings().GetMaxResource(gift.id))
            hasRoom = true;
        else
            TellStoreIsFull(gift.id);
    }
    return hasRoom;
}
} // namespace

void SaleBundleManager::RequestRewardCartResources()
{
    m_protocol->AddRequestToBatch("bundle_rewardGet", "bundle_rewardGet", false);
}

void SaleBundleManager::OnGotRewardCart(const JsonValue& result)
{
    // Made once and then refilled, so pointers handed out earlier show the new content.
    if (!m_cart)
        m_cart = std::make_shared<std::vector<Gift>>();
    ReadRewardData(result, "reward", *m_cart, false);
    m_cartUpdated.Call();
}

bool SaleBundleManager::FarmRewardCartResources()
{
    // Done before the checks, so the tutorial step counts even when the cart turns out to be
    // empty.
    if (Voyage().IsAnyRewardCollected() && !Crusade::IsTutorStepCompleted(Crusade::RewardCart))
        Crusade::SetTutorStepCompleted(Crusade::RewardCart, true);
    // The order matters: the first test guards the dereference of m_cart, and the second keeps
    // repeated taps from naming the full stores again while an answer is due.
    if (IsRewardCartEmpty() || m_farmInProgress || !CheckRoom(*m_cart))
        return false;
    m_farmInProgress = true;
    m_protocol->AddRequestToBatch("bundle_rewardFarm", "bundle_rewardFarm", false);
    return true;
}

void SaleBundleManager::OnRewardCartFarmed(const JsonValue& result)
{
    m_farmInProgress = false;
    if (result.IsFalse()) // refused: everything is still in it
        return RequestRewardCartResources();
    // The same answer carries what is left in the cart. Listeners of the cart update therefore run
    // before the given resources are added to the stock.
    OnGotRewardCart(result);

    std::vector<Gift> given;
    ReadRewardData(result, "given", given, false);
    std::vector<Gift> farmed;
    for (const Gift& gift : given)
    {
        // Units are not expected here, but they are still handed over through the portal and left
        // out of the farmed list.
        if (!QX_ASSERT(gift.type != RewardType::Unit,
                       "SaleBundleManager::OnFarmRewardCartResources: Units shouldnt be in bundle reward cart."))
        {
            CollectGifts({gift}, {.throughPortal = true});
        }
        else if (QX_ASSERT(
                     gift.type == RewardType::Resource,
                     "SaleBundleManager::OnFarmRewardCartResources: Unknown bundle reward cart resource farmed.") &&
                 gift.amount > 0)
        {
            Resources().AddResource(gift.id, gift.amount);
            farmed.push_back(gift);
        }
    }
    gc()->UpdateGui();
    // Fired last, when the stock and the interface already show the new amounts.
    if (!farmed.empty())
        m_cartFarmed.Call(farmed);
}
