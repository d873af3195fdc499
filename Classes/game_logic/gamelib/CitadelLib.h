#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The missions of the citadel. Nothing of it is read yet.
class CitadelLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
