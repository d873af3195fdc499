/*
 * Holds the helpers that the crusade's screens share: settings kept per run of the event, tutorial
 * bits, the order of resources, limits for moving a map, the notice that a run is over, and a
 * blink. The setting getters and setters go through PathOf into one branch of the player's
 * settings, so CheckUserSettingsKey can drop the lot at once when another run has begun. The
 * tutorial's bits are kept by the manager and outlast that. SetBlinking and SetUnblinking find
 * each other's work by a shared action tag.
 */
#include "Crusade/CrusadeUtils.h"

#include "Crusade/CrusadeManager.h"
#include "common/RSX/RSXAction.h"
#include "common/RSX/RSXModel.h"
#include "common/ccb/IScriptManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/DisconnectedDialog.h"
#include "engine/action/Actions.h"
#include "engine/scene/Director.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "utils/JsonHelperWrite.h"

#include <algorithm>

namespace Crusade
{
namespace
{
constexpr const char* c_eventKey = "key";
constexpr int c_blinkTag = 711;
constexpr float c_blinkPause = 1;

UserSettingsManager::Path PathOf(const std::string& key)
{
    return {UserSettingKeys::Crusade, key};
}

// The two limits are the positions at which the map's near edge meets the screen's start and its
// far edge meets the screen's end. With screen 1000, from 0 and scale 1, a size of 3000 gives 0
// and -2000, so the map always covers the screen. A size of 600 gives 0 and 400, so it stays
// inside. The limits swap order between these cases, hence min and max.
float ClampAxis(float position, float from, float size, float screen, float scale)
{
    const float first = (scale - 1) * screen / 2 - from * scale;
    const float second = (scale + 1) * screen / 2 - (from + size) * scale;
    return std::clamp(position, std::min(first, second), std::max(first, second));
}
} // namespace

const JVal& GetJsonUserSetting(const std::string& key)
{
    return UserSettings().GetJsonSubSetting(PathOf(key));
}

bool GetIntUserSetting(const std::string& key, int64_t& value)
{
    return JsonHelperWrite::ReadInt(GetJsonUserSetting(key), value);
}

bool GetBoolUserSetting(const std::string& key, bool& value)
{
    return JsonHelperWrite::ReadBool(GetJsonUserSetting(key), value);
}

bool GetStringUserSetting(const std::string& key, std::string& value)
{
    return JsonHelperWrite::ReadString(GetJsonUserSetting(key), value);
}

void SetIntUserSetting(const std::string& key, int64_t value)
{
    UserSettings().SetSubSetting(PathOf(key), value);
}

void SetBoolUserSetting(const std::string& key, bool value)
{
    UserSettings().SetSubSetting(PathOf(key), value);
}

void SetStringUserSetting(const std::string& key, const std::string& value)
{
    UserSettings().SetSubSetting(PathOf(key), value);
}

void SetJsonUserSetting(const std::string& key, const JVal& value)
{
    // The caller's value stays untouched, since what goes to the settings is a copy.
    JVal copy;
    JsonHelperWrite::Copy(copy, value);
    UserSettings().SetSubSetting(PathOf(key), copy);
}

void DeleteUserSetting(const std::string& key)
{
    UserSettings().DeleteSubSetting(PathOf(key));
}

void CheckUserSettingsKey()
{
    const EventScheduleInfo* run = IPromoEvents::Get().GetCurrentEvent(PromoTypes::Crusade);
    if (!run)
        return;
    // The start time names the run. Without a stored key the string stays empty, which never
    // equals a number, so the key is written below.
    const std::string expected = std::to_string(run->start);
    std::string key;
    const bool hasKey = GetStringUserSetting(c_eventKey, key);
    if (key == expected)
        return;
    // Only settings marked with another run's key are dropped. Those without a key are kept and
    // taken over by this run.
    if (hasKey)
        UserSettings().DeleteSetting(UserSettingKeys::Crusade);
    SetStringUserSetting(c_eventKey, expected);
}

bool IsTutorStepCompleted(uint32_t steps)
{
    // True when no asked bit is missing. With state 0x6, steps 0xC leave 0x8, so the answer is
    // false; no steps at all count as completed.
    return (steps & ~Voyage().GetTutorState()) == 0;
}

void SetTutorStepCompleted(uint32_t steps, bool completed)
{
    CrusadeManager& crusade = Voyage();
    crusade.SetTutorState(completed ? crusade.GetTutorState() | steps : crusade.GetTutorState() & ~steps);
}

std::span<const int> GetResourcesSortOrder()
{
    return GetShownResources(gc()->GetGameInfo().IsInClan());
}

void SortReward(std::vector<Gift>& rewards)
{
    // The full list is used even for a player without a clan, because its first entry is the
    // resource that only clan members get.
    const std::span<const int> all = GetShownResources(true);
    if (!gc()->GetGameInfo().IsInClan())
        std::erase_if(rewards, [&](const Gift& gift) { return gift.id == all.front(); });
    // Sorts by place in the list. Ids that aren't in it find the end, so they go last and keep
    // their order among themselves.
    std::ranges::stable_sort(rewards, {}, [&](const Gift& gift) { return std::ranges::find(all, gift.id); });
}

void ClampPosForRectAndScale(engine::Vec2& position, const engine::Rect& rect, float scale)
{
    const engine::Size screen = engine::Director::instance().visibleSize();
    position.x = ClampAxis(position.x, rect.x, rect.width, screen.width, scale);
    position.y = ClampAxis(position.y, rect.y, rect.height, screen.height, scale);
}

std::string ExplainTournament()
{
    std::string text = tr("T_CRUSADE_TOURNAMENT_POPUP");
    Sl::Get<IScriptManager>()->ParseString(text);
    return text;
}

int64_t GetRunStart()
{
    const EventScheduleInfo* run = IPromoEvents::Get().GetCurrentEvent(PromoTypes::Crusade);
    return run ? run->start : 0;
}

/// A game that has slept hears of the end when the next run has begun.
bool CheckAndShowCrusadeEndedDialog(const std::string& promoType, int64_t runStart)
{
    // A runStart of 0 matches no run, so it counts as ended.
    if (promoType != PromoTypes::Crusade || (runStart > 0 && GetRunStart() == runStart))
        return false;
    if (auto* dialog = Dialogs().Create<DisconnectedDialog>("disconnected_dialog.ccbi"))
    {
        dialog->SetData(tr("T_CRUSADE_IS_ENDED"), tr("T_HOME"));
        dialog->SetPicture("crusade_over.png");
        dialog->SetCallback([] { Scenes().CrusadeToHome(nullptr); });
        Dialogs().PushDialog(dialog, DialogAction::None, DialogManager::Top);
    }
    // True even when the dialog couldn't be made: the run is over for the caller either way.
    return true;
}

void SetBlinking(engine::Node* node)
{
    // A second blink would run on top of the first, so a node that has the tag is left alone.
    if (!node || node->actionByTag(c_blinkTag))
        return;
    engine::Action* flash = RSX::Action::create({"rsx/actions/RSXActions.rsa", "WhiteBlink"});
    if (!flash)
        return;
    engine::Action* blink =
        engine::RepeatForever::create(engine::Sequence::create(flash, engine::Delay::create(c_blinkPause)));
    blink->tag = c_blinkTag;
    node->runAction(blink);
}

void SetUnblinking(engine::Node* node)
{
    // A node that doesn't blink must keep its own scale and colours, which the reset below would
    // overwrite.
    if (!node || !node->actionByTag(c_blinkTag))
        return;
    node->stopActionsByTag(c_blinkTag);
    node->setScale(1);
    node->setColors(255, engine::Color3B::White, {0, 0, 0, 0});
}
} // namespace Crusade
