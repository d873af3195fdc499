#pragma once

#include "common/utils/Signals.h"

#include <string>

/// Counts the entries of the alliance's chat that the player hasn't seen. Its lines and its requests for units go by
/// one mark in the player's settings: the time of the newest entry seen.
class UnreadCounter
{
public:
    struct Entry
    {
        int64_t time;
        std::string userId;
    };
    /// Gives the entries, the oldest first.
    using Source = std::function<std::vector<Entry>()>;

    /// The entries for a list of pointers to records that have a userId.
    template <class List, class Record>
    static std::vector<Entry> EntriesOf(const List& records, int64_t Record::*time)
    {
        std::vector<Entry> entries;
        for (const auto& record : records)
            entries.push_back({(*record).*time, record->userId});
        return entries;
    }

    static constexpr int64_t c_noMark = -1;
    static int64_t GetMark();
    static void SetMark(int64_t time);

    explicit UnreadCounter(Source source) : m_source(std::move(source)) {}

    int Get() const { return m_count; }
    void Set(int count) { m_count = count; }
    /// Counts the unseen entries, at once or when the settings have come. Without a mark everything counts as seen.
    void Recount();

private:
    int Count() const;

    Source m_source;
    int m_count = 0;
    ScopedConnection m_settingsSynced;
};
