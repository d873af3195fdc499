#include "game_logic/loading/StartupStates.h"

#include "common/RSX/RSXModelCache.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Logger.h"
#include "common/utils/Time.h"
#include "common/utils/files/FileHelper.h"
#include "engine/files/Files.h"
#include "engine/files/Store.h"
#include "engine/render/TextureCache.h"
#include "engine/scene/Director.h"
#include "flat/RSXFlatDataCache.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/loading/IndexStates.h"
#include "game_logic/loading/LoadingStat.h"
#include "game_logic/loading/StoredIndex.h"
#include "game_logic/loading/UnpackZip.h"
#include "haxe/BattleSoundProducer.h"
#include "utils/Localization.h"

#include <algorithm>

using engine::PixelFormat;
namespace files = engine::files;

namespace Loading
{
namespace
{
constexpr const char* c_splash = "splash/splash.jpg";

/// Forgets the search paths of an earlier loading, which would come before or after the wrong ones.
void DropOwnSearchPaths()
{
    std::vector<std::string> paths = files::searchPaths();
    std::erase_if(paths, [](const std::string& path) { return path.starts_with(files::writablePath()); });
    files::setSearchPaths(std::move(paths));
}

void AddMarkedFolders(const std::vector<std::string>& downloads)
{
    std::vector<std::string> added = {""};
    for (const std::string& file : downloads)
    {
        const std::string folder = FileHelper::GetDirFromFilePath(file);
        if (!file.ends_with("searchpath") || std::count(added.begin(), added.end(), folder))
            continue;
        LoggerDoLog(ILogger::Info, "Loading", "Added %s to search paths", DownloadPath(folder).c_str());
        files::addSearchPath(DownloadPath(folder), true);
        added.push_back(folder);
    }
}

/// Remembers where a downloaded splash picture lies: the next start shows it.
void SaveSplash(const std::vector<std::string>& downloads)
{
    const auto isSplash = [](const std::string& file) { return file.ends_with(std::string("/") + c_splash); };
    const auto found = std::find_if(downloads.begin(), downloads.end(), isSplash);
    const std::string path = found != downloads.end() ? DownloadPath(*found) : files::fullPath(c_splash);
    if (!path.starts_with(files::writablePath()))
        return;
    engine::store::set("customSplash", FileHelper::GetDirFromFilePath(path.substr(files::writablePath().size())));
    engine::store::flush();
}
} // namespace

void InitialState::Update(float)
{
    g_loadingStartMs = TimeMilliseconds();
    SendLoadingStat(".client.preloader.start", {});
}

void MigrateOldSettingState::Update(float)
{
    for (const char* file : {"assets.zip", "splash_data.json", "splash.png"})
        files::removeFile(files::writablePath() + file);
}

void ClearCacheState::Update(float)
{
    engine::Director::instance().resetGraphics();
    engine::TextureCache::instance().removeUnused();
    files::purgeLookups();
    SFLI::FrameLoader::Instance().Reset();
    RSX::ModelCache::Instance().ClearCache();
    RSX::FlatDataCache::Instance().ClearCache();
    BattleSoundProducer::ClearCache();
}

void SetPathsState::Update(float)
{
    const std::vector<std::string> downloads = ListDownloads();
    DropOwnSearchPaths();
    files::addSearchPath(DownloadPath(""), true);
    AddMarkedFolders(downloads);
    UnpackZip::AddSearchPaths();
    SaveSplash(downloads);
}

void LoadTexturesState::Start()
{
    AddInterfaceTextures();
    for (const char* sheet :
         {"battlebatch", "units_rsx", "UnitsAir", "buildings_rsx1", "buildings_rsx2", "buildings_rsx3"})
        m_queue[std::string(sheet) + "_pkm.sfli"] = PixelFormat::Automatic;
    if (tutor::Enabled())
        m_queue["Tutorial_pkm.sfli"] = PixelFormat::Rgba8888;
}

void LoadTexturesState::AddInterfaceTextures()
{
    m_queue["InterfaceShapes.sfli"] = PixelFormat::Rgba8888;
    for (int i = 0;; ++i)
    {
        const std::string sheet = "InterfaceBig" + std::to_string(i) + "_pkm.sfli";
        if (!files::exists(sheet))
            return;
        m_queue[sheet] = PixelFormat::Automatic;
    }
}

void LoadTexturesState::LoadInterfaceTextures()
{
    AddInterfaceTextures();
    while (!m_queue.empty())
        LoadNext();
}

void LoadTexturesState::LoadNext()
{
    const auto first = m_queue.begin();
    SFLI::FrameLoader::Instance().LoadFile(first->first, first->second);
    m_queue.erase(first);
    if (m_queue.empty())
        m_listener->OnTexturesLoaded();
}

void LoadTexturesState::Update(float seconds)
{
    const int64_t start = TimeMilliseconds();
    while (!m_queue.empty() && float(TimeMilliseconds() - start) < seconds * 1000)
        LoadNext();
}

void LoadLocalizationState::Update(float)
{
    Localization& localization = *gc()->GetLocalization();
    const std::string downloads = DownloadPath("");
    localization.SetDlFolder(downloads.substr(0, downloads.size() - 1));
    std::vector<std::string> damaged;
    localization.TryReadLocale(damaged, "", false);
    for (const std::string& path : damaged)
    {
        if (files::exists(path))
            m_listener->AddNextState(std::make_unique<DeleteResourceState>(
                std::vector<std::string>{path.substr(downloads.size())}, m_listener));
    }
    m_listener->OnLocalesLoaded();
}
} // namespace Loading
