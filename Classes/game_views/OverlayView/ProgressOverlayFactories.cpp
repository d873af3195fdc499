/*
 * Describes the work of a building as a Job and offers an overlay factory for each kind of work.
 * The functions at the top read the managers and return an empty Job when there is nothing to
 * show. ProgressOverlayFactory takes one of them as a template argument, uses it for its default
 * visibility check and hands it to OverlayProgress, which keeps calling it. The derived factories
 * choose the buildings, may replace the visibility check, and may name the signals on which the
 * controller updates. The table at the end publishes them under their names.
 */
#include "ads/AdController.h"
#include "common/utils/JsonHelper.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_views/OverlayView/OverlayKinds.h"
#include "game_views/OverlayView/OverlayProgress.h"
#include "utils/EventBus.h"

#include "schemas/buildings_generated.h"
#include "schemas/units_generated.h"

using namespace BuildingOverlayHelper;
using GameBuildingHelpers::BuildingHasClass;
using Lib::Buildings::Class;
using Job = OverlayProgress::Job;

namespace
{
// The completion time comes from the building itself, the full duration from the table of levels.
// A level that is not found gives duration 0, which hides the bar but keeps the time.
Job Construction(const GameBuilding& building)
{
    if (!building.IsInConstruction())
        return {};
    const bool region = BuildingHasClass(building, Class::Region);
    // A building at level 3 is being built to level 4, so the entry of the next level holds its
    // time; a region is looked up by its present level.
    const auto* level =
        BuildingTable().GetNearestBuildingLevel(building.GetTypeId(), building.GetLevel() + (region ? 0 : 1));
    const int64_t time = level ? level->buildTime() : 0;
    // Boosts shorten or stretch the table's time for buildings, while a region keeps the plain
    // value.
    return {building.GetBuildingInfo().GetCompleteTime(), region ? time : Boosts().GetBoostedConstructionTime(time)};
}

// The full duration is the distance of the two timestamps, so a start at 1000 and an end at 1600
// give 600. The type decides whether the id is looked up among units or spells.
Job Research(const GameBuilding& lab)
{
    const ResearchInfo* research = Sl::Get<ResearchManager>()->GetResearchInfo(lab.GetServerId());
    if (!research)
        return {};
    return {research->endTime, research->endTime - research->startTime,
            research->type == ResearchType::Unit ? Units().GetPrototypeAssetIfNeeded(research->id)
                                                 : Spells().GetPrototypeAssetIfNeeded(research->id)};
}

/// The healing of the hero who recovers first.
Job Healing(const GameBuilding& building)
{
    const auto& heroes = Heroes();
    // The flag tells the hero lookup whether it is asked for a TopEvent building or another one;
    // an id of 0 or below means that nobody is healing.
    const int hero = heroes.GetInjuredHeroId(BuildingHasClass(building, Class::TopEvent));
    if (hero <= 0)
        return {};
    const auto* type = UnitTable().GetUnitType(hero);
    // A type without hero data gives duration 0, so the time shows without a bar. SetIcon appends
    // the size and extension to the portrait's name.
    return {heroes.GetHeroInfo(hero).availableTimestamp, type && type->hero() ? type->hero()->recoverTime() : 0,
            "HeroesPortraits/" + Units().GetPrototypeAssetIfNeeded(hero)};
}

Job Crafting(const GameBuilding&)
{
    const auto& traps = Traps();
    // The check must come before front(), which needs a queue that is not empty.
    if (traps.IsQueueEmpty())
        return {};
    const int charge = traps.GetQueue().front();
    const auto* type = Lib::Loc::Get<Lib::TrapLib>()->GetChargeType(charge);
    // The bar follows the charge at the front of the queue, and the count is how many of that
    // charge are queued. Charge 7 gives the icon name "Charge_7", which SetIcon completes to
    // "Charge_7_128x128.png".
    return {traps.GetIterationEndTimestamp(), type ? type->createTime : 0, "Charge_" + std::to_string(charge),
            traps.GetInQueueAmount(charge)};
}

// With end 0 OverlayProgress hides bar, texts and icon, which leaves the video button alone.
Job NoJob(const GameBuilding&)
{
    return {};
}

/// Shows one kind of job, by default for as long as there is one.
template <OverlayProgress::JobOf JobOf>
class ProgressOverlayFactory : public IOverlayFactory
{
public:
    explicit ProgressOverlayFactory(const JsonValue& params) { JsonHelper::ReadString(params, "layout", m_layout); }

    bool IsVisible(const OverlayController& controller) const override
    {
        // Asks whether an end is known, not whether it lies ahead. A job whose end has passed
        // keeps its overlay, and OverlayProgress hides the bar by itself.
        return JobOf(GetBuilding(controller)).end > 0;
    }

