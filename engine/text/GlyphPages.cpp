#include "engine/text/GlyphPages.h"

#include "engine/render/GlState.h"
#include "engine/render/Texture.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/Ink.h"

#include <algorithm>
#include <span>
#include <utility>

namespace engine
{

namespace
{
constexpr int Side = GlyphAtlas::PageSize;
constexpr int Gap = 2; // between letters, so that filtering mixes no neighbours
} // namespace

/// Letters stand on shelves; rows are filled from the top.
struct GlyphPages::Page
{
    std::vector<uint8_t> pixels = std::vector<uint8_t>(size_t(Side) * Side);
    RefPtr<Texture> texture;
    unsigned context = 0; // in which the texture was made
    int shelfX = Gap;
    int shelfY = Gap;
    int shelfHeight = 0;
    Rect changed; // what the texture lacks

    bool makeRoom(int width, int height)
    {
        if (shelfX + width + Gap > Side)
        {
            shelfX = Gap;
            shelfY += shelfHeight + Gap;
            shelfHeight = 0;
        }
        return shelfY + height + Gap <= Side;
    }

    uint8_t* at(int x, int y) { return &pixels[size_t(y) * Side + size_t(x)]; }

    /// White everywhere, so that colours stay pure at the letters' soft edges.
    void send(int x, int y, int width, int height)
    {
        std::vector<uint8_t> rgba(size_t(width) * size_t(height) * 4, 255);
        uint8_t* to = rgba.data();
        for (int row = 0; row < height; ++row)
            for (const uint8_t alpha : std::span(at(x, y + row), size_t(width)))
                std::exchange(to, to + 4)[3] = alpha;
        texture->update(x, y, width, height, rgba.data());
    }

    void upload()
    {
        if (!texture || context != gl::contextNumber())
        {
            texture = Texture::fromPixels(Side, Side, nullptr);
            context = gl::contextNumber();
            changed = Rect(0, 0, Side, Side);
        }
        if (changed.width == 0 || !texture)
            return;
        send(int(changed.x), int(changed.y), int(changed.width), int(changed.height));
        changed = {};
    }
};

GlyphPages& GlyphPages::instance()
{
    static GlyphPages* pages = new GlyphPages;
    return *pages;
}

GlyphPages::Page& GlyphPages::pageWithRoom(int width, int height)
{
    if (m_pages.empty() || !m_pages.back()->makeRoom(width, height))
        m_pages.push_back(std::make_unique<Page>());
    return *m_pages.back();
}

GlyphPages::Place GlyphPages::add(const Ink& ink)
{
    const int width = ink.width;
    const int height = ink.height;
    if (width <= 0 || height <= 0 || width + 2 * Gap > Side || height + 2 * Gap > Side)
        return {};

    Page& page = pageWithRoom(width, height);
    const Place place{int(m_pages.size()) - 1, page.shelfX, page.shelfY};
    for (int row = 0; row < height; ++row)
        std::copy_n(ink.row(row), width, page.at(place.x, place.y + row));

    page.shelfX += width + Gap;
    page.shelfHeight = std::max(page.shelfHeight, height);
    const Rect rect(float(place.x), float(place.y), float(width), float(height));
    page.changed = page.changed.width == 0 ? rect : page.changed.unite(rect);
    return place;
}

void GlyphPages::clear()
{
    m_pages.clear();
}

Ink GlyphPages::copy(int page, const Rect& rect) const
{
    return Ink(m_pages[page]->at(int(rect.x), int(rect.y)), int(rect.width), int(rect.height), Side);
}

Texture* GlyphPages::texture(int page)
{
    if (page < 0 || page >= int(m_pages.size()))
        return nullptr;
    m_pages[page]->upload();
    return m_pages[page]->texture.get();
}

} // namespace engine
