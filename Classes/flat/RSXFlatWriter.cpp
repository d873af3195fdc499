/*
 * Converts .rsaf models into flat files: one .frsl with a model's names and one .frss per clip.
 * Check lists of key and version tell what is already converted. The index entries are sorted
 * first into s_current and s_toDo, and taken out of s_stored as they are met. CreateFlatFiles then
 * brings the package's models up to date, converts the downloads over them, undoes downloads that
 * the index no longer names, and writes the new list last. The maps are shared without a lock, so
 * the calls must keep to one thread and this order.
 */
#include "flat/RSXFlatWriter.h"

#include "common/RSX/RSXModelLoaderRSA.h"
#include "common/utils/Assert.h"
#include "common/utils/Md5.h"
#include "common/utils/StringUtils.h"
#include "common/utils/files/FileHelper.h"
#include "common/utils/files/FileWrapper.h"
#include "common/utils/files/StreamReader.h"
#include "engine/files/Files.h"
#include "flat/RSXFlatConvertor.h"

#include <schemas/rsx_flat_generated.h>

#include <algorithm>
#include <set>

namespace files = engine::files;

namespace
{
using RSX::Clip;
using RSX::FlatConvertor;
using RSX::FlatWriter::CheckList;

constexpr const char* c_flatFolder = "flat/";
constexpr const char* c_packageCheckList = "rsx/rsaCheckList";
constexpr const char* c_indexCheckList = "rsaIndexCheckList";
constexpr const char* c_primeClip = "Anim";       // places the clips to convert
constexpr uint32_t c_checkListMagic = 0x666d6170; // "fmap"
constexpr uint8_t c_rate = 1;

CheckList s_current;                       // downloaded models whose flat files are good
std::map<std::string, std::string> s_toDo; // downloaded models to convert: key to the file's path
CheckList s_stored;                        // as converted before; those that the index still names are taken out

std::string FlatPath(const std::string& name)
{
    return files::writablePath() + c_flatFolder + name;
}

/// Whether a name from outside leads to a place of its own below the folder it is put behind.
bool IsInnerPath(const std::string& path)
{
    if (path.find('\0') != std::string::npos) // the system would read up to there only
        return false;
    const std::vector<std::string> parts = utils::string::split(path, '/');
    return std::all_of(parts.begin(), parts.end(),
                       [](const std::string& part) { return !part.empty() && part != "." && part != ".."; });
}

bool IsModelKey(const std::string& key)
{
    // The cut name becomes a folder that DeleteFlatRSAFiles removes, so it is checked too:
    // rsx/..rsaf passes as it stands but cuts to rsx/., which is the rsx folder itself.
    return IsInnerPath(key) && IsInnerPath(RSX::FlatWriter::CutExtention(key));
}

bool IsWhole(const std::string& key)
{
    using namespace RSX::FlatWriter;
    // A matching version isn't enough: with an empty .frsl, or an empty file in the clip folder,
    // the model counts as not converted.
    return files::size(GetFlatModelFullPath(GetFlatModelFileName(key))) > 0 &&
           !FileHelper::HasEmptyFile(FlatPath(CutExtention(key)) + "/");
}

bool WriteFlatFile(const std::string& path, const flatbuffers::FlatBufferBuilder& builder)
{
    FileWrapper file(path);
    // The buffer goes out as one item, so a count of 1 means that all of it was written; a failed
    // close counts as a failed write.
    return file.Open("wb") && file.Write(builder.GetBufferPointer(), builder.GetSize(), 1) == 1 && file.Close();
}

void WriteIndexCheckList()
{
    // Written under another name and renamed only after a good close, so the old list stays in
    // place until then.
    const std::string unfinished = std::string(c_indexCheckList) + ".new";
    FileWrapper file(FlatPath(unfinished));
    if (!file.Open("wb"))
        return;
    file.Write(c_checkListMagic);
    for (const auto& [key, md5] : s_current)
    {
        file.Write(key);
        file.Write(md5);
    }
    if (file.Close())
        files::rename(FlatPath(""), unfinished, c_indexCheckList);
}

bool SaveFlatAnimRSS(const std::string& key, FlatConvertor& convertor, int32_t clipId, uint8_t rate)
{
    const Clip* clip = convertor.GetModel().GetClip(clipId);
    if (!QX_ASSERT(clip, "clip (%d) not found. model(%s)", clipId, key.c_str()))
        return false;
    // The clip's name becomes the .frss file's name, and a slash would move the file to another
    // folder.
    if (!QX_ASSERT(clip->name.find('/') == std::string::npos, "bad clip name %s. model(%s)", clip->name.c_str(),
                   key.c_str()))
        return false;

    flatbuffers::FlatBufferBuilder builder;
    if (!QX_ASSERT(convertor.BuildFlatAnimation(builder, *clip, rate), "Failed to convert file=%s", key.c_str()))
        return false;
    using namespace RSX::FlatWriter;
    return WriteFlatFile(GetFlatAnimationFullPath(GetFlatAnimationFileName(key, clip->name)), builder);
}

/// The clips that the prime clip places, and those that these play as children.
bool SaveClips(const std::string& path, const std::string& key, FlatConvertor& convertor, uint8_t rate)
{
    const RSX::Model& model = convertor.GetModel();
    const Clip* prime = model.HasClip(c_primeClip) ? model.GetClip(c_primeClip) : nullptr;
    if (!QX_ASSERT(prime, "prime clip(%s) not found %s", c_primeClip, path.c_str()))
        return false;

    // A clip may be placed many times and also be a child; it is converted once, and a repeat
    // counts as success.
    std::set<int32_t> done;
    const auto save = [&](int32_t clipId) {
        return !done.insert(clipId).second || QX_ASSERT(SaveFlatAnimRSS(key, convertor, clipId, rate),
                                                        "Cant flatten clip (%d). model(%s)", clipId, path.c_str());
    };
    for (const RSX::TimeLineItem& item : prime->timeline)
    {
        for (const auto& [nodeId, frameOffset] : item.nodes)
        {
            const RSX::Node* node = model.GetNode(nodeId);
            if (!QX_ASSERT(node, "node (%d) not found. model(%s)", nodeId, path.c_str()) || !save(node->clip))
                return false;
        }
    }
    const std::vector<int32_t>& subClips = convertor.GetSubClipsVector();
    for (size_t i = 0; i < subClips.size(); ++i) // they may bring more
    {
        if (!save(subClips[i]))
            return false;
    }
    return true;
}

std::vector<std::string> ByNumber(const FlatConvertor::Numbers& numbers)
{
    // The numbers serve as indices, so they must run from 0 to size - 1 without gaps: idle = 1 and
    // walk = 0 give the list walk, idle.
    std::vector<std::string> names(numbers.size());
    for (const auto& [name, number] : numbers)
        names[number] = name;
    return names;
}

bool SaveFlatNamesRSL(const std::string& key, const FlatConvertor& convertor)
{
    const RSX::Model::Frames& frames = convertor.GetModel().GetFrames();
    std::vector<std::string> frameNames(frames.size());
    for (const auto& [id, frame] : frames)
    {
        // Ids are distinct, so when each is below the count they fill the list without gaps. Ids
        // 0, 1 and 3 fail, since 3 is not below 3; a negative id turns into a huge size_t and
        // fails too.
        if (!QX_ASSERT(size_t(id) < frameNames.size(), "Wrong frameId"))
            return false;
        frameNames[size_t(id)] = frame.name + ".png";
    }

    flatbuffers::FlatBufferBuilder builder;
    std::vector<flatbuffers::Offset<RSX::Flat::Skin>> skins;
    for (const std::vector<uint16_t>& skin : convertor.GetSkinnedVector())
        skins.push_back(RSX::Flat::CreateSkin(builder, builder.CreateVector(skin)));
    const auto frameList = builder.CreateVectorOfStrings(frameNames);
    const auto markers = builder.CreateVectorOfStrings(ByNumber(convertor.GetMarkersMap()));
    const auto animations = builder.CreateVectorOfStrings(ByNumber(convertor.GetAnimationsMap()));
    const auto skinList = skins.empty() ? 0 : builder.CreateVector(skins);
    builder.Finish(RSX::Flat::CreateNames(builder, frameList, markers, animations, skinList));

    using namespace RSX::FlatWriter;
    return WriteFlatFile(GetFlatModelFullPath(GetFlatModelFileName(key)), builder);
}

/// The models that the app package brings.
class PackageModels
{
public:
    PackageModels() : m_listPath(files::fullPath(c_packageCheckList))
    {
        if (m_listPath.empty())
            return;
        RSX::FlatWriter::FillFlatRsxMapFromFile(m_listPath, m_models);
        // The keys count from the folder that holds rsx: /app/rsx/rsaCheckList gives the root
        // /app/.
        m_root = m_listPath.substr(0, m_listPath.size() - std::string_view(c_packageCheckList).size());
    }

