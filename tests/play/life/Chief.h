#pragma once

#include "dialogs/vorlaith/home/GuiLayer.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/economy/ShopController.h"
#include "haxe/BattleResult.h"
#include "tests/play/crusade/Raid.h"
#include "tests/play/shop/Cards.h"
#include "tests/play/upgrade/ObjectWindows.h"
#include "tests/support/driver/Monkey.h"
#include "tests/support/driver/Pupil.h"

constexpr int c_farm = 3, c_foodStore = 5, c_hall = 17, c_knightStone = 61;

struct Wish
{
    int typeId;
    const char* category; // of the shop
};

/// The most useful first.
constexpr Wish c_wishes[] = {
    {c_store, "m_buttonEconomics"}, {c_foodStore, "m_buttonEconomics"}, {c_mine, "m_buttonEconomics"},
    {c_farm, "m_buttonEconomics"},  {c_barracks, "m_buttonArmy"},       {c_camp, "m_buttonArmy"},
    {c_hall, "m_buttonArmy"},       {c_tavern, "m_buttonArmy"},         {c_tower, "m_buttonDefences"}};

inline bool CanPay(const ResourceMap& price, const ResourceMap& kept = {})
{
    return std::ranges::all_of(price, [&](const auto& part) {
        const auto keeps = kept.find(part.first);
        return Held(part.first) >= part.second + (keeps == kept.end() ? 0 : keeps->second);
    });
}

class Chief
{
public:
    Driver& Game() { return m_player.Game(); }
    const server::Building& Castle() { return FirstOf(m_record = Game().Record(), c_castle); }

    void ExpectBalance(const char* stage)
    {
        m_player.GoHome();
        EXPECT_THAT(Imbalances(Game()), testing::IsEmpty()) << stage;
    }

    void Sleep(Driver::Seconds time)
    {
        Game().Skip(time);
        m_player.GoHome();
    }

    void Grow(int castleLevel)
    {
        for (int day = 0; Castle().level < castleLevel; ++day)
        {
            if (day == 40)
                Game().Fail("The castle doesn't grow to level " + std::to_string(castleLevel));
            HarvestAndBuild();
            Sleep(12h);
        }
        ExpectBalance(("castle " + std::to_string(castleLevel)).c_str());
    }

    /// Starts all that he can pay without what he keeps.
    void HarvestAndBuild(const ResourceMap& kept = {})
    {
        Castle();
        for (int type : {int(c_mine), c_farm})
            gc()->CollectResourceFromBuilding(FirstOf(m_record, type).id);
        while (Improve(kept))
            m_player.GoHome();
    }

    /// Starts what he wants most of all that he can pay: something new, a higher castle, a better building. Once the
    /// stores can hold the castle's price, he saves for it.
    bool Improve(const ResourceMap& kept = {})
    {
        const BuildingManager& village = Buildings();
        if (village.GetBuildersInUse() >= village.GetBuilders())
            return false;
        for (const auto& [type, category] : c_wishes)
            if (village.CanHaveMoreBuildings(type) && CanPay(Shop().GetBuyBuildingCost(type), kept))
                return Buy(type, category), true;

        ResourceMap saved = Shop().GetUpgradeBuildingCost(c_castle, Castle().level, -1);
        if (CanPay(saved, kept))
        {
            Open(c_castle, "T_UPGRADE");
            Game().Tap("UpgradeDialog", "m_buttonUpgrade");
            return true;
        }
        for (const auto& [resource, amount] : kept)
            saved[resource] += amount;
        std::erase_if(saved, [&](const auto& part) { return village.GetMaxResource(part.first) < part.second; });
        for (const auto& [type, category] : c_wishes)
            for (const server::Building& each : m_record.buildings)
                if (each.typeId == type && each.level < village.GetMaxAvailableBuildingLevel(type) &&
                    CanPay(Shop().GetUpgradeBuildingCost(type, each.level, -1), saved) && Shop().UpgradeItem(each.id))
                    return true;
        return false;
    }

    void Open(int typeId, const char* button)
    {
        home_screen::Layer().SelectBuilding(nullptr);
        Game().Wait(1s); // the buttons below come back
        OpenFromMenu(Game(), typeId, button);
    }

