#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <string>
#include <vector>

/// Units of one type and level that members have given.
struct ClanHelpUnit
{
    void FromJson(const JsonValue& value);
    bool IsSameKind(const ClanHelpUnit& other) const { return typeId == other.typeId && level == other.level; }

    uint64_t typeId = 0;
    uint64_t level = 0;
    uint64_t amount = 0;
    uint64_t id = 0; // the server's; 0 for entries made here
};

/// A member's request for units. Slots are the room that units take.
struct ClanHelpRequest
{
    enum RequestState
    {
        OwnRequest,
        ClosedRequest, // the player can give no more
        OpenExpanded,
        OpenCollapsed
    };

    void FromJson(const JsonValue& value);
    /// Works out how the request's card is shown. Collapses the card of a closed request.
    RequestState CalcState() const;
    bool IsToggled() const { return toggled; }
    void SetToggled(bool expanded) { toggled = expanded; }

    /// Adds to the entry of that type and level; the slots are the caller's to count.
    void AddUnits(const ClanHelpUnit& given);
    /// Undoes a give of the player's, as far as the record holds it.
    void TakeBack(const ClanHelpUnit& given, uint64_t slots);

    std::string userId;
    int64_t createTimestamp = 0;
    int64_t expireTimestamp = 0;
    uint64_t receivedSlots = 0;
    uint64_t limitSlots = 0;
    uint64_t donateLimit = 0; // for each giver
    uint64_t donated = 0;     // by the player
    uint64_t gifts = 0;       // how many times units were given
    std::vector<ClanHelpUnit> units;
    std::string message;   // markup
    float itemHeight = -1; // of its cell in the chat; negative until measured
    bool toggled = false;  // its card is expanded
};
