#include "game_logic/alliance/ClanHelpRequest.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/label/BLLabel.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/controller/GameController.h"

#include <algorithm>

using namespace JsonHelper;

namespace
{
/// The list may have been loaded anew since the give, without it.
void Lower(uint64_t& value, uint64_t by)
{
    value -= std::min(value, by);
}

auto FindKind(std::vector<ClanHelpUnit>& units, const ClanHelpUnit& like)
{
    return std::ranges::find_if(units, [&](const ClanHelpUnit& unit) { return unit.IsSameKind(like); });
}
} // namespace

void ClanHelpUnit::FromJson(const JsonValue& value)
{
    ReadInt(value, "typeId", typeId);
    ReadInt(value, "level", level);
    ReadInt(value, "amount", amount);
    ReadInt(value, "id", id);
}

void ClanHelpRequest::FromJson(const JsonValue& value)
{
    ReadString(value, "userId", userId);
    ReadInt(value, "createTimestamp", createTimestamp);
    ReadInt(value, "expireTimestamp", expireTimestamp);
    ReadInt(value, "receivedSlots", receivedSlots);
    ReadInt(value, "limitSlots", limitSlots);
    ReadInt(value, "donateLimit", donateLimit);
    ReadInt(value, "donated", donated);
    ReadInt(value, "gifts", gifts);
    if (ReadString(value, "message", message))
        message = label::Harmless(message);
    units.clear();
    EnumerateArr(value, "units", [this](uint64_t, const JsonValue& unit) { units.emplace_back().FromJson(unit); });
}

ClanHelpRequest::RequestState ClanHelpRequest::CalcState() const
{
    if (userId == gc()->GetGameInfo().GetId())
        return OwnRequest;
    if (receivedSlots < limitSlots && donated < donateLimit)
        return toggled ? OpenExpanded : OpenCollapsed;
    ClanHelp().ToggleRequest(userId, false);
    return ClosedRequest;
}

void ClanHelpRequest::AddUnits(const ClanHelpUnit& given)
{
    if (const auto entry = FindKind(units, given); entry != units.end())
        entry->amount += given.amount;
    else
        units.push_back({given.typeId, given.level, given.amount});
}

void ClanHelpRequest::TakeBack(const ClanHelpUnit& given, uint64_t slots)
{
    Lower(receivedSlots, slots);
    Lower(donated, slots);
    const auto entry = FindKind(units, given);
    if (entry == units.end())
        return;
    Lower(entry->amount, given.amount);
    if (entry->amount == 0)
        units.erase(entry);
}