    engine::Node* CreateOverlay(const OverlayController& controller, const GameObjectView&) final
    {
        // An empty layout name switches the display off: no node is made and null is returned.
        auto* overlay = m_layout.empty() ? nullptr : Dialogs().Create<OverlayProgress>(m_layout + ".ccbi");
        if (overlay)
            overlay->SetBuilding(GetBuilding(controller), JobOf);
        return overlay;
    }

private:
    std::string m_layout = "overlay_progress";
};

// Fits every building, since any of them can be under construction. Visibility follows that state
// and not the completion time.
struct ConstructOverlayFactory final : ProgressOverlayFactory<Construction>
{
    using ProgressOverlayFactory::ProgressOverlayFactory;
    bool CheckAddition(const OverlayController& controller) const override
    {
        // GetBuilding is used on the object later, so other object types have to be kept out here.
        return controller.GetObject().GetType() == GameObject::Type::Building;
    }
    bool IsVisible(const OverlayController& controller) const override
    {
        return GetBuilding(controller).IsInConstruction();
    }
};

struct ResearchProgressOverlayFactory final : ProgressOverlayFactory<Research>
{
    using ProgressOverlayFactory::ProgressOverlayFactory;
    bool CheckAddition(const OverlayController& controller) const override
    {
        return HasClass(controller, {Class::Lab});
    }
    bool IsVisible(const OverlayController& controller) const override
    {
        // Stricter than the default: a research whose time has run out no longer counts, though
        // its end is still above 0.
        return Sl::Get<ResearchManager>()->GetTimeLeft(controller.GetObject().GetServerId()) > 0;
    }
    void OnAdded(OverlayController& controller) override
    {
        // Research can begin or end while the overlay is in place, so the controller is tied to
        // the manager's signal.
        UpdateOn(controller, Sl::Get<ResearchManager>()->GetUpdateSignal());
    }
};

struct TavernHealOverlayFactory final : ProgressOverlayFactory<Healing>
{
    using ProgressOverlayFactory::ProgressOverlayFactory;
    bool CheckAddition(const OverlayController& controller) const override
    {
        // Both classes are accepted; Healing tells them apart when it looks for the injured hero.
        return HasClass(controller, {Class::Tavern, Class::TopEvent});
    }
    void OnAdded(OverlayController& controller) override { UpdateOn(controller, Heroes().GetNotifySignal()); }
};

struct ArsenalChargeProgressOverlayFactory final : ProgressOverlayFactory<Crafting>
{
    using ProgressOverlayFactory::ProgressOverlayFactory;
    bool CheckAddition(const OverlayController& controller) const override
    {
        return HasClass(controller, {Class::Arsenal});
    }
    // The queue alone answers this, so no Job with its icon and table lookups has to be put
    // together.
    bool IsVisible(const OverlayController&) const override { return !Traps().IsQueueEmpty(); }
    void OnAdded(OverlayController& controller) override { UpdateOn(controller, Traps().GetQueueChangedConnection()); }
};

/// Only the offer of a video, over the spell house and one of the barracks.
struct ArmyProgressOverlayFactory final : ProgressOverlayFactory<NoJob>
{
    using ProgressOverlayFactory::ProgressOverlayFactory;
    // Every barracks gets this factory, because the favorite one is asked for anew in IsVisible.
    bool CheckAddition(const OverlayController& controller) const override
    {
        return HasType(controller, BuildingTypes::c_spellHouse) || HasClass(controller, {Class::Barracks});
    }
    bool IsVisible(const OverlayController& controller) const override
    {
        // The video must be on offer for this very building, and of the barracks just the favorite
        // one passes.
        return OverlayProgress::CanShowAd(GetBuilding(controller)) &&
               (HasType(controller, BuildingTypes::c_spellHouse) ||
                controller.GetObject().GetServerId() == Buildings().GetFavoriteBarrack());
    }
    void OnAdded(OverlayController& controller) override
    {
        // No job drives this overlay, so it listens to the ads, the armies and the accelerations
        // to have its visibility decided again.
        UpdateOn(controller, Ad::Controller()->GetStateSignal(), Armies().GetChangedConnection(),
                 EventBus::Instance()->m_accelerationChanged);
    }
};

constexpr OverlayKind c_kinds[] = {
    OverlayKind::Of<ConstructOverlayFactory>("construct"),
    OverlayKind::Of<ResearchProgressOverlayFactory>("researchProgress"),
    OverlayKind::Of<TavernHealOverlayFactory>("tavernHeal"),
    OverlayKind::Of<ArsenalChargeProgressOverlayFactory>("arsenalChargeProgress"),
    OverlayKind::Of<ArmyProgressOverlayFactory>("armyProgress"),
};
} // namespace

OverlayKinds ProgressOverlayKinds()
{
    // The table has static storage, so the result can refer to it after the call.
    return c_kinds;
}
