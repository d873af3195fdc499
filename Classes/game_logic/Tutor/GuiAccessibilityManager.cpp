/*
 * Keeps track of the active scene, the open windows and the states that limit GUI elements. States
 * are stored by window and element name: a change is applied at once if the window is open, and
 * elements ask for theirs through SimpleGuiElement. Windows are held by plain pointer with a
 * marker that expires with them; nodes registered as custom elements must be taken out before they
 * die, as GuiCustomElementAnchor does in its destructor.
 */
#include "game_logic/Tutor/GuiAccessibilityManager.h"

#include "common/ccb/CCBElement.h"
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "game_logic/Tutor/ScenarioWords.h"
#include "game_logic/controller/Wiring.h"

namespace
{
GuiElementState StateOf(const std::string& window, const std::string& element)
{
    const auto* registry = Sl::TryGet<GuiAccessibilityManager>();
    // Without a registry nothing is limited.
    return registry ? registry->GetElementState(window, element) : GuiElementState::Enabled;
}

void Apply(CCBLayer& window, const std::string& element, GuiElementState state)
{
    if (state == GuiElementState::Invisible)
        return window.SetElementVisible(element, false);
    // An empty name means the whole window; here just its touches are switched.
    if (!element.empty())
        window.SetElementVisible(element, true);
    // Depends on the enum's order: states below Disabled take touches.
    window.EnableTouches(element, state < GuiElementState::Disabled);
    if (state == GuiElementState::Touchable)
        window.LockScroll(element, 1);
}
} // namespace

// Scenes

void GuiAccessibilityManager::SetActiveScene(IGameScene* scene)
{
    QX_ASSERT(scene == m_nextScene, "Invalid scene");
    m_activeScene = scene;
    m_nextScene = nullptr;
    m_sceneChanged.Call(scene);
}

void GuiAccessibilityManager::SetSceneDead(IGameScene* scene)
{
    if (scene == m_nextScene)
        m_nextScene = nullptr;
    // The old scene may die after the new one became active, and that must not clear the new one.
    if (scene != m_activeScene)
        return;
    m_activeScene = nullptr;
    m_sceneChanged.Call(nullptr);
}

// Windows

void GuiAccessibilityManager::WindowShown(CCBLayer* window)
{
    if (!window)
        return;
    // Dead entries go first, as a new window may get the address of one that is gone.
    std::erase_if(m_windows, [](const Window& known) { return known.life.expired(); });
    if (const auto known = std::ranges::find(m_windows, window, &Window::layer); known != m_windows.end())
    {
        known->name = window->GetWindowName();
    }
    else
    {
        // The handler holds the one lasting reference, so the entry's life expires when the
        // window's close signal drops the handler, even if the window never told that it closed.
        const auto life = std::make_shared<bool>();
        m_windows.push_back({window, window->GetWindowName(),
                             window->GetCloseSignal().Connect([this, window, life] { OnWindowClosed(*window); }),
                             life});
    }
    m_windowOpened.Call(*window);
}

CCBLayer* GuiAccessibilityManager::GetWindow(const std::string& name) const
{
    for (const Window& window : m_windows)
    {
        // Reset empties the names, so an empty one must not match.
        if (!name.empty() && window.name == name && !window.life.expired())
            return window.layer;
    }
    return nullptr;
}

void GuiAccessibilityManager::OnWindowClosed(CCBLayer& window)
{
    // Taken out first, so listeners can't get the closing window from GetWindow. It has to outlive
    // them, since its name is read afterwards to drop its states.
    std::erase_if(m_windows, [&](const Window& known) { return known.layer == &window; });
    m_windowClosed.Call(window);
    ForgetStates(window.GetWindowName());
}

void GuiAccessibilityManager::Reset()
{
    // The entries stay because they carry the close connections; without a name they aren't found
    // until shown again.
    for (Window& window : m_windows)
        window.name.clear();
    m_states.clear();
    m_customElements.clear();
}

// Elements

void GuiAccessibilityManager::SetElementState(const std::string& window, const std::string& element,
                                              GuiElementState state)
{
    if (window.empty())
        return;
    // A state for the whole window replaces those of its elements: after buy in Shop was Disabled,
    // setting Shop itself to Enabled makes buy Enabled too.
    if (element.empty())
        ForgetStates(window);
    m_states[{window, element}] = state;
    if (CCBLayer* layer = GetWindow(window); layer && state <= GuiElementState::Invisible)
        Apply(*layer, element, state);
}

GuiElementState GuiAccessibilityManager::GetElementState(const std::string& window, const std::string& element) const
{
    const auto own = m_states.find({window, element});
    // The element's own state wins over its window's, which is kept under an empty element name.
    return own != m_states.end() ? own->second : utils::FindOrDefault(m_states, Names(window, ""));
}

void GuiAccessibilityManager::ForgetStates(const std::string& window)
{
    std::erase_if(m_states, [&](const auto& entry) { return entry.first.first == window; });
}

engine::Node* GuiAccessibilityManager::GetElement(const std::string& window, const std::string& element) const
{
    if (engine::Node* anchor = GetCustomElement(window, element))
        return anchor;
    const CCBLayer* layer = GetWindow(window);
    return layer ? layer->GetElement(element) : nullptr;
}

engine::Node* GuiAccessibilityManager::GetCustomElement(const std::string& window, const std::string& element) const
{
    return utils::FindOrDefault(m_customElements, Names(window, element));
}

void GuiAccessibilityManager::RegisterCustomElement(const std::string& window, const std::string& element,
                                                    engine::Node* node)
{
    m_customElements[{window, element}] = node;
}

void GuiAccessibilityManager::UnRegisterCustomElement(const engine::Node* node)
{
    // Matched by node and not by name, so an old anchor doesn't take out a newer one registered
    // under the same names.
    std::erase_if(m_customElements, [node](const auto& entry) { return entry.second == node; });
}

void SimpleGuiElement::Init(std::string window, std::string element)
{
    m_window = std::move(window);
    m_element = std::move(element);
}

bool SimpleGuiElement::IsEnabled(const std::string& window, const std::string& element)
{
    return StateOf(window, element) < GuiElementState::Disabled;
}

bool SimpleGuiElement::IsVisible(const std::string& window, const std::string& element)
{
    return StateOf(window, element) < GuiElementState::Invisible;
}

GuiCustomElementAnchor* GuiCustomElementAnchor::create(const std::string& window, const std::string& element)
{
    auto* anchor = engine::make<GuiCustomElementAnchor>();
    anchor->m_element.Init(window, element);
    if (auto* registry = Sl::TryGet<GuiAccessibilityManager>())
        registry->RegisterCustomElement(window, element, anchor);
    return anchor;
}

GuiCustomElementAnchor::~GuiCustomElementAnchor()
{
    if (auto* registry = Sl::TryGet<GuiAccessibilityManager>())
        registry->UnRegisterCustomElement(this);
}

void GuiCustomElementAnchor::Click()
{
    const engine::RefPtr<Node> self(this); // the press may close its window
    m_clicked.Call();
}

GAME_MANAGER(GuiAccessibilityManager);
