#pragma once

#include <string>

// How this build of the game names itself to the server.
inline constexpr const char* c_networkId = "android";
inline constexpr const char* c_appId = "com.zandorav.qzk";

/// The address of the server's API, with a "/" at its end. From the setting "server.endpoint".
std::string GetEndpoint();
