#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <type_traits>

#include <flatbuffers/flatbuffers.h>

namespace server
{

/// Reads a table of a design file by the numbers of its fields. An absent field gives its default.
class FlatTable
{
public:
    explicit FlatTable(const flatbuffers::Table* table) : m_table(table) {}
    explicit FlatTable(const std::string& file)
        : m_table(file.size() < 8 ? nullptr : flatbuffers::GetRoot<flatbuffers::Table>(file.data()))
    {
    }

    explicit operator bool() const { return m_table; }

    template <class T>
    T Value(int field, T fallback = {}) const
    {
        return m_table ? m_table->GetField<T>(Offset(field), fallback) : fallback;
    }

    template <class T>
    const T* Struct(int field) const
    {
        return m_table ? m_table->GetStruct<const T*>(Offset(field)) : nullptr;
    }

    FlatTable Table(int field) const
    {
        return FlatTable(m_table ? m_table->GetPointer<const flatbuffers::Table*>(Offset(field)) : nullptr);
    }

    /// Calls use(FlatTable) for each table of a list.
    template <class Use>
    void ForEachTable(int field, Use use) const
    {
        using List = flatbuffers::Vector<flatbuffers::Offset<flatbuffers::Table>>;
        const auto* list = m_table ? m_table->GetPointer<const List*>(Offset(field)) : nullptr;
        for (flatbuffers::uoffset_t i = 0; list && i < list->size(); ++i)
            use(FlatTable(list->Get(i)));
    }

    /// The record with this id in a file that is one list of records; an absent table when there is none.
    FlatTable Find(int64_t id) const
    {
        FlatTable found(nullptr);
        ForEachTable(0, [&](const FlatTable& record) {
            if (record.Value<int32_t>(0) == id)
                found = record;
        });
        return found;
    }

    /// Calls use(item) for each number or struct of a list.
    template <class T, class Use>
    void ForEach(int field, Use use) const
    {
        using List = flatbuffers::Vector<std::conditional_t<std::is_class_v<T>, const T*, T>>;
        const auto* list = m_table ? m_table->GetPointer<const List*>(Offset(field)) : nullptr;
        for (flatbuffers::uoffset_t i = 0; list && i < list->size(); ++i)
        {
            if constexpr (std::is_class_v<T>)
                use(*list->Get(i));
            else
                use(list->Get(i));
        }
    }

private:
    static flatbuffers::voffset_t Offset(int field) { return static_cast<flatbuffers::voffset_t>(4 + 2 * field); }

    const flatbuffers::Table* m_table;
};

/// A cost or an amount list: amounts by resource.
inline std::map<int, int64_t> ReadFlatAmounts(const FlatTable& resources)
{
    struct Record
    {
        int64_t amount;
        int32_t resource;
        int32_t unused;
    };
    std::map<int, int64_t> amounts;
    resources.ForEach<Record>(0, [&](const Record& entry) { amounts[entry.resource] = entry.amount; });
    return amounts;
}

} // namespace server
