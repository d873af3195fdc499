#include "engine/text/Label.h"

#include "engine/base/Numbers.h"
#include "engine/base/Utf8.h"
#include "engine/text/GlyphAtlas.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace engine
{

namespace
{

bool isSpace(char32_t c)
{
    return c == ' ';
}

/// Whether a line may end behind this character. Ideographs need no spaces.
bool maySplitAfter(char32_t c)
{
    return isSpace(c) || c == '-' || c >= 0x2E80;
}

std::u32string printable(const std::string& text)
{
    std::u32string result = utf8::toUtf32(text);
    std::erase(result, U'\r');
    std::replace(result.begin(), result.end(), U'\t', U' ');
    return result;
}

uint8_t multiplied(uint8_t a, uint8_t b)
{
    return uint8_t(a * b / 255);
}

/// Text that stands upright at its own size is moved to whole pixels of the screen, where it is sharpest.
Mat4 onWholePixels(const Mat4& transform)
{
    const auto isNear = [](float a, float b) { return std::fabs(a - b) < 0.002f; };
    Mat4 result = transform;
    float* m = result.m;
    if (!isNear(m[0], 1) || !isNear(m[5], 1) || !isNear(m[1], 0) || !isNear(m[4], 0))
        return result;
    m[0] = m[5] = 1.0f;
    m[1] = m[4] = 0.0f;
    const float scale = GlyphAtlas::screenScale();
    m[12] = std::round(m[12] * scale) / scale;
    m[13] = std::round(m[13] * scale) / scale;
    return result;
}

} // namespace

struct Label::Layout
{
    struct Letter
    {
        char32_t code;
        float x; // from the start of its line
    };
    struct Line
    {
        size_t begin;
        size_t end;
        float width;
    };
    /// Neighbouring quads from one page of letters.
    struct Run
    {
        int page;
        size_t begin;
        size_t end;
        QuadCommand command;
    };

    std::vector<Letter> letters;
    std::vector<Line> lines;
    Size textSize;
    float shrink = 1.0f; // letters and lines are at full size, textSize and quads shrunk by this

    std::vector<Quad> quads; // shadows, then outlines, then the letters themselves
    std::vector<Run> runs;   // mostly one
    size_t shadowsEnd = 0;
    size_t outlinesEnd = 0;
    Rect bounds; // of all quads

    bool isCurrent = false;
    bool quadsAreCurrent = false;
    unsigned edition = 0; // of the letters that the quads show
    bool colorsAreCurrent = false;
    bool sizeWasGiven = false; // by hand

    void addLine(size_t begin, size_t end, float width)
    {
        lines.push_back({begin, end, width});
        textSize.width = std::max(textSize.width, width);
    }

    /// Fills letters and lines. A limit of 0 never wraps.
    void breakLines(const std::u32string& text, GlyphAtlas& atlas, float kerning, float limit, bool insideWords);
    void addQuad(const Glyph& glyph, const Vec2& pen);
};

void Label::Layout::breakLines(const std::u32string& text, GlyphAtlas& atlas, float kerning, float limit,
                               bool insideWords)
{
    constexpr float Tolerance = 0.01f;
    letters.clear();
    lines.clear();
    textSize = {};

    size_t lineBegin = 0;
    size_t split = 0;        // where the line may end; 0 = nowhere yet
    float splitWidth = 0.0f; // without the spaces before it
    float pen = 0.0f;
    float inkEnd = 0.0f;
    const auto startLine = [&](size_t at) {
        lineBegin = at;
        split = 0;
        pen = inkEnd = 0.0f;
    };

    for (size_t i = 0; i < text.size(); ++i)
    {
        const char32_t c = text[i];
        if (c == '\n')
        {
            letters.push_back({c, pen});
            addLine(lineBegin, i, pen);
            startLine(i + 1);
            continue;
        }

        const float kern = i > lineBegin ? atlas.kerning(text[i - 1], c) : 0.0f;
        const float end = pen + kern + atlas.glyph(c).advance;
        if (limit > 0.0f && end > limit + Tolerance && !isSpace(c) && i > lineBegin)
        {
            // A word that fits on no line is split where it must be.
            const bool atWord = split > lineBegin && !insideWords;
            const size_t next = atWord ? split : i;
            addLine(lineBegin, next, atWord ? splitWidth : inkEnd);
            letters.resize(next);
            startLine(next);
            i = next - 1;
            continue;
        }

        letters.push_back({c, pen + kern});
        pen = end + kerning;
        if (!isSpace(c))
            inkEnd = pen;
        if (maySplitAfter(c) && !isInsideNumber(text, i))
        {
            split = i + 1;
            splitWidth = inkEnd;
        }
    }
    addLine(lineBegin, text.size(), pen);
}

void Label::Layout::addQuad(const Glyph& glyph, const Vec2& pen)
{
    if (glyph.page < 0)
        return;
    // One pixel more on each side keeps the edges soft when the text turns or scales.
    constexpr float PageSize = float(GlyphAtlas::PageSize);
    const Rect picture(glyph.rect.x - 1, glyph.rect.y - 1, glyph.rect.width + 2, glyph.rect.height + 2);
    const float pixel = glyph.pixel;
    const float left = (std::round(pen.x / pixel) * pixel + glyph.offset.x - pixel) * shrink;
    const float bottom = (std::round(pen.y / pixel) * pixel + glyph.offset.y - pixel) * shrink;
    const float right = left + picture.width * pixel * shrink;
    const float top = bottom + picture.height * pixel * shrink;
    const float u0 = picture.x / PageSize;
    const float v0 = picture.y / PageSize;
    const float u1 = (picture.x + picture.width) / PageSize;
    const float v1 = (picture.y + picture.height) / PageSize;

    Quad quad;
    quad.topLeft = {{left, top, 0}, {}, {}, {u0, v0}};
    quad.bottomLeft = {{left, bottom, 0}, {}, {}, {u0, v1}};
    quad.topRight = {{right, top, 0}, {}, {}, {u1, v0}};
    quad.bottomRight = {{right, bottom, 0}, {}, {}, {u1, v1}};

    const Rect rect(left, bottom, right - left, top - bottom);
    bounds = quads.empty() ? rect : bounds.unite(rect);
    if (runs.empty() || runs.back().page != glyph.page)
        runs.push_back({glyph.page, quads.size(), quads.size(), {}});
    quads.push_back(quad);
    runs.back().end = quads.size();
}

Label* Label::create()
{
    return make<Label>();
}

Label* Label::createWithTTF(const std::string& text, const std::string& file, float size, const Size& box, HAlign h,
                            VAlign v)
{
    Label* label = createWithTTF(TtfConfig{file, toInt(size)}, text, h);
    if (!label)
        return nullptr;
    label->setDimensions(box);
    label->setVerticalAlignment(v);
    return label;
}

Label* Label::createWithTTF(const TtfConfig& config, const std::string& text, HAlign h, int maxLineWidth)
{
    Label* label = create();
    if (!label || !label->setTtfConfig(config))
        return nullptr;
    label->setHorizontalAlignment(h);
    label->setMaxLineWidth(float(maxLineWidth));
    label->setString(text);
    return label;
}

const std::string& Label::defaultFont()
{
    static const auto* file = new std::string("fonts/officinaserifblackitc.ttf");
    return *file;
}

Label* Label::createWithSystemFont(const std::string& text, const std::string&, float size, const Size& box, HAlign h,
                                   VAlign v)
{
    return createWithTTF(text, defaultFont(), size, box, h, v);
}

Label::Label() : m_layout(std::make_unique<Layout>())
{
    Node::setAnchor({0.5f, 0.5f});
}

Label::~Label() = default;

template <class T>
void Label::change(T& member, const T& value, Effect effect)
{
    if (member == value)
        return;
    sizeWillChange();
    member = value;
    m_layout->isCurrent = false;
    if (effect == Effect::NewSize)
        m_layout->sizeWasGiven = false;
}

void Label::setString(const std::string& text)
{
    change(m_text, text, Effect::NewSize);
}

bool Label::setTtfConfig(const TtfConfig& config)
{
    if (m_atlas && m_config == config)
        return true;
    GlyphAtlas* atlas = GlyphAtlas::get(config);
    if (!atlas)
        return false;
    change(m_atlas, atlas, Effect::NewSize);
    m_config = config;
    setLineHeight(atlas->lineHeight());
    if (config.outline > 0)
        m_outline = Outline{m_outline ? m_outline->color : Color4B::Black, float(config.outline)};
    else
        m_outline.reset();
    return true;
}

void Label::setDimensions(const Size& box)
{
    change(m_box, box, Effect::NewSize);
    setFitSize({});
}

void Label::setFitSize(const Size& size)
{
    change(m_fit, size, Effect::NewSize);
}

void Label::setMaxLineWidth(float width)
{
    change(m_maxLineWidth, width, Effect::NewSize);
}

void Label::setAlignment(HAlign h, VAlign v)
{
    m_hAlign = h;
    m_vAlign = v;
    m_layout->quadsAreCurrent = false;
}

void Label::setLineHeight(float height)
{
    change(m_lineHeight, height, Effect::NewLines);
}

void Label::setAdditionalKerning(float kerning)
{
    change(m_kerning, kerning, Effect::NewLines);
}

void Label::setBreaksInsideWords(bool breaks)
{
    change(m_breakInsideWords, breaks, Effect::NewLines);
}

void Label::setTextColor(const Color4B& color)
{
    m_textColor = color;
    updateColor();
}

/// Letters with an outline stand further apart, so they come from an atlas of their own.
void Label::setOutlineWidth(int width)
{
    if (m_config.outline == width)
        return;
    m_config.outline = width;
    m_layout->quadsAreCurrent = false;
    GlyphAtlas* atlas = m_atlas ? GlyphAtlas::get(m_config) : nullptr;
    if (atlas)
        change(m_atlas, atlas, Effect::NewLines);
}

void Label::enableOutline(const Color4B& color, float width)
{
    if (width <= 0.0f)
        return disableOutline();
    m_outline = Outline{color, width};
    updateColor();
    setOutlineWidth(std::max(1, toInt(width)));
}

void Label::disableOutline()
{
    m_outline.reset();
    setOutlineWidth(0);
}

void Label::enableShadow(const Color4B& color, const Size& offset, int)
{
    if (!m_shadow || m_shadow->offset != offset)
        m_layout->quadsAreCurrent = false;
    m_shadow = Shadow{color, offset, 0};
    updateColor();
}

void Label::disableShadow()
{
    if (!m_shadow)
        return;
    m_shadow.reset();
    m_layout->quadsAreCurrent = false;
}

void Label::disableEffects()
{
    disableOutline();
    disableShadow();
}

void Label::breakLinesToFit() const
{
    constexpr float Step = 0.04f;
    constexpr float SpareLines = 0.25f; // the empty room above and below the letters may stick out
    Layout& layout = *m_layout;
    const std::u32string text = printable(m_text);
    const float limit = m_box.width > 0 ? m_box.width : m_maxLineWidth;
    for (layout.shrink = 1.0f;; layout.shrink -= Step)
    {
        layout.breakLines(text, *m_atlas, m_kerning, limit / layout.shrink, m_breakInsideWords);
        layout.textSize.height = float(layout.lines.size()) * m_lineHeight;
        layout.textSize = layout.textSize * layout.shrink;
        const bool isTooWide = m_fit.width > 0 && limit <= 0 && layout.textSize.width > m_fit.width;
        const bool isTooHigh = m_fit.height > 0 && layout.textSize.height > m_fit.height + SpareLines * m_lineHeight;
        if (!(isTooWide || isTooHigh) || layout.shrink < SmallestFit + Step / 2)
            return;
    }
}

void Label::layOut() const
{
    Layout& layout = *m_layout;
    if (layout.isCurrent)
        return;
    layout.isCurrent = true;
    layout.quadsAreCurrent = false;

    if (m_atlas)
        breakLinesToFit();
    if (layout.sizeWasGiven)
        return;
    const Size size(m_box.width > 0 ? m_box.width : layout.textSize.width,
                    m_box.height > 0 ? m_box.height : layout.textSize.height);
    const_cast<Label*>(this)->Node::setContentSize(size);
}

const Size& Label::contentSize() const
{
    layOut();
    return Node::contentSize();
}

void Label::setContentSize(const Size& size)
{
    layOut();
    m_layout->sizeWasGiven = true;
    Node::setContentSize(size);
}

Size Label::textSize() const
{
    layOut();
    return m_layout->textSize;
}

int Label::lineCount() const
{
    layOut();
    return int(m_layout->lines.size());
}

float Label::lastLineWidth() const
{
    layOut();
    return m_layout->lines.empty() ? 0.0f : m_layout->lines.back().width * m_layout->shrink;
}

Vec2 Label::caretPlace(size_t index) const
{
    layOut();
    const Layout& layout = *m_layout;
    if (layout.lines.empty())
        return {};
    size_t line = layout.lines.size() - 1;
    while (layout.lines[line].begin > index)
        --line;
    const float x = index < layout.letters.size() ? layout.letters[index].x : layout.lines[line].width;
    const float depth = m_atlas->lineHeight() - float(m_atlas->font().ascender());
    return (lineStart(line) + Vec2(x, -depth)) * layout.shrink;
}

/// Where the pen begins, on the baseline, before shrinking.
Vec2 Label::lineStart(size_t line) const
{
    const Size text = m_layout->textSize / m_layout->shrink;
    const Size box = m_box / m_layout->shrink;
    const float width = box.width > 0 ? box.width : text.width;
    const float height = box.height > 0 ? box.height : text.height;
    const float left = (width - m_layout->lines[line].width) * 0.5f * float(m_hAlign);
    const float top = height - (height - text.height) * 0.5f * float(m_vAlign);

    // Lines higher or lower than the font's own keep the letters in their middle.
    const float fontHeight = m_atlas->lineHeight();
    const float middle = top - (float(line) + 0.5f) * m_lineHeight;
    return {left, middle + fontHeight * 0.5f - float(m_atlas->font().ascender())};
}

void Label::writeQuads() const
{
    Layout& layout = *m_layout;
    layout.quads.clear();
    layout.quads.reserve(layout.letters.size() * (m_shadow || m_outline ? 3 : 1));
    layout.runs.clear();
    layout.quadsAreCurrent = true;
    layout.edition = GlyphAtlas::edition();
    layout.colorsAreCurrent = false;
    if (!m_atlas)
        return;

    const float inset = float(m_config.outline); // each letter has its outline on both sides
    const auto write = [&](GlyphAtlas& atlas, const Vec2& shift) {
        for (size_t line = 0; line < layout.lines.size(); ++line)
        {
            const Vec2 start = lineStart(line) + Vec2(inset, 0) + shift;
            for (size_t i = layout.lines[line].begin; i < layout.lines[line].end; ++i)
                layout.addQuad(atlas.glyph(layout.letters[i].code), start + Vec2(layout.letters[i].x, 0));
        }
        return layout.quads.size();
    };

    layout.shadowsEnd = m_shadow ? write(*m_atlas, {m_shadow->offset.width, m_shadow->offset.height}) : 0;
    layout.outlinesEnd = m_outline ? write(*m_atlas, {}) : layout.shadowsEnd;
    write(m_atlas->plain(), {});
}

void Label::writeColors() const
{
    const auto displayed = [this](const Color4B& color) {
        const Color3B& tint = displayedColor();
        return Color4B(multiplied(color.r, tint.r), multiplied(color.g, tint.g), multiplied(color.b, tint.b),
                       multiplied(color.a, displayedOpacity()));
    };
    Layout& layout = *m_layout;
    layout.colorsAreCurrent = true;
    const Color4B shadow = m_shadow ? displayed(m_shadow->color) : Color4B();
    const Color4B outline = m_outline ? displayed(m_outline->color) : Color4B();
    const Color4B text = displayed(m_textColor);
    for (size_t i = 0; i < layout.quads.size(); ++i)
    {
        Quad& quad = layout.quads[i];
        const Color4B& color = i < layout.shadowsEnd ? shadow : i < layout.outlinesEnd ? outline : text;
        for (Vertex* vertex : {&quad.topLeft, &quad.bottomLeft, &quad.topRight, &quad.bottomRight})
        {
            vertex->color = color;
            vertex->added = displayedAddedColor();
        }
    }
}

void Label::updateColor()
{
    m_layout->colorsAreCurrent = false;
}

void Label::draw(Renderer& renderer, const Mat4& transform, uint32_t flags)
{
    layOut();
    Layout& layout = *m_layout;
    if (!layout.quadsAreCurrent || layout.edition != GlyphAtlas::edition())
        writeQuads();
    if (layout.quads.empty() || !renderer.visibleRect().intersects(transform.toAffine().apply(layout.bounds)))
        return;
    if (!layout.colorsAreCurrent)
        writeColors();

    const Mat4 sharp = onWholePixels(transform);
    for (Layout::Run& run : layout.runs)
    {
        run.command.init(globalZ(), GlyphAtlas::texture(run.page), programState(), m_blend, &layout.quads[run.begin],
                         run.end - run.begin, sharp, flags);
        renderer.add(&run.command);
    }
}

} // namespace engine
