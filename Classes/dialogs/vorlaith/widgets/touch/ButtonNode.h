#pragma once

#include "engine/scene/Node.h"

#include <functional>

namespace engine
{
class ControlButton;
class Label;
} // namespace engine

/// A button that is made in code: a picture with something on it.
class ButtonNode final : public engine::Node
{
public:
    /// Null when there is no such sprite frame. The size is in layout units; without one the picture keeps its own.
    static ButtonNode* create(const std::string& picture, std::function<void()> callback,
                              const engine::Size& size = {});

    /// Puts a text on the button, wrapped where needed, in place of what it showed.
    void SetLabel(engine::Label* label);
    void SetContent(engine::Node* content);
    void SetPressCallback(std::function<void()> callback) { m_callback = std::move(callback); }
    /// Lets every press count. Otherwise the button takes none for half a second after one.
    void SetRepeatable(bool repeatable) { m_repeatable = repeatable; }

private:
    bool Init(const std::string& picture, const engine::Size& size);
    void OnButtonPressed();

    engine::Node* m_contentHolder = nullptr; // a child
    std::function<void()> m_callback;
    int64_t m_lastPress = 0; // ms
    bool m_repeatable = false;
};
