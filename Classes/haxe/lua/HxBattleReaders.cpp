/*
 * Turns the values that a script call left on the Lua stack into battle records. A getter makes an
 * Answer, which takes the count from the top, and then reads downwards, each read using up one
 * value. The order of the reads is therefore the format: adding, dropping or swapping one shifts
 * all that follow. After a shortage numbers read as zero and lists as empty, so the record is
 * incomplete but not null.
 */
#include "common/utils/Assert.h"
#include "haxe/BattleResult.h"
#include "haxe/lua/HxBattleHelper.h"
#include "schemas/rewards_generated.h"

#include <lua.hpp>

namespace hx::luathread::helper
{
namespace
{
/// A script's answer, read from its last value to its first. Once something was missing, all else reads as nothing.
class Answer
{
public:
    // The count lies on top, and the values it announces end just below it. With 12 values on the
    // stack and a count of 11, m_next and m_left both start at 11. An empty stack or a count that
    // is not an integer gives -1 and fails the check.
    Answer(lua_State* state, int fewest) : m_state(state), m_next(lua_gettop(state) - 1)
    {
        m_left = m_next >= 0 && lua_isinteger(state, -1) ? lua_tointeger(state, -1) : -1;
        // A count above m_next would lead the reads past the bottom of the stack.
        Require(m_left >= fewest && m_left <= m_next);
    }
    Answer(const Answer&) = delete;

    ~Answer()
    {
        // After a shortage m_left may still count unread values, so only a whole answer is checked
        // for leftovers.
        const int64_t totalCnt = m_whole ? m_left : 0;
        QX_ASSERT(totalCnt <= 0, "lua sends more data");
        lua_settop(m_state, 0);
    }

    int32_t Int() { return Has(1) ? int32_t(lua_tointeger(m_state, Take())) : 0; }
    float Number() { return Has(1) ? float(lua_tonumber(m_state, Take())) : 0; }
    bool Flag() { return Has(1) && lua_toboolean(m_state, Take()); }

    // The view points into memory that Lua owns, so use it before the destructor clears the stack.
    std::string_view Text()
    {
        const char* text = Has(1) ? lua_tostring(m_state, Take()) : nullptr;
        return text ? text : "";
    }

    // More than a question: a negative or too large count ends the reading for good.
    bool Has(int64_t count) { return Require(count >= 0 && count <= m_left); }

    /// Reads a count, and calls the function to read as many groups of this size.
    template <class Read>
    void List(int size, Read read)
    {
        // The list is checked as a whole, so one that doesn't fit gives no groups instead of some.
        // A count of 2 with size 3 needs 6 values.
        const int64_t count = Int();
        for (int64_t i = Has(count * size) ? count : 0; i > 0; --i)
            read();
    }

    /// A list of groups of two numbers, given to the function in the order in which they are read.
    template <class Use>
    void Pairs(Use use)
    {
        List(2, [&] {
            // Read in a statement of its own, since C++ leaves open in which order function
            // arguments are evaluated.
            const int32_t top = Int();
            use(top, Int());
        });
    }

private:
    // m_whole is tested first, so only the first shortage is reported.
    bool Require(bool enough) { return m_whole = m_whole && (enough || QX_ASSERT(false, "lua sends not enough data")); }

    int Take()
    {
        --m_left;
        return m_next--;
    }

