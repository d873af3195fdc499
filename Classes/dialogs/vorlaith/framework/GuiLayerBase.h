#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/ConditionalActions.h"
#include "common/utils/Signals.h"

#include <functional>
#include <string>

class CrusadeGuiInterface;
class GameBuilding;
class HomeGuiInterface;
class UserNotifications;
struct VillageSyncData;
enum class DialogAction : int;

namespace GameControllerType
{
enum class DisconnectedReason : int;
}

/// The GUI of a screen.
class IGameGui
{
public:
    virtual ~IGameGui() = default;
    /// The node that holds the whole GUI.
    virtual engine::Node* GetRootNode() = 0;
};

/// The base of every screen's GUI: windows stand on it, the back key goes to the topmost of them, and what the system
/// has to say is shown here, one window at a time.
class GuiLayerBase : public CCBLayer, public IGameGui
{
public:
    GuiLayerBase();
    ~GuiLayerBase() override;

    // What windows can ask of the screen below them. Null, or without effect, on screens that don't have it.
    virtual HomeGuiInterface* GetHomeGui() { return nullptr; }
    virtual CrusadeGuiInterface* GetCrusadeGui() { return nullptr; }

    virtual void ShowPopupMenu(const GameBuilding*) {}
    virtual void HidePopupMenu() {}
    /// Whether the player is choosing a new building's place, which a window would end.
    virtual bool IsPlacing() const { return false; }
    engine::Node* GetRootNode() override { return this; }

    /// Shows a line of text that soon fades.
    void AddNotification(const std::string& text);
    void ShowResourceCollectingLockedInfo();
    void ShowResourceSpendingLockedInfo();

    // Windows that wait for their turn. The callback runs when the player presses the button.

    void ShowDisconnectedDialog(GameControllerType::DisconnectedReason reason, const std::function<void()>& recover);
    /// The time is server time.
    void ShowBannedDialog(const std::string& reason, int64_t until);
    /// Asks the player which of two villages he keeps.
    void ShowExtAuthMismatchDialog(const VillageSyncData& first, const VillageSyncData& second,
                                   const std::function<void()>& keepFirst, const std::function<void()>& keepSecond);
    void ShowProtocolErrorDialog(const std::function<void()>& recover);
    void ShowVersionMismatchDialog();
    void AddSystemDialog(std::unique_ptr<IConditionalAction> dialog) { m_systemDialogs.AddAction(std::move(dialog)); }

    void onKeyReleased(int code, engine::Event* event) override;

protected:
    void OnLoaded() override;
    /// Takes the player one step back on the screen itself, for the back key. False when there is none: then he is
    /// asked whether to leave the game.
    virtual bool GoBack() { return false; }
    GuiLayerBase* AsGuiLayer() override { return this; }

private:
    void ListenToGame();
    void RunSystemDialogs();
    /// Tells why the game can't go on, for as long as it can't.
    void AddTroubleDialog(const char* name, std::function<CCBLayer*()> make, DialogAction action);
    void ShowMessage(const char* name, const char* titleKey, const char* messageKey, std::function<void()> callback);

    UserNotifications* m_notifications; // a child
    ConditionalActions m_systemDialogs;
    engine::RefPtr<CCBLayer> m_troubleDialog; // tells why the game can't go on
    int m_troublesOver = 0;
    ConnectionContainer m_connections;
};
