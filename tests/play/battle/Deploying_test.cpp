// What fingers on the battle's map do, and what they don't.

#include "Fight.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "map_layers/battle/SpellAim.h"

using namespace fight;
using engine::Vec2;

namespace
{
// Plays staged battles with fingers and checks at which cells units enter and spells fall. The
// tests describe a battle in lines of text, and three of them then hang an Arrivals on its events
// before the first finger comes down. Taking the arrivals also empties them, so a check sees just
// what came since the last take. The remaining test uses no finger and asks the layer itself which
// cells are open.
const std::string c_fighters = "unit 1 1 200 1 45 60000 0 3\nattack 1 1 1000 0\n";

/// The cells at which units enter and spells fall.
struct Arrivals
{
    // Both handlers capture this, so the object has to stay where it was built while they are
    // connected.
    explicit Arrivals(IBattleWrapper& battle)
    {
        Battle::IEvents& events = battle.GetEvents();
        connections.AddConnection(
            events.OnObjectAdded().Connect([this](const GameObject& unit) { cells.push_back(unit.GetIsoPos()); }));
        connections.AddConnection(
            events.OnSpellLaunched().Connect([this](const Battle::SpellData& spell) { cells.push_back(spell.pos); }));
    }
    std::vector<Vec2> Take() { return std::exchange(cells, {}); }

    std::vector<Vec2> cells;
    ConnectionContainer connections;
};
} // namespace

TEST(Deploying, OnlyATapOnOpenGroundSendsAUnit)
{
    Driver game({.java = true});
    std::string config = c_loneCastle + "building 21 1 38 31 1 1 20 100 1\nblock 25 31\nblock 24 30\n" + c_fighters;
    // Blocks a square of nine by nine cells, from 36,36 (cell 0) to 44,44 (cell 80). Its middle,
    // 40,40, thus has four full rings of blocked cells around it.
    for (int cell = 0; cell < 81; ++cell)
        config += "block " + std::to_string(36 + cell % 9) + " " + std::to_string(36 + cell / 9) + "\n";
    Battlefield field = Battlefield::Staged(game, config);
    Arrivals arrivals(field.Battle());

    const struct
    {
        server::Cell tapped;
        std::vector<Vec2> enters;
    } cases[] = {
        {{30, 30}, {}},         // the castle
        {{28, 33}, {}},         // the corner of the ring around it
        {{27, 33}, {{27, 33}}}, // beside that
        {{38, 31}, {{38, 31}}}, // a trap isn't given away
        {{25, 31}, {{25, 30}}}, // blocked, and so is the first cell around it
        {{40, 40}, {}},         // blocked with four rings around it
    };
    for (const auto& [tapped, enters] : cases)
    {
        field.Tap(tapped);
        game.Step(3);
        EXPECT_EQ(arrivals.Take(), enters) << tapped.x << "," << tapped.y;
    }
    // Cells are kept as one number in rows of 62, so 40,40 is 40 + 2480 = 2520.
    EXPECT_TRUE(field.Layer().GetBattleManager().GetOccupiedForUnitsCells().contains(40 + 62 * 40)) << "it shows, too";

    const Vec2 place = game.Uncover({26, 34});
    const Vec2 camera = field.Map().position();
    game.stage.drag(place, place + Vec2(40, 0));
    EXPECT_NE(field.Map().position(), camera);
    // A second finger comes down before the first is lifted. From then on neither counts as a tap,
    // so lifting both sends nobody.
    game.stage.down(place);
    game.Step();
    game.stage.down(place + Vec2(80, 0), 1);
    game.Step();
    game.stage.up(1);
    field.Lift();
    game.Step(3);
    EXPECT_THAT(arrivals.Take(), IsEmpty());
}

TEST(Deploying, ARestingFingerSendsThemFasterAndFaster)
{
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(game, c_loneCastle + c_fighters);
    Arrivals arrivals(field.Battle());
    const Vec2 camera = field.Map().position();

    field.Rest({26, 31}, 0.5s);
    EXPECT_THAT(arrivals.Take(), IsEmpty());
    // The pace is measured second by second without lifting the finger. The margin of 1.1 allows
    // one unit to slip across the edge of a second, and about 65 of the 200 fighters are used.
    for (const double inASecond : {5, 10, 20, 30})
    {
        game.Wait(1s);
        EXPECT_NEAR(double(arrivals.Take().size()), inASecond, 1.1);
    }

    // Over the castle the stream stops, though the finger is still down. Those sent before the
    // move took effect are taken first, so that they don't spoil the count.
    game.stage.move(game.PlaceOf({30, 30}));
    game.Step(3);
    arrivals.Take();
    game.Wait(1s);
    EXPECT_THAT(arrivals.Take(), IsEmpty());
    game.stage.move(game.PlaceOf({31, 26}));
    game.Step(3);
    EXPECT_EQ(arrivals.cells.back(), Vec2(31, 26));
    // Having rested, the finger steers the units and no longer drags the map.
    EXPECT_EQ(field.Map().position(), camera);

    game.stage.up();
    game.Step(2);
    arrivals.Take();
    game.Wait(1s);
    EXPECT_THAT(arrivals.Take(), IsEmpty());
}

