#pragma once

#include "common/utils/Signals.h"
#include "engine/scene/Node.h"

#include <map>
#include <string>

class CCBLayer;
class IGameScene;
enum class GuiElementState : int32_t; // ScenarioWords.h

/// Where the tutorial finds, locks and watches the screen: scenes, open windows and their elements, by name. It holds
/// none of them.
class GuiAccessibilityManager
{
public:
    // Called by each scene: when it is made, when its transition has ended, and when it goes.

    void SetNextScene(IGameScene* scene) { m_nextScene = scene; }
    void SetActiveScene(IGameScene* scene);
    void SetSceneDead(IGameScene* scene);
    IGameScene* GetActiveScene() const { return m_activeScene; }
    /// The scene that is about to come, else the active one.
    IGameScene* GetAttachableScene() const { return m_nextScene ? m_nextScene : m_activeScene; }

    // Windows are known from WindowShown until they close or die. Of two with one name the earlier counts.

    void WindowShown(CCBLayer* window);
    bool IsWindowShown(const std::string& name) const { return GetWindow(name) != nullptr; }
    CCBLayer* GetWindow(const std::string& name) const;

    // Elements are members of windows, or anchors that stand for other nodes.

    /// An empty element means the whole window. States reach the members only of a window that is open, and end when it
    /// closes.
    void SetElementState(const std::string& window, const std::string& element, GuiElementState state);
    GuiElementState GetElementState(const std::string& window, const std::string& element) const;
    /// The node that stands for an element: its anchor, else the window's member; or null.
    engine::Node* GetElement(const std::string& window, const std::string& element) const;
    engine::Node* GetCustomElement(const std::string& window, const std::string& element) const;
    void RegisterCustomElement(const std::string& window, const std::string& element, engine::Node* node);
    void UnRegisterCustomElement(const engine::Node* node);

    /// Forgets windows, states and anchors. The closed signal is still fired for windows that are open now.
    void Reset();

    Connectable<CCBLayer&>& GetWindowOpenedSignal() { return m_windowOpened; }
    Connectable<CCBLayer&>& GetWindowClosedSignal() { return m_windowClosed; }
    /// Fired when another scene becomes active; with null when the active one has gone.
    Connectable<IGameScene*>& GetSceneChangedSignal() { return m_sceneChanged; }

private:
    using Names = std::pair<std::string, std::string>; // window, element

    struct Window
    {
        CCBLayer* layer;
        std::string name; // empty after a reset
        ScopedConnection closing;
        std::weak_ptr<void> life; // the slot in its close signal holds it
    };

    void OnWindowClosed(CCBLayer& window);
    void ForgetStates(const std::string& window);

    SafeSignal<CCBLayer&> m_windowOpened;
    SafeSignal<CCBLayer&> m_windowClosed;
    SafeSignal<IGameScene*> m_sceneChanged;
    IGameScene* m_nextScene = nullptr;
    IGameScene* m_activeScene = nullptr;
    std::vector<Window> m_windows; // in the order of their opening
    std::map<Names, GuiElementState> m_states;
    std::map<Names, engine::Node*> m_customElements;
};

/// An element that asks whether the tutorial lets the player use it.
class SimpleGuiElement
{
public:
    void Init(std::string window, std::string element);
    bool IsEnabled() const { return IsEnabled(m_window, m_element); }
    bool IsVisible() const { return IsVisible(m_window, m_element); }

    static bool IsEnabled(const std::string& window, const std::string& element);
    static bool IsVisible(const std::string& window, const std::string& element);

private:
    std::string m_window;
    std::string m_element;
};

/// Gives the tutorial a name for a node that is no member of a window. As that node's child it follows it, and goes
/// with it.
class GuiCustomElementAnchor final : public engine::Node
{
public:
    /// Takes the place of an earlier one with these names.
    static GuiCustomElementAnchor* create(const std::string& window, const std::string& element);
    ~GuiCustomElementAnchor() override;

    void SetRef(engine::Node* node) { m_ref = node; }
    engine::Node* GetRef() const { return m_ref; }
    bool IsVisible() const { return m_element.IsVisible(); }

    /// Fired when what the anchor stands for was tapped, or pressed by the tutorial.
    Connectable<>& GetClickableSignal() { return m_clicked; }
    void Click();
    void ClearClickHandlers() { m_clicked.DisconnectAll(); }

private:
    SimpleGuiElement m_element;
    engine::Node* m_ref = nullptr;
    SafeSignal<> m_clicked;
};
