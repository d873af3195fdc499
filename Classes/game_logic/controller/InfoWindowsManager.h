#pragma once

#include "common/utils/Signals.h"
#include "game_logic/controller/InfoWindow.h"
#include "game_logic/gamelib/GameLibListener.h"

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <vector>

/// Greets the player with one window after another: at game ready, after a battle, and whenever the last one closes.
/// Issue windows come first, then the cycle windows in turn.
class InfoWindowsManager final : public GameLibListener
{
public:
    /// Makes a window from its entry in the game data; null when the entry is of no known kind.
    using MakeWindow = std::function<std::shared_ptr<IInfoWindow>(const JsonValue& entry)>;

    /// The popup is queued among the dialogs and calls RunNextAction when its turn comes.
    InfoWindowsManager(MakeWindow makeWindow, std::function<void()> queuePopup);

    void OnGotLibData(const JsonValue& root) override;

    /// Starts a session. Also called when a battle has ended.
    void OnGameReady();
    /// Opens the next window. Null when none may show.
    CCBLayer* RunNextAction();

    // Nothing is queued while a module is waited for. A module is known by its name or by its address.
    void WaitForModule(const char* name) { m_waitingModules.insert(name); }
    void WaitForModule(const void* module) { m_waitingModulePtrs.insert(module); }
    void ModuleReady(const char* name);
    void ModuleReady(const void* module);
    bool AreAllReady() const { return m_waitingModules.empty() && m_waitingModulePtrs.empty(); }

    /// Whether the wait after the last window is over.
    bool CanShow() const;
    uint64_t GetLastAction() const { return m_lastAction; }
    void SetLastAction(uint64_t index);
    /// Seconds.
    int GetIdleCooldown() const { return m_idleCooldown; }
    int GetCycleTime() const { return m_cycleTime; }
    Connectable<>& GetWindowShownSignal() { return m_windowShownSignal; }

private:
    using Windows = std::vector<std::shared_ptr<IInfoWindow>>;

    void AddPopup();
    void OnWindowClosed();
    void OnModuleReady();
    bool MayTry(const IInfoWindow& window) const { return !window.IsByActiveCooldown() || CanShow(); }
    CCBLayer* TryShow(IInfoWindow& window);
    CCBLayer* TryShowIssueWindow();
    CCBLayer* TryShowGeneralWindow();
    void BeginCycle();
    Windows ReadWindows(const JsonValue& config, const char* name) const;

    MakeWindow m_makeWindow;
    std::function<void()> m_queuePopup;
    Windows m_cycleWindows; // both by ascending order
    Windows m_issueWindows;
    uint64_t m_lastAction = 0; // index of the cycle window shown last

    // Seconds; moments are server time.
    int m_activeCooldown = 900;
    int m_idleCooldown = 300;
    int m_cycleTime = 86400;
    int64_t m_prevSessionStartTime = 0;
    int64_t m_nextShowTime = 0;

    std::set<const void*> m_waitingModulePtrs;
    std::set<std::string> m_waitingModules;
    bool m_showPending = false;
    ScopedConnection m_gameReadyConnection;
    Signal<> m_windowShownSignal;
};
