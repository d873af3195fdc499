#include "common/utils/Logger.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/controller/NetworkGame.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/loading/LoadingManager.h"
#include "network/WSClient.h"
#include "utils/StatManager.h"
#include "utils/SystemEvents.h"

#include <ranges>
#include <typeinfo>

struct ManagerSlot
{
    void (*make)(GameController& game) = nullptr;
    void (*release)() = nullptr; // from the registry
};

namespace
{
/// A manager that others find in the registry. Its own source says how it is made.
template <class T>
ManagerSlot Service()
{
    const auto make = [](GameController&) {
        if (wiring::makerOf<T>)
            wiring::makerOf<T>();
        else
            LoggerDoLog(ILogger::Warning, "GameController", "Nobody makes %s", typeid(T*).name());
    };
    return {make, [] { Sl::Register<T>(nullptr); }};
}
} // namespace

// Constructors look up what stands above them.
const std::vector<ManagerSlot>& GameController::GetManagerSlots()
{
    static const std::vector<ManagerSlot> slots{
        Service<UnitManager>(),
        Service<network::IPushClient>(),
        Service<TimeManager>(),
        Service<PromoActionsManager>(),
        Service<ResourceManager>(),
        Service<GuiAccessibilityManager>(),
        Service<GuiSignals>(),
        Service<UserSettingsManager>(),
        Service<BuildingManager>(),
        Service<TownEditManager>(),
        Service<ShopController>(),
        Service<InfoWindowsManager>(),
        Service<RevengeManager>(),
        Service<IStoreController>(),
        Service<MessageManager>(),
        Service<UpdateNewsManager>(),
        Service<AdController>(),
        Service<HomeMapController>(),
        Service<tutor::TutorialManager>(),
        Service<SaleDayManager>(),
        Service<TopEventManager>(),
        Service<PerksManager>(),
        Service<ChatManager>(),
        Service<LeaguesManager>(),
        Service<DiamondManager>(),
        Service<LoginErrorManager>(),
        Service<MapEnviromentManager>(),
        Service<ClanHelpManager>(),
        Service<ArtefactsManager>(),
        Service<HeroManager>(),
        Service<OverlayManager>(),
        Service<BattleDialogShowModeManager>(),
        Service<ResearchManager>(),
        Service<ArmyManager>(),
        Service<IScriptManager>(),
        Service<SaleBundleManager>(),
        Service<hx::HxWrapper>(),
        {[](GameController& game) { game.m_statManager = std::make_unique<StatManager>(game.GetProtocol()); }},
        Service<BoostManager>(),
        Service<ClanQuestManager>(),
        {[](GameController&) { SystemEvents::Provide(); }},
        Service<rpc::PushDManager>(),
        Service<rpc::RouletteManager>(),
        Service<SpellManager>(),
        Service<TrapManager>(),
        Service<GdprManager>(),
        Service<SyncServiceManager>(),
        Service<IAccountSync>(),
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
