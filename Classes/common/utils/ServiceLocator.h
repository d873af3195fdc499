#pragma once

#include <cstddef>
#include <memory>
#include <type_traits>
#include <typeinfo>
#include <vector>

namespace ServiceLocator
{
/// The slots behind a locator; knows positions, not types.
class Slots
{
public:
    explicit Slots(size_t count) : m_slots(count), m_replaceable(count) {}
    ~Slots();
    Slots(Slots&&) = default;
    Slots& operator=(Slots&&) = default;

    void* Get(size_t index) const { return m_slots[index].get(); }
    const std::shared_ptr<void>& Share(size_t index) const { return m_slots[index]; }
    void Set(size_t index, std::shared_ptr<void> service, bool replaceable);
    void ReportMissing(const void* service, const char* pointerTypeName) const;

private:
    std::vector<std::shared_ptr<void>> m_slots;
    std::vector<bool> m_replaceable;
};

/// Holds at most one shared instance of each listed type. Types may be incomplete where services are looked up.
template <class... Types>
class Locator
{
public:
    Locator() : m_slots(sizeof...(Types)) {}

    /// The service, or null after a report.
    template <class T>
    T* Resolve() const
    {
        T* service = Find<T>();
        if (!service)
            m_slots.ReportMissing(service, typeid(T*).name());
        return service;
    }

    /// The service, or null.
    template <class T>
    T* Find() const
    {
        return static_cast<T*>(m_slots.Get(IndexOf<T>()));
    }

    /// A share of the service, or an empty pointer.
    template <class T>
    std::shared_ptr<T> Share() const
    {
        return std::static_pointer_cast<T>(m_slots.Share(IndexOf<T>()));
    }

    /// Places a service. Replacing one is reported unless it was placed as replaceable.
    template <class T>
    void Register(const std::shared_ptr<T>& service, bool replaceable = false)
    {
        m_slots.Set(IndexOf<T>(), service, replaceable);
    }

    template <class T>
    static constexpr size_t IndexOf()
    {
        static_assert((std::is_same_v<T, Types> || ...), "the locator has no place for this type");
        size_t index = 0;
        (void)((std::is_same_v<T, Types> || (++index, false)) || ...);
        return index;
    }

private:
    Slots m_slots;
};
} // namespace ServiceLocator
