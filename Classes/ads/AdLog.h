#pragma once

#include "ads/Ad.h"

#include <vector>

/// What the player has seen and touched of the ads. It goes to analytics in batches, once things are quiet.
class AdLog
{
public:
    struct Record
    {
        Ad::Log log;
        Ad::Format format;
        std::string placement;
        std::string customParameter;

        bool operator==(const Record&) const = default;
    };

    ~AdLog();

    /// An immediate repeat is dropped.
    void Add(Record record);

private:
    void Flush();

    std::vector<Record> m_pool;
    int64_t m_flushTime = 0; // the second in which the countdown last began
};
