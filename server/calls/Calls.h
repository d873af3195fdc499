#pragma once

#include <functional>
#include <random>
#include <string>
#include <string_view>
#include <unordered_map>

#include "server/Json.h"
#include "server/data/GameData.h"
#include "server/state/World.h"

namespace server
{

/// How far a prepared player has come; see players/Prepared.h.
enum class Growth
{
    New,
    Beginner,
    Grown,
    Largest,
};

/// What a call can reach besides its player.
struct Game
{
    Growth newcomers = Growth::New; // what a registration makes
    bool matesAct = false;          // neighbours fight, raid players, and live with them in their alliances
    World world;
    GameData data;
    std::string host; // "localhost:PORT"
    int port = 0;
    std::string proofKey; // signs the tokens of the stand-in for external accounts
    std::function<int64_t()> now;
    /// Puts the state on the disk before the answer leaves: for what the game or the store rely on from then on.
    std::function<void()> keep = [] {};
    std::function<void(const std::string& name)> onUnknownCall = [](const std::string&) {};
    std::function<Json()> indexer; // where the resource index is
    std::mt19937 random{20260101}; // seeded: a test sees the same draws each time
    std::function<bool(const std::string& userId, std::string_view type, const Json& body)> push;
};

/// One call at work. Its function changes the player and returns the result for the answer.
struct Turn
{
    Game& game;
    Player& player;
    const Json& args;
    int64_t now;
};

/// A call of a client that has not said who it is.
struct GuestTurn
{
    Game& game;
    const Json& args;
    int64_t now;
};

using Call = Json (*)(Turn& turn);
using GuestCall = Json (*)(GuestTurn& turn);

struct CallTable
{
    std::unordered_map<std::string_view, Call> calls;
    std::unordered_map<std::string_view, GuestCall> guestCalls;
};

/// Every call that the server knows.
const CallTable& AllCalls();

// One function for each file of this folder.
void AddAccountCalls(CallTable& table);
void AddStateCalls(CallTable& table);
void AddSettingsCalls(CallTable& table);
void AddVillageCalls(CallTable& table);
void AddTreasureCalls(CallTable& table);
void AddTrapCalls(CallTable& table);
void AddRouletteCalls(CallTable& table);
void AddDailyQuestCalls(CallTable& table);
void AddShopCalls(CallTable& table);
void AddStoreCalls(CallTable& table);
void AddResearchCalls(CallTable& table);
void AddArmyCalls(CallTable& table);
void AddHeroCalls(CallTable& table);
void AddTaskCalls(CallTable& table);
void AddBattleCalls(CallTable& table);
void AddBattleEndCalls(CallTable& table);
void AddAllianceCalls(CallTable& table);
void AddHelpCalls(CallTable& table);
void AddChatCalls(CallTable& table);
void AddTopCalls(CallTable& table);
void AddCitadelCalls(CallTable& table);
void AddBattlePassCalls(CallTable& table);
void AddCrusadeCalls(CallTable& table);
void AddTopEventCalls(CallTable& table);
void AddConsumableCalls(CallTable& table);
void AddAdCalls(CallTable& table);
void AddMailCalls(CallTable& table);

} // namespace server
