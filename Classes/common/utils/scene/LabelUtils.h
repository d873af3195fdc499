#pragma once

#include "engine/base/Geometry.h"

#include <concepts>
#include <string>

namespace engine
{
class Label;
class Node;
} // namespace engine

/// The game's text style: an outline with a drop shadow, as wide as font size and screen allow.
struct LabelConfig
{
    explicit LabelConfig(const engine::Color4B& colour = {0, 0, 0, 255}) : outlineColor(colour) {}

    float lineHeightFactor = 1;   // of the font's common line height
    float kerningFactor = -1.5f;  // for each pixel of outline
    engine::Color4B outlineColor; // of the shadow too
    bool outline = true;
    float fontSizePerOutline = 20; // a font of this size gets one pixel of outline

    bool operator==(const LabelConfig&) const = default;
};

/// The style worked out for one label.
struct LabelAppearanceConfig
{
    float lineHeightFactor = 1;
    int outlineWidth = 0; // pixels; 0: neither outline nor shadow
    engine::Size shadowOffset;
    engine::Color4B color;
    float kerningFactor = 0;
};

extern const LabelConfig defaultLabelConfig;
/// Neither outline nor shadow, for dark texts.
extern const LabelConfig plainLabelConfig;

// Every function takes a label or a layout's label member, and does nothing for one that isn't there.

LabelAppearanceConfig CreateLabelAppearanceConfig(const engine::Label* label, const LabelConfig& config);
void UpdateLabelAppearance(engine::Label* label, const LabelAppearanceConfig& appearance);

/// Styles a label and sets its text.
void UpdateLabel(engine::Label* label, const std::string& text, const LabelConfig& config = defaultLabelConfig);

/// Sets a text, shortened by an ellipsis when it is wider than allowed. Only a styled label uses the colour.
void EllipsizeLabel(engine::Label* label, const std::string& text, float maxWidth, bool styled = false,
                    const engine::Color4B& color = {0, 0, 0, 255});

/// Lowers the font size of a label that is wider than that.
void ScaleDownToWidth(engine::Label* label, float width, const LabelConfig& config = defaultLabelConfig);
void ScaleDownToParentWidth(engine::Label* label, const LabelConfig& config = defaultLabelConfig);

/// The distance from the bottom of a line to its baseline, in pixels.
float GetLabelBaseline(const engine::Label* label);
/// Puts a node's labels on one baseline and its other children at that height.
void AlineLabels(engine::Node* parent, float y);

template <class T>
concept LabelMember = requires(const T& member)
{
    {
        member.GetNode()
        } -> std::convertible_to<engine::Label*>;
};

void UpdateLabelAppearance(const LabelMember auto& member, const LabelAppearanceConfig& appearance)
{
    UpdateLabelAppearance(member.GetNode(), appearance);
}

void UpdateLabel(const LabelMember auto& member, const std::string& text,
                 const LabelConfig& config = defaultLabelConfig)
{
    UpdateLabel(member.GetNode(), text, config);
}

void EllipsizeLabel(const LabelMember auto& member, const std::string& text, float maxWidth, bool styled = false,
                    const engine::Color4B& color = {0, 0, 0, 255})
{
    EllipsizeLabel(member.GetNode(), text, maxWidth, styled, color);
}

void ScaleDownToWidth(const LabelMember auto& member, float width, const LabelConfig& config = defaultLabelConfig)
{
    ScaleDownToWidth(member.GetNode(), width, config);
}

void ScaleDownToParentWidth(const LabelMember auto& member, const LabelConfig& config = defaultLabelConfig)
{
    ScaleDownToParentWidth(member.GetNode(), config);
}
