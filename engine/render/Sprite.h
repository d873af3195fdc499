#pragma once

#include "engine/render/Blend.h"
#include "engine/render/Renderer.h"
#include "engine/render/SpriteFrame.h"
#include "engine/scene/Node.h"

namespace engine
{

/// One picture, or nothing: an empty sprite has size 0 and draws nothing.
class Sprite : public Node, public Blendable
{
public:
    static Sprite* create();
    /// Null when the file can't be read.
    static Sprite* create(const std::string& file);
    static Sprite* create(Texture* texture);
    static Sprite* create(Texture* texture, const Rect& rect);
    static Sprite* createWithFrame(SpriteFrame* frame);
    /// Null when no such frame is cached.
    static Sprite* createWithFrameName(const std::string& name);

    Sprite();
    bool init() override;
    virtual bool initWithFile(const std::string& file);
    virtual bool initWithTexture(Texture* texture, const Rect& rect);
    virtual bool initWithFrame(SpriteFrame* frame);

    Texture* texture() const { return m_texture.get(); }
    /// An empty sprite shows the whole picture; one with a texture rectangle keeps it.
    virtual void setTexture(Texture* texture);
    /// Shows the whole picture of a file; one that can't be read leaves the sprite as it is.
    void setTexture(const std::string& file);
    /// The frame that the sprite shows; a new one when it was made from a texture. Null without a texture.
    SpriteFrame* frame() const;
    virtual void setFrame(SpriteFrame* frame);
    /// A name that isn't cached leaves the sprite as it is.
    void setFrame(const std::string& name);

    const Rect& textureRect() const { return m_rect; }
    /// Shows this part of the texture at its own size. One larger than the picture tiles when the texture repeats.
    void setTextureRect(const Rect& rect) { setTextureRect(rect, m_rotated, rect.size(), {}); }
    /// `offset`: from the middle of the untrimmed picture to the middle of the rectangle, y up.
    virtual void setTextureRect(const Rect& rect, bool rotated, const Size& untrimmedSize, const Vec2& offset);

    virtual void setFlippedX(bool flip);
    virtual void setFlippedY(bool flip);

    void setBlendFunc(const BlendFunc& blend) override { m_blend = blend; }
    const BlendFunc& blendFunc() const override { return m_blend; }
    /// With a separate alpha texture the sprite gets a state of its own that binds it.
    void setProgram(Program* program) override;
    void setProgramState(ProgramState* state) override;

    /// As drawn, in the sprite's own space.
    const Quad& quad() const { return m_quad; }
    /// The vertex at a place in the quad, from (0, 0) lower left to (1, 1): for those who draw parts of the picture.
    Vertex vertexAt(const Vec2& place) const;
    void draw(Renderer& renderer, const Mat4& transform, uint32_t flags) override;

protected:
    void updateColor() override;
    /// Writes the quad's corners and texture coordinates anew.
    virtual void updateQuad();
    /// Lower left corner of the trimmed picture within the untrimmed one, as shown.
    Vec2 trimOrigin() const;

    Quad m_quad{};
    QuadCommand m_command;

private:
    void followAlphaTexture();

    RefPtr<Texture> m_texture;
    RefPtr<SpriteFrame> m_frame;
    Rect m_rect;
    Size m_untrimmedSize;
    Vec2 m_trimOffset;
    BlendFunc m_blend;
    bool m_rotated = false;
    bool m_flipX = false;
    bool m_flipY = false;
};

} // namespace engine
