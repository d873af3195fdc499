/*
 * Packs small zip archives into a temporary download folder and checks what the unpacker makes of
 * them. A test builds archives with Download, passes their digests to Load as an index would, and
 * compares the files found below unpack. The unpacker is used through static calls and keeps its
 * list of packs on disk, so several Load calls in one test act as successive loadings of one
 * device.
 */
#include "game_logic/loading/UnpackZip.h"

#include "common/utils/files/FileHelper.h"
#include "engine/files/Files.h"
#include "tests/support/Complaints.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <minizip/zip.h>

#include <map>

namespace
{
using Files = std::map<std::string, std::string>; // names to contents

class UnpackZipTest : public testing::Test
{
protected:
    // The folder is a member and exists before this body runs. Each test gets its own, so no list
    // of packs carries over.
    UnpackZipTest() { engine::files::setWritablePath(device.path()); }

    /// Puts an archive into the download folder; its digest.
    std::string Download(const std::string& key, const Files& entries, size_t bytesLost = 0) const
    {
        const std::string path = device.write("_dl/" + key, "");
        const zipFile zip = zipOpen64(path.c_str(), APPEND_STATUS_CREATE);
        for (const auto& [name, content] : entries)
        {
            zipOpenNewFileInZip64(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, 6, 0);
            zipWriteInFileInZip(zip, content.data(), unsigned(content.size()));
            zipCloseFileInZip(zip);
        }
        zipClose(zip, nullptr);
        // Cut before the digest is taken, so a damaged archive still matches its index entry and
        // the failure has to come from the unpacking.
        std::filesystem::resize_file(path, std::filesystem::file_size(path) - bytesLost);
        return FileHelper::GetFileMd5(path);
    }

    /// One loading pass with an index of these packs, by their digests.
    static bool Load(const std::map<std::string, std::string>& index)
    {
        // The order matters: the packs are set up first, then each entry is checked, and only then
        // is it known what to unpack and what to drop.
        UnpackZip::InitPackMap();
        for (const auto& [key, md5] : index)
            UnpackZip::CheckIndexEntry(key, md5);
        return UnpackZip::UnpackChangedFiles();
    }

    /// What the packs' folder holds, but for the list of packs.
    std::string Unpacked() const
    {
        std::vector<std::string> names =
            FileHelper::ListDirContentsRecursively(device.path() + "unpack/", FileHelper::Files, 9);
        // Folders are listed in no fixed order, and the tests compare the whole string.
        std::sort(names.begin(), names.end());
        std::string all;
        for (const std::string& name : names)
        {
            if (name != "unpackCheckList")
                all += name + " ";
        }
        return all;
    }

    LogCapture log;
    TemporaryFolder device;
};
} // namespace

TEST_F(UnpackZipTest, UnpacksWhatIsNewAndDropsWhatIsGone)
{
    // Of these only a and sub/b arrive. Hidden and empty files, those in a folder that starts with
    // an underscore and those outside the pack's own folder are left out without making the pack
    // fail.
    const std::string units = Download("assets/units.zip", {{"units/a", "1"},
                                                            {"units/sub/b", std::string(20'000, 'b')},
                                                            {"units/.hidden", "1"},
                                                            {"units/nothing", ""},
                                                            {"units/_tools/c", "1"},
                                                            {"elsewhere/d", "1"}});
    const std::string sounds = Download("assets/sounds.zip", {{"sounds/e", "1"}});
    EXPECT_TRUE(Load({{"assets/units.zip", units}, {"assets/sounds.zip", sounds}}));
    EXPECT_EQ(Unpacked(), "sounds/e units/a units/sub/b ");
    EXPECT_EQ(std::filesystem::file_size(device.path() + "unpack/units/sub/b"), 20'000u);
    EXPECT_FALSE(std::filesystem::exists(device.path() + "_dl/assets/units.zip"));

    // The archives are gone, so this holds only when they aren't needed.
    EXPECT_TRUE(Load({{"assets/units.zip", units}, {"assets/sounds.zip", sounds}}));

    const std::string newUnits = Download("assets/units.zip", {{"units/new", "1"}});
    // The new digest replaces the whole folder, so units/a and units/sub/b go. The sounds go as
    // well, because this index no longer names their pack.
    EXPECT_TRUE(Load({{"assets/units.zip", newUnits}}));
    EXPECT_EQ(Unpacked(), "units/new ");
}

TEST_F(UnpackZipTest, ABadPackFailsAndLeavesNothing)
{
    AllowComplaints();
    // A pack unpacks into a folder named after its archive, so units.zip must hold units/. The
    // last three names would give an empty folder name, "." and "..", which lead to the unpack
    // folder itself or above it. A zip has its directory at the end, so 60 lost bytes damage that.
    const struct
    {
        const char* key;
        Files entries;
        size_t bytesLost = 0;
    } cases[] = {
        {"assets/units.zip", {{"a", "not in the pack's folder"}}},
        {"assets/units.zip", {{"units/a", std::string(9000, 'a')}, {"units/b", "1"}}, 60},
        {"assets/units.zip", {{"units/a", "a file"}, {"units/a/b", "that would be a folder"}}},
        {"units.zip", {{"units/a", "1"}}},
        {"assets/.zip", {{"/a", "1"}}},
        {"assets/..zip", {{"./a", "1"}}},
        {"assets/...zip", {{"../a", "1"}}},
    };
    // Lies next to the unpack folder. Clearing away a failed pack named ".." would take it along,
    // so it has to survive each case.
    device.write("index/index.json", "{}");
    for (const auto& [key, entries, bytesLost] : cases)
    {
        SCOPED_TRACE(std::string(key) + " " + entries.begin()->first);
        const std::string md5 = Download(key, entries, bytesLost);
        EXPECT_FALSE(Load({{key, md5}}));
        EXPECT_GT(log.Count("Error when unpack"), 0);
        EXPECT_EQ(Unpacked(), "");
        EXPECT_TRUE(std::filesystem::exists(device.path() + "index/index.json"));
    }
}

TEST_F(UnpackZipTest, AnArchiveOtherThanTheIndexSaysFails)
{
    Download("assets/units.zip", {{"units/a", "1"}});
    EXPECT_FALSE(Load({{"assets/units.zip", "0123456789abcdef0123456789abcdef"}}));
    // An archive that isn't there is reported in the same way as one with another digest, hence
    // two messages.
    EXPECT_FALSE(Load({{"assets/lost.zip", ""}}));
    EXPECT_EQ(log.Count("Bad md5 when unpack"), 2);
}

TEST_F(UnpackZipTest, PacksOfOneNameDontDeleteEachOther)
{
    ExpectComplaint("b/units.zip");
    const std::string first = Download("a/units.zip", {{"units/a", "1"}});
    EXPECT_TRUE(Load({{"a/units.zip", first}}));
    const std::string second = Download("b/units.zip", {{"units/b", "1"}});
    // Both packs would unpack into unpack/units. The second is refused, and the files of the first
    // stay as they are.
    EXPECT_FALSE(Load({{"a/units.zip", first}, {"b/units.zip", second}}));
    EXPECT_EQ(Unpacked(), "units/a ");
}
