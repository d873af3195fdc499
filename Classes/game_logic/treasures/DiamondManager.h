#pragma once

#include "common/utils/Json.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "network/Subscriptions.h"

#include <deque>
#include <map>
#include <optional>
#include <unordered_map>

class DiamondUpdatesController;
class GameProtocol;

namespace Lib::Diamond
{
// schemas/diamonds_generated.h
enum class Effect : uint8_t;
struct Info;
struct Type;
} // namespace Lib::Diamond

/// Whether an amount of a second resource must be held before the diamond can be raised.
bool NeedsUnlock(const Lib::Diamond::Type& type);

/// The player's diamonds: lasting upgrades of a target, which is a unit type or else a building type. Their levels tie
/// up a resource without spending it. Changes count at once and are told to the server.
class DiamondManager
{
public:
    using Effect = Lib::Diamond::Effect;
    using TargetDiamonds = std::map<Effect, int32_t>;  // diamond ids
    using Targets = std::map<int32_t, TargetDiamonds>; // by type id

    explicit DiamondManager(GameProtocol* protocol);
    ~DiamondManager();

    /// Forgets everything and asks the server. Nothing can be changed until it has answered.
    void Reset();
    /// Asks the server for the diamonds. What is known holds until the answer, but nothing can be changed.
    void RequestDiamonds();
    bool IsWaitingForResponce() const { return m_waitingForResponce; }

    const Targets& GetDiamondsInfo(bool isUnit) const;
    /// The diamonds of a target; null when it has none.
    const TargetDiamonds* GetDiamondsInfoForTarget(bool isUnit, int targetId) const;
    /// The diamonds that are raised or unlocked with a resource; null when there are none.
    const std::vector<int32_t>* GetDiamondsByResourceId(int resourceId) const;
    /// -1 when there is none.
    int GetDiamondId(bool isUnit, int targetId, Effect effect) const;
    /// 0: not owned.
    int GetDiamondLevel(int diamondId) const;

    /// How much of the resource the levels tie up.
    int64_t GetUsedResource(int resourceId) const;
    /// How much of the resource is free.
    int64_t GetDiamondResource(int resourceId) const;
    /// Whether enough of the resource that unlocks the diamond is free. True when it needs no unlocking.
    bool HasUnlockResource(const Lib::Diamond::Type& type) const;

    /// Raises a diamond by one level. Refused unless it is at the expected level; a negative one isn't checked.
    bool Upgrade(bool isUnit, int targetId, Effect effect, int expectedLevel);
    /// Raises the target's ability to its first level.
    bool Unlock(bool isUnit, int targetId);
    /// Takes all diamonds out of a target. The server takes the price.
    bool Recycle(bool isUnit, int targetId);

    /// Tells where diamonds show a "new" marker. There is another one after each Reset.
    std::shared_ptr<DiamondUpdatesController> GetDiamondUpdatesController();

    /// The server's list has been read.
    Connectable<>& GetUpdateConnection() { return m_updateSignal; }
    /// Levels or markers may have changed.
    Connectable<>& GetUpdateOverlayConnection() { return m_updateOverlaySignal; }

private:
    /// What follows from the rules and the levels.
    struct Derived
    {
        Targets units;
        Targets buildings;
        std::map<int32_t, std::vector<int32_t>> byResource;
        std::unordered_map<int32_t, int64_t> usedResources;

        void Add(const Lib::Diamond::Info& info, int level);
    };

    Derived& GetDerived() const;
    bool TryConsumeUpgradeResources(int diamondId, int level);
    void RequestUpgrade(int diamondId);
    void OnGotDiamonds(const JsonValue& answer);
    void OnRaised(const JsonValue& answer);
    void OnResourceUpdated(int resourceId);

    GameProtocol* m_protocol;
    bool m_waitingForResponce = false;
    std::unordered_map<int32_t, int32_t> m_levels;
    std::deque<int32_t> m_raised;             // whose answers are awaited, in their order
    mutable std::optional<Derived> m_derived; // made when first needed
    std::shared_ptr<DiamondUpdatesController> m_updatesController;
    Signal<> m_updateSignal;
    Signal<> m_updateOverlaySignal;
    ScopedConnection m_resourceConnection;
    Subscriptions m_subscriptions;
};

inline DiamondManager& Diamonds()
{
    return *Sl::Get<DiamondManager>();
}
