/*
 * Makes the texts, pictures and countdowns shown over buildings. Design data fills the shared
 * base, whose CreateOverlay builds the node, while the kinds differ in three answers:
 * CheckAddition picks the buildings, IsVisible says whether the overlay is due now, and OnAdded
 * subscribes to the signals after which it must be asked again. Event timers take both their
 * countdown and their visibility from GetTime. Apart from the design data the factories keep
 * almost no state and ask the game's managers afresh. The table at the end ties a name to each
 * factory.
 */
#include "Crusade/CrusadeManager.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/player/GiftBuildingsManager.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_logic/treasures/DiamondManager.h"
#include "game_logic/treasures/DiamondUpdatesController.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/BuildingTypes.h"
#include "game_logic/village/HomeMapController.h"
#include "game_views/OverlayView/OverlayKinds.h"
#include "game_views/OverlayView/OverlayText.h"
#include "top_event/TopEventManager.h"

#include "schemas/buildings_generated.h"

using namespace BuildingOverlayHelper;
using namespace JsonHelper;
using Lib::Buildings::Class;

namespace
{
// Off unless the number can be read and is exactly 1, so a 2 in the data is off as well.
bool IsOn(const JsonValue& params, std::string_view name)
{
    int value = 0;
    return ReadInt(params, name, value) && value == 1;
}

// At the moment itself no time is left, so it already counts as passed.
bool IsAhead(int64_t time)
{
    return gc()->GetTimeLeft(time) > 0;
}

// Turns a missing event into 0, the base class's sign for nothing to count down to, so that
// callers may pass on a null pointer.
int64_t EndOf(const EventScheduleInfo* event)
{
    return event ? event->end : 0;
}

/// A caption or a countdown, on a picture if the design data names one.
class TextOverlayFactory : public IOverlayFactory
{
public:
    // A subclass can force the timer; otherwise the data asks for it with a 1. Both flags are set
    // before the body runs, which needs m_timer to decide about the caption.
    explicit TextOverlayFactory(const JsonValue& params, bool timer = false)
        : m_action(IsOn(params, "action")),
          m_timer(timer || IsOn(params, "timer"))
    {
        // A countdown takes the place of the caption, so a text in the data is ignored here and
        // m_text stays empty.
        if (!m_timer)
            ReadString(params, "text", m_text);
        ReadString(params, "image", m_image);
        ReadInt(params, "part", m_part);
        ReadInt(params, "border", m_border);
    }

