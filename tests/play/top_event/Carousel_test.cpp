// The carousel that shows rewards large.

#include "dialogs/vorlaith/widgets/CarouselHelper.h"
#include "engine/ui/TableView.h"
#include "schemas/rewards_generated.h"
#include "tests/support/driver/Driver.h"
#include "tests/support/driver/Screen.h"
#include "top_event/gifts/TopEventGiftsCarousel.h"

using Lib::RewardSubtype;
using Lib::RewardType;
using Reward = TopEventRewardsAssortmentInfo;
using Words = std::vector<std::string>;

namespace
{
// Ids are unique only within a reward type: 4 is the guard, the war horn and the drill drum, and 1
// is the lightning, the whetstone and gold. Each constant must therefore go with its own
// RewardType.
constexpr int c_guard = 4, c_knight = 11, c_lightning = 1, c_frost = 3;
constexpr int c_whetstone = 1, c_warHorn = 4, c_drillDrum = 4;
constexpr int c_gold = 1, c_runes = 199, c_ribbons = 346, c_wreath = 370, c_oakShard = 401;

Reward Resource(int id)
{
    return {.type = RewardType::Resource, .id = id};
}

void OpenOnGold(Driver& game, CarouselHelperBasic& helper, int pages, int page)
{
    // The pages are all alike, so the tests that start here can tell them apart only by the
    // table's offset and by the arrows.
    for (int i = 0; i < pages; ++i)
        helper.AddReward(Resource(c_gold));
    helper.ShowCarousel(page);
    game.See("T_RESOURCE_DESCRIPTION_1");
}

engine::TableView& Table(Driver& game)
{
    // The carousel has to be open, as the table is looked up anew inside it on each call and
    // dereferenced without a check.
    return *screen::FirstOf<engine::TableView>(&game.See<TopEventGiftsCarousel>());
}

/// Where it comes to rest; a fraction between two pages.
float RestingPage(Driver& game)
{
    // The second lets the table finish its glide; read any sooner, the result would be a point on
    // the way.
    game.Wait(1s);
    // The offset falls below zero as the pages move left, hence the minus sign. With pages 800
    // wide, an offset of -1600 gives 2, and -1200 gives 1.5.
    return -Table(game).contentOffset().x / Table(game).viewSize().width;
}

/// Moves a finger that is down by a share of a page, leftward when it is positive.
void Swipe(Driver& game, engine::Vec2& finger, float pages, int frames)
{
    // The finger is taken by reference and keeps its last position, so a second stroke goes on
    // where the first one ended.
    for (int frame = 0; frame < frames; ++frame)
    {
        game.Step();
        // The way is split evenly over the frames, so the frame count sets the speed: 0.25 pages
        // in 30 frames is under 0.01 of a page per frame, while 0.12 pages in 2 frames is 0.06.
        finger.x -= Table(game).viewSize().width * pages / float(frames);
        game.stage.move(finger);
    }
}
} // namespace

