/*
 * Pauses the game when it leaves the screen and, on return, tells listeners how long it was away.
 * The store carries the time of leaving from one call to the other.
 */
#include "game_logic/AppVisibility.h"

#include "common/utils/Logger.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "common/utils/Time.h"
#include "engine/files/Store.h"
#include "engine/scene/Director.h"
#include "game_logic/LoginErrorManager.h"
#include "utils/Settings.h"
#include "utils/SystemEvents.h"

namespace
{
constexpr const char* c_leftAt = "system:bgtime"; // milliseconds since 1970
}

void AppVisibility::OnEnteredBackground()
{
    LoginErrorManager::SetCrashCount(0);
    LoggerDoLog(ILogger::Info, "Vorlaith", "To the background");
    engine::Director::instance().stopAnimation();
    SoundHelper::GetDension()->PauseAll();
    engine::store::set(c_leftAt, utils::string::toString(TimeMilliseconds()));
    // Flushed before the listeners run, as the system may end the app in the background.
    engine::store::flush();
    SystemEvents::Provide()->SignalAppGoesToBackground().Call();
}

void AppVisibility::OnWillEnterForeground(const std::function<void()>& recover)
{
    LoggerDoLog(ILogger::Info, "Vorlaith", "To the foreground");
    if (recover)
    {
        recover();
        Settings::Load();
        SoundHelper::GetDension()->ResumeAll();
    }
    const std::string leftAt = engine::store::get(c_leftAt, "");
    // In milliseconds: left at 1000 and back at 61000 gives 60000; 0 when no time is stored.
    const long away = leftAt.empty() ? 0 : TimeMilliseconds() - utils::string::toNumber<long>(leftAt);
    SystemEvents::Provide()->SignalAppGoesToForeground().Call(away);
}
