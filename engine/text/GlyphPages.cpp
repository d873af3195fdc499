#include "engine/text/GlyphPages.h"

#include "engine/render/GlState.h"
#include "engine/render/Texture.h"
#include "engine/text/GlyphAtlas.h"

#include <algorithm>
#include <cstring>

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
    int changedFrom = 0; // rows that the texture lacks
    int changedTo = 0;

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

    void touch(int from, int to)
    {
        const bool clean = changedFrom == changedTo;
        changedFrom = clean ? from : std::min(changedFrom, from);
        changedTo = clean ? to : std::max(changedTo, to);
    }

    /// White everywhere, so that colours stay pure at the letters' soft edges.
    std::vector<uint8_t> changedRows() const
    {
        const size_t count = size_t(changedTo - changedFrom) * Side;
        const uint8_t* alpha = &pixels[size_t(changedFrom) * Side];
        std::vector<uint8_t> rgba(count * 4, 255);
        for (size_t i = 0; i < count; ++i)
            rgba[4 * i + 3] = alpha[i];
        return rgba;
    }

    void upload()
    {
        if (!texture || context != gl::contextNumber())
        {
            texture = Texture::fromPixels(Side, Side, nullptr);
            context = gl::contextNumber();
            touch(0, Side);
        }
        if (changedFrom == changedTo || !texture)
            return;
        texture->update(0, changedFrom, Side, changedTo - changedFrom, changedRows().data());
        changedFrom = changedTo = 0;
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

GlyphPages::Place GlyphPages::add(const uint8_t* pixels, int width, int height, int pitch)
{
    if (width <= 0 || height <= 0 || width + 2 * Gap > Side || height + 2 * Gap > Side)
        return {};

    Page& page = pageWithRoom(width, height);
    const Place place{int(m_pages.size()) - 1, page.shelfX, page.shelfY};
    for (int row = 0; row < height; ++row)
        std::memcpy(&page.pixels[size_t(place.y + row) * Side + place.x], pixels + ptrdiff_t(row) * pitch, width);

    page.shelfX += width + Gap;
    page.shelfHeight = std::max(page.shelfHeight, height);
    page.touch(place.y, place.y + height);
    return place;
}

Texture* GlyphPages::texture(int page)
{
    if (page < 0 || page >= int(m_pages.size()))
        return nullptr;
    m_pages[page]->upload();
    return m_pages[page]->texture.get();
}

} // namespace engine
