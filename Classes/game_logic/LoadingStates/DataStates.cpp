/*
 * Runs three steps of the loading: the game library is loaded, flat model files are made, and
 * changed archives are unpacked. Each step tells the listener its own error when it fails.
 */
#include "game_logic/LoadingStates/DataStates.h"

#include "engine/files/Files.h"
#include "flat/RSXFlatWriter.h"
#include "game_logic/GameController.h"
#include "game_logic/LoadingStates/LoadingStat.h"
#include "game_logic/LoadingStates/ResourceIndex.h"
#include "game_logic/LoadingStates/StoredIndex.h"
#include "game_logic/UnpackZip/UnpackZip.h"
#include "game_logic/gamelib/GameLib.h"

namespace Loading
{
void LoadLibState::Update(float)
{
    ResourceIndex index;
    ReadStoredIndex(index);
    const std::string path = DownloadPath(GameLib::c_key);
    if (gc()->GetGameLib()->Load(path, index.entries[GameLib::c_key].md5))
        return;
    // The file did not load against the MD5 from the stored index, so it is removed lest a later
    // loading meet it again.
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
