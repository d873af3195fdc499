/*
 * Makes a one-line edit box where the layout has a placeholder, and adds it beside the placeholder
 * under the same parent. The overload with a label only works out font, size and colour, then
 * calls the other.
 */
#include "common/ccb/IEditBoxHolder.h"

#include "engine/render/NineSlice.h"
#include "engine/text/Label.h"

using engine::EditBox;

EditBox* IEditBoxHolder::CreateEditBox(engine::Node* placeholder, const std::string& font, float fontSize,
                                       const engine::Color4B& color, int maxLength)
{
    if (!placeholder || !placeholder->parent())
        return nullptr;
    const engine::Size& size = placeholder->contentSize();
    // As a sibling the box doesn't inherit the placeholder's scale, so the scale goes into its
    // size: width 200 at scale 0.5 gives 100.
    EditBox* box = EditBox::create({size.width * placeholder->scaleX(), size.height * placeholder->scaleY()},
                                   engine::NineSlice::create());
    box->setAnchor({0, 0.5f});
    box->setIgnoreAnchorForPosition(false);
    // The middle of the placeholder's left edge, in the parent's coordinates, is where the box's
    // anchor (0, 0.5) belongs.
    box->setPosition(placeholder->nodeToParent().apply(engine::Vec2(0, size.height / 2)));
    box->setStyle({.font = font, .size = int(fontSize), .color = color});
    box->setMaxLength(maxLength);
    box->setInputMode(EditBox::InputMode::SingleLine);
    box->setInputFlag(EditBox::InputFlag::Sensitive);
    box->setReturnKey(EditBox::ReturnKey::Done);
    placeholder->parent()->addChild(box);
    return box;
}

EditBox* IEditBoxHolder::CreateEditBox(engine::Node* placeholder, const engine::Label* look, int maxLength)
{
    if (!look)
        return nullptr;
    const engine::TtfConfig& font = look->ttfConfig();
    // White counts as untinted, and the label's text colour is taken instead.
    const bool isTinted = look->color() != engine::Color3B::White;
    return CreateEditBox(placeholder, font.file, float(font.size),
                         isTinted ? engine::Color4B(look->color()) : look->textColor(), maxLength);
}
