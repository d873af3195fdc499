#pragma once

#include "engine/files/Files.h"
#include "tests/support/TemporaryFolder.h"

/// Files of a test's own, which the running game finds before its own of that name. Make it before the game, so that it
/// outlives it; the next game knows nothing of them.
class OtherFiles
{
public:
    void Put(std::string_view name, std::string_view bytes) const
    {
        m_folder.write(name, bytes);
        engine::files::addSearchPath(m_folder.path(), true);
        engine::files::purgeLookups();
    }

private:
    TemporaryFolder m_folder;
};
