#pragma once

#include "game_logic/village/GameBuilding.h"

/// Walks the objects of a village or a battle: take the element, skip it when null, and go on while Next allows.
class IGameObjectIterator
{
public:
    virtual ~IGameObjectIterator() = default;

    virtual void Reset() = 0;
    virtual GameObject* GetElement() const = 0;
    /// False past the last.
    virtual bool Next() = 0;
};

/// Calls the function with each building from the present element on.
template <class Function>
void ForEachBuilding(IGameObjectIterator& objects, Function function)
{
    do
    {
        if (const auto* building = dynamic_cast<const GameBuilding*>(objects.GetElement()))
            function(*building);
    } while (objects.Next());
}
