#pragma once

#include "engine/input/Listener.h"
#include "engine/scene/Node.h"

#include <cstddef>
#include <vector>

/// Nodes of which one is chosen: a marker stands on it. Options and marker have the same parent.
class RadioGroup
{
public:
    RadioGroup() = default;
    ~RadioGroup();
    RadioGroup(const RadioGroup&) = delete;

    void SetRadioButton(engine::Node* marker) { m_marker = marker; }
    void AddChild(engine::Node* option);
    /// To be called in the window's OnAdded, after the options were added.
    void OnAdded();

    /// The first option stands in for one that isn't there.
    void SetValue(size_t index);
    size_t GetValue() const { return m_value; }
    /// Whether taps choose.
    void SetEnabled(bool enabled) { m_enabled = enabled; }

private:
    void StopListening();
    void ShowValue();

    engine::RefPtr<engine::Node> m_marker;
    std::vector<engine::RefPtr<engine::Node>> m_options;
    std::vector<engine::RefPtr<engine::OneByOneListener>> m_listeners;
    size_t m_value = 0;
    bool m_enabled = true;
};
