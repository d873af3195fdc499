#pragma once

#include "haxe/hxinternal/BattleCallbackHandler.h"
#include "haxe/hxinternal/BattleEvents.h"

namespace Battle
{
/// The battle's events for their owner. It also takes the simulation's events that are passed on as they come.
class EventsController final : public IEvents, public BattleCallbackHandler
{
public:
    Signals& Fire() { return *this; }

    bool OnCbUnitTypeAdded(int typeId, int level, int count, int army) override
    {
        return Pass(unitTypeAdded, typeId, level, count, army);
    }
    bool OnCbSpellTypeAdded(int typeId, int count, int bought, int army) override
    {
        return Pass(spellTypeAdded, typeId, count, bought, army);
    }
    bool OnCbSpellPrice(int typeId, int price) override { return Pass(spellPrice, typeId, price); }
    bool OnCbSpellBought(int typeId) override { return Pass(spellBought, typeId); }
    bool OnCbSpellEnded(int castId, int typeId) override { return Pass(spellEnded, castId, typeId); }
    bool OnCbClanUnitsAdded() override { return Pass(clanUnitsAdded); }
    bool OnCbClanFlagDeployed(int x, int y) override { return Pass(clanFlagDeployed, x, y); }
    bool OnCbArmySelected(int army) override { return Pass(armySelected, army); }
    bool OnCbLootStarsResource(int star, int resource, int amount) override
    {
        return Pass(lootStarsResource, star, resource, amount);
    }
    bool OnCbRewardUnit(int a, int b, int c) override { return Pass(rewardUnit, a, b, c); }
    bool OnCbRewardSpell(int a, int b, int c) override { return Pass(rewardSpell, a, b, c); }
    bool OnCbRewardConsumable(int a, int b, int c) override { return Pass(rewardConsumable, a, b, c); }
    bool OnCbProgress(int percent) override { return Pass(progress, percent); }
    bool OnCbPvpScore(int player, int opponent) override { return Pass(pvpScore, player, opponent); }

private:
    template <class... Args>
    static bool Pass(Signal<Args...>& signal, Args... values)
    {
        signal.Call(values...);
        return true;
    }
};
} // namespace Battle
