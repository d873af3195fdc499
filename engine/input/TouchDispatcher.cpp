#include "engine/input/TouchDispatcher.h"

#include "engine/base/Log.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <utility>
#include <vector>

namespace engine
{

namespace
{

constexpr float DoubleTapSeconds = 0.3f; // from one tap's end to the next
constexpr float DoubleTapReach = 30.0f;  // points between its taps
constexpr float LongestFrame = 0.1f;     // that counts: nobody sees what it uncovers before it is over

struct Registration
{
    RefPtr<Listener> listener;
    Node* node = nullptr; // or a fixed priority
    int priority = 0;
    uint64_t order = 0;
    bool paused = false;
    bool removed = false;

    /// Off stage nobody hears, also when his listeners were resumed there.
    bool hears() const { return !paused && !removed && (!node || node->isRunning()); }
};
using Entry = std::shared_ptr<Registration>;

enum class Phase
{
    Began,
    Moved,
    Ended,
};

/// Events of one kind that are delivered together.
struct Batch
{
    Phase phase;
    std::vector<std::pair<int, Vec2>> fingers;
};

/// A finger that is down, and who hears of it. Nobody does when it came down, or was cancelled, while input was off.
struct Finger
{
    RefPtr<Touch> touch;
    std::vector<Entry> listeners;
};

/// Where a node is drawn: local z and arrival of each node on the way down, then one mark for the node itself, which
/// lies between its children with negative z and the others.
using Place = std::vector<std::pair<int, uint32_t>>;

Place placeOf(const Node& node, const Node*& root)
{
    Place place{{0, 0}};
    const Node* top = &node;
    for (; top->parent(); top = top->parent())
        place.push_back({top->z(), top->arrival()});
    std::reverse(place.begin(), place.end());
    root = top;
    return place;
}

struct Candidate
{
    Entry entry;
    int stage = 0; // fixed priorities below 0, nodes, fixed priorities above
    const Node* root = nullptr;
    Place place;

    explicit Candidate(const Entry& e) : entry(e)
    {
        if (e->node)
            place = placeOf(*e->node, root);
        stage = e->node ? 1 : e->priority < 0 ? 0 : 2;
    }
};

bool isAskedBefore(const Candidate& a, const Candidate& b)
{
    if (a.stage != b.stage)
        return a.stage < b.stage;
    if (a.entry->priority != b.entry->priority)
        return a.entry->priority < b.entry->priority;
    if (a.entry->node != b.entry->node)
    {
        // Trees that are visited by hand are asked after the scene on show.
        const Node* scene = Director::instance().runningScene();
        if (a.root != b.root)
            return a.root == scene || (b.root != scene && std::less<>()(a.root, b.root));
        if (a.entry->node->globalZ() != b.entry->node->globalZ())
            return a.entry->node->globalZ() > b.entry->node->globalZ();
        return a.place > b.place;
    }
    return a.entry->order < b.entry->order;
}

/// Who is called stays alive until the call returns, and so does its node.
template <class Function, class... Args>
auto call(const Entry& entry, const Function& function, Args&&... args)
{
    const RefPtr<Listener> keepListener = entry->listener;
    const RefPtr<Node> keepNode(entry->node);
    using Result = decltype(function(args...));
    return function ? function(args...) : Result();
}

std::vector<Touch*> plain(const std::vector<RefPtr<Touch>>& touches)
{
    std::vector<Touch*> result;
    for (const RefPtr<Touch>& touch : touches)
        result.push_back(touch.get());
    return result;
}

void cancel(const Entry& entry, const std::vector<RefPtr<Touch>>& touches)
{
    Event event;
    if (auto* all = dynamic_cast<AllAtOnceListener*>(entry->listener.get()))
    {
        call(entry, all->cancelled, plain(touches), &event);
        return;
    }
    auto* one = static_cast<OneByOneListener*>(entry->listener.get());
    for (const RefPtr<Touch>& touch : touches)
        if (!entry->removed)
            call(entry, one->cancelled, touch.get(), &event);
}

} // namespace

struct TouchDispatcher::State
{
    std::unordered_map<const Listener*, Entry> listeners;
    std::unordered_map<const Node*, std::vector<Entry>> ofNodes;
    uint64_t added = 0;

