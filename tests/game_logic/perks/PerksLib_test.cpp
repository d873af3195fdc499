#include "common/utils/JsonHelper.h"
#include "game_logic/perks/EventParams.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/perks/PerksInfo.h"
#include "tests/game_logic/gamelib/LibFixture.h"

#include <rapidjson/document.h>

namespace
{
Lib::EventFilter FilterOf(const std::string& groups, const std::string& event = "collectResources")
{
    Lib::EventFilter filter;
    filter.LoadFromJson(
        JsonHelper::FromString(Json("{'condition': {'event': '" + event + "', 'filter': " + groups + "}}")));
    return filter;
}

template <class Kind = GuiAction>
std::shared_ptr<Kind> ActionOf(const std::string& description, const ActionFabricBase& fabric = {})
{
    const JsonDocument holder = JsonHelper::FromString(Json("{'follow': " + description + "}"));
    return std::dynamic_pointer_cast<Kind>(GuiAction::LoadFromJson(holder, "follow", &fabric));
}

class PerksLibTest : public LibTest
{
protected:
    void SetUp() override
    {
        ASSERT_TRUE(Load("'perksPopupLevels': [50, 25], 'perksPopupTimeout': 2500", R"(
            'perk': [{'id': 1, 'order': 60, 'midPower': 0.05, 'highPower': 0.1}, {'id': 2, 'tab': 2, 'order': 150},
                     {'id': 3, 'order': 10}, {'id': 0}],
            'boost': [{'id': 1, 'perkType': 1, 'modifierValue': 1.05}, {'id': 2, 'perkType': 1, 'modifierValue': 1.025},
                      {'id': 3, 'perkType': 2, 'modifierValue': 0.9}, {'id': 4, 'perkType': 9}],
            'perkTaskTemplate': [{'id': 1}],
            'perkTask': [{'id': 1, 'templateId': 1, 'boosts': [4, 1, 3, 77, 2]}, {'id': 2, 'templateId': 1, 'boosts': [3]},
                         {'id': 2, 'templateId': 1, 'boosts': [1]}, {'id': 3, 'templateId': 1}])"));
    }
};
} // namespace

TEST(EventFilter, EachKindOfEventReadsAGroupInItsOwnWay)
{
    using From = EventParamsUpdateResource::From;
    EventParamsUpdateResource farmed(2, From::Farm), looted(2, From::Pvp), spent(2, From::Other),
        rubies(0, From::Other);
    EventParamsCollectUnit trained(7);
    EventParamsUpgradeUnit raised(7);
    EventParamsUpgradeBuilding tower(10), anyBuilding(-1);
    const std::vector<Lib::EventParams*> events{&farmed,  &looted, &spent, &rubies,
                                                &trained, &raised, &tower, &anyBuilding};
    const std::pair<const char*, const char*> cases[] = {
        {"[]", "xxxxxxxx"},
        {"[{}]", "....x..x"},
        {"[{'resourceId': 2, 'collectType': 'farm'}]", "x...x..x"},
        {"[{'resourceId': 2, 'battleType': 'pvp'}]", ".x..x..x"},
        {"[{'resourceId': 1}, {'resourceId': 2}]", "..x.x..x"},
        {"[{'resourceId': 0, 'unitId': 8}]", ".......x"},
        {"[{'heroId': 7, 'buildingId': 10}]", "....xxxx"},
    };
    for (const auto& [groups, expected] : cases)
    {
        std::string met;
        for (Lib::EventParams* event : events)
            met += FilterOf(groups).Filter(event) ? 'x' : '.';
        EXPECT_EQ(met, expected) << groups;
    }
}

TEST(EventFilter, WhatIsNotUnderstoodCountsNothing)
{
    EXPECT_EQ(FilterOf("[]", "dance").type, Lib::EventType::None);
    EXPECT_EQ(FilterOf("[{'level': 1}, {'mood': 2}]").type, Lib::EventType::None);

    const auto filter =
        FilterOf("[{'army': [{'unitId': 3}, {'heroId': 9}, {'spellId': 2}], 'relicType': 4}]", "buildingStart");
    EXPECT_EQ(filter.type, Lib::EventType::BuildingStart);
    EXPECT_EQ(filter.groups.at(0).GetInt(Lib::EventFilterType::RelicType), 4);
    EXPECT_EQ(filter.groups.at(0).at(0).GetArmyValue()->units, (std::set<int64_t>{3, 9}));
}

TEST_F(PerksLibTest, ATaskStrengthensOnePerk)
{
    const auto& perks = Table<Lib::PerksLib>();
    EXPECT_EQ(perks.GetPerkTask(1)->boosts, (std::vector{1, 2}));
    EXPECT_EQ(perks.GetPerkTask(1)->perkValue, 75);
    EXPECT_EQ(perks.GetPerkTask(2)->perkValue, -100);
    EXPECT_EQ(std::pair(perks.GetPerkTaskCount(), perks.GetPerkTaskCount(1)), std::pair(2, 1));
    EXPECT_EQ(perks.GetPopupTimeout(), 2.5f);
    for (const auto& [progress, next] : {std::pair{0, 2}, {2, 5}, {5, 10}, {10, 11}, {50, 11}})
        EXPECT_EQ(perks.GetPopupNextProgress(progress, 10), next);
    EXPECT_EQ(perks.GetPopupNextProgress(0, 40'000'000'000), 10'000'000'000);
    for (const auto& [value, text] : {std::pair{150, "+15%"}, {155, "+15.5%"}, {0, "+0%"}, {-25, "-2.5%"}})
        EXPECT_EQ(Lib::PerksLib::GetPerkPercent(value), text);
}

TEST_F(PerksLibTest, PerksAreGradedAndThoseLackingMoveBack)
{
    VillagePerksInfo village;
    village.LoadFromJson(
        JsonHelper::FromString(Json("[{'id': 1, 'progress': 9}, {'id': 2, 'farmed': 1}, {'id': 8, 'farmed': 1}]")));
    EXPECT_EQ(*village.GetPerks(false), (std::vector{3, 2, 1}));
    EXPECT_EQ(std::pair(village.GetFarmedTaskCount(), village.GetFarmedTaskTabCount(2)), std::pair(1, 1));

    for (const auto& [multiplier, power] :
         {std::pair{1.f, -1}, {1.03f, 1}, {1.05f, 2}, {1.099f, 2}, {1.1f, 3}, {0.9f, 3}})
    {
        BoostPerksInfo boosted;
        boosted.LoadFormBoosts(std::map<int, float>{{1, multiplier}, {9, 2}});
        EXPECT_EQ(*boosted.GetPerks(true), std::vector{1});
        EXPECT_EQ(boosted.GetPerkState(1)->power, power) << multiplier;
    }
}

TEST(GuiActionFabric, RefusesWhatIsUnknownOrLacksSomething)
{
    for (const char* description :
         {"7", "{}", "{'type': 'Shop'}", "{'type': 'upgrade'}", "{'type': 'barracks', 'unitId': 1}",
          "{'type': 'upgradeUnit', 'unitId': null}", "{'type': 'spellUpgrade'}", "{'type': 'url', 'url': ''}"})
        EXPECT_EQ(ActionOf(description), nullptr) << description;

    const Lib::ActionFabricPerks perks;
    EXPECT_NE(ActionOf("{'type': 'url', 'url': 'x'}"), nullptr);
    EXPECT_EQ(ActionOf("{'type': 'url', 'url': 'x'}", perks), nullptr);
    EXPECT_EQ(ActionOf("{'type': 'battle'}", perks)->GetSource(), "Perks");
    EXPECT_EQ(ActionOf("{'type': 'battle'}")->GetSource(), "GuiAction");
}

TEST(GuiActionFabric, ReadsTabsAndFlags)
{
    EXPECT_TRUE(ActionOf<SelectBuildingAction>("{'type': 'select', 'upgradable': '1'}")->upgradable);
    EXPECT_FALSE(ActionOf<SelectBuildingAction>("{'type': 'select', 'upgradable': true}")->upgradable);
    EXPECT_TRUE(ActionOf("{'type': 'select', 'commonParams': ['', 'noWall']}")->HasCommonParam("noWall"));
    EXPECT_EQ(ActionOf<RatingAction>("{'type': 'rating', 'tab': 'exp'}")->tab, 2);
    EXPECT_EQ(ActionOf<MailAction>("{'type': 'mail', 'tab': 'presents'}")->mode, 3);
    const auto chat = ActionOf<ClanAction>("{'type': 'brotherhood', 'tab': 'chat'}");
    EXPECT_EQ(std::tuple(chat->tab, chat->chat, chat->help), std::tuple(5, true, false));
}
