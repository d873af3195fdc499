#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The portals and lots of the tavern. Nothing of it is read yet.
class HeroPortalLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
