/*
 * Checks the binary file writer and reader, the folder helpers and the MD5 functions, working in
 * temporary folders. The writer and the reader share a format without any type marks, so values
 * must be read in the order and with the types they were written. Damaged input is read from
 * memory instead, and the captured log shows that each problem is reported once. The helpers for
 * paths and names are plain text functions and need no files.
 */
#include "common/utils/Md5.h"
#include "common/utils/files/FileHelper.h"
#include "common/utils/files/FileWrapper.h"
#include "common/utils/files/StreamReader.h"
#include "engine/files/Files.h"
#include "support/LogCapture.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace
{
// Takes ints so that values such as 0xFF can be listed without a cast; each is narrowed to one
// char.
std::string Bytes(std::initializer_list<int> bytes)
{
    return {bytes.begin(), bytes.end()};
}

utils::StreamReader Reader(const std::string& bytes)
{
    return utils::StreamReader(engine::Data::copy(bytes));
}
} // namespace

TEST(BinaryFiles, WhatIsWrittenIsReadBack)
{
    const TemporaryFolder folder;
    const std::string path = folder.path() + "new/deep/file.bin";
    {
        FileWrapper file(path);
        ASSERT_TRUE(file.Open("wb"));
        // A second Open on a file that is already open must fail and leave the first one usable.
        EXPECT_FALSE(file.Open("wb"));
        // The casts choose the overload, and with it the number of bytes written.
        file.Write(int16_t(-2));
        file.Write(uint32_t(1));
        file.Write(1.0f);
        file.Write(std::string("abc"));
        file.Write(true);
        EXPECT_TRUE(file.Close());
    }
    // The most significant byte comes first: -2 is FF FE and 1.0f is 3F 80 00 00. A text is its
    // length in two bytes and then its characters, and a bool takes one byte.
    EXPECT_EQ(engine::files::readText(path), Bytes({0xFF, 0xFE, 0, 0, 0, 1, 0x3F, 0x80, 0, 0, 0, 3, 'a', 'b', 'c', 1}));

    utils::StreamReader reader(engine::files::readData(path));
    int16_t small = 0;
    uint32_t number = 0;
    float fraction = 0;
    std::string text;
    bool flag = false;
    reader.Read(small);
    reader.Read(number);
    reader.Read(fraction);
    reader.Read(text);
    reader.Read(flag);
    EXPECT_TRUE(small == -2 && number == 1 && fraction == 1 && text == "abc" && flag);
    EXPECT_TRUE(reader.IsEnded() && !reader.HasError());
}

TEST(BinaryFiles, DamagedDataIsReportedOnceAndReadsAsNothing)
{
    // The readers start from a value other than the default, so the results show that a failed
    // read replaces it.
    const auto readText = [](auto& reader) {
        std::string text = "old";
        reader.Read(text);
        return text;
    };
    const auto readNumber = [](auto& reader) {
        uint32_t number = 5;
        reader.Read(number);
        return std::to_string(number);
    };
    const auto readSmall = [](auto& reader) {
        int16_t number = 5;
        reader.Read(number);
        return std::to_string(number);
    };
    // A text that claims 5 characters gives the 2 that are there. A length with its top bit set
    // gives none and stops right after the length. A 32-bit number cut short leaves the position
    // at 0, while a lone byte read as a 16-bit number is used up.
    const struct
    {
        std::string bytes;
        std::function<std::string(utils::StreamReader&)> read;
        const char* result;
        uint32_t position;
    } cases[] = {
        {Bytes({0, 5, 'a', 'b'}), readText, "ab", 4},
        {Bytes({0x80, 0, 'a', 'b'}), readText, "", 2},
        {Bytes({0}), readText, "", 1},
        {Bytes({1, 2, 3}), readNumber, "0", 0},
        {Bytes({1}), readSmall, "0", 1},
    };
    for (const auto& test : cases)
    {
        const LogCapture log;
        utils::StreamReader reader = Reader(test.bytes);
        EXPECT_EQ(test.read(reader), test.result);
        EXPECT_TRUE(reader.HasError());
        EXPECT_EQ(reader.GetPos(), test.position);
        EXPECT_EQ(log.Count("ASSERT"), 1);
    }

    const LogCapture log;
    utils::StreamReader reader = Reader("four");
    // Skipping 5 of 4 bytes is refused as a whole and leaves the position at 0; skipping exactly 4
    // reaches the end without another log line.
    reader.Skip(5);
    EXPECT_EQ(reader.GetPos(), 0u);
    reader.Skip(4);
    EXPECT_TRUE(reader.IsEnded());
    EXPECT_EQ(log.Count("end of stream"), 1);
}

TEST(BinaryFiles, LongTextsAndClosedFilesWriteNothing)
{
    const LogCapture log;
    const TemporaryFolder folder;
    FileWrapper file(folder.path() + "long");
    // The file isn't open yet, so neither write may have an effect.
    file.Write(uint32_t(1));
    EXPECT_EQ(file.WriteString("text"), 0u);
    ASSERT_TRUE(file.Open("wb"));
    // One character more than the 32767 that a signed 16-bit length can hold. Just a length of
    // zero is written, so a reader still finds a valid empty text.
    file.Write(std::string(32768, 'x'));
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(engine::files::readText(folder.path() + "long"), Bytes({0, 0}));
    EXPECT_EQ(log.Count("too long"), 1);

    // Opening for reading must not create the parent folder, unlike the "wb" above that made
    // new/deep.
    FileWrapper unreadable(folder.path() + "made/missing");
    EXPECT_FALSE(unreadable.Open("rb"));
    EXPECT_FALSE(engine::files::folderExists(folder.path() + "made"));
    EXPECT_EQ(log.Count("Failed to open file! " + folder.path() + "made/missing rb"), 1);
}

