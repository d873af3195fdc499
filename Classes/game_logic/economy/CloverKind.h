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

/// A clover belongs to the kind that its "billing" names.
inline const char* GetName(CloverKind kind)
{
    static constexpr std::array names = {"billing", "newbieBilling", "eventBilling"};
    return NameOf(names, kind);
}
