/*
 * Checks how an index of resources is read from JSON and compared with a newer one, and how a list
 * of temporary prefixes takes entries out of it. The lists are built as flatbuffers, written to a
 * temporary folder and loaded from there. The fixture stops the global clock, so a test chooses
 * the second at which an event is judged. What is left of an index is compared as one string of
 * its keys.
 */
#include "game_logic/controller/TimeManager.h"
#include "game_logic/loading/ResourceIndex.h"
#include "game_logic/loading/TempIndex.h"
#include "tests/support/Complaints.h"
#include "tests/support/GameLine.h"
#include "tests/support/Service.h"

#include <gtest/gtest.h>
#include <schemas/temp_index_generated.h>

using namespace Loading;

namespace
{
struct Group
{
    const char* prefix; // null: none
    std::vector<Lib::TempIndex::Diapason> diapasons;
};

std::string File(const std::vector<Group>& groups)
{
    flatbuffers::FlatBufferBuilder builder;
    std::vector<flatbuffers::Offset<Lib::TempIndex::Item>> items;
    for (const Group& group : groups)
        items.push_back(Lib::TempIndex::CreateItemDirect(builder, group.prefix, &group.diapasons));
    builder.Finish(Lib::TempIndex::CreateIndexListDirect(builder, &items));
    // Copied by size, since the buffer holds zero bytes and dies with the builder.
    return {reinterpret_cast<const char*>(builder.GetBufferPointer()), builder.GetSize()};
}

std::string Keys(const ResourceIndex& index)
{
    std::string keys;
    for (const auto& [key, entry] : index.entries)
        keys += key + " ";
    return keys;
}

class TempIndexTest : public testing::Test
{
protected:
    // The clock is global, so it is stopped here and given up again in the destructor. The
    // protocol must stay declared before the time manager, which gets its address.
    TempIndexTest() : time(&protocol) { engine::clock::stopAt(0); }
    ~TempIndexTest() override { engine::clock::use({}); }

    LogCapture log;
    TemporaryFolder folder;
    GameProtocol protocol;
    Service<TimeManager> time;
};
} // namespace

TEST(ResourceIndex, ReadsFilesAndTheirRoot)
{
    ResourceIndex index;
    EXPECT_FALSE(index.FromJson("[1]"));
    EXPECT_FALSE(index.FromJson("no"));
    // Entries without a path are dropped, so y and n/root_marker vanish and x/ becomes the root as
    // the first marker left. A size may be a string: "12" is found as 12.
    EXPECT_TRUE(index.FromJson(R"({"y":{"md5":"m","size":1},"n/root_marker":{},"x/root_marker":{"path":"p"},)"
                               R"("z/root_marker":{"path":"p","size":"12","md5":"m"}})"));
    EXPECT_EQ(index.GetRootName(), "x/");
    EXPECT_EQ(Keys(index), "x/root_marker z/root_marker ");
    EXPECT_TRUE(index.HasEntry("z/root_marker", "p", 12));

    ResourceIndex newer = index;
    ResourceIndex::Entries changes;
    index.Compare(newer, changes);
    EXPECT_TRUE(changes.empty());
    // Reading replaces the old entries, hence the new root. z/root_marker differs in its size
    // alone, and the change carries the newer value, 13 instead of 12.
    EXPECT_TRUE(newer.FromJson(R"({"z/root_marker":{"path":"p","size":13,"md5":"m"},"new":{"path":"q"}})"));
    EXPECT_EQ(newer.GetRootName(), "z/");
    index.Compare(newer, changes);
    EXPECT_EQ(changes.size(), 2u);
    EXPECT_EQ(changes["z/root_marker"].size, 13u);
}

