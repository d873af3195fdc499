#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <string_view>

/// Refers to a condition on the player's state that the design data keeps under an id.
class JsonRequirements
{
public:
    /// Without the member nothing is required.
    void FromJson(const JsonValue& value, std::string_view name);
    bool MeetsRequirements() const;

private:
    int32_t m_injecionId = 0; // 0: nothing is required
};
