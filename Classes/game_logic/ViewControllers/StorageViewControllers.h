#pragma once

#include "common/utils/Signals.h"

#include <map>

class GameBuilding;
class IBattleWrapper;
struct Gift;
struct ResourceCollectinInfo;

/// Resources that fly out of a building.
struct Plunder
{
    int resourceId = 0;
    int count = 0;      // of emissions; at least one happens
    float interval = 0; // seconds between them
    float offset = 0;   // of the emitter, above the building's place
    int64_t amount = 0; // for a rising label; 0: none
};

/// Watches a building that holds resources, and tells its view how full it is and what leaves it. The building
/// outlives it.
class IStorageViewController
{
public:
    virtual ~IStorageViewController();

    /// Fires the state signal.
    virtual void UpdateState() = 0;
    virtual bool IsBoostActive() const { return false; }

    /// Fired with the stage to show, from 0 (empty) to 3.
    Connectable<int>& GetStateChangedSignal() { return m_stateChangedSignal; }
    Connectable<const Plunder&>& GetPlunderSignal() { return m_plunderSignal; }
    /// The boost may have begun or ended.
    Connectable<>& GetBoostSignal() { return m_boostSignal; }

    /// The stage that shows a fill from 0 to 1; a border belongs to the lower stage.
    static int CalcDiapason(float fill);
    /// The amount at which the stage of that fill ends.
    static int64_t GetNextDiapasonFill(float fill, int64_t capacity);

protected:
    explicit IStorageViewController(const GameBuilding& building) : m_building(building) {}

    /// Lets a collected amount fly off the roof.
    void ShowCollected(int resourceId, int count, int64_t labelAmount);

    const GameBuilding& m_building;
    Signal<int> m_stateChangedSignal;
    Signal<const Plunder&> m_plunderSignal;
    Signal<> m_boostSignal;
    ConnectionContainer m_connections;
};

/// A store in the player's village. All stores of a resource show how full his whole stock of it is.
class StorageViewControllerHome final : public IStorageViewController
{
public:
    explicit StorageViewControllerHome(const GameBuilding& building);
    void UpdateState() override;

private:
    float CalcFill() const;
};

class FarmViewControllerHome final : public IStorageViewController
{
public:
    explicit FarmViewControllerHome(const GameBuilding& building);
    void UpdateState() override;
    bool IsBoostActive() const override;

private:
    void OnResourceCollected(const ResourceCollectinInfo& collected);

    // The volumes between which the stage on show holds.
    int64_t m_low = 0;
    int64_t m_high = 0;
};

/// The cart that collects rewards. Its state is 1 while it holds anything.
class BundleRewardCartViewController final : public IStorageViewController
{
public:
    explicit BundleRewardCartViewController(const GameBuilding& building);
    void UpdateState() override;

private:
    void ResourcesFarmed(const std::vector<Gift>& rewards);
};

// The stores of a battle or, without one, of a visited village.

/// A store that loses a little with each hit.
class StorageViewControllerBattle final : public IStorageViewController
{
public:
    StorageViewControllerBattle(const GameBuilding& building, const std::shared_ptr<IBattleWrapper>& battle);
    void UpdateState() override { m_stateChangedSignal.Call(CalcDiapason(m_fill)); }

private:
    float m_fill;
};

/// The castle, which drops all its loot at once.
class StorageViewControllerFullDropBattle final : public IStorageViewController
{
public:
    StorageViewControllerFullDropBattle(const GameBuilding& building, const std::shared_ptr<IBattleWrapper>& battle);
    void UpdateState() override {}

private:
    void OnLoot(int resourceId, int64_t amount);
    void Emit();

    std::map<int, double> m_loot; // by the resources that it stores, weighted; empty after the drop
};
