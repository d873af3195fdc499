/*
 * Works out how many buildings of each shop group the player can still place, and whether there is
 * something new among them. UpdateRequirements rebuilds the unlocked types from the castle's
 * levels, while the counts are computed from the present buildings and resources at each call.
 * What was seen is kept apart, as a castle level for each group, an amount for each resource and a
 * number of builders. OnGameReady reads these marks from a file before it updates the
 * requirements; SetGroupAsShown and OnBuildingStarted change and save them.
 */
#include "game_logic/economy/BuildMarkersManager.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/StringUtils.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/player/GiftBuildingsManager.h"
#include "game_logic/player/SeenMarks.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/BuildingTypes.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"

#include "schemas/buildings_generated.h"

using GameBuildingHelpers::BuildingTypeHasClass;
using Lib::Buildings::Class;
using Lib::Buildings::ShopGroup;
using utils::string::toNumber;

namespace
{
int64_t Held(int resourceId)
{
    return Resources().GetResource(resourceId);
}

/// The resource of which each one lets the player place a building of this type; 0 for types that the castle unlocks.
int ResourceOf(int typeId)
{
    return Lib::Loc::Get<Lib::ResourceLib>()->GetResourceIdByDecorId(typeId);
}

bool IsOutOfSeason(int typeId)
{
    return BuildingTypeHasClass(typeId, Class::Gift) && !Sl::Get<GiftBuildingsManager>()->IsPromoEventActive();
}

int CountBuilders()
{
    return Buildings().GetBuildingsCountOfClass(Class::Builder);
}

/// Each builder's house has a type of its own.
int CountBuildersForHire()
{
    return int(std::ranges::count_if(Lib::Each(BuildingTable().GetBuilderIds()),
                                     [](int typeId) { return Buildings().CanHaveMoreBuildings(typeId); }));
}

/// The castle level that allows the latest building of a type still to be built, and how many it allows.
struct Candidate
{
    int castleLevel = 0;
    int allowed = 0;
};

/// By type. A new player sees what the second level brings, too.
std::map<int, Candidate> FindCandidates()
{
    std::map<int, Candidate> candidates;
    for (int number = 1; number <= std::max(Buildings().GetCastleLevel(), 2); ++number)
    {
        const Lib::Buildings::Level* level = BuildingTable().GetBuildingLevel(BuildingTypes::c_castle, number);
        if (!level || !level->buildingUnlocks())
            continue;
        for (const Lib::Buildings::BuildingUnlock* limit : *level->buildingUnlocks())
        {
            // Makes an entry even when nothing is left to build, so the type still counts as
            // unlocked; its castle level of 0 then keeps it from being new.
            Candidate& candidate = candidates[limit->buildingType()];
            // Takes a level only if it allows more than stand already and more than the levels
            // before it. With one built and limits of 1, 2, 2 and 3 on levels 1 to 4, the
            // candidate becomes level 2 and finally level 4.
            if (limit->count() >
                std::max(candidate.allowed, Buildings().GetBuildingsCountOfType(limit->buildingType())))
                candidate = {level->level(), limit->count()};
        }
    }
    return candidates;
}
} // namespace

// Takes the GiftBuildingsManager from the registry, so that one has to be there first. Economy
// serves as the builders' group until OnGotLibData has looked it up.
BuildMarkersManager::BuildMarkersManager() : m_buildersGroup(ShopGroup::Economy)
{
    m_connections.AddConnection(EventBus::Instance()->m_gameReady.Connect([this] { OnGameReady(); }));
    m_connections.AddConnection(
        BuildingManager::GetCastleUpgradedSignal().Connect([this](int) { UpdateRequirements(); }));
    m_connections.AddConnection(EventBus::Instance()->m_buildingStarted.Connect(
        [this](GameBuilding* building) { OnBuildingStarted(*building); }));
    // Only the end of an event is passed on here: from then on IsOutOfSeason keeps the gift
    // buildings out of the counts.
    m_connections.AddConnection(Sl::Get<GiftBuildingsManager>()->GetPromoSignal().Connect([this] {
        if (!Sl::Get<GiftBuildingsManager>()->IsPromoEventActive())
            SignalMarkersUpdate(ShopGroup::Decor);
    }));
}

void BuildMarkersManager::OnGotLibData(const JsonValue& root)
{
    std::vector<int> ignored;
    JsonHelper::ReadNumbers(JsonHelper::GetObject(root, "rule"), "IgnoreBuildings", ignored);
    // The groups aren't rebuilt here, so a changed list takes effect with the next
    // UpdateRequirements.
    m_ignoredBuildings = {ignored.begin(), ignored.end()};
    m_buildersGroup = BuildingTable().GetShopGroupByClass(Class::Builder);
}

// What is unlocked

