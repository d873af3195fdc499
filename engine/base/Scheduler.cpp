/*
 * Keeps timers and per-frame updates under the address of their owner and calls what is due once a
 * frame. `beginFrame` moves the clock and the frame number on; `tick` then runs updates, timers
 * and posted functions. `timers` owns the timers, while `due`, `names` and `targets` are views of
 * them by moment, by key and by owner, so a change to one has to reach the others. Called
 * functions may schedule, cancel or pause, which is why slots stay in place while timers are being
 * called and new entries go to the end.
 */
#include "engine/base/Scheduler.h"

#include "engine/base/FunctionQueue.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace engine
{

namespace
{

constexpr double Tolerance = 1e-5; // seconds; sums of frame times are never exact
// Infinity is never at or before the clock, so paused timers and empty slots fail the same
// comparison that holds back sleeping ones.
constexpr double Never = std::numeric_limits<double>::infinity();

struct Update
{
    Timer call;
    const void* target;
    int priority;
    bool paused;
    bool removed = false;
    uint64_t firstFrame;
};

struct KeyedTimer
{
    Timer call;
    const void* target;
    std::string key;
    float interval;
    unsigned callsLeft;
    bool paused;
    bool waitsForDelay;
    double wait; // from the last call to the next one
    double last; // moment of the last call or of the making; while paused, minus the time lived since
    uint64_t firstFrame;
    size_t slot = 0;         // in the list of all timers
    size_t slotOfTarget = 0; // in its target's list

    double due() const { return paused ? Never : last + wait; }
};

struct Target
{
    std::vector<KeyedTimer*> timers;
    std::shared_ptr<Update> update;
    bool paused = false;

    // A paused target is kept even when it has no timers, since its entry is the one place where
    // the pause is remembered.
    bool isForgettable() const { return timers.empty() && !update && !paused; }
};

struct Name
{
    const void* target;
    std::string_view key;
};

// Both overloads must give the same number for the same target and key: a search hashes a `Name`,
// while the set hashes the timers stored in it.
struct NameHash
{
    using is_transparent = void;
    size_t operator()(const Name& n) const
    {
        return std::hash<std::string_view>()(n.key) ^ (std::hash<const void*>()(n.target) * 0x9E3779B97F4A7C15u);
    }
    size_t operator()(const KeyedTimer* t) const { return (*this)(Name{t->target, t->key}); }
};

struct NameEqual
{
    using is_transparent = void;
    static Name nameOf(const KeyedTimer* t) { return {t->target, t->key}; }
    static Name nameOf(const Name& n) { return n; }
    bool operator()(const auto& a, const auto& b) const
    {
        const Name left = nameOf(a);
        const Name right = nameOf(b);
        return left.target == right.target && left.key == right.key;
    }
};

} // namespace

/// Timers stand in the order of their making, with the moments they are due in an array of their own: a tick over many
/// sleeping timers only reads numbers. What is cancelled leaves an empty slot, swept before a later tick.
struct Scheduler::State
{
    double now = 0;
    uint64_t frame = 0;
    bool frameBegun = false;
    bool ticking = false;

    std::vector<double> due;
    std::vector<std::shared_ptr<KeyedTimer>> timers;
    size_t emptySlots = 0;
    std::unordered_set<KeyedTimer*, NameHash, NameEqual> names;

    std::vector<std::shared_ptr<Update>> updates; // by priority up to `sorted`, then as they came
    size_t sorted = 0;
    bool updatesRemoved = false;

    std::unordered_map<const void*, Target> targets;

    KeyedTimer* find(std::string_view key, const void* target) const;
    std::shared_ptr<KeyedTimer> take(KeyedTimer& timer);
    void forgetIfUnused(const void* target);
    void setPaused(Target& target, bool paused);

    void sweep();
    void sortUpdates();
    void callUpdates(float dt);
    void callTimers();
    void call(const std::shared_ptr<KeyedTimer>& timer);
};

KeyedTimer* Scheduler::State::find(std::string_view key, const void* target) const
{
    const auto found = names.find(Name{target, key});
    return found == names.end() ? nullptr : *found;
}

/// Takes a timer out of all lists. The caller lets go of it last: what its function holds may come back here.
std::shared_ptr<KeyedTimer> Scheduler::State::take(KeyedTimer& timer)
{
    // The set reads target and key through the pointer, so the timer has to be erased here while
    // it is still alive.
    names.erase(&timer);
    std::vector<KeyedTimer*>& siblings = targets.at(timer.target).timers;
    // The last sibling fills the gap, which takes constant time but doesn't keep the order of the
    // target's list. If the timer is itself the last one, the two assignments change nothing.
    siblings[timer.slotOfTarget] = siblings.back();
    siblings[timer.slotOfTarget]->slotOfTarget = timer.slotOfTarget;
    siblings.pop_back();

    // The slot stays, so the indices of other timers hold even when a running timer cancels one.
    // `Never` keeps `callTimers` from touching the null pointer left behind.
    due[timer.slot] = Never;
    ++emptySlots;
    return std::move(timers[timer.slot]);
}

void Scheduler::State::forgetIfUnused(const void* target)
{
    const auto found = targets.find(target);
    if (found != targets.end() && found->second.isForgettable())
        targets.erase(found);
}

void Scheduler::State::setPaused(Target& target, bool paused)
{
    target.paused = paused;
    if (target.update)
        target.update->paused = paused;

    for (KeyedTimer* timer : target.timers)
    {
        // Timers carry flags of their own and may already be in the wanted state. Shifting `last`
        // a second time would spoil it.
        if (timer->paused == paused)
            continue;
        timer->paused = paused;
        // Turns a moment into minus the time lived, and back. Made at 10 and paused at 12, a timer
        // holds -2; resumed at 50 it holds 48, so with a wait of 5 it is due at 53, after the 3
        // seconds it still lacked.
        timer->last += paused ? -now : now;
        // A timer that has not lived yet counts as made now: its first call is never in the running frame.
        if (!paused && timer->last == now)
            timer->firstFrame = frame + 1;
        due[timer->slot] = timer->due();
    }
}

void Scheduler::State::sweep()
{
    // Sweeps when more than a quarter of the slots are empty: of 8 slots, 2 empty ones are left
    // alone and 3 set it off. The cost of moving the rest is so spread over many cancellations.
    if (emptySlots * 4 <= timers.size())
        return;

    size_t kept = 0;
    for (size_t i = 0; i < timers.size(); ++i)
    {
        if (!timers[i])
            continue;
        // Timers move towards the front in their old order, which is the order they are called in.
        // `slot` and `due` must move along with them.
        timers[i]->slot = kept;
        due[kept] = due[i];
        if (kept != i)
            timers[kept] = std::move(timers[i]);
        ++kept;
    }
    timers.resize(kept);
    due.resize(kept);
    emptySlots = 0;
}

void Scheduler::State::sortUpdates()
{
    if (updatesRemoved)
    {
        const auto isRemoved = [](const auto& update) { return update->removed; };
        // Counts the removed ones in the sorted part before erasing, because afterwards nobody
        // could tell how far that part reaches.
        sorted -= size_t(std::count_if(updates.begin(), updates.begin() + long(sorted), isRemoved));
        std::erase_if(updates, isRemoved);
        updatesRemoved = false;
    }
    if (sorted == updates.size())
        return;

    const auto byPriority = [](const auto& a, const auto& b) { return a->priority < b->priority; };
    const auto fresh = updates.begin() + long(sorted);
    // Only the newcomers are sorted, then merged in. Both steps are stable, so equal priorities
    // keep the order in which they were added: -1, 0, 5 joined by 0, -2 gives -2, -1, 0, 0, 5 with
    // the older 0 first.
    std::stable_sort(fresh, updates.end(), byPriority);
    std::inplace_merge(updates.begin(), fresh, updates.end(), byPriority);
    sorted = updates.size();
}

void Scheduler::State::callUpdates(float dt)
{
    sortUpdates();
    // The count is taken once, so updates added by the calls below wait at the end of the list for
    // a later tick.
    const size_t count = updates.size();
    for (size_t i = 0; i < count; ++i)
    {
        // A copy, not a reference: the call may add updates and so move the array, or drop the
        // target's own hold on this one.
        const std::shared_ptr<Update> update = updates[i];
        if (!update->removed && !update->paused && update->firstFrame <= frame)
            update->call(dt);
    }
}

void Scheduler::State::callTimers()
{
    sweep();
    // With the tolerance, a timer due at 1.0 is called when the clock stands at 0.999995 instead
    // of a whole frame later.
    const double latest = now + Tolerance;
    // Sweeping is done by now, so indices below this count stay valid through the loop. The moment
    // is tested first because an empty slot has no timer to ask for its first frame. The copy
    // handed to `call` keeps a timer alive that cancels itself.
    const size_t count = timers.size();
    for (size_t i = 0; i < count; ++i)
        if (due[i] <= latest && timers[i]->firstFrame <= frame)
            call(std::shared_ptr(timers[i]));
}

// Brings the timer fully up to date before its function runs, since that may pause, change or
// cancel the timer. `callsLeft` starts as `repeat`: with 2 the calls find 2, 1 and 0, three in
// all, and the one that finds 0 is the last.
void Scheduler::State::call(const std::shared_ptr<KeyedTimer>& timer)
{
    const auto elapsed = float(now - timer->last);
    const bool isLast = timer->callsLeft == 0;
    if (timer->callsLeft < Forever)
        --timer->callsLeft;
    // Counts from the actual call, not from the planned moment: with an interval of 1, a timer due
    // at 1 but called at 1.25 is due next at 2.25. Missed intervals are not made up for.
    timer->last = now;
    timer->wait = timer->interval;
    timer->waitsForDelay = false;
    due[timer->slot] = timer->due();

    timer->call(elapsed);

    // By identity: the call may have cancelled its key and made another timer under it.
    if (isLast && timers[timer->slot] == timer)
    {
        take(*timer);
        forgetIfUnused(timer->target);
    }
}

Scheduler::Scheduler() : m_state(new State) {}

Scheduler& Scheduler::instance()
{
    // Never destroyed, so destructors that run at the end of the program can still unschedule.
    static Scheduler& scheduler = *new Scheduler;
    return scheduler;
}

void Scheduler::schedule(Timer timer, void* target, float interval, unsigned repeat, float delay, bool paused,
                         std::string key)
{
    State& s = *m_state;
    if (KeyedTimer* live = s.find(key, target))
    {
        // The new timer function and the other arguments are dropped. A first delay still running
        // is left as it is; otherwise the new interval counts from the last call: called at 10, a
        // change from 5 to 2 makes it due at 12.
        live->interval = interval;
        if (!live->waitsForDelay)
            live->wait = interval;
        s.due[live->slot] = live->due();
        return;
    }

    const auto [found, isNew] = s.targets.try_emplace(target);
    Target& owner = found->second;
    // Only a target seen for the first time takes the flag. For a known one it applies to this
    // timer alone.
    if (isNew)
        owner.paused = paused;

    const bool hasDelay = delay > 0;
    // `last` is 0 for a paused timer because it then means the time lived, which is none yet. The
    // two slots are the sizes before the insertions below, so they must be read first.
    auto made = std::make_shared<KeyedTimer>(KeyedTimer{
        .call = std::move(timer),
        .target = target,
        .key = std::move(key),
        .interval = interval,
        .callsLeft = repeat,
        .paused = paused,
        .waitsForDelay = hasDelay,
        .wait = hasDelay ? delay : interval,
        .last = paused ? 0 : s.now,
        .firstFrame = s.frame + 1,
        .slot = s.timers.size(),
        .slotOfTarget = owner.timers.size(),
    });
    owner.timers.push_back(made.get());
    s.names.insert(made.get());
    s.due.push_back(made->due());
    s.timers.push_back(std::move(made));
}

void Scheduler::restart(Timer timer, void* target, float interval, unsigned repeat, float delay, bool paused,
                        std::string key)
{
    // Must come before the key is moved from, and leaves no live timer under it that `schedule`
    // would merely adjust.
    unschedule(key, target);
    schedule(std::move(timer), target, interval, repeat, delay, paused, std::move(key));
}

bool Scheduler::isScheduled(std::string_view key, const void* target) const
{
    return m_state->find(key, target) != nullptr;
}

void Scheduler::unschedule(std::string_view key, const void* target)
{
    KeyedTimer* timer = m_state->find(key, target);
    if (!timer)
        return;

    // Held to the end of the method, so the timer's function is destroyed after the lists are in
    // order again.
    const std::shared_ptr<KeyedTimer> last = m_state->take(*timer);
    m_state->forgetIfUnused(target);
}

void Scheduler::unscheduleAll(const void* target)
{
    const auto found = m_state->targets.find(target);
    if (found == m_state->targets.end())
        return;

    // Collects the timers so that none of their functions is destroyed inside the loop, where a
    // destructor coming back here could invalidate `found`.
    std::vector<std::shared_ptr<KeyedTimer>> last;
    while (!found->second.timers.empty())
        last.push_back(m_state->take(*found->second.timers.back()));
    const std::shared_ptr<Update> update = found->second.update;
    if (update)
        update->removed = m_state->updatesRemoved = true;
    m_state->targets.erase(found);
}

void Scheduler::addUpdate(Timer update, void* target, int priority, bool paused)
{
    State& s = *m_state;
    const auto [found, isNew] = s.targets.try_emplace(target);
    Target& owner = found->second;
    if (isNew)
        owner.paused = paused;

    uint64_t firstFrame = s.frame + 1;
    if (owner.update)
    {
        if (owner.update->priority == priority)
            return;
        // A change of priority makes a new entry and marks the old one as removed. The new one
        // inherits first frame and pause, so an update that was already running doesn't start
        // afresh and a paused one stays paused.
        firstFrame = owner.update->firstFrame;
        paused = owner.update->paused;
        owner.update->removed = s.updatesRemoved = true;
    }
    owner.update = std::make_shared<Update>(Update{
        .call = std::move(update),
        .target = target,
        .priority = priority,
        .paused = paused,
        .firstFrame = firstFrame,
    });
    s.updates.push_back(owner.update);
}

void Scheduler::unscheduleUpdate(const void* target)
{
    const auto found = m_state->targets.find(target);
    if (found == m_state->targets.end() || !found->second.update)
        return;

    found->second.update->removed = m_state->updatesRemoved = true;
    found->second.update = nullptr;
    m_state->forgetIfUnused(target);
}

void Scheduler::pauseTarget(void* target)
{
    // The index operator makes an entry for an unknown target, which is how a pause is remembered
    // before there are timers.
    m_state->setPaused(m_state->targets[target], true);
}

void Scheduler::resumeTarget(const void* target)
{
    const auto found = m_state->targets.find(target);
    if (found == m_state->targets.end())
        return;

    m_state->setPaused(found->second, false);
    m_state->forgetIfUnused(target);
}

bool Scheduler::isTargetPaused(const void* target) const
{
    const auto found = m_state->targets.find(target);
    return found != m_state->targets.end() && found->second.paused;
}

void Scheduler::beginFrame(float dt)
{
    m_state->now += dt;
    ++m_state->frame;
    m_state->frameBegun = true;
}

void Scheduler::tick(float dt)
{
    State& s = *m_state;
    // A tick from within a tick does nothing, not even move the clock. It would otherwise sort and
    // sweep the arrays that the outer loops are walking through.
    if (s.ticking)
        return;

    if (!s.frameBegun)
        beginFrame(dt);
    s.frameBegun = false;

    s.ticking = true;
    s.callUpdates(dt);
    s.callTimers();
    runPostedFunctions();
    s.ticking = false;
}

} // namespace engine
