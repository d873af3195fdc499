#include "game_logic/alliance/InviteAllyMessage.h"

#include "account/FriendData.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/alliance/ClanInfo.h"

using namespace JsonHelper;

bool InviteAllyMessage::ReadInviteMessages(List& messages, const JsonValue& answer)
{
    const size_t before = messages.size();
    EnumerateArr(answer, "result", [&](uint64_t, const JsonValue& element) {
        if (auto message = std::make_shared<InviteAllyMessage>(); message->FromJson(element))
            messages.push_back(std::move(message));
    });
    return messages.size() > before;
}

bool InviteAllyMessage::FromJson(const JsonValue& value)
{
    if (!HasValue(value, "allianceId") || !HasValue(value, "senderUserId") || IsNull(GetValue(value, "sender")) ||
        IsNull(GetValue(value, "alliance")))
        return false;
    ReadString(value, "allianceId", allianceId);
    ReadString(value, "senderUserId", senderUserId);
    sender = std::make_shared<FriendData>();
    sender->FromJson(GetValue(value, "sender"));
    alliance = std::make_shared<ClanInfo>();
    ReadJsonProperty(*alliance, value, "alliance");
    return true;
}
