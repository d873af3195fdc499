#pragma once

#include "component/Component.h"

#include <memory>

class GameBuilding;

namespace GameCore
{
class Map;
}

/// Works out a building's state when asked to, and sets it without telling anybody.
class IGameBuildingStateAspect : public ce::Component<GameBuilding>
{
public:
    virtual void UpdateState() = 0;
    /// Works out the state of a building that stands on this map.
    virtual void UpdateStateFromMap(const GameCore::Map&) { UpdateState(); }
    /// A new one of the same kind, without a parent.
    virtual std::shared_ptr<IGameBuildingStateAspect> CreateCopy() const = 0;
};

/// The state of a building in the player's village: destroyed, under construction, at work or idle.
class WorkplaceStateAspect final : public IGameBuildingStateAspect
{
public:
    using IsWorking = bool (*)(const GameBuilding& building);

    explicit WorkplaceStateAspect(IsWorking isWorking) : m_isWorking(isWorking) {}

    void UpdateState() override;
    std::shared_ptr<IGameBuildingStateAspect> CreateCopy() const override;

private:
    IsWorking m_isWorking;
};

/// A wall always stands; its state id tells on which sides it joins another.
class WallStateAspect final : public IGameBuildingStateAspect
{
public:
    enum Joint
    {
        NextY = 1,
        PreviousX = 2,
        PreviousY = 4,
        NextX = 8
    };

    /// The map is the one that the wall was made for.
    explicit WallStateAspect(std::weak_ptr<const GameCore::Map> map) : m_map(std::move(map)) {}

    void UpdateState() override;
    void UpdateStateFromMap(const GameCore::Map& map) override;
    std::shared_ptr<IGameBuildingStateAspect> CreateCopy() const override;

private:
    std::weak_ptr<const GameCore::Map> m_map;
};
