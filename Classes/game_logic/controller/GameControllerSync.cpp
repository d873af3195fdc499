#include "ads/AdController.h"
#include "common/utils/Logger.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/NetworkGame.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/loading/LoadingManager.h"
#include "network/CredentialsManager.h"
#include "network/GameProtocol.h"
#include "platform/DeviceInfoManager.h"
#include "utils/EventBus.h"

namespace
{
constexpr const char* c_category = "GameController";

using enum SyncRow;

// clang-format off
// After the login, in this order.
constexpr SyncRow c_wholeState[] = {
    BattleResults, // first: all other answers shall know of them
    PromoActions,
    Time,
    Settings,
    Player,
    AllianceCooldown,
    Buildings,
    ArmoryQueue,
    TrapCharges,
    PerkTasks,
    Protections,
    ResearchQueue,
    Missions,
    PlayersTop,
    AlliancesTops,
    AllianceChat,
    GlobalChat,
    ClanHelp,
    AllianceTournament,
    AllianceRequests,
    PushChannel,
    Language,
    Heroes,
    Tavern,
    Spells,
    AllianceInvitations,
    Artefacts,
    Clovers,
    Chests,
    ReviewAvailability,
    Payments,
    AttackOnVillage,
    Reviews,
    Leagues,
    AllianceQuest,
    Bundles,
    BundleRewards,
    Citadel,
    Armies,
    Diamonds,
    TopEvent,
    Crusade,
    Mail,
    OpenTransactions,
    Consumables,
    DailyQuest,
    ShopPurchases,
    BattleRules,
};

// What may have changed while the player was away from home, in this order.
constexpr SyncRow c_changingState[] = {
    BattleResults, // first, too
    Player,
    AllianceCooldown,
    Buildings,
    Armies,
    ArmoryQueue,
    TrapCharges,
    ClanHelp,
    AttackOnVillage,
    Chests,
    TopEvent,
    Citadel,
    Mail,
    Missions,
    Leagues,
    Heroes,
    Tavern,
    OpenTransactions,
    AllianceQuest,
    BattlePassBank,
};
// clang-format on

// What a larger castle brings.
constexpr SyncRow c_castleState[] = {Clovers, Bundles, Citadel, DailyQuest};
} // namespace

void GameController::ServerSync()
{
    LoggerDoLog(ILogger::Info, c_category, "GameController::ServerSync");
    if (m_syncState == SyncState::Full)
        return;
    const std::string& playerId = CredentialsManager::Instance()->GetUserId();
    if (!m_playerId.empty() && m_playerId != playerId)
        return Recover(true); // everything begins anew for him
    m_playerId = playerId;
    m_syncState = SyncState::Full;
    for (const SyncRow row : c_wholeState)
        wiring::Ask(row, wiring::Sync::Whole);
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
        for (const SyncRow row : c_changingState)
        {
            if (withBuildings || (row != Buildings && row != Armies))
                wiring::Ask(row, wiring::Sync::Changing);
        }
        m_gameProtocol->AddRequestToBatch(c_partialSyncDone, "ping", false);
    }
    DeviceInfoManager::Instance().GetSystemInfo(); // notices a changed ad-tracking setting
    return false;
}

void GameController::AskForCastleNews()
{
    if (!IsSynced())
        return m_castleNews.Schedule([this] { AskForCastleNews(); }, GetTime(1));
    for (const SyncRow row : c_castleState)
        wiring::Ask(row, wiring::Sync::Whole);
}

void GameController::OnServerSync(const std::string& ident)
{
    LoggerDoLog(ILogger::Info, c_category, "OnServerSync %s", ident.c_str());
    const bool isWhole = ident == c_syncDone;
    if (!isWhole && m_syncState == SyncState::Full)
        return; // the whole state was asked for meanwhile

    m_syncState = SyncState::Synced;
    Scenes().ResetWaitForNextScene();
    if (!isWhole)
        return;
    GameReady();
    Ad::Controller()->SetUserId(m_gameInfo.GetId());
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

GAME_SYNC(Player, [] { gc()->GetNetworkGame()->GetSelfInfo(); });
GAME_SYNC(Missions, [] { gc()->GetNetworkGame()->GetMissions(); });
GAME_SYNC(PlayersTop, [] { gc()->GetTop(); });
GAME_SYNC(Language, [] { gc()->GetNetworkGame()->SetLaguage(gc()->GetLocalization()->GetCurrentLanguage()); });
GAME_SYNC(ReviewAvailability, [] { gc()->GetUserReviewIsAvailable(); });
GAME_SYNC(Reviews, [] { gc()->RequestReviewsCount(); });
GAME_SYNC(BattleRules, [] {
    if (GameProtocol& protocol = *wiring::Protocol(); !protocol.HaveIdentInBatch("battle_version"))
        protocol.AddRequestToBatch("battle_version", "battle_version", true);
});
