/*
 * Keeps named observers in one locked list and calls those that match a post. `post` copies the
 * matching entries under the lock and calls them without it, so that an observer may itself
 * observe, remove or post. The copies share ownership, which keeps an entry alive through its call
 * even when it is removed meanwhile.
 */
#include "engine/base/Notifications.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace engine::notifications
{

namespace
{

struct Entry
{
    int id;
    std::string name;
    Observer observer;
    // Atomic because `post` reads it without the lock. It holds back an entry that was removed
    // after being copied for a running post.
    std::atomic<bool> removed = false;

    Entry(int i, std::string n, Observer o) : id(i), name(std::move(n)), observer(std::move(o)) {}
};

struct Center
{
    std::mutex mutex;
    std::vector<std::shared_ptr<Entry>> entries;
    // Raised before use, so the first id is 1.
    int lastId = 0;
};

Center& center()
{
    static Center& center = *new Center;
    return center;
}

} // namespace

int observe(std::string name, Observer observer)
{
    Center& c = center();
    std::lock_guard lock(c.mutex);
    c.entries.push_back(std::make_shared<Entry>(++c.lastId, std::move(name), std::move(observer)));
    return c.lastId;
}

void remove(int id)
{
    std::shared_ptr<Entry> removed; // destroyed without the lock: what the observer holds may come back here
    Center& c = center();
    std::lock_guard lock(c.mutex);
    const auto found = std::find_if(c.entries.begin(), c.entries.end(), [id](const auto& e) { return e->id == id; });
    if (found == c.entries.end())
        return;

    removed = *found;
    removed->removed = true;
    c.entries.erase(found);
}

void post(std::string_view name, void* object)
{
    std::vector<std::shared_ptr<Entry>> called;
    {
        Center& c = center();
        std::lock_guard lock(c.mutex);
        std::copy_if(c.entries.begin(), c.entries.end(), std::back_inserter(called),
                     [name](const auto& entry) { return entry->name == name; });
    }
    for (const std::shared_ptr<Entry>& entry : called)
        if (!entry->removed)
            entry->observer(object);
}

} // namespace engine::notifications
