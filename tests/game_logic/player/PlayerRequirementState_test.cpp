#include "game_logic/player/PlayerRequirementState.h"

#include "common/utils/JsonHelper.h"
#include "engine/base/Clock.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/player/GameInfo.h"
#include "game_logic/player/MissionInfo.h"
#include "network/GameProtocol.h"
#include "schemas/requirements_generated.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"
#include "support/Service.h"

#include <gtest/gtest.h>
#include <rapidjson/document.h>

using namespace Lib::Requirements;
using Is = RequirementCondition;

namespace
{
bool IsMet(RequirementType type, std::vector<RequirementArgument> arguments, uint16_t first, uint16_t second,
           uint16_t third = 0)
{
    flatbuffers::FlatBufferBuilder builder;
    const std::vector<RequirementNode> nodes = {{type, first, second, third}};
    builder.Finish(CreateRequirementsDirect(builder, &arguments, &nodes));
    return utils::requirements::MeetsRequirements(flatbuffers::GetRoot<Requirements>(builder.GetBufferPointer()));
}
} // namespace

TEST(PlayerRequirementState, AnswersFromThePlayersRecords)
{
    AllowComplaints("Server time diff not inited");
    for (const char* withoutDesignData : {"Loc::Get", "UnitLib", "type Unit 5 not found", "unit lib", "No such unit"})
        AllowComplaints(withoutDesignData);
    const LogCapture log;
    engine::clock::stopAt(2'000'000'000);
    GameProtocol protocol;
    const Service<TimeManager> clock(&protocol);
    GameInfo info;
    info.FromJson(JsonHelper::FromString(
        R"({"user": {"resource": [{"id": 7, "amount": 30}], "unit": [{"id": 5, "amount": 3}, {"id": 6, "amount": 0}]}})"));
    Missions missions;
    missions["12"].FromJson(JsonHelper::FromString(R"({"id": "12", "stars": 2})"));
    {
        const PlayerRequirementState state(info, missions);
        EXPECT_TRUE(IsMet(RequirementType::Resource, {{0, Is::Value, 7}, {0, Is::Equal, 30}}, 1, 2));
        EXPECT_TRUE(IsMet(RequirementType::Mission, {{0, Is::Value, 12}, {0, Is::Equal, 2}}, 1, 2));
        EXPECT_FALSE(IsMet(RequirementType::Mission, {{0, Is::Value, 13}}, 1, 0));
        EXPECT_TRUE(IsMet(RequirementType::Player, {{0, Is::Equal, 2000}}, 0, 1));
        EXPECT_TRUE(IsMet(RequirementType::Unit, {{0, Is::Value, 5}, {0, Is::Equal, 3 << 8}}, 1, 0, 2));
    }
    EXPECT_FALSE(IsMet(RequirementType::Resource, {{0, Is::Value, 7}, {0, Is::Equal, 30}}, 1, 2));
    engine::clock::use({});
}
