/*
 * Translates consumable effects into picture names and resources, and finds the held item that
 * serves a research. Icon lookups go from item to type to effect, each handing over to the next.
 * The research functions rest on PickHeld and differ in the effects they offer it. No state is
 * kept here: holdings come from the manager and types from the library.
 */
#include "consumables/Consumable.h"

#include "consumables/ConsumablesManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/LibLocator.h"

#include "schemas/consumables_generated.h"

namespace Consumable
{
namespace
{
struct Fill
{
    Effect effect;
    int resourceId;
};

// Searched in both directions, and the first match wins, so an effect or a resource should appear
// only once.
constexpr Fill c_fills[] = {
    {Effect::FillGold, c_resourceGold}, {Effect::FillFood, c_resourceFood}, {Effect::FillSand, c_resourceSand}};

Effect PickHeld(ResearchType kind, Effect forUnit, Effect forSpell, Effect forAnything)
{
    const ConsumablesManager& items = Consumables();
    if (kind == ResearchType::Unit && items.HaveConsumable(forUnit))
        return forUnit;
    if (kind == ResearchType::Spell && items.HaveConsumable(forSpell))
        return forSpell;
    // Reached by other kinds of research too, and by units and spells whose own item isn't held.
    return items.HaveConsumable(forAnything) ? forAnything : Effect::None;
}
} // namespace

std::string GetIconNameByEffect(Effect effect, IconType icon)
{
    // Relies on the order of the enum: effects with a picture run from FillGold to just before
    // None.
    const bool hasPicture = effect >= Effect::FillGold && effect < Effect::None;
    const std::string base = hasPicture ? std::string("Consumable") + Lib::Consumable::EnumNameEffect(effect) : "";
    switch (icon)
    {
    case Big:
        return base + ".png";
    case Small:
        return base + "Small.png";
    case Menu:
        return "png_" + base + ".png";
    }
    return base;
}

std::string GetIconNameByType(int typeId, IconType icon)
{
    const Lib::Consumable::Type* type = Lib::Loc::Get<Lib::Consumables>()->GetType(typeId);
    return type ? GetIconNameByEffect(type->effect(), icon) : "";
}

std::string GetIconNameForConsumable(int id, IconType icon)
{
    return GetIconNameByType(Consumables().GetConsumableInfo(id).typeId, icon);
}

int GetTargetResourceIdByEffect(Effect effect)
{
    const Fill* fill = std::ranges::find(c_fills, effect, &Fill::effect);
    // Callers may test the result as a condition, since 0 stands for no resource.
    return fill != std::end(c_fills) ? fill->resourceId : 0;
}

Effect GetEffectByTargetResourceId(int resourceId)
{
    const Fill* fill = std::ranges::find(c_fills, resourceId, &Fill::resourceId);
    return fill != std::end(c_fills) ? fill->effect : Effect::None;
}

Effect GetConsumableTypeForResearch(ResearchType kind)
{
    return PickHeld(kind, Effect::FreeUnitUpgrade, Effect::FreeSpellUpgrade, Effect::FreeAnything);
}

Effect GetConsumableTypeToFinishResearch(ResearchType kind)
{
    return PickHeld(kind, Effect::SkipUnitUpgrade, Effect::SkipSpellUpgrade, Effect::SkipAnything);
}

bool HaveConsumableForResearch(ResearchType kind)
{
    return GetConsumableTypeForResearch(kind) != Effect::None;
}

bool HaveConsumableToFinishResearch(ResearchType kind)
{
    return GetConsumableTypeToFinishResearch(kind) != Effect::None;
}
} // namespace Consumable
