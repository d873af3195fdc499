#include "game_logic/army/UnitManager.h"
#include "game_logic/heroes/HeroInfoHelper.h"
#include "tests/support/Holdings.h"

namespace
{
constexpr int c_knight = 11, c_ranger = 12;

TEST(HeroInfoHelper, ShowsTheNextStepOrTheTop)
{
    Driver game("largest", [](server::Turn& turn) {
        std::erase_if(turn.player.heroes, [](const server::Hero& hero) { return hero.id == c_ranger; });
        turn.player.heroes.at(0).level = int(turn.game.data.Unit(c_knight)->levels.size());
    });
    const HeroInfoHelper helper;

    const HeroInfoHelper::HeroInfo& knight = helper.GetHeroInfo(c_knight);
    EXPECT_EQ(knight.level, knight.maxLevel);
    EXPECT_EQ(knight.nextLevelCost, knight.currentLevelCost);
    EXPECT_EQ(knight.secondSkill.level, knight.secondSkill.maxLevel);
    EXPECT_EQ(knight.secondSkill.nextCost, knight.secondSkill.currentCost);
    EXPECT_TRUE(knight.secondSkill.nextCost.HasCost());

    const HeroInfoHelper::HeroInfo& ranger = helper.GetHeroInfo(c_ranger);
    EXPECT_EQ(ranger.level, 0);
    EXPECT_EQ(ranger.currentLevelCost, (CostPair{-1, 0}));
    EXPECT_EQ(ranger.nextLevelCost, Units().GetHeroLevelRequiredResource(c_ranger, 1));
    EXPECT_EQ(ranger.firstSkill.level, 0);
    EXPECT_FALSE(ranger.firstSkill.currentCost.HasCost());
    EXPECT_LT(ranger.firstSkill.nextRequiredHeroLevel, ranger.secondSkill.nextRequiredHeroLevel);
}
} // namespace
