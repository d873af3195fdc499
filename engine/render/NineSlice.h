#pragma once

#include "engine/render/Sprite.h"

#include <array>

namespace engine
{

/// A picture cut into nine parts; the corners keep their size while the rest stretches.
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
    virtual bool initWithFile(const std::string& file, const Rect& caps);
    virtual bool initWithFrame(SpriteFrame* frame, const Rect& caps);
    virtual void setFrame(SpriteFrame* frame, const Rect& caps = {});

    SpriteFrame* frame() const { return m_frame.get(); }
    /// Of the source picture.
    const Size& originalSize() const { return m_originalSize; }
    const Rect& capInsets() const { return m_caps; }
    virtual void setCapInsets(const Rect& caps);
    float insetLeft() const { return m_caps.x; }
    float insetTop() const { return m_caps.y; }
    float insetRight() const { return m_originalSize.width - m_caps.x - m_caps.width; }
    float insetBottom() const { return m_originalSize.height - m_caps.y - m_caps.height; }
    void setInsets(float left, float top, float right, float bottom);

    const Size& preferredSize() const { return m_preferredSize; }
    virtual void setPreferredSize(const Size& size);
    void setContentSize(const Size& size) override;

    void setBlendFunc(const BlendFunc& blend) override;
    const BlendFunc& blendFunc() const override { return m_blend; }

    /// The nine parts in the order of `Part`, apart from ordinary children; each can be hidden. Empty without a picture.
    const std::vector<RefPtr<Node>>& protectedChildren() const { return m_parts; }

    void onEnter() override;
    void onExit() override;
    void setProgram(Program* program) override;
    void setProgramState(ProgramState* state) override;
    void updateDisplayedOpacity(uint8_t parentOpacity) override;
    void updateDisplayedColors(const Color3B& parentColor, const Color4B& parentAdded) override;
    void visit(Renderer& renderer, const Mat4& parentTransform, uint32_t parentFlags) override;

protected:
    /// Lays out the parts when `m_positionsDirty`; subclasses replace it.
    virtual void sortAllProtectedChildren();
    void updateColor() override;

    std::vector<RefPtr<Node>> m_parts;
    Size m_topLeftSize;
    Size m_centreSize;
    Size m_bottomRightSize;
    Vec2 m_centreOffset;
    bool m_positionsDirty = false;
    bool m_reorderProtectedChildDirty = false;

private:
    RefPtr<SpriteFrame> m_frame;
    Rect m_caps;
    Size m_originalSize;
    Size m_preferredSize;
    BlendFunc m_blend;
};

} // namespace engine
