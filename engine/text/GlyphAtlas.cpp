#include "engine/text/GlyphAtlas.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/text/GlyphPages.h"
#include "engine/text/Ink.h"

#include <hb.h>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_SIZES_H

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <tuple>
#include <unordered_map>

namespace engine
{

namespace
{

constexpr int LoadFlags = FT_LOAD_TARGET_LIGHT | FT_LOAD_RENDER;
constexpr const char* FallbackFonts[] = {"fonts/fallback.ttf", "fonts/emoji.ttf"}; // for letters that others lack

float s_screenScale = 1.0f;
unsigned s_edition = 0;

FT_Library library()
{
    static FT_Library instance = [] {
        FT_Library result = nullptr;
        FT_Init_FreeType(&result);
        return result;
    }();
    return instance;
}

float pixels(FT_Pos value26_6)
{
    return float(value26_6) / 64.0f;
}

float advanceOf(FT_GlyphSlot slot)
{
    return std::round(pixels(slot->advance.x));
}

/// Where a font was found first; each word of a rich text asks.
const std::string& fontPath(const std::string& file)
{
    static auto* found = new std::map<std::string, std::string>;
    std::string& path = (*found)[file];
    if (path.empty())
        path = files::fullPath(file);
    return path;
}

/// A font file: what all its sizes share. It lives as long as the program.
class Typeface
{
public:
    static std::map<std::string, Typeface*>& all()
    {
        static auto* typefaces = new std::map<std::string, Typeface*>;
        return *typefaces;
    }

    /// Null, with a line in the log, when the file is no font.
    static Typeface* get(const std::string& path)
    {
        Typeface*& typeface = all()[path];
        if (typeface)
            return typeface;

        const Data data = files::readData(path);
        FT_Face face = nullptr;
        if (!data.empty() && !FT_New_Memory_Face(library(), data.bytes(), FT_Long(data.size()), 0, &face))
            return typeface = new Typeface(data, face);
        logError("%s: no font that can be read", path.c_str());
        return nullptr;
    }

    bool has(uint32_t codePoint) const { return FT_Get_Char_Index(m_face, codePoint) != 0; }

    /// Makes it the current size; null for one that the font doesn't have.
    FT_Size useSize(float pixels)
    {
        const auto size26_6 = FT_F26Dot6(std::lround(pixels * 64));
        const auto [entry, isNew] = m_sizes.try_emplace(size26_6);
        FT_Size& size = entry->second;
        if (isNew && size26_6 > 0)
            FT_New_Size(m_face, &size);
        if (size)
            FT_Activate_Size(size);
        if (isNew && size && FT_Set_Char_Size(m_face, 0, size26_6, 0, 0))
            size = nullptr;
        return size;
    }

    /// Frees all sizes. They come back when they are used.
    void forgetSizes()
    {
        for (const auto& [pixels, size] : std::exchange(m_sizes, {}))
            FT_Done_Size(size);
    }

    /// Good until the next letter is drawn; null when that fails.
    FT_GlyphSlot draw(uint32_t codePoint, float size)
    {
        return useSize(size) && !FT_Load_Char(m_face, codePoint, LoadFlags) ? m_face->glyph : nullptr;
    }

    /// The kerning of two letters, as a part of the font's size.
    float kerning(uint32_t left, uint32_t right)
    {
        const bool isCommon = left < Common && right < Common;
        float& known = isCommon ? m_commonKernings[left * Common + right]
                                : m_kernings.try_emplace(uint64_t(left) << 32 | right, NAN).first->second;
        if (std::isnan(known))
            known = measureKerning(left, right);
        return known;
    }

private:
    static constexpr uint32_t Common = 128; // code points whose pairs are found without a search

    Typeface(const Data& data, FT_Face face) : m_data(data), m_face(face)
    {
        m_commonKernings.fill(NAN);
        hb_blob_t* blob =
            hb_blob_create(m_data.text().data(), unsigned(m_data.size()), HB_MEMORY_MODE_READONLY, {}, {});
        hb_face_t* shaperFace = hb_face_create(blob, 0);
        m_shaper = hb_font_create(shaperFace);
        hb_face_destroy(shaperFace);
        hb_blob_destroy(blob);
    }

