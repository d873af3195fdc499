/*
 * Checks conditions that are kept in a flat file of their own, apart from the loaded lib. A Player
 * registers itself as the state that requirements are asked about, and hands questions about other
 * injections back to the table, so one lookup can lead to further ones. The file is read at the
 * first lookup after a Load, and a good one is then kept until the next Load.
 */
#include "common/utils/JsonHelper.h"
#include "engine/files/Files.h"
#include "game_logic/gamelib/Requirements.h"
#include "game_logic/gamelib/RequirementsInjectionLib.h"
#include "tests/game_logic/gamelib/LibFixture.h"
#include "tests/support/Complaints.h"
#include "utils/RequirementUtils.h"

#include "schemas/injections_generated.h"

#include <rapidjson/document.h>

namespace
{
using namespace Lib::Requirements;

/// A player who lets the table answer for the conditions that name others.
struct Player final : utils::requirements::PlayerState
{
    // Requirements reach the player through one global pointer, so it has to be cleared before
    // this object goes, and two players at a time would displace each other.
    Player() { utils::requirements::SetPlayerState(this); }
    ~Player() override { utils::requirements::SetPlayerState(nullptr); }

    int GetCastleLevel() const override { return 2; }
    bool MeetsInjection(int id) const override
    {
        return Lib::Loc::Get<Lib::RequirementsInjectionLib>()->MeetsRequirements(id);
    }
};

/// Injections 1 and 4 ask for each other, 2 for a castle of level 2, 3 for one of level 3, 6 for nothing.
std::string MakeFile()
{
    flatbuffers::FlatBufferBuilder builder;
    // FlatBuffers can't build one table inside another, so the requirements are finished before
    // CreateInjection starts on the injection that holds them.
    const auto other = [&](uint16_t id) {
        const std::vector<RequirementNode> nodes{{RequirementType::Injection, id, 0, 0}};
        return CreateRequirementsDirect(builder, nullptr, &nodes);
    };
    // GetCastleLevel answers 2, so a condition of level 2 is met by 2 >= 2 and one of level 3
    // isn't.
    const auto castle = [&](int level) {
        const std::vector<RequirementArgument> arguments{{0, RequirementCondition::GreaterEqual, level}};
        const std::vector<RequirementNode> nodes{{RequirementType::Player, 1, 0, 0}};
        return CreateRequirementsDirect(builder, &arguments, &nodes);
    };
    std::vector<flatbuffers::Offset<Injection>> injections{
        CreateInjection(builder, 1, other(4)), CreateInjection(builder, 2, castle(2)),
        CreateInjection(builder, 3, castle(3)), CreateInjection(builder, 4, other(1)), CreateInjection(builder, 6)};
    builder.Finish(CreateInjectionsDirect(builder, &injections));
    return {reinterpret_cast<const char*>(builder.GetBufferPointer()), builder.GetSize()};
}

class FlatFileTest : public LibTest
{
protected:
    void SetUp() override
    {
        engine::files::setSearchPaths({folder.path()});
        ASSERT_TRUE(Load(""));
    }
    void TearDown() override { engine::files::setSearchPaths({}); }

    void Write(const std::string& bytes)
    {
        folder.write("flat/injections.fl", bytes);
        engine::files::purgeLookups();
    }
    static bool Meets(int id) { return Table<Lib::RequirementsInjectionLib>().MeetsRequirements(id); }

    Player player;
};
} // namespace

TEST_F(FlatFileTest, ConditionsAreFoundById)
{
    ExpectComplaint("injection -1 not found");
    Write(MakeFile());
    // 0 isn't in the file; it stands for no condition and is met without a report.
    for (const auto& [id, meets] : std::map<int, bool>{{0, true}, {2, true}, {3, false}, {6, true}})
        EXPECT_EQ(Meets(id), meets) << id;
    EXPECT_EQ(log.Count("ASSERT"), 0);
    EXPECT_FALSE(Meets(5));
    EXPECT_EQ(log.Count("Requirement injection 5 not found"), 1);
    EXPECT_FALSE(Meets(-1));
    EXPECT_EQ(log.Count("Requirement bad injection id"), 1);
}

TEST_F(FlatFileTest, AConditionThatAsksForItselfIsNotMet)
{
    Write(MakeFile());
    // 1 asks for 4 and 4 asks for 1 again, where the chain is cut with a single report.
    EXPECT_FALSE(Meets(1));
    EXPECT_EQ(log.Count("asks for itself"), 1);
    EXPECT_TRUE(Meets(2)) << "the table goes on answering";
}

TEST_F(FlatFileTest, DamagedFilesAreReportedAtEachLookup)
{
    const std::string good = MakeFile();
    std::string farList = good;
    // Eight bytes in the middle are overwritten and the length stays, so the size alone can't give
    // the damage away.
    farList.replace(farList.size() / 2, 8, 8, '\x7f');
    flatbuffers::FlatBufferBuilder noList;
    noList.Finish(CreateInjections(noList));
    const struct
    {
        std::string bytes;
        const char* report;
    } cases[] = {
        {"", "flat injections lib is empty"},
        {"abc", "broken flat injections lib data"},
        {std::string(64, '\0'), "broken flat injections lib data"},
        {good.substr(0, good.size() - 9), "broken flat injections lib data"},
        {farList, "broken flat injections lib data"},
        {{reinterpret_cast<const char*>(noList.GetBufferPointer()), noList.GetSize()}, "no injections in flat lib"},
    };
    EXPECT_FALSE(Meets(2));
    EXPECT_EQ(log.Count("flat injections lib not found"), 1);
    for (const auto& damaged : cases)
    {
        Write(damaged.bytes);
        const int reports = log.Count(damaged.report);
        EXPECT_FALSE(Meets(2));
        // The second lookup reports once more, because a failed read isn't kept; that also lets
        // the good file below work without a new Load.
        EXPECT_FALSE(Meets(2));
        EXPECT_EQ(log.Count(damaged.report), reports + 2) << damaged.report;
    }
    Write(good);
    EXPECT_TRUE(Meets(2));
}

TEST_F(FlatFileTest, AFileIsReadOnceForEachLoadOfTheLib)
{
    ExpectComplaint("lib is empty");
    Write(MakeFile());
    EXPECT_TRUE(Meets(2));
    Write("");
    // The answer comes from the file that was read before; the empty one is seen after the next
    // Load.
    EXPECT_TRUE(Meets(2));
    ASSERT_TRUE(Load(""));
    EXPECT_FALSE(Meets(2));
}

TEST_F(FlatFileTest, ReferencesAreNumbersAboveZero)
{
    Write(MakeFile());
    // A missing key asks for nothing. The text '3' counts as the number 3, and 2.7 is cut to 2,
    // which the castle meets. An object without content and 0 are met as well, but are reported.
    const struct
    {
        const char* json;
        bool meets;
        int reports;
    } cases[] = {
        {"{}", true, 0},
        {"{'needs': 3}", false, 0},
        {"{'needs': '3'}", false, 0},
        {"{'needs': 2.7}", true, 0},
        {"{'needs': {}}", true, 1},
        {"{'needs': 0}", true, 1},
    };
    for (const auto& one : cases)
    {
        const int reports = log.Count("requirement should be object or int > 0");
        JsonRequirements requirements;
        requirements.FromJson(JsonHelper::FromString(Json(one.json)), "needs");
        EXPECT_EQ(requirements.MeetsRequirements(), one.meets) << one.json;
        EXPECT_EQ(log.Count("requirement should be object or int > 0"), reports + one.reports) << one.json;
    }
}
