#include "engine/text/GlyphAtlas.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/text/GlyphPages.h"

#include <hb-ft.h>
#include <hb.h>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <memory>
#include <tuple>
#include <unordered_map>

namespace engine
{

namespace
{

constexpr int LoadFlags = FT_LOAD_TARGET_LIGHT;
constexpr const char* FallbackFont = "fonts/fallback.ttf"; // has the letters that other fonts lack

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

/// Where a font was found first; each word of a rich text asks.
const std::string& fontPath(const std::string& file)
{
    static auto* found = new std::map<std::string, std::string>;
    std::string& path = (*found)[file];
    if (path.empty())
        path = files::fullPath(file);
    return path;
}

/// The bytes of a font file, read once for all sizes.
Data fontData(const std::string& path)
{
    static auto* cache = new std::map<std::string, Data>;
    Data& data = (*cache)[path];
    if (data.empty())
        data = files::readData(path);
    return data;
}

class FreeTypeFont;
FreeTypeFont* sharedFont(const std::string& path, int size);

class FreeTypeFont final : public Font
{
public:
    /// Null when the file is no font.
    static std::unique_ptr<FreeTypeFont> open(const std::string& path, int size)
    {
        auto font = std::unique_ptr<FreeTypeFont>(new FreeTypeFont);
        font->m_data = fontData(path);
        font->m_size = size;
        const auto length = FT_Long(font->m_data.size());
        if (!length || FT_New_Memory_Face(library(), font->m_data.bytes(), length, 0, &font->m_face))
            return nullptr;
        if (size > 0 && !FT_Set_Pixel_Sizes(font->m_face, 0, FT_UInt(size)))
            font->m_shaper = hb_ft_font_create_referenced(font->m_face);
        return font;
    }

    ~FreeTypeFont() override
    {
        hb_font_destroy(m_shaper);
        if (m_face)
            FT_Done_Face(m_face);
    }

    /// A font of size 0 has no letters.
    bool isEmpty() const { return !m_shaper; }
    bool isTrueType() const override { return true; }
    int maxLineHeight() const override { return isEmpty() ? 0 : int(std::ceil(pixels(m_face->size->metrics.height))); }
    int ascender() const override { return isEmpty() ? 0 : int(std::ceil(pixels(m_face->size->metrics.ascender))); }

    float advance(uint32_t codePoint) const override
    {
        const FT_GlyphSlot slot = loadSlot(codePoint);
        return slot ? std::round(pixels(slot->advance.x)) : 0.0f;
    }

    /// The letter's shape, to be freed by the caller; null without one.
    FT_Glyph load(uint32_t codePoint) const
    {
        FT_Glyph glyph = nullptr;
        const FT_GlyphSlot slot = loadSlot(codePoint);
        return slot && !FT_Get_Glyph(slot, &glyph) ? glyph : nullptr;
    }

    float kerning(uint32_t left, uint32_t right)
    {
        const bool isCommon = left < Common && right < Common;
        int8_t& known = isCommon ? m_commonKernings[left * Common + right]
                                 : m_kernings.try_emplace(uint64_t(left) << 32 | right, Unknown).first->second;
        if (known == Unknown)
            known = measureKerning(left, right);
        return known;
    }

private:
    static constexpr uint32_t Common = 128; // code points whose pairs are found without a search
    static constexpr int8_t Unknown = 127;

    FreeTypeFont() { m_commonKernings.fill(Unknown); }

    bool has(uint32_t codePoint) const { return FT_Get_Char_Index(m_face, codePoint) != 0; }

    /// From this font, else from the fallback; a letter that both lack is this font's box.
    FT_GlyphSlot loadSlot(uint32_t codePoint) const
    {
        if (isEmpty())
            return nullptr;
        const FreeTypeFont* font = this;
        if (!has(codePoint) && !fontPath(FallbackFont).empty())
            if (const FreeTypeFont* fallback = sharedFont(fontPath(FallbackFont), m_size);
                fallback && fallback->has(codePoint))
                font = fallback;
        return FT_Load_Char(font->m_face, codePoint, LoadFlags) ? nullptr : font->m_face->glyph;
    }

