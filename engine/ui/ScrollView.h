#pragma once

#include "engine/render/ClippingRectNode.h"
#include "engine/scene/Layer.h"

namespace engine
{

class ScrollView;

struct ScrollDelegate
{
    virtual ~ScrollDelegate() = default;
    virtual void scrollViewDidScroll(ScrollView*) {}
    virtual void scrollViewDidZoom(ScrollView*) {}
};

/// What a node in the container implements to be clicked.
struct ScrollItem
{
    virtual ~ScrollItem() = default;
    virtual bool isTouchInsideControl(Touch* touch) = 0;
    virtual void onClick(Touch* touch) = 0;
};

/// A window onto a larger container. Its own size is the view size; `contentSize` speaks of the container.
class ScrollView : public Layer
{
public:
    enum class Direction
    {
        Horizontal = 0,
        Vertical = 1,
        Both = 2,
    };
    /// What happens to a touch that begins inside.
    enum class LockMode
    {
        Scroll = 0,
        TakeOnly = 1, // for taps and extra listeners
        Refuse = 2,
    };

    static ScrollView* create(const Size& viewSize = {}, Node* container = nullptr);
    ScrollView();
    ~ScrollView() override;
    virtual bool initWithViewSize(const Size& viewSize, Node* container = nullptr);
    bool init() override;

    const Size& viewSize() const { return m_viewSize; }
    virtual void setViewSize(const Size& size);
    const Size& contentSize() const override;
    void setContentSize(const Size& size) override;
    Node* container() const { return m_container.get(); }
    /// The old one leaves without clean-up.
    virtual void setContainer(Node* container);
    using Layer::addChild;
    void addChild(Node* child, int z, int tag) override;
    Rect boundingBox() const override;

    Direction direction() const { return m_direction; }
    virtual void setDirection(Direction direction) { m_direction = direction; }
    bool isBounceable() const { return m_bounceable; }
    void setBounceable(bool bounceable) { m_bounceable = bounceable; }
    bool isScrollingEnabled() const { return m_scrollingEnabled; }
    virtual void setScrollingEnabled(bool enabled);
    /// Kept each 1/60 s of a glide.
    void setDecelerationRate(float rate) { m_decelerationRate = rate; }
    float decelerationRate() const { return m_decelerationRate; }
    bool isClippingToBounds() const { return m_clips; }
    void setClippingToBounds(bool clips) { m_clips = clips; }
    ScrollDelegate* delegate() const { return m_delegate; }
    void setDelegate(ScrollDelegate* delegate) { m_delegate = delegate; }
    void updateInset() {}

    /// Position of the container; never clamped by setters.
    Vec2 contentOffset() const;
    virtual void setContentOffset(const Vec2& offset);
    void setContentOffsetInDuration(const Vec2& offset, float seconds);
    Vec2 minOffset() const;
    Vec2 maxOffset() const;
    bool isDragging() const { return m_dragging; }
    bool hasStopped() const;
    void stopScrolling();

    /// Asked when a touch begins.
    virtual LockMode lockMode(Touch* touch);

    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;
    void visit(Renderer& renderer, const Mat4& parentTransform, uint32_t parentFlags) override;
    void onExit() override;

protected:
    virtual void notifyScrolled();
    /// The touch has just become a scroll.
    virtual void onScrollBegan() {}
    Rect viewRect() const;

    RefPtr<Touch> m_touch;
    bool m_touchMoved = false;

private:
    struct Glide;

    RefPtr<Node> m_container;
    ScrollDelegate* m_delegate = nullptr;
    Size m_viewSize;
    Direction m_direction = Direction::Both;
    float m_decelerationRate = 0.95f;
    bool m_bounceable = true;
    bool m_scrollingEnabled = true;
    bool m_clips = true;
    bool m_dragging = false;
    ScissorScope m_scissor;
    Glide* m_glide;
};

} // namespace engine
