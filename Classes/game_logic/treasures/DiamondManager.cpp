#include "game_logic/treasures/DiamondManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/treasures/DiamondLib.h"
#include "game_logic/treasures/DiamondUpdatesController.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include "schemas/diamonds_generated.h"

namespace
{
const Lib::Diamond::Type* FindType(int diamondId)
{
    return diamondId > 0 ? DiamondTable().GetDiamondType(diamondId) : nullptr;
}
} // namespace

bool NeedsUnlock(const Lib::Diamond::Type& type)
{
    return type.unlockResId() > 0 && type.unlockAmount() > 0;
}

DiamondManager::DiamondManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add("diamond_getAll", this, &DiamondManager::OnGotDiamonds);
    m_subscriptions.Add("diamond_levelUp", this, &DiamondManager::OnRaised);
    m_resourceConnection =
        Resources().GetResourceChangedConnection().Connect([this](int id) { OnResourceUpdated(id); });
}

DiamondManager::~DiamondManager() = default;

void DiamondManager::Reset()
{
    m_raised.clear();
    m_levels.clear();
    m_derived.reset();
    m_updatesController.reset();
    RequestDiamonds();
}

void DiamondManager::RequestDiamonds()
{
    m_waitingForResponce = true;
    m_protocol->AddRequestToBatch("diamond_getAll", "diamond_getAll", false);
}

void DiamondManager::OnGotDiamonds(const JsonValue& answer)
{
    m_waitingForResponce = false;
    m_levels.clear();
    JsonHelper::EnumerateArr(answer, [this](uint64_t, const JsonValue& value) {
        int id = 0;
        int level = 0;
        if (JsonHelper::ReadInt(value, "id", id) && JsonHelper::ReadInt(value, "level", level))
            m_levels.emplace(id, std::max(level, 0));
    });
    m_derived.reset();
    if (m_updatesController)
        m_updatesController->Init();
    if (JsonHelper::IsArray(answer))
        m_updateSignal.Call();
}

void DiamondManager::OnResourceUpdated(int resourceId)
{
    if (m_updatesController && (resourceId < 0 || m_updatesController->HasNewMarkerForResource(resourceId)))
        m_updateOverlaySignal.Call();
}

void DiamondManager::Derived::Add(const Lib::Diamond::Info& info, int level)
{
    const Lib::Diamond::Type& type = *info.type();
    const auto [kept, isFirst] = (type.isUnit() ? units : buildings)[type.targetId()].emplace(type.effect(), type.id());
    QX_ASSERT(isFirst, "Multiple diamonds(%d & %d) for %s typeId(%d) effect(%d).", kept->second, type.id(),
              type.isUnit() ? "units" : "building", type.targetId(), int(type.effect()));

    for (int i = 1; const Lib::Diamond::Level* step = Lib::AtLevel(info.levels(), i); ++i)
    {
        if (level == 0 || step->level() > level)
            break;
        usedResources[type.upgradeResId()] += step->upgradeCost();
    }
    byResource[type.upgradeResId()].push_back(type.id());
    if (type.unlockResId() > 0)
        byResource[type.unlockResId()].push_back(type.id());
}

DiamondManager::Derived& DiamondManager::GetDerived() const
{
    if (m_derived)
        return *m_derived;
    m_derived.emplace();
    if (const auto* infos = DiamondTable().GetDiamonds())
    {
        for (const Lib::Diamond::Info* info : *infos)
        {
            if (info->type() && info->type()->targetId() > 0)
                m_derived->Add(*info, GetDiamondLevel(info->type()->id()));
        }
    }
    return *m_derived;
}

const DiamondManager::Targets& DiamondManager::GetDiamondsInfo(bool isUnit) const
{
    return isUnit ? GetDerived().units : GetDerived().buildings;
}

const DiamondManager::TargetDiamonds* DiamondManager::GetDiamondsInfoForTarget(bool isUnit, int targetId) const
{
    return utils::Find(GetDiamondsInfo(isUnit), targetId);
}

const std::vector<int32_t>* DiamondManager::GetDiamondsByResourceId(int resourceId) const
{
    return utils::Find(GetDerived().byResource, resourceId);
}

int DiamondManager::GetDiamondId(bool isUnit, int targetId, Effect effect) const
{
    const int32_t* id = utils::Find(utils::FindOrDefault(GetDiamondsInfo(isUnit), targetId), effect);
    return id ? *id : -1;
}

int DiamondManager::GetDiamondLevel(int diamondId) const
{
    return utils::FindOrDefault(m_levels, diamondId);
}

int64_t DiamondManager::GetUsedResource(int resourceId) const
{
    return utils::FindOrDefault(GetDerived().usedResources, resourceId);
}

int64_t DiamondManager::GetDiamondResource(int resourceId) const
{
    return Resources().GetResource(resourceId) - GetUsedResource(resourceId);
}

