#include "consumables/ConsumablesManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Schedule.h"
#include "common/utils/SoundHelper.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/LibLocator.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include "schemas/consumables_generated.h"

#include <algorithm>

using JsonHelper::ReadInt;
using Lib::Consumable::Effect;

namespace
{
constexpr const char* c_list = "consumables_list";
constexpr const char* c_effects = "consumables_effects";
constexpr const char* c_use = "consumables_use";
constexpr const char* c_timer = "up";
constexpr int c_several = -1;

const Lib::Consumable::Type* TypeOf(int typeId)
{
    return Lib::Loc::Get<Lib::Consumables>()->GetType(typeId);
}

bool IsFresh(const ConsumableInfo& item)
{
    return gc()->GetTimeLeft(item.expire) > 0;
}

bool Serves(const ConsumableInfo& item, Effect effect)
{
    const Lib::Consumable::Type* type = IsFresh(item) && item.typeId > 0 ? TypeOf(item.typeId) : nullptr;
    return type && type->effect() == effect;
}
} // namespace

ConsumablesManager::ConsumablesManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add(c_list, this, &ConsumablesManager::OnGotConsumablesList);
    m_subscriptions.Add(c_effects, this, &ConsumablesManager::OnGotActiveEffects);
    m_subscriptions.Add(c_use, [this](const JsonValue& answer) {
        if (!answer.IsFalse())
            return;
        RequestConsumablesList(); // refused
        RequestActiveEffects();
    });
    const auto update = [this](float) {
        DropExpiredItems();
        DropEndedEffects();
        return false;
    };
    ScheduleUntil(update, this, 1, 0, c_timer);
}

ConsumablesManager::~ConsumablesManager()
{
    Unschedule(c_timer, this);
}

void ConsumablesManager::RequestConsumablesList()
{
    m_protocol->AddRequestToBatch(c_list, c_list, false);
}

void ConsumablesManager::RequestActiveEffects()
{
    m_protocol->AddRequestToBatch(c_effects, c_effects, false);
}

void ConsumablesManager::OnGotConsumablesList(const JsonValue& answer)
{
    if (!m_orders.AreKnown())
        return RequestConsumablesList();
    m_items.clear();
    JsonHelper::EnumerateArr(answer, [this](uint64_t, const JsonValue& value) {
        if (int id = 0; ReadInt(value, "id", id))
        {
            ReadInt(value, "typeId", m_items[id].typeId);
            ReadInt(value, "expire", m_items[id].expire);
        }
    });
    m_updateSignal.Call(c_several);
}

void ConsumablesManager::OnGotActiveEffects(const JsonValue& answer)
{
    if (!m_orders.AreKnown())
        return RequestActiveEffects();
    m_effects.clear();
    JsonHelper::EnumerateArr(answer, [this](uint64_t, const JsonValue& value) {
        ActiveConsumableEffect effect;
        if (!ReadInt(value, "typeId", effect.typeId))
            return;
        ReadInt(value, "targetId", effect.targetId);
        ReadInt(value, "endTimestamp", effect.endTimestamp);
        const Lib::Consumable::Type* type = TypeOf(effect.typeId);
        if (QX_ASSERT(type, "OnGotActiveEffects unknown consumable type(%d)", effect.typeId))
            AddEffect(type->effect(), effect);
    });
    m_effectSignal.Call(Effect::None);
}

void ConsumablesManager::AddEffect(Effect kind, const ActiveConsumableEffect& effect)
{
    std::shared_ptr<Effects>& effects = m_effects[kind];
    if (!effects)
        effects = std::make_shared<Effects>();
    effects->push_back(effect);
}

const ConsumableInfo& ConsumablesManager::GetConsumableInfo(int id) const
{
    return utils::FindOrDefault(m_items, id);
}

bool ConsumablesManager::CheckConsumable(int id) const
{
    return IsFresh(GetConsumableInfo(id));
}

