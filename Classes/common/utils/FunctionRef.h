/*
 * Refers to a callable through its address and a small function that knows its real type, so no
 * copy is made and nothing is allocated. The callable must outlive the reference.
 */
#pragma once

#include <type_traits>
#include <utility>

template <class Signature>
class FunctionRef;

/// A look at something callable, for parameters that are only called before the function returns.
template <class Result, class... Args>
class FunctionRef<Result(Args...)>
{
public:
    // The constraint leaves copying to the copy constructor; otherwise copying a non-const
    // FunctionRef would wrap the reference itself.
    template <class Function>
    requires(!std::is_same_v<std::remove_cvref_t<Function>, FunctionRef>) FunctionRef(Function&& function)
        : m_object(const_cast<void*>(static_cast<const void*>(&function))),
          m_call([](void* object, Args... args) -> Result {
              return (*static_cast<std::remove_reference_t<Function>*>(object))(std::forward<Args>(args)...);
          })
    {
    }

    Result operator()(Args... args) const { return m_call(m_object, std::forward<Args>(args)...); }

private:
    void* m_object;
    Result (*m_call)(void*, Args...);
};
