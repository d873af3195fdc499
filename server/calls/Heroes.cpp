/*
 * Runs the hero calls: unlocking and raising heroes and their skills, ending a hero's wait, the
 * daily tavern and the portals. Hero and skill levels just test that the player holds enough
 * stones, while the tavern and the portals take their price with Pay. The tavern works on slots
 * stored in the player: TavernGetSlots renews them once a day and notes which are sold out, and
 * TavernBuyFromSlot buys from the slots as they were last stored.
 */
#include "server/calls/Calls.h"

#include <algorithm>

#include "server/calls/Changes.h"
#include "server/rules/Prices.h"
#include "server/rules/Rewards.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/events/Tasks.h"

namespace server
{

namespace
{

Json HeroesGetList(Turn& turn)
{
    return Object({{"heroes", StateMember(turn, "heroes")}});
}

// The pointer leads into the player's vector, so it holds only until heroes are added or removed.
// It is null if the player doesn't own the hero.
Hero* FindHero(Turn& turn, const Json& id)
{
    std::vector<Hero>& heroes = turn.player.heroes;
    const auto hero =
        std::find_if(heroes.begin(), heroes.end(), [&](const Hero& owned) { return owned.id == AsInt(id); });
    return hero == heroes.end() ? nullptr : &*hero;
}

/// Stones aren't spent: each level asks for so many in all.
bool HoldsStones(const Turn& turn, const Amounts& price)
{
    return !price.empty() && CanPay(turn.player, price);
}

Json HeroesUnlock(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "id"));
    const UnitType* type = turn.game.data.Unit(id);
    // Refusing a hero already owned keeps ids unique in the list, which matters to FindHero, as it
    // takes the first match.
    const bool possible = type && type->isHero && type->Level(1) && !FindHero(turn, Json(id));
    if (!possible || !HoldsStones(turn, type->Level(1)->heroCost))
        return Refused(turn, Object({{"result", false}, {"heroId", id}}));

    Hero hero;
    hero.id = id;
    for (const auto& [skillId, skill] : turn.game.data.skills)
        if (skill.heroId == id && !skill.unitVisual)
            hero.abilities[skillId] = 0; // a skill that is not listed could never be raised
    turn.player.heroes.push_back(hero);
    CountHighest(turn, "upgradeHero", id, hero.level);
    return Object({{"result", true}, {"heroId", id}});
}

Json HeroLevelUp(Turn& turn)
{
    Hero* hero = FindHero(turn, Get(turn.args, "heroId"));
    const UnitType* type = hero ? turn.game.data.Unit(hero->id) : nullptr;
    // Null covers three cases at once: hero not owned, type unknown, no further level.
    const UnitLevel* next = type ? type->Level(hero->level + 1) : nullptr;
    if (!next || !HoldsStones(turn, next->heroCost))
        return Refused(turn);
    ++hero->level;
    CountHighest(turn, "upgradeHero", hero->id, hero->level);
    return Object({{"result", *hero}});
}

Json HeroAbilityLevelUp(Turn& turn)
{
    Hero* hero = FindHero(turn, Get(turn.args, "heroId"));
    const int skillId = static_cast<int>(Int(turn.args, "abilityId"));
    const auto skill = turn.game.data.skills.find(skillId);
    // Without a hero this iterator belongs to no map, so the test of hero has to come first below,
    // before the iterator is compared.
    const auto owned = hero ? hero->abilities.find(skillId) : std::map<int, int>::iterator();
    // The skill's level is also the index of its next price: at 0 it reads levels[0], and with 3
    // levels a skill at 3 is refused before the list is read past its end.
    if (!hero || owned == hero->abilities.end() || skill == turn.game.data.skills.end() ||
        owned->second >= static_cast<int>(skill->second.levels.size()) ||
        !HoldsStones(turn, skill->second.levels[static_cast<size_t>(owned->second)]))
        return Refused(turn);
    ++owned->second;
    return Object({{"result", *hero}});
}

Json HeroesAccelerate(Turn& turn)
{
    Hero* hero = FindHero(turn, Get(turn.args, "id"));
    const bool healed = hero && PayPremium(turn.player, TimePrice(turn.game.data, hero->availableTimestamp - turn.now));
    Json answer = Object({{"heroId", Get(turn.args, "id")}, {"result", healed}});
    if (!healed)
        return Refused(turn, std::move(answer));
    hero->availableTimestamp = 0;
    MarkUnsure(turn, {"starmoney"}); // the game's clock may have made another price of it
    return answer;
}

/// Whether the player has all that the last level of a hero or a skill asks for.
bool HoldsAll(const Turn& turn, const Json& item)
{
    // An item with no reward counts as held in full, since all_of is true for an empty list; a
    // resource without a positive cap never does.
    return std::ranges::all_of(ReadAmounts(Get(item, "reward")), [&](const auto& part) {
        const int64_t cap = Int(turn.game.data.Entry("resource", part.first), "cap");
        return cap > 0 && Held(turn.player, part.first) >= cap;
    });
}

