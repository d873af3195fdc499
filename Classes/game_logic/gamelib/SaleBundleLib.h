#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The sale bundles. Nothing of it is read yet.
class SaleBundleLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
