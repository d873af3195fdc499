#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "server/Json.h"

namespace server
{

/// One line of a chat; the message is text or, for the kinds other than 0, an object.
struct ChatLine
{
    int64_t id = 0;
    int type = 0;
    int64_t timestamp = 0;
    std::string userId;
    Json message;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("type", self.type);
        visit("timestamp", self.timestamp);
        visit("userId", self.userId);
        visit("message", self.message);
    }
};

struct GivenUnit
{
    int typeId = 0;
    int level = 1;
    int amount = 0;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("typeId", self.typeId);
        visit("level", self.level);
        visit("amount", self.amount);
    }
};

/// A member's request for units.
struct HelpRequest
{
    std::string userId;
    int64_t createTimestamp = 0;
    int64_t expireTimestamp = 0;
    int limitSlots = 20;
    int receivedSlots = 0;
    int donateLimit = 5;
    std::string message;
    std::vector<GivenUnit> units;
    int gifts = 0;                      // so many times units were given
    std::map<std::string, int> donated; // slots by giver

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("userId", self.userId);
        visit("createTimestamp", self.createTimestamp);
        visit("expireTimestamp", self.expireTimestamp);
        visit("limitSlots", self.limitSlots);
        visit("receivedSlots", self.receivedSlots);
        visit("donateLimit", self.donateLimit);
        visit("message", self.message);
        visit("units", self.units);
        visit("gifts", self.gifts);
        visit("donated", self.donated);
    }
};

struct AllianceMember
{
    int role = 0;
    int helpTotal = 0;
    int helpWeekly = 0;
    int receivedWeekly = 0;
    int starsWeekly = 0;
    int citadelStars = 0;
    int64_t dismissAvailable = 0; // when this member may dismiss the next
    int skulls = 0;               // of the crusade

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("role", self.role);
        visit("helpTotal", self.helpTotal);
        visit("helpWeekly", self.helpWeekly);
        visit("receivedWeekly", self.receivedWeekly);
        visit("starsWeekly", self.starsWeekly);
        visit("citadelStars", self.citadelStars);
        visit("dismissAvailable", self.dismissAvailable);
        visit("skulls", self.skulls);
    }
};

struct Alliance
{
    std::string id;
    std::string title;
    std::string description;
    std::string icon = "clan1";
    bool isOpen = true;
    int64_t minPvpScore = 0;
    std::map<std::string, AllianceMember> members; // by player
    std::vector<std::string> requests;             // players who want to join
    std::map<std::string, std::string> invited;    // who invited each
    std::vector<std::string> dismissed;            // and may be taken back
    std::vector<ChatLine> dialog;
    std::vector<HelpRequest> help;
    int64_t questDay = 0;
    std::map<std::string, int> questStars; // of this day, by player
    int64_t matesActed = 0;                // up to when the acts of its neighbours are booked

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("title", self.title);
        visit("description", self.description);
        visit("icon", self.icon);
        visit("isOpen", self.isOpen);
        visit("minPvpScore", self.minPvpScore);
        visit("members", self.members);
        visit("requests", self.requests);
        visit("invited", self.invited);
        visit("dismissed", self.dismissed);
        visit("dialog", self.dialog);
        visit("help", self.help);
        visit("questDay", self.questDay);
        visit("questStars", self.questStars);
        visit("matesActed", self.matesActed);
    }
};

} // namespace server
