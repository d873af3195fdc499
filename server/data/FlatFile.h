#pragma once

#include <cstdint>
#include <string>
#include <type_traits>

#include <flatbuffers/flatbuffers.h>

namespace server
{

// What a file leaves out reads as empty, so that nobody has to ask for it first.

/// The table, or one without any field.
template <class Table>
const Table& OrEmpty(const Table* table)
{
    static_assert(std::is_base_of_v<flatbuffers::Table, Table>, "a struct can't be empty");
    // The sizes of the list of fields and of the table, and from there the way back to that list.
    static constexpr uint32_t c_empty[] = {4 << 16 | 4, 4};
    return table ? *table : *reinterpret_cast<const Table*>(&c_empty[1]);
}

template <class T>
const flatbuffers::Vector<T>& OrEmpty(const flatbuffers::Vector<T>* list)
{
    static constexpr uint32_t c_length = 0;
    return list ? *list : *reinterpret_cast<const flatbuffers::Vector<T>*>(&c_length);
}

/// A file of design data that is read where it lies; the schema of its root stands in "schemas/". A missing one is
/// false, and its root is empty.
template <class Root>
struct FlatFile
{
    std::string bytes;

    explicit operator bool() const { return !bytes.empty(); }
    const Root* operator->() const { return &OrEmpty(*this ? flatbuffers::GetRoot<Root>(bytes.data()) : nullptr); }
};

} // namespace server
