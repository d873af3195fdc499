#pragma once

#include "engine/render/Blend.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

#include <memory>
#include <vector>

namespace engine
{

class Event;
class Listener;
class Touch;

/// A node of the window's size that scales about its centre and is placed by its lower left corner.
class Layer : public Node
{
public:
    enum class TouchMode
    {
        AllAtOnce,
        OneByOne,
    };

    static Layer* create();
    Layer();
    ~Layer() override;
    bool init() override;

    virtual void setTouchEnabled(bool enabled);
    bool isTouchEnabled() const { return m_touchListener.get() != nullptr; }
    virtual void setTouchMode(TouchMode mode);
    /// Sets whether a claimed touch is hidden from everything below. Counts in one-by-one mode only.
    virtual void setSwallowsTouches(bool swallows);
    virtual void setKeypadEnabled(bool enabled);
    bool isKeypadEnabled() const { return m_keyListener.get() != nullptr; }

    // One-by-one mode.
    virtual bool onTouchBegan(Touch* touch, Event* event);
    virtual void onTouchMoved(Touch* touch, Event* event);
    virtual void onTouchEnded(Touch* touch, Event* event);
    virtual void onTouchCancelled(Touch* touch, Event* event);

    // All-at-once mode; they do nothing by default.
    virtual void onTouchesBegan(const std::vector<Touch*>& touches, Event* event);
    virtual void onTouchesMoved(const std::vector<Touch*>& touches, Event* event);
    virtual void onTouchesEnded(const std::vector<Touch*>& touches, Event* event);
    virtual void onTouchesCancelled(const std::vector<Touch*>& touches, Event* event);

    /// The back key is `Keys::Back`.
    virtual void onKeyReleased(int code, Event* event);

private:
    void listen();

    RefPtr<Listener> m_touchListener;
    RefPtr<Listener> m_keyListener;
    TouchMode m_touchMode = TouchMode::AllAtOnce;
    bool m_swallows = true;
};

/// A layer filled with its colour.
class ColorLayer : public Layer, public Blendable
{
public:
    static ColorLayer* create(const Color4B& color = {0, 0, 0, 255});
    static ColorLayer* create(const Color4B& color, const Size& size);
    bool init() override;
    bool initWithColor(const Color4B& color, const Size& size);

    void setBlendFunc(const BlendFunc& blend) override { m_blend = blend; }
    const BlendFunc& blendFunc() const override { return m_blend; }

    void setContentSize(const Size& size) override;
    void draw(Renderer& renderer, const Mat4& transform, uint32_t flags) override;

protected:
    void updateColor() override;

private:
    BlendFunc m_blend;
    Quad m_quad{};
    QuadCommand m_command;
};

} // namespace engine