    std::vector<Batch> batches;
    std::vector<int> keys;
    Vec2 wheelLocation;
    float wheelNotches = 0;
    std::vector<Finger> fingers;

    // The last finger that somebody could hear of.
    Vec2 lastPlace;
    float sinceLast = 0; // seconds since it was lifted, or came down
    bool doubleTapBroken = false;
    bool quickTapsBroken = false; // then each hidden tap hides the next one, too

    bool isDoubleTapBroken(const Vec2& location) const;
    void add(Listener* listener, Node* node, int priority);
    void setPaused(const Node* node, bool paused);
    void collect(Phase phase, int finger, const Vec2& location);
    Finger* find(int finger);
    template <class T>
    std::vector<Entry> inOrder() const;

    void cancelLost(bool inputEnabled);
    void began(const Batch& batch, bool inputEnabled);
    void offerToOne(const std::vector<Entry>& entries, const RefPtr<Touch>& touch, bool& swallowed);
    void offerToAll(const std::vector<Entry>& entries, const std::vector<RefPtr<Touch>>& touches);
    void moved(const std::vector<RefPtr<Touch>>& touches);
    void ended(const std::vector<RefPtr<Touch>>& touches);
    void turned(float notches);
    void released(int key);
    std::vector<RefPtr<Touch>> update(const Batch& batch);