TEST(Deploying, ACampCanBeEnteredOnAllItsGround)
{
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(game, c_loneCastle + "type mission\n" + c_fighters);
    // The first entry names std::pair because the list's type is deduced from it; bare braces do
    // for the others. Along row 30 the ground runs from 0 to 61, and the castle closes 30.
    for (const auto& [x, isOpen] : {std::pair(-1, false), {0, true}, {25, true}, {30, false}, {36, true}, {62, false}})
        EXPECT_EQ(field.Layer().IsOpenForUnits({float(x), 30}), isOpen) << x;
}

TEST(Deploying, AHeldSpellIsAimedAndMayBePutBack)
{
    Driver game({.java = true});
    constexpr int c_ornament = 3;
    Battlefield field =
        Battlefield::Staged(game, c_loneCastle + "building 10 1 36 29 2 2 7 500 1\nbuilding 60 1 34 34 1 1 12 0 1\n" +
                                      c_fighters + "spell 1 2 1 50 2 100 300\nspell 3 1 1 50 3 0 300\n");
    Arrivals arrivals(field.Battle());
    const auto isLit = [&](int id) { return field.Map().GetObjectView(id)->addedColor().r > 0; };
    field.Choose(DeployMode::ArmySpell, c_lightning);

    // The lightning reaches two cells.
    field.Rest({34, 32}, 0.7s);
    game.See<SpellAim>();
    // The castle's edge at column 32 is two cells from 34. The tower's nearest cell, 36,30, is two
    // away on both axes, about 2.8 in all, and stays dark. The ornament at 34,34 is just two away,
    // but isn't lit either.
    EXPECT_TRUE(isLit(1));
    EXPECT_FALSE(isLit(2) || isLit(c_ornament));
    game.stage.shot("aim");
    game.stage.move(game.PlaceOf({35, 30}));
    game.Step();
    EXPECT_FALSE(isLit(1));
    EXPECT_TRUE(isLit(2));

    game.stage.move(screen::BoxOf(game.See("m_nodeSpellDrop")).center());
    game.Step();
    EXPECT_FALSE(isLit(2));
    field.Lift();
    EXPECT_FALSE(field.Battle().IsStarted());

    field.Rest({34, 32}, 0.7s);
    game.Back();
    EXPECT_FALSE(isLit(1));
    field.Lift();
    game.Step(3);
    EXPECT_FALSE(field.Battle().IsStarted() || field.Battle().IsFinished()) << "the back key only ends the aim";

    // Only towers feel the frost.
    field.Choose(DeployMode::ArmySpell, c_frost);
    field.Rest({35, 31}, 0.7s);
    EXPECT_FALSE(isLit(1) || isLit(c_ornament));
    EXPECT_TRUE(isLit(2));
    game.stage.shot("frost");
    game.Back();
    field.Lift();
    field.Choose(DeployMode::ArmySpell, c_lightning);

    field.Rest({34, 32}, 0.7s);
    field.Lift();
    game.Step(3);
    // Nothing was taken earlier in this test, so the single cell also proves that none of the
    // three aims put back before has cast a spell.
    EXPECT_THAT(arrivals.Take(), ElementsAre(Vec2(34, 32)));
    EXPECT_FALSE(isLit(1));
    EXPECT_FALSE(game.Sees("SpellAim"));

    // One that he can't pay costs nothing.
    BattleManager& manager = field.Layer().GetBattleManager();
    const BattleWatcher seen(field.Battle().GetEvents());
    const int64_t rubies = manager.GetBattleStarmoney();
    // The price is one ruby more than he has, which is the smallest that must be refused.
    manager.BuyMagic(c_lightning, rubies + 1);
    game.Step(3);
    EXPECT_EQ(manager.GetBattleStarmoney(), rubies);
    EXPECT_EQ(seen.Count("SpellBought"), 0);
}
