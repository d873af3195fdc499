#pragma once

#include "game_logic/mail/MessageManager.h"
#include "server/rules/Alliances.h"
#include "server/rules/Mail.h"
#include "tests/play/shop/Shopping.h"

/// Puts a letter into the player's mail; the body is a JSON text.
inline void Write(server::Turn& turn, const char* type, const std::string& body)
{
    server::Post(turn, turn.player, type, server::Parse(body));
}

inline void WithoutMail(server::Turn& turn)
{
    turn.player.notices.clear();
    for (const char* ident : {"alliances"})
        turn.player.newsPosted.push_back(ident);
}

/// A battle that somebody else has fought against the player's village, or he against theirs.
inline server::Notice Report(server::Turn& turn, const char* type, const std::string& enemy, int number)
{
    const bool won = number % 3 != 0;
    server::Notice report;
    report.id = turn.game.world.NewId();
    report.type = type;
    report.ts = turn.now - 3000 * (number + 1);
    report.expireTimestamp = turn.now + 86400;
    const std::string side = R"({"id":"900)" + std::to_string(number) + R"(","villageCaption":")" + enemy +
                             R"(","level":12,"pvpScore":)" + std::to_string(1200 - 7 * number) +
                             R"(,"alliance":{"title":"The Wardens","icon":"clan2"}})";
    const std::string me = R"({"id":")" + turn.player.id + R"("})";
    const bool isDefence = type == std::string("battle_log_defense");
    report.details = server::Parse(
        R"({"battleId":")" + report.id + R"(","battleType":"pvp","avenged":0,"battleInfo":{"battleStartTimestamp":)" +
        std::to_string(report.ts) + R"(,"attacker":)" + (isDefence ? side : me) + R"(,"defender":)" +
        (isDefence ? me : side) + R"(,"share":{"majorVer":6,"minorVer":1,"stars":)" + std::to_string(won ? 2 : 0) +
        R"(,"progress":)" + std::to_string(won ? 64 : 31) + R"(,"attackerScore":24,"defenderScore":-24},"details":{)" +
        R"("attackerResources":[{"id":1,"amount":12500},{"id":2,"amount":8300}],"usedUnits":[],"usedHeroes":[11],)" +
        R"("usedArmyUnits":[{"typeId":1,"level":2,"amountSpawned":12},{"typeId":4,"level":1,"amountSpawned":20}],)" +
        R"("usedArmySpells":[{"typeId":1,"amountSpent":2}],"spells":[],"clanFlagDeployed":true,"victory":)" +
        (won ? "true" : "false") + "}}}");
    return report;
}