TEST_F(TempIndexTest, KeepsWhatAnEventNeedsNow)
{
    AllowComplaints("Server time diff not inited");
    // In seconds. The first event is kept from 100000 - 28800 = 71200 until just before 110000 +
    // 600 = 110600. Its start is told 7200 early, as 92800, and its end 25200 late, as 135200.
    // 999999 is the preset value, left alone when there is nothing to tell.
    const struct
    {
        int64_t now;
        bool kept;
        int64_t nextStart;
        int64_t nextEnd;
    } cases[] = {
        {71199, false, 92800, 999999},  // before the first event
        {71200, true, 999999, 135200},  // 8 hours ahead of it
        {110599, true, 999999, 135200}, // until 10 minutes after it
        {110600, false, 192800, 999999}, {150000, false, 192800, 999999},
        {175000, true, 999999, 235200},  {210600, false, 999999, 999999},
    };
    TempIndex temp;
    const std::string path =
        folder.write("list.fl", File({{"a/b", {{100000, 110000}, {200000, 210000}}}, {nullptr, {}}, {"x", {}}}));
    ASSERT_TRUE(temp.Load(path));
    for (const auto& item : cases)
    {
        SCOPED_TRACE(item.now);
        engine::clock::stopAt(item.now * 1'000'000);
        ResourceIndex index;
        // Prefixes are compared as plain text, so a/b also covers a/bc. x has no times at all, so
        // x1 is never kept, and the item without a prefix touches nothing.
        for (const char* key : {"a", "a/a", "a/b", "a/b/c", "a/bc", "b", "x1", "\xff"})
            index.entries[key] = {};
        ResourceIndex simple = index;

        int64_t nextStart = 999999;
        int64_t nextEnd = 999999;
        EXPECT_TRUE(temp.RemoveTempFromIndex(index, &nextStart, &nextEnd));
        EXPECT_EQ(Keys(index), item.kept ? "a a/a a/b a/b/c a/bc b \xff " : "a a/a b \xff ");
        EXPECT_EQ(nextStart, item.nextStart);
        EXPECT_EQ(nextEnd, item.nextEnd);

        // Without the two out parameters the time doesn't count: temporary entries go even while
        // their event runs.
        temp.RemoveTempFromIndex(simple);
        EXPECT_EQ(Keys(simple), "a a/a b \xff ");
    }
}

TEST_F(TempIndexTest, BearsTheEndsOfTime)
{
    AllowComplaints("Server time diff not inited");
    TempIndex temp;
    // Shifting these ends by hours must not wrap around: a wrapped start would lie far in the
    // future and drop the first entry.
    ASSERT_TRUE(temp.Load(
        folder.write("list.fl", File({{"always", {{INT64_MIN, INT64_MAX}}}, {"never", {{INT64_MIN, INT64_MIN}}}}))));
    ResourceIndex index;
    index.entries = {{"always", {}}, {"never", {}}};
    int64_t nextStart = 999;
    int64_t nextEnd = 999;
    temp.RemoveTempFromIndex(index, &nextStart, &nextEnd);
    EXPECT_EQ(Keys(index), "always ");
    EXPECT_EQ(std::pair(nextStart, nextEnd), std::pair(999L, 999L));
}

TEST_F(TempIndexTest, RefusesDamagedFiles)
{
    ExpectComplaint("Temp index file");
    const std::string whole = File({{"a", {{1, 2}}}});
    TempIndex temp;
    EXPECT_FALSE(temp.Load(folder.path() + "missing"));
    EXPECT_FALSE(temp.Load(folder.write("empty", "")));
    for (size_t size = 1; size + 4 < whole.size(); ++size) // the last bytes only fill up
        EXPECT_FALSE(temp.Load(folder.write("cut", whole.substr(0, size)))) << size;
    EXPECT_FALSE(temp.Load(folder.write("zero", std::string(64, '\0'))));
    ResourceIndex index;
    index.entries["a"] = {};
    // After nothing but refused files the index stays as it is, and the call still succeeds.
    EXPECT_TRUE(temp.RemoveTempFromIndex(index));
    EXPECT_EQ(index.entries.size(), 1u);
    EXPECT_TRUE(temp.Load(folder.write("whole", whole)));
}
