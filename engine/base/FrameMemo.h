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
    /// An empty one for the first who asks in a frame, to be filled.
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
