#pragma once

#include "common/utils/ServiceLocator.h"
#include "component/Component.h"

namespace ce
{
/// The public base of an owner of components: one slot for each listed aspect, released in that order. The aspects may
/// be incomplete types wherever none is added.
template <class Owner, class... Aspects>
class Entity
{
public:
    Entity() = default;
    Entity(const Entity&) = delete;
    Entity& operator=(const Entity&) = delete;
    virtual ~Entity() = default;

    /// Replaces what the aspect's slot held: AddComponent<Aspect>(make_component<Kind>(…)).
    template <class Aspect>
    void AddComponent(const std::shared_ptr<Aspect>& component)
    {
        const bool replaceable = !component || std::get_deleter<ComponentDeleter>(component);
        QX_ASSERT(replaceable, "Use ce::make_component() to create components!");
        m_components.template Register<Aspect>(component, replaceable);
        if (component)
            component->SetParent(static_cast<Owner*>(this));
    }

    template <class Aspect>
    void EraseComponent()
    {
        AddComponent<Aspect>(nullptr);
    }

    /// Null when the slot is empty.
    template <class Aspect>
    Aspect* GetComponent() const
    {
        return m_components.template Find<Aspect>();
    }

    /// The component, for those who need it beyond its replacement. Empty when the slot is.
    template <class Aspect>
    std::shared_ptr<Aspect> ShareComponent() const
    {
        return m_components.template Share<Aspect>();
    }

private:
    ServiceLocator::Locator<Aspects...> m_components;
};
} // namespace ce
