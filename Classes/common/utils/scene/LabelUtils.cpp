#include "common/utils/scene/LabelUtils.h"

#include "common/utils/Assert.h"
#include "common/utils/scene/Screen.h"
#include "engine/base/Numbers.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/Label.h"

#include <algorithm>
#include <cmath>
#include <vector>

using engine::Label;
using engine::Node;

const LabelConfig defaultLabelConfig;
const LabelConfig plainLabelConfig = [] {
    LabelConfig config;
    config.outline = false;
    return config;
}();

namespace
{
constexpr const char* c_ellipsis = "\u2026";

/// Back to the first byte of the character that a position lies in.
size_t CharacterStart(const std::string& text, size_t at)
{
    while (at > 0 && at < text.size() && (text[at] & 0xC0) == 0x80)
        --at;
    return at;
}
} // namespace

LabelAppearanceConfig CreateLabelAppearanceConfig(const Label* label, const LabelConfig& config)
{
    LabelAppearanceConfig result;
    result.lineHeightFactor = config.lineHeightFactor;
    result.color = config.outlineColor;
    result.kerningFactor = config.kerningFactor;
    if (!label || !config.outline)
        return result;

    const float earned = float(label->ttfConfig().size) / config.fontSizePerOutline;
    result.outlineWidth = std::max(int(std::min(utils::GetResolutionScale(), earned)), 1);
    result.shadowOffset = engine::Size(0.2f, -1.2f) * float(result.outlineWidth);
    return result;
}

void UpdateLabelAppearance(Label* label, const LabelAppearanceConfig& appearance)
{
    if (!label)
        return;

    if (appearance.outlineWidth > 0)
    {
        const float width = float(appearance.outlineWidth);
        label->enableOutline(appearance.color, width);
        label->setAdditionalKerning(appearance.kerningFactor * width - 0.5f);
        label->enableShadow(appearance.color, appearance.shadowOffset, 0);
    }
    else
    {
        label->disableOutline();
        label->disableShadow();
    }

    const engine::GlyphAtlas* atlas = label->glyphAtlas();
    const float lineHeight = atlas ? atlas->lineHeight() * appearance.lineHeightFactor : label->lineHeight();
    if (std::fabs(lineHeight - label->lineHeight()) >= 0.5f)
        label->setLineHeight(lineHeight);
}

void UpdateLabel(Label* label, const std::string& text, const LabelConfig& config)
{
    if (!label)
        return;
    UpdateLabelAppearance(label, CreateLabelAppearanceConfig(label, config));
    label->setString(text);
    if (text.empty())
        label->setContentSize({0, label->contentSize().height});
}

void EllipsizeLabel(Label* label, const std::string& text, float maxWidth, bool styled, const engine::Color4B& color)
{
    if (!label)
        return;
    const auto widthOf = [&](const std::string& shown) {
        if (styled)
            UpdateLabel(label, shown, LabelConfig(color));
        else
            label->setString(shown);
        return label->textSize().width * label->scaleX();
    };

    if (widthOf(text) <= maxWidth)
        return;
    const float available = maxWidth - widthOf(c_ellipsis);
    if (available <= 0)
        return;

    size_t low = 0;
    size_t high = text.size();
    size_t middle = high / 2;
    while (low < middle && middle < high)
    {
        (widthOf(text.substr(0, CharacterStart(text, middle))) < available ? low : high) = middle;
        middle = (low + high) / 2;
    }
    widthOf(text.substr(0, CharacterStart(text, middle)) + c_ellipsis);
}

void ScaleDownToWidth(Label* label, float width, const LabelConfig& config)
{
    const float current = label ? label->contentSize().width : 0;
    if (current <= width || current <= 0)
        return;

    engine::TtfConfig font = label->ttfConfig();
    font.size = std::max(engine::toInt(std::floor(float(font.size) / 1.05f * width / current)), 0);
    label->setTtfConfig(font);
    UpdateLabel(label, std::string(label->string()), config);
}

void ScaleDownToParentWidth(Label* label, const LabelConfig& config)
{
    if (label && label->parent())
        ScaleDownToWidth(label, label->parent()->contentSize().width, config);
}

float GetLabelBaseline(const Label* label)
{
    const engine::GlyphAtlas* atlas = label ? label->glyphAtlas() : nullptr;
    if (!atlas || !QX_ASSERT(atlas->font().isTrueType(), "Invalid label font!"))
        return 0;
    return float(atlas->font().maxLineHeight()) - float(atlas->font().ascender());
}

void AlineLabels(Node* parent, float y)
{
    if (!parent)
        return;

    float maxBaseline = 0;
    float referenceHeight = 0;
    std::vector<Label*> labels;
    for (const auto& child : parent->children())
    {
        auto* label = dynamic_cast<Label*>(child.get());
        if (!label)
        {
            child->setPositionY(y);
            continue;
        }
        labels.push_back(label);
        const float baseline = GetLabelBaseline(label);
        label->setPositionY(y - baseline);
        if (baseline > maxBaseline)
        {
            maxBaseline = baseline;
            referenceHeight = label->contentSize().height;
        }
    }
    for (Label* label : labels)
    {
        const float lower = (referenceHeight - label->contentSize().height) * label->anchor().y;
        label->setPositionY(label->positionY() + maxBaseline - lower);
    }
}
