#pragma once

#include "engine/files/Data.h"

#include <cstdint>
#include <string>

namespace Loading
{
struct ResourceIndex;

/// Tells which downloadable resources belong to events, and when those are needed.
class TempIndex
{
public:
    /// False when the file is missing or damaged; what was loaded before stays.
    bool Load(const std::string& path);

    /// Takes out the entries of every group that isn't needed now. Lowers the bounds to the next moments at which that
    /// changes; without both bounds the groups count as not needed whatever the time. Always true.
    bool RemoveTempFromIndex(ResourceIndex& index, int64_t* nextStart = nullptr, int64_t* nextEnd = nullptr) const;

private:
    engine::Data m_data; // read in place
};
} // namespace Loading
