/*
 * Turns battle events into sounds. An event finds its record in the shared tables by the object's
 * type, picks a random name for the object's state and puts it into the producer's own queue, from
 * which Update plays what is due. The first producer loads the tables, and later ones reuse them
 * until ClearCache empties them.
 */
#include "haxe/BattleSoundProducer.h"

#include "common/utils/Find.h"
#include "common/utils/Logger.h"
#include "common/utils/Random.h"
#include "common/utils/SoundHelper.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/SoundSettingsLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameObject.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "haxe/hxinternal/BattleSoundData.h"
#include "haxe/hxinternal/BattleSoundQueue.h"

using Data = BattleSoundData::Data;
using Event = BattleSoundData::Event;

namespace
{
BattleSoundData s_data; // for all battles, until the game loads anew

const Data& RecordOf(const BattleSoundData::Table& table, int type, const Data& fallback)
{
    const auto* record = utils::Find(table, type);
    return record ? **record : fallback;
}

// Stands in for a missing record. It has no sounds for any event, and it lives as long as the
// program because references to it are handed out.
const Data c_silent;

const std::optional<SoundsMap>& SoundsOf(const GameObject& object, Event event)
{
    const int type = object.GetTypeId();
    if (object.GetType() == GameObject::Type::Unit)
    {
        const auto& own = RecordOf(s_data.units, Units().GetPrototypeIdIfNeeded(type), c_silent).*event;
        // A unit falls back to the default when its own list is missing or empty.
        return own && !own->entries.empty() ? own : s_data.defaultUnit.*event;
    }
    // A building's shot and impact sound like its bullet, and there is no default for them.
    if (event == &Data::fire || event == &Data::hit)
        return RecordOf(s_data.bullets, BuildingManager::GetBuildingBulletType(type), c_silent).*event;
    const auto& own = RecordOf(s_data.buildings, type, c_silent).*event;
    // Unlike with units, an own list that is empty still counts, so such a building stays silent.
    return own ? own : s_data.defaultBuilding.*event;
}
} // namespace

class BattleSoundImpl : public BattleSoundQueue
{
public:
    void Submit(const GameObject* object, Event event)
    {
        if (object)
            SubmitRandom(SoundsOf(*object, event), object->GetStateId());
    }

    void SubmitRandom(const std::optional<SoundsMap>& sounds, int stateId)
    {
        if (!sounds)
            return;
        // A state without its own entry uses state 0. If that is missing too, the list is empty
        // and nothing is queued.
        const auto& names = utils::FindOrDefault(sounds->entries, sounds->entries.contains(stateId) ? stateId : 0);
        if (!names.empty())
            SubmitSound(names[RandRange(0, int(names.size()))], sounds->priority);
    }

    const float volumeDelta = Lib::Loc::Get<Lib::SoundSettingsLib>()->battleVolumeDelta;
};

BattleSoundProducer::BattleSoundProducer() : m_impl(std::make_unique<BattleSoundImpl>())
{
    LoggerDoLog(ILogger::Info, "BattleSounds", "BattleSoundImpl::LoadSounds");
    // Filled unit records mark the tables as loaded. Clearing them first drops whatever an
    // incomplete load left behind.
    if (!s_data.units.empty())
        return;
    ClearCache();
    s_data.LoadSounds();
}

BattleSoundProducer::~BattleSoundProducer() = default;

void BattleSoundProducer::ClearCache()
{
    s_data = {};
}

void BattleSoundProducer::AttackBegin(const GameObject& attacker)
{
    m_impl->Submit(&attacker, &Data::swing);
}

void BattleSoundProducer::AttackFire(const GameObject* attacker)
{
    m_impl->Submit(attacker, &Data::fire);
}

void BattleSoundProducer::AttackHit(const GameObject* attacker)
{
    m_impl->Submit(attacker, &Data::hit);
}

void BattleSoundProducer::Death(const GameObject* object)
{
    m_impl->Submit(object, &Data::die);
}

void BattleSoundProducer::SpellBegin(const Battle::SpellData& spell)
{
    const int prototype = Spells().GetPrototypeIdIfNeeded(spell.typeId);
    // A spell without a record borrows the default unit's swing, while a skill without one makes
    // no sound. Neither has a state, so both use 0.
    m_impl->SubmitRandom(RecordOf(s_data.spells, prototype, s_data.defaultUnit).swing, 0);
}

void BattleSoundProducer::SkillApplied(int skillId)
{
    m_impl->SubmitRandom(RecordOf(s_data.skills, skillId, c_silent).swing, 0);
}

void BattleSoundProducer::Update(float dt)
{
    // The volume is lowered at random by up to the delta: with a delta of 0.2 and a random 0.5 it
    // is 0.9.
    if (const auto path = m_impl->Update(dt))
        SoundHelper::GetDension()->PlaySound(*path, false, 1 - RandF() * m_impl->volumeDelta);
}
