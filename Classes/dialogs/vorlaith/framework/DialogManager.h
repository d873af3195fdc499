#pragma once

#include "common/RSX/RSXDialogLoader.h"
#include "common/ccb/CCBClass.h"
#include "common/ccb/CCBElement.h"
#include "common/ccb/IDialogManager.h"

#include <list>
#include <map>
#include <memory>
#include <vector>

class GuiLayerBase;

/// What a new window does to those already there.
enum class DialogAction : int
{
    None,
    CloseCurrent,
    CloseAll
};

/// A window that waits until no other is open.
class DialogPopup
{
public:
    virtual ~DialogPopup() = default;
    /// Makes the window without showing it. Null when there is nothing to show any more.
    virtual CCBLayer* CreatePopup() const = 0;
    /// Higher ones are shown earlier, and above others.
    virtual int GetPriority() const = 0;
};

/// Brings windows to the screen: makes them from layouts, shows them on the GUI of the current scene, knows which one
/// is on top, and lets popups wait for their moment. Engine thread only.
class DialogManager final : public IDialogManager
{
public:
    /// The order of drawing and of touches.
    enum DialogPriority : int
    {
        Low = 2,
        Normal = 5,
        High = 8, // while a battle is being prepared
        Top = 10  // lost connection, ban: only the player closes them
    };

    DialogManager();
    ~DialogManager() override;
    DialogManager(const DialogManager&) = delete;

    // Windows from layouts. What nobody pushes or holds is gone at the end of the frame.

    /// Makes a window from a layout. `name` is what scripts know it by. Null, after a report, when the layout can't be
    /// read.
    engine::Node* CreateDialog(const std::string& layout, const std::string& name) const;
    /// A window of that class, named after it; null when the layout yields no such thing.
    template <class T>
    T* Create(const std::string& layout) const
    {
        return dynamic_cast<T*>(CreateDialog(layout, CCBClass<T>::Name()));
    }
    /// Makes a window of that class. Null when the current window is of that class already.
    template <class T>
    T* CreateUnlessCurrent(const std::string& layout) const
    {
        return IsCurrent<T>() ? nullptr : Create<T>(layout);
    }
    /// Makes a window of the player's village. Null anywhere else, and when the current window is of that class.
    template <class T>
    T* CreateAtHome(const std::string& layout) const
    {
        return CanOpenAtHome<T>() ? Create<T>(layout) : nullptr;
    }
    /// A window, or a part of one, that is kept as a clip of a model. `lists`: the sprite-frame lists it needs, as in
    /// "Interface,Heroes". `arguments` go to its constructor. Null when there is no such clip.
    template <class T, class... Args>
    T* CreateFromModel(const std::string& model, const std::string& clip, const std::string& lists = "",
                       Args&&... arguments) const
    {
        DialogAtlasLoader::LoadLists(lists);
        T* dialog = new T(std::forward<Args>(arguments)...);
        dialog->autorelease();
        return dialog->init() && RSX::DialogLoader::Instance().Load(dialog, model, clip) ? dialog : nullptr;
    }
    /// Makes a window of the player's village from the model's clip that has the name of the class. Null anywhere else,
    /// and when the current window is of that class already.
    template <class T>
    T* CreateFromModelAtHome(const std::string& model, const std::string& lists = "") const
    {
        return CanOpenAtHome<T>() ? CreateFromModel<T>(model, CCBClass<T>::Name(), lists) : nullptr;
    }
    /// Makes a part of another model's window: at its origin, and not scaled. Null when there is no such clip.
    template <class T>
    T* CreatePart(const std::string& model, const std::string& clip) const
    {
        T* part = CreateFromModel<T>(model, clip);
        if (!part)
            return nullptr;
        part->setPosition(0, 0);
        part->setScale(1);
        return part;
    }

    /// Shows a window in the next frame, and gives it back. Null, and nothing shown, when there is none, it has closed
    /// itself while it was filled, or another one waits already.
    template <class T>
    T* PushDialog(T* dialog, DialogAction action = DialogAction::None, DialogPriority priority = Normal)
    {
        return Accept(dialog, action, priority) ? dialog : nullptr;
    }
    /// Shows a window at once, unless a pushed one waits.
    void OpenDialog(CCBLayer* dialog, DialogAction action = DialogAction::None, DialogPriority priority = Normal);
    /// Shows a window once the next scene's GUI is there.
    void ShowDialogAfterSceneSwitch(CCBLayer* dialog);

    /// The pushed window that waits for the next frame, else the topmost one. Null when there is none.
    CCBLayer* GetCurrentDialog() const;
    template <class T>
    bool IsCurrent() const
    {
        return dynamic_cast<T*>(GetCurrentDialog()) != nullptr;
    }
    /// Whether it is on screen or will be in the next frame.
    bool IsShown(const CCBLayer* dialog) const;
    /// Closes the topmost window, but none of the system's. Does nothing while a pushed one waits.
    void CloseCurrentDialog();
    /// Closes all windows on screen but the system's, and drops a pushed one that waits.
    void CloseAllDialogs();
    void KeyBackPressed();
    /// Fired when a window was accepted. It may not be on screen yet.
    Connectable<CCBLayer*>& GetDialogPushedSignal() { return m_dialogPushedSignal; }

    /// Shows a popup a second after the last window has closed, one at a time.
    void PushPopup(std::shared_ptr<DialogPopup> popup);
    bool IsPopupShown() const { return m_shownPopup.get() != nullptr; }

    /// Sets the GUI on which windows stand, and forgets the windows and popups of the old one. Null when a screen goes
    /// without a successor.
    void SetActiveGui(GuiLayerBase* gui);
    GuiLayerBase* GetActiveGui() const { return m_activeGui; }
    /// Forgets every window and popup that is open or waits, but not those for the next scene.
    void Reset();

    void DialogsAdd(CCBLayer* dialog) override;
    void DialogsRemove(CCBLayer* dialog) override;

private:
    template <class T>
    bool CanOpenAtHome() const
    {
        return IsAtHome() && !IsCurrent<T>();
    }
    bool IsAtHome() const;
    bool Accept(CCBLayer* dialog, DialogAction action, DialogPriority priority);
    void MakeRoom(DialogAction action);
    void CloseTop();
    void CloseOpenDialogs();
    void ClosePopup();
    void ShowPushed();
    void PushNextOfOldScene();
    void PopPopup();
    std::shared_ptr<DialogPopup> TakePopup();
    void ShowNextPopup();
    bool CanShowPopup() const;

    GuiLayerBase* m_activeGui = nullptr;
    bool m_pushPending = false;
    bool m_popupScheduled = false;
    engine::RefPtr<CCBLayer> m_pendingDialog;
    std::vector<CCBLayer*> m_openDialogs; // topmost last; they leave by themselves
    std::vector<engine::RefPtr<CCBLayer>> m_dialogsAfterSceneSwitch;
    std::list<engine::RefPtr<CCBLayer>> m_dialogsOfOldScene; // their scene is there; one goes in each frame
    engine::RefPtr<CCBLayer> m_shownPopup;
    std::map<int, std::list<std::shared_ptr<DialogPopup>>, std::greater<>> m_popups; // by priority
    Signal<CCBLayer*> m_dialogPushedSignal;
};

/// The one manager, which the game controller owns.
DialogManager& Dialogs();
