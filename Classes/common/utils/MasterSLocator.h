/*
 * Names the program's services once and declares the functions that place and find them.
 * QX_SERVICES applies a given macro to each type; the source file uses it first to build the
 * locator's type list, then to instantiate Get, TryGet and Register. These templates therefore
 * link for listed types only. Services travel as pointers, so forward declarations are enough
 * here, and callers include a service's own header only to use it. A service has to be registered
 * before Get can find it; Lend is the route for objects owned elsewhere.
 */
#pragma once

#include <memory>
#include <type_traits>

// Declared because the list has Singleton<SFLI::FrameLoader> as an entry, and naming that type
// doesn't need the template's definition. The source file includes the full template, so the
// parameters here have to match it.
template <class T>
class Singleton;

// Every service type: X(type), in slot order. At process exit services go in this order.
#define QX_SERVICES(X)                                                                                                 \
    X(HomeMapController)                                                                                               \
    X(TownEditManager)                                                                                                 \
    X(BuildingManager)                                                                                                 \
    X(ShopController)                                                                                                  \
    X(TimeManager)                                                                                                     \
    X(InfoWindowsManager)                                                                                              \
    X(UserSettingsManager)                                                                                             \
    X(RevengeManager)                                                                                                  \
    X(UnitManager)                                                                                                     \
    X(SaleDayManager)                                                                                                  \
    X(MessageManager)                                                                                                  \
    X(BattleDialogShowModeManager)                                                                                     \
    X(UpdateNewsManager)                                                                                               \
    X(AdController)                                                                                                    \
    X(IStoreController)                                                                                                \
    X(CitadelManager)                                                                                                  \
    X(TopEventManager)                                                                                                 \
    X(PerksManager)                                                                                                    \
    X(BattlePassManager)                                                                                               \
    X(BuildMarkersManager)                                                                                             \
    X(ChatManager)                                                                                                     \
    X(LoginErrorManager)                                                                                               \
    X(MapEnviromentManager)                                                                                            \
    X(SystemEvents)                                                                                                    \
    X(ClanHelpManager)                                                                                                 \
    X(Singleton<SFLI::FrameLoader>)                                                                                    \
    X(GuiSignals)                                                                                                      \
    X(LeaguesManager)                                                                                                  \
    X(DiamondManager)                                                                                                  \
    X(ArtefactsManager)                                                                                                \
    X(HeroManager)                                                                                                     \
    X(OverlayManager)                                                                                                  \
    X(ResearchManager)                                                                                                 \
    X(ArmyManager)                                                                                                     \
    X(tutor::TutorialManager)                                                                                          \
    X(GuiAccessibilityManager)                                                                                         \
    X(PromoActionsManager)                                                                                             \
    X(IScriptManager)                                                                                                  \
    X(SaleBundleManager)                                                                                               \
    X(hx::HxWrapper)                                                                                                   \
    X(network::IPushClient)                                                                                            \
    X(rpc::PushDManager)                                                                                               \
    X(ClanQuestManager)                                                                                                \
    X(GdprManager)                                                                                                     \
    X(SyncServiceManager)                                                                                              \
    X(BoostManager)                                                                                                    \
    X(SpellManager)                                                                                                    \
    X(rpc::RouletteManager)                                                                                            \
    X(TrapManager)                                                                                                     \
    X(ResourceManager)                                                                                                 \
    X(ChangeSceneManager)                                                                                              \
    X(ElixirSaleManager)                                                                                               \
    X(PromoActionsController)                                                                                          \
    X(CloverManager)                                                                                                   \
    X(CrusadeManager)                                                                                                  \
    X(ChestManager)                                                                                                    \
    X(ShareReplayManager)                                                                                              \
    X(PurchaseManager)                                                                                                 \
    X(ConsumablesManager)                                                                                              \
    X(NativeOffers)                                                                                                    \
    X(GiftBuildingsManager)                                                                                            \
    X(DailyQuestManager)                                                                                               \
    X(AllianceManager)                                                                                                 \
    X(BuilderDialogController)                                                                                         \
    X(CitadelGatesManager)                                                                                             \
    X(CitadelTournamentManager)                                                                                        \
    X(OnlineAssaultManager)                                                                                            \
    X(ProtectionManager)                                                                                               \
    X(IPromoEvents)                                                                                                    \
    X(IRubyChestAds)                                                                                                   \
    X(IAccountSync)                                                                                                    \
    X(IDialogManager)

