/*
 * Answers the calls by which players build, upgrade, clear and rearrange their village and collect
 * what it yields. A building job is set up by StartJob and can be ended early through FinishJob,
 * while a clearing is written into the building directly and left to SettleVillage. Moves of every
 * kind go through Place, which tries them on a copy and accepts all or none. Of the layouts, the
 * active one is the village itself, and the others are stored positions that ApplyPreset exchanges
 * with it.
 */
#include "server/calls/Calls.h"

#include <algorithm>
#include <set>

#include "server/Calendar.h"
#include "server/calls/Changes.h"
#include "server/rules/Boosts.h"
#include "server/rules/Prices.h"
#include "server/rules/Rewards.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"
#include "server/rules/events/Events.h"
#include "server/rules/events/Offers.h"
#include "server/rules/events/Tasks.h"

namespace server
{

namespace
{

// Layout ids run from 1 to this number.
constexpr int c_layouts = 3;
// Place cuts the coordinates that the client sends to the range from -1 to this.
constexpr int c_beyondMap = 100; // cells

Json GetBuildings(Turn& turn)
{
    // Made before Rebuild runs over the buildings, so the client is told how they stood before it.
    Json village = Array(turn.player.buildings,
                         [&](const Building& building) { return BuildingJson(turn.game.data, building, turn.now); });
    for (Building& building : turn.player.buildings)
        Rebuild(turn.game.data, building);
    MarkVillageTold(turn);
    return Object({{"building", std::move(village)}});
}

/// The alternative that the player chose of a step's costs, with the running boosts; nothing when the step is free.
Amounts StepCost(Turn& turn, const BuildingLevel& step, int64_t alternative)
{
    // Also protects the clamp below, whose upper bound would be -1 for an empty list.
    if (step.costs.empty())
        return {};
    // The choice comes from the client, so one out of range falls to the nearest: of two
    // alternatives, 5 means the second and -1 the first.
    const auto index =
        static_cast<size_t>(std::clamp<int64_t>(alternative, 0, static_cast<int64_t>(step.costs.size()) - 1));
    return BoostedCost(turn.game.data, turn.player, step.costs[index], "buildCost", turn.now);
}

int64_t StepTime(Turn& turn, const BuildingLevel& step)
{
    return BoostedTime(turn.game.data, turn.player, step.buildTime, "buildTime", turn.now);
}

bool HasFreeBuilder(Turn& turn, const BuildingLevel& step)
{
    // A step that takes no time needs no builder, so it is allowed while all of them are busy.
    return step.buildTime <= 0 || BusyBuilders(turn.game.data, turn.player) < Builders(turn.game.data, turn.player);
}

/// What a builder's house costs during a sale, which runs from when the player first saw its event. Its last second,
/// and that of the event, still count.
std::optional<Amounts> BuilderSaleCost(Turn& turn, const BuildingLevel& step)
{
    // When the player first saw the event, as kept in the settings. Both the event's run and the
    // sale's duration are reckoned from it.
    const int64_t seen = Int(turn.player.settings, "promo_builder_sale_start");
    for (const Json& event : Items(turn.game.data.library, "promoEvent"))
    {
        // Only steps that bring builders are on sale, and only for the event whose ident the
        // player's settings name.
        if (step.builders <= 0 || Text(event, "promoType") != "builderDiscount" ||
            Text(event, "ident") != Text(turn.player.settings, "promo_builder_ident"))
            continue;
        const Json& terms = Get(event, "data");
        const Interval run = RunOf(event, seen);
        // The sale ends with its own duration or with the event, whichever is earlier: seen at
        // 1000 with a duration of 3600, in an event ending at 4000, it ends at 4000 and not at
        // 4600.
        const int64_t end = std::min(run.end, seen + Int(terms, "duration"));
        // Terms with "builders" apply only to players who have exactly that many; terms without it
        // apply to everyone.
        const bool isForHim =
            !Has(terms, "builders") || Int(terms, "builders") == Builders(turn.game.data, turn.player);
        if (isForHim && IsRunning(run, seen) && run.start <= turn.now && turn.now <= end)
            return BoostedCost(turn.game.data, turn.player, ReadAmounts(Get(terms, "upgradeCost")), "buildCost",
                               turn.now);
    }
    // No value means that there is no sale, so the caller takes the usual cost. Empty amounts
    // would mean a free house instead.
    return std::nullopt;
}

Json StartBuilding(Turn& turn)
{
    const int typeId = static_cast<int>(Int(turn.args, "typeId"));
    const BuildingLevel* step = turn.game.data.BuildingStep(typeId, 1);
    // Walls are finished at once for everyone. Unlike an instant building of another type, they
    // aren't charged for the time below.
    const bool instant = typeId == BuildingKind::c_wall || Bool(turn.args, "instant");
    // The result stays 0 in a refusal and becomes the new building's id on success. The client's
    // own id goes back either way, so that it can match the answer to its request.
    Json answer = Object({{"result", 0}, {"clientId", Get(turn.args, "clientId")}});
    const Cell cell{static_cast<int>(Int(turn.args, "x")), static_cast<int>(Int(turn.args, "y"))};
    // Only a candidate at level 0 so far: HasRoom needs it to test the place, but it joins the
    // village after payment.
    Building building = FinishedBuilding(turn.game.data, NextBuildingId(turn.player), typeId, 0, cell, turn.now);
    // The step must be tested first, since HasFreeBuilder reads it.
    if (!step || (!instant && !HasFreeBuilder(turn, *step)) || !AllowsAnother(turn.game.data, turn.player, typeId) ||
        !HasRoom(turn.game.data, turn.player.buildings, building))
        return Refused(turn, std::move(answer));

    // A sale replaces the usual cost entirely; otherwise the first alternative counts, as a new
    // building offers no choice.
    Amounts cost = BuilderSaleCost(turn, *step).value_or(StepCost(turn, *step, 0));
    // Premium currency pays for the time only, on top of the goods. Adding keeps any premium part
    // that the cost already has.
    if (instant && typeId != BuildingKind::c_wall)
        cost[Resource::c_premium] += TimePrice(turn.game.data, StepTime(turn, *step));
    if (!Pay(turn.player, cost))
        return Refused(turn, std::move(answer));

    // What makes the mines work faster reaches the new one, too.
    if (const auto castle = std::ranges::find(turn.player.buildings, BuildingKind::c_castle, &Building::typeId);
        castle != turn.player.buildings.end())
    {
        building.speedMultiplier = castle->speedMultiplier;
        building.speedUntil = castle->speedUntil;
    }
    // The job is set on the local building, which is then copied into the village, so every change
    // to it has to come before the push_back.
    StartJob(turn.game.data, turn.player, building, instant ? 0 : StepTime(turn, *step), turn.now);
    turn.player.buildings.push_back(building);
    Set(answer, "result", ToJson(building.id));
    return answer;
}

Json UpgradeBuilding(Turn& turn)
{
    Building* building = FindBuilding(turn.player, static_cast<int>(Int(turn.args, "buildingId")));
    // Null when there is no such building or no higher level, which the next check refuses.
    const BuildingLevel* step = building ? turn.game.data.BuildingStep(building->typeId, building->level + 1) : nullptr;
    if (!step || !building->completed ||
        !AllowsLevel(turn.game.data, turn.player, building->typeId, building->level + 1))
        return Refused(turn);

    // An item pays for the whole upgrade: this path asks for no goods, no premium currency and no
    // free builder, and finishes at once.
    if (const int consumable = static_cast<int>(Int(turn.args, "useConsumable")))
    {
        if (!PayByItem(turn, consumable, Pays::Building))
            return Refused(turn);
        FinishJob(turn.game.data, turn.player, *building, turn.now);
        return Json(true);
    }

    const bool instant = Bool(turn.args, "instant");
    Amounts cost = StepCost(turn, *step, Int(turn.args, "alternativeCost"));
    // As in StartBuilding, the time is bought on top of the goods.
    if (instant)
        cost[Resource::c_premium] += TimePrice(turn.game.data, StepTime(turn, *step));
    // The builder is tested before Pay, so a player whose builders are all busy loses nothing. An
    // instant upgrade needs none.
    if ((!instant && !HasFreeBuilder(turn, *step)) || !Pay(turn.player, cost))
        return Refused(turn);
    StartJob(turn.game.data, turn.player, *building, instant ? 0 : StepTime(turn, *step), turn.now);
    return Json(true);
}

/// Pays for the rest of a job's time.
bool PayForRest(Turn& turn, const Building* building, std::string_view job)
{
    // The job's name must match, so a clearing can't be ended as if it were a construction, nor
    // the reverse. Payment comes last and covers the time from now to completeTime.
    return building && building->processingType == job &&
           PayPremium(turn.player, TimePrice(turn.game.data, building->completeTime - turn.now));
}

Json AccelerateBuilding(Turn& turn)
{
    Building* building = FindBuilding(turn.player, static_cast<int>(Int(turn.args, "buildingId")));
    if (!PayForRest(turn, building, "build"))
        return Refused(turn);
    FinishJob(turn.game.data, turn.player, *building, turn.now);
    return Json(true);
}

Json DestructBuilding(Turn& turn)
{
    Building* building = FindBuilding(turn.player, static_cast<int>(Int(turn.args, "buildingId")));
    const BuildingType* type = building ? turn.game.data.Building(building->typeId) : nullptr;
    // A building at level 0 is cleared on the terms of level 1.
    const BuildingLevel* step = type ? type->Level(std::max(building->level, 1)) : nullptr;
    const auto isBeingCleared = [](const Building& other) { return other.processingType == "destroy"; };
    // Only regions can be cleared, once the castle is high enough, and one at a time in the whole
    // village.
    if (!step || !type->IsRegion() || type->castleLevelToClean > CastleLevel(turn.player) ||
        std::ranges::any_of(turn.player.buildings, isBeingCleared))
        return Refused(turn);

    const bool instant = Bool(turn.args, "instant");
    // No boost helps with clearing. At once, premium currency pays for the goods too.
    const Amounts cost = step->costs.empty() ? Amounts() : step->costs.front();
    if (instant ? !PayPremium(turn.player, Price(turn.game.data, cost) + TimePrice(turn.game.data, step->buildTime))
                : !Pay(turn.player, cost))
        return Refused(turn);
    building->completed = false;
    building->processingType = "destroy";
    building->startTime = turn.now;
    // An instant clearing ends now, so the SettleVillage call that follows can already treat it as
    // over.
    building->completeTime = turn.now + (instant ? 0 : step->buildTime);
    // Don't use the building pointer after this: it leads into the list that SettleVillage is
    // given to change.
    SettleVillage(turn.game.data, turn.player, turn.now);
    return Json(true);
}

Json AccelerateBuildingDestroy(Turn& turn)
{
    Building* building = FindBuilding(turn.player, static_cast<int>(Int(turn.args, "buildingId")));
    if (!PayForRest(turn, building, "destroy"))
        return Refused(turn);
    // Ends the clearing by moving its end to now and settling, the same way as an instant one.
    building->completeTime = turn.now;
    SettleVillage(turn.game.data, turn.player, turn.now);
    return Json(true);
}

/// Moves all of them, or none when one can't be moved or finds no room. Buildings that are gone are passed over.
bool Place(Turn& turn, const std::vector<Placement>& positions)
{
    // All moves are tried on a copy, so a refusal leaves the real village untouched.
    std::vector<Building> village = turn.player.buildings;
    // These pointers into the copy hold because nothing is added to it or removed from it while
    // they are used.
    std::vector<const Building*> moved;
    for (const Placement& position : positions)
    {
        const auto building = std::ranges::find(village, position.id, &Building::id);
        // A building already in its place isn't checked either, so one that can't be edited
        // doesn't spoil a layout that leaves it where it is.
        if (building == village.end() || (building->x == position.x && building->y == position.y))
            continue;
        building->x = std::clamp(position.x, -1, c_beyondMap);
        building->y = std::clamp(position.y, -1, c_beyondMap);
        moved.push_back(&*building);
    }

    const GameData& data = turn.game.data;
    // Run only after everything has been moved, so that buildings may trade places. Checking the
    // moved ones is enough, as a new overlap has to involve one of them.
    const auto fits = [&](const Building* building) {
        return HasRoom(data, village, *building) && data.Building(building->typeId)->editable;
    };
    if (!std::ranges::all_of(moved, fits))
        return false;
    // Replaces the whole list: pointers and references to the player's buildings taken before this
    // are no longer valid.
    turn.player.buildings = std::move(village);
    return true;
}

Json MoveBuilding(Turn& turn)
{
    Placement position;
    FromJson(turn.args, position);
    // Place passes over an unknown id and would report success, so the building has to be looked
    // up first.
    return FindBuilding(turn.player, position.id) && Place(turn, {position}) ? Json(true) : Refused(turn);
}

Json SwapBuilding(Turn& turn)
{
    const Building* first = FindBuilding(turn.player, static_cast<int>(Int(turn.args, "buildingId1")));
    const Building* second = FindBuilding(turn.player, static_cast<int>(Int(turn.args, "buildingId2")));
    // Both moves go into one call, as each building's target is still taken by the other. The
    // coordinates are copied into the list before anything moves.
    if (!first || !second || !Place(turn, {{first->id, second->x, second->y}, {second->id, first->x, first->y}}))
        return Refused(turn);
    return Json(true);
}

/// Those of the player's own buildings, each once.
std::vector<Placement> AskedPositions(const Turn& turn)
{
    std::vector<Placement> positions;
    FromJson(Get(turn.args, "positions"), positions);
    // Holds the ids that have no position yet. Each is struck out when a position claims it, so a
    // second claim or a foreign id finds nothing and is dropped: with buildings 4 and 5, positions
    // for 4, 4 and 99 leave a single one for 4.
    std::set<int> missing;
    for (const Building& building : turn.player.buildings)
        missing.insert(building.id);
    std::erase_if(positions, [&](const Placement& position) { return missing.erase(position.id) == 0; });
    return positions;
}

Json VillageLayoutSave(Turn& turn)
{
    return Place(turn, AskedPositions(turn)) ? Json(true) : Refused(turn);
}

Json CollectResource(Turn& turn)
{
    MarkUnsure(turn, {"resource"});
    const Json& id = Get(turn.args, "buildingId");
    Building* building = FindBuilding(turn.player, static_cast<int>(AsInt(id)));
    // Null for an unknown building, which leads to an answer with an empty reward and not to a
    // refusal.
    const BuildingLevel* level = building ? turn.game.data.BuildingStep(building->typeId, building->level) : nullptr;
    Amounts taken;
    if (level && level->production)
    {
        const int resource = level->production->resource;
        // Can be negative when the player holds more than the stores take; the clamp below then
        // allows 0.
        const int64_t free = Capacity(turn.game.data, turn.player, resource) - Held(turn.player, resource);
        const int64_t volume = VolumeNow(turn.game.data, *building, turn.now);
        // Only what fits is taken and the rest stays in the building: of a volume of 500 with room
        // for 300, 300 are taken and 200 remain.
        taken[resource] = std::clamp<int64_t>(volume, 0, std::max<int64_t>(free, 0));
        building->volume = volume - taken[resource];
        // Has to change together with the volume, which was reckoned for this moment.
        building->stateTimestamp = turn.now;
        Give(turn.player, taken);
        Count(turn, "collectResources", resource, taken[resource]);
        if (CastleLevel(turn.player) > 1) // not in the middle of the first lessons
            FindClovers(turn);
    }
    return Object({{"buildingId", id}, {"reward", AmountsJson(taken)}});
}

Json CemeteryGet(Turn& turn)
{
    return Object({{"result", turn.player.remains}});
}

Json CemeteryFarm(Turn& turn)
{
    constexpr int64_t c_foodForOne = 10;
    // Each of the remains gives 10 food, so 7 give 70. Clearing the list afterwards keeps them
    // from paying twice.
    const auto pieces = static_cast<int64_t>(turn.player.remains.size());
    Give(turn.player, {{Resource::c_food, pieces * c_foodForOne}});
    turn.player.remains.clear();
    return Json(true);
}

/// Pays only once, and not before the event of its building is over.
Json FarmGiftBuilding(Turn& turn)
{
    Building* building = FindBuilding(turn.player, static_cast<int>(Int(turn.args, "buildingId")));
    const BuildingType* type = building ? turn.game.data.Building(building->typeId) : nullptr;
    // For a gift building the volume serves as a mark: 0 means not yet paid, and 1 is set below.
    // The event meant is the run that belongs to the moment when the construction was completed.
    const bool due =
        type && type->IsPresent() && building->volume == 0 &&
        RunOf(EventOfType(turn.game.data, "giftBuilding"), building->completeConstructionTime).end <= turn.now;
    if (!due)
        return Refused(turn, Object({{"reward", Object()}}));
    building->volume = 1;
    building->stateTimestamp = turn.now; // the next feast takes it away
    const Reward reward{.resources = {{Resource::c_premium, 10}, {Resource::c_runes, 50}}};
    Grant(turn, reward);
    return Object({{"reward", ToReward(reward)}});
}

// Creates the layouts on first use, in the order of their ids, so that layout 1 is at index 0.
Layout& FindLayout(Player& player, int id)
{
    if (player.layouts.empty())
        for (int i = 1; i <= c_layouts; ++i)
            player.layouts.push_back({i, 0, {}});
    // An id out of range falls to the nearest: 0 gives layout 1, and 7 gives layout 3. The list
    // doesn't grow once filled, so a reference stays good while another layout is looked up.
    return player.layouts[static_cast<size_t>(std::clamp(id, 1, c_layouts) - 1)];
}

/// A stored layout can be used while it has a place for every building that the player places.
bool IsValid(const Turn& turn, const Layout& layout)
{
    // A building put up after the layout was saved makes it invalid until a new save. Buildings of
    // an unknown type and those that can't be edited need no place, and positions of buildings
    // that are gone do no harm.
    return std::ranges::all_of(turn.player.buildings, [&](const Building& building) {
        const BuildingType* type = turn.game.data.Building(building.typeId);
        return !type || !type->editable || std::ranges::count(layout.positions, building.id, &Placement::id) > 0;
    });
}

Json GetAllPresets(Turn& turn)
{
    Player& player = turn.player;
    // Called only to create the layouts if there are none yet.
    FindLayout(player, 1);
    return Object({{"results", Array(player.layouts, [&](const Layout& layout) {
                        // The active layout is the village as it stands, so it counts as valid and
                        // its stored positions aren't sent.
                        if (layout.id == player.activeLayout)
                            return Object({{"id", layout.id}, {"isActive", 1}, {"isValid", 1}});
                        return Object({{"id", layout.id},
                                       {"isActive", 0},
                                       {"isValid", static_cast<int>(IsValid(turn, layout))},
                                       {"updateTimestamp", layout.updateTimestamp},
                                       {"positions", layout.positions}});
                    })}});
}

// Includes buildings that can't be edited; Place later skips them, as they haven't moved.
std::vector<Placement> PositionsNow(const Player& player)
{
    std::vector<Placement> positions;
    for (const Building& building : player.buildings)
        positions.push_back({building.id, building.x, building.y});
    return positions;
}

Json ApplyPreset(Turn& turn)
{
    Player& player = turn.player;
    Layout& chosen = FindLayout(player, static_cast<int>(Int(turn.args, "presetId")));
    // Nothing to exchange, so this succeeds without touching any stored positions.
    if (chosen.id == player.activeLayout)
        return Json(true);
    // Must be taken before Place, which overwrites the positions in the village.
    std::vector<Placement> before = PositionsNow(player);
    if (!IsValid(turn, chosen) || !Place(turn, chosen.positions))
        return Refused(turn);

    // The layout being left receives the village as it stood, under its own id, so this has to
    // happen before activeLayout changes.
    Layout& old = FindLayout(player, player.activeLayout);
    old.positions = std::move(before);
    old.updateTimestamp = turn.now;
    player.activeLayout = chosen.id;
    return Json(true);
}

Json UpdatePreset(Turn& turn)
{
    Layout& layout = FindLayout(turn.player, static_cast<int>(Int(turn.args, "presetId")));
    // Saving the active layout moves the real buildings and can be refused for lack of room.
    // Another layout is only stored, and its places are tested when it is applied.
    if (layout.id == turn.player.activeLayout)
        return VillageLayoutSave(turn);
    layout.positions = AskedPositions(turn);
    layout.updateTimestamp = turn.now;
    return Json(true);
}

} // namespace

void AddVillageCalls(CallTable& table)
{
    table.calls.insert({
        {"getBuildings", GetBuildings},
        {"startBuilding", StartBuilding},
        {"upgradeBuilding", UpgradeBuilding},
        {"accelerateBuilding", AccelerateBuilding},
        {"destructBuilding", DestructBuilding},
        {"accelerateBuildingDestroy", AccelerateBuildingDestroy},
        {"moveBuilding", MoveBuilding},
        {"swapBuilding", SwapBuilding},
        {"villageLayoutSave", VillageLayoutSave},
        {"collectResource", CollectResource},
        {"cemeteryGet", CemeteryGet},
        {"cemeteryFarm", CemeteryFarm},
        {"farmGiftBuilding", FarmGiftBuilding},
        {"village_getAllPresets", GetAllPresets},
        {"village_applyPreset", ApplyPreset},
        {"village_updatePreset", UpdatePreset},
    });
}

} // namespace server