bool ConsumablesManager::HaveConsumable(Effect effect) const
{
    return std::ranges::any_of(m_items, [effect](const auto& held) {
        return effect == Effect::None ? IsFresh(held.second) : Serves(held.second, effect);
    });
}

int ConsumablesManager::GetConsumable(Effect effect) const
{
    int first = -1;
    for (const auto& [id, item] : m_items)
    {
        if (Serves(item, effect) && (first < 0 || item.expire < m_items.at(first).expire))
            first = id;
    }
    return first;
}

int ConsumablesManager::GetConsumableAmount(Effect effect) const
{
    return int(std::ranges::count_if(m_items, [effect](const auto& held) { return Serves(held.second, effect); }));
}

bool ConsumablesManager::UseConsumable(int id, int targetId, bool)
{
    const Lib::Consumable::Type* type = CheckConsumable(id) ? TypeOf(m_items.at(id).typeId) : nullptr;
    if (!type || type->effect() == Effect::None)
        return false;
    m_orders.Send(c_use, Args{{"id", id}, {"targetId", targetId}});
    m_protocol->AddStateRequest();
    OnConsumableUsed(id, targetId);
    return true;
}

void ConsumablesManager::OnConsumableUsed(int id, int targetId)
{
    const auto used = m_items.extract(id);
    if (!used)
        return;
    m_orders.Expect();
    const int typeId = used.mapped().typeId;
    if (const Lib::Consumable::Type* type = TypeOf(typeId); type && type->effect() == Effect::MinesBoost)
    {
        AddEffect(Effect::MinesBoost, {typeId, targetId, gc()->GetTime(type->duration())});
        SoundHelper::GetDension()->PlaySoundForce("sound/speedup.mp3");
        m_effectSignal.Call(Effect::MinesBoost);
    }
    m_updateSignal.Call(id);
}

void ConsumablesManager::SellConsumable(int id)
{
    if (!CheckConsumable(id))
        return;
    m_items.erase(id);
    m_updateSignal.Call(id);
    m_orders.Send("consumables_sell", Args{{"id", id}});
    m_protocol->AddStateRequest();
}

std::shared_ptr<const ConsumablesManager::Effects> ConsumablesManager::GetActiveEffects(Effect effect) const
{
    return utils::FindOrDefault(m_effects, effect);
}

bool ConsumablesManager::IsConsumableEffectActive(Effect effect) const
{
    const auto runs = [](const ActiveConsumableEffect& active) { return gc()->GetTimeLeft(active.endTimestamp) > 0; };
    const auto effects = GetActiveEffects(effect);
    return effects && std::ranges::any_of(*effects, runs);
}

void ConsumablesManager::DropExpiredItems()
{
    int dropped = 0;
    const size_t count = std::erase_if(m_items, [&](const auto& held) {
        const bool hasExpired = gc()->GetTimeLeft(held.second.expire) < 0;
        if (hasExpired)
            dropped = held.first;
        return hasExpired;
    });
    if (count > 0)
        m_updateSignal.Call(count == 1 ? dropped : c_several);
}

void ConsumablesManager::DropEndedEffects()
{
    const auto hasEnded = [](const ActiveConsumableEffect& effect) {
        return gc()->GetTimeLeft(effect.endTimestamp) < 0;
    };
    std::optional<Effect> changed;
    for (const auto& [kind, effects] : m_effects)
    {
        if (std::erase_if(*effects, hasEnded) == 0)
            continue;
        changed = changed ? Effect::None : kind;
        if (kind == Effect::MinesBoost)
            gc()->RequestBuildings(); // a mine's record holds its speed
    }
    if (!changed)
        return;
    std::erase_if(m_effects, [](const auto& entry) { return entry.second->empty(); });
    m_effectSignal.Call(*changed);
}

GAME_MANAGER(ConsumablesManager);
GAME_SYNC(Consumables, [] {
    Consumables().RequestConsumablesList();
    Consumables().RequestActiveEffects();
});
