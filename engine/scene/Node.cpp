#include "engine/scene/Node.h"

#include "engine/action/Action.h"
#include "engine/action/ActionManager.h"
#include "engine/base/Log.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/render/Program.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

#include <cstring>
#include <numbers>

namespace engine
{

namespace
{

constexpr float DegreesToRadians = std::numbers::pi_v<float> / 180.0f;
constexpr float RadiansToDegrees = 180.0f / std::numbers::pi_v<float>;

uint32_t s_arrivals = 0;

uint8_t scaled(uint8_t own, uint8_t parents)
{
    return uint8_t(own * parents / 255);
}

uint8_t added(int own, int parents)
{
    return uint8_t(std::min(own + parents, 255));
}

Mat4 times(const Mat4& parent, const AffineTransform& child)
{
    Mat4 result = parent;
    for (int row = 0; row < 4; ++row)
    {
        const float x = parent.m[row];
        const float y = parent.m[4 + row];
        result.m[row] = child.a * x + child.b * y;
        result.m[4 + row] = child.c * x + child.d * y;
        result.m[12 + row] = child.tx * x + child.ty * y + parent.m[12 + row];
    }
    return result;
}

bool equal(const Mat4& a, const Mat4& b)
{
    return std::memcmp(a.m, b.m, sizeof a.m) == 0;
}

} // namespace

Node* Node::create()
{
    return make<Node>();
}

Node::Node()
{
    // Asleep until it enters: who asks the scheduler hears so from the start.
    Scheduler::instance().pauseTarget(this);
}

Node::~Node()
{
    ActionManager::instance().removeAll(this);
    Scheduler::instance().unscheduleAll(this);
    TouchDispatcher::instance().removeAllOf(this);

    for (const RefPtr<Node>& child : m_children)
    {
        child->m_parent = nullptr;
        // A child that others keep must not believe that it is still on stage.
        if (child->m_running && child->referenceCount() > 1)
            child->onExit();
    }
}

bool Node::init()
{
    return true;
}

// Stage

void Node::onEnter()
{
    if (m_running)
        return;
    m_running = true;
    m_transitionFinished = false;

    // A copy: whoever enters may add and remove siblings. Those added meanwhile have entered by then.
    const std::vector<RefPtr<Node>> entering = children();
    for (const RefPtr<Node>& child : entering)
        if (m_running && child->m_parent == this && !child->m_running)
            child->onEnter();

    if (m_running)
        resume();
}

void Node::onEnterTransitionDidFinish()
{
    m_transitionFinished = true;
    const std::vector<RefPtr<Node>> entered = children();
    for (const RefPtr<Node>& child : entered)
        if (child->m_parent == this && child->m_running && !child->m_transitionFinished)
            child->onEnterTransitionDidFinish();
}

void Node::onExitTransitionDidStart()
{
    m_transitionFinished = false;
    const std::vector<RefPtr<Node>> leaving = children();
    for (const RefPtr<Node>& child : leaving)
        if (child->m_parent == this && child->m_running)
            child->onExitTransitionDidStart();
}

void Node::onExit()
{
    if (!m_running)
        return;
    m_running = false;
    m_transitionFinished = false;

    if (const std::function<void()> callback = m_onExit)
        callback();
    pause();

    const std::vector<RefPtr<Node>> leaving = children();
    for (const RefPtr<Node>& child : leaving)
        if (child->m_parent == this && child->m_running)
            child->onExit();
}

void Node::cleanup()
{
    stopAllActions();
    unscheduleAll();

    const std::vector<RefPtr<Node>> cleaned = children();
    for (const RefPtr<Node>& child : cleaned)
        if (child->m_parent == this)
            child->cleanup();
}

void Node::setOnExitCallback(std::function<void()> callback)
{
    m_onExit = std::move(callback);
}

// Tree

void Node::addChild(Node* child)
{
    addChild(child, child ? child->m_z : 0, child ? child->m_tag : InvalidTag);
}

void Node::addChild(Node* child, int z)
{
    addChild(child, z, child ? child->m_tag : InvalidTag);
}

void Node::addChild(Node* child, int z, const std::string& name)
{
    if (child)
        child->setName(name);
    addChild(child, z);
}

void Node::addChild(Node* child, int z, int tag)
{
    if (!ENGINE_ASSERT(child != nullptr, "Argument must be non-nil"))
        return;
    for (const Node* node = this; node; node = node->m_parent)
        if (!ENGINE_ASSERT(node != child, "A node can't be added below itself"))
            return;

    const RefPtr<Node> keep(child);
    if (!ENGINE_ASSERT(!child->m_parent, "child already added. It can't be added again"))
    {
        if (child->m_parent == this)
            return;
        child->removeFromParent(false);
    }

    child->setTag(tag);
    child->m_z = z;
    child->m_arrival = ++s_arrivals;
    child->m_parent = this;
    child->m_modelViewDirty = true;
    m_childrenDirty = m_childrenDirty || (!m_children.empty() && m_children.back()->m_z > z);
    m_children.push_back(keep);

    if (m_cascadeOpacity)
        child->updateDisplayedOpacity(m_displayedOpacity);
    if (m_cascadeColor)
        child->updateDisplayedColors(m_displayedColor, m_displayedAdded);

    if (m_running)
        enterChild(child);
}

void Node::enterChild(Node* child)
{
    if (!child->m_running)
        child->onEnter();
    // The entry may have taken the child, or this node, off the stage again.
    if (m_transitionFinished && child->m_parent == this && child->m_running && !child->m_transitionFinished)
        child->onEnterTransitionDidFinish();
}

void Node::removeChild(Node* child, bool cleanup)
{
    if (!child || child->m_parent != this)
        return;

    const RefPtr<Node> keepSelf(this);
    const RefPtr<Node> keep(child);
    if (child->m_running)
    {
        child->onExitTransitionDidStart();
        child->onExit();
    }
    if (cleanup)
        child->cleanup();

    // The hooks may have done the rest already, or given the child another parent.
    const auto found = std::find(m_children.begin(), m_children.end(), child);
    if (child->m_parent != this || found == m_children.end())
        return;
    m_children.erase(found);
    child->m_parent = nullptr;
    if (Director::instance().isDrawing())
    {
        // The renderer may still read what the child has queued.
        child->retain();
        child->autorelease();
    }
    child->m_modelViewDirty = true;
    if (m_cascadeOpacity)
        child->refreshOpacity();
    if (m_cascadeColor)
        child->refreshColors();
}

void Node::removeChildByTag(int tag, bool cleanup)
{
    removeChild(childByTag(tag), cleanup);
}

void Node::removeChildByName(const std::string& name, bool cleanup)
{
    removeChild(childByName(name), cleanup);
}

void Node::removeAllChildren(bool cleanup)
{
    const RefPtr<Node> keepSelf(this);
    const std::vector<RefPtr<Node>> removed = children();
    for (const RefPtr<Node>& child : removed)
        removeChild(child.get(), cleanup);
}

void Node::removeFromParent(bool cleanup)
{
    if (m_parent)
        m_parent->removeChild(this, cleanup);
}

const std::vector<RefPtr<Node>>& Node::children() const
{
    sortChildren();
    return m_children;
}

void Node::sortChildren() const
{
    if (!m_childrenDirty)
        return;
    m_childrenDirty = false;
    std::sort(m_children.begin(), m_children.end(), [](const RefPtr<Node>& a, const RefPtr<Node>& b) {
        return a->m_z != b->m_z ? a->m_z < b->m_z : a->m_arrival < b->m_arrival;
    });
}

Node* Node::childByTag(int tag) const
{
    for (const RefPtr<Node>& child : children())
        if (child->m_tag == tag)
            return child.get();
    return nullptr;
}

Node* Node::childByName(const std::string& name) const
{
    for (const RefPtr<Node>& child : children())
        if (child->m_name == name)
            return child.get();
    return nullptr;
}

void Node::enumerate(const std::string& pattern, const std::function<bool(Node*)>& visitor) const
{
    const bool deep = pattern.starts_with("//");
    const std::string name = deep ? pattern.substr(2) : pattern;

    const std::function<bool(const Node&)> search = [&](const Node& parent) {
        const std::vector<RefPtr<Node>> searched = parent.children();
        for (const RefPtr<Node>& child : searched)
            if ((child->m_name == name && visitor(child.get())) || (deep && search(*child)))
                return true;
        return false;
    };
    search(*this);
}

Node* Node::scene() const
{
    const Node* top = this;
    while (top->m_parent)
        top = top->m_parent;
    return dynamic_cast<Scene*>(const_cast<Node*>(top));
}

void Node::setZ(int z)
{
    if (z == m_z)
        return;
    m_z = z;
    if (m_parent)
        m_parent->m_childrenDirty = true;
}

void Node::moveToFront()
{
    m_arrival = ++s_arrivals;
    if (m_parent)
        m_parent->m_childrenDirty = true;
}

// Place and shape

void Node::changeShape()
{
    splitMatrix();
    m_toParentDirty = true;
    m_modelViewDirty = true;
}

const Vec2& Node::position() const
{
    splitMatrix();
    return m_position;
}

void Node::setPosition(float x, float y)
{
    changeShape();
    m_position = {x, y};
}

float Node::scaleX() const
{
    splitMatrix();
    return m_scaleX;
}

float Node::scaleY() const
{
    splitMatrix();
    return m_scaleY;
}

void Node::setScale(float x, float y)
{
    changeShape();
    m_scaleX = x;
    m_scaleY = y;
}

void Node::setRotation(float degrees)
{
    setSkew(degrees, degrees);
}

float Node::skewX() const
{
    splitMatrix();
    return m_skewX;
}

float Node::skewY() const
{
    splitMatrix();
    return m_skewY;
}

void Node::setSkew(float x, float y)
{
    changeShape();
    m_skewX = x;
    m_skewY = y;
}

void Node::setAnchor(const Vec2& anchor)
{
    if (anchor == m_anchor)
        return;
    changeShape();
    m_anchor = anchor;
}

Vec2 Node::anchorInPoints() const
{
    if (m_anchor == Vec2::Zero)
        return {};
    const Size size = ownSize();
    return {m_anchor.x * size.width, m_anchor.y * size.height};
}

void Node::setIgnoreAnchorForPosition(bool ignore)
{
    if (ignore == m_ignoreAnchor)
        return;
    changeShape();
    m_ignoreAnchor = ignore;
}

void Node::setContentSize(const Size& size)
{
    if (size == m_contentSize)
        return;
    sizeWillChange();
    m_contentSize = size;
}

void Node::setVisible(bool visible)
{
    m_visible = visible;
}

bool Node::isVisibleOnStage() const
{
    for (const Node* node = this; node; node = node->m_parent)
        if (!node->isVisible())
            return false;
    return true;
}

// Transforms

AffineTransform Node::shape() const
{
    if (m_skewX == 0.0f && m_skewY == 0.0f)
        return AffineTransform::scaling(m_scaleX, m_scaleY);

    const float x = m_skewX * DegreesToRadians;
    const float sinX = std::sin(x);
    const float cosX = std::cos(x);
    if (m_skewX == m_skewY)
        return {cosX * m_scaleX, -sinX * m_scaleX, sinX * m_scaleY, cosX * m_scaleY, 0, 0};

    const float y = m_skewY * DegreesToRadians;
    return {std::cos(y) * m_scaleX, -std::sin(y) * m_scaleX, sinX * m_scaleY, cosX * m_scaleY, 0, 0};
}

const AffineTransform& Node::nodeToParent() const
{
    if (!m_toParentDirty)
        return m_toParent;
    m_toParentDirty = false;

    const Vec2 anchor = anchorInPoints();
    const Vec2 place = m_ignoreAnchor ? m_position + anchor : m_position;
    m_toParent = shape();
    const Vec2 shifted = m_toParent.apply(-anchor);
    m_toParent.tx = place.x + shifted.x;
    m_toParent.ty = place.y + shifted.y;
    if (m_additional)
        m_toParent = m_toParent * *m_additional;
    return m_toParent;
}

void Node::setNodeToParent(const AffineTransform& transform)
{
    m_toParent = m_additional ? transform * *m_additional : transform;
    m_toParentDirty = false;
    m_modelViewDirty = true;
    m_matrixSetOutright = true;
}

void Node::splitMatrix() const
{
    if (!m_matrixSetOutright)
        return;
    m_matrixSetOutright = false;
    m_toParentDirty = true;

    const AffineTransform t = m_additional ? m_toParent * m_additional->inverse() : m_toParent;
    m_scaleX = std::sqrt(t.a * t.a + t.b * t.b);
    m_scaleY = std::sqrt(t.c * t.c + t.d * t.d);
    m_skewX = std::atan2(t.c, t.d) * RadiansToDegrees;
    m_skewY = std::atan2(-t.b, t.a) * RadiansToDegrees;
    // A mirrored picture reads as a negative scale, not as axes turned apart.
    if (t.a * t.d - t.b * t.c < 0.0f)
    {
        m_scaleX = -m_scaleX;
        m_skewY = std::atan2(t.b, -t.a) * RadiansToDegrees;
    }

    const Vec2 anchor = anchorInPoints();
    m_position = t.apply(anchor);
    if (m_ignoreAnchor)
        m_position -= anchor;
}

void Node::setAdditionalTransform(const std::optional<AffineTransform>& transform)
{
    changeShape();
    m_additional = transform;
}

AffineTransform Node::nodeToWorld() const
{
    AffineTransform result = nodeToParent();
    for (const Node* node = m_parent; node; node = node->m_parent)
        result = node->nodeToParent() * result;
    return result;
}

AffineTransform Node::worldToNode() const
{
    return nodeToWorld().inverse();
}

Vec2 Node::toWorld(const Vec2& nodePoint) const
{
    return nodeToWorld().apply(nodePoint);
}

Vec2 Node::toNode(const Vec2& worldPoint) const
{
    return worldToNode().apply(worldPoint);
}

Vec2 Node::toWorldFromAnchor(const Vec2& nodePoint) const
{
    return toWorld(nodePoint + anchorInPoints());
}

Rect Node::boundingBox() const
{
    return nodeToParent().apply(Rect(Vec2::Zero, ownSize()));
}

// Colours

void Node::refreshOpacity()
{
    updateDisplayedOpacity(m_parent && m_parent->m_cascadeOpacity ? m_parent->m_displayedOpacity : 255);
}

void Node::refreshColors()
{
    if (m_parent && m_parent->m_cascadeColor)
        updateDisplayedColors(m_parent->m_displayedColor, m_parent->m_displayedAdded);
    else
        updateDisplayedColors(Color3B::White, Color4B::Transparent);
}

void Node::setOpacity(uint8_t opacity)
{
    m_opacity = opacity;
    refreshOpacity();
}

void Node::setColor(const Color3B& color)
{
    m_color = color;
    refreshColors();
}

void Node::setAddedColor(const Color4B& color)
{
    m_addedColor = color;
    refreshColors();
}

void Node::setColors(uint8_t opacity, const Color3B& color, const Color4B& added)
{
    m_color = color;
    m_addedColor = added;
    refreshColors();
    setOpacity(opacity);
}

void Node::setCascadeOpacity(bool cascade)
{
    if (cascade == m_cascadeOpacity)
        return;
    m_cascadeOpacity = cascade;
    for (const RefPtr<Node>& child : m_children)
        child->refreshOpacity();
}

void Node::setCascadeColor(bool cascade)
{
    if (cascade == m_cascadeColor)
        return;
    m_cascadeColor = cascade;
    for (const RefPtr<Node>& child : m_children)
        child->refreshColors();
}

void Node::updateDisplayedOpacity(uint8_t parentOpacity)
{
    m_displayedOpacity = scaled(m_opacity, parentOpacity);
    updateColor();
    if (m_cascadeOpacity)
        for (const RefPtr<Node>& child : m_children)
            child->updateDisplayedOpacity(m_displayedOpacity);
}

void Node::updateDisplayedColors(const Color3B& parentColor, const Color4B& parentAdded)
{
    m_displayedColor = {scaled(m_color.r, parentColor.r), scaled(m_color.g, parentColor.g),
                        scaled(m_color.b, parentColor.b)};
    m_displayedAdded = {added(scaled(m_addedColor.r, parentColor.r), parentAdded.r),
                        added(scaled(m_addedColor.g, parentColor.g), parentAdded.g),
                        added(scaled(m_addedColor.b, parentColor.b), parentAdded.b),
                        added(m_addedColor.a, parentAdded.a)};
    updateColor();
    if (m_cascadeColor)
        for (const RefPtr<Node>& child : m_children)
            child->updateDisplayedColors(m_displayedColor, m_displayedAdded);
}

// Program

Program* Node::program() const
{
    return m_programState ? m_programState->program() : nullptr;
}

void Node::setProgram(Program* program)
{
    if (!program)
        setProgramState(nullptr);
    else if (this->program() != program)
        setProgramState(program->sharedState());
}

void Node::setProgramState(ProgramState* state)
{
    m_programState = state;
}

// Drawing

uint32_t Node::updateTransform(const Mat4& parentTransform, uint32_t parentFlags)
{
    // Compared rather than trusted: nodes are also visited by hand, or into a picture, with other matrices.
    if (!m_modelViewDirty && equal(parentTransform, m_lastParentTransform))
        return parentFlags & ~uint32_t(TransformDirty);

    m_lastParentTransform = parentTransform;
    m_modelView = times(parentTransform, nodeToParent());
    m_modelViewDirty = false;
    return parentFlags | TransformDirty;
}

void Node::visit(Renderer& renderer, const Mat4& parentTransform, uint32_t parentFlags)
{
    if (!isVisible())
        return;
    visitChildren(renderer, updateTransform(parentTransform, parentFlags));
}

void Node::visitChildren(Renderer& renderer, uint32_t flags)
{
    if (m_children.empty())
    {
        draw(renderer, m_modelView, flags);
        return;
    }

    sortChildren();
    bool drawn = false;
    for (size_t i = 0; i < m_children.size();)
    {
        const RefPtr<Node> child = m_children[i];
        if (!drawn && child->m_z >= 0)
        {
            drawn = true;
            draw(renderer, m_modelView, flags);
            continue; // drawing may have changed the children
        }

        const Node* next = i + 1 < m_children.size() ? m_children[i + 1].get() : nullptr;
        child->visit(renderer, m_modelView, flags);

        // Whoever is visited may add and remove siblings.
        if (i < m_children.size() && m_children[i] == child)
            ++i;
        else if (const auto found = std::find(m_children.begin(), m_children.end(), child); found != m_children.end())
            i = size_t(found - m_children.begin()) + 1;
        else if (const auto follower = std::find(m_children.begin(), m_children.end(), next);
                 follower != m_children.end())
            i = size_t(follower - m_children.begin());
    }
    if (!drawn)
        draw(renderer, m_modelView, flags);
}

void Node::draw(Renderer&, const Mat4&, uint32_t) {}

// Actions

Action* Node::runAction(Action* action)
{
    if (!ENGINE_ASSERT(action != nullptr, "Argument must be non-nil"))
        return nullptr;
    ActionManager::instance().add(action, this, !m_running);
    return action;
}

void Node::stopActionsByTag(int tag)
{
    ActionManager::instance().removeByTag(tag, this);
}

void Node::stopAllActions()
{
    ActionManager::instance().removeAll(this);
}

Action* Node::actionByTag(int tag) const
{
    return ActionManager::instance().byTag(tag, this);
}

size_t Node::runningActionCount() const
{
    return ActionManager::instance().count(this);
}

void Node::updateTweenAction(float, const std::string&) {}

// Time

void Node::update(float) {}

void Node::scheduleUpdate(int priority)
{
    Scheduler::instance().scheduleUpdate(this, priority, !m_running);
}

void Node::unscheduleUpdate()
{
    Scheduler::instance().unscheduleUpdate(this);
}

void Node::schedule(Timer timer, const std::string& key, float interval, unsigned repeat, float delay)
{
    Timer held = [this, timer = std::move(timer)](float elapsed) {
        const RefPtr<Node> self(this); // the timer may take its node off the stage
        timer(elapsed);
    };
    Scheduler::instance().schedule(std::move(held), this, interval, repeat, delay, !m_running, key);
}

void Node::scheduleOnce(Timer timer, float delay, const std::string& key)
{
    schedule(std::move(timer), key, 0.0f, 0, delay);
}

void Node::unschedule(const std::string& key)
{
    Scheduler::instance().unschedule(key, this);
}

void Node::unscheduleAll()
{
    Scheduler::instance().unscheduleAll(this);
    if (!m_running)
        Scheduler::instance().pauseTarget(this);
}

bool Node::isScheduled(const std::string& key) const
{
    return Scheduler::instance().isScheduled(key, this);
}

void Node::pause()
{
    Scheduler::instance().pauseTarget(this);
    ActionManager::instance().pause(this);
    TouchDispatcher::instance().pauseFor(this);
}

void Node::resume()
{
    Scheduler::instance().resumeTarget(this);
    ActionManager::instance().resume(this);
    TouchDispatcher::instance().resumeFor(this);
}

} // namespace engine
