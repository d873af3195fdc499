/*
 * Hands out rewards by sending each gift, according to its type, to the current receiver, which is
 * the game unless SetRewardReceiver has put another in its place. Consumables are the exception:
 * they are only noted on the way, and one request for their list follows at the end. Flat rewards
 * are turned into gifts first and then take the same path.
 */
#include "game_logic/economy/CollectGifts.h"

#include "common/utils/Assert.h"
#include "game_logic/army/UnitBreeder.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"

#include "schemas/rewards_generated.h"

#include <algorithm>

using Lib::RewardSubtype;
using Lib::RewardType;

namespace
{
RewardReceiver s_game;
RewardReceiver* s_receiver = &s_game;

void CollectUnits(const Gift& gift, const CollectOptions& options)
{
    UnitBreeder units;
    units.kind = UnitBreeder::Added;
    units.unitId = gift.id;
    units.count = int32_t(gift.amount);
    if (options.throughPortal)
    {
        const engine::Rect portal = SaleBundleTable().GetPortalRect();
        // Position and delay are filled in for this kind only.
        units.kind = UnitBreeder::AtPosition;
        units.x = portal.x;
        units.y = portal.y;
        units.delay = options.delay;
    }
    s_receiver->AddUnits(units);
}

void CollectResource(const Gift& gift, const CollectOptions& options)
{
    // Leaving here or at the next check also skips the unlock below, so a building is announced
    // only together with its resource.
    if (!options.addResources)
        return;
    if (options.skipCartResources && SaleBundleTable().IsRewardCartResource(gift.type, gift.id))
        return;
    s_receiver->AddResource(gift.id, gift.amount);
    const int32_t decorId = Lib::Loc::Get<Lib::ResourceLib>()->GetDecorIdByResourceId(gift.id);
    if (decorId > 0)
        s_receiver->BuildingUnlocked(decorId);
}

bool IsConsumable(const Gift& gift)
{
    // This relies on the order of the subtypes in the schema: whatever stands between these two
    // counts as a consumable.
    return gift.type == RewardType::Consumable ||
           (gift.type == RewardType::Random && gift.subtype >= RewardSubtype::Random_ConsumableSkip &&
            gift.subtype <= RewardSubtype::Random_ConsumableBoost);
}

void CollectReward(const Gift& gift, const CollectOptions& options)
{
    switch (gift.type)
    {
    case RewardType::Unit:
        if (gift.amount >= 1)
            CollectUnits(gift, options);
        return;
    case RewardType::Artefact:
        s_receiver->AddArtefact(gift.id);
        return;
    case RewardType::Spell:
        if (gift.amount >= 1)
            s_receiver->AddSpell(gift.id, gift.amount);
        return;
    case RewardType::Resource:
        if (gift.amount >= 1)
            CollectResource(gift, options);
        return;
    case RewardType::Boost:
        s_receiver->RequestBoosts();
        return;
    // Percentages, event building upgrades and random gifts that aren't consumables end up here.
    // They can't be added locally, so the state is fetched anew, and the loop in CollectGifts goes
    // on with the next gift.
    default:
        QX_ASSERT(false, "Uncollectable gift %i", gift.id);
        s_receiver->Recover();
    }
}
} // namespace

void SetRewardReceiver(RewardReceiver* receiver)
{
    // The receiver isn't owned. It has to live until another one, or null, is set.
    s_receiver = receiver ? receiver : &s_game;
}

void CollectGifts(const std::vector<Gift>& gifts, const CollectOptions& options)
{
    bool hasConsumables = false;
    for (const Gift& gift : gifts)
    {
        if (IsConsumable(gift))
            hasConsumables = true;
        else
            CollectReward(gift, options);
    }
    // Three consumables in one reward still make one request.
    if (hasConsumables)
        s_receiver->RequestConsumablesList();
}

void CollectGifts(const Lib::Rewards* rewards, const CollectOptions& options)
{
    CollectGifts(utils::gift::GiftsFromFlat(rewards), options);
}

bool CanInstantCollectGifts(const Lib::Rewards* rewards)
{
    // An empty reward must be refused here, since all_of is true for an empty range. Boosts and
    // consumables fail the check below because collecting them means asking the server.
    if (!rewards || !rewards->entries() || rewards->entries()->size() == 0)
        return false;
    return std::all_of(rewards->entries()->begin(), rewards->entries()->end(), [](const Lib::RewardEntry* entry) {
        const RewardType type = entry->type();
        return type == RewardType::Unit || type == RewardType::Artefact || type == RewardType::Spell ||
               type == RewardType::Resource;
    });
}