    /// Most fonts keep their kerning in tables that only a shaper reads.
    float measureKerning(uint32_t left, uint32_t right) const
    {
        if (!has(left) || !has(right))
            return 0;
        static const hb_feature_t noLigatures[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, unsigned(-1)},
                                                   {HB_TAG('c', 'l', 'i', 'g'), 0, 0, unsigned(-1)}};
        const uint32_t pair[] = {left, right};
        hb_buffer_clear_contents(m_pair);
        hb_buffer_add_codepoints(m_pair, pair, 2, 0, 2);
        hb_buffer_guess_segment_properties(m_pair);
        hb_buffer_set_direction(m_pair, HB_DIRECTION_LTR);
        hb_shape(m_shaper, m_pair, noLigatures, 2);
        if (hb_buffer_get_length(m_pair) != 2)
            return 0;
        const hb_position_t kerned = hb_buffer_get_glyph_positions(m_pair, nullptr)->x_advance;
        const hb_position_t alone =
            hb_font_get_glyph_h_advance(m_shaper, hb_buffer_get_glyph_infos(m_pair, nullptr)->codepoint);
        return float(kerned - alone) / float(hb_face_get_upem(hb_font_get_face(m_shaper)));
    }

    Data m_data; // face and shaper read from it
    FT_Face m_face;
    std::map<FT_F26Dot6, FT_Size> m_sizes;
    hb_font_t* m_shaper = nullptr; // in the font's own units
    hb_buffer_t* m_pair = hb_buffer_create();
    std::array<float, Common * Common> m_commonKernings;
    std::unordered_map<uint64_t, float> m_kernings;
};

/// A font of size 0 has no letters.
class SizedFont final : public Font
{
public:
    SizedFont(Typeface& typeface, int size) : m_typeface(typeface), m_size(size)
    {
        if (const FT_Size scaled = typeface.useSize(float(size)))
            m_metrics = scaled->metrics;
    }

    bool isTrueType() const override { return true; }
    int maxLineHeight() const override { return int(std::ceil(pixels(m_metrics.height))); }
    int ascender() const override { return int(std::ceil(pixels(m_metrics.ascender))); }

    float advance(uint32_t codePoint) const override
    {
        const FT_GlyphSlot slot = draw(codePoint);
        return slot ? advanceOf(slot) : 0.0f;
    }

    /// From this font, else from a fallback; a letter that all lack is this font's box. Null for skin tones, which
    /// would stand behind their emoji as squares.
    FT_GlyphSlot draw(uint32_t codePoint, float scale = 1.0f) const
    {
        if (codePoint >= 0x1F3FB && codePoint <= 0x1F3FF)
            return nullptr;
        const float size = float(m_size) * scale;
        if (m_typeface.has(codePoint))
            return m_typeface.draw(codePoint, size);
        for (const char* font : FallbackFonts)
            if (const std::string& path = fontPath(font); !path.empty())
                if (Typeface* fallback = Typeface::get(path); fallback && fallback->has(codePoint))
                    return fallback->draw(codePoint, size);
        return m_typeface.draw(codePoint, size);
    }

    /// As large as the screen shows them, unless they would be too large for a page.
    float drawingScale() const
    {
        constexpr float Largest = 500; // pixels
        return std::min(s_screenScale, std::max(1.0f, Largest / float(std::max(m_size, 1))));
    }

    float kerning(uint32_t left, uint32_t right) const
    {
        const float part = m_typeface.kerning(left, right);
        return part == 0 ? 0 : std::round(part * float(m_size));
    }

private:
    Typeface& m_typeface;
    int m_size;
    FT_Size_Metrics m_metrics{};
};

/// The offset is in pixels, too.
Glyph placed(const Ink& ink, const Vec2& offset, float pixel, float advance)
{
    const GlyphPages::Place place = GlyphPages::instance().add(ink);
    const Rect rect(float(place.x), float(place.y), float(ink.width), float(ink.height));
    return {place.page, rect, pixel, offset * pixel, advance};
}

Glyph drawPlain(const SizedFont& font, uint32_t codePoint)
{
    const float scale = font.drawingScale();
    const FT_GlyphSlot slot = font.draw(codePoint, scale);
    if (!slot)
        return {};
    const Ink ink(slot->bitmap.buffer, int(slot->bitmap.width), int(slot->bitmap.rows), slot->bitmap.pitch);
    const Vec2 offset(float(slot->bitmap_left), float(slot->bitmap_top - ink.height));
    Glyph glyph = placed(ink, offset, 1 / scale, advanceOf(slot));
    if (scale != 1)
        glyph.advance = font.advance(codePoint); // so that every text is as long on any screen
    return glyph;
}

Glyph drawOutline(const Glyph& plain, int width)
{
    const float advance = plain.advance > 0.0f ? plain.advance + 2.0f * float(width) : 0.0f;
    if (plain.page < 0)
        return {.advance = advance};
    const float radius = float(width) / plain.pixel;
    const auto reach = float(Ink::reach(radius));
    const Ink ink = GlyphPages::instance().copy(plain.page, plain.rect).broadened(radius);
    return placed(ink, plain.offset / plain.pixel - Vec2(reach, reach), plain.pixel, advance);
}

/// By font file, size and outline.
std::map<std::tuple<std::string, int, int>, GlyphAtlas*>& atlases()
{
    static auto* all = new std::map<std::tuple<std::string, int, int>, GlyphAtlas*>;
    return *all;
}

} // namespace

