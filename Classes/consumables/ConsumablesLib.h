#pragma once

namespace Lib
{
/// The consumable items. Nothing of it is read yet.
class Consumables
{
};
} // namespace Lib