TEST(BinaryFiles, CopyLeavesTheTargetAloneWithoutASource)
{
    const TemporaryFolder folder;
    const std::string source = folder.path() + "source";
    const std::string target = folder.path() + "target";
    engine::files::write(target, "old");
    EXPECT_FALSE(FileWrapper::CopyFile(source, target));
    EXPECT_EQ(engine::files::readText(target), "old");
    engine::files::write(source, "new");
    // The second copy has the same file as source and target, where emptying the target first
    // would lose the content.
    EXPECT_TRUE(FileWrapper::CopyFile(source, target) && FileWrapper::CopyFile(target, target));
    EXPECT_EQ(engine::files::readText(target), "new");
}

TEST(FileHelper, ListsFoldersBeforeTheirContents)
{
    const TemporaryFolder folder;
    engine::files::createFolder(folder.path() + "a/b");
    for (const char* name : {"top", ".hidden", "a/one", "a/b/two"})
        engine::files::write(folder.path() + name, "x");

    // Names that start with a dot are left out, and folders are not entered.
    EXPECT_THAT(FileHelper::ListDirContents(folder.path()), UnorderedElementsAre("a", "top"));
    const auto list = [&](uint32_t flags, uint64_t depth) {
        return FileHelper::ListDirContentsRecursively(folder.path(), flags, depth);
    };
    // Depth 1 ends at the folder's own entries and depth 2 goes one level further, so a/b/two is
    // missing from the list below. For files, depth 0 still gives the top level. The flags value 3
    // asks for files and folders together.
    EXPECT_THAT(list(FileHelper::Folders, 1), ElementsAre("a"));
    EXPECT_THAT(list(FileHelper::Files, 0), ElementsAre("top"));
    EXPECT_THAT(list(FileHelper::Files, 32), UnorderedElementsAre("top", "a/one", "a/b/two"));
    const auto all = list(3, 2);
    EXPECT_THAT(all, UnorderedElementsAre("top", "a", "a/one", "a/b"));
    // The order among neighbours is left open, but a folder has to come before what is in it, so
    // that a copy can create it first.
    EXPECT_LT(std::ranges::find(all, "a"), std::ranges::find(all, "a/one"));
    EXPECT_TRUE(FileHelper::ListDirContentsRecursively(folder.path() + "none/", 3, 2).empty());
}

TEST(FileHelper, EscapesWhatCouldLeadElsewhere)
{
    EXPECT_EQ(FileHelper::EscapeFileName("Az-09_"), "Az-09_");
    // The explicit length of 6 keeps the zero byte at the end. Even the dot is escaped, so "../"
    // can't climb to a parent folder.
    EXPECT_EQ(FileHelper::EscapeFileName(std::string("../%\xFF\0", 6)), "%2E%2E%2F%25%FF%00");
}

TEST(FileHelper, SplitsPaths)
{
    EXPECT_EQ(FileHelper::GetDirFromFilePath("a/b/c.txt"), "a/b/");
    EXPECT_EQ(FileHelper::GetDirFromFilePath("c.txt"), "");
    std::string path = "a/b/";
    std::string name;
    // The same variable is input and output, so the input must not be overwritten before both
    // parts are taken from it.
    FileHelper::GetDirAndFilenameFromFilePath(path, path, name);
    EXPECT_EQ(path + "|" + name, "a/b/|");
}

TEST(Md5, DigestsMatchTheStandard)
{
    // The lengths sit around the 64-byte block. The padding needs at least 9 bytes, so 55
    // characters just fit into one block, 56 need a second one, and 64 fill a block completely
    // before the padding.
    const std::pair<std::string, const char*> cases[] = {
        {"", "d41d8cd98f00b204e9800998ecf8427e"},
        {"abc", "900150983cd24fb0d6963f7d28e17f72"},
        {std::string(55, 'a'), "ef1772b6dff9a122358552954ad0df65"},
        {std::string(56, 'a'), "3b0c8ac703f828b04c6c197006d17218"},
        {std::string(64, 'a'), "014842d480b571495a4a0363793f7367"},
    };
    for (const auto& [text, digest] : cases)
        EXPECT_EQ(utils::md5::GetMd5(text), digest);

    MD5Context context;
    Md5Digest digest;
    MD5Init(&context);
    // Feeding one byte at a time must give the same digest as "abc" in one piece. HexDigest writes
    // capitals, GetMd5 small letters.
    for (const char* part : {"a", "b", "c"})
        MD5Update(&context, part, 1);
    MD5Final(digest, &context);
    EXPECT_EQ(HexDigest(digest), "900150983CD24FB0D6963F7D28E17F72");

    const TemporaryFolder folder;
    engine::files::write(folder.path() + "empty", "");
    // An empty file has the digest of no bytes, while a missing one gives an empty text, so the
    // two can be told apart.
    EXPECT_EQ(FileHelper::GetFileMd5(folder.path() + "empty"), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(FileHelper::GetFileMd5(folder.path() + "missing"), "");
}
