#pragma once

#include "server/calls/Calls.h"

namespace server
{

/// The role with the greatest id owns the alliance, the one with the least is where members begin.
int OwnerRole(const GameData& data);
int FirstRole(const GameData& data);

/// Whether the player's role in the alliance grants a right, as "inviteMember" or "dismissNovice".
bool Allows(Turn& turn, const Alliance& alliance, const std::string& right);

/// The type of a member's role with its first letter in upper case, as the names of rights end.
std::string RoleTitle(const GameData& data, int role);

/// "" for a good and free title, else why not. Titles are shown as markup.
bool IsGoodTitle(const World& world, const std::string& title);

void Join(Turn& turn, Player& player, Alliance& alliance, int role);

/// Takes the player out. An alliance without members is gone; an owner hands over to whoever stands highest.
void Leave(Turn& turn, Player& player);

void PushToMembers(Turn& turn, const Alliance& alliance, std::string_view type, const Json& body);

/// Tells the members the whole record, as a change of members asks for.
void PushRecord(Turn& turn, const Alliance& alliance, std::string_view type, const std::string& userId);

/// Writes a line into the alliance's chat and sends it to the others.
void AddLine(Turn& turn, Alliance& alliance, int type, Json message);

/// The stars of the alliance's members add up each day; at certain sums everyone gets a chest.
void AddQuestStars(Turn& turn, int stars);
Json QuestStatus(const Alliance& alliance, int64_t now);

Json LineJson(Turn& turn, const ChatLine& line);

} // namespace server
