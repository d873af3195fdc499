/*
 * Hands each kind of received reward to the manager that keeps it. Units, artefacts, spells and
 * resources are added locally at once, whereas boosts and consumables are requested anew instead
 * of being added here.
 */
#include "common/utils/MasterSLocator.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/BuildMarkersManager.h"
#include "game_logic/economy/CollectGifts.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/treasures/ArtefactsManager.h"

void RewardReceiver::AddUnits(const UnitBreeder& units)
{
    gc()->AddUnits(units);
}

void RewardReceiver::AddArtefact(int32_t id)
{
    Artefacts().AddArtefact(id);
}

void RewardReceiver::AddSpell(int32_t id, int64_t amount)
{
    // The amount is narrowed to int, so it has to fit into one.
    Spells().AddSpell(id, int(amount), false);
}

void RewardReceiver::AddResource(int32_t id, int64_t amount)
{
    Resources().AddResource(id, amount);
}

void RewardReceiver::BuildingUnlocked(int32_t typeId)
{
    BuildMarkersManager* markers = Sl::Get<BuildMarkersManager>();
    // Markers are updated by group, so the unlocked type is first mapped to its group.
    markers->SignalMarkersUpdate(markers->GetGroupByUnlockedType(typeId));
}

void RewardReceiver::RequestBoosts()
{
    gc()->RequestBoosts();
}

void RewardReceiver::RequestConsumablesList()
{
    wiring::Ask(SyncRow::Consumables, wiring::Sync::Whole);
}

void RewardReceiver::Recover()
{
    gc()->Recover(true);
}
