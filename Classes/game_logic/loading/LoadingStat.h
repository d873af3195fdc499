#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace Loading
{
/// Milliseconds; 0 outside a loading.
extern int64_t g_loadingStartMs;

using StatParameters = std::map<std::string, std::string>;

/// Sends an event of the loading itself, with the session and the player. Works before the login.
void SendLoadingStat(const std::string& event, StatParameters parameters);
/// Sends an event of one state of the loading, with the seconds since the start.
void SendLoadingErrorStat(const std::string& state, StatParameters parameters);
void SendLoadingInfoStat(const std::string& state, StatParameters parameters);

/// Seconds since the start, as text.
std::string LoadingTime();
} // namespace Loading
