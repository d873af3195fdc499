/*
 * Plays through starts of the game and checks which flat files are written, kept or removed, also
 * when lists, models or flat files are cut short. Pack changes the package and its check list;
 * Start goes through one launch: InitFlatFilesMap, CheckIndexEntry for each model of the index,
 * then CreateFlatFiles. One Start affects the next through the files on disk. A model's only shown
 * clip is named after its version, so Shows tells which version was converted.
 */
#include "FlatFiles.h"
#include "common/utils/Md5.h"
#include "flat/RSXCachedFlatAnimation.h"
#include "flat/RSXFlatPlayer.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"

#include <gtest/gtest.h>

namespace fs = std::filesystem;
using namespace RSX;
using RSX::FlatWriter::CheckList;

namespace
{
const std::string c_root = "root/";

ModelBytes ModelShowing(const std::string& clipName)
{
    ModelBytes model;
    model.Frame(0, 10, 10, "picture")
        .Clip(0, clipName, 1, ModelBytes::Picture(0))
        .Clip(1, "Anim", 1, ModelBytes::Nodes({1}))
        .Node(1, 0, 1);
    return model;
}

using Models = std::map<std::string, std::string>; // key to the name of the only clip

/// An app package and a server's index, both of which a test can change between starts of the game.
struct FlatWriterTest : testing::Test
{
    ~FlatWriterTest() override { engine::files::setPackagePath(oldPackage); }

    void SetUp() override
    {
        fs::create_directories(files.folder.path() + "package");
        engine::files::setPackagePath(files.folder.path() + "package/");
    }

    void Pack(const Models& models) const
    {
        Bytes list;
        list.data = "fmap";
        for (const auto& [key, clipName] : models)
        {
            files.folder.write("package/" + key, ModelShowing(clipName).File().text());
            // The version follows from the clip name alone, so packing the same name again counts
            // as no change. A model left out of a later Pack drops from the list, though its file
            // stays in the package.
            list.Text(key).Text("version of " + clipName);
        }
        files.folder.write("package/rsx/rsaCheckList", list.data);
        // Files were replaced on disk, so lookups remembered from before must go.
        engine::files::purgeLookups();
    }

    /// One start with the index naming these models. What is not current is downloaded; gives how many were.
    int Start(const Models& index, bool succeeds = true) const
    {
        const std::string downloads = files.folder.path() + "_dl/";
        int count = 0;
        FlatWriter::InitFlatFilesMap();
        for (const auto& [key, clipName] : index)
        {
            const engine::Data data = ModelShowing(clipName).File();
            // True means that no download is needed. The hash covers the model's bytes, which come
            // out the same for the same clip name.
            if (FlatWriter::CheckIndexEntry(downloads, c_root + key, utils::md5::GetMd5(data.text()), c_root))
                continue;
            files.folder.write("_dl/" + c_root + key, data.text());
            ++count;
        }
        EXPECT_EQ(FlatWriter::CreateFlatFiles(), succeeds);
        // Without this, Shows could answer from what was loaded before the conversion.
        FlatDataCache::Instance().ClearCache();
        return count;
    }

    static bool Shows(const std::string& key, const std::string& clipName)
    {
        return FlatPlayer::IsFlatAnimationExist(key, clipName);
    }
    std::string FlatFile(const std::string& name) const { return files.folder.path() + "flat/" + name; }

    FlatFiles files;
    LogCapture log;
    std::string oldPackage = engine::files::packagePath();
};
} // namespace

TEST_F(FlatWriterTest, ConvertsWhatThePackageChanged)
{
    Pack({{"rsx/a.rsaf", "old"}, {"rsx/b.rsaf", "same"}, {"rsx/c.rsaf", "gone"}});
    Start({});
    EXPECT_TRUE(Shows("rsx/a.rsaf", "old") && Shows("rsx/b.rsaf", "same") && Shows("rsx/c.rsaf", "gone"));

    // Were it converted again, the file would come back.
    fs::remove(FlatFile("rsx/b/same.frss"));
    Start({});
    EXPECT_FALSE(Shows("rsx/b.rsaf", "same"));

    // Here b keeps its version, so its missing file stays missing even in a start that converts a.
    // No longer listed, c goes together with its .frsl file.
    Pack({{"rsx/a.rsaf", "new"}, {"rsx/b.rsaf", "same"}});
    Start({});
    EXPECT_TRUE(Shows("rsx/a.rsaf", "new"));
    EXPECT_FALSE(Shows("rsx/a.rsaf", "old") || Shows("rsx/b.rsaf", "same") || Shows("rsx/c.rsaf", "gone"));
    EXPECT_FALSE(fs::exists(FlatFile("rsx/c.frsl")));
}

