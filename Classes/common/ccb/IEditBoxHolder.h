#pragma once

#include "engine/ui/EditBox.h"

#include <string>

namespace engine
{
class Label;
class Node;
} // namespace engine

/// For windows with a line to type in: override what they need to hear of it, and make the line with CreateEditBox.
class IEditBoxHolder : public engine::EditBoxDelegate
{
public:
    /// Makes a line over a placeholder of the layout, which stays as it is. Null without one.
    static engine::EditBox* CreateEditBox(engine::Node* placeholder, const std::string& font, float fontSize,
                                          const engine::Color4B& color, int maxLength);
    /// Makes a line with the font and the colour of a label.
    static engine::EditBox* CreateEditBox(engine::Node* placeholder, const engine::Label* look, int maxLength);
};
