#include "ads/DeferredRequest.h"

#include "common/utils/Logger.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/treasures/ChestManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"

#include "schemas/buildings_generated.h"
#include "schemas/spells_generated.h"
#include "schemas/units_generated.h"

using namespace BuildingTypes;
using std::to_string;

namespace
{
using Kind = DeferredRequest::Kind;

constexpr struct
{
    const char* command;
    const char* idName;
} c_calls[] = {
    {"accelerateBuildingDeferred", "buildingId"},
    {"accelerateUnitDeferred", "buildingId"},
    {"accelerateResearchDeferred", "buildingId"},
    {"heroesAccelerateDeferred", "heroId"},
    {"chestFarmDeferred", "chestId"},
};

DeferredRequest ForArmy(int id, bool spells, StatManager::Parameters description)
{
    const ArmyManager& armies = Armies();
    return {Kind::Army, id, armies.GetActiveQueueTime(spells), armies.GetActiveArmyId(), std::move(description)};
}

DeferredRequest ForResearch(int id)
{
    const ResearchInfo* research = Sl::Get<ResearchManager>()->GetResearchInfo(id);
    if (!research)
        return {Kind::Research, id, 0, 0, {{"command", "research"}, {"error", "no researches found"}}};
    const char* idName = research->type == ResearchType::Unit ? "unitId" : "spellId";
    return {Kind::Research,
            id,
            research->endTime,
            0,
            {{"command", "research"}, {idName, to_string(research->id)}, {"level", to_string(research->level)}}};
}

std::optional<DeferredRequest> ForHero()
{
    const HeroManager& heroes = Heroes();
    const int id = heroes.GetInjuredHeroId(false);
    if (id == 0)
        return {};
    return DeferredRequest{
        Kind::Hero, id, heroes.GetHeroInfo(id).availableTimestamp, 0, {{"command", "hero"}, {"id", to_string(id)}}};
}

int64_t GetWorkLeft(const GameBuilding& building)
{
    switch (building.GetTypeId())
    {
    case c_barracks:
    case c_secondBarracks:
    case c_spellHouse:
        return Armies().GetActiveQueueTime(building.GetTypeId() == c_spellHouse);
    case c_forge:
        return Sl::Get<ResearchManager>()->GetTimeLeft(building.GetBuildingInfo().GetId());
    case c_tavern:
        return Heroes().GetMinRecoverTime(false);
    default:
        return 0;
    }
}

std::string UnitAsset(int id, const char* unknown)
{
    const auto* type = UnitTable().GetUnitType(id);
    return type && type->asset() ? type->asset()->str() : unknown;
}

std::string SpellAsset(int id)
{
    const auto* type = SpellTable().GetSpellType(id);
    return type && type->name() ? type->name()->str() : "unknown spell";
}
} // namespace

std::optional<DeferredRequest> DeferredRequest::For(const GameBuilding& building)
{
    const BuildingInfo& info = building.GetBuildingInfo();
    const int id = building.GetServerId();
    const std::string typeId = to_string(info.GetTypeId());
    if (!info.IsCompleted())
        return DeferredRequest{Kind::Building,
                               id,
                               info.GetCompleteTime(),
                               0,
                               {{"command", "building"},
                                {"typeId", typeId},
                                {"level", to_string(info.GetLevel())},
                                {"id", to_string(id)}}};

    switch (building.GetTypeId())
    {
    case c_barracks:
    case c_secondBarracks:
        return ForArmy(id, false, {{"command", "army"}, {"id", to_string(id)}, {"typeId", typeId}});
    case c_spellHouse:
        return ForArmy(id, true, {{"command", "spells"}, {"id", to_string(id)}});
    case c_forge:
        return ForResearch(id);
    case c_tavern:
        return ForHero();
    }
    if (GameBuildingHelpers::BuildingHasClass(building, Lib::Buildings::Class::RubyChest))
        return DeferredRequest{Kind::Chest, ChestManager::c_rubyChestId, 0, 0, {{"command", "ruby"}}};
    LoggerDoLog(ILogger::Debug, "AdsController", "unacceptable building, can't be accelerated");
    return {};
}

const char* DeferredRequest::GetCommand() const
{
    return c_calls[size_t(kind)].command;
}

const char* DeferredRequest::GetIdName() const
{
    return c_calls[size_t(kind)].idName;
}

void DeferredRequest::SendStatEvent(const std::string& name, StatManager::Parameters parameters) const
{
    parameters["key"] = key;
    gc()->GetStatManager()->Event(name, parameters);
}

bool HasJobForAd(const GameBuilding& building, int minTimeLeft)
{
    const BuildingInfo& info = building.GetBuildingInfo();
    if (!info.IsCompleted())
        return gc()->GetTimeLeft(info.GetCompleteTime()) >= minTimeLeft;
    return GetWorkLeft(building) > minTimeLeft;
}

std::string NameJobForAd(const GameBuilding& building)
{
    if (!building.GetBuildingInfo().IsCompleted())
        return "building_" + to_string(building.GetTypeId());

    switch (building.GetTypeId())
    {
    case c_barracks:
    case c_secondBarracks:
        return "Army";
    case c_spellHouse:
        return "Spells";
    case c_forge:
        if (const ResearchInfo* research = Sl::Get<ResearchManager>()->GetResearchInfo(building.GetServerId()))
            return research->type == ResearchType::Unit ? UnitAsset(research->id, "unknown unit")
                                                        : SpellAsset(research->id);
        return "unknown research";
    case c_tavern:
        if (const int hero = Heroes().GetInjuredHeroId(false))
            return UnitAsset(hero, "unknown hero");
        return "unknown hero";
    default:
        return "unknown thing";
    }
}
