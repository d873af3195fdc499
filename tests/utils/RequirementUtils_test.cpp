/*
 * Builds requirement records as FlatBuffers in memory and checks how MeetsRequirements judges them
 * against a fixed player and device. Single turns a table row into a Record, whose IsMet
 * serialises and evaluates it. Nodes name their operands by index counted from one, with 0 for an
 * absent operand. The evaluator is handed just the record, so the fixture has to install the
 * player and the device information before a record is evaluated.
 */
#include "utils/RequirementUtils.h"

#include "platform/DeviceInfoManager.h"
#include "platform/DeviceInfoManagerPlatform.h"
#include "schemas/requirements_generated.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"

#include <functional>
#include <gtest/gtest.h>

using namespace Lib::Requirements;
using utils::requirements::MeetsRequirements;
using utils::requirements::PlayerState;
using Type = RequirementType;
using Is = RequirementCondition;

namespace
{
struct Record
{
    std::vector<RequirementArgument> arguments;
    std::vector<RequirementNode> nodes;

    bool IsMet() const
    {
        flatbuffers::FlatBufferBuilder builder;
        // An empty list is passed as null, which leaves the field out of the buffer, so records
        // without arguments are covered too.
        builder.Finish(CreateRequirementsDirect(builder, arguments.empty() ? nullptr : &arguments, &nodes));
        // The root points into the builder's memory, so evaluation has to finish before the
        // builder goes out of scope.
        return MeetsRequirements(flatbuffers::GetRoot<Requirements>(builder.GetBufferPointer()));
    }
};

RequirementArgument Arg(Is condition, int64_t value)
{
    return {0, condition, value};
}

RequirementArgument Id(int64_t value)
{
    return Arg(Is::Value, value);
}

/// A record of one node with up to three arguments; an empty one is absent.
struct Case
{
    const char* what;
    Type type;
    std::vector<std::optional<RequirementArgument>> operands;
    bool met;
    // Text expected in the log together with one assertion; null means that the case must raise
    // none.
    const char* report = nullptr;
};

// Packs the present operands together and keeps their places in the node: {none, Greater 1000}
// stores one argument and gives the indices 0, 1, 0. A case may have at most three operands, the
// size of the index array.
Record Single(const Case& test)
{
    Record record;
    uint16_t index[3] = {};
    for (size_t i = 0; i < test.operands.size(); ++i)
    {
        if (!test.operands[i])
            continue;
        record.arguments.push_back(*test.operands[i]);
        // Taken after the push, so the first argument gets 1 and 0 stays free for an absent one.
        index[i] = uint16_t(record.arguments.size());
    }
    record.nodes.emplace_back(test.type, index[0], index[1], index[2]);
    return record;
}

// The fixed state from which the expected numbers in EveryKind are worked out; changing a value
// here changes what those cases should give.
struct Player final : PlayerState
{
    int GetCastleLevel() const override { return 5; }
    int64_t GetAccountAge() const override { return 1000; }
    int64_t GetResource(int id) const override { return id == 7 ? 3 : 0; }
    // Two buildings of type 10: with the 3 of resource 7 they make the 5 that the packed case
    // accepts, and 6 fails. Their last values add up to the 300 of the production case.
    std::vector<Building> GetBuildingsOfType(int type) const override
    {
        return type == 10 ? std::vector<Building>{{10, 1, 100}, {10, 4, 200}} : std::vector<Building>{};
    }
    bool HasHomeMap() const override { return true; }
    std::vector<Building> GetBuildingsOnMap() const override { return {{10, 4, 0}, {11, 1, 0}}; }
    // Cell operands hold x in the low byte and y in the next. The free-cell case starts at 2,2 and
    // spans 2 by 3 cells; this one building leaves 5 of the 6 free.
    std::optional<Building> GetBuildingAtPos(int x, int y) const override
    {
        return x == 2 && y == 3 ? std::optional<Building>({10, 4, 0}) : std::nullopt;
    }
    // Amounts in the unit cases sit above the low eight bits. Unit 1 comes to 7, from 5 in army 1
    // and 2 in GetUnits. All armies come to 11, adding the 3 and 1 of the other army. The planned
    // case reads the 20 instead.
    std::vector<ArmyUnit> GetArmy(int army) const override
    {
        return army == 1 ? std::vector<ArmyUnit>{{1, 5, 20}} : std::vector<ArmyUnit>{{1, 3, 3}, {2, 1, 1}};
    }
    std::map<int, int> GetUnits() const override { return {{1, 2}}; }
    int GetUnitLevel(int unit) const override { return unit == 1 ? 6 : 1; }
    std::optional<int> GetMissionStars(int64_t id) const override { return id == 4 ? std::optional(2) : std::nullopt; }
    // Two artefacts and one relic make the 3 of the "all treasures" case. Relic 50 at level 3 is
    // the single one above level 2.
    std::set<int> GetArtefacts() const override { return {1, 2}; }
    std::map<int, int> GetRelics() const override { return {{50, 3}}; }
    bool MeetsInjection(int id) const override { return injection ? injection(id) : id == 0; }

