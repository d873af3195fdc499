#pragma once

#include "common/utils/MasterSLocator.h"

#include <memory>
#include <utility>

/// A service that is registered while the test needs it. `Made` is what stands in for an interface.
template <class T, class Made = T>
class Service
{
public:
    template <class... Args>
    explicit Service(Args&&... args) : m_service(new Made(std::forward<Args>(args)...), &Delete)
    {
        Sl::Register<T>(m_service);
    }
    ~Service() { Sl::Register<T>(std::shared_ptr<T>(nullptr, &Delete)); }
    Service(const Service&) = delete;

    T* operator->() const { return m_service.get(); }
    T& operator*() const { return *m_service; }

private:
    // The registry takes it as a permission to replace the service that a plain function deletes it.
    static void Delete(T* service) { delete service; }

    std::shared_ptr<T> m_service;
};
