#pragma once

#include "game_logic/village/GameObject.h"

#include <memory>

/// Somebody on a map: a citizen, a soldier, a fighter.
class GameUnit : public GameObject
{
public:
    GameUnit(int typeId, int level) : GameObject(typeId), m_level(level) {}
    /// Makes a unit without a level, as citizens and animals are.
    static std::unique_ptr<GameUnit> CreateCustom(int typeId) { return std::make_unique<GameUnit>(typeId, 0); }

    Type GetType() const override { return Type::Unit; }
    int GetLevel() const override { return m_level; }

private:
    int m_level;
};
