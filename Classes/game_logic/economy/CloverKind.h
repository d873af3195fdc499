#pragma once

#include "utils/EnumNames.h"

#include <cstdint>

/// What a clover multiplies.
enum class CloverKind : int32_t
{
    Billing,
    NewbieBilling,
    EventBilling
};

/// The type that clovers of this kind have in the design data: "billing", for example.
inline const char* GetName(CloverKind kind)
{
    static constexpr std::array names = {"billing", "newbieBilling", "eventBilling"};
    return NameOf(names, kind);
}
