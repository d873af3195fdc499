#include "account/GdprManager.h"
#include "account/SyncServiceManager.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/controller/InfoWindowsManager.h"
#include "game_logic/controller/LoginErrorManager.h"
#include "game_logic/controller/NetworkGame.h"
#include "game_logic/controller/PushDManager.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/loading/LoadingManager.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/MapEnviromentManager.h"
#include "network/GameProtocol.h"
#include "network/WSClient.h"
#include "promo_actions/InfoWindowPopup.h"
#include "utils/StatManager.h"
#include "utils/SystemEvents.h"

#include <ranges>

class AllianceManager;
class BuilderDialogController;
class CitadelGatesManager;
class CitadelTournamentManager;
class OnlineAssaultManager;
class ProtectionManager;

using MakeManager = void (*)(GameController& game);

struct ManagerSlot
{
    MakeManager make = nullptr;
    void (*release)() = nullptr; // from the registry
};

namespace
{
template <class T>
void Delete(T* service)
{
    delete service;
}

/// With a plain function as its deleter a service may leave the registry again.
template <class T>
void Register(T* service)
{
    Sl::Register<T>(std::shared_ptr<T>(service, &Delete<T>));
}

/// What most managers are made with: the protocol and the push client, the protocol, or nothing.
template <class T>
void Make(GameController& game)
{
    if constexpr (std::is_constructible_v<T, GameProtocol*, network::IPushClient*>)
        Register(new T(game.GetProtocol(), Sl::Get<network::IPushClient>()));
    else if constexpr (std::is_constructible_v<T, GameProtocol*>)
        Register(new T(game.GetProtocol()));
    else
        Register(new T);
}

void MakePushClient(GameController&)
{
    Register<network::IPushClient>(network::WSClient::create().release());
}

void MakePushDManager(GameController& game)
{
    Register(new rpc::PushDManager(game.GetProtocol(), Sl::Get<network::IPushClient>(), Sl::Get<SystemEvents>(),
                                   game.GetStatManager()));
}

/// The kinds of windows come with the promo actions; until then every entry is of an unknown kind and left out.
void MakeInfoWindows(GameController& game)
{
    const auto makeWindow = [](const JsonValue&) { return std::shared_ptr<IInfoWindow>(); };
    DialogManager* dialogs = game.GetDialogManager();
    Register(
        new InfoWindowsManager(makeWindow, [dialogs] { dialogs->PushPopup(std::make_shared<InfoWindowPopup>()); }));
}

/// The protocol knows the account service by this face only.
void MakeAccountSync(GameController&)
{
    Sl::Lend<IAccountSync>(Sl::Get<SyncServiceManager>());
}
} // namespace

/// A manager that others find in the registry.
template <class T>
ManagerSlot Service(MakeManager make = &Make<T>)
{
    return {make, [] { Register<T>(nullptr); }};
}

/// A manager that isn't there yet.
template <class T>
ManagerSlot Later()
{
    return {};
}

// Constructors look up what stands above them.
const std::vector<ManagerSlot>& GameController::GetManagerSlots()
{
    static const std::vector<ManagerSlot> slots{
        Service<network::IPushClient>(MakePushClient),
        Service<TimeManager>(),
        Later<PromoActionsManager>(),
        Later<ResourceManager>(),
        Later<GuiAccessibilityManager>(),
        Service<GuiSignals>(),
        Service<UserSettingsManager>(),
        Later<BuildingManager>(),
        Later<TownEditManager>(),
        Later<ShopController>(),
        Service<InfoWindowsManager>(MakeInfoWindows),
        Later<RevengeManager>(),
        Later<IStoreController>(),
        Later<MessageManager>(),
        Later<UpdateNewsManager>(),
        Later<AdController>(),
        Later<HomeMapController>(),
        Later<tutor::TutorialManager>(),
        Later<SaleDayManager>(),
        Later<TopEventManager>(),
        Later<PerksManager>(),
        Later<ChatManager>(),
        Later<LeaguesManager>(),
        Later<DiamondManager>(),
        Service<LoginErrorManager>(),
        Service<MapEnviromentManager>(),
        Later<ClanHelpManager>(),
        Later<ArtefactsManager>(),
        Later<HeroManager>(),
        Later<OverlayManager>(),
        Later<BattleDialogShowModeManager>(),
        Later<ResearchManager>(),
        Later<ArmyManager>(),
        Later<IScriptManager>(),
        Later<SaleBundleManager>(),
        Later<hx::HxWrapper>(),
        {[](GameController& game) { game.m_statManager = std::make_unique<StatManager>(game.GetProtocol()); }},
        Later<BoostManager>(),
        Later<ClanQuestManager>(),
        {[](GameController&) { SystemEvents::Provide(); }},
        Service<rpc::PushDManager>(MakePushDManager),
        Later<rpc::RouletteManager>(),
        Later<SpellManager>(),
        Later<TrapManager>(),
        Service<GdprManager>(),
        Service<SyncServiceManager>(),
        Service<IAccountSync>(MakeAccountSync),
        Later<ElixirSaleManager>(),
        Later<ShareReplayManager>(),
        Later<CrusadeManager>(),
        Later<PurchaseManager>(),
        Later<BattlePassManager>(),
        Later<ConsumablesManager>(),
        Later<DailyQuestManager>(),
        {[](GameController& game) { game.m_networkGame = std::make_unique<NetworkGame>(game.GetProtocol()); }},
        {[](GameController& game) { game.m_loadingManager = std::make_unique<LoadingManager>(game.GetProtocol()); }},
        Later<ProtectionManager>(),
        Later<CloverManager>(),
        Later<ChestManager>(),
        Later<OnlineAssaultManager>(),
        Later<CitadelGatesManager>(),
        Later<CitadelTournamentManager>(),
        Service<ChangeSceneManager>(),
        Later<CitadelManager>(),
        Later<AllianceManager>(),
        Later<PromoActionsController>(),
        Later<NativeOffers>(),
        Later<GiftBuildingsManager>(),
        Later<BuildMarkersManager>(),
        Later<BuilderDialogController>(),
    };
    return slots;
}

void GameController::MakeManagers()
{
    for (const ManagerSlot& slot : GetManagerSlots())
    {
        if (slot.make)
            slot.make(*this);
    }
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
