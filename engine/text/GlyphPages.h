#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace engine
{

class Texture;
struct Ink;

/// The pictures that letters of all fonts share, so that a screen full of text needs few draw calls.
class GlyphPages
{
public:
    static GlyphPages& instance();

    struct Place
    {
        int page = -1;
        int x = 0;
        int y = 0;
    };
    /// Copies a letter to a free place. The page is -1 for a letter without ink, or larger than a page.
    Place add(const Ink& ink);
    void clear();
    /// A copy of the letter in that part of a page.
    Ink copy(int page, const Rect& rect) const;

    /// The page's picture, with all letters added so far.
    Texture* texture(int page);

private:
    struct Page;
    GlyphPages() = default;
    Page& pageWithRoom(int width, int height);

    std::vector<std::unique_ptr<Page>> m_pages;
};

} // namespace engine