void BuildMarkersManager::UpdateRequirements()
{
    // m_newGroups isn't cleared with them, because it also holds the levels already seen.
    m_unlockLevels.clear();
    m_groups.clear();
    for (const auto& [typeId, candidate] : FindCandidates())
        AddCandidate(typeId, candidate.castleLevel, candidate.allowed);
    SignalMarkersUpdate(ShopGroup::None);
}

// Files a type under its group and then by what limits it: the castle level that unlocks it or, if
// it has one, its resource. IsNew follows the same division.
void BuildMarkersManager::AddCandidate(int typeId, int castleLevel, int allowed)
{
    const Lib::Buildings::Type* type =
        m_ignoredBuildings.contains(typeId) ? nullptr : BuildingTable().GetBuildingType(typeId);
    if (!type || type->hiddenInShop() || type->buildingClass() == Class::Builder) // those are counted by themselves
        return;
    const ShopGroup group = BuildingTable().GetShopGroupByClass(type->buildingClass());
    if (group == ShopGroup::None)
        return;

    m_groups[group].typeIds.insert(typeId);
    const int resourceId = ResourceOf(typeId);
    if (resourceId == 0)
    {
        m_unlockLevels[typeId] = castleLevel;
        // The highest level among the group's types is enough for GroupHasNew to tell with one
        // comparison whether any of them is new.
        m_newGroups[group].unlockLevel = std::max(m_newGroups[group].unlockLevel, castleLevel);
        return;
    }
    m_groups[group].resourceIds.insert(resourceId);
    // Lowers a seen amount to what is held if that is less, else to the allowed number at most.
    // With 5 seen, holding 3 gives 3; holding 8 with 2 allowed gives 2, which leaves 6 unseen.
    if (const auto seen = m_seenResources.find(resourceId); seen != m_seenResources.end())
        seen->second = seen->second > Held(resourceId) ? Held(resourceId) : std::min<int64_t>(seen->second, allowed);
}

const std::set<int>& BuildMarkersManager::GetUnlockedIdsForGroup(ShopGroup group) const
{
    // The reference leads into m_groups, which UpdateRequirements clears, so don't keep it.
    return utils::FindOrDefault(m_groups, group).typeIds;
}

ShopGroup BuildMarkersManager::GetGroupByUnlockedType(int typeId) const
{
    const auto found =
        std::ranges::find_if(m_groups, [&](auto& group) { return group.second.typeIds.contains(typeId); });
    return found != m_groups.end() ? found->first : ShopGroup::None;
}

int BuildMarkersManager::GetAvailableCountInGroup(ShopGroup group) const
{
    // This holds for the builders' group too: AddCandidate leaves builders out, so they don't open
    // a group by themselves.
    if (!m_groups.contains(group))
        return 0;
    int64_t count = group == m_buildersGroup ? CountBuildersForHire() : 0;
    for (const int typeId : GetUnlockedIdsForGroup(group))
    {
        // With 5 allowed and 3 built there is room for 2; if the type needs a resource and only
        // one is held, 1 counts.
        int64_t room = Buildings().GetMaxAvailableBuildings(typeId) - Buildings().GetBuildingsCountOfType(typeId);
        // Types without a resource are held back during the tutorial as long as their item in the
        // shop isn't enabled.
        if (const int resourceId = ResourceOf(typeId))
            room = std::min(room, Held(resourceId));
        else if (tutor::Enabled() && !SimpleGuiElement::IsEnabled("ShopDialogTab", "Item" + std::to_string(typeId)))
            room = 0;
        // A negative room, with more buildings standing than allowed, must not reduce the count of
        // the other types.
        if (room > 0 && !IsOutOfSeason(typeId))
            count += room;
    }
    return int(count);
}

int BuildMarkersManager::GetAvailableCount() const
{
    int count = 0;
    for (const auto& [group, unlocked] : m_groups)
        count += GetAvailableCountInGroup(group);
    return count;
}

// What is new

bool BuildMarkersManager::IsNew(int typeId) const
{
    // Holding 4 when 3 were seen makes the type new; the castle level plays no part here.
    if (const int resourceId = ResourceOf(typeId))
        return GetUnseenAmount(resourceId) > 0;
    if (const int* unlockLevel = utils::Find(m_unlockLevels, typeId))
    {
        const NewInfo* info = utils::Find(m_newGroups, GetGroupByUnlockedType(typeId));
        // Capped by the castle level because FindCandidates looks ahead to level 2. With level 1
        // seen, a type unlocked at 2 isn't new in a castle of level 1, but is once the castle
        // reaches 2.
        return info && info->seenLevel < std::min(Buildings().GetCastleLevel(), *unlockLevel);
    }
    // Builders have no unlock level, so their number is compared instead: with 2 seen and 3
    // standing they are new until their group is shown.
    return BuildingTypeHasClass(typeId, Class::Builder) && m_seenBuilders < CountBuilders();
}

