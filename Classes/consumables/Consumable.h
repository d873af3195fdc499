#pragma once

#include "consumables/ConsumablesLib.h"

#include <string>

enum class ResearchType : int32_t;

/// How consumable items look, and which of them serves a purpose.
namespace Consumable
{
using Effect = Lib::Consumable::Effect;

enum IconType : int
{
    Big,
    Small,
    Menu
};

// Names of pictures; empty for an unknown type or item.
std::string GetIconNameByEffect(Effect effect, IconType icon);
std::string GetIconNameByType(int typeId, IconType icon);
std::string GetIconNameForConsumable(int id, IconType icon);

/// What an effect fills; 0 for those that fill nothing.
int GetTargetResourceIdByEffect(Effect effect);
/// Effect::None for a resource that nothing fills.
Effect GetEffectByTargetResourceId(int resourceId);

// The effect of a held item that pays for a research, or finishes it: one made for it before one for anything.
// Effect::None without such an item.
Effect GetConsumableTypeForResearch(ResearchType kind);
Effect GetConsumableTypeToFinishResearch(ResearchType kind);
bool HaveConsumableForResearch(ResearchType kind);
bool HaveConsumableToFinishResearch(ResearchType kind);
} // namespace Consumable
