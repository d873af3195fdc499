#pragma once

#include "engine/render/ClippingRectNode.h"
#include "engine/scene/Layer.h"

#include <cstdint>
#include <vector>

namespace engine
{

class ScrollView;

struct ScrollDelegate
{
    virtual ~ScrollDelegate() = default;
    virtual void scrollViewDidScroll(ScrollView*) {}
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
    Size ownSize() const override { return m_viewSize; }
    Node* container() const { return m_container.get(); }
    /// The old one leaves without clean-up.
    virtual void setContainer(Node* container);
    /// Children go to the container.
    using Layer::addChild;
    void addChild(Node* child, int z, int tag) override;
    void removeChild(Node* child, bool cleanup = true) override;
    void removeAllChildren(bool cleanup = true) override;

    Direction direction() const { return m_direction; }
    virtual void setDirection(Direction direction) { m_direction = direction; }
    void setBounceable(bool bounceable) { m_bounceable = bounceable; }
    bool isScrollingEnabled() const { return m_scrollingEnabled; }
    /// Switched off, the view drops the finger it follows for good.
    virtual void setScrollingEnabled(bool enabled);
    bool isClippingToBounds() const { return m_clips; }
    void setClippingToBounds(bool clips) { m_clips = clips; }
    /// Whether a list around the node cuts off what lies at this place of the world: nobody sees it there, and no touch
    /// is meant for it.
    static bool cutsOff(const Node& node, const Vec2& location);
    ScrollDelegate* delegate() const { return m_delegate; }
    void setDelegate(ScrollDelegate* delegate) { m_delegate = delegate; }

    /// Position of the container; never clamped by setters. At the smallest y the top shows.
    Vec2 contentOffset() const;
    /// Ends a glide, and calls the delegate even when nothing changes.
    virtual void setContentOffset(const Vec2& offset);
    /// Calls the delegate for each step, the first one in the next frame.
    void setContentOffsetInDuration(const Vec2& offset, float seconds);
    /// Short content has a minimum above the maximum.
    Vec2 minOffset() const;
    Vec2 maxOffset() const { return {0.0f, 0.0f}; }
    bool isDragging() const { return m_dragging; }
    /// Neither gliding nor on the way to an offset.
    bool hasStopped() const;
    /// Leaves the offset where it is and calls nobody.
    void stopScrolling();

    /// Asked when a touch begins.
    virtual LockMode lockMode(Touch*) { return m_lockMode; }
    void setLockMode(LockMode mode) { m_lockMode = mode; }

    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;
    void setTouchEnabled(bool enabled) override;
    void visit(Renderer& renderer, const Mat4& parentTransform, uint32_t parentFlags) override;

protected:
    virtual void notifyScrolled();
    /// A touch has just become a scroll, or the mouse's wheel moves the content.
    virtual void onScrollBegan() {}
    /// Forgets the finger that the view follows.
    virtual void dropTouch();

    RefPtr<Touch> m_touch;     // the finger that the view follows
    bool m_touchMoved = false; // it scrolls
    RefPtr<Node> m_item;       // to be clicked when the finger lifts

private:
    struct Move
    {
        Vec2 delta;
        float steps;  // of 1/60 s that the finger had for it
        int64_t time; // microseconds
    };

    bool isInView(const Vec2& location) const;
    bool onWheel(const Vec2& location, float notches);
    bool isInsideAnother() const;
    Vec2 alongDirection(const Vec2& vector) const;
    Vec2 restingOffset() const;
    bool isOutside(const Vec2& offset) const;
    void dragBy(const Vec2& delta);
    void letGo(const Vec2& speed);
    Vec2 flickSpeed() const;
    void startMotion();
    void stepMotion(float elapsed);
    void stepGlide(float elapsed);
    void settle();
    Node* itemAt(Touch* touch) const;

    RefPtr<Node> m_container;
    ScrollDelegate* m_delegate = nullptr;
    Size m_viewSize;
    Direction m_direction = Direction::Both;
    LockMode m_lockMode = LockMode::Scroll;
    bool m_bounceable = true;
    bool m_scrollingEnabled = true;
    bool m_clips = true;

    bool m_dragging = false;
    bool m_gliding = false;
    bool m_animating = false; // an action of the container moves it
    bool m_caught = false;    // the finger stopped a moving list
    bool m_mayScroll = false; // with the present touch
    Vec2 m_glideSpeed;        // points per 1/60 s
    Vec2 m_offsetAtTouch;
    std::vector<Move> m_moves; // the last ones of the finger
    ScissorScope m_scissor;
};

} // namespace engine
