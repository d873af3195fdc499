#pragma once

#include "common/utils/Signals.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "game_logic/economy/Gift.h"
#include "network/Subscriptions.h"

class GameBuilding;
class GameProtocol;

namespace Lib::Buildings
{
struct Type;
}

/// Buildings that stand closed while a seasonal event runs and give a gift, once, when it is over.
class GiftBuildingsManager
{
public:
    explicit GiftBuildingsManager(GameProtocol* protocol);

    bool IsPromoEventActive() const { return GetDueDate() > 0; }
    /// When the running event ends; 0 without one.
    int64_t GetDueDate() const;

    static bool IsGiftBuilding(int typeId);
    static bool IsGiftBuilding(const GameBuilding* building);
    static bool IsGiftBuildingType(const Lib::Buildings::Type* type);
    static bool IsBuildingFarmed(const GameBuilding* building);

    /// The building counts as emptied at once; the gift comes with the next state.
    void FarmBuilding(int serverId);

    /// The event has started or ended.
    Connectable<>& GetPromoSignal() { return m_promoSignal; }
    /// What a building held.
    Connectable<const std::vector<Gift>&>& GetFarmSignal() { return m_farmSignal; }

private:
    void OnBuildingFarmed(const JsonValue& answer);

    GameProtocol* m_protocol;
    Signal<> m_promoSignal;
    Signal<const std::vector<Gift>&> m_farmSignal;
    ScheduleContainer m_newEvent;
    ScopedConnection m_promoConnection;
    Subscriptions m_subscriptions;
};
