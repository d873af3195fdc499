#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The missiles. Nothing of it is read yet.
class BulletLib
{
public:
    void FromJson(const JsonValue&) {}
};
} // namespace Lib
