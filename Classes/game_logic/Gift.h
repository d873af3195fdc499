#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <map>
#include <string_view>

/// Amounts by resource id; 0 is the premium currency.
using ResourceMap = std::map<int32_t, int64_t>;

namespace utils::gift
{
/// The resources of a reward. The map is emptied first; the first amount of an id counts.
void ReadResourceMap(const JsonValue& reward, ResourceMap& resources);
/// The same for a member of an object; no resources when it is missing.
void ReadResourceMap(const JsonValue& value, std::string_view name, ResourceMap& resources);
} // namespace utils::gift
