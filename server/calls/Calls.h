#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "server/Json.h"
#include "server/state/World.h"

namespace server
{

/// What a call can reach besides its player.
struct Game
{
    World world;
    std::string host; // "localhost:PORT"
    int port = 0;
    std::function<int64_t()> now;
    std::function<Json()> indexer; // where the resource index is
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

} // namespace server