    /// Most fonts keep their kerning in tables that only a shaper reads. Whole pixels.
    int8_t measureKerning(uint32_t left, uint32_t right) const
    {
        if (isEmpty() || !has(left) || !has(right))
            return 0;
        static const hb_feature_t noLigatures[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, unsigned(-1)},
                                                   {HB_TAG('c', 'l', 'i', 'g'), 0, 0, unsigned(-1)}};
        hb_buffer_t* buffer = hb_buffer_create();
        const uint32_t pair[] = {left, right};
        hb_buffer_add_codepoints(buffer, pair, 2, 0, 2);
        hb_buffer_guess_segment_properties(buffer);
        hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
        hb_shape(m_shaper, buffer, noLigatures, 2);
        unsigned count = 0;
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
        const hb_glyph_info_t* letters = hb_buffer_get_glyph_infos(buffer, nullptr);
        const float result =
            count == 2 ? pixels(places[0].x_advance - hb_font_get_glyph_h_advance(m_shaper, letters[0].codepoint)) : 0;
        hb_buffer_destroy(buffer);
        return int8_t(std::clamp(std::round(result), -126.0f, 126.0f));
    }

    std::array<int8_t, Common * Common> m_commonKernings;
    std::unordered_map<uint64_t, int8_t> m_kernings;
    Data m_data; // the face reads from it
    int m_size = 0;
    FT_Face m_face = nullptr;
    hb_font_t* m_shaper = nullptr;
};

FreeTypeFont* sharedFont(const std::string& path, int size)
{
    static auto* fonts = new std::map<std::pair<std::string, int>, std::unique_ptr<FreeTypeFont>>;
    const auto key = std::pair(path, size);
    const auto found = fonts->find(key);
    if (found != fonts->end())
        return found->second.get();

    std::unique_ptr<FreeTypeFont> font = FreeTypeFont::open(path, size);
    if (!font)
    {
        logError("%s: no font that can be read", path.c_str());
        return nullptr;
    }
    return fonts->emplace(key, std::move(font)).first->second.get();
}

void broaden(FT_Glyph& glyph, int width)
{
    static FT_Stroker stroker = [] {
        FT_Stroker result = nullptr;
        FT_Stroker_New(library(), &result);
        return result;
    }();
    FT_Stroker_Set(stroker, width * 64, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
}

void drawInto(Glyph& result, FT_Glyph& glyph)
{
    if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true))
        return;
    const auto* picture = reinterpret_cast<FT_BitmapGlyph>(glyph);
    const FT_Bitmap& bitmap = picture->bitmap;
    const int width = int(bitmap.width);
    const int height = int(bitmap.rows);
    const GlyphPages::Place place = GlyphPages::instance().add(bitmap.buffer, width, height, bitmap.pitch);
    result.page = place.page;
    result.rect = Rect(float(place.x), float(place.y), float(width), float(height));
    result.offset = Vec2(float(picture->left), float(picture->top - height));
}

} // namespace

struct GlyphAtlas::State
{
    FreeTypeFont* font = nullptr;
    int outline = 0;
    GlyphAtlas* plain = nullptr;
    std::unordered_map<uint32_t, Glyph> glyphs;
    const Glyph* common[128] = {}; // the most used ones, found without a search

    Glyph draw(uint32_t codePoint) const
    {
        Glyph result;
        result.advance = font->advance(codePoint);
        if (result.advance > 0.0f)
            result.advance += 2.0f * float(outline);
        FT_Glyph glyph = font->load(codePoint);
        if (!glyph)
            return result;
        if (outline > 0)
            broaden(glyph, outline);
        drawInto(result, glyph);
        FT_Done_Glyph(glyph);
        return result;
    }
};

GlyphAtlas* GlyphAtlas::get(const TtfConfig& config)
{
    static auto* atlases = new std::map<std::tuple<std::string, int, int>, GlyphAtlas*>;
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
    const auto found = atlases->find(key);
    if (found != atlases->end())
        return found->second;

    FreeTypeFont* font = sharedFont(path, std::get<1>(key));
    if (!font)
        return nullptr;
    auto* atlas = new GlyphAtlas;
    atlas->m_state = new State;
    atlas->m_state->font = font;
    atlas->m_state->outline = std::get<2>(key);
    atlas->m_state->plain = config.outline > 0 ? get({config.file, config.size}) : atlas;
    return atlases->emplace(key, atlas).first->second;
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