// A name must be declared before the list is expanded, so a new service takes an entry above and a
// declaration here, or in its own namespace below. The order of these declarations has no effect;
// the order of the list assigns the slots. When a service is removed, its calls to Get, TryGet and
// Register have to go too: while the declaration stands they still compile, and fail only at link
// time.
class HomeMapController;
class TownEditManager;
class BuildingManager;
class ShopController;
class TimeManager;
class InfoWindowsManager;
class UserSettingsManager;
class RevengeManager;
class UnitManager;
class SaleDayManager;
class MessageManager;
class BattleDialogShowModeManager;
class UpdateNewsManager;
class AdController;
// The slot belongs to the listed type. An object of a derived class can be registered here, but
// callers still ask for IStoreController: the derived class would need an entry of its own to be
// found by its own name.
class IStoreController;
class CitadelManager;
class TopEventManager;
class PerksManager;
class BattlePassManager;
class BuildMarkersManager;
class ChatManager;
class LoginErrorManager;
class MapEnviromentManager;
class SystemEvents;
class ClanHelpManager;
// In the list, Singleton<SFLI::FrameLoader> stands just before this one. It has no line here
// because its two parts are declared apart: the template above the list, its argument in namespace
// SFLI below.
class GuiSignals;
class LeaguesManager;
class DiamondManager;
class ArtefactsManager;
class HeroManager;
class OverlayManager;
class ResearchManager;
class ArmyManager;
class GuiAccessibilityManager;
class PromoActionsManager;
class IScriptManager;
class SaleBundleManager;
class ClanQuestManager;
class GdprManager;
class SyncServiceManager;
class BoostManager;
class SpellManager;
class TrapManager;
class ResourceManager;
class ChangeSceneManager;
class ElixirSaleManager;
class PromoActionsController;
class CloverManager;
class CrusadeManager;
class ChestManager;
class ShareReplayManager;
class PurchaseManager;
class ConsumablesManager;
class NativeOffers;
class GiftBuildingsManager;
class DailyQuestManager;
class AllianceManager;
class BuilderDialogController;
class CitadelGatesManager;
class CitadelTournamentManager;
class OnlineAssaultManager;
class ProtectionManager;
class IPromoEvents;
class IRubyChestAds;
class IAccountSync;
// Last in the list, so it outlasts the other services at process exit. An entry added after it
// would go later still; an entry whose destructor needs another service belongs before that
// service.
class IDialogManager;

namespace SFLI
{
// The list has the Singleton around this class, not the class itself. Callers therefore write
// Get<Singleton<SFLI::FrameLoader>>(); Get<SFLI::FrameLoader>() compiles but has no instantiation
// to link with.
class FrameLoader;
}
namespace tutor
{
// The list spells this name with its namespace. A declaration at global scope would introduce a
// different type and leave tutor::TutorialManager unknown where the list is expanded.
class TutorialManager;
}
namespace hx
{
class HxWrapper;
}
namespace network
{
class IPushClient;
}
namespace rpc
{
// The two classes of this namespace sit apart in the list, with other services between them, so
// they are neither neighbours in the slots nor at exit.
class PushDManager;
class RouletteManager;
} // namespace rpc

/// The registry through which managers find one another. Engine thread only.
namespace Sl
{
/// A service that must be there; null after a report when it isn't.
template <class T>
T* Get();

/// A service that may be missing, or null. Never reports.
template <class T>
T* TryGet();

/// Whether another service, or none, may take the place later; replacing a permanent one is reported.
enum class Tenure
{
    // The default, so code that means to swap or remove a service later has to say so when it
    // registers it. Register passes the locator only whether the tenure equals Replaceable; a
    // further enumerator would count as permanent until that comparison changes.
    Permanent,
    // What Lend uses: its owner has to put null in the place later, and that must not be reported
    // as the loss of a permanent service.
    Replaceable
};

// The type_identity_t keeps T from being deduced, so the caller has to name the slot, as in
// Register<IDialogManager>(pointer). A shared_ptr to a derived class then converts to the listed
// type instead of silently choosing T by itself. That conversion needs the derived class's full
// definition at the call. The default tenure stands on this declaration alone; the definition in
// the source file must not repeat it.
template <class T>
void Register(const std::shared_ptr<std::type_identity_t<T>>& service, Tenure tenure = Tenure::Permanent);

/// Places a service that stays with its owner, who takes it out with null before it goes.
template <class T>
void Lend(std::type_identity_t<T>* service)
{
    // Shares ownership with an empty pointer while pointing at the service, so there is no
    // reference count and nothing is ever deleted through it. A plain shared_ptr<T>(service) would
    // delete the owner's object, and wouldn't compile for a type that is only declared. The result
    // tests as non-null although its use_count() is 0, and a weak_ptr made from it is expired at
    // once. Lend<T>(nullptr) yields a null pointer, which is how the owner empties the place.
    Register<T>(std::shared_ptr<T>(std::shared_ptr<void>(), service), Tenure::Replaceable);
}
} // namespace Sl
