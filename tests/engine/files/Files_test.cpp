/*
 * Runs the file functions against real folders: a package and a writable folder are made for each
 * test and set as the engine's paths. Tests write files there, read them back through the engine
 * and check both the result and the log. Paths, search paths and the notice about missing files
 * are global settings, so the fixture or the test sets them back afterwards. Small helpers pack
 * gzip data and catch the log of a single call.
 */
#include "engine/files/Files.h"
#include "support/Complaints.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <thread>

#include <sys/stat.h>
#include <zlib.h>

using namespace engine;
using testing::HasSubstr;

namespace
{

/// A package and a writable folder of the test's own.
class FilesTest : public testing::Test
{
protected:
    FilesTest() : m_oldPackage(files::packagePath()), m_oldWritable(files::writablePath())
    {
        files::setPackagePath(m_package.path());
        files::setWritablePath(m_writable.path());
        files::setSearchPaths({});
    }
    ~FilesTest() override
    {
        // The destructor's body runs before the members go, so the paths are turned back while
        // both temporary folders still exist.
        files::setSearchPaths({});
        files::setPackagePath(m_oldPackage);
        files::setWritablePath(m_oldWritable);
    }

    std::string m_oldPackage;
    std::string m_oldWritable;
    TemporaryFolder m_package;
    TemporaryFolder m_writable;
};

std::string gzip(std::string_view text)
{
    // The output has to fit into a single deflate call. The 100 spare bytes cover header, trailer
    // and a text that doesn't shrink, such as the lone "!" below.
    std::string packed(text.size() + 100, '\0');
    z_stream stream{};
    // 16 on top of MAX_WBITS makes zlib write a gzip header and trailer instead of its own.
    deflateInit2(&stream, 9, Z_DEFLATED, MAX_WBITS + 16, 8, Z_DEFAULT_STRATEGY);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = uInt(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(packed.size() - stream.avail_out);
    deflateEnd(&stream);
    return packed;
}

/// What a call writes to the log.
std::string logOf(const std::function<void()>& call)
{
    testing::internal::CaptureStderr();
    call();
    return testing::internal::GetCapturedStderr();
}

} // namespace

TEST_F(FilesTest, NamesAreFoundAlongTheSearchPaths)
{
    const std::string inPackage = m_package.write("sound/a.mp3", "package");
    m_package.write("particles/fire.plist", "fire");
    EXPECT_EQ(files::fullPath("sound/a.mp3"), inPackage);
    EXPECT_EQ(files::fullPath("fire.plist"), "");
    EXPECT_EQ(files::fullPath(""), "");
    EXPECT_EQ(files::fullPath(inPackage), inPackage);
    EXPECT_FALSE(files::exists("sound")); // a folder is no file

    files::addSearchPath("particles");
    EXPECT_EQ(files::readText("fire.plist"), "fire");

    // A download takes the package's place as soon as its folder is searched; its path begins as it was given.
    const std::string downloads = files::writablePath() + "_dl//";
    m_writable.write("_dl/sound/a.mp3", "downloaded");
    EXPECT_EQ(files::readText("sound/a.mp3"), "package");
    // Adding a path changes the answer for a name that was looked up before, so the older result
    // must not be kept. The second call with the same path does no harm.
    files::addSearchPath(downloads, true);
    files::addSearchPath(downloads, true);
    EXPECT_EQ(files::fullPath("sound/a.mp3"), downloads + "sound/a.mp3");
    EXPECT_EQ(files::searchPaths().front(), downloads);

    // Files that come later are seen at once, and those that went are not.
    EXPECT_FALSE(files::exists("late.txt"));
    // The failed lookup just before must not be remembered as missing.
    m_writable.write("_dl/late.txt", "1234");
    EXPECT_EQ(files::size("late.txt"), 4u);
    EXPECT_TRUE(files::removeFile(downloads + "sound/a.mp3"));
    EXPECT_EQ(files::readText("sound/a.mp3"), "package");
}

TEST_F(FilesTest, WhatIsMissingReadsEmptyWithALineUnlessSwitchedOff)
{
    ExpectComplaint("no/such.bin");
    EXPECT_THAT(logOf([] { EXPECT_TRUE(files::readData("no/such.bin").empty()); }),
                HasSubstr("\"no/such.bin\": missing"));
    EXPECT_EQ(logOf([] { EXPECT_FALSE(files::exists("no/such.bin")); }), "");
    files::setNotifyMissing(false);
    EXPECT_EQ(logOf([] { EXPECT_EQ(files::readText("no/such.bin"), ""); }), "");
    files::setNotifyMissing(true);
}

TEST_F(FilesTest, DataIsAlignedTerminatedAndShared)
{
    for (const size_t size : {0, 1, 7, 8, 9, 5000})
    {
        const std::string text(size, 'x');
        m_package.write("data", text);
        const Data data = files::readData("data");
        const Data shared = data;
        EXPECT_EQ(shared.text(), text);
        EXPECT_EQ(shared.bytes(), data.bytes());
        // The byte past the end is 0, even for an empty file, so the bytes can be used as a C
        // string.
        EXPECT_EQ(data.bytes()[size], 0);
        EXPECT_EQ(reinterpret_cast<uintptr_t>(data.bytes()) % 8, 0u);
    }
    // Such files report a size of 0, so reading has to go on until no more comes.
    EXPECT_THAT(files::readText("/proc/self/status"), HasSubstr("Pid:")); // a file that hides its size
}

TEST_F(FilesTest, FoldersAndFilesComeAndGo)
{
    const std::string root = files::writablePath();
    EXPECT_TRUE(files::createFolder(root + "a/b//c"));
    EXPECT_TRUE(files::createFolder(root + "a/b/c/"));
    EXPECT_TRUE(files::write(root + "a/new", "new"));
    EXPECT_TRUE(files::write(root + "a/old", "old"));
    // Replaces the file old that is already there. The same call fails below because new is gone
    // by then.
    EXPECT_TRUE(files::rename(root + "a", "new", "old"));
    EXPECT_EQ(files::readText(root + "a/old"), "new");
    EXPECT_FALSE(files::rename(root + "a", "new", "old"));
    EXPECT_TRUE(files::removeFolder(root + "a"));
    // The first call took the files and folders inside along; removing what is not there counts as
    // success.
    EXPECT_TRUE(files::removeFolder(root + "a"));
    EXPECT_TRUE(files::removeFile(root + "a/old"));
    EXPECT_FALSE(files::folderExists(root + "a"));
    EXPECT_EQ(files::siblingPath("b.png", "atlas/a.sfli"), "atlas/b.png");
    EXPECT_EQ(files::siblingPath("b.png", "a.sfli"), "b.png");
}

TEST_F(FilesTest, GzipGivesExactlyItsBytesOrNothing)
{
    ExpectComplaint("gzip data");
    const std::string text = std::string(100000, 'a') + "end";
    const std::string packed = gzip(text);
    // Gzip streams in a row unpack to their texts in a row. One megabyte doubled 12 times is 4096
    // streams and 2^32 bytes, one more than 32 bits can count, from a file of only a few
    // megabytes.
    std::string bomb = gzip(std::string(1 << 20, 0));
    for (int i = 0; i < 12; ++i)
        bomb += bomb;
    struct Case
    {
        const char* what;
        std::string file;
        bool isGzip;
        std::string inflated;
        const char* fault;
    };
    // A gzip file ends in 8 bytes of checksum and length, so taking off 9 cuts into the packed
    // data. Byte 12 lies behind the 10 byte header. Both times nothing is returned of the part
    // that could be read.
    const Case cases[] = {
        {"whole", packed, true, text, ""},
        {"two in one", packed + gzip("!"), true, text + "!", ""},
        {"padded", packed + std::string(512, '\0'), true, text, ""},
        {"cut off", packed.substr(0, packed.size() - 9), true, "", "end too early"},
        {"damaged", std::string(packed).replace(12, 4, "????"), true, "", "damaged"},
        {"four gigabytes", bomb, true, "", "too large"},
        {"plain text", "{}", false, "", "damaged"},
        {"empty", "", false, "", ""},
    };
    for (const Case& c : cases)
    {
        m_package.write("lib.gz", c.file);
        EXPECT_EQ(files::isGzip("lib.gz"), c.isGzip) << c.what;
        const std::string log = logOf([&] { EXPECT_EQ(files::inflateGzip("lib.gz").text(), c.inflated) << c.what; });
        EXPECT_THAT(log, HasSubstr(c.fault)) << c.what;
        // HasSubstr finds an empty fault in any log, so this line is what proves that good files
        // log nothing.
        EXPECT_EQ(log.empty(), c.fault[0] == '\0') << c.what;
    }
}

TEST_F(FilesTest, PropertyLists)
{
    ExpectComplaint("Damaged property list");
    m_package.write("good.plist", R"(<?xml version="1.0"?><!DOCTYPE plist><plist version="1.0"><dict>
        <key>name</key><string>a &lt; b</string><key>nothing</key><string></string>
        <key>life</key><real> 1.5</real><key>total</key><integer>-20</integer><key>on</key><true/>
        <key>frames</key><dict><key>a.png</key><array><integer>1</integer><string>{2,3}</string></array></dict>
        </dict></plist>)");
    const ValueMap map = files::readDictionary("good.plist");
    EXPECT_EQ(map.size(), 6u);
    EXPECT_EQ(valueAt(map, "name").asString(), "a < b");
    EXPECT_EQ(valueAt(map, "life").asFloat(), 1.5f);
    EXPECT_EQ(valueAt(map, "total").asInt(), -20);
    EXPECT_TRUE(valueAt(map, "on").asBool());
    EXPECT_EQ(valueAt(valueAt(map, "frames").asMap(), "a.png").asVector().at(1).asString(), "{2,3}");

    struct Case
    {
        const char* text;
        const char* fault;
    };
    const Case damaged[] = {
        {"", ""},
        {"<plist><dict><key>a</key>", "bad.plist\", line"},
        {"not a list", "bad.plist\", line"},
        {"<plist><array/></plist>", "no dictionary"},
        {"<plist><dict><key>a</key></dict></plist>", "a key and its value"},
        {"<plist><dict><string>a</string><true/></dict></plist>", "a key and its value"},
        {"<plist><dict>\n<key>a</key><real>much</real></dict></plist>", "line 2: a number expected"},
        {"<plist><dict><key>a</key><array><thing/></array></dict></plist>", "unknown kind"},
    };
    for (const Case& c : damaged)
    {
        m_package.write("bad.plist", c.text);
        EXPECT_THAT(logOf([] { EXPECT_TRUE(files::readDictionary("bad.plist").empty()); }), HasSubstr(c.fault))
            << c.text;
    }
}

TEST_F(FilesTest, OtherThreadsReadWhilePathsChange)
{
    // The file lies in none of the folders a, b and c, so the package's own folder has to stay in
    // the search at each step, or a reading would come back empty.
    m_package.write("file", "text");
    std::thread reader([] {
        for (int i = 0; i < 500; ++i)
            EXPECT_EQ(files::readText("file"), "text");
    });
    for (int i = 0; i < 500; ++i)
    {
        files::setSearchPaths({"a", "b"});
        files::addSearchPath("c", true);
        files::purgeLookups();
    }
    // The reader has to end before the fixture turns the paths back, and destroying a thread that
    // is still joinable would end the program.
    reader.join();
}
