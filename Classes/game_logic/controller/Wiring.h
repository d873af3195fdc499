#pragma once

#include "common/utils/Json.h"
#include "common/utils/MasterSLocator.h"
#include "utils/Rows.h"

#include <functional>
#include <memory>
#include <string>
#include <type_traits>

class GameProtocol;

// How a feature takes its place in the game. The controller keeps the orders (GameControllerManagers.cpp,
// GameControllerSync.cpp); a feature fills its rows at the end of its own source, outside all namespaces:
//
//     GAME_MANAGER(ArmyManager);
//     GAME_SYNC(Armies, [] { Armies().Reset(); });
//     GAME_STATE_PART("heroes", [](const JsonValue& answer) { Heroes().OnHeroesList(answer); });

/// What the syncs ask the server for.
enum class SyncRow
{
    AllianceChat,
    AllianceCooldown,
    AllianceInvitations,
    AllianceQuest,
    AllianceRequests,
    AlliancesTops,
    AllianceTournament,
    Armies,
    ArmoryQueue,
    Artefacts,
    AttackOnVillage,
    BattlePassBank,
    BattleResults,
    BattleRules,
    Buildings,
    BundleRewards,
    Bundles,
    Chests,
    Citadel,
    ClanHelp,
    Clovers,
    Consumables,
    Crusade,
    DailyQuest,
    Diamonds,
    GlobalChat,
    Heroes,
    Language,
    Leagues,
    Mail,
    Missions,
    OpenTransactions,
    Payments,
    PerkTasks,
    Player,
    PlayersTop,
    PromoActions,
    Protections,
    PushChannel,
    ResearchQueue,
    ReviewAvailability,
    Reviews,
    Settings,
    ShopPurchases,
    Spells,
    Tavern,
    Time,
    TopEvent,
    TrapCharges
};

namespace wiring
{
enum class Sync
{
    Whole,   // after the login
    Changing // what may have changed while the player was away from home
};

GameProtocol* Protocol();

/// Makes the manager and places it in the registry; null while no source has named one.
template <class T>
inline void (*makerOf)() = nullptr;

/// What most managers are made with: the protocol and the push client, the protocol, or nothing.
template <class T>
std::shared_ptr<T> Make()
{
    if constexpr (std::is_constructible_v<T, GameProtocol*, network::IPushClient*>)
        return std::make_shared<T>(Protocol(), Sl::Get<network::IPushClient>());
    else if constexpr (std::is_constructible_v<T, GameProtocol*>)
        return std::make_shared<T>(Protocol());
    else
        return std::make_shared<T>();
}

template <class T, class Maker>
bool SetMaker(Maker)
{
    makerOf<T> = [] { Sl::Register<T>(Maker{}(), Sl::Tenure::Replaceable); };
    return true;
}

bool SetSync(SyncRow row, void (*ask)());
/// Fills a row that asks for different things in the two syncs.
bool SetSync(SyncRow row, void (*ask)(Sync sync));
/// Asks for one row, if it is filled.
void Ask(SyncRow row, Sync sync);
bool IsFilled(SyncRow row);

bool SetStateReader(const char* part, void (*read)(const JsonValue& answer));
void ReadStatePart(const std::string& part, const JsonValue& answer);
} // namespace wiring

/// Fills the row of a manager with a lambda that returns it as a shared or unique pointer.
#define GAME_MANAGER_MADE_BY(T, ...) GAME_ROW(wiring::SetMaker<T>(__VA_ARGS__))
#define GAME_MANAGER(T) GAME_MANAGER_MADE_BY(T, [] { return wiring::Make<T>(); })

/// Fills a row of both syncs with a lambda that queues its calls.
#define GAME_SYNC(row, ...) GAME_ROW(wiring::SetSync(SyncRow::row, __VA_ARGS__))

/// Names the lambda that gets each answer about the player's state which may hold that member (see NetworkGame.cpp).
#define GAME_STATE_PART(part, ...) GAME_ROW(wiring::SetStateReader(part, __VA_ARGS__))
