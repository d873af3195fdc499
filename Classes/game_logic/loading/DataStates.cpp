/*
 * Turns downloaded files into what the game works with: design data are loaded, changed models
 * converted, changed packs unpacked. Each state does its work in one call, and a failure goes to
 * the listener.
 */
#include "game_logic/loading/DataStates.h"

#include "engine/files/Files.h"
#include "flat/RSXFlatWriter.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/GameLib.h"
#include "game_logic/loading/LoadingStat.h"
#include "game_logic/loading/ResourceIndex.h"
#include "game_logic/loading/StoredIndex.h"
#include "game_logic/loading/UnpackZip.h"

namespace Loading
{
void LoadLibState::Update(float)
{
    ResourceIndex index;
    ReadStoredIndex(index);
    const std::string path = DownloadPath(GameLib::c_key);
    if (gc()->GetGameLib()->Load(path, index.entries[GameLib::c_key].md5))
        return;
    // Without the file, the next ProcessIndex finds the key missing and has it copied or
    // downloaded anew.
    engine::files::removeFile(path);
    SendLoadingErrorStat("LoadLibErrorState", {{"lib.Load()", "failed"}});
    m_listener->OnError(Error::GameLib);
}

void FlatRSXLoadState::Start()
{
    if (!RSX::FlatWriter::CreateFlatFiles())
        m_listener->OnError(Error::FlatFiles);
}

void UnpackState::Start()
{
    if (!UnpackZip::UnpackChangedFiles())
        m_listener->OnError(Error::Unpack);
}
} // namespace Loading
