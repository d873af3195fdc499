/*
 * Loads whole lib files, packed and plain, and checks that a good one fills the tables and calls
 * the listener, while a damaged one leaves nothing behind, not even values of the lib loaded
 * before. A file is also compared with the digest under which the index knows it.
 */
#include "game_logic/gamelib/GameLibListener.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "tests/game_logic/gamelib/LibFixture.h"
#include "tests/support/Complaints.h"

#include <rapidjson/document.h>
#include <zlib.h>

namespace
{
struct Listener final : GameLibListener
{
    void OnGotLibData(const JsonValue& root) override
    {
        ++calls;
        // By the time of the call the tables have to be filled, and the document must still be
        // there to read.
        hadTables = root.HasMember("rule") && !Lib::Loc::Get<Lib::ResourceLib>()->GetResourceTypes().empty();
    }
    int calls = 0;
    bool hadTables = false;
};

std::string Gzip(const std::string& text)
{
    // The output has to fit in one go, as deflate is called once with Z_FINISH; the extra 1000
    // bytes leave room for the gzip frame around short texts.
    std::string packed(text.size() + 1000, '\0');
    z_stream stream{};
    // Adding 16 to the window bits makes zlib write a gzip header and trailer instead of its own.
    deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, MAX_WBITS + 16, 8, Z_DEFAULT_STRATEGY);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = uInt(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = uInt(packed.size());
    EXPECT_EQ(deflate(&stream, Z_FINISH), Z_STREAM_END);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

using GameLibTest = LibTest;
} // namespace

TEST_F(GameLibTest, ReadsTheSameFromPackedAndPlainFiles)
{
    const std::string text = Document("'libVersion': '7', 'nameLimit': 12");
    Listener listener;
    ASSERT_TRUE(LoadFile("lib.json.gz", Gzip(text)));
    folder.write("lib.json.gz", Gzip("{}")); // an update doesn't change what was loaded
    const std::string digest = lib.GetMD5();
    // The digest is taken of the unpacked text, so it is the same for both forms of the file.
    EXPECT_EQ(digest, secretmd5(text));
    EXPECT_EQ(lib.GetNameLimit(), 12);
    EXPECT_EQ(lib.GetVersion(), "7");

    ASSERT_TRUE(LoadFile("lib.json", text));
    EXPECT_EQ(lib.GetMD5(), digest);
    EXPECT_EQ(listener.calls, 2);
    EXPECT_TRUE(listener.hadTables);
}

TEST_F(GameLibTest, RefusesDamagedFilesAsAWhole)
{
    AllowComplaints();
    const std::string good = Document("'nameLimit': 12", "'level': [{'experience': 10}], 'resource': [{'id': 5}]");
    const std::string packed = Gzip(good);
    const std::string rightVersion = "59bf2101bd54852b4b2507e99bd71be05c67beac";
    // The same version with some letters in capitals: the comparison minds the case, so this
    // counts as another one.
    std::string upperCase = good;
    upperCase.replace(upperCase.find(rightVersion), 5, "59BF2");
    const struct
    {
        const char* name;
        std::string bytes;
        const char* report;
    } cases[] = {
        {"cut_off.json.gz", packed.substr(0, packed.size() / 2), "Failed to parse lib!"},
        {"not_packed.json.gz", good, "Failed to parse lib!"},
        {"empty.json.gz", "", "Failed to parse lib!"},
        {"no_json.json", "rule", "Failed to parse lib!"},
        {"cut_off.json", good.substr(0, good.size() - 1), "Failed to parse lib!"},
        {"array.json", "[]", "Failed to parse lib!"},
        {"no_rule.json", "{}",
         "Bad flat lib scheme version client '59bf2101bd54852b4b2507e99bd71be05c67beac' server ''"},
        {"other_version.json", upperCase, "Bad flat lib scheme version"},
    };
    for (const auto& damaged : cases)
    {
        SCOPED_TRACE(damaged.name);
        // A good lib goes in first, so that the zeros below show its values being cleared. The
        // listener comes after it and must hear nothing.
        ASSERT_TRUE(LoadFile("lib.json", good));
        Listener listener;
        const int reports = log.Count(damaged.report);
        EXPECT_FALSE(LoadFile(damaged.name, damaged.bytes));
        EXPECT_EQ(log.Count(damaged.report), reports + 1);
        EXPECT_EQ(listener.calls, 0);
        EXPECT_EQ(lib.GetNameLimit(), 0);
        EXPECT_EQ(lib.GetLevelExperience(0), 0);
        EXPECT_TRUE(Table<Lib::ResourceLib>().GetResourceTypes().empty());
    }
}

TEST_F(GameLibTest, RefusesAFileThatTheIndexDoesNotName)
{
    ExpectComplaint("missing.json");
    const std::string path = folder.write("lib.json", Document(""));
    EXPECT_FALSE(lib.Load(path, utils::md5::GetMd5(Document("'logPush': 1"))));
    EXPECT_FALSE(lib.Load(path, ""));
    // Both refusals are about the digest; the file itself is good.
    EXPECT_EQ(log.Count("isn't the one that the resource index names"), 2);
    EXPECT_FALSE(lib.Load(folder.path() + "missing.json", ""));
}