bool BuildMarkersManager::GroupHasNew(ShopGroup group) const
{
    const NewInfo& info = utils::FindOrDefault(m_newGroups, group);
    // The same tests as in IsNew, but for the whole group; builders count only while there is
    // another one to hire.
    return info.seenLevel < std::min(Buildings().GetCastleLevel(), info.unlockLevel) || HasUnseenResources(group) ||
           (group == m_buildersGroup && CountBuildersForHire() > 0 && m_seenBuilders < CountBuilders());
}

bool BuildMarkersManager::ShopHasNew() const
{
    return std::ranges::any_of(m_groups, [this](const auto& group) {
        return GetAvailableCountInGroup(group.first) > 0 && GroupHasNew(group.first); // else its mark isn't shown
    });
}

int64_t BuildMarkersManager::GetUnseenAmount(int resourceId) const
{
    // A resource without a mark has a seen amount of 0, so all that is held is unseen. The result
    // is negative when less is held than was seen.
    return Held(resourceId) - utils::FindOrDefault(m_seenResources, resourceId);
}

bool BuildMarkersManager::HasUnseenResources(ShopGroup group) const
{
    int64_t unseen = 0;
    for (const int resourceId : utils::FindOrDefault(m_groups, group).resourceIds)
    {
        const int typeId = Lib::Loc::Get<Lib::ResourceLib>()->GetDecorIdByResourceId(resourceId);
        // Left out are resources whose building can't be placed now, either for lack of room or
        // out of season: the mark would lead to nothing the player can use.
        if (typeId > 0 && Buildings().CanHaveMoreBuildings(typeId) && !IsOutOfSeason(typeId))
            unseen += GetUnseenAmount(resourceId);
    }
    return unseen > 0;
}

// What was seen

void BuildMarkersManager::SetGroupAsShown(ShopGroup group)
{
    for (const int resourceId : utils::FindOrDefault(m_groups, group).resourceIds)
        m_seenResources[resourceId] = Held(resourceId);
    // Makes an entry if the group has none, so the level is remembered before any type of the
    // group is unlocked.
    m_newGroups[group].seenLevel = Buildings().GetCastleLevel();
    if (group == m_buildersGroup)
        m_seenBuilders = CountBuilders();
    FlushNewBuildings();
    // Comes after the marks are set, so listeners that ask GroupHasNew get the new answer.
    SignalMarkersUpdate(group);
}

/// Lowers what counts as seen to what is left, so that the next building won is new again.
void BuildMarkersManager::OnBuildingStarted(const GameBuilding& building)
{
    const auto seen = m_seenResources.find(ResourceOf(building.GetTypeId()));
    if (seen == m_seenResources.end() || seen->second <= Held(seen->first))
        return;
    // With 5 seen and 4 left after placing one, the mark drops to 4; winning another makes 5 held
    // and 1 unseen.
    seen->second = Held(seen->first);
    FlushNewBuildings();
}

void BuildMarkersManager::OnGameReady()
{
    using namespace JsonHelper;
    m_markerFile = SeenMarks::GetPath("Shop");
    const JsonDocument seen = SeenMarks::Read(m_markerFile);

    // What the file doesn't name must count as unseen, so the marks in memory go first.
    m_newGroups.clear();
    EnumerateObj(seen, "NewGroups", [this](const char* group, const JsonValue& level) {
        // The file's keys are the numeric values of ShopGroup, so renumbering them would hand
        // saved marks to other groups.
        m_newGroups[ShopGroup(toNumber<int>(group))].seenLevel = ReadInt<int>(level);
    });
    m_seenResources.clear();
    EnumerateObj(seen, "NewResourcesIds", [this](const char* id, const JsonValue& amount) {
        m_seenResources[toNumber<int>(id)] = ReadInt<int64_t>(amount);
    });
    m_seenBuilders = ReadInt<int>(GetValue(seen, "NewBuilderSeenKey"));
    // Has to come last: it trims the amounts just read and fills in the unlock levels that went
    // with m_newGroups.
    UpdateRequirements();
}

void BuildMarkersManager::FlushNewBuildings() const
{
    // Zeros are left out of both lists, since a missing mark means the same when OnGameReady reads
    // the file. The three names must match those it looks for.
    Args groups;
    for (const auto& [group, info] : m_newGroups)
    {
        if (info.seenLevel > 0)
            JsonHelperWrite::AddInt(groups, std::to_string(int(group)), info.seenLevel);
    }
    Args resources;
    for (const auto& [id, amount] : m_seenResources)
    {
        if (amount > 0)
            JsonHelperWrite::AddInt(resources, std::to_string(id), amount);
    }
    SeenMarks::Save(m_markerFile, Args{{"NewGroups", std::move(groups)},
                                       {"NewResourcesIds", std::move(resources)},
                                       {"NewBuilderSeenKey", m_seenBuilders}});
}

GAME_MANAGER(BuildMarkersManager);
