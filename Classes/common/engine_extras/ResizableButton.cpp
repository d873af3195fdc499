/*
 * Keeps a button's nine-slice backgrounds cut by the same four insets. A setter stores the number
 * and marks it as pending; ApplyInsets then cuts the backgrounds in one go, called by the loader
 * or by the next layout. A background that is set later is cut on its way in if the button has a
 * preferred size.
 */
#include "common/engine_extras/ResizableButton.h"

#include "engine/render/NineSlice.h"

void ResizableButton::SetInset(float& inset, float value)
{
    // Only a real change marks the insets, and |= keeps a mark that an earlier setter left.
    m_insetsPending |= inset != value;
    inset = value;
}

void ResizableButton::Cut(engine::NineSlice& background) const
{
    if (background.frame())
        background.setInsets(m_left, m_top, m_right, m_bottom);
}

void ResizableButton::ApplyInsets()
{
    if (!m_insetsPending)
        return;
    m_insetsPending = false;
    for (const auto& [state, background] : m_backgrounds)
        Cut(*background);
}

void ResizableButton::needsLayout()
{
    ApplyInsets();
    ControlButton::needsLayout();
}

void ResizableButton::setBackgroundSpriteForState(engine::NineSlice* background, uint32_t state)
{
    if (background && m_preferredSize != engine::Size())
        Cut(*background);
    ControlButton::setBackgroundSpriteForState(background, state);
}

void ResizableButtonLoader::onNumber(engine::Node* node, engine::Node* parent, const std::string& name, float value,
                                     engine::Reader& reader)
{
    auto& button = static_cast<ResizableButton&>(*node);
    if (name == "insetLeft")
        button.SetInsetLeft(value);
    else if (name == "insetTop")
        button.SetInsetTop(value);
    else if (name == "insetRight")
        button.SetInsetRight(value);
    else if (name == "insetBottom")
        button.SetInsetBottom(value);
    else
        LoaderOf::onNumber(node, parent, name, value, reader);
    // Runs after other numbers too, where nothing is pending and it returns at once.
    button.ApplyInsets();
}
