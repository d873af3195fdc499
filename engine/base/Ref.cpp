#include "engine/base/Ref.h"

#include "engine/base/RefCensus.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <typeinfo>
#include <unordered_set>
#include <vector>

namespace engine
{

namespace
{

// Never destroyed: game objects are still released while the program's statics go.
std::vector<Ref*>& pool()
{
    static auto& pool = *new std::vector<Ref*>;
    return pool;
}

// Far from 0, so that a destructor may retain and release its object without destroying it twice.
constexpr int Dying = 1 << 30;

std::atomic<bool> isCounting = false;
std::mutex countedMutex; // pictures also die on the threads that load them
std::unordered_set<const Ref*> counted;

} // namespace

RefCensus::RefCensus()
{
    isCounting = true;
}

RefCensus::~RefCensus()
{
    const std::lock_guard lock(countedMutex);
    isCounting = false;
    counted.clear();
}

std::map<std::string, int> RefCensus::alive() const
{
    const std::lock_guard lock(countedMutex);
    std::map<std::string, int> byClass;
    for (const Ref* object : counted)
        ++byClass[typeid(*object).name()];
    return byClass;
}

Ref::~Ref()
{
    if (isCounting)
    {
        const std::lock_guard lock(countedMutex);
        counted.erase(this);
    }
    // Whoever deletes an object that the pool still lists must not leave the pool a dead pointer.
    if (m_pooled > 0)
        std::replace(pool().begin(), pool().end(), this, static_cast<Ref*>(nullptr));
}

void Ref::release()
{
    if (--m_references > 0)
        return;

    m_references = Dying;
    delete this;
}

Ref* Ref::autorelease()
{
    if (isCounting)
    {
        const std::lock_guard lock(countedMutex);
        counted.insert(this);
    }
    ++m_pooled;
    pool().push_back(this);
    return this;
}

void ReleasePool::drain()
{
    static bool draining = false;
    if (draining)
        return;

    draining = true;
    std::vector<Ref*>& objects = pool();
    // Destructors make new objects, so the list grows under the walk.
    for (size_t i = 0; i < objects.size(); ++i)
    {
        Ref* object = std::exchange(objects[i], nullptr);
        if (!object)
            continue;
        --object->m_pooled;
        object->release();
    }
    objects.clear();
    draining = false;
}

} // namespace engine
