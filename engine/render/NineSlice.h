#pragma once

#include "engine/render/Sprite.h"

#include <vector>

namespace engine
{

/// A picture cut into nine parts; the corners keep their size while the rest stretches. The preferred size and the
/// content size are one and the same.
class NineSlice : public Node, public Blendable
{
public:
    enum Part
    {
        TopLeft,
        Top,
        TopRight,
        Left,
        Centre,
        Right,
        BottomLeft,
        Bottom,
        BottomRight,
    };

    /// The cap rectangle is the centre part in points of the picture, y down; all zero = the middle third.
    static NineSlice* create();
    static NineSlice* create(const std::string& file, const Rect& caps = {});
    static NineSlice* createWithFrame(SpriteFrame* frame, const Rect& caps = {});
    static NineSlice* createWithFrameName(const std::string& name, const Rect& caps = {});

    NineSlice();
    bool init() override;
    virtual bool initWithFile(const std::string& file, const Rect& caps = {});
    virtual bool initWithFrame(SpriteFrame* frame, const Rect& caps = {});
    bool initWithFrameName(const std::string& name, const Rect& caps = {});

    SpriteFrame* frame() const { return m_frame.get(); }
    /// A size that was set stays; else the new picture's own one counts.
    virtual void setFrame(SpriteFrame* frame, const Rect& caps = {});
    /// Of the source picture.
    const Size& originalSize() const { return m_originalSize; }

    const Rect& capInsets() const { return m_caps; }
    virtual void setCapInsets(const Rect& caps);
    float insetLeft() const { return m_caps.x; }
    float insetTop() const { return m_caps.y; }
    float insetRight() const { return m_originalSize.width - m_caps.maxX(); }
    float insetBottom() const { return m_originalSize.height - m_caps.maxY(); }
    void setInsets(float left, float top, float right, float bottom);

    const Size& preferredSize() const { return contentSize(); }
    virtual void setPreferredSize(const Size& size) { setContentSize(size); }
    void setContentSize(const Size& size) override;

    void setBlendFunc(const BlendFunc& blend) override;
    const BlendFunc& blendFunc() const override { return m_blend; }
    void setProgram(Program* program) override;
    void setProgramState(ProgramState* state) override;

    /// The nine parts in the order of `Part`, apart from ordinary children; each can be hidden. Empty without a
    /// picture.
    const std::vector<RefPtr<Node>>& protectedChildren() const { return m_parts; }

    void draw(Renderer& renderer, const Mat4& transform, uint32_t flags) override;

protected:
    /// Lays out the parts when `m_positionsDirty`; subclasses replace it.
    virtual void sortAllProtectedChildren();
    /// Places one part and scales it.
    void placePart(Part part, const Vec2& anchor, const Vec2& position, const Vec2& scale);
    void updateColor() override;

    std::vector<RefPtr<Node>> m_parts;
    Size m_topLeftSize;
    Size m_centreSize;
    Size m_bottomRightSize;
    Vec2 m_centreOffset; // always 0: the parts keep their trimmed edges to themselves
    bool m_positionsDirty = false;

private:
    void cutParts();
    RefPtr<SpriteFrame> cutPart(const Rect& region) const;

    RefPtr<SpriteFrame> m_frame;
    Rect m_caps;
    Size m_originalSize;
    BlendFunc m_blend;
};

} // namespace engine
