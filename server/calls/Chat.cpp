/*
 * Answers the calls of the alliance chat and the global chat. Alliance messages and shared battles
 * become lines of the sender's alliance through AddLine, and GetDialog reads the alliance's lines
 * back. Global messages are not stored here but pushed to the other players at once. A call that
 * needs an alliance or a battle and finds none goes through Refused, so the game gets its whole
 * state again.
 */
#include "server/calls/Calls.h"

#include <algorithm>

#include "server/calls/BattleShapes.h"
#include "server/calls/Changes.h"
#include "server/calls/Shapes.h"
#include "server/rules/Alliances.h"

namespace server
{

namespace
{

// A player without an alliance gets an empty dialog rather than a refusal.
Json GetDialog(Turn& turn)
{
    const Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    Json lines = Array();
    if (alliance)
        for (const ChatLine& line : alliance->dialog)
            Append(lines, LineJson(turn, line));
    return Object({{"dialog", std::move(lines)}});
}

Json SendMessage(Turn& turn)
{
    Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    if (!alliance)
        return Refused(turn);
    AddLine(turn, *alliance, 0, ToJson(ChatText(turn)));
    return Json(true);
}

/// The kind of line that tells of it, whichever call shares it.
int LineOf(const Battle& battle)
{
    return battle.type == "bastion" ? 6 : battle.type == "crusade" ? 7 : 5;
}

/// A finished battle shown to the alliance.
Json ShareBattle(Turn& turn)
{
    Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    const std::string battleId = Text(turn.args, "battleId");
    const Battle* battle = FindBattle(turn.game.world, battleId);
    // A battle in which the player was neither attacker nor defender is treated as if it didn't
    // exist, and is refused below.
    if (battle && battle->attackerId != turn.player.id && battle->defenderId != turn.player.id)
        battle = nullptr;
    // The rule counts characters as typed, while one escaped character can take up to six, as a
    // quotation mark does. With the fallback of 200 the cut comes at 1200.
    constexpr int64_t c_longestEscape = 6; // the comment arrives escaped
    const std::string comment = Shortened(Text(turn.args, "comment"),
                                          c_longestEscape * AsInt(turn.game.data.Rule("allianceMessageLength"), 200));
    // An escaped comment has no bare '<' left in it, so one that does is turned down.
    if (!alliance || !battle || comment.find('<') != std::string::npos)
        return Refused(turn);
    Json message = Object({{"battleId", battleId}, {"comment", comment}});
    // The result is read from the player's own notices, and crusades have a log of their own, so
    // both are searched. If no notice names the battle, the line goes out without stars, progress
    // and score.
    for (const std::vector<Notice>* log : {&turn.player.notices, &turn.player.crusadeLog})
        for (const Notice& notice : *log)
        {
            if (Text(notice.details, "battleId") != battleId)
                continue;
            const Json& share = Get(Get(notice.details, "battleInfo"), "share");
            for (const char* name : {"stars", "progress", "majorVer", "minorVer"})
                Set(message, name, Copy(Get(share, name)));
            // The score change is the one of the player's own side: the attacker's if he attacked,
            // otherwise the defender's.
            Set(message, "pvpScoreChange",
                Copy(Get(share, battle->attackerId == turn.player.id ? "attackerScore" : "defenderScore")));
        }
    // The rival is whoever stood on the other side. If no such player is found, the name stays
    // empty and the alliance tag is left out.
    const Player* rival =
        turn.game.world.Find(battle->attackerId == turn.player.id ? battle->defenderId : battle->attackerId);
    Add(message, "isAttack", Json(battle->attackerId == turn.player.id));
    Add(message, "rivalName", ToJson(rival ? rival->caption : std::string()));
    if (Json tag = rival ? AllianceTag(turn, *rival) : Json(); !tag.IsNull())
        Add(message, "rivalAlliance", std::move(tag));
    Add(message, "mapId", ToJson(battle->target));
    AddLine(turn, *alliance, LineOf(*battle), std::move(message));
    return Json(true);
}

/// Comes with each redraw of the game's list, so it answers with nothing new.
Json GlobalJoin(Turn&)
{
    return Json(true);
}

Json GlobalSendMessage(Turn& turn)
{
    Json user = Object({{"id", turn.player.id},
                        {"villageCaption", turn.player.caption},
                        {"leagueTypeId", LeagueOf(turn.game.data, turn.player.pvpScore)},
                        {"allianceId", turn.player.allianceId}});
    // The two clan fields are added for members of an alliance and are missing for others, not
    // empty.
    if (const Alliance* alliance = turn.game.world.AllianceOf(turn.player))
    {
        Add(user, "clanTitle", ToJson(alliance->title));
        Add(user, "clanIcon", ToJson(alliance->icon));
    }
    // The message is cut before it is escaped. The limit thus counts what was typed, and the cut
    // can't fall inside an escape sequence.
    const int64_t longest = Int(turn.game.data.Rule("globalChat"), "maxMessageLength", 100);
    const Json body =
        Object({{"message", Escaped(Shortened(Text(turn.args, "message"), longest))}, {"user", std::move(user)}});
    // Joining keeps no list of listeners, so the message goes to all players of the world but the
    // sender.
    for (const auto& [id, other] : turn.game.world.players)
        if (id != turn.player.id)
            turn.game.push(id, "globalChat.message.user", body);
    return Json(true);
}

} // namespace

// The three sharing calls use one handler, because the type stored in the battle decides the kind
// of line. A report of a message is confirmed and has no further effect.
void AddChatCalls(CallTable& table)
{
    table.calls.insert({
        {"allianceGetDialog", GetDialog},
        {"allianceSendMessage", SendMessage},
        {"allianceSharePvpBattle", ShareBattle},
        {"allianceShareBastionBattle", ShareBattle},
        {"allianceShareCrusadeBattle", ShareBattle},
        {"globalChat_join", GlobalJoin},
        {"globalChat_sendMessage", GlobalSendMessage},
        {"globalChat_report", [](Turn&) { return Json(true); }},
    });
}

} // namespace server
