/*
 * Keeps one animated view for each cast spell, from its creation until the view reports that it is
 * done. The report doesn't destroy the view directly but schedules its removal under a key made
 * from the cast's id. SpellEnded only tells a view to finish; erasing it is still left to that
 * report.
 */
#include "battle_logic/BattleSpellController.h"

#include "battle_logic/SpellAnimation.h"
#include "common/utils/Find.h"
#include "common/utils/Schedule.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "schemas/spells_generated.h"

namespace Battle
{
namespace
{
const Lib::Spell::Type* TypeOf(int typeId)
{
    return SpellTable().GetSpellType(typeId);
}

std::string RemovalKey(int id)
{
    return "SpellRemoveTag" + std::to_string(id);
}
} // namespace

BattleSpellController::BattleSpellController() = default;

BattleSpellController::~BattleSpellController()
{
    // The scheduled removals capture this, so none may outlive the controller.
    engine::Scheduler::instance().unscheduleAll(this);
}

void BattleSpellController::CreateSpellView(const SpellData& spell, const MapLayers& layers)
{
    const Lib::Spell::Type* type = TypeOf(Spells().GetPrototypeIdIfNeeded(spell.typeId));
    auto view = type ? SpellAnimation::Create(*type, [this, id = spell.id] { RemoveSpellView(id); }) : nullptr;
    if (!view)
        return;
    // A removal still waiting for an earlier view with this id would otherwise erase the new one
    // in the next frame.
    Unschedule(RemovalKey(spell.id), this);
    view->PlaceOnMap(spell.pos, layers);
    m_spellViews[spell.id] = std::move(view);
}

void BattleSpellController::SpellEnded(int id, int typeId)
{
    const Lib::Spell::Type* type = TypeOf(typeId);
    if (const auto* view = utils::Find(m_spellViews, id); view && type && type->endsAnimation())
        (*view)->OnSpellEnded();
}

void BattleSpellController::RemoveSpellView(int id)
{
    ScheduleOnce([this, id](float) { m_spellViews.erase(id); }, this, 0, RemovalKey(id));
}
} // namespace Battle