    // The text node comes first and the rest is set on it. If it can't be made, the null goes back
    // to the caller.
    engine::Node* CreateOverlay(const OverlayController&, const GameObjectView&) override
    {
        OverlayTextBase* overlay = OverlayTextBase::CreateOverlay(m_action, m_text);
        // GetTime is virtual, so the end is fetched from the subclass anew for each overlay made.
        if (overlay && m_timer)
            overlay->SetTimer(GetTime());
        // Part and border matter only along with an image.
        if (overlay && !m_image.empty())
            overlay->Set5PartImage(m_image, m_part, m_border);
        return overlay;
    }

protected:
    /// What a timer counts down to; 0 for nothing.
    virtual int64_t GetTime() const { return 0; }

private:
    std::string m_text;
    std::string m_image;
    bool m_action;
    bool m_timer;
    int m_part = 0;
    int m_border = 0;
};

/// A text over the buildings of some classes.
template <Class... Classes>
struct ClassText : TextOverlayFactory
{
    using TextOverlayFactory::TextOverlayFactory;
    // Final, so the kinds built on this differ only in when they show and what refreshes them.
    bool CheckAddition(const OverlayController& controller) const final { return HasClass(controller, {Classes...}); }
};

/// Counts down for as long as an event has an end ahead.
struct EventTimer : TextOverlayFactory
{
    explicit EventTimer(const JsonValue& params) : TextOverlayFactory(params, true) {}
    // Visibility and countdown share GetTime: an end 90 seconds away shows the overlay with 90
    // seconds to run, and an end that has passed hides it.
    bool IsVisible(const OverlayController&) const override { return IsAhead(GetTime()); }
};

// What the player can do in a building

template <int (HeroManager::*FindHero)(const GameBuilding&) const>
struct HeroText final : ClassText<Class::Tavern, Class::TopEvent>
{
    using ClassText::ClassText;
    bool IsVisible(const OverlayController& controller) const override
    {
        // The manager answers with a hero's id, and only an id above 0 means that there is one.
        // The template argument fixes which question is asked, so hiring and upgrading become two
        // separate types.
        return (Heroes().*FindHero)(GetBuilding(controller)) > 0;
    }
    void OnAdded(OverlayController& controller) override { UpdateOn(controller, Heroes().GetNotifySignal()); }
};
using TavernOverlayFactory = HeroText<&HeroManager::GetHireableHeroIdForBuilding>;
using TavernUpgradeHeroOverlayFactory = HeroText<&HeroManager::GetUpgradableHeroIdForBuilding>;

struct ClanhallFullOverlayFactory final : ClassText<Class::Clanhouse>
{
    using ClassText::ClassText;
    bool IsVisible(const OverlayController&) const override { return ClanHelp().IsClanHallFull(); }
    void OnAdded(OverlayController& controller) override
    {
        auto& help = ClanHelp();
        UpdateOn(controller, help.GetSignalOnGiveUnits(), help.GetUpdateUnitsSignal());
    }
};

template <bool ToCreate>
struct RelicText final : ClassText<Class::ArtefactsHouse>
{
    using ClassText::ClassText;
    // ToCreate is handed on unchanged, so one template serves both relic kinds and they share the
    // same refresh signals.
    bool IsVisible(const OverlayController&) const override { return Artefacts().IsRelicOverlay(ToCreate); }
    void OnAdded(OverlayController& controller) override
    {
        auto& artefacts = Artefacts();
        UpdateOn(controller, artefacts.GetUpdateSignal(), artefacts.GetMarkersUpdateConnection(),
                 TopEvent().GetRewardSignal());
    }
};
using RelicCreateOverlayFactory = RelicText<true>;
using RelicUpgradeOverlayFactory = RelicText<false>;

struct ArtifactCreateOverlayFactory final : ClassText<Class::ArtefactsHouse>
{
    using ClassText::ClassText;
    bool IsVisible(const OverlayController&) const override { return Artefacts().IsArtefactMarker(); }
    void OnAdded(OverlayController& controller) override
    {
        UpdateOn(controller, Artefacts().GetMarkersUpdateConnection(), Resources().GetResourceChangedConnection());
    }
};

struct ResearchOverlayFactory final : ClassText<Class::Lab>
{
    using ClassText::ClassText;
    // True when this lab's building type has at least one unit or spell left to research: not
    // under way here, below its highest available level, and available for production. A unit at
    // level 3 of 5 counts; at 5 of 5, or while this lab researches it, it doesn't.
    bool IsVisible(const OverlayController& controller) const override
    {
        const GameObject& lab = controller.GetObject();
        const ResearchInfo* running = Sl::Get<ResearchManager>()->GetResearchInfo(lab.GetServerId());
        // Without a running research the pointer is null, and this is false for every id. The type
        // is compared too, so that a unit isn't taken for a spell with the same number.
        const auto runs = [running](ResearchType type, int id) {
            return running && running->type == type && running->id == id;
        };
        const auto& buildings = Buildings();
        const auto unitWaits = [&, &units = Units()](int id) {
            return !runs(ResearchType::Unit, id) && units.GetLevel(id) < units.GetMaxAvailableLevel(id) &&
                   buildings.IsUnitProductionAvailable(id);
        };
        const auto spellWaits = [&, &spells = Spells()](int id) {
            return !runs(ResearchType::Spell, id) && spells.GetSpellLevel(id) < spells.GetMaxAvailableLevel(id) &&
                   buildings.IsSpellProductionAvailable(id);
        };
        // The search stops at the first hit, and spells are looked at only when no unit waits.
        return std::ranges::any_of(ResearchManager::GetUnitsForBuildingType(lab.GetTypeId()), unitWaits) ||
               std::ranges::any_of(ResearchManager::GetSpellsForBuildingType(lab.GetTypeId()), spellWaits);
    }
    void OnAdded(OverlayController& controller) override
    {
        UpdateOn(controller, Sl::Get<ResearchManager>()->GetUpdateSignal(), gc()->GetGotGameInfoSignal());
    }
};

struct JewelerOverlayFactory final : ClassText<Class::Jeweler>
{
    using ClassText::ClassText;
    bool IsVisible(const OverlayController&) const override
    {
        // The controller may be null, which hides the text; otherwise a marker of either sort is
        // enough.
        const auto updates = Diamonds().GetDiamondUpdatesController();
        return updates && (updates->HasNewMarker(true) || updates->HasNewMarker(false));
    }
    void OnAdded(OverlayController& controller) override
    {
        UpdateOn(controller, Diamonds().GetUpdateOverlayConnection());
    }
};

struct ArsenalTextOverlayFactory final : ClassText<Class::Arsenal>
{
    using ClassText::ClassText;
    // A single used slot is enough to hide the text.
    bool IsVisible(const OverlayController&) const override { return Traps().GetUsedSlots() == 0; }
    void OnAdded(OverlayController& controller) override { UpdateOn(controller, Traps().GetAmountChangedConnection()); }
};

// Events

/// A text over the top event's building.
template <class Base>
struct TopEventText : Base
{
    using Base::Base;
    bool CheckAddition(const OverlayController& controller) const final
    {
        // Matched by the building type that the event manager names, and not by class as in
        // ClassText.
        return HasType(controller, TopEvent().GetEventBuildingId());
    }
    void OnAdded(OverlayController& controller) final
    {
        // The base is a template parameter, so the inherited UpdateOn is found only through this.
        this->UpdateOn(controller, TopEvent().GetUpdateSignal(), IPromoEvents::Get().GetNotifySignal());
    }
    int64_t GetTime() const final
    {
        const auto& event = TopEvent();
        // A disabled event has nothing to count down to, whatever end its promo info may hold.
        return event.IsEnabled() ? EndOf(event.GetPromoInfo(true)) : 0;
    }
};
using TopEventTimerOverlayFactory = TopEventText<EventTimer>;

struct TopEventChestOverlayFactory final : TopEventText<TextOverlayFactory>
{
    using TopEventText::TopEventText;
    bool IsVisible(const OverlayController&) const override
    {
        const TopEventInfo& info = TopEvent().GetTopEventInfo();
        // The event must still run and its availableTimestamp must have passed. With 3600 seconds
        // to the end and that moment 60 seconds ahead this is false; once the 60 seconds are over
        // it is true until the event ends.
        return IsAhead(GetTime()) && info.IsInited() && !IsAhead(info.availableTimestamp);
    }
};

struct CitadelTimerOverlayFactory final : EventTimer
{
    using EventTimer::EventTimer;
    bool CheckAddition(const OverlayController& controller) const override
    {
        return HasType(controller, BuildingTypes::c_citadel);
    }
    void OnAdded(OverlayController& controller) override
    {
        UpdateOn(controller, Citadel().GetUpdateSignal(), IPromoEvents::Get().GetNotifySignal());
    }
    int64_t GetTime() const override { return EndOf(Citadel().GetNearestTourneyPromo()); }
};

struct GiftBuildingOverlayTextFactory final : EventTimer
{
    using EventTimer::EventTimer;
    bool CheckAddition(const OverlayController& controller) const override
    {
        return HasClass(controller, {Class::Gift});
    }
    void OnAdded(OverlayController& controller) override
    {
        UpdateOn(controller, Sl::Get<GiftBuildingsManager>()->GetPromoSignal());
    }
    int64_t GetTime() const override { return Sl::Get<GiftBuildingsManager>()->GetDueDate(); }
};

/// Over the port; it steps aside while the tutorial shows the port.
class CrusadeTimerOverlayFactory final : public TextOverlayFactory
{
public:
    using TextOverlayFactory::TextOverlayFactory;

private:
    bool CheckAddition(const OverlayController& controller) const override
    {
        // The port is known by the server id of the object, so neither its class nor its type is
        // checked.
        return controller.GetObject().GetServerId() == HomeMapController::c_crusadePortId;
    }
    bool IsVisible(const OverlayController&) const override
    {
        const auto& crusade = Voyage();
        return crusade.IsActive() && crusade.CheckTHLevel() && !m_hiddenByTutorial;
    }
    void OnAdded(OverlayController& controller) override
    {
        m_hiddenByTutorial = false; // the player may have left the village while it showed the port
        auto& tutorial = Voyage().GetCrusadeTutorConnection();
        // Connected ahead of UpdateOn on the same signal, because the refresh reads the flag that
        // is set here. The lambda holds this factory, which must therefore live as long as the
        // connection. Other tutorial actions leave the flag as it is.
        controller.AddUpdateConnection(tutorial.Connect([this](CrusadeTutorAction action) {
            if (action == CrusadeTutorAction::StartWindowShown || action == CrusadeTutorAction::StartWindowDone)
                m_hiddenByTutorial = action == CrusadeTutorAction::StartWindowShown;
        }));
        UpdateOn(controller, tutorial, IPromoEvents::Get().GetNotifySignal(),
                 BuildingManager::GetCastleUpgradedSignal());
    }
    // Matters only when the data asks for a timer. Unlike in EventTimer, the end has no say in
    // whether the overlay shows.
    int64_t GetTime() const override { return EndOf(IPromoEvents::Get().GetCurrentEvent("crusade")); }

