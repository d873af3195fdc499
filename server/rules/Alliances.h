#pragma once

#include "server/calls/Calls.h"

namespace server
{

/// The type of the building that an alliance takes: without one nobody founds or joins any.
constexpr int c_clanHall = 17;

/// The role with the greatest id owns the alliance, the one with the least is where members begin.
int OwnerRole(const GameData& data);
int FirstRole(const GameData& data);

/// Whether the player's role in the alliance grants a right, as "inviteMember" or "dismissNovice".
bool Allows(Turn& turn, const Alliance& alliance, const std::string& right);

/// The type of a member's role with its first letter in upper case, as the names of rights end.
std::string RoleTitle(const GameData& data, int role);

/// Whether no other alliance has the title, its length is allowed, and nothing in it reads as markup.
bool IsGoodTitle(const Game& game, const std::string& title);

bool HasRoom(const GameData& data, const Alliance& alliance);

/// Adds the player and tells the members, if there are any. What he has won in the running crusade counts for them now.
void Join(Turn& turn, Player& player, Alliance& alliance, int role);

/// Takes the player out. An alliance without members is gone; an owner hands over to whoever stands highest, but to
/// somebody who plays if there is one.
/// When it is not the caller, the player is dismissed by the caller.
void Leave(Turn& turn, Player& player);

void PushToMembers(Turn& turn, const Alliance& alliance, std::string_view type, const Json& body);

/// Tells the members of a change, with the alliance's whole record. `userId` is the one whom it is about, if any.
void PushRecord(Turn& turn, const Alliance& alliance, std::string_view type, const std::string& userId);

/// Writes a line into the alliance's chat and sends it to the members. It is the caller's, or about another player.
void AddLine(Turn& turn, Alliance& alliance, int type, Json message, const Player* about = nullptr);

/// The call's "message" as the chat shows it.
std::string ChatText(Turn& turn);

/// Adds the player's stars to those that his alliance has won today. At certain sums every member gets a chest.
void AddQuestStars(Turn& turn, int stars);
Json QuestStatus(const Alliance& alliance, int64_t now);

Json LineJson(Turn& turn, const ChatLine& line);

/// Puts up the player's request for soldiers, in place of an older one.
void AskForHelp(Turn& turn, Alliance& alliance, HelpRequest help);
/// Gives the player's soldiers to whoever asked and returns the slots that they take. Removes a request that is full.
int GiveHelp(Turn& turn, Alliance& alliance, const std::string& askerId, const std::vector<GivenUnit>& units);
Json HelpJson(const HelpRequest& help, const Player& reader);

} // namespace server
