#include "game_logic/gamelib/FlatFile.h"

#include "common/utils/Assert.h"
#include "engine/files/Files.h"

#include <flatbuffers/flatbuffers.h>

namespace Lib
{
void FlatFile::Drop() const
{
    m_data = {};
    m_root = nullptr;
}

const void* FlatFile::Read() const
{
    if (!engine::files::exists(m_name))
    {
        QX_ASSERT(false, "flat %s lib not found", m_subject);
        return nullptr;
    }
    engine::Data data = engine::files::readData(m_name);
    if (data.empty())
    {
        QX_ASSERT(false, "flat %s lib is empty", m_subject);
        return nullptr;
    }
    if (!m_verify(data.bytes(), data.size()))
    {
        QX_ASSERT(false, "broken flat %s lib data", m_subject);
        return nullptr;
    }

    m_data = std::move(data);
    const auto* root = flatbuffers::GetRoot<flatbuffers::Table>(m_data.bytes());
    m_root = !m_hasList || root->GetOptionalFieldOffset(flatbuffers::FieldIndexToOffset(0)) ? root : nullptr;
    QX_ASSERT(m_root || !m_noList, "%s", m_noList);
    return m_root;
}
} // namespace Lib
