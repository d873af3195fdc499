/*
 * Puts together the view of one map object: the main picture, an optional overlay and underlay,
 * and the aspects that drive them. Create fixes the order of the steps and leaves the overlay and
 * the aspects to the factory for each kind of scene. That factory picks one special aspect by the
 * building's class or type, with resource storage as the fallback. The battle factory also holds
 * what its views share, namely the wall cells, the clan's name and emblem and the battle, so the
 * battle or clan must be set before the views are made.
 */
#include "game_views/CompositeView/CompositeViewFactory.h"

#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/Screen.h"
#include "game_logic/ViewControllers/StorageViewControllers.h"
#include "game_logic/player/BattleInfo.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_views/CompositeView/BuildingAspects.h"
#include "game_views/CompositeView/StorageViewAspect.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "game_views/ObjectView/GuiBuildingView.h"
#include "game_views/ObjectView/ObjectViewFactory.h"
#include "game_views/ObjectView/RSXUnderlayView.h"
#include "game_views/OverlayView/ObjectOverlayAspect.h"
#include "game_views/OverlayView/OverlayManager.h"
#include "haxe/BattleData.h"
#include "haxe/IBattleWrapper.h"
#include "top_event/TopEventManager.h"

#include "schemas/buildings_generated.h"

using GameBuildingHelpers::BuildingHasClass;
using Lib::Buildings::Class;

namespace
{
std::shared_ptr<ObjectOverlayAspect> MakeOverlay(const GameObject& object, const GameObjectView* view,
                                                 OverlayManager::ConstructorKind scene)
{
    return ce::make_component<ObjectOverlayAspect>(object, view, Sl::Get<OverlayManager>()->GetConstructor(scene));
}

template <class Aspect, class... Args>
void AddSpecial(CompositeGameObjectView& view, Args&&... args)
{
    // Registered under the interface, which is the type that the composite view lists, so whoever
    // updates the special aspect needn't know which one it is.
    view.AddComponent<ISpecialViewAspect>(ce::make_component<Aspect>(std::forward<Args>(args)...));
}

/// Nothing for a building that holds no resources.
template <class Controller, class... Args>
void AddStorage(CompositeGameObjectView& view, const GameBuilding& building, const MapLayers& layers,
                const Args&... args)
{
    // The controller's type tells the castle apart, so the flag is true just for the full drop
    // controller. A castle at home gets StorageViewControllerHome and passes false.
    constexpr bool c_isCastle = std::is_same_v<Controller, StorageViewControllerFullDropBattle>;
    const std::shared_ptr<StorageViewAspect> aspect = StorageViewAspect::Create(building, layers, c_isCastle);
    if (!aspect)
        return;
    aspect->SetContoller(std::make_unique<Controller>(building, args...));
    view.AddComponent<ISpecialViewAspect>(aspect);
}

/// What the player's own buildings show at home and in the editor alike.
void AddOwnAspect(CompositeGameObjectView& view, const GameBuilding& building, const MapLayers& layers)
{
    // The first match wins. What is neither trap nor farm is tried as a storage, which adds
    // nothing if the building holds no resources.
    if (BuildingHasClass(building, Class::Trap))
        AddSpecial<TrapHomeViewAspect>(view, building);
    else if (BuildingHasClass(building, Class::Farm))
        AddStorage<FarmViewControllerHome>(view, building, layers);
    else
        AddStorage<StorageViewControllerHome>(view, building, layers);
}
} // namespace

CompositeViewFactory::CompositeViewFactory(std::unique_ptr<ObjectViewFactory> objectViews)
    : m_objectViews(std::move(objectViews))
{
}

CompositeViewFactory::~CompositeViewFactory() = default;

std::shared_ptr<CompositeGameObjectView> CompositeViewFactory::Create(const GameObject& object, const MapLayers& layers)
{
    // Checked before anything is made, so a failure leaves no nodes behind.
    engine::Node* isoNode = layers.GetLayer(MapZOrder::Objects);
    if (!QX_ASSERT(isoNode, "Invalid iso node!"))
        return nullptr;
    const std::shared_ptr<ObjectViewAspect> main = m_objectViews->CreateView(object);
    if (!main)
        return nullptr;

    auto view = std::make_shared<CompositeGameObjectView>();
    // The picture takes on the object's state before it joins the map and before the overlay is
    // made from it.
    main->GetView()->UpdateState(object);
    view->AddComponent(main);
    isoNode->addChild(main->GetView());

    if (const std::shared_ptr<ObjectOverlayAspect> overlay = CreateOverlayView(object, main->GetView()))
    {
        view->AddComponent(overlay);
        layers.GetLayer(MapZOrder::Overlays)->addChild(overlay->GetView());
    }

    if (RSXUnderlayView* underlay = RSXUnderlayView::Create(object))
    {
        underlay->UpdateState(object);
        // The underlay shares the main picture's layer and starts at order -1 to lie beneath it.
        isoNode->addChild(underlay, -1);
        view->AddComponent(ce::make_component<ObjectUnderlayAspect>(underlay));
    }

    // The pictures are components by now, so the aspects can find them through their parent.
    AddComponents(*view, object, layers);
    // Comes last so that it reaches all the nodes added above; one added later would miss its
    // place.
    view->PlaceView(object.GetIsoPos(), object.GetIsoSize(), 0, {});
    return view;
}

