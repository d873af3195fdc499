#include "engine/scene/Layer.h"

#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/render/Texture.h"
#include "engine/scene/Director.h"

namespace engine
{

Layer* Layer::create()
{
    return make<Layer>();
}

Layer::Layer()
{
    setAnchor({0.5f, 0.5f});
    setIgnoreAnchorForPosition(true);
}

Layer::~Layer() = default;

bool Layer::init()
{
    setContentSize(Director::instance().winSize());
    return true;
}

void Layer::setTouchEnabled(bool enabled)
{
    if (enabled == isTouchEnabled())
        return;
    if (enabled)
        return listen();
    TouchDispatcher::instance().remove(m_touchListener.get());
    m_touchListener.reset();
}

void Layer::setTouchMode(TouchMode mode)
{
    if (mode == m_touchMode)
        return;
    m_touchMode = mode;
    if (!isTouchEnabled())
        return;
    setTouchEnabled(false);
    setTouchEnabled(true);
}

void Layer::setSwallowsTouches(bool swallows)
{
    m_swallows = swallows;
    if (m_touchListener && m_touchMode == TouchMode::OneByOne)
        static_cast<OneByOneListener*>(m_touchListener.get())->swallow = swallows;
}

void Layer::listen()
{
    if (m_touchMode == TouchMode::OneByOne)
    {
        OneByOneListener* listener = OneByOneListener::create();
        listener->swallow = m_swallows;
        listener->began = [this](Touch* touch, Event* event) { return onTouchBegan(touch, event); };
        listener->moved = [this](Touch* touch, Event* event) { onTouchMoved(touch, event); };
        listener->ended = [this](Touch* touch, Event* event) { onTouchEnded(touch, event); };
        listener->cancelled = [this](Touch* touch, Event* event) { onTouchCancelled(touch, event); };
        m_touchListener = listener;
    }
    else
    {
        AllAtOnceListener* listener = AllAtOnceListener::create();
        listener->began = [this](const auto& touches, Event* event) { onTouchesBegan(touches, event); };
        listener->moved = [this](const auto& touches, Event* event) { onTouchesMoved(touches, event); };
        listener->ended = [this](const auto& touches, Event* event) { onTouchesEnded(touches, event); };
        listener->cancelled = [this](const auto& touches, Event* event) { onTouchesCancelled(touches, event); };
        m_touchListener = listener;
    }
    TouchDispatcher::instance().addWithNode(m_touchListener.get(), this);
}

void Layer::setKeypadEnabled(bool enabled)
{
    if (enabled == isKeypadEnabled())
        return;
    if (!enabled)
    {
        TouchDispatcher::instance().remove(m_keyListener.get());
        m_keyListener.reset();
        return;
    }
    KeyListener* listener = KeyListener::create();
    listener->released = [this](int code, Event* event) { onKeyReleased(code, event); };
    m_keyListener = listener;
    TouchDispatcher::instance().addWithNode(listener, this);
}

bool Layer::onTouchBegan(Touch*, Event*)
{
    return true;
}

void Layer::onTouchMoved(Touch*, Event*) {}
void Layer::onTouchEnded(Touch*, Event*) {}
void Layer::onTouchCancelled(Touch*, Event*) {}
void Layer::onTouchesBegan(const std::vector<Touch*>&, Event*) {}
void Layer::onTouchesMoved(const std::vector<Touch*>&, Event*) {}
void Layer::onTouchesEnded(const std::vector<Touch*>&, Event*) {}
void Layer::onTouchesCancelled(const std::vector<Touch*>&, Event*) {}
void Layer::onKeyReleased(int, Event*) {}

ColorLayer* ColorLayer::create(const Color4B& color)
{
    return create(color, Director::instance().winSize());
}

ColorLayer* ColorLayer::create(const Color4B& color, const Size& size)
{
    return makeWith<ColorLayer>([&](ColorLayer& layer) { return layer.initWithColor(color, size); });
}

bool ColorLayer::init()
{
    return initWithColor({0, 0, 0, 0}, Director::instance().winSize());
}

bool ColorLayer::initWithColor(const Color4B& color, const Size& size)
{
    setContentSize(size);
    setColor(Color3B(color));
    setOpacity(color.a);
    return true;
}

void ColorLayer::setContentSize(const Size& size)
{
    Layer::setContentSize(size);
    m_quad.topLeft.position = {0.0f, size.height, 0.0f};
    m_quad.topRight.position = {size.width, size.height, 0.0f};
    m_quad.bottomRight.position = {size.width, 0.0f, 0.0f};
}

void ColorLayer::updateColor()
{
    const Color4B color(displayedColor(), displayedOpacity());
    for (Vertex* vertex : {&m_quad.topLeft, &m_quad.bottomLeft, &m_quad.topRight, &m_quad.bottomRight})
    {
        vertex->color = color;
        vertex->added = displayedAddedColor();
    }
}

void ColorLayer::draw(Renderer& renderer, const Mat4& transform, uint32_t flags)
{
    if (displayedOpacity() == 0 || !renderer.isVisible(contentSize(), transform))
        return;
    m_command.init(globalZ(), static_cast<Texture*>(nullptr), programState(), m_blend, &m_quad, 1, transform, flags);
    renderer.add(&m_command);
}

} // namespace engine
