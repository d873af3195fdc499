#pragma once

#include <optional>
#include <string>

#include "server/Door.h"

namespace server
{

/// One page of the ad network's list of offers.
HttpReply OffersPage(const std::string& query, int port);

/// What the game's links lead to: the policy, the rules, help, the store. Nothing for other paths.
std::optional<HttpReply> TextPage(const std::string& path, const std::string& language);

} // namespace server
