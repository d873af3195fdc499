/*
 * Describes what the player wanted when something stood in the way, as an action with typed
 * parameters. The short forms of Create go through the first one; the getters report a missing
 * parameter and give a neutral value. GenerateStringMap flattens it all to text and, for an id,
 * lets GetTargetKind say what the id refers to. The callback type wraps a function that is to run
 * once the lack is made good.
 */
#include "game_logic/economy/WantedContent.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/StringUtils.h"
#include "game_logic/gamelib/BuildingLib.h"

#include "schemas/buildings_generated.h"

namespace
{
/// Null when the action's id names nothing.
const char* GetTargetKind(WantedActionType action)
{
    using enum WantedActionType;
    // Actions on the same sort of target share a kind, so ResearchUnit and UpgradeUnit both give
    // "unit". A new action whose packer has an Id needs a case here, or its map goes out without a
    // Type.
    switch (action)
    {
    case BuildBuilding:
    case UpgradeBuilding:
        return "building";
    case DestroyBuilding:
        return "region";
    case HealHero:
    case BuyHeroSlot:
        return "hero";
    case TrainUnit:
    case UpgradeUnit:
    case ResearchUnit:
        return "unit";
    case CreateSpell:
    case UpgradeSpell:
    case ResearchSpell:
        return "spell";
    case BuyProtection:
        return "protection";
    case AccelerateArmy:
    case ReplenishResources:
        return "army";
    case CreateRelic:
    case UpgradeRelic:
        return "relic";
    case BuyRelicChest:
        return "chest";
    default:
        return nullptr;
    }
}
} // namespace

int ParamData::GetInt() const
{
    // Numbers are held as text too and converted on each call. The flag only tells how the value
    // was given.
    QX_ASSERT(m_isNumber, "get int for string param");
    return utils::string::toNumber<int>(m_text);
}

WantedContentPacker::Ptr WantedContentPacker::Create(WantedActionType action, Params params)
{
    auto packer = std::make_shared<WantedContentPacker>();
    packer->m_action = action;
    packer->m_params = std::move(params);
    return packer;
}

WantedContentPacker::Ptr WantedContentPacker::Create(WantedActionType action, int id)
{
    return Create(action, Params{{WantedParamType::Id, id}});
}

WantedContentPacker::Ptr WantedContentPacker::Create(WantedActionType action, int id, int level)
{
    return Create(action, Params{{WantedParamType::Id, id}, {WantedParamType::Level, level}});
}

int WantedContentPacker::GetParamInt(WantedParamType type) const
{
    const ParamData* param = utils::Find(m_params, type);
    // The assert passes on whether the parameter was found, so a missing one is reported and gives
    // 0. A caller can't tell that from a stored 0.
    return QX_ASSERT(param, "undefined int param for WantedParamType %s", GetName(type)) ? param->GetInt() : 0;
}

const std::string& WantedContentPacker::GetParamString(WantedParamType type) const
{
    // Static because the method returns a reference, which has to stay valid after the call.
    static const std::string c_none;
    const ParamData* param = utils::Find(m_params, type);
    return QX_ASSERT(param, "undefined string param for WantedParamType %s", GetName(type)) ? param->GetString()
                                                                                            : c_none;
}

std::map<std::string, std::string> WantedContentPacker::GenerateStringMap() const
{
    std::map<std::string, std::string> result{{GetName(WantedParamType::Action), GetName(m_action)}};
    for (const auto& [type, value] : m_params)
    {
        // For example, UpgradeRelic with id 7 and level 3 gives four entries: the action, the id,
        // the level, and the type "relic".
        result[GetName(type)] = value.GetString();
        if (type == WantedParamType::Id)
            WantedParamsHelper::AddIdTypeParam(m_action, result);
    }
    return result;
}

void WantedContentConsumer::WantedContentCallback::Call() const
{
    if (const std::function<void()> held = function) // a copy: it may end its own consumer
        held();
}

WantedContentConsumer::Callback WantedContentConsumer::CreatePermanentCallback(std::function<void()> function)
{
    return std::make_shared<WantedContentCallback>(WantedContentCallback{std::move(function)});
}

void WantedParamsHelper::AddIdTypeParam(WantedActionType action, std::map<std::string, std::string>& params)
{
    // Without a kind the map is left as it was, with no empty Type entry.
    if (const char* kind = GetTargetKind(action))
        params[GetName(WantedParamType::Type)] = kind;
}

int WantedParamsHelper::GetBuildingsGroup(int typeId)
{
    using enum Lib::Buildings::Class;
    const Lib::Buildings::Type* type = BuildingTable().GetBuildingType(typeId);
    // An unknown type id is treated as class Other and, like a class not listed below, ends in
    // group 0.
    switch (type ? type->buildingClass() : Other)
    {
    case Farm:
    case Townhall:
    case Builder:
    case Warehouse:
        return 1;
    case Wall:
    case Turret:
        return 2;
    case Tavern:
    case Alchemist:
    case Lab:
    case Clanhouse:
    case Barracks:
    case Staff:
        return 3;
    default:
        return 0;
    }
}
