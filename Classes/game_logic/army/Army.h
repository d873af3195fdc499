#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

/// One type of unit or spell in an army.
struct ArmyItemInfo
{
    int32_t count = 0; // ready and queued
    int32_t ready = 0;
    int32_t missing = 0; // asked for by the preset, but neither

    int32_t Queued() const { return count - ready; }
    bool operator==(const ArmyItemInfo&) const = default;
};

/// The units, or the spells, of one army. At most one item of them is in training.
class ArmyTypeInfo
{
public:
    using TypeIds = std::vector<int>;

    struct Active
    {
        int32_t typeId = 0;   // 0: nothing is queued
        int32_t duration = 0; // seconds, without the boost
        int64_t endTs = 0;    // milliseconds of server time; 0 while it waits for the other army
    };

    explicit ArmyTypeInfo(bool isSpell) : m_isSpell(isSpell) {}

    bool IsSpell() const { return m_isSpell; }
    /// The types of the preset, in the order in which they train.
    const TypeIds& GetOrder() const { return m_order; }
    /// The preset's types with something ready or queued.
    const TypeIds& GetPresent() const { return m_present; }
    /// The preset's types with something missing.
    const TypeIds& GetReplenish() const { return m_replenish; }
    bool Has(int typeId) const { return m_items.contains(typeId); }
    /// All zero for a type that isn't in the preset.
    const ArmyItemInfo& Get(int typeId) const;

    /// Sets a type's counts. A new type goes last, one with nothing left is removed. True when the lists have changed.
    bool Set(int typeId, const ArmyItemInfo& item);

    // Room, in slots.

    static int GetCapacity(int typeId, bool isSpell);
    int GetCurrentCapacity() const { return GetCapacities().current; }
    int GetReadyCapacity() const { return GetCapacities().ready; }

    // Seconds without the boost.

    static int GetTrainingTime(int typeId, bool isSpell);
    /// The training time of all that is queued, without the item in training.
    int GetQueueTime() const;
    int GetReplenishTime() const;

    Active active;

private:
    struct Capacities
    {
        int current = 0;
        int ready = 0;
    };

    const Capacities& GetCapacities() const;
    void Fill();

    bool m_isSpell;
    std::unordered_map<int, ArmyItemInfo> m_items;
    TypeIds m_order;
    TypeIds m_present;
    TypeIds m_replenish;
    mutable std::optional<Capacities> m_capacities;
};

enum class ArmyState : int32_t
{
    Idle,
    Waiting, // for the other army
    Training
};

/// One of the player's two armies. Its units and its spells train side by side.
struct Army
{
    int id = 1;
    ArmyTypeInfo units{false};
    ArmyTypeInfo spells{true};

    ArmyTypeInfo& GetTypeInfo(bool isSpell) { return isSpell ? spells : units; }
    const ArmyTypeInfo& GetTypeInfo(bool isSpell) const { return isSpell ? spells : units; }
    ArmyState GetState() const;
    bool IsTraining() const { return GetState() == ArmyState::Training; }
    bool HaveReplenish() const { return !units.GetReplenish().empty() || !spells.GetReplenish().empty(); }
};

/// The boost that shortens training. Moments are milliseconds of server time, lengths are milliseconds.
struct TrainingBoost
{
    int64_t end = 0;
    float modifier = 0.25f; // of the time that an item takes; above 0

    /// How long that much work takes from this moment on.
    int64_t GetDuration(int64_t work, int64_t start) const;
    /// The work that is done between two moments.
    int64_t GetWork(int64_t from, int64_t to) const;
};
