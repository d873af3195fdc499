#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "server/Json.h"
#include "server/state/Army.h"
#include "server/state/Progress.h"
#include "server/state/Village.h"

namespace server
{

/// Everything the server keeps of one player.
struct Player
{
    // Account
    std::string id;
    std::string authKey;
    std::string password;
    std::map<std::string, std::string> externalIds; // by the name of the service
    std::map<std::string, std::string> device;
    std::string pushToken;  // of the device's notification service
    std::string pushSecret; // opens the push channel
    int64_t registered = 0;
    int64_t lastLogin = 0;
    std::string session;
    int64_t lastRequest = 0; // the greatest number of a request in the session
    int payments = 0;
    int64_t lastPayment = 0;
    int reviews = 0;

    // Profile
    std::string caption = "Village";
    std::string language;
    int64_t experience = 0;
    int64_t pvpScore = 0;
    int64_t protectedUntil = 0;
    std::map<int, int64_t> shieldsAvailable; // when each kind can be bought again
    int attackIndex = 0;
    int attacksWon = 0;
    int defencesWon = 0;
    std::string attackerId; // who attacks the village at this moment
    int64_t attackEnd = 0;
    int64_t nextRaid = 0; // by a neighbour, if the player is away then
    int tutorProgress = 999;
    std::string allianceId;
    int64_t allianceAvailable = 0; // when the player may join one again
    Json settings{rapidjson::kObjectType};
    bool unplayed = false;              // a village for others to find
    std::vector<std::string> opponents; // offered last, the latest at the end
    int searches = 0;                   // for an opponent, ever

    // Stock
    std::map<int, int64_t> resources;
    std::vector<Consumable> consumables;
    std::vector<Effect> effects;
    std::map<std::string, Offer> offers; // "bundle 1", "bigBundle harvest", "clover 2"
    Json cart{rapidjson::kObjectType};   // a reward that waits to be taken
    std::map<int, int> shopPurchases;    // of this day
    int accelerations = 0;               // by videos, on this day
    int64_t shopDay = 0;
    std::map<std::string, Transaction> transactions;

    // Village
    std::vector<Building> buildings;
    std::vector<Cell> remains;
    std::vector<Layout> layouts;
    int activeLayout = 1;
    std::map<int, int> charges;
    CraftingQueue armory;

    // Army
    std::map<int, int> units;  // outside the armies
    std::map<int, int> spells; // outside the armies
    std::map<int, int> unitLevels;
    std::map<int, int> spellLevels;
    std::array<Army, 2> armies;
    bool autoReplenish = false;      // once the player has chosen it
    std::vector<HelpUnit> helpUnits; // from the alliance
    int64_t helpAvailable = 0;       // when the player may ask for units again
    std::vector<Hero> heroes;
    std::vector<Research> researches;
    std::vector<Boost> boosts;

    // Progress
    std::map<std::string, Mission> missions;
    std::map<int, Task> tasks;
    std::map<int, int> artefacts; // level by id, relics too
    std::map<int, int> diamonds;
    std::map<int, int64_t> chestsAvailable;
    DailyPvp dailyPvp;
    int64_t pvpDay = 0;
    Citadel citadel;
    Roulette roulette;
    Crusade crusade;
    int64_t crusadeDay = 0;
    TopEvent topEvent;
    std::vector<TavernSlot> tavern;
    int64_t tavernDay = 0;
    int64_t passStart = 0; // of the battle pass that the next ones belong to
    int64_t passDay = 0;
    int passCastle = 0; // the level for which it was set up; 0: the player takes no part
    std::map<int, int64_t> passBank;
    std::map<int, Json> passRewards; // taken from the battle pass, by lot

    // Mail
    std::vector<Notice> notices;
    std::vector<Notice> crusadeLog;
    std::vector<std::string> newsPosted;
    int league = -1;                              // as last told; negative before the first call
    std::map<std::string, DeferredCall> deferred; // by key