TEST_F(FlatWriterTest, PrefersDownloads)
{
    Pack({{"rsx/a.rsaf", "packed"}});
    Start({});
    const Models index{{"rsx/a.rsaf", "loaded"}, {"rsx/b.rsaf", "extra"}};
    EXPECT_EQ(Start(index), 2);
    EXPECT_TRUE(Shows("rsx/a.rsaf", "loaded") && Shows("rsx/b.rsaf", "extra"));
    EXPECT_FALSE(fs::exists(files.folder.path() + "_dl/" + c_root + "rsx/a.rsaf"));

    // The package changes, but as long as the index names the loaded version, that one wins and
    // nothing is downloaded again.
    Pack({{"rsx/a.rsaf", "repacked"}});
    EXPECT_EQ(Start(index), 0);
    EXPECT_TRUE(Shows("rsx/a.rsaf", "loaded"));
    EXPECT_FALSE(Shows("rsx/a.rsaf", "repacked"));

    // With an empty index, a falls back to the packed model, and b, which came from the index
    // alone, goes away.
    EXPECT_EQ(Start({}), 0);
    EXPECT_TRUE(Shows("rsx/a.rsaf", "repacked"));
    EXPECT_FALSE(Shows("rsx/a.rsaf", "loaded") || Shows("rsx/b.rsaf", "extra"));
}

TEST_F(FlatWriterTest, StaysInItsFolder)
{
    ExpectComplaint("Bad model path");
    // The two keep files lie where a wrong path would lead: flat/../outside is the folder outside,
    // and rsx/.rsaf without its extension is flat/rsx itself.
    files.folder.write("flat/rsx/keep.frsl", "");
    files.folder.write("outside/keep.frsl", "");
    // The last path holds a zero byte, so its length of 8 is given; otherwise the string would end
    // after the two dots.
    const std::string paths[] = {"/outside.rsaf", "../outside.rsaf", "rsx/../../outside.rsaf", ".rsaf",
                                 "rsx/.rsaf",     "rsx//a.rsaf",     {"..\0.rsaf", 8}};
    FlatWriter::InitFlatFilesMap();
    for (const std::string& path : paths)
        EXPECT_FALSE(FlatWriter::CheckIndexEntry("", c_root + path, "", c_root)) << path;
    EXPECT_FALSE(FlatWriter::CheckIndexEntry("", "elsewhere/a.rsaf", "", c_root));
    // One report for each of the seven paths and one for the entry that doesn't begin with the
    // root.
    EXPECT_EQ(log.Count("Bad model path"), 8);

    // Nor does a list that was written by someone else get to remove or write anything.
    Bytes list;
    list.data = "fmap";
    for (const std::string& path : paths)
        list.Text(path).Text("1");
    files.folder.write("flat/rsx/rsaCheckList", list.data);
    files.folder.write("flat/rsaIndexCheckList", list.data);
    files.folder.write("package/rsx/rsaCheckList", list.data);
    Start({});
    EXPECT_TRUE(fs::exists(FlatFile("rsx/keep.frsl")) && fs::exists(files.folder.path() + "outside/keep.frsl"));
}

TEST_F(FlatWriterTest, FailsWhenAClipIsNotWritten)
{
    ExpectComplaint("rsx/b");
    Pack({{"rsx/a.rsaf", "clip"}});
    // A folder in the place of the clip's file makes writing that file fail.
    fs::create_directories(FlatFile("rsx/b/clip.frss"));
    EXPECT_EQ(Start({{"rsx/b.rsaf", "clip"}}, false), 1);
    // A model that failed keeps its download and doesn't count as current, so the next start
    // fetches it again.
    EXPECT_TRUE(fs::exists(files.folder.path() + "_dl/" + c_root + "rsx/b.rsaf"));
    fs::remove_all(FlatFile("rsx/b"));
    EXPECT_EQ(Start({{"rsx/b.rsaf", "clip"}}), 1);
    EXPECT_TRUE(Shows("rsx/b.rsaf", "clip"));
}

