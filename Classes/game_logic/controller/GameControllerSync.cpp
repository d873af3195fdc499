#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/NetworkGame.h"
#include "game_logic/controller/PushDManager.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/loading/LoadingManager.h"
#include "game_logic/player/UserSettingsManager.h"
#include "network/GameProtocol.h"
#include "platform/DeviceInfoManager.h"
#include "utils/EventBus.h"

#include <span>

namespace
{
constexpr const char* c_category = "GameController";

/// One part of the player's state, and how to ask for it. Without a function its manager isn't there yet.
struct StatePart
{
    const char* name;
    void (*ask)(GameController& game) = nullptr;
    bool onlyWithBuildings = false;
};

void AskForBuildings(GameController& game)
{
    game.RequestBuildings();
    game.GetNetworkGame()->AddStateRequest();
}

// After the login, in this order.
const StatePart c_wholeState[] = {
    {"promo actions"},
    {"time", [](GameController&) { Sl::Get<TimeManager>()->RequestTime(); }},
    {"settings", [](GameController&) { Sl::Get<UserSettingsManager>()->SyncSettings(); }},
    {"player and boosts", [](GameController& game) { game.GetSelfInfo(); }},
    {"alliance cooldown"},
    {"buildings", AskForBuildings},
    {"armory queue"},
    {"trap charges"},
    {"perk tasks"},
    {"protections"},
    {"research queue"},
    {"missions", [](GameController& game) { game.GetNetworkGame()->GetMissions(); }},
    {"players' top", [](GameController& game) { game.GetTop(); }},
    {"alliances' tops"},
    {"alliance chat"},
    {"global chat"},
    {"clan help"},
    {"alliance tournament"},
    {"alliance requests"},
    {"push channel", [](GameController&) { Sl::Get<rpc::PushDManager>()->RequestCredentials(); }},
    {"language",
     [](GameController& game) { game.GetNetworkGame()->SetLaguage(game.GetLocalization()->GetCurrentLanguage()); }},
    {"heroes"},
    {"tavern"},
    {"spells"},
    {"alliance invitations"},
    {"artefacts"},
    {"clovers"},
    {"chests"},
    {"whether to ask for stars", [](GameController& game) { game.GetUserReviewIsAvailable(); }},
    {"payments"},
    {"attack on the village"},
    {"reviews", [](GameController& game) { game.RequestReviewsCount(); }},
    {"leagues"},
    {"alliance quest"},
    {"bundles"},
    {"bundle rewards"},
    {"citadel"},
    {"armies"},
    {"diamonds"},
    {"top event"},
    {"crusade"},
    {"mail"},
    {"open transactions"},
    {"consumables"},
    {"daily quest"},
    {"shop purchases"},
    {"battle rules",
     [](GameController& game) { game.GetProtocol()->AddRequestToBatch("battle_version", "battle_version", true); }},
};

// What may have changed while the player was away from home, in this order.
const StatePart c_changingState[] = {
    {"player and boosts", [](GameController& game) { game.GetSelfInfo(); }},
    {"alliance cooldown"},
    {"buildings", AskForBuildings, true},
    {"armies", nullptr, true},
    {"armory queue"},
    {"trap charges"},
    {"clan help"},
    {"attack on the village"},
    {"chests"},
    {"top event"},
    {"citadel"},
    {"mail"},
    {"missions", [](GameController& game) { game.GetNetworkGame()->GetMissions(); }},
    {"leagues"},
    {"heroes"},
    {"tavern"},
    {"open transactions"},
    {"alliance quest"},
    {"battle pass bank"},
};

void Ask(std::span<const StatePart> parts, GameController& game, bool withBuildings = true)
{
    for (const StatePart& part : parts)
    {
        if (part.ask && (withBuildings || !part.onlyWithBuildings))
            part.ask(game);
    }
}
} // namespace

void GameController::ServerSync()
{
    LoggerDoLog(ILogger::Info, c_category, "GameController::ServerSync");
    if (m_syncState == SyncState::Full)
        return;
    m_syncState = SyncState::Full;
    Ask(c_wholeState, *this);
    m_gameProtocol->AddRequestToBatch(c_syncDone, "ping", false);
}

bool GameController::RequestServerDataSync(bool withBuildings, bool checkTempUpdate)
{
    LoggerDoLog(ILogger::Info, c_category, "GameController::RequestServerDataSync");
    if (checkTempUpdate && m_loadingManager->TempUpdateReady())
    {
        LoggerDoLog(ILogger::Info, c_category, "Time to update temp assets");
        Recover(true);
        return true;
    }

    if (m_syncState != SyncState::Full && m_syncState != SyncState::Partial)
    {
        m_syncState = SyncState::Partial;
        Ask(c_changingState, *this, withBuildings);
        m_gameProtocol->AddRequestToBatch(c_partialSyncDone, "ping", false);
    }
    DeviceInfoManager::Instance().GetSystemInfo(); // notices a changed ad-tracking setting
    return false;
}

void GameController::OnServerSync(const std::string& ident)
{
    LoggerDoLog(ILogger::Info, c_category, "OnServerSync %s", ident.c_str());
    const bool isWhole = ident == c_syncDone;
    if (!isWhole && m_syncState == SyncState::Full)
        return; // the whole state was asked for meanwhile

    m_syncState = SyncState::Synced;
    Sl::Get<ChangeSceneManager>()->ResetWaitForNextScene();
    if (isWhole)
        GameReady();
}

void GameController::GameReady()
{
    EventBus::Instance()->m_gameReady.Call();
    EventBus::Instance()->m_screenChanged.Call("Home");
}

void GameController::PingWithActionOnSuccess(Action action)
{
    constexpr int timeout = 5; // seconds
    m_gameProtocol->Ping(
        [action = std::move(action)](bool answered) {
            if (answered)
                action();
        },
        timeout);
}
