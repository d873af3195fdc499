#pragma once

#include "common/ccb/CCBMember.h"
#include "common/ccb/IScriptManager.h"
#include "common/utils/Signals.h"
#include "engine/layout/Reader.h"
#include "engine/render/NineSlice.h" // this and the following: what members usually are
#include "engine/render/Sprite.h"
#include "engine/scene/Layer.h"
#include "engine/text/Label.h"
#include "engine/ui/ControlButton.h"

#include <cstdint>
#include <functional>
#include <map>
#include <string>

class GuiLayerBase;

namespace engine
{
class OneByOneListener;
} // namespace engine

/// Declares a field for the layout's node of the same name: CCB_MEMBER(engine::Label, m_labelTitle);
/// GetNode gives null until the layout is loaded, and afterwards only when the type can't be made.
#define CCB_MEMBER(Type, name)                                                                                         \
    CCBMember<Type> name                                                                                               \
    {                                                                                                                  \
        GetMemberHolder(), #name                                                                                       \
    }

/// Declares a method that runs when a button with the selector of the same name is pressed: CCB_BUTTON(OnBuy);
#define CCB_BUTTON(method)                                                                                             \
    void method();                                                                                                     \
    const CCBButtonHandler m_handler##method                                                                           \
    {                                                                                                                  \
        this, #method, [this] { method(); }                                                                            \
    }

/// The half of every window and list item that a layout talks to: it binds named nodes to members and buttons to
/// methods.
class CCBElement : public engine::SelectorResolver,
                   public engine::MemberAssigner,
                   public engine::NodeLoadedListener,
                   public RSX::IDialog
{
public:
    CCBMemberBase* GetMember(const std::string& name) const override { return m_members.GetMemberByName(name); }
    /// The layout's node of that name, declared or not; null when there is none.
    engine::Node* GetElement(const std::string& name) const;
    /// In order of names, until the function returns true.
    void EachElement(const std::function<bool(CCBMemberBase*)>& function) const { m_members.Each(function); }

    // An empty name means all members, except for LockScroll.
    void EnableTouches(const std::string& name, bool enable);
    void SetElementVisible(const std::string& name, bool visible);
    void LockScroll(const std::string& name, int mode);

    /// Unique in the process, from 1; scripts know the window by it.
    int64_t GetElementId() const { return m_id; }

    // What layouts and models call.
    engine::Control::Action onResolveCCBCCControlSelector(engine::Ref* target, const std::string& name) override;
    bool onAssignCCBMemberVariable(engine::Ref* target, const std::string& name, engine::Node* node) override;
    void onNodeLoaded(engine::Node*, engine::NodeLoader*) override { Load(); }
    engine::Control::Action ResolveControlSelector(engine::Ref* target, const std::string& name) override;
    bool AssignMemberVariable(engine::Ref* target, const std::string& name, engine::Node* node) override;
    void OnDialogLoaded(RSX::IDialogLoader*, const RSX::Model*) override { Load(); }

protected:
    explicit CCBElement(engine::Node* owner);

    /// Once, when all members are bound: the place to fill in contents.
    virtual void OnLoaded() {}
    /// Once, at the first entry on stage, before OnAdded.
    virtual void OnStarted() {}
    virtual void OnAdded() {}
    virtual void OnRemoved() {}

    /// What a button's selector does when no CCB_BUTTON has its name. By default nothing.
    virtual std::function<void()> FindHandler(const std::string& selector);

    // For kinds of windows: what all of one kind do before the hook that each may override.
    virtual void BeforeLoaded() {}
    virtual void BeforeAdded() {}

    /// Shows a button and lets it be pressed, or neither.
    static void ShowButton(const CCBMember<engine::ControlButton>& button, bool show);

    CCBMemberHolder* GetMemberHolder() { return &m_members; }
    void NotifyAdded();
    bool IsStarted() const { return m_isStarted; }

private:
    friend class CCBButtonHandler;

    void Load();

    CCBMemberHolder m_members;
    std::map<std::string, std::function<void()>, std::less<>> m_handlers;
    engine::Node* m_owner; // this, as a node
    int64_t m_id;
    bool m_isLoaded = false;
    bool m_isStarted = false;
};

/// Ties a method to a selector; made by CCB_BUTTON.
class CCBButtonHandler
{
public:
    CCBButtonHandler(CCBElement* element, const char* selector, std::function<void()> method);
};

/// A part of a window that has a layout or members of its own.
class CCBNode : public engine::Node, public CCBElement
{
public:
    CCBNode() : CCBElement(this) {}