    // When set, replaces the default answer, which lets a test evaluate a record from inside
    // another evaluation.
    std::function<bool(int)> injection;
};

struct Device final : DeviceInfoManagerPlatform
{
    void GetSystemInfo(std::map<std::string, std::string>& info) override { info["package.version"] = "1.2.7.0"; }
};

// The patch sits in the highest bits, so packed numbers do not sort as versions: 1.2.7 gives
// 459265 but 2.0.0 gives 2. They have to be unpacked before they are compared. A packed 0 asks for
// no version and is met.
int64_t Version(int major, int minor, int patch)
{
    return major | minor << 8 | patch << 16;
}

class Requirement : public testing::Test
{
protected:
    Requirement()
    {
        utils::requirements::SetPlayerState(&player);
        DeviceInfoManager::Instance().SetPlatform(std::make_unique<Device>());
        // The result is not used; the call has the manager query the new platform, so it must
        // follow SetPlatform.
        DeviceInfoManager::Instance().GetSystemInfo();
    }
    // Runs before the player member is destroyed, so no pointer to a dead object stays installed.
    ~Requirement() override { utils::requirements::SetPlayerState(nullptr); }

    Player player;
    LogCapture log;
};
} // namespace

TEST_F(Requirement, EveryKind)
{
    const auto none = std::nullopt;
    // Bad input does not fail uniformly: an unknown condition code counts as met in a plain
    // argument but as unmet in a packed one, and an unknown kind of requirement is met. All three
    // are reported.
    const Case cases[] = {
        {"or of nothing", Type::Or, {}, false},
        {"and of nothing", Type::And, {}, true},
        {"castle and age", Type::Player, {Arg(Is::GreaterEqual, 5), Arg(Is::Greater, 10), Arg(Is::Less, 1001)}, true},
        {"too young", Type::Player, {none, Arg(Is::Greater, 1000)}, false},
        {"bad code counts as met", Type::Player, {Arg(Is(5), 1)}, true, "bad requirement condition"},
        {"has a building", Type::Building, {Id(10)}, true},
        {"has none", Type::Building, {Id(12)}, false},
        {"level of a building", Type::Building, {Id(10), none, Arg(Is::Greater, 4)}, false},
        {"buildings and a resource", Type::Building, {Id(10), Arg(Is::GreaterEqual, 5 << 16 | 7)}, true},
        {"one more than there are", Type::Building, {Id(10), Arg(Is::GreaterEqual, 6 << 16 | 7)}, false},
        {"bad packed code", Type::Building, {Id(10), Arg(Is(5), 0)}, false, "bad requirement basic condition"},
        {"buildings on the map", Type::Building, {Arg(Is::Greater, 10), Arg(Is::Equal, 1 << 16)}, true},
        {"resource", Type::Resource, {Id(7), Arg(Is::Equal, 3)}, true},
        {"resource without amount", Type::Resource, {Id(7)}, false, "resource requriement could not read"},
        {"building on a cell", Type::Cell, {Arg(Is::Equal, 10), none, Id(2 | 3 << 8)}, true},
        {"its level", Type::Cell, {Arg(Is::Equal, 10), Arg(Is::Less, 4), Id(2 | 3 << 8)}, false},
        {"nothing on a cell", Type::Cell, {Arg(Is::Equal, 10), none, Id(9)}, false},
        {"free cells", Type::EmptyCell, {Id(2 | 2 << 8 | 2 << 16 | 3 << 24), Arg(Is::Equal, 5)}, true},
        {"production", Type::Production, {Id(10), Arg(Is::Equal, 300)}, true},
        {"unit level alone", Type::Unit, {Id(1), Arg(Is::Equal, 6), Arg(Is::Greater, 1000 << 8)}, true},
        {"army 1 and units", Type::Unit, {Id(1), none, Arg(Is::Equal, 7 << 8)}, true},
        {"planned army", Type::Unit, {Id(1), none, Arg(Is::Equal, 20 << 8 | 0x22)}, true},
        {"all armies", Type::Unit, {none, none, Arg(Is::Equal, 11 << 8)}, true},
        {"strictly one unit", Type::Unit, {Arg(Is::Equal, 1), none, Arg(Is::Greater, 0x01)}, false},
        {"strictly, without army 2", Type::Unit, {Arg(Is::Equal, 1), none, Arg(Is::Equal, 7 << 8 | 0x11)}, true},
        {"any amount", Type::Unit, {Id(99)}, true},
        {"mission stars", Type::Mission, {Id(4), Arg(Is::GreaterEqual, 2)}, true},
        {"unknown mission", Type::Mission, {Id(5)}, false},
        {"language out of range", Type::Language, {Id(9)}, false, "language requriement could not read"},
        {"older version", Type::Version, {Arg(Is::GreaterEqual, Version(1, 2, 0))}, true},
        {"newer version", Type::Version, {Arg(Is::GreaterEqual, Version(1, 2, 8))}, false},
        {"no version", Type::Version, {Arg(Is::Equal, 0)}, true},
        {"no injection", Type::Injection, {}, true},
        {"artefact", Type::Artefact, {Id(1)}, true},
        {"not that relic", Type::Artefact, {Id(50), Arg(Is::Equal, 0)}, false},
        {"neither", Type::Artefact, {Id(60), Arg(Is::Equal, 0)}, true},
        {"relic level", Type::Artefact, {Id(50), none, Arg(Is::Equal, 3)}, true},
        {"no such ids", Type::Artefact, {Arg(Is::Greater, 90)}, false},
        {"relics by level", Type::Artefact, {none, Arg(Is::Equal, 1), Arg(Is::Greater, 2)}, true},
        {"all treasures", Type::Artefact, {none, Arg(Is::Equal, 3)}, true},
        {"this platform", Type::Platform, {Id(1)}, true},
        {"another platform", Type::Platform, {Id(0)}, false},
        {"no platform", Type::Platform, {Id(2)}, false, "platform requriement could not read value"},
        {"unknown kind", Type(15), {}, true, "Requirement has unknown type"},
    };
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.what);
        // The log lasts for the whole test, so a case is judged by how much the count grew.
        const int before = log.Count("ASSERT");
        EXPECT_EQ(Single(test).IsMet(), test.met);
        EXPECT_EQ(log.Count("ASSERT") - before, test.report ? 1 : 0);
        EXPECT_TRUE(!test.report || log.Count(test.report) > 0);
    }
    EXPECT_TRUE(MeetsRequirements(nullptr) && Record().IsMet());
}

