#pragma once

#include <cstddef>
#include <functional>
#include <new>
#include <type_traits>
#include <utility>

namespace engine
{

/// A counted object of the engine thread. It starts with one reference; the last release destroys it at once.
class Ref
{
public:
    Ref() = default;
    Ref(const Ref&) {}
    Ref& operator=(const Ref&) { return *this; }
    virtual ~Ref();

    void retain() { ++m_references; }
    void release();

    /// Gives one reference to the release pool, which drops it at the end of the frame.
    Ref* autorelease();
    bool inReleasePool() const { return m_pooled > 0; }

    int referenceCount() const { return m_references; }

private:
    friend class ReleasePool;

    int m_references = 1;
    int m_pooled = 0; // references that the release pool holds
};

/// The references that end with the frame.
class ReleasePool
{
public:
    /// Drops the references in the pool, also those added meanwhile. The director calls it at the end of each frame.
    static void drain();
};

/// Shares a counted object. The type may be incomplete wherever the pointer is only declared.
template <class T>
class RefPtr
{
public:
    constexpr RefPtr() = default;
    constexpr RefPtr(std::nullptr_t) {}
    RefPtr(T* object) : m_object(object) { retain(); }
    RefPtr(const RefPtr& other) : m_object(other.m_object) { retain(); }
    RefPtr(RefPtr&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}

    template <class U>
    requires std::is_convertible_v<U*, T*> RefPtr(const RefPtr<U>& other) : m_object(other.get()) { retain(); }

    ~RefPtr()
    {
        if (m_object)
            m_object->release();
    }

    /// Takes over the reference that a new object is born with.
    static RefPtr adopt(T* object)
    {
        RefPtr result;
        result.m_object = object;
        return result;
    }

    /// The old object goes last: its destructor may come back here.
    RefPtr& operator=(RefPtr other) noexcept
    {
        std::swap(m_object, other.m_object);
        return *this;
    }

    void reset() { *this = RefPtr(); }

    T* get() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    explicit operator bool() const { return m_object != nullptr; }

private:
    void retain()
    {
        if (m_object)
            m_object->retain();
    }

    T* m_object = nullptr;
};

template <class T, class U>
bool operator==(const RefPtr<T>& a, const RefPtr<U>& b)
{
    return a.get() == b.get();
}

template <class T, class U>
bool operator==(const RefPtr<T>& a, U* b)
{
    return a.get() == b;
}

template <class T>
bool operator==(const RefPtr<T>& a, std::nullptr_t)
{
    return !a;
}

template <class T>
bool operator<(const RefPtr<T>& a, const RefPtr<T>& b)
{
    return std::less<T*>()(a.get(), b.get());
}

/// Makes an object that lives to the end of the frame unless someone keeps it. Null when `init`, which gets the object,
/// says false.
template <class T, class Init>
T* makeWith(Init&& init)
{
    // The parentheses matter: they start fields without initialiser at zero.
    T* object = new (std::nothrow) T();
    if (!object)
        return nullptr;
    if (!init(*object))
    {
        object->release();
        return nullptr;
    }
    object->autorelease();
    return object;
}

/// Makes an object with its own `init`; null when that says false. It ends with the frame unless someone keeps it.
template <class T, class... Args>
T* make(Args&&... args)
{
    return makeWith<T>([&](T& object) { return object.init(std::forward<Args>(args)...); });
}

} // namespace engine

template <class T>
struct std::hash<engine::RefPtr<T>>
{
    size_t operator()(const engine::RefPtr<T>& pointer) const { return std::hash<T*>()(pointer.get()); }
};
