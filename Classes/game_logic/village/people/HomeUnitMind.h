#pragma once

#include "game_logic/village/people/CitizenArea.h"
#include "game_logic/village/people/HomePathFinder.h"

class GameObjectEditor;

/// Moves one unit of the home map, which it finds there by its server id. While that is missing it does nothing.
class HomeUnitMind
{
public:
    HomeUnitMind(int serverId, int typeId, czc::CitizenArea::Ptr area);
    virtual ~HomeUnitMind() = default;

    int GetServerId() const { return m_serverId; }
    int GetTypeId() const { return m_typeId; }
    float GetSpeed() const;
    const engine::Vec2& GetTargetPos() const { return m_targetPos; }

    /// Once a frame.
    void Update(float dt);

protected:
    virtual void Think(GameObjectEditor& unit, float dt) = 0;
    /// Whether a stroll may lead over a cell of the map.
    virtual bool MayEnter(int cell) const { return m_area->IsAvailable(cell); }

    /// An editor for the unit on the home map. Its object is null while the unit is missing.
    GameObjectEditor Edit() const;
    /// Now and then starts a stroll.
    void Wander(GameObjectEditor& unit, float dt);
    /// One frame of a straight walk to the target.
    void UpdateUnitPosition(GameObjectEditor& unit, float dt);
    void StandOnTarget(GameObjectEditor& unit);

    engine::Vec2 m_targetPos;
    czc::CitizenArea::Ptr m_area;
    float m_timer =
        0; // seconds until the next decision. It counts up on a path: the longer the way, the longer the rest

private:
    void Move(GameObjectEditor& unit);

    int m_typeId;
    int m_serverId;
};

/// Strolls about its area and keeps off the occupied cells.
class CitizenMind final : public HomeUnitMind
{
public:
    using HomeUnitMind::HomeUnitMind;

private:
    void Think(GameObjectEditor& unit, float dt) override;
    bool MayEnter(int cell) const override;
    void StepAside(GameObjectEditor& unit);
};

/// Strolls about its headquarters; when it is sent somewhere, it walks around the buildings.
class MilitaryMind : public HomeUnitMind
{
public:
    using HomeUnitMind::HomeUnitMind;

    void MoveToNewLocation(const engine::Vec2& point);
    /// Walks to a random point of the new area; without any it stays.
    void SetAvailableCells(czc::CitizenArea::Ptr area);

protected:
    void Think(GameObjectEditor& unit, float dt) override;

private:
    void FindPath(const engine::Vec2& start);
    void FollowPath(GameObjectEditor& unit, float dt);

    HomePathFinder::Path m_path;
    int m_lastStepIndex = -1; // along which the unit was turned last
    bool m_isFollowingPath = false;
};

/// A soldier who is seen for one walk only.
class FakeMilitaryMind final : public MilitaryMind
{
public:
    FakeMilitaryMind(int serverId, int typeId) : MilitaryMind(serverId, typeId, nullptr) {}

    /// The unit is on the map, and stands.
    bool IsReadyForDelete() const;

private:
    void Think(GameObjectEditor& unit, float dt) override;
};