    struct Audience
    {
        Entry entry;
        std::vector<RefPtr<Touch>> touches;
    };
    std::vector<Audience> audienceOf(const std::vector<RefPtr<Touch>>& touches);
};

TouchDispatcher::TouchDispatcher() : m_state(new State) {}

TouchDispatcher& TouchDispatcher::instance()
{
    static TouchDispatcher& dispatcher = *new TouchDispatcher;
    return dispatcher;
}

// Listeners

void TouchDispatcher::State::add(Listener* listener, Node* node, int priority)
{
    auto entry = std::make_shared<Registration>();
    entry->listener = listener;
    entry->node = node;
    entry->priority = priority;
    entry->order = ++added;
    entry->paused = node && !node->isRunning();
    listeners[listener] = entry;
    if (node)
        ofNodes[node].push_back(entry);
}

void TouchDispatcher::addWithNode(Listener* listener, Node* node)
{
    if (!listener || !ENGINE_ASSERT(node != nullptr, "A listener without a node needs a priority"))
        return;
    remove(listener);
    m_state->add(listener, node, 0);
}

void TouchDispatcher::addWithPriority(Listener* listener, int priority)
{
    if (!listener)
        return;
    remove(listener);
    m_state->add(listener, nullptr, priority);
}

void TouchDispatcher::remove(Listener* listener)
{
    const auto found = m_state->listeners.find(listener);
    if (found == m_state->listeners.end())
        return;

    const Entry entry = found->second;
    entry->removed = true;
    m_state->listeners.erase(found);
    const auto ofNode = m_state->ofNodes.find(entry->node);
    if (ofNode == m_state->ofNodes.end())
        return;
    std::erase(ofNode->second, entry);
    if (ofNode->second.empty())
        m_state->ofNodes.erase(ofNode);
}

void TouchDispatcher::removeAllOf(Node* node)
{
    const auto found = m_state->ofNodes.find(node);
    if (found == m_state->ofNodes.end())
        return;

    const std::vector<Entry> entries = std::move(found->second);
    m_state->ofNodes.erase(found);
    for (const Entry& entry : entries)
    {
        entry->removed = true;
        entry->node = nullptr;
        m_state->listeners.erase(entry->listener.get());
    }
}

void TouchDispatcher::State::setPaused(const Node* node, bool paused)
{
    const auto found = ofNodes.find(node);
    if (found == ofNodes.end())
        return;
    for (const Entry& entry : found->second)
        entry->paused = paused;
}

void TouchDispatcher::pauseFor(Node* node)
{
    m_state->setPaused(node, true);
}

void TouchDispatcher::resumeFor(Node* node)
{
    m_state->setPaused(node, false);
}

/// Those of one kind that hear now, in the order they are asked.
template <class T>
std::vector<Entry> TouchDispatcher::State::inOrder() const
{
    std::vector<Candidate> candidates;
    for (const auto& [listener, entry] : listeners)
        if (entry->hears() && dynamic_cast<const T*>(listener))
            candidates.emplace_back(entry);
    std::sort(candidates.begin(), candidates.end(), isAskedBefore);

    std::vector<Entry> result;
    for (const Candidate& candidate : candidates)
        result.push_back(candidate.entry);
    return result;
}

// What happened

void TouchDispatcher::fingerDown(int finger, const Vec2& location)
{
    m_state->collect(Phase::Began, finger, location);
}

void TouchDispatcher::fingerMoved(int finger, const Vec2& location)
{
    m_state->collect(Phase::Moved, finger, location);
}

void TouchDispatcher::fingerUp(int finger, const Vec2& location)
{
    m_state->collect(Phase::Ended, finger, location);
}

void TouchDispatcher::wheelTurned(const Vec2& location, float notches)
{
    m_state->wheelLocation = location;
    m_state->wheelNotches += notches;
}

void TouchDispatcher::keyReleased(int code)
{
    m_state->keys.push_back(code);
}

/// Joins the event to others of its kind, but never to one before this finger's last: a finger's own events keep their
/// order, and it moves once between two others at most.
void TouchDispatcher::State::collect(Phase phase, int finger, const Vec2& location)
{
    size_t first = 0;
    for (size_t i = batches.size(); i > 0 && first == 0; --i)
    {
        for (auto& [known, place] : batches[i - 1].fingers)
        {
            if (known != finger)
                continue;
            if (phase == Phase::Moved && batches[i - 1].phase == Phase::Moved)
            {
                place = location;
                return;
            }
            first = i;
        }
    }

    for (size_t i = first; i < batches.size(); ++i)
    {
        if (batches[i].phase == phase)
        {
            batches[i].fingers.push_back({finger, location});
            return;
        }
    }
    batches.push_back({phase, {{finger, location}}});
}

// Delivery

void TouchDispatcher::dispatch(bool inputEnabled)
{
    State& s = *m_state;
    s.sinceLast += std::min(Director::instance().lastFrameTime(), LongestFrame);
    for (const Finger& finger : s.fingers)
        finger.touch->rest();
    s.cancelLost(inputEnabled);

    for (const Batch& batch : std::exchange(s.batches, {}))
    {
        if (batch.phase == Phase::Began)
            s.began(batch, inputEnabled);
        else if (batch.phase == Phase::Moved)
            s.moved(s.update(batch));
        else
            s.ended(s.update(batch));
    }

    if (const float notches = std::exchange(s.wheelNotches, 0); notches != 0 && inputEnabled)
        s.turned(notches);
    for (const int key : std::exchange(s.keys, {}))
        if (inputEnabled)
            s.released(key);
}

void TouchDispatcher::cancelAll()
{
    m_state->batches.clear();
    m_state->doubleTapBroken = m_state->quickTapsBroken = false;
    m_state->cancelLost(false);
}

void TouchDispatcher::breakDoubleTap()
{
    m_state->doubleTapBroken = true;
}

void TouchDispatcher::breakQuickTaps()
{
    m_state->doubleTapBroken = m_state->quickTapsBroken = true;
}

bool TouchDispatcher::isDoubleTapBroken(const Vec2& location) const
{
    return m_state->isDoubleTapBroken(location);
}

bool TouchDispatcher::State::isDoubleTapBroken(const Vec2& location) const
{
    return doubleTapBroken && sinceLast < DoubleTapSeconds && location.distance(lastPlace) < DoubleTapReach;
}

std::vector<Node*> TouchDispatcher::nodesFollowing(int finger) const
{
    std::vector<Node*> nodes;
    if (const Finger* down = m_state->find(finger))
        for (const Entry& entry : down->listeners)
            if (entry->node)
                nodes.push_back(entry->node);
    return nodes;
}

Finger* TouchDispatcher::State::find(int finger)
{
    for (Finger& down : fingers)
        if (down.touch->m_id == finger)
            return &down;
    return nullptr;
}

std::vector<RefPtr<Touch>> TouchDispatcher::State::update(const Batch& batch)
{
    std::vector<RefPtr<Touch>> touches;
    for (const auto& [id, location] : batch.fingers)
    {
        if (Finger* finger = find(id))
        {
            finger->touch->moveTo(location);
            touches.push_back(finger->touch);
        }
    }
    return touches;
}

/// Everyone who hears of one of the touches, with those he hears of.
std::vector<TouchDispatcher::State::Audience> TouchDispatcher::State::audienceOf(
    const std::vector<RefPtr<Touch>>& touches)
{
    std::vector<Audience> result;
    for (const RefPtr<Touch>& touch : touches)
    {
        const Finger* finger = find(touch->m_id);
        if (!finger)
            continue;
        for (const Entry& entry : finger->listeners)
        {
            auto found =
                std::find_if(result.begin(), result.end(), [&](const Audience& a) { return a.entry == entry; });
            if (found == result.end())
                found = result.insert(result.end(), {entry, {}});
            found->touches.push_back(touch);
        }
    }
    std::stable_partition(result.begin(), result.end(), [](const Audience& audience) {
        return dynamic_cast<const OneByOneListener*>(audience.entry->listener.get()) != nullptr;
    });
    return result;
}

/// Whoever can't hear any more is told once that his touches are over.
void TouchDispatcher::State::cancelLost(bool inputEnabled)
{
    std::vector<RefPtr<Touch>> down;
    for (const Finger& finger : fingers)
        down.push_back(finger.touch);

    for (const Audience& audience : audienceOf(down))
    {
        if (inputEnabled && audience.entry->hears())
            continue;
        for (Finger& finger : fingers)
            std::erase(finger.listeners, audience.entry);
        if (!audience.entry->removed)
            cancel(audience.entry, audience.touches);
    }
}

void TouchDispatcher::State::began(const Batch& batch, bool inputEnabled)
{
    std::vector<RefPtr<Touch>> touches;
    for (const auto& [id, location] : batch.fingers)
    {
        if (find(id)) // its end was lost
            ended({find(id)->touch});
        auto touch = RefPtr<Touch>::adopt(new Touch());
        touch->m_id = id;
        touch->m_start = touch->m_previous = touch->m_location = location;
        fingers.push_back({touch, {}});
        if (isDoubleTapBroken(location))
        {
            if (quickTapsBroken)
                sinceLast = 0;
            continue;
        }
        if (!inputEnabled)
            continue;
        touches.push_back(touch);
        lastPlace = location;
        sinceLast = 0;
        doubleTapBroken = quickTapsBroken = false;
    }
    if (touches.empty())
        return;

    const std::vector<Entry> single = inOrder<OneByOneListener>();
    const std::vector<Entry> together = inOrder<AllAtOnceListener>();
    std::vector<RefPtr<Touch>> left;
    for (const RefPtr<Touch>& touch : touches)
    {
        bool swallowed = false;
        offerToOne(single, touch, swallowed);
        if (!swallowed)
            left.push_back(touch);
    }
    if (!left.empty())
        offerToAll(together, left);
}

void TouchDispatcher::State::offerToOne(const std::vector<Entry>& entries, const RefPtr<Touch>& touch, bool& swallowed)
{
    Event event;
    for (const Entry& entry : entries)
    {
        if (!entry->hears())
            continue;
        auto* listener = static_cast<OneByOneListener*>(entry->listener.get());
        const bool claimed = call(entry, listener->began, touch.get(), &event);
        Finger* finger = find(touch->m_id);
        if (claimed && finger)
            finger->listeners.push_back(entry);
        swallowed = (claimed && listener->swallow) || event.isStopped();
        if (swallowed)
            return;
    }
}

void TouchDispatcher::State::offerToAll(const std::vector<Entry>& entries, const std::vector<RefPtr<Touch>>& touches)
{
    Event event;
    for (const Entry& entry : entries)
    {
        if (!entry->hears())
            continue;
        for (const RefPtr<Touch>& touch : touches)
            if (Finger* finger = find(touch->m_id))
                finger->listeners.push_back(entry);
        call(entry, static_cast<AllAtOnceListener*>(entry->listener.get())->began, plain(touches), &event);
        if (event.isStopped())
            return;
    }
}

void TouchDispatcher::State::moved(const std::vector<RefPtr<Touch>>& touches)
{
    Event event;
    for (const Audience& audience : audienceOf(touches))
    {
        if (auto* all = dynamic_cast<AllAtOnceListener*>(audience.entry->listener.get()))
        {
            if (audience.entry->hears())
                call(audience.entry, all->moved, plain(audience.touches), &event);
        }
        else
        {
            const auto& handler = static_cast<OneByOneListener*>(audience.entry->listener.get())->moved;
            for (const RefPtr<Touch>& touch : audience.touches)
                if (audience.entry->hears())
                    call(audience.entry, handler, touch.get(), &event);
        }
        if (event.isStopped())
            return;
    }
}

/// Everyone who heard of a touch hears of its end, even when somebody stops the event.
void TouchDispatcher::State::ended(const std::vector<RefPtr<Touch>>& touches)
{
    const std::vector<Audience> audiences = audienceOf(touches);
    if (!audiences.empty())
    {
        lastPlace = audiences.front().touches.front()->location();
        sinceLast = 0;
    }
    for (const RefPtr<Touch>& touch : touches)
        std::erase_if(fingers, [&](const Finger& finger) { return finger.touch == touch; });

    for (const Audience& audience : audiences)
    {
        Event event;
        if (audience.entry->removed)
            continue;
        if (!audience.entry->hears())
        {
            cancel(audience.entry, audience.touches);
        }
        else if (auto* all = dynamic_cast<AllAtOnceListener*>(audience.entry->listener.get()))
        {
            call(audience.entry, all->ended, plain(audience.touches), &event);
        }
        else
        {
            const auto& handler = static_cast<OneByOneListener*>(audience.entry->listener.get())->ended;
            for (const RefPtr<Touch>& touch : audience.touches)
                if (!audience.entry->removed)
                    call(audience.entry, handler, touch.get(), &event);
        }
    }
}

void TouchDispatcher::State::turned(float notches)
{
    for (const Entry& entry : inOrder<OneByOneListener>())
        if (entry->hears() &&
            call(entry, static_cast<OneByOneListener*>(entry->listener.get())->wheel, wheelLocation, notches))
            return;
    for (const Entry& entry : inOrder<AllAtOnceListener>())
        if (entry->hears())
            call(entry, static_cast<AllAtOnceListener*>(entry->listener.get())->wheel, wheelLocation, notches);
}

void TouchDispatcher::State::released(int key)
{
    Event event;
    for (const Entry& entry : inOrder<KeyListener>())
    {
        if (!entry->hears())
            continue;
        call(entry, static_cast<KeyListener*>(entry->listener.get())->released, key, &event);
        if (event.isStopped())
            return;
    }
}

} // namespace engine
