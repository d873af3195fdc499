/*
 * Offers to clear a region for resources or, at once, for premium currency, next to a picture of
 * the place taken from the live home map. Show fills in the terms before it pushes the window; the
 * picture is drawn when the window starts. In between and later, the region is known by its server
 * id and looked up anew for each use.
 */
#include "dialogs/vorlaith/menus/CleanDialog.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "engine/render/RenderTarget.h"
#include "engine/scene/Director.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "map_layers/home/HomeMapLayer.h"
#include "utils/TimeFormat.h"

using namespace engine;

CCB_CLASS(CleanDialog);

ClearingTerms::ClearingTerms(const GameBuilding& region)
{
    // The three fields are handed over to be filled in by the shop.
    Shop().GetCleanRegionResources(&region, cost, price, seconds);
}

void CleanDialog::Show(const GameBuilding& region)
{
    auto* dialog = Dialogs().Create<CleanDialog>("clean_dialog.ccbi");
    if (!dialog)
        return;
    dialog->SetRegion(region);
    Dialogs().PushDialog(dialog, DialogAction::CloseCurrent);
}

void CleanDialog::OnLoaded()
{
    UpdateLabel(m_labelCleanTitle, tr("T_CLEAR_REGION_TITLE"));
    m_labelClean->setString(tr("T_CLEAR_REGION_FREE"));
    m_labelCleanInstant->setString(tr("T_CLEAR_REGION_GEMS"));
    // As children of the buttons, the costs move and scale along with them.
    Reparent(m_nodeCleanCost, m_buttonClean);
    Reparent(m_nodeCleanCostInstant, m_buttonCleanInstant);
}

void CleanDialog::SetRegion(const GameBuilding& region)
{
    // The id is kept instead of the reference, because the region may vanish while the window is
    // open.
    m_regionId = region.GetServerId();
    const ClearingTerms terms(region);
    const auto show = [](Node* place, const ResourceMap& cost) {
        CostGuiHelper{.m_node = place, .m_cost = &cost, .m_available = PlayerResources()}.FitIntoNode();
    };
    show(m_nodeCleanCost.GetNode(), terms.cost);
    show(m_nodeCleanCostInstant.GetNode(), {{c_resourceStarMoney, terms.price}});
    m_labelTimeClean->setString(utils::timeFormat::formatTime(terms.seconds));
    m_labelTimeCleanInstant->setString(utils::timeFormat::formatTime(0));
}

const GameBuilding* CleanDialog::FindRegion() const
{
    return gc()->GetHomeMap()->GetBuildingByServerId(m_regionId);
}

void CleanDialog::AddRenderedMap()
{
    HomeMapLayer* layer = gc()->GetHomeMapLayer();
    const GameBuilding* region = FindRegion();
    const Size size = m_nodeImageHolder->contentSize();
    RenderTarget* picture = layer && region ? RenderTarget::create(int(size.width), int(size.height)) : nullptr;
    if (!picture)
        return;
    // This works on the map that the player sees, not on a copy. The view's position is read after
    // the map has been centred, since moving the map changes it.
    layer->ExecuteSelection(region);
    layer->HideBound();
    layer->LookAtIso(region->GetFootprint().center());
    const GameObjectView* view = layer->GetObjectView(region);
    if (!view)
        return;

    // Around the region, but never beyond the screen: the map may end there.
    Director& director = Director::instance();
    const Rect window({}, director.winSize());
    const Vec2 half(size.width / 2, size.height / 2);
    const Vec2 corner = view->toWorld({}) - half;
    // `room` is how far the picture can shift inside the window. With a window of 1000 and a
    // picture of 400 it is 600, so 750 becomes 600 and -30 becomes 0. For a picture wider than the
    // window it is negative; min and max then keep the bounds in the order that std::clamp
    // requires.
    const auto within = [](float value, float room) {
        return std::clamp(value, std::min(0.f, room), std::max(0.f, room));
    };
    picture->setVirtualViewport(
        {within(corner.x, window.width - size.width), within(corner.y, window.height - size.height)}, window, window);
    // What is visited between begin and end is drawn into the picture instead of onto the screen.
    picture->beginWithClear(0, 0, 0, 1);
    layer->visit(director.renderer(), Mat4::Identity, TransformDirty);
    picture->end();
    m_nodeImageHolder->addChild(picture);
}

void CleanDialog::OnClean()
{
    Clean(false);
}

void CleanDialog::OnCleanInstant()
{
    Clean(true);
}

void CleanDialog::Clean(bool instant)
{
    Close(); // first: what the player lacks is offered in a window of its own
    // Does nothing when the region has gone in the meantime.
    if (const GameBuilding* region = FindRegion())
        Buildings().CleanRegion(region, instant);
}

void CleanDialog::OnCloseInternal()
{
    if (HomeMapLayer* layer = gc()->GetHomeMapLayer())
        layer->CleanTempObject();
}