TEST(Carousel, EachKindOfRewardHasItsPageAndLeavesNothingToTheNext)
{
    // Both lists hold texts or node names, since the driver finds either. A page must show all of
    // the first and none of the second.
    struct Page
    {
        const char* name;
        Reward reward;
        Words shown;
        Words absent;
    };
    // The order matters. Many absent words are what an earlier page has just shown: "recruit" must
    // lose the ability icon of "veteran", "shard" the "+10%" of "bonus", and "artefact" the relic
    // button of "shard". A new row belongs after one whose leftovers it could reveal.
    const Page pages[] = {
        {"veteran",
         {.type = RewardType::Unit, .id = c_guard, .level = 4, .isGift = true},
         {"Guard (Level 4)", "520", "24", "Aims at: defences", "harder", "m_spriteGift", "m_spriteAbility"},
         {"m_spriteFrameGold"}},
        {"recruit", {.type = RewardType::Unit, .id = c_guard, .level = 3}, {"430"}, {"m_spriteAbility", "Veteran"}},
        {"own", {.type = RewardType::Unit, .id = c_guard}, {"520", "Veteran"}, {"m_spriteGift"}},
        {"bonus", Resource(c_ribbons), {"T_BONUS_GIFT", "+10%"}, {"m_spriteFrameGray", "m_spriteAbility"}},
        {"shard", Resource(c_oakShard), {"Oak shield shard", "T_SHOW_RELIC", "m_spriteFrameFragment"}, {"+10%"}},
        {"artefact",
         {.type = RewardType::Artefact, .id = c_warHorn, .isGoldFrame = true, .isGift = true},
         {"War horn", "damage of heroes", "m_spriteFrameGold"},
         {"T_SHOW_RELIC", "m_spriteFrameFragment", "m_spriteGift", "m_labelRequiredLevel"}},
        {"owned", {.type = RewardType::Artefact, .id = c_whetstone}, {"T_ARTEFACT_ALREADY_COLLECTED"}, {}},
        {"too-early",
         {.type = RewardType::Artefact, .id = c_whetstone, .requiredLevel = 50},
         {"reached level 50"},
         {"T_ARTEFACT_ALREADY_COLLECTED"}},
        {"beyond-the-top", {.type = RewardType::Unit, .id = c_guard, .level = 9}, {"520"}, {"m_spriteGift"}},
        {"hero", {.type = RewardType::Unit, .id = c_knight, .level = 1}, {"Knight"}, {"Veteran"}},
        {"spell", {.type = RewardType::Spell, .id = c_lightning, .level = 1}, {"m_ccbSpellDamage"}, {"Range:"}},
        {"harmless", {.type = RewardType::Spell, .id = c_frost, .level = 1}, {"Frost"}, {"m_ccbSpellDamage"}},
        {"decor", Resource(c_wreath), {"Harvest wreath", "+25% room in stores", "T_DECOR_ALREADY_COLLECTED"}, {}},
        {"runes", Resource(c_runes), {"T_ROULETTE_REWARD_RUNES"}, {"room in stores", "m_labelRequiredLevel"}},
        {"item", {.type = RewardType::Consumable, .id = c_drillDrum}, {"Drill Drum"}, {"m_spriteFrameGray"}},
        {"random", {.type = RewardType::Random, .subtype = RewardSubtype::Random_Artefact}, {"T_RANDOM_ARTEFACT"}, {}},
        {"nothing", {.type = RewardType::Boost}, {}, {"T_RANDOM_ARTEFACT", "Drill Drum", "m_spriteFrameGray"}},
    };
    Driver game("grown", [](server::Turn& turn) {
        // The "own" row gives no level and takes this one, so it shows the same 520 as the
        // "veteran" row with its explicit level 4.
        turn.player.unitLevels[c_guard] = 4;
        // Two rows rest on this whetstone: "owned" says that it is collected, while "too-early"
        // offers the same artefact with a required level and must show that level instead.
        turn.player.artefacts = {{c_whetstone, 1}};
        turn.player.resources[c_wreath] = 1;
        turn.player.resources[c_oakShard] = 0;
    });
    CarouselHelperBasic helper;
    helper.ShowLevel(true);
    for (const Page& page : pages)
        helper.AddReward(page.reward);
    helper.ShowCarousel(0);
    game.See<TopEventGiftsCarousel>();
    EXPECT_FALSE(game.Sees("m_buttonLeft"));
    for (const Page& page : pages)
    {
        // The first page is already in view, so the arrow is tapped only from the second one on.
        if (&page != pages)
            game.Tap("TopEventGiftsCarousel", "m_buttonRight");
        // Lets the turn end before anything is looked up; the page that is leaving could still
        // show words that must be absent.
        game.Wait(0.6s);
        game.Picture(page.name);
        for (const std::string& word : page.shown)
            EXPECT_TRUE(game.Sees("TopEventGiftsCarousel", word)) << page.name << ": " << word;
        for (const std::string& word : page.absent)
            EXPECT_FALSE(game.Sees("TopEventGiftsCarousel", word)) << page.name << ": " << word;
    }
    EXPECT_FALSE(game.Sees("m_buttonRight"));

    // This opens a page by the type and id of its reward instead of its index, and the relic
    // button on it must close the carousel on its way to the relic's window.
    helper.ShowCarousel(RewardType::Resource, {}, c_oakShard);
    game.Tap("T_SHOW_RELIC");
    game.SeeNo("TopEventGiftsCarousel");
    game.See("RelicsMainDialog", "Oak shield");
}

