#include "engine/base/Ref.h"

#include <algorithm>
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

} // namespace

Ref::~Ref()
{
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
