/*
 * Builds a text node that keeps its style in fields and turns it into a child label only when
 * SetText is called. Setters therefore don't touch words already shown, and createWithReplace
 * copies the style of a plain label but leaves the new node empty until its first SetText.
 */
#include "common/utils/BLLabel.h"

namespace label
{
BLLabel::BLLabel()
{
    setCascadeColor(true);
    setCascadeOpacity(true);
}

BLLabel* BLLabel::createWithReplace(engine::Label* label, const LabelConfig* config)
{
    BLLabel* result = create();
    result->SetFontName(label->ttfConfig().file);
    result->SetFontSize(float(label->ttfConfig().size));
    result->SetTextColor(label->textColor());
    result->SetAlignment(label->horizontalAlignment());
    result->SetDimensions(label->dimensions(),
                          label->maxLineWidth() > 0 ? ResizeMode::FixedWidth : ResizeMode::FitText);
    if (config)
        result->SetLabelConfig(*config);
    result->setAnchor(label->anchor());
    result->setPosition(label->position());
    result->setColors(label->opacity(), label->color(), label->addedColor());
    // The old label stays in its parent, merely hidden. If it has no parent, the caller has to add
    // the new node somewhere.
    label->setVisible(false);
    if (label->parent())
        label->parent()->addChild(result);
    return result;
}

void BLLabel::SetDimensions(const engine::Size& size, ResizeMode mode)
{
    m_dimensions = size;
    m_resizeMode = mode;
}

void BLLabel::SetText(const std::string& text, ObjectFactory*)
{
    // The old words go first, so if no label can be made the node ends up empty.
    removeAllChildren();
    const engine::Size box(m_resizeMode == ResizeMode::FixedWidth ? m_dimensions.width : 0, 0);
    auto* words = engine::Label::createWithTTF("", m_fontName, m_fontSize, box, m_alignment);
    if (!words)
        return;
    words->setTextColor(m_textColor);
    UpdateLabel(words, text, m_config);
    words->setAnchor({0, 0});
    addChild(words);
    setContentSize(words->contentSize());
}
} // namespace label
