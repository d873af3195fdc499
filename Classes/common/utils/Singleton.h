#pragma once

#include <atomic>
#include <memory>
#include <mutex>

/// Holds one T. The process-wide holder is made by the first instance() and goes at process exit.
template <class T>
class Singleton
{
public:
    Singleton() : m_instance(new T, Deleter{}) {}
    ~Singleton()
    {
        const T* held = m_instance.get();
        m_instance.reset(); // still findable while it goes
        if (s_instance.load(std::memory_order_relaxed) == held)
            s_instance.store(nullptr, std::memory_order_release);
    }
    Singleton(const Singleton&) = delete;
    Singleton& operator=(const Singleton&) = delete;

    T* get() const { return m_instance.get(); }

    /// The process-wide T, created on first use by whichever thread comes first. Never null.
    static T* instance()
    {
        if (T* found = s_instance.load(std::memory_order_acquire))
            return found;

        std::lock_guard lock(s_mutex);
        if (!s_instance.load(std::memory_order_relaxed))
        {
            s_holder = std::make_unique<Singleton>();
            s_instance.store(s_holder->get(), std::memory_order_release);
        }
        return s_holder->get();
    }

    /// The process-wide T, or null when nobody has asked for it yet.
    static T* existing() { return s_instance.load(std::memory_order_acquire); }

private:
    struct Deleter
    {
        void operator()(T* object) const { delete object; }
    };

    std::shared_ptr<T> m_instance;

    static inline std::mutex s_mutex;
    static inline std::atomic<T*> s_instance{nullptr};
    static inline std::unique_ptr<Singleton> s_holder;
};
