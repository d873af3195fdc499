// What leads to the perk book: the home screen, and a greeting after login.
#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/home/HomeButtons.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/perks/PerksLib.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "promo_actions/InfoWindowAction.h"

namespace
{
void OnMenuPerks()
{
    // TODO(PerksDialog): ShowDialog("menu", tab 0, -1).
}

/// Asked once in a player's life.
bool WantsPerksWelcome()
{
    constexpr const char* key = "perksWelcomeShown";
    UserSettingsManager& settings = *Sl::Get<UserSettingsManager>();
    if (settings.GetBoolSetting(key, false))
        return false;
    settings.SetSetting(key, true);
    return Sl::Get<BuildingManager>()->GetCastleLevel() >= Lib::Loc::Get<Lib::PerksLib>()->GetMinCastleWelcome();
}

CCBLayer* ShowPerksWelcome()
{
    // TODO(PerksDialog): return GetWelcomeDialog().
    return nullptr;
}
} // namespace

HOME_BUTTON("OnMenuPerks", OnMenuPerks);
GREETING("PerksWelcome", {WantsPerksWelcome, ShowPerksWelcome});