TEST(Carousel, AGestureTurnsOnePageAtMostAndEndsOnAWholeOne)
{
    struct Gesture
    {
        const char* name;
        // Pages count from 0, and the carousel below has four, so 3 is the last one.
        int from;
        std::vector<std::pair<float, int>> strokes; // pages, frames
        int rest;                                   // frames before the finger lifts
        int to;
    };
    // Slow strokes count by distance: 0.25 pages turn, 0.15 don't. The last movement outweighs the
    // sum, as 0.4 on and 0.1 back stays, though 0.3 is left. A flick turns with only 0.12, but not
    // once the finger has rested for 3 frames. Even 0.55 at speed turns a single page, and the
    // ends hold.
    const Gesture gestures[] = {
        {"a quarter on", 1, {{0.25f, 30}}, 3, 2},
        {"a quarter back", 1, {{-0.25f, 30}}, 3, 0},
        {"too short", 1, {{0.15f, 30}}, 3, 1},
        {"thought better of", 1, {{0.4f, 30}, {-0.1f, 20}}, 3, 1},
        {"flicked on", 1, {{0.12f, 2}}, 0, 2},
        {"flicked back", 1, {{-0.12f, 2}}, 0, 0},
        {"fast, then held", 1, {{0.12f, 2}}, 3, 1},
        {"far and fast", 1, {{0.55f, 3}}, 0, 2},
        {"far, and flicked back", 1, {{0.45f, 30}, {-0.12f, 2}}, 0, 0},
        {"before the first", 0, {{-0.4f, 3}}, 0, 0},
        {"after the last", 3, {{0.4f, 3}}, 0, 3},
    };
    Driver game;
    CarouselHelperBasic helper;
    OpenOnGold(game, helper, 4, 0);
    const engine::Vec2 middle = Stage::middleOf(game.See("m_nodeForScroll"));
    for (const Gesture& gesture : gestures)
    {
        // Each gesture starts from its own page, whatever the one before it left behind.
        helper.ShowCarousel(gesture.from);
        // A copy, because the strokes move the finger and the next gesture needs the middle again.
        engine::Vec2 finger = middle;
        game.stage.down(finger);
        for (const auto& [pages, frames] : gesture.strokes)
            Swipe(game, finger, pages, frames);
        // The finger stays down and still for these frames, which takes the speed out of a flick;
        // with 0 it lifts while moving.
        game.Step(gesture.rest);
        game.stage.up();
        EXPECT_NEAR(RestingPage(game), float(gesture.to), 0.001f) << gesture.name;
        EXPECT_EQ(game.Sees("m_buttonLeft"), gesture.to > 0) << gesture.name;
        EXPECT_EQ(game.Sees("m_buttonRight"), gesture.to < 3) << gesture.name;
    }

    // The last gesture ended on page 3, so this turn heads for page 2.
    game.Tap("m_buttonLeft");
    game.Wait(0.25s);
    // The arrow is out of sight while the page is moving.
    EXPECT_FALSE(game.Sees("m_buttonLeft"));
    game.stage.tap(middle); // catches it on its way
    // A touch in mid-turn must not strand the table between two pages: it still comes to rest on
    // page 2, and both arrows return.
    EXPECT_NEAR(RestingPage(game), 2, 0.001f);
    EXPECT_TRUE(game.Sees("m_buttonLeft") && game.Sees("m_buttonRight"));
}

TEST(Carousel, WorksAgainAfterEachWayOfClosingAndGoesWithItsOwner)
{
    Driver game;
    // Held by pointer so that the test can destroy the helper while its carousel is open.
    auto helper = std::make_unique<CarouselHelperBasic>();
    OpenOnGold(game, *helper, 3, 0);
    // Each way starts with the carousel open, and has to leave it closed.
    const std::function<void()> ways[] = {
        [&] { game.Tap("TopEventGiftsCarousel", "m_buttonClose"); },
        [&] {
            game.stage.tap({20, 400});
        },
        [&] {
            engine::Vec2 finger = Stage::middleOf(game.See("m_nodeForScroll"));
            game.stage.down(finger);
            Swipe(game, finger, 0.3f, 5);
            // The window closes under a finger that is still down and has dragged the table; the
            // finger lifts only afterwards.
            game.Back();
            game.stage.up();
        },
    };
    for (const auto& close : ways)
    {
        close();
        game.SeeNo("TopEventGiftsCarousel");
        // The same helper shows its rewards again without adding them anew. The drag then proves
        // that the table still follows a finger and that no touch is left over from the closing.
        helper->ShowCarousel(0);
        game.Drag("m_nodeForScroll", {-300, 0});
        EXPECT_NEAR(RestingPage(game), 1, 0.001f);
    }
    game.Tap("m_buttonRight");
    // The owner goes while the table is still turning to the last page, and the carousel has to go
    // with it at once.
    helper.reset();
    EXPECT_FALSE(game.Sees("TopEventGiftsCarousel"));
    // Gives actions that were still running a second to do harm, now that their owner is gone.
    game.Wait(1s);
}
