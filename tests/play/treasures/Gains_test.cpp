/*
 * Wins four bonuses through the game's own windows and checks that they count in the next battle.
 * A prepared player holds the units, the hero and the resources for it. GainOneOfEach then taps
 * through perks, relics, artefacts and diamonds; the test starts a mission and reads the config of
 * that battle from the server. The expected hit points and damage rest on the percentages noted
 * beside those steps.
 */
#include "dialogs/vorlaith/diamonds/DiamondDialog.h"
#include "dialogs/vorlaith/perks/PerksDialog.h"
#include "dialogs/vorlaith/treasures/RelicsMainDialog.h"
#include "tests/support/Bonuses.h"
#include "tests/support/driver/Battlefield.h"
#include "tests/support/driver/Books.h"

#include <gmock/gmock.h>

#include <cmath>

using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
constexpr int c_fighter = 1, c_knight = 11;
constexpr int c_recruits = 1;
constexpr int c_gold = 1, c_fighterTome = 70, c_runes = 199, c_oakShard = 401;

// Artefacts, diamonds and boosts are emptied so that none of them adds to the percentages the test
// works out.
void ReadyForOneOfEach(server::Turn& turn)
{
    server::Player& player = turn.player;
    player.artefacts.clear();
    player.diamonds.clear();
    player.boosts.clear();
    player.tasks = {{c_recruits, {.progress = 20, .farmed = 0}}};
    player.resources = {{c_gold, 600}, {c_oakShard, 10}, {c_runes, 300}, {c_fighterTome, 10}};
    player.unitLevels[c_fighter] = 5;
    player.armies[0].units.items = {{.id = c_fighter, .wanted = 2, .ready = 2}};
    player.heroes = {{.id = c_knight, .level = 15}};
}

void GainOneOfEach(Driver& game)
{
    PerksDialog::ShowDialog("test"); // blows of those who strike from near: 1 %
    game.Tap("First Recruits", "m_buttonCollect");
    game.SeeNo("PerksDialog", "First Recruits");
    game.Back();

    RelicsMainDialog::ShowDialog("relics", false); // health: 3 %
    game.Tap("Oak shield", "m_iconRelic");
    game.Tap("RelicsUpgradeDialog", "m_buttonPrice");
    game.SeeNo("RelicsUpgradeDialog");
    game.Settle();
    game.Wait(3s);

    game.Tap("RelicsMainDialog", "T_ARTIFACTS"); // blows: 5 %
    game.Tap("ArtefactFilterItem", "300");
    game.See("ArtefactCreateDialog", "Rune sword");
    game.Tap("ArtefactCreateDialog", "m_button_OnBuy");
    game.SeeNo("ArtefactCreateDialog");
    game.Wait(2s);
    game.Back();

    DiamondDialog::Show(true); // the fighters' health: 5 %
    game.Tap("m_button_OnHealth");
    game.See("m_statLineHealth", "+5%");
    game.Back();
    game.SeeNo("DiamondDialog");
}
} // namespace

// The relic's 3 % and the diamond's 5 % are added up for the fighter: 95 * 1.08 = 102.6, rounded
// to 103 hit points.
TEST(Gains, CountInTheNextBattle)
{
    Driver game({.player = "grown", .prepare = ReadyForOneOfEach, .java = true});
    EXPECT_EQ(BonusesOf(game, c_fighter), "");
    GainOneOfEach(game);
    EXPECT_THAT(Imbalances(game), IsEmpty());
    EXPECT_NE(BonusesOf(game, c_fighter), "");

    const Battlefield field = Battlefield::Mission(game, "1");
    std::string config;
    game.OnServer([&](server::Turn& turn) { config = turn.game.world.battles.back().config; });
    // Cuts from the line that begins with start to 20 characters past the line break before the
    // next "attack". That is enough for reach and damage: "attack 1 199 " has 13. If start isn't
    // found, the whole config comes back, and a failed check prints it.
    const auto line = [&](const std::string& start) {
        const size_t at = config.find("\n" + start);
        return at == std::string::npos ? config : config.substr(at, config.find("\nattack", at + 1) + 20 - at);
    };
    // Type, level, count, army and hit points; then the reach of an attack and its damage.
    EXPECT_THAT(line("unit 1 5"), HasSubstr("unit 1 5 2 1 " + std::to_string(std::lround(95 * 1.08)) + " "));
    // The perk's 1 % and the artefact's 5 % make 188 * 1.06 = 199.28, so 199.
    EXPECT_THAT(line("hero 11 15"), HasSubstr("attack 1 " + std::to_string(std::lround(188 * 1.06)) + " "));
}
