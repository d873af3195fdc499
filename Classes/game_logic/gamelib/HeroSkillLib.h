#pragma once

namespace Lib
{
/// The skills of heroes. Nothing of it is read yet.
class HeroSkillLib
{
};
} // namespace Lib
