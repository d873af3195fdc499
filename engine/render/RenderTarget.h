#pragma once

#include "engine/base/Geometry.h"
#include "engine/scene/Node.h"

#include <cstdint>

namespace engine
{

class Image;
class Texture;

/// A picture that nodes are drawn into: visit them between `begin` and `end`, also from inside another node's `draw`.
/// As a node it shows that picture.
class RenderTarget : public Node
{
public:
    /// In pixels, RGBA 8 bit, no depth; null on failure.
    static RenderTarget* create(int width, int height);
    ~RenderTarget() override;

    void begin();
    void beginWithClear(float r, float g, float b, float a);
    /// Runs what was queued since `begin` at once.
    void end();

    /// Shows the world from `origin` on, at a scale that brings `full` to the size of `viewport`. Without this call it
    /// is shown from (0, 0) on at its own size.
    void setVirtualViewport(const Vec2& origin, const Rect& full, const Rect& viewport);

    /// An ordinary texture, upside down, premultiplied.
    Texture* texture() const { return m_texture.get(); }
    /// Keeps smaller copies of the present picture, for being shown much smaller. Its sides must be powers of two.
    void smoothenWhenSmall();
    /// What the picture holds now; null on failure.
    Image* image() const;

private:
    bool init(int width, int height);
    bool makeFrameBuffer();

    RefPtr<Texture> m_texture;
    uint32_t m_frameBuffer = 0;
    unsigned m_context = 0;
    Rect m_shown; // of the world
    Color4F m_clearColor;
    bool m_clears = false;

    Mat4 m_outerProjection;
    Rect m_outerVisible;
};

} // namespace engine
