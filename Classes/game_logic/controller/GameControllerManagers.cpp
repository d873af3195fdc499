#include "common/utils/Logger.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/controller/NetworkGame.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/loading/LoadingManager.h"
#include "network/GameProtocol.h"
#include "network/WSClient.h"
#include "utils/StatManager.h"
#include "utils/SystemEvents.h"

#include <ranges>
#include <typeinfo>

struct ManagerSlot
{
    void (*make)(GameController& game) = nullptr;
    void (*release)() = nullptr; // from the registry
    bool isPlayers = false;      // what it knows belongs to one player
};

namespace
{
enum class Holds
{
    PlayersState,
    GamesState // the device, the line, the design data: it lasts when another player logs in
};

/// A manager that others find in the registry. Its own source says how it is made.
template <class T>
ManagerSlot Service(Holds holds = Holds::PlayersState)
{
    const auto make = [](GameController&) {
        if (wiring::makerOf<T>)
            wiring::makerOf<T>();
        else
            LoggerDoLog(ILogger::Warning, "GameController", "Nobody makes %s", typeid(T*).name());
    };
    return {make, [] { Sl::Register<T>(nullptr); }, holds == Holds::PlayersState};
}
} // namespace

// Constructors look up what stands above them.
const std::vector<ManagerSlot>& GameController::GetManagerSlots()
{
    static const std::vector<ManagerSlot> slots{
        Service<UnitManager>(),
        Service<network::IPushClient>(Holds::GamesState),
        Service<TimeManager>(Holds::GamesState),
        Service<PromoActionsManager>(),
        Service<ResourceManager>(),
        Service<GuiAccessibilityManager>(Holds::GamesState),
        Service<GuiSignals>(Holds::GamesState),
        Service<UserSettingsManager>(),
        Service<BuildingManager>(),
        Service<TownEditManager>(),
        Service<ShopController>(),
        Service<InfoWindowsManager>(),
        Service<RevengeManager>(),
        Service<IStoreController>(),
        Service<MessageManager>(),
        Service<UpdateNewsManager>(),
        Service<AdController>(Holds::GamesState),
        Service<HomeMapController>(),
        Service<tutor::TutorialManager>(),
        Service<SaleDayManager>(),
        Service<TopEventManager>(),
        Service<PerksManager>(),
        Service<ChatManager>(),
        Service<LeaguesManager>(),
        Service<DiamondManager>(),
        Service<LoginErrorManager>(Holds::GamesState),
        Service<MapEnviromentManager>(),
        Service<ClanHelpManager>(),
        Service<ArtefactsManager>(),
        Service<HeroManager>(),
        Service<OverlayManager>(),
        Service<BattleDialogShowModeManager>(),
        Service<ResearchManager>(),
        Service<ArmyManager>(),
        Service<IScriptManager>(Holds::GamesState),
        Service<SaleBundleManager>(),
        Service<hx::HxWrapper>(Holds::GamesState),
        {[](GameController& game) { game.m_statManager = std::make_unique<StatManager>(game.GetProtocol()); }},
        Service<BoostManager>(),
        Service<ClanQuestManager>(),
        {[](GameController&) { SystemEvents::Provide(); }},
        Service<rpc::PushDManager>(Holds::GamesState),
        Service<rpc::RouletteManager>(),
        Service<SpellManager>(),
        Service<TrapManager>(),
        Service<GdprManager>(Holds::GamesState),
        Service<SyncServiceManager>(Holds::GamesState),
        Service<IAccountSync>(Holds::GamesState),
        Service<ElixirSaleManager>(),
        Service<ShareReplayManager>(),
        Service<CrusadeManager>(),
        Service<PurchaseManager>(),
        Service<BattlePassManager>(),
        Service<ConsumablesManager>(),
        Service<DailyQuestManager>(),
        {[](GameController& game) { game.m_networkGame = std::make_unique<NetworkGame>(game.GetProtocol()); }},
        {[](GameController& game) { game.m_loadingManager = std::make_unique<LoadingManager>(game.GetProtocol()); }},
        Service<ProtectionManager>(),
        Service<CloverManager>(),
        Service<ChestManager>(),
        Service<OnlineAssaultManager>(),
        Service<CitadelGatesManager>(),
        Service<CitadelTournamentManager>(),
        Service<ChangeSceneManager>(),
        Service<CitadelManager>(),
        Service<AllianceManager>(),
        Service<PromoActionsController>(),
        Service<NativeOffers>(),
        Service<GiftBuildingsManager>(),
        Service<BuildMarkersManager>(),
        Service<BuilderDialogController>(),
    };
    return slots;
}

void GameController::MakeManagers()
{
    for (const ManagerSlot& slot : GetManagerSlots())
        slot.make(*this);
}

/// Nothing of the last player may reach the next one, so what holds his state is made anew, as at the start.
void GameController::ForgetPlayer()
{
    LoggerDoLog(ILogger::Info, "GameController", "Another player: all managers begin anew");
    m_connections.lotBought.Disconnect();
    for (const ManagerSlot& slot : GetManagerSlots() | std::views::reverse)
    {
        if (slot.isPlayers)
            slot.release();
    }
    Sl::Get<network::IPushClient>()->Disconnect(); // else his pushes go on
    m_gameProtocol->DropCalls();
    m_gameInfo = {};
    m_topManager.Clear();
    m_hiddenMissions.clear();
    m_reviewsCount = 0;
    m_userReviewAvailable = false;
    for (const ManagerSlot& slot : GetManagerSlots())
    {
        if (slot.isPlayers)
            slot.make(*this);
    }
    ListenToManagers();
}

/// They hold the protocol and one another, so they go before it and in the reverse order.
void GameController::ReleaseManagers()
{
    for (const ManagerSlot& slot : GetManagerSlots() | std::views::reverse)
    {
        if (slot.release)
            slot.release();
    }
}

GAME_MANAGER_MADE_BY(network::IPushClient, [] { return network::WSClient::create(); });
GAME_MANAGER(GuiSignals);
