/*
 * Joins the calls of all the folder's Add functions in one table, built on first use and then
 * shared.
 */
#include "server/calls/Calls.h"

namespace server
{

const CallTable& AllCalls()
{
    static const CallTable table = [] {
        CallTable all;
        // The order can matter: insert, as AddBattleCalls uses it, keeps an entry that is already
        // there, so a name registered earlier wins.
        for (const auto add :
             {&AddAccountCalls,   &AddStateCalls,      &AddSettingsCalls,   &AddVillageCalls,  &AddTreasureCalls,
              &AddTrapCalls,      &AddRouletteCalls,   &AddDailyQuestCalls, &AddShopCalls,     AddStoreCalls,
              &AddResearchCalls,  &AddArmyCalls,       &AddHeroCalls,       &AddTaskCalls,     &AddBattleCalls,
              &AddBattleEndCalls, &AddAllianceCalls,   &AddHelpCalls,       &AddChatCalls,     &AddTopCalls,
              &AddCitadelCalls,   &AddBattlePassCalls, &AddCrusadeCalls,    &AddTopEventCalls, &AddConsumableCalls,
              &AddAdCalls,        &AddMailCalls})
            add(all);
        return all;
    }();
    return table;
}

} // namespace server
