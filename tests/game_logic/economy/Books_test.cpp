#include "Economy.h"

#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/economy/ProtectionManager.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "shop/PurchaseManager.h"
#include "tests/support/driver/Books.h"

#include <random>

namespace
{
/// Does at random what the windows would let a player do, whether he has the means or not.
class RestlessPlayer
{
public:
    RestlessPlayer(Driver& game, unsigned seed) : m_game(game), m_random(seed) {}

    /// Tells what it tried.
    const char* Move()
    {
        using Me = RestlessPlayer;
        static constexpr std::pair<const char*, void (Me::*)()> c_moves[] = {
            {"build", &Me::Build},        {"upgrade", &Me::Upgrade},   {"upgrade", &Me::Upgrade},
            {"walls", &Me::UpgradeWalls}, {"speed up", &Me::SpeedUp},  {"collect", &Me::Collect},
            {"train", &Me::Train},        {"train", &Me::Train},       {"cancel", &Me::Cancel},
            {"hurry", &Me::HurryArmy},    {"research", &Me::Research}, {"hero", &Me::RaiseHero},
            {"shop", &Me::GoShopping},    {"wait", &Me::Wait},         {"luck", &Me::ChangeFortune}};
        const auto& [name, move] = Any(c_moves);
        (this->*move)();
        // He takes two offers of three.
        while (m_offers.IsOpen() && Below(3) > 0)
        {
            m_offers.Accept();
            m_game.Settle();
        }
        m_offers.Close();
        m_game.Step(2);
        return name;
    }

private:
    int Below(int limit) { return int(m_random() % unsigned(limit)); }

    template <class Range>
    const std::ranges::range_value_t<Range>& Any(const Range& range)
    {
        return *std::next(std::begin(range), Below(int(std::size(range))));
    }
    int Any(std::initializer_list<int> numbers) { return Any<>(numbers); }

    /// Null when there is none.
    GameBuilding* AnyBuilding(const std::function<bool(const GameBuilding&)>& fits)
    {
        std::map<int, GameBuilding*> found; // in an order that is the same everywhere
        for (const auto& [id, building] : gc()->GetHomeMap()->GetBuildings())
            if (id < HomeMapController::c_landmarkId && fits(*building))
                found[id] = building.get();
        return found.empty() ? nullptr : Any(found).second;
    }

    GameBuilding* AnyIdle(int typeId)
    {
        return AnyBuilding([=](auto& one) { return one.GetTypeId() == typeId && !one.IsInConstruction(); });
    }

    void Build()
    {
        m_placing = Any({2, 3, 4, 5, 6, 7, 9, 10, 11, 11, 14, 19, 20});
        if (m_village.CanHaveMoreBuildings(m_placing))
            Shop().BuyItem(m_placing);
    }

    void Upgrade()
    {
        if (const GameBuilding* building = AnyIdle(Any({1, 2, 3, 4, 5, 6, 7, 9, 10, 11, 19, 20})))
            Shop().UpgradeItem(building->GetServerId(), Below(2));
    }

    void UpgradeWalls()
    {
        const GameBuilding* wall = AnyIdle(c_wall);
        if (!wall || Shop().CheckNextLevelAvailable(c_wall, wall->GetLevel()) != ShopController::AVAILABLE)
            return;
        const auto [cost, times] = Shop().GetMaxSelectableBuildings(c_wall, wall->GetLevel() + 1);
        if (times > 0 && m_village.GetBuildersInUse() < m_village.GetBuilders())
            Shop().MassUpgrade(wall->GetServerId(), 1 + Below(std::min(times, 4)), false, cost);
    }

    void SpeedUp()
    {
        if (Below(3) > 0)
            Shop().AccelerateItem(AnyBuilding(&GameBuilding::IsInConstruction));
        else
            Shop().AccelerateResearch(AnyIdle(c_laboratory));
    }

    void Collect()
    {
        if (const GameBuilding* mine = AnyIdle(Any({c_goldMine, c_farm})))
            gc()->CollectResourceFromBuilding(mine->GetServerId());
    }

    void Train()
    {
        const int army = 1 + Below(2);
        const bool isSpell = Below(4) == 0;
        const int typeId = 1 + Below(isSpell ? 3 : 4);
        for (int taps = 1 + Below(4); taps > 0; --taps)
            m_armies.Enqueue(army, typeId, isSpell, true);
    }

    void Cancel()
    {
        const int army = 1 + Below(2);
        const bool isSpell = Below(4) == 0;
        if (const auto& types = m_armies.GetOrder(army, isSpell); !types.empty())
            for (int typeId = Any(types), taps = 1 + Below(8); taps > 0; --taps)
                m_armies.Remove(army, typeId, isSpell);
    }

    void HurryArmy()
    {
        if (const int army = m_armies.GetActiveArmyId())
            m_armies.Accelerate(army, true);
    }

    void Research()
    {
        const GameBuilding* laboratory = AnyIdle(c_laboratory);
        const int unitId = 1 + Below(4);
        if (laboratory && !Sl::Get<ResearchManager>()->GetResearchInfo(laboratory->GetServerId()) &&
            Units().GetLevel(unitId) < m_village.GetMaxAvailableUnitLevel(unitId))
            Shop().StartUnitResearch(laboratory, unitId);
    }

