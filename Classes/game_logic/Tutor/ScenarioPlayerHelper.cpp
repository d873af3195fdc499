/*
 * Plays a fixed scenario that leads the player by two looping pointers, one after the other, from
 * the GUI layer into the shop.
 */
#include "game_logic/Tutor/ScenarioPlayerHelper.h"

#include "common/utils/JsonHelper.h"
#include "game_logic/Tutor/TutorialManager.h"

#include <rapidjson/document.h>

void ScenarioPlayerHelper::PingShopDecorButton()
{
    // Parents are alternatives: event 4, when done, starts both 5 and 6, and whichever is done
    // first, the page closing or the tab opening, starts 7, which stops the second pointer and
    // leads to the finish. Event 1 names the start event by -1, which is EventBase::c_startId.
    constexpr const char* c_scenario = R"({"events": [
        {"type": "start"},
        {"id": 1, "parents": [-1], "type": "rsx", "name": "bubblePointer", "loop": true,
         "rsx": "rsx/anims/tutor_bubble_animation.rsaf", "animation": "Anim2",
         "window": "GuiLayer", "control": "m_newBuildingsCount", "offsetX": -19, "offsetY": 1},
        {"id": 2, "parents": [1], "type": "wnd_open", "name": "Shop2PageMain"},
        {"id": 3, "parents": [2], "type": "rsx_stop", "name": "bubblePointer"},
        {"id": 4, "parents": [3], "type": "rsx", "name": "bubblePointer2", "loop": true,
         "rsx": "rsx/anims/tutor_bubble_animation.rsaf", "animation": "Anim2",
         "window": "Shop2PageMain", "control": "m_nodeDecors", "offsetX": 116, "offsetY": 129},
        {"id": 5, "parents": [4], "type": "wnd_close", "name": "Shop2PageMain"},
        {"id": 6, "parents": [4], "type": "wnd_open", "name": "ShopDialogTab"},
        {"id": 7, "parents": [5, 6], "type": "rsx_stop", "name": "bubblePointer2"},
        {"id": -2, "parents": [7], "type": "finish"}]})";
    Tutorial().GetHelperPlayer().PlayScenario(tutor::Scenario::FromJson(JsonHelper::FromString(c_scenario)));
}