TEST_F(Requirement, DamagedRecordsEndAndAreNotMet)
{
    ExpectComplaint("requirement");
    // The node names itself as all three of its children.
    const RequirementNode loop(Type::And, 1, 1, 1);
    EXPECT_FALSE((Record{{}, {loop}}.IsMet()));
    // One report for three looping links: evaluation stops at the first.
    EXPECT_EQ(log.Count("ASSERT"), 1);
    EXPECT_FALSE((Record{{}, {{Type::And, 9, 0, 0}}}.IsMet()));
    EXPECT_FALSE((Record{{}, {{Type::Player, 1, 0, 0}}}.IsMet()));
    EXPECT_FALSE((Record{{Id(1)}, {{Type::Player, 2, 0, 0}}}.IsMet()));

    // Two records that name each other.
    const Record record{{}, {{Type::Injection, 5, 0, 0}, {Type::And, 1, 1, 1}}};
    // Evaluating the record asks the player, who evaluates the same record again; the nesting has
    // to be cut off and count as unmet.
    player.injection = [&](int) { return record.IsMet(); };
    EXPECT_FALSE(record.IsMet());
    player.injection = nullptr;
    // A sound record is still met afterwards, so the aborted evaluations left nothing behind that
    // would fail later ones.
    EXPECT_TRUE((Record{{}, {{Type::And, 0, 0, 0}}}.IsMet()));
}
