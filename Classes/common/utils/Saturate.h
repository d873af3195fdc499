#pragma once

#include <concepts>
#include <limits>
#include <type_traits>

namespace utils
{
/// The sum, or the nearest number that the type can hold. For amounts and times that come from outside.
template <std::integral T>
constexpr T SaturatedSum(T left, std::type_identity_t<T> right)
{
    T sum = 0;
    if (!__builtin_add_overflow(left, right, &sum))
        return sum;
    return right > 0 ? std::numeric_limits<T>::max() : std::numeric_limits<T>::min();
}
} // namespace utils