    void Buy(int typeId, const char* category)
    {
        OpenCategory(Game(), category);
        TapCard(Game(), ("T_BUILDING_" + std::to_string(typeId)).c_str());
        Game().See("yes.png");
        Game().Wait(1s); // the map glides there
        Game().Tap("yes.png");
    }

    /// Trains again whom he has lost. From the second castle on that goes by itself once he has done it there.
    void Refill()
    {
        Game().Tap("m_button_OnArmy");
        Game().See("ArmyControlDialog");
        if (!Armies().GetAutoReplenish())
            Game().Tap("ArmyControlDialog", "m_button_OnReplenish");
        m_player.GoHome();
    }

    /// Storms the village that this button leads to, and wins.
    void Attack(const char* where, const char* button)
    {
        Game().Tap("m_menuBattleControl");
        Game().Tap(where, button);
        Battlefield field(Game());
        field.Storm();
        field.FightToTheEnd();
        EXPECT_GT(field.Battle().GetResult().stars, 0) << where;
        field.GoHome();
        ExpectBalance("battle");
    }

    /// He saves for a clan and founds it, and somebody joins who has something to say.
    void FindFriends()
    {
        const ResourceMap price = Alliance().GetAllianceCreateCost();
        for (int day = 0; day < 10 && !CanPay(price); ++day)
        {
            Sleep(12h);
            HarvestAndBuild(price);
        }
        Game().Tap("m_buttonClan");
        Game().Tap("T_MAKE_ALLIANCE");
        Game().Tap("m_inputName");
        Game().Type("Old Friends");
        Game().Tap("m_nodeCloseBg");
        Game().Tap("ClanSettingsDialog", "T_CREATE_ALLIANCE");
        Game().See("T_YOU_CREATED_ALLIANCE");
        m_player.GoHome();
        RawPlayer neighbour = Game().AddPlayer();
        neighbour.Call("allianceLeave", "{}");
        Sleep(2h);
        neighbour.Call("allyRequestFromUserSend", R"({"allianceId":")" + Game().Record().allianceId + "\"}");
        Game().Tap("m_buttonClan");
        Game().Tap("T_ALLIANCE_INVITATION_REQUESTS");
        Game().Tap("1.");
        Game().Tap("M_ACCEPT");
        Game().See("T_CLAN_ENTER_REQUESTS_VERBOSE");
        m_player.GoHome();
        neighbour.Call("allianceSendMessage", R"({"message":"Here I am!"})");
        Game().Tap("m_openButton");
        Game().See("ChatTab", "Here I am!");
        Game().Picture("friends");
        ExpectBalance("clan");
    }

    void HireKnight()
    {
        Game().Give({{c_knightStone, 20}}); // an old debt is paid
        Open(c_tavern, "T_HEROES");
        Game().Tap("TavernDialog", "T_UNIT_11");
        Game().Tap("m_heroUpgradeButton", "m_button_OnUpgrade");
        Game().See("TavernHeroBoughtDialog");
        ExpectBalance("hero");
        EXPECT_EQ(Game().Record().heroes.size(), 1u);
    }

    /// To the first island of the crusade, and back with its stars.
    void Sail()
    {
        sea::SetSail(Game());
        Game().Picture("sea");
        ASSERT_TRUE(Scenes().OpenCrusadeVisitMap(1, true, true));
        raid::ReachShore(Game());
        Game().Wait(2s);
        Game().Picture("shore");
        raid::ChooseTwoPacks(Game());
        Game().Tap("T_TO_BATTLE");
        Battlefield field(Game());
        Game().Wait(1s);
        raid::SendAll(field, Game());
        field.FightToTheEnd();
        Game().Tap("FinishBattleDialog", "T_OK_GOOD");
        sea::ReachSea(Game());
        EXPECT_GT(Game().Record().crusade.missions["1"].stars, 0);
        ExpectBalance("crusade");
    }

    /// With the tent that the festival has brought.
    void Celebrate()
    {
        Buy(c_pavilion, "m_buttonDecors");
        Open(c_pavilion, "T_UPGRADE");
        Game().Picture("tent");
        ExpectBalance("festival");
    }

    void SeeSeasonEnd()
    {
        Sleep(30 * 24h);
        ExpectBalance("season");
    }

    Monkey m_player{{.player = "new", .java = true, .patience = 10s}, 1, false};

private:
    server::Player m_record;
};
