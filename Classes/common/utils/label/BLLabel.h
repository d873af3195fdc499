#pragma once

#include "common/utils/scene/LabelUtils.h"
#include "engine/text/Label.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace label
{
namespace internal
{
class Element;
}

/// What a text is like where its markup says nothing else.
struct TextSettings
{
    std::string fontName;
    float fontSize = 24;
    engine::Color4B textColor = engine::Color4B::White;
    LabelConfig config;
    engine::HAlign alignment = engine::HAlign::Center;
    engine::VAlign verticalAlignment = engine::VAlign::Center; // of what stands in a line, and in a larger label
    float lineSpacing = 0;
    float maxWidth = 0; // of lines; 0 never wraps
    bool ellipsize = false;

    bool operator==(const TextSettings&) const = default;
};

/// Makes nodes for the elements <object id="..."/> of a text, by id. Null shows nothing.
using ObjectFactory = std::map<std::string, std::function<engine::Node*(const internal::Element&)>>;

enum class ResizeMode
{
    FitText = 0,
    FixedWidth = 1 // lines wrap at the width of the dimensions
};

/// Makes what a player wrote safe to stand in a text with markup: it is shown as it is.
std::string Escape(const std::string& text);
/// Makes markup from outside safe: when it is broken, or would bring in pictures or objects, it shows as written.
std::string Harmless(const std::string& markup);

/// A text with markup:
///
///     Bring <s color="ff8000" size="1.5">20 logs</s> <img src="icon_log"/><br/>to the mill.
///
/// s         a span; its attributes also hold for everything inside it.
///           color="RRGGBB"  size="1.5" times the usual one  asize="20" in layout units
/// br        a new line; line feeds make none
/// img       a picture: src  scale  inline="true" doesn't make the line higher
/// rsx       an animation: link="model@clip", with "%_%" for "/"  scale  inline  width for wrapping lines
/// object    whatever the factory makes for its id
///
/// What is set counts from the next text on.
class BLLabel : public engine::Node
{
public:
    static BLLabel* create() { return engine::make<BLLabel>(); }
    static BLLabel* create(const std::string& fontName, float fontSize, const engine::Color3B& color,
                           const LabelConfig* config = nullptr);
    /// Hides a plain label and takes its place and look, not its text.
    static BLLabel* createWithReplace(engine::Label* label, const LabelConfig* config = nullptr);
    BLLabel();

    /// The same text again costs nothing. One with broken markup is reported and shows nothing.
    void SetText(const std::string& text, const ObjectFactory* factory = nullptr);

    void SetFontName(const std::string& file) { m_settings.fontName = file; }
    void SetFontSize(float size) { m_settings.fontSize = size; }
    void SetTextColor(const engine::Color4B& color) { m_settings.textColor = color; }
    void SetAlignment(engine::HAlign alignment) { m_settings.alignment = alignment; }
    void SetVerticalAlignment(engine::VAlign alignment) { m_settings.verticalAlignment = alignment; }
    void SetLineSpacing(float spacing) { m_settings.lineSpacing = spacing; }
    void SetLabelConfig(const LabelConfig& config) { m_settings.config = config; }
    /// The text ends with its first line, and with "…" when there is more.
    void SetEllipsize(bool ellipsize) { m_settings.ellipsize = ellipsize; }
    void SetResizeMode(ResizeMode mode) { m_resizeMode = mode; }
    void SetDimensions(const engine::Size& size, ResizeMode mode);
    /// A text of more lines gets a smaller font; 0 sets no limit. New dimensions end this.
    void SetMaxLines(int lines) { m_maxLines = lines; }
    const engine::Size& GetDimensions() const { return m_dimensions; }

    /// The lines in their order.
    std::vector<engine::RefPtr<engine::Node>> GetLines() const;
    bool IsEmpty() const;

    /// A larger size leaves room around the text, by its alignments.
    void setContentSize(const engine::Size& size) override;

private:
    engine::Node* Build(const TextSettings& settings, const ObjectFactory* factory) const;
    engine::Node* BuildToFit(const ObjectFactory* factory) const;

    TextSettings m_settings;
    engine::Size m_dimensions;
    ResizeMode m_resizeMode = ResizeMode::FitText;
    int m_maxLines = 0;

    engine::Node* m_root = nullptr; // the lines, a child; null for a broken text
    std::string m_text;             // as shown
    TextSettings m_textSettings;    // with which it was built
};
} // namespace label
