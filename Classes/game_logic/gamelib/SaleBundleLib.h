#pragma once

#include "common/utils/Json.h"
#include "engine/base/Geometry.h"

#include <cstdint>

namespace Lib
{
enum class RewardType : int8_t;

/// The sale bundles. Nothing of it is read yet.
class SaleBundleLib
{
public:
    void LoadFromJson(const JsonValue&) {}

    /// Where bought units appear on the map.
    engine::Rect GetPortalRect() const { return {}; }
    /// Whether the reward cart collects it.
    bool IsRewardCartResource(RewardType, int32_t) const { return false; }
};
} // namespace Lib