    // Not kept over a restart, as all that follows.
    std::string sessionBefore; // the one in the file, until it is heard of again
    int64_t lastRequestBefore = 0;

    // What the game was told last, to tell only what changed.
    std::map<std::string, std::string> known;
    std::map<int, std::string> knownBuildings;
    int refusals = 0;        // calls in which the game believed, and the server didn't
    std::string lastRefused; // the beginning of its arguments

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("authKey", self.authKey);
        visit("password", self.password);
        visit("externalIds", self.externalIds);
        visit("device", self.device);
        visit("pushToken", self.pushToken);
        visit("pushSecret", self.pushSecret);
        visit("registered", self.registered);
        visit("lastLogin", self.lastLogin);
        visit("session", self.session);
        visit("lastRequest", self.lastRequest);
        visit("payments", self.payments);
        visit("lastPayment", self.lastPayment);
        visit("reviews", self.reviews);
        visit("caption", self.caption);
        visit("language", self.language);
        visit("experience", self.experience);
        visit("pvpScore", self.pvpScore);
        visit("protectedUntil", self.protectedUntil);
        visit("shieldsAvailable", self.shieldsAvailable);
        visit("attackIndex", self.attackIndex);
        visit("attacksWon", self.attacksWon);
        visit("defencesWon", self.defencesWon);
        visit("attackerId", self.attackerId);
        visit("attackEnd", self.attackEnd);
        visit("nextRaid", self.nextRaid);
        visit("tutorProgress", self.tutorProgress);
        visit("allianceId", self.allianceId);
        visit("allianceAvailable", self.allianceAvailable);
        visit("settings", self.settings);
        visit("unplayed", self.unplayed);
        visit("opponents", self.opponents);
        visit("searches", self.searches);
        visit("resources", self.resources);
        visit("consumables", self.consumables);
        visit("effects", self.effects);
        visit("offers", self.offers);
        visit("cart", self.cart);
        visit("shopPurchases", self.shopPurchases);
        visit("accelerations", self.accelerations);
        visit("shopDay", self.shopDay);
        visit("transactions", self.transactions);
        visit("buildings", self.buildings);
        visit("remains", self.remains);
        visit("layouts", self.layouts);
        visit("activeLayout", self.activeLayout);
        visit("charges", self.charges);
        visit("armory", self.armory);
        visit("units", self.units);
        visit("spells", self.spells);
        visit("unitLevels", self.unitLevels);
        visit("spellLevels", self.spellLevels);
        visit("army1", self.armies[0]);
        visit("army2", self.armies[1]);
        visit("autoReplenish", self.autoReplenish);
        visit("helpUnits", self.helpUnits);
        visit("helpAvailable", self.helpAvailable);
        visit("heroes", self.heroes);
        visit("researches", self.researches);
        visit("boosts", self.boosts);
        visit("missions", self.missions);
        visit("tasks", self.tasks);
        visit("artefacts", self.artefacts);
        visit("diamonds", self.diamonds);
        visit("chestsAvailable", self.chestsAvailable);
        visit("dailyPvp", self.dailyPvp);
        visit("pvpDay", self.pvpDay);
        visit("citadel", self.citadel);
        visit("roulette", self.roulette);
        visit("crusade", self.crusade);
        visit("crusadeDay", self.crusadeDay);
        visit("topEvent", self.topEvent);
        visit("tavern", self.tavern);
        visit("tavernDay", self.tavernDay);
        visit("passStart", self.passStart);
        visit("passDay", self.passDay);
        visit("passCastle", self.passCastle);
        visit("passBank", self.passBank);
        visit("passRewards", self.passRewards);
        visit("notices", self.notices);
        visit("crusadeLog", self.crusadeLog);
        visit("newsPosted", self.newsPosted);
        visit("league", self.league);
        visit("deferred", self.deferred);
    }
};

} // namespace server
