/*
 * Handles the sharing of units inside an alliance: one member asks, others give out of their own
 * armies. A request carries its slot limits, which SetLimits works out from the asker's clan hall
 * when the request is made. GiveUnits later tests a gift against those limits, not against the
 * hall as it is by then. Requests that have expired are dropped when GetRequests runs, before the
 * list is shown.
 */
#include "server/calls/Calls.h"

#include <algorithm>

#include "server/calls/Changes.h"
#include "server/calls/Shapes.h"
#include "server/rules/Alliances.h"
#include "server/rules/Prices.h"
#include "server/rules/Stock.h"
#include "server/rules/Training.h"
#include "server/rules/events/Tasks.h"

namespace server
{

namespace
{

void DropExpired(Turn& turn, Alliance& alliance)
{
    // Members are told first, because the erase below takes away the userId that the message
    // needs.
    for (const HelpRequest& help : alliance.help)
        if (help.expireTimestamp <= turn.now)
            PushToMembers(turn, alliance, "alliance.share.request.remove", Object({{"userId", help.userId}}));
    std::erase_if(alliance.help, [&](const HelpRequest& help) { return help.expireTimestamp <= turn.now; });
}

Json GetRequests(Turn& turn)
{
    Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    if (!alliance)
        return Array();
    DropExpired(turn, *alliance);
    return Array(alliance->help, [&](const HelpRequest& help) { return HelpJson(help, turn.player); });
}

/// The asker's clan hall says how much may be given; those who are in it already take their room.
void SetLimits(Turn& turn, HelpRequest& help)
{
    int level = 0;
    for (const Building& building : turn.player.buildings)
        if (building.typeId == c_clanHall)
            level = building.level;
    const Items limits(turn.game.data.Rule("armyShare"), "slotsByClanHall");
    // Levels count from 1 and the list from 0: with 5 entries, level 5 reads entry 4, while level
    // 6, or no hall at all, gets limitSlots 0, which AddRequest refuses.
    if (level < 1 || level > limits.end() - limits.begin())
    {
        help.limitSlots = 0;
        return;
    }
    help.limitSlots = static_cast<int>(Int(limits.begin()[level - 1], "requestLimit"));
    help.donateLimit = static_cast<int>(Int(limits.begin()[level - 1], "donateLimit"));
    // With a limit of 20 and two units of 5 slots already there, 10 remain; a full hall comes to 0
    // or less, and AddRequest refuses that too.
    for (const HelpUnit& unit : turn.player.helpUnits)
        if (const UnitType* type = turn.game.data.Unit(unit.typeId))
            help.limitSlots -= type->slots * unit.amount;
}

bool PayCooldown(Turn& turn)
{
    if (!PayPremium(turn.player, TimePrice(turn.game.data, turn.player.helpAvailable - turn.now)))
        return false;
    turn.player.helpAvailable = 0;
    return true;
}

Json AddRequest(Turn& turn)
{
    Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    HelpRequest help;
    SetLimits(turn, help);
    // Worked out before PayCooldown sets helpAvailable to 0, since the answer is needed again
    // after it. It is false when no wait is running, so nothing is paid then.
    const bool skips = Bool(turn.args, "skipCooldown") && turn.player.helpAvailable > turn.now;
    // PayCooldown is reached last, so a request without an alliance or without room costs nothing.
    if (!alliance || help.limitSlots <= 0 || (turn.player.helpAvailable > turn.now && !(skips && PayCooldown(turn))))
        return Refused(turn);
    help.message = ChatText(turn);
    AskForHelp(turn, *alliance, std::move(help));
    if (!skips)
        turn.player.helpAvailable = turn.now + Int(turn.game.data.Rule("armyShare"), "cooldown", 1800);
    return Json(true);
}

Json SkipCooldown(Turn& turn)
{
    return PayCooldown(turn) ? Json(true) : Refused(turn);
}

int ReadyIn(const Army& army, int unit)
{
    for (const ArmyItem& item : army.units.items)
        if (item.id == unit)
            return item.ready;
    return 0;
}

/// Moves ready units out of the giver's army to whoever asked.
Json GiveUnits(Turn& turn)
{
    const std::string userId = Text(turn.args, "userId");
    Json answer = Object({{"userId", userId}, {"units", Get(turn.args, "units")}});
    Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    Player* asker = turn.game.world.Find(userId);
    if (!alliance || !asker || asker == &turn.player)
        return Refused(turn, std::move(answer));
    const auto help = std::find_if(alliance->help.begin(), alliance->help.end(),
                                   [&](const HelpRequest& request) { return request.userId == userId; });
    if (help == alliance->help.end())
        return Refused(turn, std::move(answer));

    Training training(turn.game.data, turn.player, turn.now);
    int slots = 0;
    // This first pass checks and adds up slots; units leave the armies in the second, so one bad
    // entry refuses the whole gift with nothing taken.
    for (const Json& unit : Items(turn.args, "units"))
    {
        const int id = static_cast<int>(Int(unit, "id"));
        const UnitType* type = turn.game.data.Unit(id);
        const int64_t amount = Int(unit, "amount");
        if (!type || amount <= 0 || amount > ReadyIn(training.ArmyOf(Int(unit, "armyId")), id))
            return Refused(turn, std::move(answer));
        slots += type->slots * static_cast<int>(amount);
    }
    // Two limits hold: what the request takes from all givers together, and what it takes from
    // this one. With 15 of 20 slots received, a gift of 6 makes 21 and is refused.
    if (slots <= 0 || help->receivedSlots + slots > help->limitSlots ||
        help->donated[turn.player.id] + slots > help->donateLimit)
        return Refused(turn, std::move(answer));

    std::vector<GivenUnit> given;
    for (const Json& unit : Items(turn.args, "units"))
    {
        const int id = static_cast<int>(Int(unit, "id"));
        Army& army = training.ArmyOf(Int(unit, "armyId"));
        // With 5 ready and two entries of 4, each passes the check above on its own; the first
        // takes 4 here and the second gets the 1 that is left.
        const int amount = std::min(static_cast<int>(Int(unit, "amount")), ReadyIn(army, id)); // it may come twice
        if (training.Spend(army, {{id, amount}}, {}))
            Count(turn, "replenish", 0, 1);
        given.push_back({id, UnitLevelOf(turn.game.data, turn.player, id), amount});
    }
    Count(turn, "shareSent", 0, GiveHelp(turn, *alliance, userId, given));
    Add(answer, "result", Json(true));
    return answer;
}

} // namespace

void AddHelpCalls(CallTable& table)
{
    table.calls.insert({
        {"alliance_sharing_getRequests", GetRequests},
        {"alliance_sharing_addRequest", AddRequest},
        {"alliance_sharing_requestCooldownEnd", [](Turn& turn) { return ToJson(turn.player.helpAvailable); }},
        {"alliance_sharing_requestCooldownSkip", SkipCooldown},
        {"alliance_sharing_getUnits", [](Turn& turn) { return ToJson(turn.player.helpUnits); }},
        {"alliance_sharing_giveUnits", GiveUnits},
    });
}

} // namespace server
