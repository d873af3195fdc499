#pragma once

#include "common/utils/Signals.h"
#include "common/utils/scene/LabelUtils.h"

#include <string>

class CCBLayer;
class GameBuilding;

namespace Lib::Units
{
enum class PriorityType : uint8_t;
}

// What the windows about one building, unit or spell have in common.

inline const LabelConfig c_objectTitleConfig({95, 55, 25, 255});
/// The colours of the line beside a price: for how long it takes, and for what stands in the way.
inline constexpr engine::Color4B c_termsColor{115, 70, 30, 255};
inline constexpr engine::Color4B c_obstacleColor{214, 40, 0, 255};

/// The text of a key that ends in an id.
std::string TextFor(const char* prefix, int id);
/// "Castle (3 lvl)"
std::string WithLevel(const std::string& name, int level);
/// A text that names a building and a level of it.
std::string DescribeNeed(const char* key, int buildingType, int level);
/// "Upgrade time: 2 h"
std::string DescribeUpgradeTime(int64_t seconds);
/// Says whether an attack hits an area or one target.
std::string DescribeAttackType(bool splash);
/// What a unit aims at.
std::string DescribePriority(Lib::Units::PriorityType priority);
/// "+12.5", "0", "-3"
std::string FormatSigned(float value, int decimals = 1);

/// On the home map; null when it is gone.
GameBuilding* FindHomeBuilding(int serverId);
/// False for one of another village.
bool IsAtHome(const GameBuilding& building);
/// Closes the window once the building has left the home map or has another level, for as long as the connection is
/// kept. Nothing for a building of another village.
[[nodiscard]] ScopedConnection CloseWhenOutdated(CCBLayer& window, const GameBuilding& building);