    /// Converts what is new or changed since the last time, and drops what is gone.
    bool Update()
    {
        CheckList stored;
        const std::string storedPath = FlatPath(c_packageCheckList);
        RSX::FlatWriter::FillFlatRsxMapFromFile(storedPath, stored);
        for (const auto& [key, version] : m_models)
        {
            // Extracting leaves in stored just the models that the package no longer has.
            const auto known = stored.extract(key);
            const bool isCurrent = known && known.mapped() == version && IsWhole(key);
            // A current download with the same key hides the package's model, so its flat files
            // must not be overwritten. On failure the stored list stays as it was, and the next
            // pass tries again.
            if (!isCurrent && !s_current.count(key) && !Convert(key))
                return false;
        }
        if (!m_listPath.empty())
            StoreCheckList(storedPath);
        for (const auto& [key, version] : stored)
        {
            if (!s_current.count(key))
                RSX::FlatWriter::DeleteFlatRSAFiles(key);
        }
        return true;
    }

    /// A download is gone: the package's model shows again.
    bool Restore(const std::string& key, const std::string& downloadedVersion)
    {
        // Update judges by the package's list, so it can take a model as current while the flat
        // files under its key come from the download. Equal versions are taken as equal content
        // and the files stay; with a1 in the package and b2 downloaded, the package's model is
        // converted again.
        const auto own = m_models.find(key);
        if (own == m_models.end())
            RSX::FlatWriter::DeleteFlatRSAFiles(key);
        else if (own->second != downloadedVersion)
            return Convert(key);
        return true;
    }

private:
    bool Convert(const std::string& key) const
    {
        // Removed first, so clips that the model has lost leave no files behind, and a conversion
        // that breaks off leaves no .frsl from before.
        RSX::FlatWriter::DeleteFlatRSAFiles(key);
        return QX_ASSERT(RSX::FlatWriter::SaveFlatAnimRSA(m_root + key, key, c_rate, false),
                         "Cant flatten bundle file %s", key.c_str());
    }

