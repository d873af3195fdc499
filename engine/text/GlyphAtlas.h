#pragma once

#include "engine/base/Geometry.h"
#include "engine/text/Label.h"

#include <cstdint>

namespace engine
{

class Texture;

/// A font file; shared by its atlases.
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
    Texture* texture = nullptr; // null for letters without ink
    Rect rect;                  // in pixels of the texture, y down
    Vec2 offset;                // from the pen on the baseline to the picture's lower left corner
    float advance = 0.0f;
};

/// The letters of one font, size and outline, drawn on first use and shared by all labels.
class GlyphAtlas
{
public:
    /// Null when there is no such font file.
    static GlyphAtlas* get(const TtfConfig& config);
    /// Draws all letters anew after the graphics context was lost.
    static void reloadAll();

    const Font& font() const;
    /// Common to all lines of that font and size.
    float lineHeight() const;
    const Glyph& glyph(uint32_t codePoint);
    float kerning(uint32_t left, uint32_t right) const;

private:
    GlyphAtlas();
    struct State;
    State* m_state;
};

} // namespace engine
