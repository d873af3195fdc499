#pragma once

namespace Lib
{
/// The rules of the battle pass. Nothing of it is read yet.
class BattlePassLib
{
};
} // namespace Lib
