#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The settings of alliance quests. Nothing of it is read yet.
class ClanQuestLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
