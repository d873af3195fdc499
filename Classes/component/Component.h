#pragma once

#include "common/utils/Assert.h"

#include <memory>
#include <utility>

/// Entities and their components: an owner has one slot for each of its aspects.
namespace ce
{
class ComponentBase
{
public:
    ComponentBase() = default;
    ComponentBase(const ComponentBase&) = delete;
    ComponentBase& operator=(const ComponentBase&) = delete;
    virtual ~ComponentBase() = default;

    /// Empty: an owner that can be copied makes its components anew.
    virtual std::shared_ptr<ComponentBase> Clone() const { return nullptr; }
};

/// A part of an owner. It keeps its parent when it is taken out, and must not use it once the owner is gone.
template <class Owner>
class Component : public ComponentBase
{
public:
    virtual void SetParent(Owner* parent)
    {
        QX_ASSERT(parent != nullptr, "Component::SetParent called with nullptr!");
        m_parent = parent;
    }

    /// Null, after a report, until the component is added to an entity.
    Owner* GetParent() const
    {
        QX_ASSERT(m_parent != nullptr, "Component::GetParent called with m_parent == nullptr!");
        return m_parent;
    }

protected:
    Owner* m_parent = nullptr;
};

/// By a deleter of this type an entity knows a component that may be replaced.
using ComponentDeleter = void (*)(void*);

template <class T>
void SimpleDeleter(void* component)
{
    delete static_cast<T*>(component);
}

/// Takes over a component made with new.
template <class T>
std::shared_ptr<T> make_component_ptr(T* component)
{
    return std::shared_ptr<T>(component, ComponentDeleter(&SimpleDeleter<T>));
}

template <class T, class... Args>
std::shared_ptr<T> make_component(Args&&... args)
{
    return make_component_ptr(new T(std::forward<Args>(args)...));
}
} // namespace ce
