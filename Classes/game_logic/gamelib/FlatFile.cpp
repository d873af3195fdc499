/*
 * Loads a flat file into memory, verifies it and keeps a pointer to its root for later look-ups.
 */
#include "game_logic/gamelib/FlatFile.h"

#include "common/utils/Assert.h"
#include "engine/files/Files.h"

#include <flatbuffers/flatbuffers.h>

namespace Lib
{
FlatFault ReadFlat(const std::string& path, bool (*verify)(const uint8_t* bytes, size_t size), engine::Data& data)
{
    if (!engine::files::exists(path))
        return FlatFault::Missing;
    engine::Data file = engine::files::readData(path);
    if (file.empty())
        return FlatFault::Empty;
    if (!verify(file.bytes(), file.size()))
        return FlatFault::Broken;
    // Reached only by verified bytes, so a failed read leaves the caller's data as it was.
    data = std::move(file);
    return FlatFault::None;
}

// The root points into the data, so both have to go together; the next look-up reads the file
// again.
void FlatFile::Drop() const
{
    m_data = {};
    m_root = nullptr;
}

const void* FlatFile::Read() const
{
    const FlatFault fault = ReadFlat(m_name, m_verify, m_data);
    QX_ASSERT(fault != FlatFault::Missing, "flat %s lib not found", m_subject);
    QX_ASSERT(fault != FlatFault::Empty, "flat %s lib is empty", m_subject);
    QX_ASSERT(fault != FlatFault::Broken, "broken flat %s lib data", m_subject);
    if (fault != FlatFault::None)
        return nullptr;

    const auto* root = flatbuffers::GetRoot<flatbuffers::Table>(m_data.bytes());
    // Field 0 is the list. A file that must have one but doesn't leaves the root null, so each
    // look-up reads it again.
    m_root = !m_hasList || root->GetOptionalFieldOffset(flatbuffers::FieldIndexToOffset(0)) ? root : nullptr;
    QX_ASSERT(m_root || !m_noList, "%s", m_noList);
    return m_root;
}
} // namespace Lib
