#pragma once

#include "game_logic/gamelib/FlatFile.h"

#include <flatbuffers/flatbuffers.h>

#include <algorithm>
#include <functional>
#include <limits>

// For the sources of tables only: looking into flat files.

namespace Lib
{
template <class Root>
bool VerifyFlat(const uint8_t* bytes, size_t size)
{
    constexpr int c_maxDepth = 64;
    constexpr int c_maxTables = 1'000'000;
    flatbuffers::Verifier verifier(bytes, size, c_maxDepth, c_maxTables);
    return verifier.VerifyBuffer<Root>(nullptr);
}

/// How many records at the head of a list pass a test that all later ones fail; 0 without a list.
template <class T, class Test>
flatbuffers::uoffset_t CountLeading(const flatbuffers::Vector<T>* list, Test passes)
{
    flatbuffers::uoffset_t first = 0;
    flatbuffers::uoffset_t count = list ? list->size() : 0;
    while (count > 0)
    {
        const flatbuffers::uoffset_t half = count / 2;
        if (passes(list->Get(first + half)))
        {
            first += half + 1;
            count -= half + 1;
        }
        else
            count = half;
    }
    return first;
}

/// The first record that fails a test which all earlier ones pass; null when none fails.
template <class T, class Test>
typename flatbuffers::Vector<T>::return_type FindFirstAfter(const flatbuffers::Vector<T>* list, Test passes)
{
    const flatbuffers::uoffset_t index = CountLeading(list, passes);
    return list && index < list->size() ? list->Get(index) : nullptr;
}

/// The last record before those that fail a test, else the first; null for an empty list.
template <class T, class Test>
typename flatbuffers::Vector<T>::return_type FindNearest(const flatbuffers::Vector<T>* list, Test passes)
{
    return list && list->size() > 0 ? list->Get(std::max(CountLeading(list, passes), 1u) - 1) : nullptr;
}

/// Whether a sorted list of numbers holds one.
template <class T>
bool ContainsSorted(const flatbuffers::Vector<T>* list, T number)
{
    const flatbuffers::uoffset_t index = CountLeading(list, [=](T other) { return other < number; });
    return list && index < list->size() && list->Get(index) == number;
}

/// The record with a key, in a list sorted by that key; null when there is none. The key is a getter:
/// FindSorted(skills, id, &Skill::Info::id).
template <class T, class Key, class Getter>
typename flatbuffers::Vector<T>::return_type FindSorted(const flatbuffers::Vector<T>* list, Key key, Getter getter)
{
    const auto* found = FindFirstAfter(list, [&](const auto* record) { return std::invoke(getter, *record) < key; });
    return found && std::invoke(getter, *found) == key ? found : nullptr;
}

/// The key of records that keep their id in their type.
template <class Info>
int IdOfType(const Info& info)
{
    return info.type() ? info.type()->id() : 0;
}

/// A list's first so many records for a loop; none of a missing list.
template <class T>
class Each
{
public:
    using Iterator = typename flatbuffers::Vector<T>::const_iterator;

    explicit Each(const flatbuffers::Vector<T>* list, int most = std::numeric_limits<int>::max())
        : m_begin(list ? list->begin() : Iterator()),
          m_size(list ? std::clamp(most, 0, int(list->size())) : 0)
    {
    }

    Iterator begin() const { return m_begin; }
    Iterator end() const { return m_size ? m_begin + flatbuffers::uoffset_t(m_size) : m_begin; }
    int size() const { return m_size; }
    bool empty() const { return m_size == 0; }

private:
    Iterator m_begin;
    int m_size;
};

/// The record at a level, counted from 1, or null.
template <class T>
typename flatbuffers::Vector<T>::return_type AtLevel(const flatbuffers::Vector<T>* levels, int level)
{
    const bool exists = levels && level >= 1 && flatbuffers::uoffset_t(level) <= levels->size();
    return exists ? levels->Get(flatbuffers::uoffset_t(level - 1)) : nullptr;
}
} // namespace Lib
