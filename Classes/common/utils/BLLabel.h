#pragma once

#include "common/utils/LabelUtils.h"
#include "engine/text/Label.h"

namespace label
{
class ObjectFactory;

enum class ResizeMode
{
    FitText = 0,
    FixedWidth = 1 // lines wrap at the width of the dimensions
};

/// A text with markup. What is set counts from the next text on.
class BLLabel : public engine::Node
{
public:
    static BLLabel* create() { return engine::make<BLLabel>(); }
    /// Hides a plain label and takes its place and look, not its text.
    static BLLabel* createWithReplace(engine::Label* label, const LabelConfig* config = nullptr);
    BLLabel();

    void SetText(const std::string& text, ObjectFactory* factory = nullptr);

    void SetFontName(const std::string& file) { m_fontName = file; }
    void SetFontSize(float size) { m_fontSize = size; }
    void SetTextColor(const engine::Color4B& color) { m_textColor = color; }
    void SetAlignment(engine::HAlign alignment) { m_alignment = alignment; }
    void SetLineSpacing(float spacing) { m_lineSpacing = spacing; }
    void SetAutoLead(float lead) { m_autoLead = lead; }
    void SetLabelConfig(const LabelConfig& config) { m_config = config; }
    void SetDimensions(const engine::Size& size, ResizeMode mode);
    const engine::Size& GetDimensions() const { return m_dimensions; }

private:
    std::string m_fontName;
    float m_fontSize = 24;
    engine::Color4B m_textColor = engine::Color4B::White;
    LabelConfig m_config;
    engine::Size m_dimensions;
    ResizeMode m_resizeMode = ResizeMode::FitText;
    float m_lineSpacing = 0;
    float m_autoLead = 0; // 0 = off
    engine::HAlign m_alignment = engine::HAlign::Center;
};
} // namespace label
