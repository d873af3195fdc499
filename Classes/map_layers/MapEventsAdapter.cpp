/*
 * Connects the signals of a battle to the methods of a map listener, so that the listener needs no
 * knowledge of the battle. Each connection is kept in the container that this class derives from,
 * which lets `Unadopt` end them all at once.
 */
#include "map_layers/MapEventsAdapter.h"

#include "game_logic/village/map/MapListener.h"
#include "haxe/hxinternal/BattleEvents.h"

void MapEventsAdapter::Adopt(Battle::IEvents& events, GameCore::Map::Listener* mapEvents)
{
    using Listener = GameCore::Map::Listener;
    if (!QX_ASSERT(mapEvents, "No mapEvents!"))
        return;

    // Binds the listener as the first argument, so a member function and a plain lambda that takes
    // the listener both fit. The bound pointer is bare and does not keep the listener alive.
    const auto pass = [&](auto& signal, auto method) {
        AddConnection(signal.Connect(std::bind_front(method, mapEvents)));
    };
    pass(events.OnStartAttack(), &Listener::StartAttack);
    pass(events.OnFireStart(), &Listener::MissileAttackLaunch);
    pass(events.OnFireFinish(), &Listener::MissileAttackArrive);
    pass(events.OnObjectAdded(), &Listener::ObjectAdded);
    pass(events.OnObjectDied(), &Listener::ObjectDied);
    pass(events.OnObjectHpChanged(), &Listener::ObjectHealthChanged);
    pass(events.OnObjectStateChanged(), &Listener::ObjectStateChanged);
    pass(events.OnObjectReplaced(), &Listener::OnObjectReplaced);
    // This signal also carries a position, which `ObjectMoved` does not take, so the lambda drops
    // it.
    pass(events.OnObjectPositionChanged(),
         [](Listener* listener, const GameObject& object, const engine::Vec2&) { listener->ObjectMoved(object); });
    pass(events.OnObjectSkillCounter(), &Listener::ObjectSkillCounter);
    pass(events.OnObjectEffectsChanged(), &Listener::ObjectEffectsChanged);
    pass(events.OnObjectEffectsStarted(), &Listener::ObjectEffectsStarted);
    pass(events.OnObjectEffectsEnded(), &Listener::ObjectEffectsEnded);
    pass(events.OnSpellLaunched(), &Listener::SpellLaunched);
    pass(events.OnSpellEnded(), &Listener::SpellEnded);
    pass(events.OnClanFlagDeployed(), &Listener::ClanFlagDeployed);
    pass(events.OnLoot(), &Listener::OnLoot);
    pass(events.OnSkillApplied(), &Listener::ObjectSkillApplied);
    pass(events.OnObjectVisibilityChanged(), &Listener::ObjectVisibilityChanged);
    pass(events.OnStick(), &Listener::Stick);
    pass(events.OnUnstick(), &Listener::Unstick);
    pass(events.OnStun(), &Listener::ObjectStunned);
    pass(events.OnNewUnitTarget(), &Listener::NewUnitTarget);
}
