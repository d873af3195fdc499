/*
 * Decides which objects of the village get a bubble, when it shows and what a tap on it does. In
 * each factory CheckAddition picks the objects, IsVisible tests the present state of the game, and
 * CreateOverlay builds the node with its tap action. Where visibility can change, OnAdded names
 * the signals after which it has to be tested again. The factories keep no data about single
 * objects, so they ask the managers afresh each time. The table at the end gives each factory the
 * name it is known by.
 */
#include "Crusade/CrusadeManager.h"
#include "ads/AdController.h"
#include "common/engine_extras/TouchableSprite/TouchHandler.h"
#include "common/utils/JsonHelper.h"
#include "dialogs/vorlaith/mail/PromoRewardDialog.h"
#include "dialogs/vorlaith/shop/SpecialOfferDialog.h"
#include "engine/render/Sprite.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/player/GiftBuildingsManager.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/treasures/ChestManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "game_views/OverlayView/OverlayKinds.h"
#include "game_views/OverlayView/OverlayParts.h"
#include "game_views/OverlayView/RoundOverlay.h"
#include "utils/ResourceSprites.h"

#include "schemas/buildings_generated.h"

using namespace engine;
using namespace BuildingOverlayHelper;
using namespace OverlayParts;
using Lib::Buildings::Class;

namespace
{
bool IsUnit(const OverlayController& controller, int typeId)
{
    // Both tests are needed: a building whose type id has the same number must not pass.
    return controller.GetObject().GetType() == GameObject::Type::Unit && controller.GetObject().GetTypeId() == typeId;
}

Node* ResourceIcon(int resourceId)
{
    return getResourceSprite(resourceId, ResourceSpriteSize::Medium);
}

std::function<void()> Selecting(const OverlayController& controller)
{
    // The id is copied, so the tap action doesn't depend on the controller still being there.
    return [id = controller.GetObject().GetServerId()] { SelectBuilding(id); };
}

// What mines and farms have produced

class ResourceOverlayFactory : public RoundOverlay
{
public:
    explicit ResourceOverlayFactory(const JsonValue& params) : RoundOverlay(params)
    {
        // Member defaults are set before the constructor's body runs, so a value read here
        // replaces the 200.
        JsonHelper::ReadInt(params, "fill", m_fill);
    }

protected:
    static const Lib::Buildings::ResourceProduction* ProductionOf(const OverlayController& controller)
    {
        // Null for units and for buildings that produce nothing. It is looked up at each call
        // because the production depends on the level, which an upgrade changes.
        const GameObject& object = controller.GetObject();
        return object.GetType() == GameObject::Type::Building
                   ? BuildingManager::GetResourceProduction(object.GetTypeId(), object.GetLevel())
                   : nullptr;
    }

    bool CheckAddition(const OverlayController& controller) const override
    {
        const auto* production = ProductionOf(controller);
        return production && IsBasicResource(production->resource());
    }

    bool IsVisible(const OverlayController& controller) const override
    {
        const auto* production = ProductionOf(controller);
        // With a capacity of 500 and a fill of 10 the bubble shows from a volume of 50. The
        // product is taken in 64 bits, since a capacity of 30 million times 100 would not fit in
        // 32; the division rounds down.
        return production &&
               GetBuilding(controller).GetBuildingInfo().GetVolume() >= int64_t(production->capacity()) * m_fill / 100;
    }

    void OnAdded(OverlayController& controller) override
    {
        // The signal covers the moment of collecting, when the volume drops at once. The slow
        // filling is left to UpdateTime, for which the factory has to be registered in the next
        // line.
        UpdateOn(controller, gc()->GetResourceCollectedSignal());
        controller.AddUpdatableFactory(*this);
    }

    /// Mines fill, and stores grow, without a signal.
    bool UpdateTime(OverlayController&) override { return true; }