/// The tavern offers new things every day: scrolls, and stones that the player can still use.
void RefreshTavern(Turn& turn)
{
    constexpr size_t c_slots = 3;
    Player& player = turn.player;
    // Within the same day the slots stay, and with them the bought amounts that set the price.
    if (player.tavernDay == DayStart(turn.now))
        return;
    player.tavernDay = DayStart(turn.now);
    player.tavern.clear();
    std::vector<int> offers;
    for (const Json& item : Items(turn.game.data.library, "tavernShopItems"))
        if (!HoldsAll(turn, item))
            offers.push_back(static_cast<int>(Int(item, "id")));
    // Of 8 offers the first stays and 2 of the other 7 join it by chance. The size is tested
    // because begin() + 1 would pass the end of an empty list.
    if (offers.size() > 1)
        std::shuffle(offers.begin() + 1, offers.end(), turn.game.random); // the first are the scrolls
    offers.resize(std::min(offers.size(), c_slots));
    for (const int offer : offers)
        player.tavern.push_back({static_cast<int>(player.tavern.size()) + 1, offer, 0, false});
}

Json TavernGetSlots(Turn& turn)
{
    RefreshTavern(turn);
    Json slots = Object();
    for (TavernSlot& slot : turn.player.tavern)
    {
        const Json& item = turn.game.data.Entry("tavernShopItems", slot.libId);
        // Worked out anew on each listing, as the player's stock may have reached the cap since
        // the last one; TavernBuyFromSlot reads the stored flag.
        slot.isSoldOut = slot.boughtAmount >= Int(item, "limit") || HoldsAll(turn, item);
        Add(slots, std::to_string(slot.id), ToJson(slot));
    }
    return Object({{"result", Object({{"refreshTimestamp", DayEnd(turn.now)}, {"slots", std::move(slots)}})}});
}

/// The price rises with every purchase: the step with the highest bound that was reached counts.
Amounts TavernPrice(const Json& item, int bought)
{
    int64_t best = -1;
    Amounts price;
    for (const Json& step : Items(item, "progressiveCost"))
    {
        // With bounds 0, 3 and 5 and 4 bought, the step for 3 wins, in whatever order the steps
        // come. If no bound is reached the price stays empty, which TavernBuyFromSlot refuses.
        const int64_t bound = Int(step, "minBoughtAmount");
        if (bound > bought || bound <= best)
            continue;
        best = bound;
        price = ReadAmounts(Get(step, "cost"));
    }
    return price;
}

Json TavernBuyFromSlot(Turn& turn)
{
    const int64_t number = Int(turn.args, "number");
    std::vector<TavernSlot>& slots = turn.player.tavern;
    const auto slot = std::find_if(slots.begin(), slots.end(), [&](const TavernSlot& s) { return s.id == number; });
    const Json& item = turn.game.data.Entry("tavernShopItems", Int(turn.args, "libId"));
    const Amounts price = slot == slots.end() ? Amounts() : TavernPrice(item, slot->boughtAmount);
    // item comes from the libId that was sent, so the price means nothing until the slot's own
    // libId is found equal. A slot that has changed its offer since is refused this way. Pay comes
    // last, when nothing else can fail.
    if (price.empty() || slot->libId != Int(turn.args, "libId") || slot->isSoldOut ||
        slot->boughtAmount >= Int(item, "limit") || !Pay(turn.player, price))
        return Refused(turn);
    Give(turn.player, ReadAmounts(Get(item, "reward")));
    ++slot->boughtAmount;
    return Json(true);
}

Json PortalOpen(Turn& turn)
{
    const Json& id = Get(turn.args, "portalId");
    const Json& portal = turn.game.data.Entry("tavernShopPortal", AsInt(id));
    if (!Has(portal, "openCost") || !Pay(turn.player, ReadAmounts(Get(portal, "openCost"))))
        return Refused(turn, Object({{"portalId", id}, {"result", Object()}}));

    Reward reward = ReadReward(turn, Get(portal, "reward"));
    // Stones are converted before the grant, so that the player receives the same reward as the
    // answer shows.
    ConvertPortalStones(turn, reward);
    Grant(turn, reward);
    MarkUnsure(turn, {"resource"});
    return Object({{"portalId", id}, {"result", ToReward(reward)}});
}

} // namespace

void AddHeroCalls(CallTable& table)
{
    table.calls.insert({
        {"heroesGetList", HeroesGetList},
        {"heroesUnlock", HeroesUnlock},
        {"hero_levelUp", HeroLevelUp},
        {"hero_abilityLevelUp", HeroAbilityLevelUp},
        {"heroesAccelerate", HeroesAccelerate},
        {"hero_tavern_getSlots", TavernGetSlots},
        {"hero_tavern_buyFromSlot", TavernBuyFromSlot},
        {"hero_portalOpen", PortalOpen},
    });
}

} // namespace server