    void RaiseHero()
    {
        HeroManager& heroes = Heroes();
        const int heroId = Any({11, 12});
        if (!heroes.IsUnlocked(heroId))
            heroes.CheckAndBuyHero(heroId);
        else if (const auto& skills = heroes.GetHeroInfo(heroId).abilities; !skills.empty() && Below(2))
            heroes.CheckAndUpgradeSkill(heroId, Any(skills).first);
        else
            heroes.CheckAndLevelUpHero(heroId);
    }

    void GoShopping()
    {
        const int kind = 1 + Below(3);
        switch (Below(4))
        {
        case 0:
            return kind == 1 ? void(m_armies.BuyBoost(0)) : Shop().BoostBuy(2 + Below(6));
        case 1:
            if (Sl::Get<ProtectionManager>()->CheckCooldown(kind) <= 0)
                Shop().BuyProtection(kind);
            return;
        case 2:
            if (Purchases().GetPurchasesCount(kind) < 2)
                Purchases().TryPurchaseInstant(kind);
            return;
        default:
            return Shop().BuyResources({{Any({c_gold, c_food}), 1 + Below(5000)}},
                                       WantedContentPacker::Create(WantedActionType::BuyResourcePack10), false, -1,
                                       nullptr, false);
        }
    }

    void Wait()
    {
        m_armies.Flush();
        m_game.Skip(Any({1, 7, 60, 600, 3600, 12 * 3600}) * 1s);
    }

    /// Rich, poor, or in between.
    void ChangeFortune()
    {
        m_armies.Flush();
        const int id = Any({c_premium, c_premium, c_gold, c_gold, c_food, c_food, c_pearls, 61, 62, 63, 65});
        const int64_t most = id == c_gold || id == c_food ? m_village.GetMaxResource(id) : id == c_premium ? 3000 : 200;
        Hold(m_game, {{id, most * Any({0, 1, 30, 100, 100}) / 100}});
    }

    Driver& m_game;
    std::mt19937 m_random;
    Offers& m_offers = Offers::Watch();
    BuildingManager& m_village = Buildings();
    ArmyManager& m_armies = Armies();
    int m_placing = 0;
    ScopedConnection m_placed = Home().GetBuildTempSignal().Connect([this](bool) { Place(m_placing); });
};

constexpr const char* c_passPoints = "resource 340 "; // the game hears of them with its next state

std::string LastCalls(Driver& game)
{
    const std::vector<server::ReceivedCall> calls = game.server.Calls();
    std::string text;
    for (size_t i = calls.size() - std::min<size_t>(calls.size(), 22); i < calls.size(); ++i)
        text += "\n  " + std::to_string(calls[i].requestNumber) + " " + calls[i].name + " " + calls[i].args;
    return text;
}

void PlayAtRandom(const char* player, unsigned seed, int moves)
{
    AllowComplaints("HeroManager"); // of a hero beyond his means or at his top
    Driver game(player);
    RestlessPlayer restless(game, seed);
    std::string story;
    for (int move = 1; move <= moves; ++move)
    {
        story += std::string(restless.Move()) + ", ";
        if (move % 5 != 0)
            continue;
        ASSERT_THAT(Imbalances(game), testing::Each(HasSubstr(c_passPoints)))
            << "after " << story << "up to move " << move << LastCalls(game);
        for (const auto& [id, amount] : gc()->GetGameInfo().GetResources())
            ASSERT_GE(amount, 0) << "resource " << id;
        story.clear();
    }

    // The play was worth its name.
    for (const char* call : {"startBuilding", "upgradeBuilding", "accelerateBuilding", "collectResource",
                             "buyResourcesMulti", "enqueueArmyItem", "removeArmyItems", "startResearch", "boostBuy"})
        EXPECT_THAT(game.Sent(call), testing::Not(IsEmpty())) << call;
    EXPECT_THAT(game.Record().heroes, SizeIs(2));
}
} // namespace

TEST(Books, BalanceWhileAVillageGrowsUp)
{
    PlayAtRandom("beginner", 1, 2000);
}

TEST(Books, BalanceInAGrownVillage)
{
    PlayAtRandom("grown", 2, 1000);
}

// Takes minutes: run it with --gtest_also_run_disabled_tests after a change to prices, training or the state.
using BooksBySeed = testing::TestWithParam<unsigned>;
TEST_P(BooksBySeed, DISABLED_Balance)
{
    PlayAtRandom(GetParam() % 2 ? "beginner" : "grown", GetParam(), GetParam() % 2 ? 2000 : 1000);
}
INSTANTIATE_TEST_SUITE_P(, BooksBySeed, testing::Range(3u, 23u), testing::PrintToStringParamName());

TEST(Books, ShowWhatDiffers)
{
    Driver game;
    Resources().AddStarMoney(7);
    game.OnServer([](server::Turn& turn) { turn.player.buildings.front().x += 1; });
    EXPECT_THAT(Imbalances(game), ElementsAre(HasSubstr(" x: game"), "resource 0 amount: game 507, server 500"));
}