    Node* CreateOverlay(const OverlayController& controller, const GameObjectView&) override
    {
        // Used without a null test: CheckAddition and IsVisible both refuse objects without
        // production, so this must not be called for an object that failed them.
        const int resource = ProductionOf(controller)->resource();
        // The tap collects by server id and doesn't select the building.
        Node* bubble = CreateBubble(ResourceIcon(resource), [id = controller.GetObject().GetServerId()] {
            gc()->CollectResourceFromBuilding(id);
        });
        if (tutor::Enabled())
        {
            // The tutorial finds the bubble by this name, such as ResourceBubbleCoin for resource
            // 1. Whatever is neither 1 nor 2 counts as sand, so a further basic resource would
            // need its own name here.
            const std::string name = resource == 1 ? "Coin" : resource == 2 ? "Bread" : "Sand";
            AddTutorAnchor(*bubble, "ResourceBubble" + name)->setPosition(GetIconPoint(*bubble));
        }
        return bubble;
    }

private:
    int m_fill = 200; // percent of the capacity from which the bubble shows
};

/// The bubble over a building whose resource has no room in the stores.
struct ResourceFullOverlayFactory final : ResourceOverlayFactory
{
    using ResourceOverlayFactory::ResourceOverlayFactory;
    bool IsVisible(const OverlayController& controller) const override
    {
        // The base test goes first, as it also makes sure that ProductionOf isn't null below.
        if (!ResourceOverlayFactory::IsVisible(controller))
            return false;
        const int resource = ProductionOf(controller)->resource();
        // A store that is exactly full already counts as having no room.
        return gc()->GetGameInfo().GetResource(resource) >= Buildings().GetMaxResource(resource);
    }
    void OnAdded(OverlayController& controller) override
    {
        ResourceOverlayFactory::OnAdded(controller);
        // Spending makes room in the stores without anything being collected, so this bubble must
        // follow changes of the resources too.
        UpdateOn(controller, Resources().GetResourceChangedConnection());
    }
};

// Premium currency for a video or an offer

/// Leads to the ruby chest. The chest's view signal also tells of every change of the ads.
struct RubyOverlay : RoundOverlay
{
    using RoundOverlay::RoundOverlay;
    Node* CreateRubyBubble(Ad::Placement placement, int chestId)
    {
        return CreateBubble(ResourceIcon(c_resourceStarMoney), [=] {
            // The placement is set before the building is selected, so that what the selection
            // opens already finds it.
            Ad::Controller()->SetRubyPlacement(placement);
            SelectBuilding(chestId);
        });
    }
};

struct RubyChestOverlayFactory final : RubyOverlay
{
    using RubyOverlay::RubyOverlay;
    bool CheckAddition(const OverlayController& controller) const override
    {
        return HasClass(controller, {Class::RubyChest});
    }
    bool IsVisible(const OverlayController&) const override
    {
        return Sl::Get<ChestManager>()->IsRubyChestVisible(true);
    }
    void OnAdded(OverlayController& controller) override
    {
        UpdateOn(controller, Sl::Get<ChestManager>()->GetUpdateViewSignal());
    }
    Node* CreateOverlay(const OverlayController& controller, const GameObjectView&) override
    {
        // The chest is the object itself here, so its own id is what the tap selects.
        return CreateRubyBubble(Ad::Placement::RubyChest, controller.GetObject().GetServerId());
    }
};

struct RubyCitizenOverlayFactory final : RubyOverlay
{
    using RubyOverlay::RubyOverlay;
    bool CheckAddition(const OverlayController& controller) const override
    {
        return IsUnit(controller, HomeMapController::c_rubyCitizen);
    }
    bool IsVisible(const OverlayController&) const override
    {
        // The ads must allow the citizen as well as the chest being available, so this bubble can
        // be missing while the one over the chest shows.
        return Ad::Controller()->IsRubyCitizenEnabled() && Sl::Get<ChestManager>()->IsRubyChestVisible(false);
    }
    void OnAdded(OverlayController& controller) override
    {
        UpdateOn(controller, Sl::Get<ChestManager>()->GetUpdateViewSignal());
    }
    Node* CreateOverlay(const OverlayController&, const GameObjectView&) override
    {
        // Logged when the bubble is built, not when it is tapped; each new build counts as another
        // impression.
        Ad::Controller()->SendLog(Ad::Log::Impression, Ad::Format::RewardedVideo, "ruby_bubble");
        // The tap has to lead to the chest and not to the citizen, so the landmark's id is passed
        // instead of the unit's own.
        return CreateRubyBubble(Ad::Placement::RubyBubble, HomeMapController::c_landmarkId);
    }
};

struct SpecialOfferOverlayFactory final : RoundOverlay
{
    using RoundOverlay::RoundOverlay;
    bool CheckAddition(const OverlayController& controller) const override
    {
        return IsUnit(controller, HomeMapController::c_offerCitizen);
    }
    // The citizen's presence is the only condition. No signal is needed, and the bubble lasts as
    // long as its unit.
    bool IsVisible(const OverlayController&) const override { return true; }
    Node* CreateOverlay(const OverlayController&, const GameObjectView&) override
    {
        return CreateBubble(ResourceIcon(c_resourceStarMoney), SpecialOfferDialog::Show);
    }
};

// Gifts and events

struct RewardCartOverlayFactory final : IOverlayFactory
{
    bool CheckAddition(const OverlayController& controller) const override
    {
        return HasClass(controller, {Class::RewardCart});
    }
    // Any bundle waiting in the cart is enough; the update signal below covers both filling and
    // emptying it.
    bool IsVisible(const OverlayController&) const override { return !SaleBundles().IsRewardCartEmpty(); }
    void OnAdded(OverlayController& controller) override
    {
        UpdateOn(controller, SaleBundles().GetBundleCartUpdateConnection());
    }
    Node* CreateOverlay(const OverlayController& controller, const GameObjectView&) override
    {
        return CreateButton("marker_resources.png", Selecting(controller));
    }
};

struct GiftBuildingOverlayRoundFactory final : RoundOverlay
{
    using RoundOverlay::RoundOverlay;
    bool CheckAddition(const OverlayController& controller) const override
    {
        return HasClass(controller, {Class::Gift});
    }
    bool IsVisible(const OverlayController& controller) const override
    {
        // The same condition under which GiftBuildingView has state id 1: the event is over and
        // the gift not yet taken. Change both together, or bubble and picture disagree.
        return !Sl::Get<GiftBuildingsManager>()->IsPromoEventActive() &&
               !GiftBuildingsManager::IsBuildingFarmed(&GetBuilding(controller));
    }
    void OnAdded(OverlayController& controller) override
    {
        auto& gifts = *Sl::Get<GiftBuildingsManager>();
        // Each signal covers one half of the condition: the promo signal the event, the farm
        // signal the taking of the gift.
        UpdateOn(controller, gifts.GetFarmSignal(), gifts.GetPromoSignal());
    }
    Node* CreateOverlay(const OverlayController& controller, const GameObjectView&) override
    {
        // Made without an icon, because the gift's picture needs its own size and sits 7 points
        // above the usual place.
        Node* bubble = CreateBubble(
            nullptr, [id = controller.GetObject().GetServerId()] { PromoRewardDialog::ShowGiftBuildingGift(id); });
        if (Node* icon = AddPicture(*bubble, "gift_icon.png", GetIconPoint(*bubble) + Vec2(0, 7)))
            icon->setScale(0.75f);
        return bubble;
    }
};

/// Over the castle; a tap leads to the port.
struct CrusadeTHOverlayFactory final : RoundOverlay
{
    using RoundOverlay::RoundOverlay;
    bool CheckAddition(const OverlayController& controller) const override
    {
        return HasType(controller, BuildingTypes::c_castle);
    }
    // CrusadePortView uses the same test for its state id 0, so outside the tutorial the castle's
    // bubble and an open port go together.
    bool IsVisible(const OverlayController&) const override { return Voyage().IsActive() && Voyage().CheckTHLevel(); }
    void OnAdded(OverlayController& controller) override
    {
        // The castle's level is part of the condition, so an upgrade during the event can bring
        // the bubble up without any news from the event.
        UpdateOn(controller, IPromoEvents::Get().GetNotifySignal(), BuildingManager::GetCastleUpgradedSignal());
    }
    Node* CreateOverlay(const OverlayController&, const GameObjectView&) override
    {
        Node* bubble = CreateBubble(nullptr, [] {
            // The port is looked up at the tap, not when the bubble is made, so its present
            // position counts. Without a port the tap does nothing; of several the first is taken.
            const std::vector<BuildingInfo> ports = Buildings().GetBuildingsOfClass(Class::CrusadePort);
            if (!ports.empty())
                FlyTo(ports.front().GetPos());
        });
        if (Node* icon = AddPicture(*bubble, "marker_crusade.png", GetIconPoint(*bubble)))
            icon->setScale(0.9f);
        return bubble;
    }
};

/// Each trap's charge, while the player has asked to see the traps.
struct ShowTrapsHelperOverlayFactory final : IOverlayFactory
{
    bool CheckAddition(const OverlayController& controller) const override
    {
        return HasClass(controller, {Class::Trap});
    }
    bool IsVisible(const OverlayController&) const override { return Home().IsTrapsOverlayActive(); }
    void OnAdded(OverlayController& controller) override { UpdateOn(controller, Traps().GetUpdateOverlaySignal()); }
    Node* CreateOverlay(const OverlayController& controller, const GameObjectView&) override
    {
        const GameObject& trap = controller.GetObject();
        const int charge = Traps().GetTrapCharge(trap.GetServerId());
        // A charge of 3 plays BubbleCharged3, zero or less plays BubbleEmpty. The clip is chosen
        // only here, so a changed charge shows once the overlay is built anew.
        const std::string clip = charge < 1 ? "BubbleEmpty" : "BubbleCharged" + std::to_string(charge);
        auto* bubble = TouchHandler<RSX::FlatPlayer>::Create();
        // A charge without a clip of that name ends here, and the trap gets no overlay.
        if (!bubble->InitWithAnimation("rsx/bullets/TrapCharges.rsaf", clip))
            return nullptr;
        bubble->PlayCurrentAnimation(RSX::Player::Looped, 0);
        bubble->GetClickedSignal().Connect(Selecting(controller));

        Node* overlay = Node::create();
        overlay->addChild(bubble, 0, clip);
        // The arrow marks a trap that can still be upgraded: its level is below the highest one
        // now available for its type.
        if (trap.GetLevel() < Buildings().GetMaxAvailableBuildingLevel(trap.GetTypeId()))
            AddPicture(*overlay, "ChargeBubbleArrow.png", {20, 26});
        AddRipples(*overlay, {0, 47});
        return overlay;
    }
};

// The factories are local to this place, so a new one can be reached only through a row here. The
// names are written out and don't follow the class names, so renaming a class leaves them as they
// are, while changing a string changes what the overlay is known by.
constexpr OverlayKind c_kinds[] = {
    OverlayKind::Of<ResourceOverlayFactory>("resource"),
    OverlayKind::Of<ResourceFullOverlayFactory>("resourceFull"),
    OverlayKind::Of<RubyChestOverlayFactory>("rubyChest"),
    OverlayKind::Of<RubyCitizenOverlayFactory>("rubyCitizen"),
    OverlayKind::Of<SpecialOfferOverlayFactory>("specialOffer"),
    OverlayKind::Of<RewardCartOverlayFactory>("rewardCart"),
    OverlayKind::Of<GiftBuildingOverlayRoundFactory>("farmableBuildingRound"),
    OverlayKind::Of<CrusadeTHOverlayFactory>("thCrusade"),
    OverlayKind::Of<ShowTrapsHelperOverlayFactory>("showTraps"),
};
} // namespace

OverlayKinds BubbleOverlayKinds()
{
    // The table lives as long as the program, so a result that merely points into it stays valid.
    return c_kinds;
}
