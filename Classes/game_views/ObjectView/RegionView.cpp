/*
 * Shows a flag whose clip depends on whether the region can be cleared. UpdateState throws the old
 * flag away and builds a new one from the manager's verdict, so a region may also end up with
 * none. The flag belongs to the node tree as a child of this view, and m_flag is a bare pointer
 * that is null when there is no flag.
 */
#include "game_views/ObjectView/RegionView.h"

#include "engine/action/Actions.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_views/ObjectView/ObjectViewFactory.h"

using namespace engine;

namespace
{
/// Null for a region without a flag.
const char* FlagOf(const BuildingInfo& region)
{
    if (!region.IsCompleted())
        return nullptr;
    const auto verdict = Buildings().CanCleanRegion(region);
    // Verdicts other than these two give no flag.
    return verdict == BuildingManager::CleanNow           ? "Unlocked"
           : verdict == BuildingManager::CleanAtNextLevel ? "Locked"
                                                          : nullptr;
}
} // namespace

RegionView* RegionView::create(const GameBuilding& building)
{
    LoadAtlasForBuilding(GameBuildingHelpers::GetBuildingType(building));
    return MakeView<RegionView>();
}

void RegionView::UpdateState(const GameObject& object)
{
    // The cast to GameBuilding below depends on this test.
    if (object.GetType() != GameObject::Type::Building)
        return;
    // The pointer is cleared together with the removal, which may destroy the flag. Otherwise an
    // early return below would leave it dangling.
    if (m_flag)
        std::exchange(m_flag, nullptr)->removeFromParent();

    const char* clip = FlagOf(static_cast<const GameBuilding&>(object).GetBuildingInfo());
    RSX::FlatPlayer* flag = clip ? RSX::FlatPlayer::Create("rsx/buildings/RegionFlags.rsaf", clip) : nullptr;
    if (!flag)
        return;
    flag->PlayCurrentAnimation(RSX::Player::Looped, 0);
    addChild(m_flag = flag);
}

void RegionView::AnimateClick()
{
    if (!m_flag)
        return;
    // A second click may come in mid-swell, at a scale of 1.05 for instance. ScaleBy multiplies
    // the current scale, so without the reset to 1 the flag would grow with repeated clicks.
    m_flag->stopAllActions();
    m_flag->setScale(1);
    Action* swell = ScaleBy::create(0.1f, 1.1f);
    m_flag->runAction(Sequence::create(swell, swell->reverse()));
}

void RegionView::PauseAnim()
{
    QX_ASSERT(false, "RegionView::PauseAnim not implemented");
}

void RegionView::ResumeAnim()
{
    QX_ASSERT(false, "RegionView::ResumeAnim not implemented");
}

void RegionView::SetPlaybackSpeed(float)
{
    QX_ASSERT(false, "RegionView::SetPlaybackSpeed not implemented");
}