    bool m_hiddenByTutorial = false;
};

/// Any text that the design data wants over some buildings: between two moments, during an event, or always.
class TextConstantOverlayFactory final : public TextOverlayFactory
{
public:
    explicit TextConstantOverlayFactory(const JsonValue& params) : TextOverlayFactory(params)
    {
        ReadString(params, "promo", m_promo);
        ReadNumbers(params, "building", m_types);
        ReadInt(params, "begin", m_begin);
        ReadInt(params, "end", m_end);
    }

private:
    // One positive moment is enough to make a window, and a window overrides the promo.
    bool HasWindow() const { return m_begin > 0 || m_end > 0; }

    bool CheckAddition(const OverlayController& controller) const override
    {
        return m_types.empty() || std::ranges::any_of(m_types, [&](int type) { return HasType(controller, type); });
    }
    bool IsVisible(const OverlayController&) const override
    {
        // The beginning belongs to the window and the end doesn't: with 1000 and 2000 the text
        // shows from 1000 up to 1999. An end of 0 leaves the window open, so with 1000 and 0 it
        // shows from 1000 on.
        if (HasWindow())
            return !IsAhead(m_begin) && (m_end <= 0 || IsAhead(m_end));
        // Without a promo name the text is constant; with one it needs a current event of that
        // name.
        return m_promo.empty() || IPromoEvents::Get().GetCurrentEvent(m_promo);
    }
    void OnAdded(OverlayController& controller) override
    {
        // A moment passes without any signal, so while one is still ahead the factory asks for
        // regular updates. A promo announces itself by a signal instead, and a constant text or a
        // window with nothing ahead needs neither.
        if (IsAhead(m_begin) || IsAhead(m_end))
            controller.AddUpdatableFactory(*this);
        else if (!HasWindow() && !m_promo.empty())
            UpdateOn(controller, IPromoEvents::Get().GetNotifySignal());
    }
    bool UpdateTime(OverlayController&) override { return true; }
    int64_t GetTime() const override
    {
        // A window counts down to its own end, which is 0 if only a beginning is set. Only a promo
        // without a window takes the event's end.
        return HasWindow() || m_promo.empty() ? m_end : EndOf(IPromoEvents::Get().GetCurrentEvent(m_promo));
    }