    void StoreCheckList(const std::string& path) const
    {
        files::createFolder(FileHelper::GetDirFromFilePath(path));
        files::write(path, files::readData(m_listPath).text());
    }

    std::string m_listPath;
    std::string m_root;
    CheckList m_models;
};

bool ConvertDownloads()
{
    for (const auto& [key, path] : s_toDo)
    {
        if (!QX_ASSERT(RSX::FlatWriter::SaveFlatAnimRSA(path, key, c_rate, true), "Cant flatten index file %s",
                       key.c_str()))
            return false;
        files::removeFile(path);
    }
    s_toDo.clear();
    return true;
}
} // namespace

namespace RSX::FlatWriter
{
void InitFlatFilesMap()
{
    // A pass that failed leaves entries behind. s_stored needs no clearing here, since the reader
    // empties the list that it fills.
    s_current.clear();
    s_toDo.clear();
    FillFlatRsxMapFromFile(FlatPath(c_indexCheckList), s_stored);
}

bool CheckIndexEntry(const std::string& downloadFolder, const std::string& path, const std::string& md5,
                     const std::string& root)
{
    if (!IsFlatFile(path))
        return false;
    const std::string key = path.starts_with(root) ? path.substr(root.size()) : std::string();
    if (!QX_ASSERT(IsModelKey(key), "Bad model path %s", path.c_str()))
        return false;

    // Taken out whether it matches or not, so what remains in s_stored at the end are downloads
    // that the index has dropped.
    const auto known = s_stored.extract(key);
    if (known && known.mapped() == md5 && IsWhole(key))
    {
        s_current.emplace(key, md5);
        return true;
    }
    s_toDo.emplace(key, downloadFolder + path);
    return false;
}

bool CreateFlatFiles()
{
    PackageModels package;
    // The package goes first: a download with the same key must write over it, and Update may
    // delete files of a key that is still to be converted.
    if (!package.Update() || !ConvertDownloads())
        return false;
    for (const auto& [key, md5] : s_stored)
    {
        if (!package.Restore(key, md5))
            return false;
    }
    s_stored.clear();
    // Comes last, so a pass that fails keeps the old list on disk.
    WriteIndexCheckList();
    s_current.clear();
    return true;
}

bool SaveFlatAnimRSA(const std::string& path, const std::string& key, uint8_t rate, bool remember)
{
    if (!QX_ASSERT(!path.empty() && files::exists(path), "File not found %s", path.c_str()))
        return false;
    const engine::Data data = files::readData(path);
    FlatConvertor convertor;
    if (!QX_ASSERT(ModelLoaderRSA::FromRSAData(data, &convertor.GetModel()), "Model load failed %s", path.c_str()))
        return false;
    // The clips go first: the convertor's markers, animations and skins are read for the names
    // list after the clips have been built.
    if (!SaveClips(path, key, convertor, rate))
        return false;
    if (!QX_ASSERT(SaveFlatNamesRSL(key, convertor), "Cant save names list (%s)", path.c_str()))
        return false;
    // The MD5 is of the bytes that were converted, not the one from the index; if they differ, the
    // next pass converts again.
    if (remember)
        s_current.emplace(key, utils::md5::GetMd5(data.text()));
    return true;
}

void DeleteFlatRSAFiles(const std::string& key)
{
    files::removeFile(GetFlatModelFullPath(GetFlatModelFileName(key)));
    files::removeFolder(FlatPath(CutExtention(key)));
}

void FillFlatRsxMapFromFile(const std::string& path, CheckList& list)
{
    list.clear();
    if (!files::exists(path))
        return;
    utils::StreamReader reader(files::readData(path));
    uint32_t magic = 0;
    if (reader.GetSize() >= sizeof(magic))
        reader.Read(magic);
    if (magic != c_checkListMagic)
        return;
    while (!reader.IsEnded())
    {
        std::string key, version;
        reader.Read(key);
        reader.Read(version);
        // Checked before the pair is used, so a cut end adds no half entry; the entries before it
        // stay.
        if (reader.HasError())
            return;
        if (QX_ASSERT(IsModelKey(key), "Bad model path %s", key.c_str()))
            list.emplace(key, version);
    }
}

std::string GetFlatAnimationFileName(const std::string& key, const std::string& clipName)
{
    // rsx/units/soldier.rsaf with the clip walk gives rsx/units/soldier/walk.frss; the model's own
    // file is rsx/units/soldier.frsl beside that folder.
    return CutExtention(key) + "/" + clipName + ".frss";
}

std::string GetFlatModelFileName(const std::string& key)
{
    return CutExtention(key) + ".frsl";
}

std::string GetFlatAnimationFullPath(const std::string& fileName)
{
    return FlatPath(fileName);
}

std::string GetFlatModelFullPath(const std::string& fileName)
{
    return FlatPath(fileName);
}

bool IsFlatFile(const std::string& name)
{
    return utils::string::StringEndsWith(name, ".rsaf");
}

std::string CutExtention(const std::string& name)
{
    // Without a dot rfind gives npos, and the whole name is returned.
    return name.substr(0, name.rfind('.'));
}
} // namespace RSX::FlatWriter
