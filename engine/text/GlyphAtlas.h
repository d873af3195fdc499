#pragma once

#include "engine/base/Geometry.h"
#include "engine/text/Label.h"

#include <cstdint>

namespace engine
{

class Texture;

/// A font file at one size; shared by its atlases.
class Font
{
public:
    virtual ~Font() = default;
    virtual bool isTrueType() const = 0;
    /// Whole pixels.
    virtual int maxLineHeight() const = 0;
    virtual int ascender() const = 0;
    virtual float advance(uint32_t codePoint) const = 0;
};

struct Glyph
{
    int page = -1;      // none for letters without ink
    Rect rect;          // in pixels of the page, y down
    float pixel = 1.0f; // how large one of them is, in points
    Vec2 offset;        // from the pen on the baseline to the picture's lower left corner
    float advance = 0.0f;
};

/// The letters of one font, size and outline, drawn on first use and shared by all labels. With an outline the pictures
/// are the letters' broadened shapes, to be laid under the plain letters, and every advance is wider by both sides.
class GlyphAtlas
{
public:
    static constexpr int PageSize = 1024;

    /// Null when there is no such font file.
    static GlyphAtlas* get(const TtfConfig& config);
    /// How many pixels of the screen a point takes. Letters are drawn as large as they are seen; what is measured
    /// stays.
    static void setScreenScale(float scale);
    static float screenScale();
    /// Another one whenever all letters are drawn anew, and lie elsewhere.
    static unsigned edition();
    /// The picture that holds a page of letters, of all fonts together; brought up to date by this call.
    static Texture* texture(int page);

    /// The same letters without outline.
    GlyphAtlas& plain() const;
    const Font& font() const;
    /// Common to all lines of that font and size.
    float lineHeight() const;
    /// Stays where it is until the next edition.
    const Glyph& glyph(uint32_t codePoint);
    /// Whole pixels between two neighbours.
    float kerning(uint32_t left, uint32_t right) const;

private:
    GlyphAtlas() = default;
    struct State;
    State* m_state = nullptr; // atlases live as long as the program
};

} // namespace engine
