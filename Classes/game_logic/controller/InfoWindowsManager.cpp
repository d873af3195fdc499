#include "game_logic/controller/InfoWindowsManager.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/player/UserSettingsManager.h"
#include "utils/EventBus.h"

#include <algorithm>

namespace
{
constexpr const char* c_category = "InfoWindowsManager";
constexpr const char* c_lastWindowKey = "LoginWindow_LastWindow";
constexpr const char* c_sessionStartKey = "PrevSessionStartTime";

int64_t Now()
{
    return Sl::Get<TimeManager>()->GetTime(0);
}

int64_t CycleOf(int64_t time, int cycleTime)
{
    return cycleTime == 0 ? 0 : time / cycleTime;
}
} // namespace

InfoWindowsManager::InfoWindowsManager(MakeWindow makeWindow, std::function<void()> queuePopup)
    : m_makeWindow(std::move(makeWindow)),
      m_queuePopup(std::move(queuePopup)),
      m_waitingModules{"GuiLayer"},
      m_gameReadyConnection(EventBus::Instance()->m_gameReady.Connect([this] { OnGameReady(); }))
{
}

void InfoWindowsManager::OnGotLibData(const JsonValue& root)
{
    const JsonValue& rule = JsonHelper::GetValue(root, "rule");
    JsonHelper::ReadInt(rule, "LoginWindow_ActiveCooldown", m_activeCooldown);
    JsonHelper::ReadInt(rule, "LoginWindow_IdleCooldown", m_idleCooldown);
    JsonHelper::ReadInt(rule, "LoginWindow_CicleTime", m_cycleTime);

    // A later load keeps the windows: some may be on show.
    if (!m_issueWindows.empty() || !m_cycleWindows.empty())
        return;
    const JsonValue& config = JsonHelper::GetValue(rule, "LoginWindow_Config");
    m_issueWindows = ReadWindows(config, "issue");
    m_cycleWindows = ReadWindows(config, "cycle");
}

InfoWindowsManager::Windows InfoWindowsManager::ReadWindows(const JsonValue& config, const char* name) const
{
    Windows windows;
    JsonHelper::EnumerateArr(config, name, [&](uint64_t, const JsonValue& entry) {
        if (auto window = m_makeWindow(entry))
            windows.push_back(std::move(window));
    });
    std::sort(windows.begin(), windows.end(),
              [](const auto& left, const auto& right) { return left->GetOrder() < right->GetOrder(); });
    return windows;
}

void InfoWindowsManager::OnGameReady()
{
    UserSettingsManager& settings = UserSettings();
    m_lastAction = uint64_t(settings.GetIntSetting(c_lastWindowKey, long(m_cycleWindows.size()) - 1));
    m_prevSessionStartTime = settings.GetIntSetting(c_sessionStartKey, 0);
    const int64_t now = Now();
    settings.SetSetting(c_sessionStartKey, long(now));

    if (CycleOf(now, m_cycleTime) != CycleOf(m_prevSessionStartTime, m_cycleTime))
        BeginCycle();
    m_showPending = true;
    AddPopup();
}

void InfoWindowsManager::BeginCycle()
{
    for (const Windows* windows : {&m_issueWindows, &m_cycleWindows})
    {
        for (const auto& window : *windows)
            window->ResetFrequency(IInfoWindow::Frequency::Cycle);
    }
    SetLastAction(m_cycleWindows.size() - 1); // the first window comes next
}

void InfoWindowsManager::SetLastAction(uint64_t index)
{
    UserSettings().SetSetting(c_lastWindowKey, long(index));
    m_lastAction = index;
}

void InfoWindowsManager::AddPopup()
{
    if (!AreAllReady())
        return;
    m_showPending = false;
    m_queuePopup();
}

void InfoWindowsManager::ModuleReady(const char* name)
{
    m_waitingModules.erase(name);
    OnModuleReady();
}

void InfoWindowsManager::ModuleReady(const void* module)
{
    m_waitingModulePtrs.erase(module);
    OnModuleReady();
}

void InfoWindowsManager::OnModuleReady()
{
    if (m_showPending)
        AddPopup();
}

bool InfoWindowsManager::CanShow() const
{
    return Now() >= m_nextShowTime;
}

CCBLayer* InfoWindowsManager::RunNextAction()
{
    if (m_issueWindows.empty() && m_cycleWindows.empty())
        return nullptr;
    LoggerDoLog(ILogger::Debug, c_category, "try show");
    CCBLayer* layer = TryShowIssueWindow();
    return layer ? layer : TryShowGeneralWindow();
}

void InfoWindowsManager::OnWindowClosed()
{
    m_nextShowTime = Now() + m_activeCooldown;
    AddPopup();
}

CCBLayer* InfoWindowsManager::TryShow(IInfoWindow& window)
{
    return MayTry(window) ? window.CheckAndShow([this] { OnWindowClosed(); }) : nullptr;
}

CCBLayer* InfoWindowsManager::TryShowIssueWindow()
{
    for (const auto& window : m_issueWindows)
    {
        if (CCBLayer* layer = TryShow(*window))
        {
            m_windowShownSignal.Call();
            return layer;
        }
    }
    return nullptr;
}

CCBLayer* InfoWindowsManager::TryShowGeneralWindow()
{
    // From the window after the last shown one once around to that one itself.
    const uint64_t count = m_cycleWindows.size();
    for (uint64_t i = 0, index = std::min(count - 1, m_lastAction); i < count; ++i)
    {
        index = (index + 1) % count;
        if (CCBLayer* layer = TryShow(*m_cycleWindows[index]))
        {
            SetLastAction(index);
            m_windowShownSignal.Call();
            return layer;
        }
    }
    return nullptr;
}
