#pragma once

class GameObject;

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
