// What players win who have nearly everything.

#include <algorithm>
#include <cstdlib>
#include <functional>

#include <gtest/gtest.h>

#include "server/SmallGame.h"
#include "server/players/Prepared.h"
#include "server/rules/Stock.h"

using server::Amounts;
using server::Json;

namespace
{
constexpr int c_tent = 80; // a building
// The positive values are resource ids, except c_hourglass, which is used as an artefact's. The
// negative ones are keys that Count adds for whole kinds.
enum : int
{
    c_gold = 1,
    c_hourglass = 26,
    c_scroll = 60,
    c_knightStone = 61,
    c_puzzle = 74,
    c_runes = 199,
    c_pearls = 333,
    c_goldPass = 341,
    c_wreath = 370,
    c_pennant = 371,
    c_oakShard = 401,
    c_artefact = -1, // stands for any
    c_tome = -2,
    c_ornament = -3,
};

/// The whole game's data, and a player who has all that there is to win, or all but one of each thing.
class Rich : public SmallGame
{
public:
    explicit Rich(bool lacksOne)
    {
        // WinTournament later adds the same 30 days again to get past the festival.
        now -= 30 * 24 * 3600; // it is the festival's turn
        game.data = server::GameData::Load(std::getenv("QZK_CONTENT"));
        m_id = server::AddPlayer(game, server::Growth::Largest, now).id;
        server::Player& me = Me();
        // A copy of a standing building fills in every other field. It has to be a copy, since
        // push_back may move the buildings and leave a reference dangling.
        server::Building tent = me.buildings.front();
        tent.id = server::NextBuildingId(me);
        tent.typeId = c_tent;
        me.buildings.push_back(tent);
        Win("state");
        Win("citadel_state");
        // Written after the two calls above, so that nothing they do can change these values.
        me.topEvent.level = 20;
        // With nine gates open, the next one opened is the tenth of the first prize.
        me.citadel.gatesOpened = 9;
        for (const auto& [id, amount] : Amounts{{c_goldPass, 1}, {c_wreath, 1}, {c_pennant, 9}})
            me.resources[id] = amount;
        if (!lacksOne)
            return;
        me.artefacts.erase(c_hourglass);
        // The wreath falls from 1 to 0 and the pennants from 9 to 8, while the hourglass above
        // goes as a whole entry.
        for (const int id : {c_knightStone, c_puzzle, c_wreath, c_pennant})
            --me.resources[id];
    }

    server::Player& Me() { return game.world.players.at(m_id); }

    Json Win(const std::string& call, const std::string& args = "{}") { return Call(call, args, m_id); }

    /// What he has now, with that of a kind in one.
    Amounts Count()
    {
        // A copy, so the keys for whole kinds never get into the player's own stock.
        Amounts sum = Me().resources;
        for (const auto& [id, amount] : Me().resources)
            if (const int64_t group = server::Int(game.data.Entry("resource", id), "group"); group == 14 || group == 15)
                sum[c_tome] += amount;
        // Either ornament counts: 1 + 9 = 10 for the player with everything, 0 + 8 = 8 for the
        // other. A prize may raise whichever it likes.
        sum[c_ornament] = sum[c_wreath] + sum[c_pennant];
        sum[c_artefact] = static_cast<int64_t>(Me().artefacts.size());
        return sum;
    }

private:
    std::string m_id;
};

// The clock has to pass the festival's end first, then state gives the server its turn to write
// the letter, and the letter's id is needed to take the reward. A failed ASSERT leaves this
// helper, not the test that called it.
void WinTournament(Rich& rich)
{
    rich.now += 30 * 24 * 3600;
    rich.Win("state");
    const auto letter = std::ranges::find(rich.Me().notices, "topEventReward", &server::Notice::type);
    ASSERT_NE(letter, rich.Me().notices.end());
    rich.Win("noticeFarmReward", R"({"id":")" + letter->id + "\"}");
}

