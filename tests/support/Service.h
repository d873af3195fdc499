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
    explicit Service(Args&&... args) : m_service(std::make_shared<Made>(std::forward<Args>(args)...))
    {
        Sl::Register<T>(m_service, Sl::Tenure::Replaceable);
    }
    ~Service() { Sl::Register<T>(nullptr); }
    Service(const Service&) = delete;

    T* operator->() const { return m_service.get(); }
    T& operator*() const { return *m_service; }

private:
    std::shared_ptr<T> m_service;
};
