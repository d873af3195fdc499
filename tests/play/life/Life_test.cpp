// One player's life on one server, from the first start to the castle's last level, with all that comes and goes
// meanwhile. What he pays with is what his village brings, and what he wins.

#include "dialogs/vorlaith/home/GuiLayer.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/economy/ShopController.h"
#include "haxe/BattleResult.h"
#include "tests/play/crusade/Raid.h"
#include "tests/play/upgrade/ObjectWindows.h"
#include "tests/support/driver/Monkey.h"
#include "tests/support/driver/Pupil.h"

namespace
{
constexpr int c_farm = 3, c_foodStore = 5, c_hall = 17;

struct Wish
{
    int typeId;
    const char* category; // of the shop
};

/// The most useful first.
constexpr Wish c_wishes[] = {
    {c_store, "m_buttonEconomics"}, {c_foodStore, "m_buttonEconomics"}, {c_mine, "m_buttonEconomics"},
    {c_farm, "m_buttonEconomics"},  {c_barracks, "m_buttonArmy"},       {c_camp, "m_buttonArmy"},
    {c_hall, "m_buttonArmy"},       {c_tavern, "m_buttonArmy"},           {c_tower, "m_buttonDefences"}};

ShopController& Shop()
{
    return *Sl::Get<ShopController>();
}

bool CanPay(const ResourceMap& price, const ResourceMap& kept = {})
{
    return std::ranges::all_of(price, [&](const auto& part) {
        const auto keeps = kept.find(part.first);
        return Held(part.first) >= part.second + (keeps == kept.end() ? 0 : keeps->second);
    });
}

class Life : public testing::Test
{
protected:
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
            for (int type : {int(c_mine), c_farm})
                gc()->CollectResourceFromBuilding(FirstOf(m_record, type).id);
            while (Improve())
                m_player.GoHome();
            Sleep(12h);
        }
        ExpectBalance(("castle " + std::to_string(castleLevel)).c_str());
    }

    /// Starts what he wants most of all that he can pay. Once the stores can hold the castle's price, he saves for it.
    bool Improve()
    {
        const BuildingManager& village = *Sl::Get<BuildingManager>();
        if (village.GetBuildersInUse() >= village.GetBuilders())
            return false;
        const server::Building castle = Castle();
        ResourceMap saved = Shop().GetUpgradeBuildingCost(c_castle, castle.level, -1);
        if (castle.completed && CanPay(saved))
        {
            OpenFromMenu(Game(), c_castle, "T_UPGRADE");
            Game().Tap("UpgradeDialog", "m_buttonUpgrade");
            return true;
        }
        std::erase_if(saved, [&](const auto& part) { return village.GetMaxResource(part.first) < part.second; });
        if (!castle.completed)
            saved.clear();
        for (const auto& [type, category] : c_wishes)
        {
            if (village.CanHaveMoreBuildings(type) && CanPay(Shop().GetBuyBuildingCost(type), saved))
            {
                Buy(type, category);
                return true;
            }
            for (const server::Building& each : m_record.buildings)
                if (each.typeId == type && each.completed && each.level < village.GetMaxAvailableBuildingLevel(type) &&
                    CanPay(Shop().GetUpgradeBuildingCost(type, each.level, -1), saved) && Shop().UpgradeItem(each.id))
                    return true;
        }
        return false;
    }

    void Buy(int typeId, const char* category)
    {
        const std::string name = "T_BUILDING_" + std::to_string(typeId);
        Game().Tap("m_buttonShop");
        Game().See("Shop2Dialog");
        if (!Game().Sees("Shop2PageMain"))
            Game().Tap("m_buttonMainPage");
        Game().Tap("Shop2PageMain", category);
        Game().ScrollTo("m_itemsScroll", name);
        Game().Tap("ShopDialogTab", name);
        Game().Tap("yes.png");
    }

    /// Trains fighters until the camps are full.
    void Muster()
    {
        Game().Tap("m_button_OnArmy");
        Game().Hold("T_UNIT_1", "m_buttonAdd", 8s);
        m_player.GoHome();
        Sleep(2h);
    }

    Monkey m_player{{.player = "new", .java = true, .patience = 60s}, 1, false};

private:
    server::Player m_record;
};
} // namespace

TEST_F(Life, FromTheFirstStartToTheLastCastle)
{
    Pupil(Game()).Follow();
    ExpectBalance("tutorial");
    Grow(2);
    Grow(3);
    Grow(4);
    Grow(5);
}
