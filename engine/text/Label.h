#pragma once

#include "engine/base/Geometry.h"
#include "engine/render/Blend.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

#include <memory>
#include <optional>
#include <string>

namespace engine
{

class GlyphAtlas;

struct TtfConfig
{
    std::string file;
    int size = 0; // whole pixels; 0 shows nothing
    bool distanceField = false;
    int outline = 0; // the same thing as the label's outline effect

    bool operator==(const TtfConfig&) const = default;
};

enum class HAlign
{
    Left = 0,
    Center = 1,
    Right = 2,
};
enum class VAlign
{
    Top = 0,
    Center = 1,
    Bottom = 2,
};

/// A text. It is laid out when somebody asks for a size, so sizes are right at once after a change.
class Label : public Node, public Blendable
{
public:
    struct Outline
    {
        Color4B color;
        float width = 0.0f;
    };
    struct Shadow
    {
        Color4B color;
        Size offset;
        int blur = 0; // read as 0
    };

    static Label* create();
    /// Null when there is no such font. A side of the box that is 0 sets no limit; a width alone wraps the text.
    static Label* createWithTTF(const std::string& text, const std::string& file, float size, const Size& box = {},
                                HAlign h = HAlign::Left, VAlign v = VAlign::Top);
    static Label* createWithTTF(const TtfConfig& config, const std::string& text, HAlign h = HAlign::Left,
                                int maxLineWidth = 0);
    static const std::string& defaultFont();
    /// Uses the default font, whatever the name.
    static Label* createWithSystemFont(const std::string& text, const std::string& font, float size,
                                       const Size& box = {}, HAlign h = HAlign::Left, VAlign v = VAlign::Top);

    Label();
    ~Label() override;

    const std::string& string() const { return m_text; }
    /// UTF-8; "\n" breaks lines. Setting the same text again costs nothing.
    virtual void setString(const std::string& text);
    const TtfConfig& ttfConfig() const { return m_config; }
    /// False when there is no such font; the label then keeps the old one.
    virtual bool setTtfConfig(const TtfConfig& config);
    /// Null until a font is set.
    GlyphAtlas* glyphAtlas() const { return m_atlas; }

    const Size& dimensions() const { return m_box; }
    virtual void setDimensions(const Size& box);
    /// A text that is wider or higher is drawn smaller, down to SmallestFit of its size; 0 sets no limit. A new box
    /// ends this.
    void setFitSize(const Size& size);
    const Size& fitSize() const { return m_fit; }
    static constexpr float SmallestFit = 0.6f;
    float maxLineWidth() const { return m_maxLineWidth; }
    void setMaxLineWidth(float width);
    HAlign horizontalAlignment() const { return m_hAlign; }
    VAlign verticalAlignment() const { return m_vAlign; }
    void setAlignment(HAlign h, VAlign v);
    void setHorizontalAlignment(HAlign h) { setAlignment(h, m_vAlign); }
    void setVerticalAlignment(VAlign v) { setAlignment(m_hAlign, v); }
    /// In pixels; a new font sets it to the atlas's common one.
    float lineHeight() const { return m_lineHeight; }
    void setLineHeight(float height);
    float additionalKerning() const { return m_kerning; }
    void setAdditionalKerning(float kerning);
    void setBreaksInsideWords(bool breaks);

    /// Multiplied with the node colour.
    const Color4B& textColor() const { return m_textColor; }
    virtual void setTextColor(const Color4B& color);
    const std::optional<Outline>& outline() const { return m_outline; }
    virtual void enableOutline(const Color4B& color, float width);
    const std::optional<Shadow>& shadow() const { return m_shadow; }
    virtual void enableShadow(const Color4B& color = {0, 0, 0, 255}, const Size& offset = {2, -2}, int blur = 0);
    void disableOutline();
    void disableShadow();
    void disableEffects();

    /// The size of the box where one is set, else of the text. `setContentSize` holds until text, font or box change.
    const Size& contentSize() const override;
    void setContentSize(const Size& size) override;
    /// The size of the rendered text, apart from the box.
    Size textSize() const;
    int lineCount() const;
    float lastLineWidth() const;
    /// The lower end of a caret that stands before the character of that index, or behind the last one.
    Vec2 caretPlace(size_t index) const;

    void setBlendFunc(const BlendFunc& blend) override { m_blend = blend; }
    const BlendFunc& blendFunc() const override { return m_blend; }
    void draw(Renderer& renderer, const Mat4& transform, uint32_t flags) override;

protected:
    void updateColor() override;
    /// Places the letters now when something changed.
    void layOut() const;

private:
    struct Layout; // placed letters and their quads

    void setOutlineWidth(int width);
    enum class Effect
    {
        NewSize, // also drops a size set by hand
        NewLines,
    };
    template <class T>
    void change(T& member, const T& value, Effect effect);
    void breakLinesToFit() const;
    Vec2 lineStart(size_t line) const;
    void writeQuads() const;
    void writeColors() const;

    std::string m_text;
    TtfConfig m_config;
    GlyphAtlas* m_atlas = nullptr; // shared, lives as long as the process
    Size m_box;
    Size m_fit;
    float m_maxLineWidth = 0.0f;
    float m_lineHeight = 0.0f;
    float m_kerning = 0.0f;
    HAlign m_hAlign = HAlign::Left;
    VAlign m_vAlign = VAlign::Top;
    Color4B m_textColor{255, 255, 255, 255};
    std::optional<Outline> m_outline;
    std::optional<Shadow> m_shadow;
    BlendFunc m_blend;
    bool m_breakInsideWords = false;
    std::unique_ptr<Layout> m_layout;
};

} // namespace engine
