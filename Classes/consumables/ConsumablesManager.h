#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "consumables/ConsumablesLib.h"
#include "network/Orders.h"
#include "network/Subscriptions.h"

#include <map>
#include <vector>

/// An item that the player holds.
struct ConsumableInfo
{
    int32_t typeId = 0;
    int64_t expire = 0; // server time
};

struct ActiveConsumableEffect
{
    int32_t typeId = 0;
    int32_t targetId = 0;
    int64_t endTimestamp = 0; // server time
};

/// The player's consumable items and their running effects: a mirror of the server's, and the one way to spend them.
class ConsumablesManager
{
public:
    using Effect = Lib::Consumable::Effect;
    using Effects = std::vector<ActiveConsumableEffect>;

    explicit ConsumablesManager(GameProtocol* protocol);
    ~ConsumablesManager();

    void RequestConsumablesList();
    void RequestActiveEffects();

    /// An expired record for an id that isn't held.
    const ConsumableInfo& GetConsumableInfo(int id) const;
    /// By id.
    const std::map<int32_t, ConsumableInfo>& GetAllConsumables() const { return m_items; }

    // These count only items that haven't expired.

    bool CheckConsumable(int id) const;
    /// Effect::None stands for any item.
    bool HaveConsumable(Effect effect) const;
    /// The id of the one that expires first; -1 without one.
    int GetConsumable(Effect effect) const;
    int GetConsumableAmount(Effect effect) const;

    /// False, with nothing sent, when the item can't be used. `needsState` changes nothing: the player's state is
    /// always asked for afterwards, since a refusal shows in nothing else.
    bool UseConsumable(int id, int targetId, bool needsState = true);
    /// Books an item as used. Only for those who spend it within a server call of their own.
    void OnConsumableUsed(int id, int targetId);
    /// The caller credits the price.
    void SellConsumable(int id);

    /// Null when there are none.
    std::shared_ptr<const Effects> GetActiveEffects(Effect effect) const;
    bool IsConsumableEffectActive(Effect effect) const;

    /// The id of the item that has gone; -1 for several, or for a new list.
    Connectable<int>& GetUpdateConnectable() { return m_updateSignal; }
    /// The kind whose effects have changed; Effect::None for several.
    Connectable<Effect>& GetActiveEffectUpdateConnectable() { return m_effectSignal; }

private:
    void OnGotConsumablesList(const JsonValue& answer);
    void OnGotActiveEffects(const JsonValue& answer);
    void AddEffect(Effect kind, const ActiveConsumableEffect& effect);
    void DropExpiredItems();
    void DropEndedEffects();

    GameProtocol* m_protocol;
    Orders m_orders{m_protocol};
    std::map<int32_t, ConsumableInfo> m_items;
    std::map<Effect, std::shared_ptr<Effects>> m_effects; // none is empty
    SafeSignal<int> m_updateSignal;
    SafeSignal<Effect> m_effectSignal;
    Subscriptions m_subscriptions;
};

inline ConsumablesManager& Consumables()
{
    return *Sl::Get<ConsumablesManager>();
}
