#pragma once

#include "engine/base/Ref.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

#include <cstdint>

namespace engine
{

class Image;
class Sprite;
class Texture;

/// A picture that nodes are drawn into: visit them between `begin` and `end`, also from inside another node's `draw`.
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

    /// The target shows the part `viewport` of a larger picture of size `full`, whose lower left corner lies at
    /// `origin`.
    void setVirtualViewport(const Vec2& origin, const Rect& full, const Rect& viewport);

    /// An ordinary texture, upside down, premultiplied.
    Texture* texture() const { return m_texture.get(); }
    /// Shows the texture the right way up; a child of this node.
    Sprite* sprite() const { return m_sprite.get(); }
    Image* image() const;

private:
    RefPtr<Texture> m_texture;
    RefPtr<Sprite> m_sprite;
    uint32_t m_frameBuffer = 0;
    int32_t m_outerFrameBuffer = 0;
    int32_t m_outerViewport[4] = {};
    Mat4 m_outerProjection;
    Rect m_outerVisible;
    Vec2 m_origin;
    Rect m_full;
    Rect m_viewport;
    bool m_hasVirtualViewport = false;
};

} // namespace engine
