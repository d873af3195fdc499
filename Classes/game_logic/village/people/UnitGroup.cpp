/*
 * Owns the minds of a group of people and keeps them matched with their units on the home map. Add
 * creates the unit and files the mind under the same server id, Update lets the minds act, and
 * removals go through OnRemoveUnitFromMap, where a subclass learns of the loss by OnUnitLeft.
 * Citizens share one area, made on first use.
 */
#include "game_logic/village/people/UnitGroup.h"

#include "common/utils/Logger.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/map/Map.h"

#include "schemas/objects_generated.h"

namespace czc
{
void UnitGroup::Update(float dt)
{
    for (const auto& [id, mind] : m_minds)
        mind->Update(dt);
}

void UnitGroup::CountUnits(UnitCounts& counts) const
{
    for (const auto& [id, mind] : m_minds)
        ++counts[mind->GetTypeId()];
}

int UnitGroup::RemoveUnitByType(int typeId, int count)
{
    // The map is sorted by server id, so the lowest ids are picked first. They are gathered before
    // Remove changes it.
    std::vector<int> leaving;
    for (const auto& [id, mind] : m_minds)
        if (mind->GetTypeId() == typeId && std::ssize(leaving) < count)
            leaving.push_back(id);
    for (const int id : leaving)
        Remove(id);
    return int(leaving.size());
}

bool UnitGroup::OnRemoveUnitFromMap(int serverId)
{
    // Extracting takes the entry out before OnUnitLeft runs, yet keeps the mind alive for its type
    // id. A second call for the same id finds nothing, so a loss is reported once.
    const auto entry = m_minds.extract(serverId);
    if (entry)
        OnUnitLeft(entry.mapped()->GetTypeId());
    return bool(entry);
}

void UnitGroup::Add(std::unique_ptr<HomeUnitMind> mind, int level, const engine::Vec2& at)
{
    auto unit = std::make_shared<GameUnit>(mind->GetTypeId(), level);
    unit->SetServerId(mind->GetServerId());
    unit->SetIsoPos(at);
    unit->SetState(Lib::ObjectState::Appearing, 0);
    m_minds[unit->GetServerId()] = std::move(mind);
    gc()->GetHomeMap()->AddObject(std::move(unit));
}

void UnitGroup::Remove(int serverId)
{
    OnRemoveUnitFromMap(serverId); // the map's notice comes back only while a scene shows it
    gc()->GetHomeMap()->RemoveUnitByServerId(serverId);
}

void CitizenController::AddUnit(int typeId, int firstServerId, int count)
{
    const CitizenArea::Ptr& area = GetDefaultArea();
    if (!QX_ASSERT(!area->IsEmpty(), "CitizenGroup::CreateCitizen. Area for citizens is empty."))
        return;
    for (int id = firstServerId; id < firstServerId + count; ++id)
    {
        const int cell = area->GetFreeCell();
        // Without a free cell the whole batch ends, so fewer than count may appear.
        if (cell < 0)
        {
            LoggerDoLog(ILogger::Warning, "CitizenController", "Can't find free cell for unit");
            return;
        }
        Add(std::make_unique<CitizenMind>(id, typeId, area), 1,
            HomePathFinder::RandomPointIn(GameCore::Map::GetPoint(cell)));
    }
}

const CitizenArea::Ptr& CitizenController::GetDefaultArea()
{
    if (!m_defaultArea)
        m_defaultArea = CitizenArea::CreateDefault();
    return m_defaultArea;
}
} // namespace czc
