#pragma once

#include "engine/files/Data.h"

#include <flatbuffers/vector.h>

#include <cstddef>
#include <cstdint>
#include <string>

namespace Lib
{
/// The records of a flat file's list. Looking into it takes FlatRecords.h.
template <class T>
using FlatList = flatbuffers::Vector<flatbuffers::Offset<T>>;

/// Whether the bytes are a sound FlatBuffers file with this root. Defined in FlatRecords.h.
template <class Root>
bool VerifyFlat(const uint8_t* bytes, size_t size);

enum class FlatFault
{
    None,
    Missing,
    Empty,
    Broken
};

/// Reads and verifies a file; `data` changes only when it is sound.
FlatFault ReadFlat(const std::string& path, bool (*verify)(const uint8_t* bytes, size_t size), engine::Data& data);

/// A file of design data that is read where it lies. The first look-up reads it; while it is missing or damaged, so
/// does each later one, with a report.
class FlatFile
{
public:
    /// Forgets what was read.
    void Drop() const;

protected:
    using Verify = bool (*)(const uint8_t* bytes, size_t size);

    /// The subject names the file in reports: "flat unit lib not found".
    FlatFile(const char* name, const char* subject, Verify verify, const char* noList, bool hasList)
        : m_name(name),
          m_subject(subject),
          m_verify(verify),
          m_noList(noList),
          m_hasList(hasList)
    {
    }

    const void* Root() const { return m_root ? m_root : Read(); }

private:
    const void* Read() const;

    const char* m_name;
    const char* m_subject;
    Verify m_verify;
    const char* m_noList; // the report of a file without a list; null: none
    bool m_hasList;       // else its root is a record of settings, all of which may be absent
    mutable engine::Data m_data;
    mutable const void* m_root = nullptr; // set only when its first member, the list, is there
};

/// A flat file by its root table. Its owner's constructor stands in a source that includes FlatRecords.h.
template <class T>
class FlatRoot : public FlatFile
{
public:
    FlatRoot(const char* name, const char* subject, const char* noList = nullptr, bool hasList = true)
        : FlatFile(name, subject, &VerifyFlat<T>, noList, hasList)
    {
    }

    /// Null when the file can't be read or has no list.
    const T* Get() const { return static_cast<const T*>(Root()); }
};
} // namespace Lib