    std::string m_promo;
    std::vector<int> m_types; // empty: all
    int64_t m_begin = 0;
    int64_t m_end = 0;
};

// The names don't always follow the types: farmableBuildingText makes the gift building's timer
// and thTimer the crusade's. Change a string only together with whatever looks it up.
constexpr OverlayKind c_kinds[] = {
    OverlayKind::Of<TavernOverlayFactory>("tavern"),
    OverlayKind::Of<TavernUpgradeHeroOverlayFactory>("tavernUpgradeHero"),
    OverlayKind::Of<ClanhallFullOverlayFactory>("clanhallFull"),
    OverlayKind::Of<RelicCreateOverlayFactory>("relicCreate"),
    OverlayKind::Of<RelicUpgradeOverlayFactory>("relicUpgrade"),
    OverlayKind::Of<ArtifactCreateOverlayFactory>("artefactCreate"),
    OverlayKind::Of<ResearchOverlayFactory>("research"),
    OverlayKind::Of<JewelerOverlayFactory>("jeweler"),
    OverlayKind::Of<ArsenalTextOverlayFactory>("arsenalText"),
    OverlayKind::Of<TopEventTimerOverlayFactory>("topEventTimer"),
    OverlayKind::Of<TopEventChestOverlayFactory>("topEventChest"),
    OverlayKind::Of<CitadelTimerOverlayFactory>("citadelTimer"),
    OverlayKind::Of<GiftBuildingOverlayTextFactory>("farmableBuildingText"),
    OverlayKind::Of<CrusadeTimerOverlayFactory>("thTimer"),
    OverlayKind::Of<TextConstantOverlayFactory>("textConstant"),
};
} // namespace

OverlayKinds TextOverlayKinds()
{
    return c_kinds;
}
