#pragma once

#include <optional>
#include <string>

#include "server/Door.h"
#include "server/state/World.h"

namespace server
{

/// One page of the ad network's list of offers, in the language of the player whom the query names.
HttpReply OffersPage(const std::string& query, World& world, int port);

/// What the game's links lead to: the policy, the rules, help, the store. Nothing for other paths.
std::optional<HttpReply> TextPage(const std::string& path, const std::string& language);

} // namespace server
