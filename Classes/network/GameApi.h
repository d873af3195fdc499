#pragma once

#include <string>

// As what this build of the game presents itself to the server.
inline constexpr const char* c_networkId = "android";
inline constexpr const char* c_appId = "com.zandorav.qzk";

/// The address of the server's API, with a "/" at its end. From the setting "server.endpoint".
std::string GetEndpoint();