    engine::Node* GetDialog() override { return this; }
    void onEnter() override;
    void onExit() override;
};

/// A window, or a part of one that takes touches. Ordinary windows derive from CCBDialog.
class CCBLayer : public engine::Layer, public CCBElement
{
public:
    CCBLayer();
    ~CCBLayer() override;

    /// Takes the window off the screen; it lives to the end of the frame. Nothing when it isn't on one.
    void Close();
    /// It was closed before it was ever shown, and won't be pushed.
    bool IsDismissed() const { return m_isCloseWanted && !IsStarted(); }
    /// The window left the stage, by Close or together with its scene.
    Connectable<>& GetCloseSignal() { return m_closeSignal; }
    /// The back key, and what counts as it: a tap beside the window, the close button.
    virtual void onKeyBackPressed() { Close(); }
    /// Scripts and the tutorial know the window by it.
    virtual std::string GetWindowName() const { return name(); }

    /// The screen's GUI that this stands on; null, after a report, when there is none.
    GuiLayerBase* GetGuiLayer();

    /// Lower means nearer to the player; from the window around this unless set by hand.
    int GetDialogPriority() const { return m_manualPriority ? m_manualPriority : m_dialogPriority; }
    void SetDialogPriority(int priority) { m_dialogPriority = priority; }
    void SetManualPriority(int priority) { m_manualPriority = priority; }

    /// Stretches a node over the whole screen, with a tenth to spare on each side.
    void FillBackgound(engine::Node* node);

    /// The node that the window grows out of and shrinks back into.
    void SetPushSource(engine::Node* source) { m_pushSource = source; }
    engine::Node* GetPushSource() const { return m_pushSource.get(); }
    void AnimateOpening();
    /// Ends with Close.
    void AnimateClosing();

    engine::Node* GetDialog() override { return this; }
    void onEnter() override;
    void onExit() override;
    bool onTouchBegan(engine::Touch*, engine::Event*) override { return true; }

protected:
    /// Makes the window one that the back key reaches, and that popups wait for.
    void SetIsDialog();
    /// Called by Close just before the window leaves the stage.
    virtual void OnCloseInternal() {}
    /// For kinds of windows, before OnCloseInternal.
    virtual void BeforeClosed() {}
    virtual bool IgnoreTouchPriority() const { return false; }
    /// The mouse's wheel was turned, and nothing in front has taken it. True keeps it from what lies below, as a window
    /// does.
    virtual bool OnWheel() { return m_isListed; }
    /// "OnClose" does what the back key does.
    std::function<void()> FindHandler(const std::string& selector) override;

    // Ways to take touches. Each keeps all touches from what lies below, and replaces the one before.

    /// Touches go to the target's handlers.
    void AddTargetedDelegate(engine::Layer* target);
    /// A tap that begins and ends outside counts as the back key.
    void AddCloseDelegate(const std::function<bool(engine::Touch*)>& isInside);
    /// Outside is what lies further than the margin from the area. Narrow screens (below 1.4 : 1) may stay without it.
    void AddDelegateWithClose(engine::Node* area, bool notOnNarrowScreens = false, float margin = 0);
    /// Outside is what a wide screen has beside a 41 : 30 one; false, and no closing, on narrow screens.
    bool AddDelegateWithCloseWide();

    /// Moves a node as far right as the screen is wider than the window.
    void AlignRight(engine::Node* node);

    /// Null unless this is the GUI of a screen.
    virtual GuiLayerBase* AsGuiLayer() { return nullptr; }

private:
    struct SourceCorner;

    CCBLayer* FindGuiLayer();
    CCBLayer* FindLayerAbove() const;
    void UpdatePriority();
    void RunScript(IScriptManager::ScriptType type);
    void LeaveList();
    void Listen(engine::OneByOneListener* listener, engine::Node* place);
    SourceCorner FindSourceCorner(const engine::Size& screen) const;

    int m_dialogPriority = -1000;
    int m_manualPriority = 0;  // 0: none
    CCBLayer* m_gui = nullptr; // as long as the window is on its stage
    engine::RefPtr<engine::Node> m_pushSource;
    engine::RefPtr<engine::OneByOneListener> m_touchListener;
    engine::RefPtr<engine::Node> m_closeArea;
    SafeSignal<> m_closeSignal;
    bool m_isTouchInside = true;
    bool m_isListed = false; // among the manager's open windows
    bool m_isClosing = false;
    bool m_isCloseWanted = false;
};