// An artefact given twice in one go would show here as an amount above 1. A reward without
// artefacts passes, as the player with everything needn't get one.
void OpenGifts(Rich& rich)
{
    const Json opened = rich.Win("topEventFarm", R"({"paid":100})");
    for (const Json& artefact : server::Items(server::Get(opened, "reward"), "artefact"))
        EXPECT_EQ(server::Int(artefact, "amount"), 1);
}

TEST(Prizes, AreOfUseToWhoHasEverythingOrAllButOne)
{
    // The inner lambda copies lot, since it is called long after buy has returned.
    const auto buy = [](int lot) {
        return [lot](Rich& rich) { rich.Win("shop_buy", R"({"lot":)" + std::to_string(lot) + "}"); };
    };
    const struct
    {
        const char* from;
        std::function<void(Rich&)> win;
        Amounts forAll; // he gets at least this
        Amounts forAllButOne;
    } prizes[] = {
        {"the tenth gate",
         [](Rich& rich) { rich.Win("citadel_openGate", R"({"count":1})"); },
         {{c_runes, 1400}},
         {{c_artefact, 1}}},
        {"the pass's artefact", buy(229), {{c_runes, 1400}}, {{c_artefact, 1}}},
        {"the pass's stones", buy(231), {{c_scroll, 2}}, {{c_scroll, 2}, {c_knightStone, 1}}},
        {"the pass's puzzle", buy(238), {{c_tome, 3}}, {{c_tome, 2}, {c_puzzle, 1}}},
        {"a chest of shards, of which he needs one",
         [](Rich& rich) {
             // This runs after the first count, so a change of 0 for the shard means that the
             // chest has given the missing one back.
             --rich.Me().resources[c_oakShard];
             rich.Win("artifact_relic_openPaidChest", R"({"chestId":1})");
         },
         {{c_runes, 11 + 8 + 4}, {c_oakShard, 0}},
         {{c_runes, 11 + 8 + 4}, {c_oakShard, 0}}},
        {"the festival's gifts", OpenGifts, {{c_gold, 1}}, {{c_artefact, 1}, {c_ornament, 1}}},
        {"the festival's tournament", WinTournament, {{c_pearls, 550}}, {{c_pearls, 500}, {c_ornament, 1}}},
    };
    for (const auto& [from, win, forAll, forAllButOne] : prizes)
        for (const bool lacksOne : {false, true})
        {
            SCOPED_TRACE(std::string(from) + (lacksOne ? ", all but one" : ", everything"));
            // A new game for each prize and player, so that no prize sees what an earlier one
            // gave.
            Rich rich(lacksOne);
            Amounts before = rich.Count();
            win(rich);
            Amounts after = rich.Count();
            // The gain is a lower bound. A key that is absent from a count reads as 0, so a first
            // piece counts as a gain of 1.
            for (const auto& [id, amount] : lacksOne ? forAllButOne : forAll)
                EXPECT_GE(after[id] - before[id], amount) << id;
            // The upper bound: a prize the player has no room for must turn into something else
            // and not push a resource over its cap.
            for (const Json& resource : server::Items(rich.game.data.library, "resource"))
                EXPECT_LE(after[int(server::Int(resource, "id"))], server::Int(resource, "cap"))
                    << server::ToText(resource);
        }
}

TEST(Prizes, TheCitadelTellsWhichMainRewardItHas)
{
    Rich all(false), allButOne(true);
    // The fallback of true makes an absent field fail here.
    EXPECT_FALSE(server::Bool(all.Win("citadel_state"), "relicRewardAvailable", true));
    EXPECT_TRUE(server::Bool(allButOne.Win("citadel_state"), "relicRewardAvailable"));
    const std::string one = R"({"count":1})";
    // The same gate as in the table above: the player with every artefact gets the substitute, the
    // other the chest.
    EXPECT_EQ(server::Text(all.Win("citadel_openGate", one), "mainRewardGivenType"), "alter");
    EXPECT_EQ(server::Text(allButOne.Win("citadel_openGate", one), "mainRewardGivenType"), "relicChest");
}
} // namespace
