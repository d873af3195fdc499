/*
 * Tells the notices in the mail apart by a text in their JSON: the constants hold the known texts,
 * Of reads the one in a notice, and Is compares the two.
 */
#pragma once

#include "common/utils/Json.h"

#include <string>

/// The "type" of the notices in the player's mail.
namespace MessageTypes
{
// These texts are matched as they stand against the JSON, so a change of a letter or its case
// stops such notices from being recognised.
inline constexpr const char* MESSAGE_TYPE_DEFENCE_LOG = "battle_log_defense";
inline constexpr const char* MESSAGE_TYPE_ATTACK_LOG = "battle_log_attack";
inline constexpr const char* MESSAGE_TYPE_CRUSADE_BATTLE_LOG = "battle_log_crusade";
inline constexpr const char* MESSAGE_TYPE_TOPEVENT_OLD = "topEventGift";
inline constexpr const char* MESSAGE_TYPE_GEM_REWARD = "noticeRewardExtended";
inline constexpr const char* MESSAGE_TYPE_TOPEVENT_RESULT_OLD = "noticeReward";
inline constexpr const char* MESSAGE_TYPE_TOPEVENT_RESULT = "topEventReward";
inline constexpr const char* MESSAGE_TYPE_FAIR_TOURNAMENT_RESULT = "fairTournamentResult";
inline constexpr const char* MESSAGE_TYPE_PROMO_REWARD = "promoReward";
inline constexpr const char* NOTICE_TYPE_GLOBAL_NEWS = "globalNews";
inline constexpr const char* NOTICE_TYPE_LEAGUE_SEASON_RESULT = "pvpLeagueSeasonEnd";
inline constexpr const char* NOTICE_TYPE_LEAGUE_CHANGE = "pvpLeagueSeasonChange";
inline constexpr const char* MESSAGE_TYPE_CLAN_QUEST_REWARD = "allianceDailyQuestReward";
inline constexpr const char* MESSAGE_TYPE_MANA_COMPENSATION = "manaCompensation";
inline constexpr const char* MESSAGE_TYPE_CRUSADE_RESULT = "crusadeTournamentResult";
inline constexpr const char* MESSAGE_TYPE_FROM_SUPPORT = "giftFromSupport";
inline constexpr const char* MESSAGE_TYPE_BATTLEPASS_BANK = "battlePassBank";

/// The type of a notice; empty without one.
std::string Of(const JsonValue& notice);
// The whole text must match, so "topEventGift" is not "topEventReward". A notice without a type
// reads as empty and equals none of the constants. The JSON is read again on each call.
inline bool Is(const JsonValue& notice, std::string_view type)
{
    return Of(notice) == type;
}
} // namespace MessageTypes
