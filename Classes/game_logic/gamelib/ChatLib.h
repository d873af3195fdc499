#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The settings of the chats. Nothing of it is read yet.
class ChatLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