TEST_F(FlatWriterTest, ReadsWhatIsLeftOfACheckList)
{
    ExpectComplaint("StreamReader");
    Bytes list;
    list.data = "fmap";
    list.Text("a.rsaf").Text("first").Text("a.rsaf").Text("second").Text("b.rsaf").Text("third");
    for (size_t size = 0; size <= list.data.size(); ++size)
    {
        const std::string path = files.folder.write("list", list.data.substr(0, size));
        CheckList read{{"old", ""}};
        FlatWriter::FillFlatRsxMapFromFile(path, read);
        const CheckList whole{{"a.rsaf", "first"}, {"b.rsaf", "third"}};
        // Each text has two bytes of length before it, so the first pair ends at 4 + 8 + 7 = 19.
        // The second pair repeats the key and adds no entry, which leaves one until the last pair
        // is complete at 50 bytes. The entry old has to go even when nothing can be read.
        EXPECT_EQ(read.size(), size == list.data.size() ? 2u : size < 19 ? 0u : 1u) << size;
        for (const auto& entry : read)
            EXPECT_EQ(whole.count(entry.first), 1u);
    }
    // One wrong byte at the start makes the reader refuse the list, complete as the rest is.
    list.data[0] = 'F';
    CheckList read;
    FlatWriter::FillFlatRsxMapFromFile(files.folder.write("list", list.data), read);
    EXPECT_TRUE(read.empty());
}

TEST_F(FlatWriterTest, SurvivesModelsCutAnywhere)
{
    AllowComplaints();
    const engine::Data model = ModelShowing("clip").File();
    for (size_t size = 0; size < model.size(); ++size)
    {
        const std::string path = files.folder.write("cut.rsaf", model.text().substr(0, size));
        // The result is left unchecked, since a cut model may still convert. What counts is that
        // no half-read name turns into a file.
        FlatWriter::SaveFlatAnimRSA(path, "rsx/cut.rsaf", 1, false);
    }
    for (const auto& entry : fs::recursive_directory_iterator(files.folder.path()))
    {
        const std::string name = entry.path().filename();
        EXPECT_TRUE(entry.is_directory() || name == "cut.rsaf" || name == "cut.frsl" || name == "clip.frss") << name;
    }
}

TEST_F(FlatWriterTest, RefusesFlatFilesCutAnywhere)
{
    AllowComplaints();
    ASSERT_TRUE(files.Convert("rsx/a.rsaf", ModelShowing("clip")));
    for (const char* name : {"rsx/a.frsl", "rsx/a/clip.frss"})
    {
        const std::string whole(engine::files::readText(FlatFile(name)));
        // The last round writes the whole file back, so the model's list is complete again when
        // the clip's file has its turn.
        for (size_t size = 0; size <= whole.size(); ++size)
        {
            files.folder.write("flat/" + std::string(name), whole.substr(0, size));
            FlatDataCache::Instance().ClearCache();
            CachedFlatAnimation animation;
            const bool isThere = animation.ChangeModel("rsx/a.rsaf") && animation.ChangeClip("clip");
            // The whole file must load. A shorter one may load or not, but the result and the
            // pointer have to agree, and GetFrameName must cope with both.
            EXPECT_TRUE(isThere || size < whole.size());
            EXPECT_EQ(animation.GetFlatAnimation() != nullptr, isThere);
            animation.GetFrameName(0);
        }
    }
    // One report for each file and clearing.
    fs::remove(FlatFile("rsx/a/clip.frss"));
    FlatDataCache::Instance().ClearCache();
    // Without a model ChangeClip fails, so Create runs each time. The missing file is remembered
    // until the cache is cleared, and three tries give one report.
    for (int i = 0; i < 3; ++i)
        EXPECT_FALSE(CachedFlatAnimation().ChangeClip("clip") || FlatPlayer::Create("rsx/a.rsaf", "clip"));
    EXPECT_EQ(log.Count("Flat AnimationSquash file rsx/a/clip.frss not found"), 1);
}
