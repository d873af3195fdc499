#pragma once

#include "common/utils/Json.h"

#include <memory>
#include <string>
#include <vector>

struct ClanInfo;
struct FriendData;

/// An alliance's invitation to the player.
struct InviteAllyMessage
{
    using List = std::vector<std::shared_ptr<InviteAllyMessage>>;

    /// Appends the complete invitations of an answer; whether there was one.
    static bool ReadInviteMessages(List& messages, const JsonValue& answer);
    /// False when something is missing.
    bool FromJson(const JsonValue& value);

    std::string allianceId;
    std::string senderUserId;
    std::shared_ptr<FriendData> sender;
    std::shared_ptr<ClanInfo> alliance;
};
