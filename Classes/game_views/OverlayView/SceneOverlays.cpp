/*
 * Makes the views that float over objects in battles, in the editor and on visits, and the two
 * factories that act as a fallback over objects. The battle view polls its object's health on each
 * update. The editor's bubble is switched between its two sets of buttons by Select and passes
 * taps to a listener. The visit view adds a marker to the perks building and waits for a signal to
 * fill in the numbers. The views keep references to the object or listener they are given, so
 * these must outlive them.
 */
#include "game_views/OverlayView/SceneOverlays.h"

#include "common/utils/scene/LabelUtils.h"
#include "engine/text/Label.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/perks/PerksInfo.h"
#include "game_logic/perks/PerksLib.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/village/BuildingTypes.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "game_views/OverlayView/HomeOverlay.h"
#include "game_views/OverlayView/OverlayKinds.h"
#include "game_views/OverlayView/OverlayParts.h"
#include "game_views/effects/ObjectBars.h"
#include "game_views/effects/ViewEffects.h"

#include "schemas/buildings_generated.h"

using namespace engine;
using namespace OverlayParts;
using Lib::Buildings::Class;

namespace
{
// The type is checked first because the class lookup takes the id of a building type, and a unit's
// id would mean something else there.
bool IsScenery(const GameObject& object)
{
    return object.GetType() == GameObject::Type::Building &&
           GameBuildingHelpers::BuildingTypeHasOneOfClasses(object.GetTypeId(),
                                                            {Class::Nature, Class::Background, Class::Region});
}

/// Shows over every object, whenever nothing more important does.
class SceneOverlayFactory : public IOverlayFactory
{
    bool CheckAddition(const OverlayController&) const override { return true; }
    bool IsVisible(const OverlayController&) const override { return true; }
};

// Accepts every object, but create returns null for scenery, so such objects end up without a
// view.
class BattleOverlayFactoryDeprecated final : public SceneOverlayFactory
{
    Node* CreateOverlay(const OverlayController& controller, const GameObjectView&) override
    {
        return BattleOverlayGameObjectView::create(controller.GetObject());
    }
};

class HomeOverlayFactoryDeprecated final : public SceneOverlayFactory
{
    Node* CreateOverlay(const OverlayController& controller, const GameObjectView&) override
    {
        const GameObject& object = controller.GetObject();
        // Besides scenery, buildings with type ids from c_firstLandmark upward get no view; the id
        // is compared for buildings alone.
        if (IsScenery(object) ||
            (object.GetType() == GameObject::Type::Building && object.GetTypeId() >= BuildingTypes::c_firstLandmark))
            return nullptr;
        return MakeView<HomeOverlayGameObjectView>(object, controller.IsSelected());
    }
};

constexpr OverlayKind c_kinds[] = {
    OverlayKind::Of<HomeOverlayFactoryDeprecated>("homeDeprecated"),
    OverlayKind::Of<BattleOverlayFactoryDeprecated>("battleDeprecated"),
};
} // namespace

OverlayKinds SceneOverlayKinds()
{
    return c_kinds;
}

// In battles

BattleOverlayGameObjectView* BattleOverlayGameObjectView::create(const GameObject& object)
{
    return IsScenery(object) ? nullptr : MakeView<BattleOverlayGameObjectView>(object);
}

// Keeps a reference to the object and reads it on every update, so the view has to go before the
// object does.
BattleOverlayGameObjectView::BattleOverlayGameObjectView(const GameObject& object)
    : m_object(object),
      m_healthBar(GameObjectHealthProgress::create(object.GetType(), object.GetTypeId()))
{
    m_healthBar->setVisible(false);
    addChild(m_healthBar, 1);
    // Tint and opacity set on this view reach the health bar through these two switches.
    setCascadeColor(true);
    setCascadeOpacity(true);
    scheduleUpdate();
}

Node* BattleOverlayGameObjectView::CollectReward(int resourceId, int amount)
{
    return CreateLootPopup(resourceId, amount);
}

void BattleOverlayGameObjectView::update(float)
{
    // At health 0 the whole view disappears, bar included.
    setVisible(m_object.GetHealth() > 0);
    // An unhurt object at 100 of 100 is skipped, so its bar stays hidden. Once the bar is visible
    // it is updated even at full health, so that healing is drawn to the end.
    if (m_healthBar->isVisible() || m_object.GetHealth() < m_object.GetMaxHealth())
        m_healthBar->SetProgress(m_object.GetHealth(), m_object.GetMaxHealth());
}

