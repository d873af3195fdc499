#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// How full stores and farms show what they hold. Nothing of it is read yet.
class StorageViewLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
