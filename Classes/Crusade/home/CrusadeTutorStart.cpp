/*
 * Plays the short scene in which the crusade's ship arrives at the home map's port. CanBeShown
 * allows it once per run, for an active crusade and a high enough town hall. Show then puts a
 * chain of timers on the map, which move the view, ring the bell and tell the tutorial how far
 * things are, and returns a window that removes itself.
 */
#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "common/ccb/CCBElement.h"
#include "common/utils/SoundHelper.h"
#include "engine/action/Actions.h"
#include "game_logic/controller/GameController.h"
#include "map_layers/home/HomeMapLayer.h"
#include "promo_actions/InfoWindowAction.h"

namespace
{
constexpr const char* c_startShown = "CrusadeStartShown";

/// Leaves as soon as it is there.
class SelfRemovingWindow final : public CCBLayer
{
    void OnAdded() override { runAction(engine::RemoveSelf::create()); }
};

void ShowPort()
{
    HomeMapLayer* map = gc()->GetHomeMapLayer();
    // Goes four fifths of the way from the smallest to the largest scale: limits of 0.5 and 2 give
    // 1.7.
    map->LookAtIsoAndZoomAction(Crusade::c_port, 0.8f * map->maxScale() + 0.2f * map->minScale(), 1);
    // Marked only once the view moves, not in Show, so a scene cut off before that can be shown
    // again.
    Crusade::SetBoolUserSetting(c_startShown, true);
}

bool CanBeShown()
{
    const CrusadeManager& crusade = Voyage();
    bool wasShown = false;
    Crusade::GetBoolUserSetting(c_startShown, wasShown);
    return !wasShown && crusade.IsActive() && crusade.CheckTHLevel();
}

/// The ship comes in while the player looks on. What follows waits for nobody.
CCBLayer* Show()
{
    HomeMapLayer* map = gc()->GetHomeMapLayer();
    if (!map)
        return nullptr;
    const auto tell = [](CrusadeTutorAction action) { return [action](float) { Voyage().CallCrusadeTutor(action); }; };
    const auto ring = [](float) { SoundHelper::GetDension()->PlaySoundForce("sound/crusade/bell.mp3"); };
    // Called at once with a dummy elapsed time; the other messages wait on the map's timers.
    tell(CrusadeTutorAction::StartWindowShown)(0);
    map->scheduleOnce([](float) { ShowPort(); }, 0.5f, "SP");
    map->scheduleOnce(tell(CrusadeTutorAction::StartPortAnim), 1.5f, "PPA");
    map->scheduleOnce(ring, 3, "sound1");
    map->scheduleOnce(ring, 3.3f, "sound2");
    map->scheduleOnce(tell(CrusadeTutorAction::StartWindowDone), 5.5f, "SATP");
    return engine::make<SelfRemovingWindow>();
}
} // namespace

GREETING("CrusadeStart", {CanBeShown, Show});
