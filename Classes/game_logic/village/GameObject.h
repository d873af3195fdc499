#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>

namespace Lib
{
enum class ObjectState : uint8_t; // schemas/objects_generated.h
}

/// What stands or walks on a map. Its setters tell nobody: changes that listeners must hear go through an editor.
class GameObject
{
public:
    enum class Type
    {
        Building,
        Unit
    };

    virtual ~GameObject() = default;

    virtual Type GetType() const = 0;
    virtual int GetLevel() const = 0;
    /// The id of its type in the design data of buildings or units.
    int GetTypeId() const { return m_typeId; }
    /// The key by which the map finds it.
    int GetServerId() const { return m_serverId; }
    void SetServerId(int serverId) { m_serverId = serverId; }

    /// The cell of the footprint's corner.
    const engine::Vec2& GetIsoPos() const { return m_isoPos; }
    virtual void SetIsoPos(const engine::Vec2& cell) { m_isoPos = cell; }
    /// In cells.
    const engine::Size& GetIsoSize() const { return m_isoSize; }
    void SetIsoSize(const engine::Size& size) { m_isoSize = size; }
    engine::Rect GetFootprint() const { return {m_isoPos, m_isoSize}; }
    /// The direction in which it faces, along the axes of the cells.
    const engine::Vec2& GetDirection() const { return m_direction; }
    void SetDirection(const engine::Vec2& direction) { m_direction = direction; }

    /// A building under construction is Appearing.
    Lib::ObjectState GetState() const { return m_state; }
    /// What the state needs to know: a wall's joints, a unit's attack or skill.
    int GetStateId() const { return m_stateId; }
    void SetState(Lib::ObjectState state, int stateId)
    {
        m_state = state;
        m_stateId = stateId;
    }

    float GetHealth() const { return m_health; }
    void SetHealth(float health) { m_health = health; }
    float GetMaxHealth() const { return m_maxHealth; }
    void SetMaxHealth(float health) { m_maxHealth = health; }
    /// In battles, scenery has a thousandth of a hitpoint, so that it isn't a ruin.
    bool CanBeHurt() const { return m_maxHealth >= 1; }
    float GetSoundInterval() const { return m_soundInterval; }
    void SetSountInterval(float interval) { m_soundInterval = interval; }
    float GetRecharge() const { return m_recharge; }
    float& Recharge() { return m_recharge; }

protected:
    explicit GameObject(int typeId) : m_typeId(typeId) {}
    GameObject(const GameObject&) = default;
    GameObject& operator=(const GameObject&) = default;

private:
    engine::Vec2 m_isoPos;
    engine::Size m_isoSize;
    int m_serverId = 0;
    float m_soundInterval = 0;
    float m_maxHealth = 1;
    float m_health = 1;
    float m_recharge = 0;
    int m_typeId;
    Lib::ObjectState m_state{};
    int m_stateId = 0;
    engine::Vec2 m_direction;
};
