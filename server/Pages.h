#pragma once

#include <string>

#include "server/Door.h"

namespace server
{

/// One page of the ad network's list of offers.
HttpReply OffersPage(const std::string& query, int port);

} // namespace server
