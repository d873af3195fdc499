#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "server/Json.h"

namespace server
{

struct Mission
{
    int stars = 0;
    int completeProgress = 0;
    int64_t attackDate = 0;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("stars", self.stars);
        visit("completeProgress", self.completeProgress);
        visit("attackDate", self.attackDate);
    }
};

struct Task
{
    int64_t progress = 0;
    int farmed = 0;
    int64_t clientData = 0;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("progress", self.progress);
        visit("farmed", self.farmed);
        visit("clientData", self.clientData);
    }
};

struct Consumable
{
    int id = 0;
    int typeId = 0;
    int64_t expire = 0;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("typeId", self.typeId);
        visit("expire", self.expire);
    }
};

struct Effect
{
    int typeId = 0;
    int targetId = 0;
    int64_t endTimestamp = 0;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("typeId", self.typeId);
        visit("targetId", self.targetId);
        visit("endTimestamp", self.endTimestamp);
    }
};

/// A purchase in the store between its start and its delivery.
struct Transaction
{
    std::string storeLot;
    bool delivered = false;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("storeLot", self.storeLot);
        visit("delivered", self.delivered);
    }
};

/// The daily challenge of three-star wins in a row.
struct DailyPvp
{
    int winStreak = 0;
    int progress = 0;
    bool farmed = false;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("winStreak", self.winStreak);
        visit("progress", self.progress);
        visit("farmed", self.farmed);
    }
};

struct Citadel
{
    int64_t cooldownStart = 0;
    int freeBattles = 0;
    int nextBattle = 0;     // place in the list of the citadel's battles
    int64_t eventStart = 0; // of the event that the next two belong to
    int gatesOpened = 0;
    std::string mainRewardGiven;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("cooldownStart", self.cooldownStart);
        visit("freeBattles", self.freeBattles);
        visit("nextBattle", self.nextBattle);
        visit("eventStart", self.eventStart);
        visit("gatesOpened", self.gatesOpened);
        visit("mainRewardGiven", self.mainRewardGiven);
    }
};

struct Roulette
{
    int64_t nextFreeSpin = 0;
    int usedFreeSpins = 0;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("nextFreeSpin", self.nextFreeSpin);
        visit("usedFreeSpins", self.usedFreeSpins);
    }
};

struct CrusadeMission
{
    int stars = 0;
    int progress = 0;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("stars", self.stars);
        visit("progress", self.progress);
    }
};

struct Crusade
{
    int64_t eventStart = 0; // of the event that these numbers belong to
    std::map<std::string, CrusadeMission> missions;
    std::vector<int> rewards; // chests taken
    std::vector<int> energyPoints;
    std::map<std::string, int> slots; // unlocked by "unit", "spell", "hero"
    int todayStars = 0;
    bool questFarmed = false;
    std::map<int, int> purchases;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("eventStart", self.eventStart);
        visit("missions", self.missions);
        visit("rewards", self.rewards);
        visit("energyPoints", self.energyPoints);
        visit("slots", self.slots);
        visit("todayStars", self.todayStars);
        visit("questFarmed", self.questFarmed);
        visit("purchases", self.purchases);
    }
};

struct TopEvent
{
    int64_t eventStart = 0;
    int level = 0;
    int64_t deathTime = 0;
    int64_t availableTimestamp = 0;
    double extraChance = 0;
    bool firstRewardTaken = false;
    bool invited = false;       // he got what the building costs
    int64_t offersUntil = 0;    // of the store
    int successes = 0;          // of attempts to raise the building
    bool offersUpgrade = false; // for money, until the next attempt
    int64_t objectsDay = 0;     // when the gifts in the village were taken
    int64_t lastStart = 0;      // of the tournament before
    int lastLevel = 0;          // that he reached in the tournament before

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("eventStart", self.eventStart);
        visit("level", self.level);
        visit("deathTime", self.deathTime);
        visit("availableTimestamp", self.availableTimestamp);
        visit("extraChance", self.extraChance);
        visit("firstRewardTaken", self.firstRewardTaken);
        visit("invited", self.invited);
        visit("offersUntil", self.offersUntil);
        visit("successes", self.successes);
        visit("offersUpgrade", self.offersUpgrade);
        visit("objectsDay", self.objectsDay);
        visit("lastStart", self.lastStart);
        visit("lastLevel", self.lastLevel);
    }
};

struct TavernSlot
{
    int id = 0;
    int libId = 0;
    int boughtAmount = 0;
    bool isSoldOut = false;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("libId", self.libId);
        visit("boughtAmount", self.boughtAmount);
        visit("isSoldOut", self.isSoldOut);
    }
};

/// A bundle or a clover that the player has earned.
struct Offer
{
    int64_t earnTime = 0;
    bool used = false;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("earnTime", self.earnTime);
        visit("used", self.used);
    }
};

/// A message in the player's mail. The details depend on the type and are kept as the game reads them.
struct Notice
{
    std::string id;
    std::string type;
    int64_t ts = 0;
    int64_t expireTimestamp = 0;
    std::string fromUserId;
    bool isRead = false;
    Json details{rapidjson::kObjectType}; // members beside these

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("type", self.type);
        visit("ts", self.ts);
        visit("expireTimestamp", self.expireTimestamp);
        visit("fromUserId", self.fromUserId);
        visit("isRead", self.isRead);
        visit("details", self.details);
    }
};

/// A call that waits until the player has seen a video.
struct DeferredCall
{
    std::string name;
    Json args;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("name", self.name);
        visit("args", self.args);
    }
};

} // namespace server