GuiBuildingView* CompositeViewFactory::CreateForGUI(int typeId, int level, engine::Node* parent, bool limitScale)
{
    LoadAtlasForBuilding(GameBuildingHelpers::GetBuildingType(typeId));
    const TopEventManager& event = TopEvent();
    // Only the event's building takes its look from the event. For another type at level 5,
    // viewLevel is 1, while the real level 5 is still passed on beside it.
    const int viewLevel = typeId == event.GetEventBuildingId() ? event.GetVisibleBuildingLevel(level) : 1;
    GuiBuildingView* view = GuiBuildingView::Create(typeId, level, viewLevel);
    // The largest float stands for no limit on the scale.
    view->PlaceInNode(parent, level, GuiBuildingView::c_defaultBasePosY,
                      limitScale ? utils::GetResolutionScale() : std::numeric_limits<float>::max());
    return view;
}

// At home

CompositeViewFactoryHome::CompositeViewFactoryHome() : CompositeViewFactory(std::make_unique<ObjectViewFactoryHome>())
{
}

std::shared_ptr<ObjectOverlayAspect> CompositeViewFactoryHome::CreateOverlayView(const GameObject& object,
                                                                                 GameObjectView* view)
{
    return MakeOverlay(object, view, OverlayManager::ConstructorKind::Home);
}

void CompositeViewFactoryHome::AddComponents(CompositeGameObjectView& view, const GameObject& object,
                                             const MapLayers& layers)
{
    const GameBuilding* building = AsBuilding(object);
    if (!building)
        return;
    // This aspect has a slot of its own in the view, so it goes along with the special aspect
    // chosen below.
    view.AddComponent(ce::make_component<AccelerateAspect>(*building));

    // These three classes are special at home alone and are tested before the cases shared with
    // the editor.
    if (BuildingHasClass(*building, Class::RewardCart))
        AddStorage<BundleRewardCartViewController>(view, *building, layers);
    else if (BuildingHasClass(*building, Class::Clanhouse))
        AddSpecial<ClanHouseAspect>(view);
    else if (BuildingHasClass(*building, Class::Arsenal))
        AddSpecial<ArsenalHomeViewAspect>(view);
    else
        AddOwnAspect(view, *building, layers);
}

// In the editor

CompositeViewFactoryTownEdit::CompositeViewFactoryTownEdit()
    : CompositeViewFactory(std::make_unique<ObjectViewFactoryTownEdit>())
{
}

void CompositeViewFactoryTownEdit::AddComponents(CompositeGameObjectView& view, const GameObject& object,
                                                 const MapLayers& layers)
{
    // The home's extra cases don't apply here: a clan house goes through the shared choice like
    // other buildings. Nor do editor views have an overlay, since this factory keeps the base's
    // empty CreateOverlayView.
    if (const GameBuilding* building = AsBuilding(object))
        AddOwnAspect(view, *building, layers);
}

// In other villages

CompositeViewFactoryBattle::CompositeViewFactoryBattle()
    : CompositeViewFactory(std::make_unique<ObjectViewFactoryBattle>())
{
}

void CompositeViewFactoryBattle::SetBattle(const std::shared_ptr<IBattleWrapper>& battle)
{
    m_battle = battle;
    // Without a battle the clan info is left as it is, so what SetClanInfo stored for a visit
    // survives. With one, the defender's alliance replaces it.
    if (battle)
        SetClanInfo(battle->GetInfo().defender.alliance.title, battle->GetInfo().defender.alliance.icon);
}

void CompositeViewFactoryBattle::SetClanInfo(const std::string& title, const std::string& icon)
{
    m_clanTitle = title;
    m_clanIcon = icon;
}

std::shared_ptr<ObjectOverlayAspect> CompositeViewFactoryBattle::CreateOverlayView(const GameObject& object,
                                                                                   GameObjectView* view)
{
    return MakeOverlay(object, view, OverlayManager::ConstructorKind::Battle);
}

void CompositeViewFactoryBattle::AddComponents(CompositeGameObjectView& view, const GameObject& object,
                                               const MapLayers& layers)
{
    if (const GameBuilding* building = AsBuilding(object))
        AddSpecialAspect(view, *building, layers);
    // Loot concerns objects that aren't buildings too, so this stands outside the building check.
    // Visits have no battle and get no loot aspect; neither do missions or walls.
    if (m_battle && m_battle->GetData().type != Battle::BattleType::Mission &&
        object.GetTypeId() != BuildingTypes::c_wall)
        view.AddComponent(ce::make_component<BuildingLootViewController>(object, m_battle->GetEvents()));
}

void CompositeViewFactoryBattle::AddSpecialAspect(CompositeGameObjectView& view, const GameBuilding& building,
                                                  const MapLayers& layers)
{
    // The walls are handed the same set, so each can learn of the others' cells. The factory never
    // empties it, so it gathers the walls of all views made here.
    if (building.IsWall())
        AddSpecial<WallViewAspect>(view, building, m_walls);
    else if (BuildingHasClass(building, Class::Clanhouse))
        AddSpecial<ClanHouseAspect>(view, m_clanTitle, m_clanIcon);
    else if (building.GetTypeId() == BuildingTypes::c_castle)
        AddStorage<StorageViewControllerFullDropBattle>(view, building, layers, m_battle);
    else
        AddStorage<StorageViewControllerBattle>(view, building, layers, m_battle);
}
