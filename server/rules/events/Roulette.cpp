/*
 * Draws the prizes of the roulette's wheel and runs the jackpot that all players share. A call for
 * several spins picks its wheel once, then draws one by one, passing along what is won so far so
 * that no artefact comes twice. The jackpot is apart from this: it lives in the world, grows with
 * each play and falls back to its lowest value when won.
 */
#include "server/rules/events/Roulette.h"

#include <algorithm>

#include "server/rules/Stock.h"
#include "server/rules/Village.h"
#include "server/rules/events/Events.h"

namespace server
{

namespace
{

constexpr int64_t c_lowestJackpot = 1000;
constexpr int c_jackpotChance = 500;  // one spin of so many wins it
constexpr size_t c_mostArtefacts = 2; // of one call: the game's list has room for no more

std::vector<int> Ids(const Json& owner, const char* name)
{
    std::vector<int> ids;
    for (const Json& id : Items(owner, name))
        ids.push_back(static_cast<int>(AsInt(id)));
    return ids;
}

std::vector<int> UnitsToWin(const Turn& turn)
{
    std::vector<int> units;
    // The first step serves even castles below it, later ones only when reached: with steps at 3,
    // 5 and 8, castle 6 gets that of 5 and castle 2 that of 3.
    for (const Json& step : Items(turn.game.data.Rule("RouletteUnitRewardSettings"))) // the lowest castle first
        if (units.empty() || Int(step, "level") <= CastleLevel(turn.player))
            units = Ids(step, "units");
    return units;
}

/// The ids that a sector can give, besides what was won already.
std::vector<int> Choices(const Turn& turn, const Json& prize, const Reward& won)
{
    const std::string type = Text(prize, "type");
    if (type == "starmoney" || type == "starmoneyPayed")
        return {Resource::c_premium};
    std::vector<int> ids = Ids(prize, "ids");
    if (type == "unit" && ids.empty())
        return UnitsToWin(turn);
    // Drops artefacts he owns or has won in this call, and all of them once the call has reached
    // its limit.
    if (type == "artefact")
        std::erase_if(ids, [&](int id) {
            return turn.player.artefacts.contains(id) || won.artefacts.contains(id) ||
                   won.artefacts.size() == c_mostArtefacts;
        });
    return ids;
}

/// Who has no artefact left to win turns the second wheel.
Items SectorsOf(const Turn& turn)
{
    const Json& wheel = Get(Get(turn.game.data.Rule("RouletteSpinSettings"), "WheelSettings"),
                            Text(RouletteRules(turn.game.data), "eventType"));
    // One artefact sector with nothing left is enough to change wheels. Nothing counts as won yet,
    // so the limit per call plays no part here.
    for (const Json& sector : Items(wheel, "WheelSectors"))
        if (const Json& prize = Get(sector, "rewards");
            Text(prize, "type") == "artefact" && Choices(turn, prize, {}).empty())
            return Items(wheel, "NoRunesWheelSectors");
    return Items(wheel, "WheelSectors");
}

/// A sector gives the least of its amounts: the range is for the sums of several spins.
void DrawSector(Turn& turn, const Items& sectors, Reward& won)
{
    std::vector<double> chances;
    // A sector with nothing to give weighs 0 and can't be drawn: weights of 3, 1 and 0 mean 75%,
    // 25% and never.
    for (const Json& sector : sectors)
        chances.push_back(Choices(turn, Get(sector, "rewards"), won).empty() ? 0 : double(Int(sector, "chance", 1)));
    // With no weight above 0 there is nothing to draw from, and the spin brings nothing.
    if (std::ranges::none_of(chances, [](double chance) { return chance > 0; }))
        return;
    const int drawn = std::discrete_distribution<int>(chances.begin(), chances.end())(turn.game.random);
    const Json& prize = Get(sectors.begin()[drawn], "rewards");

    // Asked with the same `won` as for the weights, so the list isn't empty, which the `size() -
    // 1` below depends on.
    const std::vector<int> ids = Choices(turn, prize, won);
    const int id = ids[std::uniform_int_distribution<size_t>(0, ids.size() - 1)(turn.game.random)];
    const std::vector<int> amounts = Ids(prize, "amount");
    const std::string type = Text(prize, "type");
    auto& part = type == "unit"       ? won.units
                 : type == "spell"    ? won.spells
                 : type == "artefact" ? won.artefacts
                                      : won.resources;
    // Repeated wins add up; a missing amount or one below 1 counts as 1.
    part[id] += amounts.empty() ? 1 : std::max(amounts.front(), 1);
}

} // namespace

const Json& RouletteRules(const GameData& data)
{
    return Get(Get(EventOfType(data, "roulette"), "data"), "roulette");
}

bool IsRouletteOpen(const Turn& turn)
{
    const Json& event = EventOfType(turn.game.data, "roulette");
    // The castle level is today's, so the wheel can open in the middle of an event.
    return event.IsObject() && IsRunning(RunOf(event, turn.now), turn.now) &&
           CastleLevel(turn.player) >= AsInt(turn.game.data.Rule("RouletteMinTHLevel"));
}

Reward DrawSpins(Turn& turn, int64_t count)
{
    const Items sectors = SectorsOf(turn);
    Reward won;
    for (int64_t i = 0; i < count; ++i)
        DrawSector(turn, sectors, won);
    return won;
}

bool DrawJackpot(Game& game)
{
    return std::uniform_int_distribution<int>(1, c_jackpotChance)(game.random) == 1;
}

int64_t PlayForJackpot(Turn& turn)
{
    World& world = turn.game.world;
    // Each play adds 1 before the draw, and on reaching the highest jackpot it wins without one.
    if (++world.jackpot < c_highestJackpot && !DrawJackpot(turn.game))
        return 0;
    // Noted before the reset below, so that the winner's record shows the sum he won.
    world.jackpotWinner = Object({{"id", turn.player.id},
                                  {"villageCaption", turn.player.caption},
                                  {"timestamp", turn.now},
                                  {"jackpot", world.jackpot}});
    turn.game.push("", "event.roulette.winnerChange", Object({{"winner", world.jackpotWinner}}));
    return std::exchange(world.jackpot, c_lowestJackpot);
}

int JackpotProximity(const World& world)
{
    // Which third of its range the jackpot is in, as 0, 1 or 2: halfway, 3/2 is cut to 1.
    // Multiplying first keeps the whole-number division from giving 0 up to the top, where the
    // clamp turns 3 into 2.
    return static_cast<int>(
        std::clamp<int64_t>(3 * (world.jackpot - c_lowestJackpot) / (c_highestJackpot - c_lowestJackpot), 0, 2));
}

} // namespace server