    lua_State* m_state;
    int m_next;     // its place on the stack
    int64_t m_left; // of those that were announced
    bool m_whole = true;
};

void ReadRewards(Answer& answer, Lib::RewardType type, Lib::RewardSubtype subtype, BattleAttackResult& result)
{
    answer.Pairs([&](int32_t id, int32_t amount) {
        // The first positive amount creates the list; without one it stays unset. Calls for other
        // types append to the same list.
        if (amount > 0)
            (result.rewards ? *result.rewards : result.rewards.emplace()).emplace_back(type, subtype, id, amount);
    });
}

void ReadSpells(Answer& answer, Battle::Amounts& spells)
{
    answer.Pairs([&](int32_t id, int32_t amount) {
        if (amount > 0)
            spells[id] = amount;
    });
}

void ReadUnits(Answer& answer, BattleDefenseResult::Units& units)
{
    answer.List(3, [&] {
        const int32_t id = answer.Int();
        // Braces evaluate from left to right, so the reads fill the fields in order.
        if (const ResultUnitInfo unit{answer.Int(), answer.Int()}; unit.amountSpawned > 0)
            units[id] = unit;
    });
}

void ReadTopEventReward(Answer& answer, BattleAttackResult& result)
{
    constexpr int32_t known = 4;
    const int32_t count = answer.Int();
    // This counts single values, not groups. All must be there before the reward is made, so that
    // it is not left half filled.
    if (count < known || !answer.Has(count))
        return;
    TopEventBattleReward& reward = result.topEventReward.emplace();
    reward.amount = answer.Int();
    reward.initialAmount = answer.Int();
    reward.multiplier = answer.Number();
    reward.resourceId = answer.Int();
    // With a count of 6 the last two values are dropped here, and the next list starts at its own
    // count.
    for (int32_t i = known; i < count; ++i)
        answer.Int();
}
} // namespace

std::shared_ptr<Battle::BattleData> GetBattleData(lua_State* state)
{
    const auto data = std::make_shared<Battle::BattleData>();
    // Eleven values remain when all lists are empty: four boosts, five list counts, the starmoney
    // and the type.
    Answer answer(state, 11);
    data->attackerVisualBoost = {answer.Number(), answer.Number()};
    data->defenderVisualBoost = {answer.Number(), answer.Number()};
    answer.List(4, [&] {
        const int32_t height = answer.Int(), width = answer.Int(), row = answer.Int(), col = answer.Int();
        data->regions.push_back(Battle::Region::FromSize(col, row, width, height));
    });
    answer.Pairs([&](int32_t amount, int32_t id) { data->AddStarsResource(id, amount); });
    answer.Pairs([&](int32_t amount, int32_t id) { Battle::AddAmount(data->initialResources[id], amount); });
    answer.Pairs([&](int32_t amount, int32_t id) { Battle::AddAmount(data->baseResources[id], amount); });
    data->SetStarmoney(answer.Int());
    // The parameters have 64 bits, so the product can't overflow before it is narrowed.
    answer.Pairs([&](int64_t row, int64_t col) { data->blockingCells.insert(int32_t(row * data->c_columns + col)); });
    data->type = Battle::BattleTypeFromString(answer.Text());
    return data;
}

std::shared_ptr<BattleAttackResult> GetAttackResult(lua_State* state)
{
    const auto made = std::make_shared<BattleAttackResult>();
    BattleAttackResult& result = *made;
    Answer answer(state, 15);
    result.stars = answer.Int();
    result.progress = answer.Int();
    result.myScore = answer.Int();
    result.victory = answer.Flag();
    result.clanFlagDeployed = answer.Flag();

    answer.Pairs([&](int32_t id, int32_t amount) { result.attackerResources[id] = amount; });
    ReadRewards(answer, Lib::RewardType::Consumable, Lib::RewardSubtype::Consumable, result);
    ReadRewards(answer, Lib::RewardType::Spell, Lib::RewardSubtype::Spell, result);
    ReadRewards(answer, Lib::RewardType::Unit, Lib::RewardSubtype::Unit, result);
    // Assigned after the resource list, so a positive amount replaces what that list gave for the
    // same id.
    if (const int32_t starmoney = answer.Int(); starmoney > 0)
        result.attackerResources[c_resourceStarMoney] = starmoney;

    ReadSpells(answer, result.spells);
    ReadUnits(answer, result.usedUnits);
    answer.List(1, [&] { result.usedHeroes.insert(answer.Int()); });
    ReadUnits(answer, result.usedArmyUnits);
    ReadSpells(answer, result.usedArmySpells);

    ReadTopEventReward(answer, result);
    answer.List(3, [&] { result.packs.push_back({answer.Int(), answer.Int(), answer.Flag()}); });
    answer.Pairs([&](int32_t id, int32_t amount) {
        if (amount > 0)
            Battle::AddAmount(result.attackerSpentResources[id], amount);
    });
    return made;
}
} // namespace hx::luathread::helper