bool DiamondManager::HasUnlockResource(const Lib::Diamond::Type& type) const
{
    return !NeedsUnlock(type) || GetDiamondResource(type.unlockResId()) >= type.unlockAmount();
}

bool DiamondManager::TryConsumeUpgradeResources(int diamondId, int level)
{
    const Lib::Diamond::Type* type = FindType(diamondId);
    if (!type || !QX_ASSERT(HasUnlockResource(*type), "Cant upgrade diamond(%d), level(%d). Upgrade is locked.",
                            diamondId, level))
        return false;
    const Lib::Diamond::Level* next = DiamondTable().GetDiamondLevel(diamondId, level + 1);
    if (!QX_ASSERT(next, "Cant upgrade diamond(%d), level(%d). Allready max level.", diamondId, level) ||
        GetDiamondResource(type->upgradeResId()) < next->upgradeCost())
        return false;
    GetDerived().usedResources[type->upgradeResId()] += next->upgradeCost();
    return true;
}

void DiamondManager::RequestUpgrade(int diamondId)
{
    ++m_levels[diamondId];
    m_raised.push_back(diamondId);
    m_protocol->AddRequestToBatch(Args{{"diamondId", diamondId}}, "diamond_levelUp", "diamond_levelUp", false);
}

/// Only now is it sure that an ability is unlocked: the mark is kept for good.
void DiamondManager::OnRaised(const JsonValue& answer)
{
    if (m_raised.empty()) // asked before the levels were
        return;
    const Lib::Diamond::Type* type = FindType(m_raised.front());
    m_raised.pop_front();
    if (type && type->isUnit() && type->effect() == Effect::Ability && answer.IsTrue())
    {
        GetDiamondUpdatesController()->UnlockAbility(type->targetId());
        m_updateOverlaySignal.Call();
    }
}

bool DiamondManager::Upgrade(bool isUnit, int targetId, Effect effect, int expectedLevel)
{
    if (m_waitingForResponce)
        return false;
    const int id = GetDiamondId(isUnit, targetId, effect);
    const int level = GetDiamondLevel(id);
    if ((expectedLevel >= 0 && expectedLevel != level) || !TryConsumeUpgradeResources(id, level))
        return false;
    RequestUpgrade(id);
    m_updateOverlaySignal.Call();
    return true;
}

bool DiamondManager::Unlock(bool isUnit, int targetId)
{
    const Lib::Diamond::Type* type = FindType(GetDiamondId(isUnit, targetId, Effect::Ability));
    if (!type || (NeedsUnlock(*type) && Resources().GetResource(type->unlockResId()) < type->unlockAmount()))
        return false;
    return Upgrade(isUnit, targetId, Effect::Ability, 0);
}

bool DiamondManager::Recycle(bool isUnit, int targetId)
{
    if (m_waitingForResponce)
        return false;
    const CostPair& cost = DiamondTable().GetRecycleCost();
    if (!Resources().CheckResources(cost))
    {
        gc()->AddNotification(tr("T_ERROR_NOT_ENOUGH_RESOURCES"));
        return false;
    }

    std::optional<int> resource;
    int keptAbility = 0;
    for (const auto& [effect, id] : utils::FindOrDefault(GetDiamondsInfo(isUnit), targetId))
    {
        const Lib::Diamond::Type* type = FindType(id);
        if (!type || GetDiamondLevel(id) == 0)
            continue;
        m_levels.erase(id);
        resource = resource.value_or(type->upgradeResId());
        QX_ASSERT(resource == type->upgradeResId(),
                  "Recycle Diamond(%d), for %s targetId(%d). Upgrade resource mismatch.", id,
                  isUnit ? "unit" : "building", targetId);
        if (isUnit && effect == Effect::Ability && HasUnlockResource(*type))
            keptAbility = id;
    }
    if (!resource)
        return false;

    if (cost.HasCost())
        Resources().RemoveResources({{cost.resourceId, cost.amount}});
    GetDerived().usedResources.erase(*resource); // each target has a resource of its own
    m_protocol->AddRequestToBatch(Args{{"targetId", targetId}, {"isBuilding", !isUnit}}, "diamond_reset",
                                  "diamond_reset", false);
    if (keptAbility > 0 && DiamondTable().IsHideFirstSkillLvl())
        RequestUpgrade(keptAbility);
    m_updateOverlaySignal.Call();
    return true;
}

std::shared_ptr<DiamondUpdatesController> DiamondManager::GetDiamondUpdatesController()
{
    if (!m_updatesController)
        m_updatesController = std::make_shared<DiamondUpdatesController>();
    return m_updatesController;
}

GAME_MANAGER(DiamondManager);
GAME_SYNC(Diamonds,
          [](wiring::Sync sync) { sync == wiring::Sync::Whole ? Diamonds().Reset() : Diamonds().RequestDiamonds(); });