struct GlyphAtlas::State
{
    const SizedFont* font = nullptr;
    int outline = 0;
    GlyphAtlas* plain = nullptr;
    std::unordered_map<uint32_t, Glyph> glyphs;
    const Glyph* common[128] = {}; // the most used ones, found without a search

    Glyph draw(uint32_t codePoint) const
    {
        return outline > 0 ? drawOutline(plain->glyph(codePoint), outline) : drawPlain(*font, codePoint);
    }
};

void GlyphAtlas::setScreenScale(float scale)
{
    if (scale == s_screenScale)
        return;
    s_screenScale = scale;
    ++s_edition;
    for (const auto& [key, atlas] : atlases())
    {
        atlas->m_state->glyphs.clear();
        std::ranges::fill(atlas->m_state->common, nullptr);
    }
    for (const auto& [path, typeface] : Typeface::all())
        if (typeface)
            typeface->forgetSizes();
    GlyphPages::instance().clear();
}

float GlyphAtlas::screenScale()
{
    return s_screenScale;
}

unsigned GlyphAtlas::edition()
{
    return s_edition;
}

GlyphAtlas* GlyphAtlas::get(const TtfConfig& config)
{
    const std::string& path = fontPath(config.file);
    if (path.empty())
    {
        logError("%s: no such font", config.file.c_str());
        return nullptr;
    }

    constexpr int LargestSize = 1000;
    constexpr int WidestOutline = 100;
    if (config.size > LargestSize || config.outline > WidestOutline)
    {
        logError("%s: letters of size %d with an outline of %d are too large", config.file.c_str(), config.size,
                 config.outline);
        return nullptr;
    }

    const auto key = std::tuple(path, std::max(config.size, 0), std::max(config.outline, 0));
    const auto found = atlases().find(key);
    if (found != atlases().end())
        return found->second;

    Typeface* typeface = Typeface::get(path);
    if (!typeface)
        return nullptr;
    auto* atlas = new GlyphAtlas;
    State& state = *(atlas->m_state = new State);
    state.outline = std::get<2>(key);
    state.plain = state.outline > 0 ? get({config.file, config.size}) : atlas;
    state.font = state.outline > 0 ? state.plain->m_state->font : new SizedFont(*typeface, std::get<1>(key));
    return atlases().emplace(key, atlas).first->second;
}

Texture* GlyphAtlas::texture(int page)
{
    return GlyphPages::instance().texture(page);
}

GlyphAtlas& GlyphAtlas::plain() const
{
    return *m_state->plain;
}

const Font& GlyphAtlas::font() const
{
    return *m_state->font;
}

float GlyphAtlas::lineHeight() const
{
    return float(m_state->font->maxLineHeight());
}

const Glyph& GlyphAtlas::glyph(uint32_t codePoint)
{
    const bool isCommon = codePoint < std::size(m_state->common);
    if (isCommon && m_state->common[codePoint])
        return *m_state->common[codePoint];

    auto found = m_state->glyphs.find(codePoint);
    if (found == m_state->glyphs.end())
        found = m_state->glyphs.emplace(codePoint, m_state->draw(codePoint)).first;
    if (isCommon)
        m_state->common[codePoint] = &found->second;
    return found->second;
}

float GlyphAtlas::kerning(uint32_t left, uint32_t right) const
{
    return m_state->font->kerning(left, right);
}

} // namespace engine