// In the editor

EditOverlayGameObjectView* EditOverlayGameObjectView::create(IEditOverlayListener* listener)
{
    // The constructor takes a reference, so a null listener has to be turned away before it.
    return listener ? MakeView<EditOverlayGameObjectView>(*listener) : nullptr;
}

// The members are initialized in the order of their declaration, and m_bubble must come first
// because the stash button and the caption are added to it. The buttons capture the listener by
// reference.
EditOverlayGameObjectView::EditOverlayGameObjectView(IEditOverlayListener& listener)
    : m_bubble(AddBubble(*this, {.top = 95})),
      m_stash(AddButton(*m_bubble, "no.png", {0.5f, 0}, [&listener] { listener.RemoveBuilding(); })),
      m_confirm(Node::create()),
      m_caption(AddLabel(*m_bubble, " ", 24))
{
    // The anchors put the two buttons side by side: yes ends at the origin with its right edge, no
    // begins there with its left.
    AddButton(*m_confirm, "yes.png", {1, 0}, [&listener] { listener.BuildTempBuilding(); })->setName("m_buttonYes");
    AddButton(*m_confirm, "no.png", {0, 0}, [&listener] { listener.RemoveTempBuilding(); })->setName("m_buttonNo");
    m_stash->setName("m_buttonStash");
    // Yes and no hang on a node of their own, so Select can show or hide both with one call.
    m_bubble->addChild(m_confirm);
    m_caption->setAnchor({0.5f, 0.5f});
    m_caption->setPositionY(-14);
    Hide();
}

void EditOverlayGameObjectView::Select(bool fromStash)
{
    m_bubble->setVisible(true);
    // Exactly one of the two sets shows: yes and no for a building from the stash, otherwise the
    // stash button.
    m_confirm->setVisible(fromStash);
    m_stash->setVisible(!fromStash);
    UpdateLabel(m_caption, tr(fromStash ? "T_POP_STASH" : "T_STASH_BUILDING"));
}

void EditOverlayGameObjectView::Hide()
{
    m_bubble->setVisible(false);
}

// On visits

VisitOverlayGameObjectView* VisitOverlayGameObjectView::create(const GameObject& object, const GameObjectView& mainView)
{
    if (object.GetType() != GameObject::Type::Building)
        return nullptr;
    auto* view = MakeView<VisitOverlayGameObjectView>();
    // The cast relies on the type check above. A view 200 high gets its marker at 175; an
    // unfinished perks building gets an empty view.
    if (object.GetTypeId() == c_perksBuildingType && static_cast<const GameBuilding&>(object).IsBuilt())
        view->AddMarker(mainView.GetSize().height - 25);
    return view;
}

void VisitOverlayGameObjectView::AddMarker(float y)
{
    Node* marker =
        AddButton(*this, "other_village_perk_marker.png", {0.5f, 0.5f}, [] { Perks().GetPerksCompareSignal().Call(); });
    marker->setPositionY(y);
    // The picture's size is copied before the content grows, because the label's place and the new
    // height are both measured from it.
    const Size picture = marker->contentSize();
    m_perkLabel = AddLabel(*marker, " ", 20, {255, 255, 255, 255});
    m_perkLabel->setPosition(picture.width / 2, picture.height);
    // The node's size takes in the label on top: a picture 60 high with a label of 24 makes 84.
    marker->setContentSize({picture.width, picture.height + m_perkLabel->contentSize().height});
    // The callback uses this, and the scoped connection is a member, so it ends together with the
    // view.
    m_perksConnection = Perks().GetPerksInfoSignal().Connect([this](const auto& perks) { UpdatePerkInfo(perks); });
}

void VisitOverlayGameObjectView::UpdatePerkInfo(const std::shared_ptr<PerksInfo>& perks)
{
    // Without data the label stays blank and the connection stays open for a later call.
    if (!perks)
        return;
    // Reads as done out of total, for example "12/40".
    UpdateLabel(m_perkLabel,
                std::to_string(perks->GetFarmedTaskCount()) + "/" + std::to_string(PerksTable().GetPerkTaskCount()));
    m_perksConnection.Disconnect(); // the host's come first; others are for a window that compares
}
