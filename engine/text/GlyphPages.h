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
    /// Copies it to a free place; none when it is larger than a page.
    Place add(const Ink& ink);
    /// Forgets them all.
    void clear();
    /// What was added there.
    Ink copy(int page, const Rect& rect) const;

    /// With all letters added so far.
    Texture* texture(int page);

private:
    struct Page;
    GlyphPages() = default;
    Page& pageWithRoom(int width, int height);

    std::vector<std::unique_ptr<Page>> m_pages;
};

} // namespace engine
