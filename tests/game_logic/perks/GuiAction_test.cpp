#include "common/utils/JsonHelper.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/village/GameBuilding.h"
#include "tests/game_logic/army/Sample.h"
#include "tests/support/LogCapture.h"
#include "utils/EventBus.h"

#include <rapidjson/document.h>

TEST(GuiActions, LeadToTheBuildingItsWindowOrTheShop)
{
    Driver game("grown", [](server::Turn& turn) {
        server::Player& player = turn.player;
        server::Building tower = KeepOne(player, c_tower, 1);
        KeepOne(player, c_barracks, 2);
        server::Building& tavern = KeepOne(player, c_tavern, 1);
        tavern.completed = false;
        tavern.processingType = "build";
        tavern.completeTime = turn.now + 9999;
        std::erase_if(player.buildings, [](const auto& building) { return building.typeId == c_laboratory; });
        for (const int level : {2, 3})
        {
            tower.id = 900 + level;
            tower.level = level;
            tower.x = tower.y = 3 * level;
            player.buildings.push_back(tower);
        }
    });
    std::string selected;
    const ScopedConnection watch = EventBus::Instance()->m_selectBuilding.Connect([&](GameBuilding* building) {
        selected = std::to_string(building->GetTypeId()) + "/" + std::to_string(building->GetLevel());
    });
    Heard notifications(gc()->GetNotificationSignal());

    const struct
    {
        const char* description;
        const char* reported;
        const char* selects; // type and level
    } cases[] = {
        {R"("select","buildingId":10,"levelCap":3)", "selectMapBuilding", "10/2"},
        {R"("select","buildingId":10)", "selectMapBuilding", "10/3"},
        {R"("select","levelCap":1)", "shopBuilding", ""},
        {R"("upgrade","buildingId":10)", "upgradeBuilding", ""},
        {R"("barracks","buildingId":6,"unitId":2)", "barracks", ""},
        {R"("barracks","buildingId":6,"unitId":4)", "selectMapBuilding", "6/2"},
        {R"("tavern")", "selectMapBuilding", "19/1"},
        {R"("upgradeUnit","unitId":1)", "shopBuilding", ""},
        {R"("brotherhood","tab":"search")", "clanDialog", ""},
    };
    const ActionFabricBase fabric;
    for (const auto& test : cases)
    {
        selected.clear();
        const auto holder = JsonHelper::FromString(std::string(R"({"follow":{"type":)") + test.description + "}}");
        GuiAction::LoadFromJson(holder, "follow", &fabric)->DoAction();
        EXPECT_EQ(selected, test.selects) << test.description;
        const auto events = game.Sent("clientStat");
        const auto last = std::find_if(events.rbegin(), events.rend(), [](const std::string& event) {
            return event.find(".client.GuiAction") != event.npos;
        });
        EXPECT_NE(last->find(std::string(R"("info_action":")") + test.reported), std::string::npos) << *last;
    }
    EXPECT_EQ(notifications.count, 1) << "about the tavern";

    CrusadeEndAction().DoAction();
    game.See("T_CRUSADE_IS_ENDED");
}

TEST(GuiActions, ChooseAmongAllBuildingsAndAmongRegions)
{
    constexpr int thicket = 202, wildWood = 203; // cleared from castle levels 4 and 5
    Driver game("beginner", [](server::Turn& turn) {
        server::Building building = KeepOne(turn.player, c_castle, 4);
        turn.player.buildings = {building};
        for (const auto [typeId, level, x, y] :
             {std::array{wildWood, 1, 3, 51}, {thicket, 1, 51, 3}, {c_tower, 2, 15, 15}, {c_wall, 3, 20, 15}})
        {
            std::tie(building.id, building.typeId, building.level, building.x, building.y) =
                std::tuple(900 + typeId, typeId, level, x, y);
            turn.player.buildings.push_back(building);
        }
    });
    int selected = 0;
    const ScopedConnection watch = EventBus::Instance()->m_selectBuilding.Connect(
        [&](GameBuilding* building) { selected = building ? building->GetTypeId() : selected; });

    const ActionFabricBase fabric;
    for (const auto& [description, typeId] : {std::pair{R"("select","levelCap":5)", c_castle},
                                              {R"("select","levelCap":4)", c_wall},
                                              {R"("select","levelCap":3)", c_tower},
                                              {R"("select","levelCap":4,"commonParams":["noWall"])", c_tower},
                                              {R"("region")", thicket}})
    {
        selected = 0;
        const auto holder = JsonHelper::FromString(std::string(R"({"follow":{"type":)") + description + "}}");
        GuiAction::LoadFromJson(holder, "follow", &fabric)->DoAction();
        EXPECT_EQ(selected, typeId) << description;
    }
}

TEST(GuiActions, OpenOnlyLinksOfTheWebAndTheStore)
{
    const LogCapture log;
    for (const char* link : {"https://a.example/x", "market://details?id=a", "file:///etc/passwd", "intent://a",
                             " http://a", "-https://a"})
        UrlAction(link).DoAction();
    EXPECT_EQ(log.Count("no platform to open"), 2);
}
