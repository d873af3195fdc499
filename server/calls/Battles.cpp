#include "server/calls/Calls.h"

#include <algorithm>
#include <set>

#include "schemas/topEvent_generated.h"
#include "server/calls/BattleShapes.h"
#include "server/calls/Changes.h"
#include "server/calls/Shapes.h"
#include "server/rules/BattleText.h"
#include "server/rules/Rivals.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"
#include "server/rules/events/Citadel.h"
#include "server/rules/events/Raids.h"

namespace server
{

namespace
{

/// Each star brings some of a resource of the top event to those who have its building.
void AddTopEventPrize(const Turn& turn, BattleText& text, int resource)
{
    constexpr int64_t c_forAStar = 5;
    for (int star = 1; star <= 3 && turn.player.topEvent.level > 0; ++star)
        text.Star(star, {{resource, c_forAStar}});
}

Json StartAgainst(Turn& turn, Player& defender, Battle battle, int trophies = c_scoreWon)
{
    SettleOther(turn, defender);
    if (!Pay(turn.player, BattlePrice(turn)))
        return Refused(turn, StartError("NOT_ENOUGH_RESOURCES"));
    BattleText text(turn.game.data, battle.type, c_battleSeconds);
    text.Score(trophies, std::min<int64_t>(c_scoreLost, turn.player.pvpScore),
               std::min<int64_t>(trophies, defender.pvpScore));
    text.VillageOf(defender, LootOf(defender), turn.now);
    AddTopEventPrize(turn, text, turn.game.data.topEvent->eventResourceId());
    const Amounts prize = RaidPrize(turn);
    for (int star = 1; star <= 3; ++star)
        text.Star(star, prize);
    text.ArmiesOf(turn.player, turn.now);
    battle.defenderId = battle.target = defender.id;
    battle.config = text.Text();
    return StartBattle(turn, std::move(battle), "defenderId");
}

/// Another player with about as high a castle, whom nobody attacks, no shield protects, and this one hasn't seen
/// lately.
Player* FindPlayer(const Turn& turn)
{
    const Player& player = turn.player;
    const int castle = CastleLevel(player);
    std::vector<Player*> found;
    for (auto& [id, other] : turn.game.world.players)
        if (!other.unplayed && &other != &player && other.protectedUntil <= turn.now && !other.buildings.empty() &&
            std::abs(CastleLevel(other) - castle) <= 1 && std::ranges::count(player.opponents, id) == 0 &&
            (other.allianceId.empty() || other.allianceId != player.allianceId) &&
            !RaidOn(turn.game.world, other, turn.now))
            found.push_back(&other);
    const auto distance = [&](const Player* other) { return std::abs(other->pvpScore - player.pvpScore); };
    const auto nearest = std::ranges::min_element(found, {}, distance);
    return nearest != found.end() ? *nearest : nullptr;
}

/// Players come first, but when it is a weak village's turn. There is always somebody else to find: whoever is refused
/// isn't offered again soon.
Json StartPvp(Turn& turn)
{
    const bool isWeak = FindsWeakRival(turn.game.data, turn.player, turn.now);
    Player* opponent = isWeak ? nullptr : FindPlayer(turn);
    if (!opponent)
        opponent = FindRival(turn.game.world, turn.game.data, turn.player, turn.now);
    if (!opponent)
        return StartError("BATTLE_DEFENDER_LOCKED");
    RememberOpponent(turn.player, opponent->id);
    return StartAgainst(turn, *opponent, {.type = "pvp"}, isWeak ? c_scoreWon / 2 : c_scoreWon);
}

/// Once for each raid. The game may have an older list of them.
Json Avenge(Turn& turn, const std::string& battleId)
{
    const Notice* report = FindDefenceReport(turn.player, battleId);
    if (!report)
        return StartError("BATTLE_NOT_FOUND");
    if (Int(report->details, "avenged") > 0 || Text(report->details, "battleType") == "revenge")
        return StartError("BATTLE_REVENGE_NOT_AVAILABLE2");
    Player* enemy = turn.game.world.Find(Text(Get(Get(report->details, "battleInfo"), "attacker"), "id"));
    if (!enemy)
        return StartError("BATTLE_NOT_FOUND");
    if (enemy->protectedUntil > turn.now)
        return StartError("BATTLE_USER_PROTECTED");
    if (!CanPay(turn.player, BattlePrice(turn)))
        return StartError("NOT_ENOUGH_RESOURCES"); // the game leaves that to the server
    return StartAgainst(turn, *enemy, {.type = "revenge", .avenges = battleId});
}

Json StartRevenge(Turn& turn)
{
    const std::string noticeId = Text(turn.args, "noticeId");
    for (const Notice& notice : turn.player.notices)
        if (notice.id == noticeId)
            return Avenge(turn, Text(notice.details, "battleId"));
    return StartError("BATTLE_NOT_FOUND");
}

Json StartRevengeFromBattleLog(Turn& turn)
{
    return Avenge(turn, Text(turn.args, "battleId"));
}

Json StartMission(Turn& turn)
{
    const std::string id = Text(turn.args, "id");
    const Items missions(turn.game.data.library, "mission");
    const auto mission =
        std::find_if(missions.begin(), missions.end(), [&](const Json& m) { return Text(m, "id") == id; });
    if (mission == missions.end() || !IsOpen(turn.player, *mission))
        return StartError("BATTLE_NOT_FOUND");

    const int seconds = static_cast<int>(Int(*mission, "battleTime", c_battleSeconds));
    const Json& camp = turn.game.data.Entry("camp", Int(*mission, "camp"));
    const Mission& done = turn.player.missions[id];
    BattleText text(turn.game.data, "mission", seconds > 0 ? seconds : c_battleSeconds);
    // The robbers don't fill their stores again: what earlier attacks have taken is gone.
    text.Village(Camp(turn.game.data, camp),
                 Times(ReadAmounts(Get(camp, "loot")), done.stars > 0 ? 0 : 1 - done.completeProgress / 100.0));
    if (done.stars == 0)
        text.Star(1, ReadAmounts(Get(*mission, "reward")));
    text.ArmiesOf(turn.player, turn.now);
    Battle battle;
    battle.type = "mission";
    battle.target = id;
    battle.config = text.Text();
    return StartBattle(turn, std::move(battle), "missionId");
}

/// The one whose turn it is, whichever the game names.
Json StartBastion(Turn& turn)
{
    const bool comesAgain = FindUnfoughtCitadelBattle(turn);
    if (comesAgain) // else a battle that is still fought would be lost by a refusal
        DropLeftBattles(turn);
    RenewCitadel(turn);
    Citadel& citadel = turn.player.citadel;
    const Json& fair = CitadelBattle(turn.game.data, citadel.nextBattle);
    const bool free = citadel.freeBattles > 0;
    const int64_t price = free ? 0 : CitadelPrice(turn);
    // The game may have paid for one that is free: even nothing is booked, so that the next state tells what he has.
    if (!fair.IsObject() || !(free || comesAgain || Bool(turn.args, "forStarmoney")) || !PayPremium(turn.player, price))
        return Refused(turn, StartError("BATTLE_NOT_FOUND"));
    if (free && citadel.freeBattles-- == MostCitadelBattles(turn.game.data))
        citadel.cooldownStart = turn.now;
    ++citadel.nextBattle;

    BattleText text(turn.game.data, "bastion", static_cast<int>(std::max<int64_t>(Int(fair, "battleTime"), 60)));
    text.Village(Camp(turn.game.data, turn.game.data.Entry("camp", Int(fair, "camp"))), {});
    for (const auto& [resource, amount] : ReadAmounts(Get(fair, "reward")))
        for (int star = 1; star <= 3; ++star) // in thirds that add up to the whole
            text.Star(star, {{resource, amount * star / 3 - amount * (star - 1) / 3}});
    AddTopEventPrize(turn, text, turn.game.data.topEvent->elixirResourceId());
    for (const Json& unit : Items(fair, "units")) // lent, so the player's boosts don't reach them
        text.Unit("unit", static_cast<int>(Int(unit, "id")), static_cast<int>(Int(unit, "level")),
                  static_cast<int>(Int(unit, "amount")), 0);
    text.HeroesOf(turn.player, turn.now);
    Battle battle;
    battle.type = "bastion";
    battle.price = price;
    battle.target = std::to_string(Int(fair, "id"));
    battle.config = text.Text();
    return StartBattle(turn, std::move(battle), "defenderId");
}

/// The player's own village is attacked by the computer.
Json DefenseConfig(Turn& turn)
{
    PayWhatIsThere(turn.player, BattlePrice(turn));
    const int64_t seconds = Int(turn.args, "duration", c_battleSeconds);
    const bool isSensible = seconds > 0 && seconds <= 3600;
    BattleText text(turn.game.data, "revenge", isSensible ? static_cast<int>(seconds) : c_battleSeconds);
    text.VillageOf(turn.player, {}, turn.now);
    std::set<int> kinds; // the game sends each once
    for (const Json& unit : Items(turn.args, "units"))
        if (const int id = static_cast<int>(Int(unit, "id")); kinds.insert(id).second)
            text.Unit("unit", id, static_cast<int>(Int(unit, "level")), static_cast<int>(Int(unit, "amount")), 0);
    Battle battle;
    battle.type = "defence";
    battle.attackerId = "0";
    battle.defenderId = battle.target = turn.player.id;
    battle.config = text.Text();
    return StartBattle(turn, std::move(battle), "defenderId");
}

} // namespace

void AddBattleCalls(CallTable& table)
{
    table.calls.insert({
        {"getMissions",
         [](Turn& turn) {
             return Object({{"mission", StateMember(turn, "mission")}});
         }},
        {"battle_startPvp", StartPvp},
        {"battle_startMission", StartMission},
        {"battle_startBastion", StartBastion},
        {"battle_startRevenge", StartRevenge},
        {"battle_startRevengeFromBattleLog", StartRevengeFromBattleLog},
        {"battle_defenseConfig", DefenseConfig},
    });
}

} // namespace server
