/*
 * Compares the stored index with the download folder and has the difference made good. A loading
 * starts in CheckTempIndexState, which goes on to ProcessIndexState directly or by way of
 * DownloadTempIndexState, handing the parsed index along as a shared pointer. ProcessIndexState
 * waits for the server's time, takes event files that aren't needed out of the index, then queues
 * downloads and deletions. After a pause SimpleProcessIndexState makes the same comparison but
 * downloads nothing: what is missing leads to a new loading, unless g_lastAskedFor shows that it
 * was asked for in vain.
 */
#include "game_logic/loading/IndexStates.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Schedule.h"
#include "common/utils/StringUtils.h"
#include "common/utils/files/FileHelper.h"
#include "engine/files/Files.h"
#include "flat/RSXFlatWriter.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/loading/ComplexState.h"
#include "game_logic/loading/LoadingManager.h"
#include "game_logic/loading/LoadingStat.h"
#include "game_logic/loading/LoadingStateFactory.h"
#include "game_logic/loading/StoredIndex.h"
#include "game_logic/loading/TempIndex.h"
#include "game_logic/loading/UnpackZip.h"
#include "utils/Localization.h"

#include <algorithm>
#include <set>

namespace files = engine::files;

namespace Loading
{
namespace
{
constexpr const char* c_category = "Loading";
// The largest signed 32-bit number, so it also passes whole through the long of
// SetNextTempUpdateTs where long has 32 bits.
constexpr int64_t c_never = 2147483647;        // server time
constexpr int64_t c_disconnectAfterDue = 6900; // seconds: who stays online gets event files this late

std::string ToLower(std::string text)
{
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return text;
}

/// The host must not reach files outside the download folder.
bool IsSafeKey(const std::string& key)
{
    // Only a whole part of two dots is refused: a/../b fails, a..b/c passes. An empty first part
    // fails as well.
    const std::vector<std::string> parts = utils::string::split(key, '/');
    return !parts.empty() && !parts.front().empty() && !std::count(parts.begin(), parts.end(), "..");
}

/// A size of 0 is unknown.
bool CheckExistingFile(const std::string& path, const std::string& md5, uint64_t size)
{
    // The size comes first, so a file of the wrong length is never hashed. The hashes are compared
    // with case, and callers pass md5 through ToLower before.
    return (size == 0 ? files::exists(path) : files::size(path) == size) && FileHelper::GetFileMd5(path) == md5;
}

/// Takes over a file that ships with the app.
bool TryCopyFromBundle(const std::string& key, const std::string& md5, uint64_t size)
{
    const std::string source = files::fullPath(c_downloadFolder + key);
    return !source.empty() && CheckExistingFile(source, md5, size) &&
           QX_ASSERT(FileWrapper::CopyFile(source, DownloadPath(key)), "Cant copy file!");
}

/// Reads the stored index. One that is of no use is downloaded again by the next loading.
bool ParseIndex(ResourceIndex& index, ILoadingListener* listener)
{
    if (ReadStoredIndex(index))
    {
        LoggerDoLog(ILogger::Info, c_category, "%zu entries in index", index.entries.size());
        return true;
    }
    LoggerDoLog(ILogger::Warning, c_category, "Bad both index!");
    SetStoredIndexPath("");
    SendLoadingErrorStat("ProcessIndexStateBase", {{"ProcessIndex", "indexData is empty"}});
    listener->OnError(Error::Index);
    return false;
}

/// Finds out what of the index is missing, and tells the converter and the unpacker what has changed for them.
ResourceIndex::Entries ProcessIndex(const ResourceIndex& index, const std::vector<std::string>& present)
{
    RSX::FlatWriter::InitFlatFilesMap();
    UnpackZip::InitPackMap();

    const std::string folder = DownloadPath("");
    const std::string& root = index.GetRootName();
    ResourceIndex::Entries missing;
    for (const auto& [key, entry] : index.entries)
    {
        if (!IsSafeKey(key))
        {
            LoggerDoLog(ILogger::Error, c_category, "File %s would lie outside the download folder", key.c_str());
            continue;
        }
        const std::string md5 = ToLower(entry.md5);
        // Comes ahead of the file checks, so the unpacker is asked about entries whose files are
        // present, too. The converter is asked only when the unpacker returns false.
        if (UnpackZip::CheckIndexEntry(key, md5) || RSX::FlatWriter::CheckIndexEntry(folder, key, md5, root))
            continue; // its contents are there in another form
        // The binary search needs present in ascending order. It also spares files that aren't
        // listed a size and hash check.
        if (std::binary_search(present.begin(), present.end(), key) && CheckExistingFile(folder + key, md5, entry.size))
            continue;
        if (TryCopyFromBundle(key, md5, entry.size))
        {
            LoggerDoLog(ILogger::Info, c_category, "File %s is copied from bandle!", key.c_str());
            continue;
        }
        LoggerDoLog(ILogger::Info, c_category, "File %s is missing!", key.c_str());
        missing.emplace(key, entry);
    }
    return missing;
}

// Kept outside the states, as each is destroyed once it has ended: ProcessIndexState fills it, and
// a later SimpleProcessIndexState reads it through IsMissingForGood.
ResourceIndex::Entries g_lastAskedFor; // by the last loading

/// Whether a missing file is a text that the last loading has asked for in vain. Another loading would not get it
/// either, and the player comes home without it.
bool IsMissingForGood(const ResourceIndex::Entries::value_type& entry)
{
    const auto asked = g_lastAskedFor.find(entry.first);
    // An entry that differs from the one asked for wasn't tried yet and counts as really missing.
    // So does a file that isn't a text.
    return asked != g_lastAskedFor.end() && asked->second == entry.second &&
           Localization::IsLocalizationFile(entry.first);
}

bool IsTimeKnown()
{
    return Sl::Get<TimeManager>()->GetTimeStatus() == TimeStatus::OK;
}
} // namespace

std::string TempIndexKey()
{
    const int64_t year = Sl::Get<TimeManager>()->GetServiceYear();
    return "assets/flat/year/" + std::to_string(year) + "/tempIndexList.fl";
}

void CheckTempIndexState::UpdateImpl(float)
{
    LoggerDoLog(ILogger::Info, c_category, "Loaders:CheckTempIndexState:UpdateImpl");
    // Shared, because this state ends with this call while the next one still needs the index.
    const auto index = std::make_shared<ResourceIndex>();
    const std::string key = TempIndexKey();
    const bool isParsed = ParseIndex(*index, m_listener);
    const auto found = index->entries.find(key);
    if (!isParsed || found == index->entries.end())
    {
        SendLoadingErrorStat("CheckTempIndexState", {{"CheckTempIndex", "could not find temp index file"}});
        return m_listener->OnError(Error::TempIndex);
    }

    IndexEntry entry = found->second;
    entry.md5 = ToLower(entry.md5);
    if (CheckExistingFile(DownloadPath(key), entry.md5, entry.size))
        m_listener->AddState(std::make_unique<ProcessIndexState>(m_listener, index));
    else
        m_listener->AddState(std::make_unique<DownloadTempIndexState>(key, entry, m_listener, index));
}

DownloadTempIndexState::DownloadTempIndexState(const std::string& key, const IndexEntry& entry,
                                               ILoadingListener* listener, SharedIndex index)
    : ResourceLoadState(key, entry, listener),
      m_index(std::move(index))
{
}

void DownloadTempIndexState::OnLoadingDoneImpl(bool success)
{
    LoggerDoLog(ILogger::Info, c_category, "Loaders:DownloadTempIndexState:OnLoadingDoneImpl");
    // Only success leads on to ProcessIndexState. Without the list it couldn't tell which event
    // files to leave out.
    if (success)
        return m_listener->AddState(std::make_unique<ProcessIndexState>(m_listener, m_index));
    SendLoadingErrorStat("DowloadTempFileState", {{"Http", "Failed"}});
    m_listener->OnError(Error::Connection);
}

void ProcessIndexState::UpdateImpl(float)
{
    // Unfinished, the state is updated again in the next frame, until the time is known.
    if (!IsTimeKnown())
        return;
    m_isFinished = true;
    LoggerDoLog(ILogger::Info, c_category, "ProcessIndexState::Update, dir = %s", files::writablePath().c_str());

    TempIndex tempIndex;
    if (!tempIndex.Load(DownloadPath(TempIndexKey())))
    {
        SendLoadingErrorStat("ProcessIndexState", {{"ProcessTemp", "Failed"}});
        return m_listener->OnError(Error::TempIndex);
    }
    int64_t nextDue = c_never;
    int64_t nextLapse = c_never;
    // Has to come before ProcessIndex and DeleteOdd: entries still in the index would be fetched
    // if missing and kept if present.
    tempIndex.RemoveTempFromIndex(*m_index, &nextDue, &nextLapse);

    // Read once, before ProcessIndex copies files from the bundle. Those copies aren't in the list
    // but stand in the index, so DeleteOdd needn't know them.
    const std::vector<std::string> present = ListDownloads();
    const ResourceIndex::Entries missing = ProcessIndex(*m_index, present);
    Download(missing);
    DeleteOdd(present, missing);
    g_lastAskedFor = missing;
    ScheduleNextUpdate(nextDue, nextLapse);
}

void ProcessIndexState::Download(const ResourceIndex::Entries& missing)
{
    if (missing.empty())
        return;
    auto downloads = std::make_unique<MultipleResourceLoadState>(m_listener);
    for (const auto& [key, entry] : missing)
        downloads->Add(LoadingStateFactory::CreateResourceLoadState(key, entry, m_listener));
    m_listener->AddState(std::move(downloads));
}

void ProcessIndexState::DeleteOdd(const std::vector<std::string>& files, const ResourceIndex::Entries& missing)
{
    // A ComplexState would run the deletion beside the downloads, so their temporary files must be
    // spared. One whose key is no longer missing counts as odd.
    std::set<std::string> beingWritten;
    for (const auto& [key, entry] : missing)
        beingWritten.insert(TemporaryName(key));

    std::vector<std::string> odd;
    for (const std::string& file : files)
    {
        if (m_index->entries.contains(file) || beingWritten.contains(file))
            continue;
        LoggerDoLog(ILogger::Info, c_category, "File %s id odd, removing", file.c_str());
        odd.push_back(file);
    }
    if (!odd.empty())
        m_listener->AddState(std::make_unique<DeleteResourceState>(std::move(odd), m_listener));
}

void ProcessIndexState::ScheduleNextUpdate(int64_t nextDue, int64_t nextLapse)
{
    const int64_t nextChange = std::min(nextDue, nextLapse);
    m_listener->SetNextTempUpdateTs(nextChange);
    LoggerDoLog(ILogger::Debug, "TempIndex", "next update on small sync at %lld\n", static_cast<long long>(nextChange));

    // Only files that come count here, not those that lapse: due at 5000 gives 11900. With c_never
    // the sum is 2147490547, beyond signed 32 bits, so the type must stay 64 bits wide.
    const int64_t disconnect = nextDue + c_disconnectAfterDue;
    if (Sl::Get<TimeManager>()->GetTimeLeft(disconnect) < 1)
        return;
    LoggerDoLog(ILogger::Debug, "TempIndex", "next disconnect for temp sync at %lld\n",
                static_cast<long long>(disconnect));
    gc()->GetLoadingManager()->ScheduleTempIndexUpdate(disconnect);
}

/// The last check of the time may have failed or was never answered.
void SimpleProcessIndexState::Start()
{
    if (!IsTimeKnown())
        Sl::Get<TimeManager>()->RequestTime();
}

void SimpleProcessIndexState::UpdateImpl(float)
{
    if (!IsTimeKnown())
        return;
    m_isFinished = true;
    const bool mayLoadAnew = LoadingManager::MayLoadAnew();
    // Away from the village nothing is done: the time stays due, and the way home asks
    // TempUpdateReady itself.
    if (gc()->GetLoadingManager()->TempUpdateReady())
    {
        if (mayLoadAnew)
            m_listener->OnError(Error::Restart);
        return;
    }

    LoggerDoLog(ILogger::Info, c_category, "SimpleProcessIndexState::Update, dir = %s", DownloadPath("").c_str());
    TempIndex tempIndex;
    ResourceIndex index;
    if (!tempIndex.Load(DownloadPath(TempIndexKey())) || !ParseIndex(index, m_listener))
        return;
    tempIndex.RemoveTempFromIndex(index);
    // An empty result passes all_of too, so the check ends here both when nothing is missing and
    // when the rest are texts that didn't come last time.
    if (std::ranges::all_of(ProcessIndex(index, ListDownloads()), IsMissingForGood))
        return;
    LoggerDoLog(ILogger::Info, c_category, "The game's data have changed, loading anew");
    // Makes TempUpdateReady true at once, so a player who is elsewhere gets the new loading on his
    // way home.
    m_listener->SetNextTempUpdateTs(0);
    // Left to the scheduler, as this state is still being updated and a new loading would drop its
    // queue.
    if (mayLoadAnew)
        ScheduleOnce([](float) { gc()->Recover(true); }, gc(), 0, "Loading:dataChanged");
}

void DeleteResourceState::Update(float)
{
    for (const std::string& key : m_keys)
    {
        const std::string path = DownloadPath(key);
        const bool isDeleted = files::removeFile(path);
        LoggerDoLog(ILogger::Info, c_category, "Delete file %s, success %d", key.c_str(), isDeleted);
        if (!isDeleted)
        {
            // LoadingManager ignores this error; the file stays, and is found odd again by the
            // next loading if the index still lacks it.
            m_listener->OnError(Error::Delete);
            continue;
        }
        const std::string folder = FileHelper::GetDirFromFilePath(path);
        // removeFolder runs as an argument of the log call, so deleting that line would leave the
        // empty folder behind. Only the file's own folder goes: for a/b/c.png that is a/b, even if
        // a is empty then.
        if (FileHelper::ListDirContents(folder).empty())
            LoggerDoLog(ILogger::Info, c_category, "Delete dir %s%s, success %d", c_downloadFolder, key.c_str(),
                        files::removeFolder(folder));
    }
}
} // namespace Loading
