/*
 * Thins out the resource index by the times of events. Load checks the file of groups and keeps
 * its bytes; RemoveTempFromIndex then goes through groups and index side by side. For each group
 * IsActive picks the span that matters now and lowers the caller's bounds, and PassGroup steps
 * over the group's entries or erases them. Groups, their spans and the index must all be sorted.
 */
#include "game_logic/loading/TempIndex.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "engine/files/Files.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/loading/ResourceIndex.h"

#include <schemas/temp_index_generated.h>

#include <algorithm>
#include <cstring>

namespace Loading
{
namespace
{
using Lib::TempIndex::Diapason;
using Lib::TempIndex::Item;

constexpr const char* c_category = "TempIndex";

// Seconds. Resources are there from before an event until after it; the bounds leave time to fetch them.
constexpr int64_t c_neededBefore = 28800;
constexpr int64_t c_neededAfter = 600;
constexpr int64_t c_startWarning = 7200;
constexpr int64_t c_endDelay = 25200;

// A bound only goes down, so the caller has to start it high, such as at INT64_MAX. Moments that
// have passed don't count.
void Lower(int64_t& bound, int64_t moment, int64_t now)
{
    if (moment > now && moment < bound)
        bound = moment;
}

struct Span
{
    int64_t start;
    int64_t end;
};

/// The group's spans, with times that leave room for sums. The verifier lets a file align them to four bytes only, so
/// they are copied out.
std::vector<Span> ReadSpans(const Item& item)
{
    // Half the range is far beyond any real date, and a few hours more or less can't make it
    // overflow. Clamping keeps the order of the spans.
    constexpr int64_t c_farthest = INT64_MAX / 2;
    std::vector<Span> spans;
    for (uint32_t i = 0; item.diapasons() && i < item.diapasons()->size(); ++i)
    {
        Diapason diapason;
        std::memcpy(&diapason, item.diapasons()->Data() + i * sizeof(Diapason), sizeof(Diapason));
        LoggerDoLog(ILogger::Debug, c_category, "diapason %lld - %lld\n", (long long)diapason.start(),
                    (long long)diapason.end());
        spans.push_back({std::clamp(diapason.start(), -c_farthest, c_farthest),
                         std::clamp(diapason.end(), -c_farthest, c_farthest)});
    }
    return spans;
}

/// Whether a group is needed now; lowers the bounds.
bool IsActive(const Item& item, int64_t now, int64_t& nextStart, int64_t& nextEnd)
{
    const std::vector<Span> spans = ReadSpans(item);
    if (spans.empty())
        return false;

    // Finds the last span whose lead time has begun, or the first one if none has. For a span from
    // 100000 to 200000, a now of 80000 lies between 100000 - 28800 = 71200 and 200000 + 600 =
    // 200600, so the group is active and nextEnd drops to at most 225200. A now of 50000 is too
    // early, and nextStart drops to at most 92800.
    const auto later = std::partition_point(spans.begin(), spans.end(),
                                            [now](const Span& span) { return span.start - c_neededBefore < now; });
    const auto found = later == spans.begin() ? later : later - 1;
    LoggerDoLog(ILogger::Debug, c_category, "now %lld found %lld\n", (long long)now, (long long)found->start);

    if (found->start - c_neededBefore <= now && now < found->end + c_neededAfter)
    {
        Lower(nextEnd, found->end + c_endDelay, now);
        return true;
    }
    Lower(nextStart, found->start - c_startWarning, now);
    // When the found span is over, its start is past and Lower ignores it, so the next span gives
    // the bound.
    if (found + 1 != spans.end())
        Lower(nextStart, (found + 1)->start - c_startWarning, now);
    return false;
}

using Entry = ResourceIndex::Entries::iterator;

/// Walks on to the first path behind those with the prefix, erasing these when asked to. Groups and index are both
/// sorted, so one walk serves them all.
Entry PassGroup(ResourceIndex::Entries& entries, Entry entry, std::string_view prefix, bool erase)
{
    while (entry != entries.end())
    {
        // With the prefix "b/", "a/x" sorts before the group and is passed, "b/1" belongs to it,
        // and "c/0" ends the walk and is where the next group begins. The walk never turns back,
        // so a group out of order misses the entries behind it.
        const int order = entry->first.compare(0, prefix.size(), prefix);
        if (order > 0)
            break;
        if (order < 0 || !erase)
        {
            ++entry;
            continue;
        }
        LoggerDoLog(ILogger::Debug, c_category, "Ignored '%s'\n", entry->first.c_str());
        entry = entries.erase(entry);
    }
    return entry;
}
} // namespace

bool TempIndex::Load(const std::string& path)
{
    QX_ASSERT(m_data.empty(), "TempIndex already loaded");
    if (!engine::files::exists(path))
        return QX_ASSERT(false, "Temp index file not found");
    engine::Data data = engine::files::readData(path);
    if (data.empty())
        return QX_ASSERT(false, "Temp index file is empty");

    flatbuffers::Verifier verifier(data.bytes(), data.size());
    if (!Lib::TempIndex::VerifyIndexListBuffer(verifier))
        return QX_ASSERT(false, "Temp index file is broken");
    // Kept only after the verifier has passed it, since later reads follow the offsets in these
    // bytes directly.
    m_data = std::move(data);
    return true;
}

bool TempIndex::RemoveTempFromIndex(ResourceIndex& index, int64_t* nextStart, int64_t* nextEnd) const
{
    const auto* items = m_data.empty() ? nullptr : Lib::TempIndex::GetIndexList(m_data.bytes())->items();
    if (!items || index.entries.empty())
        return true;

    const int64_t now = Sl::Get<TimeManager>()->GetTime(0);
    Entry entry = index.entries.begin();
    for (const Item* item : *items)
    {
        if (entry == index.entries.end())
            break;
        if (!item->prefix())
            continue;
        LoggerDoLog(ILogger::Debug, c_category, "Temp... '%s'\n", item->prefix()->c_str());
        const bool active = nextStart && nextEnd && IsActive(*item, now, *nextStart, *nextEnd);
        entry = PassGroup(index.entries, entry, item->prefix()->string_view(), !active);
    }
    return true;
}
} // namespace Loading
