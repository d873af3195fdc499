/*
 * Works out "new" markers on request from the levels and free resources in DiamondManager and the
 * rules in DiamondLib. The questions for a kind of target or a resource lead to the one for a
 * single target, which tries its diamonds with CanAffordNextStep. The state kept here is m_locks:
 * Init loads it, and both LockResourceShown and UnlockAbility change it through
 * SetAbilityResource, which saves it.
 */
#include "game_logic/treasures/DiamondUpdatesController.h"

#include "common/utils/Find.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/treasures/DiamondLib.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/treasures/DiamondManager.h"
#include "game_logic/village/BuildingManager.h"
#include "utils/JsonArgs.h"

#include "schemas/diamonds_generated.h"

using Lib::DiamondLib;

void DiamondUpdatesController::Init()
{
    using namespace JsonHelperWrite;
    // The old marks go first, so a second Init can't keep one that the settings no longer hold.
    m_locks.clear();
    const JVal& saved = UserSettings().GetJsonSetting(UserSettingKeys::DiamondLocks);
    EnumerateArr(saved, "last", [this](uint64_t, const JVal& lock) {
        int id = 0;
        int amount = 0;
        if (ReadInt(GetValue(lock, "id"), id) && ReadInt(GetValue(lock, "amount"), amount))
            m_locks[id] = amount;
    });
}

void DiamondUpdatesController::SaveLocks() const
{
    JVal locks(rapidjson::kArrayType);
    for (const auto& [id, amount] : m_locks)
        JsonHelperWrite::PushBack(locks, Args{{"id", id}, {"amount", amount}});
    Args saved{{"last", std::move(locks)}};
    UserSettings().SetSetting(UserSettingKeys::DiamondLocks, saved);
}

/// The next step is the unlock while that is open, else the next level.
bool DiamondUpdatesController::CanAffordNextStep(int diamondId) const
{
    const auto* diamonds = Sl::Get<DiamondManager>();
    const auto* rules = Lib::Loc::Get<DiamondLib>();
    const Lib::Diamond::Type* type = rules->GetDiamondType(diamondId);
    if (!type || !diamonds->HasUnlockResource(*type))
        return false;
    const int level = diamonds->GetDiamondLevel(diamondId);
    const Lib::Diamond::Level* next = rules->GetDiamondLevel(diamondId, level + 1);
    // At level 0 an unlock not yet marked c_unlocked is the next step, so the upgrade cost isn't
    // looked at: a mark of 0 or 40 is enough, while -1 makes the cost of level 1 count. A diamond
    // without a next level gives no marker.
    const bool isLocked = level == 0 && NeedsUnlock(*type) && GetLockResource(type->unlockResId()) >= 0;
    return next && (isLocked || diamonds->GetDiamondResource(type->upgradeResId()) >= next->upgradeCost());
}

bool DiamondUpdatesController::HasNewMarker(bool isUnit, int targetId) const
{
    const auto* diamonds = Diamonds().GetDiamondsInfoForTarget(isUnit, targetId);
    const auto* buildings = Sl::Get<BuildingManager>();
    return diamonds &&
           (isUnit ? buildings->IsUnitProductionAvailable(targetId)
                   : buildings->GetMaxAvailableBuildings(targetId) > 0) &&
           std::ranges::any_of(*diamonds, [this](const auto& diamond) { return CanAffordNextStep(diamond.second); });
}

bool DiamondUpdatesController::HasNewMarker(bool isUnit) const
{
    return std::ranges::any_of(Diamonds().GetDiamondsInfo(isUnit),
                               [&](const auto& target) { return HasNewMarker(isUnit, target.first); });
}

bool DiamondUpdatesController::HasNewMarkerForResource(int resourceId) const
{
    const std::vector<int32_t>* ids = Diamonds().GetDiamondsByResourceId(resourceId);
    return ids && std::ranges::any_of(*ids, [this](int id) {
               const Lib::Diamond::Type* type = DiamondTable().GetDiamondType(id);
               return type && HasNewMarker(type->isUnit(), type->targetId());
           });
}

int DiamondUpdatesController::GetLockResource(int resourceId) const
{
    return utils::FindOrDefault(m_locks, resourceId);
}

void DiamondUpdatesController::SetAbilityResource(int resourceId, int amount)
{
    // A missing mark is created as 0. With a mark of 5, an amount of 5 saves nothing and 8 is
    // stored and saved; a mark of -1 fails the first test, before the exchange can touch it.
    int32_t& mark = m_locks[resourceId];
    if (mark >= 0 && std::exchange(mark, amount) != amount)
        SaveLocks();
}

void DiamondUpdatesController::LockResourceShown(int resourceId)
{
    const int64_t held = Resources().GetResource(resourceId);
    // The clamp keeps a huge amount within int, and a negative one from being taken for
    // c_unlocked.
    SetAbilityResource(resourceId, int(std::clamp<int64_t>(held, 0, INT32_MAX)));
}

void DiamondUpdatesController::UnlockAbility(int unitId)
{
    const int id = Diamonds().GetDiamondId(true, unitId, Lib::Diamond::Effect::Ability);
    // A unit without an ability diamond gives -1, which must not reach GetUnlock; the marks then
    // stay unchanged.
    if (const int resource = id > 0 ? DiamondTable().GetUnlock(id).first : 0; resource > 0)
        SetAbilityResource(resource, c_unlocked);
}
