/*
 * Draws a building's name and picture, with stat bars for an ordinary upgrade or sparks for an
 * event level that has risen. Both setters begin with SetName, whose result of at least 1 is the
 * level to use from then on. SetEventBuilding stores the level in m_shownEventLevel, and
 * UpdateEventBuilding measures later levels against it, so the setter has to come first.
 */
#include "dialogs/vorlaith/upgrade/UpgradeDialogObject.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/info/ObjectStats.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GuiBuildingView.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventUpsaleDialog.h"

#include <algorithm>

using namespace engine;

CCB_CLASS(UpgradeDialogObject);

void UpgradeDialogObject::SetBuilding(int typeId, int level)
{
    level = SetName(typeId, level);
    const Stats stats = BuildingStats(typeId, level, true);
    if (!QX_ASSERT(!stats.empty(), "UpgradeDialogObject::SetBuilding: lib building not found type(%d), level(%d)",
                   typeId, level))
        return;
    // Level 3 is pictured as level 4. Where the table has no further row, the present look stays.
    SetBuildingView(typeId, BuildingTable().GetBuildingLevel(typeId, level + 1) ? level + 1 : level);

    // In the middle of the block's height, and no higher than it.
    const float room = m_nodeProgressHolder->parent()->contentSize().height;
    const float height = StackStatBars(m_nodeProgressHolder.GetNode(), stats);
    // With room for 200, bars 250 high are scaled by 0.8 and start at 200. Bars 100 high keep
    // their scale and start at 150, which leaves 50 above and below.
    m_nodeProgressHolder->setScale(height > room ? room / height : 1);
    m_nodeProgressHolder->setPositionY((room + std::min(height, room)) / 2);
}

void UpgradeDialogObject::SetEventBuilding(int typeId, int level)
{
    m_shownEventLevel = SetName(typeId, level);
    SetBuildingView(typeId, m_shownEventLevel);
}

void UpgradeDialogObject::UpdateEventBuilding(int level)
{
    if (!QX_ASSERT(level > 0, "UpgradeDialogObject::UpdateEventBuilding: level(%d) < 1", level))
        level = 1;
    const TopEventManager& event = TopEvent();
    // Several levels may share one look, and then the picture is left alone. It is replaced before
    // the sparks are added, since replacing it empties the node that holds both.
    if (event.GetVisibleBuildingLevel(level) != event.GetVisibleBuildingLevel(m_shownEventLevel))
        SetBuildingView(event.GetEventBuildingId(), level);
    if (level <= m_shownEventLevel)
        return;
    if (event.GetTopEventInfo().upSaleBillingId != 0)
        scheduleOnce([](float) { TopEventUpsaleDialog::Show(); }, 0.5f, "TEUDS");
    // The difference must be taken before the stored level moves on.
    PlayLevelUp(level - m_shownEventLevel);
    m_shownEventLevel = level;
}

/// Returns the level that can be shown.
int UpgradeDialogObject::SetName(int typeId, int level)
{
    UpdateLabel(m_labelBuildingName, TextFor("T_BUILDING_", typeId), c_objectTitleConfig);
    // The assertion doesn't stop the work: a level of 0 or below is shown as 1.
    QX_ASSERT(level > 0, "UpgradeDialogObject::SetBuilding: building id(%d) withs level(%d) < 1", typeId, level);
    return std::max(level, 1);
}

void UpgradeDialogObject::SetBuildingView(int typeId, int level)
{
    constexpr float c_mostEnlarged = 1.75f; // a wall or a trap would be lost at its size on the map
    m_nodeForIcon->removeAllChildren();
    GuiBuildingView* view = CompositeViewFactory::CreateForGUI(typeId, level, m_nodeForIcon.GetNode(), false);
    // This only limits. At a resolution scale of 1, a view scaled by 3 is cut to 1.75 and one
    // scaled by 1.2 is left as it is.
    view->setScale(std::min(view->scaleX(), c_mostEnlarged * utils::GetResolutionScale()));
}

void UpgradeDialogObject::PlayLevelUp(int levels)
{
    constexpr int c_leap = 5;
    RSX::FlatPlayer* sparks = RSX::FlatPlayer::Create("rsx/anims/Acceleration.rsaf", "Symbol1");
    if (!sparks)
        return;
    // A rise from 3 to 8 is five levels at once and gets the special colours; from 3 to 7 keeps
    // the usual ones.
    if (levels >= c_leap)
        sparks->setColors(255, {255, 180, 180}, {120, 120, 120, 0});
    const Size& room = m_nodeForIcon->contentSize();
    sparks->setPosition(room.width / 2, room.height * GuiBuildingView::c_defaultBasePosY);
    sparks->setScale(1.9f * utils::GetResolutionScale());
    m_nodeForIcon->addChild(sparks);
    sparks->PlayCurrentAnimation(RSX::Player::OnceThenRemove, 0);
}
