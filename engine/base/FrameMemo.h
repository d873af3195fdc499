#pragma once

#include "engine/base/Ref.h"

#include <map>
#include <string>

namespace engine
{

/// Values by name that end with the frame: the items of a list read their file once, and nothing grows stale or stays
/// in memory. Engine thread only.
template <class T>
class FrameMemo final : public Ref
{
public:
    /// The value of a name in this frame. The first who asks gets an empty one, to be filled.
    static T& of(const std::string& name)
    {
        if (!s_current)
            (s_current = new FrameMemo)->autorelease();
        return s_current->m_values[name];
    }

private:
    ~FrameMemo() override { s_current = nullptr; }

    static inline FrameMemo* s_current = nullptr;
    std::map<std::string, T> m_values;
};

} // namespace engine
